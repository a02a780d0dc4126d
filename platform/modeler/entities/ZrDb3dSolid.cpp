#include "database/entity/setters.h"
#include "database/ZrDbDwgFiler.h"
#include "geometry/curves3d.h"
#include "modeler/shape_drawing.h"
#include "modeler/solid.h"

ZR_RX_CLASS(ZrDb3dSolid, L"ZrDbEntity", zrrxInstantiateClass<ZrDb3dSolid>, 0, L"3DSOLID")

using Status = Zorv::ErrorStatus;

namespace
{

struct Data : ZrDbImpEntity {
    zr::SharedShape shape;
};

Data& data(const ZrDb3dSolid* solid)
{
    return static_cast<Data&>(*solid->imp());
}

template <class Make> Status create(ZrDb3dSolid* solid, const Make& make)
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (!kernel)
        return Zorv::eModuleMissing;
    const zr::ShapeResult result = make(*kernel);
    return result.status == Zorv::eOk ? solid->setShape(result.shape) : result.status;
}

} // namespace

ZrDb3dSolid::ZrDb3dSolid() : ZrDbEntity(new Data) {}

bool ZrDb3dSolid::isNull() const
{
    return !data(this).shape;
}

const zr::SharedShape& ZrDb3dSolid::shape() const
{
    return data(this).shape;
}
Status ZrDb3dSolid::setShape(const zr::SharedShape& shape)
{
    return zr::change(this, !shape || shape->isSolid(), [&] { data(this).shape = shape; });
}

// The first shapes

Status ZrDb3dSolid::createBox(double length, double width, double height)
{
    return create(this, [&](zr::ShapeKernel& kernel) { return kernel.box(length, width, height); });
}
Status ZrDb3dSolid::createWedge(double length, double width, double height)
{
    return create(this, [&](zr::ShapeKernel& kernel) { return kernel.wedge(length, width, height); });
}
Status ZrDb3dSolid::createFrustum(double height, double xRadius, double yRadius, double topXRadius)
{
    return create(
        this, [&](zr::ShapeKernel& kernel) { return kernel.frustum(height, xRadius, yRadius, topXRadius); });
}
Status ZrDb3dSolid::createSphere(double radius)
{
    return create(this, [&](zr::ShapeKernel& kernel) { return kernel.sphere(radius); });
}
Status ZrDb3dSolid::createTorus(double majorRadius, double minorRadius)
{
    return create(this, [&](zr::ShapeKernel& kernel) { return kernel.torus(majorRadius, minorRadius); });
}
Status ZrDb3dSolid::createPyramid(double height, int sides, double radius, double topRadius)
{
    return create(this,
                  [&](zr::ShapeKernel& kernel) { return kernel.pyramid(height, sides, radius, topRadius); });
}

Status ZrDb3dSolid::booleanOper(ZrDb::BoolOperType operation, ZrDb3dSolid* other)
{
    constexpr zr::Combination ways[] = {zr::Combination::Unite, zr::Combination::Intersect,
                                        zr::Combination::Subtract};
    if (!other || other == this || isNull() || other->isNull())
        return Zorv::eBadArgument;
    const Status status = create(this, [&](zr::ShapeKernel& kernel) {
        return kernel.combined(ways[operation], shape(), other->shape());
    });
    return status == Zorv::eOk ? other->setShape(nullptr) : status;
}

Status ZrDb3dSolid::getMassProp(zr::MassProperties& properties) const
{
    if (isNull())
        return Zorv::eNullObject;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    return kernel ? kernel->massProperties(shape(), properties) : Zorv::eModuleMissing;
}

Status ZrDb3dSolid::getArea(double& area) const
{
    zr::MassProperties properties;
    const Status status = getMassProp(properties);
    area = properties.area;
    return status;
}

void ZrDb3dSolid::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbEntity::dwgOutFields(filer);
    zr::writeShape(*filer, data(this).shape);
}

Status ZrDb3dSolid::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbEntity::dwgInFields(filer);
    data(this).shape = zr::readShape(*filer);
    return filer->filerStatus();
}

// As an entity

bool ZrDb3dSolid::subWorldDraw(ZrGiWorldDraw* draw)
{
    return zr::drawShape(*draw, shape());
}

Status ZrDb3dSolid::subGetGeomExtents(ZrDbExtents& extents) const
{
    if (isNull())
        return Zorv::eNoExtents;
    extents = shape()->box();
    return Zorv::eOk;
}

Status ZrDb3dSolid::subTransformBy(const ZrGeMatrix3d& matrix)
{
    return zr::transformShape(data(this).shape, matrix);
}

Status ZrDb3dSolid::subGetEdges(bool, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const
{
    if (isNull())
        return Zorv::eOk;
    for (const int edge : zr::visibleEdges(*shape()))
        if (auto curve = shape()->edgeCurve(edge))
            edges.push_back(std::move(curve));
    return Zorv::eOk;
}

int ZrDb3dSolid::subEdgeCount() const
{
    return isNull() ? 0 : static_cast<int>(zr::visibleEdges(*shape()).size());
}

// One grip, in the middle of its box.
Status ZrDb3dSolid::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    return subGetStretchPoints(points);
}
Status ZrDb3dSolid::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    return subMoveStretchPointsAt(indices, offset);
}
Status ZrDb3dSolid::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    if (!isNull())
        points.append(shape()->box().minPoint() +
                      (shape()->box().maxPoint() - shape()->box().minPoint()) / 2);
    return Zorv::eOk;
}
Status ZrDb3dSolid::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    return indices.isEmpty() ? Zorv::eOk : subTransformBy(ZrGeMatrix3d::translation(offset));
}
