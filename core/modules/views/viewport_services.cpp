/*
 * Answers questions about viewports and acts on them: it converts places and pixels, reads and
 * sets the coordinate system, makes preview pictures and swaps the tiles for a single viewport.
 * Many functions start from GetCurVP() or findvport() and settle the case without a viewport
 * before they read its scale, projection or settings. The zredTrans functions return
 * ListStatus::Normal whether or not a viewport was there, so their status doesn't prove that a
 * result was written. Coordinate systems are read from csps and changed through applyUcs().
 */
#include "modules/views/viewport_services.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <tuple>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "blocks/block_preview.h"
#include "clipboard/screenshots.h"
#include "commandline/command_line.h"
#include "coordinates/status_line.h"
#include "database/annotation_scales.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayerStateManager.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbSymbolTable.h"
#include "database/ZrDbViewport.h"
#include "display/display_queue.h"
#include "display/pixel_conversions.h"
#include "display/preview_images.h"
#include "display/ZrDisplay.h"
#include "documents/CContextSwitch.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/CTool.h"
#include "drawcontext/viewport_styles.h"
#include "files/thumbnail.h"
#include "geometry/matrices.h"
#include "gi/ZrGiWorldDraw.h"
#include "graphics/renderer.h"
#include "graphics/vrel.h"
#include "modules/views/viewport_conversions.h"
#include "pal/View.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/layer_colours.h"
#include "runtime/resbuf.h"
#include "runtime/ZrPoint.h"
#include "throat/command_state.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "viewports/current_paper.h"
#include "viewports/current_ucs.h"
#include "viewports/kept_viewports.h"
#include "viewports/layout_viewports.h"
#include "viewports/perspective.h"
#include "viewports/private/viewport_state.h"
#include "viewports/stored_view.h"
#include "viewports/tiles.h"
#include "viewports/view_history.h"
#include "viewports/view_scale.h"
#include "viewports/view_transforms.h"
#include "viewports/viewport_borders.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_records.h"
#include "viewports/viewport_ucs.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"
#include "viewports/ZrViewportUiHost.h"
#include "views/kept_tiles.h"
#include "window/dynamic_input_pause.h"
#include "window/private/view_members.h"
#include "window/tile_mode.h"
#include "window/tools.h"
#include "window/view_change.h"
#include "window/viewport_label.h"
#include "window/viewport_services.h"
#include "window/ZrApView.h"
#include "window/ZrApViewImp.h"
#include "window/ZrDocumentControl.h"

namespace
{

// Serves the two getters for the current viewport. The viewport may be null; the functions passed
// in then write 0 to both numbers, and the null that is returned tells the caller why.
ZrViewport* ofCurrent(double& x, double& y, void (*get)(const void*, double&, double&))
{
    ZrViewport* const viewport = GetCurVP();
    get(viewport, x, y);
    return viewport;
}
} // namespace

Zorv::ErrorStatus zredMspaceModelDoc()
{
    return zredMspace(); // no viewport shows a documentation
}

Zorv::ErrorStatus zredGetCurrentUCS(ZrGeMatrix3d& toWorld)
{
    // csps is read through below, so a missing document is answered first, and toWorld stays as it
    // was.
    if (!GetDocGlobals())
        return Zorv::eNothingThere;
    toWorld = csps->toWorld();
    return Zorv::eOk;
}

const ZrDbUcsPlane& zrediGetCurUcs(ZrDbUcsPlane& plane)
{
    // The reference returned is to the caller's own object, which now holds a copy; later changes
    // of the current system don't reach it.
    return plane = *csps;
}

Zorv::ErrorStatus zredRestorePreviousUCS()
{
    ZrDbUcsPlane previous;
    if (!previousUcs(previous))
        return Zorv::eNotApplicable;
    // The elevation in force now is carried over, so going back changes the system but not the
    // elevation the user works at.
    previous.setLocalElevation(csps->localElevation());
    // The remembered system is given up once it has been read. Unlike zredSetCurrentUCS(), this
    // function doesn't remember the system it leaves.
    forgetPreviousUcs();
    applyUcs(previous, 1, 0, true);
    return Zorv::eOk;
}

