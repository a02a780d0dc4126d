// Curves and filled polygons, made of straight pieces that are short enough for the view.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "application/current_drawing.h"
#include "base/ZrScopeGuard.h"
#include "database/ZrDbHeader.h"
#include "drawcontext/private/arc_pieces.h"
#include "drawcontext/private/Primitive.h"
#include "layouts/plot_queries.h"
#include "regeneration/linetypes.h"
#include "regeneration/polygon_output.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr double fullTurn = 2 * std::numbers::pi;
constexpr int fewestPieces = 8, mostPieces = 20000; // of a full turn
} // namespace

// A chord strays from its arc by radius * (1 - cos(step / 2)), and this solves for the step.
// Radius 100 and deviation 0.5 give a step of about 0.2, so 32 pieces for a full turn and 8 for a
// quarter. The radius must be above zero.
int piecesOfArc(double sweep, double radius, double deviation)
{
    // The lower bound keeps the step above zero. A deviation as large as the radius gives a share
    // of 1 and 2 pieces, which the next clamp raises to 8.
    const double share = std::clamp(deviation / radius, 1e-12, 1.0);
    const double step = 2 * std::acos(1 - share);
    const double turn = std::clamp(std::ceil(fullTurn / step), double{fewestPieces}, double{mostPieces});
    return std::max(1, static_cast<int>(std::ceil(std::abs(sweep) / fullTurn * turn)));
}

// Starts from half a pixel and converts it to the units of the curve, step by step. The order
// counts: the floor for the screen comes after the zoom percent, and the isoline division after
// the floor.
double ZrGiContextImp::deviation(ZrGiDeviationType type, const ZrGePoint3d& at) const
{
    constexpr double smallest = 1e-200;
    const ZrViewport* const viewport = GetCurVP();
    // Without a view to measure by, so small a value leads piecesOfArc() to its upper limit for
    // ordinary radii.
    if (!viewport)
        return smallest;
    const ViewScale& scale = viewport->scale();
    const ZrGeMatrix3d toWorld = toMatrix(mp);
    double allowed = 0.5 * scale.displayPerPixel;
    const double size = toWorld.scale();
    // A transform that flattens everything to nothing has no size to divide by.
    if (size > smallest)
        allowed /= size;
    if (const ViewProjection& projection = viewport->projection(); projection.isPerspective()) {
        const ZrGePoint3d world = toWorld * at;
        // Measures how long one unit to the side looks at this depth. If it appears as 0.25, the
        // curve may stray four times as far.
        const ZrGePoint3d beside = world + projection.toWorld(ZrGeVector3d::kXAxis);
        const double seen = projection.toDisplay(beside).x - projection.toDisplay(world).x;
        if (seen > 0)
            allowed /= seen;
    }
    const double percent = viewport->settings().circleZoomPercent;
    // A percent of 200 halves the allowed deviation, and 50 doubles it.
    if (type != kDeviationExact && percent > 0)
        allowed *= 100 / percent;
    if (!inPlot() && !inPlotPreview())
        allowed = std::max(allowed, 1 / scale.unitsPerDisplay);
    if (type == kDeviationOfIsolines && activeHeader())
        allowed /= activeHeader()->facetres();
    return allowed;
}

bool ZrGiContextImp::circle(const ZrGePoint3d& centre, double radius, const ZrGeVector3d& normal)
{
    return arc(centre, radius, normal, normal.perpVector(), fullTurn, kArcAlone);
}

// A zero normal falls back to the Z axis and a zero start to some direction across the normal. The
// second axis is up x start, so a positive sweep runs counterclockwise seen from the tip of the
// normal.
bool ZrGiContextImp::arc(const ZrGePoint3d& centre, double radius, const ZrGeVector3d& normal,
                         const ZrGeVector3d& start, double sweep, ZrGiArcType type)
{
    const ZrGeVector3d up = normal.isZeroLength() ? ZrGeVector3d::kZAxis : normal.normal();
    const ZrGeVector3d x = start.isZeroLength() ? up.perpVector() : start.normal();
    return drawConic(centre, x * radius, up.crossProduct(x) * radius, up, 0, sweep, type);
}

