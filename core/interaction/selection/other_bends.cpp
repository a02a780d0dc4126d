#include "selection/other_bends.h"

#include <algorithm>
#include <cmath>

#include "application/say.h"
#include "database/dimensions/measured_arc.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbSpline.h"
#include "selection/message_names.h"

using Steps = std::vector<ZrGeVector3d>;

static ZrGeTol rounding() // far from the origin
{
    constexpr double little = 1e-6;
    ZrGeTol tolerance;
    tolerance.setEqualPoint(little);
    tolerance.setEqualVector(little);
    return tolerance;
}

// Without its straight pieces, which lines have left that were joined into it: they only get longer.
static Steps stepsAlong(const ZrGeNurbCurve3d& curve)
{
    const std::vector<double>& knots = curve.knots().values();
    const auto degree = static_cast<std::size_t>(curve.degree());
    Steps steps;
    for (std::size_t first = 0; first + degree < curve.points().size(); ++first) {
        if (!curve.isPeriodic() && knots[first + degree] == knots[first + degree + 1])
            continue; // no piece lies between these
        const auto start = curve.points().begin() + static_cast<std::ptrdiff_t>(first);
        const std::vector<ZrGePoint3d> piece(start, start + curve.degree() + 1);
        if (ZrGeLine3d line; ZrGePolyline3d(piece).isLinear(line, rounding()))
            continue;
        for (std::size_t i = 1; i < piece.size(); ++i)
            steps.push_back(piece[i] - piece[i - 1]);
    }
    return steps;
}

OtherBends::Bends OtherBends::bendsOf(const ZrDbEntity& entity)
{
    const auto* const old = ZrDb2dPolyline::cast(&entity);
    if (old && old->polyType() != ZrDb2dPolyline::kNoFit)
        return {};
    const auto* const spline = ZrDbSpline::cast(&entity);
    return {zr::arcsOf(entity), spline && spline->isFreeForm() ? stepsAlong(spline->curve()) : Steps()};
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
    if (before.arcs.empty() && before.steps.empty())
        return;
    const Bends bends = bendsOf(now);
    m_arcs += countOtherRadii(before, bends);
    const auto isSame = [](const ZrGeVector3d& one, const ZrGeVector3d& other) {
        return one.isEqualTo(other, rounding());
    };
    m_splines += !std::ranges::equal(before.steps, bends.steps, isSame);
}

void OtherBends::tell() const
{
    if (m_arcs > 0)
        sayLoss(Message::ArcsHaveOtherRadii, m_arcs);
    if (m_splines > 0)
        sayLoss(Message::SplinesHaveOtherShapes, m_splines);
}