void zrForceCurViewportPerspective()
{
    ViewChange change;
    // A view already in perspective is left alone, so intoPerspective() isn't applied on top of
    // itself and a second call changes nothing.
    if (!GetCurVP() || change.view.mode & ViewMode::Perspective)
        return;
    change.view = intoPerspective(change.view, change.aspectRatio());
    change.show();
}

ZrGsView* zredGetCurGsView()
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport && viewport->is3dZrGsView() ? viewport->gsView() : nullptr;
}

bool zrInternalIsCurVPZoomUndoAvailable()
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport && viewport->settings().history.count > 0;
}

ZrDbObjectId zrInternalGetCurVPAppliedView()
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport ? viewport->settings().view.namedView : ZrDbObjectId();
}

// The unnamed number is ignored here and in the next two functions: whatever a caller passes
// there, it doesn't choose the viewport.
int zredTransWorldToScreen(long long, const double* world, int* pixel)
{
    ZrPoint<int> place;
    CCvPixel::worldToDisplaySpace({world[0], world[1], world[2]}, place);
    pixel[0] = place.x;
    pixel[1] = place.y;
    return ListStatus::Normal;
}

int zredTransScreenToWorld(int, const int* logical, double* world)
{
    if (const ZrViewport* const viewport = GetCurVP()) {
        const ZrGePoint2d display = viewport->cvsctd({logical[0], logical[1]});
        const ZrGePoint3d point = viewport->cvdtw({display.x, display.y, csps->localElevation()});
        std::copy_n(point.data(), 3, world);
    }
    return ListStatus::Normal;
}

int zredTransPixelToWorld(int, const int* pixel, double* world)
{
    zredCoordFromPixelToWorld({pixel[0], pixel[1]}, world);
    return ListStatus::Normal;
}

int zredTransPixelToLocalToWorld(int viewport, const int* pixel, double* world)
{
    // Negative numbers are passed on as 0: -1 becomes 0, while 3 stays 3.
    zredCoordFromPixelToWorld(std::max(viewport, 0), {pixel[0], pixel[1]}, world);
    return ListStatus::Normal;
}

int zredVportPixelOrigin(int number, int* origin)
{
    const ZrViewport* viewport = number < 0 ? nullptr : findvport(number);
    // UpperLeftPixel() knows only the current viewport, so the one asked for takes that place
    // while this object lives. A negative or unknown number leaves the current one in place.
    const OverrideCurrentVp current(viewport ? const_cast<ZrViewport*>(viewport) : GetCurVP());
    ZrPoint<int> corner;
    CCvPixel::UpperLeftPixel(corner);
    origin[0] = corner.x;
    origin[1] = corner.y;
    return ListStatus::Normal;
}

bool zrediPixelToWorld(int x, int y, ZrGePoint3d& world)
{
    return CCvPixel::pixelToWorld(0, {x, y}, world);
}

int zredTranformWorldToLogical(int, ZrGePoint3d& point)
{
    // The number isn't used: -1 makes the common function take the current viewport. Callers that
    // need another one must call that function themselves.
    return zredTranformWorldToLogicalCommon(-1, point);
}

// The point is taken by value because userToDisplay() converts it in place; the caller's own stays
// in user coordinates.
bool zredPointOnScreen(ZrGePoint3d user)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !userToDisplay(user.data()))
        return false;
    const DisplayRect& seen = viewport->scale().window;
    // A place on the border counts as seen. Depth isn't compared, so a point hidden behind others
    // is on the screen too.
    return user.x >= seen.xMin && user.x <= seen.xMax && user.y >= seen.yMin && user.y <= seen.yMax;
}

