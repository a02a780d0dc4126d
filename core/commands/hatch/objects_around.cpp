#include "hatch/objects_around.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "application/current_drawing.h"
#include "boundaries/patch_below.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbText.h"
#include "geometry/area.h"
#include "geometry/corners.h"
#include "hatch/compared_areas.h"
#include "hatch/gone_edges.h"
#include "modeler/region.h"
#include "regeneration/seen_parts.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

static zr::FlatBox flatBoxOf(ZrDbExtents extents, const ZrGeMatrix3d& toPlane)
{
    extents.transformBy(toPlane);
    const ZrGePoint3d &min = extents.minPoint(), &max = extents.maxPoint();
    return {{min.x, min.y}, {max.x, max.y}};
}

static ZrDbExtents extentsOf(ZrDbObjectId id) // not valid: it is endless
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForRead, true);
    ZrDbExtents extents;
    return entity && entity->getGeomExtents(extents) == Zorv::eOk ? extents : ZrDbExtents();
}

std::optional<zr::FlatBox> boxIn(const ZrGeMatrix3d& toPlane, ZrDbObjectId id)
{
    const ZrDbExtents extents = extentsOf(id);
    return extents.isValid() ? std::optional(flatBoxOf(extents, toPlane)) : std::nullopt;
}

double areaWithin(ZrDbObjectId id, const ZrGeVector3d& normal)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForRead, true);
    std::vector<ZrDbHatchLoop> loops;
    if (entity)
        zr::joinIntoLoops({entity.object()}, normal, loops); // those that close, whatever else it has
    std::erase_if(loops, [](const ZrDbHatchLoop& loop) { return loop.isRoundText(); });
    std::vector<Outline> outlines;
    for (const ZrDbHatchLoop& loop : loops)
        outlines.push_back(loop.outline(outlineWidth * sizeOf({{loop}, {}})));
    double area = 0;
    for (std::size_t i = 0; i < loops.size(); ++i)
        if (std::ranges::none_of(outlines, [&](const Outline& other) {
                return &other != &outlines[i] && zr::contains(other, outlines[i].front());
            }))
            area += loops[i].area();
    return area;
}

bool mayBound(const ZrRxClass& kind)
{
    const ZrRxClass* const families[] = {
        ZrDbCurve::desc(), ZrDbRegion::desc(),    ZrDbText::desc(), ZrDbBlockReference::desc(),
        ZrDbMText::desc(), ZrDbDimension::desc(), ZrDbTable::desc()};
    return std::ranges::any_of(families, [&](const ZrRxClass* family) { return kind.isDerivedFrom(family); });
}

bool ChangedTogether::holds(ZrDbObjectId id) const
{
    return objects && objects->contains(id) && static_cast<ZrDbStub*>(id)->handle < firstNewHandle;
}

ChangedTogether LaterObjects::changedTogether() const
{
    constexpr std::size_t most = 10'000;
    return {m_changed->size() > most ? nullptr : m_changed, m_firstHandle};
}

const ZrDbObjectIdArray& LaterObjects::in(ZrDbObjectId block)
{
    const auto [known, isNew] = m_objects.try_emplace(block);
    const ZrDbSpace* const space = isNew ? zrdbSpaceOf(block) : nullptr;
    for (ZrDbStub* each = space ? space->last(true) : nullptr; each && each->handle >= m_firstHandle;
         each = ZrDbSpace::previous(each, true))
        if (mayBound(*ZrDbObjectId(each).objectClass()))
            known->second.append(each);
    return known->second;
}

ZrDbObjectIdArray LaterObjects::near(ZrDbObjectId block, const ZrGeMatrix3d& toPlane,
                                     const zr::FlatBox& place)
{
    const auto [places, isNew] = m_places.try_emplace(block);
    for (const ZrDbObjectId id : isNew ? in(block) : ZrDbObjectIdArray())
        places->second.emplace_back(id, extentsOf(id));
    ZrDbObjectIdArray near;
    for (const auto& [id, extents] : places->second)
        if (!extents.isValid() || flatBoxOf(extents, toPlane).meets(place))
            near.append(id);
    return near;
}

