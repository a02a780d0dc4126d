/*
 * Turns geometry curves into database curves and joins those that touch into as few as it can.
 * `merged` first tries one polyline for everything, else chains of splines, and then thins splines
 * with too many points; `chained` and `mergedInPlane` differ in what they turn the curves into
 * before joining. Chains come from `chainOf`, which eats up the list it is given until `chainsOf`
 * finds it empty. Curves own their objects, while the arrays handed to the database merely borrow
 * them.
 */
#include "solidediting/private/made_curves.h"

#include <algorithm>

#include "database/curve_conversion.h"
#include "database/curve_joining.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbSpline.h"
#include "geometry/curves3d.h"
#include "geometry/lighter_splines.h"

Curve curveOf(const ZrGeCurve3d& curve, const ZrGeVector3d* normal)
{
    ZrDbCurve* made = nullptr;
    zrdbConvertGelibCurveToZrDbCurve(curve, made, normal);
    return Curve(made);
}

// What can't be converted is left out, so places in the result needn't match places in `curves`.
std::vector<Curve> curvesOf(const zr::FaceCurves& curves, const ZrGeVector3d* normal)
{
    std::vector<Curve> made;
    for (const auto& each : curves)
        if (Curve curve = curveOf(*each, normal))
            made.push_back(std::move(curve));
    return made;
}

// As near as curves on neighbouring faces come.
static ZrGeTol nearness()
{
    ZrGeTol tolerance;
    tolerance.setEqualPoint(1e-5);
    return tolerance;
}

Curve polylineOf(const std::vector<Curve>& curves)
{
    ZrArray<ZrDbEntity*> borrowed;
    for (const Curve& curve : curves)
        borrowed.append(curve.get());
    ZrDbEntity* made = nullptr;
    zrdbJoinEntities(borrowed, made, nearness());
    return Curve(ZrDbCurve::cast(made));
}

using Conversion = Zorv::ErrorStatus (*)(const ZrDbEntity*, ZrDbEntity*&);

// The first one, which goes on over all that touch: these are taken away from the others. One that stands
// alone stays as it is.
static Curve chainOf(std::vector<Curve>& curves, Conversion convert)
{
    // Taken out before the joining, so that each call shortens the list by at least one and the
    // loop in `chainsOf` ends.
    Curve first = std::move(curves.front());
    curves.erase(curves.begin());
    ZrDbEntity* made = nullptr;
    convert(first.get(), made);
    Curve whole(ZrDbCurve::cast(made));
    const auto* const protocol =
        whole ? ZrDbJoinEntityPE::cast(whole->queryX(ZrDbJoinEntityPE::desc())) : nullptr;
    ZrArray<ZrDbEntity*> others;
    for (const Curve& curve : curves)
        others.append(curve.get());
    ZrArray<int> joined;
    // `whole` is a converted copy, so without a join the original goes back with its own type.
    if (!protocol || protocol->joinEntities(whole.get(), others, joined, nearness()) != Zorv::eOk)
        return first;
    // The indices count in `others`, which has the order of `curves`. Slots are emptied first and
    // erased later: erasing 1 at once would bring the old 4 to place 3.
    for (const int index : joined)
        curves[static_cast<std::size_t>(index)].reset();
    std::erase(curves, nullptr);
    return whole;
}

static std::vector<Curve> chainsOf(std::vector<Curve> curves, Conversion convert)
{
    std::vector<Curve> chains;
    while (!curves.empty())
        chains.push_back(chainOf(curves, convert));
    return chains;
}

std::vector<Curve> chained(std::vector<Curve> curves)
{
    const auto isLine = [](const Curve& curve) { return ZrDbLine::cast(curve.get()) != nullptr; };
    // One curve that is no line makes splines of all chains.
    const bool isStraight = std::ranges::all_of(curves, isLine);
    return chainsOf(std::move(curves),
                    isStraight ? zrdbConvertEntityTo3dPolyline : zrdbConvertEntityToSpline);
}

// On uneven ground the kernel follows a line with thousands of points, which nobody can pull and few can cut
// with.
static Curve lighter(Curve curve)
{
    constexpr std::size_t fewEnough = 100;
    const ZrDbSpline* const spline = ZrDbSpline::cast(curve.get());
    if (!spline || spline->curve().points().size() <= fewEnough)
        return curve;
    return std::make_unique<ZrDbSpline>(zr::lighterSpline(spline->curve(), 1e-6));
}

std::vector<Curve> merged(std::vector<Curve> curves)
{
    const auto isSpline = [](const Curve& curve) { return ZrDbSpline::cast(curve.get()) != nullptr; };
    // A single curve is not put through the polyline, as it would lose its type for nothing.
    if (Curve whole = curves.size() > 1 ? polylineOf(curves) : nullptr) {
        curves.clear();
        curves.push_back(std::move(whole));
    } else if (std::ranges::all_of(curves, isSpline)) { // lines and arcs tell more as they are
        curves = chainsOf(std::move(curves), zrdbConvertEntityToSpline);
    }
    std::ranges::transform(curves, curves.begin(), [](Curve& curve) { return lighter(std::move(curve)); });
    return curves;
}

std::vector<Curve> mergedInPlane(std::vector<Curve> curves)
{
    return chainsOf(merged(std::move(curves)), zrdbConvertEntityToPolyline);
}
