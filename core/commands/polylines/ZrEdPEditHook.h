// An extension by which a module edits polylines and the like of its own class: PEDIT asks it first, and ends
// when it answers true.
#pragma once

#include "database/ZrDbObject.h"

class ZrEdPEditHook : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdPEditHook)

public:
    virtual bool editPolyline(ZrDbObjectId picked) = 0;
    virtual bool editPolylines(const ZrDbObjectIdArray& selected) = 0; // one of them, or more, are its own
};
