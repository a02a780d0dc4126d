/*
 * Draws small pictures of layouts and named views and stores them in the drawing as thumbnails.
 * Requests first pass the bits of UPDATETHUMBNAIL, unless the caller sets these aside; then the
 * views are grouped by layout, each layout is shown in turn, and its views are drawn and stored. A
 * watcher of the editor does the same for a layout that the user leaves. Since drawing the
 * pictures switches layouts as well, the shared flag isCapturing makes the watcher ignore those
 * switches. All this works on the current drawing only.
 */
#include "layouts/kept_pictures.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbViewportTableRecord.h"
#include "documents/ZrApDocImpManager.h"
#include "files/thumbnail.h"
#include "graphics/window.h"
#include "imaging/image.h"
#include "imaging/ZrGiImageBGRA32.h"
#include "layouts/CZrLayoutManager.h"
#include "layouts/layout_capture.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "undo/undo_scope.h"
#include "viewports/current_paper.h"
#include "viewports/current_viewport.h"
#include "viewports/graphics_view.h"
#include "viewports/stored_view.h"
#include "viewports/view_parameters.h"
#include "viewports/view_thumbnails.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"
#include "window/view_change.h"

namespace
{
namespace Keeps // bits of UPDATETHUMBNAIL
{
// The first three say what is kept and the last two when, so 2 + 4 + 8 = 14 means sheet views and
// layouts, at once.
constexpr int ModelViews = 1, SheetViews = 2, Layouts = 4, AtOnce = 8, AtSave = 16;
} // namespace Keeps

constexpr int most = 256; // pixels

bool isCapturing = false; // layouts are shown for a moment
bool drawsLeftLayouts = true;

// Pictures are no change that would have to be saved or taken back.
template <class Object, class Change> bool changeQuietly(ZrDbObjectId id, const Change& change)
{
    // Both last until the function returns, so the opening, the change and the closing of the
    // object all go unrecorded.
    const WithoutUndo unrecorded;
    const ZrDbImpDatabase::Quiet quiet(curDwg->imp());
    const ZrDbObjectPointer<Object> object(id, ZrDb::kForWrite);
    return object && change(*object) == Zorv::eOk;
}

bool keep(const ZrString& layout, const LayoutPicture& picture)
{
    ZrDbObjectId id;
    if (const ZrDbLayout* const found = zrdbLayoutManager()->findLayoutNamed(layout, curDwg)) {
        id = found->objectId();
        // Closed before changeQuietly opens the same layout for writing.
        const_cast<ZrDbLayout*>(found)->close();
    }
    // An empty picture counts as a failure and leaves the stored one alone; so does a layout that
    // wasn't found, whose id is null.
    return picture &&
           changeQuietly<ZrDbLayout>(id, [&](ZrDbLayout& each) { return each.setThumbnail(*picture); });
}

// A named view, and the picture that shows it.
struct WantedPicture {
    pview view;
    int width = 0, height = 0;
    bool isOfSheet = false;
};

WantedPicture wantedPictureOf(const pview& view, double ratio, int side, bool isOfSheet)
{
    // The longer side gets the full length: with side 256, a ratio of 2 gives 256 by 128 and a
    // ratio of 0.5 gives 128 by 256. At least one pixel remains, however narrow the view is.
    return {view, std::max(static_cast<int>(side * std::min(ratio, 1.0)), 1),
            std::max(static_cast<int>(side / std::max(ratio, 1.0)), 1), isOfSheet};
}

std::optional<WantedPicture> wantedPictureOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbViewTableRecord> record(id);
    // The height is the divisor of the ratio below, so a view without one is refused here.
    if (!record || record->height() <= 0)
        return {};
    const double ratio = record->width() > 0 ? record->width() / record->height() : 1;
    WantedPicture wanted =
        wantedPictureOf(viewOf(*record, ratio), ratio, getPreviewSize(most), record->isPaperspaceView());
    wanted.view.visualStyle = record->visualStyle();
    wanted.view.background = record->background();
    return wanted;
}

