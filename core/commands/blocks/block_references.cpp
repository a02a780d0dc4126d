#include "blocks/block_references.h"

#include <algorithm>

#include "application/say.h"
#include "blocks/message_names.h"
#include "database/block_values.h"
#include "database/classic_print.h"
#include "database/dynamic_blocks.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbXrefGraph.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "throat/machine.h"

Zorv::ErrorStatus getBlockReferenceIds(ZrDbObjectId block, ZrDbObjectIdArray& references)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    if (!record)
        return record.openStatus();
    record->getBlockReferenceIds(references);
    for (const ZrDbObjectId each : ZrDbBlockRepresentation::all(block)) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> state(each);
        if (state) {
            ZrDbObjectIdArray further;
            state->getBlockReferenceIds(further);
            references.append(further);
        } else if (state.openStatus() != Zorv::eErased) {
            return state.openStatus();
        }
    }
    return Zorv::eOk;
}

void tellOfKeptTexts(ZrDbObjectId block)
{
    zr::handValuesOver(block);
    ZrDbObjectIdArray references;
    getBlockReferenceIds(block, references);
    const auto count = std::ranges::count_if(references, [](ZrDbObjectId id) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        return reference && reference->numAttributes() > 0;
    });
    if (count)
        sayLoss(Message::SymbolsKeepTexts, static_cast<int>(count));
}

void tellOfOtherSizes(ZrDbObjectId block)
{
    ZrDbObjectIdArray references;
    for (const ZrDbObjectId each : ZrDbBlockRepresentation::ofOthers(block))
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> shown(each); shown) {
            ZrDbObjectIdArray further;
            shown->getBlockReferenceIds(further);
            references.append(further);
        }
    if (!references.isEmpty())
        sayLoss(Message::OtherSizesStay, ZrDbSymbolUtilities::getSymbolName(block), references.length());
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
    if (block.isResolved())
        say(Message::ListedOfReference, quoted, name.substr(0, name.find(L'|')));
    else
        say(Message::ListedUnresolved, quoted);
}

// References in drawings that aren't loaded are unused: only the graph knows that. Null: they aren't wanted.
void listBlock(const ZrDbBlockTableRecord& block, const ZrDbXrefGraph* graph, BlockCounts& counts)
{
    constexpr unsigned states[] = {0,
                                   Message::ReferenceIsShown,
                                   Message::ReferenceIsUnloaded,
                                   Message::ReferenceIsUnused,
                                   Message::ReferenceIsMissing,
                                   Message::ReferenceIsUnread};
    const ZrString quoted = L"\"" + block.getName() + L"\"";
    const bool isReference = block.isFromExternalReference();
    if (!isReference && !block.isDependent()) {
        aprintf(L"  %-31s\n", quoted);
        ++counts.own;
    } else if (graph && isReference) {
        const ZrDbXrefGraphNode* const node = graph->xrefNode(block.objectId());
        say(Message::ListedReference, quoted, rcCoreMsg(states[node ? node->status : block.xrefStatus()]));
        ++counts.references;
    } else if (graph) {
        listBlockOfReference(block, quoted);
        ++counts.ofReferences;
    }
}
} // namespace

void zredListBlocks(ZrDbDatabase* drawing, bool withReferences)
{
    ZrString pattern;
    if (!askText(Message::AskBlocksToList, pattern, {.byDefault = L"*", .kind = TextKind::Name}).isGiven())
        return;
    ZrDbXrefGraph graph;
    if (withReferences)
        getXrefGraphForDb(drawing, graph);
    more(true);
    say(Message::ListedBlocks);
    BlockCounts counts;
    SymUtil::Iterator each(SymUtil::kBlock, drawing, SymUtil::Iterator::kPattern, L"*");
    for (; !each.done() && !usrbrk(); each.step()) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(each.getRecordId());
        if (!record || record->isLayout())
            continue;
        if (record->isAnonymous())
            ++counts.unnamed;
        else if (wcmatch(record->getName(), pattern, true))
            listBlock(*record, withReferences ? &graph : nullptr, counts);
    }
    if (withReferences)
        say(Message::CountedWithReferences, counts.own, counts.references, counts.ofReferences,
            counts.unnamed);
    else
        say(Message::CountedBlocks, counts.own, counts.unnamed);
    more(false);
}
