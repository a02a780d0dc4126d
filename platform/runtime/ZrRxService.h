// What a module offers under a name. See registry.h.
#pragma once

#include "runtime/ZrRxObject.h"

class ZrRxGenHand;

class ZrRxService : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxService)

public:
    ZrRxService(); // belongs to the module that is being started, if one is
    ZrRxGenHand* module() const { return m_module; }

private:
    ZrRxGenHand* m_module;
};