// The sheet is moved there for a moment.
Imvel::Image pictureOnSheet(const WantedPicture& wanted)
{
    const OverrideCurrentVp sheet(swinddata);
    ViewChange before, there;
    // Taken before the sheet moves, since the guard below goes back to it.
    there.view.centre = wanted.view.centre;
    // High enough that the whole width of the picture fits on the window too: a view 10 high in
    // 200 by 100 pixels is 20 wide, so a window with a ratio of 1.5 has to show 13.33 in height.
    there.view.height =
        std::max(wanted.view.height, wanted.view.height * wanted.width / wanted.height / there.aspectRatio());
    const ZrScopeGuard view([&] { there.showUnrecorded(); }, [&] { before.showUnrecorded(); });
    pview seen = there.view;
    // The window may show more than was asked for; the picture itself is cut to the height of the
    // view.
    seen.height = wanted.view.height;
    return pictureOfView(*swinddata, seen, wanted.width, wanted.height);
}

// In the view's own style, on no screen, whatever is shown.
Imvel::Image pictureInSpace(const WantedPicture& wanted, ZrGsGraphicsKernel& kernel)
{
    const OverrideCurrentVp current;
    // A copy of the current viewport does the reckoning, so the one on the screen keeps its view.
    // It is needed only until the camera has been taken from it.
    ZrViewport unseen(*GetCurVP());
    unseen.InitInvisibleViewport();
    unseen.ReshapeInvisibleViewport(static_cast<double>(wanted.width) / wanted.height);
    unseen.settings().view = wanted.view;
    unseen.EstablishViewTransform();
    const ZrViewParameters camera = ZrViewParameters::extract(unseen);
    unseen.FreeInvisibleViewport();

    const std::unique_ptr<ZrGsView> view = kernel.createOffScreenView();
    if (!view)
        return {};
    view->setViewport({0, 0, wanted.width - 1, wanted.height - 1});
    view->setCamera(camera);
    view->setVisualStyle(wanted.view.visualStyle);
    view->setBackground(wanted.view.background);
    const std::unique_ptr<ZrGsModel> model = view->createModel(ZrGsModel::Main, 0, true);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> space(curDwg->modelSpaceId());
    ZrGiImageBGRA32 seen(0, 0, nullptr);
    // Each step needs the one before: the space has to be open to be added, and added to be seen
    // in the snapshot. If one fails, the picture stays empty.
    const bool isDrawn = space && view->add(&*space, *model) && view->getSnapShot(seen);
    const auto* const pixels = reinterpret_cast<const std::uint32_t*>(seen.image());
    const Imvel::Image picture =
        isDrawn ? zr::imageFromFrame(pixels, wanted.width, wanted.height, wanted.width) : Imvel::Image();
    // Done before both go out of scope, while the view still exists to let go of its model.
    view->removeModel(*model);
    return picture;
}

Imvel::Image pictureOf(const WantedPicture& wanted)
{
    if (!GetCurVP())
        return {};
    ZrGsGraphicsKernel* const kernel = ZrGsManager::kernelFor(wanted.view.visualStyle);
    // A view of the sheet is drawn on the sheet whatever its style; the kernel counts only in the
    // model, and without one the current viewport draws.
    return wanted.isOfSheet ? pictureOnSheet(wanted)
           : kernel         ? pictureInSpace(wanted, *kernel)
                            : pictureOfView(*GetCurVP(), wanted.view, wanted.width, wanted.height);
}

bool keepPictureOfView(ZrDbObjectId id)
{
    const std::optional<WantedPicture> wanted = wantedPictureOf(id);
    const Imvel::Image picture = wanted ? pictureOf(*wanted) : Imvel::Image();
    // An empty picture is never stored, so an older thumbnail outlives a failed attempt.
    return !picture.isEmpty() && changeQuietly<ZrDbViewTableRecord>(id, [&](ZrDbViewTableRecord& each) {
        return each.setThumbnail(zr::encodePng(picture));
    });
}

using ViewsOfLayouts = std::map<ZrString, std::vector<ZrDbObjectId>>; // by the layout's name

