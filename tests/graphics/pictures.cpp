/*
 * Draws a few lines, areas or images through a Vrel and then reads back single pixels, the number
 * of pixels of each colour, or the whole picture. The tests mix two scales: the fixture's helpers
 * take whole pixels, while direct calls to Vrel that place graphics mostly take logical units, ten
 * to a pixel in the usual view. Expected values are worked out from that scale and from a picture
 * of 100 by 80 pixels. Many tests change the state of the same Vrel step by step, so their
 * statements can't be reordered.
 */
#include "device.h"

#include <numbers>
#include <random>

#include "geometry/matrices.h"
#include "graphics/iterator.h"
#include "graphics/records.h"

TEST_F(Device, PaintsLinesWithBothEnds)
{
    // Both end pixels belong to the line, so 10 to 30 makes 30 - 10 + 1 = 21 pixels.
    drawn(10, 20, 30, 20);
    EXPECT_EQ(at(10, 20), white);
    EXPECT_EQ(at(30, 20), white);
    EXPECT_EQ(at(9, 20), black);
    EXPECT_EQ(at(31, 20), black);
    EXPECT_EQ(count()[white], 21);

    // A steep line has one pixel for each row: 70 - 10 + 1 = 61, although it moves only 10 columns
    // sideways.
    drawn(50, 70, 40, 10, redInk);
    EXPECT_EQ(at(50, 70), red);
    EXPECT_EQ(at(40, 10), red);
    EXPECT_EQ(count()[red], 61);
}

// Bands, repaired areas and fresh segments have to give the pixels of one full painting.
TEST_F(Device, GivesTheSamePixelsHoweverItIsPainted)
{
    const auto cover = drawn(0, 0, 99, 79, redInk);
    for (int i = 0; i < 40; ++i)
        drawn(i * 2, 79, 99 - i, i, ComplexColor::rgb(i, 255, 5 * i));
    // Both ends lie far outside the picture, so the visible piece has to come out of clipping.
    drawn(-100000, 3, 200000, 70);
    const auto before = count();
    // The first line lies below all the others. Taking it away uncovers background only where
    // nothing was drawn over it.
    vrel.RemoveSegment(cover, kMainMode, Vrel::kDropHighlight);
    drawn(20, 20, 60, 20, redInk);
    vrel.RedrawScreenBounded(10, 10, 70, 40);
    const auto repaired = count();
    // A rectangle that reaches beyond the picture is allowed and here paints all of it anew. The
    // colour counts must equal those left by the removal, the added line and the partial repaint.
    vrel.RedrawScreenBounded(-1, -1, 200, 200);
    EXPECT_EQ(count(), repaired);
    // Makes sure that the steps in between changed something, as the comparison above would also
    // hold for a picture that stayed the same.
    EXPECT_NE(repaired, before);
}

TEST_F(Device, TakesColoursOfLayersWhenPainting)
{
    vrel.DefineIndirectColor(0xC0000003, redInk);
    // The line refers to layer 3 instead of holding red itself. Each new definition of that colour
    // must therefore show without the line being drawn again.
    drawn(10, 20, 30, 20, ComplexColor::layer(3));
    EXPECT_EQ(at(20, 20), red);
    vrel.DefineIndirectColor(0xC0000003, whiteInk);
    EXPECT_EQ(at(20, 20), white);
    vrel.DefineIndirectColor(0xC0000003, ComplexColor(0xC6000000));
    EXPECT_EQ(at(20, 20), black);
}

TEST_F(Device, HidesAndRemovesLayersWithinASegment)
{
    vrel.OpenSegment(40000, kMainMode, 1, 1, 0);
    line(10, 10, 20, 10);
    // The segment was opened on layer 1, so the first line belongs to that layer and what follows
    // this call belongs to layer 2.
    vrel.AddLayerChange(kMainMode, 2, 1);
    line(10, 30, 20, 30);
    const auto segment = vrel.CloseSegment(kMainMode);

    vrel.SegmentHideLayer(segment, 2);
    EXPECT_EQ(at(15, 30), black);
    EXPECT_EQ(at(15, 10), white);
    vrel.SegmentShowLayer(segment, 2);
    EXPECT_EQ(at(15, 30), white);
    // The segment's id comes back as long as graphics of another layer remain in it. Once layer 1
    // goes too, nothing is left and the result is 0.
    EXPECT_EQ(vrel.SegmentRemoveLayer(segment, 2, kMainMode), segment);
    EXPECT_EQ(at(15, 30), black);
    EXPECT_EQ(vrel.SegmentRemoveLayer(segment, 1, kMainMode), 0u);
    EXPECT_EQ(at(15, 10), black);
}

