// The small pictures that layouts and named views carry, for lists of them. UPDATETHUMBNAIL says which are
// kept, and when: as soon as somebody leaves a layout or saves a view, or all at each save of the drawing.
#pragma once

#include "base/forward.h"

bool zredCaptureSheetAndSheetViews(
    ZrDbDatabase* drawing); // the user leaves this layout; false: not all are kept
bool zredCaptureThumbnailsForSave(ZrDbDatabase* drawing); // which is the current one
// False: there is no such view, or it can't be drawn now.
bool zredCaptureThumbnailForOneView(ZrDbDatabase* drawing, const wchar_t* view, bool checkSettings);
