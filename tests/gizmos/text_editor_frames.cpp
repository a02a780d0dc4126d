/*
 * Tests the look of the text editor's frames and rulers, of images and texts, and the state a grip
 * keeps for each viewport. The first two kinds are shown and then judged by single pixels or by a
 * count of them, against a colour read before anything was added. The grip is asked directly and
 * needs no drawing.
 */
#include "gizmos/Transients.h"

#include "modules/transients/text_editor_frames.h"
#include "transients/text_and_pictures.h"
#include "transients/ZrCompoundTransient.h"

namespace
{
// Corners run from the upper left to the right and then down, while the arguments name the low
// edge before the top one.
IPEBackgroundBounds box(double left, double low, double right, double top)
{
    return {{{left, top, 0}, {right, top, 0}, {right, low, 0}, {left, low, 0}}};
}
} // namespace

TEST_F(Transients, OfTheTextEditorKeepTheirLookToThemselves)
{
    const unsigned empty = colourAt(50, 50);
    IPEBackground background{box(100, 100, 200, 150), {red}, {green}, {blue}};
    IPEBackground unseen{box(300, 100, 400, 150), {red}, {green}, {blue}, false};
    auto rulers = std::make_unique<ZrDcIPERulerYardsticksTransient>();
    rulers->appendYardstick({box(100, 160, 200, 175), {{{150, 165, 0}, {150, 172, 0}}}, {red}, {green}});
    ZrCompoundTransient all;
    // Children with different fills, inks and widths share one compound, so a trait left behind by
    // one of them would colour the next.
    all.addChildTransient(
        std::make_unique<ZrDcIPEBackgroundTransient>(std::vector{background, unseen}, true));
    all.addChildTransient(
        std::make_unique<ZrDcVectorTransient>(ZrGePoint3d(100, 50, 0), ZrGePoint3d(200, 50, 0), blue));
    all.addChildTransient(std::move(rulers));
    all.addChildTransient(std::make_unique<ZrDcIPERulerTabsTransient>(std::vector{box(100, 180, 110, 190)},
                                                                      IPEInk{red}, IPEInk{blue}));
    all.addChildTransient(std::make_unique<ZrDcIPERulerGripTransient>(
        std::vector{IPERulerGrip{{{{300, 160, 0}, {320, 160, 0}, {310, 180, 0}}}, {}}}, IPEInk{green},
        IPEInk{red}));
    inApplication([&] { AddTransient(&all, kTransientFeedback); });
    // Colours read back have red in the lowest byte: 0x0000FF is red and 0xFF0000 is blue.
    EXPECT_EQ(colourAt(150, 120), 0x0000FFu);
    EXPECT_EQ(colourAt(150, 149), 0xFF0000u); // its line, a pixel below the top edge
    EXPECT_NE(colourAt(150, 151), empty);     // the shadow, three pixels wide
    EXPECT_NE(colourAt(150, 153), colourAt(150, 151));
    EXPECT_EQ(colourAt(150, 155), empty);
    EXPECT_EQ(colourAt(350, 120), empty);
    EXPECT_NE(colourAt(350, 151), empty); // one that isn't filled has its shadow, too
    EXPECT_EQ(colourAt(150, 50), 0xFF0000u);
    // On the mark of the yardstick, which runs from 165 to 172 at x 150.
    EXPECT_EQ(colourAt(150, 170), 0x0000FFu);
    EXPECT_EQ(colourAt(105, 185), 0x0000FFu);
    EXPECT_EQ(colourAt(310, 165), 0x00FF00u);
}

TEST_F(Transients, ShowTextsAndPictures)
{
    const unsigned empty = colourAt(130, 130);
    const std::vector<ZrGiPixelBGRA32> clear(16, {0, 255, 0, 0}); // green, but for its alpha
    const ZrGiImageBGRA32 image(4, 4, clear.data());
    ZrDcTransparentImage picture;
    // The place is the upper left corner: four pixels from 130, 134 cover 130 to 133 both ways,
    // which is why 134 is empty below.
    picture.setTransparentImage(&image, {130, 134});
    inApplication([&] { AddTransient(&picture, kTransientFeedback); });
    EXPECT_EQ(colourAt(131, 131), empty);
    // With opaque pixels the alpha of 0 no longer counts and the green appears.
    picture.setTransparentImage(&image, {130, 134}, ZrGiGeometry::kOpaquePixels);
    inApplication([&] { UpdateTransient(&picture); });
    EXPECT_EQ(colourAt(130, 130), 0x00FF00u);
    EXPECT_EQ(colourAt(133, 133), 0x00FF00u);
    EXPECT_EQ(colourAt(134, 130), empty);
    EXPECT_EQ(colourAt(130, 134), empty);

    type("ZOOM\nWindow\n0,0\n12,8\n");
    const auto redPixels = [&] {
        int count = 0;
        // One picture serves the whole count, and the mask drops the top byte before the colours
        // are compared.
        const Imvel::Image seen = this->picture();
        for (int y = 200; y < 700; ++y)
            for (int x = 100; x < 1100; ++x)
                count += (seen.row(y)[x] & 0xFFFFFF) == 0x0000FFu;
        return count;
    };
    ZrGiTextStyle style;
    style.setTextSize(1);
    ZrDcTextTransient text({2, 4, 0}, ZrGeVector3d::kZAxis, ZrGeVector3d::kXAxis, L"HIT", false, style, red);
    inApplication([&] { AddTransient(&text, kTransientFeedback); });
    // A low bound, so that the exact shape of the letters doesn't matter.
    EXPECT_GT(redPixels(), 50);
}

TEST(GripTransients, KnowEachViewportByItself)
{
    ZrGripTransient grip;
    // The last argument is the viewport: 7 gets the data and is visible, while 2 is not.
    grip.setGripData({1, 2, 0}, ZrGeVector3d::kZAxis, 0.5, {}, {}, 7);
    EXPECT_TRUE(grip.visible(7));
    EXPECT_EQ(grip.ucsRotationAngle(7), 0.5);
    EXPECT_FALSE(grip.visible(2));
    grip.setVisible(ZrGripTransient::kAllViewports, false);
    EXPECT_FALSE(grip.visible(7));
    grip.setVisible(ZrGripTransient::kAllViewports, true);
    // Switching on all viewports reaches 2, which never got data of its own, but not 8.
    EXPECT_TRUE(grip.visible(2));
    EXPECT_FALSE(grip.visible(8));
}
