/*
 * Finds, creates, copies, renames, moves and deletes the layouts of a drawing, together with the
 * blocks that hold their sheets. Names are looked up in the layout dictionary, and a null drawing
 * stands for the working one. Creating and cloning share addLayout, which makes block and layout
 * as a pair; cloning then fills them with settings, entities and draw order. Deleting keeps the
 * block of the first sheet and moves another layout into it. Whoever is registered with the one
 * shared manager hears of changes through Imp::tell.
 */
#include "database/ZrDbLayoutManager.h"

#include <algorithm>
#include <limits>
#include <tuple>
#include <vector>

#include "database/clone/cloner.h"
#include "database/known_by_name.h"
#include "database/layout/layouts.h"
#include "database/symbol_names.h"
#include "database/symbol_tables.h"
#include "database/tables/given_names.h"
#include "database/xref/loader.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbIdMapping.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbSortentsTable.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "runtime/free_name.h"

using Status = Zorv::ErrorStatus;
using Imp = ZrDbLayoutManagerImp;

// Model space is sorted under the smallest int, so it leads whatever number it carries. Layouts
// that can't be opened are left out, which means the result may be shorter than the dictionary.
std::vector<ZrDbObjectId> zrdbLayoutsInTabOrder(const ZrDbDatabase& database)
{
    std::vector<std::pair<int, ZrDbObjectId>> found;
    if (const ZrDbObjectPointer<ZrDbDictionary> layouts(database.layoutDictionaryId()); layouts)
        for (ZrDbDictionaryIterator each(layouts); !each.done(); each.next())
            if (const ZrDbObjectPointer<ZrDbLayout> layout(each.objectId()); layout)
                // Files of others may number them all the same.
                found.emplace_back(layout->getBlockTableRecordId() == database.modelSpaceId()
                                       ? std::numeric_limits<int>::min()
                                       : layout->getTabOrder(),
                                   each.objectId());
    // Only the numbers are compared, and the sort is stable: with model space at 3 and sheets A
    // and B both at 1, the result is model space, A, B, the two sheets as the dictionary lists
    // them.
    std::stable_sort(found.begin(), found.end(),
                     [](const auto& a, const auto& b) { return a.first < b.first; });
    std::vector<ZrDbObjectId> ids;
    for (const auto& entry : found)
        ids.push_back(entry.second);
    return ids;
}

// Gives the blocks of the sheets, not the ids of their layouts as the function above does.
std::vector<ZrDbObjectId> zrdbSheetsInTabOrder(const ZrDbDatabase& database)
{
    std::vector<ZrDbObjectId> sheets;
    for (const ZrDbObjectId id : zrdbLayoutsInTabOrder(database))
        if (const ZrDbObjectPointer<ZrDbLayout> layout(id);
            layout && layout->getBlockTableRecordId() != database.modelSpaceId())
            sheets.push_back(layout->getBlockTableRecordId());
    return sheets;
}

