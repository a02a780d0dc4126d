// Pictures come from strangers: a damaged or boastful file is refused, quickly and without harm.
#include "imaging/bitmap.h"
#include "imaging/image.h"
#include "imaging/jpeg.h"
#include "imaging/resolution.h"
#include "pal/FileSystem.h"
#include "runtime/utf8.h"
#include "support/temporary_folder.h"

#include <algorithm>
#include <fstream>
#include <random>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace
{

// A file that can't be read fails the test here, but the function still returns.
std::string fileOf(const char* name)
{
    const std::string path = std::string(ZR_IMAGES) + "/" + name;
    std::string bytes;
    EXPECT_TRUE(zr::readFile(zr::fromUtf8(path), bytes));
    return bytes;
}

std::string smallPng()
{
    Imvel::Image image(17, 13);
    // The largest sum is 16 * 12 * 12345 = 2370240, which fits in 24 bits, so the opaque top byte
    // is never touched.
    for (int y = 0; y < 13; ++y)
        for (int x = 0; x < 17; ++x)
            image.row(y)[x] = 0xFF000000u + static_cast<unsigned>(x * y * 12345);
    const std::string bytes = zr::encodePng(image);
    EXPECT_EQ(zr::decodeImage(bytes), image);
    return bytes;
}

// Builds a little-endian TIFF with one directory: 8 bytes of head, a count of 2 bytes, 12 bytes
// for each field, 4 bytes for the place of the next directory, then the pixels. The fields have to
// be given in rising order of their tags, as the format demands.
std::string tiffOf(const std::vector<std::pair<unsigned, unsigned>>& fields, std::string_view pixels)
{
    std::string bytes("II*\0\x08\0\0\0", 8);
    const auto put = [&](std::size_t value, int size) {
        for (int i = 0; i < size; ++i)
            bytes += static_cast<char>(value >> 8 * i & 0xFF);
    };
    // With the eight fields of smallTiff the pixels begin at 8 + 2 + 96 + 4 = 110.
    const std::size_t start = 8 + 2 + 12 * fields.size() + 4;
    put(fields.size(), 2);
    for (const auto& [tag, value] : fields) {
        // Type 4 is a whole number of 32 bits, which fits into the field itself. Tags 273 and 324
        // hold the place of a strip or a tile; callers give it as counted from the pixels, and
        // start is added.
        constexpr unsigned wholeNumber = 4, places[] = {273, 324};
        put(tag, 2);
        put(wholeNumber, 2);
        put(1, 4);
        put(value + (std::ranges::count(places, tag) ? start : 0), 4);
    }
    // Zero says that no further directory follows. These are the last four bytes before the
    // pixels.
    put(0, 4);
    return bytes.append(pixels);
}

std::string smallTiff() // grey, unpacked
{
    std::string pixels;
    for (int i = 0; i < 17 * 13; ++i)
        pixels += static_cast<char>(i);
    // Width, height, bits, no packing, 0 is black, place, rows in it, bytes.
    return tiffOf({{256, 17}, {257, 13}, {258, 8}, {259, 1}, {262, 1}, {273, 0}, {278, 13}, {279, 17 * 13}},
                  pixels);
}

std::string tiledTiff() // of one tile that reaches beyond it
{
    std::string pixels;
    // The tile is 32 by 32, the picture 17 by 13. What lies beyond the picture is 255, while the
    // values inside reach only 16 * 9 + 12 = 156, so any pixel taken from outside shows up in the
    // means.
    for (int i = 0; i < 32 * 32; ++i)
        pixels += static_cast<char>(i % 32 < 17 && i / 32 < 13 ? i % 32 * 9 + i / 32 : 255);
    return tiffOf(
        {{256, 17}, {257, 13}, {258, 8}, {259, 1}, {262, 1}, {322, 32}, {323, 32}, {324, 0}, {325, 32 * 32}},
        pixels);
}

} // namespace

