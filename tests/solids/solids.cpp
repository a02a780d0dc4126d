#include "support/solids.h"
#include "support/Drafting.h"
#include "support/temporary_folder.h"

#include <array>

namespace
{
class Solids : public Drafting
{
protected:
    Volumes volumes() { return volumesOf(database()); }

    // Corners of the last one's box.
    using Box = std::array<double, 6>;
    Box box()
    {
        const auto boxes = measuredSolids(database(), [](const ZrDb3dSolid& solid) {
            ZrDbExtents extents;
            solid.getGeomExtents(extents);
            Box box;
            for (int i = 0; i < 3; ++i) {
                box[i] = std::round(extents.minPoint()[i] * 1e4) / 1e4 + 0.;
                box[i + 3] = std::round(extents.maxPoint()[i] * 1e4) / 1e4 + 0.;
            }
            return box;
        });
        return boxes.empty() ? Box() : boxes.back();
    }
    void check(const std::vector<std::pair<std::string, double>>& cases)
    {
        for (const auto& [typed, volume] : cases) {
            type(typed);
            EXPECT_EQ(volumes(), Volumes{volume}) << typed;
            type("ERASE\nALL\n\n");
        }
    }
};
} // namespace

TEST_F(Solids, BoxesByCornersCentreAndLengths)
{
    check({{"BOX\n1,1\n5,4\n2\n", 24},
           {"BOX\n1,1\n5,4,2\n", 24}, // its height is given
           {"BOX\n5,4\n1,1\n-2\n", 24},
           {"BOX\n5,4\n_C\n3\n", 27},
           {"BOX\n5,4\n_L\n3\n2\n4\n", 24},
           {"BOX\n5,4\n_L\n3\n2\n\n", 24}, // as high as the last one
           {"BOX\n1,1\n5,4\n_2\n1,1\n1,4\n", 36},
           {"WEDGE\n1,1\n5,4\n2\n", 12}});

    type("BOX\n_C\n3,3\n5,4\n2\n");
    EXPECT_EQ(box(), (Box{1, 2, -1, 5, 4, 1}));
    type("BOX\n1,1,3\n5,4\n-2\n"); // stands on its first corner, and hangs
    EXPECT_EQ(box(), (Box{1, 1, 1, 5, 4, 3}));
    type("BOX\n1,1\n1,4\n");
    EXPECT_TRUE(hasSaid("Its length is 0."));
    type("5,1\n");
    EXPECT_TRUE(hasSaid("Its width is 0."));
    type("5,4\n0\n1\n");
    EXPECT_EQ(volumes(), (Volumes{16, 24, 12}));
}

TEST_F(Solids, StandInTheUsersSystem)
{
    type("UCS\n_X\n90\nUCS\n1,0\n2,0\n\nBOX\n1,1\n5,4\n2\n");
    EXPECT_EQ(box(), (Box{2, -2, 1, 6, 0, 4}));
    type("WEDGE\n5,1\n1,4\n2\n"); // the high side stands at the first corner
    zr::MassProperties properties;
    measuredSolids(database(), [&](const ZrDb3dSolid& solid) { return solid.getMassProp(properties); });
    EXPECT_NEAR(properties.centroid.x, 1 + 5 - 4 / 3., 1e-6);
}

TEST_F(Solids, FollowThePointerUntilTheyAreRight)
{
    type("-VIEW\n_SWISO\nZOOM\n0,0\n12,9\nBOX\n1,1\n5,4\n");
    move({600, 400});
    const Imvel::Image lower = picture();
    move({600, 200});
    EXPECT_NE(picture(), lower);
    click({600, 200});
    ASSERT_EQ(volumes().size(), 1U);
    EXPECT_GT(volumes()[0], 12);
    type("BOX\n1,1\n5,4\n");
    cancel();
    EXPECT_EQ(volumes().size(), 1U);
    type("U\nU\n");
    EXPECT_EQ(volumes(), Volumes{});
}

TEST_F(Solids, StayInTheDrawing)
{
    const TemporaryFolder folder;
    const std::string file = (folder / "solids.dwg").string();
    type("BOX\n1,1\n5,4\n2\nSAVEAS\n\n" + file + "\n");
    close();
    type("OPEN\n" + file + "\n");
    EXPECT_EQ(volumes(), Volumes{24});
}
