/*
 * Changes the current viewport's view for wheel steps and middle-button drags. Zooms and pans
 * first call beginGesture, which opens a group with one undo mark and one entry in the view
 * history, then show a ViewChange. waitForNext starts a timer anew after each of them, and when it
 * runs out endGesture closes the group through killIntelliTimer. A drag goes from beginPan or
 * holdPicture through panTo to endPan, and only endPan starts that timer for it. Two variables
 * carry the state: gesture for the open group, held for the pressed button; while held is set, the
 * wheel and panByPixels do nothing.
 */
#include "window/wheel_zoom.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "commandline/command_prompt.h"
#include "display/CiRect.h"
#include "documents/CContextSwitch.h"
#include "documents/current_document.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/view_navigation.h"
#include "hovering/ZrRolloverHighlightingEngine.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "pal/queue.h"
#include "regeneration/regenerate.h"
#include "reporting/command_telemetry.h"
#include "requests/DocumentInput.h"
#include "requests/prompts.h"
#include "runtime/ZrPoint.h"
#include "settings/preference_block.h"
#include "throat/CCmdThroat.h"
#include "undo/undo_records.h"
#include "undo/undo_scope.h"
#include "variables/system_variables.h"
#include "viewports/generation_list.h"
#include "viewports/layout_viewports.h"
#include "viewports/regen_marks.h"
#include "viewports/viewport_info.h"
#include "viewports/ZrViewport.h"
#include "window/locked_viewport.h"
#include "window/scale_zoom.h"
#include "window/view_change.h"
#include "window/view_extents.h"
#include "window/ZrApViewImp.h"

namespace
{
// The open group. At most one: only the current drawing's window zooms.
struct Gesture {
    ZrApDocument* document = nullptr; // null: none is open
    // 0 while no timer waits. A timer with any other number than this one has been overtaken and
    // must not close the group.
    unsigned long long timer = 0;
    bool isUndoStep = false; // within a command it belongs to that
};
Gesture gesture;
ZrGePoint2d placeAt(const ZrApViewImp& view, const ZrPoint<int>& pointer)
{
    // Window rows go down and viewport rows go up: in a window 600 high, row 0 becomes 599 and row
    // 599 becomes 0.
    return GetCurVP()->pixelToDisplay({pointer.x, view.clientAreaSize().cy - 1 - pointer.y});
}

// The place of the picture that the middle button holds; on the sheet where the viewport is locked.
struct Held {
    Held(const ZrApViewImp& view, const ZrPoint<int>& pointer)
        : place(placeAt(view, pointer)), from(pointer), pointer(pointer)
    {
    }
    // Members are set up in this order, so the scope already holds when place is computed from the
    // current viewport. Keep it first.
    const LockedViewportScope sheet{false};
    const ZrGePoint2d place;
    const ZrPoint<int> from;
    ZrPoint<int> pointer;
    // 0 while the picture follows the pointer; panTo and endPan decide by it.
    unsigned long long timer = 0; // the picture moves by itself
    const NavToolENOverride tools{NavigationScope::CurrentViewport};
};
std::optional<Held> held;

bool endGesture(void* context, unsigned long long timer)
{
    // A timer left over from a group that has been closed since then finds another number here and
    // does nothing.
    if (timer == gesture.timer) {
        gesture.timer = 0;
        // Another drawing may be in front by now. killIntelliTimer closes the undo step only for
        // the current document, so the group's own one is made current first.
        const CContextSwitch current(static_cast<ZrApViewImp*>(context)->document());
        killIntelliTimer();
        if (!transparentRegen() && doDelayedRegens() && muttering()) // which was told below the question
            CCmdThroat::IsQuiescent() ? promptForCommand() : prompt(nullptr);
    }
    return false;
}

void beginGesture(const wchar_t* name)
{
    // A step that follows in the same drawing joins the open group, without a second undo mark or
    // history entry.
    if (gesture.document == currentDocument())
        return;
    // A group still open here belongs to another drawing; there is room for one only.
    killIntelliTimer();
    gesture.document = currentDocument();
    activityOf(*GetDocGlobals()).zoomsByWheel = true;
    // Kept for the end, because uscan(false) may only follow where uscan(true) was called, and the
    // answer may differ by then.
    gesture.isUndoStep = isBetweenSteps();
    if (gesture.isUndoStep)
        uscan(true, name);
    pushview();
}

void waitForNext(ZrApViewImp& view)
{
    constexpr int milliseconds = 1000;
    // Each step starts the second anew: steps at 0, 800 and 1600 ms are one group, which ends at
    // 2600 ms.
    if (gesture.timer)
        view.removeTimer(gesture.timer);
    gesture.timer = view.addTimer(milliseconds, endGesture, &view, false);
}

// Something else lies there now.
void lookUnderPointer(ZrApViewImp& view)
{
    view.fakeMouseMove();
    if (ZrRolloverHighlightingEngine* const rollover = rolloverOf(view.document()))
        rollover->pictureHasMoved();
}

// Beside the viewport its border counts.
ZrPoint<int> insideViewport(const ZrPoint<int>& pointer)
{
    const CiRect shown = CVPorts::GdiViewport();
    return {std::clamp(pointer.x, shown.left, shown.right), std::clamp(pointer.y, shown.top, shown.bottom)};
}
} // namespace

