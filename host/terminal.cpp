/*
 * Lets a person at a terminal work with the program. The constructor takes the terminal out of its
 * line mode and the destructor gives it back. wait() sleeps until keys or a wake-up come and
 * passes keys to the driver, read() looks for them during long work, and next() redraws the
 * current line. The settings and the event descriptor are shared by the whole file, so there can
 * be only one Terminal at a time.
 */
#include "host/terminal.h"

#include "documents/ZrApDocManager.h"
#include "pal/crash.h"
#include "pal/messages.h"
#include "pal/Process.h"
#include "pal/Seat.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/ioctl.h>
#include <unistd.h>

namespace
{

// The rest of a function key follows its Escape at once, also over a slow line.
constexpr int millisecondsWithinKey = 30;

termios before, raw;
int wakeUp = -1; // an event descriptor, which signals may write to

void giveBack()
{
    // This also runs at a sudden end, and POSIX allows tcsetattr() in a signal handler.
    tcsetattr(STDIN_FILENO, TCSANOW, &before);
}

void wakeTerminal(int = 0)
{
    // An event descriptor takes eight bytes and adds them to its count, so several wake-ups before
    // one poll() become one. write() is allowed in a signal handler.
    const std::uint64_t one = 1;
    [[maybe_unused]] const auto written = write(wakeUp, &one, sizeof one);
}

void send(const std::string& text)
{
    std::fwrite(text.data(), 1, text.size(), stdout);
    std::fflush(stdout);
}

TerminalSize sizeNow()
{
    winsize size{};
    // Some terminals report 0 columns or rows; that counts as unknown, like a failed call.
    if (ioctl(STDOUT_FILENO, TIOCGWINSZ, &size) != 0 || !size.ws_col || !size.ws_row)
        return {};
    return {size.ws_col, size.ws_row};
}

} // namespace

bool Terminal::isOne()
{
    return isatty(STDIN_FILENO);
}

Terminal::Terminal(HostApplication& host) : m_host(host)
{
    wakeUp = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
    tcgetattr(STDIN_FILENO, &before);
    // Only now does giveBack() have settings to restore, and nothing has been changed yet.
    zr::beforeSuddenEnd(giveBack);
    raw = before;
    // Keys now come one by one and without an echo. Without ISIG, Ctrl+C arrives as byte 3 and
    // becomes a break; without IXON, Ctrl+S and Ctrl+Q arrive as keys.
    raw.c_lflag &= ~static_cast<tcflag_t>(ICANON | ECHO | ISIG | IEXTEN);
    raw.c_iflag &= ~static_cast<tcflag_t>(IXON | ICRNL);
    tcsetattr(STDIN_FILENO, TCSANOW, &raw);
    zr::onShellRuns([this](bool begins) {
        if (begins)
            send(m_line.clear(sizeNow()));
        tcsetattr(STDIN_FILENO, TCSANOW, begins ? &before : &raw);
    });
    std::signal(SIGWINCH, wakeTerminal);
    zr::setEventSource(this);
}

Terminal::~Terminal()
{
    // Whatever could still call in is taken back first. The descriptor is closed last, as the
    // signal's handler writes to it.
    zr::setEventSource(nullptr);
    zr::onShellRuns({});
    std::signal(SIGWINCH, SIG_DFL);
    send(m_line.clear(sizeNow()));
    giveBack();
    zr::beforeSuddenEnd(nullptr);
    close(wakeUp);
}

void Terminal::printLine(const std::wstring& line)
{
    // The current line makes room for the text and comes back with the next show().
    const std::string text = m_line.clear(sizeNow()) + zr::toUtf8(printable(line)) + "\n";
    std::fwrite(text.data(), 1, text.size(), stdout);
}

// Without a drawing nobody reads commands.
Turn Terminal::askForDrawing()
{
    const auto typed = ask(L"No drawing is open. File to open, Enter for a new one, or QUIT: ");
    if (m_hasEnded || (typed && ZrString(*typed).equalsNoCase(L"QUIT")))
        return Turn::End;
    // After an Escape nothing is typed and nothing happens; next() finds no drawing again and
    // repeats the question.
    if (typed)
        m_host.driver().then([this, file = *typed] {
            if (file.empty())
                zrDocManagerPtr()->appContextNewDocument(nullptr);
            else if (zrDocManagerPtr()->appContextOpenDocument(file.c_str()) != Zorv::eOk)
                printLine(file + L" can't be opened.");
        });
    return Turn::Fed;
}

