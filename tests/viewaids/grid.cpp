#include "support/Drafting.h"
#include "support/own_home.h"
#include "support/pixels.h"

#include "imaging/image.h"
#include "variables/system_variables.h"

// The window is 1200 by 800 pixels.
class Grid : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        type("VPCONTROL\n0\n");    // the label would cover dots
        type("ZOOM\nC\n6,4\n7\n"); // limits 12 x 9
        m_empty = picture();
    }

    int drawn() { return differentPixels(m_empty, picture()); }

    Imvel::Image m_empty;
};

TEST_F(Grid, FollowsItsSettingsAndTheView)
{
    constexpr int F7 = 118;
    type("GRIDSTYLE\n1\nGRIDDISPLAY\n0\nGRIDUNIT\n1,1\n");
    key(F7);
    EXPECT_EQ(drawn(), 77); // 7 rows
    type("ZOOM\nC\n0,0\n7\n");
    EXPECT_EQ(drawn(), 6 * 4); // no dots beyond the limits
    type("GRIDDISPLAY\n1\n");
    EXPECT_EQ(drawn(), 11 * 7);
    said();
    type("ZOOM\nC\n0,0\n270\n");
    EXPECT_EQ(drawn(), 0); // they would run together
    EXPECT_TRUE(hasSaid("too close together"));
    type("REDRAW\n");
    drawn();
    EXPECT_FALSE(hasSaid("too close together")) << "once is enough";
    type("GRIDDISPLAY\n3\nGRIDMAJOR\n10\n");
    EXPECT_EQ(drawn(), 41 * 27); // every tenth one

    type("GRIDSTYLE\n0\nGRIDDISPLAY\n1\nZOOM\nC\n6,4\n7\n");
    EXPECT_EQ(drawn(), 11 * 800 + 7 * 1200 - 77);
    key(F7);
    EXPECT_EQ(drawn(), 0);
}

// The window is 1200 by 800 pixels.
TEST_F(Grid, HasDotsWhereTheUserWantsThem)
{
    constexpr int onSheets = 4;
    type("TILEMODE 0\nERASE ALL \nGRIDDISPLAY 1\nGRIDUNIT 1,1\n");
    m_empty = picture();
    type("GRID ON\n");
    const int lines = drawn();
    set(L"GRIDSTYLE", 1); // of the model
    EXPECT_EQ(drawn(), lines);
    set(L"GRIDSTYLE", onSheets);
    EXPECT_LT(drawn(), lines / 10);
    set(L"GRIDSTYLE", 0);
}
