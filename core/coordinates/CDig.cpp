/*
 * Waits for what pointer, tablet and keyboard report and turns it into an event code with two
 * values. digin runs the loop: interpret hands the report to the handler for its device, and the
 * handler stores an event through finish, tells of a movement, or has nothing to say. samplePoint
 * then decides whether a movement counts as an event, and the loop goes on until there is one. The
 * crosshair, the key step and the last event stay in the object between calls, while the bits for
 * device and modifiers go straight into the packet before the report is interpreted.
 */
#include "coordinates/CDig.h"

#include <utility>

#include "application/document_region.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "commands/CCmdThroat.h"
#include "commands/command_loop.h"
#include "commands/machine.h"
#include "coordinates/status_line.h"
#include "coordinates/tablet_record.h"
#include "database/coordinates.h"
#include "display/display_queue.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "input/DocumentInput.h"
#include "input/upacket.h"
#include "input/ZrEdImpInputPointManager.h"
#include "settings/small_services.h"
#include "variables/system_variables.h"
#include "viewaids/ZrCursor.h"
#include "viewports/tiles.h"

namespace
{

constexpr int dragsNow = -1;
constexpr int anyTracking = 0x1F; // of DIZUDIVE

// The extended bits count only when the packet says that it has them, so both tests are needed.
bool wantsMotionSamples(const upacket* packet)
{
    return packet && (packet->controlBits & InputControl::HasExtended) &&
           (packet->extendedBits & InputExtended::PointRequest);
}

} // namespace

// Mode 0 waits for a true event, 1 also takes a movement as one, and above 1 the devices are only
// polled. Mode −1 is looked up anew after every report, because dragging may begin or end while
// the loop waits.
int CDig::digin(upacket* packet, int* x, int* y, int mode, CZrCoreInput* input)
{
    CCmdThroat* throat = GetActiveCmdThroat();
    const DestroyedDocWatcher* gone = nullptr;
    DestroyedDocWatcher watcher;
    if (throat) {
        watcher.setDocToWatch(throat->GetZrDocument(), true);
        gone = &watcher;
    }
    documentInput()->trackingLevel = 0;
    Outcome outcome = Outcome::Nothing;
    while (throat && outcome != Outcome::Event && !HasWizardAction()) {
        synchZorvDisplay(false);
        // A fresh event each turn, so that nothing of the last report is left when a device fills
        // in only some fields.
        m_event = {};
        m_event.flags = DeviceRequest::Tablet | DeviceRequest::Pointer | DeviceRequest::Keys;
        if (mode > 1)
            m_event.flags |= DeviceRequest::DontWait;
        if (packet && (packet->controlBits & InputControl::TakesRelease))
            m_event.flags |= DeviceRequest::Releases;
        throat->select_device(&m_event, input);
        // Commands may run during the wait and close the document. The digitiser belongs to that
        // document, so no member may be touched from here on; x and y stay as the caller left
        // them.
        if (gone->isDestroyed())
            return InputEventCode::Sample;
        // This must come before interpret: handlers add to the packet or read it, and the bits of
        // the previous report have to be gone by then.
        if (packet)
            set_auxbits(packet, &m_event);
        outcome = interpret(packet);
        samplePoint(packet, mode == dragsNow ? GetDocGlobals()->GetIsDragging() : mode, outcome);
        // A poll that found no device ends here. One that found a mere movement has already become
        // a sample in samplePoint.
        if (mode > 1 && m_event.kind == DeviceKind::None)
            break;
    }
    *x = m_valueX;
    *y = m_valueY;
    return m_code;
}

// Chooses the handler by device. A flushed request keeps the values of the event before it, while
// a modeless one resets them to 0 and marks the packet.
CDig::Outcome CDig::interpret(upacket* packet)
{
    switch (m_event.kind) {
    case DeviceKind::Request: return finish(InputEventCode::Flushed, m_valueX, m_valueY);
    case DeviceKind::Modeless:
        if (packet)
            ud_xset(packet, InputExtended::DeviceEvent);
        return finish(InputEventCode::Modeless, 0, 0);
    case DeviceKind::Tablet: return tabletEvent(packet);
    case DeviceKind::Pointer:
        if (m_event.code == PointerEvent::Character)
            return finish(InputEventCode::MenuKey, m_event.x, 0);
        return pointerEvent(packet);
    case DeviceKind::Key: return keyEvent(packet);
    default: return Outcome::Nothing;
    }
}

