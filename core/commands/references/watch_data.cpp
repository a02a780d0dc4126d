/*
 * Decides whether a referenced file has changed since it was loaded, by its size and time, and
 * keeps each drawing's references and pending notices. One task object, made and released at the
 * end of the file, owns a pair of lists for each watched drawing. Adding, removing or reviving a
 * reference also tells the application to start or stop watching its file, so the flag isRemoved
 * and that watch must change together. Removed references keep their records, which lookups by
 * name pass over unless asked.
 */
#include "references/watch_data.h"

#include <algorithm>
#include <utility>

#include "application/ZrApAppImp.h"
#include "database/drawing_files.h"
#include "database/ZrDbObject.h"
#include "references/watch_reactors.h"
#include "settings/small_services.h"
#include "winemu/files.h"
#include "winemu/strings.h"
#include "winemu/time.h"

using Status = Zorv::ErrorStatus;

// One file

Status ZrEdXrefPollingData::checkTimeStampAndSize(const wchar_t* path, ZrDbDate& time, std::uint64_t& size)
{
    WIN32_FILE_ATTRIBUTE_DATA file{};
    if (!GetFileAttributesEx(path, 0, &file))
        return Zorv::eNotFound;
    // The upper half is widened before the shift, since a 32-bit value can't be shifted by 32. An
    // upper half of 1 and a lower of 0 give 4,294,967,296 bytes.
    const std::uint64_t bytes = static_cast<std::uint64_t>(file.nFileSizeHigh) << 32 | file.nFileSizeLow;
    if (bytes == 0)
        return Zorv::eNotFound; // somebody is just writing it
    size = bytes;
    constexpr std::uint64_t stepsInMillisecond = 10'000, millisecondsInDay = 86'400'000;
    constexpr int firstDay = 2'305'814; // 1 January 1601
    FILETIME local{};
    if (FileTimeToLocalFileTime(&file.ftLastWriteTime, &local)) {
        // File times count steps of 100 nanoseconds from firstDay. A day and a half is 129,600,000
        // milliseconds, which gives day 2,305,815 and 43,200,000 milliseconds, that is noon. If
        // the conversion to local time fails, time keeps its old value while size is already new.
        const std::uint64_t steps =
            static_cast<std::uint64_t>(local.dwHighDateTime) << 32 | local.dwLowDateTime;
        const std::uint64_t milliseconds = steps / stepsInMillisecond;
        time = ZrDbDate(firstDay + static_cast<int>(milliseconds / millisecondsInDay),
                        static_cast<int>(milliseconds % millisecondsInDay));
    }
    return Zorv::eOk;
}

bool ZrEdXrefPollingData::updateFileInfo()
{
    return checkTimeStampAndSize(fullFilename, fileTime, fileSize) == Zorv::eOk;
}

bool ZrEdXrefPollingData::updateGUID()
{
    ZrDwgFacts facts;
    if (!zrdbReadFacts(fullFilename, facts))
        return false;
    // A file without a GUID still counts as read, and the GUID known before is kept.
    if (!facts.versionGuid.empty())
        fileGUID = facts.versionGuid;
    return true;
}

// A file that is older than the last time must have been exchanged, unless the clock went back by hours.
static bool isClockShift(ZrDbDate back)
{
    constexpr int second = 1000;
    // The argument is how much older the file is now. Less than a second passes as a shift, and so
    // does a difference near a full hour within one day: 0:58 and 1:02 do, 0:03, 0:55 and 1:30
    // don't.
    const bool isMoment = back.julianDay() == 0 && back.milliseconds() < second;
    const bool isNearHour = back.minute() < 5 || back.minute() >= 56;
    return isMoment || (back.julianDay() == 0 && isNearHour && !(back.hour() == 0 && back.minute() < 5));
}

