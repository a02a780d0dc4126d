#include "support/Drafting.h"

#include "gi/ZrGiWorldDraw.h"
#include "input/CZrGetUserInput.h"
#include "input/ZrEdImpInputPointManager.h"

#include <algorithm>
#include <cmath>
#include <memory>

namespace
{

// Takes whole numbers only, and refuses what is typed left of the origin.
struct Rounding : ZrEdInputPointFilter {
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
    EXPECT_NE(manager.registerPointFilter(&second), Zorv::eOk);
    EXPECT_EQ(read("-3,1 2.2,3.9 "), ZrGePoint3d(2, 4, 0));
    filter.reset(); // without a word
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
    EXPECT_EQ(std::ranges::count(follower.seen, ZrGePoint3d(7, 8, 0)), 1);
    manager.removePointMonitor(&follower);
    follower.seen.clear();
    move({200, 100});
    EXPECT_TRUE(follower.seen.empty());
}

TEST_F(Watchers, DrawAtThePointerUntilItMovesOn)
{
    struct Marker : ZrEdInputPointMonitor {
        bool draws = true;
        Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint& input,
                                            ZrEdInputPointMonitorResult&) override
        {
            if (draws)
                input.drawContext()->geometry().circle(input.computedPoint(), 1, ZrGeVector3d::kZAxis);
            return Zorv::eOk;
        }
    } marker;
    set(L"CURSORTYPE", 1); // no crosshair
    const Imvel::Image empty = picture();
    currentInputPointManager()->addPointMonitor(&marker);
    move({300, 300});
    EXPECT_NE(picture(), empty);
    marker.draws = false;
    move({301, 300});
    EXPECT_EQ(picture(), empty);
    set(L"CURSORTYPE", 0);
}
