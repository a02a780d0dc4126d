// Curves: a device draws most arcs itself, round at any zoom. The others are made of straight pieces that are
// short enough for the view.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <tuple>

#include "application/current_drawing.h"
#include "base/ZrScopeGuard.h"
#include "database/ZrDbHeader.h"
#include "drawcontext/private/arc_pieces.h"
#include "drawcontext/private/ConicArc.h"
#include "drawcontext/private/Primitive.h"
#include "geometry/curves3d.h"
#include "geometry/samples.h"
#include "gi/ZrGiFill.h"
#include "regeneration/linetypes.h"
#include "regeneration/Output.h"
#include "regeneration/plot_queries.h"
#include "regeneration/polygon_output.h"
#include "regeneration/segment_output.h"
#include "regeneration/takers.h"
#include "runtime/ZrPoint.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr double fullTurn = 2 * std::numbers::pi;
constexpr double thinnest = 1e-6; // thickness and radius: less is none

// Pieces for a whole turn, by their number a multiple of four: then the quadrants are hit.
double piecesOfTurn(double radius, double deviation)
{
    constexpr double fewest = 8, most = 1e9;
    // The middle of a chord lies about r * pi^2 / (2 * n^2) inside the circle; solved for n, that
    // gives this. Radius 100 with a deviation of 0.5 needs 31.4 pieces and gets 32. The lower
    // bound on the deviation keeps the quotient finite when next to none is allowed.
    const double needed = std::numbers::pi * std::sqrt(radius / (2 * std::max(deviation, radius * 1e-18)));
    return std::max(fewest, 4 * std::floor((std::min(needed, most) + 3) / 4));
}
} // namespace

int piecesOfArc(double sweep, double radius, double deviation, int most)
{
    // The share of a whole turn, rounded: a quarter of 32 pieces is 8. The limit is applied before
    // the conversion, because a larger number might not fit an int.
    const double pieces = std::abs(sweep) / fullTurn * piecesOfTurn(radius, deviation) + 0.5;
    return std::max(1, static_cast<int>(std::min<double>(pieces, most)));
}

namespace
{
double deviationIn(const ZrViewport& viewport, ZrGiDeviationType type, const ZrGePoint3d& world)
{
    const ViewScale& scale = viewport.scale();
    double allowed = 0.5 * scale.displayPerPixel;
    if (const ViewProjection& projection = viewport.projection(); projection.isPerspective()) {
        // How long a unit across the view looks at this place: if 0.25, the curve may stray four
        // times as far. Where the step comes out as nothing or backwards, the allowance stays as
        // it is.
        const ZrGePoint3d beside = world + projection.toWorld(ZrGeVector3d::kXAxis);
        const double seen = projection.toDisplay(beside).x - projection.toDisplay(world).x;
        if (seen > 0)
            allowed /= seen;
    }
    // 200 percent halves the allowance and 50 doubles it; zero or less is passed over.
    // kDeviationExact takes no notice of the setting.
    const double percent = viewport.settings().circleZoomPercent;
    if (type != kDeviationExact && percent > 0)
        allowed *= 100 / percent;
    // On the screen nothing finer than one device unit is asked for; plots and their previews keep
    // the full demand.
    return inPlot() || inPlotPreview() ? allowed : std::max(allowed, 1 / scale.unitsPerDisplay);
}
} // namespace

// What is drawn once for several viewports is fine enough for each of them.
double ZrGiContextImp::deviation(ZrGiDeviationType type, const ZrGePoint3d& at) const
{
    constexpr double smallest = 1e-200;
    const std::span<ZrViewport* const> viewports = generationList();
    // With an empty list the current viewport stands in, and the loop below has nothing to do.
    const ZrViewport* const first = viewports.empty() ? GetCurVP() : viewports.front();
    if (!first)
        return smallest;
    const ZrGeMatrix3d toWorld = toMatrix(mp);
    const ZrGePoint3d world = toWorld * at;
    double allowed = deviationIn(*first, type, world);
    for (ZrViewport* const each : viewports) {
        // Done for the first viewport, too, which is why only the comparison below leaves it out.
        each->regenMarks().noteCoarse(each->scale().displayPerPixel);
        if (each != first)
            allowed = std::min(allowed, deviationIn(*each, type, world));
    }
    // So far the allowance holds in the world, but the caller's curve is in units of its block: in
    // one enlarged 10 times, 0.5 becomes 0.05. A transform that shrinks everything to nothing is
    // kept out of the division.
    if (const double size = toWorld.scale(); size > smallest)
        allowed /= size;
    if (type == kDeviationOfIsolines && activeHeader())
        allowed /= activeHeader()->facetres();
    return allowed;
}

