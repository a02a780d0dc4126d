/*
 * Decides how far from a typed place something may lie and still be meant, and looks for the
 * nearest face along the six axis directions. Limits follow from the size of the pick box and the
 * step of the shown numbers.
 */
#include "selection/typed_places.h"

#include <algorithm>
#include <cmath>

#include "database/local_points.h"
#include "requests/meant_places.h"
#include "selection/sub_selection.h"

static constexpr double near = 1e-6;

double meantUpTo(double nearest)
{
    constexpr double clearly = 2; // times as far
    ZrGeVector3d ignored;
    double pickBox = 0;
    zredComputePickParams({}, ignored, pickBox);
    // With a pick box of 0.5, a nearest distance of 0.3 gives 0.6, and 0.8 gives no limit.
    return nearest <= near ? near : nearest <= pickBox ? clearly * nearest : INFINITY;
}

double reachOfFaces(const ZrGePoint3d& place)
{
    const double rounding = std::max(near, shownStep());
    ZrGeVector3d ignored;
    double pickBox = 0;
    zredComputePickParams(place, ignored, pickBox);
    return std::abs(LocalPoint::fromWorld(place).z) > rounding ? std::max(rounding, pickBox) : rounding;
}

std::optional<WayToFace> wayToNearestFace(const ZrGePoint3d& place, double reach, const FirstHit& firstHit)
{
    constexpr double before = 1e-5; // else a face at the place itself may be missed
    const ZrGeVector3d &x = ZrGeVector3d::kXAxis, &y = ZrGeVector3d::kYAxis, &z = ZrGeVector3d::kZAxis;
    WayToFace nearest;
    for (const ZrGeVector3d& way : {z, x, y, -z, -x, -y}) {
        const ZrGePoint3d start = place - way * before;
        const std::optional<double> hit = firstHit(start, way);
        const double distance = hit ? std::abs(*hit - before) : INFINITY;
        // A later way has to be nearer by more than 1e-5, so at equal distances the Z axis wins.
        if (distance < nearest.distance - before)
            nearest = {start, way, distance};
        if (distance <= before)
            break;
    }
    return nearest.distance <= std::max(reach, before) ? std::optional(nearest) : std::nullopt;
}
