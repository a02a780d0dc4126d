#include "hatch/gone_edges.h"

#include <algorithm>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbImpHatch.h"
#include "hatch/compared_areas.h"
#include "hatch/edge_places.h"
#include "hatch/objects_around.h"

namespace
{

// Of what is no curve: regions, and blocks with closed ones.
std::vector<Outline> outlinesOf(const ZrDbEntity& entity, const ZrGeVector3d& normal)
{
    std::vector<ZrDbHatchLoop> loops;
    std::vector<Outline> outlines;
    if (zr::joinIntoLoops({&entity}, normal, loops) == Zorv::eOk)
        for (const ZrDbHatchLoop& loop : loops)
            outlines.push_back(loop.outline(outlineWidth / 4 * sizeOf({{loop}, {}})));
    return outlines;
}

} // namespace

GoneEdges::GoneEdges(const ZrDbObjectIdArray& boundary, const ZrGeVector3d& normal)
    : m_normal(normal), m_toPlane(ZrGeMatrix3d::worldToPlane(normal))
{
    for (const ZrDbObjectId id : boundary)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id.isErased() ? id : ZrDbObjectId(), ZrDb::kForRead,
                                                       true);
            entity)
            add(*entity);
}

GoneEdges::GoneEdges(const std::vector<const ZrDbEntity*>& edges, const ZrGeVector3d& normal)
    : m_normal(normal), m_toPlane(ZrGeMatrix3d::worldToPlane(normal))
{
    for (const ZrDbEntity* const edge : edges)
        add(*edge);
}

void GoneEdges::add(const ZrDbEntity& entity)
{
    constexpr int count = 50;
    std::vector<ZrGePoint2d> places;
    if (const auto* const curve = ZrDbCurve::cast(&entity)) {
        for (const ZrGePoint3d& each : placesAlong(*curve, count)) {
            const ZrGePoint3d inPlane = m_toPlane * each;
            places.emplace_back(inPlane.x, inPlane.y);
        }
    } else {
        for (const Outline& outline : outlinesOf(entity, m_normal))
            for (const Sample& each : samplesAlong(outline, count))
                places.push_back(each.place);
    }
    if (places.empty())
        return;
    zr::FlatBox box{places.front(), places.front()};
    for (const ZrGePoint2d place : places)
        box.extend({place, place});
    const double width = outlineWidth * box.min.distanceTo(box.max);
    box.swell(width);
    m_edges.push_back({std::move(places), box, width});
}

bool GoneEdges::goOnIn(ZrDbObjectId id) const
{
    constexpr std::ptrdiff_t mostCrossings = 3;
    const std::optional<zr::FlatBox> box = boxIn(m_toPlane, id);
    const auto mayMeet = [&](const Edge& edge) { return !box || box->meets(edge.box); };
    if (std::ranges::none_of(m_edges, mayMeet))
        return false;
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    const auto* const curve = ZrDbCurve::cast(entity);
    std::vector<IndexedOutline> outlines;
    for (Outline& outline : entity && !curve ? outlinesOf(*entity, m_normal) : std::vector<Outline>())
        outlines.emplace_back(std::move(outline));
    return std::ranges::any_of(m_edges, [&](const Edge& edge) {
        const auto isThere = [&](ZrGePoint2d place) {
            return curve ? isSeenOn(*curve, m_toPlane, place, edge.width)
                         : std::ranges::any_of(outlines, [&](const IndexedOutline& outline) {
                               return outline.isOnEdge(place, edge.width);
                           });
        };
        return mayMeet(edge) && std::ranges::count_if(edge.places, isThere) > mostCrossings;
    });
}
