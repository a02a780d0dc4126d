// ZRX: which modules are loaded and what they have brought; loads and unloads them.
#include <initializer_list>

#include "application/messages.h"
#include "commandline/text_window.h"
#include "commandloop/CCmdThroat.h"
#include "commandloop/exported_lookup.h"
#include "commandloop/listings.h"
#include "database/classic_print.h"
#include "display/display_queue.h"
#include "display/ZrDisplay.h"
#include "documents/CContextSwitch.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "hostui/file_requests.h"
#include "input/keyword_question.h"
#include "input/text_question.h"
#include "runtime/modules.h"
#include "scripting/message_names.h"
#include "scripting/module_functions.h"

namespace
{
// A module may change how objects look: also in drawings that are open beside this one.
void syncNonCurrentDisplays()
{
    for (ZrApDocImpDocument* const each : std::vector(ZrApDocImpManager::zrDocMgrObj()->documents())) {
        const CContextSwitch toDocument(each);
        const ZrDisplay* const display = ZrDisplay::curDisplay();
        if (display && display->regenQueueCount() > 0 && each->GetCmdThroat()->IsCmdThroatQuiescent())
            synchZorvDisplay(true);
    }
}

void loadModule()
{
    ZrString name, path;
    if (dlfnloop(rcCoreMsg(Message::LoadModuleTitle), L"", L"zrx;zcx;zdx", FileRequest::DefaultIsFolder,
                 rcCoreMsg(Message::AskModuleFile), nullptr, name) != FileRequest::Given)
        return;
    if (!findModuleFile(name, path))
        aprintf(rcCoreMsg(Message::NoSuchModule), name);
    else if (zrrxLoadModule(path, true, true))
        syncNonCurrentDisplays();
}

void unloadModule()
{
    ZrString name;
    if (!askText(Message::AskModuleToUnload, name, {}) || name.empty() || !zrrxUnloadModule(name, true))
        return;
    aprintf(rcCoreMsg(Message::ModuleUnloaded), name);
    syncNonCurrentDisplays();
}

void listCommands()
{
    ZrString pattern;
    if (askText(Message::AskCommandGroup, pattern, L"*"))
        zredListRegisteredCmds(pattern);
}

void listAllCommands()
{
    gotext();
    zredListRegisteredCmds(nullptr);
}

void listModules()
{
    gotext();
    zredListLoadedModules();
}

void searchGroupFirst()
{
    ZrString group;
    if (askText(Message::AskFirstGroup, group, {}) && !group.empty())
        aprintf(rcCoreMsg(zredPopCommandDirectory(group) ? Message::GroupIsFirst : Message::NoSuchGroup),
                group);
}

using Action = void (*)();

// Runs the action of the keyword that the user chooses.
void choose(unsigned question, unsigned keywords, std::initializer_list<Action> actions)
{
    const int chosen = askKeyword(question, keywords);
    if (chosen > 0)
        actions.begin()[chosen - 1]();
}

void chooseOption()
{
    choose(Message::AskModuleOption, Message::ModuleOptions,
           {searchGroupFirst, zredListRegisteredClasses, zredListRegisteredServices});
}
} // namespace

void ccZRX()
{
    constexpr int current = 2;
    const int version = zredGetCommandVersion();
    if (version == current)
        choose(Message::AskModuleRequest, Message::ModuleRequests,
               {listModules, zredListRegisteredCmdGroups, listCommands, zredListRegisteredClasses,
                zredListRegisteredServices, loadModule, unloadModule, chooseOption});
    else if (version < current)
        choose(Message::AskClassicModuleRequest, Message::ClassicModuleRequests,
               {listModules, loadModule, unloadModule, listAllCommands, chooseOption});
}
