/*
 * Cuts a curve into sides at its corners and tells from them on which side of the curve a point
 * lies. sidesOf takes the curve apart, dropSpikes removes lines that lead there and back, and
 * signedDistance measures from what remains, with turnBetween settling the sign at corners. Left
 * and right are meant as seen against one normal, so the same normal has to go through all calls.
 * Neighbours in the list of sides must be neighbours on the curve, since the code for spikes and
 * corners pairs each side with the next.
 */
#include "geometry/src/curve_sides.h"

#include "geometry/composite.h"
#include "geometry/nurbs.h"
#include "geometry/offset.h"
#include "geometry/src/spans.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{

using Curve = std::unique_ptr<ZrGeCurve3d>;

bool isStraight(const zr::Span& span)
{
    // Tests the poles instead of points on the curve: with positive weights a span stays within
    // the hull of its poles. For a chord 10 long, a pole may lie 1e-6 beside it or beyond its
    // ends.
    const ZrGePoint3d start = span.poles.front().point();
    const ZrGeVector3d way = span.poles.back().point() - start;
    const double length = way.length(), bow = 1e-7 * length;
    // A span that ends where it starts has no chord. It is refused before anything is divided by
    // the length.
    return length > 0 && std::ranges::all_of(span.poles, [&](const zr::Span::Pole& pole) {
               const ZrGeVector3d step = pole.point() - start;
               const double along = step.dotProduct(way) / length;
               // A pole beyond the ends would mean that the span overshoots and returns, which a
               // line from end to end would lose. The cross product is the distance from the chord
               // times its length, hence the length on the right, too.
               return along >= -bow && along <= length + bow &&
                      step.crossProduct(way).length() <= bow * length;
           });
}

// Corners that lie there twice leave such pieces between them.
bool isDot(const zr::Span& span)
{
    const ZrGePoint3d start = span.poles.front().point();
    return std::ranges::all_of(span.poles,
                               [&](const zr::Span::Pole& pole) { return pole.point().isEqualTo(start); });
}

bool isCorner(const zr::Span& before, const zr::Span& after)
{
    constexpr double littleBent = 1e-6; // radians
    const ZrGeVector3d in = before.derivative(1), out = after.derivative(0);
    const double lengths = in.length() * out.length();
    // The cross product holds the sine, which is near 0 for a half turn as well as for none, so
    // the dot product has to catch the way back. Where a derivative is zero there is no direction
    // to compare, and it counts as no corner.
    return lengths > 0 && (in.dotProduct(out) < 0 || in.crossProduct(out).length() > littleBent * lengths);
}

Curve sideOf(const ZrGeNurbCurve3d& spline, const std::vector<zr::Span>& spans, std::size_t first,
             std::size_t end)
{
    if (end - first == 1 && isStraight(spans[first]))
        return std::make_unique<ZrGeLineSeg3d>(spans[first].at(0), spans[first].at(1));
    auto side = std::make_unique<ZrGeNurbCurve3d>(spline);
    // The copy keeps the knots of the whole spline and only its interval shrinks, so places on the
    // side are places on the spline, too.
    side->setInterval({spans[first].from, spans[end - 1].to});
    return side;
}

} // namespace

std::vector<Curve> zr::sidesOf(const ZrGeCurve3d& curve)
{
    std::vector<Curve> sides;
    for (Curve& piece : piecesOf(curve)) {
        const auto* const spline = dynamic_cast<const ZrGeNurbCurve3d*>(piece.get());
        // Pieces other than splines get no spans: the loop below does nothing then, and they are
        // moved on as they are.
        auto spans = spline ? spline->spans() : std::vector<zr::Span>();
        // Asked after the erasing: a spline of nothing but dots ends with no spans and hasDots
        // false, and is handed on whole, as sideOf would have no span to begin with.
        const bool hasDots = std::erase_if(spans, isDot) > 0 && !spans.empty();
        std::size_t first = 0;
        for (std::size_t i = 1; i < spans.size(); ++i) {
            const zr::Span &before = spans[i - 1], &after = spans[i];
            // An erased dot leaves a gap in the parameters: of spans over 0 to 1, 1 to 2 and 2 to
            // 3 with a dot in the middle, the neighbours are 1 apart.
            const bool isDotBetween = after.from - before.to > ZrGeContext::gKnotTol;
            if (!isStraight(before) && !isStraight(after) && !isCorner(before, after) && !isDotBetween)
                continue;
            sides.emplace_back(sideOf(*spline, spans, first, i));
            // The end is exclusive: of five spans with a corner before the third, the first side
            // takes 0 and 1, the last one 2 to 4.
            first = i;
        }
        // Dots at the very start or end cause no cut in the loop, yet the interval has to leave
        // them out, so first == 0 alone is not enough.
        const bool isWhole = first == 0 && !hasDots;
        sides.push_back(isWhole ? std::move(piece) : sideOf(*spline, spans, first, spans.size()));
    }
    return sides;
}

