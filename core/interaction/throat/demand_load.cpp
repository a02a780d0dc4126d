/*
 * Loads modules at the moment something of theirs is needed. For a typed command, demandLoadedCmd
 * collects the applications that implement it and aren't loaded, announces them, settles on one
 * and runs its loader. For a built-in command with a dialog elsewhere, HybridCommandHelper chooses
 * between command line and dialog, FindCommandForRedirect finds the dialog's command, loading its
 * module if need be, and RedirectToZrx runs it through the current stack item.
 */
#include <algorithm>

#include "application/alerts.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/ZorvAppInfo.h"
#include "notices/editor_notices.h"
#include "registry/command_flags.h"
#include "registry/ZrEdCommand.h"
#include "requests/DocumentInput.h"
#include "requests/host_dialogs.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "runtime/ZrRxService.h"
#include "throat/CCmdThroat.h"
#include "throat/Command.h"
#include "throat/command_processors.h"
#include "throat/CommandProcessor.h"
#include "throat/exported_lookup.h"
#include "throat/message_names.h"
#include "throat/script_stack.h"

bool Command::LoadApp(const wchar_t* name)
{
    // A dot makes it a file: tools.zrx is loaded as a module, Tools as a registered application.
    const bool isFile = ZrString(name).find(L'.') != ZrString::npos;
    return isFile ? zrrxLoadModule(name, false, true) : zrrxLoadApp(name, true);
}

void* Command::GetExportedZrxFunction(const char* function, const wchar_t* service, const wchar_t* module)
{
    if (!function || !*function || !service || !*service)
        return nullptr;
    // Without a module, the service's own name is what gets loaded. The result of loading isn't
    // checked; the lookup that follows decides what is returned.
    if (!zr::service<ZrRxService>(service))
        LoadApp(module && *module ? module : service);
    return zrrxGetServiceSymbolAddr(service, function);
}

// ---- Modules that load once one of their commands is typed

std::vector<ZorvAppInfo> Command::getDemandLoadAppInfoObjects(const wchar_t* command, bool inside)
{
    std::vector<ZorvAppInfo> applications = ZorvAppRegistry::applications();
    std::erase_if(applications, [=](const ZorvAppInfo& application) {
        // True removes the entry. This works on a copy of the registered applications, so the
        // registry keeps them all.
        if (!application.appImplements(command) || application.isLoaded())
            return true;
        // Only a call with inside set can reach the message below; isDemandLoadedCommand passes
        // false and therefore asks in silence.
        if (!inside || application.loadReasons & ZorvAppInfo::kInsideCommands)
            return false;
        say(Message::ModuleNotInsideCommand, application.appName(), command);
        return true;
    });
    return applications;
}

bool Command::isDemandLoadedCommand(const wchar_t* command)
{
    return !getDemandLoadAppInfoObjects(command, false).empty();
}

void Command::filterOutObsoleteApps(std::vector<ZorvAppInfo>& applications)
{
    // All names are collected before anything is erased, so the order of the list doesn't matter.
    // If A names B as its legacy name and both are listed, B goes; without an entry called B
    // nothing changes.
    std::vector<ZrString> obsolete;
    for (const ZorvAppInfo& application : applications)
        if (!application.legacyAppName.empty())
            obsolete.push_back(application.legacyAppName);
    std::erase_if(applications, [&](const ZorvAppInfo& application) {
        return std::ranges::any_of(
            obsolete, [&](const ZrString& name) { return name.equalsNoCase(application.appName()); });
    });
}

// Null: nobody can be asked, or he chose none.
static const ZorvAppInfo* chosenOf(ZrArray<ZorvAppInfo*>& applications, const CCmdThroat& throat)
{
    // A script, a program or a waiting menu can't answer a dialog, so no module is chosen for
    // them.
    constexpr int othersType = InputSource::Program | InputSource::MenuWaits;
    if (throat.scriptControl()->isScriptActive() || documentInput()->sources & othersType)
        return nullptr;
    ZrApZrxAppDialogParams question(&applications);
    if (!askInDialog<ZrApHostDialogZrxApp>(question))
        return nullptr;
    const int chosen = question.getResultIndex();
    return chosen >= 0 && chosen < applications.length() ? applications[chosen] : nullptr;
}

