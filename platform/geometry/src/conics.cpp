// Circles and ellipses, and the arcs of them.
#include "geometry/classic_vectors.h"
#include "geometry/curves3d.h"
#include "geometry/src/spans.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <tuple>

namespace
{

constexpr double pi = std::numbers::pi, fullTurn = 2 * pi;
// A sweep that rounding carries just beyond 2 pi still counts as a full turn instead of shrinking
// to almost nothing.
constexpr double fullTurnSlack = 1e-10;

// Angles in order, the end by a full turn at most ahead.
void order(double& start, double& end)
{
    const double sweep = end - start;
    // From 3 pi/2 to pi/2 the sweep is -pi, which becomes pi, so the end moves to 5 pi/2. A sweep
    // of 5 pi also comes down to pi.
    if (!(sweep > 0) || sweep > fullTurn + fullTurnSlack)
        end = start + fixangle(sweep);
    // Equal angles mean the whole circle, not an empty arc.
    if (end <= start)
        end = start + fullTurn;
}

// Into [start, start + 2 pi); on an arc an angle outside it becomes that of the nearer end.
double angleOnArc(double angle, double start, double end)
{
    const double along = fixangle(angle - start), sweep = end - start;
    if (along <= sweep)
        return start + along;
    // Compares how far the angle lies past the end with how far it falls short of the start. On an
    // arc from 0 to pi/2, pi gives the end and 3 pi/2 the start; halfway between them the start is
    // taken.
    return along - sweep < fullTurn - along ? end : start;
}

// Only shortens, apart from the slack: to lengthen an arc, take its extendedCopy first. A range of
// no length is accepted, and a refused one leaves both angles alone.
bool cutArc(const ZrGeInterval& wanted, double& start, double& end)
{
    const double slack = 1e-9;
    if (!wanted.isBounded() || !(wanted.length() >= 0) || wanted.lowerBound() < start - slack ||
        wanted.upperBound() > end + slack)
        return false;
    start = wanted.lowerBound();
    end = wanted.upperBound();
    return true;
}

// Pieces of a quarter turn at most; exact as rational parabolas of second degree.
std::vector<zr::Span> conicSpans(const ZrGePoint3d& centre, const ZrGeVector3d& u, const ZrGeVector3d& v,
                                 double start, double end, double shift)
{
    // The small deduction keeps a quarter turn with a rounding error from being split in two. A
    // full turn gives 4 pieces, a sweep of 2 gives 2, and a sweep of 0 still gives one.
    const int count = std::max(1, static_cast<int>(std::ceil((end - start) / (pi / 2) - 1e-9)));
    // The middle weight that makes the parabola an exact arc, about 0.7071 for a quarter turn. It
    // would reach 0 at a half turn, where the end tangents no longer meet; pieces of a quarter at
    // most stay well away from that.
    const double step = (end - start) / count, weight = std::cos(step / 2);
    std::vector<zr::Span> pieces;
    for (int i = 0; i < count; ++i) {
        const double from = start + i * step;
        const auto at = [&](double angle, double distance) {
            return centre + u * (std::cos(angle + shift) * distance) +
                   v * (std::sin(angle + shift) * distance);
        };
        // The middle pole is where the tangents at both ends meet, 1 / weight radii from the
        // centre. For the first quarter of the unit circle that is (1, 1).
        const auto p = at(from, 1), q = at(from + step / 2, 1 / weight), r = at(from + step, 1);
        // Poles are stored multiplied by their weight. The last piece ends at the given end
        // itself, so rounding in the steps leaves no gap there. The shift moves the points but not
        // the parameters noted in the pieces.
        pieces.push_back(
            {{{p.x, p.y, p.z, 1}, {q.x * weight, q.y * weight, q.z * weight, weight}, {r.x, r.y, r.z, 1}},
             from,
             i + 1 == count ? end : from + step});
    }
    return pieces;
}

// The angle that a place in such a piece stands for.
double conicParameter(const zr::Span& span, double s)
{
    const double half = (span.to - span.from) / 2;
    // Height and width of the point seen from the middle of the piece; the common divisor of the
    // rational curve cancels in atan2. Place 0 gives minus half, so span.from; 1/2 gives the
    // middle, and 1 gives span.to.
    return span.from + half +
           std::atan2((2 * s - 1) * std::sin(half), (1 - 2 * s * (1 - s)) * std::cos(half) + 2 * s * (1 - s));
}

// And back: seen from the middle, the tangent of half the angle grows in step with the place.
double conicPlace(const zr::Span& span, double t)
{
    const double half = (span.to - span.from) / 2, angle = t - span.from - half;
    // The ends come out as 0 and 1. In a piece from 0 to pi/2 the angle pi/6 lies at about 0.341,
    // not at a third, so a plain proportion wouldn't do.
    return (1 + std::tan(angle / 2) / std::tan(half / 2)) / 2;
}

} // namespace

