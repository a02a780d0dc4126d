// Window messages of the pointer become events of input.
#include "pal/messages.h"
#include "requests/DrawingView.h"
#include "runtime/ZrPoint.h"
#include "settings/preference_block.h"
#include "throat/private/throat_state.h"

namespace
{

namespace OwnMessage
{
inline constexpr unsigned short MenuMarker = 0x405;
inline constexpr unsigned short PointerOut = 0x406;
inline constexpr unsigned short Mode = 0x407;
inline constexpr unsigned short ModeEvent = 0x408;
inline constexpr unsigned short Character = 0x41C;
inline constexpr unsigned short SecondMiddle = 0x2A54;
} // namespace OwnMessage

constexpr unsigned short noValue = 0xFFFF;
constexpr int rightButton = 0;
constexpr int middleButton = 1;

bool rightButtonIsEnter()
{
    // With context menus switched off, the right button acts as a plain button press.
    return !prefs().ContextMenus;
}

bool viewToolRuns()
{
    const DrawingView* view = currentWindow();
    return view && view->activeTool();
}

int viewHeight()
{
    const DrawingView* view = currentWindow();
    return view ? view->clientAreaSize().cy : 0;
}

} // namespace

// Does the work of one ptrinput call: it reads queued messages until one makes a complete event,
// and fills the caller's packet with it. What must last until the next call, such as the state
// delivered last or the place of a press, is kept in the throat's State.
class PointerTranslation
{
public:
    PointerTranslation(CCmdThroat::State& state, idevpkt& packet) : m(state), m_packet(packet) {}

    void run()
    {
        m_packet.kind = m.lastKind;
        // A press is followed by its release on the next call, without a look at the queue. The
        // packet of the press had the button's number in x, so the place comes from pressX and
        // pressY. Delivering the release changes pointerState, and the call after that reads
        // messages again.
        if (m.pointerState == PointerEvent::Button) {
            deliver(PointerEvent::ButtonRelease);
            m_packet.x = m.pressX;
            m_packet.y = m.pressY;
            return;
        }
        PointerMessage message;
        while (m.pointer.take(message)) {
            load(message);
            // The callback sees each message before translate can drop it, with y counted from the
            // top: in a view 600 high, y 0 at the lower edge becomes 599.
            if (message.callback)
                message.callback(message.message, message.x, viewHeight() - 1 - message.y, message.buttons,
                                 message.flags);
            if (translate(message))
                return;
        }
        // The queue ran out without a complete event. If a move was passed on the way, the packet
        // still reports the state delivered last; otherwise it reports None.
        if (m_moved)
            m_packet.code = m.pointerState;
        else
            deliver(PointerEvent::None);
        m.lastKind = m_packet.kind;
    }

private:
    void load(const PointerMessage& message)
    {
        m_packet.x = message.x;
        m_packet.y = message.y;
        m_packet.menuMark = 0;
        // Bit 0 of the flags becomes the third modifier and bits 1 to 6 go into keyFlags: 0x83
        // gives Third and 0x02. The packet's own flags are the caller's request and stay
        // untouched.
        m_packet.modifiers = (message.buttons & zr::KeyFlag::Shift ? PointerModifier::Shift : 0) |
                             (message.buttons & zr::KeyFlag::Control ? PointerModifier::Control : 0) |
                             (message.flags & 1 ? PointerModifier::Third : 0);
        constexpr unsigned deviceBits = 0x7E;
        m_packet.keyFlags = message.flags & deviceBits;
    }

