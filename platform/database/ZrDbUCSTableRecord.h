// A coordinate system with a name.
#pragma once

#include "database/ZrDbSymbolTable.h"
#include "geometry/points.h"

class ZrDbUCSTableRecord : public ZrDbSymbolTableRecord
{
    ZR_RX_MEMBERS(ZrDbUCSTableRecord)

public:
    ZrDbUCSTableRecord();

    ZrGePoint3d origin() const;
    ZrGeVector3d xAxis() const;
    ZrGeVector3d yAxis() const;
    // Y is made perpendicular. eBadArgument: the axes span no plane.
    Zorv::ErrorStatus setUcs(const ZrGePoint3d& origin, const ZrGeVector3d& xAxis, const ZrGeVector3d& yAxis);
};
