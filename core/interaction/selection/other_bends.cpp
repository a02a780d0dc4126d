#include "selection/other_bends.h"

#include <cmath>

#include "application/say.h"
#include "database/dimensions/measured_arc.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbSpline.h"
#include "selection/message_names.h"

// As OFFSET draws one of the other. Quickly told: there may be hundreds of contour lines.
static bool beginsOrEndsBeside(const ZrGeNurbCurve3d& one, const ZrGeNurbCurve3d& other)
{
    constexpr double little = 1e-4;
    const auto isBeside = [&](double parameter, const ZrGePoint3d& end) {
        const ZrGeVector3d along = one.derivative(parameter, 1), way = end - one.evalPoint(parameter);
        return std::fabs(way.dotProduct(along)) <= little * way.length() * along.length();
    };
    const ZrGeInterval whole = one.interval();
    return isBeside(whole.lowerBound(), other.startPoint()) || isBeside(whole.upperBound(), other.endPoint());
}

static bool areEquallyApart(const ZrGeNurbCurve3d& one, const ZrGeNurbCurve3d& other, double tolerance)
{
    constexpr int parts = 8;          // without the ends, which may have been trimmed
    constexpr double rounding = 1e-6; // where one lies on the other
    const ZrGeInterval whole = one.interval();
    const auto distanceAt = [&](int part) {
        return other.distanceTo(one.evalPoint(whole.lowerBound() + whole.length() * part / parts));
    };
    const double distance = distanceAt(1);
    for (int part = 2; part < parts; ++part)
        if (std::fabs(distanceAt(part) - distance) > tolerance * distance + rounding)
            return false;
    return true;
}

OtherBends::Bends OtherBends::bendsOf(const ZrDbEntity& entity)
{
    const auto* const old = ZrDb2dPolyline::cast(&entity);
    if (old && old->polyType() != ZrDb2dPolyline::kNoFit)
        return {};
    const auto* const spline = ZrDbSpline::cast(&entity);
    return {zr::arcsOf(entity),
            spline && spline->isFreeForm() ? std::optional(spline->curve()) : std::nullopt};
}

static int countOtherRadii(const OtherBends::Bends& before, const OtherBends::Bends& now)
{
    constexpr double little = 1e-6; // of a flat arc's radius, which comes of three points
    int count = 0;
    for (std::size_t i = 0; now.arcs.size() == before.arcs.size() && i < now.arcs.size(); ++i) {
        if (!before.arcs[i] || !now.arcs[i])
            continue;
        const ZrGeCircArc3d &one = *before.arcs[i], &other = *now.arcs[i];
        const bool haveEndsMoved =
            !one.startPoint().isEqualTo(other.startPoint()) || !one.endPoint().isEqualTo(other.endPoint());
        count += haveEndsMoved && std::fabs(one.radius() - other.radius()) > little * one.radius();
    }
    return count;
}

void OtherBends::count(const Bends& before, const ZrDbEntity& now)
{
    if (before.arcs.empty() && !before.spline)
        return;
    const Bends bends = bendsOf(now);
    m_arcs += countOtherRadii(before, bends);
    if (before.spline && bends.spline)
        m_splines.push_back({*before.spline, *bends.spline});
}

bool OtherBends::haveSplinesParted() const
{
    constexpr double asDrawn = 1e-4, asCut = 1e-3; // of the distance
    for (const ChangedSpline& one : m_splines)     // also each from the other: the shorter one tells
        for (const ChangedSpline& other : m_splines)
            if (&one != &other && beginsOrEndsBeside(one.before, other.before) &&
                areEquallyApart(one.before, other.before, asDrawn) &&
                !areEquallyApart(one.now, other.now, asCut))
                return true;
    return false;
}

void OtherBends::tell() const
{
    if (m_arcs > 0)
        sayLoss(Message::ArcsHaveOtherRadii, m_arcs);
    if (haveSplinesParted())
        sayLoss(Message::SplinesHaveParted);
}
