/*
 * Splits, rearranges and joins the tiles of model space, or reduces them to one. split, join and
 * single test everything before they touch a tile, while arrange trusts its caller to pass places
 * that fit together. All of them hand the work to changeTiles, which puts the records for undo
 * around it and regenerates once at the end. The helpers lean on the current viewport: addTile
 * copies it and freewind closes it, so the right tile has to be made current first.
 */
#include "viewports/tile_sets.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "database/ZrDbDatabase.h"
#include "display/ZrDisplay.h"
#include "regeneration/regenerate.h"
#include "undo/undo_records.h"
#include "viewports/tiles.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/viewport_records.h"
#include "viewports/viewport_ucs.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

using namespace mviews;

namespace
{
constexpr double tolerance = 1e-6;

using Area = TileArea; // in shares of the drawing area

// The tile goes on showing the same height about the same centre, however wide it is now. In perspective it
// shows what the same eye sees.
void place(ZrViewport& tile, const Area& area, bool isNew)
{
    const OverrideCurrentVp current(&tile);
    pview seen = tile.settings().view;
    // Measured before the corners change, as the distance depends on the proportions of the tile.
    const double eyeBefore = eyeDistance(seen, tile.settings().aspectRatio);
    tile.settings().lowerLeft = {area.x0, area.y0};
    tile.settings().upperRight = {area.x1, area.y1};
    tile.InitFromViewDescriptor(isNew, !isNew);
    // If the new proportions would put the eye twice as far away, the height is halved.
    if (seen.mode & ViewMode::Perspective)
        seen.height *= eyeBefore / eyeDistance(seen, tile.settings().aspectRatio);
    tile.SetupView(seen);
}

void addTile(const Area& area)
{
    ZrViewport* const added = appendTile();
    // appendTile leaves the copy with the number of the tile it came from, so that is cleared
    // before a new one is taken.
    added->setWindowNumber(0);
    added->setWindowNumber(static_cast<short>(nextwid()));
    // Without a record id the tile can't claim the record of its source when the tiles are saved
    // next.
    added->setVpRecId({});
    place(*added, area, true);
    auto& listeners = ZrViewportReactorMgr::instance();
    listeners.notify(&ZrViewportReactor::zrZrViewportSplitted, GetCurVP(), added);
    listeners.notify(&ZrViewportReactor::zrZrViewportViewInitialized, added);
}

void close(ZrViewport& tile)
{
    // freewind takes no tile; it works on the current one.
    const OverrideCurrentVp current(&tile);
    if (ZrDisplay* const display = tile.display())
        display->winClose(true, false);
    freewind();
}

void closeOthers()
{
    // The head of the list stays. The loop relies on close taking each following tile out of the
    // list.
    ZrViewport* const kept = windlist;
    while (kept->next())
        close(*kept->next());
    setCurrentViewport(kept);
    place(*kept, {0, 0, 1, 1}, false);
}

// Undo and redo show the tiles again that the drawing then has.
void recordTiles()
{
    umode(UndoMode::LayoutCode, LayoutChange::Tiles, 0, 1);
}

} // namespace

void mviews::changeTiles(const std::function<void()>& change)
{
    constexpr short noFlags = 0;
    // The records must show the tiles as they are before the change, and again after it, because
    // undo and redo rebuild the tiles from them. The steps after the change mirror those before
    // it: undo runs backwards and so meets the tiles first and their order second, as redo does
    // running forwards.
    rebuildActiveVports();
    keepTileOrderForUndo(noFlags); // for undo, which reads it when the tiles are there again
    recordTiles();
    change();
    rebuildActiveVports();
    recordTiles();
    keepTileOrderForUndo(noFlags); // for redo
    regenerate(What::All);
    zredUpdateMultiViewportsOrbitronTransparency();
}

TileArea mviews::areaOf(const ZrViewport& tile)
{
    const ViewportSettings& settings = tile.settings();
    return {settings.lowerLeft.x, settings.lowerLeft.y, settings.upperRight.x, settings.upperRight.y};
}

ZrGeVector2d mviews::leastTile()
{
    constexpr double leastShare = 0.05, leastPixels = 18;
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    // On a width of 300 pixels 18 of them are 0.06, which wins; from 360 pixels on the share of
    // 0.05 does.
    return display ? ZrGeVector2d(std::max(leastShare, leastPixels / display->width()),
                                  std::max(leastShare, leastPixels / display->height()))
                   : ZrGeVector2d(leastShare, leastShare);
}

