#include "geometry/offset.h"

#include "geometry/box_tree.h"
#include "geometry/composite.h"
#include "geometry/intersect.h"
#include "geometry/nurbs.h"
#include "geometry/src/spans.h"
#include "geometry/util.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

namespace
{

using Curve = std::unique_ptr<ZrGeCurve3d>;

// Where the parallels of two lines beside a corner would meet, and how the lines run.
struct Tip {
    ZrGePoint3d point;
    ZrGeVector3d in, out;
};

struct Part {
    Curve curve;
    bool isCorner = false; // an arc about a corner of the source
    bool startIsCut = false, endIsCut = false;
    std::optional<Tip> tip = {}; // of the corner
};

bool isStraight(const zr::Span& span)
{
    const ZrGePoint3d start = span.poles.front().point();
    const ZrGeVector3d way = span.poles.back().point() - start;
    const double length = way.length(), bow = 1e-7 * length;
    return length > 0 && std::ranges::all_of(span.poles, [&](const zr::Span::Pole& pole) {
               const ZrGeVector3d step = pole.point() - start;
               const double along = step.dotProduct(way) / length;
               return along >= -bow && along <= length + bow &&
                      step.crossProduct(way).length() <= bow * length;
           });
}

bool isCorner(const zr::Span& before, const zr::Span& after)
{
    constexpr double littleBent = 1e-6; // radians
    const ZrGeVector3d in = before.derivative(1), out = after.derivative(0);
    const double lengths = in.length() * out.length();
    return lengths > 0 && (in.dotProduct(out) < 0 || in.crossProduct(out).length() > littleBent * lengths);
}

Curve sideOf(const ZrGeNurbCurve3d& spline, const std::vector<zr::Span>& spans, std::size_t first,
             std::size_t end)
{
    if (end - first == 1 && isStraight(spans[first]))
        return std::make_unique<ZrGeLineSeg3d>(spans[first].at(0), spans[first].at(1));
    auto side = std::make_unique<ZrGeNurbCurve3d>(spline);
    side->setInterval({spans[first].from, spans[end - 1].to});
    return side;
}

// Splines that were joined of lines and curves have corners: their sides are offset each for itself, and the
// straight ones as lines, which go on until they meet.
std::vector<Curve> sidesOf(const ZrGeCurve3d& curve)
{
    std::vector<Curve> sides;
    for (Curve& piece : piecesOf(curve)) {
        const auto* const spline = dynamic_cast<const ZrGeNurbCurve3d*>(piece.get());
        const auto spans = spline ? spline->spans() : std::vector<zr::Span>();
        std::size_t first = 0;
        for (std::size_t i = 1; i < spans.size(); ++i) {
            const zr::Span &before = spans[i - 1], &after = spans[i];
            if (!isStraight(before) && !isStraight(after) && !isCorner(before, after))
                continue;
            sides.emplace_back(sideOf(*spline, spans, first, i));
            first = i;
        }
        sides.push_back(first == 0 ? std::move(piece) : sideOf(*spline, spans, first, spans.size()));
    }
    return sides;
}

// From its end, or back from its start, to a point that lies ahead on its line or circle. Infinite where it
// doesn't go on, or not that far.
double wayTo(const ZrGePoint3d& point, const ZrGeCurve3d& curve, bool fromEnd)
{
    if (const auto* const line = dynamic_cast<const ZrGeLineSeg3d*>(&curve)) {
        const double way = fromEnd ? (point - line->endPoint()).dotProduct(line->direction())
                                   : (line->startPoint() - point).dotProduct(line->direction());
        return way >= 0 ? way : INFINITY;
    }
    const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(&curve);
    if (!arc)
        return INFINITY;
    constexpr double halfTurn = std::numbers::pi;
    const ZrGeVector3d ray = point - arc->center();
    const double place =
        std::atan2(arc->normal().crossProduct(arc->refVec()).dotProduct(ray), arc->refVec().dotProduct(ray));
    const double turn =
        std::remainder(fromEnd ? place - arc->endAng() : arc->startAng() - place, 2 * halfTurn);
    return turn >= 0 && turn + arc->endAng() - arc->startAng() < 2 * halfTurn ? turn * arc->radius()
                                                                              : INFINITY;
}

void goOn(ZrGeCurve3d& curve, const ZrGePoint3d& point, bool fromEnd)
{
    if (auto* const line = dynamic_cast<ZrGeLineSeg3d*>(&curve))
        *line = fromEnd ? ZrGeLineSeg3d(line->startPoint(), point) : ZrGeLineSeg3d(point, line->endPoint());
    if (auto* const arc = dynamic_cast<ZrGeCircArc3d*>(&curve)) {
        const double turn = wayTo(point, curve, fromEnd) / arc->radius();
        arc->setAngles(arc->startAng() - (fromEnd ? 0 : turn), arc->endAng() + (fromEnd ? turn : 0));
    }
}

// Straight and round ones do, each on its line or circle, to where both come first.
bool goOnUntilTheyMeet(ZrGeCurve3d& before, ZrGeCurve3d& after, const ZrGeTol& tol)
{
    const auto* const first = dynamic_cast<const ZrGeLineSeg3d*>(&before);
    const auto* const second = dynamic_cast<const ZrGeLineSeg3d*>(&after);
    ZrGePoint3d meeting;
    if (first && second) {
        if (!ZrGeLine3d(first->pointOnLine(), first->givenDirection())
                 .intersectWith(ZrGeLine3d(second->pointOnLine(), second->givenDirection()), meeting, tol))
            return false;
    } else {
        const Curve whole(before.extendedCopy()), other(after.extendedCopy());
        const ZrGeCurveCurveInt3d meetings(*whole, *other, tol);
        double least = INFINITY;
        for (int i = 0; i < meetings.numIntPoints(); ++i) {
            const ZrGePoint3d point = meetings.intPoint(i);
            const double way = wayTo(point, before, true) + wayTo(point, after, false);
            if (way < least) {
                least = way;
                meeting = point;
            }
        }
        if (least == INFINITY)
            return false;
    }
    goOn(before, meeting, true);
    goOn(after, meeting, false);
    return true;
}

// As seen along the Z axis; endless curves reach very far.
zr::FlatBox flatBoxOf(const ZrGeCurve3d& curve, double more)
{
    constexpr double farthest = 1e300;
    const auto limited = [=](const ZrGePoint3d& point) {
        return ZrGePoint2d(std::clamp(point.x, -farthest, farthest),
                           std::clamp(point.y, -farthest, farthest));
    };
    const ZrGeBoundBlock3d block = curve.orthoBoundBlock();
    zr::FlatBox box = zr::FlatBox::around(limited(block.minPoint()), limited(block.maxPoint()));
    box.swell(more);
    return box;
}

// Tells whether a curve comes nearer to a point than that.
class Surroundings
{
public:
    Surroundings(const std::vector<Curve>& pieces, double distance)
        : m_pieces(pieces), m_distance(distance), m_tree(boxesOf(pieces))
    {
    }

