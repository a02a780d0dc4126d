// What the device paints, beside pictures that somebody has looked at. With ZR_STORE_PICTURES=1 in the
// environment the test writes them anew: look at each before you commit it.
#include "device.h"

#include "fonts/ZrFontHandle.h"
#include "geometry/curves2d.h"
#include "geometry/curves3d.h"
#include "graphics/fills.h"
#include "graphics/records.h"
#include "imaging/image.h"
#include "pal/FileSystem.h"

#include <cmath>
#include <cstdlib>
#include <cwchar>
#include <memory>
#include <numbers>

namespace
{

constexpr double pi = std::numbers::pi;
constexpr std::uint32_t inPixels = 1u << 28; // the weight is a width in pixels

const ComplexColor blue = ComplexColor::rgb(80, 140, 255), green = ComplexColor::rgb(60, 200, 90),
                   yellow = ComplexColor::rgb(255, 220, 0);

// 200 x 150 pixels; logical units are tenths of pixels, those of planes are pixels.
class Pictures : public testing::Test
{
protected:
    // Viewport 2 fills the window, and 2000 by 1500 units on 200 by 150 pixels make ten units a
    // pixel. The factor in unit() depends on this.
    Pictures()
    {
        window.setsize(200, 150);
        DisplayInfo info;
        vrel.InitializeGraphics(&window, info);
        vrel.OpenViewport(2, 0, 0, 199, 149);
        vrel.SetViewportLogicalView(2, 0, 0, 1999, 1499);
    }

    void line(double x1, double y1, double x2, double y2, std::uint32_t attributes = 0,
              ComplexColor colour = whiteInk, VrelTransparency transparency = {},
              const VrelLineType& type = {}, DrawingMode mode = kMainMode)
    {
        vrel.AddVector(2, unit(x1), unit(y1), unit(x2), unit(y2), colour, mode, attributes, type,
                       transparency);
    }
    // Takes x and y in turn. The path isn't closed by itself: a closed one has to repeat its first
    // point at the end.
    void path(const std::vector<double>& xy, std::uint32_t attributes, ComplexColor colour = whiteInk,
              VrelTransparency transparency = {})
    {
        std::vector<int> units;
        for (const double value : xy)
            units.push_back(unit(value));
        vrel.AddPolyline(2, static_cast<int>(xy.size() / 2), units.data(), colour, kMainMode, attributes,
                         transparency);
    }
    void fill(double x1, double y1, double x2, double y2, ComplexColor colour,
              VrelTransparency transparency = {})
    {
        const int xy[] = {unit(x1), unit(y1), unit(x2), unit(y1), unit(x2), unit(y2), unit(x1), unit(y2)};
        vrel.AddFillRegion(2, 4, xy, colour, kMainMode, {}, transparency);
    }
    void ellipse(double x, double y, double rx, double ry, double from, double to, double turned,
                 bool isFilled, ComplexColor colour, std::uint32_t attributes = 0,
                 const VrelLineType& type = {})
    {
        vrel.AddEllipse(2, unit(x), unit(y), unit(rx), unit(ry), from, to, turned, isFilled, colour,
                        kMainMode, attributes, {}, type);
    }
    // Measures the letters unturned at the origin, then slants, turns and moves the four corners
    // of their box. The x, y and height are in pixels, the corners in units, hence the factors of
    // ten.
    void text(const wchar_t* letters, double x, double y, double height, double angle = 0, double slant = 0,
              int flags = 0)
    {
        ZrFontHandle* const font = vrel.LoadFont({L"DejaVu Sans"}, 1, nullptr, nullptr);
        const int count = static_cast<int>(std::wcslen(letters));
        std::vector<float> widths(static_cast<std::size_t>(count));
        double box[4][3];
        vrel.GetTextBox(font, letters, count, 10 * height, 1, 1, font->emPerHeight(), box, widths.data());
        TextInfo info;
        info.text = letters;
        info.length = count;
        info.font = font;
        info.widths = widths.data();
        info.flags = flags;
        for (int i = 0; i < 4; ++i) {
            // Slanting moves a corner sideways in proportion to its height: with a slant of 0.4,
            // one that is 100 units up goes 40 to the right. It must come before the turn, which
            // uses the slanted value.
            const double along = box[i][0] + slant * box[i][1];
            info.corners[i][0] = 10 * x + along * std::cos(angle) - box[i][1] * std::sin(angle);
            info.corners[i][1] = 10 * y + along * std::sin(angle) + box[i][1] * std::cos(angle);
        }
        vrel.AddText(2, info, whiteInk, kMainMode, {});
    }

