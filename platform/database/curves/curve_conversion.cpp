/*
 * Turns geometry curves into new database entities, and entities back into geometry. Going
 * forward, the type of the curve decides: simple curves map to one entity, while chains are first
 * tried as a light polyline and, if composite, become a spline when they aren't flat or hold other
 * pieces. A wanted normal is a wish that counts where it fits the curve; otherwise the curve's own
 * plane decides. What is made comes back as a bare pointer to a new object, for the caller to keep
 * or delete.
 */
#include "database/curve_conversion.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <tuple>
#include <utility>

#include "database/curves/curve_pieces.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbImpPolyline.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"
#include "database/ZrDbXline.h"
#include "geometry/composite.h"
#include "geometry/lighter_splines.h"
#include "geometry/nurbs.h"

using Status = Zorv::ErrorStatus;

// The small margin keeps normals of upright planes as they are, where z is nothing but rounding:
// (0, 0, -1) becomes (0, 0, 1), but (1, 0, -1e-12) stays.
ZrGeVector3d zr::lookingUp(const ZrGeVector3d& normal)
{
    constexpr double level = 1e-9;
    return normal.z < -level ? -normal : normal;
}

namespace
{

constexpr double fullTurn = 6.28318530717958647692;

// The given normal, when it stands upright on the plane of the curve.
ZrGeVector3d normalFor(const ZrGeVector3d& own, const ZrGeVector3d* wanted)
{
    // The result may point against the curve's own normal, so whoever carries over angles has to
    // compare the two first.
    return wanted && wanted->isParallelTo(own) ? wanted->normal() : zr::lookingUp(own);
}

ZrDbCurve* fromSegment(const ZrGeCurve3d& segment, const ZrGeVector3d* wanted)
{
    auto* const line = new ZrDbLine(segment.startPoint(), segment.endPoint());
    // A normal fits a line when it stands square to it, that is, when one plane across the normal
    // holds both ends. Otherwise the line keeps the normal it was made with.
    if (wanted && ZrGePlane(segment.startPoint(), wanted->normal()).isOn(segment.endPoint()))
        line->setNormal(wanted->normal());
    return line;
}

ZrDbCurve* fromArc(const ZrGeCircArc3d& arc, const ZrGeVector3d* wanted)
{
    const ZrGeVector3d normal = normalFor(arc.normal(), wanted);
    if (arc.endAng() - arc.startAng() > fullTurn - 1e-12)
        return new ZrDbCircle(arc.center(), normal, arc.radius());
    // An arc entity runs counter-clockwise about its normal. Seen from the other side the arc runs
    // clockwise, so its end has to serve as the start; the sweep stays the same.
    const bool sameSide = normal.dotProduct(arc.normal()) > 0;
    const ZrGeVector3d start = (sameSide ? arc.startPoint() : arc.endPoint()) - arc.center();
    // Angles of the entity count from the perpendicular of its normal, not from the reference of
    // the given arc. Adding the sweep, rather than measuring the end too, keeps the end above the
    // start: from 350 degrees a sweep of 20 ends at 370.
    const double from = normal.perpVector().angleTo(start, normal);
    return new ZrDbArc(arc.center(), normal, arc.radius(), from, from + arc.endAng() - arc.startAng());
}

ZrDbCurve* fromEllipse(const ZrGeEllipArc3d& arc, const ZrGeVector3d* wanted)
{
    const bool exchanged = arc.minorRadius() > arc.majorRadius(); // the first axis of an entity is the longer
    const ZrGeVector3d major =
        exchanged ? arc.minorAxis() * arc.minorRadius() : arc.majorAxis() * arc.majorRadius();
    // With the axes exchanged, parameter zero lies a quarter turn further on: what ran from 90 to
    // 180 degrees now runs from 0 to 90.
    const double shift = exchanged ? fullTurn / 4 : 0;
    const ZrGeVector3d normal = normalFor(arc.normal(), wanted);
    double start = arc.startAng() - shift, end = arc.endAng() - shift;
    if (normal.dotProduct(arc.normal()) < 0) // seen from the other side it runs the other way
        std::tie(start, end) = std::pair(fullTurn - end, fullTurn - start);
    return new ZrDbEllipse(arc.center(), normal, major,
                           std::min(arc.majorRadius(), arc.minorRadius()) / major.length(), start, end);
}

// An unchecked cast: the type must be known to be linear before this is called.
const ZrGeLinearEnt3d& line(const ZrGeCurve3d& curve)
{
    return static_cast<const ZrGeLinearEnt3d&>(curve);
}

bool liesOn(const ZrGePlane& plane, const ZrArray<const ZrGeCurve3d*>& pieces)
{
    // Both ends settle it for a line. The middle is there for arcs, which could otherwise bulge
    // out of the plane between ends that lie in it.
    return std::ranges::all_of(pieces, [&](const ZrGeCurve3d* piece) {
        const ZrGeInterval range = piece->interval();
        const double start = range.lowerBound(), end = range.upperBound();
        return plane.isOn(piece->evalPoint(start)) && plane.isOn(piece->evalPoint((start + end) / 2)) &&
               plane.isOn(piece->evalPoint(end));
    });
}

// None: it isn't flat. Far from the origin the points of a short chain hardly tell how their plane leans, so
// one that is given counts as long as they lie in it.
std::optional<ZrGeVector3d> normalOf(const ZrGeCurve3d& curve, const ZrArray<const ZrGeCurve3d*>& pieces,
                                     const ZrGeVector3d* wanted, const ZrGeTol& tol)
{
    const ZrGeVector3d likely = wanted ? wanted->normal() : ZrGeVector3d::kZAxis;
    if (liesOn({curve.startPoint(), likely}, pieces))
        return likely;
    ZrGePlane plane;
    if (!curve.isPlanar(plane, tol))
        return std::nullopt;
    ZrGeLine3d line;
    // A level line comes here when the wanted normal doesn't suit it, say x for a line along x.
    // The plane that was found for it is then arbitrary, so z is taken.
    const bool isLevelLine = curve.isLinear(line, tol) && // any plane through it would do
                             line.direction().isPerpendicularTo(ZrGeVector3d::kZAxis);
    return isLevelLine ? ZrGeVector3d::kZAxis : normalFor(plane.normal(), wanted);
}

// A chain of lines and arcs in one plane; null for others.
ZrDbPolyline* fromChain(const ZrGeCurve3d& curve, const ZrArray<const ZrGeCurve3d*>& pieces,
                        const ZrGeVector3d* wanted, const ZrGeTol& tol)
{
    const std::optional<ZrGeVector3d> upright =
        pieces.isEmpty() ? std::nullopt : normalOf(curve, pieces, wanted, tol);
    if (!upright)
        return nullptr;
    const ZrGeVector3d& normal = *upright;
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal);
    auto* const polyline = new ZrDbPolyline(static_cast<unsigned>(pieces.length()) + 1);
    polyline->setNormal(normal);
    // The points share one height over the plane through the origin, so that of the start serves
    // for the whole and add can drop the third coordinate.
    polyline->setElevation((toPlane * curve.startPoint()).z);
    const auto add = [&](const ZrGePoint3d& point, double bulge) {
        const ZrGePoint3d flat = toPlane * point;
        polyline->addVertexAt(polyline->numVerts(), {flat.x, flat.y}, bulge);
    };
    for (const ZrGeCurve3d* const piece : pieces) {
        const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(piece);
        if (!arc && !piece->isKindOf(ZrGe::kLinearEnt3d)) {
            delete polyline;
            return nullptr;
        }
        // A bulge is the tangent of a quarter of the sweep: 1 for a half circle, about 0.414 for a
        // quarter. It is negative where the arc turns clockwise about the normal of the polyline.
        const double bulge = arc ? std::tan((arc->endAng() - arc->startAng()) / 4) : 0;
        add(piece->startPoint(), arc && arc->normal().dotProduct(normal) < 0 ? -bulge : bulge);
    }
    // A closed chain ends where it began, so its end gets no vertex of its own: four sides of a
    // square give four vertices, and so do three lines in an open row.
    if (curve.isClosed(tol))
        polyline->setClosed(true);
    else
        add(curve.endPoint(), 0);
    return polyline;
}

