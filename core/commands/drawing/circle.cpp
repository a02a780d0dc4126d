// POINT and CIRCLE.
#include <cmath>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "base/old_globals.h"
#include "base/snap_records.h"
#include "database/classic_print.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbPoint.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "drawing/private/tangent_circles.h"
#include "geometry/classic_vectors.h"
#include "hatch/hatch_band.h"
#include "input/CZrGetUserInput.h"
#include "input/DocumentInput.h"
#include "input/temporary_variable.h"
#include "reporting/command_telemetry.h"
#include "snapping/DizuDive.h"
#include "variables/system_variables.h"

namespace
{
enum class CircleLook { Outline, Filled };

std::unique_ptr<ZrDbEntity> circle(const ZrGePoint3d& centre, double radius)
{
    if (!(radius > 0) || !std::isfinite(radius))
        return nullptr;
    auto made = std::make_unique<ZrDbCircle>(inWorld(centre), planeNormal(), radius);
    made->setThickness(activeHeader()->thickness());
    return made;
}

// While it is dragged; null, an outline alone, where nothing can fill it.
std::unique_ptr<ZrDbEntity> shown(std::unique_ptr<ZrDbEntity> circle, CircleLook look)
{
    ZrDbHatch* filled = nullptr;
    if (look == CircleLook::Filled && circle)
        zrediMakeHatchWithCircle(ZrDbCircle::cast(circle.get()), filled);
    return filled ? std::unique_ptr<ZrDbEntity>(filled) : std::move(circle);
}

ZrString withDefault(unsigned message, double value)
{
    const ZrString question = rcCoreMsg(message);
    return value > 0 ? ZrString::format(L"%s <%.16q0>: ", question, value) : question + L": ";
}

// The last point may lie on a curve that the circle shall touch.
void touchCurve(const ZrGePoint3d& centre, double& radius)
{
    OpenEnd end = OpenEnd::ofLastPoint(inWorld(osnpoint.point));
    end.snapMode = SnapMode::Perpendicular;
    const auto place = end.curve.isNull() ? std::nullopt : end.placeFrom(inWorld(centre));
    if (place)
        radius = place->distanceTo(inWorld(centre));
}

// The radius, or with the option twice of it. False: nothing was given.
bool askRadius(const ZrGePoint3d& centre, double& radius, CircleLook look)
{
    constexpr int diameter = 1;
    const double last = getSysVarReal(L"CIRCLERAD", 0);
    const auto made = [&](double share) {
        return [&, share] { return shown(circle(centre, radius * share), look); };
    };
    int status = UDStatus::Null;
    {
        const OpenEndsAllowed allowed(TangentToLineMayWait);
        status = askDistance(withDefault(Message::AskRadius, last), radius,
                             rcCoreMsg(Message::DiameterKeyword), made(1), centre);
    }
    if (status == UDStatus::Value)
        touchCurve(centre, radius);
    if (status == diameter) {
        const auto across = [&](const ZrGePoint3d& point) {
            const ZrGeVector3d half = (point - inWorld(centre)) / 2;
            return std::pair(inWorld(centre) - half, inWorld(centre) + half);
        };
        status = askDistance(withDefault(Message::AskDiameter, 2 * last), radius, nullptr, made(0.5), centre,
                             Signed::No, across);
        radius /= 2;
    }
    if (status == UDStatus::Null)
        radius = last;
    return status == UDStatus::Value || (status == UDStatus::Null && last > 0);
}

std::unique_ptr<ZrDbEntity> between(const ZrGePoint3d& a, const ZrGePoint3d& b)
{
    const ZrGeVector3d half(ZrGeVector3d(b.x - a.x, b.y - a.y, 0) / 2);
    return circle(a + half, half.length());
}

std::unique_ptr<ZrDbEntity> through(const ZrGePoint3d& a, const ZrGePoint3d& b, const ZrGePoint3d& c)
{
    const auto arc = arcThrough(a, b, c);
    return arc ? circle(arc->centre, arc->radius) : nullptr;
}

// `ask` puts the last question; false: the user has ended. It comes again until there is such a circle.
template <class Ask, class Make> std::unique_ptr<ZrDbEntity> untilPossible(const Ask& ask, const Make& make)
{
    while (ask()) {
        std::unique_ptr<ZrDbEntity> made = make();
        if (made || !refuseAndAskAgain(Message::NoSuchCircle))
            return made;
    }
    return nullptr;
}

// A point on the circle, or a curve that it shall touch.
int askEnd(unsigned message, OpenEnd& end, const ZrGePoint3d* from = nullptr)
{
    const OpenEndsAllowed allowed(TangentToLineMayWait);
    ZrGePoint3d point;
    const int status =
        from ? askOtherPoint(rcCoreMsg(message), point, *from) : askFirstPoint(rcCoreMsg(message), point);
    if (status == UDStatus::Value)
        end = OpenEnd::ofLastPoint(inWorld(point));
    return status;
}

ZrGePoint3d localPlace(const OpenEnd& end)
{
    ZrGePoint3d place;
    cvwtl(end.pick.data(), place.data());
    return place;
}

std::unique_ptr<ZrDbEntity> inPlaneOf(const OpenEnd& end, const std::optional<PlaneCircle>& found)
{
    return found ? circle({found->centre.x, found->centre.y, localPlace(end).z}, found->radius) : nullptr;
}

// A diameter meets squarely what the circle touches at its ends. Two straight curves leave it open.
std::unique_ptr<ZrDbEntity> acrossFrom(OpenEnd from, OpenEnd to)
{
    const auto isStraight = [](const OpenEnd& end) {
        const auto touched = Touched::by(end);
        return !touched || touched->kind == Touched::Line || touched->kind == Touched::CentreLine;
    };
    if (isStraight(from) && isStraight(to))
        return nullptr;
    from.snapMode = to.snapMode = SnapMode::Perpendicular;
    const auto ends = lineBetween(from, to);
    if (!ends)
        return nullptr;
    ZrGePoint3d a, b;
    cvwtl(ends->from.data(), a.data());
    cvwtl(ends->to.data(), b.data());
    return between(a, b);
}

std::unique_ptr<ZrDbEntity> circleByTwoPoints(CircleLook look)
{
    OpenEnd first;
    if (askEnd(Message::FirstEndOfDiameter, first) != UDStatus::Value)
        return nullptr;
    const ZrGePoint3d a = localPlace(first);
    ZrGePoint3d b = a;
    const OpenEndsAllowed allowed(TangentToLineMayWait);
    const CurveMaker seen =
        first.curve.isNull() ? CurveMaker([&] { return shown(between(a, b), look); }) : CurveMaker();
    return untilPossible(
        [&] {
            return askPoint(rcCoreMsg(Message::SecondEndOfDiameter), b, nullptr, seen, &a) == UDStatus::Value;
        },
        [&] { return acrossFrom(first, OpenEnd::ofLastPoint(inWorld(b))); });
}

std::unique_ptr<ZrDbEntity> touchingAll(const OpenEnd (&ends)[3])
{
    std::optional<Touched> touched[3];
    for (int i = 0; i < 3; ++i)
        if (touched[i] = Touched::by(ends[i]); !touched[i])
            return nullptr;
    return inPlaneOf(ends[0], circleTouching(*touched[0], *touched[1], *touched[2]));
}

std::unique_ptr<ZrDbEntity> circleByThreePoints(CircleLook look)
{
    OpenEnd ends[3];
    if (askEnd(Message::FirstPointOnCircle, ends[0]) != UDStatus::Value)
        return nullptr;
    const ZrGePoint3d a = localPlace(ends[0]);
    if (askEnd(Message::SecondPointOnCircle, ends[1], &a) != UDStatus::Value)
        return nullptr;
    const ZrGePoint3d b = localPlace(ends[1]);
    ZrGePoint3d c = b;
    const bool isOpen = !ends[0].curve.isNull() || !ends[1].curve.isNull();
    const CurveMaker seen = isOpen ? CurveMaker() : CurveMaker([&] { return shown(through(a, b, c), look); });
    const OpenEndsAllowed allowed(TangentToLineMayWait);
    return untilPossible(
        [&] {
            return askPoint(rcCoreMsg(Message::ThirdPointOnCircle), c, nullptr, seen, &b) == UDStatus::Value;
        },
        [&] {
            ends[2] = OpenEnd::ofLastPoint(inWorld(c));
            return isOpen || !ends[2].curve.isNull() ? touchingAll(ends) : through(a, b, c);
        });
}

// Whatever is picked or typed is touched, also where the user's own snaps are others.
bool askTouched(unsigned message, OpenEnd& end)
{
    const TemporaryVariable tangents(L"OSMODE", SnapMode::Tangent), typedToo(L"OSNAPCOORD", 0);
    for (;;) {
        if (askEnd(message, end) != UDStatus::Value)
            return false;
        if (!end.curve.isNull())
            return true;
        refuseAnswer(Message::NothingToTouch);
    }
}

std::unique_ptr<ZrDbEntity> askCircle(CircleLook look)
{
    enum Option { TwoPoints = 1, ThreePoints, Radius };
    ZrGePoint3d centre;
    const int status =
        askFirstPoint(rcCoreMsg(Message::AskCentre), centre, rcCoreMsg(Message::CircleKeywords));
    double radius = 0;
    switch (status) {
    case TwoPoints: return circleByTwoPoints(look);
    case ThreePoints: return circleByThreePoints(look);
    case Radius: return askTouchingCircle(getSysVarReal(L"CIRCLERAD", 0));
    case UDStatus::Value: return askRadius(centre, radius, look) ? circle(centre, radius) : nullptr;
    default: return nullptr;
    }
}
} // namespace

