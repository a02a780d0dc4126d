/*
 * Registers the runtime classes for listening to commands, and hands keyword events to the running
 * command.
 */
#include "commandloop/command_processors.h"
#include "commandloop/command_registry.h"
#include "commandloop/CommandStack.h"
#include "commandloop/ZrEdCommandReactor.h"

ZR_RX_CLASS(ZrEdCommandStackReactor, L"ZrRxObject", nullptr)
ZR_RX_QUEUED_CLASS(ZrEdCommandReactor, L"ZrRxObject", nullptr)
ZR_RX_QUEUED_CLASS(ZrEdCommandReactor2, L"ZrEdCommandReactor", nullptr)
ZR_RX_QUEUED_CLASS(ZrEdCommandKeywordEventArgs, L"ZrRxObject", nullptr)

void zredSendCommandKeywordEvent(ZrEdCommandKeywordEventArgs& arguments)
{
    const CommandStackItem* running = GetCurrentCommand();
    // With no command running, or one that isn't a ZrEdImpCommand, the event goes to nobody.
    if (auto* command = ZrEdImpCommand::cast(running ? running->command() : nullptr))
        command->notifyOnCommandKeyword(&arguments);
}
