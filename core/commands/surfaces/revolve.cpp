/*
 * Revolves profiles about an axis into solids or surfaces. revolveCommand asks for profiles, axis
 * and turn in this order, and an empty answer to one of them ends the command. askTurn may still
 * reverse the axis, so the recipe and the solids are made only after it. Areas go through revolve,
 * lines through the recipe from recipeOf, and the preview takes the same two ways.
 */
#include <cmath>
#include <numbers>

#include "application/say.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "input/message_names.h"
#include "questions/questions.h"
#include "requests/meant_places.h"
#include "requests/prompts.h"
#include "requests/typed_places.h"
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
    Path line = {}; // that shows it; none: it was given
};
using MaybeAxis = std::optional<Axis>;

// The direction has length one and runs from the first point to the second; points that are one
// give no axis.
MaybeAxis between(const ZrGePoint3d& from, const ZrGePoint3d& to)
{
    if (from.isEqualTo(to)) {
        say(Message::AxisHasNoLength);
        return {};
    }
    return Axis{from, (to - from).normal()};
}

// From the end that is nearer to the click, or as it was drawn.
MaybeAxis ofObject()
{
    EntityPick pick;
    Path line;
    while (!line) {
        if (!askObject(Message::AskAxisObject, pick, {.isChanged = false}).isGiven())
            return {};
        line = pickedLine(pick);
        if (!line)
            say(Message::NotAnAxis);
    }
    const ZrGePoint3d start = line.curve->startPoint(), end = line.curve->endPoint();
    // Only the axis is turned, not the curve: recipeOf later compares the two. Without a place the
    // axis runs as drawn, and a closed curve, whose ends meet, gives none.
    const bool isAtEnd = pick.place && isMeantNearer(inWorld(*pick.place), end, start);
    MaybeAxis axis = isAtEnd ? between(end, start) : between(start, end);
    if (axis)
        axis->line = std::move(line);
    return axis;
}

// From straight above nobody sees how high what he clicks lies: then it means the profile's plane, unless he
// sees that from its edge.
LocalPoint placeOfAxis(const LocalPoint& given, const Profile& profile)
{
    const auto normal = profile.normal();
    if (!normal || !isSnappedTo() || saysHeight())
        return given;
    // The place moves along the user's up direction, so seen from above it stays where it was
    // clicked and only its height changes.
    const ZrGePlane plane(profile.middle(), *normal);
    return LocalPoint::fromWorld(inWorld(given).project(plane, inWorld(localUp)));
}

MaybeAxis askAxis(const Profile& first)
{
    constexpr std::pair<const wchar_t*, UserPoint> axes[] = {
        {L"X", {1, 0, 0}}, {L"Y", {0, 1, 0}}, {L"Z", {0, 0, 1}}};
    LocalPoint start, end;
    const Answer answer = askPoint(Message::AskAxisStart, start);
    if (answer.is(L"Object") || answer.isNothing())
        return ofObject();
    // These axes are the user's, through his origin: Y runs from his origin to his point 0, 1, 0,
    // both taken into the world.
    if (const auto* const axis = answer.rowIn(axes))
        return between(inWorld(UserPoint()), inWorld(axis->second));
    start = placeOfAxis(start, first);
    while (answer.isGiven() &&
           askPoint(Message::AskAxisEnd, end, {.from = start, .onlyMeasures = true, .isNeeded = true})
               .isGiven()) {
        end = placeOfAxis(end, first);
        // An end on the start is refused and asked for again. If it isn't asked again, between
        // finds no length, says so and gives no axis.
        if (!(end == start) || !refuseAndAskAgain(Message::PointsAreOne))
            return between(inWorld(start), inWorld(end));
    }
    return {};
}

struct Turn {
    double start = 0, angle = fullTurn;
    ZrString expression = {}; // of the angle
};

