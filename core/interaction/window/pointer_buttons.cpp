// Who gets the pointer: a tool, else the running command. Presses and clicks are told to whoever follows the
// editor.
#include "application/pointer_position.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "display/pixel_conversions.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/CTool.h"
#include "dynamicinput/CZrPointerInput.h"
#include "hovering/ZrRolloverHighlightingEngine.h"
#include "notices/editor_notices.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "pal/Timer.h"
#include "requests/ZrGiTransientInputRouter.h"
#include "selection/ZrSelectionPreview.h"
#include "settings/application_defaults.h"
#include "throat/CCmdThroat.h"
#include "throat/command_state.h"
#include "throat/context_menu.h"
#include "window/private/view_members.h"
#include "window/private/view_timers.h"
#include "window/space_double_click.h"
#include "window/tile_border_tool.h"
#include "window/wheel_zoom.h"
#include "winemu/messages.h"

namespace PAL = Quenlark::Zorvexa::PAL;
namespace WindowMessage = zr::WindowMessage;

namespace
{
constexpr unsigned heldKeys = zr::KeyFlag::Shift | zr::KeyFlag::Control;

// What is down counts, also where the message doesn't say so.
unsigned withHeldKeys(unsigned keyFlags)
{
    using PAL::Operation::isKeyPressed;
    // Adds what the keyboard reports and takes nothing away, so a flag that came with the message
    // stays.
    return keyFlags | (isKeyPressed(zr::Key::Shift) ? zr::KeyFlag::Shift : 0) |
           (isKeyPressed(zr::Key::Control) ? zr::KeyFlag::Control : 0);
}

// Places in the drawing count from its lower left corner.
ZrPoint<int> fromBelow(const ZrApViewImp& view, const ZrPoint<int>& point)
{
    // With a height of 600, the top row 0 becomes 599 and the bottom row 599 becomes 0.
    return {point.x, view.clientAreaSize().cy - 1 - point.y};
}

// A pixel that can't be turned into a place in the drawing is passed over without a notice.
void tell(void (*notice)(const ZrGePoint3d&), const ZrPoint<int>& point)
{
    ZrGePoint3d world;
    if (CCvPixel::pixelToWorld(point, world, 0))
        notice(world);
}

bool isLongPress()
{
    constexpr unsigned long mark = 0xFFFFFFFF;
    return PAL::MessageUtilities::getMessageExtraInfo() == mark;
}

// Null when the view has no document globals; the callers check for it.
ZrApContextMenuController* menuController(const ZrApViewImp& view)
{
    ZrDocGlobals* const globals = view.GetViewsDocGlobals();
    return globals ? &globals->part<ZrApContextMenuController>() : nullptr;
}
} // namespace

// Left button

void ZrApViewImp::OnLButtonDown(unsigned keyFlags, const ZrPoint<int>& point, unsigned source)
{
    // A border between tiles is tried just when no tool runs. If it takes the press, neither the
    // boxes nor the command hear of it.
    if (!zrediIsEditorReady() || (!m->tool && pressTileBorder(*this, keyFlags, point)))
        return;
    if (CZrPointerInput* const boxes = m->tool ? nullptr : CZrPointerInput::current();
        boxes && boxes->onPress(fromBelow(*this, point)))
        return;
    ZrRolloverHighlightingEngine* const rollover = rolloverOf(m->document);
    const bool isTaken = rollover && !m->tool && rollover->onLButtonDown(keyFlags);
    // This merely notes a possible drag; the press still goes on to the tool or command below.
    // With Shift held nothing is noted, and the keyboard is asked for it too, in case the message
    // doesn't tell.
    if (!isTaken && !m->tool && !(withHeldKeys(keyFlags) & zr::KeyFlag::Shift))
        m->pickedDrag.press(point, false);
    if (!isTaken && !toolTakes(&CTool::LButtonDown, keyFlags, point))
        MousePumper(WindowMessage::LeftDown, keyFlags, point, source, nullptr);
}

void ZrApViewImp::OnLButtonUp(unsigned keyFlags, const ZrPoint<int>& point, unsigned source)
{
    // Comes before the check of the editor, so that panning at the edge ends with the button even
    // when the editor isn't ready.
    m->edgePan.end();
    if (!zrediIsEditorReady())
        return;
    if (ZrRolloverHighlightingEngine* const rollover = rolloverOf(m->document))
        rollover->onButtonUp(keyFlags);
    if (toolTakes(&CTool::LButtonUp, keyFlags, point))
        return;
    tell(zredSendBeginSingleClick, point);
    // The release that ends a drag isn't passed to the command: inside the drawing a press has
    // been queued in its place.
    if (m->pickedDrag.release())
        return;
    MousePumper(WindowMessage::LeftUp, keyFlags, point, source, nullptr);
}

