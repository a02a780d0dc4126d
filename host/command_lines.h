// The lines that the core writes: all documents in one transcript.
#pragma once

#include "commandline/command_line.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

class CommandLines final : public ZrApCommandLineHistoryReactor, public ZrApInputBufferReactor
{
public:
    void watch(ZrApDocument* document); // from now on, and what it has said before
    void print(std::wstring_view line, const ZrApCommandLineHistory* history = nullptr);
    std::wstring currentLine() const; // prompt and what is typed behind it
    static bool hasInput();           // an answer that isn't whole
    static void clearInput();         // half a word goes before something else is typed for the user
    std::size_t caret() const;        // of the current line, before this character

    // Each finished line, and where it stands; null: the program itself says it.
    std::function<void(std::wstring_view, const ZrApCommandLineHistory*)> onLine;

    std::function<void()> onAnswer; // whoever gives it

    void lineAdded(ZrApCommandLineHistory* history) override;
    void accepted(ZrApInputBuffer* typed) override;
};
