/*
 * Finds out whether a stretch would merely fold a polyline or spline back on itself, and counts
 * such curves for messages at the end. The stretch is tried on a copy; a quick look at the order
 * of its points comes first, and the outlines are sampled and compared only if neighbours have
 * passed each other. The counts add up over calls, so one object has to serve the whole command
 * before it tells.
 */
#include "transform/folded_curves.h"

#include <algorithm>
#include <memory>

#include "application/say.h"
#include "database/ZrDbSpline.h"
#include "geometry/place_search.h"
#include "geometry/samples.h"
#include "polylines/polyline_forms.h"
#include "transform/message_names.h"

static ZrArray<ZrGePoint3d> pointsOf(const ZrDbEntity& entity)
{
    ZrArray<ZrGePoint3d> points;
    entity.getStretchPoints(points);
    return points;
}

static double farthestWay(const ZrArray<ZrGePoint3d>& before, const ZrArray<ZrGePoint3d>& now)
{
    double farthest = 0;
    for (int i = 0; i < before.length(); ++i)
        farthest = std::max(farthest, before[i].distanceTo(now[i]));
    return farthest;
}

// Points at 0, 1 and 2 whose middle one moves by 3 become 0, 4 and 2: the last step turns from +1
// to -2, and the product is negative.
static bool haveOvertaken(const ZrArray<ZrGePoint3d>& before, const ZrArray<ZrGePoint3d>& now)
{
    for (int i = 1; i < before.length(); ++i)
        if ((before[i] - before[i - 1]).dotProduct(now[i] - now[i - 1]) < 0)
            return true;
    return false;
}

// Long straight pieces begin and end on outlines that they leave in between.
static bool liesOn(const ZrGeCurve3d& one, const ZrGeCurve3d& other, double tolerance)
{
    const zr::PlaceSearch search(other);
    const auto isOnOther = [&](const ZrGePoint3d& place) {
        return other.evalPoint(search.paramOf(place)).distanceTo(place) <= tolerance;
    };
    const ZrArray<ZrGePoint3d> places = zr::samplesOf(one, tolerance);
    for (int i = 1; i < places.length(); ++i)
        if (!isOnOther(places[i]) || !isOnOther(places[i - 1] + (places[i] - places[i - 1]) / 2))
            return false;
    return isOnOther(places.first());
}

bool FoldedCurves::keep(const ZrDbEntity& entity, const std::function<void(ZrDbEntity& copy)>& stretch)
{
    constexpr double unseen = 0.005; // of the way: the curve's own bend takes the points off it
    if (!isPolyline(&entity) && !ZrDbSpline::cast(&entity))
        return false;
    const std::unique_ptr<ZrDbCurve> copy(ZrDbCurve::cast(entity.clone()));
    stretch(*copy);
    const ZrArray<ZrGePoint3d> from = pointsOf(entity), to = pointsOf(*copy);
    // The points are compared in pairs, which needs equally many on both sides.
    if (from.length() != to.length() || !haveOvertaken(from, to))
        return false;
    const std::unique_ptr<ZrGeCurve3d> before(static_cast<const ZrDbCurve&>(entity).toGeCurve()),
        now(copy->toGeCurve());
    // If the farthest point moves by 10, the outlines may differ by 0.05.
    const double tolerance = unseen * farthestWay(from, to);
    if (!before || !now || !liesOn(*now, *before, tolerance))
        return false;
    // The new curve lies on the old one by now. If it no longer covers all of it, it has really
    // become shorter: it is counted as folded, but stretched all the same.
    const bool looksTheSame = liesOn(*before, *now, tolerance);
    ++(looksTheSame ? m_kept : m_folded);
    return looksTheSame;
}

void FoldedCurves::tell() const
{
    if (m_kept > 0)
        sayLoss(Message::FoldedCurvesStay, m_kept);
    if (m_folded > 0)
        sayLoss(Message::CurvesAreFolded, m_folded);
}
