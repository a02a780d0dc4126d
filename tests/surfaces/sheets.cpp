/*
 * Makes surfaces from lines, regions, edges and faces, then combines, slices, thickens, offsets
 * and converts them, all by typed commands and clicks. areas() and volumesOf() read the results
 * from the database, in an order that isn't by size. Expected values come from plain geometry, or
 * from comparing two results that must agree, such as both sides of one sheet. U or ERASE clears
 * the ground between steps, and LISP variables such as s or p keep hold of entities. Settings that
 * outlast a command are put back at the end of a test. The last test calls the shape kernel
 * directly.
 */
#include <algorithm>
#include <filesystem>
#include <numbers>
#include <thread>

#include "host/application.h"
#include "pal/messages.h"
#include "support/Surfaces.h"

namespace
{
constexpr double pi = std::numbers::pi;
} // namespace

TEST_F(Surfaces, ComeFromOpenLines)
{
    type("(setq l (draw '(\"LINE\" \"0,0\" \"10,0\" \"\")))\n(command \"EXTRUDE\" l \"\" 7)\n");
    EXPECT_EQ(areas(), Areas{70});
    // Half a turn at the distance 2 sweeps pi * 2 for each unit of the length 10. The expected
    // value is rounded to four decimals because the lists are compared exactly.
    type("U\n(command \"REVOLVE\" l \"\" \"0,2\" \"10,2\" 180)\n");
    EXPECT_EQ(areas(), Areas{std::round(pi * 2 * 10 * 1e4) / 1e4});
    // The axis stands upright at 4,3, and the line passes it at the distance 3. Its ends are at
    // the squared distances 25 and 45, so its two parts sweep pi * (25 - 9) and pi * (45 - 9).
    // Where these lie on each other both count.
    type("U\n(command \"REVOLVE\" l \"\" \"4,3\" \"4,3,1\" 360)\n"); // past the axis, 3 away from it
    EXPECT_EQ(areas(), Areas{std::round(pi * (16 + 36) * 1e4) / 1e4});
    type("U\n(setq p (draw '(\"LINE\" \"0,0\" \"0,0,5\" \"\")))\n(command \"SWEEP\" l \"\" p)\n");
    EXPECT_EQ(areas(), Areas{50});
    // The ray is chosen along with the line; the area stays that of the line alone, 10 * 7.
    type("U\n(setq p (draw '(\"RAY\" \"0,1\" \"1,1\" \"\")))\n(command \"EXTRUDE\" l p \"\" 7)\n"); // which
                                                                                                    // has no
                                                                                                    // end
    EXPECT_EQ(areas(), Areas{70});
}

// Whoever types the place of the path's end has four decimals of it. The bank had been put onto the path
// anew.
TEST_F(Surfaces, SectionsAHairBesideTheEndOfThePathStayInTheirPlace)
{
    for (const char* const beside : {"0.0", "0.00005", "-0.00005"}) {
        newDrawing();
        type("(setq e (entmakex '((0 . \"LINE\") (10 " + std::string(beside) + " -4 0) (11 " +
             std::string(beside) + " -6 1))))\nARC C 0,0 0,-4 A -120\n(setq p (entlast))\nSWEEP !e  !p\n");
        ASSERT_EQ(areas().size(), 1U) << said();
        // The line runs from radius 4 to 6 and rises by 1, so it is sqrt(5) long. A third of a
        // turn at the middle radius 5 gives 2 * pi / 3 * 5 * sqrt(5) = 23.416. A section that was
        // moved would give another area.
        EXPECT_NEAR(areas().front(), 23.416, 1e-2) << beside;
    }
}

TEST_F(Surfaces, AreChosenForClosedCurves)
{
    type("(setq q (draw '(\"PLINE\" \"0,0\" \"4,0\" \"4,4\" \"0,4\" \"C\")))\n");
    type("(command \"EXTRUDE\" \"MOde\" \"SUrface\" q \"\" 10)\n");
    EXPECT_EQ(areas(), Areas{160});
    type("U\n(command \"EXTRUDE\" q \"\" \"Taper\" 5 10)\n");
    const double side = 4 - 20 * std::tan(pi / 36);
    // Four trapezoids: the mean of the lower and upper side, times the slanting height 10 / cos(5
    // degrees).
    EXPECT_NEAR(areas().at(0), (4 + side) / 2 * 4 * 10 / std::cos(pi / 36), 1e-3);
    // The volume 4 * 4 * 10 happens to equal the area above; that it is found among the volumes
    // shows that the mode has changed.
    type("U\n(command \"EXTRUDE\" \"MOde\" \"SOlid\" q \"\" 10)\n");
    EXPECT_EQ(volumesOf(database()), Volumes{160});
}

// As letters are: each piece has sides, and so has a hole.
TEST_F(Surfaces, ComeFromAreasInSeveralPieces)
{
    type("PLINE 0,0 4,0 4,4 0,4 C PLINE 6,0 10,0 10,4 6,4 C PLINE 7,1 8,1 8,2 7,2 C REGION ALL \n");
    type("SUBTRACT 10,2 \n8,1.5 \nUNION ALL \n(setq a (entlast))\nEXTRUDE MO SU !a\n\n3\n");
    // The outlines of both squares and of the hole, which add up although the hole takes area
    // away. The walls are this length times the height, 36 * 3 = 108, in a single surface.
    const double around = 16 + 16 + 4;
    EXPECT_EQ(areas(), Areas{around * 3});
    type("U\nREVOLVE !a\n\n-1,0 -1,1 90\n");
    EXPECT_EQ(areas().size(), 1U);
    type("U\nLINE 0,0 0,0,5 \n(command \"SWEEP\" a \"\" (entlast))\n");
    EXPECT_EQ(areas(), Areas{around * 5});
}

