#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "dragging/MirrorTransform.h"
#include "dragging/TransformDrag.h"
#include "input/CZrGetUserInput.h"
#include "input/DocumentInput.h"
#include "input/edit_requests.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "reporting/command_telemetry.h"
#include "selection/selection_update.h"
#include "selection/ZrEidSelHandler.h"
#include "transform/edit_commands.h"
#include "transform/message_names.h"
#include "variables/system_variables.h"

// The mirrored objects are still seen.
static bool askToErase()
{
    constexpr int dragsAtOnce = 2, yes = 2;
    if (getSysVarInt(L"DRAGMODE", dragsAtOnce) != dragsAtOnce || GetDocGlobals()->programInput())
        return yorn1(rcCoreMsg(Message::EraseSource), 0);
    promptdf(rcCoreMsg(Message::EraseSource), rcCoreMsg(Message::KeepSource));
    return CZrGetUserInput(static_cast<int>(kOptions), rcCoreMsg(Message::EraseSourceKeywords))
               .GetKeyword() == yes;
}

// False: cancelled.
static bool askSecondPoint(EditedObjects& objects, const ZrGePoint3d& first, MirrorTransform& mirror,
                           bool& isLine)
{
    prompt(rcCoreMsg(Message::SecondMirrorPoint));
    setLastInputPoint(first);
    TransformDrag drag({kDragMirror, 1}, [&](ZrGeMatrix3d& matrix) {
        CZrGetUserInput input(static_cast<int>(kPoint), nullptr);
        ZrGePoint3d second;
        const int status = input.GetPointApplyOrtho(second.data());
        if (status == UDStatus::Value) {
            isLine = mirror.set_mirror_xform(first, second);
            matrix = mirror.matrix();
        }
        return status;
    });
    drag.keepPicture();
    const int status = drag.run(objects, true);
    return status == UDStatus::Value || status == ZrEdJig::Unchanged;
}

void mirrorCmd()
{
    EditedObjects objects;
    ZrGePoint3d first;
    if (!objects.select() || askPoint(Message::FirstMirrorPoint, first) != UDStatus::Value)
        return;
    using Event = ZrTelemetryCommandEvent;
    ZrTelemetryCmdHelper telemetry(Event::Edit, L"MIRROR");
    telemetry.set_start_point(documentInput()->lastPointSource);
    telemetry.SendEvent(Event::Start, Event::StartPoint | Event::TimeFromStart);
    MirrorTransform mirror;
    for (bool isLine = false; !isLine;)
        if (!askSecondPoint(objects, first, mirror, isLine) ||
            (!isLine && !refuseAndAskAgain(Message::MirrorPointsAreOne)))
            return;
    telemetry.set_end_point(documentInput()->lastPointSource);
    enum Source { Ask, Erase, Keep };
    const int source = getSysVarInt(L"MIRRORSOURCE", Ask);
    const bool erases = source == Erase || (source == Ask && askToErase());
    if (cancel())
        return;
    sset_upd(objects, mirror.matrix(), erases ? UpdateFlag::WholeObjects : UpdateFlag::Copies);
    telemetry.SendEvent(Event::Success, Event::EndPoint | Event::TimeFromStart);
}
