/*
 * Lays a dash pattern along a line made of pieces, separately for each viewport, because linetype,
 * scale and visible part may differ there. The first piece painted in a viewport hands the
 * measured length to the walk through the pattern, so measuring must be finished by then; from
 * there on each piece moves the position forward. Dashes reach a painter as shares of the piece,
 * while figures and lines for a program take their own way out. Flags and line ends in the shared
 * output state are set for a dash and put back after it.
 */
#include "regeneration/linetypes.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "application/current_drawing.h"
#include "base/ZrScopeGuard.h"
#include "database/dash_scale.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbViewport.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "geometry/classic_transforms.h"
#include "regeneration/linetype_figures.h"
#include "regeneration/Output.h"
#include "regeneration/plot_queries.h"
#include "regeneration/private/output_state.h"
#include "regeneration/segment_output.h"
#include "regeneration/takers.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr double endless = std::numeric_limits<double>::infinity();

DashPattern patternOf(const ZrDbLinetypeTableRecord& linetype, double scale)
{
    DashPattern pattern;
    for (int i = 0; i < std::min(linetype.dashCount(), DashPattern::mostElements); ++i) {
        pattern.add(linetype.dashAt(i) * scale);
        pattern.hasFigures |= linetype.figureAt(i) != nullptr;
    }
    return pattern;
}

glineseg toWorld(const ZrGePoint3d& from, const ZrGePoint3d& to)
{
    glineseg piece{from, to};
    if (mp.flags & TransformFlag::Elements) {
        constexpr int point = 1;
        vecxmat(piece.from.data(), from.data(), mp, point);
        vecxmat(piece.to.data(), to.data(), mp, point);
    }
    return piece;
}

// Styles may give objects other dashes in a viewport. Some of them the display makes: then it gets them
// whole.
const ZrDbLinetypeTableRecord* linetypeIn(const ZrViewport& viewport, ZrDbStub* own)
{
    const ZrGiContextImp& context = regenContext();
    ZrDbStub* const linetype =
        context.useStyles() ? context.activeAttributesFromStyleCache(viewport).linetype : own;
    return linetype ? ZrDbLinetypeTableRecord::cast(linetype->slowObject()) : nullptr;
}

// Whether the ends of a piece tell which part of it a viewport keeps.
bool canFindParts(const ZrViewport& viewport)
{
    // In perspective equal shares of a line don't look equal, and an extruded line covers more
    // than its ends show.
    return !viewport.projection().isPerspective() && !outputState().isExtruded && isTakenWhole();
}
} // namespace

bool keepsSizeOnSheet()
{
    const ZrDbHeader* const header = activeHeader();
    return header && !header->tilemode() && header->psltscale();
}

double dashesInModel()
{
    const ZrDbHeader* const header = activeHeader();
    if (!header)
        return 1;
    return header->tilemode() ? zrdbDashScaleOfModel(*header) : header->ltscale();
}

double lineTypeGlobalScale(const ZrViewport& viewport)
{
    const ZrDbHeader* const header = activeHeader();
    if (!header || header->tilemode())
        return dashesInModel();
    if (!keepsSizeOnSheet() || viewport.isPaperspace() || !swinddata)
        return header->ltscale();
    if (!viewport.isOnScreen()) { // its pixels are those of a former view of the sheet
        const ZrDbObjectPointer<ZrDbViewport> onSheet(viewport.vportEntityId());
        if (onSheet && onSheet->customScale() > 0)
            return header->ltscale() / onSheet->customScale();
    }
    // Dashes grow in the model as the view of it shrinks: pixels of 50 units here and 0.5 on the
    // sheet give a factor of 100, the same as a custom scale of 0.01 above.
    return header->ltscale() * viewport.scale().displayPerPixel / swinddata->scale().displayPerPixel;
}

ZrLineTypeEngine::ZrLineTypeEngine(ZrDbStub* linetype, double scale, ZrLineTypeHandler::Fit fit)
    : m_fit(fit), m_isSeenLength(keepsSizeOnSheet())
{
    bool hasPattern = false;
    if (!linetype)
        return;
    for (ZrViewport* const each : generationList()) {
        const ZrDbLinetypeTableRecord* const record = linetypeIn(*each, linetype);
        const bool asksProgram = record && isDrawnByProgram(*record);
        hasPattern |= asksProgram || (record && record->dashCount() > 0);
        if (double& height = each->regenMarks().dashesFor;
            height == 0 && hasPattern && m_isSeenLength && !each->isPaperspace())
            height = each->settings().view.height;
        m_viewports.push_back({.viewport = each,
                               .linetype = record,
                               .asksProgram = asksProgram,
                               .scale = scale * lineTypeGlobalScale(*each)});
    }
    // A viewport without a pattern stays listed if another has one, as it still has to get the
    // whole line. If none has, an empty list makes `paint` draw it once for all.
    if (!hasPattern)
        m_viewports.clear();
}

