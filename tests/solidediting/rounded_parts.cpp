// Parts as they are made: with roundings, which go along when faces change.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "support/Drafting.h"
#include "support/solids.h"

namespace
{
constexpr double pi = std::numbers::pi;
constexpr double corner = 1 - pi / 4; // what a rounding of radius 1 takes away, for each unit of length

class RoundedParts : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        set(L"OSMODE", 0);
    }
    void look() { type("-VIEW SWISO\nZOOM E\n"); }
};
} // namespace

// A plate of 60 by 60 by 20 with a bore of 15.
TEST_F(RoundedParts, KeepTheirRoundingsWhenFacesChange)
{
    const double bore = 20 * pi * 15 * 15, upright = 20 * 64 * corner;
    const double inTheSide = 20 * (225 * std::acos(2. / 3) - 10 * std::sqrt(125.)); // of the bore, cut off
    struct Case {
        const char *rounded, *edit;
        double change; // of the volume
    };
    const Case cases[] = {
        {"0,0,10", "M\n0,30,10\n\n0,0,0\n-15,0,0", 15 * 60 * 20},
        {"0,0,10", "O\n0,30,10\n\n-5", -5 * 60 * 20},
        {"30,0,20\n0,0,10", "O\n45,30,10\n\n-2", -20 * pi * (17 * 17 - 15 * 15)},
        {"0,0,10\n0,60,10", "O\n0,30,10\n\n-20", inTheSide - 20 * 60 * 20},
        {"0,0,10", "O\n2.34,2.34,10\n\n3", 20 * (64 - 25) * corner}, // the rounding itself
        {"0,0,10", "O\n2.34,2.34,10\n\n-3", 20 * (64 - 121) * corner},
    };
    for (const Case& each : cases) {
        type("PLAN\n\nBOX 0,0 60,60 20\nCYLINDER 30,30,0 15 20\nZOOM E\nSUBTRACT 0,30,0\n\n15,30,0\n\n");
        look();
        type(std::string("FILLETEDGE\nR 8\n") + each.rounded + "\n\n\n");
        const double before = onlyVolumeOf(database());
        ASSERT_LT(before, 72000 - bore - upright + 1);
        type(std::string("SOLIDEDIT\nF\n") + each.edit + "\nX\nX\n");
        EXPECT_NEAR(onlyVolumeOf(database()), before + each.change, 0.01) << each.rounded << " " << each.edit;
        type("ERASE ALL\n\n");
    }
}

TEST_F(RoundedParts, GetLongerWithAllEdgesRoundTheirTop)
{
    const struct {
        const char *drawn, *way;
        double length; // of what it was
    } cases[] = {{"BOX 0,0 6,6 10\nFILLETEDGE R 1 0,0,5 6,0,5 6,6,5 0,6,5 \n\n", "0,0,3", 1.3},
                 {"BOX 0,0 6,6 10\nFILLETEDGE R 1 0,0,5 6,0,5 6,6,5 0,6,5 \n\n", "1,0,3", 1},
                 {"CYLINDER 3,3 3 10\n", "0,0,-3", 0.7},
                 {"CYLINDER 3,3 3 10\nCHAMFEREDGE D 1 1 3,0,10 \n\n", "0,0,3", 1 + 27 / (90 - 8 / 3.)},
                 {"CONE 3,3 3 T 1 10\n", "0,0,3", 1}}; // the top would change its size
    for (const auto& [drawn, way, length] : cases) {
        type("ERASE ALL \nVPOINT 1,-1,1\n" + std::string(drawn));
        const double before = onlyVolumeOf(database());
        type("VPOINT 0,-1,0\nZOOM E\nMOVE SU W -1,0,8 9,0,12 \n0,0,0 " + std::string(way) + "\n");
        EXPECT_NEAR(onlyVolumeOf(database()), before * length, 1e-3) << drawn << way;
        EXPECT_EQ(hasSaid("can't follow"), length == 1) << drawn << way;
    }
}

