/*
 * Finds the places where the curves of a net meet and notes them in each curve's list of places.
 * The search runs in two stages: boxes in a tree and cheap tests of apartness yield pairs of
 * neighbours, then each pair is met exactly. Straight pairs are solved directly, and others go
 * through arc formulas or the curve intersector, after which places inside shared stretches are
 * thinned out. Pairs are indices into the vector of curves, so that vector has to keep its order
 * between the stages. A caller may give up in either stage, and what was found until then stays.
 */
#include "geometry/src/net_meetings.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>

#include "geometry/intersect.h"

namespace zr
{

// The curve must not be null, as its box is read at once. Only a line segment counts as straight:
// its places are fractions from 0 to 1 of the way along, while places on other curves are their
// own parameters.
NetCurve::NetCurve(std::shared_ptr<const ZrGeCurve2d> given, std::size_t tag)
    : curve(std::move(given)), tag(tag)
{
    curve->boundBlock().getMinMaxPoints(min, max);
    if (dynamic_cast<const ZrGeLineSeg2d*>(curve.get())) {
        start = curve->startPoint();
        along = curve->endPoint() - start;
        isStraight = true;
    }
}

// On a straight curve places are fractions, so the difference is scaled by the length: with a way
// of (3, 4), from 0.2 to 0.6 is 0.4 * 5 = 2. Either order of the two places gives the same
// positive length.
double NetCurve::lengthBetween(double a, double b) const
{
    return isStraight ? std::fabs(b - a) * std::sqrt(along.lengthSqrd())
                      : curve->length(std::min(a, b), std::max(a, b));
}

namespace
{

double length(ZrGeVector2d v)
{
    return std::sqrt(v.lengthSqrd());
}

// How far the ends of a line lie beside another; both on one side, they can't meet.
struct Sides {
    // Signed distances from the endless line, positive on its left.
    double start, end, allowed;

