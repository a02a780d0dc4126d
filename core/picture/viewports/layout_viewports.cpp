/*
 * Turns the viewport entities of a layout into viewports on the screen, and writes what these show
 * back into the entities. Loading begins with the sheet, swinddata, and adds the others until
 * MAXACTVP is reached; ids that find no room wait in a list that belongs to the document. The
 * viewports hang in a list that starts at windlist, the one in use. followViewportEntities
 * compares that list with the entities and closes, opens or refreshes what differs. A view that
 * isn't written back before its viewport closes is lost, and the generation list is set anew once
 * viewports have come or gone.
 */
#include "viewports/layout_viewports.h"

#include <algorithm>
#include <optional>
#include <set>
#include <tuple>
#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "display/clip_outline.h"
#include "display/ZrDisplay.h"
#include "documents/DocumentActivity.h"
#include "geometry/corners.h"
#include "notices/following.h"
#include "regeneration/append.h"
#include "regeneration/regenerate.h"
#include "spaceviews/SeenWindow.h"
#include "spaceviews/ShownFaces.h"
#include "undo/ZrDocUndoController.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "viewports/current_paper.h"
#include "viewports/frozen_layers.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/space_switch.h"
#include "viewports/stored_view.h"
#include "viewports/suns.h"
#include "viewports/tile_sets.h"
#include "viewports/tiles.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_outlines.h"
#include "viewports/viewport_reactors.h"
#include "viewports/viewport_ucs.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr int kSheet = 1;
constexpr double roomAroundPaper = 1.058;

// The sheet's own entity keeps what the user saw of the sheet. Null: the layout has never been shown.
ZrDbObjectId sheetEntity()
{
    return vportEntityId(curDwg, kSheet);
}

bool isShown(const ZrDbViewport& entity)
{
    return entity.isOn() && entity.width() > 0 && entity.height() > 0;
}

// Whoever worked in it finds himself on the sheet.
void close(ZrViewport* viewport)
{
    // The sheet takes the first place before the viewport goes, so that windlist doesn't point to
    // one that is gone.
    if (viewport == windlist) {
        topwind1(swinddata);
        followSpace();
    }
    // freewind names no viewport: the current one is meant. After it the pointer must not be used
    // any more.
    const OverrideCurrentVp current(viewport);
    if (ZrDisplay* const display = viewport->display())
        display->winClose(true, false);
    freewind();
}

// Those that have no window, because there are MAXACTVP of them already.
struct WaitingViewports {
    std::vector<ZrDbObjectId> ids;

    bool has(ZrDbObjectId id) const { return std::ranges::find(ids, id) != ids.end(); }
};

// Written by noteIfOutOfSight, emptied by forgetOnceSeen, and asked by viewportMadeOutOfSight,
// which compares the view of the sheet with the one noted here.
struct MadeOutOfSight {
    ZrDbObjectId entity;
    pview sheet; // as it was seen then
};

void noteIfOutOfSight(ZrDbObjectId made)
{
    // There may be no viewport at all: addFloatingViewport can have refused it.
    if (const ZrViewport* const viewport = findvport(made); viewport && !viewport->isOnScreen())
        GetDocGlobals()->part<MadeOutOfSight>() = {made, swinddata->to_pview()};
}

void forgetOnceSeen(const ZrViewport& viewport)
{
    if (MadeOutOfSight& made = GetDocGlobals()->part<MadeOutOfSight>();
        made.entity == viewport.vportEntityId())
        made = {};
}

// True only while the constructor of EachViewportShown adds viewports; freeWindows then answers 1
// each time, and isFull never stops it.
bool isUnlimited = false;

int freeWindows() // less than none: MAXACTVP is smaller now
{
    // With MAXACTVP lowered to 4 while 6 are counted this gives -2, and followViewportEntities
    // closes two.
    return isUnlimited ? 1 : activeHeader()->maxactvp() - zredNumberOfViewports();
}

bool isFull()
{
    return freeWindows() <= 0;
}

