#include "kernel/guard/usual_size.h"

#include <algorithm>
#include <iterator>

#include "geometry/curves3d.h"
#include "geometry/matrices.h"
#include "kernel/bodies/primitives.h"
#include "kernel/guard/guarded.h"

namespace zr::kernel
{
ShapeResult resized(const SharedShape& shape, double factor)
{
    return guardedShape([&] { return shapeOf(moved(bodyOf(*shape), ZrGeMatrix3d::scaling(factor))); });
}

UsualSize::UsualSize(const std::vector<SharedShape>& shapes, std::vector<Curves> lines,
                     const LoftWishes& wishes)
{
    lines.push_back(wishes.path);
    std::ranges::copy(wishes.guides, std::back_inserter(lines));
    ZrDbExtents room;
    for (const SharedShape& shape : shapes)
        room.grow(shape->box());
    for (const Curves& line : lines)
        for (const ZrGeCurve3d* const curve : line) {
            const ZrGeBoundBlock3d block = curve->boundBlock();
            room.grow({block.minPoint(), block.maxPoint()});
        }
    for (const auto& tip : {wishes.startTip, wishes.endTip})
        if (tip)
            room.grow(*tip);
    const double size = (room.maxPoint() - room.minPoint()).length();
    if (size > 0 && size < leastUsualSize)
        m_factor = usualSize / size;
}

SharedShape UsualSize::of(const SharedShape& shape)
{
    if (m_factor == 1)
        return shape;
    const ShapeResult larger = resized(shape, m_factor);
    if (!larger.shape)
        throw Refusal(larger.status);
    return larger.shape;
}

Curves UsualSize::of(const Curves& line)
{
    if (m_factor == 1)
        return line;
    Curves larger;
    for (const ZrGeCurve3d* const curve : line)
        larger.push_back(
            m_curves.emplace_back(curve->transformedCopy(ZrGeMatrix3d::scaling(m_factor))).get());
    return larger;
}

ZrGePoint3d UsualSize::of(const ZrGePoint3d& point) const
{
    return {point.x * m_factor, point.y * m_factor, point.z * m_factor};
}

BlendEnd UsualSize::of(const BlendEnd& end)
{
    BlendEnd larger = end;
    for (EdgeOfShape& edge : larger.edges)
        edge.shape = of(edge.shape);
    return larger;
}

SweepWishes UsualSize::of(const SweepWishes& wishes)
{
    SweepWishes larger = wishes;
    if (wishes.base)
        larger.base = &(m_base = of(*wishes.base));
    if (wishes.turnsWith && m_factor != 1)
        larger.turnsWith =
            m_shapes.emplace_back(of(std::make_shared<Shape>(wishes.turnsWith->tables()))).get();
    return larger;
}

LoftWishes UsualSize::of(const LoftWishes& wishes)
{
    LoftWishes larger = wishes;
    larger.path = of(wishes.path);
    larger.guides = of(wishes.guides);
    for (std::optional<ZrGePoint3d>* const tip : {&larger.startTip, &larger.endTip})
        if (*tip)
            *tip = of(**tip);
    larger.start = of(wishes.start);
    larger.end = of(wishes.end);
    return larger;
}

ShapeResult UsualSize::back(const ShapeResult& made) const
{
    return made.shape && m_factor != 1 ? resized(made.shape, 1 / m_factor) : made;
}
} // namespace zr::kernel
