/*
 * Types commands that change surfaces or make new ones, and checks the areas, volumes and messages
 * that follow. Inputs are mostly drawn through the fixture's Lisp function `draw`, and areas()
 * lists surfaces in the order of drawing, so an index stands for what was made first, second and
 * so on. Comparisons with whole numbers can be exact because areas() rounds to four decimals. Many
 * tests go on from what their earlier lines left, with U or ERASE between, so the steps depend on
 * their order.
 */
#include <numbers>

#include "support/Surfaces.h"

namespace
{
constexpr double pi = std::numbers::pi;
const char* const cylinder = // 3 wide, 10 high
    "(command \"REVOLVE\" (draw '(\"LINE\" \"3,0\" \"3,0,10\" \"\")) \"\" \"0,0\" \"0,0,1\" \"\")\n";
} // namespace

TEST_F(Surfaces, AreOffset)
{
    type(cylinder);
    type("(setq s (entlast))\n(command \"SURFOFFSET\" s \"\" \"Both\" 1)\n");
    ASSERT_EQ(areas().size(), 3u);
    // One to either side of the radius 3 gives the radii 4 and 2, each 10 high.
    EXPECT_NEAR(areas()[1] + areas()[2], 2 * pi * (4 + 2) * 10, 1e-3);
    type("U\n(command \"SURFOFFSET\" s \"\" \"Both\" \"Solid\" 1)\n"); // from 2 to 4
    EXPECT_NEAR(volumesOf(database()).at(0), pi * (16 - 4) * 10, 1e-4);
    EXPECT_TRUE(areas().empty());
    // One direction would need the radius 3 - 3.5, below nothing; the other gives 6.5. So two
    // surfaces are left: the cylinder, which U brought back, and one offset.
    type("U\n(command \"SURFOFFSET\" s \"\" -3.5)\n(command \"SURFOFFSET\" s \"\" 3.5)\n"); // one is too much
    EXPECT_TRUE(hasSaid("No offset was possible: 1\nA surface bends too sharply"));
    EXPECT_EQ(areas().size(), 2u);
}

TEST_F(Surfaces, StayConnectedWhenOffset)
{
    type("(command \"PLANESURF\" \"0,0\" \"10,10\")\n(setq a (entlast))\n");
    type("(command \"EXTRUDE\" (draw '(\"LINE\" \"0,0\" \"0,10\" \"\")) \"\" 10)\n(setq b (entlast))\n");
    // Connected, the two offsets count as one surface: each loses 1 where they meet, so 9 x 10 + 9
    // x 10 = 180. The variable is put back so that later offsets stay apart.
    type("(command \"SURFOFFSET\" a b \"\" \"Connect\" \"Yes\" 1)\n(setvar \"SURFOFFSETCONNECT\" 0)\n");
    EXPECT_EQ(areas(), (Areas{100, 100, 180})); // they meet within the corner
}

TEST_F(Surfaces, AreOffsetWithoutEdges)
{
    type("SPHERE 5,5 2\nCONVTOSURFACE L \nSURFOFFSET L  1\n");
    ASSERT_EQ(areas().size(), 2u);
    // The radius 2 grows by 1 to 3.
    EXPECT_NEAR(areas()[1], 4 * pi * 9, 1e-3);
}

TEST_F(Surfaces, ShutInSolidsWhereTheyReachBeyondEachOther)
{
    type("(command \"PLANESURF\" \"0,0\" \"10,10\")\n(command \"PLANESURF\" \"0,0,6\" \"10,10,6\")\n");
    // Three walls at x = 2, x = 8 and y = 2, each 20 long and 8 high, so that they stick out
    // beyond the plates at the heights 0 and 6.
    type("(foreach l '((\"2,-5\" \"2,15\") (\"8,-5\" \"8,15\") (\"-5,2\" \"15,2\"))"
         " (command \"EXTRUDE\" (draw (append '(\"LINE\") l '(\"\"))) \"\" 8))\n");
    type("(command \"SURFSCULPT\" \"ALL\" \"\")\n"); // one side is open
    EXPECT_TRUE(hasSaid("shut in no room"));
    // A failed attempt has to leave all its surfaces in place.
    EXPECT_EQ(areas().size(), 5u);
    type("(command \"EXTRUDE\" (draw '(\"LINE\" \"-5,8\" \"15,8\" \"\")) \"\" 8)\n");
    type("(command \"SURFSCULPT\" \"ALL\" \"\")\n");
    // The fourth wall at y = 8 closes the room: 6 x 6 x 6. The surfaces are used up by it.
    EXPECT_EQ(volumesOf(database()), Volumes{216});
    EXPECT_TRUE(areas().empty());
}