// The one that was worked in longest ago; rather one that can't be seen.
void closeOldest(WaitingViewports& waiting)
{
    ZrViewport* oldest = nullptr;
    // The list starts with the one in use, so a later one replaces an earlier one, except that one
    // on the screen never replaces one out of sight. With A seen, B unseen, C seen the choice is
    // B; with all three seen it is C.
    for (ZrViewport* each = windlist; each; each = each->next())
        if (!each->isPaperspace() && (!oldest || oldest->isOnScreen() || !each->isOnScreen()))
            oldest = each;
    if (!oldest)
        return;
    // The id is taken and the view written while the viewport still exists. When its turn comes
    // again, it opens with the view it had.
    waiting.ids.push_back(oldest->vportEntityId());
    keepFloatingViewport(*oldest);
    close(oldest);
}

void showSheet()
{
    ZrViewport& sheet = *swinddata;
    if (const ZrDisplay* const display = sheet.display()) // not the tile that was there before
        sheet.SetWindowBounds(0, 0, display->width() - 1, display->height() - 1);
    sheet.SetPaperspaceDefaults();
    const ZrDbObjectPointer<ZrDbViewport> entity(sheetEntity());
    if (entity) {
        sheet.scatterVport(*entity);
        // The entity may bring a part of the window and a twist; the sheet always fills its window
        // and lies straight.
        sheet.settings().lowerLeft = {0, 0};
        sheet.settings().upperRight = {1, 1};
        sheet.settings().view.twist = 0;
    } else {
        // The current viewport is the sheet here, because loadViewportsOfLayout has made it so
        // just before.
        resetDraftingAids(GetCurVP()->settings());
        sheet.settings().view.height *= roomAroundPaper;
    }
    sheet.InitFromViewDescriptor(false, sheet.index() >= 0);
}

// World coordinates on a sheet that has never been shown.
void useUcsOfSheet()
{
    const ZrDbObjectPointer<ZrDbViewport> entity(sheetEntity());
    // Only the plane is replaced, the rest of psps stays. writeSheet puts the same plane back into
    // the entity.
    static_cast<ZrDbUcsPlane&>(psps) = entity ? readUcs(*entity) : ZrDbUcsPlane();
}

void writeSheet(ZrDbViewport& entity, const ZrViewport& sheet)
{
    sheet.gatherVport(entity);
    writeUcs(entity, psps);
    const pview& view = sheet.settings().view;
    // The frame of the sheet's entity is the same as its view: a view 200 high with an aspect
    // ratio of 1.5 gives a frame of 300 by 200. fitStoredSheet reads the aspect ratio from that
    // frame again.
    entity.setCenterPoint({view.centre.x, view.centre.y, 0});
    entity.setHeight(view.height);
    entity.setWidth(view.height * sheet.settings().aspectRatio);
}

// What a sheet gets by itself when it is shown or left for the first time.
struct MadeForSheets {
    enum Kind { View, FirstViewport };
    // Entries stay when the entity is undone. A pair that is already known therefore tells
    // noteMade that it is being made once more.
    std::set<std::pair<ZrDbObjectId, Kind>> known;
};

// Where U has taken the one before, REDO would bring that one, too.
void noteMade(MadeForSheets::Kind kind)
{
    if (!GetDocGlobals()->part<MadeForSheets>().known.emplace(curDwg->currentSpaceId(), kind).second)
        curDocUndoController()->endRedo();
}

void keepSheet(ZrViewport& sheet)
{
    const ZrDbObjectId known = sheetEntity();
    if (known.isNull()) {
        auto* const entity = new ZrDbViewport;
        writeSheet(*entity, sheet);
        // The entity has an id only once it is in the drawing, so the sheet learns it afterwards.
        apndrZrDbEntity(entity, true);
        sheet.setVportEntityId(entity->objectId()); // layers may look different there
        noteMade(MadeForSheets::View);
    } else if (ZrDbViewport* entity = nullptr; zrdbForceOpenObjectOnLockedLayer(entity, known) == Zorv::eOk) {
        writeSheet(*entity, sheet);
        entity->close();
    }
}
} // namespace

bool isSheetItself(const ZrDbObject* object)
{
    const auto* const viewport = ZrDbViewport::cast(object);
    return viewport && viewport->number() == 1;
}

int countViewsOnSheets()
{
    int count = 0;
    for (const ZrDbObjectId id : curDwg->getViewportArray()) {
        const ZrDbObjectPointer<ZrDbViewport> view(id);
        count += view && !isSheetItself(view.object());
    }
    return count;
}

