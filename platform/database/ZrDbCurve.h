// Entities that are one line in space, straight or bent. Parameters: a line has 0 to its length, a polyline
// the number of a vertex and the way to the next, circular ones their angle, splines their knots.
#pragma once

#include "database/ZrDbEntity.h"
#include "geometry/forward.h"

class ZrGeCurve3d;

class ZrDbCurve : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbCurve)

public:
    virtual bool isClosed() const { return false; }
    virtual bool isPeriodic() const { return isClosed(); }
    bool isPlanar() const;
    bool isStraight() const; // it lies in many planes, whatever class it has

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
    // Closest as seen along the direction.
    Zorv::ErrorStatus getClosestPointTo(const ZrGePoint3d& point, const ZrGeVector3d& direction,
                                        ZrGePoint3d& closest, bool extend = false) const;

    // New entities, the caller's. Pieces come in the order of the curve. The last piece of a closed one goes
    // over its start; cut at one place it is one open piece. No place may lie at an end, or twice.
    virtual Zorv::ErrorStatus cutAt(const ZrArray<double>& params, ZrArray<void*>& pieces) const;
    // The part between two parameters, open and with all properties; of a closed curve also over its start.
    // Null: there is none.
    virtual ZrDbCurve* part(double from, double to) const;
    // A positive distance lies on the side of tangent x normal.
    // What corners and bends would make loop is left out; the corners say what fills outer ones.
    virtual Zorv::ErrorStatus getOffsetCurves(double distance, ZrArray<void*>& curves,
                                              ZrGe::OffsetCrvExtType corners = ZrGe::kExtend) const;
    Zorv::ErrorStatus getOffsetCurves(
        double distance, const ZrGeVector3d& normal, ZrArray<void*>& curves,
        ZrGe::OffsetCrvExtType corners = ZrGe::kExtend) const; // for lines, which lie in many planes
    virtual Zorv::ErrorStatus getArea(double& area) const;
    virtual ZrGeCurve3d* toGeCurve() const { return nullptr; } // the caller's

    virtual Zorv::ErrorStatus extend(double param);
    virtual Zorv::ErrorStatus extend(bool atStart, const ZrGePoint3d& toPoint);
    virtual Zorv::ErrorStatus reverseCurve();

protected:
    explicit ZrDbCurve(ZrDbImpEntity* imp) : ZrDbEntity(imp) {}

    // All the answers here are given from `toGeCurve`; classes override what they know better.
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    void subList() const override;
    void subGetEcs(ZrGeMatrix3d& matrix) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    Zorv::ErrorStatus subGetTransformedCopy(const ZrGeMatrix3d& matrix, ZrDbEntity*& copy) const override;
    Zorv::ErrorStatus subGetEdges(bool extended,
                                  std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const override;
    Zorv::ErrorStatus subGetOsnapPoints(int mode, long long marker, const ZrGePoint3d& pick,
                                        const ZrGePoint3d& last, const ZrGeMatrix3d& view,
                                        ZrArray<ZrGePoint3d>& points, ZrArray<int>& geometryIds,
                                        const ZrGeMatrix3d& insertion) const override;
};

double lengthOf(const ZrDbCurve& curve); // 0 where it has no end
