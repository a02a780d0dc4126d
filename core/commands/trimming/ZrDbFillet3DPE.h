// Extensions by which modules round and bevel bodies of their own classes: FILLET and CHAMFER leave
// everything to the one that hangs on the class of the first object. False: it is an object as any other.
#pragma once

#include "database/ZrDbObject.h"

struct EntityPick;

class ZrDbFillet3DPE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbFillet3DPE)

public:
    virtual bool doFillet(const EntityPick& first) = 0;
};

class ZrDbChamfer3DPE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbChamfer3DPE)

public:
    virtual bool doChamfer(const EntityPick& first) = 0;
};
