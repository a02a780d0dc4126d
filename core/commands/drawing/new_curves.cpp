#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "base/ZrScopeGuard.h"
#include "database/coordinates.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbPolyline.h"
#include "dragging/entity_drag.h"
#include "dragging/ZrCornerDDJig.h"
#include "dragging/ZrValueDDJig.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/message_names.h"
#include "input/prompts.h"
#include "regeneration/append.h"
#include "variables/system_variables.h"

ZrGeVector3d planeNormal()
{
    return inWorld(ZrGeVector3d::kZAxis);
}

double planeElevation()
{
    ZrGePoint3d point(0, 0, currentElevation());
    cvutl(point.data(), point.data());
    return point.z;
}

namespace
{
unsigned controlOf(const wchar_t* keywords)
{
    return InputControl::AllowNull | (keywords ? InputControl::MatchKeywords : 0);
}

int askPointWithSizes(ZrGePoint3d& point, const wchar_t* keywords, const CurveMaker& make,
                      const ZrGePoint3d& from, PointSizes sizes)
{
    const auto take = [&](const ZrGePoint3d& world) { cvwtl(world.data(), point.data()); };
    const bool isCorner = sizes == PointSizes::SidesToCorner || sizes == PointSizes::SidesFromCentre;
    const auto made = isCorner
                          ? std::make_unique<ZrCornerDDJig>(inWorld(from), sizes == PointSizes::SidesToCorner
                                                                               ? ZrCornerDDJig::From::Corner
                                                                               : ZrCornerDDJig::From::Centre)
                          : std::make_unique<ZrPointDDJig>(inWorld(from), ZrPointDDJig::Line, true);
    ZrPointDDJig& jig = *made;
    jig.setInputControls(ZrEdJig::OrthoApplies | ZrEdJig::AcceptsEnter | ZrEdJig::TakesZ);
    jig.setKeywords(keywords);
    jig.setShownSizes(sizes != PointSizes::Angle, true);
    jig.showCurve(make ? [&](const ZrGePoint3d& world) { return take(world), make(); }
                       : ZrPointDDJig::CurveTo());
    ZrGePoint3d given;
    const int status = jig.ddGetPoint(given);
    if (status == UDStatus::Value)
        take(given);
    return status;
}

int askValue(ZrValueDDJig::Kind kind, double& value, const wchar_t* keywords, unsigned control,
             const CurveMaker& make, const ZrGePoint3d& from, const ZrValueDDJig::Read& read,
             const LengthSpan& span)
{
    if (!ZirDDJig::canUseDynDimJig()) {
        const auto ask = [&] {
            CZrGetUserInput input(static_cast<int>(control | InputControl::FromLastPoint), keywords);
            return read(input, value);
        };
        setLastInputPoint(from);
        return make ? askWithPreview(ask, make) : ask();
    }
    ZrValueDDJig jig(inWorld(from), kind, read, control);
    jig.setKeywords(keywords);
    jig.showLengthOf(span);
    jig.showCurve(make ? [&](const ZrGePoint3d&) { return value = jig.value(), make(); }
                       : ZrPointDDJig::CurveTo());
    double given = 0;
    const int status = jig.ddGetValue(given);
    if (status == UDStatus::Value)
        value = given;
    return status;
}

int answer(int dragStatus)
{
    return dragStatus == ZrEdJig::Unchanged ? UDStatus::Value : dragStatus;
}
} // namespace

int askPoint(const ZrString& question, ZrGePoint3d& point, const wchar_t* keywords, const CurveMaker& make,
             const ZrGePoint3d* from, PointSizes sizes)
{
    prompt(question);
    if (from && ZirDDJig::canUseDynDimJig())
        return answer(askPointWithSizes(point, keywords, make, *from, sizes));
    if (from)
        setLastInputPoint(*from);
    const auto read = [&] {
        CZrGetUserInput input(static_cast<int>(controlOf(keywords) | InputControl::ThreeDimensionalPoint),
                              keywords);
        return from ? input.GetPointApplyOrtho(point.data()) : input.GetPoint(point.data());
    };
    return answer(make ? askWithPreview(read, make) : read());
}

int askOtherPoint(const ZrString& question, ZrGePoint3d& point, const ZrGePoint3d& from,
                  const wchar_t* keywords, const CurveMaker& make)
{
    for (;;) {
        const int status = askPoint(question, point, keywords, make, &from);
        if (status != UDStatus::Value || point.x != from.x || point.y != from.y)
            return status;
        if (!refuseAndAskAgain(Message::PointsAreOne))
            return UDStatus::Cancelled;
    }
}

std::optional<ZrGeVector3d> askDirectionByPoints()
{
    ZrGePoint3d from, to;
    const bool isGiven =
        askPoint(rcCoreMsg(Message::AskDirectionStart), from) == UDStatus::Value &&
        askPoint(rcCoreMsg(Message::AskDirectionEnd), to, nullptr, {}, &from) == UDStatus::Value;
    return isGiven ? std::optional(inWorld(to - from)) : std::nullopt;
}

int askFirstPoint(const ZrString& question, ZrGePoint3d& point, const wchar_t* keywords)
{
    CZrGetUserInput input(static_cast<int>(controlOf(keywords) | InputControl::ThreeDimensionalPoint),
                          keywords);
    input.ud_xset(InputExtended::DynamicUcs);
    input.prompt(question);
    return answer(input.GetPoint(point.data()));
}

