/*
 * Finds blocks that hold themselves, directly or through other blocks, and turns the reference
 * that closes such a loop into a text when the audit wants it mended. auditBlocks gathers the ids
 * from the block table and hands them one by one to a single BlockWalk, which goes depth first
 * into the blocks referred to. The states and the chain of open blocks are shared by the whole
 * walk, so a block reached again later isn't walked through a second time.
 */
#include "files/private/audit_blocks.h"

#include <unordered_map>
#include <vector>

#include "application/messages.h"
#include "database/classic_print.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAuditInfo.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbText.h"
#include "files/message_names.h"
#include "throat/machine.h"

namespace
{

class BlockWalk
{
public:
    explicit BlockWalk(ZrDbAuditInfo& audit) : m_audit(audit) {}

    // Each block is walked through once: what was found good stays good.
    void examine(ZrDbObjectId block)
    {
        State& state = m_states[block];
        if (state != State::Unknown)
            return;
        // The block is open before its references are followed, which is what stops the recursion.
        // If A holds B and B holds A, the walk meets A still open inside B and reports the
        // reference in B as "A > B > A".
        state = State::Open;
        m_chain.push_back(block);
        // The list is complete before the loop starts, so replace can add a text to this block and
        // erase a reference while it runs.
        for (const ZrDbObjectId reference : referencesIn(block)) {
            const ZrDbObjectId inner = blockOf(reference);
            if (inner.isErased())
                continue;
            if (m_states[inner] == State::Open)
                report(block, reference, inner);
            else
                examine(inner);
        }
        m_chain.pop_back();
        m_states[block] = State::Good;
    }

private:
    enum class State { Unknown, Open, Good };
    struct Hash {
        std::size_t operator()(ZrDbObjectId id) const
        {
            return std::hash<ZrDbStub*>()(static_cast<ZrDbStub*>(id));
        }
    };

    static std::vector<ZrDbObjectId> referencesIn(ZrDbObjectId block)
    {
        std::vector<ZrDbObjectId> references;
        const ZrDbSpace* const space = zrdbSpaceOf(block);
        for (ZrDbStub* entity = space ? space->first(true) : nullptr; entity;
             entity = ZrDbSpace::next(entity, true))
            if (ZrDbObjectId(entity).objectClass()->isDerivedFrom(ZrDbBlockReference::desc()))
                references.emplace_back(entity);
        return references;
    }

    static ZrDbObjectId blockOf(ZrDbObjectId reference)
    {
        const ZrDbObjectPointer<ZrDbBlockReference> open(reference);
        return open ? open->blockTableRecord() : ZrDbObjectId();
    }

    void report(ZrDbObjectId block, ZrDbObjectId reference, ZrDbObjectId inner)
    {
        const auto nameOf = [](ZrDbObjectId id) { return ZrDbSymbolUtilities::getSymbolName(id); };
        ZrString chain;
        bool isIn = false;
        // Names start at the block that closes the loop: with A, B and C open and C referring to
        // B, the result is "B > C > B".
        for (const ZrDbObjectId id : m_chain)
            if (isIn |= id == inner; isIn)
                chain += nameOf(id) + L" > ";
        const ZrString name = nameOf(inner);
        if (m_audit.reportError(reference, rcCoreMsg(Message::BlockInItself) + chain + name, L"",
                                rcCoreMsg(Message::BecomesText)))
            replace(block, reference, name);
    }

    static void replace(ZrDbObjectId block, ZrDbObjectId id, const ZrString& name)
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block, ZrDb::kForWrite);
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id, ZrDb::kForWrite);
        if (!record || !reference)
            return;
        const ZrDbDatabase& drawing = *record->database();
        auto text = std::make_unique<ZrDbText>(
            reference->position(), ZrString::format(rcCoreMsg(Message::TextOfBlock).c_str(), name.c_str()),
            drawing.textstyle(), drawing.textsize());
        text->setPropertiesFrom(reference);
        // The text goes in before the reference goes out: if it can't be added, the drawing keeps
        // the reference and unique_ptr frees the text.
        if (record->appendZrDbEntity(text.get()) != Zorv::eOk)
            return;
        // The block owns the text now, so unique_ptr has to let go of it.
        text.release()->close();
        reference->erase();
    }

    ZrDbAuditInfo& m_audit;
    std::unordered_map<ZrDbObjectId, State, Hash> m_states;
    std::vector<ZrDbObjectId> m_chain;
};

} // namespace

bool auditBlocks(ZrDbDatabase& drawing, ZrDbAuditInfo& audit)
{
    std::vector<ZrDbObjectId> blocks;
    if (const ZrDbObjectPointer<ZrDbBlockTable> table(drawing.tableId(SymbolKind::Block)); table)
        for (int i = 0; i < table->recordCount(); ++i)
            blocks.push_back(table->idAt(i));
    BlockWalk walk(audit);
    for (const ZrDbObjectId block : blocks) {
        // True means stopped; the break is noticed between blocks of the table, not inside the
        // walk through one.
        if (usrbrk())
            return true;
        if (!block.isErased())
            walk.examine(block);
    }
    return false;
}