// Where surveyors draw, places are rounded, and the axis passes the curve by a hair.
TEST_F(Surfaces, AreNotTurnedThroughThemselves)
{
    for (const std::string system :
         {"UCS W\n", "UCS 3 3456789123,5678901456,312789 3456801347,5678904912,314202 "
                     "3456785038,5678913571,317846\n"}) {
        // Each round needs a new drawing, since the coordinate system and the view of the one
        // before would stay.
        newDrawing();
        type(system +
             "SPLINE 9500,5000 4000,4500 4500,2500 9000,3000 \nZOOM E\nREVOLVE L  6000,500 8500,8500 90\n");
        EXPECT_TRUE(hasSaid("The axis crosses the profile")) << system << said();
        EXPECT_TRUE(areas().empty()) << system;
        // The arc has its centre at 8250,1000 and the radius 1250, so it reaches just to x = 7000,
        // the axis. Touching must be allowed where crossing is refused.
        type("ERASE ALL \nARC 9000,0 7000,1000 9000,2000\nREVOLVE L  7000,0 7000,2000 90\n");
        EXPECT_EQ(areas().size(), 1U) << "it only touches the axis: " << system << said();
    }
}

// Ctrl picks them; the solid stays, and the surface follows it.
TEST_F(Surfaces, AndSolidsComeFromEdgesAndFaces)
{
    const auto pick = [&](double x, double y) {
        constexpr double pixels = 88.89; // of a unit
        host().driver().hold(zr::Key::Control);
        // With y turned round, 3,1 becomes the pixel 266,710, on the lower edge of the box.
        click({static_cast<int>(x * pixels), static_cast<int>(799.5 - y * pixels)});
        host().driver().release(zr::Key::Control);
    };
    type("BOX\n1,1\n5,5\n2\n");
    // The edge along y = 1 is 4 long, so a height of 3 gives 12. The box isn't used up, and
    // further edges can be taken from it.
    pick(3, 1);
    type("EXTRUDE\n3\n");
    EXPECT_EQ(areas(), Areas{12});
    pick(1, 3);
    type("REVOLVE\nX\n90\n");
    EXPECT_EQ(areas().size(), 2u);
    type("U\nEXTRUDE\nSUbobject\n5,3\n\n1\n");
    EXPECT_EQ(areas(), (Areas{12, 4}));
    // The line lies 1 beside the upper edge of the box, so a full turn gives 2 * pi * 1 * 4 =
    // 25.1327. About the lower edge it would be more.
    type("U\nLINE\n0,1,2\n0,5,2\n\nREVOLVE\nL\n\nObject\n1,3\n360\n");
    EXPECT_EQ(areas(), (Areas{12, 25.1327}));         // about an edge of the solid
    type("U\nLINE\n0,5\n0,5,3\n\nSWEEP\nL\n\n5,3\n"); // along one
    EXPECT_EQ(areas(), (Areas{12, 12}));
    // Mode 3 makes the click take a face instead of an edge. The top of 4 * 4 raised by 3 gives 48
    // beside the box with 32.
    type("ERASE\nL\n\nSUBOBJSELECTIONMODE\n3\n");
    pick(3, 3);
    type("EXTRUDE\n3\nSUBOBJSELECTIONMODE\n0\n");
    EXPECT_EQ(volumesOf(database()), (Volumes{32, 48}));
    // Seen aslant, the four upper edges lie apart on the screen and each can be clicked. Two go
    // one way and two the other, and they border 4 * 4 = 16.
    type("ERASE\nL\n\nVPOINT\n-1,-1.5,1\nZOOM\nE\n");
    type("SURFNETWORK\n3,1,2\n3,5,2\n\n1,3,2\n5,3,2\n\n"); // here no Ctrl is needed
    EXPECT_EQ(areas(), (Areas{12, 16})) << said();
    newDrawing();
    type("SOLIDHIST 1\nBOX 1,1 5,5 2\nSOLIDHIST 0\nVSCURRENT Conceptual\nEXTRUDE\n");
    pick(3, 3); // its only piece is no profile
    type("\n3\n");
    EXPECT_EQ(volumesOf(database()), (Volumes{32, 48})) << said();
}

