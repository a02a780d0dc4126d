/*
 * Keeps the earlier views of each viewport in a ring and compares views with one another. pushView
 * writes at next and moves it on, while browse marks how far somebody has walked back; stepsBack
 * turns the two into a distance, from which the status variables for going back and forward are
 * set. The free functions work on the current viewport and do nothing without one. The comparisons
 * differ in strictness, so a caller has to choose the one that fits.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <tuple>

#include "application/current_drawing.h"
#include "display/ZrRgDisplay.h"
#include "notices/editor_notices.h"
#include "regeneration/regenerate.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "viewports/private/viewport_state.h"
#include "viewports/view_notice.h"
#include "viewports/viewport_records.h"

namespace
{
// Where the change would be recorded; null without a document.
ZrDocUndoController* undoController()
{
    const ZrRgDoc* const document = curZrRgDoc();
    const IZrRgZorvDoc* const shown = document ? document->zorvDocument() : nullptr;
    return shown ? shown->documentUndoController() : nullptr;
}

// The reference matters: the address handed on is that of the field itself, not of a copy. Call it
// before the field changes.
template <class Value> void recordOld(const Value& value)
{
    umode(0, &value, static_cast<short>(sizeof value), 0);
}
} // namespace

// In a full ring the oldest view lies where the next one goes: its place counts a whole round more.
int stepsBack(const ViewHistory& history)
{
    constexpr int round = ViewHistory::capacity;
    // If the capacity were 10, next 2 and browse 9 would give (2 - 9 + 10) % 10 = 3 steps. With
    // next 0 in a full ring, the oldest view has browse 10 instead of 0, which would mean no step
    // at all.
    return history.browse >= round ? round : (history.next - history.browse + round) % round;
}

bool hasEarlierView(const ViewHistory& history)
{
    return history.count > 0 && stepsBack(history) < history.count;
}

bool hasLaterView(const ViewHistory& history)
{
    // One step back is the newest view in the ring, so a later one exists from two steps on.
    return stepsBack(history) > 1;
}

void tellViewStatus()
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    const ViewHistory& history = viewport->settings().history;
    ZrRxVariablesDictionary::setInt16(L"VIEWFWDSTATUS", hasLaterView(history));
    ZrRxVariablesDictionary::setInt16(L"VIEWBACKSTATUS", hasEarlierView(history));
}

// The newest view takes the place of the oldest when all are taken.
bool ZrViewport::pushView(const pview& view, bool recordUndo)
{
    ZrDocUndoController* const undo = undoController();
    if (!undo || (recordUndo && !undo->isRecording()))
        return false;
    ViewHistory& history = m->settings.history;
    if (recordUndo) {
        recordOld(history.next);
        recordOld(history.count);
        recordOld(history.stored);
        recordOld(history.browse);
        // This is the slot that the new view overwrites, so it is recorded while next still points
        // to it.
        recordOld(history.views[history.next]);
        writeView(*undo, &view, *this);
    }
    history.count = std::min<short>(history.count + 1, ViewHistory::capacity);
    history.views[history.next] = view;
    history.next = static_cast<short>((history.next + 1) % ViewHistory::capacity);
    history.browse = history.next;
    history.stored = history.count;
    // The name goes only after the view was copied into the ring, so the copy keeps it even if the
    // caller passed these very settings.
    m->settings.view.namedView = {};
    if (this == GetCurVP())
        tellViewStatus();
    return true;
}

bool ZrViewport::popView()
{
    ViewHistory& history = m->settings.history;
    if (history.count < 1)
        return false;
    --history.count;
    // Adding the capacity keeps the remainder from going negative: from 0 the place goes to the
    // last slot. The view itself stays there until the next push overwrites it.
    history.next = static_cast<short>((history.next + ViewHistory::capacity - 1) % ViewHistory::capacity);
    history.browse = history.next; // who walked through them begins anew
    tellViewStatus();
    return true;
}

void pushview()
{
    pview view;
    pvset(&view);
    pushv(&view);
}

void pushv(const pview* view)
{
    if (ZrViewport* const viewport = GetCurVP(); viewport && view)
        viewport->pushView(*view, isViewChangeUndoing());
}

void pvset(pview* view)
{
    if (const ZrViewport* const viewport = GetCurVP(); viewport && view)
        *view = viewport->to_pview();
}

void cviewrest(const pview* view)
{
    ZrViewport* const viewport = GetCurVP();
    if (viewport && view && !viewport->SetupView(*view))
        regenerate(What::All);
}

bool isViewChangeUndoing()
{
    return true;
}

// The object has to live across the change: the constructor compares and announces, the destructor
// reports the end. The answer is kept, as the views may be equal by then.
ViewDirectionNotice::ViewDirectionNotice(const pview& now, const pview& next)
    : m_turns(!now.direction.isEqualTo(next.direction))
{
    if (m_turns)
        zredSendSysVarWillChange(L"VIEWDIR");
}

ViewDirectionNotice::~ViewDirectionNotice()
{
    if (m_turns)
        zredSendSysVarChanged(L"VIEWDIR", true);
}

bool isShadedAlike(const pview& a, const pview& b)
{
    constexpr short lastOfLines = 1;
    // Modes 0 and 1 count as the same; 1 and 2 do not, because the larger one exceeds the limit.
    return a.renderMode == b.renderMode || std::max(a.renderMode, b.renderMode) <= lastOfLines;
}

bool isSeenAlike(const pview& a, const pview& b)
{
    // A parallel view that was only panned or zoomed counts as alike: the centre is not compared,
    // and the height only in perspective.
    const auto looks = [](short mode) { return mode & ~ViewMode::UcsFollow; };
    return a.target == b.target && a.direction == b.direction && looks(a.mode) == looks(b.mode) &&
           a.backClip == b.backClip && a.frontClip == b.frontClip && a.twist == b.twist &&
           a.lensLength == b.lensLength && isShadedAlike(a, b) && a.background == b.background &&
           (!(a.mode & ViewMode::Perspective) || a.height == b.height);
}

bool isPviewIdentical(const pview& a, const pview& b)
{
    constexpr double least = 1e-6;
    const auto numbers = [](const pview& view) {
        return std::array{view.height,      view.centre.x,  view.centre.y, view.direction.x, view.direction.y,
                          view.direction.z, view.target.x,  view.target.y, view.target.z,    view.lensLength,
                          view.twist,       view.frontClip, view.backClip};
    };
    const auto names = [](const pview& view) {
        return std::tuple(view.renderMode, view.mode, view.compassShown, view.visualStyle, view.namedView,
                          view.background);
    };
    // Modes and ids must match exactly, each number to less than 1e-6. A NaN makes the views
    // differ, since its comparison fails.
    return names(a) == names(b) && std::ranges::equal(numbers(a), numbers(b), [](double x, double y) {
               return std::abs(x - y) < least;
           });
}
