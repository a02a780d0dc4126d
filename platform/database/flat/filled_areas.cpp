/*
 * Keeps solids and traces as four corners in one plane, and draws, measures, transforms and
 * stretches them. Both classes share one data record with plane coordinates, an elevation and the
 * extrusion; they differ in the type code. World points are derived from that record whenever they
 * are asked for, so a change of normal or elevation moves the whole area. Drawing is done for each
 * viewport, because what is shown depends on the view direction.
 */
#include "database/entity/common_answers.h"
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbTrace.h"
#include "geometry/curves3d.h"
#include "gi/ZrGiViewport.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbFilledArea, L"ZrDbEntity", nullptr)
ZR_RX_CLASS(ZrDbSolid, L"ZrDbFilledArea", zrrxInstantiateClass<ZrDbSolid>, 0, L"SOLID")
ZR_RX_CLASS(ZrDbTrace, L"ZrDbFilledArea", zrrxInstantiateClass<ZrDbTrace>, 0, L"TRACE")

using Status = Zorv::ErrorStatus;

namespace
{

// Corners are stored in a zigzag, so the order round the edge is 0, 1, 3, 2. With (0,0), (1,0),
// (0,1), (1,1) stored, the walk gives (0,0), (1,0), (1,1), (0,1); in stored order the outline
// would cross itself.
constexpr int roundTheEdge[] = {0, 1, 3, 2};

struct Data : ZrDbImpEntity {
    explicit Data(int code) : code(code) {}

    int tcode() const override { return code; }
    void fields(zr::Fields& f) override
    {
        ZrDbImpEntity::fields(f);
        for (ZrGePoint2d& corner : corners)
            f(0, corner);
        f(0, elevation);
        f(39, extruded);
    }
    const ZrDbExtrusion* extrusion() const override { return &extruded; }
    ZrGePoint3d at(int i) const
    {
        return ZrGeMatrix3d::planeToWorld(extruded.normal()) *
               ZrGePoint3d(corners[i].x, corners[i].y, elevation);
    }
    // The distance from the plane is dropped, so a world point beside it lands on its projection
    // along the normal.
    ZrGePoint2d inPlane(const ZrGePoint3d& world) const
    {
        const ZrGePoint3d point = ZrGeMatrix3d::worldToPlane(extruded.normal()) * world;
        return {point.x, point.y};
    }

    ZrGePoint2d corners[4];
    double elevation = 0;
    ZrDbExtrusion extruded;
    int code;
};

// The cast is unchecked: what is passed must hold a Data, as both constructors here see to. It
// also gives write access through a pointer to const, so const methods must take care only to
// read.
Data& data(const ZrDbFilledArea* area)
{
    return static_cast<Data&>(*area->imp());
}

// An area without a drawing follows the working one; with neither, it counts as filled.
bool isFilled(const ZrDbEntity* entity) // FILLMODE
{
    const ZrDbDatabase* const own = entity->database();
    const ZrDbDatabase* const drawing = own ? own : zrdbHostApplicationServices()->workingDatabase();
    return !drawing || drawing->fillmode();
}

} // namespace

ZrDbFilledArea::ZrDbFilledArea(ZrDbImpEntity* imp) : ZrDbEntity(imp) {}
ZrDbSolid::ZrDbSolid() : ZrDbFilledArea(new Data(11)) {}
ZrDbTrace::ZrDbTrace() : ZrDbFilledArea(new Data(9)) {}
ZrDbSolid::ZrDbSolid(const ZrGePoint3d& p0, const ZrGePoint3d& p1, const ZrGePoint3d& p2,
                     const ZrGePoint3d& p3)
    : ZrDbSolid()
{
    setCorners({p0, p1, p2, p3});
}
ZrDbTrace::ZrDbTrace(const ZrGePoint3d& p0, const ZrGePoint3d& p1, const ZrGePoint3d& p2,
                     const ZrGePoint3d& p3)
    : ZrDbTrace()
{
    setCorners({p0, p1, p2, p3});
}

