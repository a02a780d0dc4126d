/*
 * Makes a block from selected objects, or gives an existing block new contents. cchBLOCK asks for
 * the name, the base point and the objects, and changes nothing until all the answers and checks
 * are through. Then the block record is created or emptied, copies of the objects are moved into
 * its coordinates, and the originals are erased. A redefined block keeps its record, so references
 * already in the drawing show the new contents after their regeneration.
 */
#include "blocks/block_commands.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "blocks/message_names.h"
#include "blocks/private/block_file.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/symbol_names.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbIdMapping.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "selection/document_selections.h"
#include "selection/erase.h"
#include "transform/ZrEidSelHandler.h"
#include "variables/system_variables.h"

namespace
{
// False: cancelled. Enter leaves the text.
bool askName(const ZrString& question, ZrString& name)
{
    ZrString typed;
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(L"%s", question);
    input.gline(typed);
    if (!typed.empty())
        name = typed;
    // Enter at a question without a preset text also counts as no name and ends the command.
    return !cancel() && !name.empty();
}

// --- -BLOCK

ZrDbObjectId newBlock(const ZrString& name)
{
    ZrDbObjectId id;
    ZrDbBlockTable* table = nullptr;
    if (curDwg->getSymbolTable(table, ZrDb::kForWrite) != Zorv::eOk)
        return id;
    auto* const block = new ZrDbBlockTableRecord;
    block->setName(name);
    // Once added, the record belongs to the table and is only closed; a refused one is still ours
    // and must be deleted. The id then stays null.
    if (table->add(id, block) == Zorv::eOk)
        block->close();
    else
        delete block;
    table->close();
    return id;
}

void eraseContents(ZrDbObjectId block)
{
    ZrDbQuickSpaceIterator walk;
    ZrDbObjectIdArray ids;
    // The ids are gathered first, so that the walk does not run over contents that are being
    // erased.
    for (walk.setSpace(block); walk.currentStub(); walk.nextStub())
        ids.append(walk.currentStub());
    for (const ZrDbObjectId id : ids)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite); entity)
            entity->erase();
}

// Copies of the objects, seen from the base point along the user's axes.
void fill(ZrDbObjectId block, const ZrDbObjectIdArray& objects, const ZrGePoint3d& base)
{
    ZrGeMatrix3d users;
    zrdbUcsMatrix(users);
    // The matrix leads from the block to the world: the user's axes, with the base point as
    // origin. Its inverse therefore takes world points into the block. With world axes and base
    // (10,5,0), a point at (12,5,0) lands at (2,0,0).
    users.setTranslation(inWorld(base).asVector());
    const ZrGeMatrix3d toBlock = users.inverse();
    ZrDbIdMapping copies;
    if (curDwg->deepCloneObjects(objects, block, copies) != Zorv::eOk)
        return;
    // The mapping leads from each original to its copy; only the copies are moved.
    for (const ZrDbObjectId id : objects)
        if (const ZrDbObjectPointer<ZrDbEntity> copy(copies.find(id), ZrDb::kForWrite); copy)
            copy->transformBy(toBlock);
}
} // namespace

void cchBLOCK()
{
    ZrString name;
    if (!curDwg || !askName(rcCoreMsg(Message::AskBlockName), name))
        return;
    if (!zrdbIsValidSymbolName(name, false)) {
        aprintf(rcCoreMsg(Message::BlockNameInvalid), name);
        return;
    }
    ZrDbObjectId block = blockNamed(name);
    if (!block.isNull() && !yorn(ZrString::format(rcCoreMsg(Message::RedefineBlock), name), 0))
        return;
    ZrGePoint3d base;
    const int status = askPoint(rcCoreMsg(Message::AskBlockBase), base);
    // Enter is accepted for the base point. The selection starts only when that question was
    // answered, and an empty one ends the command.
    if ((status != UDStatus::Value && status != UDStatus::Null) ||
        ZrEidSelHandler().MakeEntitySelection() < 1)
        return;
    ZrDbObjectIdArray objects;
    for (const ent_id& each : *GetDocGlobals()->GetEntitySelectionSetPtr())
        objects.append(each.entity);
    // An object that shows the old block would, once inside it, make the block contain itself. A
    // new block needs no test, since nothing can show it yet.
    if (!block.isNull() &&
        std::ranges::any_of(objects, [&](ZrDbObjectId id) { return showsBlock(id, block); })) {
        aprint(rcCoreMsg(Message::BlockShowsItself));
        return;
    }
    // Kept apart, because newBlock fills in the id that tells the two cases apart.
    const bool isNew = block.isNull();
    if (isNew)
        block = newBlock(name);
    else
        eraseContents(block);
    fill(block, objects, base);
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block); record && !isNew)
        record->queueBlkRefsForRegen();
    erase_do_it(); // OOPS brings them back
}

void ccBLOCK()
{
    cchBLOCK();
}
