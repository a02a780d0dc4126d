// VPORTS with the host's dialog: tiles of model space, and viewports on the sheet of a layout.
#include <algorithm>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/Silence.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "database/ZrDbVisualStyle.h"
#include "hostui/command_dialogs.h"
#include "hostui/file_requests.h"
#include "input/symbol_request.h"
#include "properties/property_values.h"
#include "properties/renaming.h"
#include "questions/questions.h"
#include "variables/system_variables.h"
#include "viewports/generation_list.h"
#include "viewports/graphics_view.h"
#include "viewports/layout_viewports.h"
#include "viewports/message_names.h"
#include "viewports/space_switch.h"
#include "viewports/tiles.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_names.h"
#include "viewports/visual_styles.h"
#include "viewports/ZrViewport.h"
#include "views/kept_tiles.h"
#include "views/sheet_command.h"
#include "views/view_directions.h"
#include "views/viewport_edits.h"
#include "window/viewport_services.h"

namespace
{
// For each piece, where one stands: the largest one, or the one at the upper right, shows the whole body.
// The others show it from above, from the front and from the right, from the top of the sheet down.
void findViewsFromTheirSides(std::vector<VportObj>& tiles)
{
    // Places in the list from offeredViews, where 0 leaves the view as it is: 1 is the top, 3 the
    // front, 6 the right, and 8 the south-east.
    constexpr int isometric = 8, sides[] = {1, 3, 6}; // of `viewNames`
    constexpr double tolerance = 1e-6;
    const auto isBefore = [](double a, double b) { return a < b - tolerance; };
    std::vector<VportObj*> order;
    for (VportObj& each : tiles) {
        each.viewFromItsSide = isometric;
        order.push_back(&each);
    }
    // Upper edges go from the top down, and tiles level with each other from left to right.
    // Pointers are sorted, not the tiles, because callers match tiles by their index.
    std::ranges::stable_sort(order, [&](const VportObj* a, const VportObj* b) {
        return isBefore(b->area.y1, a->area.y1) ||
               (!isBefore(a->area.y1, b->area.y1) && isBefore(a->area.x0, b->area.x0));
    });
    // Among tiles of equal size the greatest sum of left and lower edge wins. Of four quarters
    // that is the upper right one with 0.5 + 0.5; the upper left then gets the top, the lower left
    // the front and the lower right the right side.
    const auto whole = std::ranges::max_element(order, [&](const VportObj* a, const VportObj* b) {
        const TileArea &one = a->area, &other = b->area;
        const double size = one.width() * one.height(), otherSize = other.width() * other.height();
        return isBefore(size, otherSize) ||
               (!isBefore(otherSize, size) && one.x0 + one.y0 < other.x0 + other.y0);
    });
    // Three sides are handed out at most; with more than four tiles the rest keep the isometric
    // view. Without tiles the loop doesn't run, so the end iterator in `whole` isn't read.
    const int* side = std::begin(sides);
    for (VportObj* const each : order)
        if (each != *whole && side != std::end(sides))
            each->viewFromItsSide = *side++;
}

constexpr TileArea whole{0, 0, 1, 1};

std::vector<VportCfgObj> offeredTiles()
{
    // Each character of `pieces` stands for one tile. Kept sets leave `pieces` empty, and so does
    // the single tile; arrangeTiles tells these two apart by whether records of that name exist.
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
            offered.tiles.push_back({mviews::pieceOf(whole, piece)});
        // No piece describes the single tile, so it is added by hand.
        if (row.pieces.empty())
            offered.tiles.push_back({whole});
    }
    for (const ZrString& name : namedTileSets()) {
        all.emplace_back().name = name;
        // The tiles follow the order of the records, which placeOnSheet relies on when it pairs
        // them with the same list again.
        for (const ZrDbObjectId id : getVpRecsByName(name))
            if (const ZrDbObjectPointer<ZrDbViewportTableRecord> tile(id); tile) {
                const ZrGePoint2d from = tile->lowerLeftCorner(), to = tile->upperRightCorner();
                all.back().tiles.push_back({{from.x, from.y, to.x, to.y}});
            }
    }
    for (VportCfgObj& each : all)
        findViewsFromTheirSides(each.tiles);
    return all;
}

// --- What each of them shows

constexpr unsigned presets[] = {Message::ViewFromTop,       Message::ViewFromBottom,
                                Message::ViewFromFront,     Message::ViewFromBack,
                                Message::ViewFromLeft,      Message::ViewFromRight,
                                Message::ViewFromSouthWest, Message::ViewFromSouthEast,
                                Message::ViewFromNorthEast, Message::ViewFromNorthWest};
// The table above has to keep the order of the preset numbers, since a chosen place goes to
// directionOfPreset less 1.
constexpr int presetCount = std::size(presets);