ZrDbObjectIdArray viewportsOfLayout(const ZrDbDatabase* drawing)
{
    if (!drawing)
        drawing = curDwg;
    const ZrDbObjectPointer<ZrDbLayout> layout(
        drawing ? ZrDbLayoutManagerImp::getLayoutIdFromBTR(drawing->paperSpaceId()) : ZrDbObjectId());
    return layout ? layout->getViewportArray() : ZrDbObjectIdArray();
}

// The first match counts, and entities that can't be opened are passed over. Null if none has the
// number.
static ZrDbObjectId withNumber(int number, const ZrDbObjectIdArray& viewports)
{
    for (const ZrDbObjectId id : viewports)
        if (const ZrDbObjectPointer<ZrDbViewport> entity(id); entity && entity->number() == number)
            return id;
    return {};
}

ZrDbObjectId vportEntityId(const ZrDbDatabase* drawing, int number)
{
    return withNumber(number, viewportsOfLayout(drawing));
}

void fitStoredSheet(ZrDbObjectId id, const DisplayRect& paper)
{
    const ZrDbObjectPointer<ZrDbLayout> layout(id);
    ZrDbViewport* sheet = nullptr;
    const ZrDbObjectId known = layout ? withNumber(kSheet, layout->getViewportArray()) : ZrDbObjectId();
    // A layout that was never shown has no such entity; showSheet sets up its view when it is.
    if (known.isNull() || zrdbForceOpenObjectOnLockedLayer(sheet, known) != Zorv::eOk)
        return;
    const bool hasShape = sheet->width() > 0 && sheet->height() > 0; // damaged drawings have others
    const double aspect = hasShape ? sheet->width() / sheet->height() : 1;
    // The paper must fit both ways. Paper of 297 by 210 in a window twice as wide as high needs
    // max(210, 148.5), so the height becomes 222.18 and the width 444.36; in a square window the
    // width decides, and it is 314.226.
    const double height = roomAroundPaper * std::max(paper.height(), paper.width() / aspect);
    const ZrGePoint2d middle = paper.centre();
    sheet->setViewCenterPoint(middle);
    sheet->setViewHeight(height);
    sheet->setCenterPoint({middle.x, middle.y, 0});
    sheet->setHeight(height);
    sheet->setWidth(height * aspect);
    sheet->close();
}

bool loadViewports()
{
    if (!isTileModeOn()) {
        // The plane is read here and not in loadViewportsOfLayout, which has no such step for
        // those who call it directly.
        useUcsOfSheet();
        return loadViewportsOfLayout();
    }
    if (loadTiles(activeTiles, true))
        return true;
    if (ZrViewport* const viewport = GetCurVP()) {
        viewport->MaxInit();
        viewport->InitializeScaling();
    }
    return false;
}

void storeViewports()
{
    if (isTileModeOn())
        rebuildActiveVports();
    else
        keepViewsOfViewports();
}

bool loadViewportsOfLayout()
{
    if (!curDwg || !swinddata)
        return false;
    setCurrentViewport(swinddata);
    showSheet();
    WaitingViewports& waiting = GetDocGlobals()->part<WaitingViewports>();
    // The list may still hold ids of the layout that was shown before.
    waiting.ids.clear();
    // A refusal has several reasons, and only lack of room makes an id wait. Once it is full,
    // those that are off get in as well; addFloatingViewport refuses them later, and
    // followViewportEntities takes them out.
    for (const ZrDbObjectId id : viewportsOfLayout())
        if (!addFloatingViewport(id) && isFull())
            waiting.ids.push_back(id);
    const ZrDbHeader* const header = activeHeader();
    // keepViewsOfViewports has stored this number, so the user finds himself in the viewport that
    // he left. Without it the sheet stays in front.
    if (ZrViewport* const last = findvport(header->topvpind()); last && last != windlist)
        topwind1(last);
    setCurrentViewport(windlist);
    setGenerationList();
    followSpace();
    return true;
}