void ZrApViewImp::OnLButtonDblClk(unsigned keyFlags, const ZrPoint<int>& point, unsigned source)
{
    if (!zrediIsEditorReady() || toolTakes(&CTool::LButtonDblClk, keyFlags, point))
        return;
    if (zredCommandActive()) { // each click answers a question, however quickly they follow each other
        OnLButtonDown(keyFlags, point, source);
        return;
    }
    if (!(source & (PointerSource::Touch | PointerSource::Pen))) {
        doubleClick(keyFlags, point, source, true);
        return;
    }
    // A finger's click counts when the command before it is done; by then another drawing may be in front.
    const auto later = [](unsigned short, int x, int y, unsigned short buttons, unsigned flags) {
        // Looks the view up when it is called instead of keeping this one, which may be gone by
        // then; without a current view nothing happens. It passes false, as the double click has
        // already gone through the queue.
        if (ZrApViewImp* const view = getImp(curView()))
            view->doubleClick(buttons, {x, y}, flags, false);
    };
    MousePumper(WindowMessage::LeftDouble, keyFlags, point, source, later);
}

void ZrApViewImp::doubleClick(unsigned keyFlags, const ZrPoint<int>& point, unsigned source, bool pump)
{
    // The mark holds just while the notice is sent, so its listeners can tell a finger from a
    // mouse, and is taken back before the click is passed on.
    m->isTouched = source & PointerSource::Touch;
    tell(zredSendBeginDoubleClick, point);
    m->isTouched = false;
    if (pump)
        MousePumper(WindowMessage::LeftDouble, keyFlags, point, source, nullptr);
    HandleSpaceSwitchOnDoubleClick(point);
}

ZrPoint<int> ZrApViewImp::lastPointer() const
{
    return m->pointer;
}

// Tells the source of the last message that went through MousePumper; a move that a tool or a pan
// took doesn't change it.
bool ZrApViewImp::isFinger() const
{
    return m->pointerSource & PointerSource::Touch;
}

bool ZrApViewImp::isPen() const
{
    return m->pointerSource & PointerSource::Pen;
}

Quenlark::Zorvexa::ZrApGesture::Processor* ZrApViewImp::gestureProcessor() const
{
    return m->gestures.get();
}

// Moves

bool zredTrackMouseLeaveEvent(Quenlark::Zorvexa::PAL::WindowingSystem::WindowHandle window)
{
    constexpr DWORD tellWhenLeft = 2;
    TRACKMOUSEEVENT request{sizeof(TRACKMOUSEEVENT), tellWhenLeft, window.rawNativePtr(), INFINITE};
    return window && TrackMouseEvent(&request);
}

void ZrApViewImp::OnMouseMove(unsigned keyFlags, const ZrPoint<int>& point, unsigned source)
{
    // Windows drops such a request once it has reported that the pointer left, so it is made anew
    // with each move.
    zredTrackMouseLeaveEvent(windowHandle());
    if (CZrPointerInput* const boxes = m->tool ? nullptr : CZrPointerInput::current())
        boxes->onMove(fromBelow(*this, point));
    // Panning goes first: while the view follows the pointer, neither the tool nor the command
    // gets the move.
    if (!panTo(*this, point) && !toolTakes(&CTool::MouseMove, keyFlags, point))
        MousePumper(WindowMessage::MouseMove, keyFlags, point, source, nullptr);
    // Told whoever took the move, because it also notices here that the button is no longer down
    // and gives the drag up.
    m->pickedDrag.move(point, keyFlags);
    m->edgePan.move(keyFlags, point);
    const ZrGiTransientInputRouter* const transients = ZrGiTransientInputRouter::current();
    ZrRolloverHighlightingEngine* const rollover = hasFocus() ? rolloverOf(m->document) : nullptr;
    // While a transient takes input, the highlighting is told that the pointer has left, so it
    // doesn't follow the pointer beneath the transient.
    if (rollover && transients && transients->hasInputTransient())
        rollover->onMouseLeave();
    else if (rollover)
        rollover->onMouseMove(keyFlags, fromBelow(*this, point));
}

