#include "throat/lisp_context.h"

#include <algorithm>

#include "application/ZrDocGlobals.h"
#include "registry/command_flags.h"
#include "throat/CCmdThroat.h"
#include "throat/CommandStack.h"

// Functions

ZrSlFuncState* ZrSlContext::at(int level) const
{
    return level >= 0 && level < count() ? m_functions[level].get() : nullptr;
}

ZrSlFuncId ZrSlContext::idAt(int level) const
{
    const ZrSlFuncState* const function = at(level);
    return function ? function->functionId() : 0;
}

ZrSlFuncState* ZrSlContext::incrementCallLevel(ZrSlFuncId id)
{
    if (m_state == Idle || m_state == InputPending)
        return nullptr;
    if (m_level < count())
        ++m_level;
    if (ZrSlFuncState* const function = functionState()) {
        if (function->functionId() == id)
            function->validateCaller();
        else
            m_functions[m_level].reset(); // another one was called from here before
    }
    return functionState();
}

void ZrSlContext::decrementCallLevel(ZrSlFuncId)
{
    if (m_state == Idle || m_state == Resumes || m_level < 0)
        return;
    if (const ZrSlFuncState* const function = functionState())
        function->validateReturner();
    --m_level;
}

void ZrSlContext::throwCallLevel(int level)
{
    if (m_state != Idle)
        m_level = std::max(level, -1);
}

void ZrSlContext::setFunctionState(std::unique_ptr<ZrSlFuncState> state)
{
    if (m_level < 0 || m_level > count())
        return;
    m_functions.resize(std::max(count(), m_level + 1));
    m_functions[m_level] = std::move(state);
}

void ZrSlContext::setContextState(State state)
{
    constexpr State known[] = {Idle, Evaluates, Resumes, InputPending, Interactive};
    if (std::ranges::find(known, state) == std::end(known))
        return;
    m_state = state;
    if (state == Interactive && GetDocGlobals())
        GetDocGlobals()->setProgramInput(0);
}

// Which one applies

namespace
{
std::vector<std::unique_ptr<ZrSlContext>>& stackedContexts()
{
    static std::vector<std::unique_ptr<ZrSlContext>> contexts;
    return contexts;
}

// A transparent command, and one that runs for a program, go on in the context of the one that it interrupts.
ZrSlContext* contextOf(const CommandStack& stack, const CommandStackItem& running)
{
    constexpr unsigned sharing = CommandFlag::BuiltIn | CommandFlag::ApplicationContext;
    ZrSlContext* context = running.getVlContext();
    for (int level = stack.findCommandStackItem(&running) + 1; level <= stack.depth(); ++level) {
        const CommandStackItem* const inner = stack.item(level);
        if (!inner || (!inner->isRunningTransparently() && !(inner->flags() & sharing)))
            break;
        if (inner->getVlContext())
            context = inner->getVlContext();
    }
    return context;
}

ZrSlContext* contextOfPrompt(const CommandStack& stack)
{
    CommandStackItem* const prompt = stack.item(0);
    if (prompt && !prompt->getVlContext())
        prompt->setVlContext(std::make_unique<ZrSlContext>());
    return prompt ? prompt->getVlContext() : nullptr;
}
} // namespace

ZrSlContextStacker::ZrSlContextStacker()
    : m_context(stackedContexts().emplace_back(std::make_unique<ZrSlContext>()).get())
{
}

ZrSlContextStacker::~ZrSlContextStacker()
{
    std::erase_if(stackedContexts(), [this](const auto& context) { return context.get() == m_context; });
}

ZrSlContext* zredVVC()
{
    if (!stackedContexts().empty())
        return stackedContexts().back().get();
    const CCmdThroat* const throat = GetActiveCmdThroat();
    if (!throat || !throat->commandStack()) {
        static ZrSlContext withoutDocument;
        return &withoutDocument;
    }
    const CommandStack& stack = *throat->commandStack();
    if (const CommandStackItem* const running = throat->getRunningCommandStackItem()) {
        if (stack.findCommandStackItem(running) < 0)
            return nullptr;
        if (ZrSlContext* const context = contextOf(stack, *running))
            return context;
    }
    return contextOfPrompt(stack);
}

bool zredPendingCmdCTokens()
{
    const ZrSlContext* const context = zredVVC();
    return context && context->inputPending();
}
