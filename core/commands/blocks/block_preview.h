// Small pictures of blocks and linetypes as PNG files, for whoever shows them to choose from.
#pragma once

#include <functional>

#include "database/ZrDbObject.h"
#include "imaging/image.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrPoint.h"
#include "runtime/ZrString.h"

class ZrDbExtents;
class ZrGiWorldDraw;

// Whatever is drawn, as large as the picture allows, in colours that show on the background of the drawing.
// Empty: nothing is seen, or there is no document. The extents are those of what is drawn.
Imvel::Image pictureOf(const ZrDbExtents& extents, const std::function<void(ZrGiWorldDraw& draw)>& draw,
                       int width, int height);
Imvel::Image pictureOfBlock(ZrDbObjectId block, int width, int height);
Imvel::Image pictureOfObjects(const ZrDbObjectIdArray& objects, int width, int height); // the lowest first

// eInvalidExtents: nothing of the block is seen; eFileWriteError … the file can't be written.
Zorv::ErrorStatus zredMakeBlockPreview(const ZrDbObjectId& block, const ZrString& file, int width, int height,
                                       double = 0);
// Of all linetypes of the current drawing, each in a file of its name. Their number.
int makeLinetypePreviews(const ZrString& folder, const ZrSize<int>& size);

void makePreviewCmd(); // MAKEPREVIEW