void ZrApViewImp::OnMouseLeave()
{
    drop_crosshairs();
    if (ZrRolloverHighlightingEngine* const rollover = rolloverOf(m->document))
        rollover->onMouseLeave();
    tellPreviewOfLeave();
}

// Repeats the last known place and source with the keys held now, so that a command can answer a
// changed key without a real movement.
void ZrApViewImp::fakeMouseMove()
{
    MousePumper(WindowMessage::MouseMove, withHeldKeys(0), m->pointer, m->pointerSource, nullptr);
}

void ZrApViewImp::pickAtPointer()
{
    // Takes the pointer's actual place, not the remembered one. The press goes to the active
    // command input, which may belong to another drawing than this view.
    const ZrPoint<int> place = screenToClient(zredGetCurrentCursorPos());
    if (CCmdThroat* const throat = GetActiveCmdThroat())
        throat->stuff_mouse(WindowMessage::LeftDown, zr::KeyFlag::Left, place.x, place.y, 0);
}

// Right button. It is Enter, or brings a menu: by setting, or by how long it is held.

bool ZrApViewImp::OnRButtonDown(unsigned keyFlags, const ZrPoint<int>& point, unsigned source)
{
    if (!m->tool)
        tell(zredSendBeginRightClick, point);
    // Remembers who had the press. If the tool is done before the button comes up, OnRButtonUp
    // still keeps that release from the command.
    m->toolHasRightButton = m->tool;
    if (!zrediIsEditorReady() || toolTakes(&CTool::RButtonDown, keyFlags, point))
        return true;
    keyFlags = withHeldKeys(keyFlags);
    // With Shift or Ctrl held the right button starts no drag.
    if (!(keyFlags & heldKeys))
        m->pickedDrag.press(point, true);
    MousePumper(WindowMessage::RightDown, keyFlags, point, source, nullptr);
    ZrApContextMenuController* const menu = menuController(*this);
    if (!menu)
        return true;
    if (isLongPress()) {
        menu->SetRClickTimeElapsed(true);
        // True says that the press is dealt with and no menu follows; false leaves the message
        // unhandled, so that one can come.
        return !menu->WillContextMenuAppear();
    }
    constexpr int always = 1;
    constexpr int afterAWhile = 16;
    menu->SetRClickTimeElapsed(false);
    // The timer runs just where the length of the press decides: the mode doesn't bring a menu
    // anyway, no modifier is held, and the bit 16 is set in ContextMenus. A value of 18 has it (16
    // + 2), a value of 11 hasn't (8 + 2 + 1).
    if (menu->DetermineContextMenuMode() != always && !(keyFlags & heldKeys) &&
        prefs().ContextMenus & afterAWhile)
        PAL::Timer::SetTimer(m->view.get(), ViewTimer::RightButton,
                             static_cast<unsigned>(prefs().SHORTCUTMENUDURATION));
    return false;
}

bool ZrApViewImp::OnRButtonUp(unsigned keyFlags, const ZrPoint<int>& point, unsigned source)
{
    // Stopped before anything can return, so a short press can't bring the menu of a held one
    // later.
    PAL::Timer::KillTimer(m->view.get(), ViewTimer::RightButton);
    const bool hadTool = std::exchange(m->toolHasRightButton, false); // which may be done since
    // The order matters: a tool is asked first, then the memory of one that had the press, and the
    // drag ends just when neither claims the release.
    if (!zrediIsEditorReady() || toolTakes(&CTool::RButtonUp, keyFlags, point) || hadTool ||
        m->pickedDrag.release())
        return true;
    MousePumper(WindowMessage::RightUp, withHeldKeys(keyFlags), point, source, nullptr);
    if (!isLongPress())
        return false;
    ZrApContextMenuController* const menu = menuController(*this);
    if (menu)
        menu->SetRClickTimeElapsed(true);
    return !menu || !menu->WillContextMenuAppear();
}

void ZrApViewImp::OnRButtonDblClk(unsigned keyFlags, const ZrPoint<int>& point, unsigned source)
{
    if (zrediIsEditorReady() && !toolTakes(&CTool::RButtonDblClk, keyFlags, point))
        MousePumper(WindowMessage::RightDouble, withHeldKeys(keyFlags), point, source, nullptr);
}

