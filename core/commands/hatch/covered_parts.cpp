/*
 * Finds what the block references bounding a hatch show on its filled ground besides its own
 * edges, and keeps that with the hatch. coveredPartsOf gathers the references from the shown edges
 * and takes from each the visible parts that could cut a hole. HatchedGround then samples places
 * on a placed copy of each part and compares them with the filled outlines in the hatch's plane.
 * rememberCoveredParts runs all this while the hatch is open and stores the result once it is
 * closed.
 */
#include "hatch/covered_parts.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImage.h"
#include "geometry/corners.h"
#include "hatch/shown_edges.h"
#include "modeler/region.h"

HatchedGround::HatchedGround(const ZrDbHatch& hatch)
    : m_toPlane(ZrGeMatrix3d::worldToPlane(hatch.normal())), m_elevation(hatch.elevation()),
      m_width(outlineWidth * sizeOf({hatch.impHatch()->loops, {}})),
      m_filled(filledPlacesOf(*hatch.impHatch()))
{
}

// Each piece of an edge, as seen in the plane, gives 16 places, both ends included, spread evenly
// by parameter rather than by length.
static std::vector<ZrGePoint2d> placesOf(const ZrDbEntity& entity, const ZrGeMatrix3d& toPlane)
{
    constexpr int count = 15; // on each side
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    std::vector<ZrGePoint2d> places;
    entity.getEdges(edges);
    for (const auto& edge : edges)
        for (const auto& seen : zr::seenFromAbove(*edge, {toPlane, {}, HUGE_VAL})) {
            const ZrGeInterval all = seen->interval();
            for (int i = 0; i <= count; ++i)
                places.push_back(
                    seen->evalPoint(std::lerp(all.lowerBound(), all.upperBound(), 1.0 * i / count)));
        }
    // What has no edges is judged by the corners of its box. They are turned into the plane one by
    // one and lose their height there.
    ZrDbExtents box;
    if (edges.empty() && entity.getGeomExtents(box) == Zorv::eOk)
        for (const ZrGePoint3d& corner : zr::cornersOf(box.minPoint(), box.maxPoint())) {
            const ZrGePoint3d flat = toPlane * corner;
            places.emplace_back(flat.x, flat.y);
        }
    return places;
}

// What lies below the ground takes nothing away.
bool HatchedGround::rises(const ZrDbEntity& body) const
{
    // A body whose extents can't be had counts as not rising, so placeOf calls it Beside.
    ZrDbExtents box;
    if (body.getGeomExtents(box) != Zorv::eOk)
        return false;
    // Height is compared along the hatch's normal, so the box has to be in the plane's coordinates
    // first. The margin keeps out a body whose top is merely level with the ground.
    box.transformBy(m_toPlane);
    return box.maxPoint().z > m_elevation + m_width;
}

HatchedGround::Place HatchedGround::placeOf(const ZrDbEntity& entity) const
{
    if (ZrDb3dSolid::cast(&entity) && !rises(entity))
        return Beside;
    const std::vector<ZrGePoint2d> places = placesOf(entity, m_toPlane);
    const auto isOnEdge = [&](ZrGePoint2d place) { return m_filled.ends(place, m_width); };
    // Places on the outline count as neither inside nor outside, so that a neighbour that shares
    // an edge stays Beside.
    const auto isInside = [&](ZrGePoint2d place) { return m_filled.holds(place) && !isOnEdge(place); };
    const auto inside = std::ranges::count_if(places, isInside);
    // Zero is asked first, so an entity without any places is Beside and not Within.
    if (inside == 0 || inside == std::ssize(places))
        return inside == 0 ? Beside : Within;
    // Of 16 places, 10 inside and 6 on the outline give UpToEdge; 10 inside, 4 on it and 2 beyond
    // give Across.
    return inside + std::ranges::count_if(places, isOnEdge) == std::ssize(places) ? UpToEdge : Across;
}

bool cutsHole(const ZrDbEntity& entity)
{
    const auto* const curve = ZrDbCurve::cast(&entity);
    return curve ? curve->isClosed()
                 : ZrDbRegion::cast(&entity) || ZrDb3dSolid::cast(&entity) || isText(entity) ||
                       isFilledFace(*entity.isA()) || ZrDbImage::cast(&entity);
}

static std::vector<ZrDbShownEdge> coveredPartsOf(const ZrDbHatch& hatch, ShownParts& shown)
{
    const ZrDbImpHatch& data = *hatch.impHatch();
    std::set<ZrDbObjectId> references;
    for (const ZrDbShownEdge& edge : data.shownEdges)
        references.insert(edge.reference);
    std::vector<ZrDbShownEdge> covered;
    if (references.empty() || data.seedPoints.empty() || hatch.hatchStyle() == ZrDbHatch::kIgnore)
        return covered;
    const HatchedGround ground(hatch);
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(hatch.normal());
    for (const ZrDbObjectId id : references) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        for (const PartOfReference* const part : shown.near(id, toPlane, boxAround(data.loops))) {
            const ZrDbObjectPointer<ZrDbEntity> entity(part->entity);
            // The path is compared together with the reference, as the same entity may be shown by
            // several references and be an edge in just one of them.
            const auto isIts = [&](const ZrDbShownEdge& edge) {
                return edge.reference == id && edge.path == part->path;
            };
            if (!entity || part->isHidden || !cutsHole(*entity) ||
                std::ranges::any_of(data.shownEdges, isIts))
                continue;
            // The part is brought into its block first and then to where the reference stands; the
            // other order would put it elsewhere.
            const auto copy = copyOf(*entity, reference->blockTransform() * part->toBlock);
            if (copy && ground.placeOf(*copy) != HatchedGround::Beside)
                covered.push_back({id, part->path, part->entity.database()->handseed().value(),
                                   keptFor(hatch, *entity, part->toBlock)});
        }
    }
    // Parts for which no shape could be kept are dropped at the end.
    std::erase_if(covered, [](const ZrDbShownEdge& part) { return !part.shape; });
    return covered;
}

void rememberCoveredParts(ZrDbObjectId id, ShownParts& shown)
{
    ZrDbObjectPointer<ZrDbHatch> hatch(id);
    if (!hatch)
        return;
    std::vector<ZrDbShownEdge> covered = coveredPartsOf(*hatch, shown);
    // Closed before the list is stored, because keepWithHatch gets at the hatch by its id.
    hatch.close();
    keepWithHatch(id, &ZrDbImpHatch::coveredParts, std::move(covered));
}
