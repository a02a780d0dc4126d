// ARC: through three points, round a centre, or on from the last line or arc.
#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "database/coordinates.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbHeader.h"
#include "drawing/arc_sweeps.h"
#include "drawing/last_curve.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "drawing/private/tangent_circles.h"
#include "questions/questions.h"
#include "reporting/command_telemetry.h"
#include "requests/DocumentInput.h"
#include "snapping/snap_modes.h"
#include "snapping/waiting_snaps.h"

namespace
{
std::unique_ptr<ZrDbEntity> entityOf(const std::optional<PlaneArc>& arc)
{
    constexpr double nothing = 1e-6;
    // The remainder treats equal angles and a full turn alike: from 0 to 2π it is 0, so no entity
    // comes out. The negated test on the radius also refuses a NaN.
    if (!arc || !(arc->radius > 0) || std::abs(std::remainder(arc->end - arc->start, 2 * M_PI)) < nothing)
        return nullptr;
    auto made =
        std::make_unique<ZrDbArc>(inWorld(arc->centre), planeNormal(), arc->radius, arc->start, arc->end);
    made->setThickness(activeHeader()->thickness());
    return made;
}

std::optional<PlaneArc> asUserWants(std::optional<PlaneArc> arc)
{
    // ZrDbArc is drawn counter-clockwise from start to end, so swapping the two angles leaves the
    // rest of the same circle: 0 to π/2 becomes π/2 to 0, three quarters of a turn.
    if (arc && isArcTurnedOver())
        std::swap(arc->start, arc->end);
    return arc;
}

// The next line or arc may go on where this one ends. False: there is no such arc, and the user is asked
// again.
bool finish(const std::optional<PlaneArc>& arc, LocalPoint end)
{
    // What follows reads arc->centre, so this relies on addToDrawing returning false for the null
    // that entityOf makes of an empty arc. True comes back as well when refuseAndAskAgain says no,
    // so for the callers true means stop asking, not that an arc was drawn.
    if (!addToDrawing(entityOf(arc)))
        return !refuseAndAskAgain(Message::NoSuchArc);
    // With the height of the centre the radius to the end lies in the plane, and so does the
    // direction made from it.
    end.z = arc->centre.z;
    const LocalVector out = end - arc->centre;
    // An arc is kept counter-clockwise, so the end that the user gave may be its start angle:
    // after a clockwise sweep, or when asUserWants has swapped the two. The curve then arrives
    // there the other way round, and the tangent is reversed. At (1,0) round the origin the
    // direction is (0,1) if arc->end is 0 or 2π, else (0,-1). The remainder is needed because
    // arcOver may give angles beyond one turn.
    const bool isForwards = std::abs(std::remainder(angleOf(out) - arc->end, 2 * M_PI)) < 1e-9;
    const LocalVector direction = LocalVector(-out.y, out.x, 0) * (isForwards ? 1 : -1);
    setLastCurve(LastCurveKind::Arc, inWorld(end), inWorld(direction).normal());
    tellCommandDone(ZrTelemetryCommandEvent::Draw, L"ARC", documentInput()->lastPointSource);
    return true;
}

// Round the centre from the start, clockwise below 0.
std::optional<PlaneArc> arcOver(const LocalPoint& start, const LocalPoint& centre, double sweep)
{
    const double from = angleOf(start - centre), radius = std::hypot(start.x - centre.x, start.y - centre.y);
    // No turn and a full turn have no two separate ends, so neither is an arc.
    if (sweep == 0 || std::abs(sweep) >= 2 * M_PI)
        return {};
    // A clockwise sweep is stored counter-clockwise from its far end: from π/2 by -π/2 gives 0 to
    // π/2.
    return PlaneArc{centre, radius, std::min(from, from + sweep), std::max(from, from + sweep)};
}

// From point to point, turning by so much.
std::optional<PlaneArc> arcBetween(const LocalPoint& start, const LocalPoint& end, double sweep)
{
    const LocalVector chord = end - start;
    // The centre lies on the perpendicular through the middle of the chord, chord / (2 tan(sweep /
    // 2)) away from it. From (0,0) to (2,0) by π/2 the tangent is 1 and the centre (1,1), to the
    // left. Beyond half a turn, or clockwise up to half a turn, the tangent is negative and puts
    // the centre on the other side.
    const double half = std::tan(sweep / 2);
    if (half == 0 || chord.isZeroLength())
        return {};
    return arcOver(start, start + chord / 2 + LocalVector(-chord.y, chord.x, 0) / (2 * half), sweep);
}

// The three ways to end the arc differ in how they set `sweep`; the arc itself is made from that
// alone. A wrong value, such as a chord longer than the diameter, becomes a sweep of 0, which
// finish refuses, and the loop asks anew.
void roundCentre(const LocalPoint& start, const LocalPoint& centre)
{
    const double radius = std::hypot(start.x - centre.x, start.y - centre.y);
    LocalPoint end = start;
    double sweep = 0, angle = 0, length = 0;
    const auto arc = [&] { return asUserWants(arcOver(start, centre, sweep)); };
    // This and the next two store the sweep first and then build the entity from it. They serve as
    // previews and are called once more after the answer, where their result is dropped: that call
    // makes sure `sweep` belongs to the final value and not to the last one previewed.
    const auto toEnd = [&] { return sweep = sweepTo(start, centre, end), entityOf(arc()); };
    const auto turning = [&] { return sweep = withoutTurns(angle), entityOf(arc()); };
    const auto overChord = [&] { return sweep = sweepOver(length, radius), entityOf(arc()); };
    do {
        const Answer answer =
            askPoint(Message::AskArcEndOrAngle, end,
                     {.from = centre, .preview = toEnd, .sizes = PointSizes::Angle, .leavesPlane = false});
        if (answer.isGiven()) {
            toEnd();
        } else if (answer.is(L"Angle")) {
            if (!askIncludedAngle(Message::AskIncludedAngle, angle, {.from = centre, .preview = turning})
                     .isGiven())
                return;
            turning();
        } else if (answer.is(L"Length")) {
            if (!askDistance(
                     Message::AskChord, length,
                     {.notZero = true, .from = start, .preview = overChord, .lies = LengthLies::InPlane})
                     .isGiven())
                return;
            overChord();
        } else {
            return;
        }
    } while (!finish(arc(), placeAfter(start, centre, sweep)));
}

// Where a circle round the centre touches the picked curve, or meets it squarely: there a line from the
// centre does the opposite.
LocalPoint placeRound(const LocalPoint& centre, OpenEnd end)
{
    // A circle touches a curve where its radius meets the curve squarely, and crosses it squarely
    // where the radius is tangent to it. `end` is a copy, so the caller's mode stays as it was.
    // Without such a place the pick itself is taken.
    end.snapMode = end.snapMode == SnapMode::Tangent ? SnapMode::Perpendicular : SnapMode::Tangent;
    return LocalPoint::fromWorld(end.placeFrom(inWorld(centre)).value_or(end.pick));
}

// Its ends may only touch curves: where, what is told of the arc decides, or else the line between them.
class ArcByEnds
{
public:
    // To be made right after the question for the end, as the second end is read from the point
    // given last. Until a method moves them, start() and end() are the picks, or the ends of the
    // line between the curves.
    ArcByEnds(const OpenEnd& start, const LocalPoint& lastPoint)
        : m_first(start), m_second(OpenEnd::ofLastPoint(inWorld(lastPoint))),
          m_start(LocalPoint::fromWorld(start.pick)), m_end(lastPoint)
    {
        seeFromEachOther();
    }