void killIntelliTimer()
{
    // Emptied before anything else, so that whatever is called from here finds no open group, and
    // a second call has nothing left to end. A timer still running no longer matches and is
    // ignored.
    const Gesture ended = std::exchange(gesture, {});
    // The document may have been closed since the group began, so it is checked before it is used.
    if (ended.document && ZrApDocImpManager::zrDocMgrObj()->isValidDocument(ended.document))
        activityOf(*static_cast<ZrApDocImpDocument*>(ended.document)->globals()).zoomsByWheel = false;
    if (ended.document != currentDocument())
        return;
    // Without a group and without a current drawing the return above isn't taken; the empty list
    // covers that case. |= keeps marks that are set already.
    for (ZrViewport* const each : ended.document ? allViewports() : std::vector<ZrViewport*>())
        each->regenMarks().needsRefresh |= hasOldFaces(*each);
    if (ended.isUndoStep)
        uscan(false, nullptr);
}

// By how much a step makes the view larger: a notch always by the same, a finger by how far it went.
static double stepOf(WheelDevice device, int delta)
{
    // With ZOOMFACTOR at 60 a notch gives 0.6, so that zoomByWheel works with a factor of 1.6.
    const double wanted = prefs().ZOOMFACTOR;
    if (device == WheelDevice::Notched)
        return wanted / 100;
    // At 60 a trackpad's delta is multiplied by 12.466: 3 becomes 37.
    const int way =
        device == WheelDevice::Trackpad ? static_cast<int>((wanted * 0.1946 + 0.79) * delta) : delta;
    // The sign is dropped, as the caller takes the direction from delta itself, and more than 100
    // counts as 100. At 60 the first bracket is 1.012, so a way of 37 gives about 0.374.
    return (wanted * 0.016 + 0.052) * std::min(std::abs(way), 100) / 100;
}

// A quick hand turns the wheel further while a large drawing is painted: the notches that wait by then are
// shown as one. Answers how many more were turned closer than away.
static int takeWaitingNotches(const ZrApViewImp& view, bool isTurnedRound)
{
    using zr::WindowMessage::Wheel;
    int notches = 0;
    MSG next;
    // Looks at the next message of any kind and stops at the first that isn't a wheel message for
    // this window. Notches behind a click or key stay in the queue, so the order of input is kept.
    while (zr::peekMessage(next, nullptr, 0, 0, zr::Take::Look) && next.message == Wheel &&
           next.hwnd == view.windowHandle() &&
           zr::peekMessage(next, next.hwnd, Wheel, Wheel, zr::Take::Remove)) {
        // The upper half of wParam is the signed turn, negative towards the user. Only its sign is
        // used: each message counts as one notch.
        const bool isTowardsUser = static_cast<short>(next.wParam >> 16) < 0;
        notches += isTowardsUser == isTurnedRound ? 1 : -1;
    }
    return notches;
}

void zoomByWheel(ZrApViewImp& view, int delta, const ZrPoint<int>& pointer, WheelDevice device)
{
    if (!GetCurVP() || delta == 0 || held)
        return;
    // With ZOOMWHEEL at 0 turning away from the user goes closer; any other value turns that
    // round. takeWaitingNotches has to follow the same rule.
    const bool isCloser = (delta > 0) == (getSysVarInt(L"ZOOMWHEEL") == 0);
    // Here the wheel goes from scale to scale: only the direction counts, not delta, and waiting
    // notches stay in the queue.
    if (GetCurVP()->isFloating() && !activeViewportIsLocked() && getSysVarInt(L"ANNOSCALEZOOM"))
        return zoomToNextScale(isCloser, placeAt(view, insideViewport(pointer)));
    const double step = 1 + stepOf(device, delta);
    int steps = isCloser ? 1 : -1;
    if (device == WheelDevice::Notched)
        steps += takeWaitingNotches(view, getSysVarInt(L"ZOOMWHEEL") != 0);
    // The factor applies to the view's height, so below 1 is closer. With a step of 1.6 and two
    // more notches closer waiting, steps is 3 and the factor 1 / 4.096, about 0.244. Notches that
    // cancel each other out leave 0, and nothing is drawn.
    if (steps != 0)
        zoomAbout(view, std::pow(step, -steps), pointer);
}

static void pan(const ZrGeVector2d& way)
{
    // Comes before the change, so that pushview runs while the old view is still there. The timer
    // is left to the callers: panByPixels starts it at once, a drag only in endPan.
    beginGesture(L"INTELLIPAN");
    ViewChange change;
    change.view.centre += way;
    change.stayInReach();
    change.showUnrecorded();
}

