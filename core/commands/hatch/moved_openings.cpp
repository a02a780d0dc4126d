/*
 * Finds the areas of a hatch again after some of its edges moved together while others stayed.
 * MovedEdges derives that one move in the plane of the hatch. MovedOpenings traces closed cells
 * from seeds along the former outlines, sorts out those that came along with the moved edges, and
 * checks by area that the rest is what was filled before. jumpsBeyondEdges() uses the same move to
 * judge a single area.
 */
#include "hatch/moved_openings.h"

#include <algorithm>

#include "boundaries/traced_area.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "hatch/compared_areas.h"
#include "hatch/gone_edges.h"
#include "hatch/hatch_maker.h"
#include "hatch/objects_around.h"

using Part = ZrDbImpHatch::Part;
using Loops = std::vector<ZrDbHatchLoop>;

namespace
{

// Shares below and above which a size counts as nothing or as the whole, since traced outlines
// don't match exactly: of an area of 200, an overlap below 2 is none, and one of 198 is all.
constexpr double little = 0.01, nearlyAll = 0.99;

// Some edges of a hatch that went the same way, and others that stayed.
class MovedEdges
{
public:
    // Both lists stay empty, and areKnown() is false, if the changed edges share no single move,
    // if all edges moved or if one is erased.
    MovedEdges(const ZrDbHatch& hatch, const ZrDbObjectIdArray& edges, const ChangedBoundary& changed,
               double width)
    {
        const auto isErased = [](ZrDbObjectId id) { return id.isErased(); };
        ZrDbObjectIdArray moved;
        for (const ZrDbObjectId id : edges)
            if (changed.contains(id))
                moved.append(id);
        const std::optional<ZrGeMatrix3d> move = changed.moveOfAll(moved);
        if (!move || moved.length() == edges.length() || std::ranges::any_of(edges, isErased))
            return;
        // The move is given in the world, but loops lie in the plane. Read from the right: a place
        // goes out to the world, is moved there and comes back.
        const ZrGeMatrix3d toWorld = hatch.impHatch()->toWorld();
        m_move = toWorld.inverse() * *move * toWorld;
        m_back = m_move.inverse();
        // Edges as they are now: a former place has to go through now() before haveMovedTo() can
        // find it on them.
        for (const ZrDbObjectId id : edges)
            (moved.contains(id) ? m_moved : m_stayed)
                .push_back(std::make_unique<EdgeNow>(id, hatch.normal(), width));
    }

    using Edges = std::vector<std::unique_ptr<EdgeNow>>;

    bool areKnown() const { return !m_moved.empty(); }
    const Edges& moved() const { return m_moved; }
    const ZrGeMatrix3d& back() const { return m_back; }
    ZrGePoint2d now(ZrGePoint2d before) const { return carried(before, m_move); }
    ZrGePoint2d before(ZrGePoint2d now) const { return carried(now, m_back); }
    bool haveMovedTo(ZrGePoint2d place) const { return isOn(m_moved, place); }
    bool stayAt(ZrGePoint2d place) const { return isOn(m_stayed, place); }

private:
    static bool isOn(const Edges& edges, ZrGePoint2d place)
    {
        return std::ranges::any_of(edges, [=](const auto& edge) { return edge->holds(place); });
    }
    static ZrGePoint2d carried(ZrGePoint2d place, const ZrGeMatrix3d& inPlane)
    {
        const ZrGePoint3d there = inPlane * ZrGePoint3d(place.x, place.y, 0);
        return {there.x, there.y};
    }

    // Set only if areKnown(): ask that before using now(), before() or back().
    ZrGeMatrix3d m_move, m_back; // in the plane
    Edges m_moved, m_stayed;
};

class MovedOpenings
{
public:
    MovedOpenings(const ZrDbHatch& hatch, const ZrDbObjectIdArray& boundary, const ChangedBoundary& changed)
        : m_hatch(hatch), m_boundary(boundary), m_before(hatch.impHatch()->loops),
          m_size(sizeOf({m_before, {}})), m_width(outlineWidth * m_size), m_filled(m_before, m_width / 4),
          m_edges(hatch, boundary, changed, m_width)
    {
    }

