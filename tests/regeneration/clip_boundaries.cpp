/*
 * Checks how clip boundaries cut lines and filled polygons, first by calling ClipBoundary directly
 * and then through a regeneration. The helpers turn the pieces that are kept into plain numbers,
 * spans along x or a total area, which the tests compare with values worked out by hand. Several
 * tests repeat a cut far from the origin, where coordinates are coarse and edges that should
 * coincide do so only nearly. The last test pushes a boundary onto the regeneration context, draws
 * the entities anew beneath it and reads colours from the window.
 */
#include "regeneration/clip_boundaries.h"

#include <cmath>

#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbSpace.h"
#include "drawcontext/ZrGiContextImp.h"
#include "regeneration/regenerate.h"
#include "support/seen_colours.h"

namespace
{
using Parts = std::vector<std::pair<double, double>>;

// Of a line along x.
Parts partsOf(const ZrGiClipBoundary& boundary, double y, double z = 0, const ZrGeMatrix3d& moved = {})
{
    std::vector<glineseg> kept;
    ClipBoundary(boundary, moved).cut(glineseg{{0, y, z}, {10, y, z}}, kept);
    Parts parts;
    // Rounding to six decimals lets the tests compare spans with ==, despite small errors from
    // cutting and moving.
    for (const glineseg& piece : kept)
        parts.emplace_back(std::round(piece.from.x * 1e6) / 1e6, std::round(piece.to.x * 1e6) / 1e6);
    return parts;
}

// Adds up signed triangles that fan out from the first corner of each part. Triangles outside a
// concave part come out negative and cancel, so the sum is right for the U as well, provided the
// parts run counterclockwise.
double areaOf(const ZrGiClipBoundary& boundary, const std::vector<ZrGePoint3d>& polygon)
{
    std::vector<std::vector<ZrGePoint3d>> kept;
    ClipBoundary(boundary, {}).cut(polygon, kept);
    double area = 0;
    for (const auto& part : kept)
        for (std::size_t i = 1; i + 1 < part.size(); ++i)
            area += (part[i] - part[0]).crossProduct(part[i + 1] - part[0]).z / 2;
    return area;
}

// A U that is open above.
ZrGiClipBoundary shapeU()
{
    ZrGiClipBoundary boundary;
    // The U is a rectangle of 8 by 4 less a notch of 4 by 2, which makes an area of 32 - 8 = 24.
    boundary.points = {{1, 1}, {9, 1}, {9, 5}, {7, 5}, {7, 3}, {3, 3}, {3, 5}, {1, 5}};
    return boundary;
}
} // namespace

TEST(ClipBoundaries, KeepWhatLiesInThem)
{
    ZrGiClipBoundary boundary = shapeU();
    EXPECT_EQ(partsOf(boundary, 2), (Parts{{1, 9}}));
    EXPECT_EQ(partsOf(boundary, 4), (Parts{{1, 3}, {7, 9}}));
    EXPECT_EQ(partsOf(boundary, 6), Parts());
    const std::vector<ZrGePoint3d> square{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}};
    EXPECT_NEAR(areaOf(boundary, square), 24, 1e-9);
    // The boundary moves and the line does not: y = 4 meets the U at its own y = 2, where it spans
    // 1 to 9, and the shift by 1 makes that 2 to 10.
    EXPECT_EQ(partsOf(boundary, 4, 0, ZrGeMatrix3d::translation({1, 2, 0})), (Parts{{2, 10}}));

    boundary.isInverted = true;
    EXPECT_EQ(partsOf(boundary, 4), (Parts{{0, 1}, {3, 7}, {9, 10}}));
    EXPECT_EQ(partsOf(boundary, 6), (Parts{{0, 10}}));
    // What is outside the U remains of the square: 100 - 24 = 76.
    EXPECT_NEAR(areaOf(boundary, square), 76, 1e-9);

    // Assigning an empty boundary also clears isInverted, which would otherwise turn the following
    // results round.
    boundary = {};
    boundary.points = {{8, 4}, {2, 1}}; // a rectangle, by any two corners
    boundary.hasFront = boundary.hasBack = true;
    boundary.front = 2;
    // A height of 1 lies between the back, left at its default, and the front at 2. The next two
    // lines run above the front and below the back.
    EXPECT_EQ(partsOf(boundary, 2, 1), (Parts{{2, 8}}));
    EXPECT_EQ(partsOf(boundary, 2, 3), Parts());
    EXPECT_EQ(partsOf(boundary, 2, -1), Parts());
    // Three corners on one line enclose nothing, so the boundary is not valid.
    boundary.points = {{1, 1}, {1, 5}, {1, 9}};
    EXPECT_FALSE(ClipBoundary(boundary, {}).isValid());
    boundary.points = {{1, 1}, {9, 5}, {9, 1}, {1, 5}}; // crosses itself
    // At y = 2 the two slanting edges are met at x = 3 and x = 7. Between them lies the outside of
    // the bow tie.
    EXPECT_EQ(partsOf(boundary, 2, 1), (Parts{{1, 3}, {7, 9}}));
}

