// POINT and CIRCLE.
#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbPoint.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "variables/system_variables.h"

namespace
{
// Null unless the radius is positive and finite. Previews rely on this while the input is still
// incomplete.
std::unique_ptr<ZrDbEntity> circle(const ZrGePoint3d& centre, double radius)
{
    if (!(radius > 0) || !std::isfinite(radius))
        return nullptr;
    auto made = std::make_unique<ZrDbCircle>(inWorld(centre), planeNormal(), radius);
    made->setThickness(activeHeader()->thickness());
    return made;
}

// Without a last radius no default is shown, in keeping with askRadius, which then does not accept
// Enter.
ZrString withDefault(unsigned message, double value)
{
    const ZrString question = rcCoreMsg(message);
    return value > 0 ? ZrString::format(L"%s <%.16q0>: ", question, value) : question + L": ";
}

// The radius, or with the option twice of it. False: nothing was given.
bool askRadius(const ZrGePoint3d& centre, double& radius)
{
    constexpr int diameter = 1;
    const double last = getSysVarReal(L"CIRCLERAD", 0);
    // Refers to centre and radius, so the preview follows the input. Only share is copied, because
    // it is a parameter that is gone by the time the preview runs.
    const auto made = [&](double share) { return [&, share] { return circle(centre, radius * share); }; };
    int status = askDistance(withDefault(Message::AskRadius, last), radius,
                             rcCoreMsg(Message::DiameterKeyword), made(1), centre);
    if (status == diameter) {
        // The two ends of a diameter as long as the distance from the centre to the point, with
        // the centre in its middle. Centre (0, 0) and point (4, 0) in world coordinates give (-2,
        // 0) and (2, 0).
        const auto across = [&](const ZrGePoint3d& point) {
            const ZrGeVector3d half = (point - inWorld(centre)) / 2;
            return std::pair(inWorld(centre) - half, inWorld(centre) + half);
        };
        status = askDistance(withDefault(Message::AskDiameter, 2 * last), radius, nullptr, made(0.5), centre,
                             Signed::No, across);
        // Must come before the default is filled in, since last is a radius already.
        radius /= 2;
    }
    if (status == UDStatus::Null)
        radius = last;
    return status == UDStatus::Value || (status == UDStatus::Null && last > 0);
}

// From (0, 0) and (4, 0) come centre (2, 0) and radius 2; equal points give null.
std::unique_ptr<ZrDbEntity> between(const ZrGePoint3d& a, const ZrGePoint3d& b)
{
    return circle(a + (b - a) / 2, a.distanceTo(b) / 2);
}

// Points in one line have no circle, and the result is null.
std::unique_ptr<ZrDbEntity> through(const ZrGePoint3d& a, const ZrGePoint3d& b, const ZrGePoint3d& c)
{
    const auto arc = arcThrough(a, b, c);
    return arc ? circle(arc->centre, arc->radius) : nullptr;
}

// Points on it. Null: cancelled, or there is no such circle.
std::unique_ptr<ZrDbEntity> circleByPoints(int count)
{
    const bool isDiameter = count == 2;
    ZrGePoint3d a, b, c;
    if (askPoint(rcCoreMsg(isDiameter ? Message::FirstEndOfDiameter : Message::FirstPointOnCircle), a) !=
        UDStatus::Value)
        return nullptr;
    // Serves both the preview and the final result, so it gives no message itself.
    const auto made = [&] { return isDiameter ? between(a, b) : through(a, b, c); };
    // Gives the preview defined points from the start; as long as they coincide, no circle comes
    // out.
    b = c = a;
    // Two points of three do not fix a circle yet, so only a diameter has a preview here.
    if (askPoint(rcCoreMsg(isDiameter ? Message::SecondEndOfDiameter : Message::SecondPointOnCircle), b,
                 nullptr, isDiameter ? CurveMaker(made) : CurveMaker(), &a) != UDStatus::Value)
        return nullptr;
    if (!isDiameter &&
        askPoint(rcCoreMsg(Message::ThirdPointOnCircle), c, nullptr, made, &b) != UDStatus::Value)
        return nullptr;
    auto result = made();
    // Reached only when all points were given. A cancelled question has returned without this
    // message.
    if (!result)
        CZrCoreInput().badinput(rcCoreMsg(Message::NoSuchCircle), false);
    return result;
}
} // namespace

void drawPoints()
{
    ZrGePoint3d point;
    if (askPoint(rcCoreMsg(Message::AskPoint), point) != UDStatus::Value)
        return;
    auto made = std::make_unique<ZrDbPoint>(inWorld(point));
    made->setNormal(planeNormal());
    made->setThickness(activeHeader()->thickness());
    addToDrawing(std::move(made));
}

void drawCircle()
{
    enum Option { TwoPoints = 1, ThreePoints };
    ZrGePoint3d centre;
    const int status = askPoint(rcCoreMsg(Message::AskCentre), centre, rcCoreMsg(Message::CircleKeywords));
    double radius = 0;
    std::unique_ptr<ZrDbEntity> made;
    if (status == TwoPoints || status == ThreePoints)
        made = circleByPoints(status == TwoPoints ? 2 : 3);
    else if (status == UDStatus::Value && askRadius(centre, radius))
        made = circle(centre, radius);
    // After a cancel or an impossible circle CIRCLERAD keeps its value.
    if (!made)
        return;
    // Must be read before the entity is given away in the next line. The cast holds because every
    // path above builds its entity in circle(). A circle through points sets the next default as
    // well.
    setSysVarReal(L"CIRCLERAD", static_cast<ZrDbCircle*>(made.get())->radius());
    addToDrawing(std::move(made));
}
