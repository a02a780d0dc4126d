#include "blocks/private/BlockSource.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "base/codes.h"
#include "blocks/block_dialogs.h"
#include "blocks/message_names.h"
#include "blocks/private/annotative_blocks.h"
#include "database/classic_print.h"
#include "database/symbol_search.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSortentsTable.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "selection/document_selections.h"
#include "selection/erase.h"
#include "selection/ZrEidSelHandler.h"
#include "variables/system_variables.h"

namespace
{
enum Mode { Convert, Retain, Delete };

// As they lie one over the other; patterns of texts follow in the order in which they were picked, for that
// is the order in which users will be asked.
ZrDbObjectIdArray selectedObjects()
{
    ZrDbObjectIdArray objects, patterns;
    for (const ent_id& each : documentSelections()->previous) {
        const ZrDbObjectId id = each.entity;
        (id.objectClass()->isDerivedFrom(ZrDbAttributeDefinition::desc()) ? patterns : objects).append(id);
    }
    const ZrDbObjectPointer<ZrDbBlockTableRecord> space(curDwg->currentSpaceId());
    if (ZrDbSortentsTable* order = nullptr; space && space->openSortentsTable(order) == Zorv::eOk) {
        order->getRelativeDrawOrder(objects);
        order->close();
    } else
        ZrDbSortentsTable().getRelativeDrawOrder(objects);
    for (const ZrDbObjectId id : patterns)
        objects.append(id);
    return objects;
}
} // namespace

void BlockSource::showMode() const
{
    constexpr unsigned names[] = {Message::ObjectsAreReplaced, Message::ObjectsStay, Message::ObjectsGo};
    aprint(rcCoreMsg(names[getSysVarInt(m_variable, Delete)]));
}

bool BlockSource::ask()
{
    showMode();
    if (!askBase() || ZrEidSelHandler().MakeEntitySelection() < 1)
        return false;
    m_objects = selectedObjects();
    return true;
}

bool BlockSource::askBase()
{
    constexpr double tolerance = 1e-6;
    constexpr int mode = 1, annotative = 2;
    const unsigned question = m_annotations ? Message::AskBlockBase : Message::AskPlainBase;
    int status;
    do
        status = askPoint(rcCoreMsg(question), m_base,
                          rcCoreMsg(m_annotations ? Message::BlockBaseOptions : Message::PlainBaseOptions));
    while ((status == mode && askMode()) || (status == annotative && askAnnotations()));
    if (status != UDStatus::Value && status != UDStatus::Null)
        return false;
    if (std::abs(m_base.z - getSysVarReal(L"ELEVATION")) >= tolerance)
        aprint(rcCoreMsg(Message::BaseNotAtElevation));
    return true;
}

bool BlockSource::askMode() const
{
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::CreateModeKeywords));
    input.prompt(rcCoreMsg(Message::AskCreateMode));
    const int option = input.GetKeyword();
    if (option > 0)
        setSysVarInt(m_variable, option - 1);
    return option != UDStatus::Cancelled;
}

bool BlockSource::askAnnotations()
{
    m_annotations->areOn = yorn(rcCoreMsg(Message::AskAnnotative), 1);
    if (!cancel())
        m_annotations->followPaper = yorn(rcCoreMsg(Message::AskFollowPaper), m_annotations->followPaper);
    return !cancel();
}

bool BlockSource::replaceBy(ZrDbObjectId block) const
{
    if (block.isNull())
        return false;
    if (BlockZCXService* const module = ZrBlockZcx::getBlockZCXService())
        return module->insertBlock(inWorld(m_base), {1, 1, 1}, angleInPlane(0), curDwg,
                                   ZrDbSymbolUtilities::getSymbolName(block)) == Zorv::eOk;
    auto reference = std::make_unique<ZrDbBlockReference>(inWorld(m_base), block);
    reference->setNormal(planeNormal());
    reference->setRotation(angleInPlane(0));
    addCurrentScale(*reference);
    return addToDrawing(std::move(reference));
}

void BlockSource::applyMode(const std::function<bool()>& replace) const
{
    const int mode = getSysVarInt(m_variable, Delete);
    if (mode == Retain || (mode == Convert && !replace()))
        return;
    // The block took whole objects, even where only parts were selected.
    SSet& selected = documentSelections()->previous;
    selected.wipe(true);
    selected.addMultiple(m_objects, false);
    erase_do_it(); // OOPS brings them back
}
