// What commands ask drawing for: how an edit moves things, and ends for lines that have none.
#include <numbers>
#include <optional>

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "modules/geometry/extents_lines.h"
#include "modules/geometry/ZrTransform.h"
#include "support/Drafting.h"

// Checks the geometry that editing commands use: how a transform is put together, how far wide
// polylines reach and where endless lines are cut. The transform is tested by itself, on plain
// points. The polylines are drawn by commands, and after a regeneration the drawing's extents tell
// where their corners end. For endless lines the extents are the input instead: they are set in
// the header first, and lines and rays are then clipped to that box.
TEST(Edits, TurnMoveAndScaleInThisOrder)
{
    constexpr double quarter = std::numbers::pi / 2;
    const auto turned = ZrGeMatrix3d::rotation(quarter, ZrGeVector3d::kZAxis);
    ZrTransform edit;
    EXPECT_EQ(edit.get_obj_angle(ZrGeVector3d::kZAxis), 0);
    // The point (2,0,0) is turned to (0,2,0), moved to (5,2,0) and then doubled away from where
    // the base went, (5,1,0), which gives (5,3,0). The base itself isn't scaled.
    edit.set(ZrGeMatrix3d::translation({5, 0, 0}) * turned, {1, 0, 0}, 2);
    ZrGePoint3d base(1, 0, 0), other(2, 0, 0);
    edit.transformPoint(base);
    edit.transformPoint(other);
    EXPECT_EQ(base, ZrGePoint3d(5, 1, 0));
    EXPECT_EQ(other, ZrGePoint3d(5, 3, 0));
    EXPECT_EQ(edit.get_obj_mat() * ZrGePoint3d(2, 0, 0), other);
    EXPECT_NEAR(edit.get_obj_angle(ZrGeVector3d::kZAxis), quarter, 1e-12);

    // Scales along the object's own axes, before the turn: (2,1,0) is (1,1) from the base,
    // stretched to (3,1), turned to (-1,3) and so ends at (4,4,0).
    edit.setScales({3, 1, 1});
    EXPECT_EQ(edit.getMatrix() * ZrGePoint3d(2, 1, 0), ZrGePoint3d(4, 4, 0));
    // Taken literally, the inverse would enlarge by 1e11; instead the scale counts as 1.
    edit.set(turned, {}, 1e-11); // no scale at all
    edit.invertMatrix();
    EXPECT_EQ(edit.getMatrix() * ZrGePoint3d(0, 1, 0), ZrGePoint3d(1, 0, 0));
    edit.terminate();
    EXPECT_EQ(edit.get_hatch_obj_mat(), ZrGeMatrix3d());
}

class WidePolylines : public Drafting
{
};

TEST_F(WidePolylines, ReachToTheTipsOfTheirCorners)
{
    // At (4,4) the sides meet at about 63 degrees, so the tip lies 0.15 / sin(31.7°) = 0.285 out
    // from the corner, and 0.24 of that goes upwards.
    type("PLINE 0,2 W 0.3 0.3 4,2 4,4 _C\nREGEN\n");
    const auto drawn = database()->extmax();
    EXPECT_GT(drawn.y, 4.2); // half the width alone ends at 4.15
    type("MOVE ALL \n0,0\n1,0\nU\nREGEN\n");
    EXPECT_EQ(database()->extmax(), drawn);
}

// Sharper ones are cut off. How many chords the arc is drawn with doesn't matter.
TEST_F(WidePolylines, HaveTheSameCornersHoweverSmoothTheyAre)
{
    // The bulge belongs to the side from (1,6) to (5,7). The corner at (5,7) has to follow the
    // direction of the arc itself, since that of its last chord changes with the smoothness.
    type("(entmake '((0 . \"LWPOLYLINE\") (100 . \"ZrDbEntity\") (100 . \"ZrDbPolyline\") (90 . 3) (70 . 1) "
         "(43 . 0.2) (10 1 6) "
         "(42 . -0.5) (10 5 7) (10 4 8.5)))\n");
    for (const char* const smoothness : {"VIEWRES Y 1\n", "VIEWRES Y 20000\n"}) {
        type(std::string(smoothness) + "REGEN\n");
        EXPECT_NEAR(database()->extmax().x, 5.08, 0.02) << smoothness;
    }
}

