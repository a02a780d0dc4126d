// Hatches, gradients, wide lines, images and copies.
#include "device.h"

#include "geometry/curves2d.h"
#include "graphics/fills.h"
#include "graphics/iterator.h"

#include <cmath>
#include <memory>
#include <vector>

namespace
{

// The plane's units are pixels.
class Areas : public Device
{
protected:
    // Adds one closed loop; further calls add more to the same fill. The lists loops and
    // textBoundary run in step, so both get one entry for each loop. The remainder leads the last
    // edge back to the first corner: with four corners, edge 3 ends at corner 4 % 4 = 0.
    void bound(VrelFillDefinition& fill, const std::vector<ZrGePoint2d>& corners, bool isText = false)
    {
        VrelFillEdgeLoops::Loop loop;
        for (std::size_t i = 0; i < corners.size(); ++i) {
            m_edges.push_back(std::make_unique<ZrGeLineSeg2d>(corners[i], corners[(i + 1) % corners.size()]));
            loop.append(m_edges.back().get());
        }
        fill.edges.loops.append(loop);
        fill.edges.textBoundary.append(isText);
        // Ten logical units for one unit of the plane, which makes that a pixel.
        fill.setTransform({0, 0}, {100, 80}, {0, 0}, {100, 80}, {10, 10}, nullptr, nullptr);
    }
    // The corners go round the box in order, because bound joins neighbours; crosswise they would
    // make a bow tie.
    static std::vector<ZrGePoint2d> box(double x1, double y1, double x2, double y2)
    {
        return {{x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}};
    }
    Vrel::Segment add(VrelFillDefinition* fill)
    {
        vrel.OpenSegment(40000, kMainMode, 0, 1, 0);
        vrel.AddHatch(2, fill, 0, whiteInk, kMainMode, {}, {});
        return vrel.CloseSegment(kMainMode);
    }
    // The angle is in radians. The offset stands square to the line, so spacing is the true
    // distance between lines; angle 0 gives the offset (0, spacing). The base of 0.5 sends level
    // lines through the middles of pixels: spacing 5 has a line at y = 25.5, so row 25 is white
    // and row 26 is black.
    VrelHatchTesseDefinition* hatch(double spacing, double angle = 0)
    {
        auto* fill = new VrelHatchTesseDefinition;
        VrelHatchPatLine line;
        line.angle = angle;
        line.baseX = line.baseY = 0.5;
        line.offsetX = -spacing * std::sin(angle);
        line.offsetY = spacing * std::cos(angle);
        fill->lines.push_back(line);
        return fill;
    }

    // The loops take bare pointers to these, so they must stay for as long as a fill may be
    // painted.
    std::vector<std::unique_ptr<ZrGeCurve2d>> m_edges;
};

} // namespace

TEST_F(Areas, HatchesBetweenLoopsAndRoundTexts)
{
    auto* fill = hatch(5);
    bound(*fill, box(10, 10, 60, 60));
    bound(*fill, box(20, 20, 30, 30));
    bound(*fill, box(40, 20, 70, 30), true); // a text that looks over the border
    const auto segment = add(fill);
    EXPECT_EQ(at(15, 25), white);
    EXPECT_EQ(at(15, 26), black);
    EXPECT_EQ(at(25, 25), black);
    EXPECT_EQ(at(35, 25), white);
    EXPECT_EQ(at(50, 25), black);
    // Outside the border but inside the text. Counting loops as even or odd would hatch here,
    // since just one loop holds this point.
    EXPECT_EQ(at(65, 25), black);
    EXPECT_EQ(at(50, 35), white);

    ZorvVectorIterator vectors;
    ASSERT_TRUE(vectors.start(vrel, segment, 2));
    int lines = 0;
    for (; !vectors.atEnd(); vectors.next())
        ++lines;
    // The lines lie at 10.5, 15.5 and so on up to 55.5, which makes 10. Those at 20.5 and 25.5
    // meet the hole and the text and keep the pieces from 10 to 20 and from 30 to 40.
    EXPECT_EQ(lines, 10 + 2); // two are cut in two
}

TEST_F(Areas, LinesThatLieOnAnEdgeAreThereFromEndToEnd)
{
    auto* fill = hatch(5);
    // The lower edge rises through the hatch line at y = 10.5 and crosses it at x = 35. A strict
    // cut would keep the left half and drop the right one, so both ends are compared with each
    // other.
    bound(*fill, {{10, 10.498}, {60, 10.502}, {60, 30}, {10, 30}});
    add(fill);
    EXPECT_EQ(at(15, 15), white);
    EXPECT_EQ(at(15, 10), at(55, 10));
}

