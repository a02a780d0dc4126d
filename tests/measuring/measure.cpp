/*
 * Types commands into a drafting program as a user would, clicks on its picture, and checks what
 * the measuring commands say, store in variables and shade on the screen. Many tests run a table
 * of cases: they draw something, take away the text said so far, type one case and look for a
 * piece of its report. Cases in a table often share one drawing or even one running command, so
 * their order matters. On sheets and in slanted views a click needs the place where a model point
 * is shown, which is worked out from the current viewport first.
 */
#include "support/CurveDrafting.h"
#include "support/seen_colours.h"

#include "application/current_drawing.h"
#include "host/application.h"
#include "pal/messages.h"
#include "viewports/sheet_places.h"
#include "viewports/ZrViewport.h"

using Measuring = Drafting;

TEST_F(Measuring, KeepsWhatWasMeasured)
{
    newDrawing();
    type("PLINE\n1,1\n5,1\n5,4\n1,4\nC\nCIRCLE\n8,3\n1\nCIRCLE\n8,6\n2\n");
    // The cases share one drawing and build on each other: ERASE ALL clears what earlier ones
    // measured, and L means what was drawn last. In the sloped AREA the sides are 30 and 5, as 4
    // across and 3 down make 5, hence 150, and 120 from above. Fillets of 0.15 at four corners
    // take away (4 - pi) * 0.15 * 0.15, about 0.0193, which leaves 11.9807 even at coordinates in
    // the millions.
    const struct {
        const char* typed;
        const wchar_t* variable;
        double value;
        const char* said;
    } cases[] = {
        {"DIST\n0,0\n3,4\n", L"DISTANCE", 5,
         "Distance = 5.0000, angle in the XY plane = 53.13, angle from the XY plane = 0"},
        {"DIST\n0,0,0\n900,0,-0.001\n", L"DISTANCE", 900, "angle from the XY plane = 0"}, // not -0
        {"DIST\n0,0,5\n5,0,0\n", L"DISTANCE", std::sqrt(50), "angle from the XY plane = -45"},
        {"DIST\n0,0\nM\n3,0\n3,4\n\n", L"DISTANCE", 7, "Distance = 7.0000"},
        {"AREA\n0,0\n2,0\n2,3\n0,3\n\n", L"AREA", 6, "perimeter = 10.0000"},
        {"AREA\n\n1,2\n", L"AREA", 12, "perimeter = 14.0000"},
        {"AREA\n0,0\n2,0\nA\n2,2\nL\n0,2\n\n", L"AREA", 4 + 3.14159265 / 2, "perimeter = 9.1416"},
        {"AREA 0,0,0 30,0,0 30,4,-3 0,4,-3 \n", L"AREA", 150, "As seen from above the area is 120.0000."},
        {"DIST\n0,0\nM\n2,0\nA\n2,2\n\n", L"DISTANCE", 2 + 3.14159265, "Distance = 5.1416"},
        {"AREA\nA\nO\n9,3\n10,6\n\n\n", L"AREA", 15.707963, "circumference = 12.5664"},
        {"AREA\nA\nO\n9,3\n9,3\n\n\n", L"AREA", 6.283185, "That one counts twice now."},
        {"-HATCH\n2,2\n\nAREA\nO\n2,2\n", L"AREA", 12, "Area = 12.0000, perimeter = 14.0000"},
        {"ERASE\n2,2\n\nLUNITS\n4\nAREA\n0,0\n12,0\n12,24\n0,24\n\nLUNITS\n2\n", L"AREA", 288,
         "288.0000 square in. (2.0000 square ft.)"},
        {"AREA\nA\n0,0\n2,0\n2,3\n0,3\n\nS\nO\n9,3\n\n\n", L"AREA", 2.858407, "Total area = 2.8584"},
        {"ERASE ALL \nELLIPSE C 5,5 10,5 0.5\nREGION L \nAREA O L\n", L"AREA", 7.853982,
         "perimeter = 20.3199"}, // as before REGION
        {"PLINE 0,0 4,0 4,3 0,3 \nAREA O L\n", L"AREA", 12,
         "as if a straight line closed it.\nArea = 12.0000, length = 11.0000"},
        {"FILLETRAD 0.15\nPLINE 512250.13,5402940.17 @4,0 @0,3 @-4,0 C\nZOOM E\n(setq e (entlast))\nFILLET P "
         "!e\nAREA O !e\n",
         L"AREA", 12 - (4 - 3.14159265) * 0.15 * 0.15, "\nObject: !e\nArea = 11.9807"},
        {"PLINE 2683150.13,1247820.17 @4,0.3 A S @-1,2 2683150.13,1247820.17 \nZOOM E\nAREA O L\n", L"AREA",
         8.123242, "\nObject: L\nArea = 8.1232"},
    };
    for (const auto& [typed, name, value, report] : cases) {
        // The result is dropped. The call takes away what was said before, so that the report of
        // an earlier case can't pass for this one's.
        said();
        type(typed);
        EXPECT_NEAR(variable<double>(name), value, 1e-6) << typed;
        EXPECT_TRUE(hasSaid(report)) << typed;
        // The command must have ended, or the next case would be typed into it.
        EXPECT_EQ(prompt(), "Command: ") << typed;
    }
}

