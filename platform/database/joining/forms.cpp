// Other forms of an entity, and what arcs of one circle have in common.
#include <algorithm>
#include <cmath>

#include "database/curve_joining.h"
#include "database/curves/curve_pieces.h"
#include "database/curves/round_data.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"
#include "geometry/curves3d.h"

using Status = Zorv::ErrorStatus;

// Null for what is no curve, has no shape or goes on without end, so that the converters below
// needn't ask for these one by one.
static std::unique_ptr<ZrGeCurve3d> boundedShape(const ZrDbEntity* entity)
{
    const ZrDbCurve* const curve = ZrDbCurve::cast(entity);
    std::unique_ptr<ZrGeCurve3d> shape(curve ? curve->toGeCurve() : nullptr);
    if (shape && !shape->interval().isBounded())
        shape.reset();
    return shape;
}

// The caller owns what comes back in made, which stays null on failure. The entity itself keeps
// its form, as even a light polyline is cloned.
Status zrdbConvertEntityToPolyline(const ZrDbEntity* entity, ZrDbEntity*& made)
{
    made = nullptr;
    if (!entity)
        return Zorv::eNullObject;
    if (const auto* const light = ZrDbPolyline::cast(entity))
        return made = ZrDbEntity::cast(light->clone()), Zorv::eOk;
    if (const auto* const old = ZrDb2dPolyline::cast(entity))
        return made = old->drawnPolyline().release(), Zorv::eOk;
    const auto shape = boundedShape(entity);
    double thickness = 0;
    ZrGeVector3d normal = ZrGeVector3d::kZAxis;
    const bool isFlat = zrdbGetEntityThickness(entity, thickness, normal) == Zorv::eOk;
    ZrDbPolyline* const polyline =
        shape ? zr::polylineFrom(*shape, isFlat ? &normal : nullptr, ZrGeContext::gTol) : nullptr;
    if (!polyline)
        return Zorv::eNotApplicable;
    polyline->setPropertiesFrom(entity);
    polyline->setPlinegen(entity->database() && entity->database()->plinegen());
    // A thickness is measured along the normal, so it is taken over just when the polyline came
    // out facing the same way.
    if (isFlat && polyline->normal().isCodirectionalTo(normal))
        polyline->setThickness(thickness);
    made = polyline;
    return Zorv::eOk;
}

Status zrdbConvertEntityTo3dPolyline(const ZrDbEntity* entity, ZrDbEntity*& made)
{
    made = nullptr;
    const auto shape = boundedShape(entity);
    if (!shape || (shape->type() != ZrGe::kLineSeg3d && shape->type() != ZrGe::kPolyline3d))
        return entity ? Zorv::eNotApplicable : Zorv::eNullObject;
    const bool closed = ZrDbCurve::cast(entity)->isClosed();
    // Vertices sit at whole steps of the parameter. In a closed chain the last repeats the first:
    // a range of 0 to 4 gives the points at 0, 1, 2 and 3, and the flag adds the closing side.
    const double last = shape->interval().upperBound() - (closed ? 1 : 0);
    ZrArray<ZrGePoint3d> points;
    for (double t = shape->interval().lowerBound(); t <= last + 1e-9; ++t)
        points.append(shape->evalPoint(t));
    made = new ZrDb3dPolyline(ZrDb3dPolyline::kNoFit, points, closed);
    return made->setPropertiesFrom(entity);
}

Status zrdbConvertEntityToSpline(const ZrDbEntity* entity, ZrDbEntity*& made)
{
    made = nullptr;
    const auto shape = boundedShape(entity);
    if (!shape)
        return entity ? Zorv::eNotApplicable : Zorv::eNullObject;
    made = new ZrDbSpline(ZrGeNurbCurve3d::fromCurve(*shape));
    return made->setPropertiesFrom(entity);
}

Status zrdbGetEntityThickness(const ZrDbEntity* entity, double& thickness, ZrGeVector3d& normal)
{
    const ZrDbExtrusion* const extrusion = entity ? entity->impEntity()->extrusion() : nullptr;
    // Without an extrusion thickness and normal keep what the caller had put in them.
    if (!extrusion)
        return Zorv::eNotApplicable;
    thickness = extrusion->thickness();
    normal = extrusion->normal();
    return Zorv::eOk;
}

// One circle, one ellipse

// Lengths may differ by what far coordinates and exchange files lose.
static constexpr double sameLength = 1e-6;

bool zrdbiJoinOnCircle(const ZrDbEntity* entity, const ZrGePoint3d& center, const ZrGeVector3d& normal,
                       double radius)
{
    const auto* const arc = ZrDbArc::cast(entity);
    // An arc with the opposite normal is refused even on the same circle, as its angles run the
    // other way round.
    return arc && arc->center().distanceTo(center) <= sameLength && arc->normal().isCodirectionalTo(normal) &&
           std::fabs(arc->radius() - radius) <= sameLength;
}

bool zrdbiJoinOnEllipse(const ZrDbEntity* entity, const ZrGePoint3d& center, const ZrGeVector3d& normal,
                        const ZrGeVector3d& majorAxis, double axisRatio)
{
    const auto* const arc = ZrDbEllipse::cast(entity);
    return arc && arc->center().distanceTo(center) <= sameLength && arc->normal().isCodirectionalTo(normal) &&
           (arc->majorAxis() - majorAxis).length() <= sameLength &&
           std::fabs(arc->axisRatio() - axisRatio) <= ZrGeContext::gTol.equalVector();
}

void zrdbiJoinNormalizeArc(double& start, double& end)
{
    // Equal angles stand for a full turn, not for an empty arc. In degrees, 350 to 10 becomes 350
    // to 370, so that the end comes after the start, as zrdbiJoinExpandArc needs it.
    const double sweep = zr::turned(end - start);
    start = zr::turned(start);
    end = start + (sweep > 0 ? sweep : zr::fullTurn);
}

void zrdbiJoinExpandArc(double& start, double& end, std::vector<std::pair<double, double>> others)
{
    double reach = end - start; // counted from the start, as all below
    for (auto& [from, to] : others) {
        const double sweep = to - from;
        from = zr::turned(from - start);
        to = from + sweep;
        // An arc that runs past the full turn also covers the beginning. In degrees, with the
        // source from 0 to 90, one from 350 to 460 moves reach to 100.
        reach = std::max(reach, to - zr::fullTurn);
    }
    std::ranges::sort(others);
    constexpr double sameGap = 1e-9; // of two the one before the start stays, however the circle is turned
    double widest = 0, gapStart = 0;
    for (const auto& [from, to] : others) {
        if (from - reach > widest + sameGap) {
            widest = from - reach;
            gapStart = reach;
        }
        reach = std::max(reach, to);
    }
    const double origin = start;
    // Compares the widest gap inside with the one before the start. In degrees, 0 to 10 and 300 to
    // 310 leave gaps of 290 and 50; the wider stays open, and the arc becomes 300 to 370.
    if (widest > zr::fullTurn - reach + sameGap) {
        start = origin + gapStart + widest;
        end = origin + gapStart + zr::fullTurn;
    } else {
        // The gap before the start stays open and those inside are filled: in degrees, 0 to 90
        // with 120 to 150 becomes 0 to 150.
        end = origin + std::min(reach, zr::fullTurn);
    }
}
