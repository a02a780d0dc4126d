/*
 * Finds the loops of curves round a place and makes a TracedArea of them. traceAround() opens
 * objects only as the search asks for them, while traceAcrossGaps() puts the curves of all of them
 * into one net and joins ends across a gap. Both tag curves with the index of their object, and
 * areaOf() turns the tags back into ids. The marks reduce a loop to its box, length and middle, so
 * that areas found from different points can be compared.
 */
#include "boundaries/private/traced_loops.h"

#include <algorithm>
#include <cmath>

#include "boundaries/side_gaps.h"
#include "geometry/rounding.h"
#include "geometry/samples.h"

std::vector<ZrGePoint2d> outlineOf(const TracedLoop& loop, double tolerance)
{
    std::vector<ZrGePoint2d> outline;
    for (const auto& curve : loop.curves) {
        // The tolerance is a share of each curve's length: 1e-5 of a curve 200 long allows 0.002.
        const auto points = zr::samplesOf(*curve, tolerance * curve->inSpace().length());
        outline.insert(outline.end(), points.begin(), points.end());
    }
    return outline;
}

std::pair<ZrGePoint2d, ZrGePoint2d> boxOf(const TracedLoop& loop)
{
    ZrGeBoundBlock2d all;
    for (const auto& curve : loop.curves) {
        ZrGePoint2d min, max;
        curve->boundBlock().getMinMaxPoints(min, max);
        all.extend(min);
        all.extend(max);
    }
    std::pair<ZrGePoint2d, ZrGePoint2d> box;
    all.getMinMaxPoints(box.first, box.second);
    return box;
}

namespace
{

double lengthOf(const TracedLoop& loop)
{
    double length = 0;
    for (const auto& curve : loop.curves)
        length += curve->inSpace().length();
    return length;
}

// Of what the loop encloses, but for the chords of bent curves.
ZrGePoint2d middleOf(const TracedLoop& loop)
{
    constexpr double tolerance = 1e-5;
    const std::vector<ZrGePoint2d> outline = outlineOf(loop, tolerance);
    ZrGeVector2d moment;
    double area = 0; // twice
    // A fan of triangles from the first point, each weighted with twice its area. A square of side
    // 2 at the origin gives moments that add up to (8, 8) and a doubled area of 8, so its middle
    // is (1, 1). The direction of the loop doesn't matter, as both sums change sign together.
    for (std::size_t i = 1; i + 1 < outline.size(); ++i) {
        const ZrGeVector2d a = outline[i] - outline[0], b = outline[i + 1] - outline[0];
        moment += (a + b) * (a.crossProduct(b) / 3);
        area += a.crossProduct(b);
    }
    // A loop that encloses nothing has no such middle; its first point serves, which avoids
    // dividing by zero.
    return area == 0 ? outline[0] : outline[0] + moment / area;
}

// What rounding leaves between two places where curves meet at nearly the same one.
bool isSliver(const std::unique_ptr<ZrGeCurve2d>& curve)
{
    const ZrGePoint2d start = curve->startPoint();
    const double rounding = 4 * zr::roundingAt({start.x, start.y, 0});
    // Both tests are needed: a full circle ends where it starts too, and only its length tells it
    // from a sliver.
    return start.distanceTo(curve->endPoint()) <= rounding && curve->inSpace().length() <= rounding;
}

TracedArea areaOf(zr::FoundArea found, const ZrDbObjectIdArray& objects)
{
    TracedArea area;
    // The order matters: an empty list of loops means Open only if the point neither lies on a
    // curve nor beside what was met.
    area.result = found.isOnCurve       ? TraceResult::OnObject
                  : found.isBeside      ? TraceResult::Beside
                  : found.loops.empty() ? TraceResult::Open
                                        : TraceResult::Found;
    area.openEnds = std::move(found.openEnds);
    for (zr::CurveNet::Loop& each : found.loops) {
        TracedLoop& loop = area.loops.emplace_back();
        loop.curves = std::move(each.curves);
        // A single curve is the whole loop, so it stays however short it is.
        if (loop.curves.size() > 1)
            std::erase_if(loop.curves, isSliver);
        loop.hasGap = each.hasGap;
        // With three objects the tags 0 to 2 name them, and the lines from linesToSides() have 3.
        // Such a line belongs to no object, but shows that the loop had a gap.
        for (const std::size_t tag : each.tags)
            if (static_cast<int>(tag) < objects.length())
                loop.objects.append(objects[static_cast<int>(tag)]);
            else // a line that closes it
                loop.hasGap = true;
    }
    return area;
}

} // namespace

