/*
 * Checks that highlighting a window lightens what lies outside it, leaves its inside and the line
 * as they were, and can be taken back without a trace.
 */
#include "modules/graphics/display_services.h"
#include "support/Drafting.h"

#include "viewaids/static_window.h"

#include "application/current_drawing.h"
#include "viewports/ZrViewport.h"

class StaticWindow : public Drafting
{
};

// The window is 1200 by 800 pixels.
TEST_F(StaticWindow, StandsOutWhileObjectsAroundItAreStillSeen)
{
    type("ZOOM C 0,0 8\nLINE 3,-3 3,3 \n");
    const Imvel::Image plain = picture();
    inApplication([] { zredHighlightStaticWindow(GetCurVP()->windowNumber(), {1, 1}, {-1, -1}); });
    const Imvel::Image shaded = picture();
    // Each part goes a quarter of its way to 255: 0x30 is 48, and 48 + 207 / 4 gives 99, which is
    // 0x63.
    constexpr Imvel::ImagePixel lighterByAQuarter = 0xFF635D58; // than 0x302821
    EXPECT_EQ(shaded.row(600)[200], lighterByAQuarter);
    // The window covers columns 500 to 700 and rows 300 to 500, so this pixel is inside it.
    EXPECT_EQ(shaded.row(450)[650], plain.row(450)[650]);
    EXPECT_EQ(shaded.row(500)[900], plain.row(500)[900]) << "the line";
    inApplication([] { zredDehighlightStaticWindow(); });
    EXPECT_EQ(picture(), plain);
}
