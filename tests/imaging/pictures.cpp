// Pictures that drawings show: out of their files, as strong as wanted, and never more than the memory holds.
#include "imaging/pictures.h"
#include "imaging/image.h"
#include "imaging/pages.h"
#include "pal/FileSystem.h"
#include "runtime/utf8.h"

#include <array>
#include <filesystem>
#include <fstream>

namespace
{

// Gives a test a folder of its own, so that equal file names in different tests lead to different
// paths.
class Pictures : public testing::Test
{
protected:
    // mkdtemp writes over the six X in the string's own buffer, so the template has to end with
    // them.
    void SetUp() override { m_folder = mkdtemp(m_folder.data()); }
    void TearDown() override { std::filesystem::remove_all(m_folder); }

    ZrString write(const char* name, std::string_view bytes)
    {
        const std::string path = m_folder + "/" + name;
        // The stream is a temporary: it closes at the semicolon, so the bytes are in the file
        // before anyone gets the path.
        std::ofstream(path, std::ios::binary) << bytes;
        return zr::fromUtf8(path);
    }
    // The name is the same at every call, so a second picture replaces the first one behind an
    // unchanged path.
    ZrString writePicture(int side, Imvel::ImagePixel colour)
    {
        return write("a.png", zr::encodePng(Imvel::Image(side, side, colour)));
    }

private:
    std::string m_folder = "/tmp/zorv-pictures-XXXXXX";
};

// Two inches by one, its left half black.
constexpr std::string_view page =
    "%PDF-1.4\n1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj\n2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj\n"
    "3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 144 72]/Contents 4 0 R>>endobj\n"
    "4 0 obj<</Length 17>>stream\n0 0 72 72 re f   \nendstream endobj\ntrailer<</Root 1 0 R>>\n%%EOF\n";

} // namespace

TEST_F(Pictures, FollowTheirFiles)
{
    // Images keep red in the lowest byte, picture levels in bits 16 to 23, so 0xFF0000FF comes
    // back as 0xFFFF0000.
    const ZrString path = writePicture(4, 0xFF0000FF);
    const auto red = zr::shownPicture({path});
    ASSERT_TRUE(red);
    EXPECT_EQ(red->levels.size(), 3u); // 4, 2 and 1 pixels wide
    EXPECT_EQ(red->levels.back().pixels.front(), 0xFFFF0000);
    EXPECT_EQ(zr::shownPicture({path}), red) << "it is read once";
    // Whoever remembers pictures by path alone would still answer with the red one here.
    writePicture(8, 0xFFFF0000);
    const auto blue = zr::shownPicture({path});
    ASSERT_TRUE(blue);
    EXPECT_EQ(blue->width, 8);
    EXPECT_EQ(blue->levels.front().pixels.front(), 0xFF0000FF);
    write("a.png", "no picture");
    EXPECT_FALSE(zr::shownPicture({path}));
    std::filesystem::remove(zr::toUtf8(path));
    EXPECT_FALSE(zr::shownPicture({path}));
    // This device can be read without end, so it has to be turned down before all of it is in
    // memory.
    EXPECT_FALSE(zr::shownPicture({L"/dev/zero"}));
}

