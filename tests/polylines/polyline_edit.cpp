#include "support/CurveDrafting.h"

using PolylineEditing = CurveDrafting;

TEST_F(PolylineEditing, ChangesPolylinesAsAWhole)
{
    const struct {
        const char* typed;
        const char* drawn;
    } cases[] = {
        {"PLINE\n1,1\n5,1\n5,4\n\nPEDIT\n3,1\nC\n\n", "closed 1,1 5,1 5,4\n"},
        {"PLINE\n1,1\n5,1\n5,4\n\nPEDIT\n3,1\nC\nR\nU\nU\n\n", "open 1,1 5,1 5,4\n"},
        {"PLINE\n1,1\n5,1\n5,4\n\nPEDIT\n3,1\nR\nU\nU\nU\n\n", "open 1,1 5,1 5,4\n"},
        {"PLINE\n1,1\n5,1\n5,4\n\nPEDIT\n3,1\nR\n\n", "open 5,4 5,1 1,1\n"},
        {"LINE\n1,1\n5,1\n\nLINE\n5,1\n5,4\n\nPEDIT\n3,1\nY\nJ\nALL\n\n\n", "open 1,1 5,1 5,4\n"},
        {"LINE\n1,1\n5,1\n\nPEDIT\n3,1\nN\n", "line 1,1 5,1\n"},
        {"PLINE\n1,1\n5,1\n\nPEDIT\n3,1\nW\n0.5\n\n", "open 1,1=0.5>0.5 5,1=0.5>0.5\n"},
    };
    for (const auto& [typed, expected] : cases) {
        newDrawing();
        type(typed);
        EXPECT_EQ(drawn(), expected) << typed;
        EXPECT_EQ(prompt(), "Command: ") << typed;
        close();
    }
}

TEST_F(PolylineEditing, BendsAndStraightens)
{
    newDrawing();
    type("PLINE\n1,1\n5,7\n9,1\n\n");
    const Imvel::Image corners = picture();
    type("PEDIT\n1,1\nS\n\n");
    const Imvel::Image smooth = picture();
    EXPECT_NE(smooth, corners);
    type("PEDIT\n1,1\nD\n\n");
    EXPECT_EQ(picture(), corners);
}