    const LocalPoint& start() const { return m_start; }
    const LocalPoint& end() const { return m_end; }

    // This and the three methods below compute the arc and also move m_start and m_end to where it
    // touches, so start() and end() tell of the latest call, be it for a preview or an answer. If
    // neither end has a curve, both stay as picked.
    std::optional<PlaneArc> round(const LocalPoint& place)
    {
        // The centre may be picked at another height; the arc stays at that of its start.
        const LocalPoint centre(place.x, place.y, m_start.z);
        if (m_first.curve)
            m_start = placeRound(centre, m_first);
        // The end counts as a direction from the centre and is not moved onto the circle. If it is
        // the centre itself, the sweep is 0 and there is no arc.
        return arcOver(m_start, centre, sweepTo(m_start, centre, m_end));
    }
    std::optional<PlaneArc> turning(double sweep)
    {
        if (!seeFromEachOther()) // nothing tells where the arc would touch a straight line
            return {};
        return arcBetween(m_start, m_end, withoutTurns(sweep));
    }
    std::optional<PlaneArc> leaving(double direction)
    {
        // Puts both ends back to the line between them, since a call before may have moved them.
        // That there is no such line does not matter here: the picks serve then.
        seeFromEachOther();
        if (m_second.curve) {
            // The circle is settled by passing through the start, leaving it in the given
            // direction and touching the second curve; the end follows from it.
            const auto end =
                endOfArc(Touched::through(m_start), Touched::leaving(m_start, direction), m_second);
            if (!end)
                return {};
            m_end = *end;
        }
        return arcAlong(m_start, direction, m_end);
    }
    std::optional<PlaneArc> wide(double radius)
    {
        // Both ends must be something a circle can touch. Otherwise the arc is drawn between the
        // places that were found last.
        const auto first = Touched::by(m_first), second = Touched::by(m_second);
        if (isOpen() && first && second)
            return touching(*first, *second, radius);
        const double chord = std::hypot(m_end.x - m_start.x, m_end.y - m_start.y);
        // The sign of the radius moves to the chord, where sweepOver reads it as the larger part:
        // chord 2 with radius -1 is half a turn, with -2 it is 5π/3. A radius of 0 is kept away
        // from the division there.
        return arcBetween(m_start, m_end,
                          radius == 0 ? 0 : sweepOver(radius < 0 ? -chord : chord, std::abs(radius)));
    }

private:
    bool isOpen() const { return m_first.curve || m_second.curve; }

