// Filled areas with four corners: solids, and traces, which are drawn as thick lines.
#pragma once

#include "database/ZrDbEntity.h"

// Both lie in one plane. Their corners are numbered 0, 1, 3, 2 round the edge; a triangle has its last one
// twice.
class ZrDbFilledArea : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbFilledArea)

public:
    Zorv::ErrorStatus getVertexAt(int index, ZrGePoint3d& point) const; // in the world
    Zorv::ErrorStatus setVertexAt(int index,
                                  const ZrGePoint3d& point); // above the plane it is lowered onto it
    double elevation() const;
    double thickness() const;
    ZrGeVector3d normal() const;
    Zorv::ErrorStatus setElevation(double elevation);
    Zorv::ErrorStatus setThickness(double thickness);
    Zorv::ErrorStatus setNormal(const ZrGeVector3d& normal); // the corners keep their places in the plane

protected:
    explicit ZrDbFilledArea(ZrDbImpEntity* imp);
    void setCorners(const ZrGePoint3d (&inPlane)[4]);

    void subList() const override;
    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    void subViewportDraw(ZrGiViewportDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    void subGetEcs(ZrGeMatrix3d& matrix) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subGetEdges(bool extended,
                                  std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
};

class ZrDbSolid : public ZrDbFilledArea
{
    ZR_RX_MEMBERS(ZrDbSolid)

public:
    ZrDbSolid();
    // Corners in the plane that it gets by its normal; the elevation is that of the first.
    ZrDbSolid(const ZrGePoint3d& p0, const ZrGePoint3d& p1, const ZrGePoint3d& p2, const ZrGePoint3d& p3);
};
