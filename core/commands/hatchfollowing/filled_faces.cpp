/*
 * Lets a hatch go on filling the faces of solids that have changed. followFaces puts the earlier
 * loops into the hatch, has facesNow and faceNow look up the present face of each area, and then
 * decides between those faces, the loops that its caller had found, and a mixture of both. The
 * data of the hatch is overwritten on the way, so the loops that the caller found are saved first
 * and put back where they win. Earlier shapes and edges come from the recorded changes, present
 * ones from the database. The two questions at the end test single places of the areas against
 * earlier and present solids.
 */
#include "hatchfollowing/filled_faces.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <iterator>
#include <memory>

#include "database/open_objects.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "hatch/compared_areas.h"
#include "hatch/hatch_maker.h"
#include "hatch/lost_areas.h"
#include "hatchfollowing/areas_found_again.h"
#include "hatchfollowing/own_solid.h"
#include "hatchfollowing/reached_objects.h"
#include "modeler/moved_places.h"
#include "modeler/solid.h"

using Part = ZrDbImpHatch::Part;
using Edges = std::vector<std::unique_ptr<ZrGeCurve3d>>;

// Before it has risen, if it was lower.
static ZrGePoint3d placeOf(const ZrDbHatch& hatch, ZrGePoint2d place, double rise = 0)
{
    // With a rise of 5 the point is taken at -5 along the normal, where the plane of the hatch was
    // before.
    return hatch.impHatch()->toWorld() * ZrGePoint3d(place.x, place.y, -rise);
}

// A shape from before the change has to be asked with the rise of the hatch, a present one without
// it, or the point misses the face by that height.
static bool liesOn(const zr::SharedShape& solid, const ZrDbHatch& hatch, ZrGePoint2d place, double rise = 0)
{
    return zr::hasFaceAt(solid, placeOf(hatch, place, rise), hatch.normal());
}

// Null if the object doesn't open as a solid. Other functions here use that as their test of
// whether it is one.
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
        // The two planes differ in their height alone: `level` gets that of the hatch before it
        // rose, such as 12 - 2 = 10, and `seen` keeps an infinite one.
        const zr::PlaceInPlane seen{ZrGeMatrix3d::worldToPlane(hatch.normal()), {}, HUGE_VAL};
        zr::PlaceInPlane level = seen;
        level.height = hatch.elevation() - changed.rise;
        for (const ZrDbObjectId id : objects) {
            const zr::SharedEdges edges = edgesOf(id);
            // One object with unknown edges is enough to make this false for good, and faceNow
            // gives up then.
            m_areKnown = m_areKnown && edges;
            // Nothing was found at the level of the hatch, so the object counts as it is seen. It
            // is noted, because the later trace has to take it at any height, too.
            if (edges && !add(*edges, level)) {
                add(*edges, seen);
                m_through.append(id);
            }
        }
    }

    bool areKnown() const { return m_areKnown; }
    const ZrDbObjectIdArray& ofThoseThrough() const { return m_through; }

    // A loop without sources passes the first test, and its course alone decides then.
    bool bound(const ZrDbHatchLoop& loop) const
    {
        return std::ranges::all_of(loop.sources, [&](ZrDbObjectId id) { return m_objects.contains(id); }) &&
               liesAlong(m_edges, loop);
    }
    bool bore(ZrDbObjectId id, const ZrDbHatch& hatch, ZrGePoint2d place) const
    {
        // What hasn't changed has one shape, which is asked at the present level. What has changed
        // is asked with its earlier shape, at the level that the hatch had then.
        const auto change = m_changed.find(id);
        return change == m_changed.end() ? liesOn(solidNow(id), hatch, place)
                                         : liesOn(change->second.shape, hatch, place, m_changed.rise);
    }

private:
    zr::SharedEdges edgesOf(ZrDbObjectId id) const // null: nobody knows
    {
        // The record goes first: the object in the database already has its new edges.
        if (const auto change = m_changed.find(id); change != m_changed.end())
            return change->second.edges;
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        const auto edges = std::make_shared<Edges>();
        return entity && entity->getEdges(*edges) == Zorv::eOk ? edges : nullptr;
    }
    bool add(const Edges& edges, const zr::PlaceInPlane& plane) // false: there are none
    {
        // An edge may give nothing in this plane, so the list is compared with its former length
        // instead of counting the edges passed in.
        const std::size_t known = m_edges.size();
        for (const auto& edge : edges)
            std::ranges::move(zr::seenFromAbove(*edge, plane), std::back_inserter(m_edges));
        return m_edges.size() > known;
    }

    // Both belong to the caller and must outlive this object, which faceNow keeps as a local one.
    const ZrDbObjectIdArray& m_objects;
    const ChangedBoundary& m_changed;
    FlatEdges m_edges;
    ZrDbObjectIdArray m_through;
    bool m_areKnown = true;
};

} // namespace

