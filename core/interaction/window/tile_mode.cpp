/*
 * Takes the window from one space of the drawing to another, between model space and sheets or
 * from sheet to sheet. TILEMODE and showLayout() go through turnTo(), which tells the undo
 * controller, and on to changeSpace(), which changeLayouts() enters directly. That stores the old
 * viewports, runs the caller's change, and has showCurrentSpace() load the new ones and say which
 * need drawing. Undo, which changes the drawing itself, can start at showCurrentSpace(). The
 * document's globals keep the space shown and what was left behind in each.
 */
#include "window/tile_mode.h"

#include <map>

#include "application/current_drawing.h"
#include "application/host_hooks.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "commandline/text_window.h"
#include "coordinates/status_line.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "display/ZrDisplay.h"
#include "documents/field_updates.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrAxDocLock.h"
#include "notices/editor_notices.h"
#include "regeneration/regenerate.h"
#include "selection/pick_first.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "variables/asymb.h"
#include "variables/change_of_document.h"
#include "viewports/annotation_scale.h"
#include "viewports/current_paper.h"
#include "viewports/current_ucs.h"
#include "viewports/generation_list.h"
#include "viewports/kept_viewports.h"
#include "viewports/layout_viewports.h"
#include "viewports/open_layouts.h"
#include "viewports/regen_marks.h"
#include "viewports/space_switch.h"
#include "viewports/tiles.h"
#include "viewports/view_history.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_ucs.h"
#include "viewports/ZrViewport.h"
#include "window/shown_colours.h"
#include "window/ZrApViewImp.h"

namespace
{
// Undo finds one on either side of the change, so that the viewports follow in both directions.
void recordChange()
{
    umode(UndoMode::LayoutCode, LayoutChange::Space, 0, 1);
}

// A drawing in the block editor has to stay; without a document manager nothing holds it back.
bool mayLeave()
{
    const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    return !documents || !zredIsDocumentInBlockEditor(documents->curDocument());
}

// What no record keeps of the viewports of a space, for when the user comes back. A sheet has no record; its
// block stands for it.
struct LeftViewports {
    std::map<ZrDbObjectId, ViewHistory> histories;
    std::map<ZrDbObjectId, ZrDbObjectId>
        worked; // the space's block, and the viewport that the user worked in
};

ZrDbObjectId keyOf(const ZrViewport& viewport)
{
    return viewport.isPaperspace() ? curDwg->currentSpaceId() : viewport.recordId();
}

// Has to run before the change, while currentSpaceId() and windlist still describe the space that
// is left.
void keepViewports()
{
    storeViewports();
    LeftViewports& left = GetDocGlobals()->part<LeftViewports>();
    if (const ZrViewport* const current = GetCurVP())
        left.worked[curDwg->currentSpaceId()] = keyOf(*current);
    for (const ZrViewport* each = windlist; each; each = each->next())
        left.histories[keyOf(*each)] = each->settings().history;
}

void takeUpViewports()
{
    LeftViewports& left = GetDocGlobals()->part<LeftViewports>();
    const auto before = left.worked.find(curDwg->currentSpaceId());
    // The drawing itself knows where users worked on the last sheet that they left, and on no other one.
    const bool hasLeftSheet = left.worked.size() > left.worked.count(curDwg->modelSpaceId());
    const bool isNewSheet = before == left.worked.end() && !isTileModeOn() && hasLeftSheet;
    // Zero leaves the order of the viewports as it was loaded. A sheet not yet visited, after
    // another was left, starts on the sheet itself.
    short worked = isNewSheet ? swinddata->windowNumber() : 0;
    for (ZrViewport* each = windlist; each; each = each->next()) {
        // Takes the history out of the map; keepViewports() puts a new one there when the space is
        // left again.
        if (const auto known = left.histories.extract(keyOf(*each)))
            each->settings().history = known.mapped();
        // If the remembered viewport is gone, nothing matches and the order stays.
        if (before != left.worked.end() && keyOf(*each) == before->second)
            worked = each->windowNumber();
    }
    if (worked)
        orderViewports({worked});
    tellViewStatus();
}

// What lies in the window. Another sheet can lie in the block where one was deleted.
struct ShownSpace {
    ZrDbObjectId block, layout;

