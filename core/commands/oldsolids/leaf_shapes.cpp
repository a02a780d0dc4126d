/*
 * Builds the shape of one leaf of an old solid with the shape kernel, in the leaf's own
 * coordinates. Primitives come straight from the kernel and are then moved to the origin that the
 * old records use. Extrusions and revolutions get their outline from outlineOf, which is split
 * into loops; these are joined into one area, and the area is swept. Blends go to blendOf.
 */
#include "oldsolids/private/leaf_shapes.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "application/say.h"
#include "geometry/curves3d.h"
#include "oldsolids/message_names.h"
#include "oldsolids/private/profile.h"

namespace
{

// About 1.5e-8. An extrusion between this and leastHeight is raised, so a height of 5e-7 becomes
// 1e-6.
constexpr double flat = 0x1p-26;     // a lesser height is none
constexpr double leastHeight = 1e-6; // of a solid
constexpr double degree = std::numbers::pi / 180;

zr::SharedShape moved(const zr::ShapeResult& shape, const ZrGeMatrix3d& matrix)
{
    // A failed shape passes through as null, so kernel calls can be wrapped without a check.
    return shape.shape ? zr::shapeKernel()->transformed(shape.shape, matrix).shape : nullptr;
}

zr::SharedShape lifted(const zr::ShapeResult& shape, double height)
{
    return moved(shape, ZrGeMatrix3d::translation({0, 0, height}));
}

zr::SharedShape disc(double radius)
{
    const ZrGeCircArc3d circle(ZrGePoint3d(), ZrGeVector3d::kZAxis, radius);
    const std::vector<zr::SharedShape> areas = zr::shapeKernel()->areas({&circle});
    return areas.empty() ? nullptr : areas.front();
}

// An outline that comes back to one of its corners has a loop there.
std::vector<zr::Curves> loopsOf(const LgsOutline& outline)
{
    constexpr double gap = 1e-6;
    std::vector<zr::Curves> loops;
    // Segments that are in no loop yet. When one ends where an earlier one starts, all from that
    // one on are cut out as a loop, and the rest goes on: Q-P, P-A, A-P, P-Q gives P-A-P first,
    // then Q-P-Q. The pointers belong to the outline, which must outlive the loops.
    zr::Curves open;
    for (const auto& segment : outline.segments) {
        open.push_back(segment.get());
        const auto start = std::ranges::find_if(open, [&](const ZrGeCurve3d* earlier) {
            return earlier->startPoint().distanceTo(segment->endPoint()) <= gap;
        });
        if (start == open.end())
            continue;
        loops.emplace_back(start, open.end());
        open.erase(start, open.end());
    }
    return loops;
}

// One loop lies in the other or beside it.
zr::SharedShape withLoop(const zr::SharedShape& area, const zr::SharedShape& loop)
{
    zr::ShapeKernel& kernel = *zr::shapeKernel();
    // Without a common part they lie side by side.
    if (!kernel.combined(zr::Combination::Intersect, area, loop).shape)
        return kernel.combined(zr::Combination::Unite, area, loop).shape;
    // If nothing is left, the area lies within the loop, so the loop is the outer one and the area
    // becomes its hole.
    const zr::SharedShape rest = kernel.combined(zr::Combination::Subtract, area, loop).shape;
    return rest ? rest : kernel.combined(zr::Combination::Subtract, loop, area).shape;
}

zr::SharedShape areaWithin(const LgsOutline& outline)
{
    zr::SharedShape whole;
    for (const zr::Curves& loop : loopsOf(outline)) {
        const std::vector<zr::SharedShape> areas = zr::shapeKernel()->areas(loop);
        if (areas.empty())
            return nullptr;
        whole = whole ? withLoop(whole, areas.front()) : areas.front();
        if (!whole)
            return nullptr;
    }
    return whole;
}

zr::SharedShape sweepOf(const LgsNodeRecord& leaf)
{
    const LgsOutline outline = outlineOf(leaf);
    if (outline.fault) {
        say(outline.fault);
        return nullptr;
    }
    const zr::SharedShape area = areaWithin(outline);
    if (!area)
        return nullptr;
    if (leaf.kind == LgsNodeKind::Revolution) {
        // More than a full turn is cut to one: 450 becomes 360. The sign stays.
        const double turn = std::clamp(leaf.angle, -360., 360.) * degree;
        return zr::shapeKernel()->revolved(area, {}, ZrGeVector3d::kYAxis, turn).shape;
    }
    // The sign of the height is dropped, so the sweep runs towards +Z.
    const double height = std::abs(leaf.height);
    if (height < flat)
        return area;
    return zr::shapeKernel()
        ->extruded(area, {0, 0, std::max(height, leastHeight)}, leaf.angle * degree)
        .shape;
}

// A corner, an end or the centre stands on the origin.
zr::SharedShape primitiveOf(const LgsNodeRecord& leaf)
{
    zr::ShapeKernel& kernel = *zr::shapeKernel();
    const ZrGePoint3d& sizes = leaf.sizes;
    const double x = std::abs(sizes.x), y = std::abs(sizes.y), z = std::abs(sizes.z);
    const ZrGeMatrix3d toCorner = ZrGeMatrix3d::translation({x / 2, y / 2, z / 2});
    switch (leaf.kind) {
    case LgsNodeKind::Box: return moved(kernel.box(x, y, z), toCorner);
    case LgsNodeKind::Wedge: // falls towards +Y
        // The quarter turn brings the wedge's first length onto Y, so x and y change places: sizes
        // 2, 4, 1 ask for wedge(4, 2, 1), which then covers 2 along X and 4 along Y. The
        // right-hand matrix works first, so the wedge turns about its centre before it moves.
        return moved(kernel.wedge(y, x, z),
                     toCorner * ZrGeMatrix3d::rotation(std::numbers::pi / 2, ZrGeVector3d::kZAxis));
    case LgsNodeKind::Cone: // on its tip
        // The negative height puts the end with radius 0 below, and the lift brings it to the
        // origin.
        return lifted(kernel.frustum(-z, sizes.x, sizes.y, 0), z / 2);
    case LgsNodeKind::Cylinder:
        return z < flat ? disc(sizes.x) : lifted(kernel.frustum(z, sizes.x, sizes.y, sizes.x), z / 2);
    case LgsNodeKind::Sphere: return kernel.sphere(sizes.x).shape;
    default: return kernel.torus(sizes.x, sizes.y).shape;
    }
}

unsigned failureOf(LgsNodeKind kind)
{
    switch (kind) {
    case LgsNodeKind::Cone: return Message::CannotMakeCone;
    case LgsNodeKind::Cylinder: return Message::CannotMakeCylinder;
    case LgsNodeKind::Sphere: return Message::CannotMakeSphere;
    case LgsNodeKind::Torus: return Message::CannotMakeTorus;
    default: return Message::CannotMakeBox;
    }
}

} // namespace

zr::SharedShape shapeOf(const LgsNodeRecord& leaf)
{
    switch (leaf.kind) {
    case LgsNodeKind::Extrusion:
    case LgsNodeKind::Revolution: return sweepOf(leaf);
    case LgsNodeKind::Fillet:
    case LgsNodeKind::Chamfer: return blendOf(leaf);
    default:
        // Failed primitives get their message here, while sweepOf itself tells what is wrong with
        // an outline.
        zr::SharedShape shape = primitiveOf(leaf);
        if (!shape)
            say(failureOf(leaf.kind));
        return shape;
    }
}
