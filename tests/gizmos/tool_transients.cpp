/*
 * Tests tools: how they are shown, redrawn and hidden, how a drag shows them, and how they are
 * tied to objects. Mark draws whatever shape a test gives it, and EndHandle is a working handle
 * that pulls the end of a line. EndHandle reaches the screen by two paths, from a provider when a
 * line is picked and from a factory of the tool manager. The last tests cover a button that opens
 * a menu under the pointer and crosses that mark a point. Providers and factories are registered
 * for the whole program, so the tests take them out again at their end.
 */
#include "gizmos/Transients.h"
#include "modules/transients/transient_services.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbSpace.h"
#include "display/pixel_conversions.h"
#include "gizmos/ZrDbEntityToolsProviderPE.h"
#include "gizmos/ZrDbEntToolManagerPE.h"
#include "gizmos/ZrTmTransientJig.h"
#include "pal/messages.h"
#include "transients/x_markers.h"
#include "transients/ZrTmTransient.h"
#include "viewports/ZrViewport.h"
#include "window/ZrFloatContextMenuTransient.h"

namespace
{
// The shape has to be set before the tool is shown, because viewportDraw uses it at once.
// Exchanging it changes the screen after a redraw.
struct Mark : ZrTmTransient {
    std::unique_ptr<ZrGiDrawable> shape;
    std::vector<int> viewports;

    void viewportDraw(ZrGiViewportDraw* draw) override { shape->viewportDraw(draw); }
    ZrGiTransientDrawingMode drawingMode() const override { return kTransientTopmost; }
    std::vector<int> viewportNumbers() const override { return viewports; }
};

// The sampled point is dropped; just the status of acquirePoint matters, as it decides how drag
// ends.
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
        // Before the first show there is nothing to redraw or to hide, and both say so by
        // returning false.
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
        // Names the current viewport alone; until here the list was empty and the tool was shown
        // as well.
        mark.viewports = {variable<int>(L"CVPORT")};
        EXPECT_TRUE(mark.show());
        // The tool is shown, but 77 is not where it is shown, so nothing is redrawn.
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
        // Starts with a value that neither round expects, so a drag that never returned would be
        // noticed.
        ZrEdJig::DragStatus status = ZrEdJig::OtherInput;
        // The command waits inside drag while the test goes on to move the pointer. It writes the
        // status when the click or the cancel ends it, so status has to live outside the lambda.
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

namespace
{
// A square beyond the end of a line, by which that is pulled.
class EndHandle : public ZrTmTool
{
public:
    explicit EndHandle(ZrDbObjectId line) : m_line(line) {}
    // Counts over all handles, since providers and managers own them and the tests can't ask each
    // one. It isn't reset between tests, so every show needs its hide.
    static inline int shown = 0;

private:
    void onShow() override { ++shown; }
    void onHide() override { --shown; }
    ZrArray<ZrDbObjectId> entities() const override { return {m_line}; }
    ZrGiTransientDrawingMode drawingMode() const override { return kTransientTopmost; }
    bool worldDraw(ZrGiWorldDraw* draw) override
    {
        // Read from the line at each drawing, so the handle follows its line without a place of
        // its own. For an end at 4,2 the square runs from 5,2 to 5.2,2.2.
        const ZrGePoint3d at = ZrDbObjectPointer<ZrDbLine>(m_line)->endPoint() + ZrGeVector3d(1, 0, 0);
        const ZrGePoint3d corners[] = {at, at + ZrGeVector3d(0.2, 0, 0), at + ZrGeVector3d(0.2, 0.2, 0),
                                       at + ZrGeVector3d(0, 0.2, 0)};
        draw->subEntityTraits().setFillType(kFilled);
        // Has to be set before the polygon it applies to; onDeviceInput compares its part with
        // this 1.
        draw->subEntityTraits().setSelectionMarker(1);
        draw->geometry().polygon(4, corners);
        return true;
    }
    bool onDeviceInput(long long part, unsigned message, unsigned long long, long long) override
    {
        // The drag starts just for a left press on the square; for other input startDrag isn't
        // called and the answer is false.
        return part == 1 && message == zr::WindowMessage::LeftDown && startDrag();
    }
    // Keeps the point in the member instead of the argument, because update and onDragEnd read it
    // from there.
    ZrEdJig::DragStatus sampler(ZrGePoint3d&) override { return acquirePoint(m_end); }
    bool update(ZrDbEntity* copy, const ZrDbObjectId& original) override
    {
        // What is pulled is a copy. The line itself stays as it is until onDragEnd.
        EXPECT_EQ(dragCloneEntity(original), copy);
        return ZrDbLine::cast(copy)->setEndPoint(m_end) == Zorv::eOk;
    }
    void onDragEnd(ZrEdJig::DragStatus status) override
    {
        // A cancelled drag writes nothing, so the line keeps its old end.
        if (status == ZrEdJig::Normal)
            ZrDbObjectPointer<ZrDbLine>(m_line, ZrDb::kForWrite)->setEndPoint(m_end);
    }

