/*
 * Brings the core up by walking one table from top to bottom, and takes it down by running the
 * stops of the steps that did start, sorted by a separate number. The two orders differ on
 * purpose: what starts early isn't simply what stops late. A list of started steps links both
 * directions, so an attempt that failed halfway is undone only as far as it came. Steps share
 * their data through the application object, mainly its parameters and its list of recent
 * documents, and through the global services they set up.
 */
#include "start/startup_steps.h"

#include <utility>

#include "application/application_state.h"
#include "application/class_queue.h"
#include "application/clean_up.h"
#include "commandtable/undefine.h"
#include "database/editor_hooks.h"
#include "database/ZrDbLowMemReserve.h"
#include "display/ZrRgDisplay.h"
#include "documents/DocumentActivity.h"
#include "documents/low_memory.h"
#include "layouts/new_sheets.h"
#include "listprograms/list_program.h"
#include "notices/editor_notices.h"
#include "notices/following.h"
#include "pal/folders.h"
#include "pal/Settings.h"
#include "properties/unseen_drawing.h"
#include "registry/ZrPgpManager.h"
#include "reporting/crash_handler.h"
#include "reporting/crash_report.h"
#include "reporting/session_counts.h"
#include "reporting/ZrTolvanMgr.h"
#include "runtime/start.h"
#include "scripting/debugger_link.h"
#include "settings/configuration_sections.h"
#include "settings/configuration_start.h"
#include "settings/preference_block.h"
#include "settings/preferences.h"
#include "settings/program_folders.h"
#include "settings/search_path.h"
#include "settings/start_profile.h"
#include "start/editor_start.h"
#include "start/private/document_host.h"
#include "start/private/host_services.h"
#include "start/private/module_hooks.h"
#include "start/quit.h"
#include "start/ZrEdMain.h"
#include "winemu/clipboard.h"

// Not what commands and programs change for as long as they run.
[[maybe_unused]] static const bool areKept = changesHaveRested.follow([] {
    // Preferences are kept only when no command runs, nothing is automated and no script is at
    // work. Otherwise the passing values that these set would be written as if the user had chosen
    // them.
    if (!activity().commandDepth && !activity().isAutomatic() && !isScripted())
        keepChangedPreferences();
});

// The order of the table decides when start runs, place decides when stop runs.
struct StartupStep {
    const wchar_t* name;
    bool (*start)(ZrApAppImp& application); // false: the program can't start
    void (*stop)(ZrApAppImp& application);  // null: nothing to undo
    // Lower places stop first. It means nothing where stop is null.
    int place;                              // among the stops
};

// The list of services is read twice. Here each entry becomes a declaration; further down, with
// the macros defined anew, the same entry becomes a row of the table, so a new service is written
// in one place.
#define ZR_SERVICE(start, stop, place)                                                                       \
    void start();                                                                                            \
    void stop();
#define ZR_LASTING(start) void start();
#include "start/private/services.inc"

// The friend that knows what the application object holds.
class ApplicationSteps
{
public:
    static bool installServices(ZrApAppImp&)
    {
        // This has to come first, because lendToModules reaches the services through the database
        // layer.
        zrdbSetHostApplicationServices(&hostServices());
        zrdbEditorHooks().systemVariableWillChange = zredSendSysVarWillChange;
        zrdbEditorHooks().systemVariableChanged = zredSendSysVarChanged;
        lendToModules();
        return true;
    }
    static void removeServices(ZrApAppImp&)
    {
        // The reverse order of the start: the lent addresses are withdrawn through the services,
        // which must still be installed. The assignment below then clears the whole set of hooks,
        // not just the two set above.
        takeBackFromModules();
        zrdbEditorHooks() = {};
        zrdbSetHostApplicationServices(nullptr);
    }

