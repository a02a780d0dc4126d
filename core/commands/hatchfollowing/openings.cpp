/*
 * Finds what is left of a hatched area when an edge of it was cut, as by a door set into a wall,
 * so that the hatch must end at the sides of the opening. The former shapes of changed edges are
 * compared with the curves there are now, which gives the ends where an edge once went on.
 * OpenedArea drops the ends that open nothing here and samples the former outline for stretches
 * where nothing stands any more. Then it traces again from places within the former area, with the
 * objects at the cut ends as further boundary, and keeps the traced pieces that fit that area.
 */
#include "hatchfollowing/openings.h"

#include <algorithm>
#include <set>

#include "boundaries/traced_area.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "hatch/compared_areas.h"
#include "hatch/edge_places.h"
#include "hatch/gone_edges.h"
#include "hatch/hatch_maker.h"
#include "hatchfollowing/areas_found_again.h"
#include "regeneration/seen_parts.h"

using Part = ZrDbImpHatch::Part;

namespace
{

struct CutEdges {
    std::vector<ZrGePoint3d> ends; // where some went on
    ZrDbObjectIdArray pieces;      // what is left
    // Counts for one former edge at a time, to be weighed against the length that edge had.
    // cutEdgesOf doesn't sum it up in its result.
    double length = 0;             // of these together
};

// Takes open curves that lie along the former edge, and skips others. Of a line from 0 to 10, a
// piece from 0 to 4 adds 4 to the length and yields the end at 4: the one at 0 is a corner of the
// former line, so nothing went on there. A piece as long as the whole, but for a width, yields no
// ends.
void addPiece(ZrDbObjectId piece, const ZrDbCurve& whole, double width, CutEdges& cut)
{
    const ZrDbObjectPointer<ZrDbCurve> curve(piece);
    if (!curve || curve->isClosed() || !liesAlong(*curve, whole, width))
        return;
    cut.pieces.append(piece);
    cut.length += lengthOf(*curve);
    if (lengthOf(*curve) >= lengthOf(whole) - width)
        return;
    ZrArray<ZrGePoint3d> corners;
    whole.getStretchPoints(corners);
    for (const ZrGePoint3d& end : placesAlong(*curve, 2))
        if (std::ranges::none_of(corners,
                                 [&](const ZrGePoint3d& corner) { return corner.distanceTo(end) <= width; }))
            cut.ends.push_back(end);
}

// Cut in two at one place it goes on there.
void leaveOutWhereItGoesOn(std::vector<ZrGePoint3d>& ends, double width)
{
    // The copy is needed since erase_if shifts the ends while it still asks about others. Each end
    // finds itself in it, hence more than 1: pieces from 0 to 4 and from 4 to 10 lose both ends at
    // 4, while those from 0 to 4 and from 5 to 10 keep 4 and 5.
    std::erase_if(ends, [&, all = ends](const ZrGePoint3d& end) {
        return std::ranges::count_if(
                   all, [&](const ZrGePoint3d& each) { return each.distanceTo(end) <= width; }) > 1;
    });
}

CutEdges cutEdgesOf(const Part& area, const ChangedBoundary& changed, const ZrDbObjectIdArray& later)
{
    constexpr double most = 0.5;
    const double width = outlineWidth * sizeOf(area);
    CutEdges cut;
    for (const ZrDbHatchLoop& loop : area.loops)
        for (const ZrDbObjectId id : loop.sources)
            if (const auto change = changed.find(id); change != changed.end() && change->second.before) {
                // Gathered apart for each edge: ends of two different edges that meet at one place
                // must not cancel each other out as a cut without a gap.
                CutEdges edge;
                addPiece(id, *change->second.before, width, edge);
                for (const ZrDbObjectId piece : later)
                    if (piece != id)
                        addPiece(piece, *change->second.before, width, edge);
                // An erased edge of length 10 needs pieces of at least 5 together to count as cut.
                // One that still exists is taken however little is left of it.
                if (id.isErased() && edge.length < most * lengthOf(*change->second.before))
                    continue; // furniture stood along it
                leaveOutWhereItGoesOn(edge.ends, width);
                cut.pieces.append(edge.pieces);
                std::ranges::move(edge.ends, std::back_inserter(cut.ends));
            }
    return cut;
}

// The constructor sorts ends and finds gaps, and pieces() only reads what it has found.
class OpenedArea
{
public:
    OpenedArea(const ZrDbHatch& hatch, const Part& area, const ChangedBoundary& changed, const CutEdges& cut,
               const ZrDbObjectIdArray& bounding)
        : m_hatch(hatch), m_area(area), m_changed(changed),
          m_toPlane(ZrGeMatrix3d::worldToPlane(hatch.normal())), m_size(sizeOf(area)),
          m_width(outlineWidth * m_size), m_filled(area.loops, m_width / 4), m_bounding(bounding),
          m_edges(cut.pieces.begin(), cut.pieces.end())
    {
        for (const ZrGePoint3d& end : cut.ends) {
            const ZrGePoint3d flat = m_toPlane * end;
            m_cutEnds.emplace_back(flat.x, flat.y);
        }
        // Must run before findGaps: until then m_edges holds just the pieces of cut edges. Once
        // the sources of all loops are in it, isClosedAt would find no edge that has come along,
        // and ends that are closed would stay.
        std::erase_if(m_cutEnds, [&](ZrGePoint2d end) { return isBeyondArea(end) || isClosedAt(end); });
        const auto isChanged = [&](ZrDbObjectId id) { return changed.contains(id); };
        // Outlines without a changed source have not opened. Left unsampled, they neither give
        // seeds nor weigh in isRestOpen.
        for (const ZrDbHatchLoop& loop : area.loops)
            if (!loop.isRoundText() && std::ranges::any_of(loop.sources, isChanged))
                std::ranges::move(samplesAlong(loop.outline(m_width / 4), samples),
                                  std::back_inserter(m_edge));
        findGaps();
    }