bool isXrefModified(ZrEdXrefPollingData& record, bool refresh)
{
    if (record.isRemoved)
        return false;
    // A record that already differs from what was loaded answers without touching the disk, and
    // refresh changes nothing then.
    if (record.isModified())
        return true;
    ZrEdXrefPollingData now = record;
    // If the file can't be read, the copy stays equal to the record and the answer is false.
    now.updateFileInfo();
    // Kept aside because refresh overwrites the record before the times are compared.
    ZrDbDate back = record.fileTime;
    if (refresh)
        record = now;
    if (now.isModified())
        return true;
    if (now.fileTime >= back)
        return false;
    // The size is as loaded but the file is older than last seen. From 14:00 to 11:30 means
    // another file, from 14:00 to 13:00 a shifted clock. After a refresh the record holds the
    // older time, so the next call finds no difference.
    back -= now.fileTime;
    return !isClockShift(back);
}

// Notices of a drawing

static auto named(const ZrString& name)
{
    // The lambda holds a reference to the name, so it must be used while the name lives, as the
    // searches below do.
    return [&name](const auto& record) { return record.xrefName == name; };
}

ZrEdXrefNotificationData* ZrEdXrefNotificationDatabaseData::getNotificationData(const ZrString& name)
{
    const auto found = std::ranges::find_if(records, named(name));
    // This points into a vector, so adding or removing a notice can make it invalid.
    return found == records.end() ? nullptr : &*found;
}

bool ZrEdXrefNotificationDatabaseData::removeNotificationData(const ZrString& name)
{
    const auto found = std::ranges::find_if(records, named(name));
    if (found == records.end())
        return false;
    records.erase(found);
    return true;
}

Status ZrEdXrefNotificationDatabaseData::forceIconAlert(const ZrEdXrefTrayItemState* state)
{
    if (!state)
        return Zorv::eBadArgument;
    const wchar_t *title = nullptr, *text = nullptr;
    state->getBubbleTextOverride(title, text);
    // An alert is appended without looking for an earlier one, so several can wait at once.
    addNotificationData({.xrefName = ZrEdXrefNotificationData::kTrayAlert,
                         .userName = title,
                         .computerName = text,
                         .openTime = {},
                         .hyperlinkTextOverride = {}});
    return Zorv::eOk;
}

// References of a drawing

int ZrEdXrefPollingDatabaseData::activeCount() const
{
    return static_cast<int>(std::ranges::count(records, false, &ZrEdXrefPollingData::isRemoved));
}

ZrEdXrefPollingData* ZrEdXrefPollingDatabaseData::getPollingData(const ZrString& name, bool includeRemoved)
{
    const auto found = std::ranges::find_if(records, [&](const ZrEdXrefPollingData& record) {
        return record.name == name && (includeRemoved || !record.isRemoved);
    });
    return found == records.end() ? nullptr : &*found;
}

ZrEdXrefPollingData* ZrEdXrefPollingDatabaseData::getPollingData(ZrDbObjectId block)
{
    const auto found = std::ranges::find(records, block, &ZrEdXrefPollingData::blockId);
    // Removed records are found too, which updateDataForReloadedXref relies on. A null id is
    // refused even if a record holds one.
    return block.isNull() || found == records.end() ? nullptr : &*found;
}

bool ZrEdXrefPollingDatabaseData::addPollingData(const ZrEdXrefPollingData& record)
{
    ZrEdXrefPollingData* const known = getPollingData(record.name, true);
    if (known) {
        // The old file is let go before the record is overwritten, because the new data may name
        // another file. A removed record has given up its watch already.
        if (!known->isRemoved)
            ZrApAppImp::theApp()->ignoreXref(known->fullFilename);
        if (known->blockId != record.blockId)
            stopWatchingBlock(known->blockId);
        *known = record;
    } else {
        records.push_back(record);
    }
    watchBlock(record.blockId);
    ZrApAppImp::theApp()->watchXref(record.fullFilename);
    return !known;
}

bool ZrEdXrefPollingDatabaseData::removePollingData(const ZrString& name)
{
    ZrEdXrefPollingData* const record = getPollingData(name);
    if (!record)
        return false;
    // The record stays, marked as removed, and its block is still watched, so
    // updateDataForReloadedXref can bring it back.
    ZrApAppImp::theApp()->ignoreXref(record->fullFilename);
    record->isRemoved = true;
    return true;
}

