// What all kinds of curve answer alike, on their rational pieces.
#include "geometry/curves3d.h"
#include "geometry/src/quadrature.h"
#include "geometry/src/spans.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>

namespace
{

// Halving stops once so many points are there. The ends of the remaining pieces are still added,
// so a curve may get a few more.
constexpr int mostSamples = 65536;

double largestCoordinate(const ZrGePoint3d& p)
{
    return std::max({std::fabs(p.x), std::fabs(p.y), std::fabs(p.z)});
}

// Distance is the least found so far, and serves as a bound before any place is known.
struct Nearest {
    double distance = HUGE_VAL;
    double t = 0;
    ZrGePoint3d point;
};

// Works in two passes: the ends of the pieces give a bound, then only pieces whose box comes
// within it are searched. With an axis, distances are measured across it, which needs an axis of
// length 1.
Nearest nearest(const ZrGeCurve3d& curve, const ZrGePoint3d& p, const ZrGeVector3d* axis)
{
    const auto distance = [&](const ZrGePoint3d& point) {
        auto gap = point - p;
        if (axis)
            gap -= *axis * gap.dotProduct(*axis);
        return gap.length();
    };
    // The ends of the pieces are a first bound, which most pieces don't come near.
    const auto spans = curve.keptSpans();
    Nearest best;
    for (const auto& span : *spans)
        best.distance = std::min({best.distance, distance(span.at(0)), distance(span.at(1))});
    const double rounding = 1e-15 * (1 + largestCoordinate(p));
    // Makes room for the first real answer: a place just as near as the best end must still pass
    // the comparison below, or point and parameter would never be set.
    best.distance += 2 * rounding;
    best.t = HUGE_VAL;
    for (const auto& span : *spans) {
        auto box = span.polesBox();
        // Half the diagonal: no point of the box is farther from its middle. Looking along an
        // axis, the distance to the middle less this is thus a lower bound for the whole piece.
        const double reach = box.minPoint().distanceTo(box.maxPoint()) / 2;
        const bool isFarther =
            axis ? distance(box.minPoint() + (box.maxPoint() - box.minPoint()) / 2) - reach > best.distance
                 : !box.swell(best.distance).contains(p);
        if (isFarther)
            continue;
        for (const double place : zr::nearestPlaces(span, p, axis)) {
            const auto point = span.at(place);
            // Places equally near but for rounding are decided by the smaller parameter, so on a
            // closed curve the start wins over the end. Keeping the smaller distance stops the
            // bound from creeping up over many such ties.
            const double away = distance(point), t = curve.parameterOf(span, place);
            if (away < best.distance - rounding || (away <= best.distance + rounding && t < best.t))
                best = {std::min(away, best.distance), t, point};
        }
    }
    return best;
}

} // namespace

bool ZrGeCurve3d::isKindOf(ZrGe::EntityId family) const
{
    const auto own = type();
    const bool isLinear = own == ZrGe::kLine3d || own == ZrGe::kRay3d || own == ZrGe::kLineSeg3d;
    return own == family || family == ZrGe::kCurve3d || (family == ZrGe::kLinearEnt3d && isLinear);
}

// The caller owns the result, as with copy().
ZrGeCurve3d* ZrGeCurve3d::transformedCopy(const ZrGeMatrix3d& m) const
{
    auto* result = copy();
    result->transformBy(m);
    return result;
}

// Builds the pieces anew on each call, so callers keep the pointer for as long as they go over
// them.
std::shared_ptr<const std::vector<zr::Span>> ZrGeCurve3d::keptSpans() const
{
    return std::make_shared<const std::vector<zr::Span>>(spans());
}

ZrGeCurve3d* ZrGeCurve3d::extendedCopy() const
{
    return copy();
}

// Where the range has no bound, the point on that side stays as it was passed in.
void ZrGeCurve3d::getInterval(ZrGeInterval& range, ZrGePoint3d& start, ZrGePoint3d& end) const
{
    range = interval();
    hasStartPoint(start);
    hasEndPoint(end);
}

// Without a lower bound there is no start, and p is left alone.
bool ZrGeCurve3d::hasStartPoint(ZrGePoint3d& p) const
{
    const auto range = interval();
    if (!range.isBoundedBelow())
        return false;
    p = evalPoint(range.lowerBound());
    return true;
}

