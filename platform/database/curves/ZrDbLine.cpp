/*
 * Keeps a line as two points with an extrusion, that is a normal and a thickness, and answers
 * curve, filing, drawing and editing requests from them. Its parameter is the distance from the
 * start, so lengths and parameters are the same numbers and tangentAt() supplies the unit
 * direction the other methods multiply by it. Public setters check for finite values and ask for
 * write access, while transforming and grip moves write the data directly. Cutting and taking
 * parts clone the line and replace its ends.
 */
#include "database/ZrDbLine.h"

#include <algorithm>
#include <cmath>

#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbImpEntity.h"
#include "geometry/curves3d.h"
#include "geometry/rounding.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbLine, L"ZrDbCurve", zrrxInstantiateClass<ZrDbLine>, 0, L"LINE")

using Status = Zorv::ErrorStatus;

namespace
{

class Data : public ZrDbImpEntity
{
public:
    int tcode() const override { return 1; }
    const ZrDbExtrusion* extrusion() const override { return &extruded; }

    ZrGePoint3d start, end;
    ZrDbExtrusion extruded;
};

// Gives writable access from a const line as well, so callers that change something must have
// asked for write access themselves where it is needed.
Data& data(const ZrDbLine* line)
{
    return static_cast<Data&>(*line->imp());
}

bool isFinite(double x, double y, double z)
{
    return std::isfinite(x) && std::isfinite(y) && std::isfinite(z);
}

// Shared by both ends, with a member pointer choosing which one. Values are checked before write
// access is asked for, so a bad point doesn't touch the line.
Status setPoint(ZrDbLine* line, ZrGePoint3d Data::*which, const ZrGePoint3d& point)
{
    if (!isFinite(point.x, point.y, point.z))
        return Zorv::eBadArgument;
    const Status status = line->assertWriteEnabled();
    if (status == Zorv::eOk)
        data(line).*which = point;
    return status;
}

ZrDbLine* piece(const ZrDbLine* line, const ZrGePoint3d& from, const ZrGePoint3d& to)
{
    // Cloning first lets the piece take over what the line has besides its ends, such as the
    // extrusion. The caller owns the result.
    auto* const made = static_cast<ZrDbLine*>(line->clone());
    made->setStartPoint(from);
    made->setEndPoint(to);
    return made;
}

} // namespace

ZrDbLine::ZrDbLine() : ZrDbCurve(new Data) {}

ZrDbLine::ZrDbLine(const ZrGePoint3d& start, const ZrGePoint3d& end) : ZrDbLine()
{
    setStartPoint(start);
    setEndPoint(end);
}

ZrGePoint3d ZrDbLine::startPoint() const
{
    return data(this).start;
}
ZrGePoint3d ZrDbLine::endPoint() const
{
    return data(this).end;
}
ZrGeVector3d ZrDbLine::normal() const
{
    return data(this).extruded.normal();
}
double ZrDbLine::thickness() const
{
    return data(this).extruded.thickness();
}
Status ZrDbLine::setStartPoint(const ZrGePoint3d& point)
{
    return setPoint(this, &Data::start, point);
}
Status ZrDbLine::setEndPoint(const ZrGePoint3d& point)
{
    return setPoint(this, &Data::end, point);
}

Status ZrDbLine::setNormal(const ZrGeVector3d& normal)
{
    if (!isFinite(normal.x, normal.y, normal.z) || normal.isZeroLength())
        return Zorv::eBadArgument;
    const Status status = assertWriteEnabled();
    // Normal and thickness are stored together, so setting one passes the present value of the
    // other along. The normal is brought to length 1 because the thickness is measured along it.
    if (status == Zorv::eOk)
        data(this).extruded.set(normal.normal(), thickness());
    return status;
}

Status ZrDbLine::setThickness(double thickness)
{
    if (!std::isfinite(thickness))
        return Zorv::eBadArgument;
    const Status status = assertWriteEnabled();
    if (status == Zorv::eOk)
        data(this).extruded.set(normal(), thickness);
    return status;
}

// As a curve: the parameter is the way from the start

Status ZrDbLine::getStartPoint(ZrGePoint3d& point) const
{
    return point = startPoint(), Zorv::eOk;
}
Status ZrDbLine::getEndPoint(ZrGePoint3d& point) const
{
    return point = endPoint(), Zorv::eOk;
}

