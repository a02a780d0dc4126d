#include <numbers>

#include "support/Surfaces.h"

namespace
{
constexpr double pi = std::numbers::pi;
} // namespace

TEST_F(Surfaces, ComeFromOpenLines)
{
    type("(setq l (draw '(\"LINE\" \"0,0\" \"10,0\" \"\")))\n(command \"EXTRUDE\" l \"\" 7)\n");
    EXPECT_EQ(areas(), Areas{70});
    type("U\n(command \"REVOLVE\" l \"\" \"0,2\" \"10,2\" 180)\n");
    EXPECT_EQ(areas(), Areas{std::round(pi * 2 * 10 * 1e4) / 1e4});
    type("U\n(setq p (draw '(\"LINE\" \"0,0\" \"0,0,5\" \"\")))\n(command \"SWEEP\" l \"\" p)\n");
    EXPECT_EQ(areas(), Areas{50});
}

TEST_F(Surfaces, AreChosenForClosedCurves)
{
    type("(setq q (draw '(\"PLINE\" \"0,0\" \"4,0\" \"4,4\" \"0,4\" \"C\")))\n");
    type("(command \"EXTRUDE\" \"MOde\" \"SUrface\" q \"\" 10)\n");
    EXPECT_EQ(areas(), Areas{160});
    type("U\n(command \"EXTRUDE\" q \"\" \"Taper\" 5 10)\n");
    const double side = 4 - 20 * std::tan(pi / 36);
    EXPECT_NEAR(areas().at(0), (4 + side) / 2 * 4 * 10 / std::cos(pi / 36), 1e-3);
    type("U\n(command \"EXTRUDE\" \"MOde\" \"SOlid\" q \"\" 10)\n");
    EXPECT_EQ(volumesOf(database()), Volumes{160});
}

TEST_F(Surfaces, AreStretchedBetweenLines)
{
    type(
        "(setq a (draw '(\"LINE\" \"0,0\" \"10,0\" \"\")) b (draw '(\"LINE\" \"0,3,4\" \"10,3,4\" \"\")))\n");
    type("(command \"LOFT\" a b \"\" \"Ruled\")\n");
    EXPECT_EQ(areas(), Areas{50});
}

TEST_F(Surfaces, BecomeSolids)
{
    type("PLANESURF\n0,0\n10,5\n(setq s (entlast))\n(command \"THICKEN\" s \"\" 2)\n");
    EXPECT_EQ(volumesOf(database()), Volumes{100});
    EXPECT_TRUE(areas().empty());
    type("(command \"CONVTOSURFACE\" (entlast) \"\")\n");
    EXPECT_EQ(areas(), Areas{160});
    type("(command \"CONVTOSOLID\" (entlast) \"\")\n");
    EXPECT_EQ(volumesOf(database()), Volumes{100});
    type("ERASE\nALL\n\nPLANESURF\n0,0\n10,5\n(command \"CONVTOSOLID\" (entlast) \"\")\n"); // closes nothing
    EXPECT_TRUE(hasSaid("Left as they are: 1"));
    EXPECT_EQ(areas(), Areas{50});
}

TEST_F(Surfaces, AndSolidsAreTakenApart)
{
    type("CYLINDER\n0,0\n1\n2\nEXPLODE\nALL\n\n"); // two lids and what is between them
    EXPECT_EQ(areas(), Areas{std::round(4 * pi * 1e4) / 1e4});
    EXPECT_EQ(volumesOf(database()), Volumes{});
    type("LIST\nALL\n\n");
    EXPECT_TRUE(hasSaid("REGION"));
    type("U\nU\n");
    EXPECT_EQ(volumesOf(database()).size(), 1u);
}
