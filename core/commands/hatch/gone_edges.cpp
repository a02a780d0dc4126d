/*
 * Tells which objects lie under the outline of a hatch now, by trying sample points instead of
 * comparing shapes. Everything is brought into the plane of the hatch first, and the tolerances
 * grow with the size of what is compared. Either the points come from a loop, and each of its
 * sources takes away those that it still holds, so that what is left shows gaps and cut corners.
 * Or they come from edges that are erased or handed in, and are kept with a box and a width, to be
 * tried later against any object that comes near.
 */
#include "hatch/gone_edges.h"

#include <algorithm>
#include <cmath>

#include "boundaries/traced_area.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "hatch/compared_areas.h"
#include "hatch/edge_places.h"
#include "hatch/objects_around.h"
#include "regeneration/seen_parts.h"

namespace
{

// Of what is no curve: regions, and blocks with closed ones.
std::vector<Outline> outlinesOf(const ZrDbEntity& entity, const ZrGeVector3d& normal)
{
    std::vector<ZrDbHatchLoop> loops;
    std::vector<Outline> outlines;
    // An error gives an empty list, just like an entity without closed outlines.
    if (zr::joinIntoLoops({&entity}, normal, loops) == Zorv::eOk)
        for (const ZrDbHatchLoop& loop : loops)
            outlines.push_back(loop.outline(outlineWidth / 4 * sizeOf({{loop}, {}})));
    return outlines;
}

// Not its ends: others may cross there now.
void addPlacesWithin(const ZrGeCurve2d& piece, int count, std::vector<ZrGePoint2d>& places)
{
    const ZrGeInterval all = piece.interval();
    // Dividing by count + 1 keeps clear of both ends: a count of 3 gives places at 1/4, 1/2 and
    // 3/4 of the interval.
    for (int i = 1; i <= count; ++i)
        places.push_back(piece.evalPoint(std::lerp(all.lowerBound(), all.upperBound(), i / (count + 1.0))));
}

// A piece that the loop can't give is skipped, so the list may be shorter than three places for
// each, or empty.
std::vector<ZrGePoint2d> placesWithin(const ZrDbHatchLoop& loop)
{
    std::vector<ZrGePoint2d> places;
    for (std::size_t i = 0; i < loop.count(); ++i)
        if (const ZrDbHatchLoop::Curve piece = loop.piece(i); piece)
            addPlacesWithin(*piece, 3, places);
    return places;
}

// The start of each piece is enough: in a closed loop it is also the end of the piece before, and
// each corner comes once.
std::vector<ZrGePoint2d> cornersOf(const ZrDbHatchLoop& loop)
{
    std::vector<ZrGePoint2d> corners;
    for (std::size_t i = 0; i < loop.count(); ++i)
        if (const ZrDbHatchLoop::Curve piece = loop.piece(i); piece)
            corners.push_back(piece->evalPoint(piece->interval().lowerBound()));
    return corners;
}

// Of blocks and walls, also where they are open.
std::vector<std::unique_ptr<ZrGeCurve2d>> linesSeenOf(ZrDbObjectId id, const ZrGeMatrix3d& toPlane)
{
    // With an endless extent the middle doesn't matter, and lines count wherever they lie.
    const zr::PlaceInPlane anywhere{toPlane, {}, HUGE_VAL};
    std::vector<std::unique_ptr<ZrGeCurve2d>> lines;
    forEachPart(id, [&](const SeenPart& part) {
        for (const auto& edge : part.edges())
            std::ranges::move(zr::seenFromAbove(*edge, anywhere), std::back_inserter(lines));
        return true;
    });
    return lines;
}

} // namespace

// A curve is asked directly in holds(). For anything else the outlines and lines are worked out
// once here, as holds() is called for place after place. An object that can't be opened leaves
// both lists empty.
EdgeNow::EdgeNow(ZrDbObjectId id, const ZrGeVector3d& normal, double width)
    : m_entity(id), m_toPlane(ZrGeMatrix3d::worldToPlane(normal)), m_width(width)
{
    if (!m_entity || ZrDbCurve::cast(m_entity))
        return;
    for (Outline& outline : outlinesOf(*m_entity, normal))
        m_outlines.emplace_back(std::move(outline));
    m_lines = linesSeenOf(id, m_toPlane);
}

