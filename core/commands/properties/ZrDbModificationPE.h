// An extension that hears before and after commands show or hide layers, so that a module can do for all of
// them at once what such a change costs it.
#pragma once

#include "database/ZrDbObject.h"

class ZrDbModificationPE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbModificationPE)

public:
    enum What : unsigned { Freezing = 2, Switching = 4 };
    virtual void willModify(const ZrDbObject& object, What what) = 0;
    virtual void hasModified(const ZrDbObject& object, What what) = 0;
};
