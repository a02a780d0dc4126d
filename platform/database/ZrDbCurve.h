// Entities that are one line in space, straight or bent. Parameters: a line has 0 to its length, a polyline
// the number of a vertex and the way to the next, circular ones their angle, splines their knots.
#pragma once

#include "database/ZrDbEntity.h"

class ZrGeCurve3d;

class ZrDbCurve : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbCurve)

public:
    virtual bool isClosed() const { return false; }
    virtual bool isPeriodic() const { return isClosed(); }
    bool isPlanar() const;

    // Infinite ends fail.
    virtual Zorv::ErrorStatus getStartPoint(ZrGePoint3d& point) const;
    virtual Zorv::ErrorStatus getEndPoint(ZrGePoint3d& point) const;
    virtual Zorv::ErrorStatus paramRange(double& start, double& end) const;

    virtual Zorv::ErrorStatus pointAt(double param, ZrGePoint3d& point) const;
    virtual Zorv::ErrorStatus tangentAt(double param, ZrGeVector3d& tangent) const; // first derivative
    virtual Zorv::ErrorStatus lengthAt(double param, double& length) const;         // from the start
    virtual Zorv::ErrorStatus paramAtLength(double length, double& param) const;
    virtual Zorv::ErrorStatus getParamAtPoint(const ZrGePoint3d& point,
                                              double& param) const; // eBadArgument: beside
    virtual Zorv::ErrorStatus getClosestPointTo(const ZrGePoint3d& point, ZrGePoint3d& closest,
                                                bool extend = false) const;

    // New entities, the caller's. Pieces come in the order of the curve.
    virtual Zorv::ErrorStatus cutAt(const ZrArray<double>& params, ZrArray<void*>& pieces) const;
    // A positive distance lies on the side of tangent x normal.
    virtual Zorv::ErrorStatus getOffsetCurves(double distance, ZrArray<void*>& curves) const;
    virtual Zorv::ErrorStatus getArea(double& area) const;
    virtual ZrGeCurve3d* toGeCurve() const { return nullptr; } // the caller's

    virtual Zorv::ErrorStatus extend(double param);
    virtual Zorv::ErrorStatus extend(bool atStart, const ZrGePoint3d& toPoint);
    virtual Zorv::ErrorStatus reverseCurve();

protected:
    explicit ZrDbCurve(ZrDbImpEntity* imp) : ZrDbEntity(imp) {}
};
