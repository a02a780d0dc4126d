#include "settings/configuration_start.h"

#include <ctime>
#include <utility>

#include "application/messages.h"
#include "application/prompt_hooks.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApInitParamsImp.h"
#include "base/deferred_functions.h"
#include "database/classic_print.h"
#include "pal/FileSystem.h"
#include "pal/FileTurn.h"
#include "pal/Settings.h"
#include "reporting/fatal_error.h"
#include "settings/computer.h"
#include "settings/configuration_file.h"
#include "settings/message_names.h"
#include "settings/preference_block.h"
#include "settings/preferences.h"
#include "settings/private/configuration_records.h"
#include "settings/product_texts.h"
#include "settings/program_folders.h"
#include "settings/small_services.h"
#include "settings/start_profile.h"
#include "ui/QnHostMessageBox.h"
#include "variables/system_variables.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

TabletRecord erec;

namespace
{

bool forcesNewFile = false;
bool isRead = false;
bool isKept = true;      // false: the file can't be written, or is somebody else's
bool isBackedUp = false; // in this run

enum class Environment { NotReady, Ready, Ended };
Environment environment = Environment::NotReady;

} // namespace

bool config1(const ZrApInitParams* params)
{
    constexpr int unusable =
        ConfigurationState::IsNew | ConfigurationState::WasInvalid | ConfigurationState::NoDriver;
    sysinit();
    if (!flshellcmd)
        flshellcmd = fl_new();
    banner(false);
    DsplyNoProfileMsg(pendingProfileMessage());
    readcfgprefs();
    readedprefs();
    WriteHatchAndLinetypePref();
    ntempdir();
    forcesNewFile = params && ZrApInitParamsImp::getImp(params)->forceReconfig;
    if (agetenv(L"ZORVLAZYLOAD"))
        setSysVarInt(L"LAZYLOAD", 1);
    return !(cfgstate & unusable);
}

// The user's folder when it is one, else the system's.
void ntempdir()
{
    ZrApAppImp* const application = ZrApAppImp::theApp();
    if (!application)
        return;
    const ZrString& chosen = prefs().TempDirectory;
    const bool isFolder = !chosen.empty() && FileSystem::is_directory(chosen);
    if (!isFolder && !chosen.empty() && !FileSystem::is_directory(FileSystem::temp_directory_path()))
        erabt(rcCoreMsg(Message::TemporaryFolderMissing), chosen);
    if (chosen != application->GetTempFilesPrefixStr())
        application->SetTempFilesPrefix(isFolder ? chosen.c_str() : L"");
}

// Which files give hatch patterns and linetypes in drawings of either system of measurement.
bool WriteHatchAndLinetypePref()
{
    const ZrString program = thisProgram();
    return WriteRegistryProfileString(L"General", L"ANSIHatch", program + L".pat", true) &&
           WriteRegistryProfileString(L"General", L"ANSILinetype", program + L".lin", true) &&
           WriteRegistryProfileString(L"General", L"ISOHatch", program + L"iso.pat", true) &&
           WriteRegistryProfileString(L"General", L"ISOLinetype", program + L"iso.lin", true);
}

// The configuration file

void initZorv20xxCfg()
{
    if (std::exchange(isRead, true))
        return;
    AssureCfgFileExists(forcesNewFile);
    rreadcfg(ConfigurationSection::Drivers);
}

namespace
{

// It tells about the file and is written anew.
void forgetHeader(ConfigurationKey& file)
{
    while (!file.values().empty())
        file.removeValue(ZrString(file.values().back().name));
}

void writeHeader(ConfigurationKey& file)
{
    const ZrString product = ZrString(thisProduct()).substr(0, kLongestProductName);
    file.set(L"[1", ZrString::format(L"; Configuration for %s %s (%s) %s", product,
                                     ZorvVersionInfo::RegistryVersionNumber(),
                                     ZorvVersionInfo::versionNumberString(), cfgmachine()));
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    file.set(L"[2", ZrString::format(L"; %s created on %d/%02d/%d at %d:%02d:%02d", GetCfgFullPathname(),
                                     local.tm_mon + 1, local.tm_mday, local.tm_year + 1900, local.tm_hour,
                                     local.tm_min, local.tm_sec));
}

} // namespace