TEST_F(Surfaces, AreTrimmedByCurvesAndSurfaces)
{
    // 9,0 spans no area with 0,0, so the command has to ask again and take 10,10; the expected
    // areas start from 100.
    type("PLANESURF\n0,0\n9,0\n10,10\n(setq s (entlast))\n(setq c (draw '(\"CIRCLE\" \"5,5,3\" 2)))\n");
    type("(command \"SURFTRIM\" s \"\" c \"\" \"5,5\" \"\")\n"); // thrown down along the view
    EXPECT_NEAR(areas().at(0), 100 - 4 * pi, 1e-3);
    // 7,5 lies on the rim of the hole, which is mended although the circle is gone. 0,5 below lies
    // on the outer border, where there is no hole.
    type("(command \"ERASE\" c \"\")\nSURFUNTRIM\n7,5\n\n");
    EXPECT_EQ(areas(), Areas{100});
    type("SURFUNTRIM\n0,5\n\n");
    EXPECT_TRUE(hasSaid("without a hole there: 1"));

    type("(setq w (draw (list \"EXTRUDE\" (draw '(\"LINE\" \"4,-1\" \"4,11\" \"\")) \"\" 5)))\n");
    type("(setq v (draw (list \"EXTRUDE\" (draw '(\"LINE\" \"-1,5\" \"6,5\" \"\")) \"\" 5)))\n");
    // The walls part the square into 20 at the lower left, 20 at the upper left and 60 at the
    // right, where the second wall ends at x = 6 and parts nothing. The first click is undone, the
    // next two take 60 and 20, and 20,20 misses, so the lower left is what stays.
    type("(command \"SURFTRIM\" s \"\" w v \"\" \"1,1\" \"Undo\" \"9,9\" \"1,9\" \"20,20\" \"\")\n");
    EXPECT_TRUE(hasSaid("No surface lies there"));
    EXPECT_EQ(areas().at(0), 20);
}

TEST_F(Surfaces, ArePartedAlongTheirFolds)
{
    // Each leg of the polyline is 5 long (4 across, 3 up) and is drawn out by 10, so the fold at x
    // = 4 parts two halves of 50.
    type("(setq p (draw '(\"3DPOLY\" \"0,0,0\" \"4,0,3\" \"8,0,0\" \"\")))\n"
         "(setq s (draw (list \"EXTRUDE\" p \"\" \"Direction\" \"0,0\" \"0,10\")))\n"
         "(setq l (draw '(\"LINE\" \"4,-1\" \"4,11\" \"\")))\n");
    EXPECT_EQ(areas(), Areas{100});
    type("(command \"SURFTRIM\" s \"\" l \"\" \"1,0\" \"\")\n");
    EXPECT_EQ(areas(), Areas{50});
}

TEST_F(Surfaces, AreTrimmedByWhatIsTooShortOnlyOnDemand)
{
    type("PLANESURF\n0,0\n8,8\n(setq s (entlast))\n(setq l (draw '(\"LINE\" \"4,2\" \"4,6\" \"\")))\n");
    type("(command \"SURFTRIM\" \"Extend\" \"No\" s \"\" l \"\" \"1,1\" \"\")\n");
    EXPECT_TRUE(hasSaid("Nothing cuts the surface there"));
    // Lengthened to both edges, the line halves the 64.
    type("(command \"SURFTRIM\" \"Extend\" \"Yes\" s \"\" l \"\" \"1,1\" \"\")\n");
    EXPECT_EQ(areas(), Areas{32});
}

