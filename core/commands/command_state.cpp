/*
 * Answers questions about running commands and waiting input by reading the document's command
 * stack and the active throat, without changing either. Levels of the stack count from 1, the
 * outermost command, to depth(), the newest. The functions look up their source afresh on each
 * call and check it for null, so they can be asked when no document is there.
 */
#include "commands/command_state.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/codes.h"
#include "commandline/script_stack.h"
#include "commands/CCmdThroat.h"
#include "commands/command_lookup.h"
#include "commands/CommandStack.h"
#include "input/CZrCoreInput.h"
#include "input/CZrMenuData.h"
#include "input/DocumentInput.h"
#include "scripting/lisp_requests.h"

namespace
{

constexpr unsigned FromLispFunction = 0x1000;

const CommandStack* currentStack()
{
    const ZrRegenGlobals* regen = GetRegenGlobals();
    return regen ? regen->GetCommandStack() : nullptr;
}

bool hasName(const CommandStackItem& item, const wchar_t* name)
{
    // The use is checked first, so a name left in an idle item does not count. Either name will
    // do, in any case of letters.
    return item.isInUse() && (item.globalName().equalsNoCase(name) || item.localName().equalsNoCase(name));
}

} // namespace

int zredCommandActive()
{
    const ZrRegenGlobals* regen = GetRegenGlobals();
    return regen ? regen->commandActive() : 0;
}

int zredGetCommandNestedDepth()
{
    const ZrRegenGlobals* regen = GetRegenGlobals();
    return regen ? regen->GetCommandNestedDepth() : 0;
}

unsigned zredGetActiveCommandFlags(int level)
{
    const CommandStack* stack = currentStack();
    if (!stack)
        return 0;
    // A negative level prefers the command being prepared to the one already running; a level from
    // 0 up is looked up as it stands.
    const CommandStackItem* item = level >= 0 ? stack->item(level) : stack->prepared();
    if (level < 0 && !item)
        item = stack->current();
    return item && item->isInUse() ? item->flags() : 0;
}

bool zredIsInCommandStack(int flagMask)
{
    const CommandStack* stack = currentStack();
    return stack && stack->findCommandFlags(static_cast<unsigned>(flagMask)) > 0;
}

bool zredIsCommandActive(const wchar_t* name)
{
    const CommandStack* stack = currentStack();
    // A null or empty name gives a depth of 0, so the loop is skipped and the answer is false.
    for (int level = stack && name && *name ? stack->depth() : 0; level > 0; --level)
        if (hasName(*stack->item(level), name))
            return true;
    return false;
}

bool zredIsCommandReEntered(const wchar_t* name)
{
    const CommandStack* stack = currentStack();
    int found = 0;
    for (int level = stack && name && *name ? stack->depth() : 0; level > 0; --level)
        found += stack->item(level)->globalName().equalsNoCase(name);
    // Counts global names only, and the levels need not be neighbours: with LINE, ZOOM and LINE on
    // the stack, LINE is found twice and counts as re-entered, ZOOM does not.
    return found > 1;
}

bool zredIsActionMacroDrivingTheCurrentCommand()
{
    const CommandStack* stack = currentStack();
    // Looks only at the level just below the newest: at depth 3 that is level 2, and a macro at
    // level 1 is not seen. With fewer than two levels nothing can be driving.
    return stack && stack->depth() >= 2 &&
           stack->item(stack->depth() - 1)->flags() & CommandFlag::ActionMacro;
}

bool zredIsActionMacroRunningLisp()
{
    const CommandStack* stack = currentStack();
    const int program = stack && stack->depth() >= 2 ? stack->findCommandFlags(FromLispFunction) : -1;
    // The macro is sought from the level below the Lisp function, so that function must be at
    // level 2 or higher. The -1 for a missing or short stack fails the same test.
    return program > 1 && stack->findCommandFlags(CommandFlag::ActionMacro, program - 1) > 0;
}

bool zredIsCoreCommand(const wchar_t* name)
{
    return isCoreCommand(name);
}

const wchar_t* zredGetLocalCommandName(const wchar_t* name)
{
    return cmdname(name, false, false);
}

// ---- Input

bool zredIsScriptActive()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    const CZrScriptControlStack* scripts = throat ? throat->scriptControl() : nullptr;
    return scripts && scripts->isScriptActive();
}

bool zredIsInputPending()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    if (!throat)
        return false;
    // One source is enough: buffered text, a script, a menu macro, something in the bag, input
    // from a program, or a drag under way.
    return throat->bufferSize() > 0 || zredIsScriptActive() || throat->menuData().isRunning() ||
           throat->bag()->depth() > 0 || GetDocGlobals()->programInput() || GetDocGlobals()->GetIsDragging();
}

bool zredManualInputProvided(const ZrApDocument*)
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    // No throat counts as input by a program, which makes the answer false and keeps the bag from
    // being asked through a null pointer.
    const bool byProgram = !throat || throat->bag()->hasCommands();
    return !byProgram && !GetDocGlobals()->GetDragReturn() && was_interactive(false, false);
}

bool zredMenuInputProvided()
{
    const DocumentInput* input = documentInput();
    return input && input->sources & InputSource::Menu;
}

bool zredIsPausedForManualInput()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    return throat && throat->inputRequest();
}