void ZrApViewImp::OnContextMenu(const ZrPoint<int>& point)
{
    if (ZrRolloverHighlightingEngine* const rollover = rolloverOf(m->document))
        rollover->endCycling();
    // The message brings no state of the keys, so they are read from the keyboard; the source 0
    // means neither finger nor pen.
    MousePumper(WindowMessage::ContextMenu, withHeldKeys(0), point, 0, nullptr);
}

// Held long enough for a menu, which comes without the release.
void ZrApViewImp::rightButtonIsHeld()
{
    // A timer would go on firing, and the menu shall come once for one press.
    PAL::Timer::KillTimer(m->view.get(), ViewTimer::RightButton);
    ZrApContextMenuController* const menu = menuController(*this);
    const ZrPoint<int> screen = clientToScreen(m->pointer);
    // Forwarding wants screen pixels. If it succeeds the work is done; otherwise the time is
    // marked as elapsed and the menu is asked for at the same place in client pixels.
    if (!menu || menu->ForwardContextMenuEvent(windowHandle(), screen.x, screen.y))
        return;
    menu->SetRClickTimeElapsed(true);
    OnContextMenu(m->pointer);
}

// Middle button

void ZrApViewImp::OnMButtonDown(unsigned keyFlags, const ZrPoint<int>& point, unsigned source)
{
    if (ZrRolloverHighlightingEngine* const rollover = rolloverOf(m->document))
        rollover->onButtonDown(keyFlags);
    // Each is asked just if the one before declined: the tool, then panning, then the command.
    if (zrediIsEditorReady() && !toolTakes(&CTool::MButtonDown, keyFlags, point) && !beginPan(*this, point))
        MousePumper(WindowMessage::MiddleDown, withHeldKeys(keyFlags), point, source, nullptr);
}

void ZrApViewImp::OnMButtonUp(unsigned keyFlags, const ZrPoint<int>& point, unsigned source)
{
    if (ZrRolloverHighlightingEngine* const rollover = rolloverOf(m->document))
        rollover->onButtonUp(keyFlags);
    // Here panning is asked before the tool, the reverse of the press, so a pan that has begun
    // ends with the button and its release reaches nobody else.
    if (!endPan(*this) && !toolTakes(&CTool::MButtonUp, keyFlags, point))
        MousePumper(WindowMessage::MiddleUp, withHeldKeys(keyFlags), point, source, nullptr);
}

// To the command

void ZrApViewImp::MousePumper(unsigned message, unsigned keyFlags, const ZrPoint<int>& point, unsigned source,
                              void (*callback)(unsigned short, int, int, unsigned short, unsigned))
{
    CCmdThroat* const throat = GetCmdThroat();
    ZrApAppImp* const application = ZrApAppImp::theApp();
    const bool suggests =
        message == WindowMessage::MouseMove && application && application->activeAutoCompleteWindow();
    // Without the focus nothing is queued, except moves while the list of suggestions is open. The
    // mark for Space travels with the source, so the command knows how to pick.
    if (throat && (hasFocus() || suggests))
        throat->stuff_mouse_with_cb(message, keyFlags, point.x, point.y,
                                    source | (m->spaceIsHeld ? PointerSource::WithSpace : 0), callback);
    // Kept even when nothing was queued, as the menu of a held button and fakeMouseMove start from
    // this place.
    m->pointer = point;
    m->pointerSource = source & (PointerSource::Touch | PointerSource::Pen);
}

bool ZrApViewImp::StuffKeyboardInput(const wchar_t* text, int length)
{
    CCmdThroat* const throat = GetCmdThroat();
    // False when the view has no command input, so the caller knows that the text went nowhere.
    return throat && throat->stuff_dynamic_kbd(text, length, false, true);
}

// The preview of what a pick would select

bool ZrApViewImp::overrideSelectionPreview(short mode, short* previous)
{
    constexpr short most = 3;
    CZrAppDefaults* const defaults = ZrApAppImp::theApp()->getDefaults();
    // Modes 0 to 3 are accepted. Otherwise previous stays untouched, and the caller mustn't
    // restore from it.
    if (mode < 0 || mode > most || !defaults)
        return false;
    const short before = static_cast<short>(defaults->GetSelectionPreviewMode());
    if (previous)
        *previous = before;
    // A mode that is already set counts as success without being written again.
    return before == mode || defaults->SetSelectionPreviewMode(mode, false);
}
