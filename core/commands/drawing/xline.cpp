// XLINE and RAY: lines without ends, one after another: through two points, level, upright, at an angle,
// between two legs, or beside a straight object.
#include <cmath>
#include <numbers>

#include "database/open_objects.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbRay.h"
#include "database/ZrDbXline.h"
#include "drawing/figures.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "drawing/OpenEnd.h"
#include "geometry/curves3d.h"
#include "input/ZrEdOsnapDisabler.h"
#include "questions/questions.h"
#include "requests/meant_places.h"
#include "requests/read_status.h"
#include "requests/typed_sizes.h"
#include "selection/ZrEntitySelector.h"
#include "variables/system_variables.h"

namespace
{
// Kept from one command to the next. After a reference it holds the turn from that object instead,
// and either is offered as the default for both questions.
double lastAngle = 0; // from the user's X axis; offered again

// Null: it has no direction.
template <class Line = ZrDbXline>
std::unique_ptr<ZrDbEntity> endless(const LocalPoint& base, const LocalVector& direction)
{
    if (direction.isZeroLength())
        return nullptr;
    return std::make_unique<Line>(inWorld(base), inWorld(direction));
}

// The first point may lie on a curve that the lines shall touch, or meet squarely, and so may each next one.
template <class Line = ZrDbXline>
std::unique_ptr<ZrDbEntity> endlessBetween(const OpenEnd& from, const OpenEnd& to)
{
    // The curves at the two ends decide where the line really starts and ends, so neither needs to
    // be the place that was clicked.
    const auto ends = lineBetween(from, to);
    if (!ends || ends->from == ends->to)
        return nullptr;
    return std::make_unique<Line>(ends->from, ends->to - ends->from);
}

// Until Enter. `lineAt` makes one from the pointer's place.
template <class LineAt>
void drawLines(unsigned question, const std::optional<LocalPoint>& from, const LineAt& lineAt)
{
    for (;;) {
        // `line` refers to this variable, so the preview and the line that is added come from the
        // same place.
        LocalPoint point = from.value_or(LocalPoint());
        const auto line = [&] { return lineAt(point); };
        if (!askPoint(question, point, {.from = from, .preview = line, .mayGoBelow = true}).isGiven())
            return;
        // A line without direction is refused and asked for again; it doesn't end the command.
        if (!addToDrawing(line()))
            refuseAnswer(Message::LineHasNoDirection);
    }
}

void drawAlong(const LocalVector& direction)
{
    drawLines(Message::AskThroughPoint, {},
              [&](const LocalPoint& point) { return endless(point, direction); });
}

struct Straight {
    LocalPoint point;
    LocalVector direction;
};

// The direction of a straight curve or of a polyline's segment. None: there is no such object.
std::optional<Straight> straightOf(const EntityPick& pick)
{
    const ZrDbObjectPointer<ZrDbCurve> curve(pick.entry.entity);
    ZrGePoint3d closest;
    ZrGeVector3d direction;
    double param = 0;
    const ZrGePoint3d clicked = inWorld(pick.place.value_or(LocalPoint())); // one line is the same all along
    // The order matters: the parameter is taken at the closest point on the curve, as the click
    // itself may lie beside it.
    if (!curve || curve->getClosestPointTo(clicked, wayToWhatIsMeant(), closest) != Zorv::eOk ||
        curve->getParamAtPoint(closest, param) != Zorv::eOk)
        return {};
    const auto* const polyline = ZrDbPolyline::cast(curve);
    // The whole part of a polyline's parameter is the number of its segment: 2.7 lies on segment
    // 2. An arc segment is refused even if others are straight. A 3D polyline is let through
    // although the whole of it need not be straight.
    if (polyline ? polyline->segType(static_cast<unsigned>(param)) != ZrDbPolyline::kStraight
                 : !curve->isStraight() && !ZrDb3dPolyline::cast(curve))
        return {};
    if (curve->tangentAt(param, direction) != Zorv::eOk || direction.isZeroLength())
        return {};
    return Straight{LocalPoint::fromWorld(closest), LocalVector::fromWorld(direction)};
}

// None: the user has ended.
std::optional<Straight> pickStraight()
{
    // A wrong object is refused and asked for again; only an unanswered question ends the loop
    // with nothing. The place is needed for chains, where it tells which segment is meant.
    for (;;) {
        EntityPick pick;
        if (!askObject(Message::AskStraightObject, pick,
                       {.isChanged = false, .needsPlace = ObjectKind::chain})
                 .isGiven())
            return {};
        if (const auto straight = straightOf(pick))
            return straight;
        refuseAnswer(Message::NothingStraight);
    }
}

void drawAtAngle()
{
    // The user's X axis as an angle in the plane; a reference object replaces it below.
    double from = angleInPlane(0), angle = 0;
    Answer answer = askAngle(Message::AskLineAngle, angle,
                             {.kind = AngleKind::Direction, .byDefault = angleInPlane(lastAngle)});
    const bool isReferred = answer.is(L"Reference");
    if (isReferred) {
        const auto straight = pickStraight();
        // An object that stands upright on the plane has no angle in it.
        if (!straight || std::hypot(straight->direction.x, straight->direction.y) == 0)
            return;
        from = angleOf(straight->direction);
        answer =
            askAngle(Message::AskAngleToReference, angle, {.kind = AngleKind::Turn, .byDefault = lastAngle});
    }
    if (!answer.isGiven())
        return;
    // Kept without its base, so that it still fits when the axis or the reference changes. With
    // the X axis at 30° an answer of 75° keeps 45°; beside a reference at 20° a turn of 45° draws
    // at 65°.
    lastAngle = isReferred ? angle : angle - from;
    drawAlong(directionAt(from + lastAngle));
}

void drawBetweenLegs()
{
    LocalPoint vertex, start;
    if (!askPoint(Message::AskVertex, vertex).isGiven())
        return;
    for (;;) {
        if (!askPoint(Message::AskFirstLeg, start, {.from = vertex}).isGiven())
            return;
        // A leg needs a length, or normal() below would have no direction to give.
        if (!(start == vertex))
            break;
        refuseAnswer(Message::LineHasNoDirection);
    }
    const LocalVector first = (start - vertex).normal();
    drawLines(Message::AskSecondLeg, vertex, [&](const LocalPoint& point) {
        // Without a direction drawLines refuses the point and asks again.
        if (point == vertex)
            return endless(vertex, {});
        // Both legs have length 1 here, so their sum halves the angle: (1, 0) and (0, 1) give (1,
        // 1). With unequal lengths it would lean towards the longer leg.
        const LocalVector sum = first + (point - vertex).normal();
        // Opposite legs: across.
        return endless(vertex, sum.isZeroLength() ? LocalVector(-first.y, first.x, 0) : sum);
    });
}

// At a distance on the side that the user shows; below 0 through the point.
void drawBeside()
{
    // A value below 0 is how the choice of Through is remembered, so the question offers that
    // again.
    double distance = getSysVarReal(L"OFFSETDIST");
    const Answer answer =
        askDistance(distance < 0 ? Message::AskDistanceOrThrough : Message::AskDistanceBeside, distance,
                    {.byDefault = distance, .notZero = true, .notNegative = true});
    if (answer.is(L"Through"))
        distance = -1;
    else if (!answer.isGiven())
        return;
    setSysVarReal(L"OFFSETDIST", distance);
    while (const auto straight = pickStraight()) {
        // A click close beside the line would snap onto it, where there is no side.
        std::optional<ZrEdOsnapDisabler> clicksStayWhereTheyAre;
        if (distance > 0)
            clicksStayWhereTheyAre.emplace();
        LocalPoint point = straight->point;
        // `line` reads this at each call: the preview uses the usual distance, the final line the
        // typed one.
        double beside = distance;
        const auto line = [&] {
            const LocalVector across(-straight->direction.y, straight->direction.x, 0);
            if (beside < 0)
                return endless(point, straight->direction);
            // An upright object has no left or right in the plane.
            if (across.isZeroLength())
                return endless(point, {});
            const auto shown = LocalPoint::fromWorld(seenLevelWith(inWorld(straight->point), inWorld(point)));
            // `across` points to the left of the direction. For a line along X a point above it
            // has a positive product, and the new line goes above too.
            const bool isLeft = (shown - straight->point).dotProduct(across) > 0;
            return endless(straight->point + across.normal() * (isLeft ? beside : -beside),
                           straight->direction);
        };
        // It has to exist before the question, as it collects a number typed there.
        const NumbersAreSizes numbers;
        if (!askPoint(distance < 0 ? Message::AskThroughPoint : Message::AskSideOfLine, point,
                      {.preview = line})
                 .isGiven())
            return;
        // A typed size counts for this one line; the next object starts from `distance` again.
        beside = numbers.given().value_or(distance);
        addToDrawing(line());
    }
}
} // namespace