    std::optional<Part> areas() const
    {
        // Without a known move there are no cells; kept then stays 0, and the last check answers
        // nothing for a hatch of any size.
        std::vector<Cell> cells = m_edges.areKnown() && !hasRunOut() ? cellsNow() : std::vector<Cell>();
        if (!areInWall(cells))
            return {};
        // The openings end up at the back, and this range points into the cells: they must not be
        // erased before the loop below has used it.
        const auto openings =
            std::ranges::partition(cells, [this](const Cell& cell) { return !isOpening(cell.loops); });
        Loops closed; // where they were
        double kept = 0;
        // What an opening covers now was filled before and is accounted for, though it is filled
        // no more. A wall of 100 whose door of 2 moves on: the door gives 2, the wall overlaps its
        // former self by 98, so 100 are kept. The former place of the door fills up the wall's own
        // 98 to 100 in the test for running out.
        for (const Cell& opening : openings) {
            kept += areaInBoth(m_before, opening.loops);
            std::ranges::move(asBefore(opening.loops), std::back_inserter(closed));
        }
        cells.erase(openings.begin(), openings.end());
        Part areas;
        for (Cell& cell : cells) {
            // Measured before the loops are moved away below. A cell that hardly overlaps what was
            // filled, such as a room beside the wall, is left out without giving up the others.
            const double size = filledArea(cell.loops), again = areaInBoth(m_before, cell.loops);
            if (again < little * size)
                continue;
            if (again + areaInBoth(closed, cell.loops) < nearlyAll * size)
                return {}; // it would run out
            kept += again;
            cell.loops.front().type |= ZrDbHatch::kExternal;
            std::ranges::move(loopsBesideOthers(std::move(cell.loops), m_hatch.hatchStyle()),
                              std::back_inserter(areas.loops));
            areas.seedPoints.push_back(cell.seed);
        }
        return kept >= nearlyAll * filledArea(m_before) ? std::optional(areas) : std::nullopt;
    }

private:
    struct Cell {
        Loops loops;
        ZrGePoint2d seed;
    };

    // What was moved ends some of them together with edges that stay. Else it was taken out of the wall, and
    // may come back.
    bool areInWall(const std::vector<Cell>& cells) const
    {
        std::vector<Outline> outlines;
        for (const Cell& cell : cells)
            outlines.push_back(cell.loops.front().outline(m_width / 4));
        // A moved door that is closed by itself would hold all of the moved edges; only outlines
        // that also run along an edge that stayed may prove that they are in the wall.
        std::erase_if(outlines, [this](const Outline& outline) {
            return shareOf(outline, [this](ZrGePoint2d place) { return m_edges.stayAt(place); }) == 0;
        });
        return std::ranges::all_of(m_edges.moved(), [&](const auto& edge) {
            return std::ranges::any_of(outlines, [&](const Outline& outline) {
                return shareOf(outline, [&](ZrGePoint2d place) { return edge->holds(place); }) > 0;
            });
        });
    }

    // A wall of the room has left a gap: what lies along hundreds of islands would be looked at in vain.
    bool hasRunOut() const
    {
        constexpr std::size_t fewLoops = 20, enoughPlaces = 20, side = 10, most = 5; // a fifth of the places
        if (m_before.size() <= fewLoops)
            return false;
        const std::vector<ZrGePoint2d> places = placesWithin(side);
        if (places.size() < enoughPlaces)
            return false;
        std::vector<FilledPlaces> closed;
        std::size_t open = 0;
        for (const ZrGePoint2d place : places) {
            if (std::ranges::any_of(closed, [=](const FilledPlaces& cell) { return cell.holds(place); }))
                continue;
            TracedArea traced = traceAgain(m_hatch, m_boundary, place, m_size);
            // Only open places count, and a closed cell is traced once for all places in it. Of 40
            // places, 8 open ones still pass (8 * 5 = 40), the ninth ends the search.
            if (traced.result == TraceResult::Found)
                closed.emplace_back(hatchLoops(std::move(traced.loops)), m_width / 4);
            else if (traced.result == TraceResult::Open && ++open * most > places.size())
                return true;
        }
        return false;
    }

    // As it was, in rows.
    std::vector<ZrGePoint2d> placesWithin(std::size_t side) const
    {
        std::vector<ZrGePoint2d> places;
        ZrGePoint2d min, max;
        m_hatch.impHatch()->getGeomExtents2d(min, max);
        const ZrGeVector2d step = (max - min) / static_cast<double>(side);
        for (std::size_t i = 0; i < side * side; ++i) {
            // The middle of each field of the grid: with 10 to a side, i = 23 gives column 3.5 and
            // row 2.5.
            const double column = 0.5 + static_cast<double>(i % side),
                         row = 0.5 + static_cast<double>(i / side);
            if (const ZrGePoint2d place(min.x + column * step.x, min.y + row * step.y); m_filled.holds(place))
                places.push_back(place);
        }
        return places;
    }

