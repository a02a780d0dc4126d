/*
 * Puts one object for the whole process in front of the database's layout manager and passes most
 * questions about layouts, their blocks and reactors on to it. The undo code and the octtree mark
 * belong to a drawing: they lie in its ZrDocGlobals and change with the drawing in front. The flag
 * for delayed viewport updates lies in the object itself and is shared by all drawings. A layout
 * from openLayout stays open until closeLayout.
 */
#include "layouts/CZrLayoutManager.h"

#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"

namespace
{

// What a drawing's layouts need between two commands.
struct LayoutDocumentState {
    int undoCode = 0;
    bool needsOcttreeRebuild = false;
};

// Null when there are no document globals. The setters then do nothing, and the getters answer 0
// or false.
LayoutDocumentState* currentState()
{
    ZrDocGlobals* globals = GetDocGlobals();
    return globals ? &globals->part<LayoutDocumentState>() : nullptr;
}

} // namespace

CZrLayoutManager* CZrLayoutManager::instance()
{
    // Made at the first call and kept until the process ends; callers must not delete it.
    static CZrLayoutManager manager;
    return &manager;
}

void CZrLayoutManager::initialize() {}

void CZrLayoutManager::terminate() {}

Zorv::ErrorStatus CZrLayoutManager::setCurrentLayout(const wchar_t* name, ZrDbDatabase* database)
{
    return setCurrentLayout(name, true, true, database);
}

// Only model space can be shown so far.
Zorv::ErrorStatus CZrLayoutManager::setCurrentLayout(const wchar_t* name, bool, bool, ZrDbDatabase*)
{
    // Case doesn't matter, so "MODEL" is accepted too. Success changes nothing, and the two flags
    // and the database have no influence.
    return ZrString(name).compareNoCase(L"Model") == 0 ? Zorv::eOk : Zorv::eKeyNotFound;
}

Zorv::ErrorStatus CZrLayoutManager::setCurrentLayoutId(ZrDbObjectId)
{
    return Zorv::eKeyNotFound;
}

ZrString CZrLayoutManager::getActiveLayoutName(bool allowModel, const ZrDbDatabase* database) const
{
    const ZrString name = zrdbLayoutManager()->getActiveLayoutName(allowModel, database);
    // The caller gets a name in any case: an empty one becomes "Model", even if allowModel is
    // false.
    return name.empty() ? ZrString(L"Model") : name;
}

ZrDbObjectId CZrLayoutManager::getActiveLayoutBTRId(const ZrDbDatabase* database) const
{
    return zrdbLayoutManager()->getActiveLayoutBTRId(database);
}

int CZrLayoutManager::countLayouts(ZrDbDatabase* database) const
{
    return zrdbLayoutManager()->countLayouts(database);
}

ZrDbLayout* CZrLayoutManager::openLayout(ZrDbObjectId id, int mode)
{
    // The id may be that of a layout or of its block table record. If no layout belongs to it as a
    // block, it is taken as the layout's own.
    const ZrDbObjectId ofBlock = ZrDbLayoutManagerImp::getLayoutIdFromBTR(id);
    // Stays null if the object can't be opened, so callers have to check the result.
    ZrDbLayout* layout = nullptr;
    zrdbOpenObject(layout, ofBlock.isNull() ? id : ofBlock, static_cast<ZrDb::OpenMode>(mode));
    return layout;
}

void CZrLayoutManager::closeLayout(ZrDbLayout* layout)
{
    // Accepts null, so the result of openLayout can be passed on without a check.
    if (layout)
        layout->close();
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

void CZrLayoutManager::sendLayoutSwitched() {}

void CZrLayoutManager::setUndoCode(int code)
{
    if (LayoutDocumentState* state = currentState())
        state->undoCode = code;
}

int CZrLayoutManager::undoCode() const
{
    const LayoutDocumentState* state = currentState();
    // 0 also stands for a missing state, so a caller can't tell that from a code of 0.
    return state ? state->undoCode : 0;
}

void CZrLayoutManager::processUndoCode() {}

void CZrLayoutManager::signalEndUndoCode() {}

ZrDbObjectId CZrLayoutManager::getNonRectVPIdFromClipId(ZrDbObjectId clip) const
{
    return zrdbLayoutManager()->getNonRectVPIdFromClipId(clip);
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
    // There may be no application object; then the colours stay as they are.
    if (ZrApAppImp* application = ZrApAppImp::theApp())
        application->UpdateColors();
}

ZrDbPlotSettingsValidator* CZrLayoutManager::plotSettingsValidator() const
{
    // Always null, so callers have to do without a validator.
    return nullptr;
}
