// Keys go to a transient that has captured them, or to a tool, before anybody else sees them.
#include "dragging/CTool.h"
#include "dragging/drag_keys.h"
#include "gizmos/ZrTmManager.h"
#include "hovering/ZrRolloverHighlightingEngine.h"
#include "input/text_editing.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "registry/what_commands_do.h"
#include "requests/ZrGiTransientInputRouter.h"
#include "selection/sub_selection.h"
#include "selection/ZrSelectionPreview.h"
#include "throat/CCmdThroat.h"
#include "window/private/view_members.h"

namespace WindowMessage = zr::WindowMessage;

namespace
{
constexpr unsigned contextMenuKey = 93;

// Asks the keyboard for its present state, since the key code, repeat count and flags handed on
// below don't name the modifiers.
bool hasModifier()
{
    using Quenlark::Zorvexa::PAL::Operation::isKeyPressed;
    return isKeyPressed(zr::Key::Shift) || isKeyPressed(zr::Key::Control);
}
} // namespace

// True means that the message is used up here. Transients are asked first, then the handlers for
// keys and characters, and sub-selection gets what these have left. Messages that aren't in the
// switch are refused before sub-selection can see them.
bool ZrApViewImp::previewMessage(const tagMSG& message)
{
    ZrTmManager* const tools = ZrTmManager::GetInstance();
    // Clearing the selection doesn't use Escape up: the same message goes on to the transients,
    // the tool and the rest.
    if (tools && message.message == WindowMessage::KeyDown && message.wParam == zr::Key::Escape)
        tools->clearAllSelection();
    ZrGiTransientInputRouter* const transients = ZrGiTransientInputRouter::current();
    if (transients &&
        transients->routeDeviceInputToTransient(message.message, message.wParam, message.lParam))
        return true;
    const auto key = static_cast<unsigned>(message.wParam);
    // One number holds both: the repeat count in its lower 16 bits, the flags in the 16 above.
    // 0x01530001 gives repeat 1 and flags 0x0153.
    const auto repeat = static_cast<unsigned>(message.lParam & 0xFFFF);
    const auto flags = static_cast<unsigned>(message.lParam >> 16 & 0xFFFF);
    bool isTaken = false;
    switch (message.message) {
    case WindowMessage::KeyDown: isTaken = previewKeyDown(key, repeat, flags); break;
    case WindowMessage::KeyUp: isTaken = previewKeyUp(key, repeat, flags); break;
    case WindowMessage::Character: isTaken = previewChar(key, repeat, flags); break;
    // Outside text editing a system key skips previewKeyDown, yet sub-selection may still take it.
    case WindowMessage::SystemKeyDown:
        isTaken = TextEditingScope::isActive() && previewKeyDown(key, repeat, flags);
        break;
    default: return false;
    }
    if (isTaken || !subSelectProcessKey(message.message, key, repeat, flags))
        return isTaken;
    if (CCmdThroat* const throat = GetActiveCmdThroat())
        throat->RunWhenIdle();
    return true;
}

// Space with Shift or Ctrl changes how the pointer picks; then it is no answer until it is up.
bool ZrApViewImp::previewKeyDown(unsigned key, unsigned repeat, unsigned flags)
{
    if (key == contextMenuKey)
        return false;
    // A tool has the key to itself, so its answer is final, also when it is no. The check for a
    // finished tool must follow the call, because the key may have ended it; from then on the
    // local pointer isn't used.
    if (CTool* const tool = m->tool) {
        const bool isTaken = tool->KeyDown(key, repeat, flags, windowHandle());
        noticeFinishedTool();
        return isTaken;
    }
    if (ZrRolloverHighlightingEngine* const rollover = hasFocus() ? rolloverOf(m->document) : nullptr)
        if (rollover->onKeyDown(key, flags))
            return true;
    tellPreviewOfKeys();
    ZrEdDraggerKeyInputMonitor* const dragKeys = draggerKeys();
    if (dragKeys && dragKeys->OnPreviewKeyDown(key, repeat, flags))
        return true;
    // Or-ing keeps the mark while Space repeats: letting go of Shift first doesn't turn the held
    // Space back into an answer.
    if (key == zr::Key::Space)
        m->spaceIsHeld |= hasModifier();
    // The order counts. A marked Space stops here and reaches neither panning nor nudging. During
    // text editing panning is left out, but the nudger is still asked.
    return (key == zr::Key::Space && m->spaceIsHeld) ||
           (!TextEditingScope::isActive() && m->spacePan.keyDown(key)) || m->nudger.onKeyDown(key);
}

bool ZrApViewImp::previewKeyUp(unsigned key, unsigned repeat, unsigned flags)
{
    if (key == contextMenuKey)
        return false;
    // The nudger hears of the release before anybody can return, so it doesn't miss the end of a
    // key whose press it saw.
    m->nudger.onKeyUp(key);
    if (m->spacePan.keyUp(key))
        return true;
    if (CTool* const tool = m->tool) {
        const bool isTaken = tool->KeyUp(key, repeat, flags, windowHandle());
        noticeFinishedTool();
        return isTaken;
    }
    if (ZrRolloverHighlightingEngine* const rollover = hasFocus() ? rolloverOf(m->document) : nullptr)
        rollover->onKeyUp(key, flags);
    tellPreviewOfKeys();
    if (key == zr::Key::Space)
        m->spaceIsHeld = false;
    ZrEdDraggerKeyInputMonitor* const dragKeys = draggerKeys();
    return dragKeys && dragKeys->OnPreviewKeyUp(key, repeat, flags);
}

bool ZrApViewImp::previewChar(unsigned character, unsigned repeat, unsigned flags)
{
    if (character == contextMenuKey && !TextEditingScope::isActive())
        return false;
    // The answer of the tool isn't looked at: with a tool that is still there afterwards, the
    // character counts as taken.
    if (m->tool)
        m->tool->Char(character, repeat, flags, windowHandle());
    return m->tool || (character == zr::Key::Space && m->spaceIsHeld) || m->spacePan.character(character);
}

bool ZrApViewImp::onCommandMessage(unsigned id, void*, void* control)
{
    constexpr unsigned help = 1045, firstHelp = 57668, lastHelp = 57671;
    // Without a tool the command is refused; with one, a command that comes from a control counts
    // as handled but isn't passed on.
    if (!m->tool || control)
        return m->tool;
    if (id == help || (id >= firstHelp && id <= lastHelp)) {
        helpIsWanted.tell(nullptr);
        return true;
    }
    const bool isTaken = m->tool->OnCommand(id);
    noticeFinishedTool();
    return isTaken;
}
