/*
 * Draws pages, writes them as PDF or as a picture, and reads the result back to check it. The
 * device keeps what is drawn on it, and written() plays all of it into a fresh document, so a
 * second call in one test shows the earlier drawing again along with the new. Most tests search
 * the inflated content of the first page for PDF operators; others follow the table of offsets in
 * the file or look at decoded pixels. PDF pages and pictures come from the same device and heed
 * the same interrupt callback.
 */
#include "plotters/pdf.h"

#include "graphics/hardvrel.h"
#include "imaging/image.h"
#include "plotters/picture.h"
#include "support/temporary_folder.h"

#include <algorithm>
#include <cstdio>
#include <random>
#include <zlib.h>

namespace
{

// What the first page draws.
std::string contentOf(const std::string& file)
{
    // The data starts 7 characters after the match, past "stream" and its line break. The first
    // stream in the file is taken to be the content of the first page, and the end is searched
    // from begin on.
    const auto begin = file.find("stream\n") + 7, end = file.find("\nendstream", begin);
    // Room for 4 MiB of inflated text; longer content makes uncompress fail. It reads the capacity
    // from size and puts the real length there, to which the string is then cut.
    std::string content(4 << 20, '\0');
    uLongf size = content.size();
    EXPECT_EQ(uncompress(reinterpret_cast<Bytef*>(content.data()), &size,
                         reinterpret_cast<const Bytef*>(file.data()) + begin, end - begin),
              Z_OK);
    content.resize(size);
    return content;
}

// A page of 100 x 50 millimetres in steps of a tenth.
class Page : public testing::Test
{
protected:
    Page() : device(1000, 500, 10)
    {
        // The viewport covers all 1000 x 500 steps, but its logical view counts 10000 x 5000. One
        // logical unit is therefore a hundredth of a millimetre, the unit in which the content of
        // the PDF is written.
        device.OpenViewport(2, 0, 0, 999, 499);
        device.SetViewportLogicalView(2, 0, 0, 9999, 4999);
    }
    void line(int x1, int y1, int x2, int y2, int weightIndex = 0, VrelTransparency transparency = {})
    {
        device.AddVector(2, x1, y1, x2, y2, ComplexColor(0xC5000000), kMainMode, weightIndex, {},
                         transparency);
    }
    std::string written()
    {
        PdfDocument document;
        EXPECT_TRUE(device.writePage(document.addPage(100, 50, 10)));
        // Kept in the fixture for the tests that look at objects outside the content, such as
        // images and the table of offsets.
        file = document.bytes();
        return contentOf(file);
    }
    static int count(const std::string& text, const std::string& part)
    {
        int found = 0;
        // Goes on one character after the last match, so matches that overlap are counted too.
        for (auto at = text.find(part); at != std::string::npos; at = text.find(part, at + 1))
            ++found;
        return found;
    }

    HardVrel device;
    std::string file;
};

} // namespace

TEST_F(Page, DrawsLinesOfOnePenTogether)
{
    // The first two lines share a pen and must end up in one path with a single S. The third has
    // another weight and needs a width of its own: 2.11 mm are 211 hundredths.
    line(0, 0, 1000, 500);
    line(20, 20, 30, 20);
    line(20, 40, 30, 40, 24); // 2.11 mm
    const std::string content = written();
    EXPECT_NE(content.find("0.0000 0.0000 0.0000 RG"), std::string::npos); // black on paper
    EXPECT_NE(content.find("1 1 m\n1001 501 l\n21 21 m\n31 21 l\nS\n"), std::string::npos) << content;
    EXPECT_NE(content.find("211 w\n"), std::string::npos) << "a page has no pixels";
    // Each saved graphics state has to be restored, or settings would leak into what follows.
    EXPECT_EQ(count(content, "q\n"), count(content, "Q\n"));
}

// Programs for artwork fill it and cut along it.
TEST_F(Page, DrawsAnOutlineAsOnePath)
{
    PdfDocument document;
    VrelPageSink& page = document.addPage(100, 50, 10);
    page.pen({});
    page.line(0, 0, 50, 0);
    // Given from its far end: the line before stopped at 50,0, which is the last point here. The
    // page has to turn it round to carry on the path. The line after it returns to 0,0 and becomes
    // h, which closes the outline. Steps are tenths of a millimetre times ten, so 50 is written as
    // 500.
    page.polyline({50, 50, 60, 25, 50, 0}); // arcs may run back
    page.line(50, 50, 0, 0);
    page.line(0, 0, 0, 20);
    const std::string content = contentOf(document.bytes());
    EXPECT_NE(content.find("\n0 0 m\n500 0 l\n600 250 l\n500 500 l\nh\n0 0 m\n0 200 l\nS\n"),
              std::string::npos)
        << content;
}

