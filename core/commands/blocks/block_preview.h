// Small pictures of blocks and linetypes as PNG files, for whoever shows them to choose from.
#pragma once

#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrPoint.h"
#include "runtime/ZrString.h"

// eInvalidExtents: nothing of the block is seen; eFileWriteError … the file can't be written.
Zorv::ErrorStatus zredMakeBlockPreview(const ZrDbObjectId& block, const ZrString& file, int width, int height,
                                       double = 0);
// Of all linetypes of the current drawing, each in a file of its name. Their number.
int makeLinetypePreviews(const ZrString& folder, const ZrSize<int>& size);

void makePreviewCmd(); // MAKEPREVIEW
