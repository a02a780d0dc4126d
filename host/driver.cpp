/*
 * Queues keyboard, mouse and clock input as steps and plays them to the Seat one at a time. The
 * methods that describe input only append steps. Each call of feed() then runs the front step, or
 * types one entry of a text step, which stays in front until its text is used up. Pointer steps
 * ask for the active window when they run, not when they are queued, so they reach whichever
 * drawing is active by then. Each step bears the number of a script line, by which leaveLine()
 * finds what to drop.
 */
#include "host/driver.h"

#include "host/document_windows.h"

#include "pal/Seat.h"
#include "window/whole_words.h"

#include <algorithm>
#include <cwctype>

namespace
{

using zr::Seat;

constexpr struct {
    int modifier, key;
} modifierKeys[] = {{Modifier::Shift, zr::Key::Shift},
                    {Modifier::Control, zr::Key::Control},
                    {Modifier::Alt, zr::Key::Alt},
                    {Modifier::Command, zr::Key::Command}};

// Keys that a US keyboard has for punctuation. Their codes differ from the characters, some of which
// are the codes of keys like Delete.
constexpr struct {
    // The plain character and the shifted one of the same key: finding either gives its code.
    const wchar_t* characters;
    int key;
} punctuation[] = {{L";:", 186}, {L"=+", 187}, {L",<", 188},  {L"-_", 189}, {L".>", 190}, {L"/?", 191},
                   {L"`~", 192}, {L"[{", 219}, {L"\\|", 220}, {L"]}", 221}, {L"'\"", 222}};

int keyOf(wchar_t character)
{
    // Control characters and the space serve as their own codes: \r gives 13. They must be dealt
    // with before the table, where wcschr would find a 0 in the end of the first row's string.
    if (character < 128 && (std::iswalnum(static_cast<std::wint_t>(character)) || character <= L' '))
        return static_cast<int>(std::towupper(static_cast<std::wint_t>(character)));
    for (const auto& row : punctuation)
        if (std::wcschr(row.characters, character))
            return row.key;
    // The place in the string is the digit: ! stands at 1 and gives the key 1, ( at 9 gives 9. A
    // character found nowhere gets the code 0.
    constexpr std::wstring_view aboveDigits = L")!@#$%^&*(";
    const auto digit = aboveDigits.find(character);
    return digit == std::wstring_view::npos ? 0 : static_cast<int>(L'0' + digit);
}

Seat::Button seatButton(MouseButton button)
{
    return button == MouseButton::Left    ? Seat::Button::Left
           : button == MouseButton::Right ? Seat::Button::Right
                                          : Seat::Button::Middle;
}

tagPOINT point(Pixel p)
{
    return {p.x, p.y};
}

} // namespace

void Driver::then(std::function<void()> step)
{
    add({std::move(step)});
}

void Driver::add(Step step)
{
    step.line = m_lineAdded;
    m_steps.push_back(std::move(step));
}

bool Driver::feed()
{
    m_lastTurn = std::chrono::steady_clock::now();
    if (m_steps.empty())
        return false;
    // Read while the step is still in front, since it may be gone after its last entry.
    m_lineTyped = m_steps.front().line;
    // The words to skip hold for one turn only, even if that turn runs a step that types nothing.
    const auto skipped = std::exchange(m_skipped, {});
    if (!typesNext()) {
        // Taken off the queue before it runs, because a step may change the queue: wait() puts its
        // remainder in front, and popping afterwards would remove that.
        const Step step = std::move(m_steps.front());
        m_steps.pop_front();
        step.run();
        return true;
    }
    const std::wstring_view next = nextEntry();
    if (skipped.empty() && Seat::get().focus() == m_windows.activeWindow() && typeWord(next)) {
        passEntry(next.size());
        return true;
    }
    // A copy, because passEntry() may drop the step whose text the view points into.
    std::wstring entry(next);
    passEntry(next.size());
    // Neither case nor the space or Enter at the end counts, so "YES\n" matches "yes". A match is
    // passed over together with its ending.
    const auto isEntry = [&](const ZrString& word) {
        return ZrString(entry).trimRight(L" \n").equalsNoCase(word);
    };
    if (std::ranges::none_of(skipped, isEntry))
        typeEntry(std::move(entry));
    return true;
}

std::wstring_view Driver::nextEntry() const
{
    const std::wstring_view rest = std::wstring_view(m_steps.front().text).substr(m_steps.front().typed);
    const auto ends = [](wchar_t each) { return each <= L' ' && std::wcschr(L" \n\t\x1B", each); };
    return {rest.begin(), std::find_if(rest.begin(), rest.end() - 1, ends) + 1};
}

void Driver::passEntry(std::size_t length)
{
    Step& step = m_steps.front();
    step.typed += length;
    if (step.typed == step.text.size())
        m_steps.pop_front();
}