namespace
{

ZrDbDatabase* drawing(const ZrDbDatabase* given)
{
    // The const is dropped so that reading and changing calls can share this. There may be no
    // working drawing either, so callers still check for null.
    return given ? const_cast<ZrDbDatabase*>(given) : zrdbHostApplicationServices()->workingDatabase();
}

ZrDbObjectId layoutNamed(const ZrDbDatabase& database, const wchar_t* name)
{
    const ZrDbObjectPointer<ZrDbDictionary> layouts(database.layoutDictionaryId());
    ZrDbObjectId id;
    // A missing dictionary and an unknown name look the same to the caller: a null id.
    return layouts && layouts->getAt(name, id) == Zorv::eOk ? id : ZrDbObjectId();
}

bool isModel(const wchar_t* name)
{
    return ZrString(name).equalsNoCase(zr::modelLayout);
}

void renumber(const std::vector<ZrDbObjectId>& layouts)
{
    // Positions become the numbers, so gaps and duplicates vanish: 0, 4, 4 turns into 0, 1, 2.
    for (std::size_t i = 0; i < layouts.size(); ++i)
        if (const ZrDbObjectPointer<ZrDbLayout> layout(layouts[i], ZrDb::kForWrite); layout)
            layout->setTabOrder(static_cast<int>(i));
}

// "*Paper_Space" and the first free number.
ZrDbObjectId newSheet(ZrDbDatabase& database)
{
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(database.tableId(SymbolKind::Block), ZrDb::kForWrite);
    if (!blocks)
        return {};
    ZrString name;
    // Counting starts at 0 each time, so a number that was given up is used again: with
    // *Paper_Space0 and *Paper_Space2 there, the new one is *Paper_Space1.
    int number = 0;
    do {
        name = L"*Paper_Space";
        name += std::to_wstring(number++).c_str();
    } while (blocks->has(name));
    auto* const block = new ZrDbBlockTableRecord;
    ZrDbObjectId id;
    // Until the table has taken the block it belongs to this function and is deleted on failure.
    // Afterwards it is only closed.
    if (block->setName(name) != Zorv::eOk || blocks->add(id, block) != Zorv::eOk) {
        delete block;
        return {};
    }
    block->close();
    return id;
}

// What a layout of another drawing can share with this one.
void copySettings(const ZrDbLayout& from, ZrDbLayout& to)
{
    // Copying goes through plain plot settings, which keeps the name, block, tab order and
    // thumbnail of the source out of the new layout. The visual style is dropped from this
    // go-between, so the source itself is not touched.
    ZrDbPlotSettings settings(false);
    settings.copyFrom(&from);
    settings.leaveVisualStyle();
    to.copyFrom(&settings);
    ZrGePoint2d low, high;
    from.getLimits(low, high);
    to.setLimits(low, high);
    to.setAnnoAllVisible(from.annoAllVisible());
    to.impSettings()->setDrawnOnUnknownPaper(from.waitsForPaper());
}

// Views of sheets look straight at the paper.
bool showsTheSame(const ZrDbViewTableRecord& one, const ZrDbViewTableRecord& other)
{
    const auto part = [](const ZrDbViewTableRecord& view) {
        // The numbers are compared exactly: even a tiny difference in centre, size or twist makes
        // it another view.
        return std::tuple(view.isPaperspaceView(), view.centerPoint().x, view.centerPoint().y, view.width(),
                          view.height(), view.viewTwist());
    };
    return part(one) == part(other);
}

// A view that is called like the printed one may show something else here: then that gets a name of its own.
void bringPrintedView(const ZrDbLayout& from, ZrDbLayout& to)
{
    // Runs after copySettings: by then the new layout names the same view as the source, so the
    // second lookup finds whatever has that name in this drawing. Nothing is copied if the source
    // prints no view or both show the same.
    const ZrDbObjectPointer<ZrDbViewTableRecord> view(zr::viewPrintedBy(from)),
        present(zr::viewPrintedBy(to));
    if (!view || (present && showsTheSame(*view, *present)))
        return;
    ZrDbIdMapping map;
    // Pairs the two layouts before cloning, so that a view that refers to its layout can be led to
    // the new one.
    map.assign({from.objectId(), to.objectId(), false, false});
    from.database()->wblockCloneObjects({view->objectId()}, to.database()->tableId(SymbolKind::View), map,
                                        ZrDb::kDrcNewName);
    const ZrDbObjectPointer<ZrDbViewTableRecord> copy(map.find(view->objectId()), ZrDb::kForWrite);
    if (!copy)
        return;
    if (present) {
        const ZrDbObjectPointer<ZrDbSymbolTable> views(copy->ownerId());
        zr::giveName(*copy,
                     zr::freeName(view->getName(), [&](const ZrString& name) { return views->has(name); }));
    }
    copy->setLayerState({}); // which stays in the other drawing
    // Comes last because page setups know the view by name, and the copy may just have been given
    // another.
    ZrDbPlotSettingsValidator().setPlotViewName(&to, copy->getName());
}

// Empty: they lie as they were drawn.
ZrDbObjectIdArray drawOrderOf(ZrDbObjectId sheet)
{
    ZrDbObjectIdArray entities;
    ZrDbSortentsTable* order = nullptr;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(sheet);
    if (!block || block->openSortentsTable(order) != Zorv::eOk)
        return entities;
    order->getFullDrawOrder(entities);
    // The table arrives as a plain open pointer, so it has to be closed by hand; the block's own
    // pointer closes itself.
    order->close();
    return entities;
}

void setDrawOrder(ZrDbObjectId sheet, const ZrDbObjectIdArray& entities)
{
    ZrDbSortentsTable* order = nullptr;
    // With no entities a null id is opened on purpose. That fails, and the function returns before
    // it could create an order table for a sheet that never had one.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(entities.isEmpty() ? ZrDbObjectId() : sheet,
                                                        ZrDb::kForWrite);
    if (!block || block->openSortentsTable(order, ZrDb::kForWrite, true) != Zorv::eOk)
        return;
    order->setRelativeDrawOrder(entities);
    order->close();
}

