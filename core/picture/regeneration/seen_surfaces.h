// Asked about viewports that show faces: what these hide, and what lies under a pixel.
#pragma once

#include <memory>
#include <vector>

#include "geometry/curves3d.h"
#include "geometry/matrices.h"

class ZrViewport;

bool zredCheckVertexVisible(const ZrGePoint3d& world); // in the current viewport, also beside its window
bool isBeforeFaces(const ZrViewport& viewport, const ZrGePoint3d& world); // without faces all is
bool isBehindFace(const ZrViewport& viewport, const ZrGePoint3d& world);  // or behind its border
bool isCutAway(const ZrViewport& viewport, const ZrGePoint3d& world);     // by its clipping planes
bool showsNothingBehindFaces(const ZrViewport& viewport); // else lines shine through, or there are no faces

// What the viewport shows of curves, if it shows nothing behind faces; else all of them. Pieces reach a
// little behind the face that hides the rest: they still meet its edge.
using SpaceCurves = std::vector<std::unique_ptr<ZrGeCurve3d>>;
SpaceCurves partsBeforeFaces(const ZrViewport& viewport, SpaceCurves curves,
                             const ZrGeMatrix3d& toWorld = {});
