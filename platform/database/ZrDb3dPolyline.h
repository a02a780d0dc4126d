// Straight segments in space between vertices that are entities of their own.
#pragma once

#include "database/ZrDbCurve.h"
#include "database/ZrDbVertex.h"
#include "database/ZrDbVertexOwner.h"

// It has no normal, elevation, thickness or widths as ZrDb2dPolyline has, since its vertices
// needn't share a plane.
class ZrDb3dPolyline : public ZrDbCurve, public ZrDbVertexOwner<ZrDb3dPolyline, ZrDb3dPolylineVertex>
{
    ZR_RX_MEMBERS(ZrDb3dPolyline)

public:
    // The numbers differ from those of ZrDb2dPolyline::Fit, where 1 stands for arcs: a 2 is cubic
    // here but quadratic there. Convert between the two by name, not by a cast.
    enum Fit : int { kNoFit = 0, kQuadratic = 1, kCubic = 2 };

    ZrDb3dPolyline();
    ZrDb3dPolyline(Fit type, const ZrArray<ZrGePoint3d>& points, bool closed = false);

    Fit polyType() const;
    Zorv::ErrorStatus setPolyType(Fit type);
    Zorv::ErrorStatus makeClosed();
    Zorv::ErrorStatus makeOpen();

    Zorv::ErrorStatus splineFit(); // by SPLINETYPE and SPLINESEGS
    // Type and segments come from the caller here, not from the two variables.
    Zorv::ErrorStatus splineFit(Fit type, int segments);
    Zorv::ErrorStatus straighten();

    bool isClosed() const override;
    Zorv::ErrorStatus reverseCurve() override;
    ZrGeCurve3d* toGeCurve() const override;
    ZrDbCurve* part(double from, double to) const override;
    // The frame of a spline gets a vertex more.
    Zorv::ErrorStatus extend(double param) override;
    // Without a using declaration like the one in ZrDbArc, these two hide other overloads of
    // extend in the base from calls through this class.
    Zorv::ErrorStatus extend(bool atStart, const ZrGePoint3d& toPoint) override;

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
    void subList() const override;
};