    // Adds a rectangle as one more loop of the fill and returns the same fill, so that calls can
    // be nested to give it several loops. Its coordinates are pixels.
    template <class Fill>
    Fill* within(Fill* fill, double x1, double y1, double x2, double y2, bool cuts = false)
    {
        VrelFillEdgeLoops::Loop loop;
        const ZrGePoint2d corners[] = {{x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}};
        for (int i = 0; i < 4; ++i) {
            // The loop takes plain pointers, while m_edges owns the curves. The remainder joins
            // the fourth corner to the first and closes the loop.
            m_edges.push_back(std::make_unique<ZrGeLineSeg2d>(corners[i], corners[(i + 1) % 4]));
            loop.append(m_edges.back().get());
        }
        return bounded(fill, loop, cuts);
    }
    template <class Fill> Fill* withinCircle(Fill* fill, double x, double y, double radius)
    {
        VrelFillEdgeLoops::Loop loop;
        m_edges.push_back(std::make_unique<ZrGeCircArc2d>(ZrGePoint2d(x, y), radius));
        loop.append(m_edges.back().get());
        return bounded(fill, loop, false);
    }
    void addArea(VrelFillDefinition* fill, ComplexColor colour = whiteInk, std::uint32_t attributes = 0,
                 VrelTransparency transparency = {})
    {
        vrel.AddHatch(2, fill, 0, colour, kMainMode, attributes, transparency);
    }
    static VrelHatchTesseDefinition* lines(double spacing, double angle, std::vector<double> dashes = {})
    {
        auto* const fill = new VrelHatchTesseDefinition;
        VrelHatchPatLine line;
        line.angle = angle;
        // Moves each line by the spacing at right angles to its direction: for an angle of pi / 2
        // and 7 pixels the offset is (-7, 0). Dashed lines also move 3 along themselves, which
        // staggers their dashes from row to row.
        line.offsetX = -spacing * std::sin(angle) + (dashes.empty() ? 0 : 3 * std::cos(angle));
        line.offsetY = spacing * std::cos(angle) + (dashes.empty() ? 0 : 3 * std::sin(angle));
        for (const double dash : dashes)
            line.dashes.append(dash);
        fill->lines.push_back(line);
        return fill;
    }

    // Brings the display up to date first and returns a copy, since later painting may change the
    // pixels behind the pointer.
    std::vector<std::uint32_t> pixels()
    {
        vrel.UpdateDisplay(true);
        int width = 0, height = 0;
        const std::uint32_t* const first = vrel.pixels(width, height);
        return {first, first + width * height};
    }