const LaterObjects::Places& LaterObjects::movedIn(ZrDbObjectId block) const
{
    const auto [known, isNew] = m_moved.try_emplace(block);
    for (const ZrDbObjectId id : isNew ? *m_changed : std::set<ZrDbObjectId>()) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        if (!entity || static_cast<ZrDbStub*>(id)->handle >= m_firstHandle || entity->ownerId() != block)
            continue;
        ZrDbExtents extents;
        const bool isPlaced = entity->getGeomExtents(extents) == Zorv::eOk;
        known->second.emplace_back(id, isPlaced ? extents : ZrDbExtents());
    }
    return known->second;
}

static ZrDbObjectIdArray unlessTooMany(ZrDbObjectIdArray objects)
{
    constexpr int most = 10'000;
    return objects.length() > most ? ZrDbObjectIdArray() : objects;
}

// Else it lies in a drawing beside, where hatches of references follow these: nobody sees it.
static bool isInUsersDrawing(const ZrDbEntity& entity)
{
    return entity.database() == curDwg;
}

static bool getPlace(const ZrDbEntity& entity, ZrDbExtents& extents)
{
    if (!isInUsersDrawing(entity))
        return entity.getGeomExtents(extents) == Zorv::eOk;
    const ZrDbObjectId space = workingInPaperSpace() ? curDwg->paperSpaceId() : curDwg->modelSpaceId();
    return entity.ownerId() == space && entity.getGeomExtents(extents) == Zorv::eOk;
}

ZrDbObjectIdArray objectsAt(const ZrDbEntity& entity)
{
    ZrDbExtents extents;
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !getPlace(entity, extents))
        return {};
    std::optional<DisplayRect> seen;
    for (const ZrGePoint3d& corner : zr::cornersOf(extents.minPoint(), extents.maxPoint())) {
        const ZrGePoint3d place = viewport->cvwtd(corner);
        const DisplayRect here{place.x, place.y, place.x, place.y};
        seen = seen ? seen->united(here) : here;
    }
    return unlessTooMany(objectsIn(*seen));
}

static bool hasEdgeInPlane(const ZrDbHatch& hatch, ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForRead, true);
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    const zr::PlaceInPlane plane{ZrGeMatrix3d::worldToPlane(hatch.normal()), {}, HUGE_VAL, hatch.elevation()};
    if (!entity || entity->getEdges(edges) != Zorv::eOk)
        return !framesOfTexts(id, hatch.normal(), hatch.elevation()).empty();
    return std::ranges::any_of(edges,
                               [&](const auto& edge) { return !zr::seenFromAbove(*edge, plane).empty(); });
}

static bool isBoundInPlane(const ZrDbHatch& hatch)
{
    if (hatch.normal().isParallelTo(ZrGeVector3d::kZAxis))
        return false;
    ZrDbObjectIdArray edges;
    const ZrDbImpHatch& data = *hatch.impHatch();
    for (const std::vector<ZrDbHatchLoop>* const loops : {&data.loops, &data.lostLoops})
        for (const ZrDbHatchLoop& loop : edges.isEmpty() ? *loops : std::vector<ZrDbHatchLoop>())
            if (loop.isOutline())
                edges.append(loop.sources);
    return !edges.isEmpty() &&
           std::ranges::all_of(edges, [&](ZrDbObjectId id) { return hasEdgeInPlane(hatch, id); });
}

static ZrDbObjectIdArray allBeside(const ZrDbHatch& hatch)
{
    ZrDbObjectIdArray all;
    ZrDbQuickSpaceIterator walk;
    if (walk.setSpace(hatch.ownerId()))
        do
            if (const ZrDbObjectId id = walk.currentStub(); id != hatch.objectId())
                all.append(id);
        while (walk.nextStub());
    return all;
}

ZrDbObjectIdArray objectsBounding(const ZrDbHatch& hatch)
{
    ZrDbExtents extents;
    if (isInUsersDrawing(hatch) && hatch.normal().isParallelTo(ZrGeVector3d::kZAxis))
        return getPlace(hatch, extents) ? unlessTooMany(objectsOverAndUnder(extents)) : ZrDbObjectIdArray();
    const ZrDbObjectIdArray all = isInUsersDrawing(hatch) ? objectsAt(hatch) : allBeside(hatch);
    if (all.isEmpty() || !isBoundInPlane(hatch))
        return all;
    ZrDbObjectIdArray inPlane;
    for (const ZrDbObjectId id : all)
        if (hasEdgeInPlane(hatch, id))
            inPlane.append(id);
    return inPlane;
}

