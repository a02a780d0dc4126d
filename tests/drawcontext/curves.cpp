// Arcs are round wherever they lie and however near one looks.
#include <cmath>
#include <numbers>
#include <set>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbPolyline.h"
#include "geometry/classic_transforms.h"
#include "modules/geometry/vertex_lengths.h"
#include "support/pixels.h"
#include "support/seen_colours.h"
#include "viewports/ZrViewport.h"

// Puts circles, arcs, ellipses and bulged polylines into the current drawing and probes the
// picture at points computed from the same centre, radius and angle. The helper gives an entity
// its defaults, moves it into place and posts it, all within one command; the tests then type
// zooms or regenerations and ask colourAt or isDrawnNear. Other checks read the extents that the
// drawing gathers from the same curves. One test leaves the picture aside and compares computed
// lengths with known ones.
class Curves : public DrawnObjects
{
protected:
    void draw(ZrDbEntity* entity, const ZrGeMatrix3d& place = {})
    {
        inCommand([&] {
            entity->setDatabaseDefaults(curDwg);
            entity->transformBy(place);
            zrdbPostToDb(entity, curDwg);
        });
    }
};

TEST_F(Curves, StayRoundWhenOneComesNearer)
{
    draw(new ZrDbCircle({5, 4, 0}, ZrGeVector3d::kZAxis, 3));
    auto* const slot = new ZrDbPolyline;
    // A bulge of -1 is half a turn clockwise: the arc goes from (1,1) by (-2,4) to (1,7), with
    // centre (1,4) and radius 3, as the last two cases below expect.
    slot->addVertexAt(0, {1, 1}, -1);
    slot->addVertexAt(1, {1, 7});
    draw(slot);
    EXPECT_TRUE(colourAt(5 + 3 * std::cos(0.3), 4 + 3 * std::sin(0.3)));
    for (const auto& [centre, radius, angle] :
         {std::tuple{5.0, 3.0, 0.31}, {5.0, 3.0, 4.0}, {1.0, 3.0, 2.5}, {1.0, 3.0, 3.3}}) {
        const double x = centre + radius * std::cos(angle), y = 4 + radius * std::sin(angle);
        const auto text = [](double value) { return std::to_string(value); };
        // The window is 0.06 by 0.04 units around the point, so a chord cut for the far view would
        // pass beside it. ZOOM P then lets the next case start from the far view again.
        type("ZOOM W " + text(x - 0.03) + ',' + text(y - 0.02) + ' ' + text(x + 0.03) + ',' + text(y + 0.02) +
             '\n');
        EXPECT_TRUE(isDrawnNear(x, y)) << angle;
        type("ZOOM P\n");
    }
}

TEST_F(Curves, ShowNoJointsWhereTheyAreDashedAndSeeThrough)
{
    // Half see-through pieces that overlap at a joint would mix into a third colour beside
    // background and curve. The icon is off because its pixels would count as well.
    type("UCSICON OFF -LINETYPE L DASHED\n\n\nLWDISPLAY 1\nCELTYPE DASHED\nCELWEIGHT 100\nCETRANSPARENCY 50\n"
         "ELLIPSE 1,4 9,4 2\n");
    std::set<std::uint32_t> colours;
    const Imvel::Image seen = picture();
    for (int y = seen.height() / 4; y < seen.height() * 3 / 4; ++y)
        colours.insert(seen.row(y), seen.row(y) + seen.width() * 3 / 4);
    EXPECT_EQ(colours.size(), 2U);
}

TEST_F(Curves, WithoutTheirFillsShowTheSameLinesFromNearAndFar)
{
    type("FILLMODE 0\nZOOM C 5,4 8\nDONUT 1 6 5,4 \nZOOM C 8,4 0.01\nREGENALL\nZOOM C 5,4 8\n");
    const Imvel::Image before = picture();
    type("REGENALL\n");
    EXPECT_LT(differentPixels(picture(), before), 1000); // lines may run through other pixels
}

// Seen from its side, mirrored, in one piece and in parts.
TEST_F(Curves, GoThroughAnyTransform)
{
    const double start = 0.5, end = 2.5;
    ZrGeMatrix3d mirror, tilted;
    // Takes x to 9 - x, which reverses the sense of the arc. Drawn the wrong way round, it would
    // show at the angles just outside its ends.
    mirror.setCoordSystem({9, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, 0, 1});
    tilted.setToRotation(1.1, ZrGeVector3d(1, 2, 0).normal(), {4, 4, 0});
    for (const ZrGeMatrix3d& place : {ZrGeMatrix3d(), mirror, tilted, tilted * mirror}) {
        newDrawing();
        draw(new ZrDbArc({4, 4, 0}, 3, start, end), place);
        const auto seen = [&](double angle) {
            const ZrGePoint3d p = place * ZrGePoint3d(4 + 3 * std::cos(angle), 4 + 3 * std::sin(angle), 0);
            return isDrawnNear(p.x, p.y);
        };
        EXPECT_TRUE(seen(start + 0.05) && seen(1.5) && seen(end - 0.05));
        EXPECT_FALSE(seen(start - 0.05) || seen(4) || seen(end + 0.05));
    }
}