TEST_F(Pictures, AreAsSharpAsTheirFilesWherePlotsWantIt)
{
    Imvel::Image image(9, 6);
    // Row 0 of an image is the lowest: y = 5 gets the values 0 to 8 and is expected at the top of
    // the picture.
    for (int y = 0; y < 6; ++y)
        for (int x = 0; x < 9; ++x)
            image.row(y)[x] =
                0xFF000000u + static_cast<unsigned>(10 * (5 - y) + x); // red tells row and column
    const auto picture = zr::shownPicture({write("scan.png", zr::encodePng(image))});
    ASSERT_TRUE(picture);
    // The first part lies inside and begins with 12. The second begins with 45 and is cut at the
    // edges from 8 by 8 to 4 by 2.
    for (const auto& [left, top, width, height] : {std::array{2, 1, 4, 3}, {5, 4, 8, 8}}) {
        // The first number is the width of the whole picture at the wanted scale; 9 is the file's
        // own.
        const zr::PixelLevel part = picture->paintPart({9, left, top, width, height});
        ASSERT_EQ(std::pair(part.width, part.height),
                  std::pair(std::min(width, 9 - left), std::min(height, 6 - top)));
        EXPECT_EQ(part.pixels.front(), 0xFF000000u + static_cast<unsigned>((10 * top + left) << 16));
    }
    // At a width of 5 the six rows become three, and starting at 1,1 leaves 4 by 2 pixels. The
    // first covers columns 2 and 3 of rows 2 and 3. The last has just column 8 left, in rows 4 and
    // 5, so its mean is 53.
    const zr::PixelLevel half = picture->paintPart({5, 1, 1, 9, 9}); // four pixels together, at the end two
    ASSERT_EQ(std::pair(half.width, half.height), std::pair(4, 2));
    EXPECT_NEAR(half.pixels[0] >> 16 & 0xFF, (22 + 23 + 32 + 33) / 4, 1);
    EXPECT_NEAR(half.pixels[7] >> 16 & 0xFF, (48 + 58) / 2, 1);
}

TEST_F(Pictures, AreAsStrongAsWanted)
{
    const ZrString path = writePicture(1, 0xFF404040);
    const auto pixel = [&](const zr::PictureLook& look) {
        return zr::shownPicture({path}, look)->levels.front().pixels.front();
    };
    // 0x40 is darker than the middle, so full contrast drives it to black, while no contrast lifts
    // it to the middle grey 0x80. Full fading takes the alpha away too, which makes the whole
    // value 0.
    EXPECT_EQ(pixel({}), 0xFF404040);
    EXPECT_EQ(pixel({.brightness = 100}), 0xFFFFFFFF);
    EXPECT_EQ(pixel({.contrast = 100}), 0xFF000000);
    EXPECT_EQ(pixel({.contrast = 0}), 0xFF808080);
    EXPECT_EQ(pixel({.fade = 100}), 0u);
}

TEST_F(Pictures, KeepThinLinesOfPagesWhenTheyAreSmall)
{
    zr::SharedPicture drawing;
    drawing.isInk = true;
    zr::PixelLevel& level = drawing.levels.emplace_back(8, 8, std::vector<std::uint32_t>(64));
    for (std::size_t x = 0; x < 8; ++x)
        level.pixels[x] = 0xFF000000; // one line above
    // Level 2 is 2 by 2, so a pixel there stands for 4 by 4. A plain mean would leave the line a
    // quarter of its alpha, about 64; ink has to stay nearly opaque, and the empty lower half has
    // to stay empty.
    zr::addSmallerLevels(drawing);
    EXPECT_GE(drawing.levels[2].pixels[0] >> 24, 250u);
    EXPECT_EQ(drawing.levels[2].pixels[3], 0u);
}

