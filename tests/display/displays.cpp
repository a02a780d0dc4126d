/*
 * Checks the colours worked out for a background, then draws one vector through a display and a
 * viewport and reads the pixels back. The palette half needs no display. The drawing half sets up
 * the display first, then the viewport on it, since the vector's ends are converted by the
 * viewport before the device gets them. The two halves pack colours in opposite byte orders.
 */
#include "display/colour_palette.h"
#include "display/ZrDisplay.h"
#include "graphics/vrel.h"
#include "runtime/ZrPoint.h"
#include "viewports/ZrViewport.h"

#include <gtest/gtest.h>

namespace
{
// Red sits in the lowest byte, so rgb(255, 0, 64) is 0x4000FF.
std::uint32_t rgb(std::uint32_t red, std::uint32_t green, std::uint32_t blue)
{
    return blue << 16 | green << 8 | red;
}
} // namespace

TEST(Palette, FollowsItsBackground)
{
    constexpr std::uint32_t black = 0, white = 0xFFFFFF, grey = 0x808080, red = 0xFF;
    const struct {
        std::uint32_t background;
        std::size_t index;
        std::uint32_t colour;
    } cases[] = {
        {black, 7, white},
        {black, 13, rgb(204, 102, 102)},
        {black, 19, rgb(77, 38, 38)},
        {black, 40, rgb(255, 191, 0)},
        {black, 240, rgb(255, 0, 64)},
        {black, 251, rgb(92, 92, 92)},
        {white, 7, black},
        {white, 254, rgb(184, 184, 184)},
        {white, 255, rgb(179, 179, 179)},
        {grey, 8, rgb(178, 178, 178)},
        {grey, 253, rgb(203, 203, 203)},
        {red, 1, rgb(205, 0, 0)},
        {red, 20, rgb(205, 64, 0)},
        {red, 18, rgb(38, 0, 0)},
    };
    for (const auto& [background, index, colour] : cases)
        EXPECT_EQ(colourPaletteOn(background)[index], colour)
            << std::hex << background << ' ' << std::dec << index;

    EXPECT_EQ(getrgb(11), rgb(255, 127, 127)); // without a display: on black
    EXPECT_EQ(getrgb(-3), 0u);

    unsigned vanishing = black, seen = rgb(60, 0, 0);
    // The filter changes the colour in place: black on black becomes a grey of 50, while a red of
    // 60 is already distinct enough to stay.
    bgfilter(&vanishing, black);
    bgfilter(&seen, black);
    EXPECT_EQ(vanishing, rgb(50, 50, 50));
    EXPECT_EQ(seen, rgb(60, 0, 0));
}

TEST(Display, ShowsWhatWasDrawnWhereTheViewportHasIt)
{
    ZrDisplay display(false);
    ZrDisplay::m_pCurDisplay = &display;
    display.setWindowSize(200, 100);
    ASSERT_EQ(display.Init(0), 0);

    ZrViewport viewport;
    viewport.setDisplay(&display);
    viewport.InitFromViewDescriptor(false, false);
    pview view;
    view.height = 10;
    viewport.SetupView(view);

    const auto from = viewport.cvdtsc({-5, 2.02});
    const auto to = viewport.cvdtsc({5, 2.02});
    Vrel& device = display;
    device.OpenSegment(1, kMainMode, 0, 1, SegmentHints::Entity);
    device.AddVector(1, from.x, from.y, to.x, to.y, ComplexColor::rgb(255, 0, 0), kMainMode, {},
                     VrelLineType::None, {});
    device.CloseSegment(kMainMode);

    // The device is updated first, so that the buffer holds the latest view. Its rows run opposite
    // to the viewport's pixel rows: with a height of 100, place.y 20 is read from row 79.
    const auto pixel = [&](double x, double y) {
        device.UpdateDisplay(false);
        int width, height;
        const std::uint32_t* const picture = device.pixels(width, height);
        const ZrPoint<int> place = viewport.displayToPixel({x, y});
        return picture[(height - 1 - place.y) * width + place.x];
    };
    constexpr std::uint32_t red = 0xFFFF0000;
    EXPECT_EQ(pixel(0, 2.02), red);
    EXPECT_NE(pixel(0, 3), red);
    view.centre.y = 1;
    view.height = 5;
    // The same stored vector has to turn up at its place in the new view, for nothing is added
    // between the two readings.
    EXPECT_TRUE(viewport.SetupView(view)); // nothing has to be drawn anew
    EXPECT_EQ(pixel(0, 2.02), red);
    EXPECT_NE(pixel(0, 1.05), red);
}
