// Polylines that keep all their vertices themselves: straight and bent segments, thin or with widths.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "application/current_drawing.h"
#include "base/ZrScopeGuard.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbPolyline.h"
#include "drawcontext/private/arc_pieces.h"
#include "drawcontext/private/Primitive.h"
#include "geometry/bulges.h"
#include "geometry/wide_path.h"
#include "regeneration/linetypes.h"
#include "spaceviews/ShownFaces.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/ZrViewport.h"

namespace
{
// The bulge is the tangent of a quarter of the sweep: 0 is straight, 1 a half circle
// counterclockwise, -1 one clockwise.
struct Segment {
    ZrGePoint2d from, to;
    double bulge = 0;
    double startWidth = 0, endWidth = 0;
    long long marker = 0;
};

Segment segmentOf(const ZrDbPolyline& polyline, unsigned index)
{
    Segment segment;
    polyline.getPointAt(index, segment.from);
    // The remainder leads the last segment of a closed polyline back to its start: of four
    // vertices, index 3 goes from 3 to 0.
    polyline.getPointAt((index + 1) % polyline.numVerts(), segment.to);
    polyline.getBulgeAt(index, segment.bulge);
    polyline.getWidthsAt(index, segment.startWidth, segment.endWidth);
    segment.marker = index + 1;
    return segment;
}

// From the start to the end, both included. How many pieces of a bend lie between two of `parts`, which are
// as many in each view.
std::size_t addPoints(const Segment& segment, double deviation, std::vector<ZrGePoint2d>& points,
                      int parts = 1)
{
    // Stays 1 for a straight segment, and for a bend that bulge_to_arc() refuses, which is then
    // drawn as its chord.
    int each = 1;
    points.push_back(segment.from);
    ZrGePoint3d centre;
    double radius = 0, start = 0, end = 0;
    const ZrGePoint3d from(segment.from.x, segment.from.y, 0), to(segment.to.x, segment.to.y, 0);
    if (segment.bulge != 0 && bulge_to_arc(from, to, segment.bulge, centre, radius, start, end)) {
        const double sweep = 4 * std::atan(segment.bulge);
        const ZrGePoint2d middle(centre.x, centre.y);
        // The angle of `from` itself, with a signed sweep, so that the points run from `from` to
        // `to` in either direction. The angles from bulge_to_arc() are not used.
        const double first = std::atan2(segment.from.y - centre.y, segment.from.x - centre.x);
        // Rounded up so that the pieces divide evenly among the parts: 10 pieces in 4 parts become
        // 3 each, 12 in all.
        each = (piecesOfArc(sweep, radius, deviation) + parts - 1) / parts;
        const int pieces = each * parts;
        for (int i = 1; i < pieces; ++i) {
            const double angle = first + sweep * i / pieces;
            points.push_back(middle + ZrGeVector2d(std::cos(angle), std::sin(angle)) * radius);
        }
    }
    // Both ends are the given points and not computed ones, so neighbouring segments meet exactly.
    points.push_back(segment.to);
    return static_cast<std::size_t>(each);
}

// Where fills are switched off one sees by them how a wide line bends.
int partsOfBend(const Segment& segment)
{
    constexpr double apart = std::numbers::pi / 16;
    // A part for each sixteenth of a half turn: bulge 1 gives 16. A straight segment rounds to 0
    // and is raised to 1, as addPoints() divides by this.
    return std::max(1, static_cast<int>(std::lround(4 * std::abs(std::atan(segment.bulge)) / apart)));
}

bool fillsAreas()
{
    return activeHeader() && activeHeader()->fillmode();
}

void raise(const std::vector<ZrGePoint2d>& path, double elevation, std::vector<ZrGePoint3d>& points)
{
    points.clear();
    for (const ZrGePoint2d& point : path)
        points.emplace_back(point.x, point.y, elevation);
}
} // namespace