// Edges of cut rafters miss each other by a hair: they had passed each other, and such outlines lain in no
// plane. Who types the corners of a slope has them rounded, and had been told what lies below it.
TEST_F(Measuring, TakesCornersOfARoofAsTheyAreSeen)
{
    // The last outline covers 2500 seen from above and rises by about 0.7813 per unit, so on the
    // slope it has 2500 * sqrt(1 + 0.7813 * 0.7813), about 3172.5. Its heights are rounded, and
    // the corners miss a common plane by a little; in the cases before it they miss by 1e-9.
    const char* const cases[][2] = {
        {"LINE 0,0 10,0 \nLINE 10,0,1e-9 10,10,1e-9 \nMEASUREGEOM A 5,0 10,5 X\n", "Angle = 90"},
        {"3DPOLY 0,0 4,0 4,3,1e-9 0,3 C\nAREA O L\n", "Area = 12.0000"},
        {"AREA 0,0,0 28,28,21.876 26,30,20.3134 26,94,20.3134 0,124,0 \n", "Area = 3172.5"}};
    for (const auto& [typed, report] : cases) {
        newDrawing();
        type("ZOOM W -1,-1 12,12\n");
        said();
        type(typed);
        EXPECT_TRUE(hasSaid(report)) << typed << said();
    }
}

// It stands out there, and the area of the whole solid had been told.
TEST_F(Measuring, TakesTheFaceThatControlPicks)
{
    newDrawing();
    // The first box is 4 x 3 x 2: its top has 12, its whole surface 2 * (12 + 8 + 6) = 52. The
    // side of the cone has pi * sqrt(5) = 7.0248. The mesh is 4 x 2 in four strips of 2 each. Two
    // slices leave a quarter of the ball, whose round side has 4 * pi = 12.5664, and the seam
    // halves that.
    type("BOX 1,1 5,4 2\nCONE 8,3 1 2\nLINE 1,6 5,6 \nLINE 1,8 5,8 \nSETVAR MESHTYPE 1\nSETVAR SURFTAB1 "
         "4\nRULESURF 1.2,6 1.2,8\nSOLIDHIST 1\nBOX 6,6 8,8 1\nSOLIDHIST 0\nVSCURRENT Conceptual\n"
         "SPHERE 12,4 2\nSLICE L  3 12,4 12,4,1 13,5 13,4\nSLICE L  3 12,4 12,4,1 13,3 13,4\n");
    const struct {
        const char* command;
        double x, y;
        bool isHeld;
        const char* said;
    } cases[] = {
        {"AREA O\n", 3, 2, true, "Area = 12.0000, perimeter = 14.0000"},
        {"AREA O\n", 7, 7, true, "Area = 4.0000, perimeter = 8.0000"}, // of a solid that knows its pieces
        {"MEASUREGEOM AR A O\n", 7, 7, true, "Area = 4.0000, perimeter = 8.0000"},
        {"AREA O\n", 8.5, 3.2, true, "Area = 7.0248\n"},
        {"AREA O\n", 13, 4.4, true,
         "all its pieces is 12.5664.\nArea = 6.2832\n"}, // parted by the ball's seam
        {"AREA O\n", 3, 1, true, "has no area"},         // an edge
        {"AREA O\n", 3, 2, false, "Area = 52.0000\n"},
        {"AREA O\n", 1.6, 6.7, true, "Area = 2.0000\n"}, // a quarter of the mesh
        {"AREA O\n", 1.6, 6.7, false, "Area = 8.0000\n"},
        {"MEASUREGEOM V O\n", 3, 2, true, "Volume = 24.0000"},
    };
    for (const auto& [command, x, y, isHeld, report] : cases) {
        constexpr double pixels = 88.89; // of a unit
        type(command);
        said();
        if (isHeld)
            host().driver().hold(zr::Key::Control);
        // Rows of the picture count from the top, so y is turned over: the point 3,2 becomes pixel
        // 266,621, fractions being cut off.
        click({static_cast<int>(x * pixels), static_cast<int>(799.5 - y * pixels)});
        // Control has to be up again before the next case, which may click the same place without
        // it.
        host().driver().release(zr::Key::Control);
        EXPECT_TRUE(hasSaid(report)) << command << x;
        cancel();
    }
}

