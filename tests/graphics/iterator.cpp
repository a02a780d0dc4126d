/*
 * Draws into a small window and reads the kept drawing back as plain vectors. The methods open,
 * line and close build segments, which may lie in one another; all then walks through one from
 * start to atEnd, and path tells the nesting where the walk stands. Walks in a test share one
 * iterator, so its place and its setting for gaps last from one to the next. Other tests look
 * segments up by a box or ask for their highlights.
 */
#include "graphics/iterator.h"

#include <algorithm>
#include <cmath>
#include <ostream>
#include <string>

// Lets a failed comparison print a vector as 1,2-3,4 instead of its bytes.
static std::ostream& operator<<(std::ostream& out, const LogicalVector& v)
{
    return out << v.x1 << ',' << v.y1 << '-' << v.x2 << ',' << v.y2;
}

namespace
{

constexpr int viewport = 2;
using Vectors = std::vector<LogicalVector>;

class KeptDrawing : public testing::Test
{
protected:
    KeptDrawing()
    {
        m_window.setsize(100, 80);
        DisplayInfo info;
        vrel.InitializeGraphics(&m_window, info);
        vrel.OpenViewport(viewport, 0, 0, 99, 79);
        vrel.SetViewportLogicalView(viewport, 0, 0, 999, 799);
    }

    void open(std::int64_t key, SegmentHint hint = SegmentHints::Entity)
    {
        vrel.OpenSegment(key, kMainMode, 0, 1, hint);
    }
    Vrel::Segment close() { return vrel.CloseSegment(kMainMode); }
    // Takes logical units as they are, so the tests can expect the same numbers back.
    void line(int x1, int y1, int x2, int y2, VrelLineAttributes attributes = {})
    {
        vrel.AddVector(viewport, x1, y1, x2, y2, ComplexColor::rgb(255, 255, 255), kMainMode, attributes, {},
                       {});
    }
    // Doesn't look at what start answers: for a segment that shows nothing, atEnd holds at once
    // and the list stays empty.
    Vectors all(Vrel::Segment segment)
    {
        Vectors found;
        for (vectors.start(vrel, segment, viewport); !vectors.atEnd(); vectors.next())
            found.push_back(vectors.segment());
        return found;
    }
    // Keys from the outermost segment to the innermost; an instance other than 0 follows its key,
    // as in 40#1.
    std::string path() const
    {
        std::string text;
        for (const auto& level : vectors.nesting())
            text += std::to_string(level.key) + (level.instance ? "#" + std::to_string(level.instance) : "") +
                    ' ';
        return text;
    }

    ZrGfxWin m_window;
    Vrel vrel;
    ZorvVectorIterator vectors;
};

} // namespace

TEST_F(KeptDrawing, AnswersEveryPrimitiveAsVectors)
{
    constexpr int xy[] = {0, 0, 10, 0, 10, 10};
    const ComplexColor ink = ComplexColor::rgb(255, 0, 0);
    open(7);
    line(1, 2, 3, 4);
    line(5, 5, 5, 5);
    vrel.AddPolyline(viewport, 3, xy, ink, kMainMode, {}, {});
    vrel.AddFillRegion(viewport, 3, xy, ink, kMainMode, {}, {});
    const auto segment = close();
    // A point stays a vector without length. The polyline is left open and gives two vectors; the
    // region gives three, starting with the edge that closes it.
    EXPECT_EQ(all(segment), (Vectors{{1, 2, 3, 4},
                                     {5, 5, 5, 5},
                                     {0, 0, 10, 0},
                                     {10, 0, 10, 10},
                                     {10, 10, 0, 0},
                                     {0, 0, 10, 0},
                                     {10, 0, 10, 10}}));

    open(8);
    vrel.AddEllipse(viewport, 500, 400, 300, 300, 0, 2 * 3.14159265358979, 0, false, ink, kMainMode, {}, {},
                    {});
    const Vectors circle = all(close());
    EXPECT_GT(circle.size(), 20u);
    for (std::size_t i = 0; i < circle.size(); ++i) {
        const LogicalVector &v = circle[i], &following = circle[(i + 1) % circle.size()];
        // The middle of a chord is its point farthest from the true circle, so this bounds the
        // error of the whole chord.
        EXPECT_NEAR(std::hypot((v.x1 + v.x2) / 2.0 - 500, (v.y1 + v.y2) / 2.0 - 400), 300, 5); // half a pixel
        // Ends meet, and through the remainder the last chord is followed by the first.
        EXPECT_EQ(v.x2, following.x1);
    }
}

TEST_F(KeptDrawing, PassesOverWhatNobodySees)
{
    open(7);
    line(1, 1, 2, 2, VrelLineAttributes::undashedPath);
    vrel.AddLayerChange(kMainMode, 5, 1);
    line(3, 3, 4, 4);
    vrel.AddLayerChange(kMainMode, 6, 1);
    line(5, 5, 6, 6);
    const auto segment = close();
    // The undashed path counts as a gap and is passed over; the lines on layers 5 and 6 remain.
    EXPECT_EQ(all(segment).size(), 2u);
    vectors.setTakesGaps(true);
    EXPECT_EQ(all(segment).size(), 3u);
    // The iterator keeps the setting over a new start, so it has to be taken back here.
    vectors.setTakesGaps(false);
    vrel.SegmentHideLayer(segment, 5);
    EXPECT_EQ(all(segment), (Vectors{{5, 5, 6, 6}}));
    vrel.HideSegment(segment, viewport);
    EXPECT_EQ(all(segment), Vectors());
    // The last argument lets the walk start in a hidden segment. The next call fails, as there is
    // no viewport 3.
    EXPECT_TRUE(vectors.start(vrel, segment, viewport, true));
    EXPECT_FALSE(vectors.start(vrel, segment, 3));
}

