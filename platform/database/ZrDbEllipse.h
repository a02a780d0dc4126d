#pragma once

#include "database/ZrDbCurve.h"

// Points are centre + cos(t) major axis + sin(t) minor axis. The minor axis is the shorter one, or as long.
class ZrDbEllipse : public ZrDbCurve
{
    ZR_RX_MEMBERS(ZrDbEllipse)

public:
    ZrDbEllipse();
    ZrDbEllipse(const ZrGePoint3d& center, const ZrGeVector3d& normal, const ZrGeVector3d& majorAxis,
                double axisRatio, double startParam = 0, double endParam = 6.28318530717958647692);

    // The ratio is that of minor to major radius, more than 0 and 1 at most. Equal parameters make it whole.
    Zorv::ErrorStatus set(const ZrGePoint3d& center, const ZrGeVector3d& normal,
                          const ZrGeVector3d& majorAxis, double axisRatio, double startParam = 0,
                          double endParam = 6.28318530717958647692);
    Zorv::ErrorStatus get(ZrGePoint3d& center, ZrGeVector3d& normal, ZrGeVector3d& majorAxis,
                          double& axisRatio, double& startParam, double& endParam) const;
    ZrGePoint3d center() const;
    ZrGeVector3d normal() const;
    ZrGeVector3d majorAxis() const;
    ZrGeVector3d minorAxis() const;
    double axisRatio() const;
    double startParam() const;
    double endParam() const; // more than the start
    Zorv::ErrorStatus setCenter(const ZrGePoint3d& center);
    Zorv::ErrorStatus setStartParam(double param);
    Zorv::ErrorStatus setEndParam(double param);

    // The angle at the centre between the major axis and the point.
    double angleAtParam(double param) const;
    double paramAtAngle(double angle) const;

    bool isClosed() const override;
    using ZrDbCurve::extend;
    Zorv::ErrorStatus extend(double param) override;
    Zorv::ErrorStatus extend(bool atStart, const ZrGePoint3d& toPoint) override;
    ZrGeCurve3d* toGeCurve() const override;
    ZrDbCurve* part(double from, double to) const override;

protected:
    void subList() const override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    void subGetEcs(ZrGeMatrix3d& matrix) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override;
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
};