TEST(ImageFiles, CutOnesAreNone)
{
    for (const std::string& whole :
         {smallPng(), smallTiff(), fileOf("plain.jpg"), fileOf("progressive.jpg")}) {
        EXPECT_EQ(zr::decodeImage(whole).width(), 17);
        EXPECT_EQ(zr::decodeImage(whole).height(), 13);
        // Stops short of the last 16 bytes, because a file can hold all of its pixels without
        // them: a PNG ends with a chunk of 12 bytes that carries none. The sum on the left also
        // keeps the unsigned size from wrapping.
        for (std::size_t length = 0; length + 16 < whole.size(); ++length)
            ASSERT_TRUE(zr::decodeImage(whole.substr(0, length)).isEmpty()) << length;
    }
}

// Logos often come as they were printed: in cyan, magenta, yellow and black.
TEST(ImageFiles, InksBecomeColours)
{
    const Imvel::Image image = zr::decodeImage(fileOf("inks.jpg")); // red beside grey
    ASSERT_EQ(image.width(), 16);
    // Compares the bytes of a pixel from the lowest up, which is red, green, blue, then cover.
    // exchange hands out the old shift and moves it on by 8. The margin allows for the losses of
    // JPEG.
    const auto isNear = [](Imvel::ImagePixel seen, std::initializer_list<int> wanted) {
        int shift = 0;
        return std::ranges::all_of(wanted, [&](int each) {
            return std::abs(static_cast<int>(seen >> std::exchange(shift, shift + 8) & 0xFF) - each) < 6;
        });
    };
    EXPECT_TRUE(isNear(image.row(4)[2], {255, 0, 0, 255})) << std::hex << image.row(4)[2];
    EXPECT_TRUE(isNear(image.row(4)[13], {127, 127, 127, 255})) << std::hex << image.row(4)[13];
}

TEST(ImageFiles, DamagedOnesDoNoHarm)
{
    // A fixed seed makes every run damage the same bytes, so a failure can be repeated.
    std::mt19937 random(1);
    for (const std::string& whole : {smallPng(), smallTiff(), fileOf("plain.jpg"), fileOf("progressive.jpg")})
        for (int round = 0; round < 3000; ++round) {
            // Between one and four bytes are overwritten, by the number of the round.
            std::string damaged = whole;
            for (int i = 0; i < 1 + round % 4; ++i)
                damaged[random() % damaged.size()] = static_cast<char>(random());
            // Some damage leaves a readable picture, so either outcome will do, as long as a size
            // that comes out is a possible one.
            const Imvel::Image image = zr::decodeImage(damaged);
            EXPECT_TRUE(image.isEmpty() || zr::isPossibleSize(image.width(), image.height()));
        }
}

// Logos have soft edges, which had become dark.
TEST(ImageFiles, SeeThroughOnesKeepTheirColour)
{
    // The colour is 0x64 = 100 and the cover 0x40 = 64 in each file. Mixed with black, the stored
    // value is 100 * 64 / 255, about 25 = 0x19, and the decoder has to divide it out again.
    constexpr unsigned greys = 1, colours = 2, mixedWithBlack = 1, separate = 2;
    const struct {
        unsigned kind, samples, alpha;
        std::string pixel; // the last byte says how much covers
    } files[] = {{greys, 2, separate, "\x64\x40"},
                 {colours, 4, separate, "\x64\x64\x64\x40"},
                 {colours, 4, mixedWithBlack, "\x19\x19\x19\x40"}};
    for (const auto& [kind, samples, alpha, pixel] : files) {
        const Imvel::Image image = zr::decodeImage(tiffOf({{256, 1},
                                                           {257, 1},
                                                           {258, 8},
                                                           {259, 1},
                                                           {262, kind},
                                                           {273, 0},
                                                           {277, samples},
                                                           {278, 1},
                                                           {279, samples},
                                                           {338, alpha}},
                                                          pixel));
        ASSERT_EQ(image.width(), 1);
        EXPECT_EQ(*image.row(0) >> 24, 0x40u);
        // One step in the mixed value is worth about four in the colour, hence the margin.
        EXPECT_NEAR(*image.row(0) & 0xFF, 0x64, 3) << samples << alpha;
    }
}

