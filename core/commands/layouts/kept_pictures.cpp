#include "layouts/kept_pictures.h"

#include <algorithm>
#include <utility>

#include "application/current_drawing.h"
#include "base/ZrScopeGuard.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbViewportTableRecord.h"
#include "documents/ZrApDocImpManager.h"
#include "files/thumbnail.h"
#include "imaging/image.h"
#include "layouts/CZrLayoutManager.h"
#include "layouts/layout_capture.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "runtime/registry.h"
#include "undo/undo_scope.h"
#include "viewports/current_viewport.h"
#include "viewports/stored_view.h"
#include "viewports/view_thumbnails.h"
#include "viewports/ZrViewport.h"

namespace
{
namespace Keeps // bits of UPDATETHUMBNAIL
{
constexpr int ModelViews = 1, SheetViews = 2, Layouts = 4, AtOnce = 8, AtSave = 16;
} // namespace Keeps

constexpr int most = 256; // pixels

bool isCapturing = false; // layouts are shown for a moment

// Pictures are no change that would have to be saved or taken back.
template <class Object, class Change> bool changeQuietly(ZrDbObjectId id, const Change& change)
{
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
        const_cast<ZrDbLayout*>(found)->close();
    }
    return picture &&
           changeQuietly<ZrDbLayout>(id, [&](ZrDbLayout& each) { return each.setThumbnail(*picture); });
}

bool keepPictureOfView(ZrDbObjectId id)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return false;
    pview view;
    double ratio = 1;
    {
        const ZrDbObjectPointer<ZrDbViewTableRecord> record(id);
        if (!record || record->height() <= 0)
            return false;
        ratio = record->width() > 0 ? record->width() / record->height() : 1;
        view = viewOf(*record, ratio);
    }
    const int side = getPreviewSize(most);
    const Imvel::Image picture =
        pictureOfView(*viewport, view, std::max(static_cast<int>(side * std::min(ratio, 1.0)), 1),
                      std::max(static_cast<int>(side / std::max(ratio, 1.0)), 1));
    return !picture.isEmpty() && changeQuietly<ZrDbViewTableRecord>(id, [&](ZrDbViewTableRecord& each) {
        return each.setThumbnail(zr::encodePng(picture));
    });
}

// Views of the space that is shown; the others keep what they have.
bool keepPicturesOfViews(int wanted)
{
    bool isComplete = true;
    for (SymUtil::Iterator each(SymUtil::kView, curDwg, SymUtil::Iterator::kPattern, L"*"); !each.done();
         each.step()) {
        const ZrDbObjectPointer<ZrDbViewTableRecord> view(each.getRecordId());
        const bool isOfSheet = view && view->isPaperspaceView();
        if (view && isOfSheet == workingInPaperSpace() &&
            wanted & (isOfSheet ? Keeps::SheetViews : Keeps::ModelViews))
            isComplete &= zredCaptureThumbnailForOneView(curDwg, each.recordName(), false);
    }
    return isComplete;
}

bool keepPicturesOfLayouts(const ZrDbDatabase& drawing)
{
    const ZrScopeGuard capturing([] { isCapturing = true; }, [] { isCapturing = false; });
    ZrThumbnailCache all;
    bool isComplete = captureLayouts(drawing, kNewPictures, all);
    for (int i = 0; i < all.length(); ++i)
        if (!all[i].isEmpty)
            isComplete &= keep(all[i].name, all[i].thumbnail);
    return isComplete;
}

class LayoutWatcher : public ZrEditorReactor
{
public:
    void layoutToBeSwitched(const wchar_t*, const wchar_t*) override
    {
        if (!isCapturing)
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
    if (drawing != curDwg || SymUtil::getSymbolId(SymUtil::kView, name, id, drawing) != Zorv::eOk)
        return false;
    const int wanted = drawing->updateThumbnail();
    const bool isOfSheet = ZrDbObjectPointer<ZrDbViewTableRecord>(id)->isPaperspaceView();
    const bool isKept =
        wanted & Keeps::AtOnce && wanted & (isOfSheet ? Keeps::SheetViews : Keeps::ModelViews);
    return (checkSettings && !isKept) || keepPictureOfView(id);
}

bool zredCaptureSheetAndSheetViews(ZrDbDatabase* drawing)
{
    constexpr int layoutAtOnce = Keeps::Layouts | Keeps::AtOnce;
    if (!drawing || drawing != curDwg || (drawing->updateThumbnail() & layoutAtOnce) != layoutAtOnce)
        return true;
    return keep(CZrLayoutManager::instance()->getActiveTab(), pictureOfShownLayout());
}

bool zredCaptureThumbnailsForSave(ZrDbDatabase* drawing)
{
    if (!drawing || drawing != curDwg)
        return false;
    const int wanted = drawing->updateThumbnail();
    if (!(wanted & Keeps::AtSave))
        return zredCaptureSheetAndSheetViews(drawing);
    const bool hasViews = keepPicturesOfViews(wanted);
    return (!(wanted & Keeps::Layouts) || keepPicturesOfLayouts(*drawing)) && hasViews;
}

void startKeepingPictures()
{
    if (ZrEditor* const editor = zr::registered<ZrEditor>(L"ZrEditor"))
        editor->addReactor(&watcher());
}

void stopKeepingPictures()
{
    if (ZrEditor* const editor = zr::registered<ZrEditor>(L"ZrEditor"))
        editor->removeReactor(&watcher());
}