// Whatever the base angle: a bearing that was typed is read again, and what is no direction has none.
TEST_F(Measuring, TellsBearingsAsTheyWereTyped)
{
    // The line runs at 120.25 degrees counted from east against the clock, and at 329.75 counted
    // from north with it. Both settings must give the same bearing.
    for (const char* const base : {"ANGBASE 0\nANGDIR 0\n", "ANGDIR 1\nANGBASE N\n"}) {
        newDrawing();
        type(std::string("AUNITS 4\nAUPREC 4\n") + base +
             "LINE 1,1 @4<N30d15'10\"W \nLIST L \nDIST 1,1 @4<S20dE\n");
        const std::string told = said();
        for (const char* const text :
             {"Angle: N 30d15'10\" W", "plane = S 20d0'0\" E, angle from the XY plane = 0d"})
            EXPECT_NE(told.find(text), told.npos) << base << told;
    }
    // This is still the drawing of the second round, where ANGDIR was 1 before N was typed. North
    // is kept as a quarter turn from east nevertheless.
    EXPECT_NEAR(variable<double>(L"ANGBASE"), M_PI / 2, 1e-9);
}

// Heights, tapers and lengths of arcs are no bearings.
TEST_F(Measuring, SlopesDontCountFromNorth)
{
    const struct {
        const char *typed, *asked;
    } cases[] = {
        {"POINT 10<N90dE<30\n", "(cdr (assoc 10 (entget (entlast))))"},
        {"CIRCLE 0,0 5\nEXTRUDE L \nT 10 3\nAREA O 5,0\n", "(getvar \"AREA\")"},
        {"ARC 5,0 0,5 -5,0\nLENGTHEN T A 90\n-4.99,0.3\n\n", "(cdr (assoc 51 (entget (entlast))))"},
        {"VPOINT R 30 40\n", "(getvar \"VIEWDIR\")"},
        {"UCS X 90\n", "(getvar \"UCSYDIR\")"},
        {"LINE 1,0 2,0 \nREVOLVE L \n0,0 0,1 30\nZOOM E\n", "(getvar \"EXTMIN\")"},
        {"LINE 0,0 0,1 \nLINE 1,0 2,0 \nREVSURF 1.5,0 0,0.2 0 30\n", "(getvar \"EXTMIN\")"},
    };
    for (const auto& [typed, asked] : cases) {
        std::string told[2];
        // Each case runs in a new drawing under either setting, and only the two printed answers
        // are compared. An angle wrongly counted from ANGBASE would make them differ.
        for (const int fromNorth : {0, 1}) {
            newDrawing();
            type(fromNorth ? "ANGBASE 90\nANGDIR 1\n" : "ANGBASE 0\nANGDIR 0\n");
            type(typed);
            said();
            type(std::string("(princ ") + asked + ")\n");
            told[fromNorth] = said();
        }
        EXPECT_EQ(told[0], told[1]) << typed;
    }
    // ANGBASE 90 and ANGDIR 1 are still in force from the last round. The second VPOINT accepts
    // the first angle with an empty line and must then offer the other as the -20 that was typed,
    // not turned by the base angle.
    type("AUNITS 2\nVPOINT R 50 -20\nVPOINT R\n\n");
    EXPECT_EQ(prompt(), "Angle from the XY plane, or [Other angle] <-20g>: ") << "as it is typed";
    cancel();
}

