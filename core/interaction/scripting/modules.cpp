/*
 * Keeps track of whose code is running and holds a module's entry, commands and texts together.
 * The running program of the active throat carries its entry itself; outside of one, a module that
 * is just starting or a plain variable stands in. Entries are made once for each module, so
 * pointers to them can be compared and kept.
 */
#include "runtime/modules.h"
#include "application/ZrDocGlobals.h"
#include "commandloop/CCmdThroat.h"
#include "commandloop/command_registry.h"
#include "runtime/registry.h"
#include "scripting/application_entry.h"
#include "scripting/lisp_requests.h"
#include "scripting/program_commands.h"

namespace
{

RxZDSAppTableEntryType* outsideDocuments = nullptr; // while no command runs

ZrRxImpDynamicLinker* linker()
{
    return zr::registered<ZrRxImpDynamicLinker>(L"DynamicLinker");
}

// Commands may outlive the unloading of their module, so its entry stays as the module itself does.
RxZDSAppTableEntryType* entryOf(ZrRxGenHand* module)
{
    if (!module->entry) {
        module->entry = new RxZDSAppTableEntryType;
        module->entry->name = module->logicalName();
        module->entry->module = module;
    }
    return module->entry;
}

} // namespace

// ---- Whose code runs

RxZDSAppTableEntryType* coreApplication()
{
    static RxZDSAppTableEntryType core;
    return &core;
}

// The order counts: a running program comes first, then the module whose start is under way, and
// only then what was set outside both.
RxZDSAppTableEntryType* getGApp()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    const CretinInfo* running = throat ? throat->programs().GetRunningInfo() : nullptr;
    if (running)
        return running->app;
    const ZrRxImpDynamicLinker* modules = linker();
    return modules && modules->starting() ? entryOf(modules->starting()) : outsideDocuments;
}

// Hands back the entry that it replaces, so a caller can put it back when its own work is done.
RxZDSAppTableEntryType* setGApp(RxZDSAppTableEntryType* entry)
{
    CCmdThroat* throat = GetActiveCmdThroat();
    CretinInfo* running = throat ? throat->programs().GetRunningInfo() : nullptr;
    return std::exchange(running ? running->app : outsideDocuments, entry);
}

void relGApp()
{
    if (RxZDSAppTableEntryType* entry = getGApp())
        entry->args = entry->result = nullptr;
}

// ---- Their commands

void ReleaseCmdObjects(ZrRxGenHand* module)
{
    ZrEdImpCommandStack* registry = commandRegistry();
    if (!registry)
        return;
    struct Registered {
        ZrString group, command;
    };
    // Names are copied first and removed afterwards, since removeCmd would change the groups while
    // the loops still walk through them.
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
    // The copy comes from malloc, which is why rxStrFree has to use free and not delete.
    return text ? wcsdup(text) : nullptr;
}

void rxStrFree(wchar_t* text)
{
    std::free(text);
}
