/*
 * Answers questions about any curve entity by having it build its geometric shape with toGeCurve()
 * and asking that, so a derived class gets points, lengths, area, extents and snaps from one
 * method. The shape is made anew for a question and freed after it; without one the answer is
 * eNotHandled. Cutting goes through part(), which derived classes supply. Offsets and transforms
 * that a curve can't follow are computed on the shape and converted back into new entities, which
 * take over the properties of this one and belong to the caller.
 */
#include "database/ZrDbCurve.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

#include "database/curve_conversion.h"
#include "database/curves/curve_pieces.h"
#include "database/curves/snap_points.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbPolyline.h"
#include "geometry/area.h"
#include "geometry/composite.h"
#include "geometry/curves3d.h"
#include "geometry/offset.h"
#include "geometry/rounding.h"

ZR_RX_CLASS(ZrDbCurve, L"ZrDbEntity", nullptr)

using Status = Zorv::ErrorStatus;

static std::unique_ptr<ZrGeCurve3d> shapeOf(const ZrDbCurve* curve, bool extended = false)
{
    std::unique_ptr<ZrGeCurve3d> shape(curve->toGeCurve());
    // The longer copy is made before reset frees the shape that it comes from.
    if (shape && extended)
        shape.reset(shape->extendedCopy());
    return shape;
}

// The side from which it is seen: that of a flat entity, else the one that shows it from above.
static ZrGeVector3d ownNormal(const ZrDbCurve* curve, const ZrGePlane& plane)
{
    if (const ZrDbExtrusion* const extrusion = curve->impEntity()->extrusion())
        return extrusion->normal();
    const ZrGeVector3d& normal = plane.normal();
    // A plane can be described by either of two opposite normals. The one with z above zero is
    // taken, at zero the one with y above zero, then x: (0,0,-1) becomes (0,0,1). Without a fixed
    // choice an offset could land on either side.
    return normal.z < 0 || (normal.z == 0 && (normal.y < 0 || (normal.y == 0 && normal.x < 0))) ? -normal
                                                                                                : normal;
}

// Also of what was joined out of edges of bodies, whose corners lie a little beside one plane.
static bool liesIn(ZrGePlane& plane, const ZrGeCurve3d& shape)
{
    // The usual tolerance is tried first, so that the looser one decides only where it has to. The
    // plane found is left in the argument.
    return shape.isPlanar(plane) || shape.isPlanar(plane, zr::ofSolids);
}

// Asks the shape, if there is one.
template <class Question> static Status ask(const ZrDbCurve* curve, const Question& question)
{
    // The shape lives until the question returns, so a question may copy results out but keep no
    // reference to it.
    const auto shape = shapeOf(curve);
    return shape ? question(*shape) : Zorv::eNotHandled;
}

bool ZrDbCurve::isPlanar() const
{
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    // A straight curve counts as planar too, though it lies in many planes.
    return getPlane(plane, planarity) == Zorv::eOk && planarity != ZrDb::kNotPlanar;
}

bool ZrDbCurve::isStraight() const
{
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    return getPlane(plane, planarity) == Zorv::eOk && planarity == ZrDb::kLinear;
}

Status ZrDbCurve::getStartPoint(ZrGePoint3d& point) const
{
    return ask(this, [&](const ZrGeCurve3d& shape) {
        return shape.hasStartPoint(point) ? Zorv::eOk : Zorv::eNotApplicable;
    });
}

Status ZrDbCurve::getEndPoint(ZrGePoint3d& point) const
{
    return ask(this, [&](const ZrGeCurve3d& shape) {
        return shape.hasEndPoint(point) ? Zorv::eOk : Zorv::eNotApplicable;
    });
}

Status ZrDbCurve::paramRange(double& start, double& end) const
{
    return ask(this, [&](const ZrGeCurve3d& shape) {
        const ZrGeInterval range = shape.interval();
        // The bounds are written even when the range is unbounded and the answer is
        // eNotApplicable.
        start = range.lowerBound();
        end = range.upperBound();
        return range.isBounded() ? Zorv::eOk : Zorv::eNotApplicable;
    });
}

Status ZrDbCurve::pointAt(double param, ZrGePoint3d& point) const
{
    return ask(this, [&](const ZrGeCurve3d& shape) { return point = shape.evalPoint(param), Zorv::eOk; });
}

Status ZrDbCurve::tangentAt(double param, ZrGeVector3d& tangent) const
{
    return ask(this,
               [&](const ZrGeCurve3d& shape) { return tangent = shape.derivative(param, 1), Zorv::eOk; });
}