// `from` is the index of a segment and `count` a number of segments; 0 means all up to the end.
// True means that drawing was aborted.
bool ZrGiContextImp::pline(const ZrDbPolyline& polyline, unsigned from, unsigned count)
{
    const unsigned vertices = polyline.numVerts();
    const unsigned segments = polyline.isClosed() ? vertices : vertices - 1;
    // With no vertices the subtraction above wraps round, so this has to test `vertices` before
    // `segments` is relied on.
    if (vertices < 2 || from >= segments || regenAbort())
        return regenAbort();
    // Cut off at the last segment: of five, from 3 with count 4 would reach 7 and stops at 5.
    const unsigned last = count == 0 || from + count > segments ? segments : from + count;

    const double elevation = polyline.elevation();
    pushModelTransform(polyline.normal());
    // Runs on each way out. m->pattern may point to the local engine below and must not outlast
    // it.
    const ZrScopeGuard pop([this, before = m->pattern] {
        m->pattern = before;
        popModelTransform();
    });
    ZrGePoint3d middle;
    polyline.getPointAt(from, middle);
    ZrDbStub* const linetype = linetypeInUse();
    const bool isWide = polyline.hasWidth();
    // Wide dashes end at right angles to a chord: by short ones they look the same in each view.
    constexpr double finer = 1. / 16;
    const double allowed = deviation(kDeviationOfCurves, middle) * (isWide && linetype ? finer : 1);
    const bool showsParts = isWide && !fillsAreas();
    std::vector<Segment> drawn;
    for (unsigned index = from; index < last; ++index)
        drawn.push_back(segmentOf(polyline, index));
    if (isWide) // as the path leaves them out
        std::erase_if(drawn, [](const Segment& each) { return (each.to - each.from).length() == 0; });

    std::optional<ZrLineTypeEngine> pattern;
    std::vector<ZrGePoint2d> path;
    // A pattern that runs through the vertices has to be measured over all segments before the
    // first is painted. The points must be those drawn later, hence the same deviation. From here
    // on drawSegment() and drawWide() find it in m->pattern.
    if (linetype && polyline.hasPlinegen()) {
        m->pattern = &pattern.emplace(linetype, m->traits.lineTypeScale());
        for (const Segment& segment : drawn) {
            path.clear();
            addPoints(segment, allowed, path);
            raise(path, elevation, m->points);
            measure(*pattern, static_cast<unsigned>(m->points.size()), m->points.data(), false);
        }
    }
    WidePath wide;
    for (const Segment& each : drawn) {
        path.clear();
        // A thin bend goes out as a true arc. With a running pattern it is drawn in chords
        // instead, matching those that were measured.
        if (!isWide && !pattern && each.bulge != 0) {
            if (drawBentSegment(each.from, each.to, each.bulge, elevation, each.marker))
                return true;
            continue;
        }
        const std::size_t apart = addPoints(each, allowed, path, showsParts ? partsOfBend(each) : 1);
        if (isWide)
            wide.add(path, each.startWidth, each.endWidth, apart);
        else if (drawSegment(path, elevation, each.marker))
            return true;
    }
    // Just a closed polyline that is drawn in full gets here: four vertices have four segments
    // when closed and at most three when open. It has to happen after the last add() and before
    // sides() is asked for.
    if (last - from == vertices)
        wide.close();
    // The same index serves both because segments of no length were removed from `drawn` before
    // anything was added to `wide`.
    for (std::size_t i = 0; i < wide.count(); ++i) {
        const bool isThin = drawn[i].startWidth == 0 && drawn[i].endWidth == 0;
        if (isThin ? drawSegment(wide.sides(i).middle, elevation, drawn[i].marker)
                   : drawWide(wide, i, elevation, drawn[i].marker))
            return true;
    }
    return regenAbort();
}

bool ZrGiContextImp::drawBentSegment(const ZrGePoint2d& from, const ZrGePoint2d& to, double bulge,
                                     double elevation, long long marker)
{
    const ZrGePoint3d first(from.x, from.y, elevation), last(to.x, to.y, elevation);
    ZrGePoint3d centre;
    double radius = 0, start = 0, end = 0;
    // Without an arc the straight chord is drawn in its place.
    if (!bulge_to_arc(first, last, bulge, centre, radius, start, end))
        return drawSegment({from, to}, elevation, marker);
    // Keeps the centre in the plane of the ends, so that first - centre is a radius with no height
    // in it.
    centre.z = elevation;
    m->traits.setSelectionMarker(marker);
    return arc(centre, radius, ZrGeVector3d::kZAxis, first - centre, 4 * std::atan(bulge), kArcAlone);
}

