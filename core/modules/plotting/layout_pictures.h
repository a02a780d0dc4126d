// Small pictures of a document's layouts.
#pragma once

#include "layouts/ZrThumbnailCache.h"

class ZrApDocument;

std::unique_ptr<ZrLayoutIterator> iterateLayoutThumbnails(ZrApDocument* document, ZrImageCapFlag flag);