    std::optional<Part> pieces() const
    {
        // Without an object at a cut end there is nothing new for the hatch to end at, so the
        // costlier tracing is spared.
        ZrDbObjectIdArray objects = jambs();
        if (objects.isEmpty() || isStillClosed())
            return {};
        for (const ZrDbObjectId id : m_bounding)
            if (!objects.contains(id))
                objects.append(id);
        return piecesAmong(objects);
    }

private:
    static constexpr int samples = 1000; // of each outline
    static constexpr int inwards = 10;   // widths

    std::optional<Part> piecesAmong(const ZrDbObjectIdArray& objects) const
    {
        Part all;
        std::vector<FilledPlaces> known;
        for (const ZrGePoint2d seed : seeds()) {
            // Many seeds lie in the same piece. Skipping those in a known one avoids tracing it
            // again and adding its loops twice.
            if (std::ranges::any_of(known, [&](const FilledPlaces& piece) { return piece.holds(seed); }))
                continue;
            TracedArea traced = traceAgain(m_hatch, objects, seed, m_size);
            if (traced.result != TraceResult::Found)
                continue;
            std::vector<ZrDbHatchLoop> piece = hatchLoops(std::move(traced.loops));
            if (isHoleOf(piece.front(), m_area.loops) || !liesInArea(piece) || isOpening(piece))
                continue;
            // Has to come before the piece is remembered: what is filled across then counts as
            // part of it, and seeds in there are skipped as well.
            std::erase_if(piece, [this](const ZrDbHatchLoop& loop) { return wasFilledAcross(loop); });
            known.emplace_back(piece, m_width / 4);
            piece.front().type |= ZrDbHatch::kExternal;
            std::ranges::move(loopsBesideOthers(std::move(piece), m_hatch.hatchStyle()),
                              std::back_inserter(all.loops));
            all.seedPoints.push_back(seed);
        }
        // Seeds are handed back only for an area that had some itself.
        if (m_area.seedPoints.empty())
            all.seedPoints.clear();
        return !all.loops.empty() && isRestOpen(known) ? std::optional(all) : std::nullopt;
    }

    // Lines of blocks, too.
    bool isAt(ZrDbObjectId object, ZrGePoint2d place) const
    {
        // The callback says true for a part that is no curve or isn't seen at the place, so the
        // negation makes a single hit enough.
        return !forEachSeenPart(object, [&](const SeenPart& part) {
            const auto* const curve = ZrDbCurve::cast(&part.entity);
            return !curve || !isSeenOn(*curve, m_toPlane * part.toWorld, place, m_width);
        });
    }

