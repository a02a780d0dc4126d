/*
 * Keeps the tiles on the screen and the records of the viewport table in step, and switches
 * between tiles. saveWindsToVpTab writes the list of tiles to the records of a set, loadTiles
 * shows such a set again, and appendTile lengthens the list. The order of that list carries
 * meaning: its head is made current after loading or reordering, and the first tile saved gives
 * the current record. The active set is special, because its tiles remember their records by id
 * and their window numbers are kept for the time when they are shown again.
 */
#include "viewports/tiles.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/symbol_records.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbViewportTableRecord.h"
#include "display/ZrDisplay.h"
#include "drawcontext/ZrGiContextImp.h"
#include "notices/editor_notices.h"
#include "undo/undo_records.h"
#include "undo/undo_scope.h"
#include "viewports/generation_list.h"
#include "viewports/message_names.h"
#include "viewports/private/added_tiles.h"
#include "viewports/space_switch.h"
#include "viewports/suns.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/viewport_ucs.h"
#include "viewports/ZrViewport.h"

namespace
{
using Record = ZrDbViewportTableRecord;

// A record for one more tile. Null: the drawing can't be changed now.
Record* addRecord(const wchar_t* name)
{
    ZrDbViewportTable* table = nullptr;
    if (curDwg->getSymbolTable(table, ZrDb::kForWrite) != Zorv::eOk)
        return nullptr;
    auto* record = new Record;
    record->setName(name);
    // The record gets a copy of the current tile's sun, not its id, so that changing one sun
    // leaves the other alone.
    if (const ZrDbObjectId sun = GetCurVP()->sunId(); !sun.isNull())
        record->setSun(newSun(curDwg, sun));
    // A record the table refuses is still ours to delete. An accepted one is returned open for
    // writing, and the caller has to close it.
    if (table->add(record) != Zorv::eOk) {
        delete record;
        record = nullptr;
    }
    table->close();
    return record;
}

// The record of the tile itself, else one that is left over, else a new one.
Record* recordFor(const ZrViewport& tile, std::vector<ZrDbObjectId>& left, const wchar_t* name)
{
    // The list holds the records no tile has taken yet. Each one taken is struck off, so that two
    // tiles never write to the same record and the rest can be erased at the end.
    auto own = std::ranges::find(left, tile.vpRecId());
    if (own == left.end())
        own = left.begin();
    Record* record = nullptr;
    // A record that can't be opened stays in the list, and the tile gets a new one instead.
    if (own == left.end() || zrdbOpenObject(record, *own, ZrDb::kForWrite) != Zorv::eOk)
        return addRecord(name);
    left.erase(own);
    return record;
}

void eraseRecords(const std::vector<ZrDbObjectId>& records)
{
    for (const ZrDbObjectId id : records) {
        const ZrDbObjectPointer<Record> record(id, ZrDb::kForWrite);
        if (record)
            record->erase();
    }
}

bool isActiveSet(const wchar_t* name)
{
    return ZrString(name).equalsNoCase(activeTiles);
}

// Tiles have the numbers again that they had before a sheet was shown, or before they were closed and undo
// brought them back: it knows them by these.
struct TileNumbers {
    std::map<const ZrDbStub*, short> ofRecords;
};

void keepNumber(ZrDbObjectId record, const ZrViewport& tile)
{
    GetDocGlobals()->part<TileNumbers>().ofRecords[record] = tile.windowNumber();
}

short numberFor(ZrDbObjectId record)
{
    const auto& known = GetDocGlobals()->part<TileNumbers>().ofRecords;
    const auto kept = known.find(record);
    // A kept number counts only while no tile has it: 3 is given again if there is no tile 3 now,
    // otherwise the next free number is taken.
    return kept != known.end() && !findvport(kept->second) ? kept->second : static_cast<short>(nextwid());
}

void showTile(const Record& record, bool isActive)
{
    ZrViewport& tile = *GetCurVP();
    // Cleared first, or the search for a tile with the kept number could find this very tile.
    tile.setWindowNumber(0);
    tile.setWindowNumber(isActive ? numberFor(record.objectId()) : static_cast<short>(nextwid()));
    tile.scatterVpRec(record);
    tile.settings().history = {};
    // A named set only serves as a pattern: its tiles get new numbers and don't point at its
    // records, so later changes to them leave the set as it was saved.
    if (isActive)
        tile.setVpRecId(record.objectId());
    tile.InitFromViewDescriptor(true, false);
    ZrViewportReactorMgr::instance().notify(&ZrViewportReactor::zrZrViewportViewInitialized, &tile);
}

// With the next number; behind the last one comes the first.
ZrViewport* followingTile(const ZrViewport& current)
{
    // One pass finds both the next higher number and the lowest. With tiles 2, 3 and 5, the one
    // after 3 is 5; after 5 nothing is higher and 2 is returned. Null if no tile is visible.
    ZrViewport* following = nullptr;
    ZrViewport* least = nullptr;
    for (ZrViewport* each = firstviswind(); each; each = each->nextVis()) {
        if (each->isPaperspace())
            continue;
        const int number = each->windowNumber();
        if (!least || number < least->windowNumber())
            least = each;
        if (number > current.windowNumber() && (!following || number < following->windowNumber()))
            following = each;
    }
    return following ? following : least;
}
} // namespace