TEST_F(RoundedParts, KeepTheirRadiusWhereOnlyOneOfTheirFacesGoesOut)
{
    for (const bool isOtherSideSelected : {false, true}) {
        type("PLAN\n\nBOX 0,0 60,60 20\nZOOM E\n");
        look();
        type("FILLETEDGE\nR 8\n0,0,10\n\n\nSOLIDEDIT F O 30,0,10 2.34,2.34,10" +
             std::string(isOtherSideSelected ? " 0,30,10" : "") + "\n\n3\nX X\n");
        const double radius = isOtherSideSelected ? 11 : 8, sides = isOtherSideSelected ? 63 * 63 : 60 * 63;
        EXPECT_NEAR(onlyVolumeOf(database()), 20 * (sides - radius * radius * corner), 0.01);
        type("ERASE ALL\n\n");
    }
}

// Wherever the seams of both pipes lie.
TEST_F(RoundedParts, PipesGetOneOrABevelWhereTheyMeet)
{
    for (const char* const turn : {"0", "180", "70"}) {
        type("CYLINDER 0,0,-20 20 40\n(setq c (entlast))\nUCS Y 90\nCYLINDER 0,0,0 5 40\nROTATE L  0,0 " +
             std::string(turn) + "\nUNION !c L \nUCS W\nZOOM E\nVPOINT 1,0,0\n");
        type("FILLETEDGE R 2 20,0,5  \n");
        EXPECT_NEAR(onlyVolumeOf(database()), 51869.48, 0.01) << turn << said();
        type("U\nCHAMFEREDGE D 2 2 20,0,5  \n");
        EXPECT_NEAR(onlyVolumeOf(database()), 51918.21, 0.01) << turn << said();
        type("PLAN W\nERASE ALL \n");
    }
}

TEST_F(RoundedParts, KeepThemBetweenPipesWhenOneChanges)
{
    const std::pair<const char*, double> cases[] = {
        {"D 20.293,0,5.293 ", 51848.65},      // the whole rounding, of which the seam leaves two faces
        {"O 20.293,0,5.293  -0.5", 51849.93}, // half its radius
        {"O 20.293,0,5.293  1", 51869.48},    {"O 35,0,5  1", 52559.02}, // a thicker branch
        {"O 35,0,5  -1", 51280.24},
    };
    for (const auto& [edit, volume] : cases) {
        type("CYLINDER 0,0,-20 20 40\n(setq c (entlast))\nUCS Y 90\nCYLINDER 0,0,0 5 40\nUNION !c L \nUCS W\n"
             "ZOOM E\nVPOINT 1,0,0\nFILLETEDGE R 1 20,0,5  \nVPOINT 1,-1,1\nZOOM E\n");
        type("SOLIDEDIT F " + std::string(edit) + " X X\n");
        EXPECT_NEAR(onlyVolumeOf(database()), volume, 0.01) << edit << said();
        type("PLAN W\nERASE ALL \n");
    }
}

// A spline, lines and arcs that run on into each other. What goes has its middle 0.2234 behind the edge.
TEST_F(RoundedParts, AreRoundedAlongOutlinesThatWereJoined)
{
    type("ZOOM -20,-30 70,30\nSPLINE 0,0 S 90 25,14 50,0 E 270\nPLINE 0,0 0,-15 50,-15 50,0 \nFILLET R 3\n"
         "FILLET P L\nJOIN ALL \nAREA O L\nEXTRUDE L \n10\n");
    const double before = onlyVolumeOf(database()), length = variable<double>(L"PERIMETER");
    type("FILLETEDGE\nR 1\n25,14\n\n\n");
    EXPECT_NEAR(before - onlyVolumeOf(database()), corner * (length - 2 * pi * 0.2234), 1e-3);
    type("U\nCHAMFEREDGE\nD 1 1\n25,14\n\n\n");
    EXPECT_NEAR(before - onlyVolumeOf(database()), length / 2 - pi / 3, 1e-3);
}

// What stands beside it: the first one has a rounded front or a notch, which the second keeps whatever
// becomes of its own side.
TEST_F(RoundedParts, KeepWhatEndsInTheMiddleOfAnEdge)
{
    const double rounded = 10 * corner;
    const std::pair<const char*, double> cases[] = {
        {"SOLIDEDIT F M 15,3,5  0,0,0 0,0,1 X X\n", 600 - rounded},
        {"SOLIDEDIT F O 15,0,3  2 X X\n", 700 - rounded},
        {"SOLIDEDIT F R 15,3,5  0,5,5 20,5,5 -3 X X\n", 500 - rounded}, // told
    };
    for (const auto& [then, volume] : cases) {
        type("BOX 0,0,0 10,5,0 5\n");
        look();
        type(std::string("FILLETEDGE R 1 5,0,5  \nBOX 10,0,0 20,5,0 5\nZOOM E\nUNION ALL \n") + then);
        EXPECT_NEAR(onlyVolumeOf(database()), volume, 1e-4) << then;
        type("ERASE ALL \n");
    }
    EXPECT_TRUE(hasSaid("A rounding beside these faces can't be taken off meanwhile"));
}

