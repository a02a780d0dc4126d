/*
 * Makes commands out of the shell programs that the PGP files define. Every name is registered
 * with the same function, which finds its program by the name of the running command, asks for an
 * argument and queues a run. The queue then starts the program and, for those that draw, reads the
 * file they leave behind. Whenever the files have been loaded again, the commands are registered
 * anew.
 */
#include "programs/shell_commands.h"

#include <optional>

#include "application/current_drawing.h"
#include "application/say.h"
#include "base/deferred_functions.h"
#include "base/old_globals.h"
#include "commandloop/message_names.h"
#include "database/classic_print.h"
#include "database/symbol_search.h"
#include "files/exchange_files.h"
#include "input/symbol_request.h"
#include "pal/FileSystem.h"
#include "programs/shell.h"
#include "questions/questions.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "registry/ZrPgpManager.h"
#include "requests/typed_text.h"
#include "runtime/registry.h"
#include "runtime/ZrArray.h"
#include "throat/command_lookup.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"
#include "variables/system_variables.h"

namespace
{
constexpr const wchar_t* shellGroup = L"ZORV_PGP_SHELL";

// Made by runShellCommand() and owned by the queue entry until shelldo() takes it over and deletes
// it after the run.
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
    // Ownership is taken only here, after the way out that queues the same pointer again; taken
    // earlier, the run would be deleted while still waiting.
    const std::unique_ptr<ProgramRun> run(static_cast<ProgramRun*>(argument));
    // The figures are read only after a result of 0, so a program that failed doesn't bring in its
    // file.
    if (WShell::shellerr(WShell::shell(run->command, run->mode)) == 0 && run->drawsFigures)
        dxbin(FileSystem::current_path() + FileSystem::path_separator() + L"$cmd.dxb", run->blockName);
}

// Nothing: the user cancelled, or no new block can have that name.
std::optional<ZrString> askNewBlock(const Question& question)
{
    ZrString name;
    if (askText(question, name, {.kind = TextKind::Name}).isCancelled())
        return {};
    if (!mayBeNewName(name)) {
        say(Message::BlockNameInvalid, name);
        return {};
    }
    if (ZrDbSymbolUtilities::hasBlock(name, curDwg)) {
        say(Message::ProgramBlockIsThere, name);
        return {};
    }
    // Set after both checks, so a refused name leaves the variable as it was.
    setSysVarString(L"INSNAME", name);
    return name;
}

// Nothing: the program isn't to run.
std::optional<ZrString> askArgument(const ZrPgpShellCommand& program)
{
    // An empty text, unlike nothing, lets the program run, just without an argument.
    if (program.prompt.empty())
        return ZrString();
    // A leading star allows blanks in the answer and isn't shown: "*File to edit: " asks "File to
    // edit: " for a whole line. substr() gets the bool as 1 or 0, the number of characters to
    // skip.
    const bool mayHoldBlanks = program.prompt.starts_with(L"*");
    const Question question(L"\n" + program.prompt.substr(mayHoldBlanks), ZrString());
    if (program.commandFlags & ZrPgpShellCommand::kImportsBlock)
        return askNewBlock(question);
    ZrString argument;
    const TextKind kind = mayHoldBlanks ? TextKind::Line : TextKind::Word;
    return askText(question, argument, {.kind = kind}).isCancelled() ? std::nullopt : std::optional(argument);
}

void runProgram()
{
    // All shell commands share this function, so the name of the command on top of the stack is
    // what tells them apart.
    const CommandStackItem* const running = GetCurrentCommand();
    const ZrPgpShellCommand* const found =
        running ? ZrPgpManager::instance()->findShellCommand(running->globalName()) : nullptr;
    if (!found)
        return;
    const ZrPgpShellCommand program = *found; // the files may be read anew while the user is asked
    if (const auto argument = askArgument(program))
        runShellCommand(program, *argument);
}

// Registers itself with the manager when it is made. Single new records are ignored, since
// documentsLoaded() rebuilds all commands at once.
class AliasFollower : public ZrPgpDocReactor
{
public:
    AliasFollower() { ZrPgpManager::instance()->addReactor(this); }
    void newRecordAdded(const ZrPgpDoc*, const ZrPgpCommandAlias*) override {}
    void documentsLoaded(const ZrPgpManager*) override { initPgpShellCommands(); }
};
[[maybe_unused]] AliasFollower followsAliases;
} // namespace

// Builds the line and queues it instead of running it directly, so that requests made while
// another is pending go through shelldo() in its order.
void runShellCommand(const ZrPgpShellCommand& program, const ZrString& argument)
{
    using Program = ZrPgpShellCommand;
    ZrString line = program.command;
    // With kQuotes the argument reaches the program as one word, blanks included; otherwise it
    // goes into the line as it was typed.
    if (!argument.empty())
        line += L" " + (program.runMode & Program::kQuotes ? quotedForShell(argument) : argument);
    if (!flshellcmd)
        flshellcmd = fl_new();
    // Programs that draw are made to wait by setting the bit of kWaits: modes 0 and 1 become 2 and
    // 3, both in the waiting range of WShell::shell(). Without that, the file would be read before
    // the program had finished it.
    const bool drawsFigures = program.commandFlags & (Program::kImports | Program::kImportsBlock);
    fl_queue(flshellcmd, shelldo,
             new ProgramRun{line, drawsFigures ? program.runMode | WShell::kWaits : program.runMode,
                            drawsFigures,
                            program.commandFlags & Program::kImportsBlock ? argument : ZrString()});
    fl_exec(flshellcmd);
}

void initPgpShellCommands()
{
    ZrEdCommandStack* const commands = zr::registered<ZrEdCommandStack>(L"ZORV_REGISTERED_COMMANDS");
    if (!commands)
        return;
    // Clearing the group first removes commands whose definitions are gone and lets this be called
    // again without registering a name twice.
    commands->removeGroup(shellGroup);
    ZrArray<ZrString> names;
    ZrPgpManager::instance()->getShellCommandNames(names);
    constexpr unsigned flags = CommandFlag::CoreTable | CommandFlag::BuiltIn | CommandFlag::MainModule;
    for (const ZrString& name : names)
        commands->addCommand(shellGroup, name, name, flags, runProgram);
}
