#include "hatch/cut_edges.h"

#include <algorithm>
#include <cmath>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "hatch/compared_areas.h"

namespace
{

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

bool isPieceOf(const ZrDbCurve& curve, const ZrDbCurve& whole, double width)
{
    constexpr int few = 5;
    return std::ranges::all_of(placesAlong(curve, few),
                               [&](const ZrGePoint3d& each) { return isOn(whole, each, width); });
}

} // namespace

double lengthOfGaps(const ZrDbImpHatch::Part& before, const std::vector<ZrDbHatchLoop>& now,
                    const ChangedBoundary& changed, const ZrGeMatrix3d& toPlane)
{
    constexpr int samples = 1000;
    const double width = outlineWidth * sizeOf(before);
    const FilledPlaces areaBefore(before.loops, width / 4), areaNow(now, width / 4);
    const auto isOpen = [&](const ZrGePoint3d& place) {
        const ZrGePoint3d inPlane = toPlane * place;
        const ZrGePoint2d flat(inPlane.x, inPlane.y);
        return areaBefore.ends(flat, width) && areaNow.holds(flat) && !areaNow.ends(flat, 2 * width);
    };
    double length = 0;
    for (const ZrDbObjectId id : before.loops.front().sources) {
        const auto change = changed.find(id);
        const ZrDbCurve* const whole = change == changed.end() ? nullptr : change->second.before.get();
        const ZrDbObjectPointer<ZrDbCurve> curve(whole ? id : ZrDbObjectId());
        if (!curve || !isPieceOf(*curve, *whole, width))
            continue;
        const std::vector<ZrGePoint3d> places = placesAlong(*whole, samples);
        for (std::size_t i = 1; i < places.size(); ++i)
            if (!isOn(*curve, places[i], width) && isOpen(places[i]))
                length += places[i].distanceTo(places[i - 1]);
    }
    return length;
}