ZrViewport* addFloatingViewport(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbViewport> entity(id);
    // Refused are the sheet itself, entities that are off or have no area, those that already have
    // a viewport, and everything when it is full.
    if (!entity || entity->number() == kSheet || !isShown(*entity) || findvport(id) || isFull())
        return nullptr;
    if (!entity->nonRectClipEntityId().isErased()) {
        const ZrDbImpDatabase::Quiet quiet(curDwg->imp()); // no change of the user's
        watchOutline(*entity);
    }
    const OverrideCurrentVp current(swinddata);
    ZrViewport* const viewport = appendTile();
    // The number that it has so far must not count as taken in the search that follows.
    viewport->setWindowNumber(0);
    // An entity with number 5 keeps it if no viewport has 5. A copy of it, or a new one with
    // number 0, gets the next free number; keepFloatingViewport writes back what the viewport has.
    const bool isFree = entity->number() > kSheet && !findvport(entity->number());
    viewport->setWindowNumber(static_cast<short>(isFree ? entity->number() : nextwid()));
    viewport->scatterVport(*entity);
    viewport->InitFromViewDescriptor(false, false);
    // The newest one comes directly after the sheet; viewportMadeOutOfSight looks for it there.
    putBehindSheet(viewport);
    ZrViewportReactorMgr::instance().notify(&ZrViewportReactor::zrZrViewportViewInitialized, viewport);
    return viewport;
}

EachViewportShown::EachViewportShown()
{
    // The limit comes back even if adding one throws.
    const ZrScopeGuard limitedAgain([] { isUnlimited = false; });
    isUnlimited = true;
    for (const ZrDbObjectId id : GetDocGlobals()->part<WaitingViewports>().ids)
        if (addFloatingViewport(id))
            m_added.push_back(id);
}

EachViewportShown::~EachViewportShown()
{
    WaitingViewports& waiting = GetDocGlobals()->part<WaitingViewports>();
    for (const ZrDbObjectId id : m_added) {
        // Looked up again by id, since it may have been closed in the meantime. Its view isn't
        // written back here.
        if (ZrViewport* const viewport = findvport(id))
            close(viewport);
        // The constructor leaves the ids in the list, but followViewportEntities may have taken
        // some out since.
        if (!waiting.has(id))
            waiting.ids.push_back(id);
    }
    if (!m_added.empty())
        setGenerationList();
}

static void (*exchangeViews)() = [] {};

void exchangeViewsWhileKept(void (*exchange)())
{
    exchangeViews = exchange;
}

void keepViewsOfViewports()
{
    if (!curDwg || isTileModeOn() || !windlist)
        return;
    // The guard calls the same function now and at the end, so an exchange has to be its own
    // reverse, as a swap is.
    const ZrScopeGuard asTheyBelong(exchangeViews, exchangeViews);
    keepViewportUcs();
    // loadViewportsOfLayout looks for this number to put the same viewport in front again.
    curDwg->setTopvpind(windlist->windowNumber());
    for (ZrViewport* each = windlist; each; each = each->next())
        if (each->isPaperspace())
            keepSheet(*each);
        else
            keepFloatingViewport(*each);
}

static auto placesSeenIn(const ZrDbViewport& view)
{
    // Frame, layers and light are left out: a change in them alone doesn't count as a changed
    // view.
    return std::tuple(view.viewHeight(), view.viewCenterPoint(), view.viewTwist(), view.viewDirection(),
                      view.target());
}

// Views have their own undo: who takes back that he left a viewport still sees there what he saw. A locked
// layer keeps the frame where it is, not what is seen in it. Where nothing was changed there, the entity may
// know better: a program has set its view, and the screen hasn't followed yet.
void keepFloatingViewport(const ZrViewport& viewport)
{
    if (viewport.isKept())
        return;
    ZrDbViewport* entity = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(entity, viewport.vportEntityId()) != Zorv::eOk)
        return;
    const auto before = placesSeenIn(*entity);
    // Undo is off only while the view is written; it must be on again before anything else happens
    // to the entity.
    entity->disableUndoRecording(true);
    viewport.gatherVport(*entity);
    entity->disableUndoRecording(false);
    std::optional<ZrDbImpDatabase::Quiet> nothingToFollow;
    // Only after writing can the two be compared. The quiet, if there is one, outlives close(), so
    // a write that moved nothing isn't taken for a change of the user's.
    if (placesSeenIn(*entity) == before)
        nothingToFollow.emplace(curDwg->imp());
    entity->close();
}

