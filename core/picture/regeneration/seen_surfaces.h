// Asked about viewports that show faces: what these hide, and what lies under a pixel.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "geometry/curves3d.h"
#include "geometry/matrices.h"

class DepthPicture;
class ZrViewport;
struct DisplayRect;
struct pview;

bool zredCheckVertexVisible(const ZrGePoint3d& world); // in the current viewport, also beside its window
bool isBeforeFaces(const ZrViewport& viewport, const ZrGePoint3d& world); // without faces all is
bool isBehindFace(const ZrViewport& viewport, const ZrGePoint3d& world);  // or behind its border
bool isCutAway(const ZrViewport& viewport, const ZrGePoint3d& world);     // by its clipping planes
std::optional<ZrGePoint3d> placeOnSeenFace(const ZrViewport& viewport, const ZrGePoint2d& display);
bool showsNothingBehindFaces(const ZrViewport& viewport); // else lines shine through, or there are no faces
bool hidesTexts(const ZrViewport& viewport);              // behind faces, if it hides anything there

// The faces that the viewport shows, as they lie in a part of that view: beside the window, or from
// elsewhere. Null: what lies behind them is seen all the same.
std::shared_ptr<const DepthPicture> hidingFaces(const ZrViewport& viewport, pview view,
                                                const DisplayRect& part);
// What these leave of curves. Pieces reach a little behind the face that hides the rest: they still meet its
// edge.
using SpaceCurves = std::vector<std::unique_ptr<ZrGeCurve3d>>;
SpaceCurves partsBefore(const DepthPicture& faces, SpaceCurves curves, const ZrGeMatrix3d& toWorld = {});
