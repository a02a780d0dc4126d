/*
 * Clears away anonymous groups that have lost their members, and passes draw order on to new
 * objects. The purge first reads the group dictionary and gathers ids and names, then puts the ids
 * before the database, and opens the dictionary and the groups for writing only if that succeeds.
 * The draw order function hands its arguments to an overload that takes a DrawOrderPlace.
 */
#include "commandloop/drawing_upkeep.h"

#include <map>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "commandloop/message_names.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbGroup.h"
#include "documents/ZrApDocument.h"
#include "regeneration/draw_order.h"
#include "scripting/selection_sets.h"
#include "throat/CCmdThroat.h"

using Status = Zorv::ErrorStatus;

void zredPurgeEmptyAnonymousGroups(ZrApDocument* document)
{
    constexpr int many = 10000; // from then on the user may wonder what takes so long
    ZrDbDatabase* const drawing = document ? document->database() : nullptr;
    if (!drawing || document->lockMode(false) != ZrAp::kNotLocked)
        return;
    std::map<ZrDbObjectId, ZrString> names;
    ZrDbObjectIdArray empty;
    bool isTold = false;
    if (const ZrDbObjectPointer<ZrDbDictionary> groups(drawing->groupDictionaryId()); groups) {
        isTold = groups->numEntries() > many && muttering();
        if (isTold) {
            say(Message::LooksForEmptyGroups);
            GetActiveCmdThroat()->flush_tchar();
        }
        for (ZrDbDictionaryIterator each(groups); !each.done(); each.next()) {
            if (*each.name() != L'*')
                continue;
            if (const ZrDbObjectPointer<ZrDbGroup> group(each.objectId()); group && !group->numEntities()) {
                // Only noted here, because the dictionary is open for reading and the iterator
                // still walks over it. Removal goes by name, so the name is kept with the id.
                empty.append(each.objectId());
                names[each.objectId()] = each.name();
            }
        }
    }
    if (empty.isEmpty() || drawing->purge(empty) != Zorv::eOk)
        return;
    // The entries leave the dictionary before the groups are erased, so that no name leads to an
    // erased object.
    if (const ZrDbObjectPointer<ZrDbDictionary> groups(drawing->groupDictionaryId(), ZrDb::kForWrite); groups)
        for (const ZrDbObjectId id : empty)
            groups->remove(names[id]);
    for (const ZrDbObjectId id : empty)
        if (const ZrDbObjectPointer<ZrDbGroup> group(id, ZrDb::kForWrite); group)
            group->erase();
    if (isTold && !empty.isEmpty())
        say(Message::EmptyGroupsAreGone, empty.length());
}

Status zredDrawOrderInherit(ZrDbObjectId reference, const ZrArray<ZrDbObjectId>& newIds,
                            ZrEdDrawOrderCmdType kind)
{
    // The number goes over unchanged, so both enums must agree: kDrawOrderBelow arrives as 3.
    // Without the cast the function would call itself.
    return zredDrawOrderInherit(reference, newIds, static_cast<DrawOrderPlace>(kind));
}