TEST_F(Areas, HatchesLookTheSameInEveryRepaint)
{
    auto* fill = hatch(3, 0.7);
    // A dash of 4, a gap of 2, a dot, a gap of 2.
    fill->lines[0].dashes = {4, -2, 0, -2};
    bound(*fill, {{5, 5}, {95, 12}, {70, 75}, {20, 60}});
    add(fill);
    const auto before = picture();
    // Keeps the comparisons below from passing on an empty picture.
    EXPECT_GT(count()[white], 500);
    // The parts cut through dashes. If these were counted from the border of the repainted part,
    // they would shift and the picture would differ.
    for (const auto& part : {PixelRect{0, 0, 50, 33}, PixelRect{33, 20, 80, 70}, PixelRect{7, 64, 90, 79}}) {
        vrel.RedrawScreenBounded(part.x1, part.y1, part.x2, part.y2);
        EXPECT_EQ(picture(), before);
    }
}

TEST_F(Areas, TintsWhereLinesCannotBeToldApart)
{
    // The box is 50 pixels high, so this would be 50000 lines. It has to come out full instead: 50
    // * 50 = 2500 pixels.
    auto* fill = hatch(0.001);
    bound(*fill, box(10, 10, 60, 60));
    add(fill);
    EXPECT_EQ(count()[white], 2500);
}

TEST_F(Areas, StayWithinTheirEdgesWhereOthersLieFarAway)
{
    // Beyond 32 bits, which end near 2.1e9, even before the factor of ten. The far boxes cross the
    // rows of the near one, so coordinates that wrapped round could paint into the window.
    constexpr double far = 3e9;
    auto* fill = new VrelGradientFillDefinition;
    bound(*fill, box(10, 10, 60, 60));
    bound(*fill, box(far, -far, 2 * far, far));
    bound(*fill, box(-2 * far, -far, -far, far));
    add(fill);
    EXPECT_EQ(count()[white], 2500);
}

// Also where the middle of a row of pixels lies in a strip thinner than a pixel.
TEST_F(Areas, LeaveNoGapWhereTheyTouch)
{
    for (int low = 140; low < 160; ++low) {
        vrel.RemoveGraphics(kMainMode);
        // The strip is 0.8 pixels high. With low = 140 it reaches from 14.0 to 14.8 and holds the
        // middle of row 14; with low = 146 it reaches from 14.6 to 15.4 and holds no middle at
        // all. Column 30 crosses all three shapes and must be white from row 10 to row 39.
        const int high = low + 8, below[] = {100, 100, 500, 100, 500, low, 100, low},
                  thin[] = {100, low, 500, low, 460, high, 140, high},
                  above[] = {140, high, 460, high, 460, 400, 140, 400};
        for (const int* const corners : {below, thin, above})
            vrel.AddFillRegion(2, 4, corners, whiteInk, kMainMode, {}, {});
        for (int row = 10; row < 40; ++row)
            EXPECT_EQ(at(30, row), white) << low << ' ' << row;
    }
}

// Arcs with a width are bands of chords.
TEST_F(Areas, BandsThinnerThanAPixelAreWholeWhereTheyBend)
{
    constexpr int chords = 24, radius = 300; // of a quarter, in tenths of pixels
    for (const int widthAtEnd : {4, 30}) {
        std::vector<int> left, right;
        for (int i = 0; i <= chords; ++i) {
            // The width runs evenly from 4 to widthAtEnd. For 30, half is 2 at the first chord and
            // 15 at the last, so the band grows from 0.4 to 3 pixels.
            const double angle = i * M_PI / 2 / chords, half = (4 + (widthAtEnd - 4.) * i / chords) / 2;
            const auto place = [&](std::vector<int>& side, double from) {
                side.push_back(static_cast<int>(std::lround(103 + from * std::cos(angle))));
                side.push_back(static_cast<int>(std::lround(103 + from * std::sin(angle))));
            };
            place(left, radius - half);
            place(right, radius + half);
        }
        // The outer side is appended backwards, so that the outline goes out along one side and
        // back along the other. That makes 2 * 25 = 50 corners.
        for (int i = chords; i >= 0; --i)
            left.insert(left.end(), {right[2 * i], right[2 * i + 1]});
        vrel.RemoveGraphics(kMainMode);
        vrel.AddFillRegion(2, 2 * (chords + 1), left.data(), whiteInk, kMainMode, {}, {});
        for (int row = 11; row < 39; ++row) {
            bool isSeen = false;
            // One white pixel in the row is enough: a band of 0.4 pixels can slip between the
            // middles of pixels, and then a whole row would be missing.
            for (int x = 10; x < 42; ++x)
                isSeen |= at(x, row) == white;
            EXPECT_TRUE(isSeen) << widthAtEnd << ' ' << row;
        }
    }
}

