/*
 * Does the editor's side of layouts. A switch in the current drawing goes through the viewport
 * code, which also changes the screen; much of the rest is passed on to the database's layout
 * manager. Undo works in two steps: processUndoCode brings the viewports up to date and notes in
 * the document's state that a regeneration is due, and signalEndUndoCode carries it out. CTAB and
 * CLAYOUT, registered at the end, use the same switch as other callers.
 */
#include "layouts/CZrLayoutManager.h"

#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "documents/ZrApDocImpDocument.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "regeneration/regenerate.h"
#include "settings/preference_block.h"
#include "throat/script_stack.h"
#include "undo/undo_records.h"
#include "variables/asymb.h"
#include "viewports/current_paper.h"
#include "viewports/kept_viewports.h"
#include "viewports/layout_viewports.h"
#include "viewports/open_layouts.h"
#include "viewports/paper_geometry.h"
#include "viewports/tiles.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrApLayoutBarImp.h"
#include "window/tile_mode.h"
#include "window/view_change.h"

namespace
{

// What a drawing's layouts need between two commands.
struct LayoutDocumentState {
    bool needsOcttreeRebuild = false;
    bool needsRegeneration = false; // at the end of an undo
};

LayoutDocumentState* currentState()
{
    // Without document globals there is no state. Callers test for null: setting a flag then does
    // nothing, and reading one gives false.
    ZrDocGlobals* globals = GetDocGlobals();
    return globals ? &globals->part<LayoutDocumentState>() : nullptr;
}

} // namespace

CZrLayoutManager* CZrLayoutManager::instance()
{
    static CZrLayoutManager manager;
    return &manager;
}

void CZrLayoutManager::initialize() {}

void CZrLayoutManager::terminate() {}

Zorv::ErrorStatus CZrLayoutManager::setCurrentLayout(const wchar_t* name, ZrDbDatabase* database)
{
    return setCurrentLayout(name, true, true, database);
}

Zorv::ErrorStatus CZrLayoutManager::setCurrentLayout(const wchar_t* name, bool, bool, ZrDbDatabase* database)
{
    // Another database than the current drawing gets its current layout set and nothing is shown.
    // Null and the current drawing both go on to showLayout. The two flags have no effect here.
    if (database && database != curDwg)
        return zrdbLayoutManager()->setCurrentLayout(name, database);
    return showLayout(name);
}

ZrString CZrLayoutManager::getActiveLayoutName(bool allowModel, const ZrDbDatabase* database) const
{
    return activeLayoutName(allowModel, database);
}

ZrDbObjectId CZrLayoutManager::getActiveLayoutBTRId(const ZrDbDatabase* database) const
{
    return zrdbLayoutManager()->getActiveLayoutBTRId(database);
}

int CZrLayoutManager::countLayouts(ZrDbDatabase* database) const
{
    return zrdbLayoutManager()->countLayouts(database);
}

Zorv::ErrorStatus CZrLayoutManager::copyLayout(const wchar_t* from, const wchar_t* to)
{
    // Views are kept before the copy is made, and only while a layout is in front, that is with
    // tile mode off.
    if (!isTileModeOn())
        keepViewsOfViewports();
    return zrdbLayoutManager()->copyLayout(from, to, curDwg);
}

Zorv::ErrorStatus CZrLayoutManager::deleteLayout(const wchar_t* name)
{
    const auto remove = [&] { return zrdbLayoutManager()->deleteLayout(name, curDwg); };
    // With tile mode on, Model is in front, so no layout has to give way. Otherwise only the name
    // of the tab in front, compared without regard to case, needs the switch below.
    if (isTileModeOn() || !getActiveTab().equalsNoCase(name))
        return remove();
    const ZrString next = ZrDbLayoutManagerImp::findFirstNonactiveLayout(curDwg);
    // The successor becomes current before the old layout is deleted, and both happen inside
    // changeLayouts, whose result is the status of the deletion step. If no other layout is found,
    // next is empty and the deletion runs alone.
    return changeLayouts(next, [&] {
        if (!next.empty())
            zrdbLayoutManager()->setCurrentLayout(next, curDwg);
        return remove();
    });
}

void CZrLayoutManager::addReactor(ZrDbLayoutManagerReactor* reactor)
{
    zrdbLayoutManager()->addReactor(reactor);
}

void CZrLayoutManager::removeReactor(ZrDbLayoutManagerReactor* reactor)
{
    zrdbLayoutManager()->removeReactor(reactor);
}

ZrDbLayoutManager* CZrLayoutManager::getDbLayoutManager() const
{
    return zrdbLayoutManager();
}

void CZrLayoutManager::convertLayout(ZrDbDatabase* database)
{
    ZrDbLayoutManagerImp::convertLayouts(database);
}

// The drawing is in the other space by now.
void CZrLayoutManager::processUndoCode(int code)
{
    // A change of tiles matters only while Model's tiles are shown. Other codes return before the
    // flag is set, so they cause no regeneration.
    if (code == LayoutChange::Space)
        showCurrentSpace();
    else if (code == LayoutChange::Tiles && isTileModeOn())
        reloadViewports(activeTiles);
    else
        return;
    if (LayoutDocumentState* state = currentState())
        state->needsRegeneration = true;
}

void CZrLayoutManager::signalEndUndoCode()
{
    LayoutDocumentState* state = currentState();
    // Reads and clears the flag at once: several codes in one undo cost a single regeneration, and
    // the next undo starts with the flag off.
    if (state && std::exchange(state->needsRegeneration, false))
        regenerate(What::All);
    ZrApLayoutBarImp::current()->deselectAllLayoutTabs();
}

