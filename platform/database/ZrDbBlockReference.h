// Shows a block at a place, with its own texts for the block's attributes.
#pragma once

#include "database/ZrDbEntity.h"

class ZrDbAttribute;

class ZrDbBlockReference : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbBlockReference)

public:
    ZrDbBlockReference();
    ZrDbBlockReference(const ZrGePoint3d& position, ZrDbObjectId block);

    ZrDbObjectId blockTableRecord() const;
    ZrGePoint3d position() const;
    // Negative ones mirror. Of annotative references these are the factors on the sheet; only the transform
    // knows how much larger they are in the model.
    ZrGeScale3d blockScale() const;
    double rotation() const; // from the X axis of its plane
    ZrGeVector3d normal() const;
    Zorv::ErrorStatus setBlock(ZrDbObjectId block);
    Zorv::ErrorStatus setPosition(const ZrGePoint3d& position);
    Zorv::ErrorStatus setBlockScale(const ZrGeScale3d& factors); // none may be 0
    Zorv::ErrorStatus setRotation(double angle);
    Zorv::ErrorStatus setNormal(const ZrGeVector3d& normal);

    // From the coordinates of the block to the world. eNotApplicable: it would slant the block.
    ZrGeMatrix3d blockTransform() const;
    Zorv::ErrorStatus setBlockTransform(const ZrGeMatrix3d& matrix);

    // Attributes. In a drawing an appended one stays open for writing; on failure it stays the caller's.
    Zorv::ErrorStatus appendAttribute(ZrDbAttribute* attribute);
    Zorv::ErrorStatus appendAttribute(ZrDbObjectId& id, ZrDbAttribute* attribute);
    int numAttributes() const;
    ZrDbAttribute* attributeAt(int index) const; // to look at; open its id to change it

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    explicit ZrDbBlockReference(ZrDbImpEntity* imp); // derived from that of references

    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    void subList() const override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    void subGetEcs(ZrGeMatrix3d& matrix) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const override;
    Zorv::ErrorStatus subGetEdges(bool extended,
                                  std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const override;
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