Status ZrDbLine::paramRange(double& start, double& end) const
{
    start = 0;
    // Worked out from the ends, so the range changes whenever one of them moves.
    end = startPoint().distanceTo(endPoint());
    return Zorv::eOk;
}

Status ZrDbLine::pointAt(double param, ZrGePoint3d& point) const
{
    ZrGeVector3d along;
    // The parameter isn't held to the range: negative values lie before the start, larger ones
    // beyond the end. On a line without length the direction is zero, so the start comes out
    // together with eSingular.
    const Status status = tangentAt(0, along);
    point = startPoint() + along * param;
    return status;
}

Status ZrDbLine::tangentAt(double, ZrGeVector3d& tangent) const
{
    const ZrGeVector3d whole = endPoint() - startPoint();
    const double length = whole.length();
    // Guards against dividing by zero; a line without length gets a zero vector and eSingular.
    tangent = length > 0 ? whole / length : ZrGeVector3d();
    return length > 0 ? Zorv::eOk : Zorv::eSingular;
}

Status ZrDbLine::lengthAt(double param, double& length) const
{
    return length = param, Zorv::eOk;
}
Status ZrDbLine::paramAtLength(double length, double& param) const
{
    return param = length, Zorv::eOk;
}

Status ZrDbLine::getClosestPointTo(const ZrGePoint3d& point, ZrGePoint3d& closest, bool extend) const
{
    ZrGeVector3d along;
    tangentAt(0, along); // zero where the line is as short as a point
    // Projection onto the unit direction gives the distance from the start directly. For a line
    // from (0,0,0) to (10,0,0) the point (12,5,0) gives 12, which is cut to 10 unless the line may
    // be extended.
    double param = (point - startPoint()).dotProduct(along);
    if (!extend)
        param = std::clamp(param, 0.0, startPoint().distanceTo(endPoint()));
    closest = startPoint() + along * param;
    return Zorv::eOk;
}

Status ZrDbLine::getParamAtPoint(const ZrGePoint3d& point, double& param) const
{
    ZrGePoint3d closest;
    getClosestPointTo(point, closest);
    // The nearest point exists for points off the line too, so it must coincide with the given one
    // before its distance counts as a parameter.
    if (!zr::isSamePlace(closest, point))
        return Zorv::eBadArgument;
    param = startPoint().distanceTo(closest);
    return Zorv::eOk;
}

ZrDbCurve* ZrDbLine::part(double from, double to) const
{
    ZrGePoint3d start, end;
    // The negated comparison also turns away NaN. A range reaching beyond the ends is accepted,
    // and null is returned on failure.
    if (!(from < to) || pointAt(from, start) != Zorv::eOk || pointAt(to, end) != Zorv::eOk)
        return nullptr;
    return piece(this, start, end);
}

Status ZrDbLine::cutAt(const ZrArray<double>& params, ZrArray<void*>& pieces) const
{
    const double length = startPoint().distanceTo(endPoint());
    double before = 0;
    // Checks the whole list before the first piece is made, so bad parameters leave pieces as it
    // was. They must not descend or leave the line; equal ones are allowed and give a piece
    // without length.
    for (const double param : params) {
        if (!(param >= before && param <= length))
            return Zorv::eBadArgument;
        before = param;
    }
    ZrGePoint3d from = startPoint();
    for (const double param : params) {
        ZrGePoint3d to;
        pointAt(param, to);
        pieces.append(piece(this, from, to));
        from = to;
    }
    // One more piece than there are parameters: length 10 cut at 3 and 7 gives 0 to 3, 3 to 7 and
    // 7 to 10. The last takes the stored end point, which avoids rounding there.
    pieces.append(piece(this, from, endPoint()));
    return Zorv::eOk;
}

Status ZrDbLine::extend(double param)
{
    ZrGePoint3d point;
    const Status status = pointAt(param, point);
    if (status != Zorv::eOk)
        return status;
    // Which end moves follows from the side the parameter lies on. Within the line there is
    // nothing to extend, and the call is refused.
    if (param < 0)
        return setStartPoint(point);
    return param > startPoint().distanceTo(endPoint()) ? setEndPoint(point) : Zorv::eBadArgument;
}

