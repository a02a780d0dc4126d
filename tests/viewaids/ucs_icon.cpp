/*
 * Checks where the icon of the coordinate system is drawn and how it reacts to the pointer, by
 * comparing pictures and by reading the current plane after simulated clicks. SetUp takes a
 * picture without the icon, and the differences from it give the icon's bounds. Tests that measure
 * these bounds after changing the view or the viewports turn the icon off and take that picture
 * anew. Clicks count y from above, rows of pictures count from below: at 100 pixels a unit, the
 * point x,y is clicked at 600 + 100x, 400 - 100y.
 */
#include "support/Drafting.h"

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "base/ZrScopeGuard.h"
#include "database/coordinates.h"
#include "database/ZrDbUcsPlane.h"
#include "hostui/picker_dialogs.h"
#include "modules/views/ZrRgTransients.h"
#include "pal/messages.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "settings/preference_block.h"
#include "variables/system_variables.h"
#include "window/ZrApViewImp.h"

// The window is 1200 by 800 pixels; other tests have no icons in their pictures.
class UcsIcon : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        type("UCSICON\nOFF\nZOOM\nC\n0,0\n8\n"); // 100 pixels a unit, the origin in the middle
        ZrRxVariablesDictionary::setInt16(L"UCS2DDISPLAYSETTING", 1);
        m_empty = picture();
        type("UCSICON\nON\n");
    }
    void TearDown() override
    {
        ZrRxVariablesDictionary::setInt16(L"UCS2DDISPLAYSETTING", 0);
        Drafting::TearDown();
    }

    struct Box {
        // Starts inside out, so that the first differing pixel sets all four sides; a box that
        // still equals Box() means that nothing was drawn.
        int left = 9999, bottom = 9999, right = -1, top = -1; // pixels, y up
        bool operator==(const Box&) const = default;
    };
    // Encloses every pixel that differs from m_empty, whatever caused it, so a stale m_empty
    // widens the box.
    Box drawn()
    {
        const Imvel::Image now = picture();
        Box box;
        for (int y = 0; y < now.height(); ++y)
            for (int x = 0; x < now.width(); ++x)
                if (now.row(y)[x] != m_empty.row(y)[x])
                    box = {std::min(box.left, x), std::min(box.bottom, y), std::max(box.right, x),
                           std::max(box.top, y)};
        return box;
    }

    Imvel::Image m_empty;
};

// Lets failed expectations print a box. Box is protected in the fixture and cannot be named here,
// so the parameter is any type that has the four sides.
std::ostream& operator<<(std::ostream& out, const auto& box) requires requires
{
    box.left + box.bottom + box.right + box.top;
}
{
    return out << box.left << ',' << box.bottom << ' ' << box.right << ',' << box.top;
}

TEST_F(UcsIcon, StandsAtTheOriginWhileItFitsThereAndInTheCornerOtherwise)
{
    const Box inCorner{15, 15, 80, 80};
    const Box atOrigin = drawn();
    EXPECT_EQ(atOrigin, (Box{596, 396, 661, 461})); // the axes, their letters, and the mark of the world
    type("UCS\n1,1\n\n");
    // The origin 1,1 is 100 pixels right of and above the middle. Without the mark of the world
    // nothing reaches to the left of it or below it.
    EXPECT_EQ(drawn(), (Box{700, 500, 761, 561}));
    type("UCS\n-6.9,0\n\n");
    // -6.9 units would put the origin at column -90, outside the window, so the icon goes to its
    // corner.
    EXPECT_EQ(drawn().left, 15);
    type("UCS\nW\nUCSICON\nNoorigin\n");
    EXPECT_EQ(drawn(), inCorner);
    // Takes back the last command alone, so the world system set just before it stays.
    type("U\n");
    EXPECT_EQ(drawn(), atOrigin);
    type("UCSICON\nOFF\n");
    EXPECT_EQ(drawn(), Box());
}

