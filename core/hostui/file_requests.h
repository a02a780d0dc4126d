// Names of files, asked for with the host's dialog or on the command line.
#pragma once

#include "base/forward.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

namespace FileRequest
{
inline constexpr int Given = 0;
inline constexpr int Default = -1; // Enter: the caller's default name
inline constexpr int Cancelled = -4;
inline constexpr int AskOnCommandLine = -10;
} // namespace FileRequest

// Asks until a usable name is given. Extensions are separated by ";".
int dlfnloop(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions, int flags,
             const wchar_t* prompt, ZrApFileSelectExtraData* extraData, ZrString& result,
             int* usedCommandLine = nullptr, bool* readOnly = nullptr, int* fileTypeIndex = nullptr,
             const wchar_t* descriptions = nullptr, const wchar_t* dialogName = nullptr);

// Only with the dialog.
int dlfname(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions, int flags,
            ZrArray<ZrString>& files, bool* readOnly = nullptr, int* fileTypeIndex = nullptr,
            const wchar_t* descriptions = nullptr, const wchar_t* dialogName = nullptr);

int EnableFileDialog(bool enable); // counts, so that brackets may nest
bool dlfn_ok(int flags);           // whether a dialog may be shown now
