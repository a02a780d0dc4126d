/*
 * Keeps entries in a ring of links with one extra link of the list's own, whose entry is null. The
 * first entry stands after that link and the last one before it, so an empty list is that link
 * pointing to itself, and linking needs no case for the ends. An iterator is a place in the ring
 * and is done at the null entry. The list deletes its links, and the entries too when made with
 * Owns::Yes.
 */
#include "runtime/ZrRxClass.h"
#include "runtime/ZrRxGenLinkedList.h"

ZR_RX_CLASS(ZrRxTextString, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrRxGenTableEntry, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrRxGenLinkedListIterator, L"ZrRxIterator", nullptr)
ZR_RX_CLASS(ZrRxGenLinkedList, L"ZrRxObject", zrrxInstantiateClass<ZrRxGenLinkedList>)

bool ZrRxTextString::isEqualTo(const ZrRxObject* other) const
{
    const auto* text = cast(other);
    return text && m_text.equalsNoCase(text->m_text);
}

ZrRxGenTableEntry::~ZrRxGenTableEntry()
{
    delete m_key;
    delete m_value;
}

struct ZrRxGenLink {
    ZrRxGenLink *before = this, *after = this;
    ZrRxGenTableEntry* entry = nullptr; // null: the ring's own link

    void unlink()
    {
        before->after = after;
        after->before = before;
    }
    void linkAfter(ZrRxGenLink* place)
    {
        before = place;
        // Has to be read before the next line overwrites place->after.
        after = place->after;
        after->before = before->after = this;
    }
};

bool ZrRxGenLinkedListIterator::done() const
{
    return !m_link || !m_link->entry;
}

bool ZrRxGenLinkedListIterator::next()
{
    // Once done it stays there; else the ring would lead on to the first entry again.
    if (!done())
        m_link = m_link->after;
    return !done();
}

ZrRxGenTableEntry* ZrRxGenLinkedListIterator::object() const
{
    return m_link ? m_link->entry : nullptr;
}

ZrRxGenLinkedList::ZrRxGenLinkedList(Owns owns) : m_ring(new ZrRxGenLink), m_owns(owns) {}

ZrRxGenLinkedList::~ZrRxGenLinkedList()
{
    for (auto place = begin(); !place.done();) {
        ZrRxGenTableEntry* entry = take(place);
        if (m_owns == Owns::Yes)
            delete entry;
    }
    delete m_ring;
}

bool ZrRxGenLinkedList::isEmpty() const
{
    return m_ring->after == m_ring;
}

ZrRxGenTableEntry* ZrRxGenLinkedList::first() const
{
    // Null for an empty list, as the ring's own link has no entry.
    return m_ring->after->entry;
}

ZrRxGenLinkedListIterator ZrRxGenLinkedList::begin() const
{
    return ZrRxGenLinkedListIterator(m_ring->after);
}

ZrRxGenLinkedListIterator ZrRxGenLinkedList::find(const ZrRxObject* key) const
{
    auto place = begin();
    // Entries without a key are passed over. If nothing is found, the place is done.
    while (!place.done() && !(place.object()->key() && place.object()->key()->isEqualTo(key)))
        place.next();
    return place;
}

void ZrRxGenLinkedList::prepend(ZrRxGenTableEntry* entry)
{
    auto* link = new ZrRxGenLink;
    link->entry = entry;
    link->linkAfter(m_ring);
}

void ZrRxGenLinkedList::append(ZrRxGenTableEntry* entry)
{
    auto* link = new ZrRxGenLink;
    // The entry must not be null: a walk would take it for the end.
    link->entry = entry;
    link->linkAfter(m_ring->before);
}

void ZrRxGenLinkedList::moveToFront(const ZrRxGenLinkedListIterator& place)
{
    if (place.done() || place.m_link == m_ring->after)
        return;
    auto* link = const_cast<ZrRxGenLink*>(place.m_link);
    link->unlink();
    link->linkAfter(m_ring);
}

ZrRxGenTableEntry* ZrRxGenLinkedList::take(ZrRxGenLinkedListIterator& place)
{
    if (place.done())
        return nullptr;
    auto* link = const_cast<ZrRxGenLink*>(place.m_link);
    ZrRxGenTableEntry* entry = link->entry;
    // Steps on before the link is deleted, so that a loop of takes can go on. Other iterators at
    // this link must not be used any more.
    place.next();
    link->unlink();
    delete link;
    return entry;
}
