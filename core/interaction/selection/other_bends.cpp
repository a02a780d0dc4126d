/*
 * Compares arcs and splines before and after a change, and tells when arcs got other radii or when
 * splines that ran at an equal distance no longer do. The caller takes the bends of an entity
 * before it changes, hands them to the count together with the changed entity, and lets the result
 * be told after the last one. Radii are compared at once, but splines are only gathered, because a
 * pair can be judged only when both have been changed. Ovals go both ways, with their radii and as
 * a spline.
 */
#include "selection/other_bends.h"

#include <algorithm>
#include <cmath>

#include "application/say.h"
#include "database/dimensions/measured_arc.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbSpline.h"
#include "selection/message_names.h"

// The product of the two lengths takes the place of a division, so a way of no length passes as
// across. With lengths of 10 and 2 the dot product may be up to 0.002.
static bool isAcross(const ZrGeNurbCurve3d& curve, double parameter, const ZrGePoint3d& other)
{
    constexpr double little = 1e-4;
    const ZrGeVector3d along = curve.derivative(parameter, 1), way = other - curve.evalPoint(parameter);
    return std::fabs(way.dotProduct(along)) <= little * way.length() * along.length();
}

// As OFFSET draws one of the other. Contour lines are told from that by their ends, as there may be hundreds;
// where somebody has trimmed two, it shows in their middle.
static bool runsBeside(const ZrGeNurbCurve3d& one, const ZrGeNurbCurve3d& other, bool areMany)
{
    const ZrGeInterval whole = one.interval();
    const double middle = whole.lowerBound() + whole.length() / 2;
    return isAcross(one, whole.lowerBound(), other.startPoint()) ||
           isAcross(one, whole.upperBound(), other.endPoint()) ||
           (!areMany && isAcross(one, middle, other.closestPointTo(one.evalPoint(middle))));
}

// Where the other one lies beside it; beyond the ends of that a distance tells nothing.
static std::vector<double> distancesBetween(const ZrGeNurbCurve3d& one, const ZrGeNurbCurve3d& other)
{
    // Seven places between the ends, which are left out themselves: on an interval from 0 to 4
    // these are 0.5, 1, 1.5 and so on up to 3.5.
    constexpr int parts = 8;
    const ZrGeInterval whole = one.interval();
    std::vector<double> distances;
    for (int part = 1; part < parts; ++part) {
        const ZrGePoint3d place = one.evalPoint(whole.lowerBound() + whole.length() * part / parts),
                          nearest = other.closestPointTo(place);
        if (!nearest.isEqualTo(other.startPoint()) && !nearest.isEqualTo(other.endPoint()))
            distances.push_back(place.distanceTo(nearest));
    }
    return distances;
}

// All are measured against the first. If that is 5, a tolerance of 1e-3 lets the others differ by
// 0.005001. An empty list counts as equal, and its front is then not read.
static bool areEqual(const std::vector<double>& distances, double tolerance)
{
    constexpr double rounding = 1e-6; // where one lies on the other
    return std::ranges::all_of(distances, [&](double each) {
        return std::fabs(each - distances.front()) <= tolerance * distances.front() + rounding;
    });
}

// The number has to be checked too, as an empty list would pass for equal. If five of the seven
// places lie beyond the other's ends, the two that are left prove nothing.
static bool wereEquallyApart(const ZrGeNurbCurve3d& one, const ZrGeNurbCurve3d& other)
{
    constexpr double asDrawn = 1e-4;  // of the distance
    constexpr std::size_t fewest = 3; // two may be equal by chance
    const std::vector<double> distances = distancesBetween(one, other);
    return distances.size() >= fewest && areEqual(distances, asDrawn);
}

// The oval is copied out before the curve made for it is released.
static std::optional<ZrGeEllipArc3d> ovalOf(const ZrDbEntity& entity)
{
    const auto* const ellipse = ZrDbEllipse::cast(&entity);
    const std::unique_ptr<ZrGeCurve3d> curve(ellipse ? ellipse->toGeCurve() : nullptr);
    return curve ? std::optional(static_cast<const ZrGeEllipArc3d&>(*curve)) : std::nullopt;
}

// What comes back empty here makes the count return at once, so this also decides which entities
// are compared at all.
OtherBends::Bends OtherBends::bendsOf(const ZrDbEntity& entity)
{
    const auto* const old = ZrDb2dPolyline::cast(&entity);
    if (old && old->polyType() != ZrDb2dPolyline::kNoFit)
        return {};
    Bends bends{.arcs = zr::arcsOf(entity), .oval = ovalOf(entity), .spline = {}};
    const auto* const spline = ZrDbSpline::cast(&entity);
    if (spline && spline->isFreeForm())
        bends.spline = spline->curve();
    else if (bends.oval) // OFFSET makes a spline of it
        bends.spline = ZrGeNurbCurve3d::fromCurve(*bends.oval);
    return bends;
}

