// A block in rows and columns, as one entity.
#pragma once

#include "database/ZrDbBlockReference.h"

class ZrDbMInsertBlock : public ZrDbBlockReference
{
    ZR_RX_MEMBERS(ZrDbMInsertBlock)

public:
    static constexpr int mostPlaces = 32767; // in a row or a column

    ZrDbMInsertBlock();
    ZrDbMInsertBlock(const ZrGePoint3d& position, ZrDbObjectId block, int columns, int rows,
                     double columnSpacing, double rowSpacing);

    int columns() const;
    int rows() const;
    double columnSpacing() const; // along the rotated axes, not scaled
    double rowSpacing() const;
    Zorv::ErrorStatus setColumns(int count);
    Zorv::ErrorStatus setRows(int count);
    Zorv::ErrorStatus setColumnSpacing(double distance);
    Zorv::ErrorStatus setRowSpacing(double distance);
};
