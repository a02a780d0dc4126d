// What the user is told about referenced drawings: that one has changed, or can't be reached.
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrXrefNotificationInfo.h"
#include "database/external_references.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "documents/ZrApDocManager.h"
#include "references/message_names.h"
#include "references/watch_data.h"
#include "references/watch_reactors.h"
#include "variables/system_variables.h"

namespace
{

// Marks the block as changed on disk. True: it is one that the user sees. A block that is gone, or has
// another name now, is forgotten.
bool markChanged(ZrDbDatabase* database, const ZrString& name)
{
    // Without a current drawing the id is null, no table opens, and the answer is false.
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(curDwg ? curDwg->tableId(SymbolKind::Block)
                                                          : ZrDbObjectId());
    ZrDbObjectId id;
    if (!blocks)
        return false;
    if (blocks->getAt(name, id) != Zorv::eOk) {
        // The name no longer leads to a block, so its record is removed from both lists, or it
        // would come up again each time.
        if (ZrEdXrefNotificationTaskData* const data = xrefNotificationTaskData())
            data->removeNotificationAndPollingDatabaseData(database, name);
        return false;
    }
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    if (!block)
        return false;
    // An unloaded reference is marked as well, but the answer for it is false, since the user
    // doesn't see it.
    block->setXrefNotified(true);
    return !block->isUnloaded();
}

// "site - anna, drafting-2"
ZrString detailsOf(const ZrEdXrefNotificationData& record)
{
    // Each part needs the one before it: without a user the computer isn't named either, even if
    // it is known.
    const ZrString start = rcCoreMsg(Message::ReferenceChanged);
    if (record.userName.empty())
        return ZrString::format(L"%ls %ls", start, record.xrefName);
    if (record.computerName.empty())
        return ZrString::format(L"%ls %ls - %ls", start, record.xrefName, record.userName);
    return ZrString::format(L"%ls %ls - %ls, %ls", start, record.xrefName, record.userName,
                            record.computerName);
}

} // namespace

bool ZrApAppImp::showAnyXrefNotifications(ZrEdXrefNotificationDatabaseData* data)
{
    const ZrApDocument* const active = zrDocManagerPtr() ? zrDocManagerPtr()->mdiActiveDocument() : nullptr;
    if (!active)
        return false;
    // Callers may pass the data; otherwise those of the active drawing are looked up.
    if (!data && xrefNotificationTaskData())
        data = xrefNotificationTaskData()->getResults(active->database());
    if (!data || !data->database)
        return false;
    int seen = 0;
    std::vector<ZrString> names; // the list gets shorter on the way
    for (const ZrEdXrefNotificationData& record : data->records)
        if (!record.wasNotified)
            names.push_back(record.xrefName);
    // A tray alert has no block behind it and counts without being looked up. With three new
    // names, one of them gone and one unloaded, seen becomes 1.
    for (const ZrString& name : names)
        seen += name == ZrEdXrefNotificationData::kTrayAlert || markChanged(data->database, name);
    ZrDocGlobals* const globals = GetDocGlobals();
    // If nothing that changed is visible, the status bar stays as it is.
    if (seen == 0 || !globals)
        return false;
    ChangeXrefIconOnStatusBar(*globals, true, false, true, false);
    constexpr int withBubble = 2;
    // With other values only the icon changes. The records then aren't marked as told, because
    // that happens in showXrefBubbleMessage, and the next call takes them up again.
    if (getSysVarInt(L"XREFNOTIFY") == withBubble)
        showXrefBubbleMessage(data);
    return true;
}

bool ZrApAppImp::showXrefBubbleMessage(ZrEdXrefNotificationDatabaseData* data)
{
    if (!data || data->records.empty())
        return false;
    // Title and text go by all records, the details only by new ones. With three records, two of
    // them told before, the title speaks of several while the details name the third.
    const bool isOne = data->records.size() == 1;
    const ZrString title =
        rcCoreMsg(isOne ? Message::OneReferenceChangedTitle : Message::ReferencesChangedTitle);
    ZrString text = rcCoreMsg(isOne ? Message::OneReferenceChangedText : Message::ReferencesChangedText);
    ZrString details = rcCoreMsg(Message::SeveralReferencesChanged);
    ZrStringArray names;
    const ZrEdXrefNotificationData* fresh = nullptr;
    int count = 0;
    for (ZrEdXrefNotificationData& record : data->records) {
        // Names that were told before are passed on too; only the count leaves them out.
        names.append(record.xrefName);
        // Marks the record as told and looks at its former state in one step, so a second call
        // finds nothing new.
        if (std::exchange(record.wasNotified, true))
            continue;
        // Ends up at the last new record. It is used only if there is exactly one, and the list
        // doesn't change in between, so the pointer holds.
        fresh = &record;
        ++count;
    }
    if (count == 0)
        return false;
    if (count == 1) {
        // A text that comes with the record takes the place of the composed one.
        details = fresh->hyperlinkTextOverride.empty() ? detailsOf(*fresh) : fresh->hyperlinkTextOverride;
        // A tray alert carries its text in the field for the user and its details in that for the
        // computer. They win even over an override.
        if (fresh->xrefName == ZrEdXrefNotificationData::kTrayAlert) {
            text = fresh->userName;
            details = fresh->computerName;
        }
    }
    showXrefNotification({names, title, text, details, ZrXrefNotificationInfo::Changed});
    return true;
}

bool ZrApAppImp::showOfflineXrefNotifications()
{
    ZrDbObjectIdArray ids;
    // Fills the ids; false means that there is nothing to tell.
    if (!zrdbComparableXref(curDwg, ids))
        return false;
    const ZrString text = rcCoreMsg(Message::ReferencesOfflineText);
    ZrString title = rcCoreMsg(Message::ReferencesOfflineTitle), details = rcCoreMsg(Message::SeveralOffline);
    ZrStringArray names;
    // Only a single reference is named. With two or more, the list of names stays empty and the
    // general wording is kept.
    if (ids.length() == 1) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(ids[0]);
        const ZrString name = block ? block->getName() : ZrString();
        // The author is known only if the block's drawing is there. Without a name the details
        // stay a plain sentence, but the title still speaks of one reference.
        const ZrDbDatabase* const drawing = block ? block->xrefDatabase() : nullptr;
        const ZrString author = drawing ? drawing->lastSavedBy() : ZrString();
        title = rcCoreMsg(Message::OneReferenceOfflineTitle);
        details = rcCoreMsg(Message::ReferenceOffline);
        if (!name.empty()) {
            names.append(name);
            details = author.empty() ? ZrString::format(L"%ls %ls", details, name)
                                     : ZrString::format(L"%ls %ls - by %ls", details, name, author);
        }
    }
    showXrefNotification({names, title, text, details, ZrXrefNotificationInfo::Offline});
    return true;
}
