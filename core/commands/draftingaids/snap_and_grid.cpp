// GRID and SNAP. In isometric style a spacing has two numbers that the user sees as one.
#include <cmath>
#include <numbers>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "coordinates/message_names.h"
#include "database/classic_print.h"
#include "draftingaids/drafting_modes.h"
#include "drawing/new_curves.h"
#include "questions/questions.h"
#include "regeneration/regenerate.h"
#include "requests/last_point.h"
#include "requests/prompts.h"
#include "variables/system_variables.h"
#include "viewports/view_setup.h"
#include "viewports/ZrViewport.h"

namespace
{
// From the one number the user sees to the pair that is stored: 10 becomes about 17.32 across and
// 5 up. shown() is the way back and must be changed together with this.
ZrGeVector2d isometric(double spacing)
{
    return {spacing * std::numbers::sqrt3, spacing / 2};
}

// Isometric pairs are read from y alone: 5 up gives 10 again. In the standard style x speaks for
// both, so a differing y is lost to callers that take only this number.
double shown(const ZrGeVector2d& spacing, bool isIsometric)
{
    return isIsometric ? 2 * spacing.y : spacing.x;
}

// Both numbers where they differ.
ZrString textOf(const ZrGeVector2d& spacing, bool isIsometric)
{
    // Standard 10 and 10 appear as "10", while 10 and 5 appear as "10, 5". An isometric pair
    // always differs and still appears as one number.
    return isIsometric || spacing.x == spacing.y ? ZrString::format(L"%.12q0", shown(spacing, isIsometric))
                                                 : ZrString::format(L"%.12q0, %.12q0", spacing.x, spacing.y);
}

void setPair(const wchar_t* variable, double x, double y)
{
    resbuf value{nullptr, RTPOINT, {}};
    value.value.pointValue[0] = x;
    value.value.pointValue[1] = y;
    zredSetVar(variable, &value);
}

// Both spacings, one after the other. "2x" is twice the base. False: cancelled.
bool askAspect(ZrGeVector2d& spacing, const ZrGeVector2d& base, unsigned askX, unsigned askY)
{
    // Answers are gathered in a copy. If the second question is cancelled, the first answer is
    // dropped with it and the caller's spacing is as before.
    ZrGeVector2d wanted = spacing;
    // Each row carries its question, the address of the number it fills and the base for "x"
    // answers. The address lets one loop write both coordinates.
    for (const auto& [question, number, unit] :
         {std::tuple(askX, &wanted.x, base.x), std::tuple(askY, &wanted.y, base.y)}) {
        double answer = 0;
        LengthUnit is = LengthUnit::Drawing;
        // The unit tells how the answer was typed. With a base of 5, "2x" comes as 2 with Times
        // and gives 10, while a plain 2 stays 2.
        if (!askDistance(question, answer, {.byDefault = *number, .notNegative = true, .unit = &is})
                 .isGiven())
            return false;
        *number = is == LengthUnit::Times ? answer * unit : answer;
    }
    spacing = wanted;
    return true;
}

// --- GRID

// Bits of GRIDDISPLAY. The answer is what the bit is then.
bool askGridDisplay(int bit, unsigned question)
{
    // The other bits must survive: with 3 stored, No for bit 2 leaves 1, and Yes for bit 4 gives
    // 7.
    const int now = getSysVarInt(L"GRIDDISPLAY");
    const Answer answer = askWord(question, {.byDefault = now & bit ? L"Yes" : L"No"});
    if (answer.isOption())
        setSysVarInt(L"GRIDDISPLAY", answer.is(L"Yes") ? now | bit : now & ~bit);
    // Without a chosen word the present state is returned, also after a cancel. A caller that goes
    // on to another question has to check cancel() itself.
    return answer.isOption() ? answer.is(L"Yes") : (now & bit) != 0;
}

void askMajor()
{
    int lines = 0;
    if (askInteger(Message::AskMajor, lines,
                   {.byDefault = getSysVarInt(L"GRIDMAJOR"), .least = 1, .most = 100})
            .isGiven())
        setSysVarInt(L"GRIDMAJOR", lines);
}

// False: nothing was asked for that shows the grid.
bool changeGrid(const Answer& answer, const ViewportSettings& settings)
{
    // Each of these is a single bit, since askGridDisplay() sets and clears them by mask.
    constexpr int beyondLimits = 1, adaptive = 2, subdivides = 4, follows = 8;
    // One value can't be kept for both ways.
    const bool keepsBoth =
        answer.isNothing() && !settings.isometricSnap && settings.gridUnit.x != settings.gridUnit.y;
    if (answer.is(L"Aspect") || keepsBoth) {
        // The base is the snap spacing, so "2x" means two snap steps here. Giving up leaves the
        // grid as it was, shown or hidden.
        ZrGeVector2d spacing = settings.gridUnit;
        if (!askAspect(spacing, settings.snapUnit, Message::AskGridX, Message::AskGridY))
            return false;
        setPair(L"GRIDUNIT", spacing.x, spacing.y);
    } else if (answer.is(L"OFF")) {
        // Must return false: after true, gridCmd() would switch the grid on again.
        setSysVarInt(L"GRIDMODE", 0);
        return false;
    } else if (answer.is(L"Snap")) {
        setPair(L"GRIDUNIT", 0, 0);
    } else if (answer.is(L"Major")) {
        askMajor();
    } else if (answer.is(L"Adaptive")) {
        // The second question makes sense only while the grid is adaptive. A cancelled first one
        // still reports true if the bit was set, hence the check of cancel().
        if (askGridDisplay(adaptive, Message::AskAdaptive) && !cancel())
            askGridDisplay(subdivides, Message::AskSubdivides);
    } else if (answer.is(L"Limits")) {
        askGridDisplay(beyondLimits, Message::AskBeyondLimits);
    } else if (answer.is(L"Follow")) {
        askGridDisplay(follows, Message::AskFollow);
    }
    // Enter with one spacing for both ways also arrives here as true, and so simply shows the
    // grid.
    return !answer.isCancelled();
}
} // namespace