TEST_F(UcsIcon, ShowsEachViewportItsOwn)
{
    type("VPORTS\n2\nV\nUCSICON\nAll\nOFF\n");
    m_empty = picture();
    type("UCSICON\nON\n");
    // The window is split at column 600. ON without All reaches the current viewport, which is the
    // right one.
    EXPECT_GE(drawn().left, 600);
    type("UCSICON\nAll\nON\n");
    EXPECT_LT(drawn().left, 600);
    type("UCSICON\nAll\nOFF\n");
    EXPECT_EQ(drawn(), Box());
}

TEST_F(UcsIcon, LeavesOutAxesThatPointAtTheUser)
{
    type("UCSICON\nNoorigin\nVPOINT\n1,0,0\nUCSICON\nOFF\n");
    // Taken after the change of view and with the icon off, so that what differs later is the icon
    // alone.
    m_empty = picture();
    type("UCSICON\nON\n");
    const Box fromTheRight = drawn(); // Y to the right, Z up
    EXPECT_EQ(fromTheRight.right - fromTheRight.left, 62);
    EXPECT_EQ(fromTheRight.top - fromTheRight.bottom, 58);
}

TEST_F(UcsIcon, HasAFlatStyleWhichUsersChooseInTheHostsDialog)
{
    struct Dialog final : IZrApHostDialog {
        // Stands in for the host's dialog: it writes the preference itself and reports that the
        // user accepted.
        int showDialog(ZrApHostDialogParams* params) override
        {
            prefs().UcsIcon3d = 0;
            params->setReturnCode(ZrApHostDialogParams::kAccepted);
            return 0;
        }
    } dialog;
    type("UCSICON Properties\n");
    EXPECT_TRUE(hasSaid("no window here"));
    ZrApHostDialogUcsIcon::instance()->setHost(&dialog);
    // Made after dialog and therefore run before dialog is destroyed, so the host never keeps a
    // dangling pointer; it also brings back the style that other tests expect.
    const ZrScopeGuard back([] {
        ZrApHostDialogUcsIcon::instance()->setHost(nullptr);
        prefs().UcsIcon3d = 1;
    });
    type("UCSICON Properties\n");
    EXPECT_EQ(drawn(), (Box{600, 400, 661, 461})); // W stands between the axes
    type("VPOINT\n0,-1,0\nUCSICON\nOFF\n");
    m_empty = picture();
    type("UCSICON\nON\n");
    EXPECT_EQ(drawn(), (Box{15, 15, 62, 62})); // nobody can draw on a plane seen from its edge
}

TEST_F(UcsIcon, HasAxesThatCanBeToldApartAmongBodies)
{
    const auto axes = [this] { // in red, green and blue
        std::array<int, 3> pixels{};
        const Imvel::Image now = picture();
        for (int y = 0; y < now.height(); ++y)
            for (int x = 0; x < now.width(); ++x) {
                const unsigned pixel = now.row(y)[x];
                const std::array parts{pixel >> 16 & 0xFF, pixel >> 8 & 0xFF, pixel & 0xFF};
                // A pixel counts for a colour if that part is above 120 and exceeds both others by
                // more than 80: 200,60,60 counts as red, while a grey such as 200,200,200 counts
                // for none.
                for (std::size_t i = 0; i < 3; ++i)
                    pixels[i] += parts[i] > 120 && parts[i] > parts[(i + 1) % 3] + 80 &&
                                 parts[i] > parts[(i + 2) % 3] + 80;
            }
        return pixels;
    };
    type("VPOINT\n1,-1,1\n");
    EXPECT_EQ(axes(), (std::array{0, 0, 0}));
    type("VSCURRENT\nConceptual\n");
    for (const int pixels : axes())
        EXPECT_GT(pixels, 100);
}