// The one place where code and values are stored. It returns Event, so a handler can end with it
// and thereby stop the loop in digin.
CDig::Outcome CDig::finish(int code, int x, int y)
{
    m_code = code;
    m_valueX = x;
    m_valueY = y;
    return Outcome::Event;
}

// While something is dragged, or tracking wants to see it, a movement is an event too.
void CDig::samplePoint(upacket* packet, int mode, Outcome& outcome)
{
    // Events and empty reports pass through unchanged; only a movement may be raised to an event.
    if (outcome != Outcome::Movement)
        return;
    if (mode > 0)
        outcome = finish(InputEventCode::Sample, m_x, m_y);
    else if (wantsMotionSamples(packet) && (getSysVarInt(L"DIZUDIVE", 0) & anyTracking))
        outcome = finish(InputEventCode::MotionSample, m_x, m_y);
    else
        showToWatchers(packet);
}

// A movement that no request wants still interests those who follow the pointer.
void CDig::showToWatchers(upacket* packet)
{
    ZrEdImpInputPointManager* watchers = currentInputPointManager();
    if (!watchers->hasFiltersOrMonitors())
        return;
    // The order matters: tracking with ortho sets the tentative point, which is converted and
    // marked as computed before the watchers are notified.
    watchers->beginPoint();
    ptrack(packet, 2);
    InputPointEvent& point = watchers->pointInfo();
    cvltw(documentInput()->tentativePoint.data(), point.computedPoint.data());
    point.pointComputed = true;
    watchers->sendIPNotification();
}

// A context menu request without a mark and without Shift or Ctrl is an event of its own. With a
// mark or one of these keys it counts as a button, and what is left concerns the drawing area.
CDig::Outcome CDig::pointerEvent(upacket* packet)
{
    constexpr unsigned short noValue = 0xFFFF;
    const bool asksForMenu = m_event.code == PointerEvent::ContextMenu && m_event.menuMark == noValue;
    if (asksForMenu && !(m_event.modifiers & (PointerModifier::Shift | PointerModifier::Control)))
        return finish(InputEventCode::ContextMenu, m_event.x, 0);
    if (m_event.code == PointerEvent::Button || m_event.code == PointerEvent::ContextMenu)
        return buttonEvent(InputEventCode::PointerButton);
    return areaEvent(packet);
}

// The modifier bits are added to the first code, which has room for sums of 0 to 3 before the next
// range begins. Item 499 keeps its modifiers; item 500 with Shift held gives plain PointerButton,
// 20, with 500 as the value.
CDig::Outcome CDig::buttonEvent(int firstCode)
{
    constexpr int firstSpecialNumber = 500; // a program's, not a button's
    const unsigned modifiers = m_event.x < firstSpecialNumber
                                   ? m_event.modifiers & (PointerModifier::Shift | PointerModifier::Control)
                                   : 0;
    return finish(firstCode + static_cast<int>(modifiers), m_event.x, 0);
}

CDig::Outcome CDig::areaEvent(upacket* packet)
{
    switch (m_event.code) {
    case PointerEvent::None:
    case PointerEvent::ContextMenu:
    case PointerEvent::Left:
        // Here the report gives no place in the drawing, so no device moves the crosshair and the
        // cursor is taken away.
        m_device = DeviceKind::None;
        if (ZrCursor* cursor = currentCursor())
            cursor->clear();
        return Outcome::Nothing;
    default: break;
    }
    m_device = m_event.kind;
    m_x = m_event.x;
    m_y = m_event.y;
    const bool isPress = m_event.code == PointerEvent::Pick;
    // A movement goes on even when trackwind returns false; only a press is used up by the change
    // of viewport.
    if (!trackwind(m_x, m_y, isPress) && isPress)
        return Outcome::Nothing; // it chose a viewport
    // The point found for the old position no longer holds, so tracking starts from nothing before
    // the new one is worked out.
    documentInput()->trackingLevel = 0;
    ptrack(packet, 1);
    strack(packet);
    if (m_event.code == PointerEvent::Move)
        return Outcome::Movement;
    // A release of the pick button also arrives as Pick here; set_auxbits has marked it with
    // AtRelease in the packet.
    return finish(m_event.code == PointerEvent::ButtonRelease ? InputEventCode::ReleasePick
                                                              : InputEventCode::Pick,
                  m_x, m_y);
}

