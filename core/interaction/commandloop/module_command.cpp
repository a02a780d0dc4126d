// ZRX: which modules are loaded and what they have brought; loads and unloads them.
#include "application/say.h"
#include "commandline/text_window.h"
#include "commandloop/listings.h"
#include "commandloop/message_names.h"
#include "database/classic_print.h"
#include "display/display_queue.h"
#include "display/ZrDisplay.h"
#include "documents/CContextSwitch.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "hostui/file_requests.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "runtime/modules.h"
#include "scripting/module_functions.h"
#include "throat/CCmdThroat.h"
#include "throat/exported_lookup.h"

namespace
{
// A module may change how objects look: also in drawings that are open beside this one.
void syncNonCurrentDisplays()
{
    // The loop walks a copy of the list, so it stays valid if documents open or close while one of
    // them is drawn.
    for (ZrApDocImpDocument* const each : std::vector(ZrApDocImpManager::zrDocMgrObj()->documents())) {
        const CContextSwitch toDocument(each);
        const ZrDisplay* const display = ZrDisplay::curDisplay();
        // A document in the middle of a command is left out, and so is one with nothing queued.
        if (display && display->regenQueueCount() > 0 && each->GetCmdThroat()->IsCmdThroatQuiescent())
            synchZorvDisplay(true);
    }
}

void loadModule()
{
    ZrString name, path;
    if (askFileName(rcCoreMsg(Message::LoadModuleTitle), L"", L"zrx;zcx;zdx", FileRequest::DefaultIsFolder,
                    rcCoreMsg(Message::AskModuleFile), nullptr, name) != FileRequest::Given)
        return;
    // The message shows the name as it was given, since no path was found for it.
    if (!findModuleFile(name, path))
        say(Message::NoSuchModule, name);
    else if (zrrxLoadModule(path, true, true))
        syncNonCurrentDisplays();
}

void unloadModule()
{
    ZrString name;
    if (!askNameInLine(Message::AskModuleToUnload, name).isGiven())
        return;
    // If "walls" is not loaded but "walls.zrx" is, the name becomes "walls.zrx" for the unloading
    // and for the messages. A name that is loaded as typed stays as it is.
    if (!zrrxAppIsLoaded(name) && zrrxAppIsLoaded(name + L".zrx"))
        name += L".zrx"; // as it was loaded
    if (!zrrxAppIsLoaded(name))
        return say(Message::ModuleNotLoaded, name);
    // A loaded module can still refuse to go. Then nothing has changed and no display needs to be
    // brought up to date.
    if (!zrrxUnloadModule(name, true))
        return say(Message::ModuleStays, name);
    say(Message::ModuleUnloaded, name);
    syncNonCurrentDisplays();
}

void listCommands()
{
    ZrString pattern;
    if (askText(Message::AskCommandGroup, pattern, {.byDefault = L"*"}).isGiven())
        zredListRegisteredCmds(pattern);
}

void listAllCommands()
{
    openTextWindow();
    // No pattern is asked for here, unlike in listCommands: null stands in its place.
    zredListRegisteredCmds(nullptr);
}

void listModules()
{
    openTextWindow();
    zredListLoadedModules();
}

void searchGroupFirst()
{
    ZrString group;
    if (askText(Message::AskFirstGroup, group).isGiven())
        zredPopCommandDirectory(group) ? say(Message::GroupIsFirst, group) : say(Message::NoSuchGroup, group);
}

struct Action {
    const wchar_t* option;
    void (*run)();
};
// The table is a temporary of the caller. It lives until this call is over, so `chosen` stays
// valid while its function runs. An answer without a row, such as a cancelled question, runs
// nothing.
template <std::size_t count> void choose(unsigned question, const Action (&actions)[count])
{
    if (const Action* const chosen = askWord(question).rowIn(actions))
        chosen->run();
}

void chooseOption()
{
    // These rows add to what the request itself offers: in the short list of ccZRX, classes and
    // services can be reached only through here.
    choose(Message::AskModuleOption, {{L"Group", searchGroupFirst},
                                      {L"CLasses", zredListRegisteredClasses},
                                      {L"Services", zredListRegisteredServices}});
}
} // namespace

void ccZRX()
{
    constexpr int current = 2;
    // The version decides how much is offered. Version 2 gets the long list, whose Commands asks
    // for a pattern first; version 1 gets the short one, whose Commands lists them all at once.
    // The words in a table must match those of its question, because the answer is looked up by
    // them.
    const int version = zredGetCommandVersion();
    if (version == current)
        choose(Message::AskModuleRequest, {{L"?", listModules},
                                           {L"Groups", zredListRegisteredCmdGroups},
                                           {L"Commands", listCommands},
                                           {L"CLasses", zredListRegisteredClasses},
                                           {L"Services", zredListRegisteredServices},
                                           {L"Load", loadModule},
                                           {L"Unload", unloadModule},
                                           {L"Options", chooseOption}});
    else if (version < current)
        choose(Message::AskClassicModuleRequest, {{L"?", listModules},
                                                  {L"Load", loadModule},
                                                  {L"Unload", unloadModule},
                                                  {L"Commands", listAllCommands},
                                                  {L"Options", chooseOption}});
}
