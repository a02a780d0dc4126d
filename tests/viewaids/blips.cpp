/*
 * Clicks points with BLIPMODE off and on, and looks for the marks in the picture.
 */
#include "support/Drafting.h"

#include "imaging/image.h"

TEST_F(Drafting, PointsLeaveBlipsUntilTheNextRedraw)
{
    set(L"CURSORTYPE", 1); // no crosshair
    // Compares a pixel with one ten to its right, so no earlier picture is needed. Rows are
    // counted from below, the pointer's y from above.
    const auto isDrawn = [&](int x, int y) {
        const Imvel::Image seen = picture();
        const int row = seen.height() - 1 - y;
        return seen.row(row)[x] != seen.row(row)[x + 10];
    };
    type("LINE\n");
    for (const int isOn : {0, 1}) {
        set(L"BLIPMODE", isOn);
        click({600, 400});
        move({300, 200});
        EXPECT_EQ(isDrawn(602, 400), isOn);
        EXPECT_EQ(isDrawn(600, 398), isOn);
    }
    type("'REDRAW\n");
    EXPECT_FALSE(isDrawn(602, 400));
    set(L"BLIPMODE", 0);
    set(L"CURSORTYPE", 0);
}
