/*
 * Settles which profile is in use at the start, and passes changes on to the listeners.
 * initializeEnvironment takes the profile from the start parameters, else the last one saved, else
 * the unnamed one, and only then sets up the environment. On the way it notes whether the profile
 * is new and which message is due; GetRegInit and pendingProfileMessage hand these out later.
 * Other functions switch the current profile, whose name lives in the settings' roots, and store
 * it for the next start.
 */
#include "settings/start_profile.h"

#include <cwchar>
#include <cwctype>

#include "application/alerts.h"
#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApInitParamsImp.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbViewport.h"
#include "pal/Settings.h"
#include "settings/configuration_start.h"
#include "settings/folder_list.h"
#include "settings/message_names.h"
#include "settings/path_preferences.h"
#include "settings/preferences.h"
#include "settings/profile_files.h"
#include "settings/program_folders.h"
#include "settings/ZorvProfileManager.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

// While this is null, importProfileFile does the work itself. The host is not owned here.
ICommandLineProfileImporter* CommandLineProfileImportService::gpHost = nullptr;

namespace
{
constexpr int kLongestProfileName = 150;

bool profileIsNew = false;
bool profileHasChanged = false;
unsigned pendingMessage = 0;

void useProfile(const ZrString& name)
{
    if (!ProfileExists(name)) {
        // Only ever set here; initializeEnvironment clears it before it chooses a profile.
        profileIsNew = true;
        Settings::write()
            .roaming(L"Profiles\\" + name)
            .setString(L"", rcCoreMsg(Message::NewProfileDescription));
    }
    // This must come before the saving, which writes whatever name is current.
    SetRegProfileName(name);
    // On a full disk that fails, and the settings tell it. Drawings can still be opened to make room.
    SaveCurrentProfileNameToRegistry();
}

// True when the text, a name or an exported file, gave a profile.
bool useGivenProfile(const ZrString& given)
{
    // A path such as "/tmp/house.arg" fails this test because of its slashes, and so gets to the
    // import below.
    if (ValidProfileName(given)) {
        // Asked before useProfile, which makes the profile and would turn the answer into yes.
        if (!ProfileExists(given))
            pendingMessage = Message::ProfileWasMade;
        useProfile(given);
        return true;
    }
    // The length test keeps the subtraction from going below zero, and a bare ".arg" has no name
    // to offer.
    const bool isExport = given.size() > 4 && given.substr(given.size() - 4).equalsNoCase(L".arg");
    if (isExport && CommandLineProfileImportService::importProfileFile(given))
        return true;
    pendingMessage = isExport ? Message::ProfileNotImported : Message::ProfileNotUsable;
    return false;
}
} // namespace

void initializeEnvironment(const ZrApInitParams* params)
{
    profileIsNew = false;
    pendingMessage = 0;
    const ZrString given = params ? ZrApInitParamsImp::getImp(params)->profile : ZrString();
    // If the given text is of no use, the start goes on with the last profile, and the message set
    // by useGivenProfile stays pending.
    if (given.empty() || !useGivenProfile(given)) {
        // This is the value that SaveCurrentProfileNameToRegistry writes.
        const ZrString last = Settings::read().roaming(L"Profiles").getString(L"", L"");
        last.empty() ? zrSetUserProfileName() : useProfile(last);
    }
    envinit();
    GetFromWinIni();
    const ZrString drivers = cGetDriversPrefixStr();
    // The drivers' folders go behind the support folders, so the latter are still searched first.
    if (ZrApAppImp* const application = ZrApAppImp::theApp(); application && !drivers.empty())
        application->SetZorvPrefixList(joinFolders(cGetZorvPrefixListStr(), drivers), false);
}

void GetFromWinIni()
{
    SetRegOther();
}

void zrSetUserProfileName()
{
    useProfile(ZorvProfileManager::unnamedProfile());
}