    static ShownSpace current()
    {
        const ZrDbObjectId block = curDwg->currentSpaceId();
        return {block, ZrDbLayoutManagerImp::getLayoutIdFromBTR(block)};
    }
    bool operator==(const ShownSpace&) const = default;
};

// Only what isn't there yet.
void drawSpace(const std::vector<ZrViewport*>& undrawn)
{
    // When no viewport has been drawn yet, one regeneration of everything does it.
    if (static_cast<int>(undrawn.size()) == zredNumberOfViewports())
        return regenerate(What::All);
    placeViewports();
    for (ZrViewport* const each : undrawn) {
        // The sheet is regenerated at once; its viewports, like tiles, are only marked, and
        // doDelayedRegens() then draws the marked ones together.
        if (!isTileModeOn() && each == swinddata) {
            const OverrideCurrentVp current(each);
            each->RecalculateScaling();
            regenerate(What::View);
            continue;
        }
        const OverrideCurrentVp current(each);
        each->RecalculateScaling();
        each->regenMarks().needsRefresh = true;
    }
    doDelayedRegens();
}

template <class Change> Zorv::ErrorStatus changeSpace(const ZrString& next, const Change& change)
{
    const SpaceChangeScope changing;
    const ZrString before = activeLayoutName();
    if (!next.empty())
        zredSendLayoutToBeSwitched(before, next);
    pickedFirst().letGo();
    closeTextWindow();
    // Noted before the change, so that showCurrentSpace() has the old space to compare with.
    GetDocGlobals()->part<ShownSpace>() = ShownSpace::current();
    keepViewports();
    recordChange();
    // A failure doesn't end the function: the steps below run in any case, so that the window fits
    // whatever the drawing says now, and the second undo record gets written.
    const Zorv::ErrorStatus status = change();
    // Asked after the change, which may have switched the mode.
    if (!isTileModeOn()) {
        prepareCurrentPaper();
        makeFirstViewport();
    }
    recordChange();
    updateFields(curDwg, FieldContext::Regenerate); // sheets share a title block, which names one of them
    const std::vector<ZrViewport*> undrawn = showCurrentSpace();
    if (!isTileModeOn())
        writeUcsOfSheet();
    applyViewportUcs();
    drawSpace(undrawn);
    // The notice before the change goes out whenever the next name is known, this one only if the
    // name really differs, apart from case.
    if (const ZrString name = activeLayoutName(); !name.equalsNoCase(before)) {
        zredSendLayoutSwitched(name);
        ZrDbLayoutManagerImp::sendLayoutSwitched(name, zrdbLayoutManager()->getActiveLayoutBTRId());
    }
    return status;
}

template <class Change> Zorv::ErrorStatus turnTo(const ZrString& next, const Change& change)
{
    const TurningScope turning;
    ZrDocUndoController* const history = curDocUndoController();
    // Both calls to the controller belong together, so the second comes even when the change has
    // failed.
    if (history)
        history->showsOtherSheet();
    const Zorv::ErrorStatus status = changeSpace(next, change);
    if (history)
        history->hasShownSheet();
    return status;
}
} // namespace

std::vector<ZrViewport*> showCurrentSpace()
{
    if (!curDwg || !swinddata || !GetDocGlobals())
        return {};
    // The exchange notes the new space at once; a second call without a change in between finds
    // both equal and reloads nothing.
    const ShownSpace now = ShownSpace::current(),
                     before = std::exchange(GetDocGlobals()->part<ShownSpace>(), now);
    if (now == before)
        return allViewports();
    // If only the layout differs, the block holds another sheet than before, and an empty id is
    // passed instead of the old block.
    const std::vector<ZrViewport*> undrawn = changeDrawnSpace(
        now.block == before.block ? ZrDbObjectId() : before.block, [] { reloadViewports(activeTiles); });
    // Comes after the reload, because it looks through the new windlist for viewports it
    // remembers.
    takeUpViewports();
    workAtScaleOfViewport();
    return undrawn;
}

void showColoursOfSpace()
{
    if (ZrApViewImp* const view = ZrApViewImp::getImp(curView()))
        view->UpdateColors();
    updateShownColours();
}

// Cuts the list down to swinddata, without its ids, before it loads any others. In model space the
// tiles with the given name are tried first; on a sheet, or if they can't be loaded,
// loadViewports() does the work.
void reloadViewports(const wchar_t* tiles)
{
    mwterm();
    windlist = swinddata;
    swinddata->setNext(nullptr);
    swinddata->setVpRecId({});
    swinddata->setVportEntityId({});
    setCurrentViewport(swinddata);
    setGenerationList();
    showColoursOfSpace();
    if (!isTileModeOn() || !loadTiles(tiles, true))
        loadViewports();
    followSpace();
    if (ZrDisplay* const display = ZrDisplay::curDisplay())
        display->updateLineWeightSettings();
    modeline();
}

bool zredSetTilemode(bool tilemode, bool withoutLayoutCache)
{
    // withoutLayoutCache also skips the question whether the block editor is open.
    if (!curDwg || isTileModeOn() == tilemode || (!withoutLayoutCache && !mayLeave()))
        return false;
    const ZrString next = tilemode ? L"Model" : zrdbLayoutManager()->getActiveLayoutName(false, curDwg);
    turnTo(next, [&] { return curDwg->setTilemode(tilemode); });
    return true;
}

Zorv::ErrorStatus showLayout(const wchar_t* name)
{
    const ZrAxDocLock lock(curDwg, L"LAYOUT");
    if (lock.lockStatus() != Zorv::eOk)
        return lock.lockStatus();
    if (activeLayoutName().equalsNoCase(name))
        return Zorv::eOk;
    ZrDbLayout* const next = zrdbLayoutManager()->findLayoutNamed(name, curDwg);
    if (!next)
        return Zorv::eNoLayout;
    // The layout was needed only to learn that it exists. It is closed before the manager makes it
    // current by name.
    next->close();
    return turnTo(name, [&] { return zrdbLayoutManager()->setCurrentLayout(name, curDwg); });
}

// Without the undo controller's notices and the TurningScope of turnTo().
Zorv::ErrorStatus changeLayouts(const ZrString& next, const std::function<Zorv::ErrorStatus()>& change)
{
    return changeSpace(next, change);
}

namespace
{
bool b_tilemode(bool set, const asymb& variable, SysvarValue& value)
{
    if (!set) {
        value.number = isTileModeOn();
        return true;
    }
    const ChangeOfDocument change(variable.name);
    const bool isOn = value.number != 0;
    // Setting the value that is already there succeeds; it has to be tested here because
    // zredSetTilemode() answers false to it.
    return change.isLocked() && (isTileModeOn() == isOn || zredSetTilemode(isOn));
}
} // namespace

// Registers the variable while the program's statics are set up; the value itself is not read.
[[maybe_unused]] static const bool areHandled = handleVariables({{L"TILEMODE", b_tilemode}});
