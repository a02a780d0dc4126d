/*
 * Asks which objects may bound a traced area, whether islands count and what kind of object is
 * made, and keeps the answers in the caller's TraceChoice and in system variables.
 * askTraceOptions() puts these questions in turn until the user leaves; a false from one of them
 * ends it. Each question stores its setting only after its last answer, which is why a cancelled
 * one leaves things as they were.
 */
#include "boundaries/trace_options.h"

#include <cmath>

#include "application/alerts.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "boundaries/message_names.h"
#include "database/classic_print.h"
#include "drawing/new_curves.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "selected/document_selections.h"
#include "selected/SSet.h"
#include "selection/ZrEidSelHandler.h"
#include "variables/system_variables.h"

bool askBoundarySet(TraceChoice& choice)
{
    say(choice.among.isEmpty() ? Message::BoundaryIsAll : Message::BoundaryIsChosen);
    const Answer answer = askWord(Message::AskBoundarySet, {.byDefault = L"Everything"});
    if (answer.isCancelled())
        return false;
    // An answer other than New empties the set. If New selects nothing and the user hasn't
    // cancelled, the question still counts as answered: the former set stays, and HATCHBOUNDSET
    // isn't written.
    if (!answer.is(L"New"))
        choice.among = {};
    else if (ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace, RejectBit::ForReading) > 0)
        choice.among = documentSelections()->previous.ids();
    else
        return !cancel();
    ZrRxVariablesDictionary::setInt16(L"HATCHBOUNDSET", !choice.among.isEmpty());
    return true;
}

static bool askRay(ZrGeVector2d& ray)
{
    constexpr std::pair<const wchar_t*, ZrGeVector2d> ways[] = {
        {L"Nearest", {0, 0}}, {L"+X", {1, 0}}, {L"-X", {-1, 0}}, {L"+Y", {0, 1}}, {L"-Y", {0, -1}}};
    // Angle stands for directions that no row matches: a ray of (0, 1) is offered as +Y, one at 30
    // degrees as Angle.
    const wchar_t* now = L"Angle";
    for (const auto& [name, way] : ways)
        if (ray.isEqualTo(way))
            now = name;
    const Answer answer = askWord({Message::AskRay, now});
    if (answer.is(L"Angle")) {
        double direction = 0;
        if (!askAngle(Message::AskRayAngle, direction, {.kind = AngleKind::Direction}).isGiven())
            return false;
        ray = {std::cos(direction), std::sin(direction)};
    } else if (const auto* const way = answer.rowIn(ways)) {
        ray = way->second;
    }
    return !answer.isCancelled();
}

bool askIslands(TraceChoice& choice)
{
    const Answer answer = askYesNo(Message::AskIslands, getSysVarInt(L"HPISLANDDETECTIONMODE") != 0);
    const bool wantsIslands = answer.is(L"Yes");
    // The ray is needed only without islands, so Yes keeps the former one. It is asked for before
    // the mode is stored; a cancel there must not leave the mode changed.
    if (answer.isCancelled() || (!wantsIslands && !askRay(choice.ray)))
        return false;
    setSysVarInt(L"HPISLANDDETECTIONMODE", wantsIslands);
    return true;
}

static bool askObjectType()
{
    constexpr const wchar_t* types[] = {L"Region", L"Polyline"};
    const Answer answer =
        askWord(Message::AskObjectType, {.byDefault = types[getSysVarInt(L"HPBOUND") != 0]});
    // The place in the list is the value stored, Region 0 and Polyline 1, so the order of types
    // must not change.
    if (answer.isOption())
        setSysVarInt(L"HPBOUND", answer.placeIn(types));
    return answer.isOption();
}

bool askTraceOptions(TraceChoice& choice)
{
    for (;;) {
        const Answer answer = askWord(Message::AskTraceOption, {.byDefault = L"eXit"});
        const bool goesOn = answer.is(L"Boundary") ? askBoundarySet(choice)
                            : answer.is(L"Island") ? askIslands(choice)
                            : answer.is(L"Object") ? askObjectType()
                                                   : false;
        // Tested before goesOn, which is false for eXit as well and would make it look cancelled.
        if (answer.is(L"eXit"))
            return true;
        if (!goesOn || cancel())
            return false;
    }
}
