/*
 * Reads and rewrites a surface through its net of control points. A change takes one path: the net
 * is read out as a copy, altered, and handed to setNet, where the shape kernel makes a new shape
 * with it. One flag, kept with the shape data, decides both whether the control hull is drawn and
 * whether the grips are the net's points or those of the base class. It is filed right behind the
 * base class's fields, so writing and reading must keep that order.
 */
#include "modeler/spline_surface.h"

#include "database/curves/control_hull.h"
#include "database/entity/listing.h"
#include "database/entity/setters.h"
#include "database/message_names.h"
#include "database/ZrDbDwgFiler.h"
#include "modeler/entities/entity_data.h"

ZR_RX_CLASS(ZrDbNurbSurface, L"ZrDbSurface", zrrxInstantiateClass<ZrDbNurbSurface>, 0, L"NURBSURFACE")

using Status = Zorv::ErrorStatus;

static zr::ShapedData& data(const ZrDbNurbSurface* surface)
{
    return static_cast<zr::ShapedData&>(*surface->imp());
}

// All or nothing: one face without a net, or one whose shape is refused, gives an empty list even
// if others before it went well. A null body or a missing kernel gives the same.
std::vector<std::unique_ptr<ZrDbNurbSurface>> ZrDbNurbSurface::createFrom(const ZrDbShapedEntity& body)
{
    std::vector<std::unique_ptr<ZrDbNurbSurface>> surfaces;
    zr::ShapeKernel* const kernel = body.isNull() ? nullptr : zr::shapeKernel();
    for (const zr::SharedShape& face :
         kernel ? kernel->splineFaces(body.shape()) : std::vector<zr::SharedShape>()) {
        surfaces.push_back(std::make_unique<ZrDbNurbSurface>());
        if (!zr::netOf(*face) || surfaces.back()->setShape(face) != Zorv::eOk)
            return {};
        surfaces.back()->setPropertiesFrom(&body);
    }
    return surfaces;
}

std::optional<zr::SplineNet> ZrDbNurbSurface::net() const
{
    return isNull() ? std::nullopt : zr::netOf(*shape());
}

Status ZrDbNurbSurface::setNet(const zr::SplineNet& net)
{
    return isNull()
               ? Zorv::eNullObject
               : create([&](zr::ShapeKernel& kernel) { return kernel.withNet(shape(), zr::formOf(net)); });
}

Status ZrDbNurbSurface::rebuild(const zr::NetSize& u, const zr::NetSize& v, bool keepsBorder)
{
    // A spline of degree p needs at least p + 1 control points: degree 3 with a count of 3 is
    // refused, with 4 it goes on to the kernel.
    if (isNull() || u.count <= u.degree || v.count <= v.degree || u.degree < 1 || v.degree < 1)
        return isNull() ? Zorv::eNullObject : Zorv::eBadArgument;
    return create([&](zr::ShapeKernel& kernel) { return kernel.rebuilt(shape(), u, v, keepsBorder); });
}

// On failure uv keeps what it held. A null surface, a missing kernel and a point without
// parameters all give the same status.
Status ZrDbNurbSurface::getParameterOfPoint(const ZrGePoint3d& point, double (&uv)[2]) const
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    const auto place = !isNull() && kernel ? kernel->parametersAt(shape(), point) : std::nullopt;
    if (!place)
        return Zorv::eNotApplicable;
    uv[0] = place->x;
    uv[1] = place->y;
    return Zorv::eOk;
}

bool ZrDbNurbSurface::showsHull() const
{
    return data(this).showsHull;
}
Status ZrDbNurbSurface::showHull(bool shows)
{
    return zr::change(this, true, [&] { data(this).showsHull = shows; });
}

void ZrDbNurbSurface::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbSurface::dwgOutFields(filer);
    filer->writeBool(showsHull());
}

Status ZrDbNurbSurface::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbSurface::dwgInFields(filer);
    data(this).showsHull = filer->readBool();
    return filer->filerStatus();
}

void ZrDbNurbSurface::subList() const
{
    ZrDbSurface::subList();
    if (const auto own = net()) {
        zr::listCount(Message::ListedRows, own->count[0]);
        zr::listCount(Message::ListedColumns, own->count[1]);
    }
}

bool ZrDbNurbSurface::subWorldDraw(ZrGiWorldDraw* draw)
{
    ZrDbSurface::subWorldDraw(draw);
    const auto own = showsHull() ? net() : std::nullopt;
    // The lines along one direction are counted by the other: a net of 4 by 6 points has 6 lines
    // along U and 4 along V.
    for (const auto along : {zr::SplineNet::U, zr::SplineNet::V})
        for (int i = 0; own && i < own->count[1 - along]; ++i)
            zr::drawControlHull(*draw, own->line(along, i));
    return true;
}

Status ZrDbNurbSurface::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                         ZrArray<int>& geometryIds) const
{
    const auto own = showsHull() ? net() : std::nullopt;
    if (!own)
        return ZrDbSurface::subGetGripPoints(points, snapModes, geometryIds);
    // The place of a point in the net is its grip index, by which subMoveGripPointsAt finds it
    // again; both must choose between net and base class by the same condition.
    for (const ZrGePoint3d& point : own->points)
        points.append(point);
    return Zorv::eOk;
}

Status ZrDbNurbSurface::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    auto own = showsHull() ? net() : std::nullopt;
    if (!own || indices.isEmpty())
        return ZrDbSurface::subMoveGripPointsAt(indices, offset);
    // Only the copy is moved here, so a bad index halfway leaves the surface as it was. An index
    // given twice moves its point twice.
    for (const int i : indices) {
        if (i < 0 || static_cast<std::size_t>(i) >= own->points.size())
            return Zorv::eBadIndex;
        own->points[static_cast<std::size_t>(i)] += offset;
    }
    return setNet(*own);
}
