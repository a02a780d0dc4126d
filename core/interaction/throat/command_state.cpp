/*
 * Answers questions about the commands that run and the source of their input. The functions look
 * at the command stack, whose top level equals its depth, or at the active throat, and keep no
 * result between calls. commandActive builds the bit mask behind zredCommandActive, isDriven,
 * zrediDocumentCommandActive and the variable CMDACTIVE. The constant at the end registers the
 * readers of CMDACTIVE and CMDNAMES while statics are initialised.
 */
#include "throat/command_state.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "application/alerts.h"
#include "application/script_host.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApInitParamsImp.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_lists.h"
#include "database/ZorvAppInfo.h"
#include "display/display_queue.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "regeneration/ZrScandr.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "requests/CZrMenuData.h"
#include "requests/DocumentInput.h"
#include "requests/prompts.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "throat/CCmdThroat.h"
#include "throat/command_lookup.h"
#include "throat/command_processors.h"
#include "throat/CommandProcessor.h"
#include "throat/lisp_requests.h"
#include "throat/running_commands.h"
#include "throat/script_stack.h"
#include "variables/asymb.h"

namespace
{

constexpr unsigned FromLispFunction = 0x1000;

constexpr unsigned runsLikeTheUser = 0x1000; // a command inside an action macro

// A macro that plays a user's commands is not seen by them.
bool isPlayedByMacro(const CommandStack& stack)
{
    // Only a stack of exactly two levels counts: the macro at 1, its command at 2. Once a third
    // command starts above them, the bits are reported again.
    return stack.depth() == 2 && stack.item(1)->flags() & CommandFlag::ActionMacro &&
           stack.item(2)->flags() & runsLikeTheUser;
}

int commandActive(ZrDocGlobals& drawing)
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    if (!throat)
        return 0;
    constexpr int fromCommands = 0x83;
    // The mask keeps bits 1, 2 and 128, so nothing from commandInProgress can pass for Script (4),
    // Dialog (8) or ListProgram (32). A value of 1 while a script answers becomes 5.
    int active = isPlayedByMacro(*GetCommandStack(&drawing)) ? 0 : drawing.commandInProgress() & fromCommands;
    if (activityOf(drawing).scriptAnswers)
        active |= CommandActive::Script;
    if (ZrApAppImp::theApp()->isDialogActive())
        active |= CommandActive::Dialog;
    if (drawing.programInput() || throat->bag()->depth() > 0)
        active |= CommandActive::ListProgram;
    return active;
}

bool hasName(const CommandStackItem& item, const wchar_t* name)
{
    return item.isInUse() && (item.globalName().equalsNoCase(name) || item.localName().equalsNoCase(name));
}

} // namespace

int zredCommandActive()
{
    ZrDocGlobals* const drawing = GetDocGlobals();
    return drawing ? commandActive(*drawing) : 0;
}

bool isDriven()
{
    // The command and dialog bits don't count: 5 (command and script) is driven, 9 (command and
    // dialog) is not.
    return zredCommandActive() & (CommandActive::Script | CommandActive::ListProgram);
}

bool zrediDocumentCommandActive(const ZrApDocument* document)
{
    // The cast is unchecked, so the document must really be a ZrApDocImpDocument. Any bit of the
    // mask makes this true, a dialog alone too.
    return document && commandActive(*static_cast<const ZrApDocImpDocument*>(document)->globals());
}

namespace
{
bool b_cmdactive(bool, const asymb&, SysvarValue& value)
{
    value.number = zredCommandActive();
    return true;
}
} // namespace

unsigned zredGetActiveCommandFlags(int level)
{
    const CommandStack* stack = GetCommandStack();
    if (!stack)
        return 0;
    // A negative level prefers the prepared command and falls back to the current one; a level of
    // 0 or more has no such fallback. An item not in use gives 0, like a missing one.
    const CommandStackItem* item = level >= 0 ? stack->item(level) : stack->prepared();
    if (level < 0 && !item)
        item = stack->current();
    return item && item->isInUse() ? item->flags() : 0;
}

void showUnlessTypedAhead(bool refreshPickfirst)
{
    constexpr int thisCommand = -1;
    const CommandStack* const stack = GetCommandStack();
    // An empty stack needs no picture, so between commands typed-ahead text alone is enough to
    // postpone the display.
    const bool needsPicture = stack && stack->depth() > 0 &&
                              !(zredGetActiveCommandFlags(thisCommand) & CommandFlag::NeedsNoPicture);
    if (needsPicture || !ZrApAppImp::theApp()->hasTypedAhead())
        synchZorvDisplay(refreshPickfirst);
}

bool zredIsInCommandStack(int flagMask)
{
    const CommandStack* stack = GetCommandStack();
    return stack && stack->findCommandFlags(static_cast<unsigned>(flagMask)) > 0;
}

bool zredIsCommandActive(const wchar_t* name)
{
    const CommandStack* stack = GetCommandStack();
    // Starting at 0 skips the loop when there is no stack or the name is null or empty.
    for (int level = stack && name && *name ? stack->depth() : 0; level > 0; --level)
        if (hasName(*stack->item(level), name))
            return true;
    return false;
}

bool zredIsActionMacroDrivingTheCurrentCommand()
{
    const CommandStack* stack = GetCommandStack();
    return stack && stack->depth() >= 2 &&
           stack->item(stack->depth() - 1)->flags() & CommandFlag::ActionMacro;
}

bool zredIsActionMacroRunningLisp()
{
    const CommandStack* stack = GetCommandStack();
    // Above level 1 there is room for a macro beneath the function. For a function at level 3 the
    // second search is given level 2; the -1 of a short stack fails the test.
    const int program = stack && stack->depth() >= 2 ? stack->findCommandFlags(FromLispFunction) : -1;
    return program > 1 && stack->findCommandFlags(CommandFlag::ActionMacro, program - 1) > 0;
}

// ---- Input

bool zredManualInputProvided(const ZrApDocument*, bool)
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    // Without a throat this is true, which ends the return expression before the document's
    // globals are used.
    const bool byProgram =
        !throat || throat->bag()->hasCommands() || throat->bag()->echo() == BCEcho::Expression;
    return !byProgram && !GetDocGlobals()->GetDragReturn() && activity().userAnswers();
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

bool zredIsModalUiAllowed()
{
    const DocumentInput* input = documentInput();
    if (!input || !GetActiveCmdThroat() || input->sources & InputSource::Program || activity().scriptAnswers)
        return false;
    ZrApAppImp* application = ZrApAppImp::theApp();
    return isModalUiAllowed() && ZrString(application->initParamsImp()->startupScript).empty();
}

// ---- What waits to be read

namespace
{
bool b_cmdnames(bool, const asymb&, SysvarValue& value)
{
    get_cur_cmds(value.text);
    return true;
}
} // namespace

// Nobody reads the constant; it exists so that its initialiser runs the registration.
[[maybe_unused]] static const bool areHandled =
    handleVariables({{L"CMDACTIVE", b_cmdactive}, {L"CMDNAMES", b_cmdnames}});
