/*
 * Samples places that are filled in one state of an area and not in the other, and strikes off
 * those whose change the moved boundary explains; the rest is returned. Both public queries end in
 * placesBetween with the two states swapped. When places differ, it gathers the ground passed by
 * islands, changed objects and cut corners into the mutable members. Places are then tested
 * against that ground, and last against what moved or erased things shut off. A small rest, or an
 * object whose former edges are unknown, gives an empty result.
 */
#include "hatchfollowing/passed_ground.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <memory>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "geometry/samples.h"
#include "hatch/gone_edges.h"
#include "hatch/hatch_maker.h"
#include "hatchfollowing/areas_found_again.h"
#include "hatchfollowing/edges_beyond_change.h"
#include "hatchfollowing/ground_behind.h"
#include "modeler/region.h"

using Part = ZrDbImpHatch::Part;
using Edges = std::vector<std::unique_ptr<ZrGeCurve3d>>;
using Lines = std::vector<Outline>;

namespace
{

constexpr double farthest = 100; // sizes of the hatch, along endless lines

Edges edgesOf(const ZrDbEntity& entity)
{
    Edges edges;
    entity.getEdges(edges);
    return edges;
}

// The reach was made as farthest times the hatch's size, so dividing gives that size back: 20
// becomes 2000 and 20 again. Pieces without samples are left out, as the callers take the front
// and back of each line.
Lines linesOf(const ZrGeCurve3d& edge, const zr::PlaceInPlane& plane)
{
    Lines lines;
    for (const auto& piece : zr::seenFromAbove(edge, plane))
        if (const auto places = zr::samplesOf(*piece, plane.reach / farthest * outlineWidth);
            !places.isEmpty())
            lines.emplace_back(places.begin(), places.end());
    return lines;
}

// The inverse of an object's move shows its edges where they were before.
Lines seenFromAbove(const Edges& edges, const zr::PlaceInPlane& plane, const ZrGeMatrix3d& move = {})
{
    Lines lines;
    for (const auto& edge : edges)
        std::ranges::move(linesOf(*std::unique_ptr<ZrGeCurve3d>(edge->transformedCopy(move)), plane),
                          std::back_inserter(lines));
    return lines;
}

// Where one has gone, another one has taken it in.
bool isRegion(const ZrDbEntity& entity)
{
    return ZrDbRegion::cast(&entity);
}

// They come in any order. Each is led to the same point and back: what these ways enclose cancels out.
Outline enclosedBy(const Lines& lines)
{
    // For the sides AB, BC and CA the way is A B A, B C A, C A A. AB and CA are run three times,
    // once of them backwards, so each side counts once and the triangle remains. No lines give an
    // empty outline.
    Outline all;
    for (const Outline& line : lines) {
        all.insert(all.end(), line.begin(), line.end());
        all.push_back(all.front());
    }
    return all;
}

// Turned by more than a quarter, it may begin at the other end.
IndexedOutline wayBetween(Outline before, const Outline& now)
{
    // The result runs along the old line and back along the new one, so it surrounds the ground
    // between. From (0,0)-(10,0) to (10,1)-(0,1) the like ends are 20.1 apart in sum, the opposite
    // ones 2, so the old line is reversed; otherwise the outline would cross itself. Neither line
    // may be empty.
    if (before.front().distanceTo(now.front()) + before.back().distanceTo(now.back()) >
        before.front().distanceTo(now.back()) + before.back().distanceTo(now.front()))
        std::ranges::reverse(before);
    before.insert(before.end(), now.rbegin(), now.rend());
    return IndexedOutline(std::move(before));
}

// Of an open polyline, which may have got or lost a corner.
Outline inOneGo(const Lines& lines)
{
    // Unlike in enclosedBy, the pieces have to come one after the other along the curve.
    Outline all;
    for (const Outline& line : lines)
        all.insert(all.end(), line.begin(), line.end());
    return all;
}

// From one loose end to the other.
Outline takeChain(Lines& lines, double width)
{
    // Takes at least one line out, so a caller that repeats this until none is left comes to an
    // end. There must be one to begin with.
    Outline chain = std::move(lines.back());
    lines.pop_back();
    // The chain grows at its back. Reversing it lets the other end grow the same way, and the
    // second reversal restores its direction.
    for (int end = 0; end < 2; ++end) {
        const auto isNext = [&](const Outline& line) {
            return chain.back().distanceTo(line.front()) <= width ||
                   chain.back().distanceTo(line.back()) <= width;
        };
        // The search starts anew after each line, as the new end may meet one that was skipped
        // before, and erasing has made the iterator invalid.
        for (auto next = lines.begin(); (next = std::ranges::find_if(lines, isNext)) != lines.end();) {
            if (chain.back().distanceTo(next->front()) > width)
                std::ranges::reverse(*next);
            chain.insert(chain.end(), next->begin(), next->end());
            lines.erase(next);
        }
        std::ranges::reverse(chain);
    }
    return chain;
}

// The outlines are built once and belong to the returned function, which may outlive the lines.
std::function<bool(ZrGePoint2d)> placesOn(const Lines& things, double width)
{
    std::vector<IndexedOutline> edges;
    for (const Outline& line : things)
        edges.emplace_back(thereAndBack(line));
    return [edges = std::move(edges), width](ZrGePoint2d place) {
        return std::ranges::any_of(edges, [=](const auto& edge) { return edge.isOnEdge(place, width); });
    };
}

// As that of a bed does, whichever of both follows first.
bool goesAlong(const ZrDbHatch& hatch, const ChangedBoundary& changed)
{
    // One part that doesn't follow its boundary is enough to say no for the whole hatch.
    ZrDbObjectIdArray boundary;
    hatch.getAssocObjIds(boundary);
    const Neighbours neighbours(hatch, boundary);
    return std::ranges::all_of(hatch.impHatch()->parts(), [&](const Part& part) {
        return movedWithBoundary(hatch, part, changed, neighbours).has_value();
    });
}

// Not only a little over its edge.
bool goThrough(const Lines& things, const IndexedOutline& ground, double width)
{
    // A line with 0.3 of its length in the ground goes through it. One with 0.05 merely touches
    // it, and one with 0.8 lies mostly within, as the lines that shut it off do.
    constexpr double few = 0.1, most = 0.5; // of a line
    return std::ranges::any_of(things, [&](const Outline& line) {
        const double share = shareOf(
            line, [&](ZrGePoint2d place) { return ground.contains(place) || ground.isOnEdge(place, width); });
        return share > few && share < most;
    });
}

// Evenly spread. Of a long road hardly any would be met in the box around it, so they lie closer there.
std::vector<ZrGePoint2d> placesIn(const FilledPlaces& filled, ZrGePoint2d min, ZrGePoint2d max)
{
    // The first grid has 6400 cells. An area that fills a twentieth of its box gets about 320
    // places, then 1280, then 5120, which is enough. All places are collected anew after each
    // halving, so that their density is the same everywhere.
    constexpr int lines = 80; // of a grid over the box
    constexpr std::size_t enough = 2000;
    constexpr int finest = 8; // halvings
    ZrGeVector2d cell = (max - min) / lines;
    std::vector<ZrGePoint2d> middles, inside;
    for (int i = 0; i < lines; ++i)
        for (int k = 0; k < lines; ++k)
            middles.emplace_back(min.x + (i + 0.5) * cell.x, min.y + (k + 0.5) * cell.y);
    for (int halving = 0;; ++halving) {
        inside.clear();
        std::ranges::copy_if(middles, std::back_inserter(inside),
                             [&](ZrGePoint2d place) { return filled.holds(place); });
        if (inside.size() >= enough || halving == finest)
            return inside;
        std::vector<ZrGePoint2d> finer;
        // Half the diagonal reaches the cell's corners, so a cell that an edge crosses is divided
        // even if its middle is empty. Cells wholly outside are dropped, which keeps the number of
        // places low. The offsets lead to the middles of the four quarters.
        for (const ZrGePoint2d middle : middles)
            if (filled.holds(middle) || filled.ends(middle, cell.length() / 2))
                for (const double x : {-0.25, 0.25})
                    for (const double y : {-0.25, 0.25})
                        finer.emplace_back(middle.x + x * cell.x, middle.y + y * cell.y);
        middles = std::move(finer);
        cell = cell / 2;
    }
}

} // namespace

