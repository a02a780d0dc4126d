// GRID and SNAP. In isometric style a spacing has two numbers that the user sees as one.
#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "coordinates/message_names.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "draftingaids/drafting_modes.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "regeneration/regenerate.h"
#include "variables/system_variables.h"
#include "viewports/view_setup.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr int options = InputControl::AllowNull | InputControl::MatchKeywords;

ZrGeVector2d isometric(double spacing)
{
    return {spacing * std::numbers::sqrt3, spacing / 2};
}

double shown(const ZrGeVector2d& spacing, bool isIsometric)
{
    return isIsometric ? 2 * spacing.y : spacing.x;
}

void setPair(const wchar_t* variable, double x, double y)
{
    resbuf value{nullptr, RTPOINT, {}};
    value.value.pointValue[0] = x;
    value.value.pointValue[1] = y;
    zredSetVar(variable, &value);
}

int keyword(unsigned question, unsigned keywords, unsigned now)
{
    CZrGetUserInput input(options, rcCoreMsg(keywords));
    input.prompt(rcCoreMsg(question), rcCoreMsg(now));
    return input.GetKeyword();
}

// Both spacings, one after the other. "2x" is twice the base. False: cancelled.
bool askAspect(ZrGeVector2d& spacing, const ZrGeVector2d& base, unsigned askX, unsigned askY)
{
    ZrGeVector2d wanted = spacing;
    for (const auto& [question, number, unit] :
         {std::tuple(askX, &wanted.x, base.x), std::tuple(askY, &wanted.y, base.y)}) {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::NotNegative, nullptr);
        input.prompt(rcCoreMsg(question), *number);
        MeasuredDistance answer;
        const int status = input.GetDistanceOrTimesMultiplier(&input.packet(), &answer);
        if (status == UDStatus::Value)
            *number = answer.kind == MeasuredDistance::Multiplier ? answer.value * unit : answer.value;
        else if (status != UDStatus::Null)
            return false;
    }
    spacing = wanted;
    return true;
}

// --- GRID

enum GridKeyword { On = 1, Off, FollowsSnap, Major, Adaptive, Limits, Follow, Aspect };

// Bits of GRIDDISPLAY. The answer is what the bit is then.
bool askGridDisplay(int bit, unsigned question)
{
    const int now = getSysVarInt(L"GRIDDISPLAY", 0);
    const int answer =
        keyword(question, Message::YesNoKeywords, now & bit ? Message::YesWord : Message::NoWord);
    if (answer < 1)
        return now & bit;
    setSysVarInt(L"GRIDDISPLAY", answer == 1 ? now | bit : now & ~bit);
    return answer == 1;
}

void askMajor()
{
    int lines = getSysVarInt(L"GRIDMAJOR", 5);
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(Message::AskMajor), lines);
    if (input.GetInt(lines, 1, 100) == UDStatus::Value)
        setSysVarInt(L"GRIDMAJOR", lines);
}

// False: nothing was asked for that shows the grid.
bool changeGrid(int answer, const ViewportSettings& settings)
{
    constexpr int beyondLimits = 1, adaptive = 2, subdivides = 4, follows = 8;
    ZrGeVector2d spacing = settings.gridUnit;
    switch (answer) {
    case UDStatus::Null:
    case On: return true;
    case Off: setSysVarInt(L"GRIDMODE", 0); return false;
    case FollowsSnap: setPair(L"GRIDUNIT", 0, 0); return true;
    case Major: askMajor(); return true;
    case Adaptive:
        if (askGridDisplay(adaptive, Message::AskAdaptive) && !cancel())
            askGridDisplay(subdivides, Message::AskSubdivides);
        return true;
    case Limits: askGridDisplay(beyondLimits, Message::AskBeyondLimits); return true;
    case Follow: askGridDisplay(follows, Message::AskFollow); return true;
    case Aspect:
        if (!askAspect(spacing, settings.snapUnit, Message::AskGridX, Message::AskGridY))
            return false;
        setPair(L"GRIDUNIT", spacing.x, spacing.y);
        return true;
    default: return false;
    }
}
} // namespace

void gridCmd()
{
    if (!GetCurVP())
        return;
    const ViewportSettings& settings = GetCurVP()->settings();
    const bool isIsometric = settings.isometricSnap;
    CZrGetUserInput input(options, rcCoreMsg(isIsometric ? Message::GridKeywordsIso : Message::GridKeywords));
    input.prompt(rcCoreMsg(Message::AskGrid), isIsometric ? L"" : rcCoreMsg(Message::AspectOption),
                 shown(settings.gridUnit, isIsometric));
    MeasuredDistance answer;
    int status = input.GetDistanceOrTimesMultiplier(&input.packet(), &answer);
    if (status == UDStatus::Null && !isIsometric && settings.gridUnit.x != settings.gridUnit.y)
        status = Aspect; // one value can't be kept for both
    if (status != UDStatus::Value) {
        if (changeGrid(status, settings) && !cancel())
            setSysVarInt(L"GRIDMODE", 1);
        return;
    }
    const ZrGeVector2d spacing = answer.kind == MeasuredDistance::Multiplier
                                     ? settings.snapUnit * answer.value
                                 : isIsometric ? isometric(answer.value)
                                               : ZrGeVector2d(answer.value, answer.value);
    if (spacing.x < 0 || spacing.y < 0) {
        input.badinput(rcCoreMsg(Message::SpacingIsNegative), false);
        return;
    }
    setPair(L"GRIDUNIT", spacing.x, spacing.y);
    setSysVarInt(L"GRIDMODE", 1);
}