TEST_F(RoundedParts, AreRoundedAndBevelledAsTheirEdgesTell)
{
    const std::string box = "BOX 0,0 60,40 20\n(setq a (entlast))\n", cut = "SUBTRACT !a  L \n",
                      ell = "PLINE 0,0 60,0 60,20 20,20 20,40 0,40 C\nEXTRUDE L  20\n",
                      bore = box + "CYLINDER 30,20 5 20\n" + cut,
                      boss = box + "CYLINDER 30,20,20 8 10\nUNION ALL \n";
    const auto round = [](double radius, double r) { // what goes along a circle, or comes at its foot
        const double middle = r * (10 - 3 * pi) / (12 - 3 * pi); // from the edge
        return 2 * pi * (radius + middle) * r * r * corner;
    };
    const struct {
        std::string drawn, blend;
        double change;
    } cases[] = {{box, "FILLETEDGE R 5 0,0,10 60,0,10 60,40,10 0,40,10  ", -4 * 20 * 25 * corner},
                 {box, "FILLETEDGE R 3 L 30,0,20 N A\n\n", -200 * 9 * corner + 4 * 27 * (5. / 3 - pi / 2)},
                 {ell, "FILLETEDGE R 4 20,20,10  ", 20 * 16 * corner},
                 {boss, "FILLETEDGE R 3 38,20,20  ", round(8, 3)},
                 {bore, "FILLETEDGE R 2 35,20,20  ", -round(5, 2)},
                 {box, "CHAMFEREDGE D 2 4 30,0,20  ", -60. * 4},
                 {box, "CHAMFEREDGE D 2 2 L 30,0,20 N A\n\n", -200 * 2 + 4 * 8 / 3.},
                 {ell, "CHAMFEREDGE D 4 4 20,20,10  ", 20 * 8},
                 {bore, "CHAMFEREDGE D 1 1 35,20,20  ", -pi / 3 * (36 + 30 + 25) + 25 * pi}};
    for (const auto& [drawn, blend, change] : cases) {
        type("ERASE ALL \nPLAN W\nZOOM W -50,-50 100,100\n" + drawn);
        const double before = onlyVolumeOf(database());
        type("VPOINT 1,-1.5,1\nZOOM E\n" + blend + "\n");
        EXPECT_NEAR(onlyVolumeOf(database()) - before, change, 1e-3) << drawn << blend;
    }
}

// As large as the whole side, over a bore, round corners that the kernel draws on along a side or leaves out,
// and where something else ends in the middle of the edge.
TEST_F(RoundedParts, StayAsTheyAreWhereABlendHasNoRoom)
{
    const std::string box = "BOX 0,0 60,40 20\n(setq a (entlast))\n", cut = "SUBTRACT !a  L \n",
                      beside = "BOX 10,0,0 20,5,0 5\nUNION ALL \n";
    const std::pair<std::string, std::string> cases[] = {
        {box, "FILLETEDGE R 20 0,0,10 0,40,10"},
        {"CYLINDER 0,0 30 15\n", "CHAMFEREDGE D 15 15 30,0,15"},
        {box + "CYLINDER 30,4 2 20\n" + cut, "FILLETEDGE R 3 10,0,20"},
        {box + "PLINE 20,5 40,5 40,25 A S 30,30 20,25 L CL\nEXTRUDE L  20\n" + cut,
         "FILLETEDGE R 3 30,5,20 40,15,20 30,30,20 20,15,20"}, // gone on round its circle, across the sides
        {box + "PLINE 10,10 40,10 40,20 30,30 20,30 10,20 C\nEXTRUDE L  20\n" + cut,
         "CHAMFEREDGE D 1 1 L 25,10,20 N"},
        {"BOX 0,0,0 10,5,0 5\nFILLETEDGE R 1 5,0,5  \n" + beside, "FILLETEDGE R 2 15,0,5"},
        {"BOX 0,0,0 10,5,0 5\n(setq a (entlast))\nBOX 4,-1,4 6,1,4 9\n" + cut + beside,
         "FILLETEDGE R 2 15,0,5"},
        {"PLINE 0,0 10,0 8,5 0,5 C\nEXTRUDE L  4\nBOX 7.05,4.9,1 7.25,5.1,3\nUNION ALL \n",
         "CHAMFEREDGE D 1 1 8,5,0.5"}, // the small block was lost
    };
    for (const auto& [drawn, blend] : cases) {
        type("ERASE ALL \nPLAN W\nZOOM W -50,-50 100,100\n-VIEW SWISO\n" + drawn);
        const double before = onlyVolumeOf(database());
        type("ZOOM E\n" + blend + "  \n");
        EXPECT_TRUE(hasSaid("These edges can't be")) << drawn << blend;
        cancel();
        EXPECT_DOUBLE_EQ(onlyVolumeOf(database()), before) << drawn << blend;
    }
}

