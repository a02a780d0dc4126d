// A person at a terminal: keys come one by one, the current line is redrawn below the transcript.
#pragma once

#include "host/application.h"
#include "host/terminal_keys.h"
#include "host/terminal_line.h"

#include "pal/queue.h"

#include <chrono>
#include <optional>
#include <string>
#include <termios.h>

class Terminal final : public zr::EventSource
{
public:
    static bool isOne(); // standard input is a terminal

    explicit Terminal(HostApplication& host);
    ~Terminal(); // gives the terminal back as it was
    Terminal(const Terminal&) = delete;
    Terminal& operator=(const Terminal&) = delete;

    Turn next();
    void printLine(const std::wstring& line);
    enum class Shows { Text, Stars };
    // Until Enter; nothing after Escape.
    std::optional<std::wstring> ask(const std::wstring& prompt, Shows shows = Shows::Text);

    void read() override;
    void wait(int milliseconds) override;
    void wake() override;

private:
    std::vector<TerminalKey> keysWithin(int milliseconds);
    void type(const TerminalKey& key);
    Turn askForDrawing();

    HostApplication& m_host;
    TerminalKeys m_keys;
    TerminalLine m_line;
    std::chrono::steady_clock::time_point m_lastWait;
    bool m_hasEnded = false; // the user wants no drawing any more
};
