// HATCH of objects, as scripts and old habits have it.
#include <numbers>

#include "database/open_objects.h"
#include "database/ZrDbHatch.h"
#include "hatch/hatch_command.h"
#include "support/CurveDrafting.h"

namespace
{
// Types the command-line form of HATCH into a drawing and measures what it leaves in model space.
// hatch() starts hatchCommand and then feeds it the typed answers, where a newline is Enter.
// last() and area() look at the newest object, so they tell of the latest hatch until something
// else is drawn. area() gives -1 where that object is no hatch or has no area, which no real area
// can be mistaken for.
class HatchCommand : public CurveDrafting
{
protected:
    void TearDown() override
    {
        type("HATCHTYPE 0\n"); // it outlives the drawing
        CurveDrafting::TearDown();
    }

    // The older form of the command.
    void hatch(std::string_view typed)
    {
        inCommand(hatchCommand);
        type(typed);
    }
    // The newest object, null if it is no hatch.
    ZrDbObjectPointer<ZrDbHatch> last()
    {
        return ZrDbObjectPointer<ZrDbHatch>(zrdbSpaceOf(database()->modelSpaceId())->last(true));
    }
    double area()
    {
        double area = -1;
        const auto hatch = last();
        return hatch && hatch->getArea(area) == Zorv::eOk ? area : -1;
    }
};
} // namespace

TEST_F(HatchCommand, FillsWhatSelectedObjectsSurround)
{
    type("PLINE 1,1 9,1 9,7 1,7 _c\nCIRCLE 5,4 1\n");
    hatch("ANSI31\n2\n30\nALL\n\n");
    // The rectangle is 8 by 6, and the circle of radius 1 is left out as an island: 48 - pi.
    ASSERT_NEAR(area(), 48 - std::numbers::pi, 1e-9) << said();
    EXPECT_EQ(last()->patternScale(), 2);
    EXPECT_NEAR(last()->patternAngle(), std::numbers::pi / 6, 1e-12);
    EXPECT_FALSE(last()->associative());

    // The same again, solid, over the circle too.
    hatch("SOLID,I\nALL\n\n");
    EXPECT_NEAR(area(), 48, 1e-9);
    EXPECT_TRUE(last()->isSolidFill());
    // One U for each of the two hatches. The newest object is then the circle, so last() is null.
    type("U\nU\n");
    EXPECT_FALSE(last());
}

TEST_F(HatchCommand, LiesAtTheElevationOfNewObjects)
{
    type("UCS O 0,0,5\nELEV 2 0\nCIRCLE 5,4 1\n-HATCH 5,4 \n");
    ASSERT_TRUE(last());
    EXPECT_EQ(last()->elevation(), 7);
    type("ELEV 0 0\n");
}

TEST_F(HatchCommand, JoinsLinesAndDrawsOutlines)
{
    type("LINE 0,0 6,0 6,4 0,4 _c\nLINE 8,0 9,0 \n");
    // The window takes the four lines but not the one from 8,0 to 9,0. "Yes" asks for crossing
    // lines, hence two definitions below.
    hatch("_USER\n0\n0.5\nYes\nW -1,-1 7,5 \n");
    EXPECT_NEAR(area(), 24, 1e-9) << said();
    EXPECT_EQ(last()->numPatternDefinitions(), 2);
    hatch("_USER\n0\n0.5\nNo\n8.5,0 \n"); // a line that closes with nothing
    EXPECT_TRUE(hasSaid("bound no area"));

    type("ERASE ALL \n");
    // The empty answer instead of a pick leads to drawing an outline, and "No" doesn't keep it.
    // The triangle has 4 * 3 / 2 = 6.
    hatch("SOLID\n\nNo\n1,1 5,1 5,4 _c\n\n");
    EXPECT_NEAR(area(), 6, 1e-9) << said();
    EXPECT_EQ(drawn(), "\n"); // the outline is gone
}

TEST_F(HatchCommand, AsksAgainForPatternsThatNobodyKnows)
{
    type("PLINE 1,1 9,1 9,7 1,7 _c\n");
    hatch("no_such_one\n");
    EXPECT_TRUE(hasSaid("no such pattern"));
    type("concrete\n");
    EXPECT_TRUE(hasSaid("GRAVEL "));
    type("ANSI31,X\n");
    EXPECT_TRUE(hasSaid("N  every other area"));
    type("*PARALLEL\n8\n0\nALL\n\n"); // its lines alone
    EXPECT_FALSE(last());
    EXPECT_NE(drawn().find("line 1,"), std::string::npos) << drawn();

    hatch("Gradient\nTwo\n1\n5\n");
    type("9,4.5 \n");
    ASSERT_TRUE(last()) << said();
    EXPECT_TRUE(last()->isGradient());
    hatch("SOLID\n");
    cancel();
    hatch("?\nDOT*\n");
    EXPECT_TRUE(hasSaid("DOTS"));
    // Neither the unknown name nor the listing may replace the default that the prompt offers.
    type("HPNAME ANSI31\n-HATCH P\nno_such_one\n?\nDOT*\n");
    EXPECT_NE(prompt().find("<ANSI31>"), std::string::npos) << prompt();
    cancel();
}