// Pixels from the upper left corner: the origin is at 600,400, the handles of X and Y 50 pixels away.
TEST_F(UcsIcon, IsDraggedByItsHandles)
{
    // Rounded to whole units, so that the values can be compared exactly: origin x and y, then X
    // axis x and y. The world gives 0,0,1,0.
    const auto ucs = [] { // its origin and its X axis
        const ZrDbUcsPlane& plane = *csps;
        std::vector<int> values;
        for (int i = 0; i < 2; ++i)
            values.push_back(static_cast<int>(std::lround(plane.origin()[i])));
        for (int i = 0; i < 2; ++i)
            values.push_back(static_cast<int>(std::lround(plane.xAxis()[i])));
        return values;
    };
    using Ucs = std::vector<int>;
    const Ucs world{0, 0, 1, 0};
    const Pixel onAxis{625, 400}, origin{600, 400}, endOfX{650, 400};
    click(origin);
    click({800, 300}); // a click on the icon alone moves nothing
    EXPECT_EQ(ucs(), world);
    cancel();

    // The first click selects the icon, the second takes hold of the handle at its origin, and the
    // third puts it down.
    click(onAxis);
    click(origin);
    click({800, 300});
    // Pixel 800,300 is 200 to the right of the origin and 100 above it, hence 2,1; the axis keeps
    // its direction.
    EXPECT_EQ(ucs(), (Ucs{2, 1, 1, 0}));
    // The origin handle has moved here with the icon. Each tap of Control goes on to the next way
    // of dragging, and the second one reaches the world, for which the place of the last click
    // does not matter.
    click({800, 300}); // it is still selected
    key(zr::Key::Control);
    key(zr::Key::Control);
    EXPECT_TRUE(hasSaid("WORLD"));
    click({700, 700});
    EXPECT_EQ(ucs(), world);

    click(endOfX);
    // Straight above the origin, so the X axis turns to 0,1.
    click({600, 200});
    EXPECT_EQ(ucs(), (Ucs{0, 0, 0, 1}));
    type("U\n");
    EXPECT_EQ(ucs(), world);

    // A face lies higher than the plane that the pointer moves in.
    type("3DFACE 2,2,0 4,2,1 4,4,1 2,4,0 \n");
    click(onAxis);
    click(origin);
    click({900, 100});
    // The face rises from 0 at x = 2 to 1 at x = 4, so its height is (x - 2) / 2. The click at
    // 900,100 is about 3,3, where that is 0.5.
    EXPECT_NEAR(csps->origin().z, (csps->origin().x - 2) / 2, 1e-9);
    EXPECT_GT(csps->origin().z, 0.1);
    type("U\n");

    cancel();
    ZrRxVariablesDictionary::setInt16(L"UCSSELECTMODE", 0);
    said();
    click(onAxis);
    click(origin);
    EXPECT_FALSE(hasSaid("ORIGIN"));
    // Set back here, as the fixture does not do it and later tests need the icon to be selectable.
    ZrRxVariablesDictionary::setInt16(L"UCSSELECTMODE", 1);
    cancel();
}

TEST_F(UcsIcon, LeavesClicksToObjectsUnderIt)
{
    type("LINE 0,0 0,3  ");
    // The first point is on the Y axis of the icon and on the line, the second on the X axis, away
    // from the line.
    const Pixel onBoth{600, 375}, onAxis{625, 400}, origin{600, 400};
    click(onBoth);
    said();
    type("ERASE ");
    EXPECT_TRUE(hasSaid("1 found")) << said();
    type("U ");
    click(onAxis); // now its handles are what one sees
    click(origin);
    click({800, 300});
    EXPECT_NEAR(csps->origin().x, 2, 0.01);
}

TEST_F(UcsIcon, LetsClicksChangeToItsViewport)
{
    type("VPORTS 2 V ");
    const int before = getSysVarInt(L"CVPORT");
    // Each viewport is 600 pixels wide, so the origins are at columns 300 and 900, and both points
    // lie 25 pixels along X.
    const Pixel left{325, 400}, right{925, 400}; // on the X axes
    click(left);
    const int after = getSysVarInt(L"CVPORT");
    EXPECT_NE(after, before);
    // This click is spent on changing the viewport, so the icon needs another one to be selected.
    click(right);
    EXPECT_EQ(getSysVarInt(L"CVPORT"), before);
    click(right); // now it is the icon that is meant
    click({900, 400});
    click({1000, 300});
    EXPECT_GT(csps->origin().x, 0.5);
}

