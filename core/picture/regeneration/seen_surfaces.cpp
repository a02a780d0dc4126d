/*
 * Tells what the faces shown in a viewport hide, for single points and for whole curves. A point
 * is brought to display coordinates and compared with the viewport's depth picture, which is
 * fetched in one place after changed faces were followed. A curve is broken into chords on the
 * display, and the ranges of its parameter that lie hidden are gathered from chord to chord. What
 * remains between these ranges is handed back as pieces of the curve.
 */
#include "regeneration/seen_surfaces.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/segment_output.h"
#include "spaceviews/FaceLook.h"
#include "spaceviews/SeenWindow.h"
#include "spaceviews/ShownFaces.h"
#include "variables/system_variables.h"
#include "viewports/regen_marks.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

static const DepthPicture* facesOf(const ZrViewport& viewport)
{
    // Has to come before the pointer is read. That is borrowed from the marks of the viewport, so
    // callers use it at once and don't keep it.
    followChangedFaces();
    return viewport.regenMarks().faces.get();
}

bool isBeforeFaces(const ZrViewport& viewport, const ZrGePoint3d& world)
{
    const DepthPicture* const faces = facesOf(viewport);
    return !faces || faces->isVisible(viewport.projection().toDisplay(world));
}

bool isBehindFace(const ZrViewport& viewport, const ZrGePoint3d& world)
{
    const DepthPicture* const faces = facesOf(viewport);
    return faces && faces->isBehindFace(viewport.projection().toDisplay(world));
}

bool isCutAway(const ZrViewport& viewport, const ZrGePoint3d& world)
{
    const ViewProjection& projection = viewport.projection();
    if (!projection.clipsDepth())
        return false;
    // Depth grows towards the viewer, so nearest() is the upper limit. With limits 10 and -5,
    // depths of 12 and -6 are cut away, while 10 itself stays.
    const double depth = projection.toDisplay(world, false).z;
    return depth > projection.nearest() || depth < projection.farthest();
}

bool zredCheckVertexVisible(const ZrGePoint3d& world)
{
    const ZrViewport* const viewport = GetCurVP();
    // Without a current viewport nothing can hide the point. The planes are asked first, so that
    // the faces aren't fetched for what is cut away.
    return !viewport || (!isCutAway(*viewport, world) && isBeforeFaces(*viewport, world));
}

std::optional<ZrGePoint3d> placeOnSeenFace(const ZrViewport& viewport, const ZrGePoint2d& display)
{
    const DepthPicture* const faces = facesOf(viewport);
    const auto depth = faces ? faces->depthAt(display) : std::nullopt;
    if (!depth)
        return {};
    const ViewProjection& projection = viewport.projection();
    // Goes the way of toDisplay backwards: the depth found under the pixel completes the display
    // point, then the projection is undone, then the view.
    return projection.toWorld(projection.unprojected({display.x, display.y, projection.depthBefore(*depth)}));
}

bool showsNothingBehindFaces(const ZrViewport& viewport)
{
    if (!facesOf(viewport))
        return false;
    const FaceLook look = lookOf(viewport);
    return look.hidesLines && !look.obscuredType;
}

bool hidesTexts(const ZrViewport& viewport)
{
    return getSysVarInt(L"HIDETEXT") || lookOf(viewport).fills;
}