double ZrLineTypeEngine::lengthIn(const ZrViewport& viewport, const glineseg& piece) const
{
    if (!m_isSeenLength)
        return piece.from.distanceTo(piece.to);
    // Depth doesn't count: seen from above, a piece from (0, 0, 0) to (3, 4, 12) is 5 long, though
    // 13 in space.
    const ZrGeVector3d seen = viewport.cvwtd(piece.to) - viewport.cvwtd(piece.from);
    return std::hypot(seen.x, seen.y);
}

void ZrLineTypeEngine::measure(const ZrGePoint3d& from, const ZrGePoint3d& to)
{
    const glineseg piece = toWorld(from, to);
    // `begin` passes this sum to the walk once; lengths added after the first piece is painted
    // don't reach it.
    for (InViewport& in : m_viewports)
        in.length += lengthIn(*in.viewport, piece);
}

void ZrLineTypeEngine::measureFrom(const EndlessLine& line, const glineseg& piece)
{
    for (InViewport& in : m_viewports) {
        const double length = lengthIn(*in.viewport, piece);
        const double period = in.linetype ? in.linetype->patternLength() * std::abs(in.scale) : 0;
        if (!(period > 0)) {
            in.length += length;
            continue;
        }
        const double way = lengthIn(*in.viewport, {line.base, piece.from});
        const bool isBehindBase = (piece.from - line.base).dotProduct(piece.to - piece.from) < 0;
        const double from = isBehindBase ? -way : way;
        // Whole patterns, and one more at either end, where part of it would be left out.
        const double repetition = std::floor(from / period) - 1;
        // Take a period of 10 and a piece of 25 that begins 37 from the base: `repetition` is 2,
        // `start` 20, `position` 17 and `length` 60. The piece lies at 17 to 42, a whole pattern
        // away from either end, where dashes are fitted. A line that begins at its base has no
        // patterns before it, hence the 0.
        const double start = (line.bothWays ? repetition : std::max(repetition, 0.0)) * period;
        in.position = std::max(from - start, 0.0);
        in.length = (std::ceil((in.position + length) / period) + 1) * period;
    }
}

void ZrLineTypeEngine::lengthen(double length)
{
    for (InViewport& in : m_viewports)
        in.length += length;
}

void ZrLineTypeEngine::ltskip(double length)
{
    // The walk itself stays behind; it catches up when the next piece begins beyond its element.
    for (InViewport& in : m_viewports)
        in.position += length;
}

// A pattern finer than the screen is a whole line to the eye.
void ZrLineTypeEngine::begin(InViewport& in) const
{
    const DashPattern pattern = in.linetype ? patternOf(*in.linetype, in.scale) : DashPattern();
    const bool isSeen = pattern.length() > in.viewport->scale().displayPerPixel;
    if (!isSeen && pattern.length() > 0)
        in.viewport->regenMarks().noteCoarse(in.viewport->scale().displayPerPixel);
    constexpr double mostRepetitions = 50000; // more would take long
    // With a period of 2 this is a line longer than 100000. It keeps its dashes only if the part
    // near the window can be found, else an empty pattern makes it whole.
    in.isVeryLong = in.length > mostRepetitions * pattern.length();
    const bool isDashed = isSeen && (!in.isVeryLong || canFindParts(*in.viewport));
    const bool isFitted = in.linetype && in.linetype->fitsEnds();
    in.walk.emplace(isDashed ? pattern : DashPattern(), in.length,
                    isFitted ? ZrLineTypeHandler::Fit::Whole : m_fit);
    in.isDrawn = in.asksProgram && drawLineByProgram(*in.linetype, in.length, *in.viewport);
}

bool ZrLineTypeEngine::leaveToProgram(InViewport& in, const glineseg& piece) const
{
    // Once the program has drawn the whole line, pieces only move the position on. If it refuses a
    // piece, the position stays, because `walk` then makes the dashes and moves it there.
    if (!in.isDrawn && !drawPieceByProgram(*in.linetype, in.length, piece, in.position, *in.viewport))
        return false;
    in.position += lengthIn(*in.viewport, piece);
    return true;
}

