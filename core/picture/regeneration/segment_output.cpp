/*
 * Brings edges from the geometry to whoever draws: to an output if one is set, else to the
 * viewports in which the object is seen. On the way they may be transformed, extruded by the
 * thickness, and cut by clip boundaries, depth and sheet, before faces or whole logical units
 * decide what arrives. The shared output state carries the thickness, the extents and the kinds of
 * wall edges from one step to the next. Outlines that need no extrusion or clip boundary are
 * offered to a viewport as one path first, and go segment by segment if it can't take them.
 */
#include "regeneration/segment_output.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "geometry/classic_transforms.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/joined_lines.h"
#include "regeneration/lines_before_faces.h"
#include "regeneration/Output.h"
#include "regeneration/polygon_output.h"
#include "regeneration/private/output_state.h"
#include "regeneration/takers.h"
#include "runtime/ZrPoint.h"
#include "spaceviews/RoundedFacets.h"
#include "spaceviews/ShownFaces.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
// Frames of clipped references and other lines may reach out of the drawing's extents: notes what is lost.
bool cutToSheet(glineseg& seen, ZrViewport& viewport)
{
    const glineseg whole = seen;
    const bool isLeft = clipToSheet(seen, viewport);
    // Exact comparison works because clipToSheet writes only to an end that it cuts.
    if (!isLeft || seen.from != whole.from || seen.to != whole.to)
        viewport.regenMarks().hasCutLines = true;
    return isLeft;
}

void draw(const glineseg& world, ZrViewport& viewport)
{
    const ViewProjection& projection = viewport.projection();
    // Not yet projected if depth is clipped: zoutseg cuts first and projects what is left.
    glineseg seen{projection.toDisplay(world.from, false), projection.toDisplay(world.to, false)};
    if (projection.clipsDepth())
        zoutseg(seen, viewport);
    else if (cutToSheet(seen, viewport))
        putSegment(seen, viewport);
}

bool isEndOn(const ZrViewport& viewport, const ZrGeVector3d& thickness)
{
    return isSeenEndOn(viewport.cvwtdv(thickness));
}

// Where round walls have lines: elsewhere light shows how they bend.
bool showsBends(const ZrViewport& viewport)
{
    const ShownFaces* const faces = viewport.regenMarks().faces.get();
    return !faces || faces->look.showsBends();
}

void drawExtruded(const glineseg& base, ZrViewport& viewport, const ZrGeVector3d& thickness)
{
    const glineseg top{base.from + thickness, base.to + thickness};
    // Seen along its thickness, the wall is a single line. Only the nearer one of base and top is
    // drawn, and larger z is nearer.
    if (isEndOn(viewport, thickness))
        return draw(viewport.cvwtdv(thickness).z > 0 ? top : base, viewport);
    draw(base, viewport);
    // The wall is handed on as a polygon here, so its top and upright edges aren't drawn as lines.
    if (viewport.regenMarks().type >= RegenMarks::HiddenLines)
        return fillPolygon(wallOver(base));
    draw(top, viewport);
    const bool showsAll = showsBends(viewport);
    const ZrRfSubsData& state = outputState();
    // edgeAfter belongs to the end of the base, edgeBefore to its start. Neighbouring walls share
    // these uprights, and their kind tells whether a line shows.
    if (hasLine(state.edgeAfter, showsAll))
        draw({base.to, top.to}, viewport);
    if (hasLine(state.edgeBefore, showsAll))
        draw({top.from, base.from}, viewport);
}

// The part of the line from `a` to `b` that lies between two values on an axis: fractions from 0 to 1.
bool cutAxis(double a, double b, double low, double high, double& from, double& to)
{
    const double way = b - a;
    // Parallel to the limits: it lies between them as a whole or not at all, and dividing by zero
    // is avoided.
    if (way == 0)
        return a >= low && a <= high;
    const double t1 = (low - a) / way, t2 = (high - a) / way;
    // Only narrows the fractions, so that calls for several axes can follow each other. From 0 to
    // 10 with limits 2 and 5 leaves 0.2 to 0.5; a line running backwards swaps t1 and t2, hence
    // min and max.
    from = std::max(from, std::min(t1, t2));
    to = std::min(to, std::max(t1, t2));
    return from <= to;
}
} // namespace

