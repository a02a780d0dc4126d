/*
 * Finds what nothing in a drawing uses any more, above all the parts that certain linetypes are
 * made of, and erases such parts. The searches rest on the database's purge, which takes an array
 * of candidates and leaves in it those that can go. Erasing repeats the search until it finds
 * nothing, as each round may free further parts. Results go into sets or arrays of the caller;
 * nothing is remembered between calls.
 */
#include "modules/documents/purging.h"

#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "properties/purging.h"
#include "questions/questions.h"
#include "variables/system_variables.h"

Zorv::ErrorStatus collectIdsForPurging(ZrDbDatabase* drawing, const ZrDbObjectIdArray& ids,
                                       ZrDbObjectIdArray& candidates)
{
    if (!drawing)
        return Zorv::eBadArgument;
    // purge narrows the very array it is given, so it works on a copy and the full list stays with
    // the caller.
    candidates = ids;
    return drawing->purge(candidates);
}

Zorv::ErrorStatus zredGetDgnDataIds(ZrDbDatabase* drawing, std::set<ZrDbObjectId>& ids)
{
    if (!drawing)
        return Zorv::eBadArgument;
    const ZrDbObjectIdArray parts = linetypeParts(*drawing);
    // Joins what the set holds already, so a caller can gather from several drawings.
    // zredGetOrphanDgnData empties its set first.
    ids.insert(parts.begin(), parts.end());
    return Zorv::eOk;
}

static ZrDbObjectIdArray unusedParts(ZrDbDatabase& drawing)
{
    ZrDbObjectIdArray unused = linetypeParts(drawing);
    drawing.purge(unused);
    return unused;
}

Zorv::ErrorStatus zredGetOrphanDgnData(ZrDbDatabase* drawing, std::set<ZrDbObjectId>& ids)
{
    // Emptied before the check, so that a failed call leaves no ids from an earlier one.
    ids.clear();
    if (!drawing)
        return Zorv::eBadArgument;
    const ZrDbObjectIdArray unused = unusedParts(*drawing);
    ids.insert(unused.begin(), unused.end());
    return Zorv::eOk;
}

// Some are only held by others that go.
int zredPurgeOrphanDgnData(ZrDbDatabase* drawing)
{
    int erased = 0;
    // If A is unused and alone holds B, the first round erases A, the second B, the third finds
    // nothing, and the result is 2.
    if (drawing)
        for (ZrDbObjectIdArray unused; !(unused = unusedParts(*drawing)).isEmpty();) {
            // What could not be erased would be found again, and the loop might not end. The count
            // of earlier rounds still stands.
            if (purgeObjectsFromDatabase(drawing, unused) != Zorv::eOk)
                break;
            erased += unused.length();
        }
    return erased;
}

void zrediPurgeEmptyDgnDict(ZrDbDatabase* drawing)
{
    ZrDbObjectId id;
    // Without a drawing the id is null and nothing is opened, so the one test below covers both
    // cases.
    const ZrDbObjectPointer<ZrDbDictionary> named(drawing ? drawing->namedObjectsDictionaryId()
                                                          : ZrDbObjectId());
    if (!named || named->getAt(linetypePartsKey, id) != Zorv::eOk)
        return;
    const ZrDbObjectPointer<ZrDbDictionary> parts(id, ZrDb::kForWrite);
    if (parts && parts->numEntries() == 0)
        parts->erase();
}

Zorv::ErrorStatus zrediGetAllDgnData(ZrDbDatabase* drawing, std::set<ZrDbObjectId>& orphans,
                                     std::set<ZrDbObjectId>& all)
{
    // zredGetDgnDataIds only adds, so the old content has to go here. If the orphans can't be had,
    // this set stays empty.
    all.clear();
    const Zorv::ErrorStatus status = zredGetOrphanDgnData(drawing, orphans);
    return status == Zorv::eOk ? zredGetDgnDataIds(drawing, all) : status;
}

bool zrediPurgeOrphanDgnData(ZrDbDatabase* drawing)
{
    return zredPurgeOrphanDgnData(drawing) > 0;
}

// What it alone holds is an orphan as soon as it is gone.
Zorv::ErrorStatus zrediPurgeDgnData(ZrDbObject* linetype)
{
    if (!linetype || !linetype->database())
        return Zorv::eNoDatabase;
    // Erased only for the time of the search, so that its parts count as unused. The last line
    // takes this back: the caller gets the linetype unerased, but without the parts it alone held.
    if (const Zorv::ErrorStatus status = linetype->erase(); status != Zorv::eOk)
        return status;
    zredPurgeOrphanDgnData(linetype->database());
    return linetype->erase(false);
}

Zorv::ErrorStatus zrediEraseBTRContents(ZrDbObject* object)
{
    // An object of another class gives null here and counts as success, so callers needn't check
    // the kind first.
    const auto* const block = ZrDbBlockTableRecord::cast(object);
    return block ? eraseContents(*block) : Zorv::eOk;
}

void zrediReSetLastInsertBlockName()
{
    setSysVarString(L"INSNAME", L"");
}
