// Puts single primitives into the segment that is open, with the look of the object that is being drawn.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "graphics/words.h"
#include "runtime/forward.h"

class ZrGiImageBGRA32;
class ZrViewport;
struct TextInfo;
struct VrelFillDefinition;
namespace zr
{
struct PenText;
}

void rfvtakeVec(const spoint& vector, ZrViewport& viewport);
void rfvtakePath(const std::vector<int>& xy, ZrViewport& viewport); // logical coordinates
void rfvtakeFill(const int* xy, int count, ZrViewport& viewport);   // logical coordinates
// The arguments of Vrel::AddEllipse.
void rfvtakeArc(int cx, int cy, int rx, int ry, double start, double end, double rotation, bool filled,
                ZrViewport& viewport);
void rfvtakeArea(std::unique_ptr<VrelFillDefinition> area, ZrViewport& viewport);
// A polygon with a colour for each corner.
void rfvtakeGradient(const int* xy, const ComplexColor* colours, int count, ZrViewport& viewport);
// The corners from the upper left one clockwise, in logical coordinates that may lie off the sheet.
struct ImageContours { // what is left of a picture: closed loops. None: all of it
    std::vector<int> counts, xy;
};
void rfvtakeTransparentImage(const ZrGiImageBGRA32& image, const std::array<double, 8>& corners,
                             int transparencyMode, bool isSmooth, const ImageContours& contours,
                             ZrViewport& viewport);
void rfvtakeText(const TextInfo& text, ZrViewport& viewport);
void rfvtakePenText(const zr::PenText& text, int vectors, ZrViewport& viewport); // as many as it stands for
