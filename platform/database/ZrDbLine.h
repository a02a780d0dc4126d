/*
 * Declares a straight curve between two points, with a normal and a thickness. Code that knows
 * just the base class reaches it through the overrides: parameters, points and lengths are asked
 * for there, and pieces or a geometric curve are made from it. Drawing, extents, grips and
 * transformation come in through the protected sub functions. Results mostly arrive in reference
 * arguments, with a status to check first.
 */
#pragma once

#include "database/ZrDbCurve.h"

class ZrDbLine : public ZrDbCurve
{
    ZR_RX_MEMBERS(ZrDbLine)

public:
    ZrDbLine();
    ZrDbLine(const ZrGePoint3d& start, const ZrGePoint3d& end);

    ZrGePoint3d startPoint() const;
    ZrGePoint3d endPoint() const;
    ZrGeVector3d normal() const; // the way of the thickness
    double thickness() const;
    Zorv::ErrorStatus setStartPoint(const ZrGePoint3d& point);
    Zorv::ErrorStatus setEndPoint(const ZrGePoint3d& point);
    Zorv::ErrorStatus setNormal(const ZrGeVector3d& normal);
    Zorv::ErrorStatus setThickness(double thickness);

    // The same point as startPoint() is meant, but for callers that hold a ZrDbCurve and expect a
    // status.
    Zorv::ErrorStatus getStartPoint(ZrGePoint3d& point) const override;
    Zorv::ErrorStatus getEndPoint(ZrGePoint3d& point) const override;
    Zorv::ErrorStatus paramRange(double& start, double& end) const override;
    Zorv::ErrorStatus pointAt(double param, ZrGePoint3d& point) const override;
    Zorv::ErrorStatus tangentAt(double param, ZrGeVector3d& tangent) const override;
    // The inverse of paramAtLength. From (0,0,0) to (3,4,0) the whole length is 5, so the middle
    // lies at length 2.5.
    Zorv::ErrorStatus lengthAt(double param, double& length) const override;
    Zorv::ErrorStatus paramAtLength(double length, double& param) const override;
    Zorv::ErrorStatus getParamAtPoint(const ZrGePoint3d& point, double& param) const override;
    using ZrDbCurve::getClosestPointTo;
    // Declaring this one would hide the base class's other overloads, hence the using line before
    // it.
    Zorv::ErrorStatus getClosestPointTo(const ZrGePoint3d& point, ZrGePoint3d& closest,
                                        bool extend = false) const override;
    // The argument is left untouched, so its value means nothing after the call.
    Zorv::ErrorStatus getArea(double&) const override { return Zorv::eNotApplicable; }
    Zorv::ErrorStatus cutAt(const ZrArray<double>& params, ZrArray<void*>& pieces) const override;
    ZrDbCurve* part(double from, double to) const override;
    Zorv::ErrorStatus extend(double param) override;
    // Both arguments are needed to get here: extend(true) alone compiles as extend(double) with 1.
    Zorv::ErrorStatus extend(bool atStart, const ZrGePoint3d& toPoint) override;
    // Lengths and parameters found before count from the other end afterwards: what was at length
    // 1 of 5 is then at 4.
    Zorv::ErrorStatus reverseCurve() override;
    ZrGeCurve3d* toGeCurve() const override; // its own parameters: 0 to 1

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    // Has to read the fields in the order in which dwgOutFields writes them, or all that follows
    // is misread.
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    // A line alone lies in many planes, so the planarity has to be looked at along with the plane.
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override;
    // Indices count the points as subGetGripPoints lists them, so a change of order there has to
    // be made here too.
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subIntersectWith(const ZrDbEntity* other, ZrDb::Intersect kind, const ZrGePlane* plane,
                                       ZrArray<ZrGePoint3d>& points, long long thisMarker,
                                       long long otherMarker) const override;
};
