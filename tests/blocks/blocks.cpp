#include "support/CurveDrafting.h"

using Blocks = CurveDrafting;

TEST_F(Blocks, ShowObjectsAgainElsewhere)
{
    newDrawing();
    type("LINE\n1,1\n2,1\n\n-BLOCK\ndoor\n1,1\nALL\n\n");
    EXPECT_EQ(drawn(), "");
    type("-INSERT\ndoor\n5,4\n2\n\n90\nEXPLODE\nALL\n\n");
    EXPECT_EQ(drawn(), "line 5,4 5,6\n");
    type("ERASE\nALL\n\n-INSERT\n\nS\n3\nR\n0\n2,2\n");
    const Imvel::Image before = picture();
    type("CIRCLE\n1,1\n1\n-BLOCK\ndoor\nY\n1,1\n1,2\n\n"); // what shows it follows
    EXPECT_NE(picture(), before);
    type("EXPLODE\nALL\n\n");
    EXPECT_EQ(drawn(), "circle 2,2 r3\n");
    type("-INSERT\ndoor\n5,4\n\n\n\n-BLOCK\ndoor\nY\n0,0\nALL\n\n");
    EXPECT_TRUE(hasSaid("can't show itself"));
    type("-INSERT\nwindow\n");
    EXPECT_TRUE(hasSaid("no block \"window\""));
}

TEST_F(Blocks, AskForTheirAttributes)
{
    newDrawing();
    type("ATTDEF\nNUMBER\nWhich room\n0\n2,2\n0.5\n0\n-BLOCK\nroom\n2,2\nALL\n\n");
    type("-INSERT\nroom\n5,4\n\n\n\n");
    EXPECT_EQ(prompt(), "Which room <0>: ");
    type("12 b\nLIST\nALL\n\n");
    EXPECT_TRUE(hasSaid("12 b"));
}
