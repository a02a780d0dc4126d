// The editor as applications know it: the place where they register their reactors.
#pragma once

#include "database/ZrRxEvent.h"

class ZrEditor : public ZrRxEvent
{
    ZR_RX_MEMBERS(ZrEditor)

public:
};
