#include "pal/Seat.h"

#include "pal/keyboard.h"
#include "pal/queue/clock.h"
#include "pal/queue/message_queue.h"
#include "pal/queue/windows.h"

#include <utility>

namespace zr
{
namespace
{
MessageQueue& queue()
{
    return MessageQueue::get();
}

Windows& windows()
{
    return Windows::get();
}

// x in the low half, y in the high half, each with its sign.
long long packed(tagPOINT point)
{
    return static_cast<long long>(static_cast<std::uint32_t>(point.y) << 16 | (point.x & 0xFFFF));
}

unsigned keyFlags()
{
    const KeyStates& keys = queue().keysNow();
    return keys.isDown(Key::LeftButton) * KeyFlag::Left | keys.isDown(Key::RightButton) * KeyFlag::Right |
           keys.isDown(Key::MiddleButton) * KeyFlag::Middle | keys.isDown(Key::Shift) * KeyFlag::Shift |
           keys.isDown(Key::Control) * KeyFlag::Control;
}

struct ButtonWords {
    int key;
    std::uint32_t down, up, twice;
};

ButtonWords wordsOf(Seat::Button button)
{
    using namespace WindowMessage;
    switch (button) {
    case Seat::Button::Right: return {Key::RightButton, RightDown, RightUp, RightDouble};
    case Seat::Button::Middle: return {Key::MiddleButton, MiddleDown, MiddleUp, MiddleDouble};
    case Seat::Button::Left: break;
    }
    return {Key::LeftButton, LeftDown, LeftUp, LeftDouble};
}
} // namespace

Seat& Seat::get()
{
    static Seat seat;
    return seat;
}

void* Seat::makeWindow(void* parent, const tagRECT& rectangle, WindowProcedure procedure)
{
    return windows().add({parent, rectangle, true, {}, std::move(procedure)});
}

void Seat::destroyWindow(void* window)
{
    windows().remove(window);
}

bool Seat::isWindow(void* window) const
{
    return windows().find(window);
}

void* Seat::parent(void* window) const
{
    const auto* found = windows().find(window);
    return found ? found->parent : nullptr;
}

void Seat::setRectangle(void* window, const tagRECT& rectangle)
{
    auto* found = windows().find(window);
    if (!found)
        return;
    const tagRECT old = std::exchange(found->rectangle, rectangle);
    const tagPOINT size{rectangle.right - rectangle.left, rectangle.bottom - rectangle.top};
    if (size != tagPOINT{old.right - old.left, old.bottom - old.top})
        postMessage(window, WindowMessage::Size, 0, packed(size));
}

tagRECT Seat::screenRectangle(void* window) const
{
    const auto* found = windows().find(window);
    if (!found)
        return {};
    const tagRECT& own = found->rectangle;
    const tagPOINT origin = windows().origin(window);
    return {origin.x, origin.y, origin.x + own.right - own.left, origin.y + own.bottom - own.top};
}

tagPOINT Seat::toScreen(void* window, tagPOINT point) const
{
    const tagPOINT origin = windows().origin(window);
    return {point.x + origin.x, point.y + origin.y};
}

tagPOINT Seat::toClient(void* window, tagPOINT point) const
{
    const tagPOINT origin = windows().origin(window);
    return {point.x - origin.x, point.y - origin.y};
}

void Seat::setEnabled(void* window, bool enabled)
{
    if (auto* found = windows().find(window))
        found->enabled = enabled;
}

bool Seat::isEnabled(void* window) const
{
    return windows().isEnabled(window);
}

void Seat::setText(void* window, const std::wstring& text)
{
    if (auto* found = windows().find(window))
        found->text = text;
}

std::wstring Seat::text(void* window) const
{
    const auto* found = windows().find(window);
    return found ? found->text : std::wstring();
}

void Seat::setFocus(void* window)
{
    windows().moveFocus(window);
}

void* Seat::focus() const
{
    return windows().focus();
}

void Seat::setCapture(void* window)
{
    windows().setCapture(window);
}

void* Seat::capture() const
{
    return windows().capture();
}

void Seat::invalidate(void* window)
{
    if (isWindow(window))
        queue().invalidate(window);
}

void Seat::trackLeave(void* window)
{
    windows().trackLeave(window);
}

void Seat::postPointer(void* window, tagPOINT client, std::uint32_t message, int delta, int key, bool down)
{
    const tagPOINT screen = toScreen(window, client);
    windows().movePointer(screen, window);
    if (void* capturer = capture())
        window = capturer;
    queue().keysNow().apply({key, down});
    if (!isEnabled(window)) {
        if (!key)
            return;
        window = nullptr; // nobody hears of it, but the buttons' state keeps its order
        message = WindowMessage::None;
    }
    const unsigned long long flags = static_cast<std::uint32_t>(delta) << 16 | keyFlags();
    const tagPOINT place = message == WindowMessage::Wheel ? screen : toClient(window, screen);
    queue().post({MSG{window, message, flags, packed(place), 0, screen}, {key, down}, m_extraInfo});
}

void Seat::movePointer(void* window, tagPOINT client)
{
    postPointer(window, client, WindowMessage::MouseMove, 0, 0, false);
}

void Seat::pressButton(void* window, tagPOINT client, Button button, Press press)
{
    const ButtonWords words = wordsOf(button);
    postPointer(window, client, press == Press::Double ? words.twice : words.down, 0, words.key, true);
}

void Seat::releaseButton(void* window, tagPOINT client, Button button)
{
    const ButtonWords words = wordsOf(button);
    postPointer(window, client, words.up, 0, words.key, false);
}

void Seat::turnWheel(void* window, tagPOINT client, int delta)
{
    postPointer(window, client, WindowMessage::Wheel, delta, 0, false);
}

void Seat::postKey(std::uint32_t message, unsigned long long word, int key, KeyMove move, unsigned stroke)
{
    const bool alt = message >= WindowMessage::SystemKeyDown;
    const long long flags = static_cast<long long>(
        (static_cast<unsigned>(Keyboard::scanCodeOf(key)) | (alt ? KeyStroke::WithAlt : 0) | stroke) << 16);
    const KeyChange change{move == KeyMove::None ? 0 : key, move == KeyMove::Down};
    queue().post({MSG{nullptr, message, word, flags, 0, windows().pointer()}, change, m_extraInfo});
}

void Seat::pressKey(int key, wchar_t character, Stroke stroke)
{
    const KeyStates& keys = queue().keysNow();
    const bool alt = keys.isDown(Key::Alt) && !keys.isDown(Key::Control);
    if (!character)
        character = Keyboard::characterOf(key, keys.isDown(Key::Shift), keys.isDown(Key::Control));
    postKey(alt ? WindowMessage::SystemKeyDown : WindowMessage::KeyDown, key, key, KeyMove::Down,
            stroke == Stroke::HeldOn ? KeyStroke::HeldOn : 0);
    if (character)
        postKey(alt ? WindowMessage::SystemCharacter : WindowMessage::Character, character, key,
                KeyMove::None);
}

void Seat::releaseKey(int key)
{
    const KeyStates& keys = queue().keysNow();
    const bool alt = keys.isDown(Key::Alt) && !keys.isDown(Key::Control) && key != Key::Alt;
    postKey(alt ? WindowMessage::SystemKeyUp : WindowMessage::KeyUp, key, key, KeyMove::Up);
}

void Seat::typeKey(int key, wchar_t character)
{
    pressKey(key, character);
    releaseKey(key);
}

void Seat::typeCharacter(wchar_t character)
{
    if (character == L'\n')
        character = L'\r';
    typeKey(Keyboard::keyFor(character), character);
}

const Seat::PointerEventData* Seat::pointerEventData(unsigned id) const
{
    const auto found = m_pointerEvents.find(id);
    return found == m_pointerEvents.end() ? nullptr : &found->second;
}

tagPOINT Seat::pointer() const
{
    return windows().pointer();
}

void Seat::placePointer(tagPOINT screen)
{
    windows().movePointer(screen, nullptr);
}

bool Seat::isDown(int key) const
{
    return queue().keysNow().isDown(key);
}

bool Seat::wasDown(int key) const
{
    return queue().keysTaken().isDown(key);
}

void Seat::useRealClock()
{
    zr::useRealClock();
}

void Seat::holdClock()
{
    zr::holdClock();
}

void Seat::moveClock(std::uint32_t milliseconds)
{
    zr::moveClock(milliseconds);
}

int Seat::untilNextTimer() const
{
    return static_cast<int>(queue().timers().untilNext(clockNow()));
}
} // namespace zr
