#include "commandloop/command_loop.h"
#include "documents/ZrApDocImpManager.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"

static std::vector<void (*)()>& followers()
{
    static std::vector<void (*)()> functions;
    return functions;
}

bool whenCommandHasEnded(void (*follow)())
{
    followers().push_back(follow);
    return true;
}

void tellCommandHasEnded()
{
    for (void (*const follow)() : followers())
        follow();
}

// ---- An embedding application works in the editor as if it were a command
