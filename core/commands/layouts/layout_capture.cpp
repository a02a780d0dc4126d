/*
 * Turns layouts into pictures by showing them in the window and taking an image of the display.
 * withLayoutShown is the core: it switches to a layout, runs some work and goes back to the user's
 * tab. captureLayouts gathers the data of all layouts, decides for each by the flag whether to
 * draw it or to use a picture that exists, and brings the cache up to date. Drawing needs a
 * current display and changes what is shown for a moment, so each such change is tied to a guard.
 */
#include "layouts/layout_capture.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbSpace.h"
#include "display/preview_images.h"
#include "display/ZrDisplay.h"
#include "files/thumbnail.h"
#include "graphics/renderer.h"
#include "hostui/ProgressMeter.h"
#include "imaging/image.h"
#include "layouts/CZrLayoutManager.h"
#include "layouts/message_names.h"
#include "undo/undo_scope.h"
#include "viewports/current_paper.h"
#include "viewports/current_viewport.h"
#include "viewports/open_layouts.h"
#include "viewports/viewport_list.h"
#include "window/view_change.h"

namespace
{
Imvel::Image pictureOf(const ZrDisplay& display, const ZrSize<int>& most)
{
    const double width = std::max(display.width(), 1), height = std::max(display.height(), 1);
    // The smaller factor fits both ways and keeps the shape: 1600 by 800 into 256 by 256 gives
    // 0.16, and so 256 by 128.
    const double scale = std::min(most.cx / width, most.cy / height);
    const TidyBackgroundScope tidy;
    // The preview has to be released by its own function, hence the deleter.
    const std::unique_ptr<GenericBmpPreview, void (*)(GenericBmpPreview*)> seen(
        display.RetrieveDwgBmpPreview(std::max(static_cast<int>(width * scale), 1),
                                      std::max(static_cast<int>(height * scale), 1), nullptr, nullptr),
        DeleteGenericBmpPreviewClass);
    return seen ? imageOf(*seen) : Imvel::Image();
}
} // namespace

LayoutPicture pictureOfShownLayout()
{
    constexpr int most = 256;
    const int side = getPreviewSize(most);
    const Imvel::Image seen = pictureOfShownLayout({side, side});
    if (seen.isEmpty())
        return nullptr;
    auto picture = std::make_shared<ZrArray<unsigned char>>();
    for (const char byte : zr::encodePng(seen))
        picture->append(static_cast<unsigned char>(byte));
    return picture;
}

Imvel::Image pictureOfShownLayout(const ZrSize<int>& most)
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    // The model is taken just as it is shown; only a sheet is first moved into full view.
    if (!display || isTileModeOn())
        return display ? pictureOf(*display, most) : Imvel::Image();
    const OverrideCurrentVp sheet(swinddata);
    // Both start from the view as it is now; "whole" is then changed to the limits of the paper,
    // and "before" leads back.
    ViewChange before, whole;
    const ZrGePoint2d low = curDwg->plimmin(), high = curDwg->plimmax();
    whole.fitWithMargin({low.x, low.y, high.x, high.y});
    const ZrScopeGuard view([&] { whole.showUnrecorded(); }, [&] { before.showUnrecorded(); });
    return pictureOf(*display, most);
}

bool withLayoutShown(const ZrString& name, const std::function<bool()>& work)
{
    CZrLayoutManager& layouts = *CZrLayoutManager::instance();
    const ZrString shown = layouts.getActiveTab();
    // The layout is shown already, so nothing is switched and undo isn't touched.
    if (shown.equalsNoCase(name))
        return work();
    const WithoutUndo unrecorded;
    const ZrScopeGuard layout([&] { layouts.setCurrentLayout(name, nullptr); },
                              [&] { layouts.setCurrentLayout(shown, nullptr); });
    // The switch may not have happened, which the tab's name tells; then the work isn't run and
    // the result is false. The guard goes back in either case.
    return layouts.getActiveTab().equalsNoCase(name) && work();
}

LayoutPicture pictureOfLayout(const ZrString& name)
{
    LayoutPicture picture;
    withLayoutShown(name, [&] { return (picture = pictureOfShownLayout()) != nullptr; });
    return picture;
}

namespace
{
bool isEmpty(const ZrDbDatabase& drawing, ZrDbObjectId block)
{
    // A sheet and the model are judged differently: the model is empty as soon as its space yields
    // no first entity.
    if (block != drawing.modelSpaceId())
        return layoutIsEmpty(block);
    const ZrDbSpace* const space = zrdbSpaceOf(block);
    return !space || !space->first(true);
}

LayoutData dataOf(const ZrDbDatabase& drawing, const ZrDbLayout& layout)
{
    const ZrArray<unsigned char>& stored = layout.getThumbnail();
    // The bytes are copied, because the layout is closed before the picture is used; null stands
    // for a layout without one.
    return {layout.getLayoutName(), layout.getTabOrder(), isEmpty(drawing, layout.getBlockTableRecordId()),
            stored.isEmpty() ? nullptr : std::make_shared<const ZrArray<unsigned char>>(stored)};
}
} // namespace

bool captureLayouts(const ZrDbDatabase& drawing, ZrImageCapFlag flag, ZrThumbnailCache& cache)
{
    std::vector<LayoutData> layouts; // closed, as they are shown below
    if (const ZrDbObjectPointer<ZrDbDictionary> all(drawing.layoutDictionaryId()); all) {
        for (ZrDbDictionaryIterator each(all.object()); !each.done(); each.next())
            if (const ZrDbObjectPointer<ZrDbLayout> layout(each.objectId()); layout)
                layouts.push_back(dataOf(drawing, *layout));
    } else {
        return false;
    }
    // Stable, so layouts with the same number stay in the order of the dictionary.
    std::ranges::stable_sort(layouts, {}, &LayoutData::index);
    bool isComplete = true;
    int tab = 0; // stored numbers may have gaps
    LayoutDataList found(static_cast<int>(layouts.size()));
    constexpr std::size_t many = 4;
    // Only new pictures for four layouts or more bring up the progress bar.
    const bool takesLong = flag == kNewPictures && layouts.size() >= many;
    ProgressMeter bar;
    bar.setLimit(static_cast<int>(layouts.size()));
    const ZrScopeGuard isSeen([&] { takesLong ? bar.start(rcCoreMsg(Message::DrawingLayouts)) : void(); },
                              [&] { takesLong ? bar.stop() : void(); });
    for (const LayoutData& each : layouts) {
        if (takesLong)
            bar.meterProgress();
        LayoutPicture picture = each.thumbnail;
        // A picture in the cache goes before the one stored in the layout; the stored one fills in
        // where the cache has none.
        if (flag == kMissingPictures)
            if (const LayoutPicture known = cache.getLayoutThumbnail(each.name))
                picture = known;
        // The layout with the lowest number is taken for the model, so it alone is drawn even when
        // it is empty.
        const bool isSheet = tab > 0;
        if (flag == kNewPictures || (flag == kMissingPictures && !picture)) {
            picture = isSheet && each.isEmpty ? nullptr : pictureOfLayout(each.name);
            // An empty layout without a picture doesn't make the result incomplete.
            isComplete &= picture || each.isEmpty;
        }
        // Numbered anew without gaps: stored numbers 0, 2 and 5 become 0, 1 and 2.
        found.AddData(each.name, tab++, each.isEmpty, picture);
    }
    // The cache comes first in the condition, so it is brought up to date even if some pictures
    // are missing.
    return cache.sync(*ZrThumbnailCache::newIterator(found)) && isComplete;
}
