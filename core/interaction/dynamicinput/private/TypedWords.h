// What the user types for the command line, for who shows it at the pointer: names of commands, options and
// texts.
#pragma once

#include <functional>

#include "commandline/command_line.h"

class TypedWords : private ZrApInputBufferReactor, private ZrApCommandLineEditorReactor
{
public:
    explicit TypedWords(std::function<void()> hasChanged); // of the current document
    ~TypedWords() override;
    TypedWords(const TypedWords&) = delete;
    TypedWords& operator=(const TypedWords&) = delete;

    const ZrString& text() const
    {
        return m_text;
    } // with a mark where the next letter goes, if not at the end

private:
    void contentChanged(ZrApInputBuffer* line) override { read(line); }
    void positionChanged(ZrApInputBuffer* line) override { read(line); }
    void accepted(ZrApInputBuffer*) override { take({}); }
    void cancelled(ZrApInputBuffer*) override { take({}); }
    void goodbye(ZrApCommandLineEditor*) override { m_editor = nullptr; }
    void read(const ZrApInputBuffer* line);
    void take(ZrString text);

    const std::function<void()> m_hasChanged;
    ZrApCommandLineEditor* m_editor = nullptr;
    ZrString m_text;
};
