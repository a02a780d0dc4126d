// Where a drawing is saved to: the user says it, or for automatic saves the program.
#pragma once

#include <filesystem>
#include <optional>
#include <vector>

#include "application/CZrUiPathname.h"
#include "files/save_formats.h"

class ZrDwgFileHandle;

// When a crash kept the work that is open. Who has saved the drawing later has other work in it. A part of
// the document's globals.
struct KeptWork {
    std::optional<std::filesystem::file_time_type> time;
    ZrString file;                // from which it was read
    std::vector<ZrString> copies; // that the user knows of: his next save settles them
};

namespace SaveCpp
{

struct SaveTarget {
    CZrUiPathname path;
    ZrApDocument::SaveFormat format = ZrApDocument::kDrawing; // to begin with
    bool sameFile = false;                                    // the drawing's own
    ZrString address;                                         // where the file is sent then; empty: nowhere
};

// False: the user gave up, or was told why it can't be there.
bool SolicitSavePath(SaveCmdType type, const wchar_t* defaultName, SaveTarget& target);

// The same file for each automatic save of a document.
bool GenerateAutosavePath(CZrUiPathname& path);

// Whoever replaces a file asks this first. Tells the user when another program or document has it, when it is
// only to be read, or when it is the current drawing's and others have changed it since. `own`: the handle of
// that drawing, if it may be replaced.
bool FileInUse(const wchar_t* path, const ZrDwgFileHandle* own = nullptr);
// The same where what is written refers to that file.
bool WouldShowItself(const ZrDbDatabase& drawing, const wchar_t* path);
// The same where a script's drawing is empty only because what should have filled it was refused.

} // namespace SaveCpp

ZrString zredGetAutoSaveFileExtension();