    // An edge that runs on along other rooms was made shorter: this one is as closed as before.
    bool isBeyondArea(ZrGePoint2d end) const { return !m_filled.ends(end, m_width); }

    // A wall has come along with the end: nothing has opened, whatever else stands there.
    bool isClosedAt(ZrGePoint2d end) const
    {
        const auto hasComeAlong = [&](ZrDbObjectId id) {
            return m_changed.contains(id) && !m_edges.contains(id) && isAt(id, end);
        };
        return std::ranges::any_of(m_area.loops, [&](const ZrDbHatchLoop& loop) {
            return std::ranges::any_of(loop.sources, hasComeAlong);
        });
    }

    // By all of its own edges and no others, as a room is whose walls run on to the outer side of the house.
    bool isStillClosed() const
    {
        constexpr std::size_t enough = 4; // some may lie in furniture now
        std::vector<ZrGePoint2d> seeds = seedsIn(m_area, outlineFineness * m_size);
        seeds.resize(std::min(seeds.size(), enough));
        const auto areEdgesOf = [](const ZrDbHatchLoop& loop, const std::vector<ZrDbHatchLoop>& area) {
            return std::ranges::all_of(loop.sources, [&](ZrDbObjectId id) { return hasObject(area, id); });
        };
        // Traced without the jambs. The outer loop may use only sources of the area, and each
        // source of the area must turn up again; new islands don't matter. One seed for which both
        // hold is enough to call it closed.
        return std::ranges::any_of(seeds, [&](ZrGePoint2d seed) {
            TracedArea traced = traceAgain(m_hatch, m_bounding, seed, m_size);
            if (traced.result != TraceResult::Found)
                return false;
            const std::vector<ZrDbHatchLoop> now = hatchLoops(std::move(traced.loops));
            return areEdgesOf(now.front(), m_area.loops) &&
                   std::ranges::all_of(m_area.loops,
                                       [&](const ZrDbHatchLoop& loop) { return areEdgesOf(loop, now); });
        });
    }

    // By now m_edges holds the area's own sources and the pieces of cut edges, so neither can be
    // taken for a jamb, though the pieces do touch the cut ends.
    ZrDbObjectIdArray jambs() const
    {
        ZrDbObjectIdArray jambs;
        for (const ZrDbObjectId id : objectsBounding(m_hatch)) {
            const auto isThere = [&](ZrGePoint2d end) { return isAt(id, end); };
            if (!m_edges.contains(id) && std::ranges::any_of(m_cutEnds, isThere))
                jambs.append(id);
        }
        return jambs;
    }

    std::vector<ZrGePoint2d> seeds() const
    {
        // The area's own seeds come first, then places beside every fifth sample, so that pieces
        // without a seed of their own are found too. Both sides are tried, and the one outside the
        // former area is dropped: 1000 samples give 400 places before that.
        std::vector<ZrGePoint2d> seeds = m_area.seedPoints;
        for (std::size_t i = 0; i < m_edge.size(); i += 5)
            for (const double way : {inwards * m_width, -inwards * m_width})
                seeds.push_back(m_edge[i].place + m_edge[i].along.normal().perpVector() * way);
        std::erase_if(seeds, [&](ZrGePoint2d seed) { return !m_filled.holds(seed); });
        return seeds;
    }

    // What has stood in the area and cut no hole cuts none because an opening is made beside it.
    bool wasFilledAcross(const ZrDbHatchLoop& loop) const
    {
        constexpr double least = 0.02, single = 0.005; // less are single places, where it meets an edge
        // A changed object may cut a hole now even where the hatch ran across it before.
        if (std::ranges::any_of(loop.sources, [this](ZrDbObjectId id) { return m_changed.contains(id); }))
            return false;
        const Outline outline = loop.outline(m_width / 4);
        const auto wasFilled = [this](ZrGePoint2d place) { return m_filled.holds(place); };
        const auto wasEdge = [this](ZrGePoint2d place) { return m_filled.ends(place, m_width); };
        return isMoreThere(outline, least, wasFilled) &&
               (loop.isRoundText() || !isMoreThere(outline, single, wasEdge, samples));
    }

