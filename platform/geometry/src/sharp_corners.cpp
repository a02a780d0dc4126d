/*
 * Turns the round corners of an outline of parts into sharp ones. For each part marked as a
 * corner, Sharpener carries the two sides beside it on until they meet in a tip, and refuses tips
 * that would stand out wrongly. Once all tips are known, it takes out the rounds and lengthens the
 * sides or adds stretches in their place. Each corner made is also returned as the area between
 * the center of the round, the tip and the two stretches, and SharpCorners tells whether a point
 * lies in one of those areas.
 */
#include "geometry/src/sharp_corners.h"

#include "geometry/intersect.h"

#include <cmath>
#include <numbers>
#include <optional>

namespace zr
{

using Curve = std::unique_ptr<ZrGeCurve3d>;

FlatBox SharpCorner::box() const
{
    FlatBox all = FlatBox::around({corner.x, corner.y}, {corner.x, corner.y});
    all.extend(flatBoxOf(*before, 0));
    all.extend(flatBoxOf(*after, 0));
    return all;
}

// Between an arc and the line from end to end of it.
static bool isBesideChord(const ZrGeCurve3d& curve, const ZrGePoint3d& point, const ZrGeVector3d& normal)
{
    const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(&curve);
    if (!arc || !arc->isInside(point))
        return false;
    const ZrGePoint3d start = arc->startPoint();
    const ZrGeVector3d across = normal.crossProduct(arc->endPoint() - start);
    const ZrGePoint3d middle = arc->evalPoint((arc->startAng() + arc->endAng()) / 2);
    // The middle of the arc shows on which side of the chord it bulges; the point has to be on the
    // same side.
    return (across.dotProduct(point - start) > 0) == (across.dotProduct(middle - start) > 0);
}

bool SharpCorner::contains(const ZrGePoint3d& point, const ZrGeVector3d& normal, double border) const
{
    const ZrGeVector3d u = normal.perpVector(), v = normal.crossProduct(u);
    const auto flat = [&](const ZrGePoint3d& p) {
        // The point itself becomes the origin of the flat coordinates, so the ray below starts at
        // zero and runs along u.
        return ZrGePoint2d((p - point).dotProduct(u), (p - point).dotProduct(v));
    };
    const ZrGePoint2d ends[] = {flat(corner), flat(before->startPoint()), flat(tip), flat(after->endPoint())};
    // The area is a four-sided figure, changed by what lies between each arc and its chord.
    // Flipping the answer adds that sliver where the arc bulges out and takes it away where it
    // bulges in.
    bool isInside = isBesideChord(*before, point, normal) != isBesideChord(*after, point, normal);
    for (std::size_t i = 0; i < 4; ++i) {
        const ZrGePoint2d p = ends[i], q = ends[(i + 1) % 4];
        // An edge counts when it crosses the ray to the right of the point. From (2, -1) to (4, 1)
        // it crosses at x = 3, so it flips the answer. Taking y = 0 as below on both ends counts a
        // shared end once and rules out a division by zero.
        if ((p.y > 0) != (q.y > 0) && p.x - p.y * ((q.x - p.x) / (q.y - p.y)) > 0)
            isInside = !isInside;
    }
    // Only the two stretches have a border; the edges that run to the center of the round have
    // none.
    return isInside && before->distanceTo(point) > border && after->distanceTo(point) > border;
}

static std::vector<FlatBox> boxesOf(const std::vector<SharpCorner>& corners)
{
    std::vector<FlatBox> boxes;
    for (const SharpCorner& each : corners)
        boxes.push_back(each.box());
    return boxes;
}

// The tree is built from m_all because the argument has been moved from by then. So m_all has to
// be declared before m_tree.
SharpCorners::SharpCorners(std::vector<SharpCorner> all, const ZrGeVector3d& normal, double border)
    : m_all(std::move(all)), m_normal(normal), m_border(border), m_tree(boxesOf(m_all))
{
}

bool SharpCorners::contain(const ZrGePoint3d& point) const
{
    bool isInside = false;
    // The tree only finds corners whose XY boxes hold the point; contains() decides.
    m_tree.visit(FlatBox::around({point.x, point.y}, {point.x, point.y}),
                 [&](std::size_t i) { isInside = isInside || m_all[i].contains(point, m_normal, m_border); });
    return isInside;
}

namespace
{

// From the end of an arc, or back from its start, along its circle. Infinite where it would go round more
// than once.
double turnTo(const ZrGePoint3d& point, const ZrGeCircArc3d& arc, bool fromEnd)
{
    constexpr double whole = 2 * std::numbers::pi;
    const ZrGeVector3d ray = point - arc.center();
    const double place =
        std::atan2(arc.normal().crossProduct(arc.refVec()).dotProduct(ray), arc.refVec().dotProduct(ray));
    // The remainder lies between minus pi and pi, so a point a little behind the end gives a
    // negative turn. With an end at 3 and the point at -3, the difference of -6 becomes about
    // 0.28.
    const double turn = std::remainder(fromEnd ? place - arc.endAng() : arc.startAng() - place, whole);
    return turn >= 0 && turn + arc.endAng() - arc.startAng() < whole ? turn : INFINITY;
}

double wayTo(const ZrGePoint3d& point, const ZrGeCurve3d& curve, bool fromEnd)
{
    if (const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(&curve))
        return turnTo(point, *arc, fromEnd) * arc->radius();
    // A side that is no arc is taken as straight, going on in its direction at parameter 0. Points
    // behind the end are out of reach.
    const ZrGeVector3d way = curve.derivative(0, 1).normal(ZrGeTol());
    const double length =
        fromEnd ? (point - curve.endPoint()).dotProduct(way) : (curve.startPoint() - point).dotProduct(way);
    return length >= 0 ? length : INFINITY;
}

// Where both come first.
std::optional<ZrGePoint3d> meetingAhead(const ZrGeCurve3d& before, const ZrGeCurve3d& after,
                                        const ZrGeTol& tol)
{
    const Curve whole(before.extendedCopy()), other(after.extendedCopy());
    const ZrGeCurveCurveInt3d meetings(*whole, *other, tol);
    double least = INFINITY;
    std::optional<ZrGePoint3d> first;
    for (int i = 0; i < meetings.numIntPoints(); ++i) {
        const ZrGePoint3d point = meetings.intPoint(i);
        const double way = wayTo(point, before, true) + wayTo(point, after, false);
        // Two circles may meet twice, and the point with the shortest way along both sides
        // together wins. A point behind either side has an infinite way and is never less, so the
        // result stays empty if no point lies ahead of both.
        if (way < least) {
            least = way;
            first = point;
        }
    }
    return first;
}

// From the end of a line or arc to the point, or from there to its start.
Curve stretchTo(const ZrGePoint3d& point, const ZrGeCurve3d& curve, bool fromEnd)
{
    const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(&curve);
    if (!arc)
        return fromEnd ? std::make_unique<ZrGeLineSeg3d>(curve.endPoint(), point)
                       : std::make_unique<ZrGeLineSeg3d>(point, curve.startPoint());
    // The point has to lie ahead on the circle, since an infinite turn would give useless angles.
    // Tips from meetingAhead() fulfil this.
    const double turn = turnTo(point, *arc, fromEnd);
    auto stretch = std::make_unique<ZrGeCircArc3d>(*arc);
    stretch->setAngles(fromEnd ? arc->endAng() : arc->startAng() - turn,
                       fromEnd ? arc->endAng() + turn : arc->startAng());
    return stretch;
}

// Whether the side itself could go on.
bool goOn(OffsetPart& side, const ZrGePoint3d& point, bool fromEnd)
{
    // Only the end towards the tip moves, so a side between two corners can be lengthened once at
    // each end. On false the side is unchanged and the caller has to add a stretch.
    if (auto* const line = dynamic_cast<ZrGeLineSeg3d*>(side.curve.get())) {
        *line = fromEnd ? ZrGeLineSeg3d(line->startPoint(), point) : ZrGeLineSeg3d(point, line->endPoint());
    } else {
        auto* const arc = dynamic_cast<ZrGeCircArc3d*>(side.curve.get());
        const double turn = arc ? turnTo(point, *arc, fromEnd) : INFINITY;
        if (turn == INFINITY)
            return false;
        arc->setAngles(arc->startAng() - (fromEnd ? 0 : turn), arc->endAng() + (fromEnd ? turn : 0));
    }
    return side.goesOn = true;
}

class Sharpener
{
public:
    Sharpener(std::vector<OffsetPart>& parts, const Surroundings& source, double reach, const ZrGeTol& tol)
        : m_parts(parts), m_source(source), m_reach(reach), m_tol(tol)
    {
    }