TEST_F(Surfaces, GoOnBeyondTheirEdges)
{
    type("PLANESURF\n0,0\n10,10\nSURFEXTEND\nModes\n\nAppend\n10,5\n\n3\n");
    EXPECT_EQ(areas(), (Areas{100, 30}));
    // Merge widens the surface itself to 13 x 10. The second SURFEXTEND picks no edge: it just
    // sets the mode back to Append for the next step.
    type("U\nSURFEXTEND\nModes\n\nMerge\n10,5\n\n3\nSURFEXTEND\nModes\n\nAppend\n\n");
    EXPECT_EQ(areas(), Areas{130});
    type("SURFEXTEND\n13,5\n5,0\n\n1\n"); // round the corner
    // A strip 1 wide along the edges of 13 and 10, and the corner between them: 13 + 10 + 1 = 24.
    EXPECT_EQ(areas(), (Areas{130, 24}));
    // An arch from 3 to -3 goes on round its axis, or straight down.
    type("ERASE\nALL\n\n(command \"EXTRUDE\" (draw '(\"ARC\" \"3,0\" \"0,3\" \"-3,0\")) \"\" 10)\n");
    type("UCS\nX\n90\nPLAN\n\nUCS\n\n-VIEW\n_TOP\n");
    type("SURFEXTEND\nModes\nStretch\n\n3,0\n\n1\nSURFEXTEND\nModes\nExtend\n\n-3,0\n\n1\n");
    EXPECT_EQ(areas().size(), 3u);
    // Both strips are 1 long and 10 wide, so bent and straight ones measure the same.
    EXPECT_EQ(areas().at(1), 10);
    EXPECT_EQ(areas().at(2), 10);
}

TEST_F(Surfaces, CloseHoles)
{
    type("(draw '(\"LINE\" \"0,0\" \"10,0\" \"10,10\" \"0,10\" \"C\"))\nSURFPATCH\nCUrves\nALL\n\n");
    EXPECT_EQ(areas(), Areas{100});
    // The fourth side is missing, so the lines stay open.
    type("ERASE\nALL\n\n(draw '(\"LINE\" \"0,0\" \"10,0\" \"10,10\" \"\"))\nSURFPATCH\n\nALL\n\n");
    EXPECT_TRUE(hasSaid("These curves make no loop"));
    type("ERASE\nALL\n\n(command \"REVOLVE\" (draw '(\"LINE\" \"3,0\" \"5,0,10\" \"\")) \"\" \"0,0\" "
         "\"0,0,1\" \"\")\n");
    // The cone is 3 wide at the bottom and 5 at the top. 5,0 picks the upper rim, and a flat patch
    // there has the area 25 pi.
    type("SURFPATCH\n5,0\n\n\n");
    ASSERT_EQ(areas().size(), 2u);
    EXPECT_NEAR(areas()[1], 25 * pi, 1e-3);
    type("SURFPATCH\n3,0\n\nCONtinuity\nG1\n\n"); // bulges out
    ASSERT_EQ(areas().size(), 3u);
    // A flat patch of the lower rim would have 9 pi; a bulge has to have clearly more.
    EXPECT_GT(areas()[2], 9 * pi + 1);
    // The guide runs 2 below the lower rim, so a patch that follows it can't be flat either.
    type("(setq g (draw '(\"LINE\" \"-1,0,-2\" \"1,0,-2\" \"\")))\nSURFPATCH\n3,0\n\nGuides\n!g\n\n\n");
    ASSERT_EQ(areas().size(), 4u);
    EXPECT_GT(areas()[3], 9 * pi + 1);
}

TEST_F(Surfaces, CloseHolesOfMeshes)
{
    // The last point is the middle of an edge of the upper octagon, between its corners at
    // 2.1213,2.1213 and 0,3.
    type("MESHTYPE\n1\nSURFTAB1\n8\nCIRCLE\n0,0\n5\nCIRCLE\n0,0,4\n3\nZOOM\nE\nRULESURF\n5,0\n3,"
         "0\nSURFPATCH\nCHain\n"
         "1.0607,2.5607\n\n\n");
    // A regular octagon with corners at the distance r has the area 2 * sqrt(2) * r * r, here with
    // r = 3. The mesh isn't a surface, so areas() holds the patch alone.
    const double octagon = 2 * std::sqrt(2.) * 9;
    ASSERT_EQ(areas().size(), 1u) << said();
    EXPECT_NEAR(areas()[0], octagon, 1e-3);
}

