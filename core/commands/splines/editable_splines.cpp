/*
 * Gets splines that commands can bend out of drawing objects, and finds the parameter on one that
 * a given point means. askSpline() runs splineOf() on a picked object just to learn whether it can
 * become a spline, and drops that copy at once.
 */
#include "splines/private/editable_splines.h"

#include "application/messages.h"
#include "database/curve_joining.h"
#include "database/open_objects.h"
#include "database/ZrDbSpline.h"
#include "questions/questions.h"
#include "requests/meant_places.h"
#include "selection/ZrEntitySelector.h"
#include "solidediting/picked_parts.h"
#include "splines/message_names.h"
#include "splines/private/surface_points.h"

std::unique_ptr<ZrDbSpline> splineOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbCurve> curve(id);
    // A spline that isn't free-form goes on to the conversion below, as other curves do.
    if (const ZrDbSpline* const spline = ZrDbSpline::cast(curve); spline && spline->isFreeForm())
        return std::unique_ptr<ZrDbSpline>(ZrDbSpline::cast(spline->clone()));
    ZrDbEntity* made = nullptr;
    if (!curve || zrdbConvertEntityToSpline(curve, made) != Zorv::eOk)
        return nullptr;
    return std::unique_ptr<ZrDbSpline>(ZrDbSpline::cast(made));
}

double parameterAt(const ZrDbSpline& spline, const LocalPoint& given)
{
    constexpr int steps = 30;
    double parameter = 0;
    ZrGePoint3d place = inWorld(given);
    zr::Sight sight;
    if (isHeightTyped() || !sightThrough(given.numbers(), sight)) {
        spline.curve().closestPointTo(place, parameter);
        return parameter;
    }
    // Each round takes the curve's point nearest to place and drops it onto the line of sight, so
    // the two draw together where the curve looks closest to the click. The dot product is the
    // distance along the sight for a direction of unit length.
    for (int i = 0; i < steps; ++i) {
        const ZrGeVector3d way = spline.curve().closestPointTo(place, parameter) - sight.point;
        place = sight.point + sight.direction * way.dotProduct(sight.direction);
    }
    return parameter;
}

ZrDbObjectId askSpline(unsigned question)
{
    EntityPick pick;
    while (askObject(question, pick).isGiven()) {
        if (isSplineSurface(pick.entry.entity) || splineOf(pick.entry.entity))
            return pick.entry.entity;
        if (!pick.isRefused) // else the user knows why
            refuseAnswer(pick.entry.entity.isNull() ? Message::NothingLiesThere : Message::IsNoSpline);
    }
    return {};
}
