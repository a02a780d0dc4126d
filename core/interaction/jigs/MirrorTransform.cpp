/*
 * Turns two local points into a world reflection across the upright plane through them, ignoring
 * their heights.
 */
#include "jigs/MirrorTransform.h"

#include "database/local_points.h"
#include "geometry/plane.h"

bool MirrorTransform::set_mirror_xform(const ZrGePoint3d& first, const ZrGePoint3d& second)
{
    // Points such as (1,2,0) and (1,2,5) give no line, hence the identity.
    const LocalVector line(second.x - first.x, second.y - first.y, 0);
    const bool isLine = !line.isZeroLength();
    m_matrix = isLine ? ZrGeMatrix3d::mirroring(ZrGePlane(inWorld(LocalPoint::ofNumbers(first)),
                                                          inWorld(line.crossProduct(localUp))))
                      : ZrGeMatrix3d::kIdentity;
    return isLine;
}