    bool comeNearer(const ZrGePoint3d& point) const
    {
        zr::FlatBox around = zr::FlatBox::around({point.x, point.y}, {point.x, point.y});
        around.swell(m_distance);
        bool isNear = false;
        m_tree.visit(around,
                     [&](std::size_t i) { isNear = isNear || m_pieces[i]->distanceTo(point) < m_distance; });
        return isNear;
    }

private:
    static std::vector<zr::FlatBox> boxesOf(const std::vector<Curve>& pieces)
    {
        std::vector<zr::FlatBox> boxes;
        for (const Curve& each : pieces)
            boxes.push_back(flatBoxOf(*each, 0));
        return boxes;
    }

    const std::vector<Curve>& m_pieces;
    const double m_distance;
    const zr::BoxTree m_tree;
};

class Offsetter
{
public:
    Offsetter(const ZrGeCurve3d& curve, double distance, const ZrGeVector3d& normal,
              ZrGe::OffsetCrvExtType corners, const ZrGeTol& tol)
        : m_source(curve), m_distance(distance), m_normal(normal.normal(ZrGeTol())), m_corners(corners),
          m_tol(tol), m_isClosed(curve.isClosed(tol))
    {
        if (!curve.interval().isBounded())
            return;
        const ZrGeBoundBlock3d box = curve.orthoBoundBlock();
        m_size = box.minPoint().distanceTo(box.maxPoint());
        for (int i = 0; i < 3; ++i)
            m_farthest = std::max({m_farthest, std::fabs(box.minPoint()[i]), std::fabs(box.maxPoint()[i])});
    }

