#include "modeler/region.h"

#include <cmath>

#include "database/curve_conversion.h"
#include "database/ZrDbCurve.h"
#include "geometry/curves3d.h"

ZR_RX_CLASS(ZrDbRegion, L"ZrDbEntity", zrrxInstantiateClass<ZrDbRegion>, 0, L"REGION")

using Status = Zorv::ErrorStatus;

Status ZrDbRegion::createFromCurves(const std::vector<const ZrDbEntity*>& curves,
                                    std::vector<std::unique_ptr<ZrDbRegion>>& regions)
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (!kernel)
        return Zorv::eModuleMissing;
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    for (const ZrDbEntity* const curve : curves)
        curve->getEdges(edges);
    std::vector<const ZrGeCurve3d*> borrowed;
    for (const auto& edge : edges)
        borrowed.push_back(edge.get());
    const std::vector<zr::SharedShape> areas = kernel->areas(borrowed);
    for (const zr::SharedShape& area : areas) {
        regions.push_back(std::make_unique<ZrDbRegion>());
        regions.back()->setShape(area);
    }
    return areas.empty() ? Zorv::eBadArgument : Zorv::eOk;
}

Status ZrDbRegion::booleanOper(ZrDb::BoolOperType operation, ZrDbRegion* other)
{
    if (!other)
        return Zorv::eBadArgument;
    return isCoplanarWith(other) ? combineWith(static_cast<zr::Combination>(operation), *other)
                                 : Zorv::eNotPlanar;
}

Status ZrDbRegion::getAreaProp(zr::AreaProperties& properties) const
{
    if (isNull())
        return Zorv::eNullObject;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    return kernel ? kernel->areaProperties(shape(), properties) : Zorv::eModuleMissing;
}
Status ZrDbRegion::getArea(double& area) const
{
    zr::AreaProperties properties;
    const Status status = getAreaProp(properties);
    area = properties.area;
    return status;
}
Status ZrDbRegion::getPerimeter(double& perimeter) const
{
    zr::AreaProperties properties;
    const Status status = getAreaProp(properties);
    perimeter = properties.perimeter;
    return status;
}

// The first face tells: all lie in one plane.
Status ZrDbRegion::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    planarity = ZrDb::kNotPlanar;
    if (isNull() || shape()->tables().faces.empty())
        return Zorv::eNotPlanar;
    const zr::ShapeTables::Face& face = shape()->tables().faces.front();
    const zr::Form& surface = shape()->tables().surfaces[static_cast<std::size_t>(face.surface)];
    if (surface.kind != zr::Form::Plane)
        return Zorv::eNotPlanar;
    const std::vector<double>& numbers = surface.numbers;
    const ZrGeVector3d normal(numbers[3], numbers[4], numbers[5]);
    plane = ZrGePlane(ZrGePoint3d(numbers[0], numbers[1], numbers[2]), face.isReversed ? -normal : normal);
    planarity = ZrDb::kPlanar;
    return Zorv::eOk;
}

Status ZrDbRegion::getNormal(ZrGeVector3d& normal) const
{
    ZrGePlane plane;
    ZrDb::Planarity planarity;
    const Status status = subGetPlane(plane, planarity);
    normal = plane.normal();
    return status;
}

bool ZrDbRegion::isCoplanarWith(const ZrDbRegion* other) const
{
    ZrGePlane own, others;
    ZrDb::Planarity planarity;
    return other && subGetPlane(own, planarity) == Zorv::eOk &&
           other->subGetPlane(others, planarity) == Zorv::eOk && own.isCoplanarTo(others);
}
