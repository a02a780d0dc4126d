#include "throat/exported_lookup.h"

#include "application/ZrApAppImp.h"
#include "database/ZrDbHostApplicationServices.h"
#include "documents/ZrApDocImpManager.h"
#include "registry/application_entry.h"
#include "registry/command_registry.h"
#include "registry/ZrEdCommand.h"
#include "throat/CCmdThroat.h"
#include "throat/command_processors.h"
#include "throat/CommandLoop.h"
#include "throat/CommandStack.h"
#include "throat/list_evaluator.h"
#include "undo/ZrDocUndoController.h"

namespace
{

bool programsUseDialogs = false;

} // namespace

bool zredCmdLookup2(const wchar_t* name, bool global, ZrEdCommandStruc* record, int excludedFlags)
{
    ZrEdImpCommandStack* registry = commandRegistry();
    ZrEdCommand* command =
        registry ? registry->lookupCmd2(name, global, true, static_cast<unsigned>(excludedFlags), false)
                 : nullptr;
    if (record)
        *record = {};
    if (record && command)
        *record = {command->functionAddr(), command->commandFlags(),
                   command->commandApp() ? command->commandApp()->module : nullptr, command};
    return command;
}

bool namesCommand(const ZrString& word)
{
    const auto begin = word.find_first_not_of(L"_.");
    return begin != ZrString::npos && zredCmdLookup2(word.substr(begin), word.front() == L'_', nullptr, 0);
}

bool beginsCommand(const ZrString& word)
{
    return namesCommand(word) || (listPrograms.hasFunction && !word.empty() &&
                                  listPrograms.hasFunction(L"C:" + ZrString(word).makeUpper()));
}

bool zredPopCommandDirectory(const wchar_t* groupName)
{
    ZrEdImpCommandStack* registry = commandRegistry();
    return registry && registry->popGroupToTop(groupName) == Zorv::eOk;
}

void zredPostCommandPrompt()
{
    commandLoop.prompt();
}

int zredGetCommandVersion()
{
    const CommandStack* stack = GetCommandStack();
    if (!stack)
        return 0;
    const CommandStackItem* item = stack->prepared() ? stack->prepared() : stack->current();
    return item ? item->version() : 0;
}

bool zredInitDialog(bool useDialogs)
{
    return std::exchange(programsUseDialogs, useDialogs);
}

bool zredIsDialogUsedInLisp()
{
    return programsUseDialogs;
}
