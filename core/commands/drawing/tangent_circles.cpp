/*
 * Finds circles in the user's drawing plane that touch, cross squarely or pass through given
 * things, and the end of an arc that has to meet such a thing. Each thing becomes a Touched, with
 * its place, its direction or radius and the user's pick. search turns each Touched into an
 * Equation for one choice of sides, solve intersects them, and nearestToPicks keeps the circle
 * whose contacts lie closest to the picks. The unknowns are the centre and the radius, read as a
 * point in space, so the answers come from intersecting planes with one quadratic surface. No
 * answer is an empty optional.
 */
#include "drawing/private/tangent_circles.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "database/local_points.h"
#include "geometry/curves3d.h"
#include "snapping/DizuDive.h"

namespace
{
constexpr double flat = 1e-6; // how far a curve may rise above the plane

ZrGePoint2d inPlane(const ZrGePoint3d& world)
{
    const ZrGePoint3d local = LocalPoint::fromWorld(world).numbers();
    return {local.x, local.y};
}

// With the centre at x, y and the radius r: this.x * x + this.y * y + this.r * r = rest; of a round one
// x² + y² − r² stands before that.
struct Equation {
    double x = 0, y = 0, r = 0, rest = 0;
    bool isRound = false;

    // The square terms of two round equations cancel, which leaves a plane; so the result is not
    // round. This only holds where both are round.
    Equation operator-(const Equation& other) const
    {
        return {x - other.x, y - other.y, r - other.r, rest - other.rest, false};
    }
    ZrGeVector3d factors() const { return {x, y, r}; }
};

// `side`: 1 or −1, on which side of the line or circle the new one lies. Places count from the origin.
Equation equationOf(const Touched& touched, int side, const ZrGePoint2d& origin)
{
    const ZrGeVector2d place = touched.place - origin;
    // The direction has length 1, so the left side of a line's equation is a true distance and may
    // be set equal to the radius.
    const ZrGeVector2d normal(-touched.direction.y, touched.direction.x);
    switch (touched.kind) {
    // The centre lies one radius from the line. For a line along X through the origin and side 1
    // this reads y − r = 0.
    case Touched::Line: return {normal.x, normal.y, -double(side), normal.x * place.x + normal.y * place.y};
    case Touched::CentreLine: return {normal.x, normal.y, 0, normal.x * place.x + normal.y * place.y};
    case Touched::CrossedCircle: // the radii that meet there have the way between the centres below them
        return {-2 * place.x, -2 * place.y, 0,
                touched.radius * touched.radius - place.x * place.x - place.y * place.y, true};
    default:
        // From (distance between centres)² = (r + side · radius)²: side 1 touches from outside, −1
        // has one circle inside the other. With a radius of 2 at (5, 0) and side 1 it is x² + y² −
        // r² − 10x − 4r = −21, which the circle about the origin with radius 3 fulfils: −9 − 12. A
        // Point comes here too, where a radius of 0 makes both sides equal.
        return {-2 * place.x, -2 * place.y, -2 * side * touched.radius,
                touched.radius * touched.radius - place.x * place.x - place.y * place.y, true};
    }
}

void addWithRadius(std::vector<PlaneCircle>& found, const ZrGeVector3d& solution, const ZrGePoint2d& origin)
{
    constexpr double leastRadius = 1e-12;
    // The equations also give radii of 0 or below, which are no circles, and a division by almost
    // nothing may overflow.
    if (std::isfinite(solution.z) && solution.z > leastRadius)
        found.push_back({origin + ZrGeVector2d(solution.x, solution.y), solution.z});
}

// Two planes meet in a line, and that meets the round one in two places; three planes meet in one.
void solve(const std::vector<Equation>& equations, const ZrGePoint2d& origin, std::vector<PlaneCircle>& found)
{
    // Needs three equations. The first round one stays as it is and the others are reduced by it,
    // so there are two planes beside a round one, or three planes without one.
    const Equation* round = nullptr;
    std::vector<Equation> planes;
    for (const Equation& each : equations) {
        if (!each.isRound)
            planes.push_back(each);
        else if (round)
            planes.push_back(each - *round);
        else
            round = &each;
    }
    const ZrGeVector3d a = planes[0].factors(), b = planes[1].factors(), way = a.crossProduct(b);
    constexpr double parallel = 1e-12;
    const double size = way.dotProduct(way);
    // The squared sine of the angle between the planes, without a division. An equation without
    // factors, as from the same point given twice, makes both sides 0 and is caught by the equals
    // sign.
    if (size <= parallel * parallel * a.dotProduct(a) * b.dotProduct(b))
        return;
    // The point of the common line that is nearest to the origin: it lies on both planes and
    // square to `way`.
    const ZrGeVector3d start =
        (b.crossProduct(way) * planes[0].rest + way.crossProduct(a) * planes[1].rest) / size;
    if (!round) {
        const double slope = planes[2].factors().dotProduct(way);
        if (slope != 0)
            addWithRadius(found,
                          start + way * ((planes[2].rest - planes[2].factors().dotProduct(start)) / slope),
                          origin);
        return;
    }
    // The quadratic part x² + y² − r² as a product of two vectors. The minus makes it 0 for some
    // directions that have a length, which is the case caught below.
    const auto product = [](const ZrGeVector3d& p, const ZrGeVector3d& q) {
        return p.x * q.x + p.y * q.y - p.z * q.z;
    };
    const ZrGeVector3d unit = way / std::sqrt(size);
    // start + unit · t put into the round equation gives square · t² + 2 · half · t + rest = 0.
    // Points (0, 0) and (6, 0) with radius 5 have start (3, 0, 5) and unit (0, 1, 0), so 1, 0 and
    // 9 − 25 = −16; t is 4 or −4 and the centres are (3, 4) and (3, −4).
    const double square = product(unit, unit),
                 half = product(start, unit) + round->factors().dotProduct(unit) / 2,
                 rest = product(start, start) + round->factors().dotProduct(start) - round->rest;
    constexpr double straight = 1e-9;
    // Without the square term one place is left, and the usual formula would divide by almost 0.
    if (std::abs(square) < straight) {
        if (half != 0)
            addWithRadius(found, start - unit * (rest / (2 * half)), origin);
        return;
    }
    const double touching = half * half - square * rest;
    constexpr double rounding = 1e-12;
    // Just below 0 is rounding where both solutions fall together, so it counts as 0 in the root.
    if (touching < -rounding * half * half)
        return;
    const double root = std::sqrt(std::max(touching, 0.0));
    for (const double sign : {1.0, -1.0})
        addWithRadius(found, start + unit * ((sign * root - half) / square), origin);
}

// At surveyed places parallels lean towards each other by a last digit: what touches both there is no circle
// that anybody means.
double farthestTouch(const std::vector<const Touched*>& touched)
{
    constexpr double most = 1e7;
    double apart = 0;
    for (const Touched* one : touched)
        for (const Touched* other : touched)
            apart = std::max(apart, one->pick.distanceTo(other->pick));
    // Picks 10 apart allow contacts up to 1e8 away. Picks in one place give no measure, so there
    // is no limit.
    return apart > 0 ? most * apart : std::numeric_limits<double>::infinity();
}

std::optional<PlaneCircle> nearestToPicks(const std::vector<PlaneCircle>& circles,
                                          const std::vector<const Touched*>& touched)
{
    const PlaneCircle* best = nullptr;
    const double farthest = farthestTouch(touched);
    double least = farthest * farthest;
    for (const PlaneCircle& circle : circles) {
        // With side −1 a circle fulfils its own equation, so a given circle that happens to touch
        // the others would come back as the answer.
        const bool isOneOfThem = std::ranges::any_of(touched, [&](const Touched* each) {
            return each->kind == Touched::Circle && circle.centre.distanceTo(each->place) < flat;
        });
        if (isOneOfThem)
            continue;
        double sum = 0;
        for (const Touched* each : touched) {
            const ZrGeVector2d way = each->placeOn(circle) - each->pick;
            sum += way.x * way.x + way.y * way.y;
        }
        // Equal sums keep the first, so the doubles from kinds that ignore the side do no harm. A
        // sum that is not a number never wins.
        if (sum < least) {
            least = sum;
            best = &circle;
        }
    }
    return best ? std::optional(*best) : std::nullopt;
}

// With each side of each curve. A further equation may fix the radius.
std::optional<PlaneCircle> search(const std::vector<const Touched*>& touched, const Equation* further)
{
    std::vector<PlaneCircle> found;
    const ZrGePoint2d origin = touched[0]->pick; // numbers stay small there
    const unsigned all = 1u << touched.size();
    // One bit for each curve, set for side −1: 5 is binary 101 and turns the first and the third.
    // Three curves need 8 rounds.
    for (unsigned sides = 0; sides < all; ++sides) {
        std::vector<Equation> equations;
        for (std::size_t i = 0; i < touched.size(); ++i)
            equations.push_back(equationOf(*touched[i], sides >> i & 1 ? -1 : 1, origin));
        // It is not moved to the origin, so it must not depend on x or y.
        if (further)
            equations.push_back(*further);
        solve(equations, origin, found);
    }
    return nearestToPicks(found, touched);
}
} // namespace

