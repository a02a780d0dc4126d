/*
 * Registers the runtime classes of the command reactors and passes keyword events on to the
 * command that is running. An event is dropped when there are no regen globals, no running
 * command, or one that is no ZrEdImpCommand.
 */
#include "application/ZrRegenGlobals.h"
#include "commands/command_registry.h"
#include "commands/CommandStack.h"
#include "commands/ZrEdCommandReactor.h"

ZR_RX_CLASS(ZrEdCommandStackReactor, L"ZrRxObject", nullptr)
ZR_RX_QUEUED_CLASS(ZrEdCommandReactor, L"ZrRxObject", nullptr)
ZR_RX_QUEUED_CLASS(ZrEdCommandReactor2, L"ZrEdCommandReactor", nullptr)
ZR_RX_QUEUED_CLASS(ZrEdCommandKeywordEventArgs, L"ZrRxObject", nullptr)

void zredSendCommandKeywordEvent(ZrEdCommandKeywordEventArgs& arguments)
{
    const ZrRegenGlobals* regen = GetRegenGlobals();
    const CommandStackItem* running = regen ? regen->GetCurrentCommand() : nullptr;
    if (auto* command = ZrEdImpCommand::cast(running ? running->command() : nullptr))
        command->notifyOnCommandKeyword(&arguments);
}
