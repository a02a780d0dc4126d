#include "draftingaids/drafting_modes.h"

#include <array>
#include <chrono>
#include <thread>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "commandloop/machine.h"
#include "coordinates/message_names.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/ZrDbHeader.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "regeneration/regenerate.h"
#include "settings/preference_block.h"
#include "variables/system_variables.h"
#include "viewports/view_setup.h"

namespace
{
constexpr int options = InputControl::AllowNull | InputControl::MatchKeywords;

void setPoint(const wchar_t* variable, const ZrGePoint3d& point)
{
    resbuf value{nullptr, RT3DPOINT, {}};
    std::copy_n(point.data(), 3, value.value.pointValue);
    zredSetVar(variable, &value);
}

ZrGePoint3d pointOf(const wchar_t* variable)
{
    resbuf value;
    if (zredGetVar(variable, &value) != ListStatus::Normal)
        return {};
    const double* point = value.value.pointValue;
    return {point[0], point[1], value.restype == RTPOINT ? 0 : point[2]};
}

// Asks which value a variable shall have; keyword n stands for n - 1. False: it is as it was.
bool choose(const wchar_t* variable, unsigned question, unsigned keywords, std::array<unsigned, 3> names)
{
    const int now = getSysVarInt(variable, 0);
    CZrGetUserInput input(options, rcCoreMsg(keywords));
    input.prompt(rcCoreMsg(question), rcCoreMsg(names.at(now)));
    const int answer = input.GetKeyword();
    return answer > 0 && answer - 1 != now && setSysVarInt(variable, answer - 1);
}

bool isOnSheet()
{
    return csps == &psps;
}
} // namespace

bool vonoff(const wchar_t* variable)
{
    const bool isOn = getSysVarInt(variable, 0) != 0;
    CZrGetUserInput input(options, rcCoreMsg(Message::OnOffKeywords));
    input.prompt(rcCoreMsg(Message::AskOnOff), rcCoreMsg(isOn ? Message::OnWord : Message::OffWord));
    const int answer = input.GetKeyword();
    const bool wanted = answer == 1;
    return answer > 0 && wanted != isOn && setSysVarInt(variable, wanted);
}

void orthoCmd()
{
    vonoff(L"ORTHOMODE");
}

void fillCmd()
{
    vonoff(L"FILLMODE");
}

void qtextCmd()
{
    if (vonoff(L"QTEXTMODE"))
        setrgpend();
}

void blipmodeCmd()
{
    vonoff(L"BLIPMODE");
}

void dragmodeCmd()
{
    choose(L"DRAGMODE", Message::AskDragMode, Message::DragKeywords,
           {Message::DragOff, Message::DragOn, Message::DragAuto});
}

void ccATTDISP()
{
    if (choose(L"ATTMODE", Message::AskAttributeDisplay, Message::AttributeKeywords,
               {Message::AttributesHidden, Message::AttributesNormal, Message::AttributesShown}))
        cregen();
}

void isoplane()
{
    constexpr unsigned names[] = {Message::IsoplaneLeft, Message::IsoplaneTop, Message::IsoplaneRight};
    const int now = getSysVarInt(L"SNAPISOPAIR", 0);
    const int next = (now + 1) % 3;
    CZrGetUserInput input(options, rcCoreMsg(Message::IsoplaneKeywords));
    input.prompt(rcCoreMsg(Message::AskIsoplane), rcCoreMsg(names[next]));
    const int answer = input.GetKeyword();
    if (answer < 1 && answer != UDStatus::Null)
        return;
    const int plane = answer == UDStatus::Null ? next : answer - 1;
    if (!setSysVarInt(L"SNAPISOPAIR", plane))
        return;
    if (muttering())
        aprintf(rcCoreMsg(Message::IsoplaneNow), rcCoreMsg(names[plane]));
    dsrot();
}

void baseCmd()
{
    constexpr const wchar_t* variable = L"INSBASE"; // of the space that the user works in
    const ZrGePoint3d base = pointOf(variable);
    CZrGetUserInput input(InputControl::AllowNull | InputControl::ThreeDimensionalPoint, nullptr);
    input.prompt(rcCoreMsg(Message::AskInsertionBase), base.x, base.y, base.z);
    ZrGePoint3d local;
    if (input.GetPoint(local.data()) != UDStatus::Value)
        return;
    ZrGePoint3d wanted;
    cvltu(local.data(), wanted.data());
    if (std::abs(wanted.z) >= 1e-6 && muttering())
        aprint(rcCoreMsg(Message::BaseIsOffPlane));
    setPoint(variable, wanted);
}