    // From so far off the source is a dot: no digits are left for its form.
    bool isTooFar() const { return std::fabs(m_distance) > 1e12 * m_size; }

    std::vector<Curve> run() const
    {
        const auto pieces = withoutSlivers(sidesOf(m_source));
        const auto raw = side(pieces, m_distance), other = side(pieces, -m_distance);
        const Surroundings source(pieces, std::fabs(m_distance) - slack());
        auto kept = stretches(raw, other, source);
        for (std::size_t i = 0; i < kept.size(); ++i)
            if (kept[i].isCorner)
                shapeCorner(kept, i, source);
        return chain(std::move(kept));
    }

private:
    // How far off the parallel of a short piece may lie: far from the origin, ends have few digits left to
    // tell its direction by.
    double blur() const { return std::sqrt(0x1p-52 * m_farthest * std::fabs(m_distance)); }

    // What lies no farther apart counts as joined.
    double reach() const { return std::max(1e-6 * (1 + std::fabs(m_distance)), 4 * blur()); }

    // Corners of customers' files often lie there twice, a hair apart. The way of such a piece says nothing,
    // and its parallel would cut the others.
    std::vector<Curve> withoutSlivers(std::vector<Curve> all) const
    {
        const double longest = std::min(reach() / 2, 1e-6 * m_size);
        std::vector<Curve> pieces;
        for (Curve& each : all) {
            const bool isSliver = !pieces.empty() && each->interval().isBounded() &&
                                  each->length() <= longest &&
                                  pieces.back()->endPoint().distanceTo(each->endPoint()) <= longest;
            if (isSliver)
                continue;
            if (!pieces.empty())
                weld(pieces.back(), each);
            pieces.push_back(std::move(each));
        }
        if (m_isClosed && pieces.size() > 1 &&
            pieces.back()->endPoint().distanceTo(pieces.front()->startPoint()) <= longest)
            weld(pieces.back(), pieces.front());
        return pieces;
    }

    // A line goes on to where the other one begins or ends.
    static void weld(Curve& before, Curve& after)
    {
        const ZrGePoint3d end = before->endPoint(), start = after->startPoint();
        if (end.isEqualTo(start))
            return;
        if (dynamic_cast<const ZrGeLineSeg3d*>(after.get()))
            after = std::make_unique<ZrGeLineSeg3d>(end, after->endPoint());
        else if (dynamic_cast<const ZrGeLineSeg3d*>(before.get()))
            before = std::make_unique<ZrGeLineSeg3d>(before->startPoint(), start);
    }

    std::vector<Part> side(const std::vector<Curve>& pieces, double distance) const
    {
        const std::size_t count = pieces.size(), corners = m_isClosed ? count : count - 1;
        std::vector<Curve> parallels;
        for (const Curve& piece : pieces)
            parallels.push_back(parallelCurve(*piece, distance, m_normal, m_tol));
        std::vector<bool> meet(count);
        for (std::size_t i = 0; i < corners; ++i)
            meet[i] = joinNearlyStraight(*pieces[i], parallels[i].get(), parallels[(i + 1) % count].get());
        std::vector<Part> parts;
        for (std::size_t i = 0; i < count; ++i) {
            if (parallels[i])
                parts.push_back({std::move(parallels[i]), false});
            if (i < corners && !meet[i])
                addCorner(parts, *pieces[i], *pieces[(i + 1) % count], distance);
        }
        return parts;
    }

