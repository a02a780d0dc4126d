// What the command loop does with commands, as functions that other subsystems call too.
#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "base/forward.h"
#include "database/lock_modes.h"
#include "registry/command_names.h"

class ZorvAppInfo;

class Command
{
public:
    // Running.
    static int doCommand();                        // the current command: RunResult
    static void dodo_command(const wchar_t* text); // tells that a command isn't available
    static bool UseCommandLineUI();                // the running command shows no dialogs

    // Modules that know a command and aren't loaded. `inside`: another command runs meanwhile, which not
    // every module allows; the user is told of those that don't.
    static std::vector<ZorvAppInfo> getDemandLoadAppInfoObjects(const wchar_t* command, bool inside);
    static bool isDemandLoadedCommand(const wchar_t* command);
    static void filterOutObsoleteApps(std::vector<ZorvAppInfo>& applications); // those that another replaces
    // ZorvAppInfo::LoadResult. The user chooses among several, unless something else types for him.
    static int demandLoadedCmd(const wchar_t* command, CCmdThroat& throat, bool inside);

    // Commands of modules.
    static bool LoadApp(const wchar_t* name);
    // Loads the module, or one named like the service, when nobody offers the service yet. Null: not there.
    static void* GetExportedZrxFunction(const char* function, const wchar_t* service, const wchar_t* module);
    static ZrEdCommand* FindCommandForRedirect(const wchar_t* name, const wchar_t* module); // null: not there
    static int RedirectToZrx(ZrEdCommand* command); // runs in place of the running one: RunResult
    static int RedirectToZrx(const wchar_t* name, const wchar_t* module);
    // The form with a dialog when the user may get one and its module is there.
    static void HybridCommandHelper(void (*commandLineForm)(), const wchar_t* dialogCommand,
                                    const wchar_t* module);
    static void HybridCommandHelper(void (*commandLineForm)(), void (*dialogForm)());
    struct VersionedDialogCmd {
        const wchar_t* name;
        const wchar_t* module;
    };
    // By the version of the command that runs. One without a dialog does nothing where the user may get one.
    static void HybridCommandHelper(void (*commandLineForm)(),
                                    const std::map<std::uint8_t, VersionedDialogCmd>& dialogForms);

    // Names.
    static void savecmd(); // what Enter repeats
    static void record_cmd(ZrEdCommand* command, ZrEdCommandPrefixFlags prefix);
    static void astrncpy(wchar_t* to, const wchar_t* from, unsigned max); // and the end
    static int scanstr(wchar_t* text, int length); // resolves escapes in place: the new length, or -1
    static bool pgpalias(ZrString& name);

    // Names that run programs, from alias files. Adding them removes those that were there.

    // State.
    static ZrAp::DocLockMode getLockModeFromCommandFlags(unsigned flags);
    static void testForQuiescence();
    static bool isSetvarCommand(const ZrEdCommand* command);
    static bool isAutoSetvarCommand(const ZrEdCommand* command);

    // UNDEFINE and REDEFINE.
    static bool doUndefineRedefineCmd(const wchar_t* name, bool redefine, bool report);
    static void cmdefine(bool redefine);

    // Open, close, quit.
    static void openCmd(CommandProcessor* processor, CCmdThroat* throat, ZrDocGlobals* document, int type);
    static void DoDocShutdown(int kind, CommandProcessor* processor, bool scriptContinues);
};

void ccSETVAR(); // runs SETVAR, and each command that bears the name of a variable
