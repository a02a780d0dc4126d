#include "application/document_region.h"
#include "application/say.h"
#include "documents/DocumentCommands.h"
#include "documents/low_memory.h"
#include "documents/ZrApDocManager.h"
#include "registry/application_entry.h"
#include "registry/command_flags.h"
#include "registry/ZrEdCommand.h"
#include "throat/CCmdThroat.h"
#include "throat/Command.h"
#include "throat/command_processors.h"
#include "throat/CommandProcessor.h"
#include "throat/exported_lookup.h"
#include "throat/message_names.h"
#include "variables/system_variables.h"

namespace
{

// A module's function runs under the throat, which knows whose program asks for input.
void callCommand(CommandStackItem& item)
{
    item.appHandle()->functionCode = item.command()->functionCode();
    if (item.flags() & (CommandFlag::CoreTable | CommandFlag::BuiltIn))
        item.command()->functionAddr()();
    else
        GetActiveCmdThroat()->zrxCallNativeFunction(&item);
}

} // namespace

int Command::doCommand()
{
    CommandStackItem* item = GetCurrentCommand();
    if (!item || !item->command() || !item->command()->functionAddr() || !item->appHandle() ||
        !GetActiveCmdThroat())
        return RunResult::Normal;

    DestroyedDocWatcher watcher;
    watcher.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
    if (!runWithinMemory([=] { callCommand(*item); }) && !watcher.isDestroyed())
        GetCommandProcessor()->setCommandWasCancelled(true);
    if (watcher.isDestroyed())
        return RunResult::Normal;
    zredInitDialog(false);
    return GetCommandProcessor()->quitPending() ? RunResult::Quit : RunResult::Normal;
}

void Command::dodo_command(const wchar_t* text)
{
    say(Message::NotAvailable, text);
}

bool Command::isSetvarCommand(const ZrEdCommand* command)
{
    return command && command->functionAddr() == ccSETVAR && ZrString(command->globalName()) == L"SETVAR";
}

bool Command::isAutoSetvarCommand(const ZrEdCommand* command)
{
    return command && command->functionAddr() == ccSETVAR && !isSetvarCommand(command);
}

void ccSETVAR()
{
    const CommandStackItem* running = GetCurrentCommand();
    if (running && running->command() && running->command()->functionAddr() == ccSETVAR)
        setvarc(running->variableName(), true);
}
