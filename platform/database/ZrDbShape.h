// A figure out of a file of shapes.
#pragma once

#include "database/ZrDbEntity.h"

class ZrDbShape : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbShape)

public:
    ZrDbShape();
    ZrDbShape(int number, ZrDbObjectId style); // a text style record that stands for the file

    int shapeNumber() const;
    ZrString name() const; // empty when the file is missing, unless an exchange file told it
    ZrDbObjectId styleId() const;
    ZrGePoint3d position() const;
    ZrGeVector3d normal() const;
    double thickness() const;
    double size() const; // of one unit of the file
    double widthFactor() const;
    double obliquing() const;
    double rotation() const; // from the X axis of its plane
    Zorv::ErrorStatus setShapeNumber(int number);
    Zorv::ErrorStatus setMissingName(const ZrString& name); // until its file is there and tells the number
    Zorv::ErrorStatus setStyleId(ZrDbObjectId style);
    Zorv::ErrorStatus setPosition(const ZrGePoint3d& position);
    Zorv::ErrorStatus setNormal(const ZrGeVector3d& normal);
    Zorv::ErrorStatus setThickness(double thickness);
    Zorv::ErrorStatus setSize(double size);
    Zorv::ErrorStatus setWidthFactor(double factor);
    Zorv::ErrorStatus setObliquing(double angle);
    Zorv::ErrorStatus setRotation(double angle);

protected:
    void subList() const override;
    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    void subGetEcs(ZrGeMatrix3d& matrix) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetOsnapPoints(int mode, long long marker, const ZrGePoint3d& pick,
                                        const ZrGePoint3d& last, const ZrGeMatrix3d& view,
                                        ZrArray<ZrGePoint3d>& points, ZrArray<int>& geometryIds,
                                        const ZrGeMatrix3d& insertion) const override;
};
