// A person at a terminal: keys come one by one, the current line is redrawn below the transcript.
#pragma once

#include "host/application.h"

#include <string>
#include <termios.h>

class Terminal
{
public:
    static bool isOne(); // standard input is a terminal

    explicit Terminal(HostApplication& host);
    ~Terminal(); // gives the terminal back as it was
    Terminal(const Terminal&) = delete;
    Terminal& operator=(const Terminal&) = delete;

    Turn next();
    void printLine(const std::wstring& line);
    std::wstring ask(const std::wstring& prompt); // until Enter; empty after Escape

private:
    void typeBytes(std::string_view bytes);
    void redraw();

    HostApplication& m_host;
    termios m_before{};
    std::string m_rest; // a character whose last bytes are still to come
};
