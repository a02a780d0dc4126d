/*
 * Makes small pictures of the views in a viewport's history and keeps them in slots, one for each
 * place there. A request by view is first turned into a place; the slot is emptied when the
 * history has come to hold another view, and a picture is made while the slot isn't good. A view
 * that looks like the one shown is taken from the viewport itself, another is drawn on an
 * invisible copy, provided tile mode is on. pictureOfView goes the same way but bypasses the
 * slots.
 */
#include "viewports/view_thumbnails.h"

#include <algorithm>
#include <cstring>

#include "display/preview_images.h"
#include "display/ZrDisplay.h"
#include "graphics/renderer.h"
#include "regeneration/regenerate.h"
#include "viewports/current_paper.h"
#include "viewports/generation_list.h"
#include "viewports/private/viewport_state.h"
#include "viewports/viewport_list.h"

namespace
{
constexpr int kNone = -1, kCapacity = ViewHistory::capacity;

using Picture = std::unique_ptr<GenericBmpPreview, void (*)(GenericBmpPreview*)>;

struct PictureSize {
    int width = ViewThumbnail::width, height = ViewThumbnail::height;
};

Picture pictureOf(const ZrViewport& viewport, const pview& view, PictureSize size)
{
    const double aspect = static_cast<double>(size.width) / size.height;
    // The whole width of the view has to fit, so one wider than the picture gets more height. With
    // a view 10 high, an aspect ratio of 3 and a picture of aspect 2, the height becomes 15 and
    // the width 30, which is 10 * 3. A narrower view keeps its height and gains width.
    const double height = std::max(view.height, view.height * viewport.settings().aspectRatio / aspect);
    const DisplayRect seen = DisplayRect::around(view.centre, aspect * height, height);
    const ViewScale& scale = viewport.scale();
    const ZrPoint<int> from = scale.logical(seen.xMin, seen.yMin), to = scale.logical(seen.xMax, seen.yMax);
    const int window[] = {from.x, from.y, to.x, to.y};
    const TidyBackgroundScope tidy;
    return {viewport.display()->RetrieveDwgBmpPreview(viewport.index(), size.width, size.height, &window,
                                                      nullptr),
            DeleteGenericBmpPreviewClass};
}

// From there the kept picture is of no use.
Picture drawnAnew(const ZrViewport& viewport, const pview& view, PictureSize size)
{
    // Puts the viewport that was current before back on return, whatever the steps below make
    // current.
    const OverrideCurrentVp current;
    ZrViewport unseen(viewport);
    unseen.InitInvisibleViewport();
    unseen.settings().view = view;
    unseen.EstablishViewTransform();
    unseen.RecalculateScaling();
    {
        // The block ends this scope before the copy is freed, as the scope was handed a pointer to
        // it.
        const GenerationListScope drawn({&unseen});
        regenerate(What::View);
    }
    Picture picture = pictureOf(unseen, view, size);
    unseen.FreeInvisibleViewport();
    return picture;
}

// Null: it can't be drawn now.
Picture pictureNow(const ZrViewport& viewport, const pview& view, PictureSize size = {})
{
    if (isSeenAlike(view, viewport.to_pview()))
        return pictureOf(viewport, view, size);
    return isTileModeOn() ? drawnAnew(viewport, view, size) : Picture(nullptr, DeleteGenericBmpPreviewClass);
}

bool copy(const Picture& picture, ViewThumbnail& thumbnail)
{
    if (!picture)
        return false;
    // Reads a full thumbnail's width and height, so the picture must be at least that big;
    // pictureNow asks for that size by default. A pixel 0x00112233 gives the bytes 0x33, 0x22,
    // 0x11: blue, green, red.
    for (int y = 0; y < ViewThumbnail::height; ++y)
        for (int x = 0; x < ViewThumbnail::width; ++x) {
            const std::uint32_t pixel = picture->image().row(y)[x]; // 0x00RRGGBB
            thumbnail.pixels[static_cast<std::size_t>(y * ViewThumbnail::width + x)] = {
                static_cast<std::uint8_t>(pixel), static_cast<std::uint8_t>(pixel >> 8),
                static_cast<std::uint8_t>(pixel >> 16)};
        }
    return true;
}

int placeOf(const ViewHistory& history, const pview& view)
{
    for (int i = 0; i < history.stored; ++i) {
        // The history is a ring, and the walk starts count places before next. With a capacity of
        // 10, next 2 and count 5 it visits 7, 8, 9, 0, 1; adding the capacity keeps the remainder
        // from going negative. Of identical views the first one met wins.
        const int place = (history.next - history.count + i + kCapacity) % kCapacity;
        if (isPviewIdentical(history.views[place], view))
            return place;
    }
    return kNone;
}
} // namespace

ViewThumbnail* ZrViewport::thumbnail(int place)
{
    if (place < 0 || place >= kCapacity)
        return nullptr;
    if (!m->thumbnails)
        m->thumbnails = std::make_unique<ViewThumbnails>();
    ViewThumbnail& found = (*m->thumbnails)[static_cast<std::size_t>(place)];
    const pview& view = m->settings.history.views[place];
    // The history reuses its places, so the slot remembers which view it was made for. On a
    // mismatch the old pixels go too, since zrediGetThumbnail hands out the image even when it
    // isn't good.
    if (!isPviewIdentical(found.view, view)) {
        std::ranges::fill(found.pixels, ZrGiPixelBGRA32());
        found.isGood = false;
        found.view = view;
    }
    return &found;
}

bool zrediGenerateThumbnailForViewport(ZrViewport* viewport, int place)
{
    ViewThumbnail* const thumbnail = viewport && viewport->display() ? viewport->thumbnail(place) : nullptr;
    if (!thumbnail || thumbnail->isGood)
        return thumbnail;
    // Stores the failure as well: the slot stays not good, and the next request tries again.
    return thumbnail->isGood = copy(pictureNow(*viewport, thumbnail->view), *thumbnail);
}

bool zrediGenerateThumbnailForViewport(ZrViewport* viewport, const pview& view)
{
    return viewport &&
           zrediGenerateThumbnailForViewport(viewport, placeOf(viewport->settings().history, view));
}

bool zrediGenerateThumbnailForViewport(ZrViewport* viewport)
{
    return viewport && zrediGenerateThumbnailForViewport(
                           viewport, (viewport->settings().history.next + kCapacity - 1) % kCapacity);
}

bool zrediGetThumbnail(ZrViewport* viewport, int place, bool& isGood, const ZrGiImageBGRA32*& image)
{
    const ViewThumbnail* const thumbnail = viewport ? viewport->thumbnail(place) : nullptr;
    isGood = thumbnail && thumbnail->isGood;
    image = thumbnail ? &thumbnail->image : nullptr;
    return thumbnail;
}

bool zrediGetThumbnail(ZrViewport* viewport, const pview& view, bool& isGood, const ZrGiImageBGRA32*& image)
{
    return zrediGetThumbnail(viewport, viewport ? placeOf(viewport->settings().history, view) : kNone, isGood,
                             image);
}

Imvel::Image pictureOfView(const ZrViewport& viewport, const pview& view, int width, int height)
{
    const Picture picture = viewport.display() ? pictureNow(viewport, view, {width, height})
                                               : Picture(nullptr, DeleteGenericBmpPreviewClass);
    return picture ? imageOf(*picture) : Imvel::Image();
}