bool ZrGiContextImp::circle(const ZrGePoint3d& centre, double radius, const ZrGeVector3d& normal)
{
    // kArcAlone doesn't keep a circle from being filled: drawConicIn takes a whole turn as an
    // area.
    return arc(centre, radius, normal, normal.perpVector(), fullTurn, kArcAlone);
}

bool ZrGiContextImp::arc(const ZrGePoint3d& centre, double radius, const ZrGeVector3d& normal,
                         const ZrGeVector3d& start, double sweep, ZrGiArcType type)
{
    const ZrGeVector3d up = normal.isZeroLength() ? ZrGeVector3d::kZAxis : normal.normal();
    // Without a direction to start in there is no arc, only a point at the centre.
    if (start.isZeroLength())
        return regenAbort() || polyline(1, &centre, &up, false, -1);
    const ZrGeVector3d x = start.normal();
    return drawConic(ConicArc::over(centre, x * radius, up.crossProduct(x) * radius, 0, sweep), up, type);
}

bool ZrGiContextImp::ellipticalArc(const ZrGePoint3d& centre, const ZrGeVector3d& normal, double majorRadius,
                                   double minorRadius, double start, double end, double tilt,
                                   ZrGiArcType type)
{
    const ZrGeVector3d up = normal.isZeroLength() ? ZrGeVector3d::kZAxis : normal.normal();
    const ZrGeVector3d x = up.perpVector(), y = up.crossProduct(x);
    // Tilt turns the major axis about the normal, counted from the direction that perpVector
    // picks.
    const ZrGeVector3d major = x * std::cos(tilt) + y * std::sin(tilt);
    return drawConic(
        ConicArc::over(centre, major * majorRadius, up.crossProduct(major) * minorRadius, start, end - start),
        up, type);
}

// Each viewport by itself: they differ in what they show of it, and in how fine it has to be.
bool ZrGiContextImp::drawConic(const ConicArc& arc, const ZrGeVector3d& normal, ZrGiArcType type)
{
    const double radius = arc.radius(); // what damaged objects say may be no number
    // One sum tests them all, since an infinity or a NaN in any of them spoils it. The result true
    // tells callers to stop, so a damaged arc is skipped without giving it by itself.
    if (!std::isfinite(radius + arc.sweep() + arc.centre.asVector().length()) || regenAbort())
        return regenAbort();
    if (radius < thinnest)
        return polyline(1, &arc.centre, &normal, false, -1);
    for (ZrViewport* const each : generationList()) {
        // Has to last until the arc is drawn: deviation, asked further down, goes by the
        // generation list.
        const OneViewport alone(each);
        if (drawConicIn(*each, arc, normal, type))
            return true;
    }
    return regenAbort();
}

bool ZrGiContextImp::drawConicIn(ZrViewport& viewport, const ConicArc& arc, const ZrGeVector3d& normal,
                                 ZrGiArcType type)
{
    const bool isFilled = isFilling() && (arc.isWhole() || type != kArcAlone);
    if (drawNatively(viewport, arc, isFilled))
        return regenAbort();
    const double thickness = m->traits.thickness();
    // Only here does a filled arc go on to drawPieces, whose lines with thickness make the wall
    // between floor and lid. Otherwise the filled area is all there is.
    if (isFilled && viewport.regenMarks().type >= RegenMarks::HiddenLines && std::abs(thickness) > thinnest) {
        ConicArc lid = arc; // and a floor; the wall follows
        lid.centre += normal * thickness;
        if (fillConic(arc, type) || fillConic(lid, type))
            return true;
    } else if (isFilled) {
        return fillConic(arc, type);
    }
    drawPieces(viewport, arc, normal);
    const ZrGePoint3d ends[] = {arc.at(arc.start), arc.centre, arc.at(arc.end)};
    const ZrGePoint3d chord[] = {ends[0], ends[2]};
    if (type == kArcSector && !arc.isWhole())
        polyline(3, ends, &normal, false, -1);
    else if (type == kArcChord && !arc.isWhole())
        polyline(2, chord, &normal, false, -1);
    return regenAbort();
}

namespace
{
ConicArc toWorld(const ConicArc& arc)
{
    // The parameter is auto because the centre is a point and the axes are vectors, which a shift
    // mustn't move.
    return arc.mapped([matrix = toMatrix(mp)](const auto& place) { return matrix * place; });
}

ConicArc asSeen(const ConicArc& world, const ZrViewport& viewport)
{
    const ViewProjection& projection = viewport.projection();
    // Start and end stay as they are: a parallel projection changes the axes, not the parameter
    // along the arc. Depth is dropped so that lengths and boxes are those of the flat picture.
    ConicArc seen{projection.toDisplay(world.centre, false), projection.toDisplay(world.u),
                  projection.toDisplay(world.v), world.start, world.end};
    seen.centre.z = seen.u.z = seen.v.z = 0;
    return seen;
}

bool takesArcs(ZrViewport& viewport)
{
    // asSeen leaves perspective out, so its result fits the picture only when that is off;
    // clipping in depth could take away a part of the arc.
    constexpr short depth = ViewMode::Perspective | ViewMode::FrontClipping | ViewMode::BackClipping;
    return isTakenWhole() && viewport.regenMarks().type <= RegenMarks::Vectors &&
           !(viewport.settings().view.mode & depth);
}
} // namespace

