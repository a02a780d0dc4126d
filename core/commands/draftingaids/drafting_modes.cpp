/*
 * Commands that take their default from a system variable, ask the user and write the answer back.
 * For variables whose words stand for 0, 1, 2, choose does the whole round; points pass through
 * pointOf and setPoint. INSBASE has its own handler here, b_insbase, which picks the space and
 * converts between the world and the user's system. The limits are asked for in the world's
 * system, and the user's own is put back afterwards. The commands for naming a point and for
 * waiting write no variable.
 */
#include "draftingaids/drafting_modes.h"

#include <chrono>
#include <thread>
#include <vector>

#include "application/current_drawing.h"
#include "application/say.h"
#include "coordinates/message_names.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/ZrDbHeader.h"
#include "display/display_queue.h"
#include "display/display_services.h"
#include "questions/questions.h"
#include "settings/preference_block.h"
#include "throat/machine.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "viewports/view_setup.h"

namespace
{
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
    // An RTPOINT has two numbers, so the third is not read and z is 0.
    return {point[0], point[1], value.restype == RTPOINT ? 0 : point[2]};
}

// Asks which value a variable shall have: the names stand for 0, 1, 2. False: it is as it was.
bool choose(const wchar_t* variable, unsigned question, const std::vector<const wchar_t*>& names)
{
    const int now = getSysVarInt(variable, 0);
    // The value is the place of its word: DRAGMODE at 2 offers "Auto". A value beyond the list
    // makes at() throw, so names must cover whatever the variable can hold.
    const Answer answer = askWord(question, {.byDefault = names.at(static_cast<std::size_t>(now))});
    const int wanted = answer.placeIn(names);
    // A negative place means that no listed word was given. The value it has already isn't written
    // again, and counts as no change.
    return wanted >= 0 && wanted != now && setSysVarInt(variable, wanted);
}

bool isOnSheet()
{
    return csps == &psps;
}
} // namespace

bool vonoff(const wchar_t* variable)
{
    return choose(variable, Message::AskOnOff, {L"OFF", L"ON"});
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
    vonoff(L"QTEXTMODE");
}

void blipmodeCmd()
{
    vonoff(L"BLIPMODE");
}

void dragmodeCmd()
{
    choose(L"DRAGMODE", Message::AskDragMode, {L"OFF", L"ON", L"Auto"});
}

void ccATTDISP()
{
    choose(L"ATTMODE", Message::AskAttributeDisplay, {L"OFF", L"Normal", L"ON"});
}

void isoplane()
{
    // Both lists run in the order of SNAPISOPAIR: 0, 1, 2. The first is what the user types, the
    // second what he is told.
    constexpr const wchar_t* options[] = {L"Left", L"Top", L"Right"};
    constexpr unsigned names[] = {Message::IsoplaneLeft, Message::IsoplaneTop, Message::IsoplaneRight};
    // Enter moves on to the next plane and round again: from 0 to 1, from 1 to 2, and from 2 to (2
    // + 1) % 3 = 0.
    const int next = (getSysVarInt(L"SNAPISOPAIR") + 1) % 3;
    const Answer answer = askWord(Message::AskIsoplane, {.byDefault = options[next]});
    const int plane = answer.placeIn(options);
    if (plane < 0 || !setSysVarInt(L"SNAPISOPAIR", plane))
        return;
    if (muttering())
        say(Message::IsoplaneNow, rcCoreMsg(names[plane]));
    dsrot();
}

// Of the space that the user works in, as the current system counts.
bool b_insbase(bool set, const asymb&, SysvarValue& value)
{
    ZrDbHeader* const header = activeHeader();
    if (!header)
        return false;
    const bool isSheet = workingInPaperSpace();
    // Model space and paper space have a base each in the header.
    ZrGePoint3d base = isSheet ? header->pinsbase() : header->insbase();
    if (!set) {
        // The header counts in the world. Reading turns that into the user's system, and setting,
        // below, does the reverse, so the same base reads differently once the user's system has
        // changed.
        cvwtu(base.data(), value.point.data());
        return true;
    }
    cvutw(value.point.data(), base.data());
    return (isSheet ? header->setPinsbase(base) : header->setInsbase(base)) == Zorv::eOk;
}

void baseCmd()
{
    constexpr const wchar_t* variable = L"INSBASE";
    const ZrGePoint3d base = pointOf(variable);
    LocalPoint local;
    if (!askPoint({Message::AskInsertionBase, base.x, base.y, base.z}, local).isGiven())
        return;
    const ZrGePoint3d wanted = inUserSystem(local).numbers();
    // Merely a notice: a base with z = 0.5 is announced and still set. Less than 1e-6 passes as
    // rounding from the conversions.
    if (std::abs(wanted.z) >= 1e-6 && muttering())
        say(Message::BaseIsOffPlane);
    // Goes by way of the variable, so that b_insbase turns the point back into the world and
    // stores it for the right space.
    setPoint(variable, wanted);
}

