/*
 * Keeps the records of watched reference files in step with the drawings they belong to. Loading a
 * reference calls addXrefToPollingData through an editor hook, which files a record for the
 * current drawing and starts the repeated look. A block listener then follows renames, erasing and
 * undo, while a document listener adds and drops whole drawings. They share the data behind
 * xrefNotificationTaskData(), which may be null, so callers test it. startWatchingReferences sets
 * the hooks, and stopWatchingReferences takes them away before it releases that data.
 */
#include "references/watch_reactors.h"

#include <memory>

#include "application/current_drawing.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "database/editor_hooks.h"
#include "database/external_references.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbObjectReactor.h"
#include "documents/ZrApDocImpDocument.h"
#include "references/private/attach.h"
#include "references/private/reference_log.h"
#include "references/save_paths.h"
#include "references/watch_data.h"
#include "references/watch_pass.h"
#include "text/ZrMTEServices.h"
#include "variables/system_variables.h"

namespace
{

// Blocks. One listener serves all: it keeps nothing.
class ZrEdXrefNotificationDbReactor : public ZrDbObjectReactor
{
public:
    void erased(const ZrDbObject* block, bool erasing) override
    {
        // The same call reports erasing and its reversal, so a block that comes back passes
        // through remember().
        erasing ? forget(*block) : remember(*block);
    }
    void creationUndone(const ZrDbObject* block) override { forget(*block); }
    void creationRedone(const ZrDbObject* block) override { remember(*block); }

    void modified(const ZrDbObject* object) override
    {
        // The cast gives null for an object of another kind. The name has to follow each rename,
        // because forget() finds the entry by the name the block has now.
        const auto* const block = ZrDbBlockTableRecord::cast(object);
        ZrEdXrefPollingDatabaseData* const drawing = drawingOf(*object);
        ZrEdXrefPollingData* const record = drawing ? drawing->getPollingData(object->objectId()) : nullptr;
        if (block && record)
            record->name = block->getName();
    }

private:
    static ZrEdXrefPollingDatabaseData* drawingOf(const ZrDbObject& block)
    {
        // Null means that there is no data at all or that this drawing isn't in it; the callers
        // test for both at once.
        ZrEdXrefNotificationTaskData* const data = xrefNotificationTaskData();
        return data ? data->getPollingDatabaseData(block.database()) : nullptr;
    }

    static void forget(const ZrDbObject& block)
    {
        // A drawing was found, so the task data exists and needs no second test here.
        if (const ZrEdXrefPollingDatabaseData* const drawing = drawingOf(block))
            xrefNotificationTaskData()->removeNotificationAndPollingDatabaseData(
                drawing->database, static_cast<const ZrDbBlockTableRecord&>(block).getName());
    }

    static void remember(const ZrDbObject& block)
    {
        ZrEdXrefPollingDatabaseData* const drawing = drawingOf(block);
        ZrEdXrefPollingData* const record = drawing ? drawing->getPollingData(block.objectId()) : nullptr;
        if (!record)
            return;
        // Only a record marked as removed asks for its file to be watched again. A block whose
        // record is still in force doesn't register the file twice.
        if (record->isRemoved)
            ZrApAppImp::theApp()->watchXref(record->fullFilename);
        record->isRemoved = false;
        if (ZrDocGlobals* const globals = GetDocGlobals())
            AddXrefIconToStatusBar(*globals);
    }
};

ZrEdXrefNotificationDbReactor& blockReactor()
{
    // Built at the first use and kept until the program ends, so that adding and removing name the
    // same listener.
    static ZrEdXrefNotificationDbReactor reactor;
    return reactor;
}

class ZrEdXrefNotificationReactor : public ZrApDocManagerReactor
{
public:
    // The manager must exist by now; watchDocuments() tests that before it makes this object.
    ZrEdXrefNotificationReactor() { zrDocManagerPtr()->addReactor(this); }

    void documentCreated(ZrApDocument* document) override
    {
        if (!document->database())
            return;
        if (xrefNotificationTaskData())
            xrefNotificationTaskData()->addDatabase(document->database());
        if (getSysVarInt(L"XREFNOTIFY") != 0 && GetDocGlobals())
            ZrApAppImp::theApp()->showOfflineXrefNotifications();
    }

    void documentToBeDestroyed(ZrApDocument* document) override
    {
        if (xrefNotificationTaskData())
            xrefNotificationTaskData()->removeDatabase(document->database());
    }

