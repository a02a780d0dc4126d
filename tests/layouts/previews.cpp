// PREVIEW, in the window and with the pointer. The window is 1200 by 800 pixels.
#include "support/Drafting.h"
#include "support/pixels.h"
#include "support/temporary_folder.h"

#include <cmath>
#include <filesystem>

class Previews : public Drafting
{
protected:
    // Judges darkness by the lowest byte of a pixel alone, which is enough for black on white or
    // grey.
    static int darkPixels(const Imvel::Image& picture)
    {
        int count = 0;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                count += (picture.row(y)[x] & 0xFF) < 100;
        return count;
    }
    // Erases everything first, so only the given lines count. The picture must be taken before the
    // empty line ends the preview.
    double inkOf(const std::string& lines) // pixels, on a sheet in inches
    {
        type("ERASE ALL \n" + lines + "PREVIEW\n");
        const Imvel::Image seen = picture();
        type("\n");
        double ink = 0;
        // Only the middle 600 by 400 pixels are summed, which keeps the table beside the sheet out
        // of the result.
        for (int y = 200; y < 600; ++y)
            for (int x = 300; x < 900; ++x)
                ink += 1 - (seen.row(y)[x] & 0xFF) / 255.0;
        return ink;
    }
};

TEST_F(Previews, ShowTheSheetUntilTheUserHasSeenEnough)
{
    type("-LAYOUT _set Layout1\nERASE ALL \nLINE 1,1 9,1 \n");
    // The pointer is parked at the same spot before both pictures, as they are compared whole.
    move({5, 5});
    const Imvel::Image before = picture();
    type("PREVIEW\n");
    const Imvel::Image whole = picture();
    EXPECT_EQ(whole.row(400)[600], 0xFFFFFFFF);
    EXPECT_EQ(whole.row(400)[2] & 0xFF, 138U) << "the table beside it";
    const int line = darkPixels(whole);
    EXPECT_GT(line, 600);

    wheel({600, 400}, 3);
    drag({600, 400}, {600, 100}); // the line lies low on the sheet
    EXPECT_NE(picture(), whole);
    EXPECT_GT(darkPixels(picture()), line) << "nearer it is thicker";
    // The menu's answer has to be set up before the right click that opens it.
    expect(L"menu", 32800); // all of it again
    click({600, 400}, MouseButton::Right);
    EXPECT_EQ(picture(), whole);
    type("\n");
    EXPECT_EQ(variable<int>(L"CMDACTIVE"), 0);
    move({5, 5});
    EXPECT_EQ(picture(), before);
}

// Strokes of small letters are some pixels wide, and seldom begin with one.
TEST_F(Previews, ShowThinStrokesHardlyWiderThanTheyAre)
{
    type("-LAYOUT _set Layout1\n");
    constexpr int count = 20;
    std::string strokes;
    // Twenty strokes of 0.03 cover the same 0.6 as the single wide one below. The step of 0.253
    // makes them start at varying fractions of a pixel.
    for (int i = 0; i < count; ++i) {
        const std::string x = std::to_string(3 + 0.253 * i);
        strokes += "PLINE " + x + ",3 W 0.03 0.03 " + x + ",5 \n";
    }
    const double apart = inkOf(strokes), together = inkOf("PLINE 5,3 W 0.6 0.6 5,5 \n");
    // The wide stroke measures 0.6 by 2, so ink / 1.2 is the square of the pixels per inch: 4320
    // gives 60, and a height of 120.
    const double height = 2 * std::sqrt(together / (0.6 * 2));
    EXPECT_GT(together, 1000);
    EXPECT_LT((apart - together) / height / count, 0.34) << "pixels wider";
    set(L"PLINEWID", 0.0);
}

TEST_F(Previews, CoverTheLabelOfTheView)
{
    type("-LAYOUT _set Model\n");
    move({600, 400});
    const Imvel::Image before = picture();
    type("PREVIEW\n");
    const Imvel::Image shown = picture();
    // Rows count from the bottom, so the top is at height - 1.
    const int row = shown.height() - 1 - 12; // the label is in the upper left corner
    const auto isEven = [&](const Imvel::Image& seen) {
        return std::all_of(seen.row(row), seen.row(row) + 100,
                           [&](Imvel::ImagePixel pixel) { return pixel == *seen.row(row); });
    };
    // Without a label here at first, the next check would prove nothing.
    ASSERT_FALSE(isEven(before));
    EXPECT_TRUE(isEven(shown));
    type("\n");
    move({600, 400});
    EXPECT_EQ(picture(), before);
}

TEST_F(Previews, ArePlottedFromTheirMenu)
{
    const TemporaryFolder folder;
    const std::filesystem::path file = folder / "preview.pdf";
    type("LINE 0,0 9,5 \nPREVIEW\n");
    expect(L"menu", 32795);
    click({600, 400}, MouseButton::Right);
    // Answers the request for a file name that follows the menu choice.
    type(file.string() + "\n");
    EXPECT_TRUE(std::filesystem::exists(file)) << said();
}