// MEASUREGEOM stays open over the whole table: a case types just an option and its answers, and X
// ends the command afterwards. A case that left its option unfinished would spoil those that
// follow.
TEST_F(Measuring, MeasuresOneThingAfterAnother)
{
    newDrawing();
    type("CIRCLE\n8,6\n2\nLINE\n1,1\n5,1\n\nLINE\n1,2\n1,6\n\nLINE\n1,0\n5,0\n\nARC\nC\n9,2\n10,2\n9,"
         "3\nBOX\n11,6\n12,8\n3\nPLANESURF\n11,1\n12,4\n");
    // Crossing outlines count each part once: 0,0 2,2 2,0 0,2 makes two triangles of 1, which
    // would cancel out if their directions counted. The spike in the square of 81 adds nothing,
    // while the holes take away triangles of 2 and 4. The roof is 3 by 5, as 3 across and 4 up
    // make 5. Where just one corner is raised there is no common plane, and 9 is the area seen
    // from above.
    const struct {
        const char* typed;
        const char* said;
    } cases[] = {
        {"D\n0,0\n3,4\n", "Distance = 5.0000"},
        {"R\n10,6\n", "Radius = 2.0000, diameter = 4.0000"},
        {"A\n4,1\n1,5\n", "Angle = 90"},
        {"A\n4,1\n4,0\n", "The lines don't meet."},
        {"A\n10,2\n", "Angle = 90"},
        {"A\n10,6\n8,9\n", "Angle = 90"},
        {"A\n\n0,0\n1,0\n1,1\n", "Angle = 45"},
        {"AR\n0,0\n2,0\n2,3\n0,3\n\n", "Area = 6.0000"},
        {"AR\n0,0\n2,2\n2,0\n0,2\n\n", "Area = 2.0000"},                           // it crosses itself
        {"AR\n0,0\n9,0\n9,9\n0,9\n0,5\n3,5\n3,7\n3,5\n0,5\n\n", "Area = 81.0000"}, // and only touches
        {"AR\n0,0\n5,0\n6,2\n4,2\n5,0\n9,0\n9,9\n0,9\n\n", "Area = 79.0000"},      // round a hole at its side
        {"AR\n0,0\n9,0\n9,9\n0,9\n0,2\n2,6\n0,6\n\n", "Area = 77.0000"},           // back at it
        {"AR\n0,0\n3,0\n3,3,4\n0,3,4\n\n", "Area = 15.0000, perimeter = 16.0000"}, // a roof
        {"AR\n0,0\n3,0\n3,3\n0,3,4\n\n", "Area = 9.0000, perimeter = 12.0000"},
        {"AR\nO\n11,7\n", "Area = 22.0000\n"},
        {"AR\nO\n3,0\n11,2\n", "This object has no area."},
        {"AR\nO\n11,2\n", "Area = 3.0000\n"},
        {"V\n0,0\n2,0\n2,3\n0,3\n\n5\n", "Volume = 30.0000"},
        {"V\nO\n11,7\n", "Volume = 6.0000"},
        {"V\nA\n0,0\n2,0\n2,3\n0,3\n\n5\n0,0\n1,0\n1,1\n0,1\n\n2\n\n", "Total volume = 32.0000"},
    };
    type("MEASUREGEOM\n");
    for (const auto& [typed, report] : cases) {
        said();
        type(typed);
        EXPECT_TRUE(hasSaid(report)) << typed;
    }
    type("X\n");
    EXPECT_EQ(prompt(), "Command: ");
    // Escape must leave the whole command, both at an option's first question and halfway through
    // its points.
    for (const char* const typed : {"MEASUREGEOM\nA\n\x1B", "MEASUREGEOM\nD\n0,0\n\x1B"}) {
        type(typed);
        EXPECT_EQ(prompt(), "Command: ") << typed;
    }
}

