/*
 * Checks the functions that tell modules which drafting aids are on and which part of the drawing
 * is seen. The tests set system variables or pan the view, ask, and compare the answers with the
 * variables or with each other. Since the variables outlive a question, the tests that change
 * snaps or tracking put the usual values back at their end.
 */
#include "modules/views/mode_queries.h"
#include "modules/views/view_services.h"
#include "snapping/mode_queries.h"

#include "support/Drafting.h"
#include "views/zoom.h"

#include <cmath>

using ModeQueries = Drafting;

TEST_F(ModeQueries, TellHowTheUserDrafts)
{
    // Some variables carry a bit that switches off without losing the choice: 16384 in OSMODE
    // suspends the 33 beside it, and 1 in 3DOSMODE does so with the 6.
    const struct {
        const wchar_t* variable;
        int value;
        int (*isOn)();
        int answer;
    } cases[] = {
        {L"SNAPMODE", 1, isSnapModeOn, 1},    {L"SNAPMODE", 0, isSnapModeOn, 0},
        {L"GRIDMODE", 1, isGridModeOn, 1},    {L"GRIDMODE", 0, isGridModeOn, 0},
        {L"DIZUDIVE", 31, isATrackModeOn, 1}, {L"DIZUDIVE", 7, isATrackModeOn, 0},
        {L"ORTHOMODE", 1, isOrthoModeOn, 1},  {L"ORTHOMODE", 0, isOrthoModeOn, 0},
        {L"OSMODE", 33, isOsnapModeOn, 1},    {L"OSMODE", 33 + 16384, isOsnapModeOn, 0},
        {L"OSMODE", 0, isOsnapModeOn, 0},     {L"3DOSMODE", 6, is3DOsnapModeOn, 1},
        {L"3DOSMODE", 7, is3DOsnapModeOn, 0},
    };
    for (const auto& c : cases) {
        set(c.variable, c.value);
        EXPECT_EQ(c.isOn(), c.answer) << std::wstring(c.variable).size() << ' ' << c.value;
    }
    set(L"DIZUDIVE", 63);
    set(L"OSMODE", 4133);
}

TEST_F(ModeQueries, LetPolarTrackingWinOverOrtho)
{
    set(L"DIZUDIVE", 0);
    set(L"ORTHOMODE", 1);
    set(L"DIZUDIVE", 63);
    // Noted after the variables are set, so that it shows whether the question itself marks the
    // drawing as changed.
    const int wasDirty = isDrawingDirty();
    inApplication([] { EXPECT_TRUE(isPolarModeOn()); });
    EXPECT_EQ(variable<int>(L"ORTHOMODE"), 0);
    EXPECT_EQ(isDrawingDirty(), wasDirty);
}

TEST_F(ModeQueries, MeasureWhatIsSeen)
{
    type("LINE 1,2 7,5 \n");
    double left = 0, right = 0, low = 0, high = 0;
    ASSERT_TRUE(GetDwgExtentBox(&left, &right, &low, &high));
    EXPECT_NEAR(left, 1, 1e-9);
    EXPECT_NEAR(high, 5, 1e-9);
    EXPECT_NEAR(getScreenYExtentMax() - getScreenYExtentMin(), getScreenYExtentSize(), 1e-9);
    // The width may be off by the rounding to whole dots, hence two dots of tolerance.
    EXPECT_NEAR(getScreenXExtentMax() - getScreenXExtentMin(), getScreenXExtentSize(),
                2 * getScreenXDotSize());
    const double before = getScreenXExtentMin();
    inCommand([] {
        const double way[] = {2, 0, 0};
        ZrPan(way);
    });
    // The amount counts here, not to which side the view goes.
    EXPECT_NEAR(std::abs(getScreenXExtentMin() - before), 2, 1e-9);
}

TEST_F(ModeQueries, SwitchObjectSnapsAsKeysDo)
{
    set(L"OSMODE", 33);
    // The first call adds the suspending bit to 33, the second takes it off again; the chosen
    // modes survive both.
    for (const int modes : {33 + 16384, 33}) {
        inApplication(toggleOsnapMode);
        EXPECT_EQ(variable<int>(L"OSMODE"), modes);
    }
    set(L"OSMODE", 4133);
}
