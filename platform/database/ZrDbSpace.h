// The entities of one block in drawing order, and the ways to walk them. Walking needs no open objects.
#pragma once

#include "database/stub.h"
#include "runtime/forward.h"
#include "runtime/status.h"

class ZrDbSpace
{
public:
    explicit ZrDbSpace(ZrDbStub* block = nullptr) : m_block(block) {}

    ZrDbStub* block() const { return m_block; }
    void setBlock(ZrDbStub* block) { m_block = block; }
    ZrDbStub* first(bool skipErased = false) const;
    ZrDbStub* last(bool skipErased = false) const;
    ZrDbStub* newest() const { return m_last; } // whatever became of it
    static ZrDbStub* next(const ZrDbStub* entity, bool skipErased = false);
    static ZrDbStub* previous(const ZrDbStub* entity, bool skipErased = false);

    void append(ZrDbStub* entity);                     // an entity in no space
    void append(ZrDbStub* first, ZrDbStub* last);      // the same for many that follow each other
    void insert(ZrDbStub* entity, ZrDbStub* previous); // the same, behind that one; null: in front of all
    void remove(ZrDbStub* entity);

    // Whether its entities are drawn at all.
    bool isGraphical() const { return m_graphical; }
    void setIsGraphical(bool, bool graphical) { m_graphical = graphical; }

private:
    ZrDbStub* m_block;
    ZrDbStub *m_first = nullptr, *m_last = nullptr;
    bool m_graphical = true;
};

// The space of a block, null when the id is no block.
ZrDbSpace* zrdbSpaceOf(ZrDbObjectId block);
// The entity lies last in that block from now on. All that refers to it stays right, and undo brings it back.
Zorv::ErrorStatus zrdbMoveToSpace(ZrDbObjectId entity, ZrDbObjectId block);
void zrdbMakeNewest(ZrDbObjectId entity); // the same within its block

// A plain walk forwards, for whoever looks at every entity that a reference to the block shows: those of
// another drawing, when the block stands for one.
class ZrDbQuickSpaceIterator
{
public:
    ZrDbQuickSpaceIterator() = default;
    ~ZrDbQuickSpaceIterator() { closeEntity(); }
    ZrDbQuickSpaceIterator(const ZrDbQuickSpaceIterator&) = delete;
    ZrDbQuickSpaceIterator& operator=(const ZrDbQuickSpaceIterator&) = delete;

    bool setSpace(ZrDbObjectId block, bool skipErased = true); // false: it has no entities
    void setPosition(ZrDbStub* entity);                        // when that one is erased, the next living one
    ZrDbStub* currentStub() const { return m_current; }
    ZrDbStub* nextStub();    // moves on; null at the end
    ZrDbEntity* impEntity(); // open for reading until the iterator moves; null when it can't be opened

private:
    void closeEntity();

    ZrDbStub* m_current = nullptr;
    ZrDbEntity* m_entity = nullptr;
    bool m_skipErased = true;
};