TEST_F(Surfaces, AreCombinedWithOthersAndWithSolids)
{
    // Two squares of 36 share 3 * 3 = 9, so together they cover 36 + 36 - 9 = 63.
    type("PLANESURF\n0,0\n6,6\nPLANESURF\n3,3\n9,9\nUNION\nALL\n\n");
    EXPECT_EQ(areas(), Areas{63});
    type("U\nINTERSECT\nALL\n\n");
    EXPECT_EQ(areas(), Areas{9});
    // The second square gives way to a box round the plane, from z = -1 to 1. What a surface and a
    // solid have in common is a surface, so no volume remains.
    type("U\nERASE\nL\n\nBOX\n3,3,-1\n9,9\n2\nINTERSECT\nALL\n\n");
    EXPECT_EQ(areas(), Areas{9});
    EXPECT_TRUE(volumesOf(database()).empty());
    // The order of the two choices decides: the sheet loses the 9 that lie within the box. The
    // other way round nothing is taken away and the sheet keeps its 36.
    type("U\nSUBTRACT\n0,3\n\n9,6\n\n");
    EXPECT_EQ(areas(), Areas{27});
    type("U\nSUBTRACT\n9,6\n\n0,3\n\n"); // that would be a slice
    EXPECT_EQ(areas(), Areas{36});
    // Across each other they have a line in common.
    type("ERASE\nL\n\n(setq l (draw '(\"LINE\" \"2,-5,-1\" \"2,9,-1\" \"\")))\n");
    // The upright sheet stands at x = 2 and is longer than the square, so they meet from y = 0 to
    // 6. The result is a curve and no area.
    type("(command \"EXTRUDE\" l \"\" 3)\n(command \"ERASE\" l \"\")\nINTERSECT\nALL\n\nLIST\nL\n\n");
    EXPECT_TRUE(areas().empty());
    EXPECT_TRUE(hasSaid("Length: 6.0000")) << said();
}

TEST_F(Surfaces, AreUnitedOnlyIfTheyMayStopFollowing)
{
    type("(setq a (draw '(\"LINE\" \"0,0\" \"4,0\" \"\")) b (draw '(\"LINE\" \"4,0\" \"4,5\" \"\")))\n"
         "(command \"EXTRUDE\" a b \"\" 1)\n");
    // The sheets of 4 and 5 share the upright edge at 4,0. With the answer 1002 they stay apart;
    // with 1001 they become one of 9.
    expect(L"Zorvexa.UnionSurface", 1002);
    type("UNION\nALL\n\n");
    EXPECT_EQ(areas(), (Areas{4, 5}));
    expect(L"Zorvexa.UnionSurface", 1001);
    type("UNION\nALL\n\n");
    EXPECT_EQ(areas(), Areas{9});
}

TEST_F(Surfaces, AreSliced)
{
    // The plane at x = 2 leaves 4 * 6 = 24 and 2 * 6 = 12; B keeps both.
    type("PLANESURF\n0,0\n6,6\nSLICE\n0,3\n\nYZ\n2,0\nB\n");
    EXPECT_EQ(areas(), (Areas{24, 12}));
    type("U\nSLICE\n0,3\n\nYZ\n2,0\n0,0\n"); // the side of that point
    EXPECT_EQ(areas(), Areas{12});
    type("U\n(setq l (draw '(\"LINE\" \"2,-5,-1\" \"2,9,-1\" \"\")))\n(command \"EXTRUDE\" l \"\" 3)\n");
    // The click at 2,8 takes the cutting sheet where it sticks out beyond the square, and 6,3
    // marks the part to keep. The cutter stays whole with 14 * 3 = 42.
    type("SLICE\n0,3\n\nSurface\n2,8\n6,3\n"); // and the part that is clicked
    EXPECT_EQ(areas(), (Areas{24, 42}));
}

// Lines may cross them more than once, though they shut nothing in.
TEST_F(Surfaces, AreCutWhereTheyBend)
{
    // The areas before a cut: half a circle of radius 42 times the height 400, and the same height
    // for the spline. A cut at z = 300 leaves three quarters below, and a box from z = 100 to 150
    // takes 50 / 400, an eighth. The polyline is 150 long, so 100 above the cut gives 15000 and
    // 300 below it 45000.
    const double arc = 42 * pi * 400, spline = 68358.3052;
    const struct {
        std::string curve, cut;
        Areas left;
    } cases[]{
        {"ARC C 0,0 42,0 -42,0\n", "SLICE !s\n\nXY 0,0,300 0,0,0\n", {arc * 3 / 4}},
        {"PLINE 0,0 100,0 100,50 \n", "SLICE !s\n\nXY 0,0,300 B\n", {15000, 45000}},
        {"PLINE 4500000,5400000 @100,0 @0,50 \n", "SLICE !s\n\nXY 0,0,300 0,0,0\n", {45000}},
        {"SPLINE 0,0 30,40 70,-20 100,10 \n\n\n",
         "SLICE !s\n\n3 0,0,30 100,0,80 0,100,60 B\n",
         {spline - 9685.4001, 9685.4001}},
        {"ARC C 0,0 42,0 -42,0\n", "BOX -99,-99,100 99,99 50\nSUBTRACT !s\n\n(entlast)\n\n", {arc * 7 / 8}},
        {"ARC C 0,0 42,0 -42,0\n", "BOX -99,-99,100 99,99 50\nINTERSECT !s (entlast)\n\n", {arc / 8}},
    };
    for (const auto& [curve, cut, left] : cases) {
        type("ERASE ALL\n\n" + curve + "EXTRUDE (entlast)\n\n400\n(setq s (entlast))\n" + cut);
        const Areas found = areas();
        // The sizes must agree before the loop, which reads found by the indices of left.
        ASSERT_EQ(found.size(), left.size()) << curve << cut << said();
        for (std::size_t i = 0; i < left.size(); ++i)
            EXPECT_NEAR(found[i], left[i], 0.01) << curve << cut;
    }
}

