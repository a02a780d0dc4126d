// ARC: through three points, round a centre, or on from the last line or arc.
#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/coordinates.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbHeader.h"
#include "drawing/arc_sweeps.h"
#include "drawing/last_curve.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/DocumentInput.h"
#include "reporting/command_telemetry.h"

namespace
{
std::unique_ptr<ZrDbEntity> entityOf(const std::optional<PlaneArc>& arc)
{
    constexpr double nothing = 1e-6;
    if (!arc || !(arc->radius > 0) || std::abs(std::remainder(arc->end - arc->start, 2 * M_PI)) < nothing)
        return nullptr;
    auto made =
        std::make_unique<ZrDbArc>(inWorld(arc->centre), planeNormal(), arc->radius, arc->start, arc->end);
    made->setThickness(activeHeader()->thickness());
    return made;
}

std::optional<PlaneArc> asUserWants(std::optional<PlaneArc> arc)
{
    if (arc && isArcTurnedOver())
        std::swap(arc->start, arc->end);
    return arc;
}

// The next line or arc may go on where this one ends. False: there is no such arc, and the user is asked
// again.
bool finish(const std::optional<PlaneArc>& arc, ZrGePoint3d end)
{
    if (!addToDrawing(entityOf(arc)))
        return !refuseAndAskAgain(Message::NoSuchArc);
    end.z = arc->centre.z;
    const ZrGeVector3d out = end - arc->centre;
    const bool isForwards = std::abs(std::remainder(angleOf(out) - arc->end, 2 * M_PI)) < 1e-9;
    ZrGeVector3d direction = ZrGeVector3d(-out.y, out.x, 0) * (isForwards ? 1 : -1);
    cvltwv(direction.data(), direction.data());
    setLastCurve(LastCurveKind::Arc, inWorld(end), direction.normal());
    tellCommandDone(ZrTelemetryCommandEvent::Draw, L"ARC", documentInput()->lastPointSource);
    return true;
}

// Round the centre from the start, clockwise below 0.
std::optional<PlaneArc> arcOver(const ZrGePoint3d& start, const ZrGePoint3d& centre, double sweep)
{
    const double from = angleOf(start - centre), radius = std::hypot(start.x - centre.x, start.y - centre.y);
    if (sweep == 0 || std::abs(sweep) >= 2 * M_PI)
        return {};
    return PlaneArc{centre, radius, std::min(from, from + sweep), std::max(from, from + sweep)};
}

// From point to point, turning by so much.
std::optional<PlaneArc> arcBetween(const ZrGePoint3d& start, const ZrGePoint3d& end, double sweep)
{
    const ZrGeVector3d chord = end - start;
    const double half = std::tan(sweep / 2);
    if (half == 0 || chord.isZeroLength())
        return {};
    return arcOver(start, start + chord / 2 + ZrGeVector3d(-chord.y, chord.x, 0) / (2 * half), sweep);
}

void roundCentre(const ZrGePoint3d& start, const ZrGePoint3d& centre)
{
    enum Option { Angle = 1, Length };
    const double radius = std::hypot(start.x - centre.x, start.y - centre.y);
    ZrGePoint3d end = start;
    double sweep = 0, angle = 0, length = 0;
    const auto arc = [&] { return asUserWants(arcOver(start, centre, sweep)); };
    const auto toEnd = [&] { return sweep = sweepTo(start, centre, end), entityOf(arc()); };
    const auto turning = [&] { return sweep = withoutTurns(angle), entityOf(arc()); };
    const auto overChord = [&] { return sweep = sweepOver(length, radius), entityOf(arc()); };
    do {
        switch (askPoint(rcCoreMsg(Message::AskArcEndOrAngle), end, rcCoreMsg(Message::AngleKeywords), toEnd,
                         &centre, PointSizes::Angle)) {
        case UDStatus::Value: toEnd(); break;
        case Angle:
            if (askAngle(rcCoreMsg(Message::AskIncludedAngle), angle, AngleKind::Included, centre, turning) !=
                UDStatus::Value)
                return;
            turning();
            break;
        case Length:
            if (askDistance(rcCoreMsg(Message::AskChord), length, nullptr, overChord, start, Signed::Yes) !=
                UDStatus::Value)
                return;
            overChord();
            break;
        default: return;
        }
    } while (!finish(arc(), placeAfter(start, centre, sweep)));
}

void toEnd(const ZrGePoint3d& start)
{
    enum Option { Angle = 1, Direction, Radius };
    ZrGePoint3d end, centre;
    if (askOtherPoint(rcCoreMsg(Message::AskArcEnd), end, start) != UDStatus::Value)
        return;
    double value = 0;
    std::optional<PlaneArc> arc;
    const auto shows = [&](auto arcOf) {
        return [&arc, arcOf] { return entityOf(arc = asUserWants(arcOf())); };
    };
    const auto roundIt = shows([&] {
        centre.z = start.z;
        return arcOver(start, centre, sweepTo(start, centre, end));
    });
    const auto turning = shows([&] { return arcBetween(start, end, withoutTurns(value)); });
    const auto leaving = shows([&] { return arcAlong(start, value, end); });
    const auto wide = shows([&] {
        const double half = std::hypot(end.x - start.x, end.y - start.y);
        return arcBetween(start, end, value == 0 ? 0 : sweepOver(value < 0 ? -half : half, std::abs(value)));
    });
    ZrGePoint3d last;
    do {
        centre = last = end;
        switch (askPoint(rcCoreMsg(Message::AskCentreOrOther), centre, rcCoreMsg(Message::OtherKeywords),
                         roundIt, &end)) {
        case UDStatus::Value:
            roundIt();
            last = placeAfter(start, centre, sweepTo(start, centre, end)); // `end` only gave the direction
            break;
        case Angle:
            if (askAngle(rcCoreMsg(Message::AskIncludedAngle), value, AngleKind::Included, start, turning) !=
                UDStatus::Value)
                return;
            turning();
            break;
        case Direction:
            if (askAngle(rcCoreMsg(Message::AskArcDirection), value, AngleKind::Direction, start, leaving) !=
                UDStatus::Value)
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
    } while (!finish(arc, last));
}

void throughPoints(const ZrGePoint3d& start)
{
    enum Option { Centre = 1, End };
    ZrGePoint3d second, end;
    const int status =
        askOtherPoint(rcCoreMsg(Message::AskSecondOfArc), second, start, rcCoreMsg(Message::CentreOrEnd));
    if (status == End)
        return toEnd(start);
    if (status == Centre) {
        if (askOtherPoint(rcCoreMsg(Message::AskArcCentre), second, start) == UDStatus::Value)
            roundCentre(start, {second.x, second.y, start.z});
        return;
    }
    if (status != UDStatus::Value)
        return;
    end = second;
    const auto arc = [&] { return arcThrough(start, second, end); };
    while (askPoint(
               rcCoreMsg(Message::AskArcEnd), end, nullptr, [&] { return entityOf(arc()); }, &second) ==
               UDStatus::Value &&
           !finish(arc(), end)) {
    }
}

void goOn()
{
    const LastCurve* const last = lastCurve();
    if (!last || (last->kind != LastCurveKind::Line && last->kind != LastCurveKind::Arc)) {
        refuseAnswer(Message::NothingToGoOnFrom);
        return;
    }
    ZrGePoint3d start;
    ZrGeVector3d direction;
    cvwtl(last->end, start.data());
    cvwtlv(last->direction, direction.data());
    constexpr double inPlane = 1e-6;
    if (std::abs(direction.z) > inPlane) {
        refuseAnswer(Message::LeavesThePlane);
        return;
    }
    const double angle = angleOf(direction);
    ZrGePoint3d end = start;
    const auto arc = [&] { return asUserWants(arcAlong(start, angle, end)); };
    while (askPoint(
               rcCoreMsg(Message::AskArcEnd), end, nullptr, [&] { return entityOf(arc()); }, &start) ==
               UDStatus::Value &&
           !finish(arc(), end)) {
    }
}
} // namespace

void drawArc()
{
    constexpr int centre = 1;
    ZrGePoint3d first, start;
    switch (askFirstPoint(rcCoreMsg(Message::AskArcStart), first, rcCoreMsg(Message::CentreKeyword))) {
    case UDStatus::Value: throughPoints(first); break;
    case UDStatus::Null: goOn(); break;
    case centre:
        if (askFirstPoint(rcCoreMsg(Message::AskArcCentre), first) == UDStatus::Value &&
            askOtherPoint(rcCoreMsg(Message::AskArcStartPoint), start, first) == UDStatus::Value)
            roundCentre(start, first);
        break;
    default: break;
    }
}
