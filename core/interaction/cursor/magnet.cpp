// What draws the pointer before the grid does.
#include <cmath>

#include "application/current_drawing.h"
#include "cursor/SnapMarker.h"
#include "database/coordinates.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "settings/preference_block.h"
#include "snapping/DizuDive.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

// The magnet: over the marker of a place the pointer stands on the place.
int snap_to_osnappt(double* point)
{
    constexpr int magnet = 0x4; // of DIZUDIVE
    const SnapMarker* const marker = currentSnapMarker();
    const SnapPicture* const shown = marker ? marker->shown() : nullptr;
    const ZrViewport* const viewport = GetCurVP();
    const ZrEdImpInputPointManager* const watchers = currentInputPointManager();
    // A place counts just when it is final and was found by a snap without tracking ways. Nearest
    // and Insertion are left out, and a point filter turns the magnet off.
    if (!shown || !viewport || !shown->snapMode || shown->isOpen || !shown->ways.empty() ||
        (shown->snapMode & (SnapMode::Nearest | SnapMode::Insertion)) ||
        !(getSysVarInt(L"DIZUDIVE") & magnet) || (watchers && watchers->filterPoint()))
        return 0;
    const ZrGePoint3d place = viewport->cvwtd(shown->place);
    const ZrGePoint3d pointer = viewport->cvltd({point[0], point[1], point[2]});
    // A square around the marker, compared on the display so that depth doesn't count: size 5 at
    // 0.5 units a pixel reaches 2.5 each way.
    const double reach = prefs().DizuDiveSize * viewport->scale().displayPerPixel;
    if (std::abs(place.x - pointer.x) > reach || std::abs(place.y - pointer.y) > reach)
        return 0;
    // point is local both on the way in and on the way out; it is written just here, together with
    // the result 1.
    cvwtl(shown->place.data(), point);
    return 1;
}
