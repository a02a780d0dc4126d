// The small pictures that layouts and named views carry, for lists of them. UPDATETHUMBNAIL says which are
// kept, and when: as soon as somebody leaves a layout or saves a view, or all at each save of the drawing.
#pragma once

#include "base/forward.h"
#include "geometry/points.h"
#include "imaging/image.h"

bool zredCaptureSheetAndSheetViews(
    ZrDbDatabase* drawing); // the user leaves this layout; false: not all are kept
bool zredCaptureThumbnailsForSave(ZrDbDatabase* drawing); // which is the current one
// Whatever is wanted, now; or all, if the settings don't count.
bool zredCaptureThumbnails(ZrDbDatabase* drawing, bool useSettings);
bool zredCaptureLayoutThumbnails(ZrDbDatabase* drawing); // all of them; false: some are missing
void zredSetCaptureOnLayoutSwitch(bool on);              // false: who leaves a layout waits for no picture
// False: there is no such view, or it can't be drawn now.
bool zredCaptureThumbnailForOneView(ZrDbDatabase* drawing, const wchar_t* view, bool checkSettings);

// What lies between two places of the world: in the model, or on the sheet that is shown. As a named view
// shows them, or, without a name, the viewport. Empty: there is no such view, or nothing between them.
enum class PictureSpace { Model, Sheet };
Imvel::Image pictureOfRegion(const ZrGePoint3d& from, const ZrGePoint3d& to, PictureSpace space,
                             const wchar_t* view);
