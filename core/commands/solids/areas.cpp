/*
 * Makes flat regions from curves, faces and other regions, and turns normals and sheets to the
 * side of the user's Z axis. areaOf chooses the way: a region is copied, a filled area or face
 * goes through its edges and the shape kernel, and a curve has to form a single loop by itself. An
 * outline of four edges whose opposite sides cross is split into two triangles first, and their
 * areas are united afterwards.
 */
#include "solids/areas.h"

#include "database/ZrDbCurve.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbSolid.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "geometry/nurbs.h"

std::unique_ptr<ZrDbRegion> areaWithin(const std::vector<const ZrDbEntity*>& curves)
{
    std::vector<std::unique_ptr<ZrDbRegion>> regions;
    const bool isOne = ZrDbRegion::createFromCurves(curves, regions) == Zorv::eOk && regions.size() == 1;
    return isOne ? std::move(regions.front()) : nullptr;
}

// Two triangles, where opposite sides of a face with four corners cross. Empty: they don't.
static std::vector<ZrGePolyline3d> crossedParts(const std::vector<std::unique_ptr<ZrGeCurve3d>>& edges)
{
    constexpr std::size_t corners = 4;
    if (edges.size() != corners)
        return {};
    const auto corner = [&](std::size_t i) { return edges[i % corners]->startPoint(); };
    // Corners (0,0), (2,2), (2,0), (0,2) cross at (1,1) for i = 0, which leaves one triangle on
    // corners 1 and 2 and one on 0 and 3. For i = 1 the other two sides are tried, and corner(4)
    // wraps round to corner 0.
    for (const std::size_t i : {0, 1}) {
        const ZrGeLineSeg3d side(corner(i), corner(i + 1)), other(corner(i + 2), corner(i + 3));
        if (ZrGePoint3d crossing; side.intersectWith(other, crossing))
            return {ZrGePolyline3d({crossing, corner(i + 1), corner(i + 2), crossing}),
                    ZrGePolyline3d({crossing, corner(i), corner(i + 3), crossing})};
    }
    return {};
}

static std::unique_ptr<ZrDbRegion> areaOfFace(const ZrDbEntity& face)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (!kernel || face.getEdges(edges) != Zorv::eOk)
        return nullptr;
    zr::Curves outline;
    for (const auto& edge : edges)
        outline.push_back(edge.get());
    const std::vector<ZrGePolyline3d> parts = crossedParts(edges);
    // The outline only borrows its curves, so edges and parts must live until the kernel has made
    // the areas.
    if (!parts.empty())
        outline = {&parts.front(), &parts.back()};
    std::vector<zr::SharedShape> areas = kernel->areas(outline, 0, ZrDbRegion::frontOf(face));
    if (areas.size() == parts.size() && !parts.empty())
        areas = {kernel->combined(zr::Combination::Unite, areas.front(), areas.back()).shape};
    auto region = std::make_unique<ZrDbRegion>();
    return areas.size() == 1 && areas.front() && region->setShape(areas.front()) == Zorv::eOk
               ? std::move(region)
               : nullptr;
}

std::unique_ptr<ZrDbRegion> areaOf(const ZrDbEntity& entity)
{
    if (const ZrDbRegion* const region = ZrDbRegion::cast(&entity); region && !region->isNull()) {
        auto copy = std::make_unique<ZrDbRegion>();
        copy->setShape(region->shape());
        return copy;
    }
    if (entity.isKindOf(ZrDbFilledArea::desc()) || entity.isKindOf(ZrDbFace::desc()))
        return areaOfFace(entity);
    return ZrDbCurve::cast(&entity) ? areaWithin({&entity}) : nullptr;
}

ZrGeVector3d towardsUser(const ZrGeVector3d& normal)
{
    constexpr double within = 1e-6; // his plane, but for the last digits
    // A normal lying in his plane may give -1e-9 by rounding; without the margin it would flip at
    // random.
    return normal.dotProduct(planeNormal()) < -within ? -normal : normal;
}

zr::SharedShape seenByUser(const zr::SharedShape& sheet)
{
    zr::AreaProperties properties;
    // The product is below 0 just when towardsUser() has reversed the normal.
    const bool isBehind = sheet && zr::shapeKernel()->areaProperties(sheet, properties) == Zorv::eOk &&
                          towardsUser(properties.normal).dotProduct(properties.normal) < 0;
    return isBehind ? zr::shapeKernel()->turnedOver(sheet).shape : sheet;
}