// Circles

ZrGeCircArc3d::ZrGeCircArc3d(const ZrGePoint3d& centre, const ZrGeVector3d& normal, double radius)
    : ZrGeCircArc3d(centre, normal, normal.perpVector(), radius, 0, fullTurn)
{
}

// Normal and reference are brought to unit length but not squared up: the reference must already
// be perpendicular to the normal, or evalPoint doesn't run along a circle. Angles count from the
// reference, anticlockwise about the normal.
ZrGeCircArc3d::ZrGeCircArc3d(const ZrGePoint3d& centre, const ZrGeVector3d& normal,
                             const ZrGeVector3d& reference, double radius, double start, double end)
    : m_centre(centre), m_normal(normal.normal(ZrGeTol())), m_reference(reference.normal(ZrGeTol())),
      m_radius(radius), m_start(start), m_end(end)
{
    order(m_start, m_end);
}

ZrGeCircArc3d::ZrGeCircArc3d(const ZrGePoint3d& start, const ZrGePoint3d& middle, const ZrGePoint3d& end)
{
    set(start, middle, end);
}

// Finds the circle through three points and returns false, with the arc unchanged, if they lie on
// one line or coincide.
bool ZrGeCircArc3d::set(const ZrGePoint3d& start, const ZrGePoint3d& middle, const ZrGePoint3d& end)
{
    // Relative to the first point, so that small arcs far away keep their digits.
    const auto u = middle - start, v = end - start;
    const auto normal = u.crossProduct(v);
    const double squared = normal.lengthSqrd();
    // Relative to the lengths, so tiny arcs pass as well; the second test catches a square that
    // underflowed to 0, by which the centre is divided.
    if (!(std::sqrt(squared) > 1e-12 * u.length() * v.length()) || !(squared > 0))
        return false;
    // The circumcentre seen from the first point. For (0, 0), (1, 1), (2, 0) the normal is (0, 0,
    // -2), the sum (8, 0, 0) and the divisor 8, so the centre is at (1, 0).
    const auto toCentre =
        (normal.crossProduct(u) * v.lengthSqrd() + v.crossProduct(normal) * u.lengthSqrd()) / (2 * squared);
    // The reference points at the first point, which therefore has parameter 0. The axis comes
    // from u and v in this order, so the arc passes the middle point before it reaches the end.
    const auto reference = -toCentre / toCentre.length();
    const auto axis = normal / std::sqrt(squared);
    *this = ZrGeCircArc3d(start + toCentre, axis, reference, toCentre.length(), 0,
                          reference.angleTo(v - toCentre, axis));
    return true;
}

ZrGeCircArc3d& ZrGeCircArc3d::setCenter(const ZrGePoint3d& centre)
{
    m_centre = centre;
    return *this;
}

ZrGeCircArc3d& ZrGeCircArc3d::setRadius(double radius)
{
    m_radius = radius;
    return *this;
}

