#include "geometry/box_tree.h"
#include "geometry/intersect.h"
#include "geometry/rounding.h"
#include "geometry/src/span_crossings.h"

namespace
{

// Part of a piece of the curve that runs one way along its chord, so that it can't cross itself.
struct Run {
    zr::Span span;
    const zr::Span* piece;
    double start, size; // places in the piece

    double parameter(const ZrGeCurve3d& curve, double place) const
    {
        return curve.parameterOf(*piece, start + size * place);
    }
};

ZrGeVector3d chordOf(const zr::Span& span)
{
    return span.poles.back().point() - span.poles.front().point();
}

bool runsAlong(const zr::Span& span, const ZrGeVector3d& way)
{
    for (std::size_t i = 1; i < span.poles.size(); ++i)
        if (!((span.poles[i].point() - span.poles[i - 1].point()).dotProduct(way) > 0))
            return false;
    return true;
}

bool runsOneWay(const zr::Span& span)
{
    return runsAlong(span, chordOf(span));
}

// Then they meet where the one goes on in the other, and nowhere else.
bool runOneWay(const zr::Span& span, const zr::Span& next)
{
    const ZrGeVector3d way = chordOf(span).normal() + chordOf(next).normal();
    return span.poles.back().point().isEqualTo(next.poles.front().point()) && runsAlong(span, way) &&
           runsAlong(next, way);
}

// Others write the first corner of an outline once more as its last one: nothing lies between the two.
bool hasLength(const zr::Span& piece, double tolerance)
{
    const ZrGeBoundBlock3d box = piece.polesBox();
    return box.minPoint().distanceTo(box.maxPoint()) > tolerance;
}

void addRuns(std::vector<Run>& runs, Run run)
{
    constexpr double smallest = 1.0 / 256; // a cusp never runs one way
    if (run.size <= smallest || runsOneWay(run.span)) {
        runs.push_back(std::move(run));
        return;
    }
    zr::Span left, right;
    run.span.halve(left, right);
    const double half = run.size / 2;
    addRuns(runs, {std::move(left), run.piece, run.start, half});
    addRuns(runs, {std::move(right), run.piece, run.start + half, half});
}

} // namespace

std::vector<SelfCrossing> selfCrossings(const ZrGeCurve3d& curve)
{
    const auto block = curve.orthoBoundBlock();
    const double tolerance = std::max(1e-10 * block.maxPoint().distanceTo(block.minPoint()),
                                      zr::roundingAt(block.isEmpty() ? ZrGePoint3d() : block.maxPoint()));
    const auto pieces = curve.keptSpans();
    std::vector<Run> runs;
    for (const auto& piece : *pieces)
        if (hasLength(piece, tolerance))
            addRuns(runs, {piece, &piece, 0, 1});
    std::vector<ZrGeBoundBlock3d> boxes;
    std::vector<zr::FlatBox> flat; // as seen along the Z axis, to find those that may meet
    for (const auto& run : runs) {
        boxes.push_back(run.span.polesBox());
        const ZrGePoint3d low = boxes.back().minPoint(), high = boxes.back().maxPoint();
        flat.push_back(zr::FlatBox::around({low.x, low.y}, {high.x, high.y}));
    }
    const zr::BoxTree tree(std::move(flat));

    constexpr double atEnd = 1e-6;
    // The share of a run at its end that can't be told from the end.
    const auto endOf = [&](std::size_t run) {
        const double size = boxes[run].minPoint().distanceTo(boxes[run].maxPoint());
        return std::max(atEnd, 4 * tolerance / size);
    };
    std::vector<SelfCrossing> crossings;
    std::vector<std::size_t> others;
    for (std::size_t i = 0; i < runs.size(); ++i) {
        others.clear();
        tree.visit(tree.box(i), [&](std::size_t j) {
            if (j > i && !boxes[i].isDisjoint(boxes[j]))
                others.push_back(j);
        });
        std::ranges::sort(others);
        for (const std::size_t j : others) {
            if (j == i + 1 && runOneWay(runs[i].span, runs[j].span))
                continue;
            std::vector<zr::SpanCrossing> found;
            zr::crossSpans(runs[i].span, runs[j].span, nullptr, tolerance, found);
            for (const auto& [first, second, kind] : found) {
                const bool goesOn = j == i + 1 && first > 1 - endOf(i) && second < endOf(j);
                const bool closes =
                    i == 0 && j + 1 == runs.size() && first < endOf(i) && second > 1 - endOf(j);
                if (goesOn || closes || kind == zr::SpanCrossing::BeginsToLieOn)
                    continue;
                crossings.push_back({runs[i].parameter(curve, first), runs[j].parameter(curve, second)});
            }
        }
    }
    return crossings;
}
