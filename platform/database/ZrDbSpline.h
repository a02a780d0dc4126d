// A smooth curve. It may remember the points that it was drawn through; then these shape it, until somebody
// moves its control points. Parameters are its knots.
#pragma once

#include "database/ZrDbCurve.h"
#include "geometry/nurbs.h"

class ZrDbImpSpline;

class ZrDbSpline : public ZrDbCurve
{
    ZR_RX_MEMBERS(ZrDbSpline)

public:
    enum Type : int { kFitPoints = 0, kControlVertices = 1 };

    ZrDbSpline();
    explicit ZrDbSpline(const ZrGeNurbCurve3d& curve);
    // Through points. The order is the degree and one more.
    ZrDbSpline(const ZrArray<ZrGePoint3d>& points, int order, double tolerance);
    ZrDbSpline(const ZrArray<ZrGePoint3d>& points, SplineParameters parameters, int order, double tolerance);
    ZrDbSpline(const ZrArray<ZrGePoint3d>& points, const ZrGeVector3d& startTangent,
               const ZrGeVector3d& endTangent, int order, double tolerance);

    bool isNull() const; // it has no shape
    // False: its points follow something else, and all that would change them fails. What
    // zrdbConvertEntityToSpline makes of it is free.
    virtual bool isFreeForm() const { return true; }
    const ZrGeNurbCurve3d& curve() const;
    Zorv::ErrorStatus setCurve(const ZrGeNurbCurve3d& curve); // without fit points
    int degree() const;

    // Fit points. A null tangent is estimated. eBadArgument: fewer than two different points.
    bool isFitted() const;
    Type type() const { return isFitted() ? kFitPoints : kControlVertices; }
    Zorv::ErrorStatus setType(Type type); // control vertices drop the fit points, which come back as new ones
    Zorv::ErrorStatus setFitData(const ZrArray<ZrGePoint3d>& points, const ZrGeVector3d& startTangent,
                                 const ZrGeVector3d& endTangent, SplineParameters parameters, int degree,
                                 double tolerance);
    Zorv::ErrorStatus setFitData(const ZrArray<ZrGePoint3d>& points, bool periodic,
                                 SplineParameters parameters, int degree, double tolerance);
    int fitPointCount() const;
    Zorv::ErrorStatus getFitPoint(int index, ZrGePoint3d& point) const;
    Zorv::ErrorStatus setFitPoint(int index, const ZrGePoint3d& point);
    Zorv::ErrorStatus insertFitPointAt(int index, const ZrGePoint3d& point);
    Zorv::ErrorStatus removeFitPointAt(int index);
    double fitTol() const;
    Zorv::ErrorStatus setFitTol(double tolerance);
    Zorv::ErrorStatus getFitTangents(ZrGeVector3d& start, ZrGeVector3d& end) const; // those that it has
    Zorv::ErrorStatus setFitTangents(const ZrGeVector3d& start, const ZrGeVector3d& end);
    Zorv::ErrorStatus dropFitData();

    // Control points. Changes drop the fit points.
    int numControlPoints() const;
    Zorv::ErrorStatus getControlPointAt(int index, ZrGePoint3d& point) const;
    Zorv::ErrorStatus setControlPointAt(int index, const ZrGePoint3d& point);
    Zorv::ErrorStatus insertControlPointAt(double knot, const ZrGePoint3d& point, double weight = 1);
    Zorv::ErrorStatus removeControlPointAt(int index);
    double weightOf(int index) const;
    Zorv::ErrorStatus setWeightAt(int index, double weight);
    Zorv::ErrorStatus insertKnot(double knot);         // keeps the shape
    Zorv::ErrorStatus insertFramePointAt(double knot); // between two control points; the others stay
    Zorv::ErrorStatus rebuild(int degree, int count);

    // The derivative there. All else changes as little as it can. eNotApplicable: it can't follow.
    Zorv::ErrorStatus modifyPositionAndTangent(double param, const ZrGePoint3d& point,
                                               const ZrGeVector3d& tangent);

    bool showsHull() const; // the lines between its control points
    Zorv::ErrorStatus showHull(bool shows);

    // A light polyline, or one in space. The precision goes from 0 to 99, and each 25 bring it ten times as
    // near; with too many segments it fails and names the highest that fits.
    Zorv::ErrorStatus toPolyline(ZrDbCurve*& made, int precision = 10, int* suggested = nullptr,
                                 int mostSegments = 10000, bool withArcs = false) const;

    ZrDbImpSpline* impSpline() const;

    bool isClosed() const override;
    bool isPeriodic() const override;
    ZrDbCurve* part(double from, double to) const override;
    using ZrDbCurve::extend;
    Zorv::ErrorStatus extend(bool atStart, const ZrGePoint3d& toPoint) override; // straight on
    Zorv::ErrorStatus reverseCurve() override;
    ZrGeCurve3d* toGeCurve() const override;

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    explicit ZrDbSpline(ZrDbImpSpline* imp);

    void subList() const override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const override; // at its corners
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subGetEdges(bool extended,
                                  std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const override;
    Zorv::ErrorStatus
    subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                     ZrArray<int>& geometryIds) const override; // fit points, control points
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override; // those that shape it
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
};