    // The room beside has the same edges.
    bool liesInArea(const std::vector<ZrDbHatchLoop>& piece) const
    {
        // 10 of 1000 samples may fail, as a step aside near a corner can cross the next edge. A
        // room on the other side of the wall fails along much more of its outline.
        constexpr int few = samples / 100; // where corners are
        const FilledPlaces area(piece, m_width / 4);
        return std::ranges::count_if(
                   samplesAlong(piece.front().outline(m_width / 4), samples), [&](const Sample& each) {
                       const ZrGeVector2d aside = each.along.normal().perpVector() * (inwards * m_width);
                       return std::ranges::any_of(
                           std::initializer_list<ZrGePoint2d>{each.place + aside, each.place - aside},
                           [&](ZrGePoint2d place) { return area.holds(place) && !m_filled.holds(place); });
                   }) <= few;
    }

    // A door may close it on all sides.
    bool isOpening(const std::vector<ZrDbHatchLoop>& piece) const
    {
        // A piece that ends where the former edge is gone fills the opening itself, not the area
        // beside it.
        const FilledPlaces area(piece, m_width / 4);
        return std::ranges::any_of(m_gap, [&](const Sample& each) { return area.ends(each.place, m_width); });
    }

    // What is left of the area lies between the jambs: else one of them is missing. One side of it may still
    // be there.
    bool isRestOpen(const std::vector<FilledPlaces>& pieces) const
    {
        // With 40 samples in the gap and 45 on the side still there, 85 are left and 41 is more
        // than 38.25: accepted. With 100 left it would take 45, so some other part of the area has
        // been lost as well.
        constexpr double least = 0.45;
        const auto isLeft = [&](const Sample& each) {
            return std::ranges::none_of(pieces,
                                        [&](const auto& piece) { return piece.ends(each.place, m_width); });
        };
        const auto left = std::ranges::count_if(m_edge, isLeft), open = std::ranges::count_if(m_gap, isLeft);
        return open > 0 && double(open + 1) >= least * double(left); // one may lie on a jamb
    }

    void findGaps()
    {
        // From here on m_edges stands for whatever may still bound the area, changed or not. Needs
        // m_edge and m_cutEnds to be complete.
        for (const ZrDbHatchLoop& loop : m_area.loops)
            m_edges.insert(loop.sources.begin(), loop.sources.end());
        std::vector<std::unique_ptr<EdgeNow>> edges; // also hidden ones: they go on bounding it
        for (const ZrDbObjectId id : m_edges)
            edges.push_back(std::make_unique<EdgeNow>(id, m_hatch.normal(), m_width));
        // A sample belongs to the gap if no edge runs there now. Those within two widths of a cut
        // end are left out, or pieces that rightly end at a jamb would be refused by isOpening.
        std::ranges::copy_if(m_edge, std::back_inserter(m_gap), [&](const Sample& each) {
            return std::ranges::none_of(edges, [&](const auto& edge) { return edge->holds(each.place); }) &&
                   std::ranges::none_of(m_cutEnds, [&](ZrGePoint2d end) { // there the jambs end it
                       return end.distanceTo(each.place) <= 2 * m_width;
                   });
        });
    }

    // The hatch, area, changes and bounding objects are only referred to, so they must outlive
    // this object.
    const ZrDbHatch& m_hatch;
    const Part& m_area;
    const ChangedBoundary& m_changed;
    const ZrGeMatrix3d m_toPlane;
    // Members are initialised in the order of declaration: the size must stay before the width,
    // and both before m_filled, which is built with them.
    const double m_size, m_width;
    const FilledPlaces m_filled;
    const ZrDbObjectIdArray& m_bounding;
    std::set<ZrDbObjectId> m_edges;    // what is left
    std::vector<Sample> m_edge, m_gap; // that there was, and where nothing of it is left
    std::vector<ZrGePoint2d> m_cutEnds;
};

} // namespace

std::optional<Part> piecesBesideOpenings(const ZrDbHatch& hatch, const Part& area,
                                         const ChangedBoundary& changed, const ZrDbObjectIdArray& bounding,
                                         const ZrDbObjectIdArray& later)
{
    const CutEdges cut = cutEdgesOf(area, changed, later);
    // Edges that were merely moved or made longer leave no cut ends, and nothing is sampled or
    // traced for them.
    if (cut.ends.empty())
        return {};
    return OpenedArea(hatch, area, changed, cut, bounding).pieces();
}
