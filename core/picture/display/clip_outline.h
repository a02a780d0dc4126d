// Viewports of a layout that are not rectangles: an object of the sheet says what they show.
#pragma once

#include <vector>

#include "geometry/points.h"

class ZrViewport;

// The outline on the sheet, in pixels of the window. Empty: the viewport is a rectangle, or its object isn't
// on the display.
std::vector<std::vector<ZrGePoint2d>> clipLoopsOf(const ZrViewport& viewport);
void applyNonRectVPClip(short viewportNumber); // as the object looks now
void applyNonRectVPClips();                    // to all viewports of the layout

// Vectors in any order and direction become closed loops: where one ends the next begins.
struct OutlineVector {
    ZrGePoint2d from, to;
};
std::vector<std::vector<ZrGePoint2d>> outlineLoops(std::vector<OutlineVector> vectors);