// False: it takes pieces, because something cuts it, bends it or lies along it.
bool ZrGiContextImp::drawNatively(ZrViewport& viewport, const ConicArc& arc, bool isFilled)
{
    if (linetypeInUse() || std::abs(m->traits.thickness()) > thinnest || isBoundaryClipping() ||
        !takesArcs(viewport) || (isFilled && !arc.isWhole()))
        return false;
    const ConicArc world = toWorld(arc);
    ConicArc seen = asSeen(world, viewport);
    const ViewScale& scale = viewport.scale();
    const auto [low, high] = seen.box();
    if (!scale.sheet.contains({low.x, low.y, high.x, high.y}) ||
        !scale.hasUnitsUpTo(seen.centre, seen.radius()))
        return false;
    seen = seen.alongAxes();
    if (seen.u.x * seen.v.y < seen.u.y * seen.v.x) { // seen from below it runs the other way
        // With v reversed, the point at angle t is found at -t: an arc from 0 to 1 becomes one
        // from -1 to 0 and still runs upwards. The pair holds copies, so neither end is
        // overwritten before it is read.
        seen.v = -seen.v;
        std::tie(seen.start, seen.end) = std::pair(-seen.end, -seen.start);
    }
    const auto units = [&](const ZrGeVector3d& v) {
        return static_cast<int>(v.length() * scale.unitsPerDisplay);
    };
    // Seen nearly from its edge, the ellipse has no height left in whole device units.
    if (units(seen.v) < 1)
        return false;
    const Primitive primitive(*this);
    const auto [least, most] = world.box();
    // Comes before the test of visibility, so an arc out of sight still counts for the extents.
    // That test gives true, because false would send the arc on to be drawn in pieces.
    growObjectExtents(least, most);
    if (!m->output.isSeenIn(viewport))
        return true;
    const ZrPoint<int> centre = scale.logical(seen.centre.x, seen.centre.y);
    rfvtakeArc(centre.x, centre.y, units(seen.u), units(seen.v), seen.start, seen.end,
               std::atan2(seen.u.y, seen.u.x), isFilled, viewport);
    return true;
}

namespace
{
void addPoints(const ConicArc& arc, double from, double to, int pieces, std::vector<ZrGePoint3d>& points)
{
    points.clear();
    // The last point is taken at the end itself, not worked out from a fraction, so rounding can't
    // shift it. 8 pieces give 9 points.
    for (int i = 0; i <= pieces; ++i)
        points.push_back(arc.at(i < pieces ? from + (to - from) * i / pieces : to));
}
} // namespace

bool ZrGiContextImp::fillConic(const ConicArc& arc, ZrGiArcType type)
{
    const double allowed = deviation(kDeviationOfCircles, arc.centre);
    addPoints(arc, arc.start, arc.end, piecesOfArc(arc.sweep(), arc.radius(), allowed), m->points);
    // A whole turn of 32 pieces has 33 points, the last on top of the first, and polygon closes by
    // itself. A quarter of 8 pieces has 9, and as a sector gets the centre for a tenth.
    if (arc.isWhole())
        m->points.pop_back();
    else if (type == kArcSector)
        m->points.push_back(arc.centre);
    return polygon(static_cast<unsigned>(m->points.size()), m->points.data());
}