bool ZrGeCurve3d::hasEndPoint(ZrGePoint3d& p) const
{
    const auto range = interval();
    if (!range.isBoundedAbove())
        return false;
    p = evalPoint(range.upperBound());
    return true;
}

// The derivative of order i ends up at index i - 1; order 0 leaves the array empty.
ZrGePoint3d ZrGeCurve3d::evalPoint(double t, int order, ZrArray<ZrGeVector3d>& derivatives) const
{
    derivatives.clear();
    for (int i = 1; i <= order; ++i)
        derivatives.append(derivative(t, i));
    return evalPoint(t);
}

// The line is written only on success. It fails off the curve, and where the first derivative
// vanishes and gives no direction.
bool ZrGeCurve3d::tangent(const ZrGePoint3d& p, ZrGeLine3d& line, const ZrGeTol& tol) const
{
    double t = 0;
    if (!isOn(p, t, tol))
        return false;
    const auto along = derivative(t, 1);
    if (along.isZeroLength(tol))
        return false;
    line = ZrGeLine3d(evalPoint(t), along / along.length());
    return true;
}

ZrGePoint3d ZrGeCurve3d::closestPointTo(const ZrGePoint3d& p, double& t) const
{
    const auto best = nearest(*this, p, nullptr);
    t = best.t;
    return best.point;
}

ZrGePoint3d ZrGeCurve3d::closestPointTo(const ZrGePoint3d& p) const
{
    double t = 0;
    return closestPointTo(p, t);
}

// The point lies on the curve, not on a plane: it is the one nearest to p when both are seen along
// the direction, which is brought to length 1 for nearest().
ZrGePoint3d ZrGeCurve3d::projClosestPointTo(const ZrGePoint3d& p, const ZrGeVector3d& direction) const
{
    const auto axis = direction.normal(ZrGeTol());
    return nearest(*this, p, &axis).point;
}

bool ZrGeCurve3d::isOn(const ZrGePoint3d& p, double& t, const ZrGeTol& tol) const
{
    double place = 0;
    const auto point = closestPointTo(p, place);
    // Written as a negation so that a distance that is not a number counts as off the curve. The
    // parameter is handed out only after this test.
    if (!(point.distanceTo(p) <= tol.computed(largestCoordinate(p))))
        return false;
    t = place;
    return true;
}

bool ZrGeCurve3d::isOn(const ZrGePoint3d& p, const ZrGeTol& tol) const
{
    double t = 0;
    return isOn(p, t, tol);
}

// Doesn't ask whether p is on the curve: elsewhere it gives the parameter of the nearest point.
double ZrGeCurve3d::paramOf(const ZrGePoint3d& p) const
{
    double t = 0;
    closestPointTo(p, t);
    return t;
}

// Measured on the pieces themselves: there a place says how fast the curve runs without looking for it.
// What rounding leaves open in the speed along a span that reaches far.
static double speedNoise(const zr::Span& span)
{
    // Relative to the distance from the origin: a span that reaches out to 1e6 gets a noise of
    // 4e-9, and the integral needn't chase digits below that.
    constexpr double digits = 4e-15;
    const ZrGeBoundBlock3d box = span.polesBox();
    return digits * std::max(box.minPoint().asVector().length(), box.maxPoint().asVector().length());
}

// Between two places; how exact short pieces have to be depends on the size of the whole curve.
static double lengthOf(const zr::Span& span, double start, double end, double whole)
{
    // Equal weights matter: with different ones the piece is straight too, but its speed changes
    // along it, and a share of the place would not be the same share of the length.
    if (span.poles.size() == 2 && span.poles[0].w == span.poles[1].w) // straight, at an even speed
        return span.at(0).distanceTo(span.at(1)) * (end - start);
    return zr::integrate([&](double s) { return span.derivative(s).length(); }, start, end, whole,
                         speedNoise(span));
}

// A cheap measure of the curve's size, never above its true length.
static double sumOfChords(const std::vector<zr::Span>& spans)
{
    double sum = 0;
    for (const auto& span : spans)
        sum += span.at(0).distanceTo(span.at(1));
    return sum;
}