    // True: the event is complete. False: the next message is looked at.
    bool translate(const PointerMessage& message)
    {
        using namespace zr::WindowMessage;
        // The third modifier doesn't count here.
        const bool hasModifier = m_packet.modifiers & (PointerModifier::Shift | PointerModifier::Control);
        switch (message.message) {
        case MouseMove: setKind(DeviceKind::Pointer); return move();
        // While a tool of the view is active, the click isn't an answer to a prompt and is
        // dropped.
        case LeftDown: return !viewToolRuns() && event(PointerEvent::Pick);
        case LeftUp: return (m_packet.flags & DeviceRequest::Releases) && event(PointerEvent::PickRelease);
        // With context menus on and neither Shift nor Control held, the press is dropped, and the
        // ContextMenu message below opens the menu instead. The conditions there are the exact
        // opposite, so one click can't do both.
        case RightDown: return (hasModifier || rightButtonIsEnter()) && press(rightButton);
        case RightUp:
            return (hasModifier || rightButtonIsEnter()) && (m_packet.flags & DeviceRequest::Releases) &&
                   menu();
        case MiddleDown:
        case OwnMessage::SecondMiddle: return press(middleButton);
        case ContextMenu:
            setKind(DeviceKind::Pointer);
            return !hasModifier && !rightButtonIsEnter() && menu();
        case OwnMessage::MenuMarker: return keepState(PointerEvent::Button);
        case OwnMessage::PointerOut: return event(PointerEvent::Left);
        case OwnMessage::Character: return keepState(PointerEvent::Character);
        // Makes no event by itself; the values wait in State for a ModeEvent message, which
        // modeEvent interprets.
        case OwnMessage::Mode:
            m.mode = message.x;
            m.modeValue = message.y;
            return false;
        case OwnMessage::ModeEvent: setKind(DeviceKind::Tablet); return modeEvent();
        default: return false;
        }
    }

    // A run of moves is one move, to where it ended.
    bool move()
    {
        deliver(PointerEvent::Move);
        m.lastMove = m_packet;
        m_moved = true;
        // Moves to 10, 11 and 12 followed by LeftDown give one Move at 12, and the next call gives
        // the Pick, so a drag is brought to the place before the click. Ahead of other messages
        // the loop goes on, and an event made from them takes the place of the move.
        const PointerMessage* next = m.pointer.next();
        return !next || next->message == zr::WindowMessage::LeftDown;
    }

    bool event(unsigned short code)
    {
        setKind(DeviceKind::Pointer);
        deliver(code);
        return true;
    }

    bool keepState(unsigned short code)
    {
        setKind(DeviceKind::Pointer);
        // pointerState is left alone. If Button were stored there, the next call would invent a
        // release for a press that came from a menu.
        m_packet.code = code;
        return true;
    }

    bool press(int button)
    {
        // Must come before x is overwritten with the button's number.
        rememberPress();
        m_packet.x = button;
        return event(PointerEvent::Button);
    }

    bool menu()
    {
        deliver(PointerEvent::ContextMenu);
        m_packet.menuMark = noValue;
        return true;
    }

    bool modeEvent()
    {
        enum { Nothing = 0, Moves = 2, Picks = 3, Presses = 5, Menu = 8 };
        switch (m.mode) {
        case Nothing: deliver(PointerEvent::None); return false;
        case Moves: return move();
        case Picks: deliver(PointerEvent::Pick); return true;
        case Presses:
            rememberPress();
            deliver(PointerEvent::Button);
            // The value replaces x after the place was remembered; value 0 means no button and
            // completes no event.
            m_packet.x = m.modeValue;
            return m.modeValue != 0;
        case Menu:
            rememberPress();
            deliver(PointerEvent::ContextMenu);
            m_packet.x = m.modeValue;
            // Value 4 gives x 4 and mark 0; value 0 gives x 0 and the mark noValue.
            m_packet.menuMark = m.modeValue ? 0 : noValue;
            return true;
        default: return false;
        }
    }

    void rememberPress()
    {
        m.pressX = m_packet.x;
        m.pressY = m_packet.y;
    }

    // Packet and State are set together, since run() decides by pointerState how the next call
    // begins.
    void deliver(unsigned short code) { m_packet.code = m.pointerState = code; }
    void setKind(unsigned short kind) { m_packet.kind = m.lastKind = kind; }

    CCmdThroat::State& m;
    idevpkt& m_packet;
    bool m_moved = false;
};

void CCmdThroat::ptrinput(idevpkt* packet)
{
    PointerTranslation(*m, *packet).run();
}
