/*
 * Translates constraints into equations for a solver: each has a function that measures an error
 * and the places of the numbers that this function reads. The order of places is a contract
 * between the helpers that build them, such as line and circle, and the error functions, which
 * rely on fixed offsets. equationsOf first decides whether each side means a point, a line or a
 * circle, and then picks the function; a pairing that makes no sense gives an empty list.
 * measuredPoints goes the other way and recognises an equation by its error function.
 */
#include "database/assoc/rules.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/points.h"

namespace zr
{

namespace
{

// How far things are from where they should be; where a value is given, by how much the measured one is
// larger. Numbers come as the elements have them: points with x and y, circles as centre and radius.

ZrGePoint2d pointAt(const double* values)
{
    return {values[0], values[1]};
}
ZrGeVector2d wayOf(const double* line)
{
    return pointAt(line + 2) - pointAt(line);
}
double lengthOf(ZrGeVector2d way)
{
    // Keeps the divisions below from dividing by 0 when a line has shrunk to a point.
    constexpr double shortest = 1e-12;
    return std::max(way.length(), shortest);
}

double difference(const double* v, double)
{
    return v[0] - v[1];
}
double differenceFrom(const double* v, double given)
{
    return v[0] - given;
}
double radiusDifference(const double* circle, double given)
{
    // Only the radius counts, but the centre is among the places too, because measuredPoints needs
    // it.
    return circle[2] - given;
}
double distance(const double* points, double given)
{
    return wayOf(points).length() - given;
}
double lengthDifference(const double* lines, double)
{
    return wayOf(lines).length() - wayOf(lines + 4).length();
}
double crossing(const double* lines, double)
{
    const ZrGeVector2d a = wayOf(lines), b = wayOf(lines + 4);
    // The cross product divided by the longer length is the shorter length times the sine, so this
    // error is a length like most others here. Lines of 10 and 2 at a right angle give 20 / 10 =
    // 2, parallel ones 0.
    return a.crossProduct(b) / std::max(lengthOf(a), lengthOf(b));
}
double uprightness(const double* lines, double)
{
    const ZrGeVector2d a = wayOf(lines), b = wayOf(lines + 4);
    // The same with the cosine: 0 at a right angle.
    return a.dotProduct(b) / std::max(lengthOf(a), lengthOf(b));
}
// In radians. Lines have no direction: 60 degrees are 120 on the other side.
double angle(const double* lines, double given)
{
    const ZrGeVector2d a = wayOf(lines), b = wayOf(lines + 4);
    // Between 0 and pi, whichever way the lines turn. With 60 degrees given and 120 measured,
    // `one` is 60 and `other` is 180 - 120 - 60 = 0, so it counts as true.
    const double between = std::abs(std::atan2(a.crossProduct(b), a.dotProduct(b)));
    const double one = between - given, other = std::numbers::pi - between - given;
    return std::abs(one) < std::abs(other) ? one : other;
}
double besideLine(const double* pointAndLine, double)
{
    const ZrGeVector2d way = wayOf(pointAndLine + 2);
    // Has a sign, which changes from one side of the line to the other, so the error passes
    // through 0 without a kink.
    return way.crossProduct(pointAt(pointAndLine) - pointAt(pointAndLine + 2)) / lengthOf(way);
}
double distanceFromLine(const double* pointAndLine, double given)
{
    // Either side will do, so the sign goes.
    return std::abs(besideLine(pointAndLine, 0)) - given;
}
double besideCircle(const double* pointAndCircle, double)
{
    // The point and the centre are the first four values, which distance takes as two points; the
    // radius after them is the distance wanted.
    return distance(pointAndCircle, pointAndCircle[4]);
}
double tangentLine(const double* circleAndLine, double)
{
    // The circle has its radius between its centre and the line. It is left out here, so that
    // centre and line stand as distanceFromLine reads them, and goes in as the given distance.
    const double centreAndLine[] = {circleAndLine[0], circleAndLine[1], circleAndLine[3],
                                    circleAndLine[4], circleAndLine[5], circleAndLine[6]};
    return distanceFromLine(centreAndLine, circleAndLine[2]);
}
double tangentCircles(const double* v, double)
{
    const double apart = (pointAt(v + 3) - pointAt(v)).length();
    // Circles can touch from outside or one within the other, and the nearer case is taken. Radii
    // 5 and 3 with centres 7 apart give -1 for outside and 5 for inside, so the result is -1.
    const double outside = apart - (v[2] + v[5]), inside = apart - std::abs(v[2] - v[5]);
    return std::abs(outside) < std::abs(inside) ? outside : inside;
}

using Places = std::vector<int>;

Places point(int at)
{
    // A y always stands right after its x.
    return {at, at + 1};
}
Places line(const FlatElement& element)
{
    return {element.start, element.start + 1, element.end, element.end + 1};
}
Places circle(const FlatElement& element)
{
    return {element.centre, element.centre + 1, element.radius};
}
Places operator+(Places first, const Places& second)
{
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

// The point that is meant. -1: a whole line or circle.
int pointOf(const FlatElement& element, ZrDbConstrainedGeometry::Place place)
{
    switch (place) {
    case ZrDbConstrainedGeometry::Start: return element.start;
    case ZrDbConstrainedGeometry::End: return element.end;
    case ZrDbConstrainedGeometry::Centre: return element.centre;
    case ZrDbConstrainedGeometry::Whole: break;
    }
    // For a whole element. A point object has a start but no end, so it still counts as a point; a
    // circle has neither and gives -1, as do lines and arcs, which have an end.
    return element.end < 0 ? element.start : -1;
}

// One side of a constraint. With a point chosen, even on a line or circle, it is that point and no
// longer a line or round, so just one of the three questions can be answered with yes.
struct Side {
    FlatElement element;
    int point;

    bool isLine() const { return point < 0 && element.isLine(); }
    bool isRound() const { return point < 0 && element.isRound(); }
    bool isPoint() const { return point >= 0; }
};

std::vector<Equation> same(int first, int second)
{
    return {{difference, {first, second}}, {difference, {first + 1, second + 1}}};
}

std::vector<Equation> coincidence(const Side& a, const Side& b)
{
    // Turned round so that the point comes first, as besideLine and besideCircle expect it.
    // Without a point on either side there is no equation.
    if (!a.isPoint())
        return b.isPoint() ? coincidence(b, a) : std::vector<Equation>();
    if (b.isPoint())
        return same(a.point, b.point);
    if (b.isLine())
        return {{besideLine, point(a.point) + line(b.element)}};
    return b.isRound() ? std::vector<Equation>{{besideCircle, point(a.point) + circle(b.element)}}
                       : std::vector<Equation>();
}

std::vector<Equation> distances(const Side& a, const Side& b, double value)
{
    if (a.isPoint() && b.isPoint())
        return {{distance, point(a.point) + point(b.point), value}};
    if (a.isPoint() && b.isLine())
        return {{distanceFromLine, point(a.point) + line(b.element), value}};
    if (a.isLine() && b.isPoint())
        return distances(b, a, value);
    if (!a.isLine())
        return {};
    // Between two lines it is the distance of the first one's start from the second; that they are
    // parallel isn't asked for here. Without a second line the value is the length of the first.
    return b.isLine() ? distances({a.element, a.element.start}, b, value)
                      : std::vector<Equation>{{distance, line(a.element), value}};
}

std::vector<Equation> tangency(const Side& a, const Side& b)
{
    // The circle goes first, as tangentLine reads it. A chosen point on either side gives no
    // equation.
    if (a.isLine() && b.isRound())
        return tangency(b, a);
    if (!a.isRound() || !(b.isLine() || b.isRound()))
        return {};
    if (b.isLine())
        return {{tangentLine, circle(a.element) + line(b.element)}};
    return {{tangentCircles, circle(a.element) + circle(b.element)}};
}

// Horizontal: their y is the same, which stands one place further.
std::vector<Equation> level(const Side& a, const Side& b, int further)
{
    // One line is enough: its own ends are made level. Otherwise it takes two points.
    if (a.isLine())
        return {{difference, {a.element.start + further, a.element.end + further}}};
    return a.isPoint() && b.isPoint()
               ? std::vector<Equation>{{difference, {a.point + further, b.point + further}}}
               : std::vector<Equation>();
}

} // namespace

std::vector<Equation> equationsOf(const ZrDbAssocConstraint& constraint, FlatElement first,
                                  FlatElement second, double value)
{
    using enum ZrDbAssocConstraint::Kind;
    const Side a{first, pointOf(first, constraint.first.place)},
        b{second, pointOf(second, constraint.second.place)};
    const auto ofLines = [&](Equation::Error error) {
        // Both have to be whole lines. The value goes along for each, though just the angle reads
        // it.
        return a.isLine() && b.isLine()
                   ? std::vector<Equation>{{error, line(a.element) + line(b.element), value}}
                   : std::vector<Equation>();
    };
    switch (constraint.kind) {
    case Coincident: return coincidence(a, b);
    case Parallel: return ofLines(crossing);
    case Perpendicular: return ofLines(uprightness);
    case Horizontal: return level(a, b, 1);
    case Vertical: return level(a, b, 0);
    case Tangent: return tangency(a, b);
    case Concentric:
        // Asks for centres whatever places were chosen.
        return first.centre >= 0 && second.centre >= 0 ? same(first.centre, second.centre)
                                                       : std::vector<Equation>();
    case Equal:
        return a.isRound() && b.isRound() ? std::vector<Equation>{{difference, {first.radius, second.radius}}}
                                          : ofLines(lengthDifference);
    case Fix: break; // where it is knows the group
    case Distance: return distances(a, b, value);
    case Angle: return ofLines(angle);
    case Radius:
        // Only the first element matters here.
        return first.radius >= 0 ? std::vector<Equation>{{radiusDifference, circle(first), value}}
                                 : std::vector<Equation>();
    }
    return {};
}

std::vector<Equation> equationsOfFix(const FlatElement& element, ZrDbConstrainedGeometry::Place place,
                                     const std::vector<double>& values)
{
    Places places;
    // One equation for each number: 2 for a point, 4 for a line, 3 for a circle, and 7 for an arc,
    // which has ends as well as a centre and radius. Each is held at its present value.
    if (const int only = pointOf(element, place); only >= 0)
        places = point(only);
    else
        places =
            (element.end >= 0 ? line(element) : Places()) + (element.isRound() ? circle(element) : Places());
    std::vector<Equation> equations;
    for (const int each : places)
        equations.push_back({differenceFrom, {each}, values[static_cast<std::size_t>(each)]});
    return equations;
}

std::vector<ZrGePoint2d> measuredPoints(const Equation& equation, const std::vector<double>& values)
{
    const auto at = [&](int place) { return pointAt(&values[static_cast<std::size_t>(place)]); };
    if (equation.error == radiusDifference) {
        const ZrGePoint2d centre = at(equation.places[0]);
        // The second point is on the circle, straight along x from the centre: centre (3,4) and
        // radius 2 give (5,4).
        return {centre, centre + ZrGeVector2d(values[static_cast<std::size_t>(equation.places[2])], 0)};
    }
    std::vector<ZrGePoint2d> points;
    // Steps over x and y together, so it suits equations whose places are points alone: two for a
    // distance, four for an angle.
    for (std::size_t i = 0; i < equation.places.size(); i += 2)
        points.push_back(at(equation.places[i]));
    if (equation.error == distanceFromLine) {
        const ZrGeVector2d way = points[2] - points[1], along = way / lengthOf(way);
        // The second point is the foot of the perpendicular, which may lie beyond the ends of the
        // line. For (3,4) and a line from (0,0) to (10,0) it is (3,0).
        points = {points[0], points[1] + along * along.dotProduct(points[0] - points[1])};
    }
    return points;
}

std::vector<Equation> equationsOfArc(const FlatElement& arc)
{
    // An arc has seven numbers but just five freedoms. These two equations tie its ends to the
    // circle, so that a change of one number takes the others along.
    return {{besideCircle, point(arc.start) + circle(arc)}, {besideCircle, point(arc.end) + circle(arc)}};
}

} // namespace zr
