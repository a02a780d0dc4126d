/*
 * Draws short texts into a small window and checks what becomes of them: pixels, vectors and the
 * pieces that fill their outlines. The fixture opens the viewport and loads the font before a test
 * body runs. add() puts one text into a segment of its own, picture() repaints and copies the
 * pixels, and ink() reduces such a copy to the box of its bright pixels. The last test needs no
 * window and hands rings straight to zr::fillPieces.
 */
#include <cmath>
#include <cwchar>
#include <numbers>

#include "fonts/ZrFontHandle.h"
#include "graphics/iterator.h"
#include "graphics/records.h"
#include "graphics/text_pieces.h"
#include "graphics/vrel.h"

namespace
{

// A window of 200 x 100 pixels, a hundred logical units each.
class Lettering : public testing::Test
{
protected:
    Lettering()
    {
        m_window.setsize(200, 100);
        DisplayInfo info;
        vrel.InitializeGraphics(&m_window, info);
        vrel.OpenViewport(2, 0, 0, 199, 99);
        vrel.SetViewportLogicalView(2, 0, 0, 19999, 9999);
        font = vrel.LoadFont({L"Arial"}, 1, nullptr, nullptr);
    }

    // As texts come from drawings: measured, turned and put in place.
    Vrel::Segment add(const wchar_t* letters, double x, double y, double height, double angle = 0,
                      int flags = 0)
    {
        const int count = static_cast<int>(std::wcslen(letters));
        // GetTextBox fills in one width for each letter. The text record below merely points at
        // this storage and at the letters, so both have to live until the segment is closed.
        std::vector<float> widths(static_cast<std::size_t>(count));
        double box[4][3];
        EXPECT_EQ(
            vrel.GetTextBox(font, letters, count, height, 1, 1, font->emPerHeight(), box, widths.data()), 0);
        TextInfo text;
        text.text = letters;
        text.length = count;
        text.font = font;
        text.widths = widths.data();
        text.flags = flags;
        for (int i = 0; i < 4; ++i) {
            // The corner is turned about the origin of the box and then shifted to x, y. With a
            // quarter turn (0, 2000) becomes (-2000, 0), so a text at x 5000 reaches left to 3000.
            text.corners[i][0] = x + box[i][0] * std::cos(angle) - box[i][1] * std::sin(angle);
            text.corners[i][1] = y + box[i][0] * std::sin(angle) + box[i][1] * std::cos(angle);
        }
        vrel.OpenSegment(40000, kMainMode, 0, 1, 0);
        vrel.AddText(2, text, ComplexColor::rgb(255, 255, 255), kMainMode, {});
        return vrel.CloseSegment(kMainMode);
    }

    std::vector<std::uint32_t> picture()
    {
        vrel.UpdateDisplay(true);
        int width = 0, height = 0;
        const std::uint32_t* const pixels = vrel.pixels(width, height);
        return {pixels, pixels + width * height};
    }

    // Left, low, right and high pixel that are more than half covered.
    std::vector<int> ink()
    {
        // Starts inside out, so a picture without ink gives -1 on the right, which the tests read
        // as nothing drawn. Rows lie in memory from the top down, hence 99 - y.
        std::vector<int> box{1000, 1000, -1, -1};
        const auto pixels = picture();
        for (int y = 0; y < 100; ++y)
            for (int x = 0; x < 200; ++x)
                if ((pixels[static_cast<std::size_t>((99 - y) * 200 + x)] & 0xFF) > 127)
                    box = {std::min(box[0], x), std::min(box[1], y), std::max(box[2], x),
                           std::max(box[3], y)};
        return box;
    }

    ZrGfxWin m_window;
    Vrel vrel;
    ZrFontHandle* font = nullptr;
};

} // namespace

TEST_F(Lettering, FillsTheHeightOfItsCapitalsAtAnyZoom)
{
    add(L"H", 2000, 3000, 2000);
    const std::vector<int> box = ink();
    EXPECT_EQ(box[1], 30);
    EXPECT_EQ(box[3], 49);
    vrel.SetViewportLogicalView(2, 0, 0, 4999, 2499); // four times as large, now beyond the kept letters
    vrel.SetViewportLogicalView(2, 2000, 2000, 6999, 4499);
    // The view now starts at 2000 with 25 units to a pixel: (3000 - 2000) / 25 = 40.
    EXPECT_EQ(ink()[1], 40);
    // With 10000 units to a pixel the letter is a fifth of a pixel high and covers no pixel by
    // half.
    vrel.SetViewportLogicalView(2, 0, 0, 1999999, 999999); // a spot
    EXPECT_EQ(ink()[2], -1);
}

