// A single position, drawn with the mark and size that the drawing's PDMODE and PDSIZE say.
#pragma once

#include "database/ZrDbEntity.h"

// Keeps one position with a normal, a thickness and an angle for its mark, and fits them into the
// entity framework. Setters report a status, and the protected overrides answer for drawing,
// extents, plane, transformation, stretching and object snaps.
class ZrDbPoint : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbPoint)

public:
    ZrDbPoint();
    explicit ZrDbPoint(const ZrGePoint3d& position);

    ZrGePoint3d position() const;
    ZrGeVector3d normal() const;
    double thickness() const;
    double markAngle() const; // from the X axis of the mark to that of its plane
    Zorv::ErrorStatus setPosition(const ZrGePoint3d& position);
    Zorv::ErrorStatus setNormal(const ZrGeVector3d& normal);
    Zorv::ErrorStatus setThickness(double thickness);
    Zorv::ErrorStatus setMarkAngle(double angle);

    // Has to write the same fields in the same order as dwgInFields reads them, so change the two
    // together.
    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    void subList() const override;
    // With PDSIZE at 0 or below the mark is sized relative to the view, so one size can't serve
    // all viewports.
    void subViewportDraw(ZrGiViewportDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    void subGetEcs(ZrGeMatrix3d& matrix) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    // The indices count places in the array that subGetStretchPoints fills, so the order there
    // must agree with what is moved here.
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetOsnapPoints(int mode, long long marker, const ZrGePoint3d& pick,
                                        const ZrGePoint3d& last, const ZrGeMatrix3d& view,
                                        ZrArray<ZrGePoint3d>& points, ZrArray<int>& geometryIds,
                                        const ZrGeMatrix3d& insertion) const override;
};