TEST_F(Surfaces, BlendIntoEachOther)
{
    type("PLANESURF\n0,0\n10,10\nPLANESURF\n20,0\n30,10\nZOOM\nE\nSURFBLEND\n10,5\n\n20,5\n\n\n");
    // The gap from x = 10 to x = 20 is 10 wide and 10 long.
    EXPECT_EQ(areas(), (Areas{100, 100, 100}));
    type("PLANESURF\n20,20,5\n30,30,5\nZOOM\nE\nSURFBLEND\n10,5\n\n20,25\n\nCONtinuity\nG0\nG0\n\n");
    ASSERT_EQ(areas().size(), 5u);
    // Only the distance square to the edges counts, hypot(10, 5) = 11.18; a shift along them
    // doesn't change the area.
    EXPECT_NEAR(areas()[4], 10 * std::hypot(10, 5), 1e-3); // the edges lie 20 apart along themselves
    // Where one edge ends, a chain goes on; round a corner nothing does.
    type("ERASE\nALL\n\n(foreach y '(\"0,0\" \"0,4\") (command \"PLANESURF\" y "
         "\"@4,4\"))\nPLANESURF\n9,0\n12,8\n");
    type("ZOOM\nE\nSURFBLEND\n4,2\n4,6\n\n9,3\n\n\n");
    // The two squares offer one chain 8 long at x = 4, and the gap to x = 9 is 5 wide: 40.
    EXPECT_EQ(areas(), (Areas{16, 16, 24, 40}));
    type("SURFBLEND\n0,2\n2,0\n\n12,3\n\n");
    EXPECT_TRUE(hasSaid("No surface can join these edges"));
}

TEST_F(Surfaces, RunThroughNetsOfCurves)
{
    // The lines stick out by 1 at each end, and one of them runs the other way. Neither may show
    // in the result, which is the 10 x 10 between the crossings.
    type("(draw '(\"LINE\" \"0,-1\" \"0,11\" \"\"))\n(draw '(\"LINE\" \"10,-1\" \"10,11\" \"\"))\n");
    type("(draw '(\"LINE\" \"11,10\" \"-1,10\" \"\"))\n(draw '(\"LINE\" \"-1,0\" \"11,0\" \"\"))\n");
    type("ZOOM\nE\nSURFNETWORK\n0,5\n10,5\n\n5,0\n5,10\n\n"); // as far as they cross
    EXPECT_EQ(areas(), Areas{100});
    type("(setq s (entlast) l (draw '(\"LINE\" \"4,-1\" \"4,11\" \"\")))\n(setvar \"SURFTRIMPROJECTION\" "
         "99)\n");
    type("SURFTRIM\n!s\nPRO\nA\n\n!l\n\n1,1\n\n");
    // The line at x = 4 parts off 40 of the 100, and the click at 1,1 throws that side away.
    EXPECT_EQ(areas(), Areas{60});
    type("SURFUNTRIM\nSUR\n!s\n\n"); // it has a border of its own
    EXPECT_EQ(areas(), Areas{100});
    type("(draw '(\"LINE\" \"0,0\" \"0,10\" \"\"))\n(draw '(\"LINE\" \"10,0\" \"10,10\" \"\"))\n");
    // These two lie beside the first pair and cross neither of its lines.
    type("(draw '(\"LINE\" \"20,0\" \"30,0\" \"\"))\n(draw '(\"LINE\" \"20,5\" \"30,5\" \"\"))\n");
    type("ZOOM\nE\nSURFNETWORK\n0,5\n10,5\n\n25,0\n25,5\n\n");
    EXPECT_TRUE(hasSaid("must cross all"));
}

TEST_F(Surfaces, AreMovedWithThoseWhoseEdgesTheyJoin)
{
    const std::string floor = "PLANESURF\n0,0\n10,10\n", group = "GROUP\nALL\n\nZOOM\nE\n";
    for (const std::string& typed : {
             floor + "PLANESURF\n20,0\n30,10\n" + group + "SURFBLEND\n10,5\n\n20,5\n\n\n",
             floor + "(command \"EXTRUDE\" (draw '(\"LINE\" \"4,0\" \"4,10\" \"\")) \"\" 8)\n" + group +
                 "SURFFILLET\nRadius\n1\n10,5\n4,5\n\n",
         }) {
        // The group is made before the blend or the fillet and associativity is off, so erasing
        // the floor can take the new surface along only if that has joined the group.
        type("SURFACEASSOCIATIVITY\n0\n" + typed);
        const std::size_t count = areas().size();
        // Makes sure that the new surface exists; without it, an empty drawing after ERASE would
        // prove nothing.
        EXPECT_GE(count, 3u) << typed;
        type("ERASE\n10,5\n\n");
        EXPECT_EQ(areas().size(), 0u) << typed;
        type("ERASE\nALL\n\nSURFACEASSOCIATIVITY\n1\n");
    }
}

