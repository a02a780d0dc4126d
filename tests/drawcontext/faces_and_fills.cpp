// What drawables may draw beside lines: faces with a look of their own, shaded ones, hatched areas.
#include <functional>
#include <thread>

#include "application/current_drawing.h"
#include "base/ZrScopeGuard.h"
#include "database/ZrDb2dPolyline.h"
#include "drawcontext/ZrGiContextImp.h"
#include "geometry/curves2d.h"
#include "geometry/edge_records.h"
#include "gi/ZrGiClipBoundary.h"
#include "gi/ZrGiDrawable.h"
#include "gi/ZrGiFaceData.h"
#include "gi/ZrGiFill.h"
#include "gi/ZrGiTextStyle.h"
#include "gi/ZrGiWorldDraw.h"
#include "imaging/ZrGiImageBGRA32.h"
#include "regeneration/Output.h"
#include "runtime/ZrPoint.h"
#include "support/seen_colours.h"
#include "viewports/ZrViewport.h"

namespace
{
// Draws through the context by hand, without any command or stored object: faces, edges, fills,
// pictures, letters and clip boundaries. This drawable passes the drawing interface on to a
// function, so each test writes what it draws as a lambda. The fixture below wraps such a lambda,
// draws it once into the viewport within a command, and the test then probes the pixels. Where an
// Output is given to the context, lines and faces go there instead, and the tests compare or count
// them.
class Sketch : public ZrGiDrawable
{
public:
    explicit Sketch(std::function<void(ZrGiWorldDraw&)> draw) : m_draw(std::move(draw)) {}

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override
    {
        m_draw(*draw);
        return true;
    }

private:
    std::function<void(ZrGiWorldDraw&)> m_draw;
};
constexpr short red = 1, yellow = 2, green = 3;
} // namespace

class Sketches : public DrawnObjects
{
protected:
    // The sketch runs before this returns, so lambdas may refer to the caller's locals. Nothing
    // enters the drawing's database.
    void draw(const std::function<void(ZrGiWorldDraw&)>& sketch)
    {
        inCommand([&] {
            Sketch drawable(sketch);
            ZrGiContextImp({.mode = kFeedbackMode}).draw(&drawable);
        });
    }
};

TEST_F(Sketches, GiveFacesAndEdgesTheirOwnLook)
{
    // Two squares side by side, the first with a hole.
    const ZrGePoint3d points[] = {{1, 1, 0}, {5, 1, 0}, {5, 5, 0}, {1, 5, 0}, {9, 1, 0},
                                  {9, 5, 0}, {2, 2, 0}, {4, 2, 0}, {4, 4, 0}, {2, 4, 0}};
    // Each face is a count and that many point numbers; a negative count is a hole in the face
    // before it. Here that is a square, its hole, and the second square, which shares the side
    // from 1 to 2.
    const int list[] = {4, 0, 1, 2, 3, -4, 6, 7, 8, 9, 4, 1, 4, 5, 2};
    // Holes take no colour, so the second one belongs to the second square.
    const short faceColours[] = {red, green};
    ZrGiFaceData faces;
    faces.colors = faceColours;
    draw([&](ZrGiWorldDraw& draw) {
        draw.subEntityTraits().setFillType(kFilled);
        draw.geometry().shell(std::size(points), points, std::size(list), list, nullptr, &faces);
    });
    EXPECT_EQ(colourAt(1.5, 3), Seen::red);
    EXPECT_EQ(colourAt(3, 3), Seen::nothing);
    EXPECT_EQ(colourAt(7, 3), Seen::green);

    newDrawing();
    // Edges are numbered as they come in the list, those of the hole included: four red, four
    // yellow, four green.
    const short edgeColours[] = {red,    red,    red,   red,   yellow, yellow,
                                 yellow, yellow, green, green, green,  green};
    // The shared side is in the list twice, as edge 1 and edge 11. Both must be hidden, or (5,3)
    // would show one of them.
    const unsigned char visibility[] = {1, 0, 1, 1, 1, 1, 1, 1, 1, 1, 1, 0};
    ZrGiEdgeData edges;
    edges.colors = edgeColours;
    edges.visibility = visibility;
    draw([&](ZrGiWorldDraw& draw) {
        draw.subEntityTraits().setFillType(kNotFilled);
        draw.geometry().shell(std::size(points), points, std::size(list), list, &edges);
    });
    EXPECT_EQ(colourAt(3, 1), Seen::red);
    EXPECT_EQ(colourAt(3, 2), Seen::yellow);
    EXPECT_EQ(colourAt(7, 1), Seen::green);
    EXPECT_EQ(colourAt(5, 3), Seen::nothing);

    newDrawing();
    draw([&](ZrGiWorldDraw& draw) {
        // Two rows of three points make two faces, which the same two colours fit.
        const ZrGePoint3d grid[] = {{1, 1, 0}, {5, 1, 0}, {9, 1, 0}, {1, 5, 0}, {5, 5, 0}, {9, 5, 0}};
        draw.subEntityTraits().setFillType(kFilled);
        draw.geometry().mesh(2, 3, grid, nullptr, &faces);
    });
    EXPECT_EQ(colourAt(3, 3), Seen::red);
    EXPECT_EQ(colourAt(7, 3), Seen::green);
}

