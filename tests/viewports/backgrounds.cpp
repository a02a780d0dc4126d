// What stands behind a view, and the sun above it.
#include "modules/views/sky_backgrounds.h"
#include "support/Drafting.h"

#include "application/current_drawing.h"
#include "application/ZrApApp.h"
#include "application/ZrApColorSettings.h"
#include "database/open_objects.h"
#include "database/scene_objects.h"
#include "imaging/jpeg.h"
#include "runtime/utf8.h"
#include "support/held_photo.h"
#include "support/temporary_folder.h"
#include "viewports/backgrounds.h"
#include "viewports/suns.h"
#include "viewports/ZrViewport.h"

#include <cmath>
#include <fstream>

namespace
{
struct Backgrounds : Drafting {
    // The line end after the answers finishes the last of them, and the two that follow give empty
    // answers to what is still asked.
    void choose(const std::string& answers) { type("-VIEW E B\n*\n" + answers + "\n\n\n"); }
    // At shares of the window's height, near its right border; 0x00BBGGRR.
    std::uint32_t at(double share)
    {
        // Share 0 is the lowest row and share 1 the highest, as rows count from below. The column
        // is 5 pixels from the right end, away from what the tests draw in the middle.
        const Imvel::Image seen = painted();
        return seen.row(static_cast<int>(share * (seen.height() - 1)))[seen.width() - 5] & 0xFFFFFF;
    }
    // The icon and the label are turned off because they would cover the background in the
    // pictures.
    void showFaces() { type("UCSICON OFF\nVPCONTROL 0\nVSCURRENT S\n"); }
};
constexpr std::uint32_t red = 0x0000FF, green = 0x00FF00, blue = 0xFF0000;
} // namespace

TEST_F(Backgrounds, ShowBehindAllButFlatViewsAndAreUndone)
{
    showFaces();
    const std::uint32_t usual = at(1);
    choose("G\n1\n3\n5");
    EXPECT_EQ(at(1), red);
    EXPECT_EQ(at(0), blue);
    // The sampled row can lie just beside the exact middle of the gradient, so a little less than
    // full green is accepted.
    EXPECT_GT(at(0.5) >> 8 & 255, 250u);
    type("VSCURRENT W\nZOOM .5X\n"); // lines move over it
    EXPECT_EQ(at(1), red);
    choose("S\n3");
    EXPECT_EQ(at(0.5), green);
    type("U\n");
    EXPECT_EQ(at(0), blue);
    type("VSCURRENT 2\n");
    // A flat view shows the usual colour although the background is still chosen.
    EXPECT_EQ(at(1), usual);
    said();
    choose("N");
    EXPECT_TRUE(hasSaid("VSCURRENT"));
}

TEST_F(Backgrounds, ArePicturesThatFillTheViewOrRepeat)
{
    const TemporaryFolder folder;
    // Rows count from below, so rows 0 to 9 stay red and rows 10 to 19 become blue.
    Imvel::Image picture(40, 20, 0xFF000000 | red); // red below blue
    for (int y = 10; y < 20; ++y)
        std::fill_n(picture.row(y), 40, 0xFF000000 | blue);
    const std::string name = folder / "two.png";
    ASSERT_TRUE(zr::writePng(picture, zr::fromUtf8(name)));
    showFaces();
    choose("I\n" + name + "\nF");
    EXPECT_EQ(at(0.9), blue);
    EXPECT_EQ(at(0.1), red);
    // Black bytes come first and white ones after them, so without its orientation the photo would
    // have black on top. Turned by half a circle it has white there.
    const std::string photo = folder / "held.jpg",
                      rows = std::string(40 * 10 * 3, '\0') + std::string(40 * 10 * 3, '\xFF');
    std::ofstream(photo, std::ios::binary) << heldPhoto(zr::encodeJpeg(40, 20, rows), 3);
    choose("I\n" + photo + "\nF");
    EXPECT_EQ(at(0.9), 0xFFFFFFu) << "the phone was upside down";
    choose("I\n" + name + "\nT");
    const Imvel::Image seen = painted();
    // A tile is 20 rows high and changes colour every 10, so 800 rows give about 80 changes; the
    // tolerance of 1 covers a cut at the border.
    int changes = 0;
    for (int y = 1; y < seen.height(); ++y)
        changes += seen.row(y)[5] != seen.row(y - 1)[5];
    EXPECT_NEAR(changes, seen.height() / 10, 1);
}

TEST_F(Backgrounds, StayWithNamedViewsAndInTheFile)
{
    const TemporaryFolder folder;
    showFaces();
    choose("S\n1");
    type("-VIEW S\nRED\n");
    // Replaces the current background after the view was saved, so that only restoring the view
    // can bring red back.
    choose("S\n5");
    EXPECT_EQ(at(0.5), blue);
    type("-VIEW R\nRED\n");
    EXPECT_EQ(at(0.5), red);
    type("SAVEAS\n\n" + folder.path() + "/red.dwg\n");
    close();
    type("OPEN\n" + folder.path() + "/red.dwg\n");
    EXPECT_EQ(at(0.5), red);
}

