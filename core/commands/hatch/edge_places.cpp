/*
 * Samples curves and tests whether places lie on them, either in space or as seen along the normal
 * of a hatch's plane. Single questions go to the curve itself, while SeenCurve turns it into an
 * indexed outline once and answers from that. liesAlong and isCutBack build on the samples to
 * compare two states of a curve, and sameShareOf carries a place from one shape over to another.
 */
#include "hatch/edge_places.h"

#include <algorithm>
#include <cmath>

#include "database/ZrDbCurve.h"
#include "geometry/samples.h"
#include "hatch/compared_areas.h"

// Divides by count - 1 so that both ends are reached; count has to be at least 2. Places that
// can't be evaluated are left out.
static std::vector<ZrGePoint3d> placesBetween(const ZrDbCurve& curve, int count, double from, double to)
{
    std::vector<ZrGePoint3d> places;
    for (int i = 0; i < count; ++i)
        if (ZrGePoint3d place; curve.pointAt(std::lerp(from, to, i / (count - 1.0)), place) == Zorv::eOk)
            places.push_back(place);
    return places;
}

std::vector<ZrGePoint3d> placesAlong(const ZrDbCurve& curve, int count)
{
    double from = 0, to = 0;
    return curve.paramRange(from, to) == Zorv::eOk ? placesBetween(curve, count, from, to)
                                                   : std::vector<ZrGePoint3d>();
}

std::vector<ZrGePoint3d> placesNear(const ZrDbCurve& curve, int count, const ZrGePoint3d& place,
                                    const ZrGeVector3d& normal, double reach)
{
    double from = 0, to = 0, middle = 0;
    ZrGePoint3d closest;
    curve.paramRange(from, to);
    if (curve.getClosestPointTo(place, normal, closest) != Zorv::eOk ||
        curve.getParamAtPoint(closest, middle) != Zorv::eOk)
        return {};
    // The reach is counted in the curve's parameter, not in length, and is cut off at the ends: on
    // a range from 0 to 10 with the middle at 9, a reach of 3 gives places from 6 to 10.
    return placesBetween(curve, count, std::max(from, middle - reach), std::min(to, middle + reach));
}

bool isOn(const ZrDbCurve& curve, const ZrGePoint3d& place, double width)
{
    ZrGePoint3d closest;
    return curve.getClosestPointTo(place, closest) == Zorv::eOk && closest.distanceTo(place) <= width;
}

bool isSeenOn(const ZrDbCurve& curve, const ZrGeMatrix3d& toPlane, ZrGePoint2d place, double width)
{
    const ZrGeMatrix3d toWorld = toPlane.inverse();
    ZrGePoint3d closest;
    if (curve.getClosestPointTo(toWorld * ZrGePoint3d(place.x, place.y, 0), toWorld * ZrGeVector3d::kZAxis,
                                closest) != Zorv::eOk)
        return false;
    const ZrGePoint3d flat = toPlane * closest;
    return place.distanceTo({flat.x, flat.y}) <= width;
}

IndexedOutline outlineSeenOf(const ZrDbCurve& curve, const zr::PlaceInPlane& here, double fineness)
{
    // A curve that has no such shape gives an empty outline.
    const std::unique_ptr<ZrGeCurve3d> shape(curve.toGeCurve());
    std::vector<ZrGePoint2d> line;
    for (const auto& piece :
         shape ? zr::seenFromAbove(*shape, here) : std::vector<std::unique_ptr<ZrGeCurve2d>>()) {
        const auto places = zr::samplesOf(*piece, fineness);
        line.insert(line.end(), places.begin(), places.end());
    }
    // The way back closes the outline along the curve itself. Otherwise the line from its end to
    // its start would count as an edge, too.
    return IndexedOutline(thereAndBack(std::move(line)));
}

SeenCurve::SeenCurve(const ZrDbCurve& curve, const zr::PlaceInPlane& here, double width)
    : m_thereAndBack(outlineSeenOf(curve, here, width / 4)), m_width(width)
{
}

bool liesAlong(const ZrDbCurve& piece, const ZrDbCurve& whole, double width)
{
    constexpr int few = 21; // on each side of a rectangle, too
    return std::ranges::all_of(placesAlong(piece, few),
                               [&](const ZrGePoint3d& each) { return isOn(whole, each, width); });
}

bool isCutBack(const ZrDbCurve& now, const ZrDbCurve& before, double width)
{
    // The lengths are compared before any place is sampled. A curve that is shorter but has left
    // its former course is not cut back.
    return !now.isClosed() && lengthOf(now) < lengthOf(before) - width && liesAlong(now, before, width);
}

std::optional<SameShare> sameShareOf(const ZrGeCurve3d& curve, const ZrGePoint3d& place,
                                     const ZrGeVector3d& normal, const ZrGeCurve3d& other)
{
    const ZrGeInterval range = curve.interval(), rangeOfOther = other.interval();
    double param = 0;
    if (!range.isBounded() || !rangeOfOther.isBounded() ||
        !curve.isOn(curve.projClosestPointTo(place, normal), param))
        return {};
    // With a range from 2 to 6 and the place at 3 the share is 0.25; on another range from 0 to 8
    // that gives 2. Shares need an end on both sides, which is why unbounded curves were turned
    // away above.
    const double share = (param - range.lowerBound()) / range.length();
    return SameShare{param, std::lerp(rangeOfOther.lowerBound(), rangeOfOther.upperBound(), share)};
}
