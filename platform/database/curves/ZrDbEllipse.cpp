/*
 * Keeps an ellipse or elliptical arc as centre, unit normal, major axis vector, axis ratio and two
 * end parameters, and answers curve and entity queries from them. The minor axis is worked out
 * from these when needed. Points and parameters are converted by at() and paramOf(), which
 * extending and the grips share. Where an edit makes the minor axis the longer one, the axes swap
 * roles and the parameters go back by a quarter turn, so the ratio stays at most 1 and an arc
 * keeps its ends. Stretching an arc builds a matrix and hands it to subTransformBy().
 */
#include "database/ZrDbEllipse.h"

#include <cmath>

#include "database/curves/round_data.h"
#include "database/entity/common_answers.h"
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "geometry/curves3d.h"
#include "geometry/rounding.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbEllipse, L"ZrDbCurve", zrrxInstantiateClass<ZrDbEllipse>, 0, L"ELLIPSE")

using Status = Zorv::ErrorStatus;

namespace
{

// The end parameters and setEnds(), sweep() and extend() come from zr::Sweep. The length of major
// is the larger radius, so no radius is stored beside it. As initialised here the shape has radius
// 1 and lies parallel to the XY plane.
struct Data : ZrDbImpEntity, zr::Sweep {
    void fields(zr::Fields& f) override
    {
        ZrDbImpEntity::fields(f);
        f(0, center);
        f(0, normal);
        f(0, major);
        f(0, ratio);
        f(0, start);
        f(0, end);
    }

    // The length comes out as ratio times that of major only while normal is a unit vector at
    // right angles to major; set() takes care of both.
    ZrGeVector3d minor() const { return normal.crossProduct(major) * ratio; }
    ZrGePoint3d at(double t) const { return center + major * std::cos(t) + minor() * std::sin(t); }
    // Inverse of at(), for a vector from the centre. Dividing by the squared lengths measures the
    // vector in units of each axis: with major (4,0,0) and minor (0,2,0), the spoke (0,2,0) gives
    // atan2(1, 0), a quarter turn. The result lies between -pi and pi. A vector off the ellipse,
    // or out of its plane, gets a parameter too, so callers that need a point on the curve must
    // check with at().
    double paramOf(const ZrGeVector3d& spoke) const
    {
        return std::atan2(spoke.dotProduct(minor()) / minor().lengthSqrd(),
                          spoke.dotProduct(major) / major.lengthSqrd());
    }

    ZrGePoint3d center;
    ZrGeVector3d normal{0, 0, 1}, major{1, 0, 0};
    double ratio = 1;
};

// Hands out writable data even for a const ellipse, so constness does not guard the fields. The
// cast relies on the constructor having passed a Data to ZrDbCurve.
Data& data(const ZrDbEllipse* ellipse)
{
    return static_cast<Data&>(*ellipse->imp());
}

} // namespace

ZrDbEllipse::ZrDbEllipse() : ZrDbCurve(new Data) {}
ZrDbEllipse::ZrDbEllipse(const ZrGePoint3d& center, const ZrGeVector3d& normal, const ZrGeVector3d& majorAxis,
                         double axisRatio, double startParam, double endParam)
    : ZrDbEllipse()
{
    set(center, normal, majorAxis, axisRatio, startParam, endParam);
}

Status ZrDbEllipse::set(const ZrGePoint3d& center, const ZrGeVector3d& normal, const ZrGeVector3d& majorAxis,
                        double axisRatio, double startParam, double endParam)
{
    // The right angle is tested with a looser tolerance than the default, and a ratio up to 1e-10
    // above 1 passes as rounding. It is cut back to 1 below, so that the major axis stays the
    // longer one.
    const bool valid = zr::isFinite(center) && zr::isFinite(normal) && zr::isFinite(majorAxis) &&
                       zr::isFinite(startParam) && zr::isFinite(endParam) && !majorAxis.isZeroLength() &&
                       normal.isPerpendicularTo(majorAxis,
                                                [] {
                                                    ZrGeTol loose;
                                                    loose.setEqualVector(1e-6);
                                                    return loose;
                                                }()) &&
                       axisRatio > 0 && axisRatio <= 1 + 1e-10;
    return zr::change(this, valid, [&] {
        Data& ellipse = data(this);
        ellipse.center = center;
        ellipse.normal = normal.normal();
        ellipse.major = majorAxis;
        ellipse.ratio = std::min(axisRatio, 1.0);
        ellipse.setEnds(startParam, endParam);
    });
}