Status ZrDbCurve::lengthAt(double param, double& length) const
{
    return ask(this, [&](const ZrGeCurve3d& shape) {
        const ZrGeInterval range = shape.interval();
        // Length is counted from the lower bound, so an open upper end does no harm, but an open
        // lower one leaves nothing to count from.
        if (!range.isBoundedBelow())
            return Zorv::eNotApplicable;
        if (!range.contains(param))
            return Zorv::eBadArgument;
        length = shape.length(range.lowerBound(), param);
        return Zorv::eOk;
    });
}

Status ZrDbCurve::paramAtLength(double length, double& param) const
{
    return ask(this, [&](const ZrGeCurve3d& shape) {
        const ZrGeInterval range = shape.interval();
        if (!range.isBoundedBelow())
            return Zorv::eNotApplicable;
        // A curve without an upper bound takes any length, so the length is compared with itself.
        // Otherwise a hair more than the whole is let through, since a caller's sum may be rounded
        // up.
        const double whole = range.isBounded() ? shape.length() : length;
        if (!(length >= 0 && length <= whole + ZrGeContext::gTol.equalPoint()))
            return Zorv::eBadArgument;
        param = shape.paramAtLength(range.lowerBound(), length);
        return Zorv::eOk;
    });
}

Status ZrDbCurve::getParamAtPoint(const ZrGePoint3d& point, double& param) const
{
    return ask(this, [&](const ZrGeCurve3d& shape) {
        return shape.isOn(point, param) ? Zorv::eOk : Zorv::eBadArgument;
    });
}

Status ZrDbCurve::getClosestPointTo(const ZrGePoint3d& point, ZrGePoint3d& closest, bool extend) const
{
    const auto shape = shapeOf(this, extend);
    if (!shape)
        return Zorv::eNotHandled;
    closest = shape->closestPointTo(point);
    return Zorv::eOk;
}

Status ZrDbCurve::getClosestPointTo(const ZrGePoint3d& point, const ZrGeVector3d& direction,
                                    ZrGePoint3d& closest, bool extend) const
{
    const auto shape = shapeOf(this, extend);
    if (!shape)
        return Zorv::eNotHandled;
    // Without a direction there is nothing to project along.
    if (direction.isZeroLength())
        return Zorv::eBadArgument;
    closest = shape->projClosestPointTo(point, direction);
    return Zorv::eOk;
}

// Cutting

ZrDbCurve* ZrDbCurve::part(double, double) const
{
    // Null means that this kind of curve can't be cut, and cutAt turns it into eNotApplicable.
    return nullptr;
}

Status ZrDbCurve::cutAt(const ZrArray<double>& params, ZrArray<void*>& pieces) const
{
    double start = 0, end = 0;
    // Only a missing shape ends it here. An unbounded curve goes on with the bounds that
    // paramRange has written.
    if (paramRange(start, end) == Zorv::eNotHandled)
        return Zorv::eNotHandled;
    if (params.isEmpty())
        return Zorv::eBadArgument;
    const bool closed = isClosed();
    ZrArray<double> places;
    // An open curve from 0 to 10 cut at 3 and 7 gets the places 0, 3, 7, 10 and so three pieces. A
    // closed one gets as many pieces as cuts: with a range of 10 the places are 3, 7, 13, and the
    // last piece runs on across the start.
    if (!closed)
        places.append(start);
    places.append(params);
    places.append(closed ? params.first() + (end - start) : end);
    // Places have to rise strictly, so double cuts and cuts at the ends of an open curve, which
    // would leave an empty piece, are refused. On a closed curve the cuts must also lie within its
    // range.
    for (int i = 1; i < places.length(); ++i)
        if (!(places[i] > places[i - 1]) || (closed && !(params.first() >= start && params.last() <= end)))
            return Zorv::eBadArgument;
    ZrArray<void*> made;
    for (int i = 1; i < places.length(); ++i)
        if (ZrDbCurve* const piece = part(places[i - 1], places[i]))
            made.append(piece);
    // All or nothing: if one piece couldn't be made, the others are deleted and the caller's array
    // stays untouched.
    if (made.length() < places.length() - 1) {
        for (void* const piece : made)
            delete static_cast<ZrDbCurve*>(piece);
        return Zorv::eNotApplicable;
    }
    pieces.append(made);
    return Zorv::eOk;
}