namespace
{
struct FilledFace {
    std::vector<ZrDbHatchLoop> loops = {}; // none: the area filled no face, or nobody knows where that is
    bool isTop = false;                    // its solid lies below, not above
};
} // namespace

// The height of the top counts from the given point. If it is 0, nothing of the solid lies above
// the hatch there, and the hatch is on top.
static bool isTopOf(const zr::SharedShape& solid, const ZrDbHatch& hatch, ZrGePoint2d place)
{
    const auto top = zr::topOver(solid, placeOf(hatch, place), hatch.normal());
    return top && zr::areLevel(hatch.elevation() + top->height, hatch.elevation());
}

// Traces the present face from a place that lay on a face of one of the sources before and lies on
// one now. The result has no loops if the area can't be recognised as a face, if no place leads to
// one, or if the holes no longer fit into it.
static FilledFace faceNow(const ZrDbHatch& hatch, const Part& before, const ChangedBoundary& changed)
{
    const ZrDbObjectIdArray& sources = before.loops.front().sources;
    const EdgesBefore edges(sources, hatch, changed);
    const auto wasEdge = [&](const ZrDbHatchLoop& loop) { return edges.bound(loop); };
    // A hole that something else made is taken over below just as it was. If its object has
    // changed, that would be wrong, and the whole area is given up.
    const auto isChangedHole = [&](const ZrDbHatchLoop& loop) {
        return !wasEdge(loop) &&
               std::ranges::any_of(loop.sources, [&](ZrDbObjectId id) { return changed.contains(id); });
    };
    if (!edges.areKnown() || !wasEdge(before.loops.front()) ||
        std::ranges::any_of(before.loops, isChangedHole))
        return {};
    // Edges count at the height of the hatch, except those of objects that only stand through its
    // plane.
    TraceAmong inPlane;
    inPlane.height = hatch.elevation();
    inPlane.atAnyHeight = edges.ofThoseThrough();
    // One place may have been cut away or may lead to no closed area, so the others get their
    // turn.
    for (const ZrGePoint2d place : seedsIn(before, outlineFineness * sizeOf(before))) {
        const auto owner = std::ranges::find_if(sources, [&](ZrDbObjectId id) {
            return edges.bore(id, hatch, place) && liesOn(solidNow(id), hatch, place);
        });
        if (owner == sources.end())
            continue;
        TracedArea face = traceAmong(sources, hatch.normal(), {place.x, place.y, hatch.elevation()},
                                     sizeOf(before), inPlane);
        if (face.result != TraceResult::Found)
            continue;
        std::vector<ZrDbHatchLoop> loops = hatchLoops(std::move(face.loops));
        // The outline is copied into the lambda, as the next statement appends to `loops` and may
        // move its elements. A hole of area 10 with 9 inside the new outline lies beside it, as 9
        // is less than 10 * (1 - 1e-6).
        const auto isBeside = [outline = loops.front()](const ZrDbHatchLoop& loop) {
            return areaInBoth({outline}, {loop}) < (1 - 1e-6) * loop.area();
        };
        // The earlier edges of the solids are left out here, since the trace has found their
        // present ones.
        std::ranges::remove_copy_if(before.loops, std::back_inserter(loops), wasEdge); // texts, and pockets
        if (std::ranges::any_of(loops, isBeside))
            return {};
        return {std::move(loops), isTopOf(solidNow(*owner), hatch, place)};
    }
    return {};
}

// Some of what was filled lies on faces that it doesn't fill any more, such as those of the piece cut off.
static bool areOnOthers(const std::vector<ZrGePoint2d>& places, const FilledPlaces& filled, double fineness,
                        const ZrDbHatch& hatch, const LaterObjects& later)
{
    // Places close to the edge of what is filled are passed over: there a neighbouring face would
    // be met by mere inaccuracy.
    return std::ranges::any_of(later.changed(), [&](ZrDbObjectId id) {
        const ZrDbObjectPointer<ZrDb3dSolid> solid(id);
        return solid && std::ranges::any_of(places, [&](ZrGePoint2d place) {
                   return !filled.holds(place) && !filled.ends(place, fineness) &&
                          liesOn(solid->shape(), hatch, place);
               });
    });
}

