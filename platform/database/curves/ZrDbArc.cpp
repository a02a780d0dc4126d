/*
 * Keeps a circular arc as centre, radius, extrusion and two angles, and answers for it as a curve
 * and as a drawing entity. The public setters go through the zr helpers, while the transform, grip
 * and stretch methods write straight into the shared Data. Where an edit moves points, the arc is
 * worked out again from them: first the centre and radius, then the angles as seen from the new
 * centre. The normal stays through grip edits, so the ends are swapped when the arc would
 * otherwise run the wrong way round.
 */
#include "database/ZrDbArc.h"

#include <cmath>

#include "database/curves/round_data.h"
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/message_names.h"
#include "geometry/curves3d.h"
#include "geometry/rounding.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbArc, L"ZrDbCurve", zrrxInstantiateClass<ZrDbArc>, 0, L"ARC")

using Status = Zorv::ErrorStatus;

namespace
{

struct Data : zr::RoundData, zr::Sweep {
    // A new arc is a half turn until its ends are set.
    Data() { end = zr::fullTurn / 2; }
    int tcode() const override { return 8; }
    void fields(zr::Fields& f) override
    {
        using zr::Is;
        ZrDbImpEntity::fields(f);
        f({10, Message::ListedCenter, Is::PlaceOnFlat}, center);
        f({40, Message::ListedRadius, Is::Size}, radius);
        f.part(ZrDbArc::desc());
        f({50, Message::ListedStartAngle, Is::Direction}, start);
        f({51, Message::ListedEndAngle, Is::Direction}, end);
        f(39, extruded);
    }

    ZrGePoint3d startPoint() const { return at(start); }
    ZrGePoint3d endPoint() const { return at(end); }
};

Data& data(const ZrDbArc* arc)
{
    // The cast holds because the constructors all end in the one that passes a new Data. It gives
    // write access even from a const arc, so const methods must take care to only read.
    return static_cast<Data&>(*arc->imp());
}

} // namespace

ZrDbArc::ZrDbArc() : ZrDbCurve(new Data) {}
ZrDbArc::ZrDbArc(const ZrGePoint3d& center, double radius, double startAngle, double endAngle)
    : ZrDbArc(center, ZrGeVector3d::kZAxis, radius, startAngle, endAngle)
{
}
ZrDbArc::ZrDbArc(const ZrGePoint3d& center, const ZrGeVector3d& normal, double radius, double startAngle,
                 double endAngle)
    : ZrDbArc()
{
    setCenter(center);
    setNormal(normal);
    setRadius(radius);
    // A constructor can't return a status, so angles that aren't finite are passed over and the
    // half turn stays.
    if (zr::isFinite(startAngle) && zr::isFinite(endAngle))
        data(this).setEnds(startAngle, endAngle);
}

ZrGePoint3d ZrDbArc::center() const
{
    return data(this).center;
}
double ZrDbArc::radius() const
{
    return data(this).radius;
}
double ZrDbArc::startAngle() const
{
    return data(this).start;
}
double ZrDbArc::endAngle() const
{
    return data(this).end;
}
double ZrDbArc::sweepAngle() const
{
    return data(this).sweep();
}
ZrGeVector3d ZrDbArc::normal() const
{
    return data(this).extruded.normal();
}
double ZrDbArc::thickness() const
{
    return data(this).extruded.thickness();
}
Status ZrDbArc::setCenter(const ZrGePoint3d& center)
{
    return zr::setValue(this, data(this).center, center);
}
Status ZrDbArc::setRadius(double radius)
{
    return zr::change(this, zr::isFinite(radius) && radius > 0, [&] { data(this).radius = radius; });
}
Status ZrDbArc::setStartAngle(double angle)
{
    return data(this).setStart(this, angle);
}
Status ZrDbArc::setEndAngle(double angle)
{
    return data(this).setEnd(this, angle);
}
Status ZrDbArc::setNormal(const ZrGeVector3d& normal)
{
    return zr::setNormal(this, data(this).extruded, normal);
}
Status ZrDbArc::setThickness(double thickness)
{
    return zr::setThickness(this, data(this).extruded, thickness);
}

// As a curve

ZrGeCurve3d* ZrDbArc::toGeCurve() const
{
    // The parameters of this curve are the arc's own angles, which is why part() and extend() can
    // take a parameter as an angle.
    return new ZrGeCircArc3d(center(), normal(), normal().perpVector(), radius(), startAngle(),
                             startAngle() + sweepAngle());
}

ZrDbCurve* ZrDbArc::part(double from, double to) const
{
    // The clone brings centre, normal, radius and thickness along, so only the ends are left to
    // set. The caller owns it.
    auto* const arc = static_cast<ZrDbArc*>(clone());
    data(arc).setEnds(from, to);
    return arc;
}

Status ZrDbArc::extend(double param)
{
    return data(this).extend(this, param);
}

Status ZrDbArc::extend(bool atStart, const ZrGePoint3d& toPoint)
{
    Data& arc = data(this);
    const double angle = arc.angleOf(toPoint - center());
    // Any point beside the centre has an angle. Going back from the angle to a place shows whether
    // the point really lies on the circle.
    return zr::isSamePlace(arc.at(angle), toPoint) ? arc.extend(this, atStart, angle) : Zorv::eBadArgument;
}

