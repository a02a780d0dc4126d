// Stands after the vertices of a polyline, or the attributes of a block reference.
#pragma once

#include "database/ZrDbEntity.h"

class ZrDbSequenceEnd : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbSequenceEnd)

public:
    ZrDbSequenceEnd();
};