    static bool setEnvironment(ZrApAppImp&)
    {
        auto environment = Quenlark::Zorvexa::PAL::Settings::envVars();
        environment.setString(L"ZRUILOCALE", zrudGetProductUILanguage());
        // A folder that isn't known is left out, so a value that the environment already has isn't
        // replaced by an empty one.
        if (const ZrString folder = zrudGetSpecialFolder(zr::Folder::Install); !folder.empty())
            environment.setString(L"ZRINSTALLDIR", folder);
        if (const ZrString folder = zrudGetSpecialFolder(zr::Folder::Roaming); !folder.empty())
            environment.setString(L"ZRROAMINGUSER", folder);
        return true;
    }

    static bool startRuntime(ZrApAppImp&)
    {
        initializeZrRxDll();
        zrrxInitializeClassObjects();
        return true;
    }
    static void stopRuntime(ZrApAppImp&)
    {
        zrrxDeleteClassObjects();
        terminateZrRx();
    }

    static bool startEditor(ZrApAppImp&)
    {
        initZrEd();
        startListEvaluator();
        return true;
    }
    static void stopEditor(ZrApAppImp&) { quit(); }

    static bool startDisplays(ZrApAppImp&)
    {
        ZrRgService::instance().initialize(nullptr, true);
        ZrRgService::instance().setZrRgDocHost(&documentHost());
        return true;
    }
    static void stopDisplays(ZrApAppImp&)
    {
        ZrRgService::instance().setZrRgDocHost(nullptr);
        ZrRgService::instance().terminate();
    }

    static bool findFolders(ZrApAppImp& application)
    {
        // When this fails the step doesn't count as started, so MainSearchPath::Exit isn't called
        // for an Init that never ran.
        if (!setpaths(application.m_state->parameters.get()))
            return false;
        MainSearchPath::Init();
        return true;
    }
    static void forgetFolders(ZrApAppImp&) { MainSearchPath::Exit(); }

    static bool loadProfile(ZrApAppImp& application)
    {
        constexpr int capacity = 1000;
        auto& recent = application.m_state->recentDocuments;
        // The list must be made before suppress can be called on it, and it lives until
        // saveProfile.
        recent = std::make_unique<ZrApRecentDocumentListImp>(L"Recent File List", L"File%d", capacity);
        initializeEnvironment(application.m_state->parameters.get());
        recent->suppress(application.initParamsImp()->suppressFileMRU);
        return true;
    }
    static void saveProfile(ZrApAppImp& application)
    {
        ZrApRecentDocumentListImp& recent = *application.m_state->recentDocuments;
        // With a limit of 0 the stored list is erased, not left as it was. The reference is dead
        // after the reset below, so the writing has to come before it.
        prefs().MRUFilesToList > 0 ? recent.WriteList() : recent.EraseList();
        application.m_state->recentDocuments.reset();
    }

    static bool loadConfiguration(ZrApAppImp& application)
    {
        if (!config1(application.m_state->parameters.get()))
            return false;
        // Reached only once the configuration has been read; a failure above ends the start
        // without setting the flag.
        SetValidRegTblFlag(true);
        return true;
    }
    static void saveConfiguration(ZrApAppImp&)
    {
        zredSaveLegacyProfileSysvars(true, true);
        updedcfg(1);
    }

    static bool reserveMemory(ZrApAppImp&)
    {
        ZrDbLowMemReserve::initialize(getReservedMemSize());
        return true;
    }

    // Only a fatal error runs it: an orderly end asks for each drawing.
    static bool prepareCrashSave(ZrApAppImp&)
    {
        // From here on a fatal error leads to edexit, which saves the drawings. The stop takes the
        // entry out again, so an orderly end doesn't run it.
        cleanup_add_entry(edexit);
        InitExceptionHandler();
        InitializeQVD();
        startSessionCounts();
        return true;
    }
    static void removeCrashSave(ZrApAppImp&)
    {
        // Runs after the drawings have been left, since their place is 20 and this one's is 30. An
        // end that never gets here isn't counted as a clean one.
        countCleanEnd();
        disableQVD();
        cleanup_remove_entry(edexit);
    }

