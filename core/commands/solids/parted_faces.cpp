/*
 * Finds the piece of a flat solid face that surrounds a place, where drawn curves cut the face up.
 * The curves of the space worked in are reduced to those in the face's plane, joined by the face's
 * own edges and sorted by their distance from the place. Growing groups of the nearest are tried
 * first; if none encloses the place closely enough, the whole face is divided by all the drawn
 * curves. The sorted list and the lists for the kernel hold plain pointers, so the lists that own
 * the curves must outlive them.
 */
#include "solids/parted_faces.h"

#include <algorithm>
#include <cmath>

#include "application/shown_space.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbSpace.h"
#include "geometry/boxes.h"
#include "geometry/curves3d.h"
#include "geometry/nurbs.h"
#include "geometry/plane.h"
#include "modeler/solid.h"
#include "regeneration/shown_objects.h"
#include "requests/meant_places.h"
#include "solids/solid_making.h"
#include "viewports/ZrViewport.h"

namespace
{
// Samples the start, a third and the end. The third catches an arc that stands on the plane with
// both ends in it, and also a wave that crosses the plane again halfway, which a sample in the
// middle would miss. Unbounded curves fail before a sample is taken.
bool isInPlane(const ZrGePlane& plane, const ZrGeCurve3d& curve)
{
    const ZrGeInterval range = curve.interval();
    const auto isIn = [&](double share) {
        return !isSize(plane.signedDistanceTo(curve.evalPoint(range.lowerBound() + range.length() * share)));
    };
    return range.isBounded() && isIn(0) && isIn(1. / 3) && isIn(1);
}

zr::FaceCurves curvesIn(const ZrGePlane& plane)
{
    zr::FaceCurves curves;
    const ZrDbSpace* const space = zrdbSpaceOf(workedSpaceId());
    for (ZrDbStub* stub = space ? space->first() : nullptr; stub; stub = ZrDbSpace::next(stub, true)) {
        const ZrDbObjectPointer<ZrDbCurve> curve{ZrDbObjectId(stub)};
        zr::FaceCurves pieces;
        if (!curve || !isSwitchedOn(*GetCurVP(), *curve) || curve->getEdges(pieces) != Zorv::eOk)
            continue;
        // Each piece is tested by itself, so a curve can give some of its pieces and lose the
        // rest.
        for (auto& piece : pieces)
            if (isInPlane(plane, *piece))
                curves.push_back(std::move(piece));
    }
    return curves;
}

// Half the side of the smallest cube round the place that reaches the box.
double reachTo(const ZrGePoint3d& place, const ZrGePoint3d& low, const ZrGePoint3d& high)
{
    // Stays 0 when the place is within the box. From (0, 0, 0) to a box from (2, -1, 0) to (5, 1,
    // 0) the largest gap is the 2 along x.
    double reach = 0;
    for (int i = 0; i < 3; ++i)
        reach = std::max({reach, low[i] - place[i], place[i] - high[i]});
    return reach;
}

// Strict on all sides: with reach 10 round 0 a box up to 9 passes and one up to 10 doesn't, since
// a line that was left out may begin there.
bool liesWithin(const zr::Shape& area, const ZrGePoint3d& place, double reach)
{
    const ZrGePoint3d &low = area.box().minPoint(), &high = area.box().maxPoint();
    for (int i = 0; i < 3; ++i)
        if (low[i] <= place[i] - reach || high[i] >= place[i] + reach)
            return false;
    return true;
}

struct NearLine {
    double reach;
    const ZrGeCurve3d* curve;
};

// The nearest first.
std::vector<NearLine> sortedFrom(const ZrGePoint3d& place, const zr::FaceCurves& drawn,
                                 const zr::FaceCurves& border)
{
    std::vector<NearLine> lines;
    for (const zr::FaceCurves* const curves : {&drawn, &border})
        for (const auto& curve : *curves) {
            const ZrGeBoundBlock3d box = curve->orthoBoundBlock();
            lines.push_back({reachTo(place, box.minPoint(), box.maxPoint()), curve.get()});
        }
    std::ranges::stable_sort(lines, {}, &NearLine::reach);
    return lines;
}

zr::SharedShape squareRound(const ZrGePlane& plane, double halfSide)
{
    const ZrGeVector3d x = plane.xAxis() * halfSide, y = plane.yAxis() * halfSide;
    const ZrGePoint3d& middle = plane.pointOnPlane();
    const ZrGePolyline3d outline(
        {middle - x - y, middle + x - y, middle + x + y, middle - x + y, middle - x - y});
    const auto areas = zr::shapeKernel()->areas({&outline}, 0, plane.normal());
    return areas.size() == 1 ? areas.front() : nullptr;
}

// What lies beyond the area that the nearest lines enclose can't part that. Null: few lines enclose none;
// with most of them it takes as long as with all.
zr::SharedShape partWithinNearest(const std::vector<NearLine>& lines, const ZrGePlane& plane)
{
    constexpr std::size_t few = 16, more = 4;
    zr::Curves nearest;
    // 300 lines are tried with the nearest 16, then 64; 64 lines or fewer skip the loop and give
    // null.
    for (std::size_t count = few; count * more < lines.size(); count *= more) {
        // The nearest line left out: neither it nor those after it come closer than this.
        const double reach = lines[count].reach;
        while (nearest.size() < count)
            nearest.push_back(lines[nearest.size()].curve);
        // The cube of that reach cuts the plane at most some 1.73 times the reach from the place,
        // so a square of twice the reach holds the whole cut, however the plane leans.
        const zr::SharedShape square = reach > 0 ? squareRound(plane, 2 * reach) : nullptr;
        const zr::SharedShape part =
            square ? zr::shapeKernel()->partRound(plane.pointOnPlane(), square, nearest).shape : nullptr;
        if (part && liesWithin(*part, plane.pointOnPlane(), reach))
            return part;
    }
    return nullptr;
}

// Boxes tell most apart; an area with many holes takes long to measure.
bool isAsLarge(const zr::SharedShape& part, const zr::SharedShape& whole)
{
    constexpr double near = 1e-9;
    const auto size = [](const zr::Shape& shape) {
        return (shape.box().maxPoint() - shape.box().minPoint()).length();
    };
    // A diagonal across a rectangle leaves triangles with the box of the whole, so equal boxes
    // still need their areas compared.
    if (size(*part) < size(*whole) * (1 - near))
        return false;
    zr::AreaProperties one, other;
    zr::shapeKernel()->areaProperties(part, one);
    zr::shapeKernel()->areaProperties(whole, other);
    return one.area > other.area * (1 - near);
}
} // namespace

