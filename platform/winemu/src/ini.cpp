/*
 * Offers the Win32 profile calls on top of IniFile. The private calls get the file from
 * IniFile::open, look up or change entries there, and copy answers into the caller's buffer
 * through give() for one text or giveList() for several. GetProfileString reads no file: it
 * answers one language key from the user's locale and returns the caller's default for others.
 */
#include "winemu/ini.h"

#include "pal/user_locale.h"
#include "runtime/utf8.h"
#include "winemu/src/ini_file.h"
#include "winemu/strings.h"

#include <algorithm>
#include <unicode/uloc.h>

using zr::IniFile;

namespace
{
DWORD give(const std::wstring& text, wchar_t* to, DWORD size)
{
    if (!to || size == 0)
        return 0;
    wcscpy_s(to, size, text.c_str());
    // The count leaves out the end, also when the text was cut: "abcdef" in a buffer of 4 becomes
    // "abc" and gives 3.
    return std::min(static_cast<DWORD>(text.size()), size - 1);
}

// Each name with its end, then one more. A list that doesn't fit is cut and still ends so.
DWORD giveList(const std::wstring& names, wchar_t* to, DWORD size)
{
    if (!to || size < 2)
        return 0;
    // Two places stay free for the two ends. "a" and "b" take 4 characters with their ends; a
    // buffer of 5 gets 3 of them, and the two zeros complete the list.
    const DWORD length = std::min(static_cast<DWORD>(names.size()), size - 2);
    std::copy_n(names.c_str(), length, to);
    to[length] = to[length + 1] = 0;
    return length;
}

std::wstring keysOf(const IniFile::Section* section)
{
    std::wstring keys;
    if (section) {
        // Remarks and blank lines are entries with an empty key, and an empty name would end the
        // list early.
        for (const IniFile::Entry& entry : section->entries)
            keys += entry.key.empty() ? std::wstring() : entry.key + L'\0';
    }
    return keys;
}
} // namespace

DWORD GetPrivateProfileSectionNames(wchar_t* names, DWORD size, const wchar_t* file)
{
    std::wstring all;
    // The lines before the first header form a section without a line of its own, which is no
    // section to the caller.
    for (const IniFile::Section& section : IniFile::open(file).sections())
        all += section.line.empty() ? std::wstring() : section.name + L'\0';
    return giveList(all, names, size);
}

DWORD GetPrivateProfileSection(const wchar_t* section, wchar_t* lines, DWORD size, const wchar_t* file)
{
    std::wstring all;
    if (const IniFile::Section* place = IniFile::open(file).find(section)) {
        for (const IniFile::Entry& entry : place->entries)
            all += entry.key.empty() ? std::wstring() : entry.key + L'=' + entry.value + L'\0';
    }
    return giveList(all, lines, size);
}

DWORD GetPrivateProfileString(const wchar_t* section, const wchar_t* key, const wchar_t* otherwise,
                              wchar_t* text, DWORD size, const wchar_t* file)
{
    if (!section)
        return GetPrivateProfileSectionNames(text, size, file);
    IniFile& ini = IniFile::open(file);
    if (!key)
        return giveList(keysOf(ini.find(section)), text, size);
    const IniFile::Entry* entry = ini.find(section, key);
    // The default stands in only for a missing key. A key with an empty value gives the empty
    // text.
    return give(entry ? entry->value : otherwise ? otherwise : L"", text, size);
}

BOOL WritePrivateProfileString(const wchar_t* section, const wchar_t* key, const wchar_t* value,
                               const wchar_t* file)
{
    // A null key asks to remove the section, but an empty one is refused: it would match the
    // remarks and blank lines, whose keys are empty.
    if (!section || !*section || !file || !*file || (key && !*key))
        return FALSE;
    IniFile& ini = IniFile::open(file);
    if (!key)
        return ini.removeSection(section);
    return value ? ini.set(section, key, value) : ini.removeKey(section, key);
}

DWORD GetProfileString(const wchar_t* section, const wchar_t* key, const wchar_t* otherwise, wchar_t* text,
                       DWORD size)
{
    // compareNoCase gives nonzero for a difference, so only sLanguage in intl gets past this line.
    if (ZrString(section).compareNoCase(L"intl") || ZrString(key).compareNoCase(L"sLanguage"))
        return give(otherwise ? otherwise : L"", text, size);
    const std::string locale = zr::userLocale("LC_MESSAGES");
    if (locale.starts_with("en"))
        return give(L"enu", text, size);
    // Chinese is handled apart because the ISO code below is the same for both scripts.
    if (locale.starts_with("zh"))
        return give(locale == "zh_TW" || locale == "zh_HK" ? L"cht" : L"chs", text, size);
    return give(std::wstring(zr::fromUtf8(uloc_getISO3Language(locale.c_str()))), text, size);
}
