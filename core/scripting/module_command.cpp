// ZRX: which modules are loaded and what they have brought; loads and unloads them.
#include "application/messages.h"
#include "base/codes.h"
#include "commands/exported_lookup.h"
#include "commands/listings.h"
#include "database/classic_print.h"
#include "hostui/file_requests.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "properties/property_values.h"
#include "runtime/modules.h"
#include "scripting/message_names.h"
#include "scripting/module_functions.h"

namespace
{
// The module is loaded by the path that the search finds, not by the name that was given; the name
// serves for the message if the search fails. Any result of the dialog but Given ends the command
// without a word.
void loadModule()
{
    ZrString name, path;
    if (dlfnloop(rcCoreMsg(Message::LoadModuleTitle), L"", L"zrx;zcx;zdx", FileRequest::DefaultIsFolder,
                 rcCoreMsg(Message::AskModuleFile), nullptr, name) != FileRequest::Given)
        return;
    if (findModuleFile(name, path))
        zrrxLoadModule(path, true, true);
    else
        aprintf(rcCoreMsg(Message::NoSuchModule), name);
}

void unloadModule()
{
    ZrString name;
    // The order matters: an empty name never reaches zrrxUnloadModule, and the message appears
    // only once the unloading has succeeded.
    if (askText(Message::AskModuleToUnload, name, {}) && !name.empty() && zrrxUnloadModule(name, true))
        aprintf(rcCoreMsg(Message::ModuleUnloaded), name);
}

void listCommands()
{
    ZrString pattern;
    // An empty answer goes on to the listing, unlike in the functions that need the name of one
    // module or group.
    if (askText(Message::AskCommandGroup, pattern, L"*"))
        zredListRegisteredCmds(pattern);
}

void searchGroupFirst()
{
    ZrString group;
    // The group is moved while the arguments are worked out, and the outcome picks the message.
    if (askText(Message::AskFirstGroup, group, {}) && !group.empty())
        aprintf(rcCoreMsg(zredPopCommandDirectory(group) ? Message::GroupIsFirst : Message::NoSuchGroup),
                group);
}
} // namespace

void ccZRX()
{
    // The order must be that of the keywords in ModuleOptions, since the answer serves as an
    // index: 1 runs the first entry, 7 runs unloadModule. A new keyword needs its entry at the
    // same place.
    static constexpr void (*actions[])() = {zredListLoadedModules,
                                            zredListRegisteredCmdGroups,
                                            listCommands,
                                            zredListRegisteredClasses,
                                            zredListRegisteredServices,
                                            loadModule,
                                            unloadModule,
                                            searchGroupFirst};
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::ModuleOptions));
    input.prompt(rcCoreMsg(Message::AskModuleOption));
    const int option = input.GetKeyword();
    // Zero or a negative answer chooses nothing.
    if (option > 0)
        actions[option - 1]();
}