// The order of the two parameters doesn't matter, and what lies outside the curve adds nothing.
double ZrGeCurve3d::length(double from, double to) const
{
    if (from > to)
        std::swap(from, to);
    const auto spans = keptSpans();
    const double whole = sumOfChords(*spans);
    double sum = 0;
    for (const auto& span : *spans) {
        const double low = std::max(from, span.from), high = std::min(to, span.to);
        // Whole pieces get exactly 0 and 1, free of the rounding of a division.
        if (low < high)
            sum += lengthOf(span, low <= span.from ? 0 : placeOf(span, low),
                            high >= span.to ? 1 : placeOf(span, high), whole);
    }
    return sum;
}

namespace
{
// Goes along a curve from one length to greater ones, and measures each piece once.
class LengthWalk
{
public:
    // The sum of chords reads the pieces, so these must be declared, and thereby initialised,
    // before it.
    LengthWalk(const ZrGeCurve3d& curve, double from)
        : m_curve(curve), m_spans(curve.keptSpans()), m_whole(sumOfChords(*m_spans)), m_from(from),
          m_last(curve.interval().upperBound())
    {
        enter();
    }

    // Lengths must not decrease from call to call, as the walk never turns back. With pieces of 3
    // and 5, a wanted 4 is found 1 into the second; 8 or more gives the end of the curve.
    double paramAt(double wanted)
    {
        // Less or equal also passes pieces without length, so paramWithin never divides by a zero
        // m_own.
        while (m_span < m_spans->size() && m_before + m_own <= wanted) {
            m_before += m_own;
            ++m_span;
            enter();
        }
        return m_span < m_spans->size() ? paramWithin(wanted - m_before) : m_last;
    }

private:
    void enter()
    {
        // Skips pieces that end before the walk begins or begin after the curve ends; m_span at
        // the size of the list means that the walk is over.
        while (m_span < m_spans->size() &&
               ((*m_spans)[m_span].to <= m_from || (*m_spans)[m_span].from >= m_last))
            ++m_span;
        if (m_span == m_spans->size())
            return;
        const zr::Span& span = (*m_spans)[m_span];
        // Only the piece that holds the beginning is entered part of the way in; later ones start
        // at 0.
        m_start = m_from <= span.from ? 0 : m_curve.placeOf(span, m_from);
        m_own = lengthOf(span, m_start, m_last >= span.to ? 1 : m_curve.placeOf(span, m_last), m_whole);
    }

    // Newton's method on the length, held between two bounds that close in. The first guess
    // supposes an even speed.
    double paramWithin(double wanted) const
    {
        const zr::Span& span = (*m_spans)[m_span];
        double low = m_start, high = 1, place = m_start + (1 - m_start) * wanted / m_own;
        for (int i = 0; i < 100; ++i) {
            // Measured from the entry each time, so errors of earlier steps don't add up.
            const double over = lengthOf(span, m_start, place, m_whole) - wanted;
            if (std::fabs(over) <= 1e-13 * (1 + wanted))
                break;
            (over > 0 ? high : low) = place;
            // Where the speed is zero the step becomes infinite and falls outside the bounds;
            // halving takes over then, and also whenever Newton overshoots.
            const double next = place - over / span.derivative(place).length();
            place = next > low && next < high ? next : (low + high) / 2;
        }
        return m_curve.parameterOf(span, place);
    }

    const ZrGeCurve3d& m_curve;
    const std::shared_ptr<const std::vector<zr::Span>> m_spans;
    const double m_whole, m_from, m_last;
    std::size_t m_span = 0;
    double m_start = 0;  // where the way enters the span
    double m_own = 0;    // what it goes in it
    double m_before = 0; // up to there
};
} // namespace

double ZrGeCurve3d::paramAtLength(double from, double wanted, bool forward) const
{
    if (forward)
        return LengthWalk(*this, from).paramAt(wanted);
    // Backwards is turned into forwards from the start: if from lies 10 along the curve and 3 are
    // wanted, the place 7 from the start is sought. Going back beyond the start gives the start.
    const double start = interval().lowerBound(), before = length(start, from) - wanted;
    return before > 0 ? LengthWalk(*this, start).paramAt(before) : start;
}

// Lengths count from the start of the curve. They must ascend for the common walk, which measures
// each piece once for all of them.
std::vector<double> ZrGeCurve3d::paramsAtLengths(const std::vector<double>& lengths) const
{
    const double start = interval().lowerBound();
    std::vector<double> params;
    if (isKindOf(ZrGe::kLinearEnt3d) || type() == ZrGe::kCircArc3d) { // which needn't measure
        for (const double length : lengths)
            params.push_back(paramAtLength(start, length));
        return params;
    }
    LengthWalk walk(*this, start);
    for (const double length : lengths)
        params.push_back(walk.paramAt(length));
    return params;
}

