#include "regeneration/new_views.h"

#include <algorithm>
#include <utility>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "display/ZrDisplay.h"
#include "regeneration/extents.h"
#include "regeneration/message_names.h"
#include "regeneration/plot_queries.h"
#include "regeneration/regenerate.h"
#include "regeneration/sized_by_view.h"
#include "regeneration/unseen_views.h"
#include "spaceviews/SpaceModel.h"
#include "viewports/generation_list.h"
#include "viewports/layout_viewports.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

// Faces are filled, and a background is painted, for one view; beyond it there are none. While a command
// waits, only who looks at a flat drawing makes do with them as they are.
static bool needsNewFaces(ZrViewport& viewport)
{
    const RegenMarks& marks = viewport.regenMarks();
    return (marks.faces || marks.background) && (!transparentRegen() || VsUtil::showsBodies(&viewport));
}

bool isDrawnForOtherView(const ZrViewport& viewport)
{
    constexpr double nearer = 4; // bends of half a pixel are seen then
    const RegenMarks& marks = viewport.regenMarks();
    const double height = viewport.settings().view.height;
    return (marks.dashesFor != 0 && marks.dashesFor != height) ||
           viewport.scale().displayPerPixel * nearer < marks.coarseFor ||
           !marks.dashedIn.contains(viewport.scale().window);
}

bool rdrwble(const pview& before)
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport || !viewport->ViewOK())
        return false;
    return viewport->isCoveredByView() ||
           (!viewport->regenMarks().isIncomplete && !needsNewFaces(*viewport) &&
            isSeenAlike(viewport->settings().view, before));
}

static bool isAllOnSheet(ZrViewport& viewport, const pview& before)
{
    s_wnd drawn;
    return viewport.display() && !viewport.isPaperspace() && !viewport.regenMarks().isIncomplete &&
           !needsNewFaces(viewport) && !drawsForPlotter && isSeenAlike(viewport.settings().view, before) &&
           windowOfAll(drawn, 0, viewport) &&
           viewport.scale().sheet.contains(
               DisplayRect::around({drawn.centre.x, drawn.centre.y}, drawn.width, drawn.height));
}

// From farther away the whole picture is there already, if all of the drawing lay on the sheet: it only gets
// smaller.
static bool shrinkPicture(ZrViewport& viewport, const pview& before)
{
    if (viewport.regenMarks().hasCutLines || !isAllOnSheet(viewport, before))
        return false;
    ZrDisplay* const display = viewport.display();
    const ViewScale old = viewport.scale();
    viewport.RecalculateScaling(ScalingFlag::Sheet | ScalingFlag::Quiet);
    const ViewScale& now = viewport.scale();
    const double factor = now.unitsPerDisplay / old.unitsPerDisplay;
    if (factor > 1 || !display->ScaleOffset(viewport.index(), factor, factor,
                                            (old.sheet.xMin - now.sheet.xMin) * now.unitsPerDisplay,
                                            (old.sheet.yMin - now.sheet.yMin) * now.unitsPerDisplay))
        return false;
    display->winUpdate(viewport);
    return true;
}

// How long its dashes are and where its lines end decides whether it serves.
static void drawIfItMayServe(ZrViewport& viewport, const pview& before)
{
    const bool mayShrink = viewport.settings().view.height >= before.height && isAllOnSheet(viewport, before);
    if (!viewport.regenMarks().isUnseen || !(rdrwble(before) || mayShrink))
        return;
    const pview now = std::exchange(viewport.settings().view, before);
    viewport.EstablishViewTransform();
    drawUnseenViews();
    viewport.settings().view = now;
    viewport.EstablishViewTransform();
}

bool estnewview(const pview* before, bool checksTransparency)
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport || !before)
        return false;
    drawIfItMayServe(*viewport, *before);
    const bool serves = rdrwble(*before) || shrinkPicture(*viewport, *before);
    // Who turns a building while he measures it wants to see its other side.
    const bool mustServe = checksTransparency && !VsUtil::showsBodies(viewport);
    if (!serves && mustServe && !noTransparentRegen())
        return false;
    if (!serves) {
        const OnlyViewChanges model;
        regenerate(What::Viewport);
    }
    if (ZrDisplay* const display = serves ? viewport->display() : nullptr)
        display->winPort(true);
    RegenMarks& marks = viewport->regenMarks();
    if (serves && (marks.faces || marks.background || isDrawnForOtherView(*viewport)))
        marks.needsRefresh = true;
    resizeWithView(*viewport);
    if (viewport->isPaperspace()) { // its viewports move with the sheet
        placeViewports();
        if (!transparentRegen())
            doDelayedRegens();
        else if (muttering() && std::ranges::any_of(allViewports(), [](ZrViewport* each) {
                     return each->regenMarks().needsRefresh;
                 }))
            sayLine(Message::ViewportsPutOff);
    }
    return true;
}
