/*
 * Keeps a document's command processors as a chain from the innermost outwards, and finds the
 * command stack and the running command through it. push() and pop() move the inner end; the first
 * processor stays until the destructor.
 */
#include "commandloop/command_processors.h"

#include "commandloop/CommandProcessor.h"
#include "documents/ZrApDocImpDocument.h"
#include "runtime/abort.h"

CommandProcessors::CommandProcessors(ZrDocGlobals& drawing)
    : m_drawing(drawing), m_innermost(new CommandProcessor)
{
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

void CommandProcessors::push()
{
    m_innermost = m_innermost->pushProcessor(m_drawing.document());
}

void CommandProcessors::pop()
{
    // Other methods use m_innermost without a test, so the chain must not become empty.
    if (!m_innermost->nextCommandProcessor())
        zrrx_abort(L"The first command processor of a document was taken away");
    m_innermost = m_innermost->popProcessor();
}

CommandStack* GetCommandStack(ZrDocGlobals* drawing)
{
    CommandProcessor* const processor = GetCommandProcessor(drawing);
    // Without a processor there is no stack, and GetCurrentCommand() passes the null on.
    return processor ? &processor->commandStack() : nullptr;
}

CommandStackItem* GetCurrentCommand(ZrDocGlobals* drawing)
{
    const CommandStack* const stack = GetCommandStack(drawing);
    return stack ? stack->current() : nullptr;
}