ZrDbObjectId CZrLayoutManager::getNonRectVPIdFromClipId(ZrDbObjectId clip) const
{
    return zrdbLayoutManager()->getNonRectVPIdFromClipId(clip);
}

void CZrLayoutManager::freeAllCachedViewports()
{
    forgetKeptViewports();
}

void CZrLayoutManager::setDelayedVPUpdate(bool later)
{
    m_delayedViewportUpdate = later;
}

void CZrLayoutManager::doDelayedVPUpdate()
{
    m_delayedViewportUpdate = false;
}

void CZrLayoutManager::setLayoutNeedsOcttreeRebuild(bool needed)
{
    if (LayoutDocumentState* state = currentState())
        state->needsOcttreeRebuild = needed;
}

bool CZrLayoutManager::layoutNeedsOcttreeRebuild() const
{
    const LayoutDocumentState* state = currentState();
    return state && state->needsOcttreeRebuild;
}

void CZrLayoutManager::setupModelOrPaperBackgroundColor()
{
    showColoursOfSpace();
}

ZrDbPlotSettingsValidator* CZrLayoutManager::plotSettingsValidator() const
{
    return &ZrPlotSettingsManager::getInstance()->validator();
}

void CZrLayoutManager::updateCurrentPaper(bool zoom)
{
    // Filled in within the block below, whose end closes the layout again before limits and view
    // are changed.
    DisplayRect paper;
    {
        const ZrDbObjectPointer<ZrDbLayout> layout(shownLayout(), ZrDb::kForWrite);
        if (!layout || !hasPaper(*layout))
            return;
        ZrDbImpPlotSettings& settings = *layout->impSettings();
        // Has to be read before the validator clears it a few lines down. A page setup that asks
        // for a zoom so gets it once, even where the caller passed false.
        zoom = zoom || settings.zoomToPaperOnUpdate;
        settings.setPrevPlotInit(false);
        settings.setInitializing(false);
        settings.setUpdatePaper(false);
        ZrPlotSettingsManager::getInstance()->validator().setZoomToPaperOnUpdate(&*layout, false);
        paper = sheetOnLayout(*layout).paper;
    }
    setLimitsToCurrentPaper();
    if (!zoom)
        return;
    // Has to live until change.show() is done, as the view is fitted and shown under this
    // override.
    const OverrideCurrentVp sheet(swinddata);
    ViewChange change;
    change.fitWithMargin(paper);
    change.show(); // undo shows what was seen before, and redo the sheet again
}

// Registers the callback while the program starts; the variable itself is not read. The callback
// doesn't look at which drawing goes: what is kept of viewports is dropped altogether.
[[maybe_unused]] static const bool forgets =
    onForgetDrawing([](ZrApDocImpDocument*) { CZrLayoutManager::instance()->freeAllCachedViewports(); });

namespace
{
// The tab in front: Model, or a layout. Its name may stand in quotes.
bool b_ctab(bool set, const asymb&, SysvarValue& value)
{
    CZrLayoutManager* layouts = CZrLayoutManager::instance();
    // The quotes are trimmed in place, so "Plan" in quotes becomes Plan. A null database means the
    // current drawing, so that the switch is also shown.
    if (set)
        return layouts->setCurrentLayout(value.text.trim(L"\""), nullptr) == Zorv::eOk;
    value.text = layouts->getActiveTab();
    return true;
}

// The layout with this handle in hexadecimal digits; null: there is none.
ZrDbObjectPointer<ZrDbLayout> layoutWithHandle(const ZrString& digits)
{
    ZrDbObjectId id;
    // With no current drawing, or a handle that it doesn't know, the pointer is made from a null
    // id and so holds no layout.
    const bool isThere = curDwg && curDwg->getZrDbObjectId(id, false, ZrDbHandle(digits)) == Zorv::eOk;
    return ZrDbObjectPointer<ZrDbLayout>(isThere ? id : ZrDbObjectId());
}

// The layout of the space that one works in, as "name*handle". The name alone will do to set it.
bool b_clayout(bool set, const asymb& variable, SysvarValue& value)
{
    if (!set) {
        // Each step hands on a null id when the one before it found nothing. Without a drawing,
        // block or layout the result is false and value.text stays as it was.
        const ZrDbObjectPointer<ZrDbBlockTableRecord> space(curDwg ? curDwg->currentSpaceId()
                                                                   : ZrDbObjectId());
        const ZrDbObjectPointer<ZrDbLayout> layout(space ? space->getLayoutId() : ZrDbObjectId());
        if (layout)
            value.text = layout->getName() + L"*" + layout->objectId().handle().toString();
        return layout;
    }
    value.text.trim(L"\"");
    // Once there is a star the handle decides, and the name before it isn't looked at: Old*2A
    // finds the layout with handle 2A and goes on with its present name, so a layout renamed since
    // is still found. A handle that leads nowhere fails without trying the name.
    const auto star = value.text.find(L'*');
    if (star != ZrString::npos) {
        const ZrDbObjectPointer<ZrDbLayout> layout = layoutWithHandle(value.text.substr(star + 1));
        if (!layout)
            return false;
        value.text = layout->getName();
    }
    // Text that was nothing but quotes is empty by now and is refused before any switch is tried.
    return !value.text.empty() && b_ctab(true, variable, value);
}
} // namespace

[[maybe_unused]] static const bool areHandled = handleVariables({{L"CTAB", b_ctab}, {L"CLAYOUT", b_clayout}});