// Relative to a point: far from the origin rounding would be looked at, and not the curve.
static zr::Span seenFrom(const ZrGePoint3d& point, zr::Span span)
{
    // Coordinates of poles are already multiplied by their weight, so the shift must be too: x =
    // 10 with weight 2 stands at 5, and moving by 3 gives 4, which stands at 2.
    for (zr::Span::Pole& pole : span.poles) {
        pole.x -= point.x * pole.w;
        pole.y -= point.y * pole.w;
        pole.z -= point.z * pole.w;
    }
    return span;
}

// Between two places of a span and the plane's origin.
static double areaOf(const zr::Span& span, const ZrGePlane& plane, double from, double to)
{
    // A straight piece spans a triangle with the origin, half the cross product of its ends.
    // Weights only shift places along the line, so they needn't be equal here.
    if (span.poles.size() == 2)
        return span.at(from).convert2d(plane).asVector().crossProduct(
                   span.at(to).convert2d(plane).asVector()) /
               2;
    const ZrGeBoundBlock3d box = span.polesBox(); // large terms may cancel out
    // No point of the span is farther from the origin than this; its square is the size of the
    // terms and sets how exact the integral has to be.
    const double reach = ZrGePoint3d().distanceTo(box.minPoint()) + box.minPoint().distanceTo(box.maxPoint());
    // Half of position times velocity, the area swept by the ray from the origin.
    return zr::integrate(
        [&](double s) {
            return span.at(s).convert2d(plane).asVector().crossProduct(span.derivative(s).convert2d(plane)) /
                   2;
        },
        from, to, reach * reach);
}

// Between an arc of the unit circle and its chord. Of small turns angle and sine would cancel out.
static double segmentOf(double turn)
{
    // Below a turn of 0.1 the series is used: there the sine agrees with the turn in its leading
    // digits, and their difference would keep only the few that are left. Both forms keep the sign
    // of the turn.
    const double square = turn * turn;
    return square < 0.01 ? turn * square / 12 * (1 - square / 20 * (1 - square / 42 * (1 - square / 72)))
                         : (turn - std::sin(turn)) / 2;
}

// The area between the curve and the chord from its one place to the other, with a sign: positive
// where it runs counterclockwise seen against the plane's normal. Outlines add the polygon of
// their corners themselves.
double ZrGeCurve3d::area(double from, double to, const ZrGePlane& plane) const
{
    // Hatches have thousands of round islands, and compare them all the time.
    if (type() == ZrGe::kCircArc3d) {
        const auto& arc = static_cast<const ZrGeCircArc3d&>(*this);
        // A half turn at radius 2 gives 4 * pi / 2, about 6.28; a full turn gives the whole disc.
        // Opposite normals turn the sign, slanted ones shrink the area as the projection does.
        return arc.radius() * arc.radius() * segmentOf(to - from) * arc.normal().dotProduct(plane.normal());
    }
    if (type() == ZrGe::kEllipArc3d) {
        const auto& arc = static_cast<const ZrGeEllipArc3d&>(*this);
        // An ellipse is a stretched circle, so the product of both radii takes the place of the
        // square.
        return arc.majorRadius() * arc.minorRadius() * segmentOf(to - from) *
               arc.normal().dotProduct(plane.normal());
    }
    const ZrGePoint3d start = evalPoint(from); // from here the chord adds nothing
    // Passes through the origin, not the given plane's own: the spans are moved so that the start
    // of the curve lies there.
    const ZrGePlane own(ZrGePoint3d(), plane.xAxis(), plane.yAxis());
    const auto spans = keptSpans();
    const auto isBefore = [=](const zr::Span& span) { return span.to <= from; };
    double sum = 0;
    // Pieces ascend in their parameter, so the first that matters is found by halving, and the
    // loop ends at the first beyond.
    for (auto span = std::ranges::partition_point(*spans, isBefore); span != spans->end() && span->from < to;
         ++span)
        sum += areaOf(seenFrom(start, *span), own, from <= span->from ? 0 : placeOf(*span, from),
                      to >= span->to ? 1 : placeOf(*span, to));
    return sum;
}

