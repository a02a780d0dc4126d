/*
 * Keeps a circle as centre, radius and extrusion, and answers for it as a curve and as a drawing
 * entity. Cutting it gives a ZrDbArc, while grips and stretching change the centre or the radius
 * in place. The public setters go through the zr helpers, but the edit methods write straight into
 * the shared Data and so do their own checks first.
 */
#include "database/ZrDbCircle.h"

#include "database/curves/round_data.h"
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/message_names.h"
#include "database/ZrDbArc.h"
#include "geometry/curves3d.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbCircle, L"ZrDbCurve", zrrxInstantiateClass<ZrDbCircle>, 0, L"CIRCLE")

using Status = Zorv::ErrorStatus;

namespace
{

struct Data : zr::RoundData {
    int tcode() const override { return 3; }
    void fields(zr::Fields& f) override
    {
        ZrDbImpEntity::fields(f);
        f({10, Message::ListedCenter, zr::Is::PlaceOnFlat}, center);
        f({40, Message::ListedRadius, zr::Is::Size}, radius);
        f(39, extruded);
    }
};

Data& data(const ZrDbCircle* circle)
{
    // Holds because the constructors end in the one that passes a new Data; the reference can be
    // written to even from a const circle.
    return static_cast<Data&>(*circle->imp());
}

} // namespace

ZrDbCircle::ZrDbCircle() : ZrDbCurve(new Data) {}
ZrDbCircle::ZrDbCircle(const ZrGePoint3d& center, const ZrGeVector3d& normal, double radius) : ZrDbCircle()
{
    setCenter(center);
    setNormal(normal);
    setRadius(radius);
}

ZrGePoint3d ZrDbCircle::center() const
{
    return data(this).center;
}
double ZrDbCircle::radius() const
{
    return data(this).radius;
}
ZrGeVector3d ZrDbCircle::normal() const
{
    return data(this).extruded.normal();
}
double ZrDbCircle::thickness() const
{
    return data(this).extruded.thickness();
}
Status ZrDbCircle::setCenter(const ZrGePoint3d& center)
{
    return zr::setValue(this, data(this).center, center);
}
Status ZrDbCircle::setRadius(double radius)
{
    // A comparison with NaN is false and infinity isn't finite, so neither gets in as a radius,
    // nor does zero.
    return zr::change(this, zr::isFinite(radius) && radius > 0, [&] { data(this).radius = radius; });
}
Status ZrDbCircle::setNormal(const ZrGeVector3d& normal)
{
    return zr::setNormal(this, data(this).extruded, normal);
}
Status ZrDbCircle::setThickness(double thickness)
{
    return zr::setThickness(this, data(this).extruded, thickness);
}

// As a curve

ZrGeCurve3d* ZrDbCircle::toGeCurve() const
{
    return new ZrGeCircArc3d(center(), normal(), radius());
}

ZrDbCurve* ZrDbCircle::part(double from, double to) const
{
    auto* const arc = new ZrDbArc(center(), normal(), radius(), from, to);
    // The arc is built anew and not cloned as in ZrDbArc::part, so properties and thickness have
    // to be carried over.
    arc->setPropertiesFrom(this);
    arc->setThickness(thickness());
    return arc;
}

Status ZrDbCircle::getOffsetCurves(double distance, ZrArray<void*>& curves, ZrGe::OffsetCrvExtType) const
{
    return zr::offsetRound(*this, distance, curves);
}

// As an entity

bool ZrDbCircle::subWorldDraw(ZrGiWorldDraw* draw)
{
    if (thickness() == 0) // a line as others: as a disc it would close the hole that is made with it
        draw->subEntityTraits().setFillType(kNotFilled);
    draw->geometry().circle(center(), radius(), normal());
    return true;
}

Status ZrDbCircle::subTransformBy(const ZrGeMatrix3d& matrix)
{
    // A circle has no ends that could change places, so nobody asks whether it was mirrored.
    bool mirrored = false;
    return data(this).transformBy(matrix, mirrored) ? Zorv::eOk : Zorv::eNotApplicable;
}

// The centre, then the quadrants.
Status ZrDbCircle::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    points.append(center());
    // The grips 1 to 4 lie a quarter turn apart; subMoveGripPointsAt computes the angle back from
    // the index.
    for (int quadrant = 0; quadrant < 4; ++quadrant)
        points.append(data(this).at(quadrant * zr::fullTurn / 4));
    return Zorv::eOk;
}

Status ZrDbCircle::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    if (indices.isEmpty())
        return Zorv::eOk;
    Data& circle = data(this);
    // Once the centre is among the grips the circle moves whole, whatever quadrants come with it.
    if (indices.contains(0)) {
        circle.center += offset;
        return Zorv::eOk;
    }
    // Only the first index counts. Grip 3 stands at (3 - 1) quarters, a half turn.
    const ZrGeVector3d spoke = circle.direction((indices.first() - 1) * zr::fullTurn / 4) * radius() + offset;
    // The new radius is the distance of the dragged point from the centre, measured in the
    // circle's plane. With radius 5, a pull of 2 outwards gives 7, and a pull of 12 sideways gives
    // 13.
    const double size = (spoke - normal() * spoke.dotProduct(normal())).length();
    if (!(size > ZrGeContext::gTol.equalPoint()))
        return Zorv::eBadArgument;
    circle.radius = size;
    return Zorv::eOk;
}

Status ZrDbCircle::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    points.append(center());
    return Zorv::eOk;
}

Status ZrDbCircle::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // The centre is the one stretch point, so other indices have no effect.
    if (indices.contains(0))
        data(this).center += offset;
    return Zorv::eOk;
}
