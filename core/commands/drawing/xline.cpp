// XLINE and RAY: lines without ends, one after another: through two points, level, upright, at an angle,
// between two legs, or beside a straight object.
#include <cmath>
#include <numbers>

#include "application/messages.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbRay.h"
#include "database/ZrDbXline.h"
#include "drawing/figures.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "drawing/OpenEnd.h"
#include "geometry/curves3d.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "selection/ZrEntitySelector.h"
#include "variables/system_variables.h"

namespace
{
double lastAngle = 0; // from the user's X axis; offered again

ZrGeVector3d inUsersPlane(double angle) // local
{
    return {std::cos(angle), std::sin(angle), 0};
}

// Null: it has no direction.
template <class Line = ZrDbXline>
std::unique_ptr<ZrDbEntity> endless(const ZrGePoint3d& base, const ZrGeVector3d& direction)
{
    if (direction.isZeroLength())
        return nullptr;
    return std::make_unique<Line>(inWorld(base), inWorld(direction));
}

// The first point may lie on a curve that the lines shall touch, or meet squarely, and so may each next one.
std::unique_ptr<ZrDbEntity> endlessBetween(const OpenEnd& from, const OpenEnd& to)
{
    const auto ends = lineBetween(from, to);
    if (!ends || ends->from == ends->to)
        return nullptr;
    return std::make_unique<ZrDbXline>(ends->from, ends->to - ends->from);
}

// Until Enter. `lineAt` makes one from the pointer's place.
template <class LineAt> void drawLines(unsigned question, const ZrGePoint3d* from, const LineAt& lineAt)
{
    for (;;) {
        ZrGePoint3d point = from ? *from : ZrGePoint3d();
        const auto line = [&] { return lineAt(point); };
        if (askPoint(rcCoreMsg(question), point, nullptr, line, from) != UDStatus::Value)
            return;
        if (!addToDrawing(line()))
            refuseAnswer(Message::LineHasNoDirection);
    }
}

void drawAlong(const ZrGeVector3d& direction)
{
    drawLines(Message::AskThroughPoint, nullptr,
              [&](const ZrGePoint3d& point) { return endless(point, direction); });
}

struct Straight {
    ZrGePoint3d point; // local
    ZrGeVector3d direction;
};

// The direction of a line or of a polyline's segment. None: there is no such object.
std::optional<Straight> straightOf(const EntityPick& pick)
{
    const ZrDbObjectPointer<ZrDbCurve> curve(pick.entry.entity);
    ZrGePoint3d closest;
    ZrGeVector3d direction;
    double param = 0;
    if (!curve || curve->getClosestPointTo(inWorld(pick.point), closest) != Zorv::eOk ||
        curve->getParamAtPoint(closest, param) != Zorv::eOk)
        return {};
    const auto* const polyline = ZrDbPolyline::cast(curve);
    if (polyline ? polyline->segType(static_cast<unsigned>(param)) != ZrDbPolyline::kStraight
                 : !ZrDbLine::cast(curve) && !ZrDbEndlessLine::cast(curve))
        return {};
    if (curve->tangentAt(param, direction) != Zorv::eOk || direction.isZeroLength())
        return {};
    Straight straight;
    cvwtl(closest.data(), straight.point.data());
    cvwtlv(direction.data(), straight.direction.data());
    return straight;
}

// None: the user has ended.
std::optional<Straight> pickStraight()
{
    for (;;) {
        EntityPick pick;
        if (ZrEntitySelector().pickEntity(pick, rcCoreMsg(Message::AskStraightObject)) != UDStatus::Value)
            return {};
        if (const auto straight = straightOf(pick))
            return straight;
        refuseAnswer(Message::NothingStraight);
    }
}

void drawAtAngle()
{
    constexpr int reference = 1;
    double from = angleInPlane(0), angle = 0;
    const auto ask = [&](bool offersReference) {
        CZrGetUserInput input(
            static_cast<int>(InputControl::AllowNull | (offersReference ? InputControl::MatchKeywords : 0)),
            offersReference ? rcCoreMsg(Message::ReferenceKeyword) : nullptr);
        input.prompt(ZrString::format(
            rcCoreMsg(offersReference ? Message::AskLineAngle : Message::AskAngleToReference), lastAngle));
        return offersReference ? input.GetOrientationAngle(&angle) : input.GetAngle(&angle);
    };
    int status = ask(true);
    const bool isOrientation = status == UDStatus::Value;
    if (status == reference) {
        const auto straight = pickStraight();
        if (!straight || std::hypot(straight->direction.x, straight->direction.y) == 0)
            return;
        from = angleOf(straight->direction);
        status = ask(false);
    }
    if (status != UDStatus::Value && status != UDStatus::Null)
        return;
    if (status == UDStatus::Value)
        lastAngle = isOrientation ? angle - from : angle;
    drawAlong(inUsersPlane(from + lastAngle));
}

void drawBetweenLegs()
{
    ZrGePoint3d vertex, start;
    if (askPoint(rcCoreMsg(Message::AskVertex), vertex) != UDStatus::Value)
        return;
    for (;;) {
        if (askPoint(rcCoreMsg(Message::AskFirstLeg), start, nullptr, {}, &vertex) != UDStatus::Value)
            return;
        if (start != vertex)
            break;
        refuseAnswer(Message::LineHasNoDirection);
    }
    const ZrGeVector3d first = (start - vertex).normal();
    drawLines(Message::AskSecondLeg, &vertex, [&](const ZrGePoint3d& point) {
        if (point == vertex)
            return endless(vertex, {});
        const ZrGeVector3d sum = first + (point - vertex).normal();
        // Opposite legs: across.
        return endless(vertex, sum.isZeroLength() ? ZrGeVector3d(-first.y, first.x, 0) : sum);
    });
}

// At a distance on the side that the user shows; below 0 through the point.
void drawBeside()
{
    constexpr int through = 1;
    double distance = getSysVarReal(L"OFFSETDIST", 1);
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords | InputControl::NotZero |
                              InputControl::NotNegative,
                          rcCoreMsg(Message::ThroughKeyword));
    input.prompt(distance < 0 ? rcCoreMsg(Message::AskDistanceOrThrough)
                              : ZrString::format(rcCoreMsg(Message::AskDistanceBeside), distance));
    const int status = input.GetDistance(&distance);
    if (status == through)
        distance = -1;
    else if (status != UDStatus::Value && status != UDStatus::Null)
        return;
    setSysVarReal(L"OFFSETDIST", distance);
    while (const auto straight = pickStraight()) {
        ZrGePoint3d point = straight->point;
        const auto line = [&] {
            ZrGeVector3d across = ZrGeVector3d(-straight->direction.y, straight->direction.x, 0);
            if (distance < 0)
                return endless(point, straight->direction);
            if (across.isZeroLength())
                return endless(point, {});
            const bool isLeft = (point - straight->point).dotProduct(across) > 0;
            return endless(straight->point + across.normal() * (isLeft ? distance : -distance),
                           straight->direction);
        };
        if (askPoint(rcCoreMsg(distance < 0 ? Message::AskThroughPoint : Message::AskSideOfLine), point,
                     nullptr, line) != UDStatus::Value)
            return;
        addToDrawing(line());
    }
}
} // namespace