TEST_F(Device, KeepsIdsOfRemovedSegmentsStale)
{
    const auto first = drawn(10, 10, 20, 10);
    EXPECT_EQ(vrel.RemoveSegment(first, kMainMode, Vrel::kDropHighlight), 0u);
    const auto second = drawn(10, 30, 20, 30); // takes the place in memory
    EXPECT_NE(first, second);
    // The old id must not reach the segment that came after it. Hiding, removing and asking with
    // it have no effect, and the second line stays white.
    vrel.HideSegment(first);
    EXPECT_EQ(vrel.RemoveSegment(first, kMainMode, Vrel::kDropHighlight), 0u);
    EXPECT_FALSE(vrel.SegmentHasGraphics(first));
    EXPECT_EQ(at(15, 30), white);
    EXPECT_EQ(at(15, 10), black);
}

TEST_F(Device, KeepsNothingOfASegmentWithoutGraphics)
{
    vrel.OpenSegment(40000, kMainMode, 0, 1, 0);
    vrel.OpenSegment(40001, kMainMode, 0, 1, SegmentHints::Insert);
    // Segments close from the inside out. The inner one is empty and gives 0, but the outer one is
    // still open until the second call.
    EXPECT_EQ(vrel.CloseSegment(kMainMode), 0u);
    EXPECT_TRUE(vrel.IsSegmentOpen(kMainMode));
    EXPECT_EQ(vrel.CloseSegment(kMainMode), 0u);
    EXPECT_FALSE(vrel.IsSegmentOpen(kMainMode));
}

TEST_F(Device, KeepsTheOrder)
{
    const auto below = drawn(10, 10, 20, 10, redInk), above = drawn(10, 10, 20, 10);
    EXPECT_EQ(at(15, 10), white);
    // With 0 as the predecessor the new segment goes below everything, so its next one is the red
    // line.
    vrel.InsertSegmentAfter(0, 40002, kMainMode, 0, 1, 0);
    line(10, 10, 20, 10);
    const auto lowest = vrel.CloseSegment(kMainMode);
    EXPECT_EQ(vrel.SegmentNext(lowest), below);
    EXPECT_EQ(vrel.SegmentPrior(above), below);
    // All three lines cover the same pixels. Red appearing here, and not white, proves that the
    // inserted line really is under the red one.
    vrel.RemoveSegment(above, kMainMode, Vrel::kDropHighlight);
    EXPECT_EQ(at(15, 10), red);
}

namespace
{
// Many lines that change, and few in view.
struct ManyLines : Device {
    // testing::Test leaves this pure virtual. The empty body makes it possible to create the
    // fixture as an ordinary object inside a TEST.
    void TestBody() override {}

    // Adds one line, either on top of all or, with isLast false, right after a randomly chosen
    // one. The second way needs at least one entry in m_lines, since the index is taken modulo its
    // size.
    void add(bool isLast = true)
    {
        const auto upTo = [this](unsigned end) { return static_cast<int>(m_random() % end); };
        // With 20 the starts spread over x from -50 to 1949 and y from -40 to 1559, so few fall
        // into the 100 by 80 pixels. With 1 they stay between -50 and 49, and -40 and 39, close to
        // the view.
        const unsigned spread = isLast ? 20 : 1;
        const int x = upTo(100 * spread) - 50, y = upTo(80 * spread) - 40;
        const Vrel::Segment before = isLast ? 0 : m_lines[m_random() % m_lines.size()];
        isLast ? vrel.OpenSegment(40000, kMainMode, 0, 1, 0)
               : vrel.InsertSegmentAfter(before, 40000, kMainMode, 0, 1, 0);
        line(x, y, x + upTo(30), y + upTo(30), ComplexColor::rgb(upTo(256), upTo(256), 255));
        m_lines.push_back(vrel.CloseSegment(kMainMode));
    }