TEST_F(Sketches, SurviveEdgesThatLeadNowhere)
{
    const ZrGePoint3d points[] = {{1, 1, 0}, {5, 1, 0}, {5, 5, 0}};
    // The face promises a fourth corner, but point 99 doesn't exist. The two edges between known
    // points are still drawn.
    const int list[] = {4, 0, 1, 2, 99};
    draw([&](ZrGiWorldDraw& draw) {
        draw.subEntityTraits().setFillType(kNotFilled);
        draw.geometry().shell(std::size(points), points, std::size(list), list);
    });
    EXPECT_TRUE(isDrawnNear(3, 1) && isDrawnNear(5, 3));
    // This is on the way from (5,5) back to (1,1): the face must not be closed by leaping over the
    // bad corner.
    EXPECT_FALSE(isDrawnNear(3, 3));
}

TEST_F(Sketches, MayBeAsWideAsTheyLikeInPixels)
{
    const ZrGePoint3d line[] = {{1, 4, 0}, {9, 4, 0}};
    ZrGePoint2d beside;
    const auto drawWith = [&](char pixels) {
        newDrawing();
        draw([&](ZrGiWorldDraw& draw) {
            draw.subEntityTraits().setLineWeight(ZrDb::kWidthInPixels, pixels);
            draw.geometry().polyline(2, line);
            // Going to pixels and back puts the spot exactly 4 pixels from the line at any zoom. A
            // width of 11 reaches 5 pixels to either side, a width of 1 doesn't get there.
            const ZrPoint<int> middle = GetCurVP()->displayToPixel({5, 4});
            beside = GetCurVP()->pixelToDisplay({middle.x, middle.y + 4});
        });
        return colourAt(beside.x, beside.y) != Seen::nothing;
    };
    EXPECT_FALSE(drawWith(1));
    EXPECT_TRUE(drawWith(11));
}