TEST_F(Measuring, TellsHowTheDrawingStands)
{
    newDrawing();
    // The UCS begins at 1,1, so the line from 1,1 to 20,2 is told as 0,0 to 19,1, and the base
    // point at the world's origin as -1,-1.
    type("LINE\n1,1\n20,2\n\nUCS 1,1 \nSTATUS\n");
    const std::string report = said();
    EXPECT_NE(report.find("Objects: 1"), std::string::npos);
    EXPECT_NE(report.find("0.0000,0.0000 - 19.0000,1.0000 (beyond the limits)"), std::string::npos) << report;
    EXPECT_NE(report.find("-1.0000,-1.0000,0.0000"), std::string::npos) << "the base point";
    type("TREESTAT\n");
    const std::string index = said();
    EXPECT_NE(index.find("Nodes: 1   Objects: 1\n"), std::string::npos) << index;
    EXPECT_NE(index.find("Nodes: 1   Objects: 0\n"), std::string::npos) << "the sheet";
    type("UCS W\n");
    // The timer is reset right before it is displayed. The expected text stops before the last
    // digit of the seconds, which leaves the test nearly ten seconds to get there.
    type("TIME\nON\nR\nD\n\n");
    EXPECT_TRUE(hasSaid("Timer (on)                   0 days 0:00:0"));
    EXPECT_EQ(prompt(), "Command: ");
}

// Where it covers itself a second time it is a hole.
TEST_F(DrawnObjects, AreasAreShadedWhileTheyAreMeasured)
{
    const Pixel inside = pixelOf(2, 4.5), hole = pixelOf(4, 4.5);
    const auto at = [&](Pixel place) { return picture().row(place.y)[place.x]; };
    const std::uint32_t background = at(inside);
    // The inner square runs the same way round as the outer one, so the hole comes from covering
    // the place twice and not from an opposite direction.
    type("AREA\n1,1\n7,1\n7,7\n1,7\n1,1\n3,3\n5,3\n5,5\n3,5\n3,3\n");
    const std::uint32_t shade = at(inside);
    EXPECT_NE(shade, background);
    EXPECT_GT(shade >> 8 & 0xFF, (shade & 0xFF) + 20) << "greener than the background";
    EXPECT_EQ(at(hole), background);
    type("\n");
    EXPECT_EQ(at(inside), background);

    // Of a hatch what it fills, and nothing of an island that lies across its edge.
    newDrawing();
    // The island is moved to x from 5.5 to 7.5, across the edge at 6. The point 7,4.5 then lies in
    // the island but outside the outline, and must stay as it was.
    type("PLINE 1,1 6,1 6,7 1,7 C\nPLINE 3,4 5,4 5,5 3,5 C\n-HATCH\nP\nS\n1.5,1.5\n\nMOVE 4,4  2.5,0 \n");
    const Pixel beside = pixelOf(7, 4.5);
    const std::uint32_t filled = at(inside), empty = at(beside);
    type("AREA A O 2,4.5 ");
    EXPECT_NE(at(inside), filled);
    EXPECT_EQ(at(beside), empty);
    cancel();
}

TEST_F(DrawnObjects, BentFacesAreShadedLikeFlatOnes)
{
    newDrawing();
    type("CYLINDER 4,4 2 6\nVPOINT 0,-1,0\nZOOM C 4,4,3 10\nVSCURRENT Conceptual\n");
    const Pixel middle{variable<int>(L"VIEWSIZE") ? 600 : 0, pictureHeight() / 2};
    const auto at = [&] { return picture().row(middle.y)[middle.x]; };
    const std::uint32_t before = at();
    type("AREA A O\n");
    host().driver().hold(zr::Key::Control);
    click(middle);
    host().driver().release(zr::Key::Control);
    EXPECT_TRUE(hasSaid("75.3982"));
    // The pointer goes away first, so that the pixel read next shows the face and not the cursor.
    move({10, 10});
    const std::uint32_t shade = at();
    // Green must have gained over the lowest byte by more than 20. The terms are spread over both
    // sides so that no unsigned difference can fall below zero.
    EXPECT_GT((shade >> 8 & 0xFF) + (before & 0xFF), (shade & 0xFF) + (before >> 8 & 0xFF) + 20) << "greener";
    cancel();
}