int zredLogicalViewSize(int& width, int& height)
{
    const ZrViewport* const viewport = GetCurVP();
    // These are the highest pixel indices, counted from 0, rather than the sizes: 800 x 600 pixels
    // give 799 and 599, and 599 is also returned.
    width = viewport ? viewport->pixelWidth() - 1 : 0;
    height = viewport ? viewport->pixelHeight() - 1 : 0;
    return height;
}

void zredGetVportPixelToDisplay(const void* viewport, double& x, double& y)
{
    x = y = viewport ? static_cast<const ZrViewport*>(viewport)->scale().displayPerPixel : 0;
}

ZrViewport* zredGetCurVportPixelToDisplay(double& x, double& y)
{
    return ofCurrent(x, y, zredGetVportPixelToDisplay);
}

void zredGetVportScreenToDisplay(const void* viewport, double& x, double& y)
{
    // The scale keeps logical units per display unit, and the reciprocal is wanted here: 4 units
    // per display unit make 0.25. One factor serves both axes.
    x = y = viewport ? 1 / static_cast<const ZrViewport*>(viewport)->scale().unitsPerDisplay : 0;
}

ZrViewport* zredGetCurVportScreenToDisplay(double& x, double& y)
{
    return ofCurrent(x, y, zredGetVportScreenToDisplay);
}

int zredGetWinNum(int x, int y)
{
    return CVPorts::getWinNum(x, WinNormalizeY(y));
}

int zredGetVisualNearestVertexOnLineSeg(const ZrArray<ZrGePoint3d>& vertices, const ZrGePoint3d& point,
                                        ZrGePoint3d& nearest, int& index)
{
    constexpr int none = 3;
    // Set before the first return, so that a caller finds -1 in both cases without an answer;
    // nearest isn't touched in them.
    index = -1;
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return none;
    // Depth is dropped, so vertices are compared as they appear in the picture. One far behind the
    // point in the world can still be the nearest.
    const auto seen = [&](const ZrGePoint3d& world) {
        const ZrGePoint3d display = viewport->cvwtd(world);
        return ZrGePoint2d(display.x, display.y);
    };
    const ZrGePoint2d place = seen(point);
    double least = 0;
    for (int i = 0; i < vertices.length(); ++i) {
        const double distance = seen(vertices[i]).distanceTo(place);
        // The negative index lets the first vertex in without a look at least, which starts at 0
        // and would beat any distance. The strict comparison keeps the earlier of equals:
        // distances 5, 2, 2 give index 1.
        if (index < 0 || distance < least) {
            index = i;
            least = distance;
        }
    }
    if (index < 0)
        return none;
    // The vertex goes back as it came, in world coordinates, with no rounding from a conversion
    // there and back.
    nearest = vertices[index];
    return 0;
}

void* zdsw_zorvDocWnd()
{
    return ZorvGetCurrentDwgView();
}

// Lines stay straight in perspective, and so do their depths: the place is found in the picture and brought
// back.
void zredGetVisualNearestPointFromLineSeg(const ZrGePoint3d& start, const ZrGePoint3d& end,
                                          const ZrGePoint3d& point, ZrGePoint3d& nearest,
                                          double& squaredDistance)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    const ZrGePoint3d from = viewport->cvwtd(start), to = viewport->cvwtd(end), seen = viewport->cvwtd(point);
    const ZrGeVector2d way(to.x - from.x, to.y - from.y), aside(seen.x - from.x, seen.y - from.y);
    const double length = way.dotProduct(way);
    // length is the square of the length in the picture, which makes the quotient a share of the
    // way. From (0, 0) to (10, 0) with the point at (4, 3) it is 40 / 100 = 0.4, so the place is
    // (4, 0) and the squared distance 9. Clamping keeps the place between the ends. A line seen
    // end-on has length 0 and yields its start instead of a division by zero.
    const double share = length > 0 ? std::clamp(aside.dotProduct(way) / length, 0., 1.) : 0;
    const ZrGePoint3d place = from + (to - from) * share;
    squaredDistance = (place.x - seen.x) * (place.x - seen.x) + (place.y - seen.y) * (place.y - seen.y);
    const ViewProjection& projection = viewport->projection();
    // The share was applied to the depth as well, but that is the depth after projection.
    // depthBefore() turns it back first, then unprojected() and cvdtw() lead to the world.
    nearest = viewport->cvdtw(projection.unprojected({place.x, place.y, projection.depthBefore(place.z)}));
}

