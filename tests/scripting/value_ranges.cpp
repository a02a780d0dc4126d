/*
 * Checks how ranges are turned from plain numbers into the units of the drawing and back, and how
 * codes of map units are named. Each case of the first test has to convert in both directions
 * without loss.
 */
#include "modules/geometry/value_ranges.h"

#include "support/Drafting.h"

TEST_F(Drafting, ShowsRangesInTheUnitsOfTheDrawingAndReadsThemBack)
{
    const struct {
        // The kind 0 is no quantity with units, so its numbers stay decimal even where LUNITS asks
        // for feet and inches.
        int units, kind;
        // The same range in both forms: 13.5 inches become 1'-1 1/2", and 288 square inches are 2
        // square feet.
        const wchar_t *canonical, *system;
    } cases[] = {
        {2, DistanceValue, L"[1,2.5)", L"[1.0000,2.5000)"},
        {4, DistanceValue, L"(,13.5],20", L"(,1'-1 1/2\"],1'-8\""},
        {4, AreaValue, L"(288,],7", L"(288.0000 sq.in. (2.0000 sq. ft.),],7.0000 sq.in. (0.0486 sq. ft.)"},
        {2, AreaValue, L"288", L"288.0000"},
        {4, 0, L"[18,20]", L"[18.0000,20.0000]"},
        {2, DistanceValue, L"", L""},
    };
    for (const auto& [units, kind, canonical, system] : cases) {
        set(L"LUNITS", units);
        ZrString text;
        EXPECT_TRUE(zrdbCanonicalToSystemRange(kind, canonical, text));
        EXPECT_EQ(text, ZrString(system));
        EXPECT_TRUE(zrdbSystemRangeToCanonical(kind, system, text));
        EXPECT_EQ(text, ZrString(canonical));
    }
    set(L"LUNITS", 2);
    ZrString text;
    // Degrees become radians, and a bound that isn't a number becomes 0.
    zrdbSystemRangeToCanonical(AngleValue, L"[90,what)", text);
    EXPECT_EQ(text, ZrString(L"[1.5707963267948966,0)"));
    // Brackets that don't fit are dropped, and the numbers stay.
    zrdbSystemRangeToCanonical(DistanceValue, L"7),]9", text);
    EXPECT_EQ(text, ZrString(L"7,9"));
}

TEST_F(Drafting, NamesUnitsOfMaps)
{
    const struct {
        int code;
        const wchar_t* name;
    } cases[] = {{1, L"Meter"},   {4, L"International foot"}, {50, L"Vara"},     {51, L"Unknown"},
                 {0, L"Unknown"}, {1000, L"Unknown"},         {1001, L"Degree"}, {1011, L"Turn"}};
    for (const auto& [code, name] : cases)
        EXPECT_EQ(zredGetSpatialUnitValueString(ZrDbGeoCoordinateSystem::Unit{code}), ZrString(name)) << code;
}