// Takes x and y as plane coordinates without converting them, and the elevation from the first
// point alone: with z values 5, 7, 7, 7 it becomes 5. All corners are tested before the first is
// stored, so one that isn't finite leaves the record as it was.
void ZrDbFilledArea::setCorners(const ZrGePoint3d (&inPlane)[4])
{
    for (const ZrGePoint3d& corner : inPlane)
        if (!zr::isFinite(corner))
            return;
    for (int i = 0; i < 4; ++i)
        data(this).corners[i] = {inPlane[i].x, inPlane[i].y};
    data(this).elevation = inPlane[0].z;
}

Status ZrDbFilledArea::getVertexAt(int index, ZrGePoint3d& point) const
{
    if (index < 0 || index > 3)
        return Zorv::eBadIndex;
    point = data(this).at(index);
    return Zorv::eOk;
}

// The elevation stays, so for a point off the plane getVertexAt later returns its projection.
Status ZrDbFilledArea::setVertexAt(int index, const ZrGePoint3d& point)
{
    if (index < 0 || index > 3)
        return Zorv::eBadIndex;
    return zr::change(this, zr::isFinite(point),
                      [&] { data(this).corners[index] = data(this).inPlane(point); });
}

double ZrDbFilledArea::elevation() const
{
    return data(this).elevation;
}
double ZrDbFilledArea::thickness() const
{
    return data(this).extruded.thickness();
}
ZrGeVector3d ZrDbFilledArea::normal() const
{
    return data(this).extruded.normal();
}
Status ZrDbFilledArea::setElevation(double elevation)
{
    return zr::setValue(this, data(this).elevation, elevation);
}
Status ZrDbFilledArea::setThickness(double thickness)
{
    return zr::setThickness(this, data(this).extruded, thickness);
}
Status ZrDbFilledArea::setNormal(const ZrGeVector3d& normal)
{
    return zr::setNormal(this, data(this).extruded, normal);
}

unsigned ZrDbFilledArea::subSetAttributes(ZrGiDrawableTraits* traits)
{
    const unsigned flags = ZrDbEntity::subSetAttributes(traits);
    if (traits)
        traits->setThickness(thickness());
    return flags;
}

namespace
{
// In order round the edge.
std::vector<ZrGePoint3d> edgeOf(const Data& area)
{
    std::vector<ZrGePoint3d> corners;
    for (const int corner : roundTheEdge)
        corners.push_back(area.at(corner));
    // Entries 2 and 3 of the walk are vertices 3 and 2; when they coincide the area is a triangle
    // and three corners remain.
    if (corners[2].isEqualTo(corners[3]))
        corners.pop_back();
    return corners;
}
} // namespace

bool ZrDbFilledArea::subWorldDraw(ZrGiWorldDraw*)
{
    return false;
}