// Keeps references to the hatch, the loops and the changes, so they have to outlive this object.
// There must be at least one loop, as the plane starts from the first one; m_before is declared
// ahead of m_plane for that reason.
PassedGround::PassedGround(const Part& before, const ChangedBoundary& changed, const ZrDbHatch& hatch)
    : m_hatch(hatch), m_before(before.loops), m_changed(changed),
      m_style(hatch.hatchStyle()), m_plane{ZrGeMatrix3d::worldToPlane(hatch.normal()),
                                           m_before.front().start(), farthest * sizeOf(before)},
      m_width(outlineWidth * sizeOf(before))
{
    // A hatch with these loops alone gives the middle of this area and not that of all areas.
    ZrDbHatch alone;
    alone.impHatch()->loops = m_before;
    m_middle = alone.impHatch()->middle();
}

// Lines make islands together, and of balls no edge is seen.
void PassedGround::addIslands() const
{
    // An island counts when all its sources were erased or have moved; one that stays still holds
    // it. Its whole inside is then passed, with nothing on the other side.
    const auto hasGone = [this](ZrDbObjectId id) {
        const auto change = m_changed.find(id);
        return change != m_changed.end() && (id.isErased() || change->second.move);
    };
    for (const ZrDbHatchLoop& loop : m_before)
        if (!loop.isOutline() && !loop.isRoundText() && std::ranges::all_of(loop.sources, hasGone))
            m_passed.push_back(
                {IndexedOutline(loop.outline(outlineWidth * sizeOf({{loop}, {}}))), IndexedOutline({})});
}