    // Plays the same changes with or without searches in between and returns a picture after each
    // of the 20 steps. The search must not draw from m_random, or the two runs would no longer get
    // the same lines.
    std::vector<std::vector<std::uint32_t>> pictures(bool isSearched)
    {
        std::vector<std::vector<std::uint32_t>> seen;
        for (int i = 0; i < 40000; ++i)
            add();
        for (int step = 0; step < 20; ++step) {
            // The short circuit keeps segmentsIn from being called at all in the run without
            // searches, which is the whole difference between the two runs.
            EXPECT_TRUE(!isSearched || !segmentsIn(vrel, 2, {0, 0, 500, 500}).empty());
            // Moves and scales the view halfway, so that steps 10 to 19 show other lines than
            // those before.
            if (step == 10)
                vrel.ScaleOffset(2, 1, 1, -5000, -3000);
            for (int i = 0; i < 200; ++i) {
                // Removes by moving the last id into the gap, which also works if the chosen one
                // is the last. The reference must not be used after pop_back, and the add that
                // follows brings the list back to 40000 entries.
                Vrel::Segment& gone = m_lines[m_random() % m_lines.size()];
                vrel.RemoveSegment(gone, kMainMode, Vrel::kDropHighlight);
                gone = m_lines.back();
                m_lines.pop_back();
                // In steps 1, 4, 7 and so on up to 19 the first 41 new lines (i from 0 to 40) go
                // somewhere into the middle of the order. The others go on top.
                add(step % 3 != 1 || i > 40);
            }
            seen.push_back(picture());
        }
        return seen;
    }

private:
    // The fixed seed gives both runs the same sequence of numbers, so their pictures can be
    // compared.
    std::mt19937 m_random{1};
    std::vector<Vrel::Segment> m_lines;
};
} // namespace

// Once something was searched, few lines are found without a look at all.
TEST(Painting, TakesTheSameOfManyLinesAfterASearch)
{
    // Two separate objects, each with its own device and random numbers. As gtest doesn't create
    // them, it doesn't call SetUp or TearDown on them either.
    EXPECT_EQ(ManyLines().pictures(true), ManyLines().pictures(false));
}

// The rubber line: drawn over the picture, taken away by drawing it again, in either direction.
TEST_F(Device, TakesStrokesAwayThatAreDrawnTwice)
{
    drawn(10, 40, 90, 40);
    line(50, 10, 50, 70, redInk, kStrokeMode);
    EXPECT_EQ(at(50, 40), red);
    // The same stroke with its ends swapped must hit exactly the same pixels. Otherwise some red
    // would stay, or the white line below wouldn't come back whole.
    line(50, 70, 50, 10, redInk, kStrokeMode);
    EXPECT_EQ(at(50, 40), white);
    EXPECT_EQ(count()[red], 0);

    // From here on a stroke that repeats an earlier one is dropped instead of cancelling it, so
    // all 61 pixels stay red until the mode is emptied.
    vrel.setPruneXORDuplicateSegments(true);
    line(50, 10, 50, 70, redInk, kStrokeMode);
    line(50, 10, 50, 70, redInk, kStrokeMode);
    EXPECT_EQ(count()[red], 61);
    vrel.RemoveGraphics(kStrokeMode);
    EXPECT_EQ(count()[red], 0);
}

TEST_F(Device, HighlightsInPlaceOfTheObject)
{
    const auto segment = drawn(10, 40, 69, 40);
    vrel.HighlightSegment(segment, Vrel::kEntityHighlight);
    EXPECT_EQ(count()[white], 30); // dashed
    // Asking for the same highlight again adds none: the two calls of DehighlightSegment below are
    // enough to get back to the plain line.
    vrel.HighlightSegment(segment, Vrel::kEntityHighlight);
    EXPECT_FALSE(vrel.IdleProcessing()) << "it looks so already, and is painted again";
    vrel.HighlightSegment(segment, Vrel::kThick, true);
    // The line is 60 pixels long, and a thick one has to be at least three pixels wide: 3 * 60 =
    // 180.
    EXPECT_GE(count()[white], 180);
    vrel.DehighlightSegment(segment, Vrel::kDropHighlight); // the one on top goes alone
    EXPECT_EQ(count()[white], 30);
    vrel.DehighlightSegment(segment, Vrel::kDropHighlight);
    EXPECT_EQ(count()[white], 60);
}

