/*
 * Moves the pointer over the drawing and checks single pixels of the picture to see what the
 * cursor shows. A pixel counts as drawn when it differs from a picture kept in m_empty, and tests
 * that change the view or the background take that picture anew. Others compare whole pictures,
 * where the cursor must stay the same or leave nothing behind.
 */
#include "application/ZrDocGlobals.h"
#include "boundaries/dead_ends.h"
#include "support/Drafting.h"
#include "support/own_home.h"

#include "application/current_drawing.h"
#include "cursor/ZrCursor.h"
#include "geometry/points.h"
#include "imaging/image.h"
#include "input/CZrGetUserInput.h"
#include "runtime/ZrPoint.h"
#include "viewports/ZrViewport.h"

#include <set>

// The window is 1200 by 800 pixels, the screen 1920 wide.
class Cursor : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        // Taken before the test moves the pointer.
        m_empty = picture();
    }

    bool isDrawn(int x, int y) // from the upper left corner, as the pointer
    {
        const Imvel::Image now = picture();
        // The rows of the picture count from below, so the y of the pointer is turned over.
        const int row = now.height() - 1 - y;
        return now.row(row)[x] != m_empty.row(row)[x];
    }

    Imvel::Image m_empty;
};

TEST_F(Cursor, ShowsWhatIsAskedFor)
{
    // 5 percent of the screen's 1920 pixels are 96, half of it to each side: 48. The checks lie
    // two pixels inside and two outside that end.
    constexpr int x = 600, y = 400, arm = 48, box = 3; // CURSORSIZE 5, PICKBOX 3
    const struct {
        const char* typed;
        bool hasArms, hasBox, hasMiddle;
    } cases[] = {
        {"", true, true, false},
        {"LINE\n", true, false, true},
        {"ERASE\n", false, true, false},
    };
    for (const auto& c : cases) {
        type(c.typed);
        move({x, y});
        EXPECT_EQ(isDrawn(x + arm - 2, y), c.hasArms) << c.typed;
        EXPECT_EQ(isDrawn(x, y - arm + 2), c.hasArms) << c.typed;
        EXPECT_FALSE(isDrawn(x + arm + 2, y)) << c.typed;
        EXPECT_EQ(isDrawn(x + box, y + box), c.hasBox) << c.typed;
        EXPECT_EQ(isDrawn(x, y), c.hasMiddle) << c.typed;
        cancel();
    }
}

TEST_F(Cursor, DoesntFadeWithLayer0)
{
    move({600, 400});
    const Imvel::Image solid = picture();
    type("-LAYER TR 90 0 \n\nREGEN\n");
    move({600, 400});
    // The whole picture has to match, so any fading shows.
    EXPECT_TRUE(picture() == solid) << "nor do the user's axes";
}

TEST_F(Cursor, StandsOutFromFillingsOfItsColour)
{
    // Fills the whole sight behind the cursor, so an arm or box in the same colour would be lost.
    type("SOLID 0,0 12,0 0,9 12,9  ");
    const std::pair<const char*, Pixel> cases[] = {
        {"", {620, 401}}, {"ERASE\n", {604, 400}}, {"LINE\n", {620, 401}}}; // beside an arm, or the box
    for (const auto& [typed, edge] : cases) {
        type(typed);
        move({100, 100});
        // Taken with the command running and the pointer far off, so that only the pointer can
        // make the difference at the edge.
        m_empty = picture();
        move({600, 400});
        EXPECT_TRUE(isDrawn(edge.x, edge.y)) << typed;
        cancel();
    }
}

TEST_F(Cursor, IsSeenOnTheSheetAndInItsWindows)
{
    type("-LAYOUT SET Layout1\n");
    for (const char* typed : {"PSPACE\n", "MSPACE\n"}) {
        type(typed);
        move({500, 300});
        // Taken again for each space, since the command has changed what lies behind.
        m_empty = picture();
        move({600, 400});
        EXPECT_TRUE(isDrawn(630, 400)) << typed;
    }
}

TEST_F(Cursor, KeepsItsPlaceAndSizeInAnotherView)
{
    type("LINE\n");
    move({600, 400});
    const Imvel::Image before = picture();
    type("'ZOOM\n10x\n");
    // Nothing is drawn, so a cursor that moved or grew with the view would be the only difference.
    EXPECT_EQ(picture(), before);
    cancel();
    type("CURSORSIZE\n100\n");
    move({300, 300});
    // At 100 the arms reach the borders of the window, whose last pixels are 1199 and 799.
    EXPECT_TRUE(isDrawn(0, 300));
    EXPECT_TRUE(isDrawn(1199, 300));
    EXPECT_TRUE(isDrawn(300, 799));
}

