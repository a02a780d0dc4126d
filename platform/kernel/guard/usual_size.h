// The kernel's lengths are made for bodies of some dozens of units: of what is smaller, faces don't meet
// where they should. That is made as large, and then small again.
#pragma once

#include <memory>
#include <vector>

#include "modeler/shape_kernel.h"

namespace zr::kernel
{
constexpr double usualSize = 30, leastUsualSize = 1;

ShapeResult resized(const SharedShape& shape, double factor);

// What areas, lines and wishes become until something is made of them. It owns the copies.
class UsualSize
{
public:
    // Of small things; others stay as they are.
    UsualSize(const std::vector<SharedShape>& shapes, std::vector<Curves> lines,
              const LoftWishes& wishes = {});

    SharedShape of(const SharedShape& shape);
    Curves of(const Curves& line);
    template <class Each> std::vector<Each> of(const std::vector<Each>& all)
    {
        std::vector<Each> larger;
        for (const Each& each : all)
            larger.push_back(of(each));
        return larger;
    }
    SweepWishes of(const SweepWishes& wishes);
    LoftWishes of(const LoftWishes& wishes);

    ShapeResult back(const ShapeResult& made) const;

private:
    ZrGePoint3d of(const ZrGePoint3d& point) const;
    BlendEnd of(const BlendEnd& end);

    double m_factor = 1;
    std::vector<std::unique_ptr<ZrGeCurve3d>> m_curves;
    std::vector<SharedShape> m_shapes;
    ZrGePoint3d m_base;
};
} // namespace zr::kernel