void keepChangedViews()
{
    if (!curDwg || isTileModeOn())
        return;
    const ZrScopeGuard asTheyBelong(exchangeViews, exchangeViews);
    keepViewportUcs();
    // Unlike keepViewsOfViewports this leaves out the sheet and the number of the viewport in use.
    for (const ZrViewport* each = windlist; each; each = each->next())
        if (each->isFloating())
            keepFloatingViewport(*each);
}

[[maybe_unused]] static const bool areViewsKept = blocksRest.follow(keepChangedViews);

static TileArea sheetWithin(double marginShare)
{
    DisplayRect sheet = printableArea();
    // Without known paper the limits of the sheet serve instead.
    if (!(sheet.width() > 0)) {
        const ZrGePoint2d low = curDwg->plimmin(), high = curDwg->plimmax();
        sheet = {low.x, low.y, high.x, high.y};
    }
    // One margin for all four sides: a sheet of 200 by 300 with a share of 0.05 loses 10 on each
    // and leaves 180 by 280.
    const double margin = marginShare * std::min(sheet.width(), sheet.height());
    return {sheet.xMin + margin, sheet.yMin + margin, sheet.xMax - margin, sheet.yMax - margin};
}

TileArea usableSheet()
{
    return sheetWithin(0.05); // of the shorter side
}

TileArea printedSheet()
{
    return sheetWithin(5e-6); // a frame on the very edge may count as outside
}

static ZrDbObjectIdArray layersHiddenInNewViewports()
{
    ZrDbObjectIdArray hidden;
    for (SymUtil::Iterator each(SymUtil::kLayer, curDwg,
                                SymUtil::Iterator::kPattern | SymUtil::Iterator::kDependentsToo, L"*");
         !each.done(); each.step())
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(each.getRecordId()); layer && layer->VPDFLT())
            hidden.append(each.getRecordId());
    return hidden;
}

// Who has just looked at an empty place of the model wants to see the drawing on a new sheet all the same.
static void showDrawingIfNothingIsSeen(pview& view, double aspectRatio)
{
    const ViewProjection projection(view, aspectRatio);
    const DisplayRect window = DisplayRect::around(view.centre, view.height * aspectRatio, view.height);
    std::optional<DisplayRect> all;
    ZrDbQuickSpaceIterator walk;
    FrozenLayers frozen;
    ZrDbExtents own;
    for (walk.setSpace(curDwg->modelSpaceId()); walk.currentStub(); walk.nextStub()) {
        // What is frozen, or has no extents, can't be seen and doesn't count.
        const ZrDbEntity* const entity = frozen.hide(walk.currentStub()) ? nullptr : walk.impEntity();
        if (!entity || entity->getGeomExtents(own) != Zorv::eOk)
            continue;
        ZrDbExtents seen;
        // A box along the axes of the model may stand askew in the view, so its corners are
        // projected and a new box is drawn round them.
        for (const ZrGePoint3d& corner : zr::cornersOf(own.minPoint(), own.maxPoint()))
            seen.grow(projection.toDisplay(corner));
        const DisplayRect box{seen.minPoint().x, seen.minPoint().y, seen.maxPoint().x, seen.maxPoint().y};
        // One entity in the window is enough, and the view stays as it is. So it does in
        // perspective as soon as anything is there.
        if (projection.isPerspective() || box.meets(window))
            return;
        all = all ? all->united(box) : box;
    }
    constexpr double withMargin = 1.05;
    if (!all)
        return;
    view.centre = all->centre();
    // Entities of 400 by 100 in a viewport twice as wide as high need max(100, 200), with the
    // margin 210. A single point has no height: then only the centre moves.
    if (const double height = std::max(all->height(), all->width() / aspectRatio); height > 0)
        view.height = height * withMargin;
}