Status ZrDbCurve::getOffsetCurves(double distance, ZrArray<void*>& curves,
                                  ZrGe::OffsetCrvExtType corners) const
{
    const auto shape = shapeOf(this);
    ZrGePlane plane;
    if (!shape)
        return Zorv::eNotHandled;
    // A line has no plane of its own to be offset in, so the overload with a normal takes over.
    if (isStraight()) { // in the XY plane, unless they have a normal
        const ZrDbExtrusion* const extrusion = impEntity()->extrusion();
        return getOffsetCurves(distance, extrusion ? extrusion->normal() : ZrGeVector3d::kZAxis, curves,
                               corners);
    }
    if (!liesIn(plane, *shape))
        return Zorv::eNotPlanar;
    // The array may hold curves already, so success is judged by whether it has grown.
    const int before = curves.length();
    for (const auto& part : trimmedOffset(*shape, -distance, ownNormal(this, plane), corners)) {
        ZrDbCurve* made = nullptr;
        // A part that no entity can stand for is left out, and the others still count.
        if (zrdbConvertGelibCurveToZrDbCurve(*part, made) != Zorv::eOk)
            continue;
        made->setPropertiesFrom(this);
        curves.append(made);
    }
    return curves.length() > before ? Zorv::eOk : Zorv::eNotApplicable;
}

Status ZrDbCurve::getOffsetCurves(double distance, const ZrGeVector3d& normal, ZrArray<void*>& curves,
                                  ZrGe::OffsetCrvExtType corners) const
{
    const auto shape = shapeOf(this);
    ZrGeLine3d line;
    if (!isStraight() || !shape || !shape->isLinear(line)) { // its own plane counts
        ZrGePlane plane;
        ZrDb::Planarity planarity = ZrDb::kNotPlanar;
        if (getPlane(plane, planarity) != Zorv::eOk || !plane.normal().isParallelTo(normal))
            return Zorv::eNotPlanar;
        // Seen from the opposite normal left and right change places, so the sign of the distance
        // changes with them.
        const bool sameSide = ownNormal(this, plane).dotProduct(normal) > 0;
        return getOffsetCurves(sameSide ? distance : -distance, curves, corners);
    }
    // A positive distance goes to the right of the line as seen against the normal. Along X with
    // the normal Z the side is -Y, so a distance of 2 moves the copy to y = -2.
    const ZrGeVector3d side = line.direction().crossProduct(normal);
    if (side.isZeroLength())
        return Zorv::eBadArgument;
    // Until the move has worked the copy is held here, so it is freed on failure.
    std::unique_ptr<ZrDbCurve> copy(static_cast<ZrDbCurve*>(clone()));
    // Divided by its length because the caller's normal needn't be a unit vector.
    const Status status = copy->transformBy(ZrGeMatrix3d::translation(side * (distance / side.length())));
    if (status == Zorv::eOk)
        curves.append(copy.release());
    return status;
}

Status ZrDbCurve::getArea(double& area) const
{
    return ask(this, [&](const ZrGeCurve3d& shape) {
        ZrGePlane plane;
        // An unbounded curve encloses nothing and gets the same answer as one that leaves its
        // plane.
        if (!shape.interval().isBounded() || !liesIn(plane, shape))
            return Zorv::eNotPlanar;
        area = zr::enclosedArea(shape, plane);
        return Zorv::eOk;
    });
}

Status ZrDbCurve::extend(double)
{
    // Curves that can be made longer or turned round override these.
    return Zorv::eNotApplicable;
}
Status ZrDbCurve::extend(bool, const ZrGePoint3d&)
{
    return Zorv::eNotApplicable;
}
Status ZrDbCurve::reverseCurve()
{
    return Zorv::eNotApplicable;
}

// As an entity

Status ZrDbCurve::subGetGeomExtents(ZrDbExtents& extents) const
{
    return ask(this, [&](const ZrGeCurve3d& shape) {
        if (!shape.interval().isBounded())
            return Zorv::eNoExtents;
        const ZrGeBoundBlock3d box = shape.orthoBoundBlock();
        if (box.isEmpty())
            return Zorv::eNoExtents;
        extents = ZrDbExtents(box.minPoint(), box.maxPoint());
        // The thickness lifts the whole curve along the normal, so the box is joined with a copy
        // moved by that much. A flat circle at z = 0 with thickness 3 along Z reaches from 0 to 3.
        if (const ZrDbExtrusion* const extrusion = impEntity()->extrusion()) {
            const ZrGeVector3d rise = extrusion->normal() * extrusion->thickness();
            extents.grow(ZrDbExtents(box.minPoint() + rise, box.maxPoint() + rise));
        }
        return Zorv::eOk;
    });
}

