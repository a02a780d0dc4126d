// Makes a window of the view stand out: all around it lies in shade.
#pragma once

#include "viewaids/OverlayPicture.h"

// Below the objects: an overlay among them shows it.
std::vector<OverlayPicture::Area> shadeAround(const ZrGePoint2d& from, const ZrGePoint2d& to);