// A few hundred bytes that claim 20 000 x 20 000 pixels must not take the memory for them.
TEST(ImageFiles, SmallOnesHoldNoLargePictures)
{
    std::string jpeg = fileOf("plain.jpg");
    const auto frame = jpeg.find("\xFF\xC0");
    ASSERT_NE(frame, std::string::npos);
    // After the marker come two bytes of length and one of precision, so height and width begin at
    // 5, two bytes each with the high one first. 0x4E20 is 20000.
    jpeg.replace(frame + 5, 4, "\x4E\x20\x4E\x20");
    EXPECT_TRUE(zr::decodeImage(jpeg).isEmpty());
    EXPECT_TRUE(Imvel::Image(zr::largestSide + 1, 1).isEmpty());
    EXPECT_TRUE(Imvel::Image(30000, 30000).isEmpty());
}

// 17 x 13 are 221 pixels, more than the 60 allowed. Halved they would be 9 x 7 = 63, still too
// many; a third gives 6 x 5 = 30. The size told beside the picture stays that of the file.
TEST(ImageFiles, OfTooManyPixelsComeSmaller)
{
    const std::vector<unsigned char> bitmap = zr::packedBitmap(zr::decodeImage(smallPng()));
    const std::string packed(bitmap.begin(), bitmap.end());
    for (const std::string& file : {smallPng(), smallTiff(), tiledTiff(), fileOf("plain.jpg"), packed}) {
        SCOPED_TRACE(file.size());
        const Imvel::Image whole = zr::decodeImage(file);
        const zr::FilePicture small = zr::decodeShown(file, 60);
        EXPECT_EQ(small.width, 17);
        EXPECT_EQ(small.height, 13);
        ASSERT_EQ(small.image.width(), 6); // squares of three pixels, the last ones cut
        ASSERT_EQ(small.image.height(), 5);
        for (int y = 0; y < 5; ++y)
            for (int x = 0; x < 6; ++x) {
                unsigned sum = 0, count = 0;
                // The squares are counted from the top, but the rows of an image from the bottom,
                // hence 12 - fromTop and 4 - y. The squares at the right are two pixels wide, the
                // lowest ones a single pixel high.
                for (int fromTop = 3 * y; fromTop < std::min(3 * y + 3, 13); ++fromTop)
                    for (int column = 3 * x; column < std::min(3 * x + 3, 17); ++column, ++count)
                        sum += whole.row(12 - fromTop)[column] & 0xFF;
                EXPECT_NEAR(small.image.row(4 - y)[x] & 0xFF, sum / count, 1) << x << " " << y;
            }
    }
}

// Those that lay across the scanner had been.
TEST(ImageFiles, ScansAreNeverMirrored)
{
    // Orientations 1 to 4 only mirror or turn by half and keep width and height. From 5 on a
    // quarter turn is part of it.
    constexpr unsigned quarter = 5;
    const std::string_view upright[] = {"abcd", "badc", "dcba", "cdab"}; // two rows of two pixels
    for (unsigned turn = 1; turn <= 8; ++turn) {
        const std::string scan = tiffOf(
            {{256, 2}, {257, 2}, {258, 8}, {259, 1}, {262, 1}, {273, 0}, {274, turn}, {278, 2}, {279, 4}},
            "abcd");
        const Imvel::Image image = zr::decodeImage(scan);
        std::string seen;
        // Row 1 is the upper one, so the letters are read from top left to bottom right.
        for (const int row : {1, 0})
            for (const int column : {0, 1})
                seen += static_cast<char>(image.row(row)[column]);
        // Up to 4 the decoder sets the pixels right itself and reports 1. From 5 on it leaves them
        // as stored and reports the orientation, so that nothing is turned twice.
        EXPECT_EQ(seen, turn < quarter ? upright[turn - 1] : upright[0]) << turn;
        EXPECT_EQ(zr::turnOfPhoto(scan),
                  static_cast<int>(turn < quarter ? 1 : turn)); // whoever places it turns it
    }
}

