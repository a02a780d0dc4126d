/*
 * Shifts the view of the current viewport by a displacement, and steps back and forth through the
 * views it showed before. The history is a ring of kCapacity places; viewback() and viewforward()
 * count steps from its newest entry and leave the move itself to walkTo(). Both refuse with a
 * message when the viewport is locked or no view lies that way.
 */
#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/coordinates.h"
#include "questions/questions.h"
#include "questions/Reading.h"
#include "reporting/command_telemetry.h"
#include "requests/DocumentInput.h"
#include "throat/exported_lookup.h"
#include "viewports/ZrViewport.h"
#include "views/zoom.h"
#include "window/locked_viewport.h"
#include "window/message_names.h"
#include "window/view_change.h"

void panc(double (*displacement)[3])
{
    const LockedViewportScope sheet;
    ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    LocalVector way;
    if (displacement) {
        way = {(*displacement)[0], (*displacement)[1], (*displacement)[2]};
    } else {
        const auto read = [&](Reading& input) { input.displacement(way); };
        if (!askByReading(Message::AskDisplacement, read, {.isNeeded = true}).isGiven())
            return;
    }
    // The centre moves against the shift, so the drawing seems to move with it: a shift of 3 to
    // the right takes 3 off the centre's x.
    const ZrGeVector3d shift = viewport->cvwtdv(inWorld(way));
    ViewChange change;
    change.view.centre -= ZrGeVector2d(shift.x, shift.y);
    change.show();
    CanvasActionTelemetryReporter::reportPanFinished(documentInput()->lastPointSource);
    if (displacement)
        zredPostCommandPrompt(); // programs pan between the user's commands
}

namespace
{
constexpr int kCapacity = ViewHistory::capacity;

void walkTo(ViewHistory& history, int steps)
{
    // Adding kCapacity before the remainder keeps the index from going negative. With a capacity
    // of 10, next at 1 and 3 steps, the place is 8.
    const int place = (history.next - steps + kCapacity) % kCapacity;
    ViewChange change;
    change.view = history.views[place];
    if (change.showUnrecorded())
        history.browse = static_cast<short>(steps == kCapacity ? place + kCapacity : place);
    tellViewStatus();
}

// Null: the user is told why no other view can be shown.
ZrViewport* walkingViewport()
{
    if (activeViewportIsLocked()) {
        refuseAnswer(Message::ViewCannotChange);
        return nullptr;
    }
    return GetCurVP();
}
} // namespace

void viewback()
{
    ZrViewport* const viewport = walkingViewport();
    if (!viewport)
        return;
    ViewHistory& history = viewport->settings().history;
    int now = stepsBack(history);
    if (!hasEarlierView(history))
        return refuseAnswer(Message::NoEarlierView);
    if (now == 0) { // what is seen now has to be found again
        // The pushed view becomes the newest entry, one step back, so the view before it is two
        // steps back.
        viewport->pushView(viewport->to_pview(), false);
        now = 1;
    }
    walkTo(history, now + 1);
}

void viewforward()
{
    ZrViewport* const viewport = walkingViewport();
    if (!viewport)
        return;
    ViewHistory& history = viewport->settings().history;
    if (!hasLaterView(history))
        return refuseAnswer(Message::NoLaterView);
    walkTo(history, stepsBack(history) - 1);
}

void ccVIEWBACK()
{
    viewback();
}

void ccVIEWFORWARD()
{
    viewforward();
}
