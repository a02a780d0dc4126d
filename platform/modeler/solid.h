// Solids: boxes, cylinders and whatever is made of them.
#pragma once

#include "database/ZrDbEntity.h"
#include "modeler/shape_kernel.h"

namespace ZrDb
{
enum BoolOperType : int { kBoolUnite = 0, kBoolIntersect = 1, kBoolSubtract = 2 };
}

class ZrDb3dSolid : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDb3dSolid)

public:
    ZrDb3dSolid(); // empty, until one of the functions below gives it a shape

    bool isNull() const;

    // Each is centred on the origin, lies along Z and replaces the shape that is there. A failure leaves
    // that.
    Zorv::ErrorStatus createBox(double length, double width,
                                double height); // along X, Y, Z; below 0: mirrored
    Zorv::ErrorStatus createWedge(double length, double width, double height); // falls to 0 towards +X
    Zorv::ErrorStatus createFrustum(double height, double xRadius, double yRadius, double topXRadius);
    Zorv::ErrorStatus createSphere(double radius);
    Zorv::ErrorStatus createTorus(double majorRadius, double minorRadius);
    // To the corners, of which the first lies on +X.
    Zorv::ErrorStatus createPyramid(double height, int sides, double radius, double topRadius = 0);

    // The other one becomes empty; its owner erases it. A failure changes neither.
    Zorv::ErrorStatus booleanOper(ZrDb::BoolOperType operation, ZrDb3dSolid* other);

    Zorv::ErrorStatus getMassProp(zr::MassProperties& properties) const;
    Zorv::ErrorStatus getArea(double& area) const;

    // The shape itself, shared with all copies. Null: empty.
    const zr::SharedShape& shape() const;
    Zorv::ErrorStatus setShape(const zr::SharedShape& shape); // a solid

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subGetEdges(bool extended,
                                  std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const override;
    int subEdgeCount() const override;
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override;
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
};