ZrApViewImp* impViewFromDisplay(ZrDisplay* display)
{
    const ZrRgDoc* const document = display ? display->regenDocument() : nullptr;
    // Each link from the display over its document to the window may be missing, and a null at one
    // of them becomes the answer.
    const auto* const imp =
        document ? static_cast<ZrApDocImpDocument*>(ZrApDocImpDocument::fromIZrRgDoc(document)) : nullptr;
    return imp ? imp->viewImp() : nullptr;
}

void zrediEnableDWC(bool on)
{
    setDWCForCurrentDocumentOnOff(on);
}

int zredGetViewportDocumentControlHeight(ZrViewport* viewport)
{
    // The height alone would also be given for a control that is hidden, so whether it is
    // displayed is asked first.
    return ZrDocumentControl::isDocControlDisplayed(viewport) ? zredGetDocumentControlHeight(viewport) : 0;
}

void EngageTool(CTool* tool)
{
    ZrApViewImp* const window = ZrApViewImp::getImp(curView());
    if (!tool || !window)
        return;
    // Both objects must live until the tool is done, so they are named and stand before the wait.
    // They end in reverse order: the orbit flag is cleared first, then the pause is over. The test
    // above comes earlier, so without a tool or window neither is switched on.
    const DynamicInputPause pause;
    const ZrScopeGuard scope([] { zrediSetOrbitInProgressFlag(true); },
                             [] { zrediSetOrbitInProgressFlag(false); });
    window->SetActiveToolAndWait(tool);
}

bool zredIsPlanView()
{
    const ZrViewport* viewport = GetCurVP();
    return viewport && viewport->isPlanView();
}

// No system is kept waiting here, so these three agree: the answer is false, applying reports 2,
// and deleting has nothing to do.
bool isPendingUCS()
{
    return false;
}

int applyPendingUCS()
{
    constexpr int nonePending = 2;
    return nonePending;
}

void deletePendingUCS() {}

int numberOfVports(const ZrDbDatabase* drawing)
{
    return viewportsOfLayout(drawing).length();
}

void perspoff()
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    viewport->setPerspective(false);
}

bool vpLayerFrozen(const ZrDbLayerTableRecord* layer)
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport && layer && viewport->isLayerFrozen(layer->tableIndex());
}

void zrediGetVportsUcsData(ZrArray<UcsData>& systems)
{
    systems.clear();
    // One entry for each viewport, in the order of windlist and thus of getAllViewports().
    for (const ZrViewport* each = windlist; each; each = each->next())
        systems.append(ucsOf(*each));
}

bool cvdtl(double* point)
{
    // Both steps work in place: after this one the array holds world coordinates, which the next
    // turns into local ones. A failure here ends the function before the second step.
    if (!cvdtw(point))
        return false;
    cvwtl(point, point);
    return true;
}

int cvdtscf(double x, double y, int* unitX, int* unitY)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return -1;
    const ZrPoint<int> place = viewport->cvdtsc({x, y});
    *unitX = place.x;
    *unitY = place.y;
    constexpr int last = static_cast<int>(ViewScale::largestUnit);
    // A coordinate equal to the limit is already too far, hence the strict comparison, and abs()
    // covers both signs. The outputs are written in that case too; only without a viewport does -1
    // leave them alone.
    return std::abs(place.x) < last && std::abs(place.y) < last ? 0 : -1;
}