TEST_F(Device, ShowsAnotherPartWithoutNewGraphics)
{
    drawn(10, 10, 20, 10);
    // Now 500 units share 100 pixels, 5 to each. The line begins in the middle of pixel 10, at
    // unit 105, and (105 - 100) / 5 = 1. Its end at 205 comes to 21.
    vrel.SetViewportLogicalView(2, 100, 100, 599, 499); // twice as large
    EXPECT_EQ(at(1, 1), white);
    EXPECT_EQ(at(21, 1), white);
    EXPECT_EQ(at(22, 1), black);
}

TEST_F(Device, ShowsDraggedObjectsASecondTime)
{
    const auto segment = drawn(10, 20, 30, 20, redInk);
    vrel.CopyToDragList(2, segment);
    vrel.ShowDragList(2, 0, 10);
    EXPECT_EQ(at(20, 30), red);
    // The offset counts from the original place and not from the last one: 20 + 60 = 80 and 20 - 5
    // = 15.
    vrel.SetDragListOffset(2, 60, -5);
    EXPECT_EQ(at(20, 30), black);
    EXPECT_EQ(at(20, 20), red); // it stays where it is
    EXPECT_EQ(at(80, 15), red);
    vrel.SetDragListOffset(2, -20, 0);
    // The copy covers -10 to 10 and the original 10 to 30 in the same row. Visible are 0 to 30,
    // which makes 31 pixels.
    EXPECT_EQ(count()[red], 31); // from the border to where it lies
    vrel.RemoveDragGraphics(2);
    EXPECT_EQ(count()[red], 21);
}

TEST_F(Device, TurnsAndMirrorsDraggedObjects)
{
    // Draws a white line and a red arc around its first end. Adding 5 puts the centre of the arc
    // into the middle of the pixel where the line starts.
    const auto draw = [this](int x1, int y1, int x2, int y2, int start, int end, double rotation) {
        vrel.OpenSegment(40000, kMainMode, 0, 1, 0);
        line(x1, y1, x2, y2);
        vrel.AddEllipse(2, x1 * 10 + 5, y1 * 10 + 5, 200, 100, start, end, rotation, false, redInk, kMainMode,
                        {}, {}, {});
        return vrel.CloseSegment(kMainMode);
    };
    const auto segment = draw(20, 30, 40, 30, 0, 1, 0);
    ZrGeMatrix2d swapped; // x becomes y, and y lies 30 pixels further as x
    swapped.entry[0][0] = swapped.entry[1][1] = 0;
    swapped.entry[0][1] = swapped.entry[1][0] = 1;
    swapped.entry[0][2] = 300;
    vrel.CopyToDragList(2, segment);
    ASSERT_TRUE(vrel.ShowDragListMapped(2, swapped));
    const auto shown = picture();
    vrel.RemoveDragGraphics(2);
    // Draws by hand what the mapping should give: the end (20, 30) goes to (30 + 30, 20).
    // Mirroring reverses the sense of the arc, so 0 to 1 turns into -1 to 0 on an ellipse rotated
    // by a quarter turn.
    draw(60, 20, 60, 40, -1, 0, std::numbers::pi / 2);
    EXPECT_EQ(picture(), shown);
    // A y of about 300 units times 1e9 is far beyond what integer coordinates can hold, and such a
    // mapping has to be refused.
    swapped.entry[0][1] = 1e9;
    vrel.CopyToDragList(2, segment);
    EXPECT_FALSE(vrel.ShowDragListMapped(2, swapped));
}

TEST_F(Device, FadesAndRecoloursWholeObjects)
{
    const auto segment = drawn(10, 20, 30, 20);
    vrel.SegmentAttributeOverride(segment, 2, Vrel::kFaded);
    // Faded white keeps 0x66 = 102 of 255, two fifths. The override doesn't touch the stored
    // colour, which kOwnLook brings back below.
    EXPECT_EQ(at(20, 20), 0xFF666666);
    vrel.SetAttributeOverride(redInk, {}, 1, Vrel::kFirstCompare);
    vrel.SegmentAttributeOverride(segment, 2, Vrel::kFirstCompare);
    EXPECT_EQ(at(20, 20), red);
    vrel.SegmentAttributeOverride(segment, 2, Vrel::kOwnLook);
    EXPECT_EQ(at(20, 20), white);
}

