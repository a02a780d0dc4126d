/*
 * Connects modules with the throat and the command registry: it supplies the hook that finds the
 * entry of the running program, takes a module's commands out of the registry, and copies and
 * frees texts for programs.
 */
#include "runtime/modules.h"

#include "application/ZrDocGlobals.h"
#include "registry/application_entry.h"
#include "registry/command_registry.h"
#include "runtime/registry.h"
#include "throat/CCmdThroat.h"
#include "throat/lisp_requests.h"
#include "throat/program_commands.h"

// ---- Whose code runs

[[maybe_unused]] static const bool knowsRunningProgram = [] {
    // Set while statics are initialised; the constant exists just to run this. The hook hands out
    // the address of the program's field, or null when no program runs.
    entryOfRunningProgram = []() -> RxZDSAppTableEntryType** {
        const CCmdThroat* const throat = GetActiveCmdThroat();
        CretinInfo* const running = throat ? throat->programs().GetRunningInfo() : nullptr;
        return running ? &running->app : nullptr;
    };
    return true;
}();

// ---- Their commands

void ReleaseCmdObjects(ZrRxGenHand* module)
{
    ZrEdImpCommandStack* registry = commandRegistry();
    if (!registry)
        return;
    struct Registered {
        ZrString group, command;
    };
    // Names are copied out first, because removeCmd would change the groups while they are being
    // walked.
    std::vector<Registered> registered;
    for (const auto& group : registry->getCommandGroups())
        for (const auto& [name, command] : group->names(true))
            if (command->commandApp() && command->commandApp()->module == module)
                registered.push_back({group->name(), name});
    for (const Registered& entry : registered)
        registry->removeCmd(entry.group, entry.command);
}

// ---- Texts that programs own

wchar_t* rxStrSave(const wchar_t* text)
{
    return text ? wcsdup(text) : nullptr;
}

// Pairs with the wcsdup in rxStrSave, so the memory must go back through free, not delete. Null is
// allowed.
void rxStrFree(wchar_t* text)
{
    std::free(text);
}
