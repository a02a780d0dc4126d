#include "settings/program_folders.h"

#include <unistd.h>

#include <cwctype>

#include "application/alerts.h"
#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApInitParamsImp.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/FileSystem.h"
#include "pal/folders.h"
#include "reporting/fatal_error.h"
#include "runtime/utf8.h"
#include "settings/message_names.h"
#include "settings/preferences.h"
#include "settings/product_texts.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{
struct StartFolders {
    ZrString support;
    ZrString driver;
    ZrString configurationFolder;
    ZrString configurationFile; // empty: there is no place for one
};

StartFolders& startFolders()
{
    static StartFolders folders;
    return folders;
}

bool hasConfigurationExtension(const ZrString& path)
{
    return path.size() > 4 && path.substr(path.size() - 4).equalsNoCase(L".cfg");
}

// A folder gets the file of the usual name; anything else has to name a file whose folder is there.
ZrString configurationFileAt(const ZrString& place)
{
    if (FileSystem::is_directory(place))
        return place + L"/" + GetConfigFilename() + L".cfg";
    const auto end = place.rfind(L'/');
    const bool hasFolder = end != ZrString::npos && FileSystem::is_directory(place.substr(0, end));
    if (!hasFolder || (FileSystem::exists(place) && !hasConfigurationExtension(place)))
        return {};
    return hasConfigurationExtension(place) ? place : place + L".cfg";
}

void chooseConfigurationFile(ZrApAppImp& application, const ZrString& given)
{
    const ZrString places[] = {given, GetRegistryProfileString(L"General", L"ZORVCFG", L"", true),
                               zrudGetSpecialFolder(zr::Folder::Local), getMyDocumentsPath(),
                               FileSystem::temp_directory_path()};
    StartFolders& folders = startFolders();
    for (const ZrString& place : places) {
        if (place.empty())
            continue;
        folders.configurationFile = configurationFileAt(place);
        if (!folders.configurationFile.empty())
            break;
    }
    folders.configurationFolder = folders.configurationFile.substr(0, folders.configurationFile.rfind(L'/'));
    application.SetConfigPrefix(folders.configurationFolder);
}

const ZrApAppImp* application()
{
    return ZrApAppImp::theApp();
}
} // namespace

int setpaths(const ZrApInitParams* params)
{
    ZrApAppImp* const application = ZrApAppImp::theApp();
    const ZrApInitParamsImp* const given = params ? ZrApInitParamsImp::getImp(params) : nullptr;
    if (given) {
        startFolders().support = given->supportFolders;
        startFolders().driver = given->driverFolder;
    }
    if (application)
        chooseConfigurationFile(*application, given ? given->configurationFolder : ZrString());
    return 1;
}

bool IsCfgPathValid()
{
    return !startFolders().configurationFile.empty();
}

ZrString GetCfgPath()
{
    return startFolders().configurationFolder;
}

ZrString GetCfgFullPathname()
{
    return IsCfgPathValid() ? startFolders().configurationFile : GetConfigFilename();
}

ZrString GetConfigFilename()
{
    return thisProgram() + ZorvVersionInfo::releaseMarketVersion();
}

const ZrString& startSupportFolders()
{
    return startFolders().support;
}

const ZrString& startDriverFolder()
{
    return startFolders().driver;
}

ZrString cGetCurrentDirPrefixStr()
{
    return application() ? application()->GetCurrentDirPrefixStr() : L"";
}

ZrString cGetTempFilesPrefixStr()
{
    return application() ? application()->GetTempFilesPrefixStr() : L"";
}

ZrString cGetExecutionPrefixStr()
{
    const ZrString program = application() ? application()->GetExecutionPrefixStr() : L"";
    return program.empty() ? zrudGetSpecialFolder(zr::Folder::Install) + L"/" : program;
}

ZrString cGetConfigPrefixStr()
{
    return application() ? application()->GetConfigPrefixStr() : L"";
}

ZrString cGetZorvPrefixListStr()
{
    return application() ? application()->GetZorvPrefixListStr() : L"";
}

ZrString cGetDriversPrefixStr()
{
    return startDriverFolder();
}

// Asking isn't enough: a folder may be on a disk that is full or mounted for reading.
bool isDirWritable(const wchar_t* folder)
{
    std::string name = zr::toUtf8(folder) + "/ZORVXXXXXX";
    const int file = mkstemp(name.data());
    if (file < 0)
        return false;
    close(file);
    unlink(name.c_str());
    return true;
}

// At the start a program that can't write anywhere ends at once; later the write itself tells.
ZrString cGetTempFilesLocationStr()
{
    const ZrString chosen = cGetTempFilesPrefixStr();
    if (!chosen.empty() && isDirWritable(chosen))
        return chosen;
    const ZrString usual = FileSystem::temp_directory_path() + FileSystem::path_separator();
    const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    if ((manager && manager->documentCount() > 0) || isDirWritable(usual))
        return usual;
    alert(productMessage(Message::NoTemporaryFolder));
    killProcess();
}

bool is_device_name(const wchar_t* name)
{
    const ZrString text(name);
    const ZrString start = text.substr(0, 3);
    if ((start.equalsNoCase(L"lpt") || start.equalsNoCase(L"com")) && text.size() > 3 &&
        std::iswdigit(static_cast<std::wint_t>(text[3])))
        return true;
    for (const wchar_t* device : {L"AUX", L"CLOCK$", L"CON", L"NUL", L"PRN"})
        if (text.equalsNoCase(device))
            return true;
    return false;
}

int astat(const wchar_t* path)
{
    if (!FileSystem::exists(path))
        return 0;
    return access(zr::toUtf8(path).c_str(), W_OK) == 0 ? 7 : 3;
}

bool isWriteProtected(const wchar_t* path)
{
    constexpr int readOnly = 3;
    return astat(path) == readOnly;
}

ZrString productMessage(int id)
{
    return ZrString::format(rcCoreMsg(static_cast<unsigned>(id)), kLongestProductName, thisProduct());
}

void win_reset()
{
    if (ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj())
        manager->setCloseAllIsImminent(ZrApDocImpManager::kNoClose);
}
