// Straight lines without an end.
#pragma once

#include "database/ZrDbCurve.h"

// What both have in common. Parameters are lengths from the base point.
class ZrDbEndlessLine : public ZrDbCurve
{
    ZR_RX_MEMBERS(ZrDbEndlessLine)

public:
    ZrGePoint3d basePoint() const;
    ZrGeVector3d direction() const;
    Zorv::ErrorStatus setBasePoint(const ZrGePoint3d& point);
    Zorv::ErrorStatus setDirection(const ZrGeVector3d& direction); // of any length but 0
    ZrDbCurve* part(double from, double to) const override;        // a line, a ray, or all of it

protected:
    ZrDbEndlessLine();

    void subList() const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override; // base, a point on it
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
};

class ZrDbRay : public ZrDbEndlessLine
{
    ZR_RX_MEMBERS(ZrDbRay)

public:
    ZrDbRay();
    ZrDbRay(const ZrGePoint3d& basePoint, const ZrGeVector3d& direction);

    ZrGeCurve3d* toGeCurve() const override;
    using ZrDbCurve::extend;
    Zorv::ErrorStatus extend(bool atStart, const ZrGePoint3d& toPoint) override; // backwards

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
};