ZrString GetRegProfileName()
{
    return Settings::Roots::currentProfileName();
}

void SetRegProfileName(const wchar_t* name)
{
    Settings::Roots::setCurrentProfileName(name);
}

bool SaveCurrentProfileNameToRegistry()
{
    return Settings::write().roaming(L"Profiles").setString(L"", GetRegProfileName());
}

bool makeProfileCurrent(const wchar_t* name)
{
    // Saving writes the current name, so the new one has to be set before it is known whether that
    // works. The old one is kept to be put back after a failure.
    const ZrString before = GetRegProfileName();
    SetRegProfileName(name);
    if (SaveCurrentProfileNameToRegistry())
        return true;
    SetRegProfileName(before);
    return false;
}

bool ProfileExists(const ZrString& name)
{
    return Settings::read().roaming(L"Profiles\\" + name).good();
}

bool ValidProfileName(const wchar_t* name)
{
    const ZrString text(name);
    // Profiles are keys below each other's parent: these two would lead out of it.
    if (text == L"." || text == L".." || static_cast<int>(text.size()) > kLongestProfileName)
        return false;
    // Refused are control characters, 0x7F to 0x9F among them, and a few signs; a backslash would
    // split the name into nested keys. An empty text passes, so initializeEnvironment tests for
    // that beforehand. wcschr would also find the closing null, but the first comparison has
    // already refused it.
    return std::all_of(text.begin(), text.end(), [](wchar_t character) {
        return character >= L' ' && (character < 0x7F || character > 0x9F) &&
               !std::wcschr(L"\"*/:?\\|", character);
    });
}

bool GetRegInit()
{
    return profileIsNew;
}

void SetRegInit(bool isNew)
{
    profileIsNew = isNew;
}

unsigned pendingProfileMessage()
{
    return pendingMessage;
}

void DsplyNoProfileMsg(unsigned id)
{
    if (!id)
        return;
    const ZrApAppImp* const application = ZrApAppImp::theApp();
    const ZrString given = application ? application->initParamsImp()->profile : ZrString();
    msg_box(48, 1, ZrString::format(rcCoreMsg(id), given));
}

bool CommandLineProfileImportService::importProfileFile(const wchar_t* path)
{
    // With a host its answer is final; nothing below is tried after it.
    if (gpHost)
        return gpHost->importProfileFile(path);
    ZrString name;
    if (!ExtractProfileName(path, name) || name.empty())
        return false;
    ZorvProfileManager& profiles = ZorvProfileManager::theOne();
    // The name in the file decides, not that of the file. The import runs only if no such profile
    // exists, so an existing one is never overwritten.
    if (!ProfileExists(name) && profiles.ProfileImport(name, path, L"", true) != Zorv::eOk)
        return false;
    // Unlike useProfile this leaves profileIsNew alone.
    SetRegProfileName(name);
    return SaveCurrentProfileNameToRegistry();
}

void OnChangingProfile(const wchar_t* name)
{
    ZorvProfileManager::theOne().notify(&ZrApProfileManagerReactor::currentProfileWillChange, name);
}

void OnChangedProfile(const wchar_t* name)
{
    // Set before the listeners are called, so one that asks takeProfileChange already gets true.
    profileHasChanged = true;
    ZorvProfileManager::theOne().notify(&ZrApProfileManagerReactor::currentProfileChanged, name);
}

void OnSavingCurrentProfile(const wchar_t* name)
{
    ZorvProfileManager::theOne().notify(&ZrApProfileManagerReactor::currentProfileWillBeSaved, name);
}

void OnSavedCurrentProfile(const wchar_t* name)
{
    ZorvProfileManager::theOne().notify(&ZrApProfileManagerReactor::currentProfileSaved, name);
}

bool takeProfileChange()
{
    // Reading clears the mark: two changes between calls are reported once, and a second call in a
    // row gives false.
    return std::exchange(profileHasChanged, false);
}