// To the side on which it would be closed; its ends stay where they are.
TEST_F(Surfaces, LeanWhereTheirLineIsOpen)
{
    // The line is 8 + 10 + 8 = 26 long. At the top its corners have moved in by 1 while the ends
    // stay, which leaves 7 + 8 + 7 = 22. The mean of 24 times the slanting height sqrt(2) is
    // 33.9411.
    type("PLINE\n10,8\n10,0\n0,0\n0,8\n\nEXTRUDE\nL\n\nT\n45\n1\n");
    EXPECT_EQ(areas(), Areas{33.9411});
    // Both signs are turned, so it opens downwards: from 26 to 9 + 12 + 9 = 30, and 28 * sqrt(2) =
    // 39.598.
    type("U\nEXTRUDE\nL\n\nT\n-45\n-1\n");
    EXPECT_EQ(areas(), Areas{39.598});
    // Over half a turn an inset of t shortens a smooth curve by pi * t. From 7.933 it falls to
    // 7.619, and the mean times 0.1 * sqrt(2) gives 1.0996.
    type("ERASE\nALL\n\n(command \"ELLIPSE\" \"Arc\" \"-3,0\" \"3,0\" 2 0 180)\nEXTRUDE\nL\n\nT\n45\n0.1\n");
    EXPECT_EQ(areas(), Areas{1.0996});
    type("ERASE\nALL\n\n3DPOLY\n1,1,0\n5,1,2\n8,4,3\n2,6,0\n\nEXTRUDE\nL\n\nT\n5\n2\n"); // which would come
                                                                                         // out flat
    EXPECT_EQ(areas(), Areas{});
    EXPECT_TRUE(hasSaid("A taper needs a curve that lies in one plane."));
    // Two straight parts of 4 and half a circle of radius 2.5. Just the round part shortens, by pi
    // times the inset of 0.4 * tan(10 degrees).
    type("ERASE ALL\n\nUCS O 3456789.123,5678901.456\nUCS X 30\nPLINE 6.5,6 6.5,10 A 1.5,10 1.5,6 \nZOOM E\n"
         "EXTRUDE L\n\nT 10 0.4\nUCS W\n");
    EXPECT_EQ(areas(), Areas{6.3944}) << "round on a surveyed slope";
}

// Wide lines, filled areas and faces become bodies, too.
TEST_F(Surfaces, AndSolidsComeFromWhatIsFilled)
{
    type("THICKNESS\n2\nPLINE\n0,0\nW\n1\n\n5,0\n\nSOLID\n0,3\n4,3\n0,5\n4,5\n\n"
         "SOLID\n10,0\n15,0\n15,5\n10,5\n\nTHICKNESS\n0\n"); // the last one's sides cross
    type("CONVTOSOLID\nALL\n\n");
    // Width, length and thickness give 1 * 5 * 2 and 4 * 2 * 2. The crossed one is two triangles
    // of 6.25 each, 12.5 * 2 = 25.
    EXPECT_EQ(volumesOf(database()), (Volumes{10, 16, 25}));
    type("ERASE\nALL\n\nDONUT 0 10 0,0 \nPLINE 20,0 W 5 5 30,0 30,4 20,4 C\n" // that leave no hole, and two
         "PLINE 50,0 W 2 2 56,0 56,2.5 60,2.5 60,0 66,0 66,6 60,6 60,3.5 56,3.5 56,6 50,6 C\n"
         "PLINE 70,0 W 1 2 76,0 76,6 C\nCHPROP ALL \nT 1\n\nCONVTOSOLID ALL \n");
    // The disc of radius 5 is full. The second outline is too wide for its inside and fills 15 * 9
    // = 135. The third covers two squares of 8 and a neck of 2 * 3, 134 in all, less two rooms of
    // 4 * 4. The fourth changes its width along the way and is the one left as it is.
    EXPECT_EQ(volumesOf(database()), (Volumes{78.539816, 135, 102}));
    EXPECT_TRUE(hasSaid("Left as they are: 1.\nCurves become solids when"));
    type("ERASE\nALL\n\n3DFACE\n0,0\n4,0\n4,3\n0,3\n\nEXTRUDE\nL\n\n2\n");
    EXPECT_EQ(volumesOf(database()), Volumes{24});
    type("XEDGES\nSUbobject\n4,1\n\n");
    EXPECT_TRUE(hasSaid("Curves made: 1")) << said();
}

TEST_F(Surfaces, AreStretchedBetweenLines)
{
    type(
        "(setq a (draw '(\"LINE\" \"0,0\" \"10,0\" \"\")) b (draw '(\"LINE\" \"0,3,4\" \"10,3,4\" \"\")))\n");
    type("(command \"LOFT\" a b \"\" \"Ruled\")\n");
    // The lines are 3 apart in y and 4 in z, so the sheet between them is 5 wide and 10 long.
    EXPECT_EQ(areas(), Areas{50});
}