    // Where two lines are bent so little that their crossing can hardly be told, they meet half-way.
    static bool joinNearlyStraight(const ZrGeCurve3d& source, ZrGeCurve3d* before, ZrGeCurve3d* after)
    {
        constexpr double littleBent = 0.01; // radians
        auto* const first = dynamic_cast<ZrGeLineSeg3d*>(before);
        auto* const second = dynamic_cast<ZrGeLineSeg3d*>(after);
        if (!first || !second || first == second)
            return false;
        const ZrGeVector3d in = first->direction(), out = second->direction();
        if (in.dotProduct(out) <= 0 || in.crossProduct(out).length() > littleBent)
            return false;
        const ZrGePoint3d corner = source.endPoint();
        const ZrGeVector3d aside = (first->endPoint() - corner) + (second->startPoint() - corner);
        const ZrGePoint3d meeting = corner + aside / (1 + in.dotProduct(out));
        if ((meeting - first->startPoint()).dotProduct(in) <= 0 ||
            (second->endPoint() - meeting).dotProduct(out) <= 0)
            return false;
        *first = ZrGeLineSeg3d(first->startPoint(), meeting);
        *second = ZrGeLineSeg3d(meeting, second->endPoint());
        return true;
    }

    // On the outer side of a corner an arc about it fills the gap; on the inner side the neighbours cross.
    void addCorner(std::vector<Part>& parts, const ZrGeCurve3d& before, const ZrGeCurve3d& after,
                   double distance) const
    {
        const auto in = before.derivative(before.interval().upperBound(), 1).normal(ZrGeTol());
        const auto out = after.derivative(after.interval().lowerBound(), 1).normal(ZrGeTol());
        const double turn = std::atan2(in.crossProduct(out).dotProduct(m_normal), in.dotProduct(out));
        if (std::fabs(turn) < 1e-9 || (turn > 0) == (distance > 0))
            return;
        const auto corner = before.endPoint();
        const auto from = m_normal.crossProduct(in) * (distance > 0 ? 1 : -1);
        const auto axis = turn > 0 ? m_normal : -m_normal;
        const double radius = std::fabs(distance);
        Part& made = parts.emplace_back(
            Curve(new ZrGeCircArc3d(corner, axis, from, radius, 0, std::fabs(turn))), true);
        if (dynamic_cast<const ZrGeLineSeg3d*>(&before) && dynamic_cast<const ZrGeLineSeg3d*>(&after))
            made.tip = {corner + from * radius + in * radius * std::tan(std::fabs(turn) / 2), in, out};
    }

    // Cut wherever validity can change; a stretch is good when its middle is.
    std::vector<Part> stretches(const std::vector<Part>& raw, const std::vector<Part>& other,
                                const Surroundings& source) const
    {
        std::vector<const ZrGeCurve3d*> cutters;
        for (const auto* parts : {&raw, &other})
            for (const auto& part : *parts)
                cutters.push_back(part.curve.get());
        std::vector<ZrGeCircArc3d> ends;
        if (!m_isClosed)
            ends = {{m_source.startPoint(), m_normal, std::fabs(m_distance)},
                    {m_source.endPoint(), m_normal, std::fabs(m_distance)}};
        for (const auto& end : ends)
            cutters.push_back(&end);
        std::vector<zr::FlatBox> boxes;
        for (const auto* cutter : cutters)
            boxes.push_back(flatBoxOf(*cutter, 1e-9));
        const zr::BoxTree tree(std::move(boxes));

        std::vector<Part> kept;
        for (std::size_t i = 0; i < raw.size(); ++i) {
            if (ZrGeUtil::gBreakFunc && ZrGeUtil::gBreakFunc())
                return {};
            const auto range = raw[i].curve->interval();
            std::vector<double> cuts{range.lowerBound(), range.upperBound()};
            tree.visit(tree.box(i), [&](std::size_t j) {
                if (j == i)
                    return;
                const ZrGeCurveCurveInt3d meeting(*raw[i].curve, *cutters[j], m_tol);
                for (int k = 0; k < meeting.numIntPoints(); ++k) {
                    double own = 0, their = 0;
                    meeting.getIntParams(k, own, their);
                    cuts.push_back(own);
                }
            });
            if (dynamic_cast<const ZrGeOffsetCurve3d*>(raw[i].curve.get()))
                for (const auto& [first, second] : selfCrossings(*raw[i].curve)) {
                    cuts.push_back(first);
                    cuts.push_back(second);
                }
            std::sort(cuts.begin(), cuts.end());
            keepGood(kept, raw[i], cuts, source);
        }
        return kept;
    }