// A cover: its sides take their chamfers along, whether these run round sharp corners or round ones.
TEST_F(RoundedParts, KeepChamfersThatRunRoundTheirCorners)
{
    for (const char* const corners : {"", "FILLETEDGE\nR 5\n0,0,10\n60,0,10\n0,40,10\n60,40,10\n\n\n"}) {
        type("BOX 0,0 60,40 20\n");
        look();
        type(corners + std::string("CHAMFEREDGE\nD 2 2\n0,20,20\n30,0,20\n60,20,20\n30,40,20\n\n\n"));
        const double before = onlyVolumeOf(database());
        const double section = 40 * 20 - 2 * 2; // across the cover
        for (const double way : {1., -3.}) {
            type("SOLIDEDIT\nF\nO\n0,20,10\n\n" + std::to_string(way) + "\nX\nX\n");
            EXPECT_NEAR(onlyVolumeOf(database()), before + way * section, 1e-3) << corners << way;
            type("U\n");
        }
        type("ERASE ALL\n\n");
    }
}

// The roundings below and above lie in one surface, and become one: the merging of such faces had never
// ended.
TEST_F(RoundedParts, GrowWithTheFaceThatIsExtruded)
{
    type("BOX 0,0 60,40 20\n");
    look();
    type("FILLETEDGE\nR 5\n0,0,10\n60,0,10\n\n\nSOLIDEDIT\nF\nE\n30,20,20\n\n5\n0\nX\nX\n");
    EXPECT_NEAR(onlyVolumeOf(database()), 25 * (2400 - 2 * 25 * corner), 1e-3);
    EXPECT_EQ(faceCountsOf(database()), std::vector<std::size_t>{8});
}

// Where three edges are seen at one place.
TEST_F(RoundedParts, AreRoundedAtTheEdgeWhosePointIsTyped)
{
    type("BOX 0,0 60,40 20\nZOOM E\n");
    for (const char* const edge : {"0,0", "60,0", "60,40", "0,40"})
        type(std::string("FILLETEDGE\nR 5\n") + edge + ",10\n\n\n");
    EXPECT_NEAR(onlyVolumeOf(database()), 48000 - 4 * 20 * 25 * corner, 1e-3);
}

// The upright edge leads smoothly into the rounding above it, and on along the top.
TEST_F(RoundedParts, TellWhichEdgesAreRoundedTogether)
{
    type("BOX 0,0 60,40 20\n");
    look();
    type("FILLETEDGE\nR 5\n0,20,20\n\n\nFILLETEDGE\nR 3\n0,0,10\n\n");
    EXPECT_TRUE(hasSaid("Edges: 3"));
    type("\n");
}

// With the radius of the last one there is no room over the ends of the others.
TEST_F(RoundedParts, MeetInOneCornerThoughMadeOneAfterAnother)
{
    type("BOX 0,0 60,40 20\n");
    look();
    for (const char* const edge : {"30,0,20", "0,20,20", "0,0,10"})
        type(std::string("FILLETEDGE\nR 5\n") + edge + "\n\n\n");
    const double inCorner = 125 * (1 - pi / 6);
    EXPECT_NEAR(onlyVolumeOf(database()), 48000 - (55 + 35 + 15) * 25 * corner - inCorner, 1e-3);
}

