// Barrels, vases and bowls: solids that were turned about an axis.
#include <cmath>
#include <string>

#include "support/Drafting.h"
#include "support/solids.h"

namespace
{
class TurnedSolids : public Drafting
{
protected:
    // Round the Z axis, with its foot at the origin.
    void turn(const std::string& profile)
    {
        type("ERASE ALL\n\nPLAN W\nZOOM W -150,-150 150,150\nUCS X 90\n" + profile +
             "\nREVOLVE L\n\n0,0 0,1 360\nUCS W\nVPOINT 1,-2,1.5\nZOOM E\n");
    }
    // It is right throughout only if others can work on it, too.
    void expectSolid(double volume, double areaAtHeight13)
    {
        constexpr double exact = 1e-5;
        EXPECT_NEAR(onlyVolumeOf(database()), volume, exact * volume) << said();
        EXPECT_NEAR(onlyCutVolumeOf(database()), volume, 0.01 * volume);
        type("SECTION L\n\nXY 0,0,13\nAREA O (entlast)\n");
        EXPECT_NEAR(variable<double>(L"AREA"), areaAtHeight13, exact * areaAtHeight13) << said();
        type("ERASE L\n\nSLICE L\n\nZX 0,0,0\n0,100,0\n");
        EXPECT_NEAR(onlyVolumeOf(database()), volume / 2, exact * volume) << said();
    }
};

const char *const barrel = "PLINE 0,0 30,0 A S 40,50 30,100 L 0,100 C",
                  *const lampshade = "PLINE 0,0 41.7,0 A S 34.8,11.7 15.1,23.3 L 0,23.3 C",
                  *const vase =
                      "SPLINE 30,0 45,30 22,70 30,100\n\nLINE 30,100 0,100 0,0 30,0\n\nREGION ALL\n";
} // namespace

TEST_F(TurnedSolids, GetWallsOfTheSameThicknessAllRound)
{
    struct Case {
        const char *profile, *open;
        double thickness, volume, area;
    };
    for (const auto& [profile, open, thickness, volume, area] :
         {Case{barrel, "0,0,100\n", 1, 25974.866, 223.5876}, Case{barrel, "", -1, 29952.518, 230.2708},
          Case{lampshade, "0,0,0\n", 2.4, 17361.635, 692.1364},
          Case{vase, "0,0,100\n", 2, 50100.125, 583.0060},
          // arcs that would turn back a little beyond the open end, which one of them meets almost level
          Case{"PLINE 0,0 26.6279,0 A S 54.9444,20.7055 51.2579,55.5903 L 40.4308,83.0457 0,83.0457 C",
               "0,0,0\n", 1.645, 58417.631, 661.4362},
          Case{"PLINE 0,0 43.2861,0 A S 49.1548,16.1340 62.2548,27.2307 S 68.2457,46.1392 53.0135,58.8437 "
               "L 0,58.8437 C",
               "0,0,58.8437\n", 3.216, 104226.335, 1031.3909},
          // an edge so sharp that it is rounded outside
          Case{"PLINE 0,0 47.4274,0 A S 27.6146,19.0303 29.6597,46.4259 L 0,46.4259 C", "", -3.299, 75850.322,
               828.4577},
          // a neck too narrow for a room, with one above it and one below
          Case{"PLINE 0,0 40,0 A S 60,40 20,80 L 3,90 A S 2.5,100 10,110 L 0,110 C", "0,0,110\n", 4,
               148713.120, 1552.6216}}) {
        turn(profile);
        type("SOLIDEDIT B S L\n" + std::string(open) + "\n" + std::to_string(thickness) + "\nX\nX\n");
        SCOPED_TRACE(std::string(profile) + " " + std::to_string(thickness));
        expectSolid(volume, area);
    }
}

// Half barrels, and those with a hole or a flat side: what was turned is but a part of them.
TEST_F(TurnedSolids, GetWallsAlsoWhereTheyWereCut)
{
    struct Case {
        const char *cut, *open;
        double volume, area;
    };
    for (const auto& [cut, open, volume, area] :
         {Case{"SLICE L\n\nYZ 0,0,0\n50,0,0\n", "", 41404.2137, 350.3018},
          Case{"(setq barrel (entlast))\nCYLINDER 0,0,50 5 A 60,0,50\nSUBTRACT !barrel\n\nL\n\n", "0,0,100\n",
               53972.0171, 440.4819},
          Case{"SLICE L\n\nYZ 20,0,0\n0,0,0\n", "0,0,100\n", 47683.2520, 415.3138}}) {
        turn(barrel);
        type(std::string(cut) + "SOLIDEDIT B S L\n" + std::string(open) + "\n2\nX\nX\n");
        SCOPED_TRACE(cut);
        expectSolid(volume, area);
    }
}

// The arc of a bulge, made a whole circle, crosses the axis.
TEST_F(TurnedSolids, KeepTheirEndsWhereTheirBulgeIsOffset)
{
    turn(barrel);
    type("SOLIDEDIT F O 0,-40,50\n\n1\nX\nX\n");
    expectSolid(450315.139, 3996.3559);
    turn("PLINE 10,0 A S 30,30 10,60 L C"); // round a hole, which its ends run along
    type("SOLIDEDIT F O 0,-30,30\n\n3\nX\nX\n");
    expectSolid(136205.129, 2267.2107);
}

TEST_F(TurnedSolids, AreCutAlsoWhereTheyWereTurnedOfAPieceOfAnArc)
{
    turn("ARC C -10,5 29.686269,0 18.284271,33.284271\nLINE 18.284271,33.284271 0,33.284271 0,0 "
         "29.686269,0\n\n"
         "REGION ALL\n\n(setq area (entlast))\nPLINE -100,-1 100,-1 100,10 -100,10 C\nREGION L\n\n"
         "SUBTRACT !area\n\nL\n");
    EXPECT_FALSE(hasSaid("taken off"));
    expectSolid(48712.413, 2677.1499);
}