    std::vector<Cell> cellsNow() const
    {
        std::vector<Cell> cells;
        std::vector<FilledPlaces> known;
        for (const ZrGePoint2d seed : seeds()) {
            if (std::ranges::any_of(known, [=](const FilledPlaces& cell) { return cell.holds(seed); }))
                continue;
            TracedArea traced = traceAgain(m_hatch, m_boundary, seed, m_size);
            if (traced.result != TraceResult::Found)
                continue;
            cells.push_back({hatchLoops(std::move(traced.loops)), seed});
            known.emplace_back(cells.back().loops, m_width / 4);
        }
        return cells;
    }

    // Along the edges as they were; what lay beside the areas may have come along with them.
    std::vector<ZrGePoint2d> seeds() const
    {
        constexpr int samples = 200, aside = 10; // widths
        // The hatch's own seed points come first, so that a cell keeps one of them rather than a
        // place made up below.
        std::vector<ZrGePoint2d> seeds = m_hatch.impHatch()->seedPoints;
        for (const ZrDbHatchLoop& loop : m_before)
            for (const Sample& each : samplesAlong(loop.outline(m_width / 4), samples))
                for (const double way : {aside * m_width, -aside * m_width}) {
                    const ZrGePoint2d beside = each.place + each.along.normal().perpVector() * way;
                    // A place that was filled is tried where it is. Any other is carried along, so
                    // that one from within a door finds the door where it is now.
                    seeds.push_back(m_filled.holds(beside) ? beside : m_edges.now(beside));
                }
        return seeds;
    }

    Loops asBefore(Loops loops) const
    {
        for (ZrDbHatchLoop& loop : loops)
            loop.transformBy(m_edges.back());
        return loops;
    }

    // It has come along with all of its sides.
    bool isOpening(const Loops& loops) const
    {
        const Outline outline = loops.front().outline(m_width / 4);
        const auto isMoved = [this](ZrGePoint2d place) { return m_edges.haveMovedTo(place); };
        // Carried back, it must cover next to nothing that was filled. Sides on edges that stayed
        // are allowed if there was such an edge at their former place as well: after a move by (5,
        // 0), a side at (12, 0) counts if an edge that stays runs through (7, 0).
        return areaInBoth(m_before, asBefore(loops)) < little * filledArea(loops) &&
               shareOf(outline, isMoved) > 0 &&
               shareOf(outline, [&](ZrGePoint2d place) {
                   return isMoved(place) || m_edges.stayAt(m_edges.before(place));
               }) > nearlyAll;
    }

    // Initialized in this order, whatever the constructor lists: the size needs the loops, the
    // width needs the size, and the last two need the width.
    const ZrDbHatch& m_hatch;
    const ZrDbObjectIdArray& m_boundary;
    const Loops& m_before;
    const double m_size, m_width;
    const FilledPlaces m_filled;
    const MovedEdges m_edges;
};

} // namespace

std::optional<Part> areasBesideMovedOpenings(const ZrDbHatch& hatch, const ChangedBoundary& changed)
{
    if (hatch.impHatch()->seedPoints.empty()) // its objects were selected
        return {};
    // MovedOpenings keeps references to this list and to the loops of the hatch, so both must
    // outlast the call of areas().
    ZrDbObjectIdArray boundary;
    hatch.getAssocObjIds(boundary);
    return MovedOpenings(hatch, boundary, changed).areas();
}

bool jumpsBeyondEdges(const ZrDbHatch& hatch, const Part& area, const Loops& now,
                      const ChangedBoundary& changed)
{
    constexpr double most = 0.5;
    const ZrDbHatchLoop& outline = area.loops.front();
    const double width = outlineWidth * sizeOf(area);
    // An area that still overlaps its former outline has not jumped. Both must have at least one
    // loop, the outline first.
    if (areaInBoth({outline}, {now.front()}) > little * now.front().area())
        return false;
    const MovedEdges edges(hatch, outline.sources, changed, width);
    // Without a single move for the changed edges the answer is false.
    return edges.areKnown() && shareOf(outline.outline(width / 4), [&](ZrGePoint2d place) {
                                   return edges.haveMovedTo(edges.now(place));
                               }) < most;
}
