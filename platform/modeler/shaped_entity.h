// What solids, surfaces and regions have in common: a shape, which is drawn by its edges.
#pragma once

#include "database/ZrDbEntity.h"
#include "modeler/part_looks.h"
#include "modeler/shape_kernel.h"

namespace zr
{
struct ShapedData;
}

class ZrDbShapedEntity : public ZrDbEntity
{
public:
    bool isNull() const { return !shape(); }
    // Shared with all copies. Null: the object is empty, until something gives it a shape.
    const zr::SharedShape& shape() const;
    virtual Zorv::ErrorStatus setShape(const zr::SharedShape& shape); // of the kind that the class is for
    Zorv::ErrorStatus setRest(const zr::SharedShape& shape);          // what is left of it after a cut
    std::unique_ptr<ZrDbShapedEntity> copyOfFace(int face) const;     // a region, or a surface where it bends

    // Colours and materials of single faces and edges, which follow these through edits. Regions have none.
    const zr::PartLooks& partLooks() const;
    Zorv::ErrorStatus setPartLooks(const zr::PartLooks& looks);

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    ZrDbShapedEntity();
    explicit ZrDbShapedEntity(zr::ShapedData* own); // its own from now on

    virtual bool canHave(const zr::Shape& shape) const = 0;
    // Lets the kernel make a shape for this object. A failure leaves what is there.
    template <class Make> Zorv::ErrorStatus create(const Make& make)
    {
        zr::ShapeKernel* const kernel = zr::shapeKernel();
        if (!kernel)
            return Zorv::eModuleMissing;
        const zr::ShapeResult result = make(*kernel);
        return result.status == Zorv::eOk ? setShape(result.shape) : result.status;
    }
    // The other one becomes empty. Nothing in common, or nothing left: both do.
    Zorv::ErrorStatus combineWith(zr::Combination how, ZrDbShapedEntity& other);

    Zorv::ErrorStatus explodeToFaces(ZrArray<void*>& pieces) const;
    Zorv::ErrorStatus explodeToEdges(ZrArray<void*>& pieces) const;

    void subList() const override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    void subViewportDraw(ZrGiViewportDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subGetTransformedCopy(const ZrGeMatrix3d& matrix, ZrDbEntity*& copy) const override;
    Zorv::ErrorStatus subGetEdges(bool extended,
                                  std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const override;
    int subEdgeCount() const override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
};
