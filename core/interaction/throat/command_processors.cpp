#include "throat/command_processors.h"

#include "documents/DocumentActivity.h"
#include "documents/ZrApDocImpDocument.h"
#include "registry/command_registry.h"
#include "registry/ZrEdCommandReactor.h"
#include "requests/CZrMenuData.h"
#include "runtime/abort.h"
#include "throat/CCmdThroat.h"
#include "throat/CommandProcessor.h"

CommandProcessors::CommandProcessors(ZrDocGlobals& drawing)
    : m_drawing(drawing), m_innermost(new CommandProcessor)
{
    showActivity();
}

CommandProcessors::~CommandProcessors()
{
    m_innermost->commandStack().clear();
    while (m_innermost)
        m_innermost = m_innermost->popProcessor();
}

int CommandProcessors::count() const
{
    int count = 0;
    for (const CommandProcessor* each = m_innermost; each; each = each->nextCommandProcessor())
        ++count;
    return count;
}

// What goes on in the document is what goes on in its innermost loop.
void CommandProcessors::showActivity()
{
    m_innermost->commandStack().showDepthIn(&activityOf(m_drawing));
    if (const CCmdThroat* const throat = m_innermost->cmdThroat())
        throat->menuData().showState();
}

void CommandProcessors::push()
{
    m_innermost->commandStack().showDepthIn(nullptr);
    m_innermost = m_innermost->pushProcessor(m_drawing.document());
    showActivity();
}

void CommandProcessors::pop()
{
    if (!m_innermost->nextCommandProcessor())
        zrrx_abort(L"The first command processor of a document was taken away");
    m_innermost = m_innermost->popProcessor();
    showActivity();
}

CommandStack* GetCommandStack(ZrDocGlobals* drawing)
{
    CommandProcessor* const processor = GetCommandProcessor(drawing);
    return processor ? &processor->commandStack() : nullptr;
}

CommandStackItem* GetCurrentCommand(ZrDocGlobals* drawing)
{
    const CommandStack* const stack = GetCommandStack(drawing);
    return stack ? stack->current() : nullptr;
}

void zredSendCommandKeywordEvent(ZrEdCommandKeywordEventArgs& arguments)
{
    const CommandStackItem* running = GetCurrentCommand();
    if (auto* command = ZrEdImpCommand::cast(running ? running->command() : nullptr))
        command->notifyOnCommandKeyword(&arguments);
}
