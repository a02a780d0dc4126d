#include "window/corner_words.h"

#include "display/display_services.h"
#include "fonts/ZrFontHandle.h"
#include "graphics/picture_text.h"
#include "runtime/ZrString.h"
#include "viewaids/viewport_colours.h"

namespace
{
// In pixels of this screen
int scaled(int pixels)
{
    return static_cast<int>(static_cast<float>(pixels) * zredGetDpiScalingValue());
}
int gap()
{
    return scaled(8);
}
int size() // of the letters
{
    return scaled(12);
}

Imvel::ImagePixel inkOn(unsigned paper, bool isHighlighted)
{
    constexpr Imvel::ImagePixel opaque = 0xFF000000, forDark = 0x999999, forLight = 0x202020, blue = 0xF88241;
    if (isHighlighted)
        return opaque | blue;
    const bool isLight = (paper & 0xFF) > 128 && (paper >> 8 & 0xFF) > 128 && (paper >> 16 & 0xFF) > 128;
    return opaque | (isLight ? forLight : forDark);
}
} // namespace

int widthOfCornerWords(const ZrString& words)
{
    return zr::inkBox(words.c_str(), ZrFontHandle::ofProgram(), size()).width() + gap();
}

Imvel::Image paintCornerWords(const ZrViewport& viewport, const ZrString& words, bool isHighlighted,
                              WordsGround ground)
{
    constexpr Imvel::ImagePixel full = 0xFF000000, thin = 0x60000000;
    const ZrFontHandle& font = ZrFontHandle::ofProgram();
    const unsigned paper = backgroundFor(colourContext(viewport));
    Imvel::Image image(widthOfCornerWords(words), scaled(18),
                       (ground == WordsGround::Clear ? thin : full) | paper);
    zr::paintText(image, words.c_str(), font, size(), gap() / 2., font.descent() * size() + scaled(2),
                  inkOn(paper, isHighlighted));
    return image;
}