TEST_F(Areas, ColoursRunFromSideToSide)
{
    auto* fill = new VrelGradientFillDefinition;
    fill->isGradient = fill->gradientType = 1;
    fill->colours = {0xC2FF0000, 0xC20000FF};
    bound(*fill, box(10, 10, 90, 60));
    add(fill);
    // The middle of pixel 11 is 1.5 of 80 pixels into the box, so red has fallen to 255 * (1 - 1.5
    // / 80), about 250. Blue has risen as far at pixel 88.
    EXPECT_NEAR(at(11, 30) >> 16 & 0xFF, 250, 4);
    EXPECT_NEAR(at(50, 30) >> 16 & 0xFF, 127, 4);
    EXPECT_NEAR(at(88, 30) & 0xFF, 250, 4);
    EXPECT_EQ(at(50, 60), black);
}

TEST_F(Areas, WideLinesEndAndJoinAsTheySay)
{
    constexpr int weight = 20, custom = 1 << 28; // the weight is a width in pixels
    const int bend[] = {200, 200, 600, 200, 600, 600};
    // Clears the drawing first, so the count is for this one polyline.
    const auto painted = [&](LineEnd ends, LineJoin joins, VrelTransparency transparency = {}) {
        vrel.RemoveGraphics(kMainMode);
        vrel.AddPolyline(2, 3, bend, whiteInk, kMainMode,
                         VrelLineAttributes::with(weight, ends, joins).word | custom, transparency);
        return count();
    };
    EXPECT_EQ(painted(LineEnd::Butt, LineJoin::Mitre)[white],
              2 * 40 * 20); // the tip is as large as what lies twice
    EXPECT_EQ(at(69, 11), white);
    // Square ends reach half the width, 10 pixels, beyond both end points.
    EXPECT_EQ(painted(LineEnd::Square, LineJoin::Mitre)[white], 2 * 40 * 20 + 2 * 10 * 20);
    painted(LineEnd::Butt, LineJoin::Bevel);
    // The bevel cuts the corner from (60, 10) to (70, 20), where x - y = 50. This pixel has 56 and
    // lies outside; the next has 49 and lies inside.
    EXPECT_EQ(at(68, 12), black);
    EXPECT_EQ(at(63, 14), white);
    painted(LineEnd::Round, LineJoin::Round);
    // The round join has its centre at (60, 20) and a radius of 10. This pixel is about 9.2 away,
    // the next about 12.7.
    EXPECT_EQ(at(66, 13), white);
    EXPECT_EQ(at(69, 11), black);
    EXPECT_EQ(at(11, 20), white);
    // Half transparent: one shade, also where the parts lie over each other.
    EXPECT_EQ(painted(LineEnd::Round, LineJoin::Round, 0x02000080).size(), 2u);
}

TEST_F(Areas, ImagesTurnAndShowThroughTheirContour)
{
    const std::uint32_t pixels[] = {0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0x00FFFFFF}; // two rows of two
    // The corners follow the image: upper left, upper right, lower right, lower left. Only the
    // first eight values are set, the rest are zero. Turned starts at the upper right, so the red
    // pixel moves there.
    const std::int64_t upright[17] = {100, 500, 500, 500, 500, 100, 100, 100};
    const std::int64_t turned[17] = {500, 500, 500, 100, 100, 100, 100, 500}; // a quarter to the right
    const auto show = [&](const std::int64_t(&corners)[17], int contours, const int* counts, const int* xy) {
        vrel.RemoveGraphics(kMainMode);
        EXPECT_EQ(vrel.AddLgscImage(2, corners, 4, 2, 2, pixels, kMainMode, 2, 0, {}, contours, counts, xy),
                  1);
    };
    show(upright, 0, nullptr, nullptr);
    EXPECT_EQ(at(15, 45), red);
    EXPECT_EQ(at(45, 45), 0xFF00FF00);
    EXPECT_EQ(at(15, 15), 0xFF0000FF);
    EXPECT_EQ(at(45, 15), black); // nothing is there
    // The image is 40 pixels wide and high, so each of its four pixels covers 20 * 20.
    EXPECT_EQ(count()[red], 400);
    show(turned, 0, nullptr, nullptr);
    EXPECT_EQ(at(45, 45), red);
    EXPECT_EQ(at(45, 15), 0xFF00FF00);
    const int triangle[] = {100, 500, 300, 500, 100, 300}, corners = 3;
    show(upright, 1, &corners, triangle);
    EXPECT_EQ(at(12, 48), red);
    // Still in the red quarter, but on the far side of the triangle's slanting edge.
    EXPECT_EQ(at(28, 32), black);
    EXPECT_EQ(at(45, 45), black);
}