    std::vector<SharpCorner> run()
    {
        std::vector<SharpCorner> corners;
        std::vector<std::size_t> places;
        // All corners are worked out before any part changes, because each one is measured against
        // its neighbours as they stand. places[k] is the index of the round that corners[k]
        // replaces.
        for (std::size_t i = 0; i < m_parts.size(); ++i)
            if (m_parts[i].isCorner)
                if (auto made = sharpCorner(i)) {
                    corners.push_back(std::move(*made));
                    places.push_back(i);
                }
        replace(places, corners);
        return corners;
    }

private:
    const ZrGeCircArc3d& roundAt(std::size_t i) const
    {
        // The cast is unchecked: a part marked as a corner has to hold an arc.
        return static_cast<const ZrGeCircArc3d&>(*m_parts[i].curve);
    }

    // Null where the side has no parallel, because it is bent more tightly than the distance.
    OffsetPart* sideBeside(std::size_t i, bool before) const
    {
        const std::size_t count = m_parts.size();
        // The parts form a ring: with five of them, the side before part 0 is part 4.
        OffsetPart& side = m_parts[before ? (i + count - 1) % count : (i + 1) % count];
        const ZrGeCurve3d& round = *m_parts[i].curve;
        const double gap = before ? side.curve->endPoint().distanceTo(round.startPoint())
                                  : side.curve->startPoint().distanceTo(round.endPoint());
        // Neighbours in the list need not touch, so a side counts only if its end lies within
        // reach of the round. Another round is no side either. The pointer goes into m_parts and
        // is lost when replace() swaps the list.
        return side.isCorner || gap > m_reach ? nullptr : &side;
    }