// The roundings of the rim meet in sharp edges.
TEST_F(RoundedParts, BecomeCoversWithAWall)
{
    const auto rounded = [](double length, double width, double height, double r) {
        return length * width * height - 2 * (length + width) * r * r * corner +
               4 * r * r * r * (5. / 3 - pi / 2);
    };
    type("BOX 0,0 60,40 20\n");
    look();
    type("FILLETEDGE\nR 5\n30,0,20\n0,20,20\n60,20,20\n30,40,20\n\n\n");
    EXPECT_NEAR(onlyVolumeOf(database()), rounded(60, 40, 20, 5), 1e-3);
    type("UCSORTHO 0\n-VIEW BOTTOM\nSOLIDEDIT\nB\nShell\n30,20,0\n30,20,0\n\n2\nX\nX\n");
    EXPECT_NEAR(onlyVolumeOf(database()), rounded(60, 40, 20, 5) - rounded(56, 36, 18, 3), 1e-3);

    type("U\n"); // and closed all round
    look();
    type("FILLETEDGE\nR 3\n0,0,10\n\n\n");
    const double outside = onlyVolumeOf(database());
    type("SOLIDEDIT\nB\nShell\n30,0,10\n\n2\nX\nX\n");
    EXPECT_NEAR(onlyVolumeOf(database()), outside - rounded(56, 36, 16, 3), 4);
}

// Open above, 2 thick. Inside there are no roundings then; round the blind hole stays a cup.
TEST_F(RoundedParts, BecomeWallsThatAreThickerThanTheirRoundings)
{
    const double room = 56 * 36 * 18;
    struct Case {
        const char* made;
        double outside, inside;
    };
    const Case cases[] = {
        {"FILLETEDGE\nR 1\n0,0,10\n\n\n", 48000 - 20 * corner, room},
        {"CYLINDER 45,20,20 6 -8\nSUBTRACT 0,20,20\n\n51,20,20\n\n", 48000 - 288 * pi, room - 640 * pi}};
    for (const Case& each : cases) {
        type("BOX 0,0 60,40 20\n");
        look();
        type(std::string(each.made) + "SOLIDEDIT\nB\nShell\n0,30,10\n30,5,20\n\n2\nX\nX\n");
        EXPECT_NEAR(onlyVolumeOf(database()), each.outside - each.inside, 1e-3) << each.made;
        type("ERASE ALL\n\n");
    }
}

// A housing of 60 by 60 by 40 with round corners, and what is sunk into its rim or stands out of it.
TEST_F(RoundedParts, HaveWallsAsThickAsTypedBesideRecessesAndNoses)
{
    const auto block = [](double width, double height, double r) {
        return (width * width - 4 * r * r * corner) * height;
    };
    const auto beyond = [](double r, double from) { // half of what a line cuts off a circle
        return (r * r * std::acos(from / r) - from * std::sqrt(r * r - from * from)) / 2;
    };
    const double noseBeside = 5 * 26 - 5 * 8 + beyond(8, 3), noseAbove = 51 * 26 - 64 * corner;
    const std::string housing = "BOX 0,0 60,60 40\n(setq a (entlast))\n",
                      upright = "FILLETEDGE R 5 0,0,20 60,0,20 60,60,20 0,60,20  \n",
                      subtract = "(command \"_SUBTRACT\" a \"\" (entlast) \"\")\n",
                      unite = "(command \"_UNION\" a (entlast) \"\")\n";
    const struct {
        std::string made, edit;
        double volume;
    } cases[] = {
        {housing + upright, "F O 30,30,40 ALL  1", block(62, 42, 6)},
        {housing + upright + "BOX 50,20,20 60,40,40\n" + subtract, "B S (entlast)  2",
         block(60, 40, 5) - 4000 - (block(56, 36, 3) - 10 * 24 * 20)},
        {housing + "BOX 50,20,0 60,40,20\nFILLETEDGE R 4 50,20,10 50,40,10  \n" + subtract,
         "B S (entlast)  -2",
         64 * 64 * 44 - (10 * 16 - 8 * corner) * 20 - (144000 - (200 - 32 * corner) * 20)},
        {"BOX 0,0 60,60 20\n(setq a (entlast))\nBOX 20,20 65,40 40\nFILLETEDGE R 5 65,20,20  \n" + unite,
         "B S (entlast)  -3",
         (66 * 66 + noseBeside) * 26 + noseAbove * 20 - 72000 - (100 - 25 * corner) * 20 -
             (900 - 25 * corner) * 20}};
    for (const auto& [made, edit, volume] : cases) {
        type(made + "SOLIDEDIT " + edit + "\nX\nX\n");
        EXPECT_NEAR(onlyVolumeOf(database()), volume, 0.01) << made << edit;
        type("ERASE ALL \n");
    }
}