TEST_F(Device, FillsSelectionAreasAndShadesBetweenCorners)
{
    const int area[] = {105, 105, 505, 105, 505, 405, 105, 405};
    vrel.AddSelectionArea(2, 4, area, 1, 20, redInk, whiteInk, true, kFeedbackMode, {});
    // The filling covers a fifth of the black: 20 percent of 255 is 51, or 0x33. The border at y =
    // 10 is drawn in full white.
    EXPECT_EQ(at(30, 25), 0xFF330000);
    EXPECT_EQ(at(30, 10), white);
    vrel.RemoveGraphics(kFeedbackMode);
    EXPECT_EQ(at(30, 25), black);

    const ComplexColor corners[] = {redInk, redInk, ComplexColor::rgb(0, 0, 0), ComplexColor::rgb(0, 0, 0)};
    vrel.AddGradient(2, 4, area, corners, kFeedbackMode, {});
    const auto redAt = [&](int y) { return static_cast<int>(at(30, y) >> 16 & 0xFF); };
    // Red falls from 255 at y = 10 to 0 at y = 40. Halfway that is about 127, at 12 about 238 and
    // at 38 about 17.
    EXPECT_NEAR(redAt(25), 127, 8);
    EXPECT_GT(redAt(12), 230);
    EXPECT_LT(redAt(38), 25);
}

TEST_F(Device, ShowsPixelsWhereTheyAreAsked)
{
    const std::uint32_t pixels[] = {red, white, 0x00FFFFFF, red, white, red}; // two rows of three
    vrel.SetViewportLogicalView(2, 500, 300, 1499, 1099);
    // The place is given in pixels of the screen and marks the upper left corner. The shifted view
    // set just before must not move the image, and its second row lies at y = 40.
    EXPECT_EQ(vrel.AddImage(2, 20, 41, 3, 2, pixels, kPreviewMode, {}), 1);
    EXPECT_EQ(at(20, 41), red);
    EXPECT_EQ(at(21, 41), white);
    // The third pixel has an alpha of 0 and leaves the background as it was, which makes three red
    // pixels in all.
    EXPECT_EQ(at(22, 41), black);
    EXPECT_EQ(at(21, 40), white);
    EXPECT_EQ(count()[red], 3);
    EXPECT_EQ(vrel.AddImage(2, 20, 41, 0, 2, pixels, kPreviewMode, {}), 0);
    vrel.AddTracePaper(2, redInk, kTopmostMode, {});
    EXPECT_EQ(count()[red], 100 * 80);
}

TEST_F(Device, ShowsBothColoursWhereLinesMerge)
{
    const std::uint32_t yellow = 0xFFFFFF00, green = 0xFF00FF00;
    const ComplexColor greenInk = ComplexColor::rgb(0, 255, 0);
    const auto cross = [&](int x) {
        line(x, 10, x, 70, redInk);
        line(x - 10, 40, x + 10, 40, greenInk);
    };
    cross(20);
    // The setting goes along with the graphics in the order they are drawn: it holds for the cross
    // at 50 and is switched back before the one at 80.
    vrel.AddMergeControl(2, kMainMode, false);
    cross(50);
    vrel.AddMergeControl(2, kMainMode, true);
    cross(80);
    EXPECT_EQ(at(20, 40), green);
    // Merging as a whole is off until here, so the later line simply covered the earlier one.
    // Nothing is drawn again for the change to show.
    vrel.EnableDisableMergeControl(true);
    EXPECT_EQ(at(20, 40), yellow);
    EXPECT_EQ(at(50, 40), green);
    EXPECT_EQ(at(80, 40), yellow);
    vrel.SetViewportBackgroundColor(2, 0xFFFFFF);
    // Over white, red and green give black where they gave yellow over black. A line that meets no
    // other keeps its colour.
    EXPECT_EQ(at(20, 40), black);
    EXPECT_EQ(at(20, 20), red);
}

TEST_F(Device, ChangesTheLookOfAllThatIsDraggedOrDimmed)
{
    const auto segment = drawn(10, 20, 30, 20);
    vrel.CopyToDragList(2, segment);
    vrel.ShowDragList(2, 0, 30);
    EXPECT_EQ(at(20, 50), white);
    vrel.SetDragEffect(redInk);
    EXPECT_EQ(at(20, 50), red);
    EXPECT_EQ(at(20, 20), white);
    vrel.DimDisplay(0.2);
    // Dimming scales each channel: 255 * 0.2 = 51 = 0x33. It also applies to lines drawn later,
    // but not to what is being dragged.
    EXPECT_EQ(at(20, 20), 0xFF333333);
    drawn(10, 10, 30, 10);
    EXPECT_EQ(at(20, 10), 0xFF333333);
    EXPECT_EQ(at(20, 50), red);
    vrel.DimDisplay(1);
    EXPECT_EQ(at(20, 20), white);
}