ZrGeCircArc3d& ZrGeCircArc3d::setAngles(double start, double end)
{
    m_start = start;
    m_end = end;
    order(m_start, m_end);
    return *this;
}

bool ZrGeCircArc3d::isInside(const ZrGePoint3d& p) const
{
    return p.distanceTo(m_centre) < m_radius;
}

// Along each axis it turns back at two angles.
ZrGeBoundBlock3d ZrGeCircArc3d::orthoBoundBlock() const
{
    // The ends alone miss the bulge between them, so the turning points that the arc covers are
    // added.
    ZrGeBoundBlock3d box(evalPoint(m_start), evalPoint(m_end));
    const ZrGeVector3d other = m_normal.crossProduct(m_reference);
    for (int axis = 0; axis < 3; ++axis)
        for (const double side : {0.0, pi}) {
            // Along one axis the coordinate is a mix of cosine and sine, largest at this angle and
            // smallest half a turn on.
            const double turn = std::atan2(other[axis], m_reference[axis]) + side;
            const double rounds = std::ceil((m_start - turn) / fullTurn); // to the first one behind the start
            // From 3 pi/2 to 5 pi/2 with the reference along X, the turn at 0 is lifted to 2 pi
            // and counts, while the one at pi lands on 3 pi and doesn't.
            if (const double at = turn + rounds * fullTurn; at < m_end)
                box.extend(evalPoint(at));
        }
    return box;
}

ZrGePoint3d ZrGeCircArc3d::evalPoint(double t) const
{
    return m_centre +
           (m_reference * std::cos(t) + m_normal.crossProduct(m_reference) * std::sin(t)) * m_radius;
}

ZrGeVector3d ZrGeCircArc3d::derivative(double t, int order) const
{
    // Each derivative is a quarter turn ahead.
    const double angle = t + order * pi / 2;
    return (m_reference * std::cos(angle) + m_normal.crossProduct(m_reference) * std::sin(angle)) * m_radius;
}

// Right only if the image is still a circle, since one radius is scaled by the reference alone;
// transformedCopy covers the other cases.
ZrGeCurve3d& ZrGeCircArc3d::transformBy(const ZrGeMatrix3d& m)
{
    // Both directions are taken before the members they depend on change.
    const auto u = m * m_reference, v = m * m_normal.crossProduct(m_reference);
    m_centre = m * m_centre;
    m_radius *= u.length();
    m_reference = u / u.length();
    // Built from the two images rather than by transforming the normal: under a mirroring it then
    // flips, and each parameter still finds its own point.
    m_normal = u.crossProduct(v).normal(ZrGeTol());
    return *this;
}

ZrGeCurve3d* ZrGeCircArc3d::transformedCopy(const ZrGeMatrix3d& m) const
{
    const auto u = m * m_reference, v = m * m_normal.crossProduct(m_reference);
    // Round means that the images of two perpendicular radii are equally long and still
    // perpendicular. Otherwise an ellipse of equal radii takes over the same parameters and is
    // transformed instead. The caller owns the result.
    const bool staysRound =
        std::fabs(u.length() - v.length()) <= 1e-12 * u.length() && u.isPerpendicularTo(v);
    auto* result = staysRound ? copy() : static_cast<ZrGeCurve3d*>(new ZrGeEllipArc3d(*this));
    result->transformBy(m);
    return result;
}

ZrGeCurve3d& ZrGeCircArc3d::reverse()
{
    // About the opposite normal, the point that was at t is at -t. An arc over [0, pi/2] becomes
    // one over [-pi/2, 0] and starts where it used to end.
    m_normal.negate();
    std::tie(m_start, m_end) = std::pair(-m_end, -m_start);
    return *this;
}

ZrGeCurve3d* ZrGeCircArc3d::extendedCopy() const
{
    // Begins at the same angle, so parameters of the arc find the same points on the full circle.
    return new ZrGeCircArc3d(m_centre, m_normal, m_reference, m_radius, m_start, m_start + fullTurn);
}

