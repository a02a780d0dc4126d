// The place where the user sits: windows, screen, pointer, keyboard, clock. Only the host and tests change
// it; the core asks through the headers beside this one. Main thread only.
#pragma once

#include "pal/messages.h"

#include <functional>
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

    // The window that gets the keys. Old and new one are told by messages 8 and 7.
    void setFocus(void* window);
    void* focus() const;
    // The window that gets the pointer wherever it is.
    void setCapture(void* window);
    void* capture() const;
    // Asks for one message 15, however often it is called before that.
    void invalidate(void* window);
    // Posts message 675 once, when the pointer leaves the window.
    void trackLeave(void* window);

    // --- Pointer and keys: each changes what is held down now and posts the messages of it.
    enum class Button { Left, Right, Middle };
    enum class Press { Single, Double };
    void movePointer(void* window, tagPOINT client);
    void pressButton(void* window, tagPOINT client, Button button, Press press = Press::Single);
    void releaseButton(void* window, tagPOINT client, Button button);
    void turnWheel(void* window, tagPOINT client, int delta); // a notch is 120, positive is away
    // Keys go to the window that has the focus when they are taken from the queue. A character of 0 is none.
    void pressKey(int key, wchar_t character = 0);
    void releaseKey(int key);
    void typeKey(int key, wchar_t character = 0); // press and release

    tagPOINT pointer() const;           // on the screen
    void placePointer(tagPOINT screen); // without a message, as a program does it
    void* cursor() const;
    void setCursor(void* cursor);
    bool isDown(int key) const;            // now
    bool wasDown(int key) const;           // as of the message taken last
    void setExtraInfo(unsigned long info); // goes with the messages posted from now on

    // --- Clock
    void useRealClock();
    void holdClock();                           // it stands, until it is moved
    void moveClock(std::uint32_t milliseconds); // forward
    // Milliseconds until a timer is due; -1 without any. Whoever moves the clock far goes from timer to
    // timer, so that they fire in order.
    int untilNextTimer() const;

    // --- Screen
    void setScreen(int width, int height, double scale = 1);
    int screenWidth() const;
    int screenHeight() const;
    double screenScale() const;
    void setSystemColour(int index, std::uint32_t colour); // 0x00BBGGRR
    std::uint32_t systemColour(int index) const;
    // How far typing boxes stand from the pointer.
    void setDynamicInputOffset(tagPOINT offset);
    tagPOINT dynamicInputOffset() const;

private:
    Seat() = default;
};
} // namespace zr
