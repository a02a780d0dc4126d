// A polyline whose vertices are entities of their own, in one plane. Simple ones say the same as ZrDbPolyline
// in more room; only these can be fitted.
#pragma once

#include "database/ZrDbCurve.h"
#include "database/ZrDbVertex.h"
#include "database/ZrDbVertexOwner.h"

class ZrDbPolyline;

class ZrDb2dPolyline : public ZrDbCurve, public ZrDbVertexOwner<ZrDb2dPolyline, ZrDb2dVertex>
{
    ZR_RX_MEMBERS(ZrDb2dPolyline)

public:
    enum Fit : int { kNoFit = 0, kArcs = 1, kQuadratic = 2, kCubic = 3 };

    ZrDb2dPolyline();
    // Through points in the plane.
    ZrDb2dPolyline(Fit type, const ZrArray<ZrGePoint3d>& points, double elevation = 0, bool closed = false,
                   double startWidth = 0, double endWidth = 0);

    Fit polyType() const;
    double elevation() const;
    double thickness() const;
    ZrGeVector3d normal() const;
    double newStartWidth() const; // of vertices to come
    double newEndWidth() const;
    bool isLinetypeGenerationOn() const; // linetypes run on over the vertices
    Zorv::ErrorStatus setPolyType(Fit type);
    Zorv::ErrorStatus setElevation(double elevation);
    Zorv::ErrorStatus setThickness(double thickness);
    Zorv::ErrorStatus setNormal(const ZrGeVector3d& normal);
    Zorv::ErrorStatus setNewStartWidth(double width);
    Zorv::ErrorStatus setNewEndWidth(double width);
    Zorv::ErrorStatus setLinetypeGenerationOn();
    Zorv::ErrorStatus setLinetypeGenerationOff();
    Zorv::ErrorStatus makeClosed();
    Zorv::ErrorStatus makeOpen();

    // Fits add vertices, and straightening takes them and all bulges away. Arcs pass through the vertices, in
    // the direction of their tangents where these are used; a spline only follows its frame, by SPLINETYPE
    // and SPLINESEGS.
    Zorv::ErrorStatus curveFit();
    Zorv::ErrorStatus splineFit();
    Zorv::ErrorStatus splineFit(Fit type, int segments);
    Zorv::ErrorStatus straighten();

    // Takes the places, bulges and widths of one that has more vertices, `before` of them ahead of its own,
    // which stay the same entities. Without a fit.
    Zorv::ErrorStatus growTo(const ZrDbPolyline& longer, unsigned before);

    // What is drawn, as one light entity with the same properties, in no drawing.
    std::unique_ptr<ZrDbPolyline> drawnPolyline() const;

    bool isClosed() const override;
    Zorv::ErrorStatus reverseCurve() override;
    Zorv::ErrorStatus getArea(double& area) const override;
    ZrGeCurve3d* toGeCurve() const override;
    ZrDbCurve* part(double from, double to) const override; // of what is drawn, without a fit
    // The frame of a spline gets a vertex more.
    Zorv::ErrorStatus extend(double param) override;
    Zorv::ErrorStatus extend(bool atStart, const ZrGePoint3d& toPoint) override;

private:
    Zorv::ErrorStatus takeEndOf(const ZrDbPolyline& longer, bool atStart);

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subGetEdges(bool extended,
                                  std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const override;
    Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetOsnapPoints(int mode, long long marker, const ZrGePoint3d& pick,
                                        const ZrGePoint3d& last, const ZrGeMatrix3d& view,
                                        ZrArray<ZrGePoint3d>& points, ZrArray<int>& geometryIds,
                                        const ZrGeMatrix3d& insertion) const override;
    void subList() const override;
};
