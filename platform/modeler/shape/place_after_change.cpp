/*
 * Finds where a point measured on one shape lies on a later one. The kind of snap tells whether to
 * look for a corner, a middle, a centre or any place along an edge. The part of the earlier shape
 * with such a point there is followed by its number through partsNow, and the later shape then
 * gives the point anew. There is no answer if the part is gone or has split, or if the two shapes
 * can't be related.
 */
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
    // The type has to be known before the cast. The arc is copied out, as the curve ends with this
    // function.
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
    // Keeps references only, so all four must outlive the object; placeAfterChange uses it up
    // within one expression.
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
        // A quadrant is treated like any place on the edge, since alongEdge keeps its direction
        // from the centre.
        case SnapQuadrant:
        case SnapNearest: return alongEdge();
        default: return {};
        }
    }

private:
    bool isMeant(const ZrGePoint3d& point) const
    {
        constexpr double share = 1e-6;
        // Grows with the shape: a box diagonal of 500 allows 5e-4, one below 1 still allows 1e-6.
        const double near =
            share * std::max(1.0, m_before.box().minPoint().distanceTo(m_before.box().maxPoint()));
        // With a sight, only the distance across it counts, which is the length of the cross
        // product with its unit vector; depth is left out. Without one, it is the whole distance.
        const ZrGeVector3d aside = point - m_measured.place, &sight = m_measured.sight;
        return (sight.isZeroLength() ? aside : aside.crossProduct(sight.normal())).length() <= near;
    }

    // Along the sight there may be several.
    template <class PointOf> int nearest(const PartsNow::Numbers& now, const PointOf& pointOf) const
    {
        // Among the parts that fit, the one closest to the measured place wins, and on a tie the
        // lowest number. It stays -1 if none fits.
        int found = -1;
        double least = INFINITY;
        for (int old = 0; old < std::ssize(now); ++old)
            if (const Place point = pointOf(old); point && isMeant(*point))
                if (const double way = point->distanceTo(m_measured.place); way < least) {
                    least = way;
                    found = old;
                }
        return found;
    }
    // In one piece still. Below 0: it isn't.
    static int onlyOne(const PartsNow::Numbers& now, int old)
    {
        // A part with no successor or with several gives -1, and so does a failed search, so
        // callers need just one test.
        const std::vector<int>* const own = old < 0 ? nullptr : &now[static_cast<std::size_t>(old)];
        return own && own->size() == 1 ? own->front() : -1;
    }

    Place corner() const
    {
        const auto cornerOf = [](const Shape& shape, int corner) {
            return Place(shape.tables().vertices[static_cast<std::size_t>(corner)].point);
        };
        const int old = nearest(m_now.corners, [&](int corner) { return cornerOf(m_before, corner); }),
                  now = onlyOne(m_now.corners, old);
        return now < 0 ? std::nullopt : cornerOf(m_after, now);
    }

    Place onEdge(Place (*pointOf)(const Shape& shape, int edge)) const
    {
        // The same function is asked before and after, so a middle remains one: on a straight edge
        // that grows from 4 to 10 in length, it goes from 2 to 5.
        const int old = nearest(m_now.edges, [&](int edge) { return pointOf(m_before, edge); }),
                  now = onlyOne(m_now.edges, old);
        return now < 0 ? std::nullopt : pointOf(m_after, now);
    }

    // A circle has it in the same direction from its centre.
    Place alongEdge() const
    {
        const auto pointOn = [&](int edge) {
            // A seam gives no point and so is never found.
            const std::unique_ptr<ZrGeCurve3d> curve =
                m_before.isSeam(edge) ? nullptr : m_before.edgeCurve(edge);
            return curve ? Place(curve->closestPointTo(m_measured.place)) : std::nullopt;
        };
        const int old = nearest(m_now.edges, pointOn), same = onlyOne(m_now.edges, old);
        const std::unique_ptr<ZrGeCurve3d> now = same < 0 ? nullptr : m_after.edgeCurve(same);
        // Beyond this, old and same are both real edge numbers, which circleAt needs.
        if (!now)
            return {};
        const auto circle = circleAt(m_before, old), circleNow = circleAt(m_after, same);
        // The offset from the centre grows with the radius: (2, 0) on a circle of radius 2 about
        // the origin goes to (13, 0) on one of radius 3 about (10, 0). For other edges the old
        // place is the start.
        const ZrGePoint3d there = circle && circleNow
                                      ? circleNow->center() + (m_measured.place - circle->center()) *
                                                                  (circleNow->radius() / circle->radius())
                                      : m_measured.place;
        // Brings the point onto the edge, which may have moved away from it or, as an arc, may end
        // before it.
        return now->closestPointTo(there);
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