void ZrDbCurve::subGetEcs(ZrGeMatrix3d& matrix) const
{
    const ZrDbExtrusion* const extrusion = impEntity()->extrusion();
    matrix = extrusion ? ZrGeMatrix3d::planeToWorld(extrusion->normal()) : ZrGeMatrix3d::kIdentity;
}

// Of those that a straight curve lies in.
static ZrGeVector3d normalOfMostLevelPlane(const ZrGeVector3d& along)
{
    // Crossing twice leaves the part of Z that is perpendicular to the line, which is the steepest
    // normal it allows. Along X the first product is Y and the second X x Y = Z. For a vertical
    // line the first is zero, and any perpendicular is as good.
    const ZrGeVector3d aside = ZrGeVector3d::kZAxis.crossProduct(along);
    return aside.isZeroLength() ? along.perpVector() : along.crossProduct(aside).normal();
}

Status ZrDbCurve::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    planarity = ZrDb::kNotPlanar;
    return ask(this, [&](const ZrGeCurve3d& shape) {
        ZrGeLine3d line;
        const bool straight = shape.isLinear(line);
        // For a curve that isn't straight this also fills in the plane, whose point and normal are
        // used below.
        if (!straight && !liesIn(plane, shape))
            return Zorv::eNotPlanar;
        planarity = straight ? ZrDb::kLinear : ZrDb::kPlanar;
        const ZrDbExtrusion* const extrusion = impEntity()->extrusion();
        // An extrusion's normal goes before the others, even for a straight curve, so that the
        // plane faces as the entity does. The point comes from the line when straight, because
        // then nothing has filled in the plane.
        if (straight || extrusion)
            plane = ZrGePlane(straight ? line.pointOnLine() : plane.pointOnPlane(),
                              extrusion  ? extrusion->normal()
                              : straight ? normalOfMostLevelPlane(line.direction())
                                         : plane.normal());
        return Zorv::eOk;
    });
}

// Straight pieces of a wide polyline stay bands when they are squeezed, each as wide as it lies.
static void takeWidths(const ZrDbPolyline& from, ZrDbPolyline& squeezed, const ZrGeMatrix3d& matrix)
{
    const unsigned count = from.numVerts();
    // Widths are carried over by vertex index, which makes sense only if both polylines have the
    // same vertices.
    if (!from.hasWidth() || squeezed.numVerts() != count || count < 2)
        return;
    const ZrGeVector3d normal = from.normal();
    for (unsigned i = 0; i < count; ++i) {
        // With four vertices, the last one of an open polyline uses the segment from 2 to 3 again.
        // In a closed one it starts the segment from 3 back to 0.
        const unsigned first = from.isClosed() ? i : std::min(i, count - 2); // the last vertex ends a segment
        ZrGePoint3d point, next;
        from.getPointAt(first, point);
        from.getPointAt((first + 1) % count, next);
        const ZrGeVector3d along = next - point;
        // Two vertices in one place have no direction, so the widths there are left as they are.
        if (along.isZeroLength())
            continue;
        const ZrGeVector3d way = (matrix * along).normal(),
                           across = matrix * normal.crossProduct(along).normal();
        // The matrix may tilt the width against the segment, so only its part square to the new
        // direction counts. Squeezed to half in Y, a segment along X that was 4 wide becomes 2
        // wide, and one along Y stays 4 wide.
        const double factor = (across - way * across.dotProduct(way)).length();
        double start = 0, end = 0;
        from.getWidthsAt(i, start, end);
        squeezed.setWidthsAt(i, start * factor, end * factor);
    }
}