// Copies lie over each other as their originals do.
void copyDrawOrder(ZrDbObjectId from, ZrDbObjectId to, const ZrDbIdMapping& map)
{
    ZrDbObjectIdArray copies;
    // Entities without a copy are skipped and the rest keep their sequence: if the order is C, A,
    // B and A was not copied, the copies lie as C, B.
    for (const ZrDbObjectId entity : drawOrderOf(from))
        if (const ZrDbObjectId copy = map.find(entity); !copy.isNull())
            copies.append(copy);
    setDrawOrder(to, copies);
}

// With all that belongs to them, also from another drawing.
Status copyEntities(ZrDbObjectId from, ZrDbObjectId to)
{
    if (!from.database())
        return Zorv::eNullId;
    ZrDbIdMapping map;
    const ZrDbObjectIdArray entities = zr::entitiesOf(from);
    // Within one drawing a deep clone is enough. Between two, the entities go through
    // wblockCloneObjects, and the references are brought over once that has succeeded.
    const bool isForeign = from.database() != to.database();
    const Status status = isForeign ? from.database()->wblockCloneObjects(entities, to, map, ZrDb::kDrcKeep)
                                    : from.database()->deepCloneObjects(entities, to, map);
    if (status != Zorv::eOk)
        return status;
    if (isForeign)
        zr::bringReferences(*from.database(), *to.database());
    // Needs the finished map, since that is what leads from each original to its copy.
    copyDrawOrder(from, to, map);
    return status;
}

void moveEntities(ZrDbObjectId from, ZrDbObjectId to)
{
    // Read before anything moves, while the entities are still in the old sheet. Moving keeps
    // their ids, so the same list can be applied to the new sheet without a map.
    const ZrDbObjectIdArray order = drawOrderOf(from);
    const ZrDbSpace* const space = zrdbSpaceOf(from);
    // Takes the first entity again and again until the space is empty. If one can't be moved it
    // would stay first forever, hence the break.
    while (ZrDbStub* const entity = space ? space->first() : nullptr) // erased ones, too: they may come back
        if (zrdbMoveToSpace(entity, to) != Zorv::eOk)
            break;
    setDrawOrder(to, order);
}

// The block of the first sheet is always there: another layout moves into it, or a new one.
void refillFirstSheet(ZrDbDatabase& database, ZrDbObjectId first)
{
    // The deleted layout must already be out of the dictionary, or the search below could come
    // upon it. The first sheet in tab order that is left moves in: with A in the first block and
    // B, C behind it, deleting A puts B's entities into that block and erases B's old one. If only
    // model space is left, a new layout is made, so the drawing still has a sheet.
    zr::eraseContents(first);
    for (const ZrDbObjectId id : zrdbLayoutsInTabOrder(database)) {
        const ZrDbObjectPointer<ZrDbLayout> layout(id, ZrDb::kForWrite);
        const ZrDbObjectId block = layout ? layout->getBlockTableRecordId() : ZrDbObjectId();
        if (block.isNull() || block == database.modelSpaceId())
            continue;
        moveEntities(block, first);
        layout->setBlock(first);
        // Layout and block point at each other, so both sides are changed.
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> record(first, ZrDb::kForWrite); record)
            record->setLayoutId(id);
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block, ZrDb::kForWrite); record)
            record->erase();
        return;
    }
    zr::makeLayout(database, zr::nextLayoutName(database), first);
}

} // namespace

