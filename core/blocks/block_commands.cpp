#include "blocks/block_commands.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "blocks/message_names.h"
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
    return !cancel() && !name.empty();
}

ZrDbObjectId blockOf(const ZrString& name)
{
    ZrDbObjectId id;
    ZrDbSymbolUtilities::getBlockId(id, name, curDwg);
    return id;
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
    for (walk.setSpace(block); walk.currentStub(); walk.nextStub())
        ids.append(walk.currentStub());
    for (const ZrDbObjectId id : ids)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite); entity)
            entity->erase();
}

bool shows(ZrDbObjectId entity, ZrDbObjectId block)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(entity);
    if (!reference)
        return false;
    if (reference->blockTableRecord() == block)
        return true;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(reference->blockTableRecord()); walk.currentStub(); walk.nextStub())
        if (shows(walk.currentStub(), block))
            return true;
    return false;
}

// Copies of the objects, seen from the base point along the user's axes.
void fill(ZrDbObjectId block, const ZrDbObjectIdArray& objects, const ZrGePoint3d& base)
{
    ZrGeMatrix3d users;
    zrdbUcsMatrix(users);
    users.setTranslation(toWorld(base).asVector());
    const ZrGeMatrix3d toBlock = users.inverse();
    ZrDbIdMapping copies;
    if (curDwg->deepCloneObjects(objects, block, copies) != Zorv::eOk)
        return;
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
    ZrDbObjectId block = blockOf(name);
    if (!block.isNull() && !yorn(ZrString::format(rcCoreMsg(Message::RedefineBlock), name), 0))
        return;
    ZrGePoint3d base;
    const int status = askPoint(rcCoreMsg(Message::AskBlockBase), base);
    if ((status != UDStatus::Value && status != UDStatus::Null) ||
        ZrEidSelHandler().MakeEntitySelection() < 1)
        return;
    ZrDbObjectIdArray objects;
    for (const ent_id& each : *GetDocGlobals()->GetEntitySelectionSetPtr())
        objects.append(each.entity);
    if (!block.isNull() && std::ranges::any_of(objects, [&](ZrDbObjectId id) { return shows(id, block); })) {
        aprint(rcCoreMsg(Message::BlockShowsItself));
        return;
    }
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

// --- -INSERT

namespace
{
class NewReference
{
public:
    explicit NewReference(ZrDbObjectId block) : m_block(block) {}

    void run()
    {
        if (!askPlace() || (!m_hasFactors && !askFactors()) || (!m_hasAngle && !askAngle()))
            return;
        std::unique_ptr<ZrDbBlockReference> reference = make();
        addAttributes(*reference);
        addToDrawing(std::move(reference));
    }

private:
    std::unique_ptr<ZrDbBlockReference> make() const
    {
        auto made = std::make_unique<ZrDbBlockReference>(toWorld(m_place), m_block);
        ZrGeVector3d direction(std::cos(m_angle), std::sin(m_angle), 0);
        cvutlv(direction.data(), direction.data());
        made->setNormal(planeNormal());
        made->setBlockScale(m_factors);
        made->setRotation(angleOf(direction));
        return made;
    }

    bool askPlace()
    {
        enum Option { Scale = 1, Rotate };
        for (;;) {
            const int status = askPoint(rcCoreMsg(Message::AskInsertPoint), m_place,
                                        rcCoreMsg(Message::InsertOptions), [&] { return make(); });
            if (status == Scale)
                m_hasFactors = askFactor(Message::AskInsertScale, m_factors.sx) != UDStatus::Cancelled;
            else if (status == Rotate)
                m_hasAngle = askAngle();
            else
                return status == UDStatus::Value;
            if (status == Scale)
                m_factors.sy = m_factors.sz = m_factors.sx;
        }
    }

    static int askFactor(unsigned question, double& factor)
    {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::NotZero, nullptr);
        input.prompt(rcCoreMsg(question));
        return input.GetReal(&factor);
    }

    bool askFactors()
    {
        if (askFactor(Message::AskXFactor, m_factors.sx) == UDStatus::Cancelled)
            return false;
        m_factors.sy = m_factors.sx;
        m_factors.sz = std::abs(m_factors.sx);
        return askFactor(Message::AskYFactor, m_factors.sy) != UDStatus::Cancelled;
    }

    bool askAngle()
    {
        setLastInputPoint(m_place);
        CZrGetUserInput input(InputControl::AllowNull | InputControl::FromLastPoint, nullptr);
        input.prompt(rcCoreMsg(Message::AskInsertAngle), m_angle);
        return input.GetOrientationAngle(&m_angle) != UDStatus::Cancelled;
    }

    // Their values are asked for unless ATTREQ is 0.
    void addAttributes(ZrDbBlockReference& reference) const
    {
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(m_block); walk.currentStub(); walk.nextStub()) {
            const ZrDbObjectPointer<ZrDbAttributeDefinition> pattern(walk.currentStub());
            if (!pattern || pattern->isConstant())
                continue;
            auto attribute = std::make_unique<ZrDbAttribute>();
            attribute->setAttributeFromBlock(pattern, reference.blockTransform());
            ZrString value = pattern->textString();
            const ZrString& question = pattern->prompt().empty() ? pattern->tag() : pattern->prompt();
            if (!pattern->isPreset() && getSysVarInt(L"ATTREQ", 1) &&
                askName(ZrString::format(rcCoreMsg(Message::AskAttribute), question, value), value))
                attribute->setTextString(value);
            if (reference.appendAttribute(attribute.get()) == Zorv::eOk)
                attribute.release();
        }
    }

    const ZrDbObjectId m_block;
    ZrGePoint3d m_place; // local
    ZrGeScale3d m_factors{1, 1, 1};
    double m_angle = 0;
    bool m_hasFactors = false, m_hasAngle = false;
};

void listBlocks()
{
    aprint(rcCoreMsg(Message::ListedBlocks));
    for (SymUtil::Iterator each(SymUtil::kBlock, curDwg, SymUtil::Iterator::kPattern, L"*"); !each.done();
         each.step())
        if (each.recordName().front() != L'*')
            aprintf(L"  %s\n", each.recordName());
}
} // namespace

void cchINSERT()
{
    ZrString name = getSysVarString(L"INSNAME");
    if (!curDwg || !askName(ZrString::format(rcCoreMsg(Message::AskInsertName), name), name))
        return;
    if (name == L"?")
        return listBlocks();
    const ZrDbObjectId block = blockOf(name);
    if (block.isNull()) {
        aprintf(rcCoreMsg(Message::NoSuchBlock), name);
        return;
    }
    setSysVarString(L"INSNAME", name);
    NewReference(block).run();
}

void ccINSERT()
{
    cchINSERT();
}