    // Arcs go on round their centers, all others straight.
    Curve goingOn(std::size_t i, bool before) const
    {
        const OffsetPart* const side = sideBeside(i, before);
        if (side && dynamic_cast<const ZrGeCircArc3d*>(side->curve.get()))
            return Curve(side->curve->copy());
        return straightOn(i, before);
    }
    Curve straightOn(std::size_t i, bool before) const
    {
        const ZrGeCircArc3d& round = roundAt(i);
        const double angle = before ? round.startAng() : round.endAng();
        const ZrGePoint3d end = round.evalPoint(angle);
        // The tangent at the end of the round stands in for a side that is missing or is no arc.
        // Both segments run in the direction of the outline and touch the round, one with its end,
        // the other with its start.
        const ZrGeVector3d way = round.derivative(angle, 1);
        return before ? std::make_unique<ZrGeLineSeg3d>(end - way, end)
                      : std::make_unique<ZrGeLineSeg3d>(end, end + way);
    }

    std::optional<SharpCorner> sharpCorner(std::size_t i) const
    {
        const ZrGeCircArc3d& round = roundAt(i);
        const double half = (round.endAng() - round.startAng()) / 2;
        constexpr double back = std::numbers::pi / 2 - 5e-5, farthest = 50; // radii
        // Here the tangents are almost parallel and the tip would be some 20000 radii away, so the
        // corner stays round.
        if (half > back)
            return {};
        Curve before = goingOn(i, true), after = goingOn(i, false);
        std::optional<ZrGePoint3d> tip;
        const bool isBent = !before->isKindOf(ZrGe::kLineSeg3d) || !after->isKindOf(ZrGe::kLineSeg3d);
        if (isBent)
            tip = meetingAhead(*before, *after, m_tol);
        // The curves are replaced together with the tip, since stretchTo() has to follow the same
        // curves on which the tip was found.
        if (!tip) {
            before = straightOn(i, true);
            after = straightOn(i, false);
            // Sides that bend apart, as beside circles that hardly cross, had a needle there.
            if (isBent && std::tan(half) > farthest)
                return {};
            // The derivative by angle is as long as the radius, so the tip lies radius times
            // tan(half) along the tangent. For a quarter round, half is 45 degrees and the tip is
            // one radius on.
            tip = round.startPoint() + round.derivative(round.startAng(), 1) * std::tan(half);
        }
        if (isNeedleOfNothing(round, *tip) || sticksOutBehind(round, *tip))
            return {};
        return SharpCorner{round.center(), *tip, stretchTo(*tip, *before, true),
                           stretchTo(*tip, *after, false)};
    }