Status ZrDbLine::extend(bool atStart, const ZrGePoint3d& toPoint)
{
    // The end that stays and the one that moves give the direction in which toPoint has to lie.
    const ZrGePoint3d fixed = atStart ? endPoint() : startPoint(),
                      moved = atStart ? startPoint() : endPoint();
    if (!zr::liesAhead(fixed, moved, toPoint))
        return Zorv::eBadArgument;
    return atStart ? setStartPoint(toPoint) : setEndPoint(toPoint);
}

Status ZrDbLine::reverseCurve()
{
    const Status status = assertWriteEnabled();
    // Only the points trade places; normal and thickness remain.
    if (status == Zorv::eOk)
        std::swap(data(this).start, data(this).end);
    return status;
}

ZrGeCurve3d* ZrDbLine::toGeCurve() const
{
    return new ZrGeLineSeg3d(startPoint(), endPoint());
}

// Filing. Most lines lie flat, and then two numbers less are stored.

namespace
{
// Bits of the leading byte, which tells the reader what follows. A flat line with a thickness has
// both set, 3.
constexpr std::uint8_t isFlat = 1, hasExtrusion = 2;
}

void ZrDbLine::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbCurve::dwgOutFields(filer);
    const Data& line = data(this);
    // Compared exactly, since the reader puts 0 for the heights left out and a merely small height
    // would be lost.
    const bool flat = line.start.z == 0 && line.end.z == 0;
    filer->writeByte(
        static_cast<std::uint8_t>((flat ? isFlat : 0) | (line.extruded.isUsual() ? 0 : hasExtrusion)));
    if (flat) {
        filer->writePoint2d({line.start.x, line.start.y});
        filer->writePoint2d({line.end.x, line.end.y});
    } else {
        filer->writePoint(line.start);
        filer->writePoint(line.end);
    }
    if (!line.extruded.isUsual()) {
        filer->writeVector(line.extruded.normal());
        filer->writeReal(line.extruded.thickness());
    }
}

Status ZrDbLine::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbCurve::dwgInFields(filer);
    Data& line = data(this);
    // Has to be read first, as it decides how the points are stored and whether an extrusion comes
    // after them.
    const std::uint8_t parts = filer->readByte();
    for (ZrGePoint3d* const point : {&line.start, &line.end})
        if (parts & isFlat) {
            const ZrGePoint2d flat = filer->readPoint2d();
            *point = {flat.x, flat.y, 0};
        } else {
            *point = filer->readPoint();
        }
    // Read in a statement of its own because the order in which call arguments are evaluated isn't
    // fixed, and the normal stands before the thickness in the file.
    const ZrGeVector3d normal = parts & hasExtrusion ? filer->readVector() : ZrGeVector3d::kZAxis;
    line.extruded.set(normal, parts & hasExtrusion ? filer->readReal() : 0);
    return filer->filerStatus();
}

// As an entity

bool ZrDbLine::subWorldDraw(ZrGiWorldDraw* draw)
{
    const ZrGePoint3d ends[] = {startPoint(), endPoint()};
    const ZrGeVector3d up = normal();
    draw->geometry().polyline(2, ends, &up);
    return true;
}

Status ZrDbLine::subGetGeomExtents(ZrDbExtents& extents) const
{
    extents = ZrDbExtents(startPoint(), endPoint());
    // A thickness spans a wall between the line and its copy shifted along the normal, so the
    // shifted ends belong to the extents too.
    if (const ZrGeVector3d rise = normal() * thickness(); !rise.isZeroLength()) {
        extents.grow(startPoint() + rise);
        extents.grow(endPoint() + rise);
    }
    return Zorv::eOk;
}

// A thick one is edited as a line, too, and not as the wall that stands on it.
Status ZrDbLine::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    planarity = ZrDb::kLinear;
    plane = ZrGePlane(startPoint(), normal());
    return Zorv::eOk;
}

Status ZrDbLine::subTransformBy(const ZrGeMatrix3d& matrix)
{
    Data& line = data(this);
    line.start = matrix * line.start;
    line.end = matrix * line.end;
    // Normal and thickness are transformed as one vector, whose new length shows how far the
    // matrix scales along it. Without thickness the bare normal is used, to learn its new
    // direction.
    const ZrGeVector3d rise = matrix * (normal() * (thickness() != 0 ? thickness() : 1));
    if (rise.isZeroLength())
        return Zorv::eSingular;
    // A negative thickness makes rise point against the normal; dividing by a negative height
    // turns it back. Thickness -2 along Z, scaled by 3, gives the rise (0,0,-6), the normal
    // (0,0,1) and the thickness -6.
    const double height = thickness() < 0 ? -rise.length() : rise.length();
    line.extruded.set(rise / height, thickness() != 0 ? height : 0);
    return Zorv::eOk;
}

