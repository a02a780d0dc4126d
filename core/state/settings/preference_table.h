// What is known about each preference: its place in the profile, its range, and what follows a change.
#pragma once

#include <vector>

#include "pal/Settings.h"
#include "settings/preferences.h"

// Which rows are loaded and saved together, and how a row behaves.
namespace PreferenceFlag
{
inline constexpr int Unsigned = 0x1;
inline constexpr int NoZero = 0x2;
inline constexpr int Min = 0x4;
inline constexpr int Max = 0x8;
inline constexpr int Always = 0x10; // written even when it equals the default
inline constexpr int Fixed = 0x20;  // lives in the profile that all others share
inline constexpr int Configuration = 0x40;
inline constexpr int Editor = 0x80;
inline constexpr int FixedConfiguration = 0x100;
inline constexpr int FixedEditor = 0x200;
inline constexpr int Other = 0x400;
inline constexpr int All = 0x800;
inline constexpr int Path = 0x1000;
inline constexpr int FixedOther = 0x2000;
} // namespace PreferenceFlag

struct RegTblStruct {
    const wchar_t* section;
    const wchar_t* key;
    void* storage;
    RegValType type;
    long long minimum;
    long long maximum;
    long long defaultNumber;
    const wchar_t* defaultText; // null: none
    int flags;
    const wchar_t* variable; // the system variable with the same value, or ""

    // What a row may have besides; null where it has nothing.
    void (*change)(RegTblStruct& row) = nullptr;     // the system follows the value
    bool (*validate)(RegTblStruct& row) = nullptr;   // in place of the range
    void (*setDefault)(RegTblStruct& row) = nullptr; // a default that isn't known before the program runs
    void (*refresh)(RegTblStruct& row) = nullptr; // the value follows the system, before it is read or saved

    // As the profile had it when it was last read or written here. Another program may have set it since.
    bool isKnown = false;
    long long knownNumber = 0;
    ZrString knownText{};

    template <class T> T& value() const { return *static_cast<T*>(storage); }
    bool isText() const { return type == kRegBuffer || type == kRegString; }
};

std::vector<RegTblStruct>& regtbl();
RegTblStruct* findPreference(const wchar_t* section, const wchar_t* key); // null section: any
RegTblStruct* preferenceOfVariable(const wchar_t* variable);

long long numberOf(const RegTblStruct& row); // widened as the row says
void setNumber(const RegTblStruct& row, long long number);
void setdefault(RegTblStruct& row);
void rememberStored(RegTblStruct& row); // the profile has this value

// Groups, by flags, from and to the profile.
bool RegTblIn(bool fixed, int mask);
bool RegTblOut(bool fixed, int mask);

// Where a section of them is kept: in the profile, or for all profiles.
Quenlark::Zorvexa::PAL::Settings::Container
preferenceSection(const Quenlark::Zorvexa::PAL::Settings::Roots& roots, const wchar_t* name, bool fixed);