    // In a few of two thousand pixels another machine may round otherwise.
    void expectPicture(const std::string& name)
    {
        vrel.UpdateDisplay(true);
        int width = 0, height = 0;
        const std::uint32_t* const pixels = vrel.pixels(width, height);
        const Imvel::Image painted = zr::imageFromFrame(pixels, width, height, width);
        const std::string file = std::string(ZR_PICTURES) + "/" + name + ".png";
        // When storing, the picture is written and nothing is compared, so such a run says nothing
        // about whether the painting is still right.
        if (std::getenv("ZR_STORE_PICTURES")) {
            ASSERT_TRUE(zr::writePng(painted, wide(file).c_str()));
            return;
        }
        const Imvel::Image wanted = zr::readImage(wide(file).c_str());
        // With another size all pixels count as different, which also keeps the loop below from
        // reading outside the stored image.
        int different = wanted.width() == width && wanted.height() == height ? 0 : width * height;
        for (int y = 0; y < height && different < width * height; ++y)
            for (int x = 0; x < width; ++x)
                different += painted.row(y)[x] != wanted.row(y)[x];
        const std::string seen = testing::TempDir() + "zorv_" + name + ".png";
        // Of 200 * 150 = 30000 pixels up to 30 may differ, by however much. With more of them the
        // painted picture is kept in the temporary directory to be looked at.
        if (different > width * height / 1000)
            zr::writePng(painted, wide(seen).c_str());
        EXPECT_LE(different, width * height / 1000) << "painted: " << seen << ", stored: " << file;
    }

    // Declared before vrel, which is given its address, and therefore destroyed after it.
    ZrGfxWin window;
    Vrel vrel;

private:
    // Rounds to the nearest tenth of a pixel, so 10.24 becomes 102. Anything finer is lost before
    // it gets to vrel.
    static int unit(double pixels) { return static_cast<int>(std::lround(10 * pixels)); }
    static ZrString wide(const std::string& text) { return zr::fromUtf8(text); }
    template <class Fill> Fill* bounded(Fill* fill, const VrelFillEdgeLoops::Loop& loop, bool cuts)
    {
        // Each loop needs its own entry in textBoundary at the same index, so the two are appended
        // together.
        fill->edges.loops.append(loop);
        fill->edges.textBoundary.append(cuts);
        // Both rectangles are the same 200 by 150, so the coordinates of loops stay pixels.
        // Repeating the call for a second loop sets the same values again.
        fill->setTransform({0, 0}, {200, 150}, {0, 0}, {200, 150}, {10, 10}, nullptr, nullptr);
        return fill;
    }

    std::vector<std::unique_ptr<ZrGeCurve2d>> m_edges;
};

} // namespace

TEST_F(Pictures, WideLines)
{
    const LineEnd ends[] = {LineEnd::Round, LineEnd::Butt, LineEnd::Square};
    const LineJoin joins[] = {LineJoin::Round, LineJoin::Mitre, LineJoin::Bevel};
    for (int i = 0; i < 3; ++i) {
        const double x = 15 + 62 * i;
        const auto look = VrelLineAttributes::with(12, ends[i], joins[i]).word | inPixels;
        path({x, 100, x + 20, 138, x + 40, 100}, look);
        // A thin black line along the middle shows where the path runs inside the wide one.
        path({x, 100, x + 20, 138, x + 40, 100}, 0, ComplexColor::rgb(0, 0, 0));
        // The path turns back sharply over itself. As it is transparent, places painted twice
        // would be seen.
        path({x, 90, x + 35, 84, x, 70}, look, blue, 0x02000080);
        // Returns to its first point, so the stored picture also shows what the given ends and
        // joins make of the place where start and end meet.
        path({x, 20, x + 40, 20, x + 40, 55, x, 55, x, 20},
             VrelLineAttributes::with(7, ends[i], joins[i]).word | inPixels, green);
    }
    for (int i = 0; i < 12; ++i)
        line(10 + 15 * i, 2, 16 + 15 * i, 10, static_cast<std::uint32_t>(i + 1) | inPixels, yellow);
    expectPicture("wide_lines");
}

