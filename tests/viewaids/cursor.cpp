#include "support/Drafting.h"
#include "support/own_home.h"

#include "application/ZrRegenGlobals.h"
#include "geometry/points.h"
#include "imaging/image.h"

// The window is 1200 by 800 pixels, the screen 1920 wide.
class Cursor : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        m_empty = picture();
    }

    bool isDrawn(int x, int y) // from the upper left corner, as the pointer
    {
        const Imvel::Image now = picture();
        const int row = now.height() - 1 - y;
        return now.row(row)[x] != m_empty.row(row)[x];
    }

    Imvel::Image m_empty;
};

TEST_F(Cursor, ShowsWhatIsAskedFor)
{
    constexpr int x = 600, y = 400, arm = 48, box = 3; // CURSORSIZE 5, PICKBOX 3
    const struct {
        const char* typed;
        bool hasArms, hasBox, hasMiddle;
    } cases[] = {
        {"", true, true, false},
        {"LINE\n", true, false, true},
        {"ERASE\n", false, true, false},
    };
    for (const auto& c : cases) {
        type(c.typed);
        move({x, y});
        EXPECT_EQ(isDrawn(x + arm - 2, y), c.hasArms) << c.typed;
        EXPECT_EQ(isDrawn(x, y - arm + 2), c.hasArms) << c.typed;
        EXPECT_FALSE(isDrawn(x + arm + 2, y)) << c.typed;
        EXPECT_EQ(isDrawn(x + box, y + box), c.hasBox) << c.typed;
        EXPECT_EQ(isDrawn(x, y), c.hasMiddle) << c.typed;
        cancel();
    }
}

TEST_F(Cursor, KeepsItsPlaceAndSizeInAnotherView)
{
    type("LINE\n");
    move({600, 400});
    const Imvel::Image before = picture();
    type("'ZOOM\n10x\n");
    EXPECT_EQ(picture(), before);
    cancel();
    type("CURSORSIZE\n100\n");
    move({300, 300});
    EXPECT_TRUE(isDrawn(0, 300));
    EXPECT_TRUE(isDrawn(1199, 300));
    EXPECT_TRUE(isDrawn(300, 799));
}

TEST_F(Cursor, LeavesCirclesWhereBoundariesAreOpen)
{
    const Imvel::Image before = picture();
    bool isShown = false;
    inCommand([&] {
        GetRegenGlobals()->Hatch_addDeadEndCircle({5, 5, 0});
        isShown = GetRegenGlobals()->Hatch_visualize_deadEndPoints(false);
    });
    EXPECT_TRUE(isShown);
    EXPECT_NE(picture(), before);
    type("REDRAW\n");
    EXPECT_EQ(picture(), before);
}