ZrDbPolyline* fromPoints(const ZrGePolyline3d& curve, const ZrGeVector3d* wanted, const ZrGeTol& tol)
{
    std::vector<ZrGeLineSeg3d> segments;
    for (int i = 0; i + 1 < curve.numFitPoints(); ++i)
        segments.emplace_back(curve.fitPointAt(i), curve.fitPointAt(i + 1));
    // The pieces point into the vector above, which must not grow any more once they are taken.
    ZrArray<const ZrGeCurve3d*> pieces;
    for (const ZrGeLineSeg3d& segment : segments)
        pieces.append(&segment);
    return fromChain(curve, pieces, wanted, tol);
}

} // namespace

ZrDbPolyline* zr::polylineFrom(const ZrGeCurve3d& curve, const ZrGeVector3d* normal, const ZrGeTol& tol)
{
    // A single line or arc passes as a chain of one piece.
    ZrArray<const ZrGeCurve3d*> pieces{&curve};
    if (curve.type() == ZrGe::kPolyline3d)
        return fromPoints(static_cast<const ZrGePolyline3d&>(curve), normal, tol);
    if (curve.type() == ZrGe::kCompositeCrv3d)
        static_cast<const ZrGeCompositeCurve3d&>(curve).getCurveList(pieces);
    return fromChain(curve, pieces, normal, tol);
}