void zredViewportChange(int x, int y)
{
    constexpr int whole = 2048;
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    const auto pixel = [](int share, int size) {
        // Rounds to the nearest pixel: 300 of 2048 across 1000 pixels is 146.48 and gives 146.
        // Multiplying as double keeps a large product from overflowing an int.
        return static_cast<int>(std::floor(static_cast<double>(share) * size / whole + 0.5));
    };
    if (display)
        trackTiles(pixel(x, display->width()), pixel(y, display->height()), true);
}

Imvel::Image capturePreviewImage(ZrApDocument* document, int width, int height)
{
    // The document is made current for the whole function, because curDisplay() and the drawing
    // calls below depend on which one that is.
    const CContextSwitch current(document);
    const ZrDisplay* const display = document ? ZrDisplay::curDisplay() : nullptr;
    if (!display || width < 1 || height < 1)
        return {};
    followChangedFaces();
    // The smaller of the two ratios keeps the proportions and fits both sides. A window of 720 x
    // 360 for a picture of 180 x 140 has the ratios 0.25 and 0.39, so the result is 180 x 90.
    const double scale = std::min(static_cast<double>(width) / display->width(),
                                  static_cast<double>(height) / display->height());
    // Cutting off the fraction could leave 0 for the short side of a very narrow window, so a side
    // has at least one pixel.
    const auto side = [=](int pixels) { return std::max(1, static_cast<int>(pixels * scale)); };
    const TidyBackgroundScope tidy;
    // The preview has to go back through its own delete function, so the pointer carries that
    // along. imageOf() makes the image while the preview still exists.
    const std::unique_ptr<GenericBmpPreview, void (*)(GenericBmpPreview*)> picture(
        display->RetrieveDwgBmpPreview(side(display->width()), side(display->height()), nullptr, nullptr),
        DeleteGenericBmpPreviewClass);
    return picture ? imageOf(*picture) : Imvel::Image();
}

Imvel::Image zredGenerateThumbnailBitmap()
{
    return capturePreviewImage(ZrApDocImpManager::staticCurDocument(), 180, 140);
}

Imvel::Image zrediGenerateThumbnailImage(int width, int height, int viewport)
{
    constexpr int wholeWindow = 0;
    return zrgsGetScreenShot(viewport < 0 ? wholeWindow : viewport, {width, height});
}

Imvel::Image generateThumbnailBitmap(int width, int height, const ZrDbObjectIdArray& objects)
{
    return width < 1 || height < 1 ? Imvel::Image() : pictureOfObjects(objects, width, height);
}

void zredGeneratePreviewBitmaps()
{
    if (curDwg)
        keepThumbnail(curDwg);
}

bool cvwtdv(double* vector)
{
    const ZrViewport* const viewport = GetCurVP();
    if (viewport) {
        const ZrGeVector3d seen =
            viewport->projection().toDisplay(ZrGeVector3d(vector[0], vector[1], vector[2]));
        // Copying from the address of x relies on x, y and z lying next to each other in the
        // vector. The input was read before, so writing over it does no harm.
        std::copy_n(&seen.x, 3, vector);
    }
    return viewport;
}

void zrediWriteViewToUndoController(int windowNumber)
{
    ZrDocUndoController* const history = curDocUndoController();
    // Without a history the viewport isn't even looked up. What is recorded is the view at the
    // moment of the call.
    if (ZrViewport* const viewport = history ? findvport(windowNumber) : nullptr)
        writeView(*history, &viewport->settings().view, *viewport);
}

void zrediWriteViewToViewStack(int windowNumber)
{
    if (ZrViewport* const viewport = findvport(windowNumber))
        viewport->pushView(viewport->settings().view, false);
}

bool zredIsScrollingEnabled()
{
    const ZrApView* const view = curView();
    return view && view->scrollingEnabled();
}