ZrDbLayoutManager::~ZrDbLayoutManager() = default;

ZrDbLayoutManager* zrdbLayoutManager()
{
    // Made at the first call and shared by all drawings, so its listeners hear about each of them.
    static ZrDbLayoutManager manager;
    return &manager;
}

// Which one is in use

Status ZrDbLayoutManager::setCurrentLayout(const wchar_t* name, ZrDbDatabase* given)
{
    ZrDbDatabase* const database = drawing(given);
    if (!database)
        return Zorv::eNoDatabase;
    const ZrDbObjectPointer<ZrDbLayout> layout(layoutNamed(*database, name));
    if (!layout)
        return Zorv::eNoLayout;
    const ZrDbObjectId block = layout->getBlockTableRecordId();
    const bool model = block == database->modelSpaceId();
    Status status = Zorv::eOk;
    // Going to model space leaves the sheet in use as it is. The sheet is set before tilemode, so
    // leaving model space leads straight to the new sheet; if setting it fails, tilemode is not
    // touched.
    if (!model && block != ZrDbObjectId(database->imp()->sheetInUse())) {
        constexpr int sheetItself = 1;
        status = database->setSheetInUse(block);
        database->setTopvpind(sheetItself); // the viewport that somebody worked in was one of the other sheet
    }
    if (status == Zorv::eOk)
        status = database->setTilemode(model);
    return status;
}

ZrDbObjectId ZrDbLayoutManager::getActiveLayoutBTRId(const ZrDbDatabase* given) const
{
    const ZrDbDatabase* const database = drawing(given);
    return database ? database->currentSpaceId() : ZrDbObjectId();
}

ZrDbObjectId ZrDbLayoutManager::findActiveLayout(bool allowModel, const ZrDbDatabase* given) const
{
    const ZrDbDatabase* const database = drawing(given);
    if (!database)
        return {};
    // Without allowModel the answer is the sheet in use, even while somebody works in model space.
    return Imp::getLayoutIdFromBTR(allowModel ? database->currentSpaceId() : database->paperSpaceId());
}

ZrString ZrDbLayoutManager::getActiveLayoutName(bool allowModel, const ZrDbDatabase* database) const
{
    const ZrDbObjectPointer<ZrDbLayout> layout(findActiveLayout(allowModel, database));
    return layout ? layout->getLayoutName() : ZrString();
}

// The layout comes back open for reading, and the caller has to close it. Null if there is no
// drawing or no such name.
ZrDbLayout* ZrDbLayoutManager::findLayoutNamed(const wchar_t* name, const ZrDbDatabase* given) const
{
    const ZrDbDatabase* const database = drawing(given);
    ZrDbLayout* layout = nullptr;
    if (database)
        zrdbOpenObject(layout, layoutNamed(*database, name), ZrDb::kForRead);
    return layout;
}

int ZrDbLayoutManager::countLayouts(const ZrDbDatabase* given) const
{
    const ZrDbDatabase* const database = drawing(given);
    const ZrDbObjectPointer<ZrDbDictionary> layouts(database ? database->layoutDictionaryId()
                                                             : ZrDbObjectId());
    // Counts dictionary entries, so the model layout is among them and also counts towards
    // mostLayouts in addLayout.
    return layouts ? layouts->numEntries() : 0;
}

// Changing them

static Status addLayout(ZrDbDatabase& database, const wchar_t* name, ZrDbObjectId& layout,
                        ZrDbObjectId& block)
{
    // Both refusals come before anything is made, so they leave the drawing unchanged.
    if (!layoutNamed(database, name).isNull())
        return Zorv::eKeyExists;
    if (zrdbLayoutManager()->countLayouts(&database) >= ZrDbLayoutManager::mostLayouts)
        return Zorv::eTooManyLayouts;
    block = newSheet(database);
    layout = zr::makeLayout(database, name, block);
    return layout.isNull() ? Zorv::eNotMade : Zorv::eOk;
}