TEST_F(Device, HighlightsImagesByTheirFramesOrWhole)
{
    ZorvRaster raster{{100, 100, 500, 500}, 2, 2, true, {}};
    // A source that can't deliver its rows must make AddRaster give 0.
    raster.readRow = [](int, std::uint32_t*) { return false; };
    EXPECT_EQ(vrel.AddRaster(2, raster, redInk, kMainMode, {}), 0);
    raster.readRow = [](int row, std::uint32_t* pixels) { // the upper row
        // Both pixels of row 0 are set and those of row 1 cleared. Set pixels take the colour red,
        // cleared ones let the background through.
        pixels[0] = pixels[1] = row == 0;
        return true;
    };
    vrel.OpenSegment(40000, kMainMode, 0, 1, 0);
    EXPECT_EQ(vrel.AddRaster(2, raster, redInk, kMainMode, {}), 1);
    const auto image = vrel.CloseSegment(kMainMode);
    EXPECT_EQ(at(30, 45), red);
    EXPECT_EQ(at(30, 15), black);
    vrel.SetUsualHighlight(Vrel::kGlow);
    vrel.HighlightSegment(image, Vrel::kUsual, false);
    EXPECT_NE(at(10, 15), black);
    // At first only the frame is highlighted, so the inside of the lower row stays black. Once the
    // restriction is lifted, even its cleared pixels glow.
    EXPECT_EQ(at(30, 15), black);
    vrel.HighlightImageFrameOnly(false);
    EXPECT_NE(at(30, 15), black);
}

TEST_F(Device, KnowsPartsOfSegments)
{
    vrel.OpenSegment(40000, kMainMode, 0, 1, 0);
    vrel.OpenSegment(50000, kMainMode, 0, 1, 0);
    vrel.AddSubentityMarker(kMainMode, 7);
    line(10, 10, 20, 10);
    vrel.CloseSegment(kMainMode);
    const auto segment = vrel.CloseSegment(kMainMode);
    // A path names the nested segments from the outermost inwards. The marker 7 was set in the
    // inner one, so both ids are needed to reach the line.
    const std::int64_t path[] = {40000, 50000}, other[] = {40000, 60000};
    EXPECT_TRUE(vrel.SubSegmentExists(segment, 2, path, 7, 2));
    EXPECT_FALSE(vrel.SubSegmentExists(segment, 2, path, 8, 2));
    EXPECT_FALSE(vrel.SubSegmentExists(segment, 2, other, 0, 2));
    EXPECT_FALSE(vrel.SubSegmentIsHighlighted(segment, 2, path, 7, 2));
    vrel.HighlightSubsegment(segment, 2, path, 7, 2, Vrel::kUsual, false);
    EXPECT_TRUE(vrel.SubSegmentIsHighlighted(segment, 2, path, 7, 2));
    // Highlighting a part doesn't make the segment around it count as highlighted.
    EXPECT_FALSE(vrel.SubSegmentIsHighlighted(segment, 1, path, 0, 2));
}

TEST_F(Device, MagnifiesBesideThePointer)
{
    drawn(20, 20, 20, 20);
    const auto plain = picture();
    vrel.setSpyglass({4, 30, 0, 40, redInk, 1});
    vrel.setCursorLocation(20, 20);
    vrel.setSpyglassOnOff(true);
    EXPECT_EQ(at(20, 60), white);
    EXPECT_EQ(at(21, 61), white);
    EXPECT_EQ(at(25, 60), black);
    // One pixel is magnified four times each way into 16, shown 40 pixels above the pointer, and
    // the original stays visible beside them.
    EXPECT_EQ(count()[white], 1 + 16);
    vrel.setCursorLocation(70, 20);
    EXPECT_EQ(at(20, 60), black);
    EXPECT_EQ(count()[white], 1);
    vrel.setSpyglassOnOff(false);
    EXPECT_EQ(picture(), plain);
}
