/*
 * Checks typed angles and written distances and angles against tables, then the number formats of
 * message texts. Reading and formatting take units, base and direction from the working database,
 * so it has to be set before them. distanceText and angleText are given their form directly and
 * are tested before there is a database.
 */
#include "database/classic_numbers.h"

#include <gtest/gtest.h>

#include <numbers>

#include "database/unit_texts.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"

TEST(TypedNumbers, AnglesFollowTheDrawingsUnitsBaseAndDirection)
{
    ZrDbDatabase database(true, true);
    zrdbHostApplicationServices()->setWorkingDatabase(&database);
    // Base and direction count in the drawing's mode: 45 clockwise from 30 is 30 - 45 = -15, while
    // Units leaves it at 45. A mark in the text outweighs the units, so 100d stays 100 where a
    // bare 100 means grads and gives 90. Bearings ignore the base, and s30dw is 270 - 30 = 240.
    const struct {
        short units;
        double base;
        bool clockwise;
        const wchar_t* text;
        int mode;
        double degrees;
    } cases[] = {
        {0, 0, false, L"45", AngleMode::Drawing, 45},
        {0, 30, false, L"-45", AngleMode::Drawing, -15},
        {0, 30, true, L"45", AngleMode::Drawing, -15},
        {0, 30, true, L"45", AngleMode::Units, 45},
        {1, 0, false, L"10d30'36\"", AngleMode::Drawing, 10.51},
        {0, 0, false, L"10\u00B030'36\"", AngleMode::Drawing, 10.51},
        {2, 0, false, L"10\u00B030\u203236\u2033", AngleMode::Drawing, 10.51},
        {2, 0, false, L"100", AngleMode::Drawing, 90},
        {2, 0, false, L"100", AngleMode::Degrees, 100},
        {2, 0, false, L"100d", AngleMode::Drawing, 100},
        {0, 0, false, L"50g", AngleMode::Drawing, 45},
        {3, 0, false, L"1", AngleMode::Drawing, 180 / std::numbers::pi},
        {4, 30, false, L"N 45d E", AngleMode::Drawing, 45},
        {4, 0, false, L"s30dw", AngleMode::Drawing, 240},
        {4, 0, false, L"W", AngleMode::Drawing, 180},
    };
    for (const auto& test : cases) {
        database.setAunits(test.units);
        database.setAngbase(test.base * std::numbers::pi / 180);
        database.setAngdir(test.clockwise);
        double angle = 0;
        // The difference of the addresses is the number of the case, to find it in the table.
        EXPECT_TRUE(getang(test.text, test.mode, &angle)) << &test - cases;
        EXPECT_NEAR(angle * 180 / std::numbers::pi, test.degrees, 1e-9) << &test - cases;
    }
    // A bearing needs its second letter, 1e999 is too great for a double, and hexadecimal is not
    // taken. On failure the caller's value must stay as it was.
    for (const wchar_t* text : {L"", L"x", L"4 5", L"N 45", L"1e999", L"0x10"}) {
        double angle = 7;
        EXPECT_FALSE(getang(text, AngleMode::Drawing, &angle));
        EXPECT_EQ(angle, 7);
    }
}