// A housing with round corners and a rounded floor; and a step with a rounded foot that gets its wall
// outside.
TEST_F(RoundedParts, HaveWallsThatAreSharpWhereTheirRoundingsAreSmaller)
{
    const auto round = [](double length, double width, double r) {
        return length * width - 4 * r * r * corner;
    };
    const double fromSide = 4 * (10 - 3 * pi) / (12 - 3 * pi); // center of what the rounding takes away
    type("BOX 0,0 140,100 60\n");
    look();
    type("FILLETEDGE\nR 15\n0,0,30\n140,0,30\n0,100,30\n140,100,30\n\n\n");
    type("FILLETEDGE\nR 4\nC\n70,0,0\n\n\n");
    type("SOLIDEDIT\nB\nShell\n70,0,30\n70,50,60\n\n5\nX\nX\n");
    EXPECT_NEAR(onlyVolumeOf(database()),
                60 * round(140, 100, 15) - 55 * round(130, 90, 10) -
                    16 * corner * (360 + 2 * pi * (15 - fromSide)),
                0.01);
    type("ERASE ALL\n\nBOX 0,0 60,40 10\nBOX 0,0 20,40 30\nUNION ALL\n\n");
    look();
    type("-VIEW SEISO\nFILLETEDGE\nR 2\n20,20,10\n\n\nSOLIDEDIT\nB\nShell\n40,0,5\n\n-5\nX\nX\n");
    EXPECT_NEAR(onlyVolumeOf(database()), (70 * 20 + 30 * 20) * 50 - 40 * (1000 + 4 * corner), 0.01);
}

// As thick at the rim as below it, with a rounded floor or round a blind hole.
TEST_F(RoundedParts, HaveWallsThatSlant)
{
    const double slant = std::tan(pi / 60), wall = 3 / std::cos(pi / 60);
    const auto across = [&](double z) {
        return (60 + 2 * (z * slant - wall)) * (40 + 2 * (z * slant - wall));
    };
    const double room = 17 * (across(3) + 4 * across(11.5) + across(20)) / 6;
    const std::pair<const char*, double> cases[] = {
        {"FILLETEDGE\nR 2\n30,0,0\n0,20,0\n30,40,0\n60,20,0\n\n\n", room},
        {"CYLINDER 45,20,20 6 -8\nSUBTRACT 0,0,0\n\n51,20,20\n\n", room - 81 * 11 * pi}};
    for (const auto& [made, inside] : cases) {
        type("PLINE 0,0 60,0 60,40 0,40 C\nEXTRUDE L\n\nT -3 20\n");
        look();
        type(made);
        const double outside = onlyVolumeOf(database());
        type("SOLIDEDIT\nB\nShell\n30,-0.5,10\n30,5,20\n\n3\nX\nX\n");
        EXPECT_NEAR(onlyVolumeOf(database()), outside - inside, 0.01) << made;
        type("ERASE ALL\n\n");
    }
}

TEST_F(RoundedParts, LoseARoundedLineAsAWhole)
{
    type("BOX 0,0 60,40 20\nZOOM E\n");
    for (const char* const edge : {"0,0", "60,0", "60,40", "0,40"})
        type(std::string("FILLETEDGE\nR 5\n") + edge + ",10\n\n\n");
    const double before = onlyVolumeOf(database());
    look();
    type("FILLETEDGE\nR 2\n0,20,20\n\n\n");
    EXPECT_LT(onlyVolumeOf(database()), before - 100);
    type("SOLIDEDIT\nF\nD\n0.586,20,19.414\n\nX\nX\n");
    EXPECT_NEAR(onlyVolumeOf(database()), before, 1e-3);
}