    Sides(const NetCurve& line, const NetCurve& other, double allowed) : allowed(allowed)
    {
        const double size = length(line.along);
        const ZrGeVector2d way = size > 0 ? line.along / size : ZrGeVector2d();
        start = way.crossProduct(other.start - line.start);
        // The cross product is linear, so the far end needs only the share of the other's way
        // added. Beside a line along x, one from (0, 2) that runs (5, -3) has 2 at its start and
        // -1 at its end.
        end = start + way.crossProduct(other.along);
    }
    bool areApart() const
    {
        // Ends on opposite sides, or one within what is allowed, leave a meeting possible. This
        // rules out a pair, but doesn't prove that one meets.
        return (start > allowed && end > allowed) || (start < -allowed && end < -allowed);
    }
};

// Tests both ends of the other line against this one. What is added is the place on the line
// first, then 0 or 1 for the end of the other.
template <class Add>
void meetAtEnds(const NetCurve& line, const NetCurve& other, const Sides& sides, double allowed,
                const Add& add)
{
    for (const double end : {0.0, 1.0}) {
        // The distance from the endless line is known already and is never more than that from the
        // line itself, so most ends drop out here without a projection.
        if (std::fabs(end > 0 ? sides.end : sides.start) > allowed)
            continue;
        const ZrGeVector2d toEnd = other.start + other.along * end - line.start;
        const double size = line.along.lengthSqrd();
        // An end that lies past the line is measured from the line's nearer end, because of the
        // clamping. A line without length has the one place 0.
        const double place = size > 0 ? std::clamp(toEnd.dotProduct(line.along) / size, 0.0, 1.0) : 0;
        if (length(toEnd - line.along * place) <= allowed)
            add(place, end);
    }
}

// Looks for ends on the other line first, and for a true crossing only if there are none. Each
// line has to reach the other side of the other one, so both ways round are tested before anything
// is calculated.
void meetStraight(const NetCurve& a, const NetCurve& b, double allowed, std::vector<Meeting>& found)
{
    const Sides besideA(a, b, allowed), besideB(b, a, allowed);
    if (besideA.areApart() || besideB.areApart())
        return;
    const std::size_t before = found.size();
    meetAtEnds(a, b, besideA, allowed, [&](double onA, double onB) { found.push_back({onA, onB}); });
    // The roles are swapped here, and so are the names of the lambda's arguments: the place on a
    // still comes first in the meeting.
    meetAtEnds(b, a, besideB, allowed, [&](double onB, double onA) { found.push_back({onA, onB}); });
    // From there to where they cross they lie on each other: rounding chooses that place, and another one
    // with a third line there.
    if (found.size() > before)
        return;
    // Twice the area between both ways: it is the product of both lengths and the sine of the
    // angle, hence the comparison with the lengths below. Lines without length fail that strict
    // comparison, so nothing is divided by zero.
    const double turn = a.along.crossProduct(b.along);
    const ZrGeVector2d between = b.start - a.start;
    constexpr double least = 1e-12; // flatter ones lie in one line, or beside each other
    if (std::fabs(turn) > least * length(a.along) * length(b.along)) {
        // Crossing a.start + a.along * s = b.start + b.along * t with one way removes that
        // unknown. For a from (0, 0) along (4, 0) and b from (1, -1) along (0, 2), turn is 8, onA
        // is 2 / 8 = 0.25 and onB is 4 / 8 = 0.5.
        const double onA = between.crossProduct(b.along) / turn, onB = between.crossProduct(a.along) / turn;
        // Flat crossings have few digits: both have to be parted at the same place.
        const double besideA = (a.along * onA - between).dotProduct(b.along) / b.along.lengthSqrd();
        // Whether they cross is decided by onA and onB, but the place kept on b is the projection
        // of the point on a. It may come out a little beyond the ends, so it is clamped.
        if (onA >= 0 && onA <= 1 && onB >= 0 && onB <= 1)
            found.push_back({onA, std::clamp(besideA, 0.0, 1.0)});
    }
}

// Lines and arcs are what most drawings consist of: no search is needed for them.
template <class Add>
void meetArc(const NetCurve& line, const ZrGeCircArc2d& arc, double allowed, const Add& add)
{
    const double size = length(line.along);
    if (!(size > 0))
        return;
    // The line is measured in lengths from its start: foot is where the centre projects on it,
    // aside how far the centre lies from it.
    const ZrGeVector2d way = line.along / size, toCentre = arc.center() - line.start;
    const double aside = std::fabs(way.crossProduct(toCentre)), foot = way.dotProduct(toCentre);
    // The formulas below treat the arc as a full circle and the line as endless. So each candidate
    // has to lie within the line, and the nearest point of the arc has to be within what is
    // allowed, which drops those in the arc's gap. That search also gives the place on the arc.
    const auto meetAt = [&](double at) {
        double place = 0;
        const ZrGePoint2d point = line.start + way * at;
        if (at >= 0 && at <= size && arc.closestPointTo(point, place).distanceTo(point) <= allowed)
            add(at / size, place);
    };
    // Tested before the crossing case: near touching, two points close beside each other would
    // come out, or none, as rounding has it. One at the foot stands for both.
    if (std::fabs(aside - arc.radius()) <= allowed) { // they touch
        meetAt(foot);
    } else if (aside < arc.radius()) {
        // Half the chord, by Pythagoras. The product keeps digits that the difference of two
        // nearly equal squares would lose. With radius 5 and aside 3 it is sqrt(2 * 8) = 4, so a
        // foot at 10 gives 6 and 14.
        const double half = std::sqrt((arc.radius() - aside) * (arc.radius() + aside));
        meetAt(foot - half);
        meetAt(foot + half);
    }
}

ZrGeTol within(double allowed)
{
    ZrGeTol tolerance;
    tolerance.setEqualPoint(allowed);
    return tolerance;
}

// The part of a line beside the box of another curve; empty when it passes that by. Rays are much longer than
// what they meet, and searches in them take long.
ZrGeInterval partBeside(const NetCurve& line, const NetCurve& other, double allowed)
{
    // The corners of the other box are projected on the line and across it. The result is in
    // fractions of the line; a line without length can't be cut down and is returned whole.
    const double size = length(line.along);
    if (!(size > 0))
        return {0, 1};
    const ZrGeVector2d way = line.along / size;
    // Both start at the wrong end so that the first corner replaces them.
    double first = size, last = 0, leftmost = -HUGE_VAL, rightmost = HUGE_VAL;
    for (const double x : {other.min.x, other.max.x})
        for (const double y : {other.min.y, other.max.y}) {
            const ZrGeVector2d toCorner = ZrGePoint2d(x, y) - line.start;
            first = std::min(first, way.dotProduct(toCorner) - allowed);
            last = std::max(last, way.dotProduct(toCorner) + allowed);
            leftmost = std::max(leftmost, way.crossProduct(toCorner));
            rightmost = std::min(rightmost, way.crossProduct(toCorner));
        }
    // Even the corner farthest to the left lies right of the line, or the other way round. The
    // reversed interval has no positive length, which is what areApart tests.
    if (leftmost < -allowed || rightmost > allowed)
        return {1, 0};
    // A line of length 100 beside a box from 40 to 50 with 1 allowed gives 0.39 to 0.51. When the
    // box lies wholly before or after the line, the bounds come out in reverse, which counts as
    // empty too.
    return {std::max(first / size, 0.0), std::min(last / size, 1.0)};
}

// The first place added is on the line and the second on the other curve. The callers have to test
// areApart before: the part beside the box is then known to have a length.
template <class Add>
void meetLine(const NetCurve& line, const NetCurve& other, double allowed, const Add& add)
{
    if (const auto* const arc = dynamic_cast<const ZrGeCircArc2d*>(other.curve.get()))
        return meetArc(line, *arc, allowed, add);
    const ZrGeInterval part = partBeside(line, other, allowed);
    const ZrGeLineSeg2d beside(line.pointAt(part.lowerBound()), line.pointAt(part.upperBound()));
    const ZrGeCurveCurveInt3d crossings(beside.inSpace(), other.curve->inSpace(), within(allowed));
    for (int i = 0; i < crossings.numIntPoints(); ++i) {
        double onLine = 0, onOther = 0;
        crossings.getIntParams(i, onLine, onOther);
        // The search ran on the shortened line, so its parameter is brought back to the whole one:
        // 0.5 on a part from 0.39 to 0.51 is 0.45.
        add(part.lowerBound() + part.length() * onLine, onOther);
    }
}

// A box that a circle or arc surely doesn't pass, though it lies in the box round it.
bool isBeside(const ZrGeCircArc2d& arc, const NetCurve& other, double allowed)
{
    // The box seen from the centre. Its farthest point is a corner; its nearest has 0 in each
    // direction in which the box spans the centre. A box from (3, 4) to (5, 6) is 5 away at least
    // and about 7.81 at most.
    const ZrGePoint2d centre = arc.center();
    const double x1 = other.min.x - centre.x, x2 = other.max.x - centre.x, y1 = other.min.y - centre.y,
                 y2 = other.max.y - centre.y;
    const double farthest = std::hypot(std::max(std::fabs(x1), std::fabs(x2)),
                                       std::max(std::fabs(y1), std::fabs(y2))),
                 nearest = std::hypot(std::max({x1, -x2, 0.0}), std::max({y1, -y2, 0.0}));
    // The box lies wholly inside the circle or wholly outside it. The gap of an arc isn't
    // considered, so a box there still counts as one that may be met.
    return farthest < arc.radius() - allowed || nearest > arc.radius() + allowed;
}

// Goes from the cheapest test to the dearest: boxes first, then a line against the other's box,
// then circles against boxes. True is certain; false only means that a search is needed.
bool areApart(const NetCurve& a, const NetCurve& b, double allowed)
{
    if (a.min.x > b.max.x + allowed || b.min.x > a.max.x + allowed || a.min.y > b.max.y + allowed ||
        b.min.y > a.max.y + allowed)
        return true;
    // Only for one straight curve with one that isn't.
    if (a.isStraight != b.isStraight &&
        !(partBeside(a.isStraight ? a : b, a.isStraight ? b : a, allowed).length() > 0))
        return true;
    for (const auto& [one, other] : {std::pair(&a, &b), std::pair(&b, &a)})
        if (const auto* const arc =
                one->isStraight ? nullptr : dynamic_cast<const ZrGeCircArc2d*>(one->curve.get());
            arc && isBeside(*arc, *other, allowed))
            return true;
    return false;
}

// Then they don't meet with less allowed either.
bool areSurelyApart(const NetCurve& a, const NetCurve& b, double allowed)
{
    // For two straight curves the distances of the ends say more than boxes, which overlap for
    // nearly every slanted pair.
    return a.isStraight && b.isStraight ? Sides(a, b, allowed).areApart() || Sides(b, a, allowed).areApart()
                                        : areApart(a, b, allowed);
}

// At a corner curves may lie on each other on one side of it alone.
bool areParallel(const NetCurve& a, const NetCurve& b, const Meeting& meeting)
{
    // Nearly is the sine of the angle, about 0.06 degrees. The direction is taken a little before
    // and a little after the place, within the curve's range, since it may jump at a corner; one
    // matching pair out of the four is enough.
    constexpr double nearly = 1e-3, little = 1e-6;
    const auto waysAt = [](const NetCurve& curve, double place) {
        const ZrGeInterval range = curve.curve->interval();
        const double step = little * range.length();
        return std::array{curve.curve->derivative(std::max(place - step, range.lowerBound()), 1),
                          curve.curve->derivative(std::min(place + step, range.upperBound()), 1)};
    };
    const auto onB = waysAt(b, meeting.second);
    return std::ranges::any_of(waysAt(a, meeting.first), [&](ZrGeVector2d one) {
        return std::ranges::any_of(onB, [&](ZrGeVector2d other) {
            return std::fabs(one.crossProduct(other)) <= nearly * length(one) * length(other);
        });
    });
}

// Being near an end in space isn't enough, as a curve may pass close by its end later on: the way
// along the curve has to be short too. The distance comes first because it spares measuring the
// curve in most cases.
bool isAtEnd(const NetCurve& curve, double place, double allowed)
{
    const ZrGeInterval range = curve.curve->interval();
    const ZrGePoint2d point = curve.pointAt(place);
    const auto isNear = [&](double end) { // to measure all the way there takes long
        return curve.pointAt(end).distanceTo(point) <= allowed && curve.lengthBetween(end, place) <= allowed;
    };
    return isNear(range.lowerBound()) || isNear(range.upperBound());
}

// The point is kept beside its parameter so that corners of two curves can be compared without
// evaluating them again.
struct Corner {
    ZrGePoint2d point;
    double place;
};

// Where a spline may leave a curve that it lies on, besides its ends; from left to right.
std::vector<Corner> cornersOf(const NetCurve& curve)
{
    std::vector<Corner> corners;
    const auto* const flat = dynamic_cast<const ZrGeNurbCurve2d*>(curve.curve.get());
    if (!flat)
        return corners;
    const ZrGeNurbCurve3d& spline = flat->spline();
    const ZrGeInterval range = curve.curve->interval();
    const std::vector<double>& knots = spline.knots().values();
    // Knots within the tolerance of the first of a group count as one. A spline can change
    // direction suddenly only where a knot stands at least as often as its degree: a cubic with 0
    // 0 0 0 1 2 2 2 3 3 3 3 has its one corner at 2.
    for (std::size_t i = 0, next = 0; i < knots.size(); i = next) {
        while (next < knots.size() && knots[next] - knots[i] <= ZrGeContext::gKnotTol)
            ++next;
        if (static_cast<int>(next - i) >= spline.degree() && knots[i] > range.lowerBound() &&
            knots[i] < range.upperBound())
            corners.push_back({curve.pointAt(knots[i]), knots[i]});
    }
    // cornerAt searches by x and depends on this order.
    std::ranges::sort(corners, {}, [](const Corner& each) { return each.point.x; });
    return corners;
}

// Only corners in a strip of x around the point are compared. The first one near enough is taken,
// which needn't be the nearest.
std::optional<double> cornerAt(ZrGePoint2d point, const std::vector<Corner>& corners, double allowed)
{
    const auto x = [](const Corner& each) { return each.point.x; };
    for (auto each = std::ranges::lower_bound(corners, point.x - allowed, {}, x);
         each != corners.end() && each->point.x <= point.x + allowed; ++each)
        if (each->point.distanceTo(point) <= allowed)
            return each->place;
    return {};
}

// Splines that share a side mostly have the same corners there, and there may be thousands.
std::optional<double> placeAt(ZrGePoint2d point, const NetCurve& curve, const std::vector<Corner>& corners,
                              double allowed)
{
    // A known corner gives its exact parameter and spares the search for the closest point. That
    // search is costly, so the curve's box is asked before it.
    if (const auto place = cornerAt(point, corners, allowed))
        return place;
    double place = 0;
    FlatBox around = boxOf(curve);
    around.swell(allowed);
    const bool isOn = around.meets({point, point}) &&
                      curve.curve->closestPointTo(point, place).distanceTo(point) <= allowed;
    return isOn ? std::optional(place) : std::nullopt;
}

// Where curves lie on each other they meet everywhere, and rounding chooses the places that are found. A
// third one there would be parted at others, and none be seen to be the same: only the ends part them, and
// corners where one leaves the other.
void keepEndsOfSharedParts(const NetCurve& a, const NetCurve& b, double allowed, std::vector<Meeting>& found)
{
    // Found is replaced as a whole here, so it has to hold meetings of this pair alone. Nothing
    // changes unless the curves run along each other at some meeting or common corner.
    const std::vector<Corner> onA = cornersOf(a), onB = cornersOf(b);
    const auto runAlong = [&](const Meeting& each) { return areParallel(a, b, each); };
    const auto runAlongFrom = [&](const Corner& each) {
        const auto place = cornerAt(each.point, onB, allowed);
        return place && runAlong({each.place, *place});
    };
    // Where curves lie on each other the search may find no meeting at all.
    if (std::ranges::none_of(found, runAlong) && std::ranges::none_of(onA, runAlongFrom))
        return;
    for (const Corner& each : onA)
        if (const auto place = placeAt(each.point, b, onB, allowed))
            found.push_back({each.place, *place});
    for (const Corner& each : onB)
        if (const auto place = placeAt(each.point, a, onA, allowed))
            found.push_back({*place, each.place});
    // Ordered along a, so that neighbours in the list bound a stretch of it.
    std::ranges::sort(found, {}, &Meeting::first);
    std::vector<bool> isShared; // between each and the one before
    // Entry i - 1 tells of the stretch between meetings i - 1 and i. Its middle is tested on the
    // other curve with four times the tolerance; meetings at the same place on a have no stretch
    // between them and count as shared.
    for (std::size_t i = 1; i < found.size(); ++i)
        isShared.push_back(found[i].first == found[i - 1].first ||
                           b.curve->distanceTo(a.pointAt((found[i - 1].first + found[i].first) / 2)) <=
                               4 * allowed);
    std::vector<Meeting> kept;
    // A meeting goes only if the stretches on both sides are shared and it is at no end of either
    // curve. With places 0, 0.2, 0.5 and 0.8 of which only the last stretch isn't shared, 0.2 goes
    // and the others stay.
    for (std::size_t i = 0; i < found.size(); ++i)
        if (i == 0 || i + 1 == found.size() || !isShared[i - 1] || !isShared[i] ||
            isAtEnd(a, found[i].first, 4 * allowed) || isAtEnd(b, found[i].second, 4 * allowed))
            kept.push_back(found[i]);
    found = std::move(kept);
}

// Two straight curves don't come here. The crossings are found first and the ends added
// afterwards, since the search needn't report an end that merely comes near.
void meetCurved(const NetCurve& a, const NetCurve& b, double allowed, std::vector<Meeting>& found)
{
    if (areApart(a, b, allowed))
        return;
    if (a.isStraight || b.isStraight) {
        // meetLine gives the line's place first, whichever curve is the line; here it is put back
        // in the order a, b.
        const auto add = [&](double onLine, double onOther) {
            found.push_back(a.isStraight ? Meeting{onLine, onOther} : Meeting{onOther, onLine});
        };
        meetLine(a.isStraight ? a : b, a.isStraight ? b : a, allowed, add);
    } else {
        const ZrGeCurveCurveInt3d crossings(a.curve->inSpace(), b.curve->inSpace(), within(allowed));
        for (int i = 0; i < crossings.numIntPoints(); ++i) {
            Meeting meeting;
            crossings.getIntParams(i, meeting.first, meeting.second);
            found.push_back(meeting);
        }
    }
    // Where they lie on each other, that begins and ends at an end of one of them.
    const auto addEnds = [&](const NetCurve& one, const NetCurve& other, bool isSwapped) {
        // Each end is projected on the other curve. An end that the search found already is added
        // a second time, which the meetings are allowed to contain.
        const ZrGeInterval range = one.curve->interval();
        for (const double end : {range.lowerBound(), range.upperBound()}) {
            double place = 0;
            const ZrGePoint2d point = one.curve->evalPoint(end);
            if (other.curve->closestPointTo(point, place).distanceTo(point) <= allowed)
                found.push_back(isSwapped ? Meeting{place, end} : Meeting{end, place});
        }
    };
    addEnds(a, b, false);
    addEnds(b, a, true);
}

} // namespace

void findMeetings(const NetCurve& a, const NetCurve& b, double allowed, std::vector<Meeting>& found)
{
    if (a.isStraight && b.isStraight) {
        meetStraight(a, b, allowed, found);
        return;
    }
    // Kept apart from found, which may hold meetings of other pairs: thinning out sorts its list
    // and drops entries from it.
    std::vector<Meeting> all;
    meetCurved(a, b, allowed, all);
    keepEndsOfSharedParts(a, b, allowed, all);
    found.insert(found.end(), all.begin(), all.end());
}

namespace
{

// Boxes are thinnest along the way that most lines run. So very many that lie side by side, as those of a
// hatch, aren't all taken for neighbours.
class Turned
{
public:
    explicit Turned(const std::vector<NetCurve>& curves)
    {
        // One step for each degree of a quarter turn. Lines at right angles share a step, as a box
        // turned along one is thin for the other too.
        constexpr std::size_t steps = 90;
        std::array<double, steps> lengths{};
        std::array<const NetCurve*, steps> longest{};
        double all = 0;
        for (const NetCurve& each : curves) {
            const double size = each.isStraight ? length(each.along) : 0;
            if (!(size > 0))
                continue;
            constexpr double quarter = std::numbers::pi / 2;
            // The angle is made positive before the remainder is taken: -59.5 degrees becomes
            // 300.5, which leaves 30.5 and falls in step 30, as a line at 30.5 does. The last
            // remainder by steps catches a quotient that rounds up to 90.
            const double angle = std::atan2(each.along.y, each.along.x) + 4 * quarter;
            const std::size_t step =
                static_cast<std::size_t>(std::fmod(angle, quarter) / quarter * steps) % steps;
            all += size;
            lengths[step] += size;
            // The longest line gives the direction itself, more exactly than the middle of the
            // step would.
            if (!longest[step] || size > length(longest[step]->along))
                longest[step] = &each;
        }
        constexpr double most = 0.3; // else nothing is won
        const std::size_t chief =
            static_cast<std::size_t>(std::max_element(lengths.begin(), lengths.end()) - lengths.begin());
        if (lengths[chief] > most * all && all > 0)
            m_way = longest[chief]->along / length(longest[chief]->along);
    }