TEST_F(DrawnObjects, AnglesAreSeenWhileTheirSecondLegIsPointedAt)
{
    const Pixel onFirstLeg = pixelOf(5, 2);
    // The rows that shownPixel takes count from the bottom, those of pixelOf from the top.
    const auto seen = [&] { return shownPixel(onFirstLeg.x, pictureHeight() - 1 - onFirstLeg.y); };
    type("MEASUREGEOM\nA\n\n2,2\n8,2\n");
    const auto before = seen();
    move(pixelOf(6, 5));
    EXPECT_NE(seen(), before);
    cancel();
    EXPECT_EQ(seen(), before);
}

TEST_F(DrawnObjects, MeasuresFollowThePointer)
{
    newDrawing();
    // The rectangle has 40 and the circle pi, so 36.8584 lies between them. The small circle takes
    // 0.1963 from the large one and leaves 2.9452. The second click adds that, which makes
    // 39.8037, and a second click into the first area takes 36.8584 off again.
    type("PLINE 1,1 9,1 9,6 1,6 _c\nCIRCLE 7,4 1\nCIRCLE 7.5,4 0.25\nMEASUREGEOM\n");
    const Imvel::Image before = picture();
    type("_Quick\n");
    move(pixelOf(3, 3));
    EXPECT_NE(picture(), before);
    const Pixel inside = pixelOf(3, 3);
    click(inside);
    EXPECT_TRUE(hasSaid("Area = 36.8584")) << "without the circle, whatever lies in that: " << said();
    click(pixelOf(7, 4));
    EXPECT_TRUE(hasSaid("Area = 39.8037"));
    click(inside);
    EXPECT_TRUE(hasSaid("Area = 2.9452")) << "taken away again";
    type("_Radius\n8,4\n");
    EXPECT_TRUE(hasSaid("Radius = 1.0000"));
    type("_X\n");
    EXPECT_EQ(prompt(), "Command: ");
    close();
}

TEST_F(DrawnObjects, MeasuresLeaveOutWhatFacesHide)
{
    newDrawing();
    type("BOX 1,1 9,6 2\nVSCURRENT H\n");
    move(pixelOf(3, 3));
    const auto measured = [&] {
        type("MEASUREGEOM\n_Quick\n");
        move(pixelOf(3, 3));
        const Imvel::Image shown = picture();
        cancel();
        return shown;
    };
    const Imvel::Image alone = measured();
    // Makes sure that measures were drawn at all; otherwise the comparison below would hold for
    // two bare pictures.
    EXPECT_NE(alone, picture());
    type("LINE 5,2 5,5 \n"); // on the floor
    EXPECT_EQ(measured(), alone);
    close();
}

using SeenMeasuring = CurveDrafting;

// What a viewport shows on a sheet is as long as it is in the model.
TEST_F(SeenMeasuring, CountsInTheModelBehindViewports)
{
    newDrawing();
    // The viewport shows the model at a tenth: x,y appears at 3 + x/10, 2.5 + y/10. The quadrants
    // at 5,0 and -5,0 are thus clicked at 3.5,2.5 and 2.5,2.5.
    type(
        "CIRCLE 0,0 5\nLINE 8,-10 -8,-10 -8,10 \nTILEMODE 0\n"); // half a unit wide on the sheet, round 3,2.5
    addSheetViewport();
    type("DIST\nQUA\n");
    clickAt(3.5, 2.5);
    type("QUA\n");
    clickAt(2.5, 2.5);
    EXPECT_NEAR(variable<double>(L"DISTANCE"), 10, 1e-6);
    type("DIST 0,0 3,4\n");
    EXPECT_NEAR(variable<double>(L"DISTANCE"), 5, 1e-9);
    type("AREA 2,2 3,2 3,3 2,3 \n");
    EXPECT_TRUE(hasSaid("area = 100.0000, perimeter = 40.0000"));
    // One square unit of the sheet counts as 100 in the model. In the third case the second
    // outline reaches beyond the viewport, so the total is kept in units of the sheet: 1 + 97 =
    // 98. A height is taken as typed and not scaled, hence 100 * 2 = 200.
    for (const auto& [typed, told] :
         {std::pair("DIST 2,2 M 3,2 3,3 T\n", "distance = 20.0000"),
          {"AREA A 2,2 3,2 3,3 2,3  2,2 3,2 3,3 2,3  \n", "total area = 200.0000"},
          {"AREA A 2,2 3,2 3,3 2,3  2,2 99,2 99,3 2,3  \n", "Total area = 98.0000\n\nAdding"}, // beside it
          {"MEASUREGEOM V 2,2 3,2 3,3 2,3  2 X\n", "with the same height: volume = 200.0000"}}) {
        said();
        type(typed);
        const std::string all = said();
        EXPECT_NE(all.find(told), all.npos) << all;
    }
    type("MEASUREGEOM\nR\n");
    clickAt(3.5, 2.5);
    EXPECT_TRUE(hasSaid("Radius = 5.0000"));
    type("A\n");
    clickAt(3, 1.5);
    clickAt(2.2, 2.5);
    EXPECT_TRUE(hasSaid("Angle = 90"));
    cancel();

    // Seen from a corner, too.
    type("MSPACE\nVPOINT 1,-1,1\n");
    // Takes a model point to where the current viewport shows it, and from there to the sheet. It
    // has to be called before PSPACE, while that viewport is still the current one.
    const auto onPaper = [](const ZrGePoint3d& place) {
        const ZrGePoint3d seen = GetCurVP()->cvwtd(place);
        return onSheet(*GetCurVP(), ZrGePoint2d(seen.x, seen.y));
    };
    const ZrGePoint2d right = onPaper({5, 0, 0}), left = onPaper({-5, 0, 0});
    type("PSPACE\nDIST\nQUA\n");
    clickAt(right.x, right.y);
    type("QUA\n");
    clickAt(left.x, left.y);
    EXPECT_TRUE(hasSaid("X difference = -10.0000, Y difference = 0.0000"));
}