int Command::demandLoadedCmd(const wchar_t* command, CCmdThroat& throat, bool inside)
{
    std::vector<ZorvAppInfo> known = getDemandLoadAppInfoObjects(command, inside);
    // The pointers lead into known. Erasing moves its elements, so the list must be built again
    // after filterOutObsoleteApps.
    const auto listed = [&] {
        ZrArray<ZorvAppInfo*> list;
        for (ZorvAppInfo& application : known)
            list.append(&application);
        return list;
    };
    ZrArray<ZorvAppInfo*> applications = listed();
    // Sent even when the list is empty, and before anything is loaded.
    zredSendUnknownCommand(command, &applications);
    throat.tellMenuMacroEnded(false);
    if (known.size() > 1) {
        filterOutObsoleteApps(known);
        applications = listed();
    }
    // One application is taken without asking; only several lead to the dialog. The filter may
    // have reduced two to one by now.
    const ZorvAppInfo* const wanted = known.empty()       ? nullptr
                                      : known.size() == 1 ? &known[0]
                                                          : chosenOf(applications, throat);
    if (!wanted)
        return ZorvAppInfo::kNotLoaded;
    const ZorvAppInfo::LoadResult result = wanted->runAppLoader();
    if (result == ZorvAppInfo::kFailed)
        say(Message::ModuleNotLoaded, wanted->appName(), wanted->description, wanted->moduleName);
    return result;
}

// ---- Built-in commands whose dialog belongs to a module

ZrEdCommand* Command::FindCommandForRedirect(const wchar_t* name, const wchar_t* module)
{
    const bool hasModule = module && *module;
    FindCommandParams params(name, false);
    params.options |= CommandSearchOption::GlobalFirst;
    // With a module given, the core's table is left out, so that a built-in command of the same
    // name can't hide the module's.
    params.excludedFlags = CommandFlag::LispDefined | (hasModule ? CommandFlag::CoreTable : 0);
    ZrEdCommand* command = findCommand(params);
    // The second search happens only after the module was loaded. If that fails the result stays
    // null.
    return !command && hasModule && LoadApp(module) ? findCommand(params) : command;
}

int Command::RedirectToZrx(ZrEdCommand* command)
{
    CommandStackItem* running = GetCurrentCommand();
    // A command that wasn't found ends here as a normal result, so callers needn't test for null
    // but aren't told either.
    if (!running || !command)
        return RunResult::Normal;
    running->setZrxCmd(command);
    return doCommand();
}

int Command::RedirectToZrx(const wchar_t* name, const wchar_t* module)
{
    return RedirectToZrx(FindCommandForRedirect(name, module));
}

void Command::HybridCommandHelper(void (*commandLineForm)(), const wchar_t* dialogCommand,
                                  const wchar_t* module)
{
    // If the dialog's command can't be found even after loading, the command line form runs
    // instead.
    ZrEdCommand* dialog = UseCommandLineUI() ? nullptr : FindCommandForRedirect(dialogCommand, module);
    if (dialog)
        RedirectToZrx(dialog);
    else
        commandLineForm();
}

void Command::HybridCommandHelper(void (*commandLineForm)(), void (*dialogForm)())
{
    UseCommandLineUI() ? commandLineForm() : dialogForm();
}

void Command::HybridCommandHelper(void (*commandLineForm)(),
                                  const std::map<std::uint8_t, VersionedDialogCmd>& dialogForms)
{
    if (UseCommandLineUI()) {
        commandLineForm();
        return;
    }
    // Here nothing falls back: a version without an entry runs neither form. The version is cut to
    // eight bits to fit the key.
    const auto form = dialogForms.find(static_cast<std::uint8_t>(zredGetCommandVersion()));
    if (form != dialogForms.end())
        RedirectToZrx(FindCommandForRedirect(form->second.name, form->second.module));
}
