/*
 * Types zoom and pan commands, or turns the wheel, and compares the height and centre of the
 * current viewport with numbers worked out by hand. A line from 0,0 to 30,20 gives each test a
 * known extent. Views build on each other within a test, so the order of the steps matters.
 */
#include "support/Drafting.h"
#include "support/own_home.h"

#include "application/current_drawing.h"
#include "viewports/ZrViewport.h"

class Zoom : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        type("LINE\n0,0\n30,20\n\n");
    }
    // The tolerance is for the centre only; the height has to be exact even where pixels round the
    // place.
    void expectView(double height, double x, double y, const std::string& after, double tolerance = 1e-6)
    {
        const pview view = GetCurVP()->to_pview();
        EXPECT_NEAR(view.height, height, 1e-6) << after;
        EXPECT_NEAR(view.centre.x, x, tolerance) << after;
        EXPECT_NEAR(view.centre.y, y, tolerance) << after;
    }
};

TEST_F(Zoom, ShowsWhatIsAskedFor)
{
    // Each row starts from the view the last one left. The window is 3 to 2, so a width of 10
    // needs a height of 10 / 1.5 = 20 / 3. With 0.5x a height of 3 becomes 6. Moving the drawing
    // by 10 takes the centre from 1.5 to -8.5.
    const struct {
        const char* typed;
        double height, x, y;
    } cases[] = {
        {"ZOOM\nE\n", 20.15, 15, 10},   // three pixels of 800 round the drawing
        {"ZOOM\n2x\n", 10.075, 15, 10}, // of what is seen
        {"ZOOM\nP\n", 20.15, 15, 10},
        {"ZOOM\n0,0\n10,5\n", 20. / 3, 5, 2.5},
        {"ZOOM\nW\n10,10\n0,0\n", 10, 5, 5},
        {"ZOOM\n2\n", 4.5, 5, 5}, // of the limits, which are 9 high
        {"ZOOM\nC\n1,2\n3\n", 3, 1, 2},
        {"ZOOM\nC\n\n0.5x\n", 6, 1, 2},
        {"ZOOM\nL\n0,0\n2\n", 2, 1.5, 1},
        {"ZOOM\nnonsense\n1x\n", 2, 1.5, 1},
        {"-PAN\n10,0\n\n", 2, -8.5, 1},
        {"ZOOM\nS\n0.5x\n", 4, -8.5, 1},
        {"ERASE\nALL\n\nZOOM\nE\n", 9.0675, 6, 4.5}, // nothing is drawn: the limits
    };
    for (const auto& [typed, height, x, y] : cases) {
        type(typed);
        expectView(height, x, y, typed);
    }
}

TEST_F(Zoom, FindsEarlierViewsAgain)
{
    type("ZOOM\nC\n1,1\n8\nZOOM\n2x\nZOOM\n2x\n");
    // The heights so far are 8, 4 and 2. Going forward from the last view changes nothing. The
    // final row zooms in the middle of LINE.
    for (const auto& [typed, height] : {std::pair("VIEWBACK\n", 4.),
                                        {"VIEWBACK\n", 8.},
                                        {"VIEWFORWARD\n", 4.},
                                        {"VIEWFORWARD\n", 2.},
                                        {"VIEWFORWARD\n", 2.},
                                        {"LINE\n1,1\n'ZOOM\n2x\n2,2\n\n", 1.}}) {
        type(typed);
        expectView(height, 1, 1, typed);
    }
    for (int i = 0; i < 25; ++i)
        type("ZOOM\n0.5x\n");
    // Of the 25 zooms 19 can be gone back; the twentieth VIEWBACK finds nothing.
    for (int i = 0; i < 19; ++i) {
        said();
        type("VIEWBACK\n");
        EXPECT_FALSE(hasSaid("There is no earlier view.")) << i;
    }
    type("VIEWBACK\n");
    EXPECT_TRUE(hasSaid("There is no earlier view."));
}

// Zooms in a row are one step for U.
TEST_F(Zoom, IsTakenBack)
{
    const pview before = GetCurVP()->to_pview();
    type("ZOOM\nE\nZOOM\n2x\nU\n");
    expectView(before.height, before.centre.x, before.centre.y, "U");
    type("REDO\n");
    expectView(10.075, 15, 10, "REDO");
}

// Wheel and middle button. The window is 1200 by 800 pixels.
TEST_F(Zoom, FollowsThePointer)
{
    // A view 8 high on 800 pixels: 0.01 units each.
    constexpr double pixel = 0.01;
    const std::string line = "LINE\n1,1\n2,2\n\n"; // else U takes all zooms before it too
    type("ZOOM\nC\n0,0\n8\n" + line);
    wheel({600, 400}, 1);
    expectView(5, 0, 0, "closer", pixel);
    wheel({1199, 0}, 2);
    wheel({1199, 0}, -2);
    expectView(5, 0, 0, "there and back", pixel);
    // The pointer is 300 pixels right of the middle and 200 above it. At height 5 that is
    // 1.875,1.25 and at height 8 it is 3,2. The difference, -1.125,-0.75, is the new centre.
    wheel({900, 200}, -1);
    expectView(8, -1.125, -0.75, "the place under the pointer stays", pixel);
    wait(1000);
    type("U\n");
    expectView(8, 0, 0, "U");

    // 100 pixels are one unit, and the centre moves against the drag.
    drag({600, 400}, {700, 400}, MouseButton::Middle);
    expectView(8, -1, 0, "drag", pixel);
    type(line);
    wheel({600, 400}, 1);
    type(line + "U\n"); // only the line
    EXPECT_NEAR(GetCurVP()->to_pview().height, 5, pixel);
    type("U\n");
    expectView(8, -1, 0, "U after U", pixel);
}
