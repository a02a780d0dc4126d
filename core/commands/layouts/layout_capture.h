// Makes the small pictures of layouts.
#pragma once

#include <functional>

#include "base/forward.h"
#include "imaging/image.h"
#include "layouts/ZrThumbnailCache.h"
#include "runtime/ZrPoint.h"

// Of all layouts of the current drawing, into the cache: as large as fits into 256 pixels each way. Those
// that aren't shown are for a moment. Sheets with nothing on them get none. False: some are missing.
bool captureLayouts(const ZrDbDatabase& drawing, ZrImageCapFlag flag, ZrThumbnailCache& cache);

// The layout is shown while that works, and then the one before. False: it can't be now.
bool withLayoutShown(const ZrString& name, const std::function<bool()>& work);

// The model as it is seen, a sheet as a whole. Null, or empty: it can't be drawn now.
LayoutPicture pictureOfShownLayout();
Imvel::Image pictureOfShownLayout(const ZrSize<int>& most);
LayoutPicture pictureOfLayout(const ZrString& name);