TEST_F(Cursor, LeavesCirclesWhereBoundariesAreOpen)
{
    const Imvel::Image before = picture();
    bool isShown = false;
    inCommand([&] {
        DeadEnds& marks = GetDocGlobals()->part<DeadEnds>();
        marks.add({5, 5, 0});
        isShown = marks.show();
    });
    EXPECT_TRUE(isShown);
    EXPECT_NE(picture(), before);
    type("REDRAW\n");
    // REDRAW is enough to take the circles away.
    EXPECT_EQ(picture(), before);
}

TEST_F(Cursor, ShowsWhatAWindowWillSelect)
{
    constexpr int edge = 4, middle = 12; // of the badge, from the pointer
    type("ERASE\n");
    click({600, 400});
    // From 600 the pointer goes to the right for a window and to the left for a crossing one. Only
    // the second draws at the offset of 4 pixels; both draw at 12.
    for (const int x : {800, 400}) {
        move({x, 200});
        EXPECT_TRUE(isDrawn(x + middle, 200 - middle)) << "beside the pointer";
        EXPECT_EQ(isDrawn(x + edge, 200 - edge), x < 600) << "a crossing one reaches over its edge";
    }
    cancel();
    move({800, 200});
    EXPECT_FALSE(isDrawn(800 + middle, 200 - middle));
}

TEST_F(Cursor, ShowsTheAxesOfTheUserInSpace)
{
    set(L"CURSORSIZE", 20);
    inApplication([] {
        ZrViewport& viewport = *GetCurVP();
        // A slanting view, so that no axis is seen end on. The two calls below carry the new
        // direction into the transform and the scale.
        viewport.settings().view.direction = {1, -2, 1};
        viewport.EstablishViewTransform();
        viewport.RecalculateScaling();
    });
    // The view has changed, and the picture from SetUp would differ for that reason too.
    m_empty = picture();
    type("LINE\n");
    move({600, 400});
    const Imvel::Image now = picture();
    // Gathers the colours of all pixels the cursor has changed; a set keeps each just once.
    std::set<unsigned> colours;
    for (int y = 0; y < now.height(); ++y)
        for (int x = 0; x < now.width(); ++x)
            if (now.row(y)[x] != m_empty.row(y)[x])
                colours.insert(now.row(y)[x]);
    EXPECT_EQ(colours.size(), 3u) << "one for each axis";
    cancel();
    set(L"CURSORSIZE", 5);
}

TEST_F(Cursor, LeadsARectangleAlongTheAxesOfTheUser)
{
    inCommand([] {
        double x = 0, y = 0;
        CZrGetUserInput(0, nullptr).GetScaleFactor(&x, &y);
    });
    type("C\n");
    move({800, 200});
    // The rectangle starts at the origin, which goes from world to display to pixel; its y is then
    // turned over to count from above, as isDrawn does.
    const ZrGePoint3d origin = GetCurVP()->cvltd({0, 0, 0});
    const ZrPoint<int> corner = GetCurVP()->displayToPixel({origin.x, origin.y});
    const int left = corner.x, low = pictureHeight() - 1 - corner.y;
    EXPECT_TRUE(isDrawn(left, (low + 200) / 2));
    EXPECT_TRUE(isDrawn((left + 800) / 2, low));
    // The middle stays empty: only the outline is drawn.
    EXPECT_FALSE(isDrawn((left + 800) / 2, (low + 200) / 2));
    cancel();
}

TEST_F(Cursor, NamesItsAxesWhereTheyFit)
{
    // Tells whether the call changed anything, so asking for what is already on gives false.
    const auto set = [&](bool on) {
        bool hasChanged = false;
        inApplication([&] { hasChanged = zredSetCrosshairLabelDisplay(on); });
        return hasChanged;
    };
    move({400, 300});
    const Imvel::Image plain = picture();
    EXPECT_TRUE(set(true));
    EXPECT_FALSE(set(true));
    const Imvel::Image named = picture();
    EXPECT_FALSE(named == plain);
    EXPECT_TRUE(set(false));
    EXPECT_TRUE(picture() == plain);
}
