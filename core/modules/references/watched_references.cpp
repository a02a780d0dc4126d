/*
 * Passes questions and news about the files of references to the polling data that the
 * notification task keeps for each database. The task data may be absent, so every function looks
 * for it before going on to the database and its records.
 */
#include "modules/references/watched_references.h"

#include "database/ZrDbObject.h"
#include "references/watch_data.h"
#include "variables/system_variables.h"

namespace
{
static ZrEdXrefPollingDatabaseData* watchedDrawingOf(ZrDbObjectId block)
{
    return block.isNull() || !xrefNotificationTaskData()
               ? nullptr
               : xrefNotificationTaskData()->getPollingDatabaseData(block.database());
}
} // namespace

Zorv::ErrorStatus zredXrefNotifyCheckFileChanged(ZrDbObjectId block, bool& changed)
{
    ZrEdXrefPollingDatabaseData* const drawing = watchedDrawingOf(block);
    return drawing ? drawing->checkXrefFileChanged(block, changed) : Zorv::eNullObject;
}

Zorv::ErrorStatus zrediUpdateReloadedXrefData(ZrDbObjectId block)
{
    // Without task data there is nothing to bring up to date, so this counts as success; a null
    // block is an error only when the task exists.
    if (!xrefNotificationTaskData())
        return Zorv::eOk;
    ZrEdXrefPollingDatabaseData* const drawing = watchedDrawingOf(block);
    return drawing ? drawing->updateDataForReloadedXref(block) : Zorv::eBadArgument;
}

Zorv::ErrorStatus zredSkipXrefNotification(ZrDbDatabase* database, const wchar_t* name)
{
    if (getSysVarInt(L"XREFNOTIFY") == 0)
        return Zorv::eNotApplicable;
    if (!database || !name)
        return Zorv::eBadArgument;
    ZrEdXrefPollingDatabaseData* const drawing =
        xrefNotificationTaskData() ? xrefNotificationTaskData()->getPollingDatabaseData(database) : nullptr;
    ZrEdXrefPollingData* const record = drawing ? drawing->getPollingData(name) : nullptr;
    if (!record)
        return Zorv::eKeyNotFound;
    // The order matters: fileSize is copied after updateFileInfo, so that the file as it is now
    // counts as the resolved one. Then the result already noted under that name is removed.
    record->updateFileInfo();
    record->resolvedSize = record->fileSize;
    record->resolutionTime = ZrDbDate(ZrDbDate::kLocalNow);
    xrefNotificationTaskData()->getResults(database)->removeNotificationData(name);
    return Zorv::eOk;
}
