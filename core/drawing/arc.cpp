// ARC: through three points, round a centre, or on from the last line or arc.
#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/coordinates.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbHeader.h"
#include "drawing/last_curve.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"

namespace
{
std::unique_ptr<ZrDbEntity> entityOf(const std::optional<PlaneArc>& arc)
{
    if (!arc || !(arc->radius > 0) || arc->start == arc->end)
        return nullptr;
    auto made =
        std::make_unique<ZrDbArc>(toWorld(arc->centre), planeNormal(), arc->radius, arc->start, arc->end);
    made->setThickness(activeHeader()->thickness());
    return made;
}

// The next line or arc may go on where this one ends.
void finish(const std::optional<PlaneArc>& arc, const ZrGePoint3d& end)
{
    if (!addToDrawing(entityOf(arc))) {
        CZrCoreInput().badinput(rcCoreMsg(Message::NoSuchArc), false);
        return;
    }
    const ZrGeVector3d out = end - arc->centre;
    const bool isForwards = std::abs(std::remainder(angleOf(out) - arc->end, 2 * M_PI)) < 1e-9;
    ZrGeVector3d direction = ZrGeVector3d(-out.y, out.x, 0) * (isForwards ? 1 : -1);
    cvltwv(direction.data(), direction.data());
    setLastCurve(LastCurveKind::Arc, toWorld(end), direction.normal());
}

void roundCentre(const ZrGePoint3d& start, const ZrGePoint3d& centre)
{
    constexpr int angle = 1;
    PlaneArc arc{centre, std::hypot(start.x - centre.x, start.y - centre.y), angleOf(start - centre), 0};
    ZrGePoint3d end = start;
    const auto made = [&] {
        arc.end = angleOf(end - centre);
        return entityOf(arc);
    };
    int status =
        askPoint(rcCoreMsg(Message::AskArcEndOrAngle), end, rcCoreMsg(Message::AngleKeyword), made, &centre);
    if (status == UDStatus::Value) {
        arc.end = angleOf(end - centre);
    } else if (status == angle) {
        CZrGetUserInput input;
        input.prompt(rcCoreMsg(Message::AskIncludedAngle));
        double included = 0;
        status = input.GetAngle(&included);
        arc.end = arc.start + included;
        if (included < 0)
            std::swap(arc.start, arc.end);
    }
    if (status != UDStatus::Value)
        return;
    const double last = arc.end;
    finish(arc, centre + ZrGeVector3d(std::cos(last), std::sin(last), 0) * arc.radius);
}

void throughPoints(const ZrGePoint3d& start)
{
    constexpr int centre = 1;
    ZrGePoint3d second, end;
    const int status =
        askPoint(rcCoreMsg(Message::AskSecondOfArc), second, rcCoreMsg(Message::CentreKeyword), {}, &start);
    if (status == centre) {
        if (askPoint(rcCoreMsg(Message::AskArcCentre), second, nullptr, {}, &start) == UDStatus::Value)
            roundCentre(start, second);
        return;
    }
    if (status != UDStatus::Value)
        return;
    end = second;
    if (askPoint(
            rcCoreMsg(Message::AskArcEnd), end, nullptr,
            [&] { return entityOf(arcThrough(start, second, end)); }, &second) == UDStatus::Value)
        finish(arcThrough(start, second, end), end);
}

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
        if (askPoint(rcCoreMsg(Message::AskArcCentre), first) == UDStatus::Value &&
            askPoint(rcCoreMsg(Message::AskArcStartPoint), start, nullptr, {}, &first) == UDStatus::Value)
            roundCentre(start, first);
        break;
    default: break;
    }
}