Status ZrDbEllipse::get(ZrGePoint3d& center, ZrGeVector3d& normal, ZrGeVector3d& majorAxis, double& axisRatio,
                        double& startParam, double& endParam) const
{
    center = this->center();
    normal = this->normal();
    majorAxis = this->majorAxis();
    axisRatio = this->axisRatio();
    startParam = this->startParam();
    endParam = this->endParam();
    return Zorv::eOk;
}

ZrGePoint3d ZrDbEllipse::center() const
{
    return data(this).center;
}
ZrGeVector3d ZrDbEllipse::normal() const
{
    return data(this).normal;
}
ZrGeVector3d ZrDbEllipse::majorAxis() const
{
    return data(this).major;
}
ZrGeVector3d ZrDbEllipse::minorAxis() const
{
    return data(this).minor();
}
double ZrDbEllipse::axisRatio() const
{
    return data(this).ratio;
}
double ZrDbEllipse::startParam() const
{
    return data(this).start;
}
double ZrDbEllipse::endParam() const
{
    // Built from the sweep and not read from the stored end, unlike isClosed(), which compares the
    // two stored values.
    return data(this).start + data(this).sweep();
}
Status ZrDbEllipse::setCenter(const ZrGePoint3d& center)
{
    return zr::setValue(this, data(this).center, center);
}
Status ZrDbEllipse::setStartParam(double param)
{
    return data(this).setStart(this, param);
}
Status ZrDbEllipse::setEndParam(double param)
{
    return data(this).setEnd(this, param);
}

double ZrDbEllipse::angleAtParam(double param) const
{
    // The parameter is not the angle seen from the centre unless the ratio is 1: with ratio 0.5,
    // parameter 45 degrees lies at atan(0.5), about 26.6 degrees. atan2 loses full turns, so they
    // are split off first and added back.
    const double whole = std::floor(param / zr::fullTurn) * zr::fullTurn;
    return whole + zr::turned(std::atan2(axisRatio() * std::sin(param), std::cos(param)));
}
double ZrDbEllipse::paramAtAngle(double angle) const
{
    // Inverse of angleAtParam(): the ratio now goes with the cosine, and about 26.6 degrees at
    // ratio 0.5 leads back to 45.
    const double whole = std::floor(angle / zr::fullTurn) * zr::fullTurn;
    return whole + zr::turned(std::atan2(std::sin(angle), axisRatio() * std::cos(angle)));
}

// As a curve

bool ZrDbEllipse::isClosed() const
{
    // Exact comparison: a full ellipse is one whose two stored ends are the same number, and a
    // tiny gap makes it an arc with grips at its ends.
    return data(this).start == data(this).end;
}

ZrGeCurve3d* ZrDbEllipse::toGeCurve() const
{
    // Allocated with new and owned by the caller; subTransformBy() puts it into a unique_ptr at
    // once.
    return new ZrGeEllipArc3d(center(), majorAxis(), minorAxis(), majorAxis().length(), minorAxis().length(),
                              startParam(), endParam());
}

ZrDbCurve* ZrDbEllipse::part(double from, double to) const
{
    // A clone with other ends; the caller owns it, and the range is not checked here.
    auto* const piece = static_cast<ZrDbEllipse*>(clone());
    data(piece).setEnds(from, to);
    return piece;
}

Status ZrDbEllipse::extend(double param)
{
    return data(this).extend(this, param);
}

Status ZrDbEllipse::extend(bool atStart, const ZrGePoint3d& toPoint)
{
    Data& ellipse = data(this);
    // paramOf() finds a parameter for points beside the ellipse as well, so the point at that
    // parameter must coincide with toPoint before the arc is extended to it.
    const double param = ellipse.paramOf(toPoint - center());
    return zr::isSamePlace(ellipse.at(param), toPoint) ? ellipse.extend(this, atStart, param)
                                                       : Zorv::eBadArgument;
}

// As an entity

bool ZrDbEllipse::subWorldDraw(ZrGiWorldDraw* draw)
{
    // The tilt is the angle of the major axis in the plane of the normal.
    const double tilt = normal().perpVector().angleTo(majorAxis(), normal());
    draw->subEntityTraits().setFillType(kNotFilled); // as a disc it would close the hole made with it
    draw->geometry().ellipticalArc(center(), normal(), majorAxis().length(), minorAxis().length(),
                                   startParam(), endParam(), tilt);
    return true;
}