    // False: no line does what is asked of its ends.
    bool seeFromEachOther()
    {
        if (!isOpen())
            return true;
        const auto line = lineBetween(m_first, m_second);
        // Without a line both ends fall back to their picks, so they are usable although false is
        // returned.
        m_start = LocalPoint::fromWorld(line ? line->from : m_first.pick);
        m_end = LocalPoint::fromWorld(line ? line->to : m_second.pick);
        return line.has_value();
    }

    // The smaller part of the circle that touches them where they were picked; below 0 the larger one.
    std::optional<PlaneArc> touching(const Touched& first, const Touched& second, double radius)
    {
        const auto circle = circleTouching(first, second, std::abs(radius));
        if (!circle)
            return {};
        const LocalPoint centre(circle->centre.x, circle->centre.y, m_start.z);
        const auto place = [&](const Touched& touched) {
            const ZrGePoint2d on = touched.placeOn(*circle);
            return LocalPoint(on.x, on.y, centre.z);
        };
        m_start = place(first);
        m_end = place(second);
        const double sweep = sweepTo(m_start, centre, m_end);
        // sweepTo counts counter-clockwise. When that is not the part wanted, the same two places
        // are joined the other way: for a positive radius, 3π/2 becomes -π/2.
        return arcOver(m_start, centre, (sweep < M_PI) == (radius > 0) ? sweep : sweep - 2 * M_PI);
    }