// A fill without an inside is painted as a line, which ran through repeats that stand edge to edge.
TEST(ClipBoundaries, KeepNothingOfWhatOnlyTouchesThem)
{
    ZrGiClipBoundary boundary;
    boundary.points = {{0.1, 0.1}, {0.3, 0.3}};
    std::vector<std::vector<ZrGePoint3d>> kept;
    // Near 4.5 million, neighbouring doubles are about 1e-9 apart, so 0.1 and 0.3 can't be hit
    // exactly and shared edges may overlap by a rounding error.
    for (const double away : {0., 777.7, 4512345.25}) {
        const ClipBoundary clip(boundary, ZrGeMatrix3d::translation({away, away, 0}));
        for (const ZrGeVector3d& way : {ZrGeVector3d(0.2, 0, 0), {-0.2, 0, 0}, {0, 0.2, 0}, {0, -0.2, 0}}) {
            // Shifting the clip's own lower corner by its width of 0.2 puts a square of equal size
            // against one of its four sides.
            const ZrGePoint3d corner = ZrGePoint3d(away + 0.1, away + 0.1, 0) + way;
            clip.cut(std::vector<ZrGePoint3d>{corner, corner + ZrGeVector3d(0.2, 0, 0),
                                              corner + ZrGeVector3d(0.2, 0.2, 0),
                                              corner + ZrGeVector3d(0, 0.2, 0)},
                     kept);
        }
    }
    EXPECT_TRUE(kept.empty()) << kept.size();
}

class ClippedObjects : public DrawnObjects
{
};

TEST(ClipBoundaries, KeepLinesThatTheyWereDrawnAlong)
{
    ZrGiClipBoundary boundary;
    boundary.points = {{0.1, 0.2}, {8.3, 0.2}, {8.3, 4.7}, {0.1, 4.7}};
    for (const double away : {0., 777.7, 4512345.25}) {
        // The rotation acts first and the translation after it, so the rectangle turns about its
        // own origin before it is carried away.
        const ZrGeMatrix3d moved =
            ZrGeMatrix3d::translation({away, -away, 0}) * ZrGeMatrix3d::rotation(0.3, ZrGeVector3d::kZAxis);
        const ClipBoundary clip(boundary, moved);
        for (std::size_t i = 0; i < 4; ++i) {
            // The remainder closes the outline: edge 3 runs from the last corner back to the
            // first.
            const ZrGePoint2d &a = boundary.points[i], &b = boundary.points[(i + 1) % 4];
            std::vector<glineseg> kept;
            clip.cut(glineseg{moved * ZrGePoint3d(a.x, a.y, 0), moved * ZrGePoint3d(b.x, b.y, 0)}, kept);
            ASSERT_EQ(kept.size(), 1u) << away << ", edge " << i;
            EXPECT_NEAR(kept[0].from.distanceTo(kept[0].to), a.distanceTo(b), 1e-6);
        }
    }
}

TEST_F(ClippedObjects, AreDrawnInsideAlone)
{
    type("LINE 0.5,4 9.5,4 \nXLINE 0,4.5 1,4.5 \n");
    inCommand([&] {
        // The corners of a solid go crosswise, the third opposite the first, so this order gives a
        // plain rectangle and not a bow tie.
        auto* const solid = new ZrDbSolid({0.5, 1, 0}, {9.5, 1, 0}, {0.5, 2, 0}, {9.5, 2, 0});
        solid->setDatabaseDefaults(database());
        EXPECT_EQ(zrdbPostToDb(solid, database()), Zorv::eOk);
    });
    inCommand([&] {
        regenContext().pushClipBoundary(shapeU());
        const ZrDbSpace& space = *zrdbSpaceOf(database()->modelSpaceId());
        for (ZrDbStub* each = space.first(); each; each = ZrDbSpace::next(each)) {
            // What was drawn before the boundary came into force is taken away first, or its
            // unclipped parts would still be seen.
            undrawEntity(each);
            regenEntity(each);
        }
        EXPECT_FALSE(regenContext().popClipBoundary());
    });
    // Both heights cross the arms of the U: x = 2 is in the left arm, 5 in the notch and 0.8
    // beside it. Further down, at y = 1.5, the base joins the arms and 5 is inside.
    for (const double y : {4.0, 4.5}) {
        EXPECT_TRUE(colourAt(2, y)) << y;
        EXPECT_FALSE(colourAt(5, y)) << y;
        EXPECT_FALSE(colourAt(0.8, y)) << y;
    }
    EXPECT_TRUE(colourAt(5, 1.5));
    EXPECT_FALSE(colourAt(0.8, 1.5));
}