std::optional<Touched> Touched::by(const OpenEnd& end)
{
    Touched touched;
    touched.place = touched.pick = inPlane(end.pick);
    if (!end.curve)
        return touched;
    if (const auto* const round = dynamic_cast<const ZrGeCircArc3d*>(end.curve.get())) {
        if (!round->normal().isParallelTo(inWorld(localUp)))
            return {};
        touched.kind = end.snapMode == SnapMode::Perpendicular ? CrossedCircle : Circle;
        touched.place = inPlane(round->center());
        touched.radius = round->radius();
        return touched;
    }
    const auto* const straight = dynamic_cast<const ZrGeLinearEnt3d*>(end.curve.get());
    const ZrGeVector3d direction =
        straight ? LocalVector::fromWorld(straight->direction()).numbers() : ZrGeVector3d();
    // The rise is measured against the length: 1000 long may rise by 0.001. A null `straight`
    // gives a zero direction and ends here too, so it can be used below.
    if (direction.isZeroLength() || std::abs(direction.z) > flat * direction.length())
        return {};
    touched.kind = end.snapMode == SnapMode::Perpendicular ? CentreLine : Line;
    touched.place = inPlane(straight->pointOnLine());
    const double length = std::hypot(direction.x, direction.y);
    touched.direction = {direction.x / length, direction.y / length};
    return touched;
}

