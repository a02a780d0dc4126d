// The files that open drawings refer to: what was loaded of each, what lies on disk now, and the changes that
// the user is to be told. Only the main thread uses it; workers get copies of single records.
#pragma once

#include <deque>
#include <memory>

#include "references/tray.h"

// One reference of a drawing.
class ZrEdXrefPollingData
{
public:
    ZrDbObjectId blockId;
    ZrString name; // of the block
    ZrString fullFilename;
    ZrDbDate resolutionTime;         // when it was loaded; all times are local
    ZrDbDate fileTime;               // when the file was last written, as last seen
    std::uint64_t resolvedSize = 0;  // bytes, when it was loaded
    std::uint64_t fileSize = 0;      // as last seen
    ZrString resolvedGUID, fileGUID; // of the save that was loaded, and of that on disk
    ZrString hyperlinkTextOverride;
    bool isRemoved = false; // nobody looks at it any more, but it may come back

    bool isModified() const { return fileSize != resolvedSize || fileTime > resolutionTime; }
    bool updateFileInfo(); // false: it can't be read, or is empty; all stays as it was
    bool updateGUID();
    // eNotFound: as above.
    static Zorv::ErrorStatus checkTimeStampAndSize(const wchar_t* path, ZrDbDate& time, std::uint64_t& size);
};

// Whether the file is another one than was loaded. A clock that was set back an hour or more, as twice a
// year, makes no other file of it. With `refresh` the record keeps what is seen.
bool isXrefModified(ZrEdXrefPollingData& record, bool refresh);

// A change that the user is to be told, or was told.
class ZrEdXrefNotificationData
{
public:
    ZrString xrefName;               // or kTrayAlert
    ZrString userName, computerName; // who saved the file; of an alert: its title and text
    ZrString openTime;
    ZrString hyperlinkTextOverride;
    bool wasNotified = false;

    static constexpr const wchar_t* kTrayAlert = L"*XrefTrayAPI*"; // a program wants it, not a reference
};

// Those of one drawing.
class ZrEdXrefNotificationDatabaseData
{
public:
    explicit ZrEdXrefNotificationDatabaseData(ZrDbDatabase* drawing) : database(drawing) {}

    void addNotificationData(const ZrEdXrefNotificationData& record) { records.push_back(record); }
    bool removeNotificationData(const ZrString& name); // false: there is none
    ZrEdXrefNotificationData* getNotificationData(const ZrString& name);
    bool hasNotificationData(const ZrString& name) { return getNotificationData(name); }
    // With the texts of the state. eBadArgument: there is no state.
    Zorv::ErrorStatus forceIconAlert(const ZrEdXrefTrayItemState* state);

    ZrDbDatabase* const database;
    std::vector<ZrEdXrefNotificationData> records;
};

class ZrEdXrefPollingDatabaseData
{
public:
    explicit ZrEdXrefPollingDatabaseData(ZrDbDatabase* drawing) : database(drawing) {}

    int activeCount() const;
    ZrEdXrefPollingData* getPollingData(const ZrString& name, bool includeRemoved = false);
    ZrEdXrefPollingData* getPollingData(ZrDbObjectId block);
    // False: there was one of that name, which has the new data now.
    bool addPollingData(const ZrEdXrefPollingData& record);
    bool removePollingData(const ZrString& name);                              // false: there is none
    Zorv::ErrorStatus checkXrefFileChanged(ZrDbObjectId block, bool& changed); // eKeyNotFound
    Zorv::ErrorStatus updateDataForReloadedXref(ZrDbObjectId block);           // eKeyNotFound

    ZrDbDatabase* const database;
    std::deque<ZrEdXrefPollingData> records;
    ZrEdXrefTrayItemReactor* trayReactor = nullptr;
    std::unique_ptr<ZrEdXrefTrayItemState> trayState;
};

// All drawings.
class ZrEdXrefNotificationTaskData
{
public:
    int databaseCount() const { return static_cast<int>(m_drawings.size()); }
    ZrDbDatabase* database(int index) const
    {
        return m_drawings[static_cast<std::size_t>(index)]->polled.database;
    }
    ZrEdXrefNotificationDatabaseData* getResults(const ZrDbDatabase* database); // null: it isn't watched
    ZrEdXrefPollingDatabaseData* getPollingDatabaseData(const ZrDbDatabase* database);
    bool hasDatabase(const ZrDbDatabase* database) { return getResults(database); }
    bool addDatabase(ZrDbDatabase* database);          // false: null, or it is there already
    bool removeDatabase(const ZrDbDatabase* database); // false: null, or others are there, but not this one
    void removeAllDatabaseData() { m_drawings.clear(); }
    // What is known of that reference, which is gone. False: a null drawing or no name.
    bool removeNotificationAndPollingDatabaseData(ZrDbDatabase* database, const ZrString& name);

    // Minutes between notices: the user's setting XNOTIFYTIME, from 1 to 10079. False: it is as before.
    bool updateXNotifyTime();
    int xNotifyTime() const { return m_minutes; }

private:
    struct Watched {
        explicit Watched(ZrDbDatabase* database) : polled(database), results(database) {}
        ZrEdXrefPollingDatabaseData polled;
        ZrEdXrefNotificationDatabaseData results;
    };
    Watched* find(const ZrDbDatabase* database) const;

    std::vector<std::unique_ptr<Watched>> m_drawings;
    int m_minutes = 5;
};

ZrEdXrefNotificationTaskData* xrefNotificationTaskData(); // null: nobody has asked for notices yet
bool makeXrefNotificationTaskData();                      // false: it is there
void releaseXrefNotificationTaskData();
