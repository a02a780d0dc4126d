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
#include "regeneration/regenerate.h"
#include "support/Drafting.h"
#include "viewports/generation_list.h"
#include "viewports/graphics_view.h"
#include "viewports/view_parameters.h"
#include "viewports/viewport_info.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/ZrViewport.h"

namespace
{
struct View : ZrGsView {
    void setCamera(const ZrViewParameters& given) override { seen = given; }
    ZrViewParameters camera() const override { return seen; }
    void setViewport(const PixelRect&) override {}
    void setVisualStyle(ZrDbObjectId) override {}
    int visualStyleType() const override { return 7; }
    void setBackground(ZrDbObjectId) override {}
    ZrDbObjectId background() const override { return {}; }
    void setBorder(unsigned, bool isVisible) override { hasBorder = isVisible; }
    void freezeLayer(ZrDbObjectId) override {}
    void clearFrozenLayers() override {}
    void invalidate() override {}
    bool getSnapShot(ZrGiImageBGRA32&) const override { return false; }
    ZrViewParameters seen;
    bool hasBorder = true;
};

struct Kernel : ZrGsGraphicsKernel {
    explicit Kernel(ZrDbObjectId style) : shown(style) { ZrGsManager::registerKernel(this); }
    ~Kernel() override { ZrGsManager::unregisterKernel(this); }
    bool shows(ZrDbObjectId style) const override { return style == shown; }
    std::unique_ptr<ZrGsView> createView(ZrViewport&) override { return std::make_unique<View>(); }
    ZrDbObjectId shown;
};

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

class VisualStyles : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        inCommand([&] {
            flat = add(flatVisualStyle);
            shaded = add(L"Shaded");
            hidden = add(L"Hidden");
        });
    }
    ZrDbObjectId add(const wchar_t* name)
    {
        const ZrDbObjectPointer<ZrDbDictionary> styles(database()->visualStyleDictionaryId(),
                                                       ZrDb::kForWrite);
        ZrDbObjectId id;
        auto* const made = new ZrDbXrecord;
        EXPECT_EQ(styles->setAt(name, made, id), Zorv::eOk);
        made->close();
        return id;
    }
    Zorv::ErrorStatus show(ZrDbObjectId style)
    {
        Zorv::ErrorStatus status = Zorv::eOk;
        inCommand([&] { status = GetCurVP()->setVisualStyleId(style); });
        return status;
    }
    ZrDbObjectId flat, shaded, hidden;
};

TEST_F(VisualStyles, NeedSomebodyWhoShowsThem)
{
    Listener listener;
    const ZrViewport& viewport = *GetCurVP();
    EXPECT_EQ(viewport.visualStyleId(), flat);
    EXPECT_EQ(show(shaded), Zorv::eNullObject);
    EXPECT_EQ(viewport.visualStyleId(), flat);
    EXPECT_FALSE(VsUtil::is3DViewport(&viewport));
    EXPECT_EQ(listener.heard, "");

    const Kernel kernel(shaded);
    EXPECT_EQ(show(shaded), Zorv::eOk);
    EXPECT_EQ(show(shaded), Zorv::eOk);
    EXPECT_EQ(listener.heard, "begin made style ");
    EXPECT_TRUE(VsUtil::is3DViewport(&viewport, true));
    EXPECT_EQ(viewport.context(), ZrViewport::Parallel3d);
    EXPECT_EQ(viewport.getVisualStyleType(), 7);
    EXPECT_EQ(ZrDbObjectPointer<ZrDbViewportTableRecord>(viewport.vpRecId())->visualStyle(), shaded);

    EXPECT_EQ(show(hidden), Zorv::eNullObject); // the view stays
    EXPECT_EQ(viewport.visualStyleId(), shaded);
    EXPECT_TRUE(viewport.is3dZrGsView());

    type("ZOOM C 3,4 5\n");
    const ZrViewParameters camera = viewport.gsView()->camera();
    EXPECT_NEAR(camera.target.x, 3, 1e-9);
    EXPECT_NEAR(camera.fieldHeight, 5, 1e-9);

    EXPECT_EQ(show(flat), Zorv::eOk);
    EXPECT_EQ(listener.heard, "begin made style gone style ");
    EXPECT_FALSE(viewport.is3dZrGsView());
}

TEST_F(VisualStyles, SayHowViewportsPlot)
{
    ZrViewport& viewport = *GetCurVP();
    EXPECT_TRUE(viewport.plotWireframe());
    EXPECT_FALSE(viewport.setShadePlot(ZrDbViewport::kVisualStyle));
    EXPECT_TRUE(viewport.setShadePlot(ZrDbViewport::kVisualStyle, hidden));
    EXPECT_TRUE(viewport.plotHidden());
    EXPECT_TRUE(viewport.setShadePlot(ZrDbViewport::kVisualStyle, shaded));
    EXPECT_TRUE(viewport.plotAsRaster());
    EXPECT_TRUE(viewport.setShadePlot(ZrDbViewport::kHidden));
    EXPECT_TRUE(viewport.plotHidden());
    EXPECT_TRUE(viewport.shadePlotId().isNull());
}

TEST_F(VisualStyles, AreNotNeededForPicturesThatNobodySees)
{
    type("LINE 0,0 8,8 \n");
    const Imvel::Image before = picture();
    inCommand([&] {
        const OverrideCurrentVp current;
        ZrViewport unseen(*GetCurVP());
        unseen.InitInvisibleViewport();
        unseen.ReshapeInvisibleViewport(1);
        EXPECT_EQ(unseen.pixelWidth(), unseen.pixelHeight());
        {
            const GenerationListScope drawn({&unseen});
            regen(false);
        }
        ZrDisplay& display = *ZrDisplay::curDisplay();
        EXPECT_FALSE(display.IsViewportVisible(unseen.windowNumber()));
        unseen.FreeInvisibleViewport();
    });
    EXPECT_EQ(zredNumberOfViewports(), 1);
    const Imvel::Image after = picture();
    EXPECT_TRUE(std::equal(before.row(0), before.row(0) + before.width(), after.row(0)));
}