TileArea mviews::pieceOf(const TileArea& whole, wchar_t code)
{
    constexpr double third = 1. / 3;
    const struct {
        wchar_t code;
        Area share;
    } pieces[] = {{L'L', {0, 0, .5, 1}},
                  {L'R', {.5, 0, 1, 1}},
                  {L'B', {0, 0, 1, .5}},
                  {L'T', {0, .5, 1, 1}},
                  {L'1', {.5, .5, 1, 1}},
                  {L'2', {0, .5, .5, 1}},
                  {L'3', {0, 0, .5, .5}},
                  {L'4', {.5, 0, 1, .5}},
                  {L'a', {0, 0, 1, third}},
                  {L'b', {0, third, 1, 1 - third}},
                  {L'c', {0, 1 - third, 1, 1}},
                  {L'x', {0, 0, third, 1}},
                  {L'y', {third, 0, 1 - third, 1}},
                  {L'z', {1 - third, 0, 1, 1}},
                  {L'd', {0, 0, .25, third}},
                  {L'e', {0, third, .25, 1 - third}},
                  {L'f', {0, 1 - third, .25, 1}},
                  {L'D', {.25, 0, 1, 1}},
                  {L'g', {.75, 0, 1, third}},
                  {L'h', {.75, third, 1, 1 - third}},
                  {L'i', {.75, 1 - third, 1, 1}},
                  {L'G', {0, 0, .75, 1}}};
    // The code must be one of the table, as the piece found is used at once. For a whole from 0.5
    // to 1, L gives x from 0.5 to 0.5 + 0.5 * 0.5 = 0.75.
    const auto* const piece = std::ranges::find(pieces, code, [](const auto& each) { return each.code; });
    const Area& share = piece->share;
    return {whole.x0 + share.x0 * whole.width(), whole.y0 + share.y0 * whole.height(),
            whole.x0 + share.x1 * whole.width(), whole.y0 + share.y1 * whole.height()};
}

Refusal mviews::split(std::wstring_view pieces, bool wholeWindow)
{
    const Area whole = wholeWindow ? Area{0, 0, 1, 1} : areaOf(*GetCurVP());
    const int before = wholeWindow ? 1 : zredNumberOfViewports();
    // The tile that is split becomes one of the pieces: quarters in one of three tiles make 3 + 4
    // - 1 = 6. At least one piece is needed.
    if (before + static_cast<int>(pieces.size()) - 1 > maxvports)
        return Refusal::TooMany;
    const ZrGeVector2d least = leastTile();
    if (!std::ranges::all_of(pieces, [&](wchar_t code) {
            const Area area = pieceOf(whole, code);
            return area.width() >= least.x && area.height() >= least.y;
        }))
        return Refusal::TooSmall;
    changeTiles([&] {
        if (wholeWindow)
            closeOthers();
        for (const wchar_t code : pieces.substr(0, pieces.size() - 1))
            addTile(pieceOf(whole, code));
        // The current tile shrinks last, so the new ones are copied from it while it still has its
        // old area.
        place(*GetCurVP(), pieceOf(whole, pieces.back()), false);
    });
    return Refusal::None;
}

void mviews::arrange(const std::vector<TilePlace>& places)
{
    changeTiles([&] {
        for (const TilePlace& each : places) {
            // New tiles are copied from the current one, so the last place has to name a tile that
            // exists whenever one is added.
            const OverrideCurrentVp current(places.back().tile);
            if (each.tile)
                place(*each.tile, each.area, false);
            else
                addTile(each.area);
        }
    });
}

// They fill the area around both exactly.
Refusal mviews::join(ZrViewport& kept, ZrViewport& other)
{
    const Area a = areaOf(kept), b = areaOf(other);
    const Area both{std::min(a.x0, b.x0), std::min(a.y0, b.y0), std::max(a.x1, b.x1), std::max(a.y1, b.y1)};
    // Two halves of 0.5 fill their common box of 1. A half beside a quarter fills 0.75 of it and
    // is refused, as the box would cover another tile.
    const double filled = a.width() * a.height() + b.width() * b.height();
    if (&kept == &other || std::abs(both.width() * both.height() - filled) > tolerance)
        return Refusal::NotAdjacent;
    changeTiles([&] {
        // The head of the list is the current tile, so the kept one takes its place before the
        // head is closed.
        if (&other == windlist)
            topwind1(&kept);
        close(other);
        setCurrentViewport(windlist);
        place(kept, both, false);
    });
    return Refusal::None;
}

bool mviews::single()
{
    if (!isTileModeOn() || zredNumberOfViewports() < 2)
        return false;
    changeTiles([] {
        // Saved while all the tiles are still open, and inside the change, so that undo takes back
        // the saved set as well.
        saveWindsToVpTab(lastSeveral);
        closeOthers();
    });
    return true;
}
