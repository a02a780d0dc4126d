/*
 * Keeps the entities of a block as a doubly linked chain that runs through their stubs, and walks
 * it. ZrDbSpace holds both ends; the iterator stands on a stub and opens its entity when asked.
 * Erased entities stay in the chain and are passed over on the way, so erasing doesn't alter the
 * order.
 */
#include "database/open_objects.h"
#include "database/xref/references.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbEntity.h"

namespace
{

// What was never there, or is gone for good, is seen by nobody.
bool passes(const ZrDbStub* entity, bool skipErased)
{
    // Undone and Gone are skipped whatever the caller wants; Erased is a matter of choice.
    return !(entity->flags & (ZrDbStubFlag::Undone | ZrDbStubFlag::Gone)) &&
           !(skipErased && (entity->flags & ZrDbStubFlag::Erased));
}

// May return the very stub it is given, so next() and previous() start from the neighbour.
ZrDbStub* walk(ZrDbStub* entity, ZrDbStub* ZrDbStub::*way, bool skipErased)
{
    while (entity && !passes(entity, skipErased))
        entity = entity->*way;
    return entity;
}

} // namespace

ZrDbStub* ZrDbSpace::first(bool skipErased) const
{
    return walk(m_first, &ZrDbStub::next, skipErased);
}
ZrDbStub* ZrDbSpace::last(bool skipErased) const
{
    return walk(m_last, &ZrDbStub::previous, skipErased);
}
ZrDbStub* ZrDbSpace::next(const ZrDbStub* entity, bool skipErased)
{
    constexpr std::uintptr_t ahead = 1024; // bytes: most stubs lie one behind the other, a million perhaps
    // A prefetch of an address that isn't there does no harm, so the end of the slab needn't be
    // checked. The sum is made with integers because a pointer mustn't go beyond its array.
    __builtin_prefetch(reinterpret_cast<const void*>(reinterpret_cast<std::uintptr_t>(entity) + ahead));
    return walk(entity->next, &ZrDbStub::next, skipErased);
}
ZrDbStub* ZrDbSpace::previous(const ZrDbStub* entity, bool skipErased)
{
    return walk(entity->previous, &ZrDbStub::previous, skipErased);
}

void ZrDbSpace::append(ZrDbStub* entity)
{
    insert(entity, m_last);
}

// Adds a whole run by making the one joint. The caller links it inside, ends it with a null next
// and sees to the InSpace flags.
void ZrDbSpace::append(ZrDbStub* first, ZrDbStub* last)
{
    first->previous = m_last;
    (m_last ? m_last->next : m_first) = first;
    m_last = last;
}

// Null for previous puts it at the front. With A, B and previous A, the order becomes A, entity,
// B.
void ZrDbSpace::insert(ZrDbStub* entity, ZrDbStub* previous)
{
    entity->previous = previous;
    // Read before the neighbours are changed, or the rest of the chain would be lost.
    entity->next = previous ? previous->next : m_first;
    (previous ? previous->next : m_first) = entity;
    (entity->next ? entity->next->previous : m_last) = entity;
    entity->flags |= ZrDbStubFlag::InSpace;
}

void ZrDbSpace::remove(ZrDbStub* entity)
{
    (entity->previous ? entity->previous->next : m_first) = entity->next;
    (entity->next ? entity->next->previous : m_last) = entity->previous;
    // Whoever stands on this stub finds no next one afterwards, so step on before removing.
    entity->next = entity->previous = nullptr;
    entity->flags &= ~ZrDbStubFlag::InSpace;
}

ZrDbSpace* zrdbSpaceOf(ZrDbObjectId id)
{
    ZrDbStub* const stub = id;
    const ZrDbBlockTableRecord* const block = stub ? ZrDbBlockTableRecord::cast(stub->slowObject()) : nullptr;
    return block ? block->space() : nullptr;
}

bool ZrDbQuickSpaceIterator::setSpace(ZrDbObjectId block, bool skipErased)
{
    // The open entity belongs to the old position and must be closed before m_current moves.
    closeEntity();
    const ZrDbSpace* const space = zrdbSpaceOf(zr::blockShownBy(block));
    m_skipErased = skipErased;
    m_current = space ? space->first(skipErased) : nullptr;
    return m_current;
}

void ZrDbQuickSpaceIterator::setPosition(ZrDbStub* entity)
{
    closeEntity();
    // Erased ones are skipped here even if setSpace() was told to show them.
    m_current = walk(entity, &ZrDbStub::next, true);
}

ZrDbStub* ZrDbQuickSpaceIterator::nextStub()
{
    closeEntity();
    return m_current = m_current ? ZrDbSpace::next(m_current, m_skipErased) : nullptr;
}

ZrDbEntity* ZrDbQuickSpaceIterator::impEntity()
{
    // Opened at the first call and kept until the iterator moves. Erased is allowed, since the
    // walk has already chosen.
    if (!m_entity && m_current)
        zrdbOpenObject(m_entity, m_current, ZrDb::kForRead, true);
    return m_entity;
}

void ZrDbQuickSpaceIterator::closeEntity()
{
    if (m_entity)
        m_entity->close();
    m_entity = nullptr;
}