    void documentActivated(ZrApDocument* document) override
    {
        // The tests run from left to right: no look begins while XREFNOTIFY is 0, and the next
        // notice is hurried only if a look has really begun.
        if (document->database() && getSysVarInt(L"XREFNOTIFY") != 0 && GetDocGlobals() &&
            CheckDatabaseForXrefNotifications(document->database()))
            showXrefNotificationsSoon();
    }
};

std::unique_ptr<ZrEdXrefNotificationReactor>& documentReactor()
{
    static std::unique_ptr<ZrEdXrefNotificationReactor> reactor;
    return reactor;
}

// Runs from the first reference on.
ZrMTEXrefNotificationTask& repeatedLook()
{
    static ZrMTEXrefNotificationTask task;
    return task;
}

// A document may also get another drawing.
[[maybe_unused]] const bool forgets = onForgetDrawing([](ZrApDocImpDocument* document) {
    if (xrefNotificationTaskData())
        xrefNotificationTaskData()->removeDatabase(document->database());
});

} // namespace

void watchDocuments()
{
    // Each loaded reference leads here, so a second call must change nothing. Without a manager
    // nothing is made, and a later call can try again.
    if (!documentReactor() && zrDocManagerPtr())
        documentReactor() = std::make_unique<ZrEdXrefNotificationReactor>();
}

void stopWatchingDocuments()
{
    documentReactor().reset();
}

void watchBlock(ZrDbObjectId block)
{
    ZrDbObject::addReactor(block, &blockReactor());
}

void stopWatchingBlock(ZrDbObjectId block)
{
    ZrDbObject::removeReactor(block, &blockReactor());
}

void addXrefToPollingData(ZrDbObjectId id)
{
    ZrDocGlobals* const globals = GetDocGlobals();
    // References of drawings other than the current one get no record.
    if (!globals || id.database() != curDwg)
        return;
    AddXrefIconToStatusBar(*globals);
    ZrEdXrefNotificationTaskData* const data = xrefNotificationTaskData();
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    // A block that can't be opened, or that has no drawing behind it, has no file to look at.
    if (!data || !block || !block->xrefDatabase())
        return;
    // Must come before the lines below, which use the results and the polling data of this drawing
    // without a test for null.
    data->addDatabase(curDwg);
    ZrEdXrefPollingData record;
    record.blockId = id;
    record.name = block->getName();
    record.fullFilename = zrdbOriginalXrefFullPathFor(block->xrefDatabase());
    // Both start with the version just loaded, so a fresh record shows no difference between what
    // is resolved and what is in the file.
    record.resolvedGUID = record.fileGUID = block->xrefDatabase()->getVersionGuid();
    record.resolutionTime = ZrDbDate(ZrDbDate::kLocalNow);
    record.updateFileInfo();
    // Taken after updateFileInfo(), so that both sizes start equal too.
    record.resolvedSize = record.fileSize;
    // The reference has just been loaded, so an earlier notice under its name no longer holds.
    data->getResults(curDwg)->removeNotificationData(record.name);
    data->getPollingDatabaseData(curDwg)->addPollingData(record);
    // One timer serves all drawings. Further references leave it running as it is.
    if (!repeatedLook().isRunning())
        repeatedLook().start();
}

// With the editor

void startWatchingReferences()
{
    zrdbEditorHooks().referenceLoaded = addXrefToPollingData;
    zrdbEditorHooks().referenceReported = xlg_only;
    zrdbEditorHooks().referenceMissed = noteShortfall; // however it came, also within another one
    zrdbEditorHooks().breaksCircle = breaksCircle;
    registerXRefDelayedPathResolveReactor();
}

void stopWatchingReferences()
{
    // The hooks go first: a reference loaded after this point can't add a record or start the
    // timer again.
    zrdbEditorHooks().referenceLoaded = nullptr;
    zrdbEditorHooks().referenceReported = nullptr;
    zrdbEditorHooks().referenceMissed = nullptr;
    zrdbEditorHooks().breaksCircle = nullptr;
    unregisterXRefDelayedPathResolveReactor();
    repeatedLook().stop();
    if (IZrMTEHost* const host = ZrMTEServices::getHost())
        host->setExitEvent();
    // Comes after the timer has stopped. Document events may still arrive until the next line, and
    // their handlers test for missing data.
    releaseXrefNotificationTaskData();
    stopWatchingDocuments();
}

Zorv::ErrorStatus AddXrefIconToStatusBar(ZrDocGlobals& drawing)
{
    // Documents are followed even if XREFNOTIFY is 0; only the start of the host's task depends on
    // it.
    watchDocuments();
    if (const ZrApDocImpDocument* const document = drawing.document())
        zrMTEXrefNotificationStartTask(document->database());
    return Zorv::eOk;
}

Zorv::ErrorStatus ChangeXrefIconOnStatusBar(ZrDocGlobals&, bool, bool, bool, bool)
{
    return Zorv::eOk;
}

bool zrMTEXrefNotificationStartTask(ZrDbDatabase* database)
{
    IZrMTEHost* const host = ZrMTEServices::getHost();
    // The host is asked only if notices are on. False may therefore also mean that they are off or
    // that there is no host.
    return getSysVarInt(L"XREFNOTIFY") != 0 && host && host->xrefNotificationStartTask(database);
}
