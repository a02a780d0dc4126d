/*
 * Turns what has happened to a hatch and its edges into a ChangedBoundary: how the edges have
 * changed as seen from the hatch where it is now. The hatch's own move is taken out of the moves
 * of its edges, and their former curves, corners and edges are carried to its new place by the
 * overloads of broughtAlong, which return their argument as it is when the hatch hasn't moved.
 */
#include "hatchfollowing/hatch_change.h"

#include "database/ZrDbCurve.h"

namespace
{

// To where the hatch has come, as if it had always been there.
std::shared_ptr<const ZrDbCurve> broughtAlong(std::shared_ptr<const ZrDbCurve> curve,
                                              const HatchChange& hatch)
{
    ZrDbEntity* moved = nullptr;
    if (!curve || !hatch.isMoved)
        return curve;
    curve->getTransformedCopy(hatch.move, moved);
    return std::shared_ptr<const ZrDbCurve>(ZrDbCurve::cast(moved));
}
zr::SharedEdges broughtAlong(zr::SharedEdges edges, const HatchChange& hatch)
{
    if (!edges || !hatch.isMoved)
        return edges;
    auto moved = std::make_shared<std::vector<std::unique_ptr<ZrGeCurve3d>>>();
    for (const auto& edge : *edges)
        moved->emplace_back(edge->transformedCopy(hatch.move));
    return moved;
}

std::shared_ptr<const ShownBlock> broughtAlong(std::shared_ptr<const ShownBlock> block,
                                               const HatchChange& hatch)
{
    return block && hatch.isMoved ? block->movedBy(hatch.move) : block;
}

ZrArray<ZrGePoint3d> broughtAlong(ZrArray<ZrGePoint3d> corners, const HatchChange& hatch)
{
    for (ZrGePoint3d& corner : corners)
        corner = hatch.isMoved ? hatch.move * corner : corner;
    return corners;
}

} // namespace

ChangedBoundary changesFor(const ZrDbObjectIdArray& boundary, const HatchChange& hatch)
{
    ChangedBoundary changes;
    // Seen from a hatch that went by (5, 0), an edge that stood still went by (-5, 0).
    const ZrGeMatrix3d back = hatch.isMoved ? hatch.move.inverse() : ZrGeMatrix3d();
    changes.others = back;
    changes.rise = hatch.rise;
    if (hatch.isMoved)
        for (const ZrDbObjectId id : boundary)
            changes[id].move = back;
    for (const ZrDbObjectId id : hatch.boundary) {
        // Drops the way back that was set above, so an object whose moves aren't known keeps an
        // empty change.
        BoundaryChange& change = changes[id] = {};
        const auto known = hatch.moves.find(id);
        if (known == hatch.moves.end())
            continue;
        change.move = known->second.moveOf(id);
        // The right factor acts first: back to the old place, then along with the edge. If both
        // went by (5, 0), this is the identity.
        if (change.move)
            change.move = *change.move * back;
        change.before = broughtAlong(known->second.curveBefore(), hatch);
        change.corners = broughtAlong(known->second.cornersBefore(), hatch);
        if (!change.move)
            change.edges = broughtAlong(known->second.edgesBefore(), hatch);
        change.shown = broughtAlong(known->second.shownBefore(), hatch);
        // The shape isn't carried along as the others are, so it is given just when neither the
        // edge has a move nor the hatch was moved.
        change.shape = change.move || hatch.isMoved ? nullptr : known->second.shapeBefore();
    }
    return changes;
}

ChangedBoundary changesFor(const ZrDbHatch& hatch, const HatchChange& change)
{
    ZrDbObjectIdArray boundary;
    hatch.getAssocObjIds(boundary);
    return changesFor(boundary, change);
}