Touched Touched::through(const LocalPoint& point)
{
    Touched touched;
    touched.place = touched.pick = {point.x, point.y};
    return touched;
}

Touched Touched::leaving(const LocalPoint& point, double direction)
{
    Touched touched = through(point);
    touched.kind = CentreLine;
    // A quarter turn from the way the arc leaves, since its centre lies square to that. Leaving at
    // angle 0 gives (0, 1).
    touched.direction = {-std::sin(direction), std::cos(direction)};
    return touched;
}

ZrGePoint2d Touched::placeOn(const PlaneCircle& circle) const
{
    const ZrGeVector2d way = circle.centre - place;
    const double distance = std::hypot(way.x, way.y);
    // Of the two places where the circle crosses a line or another one the user means the nearer one.
    const auto crossing = [&](const ZrGePoint2d& middle, const ZrGeVector2d& half) {
        const ZrGePoint2d a = middle + half, b = middle - half;
        return a.distanceTo(pick) <= b.distanceTo(pick) ? a : b;
    };
    switch (kind) {
    case Point: return place;
    case Line: return place + direction * (way.x * direction.x + way.y * direction.y);
    // The circle's centre is on this line, so both crossings are one radius away from it.
    case CentreLine: return crossing(circle.centre, direction * circle.radius);
    case CrossedCircle: {
        const ZrGeVector2d across(-way.y, way.x);
        const double square = distance * distance;
        // For radii 3 and 4 the centres are 5 apart; the chord lies 9 / 5 = 1.8 from this centre
        // and reaches 12 / 5 = 2.4 to each side. `across` is as long as the distance, hence the
        // division by its square.
        return crossing(place + way * (radius * radius / square), across * (radius * circle.radius / square));
    }
    case Circle: break;
    }
    if (distance == 0)
        return place;
    const bool isLarger = radius >= circle.radius; // then they touch towards the new centre
    // Going out from the larger circle's centre is right for touching from inside and outside.
    // Radius 2 at the origin within radius 5 about (3, 0) touches at 3 − 5 = −2, not at 2.
    return isLarger ? place + way * (radius / distance) : circle.centre - way * (circle.radius / distance);
}

std::optional<PlaneCircle> circleTouching(const Touched& a, const Touched& b, const Touched& c)
{
    return search({&a, &b, &c}, nullptr);
}

std::optional<PlaneCircle> circleTouching(const Touched& a, const Touched& b, double radius)
{
    const Equation fixed{0, 0, 1, radius};
    return search({&a, &b}, &fixed);
}

static bool isStraightAhead(const Touched& leaving, const LocalPoint& end)
{
    constexpr double bent = 1e-6; // radians: less is rounding
    const ZrGeVector2d way(end.x - leaving.place.x, end.y - leaving.place.y), across = leaving.direction;
    // `across` is the start direction turned left by a quarter, so this is the length along the
    // start direction, and the sum below is the part aside.
    const double ahead = way.x * across.y - way.y * across.x;
    return leaving.kind == Touched::CentreLine && ahead > 0 &&
           std::abs(way.x * across.x + way.y * across.y) <= bent * ahead;
}

std::optional<LocalPoint> endOfArc(const Touched& a, const Touched& b, const OpenEnd& end)
{
    const LocalPoint picked = LocalPoint::fromWorld(end.pick);
    // The end of a straight line from the place of `a`, or the pick itself where placeFrom has
    // none.
    const LocalPoint byLine = LocalPoint::fromWorld(
        end.placeFrom(inWorld(LocalPoint(a.place.x, a.place.y, picked.z))).value_or(end.pick));
    const auto touched = Touched::by(end);
    if (!touched) // it is neither straight nor round
        return byLine;
    // Straight ahead the circle would need an endless radius, which the search can't give.
    if (end.snapMode == SnapMode::Perpendicular && isStraightAhead(b, byLine))
        return byLine; // the arc of a polyline may be straight
    const auto circle = circleTouching(a, b, *touched);
    if (!circle)
        return {};
    const ZrGePoint2d place = touched->placeOn(*circle);
    return LocalPoint(place.x, place.y, picked.z);
}

std::optional<LocalPoint> endOfArc(const Touched& a, const Touched& b, const LocalPoint& lastPoint)
{
    const OpenEnd end = OpenEnd::ofLastPoint(inWorld(lastPoint));
    return end.curve ? endOfArc(a, b, end) : lastPoint;
}
