// The place where the user sits: windows, screen, pointer, keyboard, clock. Only the host and tests change
// it; the core asks through the headers beside this one. Main thread only.
#pragma once

#include "pal/messages.h"
#include "pal/Operation.h"

#include <atomic>
#include <functional>
#include <map>
#include <string>

namespace zr
{
// Answers a message of its window.
using WindowProcedure = std::function<long long(const MSG& message)>;

class Seat
{
public:
    static Seat& get();

    // --- Windows. Rectangles are pixels of the parent's inside, or of the screen without a parent.
    void* makeWindow(void* parent, const tagRECT& rectangle, WindowProcedure procedure = {});
    void destroyWindow(void* window); // with all windows inside, their timers and waiting messages
    bool isWindow(void* window) const;
    void* parent(void* window) const;
    void setRectangle(void* window, const tagRECT& rectangle); // a new size posts message 5
    tagRECT screenRectangle(void* window) const;
    tagPOINT toScreen(void* window, tagPOINT point) const;
    tagPOINT toClient(void* window, tagPOINT point) const;
    void setEnabled(void* window, bool enabled);
    bool isEnabled(void* window) const; // false also inside a disabled window
    void setText(void* window, const std::wstring& text);
    std::wstring text(void* window) const;

    // The window that gets the keys. Old and new one are told by messages 8 and 7 at once.
    void setFocus(void* window);
    void* focus() const;
    // The window that gets the pointer wherever it is.
    void setCapture(void* window);
    void* capture() const;
    // Asks for one message 15, however often it is called before that.
    void invalidate(void* window);
    // Posts message 675 once, when the pointer leaves the window.
    void trackLeave(void* window);

    // --- Pointer: each changes what is held down now and posts its message. A window that is disabled gets
    // none.
    enum class Button { Left, Right, Middle };
    enum class Press { Single, Double };
    void movePointer(void* window, tagPOINT client);
    void pressButton(void* window, tagPOINT client, Button button, Press press = Press::Single);
    void releaseButton(void* window, tagPOINT client, Button button);
    void turnWheel(void* window, tagPOINT client, int delta); // a notch is 120, positive is away

    // --- Keys: any thread. They go to the window that has the focus when they are taken from the queue.
    // A key without a given character yields that of the layout, if it has one.
    enum class Stroke { New, HeldOn }; // a held key comes again and again
    void pressKey(int key, wchar_t character = 0, Stroke stroke = Stroke::New);
    void releaseKey(int key);
    void typeKey(int key, wchar_t character = 0); // press and release
    void typeCharacter(wchar_t character);        // by the key that has it; a line feed is Enter

    // What goes with the pointer messages of pens and fingers, which carry its id.
    using PointerEventData = Quenlark::Zorvexa::PAL::Input::PointerEventData;
    void setPointerEventData(unsigned id, const PointerEventData& data) { m_pointerEvents[id] = data; }
    const PointerEventData* pointerEventData(unsigned id) const;

    tagPOINT pointer() const;           // on the screen
    void placePointer(tagPOINT screen); // without a message, as a program does it
    void* cursor() const { return m_cursor; }
    void setCursor(void* cursor) { m_cursor = cursor; }
    bool isDown(int key) const;                                   // now
    bool wasDown(int key) const;                                  // as of the message taken last
    void setExtraInfo(unsigned long info) { m_extraInfo = info; } // goes with keys and pointer from now on

    // --- Clock
    void useRealClock();
    void holdClock();                           // it stands, until it is moved
    void moveClock(std::uint32_t milliseconds); // forward
    // Milliseconds until a timer is due; -1 without any. Whoever moves the clock far goes from timer to
    // timer, so that they fire in order.
    int untilNextTimer() const;

    // --- Screen
    struct Screen {
        int width = 1920;
        int height = 1080;
        double scale = 1;
        tagPOINT dynamicInputOffset; // how far typing boxes stand from the pointer
        bool isAlwaysEnough = false; // the program's windows adapt to small ones
    };
    const Screen& screen() const { return m_screen; }
    void setScreen(const Screen& screen) { m_screen = screen; }
    std::uint32_t systemColour(int index) const; // 0x00BBGGRR

private:
    enum class KeyMove { None, Down, Up };
    Seat() = default;
    void postPointer(void* window, tagPOINT client, std::uint32_t message, int delta, int key, bool down);
    void postKey(std::uint32_t message, unsigned long long word, int key, KeyMove move, unsigned stroke = 0);

    Screen m_screen;
    std::map<unsigned, PointerEventData> m_pointerEvents;
    void* m_cursor = nullptr;
    std::atomic<unsigned long> m_extraInfo{0};
};
} // namespace zr
