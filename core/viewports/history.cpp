/*
 * Keeps the earlier views of a viewport in a ring inside its settings and offers free functions
 * that act on the current viewport. A saved view travels from pvset through pushv into pushView,
 * which first records the old state for undo and then overwrites a slot. popView steps back by
 * moving the counters and hands out no view. Without a current viewport the free functions do
 * nothing.
 */
#include "application/current_drawing.h"
#include "display/ZrRgDisplay.h"
#include "regeneration/regenerate.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "viewports/private/viewport_state.h"

namespace
{
// Where the change would be recorded; null without a document.
ZrDocUndoController* undoController()
{
    const ZrRgDoc* const document = curZrRgDoc();
    const IZrRgZorvDoc* const shown = document ? document->zorvDocument() : nullptr;
    return shown ? shown->documentUndoController() : nullptr;
}

template <class Value> void recordOld(const Value& value)
{
    umode(0, &value, static_cast<short>(sizeof value), 0);
}
} // namespace

// The newest view takes the place of the oldest when all are taken.
bool ZrViewport::pushView(const pview& view, bool recordUndo)
{
    ZrDocUndoController* const undo = undoController();
    if (!undo || (recordUndo && !undo->isRecording()))
        return false;
    ViewHistory& history = m->settings.history;
    // The old counters and the slot about to be overwritten have to be recorded before the ring
    // changes below, or undo would bring back the new values.
    if (recordUndo) {
        recordOld(history.next);
        recordOld(history.count);
        recordOld(history.stored);
        recordOld(history.views[history.next]);
        undo->writeView(&view, this);
    }
    // The count stops at the capacity while next wraps to 0, so a full ring loses its oldest view.
    history.count = std::min<short>(history.count + 1, ViewHistory::capacity);
    history.views[history.next] = view;
    history.next = static_cast<short>((history.next + 1) % ViewHistory::capacity);
    history.browse = history.next;
    history.stored = history.count;
    return true;
}

bool ZrViewport::popView()
{
    ViewHistory& history = m->settings.history;
    if (history.count < 1)
        return false;
    --history.count;
    // Adding the capacity before taking one off keeps the remainder from going negative: from slot
    // 0 it goes to capacity - 1.
    history.next = static_cast<short>((history.next + ViewHistory::capacity - 1) % ViewHistory::capacity);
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
        regenall();
}

bool isViewChangeUndoing()
{
    return true;
}