Status ZrDbLayoutManager::createLayout(const wchar_t* name, ZrDbObjectId& layout, ZrDbObjectId& block,
                                       ZrDbDatabase* given)
{
    // Cleared first, so that a call that returns early doesn't leave old ids with the caller.
    layout = block = {};
    ZrDbDatabase* const database = drawing(given);
    if (!database)
        return Zorv::eNoDatabase;
    if (!zrdbIsValidSymbolName(name))
        return Zorv::eBadName;
    const Status status = addLayout(*database, name, layout, block);
    if (status == Zorv::eOk)
        Imp::tell([&](ZrDbLayoutManagerReactor& r) { r.layoutAdded(name, layout); });
    return status;
}

ZrDbObjectIdArray ZrDbDatabase::getViewportArray() const
{
    ZrDbObjectIdArray viewports;
    // Viewports come grouped by layout, in tab order, those of model space first.
    for (const ZrDbObjectId id : zrdbLayoutsInTabOrder(*this))
        if (const ZrDbObjectPointer<ZrDbLayout> layout(id); layout)
            for (const ZrDbObjectId viewport : layout->getViewportArray())
                viewports.append(viewport);
    return viewports;
}

Status ZrDbLayoutManager::cloneLayout(const ZrDbLayout* source, const wchar_t* newName, int tabOrder,
                                      ZrDbDatabase* given)
{
    if (!source)
        return Zorv::eNullObject;
    ZrDbDatabase* const database = drawing(given);
    if (!database)
        return Zorv::eNoDatabase;
    if (!newName || !*newName)
        return Zorv::eBadName;
    ZrDbObjectId id, block;
    if (const Status status = addLayout(*database, newName, id, block); status != Zorv::eOk)
        return status;
    // Listeners are told while the sheet is still empty: settings and entities follow below, and
    // the notice has gone out even if copying them fails.
    Imp::tell([&](ZrDbLayoutManagerReactor& r) { r.layoutAdded(newName, id); });
    const bool isForeign = source->database() != database;
    {
        // Open only within these braces: moveLayout below renumbers the layouts and has to open
        // this one for writing itself.
        const ZrDbObjectPointer<ZrDbLayout> made(id, ZrDb::kForWrite);
        // copyFrom overwrites the name, block and tab order with those of the source, so they are
        // put back afterwards. A new layout at 4 that is copied from one at 1 would otherwise also
        // claim tab 1 and draw the source's block.
        const int last = made->getTabOrder();
        if (isForeign) {
            copySettings(*source, *made);
            bringPrintedView(*source, *made);
        } else {
            made->copyFrom(source);
        }
        made->setLayoutName(newName);
        made->setBlock(block);
        made->setTabOrder(last);
    }
    const ZrDbObjectId from = source->getBlockTableRecordId();
    const Status status = copyEntities(from, block);
    // A negative tabOrder leaves the layout at the place it was given when it was made.
    return status == Zorv::eOk && tabOrder >= 0 ? moveLayout(newName, tabOrder, database) : status;
}

Status ZrDbLayoutManager::copyLayout(const wchar_t* from, const wchar_t* to, ZrDbDatabase* given)
{
    ZrDbDatabase* const database = drawing(given);
    if (!database)
        return Zorv::eNoDatabase;
    if (isModel(from))
        return Zorv::eModelStays;
    // Stays open for reading while it is cloned. The negative place passed below also avoids
    // renumbering, which would want to write to this same layout.
    const ZrDbObjectPointer<ZrDbLayout> source(layoutNamed(*database, from));
    constexpr int last = -1; // who makes a row of sheets copies the first one each time
    return source ? cloneLayout(source, to, last, database) : Zorv::eNoLayout;
}