// Smaller copies of a sheet, as maps have them, are no further ones.
TEST(ImageFiles, TellHowManySheetsWereScannedIntoThem)
{
    // The pixel itself is left out, as only the head is read. The file thus ends with the place of
    // the next directory.
    const auto ofKind = [](unsigned kind) {
        return tiffOf(
            {{254, kind}, {256, 1}, {257, 1}, {258, 8}, {259, 1}, {262, 1}, {273, 0}, {278, 1}, {279, 1}},
            {});
    };
    const auto withSecond = [&](unsigned kind) {
        constexpr std::size_t head = 8;
        std::string first = ofKind(0);
        // The first file has 8 + 2 + 9 * 12 + 4 = 122 bytes, which fits into the lowest byte of
        // that place. The second directory follows there, without the 8 bytes of its own head.
        first[first.size() - 4] = static_cast<char>(first.size()); // where the next one begins
        return first + ofKind(kind).substr(head);
    };
    constexpr unsigned smaller = 1, page = 2;
    const TemporaryFolder folder;
    const auto path = folder / "scans.tif";
    for (const auto& [kind, sheets] : {std::pair(page, 2), {smaller, 1}}) {
        // The stream is a temporary, so the file is written and closed before it is read in the
        // next statement.
        std::ofstream(path, std::ios::binary) << withSecond(kind);
        EXPECT_EQ(zr::readPictureHead(zr::fromUtf8(path.string())).sheets, sheets);
    }
}

TEST(ImageFiles, OfLongSheetsAreWrittenAndShown)
{
    // One pixel more than an Image may have. The sheet is therefore written row by row from a
    // callback, and read by decodeShown, which makes it smaller but tells the full width.
    constexpr int width = zr::largestSide + 1;
    const TemporaryFolder folder;
    const ZrString path = zr::fromUtf8((folder / "strip.png").string());
    const std::vector<Imvel::ImagePixel> row(width, 0xFF0000FF);
    ASSERT_TRUE(zr::writePng(
        width, 2, [&](int) { return row.data(); }, path));
    std::string bytes;
    ASSERT_TRUE(zr::readFile(path, bytes));
    EXPECT_EQ(zr::decodeShown(bytes, 1000).width, width);
}

// As scanners write large sheets: one bit for each pixel, all in one strip.
TEST(ImageFiles, ScansOfLargeSheetsAreShown)
{
    constexpr unsigned width = 32000, height = 1600, inRow = width / 8;
    std::string pixels(std::size_t{inRow} * height / 2, '\xFF');
    // The added half is filled with zeros, which are black because field 262 is 1.
    pixels.resize(2 * pixels.size()); // white above black
    const zr::FilePicture sheet = zr::decodeShown(tiffOf({{256, width},
                                                          {257, height},
                                                          {258, 1},
                                                          {259, 1},
                                                          {262, 1},
                                                          {273, 0},
                                                          {278, height},
                                                          {279, inRow * height}},
                                                         pixels),
                                                  10'000'000);
    ASSERT_EQ(sheet.width, 32000);
    // The height is asked for, not assumed, as it depends on how far the picture was reduced. Rows
    // count from the bottom, so the black half comes first; those next to the middle are left out,
    // since one may mix both colours.
    const int rows = sheet.image.height();
    for (const int y : {0, rows / 3, rows / 2 - 2})
        EXPECT_EQ(sheet.image.row(y)[7], 0xFF000000) << y;
    for (const int y : {rows / 2 + 2, rows * 2 / 3, rows - 1})
        EXPECT_EQ(sheet.image.row(y)[7], 0xFFFFFFFF) << y;
}

