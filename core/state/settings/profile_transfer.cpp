// Groups of preferences on their way from the profile and back. What equals its default isn't kept there, so
// a later version may bring better defaults.
#include <algorithm>
#include <optional>
#include <string_view>
#include <tuple>

#include "pal/settings_of_run.h"
#include "settings/preference_block.h"
#include "settings/preference_table.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{
// What a stored value reads as when it is none.
constexpr unsigned kNoNumber = 0xFFFFFFFF;

// Nothing changed here, so whatever the profile has now counts.
bool isAsStored(const RegTblStruct& row)
{
    return row.isKnown &&
           (row.isText() ? row.value<ZrString>() == row.knownText : numberOf(row) == row.knownNumber);
}

bool isSelected(const RegTblStruct& row, int mask)
{
    return mask == PreferenceFlag::All || row.flags & mask;
}

void load(RegTblStruct& row, const Settings::Container& values)
{
    if (!values.good() || !values.exists(row.key)) {
        setdefault(row);
    } else if (row.isText()) {
        row.value<ZrString>() = values.getString(row.key, L"");
    } else {
        const unsigned number = values.getUInt32(row.key, kNoNumber);
        const bool isOfAnotherKind = number == kNoNumber && values.getUInt32(row.key, 0) == 0;
        isOfAnotherKind ? setdefault(row) : setNumber(row, number);
    }
}

bool isValid(RegTblStruct& row)
{
    using namespace PreferenceFlag;
    if (row.validate)
        return row.validate(row);
    if (row.isText() || row.type == kRegBool)
        return true;
    // Both ends as the row counts: -1 stands for the greatest unsigned number.
    const bool isUnsigned = row.flags & Unsigned;
    const auto bound = [&](long long value) { return isUnsigned ? static_cast<unsigned>(value) : value; };
    const long long number = numberOf(row);
    return !(row.flags & NoZero && number == 0) && !(row.flags & Min && number < bound(row.minimum)) &&
           !(row.flags & Max && number > bound(row.maximum));
}

bool differsFromDefault(const RegTblStruct& row)
{
    if (row.flags & PreferenceFlag::Always)
        return true;
    if (row.isText()) {
        ZrString text;
        RegTblStruct usual = row;
        usual.storage = &text;
        setdefault(usual);
        return row.value<ZrString>() != text;
    }
    return static_cast<int>(numberOf(row)) != static_cast<int>(row.defaultNumber);
}

void save(const RegTblStruct& row, Settings::Container& values)
{
    if (!values.good())
        return;
    if (!differsFromDefault(row)) {
        if (values.exists(row.key))
            values.removeValue(row.key);
    } else if (row.isText()) {
        values.setString(row.key, row.value<ZrString>(), true);
    } else {
        values.setUInt32(row.key, static_cast<unsigned>(numberOf(row)));
    }
}
} // namespace

// All are loaded and checked before the first one takes effect: effects look at each other's values.
bool RegTblIn(bool fixed, int mask)
{
    const Settings::Roots roots = Settings::read();
    std::wstring_view section;
    std::optional<Settings::Container> values; // most rows follow others of their section
    for (RegTblStruct& row : regtbl())
        if (isSelected(row, mask)) {
            if (!values || section != row.section)
                values.emplace(preferenceSection(roots, row.section, fixed));
            section = row.section;
            load(row, *values);
        }
    for (RegTblStruct& row : regtbl())
        if (isSelected(row, mask) && !isValid(row))
            setdefault(row);
    for (RegTblStruct& row : regtbl())
        if (isSelected(row, mask) && row.change)
            row.change(row);
    for (RegTblStruct& row : regtbl())
        if (isSelected(row, mask))
            rememberStored(row);
    return true;
}

bool RegTblOut(bool fixed, int mask)
{
    const Settings::Roots roots = Settings::write();
    Settings::Change change;
    for (RegTblStruct& row : regtbl()) {
        if (!isSelected(row, mask))
            continue;
        if (row.refresh)
            row.refresh(row);
        if (isAsStored(row) && !(row.flags & PreferenceFlag::Always))
            continue;
        Settings::Container values = preferenceSection(roots, row.section, fixed);
        if (isAsStored(row) && values.exists(row.key))
            continue;
        save(row, values);
        rememberStored(row);
    }
    return change.commit();
}

void UpdatePreferences(const void* storage)
{
    using namespace PreferenceFlag;
    for (RegTblStruct& row : regtbl()) {
        if (row.storage != storage)
            continue;
        if (Settings::ForThisRun::holds()) {
            rememberStored(row);
            return;
        }
        if (!(row.flags & (Configuration | Editor | FixedConfiguration | FixedEditor)))
            continue;
        const bool fixed = row.flags & Fixed;
        if (row.isText())
            WriteRegistryProfileString(row.section, row.key, row.value<ZrString>(), fixed);
        else
            WriteRegistryProfileInt(row.section, row.key, static_cast<unsigned>(numberOf(row)), fixed);
        rememberStored(row);
        return;
    }
}

void keepChangedPreferences()
{
    using namespace PreferenceFlag;
    const auto hasChanged = [](RegTblStruct& row) {
        if (!(row.flags & (Other | FixedOther)))
            return false;
        if (row.refresh)
            row.refresh(row);
        return !isAsStored(row);
    };
    if (Settings::ForThisRun::holds() || std::ranges::none_of(regtbl(), hasChanged))
        return;
    RegTblOut(false, Other);
    RegTblOut(true, FixedOther);
}

void rememberStored(RegTblStruct& row)
{
    row.isKnown = true;
    if (row.isText())
        row.knownText = row.value<ZrString>();
    else
        row.knownNumber = numberOf(row);
}

void readcfgprefs()
{
    RegTblIn(false, PreferenceFlag::Configuration);
    RegTblIn(true, PreferenceFlag::FixedConfiguration);
}

void readedprefs()
{
    RegTblIn(false, PreferenceFlag::Editor);
    RegTblIn(true, PreferenceFlag::FixedEditor);
    prefs().wasLoaded = true;
}

void writecfgprefs()
{
    if (!prefs().wasLoaded)
        return;
    RegTblOut(false, PreferenceFlag::Configuration);
    RegTblOut(true, PreferenceFlag::FixedConfiguration);
}

void writeedprefs()
{
    if (!prefs().wasLoaded)
        return;
    RegTblOut(false, PreferenceFlag::Editor);
    RegTblOut(true, PreferenceFlag::FixedEditor);
}

void SetRegOther()
{
    RegTblIn(false, PreferenceFlag::Other);
    RegTblIn(true, PreferenceFlag::FixedOther);
}

void zredSaveLegacyProfileSysvars(bool ofProfile, bool ofAll)
{
    if (ofProfile)
        RegTblOut(false, PreferenceFlag::Configuration | PreferenceFlag::Editor);
    if (ofAll)
        RegTblOut(true, PreferenceFlag::FixedConfiguration | PreferenceFlag::FixedEditor);
    if (ofProfile && ofAll)
        SaveRegOther();
}

bool isPickaddSSetAddMode()
{
    return prefs().PICKADD == 1 || prefs().PICKADD == 2;
}
