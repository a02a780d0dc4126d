/*
 * Draws closed curves and regions and makes solids of them by EXTRUDE, LOFT, SWEEP, REVOLVE and
 * THICKEN. The volumes are compared with formulas or with fixed numbers, and input that can't
 * become a solid must give a message and leave no solid. Most steps begin with U, which removes
 * the last solid and brings the profile back for the next try, so a line can't be taken out or
 * moved alone.
 */
#include "support/Drafting.h"
#include "support/solids.h"

#include <cmath>
#include <numbers>

namespace
{
class Profiles : public Drafting
{
protected:
    double volume() const { return onlyVolumeOf(database()); }
};
constexpr double pi = std::numbers::pi;
} // namespace

TEST_F(Profiles, BecomeSolidsByAHeightOrADirection)
{
    type("PLINE\n1,1\n5,1\n5,4\n1,4\nC\nEXTRUDE\n3,1\n\n2\n");
    EXPECT_NEAR(volume(), 24, 1e-9);
    type("U\nEXTRUDE\n3,1\n\n0\n\n"); // 0 is asked again; Enter takes the last height
    EXPECT_NEAR(volume(), 24, 1e-9);
    // A slanting direction counts by its height: 4 * 3 * 3 = 36, whatever its shift along x.
    type("U\nEXTRUDE\n3,1\n\nD\n0,0\n1,0,3\n");
    EXPECT_NEAR(volume(), 36, 1e-9);
    type("U\nPOINT\n7,7\nEXTRUDE\n7,7\n\n");
    EXPECT_TRUE(hasSaid("left out: 1"));
    cancel();
    EXPECT_TRUE(volumesOf(database()).empty());
    type("PLINE 1,1 5,4 5,1 1,4 C EXTRUDE L \n"); // two corners in the wrong order
    EXPECT_TRUE(hasSaid("cross themselves, left as they are: 1"));
    cancel();
}

// Panes and a bent lid, drawn from before: whichever way round, they get their thickness on one side.
TEST_F(Profiles, LeaveTheirPlaneOnTheSideFromWhichTheyWereDrawn)
{
    for (const char* const drawn :
         {"PLINE 0,0 0,3 5,3 5,0 C\n", "PLINE 0,0 5,0 5,3 0,3 C\n", "LINE 0,0 0,3 5,3 5,0 C\nREGION ALL \n",
          "LINE 0,0 5,0 5,3 0,3 C\nREGION ALL \n", "ARC 0,0 2,3 5,0\n", "ARC 5,0 2,3 0,0\n"}) {
        // After a turn of 90 degrees about X the normal of the drawing plane points to negative y
        // in the world. A height of 2 must therefore reach from y = 0 to -2 for each of the drawn
        // orders.
        type("UCS X 90\n" + std::string(drawn) + "UCS W\nEXTRUDE L\n\n2\n");
        ZrDbExtents box;
        inCommand([&] {
            const ZrDbObjectPointer<ZrDbEntity> last{
                ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->last(true))};
            last->getGeomExtents(box);
        });
        EXPECT_NEAR(box.minPoint().y, -2, 1e-6) << drawn;
        EXPECT_NEAR(box.maxPoint().y, 0, 1e-6) << drawn;
        type("ERASE ALL\n\n");
    }
}

TEST_F(Profiles, RiseToATipThatIsOfferedBehindTheirCurve)
{
    type("CIRCLE 2,2 1\nLOFT 3,2\n");
    EXPECT_NE(prompt().find("[POint/"), std::string::npos) << prompt();
    type("PO 2,2,3\n\n\n");
    // A cone with radius 1 and height 3 holds pi * 3 / 3 = pi.
    EXPECT_NEAR(volume(), pi, 1e-6);
}

TEST_F(Profiles, LeanInwardsOrFollowAPath)
{
    type("PLINE\n0,0\n4,0\n4,4\n0,4\nC\nEXTRUDE\n2,0\n\nT\n90\n5\n10\n"); // 90 is asked again
    // Both sides lean in by 10 * tan(5 degrees), so the top is about 2.25 wide. The next line is
    // the frustum formula, height times both areas and the root of their product, divided by 3.
    const double side = 4 - 20 * std::tan(pi / 36);
    EXPECT_NEAR(volume(), 10 * (16 + side * side + 4 * side) / 3, 1e-6);
    // The first click for the path hits the profile itself, which is refused; the second takes the
    // upright line of length 7.
    type("U\nLINE\n9,1\n9,1,7\n\nEXTRUDE\n2,0\n\nP\n2,0\n9,1\n"); // the profile is no path; it goes up
    EXPECT_TRUE(hasSaid("swept itself"));
    EXPECT_NEAR(volume(), 16 * 7, 1e-6);
}

