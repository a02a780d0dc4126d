// The lines that the core writes: all documents in one transcript.
#pragma once

#include "commandline/command_line.h"

#include <functional>
#include <string>
#include <vector>

class CommandLines final : public ZrApCommandLineHistoryReactor
{
public:
    void watch(ZrApDocument* document); // from now on, and what it has said before
    void print(const std::wstring& line);
    std::wstring currentLine() const; // prompt and what is typed behind it
    std::size_t caret() const;        // of the current line, before this character

    std::function<void(const std::wstring&)> onLine; // each finished line

    void lineAdded(ZrApCommandLineHistory* history) override;
};
