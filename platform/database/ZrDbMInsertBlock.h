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
                     double columnStep, double rowStep);

    int columns() const;
    int rows() const;
    double columnStep() const; // along the rotated axes, not scaled
    double rowStep() const;
    Zorv::ErrorStatus setColumns(int count);
    Zorv::ErrorStatus setRows(int count);
    Zorv::ErrorStatus setColumnStep(double distance);
    Zorv::ErrorStatus setRowStep(double distance);
};
