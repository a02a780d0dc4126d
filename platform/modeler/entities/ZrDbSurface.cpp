#include "modeler/surface.h"

ZR_RX_CLASS(ZrDbSurface, L"ZrDbEntity", zrrxInstantiateClass<ZrDbSurface>, 0, L"SURFACE")

Zorv::ErrorStatus ZrDbSurface::getArea(double& area) const
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    zr::AreaProperties properties;
    const Zorv::ErrorStatus status = isNull()  ? Zorv::eNullObject
                                     : !kernel ? Zorv::eModuleMissing
                                               : kernel->areaProperties(shape(), properties);
    area = properties.area;
    return status;
}

Zorv::ErrorStatus ZrDbSurface::thicken(double thickness, ZrDb3dSolid*& solid) const
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (isNull() || !kernel)
        return isNull() ? Zorv::eNullObject : Zorv::eModuleMissing;
    const zr::ShapeResult result = kernel->thickened(shape(), thickness);
    auto made = std::make_unique<ZrDb3dSolid>();
    const Zorv::ErrorStatus status = result.shape ? made->setShape(result.shape) : result.status;
    solid = status == Zorv::eOk ? made.release() : nullptr;
    return status;
}