void ZrDbEllipse::subGetEcs(ZrGeMatrix3d& matrix) const
{
    matrix = ZrGeMatrix3d::planeToWorld(normal());
}

Status ZrDbEllipse::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    return zr::answerPlane(ZrGePlane(center(), normal()), plane, planarity);
}

Status ZrDbEllipse::subTransformBy(const ZrGeMatrix3d& matrix)
{
    Data& ellipse = data(this);
    // The plane goes first: if the matrix flattens it, the method leaves before a field of the
    // ellipse has changed.
    ZrDbExtrusion plane;
    plane.set(normal(), 0);
    bool mirrored = false;
    if (!plane.transformBy(matrix, mirrored))
        return Zorv::eSingular;
    const std::unique_ptr<ZrGeCurve3d> shape(toGeCurve());
    shape->transformBy(matrix);
    const auto& turned = static_cast<const ZrGeEllipArc3d&>(*shape);
    ZrGeVector3d major = turned.majorAxis() * turned.majorRadius();
    double from = turned.startAng(), to = turned.endAng(), other = turned.minorRadius();
    // Uneven scaling can do this. Radii 4 and 2, with the shorter stretched fourfold, become 4 and
    // 8: the old minor axis turns into the major one and the ratio is 4/8. What was at parameter
    // pi/2 is now at 0, hence the quarter turn taken off both ends.
    if (other > turned.majorRadius()) { // the axes change their roles
        major = turned.minorAxis() * other;
        other = turned.majorRadius();
        from -= zr::fullTurn / 4;
        to -= zr::fullTurn / 4;
    }
    ellipse.center = turned.center();
    ellipse.normal = plane.normal();
    ellipse.major = major;
    ellipse.ratio = other / major.length();
    // With the opposite normal the derived minor axis points the other way, and the point once at
    // t is found at -t. The ends are negated and exchanged to keep the arc running forward: 0 to
    // pi/2 becomes -pi/2 to 0.
    if (turned.normal().dotProduct(plane.normal()) < 0)
        ellipse.setEnds(-to, -from);
    else
        ellipse.setEnds(from, to);
    return Zorv::eOk;
}

// The centre, then the ends of the axes; of an arc also its ends.
Status ZrDbEllipse::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    points.append(center());
    // Gives the ends of major, minor, -major and -minor in this order; subMoveGripPointsAt() tells
    // the axes apart by it.
    for (int quadrant = 0; quadrant < 4; ++quadrant)
        points.append(data(this).at(quadrant * zr::fullTurn / 4));
    if (!isClosed()) {
        points.append(data(this).at(startParam()));
        points.append(data(this).at(endParam()));
    }
    return Zorv::eOk;
}

Status ZrDbEllipse::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // These numbers repeat the order in which subGetGripPoints() appends, so both must change
    // together. Start and End exist for arcs only.
    enum { Centre = 0, FirstQuadrant = 1, Start = 5, End = 6 };
    Data& ellipse = data(this);
    if (indices.isEmpty())
        return Zorv::eOk;
    // The centre outranks other grips, since moving it carries the whole shape along. Without it
    // only the first index counts.
    if (indices.contains(Centre)) {
        ellipse.center += offset;
        return Zorv::eOk;
    }
    const int grip = indices.first();
    if (grip == Start || grip == End) {
        // The dragged end slides along the unchanged ellipse: paramOf() takes just the direction
        // of the new spoke, in units of the axes, and drops what sticks out of the plane.
        const ZrGeVector3d spoke = ellipse.at(grip == Start ? startParam() : endParam()) + offset - center();
        (grip == Start ? ellipse.start : ellipse.end) = zr::turned(ellipse.paramOf(spoke));
        return Zorv::eOk;
    }
    // One axis gets longer or shorter, the other stays.
    const bool isMajor = (grip - FirstQuadrant) % 2 == 0;
    const ZrGeVector3d axis = isMajor ? ellipse.major : ellipse.minor();
    // Grips 1 and 2 sit at the positive ends of the axes, 3 and 4 at the negative ones, where an
    // outward move runs against the axis. With radius 4, moving grip 3 by one unit outward gives 4
    // + (-1)(-1) = 5. The absolute value lets a grip be pulled through the centre.
    const double sign = grip - FirstQuadrant < 2 ? 1 : -1;
    const double length = std::fabs(axis.length() + sign * offset.dotProduct(axis.normal()));
    const double other = isMajor ? ellipse.minor().length() : ellipse.major.length();
    // Written as a negation so that NaN is refused along with lengths near zero.
    if (!(length > ZrGeContext::gTol.equalPoint()))
        return Zorv::eBadArgument;
    // Picks the direction of whichever axis is longer after the move. With radii 4 and 2, pulling
    // grip 2 out by 3 gives 5 against 4, so the old minor direction becomes major and the ratio
    // 0.8.
    const ZrGeVector3d major =
        isMajor == (length >= other) ? ellipse.major.normal() : ellipse.minor().normal();
    // The product is either the full length of the old major axis or about zero, as the candidates
    // are perpendicular; half the length separates them. It must be taken before major is
    // overwritten.
    const bool rolesChange = major.dotProduct(ellipse.major) < 0.5 * ellipse.major.length();
    ellipse.major = major * std::max(length, other);
    ellipse.ratio = std::min(length, other) / std::max(length, other);
    if (rolesChange)
        ellipse.setEnds(ellipse.start - zr::fullTurn / 4, ellipse.start - zr::fullTurn / 4 + ellipse.sweep());
    return Zorv::eOk;
}

