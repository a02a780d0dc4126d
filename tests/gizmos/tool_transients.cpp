#include "gizmos/Transients.h"

#include "database/ZrDbEntity.h"
#include "gizmos/ZrTmTransientJig.h"
#include "transients/ZrTmTransient.h"

namespace
{
struct Mark : ZrTmTransient {
    std::unique_ptr<ZrGiDrawable> shape;
    std::vector<int> viewports;

    void viewportDraw(ZrGiViewportDraw* draw) override { shape->viewportDraw(draw); }
    ZrGiTransientDrawingMode drawingMode() const override { return kTransientTopmost; }
    std::vector<int> viewportNumbers() const override { return viewports; }
};

struct MarkJig : ZrTmTransientJig {
    explicit MarkJig(Mark* mark) : ZrTmTransientJig(mark), mark(mark) {}
    DragStatus sampler() override
    {
        ZrGePoint3d point;
        return acquirePoint(point);
    }
    Mark* mark;
};
} // namespace

TEST_F(Transients, OfToolsKnowWhetherTheyAreShown)
{
    Mark mark;
    mark.shape = square(100, 100, red);
    inApplication([&] {
        EXPECT_FALSE(mark.redraw(false));
        EXPECT_FALSE(mark.hide());
        EXPECT_TRUE(mark.show());
    });
    EXPECT_EQ(colourAt(110, 110), 0xFFu);
    inApplication([&] {
        mark.shape = square(100, 100, green);
        EXPECT_TRUE(mark.redraw(true));
    });
    EXPECT_EQ(colourAt(110, 110), 0x00FF00u);
    inApplication([&] {
        EXPECT_TRUE(mark.hide());
        EXPECT_FALSE(mark.hide());
        mark.viewports = {variable<int>(L"CVPORT")};
        EXPECT_TRUE(mark.show());
        EXPECT_FALSE(redrawTransient(&mark, true, 77));
        ZrTmTransient inSpace; // no flat picture has it
        EXPECT_FALSE(inSpace.show());
    });
}

TEST_F(Transients, OfToolsAreShownWhileTheUserDrags)
{
    Mark mark;
    mark.shape = square(100, 100, red);
    for (const bool cancels : {false, true}) {
        ZrEdJig::DragStatus status = ZrEdJig::OtherInput;
        inCommand([&] {
            MarkJig jig(&mark);
            status = jig.drag();
        });
        move({400, 300});
        EXPECT_EQ(colourAt(110, 110), 0xFFu);
        cancels ? cancel() : click({400, 300});
        EXPECT_EQ(status, cancels ? ZrEdJig::Cancelled : ZrEdJig::Normal);
        EXPECT_NE(colourAt(110, 110), 0xFFu);
    }
}