// Others had been taken, which lay nearer to the click in the plane that the user draws in.
TEST_F(SeenMeasuring, TakesTheEdgesThatAreClickedInSlantedViews)
{
    newDrawing();
    // OSMODE 0 keeps the clicks from being drawn to nearby points. Both clicks fall on edges of
    // the top: 1,2.25 lies on the slanted side from 4,0 to 0,3, which meets the side along y = 0
    // at atan(3/4) = 36.87 degrees.
    type("PLINE 0,0 4,0 0,3 C\nEXTRUDE L  5\nOSMODE 0\n");
    for (const char* const view : {"VPOINT 1,1,2\nZOOM E\n", "DVIEW ALL \nD 40\n\n"}) {
        type(std::string(view) + "MEASUREGEOM A\n");
        said();
        for (const ZrGePoint3d& middle : {ZrGePoint3d(1, 0, 5), ZrGePoint3d(1, 2.25, 5)}) {
            const ZrGePoint3d seen = GetCurVP()->cvwtd(middle);
            clickAt(seen.x, seen.y);
        }
        EXPECT_TRUE(hasSaid("Angle = 36.87")) << view << said();
        cancel();
    }
}

// An angled plan leaves room for a detail, which has its own scale.
TEST_F(SeenMeasuring, CountsInTheViewportWhoseOutlineEnclosesIt)
{
    newDrawing();
    // The detail shows 30 units on 3, the angled plan 900 on 9, so a square of 1 counts as 100 or
    // 10000. The box round the plan's outline would take in the detail as well, so only the
    // outline itself tells them apart. The last square touches both and stays in units of the
    // sheet.
    type("CIRCLE 0,0 5\nTILEMODE 0\nERASE ALL \nMVIEW 6,6 9,9\nMSPACE\nZOOM W 0,0 30,30\nPSPACE\n"
         "PLINE 0,0 9,0 9,5 5,5 5,9 0,9 C\nMVIEW O L\nMSPACE\nZOOM W 0,0 900,900\nPSPACE\n");
    for (const auto& [typed, told] :
         {std::pair("AREA 7,7 8,7 8,8 7,8 \n", "area = 100.0000"),
          {"AREA 1,1 2,1 2,2 1,2 \n", "area = 10000.0000"},
          {"AREA 4,4 8,4 8,8 4,8 \n", "Area = 16.0000, perimeter = 16.0000\n\n"}}) {
        said();
        type(typed);
        const std::string all = said();
        EXPECT_NE(all.find(told), all.npos) << all;
    }
}