ZrDbObjectIdArray movedObjectsBounding(const ZrDbHatch& hatch, const LaterObjects& later)
{
    ZrDbExtents extents;
    if (!getPlace(hatch, extents))
        return {};
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(hatch.normal());
    const zr::FlatBox place = flatBoxOf(extents, toPlane);
    const bool isInPlaneOnly = isBoundInPlane(hatch);
    ZrDbObjectIdArray near;
    for (const auto& [id, own] : later.movedIn(hatch.ownerId()))
        if ((!own.isValid() || flatBoxOf(own, toPlane).meets(place)) &&
            (!isInPlaneOnly || hasEdgeInPlane(hatch, id)))
            near.append(id);
    return unlessTooMany(near);
}

// What the patch hides on which the hatch lies didn't bound it when it was made.
static TracedArea traceOnPatch(const PatchHere& patch, const ZrDbObjectIdArray& objects,
                               const ZrGeVector3d& normal, const ZrGePoint3d& place, double size,
                               TraceAmong choice)
{
    choice.cutAt = [&patch, cutAt = choice.cutAt](const TracedEdge& edge) {
        std::vector<double> ends = cutAt ? cutAt(edge) : std::vector<double>();
        const std::vector<double> onBorder = patch.endsOn(edge);
        ends.insert(ends.end(), onBorder.begin(), onBorder.end());
        return ends;
    };
    choice.isLeftOut = [&patch, isLeftOut = choice.isLeftOut](const TracedEdge& edge) {
        return patch.hides(edge) || (isLeftOut ? isLeftOut(edge) : !edge.hiddenBy.isNull());
    };
    TracedArea area = traceAmong(objects, normal, place, size, choice);
    std::erase_if(area.loops,
                  [&](const TracedLoop& loop) { return loop.isText && patch.hidesText(loop, place.z); });
    return area;
}

TracedArea traceAgain(const ZrDbHatch& hatch, const ZrDbObjectIdArray& objects, ZrGePoint2d seed, double size,
                      TraceAmong choice)
{
    if (isBoundInPlane(hatch))
        choice.height = hatch.elevation();
    const ZrGePoint3d place(seed.x, seed.y, hatch.elevation());
    if (const std::optional<PatchHere> patch = PatchHere::below(hatch, objects, seed))
        if (TracedArea area = traceOnPatch(*patch, objects, hatch.normal(), place, size, choice);
            area.result == TraceResult::Found)
            return area;
    return traceAmong(objects, hatch.normal(), place, size, choice);
}

void addWatched(const ZrDbObjectIdArray& near, const ZrDbHatch& hatch, ZrDbObjectIdArray& boundary)
{
    for (const ZrDbObjectId id : near)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id);
            entity && entity->hasPersistentReactor(hatch.objectId()) && !boundary.contains(id))
            boundary.append(id);
}

void addThoseOn(const GoneEdges& edges, const ZrDbObjectIdArray& near, const ZrDbObjectIdArray& boundary,
                ZrDbObjectIdArray& others)
{
    for (const ZrDbObjectId id : near)
        if (mayBound(*id.objectClass()) && !boundary.contains(id) && !others.contains(id) && edges.goOnIn(id))
            others.append(id);
}

void addHeirs(const ZrDbObjectIdArray& near, const ZrDbHatch& hatch, const ZrDbObjectIdArray& boundary,
              ZrDbObjectIdArray& later)
{
    addThoseOn(GoneEdges(boundary, hatch), near, boundary, later);
}

