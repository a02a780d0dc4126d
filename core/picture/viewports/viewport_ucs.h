// Viewports that show the model may each have a coordinate system of their own: UCSVP.
#pragma once

#include "geometry/points.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbUcsPlane;
class ZrGeMatrix3d;
class ZrViewport;

void keepViewportUcs();  // before the user's system changes, or the current viewport is left
void applyViewportUcs(); // after another viewport has become the current one

bool areAlike(const ZrDbUcsPlane& a, const ZrDbUcsPlane& b);

struct UcsData {
    short windowNumber = 0;
    ZrGePoint3d origin;
    ZrGeVector3d xAxis{1, 0, 0}, yAxis{0, 1, 0}, zAxis{0, 0, 1};
    double elevation = 0;
    ZrDbObjectId named; // null: it has no name
};
UcsData ucsOf(const ZrViewport& viewport);