TracedArea traceAround(const TracedPlace& plane, double size, double farthest,
                       const std::vector<ZrDbStub*>& objects, const FindObjects& find,
                       const zr::GivesUp& givesUp, const ZrGeVector2d* ray, const LeftOut& isLeftOut)
{
    // Lists objects in the order in which the search opens them. The tag is the length before the
    // object is appended, so an object has to be appended even if it gave no curves, or later tags
    // would name the wrong one.
    ZrDbObjectIdArray opened;
    const zr::PlaceOfCurves place{static_cast<zr::PlaceOfCurves::Object>(objects.size()), find,
                                  [&](zr::PlaceOfCurves::Object object, std::vector<zr::NetCurve>& curves) {
                                      addCurvesOf(objects[object], static_cast<std::size_t>(opened.length()),
                                                  plane, givesUp, curves, isLeftOut);
                                      opened.append(objects[object]);
                                  },
                                  [&](zr::PlaceOfCurves::Object object) { return isBody(objects[object]); }};
    // The search fills opened before areaOf() runs, which sees it by reference.
    return areaOf(ray ? zr::areaAlong(*ray, plane.place, size, farthest, place, givesUp)
                      : zr::areaAround(plane.place, size, farthest, place, givesUp),
                  opened);
}

TracedArea traceAcrossGaps(const ZrDbObjectIdArray& objects, const TracedPlace& plane, double gap,
                           Joined joins, const zr::GivesUp& givesUp, const LeftOut& isLeftOut)
{
    std::vector<zr::NetCurve> curves = curvesOf(objects, plane, givesUp, isLeftOut);
    // linesToSides() gets a copy, in which it notes meetings; the net is then made of the
    // untouched curves and the new lines, whose tag lies just past the last object.
    if (joins == Joined::Sides)
        std::ranges::move(linesToSides(curves, gap, static_cast<std::size_t>(objects.length()), givesUp),
                          std::back_inserter(curves));
    auto loops = zr::CurveNet(std::move(curves), gap, givesUp).around(plane.place);
    return areaOf(loops ? zr::FoundArea{std::move(*loops), false, false, {}}
                        : zr::FoundArea{{}, true, false, {}},
                  objects);
}

bool TracedArea::hasGap() const
{
    // Only the outline counts, which comes first; a gap joined in an island doesn't matter here.
    return !loops.empty() && loops.front().hasGap;
}

AreaMark TracedLoop::mark() const
{
    const auto [min, max] = boxOf(*this);
    return {min, max, middleOf(*this), lengthOf(*this)};
}

AreaMark TracedArea::mark() const
{
    return loops.empty() ? AreaMark() : loops.front().mark();
}

bool AreaMark::operator==(const AreaMark& other) const
{
    // At a length of 12 the corners may differ by 1.2e-6 and the middles by 0.0012. The halves of
    // a 3 by 4 rectangle agree in box and length, but their middles lie about 1.67 apart. Two
    // empty marks are equal, as all their differences are 0.
    const double near = 1e-7 * length; // a corner may lie that far off when the view is large
    const double side = 1e-4 * length; // both parts of a rectangle that a diagonal divides differ in it alone
    return min.distanceTo(other.min) <= near && max.distanceTo(other.max) <= near &&
           std::fabs(length - other.length) <= near && middle.distanceTo(other.middle) <= side;
}