TEST_F(Backgrounds, AreSkiesWithASunThatLightsFaces)
{
    type("COLOR 1\nBOX -1,-1,-1 2,2,2\nZOOM C 0,0,0 4\n");
    showFaces();
    type("VPOINT 0,-1,0\nZOOM C 0,0,0 4\nSKYSTATUS 1\n");
    EXPECT_TRUE(hasSaid("perspective"));
    const auto front = [&] {
        const Imvel::Image seen = painted();
        // The red part of the middle pixel is enough to measure brightness, because the box is
        // drawn in colour 1, red.
        return seen.row(seen.height() / 2)[seen.width() / 2] & 255;
    };
    const auto usual = front();
    type("DEFAULTLIGHTING 0\nSUNSTATUS 1\nLATITUDE 50\n"); // it stands in the south, where one looks from
    const auto lit = front();
    // Turns north around, so the sun stands behind the box and the side that one sees gets less
    // light.
    type("NORTHDIRECTION 180\n");
    EXPECT_LT(front(), lit);
    type("SUNSTATUS 0\n");
    EXPECT_EQ(front(), usual);

    // Green lies behind the sky from here on, so seeing green proves that the sky is gone.
    choose("S\n3");
    type("PERSPECTIVE 1\nSKYSTATUS 2\n");
    EXPECT_EQ(variable<int>(L"SKYSTATUS"), 2);
    const std::uint32_t sky = at(0.95), ground = at(0.05);
    EXPECT_GT(sky >> 16, (sky & 255) + 20) << "blue";
    EXPECT_LE(ground >> 16, ground & 255);
    // Each round starts with the sky visible and ends in perspective. The second one leaves
    // SKYSTATUS at 0, which is why it is set again after the loop.
    for (const char* const withoutSky : {"PERSPECTIVE 0\n", "PERSPECTIVE 1\nSKYSTATUS 0\n"}) {
        EXPECT_EQ(at(0.95), sky);
        type(withoutSky);
        EXPECT_EQ(at(0.95), green) << withoutSky;
        type("PERSPECTIVE 1\n");
    }
    type("SKYSTATUS 1\n");
    EXPECT_EQ(at(0.95), sky);
    inCommand([] { ViewportBackground::updateViewportsOfAllLayouts(false, false); }); // by a module
    EXPECT_EQ(at(0.95), green);
    inCommand([] { zrediSyncSkyBackground(true); });
    EXPECT_EQ(at(0.95), sky);
}

TEST_F(Backgrounds, StandInTheSouthAtNoonAndInTheWestInTheEvening)
{
    type("LATITUDE 48\nLONGITUDE 15\nTIMEZONE 1000\n");
    inCommand([&] {
        GetCurVP()->setSunOn(true);
        // Sets the date and time of the current viewport's sun and returns the direction towards
        // it, with x to the east, y to the north and z up.
        const auto at = [](int day, int hour) {
            constexpr int milliseconds = 3'600'000;
            ZrDbObjectPointer<ZrDbSun>(GetCurVP()->sunId(), ZrDb::kForWrite)
                ->setDateTime({day, hour * milliseconds});
            return towardsSun(GetCurVP()->sunId());
        };
        // Julian day numbers.
        constexpr int june21 = 2459022, december21 = 2459205; // of 2020
        constexpr double degrees = 57.29578;
        // At noon the sun stands at 90 degrees less the latitude, plus or minus the tilt of 23.4:
        // 90 - 48 + 23.4 is 65.4 in June, and 90 - 48 - 23.4 is 18.6 in December. The direction
        // has length 1, so z is the sine of that height.
        EXPECT_NEAR(std::asin(at(june21, 12).z) * degrees, 65.4, 1);
        EXPECT_NEAR(std::asin(at(december21, 12).z) * degrees, 18.6, 1);
        EXPECT_LT(at(june21, 12).y, 0);
        EXPECT_LT(at(june21, 18).x, -0.8);
        EXPECT_LT(at(june21, 0).z, 0);
    });
}

TEST_F(Backgrounds, FollowTheColoursThatHostsChoose)
{
    using namespace ViewportBackground;
    showFaces();
    // A copy, not a reference, so that the host's colours can be put back at the end.
    const ZrApColorSettings before = *ZrApApp::theApp()->getColorSettings();
    ZrDbObjectId plain, again;
    inCommand([&] {
        EXPECT_TRUE(createParallelBackground(plain));
        EXPECT_TRUE(createParallelBackground(again));
        // Asking twice gives the same object, so the update below reaches both ids.
        EXPECT_EQ(plain, again);
        EXPECT_TRUE(UpdateParallelBackground(green));
        EXPECT_TRUE(UpdatePerspectiveBackground({1, 2, 3, 4, 5, 6})); // nobody has asked for it
        EXPECT_EQ(ZrDbObjectPointer<ZrDbSolidBackground>(plain)->colorSolid().green(), 255);
    });
    EXPECT_EQ(at(0.5), green);
    inCommand([&] { EXPECT_TRUE(setViewportBackground(plain)); });
    *ZrApApp::theApp()->getColorSettings() = before;
    EXPECT_EQ(at(0.5), green); // a copy of its own
}