    // Good neighbours stay together: where a curve only touches another one, it isn't cut.
    static void keepGood(std::vector<Part>& kept, const Part& part, const std::vector<double>& cuts,
                         const Surroundings& source)
    {
        const double shortest = 1e-9 * part.curve->interval().length();
        double from = cuts.front(), to = from;
        for (std::size_t k = 1; k < cuts.size(); ++k) {
            if (cuts[k] - cuts[k - 1] <= shortest)
                continue;
            if (!source.comeNearer(part.curve->evalPoint((cuts[k - 1] + cuts[k]) / 2))) {
                to = cuts[k];
                continue;
            }
            keep(kept, part, from, to);
            from = to = cuts[k];
        }
        keep(kept, part, from, to);
    }

    double slack() const
    {
        const double rounding = 1e-15 * std::fabs(m_distance);
        return std::min(std::max(1e-7 * (1 + std::fabs(m_distance)), blur()), 1e-5 * m_size + rounding);
    }

    // Where a smooth curve is bent as tightly as the distance, its offset turns back on itself. Bits of that
    // are too near by less than can be told.
    void dropCrumbs(std::vector<std::vector<Curve>>& chains) const
    {
        const double longest = 4 * std::sqrt(2 * slack() * std::fabs(m_distance));
        const auto isCrumb = [&](const std::vector<Curve>& chain) {
            double length = 0;
            for (const Curve& each : chain)
                length += dynamic_cast<const ZrGeOffsetCurve3d*>(each.get()) ? each->length() : INFINITY;
            return length < longest;
        };
        if (!std::ranges::all_of(chains, isCrumb))
            std::erase_if(chains, isCrumb);
    }

    static void keep(std::vector<Part>& kept, const Part& part, double from, double to)
    {
        const ZrGeInterval whole = part.curve->interval();
        const double shortest = 1e-9 * whole.length();
        if (to - from <= shortest)
            return;
        Curve stretch(part.curve->copy());
        const bool startIsCut = from > whole.lowerBound() + shortest;
        const bool endIsCut = to < whole.upperBound() - shortest;
        if ((!startIsCut && !endIsCut) || stretch->setInterval({from, to}))
            kept.push_back({std::move(stretch), part.isCorner, startIsCut, endIsCut, part.tip});
    }

    // A line that ends with the curve, or begins there, and runs as it does: splines go on along it.
    static Curve tangentAt(const ZrGeCurve3d& curve, bool atEnd)
    {
        const ZrGeInterval range = curve.interval();
        const double place = atEnd ? range.upperBound() : range.lowerBound();
        const ZrGePoint3d end = curve.evalPoint(place);
        const ZrGeVector3d way = curve.derivative(place, 1);
        return atEnd ? std::make_unique<ZrGeLineSeg3d>(end - way, end)
                     : std::make_unique<ZrGeLineSeg3d>(end, end + way);
    }

    static bool goesOnByItself(const ZrGeCurve3d& curve)
    {
        return dynamic_cast<const ZrGeLineSeg3d*>(&curve) || dynamic_cast<const ZrGeCircArc3d*>(&curve);
    }

    // Lines and arcs reach the meeting themselves; the corner holds what splines lack to it. It stays
    // round where they don't meet.
    void extendSides(Curve& before, Curve& after, Curve& corner) const
    {
        Curve straightOn = goesOnByItself(*before) ? nullptr : tangentAt(*before, true);
        Curve straightBack = goesOnByItself(*after) ? nullptr : tangentAt(*after, false);
        if (!goOnUntilTheyMeet(straightOn ? *straightOn : *before, straightBack ? *straightBack : *after,
                               m_tol))
            return;
        std::vector<Curve> lines;
        if (straightOn)
            lines.push_back(std::make_unique<ZrGeLineSeg3d>(before->endPoint(), straightOn->endPoint()));
        if (straightBack)
            lines.push_back(std::make_unique<ZrGeLineSeg3d>(straightBack->startPoint(), after->startPoint()));
        corner = lines.empty() ? nullptr : joined(std::move(lines));
    }

    struct Meeting {
        double way = INFINITY; // along what goes on
        double place = 0;      // on what is met
    };
    Meeting firstMeeting(const ZrGeCurve3d& goesOn, bool fromEnd, const ZrGeCurve3d& met) const
    {
        const Curve whole(goesOn.extendedCopy());
        const ZrGeCurveCurveInt3d meetings(*whole, met, m_tol);
        Meeting first;
        for (int i = 0; i < meetings.numIntPoints(); ++i) {
            const double way = wayTo(meetings.intPoint(i), goesOn, fromEnd);
            if (way >= first.way)
                continue;
            first.way = way;
            double own = 0;
            meetings.getIntParams(i, own, first.place);
        }
        return first;
    }

