// A block that contains itself can't be drawn. Programs don't make such ones, but files may hold them.
#include <unordered_map>

#include "database/file/source.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbImpDatabase.h"

namespace zr
{
namespace
{

constexpr int deepestNesting = 200;

class BlockCircles
{
public:
    explicit BlockCircles(ZrDbImpDatabase& database) : m_database(database) {}

    void lookInto(ZrDbStub* block, int depth)
    {
        State& state = m_states[block];
        if (state != State::Unknown)
            return;
        state = State::Above;
        ZrDbSpace& space = *zrdbSpaceOf(block);
        for (ZrDbStub *entity = space.first(true), *next = nullptr; entity; entity = next) {
            next = ZrDbSpace::next(entity, true);
            // The class is known before the entity is built, and most are no references.
            if (!m_database.classAt(entity->classIndex)->isDerivedFrom(ZrDbBlockReference::desc()))
                continue;
            const auto* const reference = ZrDbBlockReference::cast(entity->slowObject());
            ZrDbStub* const inner = reference ? reference->blockTableRecord() : ZrDbObjectId();
            if (!inner || !zrdbSpaceOf(inner))
                continue;
            lookInto(inner, depth + 1);
            if (m_states[inner] != State::Above && depth < deepestNesting)
                continue;
            space.remove(entity);
            m_database.discard(entity);
            m_database.addReadErrors(1);
        }
        m_states[block] = State::Good;
    }

private:
    enum class State { Unknown, Above, Good };

    ZrDbImpDatabase& m_database;
    std::unordered_map<const ZrDbStub*, State> m_states;
};

} // namespace

void breakBlockCircles(ZrDbImpDatabase& database, bool withLayouts)
{
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(database.table(SymbolKind::Block));
    BlockCircles circles(database);
    for (int i = 0; i < blocks->recordCount(); ++i) {
        const ZrDbObjectId id = blocks->idAt(i);
        const auto* const block = ZrDbBlockTableRecord::cast(static_cast<ZrDbStub*>(id)->slowObject());
        if (block && (withLayouts || !block->isLayout()))
            circles.lookInto(id, 0);
    }
}

} // namespace zr
