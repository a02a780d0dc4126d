// The command processors of a drawing: a program that runs commands from inside a command has one of its own.
#pragma once

#include "application/ZrDocGlobals.h"

class CommandStackItem;

class CommandProcessors
{
public:
    explicit CommandProcessors(ZrDocGlobals& drawing);
    ~CommandProcessors();
    CommandProcessors(const CommandProcessors&) = delete;
    CommandProcessors& operator=(const CommandProcessors&) = delete;

    CommandProcessor* innermost() const { return m_innermost; }
    int count() const;
    void push();
    void pop(); // the first one stays as long as the drawing

private:
    ZrDocGlobals& m_drawing;
    CommandProcessor* m_innermost;

    void showActivity();
};

// The innermost processor with its commands. Null without a drawing.
inline CommandProcessor* GetCommandProcessor(ZrDocGlobals* drawing = GetDocGlobals())
{
    return drawing ? drawing->part<CommandProcessors>().innermost() : nullptr;
}
CommandStack* GetCommandStack(ZrDocGlobals* drawing = GetDocGlobals());
CommandStackItem* GetCurrentCommand(ZrDocGlobals* drawing = GetDocGlobals());