// Each new pixel covers 3 x 4 old ones of a chequered pattern, six white and six black, so the
// mean is 127.5. The same size has to give back the same picture, and a size of zero an empty one.
TEST(Images, KeepTheirMeanColourInOtherSizes)
{
    Imvel::Image image(60, 40, 0xFF000000);
    for (int y = 0; y < 40; ++y)
        for (int x = 0; x < 60; ++x)
            image.row(y)[x] = (x + y) % 2 ? 0xFFFFFFFF : 0xFF000000;
    const Imvel::Image small = zr::resampled(image, 20, 10);
    ASSERT_EQ(small.width(), 20);
    for (int x = 0; x < 20; ++x)
        EXPECT_NEAR(small.row(5)[x] & 0xFF, 127, 1);
    EXPECT_EQ(zr::resampled(image, 60, 40), image);
    // A half covering pixel has to keep colour and cover when it is enlarged.
    const Imvel::Image large = zr::resampled(Imvel::Image(1, 1, 0x80102030), 7, 5);
    EXPECT_EQ(large.row(4)[6], 0x80102030u);
    EXPECT_TRUE(zr::resampled(image, 0, 10).isEmpty());
}

TEST(Images, ComeFromBitmapsOfFewColours)
{
    // Two colours, three pixels a row: black white black, then all white.
    std::string bytes("\x28\0\0\0\3\0\0\0\2\0\0\0\1\0\1\0\0\0\0\0\x8\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0",
                      40);
    // Two colours of four bytes, then two rows, each padded to four bytes. The bits 010 of 0x40
    // pick black, white, black, and the 111 of 0xE0 three times white. The lower row is stored
    // first and becomes row 0.
    bytes += std::string("\0\0\0\0\xFF\xFF\xFF\0", 8) + std::string("\x40\0\0\0\xE0\0\0\0", 8);
    const Imvel::Image image = zr::decodeImage(bytes);
    ASSERT_EQ(image.width(), 3);
    EXPECT_EQ(image.row(0)[0], 0xFF000000u);
    EXPECT_EQ(image.row(0)[1], 0xFFFFFFFFu);
    EXPECT_EQ(image.row(1)[2], 0xFFFFFFFFu);
    for (std::size_t length = 0; length < bytes.size(); ++length)
        EXPECT_TRUE(zr::decodeImage(bytes.substr(0, length)).isEmpty());
}

// As programs for photos and screens write them: one red, one green pixel.
TEST(Images, ComeFromBitmapsThatTellWhichBitsAreWhichColour)
{
    // The fields common to these heads, for a picture of 2 x 1 pixels, filled up with zeros to 40
    // bytes.
    const auto head = [](char size, char bits, char packing) {
        return std::string({size, 0, 0, 0, 2, 0, 0, 0, 1, 0, 0, 0, 1, 0, bits, 0, packing, 0, 0, 0}) +
               std::string(20, '\0');
    };
    constexpr char byMasks = 3, inHead = 56;
    // Masks and pixels contain zero bytes, so the lengths are given. Without masks, 16 bits mean
    // five for each colour: 0x7C00 is full red and 0x03E0 full green.
    const std::string ofFiveBits("\x00\x7C\xE0\x03", 4), ofSix("\x00\xF8\0\0\xE0\x07\0\0\x1F\0\0\0", 12),
        redFirst("\xFF\0\0\0\0\xFF\0\0\0\0\xFF\0", 12);
    // In the second case the masks follow the head of 40 bytes. In the third they belong to it: 40
    // + 12 for the colours + 4 for the cover make 56.
    const std::string cases[] = {
        head(40, 16, 0) + ofFiveBits,
        head(40, 16, byMasks) + ofSix + std::string("\x00\xF8\xE0\x07", 4),
        head(inHead, 32, byMasks) + redFirst + std::string("\0\0\0\xFF\xFF\0\0\xFF\0\xFF\0\xFF", 12),
    };
    for (const std::string& bytes : cases) {
        SCOPED_TRACE(bytes.size());
        const Imvel::Image image = zr::decodeImage(bytes);
        ASSERT_EQ(image.width(), 2);
        EXPECT_EQ(image.row(0)[0], 0xFF0000FFu);
        EXPECT_EQ(image.row(0)[1], 0xFF00FF00u);
        // Here every byte counts, so even a file that lacks just the last one is refused.
        for (std::size_t length = 0; length < bytes.size(); ++length)
            EXPECT_TRUE(zr::decodeImage(bytes.substr(0, length)).isEmpty());
    }
}
