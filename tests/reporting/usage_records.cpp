#include "reporting/usage_client.h"

#include <gtest/gtest.h>

TEST(UsageRecords, KeepNumbersAndAnswersAsTexts)
{
    struct Waypoint : ZrEdTally::ZrWaypoint {
        using ZrWaypoint::addAttribute;
        void addAttribute(const wchar_t* name, const wchar_t* value) override
        {
            texts += ZrString(name) + L"=" + value + L";";
        }
        ZrString texts;
    } waypoint;
    waypoint.addAttribute(L"zoom", 1.5);
    waypoint.addAttribute(L"none", 0.0);
    waypoint.addAttribute(L"plots", true);
    waypoint.addAttribute(L"saves", false);
    EXPECT_EQ(waypoint.texts, L"zoom=1.500000e+00;none=0.000000e+00;plots=True;saves=False;");
}
