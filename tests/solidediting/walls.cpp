// Solids that are hollowed, and those that can't be.
#include <cmath>
#include <numbers>
#include <string>

#include "support/Drafting.h"
#include "support/solids.h"

namespace
{
constexpr double pi = std::numbers::pi;

class Walls : public Drafting
{
protected:
    // The faces that stay open are those at the points, written as in a list program.
    void hollow(const std::string& open, double thickness)
    {
        type("(command \"_SOLIDEDIT\" \"_B\" \"_Shell\" (ssname (ssget \"_X\") 0) " + open + " \"\" " +
             std::to_string(thickness) + " \"_X\" \"_X\")\n");
    }
};
} // namespace

TEST_F(Walls, AreAsThickAsTyped)
{
    const auto rounded = [](double length, double width, double radius) {
        return length * width - radius * radius * (4 - pi);
    };
    const auto bottle = [](double body, double shoulder, double neck, double foot, double top) {
        const double high = 16 * (body - neck) / 12; // of the shoulder, which rises 16 by 12
        return pi * (body * body * (shoulder - foot) + high / 3 * (body * body + body * neck + neck * neck) +
                     neck * neck * (top - shoulder - high));
    };
    const std::string box = "BOX 0,0 60,40 20\n",
                      housing = box + "FILLETEDGE R 5 0,0,10 60,0,10 60,40,10 0,40,10  \n",
                      notch = "(setq a (entlast))\nBOX 50,10,10 60,30,20\nSUBTRACT !a  L \n",
                      top = "'(20 20 20)";
    const struct {
        std::string drawn, open;
        double thickness, volume;
    } cases[] = {
        {box, "", 2, 48000 - 56 * 36 * 16},
        {box, top, 2, 48000 - 56 * 36 * 18},
        {box, top, -2, 64 * 44 * 22 - 48000},
        {housing, top, 2, 20 * rounded(60, 40, 5) - 18 * rounded(56, 36, 3)},
        {housing, top, 6, 20 * rounded(60, 40, 5) - 14 * 48 * 28},
        {housing + notch, top, 2, 20 * rounded(60, 40, 5) - 2000 - 18 * rounded(56, 36, 3) + 10 * 24 * 12},
        {box + "BOX 0,0,20 20,40,35\nUNION ALL \n", "'(30 20 0)", 2,
         48000 + 12000 - (56 * 36 * 18 + 16 * 36 * 15)},
        {"CYLINDER 0,0 20 40\n", "'(0 0 0) '(0 0 40)", 2, pi * 40 * (400 - 324)},
        {"PLINE 0,0 20,0 20,50 8,66 8,80 0,80 C\nREVOLVE MO SO L  0,0 0,1 \n", "'(0 80 0)", 1.5,
         bottle(20, 50, 8, 0, 80) - bottle(18.5, 49.5, 6.5, 1.5, 80)},
        {"SPHERE 0,0 20\n", "", 2, 4 * pi / 3 * (8000 - 5832)}};
    for (const auto& [drawn, open, thickness, volume] : cases) {
        type("ERASE ALL \nZOOM W -50,-50 100,100\n" + drawn);
        hollow(open, thickness);
        EXPECT_NEAR(onlyVolumeOf(database()), volume, 1e-3) << drawn << open << thickness;
    }
}

// The room within is a cone, too: its tip lies below by the thickness and as much as the side leans.
TEST_F(Walls, OfConesHaveATipWithin)
{
    for (const double thickness : {1., 4., 5.5}) {
        type("ERASE ALL \nCONE 0,0 10 20\n");
        hollow("", thickness);
        const double room = 20 - thickness - thickness * std::sqrt(5);
        EXPECT_NEAR(onlyVolumeOf(database()), pi / 3 * (2000 - room * room * room / 4), 1e-3) << thickness;
    }
}

// The search for their splines and the check of the wall had gone on until the process was ended.
TEST_F(Walls, FollowLongHulls)
{
    type("(foreach s '((8 9 9) (90 36 35) (300 48 45) (510 30 32) (592 8 12))\n"
         "(command \"_UCS\" \"_O\" (list (car s) 0 0) \"_UCS\" \"_Y\" 90 \"_ELLIPSE\" \"_C\" '(0 0 0)\n"
         "(list 0 (cadr s) 0) (list (last s) 0 0) \"_UCS\" \"_W\"))\nZOOM E\nLOFT ALL\n\n\n");
    hollow("", 2);
    EXPECT_NEAR(onlyVolumeOf(database()), 270916, 10) << said();
}

// Beyond the middle the other side turns inside out: it would look like a room, or cross itself. Of the
// others the kernel leaves out a part of the wall, or fills a part of the room.
TEST_F(Walls, ThatCantBeTrueLeaveTheSolidAsItWas)
{
    const struct {
        std::string drawn, open;
        double thickness;
    } cases[] = {
        {"CYLINDER 0,0 50 200\n", "", 60}, // a room of radius 10
        {"CYLINDER 0,0 50 200\n", "'(0 0 200)", 52},
        {"CONE 0,0 50 T 40 200\n", "", 48}, // one on each side of a tip
        {"TORUS 0,0 50 10\n", "", 12},
        {"TORUS 0,0 50 40\n", "", -15}, // no hole would be left
        {"(foreach end '(\"100,0,0\" \"0,100,0\" \"0,0,100\") (command \"CYLINDER\" \"0,0,0\" 20 \"A\" "
         "end))\n"
         "SPHERE 0,0,0 20\nUNION ALL \n",
         "", 2}, // 0.3 thick at the ball
        {"BOX 0,0,0 120,80,12\nBOX 0,0,0 12,80,70\nUNION ALL \n-VIEW SWISO\nZOOM E\nFILLETEDGE R 6 120,0,6  "
         "\n",
         "'(60 0 6)", 2}, // with holes at its inner corners
        {"CYLINDER -1.833333,20,-15 10.166667 15\nBOX 0,0,-15 80,40,0\nUNION ALL \n(setq water (entlast))\n"
         "BOX -13,0,-15 -9,40,-2.5\nBOX -9,0,-15 -6,40,-5\nBOX -6,0,-15 -3,40,-7.5\nBOX -3,0,-15 0,40,-10\n"
         "(command \"_SUBTRACT\" water \"\" \"_ALL\" \"_R\" water \"\")\n",
         "'(80 0 0)", -2.5}}; // cut off behind a step
    for (const auto& [drawn, open, thickness] : cases) {
        type("ERASE ALL \nPLAN W\nZOOM W -100,-100 200,200\n" + drawn);
        const double before = onlyVolumeOf(database());
        hollow(open, thickness);
        EXPECT_TRUE(hasSaid("can't have such a wall")) << drawn;
        EXPECT_DOUBLE_EQ(onlyVolumeOf(database()), before) << drawn;
    }
}

TEST_F(Walls, OfSurfacesAreNoThickerThanThereIsRoom)
{
    type("ZOOM W -60,-60 60,60\nCIRCLE 0,0 50\nEXTRUDE MO SU L\n\n200\nTHICKEN L\n\n51\n");
    EXPECT_TRUE(hasSaid("No wall of that thickness fits"));
    type("EXTRUDE MO SO "); // others want solids
    cancel();
}
