// Lines and arcs in one plane, joined to one curve: all vertices stand in the entity itself. Vertices have
// coordinates in the plane, which lies at the elevation along the normal.
#pragma once

#include "database/ZrDbCurve.h"

class ZrDb2dPolyline;
class ZrGeCircArc3d;
class ZrGeLineSeg3d;

class ZrDbPolyline : public ZrDbCurve
{
    ZR_RX_MEMBERS(ZrDbPolyline)

public:
    enum SegType : int { kStraight = 0, kCurved = 1, kNoLength = 2, kOnlyPoint = 3, kNothing = 4 };

    ZrDbPolyline();
    explicit ZrDbPolyline(unsigned vertices); // with room for so many

    // Vertices. The bulge is the tangent of a quarter of the angle of the arc to the next one, negative
    // clockwise. Widths of -1 are those of the whole polyline.
    unsigned numVerts() const;
    Zorv::ErrorStatus getPointAt(unsigned index, ZrGePoint2d& point) const; // in the plane
    Zorv::ErrorStatus getPointAt(unsigned index, ZrGePoint3d& point) const; // in the world
    Zorv::ErrorStatus getBulgeAt(unsigned index, double& bulge) const;
    Zorv::ErrorStatus getWidthsAt(unsigned index, double& start, double& end) const;
    Zorv::ErrorStatus getVertexIdentifierAt(unsigned index, int& identifier) const;
    Zorv::ErrorStatus setPointAt(unsigned index, const ZrGePoint2d& point);
    Zorv::ErrorStatus setBulgeAt(unsigned index, double bulge);
    Zorv::ErrorStatus setWidthsAt(unsigned index, double start, double end);
    Zorv::ErrorStatus setVertexIdentifierAt(unsigned index, int identifier);
    Zorv::ErrorStatus addVertexAt(unsigned index, const ZrGePoint2d& point, double bulge = 0,
                                  double startWidth = -1, double endWidth = -1, int identifier = 0);
    Zorv::ErrorStatus removeVertexAt(unsigned index);
    Zorv::ErrorStatus reset(bool keepRoom, unsigned vertices); // none are left
    bool isBent() const;
    bool hasWidth() const;

    // As a whole
    Zorv::ErrorStatus getConstantWidth(double& width) const; // eNotApplicable: they differ
    Zorv::ErrorStatus setConstantWidth(double width);        // of all vertices
    double elevation() const;
    double thickness() const;
    ZrGeVector3d normal() const;
    bool hasPlinegen() const; // linetypes run on over the vertices
    Zorv::ErrorStatus setElevation(double elevation);
    Zorv::ErrorStatus setThickness(double thickness);
    Zorv::ErrorStatus setNormal(const ZrGeVector3d& normal);
    Zorv::ErrorStatus setPlinegen(bool on);
    Zorv::ErrorStatus setClosed(bool closed);

    // Segments, each by its first vertex; the last vertex of an open polyline has none.
    SegType segType(unsigned index) const;
    Zorv::ErrorStatus getLineSegAt(unsigned index, ZrGeLineSeg3d& segment) const;
    Zorv::ErrorStatus getArcSegAt(unsigned index, ZrGeCircArc3d& arc) const;

    // From and to the form with vertices of their own. With `transferId` the new one takes the old one's
    // place in the drawing, and the old one is deleted. A polyline that a curve was fitted to stays what it
    // is.
    Zorv::ErrorStatus convertFrom(ZrDbEntity*& polyline, bool transferId = true);
    Zorv::ErrorStatus convertTo(ZrDb2dPolyline*& polyline, bool transferId = true); // deletes this one
    Zorv::ErrorStatus minimizeMemory();

    bool isClosed() const override;
    Zorv::ErrorStatus pointAt(double param, ZrGePoint3d& point) const override;
    using ZrDbCurve::extend;
    Zorv::ErrorStatus extend(double param) override;
    Zorv::ErrorStatus extend(bool atStart, const ZrGePoint3d& toPoint) override;
    Zorv::ErrorStatus reverseCurve() override;
    using ZrDbCurve::getOffsetCurves;
    Zorv::ErrorStatus getOffsetCurves(double distance, ZrArray<void*>& curves,
                                      ZrGe::OffsetCrvExtType corners = ZrGe::kExtend) const override;
    Zorv::ErrorStatus getArea(double& area) const override; // of an open one as if it were closed
    ZrGeCurve3d* toGeCurve() const override;
    ZrDbCurve* part(double from, double to) const override;

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    void subList() const override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subGetEdges(bool extended,
                                  std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const override;
    int subEdgeCount() const override;
    long long subMarkerOfEdge(int edge) const override; // the vertex's identifier, if it has one
    Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const override;
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override;
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetOsnapPoints(int mode, long long marker, const ZrGePoint3d& pick,
                                        const ZrGePoint3d& last, const ZrGeMatrix3d& view,
                                        ZrArray<ZrGePoint3d>& points, ZrArray<int>& geometryIds,
                                        const ZrGeMatrix3d& insertion) const override;
};