TEST_F(Surfaces, BecomeSolids)
{
    type("PLANESURF\n0,0\n10,5\n(setq s (entlast))\n(command \"THICKEN\" s \"\" 2)\n");
    EXPECT_EQ(volumesOf(database()), Volumes{100});
    EXPECT_TRUE(areas().empty());
    // The skin of a block 10 x 5 x 2 is 2 * (50 + 20 + 10) = 160, and as it is closed it can
    // become the same solid again.
    type("(command \"CONVTOSURFACE\" (entlast) \"\")\n");
    EXPECT_EQ(areas(), Areas{160});
    type("(command \"CONVTOSOLID\" (entlast) \"\")\n");
    EXPECT_EQ(volumesOf(database()), Volumes{100});
    // A cube of 4 with a hollow of 1 inside, and a separate cube of 2. Going to a surface and back
    // must keep the hollow as a hollow: filled, the volume would be 72 instead of 71.
    type("ERASE ALL \nBOX 0,0 4,4 4\nBOX 1,1,1 2,2 1\n(command \"SUBTRACT\" (entnext) \"\" (entlast) "
         "\"\")\nBOX 10,0 12,2 2\n"
         "UNION ALL \n(command \"CONVTOSURFACE\" (entlast) \"\")\n");
    EXPECT_EQ(areas(), Areas{96 + 6 + 24}) << "a hollow and another piece have skins, too";
    type("(command \"CONVTOSOLID\" (entlast) \"\")\n");
    EXPECT_EQ(volumesOf(database()), Volumes{64 - 1 + 8});
    type("ERASE\nALL\n\nPLANESURF\n0,0\n10,5\n(command \"CONVTOSOLID\" (entlast) \"\")\n"); // closes nothing
    EXPECT_TRUE(hasSaid("Left as they are: 1"));
    EXPECT_EQ(areas(), Areas{50});
}

TEST_F(Surfaces, OfFlatOutlinesHaveTheirFrontAboveWhicheverWayRoundTheyWereDrawn)
{
    // The outlines must outlive the surfaces, because the last case reverses and moves one
    // afterwards. The old value is put back at the end.
    const int deletes = variable<int>(L"DELOBJ");
    set(L"DELOBJ", 0);
    const std::string outline = "PLINE 0,0 0,3 5,3 5,0 C\n(setq o (entlast))\n";
    // The outline runs clockwise, and the circle is turned over, so the curves themselves face
    // downwards. The surfaces made from them must still have their front above.
    const std::vector<std::string> cases{
        "PLANESURF 5,0 0,3\n",
        outline + "SURFPATCH CU L \n",
        outline + "PLANESURF O L \n",
        outline + "REGION L \nCONVTOSURFACE L \n",
        "CIRCLE 2,2 2\n3DROTATE L \n2,2 X 180\nPLANESURF O L \n",
        outline + "PLANESURF O L \nREVERSE !o \nMOVE !o \n0,0 0,1\n"}; // it follows
    for (const std::string& made : cases) {
        type("ZOOM -9,-9 9,9\n" + made + "THICKEN L \n2\n");
        // The top of each solid tells the side: 2 if the thickness went up, 0 if it went down.
        // Rounding to six decimals allows an exact comparison.
        const auto tops = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
            ZrDbExtents box;
            solid.getGeomExtents(box);
            return std::round(box.maxPoint().z * 1e6) / 1e6;
        });
        EXPECT_EQ(tops, Volumes{2}) << made << said();
        type("ERASE ALL\n\n");
    }
    set(L"DELOBJ", deletes);
}

TEST_F(Surfaces, BecomeSolidsOnTheSameSideWhereTheyWereMirrored) // as both halves of a hull
{
    // Round a radius of 4 a wall of 1 weighs 9 * pi * 5 outside but just 7 * pi * 5 inside, so
    // equal volumes show that both went to the same side.
    type("CIRCLE 0,0 4\nEXTRUDE MO SU L\n\n5\nMIRROR L\n\n9,0 9,1 N\nTHICKEN ALL\n\n1\n");
    const Volumes volumes = volumesOf(database());
    ASSERT_EQ(volumes.size(), 2u);
    EXPECT_NEAR(volumes[0], volumes[1], 1e-3);
    // Here the source is erased on mirroring, so the mirrored entity takes the place of the first,
    // next to the copy that was only moved.
    type("ERASE ALL \nARC 2,2 4,4 6,2\nEXTRUDE L \n3\nCOPY L \n0,0 10,0\n\nMIRROR L \n0,0 0,1 Y\nTHICKEN ALL "
         "\n0.5\n");
    const Volumes moved = volumesOf(database());
    ASSERT_EQ(moved.size(), 2u);
    EXPECT_NEAR(moved[0], moved[1], 1e-3) << "also without a copy";
}

TEST_F(Surfaces, BecomeSolidsOnOneSideWhereTheyShareAnEdge) // as the webs of a vault
{
    const int deletes = variable<int>(L"DELOBJ");
    set(L"DELOBJ", 0);
    // Lowest and highest z added together: a flat sheet at z = 0 with a wall of 0.5 gives 0.5
    // above and -0.5 below.
    const auto heights = [&] {
        return measuredSolids(database(), [](const ZrDb3dSolid& solid) {
            ZrDbExtents box;
            solid.getGeomExtents(box);
            return std::round((box.minPoint().z + box.maxPoint().z) * 1e6) / 1e6;
        });
    };
    // Both sheets begin at the line a and spread to opposite sides of it, so by themselves their
    // fronts would look up and down. One of them has to turn for the common side, which is the 1
    // in the message.
    type("(defun l (x) (entmakex (list '(0 . \"LINE\") (list 10 x 0 0) (list 11 x 5 0))))\n"
         "(setq a (l 0) b (l 1) c (l -1))\n(command \"LOFT\" a b \"\" \"\")\n(setq s (entlast))\n"
         "(command \"LOFT\" a c \"\" \"\")\n(setq t2 (entlast))\n");
    for (const char* const thicken : {"THICKEN !s !t2  0.5\n", "SURFOFFSET !s !t2  Solid 0.5\n"}) {
        type(thicken);
        EXPECT_EQ(heights(), (Volumes{-0.5, -0.5})) << thicken << said();
        EXPECT_TRUE(hasSaid("all that share an edge go to one side: 1"));
        type("U\n");
    }
    // The second sheet lies on the first and the third touches the first along x = 10. Each must
    // rise to 0.5.
    type("ERASE ALL\n\nPLANESURF 0,0 10,10\nPLANESURF 0,0 3,10\nPLANESURF 10,3 20,10\nTHICKEN ALL  0.5\n");
    EXPECT_EQ(heights(), (Volumes{0.5, 0.5, 0.5})) << "what lies on another stays on its own side";
    type("ERASE ALL\n\n");
    set(L"DELOBJ", deletes);
}