Status ZrDbArc::getOffsetCurves(double distance, ZrArray<void*>& curves, ZrGe::OffsetCrvExtType) const
{
    return zr::offsetRound(*this, distance, curves);
}

// As an entity

bool ZrDbArc::subWorldDraw(ZrGiWorldDraw* draw)
{
    draw->geometry().circularArc(center(), radius(), normal(), data(this).direction(startAngle()),
                                 sweepAngle());
    return true;
}

Status ZrDbArc::subTransformBy(const ZrGeMatrix3d& matrix)
{
    Data& arc = data(this);
    // Sweep and end directions are read first, since transformBy changes the data that they are
    // computed from.
    const double sweep = arc.sweep();
    const ZrGeVector3d start = arc.direction(arc.start), end = arc.direction(arc.end);
    bool mirrored = false;
    if (!arc.transformBy(matrix, mirrored))
        return Zorv::eNotApplicable;
    // A mirrored arc runs the other way, so it begins at the image of its old end. Around Z, an
    // arc from 0 to 90 degrees mirrored in X covers 90 to 180, and 90 is where the old end lands.
    const double from = arc.angleOf(matrix * (mirrored ? end : start));
    arc.setEnds(from, from + sweep);
    return Zorv::eOk;
}

// Both ends, the middle, the centre.
Status ZrDbArc::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    const Data& arc = data(this);
    points.append(arc.startPoint());
    points.append(arc.endPoint());
    points.append(arc.at(startAngle() + sweepAngle() / 2));
    points.append(center());
    return Zorv::eOk;
}

// The other two of start, middle and end stay; so it is a new arc through three points.
Status ZrDbArc::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // These numbers are the order in which subGetGripPoints appends its points, so the two have to
    // change together.
    enum { Start, End, Middle, Centre };
    Data& arc = data(this);
    if (indices.contains(Centre) || (indices.contains(Start) && indices.contains(End))) {
        arc.center += offset;
        return Zorv::eOk;
    }
    // The part of the offset along the normal is dropped, because the arc keeps its plane when
    // single points move.
    const ZrGeVector3d flat = offset - normal() * offset.dotProduct(normal());
    ZrGePoint3d start = arc.startPoint(), middle = arc.at(arc.start + arc.sweep() / 2), end = arc.endPoint();
    for (const int index : indices)
        (index == Start ? start : index == End ? end : middle) += flat;
    ZrGeCircArc3d through;
    // Three points in a line have no circle. Nothing has been written yet, so the arc stays as it
    // was.
    if (!through.set(start, middle, end))
        return Zorv::eBadArgument;
    // Dragging the middle across the chord turns the circle's normal over. With ends (1,0) and
    // (-1,0) and the middle moved from (0,1) to (0,-1), the arc must now start at (-1,0) to pass
    // through it counterclockwise.
    const bool turnedOver = through.normal().dotProduct(normal()) < 0;
    arc.center = through.center();
    arc.radius = through.radius();
    arc.start = arc.angleOf((turnedOver ? end : start) - arc.center);
    arc.end = arc.angleOf((turnedOver ? start : end) - arc.center);
    return Zorv::eOk;
}

Status ZrDbArc::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    points.append(data(this).startPoint());
    points.append(data(this).endPoint());
    return Zorv::eOk;
}

// One end moves, the other stays, and the arc keeps its sweep.
Status ZrDbArc::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    Data& arc = data(this);
    // Both points together shift the arc as it is, and an empty list changes nothing.
    if (indices.length() != 1) {
        if (indices.length() > 1)
            arc.center += offset;
        return Zorv::eOk;
    }
    const ZrGeVector3d flat = offset - normal() * offset.dotProduct(normal());
    const ZrGePoint3d start = arc.startPoint() + (indices.first() == 0 ? flat : ZrGeVector3d());
    const ZrGePoint3d end = arc.endPoint() + (indices.first() == 1 ? flat : ZrGeVector3d());
    const ZrGeVector3d chord = end - start;
    const double half = arc.sweep() / 2;
    // Both values are divisors or lengths that may not vanish: half a sweep of zero or of a full
    // turn has no sine to divide by. Written with a negation, the test refuses NaN too.
    if (!(chord.length() > ZrGeContext::gTol.equalPoint()) || !(std::sin(half) > 1e-9))
        return Zorv::eBadArgument;
    // A chord is twice the radius times the sine of half the sweep. For a chord of 2 and a sweep
    // of 90 degrees the radius is 1 / 0.707 = 1.414.
    arc.radius = chord.length() / 2 / std::sin(half);
    // From the middle of the chord the centre lies to its left, here by 2 / (2 * 1) = 1. Beyond a
    // half turn the tangent is negative and puts it on the right.
    arc.center = start + chord / 2 + normal().crossProduct(chord) / (2 * std::tan(half));
    arc.start = arc.angleOf(start - arc.center);
    arc.end = arc.angleOf(end - arc.center);
    return Zorv::eOk;
}
