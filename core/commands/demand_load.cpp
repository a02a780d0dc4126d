/*
 * Lets a built-in command hand its work to one from a module, loading the module if need be. A
 * helper chooses between the command line and the dialog; for the dialog, the command is looked
 * up, set on the running stack item and run in its place.
 */
#include "application/ZrRegenGlobals.h"
#include "base/codes.h"
#include "commands/Command.h"
#include "commands/CommandProcessor.h"
#include "commands/ZrEdCommand.h"
#include "runtime/modules.h"

bool Command::LoadApp(const wchar_t* name)
{
    // A dot marks a file: "tools.zrx" is loaded as a module, "TOOLS" as an application by name.
    const bool isFile = ZrString(name).find(L'.') != ZrString::npos;
    return isFile ? zrrxLoadModule(name, false, true) : zrrxLoadApp(name, true);
}

// No module is listed with the commands that it would bring.
int Command::demandLoadedCmd(const ZrString&, CCmdThroat*, ZrDocGlobals*, ZrRegenGlobals*, bool)
{
    constexpr int NothingLoaded = 2;
    return NothingLoaded;
}

// ---- Built-in commands whose dialog belongs to a module

ZrEdCommand* Command::FindCommandForRedirect(const wchar_t* name, const wchar_t* module)
{
    const bool hasModule = module && *module;
    FindCommandParams params(name, false);
    params.options |= CommandSearchOption::GlobalFirst;
    // With a module given, core commands are passed over; otherwise a built-in command of the same
    // name would be found and the module never loaded.
    params.excludedFlags = CommandFlag::LispDefined | (hasModule ? CommandFlag::CoreTable : 0);
    ZrEdCommand* command = findCommand(params);
    // The second search runs only after a successful load, which may have registered the command.
    return !command && hasModule && LoadApp(module) ? findCommand(params) : command;
}

int Command::RedirectToZrx(ZrEdCommand* command)
{
    const ZrRegenGlobals* regen = GetRegenGlobals();
    CommandStackItem* running = regen ? regen->GetCurrentCommand() : nullptr;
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
    // With the command line in use the dialog is not even looked up, so no module is loaded for
    // it. A dialog that can't be found falls back to the command line form.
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