// The part that a viewport keeps. Its sheet may be thousands of times as wide as the window: very long lines
// are whole where nobody will look soon.
bool ZrLineTypeEngine::findDashedPart(const InViewport& in, const glineseg& piece, const Painter& painter,
                                      double& from, double& to) const
{
    // True lets the caller make dashes between `from` and `to`, which stay 0 and 1 if no part can
    // be found. False means that nothing is left to do: the piece is off the sheet or has been
    // painted whole here.
    if (!canFindParts(*in.viewport))
        return true;
    const ViewProjection& projection = in.viewport->projection();
    const glineseg seen{projection.toDisplay(piece.from), projection.toDisplay(piece.to)};
    const ViewScale& scale = in.viewport->scale();
    if (!findPartIn(scale.sheet, seen, from, to))
        return false;
    if (!in.isVeryLong)
        return true;
    // What runs into the depth of the view may have millions of dashes in a pixel.
    const double seenLength = std::hypot(seen.to.x - seen.from.x, seen.to.y - seen.from.y);
    const double period = std::abs(in.scale) * in.linetype->patternLength();
    // Compares the period as it is seen with a pixel, without dividing: a period of 10 on a piece
    // 1000 long that looks 1 long is seen as 0.01, too fine for a pixel of 0.5.
    if (period * seenLength < scale.displayPerPixel * lengthIn(*in.viewport, piece)) {
        in.viewport->regenMarks().noteCoarse(scale.displayPerPixel);
        painter(0, 1);
        return false;
    }
    constexpr double windows = 10;
    const DisplayRect near = DisplayRect::around(scale.window.centre(), scale.window.width() * windows,
                                                 scale.window.height() * windows);
    in.viewport->regenMarks().noteDashedIn(near);
    if (!findPartIn(near, seen, from, to)) {
        painter(0, 1);
        return false;
    }
    if (from > 0)
        painter(0, from);
    if (to < 1)
        painter(to, 1);
    return true;
}

void ZrLineTypeEngine::walk(InViewport& in, const glineseg& piece, const Painter& painter)
{
    if (!in.walk)
        begin(in);
    if (in.asksProgram && leaveToProgram(in, piece))
        return;
    ZrLineTypeHandler& walk = *in.walk;
    if (!walk.hasPattern()) {
        painter(0, 1);
        return;
    }
    const ZrScopeGuard putBack([&state = outputState()] { state.isDash = false; });
    outputState().isDash = true;
    const double length = lengthIn(*in.viewport, piece);
    const double start = in.position, end = start + length;
    const bool isLast = end >= in.length * (1 - 1e-12);
    // Moved on before the early returns below: a piece off the sheet still uses up its length of
    // the pattern, or the next one would be out of step.
    in.position = end;
    double from = 0, to = 1;
    if (!(length > 0) || !findDashedPart(in, piece, painter, from, to))
        return;
    // Figures reach into the window from outside.
    const double reach = std::abs(in.scale) * in.linetype->patternLength();
    // On the last piece there is no limit, so rounding can't cut off the final elements. Otherwise
    // the walk goes up to one pattern beyond the seen part, but not past the piece.
    const double seenEnd = to < 1 ? std::min(end, start + to * length + reach) : isLast ? endless : end;
    // An element that reaches over from the piece before is kept. The walk jumps only if it has
    // fallen behind, as after `ltskip`, or if the seen part begins later in the piece.
    if (from > 0 || (!walk.atEnd() && walk.element().to < start))
        walk.moveTo(std::max(start, start + from * length - reach));
    const auto share = [&](double distance) { return std::clamp((distance - start) / length, 0.0, 1.0); };
    for (; !walk.atEnd() && walk.element().from <= seenEnd && !rgbrk; walk.next()) {
        const ZrLineTypeHandler::Element& element = walk.element();
        // A dot where two pieces meet belongs to the second one.
        if (element.from == end && !isLast)
            break;
        if (element.isDrawn) {
            const bool isRing = m_fit == ZrLineTypeHandler::Fit::Whole; // with a gap before its first dash
            // The middle isn't clamped: for a dash from 8 to 14 it is 1.1 in a piece from 0 to 10
            // and 0.1 in the next from 10 to 20, the same point for both.
            m_dash = {element.from <= 0 && !isRing, element.to >= in.length * (1 - 1e-12),
                      element.from >= start && element.to <= end,
                      (element.from + element.to - 2 * start) / (2 * length)};
            painter(share(element.from), share(element.to));
            m_dash = {};
        }
        // Leaves the walk on this element for the next piece. With pieces of 10 and a dash from 8
        // to 12 the first paints 0.8 to 1 and stops here, the second 0 to 0.2. The figure waits
        // for the piece in which the element ends.
        if (element.to > end && !isLast)
            break;
        drawFigure(in, element.index, piece, share(element.to));
    }
}

