/*
 * Answers requests of other code about the windows of the current drawing: which viewport and
 * space are current, what they show, where a pixel lies, and which layers need drawing anew. The
 * functions share global state, above all the current viewport from GetCurVP, the drawing curDwg
 * and the coordinate system csps. Restoring a view uses several of them in a fixed order:
 * zredRestoreCurrentView first changes to the right space, then restores layers and annotation
 * scale, and at last calls zredSetCurrentView. The order counts, because restoreContent decides by
 * the space it finds whether layers change for one viewport or for the drawing.
 */
#include "window/viewport_services.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "coordinates/status_line.h"
#include "database/annotation_scales.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayerStateManager.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbSymbolTable.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "display/display_queue.h"
#include "display/pixel_conversions.h"
#include "documents/DocumentActivity.h"
#include "drawcontext/viewport_styles.h"
#include "geometry/matrices.h"
#include "notices/editor_notices.h"
#include "regeneration/layer_colours.h"
#include "regeneration/regenerate.h"
#include "regeneration/space_segments.h"
#include "runtime/resbuf.h"
#include "undo/undo_records.h"
#include "variables/system_variables.h"
#include "viewports/annotation_scale.h"
#include "viewports/current_ucs.h"
#include "viewports/kept_viewports.h"
#include "viewports/layout_viewports.h"
#include "viewports/perspective.h"
#include "viewports/space_switch.h"
#include "viewports/stored_view.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_borders.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_records.h"
#include "viewports/ZrViewport.h"
#include "window/message_names.h"
#include "window/tile_mode.h"
#include "window/view_change.h"

namespace
{
constexpr int kSheet = 1;
constexpr double kTolerance = 1e-6;

// False without a drawing, too, so callers that begin with it need no test of curDwg.
bool isLayout()
{
    return curDwg && !isTileModeOn();
}

ZrDbObjectId idOf(const ZrViewport* viewport)
{
    return viewport && curDwg ? viewport->recordId() : ZrDbObjectId();
}

bool isSame(double a, double b)
{
    return std::abs(a - b) < kTolerance;
}

// Neither the change nor a refusal is told on the command line.
template <class Change> bool switchSpaceQuietly(const Change& change)
{
    // Remembered so that the guard restores what it found: a caller that had messages turned off
    // keeps them off.
    ZrDocGlobals& globals = *GetDocGlobals();
    const bool tells = globals.messagesAreDisplayed();
    const ZrScopeGuard quiet([&] { globals.enableMessageDisplay(false); },
                             [&] { globals.enableMessageDisplay(tells); });
    keepTileOrderForUndo(0);
    return change();
}

} // namespace

// Viewports

Zorv::ErrorStatus zredSetCurrentVPort(int number)
{
    const ZrViewport* const now = GetCurVP();
    if (!now)
        return Zorv::eBadArgument;
    // Stands before the refusals, so asking for the viewport that is current succeeds even while
    // changes are locked.
    if (number == now->windowNumber())
        return Zorv::eOk;
    // The sheet of a layout isn't entered by its number, but through zredPspace. In tile mode the
    // number 1 is not refused here.
    if (workingInPaperSpace() || windlocked() || (number == kSheet && isLayout()))
        return ViewportStatus::CannotChange;
    ZrViewport* const wanted = findvport(number);
    if (!wanted)
        return Zorv::eBadArgument;
    zredSendSysVarWillChange(L"CVPORT");
    const bool done = topwind(wanted);
    // Sent after a failure as well, with the outcome, so each notice of a coming change gets its
    // counterpart.
    zredSendSysVarChanged(L"CVPORT", done);
    return done ? Zorv::eOk : ViewportStatus::CannotChange;
}

Zorv::ErrorStatus zredSetCurrentVPort(const ZrDbViewport* viewport)
{
    return viewport ? zredSetCurrentVPort(viewport->number()) : Zorv::eBadArgument;
}

ZrDbObjectId zredActiveViewportId()
{
    return idOf(GetCurVP());
}

ZrDbObjectId zredViewportIdFromNumber(int number)
{
    // Where no viewport is found, idOf turns that into a null id.
    return idOf(findvport(number));
}

Zorv::ErrorStatus zredPspace()
{
    if (!isLayout())
        return Zorv::eBadArgument;
    if (!workingInPaperSpace())
        switchSpaceQuietly(enterSheetOfLayout);
    return Zorv::eOk;
}

Zorv::ErrorStatus zredPspace(const ZrDbDatabase* database)
{
    // Only the current drawing can change its space; another database is refused, not made
    // current.
    return database && database == curDwg ? zredPspace() : Zorv::eBadArgument;
}

