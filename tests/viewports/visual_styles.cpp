// Views in space: who makes them, and which styles they show.
#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "database/ZrDbXrecord.h"
#include "display/ZrDisplay.h"
#include "graphics/window.h"
#include "imaging/ZrGiImageBGRA32.h"
#include "modules/views/viewport_info.h"
#include "regeneration/regenerate.h"
#include "support/VisualStyles.h"
#include "viewports/generation_list.h"
#include "viewports/graphics_view.h"
#include "viewports/suns.h"
#include "viewports/view_parameters.h"
#include "viewports/view_thumbnails.h"
#include "viewports/viewport_info.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/ZrViewport.h"

namespace
{
// Writes down the order of the calls as words. It is registered for just as long as it lives, so a
// test hears nothing from before its listener was made.
struct Listener : ZrViewportReactor {
    Listener() { zredZrViewportAddReactor(this); }
    ~Listener() override { zredZrViewportRemoveReactor(this); }
    void zrZrViewportViewBeginCreate(ZrViewport*) override { heard += "begin "; }
    void zrZrViewportViewCreated(ZrViewport*, ZrGsView*) override { heard += "made "; }
    void zrZrViewportViewBeginDestroy(ZrViewport*, ZrGsView*) override { heard += "gone "; }
    void zrZrViewportVisualStyleChanged(ZrViewport*, ZrDbObjectId, ZrDbObjectId) override
    {
        heard += "style ";
    }
    std::string heard;
};
} // namespace

TEST_F(VisualStyles, NeedSomebodyWhoShowsThem)
{
    Listener listener;
    const ZrViewport& viewport = *GetCurVP();
    EXPECT_EQ(viewport.visualStyleId(), flat);
    // Without a kernel nobody can make the view. The change is refused as a whole: the style stays
    // and no reactor is called, not even for the beginning.
    EXPECT_EQ(show(shaded), Zorv::eNullObject);
    EXPECT_EQ(viewport.visualStyleId(), flat);
    EXPECT_FALSE(VsUtil::is3DViewport(&viewport));
    EXPECT_EQ(listener.heard, "");

    const SpaceKernel kernel(shaded);
    EXPECT_EQ(show(shaded), Zorv::eOk);
    // Setting the style that is already shown succeeds without any call, so the words below appear
    // once.
    EXPECT_EQ(show(shaded), Zorv::eOk);
    EXPECT_EQ(listener.heard, "begin made style ");
    EXPECT_TRUE(VsUtil::is3DViewport(&viewport, true));
    EXPECT_EQ(viewport.context(), ZrViewport::Parallel3d);
    EXPECT_EQ(viewport.getVisualStyleType(), 7);
    // The style is also written to the viewport's record in the drawing, not only kept in the
    // viewport.
    EXPECT_EQ(ZrDbObjectPointer<ZrDbViewportTableRecord>(viewport.vpRecId())->visualStyle(), shaded);

    // This kernel was made for the shaded style alone. A style it can't show is refused, and the
    // old style and its view go on.
    EXPECT_EQ(show(hidden), Zorv::eNullObject); // the view stays
    EXPECT_EQ(viewport.visualStyleId(), shaded);
    EXPECT_TRUE(viewport.is3dZrGsView());

    type("ZOOM C 3,4 5\n");
    // The view's camera follows a zoom of the viewport: target 3,4 and a field 5 high.
    const ZrViewParameters camera = viewport.gsView()->camera();
    EXPECT_NEAR(camera.target.x, 3, 1e-9);
    EXPECT_NEAR(camera.fieldHeight, 5, 1e-9);

    EXPECT_EQ(show(flat), Zorv::eOk);
    // The view is made before the style is reported, and it is gone before the change back is
    // reported.
    EXPECT_EQ(listener.heard, "begin made style gone style ");
    EXPECT_FALSE(viewport.is3dZrGsView());
}