TEST_F(Surfaces, BecomePipesOfPlainFaces)
{
    // Counts the cylindrical and the flat faces of each solid, found through the surface index
    // that a face holds.
    const auto roundAndFlat = [&] {
        return measuredSolids(database(), [](const ZrDb3dSolid& solid) {
            const zr::ShapeTables& tables = solid.shape()->tables();
            const auto count = [&](zr::Form::Kind kind) {
                return std::ranges::count_if(tables.faces, [&](const zr::ShapeTables::Face& face) {
                    return tables.surfaces[static_cast<std::size_t>(face.surface)].kind == kind;
                });
            };
            return std::pair(count(zr::Form::Cylinder), count(zr::Form::Plane));
        });
    };
    using Counts = decltype(roundAndFlat());
    type("CIRCLE 0,0 5\nEXTRUDE MO SU L \n30\nTHICKEN L \n1\n");
    // An outer and an inner wall, and a flat ring at either end. The gutter below has two flat
    // ends and two flat borders along its length as well.
    EXPECT_EQ(roundAndFlat(), (Counts{{2, 2}}));
    type("ERASE ALL \nARC 2,2 4,4 6,2\nEXTRUDE MO SU L \n3\nTHICKEN L \n0.5\n");
    EXPECT_EQ(roundAndFlat(), (Counts{{2, 4}})) << "a gutter";
}

// Steep ones had looked to different sides: their eaves were level, and their offset fell into pieces.
TEST_F(Surfaces, ThatWereUnitedHaveOneSideAtAnyPitch)
{
    constexpr double half = 4, thick = 0.3;
    for (const int pitch : {20, 45, 50, 70}) {
        const double angle = pitch * pi / 180;
        type("ZOOM C 0,0 30\n3DPOLY -4,-4 4,-4 0,0," + std::to_string(half * std::tan(angle)) +
             " C\nPLANESURF O L \nARRAY L  P 0,0 4  Y\nUNION ALL \n(setq roof (entlast))\n");
        // A side is a triangle 8 wide and half / cos(angle) high, so four have 4 * half * half /
        // cos(angle). Inwards the slope loses thick * tan(angle) of its height at the tip, which
        // is the share thick * sin(angle) / half; inner is the scale that is left. At 45 degrees
        // it is about 0.947.
        const double area = 4 * half * half / std::cos(angle), inner = 1 - thick * std::sin(angle) / half;
        type("THICKEN !roof  -0.3\n");
        // The wall is a frustum between two similar roofs, so its mean area is area * (1 + inner +
        // inner * inner) / 3.
        EXPECT_NEAR(volumesOf(database()).at(0), thick * area * (1 + inner + inner * inner) / 3, 1e-3)
            << pitch;
        type("U\nSURFOFFSET !roof  -0.3\n");
        EXPECT_NEAR(areas().at(1), area * inner * inner, 1e-3) << pitch;
        type("ERASE ALL \n");
    }
}

// Round vases weighed half a per cent less than both their halves.
TEST_F(Surfaces, BecomeSolidsThatWeighTheSameAllRound)
{
    // The half turn comes first and the full turn second. No fixed number is needed, since twice
    // the first must be the second.
    std::vector<double> volumes;
    for (const char* const angle : {"180", "360"}) {
        type("SPLINE 10,0 12,10 9,20 11,30 \n\n\nREVOLVE L\n\n0,0 0,1 " + std::string(angle) +
             "\nTHICKEN L\n\n1\n");
        volumes.push_back(volumesOf(database()).front());
        type("ERASE ALL \n");
    }
    EXPECT_NEAR(volumes[1], 2 * volumes[0], 1e-3);
}

// The kernel leaves gaps where the first one bends, makes an eighth too much of the second, and lets the
// gutter reach to the end of the world.
TEST_F(Surfaces, ThatGetNoTrueWallStayAsTheyAre)
{
    for (const std::string drawn :
         {"PLINE 15,0 15,8 @8<85 @8<82 \nREVOLVE (entlast)\n\n0,0 0,1 360\n",
          "PLINE 0,0 10,0 14,3 \n(setq p (entlast))\nUCS ZA 0,0 1,0\nPLINE -1,-1 -1,0 1,0 1,1 \nUCS W\n"
          "SWEEP (entlast)\n\n!p\n",
          "3DPOLY 0,0,0 3000,0,-15 3000,-2000,-25 \n(setq p (entlast))\nUCS 3 0,0,0 0,1,0 0,0,1\n"
          "PLINE 75,0 A A -180 -75,0 L -85,0 -85,-10 \nUCS W\nSWEEP MO SU (entlast)\n\nA N\n!p\n"}) {
        type(drawn);
        const Areas before = areas();
        ASSERT_EQ(before.size(), 1U) << drawn;
        // All three sheets must refuse this thickness without losing the surface: areas() has to
        // give the very list it gave before.
        type("THICKEN (entlast)\n\n0.7\n");
        EXPECT_TRUE(hasSaid("No wall of that thickness fits")) << drawn;
        EXPECT_EQ(areas(), before) << drawn;
        EXPECT_TRUE(volumesOf(database()).empty()) << drawn;
        type("ERASE ALL \n");
    }
    type("SWEEP MO SO\n"); // others begin with it
    cancel();
}