TEST_F(KeptDrawing, TellsWhereAVectorLies)
{
    open(10, SegmentHints::Insert);
    line(0, 0, 1, 1);
    open(20, SegmentHints::Insert);
    open(30);
    vrel.AddSubentityMarker(kMainMode, 4);
    line(0, 0, 2, 2);
    line(0, 0, 3, 3);
    close();
    close();
    vrel.AddSubentityMarker(kMainMode, 5);
    open(40);
    line(0, 0, 4, 4);
    // What follows in segment 40 belongs to a second instance of it, told as 40#1.
    vrel.ReinsertEntity(kMainMode);
    line(0, 0, 5, 5);
    close();
    const auto segment = close();

    std::string told;
    for (vectors.start(vrel, segment, viewport); !vectors.atEnd(); vectors.next())
        told +=
            std::to_string(vectors.count()) + ": " + path() + "m" + std::to_string(vectors.marker()) + '\n';
    // The first line comes before any marker and has 0. Marker 4 was set inside 30, marker 5 in 10
    // before 40 was opened, and 40 takes it over.
    EXPECT_EQ(told, "0: 10 m0\n1: 10 20 30 m4\n2: 10 20 30 m4\n3: 10 40 m5\n4: 10 40#1 m5\n");

    vectors.start(vrel, segment, viewport);
    vectors.next();
    // Standing on the first vector of 30, this skips the second one and goes on to 40.
    vectors.nextEntity();
    EXPECT_EQ(path(), "10 40 ");
    // The line to (3, 3) doesn't reach the box. The one to (4, 4) touches its corner, and that is
    // enough.
    vectors.startSearch(vrel, segment, viewport, {4, 4, 9, 9});
    EXPECT_EQ(vectors.segment(), (LogicalVector{0, 0, 4, 4}));

    vrel.RemoveSegment(segment, kMainMode, Vrel::kDropHighlight);
    // The segment was removed under the iterator, so the next step has to end the walk rather than
    // go on into it.
    vectors.next();
    EXPECT_TRUE(vectors.atEnd());
}

// They come as they lie over each other. In brackets: all of it is inside, and somebody sees it.
TEST_F(KeptDrawing, FindsSegmentsByTheirBoxes)
{
    const auto found = [&] {
        std::string told;
        // The box reaches from 150 to 300. Key 3 spans 200 to 300 and is inside; key 4 starts at
        // 300, only touches it and gets no brackets. Key 2 would overlap it but has been removed.
        for (const KeptSegment& kept : segmentsIn(vrel, viewport, {150, 0, 300, 60}))
            told += kept.isInside ? "[" + std::to_string(kept.key) + "] " : std::to_string(kept.key) + ' ';
        return told;
    };
    std::vector<Vrel::Segment> segments;
    for (int i = 0; i < 4; ++i) {
        open(i + 1);
        line(100 * i, 0, 100 * i + 100, 50);
        segments.push_back(close());
    }
    vrel.RemoveSegment(segments[1], kMainMode, Vrel::kDropHighlight);
    EXPECT_EQ(found(), "[3] 4 ");

    // Goes in behind key 3, so it is told before 4 although it was drawn later.
    vrel.InsertSegmentAfter(segments[2], 5, kMainMode, 7, 1, SegmentHints::Entity);
    line(200, 10, 210, 10);
    const Vrel::Segment between = close();
    EXPECT_EQ(found(), "[3] [5] 4 ");
    LayerChanges changes;
    changes.set(7, LayerChanges::Hidden);
    vrel.SegmentChangeLayers(between, changes, kMainMode);
    // Hidden by its layer, 5 is still found but loses its brackets, though its box lies inside.
    EXPECT_EQ(found(), "[3] 5 4 ");
    changes.set(7, LayerChanges::Visible);
    vrel.SegmentChangeLayers(between, changes, kMainMode);
    EXPECT_EQ(found(), "[3] [5] 4 ");
}

// A look over another one leaves it there; many highlights cost what few do.
TEST_F(KeptDrawing, RemembersHighlightsOfEachSegment)
{
    std::vector<Vrel::Segment> segments;
    // With this many, a search through all highlights at each change would take hundreds of
    // millions of steps.
    for (int i = 0; i < 20000; ++i) {
        open(i + 1);
        line(0, 0, 10, 10);
        segments.push_back(close());
    }
    for (const auto segment : segments)
        vrel.HighlightSegment(segment, Vrel::kUsual, false);
    vrel.HighlightSegment(segments[5], Vrel::kGlow, true);
    // Takes off the glow alone; the usual highlight beneath it still holds.
    vrel.DehighlightSegment(segments[5], Vrel::kDropHighlight);
    EXPECT_TRUE(vrel.SegmentIsHighlighted(segments[5]));
    for (const auto segment : segments)
        if (segment != segments[7])
            vrel.DehighlightSegment(segment, Vrel::kDropHighlight);
    // The loop dropped its second and last look.
    EXPECT_FALSE(vrel.SegmentIsHighlighted(segments[5]));
    EXPECT_TRUE(vrel.SegmentIsHighlighted(segments[7]));
    std::vector<std::int64_t> told;
    // The callback captures nothing, so the list travels through the untyped pointer and is cast
    // back.
    vrel.RetrieveHighlights(
        [](void* list, HighlightRecord& record) {
            static_cast<std::vector<std::int64_t>*>(list)->push_back(record.entity);
        },
        &told);
    // Keys start at 1, so segments[7] has key 8.
    EXPECT_EQ(told, (std::vector<std::int64_t>{8}));
}
