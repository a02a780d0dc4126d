/*
 * Pulls the pointer onto the nearest direction that lies a whole number of POLARANG steps from
 * ANGBASE around a base point. The line is worked out in user coordinates, then judged in pixels
 * of the current viewport, so the pull feels the same at any zoom.
 */
#include "snapping/polar_tracking.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "database/coordinates.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

std::optional<ZrGePoint3d> polarPoint(const ZrGePoint3d& base, const ZrGePoint3d& pointer)
{
    constexpr int polarTracking = 0x8; // of DIZUDIVE
    constexpr int usualAperture = 10;
    const ZrViewport* const viewport = GetCurVP();
    const double step = getSysVarReal(L"POLARANG");
    // A step of 0 or less has to be refused here, as the angle is divided by it below.
    if (!viewport || step <= 0 || !(getSysVarInt(L"DIZUDIVE", 0) & polarTracking) ||
        getSysVarInt(L"ORTHOMODE", 0))
        return {};

    ZrGePoint3d from, to;
    cvltu(base.data(), from.data());
    cvltu(pointer.data(), to.data());
    const ZrGeVector3d way(to.x - from.x, to.y - from.y, 0);
    const double zero = getSysVarReal(L"ANGBASE"), angle = std::atan2(way.y, way.x) - zero;
    // With steps of 90 degrees from 0, a pointer at 50 degrees gives round(0.56) = 1 and goes to
    // 90; one at 40 goes to 0.
    const double nearest = zero + std::round(angle / step) * step;
    const ZrGeVector3d direction(std::cos(nearest), std::sin(nearest), 0);
    // The foot of the perpendicular from the pointer onto the line, as a distance from the base.
    const double along = way.x * direction.x + way.y * direction.y;
    ZrGePoint3d tracked = from + direction * along;
    tracked.z = to.z;
    cvutl(tracked.data(), tracked.data());

    // As far off as it looks, and not while the pointer is still on the base.
    const auto pixelsBetween = [&](const ZrGePoint3d& a, const ZrGePoint3d& b) {
        const ZrGePoint3d p = viewport->cvltd(a), q = viewport->cvltd(b);
        return std::max(std::abs(p.x - q.x), std::abs(p.y - q.y)) / viewport->scale().displayPerPixel;
    };
    const double aperture = std::max(1, getSysVarInt(L"APERTURE", usualAperture));
    // Steps above 180 degrees can leave the pointer behind the base, where along is negative and
    // nothing is tracked.
    const bool isOnLine = along > 0 && pixelsBetween(tracked, pointer) <= aperture / 2;
    return isOnLine && pixelsBetween(base, pointer) > aperture ? std::optional(tracked) : std::nullopt;
}
