/*
 * Acts on named views through the current viewport and the current drawing: it restores a view,
 * turns the viewport to a side, copies the viewport into a record and stores layer visibility
 * beside a view. A view refers to its layer state by name, so saving a state drops the former one
 * first. To edit bounds, the viewport is zoomed out, the user picks windows, the last one goes
 * into the record, and the viewport returns to where it was.
 */
#include "views/view_manager.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/say.h"
#include "application/shown_space.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerStateManager.h"
#include "database/ZrDbViewportTableRecord.h"
#include "layouts/kept_pictures.h"
#include "questions/questions.h"
#include "requests/request_bits.h"
#include "viewports/viewport_names.h"
#include "viewports/ZrViewport.h"
#include "views/message_names.h"
#include "views/view_directions.h"
#include "window/locked_viewport.h"
#include "window/message_names.h"
#include "window/view_change.h"
#include "window/viewport_services.h"

bool ZrViewMgrDlg::restoreView(const wchar_t* name)
{
    ZrDbObjectId id;
    SymUtil::getSymbolId(SymUtil::kView, name, id, curDwg);
    // The comma drops the result of the capture: a view whose picture fails still counts as
    // restored.
    return !id.isNull() && zredRestoreCurrentView(id) == Zorv::eOk &&
           (zredCaptureThumbnailForOneView(curDwg, name, true), true);
}

bool ZrViewMgrDlg::setIsoView(const ZrGeVector3d& direction)
{
    lookFrom(direction);
    return true;
}

bool ZrViewMgrDlg::setOrthoView(ZrDb::OrthographicView side)
{
    // Presets begin with the top at 0, so the distance from kViewTop is the preset, as long as the
    // enumerators keep the order of showPreset.
    showPreset(static_cast<int>(side) - static_cast<int>(ZrDb::kViewTop));
    return true;
}

bool ZrViewMgrDlg::getCurrentViewName(ZrString& name)
{
    return ::getCurrentViewName(GetCurVP(), name);
}

bool ZrViewMgrDlg::zrdbDefaultViewCategory(const ZrDbDatabase* drawing, ZrString& category)
{
    category = drawing ? drawing->defaultViewCategory() : L"";
    return drawing != nullptr;
}

bool ZrViewMgrDlg::updateFromViewport(ZrDbViewTableRecord* view)
{
    return view && zredGetCurrentView(*view) == Zorv::eOk;
}

void ZrViewMgrDlg::dropViewLayerState(ZrDbViewTableRecord& view)
{
    if (!view.layerState().empty())
        curDwg->getLayerStateManager()->deleteLayerState(view.layerState());
    view.setLayerState({});
}

// A name that no state of the drawing has.
static ZrString newStateName(const ZrDbLayerStateManager& states, const ZrString& view)
{
    const ZrString plain = ZrDbLayerStateManager::prefixOfViews + view;
    ZrString name = plain;
    // The plain name counts as the first, so a second state for a view gets "(2)" at its end, the
    // next one "(3)".
    for (int i = 2; states.hasLayerState(name); ++i)
        name = ZrString::format(L"%ls(%d)", plain, i);
    return name;
}

void ZrViewMgrDlg::saveViewLayerState(ZrDbViewTableRecord& view)
{
    // Dropping first frees the old name for newStateName; otherwise each save of the same view
    // would get a higher number. If saving then fails, the view is left without a state.
    dropViewLayerState(view);
    ZrDbLayerStateManager& states = *curDwg->getLayerStateManager();
    const ZrString name = newStateName(states, view.getName());
    const bool isThroughViewport = !isTileModeOn() && !workingInPaperSpace();
    constexpr auto visibility = static_cast<ZrDbLayerStateManager::LayerStateMask>(
        ZrDbLayerStateManager::kOn | ZrDbLayerStateManager::kFrozen);
    if (states.saveLayerState(name, visibility,
                              isThroughViewport ? GetCurVP()->recordId() : ZrDbObjectId()) == Zorv::eOk)
        view.setLayerState(name);
    else
        sayLine(Message::LayersNotSaved);
}

// Until the user takes the window that he sees, or gives up.
static bool pickWindow(ZrGePoint2d& low, ZrGePoint2d& high)
{
    // Enter ends this only after some window was picked; before that the question just comes
    // again. The corners hold the latest window.
    for (bool isPicked = false;;) {
        if (isPicked)
            sayLine(Message::EnterTakesWindow);
        const Answer answer = askWindow(low, high, {.isNeeded = false, .replaces = true});
        if (answer.isNothing() && isPicked)
            return true;
        if (answer.isCancelled())
            return false;
        isPicked = isPicked || answer.isGiven();
    }
}

// In perspective no part of a picture is a view by itself: the camera goes where it is seen so.
static void showPart(ZrDbViewTableRecord& view, const DisplayRect& part)
{
    if (view.perspectiveEnabled()) {
        ViewChange change;
        change.fit(part);
        ZrDbViewTableRecord seen;
        if (!change.showUnrecorded() || zredGetCurrentView(seen) != Zorv::eOk)
            return;
        view.setTarget(seen.target());
        view.setViewDirection(seen.viewDirection());
        view.setViewTwist(seen.viewTwist());
        view.setLensLength(seen.lensLength());
        view.setHeight(seen.height());
        // The width follows the picked part, not the window: a height of 10 with a part of 4 by 2
        // gives 20.
        view.setWidth(seen.height() * part.width() / part.height());
        view.setCenterPoint(seen.centerPoint());
        return;
    }
    view.setWidth(part.width());
    view.setHeight(part.height());
    view.setCenterPoint(part.centre());
}

bool ZrViewMgrDlg::editViewBoundaries(ZrDbViewTableRecord* view)
{
    if (!view || !view->isWriteEnabled() || activeViewportIsLocked() ||
        (!zredCompareToCurrentViewport(view) && zredSetCurrentView(view, nullptr) != Zorv::eOk))
        return false;
    // Both start from the viewport as it is now, so `before` has to be made ahead of the zoom.
    ViewChange before, around;
    around.view.height *= 2;
    around.show();
    const double width = view->width(), height = view->height();
    const ZrGePoint2d centre = view->centerPoint();
    ZrGePoint2d low(centre.x - width / 2, centre.y - height / 2);
    ZrGePoint2d high(centre.x + width / 2, centre.y + height / 2);
    if (pickWindow(low, high))
        showPart(*view, {low.x, low.y, high.x, high.y});
    // This also runs when the user gives up, and the result is true then too: the record just
    // keeps its bounds.
    before.show();
    return true;
}
