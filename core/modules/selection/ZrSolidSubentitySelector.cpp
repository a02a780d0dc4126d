/*
 * Lets the user choose faces or edges of a solid, or finds faces along a line of sight, and gives
 * them as subentity ids. The selector keeps the solid of the last successful choice in m_solid,
 * and later calls pass it on, so that they stay with that solid. The free functions keep nothing
 * and work on the objects they are given.
 */
#include "modules/selection/ZrSolidSubentitySelector.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/local_points.h"
#include "database/ZrDbEntity.h"
#include "modeler/shape_drawing.h"
#include "requests/drawing_face.h"
#include "scripting/selection_sets.h"
#include "selected/SSet.h"
#include "solidediting/message_names.h"
#include "solidediting/picked_parts.h"
#include "viewports/ZrViewport.h"

namespace
{
// The modeler counts faces from 0 and subentity ids from 1, so face 0 becomes index 1.
ZrDbSubentId faceOf(int number)
{
    return {ZrDb::kFaceSubentType, number + 1};
}
} // namespace

bool ZrSolidSubentitySelector::selectSingleSolid()
{
    if (m_solid.isNull())
        m_solid = pickBody(Message::AskBody);
    return !m_solid.isNull();
}

bool ZrSolidSubentitySelector::selectFaceSet(ZrSubentitySelectionSet& faces)
{
    ChosenParts chosen(PartKind::Face);
    faces.removeAll();
    if (!chooseParts(chosen, PartKind::Face, Message::AskFaces, m_solid))
        return false;
    // Taken over only after success; a cancelled choice empties `faces` but leaves the solid as it
    // was.
    m_solid = chosen.solid();
    for (const int number : chosen.numbers())
        faces.add(faceOf(number));
    return true;
}

bool ZrSolidSubentitySelector::selectEdgeSet(ZrSubentitySelectionSet& edges)
{
    ChosenParts chosen(PartKind::Edge);
    edges.removeAll();
    const zr::SharedShape shape = chooseParts(chosen, PartKind::Edge, Message::AskEdgesToCopy, m_solid)
                                      ? shapeOfSolid(chosen.solid())
                                      : nullptr;
    if (!shape)
        return false;
    m_solid = chosen.solid();
    const std::vector<int> drawn = zr::visibleEdges(*shape); // parts are counted as they are drawn
    // An edge's id is its position among the drawn edges plus 1. With drawn edges 0, 2 and 5, edge
    // 5 is at position 2 and gets index 3. Edges that aren't drawn are left out, and if none
    // remains the result is false.
    for (const int number : chosen.numbers())
        if (const auto place = std::ranges::find(drawn, number); place != drawn.end())
            edges.add({ZrDb::kEdgeSubentType, place - drawn.begin() + 1});
    return edges.length() > 0;
}

bool ZrSolidSubentitySelector::selectFaceWithViewpointToPickPointRay(const ZrGePoint3d& place,
                                                                     ZrSubentitySelectionSet& faces,
                                                                     Hits hits, ZrArray<ZrGePoint3d>* points)
{
    faces.removeAll();
    if (points)
        points->clear();
    const ZrGePoint3d local = LocalPoint::fromWorld(place).numbers();
    // With no solid yet, any solid in view may be hit, and it becomes the selector's own below.
    // Otherwise only the known one is tested.
    const auto first = m_solid.isNull() ? firstFaceAt(local, FacesOf::Solids) : faceUnder(local, {m_solid});
    zr::Sight sight;
    if (!first || !sightThrough(local, sight))
        return false;
    m_solid = first->solid;
    // To find all hits, the ray starts again where the first distance was measured from. A hit at
    // (0,0,3) with direction (0,0,-1) and distance 7 leads back to (0,0,10).
    std::vector<zr::RayHit> met{first->hit};
    if (hits == Hits::All)
        met = zr::shapeKernel()->rayHits(
            shapeOfSolid(m_solid), first->hit.point - sight.direction * first->hit.distance, sight.direction);
    for (const zr::RayHit& hit : met)
        if (faces.add(faceOf(hit.face)) == Zorv::eOk && points)
            points->append(hit.point);
    return true;
}

bool getNextFace(const ZrDbEntity* entity, const ZrSubentitySelectionSet& faces,
                 const ZrArray<ZrGePoint3d>& points, int& index, ZrDbSubentId& face, ZrDbUcsPlane& plane)
{
    const ZrViewport* const viewport = GetCurVP();
    const int count = std::min(faces.length(), points.length());
    // Starts behind `index` and ends with `index` itself: with 3 faces and index 1 it tries 2, 0
    // and 1. A single face can thus be found again. With no faces the loop doesn't run, so nothing
    // is divided by zero.
    for (int step = 1; entity && viewport && step <= count; ++step) {
        const int next = (index + step) % count;
        const LineOfSight sight = sightThrough(*viewport, viewport->cvwtd(points[next]));
        if (const auto found = faceOn(entity->objectId(), faces[next], sight)) {
            index = next;
            face = faces[next];
            plane = found->plane;
            return true;
        }
    }
    return false;
}

Zorv::ErrorStatus zrGetHitPointOnEntities(const std::vector<ZrDbObjectId>& objects, const ZrGePoint3d& place,
                                          ZrGePoint3d& hit, ZrDbFullSubentPath& path)
{
    // One object without faces refuses the whole list before any line of sight is tried.
    if (!std::ranges::all_of(objects, [](ZrDbObjectId id) { return hasFaces(id, FacesOf::SurfacesToo); }))
        return Zorv::eNotThatClass;
    const std::optional<SeenFace> seen = faceUnder(LocalPoint::fromWorld(place).numbers(), objects);
    if (!seen)
        return Zorv::eNotApplicable;
    hit = seen->hit.point;
    path = ZrDbFullSubentPath(seen->solid, faceOf(seen->hit.face));
    return Zorv::eOk;
}

bool zredGetTopmostFaceInSelectionSet(const zds_name& set, const ZrGePoint3d& place, ZrDbObjectId& solid,
                                      ZrDbSubentId& face)
{
    // The solid is null after a failure, but `face` keeps its old value. An unknown set is treated
    // like an empty one.
    solid = {};
    std::vector<ZrDbObjectId> objects;
    if (const SSet* const members = findSelectionSet(&set))
        for (const ent_id& each : *members)
            objects.push_back(each.entity);
    const std::optional<SeenFace> seen = faceUnder(LocalPoint::fromWorld(place).numbers(), objects);
    if (!seen)
        return false;
    solid = seen->solid;
    face = faceOf(seen->hit.face);
    return true;
}
