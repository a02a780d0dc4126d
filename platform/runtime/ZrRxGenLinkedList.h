// An ordered list of keys with values. Entries keep their places when others move or go.
#pragma once

#include "runtime/ZrRxIterator.h"
#include "runtime/ZrString.h"

struct ZrRxGenLink;

class ZrRxTextString : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxTextString)

public:
    explicit ZrRxTextString(const wchar_t* text) : m_text(text) {}

    const ZrString& text() const { return m_text; }
    bool isEqualTo(const ZrRxObject* other) const override; // ignores case

private:
    ZrString m_text;
};

// Owns its key and its value.
class ZrRxGenTableEntry : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxGenTableEntry)

public:
    ZrRxGenTableEntry(ZrRxObject* key, ZrRxObject* value) : m_key(key), m_value(value) {}
    ~ZrRxGenTableEntry() override;
    ZrRxGenTableEntry(const ZrRxGenTableEntry&) = delete;

    ZrRxObject* key() const { return m_key; }
    ZrRxObject* value() const { return m_value; }

private:
    ZrRxObject *m_key, *m_value;
};

// A place in a list. It stays good until its entry leaves the list.
class ZrRxGenLinkedListIterator : public ZrRxIterator
{
    ZR_RX_MEMBERS(ZrRxGenLinkedListIterator)

public:
    explicit ZrRxGenLinkedListIterator(const ZrRxGenLink* link = nullptr) : m_link(link) {}

    bool done() const override;
    bool next() override;
    ZrRxGenTableEntry* object() const override;

private:
    friend class ZrRxGenLinkedList;
    const ZrRxGenLink* m_link;
};

class ZrRxGenLinkedList : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxGenLinkedList)

public:
    enum class Owns : bool { No, Yes };

    explicit ZrRxGenLinkedList(Owns owns = Owns::Yes);
    ~ZrRxGenLinkedList() override;
    ZrRxGenLinkedList(const ZrRxGenLinkedList&) = delete;

    bool isEmpty() const;
    ZrRxGenTableEntry* first() const; // null when empty
    ZrRxGenLinkedListIterator begin() const;
    ZrRxGenLinkedListIterator find(const ZrRxObject* key) const; // by the keys' own equality; done: missing
    void prepend(ZrRxGenTableEntry* entry);
    void append(ZrRxGenTableEntry* entry);
    void moveToFront(const ZrRxGenLinkedListIterator& place);
    // The iterator moves on; the entry is the caller's.
    ZrRxGenTableEntry* take(ZrRxGenLinkedListIterator& place);

private:
    ZrRxGenLink* m_ring; // its own link stands before the first and after the last
    Owns m_owns;
};
