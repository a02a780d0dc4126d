/*
 * Frees a tilted hatch from solids that bounded it beside its own one but have moved otherwise.
 * For each loop with several sources it looks for the solid whose edges, taken back to where they
 * were, run along the whole loop, and drops sources with another move. Ids are compared before and
 * after, and what is in no loop any more loses its link to the hatch.
 */
#include "hatchfollowing/own_solid.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <memory>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "hatch/compared_areas.h"

using Edges = std::vector<std::unique_ptr<ZrGeCurve3d>>;

// The tolerance grows with the loop's size. Each sample may be near another edge, so one side of
// the loop may run over several edges.
bool liesAlong(const FlatEdges& edges, const ZrDbHatchLoop& loop)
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
    // A copy, since owner points into it and sources are removed from the loop below.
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
    // If the roof has risen by 1 and the wall stands still, the wall goes. So does a source whose
    // move is unknown.
    for (const ZrDbObjectId id : sources)
        if (const std::optional<ZrGeMatrix3d> move = moveOf(id); !move || !move->isEqualTo(own))
            loop.sources.removeFirst(id);
}

std::vector<ZrDbObjectId> leaveOtherSolids(ZrDbHatch& hatch, const MoveOf& moveOf)
{
    std::vector<ZrDbObjectId> left;
    if (hatch.normal().isParallelTo(ZrGeVector3d::kZAxis))
        return left;
    // A source dropped from one loop may still bound another one, so ids are compared over the
    // whole hatch.
    ZrDbObjectIdArray before, now;
    hatch.getAssocObjIds(before);
    for (ZrDbHatchLoop& loop : hatch.impHatch()->loops)
        if (loop.sources.length() > 1)
            leaveOtherSolids(hatch, loop, moveOf);
    hatch.getAssocObjIds(now);
    // What can't be opened keeps its reactor and isn't reported.
    for (const ZrDbObjectId id : before)
        if (ZrDbObject* other = nullptr;
            !now.contains(id) && zrdbForceOpenObjectOnLockedLayer(other, id) == Zorv::eOk) {
            other->removePersistentReactor(hatch.objectId());
            other->close();
            left.push_back(id);
        }
    return left;
}
