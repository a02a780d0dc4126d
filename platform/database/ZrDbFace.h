// A face in space with three or four corners, which may lie anywhere. Its edges can be hidden one by one.
#pragma once

#include "database/ZrDbEntity.h"

class ZrDbFace : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbFace)

public:
    ZrDbFace();
    ZrDbFace(const ZrGePoint3d& p0, const ZrGePoint3d& p1, const ZrGePoint3d& p2, const ZrGePoint3d& p3);
    ZrDbFace(const ZrGePoint3d& p0, const ZrGePoint3d& p1, const ZrGePoint3d& p2);

    // Corners go round; edge n runs from corner n to the next.
    Zorv::ErrorStatus getVertexAt(int index, ZrGePoint3d& point) const;
    Zorv::ErrorStatus setVertexAt(int index, const ZrGePoint3d& point);
    Zorv::ErrorStatus getEdgeShown(int index, bool& visible) const;
    Zorv::ErrorStatus showEdge(int index, bool visible);

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subGetEdges(bool extended,
                                  std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
};
