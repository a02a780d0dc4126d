/*
 * Notes the view in which a plot window was picked and gives it back when that page is plotted. A
 * page with a named view takes the camera from it; a window takes the noted view if this shows it
 * differently from the current viewport, yet from the same direction. Otherwise the settings stay
 * as they are. Views are noted and compared while tile mode is on.
 */
#include "layouts/plotted_view.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "application/shown_space.h"
#include "database/open_objects.h"
#include "database/plot_window_view.h"
#include "database/symbol_search.h"
#include "database/ZrDbPlotSettings.h"
#include "database/ZrDbViewportTableRecord.h"
#include "viewports/stored_view.h"
#include "viewports/view_state.h"
#include "viewports/viewport_settings.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

using Settings = ZrDbPlotSettings;
using zr::PlotWindowView;

static bool isPerspective(int mode)
{
    return mode & ViewMode::Perspective;
}

void keepViewOfWindow(Settings& page)
{
    const ZrViewport* const viewport = page.modelType() && isTileModeOn() ? GetCurVP() : nullptr;
    // An empty note replaces the one that a former window may have left.
    if (!viewport)
        return zr::noteViewOfPlotWindow(page, {});
    const pview& view = viewport->settings().view;
    PlotWindowView kept;
    kept.direction = view.direction;
    kept.target = view.target;
    kept.twist = view.twist;
    kept.mode = view.mode & ~ViewMode::UcsFollow;
    // use() reads the distance for perspective views only, so the 0 never reaches the lens.
    kept.eyeDistance = isPerspective(view.mode) ? eyeDistance(view, viewport->settings().aspectRatio) : 0;
    kept.frontClip = view.frontClip;
    kept.backClip = view.backClip;
    zr::noteViewOfPlotWindow(page, kept);
}

static void use(const PlotWindowView& kept, ViewportSettings& viewport)
{
    pview& view = viewport.view;
    view.direction = kept.direction;
    view.target = kept.target;
    view.twist = kept.twist;
    view.mode = static_cast<short>(kept.mode | (view.mode & ViewMode::UcsFollow));
    view.frontClip = kept.frontClip;
    view.backClip = kept.backClip;
    // Last, as eyeDistance reads the view set above. The lens changes in proportion: at 50 and a
    // distance of 200, a kept distance of 300 gives 75.
    if (isPerspective(kept.mode))
        view.lensLength *= kept.eyeDistance / eyeDistance(view, viewport.aspectRatio);
}

// Around that place; the target of a view may move towards the eye, and nobody sees it.
static bool isSeenAlike(const ViewProjection& one, const ViewProjection& other, const ZrGePoint3d& place,
                        double size)
{
    // Relative to the window: for a size of 200, points may lie 0.0002 apart.
    constexpr double unseen = 1e-6;
    // The place and one step along each axis: four points that don't share a plane settle a
    // parallel projection, so a match here holds for the rest.
    const ZrGeVector3d ways[] = {{}, ZrGeVector3d::kXAxis, ZrGeVector3d::kYAxis, ZrGeVector3d::kZAxis};
    return std::ranges::all_of(ways, [&](const ZrGeVector3d& way) {
        const ZrGePoint3d point = place + way * size, a = one.toDisplay(point), b = other.toDisplay(point);
        return std::hypot(a.x - b.x, a.y - b.y) <= unseen * size;
    });
}

// None: the present one shows it as well.
static std::optional<PlotWindowView> otherViewOfWindow(const Settings& page)
{
    const ZrViewport* const viewport = isTileModeOn() ? GetCurVP() : nullptr;
    const bool hasWindow = page.modelType() && page.plotType() == Settings::kWindow;
    const auto kept = viewport && hasWindow ? zr::viewOfPlotWindow(page) : std::nullopt;
    if (!kept)
        return {};
    ViewportSettings then = viewport->settings();
    use(*kept, then);
    const ViewProjection projection(then.view, then.aspectRatio);
    double x0 = 0, y0 = 0, x1 = 0, y1 = 0;
    page.getPlotWindowArea(x0, y0, x1, y1);
    // The corners belong to the kept view, so its own projection takes the centre back to the
    // world. Corners 0,0 and 200,100 give the centre 100,50 and the size 200.
    const ZrGePoint3d centre((x0 + x1) / 2, (y0 + y1) / 2, 0);
    const bool isAlike =
        isSeenAlike(projection, viewport->projection(), projection.toWorld(projection.unprojected(centre)),
                    std::max(std::abs(x1 - x0), std::abs(y1 - y0)));
    return isAlike ? std::nullopt : kept;
}

static bool isTurnedOnly(const PlotWindowView& kept)
{
    // There is a viewport: usePlottedView asks only after otherViewOfWindow has found one.
    const pview& now = GetCurVP()->settings().view;
    return isPerspective(kept.mode) == isPerspective(now.mode) &&
           kept.direction.isCodirectionalTo(now.direction);
}

void usePlottedView(const Settings& page, ViewportSettings& viewport)
{
    // Stays null unless the page plots a named view that is found; then nothing opens, and the
    // window is tried.
    ZrDbObjectId named;
    if (page.plotType() == Settings::kView)
        SymUtil::getSymbolId(SymUtil::kView, page.getPlotViewName(), named, curDwg);
    if (const ZrDbObjectPointer<ZrDbViewTableRecord> view(named); view)
        readCamera(*view, viewport.view);
    else if (const auto kept = otherViewOfWindow(page); kept && isTurnedOnly(*kept))
        use(*kept, viewport);
}

ViewProjection plottedProjection(const Settings& page)
{
    // A copy, so the viewport on the screen isn't turned. There must be a current one.
    ViewportSettings viewport = GetCurVP()->settings();
    usePlottedView(page, viewport);
    return {viewport.view, viewport.aspectRatio};
}
