// The strip of buttons that lies over one viewport.
#include "viewports/ZrDocumentControl.h"

#include "application/current_drawing.h"
#include "commands/editor_notices.h"
#include "support/Drafting.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

TEST_F(Drafting, DocumentControlsTakeRoomAtTheTopRight)
{
    type("-VPORTS 4\n");
    GetDocCtrlImage() = {60, 20, {}};
    inApplication([] {
        const auto heights = [] {
            int total = 0, left, bottom, right, top;
            for (ALLVISWNDSIterHelper each; !each.done(); each.next())
                if (const int height = zredGetViewportDocumentControlHeight(GetCurVP())) {
                    total += height;
                    GetCurVP()->windowBounds(left, bottom, right, top);
                    EXPECT_TRUE(left > 0 && bottom > 0);
                }
            return total;
        };
        EXPECT_EQ(heights(), 24);
        zrediEnableDWC(false);
        EXPECT_EQ(heights(), 0);
        EXPECT_EQ(zredGetDocumentControlHeight(GetCurVP()), 24);
        zrediEnableDWC(true);
        EXPECT_EQ(zredGetDocumentControlHeight(nullptr), 0);
    });
    GetDocCtrlImage() = {};
    type("-VPORTS SI\n");
}

TEST_F(Drafting, DocumentControlsShowThePictureOfTheHost)
{
    const ZrGiPixelBGRA32 red{0, 0, 255, 255};
    GetDocCtrlImage() = {60, 20, std::vector(60 * 20, red)};
    const auto isShown = [&] {
        inApplication([] { zredSendViewChanged(); });
        const Imvel::Image seen = picture();
        return seen.row(seen.height() - 10)[seen.width() - 30] == 0xFF0000FF;
    };
    EXPECT_TRUE(isShown());
    type("LAYOUT S Layout1\n");
    EXPECT_TRUE(isShown());
    type("MODEL\n");
    GetDocCtrlImage() = {};
    EXPECT_FALSE(isShown());
}