// Only from above it is an area; else one sees its edges, also those of its walls.
void ZrDbFilledArea::subViewportDraw(ZrGiViewportDraw* draw)
{
    constexpr double tolerance = 1e-6;
    std::vector<ZrGePoint3d> corners = edgeOf(data(this));
    const ZrGeVector3d up = normal();
    ZrGeMatrix3d toWorld;
    draw->geometry().getModelToWorldTransform(toWorld);
    const ZrGeVector3d upInWorld = (toWorld * up).normal(),
                       towardsViewer = draw->viewport().viewDir().normal();
    // For unit vectors the length of the cross product is the sine of the angle between them, near
    // 0 from above and from below alike. One degree off gives 0.017, far over the tolerance, and
    // edges are drawn.
    if (isFilled(this) && towardsViewer.crossProduct(upInWorld).length() < tolerance) {
        // Positive when the raised side is nearer to the viewer. Thickness 3 seen from above gives
        // 3 and moves the polygon up; seen from below it gives -3 and the floor stays.
        if (thickness() * towardsViewer.dotProduct(upInWorld) > 0)
            for (ZrGePoint3d& corner : corners) // its lid hides what stands below
                corner += up * thickness();
        draw->subEntityTraits().setFillType(kFilled);
        draw->geometry().polygon(static_cast<unsigned>(corners.size()), corners.data());
        return;
    }
    if (fillsFaces(*draw)) { // floor and lid of what has walls
        draw->geometry().polygon(static_cast<unsigned>(corners.size()), corners.data());
        std::vector<ZrGePoint3d> lid = corners;
        for (ZrGePoint3d& corner : lid)
            corner += up * thickness();
        draw->geometry().polygon(static_cast<unsigned>(lid.size()), lid.data());
    }
    // A polyline doesn't close itself, so the first corner is repeated: four corners give five
    // points.
    corners.push_back(corners.front());
    if (const ZrDbDatabase* const drawing = database())
        draw->subEntityTraits().setLineType(drawing->continuousLinetype());
    draw->geometry().polyline(static_cast<unsigned>(corners.size()), corners.data(), &up);
}

Status ZrDbFilledArea::subGetGeomExtents(ZrDbExtents& extents) const
{
    extents = {};
    const ZrGeVector3d rise = normal() * thickness();
    for (int i = 0; i < 4; ++i) {
        extents.grow(data(this).at(i));
        extents.grow(data(this).at(i) + rise);
    }
    return Zorv::eOk;
}

Status ZrDbFilledArea::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    return zr::answerPlane(ZrGePlane(ZrGePoint3d() + normal() * elevation(), normal()), plane, planarity);
}

void ZrDbFilledArea::subGetEcs(ZrGeMatrix3d& matrix) const
{
    matrix = ZrGeMatrix3d::planeToWorld(normal());
}

Status ZrDbFilledArea::subTransformBy(const ZrGeMatrix3d& matrix)
{
    Data& area = data(this);
    // World places are taken first, because at() depends on the normal that transformBy is about
    // to change. inPlane() then expresses them with the new one.
    ZrGePoint3d corners[4];
    for (int i = 0; i < 4; ++i)
        corners[i] = matrix * area.at(i);
    bool mirrored = false;
    if (!area.extruded.transformBy(matrix, mirrored))
        return Zorv::eSingular;
    for (int i = 0; i < 4; ++i)
        area.corners[i] = area.inPlane(corners[i]);
    // The plane's signed distance from the origin along the new normal. Raising an area at
    // elevation 2 by 5 along its normal gives 7.
    area.elevation = corners[0].asVector().dotProduct(normal());
    return Zorv::eOk;
}

Status ZrDbFilledArea::subGetEdges(bool, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const
{
    for (int i = 0; i < 4; ++i) {
        const ZrGePoint3d from = data(this).at(roundTheEdge[i]),
                          to = data(this).at(roundTheEdge[(i + 1) % 4]);
        if (!from.isEqualTo(to))
            edges.push_back(std::make_unique<ZrGeLineSeg3d>(from, to));
    }
    return Zorv::eOk;
}

Status ZrDbFilledArea::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    // In stored order, since subMoveStretchPointsAt takes these positions as corner indices.
    for (int i = 0; i < 4; ++i)
        points.append(data(this).at(i));
    return Zorv::eOk;
}

Status ZrDbFilledArea::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    Data& area = data(this);
    const ZrGeVector3d inPlane = ZrGeMatrix3d::worldToPlane(normal()) * offset;
    for (const int index : indices) {
        if (index < 0 || index > 3)
            return Zorv::eBadIndex;
        area.corners[index] += ZrGeVector2d(inPlane.x, inPlane.y);
    }
    if (indices.length() == 4)
        area.elevation += inPlane.z; // the whole leaves its plane, one corner can't
    return Zorv::eOk;
}