void panByPixels(ZrApViewImp& view, int right, int down)
{
    if (!GetCurVP() || held)
        return;
    const LockedViewportScope sheet{false};
    // Display coordinates go up, hence the minus. At 0.5 display units per pixel, 10 right and 5
    // down move the centre by (5, -2.5).
    pan(ZrGeVector2d(right, -down) * GetCurVP()->scale().displayPerPixel);
    waitForNext(view);
    lookUnderPointer(view);
}

// Calls neither beginGesture nor waitForNext, so it opens no group and writes no undo mark or
// history entry. The centre is moved by the full amount, without stayInReach.
void followWindow(ZrApViewImp& view, int right, int down)
{
    if (!GetCurVP())
        return;
    const LockedViewportScope sheet{false};
    ViewChange change;
    change.view.centre += ZrGeVector2d(right, -down) * GetCurVP()->scale().displayPerPixel;
    change.showUnrecorded();
    lookUnderPointer(view);
}

// What lies under the pointer stays there.
void zoomAbout(ZrApViewImp& view, double factor, const ZrPoint<int>& pointer)
{
    if (!GetCurVP())
        return;
    const LockedViewportScope sheet{false};
    // Has to be read before the view changes: it is the place that lies under the pointer now.
    const ZrGePoint2d fixed = placeAt(view, insideViewport(pointer));
    beginGesture(L"VORERUZIVOZ");
    ViewChange change;
    change.zoomAbout(fixed, factor);
    change.stayInReach();
    change.showUnrecorded();
    waitForNext(view);
    lookUnderPointer(view);
}

// With Ctrl the picture goes on by itself, faster the farther the pointer is from where the button was
// pressed. A timer that finds another press ends.
static bool goOn(void* context, unsigned long long timer)
{
    constexpr double stands = 4, share = 0.2; // pixels; of the distance in each step
    // Each press has its own timer number. Returning false ends a timer whose press is over or has
    // been replaced.
    if (!held || held->timer != timer || !GetCurVP())
        return false;
    const CContextSwitch current(static_cast<ZrApViewImp*>(context)->document());
    const ZrGeVector2d away(held->pointer.x - held->from.x, held->from.y - held->pointer.y);
    // Within 4 pixels of the press the picture rests. With the pointer 50 pixels to the right,
    // each step moves the centre 10 pixels' worth to the left, so the picture runs to the right.
    if (away.length() > stands)
        pan(away * (-share * GetCurVP()->scale().displayPerPixel));
    return true;
}

bool holdPicture(ZrApViewImp& view, const ZrPoint<int>& pointer)
{
    if (!GetCurVP() || held)
        return false;
    held.emplace(view, pointer);
    return true;
}

bool beginPan(ZrApViewImp& view, const ZrPoint<int>& pointer)
{
    using Quenlark::Zorvexa::PAL::Operation::isKeyPressed;
    constexpr int milliseconds = 50;
    if (!GetCurVP() || prefs().MBUTTONPAN == 0 || isKeyPressed(zr::Key::Shift))
        return false;
    // Replaces a hold that is still there; the timer of that one finds another number in goOn and
    // ends.
    held.emplace(view, pointer);
    // Control is asked only at the press; letting go of it later doesn't change how this drag
    // works.
    if (isKeyPressed(zr::Key::Control))
        held->timer = view.addTimer(milliseconds, goOn, &view, true);
    return true;
}

bool panTo(ZrApViewImp& view, const ZrPoint<int>& pointer)
{
    if (!held || !GetCurVP())
        return false;
    // Stored even when nothing is moved below, because goOn reads the distance from it.
    held->pointer = pointer;
    // Moving the centre by this difference brings the held place back under the pointer: held at x
    // 100 with 97 there now, the centre moves by +3.
    const ZrGeVector2d way = held->place - placeAt(view, pointer);
    if (!held->timer && !way.isZeroLength())
        pan(way);
    return true;
}

bool endPan(ZrApViewImp& view)
{
    if (!held)
        return false;
    // Before the reset, which forgets the number.
    if (held->timer)
        view.removeTimer(held->timer);
    held.reset();
    CanvasActionTelemetryReporter::reportPanFinished(PointSource::Other);
    // A press without any movement has opened no group, so there is nothing to end later.
    if (gesture.document)
        waitForNext(view);
    lookUnderPointer(view);
    return true;
}

void zoomExtentsByButton()
{
    // Closes the wheel's group first, so that this zoom becomes an undo step of its own.
    killIntelliTimer();
    const bool isUndoStep = isBetweenSteps();
    if (isUndoStep)
        uscan(true, L"ZOOM");
    // The scope is set up before the viewport is asked for and lasts until showDrawing has
    // returned.
    if (const LockedViewportScope sheet; GetCurVP())
        showDrawing(false);
    if (isUndoStep)
        uscan(false, nullptr);
}
