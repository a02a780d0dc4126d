// Small pictures of a drawing's layouts and named views, for lists that hosts show. Drawings keep them; see
// layouts/kept_pictures.h.
#pragma once

#include "imaging/image.h"
#include "layouts/ZrThumbnailCache.h"

class ZrApDocument;
class ZrDbDatabase;

std::unique_ptr<ZrLayoutIterator> iterateLayoutThumbnails(ZrApDocument* document, ZrImageCapFlag flag);

// Of the current drawing, drawn anew. Null, or empty: it can't be drawn now.
LayoutPicture zredCaptureLayoutThumbnail(const wchar_t* layout);
Imvel::Image zredCaptureCurrentThumbnailOnly(int width, int height); // of the layout that is shown; it fits

// The picture that a named view of that kind keeps; nothing happens to one of the other kind. With settings,
// only if UPDATETHUMBNAIL wants it.
bool zredCaptureModelView(ZrDbDatabase* drawing, const wchar_t* view, bool checkSettings);
bool zredCaptureSheetView(ZrDbDatabase* drawing, const wchar_t* view, bool checkSettings);

// Of what lies between two places of the world, as a named view shows it, or, without a name, the viewport.
Imvel::Image zredCaptureActiveModelSpaceLayout(const double* from, const double* to, const wchar_t* view);
Imvel::Image zredCaptureActivePaperSpaceLayout(const double* from, const double* to, const wchar_t* view);
