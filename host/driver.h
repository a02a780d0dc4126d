// Types and points for whoever sits at the program: a person, a script or a test. Everything becomes
// window messages, and goes out one entry at a time, when the core waits: so every run is the same, and
// what is meant for a new drawing waits for its prompt.
#pragma once

#include "runtime/ZrString.h"

#include <chrono>
#include <deque>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

class DocumentWindows;

struct Pixel { // of the drawing window, from its upper left corner
    int x = 0, y = 0;
};

namespace Modifier
{
inline constexpr int Shift = 1;
inline constexpr int Control = 2;
inline constexpr int Alt = 4;
inline constexpr int Command = 8;
} // namespace Modifier

enum class MouseButton { Left, Right, Middle };

class Driver
{
public:
    explicit Driver(DocumentWindows& windows) : m_windows(windows) {}

    // Text as at the keyboard: a space or an Enter ends an entry. \n is Enter, \x1B Escape, \t Tab.
    void type(std::wstring text);
    void key(int virtualKey, int modifiers = 0);
    void stop(); // Escape, which needn't wait for the core: see hurryStops
    void hold(int virtualKey);
    void release(int virtualKey);
    void move(Pixel p);
    void click(Pixel p, MouseButton button = MouseButton::Left);
    void doubleClick(Pixel p);
    void press(Pixel p, MouseButton button = MouseButton::Left);
    void lift(Pixel p, MouseButton button = MouseButton::Left);
    void drag(Pixel from, Pixel to, MouseButton button = MouseButton::Left);
    void wheel(Pixel p, int notches);
    void wait(int milliseconds); // moves a clock that is held
    void then(std::function<void()> step);
    void forget() { m_steps.clear(); }                           // all that waits
    void skipEntry(std::initializer_list<const wchar_t*> words); // where one of them is typed next

    void beginLine(int number) { m_lineAdded = number; } // of a script: what is added next belongs to it
    int lineTyped() const { return m_lineTyped; }        // the one to which the last step belonged
    void leaveLine();                                    // and its command

    // What is typed while no drawing is open; without it nobody gets that.
    std::function<void(const std::wstring& entry)> onTypedToNobody;

    // Lets the next entry go. False when nothing waits.
    bool feed();
    std::chrono::steady_clock::time_point lastTurn() const { return m_lastTurn; } // the core waited then
    bool typesNext() const { return !m_steps.empty() && !m_steps.front().text.empty(); }
    // For a core that works long: stops that wait go to it at once, and take back what comes before them.
    void hurryStops();

private:
    struct Step {
        std::function<void()> run;
        std::wstring text = {}; // typed in place of that, one entry at a time
        std::size_t typed = 0;  // of it
        bool isStop = false;
        int line = 0;
    };

    void add(Step step);
    std::wstring_view nextEntry() const; // of what is typed now
    void passEntry(std::size_t length);
    void typeEntry(std::wstring word);

    DocumentWindows& m_windows;
    std::chrono::steady_clock::time_point m_lastTurn;
    std::deque<Step> m_steps;
    std::vector<ZrString> m_skipped; // see skipEntry
    int m_lineAdded = 0, m_lineTyped = 0;
};
