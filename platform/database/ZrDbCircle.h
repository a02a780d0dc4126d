/*
 * A full circle in space as a drawing entity, set by center, normal and radius. It overrides
 * drawing, grips, stretching, offsets and parts; other curve questions, such as lengths, closest
 * points and extents, go to ZrDbCurve, which answers them from toGeCurve.
 */
#pragma once

#include "database/ZrDbCurve.h"

// Its angles begin at the X axis that belongs to the normal.
class ZrDbCircle : public ZrDbCurve
{
    ZR_RX_MEMBERS(ZrDbCircle)

public:
    ZrDbCircle();
    ZrDbCircle(const ZrGePoint3d& center, const ZrGeVector3d& normal, double radius);

    ZrGePoint3d center() const;
    double radius() const;
    ZrGeVector3d normal() const;
    double thickness() const;
    Zorv::ErrorStatus setCenter(const ZrGePoint3d& center);
    Zorv::ErrorStatus setRadius(double radius); // more than 0
    Zorv::ErrorStatus setNormal(const ZrGeVector3d& normal);
    Zorv::ErrorStatus setThickness(double thickness);

    // The inherited isPeriodic() returns this too, so it is also true.
    bool isClosed() const override { return true; }
    using ZrDbCurve::getOffsetCurves;
    // The using line keeps the base overload with a normal callable, which this override would
    // otherwise hide.
    Zorv::ErrorStatus getOffsetCurves(double distance, ZrArray<void*>& curves,
                                      ZrGe::OffsetCrvExtType corners = ZrGe::kExtend) const override;
    ZrGeCurve3d* toGeCurve() const override;
    // Returned as a ZrDbCurve since a part is open, while isClosed() here is always true.
    ZrDbCurve* part(double from, double to) const override;

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override;
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
};
