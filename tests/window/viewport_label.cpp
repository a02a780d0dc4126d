#include "support/Drafting.h"

class ViewportLabel : public Drafting
{
};

TEST_F(ViewportLabel, OpensMenusForTheViewTheFacesAndTheTiles)
{
    constexpr Pixel tiles{10, 12}, view{45, 12};
    type("-VIEW\n_TOP\nBOX\n0,0\n2,2\n2\n");
    expect(L"menu", 7); // from the south-west
    click(view);
    EXPECT_GT(variable<double>(L"VIEWSIZE"), 0);
    EXPECT_TRUE(hasSaid("_SWISO"));
    const Imvel::Image wires = picture();
    expect(L"menu", 3); // hidden lines
    click({150, 12});
    EXPECT_NE(picture(), wires);
    expect(L"menu", 2); // two tiles
    click(tiles);
    EXPECT_TRUE(hasSaid("_-VPORTS"));
    type("-VPORTS\n_SI\n");
}

TEST_F(ViewportLabel, LeavesPlacesToCommands)
{
    type("LINE\n");
    click({45, 12});
    EXPECT_TRUE(prompt().starts_with("Next point"));
    cancel();
    const Imvel::Image labelled = picture();
    type("VPCONTROL\n0\n");
    EXPECT_NE(picture(), labelled);
    type("VPCONTROL\n1\n");
    EXPECT_EQ(picture(), labelled);
}
