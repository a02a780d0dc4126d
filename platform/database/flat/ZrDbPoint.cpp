#include "database/ZrDbPoint.h"

#include <cmath>

#include "database/curves/snap_points.h"
#include "database/entity/common_answers.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpEntity.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "gi/ZrGiViewport.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbPoint, L"ZrDbEntity", zrrxInstantiateClass<ZrDbPoint>, 0, L"POINT")

using Status = Zorv::ErrorStatus;

namespace
{

class Data : public ZrDbImpEntity
{
public:
    int tcode() const override { return 2; }

    ZrGePoint3d position;
    double rotation = 0;
    ZrDbExtrusion extrusion;
};

Data& data(const ZrDbPoint* point)
{
    return static_cast<Data&>(*point->imp());
}

// PDMODE: a figure, and what stands round it.
enum Mark : int {
    Dot = 0,
    Nothing = 1,
    Plus = 2,
    Cross = 3,
    Tick = 4,
    FigureMask = 7,
    Circle = 32,
    Square = 64
};

const ZrDbDatabase* settingsOf(const ZrDbPoint* point)
{
    const ZrDbDatabase* const own = point->database();
    return own ? own : zrdbHostApplicationServices()->workingDatabase();
}

class MarkDrawer
{
public:
    MarkDrawer(ZrGiGeometry& geometry, const ZrDbPoint& point, double size)
        : m_geometry(geometry), m_centre(point.position()), m_normal(point.normal()), m_half(size / 2)
    {
        m_x = m_normal.perpVector().rotateBy(-point.markAngle(), m_normal);
        m_y = m_normal.crossProduct(m_x);
    }

    void draw(int mode) const
    {
        switch (mode & FigureMask) {
        case Dot: m_geometry.polypoint(1, &m_centre, &m_normal); break;
        case Plus:
            stroke(-2, 0, 2, 0);
            stroke(0, -2, 0, 2);
            break;
        case Cross:
            stroke(-2, -2, 2, 2);
            stroke(-2, 2, 2, -2);
            break;
        case Tick: stroke(0, 0, 0, 1); break;
        default: break;
        }
        if (mode & Circle)
            m_geometry.circle(m_centre, m_half, m_normal);
        if (mode & Square) {
            stroke(-1, -1, 1, -1);
            stroke(1, -1, 1, 1);
            stroke(1, 1, -1, 1);
            stroke(-1, 1, -1, -1);
        }
    }

private:
    void stroke(double x1, double y1, double x2, double y2) const // in halves of the size
    {
        const ZrGePoint3d ends[] = {at(x1, y1), at(x2, y2)};
        m_geometry.polyline(2, ends, &m_normal);
    }
    ZrGePoint3d at(double x, double y) const { return m_centre + m_x * (x * m_half) + m_y * (y * m_half); }

    ZrGiGeometry& m_geometry;
    ZrGePoint3d m_centre;
    ZrGeVector3d m_normal, m_x, m_y;
    double m_half;
};

bool needsSizeOfView(const ZrDbDatabase& settings)
{
    return settings.pdmode() != Dot && settings.pdmode() != Nothing && settings.pdsize() <= 0;
}

} // namespace

ZrDbPoint::ZrDbPoint() : ZrDbEntity(new Data) {}
ZrDbPoint::ZrDbPoint(const ZrGePoint3d& position) : ZrDbPoint()
{
    setPosition(position);
}

ZrGePoint3d ZrDbPoint::position() const
{
    return data(this).position;
}
ZrGeVector3d ZrDbPoint::normal() const
{
    return data(this).extrusion.normal();
}
double ZrDbPoint::thickness() const
{
    return data(this).extrusion.thickness();
}
double ZrDbPoint::markAngle() const
{
    return data(this).rotation;
}

Status ZrDbPoint::setPosition(const ZrGePoint3d& position)
{
    if (!std::isfinite(position.x) || !std::isfinite(position.y) || !std::isfinite(position.z))
        return Zorv::eBadArgument;
    const Status status = assertWriteEnabled();
    if (status == Zorv::eOk)
        data(this).position = position;
    return status;
}

Status ZrDbPoint::setNormal(const ZrGeVector3d& normal)
{
    if (!std::isfinite(normal.lengthSqrd()) || normal.isZeroLength())
        return Zorv::eBadArgument;
    const Status status = assertWriteEnabled();
    if (status == Zorv::eOk)
        data(this).extrusion.set(normal.normal(), thickness());
    return status;
}

Status ZrDbPoint::setThickness(double thickness)
{
    if (!std::isfinite(thickness))
        return Zorv::eBadArgument;
    const Status status = assertWriteEnabled();
    if (status == Zorv::eOk)
        data(this).extrusion.set(normal(), thickness);
    return status;
}

