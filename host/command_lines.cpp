/*
 * Gathers what the command lines of all watched documents write and hands it on through onLine and
 * onAnswer. After watch() the core calls lineAdded and accepted by itself; the other methods ask
 * whichever editor is active at that moment, and do without one.
 */
#include "host/command_lines.h"

#include "documents/ZrApDocument.h"

#include <algorithm>

static ZrApInputBuffer* typedText()
{
    auto* editor = ZrApCommandLineManager::current()->activeCommandLineEditor();
    return editor ? editor->promptAndInput()->inputBuffer() : nullptr;
}

void CommandLines::watch(ZrApDocument* document)
{
    auto* editor = document->commandLineEditor();
    if (!editor)
        return;
    // Old lines go out before the reactor is added, so the reactor brings only what comes after
    // them.
    auto* history = editor->history();
    for (int i = 0; i < history->lineCount(); ++i)
        print(history->line(i).c_str(), history);
    history->addReactor(this);
    editor->promptAndInput()->inputBuffer()->addReactor(this);
}

void CommandLines::accepted(ZrApInputBuffer*)
{
    if (onAnswer)
        onAnswer();
}

void CommandLines::print(std::wstring_view line, const ZrApCommandLineHistory* history)
{
    if (onLine)
        onLine(line, history);
}

void CommandLines::lineAdded(ZrApCommandLineHistory* history)
{
    // An empty history has no last line; with three lines the newest is number 2.
    if (const int count = history->lineCount())
        print(history->line(count - 1).c_str(), history);
}

bool CommandLines::hasInput()
{
    const ZrApInputBuffer* const typed = typedText();
    return typed && !typed->isEmpty();
}

void CommandLines::clearInput()
{
    // hasInput() has also made sure that there is a buffer to call.
    if (hasInput())
        typedText()->replaceInputQueue(nullptr);
}

std::size_t CommandLines::caret() const
{
    auto* editor = ZrApCommandLineManager::current()->activeCommandLineEditor();
    // A negative position would become a huge number as size_t.
    return editor ? static_cast<std::size_t>(std::max(editor->promptAndInput()->position(), 0)) : 0;
}

std::wstring CommandLines::currentLine() const
{
    auto* editor = ZrApCommandLineManager::current()->activeCommandLineEditor();
    return editor ? std::wstring(editor->promptAndInput()->text().c_str()) : std::wstring();
}