void elevCmd()
{
    double elevation = getSysVarReal(L"ELEVATION"), thickness = getSysVarReal(L"THICKNESS");
    // Both questions come before either value is written: who gives up at the thickness keeps his
    // old elevation too.
    if (!askDistance(Message::AskElevation, elevation, {.byDefault = elevation}).isGiven() ||
        !askDistance(Message::AskThickness, thickness, {.byDefault = thickness}).isGiven())
        return;
    setSysVarReal(L"ELEVATION", elevation);
    setSysVarReal(L"THICKNESS", thickness);
}

void idCmd()
{
    LocalPoint given;
    // muttering() is tested last, so the point is asked for even when nothing will be printed.
    if (!askPoint(Message::AskPointToName, given, {.onlyMeasures = true}).isGiven() || !muttering())
        return;
    const UserPoint point = inUserSystem(given);
    say(Message::PointCoordinates, point.x, point.y, point.z);
}

void delayCmd()
{
    int milliseconds = 0;
    if (!askInteger(Message::AskDelay, milliseconds, {.least = 0, .most = 32767}).isGiven())
        return;
    synchZorvDisplay(true);
    zredUpdateDisplay(); // whoever lets a script wait wants to look at what it has drawn
    using Clock = std::chrono::steady_clock;
    // Waiting goes in slices, so that the user can break it off within about a tenth of a second.
    // A delay of 250 ms sleeps 100, 100 and then the remaining 50 or so.
    constexpr Clock::duration slice = std::chrono::milliseconds(100);
    const Clock::time_point end = Clock::now() + std::chrono::milliseconds(milliseconds);
    while (Clock::now() < end && !usrbrk())
        std::this_thread::sleep_for(std::min(slice, end - Clock::now()));
}

namespace
{
// Both in the world, as LIMMIN and LIMMAX are read and written here.
struct Corners {
    ZrGePoint3d lower, upper;
};

// The user draws in the world meanwhile. False: he has ended the command, or switched the check.
bool askCorners(Corners& corners, bool sheet)
{
    LocalPoint lower = LocalPoint::fromWorld(corners.lower), upper = LocalPoint::fromWorld(corners.upper);
    const Answer first =
        askPoint({Message::AskLowerLeft, rcCoreMsg(sheet ? Message::PaperSpace : Message::ModelSpace),
                  lower.x, lower.y},
                 lower, {.onlyMeasures = true});
    // ON gives 1 and any other option 0. Switching the check ends the command without touching the
    // corners.
    if (first.isOption())
        setSysVarInt(L"LIMCHECK", first.is(L"ON"));
    if (first.isOption() || first.isCancelled())
        return false;
    const Answer second = askPoint({Message::AskUpperRight, upper.x, upper.y}, upper, {.onlyMeasures = true});
    corners = {inWorld(lower), inWorld(upper)};
    // Enter at the second question keeps the old upper corner, which is worth storing only if the
    // first one was given. Enter at both changes nothing and ends the command.
    return second.isGiven() || (second.isNothing() && first.isGiven());
}

bool sheetIsShown()
{
    return prefs().ShowPaperBackground;
}
} // namespace

void limitsc()
{
    ZrDbUcsPlane users;
    // Between here and putUcsBack the user's system is replaced. The loop is therefore left by
    // break or by its condition, never by a return, which would leave him in the world's system.
    keepUcs(users);
    useWorldUcs(); // limits belong to the world
    const Corners before{pointOf(L"LIMMIN"), pointOf(L"LIMMAX")};
    // Each new round starts from the limits as they were, so a refused pair of corners doesn't
    // turn up as the next default.
    for (Corners corners = before; askCorners(corners, isOnSheet()); corners = before) {
        // Tested after the question, because the limits check can still be switched on a shown
        // sheet: askCorners has dealt with that by then.
        if (isOnSheet() && sheetIsShown()) {
            say(Message::NoCornersOnSheet);
            break;
        }
        // Both sides need a length: (0,0) and (12,9) pass, while (0,0) and (12,0) are refused and
        // asked for again.
        if (corners.lower.x < corners.upper.x && corners.lower.y < corners.upper.y) {
            setPoint(L"LIMMIN", corners.lower);
            setPoint(L"LIMMAX", corners.upper);
            break;
        }
        refuseAnswer(Message::CornersInWrongOrder);
    }
    putUcsBack(users);
}

// Exists for its initialiser, which registers the handler before any command runs.
[[maybe_unused]] static const bool areHandled = handleVariables({{L"INSBASE", b_insbase}});