namespace
{
std::vector<ZrGePoint2d> endsSeenOf(ZrDbObjectId id, const ZrGeMatrix3d& toPlane) // none: it is closed
{
    const ZrDbObjectPointer<ZrDbCurve> curve(id);
    ZrGePoint3d start, end;
    if (!curve || curve->isClosed() || curve->getStartPoint(start) != Zorv::eOk ||
        curve->getEndPoint(end) != Zorv::eOk)
        return {};
    start = toPlane * start;
    end = toPlane * end;
    return {{start.x, start.y}, {end.x, end.y}};
}

constexpr zr::FlatBox everywhere{{-HUGE_VAL, -HUGE_VAL}, {HUGE_VAL, HUGE_VAL}};

// Ends of curves that lie on none of the others. There may be thousands.
std::vector<ZrGePoint2d> openEndsOf(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal,
                                    double width)
{
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal);
    std::vector<std::pair<ZrDbObjectId, zr::FlatBox>> edges;
    for (const ZrDbObjectId id : objects) {
        const bool isCurve = id.objectClass()->isDerivedFrom(ZrDbCurve::desc());
        edges.emplace_back(id, isCurve ? boxIn(toPlane, id).value_or(everywhere) : everywhere);
        edges.back().second.swell(width);
    }
    std::vector<ZrGePoint2d> open;
    for (const ZrDbObjectId id : objects)
        for (const ZrGePoint2d end : endsSeenOf(id, toPlane))
            if (std::ranges::none_of(edges, [&](const auto& edge) {
                    const auto& [other, box] = edge;
                    return box.meets({end, end}) && other != id && EdgeNow(other, normal, width).holds(end);
                }))
                open.push_back(end);
    return open;
}
} // namespace

void addBridges(const ZrDbObjectIdArray& near, const ZrDbHatch& hatch, ZrDbObjectIdArray& boundary)
{
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(hatch.normal());
    const double width = outlineWidth * sizeOf({hatch.impHatch()->loops, {}});
    const std::vector<ZrGePoint2d> open = openEndsOf(boundary, hatch.normal(), width);
    const auto isOpen = [&](ZrGePoint2d end) {
        return std::ranges::any_of(open, [=](ZrGePoint2d each) { return each.distanceTo(end) <= width; });
    };
    for (const ZrDbObjectId id : open.empty() ? ZrDbObjectIdArray() : near)
        if (const std::vector<ZrGePoint2d> ends = endsSeenOf(id, toPlane);
            !ends.empty() && !boundary.contains(id) && std::ranges::all_of(ends, isOpen))
            boundary.append(id);
}

Neighbours::Neighbours(const ZrDbHatch& hatch, const ZrDbObjectIdArray& own)
    : m_toPlane(ZrGeMatrix3d::worldToPlane(hatch.normal()))
{
    add(m_own, own);
}

ZrDbObjectIdArray Neighbours::around(const ZrDbImpHatch::Part& part) const
{
    return meeting(reachOf(part), m_own);
}

ZrDbObjectIdArray Neighbours::around(const ZrDbImpHatch::Part& part, const ZrDbObjectIdArray& later)
{
    if (m_later.empty())
        add(m_later, later);
    const zr::FlatBox reach = reachOf(part);
    ZrDbObjectIdArray near = meeting(reach, m_own);
    near.append(meeting(reach, m_later));
    return near;
}

void Neighbours::add(Boxes& boxes, const ZrDbObjectIdArray& objects) const
{
    for (const ZrDbObjectId id : objects)
        if (!m_own.contains(id))
            boxes.emplace(id, boxIn(m_toPlane, id).value_or(everywhere));
}

ZrDbObjectIdArray Neighbours::meeting(const zr::FlatBox& reach, const Boxes& boxes)
{
    ZrDbObjectIdArray near;
    for (const auto& [id, box] : boxes)
        if (box.meets(reach))
            near.append(id);
    return near;
}

zr::FlatBox Neighbours::reachOf(const ZrDbImpHatch::Part& part) const
{
    ZrGePoint2d min, max;
    part.loops.front().box().getMinMaxPoints(min, max);
    constexpr double rounding = 1e-9; // of its size: lines lie exactly on its edges
    zr::FlatBox reach{min, max};
    reach.swell(rounding * min.distanceTo(max));
    for (const ZrDbHatchLoop& loop : part.loops)
        for (const ZrDbObjectId id : loop.sources)
            if (const auto own = m_own.find(id); own != m_own.end() && !id.isErased())
                reach.extend(own->second);
    return reach;
}
