/*
 * Replaces a curve by a chain of arcs and straight lines that follows it within a tolerance.
 * arcsAlong cuts the spans of the curve into stretches at its corners and gives them to one
 * ArcSearch in turn. That lays a pair of touching arcs over a whole stretch, compares it with
 * points of the curve, and halves the stretch where the pair is too far off. Accepted pieces are
 * joined to the last one found where they continue it, so everything has to be followed in the
 * order of the curve, and take comes last.
 */
#include "geometry/arcs.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <vector>

#include "geometry/nurbs.h"
#include "geometry/src/spans.h"

namespace
{

using Curve = std::unique_ptr<ZrGeCurve3d>;

struct Place {
    ZrGePoint3d point;
    ZrGeVector3d way; // of length 1
};

// Keeps only a reference, so the curve must outlive the search. The normal has to be of length 1,
// because arc works out angles and heights with it.
class ArcSearch
{
public:
    ArcSearch(const ZrGeCurve3d& curve, const ZrGeVector3d& normal, double tolerance)
        : m_curve(curve), m_normal(normal), m_tolerance(tolerance)
    {
    }

    // Offsets have hundreds of pieces where a few arcs do: as many of them at once as one pair follows.
    void follow(std::span<const zr::Span> spans)
    {
        // There must be at least one span. The pair covers the parameters from the start of the
        // first to the end of the last.
        const double from = spans.front().from, to = spans.back().to;
        if (spans.size() == 1)
            return follow(from, to);
        const std::size_t half = spans.size() / 2;
        // The test grows with the stretch: 8 spans are compared at 95 places between the ends, so
        // no span goes unseen.
        if (std::array<Curve, 2> pair = twoArcs(placeAt(from, to), placeAt(to, from));
            areNear(pair, from, to, placesPerSpan * spans.size()))
            return add(std::move(pair));
        // The first half goes first, since add joins a piece only to the one found just before. Of
        // 5 spans it gets 2 and the other 3, so neither is empty.
        follow(spans.first(half));
        follow(spans.subspan(half));
    }

    // Moves the pieces out and leaves null pointers behind, so it is called once, after the last
    // follow.
    ZrGeCompositeCurve3d take()
    {
        ZrGeCompositeCurve3d chain;
        for (Curve& each : m_found)
            chain.append(std::move(each));
        return chain;
    }

private:
    static constexpr std::size_t placesPerSpan = 12;

    // Within one span the parameter range is halved. After 20 halvings the pair is taken however
    // far off it is, which ends the recursion.
    void follow(double from, double to, int mostHalvings = 20)
    {
        std::array<Curve, 2> pair = twoArcs(placeAt(from, to), placeAt(to, from));
        if (mostHalvings == 0 || areNear(pair, from, to, placesPerSpan))
            return add(std::move(pair));
        const double middle = (from + to) / 2;
        follow(from, middle, mostHalvings - 1);
        follow(middle, to, mostHalvings - 1);
    }

    // A corner belongs to two stretches, each with a way of its own.
    Place placeAt(double t, double towards) const
    {
        // The direction is asked a billionth of the way into the stretch, at a corner from 2 to 5
        // at 2.000000003, so that it is not the neighbour's. The point itself is taken at t, so
        // that stretches meet.
        const double inside = t + (towards - t) * 1e-9;
        return {m_curve.evalPoint(t), m_curve.derivative(inside, 1).normal(ZrGeTol())};
    }

    // Two that touch each other, and run as the curve does at both ends.
    std::array<Curve, 2> twoArcs(const Place& start, const Place& end) const
    {
        // Both arcs get tangents of the same length, reach, and meet halfway between the tangents'
        // tips. From (0, 0) heading (1, 0) to (1, 1) heading (0, 1), square, along and bent are
        // all 2, reach is (sqrt(8) - 2) / 2 = 0.414, and they meet at (0.707, 0.293), on the
        // quarter circle. With equal directions bent is 0 and the equation becomes linear, hence
        // the other formula.
        const ZrGeVector3d way = end.point - start.point, sum = start.way + end.way;
        const double square = way.dotProduct(way), along = way.dotProduct(sum);
        const double bent = 2 * (1 - start.way.dotProduct(end.way));
        const double reach = bent > 1e-12 ? (std::sqrt(along * along + bent * square) - along) / bent
                                          : square / (4 * way.dotProduct(end.way));
        const ZrGePoint3d middle = start.point + way / 2 + (start.way - end.way) * (reach / 2);
        // No such pair exists, or one of its arcs would have no length: a single line takes its
        // place, and the second curve is null.
        if (!std::isfinite(reach) || middle.isEqualTo(start.point) || middle.isEqualTo(end.point))
            return {std::make_unique<ZrGeLineSeg3d>(start.point, end.point), nullptr};
        // Built backwards from the end, where the direction is known, then turned round to run on
        // from the first arc.
        Curve second = arc(end.point, -end.way, middle);
        second->reverse();
        return {arc(start.point, start.way, middle), std::move(second)};
    }