TEST_F(Profiles, WithHolesAreToldToLoseThemInALoft)
{
    // The copy carries the hole with it, so both sections have one and the message counts 2.
    type("PLINE 0,0 10,0 10,10 0,10 C\nPLINE 4,4 6,4 6,6 4,6 C\nREGION ALL \nSUBTRACT 0,5  4,5 \n"
         "COPY L  0,0 0,0,5\n\n(setq r (ssget \"_X\"))\n(command \"LOFT\" (ssname r 0) (ssname r 1) \"\" "
         "\"\")\n");
    EXPECT_TRUE(hasSaid("Sections whose holes are closed: 2"));
}

// Such as letters: each piece counts, and outside of it nothing does.
TEST_F(Profiles, MayBeAreasInSeveralPieces)
{
    // UNION makes one region of two squares that lie 2 apart, so a single entity is extruded
    // below.
    type("PLINE 0,0 4,0 4,4 0,4 C PLINE 6,0 10,0 10,4 6,4 C REGION ALL \nUNION ALL \n(setq a (entlast))\n"
         "EXTRUDE !a \nT 45 1\n");
    // Bottom, top and four times the middle, divided by 6: at 45 degrees and height 1 the side
    // goes from 4 over 3 to 2.
    constexpr double pyramid = (16 + 4 + 4 * 9) / 6.;
    EXPECT_NEAR(volume(), 2 * pyramid, 1e-6);
    type("U\nEXTRUDE !a \nT -45 1\n");
    // Outwards the side grows from 4 over 5 to 6. Each piece gains 1 on the side of the gap of 2,
    // so they touch just at the top.
    constexpr double outwards = (16 + 36 + 4 * 25) / 6.;
    EXPECT_NEAR(volume(), 2 * outwards, 1e-6) << "they meet at the top";
    type("U\nLINE 0,0 0,0,5 \n(command \"SWEEP\" a \"\" (entlast))\n");
    EXPECT_NEAR(volume(), 2 * 16 * 5, 1e-6);
    type("U\nCONVTOSURFACE !a \nTHICKEN L \n0.5\n");
    EXPECT_NEAR(volume(), 2 * 16 * 0.5, 1e-6);
    // Two steps back, over THICKEN and CONVTOSURFACE, bring the region back.
    type("U\nU\nCIRCLE 2,2,9 1\n(command \"LOFT\" a (entlast) \"\" \"\")\n");
    EXPECT_TRUE(hasSaid("can't be lofted"));
    EXPECT_TRUE(volumesOf(database()).empty());
}

// The ellipse gets smaller, and its hole in another area larger.
TEST_F(Profiles, LeanAlongBentCurves)
{
    type("ELLIPSE\n-3,0\n3,0\n1\nEXTRUDE\nL\n\nT\n45\n0.1\n");
    // At 45 degrees the inset equals the height t, and the area is 9.4248 - 13.365 * t + pi * t *
    // t. Summed up to 0.1 that gives 0.8767.
    EXPECT_NEAR(volume(), 0.8767, 1e-4);
    type("U\nPLINE\n-5,-3\n5,-3\n5,3\n-5,3\nC\nREGION\nALL\n\nSUBTRACT\n5,0\n\n3,0\n\n"
         "EXTRUDE\nL\n\nT\n45\n0.1\n");
    EXPECT_NEAR(volume(), 4.83098, 1e-4);
    // At height 2 the hole would be 5 by 3 in its half axes, while the rectangle has shrunk to 3
    // by 1.
    type("U\nEXTRUDE\nL\n\nT\n45\n2\n");
    EXPECT_TRUE(volumesOf(database()).empty()) << "the hole would swallow it";
}