// The place is in the plane of the hatch. For what is no curve, one outline or one open line
// within the width is enough.
bool EdgeNow::holds(ZrGePoint2d place) const
{
    if (const auto* const curve = ZrDbCurve::cast(m_entity))
        return isSeenOn(*curve, m_toPlane, place, m_width);
    double param = 0;
    return std::ranges::any_of(m_outlines,
                               [&](const IndexedOutline& each) { return each.isOnEdge(place, m_width); }) ||
           std::ranges::any_of(m_lines, [&](const auto& line) {
               return line->closestPointTo(place, param).distanceTo(place) <= m_width;
           });
}

std::vector<ZrGePoint2d> placesSeenOn(ZrDbObjectId id, const ZrGeVector3d& normal)
{
    constexpr int count = 50, countOfEach = 15;
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal);
    std::vector<ZrGePoint2d> places;
    const ZrDbObjectPointer<ZrDbCurve> curve(id);
    for (const ZrGePoint3d& each : curve ? placesAlong(*curve, count) : std::vector<ZrGePoint3d>()) {
        const ZrGePoint3d inPlane = toPlane * each;
        places.emplace_back(inPlane.x, inPlane.y);
    }
    // Also when there are no places: an endless curve must answer with none and not be taken apart
    // below.
    if (curve)
        return places;
    for (const auto& line : linesSeenOf(id, toPlane))
        addPlacesWithin(*line, countOfEach, places);
    for (const Outline& frame : framesOfTexts(id, normal)) // an edge may cross it between its corners
        std::ranges::transform(samplesAlong(frame, countOfEach), std::back_inserter(places), &Sample::place);
    return places;
}

// Each source takes the places that it holds out of "left", while "all" stays complete. A round
// text gives neither places nor corners: its sources all count as elsewhere, but there is no gap,
// and so edgesThatHaveLeft() names none.
EdgesNow edgesNowOf(const ZrDbHatchLoop& loop, const ZrGeVector3d& normal)
{
    ZrDbObjectIdArray gone;
    std::vector<ZrGePoint2d> left = loop.isRoundText() ? std::vector<ZrGePoint2d>() : placesWithin(loop);
    const std::vector<ZrGePoint2d> all = left;
    std::vector<ZrGePoint2d> corners = loop.isRoundText() ? std::vector<ZrGePoint2d>() : cornersOf(loop);
    for (const ZrDbObjectId id : loop.sources) {
        const EdgeNow edge(id, normal, outlineWidth * sizeOf({{loop}, {}}));
        const auto isThere = [&](ZrGePoint2d place) { return edge.holds(place); };
        // Taking nothing away isn't enough to be gone. Where two sources lie on the same piece,
        // the first takes its three places and the second finds none left, but it still holds them
        // in "all".
        if (std::erase_if(left, isThere) == 0 && std::ranges::none_of(all, isThere))
            gone.append(id);
        // Corners need a test of their own: if a rounding shortens straight sides by less than a
        // quarter, the places at 1/4, 1/2 and 3/4 still hold, and the corner alone tells.
        std::erase_if(corners, isThere);
    }
    return {gone, !left.empty(), !corners.empty()};
}

ZrDbObjectIdArray edgesThatHaveLeft(const ZrDbHatchLoop& loop, const ZrGeVector3d& normal)
{
    const auto [gone, leaveGap, leaveCorner] = edgesNowOf(loop, normal);
    // A source that is elsewhere doesn't matter as long as the others cover the whole loop.
    if (!leaveGap && !leaveCorner)
        return {};
    // There is a gap, though each source still holds some part of the loop: nobody can tell which
    // one was cut, so all are named.
    return gone.isEmpty() ? loop.sources : gone;
}

// m_toPlane is made from m_normal, which therefore has to be declared before it.
GoneEdges::GoneEdges(const ZrDbHatch& hatch)
    : m_normal(hatch.normal()), m_toPlane(ZrGeMatrix3d::worldToPlane(m_normal))
{
}