void PassedGround::addObject(ZrDbObjectId id, const BoundaryChange& change) const
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForRead, true);
    // One object whose former edges can't be told makes the whole answer unknown, and it stays so
    // for later objects.
    m_isKnown = m_isKnown && entity && (id.isErased() || change.move || change.before || change.edges);
    if (!m_isKnown)
        return;
    const Edges edges = edgesOf(*entity);
    // Recorded edges come first, then those of a recorded copy, then the present ones with the
    // move undone: after a move by (5,0) they are shifted back by 5. The last case is left for an
    // erased object, which still has the edges it had.
    const Lines now = id.isErased() ? Lines() : seenFromAbove(edges, m_plane),
                before = change.edges    ? seenFromAbove(*change.edges, m_plane)
                         : change.before ? seenFromAbove(edgesOf(*change.before), m_plane)
                         : change.move   ? seenFromAbove(edges, m_plane, change.move->inverse())
                                         : seenFromAbove(edges, m_plane);
    const auto* const curve = ZrDbCurve::cast(entity);
    // Closed things pass what they surround before or after, but not both. An erased one that
    // surrounded the middle was an outer boundary, and its removal passes nothing.
    if (IndexedOutline inner(enclosedBy(before));
        (!curve || curve->isClosed()) && !(id.isErased() && (inner.contains(m_middle) || isRegion(*entity))))
        m_passed.push_back({std::move(inner), IndexedOutline(enclosedBy(now))});
    // A solid's edges may differ in number after the change, so they are paired by following each
    // one instead of by their order.
    if (change.edges && !curve && !id.isErased())
        for (const zr::FollowedEdge& edge : edgesBeyondChange(*entity, change))
            addWays(linesOf(*edge.before, m_plane), linesOf(*edge.after, m_plane), id);
    else
        addWays(before, now, id);
    // With another number of pieces addWays has added nothing, so the polyline is taken as a
    // single line.
    if (now.size() != before.size() && !now.empty() && !before.empty() && curve && !curve->isClosed())
        m_passed.push_back({wayBetween(inOneGo(before), inOneGo(now)), IndexedOutline({}), id});
    const bool isOpenEdge = before.size() == 1 && curve && !curve->isClosed();
    // What has moved differently from the others, or is gone, may have shut off ground. An open
    // edge that did neither may have got another length.
    if (id.isErased() || (change.move && !change.move->isEqualTo(m_changed.others))) {
        for (const auto& [lines, things] : {std::pair(&before, &m_thingsBefore), {&now, &m_thingsNow}}) {
            std::ranges::copy(*lines, std::back_inserter(things->lines));
            if (isOpenEdge)
                std::ranges::copy(*lines, std::back_inserter(things->openEdges));
        }
    } else if (isOpenEdge) {
        addEnds(before.front(), now.front());
    }
}

