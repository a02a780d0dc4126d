// Asked about viewports that show faces: what these hide, and what lies under a pixel.
#pragma once

#include "geometry/points.h"

class ZrViewport;

bool zredCheckVertexVisible(const ZrGePoint3d& world); // in the current viewport, also beside its window
bool isBeforeFaces(const ZrViewport& viewport, const ZrGePoint3d& world); // without faces all is
bool isBehindFace(const ZrViewport& viewport, const ZrGePoint3d& world);  // or behind its border
bool isCutAway(const ZrViewport& viewport, const ZrGePoint3d& world);     // by its clipping planes
bool showsNothingBehindFaces(const ZrViewport& viewport); // else lines shine through, or there are no faces
