/*
 * Checks how the input point manager hands points to the filters and monitors registered with it.
 * Typed answers and pointer moves go in through the fixture. What comes out is a changed or
 * refused point, the points that a monitor has noted, the joined tooltip, or the pixels drawn at
 * the pointer. The filters and monitors are locals of the tests and are registered by plain
 * pointer.
 */
#include "support/Drafting.h"

#include "gi/ZrGiWorldDraw.h"
#include "input/CZrGetUserInput.h"
#include "requests/ZrEdImpInputPointManager.h"

#include <algorithm>
#include <cmath>
#include <memory>

namespace
{

// Takes whole numbers only, and refuses what is typed left of the origin.
struct Rounding : ZrEdInputPointFilter {
    // The sign is tested before rounding, so -0.4 is refused although it would round to zero. A
    // refused point makes the request go on with the next answer.
    Zorv::ErrorStatus processInputPoint(const ZrEdInputPoint& input,
                                        ZrEdInputPointFilterResult& output) override
    {
        const ZrGePoint3d& p = input.computedPoint();
        output.setNewPoint({std::round(p.x), std::round(p.y), 0});
        output.setRetry(p.x < 0);
        return Zorv::eOk;
    }
};

struct Follower : ZrEdInputPointMonitor {
    Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint& input, ZrEdInputPointMonitorResult&) override
    {
        seen.push_back(input.computedPoint());
        return Zorv::eOk;
    }
    std::vector<ZrGePoint3d> seen;
};

class Watchers : public Drafting
{
protected:
    ZrGePoint3d read(std::string_view answers)
    {
        ZrGePoint3d point;
        // The request writes straight into the local point, so the answers must end with one that
        // is accepted, or nothing has been stored when read() returns.
        inCommand([&] { CZrGetUserInput().GetPoint(point.data()); });
        type(answers);
        return point;
    }
};

} // namespace

TEST_F(Watchers, MoveAndRefusePoints)
{
    ZrEdImpInputPointManager& manager = *currentInputPointManager();
    auto filter = std::make_unique<Rounding>();
    Rounding second;
    EXPECT_EQ(manager.registerPointFilter(filter.get()), Zorv::eOk);
    // There is room for one filter at a time, so this one is turned away and never takes part.
    EXPECT_NE(manager.registerPointFilter(&second), Zorv::eOk);
    // -3,1 is refused for its x, and 2.2,3.9 then rounds to 2,4.
    EXPECT_EQ(read("-3,1 2.2,3.9 "), ZrGePoint3d(2, 4, 0));
    filter.reset(); // without a word
    // Rounding would give 3,4 here, so the destroyed filter must have left the manager by itself.
    EXPECT_EQ(read("2.5,3.5 "), ZrGePoint3d(2.5, 3.5, 0));
}

TEST_F(Watchers, FollowThePointerBetweenCommandsAndInThem)
{
    ZrEdImpInputPointManager& manager = *currentInputPointManager();
    Follower follower;
    manager.addPointMonitor(&follower);
    move({100, 100});
    EXPECT_FALSE(follower.seen.empty());
    read("7,8 ");
    // A typed point reaches the monitor exactly once, with no pointer move needed.
    EXPECT_EQ(std::ranges::count(follower.seen, ZrGePoint3d(7, 8, 0)), 1);
    manager.removePointMonitor(&follower);
    follower.seen.clear();
    move({200, 100});
    EXPECT_TRUE(follower.seen.empty());
}

