// Toolbars over the drawing, as modules make them and users click them.
#include "canvascontrols/CZrUiControlContainer.h"
#include "canvascontrols/CZrUiControlFiler.h"

#include "support/Drafting.h"
#include "ui/QnHostMenu.h"

#include <sstream>

namespace
{
// Writes each event as a short word into one stream, so that a test compares what happened and in
// which order with a single string.
struct Listener : CZrUiControlReactor {
    void onControlHidden(CZrUiCtrlBase&) override { told << "hidden "; }
    void onControlRepositioned(CZrUiCtrlBase&) override { told << "moved "; }
    void onToolbarButtonChecked(CZrUiCtrlToolbar&, Button id, bool isOn) override
    {
        told << id << (isOn ? "on " : "off ");
    }
    void onToolbarButtonClicked(CZrUiCtrlToolbar&, Button id) override { told << id << " "; }
    void onToolbarRightClicked(CZrUiCtrlToolbar&, Button, QnHostMenu& menu) override
    {
        // The 7 comes back as the item in onToolbarMenuCommand, which makes "2m7" of it for button
        // 2.
        menu.appendItem(QnHostMenuItem(7, L"Seven", false, true));
    }
    void onToolbarMenuCommand(CZrUiCtrlToolbar&, Button id, unsigned item) override
    {
        told << id << "m" << item << " ";
    }
    // Button 1 refuses to go and the others may. A refusal is told by
    // onToolbarButtonDeletionVetoed, a permitted deletion by onToolbarButtonDeleted, where the
    // listener takes the button out.
    void onToolbarButtonToBeDeleted(CZrUiCtrlToolbar&, Button id, bool& mayGo) override { mayGo = id != 1; }
    void onToolbarButtonDeletionVetoed(CZrUiCtrlToolbar&, Button id) override { told << id << "stays "; }
    void onToolbarButtonDeleted(CZrUiCtrlToolbar& toolbar, Button id) override { toolbar.removeButton(id); }

    // Empties the stream as well, so each check sees only what came since the one before.
    std::string take()
    {
        const std::string all = told.str();
        told.str({});
        return all;
    }
    std::ostringstream told;
};

class CanvasControls : public Drafting
{
protected:
    static constexpr int cell = 24;

    void SetUp() override
    {
        Drafting::SetUp();
        inCommand([this] {
            container = CZrUiControlContainer::CreateControlContainer(document());
            container->addReactor(&listener);
            toolbar = &container->createToolbar();
            toolbar->setPosition({100, 200, 0}, CZrUiCtrlBase::PositionedBy::WindowPixel);
            // Inserted as 3, 1, 2 but shown by number: the first cell is button 1, the last one
            // button 3.
            toolbar->insertButtons(
                {{.id = 3}, {.id = 1, .flags = ZrUiCtrlToolbarButton::IsCheckButton}, {.id = 2}});
        });
        // A pixel near the lower left corner, away from the toolbar, gives the background that
        // isSeenAt compares with.
        bare = painted().row(5)[5];
    }
    void TearDown() override
    {
        // The container goes inside a command and before the base class takes down the drawing it
        // was made for.
        inCommand([this] { container.reset(); });
        Drafting::TearDown();
    }
    // Aims at the middle of a cell: clickCell(1) goes to 136,212. The pointer moves there first
    // and stays, which matters to the Delete key, as that takes the button under it.
    void clickCell(int along, int across = 0, MouseButton button = MouseButton::Left)
    {
        const Pixel p{100 + along * cell + cell / 2, 200 + across * cell + cell / 2};
        move(p);
        click(p, button);
    }
    bool isSeenAt(int x, int y)
    {
        const Imvel::Image seen = painted();
        // Rows of the picture count from below and window pixels from above, hence the turned y.
        return seen.row(seen.height() - 1 - y)[x] != bare;
    }

    Listener listener;
    std::unique_ptr<CZrUiControlContainer> container;
    CZrUiCtrlToolbar* toolbar = nullptr;
    Imvel::ImagePixel bare = 0;
};
} // namespace

TEST_F(CanvasControls, TellWhatIsClicked)
{
    EXPECT_TRUE(isSeenAt(105, 210));
    // Three cells of 24 end at 172, so 177 lies just beside them. Nothing is there as long as the
    // pointer is elsewhere.
    EXPECT_FALSE(isSeenAt(100 + 3 * cell + 5, 210));
    clickCell(0);
    clickCell(0);
    clickCell(1);
    clickCell(2);
    EXPECT_EQ(listener.take(), "1on 1off 2 3 ");
    // Chosen beforehand, since the right click opens the menu and wants its answer at once.
    expect(L"menu", 7);
    clickCell(1, 0, MouseButton::Right);
    EXPECT_EQ(listener.take(), "2m7 ");
    key(46);
    EXPECT_EQ(toolbar->getButtonCount(), 2) << "Delete takes the button under the pointer";
    clickCell(0);
    key(46);
    EXPECT_EQ(listener.take(), "1on 1stays ");
    type("LINE\n");
    clickCell(0);
    EXPECT_EQ(listener.take(), "") << "the click was a point";
    cancel();
}

