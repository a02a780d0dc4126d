// MVIEW: viewports on the sheet of a layout.
#include <memory>
#include <optional>

#include "application/say.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "hostui/command_dialogs.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "requests/last_point.h"
#include "viewports/layout_viewports.h"
#include "viewports/message_names.h"
#include "viewports/space_switch.h"
#include "viewports/tiles.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "views/dialog_tab.h"
#include "views/inserted_views.h"
#include "views/kept_tiles.h"
#include "views/sheet_command.h"
#include "views/sheet_outlines.h"
#include "views/viewport_edits.h"

namespace
{
// None: the user made no choice.
std::optional<TileArea> askOtherCorner()
{
    // The step of the loop runs after a flat window and sets the last point back to the first
    // corner, since the next askWindow() starts from a corner already given.
    for (const LocalPoint corner = lastPoint();; setLastPoint(corner)) {
        ZrGePoint2d low, high;
        if (!askWindow(low, high, {.hasFirst = true}).isGiven())
            return {};
        if (low.x != high.x && low.y != high.y)
            return TileArea{low.x, low.y, high.x, high.y};
        sayLine(Message::ViewportIsFlat);
    }
}

} // namespace

std::optional<TileArea> askSheetArea()
{
    LocalPoint corner;
    const Answer answer = askPoint(Message::AskSheetArea, corner);
    // Enter and Fit both take the printed sheet. A point counts as the first corner, and
    // askOtherCorner() goes on from there.
    if (answer.isNothing() || answer.is(L"Fit"))
        return printedSheet();
    return answer.isGiven() ? askOtherCorner() : std::nullopt;
}

namespace
{
void makeSeveral(int pieces)
{
    const std::wstring_view arrangement = mviews::askArrangement(pieces);
    // An empty arrangement means the user cancelled, so the question for the area is skipped.
    const auto area = arrangement.empty() ? std::nullopt : askSheetArea();
    if (!area)
        return;
    // Each character of the arrangement stands for one piece of the area and gives one viewport.
    for (const wchar_t piece : arrangement)
        newSheetViewport(mviews::pieceOf(*area, piece));
}

// The tiles of a saved configuration, each with its view.
void restoreTiles()
{
    ZrString name;
    if (!askKeptTiles(Message::AskTilesForSheet, name, activeTiles))
        return;
    const std::optional<TileArea> area = askSheetArea();
    // Without an area the loop gets an empty list, and nothing is made.
    for (const ZrDbObjectId id : area ? getVpRecsByName(name) : std::vector<ZrDbObjectId>())
        if (const ZrDbObjectPointer<ZrDbViewportTableRecord> tile(id); tile) {
            const ZrGePoint2d from = tile->lowerLeftCorner(), to = tile->upperRightCorner();
            // The corners of a tile are shares of the whole. In an area from x 10 to 30, a tile
            // from 0.5 to 1 reaches from 20 to 30.
            newSheetViewport({area->x0 + from.x * area->width(), area->y0 + from.y * area->height(),
                              area->x0 + to.x * area->width(), area->y0 + to.y * area->height()},
                             id);
        }
}

void changeSelected(const ViewportChange& wanted)
{
    // The value was asked for before this call. If there is none, the user isn't asked to select
    // viewports in vain.
    if (wanted)
        change(selectViewports(), wanted);
}

void resetLayers()
{
    if (askYesNo(Message::AskResetLayers, false).is(L"Yes"))
        resetLayersIn(selectViewports());
}

// Each keyword leads to a function without arguments, so every row asks for what it still needs by
// itself. mviewCmd() finds the row by the answer and calls it.
constexpr std::pair<const wchar_t*, void (*)()> options[] = {
    {L"ON", [] { switchViewports(selectViewports(), true); }},
    {L"OFF", [] { switchViewports(selectViewports(), false); }},
    {L"Hideplot", [] { changeSelected(askHiddenLines()); }},
    {L"Fit", [] { newSheetViewport(printedSheet()); }},
    {L"2", [] { makeSeveral(2); }},
    {L"3", [] { makeSeveral(3); }},
    {L"4", [] { makeSeveral(4); }},
    {L"Restore", restoreTiles},
    {L"Object", makeViewportFromObject},
    {L"Polygonal", makePolygonalViewport},
    {L"Lock", [] { changeSelected(askLock()); }},
    {L"Shadeplot", [] { changeSelected(askShadePlot()); }},
    {L"LAyer", resetLayers},
    {L"NEw", insertPartOfModel},
    {L"NAmed", insertNamedView}};
} // namespace

void mviewCmd()
{
    if (isTileModeOn())
        return tilesCmd();
    if (sheetIsOutOfReach())
        return;
    const SheetScope sheet;
    LocalPoint corner;
    const Answer answer = askPoint(Message::AskSheetCorner, corner);
    // Keywords are looked up first. Enter then fills the printed sheet, and a point becomes the
    // first corner of a window. An answer that is none of these ends the command without a change.
    if (const auto* const option = answer.rowIn(options)) {
        option->second();
    } else if (answer.isNothing()) {
        newSheetViewport(printedSheet());
    } else if (answer.isGiven()) {
        if (const auto area = askOtherCorner())
            newSheetViewport(*area);
    }
}

void ccVPORTS()
{
    if (!chooseViewportsInDialog())
        mviewCmd();
}

// For menus, which open the dialog at one of its tabs.
void ccpVPORTS()
{
    const std::optional<int> tab = askDialogTab();
    // When the question for the tab gives no number, the command ends here. The typed questions
    // follow only if a tab was chosen but the dialog could not be shown.
    if (tab && !chooseViewportsInDialog(*tab))
        mviewCmd();
}

void ccVIEWPORTS()
{
    ccVPORTS();
}

void cchVPORTS()
{
    mviewCmd();
}
