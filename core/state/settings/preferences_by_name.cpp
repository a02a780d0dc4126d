#include <cstring>
#include <cwchar>

#include "settings/preference_table.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{
constexpr const wchar_t* kFixedProfile = L"FixedProfile\\";

bool tableIsValid = false;

RegTblStruct* findByName(const wchar_t* name)
{
    const ZrString whole(name);
    const auto split = whole.find(L'\\');
    if (split == ZrString::npos)
        return findPreference(nullptr, name);
    return findPreference(whole.substr(0, split), whole.substr(split + 1));
}

// A row whose value stands elsewhere for the moment.
template <class Value> RegTblStruct elsewhere(const RegTblStruct& row, Value& value)
{
    RegTblStruct copy = row;
    copy.storage = &value;
    return copy;
}

int writeText(const ZrString& text, void* buffer, int room)
{
    if (room < 1)
        return 0;
    const auto length = std::min(text.size(), static_cast<std::size_t>(room) - 1);
    std::wmemcpy(static_cast<wchar_t*>(buffer), text.c_str(), length);
    static_cast<wchar_t*>(buffer)[length] = L'\0';
    return static_cast<int>(length);
}

void deliver(const RegTblStruct& row, RegValType asked, int* size, void* value)
{
    if (asked == kRegText) {
        *size = writeText(row.isText() ? row.value<ZrString>()
                                       : ZrString::format(L"%d", static_cast<int>(numberOf(row))),
                          value, *size);
        return;
    }
    switch (row.type) {
    case kRegBuffer: *size = writeText(row.value<ZrString>(), value, *size); break;
    case kRegString:
        *static_cast<ZrString*>(value) = row.value<ZrString>();
        *size = static_cast<int>(row.value<ZrString>().size());
        break;
    default: {
        const int width = row.type == kRegInt16 ? 2 : row.type == kRegInt32 || row.type == kRegLong ? 4 : 1;
        std::memcpy(value, row.storage, static_cast<std::size_t>(width));
        *size = width;
    }
    }
}

// As the profile has it, for the time before the preferences are loaded.
void deliverFromProfile(const RegTblStruct& row, RegValType asked, int* size, void* value)
{
    const bool fixed = row.flags & PreferenceFlag::Fixed;
    ZrString text;
    long long number = 0;
    RegTblStruct copy = row.isText() ? elsewhere(row, text) : elsewhere(row, number);
    setdefault(copy);
    if (row.isText())
        text = GetRegistryProfileString(row.section, row.key, text, fixed);
    else
        setNumber(copy,
                  GetRegistryProfileInt(row.section, row.key, static_cast<unsigned>(numberOf(copy)), fixed));
    deliver(copy, asked, size, value);
}
} // namespace

Settings::Container preferenceSection(const Settings::Roots& roots, const wchar_t* name, bool fixed)
{
    return fixed ? roots.roaming(buildFixedProfileSection(name)) : roots.currentProfile(name);
}

ZrString buildFixedProfileSection(const wchar_t* section)
{
    return ZrString(kFixedProfile) + section;
}

unsigned GetRegistryProfileInt(const wchar_t* sectionName, const wchar_t* key, unsigned defaultValue,
                               bool fixed)
{
    return preferenceSection(Settings::read(), sectionName, fixed).getUInt32(key, defaultValue);
}

ZrString GetRegistryProfileString(const wchar_t* sectionName, const wchar_t* key, const wchar_t* defaultText,
                                  bool fixed)
{
    return preferenceSection(Settings::read(), sectionName, fixed).getString(key, defaultText);
}

bool WriteRegistryProfileInt(const wchar_t* sectionName, const wchar_t* key, unsigned value, bool fixed)
{
    return preferenceSection(Settings::write(), sectionName, fixed).setUInt32(key, value);
}

bool WriteRegistryProfileString(const wchar_t* sectionName, const wchar_t* key, const wchar_t* text,
                                bool fixed)
{
    Settings::Container values = preferenceSection(Settings::write(), sectionName, fixed);
    if (text)
        return values.setString(key, text);
    values.removeValue(key);
    return true;
}

void SetValidRegTblFlag(bool valid)
{
    tableIsValid = valid;
}

bool GetValidRegTblFlag()
{
    return tableIsValid;
}

bool getprefImp(const wchar_t* name, RegValType type, int* size, void* value)
{
    int unused = 0;
    if (!size) // who reads a number knows how wide it is
        size = &unused;
    RegTblStruct* const row = findByName(name);
    if (!row)
        return false;
    if (!tableIsValid) {
        deliverFromProfile(*row, type, size, value);
        return true;
    }
    if (row->refresh)
        row->refresh(*row);
    deliver(*row, type, size, value);
    return true;
}

bool setprefImp(const wchar_t* name, RegValType type, int, const void* value, bool apply)
{
    RegTblStruct* const row = findByName(name);
    if (!row)
        return false;
    ZrString text;
    long long number = 0;
    if (type == kRegText || row->type == kRegBuffer) {
        text = static_cast<const wchar_t*>(value);
        number = std::wcstol(text, nullptr, 10);
    } else if (row->type == kRegString) {
        text = *static_cast<const ZrString*>(value);
    } else {
        RegTblStruct given = *row;
        given.storage = const_cast<void*>(value);
        number = numberOf(given);
    }

    const bool fixed = row->flags & PreferenceFlag::Fixed;
    if (row->isText()) {
        if (tableIsValid)
            row->value<ZrString>() = text;
        WriteRegistryProfileString(row->section, row->key, text, fixed);
    } else {
        long long kept = 0; // at the row's width, so that memory and profile agree
        const RegTblStruct copy = elsewhere(*row, kept);
        setNumber(copy, number);
        if (tableIsValid)
            setNumber(*row, number);
        WriteRegistryProfileInt(row->section, row->key, static_cast<unsigned>(numberOf(copy)), fixed);
    }
    if (tableIsValid)
        rememberStored(*row);
    if (apply && row->change)
        row->change(*row);
    return true;
}