TEST_F(CanvasControls, ShowTheFirstOfAGroup)
{
    toolbar->insertButtons(
        {{.id = 10, .categoryMask = 4}, {.id = 11, .categoryMask = 4}, {.id = 12, .categoryMask = 4}});
    toolbar->setGroupingValue(4);
    // Six buttons in all, of which the three with mask 4 share one cell.
    EXPECT_EQ(toolbar->getVisibleButtonCount(), 4);
    EXPECT_FALSE(isSeenAt(100 + 3 * cell + 5, 200 + cell + 5));
    clickCell(3);
    EXPECT_TRUE(isSeenAt(100 + 3 * cell + 5, 200 + cell + 5)) << "the others come out below it";
    clickCell(3, 2);
    // The opened group runs downwards from its first button: 10 in the row of the toolbar, then
    // 11, then 12 in row two.
    EXPECT_EQ(listener.take(), "10 12 ");
    toolbar->setFilterValue(0);
    EXPECT_EQ(toolbar->getVisibleButtonCount(), 3);
}

TEST_F(CanvasControls, MakeWayWhereTheyWouldDisturb)
{
    type("VPORTS\n");
    EXPECT_FALSE(isSeenAt(105, 210)) << "while it asks";
    cancel();
    EXPECT_TRUE(isSeenAt(105, 210));
    // It lives only in this test, so it is removed from the container below before it goes away.
    // Both times commitControlChanges makes the container apply the change.
    struct : CZrUiControlReactor {
        void suppressControlDisplay(bool& isHidden) override { isHidden = true; }
    } shy;
    inCommand([&] {
        container->addReactor(&shy);
        container->commitControlChanges();
    });
    EXPECT_FALSE(isSeenAt(105, 210));
    inCommand([&] {
        container->removeReactor(&shy);
        container->commitControlChanges();
    });
    // Away from the toolbar, so that the two colors compared differ by the transparency and not by
    // the pointer.
    move({400, 400});
    const Imvel::ImagePixel idle = painted().row(painted().height() - 1 - 202)[102];
    type("CBARTRANSPARENCY 10\n");
    EXPECT_NE(painted().row(painted().height() - 1 - 202)[102], idle);
    type("CBARTRANSPARENCY 50\n");
}

TEST_F(CanvasControls, AreMovedAndClosedByTheirFrame)
{
    // Going over the buttons brings out the frame, which begins to the right of the third cell.
    move({110, 210});
    const int frame = 100 + 3 * cell + 4;
    move({frame, 218});
    // The drag goes by 50,100, which takes the corner from 100,200 to 150,300. So 155,310 is now
    // inside, and 105,210 is bare again.
    drag({frame, 218}, {frame + 50, 318});
    EXPECT_EQ(listener.take(), "moved ");
    EXPECT_TRUE(isSeenAt(155, 310));
    EXPECT_FALSE(isSeenAt(105, 210));
    // Four pixels below the upper edge the frame closes the toolbar; 18 pixels below, where the
    // drag began, it moves it.
    move({frame + 50, 304});
    click({frame + 50, 304});
    EXPECT_EQ(listener.take(), "hidden ");
    move({400, 400});
    EXPECT_FALSE(isSeenAt(155, 310));
    inCommand([this] { toolbar->showControl(true); });
    EXPECT_TRUE(isSeenAt(155, 310));
    type("-LAYOUT S Layout1\n-LAYOUT S Model\n");
    EXPECT_TRUE(isSeenAt(155, 310));
}

TEST_F(CanvasControls, AreKeptAsBytes)
{
    inCommand([this] {
        toolbar->insertButtons({{.id = 5, .imageIndex = 2, .text = L"W\u00E4nde", .state = 1}});
        toolbar->setControlStyle(CZrUiCtrlBase::IsVertical);
        toolbar->setControlData(77);
        CZrUiControlFiler written;
        toolbar->streamOut(written);
        CZrUiCtrlToolbar& other = container->createToolbar(false);
        CZrUiControlFiler kept(written.bytes());
        ASSERT_TRUE(other.streamIn(kept));
        EXPECT_EQ(other.getControlData(), 77u);
        EXPECT_EQ(other.getControlStyle(), toolbar->getControlStyle());
        ASSERT_EQ(other.getButtonCount(), 4);
        EXPECT_EQ(other.button(5)->text, L"W\u00E4nde");
        EXPECT_EQ(other.button(5)->imageIndex, 2);

        // With button 5 gone, this toolbar differs from the bytes. Any torn reading that took
        // effect halfway would show in the count.
        other.removeButton(5);
        // Tries every length short of the whole, from no bytes at all to all but the last one.
        for (std::size_t size = 0; size < written.bytes().size(); ++size) {
            CZrUiControlFiler torn(written.bytes().substr(0, size));
            EXPECT_FALSE(other.streamIn(torn));
        }
        EXPECT_EQ(other.getButtonCount(), 3) << "as it was";
    });
}
