// Finds the parameters of many places on one curve: of a long chain only the pieces near each are looked at.
#pragma once

#include <optional>

#include "geometry/box_tree.h"
#include "geometry/curves3d.h"

namespace zr
{
class PlaceSearch
{
public:
    explicit PlaceSearch(const ZrGeCurve3d& curve); // which stays as it is meanwhile

    double paramOf(const ZrGePoint3d& place) const;     // of the point nearest to it
    double paramSeenAt(const ZrGePoint3d& place) const; // the same, looking along the Z axis

private:
    double nearest(const ZrGePoint3d& place, bool isSeen) const;

    const ZrGeCurve3d& m_curve;
    std::optional<BoxTree> m_pieces; // seen along the Z axis; none: the curve is short
    double m_size = 0;
};
} // namespace zr