TEST_F(Curves, MayBeFarLargerThanTheWindow)
{
    constexpr double radius = 1e6;
    // The top of this circle is at (5,4). At x = 0.5 it has dropped by about 4.5 * 4.5 / 2e6 =
    // 0.00001, so y = 4 still hits it.
    draw(new ZrDbCircle({5, 4 - radius, 0}, ZrGeVector3d::kZAxis, radius));
    for (const double x : {0.5, 5.0, 9.5})
        EXPECT_TRUE(colourAt(x, 4)) << x;
    draw(new ZrDbCircle({5, 4, 0}, ZrGeVector3d::kZAxis, radius)); // all round the window
    EXPECT_FALSE(colourAt(5, 2));
    EXPECT_EQ(database()->extmax().x, 5 + radius);
}

// Seams of sails, and roads: all of the arc is in view, and its centre far away.
TEST_F(Curves, MayBeNearlyStraight)
{
    for (const double radius : {50., 100., 1e3, 1e6}) {
        newDrawing();
        // The arc reaches 3 units to either side of its lowest point (5,4). At x = 7.9 a radius of
        // 50 has risen by 50 - sqrt(2500 - 8.41), about 0.084.
        const double half = std::asin(3 / radius), down = 1.5 * std::numbers::pi;
        draw(new ZrDbArc({5, 4 + radius, 0}, radius, down - half, down + half));
        type("REGENALL\n");
        EXPECT_TRUE(isDrawnNear(5, 4)) << radius;
        EXPECT_TRUE(isDrawnNear(7.9, 4 + radius - std::sqrt(radius * radius - 2.9 * 2.9))) << radius;
    }
}

TEST_F(Curves, AreLeftOutWhenTheyAreDamaged)
{
    draw(new ZrDbCircle({NAN, 4, 0}, ZrGeVector3d::kZAxis, 3));
    draw(new ZrDbArc({5, 4, 0}, 3, 0, NAN));
    draw(new ZrDbCircle({5, 4, 0}, ZrGeVector3d::kZAxis, 3));
    type("REGENALL\n");
    EXPECT_TRUE(isDrawnNear(8, 4));
    // Just the sound circle counts, 5 + 3 = 8; a NaN let into the extents would spoil this.
    EXPECT_EQ(database()->extmax().x, 8);
}

TEST_F(Curves, AreMeasuredExactly)
{
    constexpr double pi = std::numbers::pi;
    EXPECT_NEAR(vertexEdgeLength({0, 0, 0}, {2, 0, 0}, 1, true), pi, 1e-12);
    // So small a bulge counts as straight, and the flag leaves z out: 3 and 4 give 5. Without the
    // flag, 3, 4 and 12 give 13.
    EXPECT_EQ(vertexEdgeLength({0, 0, 0}, {3, 4, 12}, 5e-7, true), 5);
    EXPECT_EQ(vertexEdgeLength({0, 0, 0}, {3, 4, 12}, 0, false), 13);

    inCommand([&] {
        EXPECT_NEAR(earclen(2, 0, pi / 2), pi, 1e-9);
        // Angles run counterclockwise, so from a quarter back to 0 is three quarters of a turn;
        // the flag below takes the short way.
        EXPECT_NEAR(earclen(2, pi / 2, 0), 3 * pi, 1e-9);
        EXPECT_NEAR(earclen(2, pi / 2, 0, true), pi, 1e-9);
        const ModelTransform stretched(toFlagmat(ZrGeMatrix3d::scaling({2, 1, 1})));
        EXPECT_NEAR(earclen(1, 0, 2 * pi), 9.6884482, 1e-6);
        EXPECT_NEAR(earclen(1, pi, 0) * 2, 9.6884482, 1e-6);
    });

    ZrDbPolyline path;
    path.addVertexAt(0, {0, 0}, 1);
    path.addVertexAt(1, {2, 0}, 0, 1, 2);
    path.addVertexAt(2, {2, 3});
    EXPECT_NEAR(lw_polylength(false, path), pi + 3, 1e-12);
    EXPECT_EQ(lw_polylength(true, path), -1); // its width changes
    path.setClosed(true);
    EXPECT_NEAR(lw_polylength(false, path), pi + 3 + std::hypot(2, 3), 1e-12);
}

// Parts of the drawing that lie too near or too far away.
TEST_F(Curves, EndWhereTheViewDoes)
{
    draw(new ZrDbArc({4, 4, 0}, 3, 0, 6.28), ZrGeMatrix3d::rotation(1, ZrGeVector3d::kYAxis, {4, 4, 0}));
    const auto look = [&](short mode, double front, double back) {
        inCommand([&] {
            pview& view = GetCurVP()->settings().view;
            view.mode = mode;
            view.frontClip = front;
            view.backClip = back;
            GetCurVP()->EstablishViewTransform();
        });
        type("REGEN\n");
    };
    const double top = 4 + 3 * std::sin(1.2), topX = 3 * std::cos(1.2) * std::cos(1);
    look(ViewMode::FrontClipping, 0, 0);
    // At angle 1.2 the tilted circle has one side above the plane of the clip and the other below.
    // Exactly one may be seen, and back clipping must swap them.
    EXPECT_NE(colourAt(4 + topX, top) != Seen::nothing, colourAt(4 - topX, top) != Seen::nothing);
    const bool isRightSeen = colourAt(4 + topX, top) != Seen::nothing;
    look(ViewMode::BackClipping, 0, 0);
    EXPECT_EQ(colourAt(4 + topX, top) != Seen::nothing, !isRightSeen);
    EXPECT_EQ(colourAt(4 - topX, top) != Seen::nothing, isRightSeen);
}
