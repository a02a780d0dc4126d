// A block that contains itself can't be drawn. Programs don't make such ones, but files may hold them.
#include <memory>
#include <unordered_map>

#include "database/file/source.h"
#include "database/host/texts.h"
#include "database/message_names.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbText.h"

namespace zr
{
namespace
{

// Counted from 0 at the block that the walk starts with. A reference found in a block at depth 200
// is dropped even if its target is Good.
constexpr int deepestNesting = 200;

class BlockCircles
{
public:
    explicit BlockCircles(ZrDbImpDatabase& database) : m_database(database) {}

    // Goes depth first, and a block is Above while its own references are followed. Say A holds B
    // and B holds A: starting at A, the reference in B meets A still Above and is replaced by a
    // text. B becomes Good, and the reference in A stays.
    void lookInto(ZrDbStub* block, int depth)
    {
        State& state = m_states[block];
        if (state != State::Unknown)
            return;
        state = State::Above;
        ZrDbSpace& space = *zrdbSpaceOf(block);
        for (ZrDbStub *entity = space.first(true), *next = nullptr; entity; entity = next) {
            // Taken before the entity may be removed, as it can't lead on afterwards.
            next = ZrDbSpace::next(entity, true);
            // The class is known before the entity is built, and most are no references.
            if (!m_database.classAt(entity->classIndex)->isDerivedFrom(ZrDbBlockReference::desc()))
                continue;
            const auto* const reference = ZrDbBlockReference::cast(entity->slowObject());
            ZrDbStub* const inner = reference ? reference->blockTableRecord() : ZrDbObjectId();
            // A reference without a readable block is kept as it is. The nested call needs a space
            // to walk through.
            if (!inner || !zrdbSpaceOf(inner))
                continue;
            lookInto(inner, depth + 1);
            if (m_states[inner] != State::Above && depth < deepestNesting)
                continue;
            // The note comes first: it takes position and properties from the reference, which is
            // discarded below.
            leaveNote(block, *reference, inner);
            space.remove(entity);
            m_database.discard(entity);
            m_database.addReadErrors(1);
        }
        m_states[block] = State::Good;
    }

private:
    // Where the reference was, a text names its block.
    void leaveNote(ZrDbStub* block, const ZrDbBlockReference& reference, ZrDbObjectId inner)
    {
        const ZrString name = ZrDbSymbolUtilities::getSymbolName(inner);
        // The name is recorded even if the block can't be opened for the text.
        m_database.source().circles.push_back(name);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block, ZrDb::kForWrite);
        if (!record)
            return;
        const ZrDbHeader& header = m_database.header();
        auto text = std::make_unique<ZrDbText>(
            reference.position(), ZrString::format(databaseText(Message::BlockLeftOut).c_str(), name),
            header.textstyle(), header.textsize());
        text->setPropertiesFrom(&reference);
        // Once appended, the text belongs to the database and is only closed. Otherwise the
        // pointer deletes it.
        if (record->appendZrDbEntity(text.get()) == Zorv::eOk)
            text.release()->close();
    }

    // Unknown has to stay first: the map creates missing entries with the value zero.
    enum class State { Unknown, Above, Good };

    ZrDbImpDatabase& m_database;
    std::unordered_map<const ZrDbStub*, State> m_states;
};

} // namespace

void breakBlockCircles(ZrDbImpDatabase& database, bool withLayouts)
{
    if (database.numbersOf(ZrDbBlockReference::desc()).empty())
        return;
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(database.table(SymbolKind::Block));
    // One object for all blocks, so that what is Good already isn't walked again.
    BlockCircles circles(database);
    for (int i = 0; i < blocks->recordCount(); ++i) {
        const ZrDbObjectId id = blocks->idAt(i);
        const auto* const block = ZrDbBlockTableRecord::cast(static_cast<ZrDbStub*>(id)->slowObject());
        if (block && (withLayouts || !block->isLayout()))
            circles.lookInto(id, 0);
    }
}

} // namespace zr