ViewsOfLayouts viewsOfLayouts(int wanted)
{
    ViewsOfLayouts views;
    for (SymUtil::Iterator each(SymUtil::kView, curDwg, SymUtil::Iterator::kPattern, L"*"); !each.done();
         each.step()) {
        const ZrDbObjectPointer<ZrDbViewTableRecord> view(each.getRecordId());
        const bool isOfSheet = view && view->isPaperspaceView();
        // Each view is measured against the bit for its own kind, so one call can gather both
        // kinds or just one.
        if (!view || !(wanted & (isOfSheet ? Keeps::SheetViews : Keeps::ModelViews)))
            continue;
        const ZrDbObjectPointer<ZrDbLayout> layout(isOfSheet ? view->layout() : ZrDbObjectId());
        // A sheet view whose layout can't be opened is left out, as there would be nothing to show
        // it on; model views share the one key.
        if (!isOfSheet || layout)
            views[isOfSheet ? layout->getLayoutName() : ZrString(L"Model")].push_back(each.getRecordId());
    }
    return views;
}

bool keepPictures(const std::vector<ZrDbObjectId>& views)
{
    bool isComplete = true;
    for (const ZrDbObjectId each : views)
        isComplete &= keepPictureOfView(each);
    return isComplete;
}

// Layouts that aren't shown are for a moment.
bool keepPicturesOfViews(int wanted)
{
    // Set for the whole loop, as withLayoutShown switches away from and back to the user's layout
    // for each entry.
    const ZrScopeGuard capturing([] { isCapturing = true; }, [] { isCapturing = false; });
    bool isComplete = true;
    for (const auto& [layout, views] : viewsOfLayouts(wanted))
        isComplete &= withLayoutShown(layout, [&views = views] { return keepPictures(views); });
    return isComplete;
}

class LayoutWatcher : public ZrEditorReactor
{
public:
    void layoutToBeSwitched(const wchar_t*, const wchar_t*) override
    {
        // Runs before the switch, while the layout that is left can still be drawn.
        if (!isCapturing && drawsLeftLayouts)
            zredCaptureSheetAndSheetViews(curDwg);
    }
};

LayoutWatcher& watcher()
{
    static LayoutWatcher only;
    return only;
}
} // namespace

bool zredCaptureThumbnailForOneView(ZrDbDatabase* drawing, const wchar_t* name, bool checkSettings)
{
    ZrDbObjectId id;
    // The drawing is compared first, so a view of any other drawing is turned down without a
    // search.
    if (drawing != curDwg || SymUtil::getSymbolId(SymUtil::kView, name, id, drawing) != Zorv::eOk)
        return false;
    const int wanted = drawing->updateThumbnail();
    const bool isOfSheet = ZrDbObjectPointer<ZrDbViewTableRecord>(id)->isPaperspaceView();
    const bool isKept =
        wanted & Keeps::AtOnce && wanted & (isOfSheet ? Keeps::SheetViews : Keeps::ModelViews);
    // When the settings count and don't ask for this picture, that is a success: false is left for
    // views that are missing or can't be drawn.
    return (checkSettings && !isKept) || keepPictureOfView(id);
}

bool zredCaptureSheetAndSheetViews(ZrDbDatabase* drawing)
{
    // Zero for any drawing but the current one, which then ends in the return below as nothing to
    // do.
    const int wanted = drawing && drawing == curDwg ? drawing->updateThumbnail() : 0;
    if (!(wanted & Keeps::AtOnce))
        return true;
    const ZrString layout = CZrLayoutManager::instance()->getActiveTab();
    // Only sheet views are gathered, so on the Model tab the map has no entry; [] then makes an
    // empty list, and keepPictures calls that complete.
    const bool hasViews = keepPictures(viewsOfLayouts(wanted & Keeps::SheetViews)[layout]);
    return (!(wanted & Keeps::Layouts) || keep(layout, pictureOfShownLayout())) && hasViews;
}

