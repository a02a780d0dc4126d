// From far away a curve is kept as a few strokes, which a window can miss that reaches the curve itself.
#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbLine.h"
#include "geometry/curves3d.h"
#include "runtime/ZrRxClass.h"
#include "selection/private/query_search.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{

// The middle of the part that lies in it, as a share of the way.
std::optional<double> partIn(const DisplayRect& window, const ZrGePoint3d& from, const ZrGePoint3d& to)
{
    // Each axis can only narrow the two shares, start upwards and end downwards, so some of the
    // way lies in the window as long as start is not beyond end.
    double start = 0, end = 1; // of the way that lies in it
    const auto cut = [&](double place, double way, double low, double high) {
        // A way that keeps its place on this axis would divide by zero below. It lies between the
        // two sides for its whole length or not at all.
        if (way == 0)
            return place >= low && place <= high;
        // From 0 with a way of 10, sides at 2 and 6 give the shares 0.2 and 0.6. From 10 with a
        // way of -10 they give 0.8 and 0.4, so min and max sort them before they are compared.
        start = std::max(start, std::min((low - place) / way, (high - place) / way));
        end = std::min(end, std::max((low - place) / way, (high - place) / way));
        return start <= end;
    };
    const bool isIn = cut(from.x, to.x - from.x, window.xMin, window.xMax) &&
                      cut(from.y, to.y - from.y, window.yMin, window.yMax);
    return isIn ? std::optional(std::midpoint(start, end)) : std::nullopt;
}

// Where the way from a to b comes so near to the edge.
std::optional<ZrGePoint2d> placeMet(const ZrGePoint2d& from, const ZrGePoint2d& to, const ZrGePoint3d& a,
                                    const ZrGePoint3d& b, double rounding)
{
    // The edge is laid along the x axis, so that a rectangle can test a slanting edge too. One of
    // no length has no direction, and any will do, since its rectangle is a square around the
    // corner.
    const ZrGeVector2d way = to - from, along = way.isZeroLength() ? ZrGeVector2d::kXAxis : way.normal();
    // x is how far along the edge the place lies, y how far beside it. For an edge from (0, 0) to
    // (0, 10) the place (0.5, 4) is 4 along and 0.5 aside.
    const auto seenAlong = [&](const ZrGePoint3d& place) {
        const ZrGeVector2d there = ZrGePoint2d(place.x, place.y) - from;
        return ZrGePoint3d(there.dotProduct(along), there.dotProduct(along.perpVector()), 0);
    };
    const std::optional<double> share =
        partIn({-rounding, -rounding, way.length() + rounding, rounding}, seenAlong(a), seenAlong(b));
    if (!share)
        return {};
    // Turning and shifting keep shares of a way, so the one found along the edge holds between a
    // and b as well.
    const ZrGePoint3d place = a + (b - a) * *share;
    return ZrGePoint2d(place.x, place.y);
}

// Points of a part of the curve, as the viewport sees them.
struct Samples {
    ZrArray<ZrGePoint3d> points;
    ZrArray<double> places;

    // Both lists run in step: places[i] is where on the curve points[i] lies, which lets a single
    // chord be sampled again. Only the points are turned into what the viewport shows.
    Samples(const ZrViewport& viewport, const ZrGeCurve3d& curve, double from, double to, double rounding)
    {
        curve.getSamplePoints(from, to, rounding, points, places);
        for (ZrGePoint3d& point : points)
            point = viewport.cvwtd(point);
    }
    DisplayRect box(double around) const
    {
        // It starts inside out, so that the first point sets all four sides. Without points it
        // stays that way.
        DisplayRect box{INFINITY, INFINITY, -INFINITY, -INFINITY};
        for (const ZrGePoint3d& p : points)
            box = box.united({p.x - around, p.y - around, p.x + around, p.y + around});
        return box;
    }
};