void PassedGround::addWays(const Lines& before, const Lines& now, ZrDbObjectId id) const
{
    // Edges are paired by their order, which means something only if there are as many as before.
    // The id lets isPassed ignore the way once that object no longer bounds the area.
    for (std::size_t i = 0; now.size() == before.size() && i < now.size(); ++i)
        m_passed.push_back({wayBetween(before[i], now[i]), IndexedOutline({}), id});
}

// Of an edge that was cut back or lengthened.
void PassedGround::addEnds(const Outline& before, const Outline& now) const
{
    const double width = outlineWidth * before.front().distanceTo(before.back());
    const IndexedOutline edge(before), edgeNow(now);
    // If (0,0)-(10,0) now ends at (8,0), the new end lies on the old edge: it was cut back. If it
    // ends at (12,0), the old end lies on the new edge. An edge shifted sideways fulfils neither,
    // and its way has been added already.
    for (const auto& [then, end] :
         {std::pair(before.front(), now.front()), std::pair(before.back(), now.back())})
        if (then.distanceTo(end) > width && (edge.isOnEdge(end, width) || edgeNow.isOnEdge(then, width)))
            m_ends.push_back({then, end, width});
}

// Nothing: what they have lost doesn't cross, nor touch.
std::optional<ZrGePoint2d> PassedGround::cornerOf(const End& one, const End& other)
{
    // Two edges met at (10,0) and end at (8,0) and (10,2) after rounding. They have lost (2,0) and
    // (0,-2), both shares are 1, and the corner is (10,0). A share below 0 would lie on what is
    // left of the edge, and one above 1 is accepted just as far as the tolerance goes.
    const ZrGeVector2d lost = one.before - one.now, otherLost = other.before - other.now;
    const auto isWithin = [](double share, const End& end, const ZrGeVector2d& all) {
        return share >= 0 && (share - 1) * all.length() <= end.width;
    };
    const auto [share, shareOfOther] = waysToCorner({one.now, lost}, {other.now, otherLost});
    return isWithin(share, one, lost) && isWithin(shareOfOther, other, otherLost)
               ? std::optional(one.now + lost * share)
               : std::nullopt;
}

// Two edges that have met there and do so no more have given up what lies between: it was rounded or
// bevelled.
void PassedGround::addCorners() const
{
    // Each pair is tried once. The triangle from the corner to both new ends covers what a bevel
    // or an arc between them has cut off.
    for (auto one = m_ends.begin(); one != m_ends.end(); ++one)
        for (auto other = one + 1; other != m_ends.end(); ++other)
            if (const auto corner = cornerOf(*one, *other))
                m_passed.push_back({IndexedOutline({*corner, one->now, other->now}), IndexedOutline({})});
}

// Such as a text, a basin, or the hatch of a room.
bool PassedGround::wouldCoverAnything(const std::function<bool(ZrGePoint2d)>& isFilled) const
{
    // The hatch itself and what bounded the area before don't count. Another hatch is judged by
    // its middle, and is no obstacle if it moves along. For the rest more than half of the seen
    // places must be filled: 6 of 10 do, 5 don't.
    constexpr double most = 0.5;
    const ZrDbObjectIdArray near = objectsBounding(m_hatch);
    return std::ranges::any_of(near, [&](ZrDbObjectId id) {
        if (id == m_hatch.objectId() || hasObject(m_before, id))
            return false;
        if (const ZrDbObjectPointer<ZrDbHatch> other(id); other)
            return isFilled(other->impHatch()->middle()) && !goesAlong(*other, m_changed);
        const std::vector<ZrGePoint2d> places = placesSeenOn(id, m_hatch.normal());
        return static_cast<double>(std::ranges::count_if(places, isFilled)) >
               most * static_cast<double>(places.size());
    });
}