// A tray with a draft: its round corners end in points. So do round holes that close before the top.
TEST_F(Profiles, LeanInBeyondTheirRoundCorners)
{
    const double lean = std::tan(pi / 6), radius = 0.5, height = 2;
    type("PLINE 0.5,0 9.5,0 A CE 9.5,0.5 10,0.5 L 10,5.5 A CE 9.5,5.5 9.5,6 L 0.5,6 A CE 0.5,5.5 0,5.5 L "
         "0,0.5 "
         "A CE 0.5,0.5 0.5,0  EXTRUDE L  T 30 2\n");
    const double sharp =
        60 * height - 16 * lean * height * height + 4 * lean * lean * std::pow(height, 3) / 3;
    // Between a sharp corner and a round one lies (4 - pi) * radius * radius for all four
    // together. This shrinks to nothing at the height radius / lean, about 0.87, as a cone does,
    // so a third of base times height is taken off.
    const double corners = (4 - pi) * std::pow(radius, 3) / (3 * lean);
    EXPECT_NEAR(volume(), sharp - corners, 1e-4);
    type("ERASE ALL \nPLINE 0,0 10,0 10,6 0,6 C CIRCLE 5,3 0.5 REGION ALL \n"
         "SUBTRACT 0,1  5.5,3  EXTRUDE L  T -30 2\n");
    // Here the outside widens, so the middle term is added. The hole closes at the same 0.87 and
    // is a cone to take off.
    const double wider =
        60 * height + 16 * lean * height * height + 4 * lean * lean * std::pow(height, 3) / 3;
    EXPECT_NEAR(volume(), wider - pi * std::pow(radius, 3) / (3 * lean), 1e-4);
}

// Half an ellipse and the line between its ends.
TEST_F(Profiles, LeanWhereBentCurvesMeetLines)
{
    type("(command \"ELLIPSE\" \"Arc\" \"-4,0\" \"4,0\" 3 0 180)\nLINE\n4,0\n-4,0\n\nREGION\nALL\n\n");
    type("EXTRUDE\nL\n\nT\n10\n2\n");
    EXPECT_NEAR(volume(), 31.28022, 1e-4);
    type("U\nEXTRUDE\nL\n\nT\n-10\n2\n");
    EXPECT_NEAR(volume(), 44.71095, 1e-4);
    // The sides would move in by 2 * tan(60 degrees) = 3.46, more than the whole depth of 3.
    type("U\nEXTRUDE\nL\n\nT\n60\n2\n");
    EXPECT_TRUE(volumesOf(database()).empty()) << "its sides meet before the end";
    type("ERASE\nALL\n\nSPLINE\n0,0\n3,2\n6,-1\n10,0\n\nLINE\n10,0\n10,-6\n0,-6\n0,0\n\nJOIN\nALL\n\n");
    type("EXTRUDE\nALL\n\nT\n5\n2\n"); // one spline with corners
    EXPECT_NEAR(volume(), 118.6741, 1e-3);
}

TEST_F(Profiles, TurnAboutAnAxis)
{
    type("CIRCLE\n3,0\n1\nREVOLVE\n4,0\n\nY\n\n");
    // The area pi travels along the way of its centre, 2 * pi * 3. A quarter turn below gives a
    // quarter of it, 1.5 * pi * pi.
    EXPECT_NEAR(volume(), 6 * pi * pi, 1e-4);
    type("U\nLINE\n0,0\n0,5\n\nREVOLVE\n4,0\n\n\n0,1\n90\n");
    EXPECT_NEAR(volume(), 1.5 * pi * pi, 1e-4);
    // The first click, at 90,90, hits nothing; the axis is asked again and 0,1 answers.
    type("U\nLINE\n0,0\n0,5\n\nREVOLVE\n4,0\n\nObject\n90,90\n0,1\n\n");
    EXPECT_TRUE(hasSaid("There is no line with two ends."));
    EXPECT_NEAR(volume(), 6 * pi * pi, 1e-4) << "a missed click is no end";
    type("U\nREVOLVE\n4,0\n\n3,0\n3,5\n\n"); // through the middle of the circle
    EXPECT_TRUE(hasSaid("axis crosses the profile"));
    EXPECT_TRUE(volumesOf(database()).empty());
}

// Washers are drawn so.
TEST_F(Profiles, TellThatWideOutlinesCountByTheirMiddle)
{
    for (const char* const way : {"EXTRUDE L  10\n", "PRESSPULL 0,0 10 \n", "REGION L \n"}) {
        // A donut is a closed polyline with a width: here its middle runs at a diameter of 7 and
        // is 3 wide.
        type("ERASE ALL \nDONUT 4 10 0,0 \n" + std::string(way));
        EXPECT_TRUE(hasSaid("middle of wide polylines")) << way;
    }
    for (const char* const way : {"EXTRUDE L  10\n", "PRESSPULL 0,5 10 \n", "CONVTOSURFACE L \n"}) {
        // THICKNESS goes back to 0 before the tried command, so just the line itself carries the
        // height of 5.
        type("ERASE ALL \nTHICKNESS 5\nPLINE 0,0 W 1 1 0,9 \nTHICKNESS 0\n" + std::string(way));
        EXPECT_TRUE(hasSaid("have no width")) << "a bar has become a sheet: " << way;
    }
}
