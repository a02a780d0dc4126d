/*
 * Brings to a block record what its source has beside the entities: scaling and exploding rules,
 * comments, data of programs and the records in its extension dictionary. The entities must be
 * cloned first, as their mapping leads the graph, the data and the records to the copies. Records
 * come last, and what stood under their keys in the target goes before the clones come in.
 */
#include "database/clone/definitions.h"

#include "database/blocks/block_contents.h"
#include "database/clone/belongings.h"
#include "database/clone/cloner.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbXrecord.h"

namespace zr
{
namespace
{

void takeRules(const ZrDbBlockTableRecord& from, ZrDbBlockTableRecord& to, Rules wanted)
{
    // With Strict only a restriction is carried over: a source that scales freely leaves a target
    // that demands even scaling as it is.
    if (wanted == Rules::All || from.blockScaling() != ZrDbBlockTableRecord::kAny)
        to.setBlockScaling(from.blockScaling());
    if (wanted == Rules::All || !from.explodable())
        to.setExplodable(from.explodable());
    if (!from.comments().empty())
        to.setComments(from.comments());
}

ZrDbObjectIdArray recordsOf(const ZrDbBlockTableRecord& block)
{
    ZrDbObjectIdArray records;
    const ZrDbObjectPointer<ZrDbDictionary> attached(block.extensionDictionary());
    if (!attached)
        return records;
    for (ZrDbDictionaryIterator each(attached); !each.done(); each.next()) {
        const ZrRxClass* const kind = each.objectId().objectClass(); // programs keep many in one of their own
        if ((kind == ZrDbXrecord::desc() || kind == ZrDbDictionary::desc()) && !isOfOurs(each.name()))
            records.append(each.objectId());
    }
    return records;
}

// Those of before would stay, as others may refer to them.
void removeUnderKeysOf(const ZrDbObjectIdArray& records, ZrDbObjectId dictionary)
{
    const ZrDbObjectPointer<ZrDbDictionary> present(dictionary, ZrDb::kForWrite);
    for (const ZrDbObjectId record : records) {
        ZrDbObjectId before;
        if (!present || present->remove(zrdbKeyOf(record), before) != Zorv::eOk)
            continue;
        if (const ZrDbObjectPointer<ZrDbObject> old(before, ZrDb::kForWrite); old)
            old->erase();
    }
}

void takeRecords(const ZrDbObjectIdArray& records, ZrDbBlockTableRecord& to, ZrDbIdMapping copies)
{
    // The dictionary must exist before its id is read, and the old records must leave their keys
    // before the copies come.
    to.createExtensionDictionary();
    removeUnderKeysOf(records, to.extensionDictionary());
    Cloner cloner(copies, *to.database()->imp());
    cloner.takeAll(records, to.extensionDictionary());
    cloner.make();
}

} // namespace

bool isOfOurs(const ZrString& name)
{
    const ZrString begin = L"ZORV";
    // Shorter names don't match, and case doesn't count: zorv_x is ours, ZOR is not.
    return ZrString(name.substr(0, begin.size())).equalsNoCase(begin);
}

void takeDefinition(ZrDbObjectId from, ZrDbObjectId to, const ZrDbIdMapping& copies, Rules wanted)
{
    copyGraph(from, to, copies);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> original(from), block(to, ZrDb::kForWrite);
    // A null original, as for a drawing made of loose objects, ends here without rules or records.
    if (!original || !block)
        return;
    takeRules(*original, *block, wanted);
    copyDataOfPrograms(*original, *block, copies);
    if (const ZrDbObjectIdArray records = recordsOf(*original); !records.isEmpty())
        takeRecords(records, *block, copies);
}

} // namespace zr
