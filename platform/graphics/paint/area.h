// Hatched, graded and filled areas, and images, as a zoom shows them.
#pragma once

#include "graphics/paint/viewports.h"
#include "graphics/raster/framebuffer.h"
#include "graphics/scene/records.h"

#include <functional>

namespace zr
{

Affine pixelsOf(const ViewportState& viewport); // logical coordinates to pixels with fractions

void paintArea(FrameBuffer& picture, const PixelRect& clip, const AreaRecord& area, const Affine& toPixels,
               const ViewportState& viewport, const Ink& ink);
struct ImageLook {
    int alpha;
    double strength; // below 1 it is paler, and hides as much
    PictureGround ground;
};
void paintImage(FrameBuffer& picture, const PixelRect& clip, const ImageRecord& image, const Affine& toPixels,
                const ImageLook& look);

using LineTaker = std::function<void(double x1, double y1, double x2, double y2)>;
// Lines of a pattern that meet the clip. Where they lie too close to be told apart, one call to the tint
// (its strength from 0 to 1) stands for all lines of that direction. Lines don't depend on the clip.
void forEachPatternLine(const AreaRecord& area, const Affine& toPixels, const PixelRect& clip,
                        const LineTaker& take, const std::function<void(double strength)>& tint);
Ink inkOfDashes(const AreaRecord& area, const Ink& ink); // of its pattern; dots keep the other one
bool hasPatternLines(const AreaRecord& area);            // its pattern isn't so wide that all of them miss it

std::uint32_t gradientColour(const AreaRecord& area, double u, double v); // places from 0 to 1
Loops frameOf(const ImageRecord& image); // what shows of it, in logical coordinates

} // namespace zr