bool ZrGeCircArc3d::setInterval(const ZrGeInterval& range)
{
    return cutArc(range, m_start, m_end);
}

ZrGePoint3d ZrGeCircArc3d::closestPointTo(const ZrGePoint3d& p, double& t) const
{
    const auto v = p - m_centre;
    // Measured along two directions in the plane, so the height of p above it drops out.
    const double x = v.dotProduct(m_reference), y = v.dotProduct(m_normal.crossProduct(m_reference));
    // From the centre all points are equally far, so the start is taken. Beyond the arc, the end
    // nearer in angle is also the nearer in distance.
    t = x == 0 && y == 0 ? m_start : angleOnArc(std::atan2(y, x), m_start, m_end);
    return evalPoint(t);
}

double ZrGeCircArc3d::length(double from, double to) const
{
    return std::fabs(to - from) * m_radius;
}

double ZrGeCircArc3d::paramAtLength(double from, double wanted, bool forward) const
{
    // With radius 0 no distance can be covered, so the parameter stays put. With radius 2, a
    // length of pi is a step of pi/2. Lengths beyond the arc stop at its ends.
    const double step = m_radius > 0 ? wanted / m_radius : 0;
    return std::clamp(forward ? from + step : from - step, m_start, m_end);
}

bool ZrGeCircArc3d::isPlanar(ZrGePlane& plane, const ZrGeTol&) const
{
    plane = ZrGePlane(m_centre, m_normal);
    return true;
}

ZrGeCurve3d* ZrGeCircArc3d::project(const ZrGePlane& plane, const ZrGeVector3d& direction) const
{
    // A circle projects to an ellipse in general; that version also returns a circle, a line
    // segment or null where the case calls for it.
    return ZrGeEllipArc3d(*this).project(plane, direction);
}

std::vector<zr::Span> ZrGeCircArc3d::spans() const
{
    return conicSpans(m_centre, m_reference * m_radius, m_normal.crossProduct(m_reference) * m_radius,
                      m_start, m_end, 0);
}

double ZrGeCircArc3d::parameterOf(const zr::Span& span, double place) const
{
    return conicParameter(span, place);
}

double ZrGeCircArc3d::placeOf(const zr::Span& span, double t) const
{
    return conicPlace(span, t);
}

// Ellipses

ZrGeEllipArc3d::ZrGeEllipArc3d(const ZrGeCircArc3d& arc)
    : m_centre(arc.center()), m_major(arc.refVec()), m_minor(arc.normal().crossProduct(arc.refVec())),
      m_majorRadius(arc.radius()), m_minorRadius(arc.radius()), m_start(arc.startAng()), m_end(arc.endAng())
{
}

ZrGeEllipArc3d::ZrGeEllipArc3d(const ZrGePoint3d& centre, const ZrGeVector3d& majorAxis,
                               const ZrGeVector3d& minorAxis, double majorRadius, double minorRadius,
                               double start, double end)
    : m_centre(centre), m_major(majorAxis.normal(ZrGeTol())), m_minor(minorAxis.normal(ZrGeTol())),
      m_majorRadius(majorRadius), m_minorRadius(minorRadius), m_start(start), m_end(end)
{
    order(m_start, m_end);
}

ZrGePoint3d ZrGeEllipArc3d::evalPoint(double t) const
{
    // The parameter isn't the angle from the major axis but differs from it by m_shift, which
    // transformBy adjusts.
    const double angle = t + m_shift;
    return m_centre + m_major * (m_majorRadius * std::cos(angle)) +
           m_minor * (m_minorRadius * std::sin(angle));
}

ZrGeVector3d ZrGeEllipArc3d::derivative(double t, int order) const
{
    // Each derivative runs a quarter turn ahead, as on the circle.
    const double angle = t + m_shift + order * pi / 2;
    return m_major * (m_majorRadius * std::cos(angle)) + m_minor * (m_minorRadius * std::sin(angle));
}