TEST_F(Sketches, ShadeFromCornerToCorner)
{
    const ZrGePoint3d points[] = {{-90, 1, 0}, {90, 1, 0}, {90, 5, 0}, {-90, 5, 0}}; // far beyond the window
    // The last face asks for nine corners where the list has one more number, so reading must stop
    // at the end of the list.
    const int list[] = {4, 0, 1, 2, 3, 9, 0}; // the last one has no end
    const ZrCmEntityColor ends[] = {{0, 0, 0}, {200, 0, 0}, {200, 0, 0}, {0, 0, 0}};
    ZrGiVertexData vertices;
    vertices.trueColors = ends;
    draw([&](ZrGiWorldDraw& draw) {
        draw.geometry().shell(std::size(points), points, std::size(list), list, nullptr, nullptr, &vertices);
    });
    // Red runs from 0 to 200 over 180 units: at x = 0.1 it is 90.1 / 180 * 200 = 100, at 9 it is
    // 110. The lowest byte of the pixel is red.
    EXPECT_NEAR(colourAt(0.1, 3) & 255, 100, 3);
    EXPECT_NEAR(colourAt(9, 3) & 255, 110, 3);

    newDrawing();
    ZrGiClipBoundary window;
    // Two points are opposite corners of a rectangle, not a line.
    window.points = {{3, 2}, {8, 4}};
    draw([&](ZrGiWorldDraw& draw) {
        draw.geometry().pushClipBoundary(&window);
        draw.geometry().shell(std::size(points), points, std::size(list), list, nullptr, nullptr, &vertices);
        draw.geometry().popClipBoundary();
    });
    // 97.9 / 180 * 200 = 108.8, the same as without the boundary: colours at the cut are worked
    // out between the old corners, not moved to the new ones.
    EXPECT_NEAR(colourAt(7.9, 3) & 255, 109, 2);
    EXPECT_EQ(colourAt(2, 3), Seen::nothing);
    EXPECT_EQ(colourAt(5, 4.5), Seen::nothing);

    newDrawing();
    const ZrGePoint3d dented[] = {{1, 1, 0}, {5, 2, 0}, {9, 1, 0}, {5, 8, 0},
                                  {4, 3, 0}, {6, 3, 0}, {5, 5, 0}};
    const int dentedWithHole[] = {4, 0, 1, 2, 3, -3, 4, 5, 6};
    const std::vector<ZrCmEntityColor> plain(std::size(dented), ZrCmEntityColor(200, 0, 0));
    // There are seven points now, so the four colours from before would not be enough. The vector
    // must outlive the drawing, as just its address is passed.
    vertices.trueColors = plain.data();
    draw([&](ZrGiWorldDraw& draw) {
        draw.geometry().shell(std::size(dented), dented, std::size(dentedWithHole), dentedWithHole, nullptr,
                              nullptr, &vertices);
    });
    // At x = 5 the face starts at y = 2, the hole goes from 3 to 5 and the top is at 8, so this
    // spot is between dent and hole.
    EXPECT_NE(colourAt(5, 2.5), Seen::nothing);
    EXPECT_NE(colourAt(5, 6), Seen::nothing);
    EXPECT_EQ(colourAt(5, 1.5), Seen::nothing); // in the dent
    EXPECT_EQ(colourAt(5, 3.5), Seen::nothing); // in the hole
}

TEST_F(Sketches, HatchWhatTheirEdgesEnclose)
{
    // The loop holds pointers to the sides, which live until edge() has returned.
    const auto bound = [](ZrGiGeometry& geometry, double x1, double y1, double x2, double y2) {
        const ZrGeLineSeg2d sides[] = {
            {{x1, y1}, {x2, y1}}, {{x2, y1}, {x2, y2}}, {{x2, y2}, {x1, y2}}, {{x1, y2}, {x1, y1}}};
        ZrArray<const ZrGeCurve2d*> loop;
        for (const ZrGeLineSeg2d& side : sides)
            loop.append(&side);
        return geometry.edge(loop);
    };
    draw([&](ZrGiWorldDraw& draw) {
        EXPECT_FALSE(bound(draw.geometry(), 0, 0, 9, 9)); // no fill is set
        ZrGiHatchPattern pattern;
        // Lines at angle 0 from (0,0.5), each 1 above the last and without dashes: y = 1.5 and 2.5
        // are lines, and 3 lies between two.
        pattern.lines.push_back({0, 0, 0.5, 0, 1, {}});
        draw.subEntityTraits().setColor(red);
        draw.subEntityTraits().setFill(&pattern);
        EXPECT_TRUE(bound(draw.geometry(), 1, 1, 5, 5));
        // The same fill is still set, so this loop cuts a hole into the area begun by the first,
        // and (3,2.5) stays empty.
        EXPECT_TRUE(bound(draw.geometry(), 2, 2, 4, 4));

        const ZrGiFill plain;
        draw.subEntityTraits().setColor(green);
        // A new fill starts an area of its own, and the squares before keep their hatch and
        // colour.
        draw.subEntityTraits().setFill(&plain);
        EXPECT_TRUE(bound(draw.geometry(), 6, 1, 9, 5));
    });
    EXPECT_EQ(colourAt(1.5, 2.5), Seen::red);
    EXPECT_EQ(colourAt(1.5, 3), Seen::nothing);
    EXPECT_EQ(colourAt(3, 2.5), Seen::nothing);
    EXPECT_EQ(colourAt(7, 3), Seen::green);
}