TEST_F(Watchers, AddToTheWordsOfAllOthers)
{
    struct Commenter : ZrEdInputPointMonitor {
        Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint&, ZrEdInputPointMonitorResult& out) override
        {
            out.setAdditionalTooltipString(L"wall");
            return Zorv::eOk;
        }
    };
    struct Later : ZrEdInputPointMonitor2 {
        Zorv::ErrorStatus monitorInputPoint2(bool& appends, ZrString& added, ZrGiViewportDraw*, ZrApDocument*,
                                             const ZrGePoint3d& lastPoint, const ZrGePoint3d&,
                                             const ZrArray<ZrDbObjectId>&, const wchar_t* tooltip) override
        {
            last = lastPoint;
            seen = tooltip ? tooltip : L"";
            // The added text counts only if this is true; the silent monitor sets its "+" all the
            // same, which must not show up.
            appends = speaks;
            added = L"+";
            return Zorv::eOk;
        }
        ZrGePoint3d last;
        ZrString seen;
        bool speaks = true;
    } first, second;
    Commenter commenter;
    second.speaks = false;
    ZrEdImpInputPointManager& manager = *currentInputPointManager();
    for (ZrEdInputPointMonitor* const monitor :
         {static_cast<ZrEdInputPointMonitor*>(&first), static_cast<ZrEdInputPointMonitor*>(&second),
          static_cast<ZrEdInputPointMonitor*>(&commenter)})
        EXPECT_EQ(manager.addPointMonitor(monitor), Zorv::eOk);
    type("LINE\n2,3\n");
    move({300, 300});
    cancel();
    EXPECT_EQ(first.last, ZrGePoint3d(2, 3, 0));
    // Whoever of the two is called first sees "wall", the other one "wall" or "wall+", and the
    // smaller is "wall" either way. The commenter is registered last, yet its text must be there
    // before both.
    EXPECT_EQ(std::min(first.seen, second.seen), L"wall"); // they come in no order
    EXPECT_EQ(manager.pointInfo().tooltip, L"wall+");
}

// In the colour that new objects have, unless they choose another.
TEST_F(Watchers, DrawAtThePointerUntilItMovesOn)
{
    struct Marker : ZrEdInputPointMonitor {
        Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint& input,
                                            ZrEdInputPointMonitorResult&) override
        {
            ZrGiViewportDraw& draw = *input.drawContext();
            const ZrGePoint3d& p = input.computedPoint();
            const ZrGePoint3d square[] = {p, {p.x + 1, p.y, 0}, {p.x + 1, p.y + 1, 0}, {p.x, p.y + 1, 0}};
            if (isFilled) {
                draw.subEntityTraits().setColor(3);
                draw.subEntityTraits().setFillType(kFilled);
            }
            if (draws)
                draw.geometry().polygon(4, square);
            return Zorv::eOk;
        }
        bool draws = true, isFilled = false;
    } marker;
    const auto count = [this](std::uint32_t colour) {
        const Imvel::Image image = picture();
        int pixels = 0;
        // The lowest byte is red, and the mask drops the highest one, which is no part of the
        // colour.
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                pixels += (image.row(y)[x] & 0xFFFFFF) == colour;
        return pixels;
    };
    constexpr std::uint32_t red = 0x0000FF, green = 0x00FF00;
    // The new layer becomes the current one and is red, so an outline without traits of its own
    // has to come out red.
    type("-LAYER\nM\nwalls\nC\n1\n\n\n");
    set(L"CURSORTYPE", 1); // no crosshair
    const Imvel::Image empty = picture();
    EXPECT_EQ(currentInputPointManager()->addPointMonitor(&marker), Zorv::eOk);
    move({300, 300});
    const int outline = count(red);
    EXPECT_GT(outline, 0);
    marker.isFilled = true;
    move({301, 300});
    // No red pixel may be left: the outline of the last position is gone, and the new square is
    // green throughout.
    EXPECT_EQ(count(red), 0);
    EXPECT_GT(count(green), 4 * outline);
    marker.draws = false;
    move({302, 300});
    EXPECT_EQ(picture(), empty);
    marker.draws = true;
    move({303, 300});
    // Removal alone must wipe the square, as the pointer doesn't move again before the picture is
    // taken.
    currentInputPointManager()->removePointMonitor(&marker);
    EXPECT_EQ(picture(), empty);
    set(L"CURSORTYPE", 0);
}