void rayCmd()
{
    LocalPoint base;
    const OpenEndsAllowed mayTouch;
    if (!askPoint(Message::AskRayStart, base, {.layPlane = true}).isGiven())
        return;
    // Taken before the next question, since inside the lambda the last point is already the
    // following one.
    const OpenEnd first = OpenEnd::ofLastPoint(inWorld(base));
    // With a curve the start moves with the second point, so there is no fixed place to draw from.
    drawLines(Message::AskThroughPoint, first.curve ? std::nullopt : std::optional(base),
              [&](const LocalPoint& point) {
                  return endlessBetween<ZrDbRay>(first, OpenEnd::ofLastPoint(inWorld(point)));
              });
}

void xlineCmd()
{
    LocalPoint base;
    std::optional<OpenEndsAllowed> mayTouch(std::in_place);
    const Answer answer = askPoint(Message::AskXlinePoint, base, {.layPlane = true});
    const OpenEnd first = OpenEnd::ofLastPoint(inWorld(base));
    if (answer.isGiven())
        return drawLines(Message::AskThroughPoint, base, [&](const LocalPoint& point) {
            return endlessBetween(first, OpenEnd::ofLastPoint(inWorld(point)));
        });
    // Open ends were only meant for the first point and the points after it; the options ask their
    // own questions without them.
    mayTouch.reset();
    if (answer.is(L"Hor"))
        drawAlong(directionAt(angleInPlane(0)));
    else if (answer.is(L"Ver"))
        drawAlong(directionAt(angleInPlane(std::numbers::pi / 2)));
    else if (answer.is(L"Ang"))
        drawAtAngle();
    else if (answer.is(L"Bisect"))
        drawBetweenLegs();
    else if (answer.is(L"Offset"))
        drawBeside();
}
