// The small picture that a drawing's file carries, for those who choose among files.
#pragma once

#include "base/forward.h"

// What the current drawing's window shows goes into the drawing, unless the user wants no previews.
void keepThumbnail(ZrDbDatabase* drawing);

int getPreviewSize(int most); // pixels of the longer side of such pictures, as THUMBSIZE wants it
