#include <algorithm>
#include <cmath>

#include "database/curves/snap_points.h"
#include "geometry/curves3d.h"
#include "modeler/moved_places.h"
#include "modeler/parts_now.h"
#include "modeler/shape.h"

namespace zr
{
namespace
{

using Place = std::optional<ZrGePoint3d>;

std::optional<ZrGeCircArc3d> circleAt(const Shape& shape, int edge)
{
    const std::unique_ptr<ZrGeCurve3d> curve = shape.edgeCurve(edge);
    const bool isRound = curve && curve->type() == ZrGe::kCircArc3d;
    return isRound ? std::optional(static_cast<const ZrGeCircArc3d&>(*curve)) : std::nullopt;
}

Place middleOf(const Shape& shape, int edge)
{
    const std::unique_ptr<ZrGeCurve3d> curve = shape.edgeCurve(edge);
    if (!curve)
        return {};
    const ZrGeInterval range = curve->interval();
    return curve->evalPoint((range.lowerBound() + range.upperBound()) / 2);
}

Place centreOf(const Shape& shape, int edge)
{
    const std::optional<ZrGeCircArc3d> circle = circleAt(shape, edge);
    return circle ? Place(circle->center()) : std::nullopt;
}

class LaterPlaces
{
public:
    LaterPlaces(const Shape& before, const Shape& after, const MeasuredPlace& measured, const PartsNow& now)
        : m_before(before), m_after(after), m_measured(measured), m_now(now)
    {
    }

    Place find() const
    {
        switch (m_measured.kind) {
        case SnapEnd: return corner();
        case SnapMiddle: return onEdge(middleOf);
        case SnapCentre: return onEdge(centreOf);
        case SnapQuadrant:
        case SnapNearest: return alongEdge();
        default: return {};
        }
    }

private:
    bool isMeant(const ZrGePoint3d& point) const
    {
        constexpr double share = 1e-6;
        const double near =
            share * std::max(1.0, m_before.box().minPoint().distanceTo(m_before.box().maxPoint()));
        const ZrGeVector3d aside = point - m_measured.place, &sight = m_measured.sight;
        return (sight.isZeroLength() ? aside : aside.crossProduct(sight.normal())).length() <= near;
    }

    Place corner() const
    {
        const auto& corners = m_before.tables().vertices;
        for (std::size_t old = 0; old < corners.size(); ++old)
            if (isMeant(corners[old].point) && m_now.corners[old].size() == 1)
                return m_after.tables().vertices[static_cast<std::size_t>(m_now.corners[old].front())].point;
        return {};
    }

    // Of an edge that is in one piece still.
    Place onEdge(Place (*pointOf)(const Shape& shape, int edge)) const
    {
        for (std::size_t old = 0; old < m_now.edges.size(); ++old)
            if (const Place before = pointOf(m_before, static_cast<int>(old));
                before && isMeant(*before) && m_now.edges[old].size() == 1)
                if (const Place now = pointOf(m_after, m_now.edges[old].front()))
                    return now;
        return {};
    }

    // A circle has it in the same direction from its centre.
    Place alongEdge() const
    {
        for (std::size_t old = 0; old < m_now.edges.size(); ++old) {
            const int edge = static_cast<int>(old);
            const std::unique_ptr<ZrGeCurve3d> before =
                m_before.isSeam(edge) ? nullptr : m_before.edgeCurve(edge);
            if (!before || m_now.edges[old].size() != 1 || !isMeant(before->closestPointTo(m_measured.place)))
                continue;
            const int same = m_now.edges[old].front();
            const std::unique_ptr<ZrGeCurve3d> now = m_after.edgeCurve(same);
            const auto circle = circleAt(m_before, edge), circleNow = circleAt(m_after, same);
            if (circle && circleNow)
                return now->closestPointTo(circleNow->center() +
                                           (m_measured.place - circle->center()) *
                                               (circleNow->radius() / circle->radius()));
            if (now)
                return now->closestPointTo(m_measured.place);
        }
        return {};
    }

    const Shape &m_before, &m_after;
    const MeasuredPlace& m_measured;
    const PartsNow& m_now;
};

} // namespace

std::optional<ZrGePoint3d> placeAfterChange(const Shape& before, const Shape& after,
                                            const MeasuredPlace& measured)
{
    const std::optional<PartsNow> now = partsNow(before, after);
    return now ? LaterPlaces(before, after, measured, *now).find() : std::nullopt;
}

} // namespace zr