TEST(WrittenNumbers, DistancesAndAnglesTakeTheFormThatTheDrawingSays)
{
    constexpr double degree = std::numbers::pi / 180;
    // In fractions the precision is a power of two: 4 means sixteenths, so 11.999 is nearly 192 of
    // them, which makes a full foot. With precision 1, 0.25 is half of a half and goes up to 1/2.
    // A result that rounds to zero loses its minus sign.
    const struct {
        double distance;
        UnitForm form;
        const wchar_t* text;
    } distances[] = {
        {1.5, {2, 2}, L"1.50"},
        {-0.5, {2, 4, DimZin::NoLeadingZeros | DimZin::NoTrailingZeros}, L"-.5"},
        {-0.0001, {2, 2}, L"0.00"},
        {100, {2, 2, DimZin::NoTrailingZeros}, L"100"},
        {1250, {1, 2}, L"1.25E+03"},
        {15.5, {3, 2}, L"1'-3.50\""},
        {15.5, {4, 4}, L"1'-3 1/2\""},
        {144.5, {4, 4}, L"12'-0 1/2\""}, // as carpenters write it
        {11.999, {4, 4}, L"1'"},         // carried on
        {11.999, {3, 2}, L"1'"},
        {24, {4, 4, DimZin::ZeroInches}, L"2'-0\""},
        {3, {4, 4, DimZin::BothZeros}, L"0'-3\""},
        {0, {4, 4}, L"0\""},
        {-15.25, {5, 4}, L"-15 1/4"},
        {0.25, {5, 1}, L"1/2"},
        {1e20, {4, 4}, L"1.0000E+20"},
        // Halves go away from zero, also those that binary numbers only come near to.
        {22.5, {2, 0}, L"23"},
        {-22.5, {2, 0}, L"-23"},
        {1626.935, {2, 2}, L"1626.94"},
        {1520.5 * 0.07 + 1520.5, {2, 2}, L"1626.94"},
        {3500021.4 - 3500000 + 0.1, {2, 0}, L"22"}, // measured far from the origin
        {1626.9349, {2, 2}, L"1626.93"},
        {1.0 / 3, {2, 15}, L"0.333333333333333"},
        {2.5e-7, {1, 0}, L"3E-07"},
        {0.7 / 1.12, {5, 2}, L"3/4"},
        {0, {1, 1}, L"0.0E+00"},
    };
    for (const auto& test : distances)
        EXPECT_EQ(distanceText(test.distance, test.form), test.text) << &test - distances;

    // Rounding comes before the parts are split: 9.99999 would be 9d59'59.96", and is carried on
    // to 10d0'0". Bearings are rounded likewise, so 0.5, which is 89.5 from north, becomes a plain
    // E.
    const struct {
        double degrees;
        UnitForm form;
        const wchar_t* text;
    } angles[] = {
        {-45, {0, 1}, L"-45.0"},
        {10.51, {1, 4}, L"10d30'36\""},
        {9.99999, {1, 4}, L"10d0'0\""},
        {10.505, {1, 1}, L"10d30'"},
        {90, {2, 0}, L"100g"},
        {180, {3, 2}, L"3.14r"},
        {45, {4, 0}, L"N 45d E"},
        {-120, {4, 0}, L"S 30d W"},
        {90, {4, 4}, L"N"},
        {60.5, {0, 0}, L"61"},
        {0.5, {4, 0}, L"E"},
        {89.5, {4, 0}, L"N 1d E"},
        {10.5, {1, 0}, L"11d"},
    };
    for (const auto& test : angles)
        EXPECT_EQ(angleText(test.degrees * degree, test.form), test.text) << &test - angles;
    // 359.5 rounds to 360, which must be written as 0.
    EXPECT_EQ(directionText(359.5 * degree, {0, 0}, 0, false), L"0");

    // Message texts ask for the current drawing's way.
    ZrDbDatabase database(true, true);
    zrdbHostApplicationServices()->setWorkingDatabase(&database);
    database.setLunits(4);
    database.setAngbase(90 * degree);
    database.setAngdir(true);
    // q0 follows the drawing's units and q1 stays decimal. q2 counts from the base, so 90 becomes
    // 0, and q3 leaves base and direction aside.
    EXPECT_EQ(ZrString::format(L"%.12q0|%.12q1|%.12q2|%.12q3", 15.5, 15.5, 90 * degree, 90 * degree),
              L"1'-3 1/2\"|15.5000|0|90");
    // Factors get four significant digits, not four decimals.
    EXPECT_EQ(ZrString::format(L"%.12q6|%.12q6", 0.93, 1 / 25.4), L"0.9300|0.03937") << "factors";
    // The star takes an argument of its own ahead of the number.
    EXPECT_EQ(ZrString::format(L"%.24q*", 0x101, 3.0), L"0'-3\"");
    // The database is about to go out of scope, so the host must let go of it first.
    zrdbHostApplicationServices()->setWorkingDatabase(nullptr);
}
