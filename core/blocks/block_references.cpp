/*
 * Finds the references that show a block and lists a drawing's blocks, with or without external
 * references. getBlockReferenceIds adds the references of the block's representations to its own
 * direct ones. The listing asks for a pattern, sorts each record into one of the kinds in
 * BlockCounts, prints the named ones that match and closes with the totals.
 */
#include "blocks/block_references.h"

#include "application/messages.h"
#include "blocks/message_names.h"
#include "commands/machine.h"
#include "database/classic_print.h"
#include "database/dynamic_blocks.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockTableRecord.h"
#include "properties/property_values.h"
#include "settings/small_services.h"

Zorv::ErrorStatus getBlockReferenceIds(ZrDbObjectId block, ZrDbObjectIdArray& references)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    if (!record)
        return record.openStatus();
    record->getBlockReferenceIds(references);
    // A reference to a dynamic block may point at a representation instead of the block, so each
    // representation is asked too. One that cannot be opened is left out, and the result is still
    // eOk.
    for (const ZrDbObjectId each : ZrDbBlockRepresentation::all(block))
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> state(each); state) {
            // A separate array for each one, so that what was found before is kept whatever the
            // call does with its argument.
            ZrDbObjectIdArray further;
            state->getBlockReferenceIds(further);
            references.append(further);
        }
    return Zorv::eOk;
}

namespace
{
struct BlockCounts {
    int own = 0, references = 0, ofReferences = 0, unnamed = 0;
};

// "reference|name"
void listBlockOfReference(const ZrDbBlockTableRecord& block, const ZrString& quoted)
{
    const ZrString& name = block.getName();
    // For "plan|door" the part before the bar, plan, names the external reference that the block
    // came with.
    if (block.isResolved())
        aprintf(rcCoreMsg(Message::ListedOfReference), quoted, name.substr(0, name.find(L'|')));
    else
        aprintf(rcCoreMsg(Message::ListedUnresolved), quoted);
}

void listBlock(const ZrDbBlockTableRecord& block, bool withReferences, BlockCounts& counts)
{
    // Indexed by xrefStatus(), so the order and number of entries must follow its values.
    constexpr unsigned states[] = {0,
                                   Message::ReferenceIsShown,
                                   Message::ReferenceIsUnloaded,
                                   Message::ReferenceIsUnused,
                                   Message::ReferenceIsMissing,
                                   Message::ReferenceIsUnread};
    const ZrString quoted = L"\"" + block.getName() + L"\"";
    const bool isReference = block.isFromExternalReference();
    if (!isReference && !block.isDependent()) {
        // The quotes count towards the 31 columns: "door" takes 6 and is followed by 25 spaces.
        aprintf(L"  %-31s\n", quoted);
        ++counts.own;
    } else if (withReferences && isReference) {
        // Without withReferences the last two kinds are neither printed nor counted, so the totals
        // agree with the lines shown.
        aprintf(rcCoreMsg(Message::ListedReference), quoted, rcCoreMsg(states[block.xrefStatus()]));
        ++counts.references;
    } else if (withReferences) {
        listBlockOfReference(block, quoted);
        ++counts.ofReferences;
    }
}
} // namespace

void zredListBlocks(const ZrDbDatabase* drawing, bool withReferences)
{
    ZrString pattern;
    if (!askText(Message::AskBlocksToList, pattern, L"*"))
        return;
    more(true);
    aprint(rcCoreMsg(Message::ListedBlocks));
    BlockCounts counts;
    SymUtil::Iterator each(SymUtil::kBlock, drawing, SymUtil::Iterator::kPattern, L"*");
    // A break by the user ends only the loop. The totals then cover the blocks reached so far, and
    // more(false) still runs to match more(true).
    for (; !each.done() && !usrbrk(); each.step()) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(each.getRecordId());
        if (!record || record->isLayout())
            continue;
        // Unnamed blocks are counted before the pattern is looked at, so it does not affect their
        // number.
        if (record->isAnonymous())
            ++counts.unnamed;
        else if (wcmatch(record->getName(), pattern, true))
            listBlock(*record, withReferences, counts);
    }
    if (withReferences)
        aprintf(rcCoreMsg(Message::CountedWithReferences), counts.own, counts.references, counts.ofReferences,
                counts.unnamed);
    else
        aprintf(rcCoreMsg(Message::CountedBlocks), counts.own, counts.unnamed);
    more(false);
}
