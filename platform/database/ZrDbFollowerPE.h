// Objects that follow others (ZrDbEditorHooks::mustFollow) and belong to a module, which attaches this to
// their class.
#pragma once

#include "database/ZrDbObject.h"

class ZrDbFollowerPE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbFollowerPE)

public:
    virtual void follow(ZrDbObjectId follower) const = 0; // it is closed
    // What it was made of has become part of another object, or another one has come in its place.
    virtual void handedOver(ZrDbObjectId /*follower*/, ZrDbObjectId /*erased*/, ZrDbObjectId /*heir*/) const
    {
    }
    // They have become one, the whole, which may be one of them. False: the follower stays beside its part.
    virtual bool joined(ZrDbObjectId /*follower*/, const ZrDbObjectIdArray& /*parts*/,
                        ZrDbObjectId /*whole*/) const
    {
        return true;
    }
    // A command has left this in several pieces, of which it is the first.
    virtual void parted(ZrDbObjectId /*follower*/, ZrDbObjectId /*curve*/) const {}
    // A parameter that its expressions may name.
    virtual void renamed(ZrDbObjectId /*follower*/, const ZrString& /*from*/, const ZrString& /*to*/) const {}
};