Zorv::ErrorStatus zredMspace()
{
    if (!isLayout())
        return Zorv::eBadArgument;
    // Already in the model, the left side is true, and nothing is switched. Otherwise the result
    // of the switch decides.
    return !workingInPaperSpace() || switchSpaceQuietly(enterModel) ? Zorv::eOk : ViewportStatus::NoneToEnter;
}

Zorv::ErrorStatus zredMspace(const ZrDbDatabase* database)
{
    return database && database == curDwg ? zredMspace() : Zorv::eBadArgument;
}

short zredGetCurVportCircleSides()
{
    const ZrViewport* const viewport = GetCurVP();
    // The value is the zoom percentage for circles, not a number of sides; 0 means that there is
    // no current viewport.
    return viewport ? viewport->settings().circleZoomPercent : 0;
}

Zorv::ErrorStatus zredSetCurVportCircleSides(short percent)
{
    if (!GetDocGlobals())
        return Zorv::eNoDocument;
    ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return ViewportStatus::NoCurrentViewport;
    // Only the setting changes; no regeneration is started here.
    viewport->settings().circleZoomPercent = percent;
    return Zorv::eOk;
}

// The user's coordinate system

Zorv::ErrorStatus zredGetCurUCSInfo(ZrString& name, ZrDbObjectId& id)
{
    // Indexed by the value of ZrDb::OrthographicView, so the names must keep the order of that
    // enum.
    constexpr const wchar_t* views[] = {L"", L"Top", L"Bottom", L"Front", L"Back", L"Left", L"Right"};
    id = csps->getUcs();
    // A saved coordinate system goes by the name of its record. If that can't be opened, name
    // stays as the caller passed it, and the status tells why.
    if (!id.isNull()) {
        const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(id);
        if (record)
            name = record->getName();
        return record.openStatus();
    }
    ZrDb::OrthographicView view = ZrDb::kNotOrthographic;
    const bool isOrthographic = csps->isOrthographic(workingInPaperSpace(), view);
    // World is asked first, so a system that is orthographic as well still goes by that name. The
    // table is read only when isOrthographic has said yes.
    name = csps->isWorld() ? L"World" : isOrthographic ? views[view] : L"Unnamed";
    return Zorv::eOk;
}

// Views

Zorv::ErrorStatus zredGetCurrentView(ZrDbViewTableRecord& record)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return Zorv::eNoDocument;
    const pview view = viewport->to_pview();
    record.setHeight(view.height);
    // Only the height is kept in a view; the width follows from the shape of the viewport: 10 high
    // at a ratio of 1.5 is 15 wide.
    record.setWidth(view.height * viewport->settings().aspectRatio);
    record.setCenterPoint(view.centre);
    writeCamera(record, view);
    record.setRenderMode(view.renderMode);
    record.setIsPaperspaceView(workingInPaperSpace());
    // A view of a sheet remembers its layout and no annotation scale, one of the model the scale
    // and no layout. zredRestoreCurrentView relies on both.
    record.setLayout(workingInPaperSpace() ? zrdbLayoutManager()->findActiveLayout(false, curDwg)
                                           : ZrDbObjectId());
    // Makes zredSetCurrentView bring back the coordinate system written in the next step.
    record.setUcsAssociatedToView(true);
    writeUcs(record, *csps);
    record.setAnnotationScale(workingInPaperSpace() ? ZrString() : getSysVarString(L"CANNOSCALE"));
    return Zorv::eOk;
}

Zorv::ErrorStatus zredSetCurrentView(const ZrDbViewTableRecord* record, const ZrDbViewport* target)
{
    if (!record)
        return Zorv::eBadArgument;
    // Spans the whole function, since a target makes another viewport current on the way.
    const OverrideCurrentVp before;
    if (target) {
        ZrViewport* const viewport = findvport(target->objectId());
        if (!viewport)
            return Zorv::eBadArgument;
        setCurrentViewport(viewport);
    }
    // Made after the change to the target, as it supplies the aspect ratio for the view.
    ViewChange change;
    // Puts the wanted view into the change and keeps the one shown so far, whose style is needed
    // if the record names none.
    const pview shown = std::exchange(change.view, viewOf(*record, change.aspectRatio()));
    if (record->visualStyle().isNull()) { // it shows in any
        change.view.visualStyle = shown.visualStyle;
        change.view.renderMode = shown.renderMode;
    }
    if (!change.show())
        return Zorv::eNotApplicable;
    // Set after show, because a change of the view ends the tie to a name.
    GetCurVP()->settings().view.namedView = record->objectId(); // until the view changes
    if (record->isUcsAssociatedToView()) {
        ZrDbUcsPlane plane = readUcs(*record);
        applyUcs(plane, 1, 0, true);
    }
    return Zorv::eOk;
}

