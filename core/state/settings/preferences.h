// What a user has set once and finds again: each preference has a place in the profile and a name.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

// How a preference is kept while the program runs.
enum RegValType : int {
    kRegInt8 = 0,
    kRegInt16 = 1,
    kRegInt32 = 2,
    kRegLong = 3,
    kRegBuffer = 4, // wide characters in a buffer of fixed size
    kRegString = 5, // ZrString
    kRegText = 6,   // asks for any value as text
    kRegBool = 7
};

// By key, or by section, backslash and key. `size`: room in characters for texts; afterwards what was
// written.
bool getprefImp(const wchar_t* name, RegValType type, int* size, void* value);
// A value of the preference's own kind, or with kRegText a text. `apply`: the running system follows at once.
bool setprefImp(const wchar_t* name, RegValType type, int size, const void* value, bool apply);

// Single values in a section of the current profile, or of the one that all profiles share.
unsigned GetRegistryProfileInt(const wchar_t* section, const wchar_t* key, unsigned defaultValue, bool fixed);
ZrString GetRegistryProfileString(const wchar_t* section, const wchar_t* key, const wchar_t* defaultText,
                                  bool fixed);
bool WriteRegistryProfileInt(const wchar_t* section, const wchar_t* key, unsigned value, bool fixed);
bool WriteRegistryProfileString(const wchar_t* section, const wchar_t* key, const wchar_t* text, bool fixed);
ZrString buildFixedProfileSection(const wchar_t* section);

// Until the preferences have been loaded, single ones are read from the profile itself.
void SetValidRegTblFlag(bool valid);
bool GetValidRegTblFlag();

// Writes the preference that lives at this address, after its system variable was set.
void UpdatePreferences(const void* storage);

// Those that nobody has written since they were changed: after a crash the next start would not know them.
void keepChangedPreferences();

// Groups, loaded at start and kept at the end or when the profile changes.
void readcfgprefs();
void readedprefs();
void writecfgprefs();
void writeedprefs();
void SetRegOther();
void SaveRegOther();
// The same for applications: those of the current profile, and those that all profiles share.
void zredSaveLegacyProfileSysvars(bool ofProfile, bool ofAll);
bool isPickaddSSetAddMode();