void elevCmd()
{
    const auto ask = [](unsigned question, double& value) {
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        input.prompt(rcCoreMsg(question), value);
        double wanted = value;
        const int status = input.GetDistance(&wanted);
        if (status == UDStatus::Value)
            value = wanted;
        return status == UDStatus::Value || status == UDStatus::Null;
    };
    double elevation = getSysVarReal(L"ELEVATION"), thickness = getSysVarReal(L"THICKNESS");
    if (!ask(Message::AskElevation, elevation) || !ask(Message::AskThickness, thickness))
        return;
    setSysVarReal(L"ELEVATION", elevation);
    setSysVarReal(L"THICKNESS", thickness);
}

void idCmd()
{
    CZrGetUserInput input(
        InputControl::AllowNull | InputControl::ThreeDimensionalPoint | InputControl::NoLimitsCheck, nullptr);
    input.prompt(rcCoreMsg(Message::AskPointToName));
    ZrGePoint3d point;
    if (input.GetPoint(point.data()) != UDStatus::Value || !muttering())
        return;
    cvltu(point.data(), point.data());
    aprintf(rcCoreMsg(Message::PointCoordinates), point.x, point.y, point.z);
}

void delayCmd()
{
    CZrGetUserInput input(InputControl::AllowNull | InputControl::NotNegative, nullptr);
    input.prompt(rcCoreMsg(Message::AskDelay));
    int milliseconds = 0;
    if (input.GetInt(milliseconds, -32768, 32767) != UDStatus::Value)
        return;
    using Clock = std::chrono::steady_clock;
    constexpr Clock::duration slice = std::chrono::milliseconds(100);
    const Clock::time_point end = Clock::now() + std::chrono::milliseconds(milliseconds);
    while (Clock::now() < end && !usrbrk())
        std::this_thread::sleep_for(std::min(slice, end - Clock::now()));
}

namespace
{
struct Corners {
    ZrGePoint3d lower, upper;
};

// False: the user has ended the command, or switched the check.
bool askCorners(Corners& corners, bool sheet)
{
    CZrGetUserInput first(options | InputControl::NoLimitsCheck, rcCoreMsg(Message::LimitsKeywords));
    first.prompt(rcCoreMsg(Message::AskLowerLeft),
                 rcCoreMsg(sheet ? Message::PaperSpace : Message::ModelSpace), corners.lower.x,
                 corners.lower.y);
    const int lower = first.GetPoint(corners.lower.data());
    if (lower > 0)
        setSysVarInt(L"LIMCHECK", lower == 1);
    if (lower != UDStatus::Value && lower != UDStatus::Null)
        return false;
    CZrGetUserInput second(InputControl::AllowNull | InputControl::NoLimitsCheck, nullptr);
    second.prompt(rcCoreMsg(Message::AskUpperRight), corners.upper.x, corners.upper.y);
    const int upper = second.GetPoint(corners.upper.data());
    return upper == UDStatus::Value || (upper == UDStatus::Null && lower == UDStatus::Value);
}

bool sheetIsShown()
{
    return prefs().ShowPaperBackground;
}
} // namespace

void limitsc()
{
    ZrDbUcsPlane users;
    savecs(users);
    worldcs(); // limits belong to the world
    const Corners before{pointOf(L"LIMMIN"), pointOf(L"LIMMAX")};
    for (Corners corners = before; askCorners(corners, isOnSheet()); corners = before) {
        if (isOnSheet() && sheetIsShown()) {
            aprint(rcCoreMsg(Message::NoCornersOnSheet));
            break;
        }
        if (corners.lower.x < corners.upper.x && corners.lower.y < corners.upper.y) {
            setPoint(L"LIMMIN", corners.lower);
            setPoint(L"LIMMAX", corners.upper);
            break;
        }
        refuseAnswer(Message::CornersInWrongOrder);
    }
    restcs(users);
}