Status ZrDbEllipse::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    // An arc gives its start as index 0 and its end as index 1, which subMoveStretchPointsAt()
    // relies on.
    const Data& ellipse = data(this);
    if (isClosed())
        points.append(center());
    else
        for (const double end : {ellipse.start, ellipse.end})
            points.append(ellipse.at(end));
    return Zorv::eOk;
}

namespace
{

// Two directions in the plane of an arc; with the normal they form one side of the alignment that
// stretches it.
struct Frame {
    ZrGeVector3d x, y;
};

// A quarter keeps its axes, so that it still runs smoothly into what goes on there. Others keep their height
// over the line between their ends: a wider arch still fits under its lintel.
std::pair<Frame, Frame> framesOfEnds(const Data& arc, const ZrGeVector3d& before, const ZrGeVector3d& now)
{
    constexpr double little = 1e-6;
    // Splits the line between the ends into its part along major and the rest, which runs along
    // minor. If a quarter with radii 4 and 2 is widened by 2 along major, the parts (4,0) and
    // (0,-2) become (6,0) and (0,-2), so only one radius changes.
    const auto alongAxes = [&](const ZrGeVector3d& way) {
        const ZrGeVector3d x = arc.major * (way.dotProduct(arc.major) / arc.major.lengthSqrd());
        return Frame{x, way - x};
    };
    // The second direction has length 1 before and after, so heights over the line between the
    // ends are not scaled, however long that line gets.
    const auto overEnds = [&](const ZrGeVector3d& way) {
        return Frame{way, arc.normal.crossProduct(way).normal()};
    };
    const Frame sides = alongAxes(now);
    // True if the start lies on an axis and the sweep is an odd number of quarters, so three
    // quarters count as well.
    const bool isQuarter =
        std::fabs(std::sin(2 * arc.start)) < little && std::fabs(std::cos(arc.sweep())) < little;
    // Were one part nearly zero, the target frame would collapse and the matrix flatten the arc,
    // so such a move is treated like other arcs.
    if (isQuarter && std::min(sides.x.length(), sides.y.length()) > little * now.length())
        return {alongAxes(before), sides};
    return {overEnds(before), overEnds(now)};
}

} // namespace

// One end of an arc moves, the other stays.
Status ZrDbEllipse::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    Data& ellipse = data(this);
    // A full ellipse, or an arc with both ends picked, moves as a whole.
    if (isClosed() || indices.length() != 1) {
        if (!indices.isEmpty())
            ellipse.center += offset;
        return Zorv::eOk;
    }
    const bool isStart = indices.first() == 0;
    const ZrGePoint3d held = ellipse.at(isStart ? ellipse.end : ellipse.start);
    // The part of the offset along the normal is dropped, so the moved end stays in the plane of
    // the arc.
    const ZrGeVector3d up = normal(), before = ellipse.at(isStart ? ellipse.start : ellipse.end) - held,
                       now = before + offset - up * offset.dotProduct(up);
    if (before.isZeroLength() || now.isZeroLength())
        return Zorv::eBadArgument;
    const auto [from, to] = framesOfEnds(ellipse, before, now);
    // The held end maps to itself and one frame to the other. This may scale unevenly or skew the
    // shape, which subTransformBy() resolves into new axes and end parameters.
    return subTransformBy(ZrGeMatrix3d::alignCoordSys(held, from.x, from.y, up, held, to.x, to.y, up));
}
