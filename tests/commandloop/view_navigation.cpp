// The module that brings cubes, wheels and bars to viewports.
#include "dragging/view_navigation.h"

#include "application/current_drawing.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "support/Drafting.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"
#include "views/zoom.h"

namespace
{
// Keeps what it is told in plain fields, so that the test can read the state of each viewport's
// tools and also set it directly.
struct Tools final : ZrEdViewNavigation {
    bool areNavigationToolsEnabled() const override { return isEnabled; }
    void enableNavigationTools(bool enable, int) override { isEnabled = enable; }
    void setCoordinateSpace(const ZrDbUcsPlane*) override {}
    void update(bool, bool) override {}
    // Writes a trace rather than a flag, as the order and number of switches matter: off and on
    // again reads "-+".
    void enableOrbitron(bool enable) override { cubeSwitches += enable ? "+" : "-"; }
    void showOrbitron(bool show, bool) override { isVisible = show; }
    bool isOrbitronVisible() const override { return isVisible; }
    void setOrbitronOpacity(int percent) override { opacity = percent; }
    CTool* viewTool() const override { return nullptr; }
    int opacity = 0;
    bool isEnabled = true, isVisible = true;
    std::string cubeSwitches;
};

// Goes up in make() and down in end(), so it shows whether tools come and go with their viewports.
int living = 0;

ZrEdViewNavigation* make(ZrGsView*, ZrViewport*)
{
    ++living;
    return new Tools;
}
bool end(ZrEdViewNavigation* tools)
{
    --living;
    // Deleted as the type that make() created, so this doesn't depend on the destructor of the
    // interface.
    delete static_cast<Tools*>(tools);
    return true;
}
int entry(ZrRx::AppMsgCode message, void*)
{
    if (message == ZrRx::kInitAppMsg)
        zrrxRegisterService(L"ZrCoreNavkit");
    return 0;
}

Tools& toolsOf(const ZrViewport* viewport)
{
    // Follows the pointer unchecked: the viewport must have tools, and they must come from make().
    return *static_cast<Tools*>(ZrEdViewNavServices::viewNavigation(viewport));
}
} // namespace

TEST_F(Drafting, ViewportsGetToolsFromTheModuleThatHasThem)
{
    EXPECT_FALSE(zredCreateHelmdial());
    inApplication([] { zredInitNavigationProject(); }); // there is none
    EXPECT_FALSE(ZrEdViewNavServices::viewNavigation(GetCurVP()));
    EXPECT_FALSE(invokeCommandFuncInNavkit(L"3DPANTRANSPARENT"));

    // The functions are found by name and passed as untyped pointers. The compiler can't compare
    // their signatures with what the caller expects, so these must be kept in step by hand.
    zrrxAddBuiltInModule(L"ZrNAVKIT.zcx", entry,
                         {{"CreateViewNavigation", reinterpret_cast<void*>(make)},
                          {"DestroyViewNavigation", reinterpret_cast<void*>(end)}});
    inApplication([] { zredInitNavigationProject(); });
    EXPECT_EQ(living, 1);
    type("-VPORTS\n2\nV\n");
    ASSERT_EQ(zredNumberOfViewports(), 2);
    EXPECT_EQ(living, 2);

    inApplication([] {
        const ZrViewport* const here = GetCurVP();
        const ZrViewport* const there = here->nextVis();
        // Tools start with an opacity of 0, so both values were set from outside: 50 for the
        // current viewport and 8 for the other.
        EXPECT_EQ(toolsOf(here).opacity, 50);
        EXPECT_EQ(toolsOf(there).opacity, 8);
        // Hidden beforehand, to tell putting back the old state from simply showing the cube
        // again.
        toolsOf(there).isVisible = false;
        {
            // Both overrides last until the closing brace, where their destructors restore what
            // they found.
            const OrbitronVisibleOverride cubes(NavigationScope::AllViewports);
            const NavToolENOverride tools(NavigationScope::CurrentViewport);
            EXPECT_FALSE(toolsOf(here).isVisible || toolsOf(here).isEnabled);
            EXPECT_TRUE(toolsOf(there).isEnabled);
        }
        EXPECT_TRUE(toolsOf(here).isVisible && toolsOf(here).isEnabled);
        EXPECT_FALSE(toolsOf(there).isVisible); // as it was
    });
    type("RTPAN\n");
    // The cube is off while the command runs, and cancelling has to bring it back.
    EXPECT_EQ(toolsOf(GetCurVP()).cubeSwitches, "-");
    cancel();
    EXPECT_EQ(toolsOf(GetCurVP()).cubeSwitches, "-+");
    type("-VPORTS\nSI\n");
    EXPECT_EQ(living, 1);
    newDrawing();
    // The new drawing has a viewport of its own beside that of the first, which stays open.
    EXPECT_EQ(living, 2);
    type("CLOSE\n");
    EXPECT_EQ(living, 1);
    // Other tests in this process must start without the module, as this one did.
    zrrxUnloadModule(L"ZrNAVKIT.zcx");
}
