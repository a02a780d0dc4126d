// Who goes back and forth between the model and a layout finds both as he left them, without waiting.
#include "display/ZrDisplay.h"
#include "modules/views/viewport_info.h"
#include "settings/preference_block.h"
#include "support/seen_colours.h"
#include "viewports/viewport_reactors.h"

class KeptSpaces : public DrawnObjects
{
protected:
    void SetUp() override
    {
        DrawnObjects::SetUp();
        prefs().ShowPrintBorder = prefs().ShowPaperMargins = prefs().ShowPaperBackground = false;
        prefs().LAYOUTREGENCTL = 2;
        addSheetViewport();
        type("ZOOM C 0,0 30\nLINE -10,0 10,0 \nTILEMODE 0\nLINE 6,1 9,1 \nTILEMODE 1\n");
        said();
    }
    void TearDown() override
    {
        prefs() = before;
        DrawnObjects::TearDown();
    }

    bool drewAnew(int tilemode) // the space as a whole
    {
        type("TILEMODE " + std::to_string(tilemode) + "\n");
        return hasSaid("Regenerating");
    }

private:
    const PreferenceBlock before = prefs();
};

TEST_F(KeptSpaces, AreThereAtOnce)
{
    for (int times = 0; times < 2; ++times) {
        EXPECT_FALSE(drewAnew(0));
        EXPECT_TRUE(isDrawnNear(3.5, 2.5)); // the model, through its viewport
        EXPECT_TRUE(isDrawnNear(7, 1));
        EXPECT_FALSE(drewAnew(1));
        EXPECT_TRUE(isDrawnNear(1, 0));
        EXPECT_FALSE(isDrawnNear(7, 1));
    }
    prefs().LAYOUTREGENCTL = 0;
    EXPECT_TRUE(drewAnew(0));
    EXPECT_TRUE(drewAnew(1));
}

// Windows may want their picture at any moment: also before the viewports of the other space are there.
TEST_F(KeptSpaces, GetNoPaperWhileTheUserGoesToASheet)
{
    struct Painter : ZrViewportReactor {
        void zrZrViewportBeginClose(ZrViewport*) override
        {
            ZrDisplay::curDisplay()->ForceUpdateDisplay(true);
        }
    } painter;
    prefs().ShowPrintBorder = true;
    const auto seen = [this] {
        std::vector<std::uint32_t> colours;
        for (const int tilemode : {0, 1, 0, 1}) {
            type("CIRCLE 0,0 1\nU\nTILEMODE " + std::to_string(tilemode) + "\n");
            for (const double x : {-14, -3, 3, 14})
                for (const double y : {-14, -3, 3, 14})
                    colours.push_back(colourAt(x, y));
        }
        return colours;
    };
    const std::vector<std::uint32_t> before = seen();
    ZrViewportReactorMgr::instance().addReactor(&painter);
    EXPECT_EQ(seen(), before);
    ZrViewportReactorMgr::instance().removeReactor(&painter);
}

// The one that was drawn before the sheet's own picture came back had stayed over it.
TEST_F(KeptSpaces, HaveOnePaper)
{
    struct Painter : ZrEdViewFinalChangeReactor {
        Painter() { zredViewFinalChangeAddReactor(this, true); }
        ~Painter() override { zredViewFinalChangeAddReactor(this, false); }
        void ViewFinalChange() override { ZrDisplay::curDisplay()->placeAids(); }
    } painter;
    prefs().ShowPrintBorder = prefs().ShowPaperMargins = prefs().ShowPaperBackground = true;
    type("TILEMODE 0\nTILEMODE 1\nTILEMODE 0\n");
    const Imvel::Image shown = painted();
    type("REGENALL\n");
    EXPECT_TRUE(shown == painted());
}