// 5 × 5 millimeters, in a drawing in meters.
TEST_F(Measuring, WhatIsMadeOfFacesHasAnArea)
{
    for (const char* const kind : {"0", "1"}) { // meshes of the old kind and of the new one
        newDrawing();
        // The rule runs 3 across and 4 up, so it is 5 long, and 5 * 4 = 20. The erasing keeps the
        // new surface alone.
        type(std::string("MESHTYPE ") + kind +
             "\nLINE 0,0 4,0 \nLINE 0,3,4 4,3,4 \nRULESURF\n1,0\n1,3,4\n"
             "ERASE\nALL\nR\nL\n\n");
        said();
        type("AREA\nO\nL\n");
        EXPECT_TRUE(hasSaid("Area = 20.0000")) << kind;
    }
    type("ERASE\nALL\n\n3DFACE 0,0 4,0 4,3,4 0,3,4 \n");
    said();
    type("AREA\nO\nL\n");
    EXPECT_TRUE(hasSaid("Area = 20.0000"));
}

// Who covers a roof draws in its plane, also where coordinates are those of a country.
TEST_F(Measuring, PolylinesInSpaceHaveAnAreaWhereTheyLieInTheUsersPlane)
{
    type("UCS 3 3512000.123,5401000.377,81.37 @1,2,0 @-2,1,1.3\n3DPOLY 0,0 5,0 5,4 0,4 C AREA O (entlast)\n");
    EXPECT_TRUE(hasSaid("Area = 20.0000"));
    // Seen from the world's plane the same outline is tilted, so it is told as a length: 5 + 4 + 5
    // + 4 = 18.
    type("UCS W\nAREA O (entlast)\n");
    EXPECT_TRUE(hasSaid("is 18.0000 long, and slopes"));
    cancel();
}

// An island within an island, where that isn't filled.
TEST_F(Measuring, HatchesEndWhereTheirPatternDoes)
{
    newDrawing();
    // The squares are 18, 10 and 4 wide. Only the ring between the outer two is filled: 324 - 100
    // = 224, with 72 + 40 = 112 round it. The innermost adds nothing.
    type("POLYGON\n4\n0,0\nC\n9\nPOLYGON\n4\n0,0\nC\n5\nPOLYGON\n4\n0,0\nC\n2\nZOOM\nE\n");
    type("-HATCH\nP\nSOLID\n7,0\n\nAREA\nO\nL\n");
    EXPECT_TRUE(hasSaid("Area = 224.0000, perimeter = 112.0000")) << said();

    // Who orders skirting boards goes round what is filled, and not on beside it.
    for (const auto& [moved, size] :
         {std::pair("5,0", "Area = 78.0000, perimeter = 38.0000"), // across the edge
          {"4,0", "Area = 76.0000, perimeter = 40.0000"},          // to it
          {"0,1", "Area = 76.0000, perimeter = 44.0000"}}) {
        newDrawing();
        type("PLINE 0,0 10,0 10,8 0,8 C\nPLINE 4,3 6,3 6,5 4,5 C\n(setq i (entlast))\nZOOM E\n-HATCH 1,1 \n");
        type(std::string("(setq h (entlast))\nMOVE !i  ") + moved + " \nAREA O !h\n");
        EXPECT_TRUE(hasSaid(size)) << moved << said();
    }
}

TEST_F(Measuring, SmallAreasAndVolumesArentNothing)
{
    // The same small shape must have the same area at either place, although far from the origin
    // its coordinates leave far fewer digits for the difference between its corners.
    for (const std::string corner : {"0,0", "500000,5400000"}) { // where a country has its coordinates
        newDrawing();
        type("PLINE " + corner + " @.3,.3 @0,-.3 @-.3,.1 C\nZOOM E\nPEDIT L F \nAREA O L\n");
        EXPECT_TRUE(hasSaid("Area = 0.08244")) << corner << said();
    }
    newDrawing();
    // 0.005 * 0.005 = 0.000025, and times 0.02 that is 0.0000005. With four decimals both would
    // read as 0.0000.
    type("PLINE 0,0 0.005,0 0.005,0.005 0,0.005 C\nAREA O 0,0\nLIST L \n");
    EXPECT_TRUE(hasSaid("Area = 0.00002500"));
    type("ERASE L \nBOX 0,0 0.005,0.005 0.02\nMASSPROP L \nN\n");
    EXPECT_TRUE(hasSaid("Volume:                  0.0000005000"));
}
