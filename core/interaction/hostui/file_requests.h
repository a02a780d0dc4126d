// Names of files, asked for with the host's dialog or on the command line.
#pragma once

#include <functional>

#include "base/forward.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

namespace FileRequest
{
// Answers
inline constexpr int Given = 0;
inline constexpr int Default = -1; // Enter: the caller's default name
inline constexpr int Cancelled = -4;
inline constexpr int AskOnCommandLine = -10;

// Flags; dialogs get them too
inline constexpr int ForSaving = 0x1; // asks before a file is replaced
inline constexpr int ForOpening = 0x2;
inline constexpr int DefaultIsFolder = 0x4;
inline constexpr int ReplacesUnasked = 0x8;
inline constexpr int DialogWanted = 0x40; // whatever FILEDIA says
inline constexpr int SeveralFiles = 0x1000;
inline constexpr int TakesDevices = 0x2000;
inline constexpr int AsksPrograms = 0x20000; // also scripts are asked before a file is replaced
inline constexpr int OnCommandLine = 0x80000;
inline constexpr int ForProgram = 0x800000; // which asks on the command line itself when there is no dialog
} // namespace FileRequest

// Asks until a usable name is given. Extensions are separated by ";".
int askFileName(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions, int flags,
                const wchar_t* prompt, ZrApFileSelectExtraData* extraData, ZrString& result,
                int* usedCommandLine = nullptr, bool* readOnly = nullptr, int* fileTypeIndex = nullptr,
                const wchar_t* descriptions = nullptr, const wchar_t* dialogName = nullptr);

// Only with the dialog.
int askFileNamesInDialog(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions,
                         int flags, ZrArray<ZrString>& files, bool* readOnly = nullptr,
                         int* fileTypeIndex = nullptr, const wchar_t* descriptions = nullptr,
                         const wchar_t* dialogName = nullptr);

// One run of the dialog; answers its return code.
int runFileDialog(int flags, const ZrString& caption, const ZrString& folder, const ZrString& initialName,
                  const ZrString& extensions, ZrString& result, int* fileTypeIndex, bool* readOnly,
                  const wchar_t* descriptions, ZrArray<ZrString>* selectedFiles, const wchar_t* dialogName,
                  const wchar_t* defaults, ZrApFileSelectExtraData* extraData);

int EnableFileDialog(bool enable);          // counts, so that brackets may nest
bool mayShowFileDialog(int flags);          // whether a dialog may be shown now
bool isDialogRequest(const wchar_t* typed); // "~": the user wants the dialog after all
// Names with spaces are typed as shells want them, also by terminals into which a file is dropped.
ZrString withoutQuotes(const ZrString& typed);

// "plan.dwg" was typed where drawings aren't written, and becomes "plan.dwg.dxf": whoever looks for it has to
// know.
void tellAddedEnding(const ZrString& typed, const ZrString& file);

// A link under a name that the user hasn't given may lead to any file: it makes room for what is written.
void removeOfferedLink(const ZrString& path);

// For what a command writes unasked: "plan (2).pdf" where the drawing shows the scan plan.pdf, which would be
// lost, or where the name is taken otherwise.
using TakenNames = std::function<bool(const ZrString& path)>;
ZrString offeredPath(const ZrString& wanted, const TakenNames& alsoTaken = {});

// "!plan" and "(strcat folder "plan")" become their values. False: that is no name, and the user hears it.
bool evaluateName(ZrString& typed);

// As ValidateFilename, for a file of the kind that is described.
int ProperFilename(const wchar_t* name, const wchar_t* description, const wchar_t* extensions, int flags,
                   int quiet); // 0 valid, -1 invalid