TEST_F(Pictures, SmoothLines)
{
    vrel.setAAType(1);
    for (int i = 0; i <= 12; ++i) {
        line(10, 10, 100, 10 + 10 * i);
        // The widths go from 1 to 5 pixels, as i / 3 is a whole division: 1 for i from 0 to 2, and
        // 5 for 12.
        line(110, 140, 110 + 7 * i, 60, static_cast<std::uint32_t>(1 + i / 3) | inPixels, yellow);
    }
    ellipse(150, 30, 40, 22, 0, 2 * pi, 0.2, false, blue, 5 | inPixels);
    ellipse(150, 30, 28, 14, 0, 2 * pi, 0.2, false, whiteInk);
    path({20, 140, 60, 90, 90, 145},
         VrelLineAttributes::with(9, LineEnd::Butt, LineJoin::Mitre).word | inPixels, green, 0x02000090);
    expectPicture("smooth_lines");
    // Paints two overlapping parts anew and compares with the same stored picture, so that seams
    // along their borders would show.
    for (const PixelRect& part : {PixelRect{0, 0, 120, 63}, PixelRect{33, 20, 180, 101}})
        vrel.RedrawScreenBounded(part.x1, part.y1, part.x2, part.y2);
    expectPicture("smooth_lines");
}

// Each of its pixels lies in two rows, of which the border of the part leaves one out.
TEST_F(Pictures, LinesThatHardlyLeanStaySmoothWhereAPartIsDrawnAnew)
{
    vrel.setAAType(1);
    line(3, 20, 197, 23);
    const std::vector<std::uint32_t> whole = pixels();
    // The part ends one row further each time. All pixels are compared exactly here, since the
    // tolerance of expectPicture could hide a few wrong ones.
    for (int row = 18; row < 26; ++row) {
        vrel.RedrawScreenBounded(0, 0, 199, row);
        EXPECT_EQ(pixels(), whole) << row;
    }
}

TEST_F(Pictures, LinesLieWhereTheyDoWhereverInAPixelTheyBegin)
{
    // Paints one diagonal, keeps a copy of rows 50 to 99 and removes the line again, so that the
    // next call starts from an empty picture. Both ends lie outside these rows, where the pixels
    // may well differ.
    const auto middle = [this](double start, int smooth) {
        vrel.setAAType(smooth);
        line(start, start + 3, 140, 143);
        const std::vector<std::uint32_t> seen = pixels();
        vrel.RemoveGraphics(kMainMode);
        return std::vector(seen.begin() + 50 * 200, seen.begin() + 100 * 200);
    };
    // All the starts lie on the same diagonal, y = x + 3. A start at a fraction of a pixel must
    // not shift the rest of the line.
    for (const int smooth : {0, 1})
        for (const double start : {10.2, 10.4, 10.6, 10.8})
            EXPECT_EQ(middle(start, smooth), middle(10, smooth)) << start;
}

// The piece at the top lies along an axis. It would stand out if it were as sharp as lines are.
TEST_F(Pictures, CirclesHaveNoNicks)
{
    vrel.setAAType(1);
    ellipse(100, 75, 68, 68, 0, 2 * pi, 0, false, whiteInk);
    vrel.UpdateDisplay(true);
    int width = 0, height = 0;
    const std::uint32_t* const pixels = vrel.pixels(width, height);
    const auto shade = [&](int x, int y) { return static_cast<int>(pixels[y * width + x] & 0xFF); };
    int brightest = 0;
    for (int y = height / 2; y < height; ++y) {
        // Column 100 goes through the lowest point of the circle. Four columns aside, a radius of
        // 68 rises by only about 0.12 pixels, so both columns should look nearly alike.
        EXPECT_NEAR(shade(100, y), shade(96, y), 64) << y;
        brightest = std::max(brightest, shade(100, y));
    }
    // Without this an empty picture would pass, as two black columns are equal too.
    EXPECT_GT(brightest, 100);
}