    Curve arc(const ZrGePoint3d& from, const ZrGeVector3d& way, const ZrGePoint3d& to) const
    {
        const ZrGeVector3d chord = to - from, left = m_normal.crossProduct(chord);
        // The angle from the direction to the chord is half of what the arc turns, positive to the
        // left. A left turn bulges to the right of its chord: from (0, 0) heading (0, -1) to (2,
        // 0) it is 90 degrees, and top becomes (1, -1).
        const double half = std::atan2(way.crossProduct(chord).dotProduct(m_normal), way.dotProduct(chord));
        const ZrGePoint3d top = from + chord / 2 - left * (std::tan(half / 2) / 2);
        auto round = std::make_unique<ZrGeCircArc3d>();
        const double bow = std::fabs(std::tan(half / 2)) * chord.length() / 2;
        // An arc that rises less than a thousandth of the tolerance over its chord is drawn as a
        // line, and so is one that can't be set.
        if (bow > 1e-3 * m_tolerance && round->set(from, top, to))
            return round;
        return std::make_unique<ZrGeLineSeg3d>(from, to);
    }

    bool areNear(const std::array<Curve, 2>& pair, double from, double to, std::size_t places) const
    {
        // The ends are left out, as the pair runs through them. Which of the two arcs belongs to a
        // point isn't known, so the nearer one counts.
        for (std::size_t i = 1; i < places; ++i) {
            const double share = static_cast<double>(i) / static_cast<double>(places);
            const ZrGePoint3d point = m_curve.evalPoint(from + (to - from) * share);
            const double other = pair[1] ? pair[1]->distanceTo(point) : INFINITY;
            if (std::min(pair[0]->distanceTo(point), other) > m_tolerance)
                return false;
        }
        return true;
    }

    // Arcs that were made into splines become one again, and so do lines.
    void add(std::array<Curve, 2> pair)
    {
        for (Curve& next : pair)
            if (next && (m_found.empty() || !goesOn(*m_found.back(), *next)))
                m_found.push_back(std::move(next));
    }

    // On success the last piece has been lengthened and the next one is dropped. The limit is far
    // below the tolerance, so that joining hardly adds to the deviation.
    bool goesOn(ZrGeCurve3d& last, const ZrGeCurve3d& next) const
    {
        const double near = 1e-3 * m_tolerance;
        if (auto* const line = dynamic_cast<ZrGeLineSeg3d*>(&last)) {
            const ZrGeLineSeg3d both(line->startPoint(), next.endPoint());
            if (!dynamic_cast<const ZrGeLineSeg3d*>(&next) || both.distanceTo(line->endPoint()) > near)
                return false;
            *line = both;
            return true;
        }
        auto* const arc = dynamic_cast<ZrGeCircArc3d*>(&last);
        const auto* const more = dynamic_cast<const ZrGeCircArc3d*>(&next);
        if (!arc || !more || arc->center().distanceTo(more->center()) > near ||
            std::fabs(arc->radius() - more->radius()) > near || arc->normal().dotProduct(more->normal()) < 0)
            return false;
        // Stays below a full turn of 6.28 radians: with the ends nearly together the three points
        // would hardly fix the circle.
        const double sweep = arc->interval().length() + more->interval().length();
        return sweep < 6 && arc->set(arc->startPoint(), arc->endPoint(), more->endPoint());
    }

    const ZrGeCurve3d& m_curve;
    const ZrGeVector3d m_normal;
    const double m_tolerance;
    std::vector<Curve> m_found;
};

bool isCorner(const zr::Span& before, const zr::Span& after)
{
    constexpr double bend = 1e-3; // radians, that nobody sees
    const ZrGeVector3d in = before.derivative(1), out = after.derivative(0);
    // For so small an angle the cosine is 1 - bend² / 2. Written with a negation so that a
    // derivative of length 0 counts as a corner too.
    return !(in.dotProduct(out) > (1 - bend * bend / 2) * in.length() * out.length());
}

} // namespace

ZrGeCompositeCurve3d zr::arcsAlong(const ZrGeCurve3d& curve, const ZrGeVector3d& normal, double tolerance)
{
    ArcSearch search(curve, normal.normal(ZrGeTol()), tolerance);
    const std::vector<Span> spans = curve.spans();
    for (auto from = spans.begin(); from != spans.end();) {
        // Finds the span before the corner, which still belongs to the stretch, hence the + 1.
        // With a corner between spans 2 and 3 of 0 to 4, the stretches are 0 to 2 and 3 to 4.
        const auto corner = std::adjacent_find(from, spans.end(), isCorner);
        const auto to = corner == spans.end() ? corner : corner + 1;
        search.follow({from, to});
        from = to;
    }
    return search.take();
}