Status ZrDbLayoutManager::renameLayout(const wchar_t* oldName, const wchar_t* newName, ZrDbDatabase* given)
{
    ZrDbDatabase* const database = drawing(given);
    if (!database)
        return Zorv::eNoDatabase;
    if (isModel(oldName))
        return Zorv::eModelStays;
    if (!zrdbIsValidSymbolName(newName))
        return Zorv::eBadName;
    const ZrDbObjectId id = layoutNamed(*database, oldName);
    if (id.isNull())
        return Zorv::eNoLayout;
    const ZrDbObjectPointer<ZrDbLayout> layout(id, ZrDb::kForWrite);
    // setLayoutName changes the dictionary key as well, so nothing else is needed here. If the key
    // is refused, its status is returned and no listener is told.
    const Status status = layout ? layout->setLayoutName(newName) : layout.openStatus();
    if (status == Zorv::eOk)
        Imp::tell([&](ZrDbLayoutManagerReactor& r) { r.layoutRenamed(oldName, newName, id); });
    return status;
}

Status ZrDbLayoutManager::moveLayout(const wchar_t* name, int tabOrder, ZrDbDatabase* given)
{
    ZrDbDatabase* const database = drawing(given);
    if (!database)
        return Zorv::eNoDatabase;
    if (isModel(name))
        return Zorv::eModelStays;
    const ZrDbObjectId moved = layoutNamed(*database, name);
    if (moved.isNull())
        return Zorv::eNoLayout;
    std::vector<ZrDbObjectId> order = zrdbLayoutsInTabOrder(*database);
    std::erase(order, moved);
    // The layout is taken out first, so the place counts among the others. In Model, A, B, C,
    // moving A to 2 leaves Model, B, C and gives Model, B, A, C. A place of 0 becomes 1, and 9
    // becomes 3, the end.
    const int place = std::clamp(tabOrder, 1, static_cast<int>(order.size())); // model space comes first
    order.insert(order.begin() + place, moved);
    renumber(order);
    return Zorv::eOk;
}

Status ZrDbLayoutManager::deleteLayout(const wchar_t* name, ZrDbDatabase* given)
{
    ZrDbDatabase* const database = drawing(given);
    if (!database)
        return Zorv::eNoDatabase;
    if (isModel(name))
        return Zorv::eModelStays;
    const ZrDbObjectId id = layoutNamed(*database, name);
    if (id.isNull())
        return Zorv::eNoLayout;
    // Announced before anything changes. Each way out from here on sends a second notice, either
    // that it was given up or that it is done.
    Imp::sendLayoutToBeRemoved(name, id);
    ZrDbObjectId block;
    {
        const ZrDbObjectPointer<ZrDbLayout> layout(id, ZrDb::kForWrite);
        if (!layout) {
            Imp::sendAbortLayoutRemoved(name, id);
            return layout.openStatus();
        }
        // Remembered now, because the block is dealt with only after the layout is erased and
        // closed.
        block = layout->getBlockTableRecordId();
        layout->erase();
    }
    // The key goes before the sheet is refilled, so that refillFirstSheet looks only at the
    // layouts that remain.
    if (const ZrDbObjectPointer<ZrDbDictionary> layouts(database->layoutDictionaryId(), ZrDb::kForWrite);
        layouts)
        layouts->remove(name);
    // The drawing holds on to this block as its paper space, so it is emptied and filled again.
    // Any other sheet's block is erased along with its layout.
    if (block == database->imp()->paperSpace)
        refillFirstSheet(*database, block);
    else if (const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block, ZrDb::kForWrite); record)
        record->erase();
    // Closes the gap in the numbers: after deleting tab 2 of 0 to 3, the former 3 becomes 2.
    renumber(zrdbLayoutsInTabOrder(*database));
    Imp::sendLayoutRemoved(name, id);
    return Zorv::eOk;
}

Status ZrDbLayoutManager::generateNextNewLayoutName(ZrString& name, ZrDbDatabase* given) const
{
    ZrDbDatabase* const database = drawing(given);
    if (!database)
        return Zorv::eNoDatabase;
    // Only suggests a name. Nothing is reserved, so it can be taken before createLayout is called
    // with it.
    name = zr::nextLayoutName(*database);
    return Zorv::eOk;
}

