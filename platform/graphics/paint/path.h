// Lines as the pen has them: hairlines, wide strokes, dashes.
#pragma once

#include "graphics/paint/viewports.h"
#include "graphics/raster/framebuffer.h"
#include "graphics/scene/records.h"

namespace zr
{

// Points in pixels, as x, y pairs.
void paintPath(FrameBuffer& picture, const PixelRect& clip, const ViewportState& viewport,
               const std::vector<double>& xy, const Ink& ink);
void paintVector(FrameBuffer& picture, const PixelRect& clip, const ViewportState& viewport, double x1,
                 double y1, double x2, double y2, const Ink& ink);

// What a curve looks like through that map, in pixels.
std::vector<double> curvePoints(const CurveRecord& curve, const Affine& toPixels);

// Lengths in pixels, as forEachDash takes them; none: the line is solid, or its dashes can't be told apart.
std::vector<double> dashLengths(const Ink& ink, const ViewportState& viewport);

} // namespace zr
