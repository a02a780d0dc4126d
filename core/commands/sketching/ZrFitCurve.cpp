/*
 * Chooses which points of a freehand line to keep, by trying cubic curves on it. The constructor
 * drops repeated points and recognises a ring, then fitCurve() cuts the line at its corners and
 * gives each stretch to split(). That divides a stretch at its worst point until fits() finds a
 * cubic near enough to the points between. The cubics are thrown away: what remains are the marks
 * in m_isKept, from which the result is gathered. Measuring is done in XY, but kept points retain
 * their z.
 */
#include "sketching/ZrFitCurve.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace
{
using Cubic = std::array<ZrGePoint2d, 4>; // control points

ZrGePoint2d pointOf(const Cubic& c, double u)
{
    const double v = 1 - u;
    // The four weights add up to 1, so measuring from c[0] makes its own weight drop out. At u =
    // 0.5 the others weigh 0.375, 0.375 and 0.125.
    const ZrGeVector2d way =
        (c[1] - c[0]) * (3 * u * v * v) + (c[2] - c[0]) * (3 * u * u * v) + (c[3] - c[0]) * (u * u * u);
    return c[0] + way;
}

// One step nearer to the place of the curve that is closest to the point.
double improved(const Cubic& c, const ZrGePoint2d& point, double u)
{
    const double v = 1 - u;
    const ZrGeVector2d a = c[1] - c[0], b = c[2] - c[1], d = c[3] - c[2];
    const ZrGeVector2d off = pointOf(c, u) - point;
    const ZrGeVector2d first = (a * (v * v) + b * (2 * u * v) + d * (u * u)) * 3;
    const ZrGeVector2d second = ((b - a) * v + (d - b) * u) * 6;
    // A Newton step: off · first is zero where the line to the point meets the curve squarely, and
    // this is the derivative of that product. If it is zero there is no step to take, and u stays.
    const double slope = first.dotProduct(first) + off.dotProduct(second);
    return slope == 0 ? u : u - off.dotProduct(first) / slope;
}

// The best one with these directions at its ends, by least squares.
Cubic cubicThrough(const std::vector<ZrGePoint2d>& points, const std::vector<double>& places,
                   const ZrGeVector2d& start, const ZrGeVector2d& end)
{
    const ZrGePoint2d from = points.front(), to = points.back();
    const double chord = from.distanceTo(to);
    double c11 = 0, c12 = 0, c22 = 0, x1 = 0, x2 = 0;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const double u = places[i], v = 1 - u;
        const ZrGeVector2d a1 = start * (3 * u * v * v), a2 = end * (3 * u * u * v);
        // What is left for the two handles to explain. The inner control points start out at the
        // ends, so `to` gets the weights of the last two together, 3u²v + u³; at u = 0.5 that is
        // 0.5.
        const ZrGeVector2d rest = points[i] - (from + (to - from) * (u * u * (3 * v + u)));
        c11 += a1.dotProduct(a1);
        c12 += a1.dotProduct(a2);
        c22 += a2.dotProduct(a2);
        x1 += a1.dotProduct(rest);
        x2 += a2.dotProduct(rest);
    }
    const double det = c11 * c22 - c12 * c12;
    // Solves c11·out + c12·in = x1 and c12·out + c22·in = x2 for the lengths of the handles.
    // Without a single solution both become 0 and are replaced below.
    double out = det == 0 ? 0 : (c22 * x1 - c12 * x2) / det;
    double in = det == 0 ? 0 : (c11 * x2 - c12 * x1) / det;
    constexpr double tooShort = 1e-6;
    // Tiny or negative handles would bend the curve back at its end. Three points leave only one
    // inner point to go by, so there the sum is limited as well. The fallback for a chord of 3 is
    // two handles of length 1.
    if (out < chord * tooShort || in < chord * tooShort || (points.size() == 3 && out + in > chord))
        out = in = chord / 3;
    return {from, from + start * out, to + end * in, to};
}
} // namespace

ZrFitCurve::ZrFitCurve(const std::vector<ZrGePoint3d>& points, double tolerance)
    : m_farthest(tolerance * tolerance)
{
    // Neighbours that coincide would give a step without a direction. A place that the line meets
    // again later stays.
    for (const ZrGePoint3d& point : points)
        if (m_points.empty() || !point.isEqualTo(m_points.back()))
            m_points.push_back(point);
    m_isRing = m_points.size() > 2 && m_points.front().isEqualTo(m_points.back());
    if (m_isRing)
        m_points.pop_back();
}

ZrGePoint2d ZrFitCurve::at(std::size_t i) const
{
    // The index may run past the end: in a ring of 5 points, 5 is the first one again.
    const ZrGePoint3d& point = m_points[i % m_points.size()];
    return {point.x, point.y};
}

