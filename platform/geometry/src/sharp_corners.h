// Outlines at a distance whose sides go on beyond the corners until they meet.
#pragma once

#include "geometry/src/offset_parts.h"

namespace zr
{

// What two sides enclose beyond a corner of the source once they go on.
struct SharpCorner {
    ZrGePoint3d corner, tip;
    std::unique_ptr<ZrGeCurve3d> before, after; // to the tip, and from there

    FlatBox box() const;
    bool contains(const ZrGePoint3d& point, const ZrGeVector3d& normal, double border) const;
};

class SharpCorners
{
public:
    // Points that are no farther inside than the border lie outside.
    SharpCorners(std::vector<SharpCorner> all, const ZrGeVector3d& normal, double border);

    bool contain(const ZrGePoint3d& point) const;

private:
    const std::vector<SharpCorner> m_all;
    const ZrGeVector3d m_normal;
    const double m_border;
    const BoxTree m_tree;
};

// Puts the sides that go on in place of the arcs about corners, and tells what they enclose. Parts follow
// each other along the source; ends that lie no farther apart than `reach` are joined.
std::vector<SharpCorner> sharpen(std::vector<OffsetPart>& parts, const Surroundings& source, double reach,
                                 const ZrGeTol& tol);

} // namespace zr