void rayCmd()
{
    ZrGePoint3d base;
    if (askFirstPoint(rcCoreMsg(Message::AskRayStart), base) == UDStatus::Value)
        drawLines(Message::AskThroughPoint, &base,
                  [&](const ZrGePoint3d& point) { return endless<ZrDbRay>(base, point - base); });
}

void xlineCmd()
{
    enum Option { Level = 1, Upright, Angle, Bisect, Offset };
    ZrGePoint3d base;
    std::optional<OpenEndsAllowed> mayTouch(std::in_place);
    const int option =
        askFirstPoint(rcCoreMsg(Message::AskXlinePoint), base, rcCoreMsg(Message::XlineKeywords));
    const OpenEnd first = OpenEnd::ofLastPoint(inWorld(base));
    if (option != UDStatus::Value)
        mayTouch.reset();
    switch (option) {
    case UDStatus::Value:
        return drawLines(Message::AskThroughPoint, &base, [&](const ZrGePoint3d& point) {
            return endlessBetween(first, OpenEnd::ofLastPoint(inWorld(point)));
        });
    case Level: return drawAlong(inUsersPlane(angleInPlane(0)));
    case Upright: return drawAlong(inUsersPlane(angleInPlane(std::numbers::pi / 2)));
    case Angle: return drawAtAngle();
    case Bisect: return drawBetweenLegs();
    case Offset: return drawBeside();
    default: return;
    }
}
