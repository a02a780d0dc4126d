#include "modeler/solid.h"

#include "geometry/plane.h"
#include "modeler/region.h"

ZR_RX_CLASS(ZrDb3dSolid, L"ZrDbEntity", zrrxInstantiateClass<ZrDb3dSolid>, 0, L"3DSOLID")

using Status = Zorv::ErrorStatus;

Status ZrDb3dSolid::createBox(double length, double width, double height)
{
    return create([&](zr::ShapeKernel& kernel) { return kernel.box(length, width, height); });
}
Status ZrDb3dSolid::createWedge(double length, double width, double height)
{
    return create([&](zr::ShapeKernel& kernel) { return kernel.wedge(length, width, height); });
}
Status ZrDb3dSolid::createFrustum(double height, double xRadius, double yRadius, double topXRadius)
{
    return create(
        [&](zr::ShapeKernel& kernel) { return kernel.frustum(height, xRadius, yRadius, topXRadius); });
}
Status ZrDb3dSolid::createSphere(double radius)
{
    return create([&](zr::ShapeKernel& kernel) { return kernel.sphere(radius); });
}
Status ZrDb3dSolid::createTorus(double majorRadius, double minorRadius)
{
    return create([&](zr::ShapeKernel& kernel) { return kernel.torus(majorRadius, minorRadius); });
}
Status ZrDb3dSolid::createPyramid(double height, int sides, double radius, double topRadius)
{
    return create([&](zr::ShapeKernel& kernel) { return kernel.pyramid(height, sides, radius, topRadius); });
}

Status ZrDb3dSolid::extrude(const ZrDbRegion* region, const ZrGeVector3d& way, double taper)
{
    if (!region || region->isNull())
        return Zorv::eBadArgument;
    return create([&](zr::ShapeKernel& kernel) { return kernel.extruded(region->shape(), way, taper); });
}
Status ZrDb3dSolid::revolve(const ZrDbRegion* region, const ZrGePoint3d& axisPoint, const ZrGeVector3d& axis,
                            double angle)
{
    if (!region || region->isNull())
        return Zorv::eBadArgument;
    return create(
        [&](zr::ShapeKernel& kernel) { return kernel.revolved(region->shape(), axisPoint, axis, angle); });
}

Status ZrDb3dSolid::booleanOper(ZrDb::BoolOperType operation, ZrDb3dSolid* other)
{
    return other ? combineWith(static_cast<zr::Combination>(operation), *other) : Zorv::eBadArgument;
}

Status ZrDb3dSolid::getSlice(const ZrGePlane& plane, bool wantsOtherHalf, ZrDb3dSolid*& otherHalf)
{
    otherHalf = nullptr;
    if (isNull())
        return Zorv::eNullObject;
    auto other = std::make_unique<ZrDb3dSolid>();
    if (wantsOtherHalf) {
        const ZrGePlane turned(plane.pointOnPlane(), -plane.normal());
        const Status status =
            other->create([&](zr::ShapeKernel& kernel) { return kernel.cut(shape(), turned); });
        if (status != Zorv::eOk)
            return status;
        other->setPropertiesFrom(this);
    }
    const Status status = create([&](zr::ShapeKernel& kernel) { return kernel.cut(shape(), plane); });
    if (status == Zorv::eOk && wantsOtherHalf)
        otherHalf = other.release();
    return status;
}

Status ZrDb3dSolid::getSection(const ZrGePlane& plane, ZrDbRegion*& section) const
{
    section = nullptr;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (isNull() || !kernel)
        return isNull() ? Zorv::eNullObject : Zorv::eModuleMissing;
    const zr::ShapeResult result = kernel->section(shape(), plane);
    auto region = std::make_unique<ZrDbRegion>();
    const Status status = result.status == Zorv::eOk ? region->setShape(result.shape) : result.status;
    if (status == Zorv::eOk)
        section = region.release();
    return status;
}

Status ZrDb3dSolid::getMassProp(zr::MassProperties& properties) const
{
    if (isNull())
        return Zorv::eNullObject;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    return kernel ? kernel->massProperties(shape(), properties) : Zorv::eModuleMissing;
}
