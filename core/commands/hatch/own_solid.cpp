/*
 * Cuts the sources of a loop down to one object whose edges alone run along the whole outline, and
 * to those that have moved exactly as it has. The moves come from the caller, so edges can be
 * compared with the loop where they were before. Afterwards the hatch's objects are compared with
 * those it had at the start: what no loop names any longer loses the hatch as a reactor, and its
 * id is returned.
 */
#include "hatch/own_solid.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "hatch/compared_areas.h"
#include "hatch/hatch_maker.h"

// With a face in the hatch's plane, before it has moved.
static bool boundsAlone(const ZrDbHatch& hatch, const ZrDbHatchLoop& loop, ZrDbObjectId id,
                        const ZrGeMatrix3d& move)
{
    constexpr int count = 100;
    // The tolerance grows with the size of the loop, so small and large areas are judged alike.
    const double width = outlineWidth * sizeOf({{loop}, {}});
    const zr::PlaceInPlane plane{ZrGeMatrix3d::worldToPlane(hatch.normal()), {}, HUGE_VAL, hatch.elevation()};
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    std::vector<std::unique_ptr<ZrGeCurve2d>> inPlane;
    if (!entity || entity->getEdges(edges) != Zorv::eOk)
        return false;
    for (const auto& edge : edges)
        std::ranges::move(
            zr::seenFromAbove(*std::unique_ptr<ZrGeCurve3d>(edge->transformedCopy(move.inverse())), plane),
            std::back_inserter(inPlane));
    // One sample farther than `width` from all edges is enough to say no.
    return std::ranges::all_of(samplesAlong(loop.outline(width / 4), count), [&](const Sample& each) {
        double param = 0;
        return std::ranges::any_of(inPlane, [&](const auto& edge) {
            return edge->closestPointTo(each.place, param).distanceTo(each.place) <= width;
        });
    });
}

// Takes them out of the loop.
static void leaveOtherSolids(const ZrDbHatch& hatch, ZrDbHatchLoop& loop, const MoveOf& moveOf)
{
    // A copy, as the loop's own array shrinks while this one is walked.
    const ZrDbObjectIdArray sources = loop.sources;
    // Curves and objects without a move are passed over; the first of the others that bounds the
    // loop alone is taken.
    const auto owner = std::ranges::find_if(sources, [&](ZrDbObjectId id) {
        const std::optional<ZrGeMatrix3d> move = moveOf(id);
        return move && !ZrDbObjectPointer<ZrDbCurve>(id) && boundsAlone(hatch, loop, id, *move);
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
    // An object dropped from one loop may still bound another, so the reactor goes only when the
    // whole hatch has done without it.
    for (const ZrDbObjectId id : before)
        if (ZrDbObject* other = nullptr;
            !now.contains(id) && zrdbForceOpenObjectOnLockedLayer(other, id) == Zorv::eOk) {
            other->removePersistentReactor(hatch.objectId());
            other->close();
            left.push_back(id);
        }
    return left;
}
