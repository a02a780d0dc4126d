// What the kernel gets in place of shapes, lines and wishes where these are too small or too far off for it,
// and the way back for what it makes of them.
#pragma once

#include <memory>
#include <vector>

#include "geometry/curves3d.h"
#include "geometry/matrices.h"
#include "modeler/shape_kernel.h"

namespace zr::kernel
{
ShapeResult resized(const SharedShape& shape, double factor);

ZrDbExtents boxAround(const std::vector<SharedShape>& shapes);
ZrDbExtents boxAround(const std::vector<Curves>& lines);

// It owns the copies.
class Carried
{
public:
    SharedShape of(const SharedShape& shape);
    Curves of(const Curves& line);
    double of(double length) const { return length * m_factor; }
    ZrGePoint3d of(const ZrGePoint3d& point) const { return m_stays ? point : m_way * point; }
    template <class Each> std::vector<Each> of(const std::vector<Each>& all)
    {
        std::vector<Each> carried;
        for (const Each& each : all)
            carried.push_back(of(each));
        return carried;
    }
    EdgeOfShape of(const EdgeOfShape& edge) { return {of(edge.shape), edge.edge}; }
    BlendEnd of(const BlendEnd& end);
    SweepWishes of(const SweepWishes& wishes);
    LoftWishes of(const LoftWishes& wishes);

    ShapeResult back(const ShapeResult& made) const;

protected:
    Carried() = default;
    void enlarge(double factor);
    void move(const ZrGeVector3d& offset);

    bool stays() const { return m_stays; }
    const ZrGeMatrix3d& way() const { return m_way; }

private:
    bool m_stays = true;
    double m_factor = 1; // or else an offset
    ZrGeMatrix3d m_way;
    std::vector<std::unique_ptr<ZrGeCurve3d>> m_curves;
    ZrGePoint3d m_stand;
};
} // namespace zr::kernel
