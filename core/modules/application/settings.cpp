#include "modules/application/settings.h"

#include <algorithm>
#include <ctime>
#include <cwchar>
#include <cwctype>
#include <filesystem>
#include <tuple>
#include <utility>

#include "application/alerts.h"
#include "application/prompt_hooks.h"
#include "application/say.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApInitParamsImp.h"
#include "base/deferred_functions.h"
#include "database/classic_lists.h"
#include "database/classic_print.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDwgFileHandle.h"
#include "pal/FileSystem.h"
#include "pal/folders.h"
#include "pal/Locale.h"
#include "pal/Settings.h"
#include "pal/settings_of_run.h"
#include "reporting/fatal_error.h"
#include "runtime/CQnUiPathname.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "settings/configuration_start.h"
#include "settings/folder_list.h"
#include "settings/forbidden_commands.h"
#include "settings/message_names.h"
#include "settings/path_preferences.h"
#include "settings/preference_block.h"
#include "settings/preference_table.h"
#include "settings/preferences.h"
#include "settings/private/configuration_records.h"
#include "settings/product_texts.h"
#include "settings/profile_files.h"
#include "settings/projects.h"
#include "settings/search_path.h"
#include "settings/start_profile.h"
#include "settings/ZorvProfileManager.h"
#include "ui/QnHostMessageBox.h"
#include "variables/system_variables.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

bool GetProfileRegistryGeneralKey(ZrString& key)
{
    const ZrString profile = getSysVarString(L"CPROFILE");
    if (profile.empty())
        return false;
    key = ZorvProfileManager::theOne().ProfileRegistryKey(profile);
    if (const auto root = key.find(L'\\'); root != ZrString::npos)
        key = key.substr(root + 1);
    key += L"\\General";
    return true;
}

int DockedRowsDelayGet()
{
    return prefs().CmdVisLines;
}

void upper_drive_if_there_list(wchar_t* list)
{
    for (wchar_t* path = list; path; path = std::wcschr(path, L';')) {
        path += *path == L';';
        upper_drive_if_there(path);
    }
}

void GetBaseName(const ZrString& path, ZrString& name)
{
    auto end = path.rfind(L'/');
    if (end == ZrString::npos)
        end = path.rfind(L'\\');
    name = end == ZrString::npos ? path : path.substr(end + 1);
}

void OnResettingProfile(const wchar_t* name)
{
    ZorvProfileManager::theOne().notify(&ZrApProfileManagerReactor::profileWillReset, name);
}

void OnResetProfile(const wchar_t* name)
{
    ZorvProfileManager::theOne().notify(&ZrApProfileManagerReactor::profileReset, name);
}

void OnSavingProfile(const wchar_t* name)
{
    ZorvProfileManager::theOne().notify(&ZrApProfileManagerReactor::profileWillBeSaved, name);
}

void OnSavedProfile(const wchar_t* name)
{
    ZorvProfileManager::theOne().notify(&ZrApProfileManagerReactor::profileSaved, name);
}

void OnResettingCurrentProfile(const wchar_t* name)
{
    ZorvProfileManager::theOne().notify(&ZrApProfileManagerReactor::currentProfileWillBeReset, name);
}

void OnResetCurrentProfile(const wchar_t* name)
{
    ZorvProfileManager::theOne().notify(&ZrApProfileManagerReactor::currentProfileReset, name);
}

// With a sheet size, or with more on it than viewports.
static bool isPrepared(const ZrDbLayout& layout)
{
    double width = 0, height = 0;
    layout.getPlotPaperSize(width, height);
    if (width > 0 || height > 0)
        return true;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(layout.getBlockTableRecordId()); walk.currentStub(); walk.nextStub())
        if (!ZrDbViewport::cast(walk.impEntity()))
            return true;
    return false;
}

bool IsLayoutInTemplate(const wchar_t* path)
{
    ZrDbDatabase drawing(false, true);
    if (drawing.readDwgFile(path) != Zorv::eOk)
        return false;
    const ZrDbObjectPointer<ZrDbDictionary> layouts(drawing.layoutDictionaryId());
    const std::unique_ptr<ZrDbDictionaryIterator> each(layouts ? layouts->newIterator() : nullptr);
    for (; each && !each->done(); each->next())
        if (const ZrDbObjectPointer<ZrDbLayout> layout(each->objectId());
            layout && layout->getTabOrder() > 0 && each->name()[0] != L'*' && isPrepared(*layout))
            return true;
    return false;
}

void SetPrefDynamicPath(const wchar_t* folders)
{
    if (folders)
        prefs().ZORV = withoutDoubles(folders);
}

void SetPrefDynamicColorBookPath(const wchar_t* folders)
{
    if (folders)
        prefs().ColorBookLocation = withoutDoubles(folders);
}

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

void initcfg()
{
    rreadcfg(ConfigurationSection::General);
    rreadcfg(ConfigurationSection::Drivers);
    rreadcfg(ConfigurationSection::Editor, &erec);
}

void wcfgent()
{
    rwritcfg(ConfigurationSection::Version);
    rwritcfg(ConfigurationSection::General);
    rwritcfg(ConfigurationSection::Drivers);
    rwritcfg(ConfigurationSection::Editor, &erec);
}

void endcfg(bool keep)
{
    constexpr int harmless = 8;
    if (keep)
        return closecfg();
    restorecfg();
    if (!(cfgstate & ~harmless)) {
        rreadcfg(ConfigurationSection::General);
        ntempdir();
        rreadcfg(ConfigurationSection::Drivers);
        return;
    }
    const ZrString unusable =
        ZrString::format(rcCoreMsg(Message::ConfigurationUnusable), kLongestProductName, thisProduct());
    QnHostMessageBox::simple()->show(unusable, MessageBoxStyle::Information);
    fl_del(std::exchange(flshellcmd, nullptr));
    say(Message::ConfigurationEnded, kLongestProductName, thisProduct());
    cfgstate |= ConfigurationState::EndedByUser;
}

