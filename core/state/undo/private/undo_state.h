// What the sources of the undo controller share.
#pragma once

#include "documents/ZrApDocImpDocument.h"
#include "notices/ZrUndoRedoReactorManagerImp.h"
#include "undo/ZrDocUndoController.h"

// Kinds of records that this folder adds to the drawing's.
namespace UndoRecord
{
inline constexpr unsigned short Symbol = 0x0001;
inline constexpr unsigned short Mode = 0x0002;
inline constexpr unsigned short WindowConfiguration = 0x8000;
inline constexpr unsigned short View = 0x8001;
inline constexpr unsigned short EntityRegeneration = 0x8003;
inline constexpr unsigned short SysvarMonitor = 0xA003;
inline constexpr unsigned short WindowOrder = 0xC002;
} // namespace UndoRecord

namespace ViewRecord
{
inline constexpr unsigned short HasView = 0x4;
}

// Where a mode record's value stands.
struct UndoLocation {
    enum Kind : unsigned char { None, Memory, Viewport };
    Kind kind = None;
    short block = 0; // number of the registration, or of the window
    int offset = 0;
};
UndoLocation findUndoLocation(ZrApDocument* document, const void* address, int size); // None: not registered
void* resolveUndoLocation(ZrApDocument* document, const UndoLocation& location, int size); // null: gone

// Where the name of the open step comes from. The outermost source names it.
enum class StepNaming { None, Macro, Menu, Program, Command };

struct ZrDocUndoController::State {
    explicit State(ZrApDocument* document) : document(static_cast<ZrApDocImpDocument*>(document)) {}

    ZrApDocImpDocument* document;
    int sequenceNumber = 0;
    bool writesControls = false;

    // The step that is open, or about to be.
    bool scanClosed = true;
    bool scanStarted = false; // its border is still to be written
    bool autoGroupPending = false;
    bool groupClosePending = false;
    StepNaming naming = StepNaming::None;
    ZrString name;
    ZrEdCommandReference command;
    std::function<bool(const wchar_t*)> commandFilter;

    // Gathered while an undo runs, for the refresh after it.
    bool regenerates = false;    // some objects look different
    bool regeneratesAll = false; // all viewports, from the start
    bool changesViews = false;   // to where their kept pictures don't reach
    bool establishesUcs = false;

    ZrUndoRedoReactorManagerImp listeners;
};

// A run of these is undone as one.
namespace StepTag
{
inline constexpr const wchar_t* Zoom = L".....z";
inline constexpr const wchar_t* Pan = L".....p";
inline constexpr const wchar_t* Layer = L".....l";
} // namespace StepTag
ZrString tagOf(const ZrEdCommand* command, const ZrString& name); // empty: none
ZrString wordOfGesture(const ZrString& name); // of the wheel and its like: the command that does the same
enum class StepRun { None, View, Layer, SpaceMouse };
StepRun takeTag(ZrString& name); // off the name
bool isGrouped(StepRun run);     // the user wants such runs as one step
// How many steps the next count steps really are, with runs counted whole.
int widenByRuns(AFILE* file, int count);
