// Layouts lie on paper.
#include "support/Drafting.h"

#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "layouts/CZrLayoutManager.h"
#include "pal/messages.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "settings/preference_block.h"

namespace
{

class Sheets : public Drafting
{
protected:
    void SetUp() override
    {
        // The base sets up the drawing first, as the variable belongs to it. Metric paper is what
        // the millimetre values in these tests rest on.
        Drafting::SetUp();
        set(L"MEASUREMENT", 1);
    }
    ZrGeVector2d limits() const { return database()->plimmax() - database()->plimmin(); }
    Imvel::ImagePixel pixel(double x, double y) // paper units
    {
        // Counts on a window 800 pixels high with the middle of the paper at column 600, row 400.
        // With a VIEWSIZE of 400 a unit is 2 pixels, so a point 10 units above the middle lies in
        // row 380, since rows run downwards.
        const double scale = 800 / variable<double>(L"VIEWSIZE");
        const ZrGePoint2d low = database()->plimmin(), high = database()->plimmax();
        const Imvel::Image seen = picture();
        return seen.row(400 -
                        static_cast<int>((y - (low.y + high.y) / 2) *
                                         scale))[600 + static_cast<int>((x - (low.x + high.x) / 2) * scale)] &
               0xFFFFFF;
    }
};

} // namespace

TEST_F(Sheets, NewLayoutsGetPaper)
{
    constexpr Imvel::ImagePixel grey = 0x8A8A8A, white = 0xFFFFFF;
    type("-LAYOUT _set Layout1\nU\n");
    // Undo goes back to the limits from before the layout was first shown, and redo brings the
    // paper again.
    EXPECT_EQ(limits().x, 12);
    type("REDO\n");
    EXPECT_NEAR(database()->plimmin().x, -20, 1e-4); // what can be printed begins at 0,0
    EXPECT_NEAR(database()->plimmin().y, -7.5, 1e-4);
    EXPECT_NEAR(database()->plimmax().x, 277, 1e-4);
    EXPECT_NEAR(database()->plimmax().y, 202.5, 1e-4);
    // The sheet is 297 by 210 and starts at x = -20: -15 is still on its margin, -30 is beside it.
    EXPECT_EQ(pixel(-15, 190), white);
    EXPECT_EQ(pixel(-30, 190), grey);
    const Imvel::ImagePixel shadow = pixel(-20.5, 190);
    // Half a unit beyond the left edge. For greys, a darker pixel is also a smaller number.
    EXPECT_LT(shadow, grey);

    type("GRIDMODE 1\nPAN 0,0 5,0\nPAN 0,0 -5,0\nGRIDMODE 0\n"); // the grid changes places with it
    EXPECT_EQ(pixel(-30, 190), grey);

    // Part of it can be switched off.
    prefs().ShowPrintBorder = false;
    EXPECT_EQ(pixel(-30, 190), white);
    prefs().ShowPrintBorder = true;
    type("MODEL\n");
    const Imvel::Image model = picture();
    EXPECT_NE(model.row(5)[5] & 0xFFFFFF, grey);
}

TEST_F(Sheets, AreNewUntilSomebodySeesThemWhateverProgramsDrawThere)
{
    // Group 410 puts the text on the sheet before anyone has opened it. The layout must still get
    // its paper and its viewport when it is first shown.
    type("(entmake '((0 . \"TEXT\") (410 . \"Layout1\") (10 20 15) (40 . 7) (1 . \"Mark: 2\")))\n");
    type("-LAYOUT Set Layout1\n");
    EXPECT_NEAR(database()->plimmax().x, 277, 1e-4);
    said();
    type("LIST ALL \n");
    EXPECT_TRUE(hasSaid("VIEWPORT"));
}

TEST_F(Sheets, FollowThePageSetup)
{
    type("-LAYOUT _set Layout1\n");
    const double height = variable<double>(L"VIEWSIZE");
    inCommand([&] {
        {
            ZrDbLayout* const layout = zrdbLayoutManager()->findLayoutNamed(L"Layout1", database());
            const ZrDbObjectId id = layout->objectId();
            // Closed before it is opened again by its id, this time for writing. The inner block
            // ends that write access before the paper is updated.
            layout->close();
            const ZrDbObjectPointer<ZrDbLayout> open(id, ZrDb::kForWrite);
            ZrPlotSettingsManager::getInstance()->validator().setCanonicalMediaName(
                &*open, L"ISO_A3_(420.00_x_297.00_MM)");
        }
        CZrLayoutManager::instance()->updateCurrentPaper(true);
    });
    EXPECT_NEAR(limits().y, 420, 1e-4); // turned as before
    const double wider = variable<double>(L"VIEWSIZE");
    // The sheet grows from 210 to 420 in height, so a view that still shows all of it must grow
    // about as much.
    EXPECT_GT(wider, 1.5 * height);
    type("U\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), height, 1e-6);
    type("REDO\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), wider, 1e-6);
}

TEST_F(Sheets, ComeUpByKeysFromTabToTab)
{
    const auto page = [&](int key) {
        this->key(key, Modifier::Control);
        type("");
        return variable<std::string>(L"CTAB");
    };
    type("-LAYOUT N Layout1\nThe second one\n"); // the first name is taken
    EXPECT_EQ(page(zr::Key::PageDown), "Layout1");
    EXPECT_EQ(page(zr::Key::PageDown), "The second one");
    // The last tab is the end; there is no way round to the first.
    EXPECT_EQ(page(zr::Key::PageDown), "The second one");
    EXPECT_EQ(page(zr::Key::PageUp), "Layout1");
    type("LINE 1,1 ");
    EXPECT_EQ(page(zr::Key::PageUp), "Layout1"); // not while a command runs
    cancel();
}