// A distance is turned into a pair and stored, and whatever else is answered goes to changeGrid().
// Either way GRIDMODE is switched on last, after the spacing or option is settled.
void gridCmd()
{
    if (!GetCurVP())
        return;
    const ViewportSettings& settings = GetCurVP()->settings();
    const bool isIsometric = settings.isometricSnap;
    double distance = 0;
    LengthUnit unit = LengthUnit::Drawing;
    const Answer answer = askDistance(
        {isIsometric ? Message::AskIsometricGrid : Message::AskGrid, textOf(settings.gridUnit, isIsometric)},
        distance, {.unit = &unit});
    if (!answer.isGiven()) {
        if (changeGrid(answer, settings) && !cancel())
            setSysVarInt(L"GRIDMODE", 1);
        return;
    }
    // Times scales the snap pair as it is: snap 10 and 5 with "2x" gives 20 and 10. An isometric
    // snap is already a pair of the right shape and must not go through isometric() again.
    const ZrGeVector2d spacing = unit == LengthUnit::Times ? settings.snapUnit * distance
                                 : isIsometric             ? isometric(distance)
                                                           : ZrGeVector2d(distance, distance);
    // The question doesn't exclude negative numbers, so the finished pair is tested. Zero passes
    // and stores the same two zeros as the Snap option.
    if (spacing.x < 0 || spacing.y < 0) {
        refuseAnswer(Message::SpacingIsNegative);
        return;
    }
    setPair(L"GRIDUNIT", spacing.x, spacing.y);
    setSysVarInt(L"GRIDMODE", 1);
}

// --- SNAP

