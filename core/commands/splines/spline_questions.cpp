#include "splines/private/spline_questions.h"

#include <cmath>

#include "application/messages.h"
#include "database/coordinates.h"
#include "database/unit_texts.h"
#include "database/ZrDbEntity.h"
#include "dragging/entity_drag.h"
#include "drawing/new_curves.h"
#include "drawing/OpenEnd.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "snapping/DizuDive.h"
#include "splines/message_names.h"
#include "splines/tangent_from_object.h"
#include "variables/system_variables.h"

static ZrGePoint3d inPlane(ZrGePoint3d world)
{
    cvwtl(world.data(), world.data());
    return world;
}

int askPlace(unsigned question, const wchar_t* keywords, const ZrGePoint3d& from, ZrGePoint3d& place,
             const ShownFor& show)
{
    const ZrGePoint3d base = inPlane(from);
    ZrGePoint3d local = base;
    const CurveMaker atPointer = show ? [&] { return show(inWorld(local)); } : CurveMaker();
    const int status = askPoint(rcCoreMsg(question), local, keywords, atPointer, &base);
    place = inWorld(local);
    return status;
}

int askDirection(unsigned question, const wchar_t* keywords, const SplineEnd& end, ZrGeVector3d& direction,
                 const std::function<std::unique_ptr<ZrDbEntity>(const ZrGeVector3d&)>& show)
{
    const auto towards = [&](const ZrGePoint3d& place) {
        return (end.leadsToPointer ? place - end.place : end.place - place).normal();
    };
    ZrGePoint3d place;
    const OpenEndsAllowed mayTouch;
    const int status = askPlace(question, keywords, end.place, place,
                                [&](const ZrGePoint3d& at) { return show(towards(at)); });
    direction = {};
    if (status != UDStatus::Value)
        return status;
    const OpenEnd touched = OpenEnd::ofLastPoint(place);
    if (touched.curve.isNull()) {
        direction = towards(place);
        return status;
    }
    ZrGeVector3d along;
    const bool isPerpendicular = touched.snapMode == SnapMode::Perpendicular;
    const int found =
        getTangentFromEntity(touched.curve, place, end.isStart, isPerpendicular, end.place, along);
    if (found == TangentStatus::Found)
        direction = along.dotProduct(towards(place)) < 0 ? -along : along;
    return found == TangentStatus::NotOpened ? UDStatus::Cancelled : status;
}

// So small a one that LUPREC would show 0 is written with an exponent.
static ZrString toleranceText(double tolerance)
{
    constexpr int scientific = 1, decimal = 2;
    const int places = getSysVarInt(L"LUPREC", 4);
    const bool isTiny = tolerance != 0 && std::ceil(std::abs(std::log10(tolerance))) > places;
    return distanceText(tolerance, {isTiny ? scientific : decimal, places});
}

int askFitTolerance(const ZrGePoint3d& from, double& tolerance,
                    const std::function<std::unique_ptr<ZrDbEntity>(double)>& show)
{
    double given = tolerance;
    setLastInputPoint(inPlane(from));
    prompt(ZrString::format(rcCoreMsg(Message::AskTolerance), toleranceText(tolerance)));
    const auto read = [&] {
        CZrGetUserInput input(
            InputControl::AllowNull | InputControl::NotNegative | InputControl::FromLastPoint, nullptr);
        return input.GetDistance(&given);
    };
    const int status = askWithPreview(read, [&] { return show(given); });
    if (status == UDStatus::Value)
        tolerance = given;
    return status;
}