// The slot's rounding reaches over both ends of the shaft.
TEST_F(RoundedParts, StayWholeWhereARoundingCutsThemOpen)
{
    type("PLINE 0,0 0,18 50,18 50,0 C\nZOOM E\nREVOLVE L\n\n0,0 50,0 360\n");
    type("PLINE 5,-4,13 45,-4 A 45,4 L 5,4 A CL\nEXTRUDE L\n\n20\nSUBTRACT 25,-18,0\n\nL\n\n");
    look();
    type("FILLETEDGE\nR 2\n25,-4,17.55\n\n\n");
    const auto shafts = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
        const zr::ShapeTables& tables = solid.shape()->tables();
        return std::ranges::count_if(tables.faces, [&](const zr::ShapeTables::Face& face) {
            const zr::Form& surface = tables.surfaces[static_cast<std::size_t>(face.surface)];
            return surface.kind == zr::Form::Cylinder && std::abs(surface.numbers.back() - 18) < 1e-6;
        });
    });
    EXPECT_EQ(shafts, std::vector<std::ptrdiff_t>{1});
}

TEST_F(RoundedParts, AreLeftAloneWhereOnlyOtherSidesWouldCloseTheGap)
{
    type("BOX 0,0,0 100,60,10\nBOX 40,20,10 60,40,30\nUNION ALL \nSOLIDEDIT F D 50,30,30  X X \n");
    EXPECT_TRUE(hasSaid("don't close the gap"));
    EXPECT_NEAR(volumesOf(database()).at(0), 68000, 1e-3)
        << "the end of a boss, not a hole through the plate";
}

TEST_F(RoundedParts, LoseThemAlsoRoundAnEyeOnAPlate)
{
    type("UCS X 90\nPLINE 0,0 140,0 140,15 100,15 100,50 A CE 70,50 40,50 L 40,15 0,15 C\nZOOM E\n");
    type("EXTRUDE L\n\n-40\n");
    type("UCS W\n");
    look();
    const double plain = onlyVolumeOf(database());
    type("FILLETEDGE\nR 3\n40,0,30\n\n\n");
    ASSERT_LT(onlyVolumeOf(database()), plain - 100);
    type("SOLIDEDIT\nF\nD\n40.88,0.88,30\n70,0.88,79.12\n98,0.1716,30\n\nX\nX\n");
    EXPECT_NEAR(onlyVolumeOf(database()), plain, 1e-3);
}

TEST_F(RoundedParts, LetNoFaceRunThroughAnother)
{
    type("BOX 0,0 60,60 20\nBOX 20,20,2 40,40,2 20\nZOOM E\nSUBTRACT 0,30,0\n\n20,30,2\n\n");
    type("SOLIDEDIT\nF\nT\n30,30,2\n\n20,20,2\n20,40,2\n20\n"); // the floor is 2 thick
    EXPECT_TRUE(hasSaid("wouldn't meet them"));
    EXPECT_NEAR(onlyVolumeOf(database()), 64800, 1e-6);
    type("T\n30,30,2\n\n20,20,2\n20,40,2\n-20\nX\nX\n");
    EXPECT_NEAR(onlyVolumeOf(database()), 64800 + 4000 * std::tan(pi / 9), 1e-6);
}

TEST_F(RoundedParts, SayWhyAFaceStaysAsItIs)
{
    type("BOX 0,0 60,60 20\n");
    look();
    type("FILLETEDGE\nR 8\n0,0,10\n\n\nSOLIDEDIT\nF\nO\n0,30,10\n\n-55\n");
    EXPECT_TRUE(hasSaid("too far into the solid"));
    type("-29\nX\nX\nSOLIDEDIT\nF\nM\n45,30,20\n\n0,0,0\n0,0,-15\n");
    const double volume = 31 * 60 * 5 - 5 * 64 * corner;
    EXPECT_NEAR(onlyVolumeOf(database()), volume, 0.01);
    type("M\n29,30,3\n\n0,0,0\n27,0,0\n");
    EXPECT_TRUE(hasSaid("A rounding beside these faces has no room there."));
    EXPECT_NEAR(onlyVolumeOf(database()), volume, 0.01);
    type("X\nX\n");
}

// Between a wide bore and the side of its shaft: the rounding had taken half the wall.
TEST_F(RoundedParts, RadiiWithoutRoomBesideABoreAreRefused)
{
    type("CYLINDER 0,0,0 10 60\n(setq s (entlast))\nCYLINDER 2,0,30 5 A 40,0,30\nSUBTRACT !s  L \n"
         "FILLETEDGE R 3 10,0,35 \n\n");
    EXPECT_TRUE(hasSaid("can't be filleted"));
    type("FILLETEDGE R 2.4 10,0,35 \n\n");
    EXPECT_FALSE(hasSaid("can't be filleted"));
}
