/*
 * Puts what has replaced erased edges in their place, in the loops of a hatch and in its pending
 * change. HeirsOfEdges is filled by add while edges are replaced, and takeOver then looks up the
 * living heirs of each changed edge, rewrites the loops' sources and hands the edge's moves to
 * them. clear has to wait until no hatch needs the heirs any more, as a hatch may wait through
 * several commands.
 */
#include "hatchfollowing/heirs_of_edges.h"

#include <algorithm>

#include "database/open_objects.h"
#include "database/viewport_border.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbViewport.h"
#include "hatch/compared_areas.h"
#include "hatch/gone_edges.h"
#include "modeler/region.h"
#include "regeneration/seen_parts.h"

// An id without a class counts as not flat.
bool isFlat(ZrDbObjectId id)
{
    const ZrRxClass* const kind = id.objectClass();
    return kind && (kind->isDerivedFrom(ZrDbCurve::desc()) || kind->isDerivedFrom(ZrDbRegion::desc()));
}

namespace
{

// Else each was filled by itself.
bool boundOneTogether(const std::vector<ZrDbHatchLoop>& loops, ZrDbObjectId edge, ZrDbObjectId other)
{
    return std::ranges::any_of(loops, [=](const ZrDbHatchLoop& loop) {
        return loop.sources.contains(edge) && loop.sources.contains(other);
    });
}

// A body that was made of what the hatch fills, and stands there.
bool bearsItsOutline(ZrDbObjectId body, const ZrDbHatch& hatch)
{
    // Asks the loops by their sources, so these must name the body already. Loops that don't are
    // passed over, the others must have it as their single source, be an outline and have no edge
    // that has left.
    return !isFlat(body) && std::ranges::all_of(hatch.impHatch()->loops, [&](const ZrDbHatchLoop& loop) {
        return !loop.sources.contains(body) || (loop.isOutline() && loop.sources.length() == 1 &&
                                                edgesThatHaveLeft(loop, hatch.normal()).isEmpty());
    });
}

// Such as a hipped roof: with its next change the hatch would end at them.
bool showsEdgesWithin(ZrDbObjectId body, const ZrDbHatch& hatch)
{
    // A place counts only if it lies inside the outline and farther from it than the width, so the
    // body's own rim, seen from above, doesn't.
    const std::vector<ZrGePoint2d> places = placesSeenOn(body, hatch.normal());
    return std::ranges::any_of(hatch.impHatch()->loops, [&](const ZrDbHatchLoop& loop) {
        const double width = outlineWidth * sizeOf({{loop}, {}});
        const IndexedOutline outline(loop.outline(width / 4));
        return loop.sources.contains(body) && std::ranges::any_of(places, [&](ZrGePoint2d place) {
                   return outline.contains(place) && !outline.isOnEdge(place, width);
               });
    });
}

void appendOnce(ZrDbObjectId id, ZrDbObjectIdArray& all)
{
    if (!all.contains(id))
        all.append(id);
}

std::vector<ZrDbHatchLoop> outlinesOf(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal)
{
    // Keeps the objects open as long as the bare pointers in `entities` are used.
    std::vector<ZrDbObjectPointer<ZrDbEntity>> open;
    ZrArray<const ZrDbEntity*> entities;
    for (const ZrDbObjectId id : objects)
        if (open.emplace_back(id))
            entities.append(open.back().object());
    std::vector<ZrDbHatchLoop> loops;
    return zr::joinIntoLoops(entities, normal, loops) == Zorv::eOk ? std::move(loops)
                                                                   : std::vector<ZrDbHatchLoop>();
}

// An outline that became several, such as an hourglass that has shrunk, is a loop for each.
std::vector<ZrDbHatchLoop> boundByHeirs(ZrDbHatchLoop loop,
                                        const std::map<ZrDbObjectId, ZrDbObjectIdArray>& gone,
                                        const ZrGeVector3d& normal)
{
    // Each gone source gives way to its heirs, and an heir of several edges is listed once. With A
    // gone to B and C, and B there already, A, B becomes B, C.
    ZrDbObjectIdArray sources;
    for (const ZrDbObjectId source : loop.sources)
        if (const auto heirs = gone.find(source); heirs == gone.end())
            appendOnce(source, sources);
        else
            for (const ZrDbObjectId heir : heirs->second)
                appendOnce(heir, sources);
    std::vector<ZrDbHatchLoop> loops;
    // Only a loop of one source can fall apart into several outlines. In others the sources are
    // pieces of one outline, and it is enough to exchange them.
    if (loop.sources.length() == 1 && sources.length() > 1)
        loops = outlinesOf(sources, normal);
    // The new loops keep the role of the old one. Whether they are polylines depends on their own
    // curves, so that flag isn't passed on.
    for (ZrDbHatchLoop& each : loops)
        each.type |= loop.type & ~ZrDbHatch::kPolyline;
    loop.sources = sources;
    // Nothing could be joined, or there was no need: the old loop stays with its curves, under its
    // new sources.
    if (loops.empty())
        loops.push_back(std::move(loop));
    return loops;
}

} // namespace

