/*
 * Makes flat regions from curves, measures them and tells whether two share a plane, without which
 * they aren't combined. Creation goes in two passes: what is closed by itself becomes regions at
 * once, while the edges of open curves go into a pool in which outlines are sought afterwards. One
 * maker appends the results of both passes to the caller's list, and a map remembers which curve
 * bounds which region. Areas and measures come from the shape kernel.
 */
#include "modeler/region.h"

#include <cmath>

#include "database/curve_conversion.h"
#include "database/curve_joining.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbEllipse.h"
#include "geometry/curves3d.h"
#include "modeler/entities/loose_edges.h"
#include "pal/stopping.h"

ZR_RX_CLASS(ZrDbRegion, L"ZrDbEntity", zrrxInstantiateClass<ZrDbRegion>, 0, L"REGION")

using Status = Zorv::ErrorStatus;

namespace
{

using Edges = std::vector<std::unique_ptr<ZrGeCurve3d>>;

// Appends to the caller's list, which owns the regions. The plain pointers that add returns stay
// good while that list grows, since growing moves the owners and not the regions.
class RegionMaker
{
public:
    RegionMaker(zr::ShapeKernel& kernel, std::vector<std::unique_ptr<ZrDbRegion>>& regions)
        : m_kernel(kernel), m_regions(regions)
    {
    }

    // They look as that curve does. None: it bounds nothing.
    std::vector<const ZrDbRegion*> add(const std::vector<const ZrGeCurve3d*>& outline,
                                       const ZrDbEntity* curve)
    {
        std::vector<const ZrDbRegion*> made;
        for (const zr::SharedShape& area : m_kernel.areas(outline, 0, ZrDbRegion::frontOf(*curve))) {
            m_regions.push_back(std::make_unique<ZrDbRegion>());
            m_regions.back()->setShape(area);
            m_regions.back()->setPropertiesFrom(curve);
            made.push_back(m_regions.back().get());
        }
        return made;
    }

private:
    zr::ShapeKernel& m_kernel;
    std::vector<std::unique_ptr<ZrDbRegion>>& m_regions;
};

std::vector<const ZrGeCurve3d*> borrowed(const Edges& edges)
{
    std::vector<const ZrGeCurve3d*> all;
    for (const auto& edge : edges)
        all.push_back(edge.get());
    return all;
}

// Such a curve needs no others, whose ends may lie at the same place.
bool endsAtStart(const Edges& edges)
{
    return !edges.empty() && edges.front()->startPoint().isEqualTo(edges.back()->endPoint());
}

} // namespace

// The list may hold regions already, so success is told by its growth. When stopped, what has been
// made so far stays in it and sources isn't written. No entity may be null: its edges are asked
// for without a check.
Status ZrDbRegion::createFromCurves(const std::vector<const ZrDbEntity*>& curves,
                                    std::vector<std::unique_ptr<ZrDbRegion>>& regions, BoundedBy* sources)
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (!kernel)
        return Zorv::eModuleMissing;
    const std::size_t before = regions.size();
    RegionMaker maker(*kernel, regions);
    BoundedBy used;
    Edges loose;
    std::vector<const ZrDbEntity*> owners; // of the loose ones
    for (const ZrDbEntity* const entity : curves) {
        if (zr::isStopped())
            return Zorv::eCancelled;
        const auto* const curve = ZrDbCurve::cast(entity);
        // What is no curve counts as not open: it is tried alone and its edges don't get into the
        // pool.
        const bool isOpen = curve && !curve->isClosed();
        Edges own;
        entity->getEdges(own);
        std::vector<const ZrDbRegion*> made;
        // A curve that calls itself open but ends where it starts is tried alone first. If that
        // gives no area, its edges go into the pool like those of other open curves.
        if (!isOpen || endsAtStart(own))
            made = maker.add(borrowed(own), entity);
        if (!made.empty()) {
            used[entity] = made;
        } else if (isOpen) {
            std::ranges::move(own, std::back_inserter(loose));
            // Keeps one owner for each loose edge: with 2 edges in the pool and 3 new ones,
            // entries 2 to 4 get this entity.
            owners.resize(loose.size(), entity);
        }
    }
    std::vector<bool> bounds(loose.size());
    for (const std::vector<std::size_t>& outline : zr::outlinesAmong(loose)) {
        if (zr::isStopped())
            return Zorv::eCancelled;
        std::vector<const ZrGeCurve3d*> edges;
        for (const std::size_t i : outline)
            edges.push_back(loose[i].get());
        // A region from several curves takes its looks and its front from the owner of the
        // outline's first edge.
        for (const ZrDbRegion* const made : maker.add(edges, owners[outline.front()]))
            for (const std::size_t i : outline) {
                bounds[i] = true;
                // A curve with three edges in one outline gets the region once. Comparing with the
                // last entry is enough, as one region is dealt with completely before the next.
                if (std::vector<const ZrDbRegion*>& known = used[owners[i]];
                    known.empty() || known.back() != made)
                    known.push_back(made);
            }
    }
    // One edge that bounds nothing takes its whole curve out of the sources, even if the curve's
    // other edges bound a region.
    for (std::size_t i = 0; i < loose.size(); ++i)
        if (!bounds[i]) // what reaches further isn't used up
            used.erase(owners[i]);
    if (sources)
        *sources = std::move(used);
    return regions.size() == before ? Zorv::eBadArgument : Zorv::eOk;
}

