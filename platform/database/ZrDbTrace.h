/*
 * A filled area given by four points, which adds only constructors to ZrDbFilledArea.
 */
#pragma once

#include "database/ZrDbSolid.h"

class ZrDbTrace : public ZrDbFilledArea
{
    ZR_RX_MEMBERS(ZrDbTrace)

public:
    ZrDbTrace();
    ZrDbTrace(const ZrGePoint3d& p0, const ZrGePoint3d& p1, const ZrGePoint3d& p2, const ZrGePoint3d& p3);
};