TEST_F(Lettering, TurnsWithItsFrame)
{
    add(L"H", 5000, 3000, 2000, std::numbers::pi / 2);
    const std::vector<int> box = ink();
    EXPECT_EQ(box[0], 30);
    EXPECT_EQ(box[2], 49);
    EXPECT_GE(box[1], 30);
}

TEST_F(Lettering, GivesTheSamePixelsHoweverItIsPainted)
{
    // 5, 30 and 120 pixels high, the last more than the window. Removing the segment at the end
    // leaves an empty window for the next height.
    for (const double height : {500.0, 3000.0, 12000.0}) {
        const Vrel::Segment segment = add(L"Rag&", 1050, 1030, height, 0.1);
        const auto fresh = picture();
        vrel.RedrawScreenBounded(37, 20, 90, 71);
        EXPECT_EQ(picture(), fresh) << height;
        vrel.RedrawScreenBounded(0, 0, 199, 99);
        EXPECT_EQ(picture(), fresh) << height;
        vrel.RemoveSegment(segment, kMainMode, Vrel::kDropHighlight);
        EXPECT_EQ(ink()[2], -1);
    }
}

TEST_F(Lettering, CanBeReadAsVectorsAndMoved)
{
    const Vrel::Segment segment = add(L"H", 2000, 3000, 2000);
    EXPECT_EQ(vrel.ScaleOffset(2, 2, 2, 100, 0), 1);
    int low = INT_MAX, high = INT_MIN;
    ZorvVectorIterator vectors;
    for (vectors.start(vrel, segment, 2); !vectors.atEnd(); vectors.next()) {
        low = std::min({low, vectors.segment().y1, vectors.segment().y2});
        high = std::max({high, vectors.segment().y1, vectors.segment().y2});
    }
    EXPECT_EQ(low, 6000);
    EXPECT_EQ(high, 10000);
}

TEST_F(Lettering, IsCutIntoPiecesThatFillIt)
{
    // The callbacks capture nothing, so they can reach these sums only as statics. Statics keep
    // their values, hence the reset before use.
    static double loops, pieces;
    static int mostCorners;
    loops = pieces = mostCorners = 0;
    const auto area = [](int count, double(*p)[3]) {
        double sum = 0;
        // The sum is signed, so holes that run the other way round are subtracted from the loops
        // around them.
        for (int i = 0; i < count; ++i)
            sum += p[i][0] * p[(i + 1) % count][1] - p[(i + 1) % count][0] * p[i][1];
        return sum / 2;
    };
    static const auto areaOf = area;
    const double start[3] = {5, 7, 0};
    const auto outline = [&](int filled) {
        vrel.GetTextOutline(
            font, L"B8g", 3, 10, 1, 1, font->emPerHeight(), nullptr,
            [](int count, double(*p)[3]) {
                pieces += std::fabs(areaOf(count, p));
                mostCorners = std::max(mostCorners, count);
            },
            [](int count, double(*p)[3]) { loops += areaOf(count, p); }, nullptr, 125, filled, start);
    };
    outline(0);
    outline(1);
    EXPECT_NEAR(pieces, std::fabs(loops), 1e-6);
    EXPECT_LE(mostCorners, 4);
    EXPECT_GT(pieces, 50);
}

// A ring whose corners should lie at one height, but for rounding.
TEST(TextPieces, LeaveHolesOpen)
{
    // The two side corners of the hole differ by the smallest step a double can make. The hole is
    // a unit square with two triangles of 0.05, so 9 - 1.1 must be filled, without slivers between
    // the two heights.
    const double half = 1.5, above = std::nextafter(half, 2);
    const std::vector<std::vector<ZrGePoint2d>> ring{
        {{0, 0}, {3, 0}, {3, 3}, {0, 3}}, {{1, 1}, {0.9, half}, {1, 2}, {2, 2}, {2.1, above}, {2, 1}}};
    double area = 0;
    for (const auto& piece : zr::fillPieces(ring)) {
        double twice = 0;
        for (std::size_t i = 0; i < piece.size(); ++i) {
            const ZrGePoint2d &a = piece[i], &b = piece[(i + 1) % piece.size()];
            twice += a.x * b.y - b.x * a.y;
        }
        EXPECT_GT(twice, 0.1) << "a line, not an area";
        area += twice / 2;
    }
    EXPECT_NEAR(area, 9 - 1.1, 1e-9);
}
