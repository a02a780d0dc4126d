/*
 * Clicks and rests the pointer on the label in the upper left corner of a viewport and checks what
 * its menus send, when it gives way to a command, how it is drawn and which viewport it follows.
 * The last test looks at the coordinates in the lower corner. The pointer counts pixels from above
 * while rows of a picture count from below, so row y under the upper edge is height - 1 - y. A
 * choice is announced with expect before the click that opens the menu.
 */
#include "modules/views/viewport_services.h"
#include "support/Drafting.h"
#include "support/pixels.h"
#include "window/coordinate_corner.h"

class ViewportLabel : public Drafting
{
};

TEST_F(ViewportLabel, OpensMenusForTheViewTheFacesAndTheTiles)
{
    constexpr Pixel tiles{10, 12}, view{45, 12};
    type("-VIEW\n_TOP\nBOX\n0,0\n2,2\n2\n");
    expect(L"menu", 7); // from the south-west
    click(view);
    EXPECT_TRUE(hasSaid("_SWISO"));
    expect(L"menu", 3); // hidden lines
    click({150, 12});
    EXPECT_TRUE(hasSaid("Hidden"));
    expect(L"menu", 3); // two tiles
    click(tiles);
    // The menu is held back until the time for a double click has passed, so nothing may have been
    // sent before the wait.
    EXPECT_FALSE(hasSaid("_-VPORTS")) << "a second click may follow";
    wait(600);
    EXPECT_TRUE(hasSaid("_-VPORTS"));
    doubleClick(tiles);
    wait(600);
    EXPECT_TRUE(hasSaid("_T")) << "and no menu, which nobody expects here";
    type("-VPORTS\n_SI\n");
}

TEST_F(ViewportLabel, LeavesPlacesToCommands)
{
    type("LINE\n");
    // The same place opens a menu when no command runs. Here LINE is asking for a point and gets
    // the click as its first one.
    click({45, 12});
    EXPECT_TRUE(prompt().starts_with("Next point"));
    cancel();
    const Imvel::Image labelled = picture();
    type("VPCONTROL\n0\n");
    EXPECT_NE(picture(), labelled);
    type("VPCONTROL\n1\n");
    EXPECT_EQ(picture(), labelled);
}

TEST_F(ViewportLabel, HasARimOfPaperOverWhatIsBright)
{
    // The colour of the paper is taken when the lambda is made, before the solid below covers it.
    const auto paperInWords = [paper = picture().row(0)[700], this] {
        const Imvel::Image seen = picture();
        const Imvel::ImagePixel* const row = seen.row(seen.height() - 1 - 14);
        return std::count(row, row + 150, paper);
    };
    // SOLID joins its second point to the fourth, so this order fills a square and not a bow tie.
    type("SOLID -900,-900 900,-900 -900,900 900,900  \n");
    EXPECT_GT(paperInWords(), 20);
    EXPECT_LT(paperInWords(), 100) << "the rest shines through";
}

TEST_F(ViewportLabel, ExplainsThePartWhereThePointerRests)
{
    constexpr Pixel view{45, 12}, away{300, 300};
    move(away);
    const Imvel::Image before = picture();
    move(view);
    const int top = before.height();
    const auto below = [&] { return differentPixels(before, picture(), top - 80, top - 30); };
    // The crosshairs reach into this band as well, so their share is measured before the
    // explanation appears.
    const int crosshairs = below();
    wait(1300);
    EXPECT_GT(below(), crosshairs + 500);
    move(away);
    EXPECT_EQ(picture(), before) << "also without the highlight";
}

TEST_F(ViewportLabel, FollowsTheCurrentViewport)
{
    // Looks for words along one row: with nothing but background, the 100 pixels would equal the
    // first of them.
    const auto isAt = [&](int left) {
        const Imvel::Image seen = picture();
        const Imvel::ImagePixel* const row = seen.row(seen.height() - 1 - 12) + left + 4; // inside of borders
        return std::any_of(row, row + 100, [&](Imvel::ImagePixel pixel) { return pixel != *row; });
    };
    constexpr int left = 0, right = 600;
    type("-VPORTS\n2\nV\n");
    EXPECT_TRUE(isAt(right) && !isAt(left));
    click({100, 300});
    EXPECT_TRUE(isAt(left) && !isAt(right));
    type("U\n");
    EXPECT_TRUE(isAt(right) && !isAt(left));
    type("-VPORTS\n_SI\n-VIEW\n_SWISO\n");
    const Imvel::Image flat = picture();
    type("VSCURRENT\nWireframe\n");
    EXPECT_GT(differentPixels(flat, picture(), flat.height() - 20), 0) << "the label";
    type("VSCURRENT\n2dwireframe\n");
    EXPECT_EQ(picture(), flat);
    type("-VIEW\n_TOP\n-VPORTS\n2\nV\n");
    // Empties what has been said so far; the _SWISO typed above would otherwise count as the
    // answer of the menu.
    said();
    expect(L"menu", 7);
    // The right tile is current, so the first click just makes the left one current. The announced
    // choice is still waiting for the menu that the second click opens.
    click({45, 12}); // its words come with this click
    EXPECT_FALSE(hasSaid("_SWISO"));
    click({45, 12});
    EXPECT_TRUE(hasSaid("_SWISO"));
    type("-VPORTS\n_SI\n");
}

TEST_F(ViewportLabel, HasTheCoordinatesInTheOtherCorner)
{
    constexpr int rows = 18; // from below
    const Imvel::Image before = picture();
    set(L"VPCOORDDISPLAY", 1);
    move({600, 400});
    const Imvel::Image shown = picture();
    EXPECT_GT(differentPixels(before, shown, 0, rows), 50);
    move({700, 300});
    // The threshold is lower than before, because the readout is already there and just its digits
    // change.
    EXPECT_GT(differentPixels(shown, picture(), 0, rows), 10);
    EXPECT_GT(zrGetCoordHeight(), 5);
    EXPECT_TRUE(zrediUpdateViewportAccessControl());
    set(L"VPCOORDDISPLAY", 0);
    EXPECT_EQ(zrGetCoordHeight(), 0);
    EXPECT_EQ(differentPixels(before, picture(), 0, rows), 0);
}