Status ZrDbLine::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    points.append(startPoint());
    points.append(endPoint());
    // Index 2, the middle; subMoveGripPointsAt() moves both ends with it.
    points.append(startPoint() + (endPoint() - startPoint()) / 2);
    return Zorv::eOk;
}

Status ZrDbLine::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    const bool whole = indices.contains(2);
    // Each end is shifted at most once, even if its own grip and the middle are picked together.
    if (whole || indices.contains(0))
        data(this).start += offset;
    if (whole || indices.contains(1))
        data(this).end += offset;
    return Zorv::eOk;
}

Status ZrDbLine::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    points.append(startPoint());
    points.append(endPoint());
    return Zorv::eOk;
}

Status ZrDbLine::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // Stretch points 0 and 1 are the same ends as grips 0 and 1, so the indices can be passed on.
    return subMoveGripPointsAt(indices, offset);
}

// Where two lines meet, as the way along each; false when they are parallel or pass each other.
static bool meet(const ZrGePoint3d& a, const ZrGeVector3d& u, const ZrGePoint3d& b, const ZrGeVector3d& v,
                 double& s, double& t)
{
    const ZrGeVector3d across = u.crossProduct(v), between = b - a;
    const double size = across.lengthSqrd();
    // Measured against the lengths, so the test depends on the angle and not on the size of the
    // lines. A line without length ends here too, which keeps size from being zero in the
    // divisions.
    if (size <= 1e-24 * u.lengthSqrd() * v.lengthSqrd())
        return false;
    // Solves a + u * s = b + v * t. From (0,0,0) along (4,0,0) and from (1,-1,0) along (0,2,0),
    // across is (0,0,8) and size 64, which gives s = 16/64 = 0.25 and t = 32/64 = 0.5.
    s = between.crossProduct(v).dotProduct(across) / size;
    t = between.crossProduct(u).dotProduct(across) / size;
    // Lines that pass at a distance have values s and t as well, for their nearest points;
    // comparing the two points tells them from lines that meet.
    return (a + u * s).isEqualTo(b + v * t);
}

Status ZrDbLine::subIntersectWith(const ZrDbEntity* entity, ZrDb::Intersect kind, const ZrGePlane* plane,
                                  ZrArray<ZrGePoint3d>& points, long long thisMarker,
                                  long long otherMarker) const
{
    const ZrDbLine* const other = cast(entity);
    // Other kinds of entities are left to the general method of the curve; what follows holds for
    // two lines only.
    if (!other)
        return ZrDbCurve::subIntersectWith(entity, kind, plane, points, thisMarker, otherMarker);
    ZrGePoint3d ends[] = {startPoint(), endPoint(), other->startPoint(), other->endPoint()};
    // With a plane given, the lines need to meet only as seen on it, so copies of the ends are
    // projected and the lines stay as they are.
    if (plane)
        for (ZrGePoint3d& end : ends)
            end = end.orthoProject(*plane);
    const ZrGeVector3d u = ends[1] - ends[0], v = ends[3] - ends[2];
    double s = 0, t = 0;
    // No meeting point is not an error: the result is eOk with nothing appended.
    if (!meet(ends[0], u, ends[2], v, s, t))
        return Zorv::eOk;
    const auto within = [](double part, double length) {
        // s and t are shares of a length, so the tolerance, which is a distance, is divided by
        // that length. It lets lines that just touch at their ends count as meeting.
        const double slack = length > 0 ? ZrGeContext::gTol.equalPoint() / length : 0;
        return part >= -slack && part <= 1 + slack;
    };
    if ((!(kind & ZrDb::kExtendFirst) && !within(s, u.length())) ||
        (!(kind & ZrDb::kExtendSecond) && !within(t, v.length())))
        return Zorv::eOk;
    // Projection keeps the share along a line, so s also holds on the unprojected one. The point
    // therefore lies on this line in space, and not on the plane or on the other line if they are
    // apart.
    points.append(startPoint() + (endPoint() - startPoint()) * s);
    return Zorv::eOk;
}
