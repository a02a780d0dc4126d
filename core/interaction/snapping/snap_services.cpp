#include "snapping/snap_services.h"

#include "commandloop/command_loop.h"
#include "commandloop/command_registry.h"
#include "commandloop/input_records.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"

int zredGetCmdFlags(const wchar_t* name)
{
    ZrString running;
    if (!name)
        getCurrentCommandFor(ZrApDocImpManager::zrDocMgrObj()->curDocumentImp(), running);
    const ZrEdCommand* const command = commandRegistry()->lookupGlobalCmd(name ? name : running.c_str());
    return command ? static_cast<int>(command->commandFlags()) : 0;
}
