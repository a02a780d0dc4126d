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
    EXPECT_NEAR(areas()[1] + areas()[2], 2 * pi * (4 + 2) * 10, 1e-3);
    type("U\n(command \"SURFOFFSET\" s \"\" \"Both\" \"Solid\" 1)\n"); // from 2 to 4
    EXPECT_NEAR(volumesOf(database()).at(0), pi * (16 - 4) * 10, 1e-4);
    EXPECT_TRUE(areas().empty());
    type("U\n(command \"SURFOFFSET\" s \"\" -3.5)\n(command \"SURFOFFSET\" s \"\" 3.5)\n"); // one is too much
    EXPECT_TRUE(hasSaid("No offset was possible: 1"));
    EXPECT_EQ(areas().size(), 2u);
}

TEST_F(Surfaces, StayConnectedWhenOffset)
{
    type("(command \"PLANESURF\" \"0,0\" \"10,10\")\n(setq a (entlast))\n");
    type("(command \"EXTRUDE\" (draw '(\"LINE\" \"0,0\" \"0,10\" \"\")) \"\" 10)\n(setq b (entlast))\n");
    type("(command \"SURFOFFSET\" a b \"\" \"Connect\" \"Yes\" 1)\n(setvar \"SURFOFFSETCONNECT\" 0)\n");
    EXPECT_EQ(areas(), (Areas{100, 100, 180})); // they meet within the corner
}

TEST_F(Surfaces, ShutInSolidsWhereTheyReachBeyondEachOther)
{
    type("(command \"PLANESURF\" \"0,0\" \"10,10\")\n(command \"PLANESURF\" \"0,0,6\" \"10,10,6\")\n");
    type("(foreach l '((\"2,-5\" \"2,15\") (\"8,-5\" \"8,15\") (\"-5,2\" \"15,2\"))"
         " (command \"EXTRUDE\" (draw (append '(\"LINE\") l '(\"\"))) \"\" 8))\n");
    type("(command \"SURFSCULPT\" \"ALL\" \"\")\n"); // one side is open
    EXPECT_TRUE(hasSaid("shut in no room"));
    EXPECT_EQ(areas().size(), 5u);
    type("(command \"EXTRUDE\" (draw '(\"LINE\" \"-5,8\" \"15,8\" \"\")) \"\" 8)\n");
    type("(command \"SURFSCULPT\" \"ALL\" \"\")\n");
    EXPECT_EQ(volumesOf(database()), Volumes{216});
    EXPECT_TRUE(areas().empty());
}
