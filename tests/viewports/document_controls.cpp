// The strip of buttons that lies over one viewport.
#include "modules/views/viewport_services.h"
#include "window/ZrDocumentControl.h"

#include "application/current_drawing.h"
#include "notices/editor_notices.h"
#include "support/Drafting.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

TEST_F(Drafting, DocumentControlsTakeRoomAtTheTopRight)
{
    type("-VPORTS 4\n");
    // A size without pixels is enough to take room. The height asked for is 24, four more than
    // that of the picture.
    GetDocCtrlImage() = {60, 20, {}};
    const auto heights = [] {
        int total = 0, left, bottom, right, top;
        for (ALLVISWNDSIterHelper each; !each.done(); each.next())
            if (const int height = zredGetViewportDocumentControlHeight(GetCurVP())) {
                total += height;
                GetCurVP()->windowBounds(left, bottom, right, top);
                // The sum over four tiles is 24, so one of them bears the whole strip. Being off
                // the left and the lower edge, it has to be the upper right one.
                EXPECT_TRUE(left > 0 && bottom > 0);
            }
        return total;
    };
    inApplication([&] {
        EXPECT_EQ(heights(), 24);
        zrediEnableDWC(false);
        EXPECT_EQ(heights(), 0);
        // Disabling takes the strip from the viewports, while the control still tells the height
        // that it would have.
        EXPECT_EQ(zredGetDocumentControlHeight(GetCurVP()), 24);
        zrediEnableDWC(true);
        EXPECT_EQ(zredGetDocumentControlHeight(nullptr), 0);
    });
    type("LAYOUT S Layout1\nMODEL\n");
    inApplication([&] { EXPECT_EQ(heights(), 24); });
    GetDocCtrlImage() = {};
    type("-VPORTS SI\n");
}

TEST_F(Drafting, DocumentControlsShowThePictureOfTheHost)
{
    // The host puts blue first. In the picture red is the lowest byte, so the same opaque red is
    // 0xFF0000FF there.
    const ZrGiPixelBGRA32 red{0, 0, 255, 255};
    GetDocCtrlImage() = {60, 20, std::vector(60 * 20, red)};
    const auto shown = [&] { // pixels, none but at the top right
        const Imvel::Image seen = picture();
        int count = 0;
        for (int y = 0; y < seen.height(); ++y)
            for (int x = 0; x < seen.width(); ++x)
                if (seen.row(y)[x] == 0xFF0000FF) {
                    // The picture of 60 by 20 may keep up to ten pixels from either edge; rows
                    // count from below.
                    EXPECT_TRUE(x > seen.width() - 70 && y > seen.height() - 30);
                    ++count;
                }
        return count;
    };
    inApplication([] { zredSendViewChanged(); });
    // 60 * 20 pixels: no part of it is covered or cut off.
    EXPECT_EQ(shown(), 1200);
    for (const char* const typed :
         {"-VPORTS 4\n", "LAYOUT S Layout1\n", "MODEL\n", "-VPORTS SI\n", "ZOOM 1,1 2,2\n"}) {
        type(typed);
        EXPECT_EQ(shown(), 1200) << typed;
    }
    // The image belongs to the host and not to the fixture, so the test takes it back itself.
    GetDocCtrlImage() = {};
    inApplication([] { zredSendViewChanged(); });
    EXPECT_EQ(shown(), 0);
}
