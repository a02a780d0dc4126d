/*
 * Checks how typed text becomes distances and points, and the expressions that record how a point
 * was reckoned. The first tests go through tables of texts, with the refused ones among them. One
 * test runs whole commands to see where a bare number stands for a plane's height. The last works
 * on expression nodes alone, each of which carries its value along with its sources.
 */
#include <cmath>

#include "database/unit_texts.h"
#include "input/private/PointText.h"
#include "modules/prompts/point_arithmetic.h"
#include "support/Drafting.h"
#include "variables/typed_distance.h"

namespace
{

TEST(TypedDistances, FollowTheUnits)
{
    enum { Decimal = 2, Engineering = 3, Architectural = 4, Fractional = 5 };
    // This marks a refused text and is also the starting value, so the check below proves too that
    // a refusal leaves the caller's number untouched.
    constexpr double none = -1e300;
    // Feet count 12: 5'-3 1/2" is 60 + 3.5, and the sign of -1'6" covers both parts, giving -18.
    // The hyphen in 1-1/2 joins the fraction and does not subtract. 13 inches after feet are
    // refused, being more than a foot.
    const struct {
        const wchar_t* text;
        int units;
        double value;
    } cases[] = {
        {L"-2.5e1", Decimal, -25},      {L"5'", Decimal, none},          {L"0x10", Decimal, none},
        {L"1/2", Decimal, none},        {L"5'", Architectural, 60},      {L"5'-3 1/2\"", Architectural, 63.5},
        {L"3/4", Architectural, 0.75},  {L"-1'6\"", Architectural, -18}, {L"5'13", Architectural, none},
        {L"7.25\"", Engineering, 7.25}, {L"2'x", Engineering, none},     {L"1-1/2", Fractional, 1.5},
        {L"1-1/2\"", Fractional, 1.5},  {L"1\"", Decimal, none},         {L"5'--6\"", Architectural, none}};
    for (const auto& c : cases) {
        double value = none;
        EXPECT_EQ(scanDistanceIn(c.text, &value, c.units), c.value != none) << c.value;
        EXPECT_DOUBLE_EQ(value, c.value);
    }
}

using TypedPoints = Drafting; // which has the world's coordinates

TEST_F(TypedPoints, AreAbsoluteRelativeOrPolar)
{
    // The height of 5 shows which texts start from the last point: those with @ keep or add to it,
    // while a plain 3,4 lands at 0.
    const ZrGePoint3d last(1, 1, 5);
    const double half = std::sqrt(0.5);
    // Angles are in degrees. @2<45 adds 2 times the root of one half to x and y, 10<0,3 takes its
    // height after the comma, and in 2<0<90 the second angle rises from the plane, so the point is
    // straight above the origin.
    const struct {
        const wchar_t* text;
        bool takesZ;
        bool valid;
        ZrGePoint3d point;
    } cases[] = {{L"3,4", false, true, {3, 4, 0}},
                 {L"3,4,5", false, false, {}},
                 {L"3,4,5", true, true, {3, 4, 5}},
                 {L"@", false, true, last},
                 {L"@3,4", false, true, {4, 5, 5}},
                 {L"@3,4,1", true, true, {4, 5, 6}},
                 {L"10<90", false, true, {0, 10, 0}},
                 {L"@2<45", false, true, {1 + 2 * half, 1 + 2 * half, 5}},
                 {L"10<0,3", true, true, {10, 0, 3}},
                 {L"2<0<90", true, true, {0, 0, 2}},
                 {L"*1,2,3", true, true, {1, 2, 3}},
                 {L"*1,2", false, false, {}},
                 {L"3", false, false, {}},
                 {L"3,", false, false, {}},
                 {L"1e300,0", false, false, {}}, // nothing could be reckoned with it
                 {L"<45", false, false, {}}};
    for (const auto& c : cases) {
        const auto point = PointText(c.text, c.takesZ, last, pacqOpVec(last.data())).read();
        ASSERT_EQ(point.has_value(), c.valid) << c.point.x << ' ' << c.point.y;
        // For a refused text the fallback equals the expected point, so this passes and the
        // message never reads an empty result.
        EXPECT_TRUE(point.value_or(c.point).isEqualTo(c.point))
            << point->x << ' ' << point->y << ' ' << point->z;
    }
}

// Whoever cuts in the XY plane means a height by 4, and by 6 no place beside it.
TEST_F(TypedPoints, AreHeightsOfPlanesWhereTheyAreNumbers)
{
    // The origin of the UCS lies 1 above the world's, so the cuts at 4 and -0.5 fall at world
    // heights 5 and 0.5. The point 0,0,0, which tells the side to keep, lies between them.
    type("BOX 0,0 9,9 9\nUCS O 0,0,1\n");
    move({700, 300});
    type("SLICE L  XY 4 0,0,0\nSLICE L  YZ 6 0,0,0\nSLICE L  ZX 0,5 0,0,0\nSLICE L  XY -0.5 0,0,0\n");
    // Going back to the world's axes makes the reported extents world coordinates.
    type("UCS W\nMASSPROP L  N\n");
    const std::string report = said();
    for (const char* const reach :
         {"X: 0.0000  --  6.0000", "Y: 0.0000  --  5.0000", "Z: 0.5000  --  5.0000"})
        EXPECT_NE(report.find(reach), std::string::npos) << report;
}

TEST(PointExpressions, KeepTheValueOfEachStep)
{
    const double first[] = {1, 2, 3}, second[] = {4, 5, 6};
    const PacqExpression a = pacqOpVec(first), b = pacqOpVec(second);
    // The filter's number is a sum of bits: 1 takes x, 2 takes y and 4 takes z, so 6 takes y and z
    // from b.
    const PacqExpression mixed = pacqOpFilter(pacqOpFilter(nullptr, 1, a), 6, b);
    EXPECT_TRUE(mixed->value.isEqualTo({1, 5, 6}));
    EXPECT_EQ(mixed->filter[0].source, a);
    EXPECT_EQ(mixed->filter[1].source, b);
    // With all three taken from b nothing of the old expression remains, and b itself is returned
    // instead of a new node.
    EXPECT_EQ(pacqOpFilter(mixed, 7, b), b);
    EXPECT_EQ(pacqOpVdiv(a, pacqOpDouble(-2)), nullptr);
    // A vector of length zero has no direction, and the X axis stands in for it.
    EXPECT_TRUE(pacqOpNorm(pacqOpVsub(a, a))->value.isEqualTo(ZrGeVector3d::kXAxis));
    // A null operand counts as the origin, so this is the length of 1,2,3.
    EXPECT_DOUBLE_EQ(pacqOp3ddist(nullptr, a)->value.x, std::sqrt(14.0));

    PacqExpression chain = a;
    for (int i = 0; i < 1000; ++i)
        chain = pacqOpVadd(pacqOpFilter(nullptr, 1, chain), b);
    // Each round adds two steps, which would nest 2000 deep; the depth has to stay bounded while
    // the value remains exact, here 1 + 1000 * 4.
    EXPECT_LT(chain->depth, 100);
    EXPECT_DOUBLE_EQ(chain->value.x, first[0] + 1000 * second[0]);
}

} // namespace
