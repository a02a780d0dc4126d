// DVIEW with the pointer: the view follows it until a click takes what is seen.
#include "application/current_drawing.h"
#include "support/Drafting.h"
#include "viewports/pview.h"
#include "viewports/ZrViewport.h"

#include <cmath>
#include <numbers>

namespace
{
class PointedViews : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        // The last command is left open at its options, so the tests can go on with one of them at
        // once. The picture is 12 units high.
        type("UCSICON\nOFF\nBOX\n-2,-1,0\n2,1,0\n3\nZOOM\nC\n0,0\n12\nDVIEW\nALL\n\n");
    }
    static pview view() { return GetCurVP()->to_pview(); }
    bool isPictureOf(const Imvel::Image& before)
    {
        const Imvel::Image now = picture();
        // The last 40 rows are the upper edge of the window, where the label stands.
        for (int y = 0; y < now.height() - 40; ++y) // without the label
            if (!std::equal(now.row(y), now.row(y) + now.width(), before.row(y)))
                return false;
        return true;
    }
};
} // namespace

TEST_F(PointedViews, AreSeenBeforeTheyAreTaken)
{
    const pview start = view();
    move({900, 150});
    const Imvel::Image plain = picture();
    type("TW\n");
    // The pointer goes away and comes back to where the plain picture was taken, so the pointer
    // itself makes no difference between the two.
    move({901, 150});
    move({900, 150});
    EXPECT_FALSE(isPictureOf(plain));
    EXPECT_TRUE(isPviewIdentical(view(), start)) << "nothing is decided yet";
    cancel();
    type("DVIEW\nALL\n\n");
    EXPECT_TRUE(isPictureOf(plain));

    type("TW\n");
    move({900, 150});
    click({600, 100});
    EXPECT_NEAR(view().twist, std::numbers::pi / 2, 0.02) << "straight up from the middle";
    type("TW\nx\n");
    EXPECT_TRUE(hasSaid("no value"));
    set(L"AUNITS", 2);
    type("50\nTW\n");
    // With AUNITS 2 angles are read and shown in gradians, so the 50 typed before returns as 50g.
    EXPECT_EQ(prompt(), "Twist of the view <50g>: ");
    set(L"AUNITS", 0);
    type("0\nZ\n");
    // Both zooms here fit 16 times the square of the pointer's share of the width: 900 / 1200
    // gives 9, and 600 / 1200 gives 4.
    click({900, 400}); // half way from the middle to the right edge: nine times as large
    EXPECT_NEAR(view().height, start.height / 9, 0.1);
    type("U\nD\n");
    click({600, 400});
    EXPECT_TRUE(view().mode & ViewMode::Perspective);
    const double distance = view().direction.length();
    type("Z\n");
    click({600, 400});
    EXPECT_NEAR(view().lensLength, 4 * start.lensLength, 1) << "the middle stands for four times";
    // In perspective the zoom changes the lens and leaves the eye where it is.
    EXPECT_NEAR(view().direction.length(), distance, 1e-6);
}

TEST_F(PointedViews, TurnAboutTheTarget)
{
    type("CA\n");
    // 150 of 600 pixels from the middle are a quarter of 180 degrees, and 200 of 400 are half of
    // 90. Both angles are 45 degrees.
    click({750, 200}); // an eighth of a turn in the plane, half way up from it
    const ZrGeVector3d seen = view().direction.normal();
    EXPECT_LT((seen - ZrGeVector3d(0.5, 0.5, std::sqrt(0.5))).length(), 0.02);
    type("CA\nO\n0\n90\n"); // back to the plan view, the other angle first
    EXPECT_NEAR(view().direction.normal().z, 1, 1e-6);
    click({600, 400});
    click({700, 400}); // to the right: the eye goes to the left
    // 400 pixels stand for 1.1 half turns, so 100 give about 49.5 degrees.
    const double angle = 1.1 * std::numbers::pi * 100 / 400;
    EXPECT_NEAR(view().direction.normal().x, -std::sin(angle), 0.02);
    type("U\n0,90\n");
    EXPECT_NEAR(view().direction.normal().x, -1, 1e-6) << "typed";
    type("nonsense\n");
    EXPECT_TRUE(hasSaid("two angles"));
    type("U\nPA\n0,0\n");
    click({700, 400});
    // 800 pixels show the height of 12, so 100 pixels are 1.5 units. The picture moves right and
    // the target left.
    EXPECT_NEAR(view().target.x, -100 * view().height / 800, 0.05);
}

TEST_F(PointedViews, AreShownByWhatIsPickedOrByAHouse)
{
    cancel();
    type("PLAN\n\nCIRCLE\n5,0,0\n0.5\nZOOM\nC\n0,0\n12\n");
    const auto isDrawnNear = [this](const Pixel& place) {
        const Imvel::Image seen = picture();
        const auto background = seen.row(5)[5];
        for (int y = place.y - 4; y <= place.y + 4; ++y)
            for (int x = place.x - 4; x <= place.x + 4; ++x)
                if (seen.row(seen.height() - 1 - y)[x] != background)
                    return true;
        return false;
    };
    // At 800 / 12 pixels to the unit, x = -2 lies 133 left of 600, and the circle's lowest point
    // 33 below 400.
    const Pixel box{466, 400}, circle{933, 433}; // left edge, and lowest point
    type("DVIEW\n5.5,0\n\n");
    EXPECT_TRUE(isDrawnNear(circle));
    EXPECT_FALSE(isDrawnNear(box));
    type("\n");
    EXPECT_TRUE(isDrawnNear(box)) << "the drawing is back";
    // Nothing is picked this time, so a house stands in for the drawing until the command ends.
    type("DVIEW\n\n");
    EXPECT_FALSE(isDrawnNear(circle));
    const Imvel::Image house = picture();
    cancel();
    EXPECT_FALSE(isPictureOf(house));
    EXPECT_TRUE(isDrawnNear(circle));
}

TEST_F(PointedViews, AreCutOnlyFromTheSideThatWasMeant)
{
    type("CL\nF\n1\n\n");
    EXPECT_TRUE(view().mode & ViewMode::FrontClipping);
    // Another direction switches the front clipping off, because its plane was set for the old
    // one.
    type("-VIEW SWISO\n");
    EXPECT_FALSE(view().mode & ViewMode::FrontClipping);
}