namespace
{
// Nothing is stored until both base and angle are answered, so a cancelled angle leaves the old
// base too.
void turnSnap()
{
    const ViewportSettings& settings = GetCurVP()->settings();
    // Filled with the present base, because an answer other than a cancel goes on with whatever is
    // in it.
    LocalPoint given = inUsersPlane(UserPoint(settings.snapBase.x, settings.snapBase.y, 0));
    const Answer place = askPoint({Message::AskSnapBase, settings.snapBase.x, settings.snapBase.y}, given);
    if (place.isCancelled())
        return;
    const UserPoint base = inUserSystem(given);
    double angle = 0;
    if (!askAngle(Message::AskSnapAngle, angle,
                  {.kind = AngleKind::Direction,
                   .byDefault = angleInPlane(settings.snapAngle),
                   .from = lastPoint(),
                   .showsSize = false})
             .isGiven())
        return;
    // The question was put in terms of the drawing plane, and this undoes the angleInPlane() of
    // its default before the angle is stored.
    angle = angleFromPlane(angle);
    setPair(L"SNAPBASE", base.x, base.y);
    // The result lies between minus and plus a quarter turn: 135 degrees becomes -45, and 90 stays
    // 90.
    const double same = std::remainder(angle, std::numbers::pi); // a grid looks so after half a turn
    setSysVarReal(L"SNAPANG", same);
    // Told only if the snap was really turned by half a turn. 135 became -45, which differs by 180
    // and is told; 350 became -10, which differs by a full turn and is the same direction.
    if (std::abs(same - angle) > 1e-9 && std::abs(std::abs(same - angle) - 2 * std::numbers::pi) > 1e-9)
        say(Message::SnapWasTurned, same);
}

// One for both ways. It stays when the user gives none.
void askSpacing(ZrGeVector2d& spacing, bool isIsometric)
{
    double distance = shown(spacing, isIsometric);
    // Zero is excluded here, unlike at the SNAP prompt itself, where it switches snap off. After
    // Aspect the spacing is its own base, so "2x" doubles it.
    const Answer answer = askDistance(
        {isIsometric ? Message::AskIsometricSpacing : Message::AskSnapSpacing, textOf(spacing, isIsometric)},
        distance, {.notZero = true, .notNegative = true});
    if (answer.isGiven())
        spacing = isIsometric ? isometric(distance) : ZrGeVector2d(distance, distance);
    else if (answer.is(L"Aspect"))
        askAspect(spacing, spacing, Message::AskSnapX, Message::AskSnapY);
}

// Changes the style and, through the reference, the snap spacing, which snapCmd() stores later.
// The grid's spacing is stored here, since nobody else does it.
void chooseStyle(ZrGeVector2d& spacing)
{
    const ViewportSettings& settings = GetCurVP()->settings();
    const bool was = settings.isometricSnap;
    const Answer answer = askWord(Message::AskSnapStyle, {.byDefault = was ? L"Isometric" : L"Standard"});
    if (answer.isCancelled())
        return;
    const bool wanted = answer.is(L"Isometric");
    // Keeps the number the user sees: 10 and 10 become 17.32 and 5 in isometric style, and those
    // become 10 and 10 again. Where x and y differ in standard style, only x is carried over.
    const auto converted = [&](const ZrGeVector2d& unit) {
        const double distance = shown(unit, was);
        return wanted ? isometric(distance) : ZrGeVector2d(distance, distance);
    };
    // Has to come before askSpacing(), which offers the present pair as its default and reads it
    // in the wanted style.
    if (wanted != was)
        spacing = converted(spacing);
    askSpacing(spacing, wanted);
    // A cancelled spacing also drops the new style. Here spacing may already be changed, but
    // snapCmd() checks cancel() again before it stores anything.
    if (cancel() || wanted == was)
        return;
    const ZrGeVector2d grid = converted(settings.gridUnit);
    setSysVarInt(L"SNAPSTYL", wanted);
    setPair(L"GRIDUNIT", grid.x, grid.y);
}

void chooseType()
{
    const bool isPolar = getSysVarInt(L"SNAPTYPE");
    const Answer answer = askWord(Message::AskSnapType, {.byDefault = isPolar ? L"Polar" : L"Grid"});
    double distance = getSysVarReal(L"POLARDIST");
    // Only polar snap has a distance. Enter keeps the old one and the type still changes; a cancel
    // here keeps the old type as well, by the check below.
    if (answer.is(L"Polar") &&
        askDistance({Message::AskPolarDistance, distance}, distance, {.notNegative = true}).isGiven())
        setSysVarReal(L"POLARDIST", distance);
    if (answer.isOption() && !cancel())
        setSysVarInt(L"SNAPTYPE", answer.is(L"Polar"));
}
} // namespace

// The branches mostly just prepare spacing and isOn, and the end stores both. As isOn starts out
// true, Rotate, Style, Type and Aspect switch snap on when they are completed.
void snapCmd()
{
    if (!GetCurVP())
        return;
    const ViewportSettings& settings = GetCurVP()->settings();
    const bool isIsometric = settings.isometricSnap;
    double distance = shown(settings.snapUnit, isIsometric);
    ZrGeVector2d spacing = settings.snapUnit;
    bool isOn = true;
    const Answer answer = askDistance(
        {isIsometric ? Message::AskIsometricSnap : Message::AskSnap, textOf(spacing, isIsometric)}, distance,
        {.notNegative = true});
    if (answer.isGiven()) {
        // Zero means off and leaves the stored spacing alone, so that a later ON finds it again.
        isOn = distance > 0;
        if (isOn)
            spacing = isIsometric ? isometric(distance) : ZrGeVector2d(distance, distance);
    } else if (answer.isNothing() || answer.is(L"ON")) {
        // Snap can't be on without a spacing in both directions, so one is asked for. If there is
        // still none, snap goes off.
        if (spacing.x <= 0 || spacing.y <= 0)
            askSpacing(spacing, isIsometric);
        isOn = spacing.x > 0 && spacing.y > 0;
    } else if (answer.is(L"OFF")) {
        isOn = false;
    } else if (answer.is(L"Rotate")) {
        turnSnap();
    } else if (answer.is(L"Style")) {
        chooseStyle(spacing);
    } else if (answer.is(L"Type")) {
        chooseType();
    } else if (answer.is(L"Legacy")) {
        const Answer legacy =
            askWord(Message::AskSnapLegacy, {.byDefault = getSysVarInt(L"SNAPGRIDLEGACY") ? L"Yes" : L"No"});
        if (legacy.isOption())
            setSysVarInt(L"SNAPGRIDLEGACY", legacy.is(L"Yes"));
        // This setting has nothing to do with spacing or mode, so the steps at the end are
        // skipped.
        return;
    } else if (!answer.is(L"Aspect") || !askAspect(spacing, spacing, Message::AskSnapX, Message::AskSnapY)) {
        // Also reached when Aspect was left halfway. A completed Aspect goes on below with both
        // numbers in spacing.
        return;
    }
    // turnSnap(), chooseStyle() and chooseType() return nothing, so this is where their being
    // cancelled is noticed.
    if (cancel())
        return;
    if (spacing != settings.snapUnit)
        setPair(L"SNAPUNIT", spacing.x, spacing.y);
    setSysVarInt(L"SNAPMODE", isOn);
    dsrot();
}