// The wall ends within the floor, and doesn't part it.
TEST_F(Surfaces, AreRoundedOnTheSideOfTheClick)
{
    type("PLANESURF\n0,0\n10,10\n(command \"EXTRUDE\" (draw '(\"LINE\" \"4,1\" \"4,9\" \"\")) \"\" 8)\n");
    for (const char* const side : {"10,5", "0,5"}) {
        type(std::string("SURFFILLET\nRadius\n1\n") + side + "\n4,5\n\n");
        ASSERT_EQ(areas().size(), 3u);
        EXPECT_NEAR(areas()[0], 90, 1e-3) << "a strip beside the wall is gone";
        const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
        const ZrDbObjectPointer<ZrDbEntity> fillet(ZrDbObjectId(space->last(true)));
        ZrDbExtents box;
        ASSERT_EQ(fillet->getGeomExtents(box), Zorv::eOk);
        // The wall stands at x = 4, so a fillet of radius 1 reaches from 4 to 5 or from 3 to 4:
        // the sums are 9 and 7.
        EXPECT_NEAR(box.minPoint().x + box.maxPoint().x, side[0] == '1' ? 9 : 7, 0.01);
        type("U\n");
    }
}

TEST_F(Surfaces, AreRoundedWhereTheyMeet)
{
    type("PLANESURF\n0,0\n10,10\n(command \"EXTRUDE\" (draw '(\"LINE\" \"4,0\" \"4,10\" \"\")) \"\" 8)\n");
    type("SURFFILLET\nRadius\n1\n10,5\n4,5\n\n");
    ASSERT_EQ(areas().size(), 3u);
    // The click at 10,5 keeps the floor from x = 5 on, 5 x 10. The wall loses its lowest 1 and
    // keeps 7 x 10. The fillet is a quarter of a circle, pi / 2 long and 10 wide.
    EXPECT_NEAR(areas()[0], 50, 1e-3);
    EXPECT_NEAR(areas()[1], 70, 1e-3);
    EXPECT_NEAR(areas()[2], 5 * pi, 1e-3);
    type("U\nSURFFILLET\nTrim\nNo\n10,5\n4,5\nRadius\n20\n");
    EXPECT_TRUE(hasSaid("No fillet with the radius"));
    // Untrimmed, both surfaces keep their whole areas; 15.708 below is 5 pi rounded to four
    // decimals.
    EXPECT_EQ(areas(), (Areas{100, 80}));
    type("1\n\n"); // another one may do
    EXPECT_EQ(areas(), (Areas{100, 80, 15.708}));
    // Sets trimming and the radius again, so that the choices made above don't reach later tests.
    type("SURFFILLET\nTrim\nYes\n\nFILLETRAD3D\n1\n");
}

// They had been rounded off without a word.
TEST_F(Surfaces, TellWhichCornersOfTheirCurvesTheyLose)
{
    const std::string lines = "PLINE 0,0 100,0 \nPLINE 0,100 100,100 \nPLINE 100,0 100,100 \n";
    for (const char* const way :
         {"SURFNETWORK 50,0 50,100 \n0,5 100,50 \n", "LOFT 50,0 50,100 \nG 0,5 100,50 \n"})
        for (const char* const side :
             {"PLINE 0,0 0,30 30,30 0,100 \n", "PLINE 0,0 0,30 A 0,100 \n", "PLINE 0,0 0,30 0,100 \n"}) {
            // The first side turns at 0,30 and at 30,30, which makes the two lost corners. The
            // third goes straight on through 0,30, so that vertex is no corner.
            type("ERASE ALL \nZOOM C 50,50 150\n" + lines + side);
            said();
            type(way);
            EXPECT_EQ(areas().size(), 1U) << way << side;
            EXPECT_EQ(hasSaid("rounded off: 2."), std::string(side).find("30,30") != std::string::npos)
                << way << side;
        }
}
