// Saving the current drawing: by command, before closing, and every few minutes.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"

struct ZrDbSecurityParams;

enum SaveCmdType : int {
    kSave = 0, // asks for the name
    kSaveAs = 1,
    kAutoSave = 2,
    kQuickSave = 3 // asks only when the drawing has no name yet
};

// Who wants it saved.
namespace SaveCaller
{
inline constexpr int Command = 14;
inline constexpr int Quit = 15;
inline constexpr int Close = 16;
inline constexpr int Open = 27;
} // namespace SaveCaller

bool SaveDrawingCommands(SaveCmdType type, int caller); // true: written
bool saveOwnFile(int format);                           // whatever it was before, and nobody is asked
void saveAs(); // SAVEAS: a drawing that another program shows keeps its name
void plusSaveAs();

// Saves that programs ask for: nobody is asked anything. A drawing of the current document is saved as by
// SAVEAS, any other only written; an address gets a copy. Protection that is given holds from then on.
// eBadArgument: no drawing, path or version; else why it wasn't saved.
[[nodiscard]] Zorv::ErrorStatus saveHook(ZrDbDatabase* drawing, const wchar_t* path, int version,
                                         const ZrDbSecurityParams* security = nullptr);