// The tests run from the special to the general: buttons, menu areas, then places. In pass-through
// mode the menu areas and the mapping are both left out, so the raw tablet coordinates become the
// point.
CDig::Outcome CDig::tabletEvent(upacket* packet)
{
    if (m_event.code == PointerEvent::Button)
        return buttonEvent(InputEventCode::TabletButton);
    int cell = 0;
    // Area 1 gives 7 − 1 + 1 = 7 and area 4 gives 10, with the cell as the value. Over a menu area
    // anything but a pick is dropped.
    if (const int area = m_passThrough ? 0 : dgintma(m_event.x, m_event.y, &cell))
        return m_event.code == PointerEvent::Pick ? finish(InputEventCode::TabletMenu - 1 + area, cell, 0)
                                                  : Outcome::Nothing;
    // This relies on the numeric order of the pointer codes: whatever lies below Move carries no
    // place to follow.
    if (m_event.code < PointerEvent::Move)
        return Outcome::Nothing;

    DocumentInput& input = *documentInput();
    double point[3] = {static_cast<double>(m_event.x), static_cast<double>(m_event.y), 0};
    if (!m_passThrough) {
        // With TABMODE off the tablet acts as a pointer, and its coordinates are taken for pixels
        // of the view.
        if (!getSysVarInt(L"TABMODE", 0))
            return areaEvent(packet);
        // A result other than 0 means that the place cannot be mapped, so neither the crosshair
        // nor the drawing point is changed.
        if (cvtatl(m_event.x, m_event.y, point)) {
            errbeep();
            return Outcome::Nothing;
        }
    }
    m_device = DeviceKind::Tablet;
    input.drawingPoint.set(point[0], point[1], point[2]);
    input.pointerPoint = input.drawingPoint;
    // The drawing point is already set from the tablet, so level 1 counts as done and ptrack is
    // not called for it.
    input.trackingLevel = 1;
    strack(packet);
    return m_event.code == PointerEvent::Move ? Outcome::Movement : finish(InputEventCode::Pick, m_x, m_y);
}

CDig::Outcome CDig::keyEvent(upacket* packet)
{
    enum { Ordinary = 0, LastCursorKey = 9 };
    // curskey takes a short, so larger keys are cut to 0x7FFF for the lookup alone; an ordinary
    // character is passed on with its full value.
    const int key = GetActiveCmdThroat()->curskey(static_cast<short>(std::min(m_event.key, 0x7FFFu)));
    int code = 0;
    if (key == Ordinary)
        return finish(InputEventCode::Character, static_cast<int>(m_event.key), 0);
    // Toggles and spare keys leave as characters: cursor key 10 becomes 2, and 19 stays 19.
    // Numbers from 1 to 9 are in neither list and fall through to moveByKey; others, such as 15,
    // are ignored.
    if (togchar(key, &code) || unused_key(key, &code))
        return finish(InputEventCode::Character, code, 0);
    return key > 0 && key <= LastCursorKey ? moveByKey(packet, key) : Outcome::Nothing;
}

// With Ctrl held the cursor keys move the crosshair; Page Up and Page Down change how far.
CDig::Outcome CDig::moveByKey(upacket* packet, int cursorKey)
{
    enum { Up = 3, Down = 4, Left = 5, Right = 6, PageUp = 7, PageDown = 8 };
    constexpr int farthest = 100;
    switch (cursorKey) {
    // The step runs 1, 10, 100 and stays there. On the way down 1 / 10 would be 0 and freeze the
    // crosshair, hence the lower limit of 1.
    case PageUp: m_keyStep = std::min(m_keyStep * 10, farthest); return Outcome::Nothing;
    case PageDown: m_keyStep = std::max(m_keyStep / 10, 1); return Outcome::Nothing;
    case Up:
    case Down: m_y += cursorKey == Up ? m_keyStep : -m_keyStep; break;
    case Left:
    case Right: m_x += cursorKey == Right ? m_keyStep : -m_keyStep; break;
    default: return Outcome::Nothing;
    }
    documentInput()->trackingLevel = 0;
    ptrack(packet, 1);
    strack(packet);
    // Not an event yet: samplePoint makes it one when the mode or the packet asks for that, just
    // as for the pointer.
    return Outcome::Movement;
}

bool CDig::digpass(bool on)
{
    return std::exchange(m_passThrough, on);
}

// Without a current document the caller gets Flushed, and x and y are not written.
int digin(upacket* packet, int* x, int* y, int mode, CZrCoreInput* input)
{
    ZrDocGlobals* globals = GetDocGlobals();
    return globals ? globals->digitiser()->digin(packet, x, y, mode, input) : InputEventCode::Flushed;
}