// The images of the axes lean; the true axes lie at one constant angle from them, which all parameters
// share. So whoever kept a parameter of the old curve finds the same point on the new one.
ZrGeCurve3d& ZrGeEllipArc3d::transformBy(const ZrGeMatrix3d& m)
{
    m_centre = m * m_centre;
    auto a = m * (m_major * m_majorRadius), b = m * (m_minor * m_minorRadius);
    const double dot = a.dotProduct(b);
    // Axes that stay perpendicular are merely scaled, so the shift doesn't change and the major
    // radius may end up the smaller one.
    if (std::fabs(dot) > 1e-12 * a.length() * b.length()) {
        // The turn that makes the two new axes perpendicular. For a = (1, 0) and b = (1, 1) it is
        // half of atan2(2, -1), about 58.3 degrees, and the radii become about 1.618 and 0.618;
        // their product stays 1, the area a and b span.
        const double turn = std::atan2(2 * dot, a.lengthSqrd() - b.lengthSqrd()) / 2;
        const auto major = a * std::cos(turn) + b * std::sin(turn);
        b = b * std::cos(turn) - a * std::sin(turn);
        a = major;
        // a cos t + b sin t equals the same sum over the new axes at t - turn, so this keeps each
        // point at its parameter.
        m_shift -= turn;
    }
    m_majorRadius = a.length();
    m_minorRadius = b.length();
    // Seen edge on one radius is nothing; its direction is then any that fits.
    if (m_majorRadius > 0)
        m_major = a / m_majorRadius;
    m_minor = m_minorRadius > 0 ? b / m_minorRadius : m_major.perpVector();
    return *this;
}

ZrGeCurve3d& ZrGeEllipArc3d::reverse()
{
    m_minor.negate();
    std::tie(m_start, m_end) = std::pair(-m_end, -m_start);
    // The angle from the axis is t + shift; for it to change sign as a whole, the shift must
    // change along with the parameters.
    m_shift = -m_shift;
    return *this;
}

ZrGeCurve3d* ZrGeEllipArc3d::extendedCopy() const
{
    auto* whole = new ZrGeEllipArc3d(*this);
    // Only the end moves, so start, shift and with them the old parameters keep their points.
    whole->m_end = m_start + fullTurn;
    return whole;
}

bool ZrGeEllipArc3d::setInterval(const ZrGeInterval& range)
{
    return cutArc(range, m_start, m_end);
}

bool ZrGeEllipArc3d::isPlanar(ZrGePlane& plane, const ZrGeTol&) const
{
    plane = ZrGePlane(m_centre, normal());
    return true;
}

ZrGeCurve3d* ZrGeEllipArc3d::project(const ZrGePlane& plane, const ZrGeVector3d& direction) const
{
    // A direction lying in the plane never leads onto it. A direction of zero length is turned
    // away here as well.
    if (std::fabs(direction.dotProduct(plane.normal())) <= 1e-12 * direction.length())
        return nullptr;
    auto image = *this;
    image.transformBy(ZrGeMatrix3d::projection(plane, direction));
    // Either radius may be the larger, as transformBy doesn't swap axes that stay perpendicular.
    const double larger = std::max(image.m_majorRadius, image.m_minorRadius);
    const double smaller = std::min(image.m_majorRadius, image.m_minorRadius);
    if (smaller <= 1e-12 * larger) { // edge on: the stretch that the arc covers
        const auto along =
            (image.m_majorRadius >= image.m_minorRadius ? image.m_major : image.m_minor) * larger;
        const ZrGeLine3d line(image.m_centre, along);
        double low = HUGE_VAL, high = -HUGE_VAL;
        for (const auto& span : image.spans()) {
            const auto box = span.box();
            for (const auto& corner : {box.minPoint(), box.maxPoint(), span.at(0), span.at(1)}) {
                const double place =
                    std::clamp((corner - image.m_centre).dotProduct(along) / along.lengthSqrd(), -1.0, 1.0);
                low = std::min(low, place);
                high = std::max(high, place);
            }
        }
        return new ZrGeLineSeg3d(line.evalPoint(low), line.evalPoint(high));
    }
    if (larger - smaller <= 1e-12 * larger)
        return new ZrGeCircArc3d(image.m_centre, image.normal(), image.m_major, larger, image.startAng(),
                                 image.endAng());
    return new ZrGeEllipArc3d(image);
}