    const ZrDbObjectId m_line;
    ZrGePoint3d m_end;
};

struct HandlesOfLines : ZrDbEntityToolsProviderPE {
    Tools tools(const ZrDbEntity& line) override
    {
        Tools made;
        made.push_back(std::make_unique<EndHandle>(line.objectId()));
        return made;
    }
};
} // namespace

TEST_F(Transients, OfPickedObjectsArePulled)
{
    HandlesOfLines handles;
    // Registers the address of a local object, so delX has to run before this test returns.
    ZrDbLine::desc()->addX(ZrDbEntityToolsProviderPE::desc(), &handles);
    type("ZOOM\nWindow\n0,0\n20,10\nLINE\n2,2\n4,2\n\n");
    const auto end = [] {
        return ZrDbObjectPointer<ZrDbLine>(zrdbSpaceOf(curDwg->modelSpaceId())->last())->endPoint();
    };
    const auto pixelOf = [this](double x, double y) {
        const ZrGePoint3d seen = GetCurVP()->cvwtd(ZrGePoint3d(x, y, 0));
        const ZrPoint<int> place = GetCurVP()->displayToPixel({seen.x, seen.y});
        // The conversion counts rows from the bottom, the mouse from the top.
        return Pixel{place.x, pictureHeight() - 1 - place.y};
    };
    const auto pull = [&] {
        // The middle of the square for a line that ends at 4,2.
        press(pixelOf(5.1, 2.1));
        move(pixelOf(8, 6));
        lift(pixelOf(8, 6));
    };
    pull(); // nothing is picked: a window
    cancel();
    EXPECT_EQ(end(), ZrGePoint3d(4, 2, 0));
    click(pixelOf(3, 2));
    EXPECT_EQ(EndHandle::shown, 1);
    pull();
    // The pointer moves in whole pixels, so the end is close to 8,6 but need not be exact.
    EXPECT_LT(end().distanceTo({8, 6, 0}), 0.05);
    // The square has moved along with the end: for 8,6 its middle is 9.1,6.1.
    press(pixelOf(9.1, 6.1));
    lift(pixelOf(9.1, 6.1)); // the next click says where
    move(pixelOf(2, 8));
    cancel();
    EXPECT_LT(end().distanceTo({8, 6, 0}), 0.05);
    type("U\nU\n");
    EXPECT_EQ(EndHandle::shown, 0) << "nothing is picked any more";
    EXPECT_EQ(end(), ZrGePoint3d(4, 2, 0));
    ZrDbLine::desc()->delX(ZrDbEntityToolsProviderPE::desc());
}

TEST_F(Transients, OfToolsThatAreAttachedToObjectsEndWithThem)
{
    type("LINE 2,2 4,2 \nLINE 2,4 4,4 \n");
    ZrDbEntToolManagerPE& tools = ZrDbEntToolManagerPE::instance();
    tools.setFactory(EntManipType::EditBar,
                     [](const ZrDbEntity& entity) { return std::make_unique<EndHandle>(entity.objectId()); });
    const ZrDbObjectId first = zrdbSpaceOf(curDwg->modelSpaceId())->first(),
                       second = zrdbSpaceOf(curDwg->modelSpaceId())->last();
    {
        const ZrDbObjectPointer<ZrDbEntity> a(first), b(second);
        // There is a factory for EditBar alone, so other kinds yield nothing.
        EXPECT_EQ(tools.create(*a, EntManipType::Chamfer), nullptr);
        ZrTmTool* const handle = tools.create(*a, EntManipType::EditBar);
        ZrTmTool* const other = tools.create(*a, EntManipType::EditBar);
        // One tool may serve several objects, and appending it again to the same object does no
        // harm.
        EXPECT_TRUE(tools.append(*a, handle) && tools.append(*a, handle) && tools.append(*b, handle));
        EXPECT_FALSE(tools.append(*a, other)) << "one of a kind";
        EXPECT_EQ(tools.getTool(*b, EntManipType::EditBar), handle);
        EXPECT_EQ(tools.getTool(*b, EntManipType::None), nullptr);
        // Takes the tool off this object but leaves it alive and attached to the first one.
        EXPECT_TRUE(tools.remove(*b, handle));
        EXPECT_FALSE(tools.remove(*b, handle));
        EXPECT_TRUE(tools.append(*b, other));
        // Destroying a tool also detaches it: the second line has none afterwards.
        tools.destroy(other);
        EXPECT_EQ(tools.getTool(*b, EntManipType::EditBar), nullptr);
        inApplication([&] { EXPECT_TRUE(handle->show()); });
    }
    const Imvel::Image shown = picture();
    // The handle stays while its line is among those named and goes when just the other line is.
    // The empty call with true brings it back.
    inApplication([&] { zredDisplaySelectionForChangingView({first}, false); });
    EXPECT_EQ(picture(), shown);
    inApplication([&] { zredDisplaySelectionForChangingView({second}, false); });
    EXPECT_NE(picture(), shown);
    inApplication([&] { zredDisplaySelectionForChangingView({}, true); });
    EXPECT_EQ(picture(), shown);
    type("ERASE 3,2 \n");
    EXPECT_EQ(EndHandle::shown, 0);
    // Draws the same line again, so the one thing that can differ from the earlier picture is the
    // handle.
    type("LINE 2,2 4,2 \n");
    EXPECT_NE(picture(), shown);
    // The erased line returns under its old id, but the tool that was attached to it doesn't.
    type("U\nU\n");
    EXPECT_EQ(tools.getTool(*ZrDbObjectPointer<ZrDbEntity>(first), EntManipType::EditBar), nullptr);
    tools.setFactory(EntManipType::EditBar, {});
}

namespace
{
// Stands in for a menu and just remembers whether it is open. Its image is 16 pixels square.
struct Choices : ZrFloatContextMenu {
    void show(const ZrPoint<int>&) override { isOpen = true; }
    void hide() override { isOpen = false; }
    Imvel::Image createImage() override { return Imvel::Image(16, 16, 0xFF0000FF); }
    bool isOpen = false;
};
} // namespace

TEST_F(Transients, CanOpenAMenuWhereThePointerRests)
{
    type("ZOOM W 0,0 12,8\n");
    Choices menu;
    auto button = std::make_unique<ZrFloatContextMenuTransient>(&menu);
    inApplication([&] {
        button->setWCSPosition({6, 4, 0});
        AddTransient(button.get(), kTransientTopmost);
    });
    ZrPoint<int> corner;
    CCvPixel::worldToPixel(0, {6, 4, 0}, corner);
    move({corner.x - 20, corner.y});
    EXPECT_FALSE(menu.isOpen);
    // The image hangs to the right of the corner and below it, so eight pixels each way is its
    // middle.
    move({corner.x + 8, corner.y + 8});
    EXPECT_TRUE(menu.isOpen);
    move({corner.x + 60, corner.y});
    EXPECT_FALSE(menu.isOpen);
    move({corner.x + 8, corner.y + 8});
    // The pointer rests while the button moves away from under it, which has to close the menu as
    // well.
    inApplication([&] { button->setWCSPosition({2, 2, 0}); });
    EXPECT_FALSE(menu.isOpen) << "it is somewhere else";
    inApplication([&] { button.reset(); });
}

TEST_F(Transients, CrossesMarkAPointInAllTilesOfItsSpace)
{
    type("ZOOM C 5,5 10\n-VPORTS 2 V\n"); // each with 5,5 in its middle
    const Pixel left{299, 400}, right{901, 400};
    // The offset is the same number of pixels right and up, so it fits any zoom for as long as the
    // cross keeps its size.
    const auto isMarked = [&](Pixel at) { return colourAt(at.x + 6, at.y + 6) == 0xFFu; }; // a rising arm
    XmarkId* marker = nullptr;
    constexpr int redIndex = 1;
    inApplication([&] { XmarkWithCircle(5, 5, 0, &marker, redIndex, 0.02, 0); });
    EXPECT_TRUE(isMarked(left));
    EXPECT_TRUE(isMarked(right));
    type("ZOOM 3x\n"); // stays as large
    EXPECT_TRUE(isMarked(right));
    inApplication([&] {
        Xemark(&marker);
        // The first call sets the marker to null, so the second one gets null and has to bear it.
        Xemark(&marker);
    });
    EXPECT_EQ(marker, nullptr);
    EXPECT_FALSE(isMarked(left));
    EXPECT_FALSE(isMarked(right));
}