// By things that are elsewhere now, or were before: behind them, and between a door's leaf and arc. What goes
// on through a wall is one itself, with a room behind it, and so is what shuts off much.
void PassedGround::eraseThoseShutOff(std::vector<ZrGePoint2d>& places, const Things& things,
                                     const std::vector<ZrDbHatchLoop>& area, const FilledPlaces& filled,
                                     std::size_t all) const
{
    // Of 2400 sampled places up to 400 may be shut off by one piece of ground. The limit refers to
    // all samples of the area, not to those still in question.
    constexpr int most = 6; // with a fifth of the rest
    const double width = 2 * m_width;
    std::vector<Outline> shutOff = groundBehind(area, placesOn(things.lines, width));
    // A copy, which takeChain uses up while the things keep their edges.
    for (Lines edges = things.openEdges; !edges.empty();)
        shutOff.push_back(takeChain(edges, m_width));
    for (Outline& each : shutOff) {
        const IndexedOutline ground(std::move(each));
        const auto isThere = [&](ZrGePoint2d place) { return ground.contains(place); };
        const auto isFilled = [&](ZrGePoint2d place) {
            return ground.contains(place) && !ground.isOnEdge(place, width) && filled.holds(place);
        };
        // Ground that is newly filled behind things that have left must not cover anything. For
        // ground that became empty this question doesn't arise. It comes last because it looks at
        // the objects around.
        if (const auto count = std::ranges::count_if(places, isThere);
            count > 0 && static_cast<std::size_t>(most * count) <= all &&
            !goThrough(things.lines, ground, width) &&
            (&things == &m_thingsNow || !wouldCoverAnything(isFilled)))
            std::erase_if(places, isThere);
    }
}

bool PassedGround::isPassed(ZrGePoint2d place, const std::vector<ZrDbHatchLoop>& now) const
{
    // A place inside both the old and the new outline was not passed, nor one outside both. The
    // ways of edges have an empty second outline, so being inside the first is enough.
    return std::ranges::any_of(m_passed, [&](const Passed& each) {
        return each.before.contains(place) != each.now.contains(place) &&
               (each.edge.isNull() || hasObject(now, each.edge));
    });
}

std::vector<ZrGePoint2d> PassedGround::placesLeft(const std::vector<ZrDbHatchLoop>& now) const
{
    return placesBetween(m_before, now, now);
}

std::vector<ZrGePoint2d> PassedGround::placesGained(const std::vector<ZrDbHatchLoop>& now) const
{
    // The same vector is given as some and as now, and placesBetween tells the direction by
    // comparing their addresses. A copy would make it look at the wrong things.
    return placesBetween(now, m_before, now);
}

std::vector<ZrGePoint2d> PassedGround::placesBetween(const std::vector<ZrDbHatchLoop>& some,
                                                     const std::vector<ZrDbHatchLoop>& others,
                                                     const std::vector<ZrDbHatchLoop>& now) const
{
    constexpr std::size_t few = 40; // where edges are bent, they pass over a little more
    const auto shown = [this](std::vector<ZrDbHatchLoop> loops) {
        // Round texts are left out on both sides, so a text that has moved makes no difference.
        std::erase_if(loops, [](const ZrDbHatchLoop& loop) { return loop.isRoundText(); });
        return loopsBesideOthers(std::move(loops), m_style);
    };
    const double width = outlineWidth * sizeOf({some, {}});
    const FilledPlaces filled(shown(some), width), filledToo(shown(others), width);
    ZrGePoint2d min, max;
    // The grid spans the box of the first loop, so there must be one.
    some.front().box().getMinMaxPoints(min, max);
    std::vector<ZrGePoint2d> places = placesIn(filled, min, max);
    const std::size_t all = places.size();
    std::erase_if(places, [&](ZrGePoint2d place) { return filledToo.holds(place); });
    // Most of the cost lies below, so it ends here when the difference is too small to matter.
    if (places.size() <= few || m_changed.empty())
        return {};
    // Corners come last, as they are made from the ends that all objects have added.
    if (m_passed.empty()) {
        addIslands();
        for (const auto& [id, change] : m_changed)
            addObject(id, change);
        addCorners();
    }
    std::erase_if(places, [&](ZrGePoint2d place) { return isPassed(place, now); });
    // What was gained is held against where things were, and what was lost against where they are
    // now.
    if (places.size() > few)
        eraseThoseShutOff(places, &some == &now ? m_thingsBefore : m_thingsNow, others, filled, all);
    return m_isKnown && places.size() > few ? places : std::vector<ZrGePoint2d>();
}