int askDistance(const ZrString& question, double& distance, const wchar_t* keywords, const CurveMaker& make,
                const ZrGePoint3d& from, Signed mayBeNegative, const LengthSpan& span)
{
    const ZrScopeGuard inItsPlane([&] { elevfake(from.z); }, elevunfake);
    prompt(question);
    const unsigned sign = mayBeNegative == Signed::Yes ? 0 : InputControl::NotNegative;
    return answer(askValue(
        ZrValueDDJig::Kind::Length, distance, keywords, controlOf(keywords) | InputControl::NotZero | sign,
        make, from, [](CZrGetUserInput& input, double& value) { return input.GetDistance(&value); }, span));
}

int askReach(const ZrString& question, double& distance, ZrGeVector3d& way, const CurveMaker& make,
             const ZrGePoint3d& from, const ReachWishes& wishes)
{
    const ZrScopeGuard inItsPlane([&] { elevfake(from.z); }, elevunfake);
    prompt(question);
    const auto read = [&](CZrGetUserInput& input, double& value) {
        if (!wishes.leavesPlane)
            input.ud_xset(InputExtended::NoZAngles);
        MeasuredDistance measured;
        const int status = input.GetDistanceAndOrientation(&input.packet(), &measured);
        if (status == UDStatus::Value) {
            value = measured.value;
            way = measured.kind == MeasuredDistance::BetweenPoints ? measured.vector : ZrGeVector3d();
        }
        return status;
    };
    return answer(askValue(ZrValueDDJig::Kind::Length, distance, wishes.keywords,
                           controlOf(wishes.keywords) | wishes.control, make, from, read, wishes.span));
}

int askAngle(const ZrString& question, double& angle, AngleKind kind, const ZrGePoint3d& from,
             const CurveMaker& make, unsigned control, const wchar_t* keywords)
{
    prompt(question);
    const auto read = [kind](CZrGetUserInput& input, double& value) {
        double fromBase = 0;
        return kind == AngleKind::Direction ? input.GetOrientationAngle(&value)
                                            : input.GetRawAngle(&fromBase, &value);
    };
    return answer(askValue(ZrValueDDJig::Kind::Angle, angle, keywords, controlOf(keywords) | control, make,
                           from, read, {}));
}

bool addToDrawing(std::unique_ptr<ZrDbEntity> entity)
{
    if (!entity)
        return false;
    ZrDb2dPolyline* old = nullptr;
    if (ZrDbPolyline* const light = ZrDbPolyline::cast(entity.get());
        light && getSysVarInt(L"PLINETYPE", 2) == 0 && light->convertTo(old, false) == Zorv::eOk)
        entity.reset(old);
    setEntityDefaultProps(entity.get());
    return apndrZrDbEntity(entity.release()) == Zorv::eOk;
}

bool addToDrawing(std::unique_ptr<ZrDbEntity> entity, const ZrDbEntity& like)
{
    entity->setPropertiesFrom(&like);
    return apndrZrDbEntity(entity.release()) == Zorv::eOk;
}

double angleInPlane(double angle)
{
    ZrGeVector3d direction(std::cos(angle), std::sin(angle), 0);
    cvutlv(direction.data(), direction.data());
    return angleOf(direction);
}

double angleFromPlane(double angle)
{
    ZrGeVector3d direction(std::cos(angle), std::sin(angle), 0);
    cvltuv(direction.data(), direction.data());
    return angleOf(direction);
}

double angleOf(const ZrGeVector3d& direction)
{
    return std::atan2(direction.y, direction.x);
}

std::optional<PlaneArc> arcThrough(const ZrGePoint3d& a, const ZrGePoint3d& b, const ZrGePoint3d& c)
{
    constexpr double inLine = 1e-12;
    const ZrGeVector3d ab = b - a, ac = c - a;
    const double area = 2 * (ab.x * ac.y - ab.y * ac.x);
    const double bb = ab.x * ab.x + ab.y * ab.y, cc = ac.x * ac.x + ac.y * ac.y;
    if (std::abs(area) <= inLine * std::sqrt(bb * cc))
        return {};
    const ZrGeVector3d toCentre((ac.y * bb - ab.y * cc) / area, (ab.x * cc - ac.x * bb) / area, 0);
    PlaneArc arc{a + toCentre, std::hypot(toCentre.x, toCentre.y)};
    arc.start = angleOf((area > 0 ? a : c) - arc.centre);
    arc.end = angleOf((area > 0 ? c : a) - arc.centre);
    return arc;
}

std::optional<PlaneArc> arcAlong(const ZrGePoint3d& from, double direction, const ZrGePoint3d& to)
{
    const ZrGeVector3d chord = to - from;
    const double half = angleOf(chord) - direction;
    const double length = std::hypot(chord.x, chord.y);
    if (length == 0 || std::abs(std::sin(half)) < 1e-10)
        return {};
    const double radius = length / (2 * std::sin(half)); // below 0: clockwise
    const double across = direction + std::numbers::pi / 2;
    PlaneArc arc{from + ZrGeVector3d(std::cos(across), std::sin(across), 0) * radius, std::abs(radius)};
    arc.start = angleOf((radius > 0 ? from : to) - arc.centre);
    arc.end = angleOf((radius > 0 ? to : from) - arc.centre);
    return arc;
}