// Between two paths readers let the paper shine through.
TEST_F(Page, FillsAreasThatTouchAtOnce)
{
    const auto fill = [&](std::initializer_list<int> corners, std::uint8_t red = 0) {
        // The list holds x and y in turn, so eight numbers are four corners.
        device.AddFillRegion(2, static_cast<int>(corners.size() / 2), corners.begin(),
                             ComplexColor::rgb(red, 0, 0), kMainMode, {}, {});
    };
    fill({0, 0, 100, 0, 100, 100, 0, 100});
    // Shares the edge at x = 100 with the first square but runs the opposite way. It is written
    // backwards, from 201,1 to 101,1, so that both turn alike and f, which counts windings, can
    // fill them as one path.
    fill({100, 0, 100, 100, 200, 100, 200, 0}); // the other way round
    const std::string together = written();
    EXPECT_EQ(count(together, "f\n") + count(together, "f*\n"), 1) << together;
    EXPECT_NE(together.find("h\n201 1 m\n201 101 l\n101 101 l\n101 1 l\nh\nf\n"), std::string::npos)
        << together;
    // The corners make a bow tie, which is filled by the even-odd rule, f*, in a path of its own.
    fill({300, 0, 400, 100, 400, 0, 300, 100}); // one that crosses itself would take away from others
    fill({200, 0, 300, 0, 300, 100, 200, 100}, 255);
    // Holds the earlier squares as well: f once for the two of them and once for the red one, and
    // f* for the bow tie.
    const std::string apart = written();
    EXPECT_EQ(count(apart, "f\n"), 2);
    EXPECT_EQ(count(apart, "f*\n"), 1);
}

// Its parts are compressed apart from each other.
TEST_F(Page, MayBeLong)
{
    constexpr int lines = 100000, corners = 6; // of the frames that cut the page
    for (int i = 0; i < lines; ++i)
        line(i % 1000, i / 1000, 999 - i % 1000, 400);
    // Not one line may get lost or be torn where two compressed parts meet.
    EXPECT_EQ(count(written(), " l\n"), lines + corners);
}

// Each offset of the table has to point at its object, or readers refuse the file.
TEST_F(Page, FilesHoldTogether)
{
    // The low byte of the transparency is the opacity: 0x80 is 128, and 128 / 255 gives the 0.5020
    // looked for below.
    line(0, 0, 1000, 500, 0, 0x02000080);
    // The second pixel is half transparent, so the image needs a mask, /SMask, beside its colours.
    const std::uint32_t pixels[] = {0xFFFF0000, 0x8000FF00};
    const std::int64_t corners[17] = {0, 100, 200, 100, 200, 0, 0, 0};
    device.AddLgscImage(2, corners, 4, 2, 1, pixels, kMainMode, 2, 0, {});
    written();
    const auto table = static_cast<std::size_t>(std::stol(file.substr(file.rfind("startxref\n") + 10)));
    ASSERT_EQ(file.compare(table, 5, "xref\n"), 0);
    // The table starts with "xref", a line break and "0 ", seven characters, and then comes the
    // number of entries. Entry 0 belongs to no object, hence one more than there are objects.
    const int objects = std::stoi(file.substr(table + 7));
    EXPECT_EQ(objects, 1 + count(file, " 0 obj\n"));
    const auto entries = file.find('\n', table + 5) + 1;
    for (int i = 1; i < objects; ++i) {
        // Entries are 20 bytes long and start with an offset of ten digits, so the one for object
        // 3 starts 60 bytes after the first.
        const auto place =
            static_cast<std::size_t>(std::stol(file.substr(entries + 20 * static_cast<std::size_t>(i), 10)));
        const std::string head = std::to_string(i) + " 0 obj\n";
        EXPECT_EQ(file.compare(place, head.size(), head), 0) << i;
    }
    EXPECT_NE(file.find("/SMask"), std::string::npos);
    EXPECT_NE(file.find("/CA 0.5020"), std::string::npos);
}

