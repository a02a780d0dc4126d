/*
 * Keeps rays and lines endless both ways as a base point and a direction of length one, so that
 * parameters along them are distances. Both kinds share storage, cutting, transforming and grips;
 * they differ in their geometry, their drawing and in that a ray can be extended. Whatever changes
 * the direction makes it a unit vector again, and the edits by matrix or grip refuse one that
 * shrinks to nothing.
 */
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/message_names.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbXline.h"
#include "geometry/curves3d.h"
#include "geometry/rounding.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbEndlessLine, L"ZrDbCurve", nullptr)
ZR_RX_CLASS(ZrDbRay, L"ZrDbEndlessLine", zrrxInstantiateClass<ZrDbRay>, 0, L"RAY")
ZR_RX_CLASS(ZrDbXline, L"ZrDbEndlessLine", zrrxInstantiateClass<ZrDbXline>, 0, L"XLINE")

using Status = Zorv::ErrorStatus;

namespace
{

struct Data : ZrDbImpEntity {
    void fields(zr::Fields& f) override
    {
        ZrDbImpEntity::fields(f);
        f({10, Message::ListedPoint}, base);
        f({11, Message::ListedDirection, zr::Is::Way}, direction);
    }

    ZrGePoint3d base;
    ZrGeVector3d direction{1, 0, 0};
};

Data& data(const ZrDbEndlessLine* line)
{
    // The cast holds because the constructor below hands a Data to the base class.
    return static_cast<Data&>(*line->imp());
}

} // namespace

ZrDbEndlessLine::ZrDbEndlessLine() : ZrDbCurve(new Data) {}
ZrDbRay::ZrDbRay() = default;
ZrDbRay::ZrDbRay(const ZrGePoint3d& basePoint, const ZrGeVector3d& direction)
{
    setBasePoint(basePoint);
    setDirection(direction);
}
ZrDbXline::ZrDbXline() = default;
ZrDbXline::ZrDbXline(const ZrGePoint3d& basePoint, const ZrGeVector3d& direction)
{
    setBasePoint(basePoint);
    setDirection(direction);
}

ZrGePoint3d ZrDbEndlessLine::basePoint() const
{
    return data(this).base;
}
ZrGeVector3d ZrDbEndlessLine::direction() const
{
    return data(this).direction;
}
Status ZrDbEndlessLine::setBasePoint(const ZrGePoint3d& point)
{
    return zr::setValue(this, data(this).base, point);
}
Status ZrDbEndlessLine::setDirection(const ZrGeVector3d& direction)
{
    // The length is not kept: (3, 4, 0) is stored as (0.6, 0.8, 0).
    return zr::change(this, zr::isFinite(direction) && !direction.isZeroLength(),
                      [&] { data(this).direction = direction.normal(); });
}

ZrGeCurve3d* ZrDbRay::toGeCurve() const
{
    return new ZrGeRay3d(basePoint(), direction());
}
ZrGeCurve3d* ZrDbXline::toGeCurve() const
{
    return new ZrGeLine3d(basePoint(), direction());
}

ZrDbCurve* ZrDbEndlessLine::part(double from, double to) const
{
    const ZrGeInterval range(from, to);
    const auto at = [this](double param) { return basePoint() + direction() * param; };
    // The bounds that exist decide the kind: two give a line, one a ray, none a copy of the whole.
    // A ray ends at its base, so with nothing but an upper bound it starts there and runs against
    // the direction.
    ZrDbCurve* piece = nullptr;
    if (range.isBounded())
        piece = new ZrDbLine(at(from), at(to));
    else if (range.isBoundedBelow())
        piece = new ZrDbRay(at(from), direction());
    else
        piece = range.isBoundedAbove() ? new ZrDbRay(at(to), -direction()) : static_cast<ZrDbCurve*>(clone());
    piece->setPropertiesFrom(this);
    return piece;
}

Status ZrDbRay::extend(bool atStart, const ZrGePoint3d& toPoint)
{
    // A ray can grow only backwards, past its base. One at the origin along x accepts (-5, 0, 0)
    // as its new base and keeps its direction; its other end has nothing to extend.
    const bool isBehind = zr::liesAhead(basePoint() + direction(), basePoint(), toPoint);
    return atStart && isBehind ? setBasePoint(toPoint) : Zorv::eBadArgument;
}

bool ZrDbRay::subWorldDraw(ZrGiWorldDraw* draw)
{
    draw->geometry().ray(basePoint(), basePoint() + direction());
    return true;
}
bool ZrDbXline::subWorldDraw(ZrGiWorldDraw* draw)
{
    draw->geometry().xline(basePoint(), basePoint() + direction());
    return true;
}

Status ZrDbEndlessLine::subTransformBy(const ZrGeMatrix3d& matrix)
{
    // Tested before anything is stored, so a matrix that flattens the direction leaves the line as
    // it was.
    const ZrGeVector3d way = matrix * direction();
    if (way.isZeroLength())
        return Zorv::eSingular;
    data(this).base = matrix * basePoint();
    data(this).direction = way.normal();
    return Zorv::eOk;
}

Status ZrDbEndlessLine::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    points.append(basePoint());
    // The second grip stands one unit ahead of the base and serves to turn the line.
    points.append(basePoint() + direction());
    return Zorv::eOk;
}

Status ZrDbEndlessLine::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // The base wins when both grips move, as the direction then stays the same. The second grip
    // alone turns the line: x moved by (0, 1, 0) gives about (0.707, 0.707, 0).
    if (indices.contains(0)) {
        data(this).base += offset;
        return Zorv::eOk;
    }
    const ZrGeVector3d way = direction() + offset;
    if (way.isZeroLength())
        return Zorv::eBadArgument;
    if (!indices.isEmpty())
        data(this).direction = way.normal();
    return Zorv::eOk;
}

Status ZrDbEndlessLine::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    points.append(basePoint());
    return Zorv::eOk;
}

Status ZrDbEndlessLine::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // The one stretch point has the same index as the grip at the base.
    return subMoveGripPointsAt(indices, offset);
}
