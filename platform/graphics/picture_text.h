// Text in pictures that aren't the drawing: tips, labels, controls.
#pragma once

#include "graphics/window.h"
#include "imaging/image.h"

class ZrFontHandle;

namespace zr
{

// One line whose baseline begins at x, y; the size is that of the em in pixels. What is transparent stays so
// between the letters.
void paintText(Imvel::Image& image, const wchar_t* text, const ZrFontHandle& font, double size, double x,
               double y, Imvel::ImagePixel colour);
PixelRect inkBox(const wchar_t* text, const ZrFontHandle& font,
                 double size); // round what is painted from 0, 0

} // namespace zr