// Rounding alone parts the ends of a large circle.
static bool goesAllRound(const ZrGeCurve3d& curve)
{
    // A turn may fall short of the full one by a few units in the last place and still count.
    constexpr double fullTurn = 2 * std::numbers::pi, rounding = 8 * 0x1p-52 * fullTurn;
    return (curve.type() == ZrGe::kCircArc3d || curve.type() == ZrGe::kEllipArc3d) &&
           curve.interval().length() >= fullTurn - rounding;
}

bool ZrGeCurve3d::isClosed(const ZrGeTol& tol) const
{
    if (goesAllRound(*this))
        return true;
    ZrGePoint3d start, end;
    // A line segment shorter than the tolerance has equal ends too, but encloses nothing and isn't
    // closed. Curves without bounds have no ends to compare.
    return hasStartPoint(start) && hasEndPoint(end) && start.isEqualTo(end, tol) &&
           !isKindOf(ZrGe::kLinearEnt3d);
}

// Looks at the poles, not at the curve: if they all lie on a line, so does the curve. The line
// runs from the start to the farthest pole, which gives the steadiest direction, and is written
// only on success.
bool ZrGeCurve3d::isLinear(ZrGeLine3d& line, const ZrGeTol& tol) const
{
    const auto pieces = spans();
    const auto start = pieces.front().at(0);
    ZrGePoint3d farthest = start;
    std::vector<ZrGePoint3d> all;
    for (const auto& span : pieces)
        for (const auto& pole : span.poles) {
            all.emplace_back(pole.x / pole.w, pole.y / pole.w, pole.z / pole.w);
            if (all.back().distanceTo(start) > farthest.distanceTo(start))
                farthest = all.back();
        }
    const ZrGeLine3d through(start, farthest);
    // All poles in one place give no direction, so a curve shrunk to a point isn't linear.
    if (!(farthest.distanceTo(start) > tol.equalPoint()))
        return false;
    for (const auto& p : all)
        if (!through.isOn(p, tol))
            return false;
    line = through;
    return true;
}

bool ZrGeCurve3d::isPlanar(ZrGePlane& plane, const ZrGeTol& tol) const
{
    ZrGeLine3d line;
    // A straight curve lies in many planes; the line chooses one.
    if (isLinear(line, tol))
        return line.isPlanar(plane, tol);
    std::vector<ZrGePoint3d> all;
    for (const auto& span : spans())
        for (const auto& pole : span.poles)
            all.emplace_back(pole.x / pole.w, pole.y / pole.w, pole.z / pole.w);
    // The largest triangle with the first point gives the steadiest normal.
    ZrGePoint3d farthest = all[0];
    for (const auto& p : all)
        if (p.distanceTo(all[0]) > farthest.distanceTo(all[0]))
            farthest = p;
    ZrGeVector3d normal;
    for (const auto& p : all) {
        // Its length is twice the area of the triangle, so the longest product belongs to the
        // largest one.
        const auto product = (farthest - all[0]).crossProduct(p - all[0]);
        if (product.length() > normal.length())
            normal = product;
    }
    const ZrGePlane through(all[0], normal / normal.length());
    for (const auto& p : all)
        if (!through.isOn(p, tol))
            return false;
    plane = through;
    return true;
}

bool ZrGeCurve3d::isCoplanarWith(const ZrGeCurve3d& curve, ZrGePlane& plane, const ZrGeTol& tol) const
{
    ZrGePlane own, other;
    ZrGeLine3d line, otherLine;
    const bool isStraight = isLinear(line, tol), otherIsStraight = curve.isLinear(otherLine, tol);
    if (isStraight && otherIsStraight) {
        // Two straight curves: their directions span the plane if they cross. Parallel ones leave
        // no normal, so the way from one line to the other replaces a direction; if that fails
        // too, they lie on one line.
        auto normal = line.direction().crossProduct(otherLine.direction());
        if (normal.length() <= tol.equalVector())
            normal = line.direction().crossProduct(otherLine.pointOnLine() - line.pointOnLine());
        if (normal.length() <= tol.equalVector())
            return line.isPlanar(plane, tol);
        own = ZrGePlane(line.pointOnLine(), normal / normal.length());
        // The normal is square to both directions, so one point of the other line decides for all
        // of it.
        if (!own.isOn(otherLine.pointOnLine(), tol))
            return false;
        plane = own;
        return true;
    }
    // The plane has to come from a curve that isn't straight, since a straight one would choose
    // one of its many planes and the other curve might miss it.
    const auto& flat = isStraight ? curve : *this;
    const auto& rest = isStraight ? *this : curve;
    if (!flat.isPlanar(own, tol))
        return false;
    for (const auto& span : rest.spans())
        for (const auto& pole : span.poles)
            if (!own.isOn({pole.x / pole.w, pole.y / pole.w, pole.z / pole.w}, tol))
                return false;
    plane = own;
    return true;
}

