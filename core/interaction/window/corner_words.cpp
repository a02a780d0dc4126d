/*
 * Paints words for the corners of a viewport as small images, scaled to the screen and coloured
 * after the viewport's background. One function puts letters on a ground; the other gives their
 * shape, widened, in the colour of the ground. Both take their size and the position of the
 * letters from the same helpers, so for the same words the two images fit over each other.
 */
#include "window/corner_words.h"

#include <algorithm>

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
    // Fractions are cut off: 18 at a scaling of 1.25 is 22.5 and gives 22.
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
    // All three channels must be above 128. Pure yellow has one at 0, so it counts as dark and
    // gets the grey ink.
    const bool isLight = (paper & 0xFF) > 128 && (paper >> 8 & 0xFF) > 128 && (paper >> 16 & 0xFF) > 128;
    return opaque | (isLight ? forLight : forDark);
}

void write(Imvel::Image& image, const ZrString& words, Imvel::ImagePixel ink)
{
    const ZrFontHandle& font = ZrFontHandle::ofProgram();
    // Half of the gap is left free before the words; widthOfCornerWords adds a whole one, so the
    // other half remains behind them.
    zr::paintText(image, words.c_str(), font, size(), gap() / 2., font.descent() * size() + scaled(2), ink);
}

// Full also beside thin strokes, which cover no pixel wholly.
Imvel::ImagePixel rimAt(const Imvel::Image& letters, int x, int y)
{
    constexpr int alpha = 24, strength = 3;
    constexpr Imvel::ImagePixel full = 0xFF;
    const int width = scaled(1);
    Imvel::ImagePixel most = 0;
    for (int row = std::max(y - width, 0); row <= std::min(y + width, letters.height() - 1); ++row)
        for (int column = std::max(x - width, 0); column <= std::min(x + width, letters.width() - 1);
             ++column)
            most = std::max(most, letters.row(row)[column] >> alpha);
    // A coverage of 40 gives 120; 90 would give 270, which doesn't fit into the eight bits of
    // alpha and is held at 255.
    return std::min(full, strength * most) << alpha;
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
    const unsigned paper = backgroundFor(colourContext(viewport));
    // The alpha is joined by OR, so the colour must have nothing in its top byte.
    Imvel::Image image(widthOfCornerWords(words), scaled(18),
                       (ground == WordsGround::Clear ? thin : full) | paper);
    write(image, words, inkOn(paper, isHighlighted));
    return image;
}

Imvel::Image paintRimOfCornerWords(const ZrViewport& viewport, const ZrString& words)
{
    const unsigned paper = backgroundFor(colourContext(viewport));
    // The letters go on an empty image, so its alpha tells their coverage alone; a ground would
    // make a rim everywhere.
    Imvel::Image letters(widthOfCornerWords(words), scaled(18)), rim(letters.width(), letters.height());
    write(letters, words, inkOn(paper, false));
    for (int y = 0; y < rim.height(); ++y)
        for (int x = 0; x < rim.width(); ++x)
            rim.row(y)[x] = rimAt(letters, x, y) | paper;
    return rim;
}
