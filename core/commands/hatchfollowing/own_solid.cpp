#include "hatchfollowing/own_solid.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "hatch/compared_areas.h"
#include "hatch/hatch_maker.h"
#include "hatch/lost_areas.h"
#include "hatchfollowing/areas_found_again.h"
#include "hatchfollowing/reached_objects.h"
#include "modeler/moved_places.h"
#include "modeler/solid.h"

using Part = ZrDbImpHatch::Part;
using Edges = std::vector<std::unique_ptr<ZrGeCurve3d>>;
using FlatEdges = std::vector<std::unique_ptr<ZrGeCurve2d>>;

static bool liesAlong(const FlatEdges& edges, const ZrDbHatchLoop& loop)
{
    constexpr int count = 100;
    const double width = outlineWidth * sizeOf({{loop}, {}});
    return std::ranges::all_of(samplesAlong(loop.outline(width / 4), count), [&](const Sample& each) {
        double param = 0;
        return std::ranges::any_of(edges, [&](const auto& edge) {
            return edge->closestPointTo(each.place, param).distanceTo(each.place) <= width;
        });
    });
}

// With a face in the hatch's plane, before they have moved.
static bool boundAlone(const Edges& edges, const ZrDbHatch& hatch, const ZrDbHatchLoop& loop,
                       const ZrGeMatrix3d& move)
{
    const zr::PlaceInPlane plane{ZrGeMatrix3d::worldToPlane(hatch.normal()), {}, HUGE_VAL, hatch.elevation()};
    FlatEdges inPlane;
    for (const auto& edge : edges)
        std::ranges::move(
            zr::seenFromAbove(*std::unique_ptr<ZrGeCurve3d>(edge->transformedCopy(move.inverse())), plane),
            std::back_inserter(inPlane));
    return liesAlong(inPlane, loop);
}

// Takes them out of the loop.
static void leaveOtherSolids(const ZrDbHatch& hatch, ZrDbHatchLoop& loop, const MoveOf& moveOf)
{
    const ZrDbObjectIdArray sources = loop.sources;
    const auto owner = std::ranges::find_if(sources, [&](ZrDbObjectId id) {
        const std::optional<ZrGeMatrix3d> move = moveOf(id);
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        Edges edges;
        return move && entity && !ZrDbCurve::cast(entity) && entity->getEdges(edges) == Zorv::eOk &&
               boundAlone(edges, hatch, loop, *move);
    });
    if (owner == sources.end())
        return;
    const ZrGeMatrix3d own = *moveOf(*owner);
    for (const ZrDbObjectId id : sources)
        if (const std::optional<ZrGeMatrix3d> move = moveOf(id); !move || !move->isEqualTo(own))
            loop.sources.removeFirst(id);
}

std::vector<ZrDbObjectId> leaveOtherSolids(ZrDbHatch& hatch, const MoveOf& moveOf)
{
    std::vector<ZrDbObjectId> left;
    if (hatch.normal().isParallelTo(ZrGeVector3d::kZAxis))
        return left;
    ZrDbObjectIdArray before, now;
    hatch.getAssocObjIds(before);
    for (ZrDbHatchLoop& loop : hatch.impHatch()->loops)
        if (loop.sources.length() > 1)
            leaveOtherSolids(hatch, loop, moveOf);
    hatch.getAssocObjIds(now);
    for (const ZrDbObjectId id : before)
        if (ZrDbObject* other = nullptr;
            !now.contains(id) && zrdbForceOpenObjectOnLockedLayer(other, id) == Zorv::eOk) {
            other->removePersistentReactor(hatch.objectId());
            other->close();
            left.push_back(id);
        }
    return left;
}

static bool liesOn(const zr::SharedShape& solid, const ZrDbHatch& hatch, ZrGePoint2d place)
{
    return zr::hasFaceAt(solid, hatch.impHatch()->toWorld() * ZrGePoint3d(place.x, place.y, 0),
                         hatch.normal());
}

static zr::SharedShape solidNow(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDb3dSolid> solid(id);
    return solid ? solid->shape() : nullptr;
}

namespace
{

// What bounds an area, before the change. On the plane of the hatch solids have their own edges, whatever is
// seen of them from above; those that only stand through it bound it as they are seen.
class EdgesBefore
{
public:
    EdgesBefore(const ZrDbObjectIdArray& objects, const ZrDbHatch& hatch, const ChangedBoundary& changed)
        : m_objects(objects), m_changed(changed)
    {
        const zr::PlaceInPlane seen{ZrGeMatrix3d::worldToPlane(hatch.normal()), {}, HUGE_VAL};
        zr::PlaceInPlane level = seen;
        level.height = hatch.elevation();
        for (const ZrDbObjectId id : objects) {
            const zr::SharedEdges edges = edgesOf(id);
            m_areKnown = m_areKnown && edges;
            if (edges && !add(*edges, level)) {
                add(*edges, seen);
                m_through.append(id);
            }
        }
    }

    bool areKnown() const { return m_areKnown; }
    const ZrDbObjectIdArray& ofThoseThrough() const { return m_through; }

