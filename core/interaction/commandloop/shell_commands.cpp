// Commands that alias files define: names that run programs.
#include <optional>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrRegenGlobals.h"
#include "base/codes.h"
#include "base/deferred_functions.h"
#include "base/old_globals.h"
#include "commandline/ZrPgpManager.h"
#include "commandloop/Command.h"
#include "commandloop/command_registry.h"
#include "commandloop/CommandStack.h"
#include "commandloop/message_names.h"
#include "database/classic_print.h"
#include "database/symbol_search.h"
#include "files/exchange_files.h"
#include "hostui/shell.h"
#include "input/CZrCoreInput.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "input/symbol_request.h"
#include "input/typed_text.h"
#include "pal/FileSystem.h"
#include "runtime/registry.h"
#include "runtime/ZrArray.h"
#include "variables/system_variables.h"

namespace
{
constexpr const wchar_t* shellGroup = L"ZORV_PGP_SHELL";

struct ProgramRun {
    ZrString command;
    int mode;
    bool drawsFigures;  // it leaves them in a file that is read when it has ended well
    ZrString blockName; // empty: as objects
};

// The last of those that wait runs first: a program may have been asked for while another was being asked.
void shelldo(void* argument)
{
    using namespace Quenlark::Zorvexa::PAL;
    fl_remove(flshellcmd, shelldo, argument);
    if (fl_more(flshellcmd)) {
        fl_queue(flshellcmd, shelldo, argument);
        return;
    }
    const std::unique_ptr<ProgramRun> run(static_cast<ProgramRun*>(argument));
    if (WShell::shellerr(WShell::shell(run->command, run->mode)) == 0 && run->drawsFigures)
        dxbin(FileSystem::current_path() + FileSystem::path_separator() + L"$cmd.dxb", run->blockName);
}

// Nothing: the user cancelled, or no new block can have that name.
std::optional<ZrString> askNewBlock()
{
    ZrString name;
    CZrGetUserInput(0, nullptr).GetSymbolString(name, true);
    if (cancel())
        return {};
    if (!mayBeNewName(name)) {
        aprintf(rcCoreMsg(Message::BlockNameInvalid), name);
        return {};
    }
    if (ZrDbSymbolUtilities::hasBlock(name, curDwg)) {
        aprintf(rcCoreMsg(Message::ProgramBlockIsThere), name);
        return {};
    }
    setSysVarString(L"INSNAME", name);
    return name;
}

// Nothing: the program isn't to run.
std::optional<ZrString> askArgument(const ZrPgpShellCommand& program)
{
    constexpr int field = 0, wholeLine = 1;
    if (program.prompt.empty())
        return ZrString();
    const bool mayHoldBlanks = program.prompt.starts_with(L"*");
    prompt(L"\n" + program.prompt.substr(mayHoldBlanks));
    if (program.commandFlags & ZrPgpShellCommand::kImportsBlock)
        return askNewBlock();
    CZrCoreInput input;
    input.getdat(mayHoldBlanks ? wholeLine : field, nullptr);
    return nvalid == 0 ? std::optional(tbfr) : std::nullopt;
}
} // namespace

void ZrPgpShellCommand::execute(const ZrString& argument) const
{
    ZrString line = this->command;
    if (!argument.empty())
        line += L" " + (runMode & kQuotes ? quotedForShell(argument) : argument);
    if (!flshellcmd)
        flshellcmd = fl_new();
    const bool drawsFigures = commandFlags & (kImports | kImportsBlock);
    fl_queue(flshellcmd, shelldo,
             new ProgramRun{line, drawsFigures ? runMode | WShell::kWaits : runMode, drawsFigures,
                            commandFlags & kImportsBlock ? argument : ZrString()});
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
    if (const auto argument = askArgument(program))
        program.execute(*argument);
}