// --- SNAP

namespace
{
void turnSnap()
{
    const ViewportSettings& settings = GetCurVP()->settings();
    CZrGetUserInput first(InputControl::AllowNull, nullptr);
    first.prompt(rcCoreMsg(Message::AskSnapBase), settings.snapBase.x, settings.snapBase.y);
    ZrGePoint3d base(settings.snapBase.x, settings.snapBase.y, 0);
    int status = first.GetPoint(base.data());
    if (status == UDStatus::Value)
        cvltu(base.data(), base.data());
    else if (status != UDStatus::Null)
        return;
    CZrGetUserInput second(InputControl::AllowNull | InputControl::FromLastPoint, nullptr);
    second.prompt(rcCoreMsg(Message::AskSnapAngle), settings.snapAngle);
    double angle = settings.snapAngle;
    status = second.GetOrientationAngle(&angle);
    if (status == UDStatus::Value)
        angle = angleFromPlane(angle);
    if (status != UDStatus::Value && status != UDStatus::Null)
        return;
    setPair(L"SNAPBASE", base.x, base.y);
    const double same = std::remainder(angle, std::numbers::pi); // a grid looks so after half a turn
    setSysVarReal(L"SNAPANG", same);
    if (std::abs(same - angle) > 1e-9 && std::abs(std::abs(same - angle) - 2 * std::numbers::pi) > 1e-9)
        aprintf(rcCoreMsg(Message::SnapWasTurned), same);
}

// One for both ways. It stays when the user gives none.
void askSpacing(ZrGeVector2d& spacing, bool isIsometric)
{
    double distance = shown(spacing, isIsometric);
    CZrGetUserInput input(InputControl::AllowNull | InputControl::NotNegative | InputControl::NotZero,
                          nullptr);
    input.prompt(rcCoreMsg(Message::AskSnapSpacing), distance);
    if (input.GetDistance(&distance) == UDStatus::Value)
        spacing = isIsometric ? isometric(distance) : ZrGeVector2d(distance, distance);
}

void chooseStyle(ZrGeVector2d& spacing)
{
    const ViewportSettings& settings = GetCurVP()->settings();
    const bool was = settings.isometricSnap;
    const int answer = keyword(Message::AskSnapStyle, Message::SnapStyleKeywords,
                               was ? Message::IsometricWord : Message::StandardWord);
    if (cancel())
        return;
    const bool wanted = answer < 1 ? was : answer == 2;
    const auto converted = [&](const ZrGeVector2d& unit) {
        const double distance = shown(unit, was);
        return wanted ? isometric(distance) : ZrGeVector2d(distance, distance);
    };
    if (wanted != was)
        spacing = converted(spacing);
    askSpacing(spacing, wanted);
    if (cancel() || wanted == was)
        return;
    const ZrGeVector2d grid = converted(settings.gridUnit);
    setSysVarInt(L"SNAPSTYL", wanted);
    setPair(L"GRIDUNIT", grid.x, grid.y);
}

void chooseType()
{
    const bool isPolar = getSysVarInt(L"SNAPTYPE", 0);
    const int answer = keyword(Message::AskSnapType, Message::SnapTypeKeywords,
                               isPolar ? Message::PolarWord : Message::GridWord);
    if (answer == 1 || (isPolar && answer == UDStatus::Null)) {
        double distance = getSysVarReal(L"POLARDIST");
        CZrGetUserInput input(InputControl::AllowNull | InputControl::NotNegative, nullptr);
        input.prompt(rcCoreMsg(Message::AskPolarDistance), distance);
        if (input.GetDistance(&distance) == UDStatus::Value)
            setSysVarReal(L"POLARDIST", distance);
    }
    if (answer > 0 && !cancel())
        setSysVarInt(L"SNAPTYPE", answer == 1);
}
} // namespace

void snapCmd()
{
    if (!GetCurVP())
        return;
    enum { On = 1, Off, Rotate, Style, Type, Aspect };
    const ViewportSettings& settings = GetCurVP()->settings();
    const bool isIsometric = settings.isometricSnap;
    CZrGetUserInput input(options | InputControl::NotNegative,
                          rcCoreMsg(isIsometric ? Message::SnapKeywordsIso : Message::SnapKeywords));
    double distance = shown(settings.snapUnit, isIsometric);
    input.prompt(rcCoreMsg(Message::AskSnap), isIsometric ? L"" : rcCoreMsg(Message::AspectOption), distance);
    ZrGeVector2d spacing = settings.snapUnit;
    bool isOn = true;
    switch (input.GetDistance(&distance)) {
    case UDStatus::Value:
        isOn = distance > 0;
        if (isOn)
            spacing = isIsometric ? isometric(distance) : ZrGeVector2d(distance, distance);
        break;
    case UDStatus::Null:
    case On:
        if (spacing.x <= 0 || spacing.y <= 0)
            askSpacing(spacing, isIsometric);
        isOn = spacing.x > 0 && spacing.y > 0;
        break;
    case Off: isOn = false; break;
    case Rotate: turnSnap(); break;
    case Style: chooseStyle(spacing); break;
    case Type: chooseType(); break;
    case Aspect:
        if (!askAspect(spacing, spacing, Message::AskSnapX, Message::AskSnapY))
            return;
        break;
    default: return;
    }
    if (cancel())
        return;
    if (spacing != settings.snapUnit)
        setPair(L"SNAPUNIT", spacing.x, spacing.y);
    setSysVarInt(L"SNAPMODE", isOn);
    dsrot();
}