ZrGeBoundBlock3d ZrGeCurve3d::orthoBoundBlock() const
{
    ZrGeBoundBlock3d box;
    const auto pieces = keptSpans();
    for (const auto& span : *pieces)
        box.extend(span.box());
    return box;
}

ZrGeBoundBlock3d ZrGeCurve3d::orthoBoundBlock(const ZrGeInterval& interval) const
{
    // Works on a trimmed copy, so this curve keeps its interval. If the interval is refused, the
    // box is the default one.
    const std::unique_ptr<ZrGeCurve3d> part(copy());
    return part->setInterval(interval) ? part->orthoBoundBlock() : ZrGeBoundBlock3d();
}

namespace
{

// Which arcs of a circle lie near enough to their chords: all of it bends alike. Nearly all are told by
// limits on both sides, as cosines would take half of the time of drawings with thousands of circles.
class ArcsByAngle
{
public:
    ArcsByAngle(const ZrGeCurve3d& curve, double tolerance)
        : m_isCircle(curve.type() == ZrGe::kCircArc3d), m_tolerance(tolerance)
    {
        if (!m_isCircle)
            return;
        m_radius = static_cast<const ZrGeCircArc3d&>(curve).radius();
        constexpr double finest = 1e-12, apart = 0.01; // rounding says nothing there
        const double share = tolerance / m_radius;
        // Outside this range the limits keep their defaults, 0 and infinity, and areFlat settles
        // every angle by the cosine.
        if (!(share > finest && share < 1))
            return;
        // The angle at which the arc's height over its chord, radius * (1 - cos(angle / 2)),
        // equals the tolerance. Radius 100 and tolerance 0.01 give about 0.0283, so halving a full
        // circle stops at 256 parts of 0.0245.
        const double limit = 2 * std::acos(1 - share);
        m_surelyFlat = (1 - apart) * limit;
        m_surelyBent = (1 + apart) * limit;
    }

    bool areFlat(double angle) const // never of other curves
    {
        if (!m_isCircle || angle > m_surelyBent)
            return false;
        // The cosine is needed only within one percent of the limit.
        return angle < m_surelyFlat || m_radius * (1 - std::cos(angle / 2)) <= m_tolerance;
    }

private:
    bool m_isCircle;
    double m_tolerance, m_radius = 0, m_surelyFlat = 0, m_surelyBent = HUGE_VAL;
};

struct Sampler {
    const ZrGeCurve3d& curve;
    const double tolerance;
    ZrArray<ZrGePoint3d>& points;
    ZrArray<double>& params;
    const ArcsByAngle arcs{curve, tolerance};
    // Must be set before between() is called: at() reads NURBS points straight from it.
    const zr::Span* span = nullptr; // that is being cut

    void add(double t, const ZrGePoint3d& p)
    {
        points.append(p);
        params.append(t);
    }

    ZrGePoint3d at(double t) const
    {
        if (curve.type() == ZrGe::kNurbCurve3d) // it would look for the span each time
            return span->at((t - span->from) / (span->to - span->from));
        return curve.evalPoint(t);
    }

    // Measured to the segment, not to the endless line, so a curve that runs out beyond its
    // chord's ends isn't taken for flat.
    static double height(const ZrGePoint3d& from, const ZrGePoint3d& to, const ZrGePoint3d& p)
    {
        return ZrGeLineSeg3d(from, to).closestPointTo(p).distanceTo(p);
    }

    // Of the curve over its chord, where its parameter is an angle. The chord runs as the curve does at its
    // middle.
    static double heightOf(const ZrGeEllipArc3d& ellipse, const ZrGePoint3d& middle, double angle)
    {
        const double a = ellipse.majorRadius(), b = ellipse.minorRadius();
        const ZrGeVector3d out = middle - ellipse.center();
        // The speed of the ellipse at the middle, from the sine and cosine that the point itself
        // yields. With equal radii it is the radius, and the result becomes the height of a
        // circular arc.
        const double along = std::hypot(a * out.dotProduct(ellipse.minorAxis()) / b,
                                        b * out.dotProduct(ellipse.majorAxis()) / a);
        return (1 - std::cos(angle / 2)) * a * b / along;
    }

