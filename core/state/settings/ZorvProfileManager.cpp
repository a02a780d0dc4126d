/*
 * Manages named profiles as keys below one roaming settings key, and switches between them. The
 * operations check names and files first and answer with a status. SaveRegOther is called before a
 * profile is exported, copied or left, and readAllPreferences after the current one was switched
 * or reset, so that memory and storage agree. Import, reset and copy work within a
 * Settings::Change that is committed last.
 */
#include "settings/ZorvProfileManager.h"

#include "pal/Settings.h"
#include "runtime/CQnUiPathname.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "settings/preferences.h"
#include "settings/profile_files.h"
#include "settings/start_profile.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;
using Status = Zorv::ErrorStatus;

namespace
{
const ZrString allProfiles = L"Profiles";

ZrString pathOf(const wchar_t* name)
{
    return allProfiles + L"\\" + name;
}

bool isCurrent(const wchar_t* name)
{
    return GetRegProfileName().equalsNoCase(name);
}

void describe(const wchar_t* name, const wchar_t* description)
{
    Settings::write().roaming(pathOf(name)).setString(L"", description);
}

// For a profile about to be written: its name must be valid and must not be that of the current
// one. Another existing profile of that name passes, and the callers then overwrite it.
Status mayReplace(const wchar_t* name)
{
    if (!*name || !ValidProfileName(name))
        return Zorv::eBadName;
    return isCurrent(name) ? Zorv::eInUse : Zorv::eOk;
}

bool isProfileFile(const wchar_t* file)
{
    CQnUiPathname path;
    return *file && path.Parse(file) == 0 && path.VerifyExtension(L"arg");
}

// Copies the values of one key and then calls itself for each subkey, so a whole profile is
// carried over at any depth.
void copyKey(const ZrString& from, const ZrString& to)
{
    const Settings::Container source = Settings::read().roaming(from);
    Settings::Container target = Settings::write().roaming(to);
    source.enumerateValues([&](const ZrString& value) {
        // A value is either text or a 32-bit number, and the copy has to be written as the same
        // kind to be read back rightly.
        if (isTextSetting(source, value))
            target.setString(value, source.getString(value, L""), true);
        else
            target.setUInt32(value, source.getUInt32(value, 0));
        return true;
    });
    source.enumerate([&](const Settings::Container& child) {
        copyKey(from + L"\\" + child.name(), to + L"\\" + child.name());
        return true;
    });
}

void readAllPreferences()
{
    readcfgprefs();
    readedprefs();
    SetRegOther();
    ZrRxVariablesDictionary::get()->reread();
}

} // namespace

ZorvProfileManager& ZorvProfileManager::theOne()
{
    static ZorvProfileManager manager;
    return manager;
}

ZrString ZorvProfileManager::unnamedProfile()
{
    return L"<<Unnamed Profile>>";
}

ZrString ZorvProfileManager::ProfileRegistryKey(const wchar_t* name) const
{
    return ProfileExists(name) ? keyInProfileFiles(pathOf(name)) : ZrString();
}

int ZorvProfileManager::ProfileListNames(ZrArray<ZrString>& names) const
{
    // The array may already hold names, and only the added ones count: 2 before and 5 after gives
    // 3.
    const int before = names.length();
    Settings::read().roaming(allProfiles).enumerate([&](const Settings::Container& profile) {
        names.append(profile.name());
        return true;
    });
    return names.length() - before;
}

Status ZorvProfileManager::ProfileExport(const wchar_t* name, const wchar_t* file) const
{
    if (!ProfileExists(name))
        return Zorv::eKeyNotFound;
    if (!isProfileFile(file))
        return Zorv::eBadFileName;
    SaveRegOther();
    return writeProfileFile(file, pathOf(name)) ? Zorv::eOk : Zorv::eCannotOpenFile;
}

