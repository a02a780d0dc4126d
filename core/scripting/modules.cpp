/*
 * Tells whose code is running, removes the commands of a module, switches the user's break on and
 * off and handles texts for programs. The current application is kept with the running program of
 * the active throat, or in one variable of the process if no program runs. Reading and setting
 * choose between these places in the same way.
 */
#include "application/ZrDocGlobals.h"
#include "commands/CCmdThroat.h"
#include "commands/command_registry.h"
#include "commands/DocumentCommands.h"
#include "scripting/application_entry.h"
#include "scripting/lisp_requests.h"
#include "scripting/program_commands.h"

namespace
{

RxZDSAppTableEntryType* outsideDocuments = nullptr; // while modules start before the first drawing

} // namespace

// ---- Whose code runs

RxZDSAppTableEntryType* coreApplication()
{
    static RxZDSAppTableEntryType core;
    return &core;
}

RxZDSAppTableEntryType* getGApp()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    const CretinInfo* running = throat ? throat->programs().GetRunningInfo() : nullptr;
    return running ? running->app : outsideDocuments;
}

RxZDSAppTableEntryType* setGApp(RxZDSAppTableEntryType* entry)
{
    CCmdThroat* throat = GetActiveCmdThroat();
    CretinInfo* running = throat ? throat->programs().GetRunningInfo() : nullptr;
    // The choice yields the variable itself, so the exchange writes to the right place. The former
    // entry comes back, and a caller can restore it with a second call.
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
    // Names are gathered first and removed afterwards, so the loops don't walk through groups that
    // are changing. The entries hold strings of their own, which outlast the commands.
    std::vector<Registered> registered;
    for (const auto& group : registry->getCommandGroups())
        for (const auto& [name, command] : group->names(true))
            if (command->commandApp() && command->commandApp()->module == module)
                registered.push_back({group->name(), name});
    for (const Registered& entry : registered)
        registry->removeCmd(entry.group, entry.command);
}

// ---- Can the user stop what runs?

void zredEnableUsrbrk()
{
    if (DocumentCommands* commands = documentCommands())
        commands->breakDisabled = false;
}

void zredDisableUsrbrk()
{
    if (DocumentCommands* commands = documentCommands())
        commands->breakDisabled = true;
}

bool zredIsUsrbrkDisabled()
{
    const DocumentCommands* commands = documentCommands();
    // Without document commands there is nothing to break, which counts as disabled.
    return !commands || commands->breakDisabled;
}

// The old setting is read before the body changes it, and the destructor puts it back. Scopes can
// therefore be nested: the end of an inner one restores what the outer one had set.
ManageUserBreak::ManageUserBreak(bool disable) : m_wasDisabled(zredIsUsrbrkDisabled())
{
    disable ? zredDisableUsrbrk() : zredEnableUsrbrk();
}

ManageUserBreak::~ManageUserBreak()
{
    m_wasDisabled ? zredDisableUsrbrk() : zredEnableUsrbrk();
}

// ---- Texts that programs own

wchar_t* rxStrSave(const wchar_t* text)
{
    // wcsdup takes its memory from malloc, so the text has to be given back through rxStrFree, not
    // with delete.
    return text ? wcsdup(text) : nullptr;
}

void rxStrFree(wchar_t* text)
{
    std::free(text);
}