namespace
{
void drawClipped(const glineseg& edge, const auto& isWanted)
{
    for (const glineseg& piece : clippedLine(edge)) {
        // Extents grow by the pieces that are left, not by what the boundaries cut off.
        growObjectExtents(piece.from, piece.to);
        for (ZrViewport* const each : generationList())
            if (outputState().isSeenIn(*each) && isWanted(*each))
                draw(piece, *each);
    }
}

void drawClippedWall(const glineseg& base, const ZrGeVector3d& thickness)
{
    const ZrRfSubsData& state = outputState();
    const glineseg top{base.from + thickness, base.to + thickness};
    const auto draw = [&](const glineseg& line, WallEdge edge) {
        drawClipped(line, [&](const ZrViewport& viewport) {
            // Seen end-on, the top would fall onto the base, which the caller has drawn already.
            return !isEndOn(viewport, thickness) && hasLine(edge, showsBends(viewport));
        });
    };
    draw(top, WallEdge::Sharp);
    draw({base.to, top.to}, state.edgeAfter);
    draw({top.from, base.from}, state.edgeBefore);
}
} // namespace

bool isSeenEndOn(const ZrGeVector3d& thickness)
{
    constexpr double tolerance = 1e-10;
    return std::abs(thickness.x) < tolerance && std::abs(thickness.y) < tolerance;
}

ZrGeVector3d thicknessInForce()
{
    return outputState().thickness;
}

std::vector<ZrGePoint3d> wallOver(const glineseg& base)
{
    const ZrGeVector3d thickness = thicknessInForce();
    // Goes along the base and back along the top, so that the outline doesn't cross itself.
    return {base.from, base.to, base.to + thickness, base.from + thickness};
}

void drawEdgeInWorld(const glineseg& segment)
{
    const ZrRfSubsData& state = outputState();
    // An output gets the bare segment: neither thickness nor clipping is applied to it here, and
    // the extents don't grow.
    if (state.output)
        return state.output->line(segment);
    const bool isExtruded = state.isExtruded;
    const ZrGeVector3d thickness = state.thickness;
    const glineseg top{segment.from + thickness, segment.to + thickness};
    if (!regenBoundaryList().empty()) {
        drawClipped(segment, [](const ZrViewport&) { return true; });
        return isExtruded ? drawClippedWall(segment, thickness) : void();
    }
    // Grows once and whether or not a viewport shows the object.
    growObjectExtents(segment.from, segment.to);
    if (isExtruded)
        growObjectExtents(top.from, top.to);
    for (ZrViewport* const each : state.viewports.drawn()) {
        if (!state.isSeenIn(*each))
            continue;
        if (isExtruded)
            drawExtruded(segment, *each, thickness);
        else
            draw(segment, *each);
    }
}

void drawEdge(const ZrGePoint3d& from, const ZrGePoint3d& to)
{
    glineseg segment{from, to};
    // Without this flag the points count as those of the world.
    if (mp.flags & TransformFlag::Elements) {
        constexpr int point = 1;
        vecxmat(segment.from.data(), from.data(), mp, point);
        vecxmat(segment.to.data(), to.data(), mp, point);
    }
    drawEdgeInWorld(segment);
}

namespace
{
// A wall is round there, and no edge: light shows how it bends.
bool bendsAt(const ZrGePoint3d& before, const ZrGePoint3d& corner, const ZrGePoint3d& after)
{
    const ZrGeVector3d in = corner - before, out = after - corner;
    // Compares the cosine of the turn without normalising. An edge without length gives 0 > 0, so
    // its corner counts as sharp.
    return in.dotProduct(out) > RoundedFacets::sharpest * in.length() * out.length();
}

// Tells the edges of a wall one after the other.
class WallEdges
{
public:
    explicit WallEdges(bool areSeen) : m_areSeen(areSeen) {}

