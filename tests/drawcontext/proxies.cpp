// Modules that change how objects are drawn, and look at what happens.
#include <filesystem>
#include <fstream>
#include <sstream>

#include "drawcontext/ZrGiContextImp.h"
#include "gi/ZrGiDrawable.h"
#include "modules/graphics/draw_proxies.h"
#include "modules/graphics/ZrGiTrace.h"
#include "regeneration/Output.h"
#include "support/seen_colours.h"
#include "support/temporary_folder.h"

namespace
{
class AllRed : public ZrEdSubEntityTraitsProxy
{
public:
    using ZrEdSubEntityTraitsProxy::ZrEdSubEntityTraitsProxy;
    // Whatever colour is asked for, index 1 is what reaches the real traits.
    void setColor(unsigned short) override { m_traits->setColor(1); }
};

class RedDraw : public ZrEdWorldDrawProxy
{
public:
    // The traits of the given draw are wrapped, not replaced, so that draw has to outlive this
    // object.
    explicit RedDraw(ZrGiWorldDraw* draw) : ZrEdWorldDrawProxy(draw), m_red(&draw->subEntityTraits()) {}
    ZrGiSubEntityTraits& subEntityTraits() const override { return m_red; }

private:
    // Mutable because subEntityTraits() is const and yet hands out a reference through which
    // traits are changed.
    mutable AllRed m_red;
};

struct Green : ZrGiDrawable {
    bool subWorldDraw(ZrGiWorldDraw* draw) override
    {
        draw->subEntityTraits().setColor(3);
        const ZrGePoint3d ends[] = {{1, 1, 0}, {5, 1, 0}};
        draw->geometry().polyline(2, ends);
        return true;
    }
};

struct Wrapped : ZrGiDrawable {
    bool subWorldDraw(ZrGiWorldDraw* draw) override
    {
        RedDraw red(draw);
        // Green asks for colour 3, but the traits it gets are those of RedDraw, which turn this
        // into 1. The line from (1, 1) to (5, 1) therefore comes out red.
        return Green().worldDraw(&red);
    }
};
} // namespace

TEST_F(DrawnObjects, GetTheTraitsThatAProxyChanges)
{
    Wrapped wrapped;
    inCommand([&] { ZrGiContextImp({.mode = kPreviewMode}).draw(&wrapped); });
    EXPECT_EQ(colourAt(3, 1), Seen::red);
}

TEST(Trace, IndentsWhatHappensInACall)
{
    const TemporaryFolder folder;
    const std::filesystem::path before = std::filesystem::current_path();
    // The trace file is read back from this folder below, so the folder has to be the current one
    // before anything is traced.
    std::filesystem::current_path(folder.path());
    {
        const ZrGiTrace outer(L"draw", 0, L"circle", 7);
        const ZrGiTrace inner(L"find", 0, L"layer", 1);
        inner.message(L"size", 2.5);
        // The indent follows the number of traces still open, not the one that writes: inner is
        // alive, so this stands four spaces in, like the message before it.
        outer.message(L"count", -3);
    }
    // Both traces have ended, so the indent is back to none, while the numbering goes on with 4.
    ZrGiTrace::log(L"done", 0, L"all", 0);
    std::filesystem::current_path(before);
    std::stringstream text;
    text << std::ifstream(folder / "zrgitraceocttree.txt").rdbuf();
    EXPECT_EQ(text.str(), "#0 draw : circle(7)\n  #1 find : layer(1)\n    #2 size = (2.500000) \n"
                          "    #3 count = (-3) \n#4 done : all(0)\n");
}