Status ZrDbPoint::setMarkAngle(double angle)
{
    if (!std::isfinite(angle))
        return Zorv::eBadArgument;
    const Status status = assertWriteEnabled();
    if (status == Zorv::eOk)
        data(this).rotation = angle;
    return status;
}

void ZrDbPoint::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbEntity::dwgOutFields(filer);
    const Data& point = data(this);
    const bool plain = point.extrusion.isUsual() && point.rotation == 0;
    filer->writeBool(plain);
    filer->writePoint(point.position);
    if (plain)
        return;
    filer->writeVector(point.extrusion.normal());
    filer->writeReal(point.extrusion.thickness());
    filer->writeReal(point.rotation);
}

Status ZrDbPoint::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbEntity::dwgInFields(filer);
    Data& point = data(this);
    const bool plain = filer->readBool();
    point.position = filer->readPoint();
    const ZrGeVector3d normal = plain ? ZrGeVector3d::kZAxis : filer->readVector();
    point.extrusion.set(normal, plain ? 0 : filer->readReal());
    point.rotation = plain ? 0 : filer->readReal();
    return filer->filerStatus();
}

unsigned ZrDbPoint::subSetAttributes(ZrGiDrawableTraits* traits)
{
    const unsigned flags = ZrDbEntity::subSetAttributes(traits);
    if (traits) {
        traits->setThickness(thickness());
        traits->setLineWeight(ZrDb::kWidth025); // marks stay thin
    }
    const ZrDbDatabase* const settings = settingsOf(this);
    return settings && needsSizeOfView(*settings) ? flags | ZrGiAttribute::ViewDependent : flags;
}

bool ZrDbPoint::subWorldDraw(ZrGiWorldDraw* draw)
{
    const ZrDbDatabase* const settings = settingsOf(this);
    if (settings && needsSizeOfView(*settings))
        return false;
    draw->subEntityTraits().setFillType(kNotFilled); // a mark is no face
    const int mode = settings ? settings->pdmode() : 0;
    MarkDrawer(draw->geometry(), *this, settings ? settings->pdsize() : 0).draw(mode);
    return true;
}

// PDSIZE 0 is five per cent of the view's height, a negative one names the per cent, also in scaled blocks.
void ZrDbPoint::subViewportDraw(ZrGiViewportDraw* draw)
{
    const ZrDbDatabase* const settings = settingsOf(this);
    if (!settings)
        return;
    draw->subEntityTraits().setFillType(kNotFilled);
    const double share = settings->pdsize() == 0 ? 0.05 : -settings->pdsize() / 100;
    ZrGePoint2d lowerLeft, upperRight;
    draw->viewport().getViewportDcCorners(lowerLeft, upperRight);
    ZrGeMatrix3d toWorld;
    draw->geometry().getModelToWorldTransform(toWorld);
    const double enlarged = toWorld.scale() > 0 ? toWorld.scale() : 1;
    MarkDrawer(draw->geometry(), *this, share * (upperRight.y - lowerLeft.y) / enlarged)
        .draw(settings->pdmode());
}

Status ZrDbPoint::subGetGeomExtents(ZrDbExtents& extents) const
{
    extents = ZrDbExtents(position(), position() + normal() * thickness());
    return Zorv::eOk;
}

Status ZrDbPoint::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    return zr::answerPlane(ZrGePlane(position(), normal()), plane, planarity);
}

void ZrDbPoint::subGetEcs(ZrGeMatrix3d& matrix) const
{
    matrix = ZrGeMatrix3d::planeToWorld(normal());
}

Status ZrDbPoint::subTransformBy(const ZrGeMatrix3d& matrix)
{
    const ZrGeVector3d up = matrix * normal();
    if (up.isZeroLength())
        return Zorv::eSingular;
    const ZrGeVector3d x = matrix * normal().perpVector().rotateBy(-markAngle(), normal());
    const double rise = thickness() * up.length();
    Data& point = data(this);
    point.position = matrix * point.position;
    point.extrusion.set(up.normal(), rise);
    point.rotation = x.angleTo(point.extrusion.normal().perpVector(), point.extrusion.normal());
    return Zorv::eOk;
}

Status ZrDbPoint::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    points.append(position());
    return Zorv::eOk;
}

Status ZrDbPoint::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    if (!indices.isEmpty())
        data(this).position += offset;
    return Zorv::eOk;
}

Status ZrDbPoint::subGetOsnapPoints(int mode, long long, const ZrGePoint3d&, const ZrGePoint3d&,
                                    const ZrGeMatrix3d&, ZrArray<ZrGePoint3d>& points, ZrArray<int>&,
                                    const ZrGeMatrix3d&) const
{
    if (mode == zr::SnapNode || mode == zr::SnapNearest)
        points.append(position());
    return Zorv::eOk;
}