// Collects candidate points on the ellipse's plane and lets add decide which count. p1 and p2 are
// written only as far as count goes, in order along the line.
bool ZrGeEllipArc3d::intersectWith(const ZrGeLinearEnt3d& line, int& count, ZrGePoint3d& p1, ZrGePoint3d& p2,
                                   const ZrGeTol& tol) const
{
    count = 0;
    std::vector<double> places;
    const auto add = [&](const ZrGePoint3d& p) {
        double onLine = 0;
        // The candidate may lie beyond the ends of a bounded line or on the part of the ellipse
        // that the arc leaves out.
        if (!line.isOn(p, onLine, tol) || !isOn(p, tol))
            return;
        // A line that touches the ellipse yields the same point twice; it is counted once.
        for (const double other : places)
            if (line.evalPoint(other).isEqualTo(p, tol))
                return;
        places.push_back(onLine);
    };
    const ZrGePlane plane(m_centre, normal());
    ZrGePoint3d meeting;
    // A line that crosses the plane has one point in common with it, so there is a single
    // candidate.
    if (!line.isParallelTo(plane, tol)) {
        if (line.intersectWith(plane, meeting, tol))
            add(meeting);
    } else {
        // In the system of the axes the ellipse is the unit circle.
        const auto scaled = [&](const ZrGeVector3d& v) {
            // Height above the plane is lost here; a line parallel to the plane but off it is
            // turned away later, when isOn tests its points.
            return ZrGeVector2d(v.dotProduct(m_major) / m_majorRadius, v.dotProduct(m_minor) / m_minorRadius);
        };
        const auto from = scaled(line.pointOnLine() - m_centre), along = scaled(line.givenDirection());
        const double squared = along.lengthSqrd(), foot = -from.dotProduct(along) / squared;
        // What is left of the squared radius 1 at the line's nearest point to the centre. Radii 2
        // and 1 and a line at height 0.6 along the major axis give 1 - 0.36 = 0.64; with a unit
        // direction, squared is 0.25 and half is 1.6, so the points lie 1.6 to either side.
        const double rest = 1 - (from + along * foot).lengthSqrd();
        // Slightly negative still counts as touching; it is raised to 0 before the root is taken.
        if (rest >= -1e-9) {
            const double half = std::sqrt(std::max(rest, 0.0) / squared);
            add(line.evalPoint(foot - half));
            add(line.evalPoint(foot + half));
        }
    }
    std::sort(places.begin(), places.end());
    count = static_cast<int>(places.size());
    if (count > 0)
        p1 = line.evalPoint(places[0]);
    if (count > 1)
        p2 = line.evalPoint(places[1]);
    return count > 0;
}

std::vector<zr::Span> ZrGeEllipArc3d::spans() const
{
    // The shift only places the poles. The spans carry plain parameters, so parameterOf and
    // placeOf work without it.
    return conicSpans(m_centre, m_major * m_majorRadius, m_minor * m_minorRadius, m_start, m_end, m_shift);
}

double ZrGeEllipArc3d::parameterOf(const zr::Span& span, double place) const
{
    return conicParameter(span, place);
}

double ZrGeEllipArc3d::placeOf(const zr::Span& span, double t) const
{
    return conicPlace(span, t);
}