std::unique_ptr<ZrDbEntity> askTouchingCircle(double usualRadius)
{
    OpenEnd first, second;
    if (!askTouched(Message::FirstTouched, first) || !askTouched(Message::SecondTouched, second))
        return nullptr;
    double radius = usualRadius;
    const auto askRadius = [&] {
        CZrGetUserInput input(
            static_cast<int>(InputControl::AllowNull | InputControl::NotZero | InputControl::NotNegative),
            nullptr);
        input.prompt(withDefault(Message::AskTouchingRadius, usualRadius));
        const int status = input.GetDistance(&radius);
        if (status == UDStatus::Null)
            radius = usualRadius;
        return status == UDStatus::Value || (status == UDStatus::Null && usualRadius > 0);
    };
    const auto a = Touched::by(first), b = Touched::by(second);
    return untilPossible(askRadius,
                         [&] { return a && b ? inPlaneOf(first, circleTouching(*a, *b, radius)) : nullptr; });
}

std::unique_ptr<ZrDbPoint> pointAt(const ZrGePoint3d& place)
{
    auto made = std::make_unique<ZrDbPoint>(place);
    made->setNormal(planeNormal());
    made->setThickness(activeHeader()->thickness());
    made->setMarkAngle(fixangle(-angleInPlane(0)));
    return made;
}

void drawPoints()
{
    if (muttering())
        aprintf(rcCoreMsg(Message::PointSettings), getSysVarInt(L"PDMODE", 0), getSysVarReal(L"PDSIZE", 0));
    ZrGePoint3d point;
    if (askFirstPoint(rcCoreMsg(Message::AskPoint), point) == UDStatus::Value)
        addToDrawing(pointAt(inWorld(point)));
}

void drawCircle()
{
    std::unique_ptr<ZrDbEntity> made = askCircle(CircleLook::Outline);
    if (!made)
        return;
    setSysVarReal(L"CIRCLERAD", static_cast<ZrDbCircle*>(made.get())->radius());
    addToDrawing(std::move(made));
    tellCommandDone(ZrTelemetryCommandEvent::Draw, L"CIRCLE", documentInput()->lastPointSource);
}

ZrDbObjectId drawHatchedCircle()
{
    const std::unique_ptr<ZrDbEntity> outline = askCircle(CircleLook::Filled);
    ZrDbObjectId hatch;
    if (outline)
        zrediMakeHatchWithCircle(ZrDbCircle::cast(outline.get()), hatch);
    return hatch;
}