TEST_F(Page, HoldsPhotographsThatCanBeMailed)
{
    constexpr int side = 400;
    std::vector<std::uint32_t> photograph, drawing;
    std::minstd_rand grain;
    for (int i = 0; i < side * side; ++i) {
        // Noise between 0x40 and 0x7F in each channel. The sum can't carry into the next channel,
        // since 0x40 + 0x3F is 0x7F.
        photograph.push_back(0xFF404040 + (grain() & 0x3F3F3F));
        drawing.push_back(i % side == 50 ? 0xFF000000 : 0xFFFFFFFF);
    }
    const std::int64_t corners[17] = {0, 100, 200, 100, 200, 0, 0, 0};
    device.AddLgscImage(2, corners, 4, side, side, photograph.data(), kMainMode, 2, 0, {});
    device.AddLgscImage(2, corners, 4, side, side, drawing.data(), kMainMode, 2, 0, {});
    written();
    // Only the noisy image may become a JPEG. The other is white with one black column, which
    // lossy compression would blur.
    EXPECT_EQ(count(file, "/DCTDecode"), 1) << "lines stay sharp";
    const Imvel::Image seen = zr::decodeImage(std::string_view(file).substr(file.find("\xFF\xD8\xFF")));
    ASSERT_EQ(seen.width(), side);
    // Shrinking to one pixel averages the noise: 64 + 31 = 95 is expected, give or take 3. Green
    // is the middle byte, so the order of red and blue doesn't matter.
    const int green = zr::resampled(seen, 1, 1).row(0)[0] >> 8 & 0xFF;
    EXPECT_NEAR(green, 0x40 + 0x3F / 2, 3);
}

TEST_F(Page, StopsWhenAsked)
{
    for (int i = 0; i < 10000; ++i)
        line(i, 0, i, 100);
    int asked = 0;
    // True means go on. The first question gets 1 < 2 and the second 2 < 2, so writing stops
    // there, and nobody may ask a third time.
    device.setInterrupt([](void* data) { return ++*static_cast<int*>(data) < 2; }, &asked);
    PdfDocument document;
    EXPECT_FALSE(device.writePage(document.addPage(100, 50, 10)));
    EXPECT_EQ(asked, 2);
}

// Painted in bands, yet one picture: a slanting line is as long as it should be.
TEST_F(Page, BecomesAPicture)
{
    line(5, 5, 9995, 4995);
    // Covers pixels 100 to 299 both ways, one logical unit to a pixel. Row 200 is therefore red at
    // column 110, while row 99 lies just outside and stays white.
    device.OpenViewport(3, 100, 100, 299, 299);
    device.SetViewportLogicalView(3, 0, 0, 199, 199);
    const int area[] = {0, 0, 199, 0, 199, 199, 0, 199};
    device.AddFillRegion(3, 4, area, ComplexColor::rgb(255, 0, 0), kMainMode, {}, {});
    const TemporaryFolder folder;
    const std::wstring path = (folder / "page.png").wstring();
    ASSERT_TRUE(writePicturePlot(device, path.c_str()));
    const Imvel::Image picture = zr::readImage(path.c_str());
    ASSERT_EQ(picture.width(), 1000);
    ASSERT_EQ(picture.height(), 500);
    EXPECT_EQ(picture.row(0)[0], 0xFF000000);
    EXPECT_EQ(picture.row(499)[999], 0xFF000000);
    EXPECT_EQ(picture.row(499)[0], 0xFFFFFFFF);
    EXPECT_EQ(picture.row(200)[110], 0xFF0000FF);
    EXPECT_EQ(picture.row(99)[110], 0xFFFFFFFF);
    const std::wstring bitmap = (folder / "page.BMP").wstring();
    ASSERT_TRUE(writePicturePlot(device, bitmap.c_str()));
    EXPECT_EQ(zr::readImage(bitmap.c_str()), picture);

    // In pieces of any height.
    const auto whole = device.paintRows(0, 500);
    for (const int rows : {1, 7, 250}) {
        // Paints the last rows alone, for 7 those from 493 to 499, and compares them with the last
        // 7000 pixels of the whole page. Where a band starts must not change a pixel.
        const auto part = device.paintRows(500 - rows, rows);
        EXPECT_TRUE(std::equal(part.begin(), part.end(), whole.end() - 1000 * rows));
    }
    // Refuses at the first question. The plot fails, and the picture written before under the same
    // path must still be there unharmed.
    device.setInterrupt([](void*) { return false; }, nullptr);
    EXPECT_FALSE(writePicturePlot(device, path.c_str()));
    EXPECT_EQ(zr::readImage(path.c_str()), picture);
}