// Whoever lays letters over the customer's photo, or picks a foil for his logo, sees its colours.
TEST_F(Pictures, OfColourfulPagesKeepTheirColours)
{
    std::string red(page);
    // The colour adds nine characters to the 17 of the stream. The blank put in afterwards pushes
    // just one of the trailing blanks beyond the 26. The file has no table of offsets that would
    // have to follow.
    red.replace(red.find("/Length 17"), 10, "/Length 26");
    red.replace(red.find("0 0 72 72 re"), 0, ".5 0 0 rg");
    red.replace(red.find("rg0"), 3, "rg 0");
    const auto picture = zr::shownPicture({write("photo.pdf", red)});
    ASSERT_TRUE(picture);
    const zr::PixelLevel& level = picture->levels.front();
    EXPECT_EQ(level.pixels[590], 0u) << "printed, the paper is the sheet's own";
    for (const double strength : {1., 0.5}) {
        // On a bare dark ground the empty paper is filled in, so that the colours stand on
        // something. Where lines were drawn before, the paper stays clear and just the coloured
        // part covers them.
        constexpr zr::PictureGround dark{.isDark = true}, line{.isDark = true, .isBare = false};
        EXPECT_EQ(picture->shown(level.pixels[10], line, strength) >> 24, 0xFFU);
        EXPECT_EQ(picture->shown(level.pixels[590], dark, strength) >> 24, 0xFFU);
        EXPECT_EQ(picture->shown(level.pixels[590], line, strength), 0U) << "lines below shine through";
    }
    // Colours stay as they are on a dark ground, unlike the black ink of a plan, which turns
    // white.
    EXPECT_EQ(picture->shown(level.pixels[10], {.isDark = true}), level.pixels[10]);
}

TEST_F(Pictures, OfPagesAreInkWithoutPaper)
{
    // The extension is in capitals on purpose: it has to be recognised all the same.
    const ZrString path = write("plan.PDF", page);
    const auto picture = zr::shownPicture({path});
    ASSERT_TRUE(picture);
    EXPECT_TRUE(picture->isInk);
    EXPECT_EQ(picture->width, 144);
    EXPECT_EQ(picture->height, 72);
    const zr::PixelLevel& level = picture->levels.front();
    // Two inches at 300 dots each. The black ends at pixel 300, so 10 lies in it and 590 on the
    // empty paper.
    EXPECT_EQ(level.width, 600);
    EXPECT_EQ(level.pixels[10], 0xFF000000);
    EXPECT_EQ(level.pixels[590], 0u);
    EXPECT_EQ(zr::shownPicture({path}, {.isOpaque = true})->levels.front().pixels[590], 0xFFFFFFFF);
    EXPECT_FALSE(zr::shownPicture({path, 2})) << "it has one page";
    EXPECT_EQ(picture->shown(0xFF000000, {.isDark = true}), 0xFFFFFFFF) << "lines are seen there";
    // At a width of 1200 the black ends at 600. The part begins at 590, so its pixels 0 to 9 are
    // black and pixel 10 is the first empty one.
    const zr::PixelLevel part = picture->paintPart({1200, 590, 0, 20, 5});
    ASSERT_EQ(std::pair(part.width, part.height), std::pair(20, 5));
    EXPECT_EQ(std::pair(part.pixels[9], part.pixels[10]), std::pair(0xFF000000u, 0u));
    // Sixty bytes hold the catalogue, but not the pages it points to.
    EXPECT_FALSE(zr::shownPicture({write("cut.pdf", page.substr(0, 60))}));
}

TEST_F(Pictures, OfPagesThatWereCroppedAreNotSqueezed)
{
    std::string cropped(page);
    // The crop keeps 36 to 108 of the 144 points, one inch or 300 pixels. The black reaches point
    // 72, which is now pixel 150, between the two that are looked at.
    cropped.replace(cropped.find("/Contents"), 0, "/CropBox[36 0 108 72]");
    const auto picture = zr::shownPicture({write("cropped.pdf", cropped)});
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->width, 72);
    const zr::PixelLevel& level = picture->levels.front();
    EXPECT_EQ(std::pair(level.width, level.height), std::pair(300, 300));
    EXPECT_EQ(std::pair(level.pixels[140], level.pixels[160]), std::pair(0xFF000000u, 0u));
}

TEST_F(Pictures, OfLongSheetsCountInLargerUnits)
{
    std::string banner(page);
    banner.replace(banner.find("/Contents"), 0, "/UserUnit 2.5");
    EXPECT_EQ(zr::unitOfPage(write("banner.pdf", banner), 1), 2.5);
    // A page that names no unit counts in plain points.
    EXPECT_EQ(zr::unitOfPage(write("sheet.pdf", page), 1), 1);
}
