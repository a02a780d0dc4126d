// Tips beside the pointer and gestures that zoom: there are none yet.
#include "view/snap_tip.h"
#include "view/wheel_zoom.h"

void SnapTip::filter(const tagMSG&) {}

void SnapTip::destroy() {}

bool getQnlZoomInProgress()
{
    return false;
}

void killIntelliTimer() {}
