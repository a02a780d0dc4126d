/*
 * Checks that a point clicked in the plan takes its height from the object being edited or from
 * the point it snaps to, and doesn't fall to 0. Command scripts draw curves, meshes and a helix at
 * height 3 and change them, and the heights of all that is in model space are then measured.
 */
#include "support/CurveDrafting.h"

class ClickedHeights : public CurveDrafting
{
protected:
    // Of all that is drawn; clicks in the plan lie at 0.
    std::pair<double, double> lowestAndHighest()
    {
        ZrDbExtents all;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub()) {
            ZrDbExtents one;
            // Objects without extents are passed over, so they don't distort the result.
            if (walk.impEntity()->getGeomExtents(one) == Zorv::eOk)
                all.grow(one);
        }
        return {rounded(all.minPoint().z), rounded(all.maxPoint().z)};
    }
};

// A pipe under the ceiling, a roof, a hose: in a plan nobody sees that they would fall to the floor.
TEST_F(ClickedHeights, AreThoseOfWhatIsMovedOrGetsAnotherPoint)
{
    const std::string pipe = "3DPOLY 1,1,3 5,1,3 9,1,3 \nPEDIT L E N ",
                      roof = "3DMESH 2 2 1,1,3 9,1,3 1,5,3 9,5,3 PEDIT L E N ",
                      hose = "SPLMETHOD 0 SPLINE 1,1,3 5,1,3 9,1,3 \nSPLINEDIT L ";
    // Each script is cut in two where the click belongs: "until" leads up to the question for a
    // point, "from" finishes the command.
    const struct {
        std::string until, from;
    } cases[] = {{pipe + "M ", "E\n\n"},      {pipe + "I ", "E\n\n"},
                 {roof + "M ", "E\n\n"},      {hose + "F M N ", "E E E "},
                 {hose + "V M N ", "E E E "}, {"SPLMETHOD 0 SPLINE 1,1,3 S ", "5,1,3 9,1,3 \n"},
                 {"HELIX 1,1,3 0 1 A ", ""}};
    for (const auto& [until, from] : cases) {
        newDrawing();
        type("OSMODE 0 ATTDIA 0 " + until);
        clickAt(6, 4);
        type(from);
        const auto [lowest, highest] = lowestAndHighest();
        // The helix may reach further: its axis lies level at 3 and its end radius is 1, which
        // gives 3 - 1 = 2 to 3 + 1 = 4.
        EXPECT_GE(lowest, until.starts_with("HELIX") ? 2 : 3) << until << said();
        EXPECT_LE(highest, until.starts_with("HELIX") ? 4 : 3) << until;
        EXPECT_EQ(prompt(), "Command: ") << until << said();
        close();
    }
}

TEST_F(ClickedHeights, AreThoseOfWhatTheySnapTo)
{
    // The edited vertex lies at height 3, yet END catches the line's end at 9, and this height
    // wins.
    type("OSMODE 0 LINE 7,4,9 8,4,9 \n3DPOLY 1,1,3 5,1,3 9,1,3 \nPEDIT L E N M END 7,4\nE\n\nLIST L \n");
    EXPECT_TRUE(hasSaid("Z=9.0000"));
}
