// What stands behind the objects of views in space. Each view has a background of its own: giving it one
// makes a copy in the drawing's dictionary.
#pragma once

#include "base/forward.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbBackground;
class ZrDbViewTableRecord;

namespace ViewportBackground
{
bool backgroundDictionary(ZrDbDatabase* drawing, ZrDbObjectId& dictionary, bool create);
// The drawing owns it then. Without a name it gets one that no other has.
bool appendBackground(ZrDbDatabase* drawing, ZrDbBackground* background, const wchar_t* name,
                      ZrDbObjectId& id);
bool cloneBackground(ZrDbDatabase* drawing, ZrDbObjectId source, ZrDbObjectId& copy);
ZrDbObjectId newSky(ZrViewport& viewport); // with the viewport's sun; null: the drawing can't be changed
bool removeBackground(ZrDbObjectId background, ZrDbDatabase* drawing); // its entry; the object stays

// The current viewport gets a copy, as below, and shows it.
bool setViewportBackground(ZrDbObjectId background);
bool updateViewportsBackground(ZrDbObjectId background); // it has changed; false: there is none

// What views without one of their own show, as objects for those who want them: in the colours of the user's
// settings when they are first asked for. The views themselves follow these settings.
bool createParallelBackground(ZrDbObjectId& id);
bool createPerspectiveBackground(ZrDbObjectId& id);
// For hosts with a dialog for colours: 0x00BBGGRR. Open drawings show them at once.
struct PerspectiveColours {
    unsigned skyZenith, skyHorizon, undergroundAzimuth, undergroundHorizon, groundNear, groundFar;
};
bool UpdateParallelBackground(unsigned colour);
bool UpdatePerspectiveBackground(const PerspectiveColours& colours);
} // namespace ViewportBackground

// Of a tile, a viewport of a layout or a named view, open for writing. Null takes the background away. A sky
// brings the sun that belongs to it, as a copy. False: the background can't be copied; the view has none
// then. Or it is a sky without a sun; then the view keeps what it had.
bool zrInternalSetBackground(ZrDbViewportTableRecord* tile, ZrDbObjectId background);
bool zrInternalSetBackground(ZrDbViewport* viewport, ZrDbObjectId background);
bool zrInternalSetBackground(ZrDbViewTableRecord* view, ZrDbObjectId background);
