/*
 * Describes a circular arc in space by centre, normal, radius and two angles, and lets it be used
 * as a general curve. Setters answer with a status, so a refused value shows only there. Extending
 * works on parameters that run on from the start angle, while the angle getters stay within one
 * turn.
 */
#pragma once

#include "database/ZrDbCurve.h"

// Counter-clockwise about its normal from the start angle to the end angle. Equal angles make a full turn.
class ZrDbArc : public ZrDbCurve
{
    ZR_RX_MEMBERS(ZrDbArc)

public:
    ZrDbArc();
    ZrDbArc(const ZrGePoint3d& center, double radius, double startAngle, double endAngle);
    ZrDbArc(const ZrGePoint3d& center, const ZrGeVector3d& normal, double radius, double startAngle,
            double endAngle);

    ZrGePoint3d center() const;
    double radius() const;
    double startAngle() const; // 0 <= angle < a full turn, as the end
    double endAngle() const;
    // Where the end angle is the smaller one, the arc passes through 0: from 270 to 90 degrees it
    // sweeps 90 - 270 + 360 = 180. Equal angles give 360, not 0.
    double sweepAngle() const;
    ZrGeVector3d normal() const;
    double thickness() const;
    Zorv::ErrorStatus setCenter(const ZrGePoint3d& center);
    Zorv::ErrorStatus setRadius(double radius); // more than 0
    Zorv::ErrorStatus setStartAngle(double angle);
    Zorv::ErrorStatus setEndAngle(double angle);
    Zorv::ErrorStatus setNormal(const ZrGeVector3d& normal);
    Zorv::ErrorStatus setThickness(double thickness);

    // Parameters run from the start angle on, and may pass a full turn.
    using ZrDbCurve::extend;
    // An arc from 270 to 90 degrees ends at parameter 450, in radians 5/2 pi, so endAngle() can't
    // stand in for the end parameter.
    Zorv::ErrorStatus extend(double param) override;
    Zorv::ErrorStatus extend(bool atStart, const ZrGePoint3d& toPoint) override;
    using ZrDbCurve::getOffsetCurves;
    Zorv::ErrorStatus getOffsetCurves(double distance, ZrArray<void*>& curves,
                                      ZrGe::OffsetCrvExtType corners = ZrGe::kExtend) const override;
    ZrGeCurve3d* toGeCurve() const override;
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