TEST_F(Sketches, ShowPictures)
{
    // A red pixel beside a green one, above a blue one and one that can be seen through.
    const ZrGiPixelBGRA32 pixels[] = {
        {0, 0, 255, 255}, {0, 255, 0, 255}, {255, 0, 0, 255}, {255, 255, 255, 0}};
    const ZrGiImageBGRA32 image(2, 2, pixels);
    const auto drawImage = [&](ZrGiWorldDraw& draw) {
        ZrGiClipBoundary unbounded; // it leaves all as it is, and counts like any other
        EXPECT_TRUE(draw.geometry().pushClipBoundary(&unbounded));
        const ZrScopeGuard pop([&] { draw.geometry().popClipBoundary(); });
        // One corner and two sides place the picture: it covers x and y from 1 to 5, with each
        // pixel 2 units wide.
        draw.geometry().image(image, {1, 1, 0}, {4, 0, 0}, {0, 4, 0});
    };
    draw(drawImage);
    EXPECT_EQ(colourAt(1.2, 4.8), Seen::red);
    EXPECT_EQ(colourAt(4.8, 4.8), Seen::green);
    EXPECT_EQ(colourAt(1.2, 1.2), Seen::blue);
    EXPECT_EQ(colourAt(4.8, 1.2), Seen::nothing);

    newDrawing();
    draw([&](ZrGiWorldDraw& draw) {
        ZrGiClipBoundary boundary;
        boundary.points = {{0, 0}, {2, 6}};
        draw.geometry().pushClipBoundary(&boundary);
        // The picture pushes its boundless boundary within this one. That must not lift the cut at
        // x = 2, and its pop must take off no more than its own.
        drawImage(draw);
        draw.geometry().popClipBoundary();
        // The dots lie right of x = 2, so they also show that the boundary is gone.
        draw.geometry().rowOfDots(3, {6, 2, 0}, {1, 0, 0});
    });
    EXPECT_EQ(colourAt(1.2, 4.8), Seen::red);
    EXPECT_EQ(colourAt(2.2, 4.8), Seen::nothing);
    for (const double x : {6.0, 7.0, 8.0})
        EXPECT_TRUE(isDrawnNear(x, 2));
    EXPECT_EQ(colourAt(6.5, 2), Seen::nothing);
}

TEST_F(Sketches, RepeatPolygons)
{
    // The square is drawn at the first two positions, the triangle at the third. Positions and
    // points are each one flat list, used up in order by these counts.
    const unsigned positionCounts[] = {2, 1}, pointCounts[] = {4, 3};
    const ZrGePoint3d positions[] = {{1, 1, 0}, {4, 1, 0}, {7, 1, 0}};
    const ZrGePoint3d points[] = {{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0},
                                  {0, 0, 0}, {2, 0, 0}, {0, 2, 0}};
    const ZrCmEntityColor outlines[] = {ZrCmEntityColor::fromIndex(green), ZrCmEntityColor::fromIndex(green)};
    const ZrCmEntityColor fills[] = {ZrCmEntityColor::fromIndex(red), ZrCmEntityColor::fromIndex(red)};
    // One for each polygon, not for each copy: the squares are solid and the triangle's fill can't
    // be seen.
    const ZrCmTransparency opacities[] = {ZrCmTransparency(std::uint8_t{255}),
                                          ZrCmTransparency(std::uint8_t{0})};
    // The first value leaves the squares without an outline, the second gives the triangle a drawn
    // one.
    const int outlineTypes[] = {31, 0};
    draw([&](ZrGiWorldDraw& draw) {
        draw.geometry().polyPolygon(2, positionCounts, positions, pointCounts, points, outlines, outlineTypes,
                                    fills, opacities);
    });
    EXPECT_EQ(colourAt(2, 2), Seen::red);
    EXPECT_EQ(colourAt(5, 1.02), Seen::red); // without an outline
    EXPECT_EQ(colourAt(7.5, 1.5), Seen::nothing);
    EXPECT_EQ(colourAt(8, 1), Seen::green);
}