// Start and end are parameters of the ellipse, not measured directions: with radii 2 and 1, a
// parameter of 45 degrees gives the point (1.41, 0.71), which lies at about 27 degrees.
bool ZrGiContextImp::ellipticalArc(const ZrGePoint3d& centre, const ZrGeVector3d& normal, double majorRadius,
                                   double minorRadius, double start, double end, double tilt,
                                   ZrGiArcType type)
{
    const ZrGeVector3d up = normal.isZeroLength() ? ZrGeVector3d::kZAxis : normal.normal();
    const ZrGeVector3d x = up.perpVector(), y = up.crossProduct(x);
    const ZrGeVector3d major = x * std::cos(tilt) + y * std::sin(tilt);
    return drawConic(centre, major * majorRadius, up.crossProduct(major) * minorRadius, up, start,
                     end - start, type);
}

bool ZrGiContextImp::drawConic(const ZrGePoint3d& centre, const ZrGeVector3d& major,
                               const ZrGeVector3d& minor, const ZrGeVector3d& normal, double start,
                               double sweep, ZrGiArcType type)
{
    const double radius = std::max(major.length(), minor.length());
    // Written as a negation so that a radius that is not a number is turned away too. The result
    // tells whether to stop drawing, so a curve that is skipped doesn't end the regeneration.
    if (!(radius > 0) || !std::isfinite(radius) || !std::isfinite(sweep) || regenAbort())
        return regenAbort();
    const int pieces = piecesOfArc(sweep, radius, deviation(kDeviationOfCircles, centre));
    std::vector<ZrGePoint3d>& points = m->points;
    points.clear();
    // One point more than there are pieces: 8 pieces need 9 points.
    for (int i = 0; i <= pieces; ++i) {
        const double angle = start + sweep * i / pieces;
        points.push_back(centre + major * std::cos(angle) + minor * std::sin(angle));
    }
    const bool isWhole = std::abs(sweep) >= fullTurn;
    // Rounding leaves the sine and cosine of a full turn slightly off, so the last point is copied
    // to close the ring exactly.
    if (isWhole)
        points.back() = points.front();
    else if (type == kArcSector)
        points.push_back(centre);
    const auto count = static_cast<unsigned>(points.size());
    // Filled before the outline is drawn, so the outline comes on top.
    if (type != kArcAlone && m->traits.fillType() == kFilled)
        polygon(count, points.data());
    std::optional<PatternedLine> pattern;
    // Declared after the pattern and thus run before it is destroyed, so m->pattern never points
    // to a dead object.
    const ZrScopeGuard putBack([&, before = m->pattern] { m->pattern = before; });
    if (ZrDbStub* const linetype = m->traits.look().linetype; linetype && isWhole) {
        pattern.emplace(linetype, m->traits.lineTypeScale(), DashWalk::Fit::Whole);
        measure(*pattern, count, points.data(), false);
        m->pattern = &*pattern;
    }
    // A whole ring already ends where it began, so only chords and sectors ask for a closing line.
    return polyline(count, points.data(), &normal, type != kArcAlone && !isWhole, -1);
}

bool ZrGiContextImp::polygon(unsigned count, const ZrGePoint3d* points)
{
    constexpr unsigned fewest = 3;
    if (count < fewest || regenAbort())
        return regenAbort();
    if (m->traits.fillType() != kFilled)
        return polyline(count, points, nullptr, true, -1);
    const Primitive primitive(*this);
    const ZrGeMatrix3d toWorld = toMatrix(mp);
    // Transforms a copy: drawConic() passes its own buffer and still draws the outline from it
    // afterwards.
    std::vector<ZrGePoint3d> world(points, points + count);
    for (ZrGePoint3d& point : world)
        point = toWorld * point;
    fillPolygon(world);
    return regenAbort();
}