static ZrGeVector3d directionAt(const ZrGeCurve3d& curve, double place)
{
    return curve.derivative(place, 1).normal(ZrGeTol());
}

// From the way on which it came to the one on which it goes, both seen from the tip.
static double angleBetweenWays(const ZrGeCurve3d& before, const ZrGeCurve3d& after,
                               const ZrGeVector3d& normal)
{
    constexpr double farthest = 1. / 4, nearest = farthest / 4096, // of the shorter one
        clear = 1e-3;                                              // radians
    // Both arms start from the tip, so the first one points against the way of travel. They are
    // taken at equal lengths along the curves, shares of the shorter one, so that neither point
    // runs off its curve.
    const ZrGePoint3d tip = before.endPoint();
    const double end = before.interval().upperBound(), start = after.interval().lowerBound(),
                 length = std::min(before.length(), after.length());
    double angle = 0;
    // Seven shares from 1/16384 up to 1/4, each four times the last. The nearest that shows a
    // clear angle wins, as farther ones may have bent elsewhere; if none does, the sign of the
    // last one has to do.
    for (double share = nearest; share <= farthest && std::fabs(angle) < clear; share *= 4) {
        const ZrGeVector3d in = before.evalPoint(before.paramAtLength(end, share * length, false)) - tip,
                           out = after.evalPoint(after.paramAtLength(start, share * length)) - tip;
        angle = std::atan2(in.crossProduct(out).dotProduct(normal), in.dotProduct(out));
    }
    return angle;
}

double zr::turnBetween(const ZrGeCurve3d& before, const ZrGeCurve3d& after, const ZrGeVector3d& normal)
{
    using std::numbers::pi;
    // Close to half a turn the sine is nearly 0, and rounding alone could decide its sign. There
    // the curves themselves are looked at a little away from the tip.
    constexpr double nearlyBack = pi - 1e-3;
    const ZrGeVector3d in = directionAt(before, before.interval().upperBound()),
                       out = directionAt(after, after.interval().lowerBound());
    const double turn = std::atan2(in.crossProduct(out).dotProduct(normal), in.dotProduct(out));
    if (std::fabs(turn) < nearlyBack)
        return turn;
    // Coming from the west, the first arm points west. A way back north of it, on the left, lies
    // clockwise from that arm, so the angle is negative.
    const bool isLeft = angleBetweenWays(before, after, normal) < 0;
    // A whole turn is added or taken off when the sign is on the wrong side: -3.1410 that returns
    // on the left becomes about 3.1422.
    return isLeft == (turn > 0) ? turn : turn - std::copysign(2 * pi, turn);
}

bool zr::goBackOnThemselves(const ZrGeCurve3d& before, const ZrGeCurve3d& after)
{
    const auto *const one = dynamic_cast<const ZrGeLineSeg3d*>(&before),
                      *const other = dynamic_cast<const ZrGeLineSeg3d*>(&after);
    // Opposed directions alone only say that the corner is sharper than a right angle. The
    // distance below shows whether the lines really cover each other.
    if (!one || !other || !(one->givenDirection().dotProduct(other->givenDirection()) < 0))
        return false;
    const bool isFirstLonger = one->length() > other->length();
    const ZrGeLineSeg3d &longer = isFirstLonger ? *one : *other, &shorter = isFirstLonger ? *other : *one;
    // The free end of the shorter line, away from the tip: the start of the first or the end of
    // the second.
    const ZrGePoint3d end = isFirstLonger ? shorter.endPoint() : shorter.startPoint();
    return longer.distanceTo(end) <= std::max(1e-6 * shorter.length(), 1e-9 * longer.length());
}