TEST_F(Sketches, LeaveTextsOutOfTheirAreas)
{
    draw([&](ZrGiWorldDraw& draw) {
        const ZrGiFill plain;
        draw.subEntityTraits().setFill(&plain);
        const auto bound = [&](double x1, double x2) {
            const ZrGeLineSeg2d sides[] = {
                {{x1, 1}, {x2, 1}}, {{x2, 1}, {x2, 5}}, {{x2, 5}, {x1, 5}}, {{x1, 5}, {x1, 1}}};
            ZrArray<const ZrGeCurve2d*> loop;
            for (const ZrGeLineSeg2d& side : sides)
                loop.append(&side);
            draw.geometry().edge(loop);
        };
        bound(1, 8);
        // The flag must be set before the edge it is for. This box overlaps the area from 7 to 8
        // and sticks out to 9.
        draw.subEntityTraits().setDrawFlags(ZrGiDrawFlag::TextBoundary);
        bound(7, 9); // were it an edge like the others, what lies beyond the area would be filled
        draw.subEntityTraits().setDrawFlags(ZrGiDrawFlag::TextBoundaryEnd);
    });
    EXPECT_TRUE(colourAt(1.5, 3) && colourAt(6.5, 3));
    // 7.5 lies in both and is left out of the fill; 8.5 lies in the box alone and must not be
    // filled either.
    EXPECT_FALSE(colourAt(7.5, 3) || colourAt(8.5, 3));
}

// The colours stay where they are without it.
TEST_F(Sketches, CutGradients)
{
    const auto drawWithin = [&](double left) {
        newDrawing();
        draw([&](ZrGiWorldDraw& draw) {
            ZrGiGradientFill colours;
            colours.type = 1;
            colours.colors = {ZrCmEntityColor::fromIndex(red), ZrCmEntityColor::fromIndex(green)};
            ZrGiClipBoundary boundary;
            // Cuts everything left of this x. The boundary is pushed before the edges and popped
            // once they are given.
            boundary.points = {{left, 0}, {9, 9}};
            draw.geometry().pushClipBoundary(&boundary);
            draw.subEntityTraits().setFill(&colours);
            const ZrGeLineSeg2d sides[] = {
                {{1, 1}, {8, 1}}, {{8, 1}, {8, 5}}, {{8, 5}, {1, 5}}, {{1, 5}, {1, 1}}};
            ZrArray<const ZrGeCurve2d*> loop;
            for (const ZrGeLineSeg2d& side : sides)
                loop.append(&side);
            draw.geometry().edge(loop);
            draw.geometry().popClipBoundary();
        });
    };
    drawWithin(0);
    const std::uint32_t whole = colourAt(5, 3);
    EXPECT_TRUE(whole && colourAt(2, 3));
    drawWithin(4);
    // If the gradient were fitted to what remains from 4 to 8, the colour at x = 5 would change.
    EXPECT_EQ(colourAt(5, 3), whole);
    EXPECT_FALSE(colourAt(2, 3));
}

TEST_F(Sketches, GoToWhoeverTakesThem)
{
    struct Taken : Output {
        std::vector<ZrGePoint3d> ends;
        std::vector<std::vector<ZrGePoint3d>> faces;
        void line(const glineseg& piece) override { ends.insert(ends.end(), {piece.from, piece.to}); }
        void face(const std::vector<ZrGePoint3d>& corners) override { faces.push_back(corners); }
    } taken;
    const std::vector<ZrGePoint3d> triangle{{1, 1, 0}, {5, 1, 0}, {5, 5, 0}};
    inCommand([&] {
        Sketch drawable([&](ZrGiWorldDraw& draw) {
            // The polyline isn't closed, so three points give two lines. The polygon after it
            // arrives as one whole face, with no lines for its edges.
            draw.geometry().polyline(3, triangle.data());
            draw.subEntityTraits().setFillType(kFilled);
            draw.geometry().polygon(3, triangle.data());
        });
        ZrGiContextImp({.output = &taken}).draw(&drawable);
    });
    EXPECT_EQ(taken.ends, (std::vector{triangle[0], triangle[1], triangle[1], triangle[2]}));
    EXPECT_EQ(taken.faces, (std::vector<std::vector<ZrGePoint3d>>{triangle}));
    // With an output given, nothing reaches the screen.
    EXPECT_FALSE(isDrawnNear(3, 1));
}

