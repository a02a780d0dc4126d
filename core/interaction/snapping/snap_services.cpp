/*
 * Looks up the flags with which a command was registered, by its name or, without one, for the
 * command running in the current document; an unknown name gives 0.
 */
#include "snapping/snap_services.h"

#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "registry/command_registry.h"
#include "requests/input_records.h"
#include "throat/running_commands.h"

int zredGetCmdFlags(const wchar_t* name)
{
    ZrString running;
    if (!name)
        getCurrentCommandFor(ZrApDocImpManager::zrDocMgrObj()->curDocumentImp(), running);
    const ZrEdCommand* const command = commandRegistry()->lookupGlobalCmd(name ? name : running.c_str());
    return command ? static_cast<int>(command->commandFlags()) : 0;
}
