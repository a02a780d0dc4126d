// The editor as applications know it: the place where they register their reactors.
#pragma once

#include "database/ZrDbEventImp.h"

class ZrEditor : public ZrDbEventImp
{
    ZR_RX_MEMBERS(ZrEditor)
};
