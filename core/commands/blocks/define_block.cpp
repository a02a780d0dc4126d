// -BLOCK: makes a block of objects.
#include <algorithm>

#include "application/current_drawing.h"
#include "application/say.h"
#include "blocks/block_commands.h"
#include "blocks/block_references.h"
#include "blocks/message_names.h"
#include "blocks/private/annotative_blocks.h"
#include "blocks/private/block_choice.h"
#include "blocks/private/block_file.h"
#include "blocks/private/BlockSource.h"
#include "blocks/private/recorded_step.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/clone/cloner.h"
#include "database/coordinates.h"
#include "database/dynamic_blocks.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbField.h"
#include "database/ZrDbIdMapping.h"
#include "geometry/matrices.h"
#include "input/symbol_request.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "requests/keyword_text.h"
#include "selection/erase.h"
#include "throat/Command.h"
#include "throat/LongChange.h"
#include "variables/system_variables.h"

ZrDbObjectId newBlock(const ZrString& name)
{
    ZrDbObjectId id;
    ZrDbBlockTable* table = nullptr;
    if (curDwg->getSymbolTable(table, ZrDb::kForWrite) != Zorv::eOk)
        return id;
    auto* const block = new ZrDbBlockTableRecord;
    block->setName(name);
    if (table->add(id, block) == Zorv::eOk)
        block->close();
    else
        delete block;
    table->close();
    return id;
}

namespace
{
bool mayTakeName(const ZrString& name, ZrDbObjectId before)
{
    constexpr int asksNothing = 2;
    if (comesFromReference(before)) {
        say(Message::CantReplaceReference, name);
        return false;
    }
    return before.isNull() || getSysVarInt(L"EXPERT") >= asksNothing ||
           askYesNo({Message::RedefineBlock, name}, false).is(L"Yes");
}

// Fields that tell of objects that go into the block. From then on they tell of the copies.
struct ToldFields {
    ZrDbObjectIdArray ids;
    ZrDbIdMapping originals; // of the copies
};

// Copies of the objects, seen from the base point along the user's axes.
bool fill(ZrDbObjectId block, const BlockSource& source, ToldFields& told)
{
    ZrGeMatrix3d users;
    zrdbUcsMatrix(users);
    users.setTranslation(inWorld(source.base()).asVector());
    const ZrGeMatrix3d toBlock = users.inverse();
    ZrDbIdMapping copies;
    if (curDwg->deepCloneObjects(source.objects(), block, copies) != Zorv::eOk)
        return false;
    if (!source.objectsStay()) {
        told.ids = zr::tellingOf(copies);
        zr::tellOfCopies(told.ids, copies);
        for (const ZrDbIdPair& each : copies.pairs())
            told.originals.assign({each.value, each.key});
    }
    return std::ranges::all_of(source.objects(), [&](ZrDbObjectId id) {
        if (zr::isStopped())
            return false;
        ZrDbEntity* copy = nullptr;
        if (zrdbForceOpenObjectOnLockedLayer(copy, copies.find(id)) != Zorv::eOk)
            return true; // it belongs to another one, and has come with it
        const bool isInPlace = copy->transformBy(toBlock) == Zorv::eOk;
        copy->close();
        return isInPlace;
    });
}

// Null: it stays as it was.
ZrDbObjectId define(const ZrString& name, ZrDbObjectId before, const BlockSource& source, ToldFields& told)
{
    RecordedStep step;
    if (!before.isNull()) {
        zr::eraseContents(before);
        ZrDbEvalGraph::remove(before);
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> record(before, ZrDb::kForWrite); record)
            record->setOrigin({}); // partners' blocks have a base point beside it
    }
    const ZrDbObjectId block = before.isNull() ? newBlock(name) : before;
    if (block.isNull() || !fill(block, source, told))
        return {};
    makeAnnotative(block, source.annotations().areOn, source.annotations().followPaper);
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block, ZrDb::kForWrite); record)
        record->setBlockInsertUnits(curDwg->insunits());
    ZrDbBlockRepresentation::refresh(block);
    step.keep();
    return block;
}
} // namespace

void cchBLOCK()
{
    if (!curDwg)
        return;
    BlockSource source(L"BLOCKCREATEMODE");
    ZrString name;
    const auto refusal = [](const ZrString& typed) {
        return asksForList(typed) || mayBeNewName(typed) || isOddlyNamedBlock(typed)
                   ? FailureText()
                   : Message::BlockNameInvalid;
    };
    if (!askForName(Message::AskBlockName, name, {.refusal = refusal}).isGiven())
        return;
    if (asksForList(name)) {
        zredListBlocks(curDwg, true);
        return;
    }
    const ZrDbObjectId before = blockNamed(name);
    source.offer({zrdbIsAnnotative(before), followsPaper(before)});
    if (!mayTakeName(name, before))
        return;
    if (!source.ask())
        return;
    const LongChange all;
    ToldFields told;
    if (!before.isNull() &&
        std::ranges::any_of(source.objects(), [&](ZrDbObjectId id) { return showsBlock(id, before); }))
        say(Message::BlockShowsItself);
    else if (const ZrDbObjectId block = define(name, before, source, told); !block.isNull()) {
        tellOfKeptTexts(block);
        tellOfOtherSizes(block);
        source.applyMode([&] { return source.replaceBy(block); });
        if (!told.ids.isEmpty())
            whenBroughtBack([told] { zr::tellOfCopies(told.ids, told.originals); });
    } else if (!zr::isStopped())
        say(Message::BlockNotMade);
}

void ccBLOCK()
{
    Command::HybridCommandHelper(cchBLOCK, L"_ZorvBlockDialog", L"ZrBlock.bundle");
}