ZrViewport* appendTile()
{
    const ZrViewport* const current = GetCurVP();
    if (!current)
        return nullptr;
    auto& owned = GetDocGlobals()->part<AddedTiles>().tiles;
    // The document's globals own the tile; the list and the generation list hold bare pointers to
    // it.
    ZrViewport* const added = owned.emplace_back(std::make_unique<ZrViewport>(*current)).get();
    // The number is only borrowed and the current viewport stays the same. Whoever appends a tile
    // has to give it a number of its own, and make it current if need be.
    added->setWindowNumber(current->windowNumber());
    added->setDisplay(current->display());
    added->FreeFrozenLayerBitmap();
    added->settings().history = {};
    added->settings().paletteHandle = 0;
    zrgiAddViewId(added);
    allViewports().back()->setNext(added);
    std::vector<ZrViewport*> drawn = generationViewports();
    drawn.push_back(added);
    setGenerationList(drawn);
    return added;
}

void zredViewportCycle()
{
    const ZrViewport* const current = GetCurVP();
    if (!current || workingInPaperSpace() || windlocked())
        return;
    ZrViewport* const following = followingTile(*current);
    if (!following || following == current)
        return;
    // Between steps the switch needs a step of undo of its own; otherwise it belongs to the one
    // that is running.
    const bool isStep = isBetweenSteps();
    if (isStep)
        uscan(true, rcCoreMsg(Message::ViewportStep));
    // The two notices must enclose the switch, so that listeners can read the old value at the
    // first and the new one at the second.
    zredSendSysVarWillChange(L"CVPORT");
    topwind(following);
    zredSendSysVarChanged(L"CVPORT", true);
    ZrEdViewFinalChangeManager::instance().notify(&ZrEdViewFinalChangeReactor::ViewportCycled);
    if (isStep)
        uscan(false, nullptr);
}

namespace
{
constexpr int kWhole = 2048; // of the drawing area, for those who follow

void tellPlace(const ZrDisplay& display, int x, int y)
{
    const auto share = [](int place, int size) {
        // Adding a half before rounding down gives the nearest whole number: 300 of 1200 pixels is
        // 2048 / 1200 * 300 = 512.
        return static_cast<int>(std::floor(static_cast<double>(kWhole) / size * place + 0.5));
    };
    ZrEdViewFinalChangeManager::instance().notify(&ZrEdViewFinalChangeReactor::ViewportChanged,
                                                  share(x, display.width()), share(y, display.height()));
}
} // namespace

bool trackTiles(int x, int y, bool isPress)
{
    const ZrViewport* const current = GetCurVP();
    // True means that the place can be used in the current tile: it lies inside, or there is no
    // other tile to go to. Without a current tile the answer is false.
    if (!current || current->PointInViewport(x, y) || zredNumberOfViewports() < 2)
        return current;
    // Mere movement never switches tiles, nor does a press while they are locked.
    ZrViewport* const under = isPress && !windlocked() ? whichwind(x, y) : nullptr;
    if (!under || under == current)
        return false;
    ZrEdViewFinalChangeManager::instance().notify(&ZrEdViewFinalChangeReactor::TrackWindTileModeUpdate);
    const bool isStep = isBetweenSteps();
    if (isStep)
        uscan(true, rcCoreMsg(Message::ViewportStep));
    zredSendSysVarWillChange(L"CVPORT");
    const bool done = topwind(under);
    // The notice is sent after a failed switch too, as the first one has already gone out.
    zredSendSysVarChanged(L"CVPORT", done);
    if (isStep)
        uscan(false, nullptr);
    if (const ZrDisplay* const display = ZrDisplay::curDisplay(); done && display)
        tellPlace(*display, x, y);
    // False even after a successful switch, so the caller can't tell from it whether the current
    // tile has changed.
    return false;
}