std::vector<ZrString> offeredViews()
{
    // Places have a meaning for `show`: 0 changes nothing, 1 to 10 are the presets, and from 11 on
    // come the drawing's own views. Anything inserted in between shifts them.
    std::vector<ZrString> names{rcCoreMsg(Message::AsItIs)};
    for (const unsigned each : presets)
        names.emplace_back(rcCoreMsg(each));
    std::ranges::copy(getCustomViews(false), std::back_inserter(names));
    return names;
}

std::vector<ZrString> offeredStyles()
{
    // Place 0 again changes nothing, so styles count from 1.
    std::vector<ZrString> names{rcCoreMsg(Message::AsItIs)};
    std::ranges::copy(visualStyleNames(*curDwg), std::back_inserter(names));
    return names;
}

bool isFromASide(const VportObj& tile)
{
    return tile.view > 0 && tile.view <= presetCount;
}

// In the current viewport.
void show(const VportObj& tile, const ZrApViewportsDialogParams& question)
{
    // The places were chosen in the lists that the question carries, so names are read from there
    // and not gathered anew.
    const auto nameIn = [](const std::vector<ZrString>& names, int place) {
        return names[static_cast<std::size_t>(place)];
    };
    // Presets are shown without gliding. A place beyond them is a named view, found in the drawing
    // by its name.
    if (isFromASide(tile)) {
        lookFrom(directionOfPreset(tile.view - 1), nullptr, ViewChange::Pace::AtOnce);
    } else if (tile.view) {
        ZrDbObjectId view;
        SymUtil::getSymbolId(SymUtil::kView, nameIn(question.viewNames(), tile.view), view, curDwg);
        zredRestoreCurrentView(view);
    }
    if (tile.style)
        showVisualStyle(visualStyleNamed(curDwg, nameIn(question.styleNames(), tile.style)));
}

bool isSame(const TileArea& a, const TileArea& b)
{
    constexpr double tolerance = 1e-6;
    return std::max({std::abs(a.x0 - b.x0), std::abs(a.y0 - b.y0), std::abs(a.x1 - b.x1),
                     std::abs(a.y1 - b.y1)}) < tolerance;
}

// Tiles that have taken that place.
void showInTiles(const std::vector<VportObj>& tiles, const TileArea& place,
                 const ZrApViewportsDialogParams& question)
{
    // Showing a view needs its tile to be current, so the one that was current before is
    // remembered and gets its place back at the end.
    ZrViewport* const current = GetCurVP();
    const Silence silence; // each view is regenerated
    for (const VportObj& tile : tiles) {
        // Tile edges are fractions of the configuration and are scaled into the place: within 0.5
        // to 1, an edge at 0.5 lands at 0.75.
        const TileArea area{place.x0 + tile.area.x0 * place.width(), place.y0 + tile.area.y0 * place.height(),
                            place.x0 + tile.area.x1 * place.width(),
                            place.y0 + tile.area.y1 * place.height()};
        const std::vector<ZrViewport*> all = allViewports();
        // Splitting and restoring report only a refusal, not the tiles they made, so each is
        // recognised by its area. One that isn't found is passed over.
        const auto shown =
            std::ranges::find_if(all, [&](ZrViewport* each) { return isSame(mviews::areaOf(*each), area); });
        if ((tile.view || tile.style) && shown != all.end() && topwind(*shown))
            show(tile, question);
    }
    topwind(current);
}

void arrangeTiles(const ZrApViewportsDialogParams& question, const VportCfgObj& chosen)
{
    // The single tile and kept sets fill the whole display even if the user asked for the current
    // viewport only; just the sets with pieces can split one tile.
    const bool isWhole = question.applyConfigurationToDisplay() || chosen.pieces.empty();
    // Read before the split, which changes the area of the current viewport.
    const TileArea place = isWhole ? whole : mviews::areaOf(*GetCurVP());
    mviews::Refusal refusal = mviews::Refusal::None;
    if (chosen.pieces.empty() && getVpRecsByName(chosen.name).empty())
        mviews::single();
    else
        refusal =
            chosen.pieces.empty() ? mviews::restore(chosen.name) : mviews::split(chosen.pieces, isWhole);
    if (refusal != mviews::Refusal::None)
        sayLine(messageOf(refusal));
    else
        showInTiles(chosen.tiles, place, question);
    const ZrString name = question.newConfigurationName();
    // An empty name means that the arrangement isn't to be kept. Otherwise a set of the same name
    // is replaced only after a yes, or unasked with EXPERT at 4 or above.
    if (name.empty())
        return;
    constexpr int asksNoLonger = 4;
    if (!mayBeNewName(name))
        sayLine(Message::TileSetNameIsInvalid);
    else if (getVpRecsByName(name).empty() || getSysVarInt(L"EXPERT") >= asksNoLonger ||
             askYesNo(Message::ReplaceTileSet, false).is(L"Yes"))
        saveWindsToVpTab(name);
}

