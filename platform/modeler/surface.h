// Surfaces: flat or bent, without a thickness.
#pragma once

#include "modeler/solid.h"
#include "modeler/surface_recipe.h"

class ZrDbSurface : public ZrDbShapedEntity
{
    ZR_RX_MEMBERS(ZrDbSurface)

public:
    ZrDbSurface();

    Zorv::ErrorStatus getArea(double& area) const;
    // A solid as thick as the surface isn't; below 0: on its other side. The caller's.
    Zorv::ErrorStatus thicken(double thickness, ZrDb3dSolid*& solid) const;

    // What it follows. Whatever else gives it a shape ends that.
    const zr::SurfaceRecipe& recipe() const;
    Zorv::ErrorStatus setShape(const zr::SharedShape& shape) override; // and tells it
    // That of the recipe, which it follows from now on; or of none.
    Zorv::ErrorStatus setShape(const zr::SharedShape& shape, const zr::SurfaceRecipe& recipe);
    // In a drawing; the shape is already that of the recipe. From now on it hears of its sources.
    Zorv::ErrorStatus follow(const zr::SurfaceRecipe& recipe);
    Zorv::ErrorStatus setRecipe(const zr::SurfaceRecipe& recipe); // made anew; a failure changes nothing
    // It has this shape now, and keeps it as what it follows and what cuts it change.
    Zorv::ErrorStatus setTrimmed(const zr::SharedShape& shape, const zr::SurfaceTrim& trim);
    Zorv::ErrorStatus setCut(const zr::SharedShape& shape, const zr::SurfaceTrim& cut); // if it follows any
    // They have changed. eNotApplicable: the surface itself was moved away from them, and follows no more.
    Zorv::ErrorStatus followSources();

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    bool canHave(const zr::Shape& shape) const override { return !shape.isSolid(); }
    Zorv::ErrorStatus
    subExplode(ZrArray<void*>& pieces) const override; // as solids; one bent face into its edges
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subGetTransformedCopy(const ZrGeMatrix3d& matrix, ZrDbEntity*& copy) const override;
    // One in its middle, then those that bend a loft.
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override;
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
    void watchedModified(const ZrDbObject* object) override;
};