void ZrLineTypeEngine::drawFigure(const InViewport& in, int element, const glineseg& piece,
                                  double share) const
{
    const ZrDbLinetypeTableRecord::Figure* const figure = in.linetype->figureAt(element);
    if (!figure)
        return;
    const ZrGeVector3d way = piece.to - piece.from;
    // Figures lie in the plane of the model transform. A line along its z axis has no direction in
    // that plane, so a normal across the line is taken instead.
    ZrGeVector3d normal = toMatrix(mp) * ZrGeVector3d::kZAxis;
    if (normal.crossProduct(way).isZeroLength())
        normal = way.perpVector();
    drawLinetypeFigure(*figure, piece.from + way * share, way, normal.normal(), in.scale);
}

void ZrLineTypeEngine::paint(const ZrGePoint3d& from, const ZrGePoint3d& to, const Painter& painter)
{
    if (m_viewports.empty()) {
        painter(0, 1);
        return;
    }
    const glineseg piece = toWorld(from, to);
    bool hasGaps = false;
    for (InViewport& in : m_viewports) {
        const OneViewport scope(in.viewport);
        walk(in, piece, painter);
        // `walk` has begun the pattern by now, so the optional holds a value. Gaps in one viewport
        // are enough for the undashed path, which is drawn once, after the loop.
        hasGaps |= in.asksProgram || in.walk->hasPattern();
    }
    if (hasGaps)
        drawUndashed(from, to);
}

void ZrLineTypeEngine::segment(const ZrGePoint3d& from, const ZrGePoint3d& to)
{
    const ZrGeVector3d way = to - from;
    const Painter draw = [&](double start, double end) {
        drawEdge(from + way * start, end < 1 ? from + way * end : to); // where the next piece begins
    };
    paint(from, to, [&](double start, double end) { drawDash(start, end, draw); });
}

// Round ends of wide lines would fill short gaps. The line itself ends like others, or corners of several
// lines would have notches: so its outer dashes have one end of each kind.
void ZrLineTypeEngine::drawDash(double start, double end, const Painter& draw) const
{
    ZrRfSubsData& state = outputState();
    const ZrScopeGuard putBack([&] { state.ends = LineEnd::Round; });
    // Dots and extruded lines keep round ends, and so does a dash that crosses into another piece,
    // unless lines are being joined.
    const bool isKnown = start < end && !state.isExtruded && (m_dash.isInPiece || state.joined),
               isOuter = m_dash.isFirst || m_dash.isLast;
    state.ends = isKnown && !isOuter ? LineEnd::Butt : LineEnd::Round;
    if (!isKnown || m_dash.isFirst == m_dash.isLast)
        return draw(start, end);
    if (inPlot())
        return drawInHalves(start, end, draw);
    state.ends = LineEnd::RoundThenButt;
    // The round end belongs to the point given first, so the last dash is drawn backwards: 0.8 to
    // 1 becomes 1 to 0.8 and is round at 1.
    m_dash.isFirst ? draw(start, end) : draw(end, start);
}

// Plotters know only lines with equal ends.
void ZrLineTypeEngine::drawInHalves(double start, double end, const Painter& draw) const
{
    if (regenContext().traits().look().transparency.alpha() != 255) // they lie over each other
        return draw(start, end);
    ZrRfSubsData& state = outputState();
    const double middle = std::clamp(m_dash.middle, start, end);
    // The half at the end of the line is round, and its inner round end disappears under the other
    // half. A first dash from 0 to 0.2 is round up to 0.1 and butt from there; a last one is the
    // other way about.
    state.ends = m_dash.isLast ? LineEnd::Butt : LineEnd::Round;
    if (start < middle)
        draw(start, middle);
    state.ends = m_dash.isFirst ? LineEnd::Butt : LineEnd::Round;
    if (middle < end)
        draw(middle, end);
}

// Users pick a line where they think it is, also in its gaps; and viewports are cut along dashed outlines, on
// paper, too.
void ZrLineTypeEngine::drawUndashed(const ZrGePoint3d& from, const ZrGePoint3d& to) const
{
    ZrRfSubsData& state = outputState();
    // The front exists: `paint` has returned already if the list is empty.
    const bool isNeeded = !inPlot() || m_viewports.front().viewport->isPaperspace();
    if (state.mode != kMainMode || state.isOutline || !isNeeded || !isTakenWhole())
        return;
    const ZrScopeGuard putBack([&] { state.isUndashedPath = false; });
    state.isUndashedPath = true;
    drawEdge(from, to);
}

void ltendless(const EndlessLine& line, const glineseg& piece, ZrViewport& viewport, ZrDbStub* linetype,
               double scale)
{
    // Copied before drawing changes them, and put back last. The identity transform is set because
    // the piece is in world coordinates already.
    const xtstruc covered = outputState().extents;
    const OneViewport scope(&viewport);
    mp_set(idmat);
    ZrLineTypeEngine pattern(linetype, scale);
    pattern.measureFrom(line, piece);
    pattern.segment(piece.from, piece.to);
    mp_pop();
    outputState().extents = covered;
}
