/*
 * Checks that the calls for showing bars agree with STATUSBAR in both directions, and that the
 * commands for text and graphics reach a text window supplied by the host.
 */
#include "commands/status_bars.h"
#include "commandline/command_line.h"
#include "support/Drafting.h"

class StatusBars : public Drafting
{
};

TEST_F(StatusBars, ComeAndGoByThemselves)
{
    // The values aren't bit flags: the drawing's bar shows at 2 and 3, the application's at 1 and
    // 2. Turning the latter over leads from 2 to 3.
    const struct {
        int before;
        bool application, drawing;
        int afterApplication, afterDrawing; // each turned over
    } cases[] = {
        {0, false, false, 1, 3}, {1, true, false, 0, 2}, {2, true, true, 3, 1}, {3, false, true, 2, 0}};
    inApplication([&] {
        for (const auto& each : cases) {
            set(L"STATUSBAR", each.before);
            EXPECT_EQ(zredIsApplicationStatusBarVisible(), each.application) << each.before;
            EXPECT_EQ(zredDrawingStatusBarsVisible(), each.drawing) << each.before;
            zredShowApplicationStatusBar(!each.application);
            EXPECT_EQ(variable<int>(L"STATUSBAR"), each.afterApplication) << each.before;
            set(L"STATUSBAR", each.before);
            // Starts from the restored value, not from what the first toggle left.
            EXPECT_TRUE(zredShowDrawingStatusBars(!each.drawing));
            EXPECT_EQ(variable<int>(L"STATUSBAR"), each.afterDrawing) << each.before;
        }
        set(L"STATUSBAR", 1);
    });
}

TEST_F(StatusBars, ShowTheTextWindowOfTheHost)
{
    struct TextWindow : IZrApCommandLineTextWindow {
        void cursorChanged() override {}
        void show(int mode) override { isShown = mode != 0; }
        void toggle() override { isShown = !isShown; }
        bool isShown = false;
    } window;
    type("TEXTSCR\n"); // there is none
    ZrApCommandLineManager::current()->setTextWindow(&window);
    type("TEXTSCR\n");
    EXPECT_TRUE(window.isShown);
    type("GRAPHSCR\n");
    EXPECT_FALSE(window.isShown);
    // Takes back the pointer to a window that ends with this test.
    ZrApCommandLineManager::current()->setTextWindow(nullptr);
}
