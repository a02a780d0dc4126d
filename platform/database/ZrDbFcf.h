// A tolerance: boxes with signs, values and letters, as drawings of parts have them. Its text has lines that
// end with "^J" and boxes that end with "%%v"; a letter in the font "gdt" is a sign.
#pragma once

#include "database/ZrDbEntity.h"

class ZrDbFcf : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbFcf)

public:
    ZrDbFcf();

    const ZrString& text() const;
    ZrGePoint3d location() const; // the middle of its left side
    ZrGeVector3d direction() const;
    ZrGeVector3d normal() const;
    ZrDbObjectId dimensionStyle() const;
    Zorv::ErrorStatus setText(const wchar_t* text);
    Zorv::ErrorStatus setLocation(const ZrGePoint3d& location);
    Zorv::ErrorStatus setOrientation(const ZrGeVector3d& normal, const ZrGeVector3d& direction);
    Zorv::ErrorStatus setDimensionStyle(ZrDbObjectId style);
    void getBoundingPoints(ZrArray<ZrGePoint3d>& corners) const; // of all boxes together; round them

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    void subList() const override;
    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    void subGetEcs(ZrGeMatrix3d& matrix) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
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
