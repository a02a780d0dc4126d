/*
 * Pans with RTPAN by a held button, and checks that the view moves with the pointer until the
 * command is cancelled.
 */
#include "support/Drafting.h"

#include "viewports/ZrViewport.h"

#include "application/current_drawing.h"
#include "view/zoom.h"

TEST_F(Drafting, FollowsThePointerWhileTheButtonIsHeld)
{
    type("ZOOM Window 0,0 8,6\n");
    const ZrGePoint2d before = GetCurVP()->settings().view.centre;
    // Drawing units in one pixel. The picture follows 100 pixels to the right, so the centre goes
    // as far to the left.
    const double unit = variable<double>(L"VIEWSIZE") / GetCurVP()->pixelHeight();
    type("RTPAN\n");
    EXPECT_TRUE(ZoomInProgress());
    drag({600, 400}, {700, 400});
    EXPECT_FALSE(zredMonitorQnlDragging(true));
    cancel();
    EXPECT_FALSE(ZoomInProgress());
    EXPECT_NEAR(GetCurVP()->settings().view.centre.x, before.x - 100 * unit, unit);
    type("ZOOM Previous\n");
    EXPECT_NEAR(GetCurVP()->settings().view.centre.x, before.x, 1e-9);
}
