// Small pictures of the views that a viewport showed before, for tools that lead back to them. One is good
// for as long as its place in the history holds the same view.
#pragma once

#include "base/forward.h"
#include "imaging/image.h"

class ZrGiImageBGRA32;
struct pview;

// False: the picture can't be made now, or the history doesn't have that view. Without one the newest is
// meant.
bool zrediGenerateThumbnailForViewport(ZrViewport* viewport);
bool zrediGenerateThumbnailForViewport(ZrViewport* viewport, const pview& view);
bool zrediGenerateThumbnailForViewport(ZrViewport* viewport, int place);

// False: there is no such place. `isGood` tells whether the picture has been made; it belongs to the
// viewport.
bool zrediGetThumbnail(ZrViewport* viewport, const pview& view, bool& isGood, const ZrGiImageBGRA32*& image);
bool zrediGetThumbnail(ZrViewport* viewport, int place, bool& isGood, const ZrGiImageBGRA32*& image);

// Of any view, on no screen. Empty: it can't be drawn now.
Imvel::Image pictureOfView(const ZrViewport& viewport, const pview& view, int width, int height);
