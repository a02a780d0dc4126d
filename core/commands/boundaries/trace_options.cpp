#include "boundaries/trace_options.h"

#include <cmath>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "boundaries/message_names.h"
#include "database/classic_print.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/keyword_question.h"
#include "input/keyword_text.h"
#include "input/prompts.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "selection/document_selections.h"
#include "selection/SSet.h"
#include "selection/ZrEidSelHandler.h"
#include "variables/system_variables.h"

bool askBoundarySet(TraceChoice& choice)
{
    enum Option { New = 1, Everything };
    aprintf(rcCoreMsg(choice.among.isEmpty() ? Message::BoundaryIsAll : Message::BoundaryIsChosen));
    const int chosen = askKeyword(Message::AskBoundarySet, Message::BoundarySetKeywords);
    if (chosen == UDStatus::Cancelled)
        return false;
    if (chosen != New)
        choice.among = {};
    else if (ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace) > 0)
        choice.among = documentSelections()->previous.ids();
    else
        return !cancel();
    ZrRxVariablesDictionary::setInt16(L"HATCHBOUNDSET", !choice.among.isEmpty());
    return true;
}

static bool askRay(ZrGeVector2d& ray)
{
    constexpr ZrGeVector2d ways[] = {{0, 0}, {1, 0}, {-1, 0}, {0, 1}, {0, -1}};
    constexpr int angle = static_cast<int>(std::size(ways)) + 1;
    const ZrString names = rcCoreMsg(Message::RayKeywords);
    int now = angle;
    for (int i = 1; i < angle; ++i)
        if (ray.isEqualTo(ways[i - 1]))
            now = i;
    const int chosen = askKeyword(ZrString::format(rcCoreMsg(Message::AskRay), nthGlobalKeyword(names, now)),
                                  Message::RayKeywords);
    if (chosen == angle) {
        double direction = 0;
        if (askAngle(rcCoreMsg(Message::AskRayAngle), direction, AngleKind::Direction, {}, {}) !=
            UDStatus::Value)
            return false;
        ray = {std::cos(direction), std::sin(direction)};
    } else if (chosen > 0) {
        ray = ways[chosen - 1];
    }
    return chosen != UDStatus::Cancelled;
}

bool askIslands(TraceChoice& choice)
{
    const bool wantsIslands =
        yorn1(rcCoreMsg(Message::AskIslands), getSysVarInt(L"HPISLANDDETECTIONMODE", 1));
    if (cancel() || (!wantsIslands && !askRay(choice.ray)))
        return false;
    setSysVarInt(L"HPISLANDDETECTIONMODE", wantsIslands);
    return true;
}

static bool askObjectType()
{
    const ZrString types = rcCoreMsg(Message::ObjectTypes);
    const ZrString now = nthGlobalKeyword(types, getSysVarInt(L"HPBOUND", 1) + 1);
    const int chosen =
        askKeyword(ZrString::format(rcCoreMsg(Message::AskObjectType), now), Message::ObjectTypes);
    if (chosen > 0)
        setSysVarInt(L"HPBOUND", chosen - 1);
    return chosen != UDStatus::Cancelled;
}

bool askTraceOptions(TraceChoice& choice)
{
    enum Option { BoundarySet = 1, Islands = 3, ObjectType = 5 };
    for (;;) {
        bool goesOn = true;
        switch (const int chosen = askKeyword(Message::AskTraceOption, Message::TraceKeywords)) {
        case BoundarySet: goesOn = askBoundarySet(choice); break;
        case Islands: goesOn = askIslands(choice); break;
        case ObjectType: goesOn = askObjectType(); break;
        default: return chosen != UDStatus::Cancelled;
        }
        if (!goesOn || cancel())
            return false;
    }
}
