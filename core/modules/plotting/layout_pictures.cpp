#include "modules/plotting/layout_pictures.h"

#include <algorithm>

#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocImpDocument.h"
#include "layouts/ZrThumbnailCache.h"

std::unique_ptr<ZrLayoutIterator> iterateLayoutThumbnails(ZrApDocument* document, ZrImageCapFlag flag)
{
    const auto* const known = ZrApDocImpDocument::cast(document);
    if (!known || !known->globals())
        return nullptr;
    ZrThumbnailCache& cache = known->globals()->part<ZrThumbnailCache>();
    cache.update(document, flag);
    return cache.newIterator();
}