Status ZorvProfileManager::ProfileImport(const wchar_t* name, const wchar_t* file, const wchar_t* description,
                                         bool keepsPaths)
{
    if (const Status status = mayReplace(name); status != Zorv::eOk)
        return status;
    if (!isProfileFile(file))
        return Zorv::eBadFileName;
    // Opened before the old profile is removed: if the file can't be read, the return below leaves
    // without a commit.
    Settings::Change change;
    // Without this, settings of a replaced profile that the file doesn't mention would live on in
    // the new one.
    Settings::write().roaming(allProfiles).removeKey(name);
    if (const Status status = readProfileFile(file, pathOf(name), keepsPaths); status != Zorv::eOk)
        return status;
    if (!keepsPaths)
        Settings::write().roaming(pathOf(name)).removeKey(L"Project Settings");
    describe(name, description);
    return change.commit() ? Zorv::eOk : Zorv::eNotSaved;
}

Status ZorvProfileManager::ProfileDelete(const wchar_t* name)
{
    if (!*name || !ProfileExists(name))
        return Zorv::eKeyNotFound;
    if (isCurrent(name))
        return Zorv::eInUse;
    return Settings::write().roaming(allProfiles).removeKey(name) ? Zorv::eOk : Zorv::eNotSaved;
}

Status ZorvProfileManager::ProfileReset(const wchar_t* name)
{
    using Reactor = ZrApProfileManagerReactor;
    if (!*name || !ProfileExists(name))
        return Zorv::eKeyNotFound;
    // Asked once, so that the notices before and after the reset belong to the same pair.
    const bool ofCurrent = isCurrent(name);
    notify(ofCurrent ? &Reactor::currentProfileWillBeReset : &Reactor::profileWillReset, name);
    // The names are gathered first and removed later, so the key doesn't change while it is being
    // enumerated. Only sections go; values directly in the profile's key, such as its description,
    // stay.
    ZrArray<ZrString> sections;
    Settings::Container profile = Settings::write().roaming(pathOf(name));
    profile.enumerate([&](const Settings::Container& section) {
        sections.append(section.name());
        return true;
    });
    Settings::Change change;
    for (const ZrString& section : sections)
        profile.removeKey(section);
    // Listeners that heard the first notice hear no second one if this fails.
    if (!change.commit())
        return Zorv::eNotSaved;
    if (ofCurrent)
        readAllPreferences();
    notify(ofCurrent ? &Reactor::currentProfileReset : &Reactor::profileReset, name);
    return Zorv::eOk;
}

Status ZorvProfileManager::ProfileSetCurrent(const wchar_t* name)
{
    if (!*name || !ProfileExists(name))
        return Zorv::eKeyNotFound;
    // This runs while the old profile is still current. The preferences are read again only after
    // the switch, and OnChangedProfile comes last, when the new values are in place.
    SaveRegOther();
    OnChangingProfile(name);
    if (!makeProfileCurrent(name))
        return Zorv::eNotSaved;
    readAllPreferences();
    OnChangedProfile(name);
    return Zorv::eOk;
}

Status ZorvProfileManager::ProfileCopy(const wchar_t* newName, const wchar_t* name,
                                       const wchar_t* description)
{
    if (!*name || !ProfileExists(name))
        return Zorv::eKeyNotFound;
    if (const Status status = mayReplace(newName); status != Zorv::eOk)
        return status;
    SaveRegOther();
    Settings::Change change;
    // Copying a profile onto itself changes just the description; removing the target first would
    // destroy the source.
    if (!ZrString(newName).equalsNoCase(name)) {
        Settings::write().roaming(allProfiles).removeKey(newName);
        copyKey(pathOf(name), pathOf(newName));
    }
    describe(newName, description);
    return change.commit() ? Zorv::eOk : Zorv::eNotSaved;
}

// Names that differ in case alone are the same.
Status ZorvProfileManager::ProfileRename(const wchar_t* newName, const wchar_t* name,
                                         const wchar_t* description)
{
    // Renaming is copying and then deleting the old profile. If "A" is current and becomes "B", A
    // is copied to B, B is made current, and only then A is deleted.
    const bool ofCurrent = isCurrent(name);
    if (const Status status = ProfileCopy(newName, name, description);
        status != Zorv::eOk || ZrString(newName).equalsNoCase(name))
        return status;
    // Has to come before the deletion, since ProfileDelete refuses the current profile with
    // eInUse.
    if (ofCurrent && !makeProfileCurrent(newName))
        return Zorv::eNotSaved;
    return ProfileDelete(name);
}

// For applications