int ViewportQuestion::s_questions = 0;

bool ViewportQuestion::isAnsweredAt(int x, int y)
{
    return s_questions && GetCurVP() && GetCurVP()->PointInViewport(x, y);
}

void orderViewports(const std::vector<short>& numbers)
{
    std::vector<ZrViewport*> all = allViewports();
    if (all.empty())
        return;
    // A number that isn't listed counts as the end of the list, and the stable sort keeps such
    // tiles in their present order. Numbers 3, 1 with tiles 1, 2, 3 give 3, 1, 2.
    std::ranges::stable_sort(all, {}, [&](const ZrViewport* each) {
        return std::ranges::find(numbers, each->windowNumber()) - numbers.begin();
    });
    const bool isSwitch = all.front() != GetCurVP();
    if (isSwitch)
        zredSendSysVarWillChange(L"CVPORT");
    // Every link is set again, the last one to null, so nothing of the old order is left in the
    // chain.
    for (std::size_t i = 0; i < all.size(); ++i)
        all[i]->setNext(i + 1 < all.size() ? all[i + 1] : nullptr);
    windlist = all.front();
    setCurrentViewport(windlist);
    setGenerationList();
    if (!isTileModeOn())
        followSpace();
    if (isSwitch)
        zredSendSysVarChanged(L"CVPORT", true);
}

std::vector<ZrDbObjectId> getVpRecsByName(const wchar_t* name)
{
    // A set is simply all the records with the same name, whatever its case, in the order of the
    // table. Those that can't be opened are left out, and without a drawing the set is empty.
    std::vector<ZrDbObjectId> found;
    const ZrDbObjectPointer<ZrDbViewportTable> table(curDwg ? curDwg->tableId(SymbolKind::Viewport)
                                                            : ZrDbObjectId());
    for (int i = 0; table && i < table->recordCount(); ++i) {
        const ZrDbObjectPointer<Record> record(table->idAt(i));
        if (record && record->getName().equalsNoCase(name))
            found.push_back(table->idAt(i));
    }
    return found;
}

bool saveWindsToVpTab(const wchar_t* name)
{
    if (!curDwg)
        return false;
    const bool isActive = !name;
    keepViewportUcs();
    // Records already there are written over before new ones are added: two tiles saved over a set
    // of three change two records and erase the third.
    std::vector<ZrDbObjectId> left = getVpRecsByName(isActive ? activeTiles : name);
    ZrDbObjectId current;
    for (ZrViewport* const tile : allViewports()) {
        Record* const record = recordFor(*tile, left, isActive ? activeTiles : name);
        if (!record)
            return false;
        tile->gatherVpRec(*record);
        if (isActive) {
            tile->setVpRecId(record->objectId());
            keepNumber(record->objectId(), *tile);
        }
        // Only the first tile sets this, so the record of the list's head becomes the current one.
        if (current.isNull())
            current = record->objectId();
        record->close();
    }
    // Erased only when every tile has its record; a failure above returns before this.
    eraseRecords(left);
    if (isActive)
        zrdbSetCurrentTile(current);
    return true;
}

bool rebuildActiveVports()
{
    return saveWindsToVpTab(nullptr);
}

// The records are read first: a configuration that can't be shown leaves the tiles as they are.
bool loadTiles(const wchar_t* name, bool verbose)
{
    std::vector<ZrDbObjectPointer<Record>> records;
    for (const ZrDbObjectId id : getVpRecsByName(name)) {
        records.emplace_back(id);
        if (!records.back())
            return false;
    }
    if (records.size() > maxvports && verbose) {
        aprint(L"\n");
        say(Message::TooManyTiles);
    }
    if (records.empty() || records.size() > maxvports || !GetCurVP())
        return false;
    const bool isActive = isActiveSet(name);
    for (const auto& record : records) {
        // The first record goes to the tile that is current already, the others to copies added
        // behind the list. Other tiles that are open are not closed here. showTile works on the
        // current viewport, which is why each copy is made current first.
        if (&record != &records.front())
            setCurrentViewport(appendTile());
        showTile(*record, isActive);
    }
    // The loop leaves the last tile current, so the head of the list has to be made current again.
    setCurrentViewport(windlist);
    zredUpdateMultiViewportsOrbitronTransparency();
    return true;
}

void deleteTiles(const wchar_t* name)
{
    eraseRecords(getVpRecsByName(name));
}