// An oval adds at most one, even when both of its radii differ, while each arc of a polyline adds
// one of its own.
static int countOtherRadii(const OtherBends::Bends& before, const OtherBends::Bends& now)
{
    constexpr double little = 1e-6; // of a flat arc's radius, which comes of three points
    // Relative to the earlier radius: one of 1000 has to change by more than 0.001.
    const auto differ = [](double one, double other) { return std::fabs(one - other) > little * one; };
    int count = before.oval && now.oval &&
                (differ(before.oval->majorRadius(), now.oval->majorRadius()) ||
                 differ(before.oval->minorRadius(), now.oval->minorRadius()));
    // Arcs are matched by their number, which holds only while there are as many as before. After
    // a vertex was added or removed, the same number may mean another arc.
    for (std::size_t i = 0; now.arcs.size() == before.arcs.size() && i < now.arcs.size(); ++i) {
        if (!before.arcs[i] || !now.arcs[i])
            continue;
        const ZrGeCircArc3d &one = *before.arcs[i], &other = *now.arcs[i];
        const bool haveEndsMoved =
            !one.startPoint().isEqualTo(other.startPoint()) || !one.endPoint().isEqualTo(other.endPoint());
        count += haveEndsMoved && differ(one.radius(), other.radius());
    }
    return count;
}

// Points and ways are compared with the same measure, so that splines moved together are also
// found to have gone the same way.
static ZrGeTol rounding() // far from the origin
{
    constexpr double little = 1e-6;
    ZrGeTol tolerance;
    tolerance.setEqualPoint(little);
    tolerance.setEqualVector(little);
    return tolerance;
}

// None: its points have gone different ways.
static std::optional<ZrGeVector3d> wayOfWhole(const ZrGeNurbCurve3d& before, const ZrGeNurbCurve3d& now)
{
    // The first point sets the way and the others must follow it. If (0, 0) goes to (5, 0) and (3,
    // 1) to (8, 1), the whole moved by (5, 0); if (3, 1) stays, there is no such way. Another
    // number of points gives none either.
    const ZrGeVector3d way = now.points().front() - before.points().front();
    const bool isWhole =
        std::ranges::equal(before.points(), now.points(), [&](const auto& from, const auto& to) {
            return to.isEqualTo(from + way, rounding());
        });
    return isWhole ? std::optional(way) : std::nullopt;
}

void OtherBends::count(const Bends& before, const ZrDbEntity& now)
{
    if (before.arcs.empty() && !before.spline)
        return;
    const Bends bends = bendsOf(now);
    m_arcs += countOtherRadii(before, bends);
    // A spline that stayed where it was is kept too, with a way of zero, since its neighbour may
    // have moved away from it.
    if (before.spline && bends.spline)
        m_splines.push_back({*before.spline, *bends.spline, wayOfWhole(*before.spline, *bends.spline)});
}

bool OtherBends::haveSplinesParted() const
{
    constexpr double asCut = 1e-3; // of the distance
    constexpr std::size_t many = 100;
    const bool areMany = m_splines.size() > many;
    // Two that moved the same way as a whole keep their distance, which spares measuring it. One
    // without such a way has to be measured.
    const auto haveGoneTogether = [](const ChangedSpline& one, const ChangedSpline& other) {
        return &one == &other || (one.way && other.way && one.way->isEqualTo(*other.way, rounding()));
    };
    // The tests go from cheap to costly, as the number of pairs grows with the square of the
    // number of splines. The distance may vary ten times as much after the change as before it, so
    // that small rounding is not told as a loss.
    for (const ChangedSpline& one : m_splines) // also each from the other: the shorter one tells
        for (const ChangedSpline& other : m_splines)
            if (!haveGoneTogether(one, other) && runsBeside(one.before, other.before, areMany) &&
                wereEquallyApart(one.before, other.before) &&
                !areEqual(distancesBetween(one.now, other.now), asCut))
                return true;
    return false;
}

void OtherBends::tell() const
{
    if (m_arcs > 0)
        sayLoss(Message::ArcsHaveOtherRadii, m_arcs);
    // This compares all pairs, which is why it waits for the end and is not done with each count.
    if (haveSplinesParted())
        sayLoss(Message::SplinesHaveParted);
}
