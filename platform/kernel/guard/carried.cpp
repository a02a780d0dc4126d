/*
 * Carries shapes, curves and wishes to another size or place, and brings results back by the
 * inverse. A derived class picks one of enlarge and move before the first thing is carried; with
 * neither, all passes through as it came. The copied curves and the stand point belong to the
 * object, so it must live until the kernel's work with them is done.
 */
#include "kernel/guard/carried.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "kernel/bodies/primitives.h"
#include "kernel/forms/same_numbers.h"
#include "kernel/forms/true_edges.h"
#include "kernel/guard/guarded.h"

namespace zr::kernel
{
ShapeResult resized(const SharedShape& shape, double factor)
{
    return guardedShape([&]() -> ShapeResult {
        const ShapeResult made = shapeOf(moved(bodyOf(*shape), ZrGeMatrix3d::scaling(factor)));
        // Scaling makes a new shape, which takes over the numbers of the old one. If numberedAs
        // gives nothing, the result is eNoSuchShape, whatever status the scaling had.
        const SharedShape known = made.shape ? numberedAs(*shape, made.shape) : nullptr;
        return known ? ShapeResult{made.status, known} : ShapeResult{Zorv::eNoSuchShape, nullptr};
    });
}

ZrDbExtents boxAround(const std::vector<SharedShape>& shapes)
{
    ZrDbExtents room;
    for (const SharedShape& shape : shapes)
        room.grow(shape->box());
    return room;
}

ZrDbExtents boxAround(const std::vector<Curves>& lines)
{
    ZrDbExtents room;
    for (const Curves& line : lines)
        for (const ZrGeCurve3d* const curve : line) {
            const ZrGeBoundBlock3d block = curve->boundBlock();
            room.grow({block.minPoint(), block.maxPoint()});
        }
    return room;
}

void Carried::enlarge(double factor)
{
    m_stays = factor == 1;
    m_factor = factor;
    m_way = ZrGeMatrix3d::scaling(factor);
}

void Carried::move(const ZrGeVector3d& offset)
{
    // m_factor keeps its 1 here, and by that the functions below tell an offset from a scaling.
    m_stays = false;
    m_way = ZrGeMatrix3d::translation(offset);
}

// Its corners and edges were rounded where it lies, and miss each other by as much elsewhere. The kernel
// takes them for apart there unless they tell so.
static SharedShape withRoundingOf(const Shape& shape, SharedShape moved)
{
    constexpr double usual = 1e-7;
    const ZrDbExtents room = shape.box();
    double farthest = 0;
    for (int i = 0; i < 3; ++i)
        farthest = std::max({farthest, std::fabs(room.minPoint()[i]), std::fabs(room.maxPoint()[i])});
    const double rounding = leastToleranceAt(farthest);
    // Put this way round, a rounding that is no number returns early too.
    if (!(rounding > usual))
        return moved;
    ShapeTables tables = moved->tables();
    const auto allow = [=](auto& rows) {
        for (auto& row : rows)
            row.tolerance = std::max(row.tolerance, rounding);
    };
    allow(tables.vertices);
    allow(tables.edges);
    allow(tables.faces);
    auto allowed = std::make_shared<Shape>(std::move(tables));
    allowed->setNumbers(shape.numbers());
    if (shape.isProven())
        allowed->setProven();
    return allowed;
}

SharedShape Carried::of(const SharedShape& shape)
{
    if (m_stays || !shape)
        return shape;
    if (m_factor == 1)
        return withRoundingOf(*shape, movedShape(*shape, m_way.translation()));
    const ShapeResult larger = resized(shape, m_factor);
    // guardedShape turns this into a result with the same status; a plain guarded would lose the
    // reason.
    if (!larger.shape)
        throw Refusal(larger.status);
    return larger.shape;
}

Curves Carried::of(const Curves& line)
{
    if (m_stays)
        return line;
    Curves carried;
    // The vector may move its unique_ptrs as it grows, but not the curves, so the pointers given
    // out earlier stay good.
    for (const ZrGeCurve3d* const curve : line)
        carried.push_back(m_curves.emplace_back(curve->transformedCopy(m_way)).get());
    return carried;
}

BlendEnd Carried::of(const BlendEnd& end)
{
    BlendEnd carried = end;
    carried.edges = of(end.edges);
    return carried;
}

SweepWishes Carried::of(const SweepWishes& wishes)
{
    SweepWishes carried = wishes;
    // There is room for one stand: carrying other wishes that have one changes the point that the
    // earlier copy refers to.
    if (wishes.stand)
        carried.stand = &(m_stand = of(*wishes.stand));
    return carried;
}

LoftWishes Carried::of(const LoftWishes& wishes)
{
    LoftWishes carried = wishes;
    carried.path = of(wishes.path);
    carried.guides = of(wishes.guides);
    for (std::optional<ZrGePoint3d>* const tip : {&carried.startTip, &carried.endTip})
        if (*tip)
            *tip = of(**tip);
    carried.start = of(wishes.start);
    carried.end = of(wishes.end);
    return carried;
}

ShapeResult Carried::back(const ShapeResult& made) const
{
    if (m_stays || !made.shape)
        return made;
    // A factor of 60 is undone by 1/60, an offset by its negative. A failure to resize comes back
    // as a status here and isn't thrown.
    return m_factor == 1 ? ShapeResult{made.status, movedShape(*made.shape, -m_way.translation())}
                         : resized(made.shape, 1 / m_factor);
}
} // namespace zr::kernel
