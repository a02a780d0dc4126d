// VPORTS with the host's dialog: tiles of model space, and viewports on the sheet of a layout.
#include <algorithm>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/Silence.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "hostui/command_dialogs.h"
#include "hostui/file_requests.h"
#include "input/symbol_request.h"
#include "properties/property_values.h"
#include "viewports/layout_viewports.h"
#include "viewports/message_names.h"
#include "viewports/space_switch.h"
#include "viewports/tiles.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"
#include "views/kept_tiles.h"
#include "views/sheet_command.h"
#include "views/view_directions.h"
#include "views/viewport_edits.h"
#include "window/viewport_services.h"

namespace
{
std::vector<VportCfgObj> offeredTiles()
{
    constexpr TileArea whole{0, 0, 1, 1};
    constexpr struct {
        unsigned name;
        std::wstring_view pieces;
    } rows[] = {{Message::TilesOne, L""},
                {Message::TilesSideBySide, mviews::sideBySide},
                {Message::TilesStacked, mviews::stacked},
                {Message::TilesLargeRight, mviews::largeRight},
                {Message::TilesLargeLeft, mviews::largeLeft},
                {Message::TilesLargeAbove, mviews::largeAbove},
                {Message::TilesLargeBelow, mviews::largeBelow},
                {Message::TilesColumns, mviews::inColumns},
                {Message::TilesRows, mviews::inRows},
                {Message::TilesQuarters, mviews::quarters},
                {Message::TilesStackLeft, mviews::stackOnLeft},
                {Message::TilesStackRight, mviews::stackOnRight}};
    std::vector<VportCfgObj> all;
    for (const auto& row : rows) {
        VportCfgObj& offered = all.emplace_back();
        offered.name = rcCoreMsg(row.name);
        offered.pieces = row.pieces;
        for (const wchar_t piece : row.pieces)
            offered.tiles.push_back(mviews::pieceOf(whole, piece));
        if (row.pieces.empty())
            offered.tiles.push_back(whole);
    }
    const ZrDbObjectPointer<ZrDbViewportTable> table(curDwg->tableId(SymbolKind::Viewport));
    for (int i = 0; table && i < table->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbViewportTableRecord> record(table->idAt(i));
        if (!record || record->getName().equalsNoCase(activeTiles))
            continue;
        if (all.back().name != record->getName())
            all.emplace_back().name = record->getName();
        const ZrGePoint2d from = record->lowerLeftCorner(), to = record->upperRightCorner();
        all.back().tiles.push_back({from.x, from.y, to.x, to.y});
    }
    return all;
}

const ZrGeVector3d isometric{1, -1, 1};

// For each piece, where one stands: the largest one, or the one at the upper right, shows the whole body.
// The others show it from above, from the front and from the right, from the top of the sheet down.
std::vector<ZrGeVector3d> standardDirections(const std::vector<TileArea>& pieces)
{
    constexpr ZrGeVector3d sides[] = {{0, 0, 1}, {0, -1, 0}, {1, 0, 0}};
    constexpr double tolerance = 1e-6;
    const auto isBefore = [](double a, double b) { return a < b - tolerance; };
    std::vector<std::size_t> order(pieces.size());
    for (std::size_t i = 0; i < order.size(); ++i)
        order[i] = i;
    std::ranges::stable_sort(order, [&](std::size_t a, std::size_t b) {
        return isBefore(pieces[b].y1, pieces[a].y1) ||
               (!isBefore(pieces[a].y1, pieces[b].y1) && isBefore(pieces[a].x0, pieces[b].x0));
    });
    const auto whole = std::ranges::max_element(order, [&](std::size_t a, std::size_t b) {
        const TileArea &one = pieces[a], &other = pieces[b];
        const double size = one.width() * one.height(), otherSize = other.width() * other.height();
        return isBefore(size, otherSize) ||
               (!isBefore(otherSize, size) && one.x0 + one.y0 < other.x0 + other.y0);
    });
    std::vector<ZrGeVector3d> directions(pieces.size(), isometric);
    const ZrGeVector3d* side = std::begin(sides);
    for (const std::size_t each : order)
        if (each != *whole && side != std::end(sides))
            directions[each] = *side++;
    return directions;
}

// The tiles that have taken the place of one.
void giveStandardViews(const TileArea& split)
{
    constexpr double tolerance = 1e-6;
    ZrViewport* const current = GetCurVP();
    std::vector<ZrViewport*> tiles;
    std::vector<TileArea> areas;
    for (ZrViewport* each = windlist; each; each = each->next())
        if (const TileArea area = mviews::areaOf(*each);
            area.x0 > split.x0 - tolerance && area.y0 > split.y0 - tolerance &&
            area.x1 < split.x1 + tolerance && area.y1 < split.y1 + tolerance) {
            tiles.push_back(each);
            areas.push_back(area);
        }
    const std::vector<ZrGeVector3d> directions = standardDirections(areas);
    const Silence silence; // each view is regenerated
    for (std::size_t i = 0; i < tiles.size(); ++i) {
        topwind(tiles[i]);
        lookFrom(directions[i], nullptr, ViewChange::Pace::AtOnce);
    }
    topwind(current);
}

void arrangeTiles(const ZrApViewportsDialogParams& question, const VportCfgObj& chosen)
{
    const bool isWhole = question.applyConfigurationToDisplay();
    const TileArea place = isWhole ? TileArea{0, 0, 1, 1} : mviews::areaOf(*GetCurVP());
    mviews::Refusal refusal = mviews::Refusal::None;
    if (chosen.pieces.empty() && getVpRecsByName(chosen.name).empty())
        mviews::single();
    else
        refusal =
            chosen.pieces.empty() ? mviews::restore(chosen.name) : mviews::split(chosen.pieces, isWhole);
    if (refusal != mviews::Refusal::None)
        sayLine(messageOf(refusal));
    else if (question.hasStandardViews())
        giveStandardViews(place);
    if (const ZrString name = question.newConfigurationName(); mayBeNewName(name))
        saveWindsToVpTab(name);
    else if (!name.empty())
        sayLine(Message::TileSetNameIsInvalid);
}

// All at the same scale, if possible one that the drawing has a name for.
void giveStandardViews(const std::vector<ZrDbObjectId>& viewports, const std::vector<TileArea>& areas)
{
    const std::vector<ZrGeVector3d> directions = standardDirections(areas);
    followViewportEntities();
    if (zredMspace() != Zorv::eOk)
        return;
    for (std::size_t i = 0; i < viewports.size(); ++i)
        if (ZrViewport* const shown = findvport(viewports[i]); shown && topwind(shown))
            lookFrom(directions[i], nullptr, ViewChange::Pace::AtOnce);
    enterSheetOfLayout();
    double ratio = 0;
    for (const ZrDbObjectId id : viewports)
        if (const ZrDbObjectPointer<ZrDbViewport> viewport(id); viewport)
            ratio = ratio > 0 ? std::min(ratio, viewport->customScale()) : viewport->customScale();
    double named = 0;
    for (const SheetScale& each : scalesOfDrawing())
        if (each.ratio <= ratio)
            named = std::max(named, each.ratio);
    for (const ZrDbObjectId id : viewports)
        if (const ZrDbObjectPointer<ZrDbViewport> viewport(id, ZrDb::kForWrite); viewport)
            viewport->setCustomScale(named > ratio / 4 ? named : ratio);
    followViewportEntities();
}

void placeOnSheet(const ZrApViewportsDialogParams& question, const VportCfgObj& chosen)
{
    if (sheetIsOutOfReach())
        return;
    const SheetScope sheet;
    const std::optional<TileArea> area = askSheetArea();
    if (!area)
        return;
    const Silence silence; // each of them is regenerated
    const double gap = std::clamp(question.spacing(), 0., std::min(area->width(), area->height()) / 4);
    const std::vector<ZrDbObjectId> kept =
        chosen.pieces.empty() ? getVpRecsByName(chosen.name) : std::vector<ZrDbObjectId>();
    std::vector<ZrDbObjectId> made;
    std::vector<TileArea> places;
    for (std::size_t i = 0; i < chosen.tiles.size(); ++i) {
        const TileArea& tile = chosen.tiles[i];
        const double width = area->width() + gap, height = area->height() + gap;
        places.push_back({area->x0 + tile.x0 * width, area->y0 + tile.y0 * height,
                          area->x0 + tile.x1 * width - gap, area->y0 + tile.y1 * height - gap});
        made.push_back(newSheetViewport(places.back(), i < kept.size() ? kept[i] : ZrDbObjectId()));
    }
    if (question.hasStandardViews())
        giveStandardViews(made, places);
}
} // namespace

bool chooseViewportsInDialog(int tab)
{
    const bool isForSheet = !isTileModeOn();
    std::vector<VportCfgObj> all = offeredTiles();
    ZrApViewportsDialogParams::Configurations offered;
    for (VportCfgObj& each : all)
        offered.push_back(&each);
    ZrApViewportsDialogParams question;
    question.setTabNumber(tab);
    question.setViewportConfigurations(&offered);
    question.setApplyConfigurationToDisplay(true);
    question.setIsForSheet(isForSheet);
    if (!mayShowFileDialog(0) || ZrApHostDialogViewports::instance()->showDialog(&question) != 0)
        return false;
    if (question.returnCode() != ZrApHostDialogParams::kAccepted)
        return true;
    for (const VportCfgObj& each : all)
        if (each.isDeleted)
            deleteTiles(each.name);
    const VportCfgObj* const chosen = question.selectedViewportConfig();
    if (chosen && !chosen->isDeleted)
        isForSheet ? placeOnSheet(question, *chosen) : arrangeTiles(question, *chosen);
    return true;
}
