#include "database/classic_numbers.h"

#include <gtest/gtest.h>

#include <numbers>

#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"

TEST(TypedNumbers, AnglesFollowTheDrawingsUnitsBaseAndDirection)
{
    ZrDbDatabase database(true, true);
    zrdbHostApplicationServices()->setWorkingDatabase(&database);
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
        EXPECT_TRUE(getang(test.text, test.mode, &angle)) << &test - cases;
        EXPECT_NEAR(angle * 180 / std::numbers::pi, test.degrees, 1e-9) << &test - cases;
    }
    for (const wchar_t* text : {L"", L"x", L"4 5", L"N 45", L"1e999", L"0x10"}) {
        double angle = 7;
        EXPECT_FALSE(getang(text, AngleMode::Drawing, &angle));
        EXPECT_EQ(angle, 7);
    }
}