// Edges lie in line with each other where all have the same scale, if possible one that the drawing has a
// name for.
void giveOneScale(const std::vector<ZrDbObjectId>& viewports)
{
    // The smallest scale is taken, since a larger one would show less of the model in the viewport
    // that has it.
    double ratio = 0;
    for (const ZrDbObjectId id : viewports)
        if (const ZrDbObjectPointer<ZrDbViewport> viewport(id); viewport)
            ratio = ratio > 0 ? std::min(ratio, viewport->customScale()) : viewport->customScale();
    // The largest listed scale that doesn't exceed the ratio: for 0.03, with 0.02 and 0.05 in the
    // list, it is 0.02.
    double named = 0;
    for (const SheetScale& each : scalesOfDrawing())
        if (each.ratio <= ratio)
            named = std::max(named, each.ratio);
    for (const ZrDbObjectId id : viewports)
        if (const ZrDbObjectPointer<ZrDbViewport> viewport(id, ZrDb::kForWrite); viewport)
            viewport->setCustomScale(named > ratio / 4 ? named : ratio);
    followViewportEntities();
}

void showOnSheet(const std::vector<VportObj>& tiles, const std::vector<ZrDbObjectId>& viewports,
                 const ZrApViewportsDialogParams& question)
{
    followViewportEntities();
    // Views are set in the current viewport, which needs model space to be active. If it can't be
    // entered, the new viewports stay as they were made.
    if (zredMspace() != Zorv::eOk)
        return;
    std::vector<ZrDbObjectId> fromSides;
    // Both lists have one entry for each tile in the same order, so one index serves both.
    for (std::size_t i = 0; i < viewports.size(); ++i) {
        if (ZrViewport* const shown = findvport(viewports[i]); shown && topwind(shown))
            show(tiles[i], question);
        if (isFromASide(tiles[i]))
            fromSides.push_back(viewports[i]);
    }
    // The common scale comes last, because lookFrom has fitted each viewport separately and would
    // undo it.
    enterSheetOfLayout();
    giveOneScale(fromSides);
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
    // A gap of more than a quarter of the shorter side is cut down to that, and a negative one
    // becomes 0.
    const double gap = std::clamp(question.spacing(), 0., std::min(area->width(), area->height()) / 4);
    // For a kept set these records go along with the new viewports; for other sets a null id does.
    const std::vector<ZrDbObjectId> kept =
        chosen.pieces.empty() ? getVpRecsByName(chosen.name) : std::vector<ZrDbObjectId>();
    std::vector<ZrDbObjectId> made;
    for (std::size_t i = 0; i < chosen.tiles.size(); ++i) {
        const TileArea& tile = chosen.tiles[i].area;
        // The area is widened by one gap, and each tile gives one up at its right and upper edge,
        // so gaps lie only between tiles. With a width of 100 and a gap of 10, two halves run from
        // 0 to 45 and from 55 to 100.
        const double width = area->width() + gap, height = area->height() + gap;
        made.push_back(newSheetViewport({area->x0 + tile.x0 * width, area->y0 + tile.y0 * height,
                                         area->x0 + tile.x1 * width - gap, area->y0 + tile.y1 * height - gap},
                                        i < kept.size() ? kept[i] : ZrDbObjectId()));
    }
    // Model space is entered only if some tile asks for a view or a style.
    if (std::ranges::any_of(chosen.tiles, [](const VportObj& each) { return each.view || each.style; }))
        showOnSheet(chosen.tiles, made, question);
}

void changeKept(std::vector<VportCfgObj>& all)
{
    for (VportCfgObj& each : all)
        if (each.isDeleted) {
            deleteTiles(each.name);
        } else if (!each.newName.empty()) {
            const FailureText why = renameSymbol(SymUtil::kViewport, each.name, each.newName);
            if (why == FailureText())
                each.name = each.newName;
            else
                sayLine(why, each.newName);
        }
}
} // namespace

bool chooseViewportsInDialog(int tab)
{
    const bool isForSheet = !isTileModeOn();
    std::vector<VportCfgObj> all = offeredTiles();
    ZrApViewportsDialogParams::Configurations offered;
    // These are pointers into `all`, which mustn't grow or be moved while the question is in use.
    for (VportCfgObj& each : all)
        offered.push_back(&each);
    ZrApViewportsDialogParams question;
    question.setTabNumber(tab);
    question.setViewportConfigurations(&offered);
    question.setApplyConfigurationToDisplay(true);
    question.setIsForSheet(isForSheet);
    question.setViewNames(offeredViews());
    question.setStyleNames(offeredStyles());
    // False means that no dialog was shown; one that the user cancels gives true and changes
    // nothing.
    if (!mayShowFileDialog(0) || ZrApHostDialogViewports::instance()->showDialog(&question) != 0)
        return false;
    if (question.returnCode() != ZrApHostDialogParams::kAccepted)
        return true;
    // This precedes the arrangement, which looks kept sets up by name.
    changeKept(all);
    const VportCfgObj* const chosen = question.selectedViewportConfig();
    if (chosen && !chosen->isDeleted)
        isForSheet ? placeOnSheet(question, *chosen) : arrangeTiles(question, *chosen);
    return true;
}
