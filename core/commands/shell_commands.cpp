// Commands that alias files define: names that run programs.
#include "application/ZrRegenGlobals.h"
#include "base/codes.h"
#include "base/old_globals.h"
#include "commandline/ZrPgpManager.h"
#include "commands/Command.h"
#include "commands/command_registry.h"
#include "commands/CommandStack.h"
#include "commands/deferred_functions.h"
#include "hostui/shell.h"
#include "input/CZrCoreInput.h"
#include "input/prompts.h"
#include "input/typed_text.h"
#include "runtime/registry.h"
#include "runtime/ZrArray.h"

namespace
{
constexpr const wchar_t* shellGroup = L"ZORV_PGP_SHELL";

struct ProgramRun {
    ZrString command;
    int mode;
};

// The last of those that wait runs first: a program may have been asked for while another was being asked.
void shelldo(void* argument)
{
    fl_remove(flshellcmd, shelldo, argument);
    if (fl_more(flshellcmd)) {
        fl_queue(flshellcmd, shelldo, argument);
        return;
    }
    const std::unique_ptr<ProgramRun> run(static_cast<ProgramRun*>(argument));
    WShell::shellerr(WShell::shell(run->command, run->mode));
}

// False: the question was cancelled.
bool askArgument(ZrString question, ZrString& argument)
{
    constexpr int field = 0, wholeLine = 1;
    const bool mayHoldBlanks = question.starts_with(L"*");
    prompt(L"\n" + (mayHoldBlanks ? question.substr(1) : question));
    CZrCoreInput input;
    input.getdat(mayHoldBlanks ? wholeLine : field, nullptr);
    argument = tbfr;
    return nvalid == 0;
}
} // namespace

void ZrPgpShellCommand::execute(const ZrString& argument) const
{
    ZrString line = this->command;
    if (!argument.empty())
        line += L" " + (runMode & kQuotes ? quotedForShell(argument) : argument);
    if (!flshellcmd)
        flshellcmd = fl_new();
    fl_queue(flshellcmd, shelldo, new ProgramRun{line, runMode});
    fl_exec(flshellcmd);
}

void Command::initPgpShellCommands(bool add)
{
    ZrEdCommandStack* const commands = zr::registered<ZrEdCommandStack>(L"ZORV_REGISTERED_COMMANDS");
    if (!commands)
        return;
    commands->removeGroup(shellGroup);
    ZrArray<ZrString> names;
    if (add)
        ZrPgpManager::instance()->getShellCommandNames(names);
    constexpr unsigned flags = CommandFlag::CoreTable | CommandFlag::BuiltIn | CommandFlag::MainModule;
    for (const ZrString& name : names)
        commands->addCommand(shellGroup, name, name, flags, ccPgpShellCommand);
}

void Command::ccPgpShellCommand()
{
    const CommandStackItem* const running = GetRegenGlobals()->GetCurrentCommand();
    const ZrPgpShellCommand* const found =
        running ? ZrPgpManager::instance()->findShellCommand(running->globalName()) : nullptr;
    if (!found)
        return;
    const ZrPgpShellCommand program = *found; // the files may be read anew while the user is asked
    if (program.commandFlags) {               // drawings can't take in what it would write
        dodo_command(L"");
        return;
    }
    ZrString argument;
    if (program.prompt.empty() || askArgument(program.prompt, argument))
        program.execute(argument);
}