// The solid is first turned from where the area lies and then rotated as a whole. A start of 30
// degrees and an angle of 90 leave it between 30 and 120.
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
    // The order of the numbers is point, direction, angle, start.
    zr::SurfaceRecipe recipe{zr::SurfaceRecipe::Revolved,
                             {axis.point.x, axis.point.y, axis.point.z, axis.direction.x, axis.direction.y,
                              axis.direction.z, turn.angle, turn.start},
                             {},
                             {},
                             {},
                             turn.expression};
    if (line)
        recipe.sources.push_back(sourceOf(*line));
    if (axis.line) {
        const ZrGeVector3d drawn = axis.line.curve->endPoint() - axis.line.curve->startPoint();
        // The last number is 1 where the axis runs against its line, by a click near the end or by
        // Reverse. A line from 0, 0, 0 to 0, 0, 5 with the axis pointing down gives a product of
        // -5, and so 1.
        recipe.sources.push_back({axis.line.source, zr::SurfaceSource::Mark, axis.line.edge,
                                  drawn.dotProduct(axis.direction) < 0 ? 1 : 0});
    }
    return recipe;
}

// May turn the axis round. The first profile is seen as far as the pointer turns it.
std::optional<Turn> askTurn(Axis& axis, const Profile& first)
{
    const bool mayFollow = surfacesFollow();
    Turn turn;
    // Holds axis and turn by reference, so a reversed axis or a new start shows in the next
    // preview.
    const auto shown = [&]() -> std::unique_ptr<ZrDbEntity> {
        if (!first.area)
            return bodyOf(zr::shapeOf(recipeOf(axis, turn, &first)).shape);
        auto solid = std::make_unique<ZrDb3dSolid>();
        return revolve(*solid, *first.area, axis, turn) == Zorv::eOk ? std::move(solid) : nullptr;
    };
    const TurnsRound counted(axis.direction);
    for (;;) {
        const Answer answer =
            askAngle(mayFollow ? Message::AskTurnOrExpression : Message::AskTurn, turn.angle,
                     {.from = LocalPoint::fromWorld(axis.point), .preview = shown});
        if (answer.isNothing())
            turn.angle = fullTurn;
        if (answer.isNothing() || (answer.isGiven() && std::abs(turn.angle) > 1e-9)) {
            // More than one full turn is cut to one, either way round: 450 degrees become 360, and
            // -400 become -360.
            turn.angle = std::clamp(turn.angle, -fullTurn, fullTurn);
            return turn;
        }
        if (answer.isGiven()) {
            say(Message::TurnIsZero);
        } else if (answer.is(L"Reverse")) {
            // Changes the caller's axis, so the bodies made later turn the same way as the
            // preview.
            axis.direction.negate();
        } else if (answer.is(L"EXpression")) {
            if (const auto measure = askMeasure()) {
                // The measure comes in degrees, so 90 becomes half of pi. The expression is kept
                // beside the value and travels into the recipe.
                turn.angle = std::min(measure->value * std::numbers::pi / 180, fullTurn);
                turn.expression = measure->expression;
                return turn;
            }
            // Without a measure the angle is asked for again, unless the user cancelled.
            if (cancel())
                return {};
        } else if (!answer.is(L"STart") ||
                   !askAngle(Message::AskStartOfTurn, turn.start, {.byDefault = 0}).isGiven()) {
            return {};
        }
    }
}

} // namespace

void revolveCommand()
{
    const std::vector<Profile> profiles = askProfiles(Message::AskToRevolve, Takes::OpenToo);
    auto axis = profiles.empty() ? MaybeAxis() : askAxis(profiles.front());
    const auto turn = axis ? askTurn(*axis, profiles.front()) : std::nullopt;
    if (!turn)
        return;
    // May use the area unasked, as makeBodies calls this only for profiles that have one.
    const auto revolved = [&](ZrDb3dSolid& solid, const Profile& profile) {
        return revolve(solid, *profile.area, *axis, *turn);
    };
    // The recipe leaves out the line, which makeBodies adds for each profile. An axis that was
    // given, or that is an edge of a body, passes a null id, so nothing of it is offered for
    // deletion.
    makeBodies(profiles, revolved, recipeOf(*axis, *turn), axis->line.used(), Message::AxisCrossesProfile);
}
