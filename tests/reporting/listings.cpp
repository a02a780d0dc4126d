/*
 * Types commands through the Drafting fixture and looks for numbers in what LIST and DBLIST print.
 * A call of said() whose result is dropped clears away the output of the drawing commands, so that
 * the next one holds the listing alone. The last test calls the arc calculation directly.
 */
#include "measuring/listing_commands.h"
#include "modules/geometry/vertex_lengths.h"

#include <cmath>

#include "support/Drafting.h"
#include "support/own_home.h"

TEST_F(Drafting, ListsWhatIsSelectedAndTheWholeDrawing)
{
    type("CIRCLE 3,4 2\nLINE 0,0 10,0 \n");
    said();
    type("LIST\nL\n\n");
    const std::string last = said();
    EXPECT_NE(last.find("LINE"), std::string::npos) << last;
    EXPECT_NE(last.find("Length: 10.0000"), std::string::npos) << last;
    // L picks the line, which was drawn last, so the circle must stay out until DBLIST lists the
    // whole drawing.
    EXPECT_EQ(last.find("CIRCLE"), std::string::npos);
    type("DBLIST\n");
    const std::string all = said();
    EXPECT_NE(all.find("Radius: 2.0000"), std::string::npos) << all;
    EXPECT_NE(all.find("Length: 10.0000"), std::string::npos);
}

TEST_F(Drafting, ListsTheVerticesAndWidthsOfPolylines)
{
    for (const int form : {0, 2}) { // vertices as entities of their own, and light
        set(L"PLINETYPE", form);
        // The first segment tapers and is listed with both widths, while the second has 0.2 at
        // either end and is listed with one.
        type("PLINE 0,0 W 0.1 0.3 4,0 W 0.2 0.2 5,5 \n");
        said();
        type("LIST\nL\n\n");
        const std::string listed = said();
        for (const char* const part : {"Vertices: 3", "X=4.0000", "Width: 0.1000 to 0.3000", "Width: 0.2000"})
            EXPECT_NE(listed.find(part), std::string::npos) << part << listed;
    }
    // The middle of the curve weighs the three points by 1/4, 1/2 and 1/4, which gives y = 10 / 2
    // = 5 and z = 5 / 2 = 2.5.
    type("3DPOLY 0,0,0 20,10,5 40,0,0 \nPEDIT L S \nLIST L \n");
    EXPECT_TRUE(hasSaid("X=20.0000  Y=5.0000  Z=2.5000")) << "where it runs, not its corner: " << said();
}

TEST_F(Drafting, ListsAnglesAsTheUserTypesThem)
{
    // In the turned plane the arc runs from 0 to 80 degrees. Counted from the base of 10 these are
    // -10, listed as 350, and 70.
    type("UCS\nZ\n90\nANGBASE\n10\nARC\nC\n0,0\n5,0\nA\n80\n");
    said();
    type("LIST\nL\n\n");
    const std::string arc = said();
    EXPECT_NE(arc.find("Start angle: 350\n"), std::string::npos) << arc;
    EXPECT_NE(arc.find("End angle: 70\n"), std::string::npos) << arc;
    type("UCS\nW\nANGBASE 90\nCIRCLE 8,6 1\nHATCH P\nANSI31\n1\n30\n8,6\n\nLIST L\n\n");
    const std::string hatch = said();
    EXPECT_NE(hatch.find("Pattern angle: 30\n"), std::string::npos) << hatch;
}

// The plane of a rounding is worked out from lines whose ends have few digits behind the point.
TEST_F(Drafting, ListsAnglesAsTheUserTypesThemOnSlopesOfSurveyedPlaces)
{
    // The lines cross at right angles in 2000,1000 and are picked below that point, so the
    // rounding bulges upwards from 45 to 135 degrees. At 4500000000 neighbouring doubles lie about
    // 0.000001 apart.
    type("UCS 3 4500000000,5700000000,0 4500020000,5700010000,20000 4499980000,5700020000,10000\n"
         "LINE 1000,0 3000,2000 \nLINE 1000,2000 3000,0 \nZOOM E\nFILLET R 100\nFILLET 1200,200 2800,200\n"
         "LIST L \nUCS W\n");
    EXPECT_TRUE(hasSaid("Start angle: 45\n"));
}

TEST_F(Drafting, ListsWhereHatchesLieThatArentInTheUsersPlane)
{
    type("ELEVATION 7\nCIRCLE 3,4 2\nHATCH 3,4 \nELEVATION 0\n");
    // An empty text stands for a hatch in the user's plane, which is listed without any Z. After
    // the turn by 90 degrees about X, the point 5,4,7 has the old z as its y and minus the old y
    // as its z: 5,7,-4.
    for (const auto& [plane, listed] : {std::pair{"UCS W\n", "X=5.0000  Y=4.0000  Z=7.0000"},
                                        {"UCS 0,0,7 \n", ""},
                                        {"UCS W\nUCS X 90\n", "X=5.0000  Y=7.0000  Z=-4.0000"}}) {
        type(plane);
        said();
        type("LIST L \n");
        const std::string all = said();
        EXPECT_NE(all.find(*listed ? listed : "HATCH"), std::string::npos) << plane << all;
        EXPECT_EQ(all.find("Z=") != std::string::npos, *listed != 0) << plane << all;
    }
}

TEST(BulgeArc, RunsCounterClockwise)
{
    const double start[] = {0, 0, 0}, end[] = {2, 0, 0};
    double center[3] = {}, radius = 0, from = 0, to = 0;
    vertexToArc(start, end, 1, center, &radius, &from, &to);
    EXPECT_NEAR(from, M_PI, 1e-12);
    EXPECT_NEAR(to, 0, 1e-12);
    // A bulge of -1 is the same half circle run clockwise. The angles are given counter-clockwise
    // all the same, so they change places and from is now the angle of the end point, 0.
    vertexToArc(start, end, -1, center, &radius, &from, &to);
    EXPECT_NEAR(center[0], 1, 1e-12);
    EXPECT_NEAR(radius, 1, 1e-12);
    EXPECT_NEAR(from, 0, 1e-12);
}