GoneEdges::GoneEdges(const ZrDbObjectIdArray& boundary, const ZrDbHatch& hatch) : GoneEdges(hatch)
{
    // What isn't erased is swapped for a null id, so that it isn't opened and adds no edge.
    for (const ZrDbObjectId id : boundary)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id.isErased() ? id : ZrDbObjectId(), ZrDb::kForRead,
                                                       true);
            entity)
            add(*entity, hatch);
}

// The pointers must not be null. Places are copied out, so the entities needn't outlive the call.
GoneEdges::GoneEdges(const std::vector<const ZrDbEntity*>& edges, const ZrDbHatch& hatch) : GoneEdges(hatch)
{
    for (const ZrDbEntity* const edge : edges)
        add(*edge, hatch);
}

void GoneEdges::add(const ZrDbEntity& entity, const ZrDbHatch& hatch)
{
    constexpr int count = 50;
    std::vector<ZrGePoint2d> places;
    if (const auto* const curve = ZrDbCurve::cast(&entity)) {
        std::vector<ZrGePoint3d> along = placesAlong(*curve, count);
        if (along.empty()) // it is endless
            along = placesNear(*curve, count, middleOf(*hatch.impHatch()), m_normal,
                               sizeOf({hatch.impHatch()->loops, {}}));
        for (const ZrGePoint3d& each : along) {
            const ZrGePoint3d inPlane = m_toPlane * each;
            places.emplace_back(inPlane.x, inPlane.y);
        }
    } else {
        for (const Outline& outline : outlinesOf(entity, m_normal))
            for (const Sample& each : samplesAlong(outline, count))
                places.push_back(each.place);
    }
    // Without this the box below would start from a place that doesn't exist.
    if (places.empty())
        return;
    zr::FlatBox box{places.front(), places.front()};
    for (const ZrGePoint2d place : places)
        box.extend({place, place});
    // The width is a share of the diagonal of the box, before the box swells by it. Without the
    // swelling, an object that lies beside the edge but within the width could be passed over in
    // goOnIn().
    const double width = outlineWidth * box.min.distanceTo(box.max);
    box.swell(width);
    m_edges.push_back({std::move(places), box, width});
}

bool GoneEdges::goOnIn(ZrDbObjectId id) const
{
    // A line that only crosses an edge may still come within the width of a few of its places, so
    // at least four have to lie on the object.
    constexpr std::ptrdiff_t mostCrossings = 3;
    const std::optional<zr::FlatBox> box = boxIn(m_toPlane, id);
    std::vector<const Edge*> near;
    // If the object has no box, nothing can be ruled out and each edge is tried.
    for (const Edge& edge : m_edges)
        if (!box || box->meets(edge.box))
            near.push_back(&edge);
    if (near.empty())
        return false;
    const std::vector<IndexedOutline> outlines = outlinesNear(id, near);
    return std::ranges::any_of(near, [&](const Edge* edge) {
        const auto isThere = [&](ZrGePoint2d place) {
            return std::ranges::any_of(outlines, [&](const IndexedOutline& outline) {
                return outline.isOnEdge(place, edge->width);
            });
        };
        return std::ranges::count_if(edge->places, isThere) > mostCrossings;
    });
}

// Needs at least one edge, which goOnIn() makes sure of.
std::vector<IndexedOutline> GoneEdges::outlinesNear(ZrDbObjectId id,
                                                    const std::vector<const Edge*>& edges) const
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    std::vector<IndexedOutline> outlines;
    if (const auto* const curve = ZrDbCurve::cast(entity)) {
        zr::FlatBox all = edges.front()->box;
        double width = edges.front()->width;
        for (const Edge* const edge : edges) {
            all.extend(edge->box);
            // One outline serves all these edges, so it must be fine enough for the narrowest:
            // widths of 0.4 and 0.1 give 0.1 / 4 = 0.025.
            width = std::min(width, edge->width);
        }
        const zr::PlaceInPlane here{m_toPlane, all.min + (all.max - all.min) / 2,
                                    all.min.distanceTo(all.max)};
        outlines.push_back(outlineSeenOf(*curve, here, width / 4));
    } else if (entity)
        for (Outline& outline : outlinesOf(*entity, m_normal))
            outlines.emplace_back(std::move(outline));
    return outlines;
}