namespace
{

// A way there and back, between the one on which the rest comes and the one on which that goes on.
class Spike
{
public:
    // The tip lies at the end of the given side.
    Spike(std::vector<Curve>& sides, std::size_t there, bool isClosed) : m_sides(sides), m_there(there)
    {
        const std::size_t count = sides.size();
        // Indices wrap around, also for open curves, where m_isAtEnd then tells that a neighbour
        // isn't a real one. With three sides, m_before and m_after are the same.
        m_back = (there + 1) % count;
        m_before = (there + count - 1) % count;
        m_after = (there + 2) % count;
        // At most one of the two stays. Within 1e-9 of the longer one they count as equally long
        // and neither does.
        const double over = sides[there]->length() - sides[m_back]->length(),
                     same = 1e-9 * std::max(sides[there]->length(), sides[m_back]->length());
        m_staysThere = over > same;
        m_staysBack = over < -same;
        m_isAtEnd = !isClosed && ((there == 0 && !m_staysThere) || (m_back + 1 == count && !m_staysBack));
        // Any place would do: goBackOnThemselves has accepted both sides, so they are lines with
        // one direction throughout.
        m_way = directionAt(*sides[there], 0);
        // What stays of the longer line takes the part of the neighbour: the rest then comes or
        // goes along the spike itself.
        m_coming =
            m_staysThere ? m_way : directionAt(*sides[m_before], sides[m_before]->interval().upperBound());
        m_going =
            m_staysBack ? -m_way : directionAt(*sides[m_after], sides[m_after]->interval().lowerBound());
    }

    bool isAtEnd() const { return m_isAtEnd; } // of an open curve: it lies on no side
    bool isInPieces() const
    {
        const auto isStraight = [](const Curve& each) { return each->isKindOf(ZrGe::kLineSeg3d); };
        // With more than three sides m_before and m_after differ, so no side is joined twice.
        return m_sides.size() > 3 && isSame(m_coming, m_way) && isSame(m_going, -m_way) &&
               (m_staysThere || isStraight(m_sides[m_before])) &&
               (m_staysBack || isStraight(m_sides[m_after]));
    }

    bool isOn(zr::SpikesOn side, const ZrGeVector3d& normal) const
    {
        const auto fromGoing = [&](const ZrGeVector3d& way) { // counter-clockwise
            const double angle =
                std::atan2(m_going.crossProduct(way).dotProduct(normal), m_going.dotProduct(way));
            return angle < 0 ? angle + 2 * std::numbers::pi : angle;
        };
        // A neighbour that runs along the spike leaves it on neither side, so it counts for both.
        const bool isToAndFro = isSame(m_going, m_way) || isSame(m_coming, -m_way);
        // Travelling east throughout with a spike to the north: it lies 90 degrees from the way
        // on, the way back 180. The smaller angle means left; a spike to the south has 270.
        return isToAndFro || (fromGoing(m_way) < fromGoing(-m_coming)) == (side == zr::SpikesOn::Left);
    }

    void joinPieces()
    {
        // With 5 there, 2 back and 3 more in the same direction, the last two become one line of
        // 5, which can then be weighed against the first. The indices are void after the erasing,
        // so a Spike serves for one change.
        if (!m_staysThere)
            join(m_before, m_there);
        if (!m_staysBack)
            join(m_back, m_after);
        std::erase(m_sides, nullptr);
    }
    void drop()
    {
        const bool isLeft = m_staysThere || m_staysBack;
        // One line from the start of the first to the end of the second: 5 there and 2 back leave
        // 3. Equal lengths leave nothing, and that slot is emptied, too.
        join(m_there, m_back);
        if (!isLeft)
            m_sides[m_there] = nullptr;
        std::erase(m_sides, nullptr);
    }

private:
    static bool isSame(const ZrGeVector3d& one, const ZrGeVector3d& other)
    {
        // Between directions of length 1 this is nearly the angle in radians.
        return (one - other).length() < 1e-6;
    }
    void join(std::size_t one, std::size_t next)
    {
        m_sides[one] = std::make_unique<ZrGeLineSeg3d>(m_sides[one]->startPoint(), m_sides[next]->endPoint());
        m_sides[next] = nullptr;
    }

    std::vector<Curve>& m_sides;
    std::size_t m_there, m_back = 0, m_before = 0, m_after = 0;
    ZrGeVector3d m_way, m_coming, m_going;
    bool m_staysThere = false, m_staysBack = false; // as far as it is longer
    bool m_isAtEnd = false;
};

} // namespace