TEST_F(UcsIcon, TouchesBentFaces)
{
    type("SPHERE 4,2,0 2\n");
    click({625, 400});
    click({600, 400});
    click({900, 300}); // beside the middle of the sphere
    // The sphere has a radius of 2, so halving gives a unit vector along its normal. At about 3,1
    // it is -0.5,-0.5,0.707: the origin lies on the surface, and the Z axis has to stand upright
    // on it.
    const ZrGeVector3d up = (csps->origin() - ZrGePoint3d(4, 2, 0)) / 2;
    EXPECT_NEAR(up.length(), 1, 1e-6);
    EXPECT_LT((csps->zAxis() - up).length(), 1e-6);
    EXPECT_GT(up.z, 0.5);
    type("U\n");
    cancel();
}

TEST_F(UcsIcon, OffersOtherSystemsAndWaysOnARightClick)
{
    const Pixel onAxis{625, 400}, endOfX{650, 400};
    type("UCS 2,1  UCS _S There\nUCS W ");
    // The answer is queued before the click, because the menu opens and is answered during that
    // click.
    expect(L"menu", 1);
    click(onAxis, MouseButton::Right);
    EXPECT_EQ(csps->origin(), ZrGePoint3d(2, 1, 0));
    type("UCS W ");
    click(onAxis);
    said();
    expect(L"menu", 2);
    click(endOfX, MouseButton::Right);
    EXPECT_TRUE(hasSaid("ROTATE AROUND Z"));
    cancel();
    // 15 pixels from the left and, in a window of 800 rows, 15 from below.
    const Pixel corner{15, 784}; // where the icon stands when its origin is out of sight
    type("UCS 2,1  ZOOM C 100,100 8 ");
    click(corner);
    expect(L"menu", 2); // the world, behind the named one
    click(corner, MouseButton::Right);
    EXPECT_EQ(csps->origin(), ZrGePoint3d(0, 0, 0)) << "back to the world: " << said();
}

TEST_F(UcsIcon, HasTheMenuThatTheUserHasWritten)
{
    const std::filesystem::path file =
        std::filesystem::path(std::getenv("XDG_DATA_HOME")) / "zorv/zorv.menus";
    // Other tests must not find this menu, so the file goes even if an expectation fails.
    const ZrScopeGuard back([&] { std::filesystem::remove(file); });
    // The stream is a temporary that closes at the end of this statement, so the file is complete
    // before the click. The section name is in small letters, and the last menu contains itself,
    // which must not lead to endless nesting.
    std::ofstream(file)
        << "*OTHER\nNo, ^C^C_UCS;9,9;;\n"
           "*object_ucs_icon\n&Aside, ^C^C_UCS;3,0;;\n--\nThere, >PM_UIM_7777\n"
           "*PM_UIM_7777\nWorld, ^C^C_UCS;_W;\nGone, ^C^C_UCS;8,8;;\nIn itself, >PM_UIM_7777\n";
    const Pixel onAxis{625, 400}, onAxisAside{925, 400};
    type("UCS 2,1  UCS _S Mine\nUCS W ");
    expect(L"menu", 1);
    click(onAxis, MouseButton::Right);
    EXPECT_EQ(csps->origin(), ZrGePoint3d(3, 0, 0)) << said();
    expect(L"menu", 3); // behind the first item of its menu
    click(onAxisAside, MouseButton::Right);
    // 2,1 is the system saved as Mine, so the third choice is neither Aside at 3,0 nor Gone at
    // 8,8.
    EXPECT_EQ(csps->origin(), ZrGePoint3d(2, 1, 0)) << said();
    type("UCS W ");
}

TEST_F(UcsIcon, OffersTheWaysOfAHandleOnWhichThePointerRests)
{
    const Pixel onAxis{625, 400}, endOfX{650, 400}, away{800, 300};
    constexpr int aRest = 400; // milliseconds
    click(onAxis);
    said();
    // Stays queued while the pointer only passes the handle, and is used up by the rest on it
    // further down.
    expect(L"menu", 2);
    move(endOfX);
    move(away); // it only passes
    wait(aRest);
    EXPECT_FALSE(hasSaid("ROTATE"));
    move(endOfX);
    wait(aRest);
    EXPECT_TRUE(hasSaid("ROTATE AROUND Z"));
    cancel();
}

