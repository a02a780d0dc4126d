// A walk over a collection that may change meanwhile. Whoever got it deletes it.
#pragma once

#include "runtime/ZrRxObject.h"

class ZrRxIterator : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxIterator)

public:
    virtual bool done() const = 0;
    virtual bool next() = 0;                // false when nothing comes
    virtual ZrRxObject* object() const = 0; // null when done
};