zr::SharedShape partOfArea(const zr::SharedShape& area, const zr::FaceCurves& lines, const ZrGePoint3d& place)
{
    zr::Curves borrowed;
    for (const auto& line : lines)
        borrowed.push_back(line.get());
    return zr::shapeKernel()->partRound(place, area, borrowed).shape;
}

std::optional<zr::SharedShape> partOfFace(const SeenFace& face, const ZrGeVector3d& outwards, PartFor use)
{
    const ZrGePlane plane(face.hit.point, outwards);
    const zr::FaceCurves drawn = curvesIn(plane);
    const ZrDbObjectPointer<ZrDb3dSolid> solid(face.solid);
    if (drawn.empty() || !solid)
        return nullptr;
    const zr::Shape& shape = *solid->shape();
    zr::FaceCurves border;
    for (const int edge : shape.edgesOf(face.hit.face))
        if (auto curve = shape.edgeCurve(edge))
            border.push_back(std::move(curve));
    const zr::SharedShape whole = zr::shapeKernel()->flatFace(solid->shape(), face.hit.face).shape;
    zr::SharedShape part = partWithinNearest(sortedFrom(face.hit.point, drawn, border), plane);
    constexpr std::size_t most = 1000; // lines, in some tenths of a second
    // With exactly 1000 the pointer still gets its answer; a click waits for any number.
    if (!part && use == PartFor::Pointer && drawn.size() > most)
        return std::nullopt;
    // Starts from the whole face, so its border needn't be among the lines.
    if (!part)
        part = partOfArea(whole, drawn, face.hit.point);
    return part && !isAsLarge(part, whole) ? part : nullptr;
}