// Areas of intersections are inexact. A hole of area 100 counts as covered if more than 99.9999 of
// it is.
static constexpr double allOfIt = 1 - 1e-6;

static bool liesWithin(const ZrDbHatchLoop& hole, const std::vector<ZrDbHatchLoop>& area)
{
    return areaInBoth({hole}, area) > allOfIt * hole.area();
}

// Not one that something else makes, which stands on the face.
static bool isHoleInSolid(const ZrDbHatchLoop& loop, const std::vector<ZrDbHatchLoop>& faces)
{
    // The object must be a solid, and must bound one of the faces from outside, too.
    const auto hasFace = [&](ZrDbObjectId id) {
        return solidNow(id) && std::ranges::any_of(faces, [&](const ZrDbHatchLoop& face) {
                   return face.isOutline() && face.sources.contains(id);
               });
    };
    return !loop.isOutline() && !loop.isRoundText() && std::ranges::all_of(loop.sources, hasFace);
}

static bool hasLoop(const std::vector<ZrDbHatchLoop>& loops, const ZrDbHatchLoop& wanted)
{
    return std::ranges::any_of(loops, [&](const ZrDbHatchLoop& each) { return coincide(each, wanted); });
}

// Where a leg or a blind hole meets the underside, nothing is seen from above.
static void fillAcrossEdgesBelow(std::vector<ZrDbHatchLoop>& area, const std::vector<ZrDbHatchLoop>& faces)
{
    // Seen in the plan, but no edge of the face itself: something below the top has drawn it.
    const auto isBelow = [&](const ZrDbHatchLoop& loop) {
        return isHoleInSolid(loop, faces) && !hasLoop(faces, loop);
    };
    // The partition is stable, so the loops that stay keep their order. Those taken out are copied
    // before they are erased, because the search for pockets needs them.
    const auto below = std::stable_partition(area.begin(), area.end(), std::not_fn(isBelow));
    const std::vector<ZrDbHatchLoop> filled(below, area.end());
    area.erase(below, area.end());
    // A pocket whose edge had merged with one below has gone with it. The face still knows the
    // pocket, so it is put back from there.
    for (const ZrDbHatchLoop& pocket : faces) // its edge may have met theirs
        if (isHoleInSolid(pocket, faces) && std::ranges::any_of(filled, [&](const ZrDbHatchLoop& each) {
                return liesWithin(pocket, {each});
            }))
            area.push_back(pocket);
}

static void leaveOutPockets(std::vector<ZrDbHatchLoop>& faces, const std::vector<ZrDbHatchLoop>& seen)
{
    // The lambda reads this copy, since `faces` itself grows while it runs.
    const std::vector<ZrDbHatchLoop> whole = faces;
    std::ranges::copy_if(seen, std::back_inserter(faces), [&](const ZrDbHatchLoop& loop) {
        return isHoleInSolid(loop, whole) && !hasLoop(whole, loop) && liesWithin(loop, whole);
    });
}

// A rebate along the edge of a board, say. Sides that lean leave its foot whole.
static bool isStepCutDown(const ZrDbHatch& hatch, const std::vector<ZrDbHatchLoop>& seen,
                          const std::vector<ZrDbHatchLoop>& faces, const ChangedBoundary& changed)
{
    // Walks along the outlines that are seen and looks just beside them for places that belong to
    // the face, aren't filled, and have a lower top than before.
    constexpr int count = 100;
    // The areas are approximated to a quarter of the distance at which places are tested, so a
    // place beside an edge falls clearly on one side.
    const double width = 2 * outlineWidth * sizeOf({faces, {}});
    const FilledPlaces filled(seen, width / 4), onFace(faces, width / 4);
    // With a top at 3 before and at 1 now the place was cut down. Where the top is sloping, before
    // or now, the top before isn't asked or the heights are compared only if the present one is
    // level.
    const auto isCutDown = [&](ZrGePoint2d place) {
        return std::ranges::any_of(changed, [&](const auto& each) {
            const auto& [id, change] = each;
            const ZrGePoint3d foot = placeOf(hatch, place);
            const auto now = change.shape ? zr::topOver(solidNow(id), foot, hatch.normal()) : std::nullopt;
            const auto before =
                now && now->isLevel ? zr::topOver(change.shape, foot, hatch.normal()) : std::nullopt;
            return before && before->height > now->height && !zr::areLevel(before->height, now->height);
        });
    };
    return std::ranges::any_of(seen, [&](const ZrDbHatchLoop& loop) {
        return loop.isOutline() &&
               std::ranges::any_of(samplesAlong(loop.outline(width / 4), count), [&](const Sample& each) {
                   const ZrGeVector2d aside = each.along.perpVector().normal() * width;
                   // Either side of the outline may be the one that was cut, so both are tried.
                   return std::ranges::any_of(
                       std::array{each.place + aside, each.place - aside}, [&](ZrGePoint2d place) {
                           return onFace.holds(place) && !filled.holds(place) && isCutDown(place);
                       });
               });
    });
}