// Its chords are picked as one.
bool ZrGiContextImp::drawSegment(const std::vector<ZrGePoint2d>& path, double elevation, long long marker)
{
    // m->points is shared by the whole context and overwritten with each call.
    raise(path, elevation, m->points);
    m->traits.setSelectionMarker(marker);
    return polyline(static_cast<unsigned>(m->points.size()), m->points.data(), &ZrGeVector3d::kZAxis, false,
                    -1);
}

bool ZrGiContextImp::drawWide(const WidePath& wide, std::size_t index, double elevation, long long marker)
{
    m->traits.setSelectionMarker(marker);
    ZrDbStub* const linetype = linetypeInUse();
    const WideSides sides = wide.sides(index);
    if (!linetype)
        return drawArea(sides, elevation);

    // Each dash is an area of its own, however many chords it goes over. What is drawn of it is whole.
    std::vector<ZrGePoint3d> points;
    // Not in m->points: drawSegment() overwrites that for dots while the loop below still reads
    // these.
    raise(sides.middle, elevation, points);
    std::optional<ZrLineTypeEngine> own;
    // A pattern running through the whole polyline was measured by pline() already. Otherwise this
    // segment gets its own, measured here, and the dashes begin anew with it.
    ZrLineTypeEngine* const pattern =
        m->pattern ? m->pattern : &own.emplace(linetype, m->traits.lineTypeScale());
    if (own)
        measure(*own, static_cast<unsigned>(points.size()), points.data(), false);
    const WholeLines whole(*this);
    constexpr double noise = 1e-9;
    struct Dash {
        std::vector<ZrViewport*> viewports; // where the pattern is this one
        WideSides sides;
        bool reachesEnd = false; // of the chord: the next one may go on with it
    };
    std::vector<Dash> dashes;
    // Viewports may differ in their dashes, so each set of them has its own unfinished one. The
    // reference holds until the next call, which may move the list.
    const auto dashHere = [&]() -> Dash& {
        const std::vector<ZrViewport*> here = generationViewports();
        const auto known = std::ranges::find(dashes, here, &Dash::viewports);
        return known == dashes.end() ? dashes.emplace_back(Dash{here, {}}) : *known;
    };
    const auto drawDash = [&](Dash& dash) {
        // Dashes are also finished outside of paint(), when another list is in force. Emptying the
        // sides first makes a second call for the same dash draw nothing.
        const GenerationListScope there(dash.viewports);
        if (const WideSides drawn = std::exchange(dash.sides, {}); !drawn.left.empty())
            drawArea(drawn, elevation);
    };
    for (std::size_t i = 0; i + 1 < points.size() && !regenAbort(); ++i) {
        // Dashes end at right angles to the line, the first and the last one as it does.
        const ZrGeVector2d way = sides.middle[i + 1] - sides.middle[i];
        // Finds the point of a side that lies square to the line at that share of it. With the
        // middle from (0,0) to (10,0) and a side from (-1,1) to (11,1), share 0.2 becomes 30 / 120
        // = 0.25 and gives (2,1). At the ends the side's own corner is kept, so joints stay
        // closed. A side without length along the line keeps its share, which avoids dividing by
        // zero.
        const auto at = [&](const std::vector<ZrGePoint2d>& side, double share) {
            const ZrGeVector2d edge = side[i + 1] - side[i];
            const double along = edge.dotProduct(way);
            if (share > noise && share < 1 - noise && along > 0)
                share = std::clamp((sides.middle[i] + way * share - side[i]).dotProduct(way) / along, 0., 1.);
            return side[i] + edge * share;
        };
        for (Dash& each : dashes)
            each.reachesEnd = false;
        pattern->paint(points[i], points[i + 1], [&](double start, double end) {
            Dash& dash = dashHere();
            // A dash that begins within the chord is a new one, so the one before it is drawn
            // first. One that begins at 0 carries on from the previous chord.
            if (start > noise)
                drawDash(dash);
            // A dot: a line across the full width.
            if (start >= end)
                return void(drawSegment({at(sides.left, start), at(sides.right, start)}, elevation, marker));
            if (dash.sides.left.empty()) {
                dash.sides.left.push_back(at(sides.left, start));
                dash.sides.right.push_back(at(sides.right, start));
            }
            dash.sides.left.push_back(at(sides.left, end));
            dash.sides.right.push_back(at(sides.right, end));
            dash.reachesEnd = end > 1 - noise;
            // Carries a cross line over to the dash: i + 1 is the end of this chord, and in the
            // dash that is the point just added.
            if (dash.reachesEnd && std::ranges::count(sides.across, i + 1))
                dash.sides.across.push_back(dash.sides.left.size() - 1);
        });
        // What did not reach the end of this chord cannot go on in the next.
        for (Dash& each : dashes)
            if (!each.reachesEnd)
                drawDash(each);
    }
    for (Dash& each : dashes)
        drawDash(each);
    return regenAbort();
}