    // Whoever crosses a line of the source is too near to it for longer than a step.
    bool isFree(const ZrGePoint3d& from, const ZrGePoint3d& to, const Surroundings& source) const
    {
        constexpr double most = 1000; // tips of needles lie anywhere
        const double steps = std::ceil(from.distanceTo(to) / std::fabs(m_distance)) + 1;
        if (steps > most)
            return false;
        for (double step = 1; step <= steps; ++step)
            if (source.comeNearer(from + (to - from) * (step / steps)))
                return false;
        return true;
    }

    // Where another part cuts the corner off, its one side goes on to that part, which ends there. A short
    // side beyond the corner has no parallel left: the way leads round its tip, and along where that would
    // be.
    void extendSide(Curve& side, bool fromEnd, ZrGeCurve3d& cutter, Part& corner,
                    const Surroundings& source) const
    {
        Curve straight = goesOnByItself(*side) ? nullptr : tangentAt(*side, fromEnd);
        ZrGeCurve3d& goesOn = straight ? *straight : *side;
        Meeting meeting = firstMeeting(goesOn, fromEnd, cutter);
        const bool isRoundTip = corner.tip && dynamic_cast<const ZrGeLineSeg3d*>(&goesOn) &&
                                wayTo(corner.tip->point, goesOn, fromEnd) < meeting.way;
        if (isRoundTip) {
            const auto& [tip, in, out] = *corner.tip;
            meeting = firstMeeting(fromEnd ? ZrGeLineSeg3d(tip - out, tip) : ZrGeLineSeg3d(tip, tip + in),
                                   fromEnd, cutter);
        }
        const ZrGeInterval range = cutter.interval();
        const ZrGePoint3d start = fromEnd ? side->endPoint() : side->startPoint(),
                          end = cutter.evalPoint(meeting.place);
        if (meeting.way == INFINITY ||
            (isRoundTip &&
             !(isFree(start, corner.tip->point, source) && isFree(corner.tip->point, end, source))) ||
            !cutter.setInterval(fromEnd ? ZrGeInterval(meeting.place, range.upperBound())
                                        : ZrGeInterval(range.lowerBound(), meeting.place)))
            return;
        const auto between = [&](const ZrGePoint3d& from, const ZrGePoint3d& to) {
            return fromEnd ? std::make_unique<ZrGeLineSeg3d>(from, to)
                           : std::make_unique<ZrGeLineSeg3d>(to, from);
        };
        const ZrGePoint3d reached = isRoundTip ? corner.tip->point : end;
        std::vector<Curve> lines;
        if (straight)
            lines.push_back(between(start, reached));
        else
            goOn(*side, reached, fromEnd);
        if (isRoundTip)
            lines.push_back(between(reached, end));
        if (!fromEnd)
            std::ranges::reverse(lines);
        corner.curve = lines.empty() ? nullptr : joined(std::move(lines));
    }

    // The arc about a corner gives way to a straight cut, or to both sides going on until they meet.
    void shapeCorner(std::vector<Part>& kept, std::size_t i, const Surroundings& source) const
    {
        const bool startIsCut = kept[i].startIsCut, endIsCut = kept[i].endIsCut;
        if (m_corners == ZrGe::kFillet || (startIsCut && endIsCut))
            return;
        auto& corner = kept[i].curve;
        if (m_corners == ZrGe::kChamfer) {
            if (!startIsCut && !endIsCut)
                corner = Curve(new ZrGeLineSeg3d(corner->startPoint(), corner->endPoint()));
            return;
        }
        // Where the offset falls into several parts, the next one needn't be the neighbour.
        Curve &before = kept[(i + kept.size() - 1) % kept.size()].curve,
              &after = kept[(i + 1) % kept.size()].curve;
        if (!before || !after || before == after ||
            before->endPoint().distanceTo(corner->startPoint()) > reach() ||
            after->startPoint().distanceTo(corner->endPoint()) > reach())
            return;
        if (startIsCut)
            extendSide(after, false, *before, kept[i], source);
        else if (endIsCut)
            extendSide(before, true, *after, kept[i], source);
        else
            extendSides(before, after, corner);
    }