bool zredCaptureThumbnailsForSave(ZrDbDatabase* drawing)
{
    if (!drawing || drawing != curDwg)
        return false;
    // With the bit for saving, everything wanted is drawn anew; without it just the layout that is
    // shown, and that only if the bit for "at once" is set.
    return drawing->updateThumbnail() & Keeps::AtSave ? zredCaptureThumbnails(drawing, true)
                                                      : zredCaptureSheetAndSheetViews(drawing);
}

bool zredCaptureThumbnails(ZrDbDatabase* drawing, bool useSettings)
{
    if (!drawing || drawing != curDwg)
        return false;
    const int wanted =
        useSettings ? drawing->updateThumbnail() : Keeps::ModelViews | Keeps::SheetViews | Keeps::Layouts;
    // The views come first and their result is held, so the layouts are drawn even if some view
    // failed.
    const bool hasViews = keepPicturesOfViews(wanted);
    return (!(wanted & Keeps::Layouts) || zredCaptureLayoutThumbnails(drawing)) && hasViews;
}

bool zredCaptureLayoutThumbnails(ZrDbDatabase* drawing)
{
    if (!drawing || drawing != curDwg)
        return false;
    const ZrScopeGuard capturing([] { isCapturing = true; }, [] { isCapturing = false; });
    ZrThumbnailCache all;
    // The cache starts out empty and new pictures are asked for, so nothing that was stored before
    // is written back as if it were fresh.
    bool isComplete = captureLayouts(*drawing, kNewPictures, all);
    for (int i = 0; i < all.length(); ++i)
        if (!all[i].isEmpty)
            isComplete &= keep(all[i].name, all[i].thumbnail);
    return isComplete;
}

void zredSetCaptureOnLayoutSwitch(bool on)
{
    drawsLeftLayouts = on;
}

// In display coordinates.
static std::pair<ZrGePoint3d, ZrGePoint3d> placesIn(const pview& view, const ZrViewport& viewport,
                                                    const ZrGePoint3d& from, const ZrGePoint3d& to)
{
    const OverrideCurrentVp current;
    // Both places go through the transform of the same unseen copy, so their distance in the
    // display is true to the view even if that is turned or seen from above at a slant.
    ZrViewport unseen(viewport);
    unseen.InitInvisibleViewport();
    unseen.settings().view = view;
    unseen.EstablishViewTransform();
    const std::pair places(unseen.cvwtd(from), unseen.cvwtd(to));
    unseen.FreeInvisibleViewport();
    return places;
}

Imvel::Image pictureOfRegion(const ZrGePoint3d& from, const ZrGePoint3d& to, PictureSpace space,
                             const wchar_t* name)
{
    const bool isOfSheet = space == PictureSpace::Sheet;
    const ZrViewport* const viewport = isOfSheet ? swinddata : GetCurVP();
    ZrDbObjectId id;
    // The sheet can be asked for only while a layout is shown. A name that isn't found ends here
    // too, rather than falling back to the viewport.
    if (!viewport || (isOfSheet && isTileModeOn()) ||
        (name && *name && SymUtil::getSymbolId(SymUtil::kView, name, id, curDwg) != Zorv::eOk))
        return {};
    const std::optional<WantedPicture> named = id.isNull() ? std::nullopt : wantedPictureOf(id);
    pview view = named ? named->view : viewport->to_pview();
    const auto [a, b] = placesIn(view, *viewport, from, to);
    const double width = std::abs(a.x - b.x), height = std::abs(a.y - b.y);
    // Written as a negation so that a width or height that is not a number is refused as well.
    if (!(width > 0 && height > 0))
        return {};
    // The places may come in either order: 2 and 10 give the centre 6 and the size 8 both ways.
    view.centre = {(a.x + b.x) / 2, (a.y + b.y) / 2};
    view.height = height;
    constexpr int large = 512; // pixels
    return pictureOf(wantedPictureOf(view, width / height, getPreviewSize(large), isOfSheet));
}

void startKeepingPictures()
{
    hearEditor(&watcher());
}

void stopKeepingPictures()
{
    hearEditorNoMore(&watcher());
}