namespace
{
bool isSeenFromAbove(const ZrViewport& viewport)
{
    constexpr double tolerance = 1e-6;
    // Just x and y are tested, so a view from straight below counts too.
    const ZrGeVector3d up = viewport.cvwtdv(toMatrix(mp) * ZrGeVector3d::kZAxis).normal();
    return std::abs(up.x) < tolerance && std::abs(up.y) < tolerance;
}
} // namespace

// And the lid on them.
void ZrGiContextImp::drawWalls(std::vector<ZrGePoint3d> floor)
{
    const auto count = static_cast<unsigned>(floor.size());
    // Comes before the corners are raised, since that changes them in place; `floor` is a copy, so
    // the caller's outline stays as it was.
    polyline(count, floor.data(), &ZrGeVector3d::kZAxis, true, -1);
    for (ZrGePoint3d& corner : floor)
        corner.z += m->traits.thickness();
    polygon(count, floor.data());
}

bool ZrGiContextImp::drawArea(const WideSides& sides, double elevation)
{
    std::vector<ZrGePoint3d> outline;
    raise(sides.outline(), elevation, outline);
    const auto count = static_cast<unsigned>(outline.size());
    std::vector<ZrGePoint3d> area;
    raise(sides.area(), elevation, area);
    const bool isFilled = fillsAreas();
    const ZrScopeGuard putBack([this, before = m->traits.fillType()] { m->traits.setFillType(before); });
    m->traits.setFillType(isFilled ? kFilled : kNotFilled);
    for (ZrViewport* const each : generationList()) {
        if (regenAbort())
            break;
        // Narrows the list to this viewport, because filling or outlining is decided for each one
        // separately.
        const OneViewport alone(each);
        const bool isBody = m->traits.thickness() != 0,
                   isFace = each->regenMarks().type == RegenMarks::HiddenLines;
        // Hidden lines need the face in any case. Where faces are shown, flat areas are filled and
        // bodies are not; elsewhere it takes a view square to the plane. So a wide line seen at a
        // slant shows just its outline, even with fills on.
        if (isFilled && (isFace || (each->regenMarks().faces ? !isBody : isSeenFromAbove(*each)))) {
            polygon(static_cast<unsigned>(area.size()), area.data());
            if (isFace && isBody)
                drawWalls(outline);
            continue;
        }
        polyline(count, outline.data(), &ZrGeVector3d::kZAxis, true, -1);
        for (const std::size_t i : isFilled ? std::vector<std::size_t>() : sides.across) {
            // The outline goes along one side and back along the other, so opposite points have
            // indices that add up to count - 1: of eight points, 1 belongs to 6.
            const ZrGePoint3d across[] = {outline[i], outline[count - 1 - i]};
            polyline(2, across, &ZrGeVector3d::kZAxis, false, -1);
        }
    }
    return regenAbort();
}