// Views of the model are seen through a viewport, those of a sheet on it, or on any other one when it is
// gone. A transparent command stays where the one below it works.
static bool goWhereViewIsSeen(bool isOfSheet, ZrDbObjectId layout)
{
    // A layout that can't be opened any more doesn't count as elsewhere, so its view settles for
    // whichever sheet is active.
    const bool isElsewhere = isOfSheet && ZrDbObjectPointer<ZrDbLayout>(layout) &&
                             layout != zrdbLayoutManager()->findActiveLayout(true, curDwg);
    if (isOfSheet == workingInPaperSpace() && !isElsewhere)
        return true;
    // Reached only when the space or the layout would have to change; a view that can be seen from
    // here is restored within another command, too.
    if (activity().commandDepth > 1)
        return false;
    if (!isOfSheet)
        return zredMspace() == Zorv::eOk;
    if (isElsewhere) { // closed again: one that nobody has looked at yet gets its paper now
        const ZrString name = ZrDbObjectPointer<ZrDbLayout>(layout)->getLayoutName();
        showLayout(name);
    } else if (isTileModeOn())
        zredSetTilemode(false);
    return zredPspace() == Zorv::eOk;
}

// What a view of the model hides isn't on paper, either.
static void tellWhatSheetsLose(const ZrLayerCache& before)
{
    // Brings the layer cache up to date first, because the loop compares it with the copy taken
    // before the change.
    updateLayerColors();
    ZrString names;
    for (int layer = 0; layer < before.count(); ++layer)
        if (const LayerLook& now = layerCache()[layer]; now.isHidden() && !before[layer].isHidden())
            names +=
                (names.empty() ? L"" : L", ") + ZrDbObjectPointer<ZrDbLayerTableRecord>(now.layer)->getName();
    if (!names.empty() && countViewsOnSheets() > 0)
        say(Message::SheetsLoseLayers, names);
}

void restoreLayersOfView(const ZrString& layerState, ZrDbObjectId viewport)
{
    if (layerState.empty())
        return;
    // A copy, not a reference, since restoring changes the cache it comes from.
    const ZrLayerCache before = layerCache();
    ZrArray<ZrString> hidden;
    // For a viewport, a list is handed over for the names of layers that stay hidden. With a null
    // id the drawing itself is meant, and no list is asked for.
    if (curDwg->getLayerStateManager()->restoreLayerState(
            layerState, viewport, viewport.isNull() ? nullptr : &hidden) == Zorv::eCurrentLayerKept)
        tellLoss(L"\n" + wordsOf(Message::CurrentStays));
    ZrString names;
    for (const ZrString& each : hidden)
        names += (names.empty() ? L"" : L", ") + each;
    if (!names.empty())
        sayLoss(Message::LayersStayHidden, names);
    if (isTileModeOn())
        tellWhatSheetsLose(before);
}

// What a view shows besides its part of the drawing: layers, and annotations for its scale.
static void restoreContent(const ZrString& layerState, const ZrString& annotationScale)
{
    // The scale is set only if its name is known, the model is current and the name differs in
    // more than case, which spares a needless change.
    if (const auto scale = annotationScaleNamed(annotationScale);
        scale && !workingInPaperSpace() && !getSysVarString(L"CANNOSCALE").equalsNoCase(annotationScale))
        BagVars::setAnnoScale(scale.get(), L"CANNOSCALE");
    // Seen through a viewport of a layout, the layers change for that viewport alone; in tile mode
    // or on the sheet, the null id stands for the drawing.
    const bool isThroughViewport = !isTileModeOn() && !workingInPaperSpace();
    restoreLayersOfView(layerState, isThroughViewport ? GetCurVP()->recordId() : ZrDbObjectId());
}

Zorv::ErrorStatus zredRestoreCurrentView(ZrDbObjectId id)
{
    ZrDbObjectPointer<ZrDbViewTableRecord> record(id);
    const bool isOfSheet = record && record->isPaperspaceView();
    const ZrDbObjectId layout = record ? record->layout() : ZrDbObjectId();
    const bool isThere = record;
    // What the steps below need is copied while the record is open, with empty values if it didn't
    // open.
    const ZrString layerState = isThere ? record->layerState() : ZrString();
    const ZrString annotationScale = isThere ? record->annotationScale() : ZrString();
    record.close(); // the drawing changes on the way
    if (!isThere || !goWhereViewIsSeen(isOfSheet, layout))
        return ViewportStatus::ViewNotRestored;
    restoreContent(layerState, annotationScale);
    record.open(id, ZrDb::kForRead);
    // Whatever goes wrong here, the caller gets the same ViewNotRestored.
    return zredSetCurrentView(record, nullptr) == Zorv::eOk ? Zorv::eOk : ViewportStatus::ViewNotRestored;
}

