/*
 * Builds the table of built-in commands and hands it out as a read-only span. The rows come from
 * command_rows.inc, which is read twice with different macros: first to declare the routines that
 * rows name, then to fill the array. Between the two stand small routines for commands that need
 * more than one call or have to choose between a dialog and the command line.
 */
#include "commandtable/core_table.h"

#include "application/current_drawing.h"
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
#include "clipboard/screenshots.h"
#include "commandline/text_window.h"
#include "commandline/ZrApCommandLineHistoryImp.h"
#include "commandloop/help.h"
#include "commandloop/listings.h"
#include "commandloop/message_names.h"
#include "commandtable/core_commands.h"
#include "commandtable/private/document_commands.h"
#include "database/classic_print.h"
#include "database/classic_text.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrApDocManager.h"
#include "draftingaids/drafting_modes.h"
#include "draftingaids/private/isometric_drafting.h"
#include "drawing/figures.h"
#include "drawing/line.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "files/audit.h"
#include "files/compile_shapes.h"
#include "files/exchange_files.h"
#include "files/import_export.h"
#include "files/partial_filters.h"
#include "files/save_drawing.h"
#include "gizmos/ZrTmTool.h"
#include "grips/gizmo_edit.h"
#include "grips/grip_edit.h"
#include "hostui/command_dialogs.h"
#include "layouts/layout_command.h"
#include "layouts/plot_command.h"
#include "layouts/psout.h"
#include "measuring/listing_commands.h"
#include "measuring/measure.h"
#include "oldsolids/old_solids.h"
#include "polylines/mlines.h"
#include "polylines/polyline_edit.h"
#include "polylines/polyline_forms.h"
#include "properties/change_properties.h"
#include "properties/layer_command.h"
#include "properties/linetypes.h"
#include "properties/purging.h"
#include "properties/renaming.h"
#include "properties/taken_styles.h"
#include "properties/text_styles.h"
#include "properties/viewport_layers.h"
#include "references/attach_picture.h"
#include "references/bind_symbols.h"
#include "references/missing_files.h"
#include "references/reference_command.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/redraw.h"
#include "regeneration/regenerate.h"
#include "registry/application_entry.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "reporting/product_updates.h"
#include "selection/erase.h"
#include "settings/application_defaults.h"
#include "settings/product_texts.h"
#include "sketching/sketch.h"
#include "solidediting/solid_commands.h"
#include "solids/solid_commands.h"
#include "splines/splines.h"
#include "surfaces/surface_commands.h"
#include "tablet/tablet_command.h"
#include "text/text_command.h"
#include "throat/Command.h"
#include "throat/command_processors.h"
#include "throat/CommandProcessor.h"
#include "throat/exported_lookup.h"
#include "throat/script_stack.h"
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
#include "window/tile_mode.h"

// In this first reading plain rows vanish and only entries leave a declaration. It has to happen
// outside the unnamed namespace: declared inside it, the routines would be local to this
// translation unit and no longer the ones defined elsewhere.
#define ZR_COMMAND(name, flags, ...)
#define ZR_ENTRY(name, flags, routine) void routine();
#include "commandtable/command_rows.inc"
#undef ZR_COMMAND
#undef ZR_ENTRY

namespace
{

using namespace CommandFlag;

// Names of older programs and of modules that this one comes without; the README lists them.
void notHere()
{
    Command::dodo_command(L"");
}

// REPEAT and ENDREP of old scripts.
void goneCommand()
{
    say(Message::CommandIsGone);
}

// Fonts may have been put beside the drawing since, and scans been cropped.
void regenCommand()
{
    // Has to come before the regeneration, which would otherwise draw with the maps that are still
    // loaded.
    unloadMaps();
    regenerate(What::Viewport);
    tellOfOtherContents();
}

void regenallCommand()
{
    // The same order as in regenCommand(), but for everything instead of one viewport.
    unloadMaps();
    regenerate(What::All);
    tellOfOtherContents();
}

// The picture is drawn anew, or goes: circles around gaps in outlines don't belong to the drawing.
template <void (*routine)()> void withoutDeadEnds()
{
    // The circles go before the routine runs, so that it already draws without them. As the
    // routine is a template argument, each use is a plain function without parameters. A current
    // document is required.
    GetDocGlobals()->part<DeadEnds>().erase();
    routine();
}

// The next name that is typed repeats until somebody cancels.
void waitForMultiple()
{
    // Only leaves a mark in the state of the document and prompts. The name itself is read after
    // this routine has returned.
    documentCommands()->multiple = MultipleCommand::WaitsForName;
    say(Message::AskMultiple);
}

void keepLogFile(bool on)
{
    // The mode is kept in the defaults of the application, not in a drawing.
    ZrApAppImp::theApp()->getDefaults()->SetLogFileMode(on);
}

void showVersion()
{
    runInDialogOr<ZrApHostDialogAboutBox>([] {
        const ZrProductInfo update = getProductInfo();
        // The name and build of an update may be empty. The format then leaves blanks behind the
        // version, which trim() takes away.
        aprintf(L"\n%s\n", ZrString::format(L"%s %s %s %s", thisProduct(), getSysVarString(L"ZORVVER"),
                                            update.name, update.build)
                               .trim());
    });
}

void showSubscription()
{
    ZrApHostDialogAccessSubCtr::instance()->showDialog(nullptr);
}

void showGroups()
{
    // When the host has no dialog for groups, the command line form takes over and does the whole
    // work.
    if (!ZrApHostDialogGroup::instance()->isAvailable())
        return cchGROUP();
    ZrApHostDialogGroup::instance()->showDialog(nullptr);
}

// The second reading. ZR_ENTRY now means the same as ZR_COMMAND, so both kinds become rows, in the
// order of the included list. The array stands behind the routines above because rows can name
// only what is declared already, and the flags need no prefix thanks to the using directive.
const CoreCommand rows[] = {
#define ZR_COMMAND(name, flags, ...) {name, flags, __VA_ARGS__},
#define ZR_ENTRY ZR_COMMAND
#include "commandtable/command_rows.inc"
#undef ZR_ENTRY
#undef ZR_COMMAND
};

} // namespace

// The span points into a constant array that lives as long as the program, so callers may keep it
// without copying the rows.
std::span<const CoreCommand> coreCommands()
{
    return rows;
}