// Each has a context of its own, so what they draw doesn't meet.
TEST_F(Sketches, AreDrawnByTwoThreadsAtOnce)
{
    struct Count : Output {
        double right = 0;
        int lines = 0, strange = 0;
        explicit Count(double x) : right(x) {}
        void line(const glineseg& piece) override
        {
            ++lines;
            // A line is strange if either end isn't at this thread's x, as happens when the
            // other's points get in.
            strange += piece.from.x != right || piece.to.x != right;
        }
        void face(const std::vector<ZrGePoint3d>&) override { ++strange; }
    } left(1), other(2);
    constexpr int drawings = 2000;
    inCommand([&] {
        // Each counter is fed by one context and each context used by one thread, so the counts
        // need no lock.
        ZrGiContextImp contexts[] = {ZrGiContextImp({.output = &left}), ZrGiContextImp({.output = &other})};
        const auto draw = [](ZrGiContextImp& context, double x) {
            const ZrGePoint3d ends[] = {{x, 0, 0}, {x, 5, 0}, {x, 9, 0}};
            Sketch drawable([&](ZrGiWorldDraw& to) { to.geometry().polyline(3, ends); });
            for (int i = 0; i < drawings; ++i)
                context.draw(&drawable);
        };
        Sketch nothing([](ZrGiWorldDraw&) {}); // what all share, as the looks of layers, is ready then
        // This has to run before the thread starts, or both might prepare the shared things at the
        // same time.
        contexts[0].draw(&nothing);
        std::thread beside([&] { draw(contexts[1], other.right); });
        draw(contexts[0], left.right);
        // Joined before the command ends and before the counts are read.
        beside.join();
    });
    for (const Count& each : {left, other}) {
        // Three points make two lines, so 2000 drawings give 4000, none lost and none from the
        // other side.
        EXPECT_EQ(each.lines, 2 * drawings);
        EXPECT_EQ(each.strange, 0);
    }
}

// A bar that is one letter: the boundary goes through it, and what is left is still filled.
TEST_F(Sketches, CutLetters)
{
    const auto drawLetter = [&](double right) {
        newDrawing();
        draw([&](ZrGiWorldDraw& draw) {
            ZrGiTextStyle style;
            style.setFont(L"Arial", true, false, 1, 0, 0);
            style.setTextSize(5);
            ZrGiClipBoundary boundary;
            // Everything right of this x is cut. With 9 the bar is whole, 2.5 goes through it, and
            // 0.5 ends before its start at x = 1.
            boundary.points = {{0, 0}, {right, 9}};
            draw.geometry().pushClipBoundary(&boundary);
            draw.geometry().text({1, 1, 0}, ZrGeVector3d::kZAxis, ZrGeVector3d::kXAxis, L"\x2588", 1, true,
                                 style);
            draw.geometry().popClipBoundary();
        });
    };
    drawLetter(9);
    EXPECT_TRUE(colourAt(1.5, 3) && colourAt(3.5, 3));
    drawLetter(2.5);
    EXPECT_TRUE(colourAt(1.5, 3));
    // If letters were kept or dropped as a whole, either this or the check before it would fail.
    EXPECT_FALSE(colourAt(3.5, 3));
    drawLetter(0.5);
    EXPECT_FALSE(colourAt(1.5, 3));
}

TEST_F(Sketches, LeaveOldPolylinesOutWhereOnlyTheirVerticesCount)
{
    ZrArray<ZrGePoint3d> points;
    points.append({1, 1, 0});
    points.append({8, 1, 0});
    ZrDb2dPolyline path(ZrDb2dPolyline::kNoFit, points);
    for (const bool onlyVertices : {false, true}) {
        newDrawing();
        draw([&](ZrGiWorldDraw& draw) {
            // Set before the polyline is drawn, as the traits are read at that moment. The first
            // round, without it, shows that the line can be seen at all.
            draw.subEntityTraits().setSelectionGeom(onlyVertices);
            draw.geometry().draw(&path);
        });
        EXPECT_EQ(isDrawnNear(4, 1), !onlyVertices);
    }
}