    FlatBox box(const NetCurve& curve) const
    {
        // Along an axis turning would change nothing of use, so the plain boxes serve. The default
        // way is such a case, which covers nets without straight curves.
        if (m_way.y == 0 || m_way.x == 0)
            return boxOf(curve);
        if (curve.isStraight)
            return FlatBox::around(turned(curve.start), turned(curve.start + curve.along));
        // Only the box of a curve is known, so its four corners are turned. The result surely
        // holds the curve, though it is larger than needed.
        FlatBox all = FlatBox::around(turned(curve.min), turned(curve.max));
        all.extend(FlatBox::around(turned({curve.min.x, curve.max.y}), turned({curve.max.x, curve.min.y})));
        return all;
    }

private:
    ZrGePoint2d turned(ZrGePoint2d p) const
    {
        // x runs along the chief way and y across it. That way has length 1, so distances stay as
        // they are and boxes may still be swollen by the plain tolerance.
        return {p.x * m_way.x + p.y * m_way.y, p.y * m_way.x - p.x * m_way.y};
    }

    ZrGeVector2d m_way{1, 0};
};

// Curves that touch come apart so slowly that rounding finds them to meet some way beside their common end.
// Round one that comes back to its own start the outline may go the other way.
void dropCommonEnds(const NetCurve& a, const NetCurve& b, double allowed, std::vector<Meeting>& found)
{
    const auto comesBack = [](const NetCurve& each) { return !each.isStraight && each.curve->isClosed(); };
    if (comesBack(a) || comesBack(b))
        return;
    const double unseen = 1e5 * allowed;
    // A meeting goes only if it is near an end on both curves. One in the middle of either is a
    // true crossing and stays.
    std::erase_if(found, [&](const Meeting& each) {
        return isAtEnd(a, each.first, unseen) && isAtEnd(b, each.second, unseen);
    });
}

// Both parameters of a crossing go into the curve's own places, so that it is parted on each of
// its two passes. Only splines are searched.
bool findOwnCrossings(NetCurve& curve)
{
    if (curve.isStraight || !dynamic_cast<const ZrGeNurbCurve2d*>(curve.curve.get()))
        return false;
    const std::vector<SelfCrossing> crossings = selfCrossings(curve.curve->inSpace());
    for (const SelfCrossing& each : crossings)
        curve.places.insert(curve.places.end(), {each.first, each.second});
    return !crossings.empty();
}

} // namespace

Neighbours neighboursAmong(const std::vector<NetCurve>& curves, double allowed, const GivesUp& givesUp)
{
    // Asking whether to give up may cost more than a test, so it is done after each 256 pairs.
    constexpr int testsBetweenLooks = 256;
    const Turned frame(curves);
    std::vector<FlatBox> boxes;
    boxes.reserve(curves.size());
    for (const NetCurve& each : curves) {
        // The boxes keep the order of the curves: the tree's numbers are used as indices into
        // both.
        boxes.push_back(frame.box(each));
        boxes.back().swell(allowed);
    }
    Neighbours neighbours;
    int tests = 0;
    BoxTree(std::move(boxes)).visitPairs([&](std::size_t i, std::size_t j) {
        if (!areSurelyApart(curves[i], curves[j], allowed))
            neighbours.emplace_back(std::min(i, j), std::max(i, j));
        // False comes only from givesUp. The list then holds just the neighbours found so far.
        return ++tests % testsBetweenLooks != 0 || !givesUp || !givesUp();
    });
    return neighbours;
}

bool findMeetings(std::vector<NetCurve>& curves, double allowed,
                  const std::function<bool(const NetCurve&, const NetCurve&)>& followEachOther,
                  const GivesUp& givesUp)
{
    return findMeetings(curves, neighboursAmong(curves, allowed, givesUp), allowed, followEachOther, givesUp);
}

// The neighbours have to come from these curves in this order. True means that some place was
// added, even if the search was given up before the last pair.
bool findMeetings(std::vector<NetCurve>& curves, const Neighbours& neighbours, double allowed,
                  const std::function<bool(const NetCurve&, const NetCurve&)>& followEachOther,
                  const GivesUp& givesUp)
{
    constexpr std::size_t testsBetweenLooks = 256;
    bool doMeet = false;
    for (NetCurve& each : curves)
        doMeet |= findOwnCrossings(each);
    std::vector<Meeting> found;
    for (std::size_t i = 0; i < neighbours.size(); ++i) {
        if (i % testsBetweenLooks == 0 && givesUp && givesUp())
            break;
        // The references stay valid because only the places within the curves grow, not the vector
        // of curves.
        NetCurve &one = curves[neighbours[i].first], &other = curves[neighbours[i].second];
        // Straight curves that follow each other are passed over without a search. For others the
        // meetings near their common end are dropped afterwards, so that only true crossings part
        // them.
        const bool doFollow = followEachOther && followEachOther(one, other);
        if (doFollow && one.isStraight && other.isStraight)
            continue;
        found.clear();
        findMeetings(one, other, allowed, found);
        if (doFollow)
            dropCommonEnds(one, other, allowed, found);
        for (const Meeting& each : found) {
            // Appended as they come, neither sorted nor freed of repeats.
            one.places.push_back(each.first);
            other.places.push_back(each.second);
        }
        doMeet |= !found.empty();
    }
    return doMeet;
}

} // namespace zr