    static bool readAliases(ZrApAppImp&) { return ZrPgpManager::init(); }
    static void forgetAliases(ZrApAppImp&) { ZrPgpManager::destroy(); }

    static bool warnOfScreen(ZrApAppImp&)
    {
        checkScreen();
        return true;
    }

    static bool startActivityLog(ZrApAppImp&)
    {
        startTrailwise();
        return true;
    }
    static void endActivityLog(ZrApAppImp&) { endTrailwise(); }

    static void emptyClipboard(ZrApAppImp&) { EmptyClipboard(); } // its files go

    static void leaveDrawings(ZrApAppImp&) { quitcmd(); }
    static bool nothing(ZrApAppImp&) { return true; }
};

namespace
{
// Fits a plain function to the signature of the table. The function is a template argument, so
// each service gets a start of its own. It returns true in every case, which means a service can't
// break off the start.
template <void (*function)()> bool startService(ZrApAppImp&)
{
    function();
    return true;
}
template <void (*function)()> void stopService(ZrApAppImp&)
{
    function();
}

using Steps = ApplicationSteps;
// A row without work at the start still needs one that returns true, or it wouldn't be recorded
// and its stop wouldn't run. Of the rows written out here the stops run from drawings at 20
// through activity log, crash save, configuration and profile to aliases and clipboard at 45, then
// displays, editor, folders, runtime and host services. Folders start after the editor and also
// stop after it, at 85 against 80.
const StartupStep table[] = {
    {L"host services", Steps::installServices, Steps::removeServices, 95},
    {L"environment", Steps::setEnvironment, nullptr, 0},
    {L"runtime", Steps::startRuntime, Steps::stopRuntime, 90},
    {L"editor", Steps::startEditor, Steps::stopEditor, 80},
    {L"displays", Steps::startDisplays, Steps::stopDisplays, 60},
    {L"folders", Steps::findFolders, Steps::forgetFolders, 85},
    {L"profile", Steps::loadProfile, Steps::saveProfile, 40},
    {L"configuration", Steps::loadConfiguration, Steps::saveConfiguration, 35},
    {L"memory", Steps::reserveMemory, nullptr, 0},
    {L"aliases", Steps::readAliases, Steps::forgetAliases, 45},
    {L"crash save", Steps::prepareCrashSave, Steps::removeCrashSave, 30},
    {L"screen", Steps::warnOfScreen, nullptr, 0},
    {L"activity log", Steps::startActivityLog, Steps::endActivityLog, 25},
    {L"drawings", Steps::nothing, Steps::leaveDrawings, 20},
    {L"clipboard", Steps::nothing, Steps::emptyClipboard, 45},
#define ZR_SERVICE(start, stop, place) {L"" #start, startService<start>, stopService<stop>, place},
#define ZR_LASTING(start) {L"" #start, startService<start>, nullptr, 0},
#include "start/private/services.inc"
};

// Points into the constant table and holds only steps whose start returned true.
std::vector<const StartupStep*> started;
} // namespace

// Undoes nothing when a step fails. The earlier steps stay up until takeBackStartupSteps is
// called, and the failed step's own stop isn't among those it runs.
bool runStartupSteps(ZrApAppImp& application)
{
    for (const StartupStep& step : table) {
        if (!step.start(application))
            return false;
        started.push_back(&step);
    }
    return true;
}

void takeBackStartupSteps(ZrApAppImp& application)
{
    // The sort must be stable: aliases and clipboard share place 45 and keep the order in which
    // they started.
    std::stable_sort(started.begin(), started.end(),
                     [](const StartupStep* a, const StartupStep* b) { return a->place < b->place; });
    // The list is emptied before the first stop runs, so a second call, even one made from within
    // a stop, finds nothing left to do.
    for (const StartupStep* step : std::exchange(started, {}))
        if (step->stop)
            step->stop(application);
}