// The direction in which the curve comes from there.
ZrGeVector2d ZrFitCurve::across(std::size_t i) const
{
    // Adding the size less one steps back without taking an unsigned index below zero.
    const std::size_t before = i + m_points.size() - 1;
    const ZrGeVector2d way = at(before) - at(i + 1);
    // If both neighbours coincide, the line turns straight back, and a direction square to the
    // last step is used instead.
    return (way.isZeroLength() ? (at(i) - at(before)).perpVector() : way).normal();
}

// The way turns by more than 80 degrees. A ring has none where it closes.
bool ZrFitCurve::isCorner(std::size_t i) const
{
    const double steepest = std::cos(80 * M_PI / 180);
    const ZrGeVector2d in = at(i) - at(i + m_points.size() - 1), out = at(i + 1) - at(i);
    // Compares cosines without dividing. Straight on gives the full product of the lengths; a
    // right angle gives 0, which is below 0.17 times that product, so it is a corner.
    return in.dotProduct(out) < steepest * in.length() * out.length();
}

// Else `worst` is the point that lies farthest off.
bool ZrFitCurve::fits(const Span& span, std::size_t& worst) const
{
    std::vector<ZrGePoint2d> points;
    std::vector<double> places;
    for (std::size_t i = span.first; i <= span.last; ++i) {
        places.push_back(points.empty() ? 0 : places.back() + points.back().distanceTo(at(i)));
        points.push_back(at(i));
    }
    // Lengths along the line become shares of the whole: 0, 2, 8 turn into 0, 0.25, 1. The divisor
    // is the last element, which is itself changed last.
    for (double& place : places)
        place /= std::max(places.back(), 1e-300);
    constexpr int mostTries = 5;
    constexpr double worthTrying = 4; // times what is allowed
    for (int i = 0; i < mostTries; ++i) {
        const Cubic cubic = cubicThrough(points, places, span.start, span.end);
        double most = 0;
        // The ends lie on the curve anyway. With >= a point is named even if all distances are 0,
        // so `worst` is an inner point and both parts get shorter.
        for (std::size_t k = 1; k + 1 < points.size(); ++k)
            if (const double off = pointOf(cubic, places[k]).distanceTo(points[k]); off >= most) {
                most = off;
                worst = span.first + k;
            }
        if (most < m_farthest)
            return true;
        // With a tolerance of 0.1 the limit is 0.01: from 0.04 on the stretch is divided at once,
        // and between the two better places are tried. With tolerance 0 this line is true at the
        // first try, so no point is lost.
        if (most >= worthTrying * m_farthest)
            return false;
        for (std::size_t k = 0; k < points.size(); ++k)
            places[k] = improved(cubic, points[k], places[k]);
    }
    return false;
}

void ZrFitCurve::split(const Span& whole)
{
    std::vector<Span> open{whole};
    while (!open.empty()) {
        const Span span = open.back();
        open.pop_back();
        std::size_t worst = span.first + 1;
        // Two neighbours have nothing between them, and fits() isn't asked.
        if (span.last - span.first < 2 || fits(span, worst))
            continue;
        m_isKept[worst] = true;
        // Both parts share this direction, one of them reversed, so the curve runs through the new
        // point without a kink.
        const ZrGeVector2d back = across(worst);
        open.push_back({span.first, worst, span.start, back});
        open.push_back({worst, span.last, -back, span.end});
    }
}

std::vector<ZrGePoint3d> ZrFitCurve::fitCurve()
{
    const std::size_t count = m_points.size();
    if (count < 3)
        return count == 0 ? m_points : std::vector{m_points.front(), m_points.back()};
    // In a ring, index `count` stands for the first point once more, which gives the last stretch
    // an end.
    const std::size_t last = m_isRing ? count : count - 1;
    m_isKept.assign(last + 1, false);
    // At a corner each side takes its direction from its own neighbour only, so that the corner
    // stays sharp.
    const auto leaving = [&](std::size_t i) { return (at(i + 1) - at(i)).normal(); };
    const auto comingFrom = [&](std::size_t i) { return (at(i + count - 1) - at(i)).normal(); };
    std::size_t from = 0;
    for (std::size_t i = 1; i <= last; ++i) {
        if (i < last && !isCorner(i))
            continue;
        // Where a ring closes, both ends take the same line from across(0), so the seam is smooth.
        const bool beginsAtSeam = m_isRing && from == 0, endsAtSeam = m_isRing && i == last;
        split({from, i, beginsAtSeam ? -across(0) : leaving(from), endsAtSeam ? across(0) : comingFrom(i)});
        m_isKept[from] = m_isKept[i] = true;
        from = i;
    }
    std::vector<ZrGePoint3d> result;
    // For a ring the last index gives the first point again, so the result is closed.
    for (std::size_t i = 0; i <= last; ++i)
        if (m_isKept[i])
            result.push_back(m_points[i % count]);
    return result;
}