TEST_F(UcsIcon, StaysSelectedWhileTheViewIsPanned)
{
    // Panning by 1 unit moves the origin from column 600 to 700.
    const Pixel onAxis{625, 400}, pannedOrigin{700, 400};
    click(onAxis);
    type("-PAN 1,0 \n");
    said();
    click(pannedOrigin);
    EXPECT_TRUE(hasSaid("MOVE ORIGIN"));
    cancel();
    type("LINE 1,1 2,2 \n");
    click(pannedOrigin);
    EXPECT_FALSE(hasSaid("MOVE ORIGIN")) << "after other commands a click only selects it";
    cancel();
}

TEST_F(UcsIcon, IsDraggedOnInAnotherViewport)
{
    type("VPORTS 2 V\n");
    click({300, 700});                // the left one
    type("ZOOM C 0,0 8\nUCS 1,1 \n"); // its own
    click({900, 700});
    type("ZOOM C 0,0 8\n");
    click({925, 400});
    click({900, 400});
    EXPECT_TRUE(hasSaid("MOVE ORIGIN"));
    // The drag began in the right viewport; this click changes to the left one and asks for the
    // place again, so it takes a second click to put the origin down.
    click({300, 600});
    EXPECT_TRUE(hasSaid("MOVE ORIGIN")) << "it begins anew";
    click({300, 600});
    EXPECT_EQ(prompt(), "Command: ");
    // Row 600 from above is 200 pixels below the middle, hence -2.
    EXPECT_NEAR(csps->origin().y, -2, 0.1);
    type("UCS W VPORTS SI\n");
}

TEST_F(UcsIcon, FollowsThePointerWhileUcsAsks)
{
    // Looks at 12 by 12 pixels around the place, with y counted from below; the pointer's 300 is
    // therefore 500 here.
    const auto isDrawnAt = [&](int x, int y) { // also a letter
        const Imvel::Image now = picture();
        int count = 0;
        for (int row = y - 6; row < y + 6; ++row)
            for (int column = x - 6; column < x + 6; ++column)
                count += now.row(row)[column] != m_empty.row(row)[column];
        return count > 0;
    };
    constexpr int letter = 57; // pixels from the origin
    type("UCS\n");
    move({800, 300});
    EXPECT_TRUE(isDrawnAt(800 + letter, 500));
    EXPECT_FALSE(isDrawnAt(600 + letter, 400));
    type("0,0\n");
    move({600, 200}); // X goes up
    // With X going up, Y goes to the left: the letter of X is above the origin, and column 560 is
    // on the Y axis.
    EXPECT_TRUE(isDrawnAt(600, 400 + letter));
    EXPECT_TRUE(isDrawnAt(560, 400));
    EXPECT_FALSE(isDrawnAt(600 + letter, 400));
    cancel();
    EXPECT_TRUE(isDrawnAt(600 + letter, 400));
}

TEST_F(UcsIcon, LosesItsHandlesWhenAnObjectIsPicked)
{
    type("LINE 1,1 3,1 \n");
    const Pixel onAxis{625, 400}, onLine{820, 300};
    click(onLine);
    // The reference for the end of the test: picking the line while the icon is selected has to
    // leave the same picture, with no handles of the icon.
    const Imvel::Image lineAlone = picture();
    cancel();
    click(onAxis);
    click(onLine);
    EXPECT_EQ(picture(), lineAlone);
    cancel();
}

TEST_F(UcsIcon, ComesAndGoesWithTheGridAsProgramsWant)
{
    const Box icon = drawn();
    const auto ask = [&](void (ZrRgTransients::*change)()) {
        inApplication([&] {
            ZrRgTransients* const aids =
                ZrRgTransients::instance(ZrApViewImp::getImp(curView())->regenDisplay());
            // Leaves only this inner lambda on failure, which is why it returns nothing; the
            // picture is still taken afterwards.
            ASSERT_TRUE(aids);
            (aids->*change)();
        });
        return drawn();
    };
    EXPECT_EQ(ask(&ZrRgTransients::hideUcsIcon), Box());
    EXPECT_GT(ask(&ZrRgTransients::showGrid).right, icon.right);
    EXPECT_EQ(ask(&ZrRgTransients::hideGrid), Box());
    EXPECT_EQ(ask(&ZrRgTransients::showUcsIcon), icon);
    EXPECT_FALSE(ZrRgTransients::instance(nullptr));
}