void cfgdig(int kind, bool force)
{
    constexpr int tabletMenus = 3;
    if (kind == tabletMenus && (force || !erec.isPossible))
        erec.areaCount = 0;
}

void ClearDGentry()
{
    if (ConfigurationKey* const digitiser = configuration().find(L"Digitizer"))
        digitiser->forget(L"Device");
}

using Status = Zorv::ErrorStatus;

ZorvProfileManager* zrProfileManagerPtr()
{
    return &ZorvProfileManager::theOne();
}

Status zredDeleteProfile(const wchar_t* name)
{
    return ZorvProfileManager::theOne().ProfileDelete(name);
}

void zredSendProfileWillChangeNotification(const wchar_t* name)
{
    OnChangingProfile(name);
}

ZrString GetParentKey()
{
    return Quenlark::Zorvexa::PAL::Settings::Roots::roamingRootName() + L"\\Profiles";
}

ZrString GetFixedParentKey()
{
    return Quenlark::Zorvexa::PAL::Settings::Roots::roamingRootName() + L"\\FixedProfile";
}

ZrString GetProfileWorkspaceName()
{
    return GetRegistryProfileString(L"", L"WorkspaceNameAtProfileSave", L"", false);
}

void zredReloadLegacyProfileSysvars(bool configuration, bool sharedConfiguration, bool editor,
                                    bool sharedEditor, bool others)
{
    using namespace PreferenceFlag;
    const std::tuple<bool, bool, int> groups[] = {{configuration, false, Configuration},
                                                  {editor, false, Editor},
                                                  {sharedConfiguration, true, FixedConfiguration},
                                                  {sharedEditor, true, FixedEditor}};
    for (const auto& [wanted, shared, group] : groups)
        if (wanted)
            RegTblIn(shared, group);
    if (others)
        SetRegOther();
}

int zredGetRefSearchPath(const CProjectName* search, wchar_t** folders, int count)
{
    if (!search)
        return 0;
    if (!folders)
        return search->folders.length();
    count = std::clamp(count, 0, search->folders.length());
    for (int i = 0; i < count; ++i)
        zrutNewString(search->folders[i], folders[i]);
    return count;
}

bool getProjectNameFromHandle(const CProjectName* search, wchar_t*& name)
{
    if (search)
        zrutNewString(search->name, name);
    return search;
}

bool DwkfileFound(const wchar_t* drawing)
{
    if (!zrdbDwkFileExists(drawing))
        return false;
    if (muttering())
        alertOrPrompt(ZrString::format(rcCoreMsg(Message::DrawingIsOpenElsewhere), drawing));
    return true;
}

void upper_drive_if_there(wchar_t* path)
{
    if (path[0] && path[1] == L':')
        path[0] = static_cast<wchar_t>(std::towupper(static_cast<std::wint_t>(path[0])));
}

bool zrediIsKestovaAllowed(const ZrString& command)
{
    return zrIsKestovaAllowed(command);
}

static bool isCurrentProfile(const wchar_t* name)
{
    return !name || GetRegProfileName().equalsNoCase(name);
}

Zorv::ErrorStatus zredSaveProfileStorage(const wchar_t* name)
{
    if (isCurrentProfile(name))
        zredSaveLegacyProfileSysvars(true, true);
    return isCurrentProfile(name) || ProfileExists(name) ? Zorv::eOk : Zorv::eKeyNotFound;
}

Zorv::ErrorStatus zredReloadProfileStorage(const wchar_t* name)
{
    if (!name)
        return Zorv::eBadArgument;
    if (isCurrentProfile(name)) {
        zredReloadLegacyProfileSysvars(true, true, true, true, true);
        ZrRxVariablesDictionary::get()->reread();
    }
    return ProfileExists(name) ? Zorv::eOk : Zorv::eKeyNotFound;
}

Zorv::ErrorStatus zredSwitchToProfile(const wchar_t* name, bool isQuiet)
{
    if (!*name || !ProfileExists(name))
        return Zorv::eKeyNotFound;
    if (!makeProfileCurrent(name))
        return Zorv::eNotSaved;
    SetRegOther();
    readcfgprefs();
    if (isQuiet)
        return Zorv::eOk;
    readedprefs();
    OnChangedProfile(name);
    return Zorv::eOk;
}

bool IsPrefItemEdited(prefdlgItem item)
{
    return folderListIsEdited(item);
}

void SetPrefItemEdited(prefdlgItem item)
{
    if (item >= kSupportPath && item <= kColorBookPath)
        folderListIsEdited(item) = true;
}

void ResetPrefItemEdited()
{
    folderListIsEdited(kSupportPath) = folderListIsEdited(kDriverPath) = false;
}

bool zrediHasKestovaSubsetCmds()
{
    return !forbiddenCommands().empty();
}

bool getDefaultActionDir(ZrString& folder)
{
    folder.clear();
    const wchar_t* root = nullptr;
    if (zrdbHostApplicationServices()->getRoamableRootFolder(root) != Zorv::eOk || !root)
        return false;
    const std::filesystem::path wanted = std::filesystem::path(zr::toUtf8(root)) / "support" / "actions";
    std::error_code error;
    std::filesystem::create_directories(wanted, error);
    if (!error)
        folder = zr::fromUtf8(wanted.string());
    return !error;
}

bool getDefaultActRecPath(ZrString& folder)
{
    return getDefaultActionDir(folder);
}