ZrDbObjectId ZrDbLayoutManager::getNonRectVPIdFromClipId(ZrDbObjectId clip) const
{
    ZrDbStub* const stub = clip;
    ZrDbQuickSpaceIterator walk;
    // Searches just the block that owns the clip entity, one entity after another, and returns the
    // first viewport that names it as its boundary. setSpace already stands on the first entity,
    // which is why the test for the next one comes at the end of the loop.
    if (stub && walk.setSpace(stub->owner))
        do
            if (const auto* const viewport = ZrDbViewport::cast(walk.impEntity());
                viewport && viewport->nonRectClipEntityId() == clip)
                return walk.currentStub();
        while (walk.nextStub());
    return {};
}

// Listeners

void ZrDbLayoutManager::addReactor(ZrDbLayoutManagerReactor* reactor)
{
    // A listener added twice is still told once. The list holds bare pointers and owns none, so a
    // listener has to be removed before it is destroyed.
    if (reactor && !m_reactors.contains(reactor))
        m_reactors.append(reactor);
}

void ZrDbLayoutManager::removeReactor(ZrDbLayoutManagerReactor* reactor)
{
    if (const int place = m_reactors.indexOf(reactor); place >= 0)
        m_reactors.removeAt(place);
}

template <class Notice> void ZrDbLayoutManagerImp::tell(const Notice& notice)
{
    const auto& all = zrdbLayoutManager()->m_reactors;
    // Walks over a copy, since a listener may add or remove others while it is being told. If the
    // first of three removes the third, the check against the live list skips it; one that is
    // added meanwhile hears only the next notice.
    for (ZrDbLayoutManagerReactor* const reactor : ZrArray<ZrDbLayoutManagerReactor*>(all))
        if (all.contains(reactor)) // one of the others may have taken it away
            notice(*reactor);
}

void ZrDbLayoutManagerImp::sendLayoutSwitched(const wchar_t* name, ZrDbObjectId block)
{
    tell([&](ZrDbLayoutManagerReactor& r) { r.layoutSwitched(name, block); });
}
void ZrDbLayoutManagerImp::sendLayoutToBeRemoved(const wchar_t* name, ZrDbObjectId layout)
{
    tell([&](ZrDbLayoutManagerReactor& r) { r.layoutToBeRemoved(name, layout); });
}
void ZrDbLayoutManagerImp::sendLayoutRemoved(const wchar_t* name, ZrDbObjectId layout)
{
    tell([&](ZrDbLayoutManagerReactor& r) { r.layoutRemoved(name, layout); });
}
void ZrDbLayoutManagerImp::sendAbortLayoutRemoved(const wchar_t* name, ZrDbObjectId layout)
{
    tell([&](ZrDbLayoutManagerReactor& r) { r.abortLayoutRemoved(name, layout); });
}

// Also while somebody changes the block: fields of a text that is just being added ask for its sheet.
ZrDbObjectId ZrDbLayoutManagerImp::getLayoutIdFromBTR(ZrDbObjectId block)
{
    ZrDbStub* const stub = block;
    // The record is fetched through its stub instead of being opened, so a block that is open for
    // writing still answers. An erased block, or an object that isn't a block, gives a null id.
    const auto* const record = block.isErased() ? nullptr : ZrDbBlockTableRecord::cast(stub->slowObject());
    return record ? record->getLayoutId() : ZrDbObjectId();
}

ZrString ZrDbLayoutManagerImp::findFirstNonactiveLayout(const ZrDbDatabase* given)
{
    const ZrDbDatabase* const database = drawing(given);
    // Without a drawing the list is empty, so the body, which needs the drawing, never runs. The
    // sheet in use is passed over even while model space is current.
    for (const ZrDbObjectId id : database ? zrdbLayoutsInTabOrder(*database) : std::vector<ZrDbObjectId>())
        if (const ZrDbObjectPointer<ZrDbLayout> layout(id);
            layout && layout->getBlockTableRecordId() != database->modelSpaceId() &&
            layout->getBlockTableRecordId() != database->paperSpaceId())
            return layout->getLayoutName();
    return {};
}

void ZrDbLayoutManagerImp::convertLayouts(ZrDbDatabase* given)
{
    if (ZrDbDatabase* const database = drawing(given))
        zr::completeLayouts(*database);
}