    static Curve joined(std::vector<Curve> pieces)
    {
        auto chain = std::make_unique<ZrGeCompositeCurve3d>();
        for (auto& piece : pieces)
            chain->append(std::move(piece));
        return chain;
    }

    std::vector<Curve> chain(std::vector<Part> parts) const
    {
        std::erase_if(parts, [](const Part& part) { return !part.curve; });
        std::vector<std::vector<Curve>> chains;
        for (auto& part : parts) {
            const bool goesOn = !chains.empty() && chains.back().back()->endPoint().distanceTo(
                                                       part.curve->startPoint()) <= reach();
            if (!goesOn)
                chains.emplace_back();
            for (Curve& piece : piecesOf(*part.curve))
                chains.back().push_back(std::move(piece));
        }
        // The source's own start is no end of a closed curve.
        if (m_isClosed && chains.size() > 1 &&
            chains.back().back()->endPoint().distanceTo(chains.front().front()->startPoint()) <= reach()) {
            for (auto& curve : chains.front())
                chains.back().push_back(std::move(curve));
            chains.erase(chains.begin());
        }
        dropCrumbs(chains);
        std::vector<Curve> results;
        for (auto& chain : chains) {
            auto pieces = withoutSlivers(std::move(chain));
            results.push_back(pieces.size() == 1 ? std::move(pieces.front()) : joined(std::move(pieces)));
        }
        return results;
    }

    const ZrGeCurve3d& m_source;
    double m_distance;
    ZrGeVector3d m_normal;
    ZrGe::OffsetCrvExtType m_corners;
    ZrGeTol m_tol;
    bool m_isClosed;
    double m_size = INFINITY; // of the source
    double m_farthest = 0;    // of its coordinates
};

} // namespace

std::vector<std::unique_ptr<ZrGeCurve3d>> trimmedOffset(const ZrGeCurve3d& curve, double distance,
                                                        const ZrGeVector3d& normal,
                                                        ZrGe::OffsetCrvExtType corners, const ZrGeTol& tol)
{
    if (!std::isfinite(distance) || !(normal.length() > 0))
        return {};
    const Offsetter offsetter(curve, distance, normal, corners, tol);
    return offsetter.isTooFar() ? std::vector<Curve>() : offsetter.run();
}

void ZrGeCurve3d::getTrimmedOffset(double distance, const ZrGeVector3d& normal, ZrArray<ZrGeCurve3d*>& curves,
                                   ZrGe::OffsetCrvExtType corners, const ZrGeTol& tol) const
{
    for (auto& curve : trimmedOffset(*this, distance, normal, corners, tol))
        curves.append(curve.release());
}

std::unique_ptr<ZrGeCurve3d> parallelCurve(const ZrGeCurve3d& curve, double distance,
                                           const ZrGeVector3d& direction, const ZrGeTol& tol)
{
    const auto normal = direction.normal(ZrGeTol());
    const auto across = [&](const ZrGeLinearEnt3d& line) {
        return normal.crossProduct(line.direction()) * distance;
    };
    if (const auto* line = dynamic_cast<const ZrGeLineSeg3d*>(&curve))
        return std::make_unique<ZrGeLineSeg3d>(line->startPoint() + across(*line),
                                               line->endPoint() + across(*line));
    if (const auto* line = dynamic_cast<const ZrGeLinearEnt3d*>(&curve)) {
        Curve moved(line->copy());
        moved->transformBy(ZrGeMatrix3d::translation(across(*line)));
        return moved;
    }
    if (const auto* arc = dynamic_cast<const ZrGeCircArc3d*>(&curve)) {
        const double radius = arc->radius() + (arc->normal().dotProduct(normal) > 0 ? -distance : distance);
        if (!(radius > tol.equalPoint()))
            return nullptr;
        auto result = std::make_unique<ZrGeCircArc3d>(*arc);
        result->setRadius(radius);
        return result;
    }
    return std::make_unique<ZrGeOffsetCurve3d>(curve, normal, distance);
}