ZrDbObjectId newSheetViewport(const TileArea& area, ZrDbObjectId tile)
{
    // Without a tile given, the first of the active ones is taken.
    if (const std::vector<ZrDbObjectId> tiles = getVpRecsByName(activeTiles); tile.isNull() && !tiles.empty())
        tile = tiles.front();
    const ZrDbObjectPointer<ZrDbViewportTableRecord> model(tile);
    if (!model || !(area.width() > 0 && area.height() > 0))
        return {};
    ZrViewport seen;
    seen.scatterVpRec(*model);
    pview& view = seen.settings().view;
    // Nothing that the tile showed may be cut off at the sides. A tile twice as wide as high on a
    // square area gets factor 2: its whole width fits, with more above and below. On a wider area
    // the factor stays 1.
    view.height *= std::max(1., seen.settings().aspectRatio * area.height() / area.width());
    showDrawingIfNothingIsSeen(view, area.width() / area.height());
    auto* const entity = new ZrDbViewport;
    entity->setDatabaseDefaults(curDwg);
    seen.gatherVport(*entity);
    if (!model->sunId().isNull())
        entity->setSun(newSun(curDwg, model->sunId()));
    entity->setAnnotationScale(curDwg->cannoscaleId());
    // No number yet: addFloatingViewport picks a free one when it shows the entity.
    entity->setNumber(0);
    entity->setCenterPoint({(area.x0 + area.x1) / 2, (area.y0 + area.y1) / 2, 0});
    entity->setWidth(area.width());
    entity->setHeight(area.height());
    entity->freezeLayersInViewport(layersHiddenInNewViewports());
    return apndrZrDbEntity(entity, true) == 0 ? entity->objectId() : ZrDbObjectId();
}

void makeFirstViewport()
{
    bool isOld = false;
    if (const ZrDbObjectPointer<ZrDbLayout> layout(shownLayout()); layout)
        isOld = layout->impSettings()->isDrawnOnUnknownPaper();
    // The sheet's own entity counts here, too. Once keepSheet has stored it, no first viewport is
    // made, even if the user has erased all the others.
    if (isOld || !viewportsOfLayout().isEmpty() || !getSysVarInt(L"LAYOUTCREATEVIEWPORT"))
        return;
    newSheetViewport(usableSheet());
    noteMade(MadeForSheets::FirstViewport);
}

// As they were made, in whichever order they are entered.
static void stackViewports()
{
    std::vector<ZrViewport*> shown;
    // The order comes from the layout and not from windlist, which changes whenever another
    // viewport is entered.
    for (const ZrDbObjectId id : viewportsOfLayout())
        if (ZrViewport* const each = findvport(id); each && !each->isPaperspace() && each->display())
            shown.push_back(each);
    if (!shown.empty())
        shown.front()->display()->stackOnSheet(shown);
}

void followViewportEntities()
{
    if (!curDwg || isTileModeOn() || !swinddata)
        return;
    std::vector<ZrViewport*> changed;
    for (ZrViewport *each = windlist, *next = nullptr; each; each = next) {
        // Taken beforehand, because close() frees the viewport.
        next = each->next();
        const ZrDbObjectPointer<ZrDbViewport> entity(each->isPaperspace() ? sheetEntity()
                                                                          : each->vportEntityId());
        if (each->isPaperspace()) {
            // The sheet follows only its frozen layers. Its view belongs to the screen and isn't
            // read from the entity here.
            if (each->followFrozenLayers(entity.object()))
                changed.push_back(each);
        } else if (!entity || !isShown(*entity))
            close(each);
        else if (each->followEntity(*entity))
            changed.push_back(each);
    }
    // Whoever makes a viewport, or switches one on, wants to see it.
    WaitingViewports& waiting = GetDocGlobals()->part<WaitingViewports>();
    for (int tooMany = -freeWindows(); tooMany > 0; --tooMany)
        closeOldest(waiting);
    const auto show = [&](ZrDbObjectId id) {
        if (ZrViewport* const added = addFloatingViewport(id))
            changed.push_back(added);
    };
    for (const ZrDbObjectId id : viewportsOfLayout()) {
        const ZrDbObjectPointer<ZrDbViewport> entity(id);
        // Already shown, off or gone: such an id has nothing to wait for.
        if (!entity || entity->number() == kSheet || !isShown(*entity) || findvport(id)) {
            std::erase(waiting.ids, id);
        } else if (!waiting.has(id)) {
            // The one that makes room joins the waiting ones. When the loop comes to its id, it
            // isn't taken for new and doesn't push out another.
            if (isFull())
                closeOldest(waiting);
            show(id);
            noteIfOutOfSight(id);
        }
    }
    // A copy is walked, since ids leave the list on the way.
    for (const ZrDbObjectId id : std::vector(waiting.ids))
        if (!isFull()) {
            std::erase(waiting.ids, id);
            show(id);
        }
    // closeOldest may have closed some that were noted as changed. The pointers are only compared
    // with those in the list and not followed, as they may lead nowhere.
    std::erase_if(changed, [](const ZrViewport* each) {
        const ZrViewport* listed = windlist;
        while (listed && listed != each)
            listed = listed->next();
        return !listed;
    });
    setGenerationList();
    if (!changed.empty())
        stackViewports();
    for (ZrViewport* const each : changed) {
        const OverrideCurrentVp current(each);
        if (!each->isPaperspace())
            each->InitFromViewDescriptor(false, each->index() >= 0);
        regenerate(What::View);
    }
    keepChangedViews(); // programs find a new one by the number that its entity has
}

