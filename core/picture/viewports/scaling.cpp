// The sheet of whole numbers on which a viewport's picture is kept.
#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "database/ZrDbHeader.h"
#include "display/ZrDisplay.h"
#include "geometry/corners.h"
#include "viewports/private/viewport_state.h"

namespace
{
// Nearer to each other than this part of their coordinates two places can't be told apart.
constexpr double kFineness = 8.9e-15;
// Keeps the step above zero for a view centred on the origin, so that 1 / finest below stays
// finite.
constexpr double kLeastHeight = 1e-50;
// Room round the drawing's extents, so that it can grow and be panned.
constexpr double kRoomRoundExtents = 5;

// The smallest distance that still counts at this place, taken from the larger coordinate: a
// centre of (1000000, 0) gives 8.9e-9.
double finestStep(const ZrGePoint2d& centre)
{
    return std::max(std::max(std::abs(centre.x), std::abs(centre.y)) * kFineness, kLeastHeight);
}

// What the drawing covers in the view; empty when nobody knows.
DisplayRect extentsIn(const ZrViewport& viewport)
{
    const ZrDbHeader* const header = activeHeader();
    if (!header)
        return {};
    const bool isSheet = viewport.isPaperspace();
    const ZrGePoint3d low = isSheet ? header->pextmin() : header->extmin(),
                      high = isSheet ? header->pextmax() : header->extmax();
    // Low above high is how a drawing with nothing in it states its extents.
    if (low.x > high.x)
        return {};
    // Starts inside out, so that the first corner united with it becomes the whole box. All the
    // corners are needed, since a turned view may have its outermost point at any of them.
    DisplayRect box{INFINITY, INFINITY, -INFINITY, -INFINITY};
    for (const ZrGePoint3d& corner : zr::cornersOf(low, high)) {
        const ZrGePoint3d seen = viewport.projection().toDisplay(corner);
        box = box.united({seen.x, seen.y, seen.x, seen.y});
    }
    return box;
}

// As much round the view as it takes in at its finest units, but no more than the drawing needs: the finer
// the units, the farther one can zoom in without drawing anew.
DisplayRect usualSheet(const DisplayRect& window, double times, const DisplayRect& extents)
{
    const DisplayRect wide =
        DisplayRect::around(window.centre(), window.width() * times, window.height() * times);
    // Only extents without width and height count as unknown; a single level line still has a
    // width and goes on.
    if (extents.width() <= 0 && extents.height() <= 0)
        return wide;
    const DisplayRect all = extents.united(window);
    const double aspect = window.width() / window.height();
    // The height must hold the drawing's width too. With a window of 20 by 10 and 100 by 30 to
    // cover, it is max(50, 30) * 5 = 250, and the sheet becomes 500 by 250 unless the wide one is
    // lower.
    const double height = std::max(all.width() / aspect, all.height()) * kRoomRoundExtents;
    return wide.height() < height ? wide : DisplayRect::around(all.centre(), aspect * height, height);
}
} // namespace