// Arrows of other programs' drawings had lost their heads.
TEST_F(WidePolylines, AreAsWideAsTheyWereWhereACornerIsThereTwice)
{
    const auto make = [this](const char* corners) {
        // Erasing first leaves one object, so extents and picks speak of that one alone.
        type("ERASE ALL \n(entmake '((0 . \"LWPOLYLINE\") (100 . \"ZrDbEntity\") (100 . \"ZrDbPolyline\") " +
             std::string(corners) + "))\nZOOM E\n");
    };
    // The second (4,2) starts the head, 3 wide there and 0 at x = 8. At x = 5 half of it is 1.125,
    // so the pick at 2.8 is inside.
    make("(70 . 0) (10 0 2) (10 4 2) (10 4 2) (40 . 3.0) (41 . 0.0) (10 8 2)");
    type("(if (ssget '(5 2.8)) \"Here is its head\")\n");
    EXPECT_TRUE(hasSaid("\"Here is its head\"\n")) << said();

    make("(70 . 1) (43 . 0.8) (10 1 1) (10 9 1) (10 9 5) (42 . 0.3) (10 1 5)");
    const double once = database()->extmin().x;
    make("(70 . 1) (43 . 0.8) (10 1 1) (10 9 1) (10 9 5) (42 . 0.3) (10 1 5) (10 1 5)");
    EXPECT_NEAR(database()->extmin().x, once, 1e-9);
}

class EndlessLines : public Drafting
{
};

TEST_F(EndlessLines, EndWhereTheDrawingDoes)
{
    struct Case {
        ZrGePoint3d from, through;
        int line, ray; // answers
        ZrGePoint3d lineStart, lineEnd;
        std::optional<ZrGePoint3d> rayStart = {}; // else like the line
    };
    // The first ray starts within the box and keeps its start, while the line goes back to x = 0.
    // The fourth ray looks away from the box and misses it, though its line goes through.
    const Case cases[] = {
        {{1, 1, 1}, {2, 1, 1}, 1, 1, {0, 1, 1}, {4, 1, 1}, ZrGePoint3d(1, 1, 1)},
        {{-1, -1, -1}, {0, 0, 0}, 1, 1, {0, 0, 0}, {4, 4, 4}}, // from corner to corner
        {{2, 2, 9}, {2, 2, 8}, 1, 1, {2, 2, 4}, {2, 2, 0}},
        {{2, 2, 9}, {2, 2, 10}, 1, -1, {2, 2, 0}, {2, 2, 4}},
        {{0, 5, 0}, {1, 5, 0}, -1, -1, {0, 5, 0}, {1, 5, 0}},
    };
    // Tried before any extents are set: the line answers 0, and the ray is accepted as it is.
    ZrGePoint3d unbounded[] = {{1, 1, 1}, {2, 1, 1}};
    inCommand([&] {
        EXPECT_EQ(clip_xline_with_extents_box(unbounded), 0);
        EXPECT_EQ(clip_ray_with_extents_box(unbounded), 1);
        EXPECT_EQ(unbounded[1], ZrGePoint3d(2, 1, 1));
        activeHeader()->setExtmin({0, 0, 0});
        activeHeader()->setExtmax({4, 4, 4});
        for (const Case& each : cases) {
            // Clipping changes the points in place, so each call gets a pair of its own.
            ZrGePoint3d line[] = {each.from, each.through}, ray[] = {each.from, each.through};
            EXPECT_EQ(clip_xline_with_extents_box(line), each.line);
            EXPECT_EQ(line[0], each.lineStart);
            EXPECT_EQ(line[1], each.lineEnd);
            EXPECT_EQ(clip_ray_with_extents_box(ray), each.ray);
            if (each.ray == 1) {
                EXPECT_EQ(ray[0], each.rayStart.value_or(each.lineStart));
                EXPECT_EQ(ray[1], each.lineEnd);
            }
        }
        EXPECT_TRUE(isInBoundingBox({4, 0, 2}));
        EXPECT_FALSE(isInBoundingBox({4.1, 0, 2}));
    });
}
