#include "layouts/CZrLayoutManager.h"

#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"

namespace
{

// What a drawing's layouts need between two commands.
struct LayoutDocumentState {
    int undoCode = 0;
    bool needsOcttreeRebuild = false;
};

LayoutDocumentState* currentState()
{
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

// Model space is the only layout so far.
Zorv::ErrorStatus CZrLayoutManager::setCurrentLayout(const wchar_t* name, bool, bool, ZrDbDatabase*)
{
    return ZrString(name).compareNoCase(L"Model") == 0 ? Zorv::eOk : Zorv::eKeyNotFound;
}

Zorv::ErrorStatus CZrLayoutManager::setCurrentLayoutId(ZrDbObjectId)
{
    return Zorv::eKeyNotFound;
}

ZrString CZrLayoutManager::getActiveLayoutName(bool, const ZrDbDatabase*) const
{
    return L"Model";
}

ZrDbObjectId CZrLayoutManager::getActiveLayoutBTRId(const ZrDbDatabase*) const
{
    return {};
}

int CZrLayoutManager::countLayouts(ZrDbDatabase*) const
{
    return 1;
}

ZrDbLayout* CZrLayoutManager::openLayout(ZrDbObjectId, int)
{
    return nullptr;
}

void CZrLayoutManager::closeLayout(ZrDbLayout*) {}

void CZrLayoutManager::addReactor(ZrDbLayoutManagerReactor*) {}

void CZrLayoutManager::removeReactor(ZrDbLayoutManagerReactor*) {}

ZrDbLayoutManager* CZrLayoutManager::getDbLayoutManager() const
{
    return nullptr;
}

void CZrLayoutManager::convertLayout(ZrDbDatabase*) {}

void CZrLayoutManager::sendLayoutSwitched() {}

void CZrLayoutManager::setUndoCode(int code)
{
    if (LayoutDocumentState* state = currentState())
        state->undoCode = code;
}

int CZrLayoutManager::undoCode() const
{
    const LayoutDocumentState* state = currentState();
    return state ? state->undoCode : 0;
}

void CZrLayoutManager::processUndoCode() {}

void CZrLayoutManager::signalEndUndoCode() {}

ZrDbObjectId CZrLayoutManager::getNonRectVPIdFromClipId(ZrDbObjectId) const
{
    return {};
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
    if (ZrApAppImp* application = ZrApAppImp::theApp())
        application->UpdateColors();
}

ZrDbPlotSettingsValidator* CZrLayoutManager::plotSettingsValidator() const
{
    return nullptr;
}
