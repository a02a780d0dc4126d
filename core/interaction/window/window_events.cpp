// Size, focus, paint and mouse pointer of the drawing window.
#include <utility>

#include "commandline/command_line.h"
#include "display/viewport_setup.h"
#include "display/ZrDisplay.h"
#include "documents/CContextSwitch.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/CTool.h"
#include "notices/editor_notices.h"
#include "pal/messages.h"
#include "reporting/fatal_error.h"
#include "throat/CCmdThroat.h"
#include "window/private/view_members.h"
#include "window/tile_border_tool.h"
#include "winemu/bitmaps.h"
#include "winemu/messages.h"

namespace
{
// Cursors by their number in the system.
constexpr unsigned arrow = 32512, hourglass = 32514, fourWays = 32646, leftRight = 32644, upDown = 32645,
                   forbidden = 32648;

// The index is the kind, 0 to 8. Kind 1 gives 0, which OnSetCursor shows as no cursor at all; a
// kind outside the table gives the arrow.
unsigned cursorOf(int kind)
{
    constexpr unsigned cursors[] = {arrow,     0,      hourglass, arrow,    fourWays,
                                    leftRight, upDown, arrow,     forbidden};
    return kind >= 0 && kind < static_cast<int>(std::size(cursors)) ? cursors[kind] : arrow;
}
} // namespace

// A minimised window keeps its picture.
void ZrApViewImp::OnSize(unsigned type, const ZrSize<int>& size)
{
    constexpr unsigned minimised = 1;
    // The flag serves one call and is used up even if this one returns early.
    const bool isForced = std::exchange(m->resizesAlways, false);
    // An unchanged size is skipped unless setNeedResizeDisplay has asked for the work all the
    // same.
    if (type == minimised || !m->display || size.cx <= 0 || size.cy <= 0 ||
        (size == clientAreaSize() && !isForced))
        return;
    m->display->setWindowSize(size.cx, size.cy);
    // If the viewports can't be fitted now, OnPaint tries again.
    m->waitsForResize = !fitDisplay();
    drop_crosshairs();
    if (m->tool)
        m->tool->WindowSized();
}

// Holds for the next OnSize only.
void ZrApViewImp::setNeedResizeDisplay(bool always)
{
    m->resizesAlways = always;
}

// Viewports take their shares of the new size, and what they show is drawn anew where it has to be.
bool ZrApViewImp::fitDisplay()
{
    // False means that the work is still to be done, and the callers keep that in waitsForResize.
    // Without an opened drawing only the display itself is resized.
    ZrApDocImpDocument* const document = getImpDocument();
    if (!document || !document->isDrawingOpened())
        return m->display->OnScreenResize(ZrDisplay::kScreenMode) == 1;
    const CContextSwitch current(document);
    ZrApDocImpManager& documents = *ZrApDocImpManager::zrDocMgrObj();
    // Only a lock taken here is given back; one that was held before stays with its holder.
    const bool isLocked = document->lockMode(true) != ZrAp::kNone;
    if (!isLocked && documents.lockDocument(document, ZrAp::kWrite, nullptr, nullptr, false) != Zorv::eOk)
        return false;
    dsscale(true, true);
    if (!isLocked)
        documents.unlockDocument(document);
    return true;
}

void ZrApViewImp::OnSetFocus() {}

void ZrApViewImp::OnKillFocus(void* newFocus)
{
    m->nudger.end();
    m->spacePan.drop();
    m->edgePan.end();
    // The crosshairs stay while the focus goes to the command line.
    if (!ZrApCommandLineManager::current()->isCommandLineWindow(newFocus))
        drop_crosshairs();
}

void ZrApViewImp::OnPaint()
{
    if (erabting() || !m->display)
        return;
    const CContextSwitch current(m->document);
    // Cleared before the attempt and set again if that fails, so each paint tries once until it
    // succeeds. The notice goes out either way.
    if (std::exchange(m->waitsForResize, false)) {
        m->waitsForResize = !fitDisplay();
        zredSendViewChanged();
    }
    if (m->display->isSeen())
        m->display->ForceUpdateDisplay(false);
}

bool ZrApViewImp::OnSetCursor(unsigned hitTest)
{
    constexpr unsigned insideWindow = 1;
    if (hitTest != insideWindow)
        return false;
    const CCmdThroat* const throat = GetCmdThroat();
    // SetCursor with null removes the cursor from the screen; that is what number 0 leads to.
    const auto show = [](unsigned number) { SetCursor(number ? LoadCursor(nullptr, number) : nullptr); };
    // The order is the precedence: a window without focus shows the arrow even with a tool active,
    // and a tool goes before the borders between tiles.
    if (!hasFocus())
        show(arrow);
    else if (m->tool)
        SetCursor(static_cast<HCURSOR>(m->tool->GetCursor(m->pointer)));
    else if (const unsigned border = tileBorderCursor(*this, m->pointer))
        show(border);
    else
        show(throat ? cursorOf(throat->sysCursorType()) : 0);
    return true;
}
