#include "blocks/block_references.h"

#include "application/messages.h"
#include "blocks/message_names.h"
#include "commands/machine.h"
#include "database/classic_print.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockTableRecord.h"
#include "properties/property_values.h"
#include "settings/small_services.h"

Zorv::ErrorStatus getBlockReferenceIds(ZrDbObjectId block, ZrDbObjectIdArray& references)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    return record ? record->getBlockReferenceIds(references) : record.openStatus();
}

void zredListBlocks(const ZrDbDatabase* drawing)
{
    ZrString pattern;
    if (!askText(Message::AskBlocksToList, pattern, L"*"))
        return;
    more(true);
    aprint(rcCoreMsg(Message::ListedBlocks));
    int users = 0, unnamed = 0;
    SymUtil::Iterator each(SymUtil::kBlock, drawing, SymUtil::Iterator::kPattern, L"*");
    for (; !each.done() && !usrbrk(); each.step()) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(each.getRecordId());
        if (!record || record->isLayout())
            continue;
        if (record->isAnonymous())
            ++unnamed;
        else if (wcmatch(record->getName(), pattern, true)) {
            aprintf(L"  \"%s\"\n", record->getName());
            ++users;
        }
    }
    aprintf(rcCoreMsg(Message::CountedBlocks), users, unnamed);
    more(false);
}
