// A tool takes the pointer and the keys of its view until it is done.
#include "application/document_region.h"
#include "application/ZrRegenGlobals.h"
#include "cursor/ZrCursor.h"
#include "display/display_services.h"
#include "documents/document_services.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/CTool.h"
#include "pal/messages.h"
#include "throat/CCmdThroat.h"
#include "window/private/view_members.h"
#include "window/tools.h"
#include "winemu/bitmaps.h"
#include "winemu/messages.h"

CTool* ZrApViewImp::activeTool() const
{
    return m->tool;
}

void ZrApViewImp::SetActiveTool(CTool* tool, bool showCursor)
{
    m->tool = tool;
    if (!tool) {
        fakeMouseMove(); // the crosshair stands there again
        return;
    }
    // A tool that has run before still carries its mark; left set, it would end the loop of
    // SetActiveToolAndWait before the first event.
    tool->setFinished(false);
    if (!showCursor)
        return;
    drop_crosshairs();
    SetCursor(static_cast<HCURSOR>(tool->GetCursor(m->pointer)));
}

// Everything that happens meanwhile runs inside of this call: keys, other documents, the tool itself.
bool ZrApViewImp::SetActiveToolAndWait(CTool* tool)
{
    CCmdThroat* const throat = GetCmdThroat();
    if (!tool || !throat)
        return false;
    // Handling an event may close the document. The watcher lives on the stack, so it can be asked
    // afterwards without touching the view or the tool.
    DestroyedDocWatcher document;
    document.setDocToWatch(m->document, true);
    SetActiveTool(tool, true);
    if (ZrCursor* const cursor = currentCursor())
        cursor->clear();
    zredUpdateDisplayNoForce();
    const ZrApDocImpManager& documents = *ZrApDocImpManager::zrDocMgrObj();
    // The wait ends when another tool takes the place, when the tool is finished or on a break;
    // inside of the loop, also on Cancel and when a switch of documents is pending.
    while (m->tool == tool && !tool->isFinished() && !throat->brkflg()) {
        idevpkt event;
        event.flags = DeviceRequest::Tablet | DeviceRequest::Pointer | DeviceRequest::Keys;
        throat->select_device(&event, nullptr);
        if (document.isDestroyed())
            return false;
        const bool isCancelled = event.kind == DeviceKind::Key && event.key == DeviceKey::Cancel;
        if (isCancelled || documents.returnForDocSwitchPending())
            break;
    }
    tool->setFinished(true);
    // A tool that was set meanwhile stays.
    if (m->tool == tool)
        SetActiveTool(nullptr, true);
    // True also after a cancel; false means that the wait couldn't start or that the document is
    // gone.
    return true;
}

void ZrApViewImp::RemoveActiveTool()
{
    if (!m->tool)
        return;
    // Marked before the pointer to it is lost; the event sent last then wakes a waiting loop,
    // which finds its tool replaced.
    m->tool->setFinished(true);
    m->tool = nullptr;
    drop_crosshairs();
}

// The event also wakes whoever waits for the pointer.
void ZrApViewImp::drop_crosshairs()
{
    if (CCmdThroat* const throat = GetCmdThroat())
        throat->sendMouseOut();
}

bool ZrApViewImp::toolTakes(PointerEvent event, unsigned keyFlags, const ZrPoint<int>& point)
{
    CTool* const tool = m->tool;
    if (!tool)
        return false;
    DestroyedDocWatcher document;
    document.setDocToWatch(m->document, true);
    // Stored before the handler runs, so that a tool set from within it gets its cursor for this
    // point.
    m->pointer = point;
    (tool->*event)(keyFlags, point, windowHandle());
    if (!document.isDestroyed())
        noticeFinishedTool();
    return true;
}

// The tool stays in place here. A loop waiting in SetActiveToolAndWait is woken, sees the mark and
// takes the tool away itself.
void ZrApViewImp::noticeFinishedTool()
{
    if (m->tool && m->tool->isFinished())
        drop_crosshairs();
}

// Tools of applications

bool OrbitInProgress(CTool*& tool)
{
    const ZrApViewImp* const window = ZrApViewImp::getImp(curView());
    const ZrRegenGlobals* const regen = GetRegenGlobals();
    if (!window || !regen || !regen->is3dOrbitEnabled())
        return false;
    // May be null although the answer is true, which depends on the orbit alone.
    tool = window->activeTool();
    return true;
}
