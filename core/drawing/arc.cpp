// ARC: through three points, round a centre, or on from the last line or arc.
#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/coordinates.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbHeader.h"
#include "dragging/entity_drag.h"
#include "drawing/last_curve.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "input/ZrEdJig.h"

namespace
{
// Null for no arc, for a radius that is 0 or not a number (hence the negated comparison) and for
// equal angles. So the previews and finish can pass on whatever the geometry gave them.
std::unique_ptr<ZrDbEntity> entityOf(const std::optional<PlaneArc>& arc)
{
    if (!arc || !(arc->radius > 0) || arc->start == arc->end)
        return nullptr;
    auto made =
        std::make_unique<ZrDbArc>(inWorld(arc->centre), planeNormal(), arc->radius, arc->start, arc->end);
    made->setThickness(activeHeader()->thickness());
    return made;
}

// The next line or arc may go on where this one ends.
void finish(const std::optional<PlaneArc>& arc, const ZrGePoint3d& end)
{
    // A null entity ends here as well, so below this point arc holds a value and may be
    // dereferenced.
    if (!addToDrawing(entityOf(arc))) {
        CZrCoreInput().badinput(rcCoreMsg(Message::NoSuchArc), false);
        return;
    }
    const ZrGeVector3d out = end - arc->centre;
    // True if the arc was drawn counterclockwise, so that its end angle lies at the given end. The
    // remainder is needed because angleOf stays within -pi to pi while arcOver may pass beyond: 2
    // pi and 0 must count as the same.
    const bool isForwards = std::abs(std::remainder(angleOf(out) - arc->end, 2 * M_PI)) < 1e-9;
    // The radius turned left by a quarter is the counterclockwise tangent; drawing clockwise
    // reverses it. With the centre at (0, 0) and the end at (1, 0) this gives (0, 1) or (0, -1).
    // It is as long as the radius, hence normal() below.
    ZrGeVector3d direction = ZrGeVector3d(-out.y, out.x, 0) * (isForwards ? 1 : -1);
    cvltwv(direction.data(), direction.data());
    setLastCurve(LastCurveKind::Arc, inWorld(end), direction.normal());
}

// An angle as it is typed, or the direction to a point: from base angle and direction of the drawing only the
// latter. False: cancelled, or nothing given.
bool askAngle(unsigned question, double& angle, bool isDirection, const ZrGePoint3d& from,
              const CurveMaker& make)
{
    // Must precede the reading, which counts from the last point.
    setLastInputPoint(from);
    prompt(rcCoreMsg(question));
    const int status = askWithPreview(
        [&] {
            CZrGetUserInput input(InputControl::FromLastPoint, nullptr);
            double fromBase = 0;
            return isDirection ? input.GetOrientationAngle(&angle) : input.GetRawAngle(&fromBase, &angle);
        },
        make);
    // Unchanged comes from the preview and still means an answer. Enter alone does not.
    return status == UDStatus::Value || status == ZrEdJig::Unchanged;
}

// Round the centre from the start, clockwise below 0.
std::optional<PlaneArc> arcOver(const ZrGePoint3d& start, const ZrGePoint3d& centre, double sweep)
{
    // A PlaneArc runs counterclockwise, so a clockwise sweep swaps its ends: from angle 0 with a
    // sweep of -pi/2 the arc goes from -pi/2 to 0. A full turn or more is no arc.
    const double from = angleOf(start - centre), radius = std::hypot(start.x - centre.x, start.y - centre.y);
    if (sweep == 0 || std::abs(sweep) >= 2 * M_PI)
        return {};
    return PlaneArc{centre, radius, std::min(from, from + sweep), std::max(from, from + sweep)};
}

// From point to point, turning by so much.
std::optional<PlaneArc> arcBetween(const ZrGePoint3d& start, const ZrGePoint3d& end, double sweep)
{
    // The centre lies on the perpendicular through the middle of the chord, chord / (2 tan(sweep /
    // 2)) to its left. From (0, 0) to (2, 0) with pi/2 the tangent is 1 and the centre (1, 1).
    // Beyond pi the tangent is negative and the centre changes sides.
    const ZrGeVector3d chord = end - start;
    const double half = std::tan(sweep / 2);
    if (half == 0 || chord.isZeroLength())
        return {};
    return arcOver(start, start + chord / 2 + ZrGeVector3d(-chord.y, chord.x, 0) / (2 * half), sweep);
}

// What a circle turns by over a chord; a negative length means the larger part. 0: the chord is too long.
double sweepOver(double length, double radius)
{
    // Half the chord over the radius is the sine of half the sweep. Chord 1 and radius 1 give 0.5
    // and so pi/3; chord -1 gives the rest, 5 pi/3. The small allowance accepts a chord as long as
    // the diameter despite rounding, and min keeps asin within its range.
    const double share = std::abs(length) / (2 * radius);
    if (!(share <= 1 + 1e-12))
        return 0;
    const double sweep = 2 * std::asin(std::min(share, 1.0));
    return length < 0 ? 2 * M_PI - sweep : sweep;
}

// The radius is fixed by start. An end point gives only a direction from the centre, so the true
// end is worked out at the bottom from the sweep.
void roundCentre(const ZrGePoint3d& start, const ZrGePoint3d& centre)
{
    enum Option { Angle = 1, Length };
    const double radius = std::hypot(start.x - centre.x, start.y - centre.y);
    ZrGePoint3d end = start;
    double sweep = 0, length = 0;
    const auto toEnd = [&] {
        sweep = angleOf(end - centre) - angleOf(start - centre);
        // Both angles lie within -pi to pi, so their difference may be negative: from 135 to -135
        // degrees is -270, which becomes 90. Equal directions become a full turn, which arcOver
        // refuses.
        sweep += sweep <= 0 ? 2 * M_PI : 0;
        return entityOf(arcOver(start, centre, sweep));
    };
    switch (askPoint(rcCoreMsg(Message::AskArcEndOrAngle), end, rcCoreMsg(Message::AngleKeywords), toEnd,
                     &centre)) {
    // Run once more, so that sweep belongs to the accepted point and not to what the preview last
    // showed.
    case UDStatus::Value: toEnd(); break;
    case Angle:
        if (!askAngle(Message::AskIncludedAngle, sweep, false, centre,
                      [&] { return entityOf(arcOver(start, centre, sweep)); }))
            return;
        break;
    case Length:
        if (askDistance(
                rcCoreMsg(Message::AskChord), length, nullptr,
                [&] { return entityOf(arcOver(start, centre, sweepOver(length, radius))); }, start,
                Signed::Yes) != UDStatus::Value)
            return;
        sweep = sweepOver(length, radius);
        break;
    default: return;
    }
    // Holds for a negative sweep too. A sweep of 0, as from a chord that is too long, leaves
    // arcOver empty, and finish then tells the user.
    const double last = angleOf(start - centre) + sweep;
    finish(arcOver(start, centre, sweep), centre + ZrGeVector3d(std::cos(last), std::sin(last), 0) * radius);
}

// The ways to complete the arc share value and arc. Each is a closure that works out the arc from
// the current input, stores it and returns its entity for the preview. After the answer it is
// called once more, so that finish gets the arc of the final input.
void toEnd(const ZrGePoint3d& start)
{
    enum Option { Angle = 1, Direction, Radius };
    ZrGePoint3d end, centre;
    if (askPoint(rcCoreMsg(Message::AskArcEnd), end, nullptr, {}, &start) != UDStatus::Value)
        return;
    double value = 0;
    std::optional<PlaneArc> arc;
    // Copies the calculation but refers to arc, so each call replaces the stored result.
    const auto shows = [&](auto arcOf) { return [&arc, arcOf] { return entityOf(arc = arcOf()); }; };
    const auto roundIt = shows([&] {
        const double sweep = angleOf(end - centre) - angleOf(start - centre);
        return arcOver(start, centre, sweep <= 0 ? sweep + 2 * M_PI : sweep);
    });
    const auto turning = shows([&] { return arcBetween(start, end, value); });
    const auto leaving = shows([&] { return arcAlong(start, value, end); });
    const auto wide = shows([&] {
        // The whole distance between the ends, as sweepOver does the halving itself. A negative
        // radius is passed on as a negative chord, which selects the larger part: distance 1 with
        // radius -1 sweeps 5 pi/3. Radius 0 is caught before the division.
        const double half = std::hypot(end.x - start.x, end.y - start.y);
        return arcBetween(start, end, value == 0 ? 0 : sweepOver(value < 0 ? -half : half, std::abs(value)));
    });
    // Until a centre is chosen the radius is 0, and entityOf shows nothing.
    centre = start;
    switch (askPoint(rcCoreMsg(Message::AskCentreOrOther), centre, rcCoreMsg(Message::OtherKeywords), roundIt,
                     &start)) {
    case UDStatus::Value: roundIt(); break;
    case Angle:
        if (!askAngle(Message::AskIncludedAngle, value, false, start, turning))
            return;
        turning();
        break;
    case Direction:
        if (!askAngle(Message::AskArcDirection, value, true, start, leaving))
            return;
        leaving();
        break;
    case Radius:
        if (askDistance(rcCoreMsg(Message::AskArcRadius), value, nullptr, wide, end, Signed::Yes) !=
            UDStatus::Value)
            return;
        wide();
        break;
    default: return;
    }
    finish(arc, end);
}

void throughPoints(const ZrGePoint3d& start)
{
    enum Option { Centre = 1, End };
    ZrGePoint3d second, end;
    const int status =
        askPoint(rcCoreMsg(Message::AskSecondOfArc), second, rcCoreMsg(Message::CentreOrEnd), {}, &start);
    if (status == End)
        return toEnd(start);
    if (status == Centre) {
        // With this keyword second holds the centre, not a point on the arc.
        if (askPoint(rcCoreMsg(Message::AskArcCentre), second, nullptr, {}, &start) == UDStatus::Value)
            roundCentre(start, second);
        return;
    }
    if (status != UDStatus::Value)
        return;
    // With two equal points arcThrough finds no arc, so the preview starts empty.
    end = second;
    if (askPoint(
            rcCoreMsg(Message::AskArcEnd), end, nullptr,
            [&] { return entityOf(arcThrough(start, second, end)); }, &second) == UDStatus::Value)
        finish(arcThrough(start, second, end), end);
}

// Continues in the direction in which the last line or arc ended. That is kept in world
// coordinates and must be converted first, since arcAlong works in the same plane as the points
// that are asked for.
void goOn()
{
    const LastCurve* const last = lastCurve();
    if (!last || (last->kind != LastCurveKind::Line && last->kind != LastCurveKind::Arc)) {
        CZrCoreInput().badinput(rcCoreMsg(Message::NothingToGoOnFrom), false);
        return;
    }
    ZrGePoint3d start;
    ZrGeVector3d direction;
    cvwtl(last->end, start.data());
    cvwtlv(last->direction, direction.data());
    const double angle = angleOf(direction);
    ZrGePoint3d end = start;
    if (askPoint(
            rcCoreMsg(Message::AskArcEnd), end, nullptr,
            [&] { return entityOf(arcAlong(start, angle, end)); }, &start) == UDStatus::Value)
        finish(arcAlong(start, angle, end), end);
}
} // namespace

void drawArc()
{
    constexpr int centre = 1;
    ZrGePoint3d first, start;
    switch (askPoint(rcCoreMsg(Message::AskArcStart), first, rcCoreMsg(Message::CentreKeyword))) {
    case UDStatus::Value: throughPoints(first); break;
    case UDStatus::Null: goOn(); break;
    case centre:
        // Here first is the centre and start is asked for after it, hence the swapped arguments
        // below.
        if (askPoint(rcCoreMsg(Message::AskArcCentre), first) == UDStatus::Value &&
            askPoint(rcCoreMsg(Message::AskArcStartPoint), start, nullptr, {}, &first) == UDStatus::Value)
            roundCentre(start, first);
        break;
    default: break;
    }
}
