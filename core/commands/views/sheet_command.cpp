// MVIEW: viewports on the sheet of a layout.
#include <memory>
#include <optional>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "hostui/command_dialogs.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "properties/property_values.h"
#include "viewports/layout_viewports.h"
#include "viewports/message_names.h"
#include "viewports/space_switch.h"
#include "viewports/tiles.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "views/inserted_views.h"
#include "views/kept_tiles.h"
#include "views/sheet_command.h"
#include "views/sheet_outlines.h"
#include "views/viewport_edits.h"

namespace
{
enum Option {
    On = 1,
    Off,
    Hideplot,
    Fit,
    Two,
    Three,
    Four,
    Restore,
    Object,
    Polygonal,
    Lock,
    Shadeplot,
    Layers,
    New,
    Named
};

// None: the user made no choice.
std::optional<TileArea> askOtherCorner()
{
    for (const ZrGePoint3d corner = lastInputPoint();; setLastInputPoint(corner)) {
        CZrGetUserInput input(InputControl::FromLastPoint, nullptr);
        PickedWindow window;
        if (input.GetWindow(window) != UDStatus::Value)
            return {};
        if (window.from.x != window.to.x && window.from.y != window.to.y)
            return TileArea{window.from.x, window.from.y, window.to.x, window.to.y};
        zrutPrintf(L"\n%s\n", rcCoreMsg(Message::ViewportIsFlat));
    }
}

std::optional<TileArea> askArea()
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(Message::AskSheetArea));
    ZrGePoint3d corner;
    const int status = input.GetPoint(corner.data());
    if (status == UDStatus::Null)
        return usableSheet();
    return status == UDStatus::Value ? askOtherCorner() : std::nullopt;
}

void makeSeveral(int pieces)
{
    const std::wstring_view arrangement = mviews::askArrangement(pieces);
    const auto area = arrangement.empty() ? std::nullopt : askArea();
    if (!area)
        return;
    for (const wchar_t piece : arrangement)
        newSheetViewport(mviews::pieceOf(*area, piece));
}

// The tiles of a saved configuration, each with its view.
void restoreTiles()
{
    ZrString name;
    if (!askKeptTiles(Message::AskTilesForSheet, name, activeTiles))
        return;
    const std::optional<TileArea> area = askArea();
    for (const ZrDbObjectId id : area ? getVpRecsByName(name) : std::vector<ZrDbObjectId>())
        if (const ZrDbObjectPointer<ZrDbViewportTableRecord> tile(id); tile) {
            const ZrGePoint2d from = tile->lowerLeftCorner(), to = tile->upperRightCorner();
            newSheetViewport({area->x0 + from.x * area->width(), area->y0 + from.y * area->height(),
                              area->x0 + to.x * area->width(), area->y0 + to.y * area->height()},
                             id);
        }
}

void changeSelected(const ViewportChange& wanted)
{
    if (wanted)
        change(selectViewports(), wanted);
}

void resetLayers()
{
    if (yorn(rcCoreMsg(Message::AskResetLayers), 0) && !cancel())
        resetLayersIn(selectViewports());
}

void run(int option)
{
    switch (option) {
    case On: return switchViewports(selectViewports(), true);
    case Off: return switchViewports(selectViewports(), false);
    case Hideplot: return changeSelected(askHiddenLines());
    case Shadeplot: return changeSelected(askShadePlot());
    case Layers: return resetLayers();
    case Restore: return restoreTiles();
    case New: return insertPartOfModel();
    case Named: return insertNamedView();
    case UDStatus::Null:
    case Fit: newSheetViewport(usableSheet()); return;
    case Two: return makeSeveral(2);
    case Three: return makeSeveral(3);
    case Four: return makeSeveral(4);
    case Object: return makeViewportFromObject();
    case Polygonal: return makePolygonalViewport();
    case Lock: return changeSelected(askLock());
    case UDStatus::Value:
        if (const auto area = askOtherCorner())
            newSheetViewport(*area);
        return;
    default: return;
    }
}
} // namespace

void mviewCmd()
{
    if (isTileModeOn())
        return tilesCmd();
    if (sheetIsOutOfReach())
        return;
    const SheetScope sheet;
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::SheetKeywords));
    input.prompt(rcCoreMsg(Message::AskSheetCorner));
    ZrGePoint3d corner;
    run(input.GetPoint(corner.data()));
}

void ccVPORTS()
{
    if (!isTileModeOn() || !chooseTilesInDialog())
        mviewCmd();
}

// For menus, which open the dialog at one of its tabs.
void ccpVPORTS()
{
    const std::optional<int> tab = askDialogTab();
    if (tab && (!isTileModeOn() || !chooseTilesInDialog(*tab)))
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