TEST_F(KeptSpaces, FollowWhatHasChangedMeanwhile)
{
    type("MOVE 1,0 \n0,0 0,5\nCIRCLE 0,-5 2\n");
    EXPECT_FALSE(drewAnew(0));
    EXPECT_FALSE(isDrawnNear(3.5, 2.5));
    EXPECT_TRUE(isDrawnNear(3.5, 3));
    EXPECT_TRUE(isDrawnNear(3, 2.2)); // the circle
    type("ERASE 7,1 \nMSPACE\nERASE 5,5 \nPSPACE\n");
    EXPECT_FALSE(drewAnew(1));
    EXPECT_FALSE(isDrawnNear(5, 5));
    EXPECT_TRUE(isDrawnNear(0, -3));
    type("U\nU\nU\nU\nU\n"); // back on the sheet, with all that was erased
    EXPECT_TRUE(isDrawnNear(7, 1));
    EXPECT_TRUE(isDrawnNear(3.5, 3));
    type("REGENALL\nTILEMODE 1\n");
    EXPECT_TRUE(isDrawnNear(5, 5));
}

// What is typed ahead changes views that nobody looks at: they are drawn once, at its end.
TEST_F(KeptSpaces, AreWholeWhenALongScriptHasEnded)
{
    for (const std::string script :
         {"TILEMODE 0\nMVIEW 5,1 9,4\nMSPACE\nZOOM 2x\nPSPACE\nZOOM 0.9x\n",
          "TILEMODE 0\nMSPACE\nVSCURRENT C\nTILEMODE 1\nTILEMODE 0\nPSPACE\nZOOM E\n",
          "-LAYOUT N Other\n-LAYOUT S Other\nMVIEW 1,1 5,4\nMSPACE\nERASE ALL \nU\nPSPACE\n",
          "-LAYOUT N Third\n-LAYOUT S Third\nMVIEW 1,1 5,4\nCTAB Other\nCIRCLE 2,2 1\nCTAB Third\n"}) {
        type(script);
        const Imvel::Image shown = painted();
        type("REGENALL\n");
        EXPECT_TRUE(shown == painted()) << script;
    }
}

// Scripts had found nothing in such views, and went on as if it were done.
TEST_F(KeptSpaces, AreDrawnWhereAScriptSelectsOrSnaps)
{
    for (const std::string step :
         {"ERASE W -11,-1 11,1 \n", "ERASE C -1,-1 1,1 \n", "ERASE 5,0 \n", "ERASE L \n"}) {
        type("-LAYOUT N Other\n-LAYOUT S Other\nMVIEW 1,1 7,4\nMSPACE\nZOOM 0.8x\n" + step);
        EXPECT_TRUE(hasSaid("1 found")) << step;
        type("U\nPSPACE\nTILEMODE 1\n-LAYOUT D Other\n");
        said();
    }
    type("-LAYOUT N Other\n-LAYOUT S Other\nMVIEW 1,1 7,4\nMSPACE\nZOOM 0.8x\n"
         "CIRCLE END 9.9,0.1 1\nLIST L \n");
    EXPECT_TRUE(hasSaid("10.0000"));
    // From the first point on a line follows the pointer.
    for (const std::string line :
         {"LINE 0,4 END 9.9,0.1 \n", "ZOOM W 0,4 0.000001,4.000001\nLINE 0,4 END 10,0 \n",
          "BOX 0,0 10,10 5\n-VIEW SWISO\nVSCURRENT H\nLINE 0,4 END 9.99,10,0.01 \n"}) {
        type("PSPACE\nERASE ALL \nMVIEW 1,1 7,4\nMSPACE\n" + line + "(entget (entlast))\n");
        EXPECT_TRUE(hasSaid("(11 10.0 ")) << line;
    }
}

TEST_F(KeptSpaces, BelongToOneLayout)
{
    type("-LAYOUT N Second\n-LAYOUT S Second\n");
    EXPECT_FALSE(isDrawnNear(7, 1));
    type("LINE 6,3 9,3 \n-LAYOUT S Model\n");
    EXPECT_TRUE(isDrawnNear(1, 0));
    type("-LAYOUT S Layout1\n");
    EXPECT_TRUE(isDrawnNear(7, 1));
    EXPECT_FALSE(isDrawnNear(7, 3));
    type("ERASE 7,1 \n"); // objects are still found
    EXPECT_FALSE(isDrawnNear(7, 1));
}