TEST_F(Surfaces, BecomeSolidsThoughTheyBendALittleAlongTheirPath)
{
    type("PLINE 8,0 7.47088,5.624682 7.260451,9.205451 \n(setq p (entlast))\nUCS X 90\nARC 8,0 10,8 17,14\n"
         "(setq w (entlast))\nUCS W\nSWEEP !p\n\n!w\n");
    const double area = areas().front();
    double both = 0;
    // What one side gains where the sheet bends, the other loses, so both walls together are 2 *
    // 0.79 * area but for a small rest that grows with the cube of the thickness. U removes the
    // first wall before the second is tried.
    for (const char* const side : {"0.79", "-0.79"}) {
        type("THICKEN (entlast)\n\n" + std::string(side) + "\n");
        both += volumesOf(database()).front();
        type("U\n");
    }
    EXPECT_NEAR(both, 2 * 0.79 * area, 5e-4 * both);
}

// The profile leaves the plane through the axis of its path, so it can't be moved there.
TEST_F(Surfaces, SweptAslantToAnArcAreMovedEvenly)
{
    type("ARC 12,0 8.485281,8.485281 0,12\n(setq way (entlast))\nUCS 3 12,0,0 13,2,0 12,0,1\n"
         "ARC 0,0 2,0.3 4,-0.5\nUCS W\nSWEEP (entlast)\n\nA N !way\n");
    const double area = areas().front();
    double around = 0;
    for (const char* const side : {"0.4", "-0.4"}) {
        type("SURFOFFSET (entlast)\n\n" + std::string(side) + "\n");
        around += areas().back();
        type("U\n");
    }
    // The same balance holds for areas: moved by 0.4 to either side, the growth of one makes up
    // for the loss of the other, up to a term with the square of the distance.
    EXPECT_NEAR(around, 2 * area, 1e-3 * around);
}

// They had been swept where they lay, far from the path: a wild surface.
TEST_F(Surfaces, OfOpenLinesDrawnBesideThePathLieOnIt)
{
    // The profile is 7 long with its upright ends, or 3 without them, and the path is 30. It is
    // drawn 50 away from the path, so an area alone that fits isn't enough; the place is checked
    // too.
    for (const auto& [profile, area] :
         {std::pair("PLINE 50,2 50,0 53,0 53,2 ", 7 * 30), {"LINE 50,0 53,0 ", 3 * 30}}) {
        type("LINE 0,0 0,30 \n(setq way (entlast))\n" + std::string(profile) + "\nSWEEP (entlast)\n\n!way\n");
        ASSERT_EQ(areas().size(), 1U) << profile;
        EXPECT_NEAR(areas().front(), area, 1e-6) << profile;
        type("(setq x (cdr (assoc 10 (entget (entlast)))))\nLIST L\n\n");
        // A profile 3 wide that is centred on the path begins at -1.5.
        EXPECT_TRUE(hasSaid("X=-1.5000  Y=0.0000")) << said();
        type("ERASE ALL \n");
    }
}

TEST_F(Surfaces, BecomeSolidsOfSheetMetalWithRoundFolds)
{
    type("(setq p (draw '(\"PLINE\" \"0,0\" \"100,0\" \"180,30\" \"280,-30\" \"\")))\nUCS ZA 0,0 1,0\n"
         "(setq a (draw '(\"PLINE\" \"-5,0\" \"-0.5,0\" \"A\" \"0,0.5\" \"L\" \"0,3\" \"\")))\nUCS W\n"
         "(command \"SWEEP\" a \"\" p)\n");
    const double area = areas().front();
    double both = 0;
    // Folds and bends of the path are gained on one side and lost on the other, so the two walls
    // are added up before they are compared with the sheet.
    for (const char* const thickness : {"0.2", "-0.2"}) {
        type(std::string("THICKEN\nL\n\n") + thickness + "\n");
        ASSERT_EQ(volumesOf(database()).size(), 1U) << thickness;
        both += volumesOf(database()).front();
        type("U\n");
    }
    EXPECT_NEAR(both, 2 * 0.2 * area, 1e-4 * area);
}

// Its length is 156.72457, and it turns by 45 degrees about a line 60 beside its middle. A third of the line
// in which both sides meet had been missing.
TEST_F(Surfaces, OfWavesThatGoRoundACornerAreWhole)
{
    type("PLINE 0,0 500,0 800,300 \n(setq a (entlast))\nUCS 3 0,0,0 0,1,0 0,0,1\nSPLINE 0,0 40,30 80,0 "
         "120,30 \n"
         "UCS W\nSWEEP MO SU (entlast)\n\nA N\n!a\n");
    // The mitre takes y * tan(22.5 degrees) off each leg for a strip that lies y to the inside.
    // The wave is even about y = 60, so its mean strip loses 2 * 60 * tan(22.5 degrees) = 49.7 in
    // all.
    const double length = 156.7245720, way = 500 + 300 * std::sqrt(2) - 2 * 60 * std::tan(pi / 8);
    EXPECT_NEAR(areas().front(), length * way, 0.1);
    type("SWEEP MO SO\n");
    cancel();
}