TEST_F(VisualStyles, ShowTheLinesOfWhatIsDraggedAway)
{
    const SpaceKernel kernel(shaded);
    EXPECT_EQ(show(shaded), Zorv::eOk);
    // The cast holds because the kernel above made this view. The reference is good until the flat
    // style takes the view away.
    const auto& view = static_cast<const SpaceView&>(*GetCurVP()->gsView());
    type("LINE 0,0 1,1 \nMOVE\nALL\n\n0,0\n");
    move({300, 300});
    move({400, 300});
    // Two moves of the pointer still leave one set of lines, so the second replaces the first
    // instead of adding to it.
    EXPECT_EQ(view.wireframes, 1);
    cancel();
    EXPECT_EQ(view.wireframes, 0);
    // Going back to the flat style ends the view while its kernel still lives.
    EXPECT_EQ(show(flat), Zorv::eOk);
}

TEST_F(VisualStyles, SayHowViewportsPlot)
{
    ZrViewport& viewport = *GetCurVP();
    EXPECT_TRUE(viewport.plotWireframe());
    // This way of plotting needs a style, and without one the call is refused.
    EXPECT_FALSE(viewport.setShadePlot(ZrDbViewport::kVisualStyle));
    EXPECT_TRUE(viewport.setShadePlot(ZrDbViewport::kVisualStyle, hidden));
    // The style decides how it is plotted: the hidden one as hidden lines, the shaded one as a
    // raster.
    EXPECT_TRUE(viewport.plotHidden());
    EXPECT_TRUE(viewport.setShadePlot(ZrDbViewport::kVisualStyle, shaded));
    EXPECT_TRUE(viewport.plotAsRaster());
    EXPECT_TRUE(viewport.setShadePlot(ZrDbViewport::kHidden));
    EXPECT_TRUE(viewport.plotHidden());
    // Hidden plotting needs no style, so the one set before is forgotten.
    EXPECT_TRUE(viewport.shadePlotId().isNull());
}

// No kernel is set up here. The test also shows that a picture made aside leaves the window and
// the list of viewports as they were.
TEST_F(VisualStyles, AreNotNeededForPicturesThatNobodySees)
{
    type("LINE 0,0 8,8 \n");
    const Imvel::Image before = picture();
    inCommand([&] {
        const OverrideCurrentVp current;
        ZrViewport unseen(*GetCurVP());
        unseen.InitInvisibleViewport();
        // A shape of 1 means as wide as high, whatever the shape of the viewport it was copied
        // from.
        unseen.ReshapeInvisibleViewport(1);
        EXPECT_EQ(unseen.pixelWidth(), unseen.pixelHeight());
        {
            // While this scope lasts, regenerating concerns the unseen viewport alone; the block
            // ends it before anything else is asked.
            const GenerationListScope drawn({&unseen});
            regenerate(What::View);
        }
        ZrDisplay& display = *ZrDisplay::curDisplay();
        // It has a window number like other viewports, but that window isn't shown.
        EXPECT_FALSE(display.IsViewportVisible(unseen.windowNumber()));
        // What was set up for it is released here, while the viewport still exists.
        unseen.FreeInvisibleViewport();
    });
    EXPECT_EQ(zredNumberOfViewports(), 1);
    const Imvel::Image after = picture();
    for (int y = 0; y < before.height(); ++y)
        ASSERT_TRUE(std::equal(before.row(y), before.row(y) + before.width(), after.row(y))) << y;
}