namespace
{
struct FilledFaces {                                      // of all areas
    std::vector<ZrDbHatchLoop> loops = {}, outlines = {}; // none: one of the areas filled no face
    bool areTops = true;
    bool isPartLeft = false, isClickLeft = false; // what was filled there lies on others now
};
} // namespace

// All or nothing: if one area has no face, the result is empty and mayFill refuses it.
static FilledFaces facesNow(const ZrDbHatch& hatch, const std::vector<Part>& areas,
                            const ChangedBoundary& changed, const LaterObjects& later)
{
    FilledFaces all;
    for (const Part& area : areas) {
        const auto bounds = [&](const auto& each) { return hasObject(area.loops, each.first); };
        // An area that no change touches keeps its loops and counts as lying on top, so that it
        // doesn't decide for the others.
        const FilledFace face = std::ranges::any_of(changed, bounds) ? faceNow(hatch, area, changed)
                                                                     : FilledFace{area.loops, true};
        if (face.loops.empty())
            return {};
        const double fineness = outlineFineness * sizeOf(area);
        // The first of these places stands for the click below. It exists there, as `isLeft` is
        // true only if at least one place was found on another solid.
        const std::vector<ZrGePoint2d> places = seedsIn(area, fineness);
        const FilledPlaces filled(face.loops, fineness);
        const bool isLeft = areOnOthers(places, filled, fineness, hatch, later);
        all.areTops = all.areTops && face.isTop;
        all.isPartLeft = all.isPartLeft || isLeft;
        all.isClickLeft = all.isClickLeft || (isLeft && !filled.holds(places.front()));
        all.outlines.push_back(face.loops.front());
        std::ranges::copy(face.loops, std::back_inserter(all.loops));
    }
    return all;
}

// Asks in one direction: more areas may be seen than there are outlines. An empty list passes as
// well, but mayFill refuses that case.
static bool areOutlinesOf(const std::vector<Part>& areas, const std::vector<ZrDbHatchLoop>& outlines)
{
    return std::ranges::all_of(outlines, [&](const ZrDbHatchLoop& outline) {
        return std::ranges::any_of(areas,
                                   [&](const Part& each) { return coincide(each.loops.front(), outline); });
    });
}

// With Faces::AsBefore nothing may be gained: of faces with an area of 10 practically all must
// have been filled before, and 9 is too little.
static bool mayFill(const FilledFaces& faces, Faces wanted, const HatchedArea& before)
{
    return !faces.loops.empty() && (wanted == Faces::Any || (faces.areTops && !faces.isPartLeft &&
                                                             areaInBoth(faces.loops, before.loops) >
                                                                 allOfIt * filledArea(faces.loops)));
}