// A squeezed circle is an ellipse, and that has no thickness. So walls that are round become arcs that come
// as near to it as anybody can measure. Null: the curve has none, or isn't round.
static std::unique_ptr<ZrDbPolyline> squeezedWall(const ZrDbCurve& curve, const ZrGeCurve3d& shape,
                                                  const ZrGeMatrix3d& matrix)
{
    constexpr double widestArc = 0.1; // radians: off by a hundred-thousandth of the size
    const ZrDbExtrusion* const extrusion = curve.impEntity()->extrusion();
    const std::vector<std::unique_ptr<ZrGeCurve3d>> pieces = piecesOf(shape);
    const auto isArc = [](const auto& piece) { return piece->type() == ZrGe::kCircArc3d; };
    ZrDbExtrusion squeezed;
    bool isMirrored = false;
    // Without thickness or without a round piece the ordinary conversion serves as well, and null
    // sends the caller there.
    if (!extrusion || extrusion->thickness() == 0 || std::ranges::none_of(pieces, isArc))
        return nullptr;
    squeezed.set(extrusion->normal(), extrusion->thickness());
    if (!squeezed.transformBy(matrix, isMirrored))
        return nullptr;

    ZrGeCompositeCurve3d wall;
    for (const auto& piece : pieces) {
        const ZrGeInterval all = piece->interval();
        // The range of an arc is its angle, so a quarter turn gives 1.571 / 0.1, rounded up to 16
        // steps. Other pieces get none, which skips the loop below and with it the division by
        // steps.
        const double steps = isArc(piece) ? std::ceil(all.length() / widestArc) : 0;
        const auto at = [&](double step) {
            return matrix * piece->evalPoint(all.lowerBound() + all.length() * step / steps);
        };
        // Both ends and the middle of each arc lie exactly on the squeezed curve. Neighbours
        // compute their common end from the same parameter, so no gap opens between them.
        for (int i = 0; i < steps; ++i)
            wall.append(std::make_unique<ZrGeCircArc3d>(at(i), at(i + 0.5), at(i + 1)));
        if (!isArc(piece))
            wall.append(std::unique_ptr<ZrGeCurve3d>(piece->transformedCopy(matrix)));
    }
    // The polyline is given the squeezed normal, since the thickness set below is measured along
    // it.
    const ZrGeVector3d normal = squeezed.normal();
    std::unique_ptr<ZrDbPolyline> made(zr::polylineFrom(wall, &normal, ZrGeContext::gTol));
    if (made)
        made->setThickness(squeezed.thickness());
    return made;
}

// What can't follow itself, as a circle can't be squeezed, becomes the curve that can.
Status ZrDbCurve::subGetTransformedCopy(const ZrGeMatrix3d& matrix, ZrDbEntity*& copy) const
{
    // Another answer than eNotApplicable, success or error, is final. That one value means the
    // entity can't follow the matrix, as ZrDbCircle::subTransformBy says it.
    if (const Status status = ZrDbEntity::subGetTransformedCopy(matrix, copy); status != Zorv::eNotApplicable)
        return status;
    return ask(this, [&](const ZrGeCurve3d& shape) {
        if (auto wall = squeezedWall(*this, shape, matrix)) {
            wall->setPropertiesFrom(this);
            copy = wall.release();
            return Zorv::eOk;
        }
        const std::unique_ptr<ZrGeCurve3d> turned(shape.transformedCopy(matrix));
        ZrDbCurve* made = nullptr;
        const Status status = zrdbConvertGelibCurveToZrDbCurve(*turned, made);
        if (status != Zorv::eOk)
            return status;
        made->setPropertiesFrom(this);
        const auto* const heavy = ZrDb2dPolyline::cast(this);
        // drawnPolyline() makes a new polyline that is owned here, and it has to outlive the plain
        // pointer that takeWidths reads from.
        const std::unique_ptr<ZrDbPolyline> drawn(heavy ? heavy->drawnPolyline() : nullptr);
        const auto* const polyline = heavy ? drawn.get() : ZrDbPolyline::cast(this);
        // Widths aren't part of the shape, so they are lost in the conversion and have to be set
        // again where both sides are polylines.
        if (auto* const squeezed = ZrDbPolyline::cast(made); polyline && squeezed)
            takeWidths(*polyline, *squeezed, matrix);
        copy = made;
        return Zorv::eOk;
    });
}

Status ZrDbCurve::subGetEdges(bool extended, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const
{
    // The edge goes to the caller's list with its ownership; extended asks for the curve beyond
    // its ends.
    auto shape = shapeOf(this, extended);
    if (!shape)
        return Zorv::eNotHandled;
    edges.push_back(std::move(shape));
    return Zorv::eOk;
}

Status ZrDbCurve::subGetOsnapPoints(int mode, long long, const ZrGePoint3d& pick, const ZrGePoint3d& last,
                                    const ZrGeMatrix3d&, ZrArray<ZrGePoint3d>& points, ZrArray<int>&,
                                    const ZrGeMatrix3d&) const
{
    return ask(this, [&](const ZrGeCurve3d& shape) {
        zr::snapPoints(shape, mode, pick, last, points);
        return Zorv::eOk;
    });
}

double lengthOf(const ZrDbCurve& curve)
{
    double start = 0, end = 0, length = 0;
    // The order matters: paramRange has to fill in end before lengthAt measures up to it. An
    // unbounded curve or one without a shape counts as zero long.
    return curve.paramRange(start, end) == Zorv::eOk && curve.lengthAt(end, length) == Zorv::eOk ? length : 0;
}