// Visits where it meets the border, behind which corner, until one place is enough.
template <class Visit>
bool reaches(const ZrViewport& viewport, const std::vector<ZrGePoint2d>& border, const ZrGeCurve3d& curve,
             const Visit& isEnough)
{
    // The coarse pass finds the chords worth a closer look, and only these parts of the curve are
    // sampled finely. For a size of 200 that means 2 and then 0.0002.
    constexpr double coarse = 0.01, fine = 1e-6; // of its size: chords may leave it by that
    const ZrGeBoundBlock3d extents = curve.orthoBoundBlock();
    const double size = extents.minPoint().distanceTo(extents.maxPoint());
    const ZrGeInterval range = curve.interval();
    if (curve.type() == ZrGe::kLineSeg3d || size <= 0 || !range.isBounded())
        return false; // lines are drawn as they are
    const Samples chords(viewport, curve, range.lowerBound(), range.upperBound(), coarse * size);
    const DisplayRect box = chords.box(coarse * size);
    for (std::size_t corner = 1; corner < border.size(); ++corner) {
        const ZrGePoint2d &from = border[corner - 1], &to = border[corner];
        // Comparing boxes first spares going through all the chords for an edge that is far from
        // the curve.
        if (!box.meets(DisplayRect{from.x, from.y, from.x, from.y}.united({to.x, to.y, to.x, to.y})))
            continue;
        for (int i = 1; i < chords.points.length(); ++i) {
            if (!placeMet(from, to, chords.points[i - 1], chords.points[i], coarse * size))
                continue;
            // The coarse chord only shows that the curve may come near. The part between its two
            // places is sampled again, and that decides.
            const Samples part(viewport, curve, chords.places[i - 1], chords.places[i], fine * size);
            for (int k = 1; k < part.points.length(); ++k)
                if (const auto place = placeMet(from, to, part.points[k - 1], part.points[k], fine * size);
                    place && isEnough(corner - 1, *place))
                    return true;
        }
    }
    return false;
}

// As fences count it.
double lengthUpTo(const std::vector<ZrGePoint2d>& fence, std::size_t corner, const ZrGePoint2d& place)
{
    // A way counts as its x plus its y, not as the straight distance. On a fence over (0, 0), (3,
    // 4) and (3, 10) the place (3, 6) behind corner 1 is at 2 + 7 = 9.
    const auto lengthOf = [](const ZrGeVector2d& way) { return std::abs(way.x) + std::abs(way.y); };
    double length = lengthOf(place - fence[corner]);
    for (std::size_t i = 0; i < corner; ++i)
        length += lengthOf(fence[i + 1] - fence[i]);
    return length;
}

} // namespace

// Without a fence the first place that counts ends the search. With one, the places are gathered
// in it, and its own answer at the end decides.
bool ZrQueryEntity::Search::reachesCurve(const SelectionView& view, const Candidate& candidate,
                                         const Places& border, Fence* fence)
{
    // Candidates away from the border get no class here, so they are dropped before anything is
    // opened.
    const ZrRxClass* const kind =
        candidate.isAtBorder ? ZrDbObjectId(candidate.entity).objectClass() : nullptr;
    if (!kind || !kind->isDerivedFrom(ZrDbCurve::desc()) || kind == ZrDbLine::desc())
        return false;
    const ZrDbObjectPointer<ZrDbEntity> entity(candidate.entity);
    std::vector<std::unique_ptr<ZrGeCurve3d>> curves;
    if (!entity || entity->getEdges(curves) != Zorv::eOk)
        return false;
    const ViewScale& scale = view.viewport().scale();
    const auto take = [&](std::size_t corner, const ZrGePoint2d& place) {
        const bool isSeen = scale.window.contains({place.x, place.y, place.x, place.y});
        CrossingBox around;
        around.box = view.pixelAround(place);
        // Outside the window a place counts only for a fence, or where the view sets no limits.
        // The strokes themselves are then asked in a small box around it.
        if ((!fence && view.limits() && !isSeen) ||
            !meets(view, candidate, around)) // in a gap of its linetype
            return false;
        if (fence)
            fence->add(
                {lengthUpTo(border, corner, place) * scale.unitsPerDisplay, view.viewport().cvdtsc(place)});
        // A fence makes this false, so that the search goes on to the next place where the curve
        // meets it.
        return !fence;
    };
    for (const auto& curve : curves)
        if (reaches(view.viewport(), border, *curve, take))
            return true;
    return fence && fence->takesWhatRemains();
}