namespace
{

constexpr double closeness = 1e-7; // of splines to offsets, to their length

// Where offsets were trimmed, a ring ends a hair beside its start, however small it is itself.
ZrGeNurbCurve3d withClosedRing(ZrGeNurbCurve3d curve)
{
    constexpr double hair = 1e-6, notAll = 1e-3; // of the length
    // For a length of 100 the gap may be 1e-5, for a length of 1 it is 1e-6. At a length of 1e-4
    // the cap takes over with 1e-7, so that a tiny open curve isn't taken for a ring.
    const double length = curve.length(), gap = std::min(std::max(closeness * length, hair), notAll * length);
    if (const int last = static_cast<int>(curve.points().size()) - 1;
        curve.startPoint().distanceTo(curve.endPoint()) <= gap)
        curve.setControlPoint(last, curve.points().front());
    return curve;
}

// Offsets that were trimmed have corners.
ZrGeNurbCurve3d splineOf(const ZrGeCompositeCurve3d& chain)
{
    ZrArray<const ZrGeCurve3d*> pieces;
    chain.getCurveList(pieces);
    ZrGeNurbCurve3d whole;
    for (int i = 0; i < pieces.length(); ++i) {
        // Pieces become splines one by one and are then joined, which leaves the corners at the
        // joints. If one join fails, what was gathered is dropped and the chain is converted as a
        // whole.
        const ZrGeNurbCurve3d next = pieces[i]->type() == ZrGe::kOffsetCurve3d
                                         ? zr::lighterSpline(*pieces[i])
                                         : ZrGeNurbCurve3d::fromCurve(*pieces[i]);
        if (i == 0)
            whole = next;
        else if (!whole.join(next, closeness * whole.length()))
            return withClosedRing(ZrGeNurbCurve3d::fromCurve(chain));
    }
    return withClosedRing(std::move(whole));
}

ZrDbCurve* entityFrom(const ZrGeCurve3d& curve, const ZrGeVector3d* normal, const ZrGeTol& tol)
{
    switch (static_cast<int>(curve.type())) {
    case ZrGe::kLineSeg3d: return fromSegment(curve, normal);
    case ZrGe::kLine3d: return new ZrDbXline(line(curve).pointOnLine(), line(curve).direction());
    case ZrGe::kRay3d: return new ZrDbRay(line(curve).pointOnLine(), line(curve).direction());
    case ZrGe::kNurbCurve3d: return new ZrDbSpline(static_cast<const ZrGeNurbCurve3d&>(curve));
    case ZrGe::kEllipArc3d: return fromEllipse(static_cast<const ZrGeEllipArc3d&>(curve), normal);
    case ZrGe::kCircArc3d: return fromArc(static_cast<const ZrGeCircArc3d&>(curve), normal);
    // Points that aren't in one plane have no spline to fall back on, unlike composite curves: the
    // answer is null.
    case ZrGe::kPolyline3d: return zr::polylineFrom(curve, normal, tol);
    case ZrGe::kCompositeCrv3d:
        if (ZrDbPolyline* const polyline = zr::polylineFrom(curve, normal, tol))
            return polyline;
        return new ZrDbSpline(splineOf(static_cast<const ZrGeCompositeCurve3d&>(curve)));
    case ZrGe::kOffsetCurve3d: return new ZrDbSpline(withClosedRing(zr::lighterSpline(curve)));
    default: return nullptr;
    }
}

} // namespace

Status zrdbConvertGelibCurveToZrDbCurve(const ZrGeCurve3d& curve, ZrDbCurve*& made,
                                        const ZrGeVector3d* normal, const ZrGeTol& tol)
{
    // A curve without a matching entity sets the caller's pointer to null, whatever it held
    // before.
    made = entityFrom(curve, normal, tol);
    return made ? Zorv::eOk : Zorv::eNotApplicable;
}

Status zrdbConvertZrDbCurveToGelibCurve(const ZrDbCurve* curve, ZrGeCurve3d*& made, const ZrGeTol&)
{
    made = curve ? curve->toGeCurve() : nullptr;
    // No curve at all and a curve without geometry, such as a polyline without vertices, are told
    // apart by their status.
    return made ? Zorv::eOk : curve ? Zorv::eNotApplicable : Zorv::eNullObject;
}