ZrGeVector3d ZrDbRegion::frontOf(const ZrDbEntity& curve)
{
    if (const auto* const ellipse = ZrDbEllipse::cast(&curve))
        return ellipse->normal();
    double thickness = 0;
    ZrGeVector3d normal = ZrGeVector3d::kZAxis;
    zrdbGetEntityThickness(&curve, thickness, normal);
    return normal;
}

Status ZrDbRegion::booleanOper(ZrDb::BoolOperType operation, ZrDbRegion* other)
{
    if (!other)
        return Zorv::eBadArgument;
    // The operation is passed on by its number, so both enumerations must give the same numbers to
    // the same operations.
    return isCoplanarWith(other) ? combineWith(static_cast<zr::Combination>(operation), *other)
                                 : Zorv::eNotPlanar;
}

Status ZrDbRegion::getAreaProp(zr::AreaProperties& properties) const
{
    if (isNull())
        return Zorv::eNullObject;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    return kernel ? kernel->areaProperties(shape(), properties) : Zorv::eModuleMissing;
}
// The status must be looked at before the area is used: without a shape or a kernel it is only
// what fresh properties hold. The same goes for getPerimeter.
Status ZrDbRegion::getArea(double& area) const
{
    zr::AreaProperties properties;
    const Status status = getAreaProp(properties);
    area = properties.area;
    return status;
}
Status ZrDbRegion::getPerimeter(double& perimeter) const
{
    zr::AreaProperties properties;
    const Status status = getAreaProp(properties);
    perimeter = properties.perimeter;
    return status;
}

// The first face tells: all lie in one plane.
Status ZrDbRegion::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    // Set first, so that each early return leaves the right answer.
    planarity = ZrDb::kNotPlanar;
    if (isNull() || shape()->tables().faces.empty())
        return Zorv::eNotPlanar;
    const zr::ShapeTables::Face& face = shape()->tables().faces.front();
    const zr::Form& surface = shape()->tables().surfaces[static_cast<std::size_t>(face.surface)];
    if (surface.kind != zr::Form::Plane)
        return Zorv::eNotPlanar;
    // A plane's numbers are a point in the first three and its normal in the next three. A
    // reversed face looks the other way: (0, 0, 1) becomes (0, 0, -1).
    const std::vector<double>& numbers = surface.numbers;
    const ZrGeVector3d normal(numbers[3], numbers[4], numbers[5]);
    plane = ZrGePlane(ZrGePoint3d(numbers[0], numbers[1], numbers[2]), face.isReversed ? -normal : normal);
    planarity = ZrDb::kPlanar;
    return Zorv::eOk;
}

Status ZrDbRegion::getNormal(ZrGeVector3d& normal) const
{
    ZrGePlane plane;
    ZrDb::Planarity planarity;
    const Status status = subGetPlane(plane, planarity);
    normal = plane.normal();
    return status;
}

// As exactly as edges of one region lie in its plane: far from the origin nobody knows it better.
bool ZrDbRegion::isCoplanarWith(const ZrDbRegion* other) const
{
    constexpr double hair = 1e-6;
    ZrGePlane own, others;
    ZrDb::Planarity planarity;
    // The last test guards the look at the first vertex below.
    if (!other || subGetPlane(own, planarity) != Zorv::eOk ||
        other->subGetPlane(others, planarity) != Zorv::eOk || other->shape()->tables().vertices.empty())
        return false;
    ZrDbExtents room = shape()->box();
    room.grow(other->shape()->box());
    // For unit normals this is the sine of the angle between the planes, and times the diagonal of
    // the common box it tells how far they part there. A sine of 1e-9 over 100 units gives 1e-7
    // and passes, over 10000 units 1e-5 and fails. Opposite normals pass as well. With the lean
    // bounded so, the distance of a single vertex settles the rest.
    const double lean = own.normal().crossProduct(others.normal()).length();
    return lean * room.minPoint().distanceTo(room.maxPoint()) <= hair &&
           own.distanceTo(other->shape()->tables().vertices.front().point) <= hair;
}