namespace
{
struct Stretch { // between two parameters
    double from, to;
};

// A curve as chords that leave it by less than a pixel, and between which parameters each runs.
struct Chord {
    // Ends in display coordinates, where the depth picture is asked; the parameters lead back to
    // the curve.
    glineseg seen;
    Stretch params;
};

std::vector<Chord> chordsOf(const ZrGeCurve3d& curve, const ZrGeMatrix3d& toWorld, const DepthPicture& faces)
{
    constexpr double endless = 1e6; // heights of the picture
    const ZrGeInterval range = curve.interval();
    ZrArray<ZrGePoint3d> points;
    ZrArray<double> params;
    if (dynamic_cast<const ZrGeLinearEnt3d*>(&curve)) {
        // The length of one parameter step turns the reach into parameters: with a picture 10 high
        // and steps of 2, an open end is put at 5,000,000.
        const double unit = curve.evalPoint(0).distanceTo(curve.evalPoint(1)),
                     reach = endless * faces.place().height() / unit;
        params.append(range.isBoundedBelow() ? range.lowerBound() : -reach);
        params.append(range.isBoundedAbove() ? range.upperBound() : reach);
        for (const double param : params)
            points.append(curve.evalPoint(param));
    } else if (range.isBounded()) {
        // Other curves without bounds get no points, hence no chords, and partsBefore leaves them
        // whole.
        curve.getSamplePoints(range.lowerBound(), range.upperBound(), faces.pixel(), points, params);
    }
    std::vector<Chord> chords;
    const ViewProjection& projection = faces.projection();
    for (int i = 1; i < points.length(); ++i)
        chords.push_back(
            {{projection.toDisplay(toWorld * points[i - 1]), projection.toDisplay(toWorld * points[i])},
             {params[i - 1], params[i]}});
    return chords;
}

// Nothing is known beside the window.
void addHidden(const DepthPicture& faces, const Chord& chord, std::vector<Stretch>& hidden)
{
    const ZrGeVector3d way = chord.seen.to - chord.seen.from;
    const ZrGeVector2d flat(way.x, way.y);
    double from = 0, to = 1;
    // A chord seen end-on has no length on the display, and shares of it would divide by zero.
    if (!(flat.length() > 0) || !findPartIn(faces.place(), chord.seen, from, to))
        return;
    // The share of the chord at which a place lies, measured flat, without depth: on a chord from
    // (0,0) to (10,0), the place (4,0) gives 0.4.
    const auto shareAt = [&](const ZrGePoint3d& place) {
        const ZrGeVector3d there = place - chord.seen.from;
        return flat.dotProduct({there.x, there.y}) / flat.lengthSqrd();
    };
    const auto add = [&](double first, double last) {
        const double length = chord.params.to - chord.params.from;
        const Stretch next{chord.params.from + first * length, chord.params.from + last * length};
        if (!(last > first))
            return;
        // A range that goes on across the joint of two chords grows instead of starting anew. This
        // needs chords in the order of their parameters.
        if (!hidden.empty() && hidden.back().to >= next.from)
            hidden.back().to = next.to;
        else
            hidden.push_back(next);
    };
    for (const glineseg& part :
         faces.visibleParts(glineseg{chord.seen.from + way * from, chord.seen.from + way * to})) {
        // Hidden is what lies between visible parts. If 0.2 to 0.5 is visible of a chord within
        // the window, 0 to 0.2 is added here and 0.5 to 1 after the loop.
        add(from, shareAt(part.from));
        from = shareAt(part.to);
    }
    add(from, to);
}

void addPiece(const ZrGeCurve3d& curve, const Stretch& part, SpaceCurves& pieces)
{
    if (!(part.to > part.from))
        return;
    std::unique_ptr<ZrGeCurve3d> piece(curve.copy());
    if (!piece->setInterval({part.from, part.to})) // of an endless line
        piece = std::make_unique<ZrGeLineSeg3d>(curve.evalPoint(part.from), curve.evalPoint(part.to));
    pieces.push_back(std::move(piece));
}
} // namespace

std::shared_ptr<const DepthPicture> hidingFaces(const ZrViewport& viewport, pview view,
                                                const DisplayRect& part)
{
    if (!showsNothingBehindFaces(viewport) || view.mode & ViewMode::Perspective)
        return nullptr;
    const RegenMarks& marks = viewport.regenMarks();
    const bool isOwn = isSeenAlike(view, viewport.settings().view);
    // The picture at hand serves only for the same view and within its window. Without a model no
    // other can be made.
    if (!marks.model || (isOwn && viewport.scale().window.contains(part)))
        return isOwn ? marks.faces : nullptr;
    view.centre = part.centre();
    // High enough for the part to fit both ways: 40 wide and 10 high at an aspect ratio of 2 needs
    // a height of 20.
    view.height = std::max(part.height(), part.width() / viewport.settings().aspectRatio);
    return facesOf(*marks.model, SeenWindow(viewport, view), {.hidesLines = true});
}

SpaceCurves partsBefore(const DepthPicture& faces, SpaceCurves curves, const ZrGeMatrix3d& toWorld)
{
    constexpr double reach = 3; // cells: as exactly as a border is known
    SpaceCurves pieces;
    for (auto& curve : curves) {
        std::vector<Stretch> hidden;
        const std::vector<Chord> chords = chordsOf(*curve, toWorld, faces);
        double length = 0;
        for (const Chord& each : chords) {
            addHidden(faces, each, hidden);
            length += std::hypot(each.seen.to.x - each.seen.from.x, each.seen.to.y - each.seen.from.y);
        }
        // Moved on whole, without a copy. Past this point there is at least one chord with a
        // length on the display, which the divisor below relies on.
        if (hidden.empty()) {
            pieces.push_back(std::move(curve));
            continue;
        }
        const Stretch whole{chords.front().params.from, chords.back().params.to};
        // Cells become parameters: with cells of 0.5, a range of 10 and 30 seen units of length,
        // it is 3 * 0.5 * 10 / 30 = 0.5.
        const double overlap = reach * faces.cellSize() * (whole.to - whole.from) / length;
        double from = whole.from;
        for (const Stretch& each : hidden) {
            // Only ends at the border of a face move; where the curve itself begins or ends, there
            // is nothing to lengthen.
            const double start = each.from > whole.from ? each.from + overlap : each.from,
                         end = each.to < whole.to ? each.to - overlap : each.to;
            // Too short to stay hidden once both sides reach in: with an overlap of 0.5, 4 to 4.8
            // would become 4.5 to 4.3. The piece then runs on across it.
            if (start >= end)
                continue;
            addPiece(*curve, {from, start}, pieces);
            from = end;
        }
        addPiece(*curve, {from, whole.to}, pieces);
    }
    return pieces;
}
