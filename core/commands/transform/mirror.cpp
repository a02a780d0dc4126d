/*
 * Mirrors the selected objects, or copies of them, on a line through two points. The second point
 * is asked while they follow, until both points make a line; then a variable or a question settles
 * what becomes of the originals. One MirrorTransform is filled during the drag and read again for
 * the edit, so what was seen last is what is applied. The drawing is changed only after the last
 * chance to cancel.
 */
#include "application/ZrDocGlobals.h"
#include "jigs/MirrorTransform.h"
#include "questions/questions.h"
#include "reporting/command_telemetry.h"
#include "requests/DocumentInput.h"
#include "requests/edit_requests.h"
#include "requests/prompts.h"
#include "selection/selection_update.h"
#include "selection/ZrEidSelHandler.h"
#include "transform/edit_commands.h"
#include "transform/followed_question.h"
#include "transform/message_names.h"
#include "variables/system_variables.h"

// The mirrored objects are still seen.
static bool askToErase()
{
    constexpr int dragsAtOnce = 2;
    if (getSysVarInt(L"DRAGMODE") != dragsAtOnce || GetDocGlobals()->programInput())
        return askYesNo(Message::EraseSource, false).is(L"Yes");
    return askWord(Message::EraseSource, {.byDefault = L"No"}).is(L"Yes");
}

// False: cancelled.
static bool askSecondPoint(EditedObjects& objects, const LocalPoint& first, MirrorTransform& mirror,
                           bool& isLine)
{
    const auto read = [&](Reading& input, ZrGeMatrix3d& matrix) {
        if (LocalPoint second; input.nextPoint(second)) {
            // Stays false while both points are the same, which the caller needs to know to ask
            // again.
            isLine = mirror.set_mirror_xform(first.numbers(), second.numbers());
            matrix = mirror.matrix();
        }
    };
    return askWhileFollowing(Message::SecondMirrorPoint, objects, first, read,
                             {.purpose = {kDragMirror, 1},
                              .originalsStay = true,
                              .keepsPicture = true,
                              .control = kPoint,
                              .isNeeded = true})
        .isGiven();
}

void mirrorCmd()
{
    EditedObjects objects;
    LocalPoint first;
    if (!objects.select() ||
        !askPoint(Message::FirstMirrorPoint, first, {.onlyMeasures = true, .isNeeded = true}).isGiven())
        return;
    using Event = ZrTelemetryCommandEvent;
    ZrTelemetryCmdHelper telemetry(Event::Edit, L"MIRROR");
    telemetry.set_start_point(documentInput()->lastPointSource);
    telemetry.SendEvent(Event::Start, Event::StartPoint | Event::TimeFromStart);
    MirrorTransform mirror;
    // Two equal points give no line to mirror on, so the second is asked again until there is one
    // or the user gives up.
    for (bool isLine = false; !isLine;)
        if (!askSecondPoint(objects, first, mirror, isLine) ||
            (!isLine && !refuseAndAskAgain(Message::MirrorPointsAreOne)))
            return;
    telemetry.set_end_point(documentInput()->lastPointSource);
    enum Source { Ask, Erase, Keep };
    const int source = getSysVarInt(L"MIRRORSOURCE");
    // 0 asks, 1 erases and 2 keeps; other values keep the originals too.
    const bool erases = source == Erase || (source == Ask && askToErase());
    // askToErase gives false for a cancel as it does for No, so without this a cancel would leave
    // mirrored copies.
    if (cancel())
        return;
    tellThatWholesAreTaken(objects);
    sset_upd(objects, mirror.matrix(), erases ? UpdateFlag::WholeObjects : UpdateFlag::Copies);
    telemetry.SendEvent(Event::Success, Event::EndPoint | Event::TimeFromStart);
}
