/*
 * Checks pictures that are made apart from the screen: previews of the whole drawing or of chosen
 * segments, and text painted into an image of its own. Previews keep the proportions of their
 * content, so the tests look at pixels inside the content and in the margins beside it. Each
 * preview belongs to the caller and is released through the library's own function.
 */
#include "device.h"

#include "fonts/ZrFontHandle.h"
#include "graphics/picture_text.h"
#include "graphics/renderer.h"
#include "imaging/bitmap.h"

#include <memory>

namespace
{
struct Free {
    void operator()(GenericBmpPreview* preview) const { DeleteGenericBmpPreviewClass(preview); }
};
using Preview = std::unique_ptr<GenericBmpPreview, Free>;
// Pixels of previews carry no alpha, unlike those that decodeImage gives.
constexpr std::uint32_t plainRed = 0xFF0000;
} // namespace

TEST_F(Device, GivesSmallPicturesOfWhatItKeeps)
{
    const int area[] = {0, 0, 500, 0, 500, 800, 0, 800}; // the left half
    vrel.OpenSegment(1, kMainMode, 0, 1, 0);
    vrel.AddFillRegion(2, 4, area, redInk, kMainMode, {}, {});
    const auto left = vrel.CloseSegment(kMainMode);
    line(0, 40, 99, 40, whiteInk, kStrokeMode); // lies over it, so it isn't shown

    // 100 by 80 pixels shrink to 50 by 40 and are centred in 60 rows. That leaves 10 empty rows at
    // the top and bottom, so row 5 is background.
    const Preview whole(vrel.RetrieveDwgBmpPreview(50, 60, nullptr, nullptr));
    ASSERT_TRUE(whole);
    EXPECT_EQ(whole->image().row(30)[10], plainRed);
    EXPECT_EQ(whole->image().row(30)[30], 0u);
    EXPECT_EQ(whole->image().row(5)[10], 0u); // keeps its proportions
    const auto bytes = whole->bitmap();
    const auto read =
        zr::decodeImage({reinterpret_cast<const char*>(bytes.data()), bytes.size()}); // red in the low byte
    ASSERT_EQ(read.width(), 50);
    EXPECT_EQ(read.row(30)[10], 0xFF0000FF);

    const ComplexColor background = whiteInk;
    // The segment alone is 50 by 80 pixels and grows to about 62 by 100. It fills columns 19 to
    // 81, which leaves column 5 white.
    const Preview one(vrel.RetrieveClipboardPreviewSegmentArray(2, &left, 1, 100, 100, &background));
    ASSERT_TRUE(one);
    EXPECT_EQ(one->image().row(50)[50], plainRed); // in the middle, as large as fits
    EXPECT_EQ(one->image().row(90)[50], plainRed);
    EXPECT_EQ(one->image().row(50)[5], 0xFFFFFFu);
    EXPECT_EQ(vrel.RetrieveClipboardPreviewSegmentArray(2, &left, 0, 100, 100, nullptr), nullptr);
    EXPECT_EQ(vrel.RetrieveDwgBmpPreview(0, 60, nullptr, nullptr), nullptr);
    EXPECT_EQ(vrel.RetrieveDwgBmpPreview(7, 10, 10, nullptr, nullptr), nullptr);
}

TEST(PictureText, FillsItsBoxAndLeavesTheRestTransparent)
{
    const ZrFontHandle* const font = ZrFontHandle::load({L"DejaVu Sans"});
    ASSERT_TRUE(font);
    const PixelRect box = zr::inkBox(L"HI", *font, 40);
    Imvel::Image image(box.width() + 20, box.height() + 20);
    // Shifts the text by the corner of its ink box, so that the ink begins at exactly (10, 10).
    zr::paintText(image, L"HI", *font, 40, 10 - box.x1, 10 - box.y1, 0xFF0000FF);
    // Starts as an inside-out box that any painted pixel replaces. If nothing were painted it
    // would stay so and fail the comparison.
    PixelRect seen{1000, 1000, -1, -1};
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            if (image.row(y)[x]) {
                EXPECT_EQ(image.row(y)[x] & 0xFFFFFF, 0xFFu);
                seen = {std::min(seen.x1, x), std::min(seen.y1, y), std::max(seen.x2, x),
                        std::max(seen.y2, y)};
            }
    // The corners of a PixelRect are both inside it, so a box that begins at 10 ends at 9 + width.
    EXPECT_EQ(seen, (PixelRect{10, 10, 9 + box.width(), 9 + box.height()}));
}
