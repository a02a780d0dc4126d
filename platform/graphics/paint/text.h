// Paints lines of text. Pictures of small letters are kept, for each font, size, angle and place within a
// pixel.
#pragma once

#include <functional>

#include "graphics/paint/viewports.h"
#include "graphics/raster/framebuffer.h"
#include "graphics/scene/text.h"

namespace zr
{

void paintText(FrameBuffer& picture, const PixelRect& clip, const TextRun& text,
               const ViewportState& viewport, const Ink& ink);
void trimLetterCache(); // when it has grown large; nobody may paint meanwhile
void dropLetterCache();

// The edges of all letters as loops of x, y pairs, in logical coordinates; as fine as they are painted.
void forEachTextLoop(const TextRun& text, const ViewportState& viewport,
                     const std::function<void(const std::vector<double>& xy)>& take);

} // namespace zr