// Rounded to whole units some lie along an axis and others don't.
TEST_F(Pictures, DashesOfALeaningLineAreAlike)
{
    vrel.setAAType(1);
    for (int i = 0; i < 8; ++i)
        line(10 + 20 * i, 50.1 + i / 10.0, 24 + 20 * i, 50.1 + (i + i % 2) / 10.0);
    vrel.UpdateDisplay(true);
    int width = 0, height = 0;
    const std::uint32_t* const pixels = vrel.pixels(width, height);
    for (int i = 0; i < 8; ++i) {
        std::uint32_t brightest = 0;
        // Looks down the column in the middle of each dash, such as 17 for the one from 10 to 24.
        // Its brightest pixel has to be fully white, whether the dash leans or not.
        for (int y = 0; y < height; ++y)
            brightest = std::max(brightest, pixels[y * width + 17 + 20 * i] & 0xFF);
        EXPECT_EQ(brightest, 0xFFu) << i;
    }
}

TEST_F(Pictures, Lineweights)
{
    vrel.SetLwtDisplay(true);
    vrel.SetLwtToDeviceUnitsTransform(3);
    vrel.SetLayerLineweight(3, 20);
    // Without inPixels the number is a lineweight and not a width. The last of the 25 lines lies
    // at 5 + 5.8 * 24 = 144.2, just inside the picture.
    for (int weight = 0; weight <= 24; ++weight)
        line(5, 5 + 5.8 * weight, 90, 5 + 5.8 * weight, static_cast<std::uint32_t>(weight));
    // The segment is on layer 3, from which the line takes the weight 20 that was set above.
    vrel.OpenSegment(1, kMainMode, 3, 1, 0);
    line(110, 20, 190, 60, VrelLineAttributes::weightByLayer, yellow);
    vrel.CloseSegment(kMainMode);
    ellipse(150, 100, 35, 25, 0, 2 * pi, 0, false, blue, 16);
    expectPicture("lineweights");
}

TEST_F(Pictures, Linetypes)
{
    for (std::uint32_t pattern = 1; pattern <= 16; ++pattern) {
        // The number of the pattern sits above the ten lowest bits, which leaves these to the
        // weight. The next line combines both with a width of 3 pixels.
        line(5, 4 + 7.0 * pattern, 90, 4 + 7.0 * pattern, pattern << 10);
        line(95, 4 + 7.0 * pattern, 115, 10 + 7.0 * pattern, pattern << 10 | 3 | inPixels, yellow);
    }
    // Lengths are in units: a dash of 12 pixels, a gap of 4, a dot and another gap of 4.
    const VrelLineType dashDot({120, -40, 0, -40});
    line(5, 130, 190, 145, 0, whiteInk, {}, dashDot);
    line(5, 123, 190, 138, 4 | inPixels, green, {}, dashDot);
    ellipse(155, 95, 33, 20, 0, 2 * pi, 0.4, false, blue, 0, dashDot);
    ellipse(155, 45, 33, 20, 0, 2 * pi, 0.4, false, blue, 3u << 10);
    ellipse(155, 45, 20, 10, 0, 2 * pi, 0.4, false, redInk,
            VrelLineAttributes::with(4, LineEnd::Butt, LineJoin::Round).word | inPixels,
            VrelLineType({60, -50}));
    line(120, 5, 195, 5, 0, yellow, {}, VrelLineType({4, -4})); // too fine to be told apart
    expectPicture("linetypes");
}

TEST_F(Pictures, Areas)
{
    addArea(within(lines(4, pi / 4), 5, 105, 60, 145));
    // The inner call adds the outline and the outer one a smaller rectangle within it, marked as
    // the boundary of a text, around which the hatch has to stop.
    addArea(within(within(lines(6, 0.3, {7, -3, 0, -3}), 70, 105, 125, 145), 85, 115, 110, 130, true), green);
    auto* const cross = lines(7, 0);
    // Only its line is copied into cross, so this definition is never handed to vrel and is freed
    // here.
    const std::unique_ptr<VrelHatchTesseDefinition> upright(lines(7, pi / 2));
    cross->lines.push_back(upright->lines[0]);
    addArea(withinCircle(withinCircle(cross, 160, 125, 22), 160, 125, 10), yellow, 2 | inPixels);
    for (int type = 1; type <= 9; ++type) {
        auto* const fill = new VrelGradientFillDefinition;
        fill->isGradient = 1;
        fill->gradientType = type;
        fill->angle = type == 1 ? 0.6 : 0;
        fill->colours = {0xC2102080, 0xC2FFE040};
        // Types 1 to 5 stand in the upper row at x = 5, 44, 83, 122 and 161, types 6 to 9 in the
        // lower one. The place left over at 161 is taken by the circle below.
        const double x = 5 + 39 * ((type - 1) % 5), y = type > 5 ? 5 : 55;
        addArea(within(fill, x, y, x + 34, y + 42));
    }
    addArea(withinCircle(new VrelGradientFillDefinition, 178, 26, 18), redInk, 0, 0x02000080);
    expectPicture("areas");
}

