#include "host/terminal.h"

#include "pal/messages.h"
#include "pal/Seat.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <cstdio>
#include <poll.h>
#include <unistd.h>
#include <utility>

namespace
{

constexpr int longestNap = 50; // milliseconds; other threads and timers get their turn

constexpr struct {
    std::string_view bytes;
    int key;
} sequences[] = {{"\x1B[A", zr::Key::Up},       {"\x1B[B", zr::Key::Down},    {"\x1B[C", zr::Key::Right},
                 {"\x1B[D", zr::Key::Left},     {"\x1B[H", zr::Key::Home},    {"\x1B[F", zr::Key::End},
                 {"\x1B[2~", zr::Key::Insert},  {"\x1B[3~", zr::Key::Delete}, {"\x1B[5~", zr::Key::PageUp},
                 {"\x1B[6~", zr::Key::PageDown}};

constexpr char endOfInput = 4, interrupt = 3;

} // namespace

bool Terminal::isOne()
{
    return isatty(STDIN_FILENO);
}

Terminal::Terminal(HostApplication& host) : m_host(host)
{
    tcgetattr(STDIN_FILENO, &m_before);
    auto raw = m_before;
    raw.c_lflag &= ~static_cast<tcflag_t>(ICANON | ECHO | ISIG);
    raw.c_iflag &= ~static_cast<tcflag_t>(IXON);
    tcsetattr(STDIN_FILENO, TCSANOW, &raw);
}

Terminal::~Terminal()
{
    std::printf("\r\x1B[K");
    std::fflush(stdout);
    tcsetattr(STDIN_FILENO, TCSANOW, &m_before);
}

void Terminal::printLine(const std::wstring& line)
{
    std::printf("\r\x1B[K%s\n", zr::toUtf8(line).c_str());
}

void Terminal::redraw()
{
    std::printf("\r\x1B[K%s", zr::toUtf8(m_host.lines().currentLine()).c_str());
    std::fflush(stdout);
}

Turn Terminal::next()
{
    redraw();
    const int due = zr::Seat::get().untilNextTimer();
    pollfd input{STDIN_FILENO, POLLIN, 0};
    if (poll(&input, 1, due < 0 ? longestNap : std::min(due, longestNap)) <= 0)
        return Turn::Fed; // nothing typed; the loop looks for messages again
    char bytes[256];
    const auto count = read(STDIN_FILENO, bytes, sizeof bytes);
    if (count <= 0)
        return Turn::End;
    typeBytes({bytes, static_cast<std::size_t>(count)});
    return Turn::Fed;
}

std::wstring Terminal::ask(const std::wstring& prompt)
{
    std::string typed;
    for (;;) {
        std::printf("\r\x1B[K%s%s", zr::toUtf8(prompt).c_str(), typed.c_str());
        std::fflush(stdout);
        char key = 0;
        if (read(STDIN_FILENO, &key, 1) <= 0 || key == '\x1B' || key == endOfInput || key == interrupt)
            return {};
        if (key == '\r' || key == '\n')
            return zr::fromUtf8(typed).c_str();
        if (key != '\x7F')
            typed += key;
        else if (!typed.empty())
            typed.pop_back();
    }
}

void Terminal::typeBytes(std::string_view bytes)
{
    for (const auto& [sequence, key] : sequences)
        if (bytes == sequence) {
            m_host.driver().key(key);
            return;
        }
    std::string text = std::exchange(m_rest, {});
    for (const char byte : bytes) {
        if (byte == endOfInput)
            text += "\x1B\x1BQUIT\n";
        else
            text += byte == interrupt ? '\x1B' : byte == '\r' ? '\n' : byte == '\x7F' ? '\b' : byte;
    }
    // A character may be cut where the buffer ends.
    std::size_t whole = text.size();
    for (std::size_t back = 1; back <= std::min<std::size_t>(3, text.size()); ++back) {
        const auto lead = static_cast<unsigned char>(text[text.size() - back]);
        if (lead < 0xC0)
            continue;
        const std::size_t length = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
        if (length > back)
            whole = text.size() - back;
        break;
    }
    m_rest = text.substr(whole);
    m_host.driver().typeKeys(zr::fromUtf8(text.substr(0, whole)).c_str());
}