// While the view goes on changing.
static bool serveForNow(const ShownFaces& faces, const SeenWindow& seen)
{
    constexpr double slack = 1.2; // a picture so much larger still looks sharp
    DisplayRect filled = faces.place();
    // One pixel more on each side, so that rounding at the edge doesn't make the faces look too
    // small.
    filled = {filled.xMin - seen.pixel, filled.yMin - seen.pixel, filled.xMax + seen.pixel,
              filled.yMax + seen.pixel};
    // It holds both ways: with a pixel of 0.1 now, faces made for 0.11 or 0.09 serve, those for
    // 0.13 or 0.08 don't.
    return faces.pixel <= slack * seen.pixel && seen.pixel <= slack * faces.pixel &&
           filled.contains(seen.window);
}

bool hasOldFaces(const ZrViewport& viewport)
{
    const ShownFaces* const faces = viewport.regenMarks().faces.get();
    const SeenWindow seen(viewport);
    // Without faces nothing can be old. While the wheel turns the looser test applies, so that not
    // every step fills them again.
    return faces && !(activity().zoomsByWheel ? serveForNow(*faces, seen) : faces->fits(seen));
}

void placeViewports()
{
    if (isTileModeOn())
        return;
    stackViewports();
    for (ZrViewport* each = windlist; each; each = each->next()) {
        // What lies outside the visible part of the sheet keeps its mark as made out of sight,
        // because forgetOnceSeen comes after this.
        if (each->isPaperspace() || !each->ClipViewport() || !each->display())
            continue;
        forgetOnceSeen(*each);
        each->display()->winReopen(*each);
        if (each->ViewOK()) {
            each->RecomputeVP();
            each->display()->winUpdate(*each);
            // Added to the mark and not put in its place: a refresh that is already due must not
            // get lost.
            each->regenMarks().needsRefresh |= hasOldFaces(*each);
        } else {
            each->RecalculateScaling();
            each->regenMarks().needsRefresh = true;
        }
    }
    applyNonRectVPClips();
}

// With a higher limit waiting viewports appear at once, with a lower one the oldest close. The
// initialiser does the registering; the value itself isn't read.
[[maybe_unused]] static const bool showsWaitingOnes =
    whenVariableChanges(L"MAXACTVP", followViewportEntities);

ZrViewport* viewportMadeOutOfSight()
{
    const MadeOutOfSight& made = GetDocGlobals()->part<MadeOutOfSight>();
    ZrViewport* const newest = swinddata->next();
    // The note no longer holds when another viewport has been added, this one has come into sight,
    // or the sheet has been zoomed or moved since.
    const bool isMeant = newest && !newest->isOnScreen() && newest->vportEntityId() == made.entity &&
                         isPviewIdentical(swinddata->to_pview(), made.sheet);
    return isMeant ? newest : nullptr;
}

ZrViewport* findvport(ZrDbObjectId entity)
{
    // A null id finds nothing; otherwise it would match a viewport that has no entity yet.
    ZrViewport* each = entity.isNull() ? nullptr : windlist;
    while (each && each->vportEntityId() != entity)
        each = each->next();
    return each;
}

ZrDbObjectId zredGetCurViewportObjectId()
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport && !isTileModeOn() ? viewport->vportEntityId() : ZrDbObjectId();
}
