/*
 * Makes pictures of layouts, named views and regions by passing requests on to the drawing code,
 * and puts layout pictures into the ZrThumbnailCache that belongs to a document's globals.
 * Iterating brings that cache up to date first, while capturing a layout replaces its entry with a
 * new picture. Pictures of regions and of the shown layout are only returned to the caller and
 * aren't cached here.
 */
#include "modules/plotting/layout_pictures.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbViewportTableRecord.h"
#include "documents/ZrApDocImpDocument.h"
#include "layouts/kept_pictures.h"
#include "layouts/layout_capture.h"
#include "layouts/ZrThumbnailCache.h"

std::unique_ptr<ZrLayoutIterator> iterateLayoutThumbnails(ZrApDocument* document, ZrImageCapFlag flag)
{
    const auto* const known = ZrApDocImpDocument::cast(document);
    if (!known || !known->globals())
        return nullptr;
    ZrThumbnailCache& cache = known->globals()->part<ZrThumbnailCache>();
    // The update comes before the iterator is made, so that the iterator starts on the refreshed
    // cache.
    cache.update(document, flag);
    return cache.newIterator();
}

LayoutPicture zredCaptureLayoutThumbnail(const wchar_t* layout)
{
    // Without a current drawing pictureOfLayout isn't called. A failed capture also leaves the
    // cached picture as it was.
    const LayoutPicture made = GetDocGlobals() ? pictureOfLayout(layout) : nullptr;
    if (made)
        GetDocGlobals()->part<ZrThumbnailCache>().setLayoutThumbnail(layout, made);
    return made;
}

Imvel::Image zredCaptureCurrentThumbnailOnly(int width, int height)
{
    return width > 0 && height > 0 ? pictureOfShownLayout({width, height}) : Imvel::Image();
}

static bool keepPictureOf(ZrDbDatabase* drawing, const wchar_t* name, bool isOfSheet, bool checkSettings)
{
    ZrDbObjectId id;
    if (drawing)
        SymUtil::getSymbolId(SymUtil::kView, name, id, drawing);
    ZrDbObjectPointer<ZrDbViewTableRecord> view(id);
    // A view that can't be opened gives false, but one of the other kind gives true with no
    // picture made.
    if (!view || view->isPaperspaceView() != isOfSheet)
        return view;
    // The capture gets only the name and looks for the view itself, so this one must not stay
    // open.
    view.close();
    return zredCaptureThumbnailForOneView(drawing, name, checkSettings);
}

bool zredCaptureModelView(ZrDbDatabase* drawing, const wchar_t* view, bool checkSettings)
{
    return keepPictureOf(drawing, view, false, checkSettings);
}

bool zredCaptureSheetView(ZrDbDatabase* drawing, const wchar_t* view, bool checkSettings)
{
    return keepPictureOf(drawing, view, true, checkSettings);
}

static Imvel::Image pictureBetween(const double* from, const double* to, PictureSpace space,
                                   const wchar_t* view)
{
    // Both pointers are read at 0, 1 and 2 without a test, so each must lead to three numbers.
    return pictureOfRegion({from[0], from[1], from[2]}, {to[0], to[1], to[2]}, space, view);
}

Imvel::Image zredCaptureActiveModelSpaceLayout(const double* from, const double* to, const wchar_t* view)
{
    return pictureBetween(from, to, PictureSpace::Model, view);
}

Imvel::Image zredCaptureActivePaperSpaceLayout(const double* from, const double* to, const wchar_t* view)
{
    return pictureBetween(from, to, PictureSpace::Sheet, view);
}
