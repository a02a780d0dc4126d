#include "support/Drafting.h"

#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

#include "application/current_drawing.h"
#include "views/zoom.h"

TEST_F(Drafting, FollowsThePointerWhileTheButtonIsHeld)
{
    type("ZOOM Window 0,0 8,6\n");
    const ZrGePoint2d before = GetCurVP()->settings().view.centre;
    const double unit = variable<double>(L"VIEWSIZE") / GetCurVP()->pixelHeight();
    type("RTPAN\n");
    EXPECT_TRUE(windlocked());
    drag({600, 400}, {700, 400});
    EXPECT_FALSE(zredMonitorQnlDragging(true));
    expect(L"menu", 32794); // exit
    click({600, 400}, MouseButton::Right);
    EXPECT_FALSE(windlocked());
    EXPECT_NEAR(GetCurVP()->settings().view.centre.x, before.x - 100 * unit, unit);
    const Imvel::Image after = picture();
    move({600, 400});
    EXPECT_EQ(picture(), after) << "the cross is where the pointer is";
    type("ZOOM Previous\n");
    EXPECT_NEAR(GetCurVP()->settings().view.centre.x, before.x, 1e-9);
}

TEST_F(Drafting, ShowsAWindowThatIsDrawnMeanwhile)
{
    type("ZOOM Center 0,0 8\nRTPAN\n"); // 100 pixels a unit
    expect(L"menu", 32799);
    click({600, 400}, MouseButton::Right);
    drag({600, 400}, {900, 200});
    EXPECT_NEAR(GetCurVP()->to_pview().height, 2, 0.01);
    EXPECT_NEAR(GetCurVP()->to_pview().centre.x, 1.5, 0.01);
    drag({600, 400}, {700, 400}); // pans again
    EXPECT_NEAR(GetCurVP()->to_pview().height, 2, 0.01);
    expect(L"menu", 32800);
    click({600, 400}, MouseButton::Right);
    EXPECT_NEAR(GetCurVP()->to_pview().height, 8, 0.01);
}