    WallEdge next(const ZrGePoint3d& before, const ZrGePoint3d& corner, const ZrGePoint3d& after)
    {
        // A line about every 22.5 degrees, less a trifle against rounding. Where facets turn by
        // 7.5 degrees and still count as bends, two corners stay plain and the third gets a line.
        constexpr double betweenLines = std::numbers::pi / 8 - 1e-6;
        if (!bendsAt(before, corner, after)) {
            // Beyond a sharp corner, which has its own line, the counting starts anew.
            m_turned = 0;
            return WallEdge::Sharp;
        }
        if (!m_areSeen) // there is no wall, and angles take their time
            return WallEdge::Bend;
        m_turned += (corner - before).angleTo(after - corner);
        if (m_turned < betweenLines)
            return WallEdge::PlainBend;
        m_turned = 0;
        return WallEdge::Bend;
    }

private:
    const bool m_areSeen;
    double m_turned = 0; // since the last line
};

void drawSingly(unsigned count, const ZrGePoint3d* points, bool closed)
{
    // Needs at least one point. Five points make five pieces if closed, the last one leading back
    // to the first, else four.
    const unsigned pieces = closed ? count : count - 1;
    const bool isRing = closed || points[0] == points[count - 1];
    ZrRfSubsData& state = outputState();
    const auto at = [&](unsigned i) { return points[i % count]; };
    // The corner where a ring closes. In an open list that ends on its first point, at(pieces - 1)
    // is the point before that repetition, so the direction is right in both cases.
    const WallEdge first =
        isRing && bendsAt(at(pieces - 1), points[0], points[1]) ? WallEdge::Bend : WallEdge::Sharp;
    WallEdges edges(state.isExtruded);
    const JoinedLines joined;
    state.edgeAfter = first;
    for (unsigned i = 0; i < pieces && !rgbrk; ++i) {
        // What came after the last piece comes before this one, so both agree on their common
        // corner. The corners have to be asked in order, as the turning adds up; the outermost
        // ends take the kind found for the start.
        state.edgeBefore =
            std::exchange(state.edgeAfter, i + 1 < pieces ? edges.next(at(i), at(i + 1), at(i + 2)) : first);
        drawEdge(at(i), at(i + 1));
    }
    // Single edges drawn later read the same state and must find sharp ends.
    state.edgeBefore = state.edgeAfter = WallEdge::Sharp;
}

// False: it has to be cut, or the viewport is drawn into segment by segment.
bool takePath(const std::vector<ZrGePoint3d>& world, ZrViewport& viewport)
{
    const ViewProjection& projection = viewport.projection();
    const ViewScale& scale = viewport.scale();
    if (projection.clipsDepth())
        return false;
    std::vector<int> xy;
    xy.reserve(2 * world.size());
    for (const ZrGePoint3d& point : world) {
        const ZrGePoint3d seen = projection.toDisplay(point);
        // One point outside the margin refuses the whole path. Nothing was handed on until then,
        // so the caller can draw all segments without doubling any.
        if (!scale.margin.contains({seen.x, seen.y, seen.x, seen.y}))
            return false;
        const ZrPoint<int> place = scale.logical(seen.x, seen.y);
        xy.insert(xy.end(), {place.x, place.y});
    }
    rfvtakePath(xy, viewport);
    return true;
}
} // namespace

void drawEdgesOf(unsigned count, const ZrGePoint3d* points, bool closed)
{
    const ZrRfSubsData& state = outputState();
    // Extrusion and clip boundaries work on single edges, as does an output.
    const bool isPlain = isTakenWhole() && regenBoundaryList().empty() && !state.isExtruded;
    if (!isPlain)
        return drawSingly(count, points, closed);
    std::vector<ZrGePoint3d> world(points, points + count);
    if (closed)
        world.push_back(points[0]);
    if (mp.flags & TransformFlag::Elements)
        for (ZrGePoint3d& point : world) {
            constexpr int place = 1;
            // The result is written into the point that is read, hence the copy.
            const ZrGePoint3d here = point;
            vecxmat(point.data(), here.data(), mp, place);
        }
    for (const ZrGePoint3d& point : world)
        growObjectExtents(point, point);
    for (ZrViewport* const each : state.viewports.drawn())
        if (state.isSeenIn(*each) && !takePath(world, *each))
            for (std::size_t i = 1; i < world.size(); ++i)
                draw({world[i - 1], world[i]}, *each);
}