// Returns the old setting, so that a caller can restore it afterwards; without a document that is
// 0.
int digpass(int on)
{
    ZrDocGlobals* globals = GetDocGlobals();
    return globals && globals->digitiser()->digpass(on != 0);
}

// code is written only on a match, so the caller's value survives when unused_key is tried next.
bool togchar(int key, int* code)
{
    static constexpr struct {
        int key;
        int code;
    } toggles[] = {{10, 2}, {11, 15}, {12, 7},   {13, 20}, {14, 4}, {16, 5},
                   {24, 6}, {25, 21}, {26, 151}, {27, 31}, {62, 25}};
    for (const auto& toggle : toggles) {
        if (toggle.key == key) {
            *code = toggle.code;
            return true;
        }
    }
    return false;
}

bool unused_key(int key, int* code)
{
    const bool isSpare = key == 19 || key == 21 || key == 23;
    if (isSpare)
        *code = key;
    return isSpare;
}

// Bits of upacket::resultBits that tell about device and modifiers.
namespace
{

constexpr unsigned shiftHeld = 0x8;
constexpr unsigned controlHeld = 0x30;
constexpr unsigned picksSubentity = 0x200;
constexpr unsigned controlPick = 0x8000;
constexpr unsigned subentityByMode = 0x10000;
// Must cover the device and modifier bits that set_auxbits can set, since that function only adds
// bits. 0x3E0000 is the sum of five results in its device table; the sixth, 0x800, stands by
// itself.
constexpr unsigned allDeviceBits = 0x4 | shiftHeld | controlHeld | 0x80 | 0x100 | picksSubentity | 0x800 |
                                   0x1000 | controlPick | subentityByMode | 0x3E0000;

// A chord is the third modifier together with Shift or Ctrl; all bits of a pair must be down.
bool isChord(unsigned modifiers)
{
    const auto held = [&](unsigned bits) { return (modifiers & bits) == bits; };
    return held(PointerModifier::Shift | PointerModifier::Third) ||
           held(PointerModifier::Control | PointerModifier::Third);
}

// With Ctrl alone, LEGACYCTRLPICK 0 gives 0x8000 and 1 gives 0x200. At 2, a SUBOBJSELECTIONMODE
// other than 0 sets 0x8000 even without Ctrl, and with Ctrl the result is 0x8000 + 0x10000 =
// 0x18000. A chord picks subentities except at 1, where Ctrl decides.
unsigned pickBits(unsigned modifiers)
{
    enum { Never = 0, OnlyControl = 1, ByMode = 2 };
    const int legacy = getSysVarInt(L"LEGACYCTRLPICK", 0);
    const bool control = modifiers & PointerModifier::Control;
    const bool byMode = legacy == ByMode && getSysVarInt(L"SUBOBJSELECTIONMODE", 0);
    unsigned bits = 0;
    if ((control && (legacy == Never || legacy == ByMode)) || byMode)
        bits |= controlPick;
    if (byMode && control)
        bits |= subentityByMode;
    if (legacy == OnlyControl ? control : isChord(modifiers))
        bits |= picksSubentity;
    return bits;
}

} // namespace

void wipe_auxbits(upacket* packet)
{
    packet->resultBits &= ~allDeviceBits;
}

void set_auxbits(upacket* packet, const idevpkt* event)
{
    static constexpr struct {
        unsigned short device;
        unsigned result;
    } devices[] = {{2, 0x20000}, {4, 0x800}, {8, 0x40000}, {16, 0x80000}, {32, 0x100000}, {64, 0x200000}};

    wipe_auxbits(packet);
    // keyFlags has two meanings: for a key its lowest bit forces the echo, for other devices it
    // names the device. The early return keeps a key from being read as a device.
    if (event->kind == DeviceKind::Key) {
        if (event->keyFlags & 1)
            packet->resultBits |= InputResult::ForceEcho;
        return;
    }
    if (event->code == PointerEvent::PickRelease)
        packet->resultBits |= InputResult::AtRelease;
    if (event->modifiers & PointerModifier::Shift)
        packet->resultBits |= shiftHeld;
    if (event->modifiers & PointerModifier::Control)
        packet->resultBits |= controlHeld;
    packet->resultBits |= pickBits(event->modifiers);
    // Flags are translated one by one, so several may apply: keyFlags 6 sets 0x20000 and 0x800.
    for (const auto& device : devices)
        if (event->keyFlags & device.device)
            packet->resultBits |= device.result;
}
