// Text files of sections in square brackets and lines of key=value, in UTF-8. Names compare without regard to
// case. Lists end each name with a zero, and themselves with another.
#pragma once

#include "winemu/types.h"

// Characters copied, without the end. Null in place of a key gives the section's keys, of a section all
// sections.
DWORD GetPrivateProfileString(const wchar_t* section, const wchar_t* key, const wchar_t* otherwise,
                              wchar_t* text, DWORD size, const wchar_t* file);
DWORD GetPrivateProfileSection(const wchar_t* section, wchar_t* lines, DWORD size, const wchar_t* file);
DWORD GetPrivateProfileSectionNames(wchar_t* names, DWORD size, const wchar_t* file);

// Keeps all other lines as they are. A null value removes the key, a null key the section.
BOOL WritePrivateProfileString(const wchar_t* section, const wchar_t* key, const wchar_t* value,
                               const wchar_t* file);

// The system's own settings: section "intl" names the language in three letters.
DWORD GetProfileString(const wchar_t* section, const wchar_t* key, const wchar_t* otherwise, wchar_t* text,
                       DWORD size);
