/*
 * Runs built-in commands by their number. Command::docmdOld looks the code up in a table of
 * routines, does what the row wants done around it, and calls the row's function; codes of 0 and
 * below skip the table and go to eacq. The helpers before the table are small command bodies and
 * shortcuts that need an active throat or document. The end of the code counts the uses of the
 * commands for dragging in, with the counters in waitingDrops().
 */
#include "application/document_region.h"
#include "application/say.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "blocks/block_commands.h"
#include "blocks/block_preview.h"
#include "blocks/insertion.h"
#include "blocks/waiting_drops.h"
#include "boundaries/dead_ends.h"
#include "clipboard/drop_and_clipboard.h"
#include "commandline/script_stack.h"
#include "commandline/text_window.h"
#include "commandloop/CCmdThroat.h"
#include "commandloop/Command.h"
#include "commandloop/command_processors.h"
#include "commandloop/command_registry.h"
#include "commandloop/CommandProcessor.h"
#include "commandloop/exported_lookup.h"
#include "commandloop/help.h"
#include "commandloop/message_names.h"
#include "commandloop/tile_mode.h"
#include "commandtable/core_commands.h"
#include "commandtable/core_table.h"
#include "commandtable/private/document_commands.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocManager.h"
#include "draftingaids/drafting_modes.h"
#include "drawing/eacq.h"
#include "drawing/figures.h"
#include "files/audit.h"
#include "files/compile_shapes.h"
#include "files/exchange_files.h"
#include "files/import_export.h"
#include "files/partial_filters.h"
#include "files/save_drawing.h"
#include "layouts/plot_command.h"
#include "layouts/psout.h"
#include "measuring/listing_commands.h"
#include "measuring/measure.h"
#include "polylines/mlines.h"
#include "polylines/polyline_edit.h"
#include "properties/change_properties.h"
#include "properties/taken_styles.h"
#include "properties/text_styles.h"
#include "properties/viewport_layers.h"
#include "references/reference_command.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/redraw.h"
#include "regeneration/regenerate.h"
#include "scripting/application_entry.h"
#include "selection/erase.h"
#include "settings/application_defaults.h"
#include "sketching/sketch.h"
#include "solidediting/solid_commands.h"
#include "solids/solid_commands.h"
#include "splines/splines.h"
#include "surfaces/surface_commands.h"
#include "text/text_command.h"
#include "transform/edit_commands.h"
#include "transform/select.h"
#include "trimming/trim_commands.h"
#include "undoing/undo_commands.h"
#include "variables/system_variables.h"
#include "viewaids/ucs_icon.h"
#include "viewports/current_ucs.h"
#include "viewports/space_switch.h"
#include "views/sheet_command.h"
#include "views/zoom.h"

namespace
{

// What happens around a routine.
enum Around { ErasesDeadEnds = 1 };

// One row for a command code. The function may be null, which docmdOld handles apart, so whoever
// else calls it must test it first.
struct Routine {
    int code;
    const wchar_t* commands;
    int around;
    void (*run)();
};

// The next name that is typed repeats until somebody cancels.
void waitForMultiple()
{
    documentCommands()->multiple = MultipleCommand::WaitsForName;
    say(Message::AskMultiple);
}

CZrScriptControlStack& script()
{
    return *GetActiveCmdThroat()->scriptControl();
}

void keepLogFile(bool on)
{
    ZrApAppImp::theApp()->getDefaults()->SetLogFileMode(on);
}

// What is drawn already gets the new dashes at once.
void changeDashScale()
{
    // The value is read before and after the question, and only a difference regenerates. From 1
    // to 0.5 all is drawn anew; if the user enters 1 again or cancels, the costly regenall() is
    // spared.
    const double before = getSysVarReal(L"LTSCALE", 1);
    setvarc(L"LTSCALE", true);
    if (getSysVarReal(L"LTSCALE", 1) != before)
        regenall();
}

// The rows stand in the included file, and the macro turns each into an initializer. The last
// parameter is variadic so that a lambda with commas in it still arrives as one function. A new
// command needs only a row there, with a code that no other row has.
const Routine routines[] = {
#define ZR_ROUTINE(code, commands, around, ...) {code, commands, around, __VA_ARGS__},
#include "commandtable/dispatch_rows.inc"
#undef ZR_ROUTINE
};

const Routine* findRoutine(int code)
{
    // The first row with the code wins, so a second one with the same code would never run.
    const auto row = std::find_if(std::begin(routines), std::end(routines),
                                  [=](const Routine& routine) { return routine.code == code; });
    return row == std::end(routines) ? nullptr : row;
}

} // namespace

int Command::docmdOld(int code)
{
    constexpr int FirstDrawingKind = 11;
    if (code <= 0) {
        // Shifts the codes from 0 downwards to kinds of drawing: 0 becomes 11, -1 becomes 10 and
        // -10 becomes 1. This happens before the test for a current command, so these codes don't
        // need one.
        eacq(static_cast<short>(code + FirstDrawingKind));
        return RunResult::Normal;
    }
    const Routine* routine = findRoutine(code);
    // An unknown code does nothing and still counts as a normal end, so the caller can't tell it
    // from a command that ran.
    if (!routine || !GetCurrentCommand())
        return RunResult::Normal;
    // Must come before the call below, which would go through a null pointer. Such a row also
    // leaves the dead ends alone.
    if (!routine->run) {
        dodo_command(L"");
        return RunResult::Normal;
    }
    // Done before the routine, which thus starts with them gone. The value is compared as a whole
    // and not as a bit, so a sum with another value wouldn't match.
    if (routine->around == ErasesDeadEnds)
        GetDocGlobals()->part<DeadEnds>().erase();
    routine->run();
    return RunResult::Normal;
}

// ---- Commands that exist only while something is dragged in

namespace
{

constexpr unsigned DragInsertNames[] = {52628, 52891};

int& dragInsertUses(int kind)
{
    return kind == 0 ? waitingDrops().blocks : waitingDrops().references;
}

bool isDragInsert(int kind)
{
    return kind == 0 || kind == 1;
}

} // namespace

void unzap_drginsert(int kind)
{
    if (isDragInsert(kind) && dragInsertUses(kind)++ == 0)
        addCoreCommand(*findCoreCommand(DragInsertNames[kind]));
}

void zredUnZapDrginsert(int kind)
{
    unzap_drginsert(kind);
}

void zap_drginsert(int kind)
{
    // Goes on only when the last use ends: with a count of 2 the first call leaves 1 and returns,
    // the second leaves 0 and removes the command. A count of 0 stays as it is.
    if (!isDragInsert(kind) || dragInsertUses(kind) == 0 || --dragInsertUses(kind) > 0)
        return;
    if (ZrEdImpCommandStack* registry = commandRegistry())
        registry->removeCmd(CommandGroups::Main, findCoreCommand(DragInsertNames[kind])->name);
}