void Driver::skipEntry(std::initializer_list<const wchar_t*> words)
{
    m_skipped.assign(words.begin(), words.end()); // a pipe may not have brought it yet
}

void Driver::leaveLine()
{
    while (!m_steps.empty() && m_steps.front().line == m_lineTyped)
        m_steps.pop_front();
    // Put in front directly, as add() would append it and give it the line being added. With the
    // number of the line that is left, it is itself dropped and replaced if this is called again
    // before it is typed.
    m_steps.push_front({.run = {}, .text = L"\x1B", .line = m_lineTyped});
}

void Driver::type(std::wstring text)
{
    // A step without text is taken for one to run, and here there would be no function to call.
    if (!text.empty())
        add({.run = {}, .text = std::move(text)});
}

void Driver::typeEntry(std::wstring word)
{
    // This receives the entry with its \n as written; only the keyboard gets \r for Enter.
    if (onTypedToNobody && m_windows.count() == 0)
        return onTypedToNobody(word);
    std::ranges::replace(word, L'\n', L'\r');
    for (const wchar_t character : word)
        Seat::get().typeKey(keyOf(character), character);
}

void Driver::key(int virtualKey, int modifiers)
{
    then([=] {
        auto& seat = Seat::get();
        for (const auto& [modifier, key] : modifierKeys)
            if (modifiers & modifier)
                seat.pressKey(key);
        seat.typeKey(virtualKey);
        for (const auto& [modifier, key] : modifierKeys)
            if (modifiers & modifier)
                seat.releaseKey(key);
    });
}

void Driver::stop()
{
    add({.run = [] { Seat::get().typeKey(zr::Key::Escape); }, .isStop = true});
}

void Driver::hurryStops()
{
    // Runs every stop that waits and discards the other steps before the last one; what comes
    // after that stays. From A, stop, B, stop, C both stops run and C is left. Without a stop the
    // queue isn't touched.
    while (std::ranges::any_of(m_steps, &Step::isStop)) {
        const Step next = std::move(m_steps.front());
        m_steps.pop_front();
        if (next.isStop)
            next.run();
    }
}

void Driver::hold(int virtualKey)
{
    then([=] { Seat::get().pressKey(virtualKey); });
}

void Driver::release(int virtualKey)
{
    then([=] { Seat::get().releaseKey(virtualKey); });
}

void Driver::move(Pixel p)
{
    then([=, this] { Seat::get().movePointer(m_windows.activeWindow(), point(p)); });
}

void Driver::press(Pixel p, MouseButton button)
{
    then([=, this] {
        Seat::get().movePointer(m_windows.activeWindow(), point(p));
        Seat::get().pressButton(m_windows.activeWindow(), point(p), seatButton(button));
    });
}

void Driver::lift(Pixel p, MouseButton button)
{
    then([=, this] { Seat::get().releaseButton(m_windows.activeWindow(), point(p), seatButton(button)); });
}

void Driver::click(Pixel p, MouseButton button)
{
    then([=, this] {
        // Asked once, so that press and release go to the same window even if the press makes
        // another one active.
        auto* window = m_windows.activeWindow();
        Seat::get().movePointer(window, point(p));
        Seat::get().pressButton(window, point(p), seatButton(button));
        Seat::get().releaseButton(window, point(p), seatButton(button));
    });
}

void Driver::doubleClick(Pixel p)
{
    click(p);
    then([=, this] {
        auto* window = m_windows.activeWindow();
        Seat::get().pressButton(window, point(p), Seat::Button::Left, Seat::Press::Double);
        Seat::get().releaseButton(window, point(p), Seat::Button::Left);
    });
}

void Driver::drag(Pixel from, Pixel to, MouseButton button)
{
    press(from, button);
    for (int part = 1; part <= 3; ++part)
        move({from.x + (to.x - from.x) * part / 3, from.y + (to.y - from.y) * part / 3});
    lift(to, button);
}

void Driver::wheel(Pixel p, int notches)
{
    constexpr int notch = 120;
    then([=, this] { Seat::get().turnWheel(m_windows.activeWindow(), point(p), notches * notch); });
}

// From timer to timer, so that they fire in order.
void Driver::wait(int milliseconds)
{
    then([=, this] {
        const int next = Seat::get().untilNextTimer();
        // At least 1, so that a timer that is already due can't keep the wait from getting
        // shorter. With 100 to wait and a timer in 30, the clock moves by 30 and a step for the
        // other 70 follows; with no timer it moves by 100 at once.
        const int step = next < 0 ? milliseconds : std::clamp(next, 1, std::max(milliseconds, 1));
        Seat::get().moveClock(static_cast<std::uint32_t>(std::min(step, milliseconds)));
        if (milliseconds > step) {
            wait(milliseconds - step);
            std::rotate(m_steps.begin(), m_steps.end() - 1, m_steps.end()); // before what follows
        }
    });
}
