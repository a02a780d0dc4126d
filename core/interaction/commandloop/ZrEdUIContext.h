// Supplies a context menu for picked objects, or for a command while it runs.
#pragma once

#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrRxClass.h"

class ZrEdUIContext : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdUIContext)

public:
    virtual void* getMenuContext(const ZrRxClass*, const ZrArray<ZrDbObjectId>&)
    {
        return nullptr;
    } // null: none
    virtual void onCommand(unsigned /*item*/) {}
    virtual void OnUpdateMenu() {}
};
