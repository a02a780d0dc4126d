/*
 * Checks how elements drawn over a viewport are made, kept, synchronized and removed. A factory
 * registered with the shared manager makes them when viewports are initialized, or a test adds one
 * through a host for the current viewport. A counter of living marks shows when elements are
 * destroyed, and each mark counts how often it was synchronized. Extensions attached to the
 * drawable class write what they hear into one string, which the last test reads and empties step
 * by step.
 */
#include "viewports/ui_elements.h"

#include "application/current_drawing.h"
#include "documents/ZrApDocManager.h"
#include "support/Drafting.h"
#include "viewports/element_extensions.h"
#include "viewports/GsTransient.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"
#include "viewports/ZrViewportUiHost.h"

namespace
{
constexpr int kind = 99;
// Never reset between tests, so a mark left behind by one would spoil the counts of the next.
int alive = 0;

struct Mark : GsTransient {
    Mark() : GsTransient(kind) { ++alive; }
    ~Mark() override { --alive; }
    bool syncToViewport(ZrViewport* viewport) override
    {
        ++synchronized;
        setViewport(viewport);
        return true;
    }
    int synchronized = 0;
};

struct Marks : IZrVpUiElementClassFactory {
    IZrVpUiElement* createElement(const ZrVpUiHostEvent&) override { return new Mark; }
    // Deletes nothing and says so by false. The count still falls to zero in the tests, so the
    // element is then deleted by the side that asked.
    bool destroyElement(IZrVpUiElement*, const ZrVpUiHostEvent&) override { return false; }
};

struct ViewportElements : Drafting {
    void TearDown() override
    {
        // The manager outlives the fixture, but marks does not. The factory is taken out before
        // the base class clears up, so that no later event calls it.
        elements.UnRegisterClassFactory(kind);
        Drafting::TearDown();
    }
    ZrVportUiElementsMgr& elements = ZrVportUiElementsMgr::GetInstance();
    Marks marks;
};
} // namespace

TEST_F(ViewportElements, ComeAndGoWithViewportsAndDocuments)
{
    newDrawing();
    ASSERT_TRUE(elements.RegisterClassFactory(kind, &marks, ZrVpUiHostEvent::ViewInitialized, 0));
    // One factory for each kind: a second one is refused, and so is a null one even for a free
    // kind.
    EXPECT_FALSE(elements.RegisterClassFactory(kind, &marks, 0, 0));
    EXPECT_FALSE(elements.RegisterClassFactory(kind + 1, nullptr, 0, 0));
    type("-VPORTS 4\n");
    // Of four tiles, one existed before the command and was initialized without a mark.
    EXPECT_EQ(alive, 3); // those that are new
    type("-VPORTS SI\n");
    // The tile that stays may be the old one without a mark or a new one with it, so 0 and 1 are
    // both right.
    const int left = alive;
    EXPECT_LE(left, 1);
    type("LAYOUT S Layout1\nMODEL\n");
    EXPECT_LE(alive, 3); // each viewport has one at the most
    close();
    EXPECT_EQ(alive, 0);
}

TEST_F(ViewportElements, AreEachThereOnce)
{
    inApplication([&] {
        // Belongs to the viewport's elements once added. Removing it destroys it, so the test
        // neither deletes it nor reads it after that.
        auto* const mark = new Mark;
        ZrViewportUiHost host(GetCurVP());
        EXPECT_FALSE(host.addElement(nullptr));
        EXPECT_TRUE(host.addElement(mark));
        // Adding the same element again succeeds without synchronizing it a second time.
        EXPECT_TRUE(host.addElement(mark));
        EXPECT_EQ(mark->synchronized, 1);
        EXPECT_EQ(elements.GetElement(kind), mark);
        // Enabling synchronizes once more, from 1 to 2. Repeating it finds the element enabled and
        // leaves the count alone.
        EXPECT_TRUE(host.enableElement(kind, true, false));
        EXPECT_TRUE(host.elementEnabled(kind));
        EXPECT_EQ(mark->synchronized, 2);
        EXPECT_TRUE(host.enableElement(kind, true, false)); // nothing to do
        EXPECT_EQ(mark->synchronized, 2);
        EXPECT_TRUE(host.updateElement(kind));
        EXPECT_TRUE(host.removeElement(kind));
        EXPECT_EQ(alive, 0);
        EXPECT_FALSE(host.removeElement(kind));
        EXPECT_FALSE(host.enableElement(kind, true, true));
    });
}

TEST_F(ViewportElements, FollowTheView)
{
    auto* const mark = new Mark;
    inApplication([&] {
        ZrViewportUiHost host(GetCurVP());
        host.addElement(mark);
        host.enableElement(mark, true, false);
    });
    // Adding and enabling have synchronized the mark already, so only the growth after this counts
    // for the zoom.
    const int before = mark->synchronized;
    type("ZOOM 1,1 2,2\n");
    EXPECT_GT(mark->synchronized, before);
    inApplication([&] { ZrViewportUiHost(GetCurVP()).removeElement(mark); });
    EXPECT_EQ(alive, 0);
}

TEST_F(ViewportElements, TellTheirExtensionWhatHappens)
{
    struct Extension : ZrVportUiStateChangeExtension {
        void onZrViewportSplitted(ZrGiDrawable*, ZrViewport*, ZrViewport*) override { heard += "split "; }
        void onLayoutWillSwitch(ZrGiDrawable*, const wchar_t*, const wchar_t*) override
        {
            heard += "leaves ";
        }
        void onCurrentVPWillChange(ZrGiDrawable*) override { heard += "viewport "; }
        std::string heard;
    } extension;
    struct ViewExtension : ZrVportUiViewChangeExtension {
        // Writes into the string of the other extension, which is declared first and so outlives
        // this one.
        explicit ViewExtension(std::string& heard) : heard(heard) {}
        void onCurrentUcsChanged(ZrGiDrawable*) override { heard += "plane "; }
        std::string& heard;
    } viewExtension(extension.heard);
    // The extensions hang on the class, not on one object, and live on the stack. Each must be
    // removed with delX before the test returns.
    ZrGiDrawable::desc()->addX(ZrVportUiStateChangeExtension::desc(), &extension);
    inApplication([&] { ZrViewportUiHost(GetCurVP()).addElement(new Mark); });
    ZrGiDrawable::desc()->addX(ZrVportUiViewChangeExtension::desc(), &viewExtension);
    type("UCS 1,1 \n");
    // Takes the string and leaves it empty, so that the next check sees only what its own commands
    // caused.
    EXPECT_NE(std::exchange(extension.heard, {}).find("plane"), std::string::npos);
    ZrGiDrawable::desc()->delX(ZrVportUiViewChangeExtension::desc());
    // The extension for planes is gone by now, so UCS W adds nothing and the whole text can be
    // compared.
    type("UCS W\n-VPORTS 2 V\n");
    EXPECT_EQ(std::exchange(extension.heard, {}), "split ");
    type("CVPORT 3\nCVPORT 2\n");
    EXPECT_NE(std::exchange(extension.heard, {}).find("viewport"), std::string::npos);
    type("LAYOUT S Layout1\n");
    EXPECT_NE(extension.heard.find("leaves"), std::string::npos);
    type("MODEL\n-VPORTS SI\n");
    ZrGiDrawable::desc()->delX(ZrVportUiStateChangeExtension::desc());
}
