#include "coordinates/CDig.h"

#include <utility>

#include "application/current_drawing.h"
#include "application/document_region.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "coordinates/status_line.h"
#include "cursor/ZrCursor.h"
#include "database/coordinates.h"
#include "display/display_queue.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "requests/DocumentInput.h"
#include "requests/request_bits.h"
#include "requests/upacket.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "throat/CCmdThroat.h"
#include "throat/command_state.h"
#include "throat/machine.h"
#include "throat/running_commands.h"
#include "variables/system_variables.h"
#include "viewports/tiles.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{

constexpr int dragsNow = -1;
constexpr int anyTracking = 0x1F; // of DIZUDIVE

bool wantsMotionSamples(const upacket* packet)
{
    return packet && (packet->controlBits & InputControl::HasExtended) &&
           (packet->extendedBits & InputExtended::PointRequest);
}

bool wasEnded(const upacket* packet)
{
    return packet && (packet->controlBits & InputControl::HasExtended) &&
           (packet->extendedBits & InputExtended::DeviceEvent);
}

bool isSample(int code)
{
    return code == InputEventCode::Sample || code == InputEventCode::PaperSample ||
           code == InputEventCode::MotionSample;
}

} // namespace

int CDig::digin(upacket* packet, int* x, int* y, int mode, ZrString* line)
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
        showUnlessTypedAhead(false);
        m_event = {};
        m_event.flags = DeviceRequest::Tablet | DeviceRequest::Pointer | DeviceRequest::Keys;
        if (mode > 1)
            m_event.flags |= DeviceRequest::DontWait;
        if (packet && (packet->controlBits & InputControl::TakesRelease))
            m_event.flags |= DeviceRequest::Releases;
        throat->select_device(&m_event, line);
        if (gone->isDestroyed())
            return InputEventCode::Sample;
        if (packet)
            set_auxbits(packet, &m_event);
        if (m_event.kind == DeviceKind::Tablet || m_event.kind == DeviceKind::Pointer)
            digsample = m_event.kind == DeviceKind::Tablet;
        outcome = interpret(packet);
        samplePoint(packet, mode == dragsNow ? GetDocGlobals()->GetIsDragging() : mode, outcome);
        if (mode > 1 && m_event.kind == DeviceKind::None)
            break;
    }
    if (documentInput()->crosshairDevice == DeviceKind::Key && !isSample(m_code))
        release();
    *x = m_valueX;
    *y = m_valueY;
    return m_code;
}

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
    if (outcome != Outcome::Movement)
        return;
    if (mode > 0)
        outcome = finish(m_isOnSheet ? InputEventCode::PaperSample : InputEventCode::Sample, m_x, m_y);
    else if (wantsMotionSamples(packet) && (getSysVarInt(L"DIZUDIVE") & anyTracking))
        outcome = finish(InputEventCode::MotionSample, m_x, m_y);
    else {
        showToWatchers(packet);
        if (wasEnded(packet)) // by one of them
            outcome = finish(InputEventCode::Modeless, 0, 0);
    }
}

// A movement that no request wants still interests those who follow the pointer.
void CDig::showToWatchers(upacket* packet)
{
    ZrEdImpInputPointManager* watchers = currentInputPointManager();
    if (!watchers->hasFiltersOrMonitors())
        return;
    watchers->beginPoint();
    ptrack(packet, 2);
    InputPointEvent& point = watchers->pointInfo();
    point.computedPoint = inWorld(documentInput()->tentativePoint);
    point.pointComputed = true;
    watchers->sendIPNotification();
}

CDig::Outcome CDig::pointerEvent(upacket* packet)
{
    if (asksForContextMenu())
        return finish(InputEventCode::ContextMenu, m_event.x, 0);
    if (m_event.code == PointerEvent::Button || m_event.code == PointerEvent::ContextMenu)
        return buttonEvent(InputEventCode::PointerButton);
    return areaEvent(packet);
}

bool CDig::asksForContextMenu() const
{
    constexpr unsigned short noValue = 0xFFFF;
    return m_event.code == PointerEvent::ContextMenu && m_event.menuMark == noValue &&
           !(m_event.modifiers & (PointerModifier::Shift | PointerModifier::Control));
}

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
    case PointerEvent::Left: release(); return Outcome::Nothing;
    default: break;
    }
    const ZrPoint<int> place{m_event.x, m_event.y};
    const bool rests = std::exchange(m_pointer, place) == place && m_event.code == PointerEvent::Move;
    if (!rests ||
        documentInput()->crosshairDevice != DeviceKind::Key) { // who looks again finds it where keys left it
        takeOver(m_event.kind);
        m_x = place.x;
        m_y = place.y;
    }
    m_isOnSheet = false;
    if (m_readsAllKeys && m_event.code == PointerEvent::Move && !isTileModeOn())
        m_isOnSheet = GetCurVP() && !GetCurVP()->PointInViewport(m_x, m_y);
    if (m_isOnSheet)
        return moveOnSheet(packet);
    const bool isPress = m_event.code == PointerEvent::Pick;
    if (!trackTiles(m_x, m_y, isPress) && isPress && !ViewportQuestion::isAnsweredAt(m_x, m_y))
        return Outcome::Nothing; // it chose a viewport
    documentInput()->trackingLevel = 0;
    ptrack(packet, 1);
    strack(packet);
    if (m_event.code == PointerEvent::Move)
        return Outcome::Movement;
    return finish(m_event.code == PointerEvent::ButtonRelease ? InputEventCode::ReleasePick
                                                              : InputEventCode::Pick,
                  m_x, m_y);
}

// Beside the window that the user works in the point is one of the sheet.
CDig::Outcome CDig::moveOnSheet(upacket* packet)
{
    constexpr int sheet = 1;
    const OverrideCurrentVp onSheet(findvport(sheet));
    documentInput()->trackingLevel = 0;
    ptrack(packet, 1);
    strack(packet);
    return Outcome::Movement;
}

void CDig::takeOver(int device)
{
    if (documentInput()->crosshairDevice == device)
        return;
    release();
    documentInput()->crosshairDevice = device;
}

void CDig::release()
{
    if (ZrCursor* const cursor = currentCursor())
        cursor->clear();
    mhlreq(documentInput()->crosshairDevice == DeviceKind::Key ? ScreenMenuLevel : PointerLevel, noItem);
    documentInput()->crosshairDevice = DeviceKind::None;
    m_keysMoveCursor = m_keysChooseInMenu = false;
}

bool CDig::digpass(bool on)
{
    return std::exchange(m_passThrough, on);
}

int digin(upacket* packet, int* x, int* y, int mode, ZrString* line)
{
    ZrDocGlobals* globals = GetDocGlobals();
    return globals ? globals->part<CDig>().digin(packet, x, y, mode, line) : InputEventCode::Flushed;
}

int digpass(int on)
{
    ZrDocGlobals* globals = GetDocGlobals();
    return globals && globals->part<CDig>().digpass(on != 0);
}