    bool isFlat(double from, const ZrGePoint3d& start, double to, const ZrGePoint3d& end,
                const ZrGePoint3d& middle) const
    {
        // Circles were already judged by their angle in between(), so here they can only be too
        // bent.
        if (curve.type() == ZrGe::kCircArc3d)
            return false;
        if (curve.type() == ZrGe::kEllipArc3d)
            return heightOf(static_cast<const ZrGeEllipArc3d&>(curve), middle, to - from) <= tolerance;
        // Two more places inside are looked at: an S has its middle on the chord.
        return height(start, end, middle) <= tolerance &&
               height(start, end, at(from + (to - from) * 0.23)) <= tolerance &&
               height(start, end, at(from + (to - from) * 0.77)) <= tolerance;
    }

    // Adds only points strictly inside, since the caller adds the ends. Left half, middle, right
    // half: this order keeps the parameters ascending.
    void between(double from, const ZrGePoint3d& start, double to, const ZrGePoint3d& end, int depth)
    {
        if (arcs.areFlat(to - from))
            return;
        const double middle = (from + to) / 2;
        const ZrGePoint3d p = at(middle);
        // The depth ends the halving where a tolerance can't be reached, as at a jump or below
        // rounding.
        if (isFlat(from, start, to, end, p) || depth >= 24 ||
            static_cast<int>(points.length()) >= mostSamples)
            return;
        between(from, start, middle, p, depth + 1);
        add(middle, p);
        between(middle, p, to, end, depth + 1);
    }
};

} // namespace

void ZrGeCurve3d::getSamplePoints(double from, double to, double tolerance, ZrArray<ZrGePoint3d>& points,
                                  ZrArray<double>& params) const
{
    points.clear();
    params.clear();
    // A tolerance of zero would never be met, so it is raised to a least value.
    Sampler sampler{*this, std::max(tolerance, 1e-12), points, params};
    auto last = evalPoint(from);
    sampler.add(from, last);
    double t = from;
    const auto pieces = keptSpans();
    for (const auto& span : *pieces) {
        const double end = std::min(span.to, to);
        // Leaves out pieces before the beginning and, once t has reached the end, those after it;
        // no point is added twice.
        if (end <= t)
            continue;
        const auto p = evalPoint(end);
        sampler.span = &span;
        // Straight pieces need only their ends.
        if (span.degree() > 1)
            sampler.between(t, last, end, p, 0);
        sampler.add(end, p);
        last = p;
        t = end;
    }
}

void ZrGeCurve3d::getSamplePoints(int count, ZrArray<ZrGePoint3d>& points) const
{
    points.clear();
    const auto range = interval();
    // On a closed curve the last point would repeat the first: 4 points on a circle stand at 0,
    // 1/4, 1/2 and 3/4. On an open one they include both ends: 0, 1/3, 2/3 and 1. The maximum
    // keeps a count of 1 from dividing by zero.
    const int steps = isClosed() ? count : std::max(count - 1, 1);
    for (int i = 0; i < count; ++i)
        points.append(evalPoint(range.lowerBound() + range.length() * i / steps));
}

ZrGeCurve3d* ZrGeCurve3d::project(const ZrGePlane& plane, const ZrGeVector3d& direction) const
{
    // A direction that runs along the plane never reaches it, and one of length zero fails here as
    // well. Callers must be ready for null; otherwise the copy is theirs.
    if (std::fabs(direction.dotProduct(plane.normal())) <= 1e-12 * direction.length())
        return nullptr;
    return transformedCopy(ZrGeMatrix3d::projection(plane, direction));
}

// From the curve's parameter to 0 to 1 within the span; the span must not be empty in its
// parameter. parameterOf() is the way back: in a span from 2 to 6, parameter 3 is place 0.25.
double ZrGeCurve3d::placeOf(const zr::Span& span, double t) const
{
    return (t - span.from) / (span.to - span.from);
}

double ZrGeCurve3d::parameterOf(const zr::Span& span, double place) const
{
    return span.from + (span.to - span.from) * place;
}