TEST_F(Drafting, ShowsViewsOfTheHistoryInSmall)
{
    type("LINE 2,2 8,6 \nZOOM C 5,4 8\nZOOM C 100,100 8\nZOOM C 50,50 1\nVPOINT 1,-1,1\nZOOM .5x\n");
    ZrViewport& viewport = *GetCurVP();
    // Makes the small picture, fetches it and compares its pixels with the first one. A picture of
    // a single colour counts as empty.
    const auto isDrawn = [&](int place) {
        bool isGood = false;
        const ZrGiImageBGRA32* image = nullptr;
        inCommand([&] { EXPECT_TRUE(zrediGenerateThumbnailForViewport(&viewport, place)); });
        EXPECT_TRUE(zrediGetThumbnail(&viewport, place, isGood, image));
        EXPECT_TRUE(isGood);
        const auto word = [&](std::size_t i) {
            const ZrGiPixelBGRA32& p = image->image()[i];
            // The fourth byte is left out, so a difference in it alone doesn't count as something
            // drawn.
            return p.red << 16 | p.green << 8 | p.blue;
        };
        for (std::size_t i = 0; i < std::size_t{image->width()} * image->height(); ++i)
            if (word(i) != word(0))
                return true;
        return false;
    };
    EXPECT_TRUE(isDrawn(1));  // the line from above
    EXPECT_FALSE(isDrawn(2)); // nothing is there
    // The history is a ring of 20 places, and this is the one before next. Adding 19 avoids a
    // negative number: if next is 0, the place is 19.
    EXPECT_TRUE(isDrawn((viewport.settings().history.next + 19) % 20));
    // It starts as true, so the check below proves that the call resets it for a place outside the
    // ring.
    bool isGood = true;
    const ZrGiImageBGRA32* image = nullptr;
    EXPECT_FALSE(zrediGetThumbnail(&viewport, 25, isGood, image));
    EXPECT_FALSE(isGood || image);
}

TEST_F(Drafting, KeepsLightAndSunWithEachViewport)
{
    ZrViewport& first = *GetCurVP();
    type("DEFAULTLIGHTING 0\nSUNSTATUS 0\n");
    // Switching off a sun that was never there makes none.
    EXPECT_TRUE(first.sunId().isNull());
    type("SUNSTATUS 1\n");
    EXPECT_TRUE(first.isSunOn());
    inCommand([&] {
        SunProperties noon;
        EXPECT_TRUE(CurSunKeeper::getCurSun(first, noon));
        noon.intensity = 3;
        EXPECT_TRUE(CurSunKeeper::restoreCurSun(first, noon));
        // The sun is read again, so the 3 is what the viewport kept.
        EXPECT_TRUE(CurSunKeeper::getCurSun(first, noon));
        EXPECT_EQ(noon.intensity, 3);
    });
    type("-VPORTS 2 V\nSUNSTATUS 0\n");
    // The second viewport got a sun of its own when the window was divided. Switching off the
    // first one's doesn't reach it.
    EXPECT_FALSE(first.isSunOn());
    EXPECT_TRUE(first.next()->isSunOn()); // a copy
    inCommand([&] {
        // The change goes through the record, and the viewport must show it once the pointer has
        // closed the record at the end of this statement.
        ZrDbObjectPointer<ZrDbViewportTableRecord>(first.vpRecId(), ZrDb::kForWrite)->setBrightness(7);
        first.setAmbientLightColor(ZrCmEntityColor(1, 2, 3));
        first.settings().view.background = {};
    });
    EXPECT_EQ(first.brightness(), 7);
    EXPECT_EQ(variable<int>(L"DEFAULTLIGHTING"), 0);
    // 30 is refused and the question comes again, so the 5 after it is the answer. CVPORT may then
    // make the other viewport current, which has kept its own value.
    type("EXPVALUE 5\nEXPVALUE 30\n5\nCVPORT 2\n");
    EXPECT_EQ(variable<double>(L"EXPVALUE"), GetCurVP() == &first ? 5 : 8.8);
    addSheetViewport();
    type("TILEMODE 0\nMSPACE\nEXPWHITEBALANCE 3000\n");
    EXPECT_EQ(variable<double>(L"EXPWHITEBALANCE"), 3000);
    type("TILEMODE 1\n");
    // The window goes back to one viewport in between, so the colour has to come from the saved
    // arrangement.
    type("-VPORTS S LIT\n-VPORTS SI\n-VPORTS R LIT\n");
    // The parts are packed as red, green and blue from the high byte down: 1, 2, 3 give 0x010203.
    EXPECT_EQ(GetCurVP()->ambientLightColor().getRGB(), 0x010203u);
}