TEST_F(Areas, CopiesMoveAndOutliveTheirSource)
{
    auto* fill = hatch(5);
    bound(*fill, box(10, 10, 30, 30));
    const auto source = add(fill);
    const auto below = drawn(10, 70, 20, 70);
    const int viewport = 2, dx = 400, dy = 200;
    const auto copy = vrel.CloneAndOffsetSegment(source, source, 0, 40001, 1, &viewport, &dx, &dy);
    // The copy goes right behind its source, before the line that was drawn in between.
    EXPECT_EQ(vrel.SegmentNext(source), copy);
    EXPECT_EQ(vrel.SegmentNext(copy), below);
    vrel.RemoveSegment(source, kMainMode, Vrel::kDropHighlight);
    EXPECT_EQ(at(15, 15), black);
    // The hatch pixel (15, 15), moved by 40 and 20 pixels.
    EXPECT_EQ(at(55, 35), white);
    // The source is gone by now, so no copy is made and the answer is 0.
    EXPECT_EQ(vrel.CloneAndOffsetSegment(0, source, 0, 40001, 1, &viewport, &dx, &dy), 0u);

    // Everything twice as large, seen from twice as far: the same picture.
    const auto before = count();
    ASSERT_EQ(vrel.ScaleOffset(2, 2, 2, 100, 100), 1);
    // A point x has become 2 * x + 100, so the view starts at 100 and spans 2000 units instead of
    // 1000.
    vrel.SetViewportLogicalView(2, 100, 100, 100 + 1999, 100 + 1599);
    EXPECT_EQ(count(), before);
    // Such a factor would push the coordinates out of range. It is refused, and the drawing stays
    // as it was.
    EXPECT_EQ(vrel.ScaleOffset(2, 1e9, 1, 0, 0), 0);
    EXPECT_EQ(count(), before);
}

TEST_F(Areas, PartsOfABlockAreCopiedIntoAnother)
{
    vrel.OpenSegment(1, kMainMode, 0, 1, SegmentHints::Insert);
    line(10, 10, 20, 10, redInk);
    vrel.OpenSegment(2, kMainMode, 0, 1, SegmentHints::Entity);
    line(10, 20, 20, 20, redInk);
    // Closes the inner segment 2; the next call closes segment 1 round it.
    vrel.CloseSegment(kMainMode);
    const auto outer = vrel.CloseSegment(kMainMode);

    const std::int64_t path[] = {1, 2};
    const int viewport = 2, dx = 300, dy = 0;
    vrel.OpenSegment(3, kMainMode, 0, 1, SegmentHints::Insert);
    // The path leads by keys from segment 1 to segment 2. The copy gets key 4 and lands in segment
    // 3, which is still open. The line that belongs to segment 1 itself stays behind, so (45, 10)
    // is black.
    EXPECT_TRUE(vrel.CloneAndOffsetSubsegment(outer, 2, path, 4, 1, &viewport, &dx, &dy));
    line(40, 30, 50, 30);
    const auto copy = vrel.CloseSegment(kMainMode);
    EXPECT_EQ(at(45, 20), red);
    EXPECT_EQ(at(45, 10), black);
    EXPECT_EQ(at(45, 30), white);
    ZorvVectorIterator vectors;
    ASSERT_TRUE(vectors.start(vrel, copy, 2));
    EXPECT_EQ(vectors.nesting().back().key, 4);
    vectors.next();
    EXPECT_EQ(vectors.nesting().back().key, 3);
}