std::optional<Following> followFaces(ZrDbHatch& hatch, const HatchedArea& before, Following areas,
                                     const ChangedBoundary& changed, const LaterObjects& later, Faces wanted)
{
    // Without an earlier shape of some solid there is nothing to compare, and the hatch stays
    // untouched.
    if (std::ranges::none_of(changed, [](const auto& each) { return each.second.shape != nullptr; }))
        return {};
    ZrDbImpHatch& data = *hatch.impHatch();
    data.markLoopRoles();
    // What the caller has found has to be saved before the earlier loops replace it in the next
    // steps.
    const HatchedArea seen(data);
    const std::vector<Part> seenAreas = data.parts();
    before.putInto(data);
    FilledFaces faces = facesNow(hatch, data.parts(), changed, later);
    // The roles are marked in the hatch and then taken back, because the comparisons below tell
    // outlines from holes by them.
    data.loops = faces.loops;
    data.markLoopRoles();
    faces.loops = data.loops;
    // With Faces::AsBefore this goes on to mayFill, which refuses it, since a lost click is also a
    // lost part.
    if (faces.isClickLeft && wanted == Faces::Any)
        return Following::None;
    const bool isSeen = areas != Following::None,
               isAsSeen = isSeen && areOutlinesOf(seenAreas, faces.outlines);
    // Faces that differ from what is seen are no answer if other objects reach into the earlier
    // area. The caller's loops are put back, and its own result stands.
    if (!mayFill(faces, wanted, before) ||
        (!isAsSeen && !objectsReached(hatch, before.loops, later).isEmpty())) {
        seen.putInto(data);
        return {};
    }
    // Asked only at the foot, and only if the caller found something with other outlines than the
    // faces have.
    const bool isCutDown =
        isSeen && !isAsSeen && !faces.areTops && isStepCutDown(hatch, seen.loops, faces.loops, changed);
    // In the remaining case the hatch keeps the loops of the faces that were put in above.
    if (isAsSeen || isCutDown)
        seen.putInto(data);
    if (isCutDown)
        return areas;
    // The outlines agree, but the seen loops may contain edges from below the top.
    if (isAsSeen && faces.areTops)
        fillAcrossEdgesBelow(data.loops, faces.loops);
    // At the foot the faces win, and pockets that are seen from above are added to them as holes.
    if (isSeen && !isAsSeen && !faces.areTops)
        leaveOutPockets(data.loops, seen.loops);
    if (faces.isPartLeft)
        return Following::Parted;
    // The outlines are those of the faces, so a parting that the caller reported came from a hole
    // and is not passed on.
    return isAsSeen && areas != Following::Parted ? areas : Following::All; // a hole doesn't part it
}

// Where it was, and has gone with its solid since, whatever the hatch has done.
static bool hasFilled(ZrDbObjectId id, const ChangedBoundary& changed, const ZrDbHatch& hatch,
                      ZrGePoint2d place)
{
    // Without a change the solid itself is asked, with one its earlier shape, both at the earlier
    // level. If only a move is known, the present solid is asked where that move has taken the
    // place.
    const auto change = changed.find(id);
    if (change == changed.end() || change->second.shape)
        return liesOn(change == changed.end() ? solidNow(id) : change->second.shape, hatch, place,
                      changed.rise);
    // The way of the origin is that of the solid. If it went up by 5 and the hatch stayed, the
    // rise is 0 - 5, and the place is looked for 5 higher.
    const ZrGeVector3d way = change->second.move.value_or(ZrGeMatrix3d()) * ZrGePoint3d() - ZrGePoint3d();
    return liesOn(solidNow(id), hatch, place, changed.rise - way.dotProduct(hatch.normal()));
}

bool hasLeftFaces(const ZrDbHatch& hatch, const ChangedBoundary& changed)
{
    // Spares the search for places if none of the changed objects is a solid now.
    if (std::ranges::none_of(changed, [](const auto& each) { return solidNow(each.first) != nullptr; }))
        return false;
    const std::vector<Part> areas = hatch.impHatch()->parts();
    // A hatch with a single area never counts as having left its faces here.
    return areas.size() > 1 && std::ranges::any_of(areas, [&](const Part& area) {
               const std::vector<ZrGePoint2d> places = seedsIn(area, outlineFineness * sizeOf(area));
               return !places.empty() &&
                      std::ranges::any_of(area.loops.front().sources, [&](ZrDbObjectId id) {
                          // The first place stands for the whole area: its solid had a face there
                          // and has none now.
                          return !liesOn(solidNow(id), hatch, places.front()) &&
                                 hasFilled(id, changed, hatch, places.front());
                      });
           });
}

bool isStillOnFace(const ZrDbHatch& hatch, ZrDbObjectId solid, const zr::SharedShape& before)
{
    // Both shapes are asked at the present level of the hatch, and a single place that lies on
    // both is enough.
    const zr::SharedShape now = solidNow(solid);
    return now && std::ranges::any_of(hatch.impHatch()->parts(), [&](const Part& area) {
               return std::ranges::any_of(
                   seedsIn(area, outlineFineness * sizeOf(area)), [&](ZrGePoint2d place) {
                       return liesOn(before, hatch, place) && liesOn(now, hatch, place);
                   });
           });
}