// Of a very large one only what lies on the viewport's sheet; its pattern goes on over the rest.
bool ZrGiContextImp::drawPieces(ZrViewport& viewport, const ConicArc& arc, const ZrGeVector3d& normal)
{
    constexpr int mostWithThickness = 100;
    const bool hasThickness = std::abs(m->traits.thickness()) > thinnest;
    const double allowed = deviation(kDeviationOfCircles, arc.centre), radius = arc.radius();
    const double needed = arc.sweep() / fullTurn * piecesOfTurn(radius, allowed);
    std::vector<std::pair<double, double>> parts{{arc.start, arc.end}};
    const ConicArc world = toWorld(arc), seen = asSeen(world, viewport);
    // The limit on pieces would make the whole arc too coarse; cut to the sheet, each part has
    // that limit to itself.
    const bool isHuge = needed > mostArcPieces && !hasThickness && takesArcs(viewport);
    if (isHuge) {
        parts = seen.partsIn(viewport.scale().sheet);
        // polyline gets only the parts, but the extents need the whole arc.
        if (!isBoundaryClipping())
            growObjectExtents(world.box().first, world.box().second);
    }

    std::optional<ZrLineTypeEngine> pattern;
    // Declared after pattern and so destroyed before it: m->pattern is put back while the engine
    // still exists.
    const ZrScopeGuard putBack([&, before = m->pattern] { m->pattern = before; });
    const auto fit = arc.isWhole() ? ZrLineTypeHandler::Fit::Whole : ZrLineTypeHandler::Fit::Ends;
    if (ZrDbStub* const linetype = linetypeInUse())
        m->pattern = &pattern.emplace(linetype, m->traits.lineTypeScale(), fit);
    const auto length = [&](double from, double to) {
        // Reads pattern without a test, so it may be called only when there is a linetype.
        return (pattern->isSeenLength() ? seen : world).length(from, to);
    };
    if (pattern && isHuge)
        pattern->lengthen(length(arc.start, arc.end));
    double place = arc.start;
    for (const auto& [from, to] : parts) {
        const int most = hasThickness ? mostWithThickness : mostArcPieces;
        addPoints(arc, from, to, piecesOfArc(to - from, radius, allowed, most), m->points);
        const auto count = static_cast<unsigned>(m->points.size());
        // Cosine and sine of a whole turn needn't give the first point again to the last digit;
        // the copy closes the outline exactly. A single part that is shorter than the arc stays
        // open.
        if (arc.isWhole() && parts.size() == 1 && to - from == arc.sweep())
            m->points.back() = m->points.front();
        // With parts from 1 to 2 and from 3 to 4 of an arc that starts at 0, this skips the
        // lengths from 0 to 1 and from 2 to 3, so the dashes fall where they would on the whole
        // arc.
        if (pattern && isHuge)
            pattern->ltskip(length(place, from));
        else if (pattern)
            measure(*pattern, count, m->points.data(), false);
        if (polyline(count, m->points.data(), &normal, false, -1))
            return true;
        place = to;
    }
    return regenAbort();
}

bool ZrGiContextImp::isFilling() const
{
    // AlwaysFills overrules fillmode, and without a drawing filling is on; neither matters unless
    // the fill type is kFilled.
    const bool isWanted =
        !activeHeader() || activeHeader()->fillmode() || m->traits.drawFlags() & ZrGiDrawFlag::AlwaysFills;
    return m->traits.fillType() == kFilled && isWanted;
}

bool ZrGiContextImp::polygon(unsigned count, const ZrGePoint3d* points)
{
    constexpr unsigned fewest = 3;
    // Fewer than three points enclose nothing and leave nothing drawn, not even an outline.
    if (count < fewest || regenAbort())
        return regenAbort();
    if (m->traits.fillType() != kFilled)
        return polyline(count, points, nullptr, true, -1);
    if (!isFilling()) {
        const WholeLines whole(*this);
        return polyline(count, points, nullptr, true, -1);
    }
    const Primitive primitive(*this);
    const ZrGeMatrix3d toWorld = toMatrix(mp);
    // A copy, because the points are the caller's, and from fillConic they are m->points itself.
    std::vector<ZrGePoint3d> world(points, points + count);
    for (ZrGePoint3d& point : world)
        point = toWorld * point;
    if (const auto* const gradient = ZrGiGradientFill::cast(m->traits.fill()); gradient && showsPictures())
        takeGradient(*gradient, toWorld, world);
    else
        fillPolygon(world);
    return regenAbort();
}

bool ZrGiContextImp::curve(const ZrGeCurve3d& curve)
{
    if (regenAbort())
        return true;
    // There are no finite samples of a curve without end; false lets the caller go on with the
    // next thing.
    if (!curve.interval().isBounded())
        return false;
    // The allowance at the start point serves for the whole curve, even in perspective, where it
    // changes with depth.
    const auto points = zr::samplesOf(curve, deviation(kDeviationOfCurves, curve.startPoint()));
    if (points.isEmpty())
        return false;
    const auto count = static_cast<unsigned>(points.length());
    const bool isRound = curve.isClosed() && (dynamic_cast<const ZrGeCircArc3d*>(&curve) ||
                                              dynamic_cast<const ZrGeEllipArc3d*>(&curve));
    std::optional<ZrLineTypeEngine> pattern; // as circles have it: without longer dashes where they begin
    const ZrScopeGuard putBack([&, before = m->pattern] { m->pattern = before; });
    // For other curves m->pattern stays as it was, and polyline goes by that.
    if (ZrDbStub* const linetype = isRound ? linetypeInUse() : nullptr) {
        m->pattern = &pattern.emplace(linetype, m->traits.lineTypeScale(), ZrLineTypeHandler::Fit::Whole);
        // Fitting the dashes to a whole turn takes its full length, so all points are measured
        // before any is drawn.
        measure(*pattern, count, points.begin(), false);
    }
    return polyline(count, points.begin(), nullptr, false, -1);
}