// Settles the sheet first, then the units on it, then what RecomputeVP derives from both. The
// result -1 says that the view's height had to be raised; the scaling is complete even so.
int ZrViewport::RecalculateScaling(int flags)
{
    pview& view = m->settings.view;
    const double finest = finestStep(view.centre);
    const bool isTooSmall = !(view.height / pixelHeight() >= finest); // also for what is no number
    if (isTooSmall)
        view.height = finest * pixelHeight();

    const DisplayRect window = m->window();
    ViewScale& scale = m->scale;
    // How many times the window fits on the sheet with one unit left to a pixel.
    const double mostTimes = ViewScale::largestUnit / std::max(pixelWidth(), pixelHeight());
    // The first case that fits wins: Widest goes before KeepSheet, and without Sheet the window
    // alone is covered. The square root shares the range between panning and zooming: where
    // mostTimes is 1000000, the sheet is 1000 windows wide and leaves about 1000 units to a pixel.
    if (!(flags & ScalingFlag::Sheet) || flags & ScalingFlag::LikeView)
        scale.sheet = window;
    else if (flags & ScalingFlag::Widest)
        scale.sheet =
            DisplayRect::around(view.centre, window.width() * mostTimes, window.height() * mostTimes);
    else if (!(flags & ScalingFlag::KeepSheet))
        scale.sheet = usualSheet(window, flags & ScalingFlag::Everything ? mostTimes : std::sqrt(mostTimes),
                                 extentsIn(*this));

    const double size = std::max(scale.sheet.width(), scale.sheet.height());
    const double units =
        flags & ScalingFlag::Sheet ? ViewScale::largestUnit : std::max(pixelWidth(), pixelHeight());
    // Units finer than the finest step would only number places that the coordinates can't tell
    // apart.
    scale.unitsPerDisplay = std::min(units / size, 1 / finest);
    const double edge = std::max(view.height * kFineness, finest / 10);
    scale.margin = {scale.sheet.xMin - edge, scale.sheet.yMin - edge, scale.sheet.xMax + edge,
                    scale.sheet.yMax + edge};
    m->settings.virtualScreenMin = {scale.sheet.xMin, scale.sheet.yMin};
    m->settings.virtualScreenMax = {scale.sheet.xMax, scale.sheet.yMax};
    // Needs the new unitsPerDisplay, so it can't go any earlier.
    RecomputeVP();
    if (m->display && !(flags & ScalingFlag::Quiet))
        m->display->winUpdate(*this);
    return isTooSmall ? -1 : 0;
}

// Whether the sheet holds all that the drawing has in this area. Where area and extents don't
// meet, the shared box has a negative side and nothing can be lacking.
bool ZrViewport::hasLinesIn(const DisplayRect& area) const
{
    const DisplayRect covered = area.sharedWith(extentsIn(*this));
    return covered.width() < 0 || covered.height() < 0 || m->scale.sheet.contains(covered);
}

// The sheet still serves while it covers the window and gives each pixel at least one unit. A
// window 10 high at 50 units has 500 of them, too few for 800 pixels.
bool ZrViewport::ViewOK() const
{
    const DisplayRect window = m->window();
    return m->scale.sheet.contains(window) && window.height() * m->scale.unitsPerDisplay >= pixelHeight();
}

void ZrViewport::RecomputeVP()
{
    constexpr double tolerance = 3; // pixels
    constexpr double finestSteps = 0.05;
    ViewScale& scale = m->scale;
    scale.window = m->window();
    scale.displayPerPixel = scale.window.height() / pixelHeight();
    const double unit = 1 / scale.unitsPerDisplay;
    const double percent = m->settings.circleZoomPercent;
    // At 100 percent a step is one pixel, at 200 half a pixel. No step may be finer than a unit,
    // hence the maximum in the lines below.
    const double step = percent > 0 ? 100 / percent * scale.displayPerPixel : scale.displayPerPixel;
    scale.tessellationRatio = std::sqrt(std::max(unit, step) / unit);
    scale.curveFactor = 1 / std::max(unit, step);
    scale.pixelTolerance =
        tolerance * (percent > 0
                         ? std::max(std::max(100 / percent, finestSteps) * scale.displayPerPixel, unit)
                         : scale.displayPerPixel);
    syncGsView();
}

void ZrViewport::InitializeScaling()
{
    constexpr double usualWidth = 12, usualHeight = 9;
    const ZrDbHeader* const header = activeHeader();
    const ZrGePoint2d from = header ? header->limmin() : ZrGePoint2d();
    const ZrGePoint2d to = header ? header->limmax() : ZrGePoint2d(usualWidth, usualHeight);
    const double aspect = m->settings.aspectRatio;
    pview& view = m->settings.view;
    // Takes in the limits both ways, and the centre is set so that their lower left corner is the
    // window's. Limits of 12 by 9 at an aspect of 2 give a height of 9 and a centre of (9, 4.5).
    view.height = std::max((to.x - from.x) / aspect, to.y - from.y);
    view.centre = {from.x + aspect * view.height / 2, from.y + view.height / 2};
    RecalculateScaling();
}