TEST_F(Pictures, Curves)
{
    ellipse(40, 110, 35, 18, 0, 2 * pi, 0.5, false, whiteInk);
    ellipse(110, 110, 30, 30, 0.5, 5, 0, false, yellow, 5 | inPixels);
    ellipse(165, 110, 28, 15, 0, 2 * pi, 1.2, true, blue);
    ellipse(165, 110, 12, 12, 0, 1.5 * pi, 0, true, redInk);
    const auto wave = [&](double height) {
        auto* const curve = new VrelCurve3dDefinition;
        std::vector<ZrGePoint3d> points;
        for (int i = 0; i < 8; ++i)
            points.emplace_back(10 + 25 * i, height + (i % 2 ? 18 : -18), 0);
        // A curve of degree 3 with 8 points needs 8 + 3 + 1 = 12 knots. Four equal ones at each
        // end make it begin in the first point and end in the last.
        const ZrGeKnotVector knots(std::vector<double>{0, 0, 0, 0, 1, 2, 3, 4, 5, 5, 5, 5});
        curve->curve = std::make_shared<ZrGeNurbCurve3d>(3, knots, points, std::vector<double>(), false);
        curve->setTransform({0, 0}, {200, 150}, {0, 0}, {200, 150}, {10, 10}, nullptr, nullptr);
        return curve;
    };
    vrel.AddCurve(2, wave(55), whiteInk, kMainMode, {}, {});
    vrel.AddCurve(2, wave(25), green, kMainMode, 6 | inPixels, 0x020000A0);
    expectPicture("curves");
}

// Smooth however close one looks: the arc goes through four pixels of a circle a thousand times as large.
TEST_F(Pictures, CurvesStaySmoothWhenOneLooksCloser)
{
    auto* const circle = new VrelCurve3dDefinition;
    circle->curve = std::make_shared<ZrGeCircArc3d>(ZrGePoint3d(0, 0, 0), ZrGeVector3d(0, 0, 1), 1e6);
    circle->setTransform({0, 0}, {2e6, 2e6}, {0, 0}, {2e6, 2e6}, {1, 1}, nullptr, nullptr);
    vrel.AddCurve(2, circle, whiteInk, kMainMode, {}, {});
    const double middle = 1e6 * std::sqrt(0.5);
    // The point at 45 degrees is at about 707107 in both directions, so the view starts at 706707.
    // With 800 units on 200 pixels each pixel covers 4 units, and the arc crosses the view.
    const int corner = static_cast<int>(middle) - 400;
    vrel.SetViewportLogicalView(2, corner, corner, corner + 799, corner + 599);
    vrel.UpdateDisplay(true);
    int width = 0, height = 0, seen = 0;
    const std::uint32_t* const pixels = vrel.pixels(width, height);
    for (int row = 0; row < height; ++row)
        for (int x = 0; x < width; ++x)
            if (pixels[row * width + x] == white) {
                // Turns the middle of a pixel back into units. Rows count from the top but y grows
                // upwards, so the row is taken from the height.
                const double px = corner + 4 * (x + 0.5), py = corner + 4 * (height - row - 0.5);
                EXPECT_NEAR(std::hypot(px, py), 1e6, 4);
                ++seen;
            }
    // Makes sure that the arc is in view at all, as the loop would check nothing in a black
    // picture.
    EXPECT_GT(seen, 100);
}

