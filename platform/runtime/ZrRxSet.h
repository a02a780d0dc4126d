// Objects, each once, in the order in which they came. They belong to others.
#pragma once

#include "runtime/ZrRxIterator.h"

struct ZrRxSetMembers;

class ZrRxSet : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxSet)

public:
    ZrRxSet();
    ~ZrRxSet() override;
    ZrRxSet(const ZrRxSet&) = delete;

    bool add(ZrRxObject* object); // false when null or already there
    bool removeByPointer(const ZrRxObject* object);
    bool contains(const ZrRxObject* object) const;
    bool isEmpty() const { return count() == 0; }
    int count() const;
    void clear();
    // Passes over what is removed meanwhile, and comes to what is added.
    ZrRxIterator* newIterator() const;

private:
    ZrRxSetMembers* m_members;
};
