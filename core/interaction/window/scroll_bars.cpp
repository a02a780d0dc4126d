/*
 * Works out scroll bars from the window that is seen and the extents of the drawing, and turns
 * steps of a bar back into a pan. scrollBars measures both in display units, and barOf converts
 * them to whole steps. scrollView asks for the bars anew on each call, so that its steps have the
 * size that holds for the present view.
 */
#include "window/scroll_bars.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "regeneration/extents.h"
#include "settings/preference_block.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"
#include "window/locked_viewport.h"
#include "window/wheel_zoom.h"
#include "window/ZrApViewImp.h"

// From `seen` in `all`: the user can go back to either end, and to the other end of the drawing.
static ScrollBar barOf(double allFrom, double allTo, double from, double to, double pixel)
{
    // Limits a bar to about a million steps: a range of 5 million pixels gives 5 pixels to a step.
    // With a range of 0 to 1000, 200 to 600 seen and 0.5 units to a pixel, position is 400, page
    // 800 and last 1200.
    constexpr double most = 1e6;
    ScrollBar bar;
    bar.pixelsPerStep = std::max(1., (allTo - allFrom) / pixel / most);
    const auto steps = [&](double way) {
        return static_cast<int>(std::lround(way / pixel / bar.pixelsPerStep));
    };
    bar.position = steps(from - allFrom);
    bar.page = steps(to - from);
    // Counted from the position, so that a view at the far end has last equal to position in spite
    // of rounding.
    bar.last = bar.position + steps(allTo - to);
    return bar;
}

bool hasScrollbars(const ZrApViewImp& view)
{
    // A choice made for this view goes before the preference.
    return view.scrolling().hasBars.value_or(prefs().Scrollbars);
}

std::optional<ScrollBars> scrollBars()
{
    const ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    const ZrViewport* const viewport = !view || !hasScrollbars(*view) ? nullptr
                                       : activeViewportIsLocked()     ? swinddata
                                                                      : GetCurVP();
    s_wnd drawn;
    if (!viewport || !windowOfAll(drawn, 0, *viewport))
        return {};
    const ViewScale& scale = viewport->scale();
    const DisplayRect& seen = scale.window;
    const DisplayRect drawing = DisplayRect::around(drawn.centre, drawn.width, drawn.height);
    const double pixel = scale.displayPerPixel;
    // The range also takes in what is seen, as the view may lie outside the drawing. Heights
    // change sign because bars count downwards: with a drawing from 0 to 100 and 40 to 60 seen,
    // the bar runs from -100 to 0 and the view begins at -60.
    return ScrollBars{barOf(std::min(drawing.xMin, seen.xMin), std::max(drawing.xMax, seen.xMax), seen.xMin,
                            seen.xMax, pixel),
                      barOf(-std::max(drawing.yMax, seen.yMax), -std::min(drawing.yMin, seen.yMin),
                            -seen.yMax, -seen.yMin, pixel)};
}

void scrollView(ZrApViewImp& view, int right, int down)
{
    const std::optional<ScrollBars> bars = scrollBars();
    if (!bars || !view.scrolling().isEnabled)
        return;
    const auto pixels = [](int steps, const ScrollBar& bar) {
        return static_cast<int>(std::lround(steps * bar.pixelsPerStep));
    };
    panByPixels(view, pixels(right, bars->across), pixels(down, bars->down));
}