// A blade with a crease: its wall at the border had folded, and the solid was three times as large.
TEST_F(Surfaces, BecomeSolidsThoughTheyAreTwisted)
{
    for (const double thickness : {2., -2.}) {
        type("(setq a (draw '(\"3DPOLY\" \"15,-9,4\" \"15,0,17\" \"15,9,26\" \"\")))\n"
             "(setq b (draw '(\"3DPOLY\" \"100,-5,10\" \"100,0,17\" \"100,5,21\" \"\")))\n"
             "(command \"LOFT\" a b \"\" \"\")\n");
        const double area = areas().front();
        type("(command \"THICKEN\" (entlast) \"\" " + std::to_string(thickness) + ")\n");
        // Either side may differ by 1.5 per cent from area times thickness, room enough for the
        // twist but not for a folded wall.
        EXPECT_NEAR(volumesOf(database()).front(), area * 2, area * 0.03);
        type("ERASE\nALL\n\n");
    }
}

// From a square to a circle beside it, as ducts go, and from a folded line to a smooth one. What one side has
// too much at bends, the other lacks.
TEST_F(Surfaces, BecomeSolidsThoughTheirCreasesFadeOut)
{
    constexpr double thickness = 0.5;
    for (const char* const sections :
         {"PLINE 0,0 10,0 10,10 0,10 C\nCIRCLE 25,5,10 4\n",
          "PLINE 0,0 5,4 10,0 15,4 20,0 \nSPLINE 0,0,10 10,3,10 20,0,10 \n\n\n"}) {
        type(std::string(sections) + "LOFT\nMO\nSU\nALL\n\n\n");
        const double area = areas().front();
        double both = 0;
        for (const double side : {thickness, -thickness}) {
            type("THICKEN\nL\n\n" + std::to_string(side) + "\n");
            both += volumesOf(database()).front();
            type("U\n");
        }
        EXPECT_NEAR(both, 2 * thickness * area, area * 1e-2) << sections;
        // A wall of 50 is larger than the shapes themselves and must be refused, with the surface
        // still there to be erased.
        type("THICKEN\nL\n\n-50\n");
        EXPECT_TRUE(hasSaid("No wall of that thickness fits"));
        type("ERASE\nALL\n\n");
    }
}

TEST_F(Surfaces, AndSolidsAreTakenApart)
{
    type("CYLINDER\n0,0\n1\n2\nEXPLODE\nALL\n\n"); // two lids and what is between them
    // Just the side, 2 * pi * 1 * 2, is a surface; the flat lids come out as regions, which
    // areas() leaves out.
    EXPECT_EQ(areas(), Areas{std::round(4 * pi * 1e4) / 1e4});
    EXPECT_EQ(volumesOf(database()), Volumes{});
    type("LIST\nALL\n\n");
    EXPECT_TRUE(hasSaid("REGION"));
    // Two steps back lead past LIST and EXPLODE to the whole cylinder.
    type("U\nU\n");
    EXPECT_EQ(volumesOf(database()).size(), 1u);
}

// The pointer had given a preview a thickness that took two minutes, and typed answers waited behind it.
TEST_F(Surfaces, ArentThickenedOrMovedLongerThanAPreviewMayTake)
{
    type("ZOOM C 20,20 60\nSPLINE 0,0,0 10,0,6 20,0,2 40,0,0 \n\n\nSPLINE 0,20,3 10,20,0 20,20,8 40,20,0 "
         "\n\n\n"
         "SPLINE 0,40,0 10,40,6 25,40,1 40,40,0 \n\n\nLOFT ALL  \n");
    zr::SharedShape shape;
    const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
    // Goes through the model space and keeps the shape of the surface, passing over the splines.
    // The shared pointer holds that shape for the calls below.
    for (ZrDbStub* stub = space->first(); stub; stub = ZrDbSpace::next(stub))
        if (const ZrDbObjectPointer<ZrDbSurface> surface{ZrDbObjectId(stub)}; surface)
            shape = surface->shape();
    ASSERT_TRUE(shape);
    zr::ShapeKernel& kernel = *zr::shapeKernel();
    // Each entry in this directory of Linux is one thread of the process, so work that goes on
    // after a call has returned can be seen.
    const auto threads = [] {
        return std::ranges::distance(std::filesystem::directory_iterator("/proc/self/task"),
                                     std::filesystem::directory_iterator());
    };
    const auto before = threads();
    // The last argument, 0, leaves no time at all, so the call has to come back as stopped.
    EXPECT_EQ(kernel.thickened(shape, 60, 0).status, Zorv::eStopped);
    int stopped = 0; // some could be done before a busy machine looks at the time
    for (int i = 0; i < 20 && stopped == 0; ++i)
        stopped += kernel.offset({shape}, 1, 0).status == Zorv::eStopped ? 1 : 0;
    EXPECT_GT(stopped, 0);
    // A stopped thread may need a moment to end, so this looks again every 100 ms, for 10 seconds
    // at most.
    for (int i = 0; i < 100 && threads() > before; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_EQ(threads(), before) << "what was stopped had gone on for minutes";
    // Without a limit the same shape can be thickened, so it was the time that stopped the calls
    // above and not the shape.
    EXPECT_EQ(kernel.thickened(shape, 1).status, Zorv::eOk);
}