void AssureCfgFileExists(bool force)
{
    ConfigurationKey& file = configuration();
    const ZrString path = GetCfgFullPathname();
    isKept = IsCfgPathValid();
    const bool exists = isKept && FileSystem::exists(path);
    std::string bytes;
    if (exists && !zr::readFile(path, bytes)) {
        isKept = false; // it is there for somebody else
        return;
    }
    if (exists && readConfigurationFile(path, file) && !force && isOfThisProgram(file)) {
        forgetHeader(file);
        return;
    }
    if (exists)
        rencfg2bak(path);
    createdefcfg();
    if (force && promptHooks.isForUser())
        QnHostMessageBox::simple()->show(rcCoreMsg(Message::ConfigurationWasReset), MessageBoxStyle::Warning);
}

void createdefcfg()
{
    ConfigurationKey& file = configuration();
    deletecfg();
    pointingDevice = {L"Current System Pointing Device", L"internal", 1, 0};
    writeVersion();
    writeDevice();
    writeEditor(erec);
    file.make(L"Editor").set(L"Link", ZrString(L"0"));
    file.make(L"Menu").set(L"T_Menu", ZrString(L"0"));
    writecfgfile();
    cfgstate = 0;
}

bool rencfg2bak(const ZrString& path)
{
    isBackedUp = true;
    return backUpConfigurationFile(path);
}

namespace
{
void copyKey(const ConfigurationKey& from, ConfigurationKey& to)
{
    for (const ConfigurationValue& value : from.values())
        to.set(value.name, value.data);
    for (const auto& below : from.keys())
        copyKey(*below, to.make(below->name()));
}

// Other programs may have written since the file was read: what their applications keep stays.
void takeOver(const ConfigurationKey& others, ConfigurationKey& file)
{
    const std::map<ZrString, ZrString> own = std::exchange(settingsOfApplications(), {});
    file.remove(L"AppData");
    copyKey(others, file.make(L"AppData"));
    for (const auto& [name, text] : own)
        setcfgvar(name, text);
}
} // namespace

void writecfgfile()
{
    ConfigurationKey& file = configuration();
    if (!isKept || !file.isChanged())
        return;
    const ZrString path = GetCfgFullPathname();
    if (!isBackedUp)
        rencfg2bak(path);
    const zr::FileTurn turn(path);
    ConfigurationKey now;
    const bool isRead = readConfigurationFile(path, now);
    if (const ConfigurationKey* const others = isRead ? now.find(L"AppData") : nullptr)
        takeOver(*others, file);
    settingsOfApplications().clear();
    writeHeader(file);
    isKept = writeConfigurationFile(path, file);
    if (isKept)
        file.setUnchanged();
    else
        zrutPrintf(L"%s", ZrString::format(rcCoreMsg(Message::ConfigurationNotKept), path));
}

void restorecfg()
{
    ConfigurationKey& file = configuration();
    if (!isKept)
        return;
    if (!readConfigurationFile(GetCfgFullPathname(), file))
        cfgstate |= ConfigurationState::WasInvalid;
    settingsOfApplications().clear();
    forgetHeader(file);
    file.setUnchanged();
}

// The environment

void envinit()
{
    if (environment != Environment::NotReady)
        return;
    keyinit();
    environmentCache().set(L"ZORVCFG", cGetConfigPrefixStr());
    environment = Environment::Ready;
}

bool isenvinited()
{
    return environment == Environment::Ready;
}

void envterm()
{
    if (isenvinited())
        keyterm();
    environment = Environment::Ended;
}

const wchar_t* egetenv(const wchar_t* name)
{
    static ZrString answer;
    if (!isenvinited()) {
        answer = zrGetEnvString(name);
        return answer.empty() ? nullptr : answer.c_str();
    }
    ConfigurationKey& known = environmentCache();
    if (!known.data(name))
        known.set(name, ZrString(zrGetEnvString(name)));
    const ZrString* const value = known.get<ZrString>(name);
    answer = value ? *value : ZrString();
    return answer.c_str();
}