bool zredCompareToCurrentViewport(const ZrDbViewTableRecord* record)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !record)
        return false;
    const pview view = viewport->to_pview();
    // One matching side is enough, since the viewport may have another shape than the view: a
    // record 10 high and 20 wide matches a viewport that shows 10 by 15.
    const bool isSameSize = isSame(record->height(), view.height) ||
                            isSame(record->width(), view.height * viewport->settings().aspectRatio);
    // Besides size and centre, only direction and perspective count.
    return isSameSize && isSame(record->centerPoint().x, view.centre.x) &&
           isSame(record->centerPoint().y, view.centre.y) &&
           record->viewDirection().isEqualTo(view.direction) &&
           record->perspectiveEnabled() == ((view.mode & ViewMode::Perspective) != 0);
}

// Compares coordinate by coordinate, not by distance. Both pointers must lead to three values.
bool vec_eq(const double* a, const double* b)
{
    return isSame(a[0], b[0]) && isSame(a[1], b[1]) && isSame(a[2], b[2]);
}

// Pixels

bool zredCoordFromPixelToWorld(const ZrPoint<int>& pixel, double* world)
{
    return zredCoordFromPixelToWorld(0, pixel, world);
}

bool zredCoordFromPixelToWorld(int viewport, const ZrPoint<int>& pixel, double* world)
{
    ZrGePoint3d point;
    // Callers count rows from above, CCvPixel from below. WinNormalizeY turns one into the other,
    // and zredCoordFromWorldToPixel uses it for the way back.
    if (!CCvPixel::pixelToWorld(viewport, {pixel.x, WinNormalizeY(pixel.y)}, point))
        return false;
    // Needs room for three values and is reached only on success, so world keeps its content after
    // a failure.
    std::copy_n(point.data(), 3, world);
    return true;
}

bool zredCoordFromWorldToPixel(int viewport, const double* world, ZrPoint<int>& pixel)
{
    ZrPoint<int> place;
    if (!CCvPixel::worldToPixel(viewport, {world[0], world[1], world[2]}, place))
        return false;
    pixel = {place.x, WinNormalizeY(place.y)};
    return true;
}

// Layers

void zredRegenLayers(const ZrArray<ZrDbObjectId>& layers, int keepRegenPending, int flags)
{
    // With REGENMODE at 0 nothing happens at all, not even an update of the colours.
    if (!getSysVarInt(L"REGENMODE") || !curDwg)
        return;
    // Drops a regeneration that is due, unless the caller wants it kept.
    if (isRegenNeeded() && !keepRegenPending)
        noteRegenIsDone();
    updateLayerColors();
    // Colours are updated in any case, entities only if layers are given and the flag asks for
    // them.
    if (!layers.isEmpty() && flags & LayerRegen::DrawEntities) {
        if (flags & LayerRegen::ForgetKeptLayouts)
            forgetKeptViewports();
        if (isLayout())
            syncViewportBorders();
        // One flag for each place in the layer table. Layers at 2 and 5 make it grow to 3 and then
        // to 6 entries, with 2 and 5 set; in the other order the maximum keeps it from shrinking.
        // Layers that can't be opened are passed over.
        std::vector<bool> changed;
        for (const ZrDbObjectId id : layers)
            if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id); layer) {
                const auto place = static_cast<std::size_t>(layer->tableIndex());
                changed.resize(std::max(changed.size(), place + 1));
                changed[place] = true;
            }
        drawLayersAnew(changed);
        umode(UndoMode::Regenerate, nullptr, 0, 1);
    }
    modeline();
}

static bool isOverriddenIn(ZrDbObjectId viewport, const ZrArray<ZrDbObjectId>& layers)
{
    // While the provider is disabled, overrides don't count, whatever the layers hold.
    return getVPStyleProvider()->isEnabled() && std::ranges::any_of(layers, [=](ZrDbObjectId id) {
               const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id);
               return layer && layer->hasOverrides(viewport);
           });
}

void zredRegenLayersForOneVP(const ZrArray<ZrDbObjectId>& layers, ZrDbObjectId id, int, bool onlyOverridden)
{
    if (!getSysVarInt(L"REGENMODE") || !isLayout() || layers.isEmpty())
        return;
    generateQueuedGraphics(false); // viewports may have changed, too
    // An erased id stands for the active viewport.
    ZrViewport* const viewport = findvport(id.isErased() ? zredActiveViewportId() : id);
    // With onlyOverridden, a viewport is left alone unless at least one of the layers looks
    // different in it.
    if (!viewport || (onlyOverridden && !isOverriddenIn(viewport->vportEntityId(), layers)))
        return;
    // Has to stay in scope during the call below, which regenerates the viewport that is current.
    const OverrideCurrentVp current(viewport);
    regenerate(What::Viewport);
}

bool zredRegenPending()
{
    return isRegenNeeded();
}
