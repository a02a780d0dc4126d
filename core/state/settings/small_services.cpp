/*
 * Reads and writes settings by name, and beeps on errors if the user wants that. agetenv first
 * tries a few names whose values the program works out itself, then the preferences, then the
 * stored profile strings, and for plain names the environment last. asetenv offers a value to the
 * preferences first and stores it as a profile string only if they don't take it. agetenv and
 * mgetenv answer from one shared text, so a call of either overwrites the other's answer.
 */
#include "settings/small_services.h"

#include <cwchar>

#include "application/alerts.h"
#include "application/ZrApAppImp.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "settings/computer.h"
#include "settings/configuration_start.h"
#include "settings/path_preferences.h"
#include "settings/preference_block.h"
#include "settings/preferences.h"
#include "settings/program_folders.h"
#include "variables/system_variables.h"

void errbeep()
{
    if (prefs().AlarmOnError)
        beep();
}

void sysinit()
{
    machinit();
}

namespace
{
constexpr const wchar_t* kProjects = L"Project Settings";
constexpr const wchar_t* kProjectPath = L"RefSearchPath";

struct SectionAndKey {
    ZrString section;
    ZrString key;
};

// A project's folders stand in a section of its own.
bool split(const ZrString& name, SectionAndKey& place)
{
    // "Dialogs\Width" gives section "Dialogs" and key "Width"; a second backslash is refused.
    // Without any, both parts would be the whole name, so callers test for one first.
    const auto end = name.find(L'\\');
    place = {name.substr(0, end), name.substr(end + 1)};
    if (place.section.empty() || place.key.find(L'\\') != ZrString::npos)
        return false;
    // "Project Settings\House" becomes the section itself, with RefSearchPath as its key.
    if (place.section == kProjects)
        place = {name, kProjectPath};
    return true;
}

bool findFixedName(const wchar_t* name, ZrString& value)
{
    const auto is = [&](const wchar_t* other) { return std::wcscmp(name, other) == 0; };
    if (is(L"ZORV") || is(L"ZORVSUPPORT"))
        value = GetPrefDynamicPath();
    else if (is(L"ZORVCFG"))
        value = cGetConfigPrefixStr();
    else if (is(L"ZORVHELP"))
        value = getSysVarString(L"HELPPREFIX");
    else
        return false;
    // A fixed name counts as found even if its value is empty; findSetting is then not asked.
    return true;
}

bool findSetting(const wchar_t* name, ZrString& value)
{
    constexpr int longest = 16384;
    std::wstring buffer(longest, L'\0');
    int length = longest;
    if (getprefImp(name, kRegText, &length, buffer.data())) {
        // Copied up to the first null, since the buffer keeps its full length.
        value = buffer.c_str();
        return true;
    }
    SectionAndKey place;
    if (!std::wcschr(name, L'\\')) {
        value = GetRegistryProfileString(L"General", name, L"", true);
        if (value.empty() && isenvinited())
            value = egetenv(name);
    } else if (split(name, place)) {
        // The profile's own value goes before the one kept outside it.
        value = GetRegistryProfileString(place.section, place.key, L"", false);
        if (value.empty())
            value = GetRegistryProfileString(place.section, place.key, L"", true);
    }
    return !value.empty();
}
} // namespace

const wchar_t* agetenv(const wchar_t* name)
{
    static ZrString answer;
    ZrString value;
    if (!findFixedName(name, value))
        findSetting(name, value);
    // Set only after the search, because the name may point into the previous answer.
    answer = value;
    return answer.empty() ? nullptr : answer.c_str();
}

const wchar_t* mgetenv(const wchar_t* name)
{
    if (!name || !*name)
        return nullptr;
    const ZrDbDatabase* const drawing = zrdbHostApplicationServices()->workingDatabase();
    return agetenv(ZrString(drawing && drawing->measurement() ? L"ISO" : L"ANSI") + name);
}

int asetenv(const wchar_t* name, const wchar_t* value)
{
    if (setprefImp(name, kRegText, 0, value, true))
        return 0;
    SectionAndKey place{L"General", name};
    if (std::wcschr(name, L'\\') && !split(name, place))
        return -1;
    // These go into the profile, all others outside it.
    const bool ofProfile =
        place.key == kProjectPath || place.section == L"Toolbars" || place.section == L"Menus";
    return WriteRegistryProfileString(place.section, place.key, value, !ofProfile) ? 0 : -1;
}
