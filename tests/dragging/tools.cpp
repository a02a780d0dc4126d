/*
 * Drives a dragging tool with the messages a window would get and looks at what it passes on. A
 * button down asks BeginDrag and takes the pointer's capture, moves go to Drag, and EndDrag comes
 * when the button is up or Drag refuses. Mover adds up the moves and counts the ends.
 */
#include "dragging/CDraggerTool.h"

#include <gtest/gtest.h>

#include "pal/Seat.h"
#include "winemu/messages.h"

namespace
{
// Moves a sheet along, at most to 100.
struct Mover : CDraggerTool {
    bool BeginDrag(unsigned, ZrPoint<int>, void*) override { return isAllowed; }
    bool Drag(unsigned, ZrPoint<int> point, void*) override
    {
        // lastPoint() is still the point before this one, so the steps add up to the whole way.
        place += point.x - lastPoint().x;
        return place < 100;
    }
    void EndDrag(unsigned, ZrPoint<int>, void*) override { ++ends; }

    void MoveMouseOffscreenRelative(ZrPoint<int> way, bool, void*) override { offscreen = way; }

    bool isAllowed = true;
    ZrPoint<int> offscreen{};
    int place = 0;
    int ends = 0;
};
} // namespace

TEST(DraggerTool, HasThePointerUntilTheButtonIsUpOrTheToolRefuses)
{
    void* const window = zr::Seat::get().makeWindow(nullptr, {0, 0, 50, 50});
    {
        Mover tool;
        // Must not count: the way runs from 10 to 25, which makes 15.
        tool.MouseMove(0, {5, 0}, window); // no button yet
        tool.LButtonDown(0, {10, 0}, window);
        EXPECT_EQ(zr::Seat::get().capture(), window);
        tool.MouseMove(0, {20, 0}, window);
        tool.MouseMove(0, {25, 0}, window);
        EXPECT_TRUE(tool.KeyDown(27, 1, 0, window));
        EXPECT_FALSE(tool.isFinished());
        tool.LButtonUp(0, {25, 0}, window);
        EXPECT_EQ(tool.place, 15);
        EXPECT_EQ(zr::Seat::get().capture(), nullptr);

        tool.MButtonDown(0, {0, 0}, window);
        // 15 + 200 = 215 is past the limit, so Drag returns false and ends the drag. The move to
        // 300 then adds nothing.
        tool.MouseMove(0, {200, 0}, window);
        tool.MouseMove(0, {300, 0}, window);
        EXPECT_EQ(tool.place, 215);
        EXPECT_EQ(tool.ends, 2);

        tool.isAllowed = false;
        tool.LButtonDown(0, {0, 0}, window);
        EXPECT_FALSE(tool.isDragging());
        tool.isAllowed = true;
        // Left in the middle of a drag on purpose: the tool's end has to give the capture back.
        tool.LButtonDown(0, {0, 0}, window);
    }
    EXPECT_EQ(zr::Seat::get().capture(), nullptr);
    zr::Seat::get().destroyWindow(window);
}

TEST(DraggerTool, GoesOnWhereThePointerStandsAtTheEdgeOfTheScreen)
{
    void* const window = zr::Seat::get().makeWindow(nullptr, {0, 0, 50, 50});
    const int right = GetSystemMetrics(0) - 1;
    // The raw motion is 7,3 throughout. An axis passes its part on where the pointer stands at an
    // edge of that axis: x at the right edge, y at the top, both in the corner, neither in the
    // middle. Flag 1 marks absolute positions, which are no motion, so nothing is passed on.
    const struct {
        int x, y;
        unsigned short flags;
        int wayX, wayY;
    } cases[] = {{right, 20, 0, 7, 0}, {20, 0, 0, 0, 3}, {0, 0, 0, 7, 3}, {20, 20, 0, 0, 0}, {0, 0, 1, 0, 0}};
    for (const auto& c : cases) {
        // New for each case, so that offscreen starts at 0,0.
        Mover tool;
        SetCursorPos(c.x, c.y);
        tool.OnRawMouseInput({{{c.flags, 7, 3}}}, window);
        EXPECT_EQ(tool.offscreen.x, c.wayX) << c.x << ' ' << c.y;
        EXPECT_EQ(tool.offscreen.y, c.wayY) << c.x << ' ' << c.y;
    }
    zr::Seat::get().destroyWindow(window);
}