TEST_F(Pictures, Images)
{
    constexpr int side = 64;
    std::vector<std::uint32_t> pixels;
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            const bool isDark = (x / 8 + y / 8) % 2;
            const std::uint32_t alpha = y < side / 2 ? 255 : 128;
            // Red grows with x and green with y, up to 4 * 63 = 252, over a chequered blue. A
            // flipped or turned image is thus easy to recognise.
            pixels.push_back(alpha << 24 | static_cast<std::uint32_t>(4 * x) << 16 |
                             static_cast<std::uint32_t>(4 * y) << 8 | (isDark ? 40 : 220));
        }
    const auto show = [&](double x, double y, double size, double angle, int filter, int transparency,
                          int corners = 0, const int* contour = nullptr) {
        std::int64_t place[17] = {};
        const double c = size * std::cos(angle), s = size * std::sin(angle);
        // The corners go from the upper left to the right, then down and back. With an angle of 0
        // and a size of 64 they are (x, y), (x + 64, y), (x + 64, y - 64) and (x, y - 64).
        const double xy[4][2] = {{x, y}, {x + c, y + s}, {x + c + s, y + s - c}, {x + s, y - c}};
        for (int i = 0; i < 4; ++i)
            for (int axis = 0; axis < 2; ++axis)
                place[2 * i + axis] = std::llround(10 * xy[i][axis]);
        vrel.AddLgscImage(2, place, 4, side, side, pixels.data(), kMainMode, transparency, filter, {},
                          contour ? 1 : 0, &corners, contour);
    };
    fill(0, 60, 200, 75, yellow);
    show(5, 145, 64, 0, 1, 0);
    show(75, 130, 55, 0.5, 1, 2);
    show(150, 120, 16, 0.2, 1, 2); // smaller: the mean of many
    // The contour is in units of the drawing and not in pixels of the image. It lies inside the
    // square from (5, 1) to (69, 65) that the image takes up.
    const int triangle[] = {50, 50, 650, 50, 350, 600};
    show(5, 65, 64, 0, 0, 0, 3, triangle);
    show(110, 55, 60, -0.3, 0, 2);
    expectPicture("images");
}

TEST_F(Pictures, Texts)
{
    text(L"Größe 4,25 m²", 5, 130, 12);
    text(L"turned", 150, 95, 10, 0.8);
    text(L"slanted", 5, 105, 10, 0, 0.4);
    text(L"outlines", 5, 70, 18, 0, 0, TextInfo::NotFilled);
    text(L"Ωλ ДЖ", 110, 70, 14);
    for (int i = 0; i < 6; ++i)
        text(L"the smaller the greyer", 5, 56 - 9 * i, 7 - 1.2 * i);
    text(L"R", 150, 5, 60);
    expectPicture("texts");
}

TEST_F(Pictures, ViewportsAndTheirBorders)
{
    vrel.SetViewportBackgroundColor(2, 0x203040);
    vrel.OpenViewport(3, 20, 15, 119, 114);
    vrel.SetViewportLogicalView(3, 0, 0, 999, 999);
    vrel.SetViewportBackgroundColor(3, 0x602020);
    // Each corner has an x, a y and a z, in pixels of the window. Their order jumps across the
    // middle, so the outline of the star crosses itself.
    const float star[] = {70, 110, 0, 95, 20, 0, 25, 75, 0, 115, 75, 0, 45, 20, 0};
    const int corners = 5;
    vrel.SetViewportClipRegion(3, 1, &corners, star);
    vrel.OpenViewport(4, 90, 60, 189, 139);
    // 500 units on 100 pixels show everything here at twice the size of the other two viewports.
    vrel.SetViewportLogicalView(4, 0, 0, 499, 399);
    vrel.SetViewportBackgroundColor(4, 0x205020);
    for (const int viewport : {2, 3, 4}) {
        // An end of 7 is more than a full turn of about 6.28, so the circle is closed. In viewport
        // 4 its radius is 380 / 5 = 76 pixels, and the border cuts it.
        vrel.AddEllipse(viewport, 500, 400, 380, 380, 0, 7, 0, false, whiteInk, kMainMode, 5 | inPixels, {},
                        {});
        vrel.AddVector(viewport, 0, 0, 1990, 1490, yellow, kStrokeMode, 3 | inPixels, {}, {});
    }
    expectPicture("viewports");
    vrel.SetViewportDraworder(4, 3, Vrel::kBelow);
    vrel.AddVector(3, 0, 999, 999, 0, blue, kMainMode, 5 | inPixels, {},
                   {}); // alone, on top of what is there
    expectPicture("viewports_reordered");
}