    // The tips of small sharp teeth would stand far off, though nothing else is left of the teeth.
    bool isNeedleOfNothing(const ZrGeCircArc3d& round, const ZrGePoint3d& tip) const
    {
        // Between straight sides the tip is radius / cos(half) from the center, so this limit is
        // passed when the round turns by more than about 96 degrees.
        constexpr double longest = 1.5; // a square corner has 1.42
        return round.center().distanceTo(tip) > longest * round.radius() &&
               m_source.comeNearer(round.startPoint()) && m_source.comeNearer(round.endPoint());
    }

    // Sides nearby may cut off the tip of a corner, as between the strokes of letters. But the tip of a
    // narrow slot that reaches them across free ground would part what belongs together.
    bool sticksOutBehind(const ZrGeCircArc3d& round, const ZrGePoint3d& tip) const
    {
        if (!m_source.comeNearer(tip))
            return m_source.lieAcross({round.center(), tip}, m_tol);
        constexpr double longest = 5; // radii: beyond 23 degrees
        const double middle = (round.startAng() + round.endAng()) / 2;
        return round.center().distanceTo(tip) > longest * round.radius() &&
               !m_source.comeNearer(round.evalPoint(middle));
    }

    void replace(const std::vector<std::size_t>& places, const std::vector<SharpCorner>& corners)
    {
        // Stretches are kept under the index of their round and put in at its place, the one
        // before the tip first, so the outline keeps its order.
        std::vector<std::vector<OffsetPart>> added(m_parts.size()); // where the side itself can't go on
        for (std::size_t k = 0; k < places.size(); ++k) {
            const std::size_t i = places[k];
            for (const bool before : {true, false}) {
                OffsetPart* const side = sideBeside(i, before);
                const ZrGeCurve3d& stretch = before ? *corners[k].before : *corners[k].after;
                // An arc that had to go on straight can't be lengthened by a line, so the stretch
                // becomes a part of its own.
                const bool isOfItsKind = side && side->curve->type() == stretch.type();
                if (!isOfItsKind || !goOn(*side, corners[k].tip, before))
                    added[i].push_back({.curve = Curve(stretch.copy()), .goesOn = true});
            }
        }
        // The rounds go only now, because sideBeside() reads the curve of the round in the loop
        // above.
        for (const std::size_t i : places)
            m_parts[i].curve = nullptr;
        std::vector<OffsetPart> all;
        for (std::size_t i = 0; i < m_parts.size(); ++i) {
            if (m_parts[i].curve)
                all.push_back(std::move(m_parts[i]));
            for (OffsetPart& each : added[i])
                all.push_back(std::move(each));
        }
        m_parts = std::move(all);
    }

    std::vector<OffsetPart>& m_parts;
    const Surroundings& m_source;
    const double m_reach;
    const ZrGeTol m_tol;
};

} // namespace

// The parts are changed in place and their number may differ afterwards, so indices and pointers
// into the list don't outlast the call. Corners that were refused keep their rounds and are
// missing from the result.
std::vector<SharpCorner> sharpen(std::vector<OffsetPart>& parts, const Surroundings& source, double reach,
                                 const ZrGeTol& tol)
{
    return Sharpener(parts, source, reach, tol).run();
}

} // namespace zr
