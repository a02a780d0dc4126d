#include "jigs/MirrorTransform.h"

#include "database/coordinates.h"
#include "geometry/plane.h"

bool MirrorTransform::set_mirror_xform(const ZrGePoint3d& first, const ZrGePoint3d& second)
{
    const ZrGeVector3d line(second.x - first.x, second.y - first.y, 0);
    const bool isLine = !line.isZeroLength();
    m_matrix = isLine ? ZrGeMatrix3d::mirroring(
                            ZrGePlane(inWorld(first), inWorld(line.crossProduct(ZrGeVector3d(0, 0, 1)))))
                      : ZrGeMatrix3d::kIdentity;
    return isLine;
}