bool clipInDepth(glineseg& segment, const ViewProjection& projection)
{
    double from = 0, to = 1;
    if (!cutAxis(segment.from.z, segment.to.z, projection.farthest(), projection.nearest(), from, to))
        return false;
    const ZrGeVector3d way = segment.to - segment.from;
    // An end that isn't cut keeps its exact value. With z running from 0 to 20 and limits -10 and
    // 5, only the far end moves, to a quarter of the way.
    segment = {from > 0 ? segment.from + way * from : segment.from,
               to < 1 ? segment.from + way * to : segment.to};
    return true;
}

void zoutseg(glineseg segment, ZrViewport& viewport)
{
    const ViewProjection& projection = viewport.projection();
    // Cut before projecting, since perspective has no use for points at or behind the eye.
    if (!clipInDepth(segment, projection))
        return;
    segment = {projection.projected(segment.from), projection.projected(segment.to)};
    if (cutToSheet(segment, viewport))
        putSegment(segment, viewport);
}

bool findPartIn(const DisplayRect& sheet, const glineseg& seen, double& from, double& to)
{
    // Both fractions must come in set, usually to 0 and 1: y narrows further what x has left. If
    // it fails, they hold no useful values.
    return cutAxis(seen.from.x, seen.to.x, sheet.xMin, sheet.xMax, from, to) &&
           cutAxis(seen.from.y, seen.to.y, sheet.yMin, sheet.yMax, from, to);
}

bool clipToSheet(glineseg& segment, const ZrViewport& viewport)
{
    const ViewScale& scale = viewport.scale();
    const auto isInside = [&](const ZrGePoint3d& p) {
        return p.x >= scale.margin.xMin && p.x <= scale.margin.xMax && p.y >= scale.margin.yMin &&
               p.y <= scale.margin.yMax;
    };
    // The margin decides whether to cut at all, but the cut is made at the sheet.
    if (isInside(segment.from) && isInside(segment.to))
        return true;
    double from = 0, to = 1;
    if (!findPartIn(scale.sheet, segment, from, to))
        return false;
    const ZrGeVector3d way = segment.to - segment.from;
    // The far end goes first: both are reckoned from the old start, which the next step moves.
    if (to < 1)
        segment.to = segment.from + way * to;
    if (from > 0)
        segment.from = segment.from + way * from;
    return true;
}

void putSegment(const glineseg& segment, ZrViewport& viewport)
{
    // With faces, drawBefore takes over the segment before it is rounded to logical units.
    if (const ShownFaces* const faces = viewport.regenMarks().faces.get())
        return drawBefore(*faces, segment, viewport);
    const ViewScale& scale = viewport.scale();
    const ZrPoint<int> from = scale.logical(segment.from.x, segment.from.y);
    const ZrPoint<int> to = scale.logical(segment.to.x, segment.to.y);
    JoinedLines::take({from.x, from.y, to.x, to.y}, viewport);
}

void growObjectExtents(const ZrGePoint3d& a, const ZrGePoint3d& b)
{
    xtstruc& extents = outputState().extents;
    extents.add(a);
    extents.add(b);
}

void noteEndless()
{
    outputState().isEndless = true;
    for (ZrViewport* const each : generationList())
        each->regenMarks().hasCutLines = true;
}

// Keeps the earlier value, so that scopes can be nested: the inner one leaves the flag as the
// outer one set it.
AsLinesScope::AsLinesScope() : m_before(std::exchange(outputState().asLines, true)) {}
AsLinesScope::~AsLinesScope()
{
    outputState().asLines = m_before;
}

bool goesToViewports()
{
    return !outputState().output;
}

bool isTakenWhole()
{
    return goesToViewports() && !outputState().asLines;
}

bool arePicturesFaces()
{
    if (const Output* const output = outputState().output)
        return output->wantsFaces();
    const std::span<ZrViewport* const> viewports = generationList();
    // The first viewport answers for the whole list; an empty list has no faces.
    return !viewports.empty() && viewports.front()->regenMarks().faces;
}

bool areLettersFaces()
{
    const ZrRfSubsData& state = outputState();
    return state.output ? state.output->wantsFaces() : state.asLines;
}
