// An extension by which a module joins objects of its own class: JOIN asks it first, and does nothing more
// when it answers true.
#pragma once

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrRxObject.h"

class ZrEdJoinHook : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdJoinHook)

public:
    // The user has picked an object to which others shall be joined: the hook asks him for them.
    virtual bool joinWithSource(ZrDbObjectId source) = 0;
    // Several objects, the source among them.
    virtual bool joinSelection(ZrDbObjectId source, const ZrDbObjectIdArray& selected) = 0;
};