    const OpenEnd m_first, m_second;
    LocalPoint m_start, m_end;
};

void toEnd(const OpenEnd& first)
{
    const LocalPoint picked = LocalPoint::fromWorld(first.pick);
    LocalPoint end, centre;
    // Just the question for the end may be answered with an open end. It is over before the
    // centre, angle, direction or radius is asked, as those are plain values.
    std::optional<OpenEndsAllowed> mayTouch(ArcEndsMayWait);
    if (!askPoint(Message::AskArcEnd, end, {.from = picked, .isElsewhere = true}).isGiven())
        return;
    mayTouch.reset();
    ArcByEnds ends(first, end);
    double value = 0;
    std::optional<PlaneArc> arc;
    // Wraps a way to make the arc so that each run also stores it in `arc`, turned over if the
    // user wants that. `arcOf` is copied into the result because the parameter is gone by then;
    // what it refers to itself lives in this function.
    const auto shows = [&](auto arcOf) {
        return [&arc, arcOf] { return entityOf(arc = asUserWants(arcOf())); };
    };
    const auto roundIt = shows([&] { return ends.round(centre); });
    const auto turning = shows([&] { return ends.turning(value); });
    const auto leaving = shows([&] { return ends.leaving(value); });
    const auto wide = shows([&] { return ends.wide(value); });
    LocalPoint last;
    do {
        centre = ends.end();
        const Answer answer = askPoint(Message::AskCentreOrOther, centre,
                                       {.from = centre, .preview = roundIt, .leavesPlane = false});
        if (answer.isGiven()) {
            // Run again with the final answer, as in the branches below, so that `arc` and the
            // ends do not stem from an earlier preview.
            roundIt();
        } else if (answer.is(L"Angle")) {
            if (!askIncludedAngle(Message::AskIncludedAngle, value,
                                  {.from = ends.start(), .preview = turning})
                     .isGiven())
                return;
            turning();
        } else if (answer.is(L"Direction")) {
            if (!askAngle(Message::AskArcDirection, value,
                          {.kind = AngleKind::Direction, .from = ends.start(), .preview = leaving})
                     .isGiven())
                return;
            leaving();
        } else if (answer.is(L"Radius")) {
            if (!askDistance(
                     Message::AskArcRadius, value,
                     {.notZero = true, .from = ends.end(), .preview = wide, .lies = LengthLies::InPlane})
                     .isGiven())
                return;
            wide();
        } else {
            return;
        }
        // finish needs the place where the arc stops. With a centre that is on the circle in the
        // direction of the end: start (1,0), centre (0,0) and end (0,5) give (0,1).
        last = ends.end();
        if (answer.isGiven()) // it only gave the direction
            last = placeAfter(ends.start(), centre, sweepTo(ends.start(), centre, last));
    } while (!finish(arc, last));
}

// Through points, or touching curves. None: no arc does that.
struct ArcPoints {
    LocalPoint start, second, end;
};
std::optional<ArcPoints> pointsOn(const OpenEnd (&ends)[3])
{
    std::optional<Touched> touched[3];
    // A circle can be sought only if all three ends give something to touch; one failure means no
    // arc.
    for (int i = 0; i < 3; ++i)
        if (touched[i] = Touched::by(ends[i]); !touched[i])
            return {};
    const auto circle = circleTouching(*touched[0], *touched[1], *touched[2]);
    if (!circle)
        return {};
    const double height = LocalPoint::fromWorld(ends[0].pick).z;
    // Plain points come back just as they were picked, with their own height. Places on curves are
    // computed in the plane and get the height of the first pick.
    const auto place = [&](int i) {
        const ZrGePoint2d on = touched[i]->placeOn(*circle);
        return ends[i].curve ? LocalPoint(on.x, on.y, height) : LocalPoint::fromWorld(ends[i].pick);
    };
    return ArcPoints{place(0), place(1), place(2)};
}

void throughPoints(const OpenEnd& first)
{
    const LocalPoint start = LocalPoint::fromWorld(first.pick);
    LocalPoint second, end;
    std::optional<OpenEndsAllowed> mayTouch(ArcEndsMayWait);
    const Answer answer = askPoint(Message::AskSecondOfArc, second, {.from = start, .isElsewhere = true});
    // Ended before the branches: toEnd allows open ends itself, and a centre is not to be left
    // open.
    mayTouch.reset();
    if (answer.is(L"End"))
        return toEnd(first);
    if (answer.is(L"Center")) {
        if (!askPoint(Message::AskArcCentre, second, {.from = start, .isElsewhere = true}).isGiven())
            return;
        const LocalPoint centre(second.x, second.y, start.z);
        // The start had to wait for the centre if it lies on a curve; from here on it is a plain
        // point.
        return roundCentre(first.curve ? placeRound(centre, first) : start, centre);
    }
    if (!answer.isGiven())
        return;
    // Taken before the next question, which changes what the last point is.
    const OpenEnd middle = OpenEnd::ofLastPoint(inWorld(second));
    end = second;
    LocalPoint last;
    // The last end is read anew at each call, because it changes with the cursor and with each
    // answer. Ctrl has no say here: the second point already tells which part of the circle is
    // meant. Besides the arc this sets `last`, the place where it ends.
    const auto arc = [&]() -> std::optional<PlaneArc> {
        const OpenEnd ends[] = {first, middle, OpenEnd::ofLastPoint(inWorld(end))};
        const bool touches =
            std::ranges::any_of(ends, [](const OpenEnd& each) { return each.curve != nullptr; });
        const auto points = touches ? pointsOn(ends) : std::optional(ArcPoints{start, second, end});
        last = points ? points->end : end;
        return points ? arcThrough(points->start, points->second, points->end) : std::nullopt;
    };
    const auto shown = [&] { return entityOf(arc()); };
    mayTouch.emplace(ArcEndsMayWait);
    while (askPoint(Message::AskArcEnd, end, {.from = second, .preview = shown, .leavesPlane = false})
               .isGiven()) {
        // In a statement of its own, since arc() sets `last` and the order in which arguments are
        // evaluated is not fixed.
        const auto found = arc();
        if (finish(found, last))
            return;
    }
}

void goOn()
{
    const LastCurve* const last = curveToGoOnFrom();
    if (!last)
        return;
    const LocalPoint start = LocalPoint::fromWorld(last->end);
    const LocalVector direction = LocalVector::fromWorld(last->direction);
    constexpr double inPlane = 1e-6;
    // The last curve may have been drawn in another plane; an arc that goes on along a direction
    // with a height could not lie in the present one.
    if (std::abs(direction.z) > inPlane) {
        refuseAnswer(Message::LeavesThePlane);
        return;
    }
    const double angle = angleOf(direction);
    LocalPoint end = start;
    std::optional<LocalPoint> reached;
    const auto arc = [&] {
        // Where the arc really ends, which can differ from the point given if that is on a curve.
        // Empty if there is no such end, and then there is no arc either.
        reached = endOfArc(Touched::through(start), Touched::leaving(start, angle), end);
        return reached ? asUserWants(arcAlong(start, angle, *reached)) : std::nullopt;
    };
    const auto shown = [&] { return entityOf(arc()); };
    const OpenEndsAllowed mayTouch(ArcEndsMayWait);
    while (askPoint(Message::AskArcEnd, end, {.from = start, .preview = shown, .leavesPlane = false})
               .isGiven()) {
        // Called before finish, because it sets `reached`, which the next line reads.
        const auto found = arc();
        if (finish(found, reached.value_or(end)))
            return;
    }
}
} // namespace

void drawArc()
{
    LocalPoint first, start;
    std::optional<OpenEndsAllowed> mayTouch(ArcEndsMayWait);
    const Answer answer = askPoint(Message::AskArcStart, first, {.layPlane = true});
    // The centre and the start asked for below are plain points, so open ends stop being allowed
    // here.
    mayTouch.reset();
    if (answer.isGiven())
        throughPoints(OpenEnd::ofLastPoint(inWorld(first)));
    else if (answer.isNothing())
        goOn();
    else if (answer.is(L"Center") && askPoint(Message::AskArcCentre, first, {.layPlane = true}).isGiven() &&
             askPoint(Message::AskArcStartPoint, start, {.from = first, .isElsewhere = true}).isGiven()) {
        roundCentre(start, first);
    }
}
