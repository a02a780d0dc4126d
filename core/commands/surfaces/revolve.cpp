#include <cmath>
#include <numbers>

#include "application/messages.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "input/CZrGetUserInput.h"
#include "input/message_names.h"
#include "input/prompts.h"
#include "selection/ZrEntitySelector.h"
#include "surfaces/bodies.h"
#include "surfaces/expressions.h"
#include "surfaces/message_names.h"
#include "surfaces/private/paths.h"
#include "surfaces/profiles.h"
#include "surfaces/surface_commands.h"

namespace
{

constexpr double fullTurn = 2 * std::numbers::pi;

struct Axis {
    ZrGePoint3d point;
    ZrGeVector3d direction;
    ZrDbObjectId source = {}; // an object that shows it
};
using MaybeAxis = std::optional<Axis>;

MaybeAxis between(const ZrGePoint3d& from, const ZrGePoint3d& to)
{
    if (from.isEqualTo(to)) {
        aprint(rcCoreMsg(Message::AxisHasNoLength));
        return {};
    }
    return Axis{from, (to - from).normal()};
}

// From the end that is nearer to the click.
MaybeAxis ofObject()
{
    EntityPick pick;
    if (ZrEntitySelector().pickEntity(pick, rcCoreMsg(Message::AskAxisObject)) != UDStatus::Value)
        return {};
    const Path line = pickedLine(pick);
    if (!line) {
        aprint(rcCoreMsg(Message::NotAnAxis));
        return {};
    }
    const ZrGePoint3d place = inWorld(pick.point), start = line.curve->startPoint(),
                      end = line.curve->endPoint();
    MaybeAxis axis =
        place.distanceTo(start) <= place.distanceTo(end) ? between(start, end) : between(end, start);
    if (axis)
        axis->source = line.used();
    return axis;
}

MaybeAxis askAxis()
{
    enum { Object = 1, X, Y, Z };
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords |
                              InputControl::ThreeDimensionalPoint,
                          rcCoreMsg(Message::AxisKeywords));
    input.prompt(rcCoreMsg(Message::AskAxisStart));
    ZrGePoint3d start, end;
    const int status = input.GetPoint(start.data());
    if (status == Object || status == UDStatus::Null)
        return ofObject();
    if (status >= X && status <= Z) {
        end[status - X] = 1;
        cvutw(start.set(0, 0, 0).data(), start.data());
        cvutw(end.data(), end.data());
        return between(start, end);
    }
    if (status != UDStatus::Value)
        return {};
    for (;;) {
        CZrGetUserInput second(static_cast<int>(InputControl::ThreeDimensionalPoint), nullptr);
        second.prompt(rcCoreMsg(Message::AskAxisEnd));
        if (second.GetPointApplyOrtho(end.data()) != UDStatus::Value)
            return {};
        if (!end.isEqualTo(start) || !refuseAndAskAgain(Message::PointsAreOne))
            return between(inWorld(start), inWorld(end));
    }
}

struct Turn {
    double start = 0, angle = fullTurn;
    ZrString expression = {}; // of the angle
};

Zorv::ErrorStatus revolve(ZrDb3dSolid& solid, const ZrDbRegion& area, const Axis& axis, const Turn& turn)
{
    const Zorv::ErrorStatus status = solid.revolve(&area, axis.point, axis.direction, turn.angle);
    return status == Zorv::eOk && turn.start != 0
               ? solid.transformBy(ZrGeMatrix3d::rotation(turn.start, axis.direction, axis.point))
               : status;
}

// Of a line; null: that is still to be added.
zr::SurfaceRecipe recipeOf(const Axis& axis, const Turn& turn, const Profile* line = nullptr)
{
    zr::SurfaceRecipe recipe{zr::SurfaceRecipe::Revolved,
                             {axis.point.x, axis.point.y, axis.point.z, axis.direction.x, axis.direction.y,
                              axis.direction.z, turn.angle, turn.start},
                             {},
                             {},
                             {},
                             turn.expression};
    if (line)
        recipe.sources.push_back(sourceOf(*line));
    return recipe;
}

// May turn the axis round. The first profile is seen as far as the pointer turns it.
std::optional<Turn> askTurn(Axis& axis, const Profile& first)
{
    enum { StartAngle = 1, Reverse, Expression };
    const bool mayFollow = surfacesFollow();
    Turn turn;
    const auto shown = [&]() -> std::unique_ptr<ZrDbEntity> {
        if (!first.area)
            return bodyOf(zr::shapeOf(recipeOf(axis, turn, &first)).shape);
        auto solid = std::make_unique<ZrDb3dSolid>();
        return revolve(*solid, *first.area, axis, turn) == Zorv::eOk ? std::move(solid) : nullptr;
    };
    for (;;) {
        const int status =
            askAngle(rcCoreMsg(mayFollow ? Message::AskTurnOrExpression : Message::AskTurn), turn.angle,
                     AngleKind::Included, inLocal(axis.point), shown, InputControl::AllowNull,
                     rcCoreMsg(mayFollow ? Message::TurnOrExpressionKeywords : Message::TurnKeywords));
        if (status == UDStatus::Null)
            turn.angle = fullTurn;
        if (status == UDStatus::Null || (status == UDStatus::Value && std::abs(turn.angle) > 1e-9)) {
            turn.angle = std::clamp(turn.angle, -fullTurn, fullTurn);
            return turn;
        }
        if (status == UDStatus::Value) {
            aprint(rcCoreMsg(Message::TurnIsZero));
        } else if (status == Reverse) {
            axis.direction.negate();
        } else if (status == Expression) {
            if (const auto measure = askMeasure()) {
                turn.angle = std::min(measure->value * std::numbers::pi / 180, fullTurn);
                turn.expression = measure->expression;
                return turn;
            }
            if (cancel())
                return {};
        } else if (status == StartAngle) {
            CZrGetUserInput start(InputControl::AllowNull, nullptr);
            start.prompt(rcCoreMsg(Message::AskStartOfTurn));
            if (const int answer = start.GetAngle(&turn.start); answer == UDStatus::Null)
                turn.start = 0;
            else if (answer != UDStatus::Value)
                return {};
        } else {
            return {};
        }
    }
}

} // namespace

void revolveCommand()
{
    const std::vector<Profile> profiles = askProfiles(Message::AskToRevolve, Takes::OpenToo);
    auto axis = profiles.empty() ? MaybeAxis() : askAxis();
    const auto turn = axis ? askTurn(*axis, profiles.front()) : std::nullopt;
    if (!turn)
        return;
    makeBodies(
        profiles,
        [&](ZrDb3dSolid& solid, const ZrDbRegion& area) { return revolve(solid, area, *axis, *turn); },
        recipeOf(*axis, *turn), axis->source);
}
