// An extension by which objects of a module say what coordinate system they suggest to the user: UCS OBject
// asks it.
#pragma once

#include "database/ZrDbUcsPlane.h"
#include "runtime/ZrRxObject.h"

class ZrDbEntity;

class ZrEdCPlaneObjectPE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdCPlaneObjectPE)

public:
    // `pick`, in the world, is where it was clicked; null: nowhere. False: it suggests none.
    virtual bool getPlane(const ZrDbEntity& entity, const ZrGePoint3d* pick, ZrDbUcsPlane& plane) = 0;
};
