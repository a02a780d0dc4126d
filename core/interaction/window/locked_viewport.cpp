/*
 * Moves from a locked floating viewport to the sheet of its layout while a view changes, and back
 * to model space afterwards. LockedViewportScope does both by its lifetime; the two switching
 * functions leave the way back to their caller. They share one flag for the whole program, which
 * tells others that the stay on the sheet is temporary.
 */
#include "window/locked_viewport.h"

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbViewport.h"
#include "undo/undo_records.h"
#include "viewports/space_switch.h"
#include "viewports/viewport_records.h"
#include "viewports/ZrViewport.h"
#include "window/message_names.h"

namespace
{
bool isTemporary = false;

void say(unsigned message)
{
    if (muttering())
        sayLine(message);
}
} // namespace

bool activeViewportIsLocked()
{
    const ZrViewport* const viewport = GetCurVP();
    const ZrDbObjectPointer<ZrDbViewport> entity(
        viewport && viewport->isFloating() ? viewport->vportEntityId() : ZrDbObjectId());
    return entity && entity->isLocked();
}

static bool enterSheet(bool isTold)
{
    if (!activeViewportIsLocked())
        return false;
    if (isTold)
        say(Message::ViewIsLocked);
    keepTileOrderForUndo(0);
    // The flag takes the outcome of the switch: if it fails, the scope remembers false and its
    // destructor doesn't switch back.
    isTemporary = enterSheetOfLayout();
    return isTemporary;
}

static void leaveSheet(bool isTold)
{
    if (enterModel() && isTold) // where it is too small now, the user hears that he stays on the sheet
        say(Message::BackInViewport);
    isTemporary = false;
}

bool switchToPspaceIfViewportLocked()
{
    return enterSheet(true);
}

void switchBackToMspace()
{
    leaveSheet(true);
}

bool isTemporarilyInPspace()
{
    return isTemporary;
}

LockedViewportScope::LockedViewportScope(bool isTold) : m_isTold(isTold), m_isOnSheet(enterSheet(isTold)) {}

LockedViewportScope::~LockedViewportScope()
{
    if (m_isOnSheet)
        leaveSheet(m_isTold);
}