void zredSetScrollingEnabled(bool enabled)
{
    if (ZrApView* const view = curView())
        view->setScrollingEnabled(enabled);
}

bool zredSetWindowConfig(bool single)
{
    constexpr const wchar_t* aside = L"*TempConfig";
    if (single) {
        if (!isTileModeOn() || zredNumberOfViewports() < 2)
            return false;
        // The tiles are saved under the name set aside before single() gives them up; the other
        // order would save only the one that is left. The last save then makes the single viewport
        // the drawing's own arrangement, and its success is the answer.
        saveWindsToVpTab(aside);
        mviews::single();
        return saveWindsToVpTab(nullptr);
    }
    // Fails when nothing was put aside, for example because the first call found fewer than two
    // viewports.
    if (!isTileModeOn() || mviews::restore(aside) != mviews::Refusal::None)
        return false;
    // Deleted only after it has been restored, so that a second call with false finds nothing and
    // answers false.
    deleteTiles(aside);
    return true;
}

static constexpr int isOnSheet = 2;

int zredVports2VportTableRecords()
{
    if (!isTileModeOn())
        return isOnSheet;
    saveWindsToVpTab(nullptr);
    return 0;
}

int zredVportTableRecords2Vports()
{
    if (!isTileModeOn())
        return isOnSheet;
    mviews::restore(activeTiles);
    return 0;
}

bool zrediUpdateViewportAccessControl()
{
    // The label is renewed whatever the variable says; only the answer depends on it.
    renewViewportLabel();
    return getSysVarInt(L"VPCONTROL") != 0;
}

Zorv::ErrorStatus zredSetCurrentUCS(const ZrGeMatrix3d& toWorld)
{
    ZrGePoint3d origin;
    ZrGeVector3d x, y, z;
    toWorld.getCoordSystem(origin, x, y, z);
    ZrDbUcsPlane plane;
    // The axes are checked before anything changes, so a matrix that is refused leaves both the
    // current and the remembered system as they were. Only the origin, x and y are handed on; z
    // isn't used.
    if (const Zorv::ErrorStatus status = plane.setUcs(origin, x, y); status != Zorv::eOk)
        return status;
    // Must come before applyUcs(), which replaces the system that zredRestorePreviousUCS() is to
    // find later.
    rememberUcs();
    applyUcs(plane, 1, 0, true);
    return Zorv::eOk;
}

int zredTranformWorldToLogicalCommon(int number, ZrGePoint3d& point)
{
    const ZrViewport* viewport = number < 0 ? nullptr : findvport(number);
    // A negative number and one that no viewport has both lead to the current viewport.
    if (!viewport)
        viewport = GetCurVP();
    if (viewport) {
        const ViewScale& scale = viewport->scale();
        const ZrGePoint3d display = viewport->cvwtd(point);
        // The distance from the lower left corner of the window is divided by the size of a pixel:
        // display x 14 with xMin 10 and 0.5 per pixel gives 8. The result isn't rounded, so
        // fractions of a pixel remain.
        point.set((display.x - scale.window.xMin) / scale.displayPerPixel,
                  (display.y - scale.window.yMin) / scale.displayPerPixel, 0);
    }
    return ListStatus::Normal;
}

int zredGetDocumentControlHeight(ZrViewport* viewport)
{
    return ZrViewportUiHost(viewport).getElement(ViewportElement::DocumentControls)
               ? ZrDocumentControl::viewportHeightOffset()
               : 0;
}

void zrediSetOrbitInProgressFlag(bool runs)
{
    if (ZrRegenGlobals* const regen = GetRegenGlobals())
        regen->set3dOrbitEnabled(runs);
}

unsigned zredGetCurrentVPBackgroundColor()
{
    const ZrViewport* const viewport = GetCurVP();
    // 0 is also the value of a black background, so it doesn't tell a caller that there is no
    // viewport.
    return viewport ? viewport->backgroundColor() : 0;
}
