/*
 * Helps the trimming commands to pick a curve and to tell places on it by parameter. A point is
 * first moved onto the curve, to the nearest place or along the view, and its parameter is read
 * there. For many points, one search over the curve's geometry replaces the single lookups where
 * both have the same parameters.
 */
#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "database/ZrDbExtents.h"
#include "geometry/place_search.h"
#include "geometry/rounding.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "requests/meant_places.h"
#include "selection/ZrQueryEntity.h"
#include "trimming/private/curve_edits.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

bool isShiftHeld()
{
    return Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::Shift);
}

Answer pickCurve(unsigned question, EntityPick& pick, std::unique_ptr<ZrDbCurve>& copy,
                 const ObjectWishes& wishes)
{
    // The copy stays null unless an answer is given and names a curve, so a given answer alone
    // doesn't promise one.
    copy.reset();
    ObjectWishes wanted = wishes;
    const Answer answer = askObject(question, pick, wanted);
    if (answer.isGiven())
        if (const ZrDbObjectPointer<ZrDbCurve> curve(pick.entry.entity); curve) {
            copy.reset(ZrDbCurve::cast(curve->clone()));
            if (copy)
                copy->copyXData(curve);
        }
    return answer;
}

ZrDbCurve* partAround(const ZrDbCurve& curve, double from, double to)
{
    double start = 0, end = 0;
    curve.paramRange(start, end);
    // On a ring from 0 to 10, 6 to 2 becomes 6 to 12, over the start. Equal parameters give a full
    // turn.
    return curve.part(from, to > from ? to : to + end - start);
}

bool isSamePlaceOn(const ZrDbCurve& curve, double a, double b)
{
    constexpr double same = 1e-9, near = 1e-5; // parameters
    ZrGePoint3d first, second;
    if (std::abs(a - b) < same)
        return true;
    // Parameters further apart than this aren't compared as points, so the start and end of a
    // ring, or two passes through a crossing, stay different places.
    if (std::abs(a - b) > near || curve.pointAt(a, first) != Zorv::eOk ||
        curve.pointAt(b, second) != Zorv::eOk)
        return false;
    return first.distanceTo(second) <= zr::roundingOnCurves(first);
}

double paramSeenNear(const ZrDbCurve& curve, const ZrGePoint3d& point)
{
    ZrGePoint3d closest = point;
    curve.getClosestPointTo(point, GetCurVP()->settings().view.direction, closest);
    return paramNear(curve, closest);
}

ZrGePoint3d placeMeantOn(const ZrDbCurve& curve, const ZrGePoint3d& given, bool extends)
{
    ZrGePoint3d place = given;
    const bool isOnIt = curve.getClosestPointTo(given, place, extends) == Zorv::eOk &&
                        place.distanceTo(given) <= zr::roundingOnCurves(given);
    if (!isOnIt)
        curve.getClosestPointTo(given, wayToWhatIsMeant(), place, extends);
    return place;
}

bool countsAs(const ZrDbCurve& curve, const ZrGeCurve3d& shape)
{
    double start = 0, end = 0;
    const ZrGeInterval range = shape.interval();
    // The bounds must match exactly, since a parameter found on the shape is used on the curve
    // unchanged: 0 to 1 against 0 to 4 won't do.
    return range.isBounded() && curve.paramRange(start, end) == Zorv::eOk && start == range.lowerBound() &&
           end == range.upperBound();
}

std::vector<double> paramsSeenNear(const ZrDbCurve& curve, const std::vector<ZrGePoint3d>& points)
{
    std::vector<double> params;
    // The search gets no view direction, so it serves just when the view runs along the Z axis.
    const bool isFromAbove = GetCurVP()->settings().view.direction.isParallelTo(ZrGeVector3d::kZAxis);
    const std::unique_ptr<ZrGeCurve3d> shape(curve.toGeCurve());
    const std::optional<zr::PlaceSearch> search = isFromAbove && shape && countsAs(curve, *shape)
                                                      ? std::optional<zr::PlaceSearch>(*shape)
                                                      : std::nullopt;
    for (const ZrGePoint3d& each : points)
        params.push_back(search ? search->paramSeenAt(each) : paramSeenNear(curve, each));
    return params;
}

double paramNear(const ZrDbCurve& curve, const ZrGePoint3d& point)
{
    ZrGePoint3d closest;
    double param = 0;
    if (curve.getClosestPointTo(point, closest) == Zorv::eOk)
        curve.getParamAtPoint(closest, param);
    return param;
}
