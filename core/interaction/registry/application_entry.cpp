/*
 * Keeps track of the module whose code runs. getGApp asks for the entry of the running program
 * first, then for a module that is just starting, and last for the entry kept outside documents.
 * setGApp writes to the program's place or the outside one and returns the old entry, so that a
 * caller can put it back.
 */
#include "registry/application_entry.h"

#include <utility>

#include "runtime/modules.h"
#include "runtime/registry.h"

// Answers null until it is replaced, so it can be called without a check.
RxZDSAppTableEntryType** (*entryOfRunningProgram)() = []() -> RxZDSAppTableEntryType** { return nullptr; };

namespace
{

RxZDSAppTableEntryType* outsideDocuments = nullptr; // while no command runs

ZrRxImpDynamicLinker* linker()
{
    return zr::registered<ZrRxImpDynamicLinker>(L"DynamicLinker");
}

} // namespace

// Commands may outlive the unloading of their module, so its entry stays as the module itself does.
RxZDSAppTableEntryType* entryOf(ZrRxGenHand& module)
{
    if (!module.entry) {
        module.entry = new RxZDSAppTableEntryType;
        module.entry->name = module.logicalName();
        module.entry->module = &module;
    }
    return module.entry;
}

RxZDSAppTableEntryType* coreApplication()
{
    static RxZDSAppTableEntryType core;
    return &core;
}

RxZDSAppTableEntryType* getGApp()
{
    if (RxZDSAppTableEntryType** const running = entryOfRunningProgram())
        return *running;
    const ZrRxImpDynamicLinker* modules = linker();
    return modules && modules->starting() ? entryOf(*modules->starting()) : outsideDocuments;
}

RxZDSAppTableEntryType* setGApp(RxZDSAppTableEntryType* entry)
{
    RxZDSAppTableEntryType** const running = entryOfRunningProgram();
    return std::exchange(running ? *running : outsideDocuments, entry);
}

void relGApp()
{
    if (RxZDSAppTableEntryType* entry = getGApp())
        entry->args = entry->result = nullptr;
}
