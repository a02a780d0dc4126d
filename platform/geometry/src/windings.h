// Open curves that curl in: beside one winding lies the next one, with its other side.
#pragma once

#include "geometry/src/offset_parts.h"

namespace zr
{

class Windings
{
public:
    // Of pieces that don't turn back within themselves, or only in an arc. The distance is positive to the
    // left.
    Windings(const std::vector<std::unique_ptr<ZrGeCurve3d>>& pieces, double distance,
             const ZrGeVector3d& normal);

    // All that is nearer to the point than the distance shows it its other side.
    bool turnTheirBacksOn(const ZrGePoint3d& point) const;
    std::vector<const ZrGeCurve3d*> thoseAt(const ZrGePoint3d& point, double reach) const;

private:
    const std::vector<std::unique_ptr<ZrGeCurve3d>> m_pieces;
    const double m_distance;
    const ZrGeVector3d m_normal;
    const BoxTree m_tree;
};

} // namespace zr