void zr::dropSpikes(std::vector<Curve>& sides, SpikesOn which, bool isClosed, const ZrGeVector3d& normal)
{
    // An open curve has no pair of last and first. Each change takes at least one side away, so
    // going back below can't go on forever.
    for (std::size_t i = 0; sides.size() > 2 && i + (isClosed ? 0 : 1) < sides.size();) {
        if (!goBackOnThemselves(*sides[i], *sides[(i + 1) % sides.size()])) {
            ++i;
            continue;
        }
        Spike spike(sides, i, isClosed);
        // Spikes in pieces are joined whichever side they lie on, since their true lengths are
        // known only afterwards. The pair is then met again and judged.
        if (spike.isAtEnd() || !(spike.isInPieces() || spike.isOn(which, normal))) {
            ++i;
            continue;
        }
        // Has to be asked before the list shrinks.
        const bool isLast = i + 1 == sides.size();
        spike.isInPieces() ? spike.joinPieces() : spike.drop();
        i = isLast || i < 2 ? 0 : i - 2; // what lay beside it may go there and back, too
    }
}

// Positive to the left of the curve at that place.
static double across(const ZrGeCurve3d& curve, double place, const ZrGePoint3d& point,
                     const ZrGeVector3d& normal)
{
    // The normal crossed with the direction points to the left. Where the point lies square to the
    // curve this is its whole distance, with a sign.
    return (point - curve.evalPoint(place)).dotProduct(normal.crossProduct(directionAt(curve, place)));
}

static double signedDistanceFrom(const std::vector<Curve>& sides, const ZrGePoint3d& point,
                                 const ZrGeVector3d& normal)
{
    constexpr double atEnd = 1e-6, straight = 1e-4; // of the length; radians
    // There has to be at least one side; signedDistance returns earlier for none.
    const std::size_t count = sides.size();
    std::vector<double> places(count), distances(count);
    for (std::size_t i = 0; i < count; ++i)
        distances[i] = sides[i]->closestPointTo(point, places[i]).distanceTo(point);
    const auto nearest = static_cast<std::size_t>(std::ranges::min_element(distances) - distances.begin());
    const ZrGeCurve3d& side = *sides[nearest];
    const ZrGePoint3d closest = side.evalPoint(places[nearest]);
    const double beside = across(side, places[nearest], point, normal);
    const auto isThere = [&](const ZrGePoint3d& place) {
        return place.distanceTo(closest) <= atEnd * side.length();
    };
    // Bounds are asked for first, as an endless side has no ends. Away from the ends, the tangent
    // at the closest place settles the side.
    if (!side.interval().isBounded() || !(isThere(side.startPoint()) || isThere(side.endPoint())))
        return beside;
    // An end that touches another side hides nothing of it.
    for (std::size_t i = 0; i < count; ++i)
        if (isThere(sides[i]->evalPoint(places[i])) && !isThere(sides[i]->startPoint()) &&
            !isThere(sides[i]->endPoint()))
            return across(*sides[i], places[i], point, normal);
    // The point lies outside of each corner there. Where an outline touches itself it has several, and the
    // least bent one is what the point sees.
    double least = INFINITY;
    for (std::size_t i = 0; i < count; ++i) {
        const ZrGeCurve3d& next = *sides[(i + 1) % count];
        // The last side is paired with the first even on an open curve; unless their ends meet at
        // the closest place, the pair is passed over.
        if (!isThere(sides[i]->endPoint()) || !isThere(next.startPoint()))
            continue;
        if (const double turn = zr::turnBetween(*sides[i], next, normal); std::fabs(turn) < std::fabs(least))
            least = turn;
    }
    // A corner that turns left has its outside on the right, hence the minus: a point off the
    // corner of a counter-clockwise square gets a negative distance. A free end finds no corner
    // and keeps the value from its tangent.
    return std::isfinite(least) && std::fabs(least) > straight ? std::copysign(distances[nearest], -least)
                                                               : beside;
}

double signedDistance(const ZrGeCurve3d& curve, const ZrGePoint3d& point, const ZrGeVector3d& normal)
{
    std::vector<Curve> sides = zr::sidesOf(curve);
    const std::size_t count = sides.size();
    const bool isClosed = curve.interval().isBounded() && curve.isClosed();
    for (const zr::SpikesOn which : {zr::SpikesOn::Left, zr::SpikesOn::Right})
        zr::dropSpikes(sides, which, isClosed, normal);
    if (sides.empty()) // all its vertices lie at one place
        return curve.distanceTo(point);
    const double distance = signedDistanceFrom(sides, point, normal);
    // Fewer sides mean that spikes were dropped or joined. The spikes still belong to the curve,
    // so the amount is measured to all of it, and only the sign comes from the remaining sides.
    return sides.size() == count ? distance : std::copysign(curve.distanceTo(point), distance);
}
