/*
 * Measures how much of a hatch's former outline is open since its edges were shortened.
 * piecesCutOff samples each shortened edge as it was before and collects the places that the
 * present curve no longer reaches. lengthOfGaps takes these together with the loops found since,
 * and adds up the ones that now lie well inside the area.
 */
#include "hatch/cut_edges.h"

#include <algorithm>
#include <cmath>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "hatch/compared_areas.h"

// Both ends are included, so count has to be at least 2: 21 places divide the parameter range into
// 20 steps. Places that can't be evaluated are left out, and the result may be shorter than count.
std::vector<ZrGePoint3d> placesAlong(const ZrDbCurve& curve, int count)
{
    double from = 0, to = 0;
    std::vector<ZrGePoint3d> places;
    if (curve.paramRange(from, to) != Zorv::eOk)
        return places;
    for (int i = 0; i < count; ++i)
        if (ZrGePoint3d place; curve.pointAt(std::lerp(from, to, i / (count - 1.0)), place) == Zorv::eOk)
            places.push_back(place);
    return places;
}

bool isOn(const ZrDbCurve& curve, const ZrGePoint3d& place, double width)
{
    ZrGePoint3d closest;
    return curve.getClosestPointTo(place, closest) == Zorv::eOk && closest.distanceTo(place) <= width;
}

bool isSeenOn(const ZrDbCurve& curve, const ZrGeMatrix3d& toPlane, ZrGePoint2d place, double width)
{
    // The place is looked up along the plane's normal, and the distance is then measured in the
    // plane, so the curve's height drops out.
    const ZrGeMatrix3d toWorld = toPlane.inverse();
    ZrGePoint3d closest;
    if (curve.getClosestPointTo(toWorld * ZrGePoint3d(place.x, place.y, 0), toWorld * ZrGeVector3d::kZAxis,
                                closest) != Zorv::eOk)
        return false;
    const ZrGePoint3d flat = toPlane * closest;
    return place.distanceTo({flat.x, flat.y}) <= width;
}

bool liesAlong(const ZrDbCurve& piece, const ZrDbCurve& whole, double width)
{
    constexpr int few = 21; // on each side of a rectangle, too
    return std::ranges::all_of(placesAlong(piece, few),
                               [&](const ZrGePoint3d& each) { return isOn(whole, each, width); });
}

std::vector<CutOff> piecesCutOff(const ZrDbImpHatch::Part& before, const ChangedBoundary& changed,
                                 const ZrGeMatrix3d& toPlane)
{
    constexpr int samples = 1000;
    // For a part of size 100 this is 0.01. The outlines are made four times finer, so that their
    // own error stays small beside it.
    const double width = outlineWidth * sizeOf(before);
    const FilledPlaces area(before.loops, width / 4);
    std::vector<CutOff> pieces;
    for (const ZrDbObjectId id : before.loops.front().sources) {
        const auto change = changed.find(id);
        const ZrDbCurve* const whole = change == changed.end() ? nullptr : change->second.before.get();
        // Without an earlier shape to compare with, a null id is opened and the edge is skipped
        // below.
        const ZrDbObjectPointer<ZrDbCurve> curve(whole ? id : ZrDbObjectId());
        // An edge counts as cut when it is shorter by more than the tolerance and still runs along
        // its former self; one that was moved or reshaped does not.
        if (!curve || lengthOf(*curve) >= lengthOf(*whole) - width || !liesAlong(*curve, *whole, width))
            continue;
        const std::vector<ZrGePoint3d> places = placesAlong(*whole, samples);
        for (std::size_t i = 1; i < places.size(); ++i) {
            const ZrGePoint3d inPlane = toPlane * places[i];
            const ZrGePoint2d flat(inPlane.x, inPlane.y);
            if (!isOn(*curve, places[i], width) && area.ends(flat, width))
                pieces.push_back({flat, places[i].distanceTo(places[i - 1])});
        }
    }
    return pieces;
}

double lengthOfGaps(const std::vector<CutOff>& pieces, const std::vector<ZrDbHatchLoop>& now, double width)
{
    if (pieces.empty())
        return 0;
    const FilledPlaces area(now, width / 4);
    double length = 0;
    // A place near an outline is still bounded by something, be it another edge, and is no gap.
    for (const CutOff& each : pieces)
        if (area.holds(each.place) && !area.ends(each.place, 2 * width))
            length += each.length;
    return length;
}
