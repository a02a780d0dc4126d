#include "modules/documents/document_state.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <filesystem>

#include "application/current_drawing.h"
#include "application/private/doc_globals_state.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "database/stub.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbTransactionManager.h"
#include "display/display_queue.h"
#include "documents/current_database.h"
#include "documents/current_document.h"
#include "documents/dimension_updates.h"
#include "documents/document_services.h"
#include "documents/field_updates.h"
#include "documents/private/document_state.h"
#include "documents/private/drawing_access.h"
#include "documents/private/manager_state.h"
#include "documents/private/recent_notices.h"
#include "documents/recent_documents.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrApDocument.h"
#include "documents/ZrDocImpLock.h"
#include "notices/ZrEditorImp.h"
#include "runtime/ZrRxClass.h"
#include "scripting/object_lists.h"
#include "selected/document_selections.h"
#include "selection/pick_first.h"
#include "settings/log_files.h"
#include "throat/named_sets.h"
#include "undo/undo_records.h"
#include "variables/system_variables.h"

void zrediGetDocGroupName(wchar_t (&buffer)[28], const ZrApDocument* document)
{
    const ZrString name = document
                              ? ZrString(static_cast<const ZrApDocImpDocument*>(document)->commandGroupName())
                              : ZrString();
    const bool fits = name.size() < std::size(buffer);
    std::copy_n(name.c_str(), fits ? name.size() + 1 : 0, buffer);
    if (!fits)
        buffer[0] = 0;
}

long long zredOwnerControlDocData(const ZrApDocument* document)
{
    return document ? static_cast<const ZrApDocImpDocument*>(document)->ownerData() : 0;
}

ZrString cGetDocumentPrefixStr()
{
    const ZrApDocImpDocument* document = currentDocument();
    return document ? document->GetDocumentPrefixStr() : ZrString();
}

bool zredGetDocumentPrefixStr(const ZrDbDatabase* drawing, ZrString& folder)
{
    const auto* const document =
        drawing ? ZrApDocImpDocument::cast(zrDocManagerPtr()->document(drawing)) : nullptr;
    if (document)
        folder = document->GetDocumentPrefixStr();
    return document;
}

ZrString cGetDocumentNameStrNoExt()
{
    const ZrApDocImpDocument* document = currentDocument();
    return document ? document->GetDocumentNameStrNoExt() : ZrString();
}

const wchar_t* cGetInitialView()
{
    const ZrApDocImpDocument* document = currentDocument();
    return document ? document->GetInitialView() : nullptr;
}

void cSetInitialView(const wchar_t* name)
{
    if (ZrApDocImpDocument* document = currentDocument())
        document->SetInitialView(name);
}

namespace
{

bool hasFlag(ZrDbObjectId object, std::uint32_t flag)
{
    const ZrDbStub* stub = object;
    return stub && stub->has(flag);
}

} // namespace

long long zrdbApproxObjectCount()
{
    return curDwg ? curDwg->approxNumObjects() : 0;
}

bool zrdbHasReactors(ZrDbObjectId object)
{
    return hasFlag(object, ZrDbStubFlag::HasReactors);
}

bool zrdbHasXdata(ZrDbObjectId object)
{
    return hasFlag(object, ZrDbStubFlag::HasXData);
}

int zredCleanupDeletedObjectsInZorv(bool wipeSelections)
{
    cleanSelectionSets(wipeSelections);
    if (DocumentSelections* const selections = documentSelections(); selections && wipeSelections) {
        pickedFirst().clear();
        *selections = DocumentSelections();
    }
    generateQueuedGraphics(true);
    umode(UndoMode::RegenerateAll, nullptr, 0, 1);
    return 0;
}

int zrdbEntMake(const resbuf* list)
{
    return zrdbEntMakeX(list, nullptr);
}

ZrString zredGetCurDocSaveFilename()
{
    const ZrDocGlobals* globals = GetDocGlobals();
    return globals ? globals->saveFileName() : ZrString();
}

ZrRegenGlobals* getRegenGlobals(ZrDbDatabase* database)
{
    const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    ZrApDocument* document = documents && database ? documents->document(database) : nullptr;
    return document ? static_cast<ZrApDocImpDocument*>(document)->zorvRegenGlobals() : nullptr;
}

bool zredPendingFiberlessDocSwitch(ZrApDocument** target)
{
    const ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    return manager && manager->DocSwitchPending(target);
}

void zrAddPlotReactor(ZrApDocManager* manager, ZrApPlotReactor* reactor)
{
    if (ZrApDocImpManager* imp = ZrApDocImpManager::cast(manager))
        imp->addReactor(reactor);
}

void zrRemovePlotReactor(ZrApDocManager* manager, ZrApPlotReactor* reactor)
{
    if (ZrApDocImpManager* imp = ZrApDocImpManager::cast(manager))
        imp->removeReactor(reactor);
}

void zrdbCreateR13OpenMeter() {}

void zrdbDeleteR13OpenMeter() {}

void zrdbApplyCurDwgLayerTableChanges() {}

PreviewSaveMode previewSetSaveMode(PreviewSaveMode mode)
{
    const PreviewSaveMode before = previewGetSaveMode();
    setSysVarInt(L"THUMBSAVE", mode);
    return before;
}

void zredSuppressFileMRU(bool suppress)
{
    ZrApRecentDocument::setSuppressFileMRU(suppress);
}

void zredSetFieldUpdateEnabled(ZrApDocument* document, bool enabled)
{
    ZrDocGlobals* const globals = document ? static_cast<ZrApDocImpDocument*>(document)->globals() : nullptr;
    if (globals)
        globals->part<FieldUpdates>().areOn = enabled;
}

bool zredDimEnableUpdate(bool enable)
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return !globals || std::exchange(globals->part<DimensionUpdates>().areOn, enable);
}

bool zredDimIsUpdateEnabled()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return !globals || globals->part<DimensionUpdates>().areOn;
}

void zredSetIgnoreDimUpdatesUponSave(bool ignore)
{
    if (ZrDocGlobals* const globals = GetDocGlobals())
        globals->part<DimensionUpdates>().endWithSave = ignore;
}

void zredAddRecentDocumentReactor(ZrApRecentDocumentReactor* reactor, bool add)
{
    std::erase(RecentNotices::followers(), reactor);
    if (add && reactor)
        RecentNotices::followers().push_back(reactor);
}

namespace
{
struct SavedBlockIdMaps {
    std::vector<ZrDbIdMapping> all;
};
} // namespace

void addSavedBlockIdMap(const ZrDbIdMapping* map)
{
    if (map && GetDocGlobals())
        GetDocGlobals()->part<SavedBlockIdMaps>().all.push_back(*map);
}

std::vector<ZrDbIdMapping> getSavedBlockIdMaps()
{
    return GetDocGlobals() ? GetDocGlobals()->part<SavedBlockIdMaps>().all : std::vector<ZrDbIdMapping>();
}

void resetSavedBlockIdMaps()
{
    if (GetDocGlobals())
        GetDocGlobals()->part<SavedBlockIdMaps>().all.clear();
}