void HeirsOfEdges::add(ZrDbObjectId edge, const ZrDbObjectIdArray& heirs)
{
    // A later report for the same edge replaces the earlier one.
    m_heirs[edge] = heirs;
    for (const ZrDbObjectId heir : heirs)
        if (const ZrRxClass* const kind = heir.objectClass()) {
            if (kind->isDerivedFrom(ZrDbRegion::desc()))
                m_regions.insert(heir);
            if (kind->isDerivedFrom(ZrDbShapedEntity::desc()))
                m_united.insert(heir);
        }
}

void HeirsOfEdges::clear()
{
    m_heirs.clear();
    m_regions.clear();
    m_united.clear();
}

// None: the edge is there, or nothing has come in its place.
ZrDbObjectIdArray HeirsOfEdges::heirsOf(ZrDbObjectId edge) const
{
    const ZrDbObjectPointer<ZrDbViewport> view(edge); // which stands askew, or was clipped
    if (const ZrDbObjectId outline = zr::outlineOfView(view.object()); !outline.isErased())
        return {outline};
    // An edge that is still there has no heirs, even if some were reported, as when its erasing
    // was undone.
    const auto known = edge.isErased() ? m_heirs.find(edge) : m_heirs.end();
    ZrDbObjectIdArray all;
    for (const ZrDbObjectId heir : known == m_heirs.end() ? ZrDbObjectIdArray() : known->second)
        if (heir.isErased())
            all.append(heirsOf(heir));
        else
            all.append(heir);
    return all;
}

void HeirsOfEdges::takeOver(ZrDbObjectId id, HatchChange& change) const
{
    std::map<ZrDbObjectId, ZrDbObjectIdArray> gone;
    for (const ZrDbObjectId edge : change.boundary)
        if (const ZrDbObjectIdArray heirs = heirsOf(edge); !heirs.isEmpty())
            gone.emplace(edge, heirs);
    // With nothing to take over, the null id opens no hatch, so hatches aren't opened for writing
    // in vain.
    ZrDbObjectPointer<ZrDbHatch> hatch(gone.empty() ? ZrDbObjectId() : id, ZrDb::kForWrite);
    if (!hatch || !hatch->associative() || hatch->assertWriteEnabled() != Zorv::eOk)
        return;
    std::vector<ZrDbHatchLoop>& loops = hatch->impHatch()->loops;
    ZrDbObjectIdArray boundary;
    hatch->getAssocObjIds(boundary);
    // If the one heir already bounds the hatch, the edge needs no substitute and stays in the
    // change as lost. A region is the exception when it bounded a loop together with the edge: it
    // may have absorbed it.
    std::erase_if(gone, [&](const auto& each) { // nothing has come that wasn't there already
        const auto& [edge, heirs] = each;
        return heirs.length() == 1 && boundary.contains(heirs[0]) &&
               (!m_regions.contains(heirs[0]) || boundOneTogether(loops, edge, heirs[0]));
    });
    // The list is emptied first and refilled, since one loop can become several.
    for (ZrDbHatchLoop& loop : std::exchange(loops, {}))
        std::ranges::move(boundByHeirs(std::move(loop), gone, hatch->normal()), std::back_inserter(loops));
    for (const auto& [edge, heirs] : gone) {
        // Comes after the loops were rewritten, because it looks for the heir among their sources.
        if (isFlat(edge) && heirs.length() == 1 && bearsItsOutline(heirs[0], *hatch)) {
            change.boundary.erase(edge); // the area is as it was
            change.isBuiltOver = change.isBuiltOver || showsEdgesWithin(heirs[0], *hatch);
            continue;
        }
        // Stays valid while heirs are added to the map below, as inserting into a std::map moves
        // no entries.
        const auto move = change.moves.find(edge);
        for (const ZrDbObjectId heir : heirs) {
            change.boundary.insert(heir);
            if (move == change.moves.end())
                continue;
            // An heir of two edges gets the moves of the first and takes in those of the second.
            if (const auto [known, isNew] = change.moves.emplace(heir, move->second); !isNew)
                known->second.takeIn(move->second);
        }
        change.boundary.erase(edge);
    }
    // Closed first, as the call below gets the bare id and the new loops should be in place by
    // then.
    hatch.close();
    zrdbWatchBoundary(id);
}