Status ZrEdXrefPollingDatabaseData::checkXrefFileChanged(ZrDbObjectId block, bool& changed)
{
    ZrEdXrefPollingData* const record = getPollingData(block);
    if (!record)
        return Zorv::eKeyNotFound;
    // Without refresh the record stays untouched. A removed reference reports no change.
    changed = isXrefModified(*record, false);
    return Zorv::eOk;
}

Status ZrEdXrefPollingDatabaseData::updateDataForReloadedXref(ZrDbObjectId block)
{
    ZrEdXrefPollingData* const record = getPollingData(block);
    if (!record)
        return Zorv::eKeyNotFound;
    // The file is watched again only if the reference had been removed. Otherwise its watch is
    // still in place.
    if (std::exchange(record->isRemoved, false))
        ZrApAppImp::theApp()->watchXref(record->fullFilename);
    return Zorv::eOk;
}

// All drawings

ZrEdXrefNotificationTaskData::Watched* ZrEdXrefNotificationTaskData::find(const ZrDbDatabase* database) const
{
    const auto found =
        std::ranges::find(m_drawings, database, [](const auto& each) { return each->polled.database; });
    return found == m_drawings.end() ? nullptr : found->get();
}

ZrEdXrefNotificationDatabaseData* ZrEdXrefNotificationTaskData::getResults(const ZrDbDatabase* database)
{
    Watched* const watched = find(database);
    return watched ? &watched->results : nullptr;
}

ZrEdXrefPollingDatabaseData*
ZrEdXrefNotificationTaskData::getPollingDatabaseData(const ZrDbDatabase* database)
{
    Watched* const watched = find(database);
    return watched ? &watched->polled : nullptr;
}

bool ZrEdXrefNotificationTaskData::addDatabase(ZrDbDatabase* database)
{
    if (!database || find(database))
        return false;
    // Each pair is allocated by itself, so pointers given out by getResults and
    // getPollingDatabaseData stay valid when the vector grows.
    m_drawings.push_back(std::make_unique<Watched>(database));
    return true;
}

bool ZrEdXrefNotificationTaskData::removeDatabase(const ZrDbDatabase* database)
{
    if (!database)
        return false;
    // The files must be let go while the records with their names still exist. Removed ones were
    // let go before.
    if (const Watched* const watched = find(database))
        for (const ZrEdXrefPollingData& record : watched->polled.records)
            if (!record.isRemoved)
                ZrApAppImp::theApp()->ignoreXref(record.fullFilename);
    return m_drawings.empty() ||
           std::erase_if(m_drawings, [=](const auto& each) { return each->polled.database == database; }) > 0;
}

bool ZrEdXrefNotificationTaskData::removeNotificationAndPollingDatabaseData(ZrDbDatabase* database,
                                                                            const ZrString& name)
{
    if (!database || name.empty())
        return false;
    if (Watched* const watched = find(database)) {
        // Erasing the notice would destroy the string if name refers to it, and the second call
        // still needs it.
        const ZrString kept = name; // may be that of the record
        watched->results.removeNotificationData(kept);
        watched->polled.removePollingData(kept);
    }
    return true;
}

bool ZrEdXrefNotificationTaskData::updateXNotifyTime()
{
    constexpr int aWeek = 7 * 24 * 60;
    const wchar_t* const text = agetenv(L"XNOTIFYTIME");
    // A missing setting counts as 0, which is out of range, so the minutes in use stay.
    const int minutes = text ? ms_wtoi(text) : 0;
    if (minutes < 1 || minutes >= aWeek || minutes == m_minutes)
        return false;
    m_minutes = minutes;
    return true;
}

static std::unique_ptr<ZrEdXrefNotificationTaskData>& taskData()
{
    // Made on first use and returned by reference, so that making and releasing act on the same
    // pointer.
    static std::unique_ptr<ZrEdXrefNotificationTaskData> data;
    return data;
}

ZrEdXrefNotificationTaskData* xrefNotificationTaskData()
{
    return taskData().get();
}

bool makeXrefNotificationTaskData()
{
    if (taskData())
        return false;
    taskData() = std::make_unique<ZrEdXrefNotificationTaskData>();
    return true;
}

void releaseXrefNotificationTaskData()
{
    taskData().reset();
}

// For programs
