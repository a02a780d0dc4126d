// Names and expressions of constraints, changed in the dimensions that show them.
#include "database/ZrDbDimension.h"
#include "support/Constrained.h"
#include "texteditor/texteditor.h"

namespace
{
// Two lines that are 4 and 8 long, with a dimension below each.
class ConstraintTexts : public Constrained
{
protected:
    // The lines come first and the dimensions after them, so drawn(2) and drawn(3) belong to
    // part(0) and part(1). Another order would tie the rules to the wrong objects.
    void SetUp() override
    {
        Constrained::SetUp();
        type("ZOOM 0,0 12,8 TEXTEDITMODE 1\nLINE 1,6 5,6 \nLINE 1,3 9,3 \n");
        // Points 13 and 14 are the ends of a line and 10 lies one unit below it, so the tests pick
        // the dimensions at the heights 5 and 2.
        for (const char* const points : {"(13 1 6) (14 5 6) (10 5 5)", "(13 1 3) (14 9 3) (10 9 2)"})
            type("(entmake '((0 . \"DIMENSION\") (100 . \"ZrDbEntity\") (100 . \"ZrDbDimension\") (70 . 1) " +
                 std::string(points) + "))\n");
        constrain({{.kind = Rule::Distance,
                    .first = part(0),
                    .variable = define(L"d1", L"4"),
                    .dimension = drawn(2)},
                   {.kind = Rule::Distance,
                    .first = part(1),
                    .variable = define(L"d2", L"8"),
                    .dimension = drawn(3)}});
        type("REGEN\n");
    }
    void TearDown() override
    {
        set(L"IPEMODE", 0);
        set(L"TEXTEDITMODE", 0);
        Constrained::TearDown();
    }
    std::string shown(int dimension) const
    {
        return zr::toUtf8(ZrDbObjectPointer<ZrDbDimension>(drawn(dimension))->dimensionText());
    }
};
} // namespace

TEST_F(ConstraintTexts, AreTypedAnew)
{
    EXPECT_EQ(shown(2), "d1=4");
    type("TEXTEDIT 1.5,5\nd1 = 5 \n");
    EXPECT_EQ(shown(2), "d1=5");
    EXPECT_EQ(lines()[0], (PlainLine{{1, 6}, {6, 6}}));
    type("TEXTEDIT 1.5,5\n=7\n");
    EXPECT_EQ(shown(2), "d1=7") << "the name stays";
    type("U\n");
    expect(L"message", 1);
    // 5/0 has no value, so a message is expected and the dimension keeps d1=5.
    type("TEXTEDIT 1.5,5\nd1=5/0\n");
    EXPECT_EQ(shown(2), "d1=5");
    type("U\nU\n");
    EXPECT_EQ(shown(2), "d1=4");
    EXPECT_EQ(lines()[0], (PlainLine{{1, 6}, {5, 6}}));
}

TEST_F(ConstraintTexts, TakeNamesFromOtherDimensions)
{
    set(L"IPEMODE", 1);
    const auto at = [this](double x, double y) { return pixelAt(x, y); };
    type("TEXTEDIT\n");
    click(at(5, 2));
    ASSERT_TRUE(IPEIsActive());
    type("long=1.5*");
    click(at(4, 5)); // on the line of the other one
    EXPECT_TRUE(IPEIsActive());
    type("\n");
    EXPECT_FALSE(IPEIsActive());
    EXPECT_EQ(shown(3), "long=1.5*d1");
    EXPECT_EQ(lines()[1], (PlainLine{{1, 3}, {7, 3}}));
}

TEST_F(ConstraintTexts, GoWithWhatTheyMeasure)
{
    const auto distance = [this] { return ZrDbObjectPointer<ZrDbLinearDimension>(drawn(2))->lineDistance(); };
    const double before = distance();
    // Just the line is picked. Its dimension must come along whole: the second point goes from 5,6
    // to 5,7 and the dimension line keeps its distance.
    type("MOVE 3,6 \n0,0 0,1\n");
    EXPECT_EQ(ZrDbObjectPointer<ZrDbLinearDimension>(drawn(2))->xLine2Point(), ZrGePoint3d(5, 7, 0));
    EXPECT_EQ(distance(), before);

    type("ERASE 1.5,6 \nREGEN\n"); // the dimension, and with it the constraint
    EXPECT_TRUE(variable(L"d1").isNull());
    // With its constraint gone the line can shrink from 4 to 2, which d1=4 would have prevented.
    type("SCALE 3,7 \n1,7 0.5\n");
    EXPECT_EQ(lines()[0], (PlainLine{{1, 7}, {3, 7}}));
    // One U each for SCALE, REGEN and ERASE brings back the dimension and its d1.
    type("U\nU\nU\nMOVE 3,7 \n0,0 0,-1\n");
    EXPECT_EQ(shown(2), "d1=4");
}

TEST_F(ConstraintTexts, AreMeasuredInCopiesThatNothingConstrains)
{
    // Objects 0 to 3 exist already, so the copy is object 4. Its empty text means that it shows
    // what it measures.
    type("COPY 1.5,5 \n0,0 0,-4\n\n");
    EXPECT_EQ(shown(4), "");
    EXPECT_EQ(shown(2), "d1=4");
    type("COPY 3,6 1.5,5 \n0,0 0,20\n\n");
    EXPECT_EQ(shown(6), "d3=4") << "its line has come along";
}

TEST_F(ConstraintTexts, ShowRadiiAndAngles)
{
    type("ERASE ALL \nCIRCLE 3,3 1\nLINE 6,1 9,1 \nLINE 6,1 8,3 \n"
         "(entmake '((0 . \"DIMENSION\") (100 . \"ZrDbEntity\") (100 . \"ZrDbDimension\") (70 . 4) (10 3 3) "
         "(15 4 3)))\n"
         "(entmake '((0 . \"DIMENSION\") (100 . \"ZrDbEntity\") (100 . \"ZrDbDimension\") (70 . 2) (13 6 1) "
         "(14 9 1) "
         "(15 6 1) (10 8 3) (16 8 1.5)))\n");
    constrain(
        {{.kind = Rule::Radius, .first = part(0), .variable = define(L"r", L"2"), .dimension = drawn(3)},
         {Rule::Coincident, part(1, Part::Start), part(2, Part::Start)},
         {.kind = Rule::Angle,
          .first = part(1),
          .second = part(2),
          .variable = define(L"a", L"15*r"),
          .dimension = drawn(4)}});
    type("REGEN\n");
    EXPECT_EQ(shown(3), "r=2");
    EXPECT_EQ(shown(4), "a=15*r");
    const auto measured = [this](int index) {
        return ZrDbObjectPointer<ZrDbDimension>(drawn(index))->measurement();
    };
    // r=2 makes the angle 15*2 = 30 degrees, which is pi/6. The circle was drawn with radius 1 and
    // the lines at 45 degrees, so both had to change.
    EXPECT_NEAR(measured(3), 2, 1e-9);
    EXPECT_NEAR(measured(4), M_PI / 6, 1e-9);
}
