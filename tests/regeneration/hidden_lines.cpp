#include "regeneration/hidden_lines.h"

#include "support/Drafting.h"

#include <cmath>

namespace
{
class HiddenLines : public Drafting
{
protected:
    // Near a point of the plan view that ZOOM C 0,0 8 shows: 100 pixels a unit, in a window of 1200 x 800.
    bool isDrawnAt(double x, double y)
    {
        const Imvel::Image seen = picture();
        const int left = static_cast<int>(std::lround(600 + 100 * x)),
                  top = static_cast<int>(std::lround(400 + 100 * y)); // rows go up
        const auto background = seen.row(5)[5];
        for (int row = top - 3; row <= top + 3; ++row)
            for (int column = left - 3; column <= left + 3; ++column)
                if (seen.row(row)[column] != background)
                    return true;
        return false;
    }
};
} // namespace

TEST_F(HiddenLines, LieBehindFaces)
{
    type("UCSICON\nOFF\n3DFACE\n-1,-1,0\n1,-1,0\n1,1,0\n-1,1,0\n\nLINE\n-3,0.5,-1\n3,0.5,-1\n\n");
    type("LINE\n-3,-0.5,1\n3,-0.5,1\n\nCIRCLE\n0,0,-2\n1.5\nZOOM\nC\n0,0\n8\n");
    ASSERT_TRUE(isDrawnAt(0, 0.5));
    type("HIDE\n");
    EXPECT_FALSE(isDrawnAt(0, 0.5)) << "below the face";
    EXPECT_TRUE(isDrawnAt(-2, 0.5));
    EXPECT_TRUE(isDrawnAt(2, 0.5));
    EXPECT_TRUE(isDrawnAt(0, -0.5)) << "above the face";
    EXPECT_TRUE(isDrawnAt(1, 0)) << "its edge";
    EXPECT_TRUE(isDrawnAt(0, 1.5)) << "the circle beside it";
    type("REGEN\n");
    EXPECT_TRUE(isDrawnAt(0, 0.5));
    type("HIDE\nZOOM\n0.9x\n"); // another view shows all lines
    EXPECT_TRUE(isDrawnAt(0, 0.45));
    type("ZOOM\nC\n0,0\n8\nDVIEW\n\nHide\n\n");
    EXPECT_FALSE(isDrawnAt(0, 0.5));
}

TEST_F(HiddenLines, LieBehindWhatIsExtruded)
{
    type("UCSICON\nOFF\nPLINE\n-1,-1\n1,-1\n1,1\n-1,1\nC\nCHPROP\nL\n\nT\n2\n\nLINE\n-3,0,1\n3,0,1\n\n");
    type("-VIEW\nFRONT\nZOOM\nC\n0,0,0\n8\n"); // X to the right, Z up
    type("LINE\n-3,0.5,-3\n3,0.5,-3\n\nREGEN\n");
    ASSERT_TRUE(isDrawnAt(0, 0.5));
    type("HIDE\n");
    EXPECT_FALSE(isDrawnAt(0, 0.5));
}
