// The line that is being typed, below all that was printed. It may need several rows of the terminal, and is
// drawn over itself.
#pragma once

#include <string>

struct TerminalSize {
    int columns = 80, rows = 24;
};

class TerminalLine
{
public:
    // What to send so that the text stands there, and the caret before this character of it. Empty when it
    // does.
    std::string show(std::wstring text, std::size_t caret, TerminalSize size);
    // What to send so that other lines can be printed.
    std::string clear(TerminalSize size);

private:
    std::wstring m_text;
    std::size_t m_caret = 0;
    TerminalSize m_size;
    bool m_isShown = false;
};

// Without what would steer the terminal.
std::wstring printable(std::wstring text);