    bool bound(const ZrDbHatchLoop& loop) const
    {
        return std::ranges::all_of(loop.sources, [&](ZrDbObjectId id) { return m_objects.contains(id); }) &&
               liesAlong(m_edges, loop);
    }
    bool bore(ZrDbObjectId id, const ZrDbHatch& hatch, ZrGePoint2d place) const
    {
        const auto change = m_changed.find(id);
        return liesOn(change == m_changed.end() ? solidNow(id) : change->second.shape, hatch, place);
    }

private:
    zr::SharedEdges edgesOf(ZrDbObjectId id) const // null: nobody knows
    {
        if (const auto change = m_changed.find(id); change != m_changed.end())
            return change->second.edges;
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        const auto edges = std::make_shared<Edges>();
        return entity && entity->getEdges(*edges) == Zorv::eOk ? edges : nullptr;
    }
    bool add(const Edges& edges, const zr::PlaceInPlane& plane) // false: there are none
    {
        const std::size_t known = m_edges.size();
        for (const auto& edge : edges)
            std::ranges::move(zr::seenFromAbove(*edge, plane), std::back_inserter(m_edges));
        return m_edges.size() > known;
    }

    const ZrDbObjectIdArray& m_objects;
    const ChangedBoundary& m_changed;
    FlatEdges m_edges;
    ZrDbObjectIdArray m_through;
    bool m_areKnown = true;
};

} // namespace

// None: the area filled no face, or nobody knows where that is.
static std::vector<ZrDbHatchLoop> faceNow(const ZrDbHatch& hatch, const Part& before,
                                          const ChangedBoundary& changed)
{
    const ZrDbObjectIdArray& sources = before.loops.front().sources;
    const EdgesBefore edges(sources, hatch, changed);
    const auto wasEdge = [&](const ZrDbHatchLoop& loop) { return edges.bound(loop); };
    const auto isChangedHole = [&](const ZrDbHatchLoop& loop) {
        return !wasEdge(loop) &&
               std::ranges::any_of(loop.sources, [&](ZrDbObjectId id) { return changed.contains(id); });
    };
    if (!edges.areKnown() || !wasEdge(before.loops.front()) ||
        std::ranges::any_of(before.loops, isChangedHole))
        return {};
    TraceAmong inPlane;
    inPlane.height = hatch.elevation();
    inPlane.atAnyHeight = edges.ofThoseThrough();
    for (const ZrGePoint2d place : seedsIn(before, outlineFineness * sizeOf(before))) {
        if (std::ranges::none_of(sources, [&](ZrDbObjectId id) {
                return edges.bore(id, hatch, place) && liesOn(solidNow(id), hatch, place);
            }))
            continue;
        TracedArea face = traceAmong(sources, hatch.normal(), {place.x, place.y, hatch.elevation()},
                                     sizeOf(before), inPlane);
        if (face.result != TraceResult::Found)
            continue;
        std::vector<ZrDbHatchLoop> loops = hatchLoops(std::move(face.loops));
        const auto isBeside = [outline = loops.front()](const ZrDbHatchLoop& loop) {
            return areaInBoth({outline}, {loop}) < (1 - 1e-6) * loop.area();
        };
        std::ranges::remove_copy_if(before.loops, std::back_inserter(loops), wasEdge); // texts, and pockets
        return std::ranges::any_of(loops, isBeside) ? std::vector<ZrDbHatchLoop>() : loops;
    }
    return {};
}

// Some of what was filled lies on faces that it doesn't fill any more, such as those of the piece cut off.
static bool areOnOthers(const std::vector<ZrGePoint2d>& places, const FilledPlaces& filled, double fineness,
                        const ZrDbHatch& hatch, const LaterObjects& later)
{
    return std::ranges::any_of(later.changed(), [&](ZrDbObjectId id) {
        const ZrDbObjectPointer<ZrDb3dSolid> solid(id);
        return solid && std::ranges::any_of(places, [&](ZrGePoint2d place) {
                   return !filled.holds(place) && !filled.ends(place, fineness) &&
                          liesOn(solid->shape(), hatch, place);
               });
    });
}

std::optional<Following> followFaces(ZrDbHatch& hatch, const HatchedArea& before, Following areas,
                                     const ChangedBoundary& changed, const LaterObjects& later)
{
    if (std::ranges::none_of(changed, [](const auto& each) { return each.second.shape != nullptr; }))
        return {};
    ZrDbImpHatch& data = *hatch.impHatch();
    const HatchedArea seen(data);
    const std::vector<Part> seenParts = data.parts();
    before.putInto(data);
    const std::vector<Part> parts = data.parts();
    data.loops.clear();
    bool isAsSeen = areas != Following::None, isParted = false;
    for (const Part& area : parts) {
        const auto bounds = [&](const auto& each) { return hasObject(area.loops, each.first); };
        const auto face = std::ranges::any_of(changed, bounds) ? faceNow(hatch, area, changed) : area.loops;
        if (face.empty()) {
            seen.putInto(data);
            return {};
        }
        const double fineness = outlineFineness * sizeOf(area);
        const std::vector<ZrGePoint2d> places = seedsIn(area, fineness);
        const FilledPlaces filled(face, fineness);
        const bool isLeft = areOnOthers(places, filled, fineness, hatch, later);
        if (isLeft && !filled.holds(places.front()))
            return Following::None;
        isParted = isParted || isLeft;
        isAsSeen = isAsSeen && std::ranges::any_of(seenParts, [&](const Part& each) {
                       return coincide(each.loops.front(), face.front());
                   });
        std::ranges::copy(face, std::back_inserter(data.loops));
    }
    const bool isReached = !isAsSeen && !objectsReached(hatch, before.loops, later).isEmpty();
    if (isAsSeen || isReached)
        seen.putInto(data);
    if (isReached)
        return {};
    if (isParted)
        return Following::Parted;
    return isAsSeen && areas != Following::Parted ? areas : Following::All; // a hole doesn't part it
}