TEST_F(Pictures, Highlights)
{
    const Vrel::eHighlightType types[] = {Vrel::kDashed, Vrel::kThick, Vrel::kThickDashed, Vrel::kGlow};
    const Vrel::eAttributeOverride looks[] = {Vrel::kOwnLook, Vrel::kFaded, Vrel::kInHighlightColour,
                                              Vrel::kToBeDeleted};
    vrel.SetHighlightColor(yellow);
    // The upper four objects get the kinds of highlight, the lower four the overrides. For i = 5
    // that is looks[1] at x = 54, y = 5.
    for (int i = 0; i < 8; ++i) {
        const double x = 5 + 49 * (i % 4), y = i < 4 ? 78 : 5;
        vrel.OpenSegment(i + 1, kMainMode, 0, 1, 0);
        line(x, y, x + 40, y + 20);
        ellipse(x + 12, y + 35, 10, 8, 0, 7, 0, false, whiteInk);
        addArea(within(lines(5, pi / 4), x + 26, y + 26, x + 43, y + 44), green);
        text(L"Text", x, y + 50, 10);
        const auto segment = vrel.CloseSegment(kMainMode);
        if (i < 4)
            vrel.HighlightSegment(segment, types[i], false);
        else
            vrel.SegmentAttributeOverride(segment, 2, looks[i - 4]);
    }
    expectPicture("highlights");
}

TEST_F(Pictures, OrderAndTransparency)
{
    fill(10, 10, 80, 140, blue);
    fill(40, 30, 120, 80, redInk, 0x02000080);
    line(0, 0, 130, 150, 20 | inPixels, green, 0x02000060);
    vrel.OpenSegment(1, kMainMode, 0, 1, 0);
    fill(60, 60, 100, 130, yellow);
    const auto first = vrel.CloseSegment(kMainMode);
    // Inserting after the predecessor of the yellow segment puts the new one directly below it.
    vrel.InsertSegmentAfter(vrel.SegmentPrior(first), 2, kMainMode, 0, 1, 0);
    fill(90, 100, 130, 140, redInk); // below the yellow one, though it came later
    vrel.CloseSegment(kMainMode);

    const int area[] = {1200, 200, 1900, 200, 1900, 900, 1200, 900};
    vrel.AddSelectionArea(2, 4, area, 2, 25, green, whiteInk, true, kFeedbackMode, {});
    // Two squares of four corners each, 8 pixels wide, one after the other in a single array. The
    // counts 2 and 4 in the call below have to fit it.
    const int grips[] = {1460, 1160, 1540, 1160, 1540, 1240, 1460, 1240,
                         1660, 1160, 1740, 1160, 1740, 1240, 1660, 1240};
    vrel.AddGrip(2, 2, 4, grips, whiteInk, blue, kGripMode, {});
    vrel.CopyToDragList(2, first);
    // The dragged copy of the yellow area moves from (60, 60) to (130, 20) and so meets the
    // selection area, which shows which of them is on top.
    vrel.ShowDragList(2, 70, -40);
    expectPicture("order");
}