Turn Terminal::next()
{
    if (!m_hasEnded && m_host.windows().count() == 0)
        return askForDrawing();
    const auto& lines = m_host.lines();
    send(m_line.show(lines.currentLine(), lines.caret(), sizeNow()));
    return m_hasEnded ? Turn::End : Turn::Nothing;
}

// Keys that have come in this time, or before wake().
std::vector<TerminalKey> Terminal::keysWithin(int milliseconds)
{
    pollfd sources[] = {{STDIN_FILENO, POLLIN, 0}, {wakeUp, POLLIN, 0}};
    // While an Escape waits for its rest, the caller's time doesn't count, not even -1, which is
    // without end. Otherwise a single Escape would go unnoticed until the next key.
    if (poll(sources, 2, m_keys.holdsEscape() ? millisecondsWithinKey : milliseconds) < 0)
        return {}; // a signal
    // Reading sets the count back to 0; without it each later poll() would return at once.
    if (std::uint64_t count = 0; sources[1].revents) [[maybe_unused]]
        const auto taken = ::read(wakeUp, &count, sizeof count);
    if (!sources[0].revents)
        return m_keys.endOfBurst();
    char bytes[4096];
    const auto count = ::read(STDIN_FILENO, bytes, sizeof bytes);
    if (count == 0 || (count < 0 && errno != EINTR))
        std::raise(SIGHUP); // the terminal is gone, and drawings are saved as at any hang-up
    return count > 0 ? m_keys.read({bytes, static_cast<std::size_t>(count)}) : std::vector<TerminalKey>();
}

void Terminal::type(const TerminalKey& key)
{
    auto& driver = m_host.driver();
    // The two Escapes are typed ahead of QUIT to leave what is still being asked. Further down,
    // Enter has both a key and a text and goes as text, while an arrow has no text and goes as a
    // key.
    if (key.meaning == TerminalKey::End)
        driver.type(L"\x1B\x1BQUIT\n");
    else if (key.meaning == TerminalKey::Break)
        driver.stop();
    else if (key.key && key.text.empty())
        driver.key(key.key, key.modifiers);
    else
        driver.type(key.text);
}

void Terminal::wait(int milliseconds)
{
    for (const TerminalKey& key : keysWithin(milliseconds))
        type(key);
    m_lastWait = std::chrono::steady_clock::now();
    zr::wake(); // the loop gives what was typed to the core, and looks at the terminal's size
}

// When something is computed for long, what is typed waits until it is done. But a break goes to it at once,
// also one that came together with the Enter that began the work.
void Terminal::read()
{
    constexpr std::chrono::milliseconds isLong(200);
    // The later of the two counts, so keys are looked for only after 200 ms without a wait or a
    // turn of the driver.
    const auto begin = std::max(m_lastWait, m_host.driver().lastTurn());
    if (m_hasEnded || std::chrono::steady_clock::now() < begin + isLong)
        return;
    for (const TerminalKey& key : keysWithin(0))
        type(key);
    m_host.driver().hurryStops();
}

void Terminal::wake()
{
    wakeTerminal();
}

std::optional<std::wstring> Terminal::ask(const std::wstring& prompt, Shows shows)
{
    std::wstring typed;
    while (!m_hasEnded) {
        const std::wstring seen = shows == Shows::Stars ? std::wstring(typed.size(), L'*') : typed;
        send(m_line.show(prompt + seen, prompt.size() + seen.size(), sizeNow()));
        // A wake-up ends the wait without keys, and the prompt is drawn again, perhaps for a new
        // size.
        for (const TerminalKey& key : keysWithin(-1)) {
            // Ctrl+D and a break both give no answer, but only Ctrl+D is remembered, and makes
            // next() return Turn::End.
            m_hasEnded |= key.meaning == TerminalKey::End;
            if (key.meaning != TerminalKey::Typed)
                return std::nullopt;
            if (key.key == zr::Key::Enter)
                return typed;
            if (key.key == zr::Key::Backspace && !typed.empty())
                typed.pop_back();
            typed += key.key ? L"" : key.text;
        }
    }
    return std::nullopt;
}
