#include "modules/documents/purging.h"

#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "properties/purging.h"
#include "questions/questions.h"

Zorv::ErrorStatus collectIdsForPurging(ZrDbDatabase* drawing, const ZrDbObjectIdArray& ids,
                                       ZrDbObjectIdArray& candidates)
{
    if (!drawing)
        return Zorv::eBadArgument;
    candidates = ids;
    return drawing->purge(candidates);
}

Zorv::ErrorStatus zredGetDgnDataIds(ZrDbDatabase* drawing, std::set<ZrDbObjectId>& ids)
{
    if (!drawing)
        return Zorv::eBadArgument;
    const ZrDbObjectIdArray parts = linetypeParts(*drawing);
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
    if (drawing)
        for (ZrDbObjectIdArray unused; !(unused = unusedParts(*drawing)).isEmpty();) {
            if (purgeObjectsFromDatabase(drawing, unused) != Zorv::eOk)
                break;
            erased += unused.length();
        }
    return erased;
}

void zrediPurgeEmptyDgnDict(ZrDbDatabase* drawing)
{
    ZrDbObjectId id;
    const ZrDbObjectPointer<ZrDbDictionary> named(drawing ? drawing->namedObjectsDictionaryId()
                                                          : ZrDbObjectId());
    if (!named || named->getAt(linetypePartsKey, id) != Zorv::eOk)
        return;
    const ZrDbObjectPointer<ZrDbDictionary> parts(id, ZrDb::kForWrite);
    if (parts && parts->numEntries() == 0)
        parts->erase();
}