// Their sheets are drawn anew, what their viewports show of the model isn't.
TEST_F(KeptSpaces, OfSeveralLayouts)
{
    const auto drewModel = [&](const std::string& layout) {
        said();
        type("-LAYOUT S " + layout + "\n");
        return hasSaid("Regenerating model");
    };
    type("-LAYOUT N Second\n");
    EXPECT_TRUE(drewModel("Second")) << "for the first time";
    type("ERASE ALL \nMVIEW 1,1 9,7\nLINE 6,9 9,9 \n");
    for (int times = 0; times < 2; ++times) {
        EXPECT_FALSE(drewModel("Layout1"));
        EXPECT_TRUE(isDrawnNear(3.5, 2.5));
        EXPECT_TRUE(isDrawnNear(7, 1));
        EXPECT_FALSE(isDrawnNear(7, 9));
        EXPECT_FALSE(drewModel("Second"));
        EXPECT_TRUE(isDrawnNear(7, 9));
        EXPECT_FALSE(drewModel("Model"));
        EXPECT_TRUE(isDrawnNear(1, 0));
    }
    type("ERASE ALL \n"); // in the model
    EXPECT_FALSE(drewModel("Layout1"));
    EXPECT_FALSE(isDrawnNear(3.5, 2.5));
    type("ERASE 7,1 \n"); // the sheet's objects are found, and only these
    EXPECT_FALSE(isDrawnNear(7, 1));
    type("ERASE 7,9 \x1b\x1b");
    EXPECT_FALSE(drewModel("Second"));
    EXPECT_TRUE(isDrawnNear(7, 9));

    type("-LAYOUT S Layout1\nLINE 6,1 9,1 \n-LAYOUT S Second\nMSPACE\nREGEN\n");
    EXPECT_FALSE(isDrawnNear(7, 1)) << "neither sheet is part of the model";
    type("PSPACE\nLAYOUTREGENCTL 1\n");
    EXPECT_TRUE(drewModel("Layout1"));
    EXPECT_TRUE(drewModel("Second"));
}

TEST_F(KeptSpaces, GiveAScriptWhatItClicksThereThoughNobodyHasLookedYet)
{
    for (const std::string typed : {"ERASE 2,0 \n", "ERASE C 1,-1 3,1 \n", "DIST _END 0.2,0\n_END 3.8,0\n"}) {
        type("LINE 0,0 4,0 \n(setq e (entlast))\nTILEMODE 0\nMSPACE\n-LAYER N X\n\nVPLAYER F X\nC\n\n" +
             typed + "(setvar \"USERI1\" (if (and (entget e) (/= (getvar \"DISTANCE\") 4)) 1 2))\n");
        EXPECT_EQ(variable<int>(L"USERI1"), 2) << typed << said();
        type("TILEMODE 1\nERASE ALL \n");
    }
}

TEST_F(KeptSpaces, LeaveObjectsInTheirOrderThatAnotherLayoutShowsFirst)
{
    const std::string square = "SOLID -4,-4 4,-4 -4,4 4,4 \n";
    type("-LAYER\nM\nLOW\nC\n1\n\n\n" + square + "-LAYER\nM\nHIGH\nC\n5\n\n\n" + square);
    type("TILEMODE 0\n-LAYOUT\nC\nLayout1\nSecond\nMSPACE\nVPLAYER\nF\nLOW\n\n\nPSPACE\n");
    type("LAYOUTREGENCTL 1\nLAYOUTREGENCTL 2\n"); // forgets what the model's own view shows
    EXPECT_EQ(colourAt(3, 2.5), Seen::blue);
    type("-LAYOUT\nS\nSecond\n");
    EXPECT_EQ(colourAt(3, 2.5), Seen::blue);
    type("VPLAYER\nF\nHIGH\nA\n\n");
    EXPECT_EQ(colourAt(3, 2.5), Seen::red);
}
