// Checks, completes and opens file names. Extension lists are joined by ";", without full stops.
#pragma once

#include "runtime/ZrString.h"

class AFILE;
class CZrUiPathname;

namespace OpenFile
{
inline constexpr int Quiet = 2;         // no message on failure
inline constexpr int MustMatchList = 8; // else the first extension of the list is appended
inline constexpr int AcceptsDevices = 16;
} // namespace OpenFile

// 0 valid, 1 invalid. Without a folder the name is taken relative to the current one.
int ValidateFilename(int flags, const wchar_t* folder, const wchar_t* name, const wchar_t* extensions,
                     CZrUiPathname* path);

// 0 opened, or nothing to open; 1 invalid name; 2 not opened.
int open_file(int flags, const wchar_t* folder, const wchar_t* name, const wchar_t* extensions,
              const wchar_t* mode, AFILE** file, ZrString* fullName = nullptr);

void GetDefaultNameFromDocName(const wchar_t* extension,
                               ZrString& name); // the drawing's, with this extension
