// Layers that look otherwise in single viewports of a layout.
#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbViewport.h"
#include "drawcontext/ZrGiStyleManager.h"
#include "properties/layer_names.h"
#include "properties/viewport_layers.h"
#include "runtime/ZrPoint.h"
#include "settings/preference_block.h"
#include "support/seen_colours.h"
#include "viewports/layout_viewports.h"
#include "viewports/ZrViewport.h"
#include "window/viewport_services.h"

// Two viewports show the same field on layer A: the left one on the sheet, and its copy.
class ViewportLooks : public DrawnObjects
{
protected:
    // Sheet coordinates of the spot that is sampled. The copy lies 5 units to the right, so the
    // same spot of the field is at 3.5 + 5 = 8.5 there.
    static constexpr double left = 3.5, right = 8.5, middle = 2.5;

    void SetUp() override
    {
        DrawnObjects::SetUp();
        prefs().ShowPrintBorder = prefs().ShowPaperMargins = prefs().ShowPaperBackground = false;
        addSheetViewport();
        // Both layers start out yellow (colour 2). SOLID takes its third point opposite the first,
        // so this order fills a rectangle of 20 by 10 instead of a bow tie. Layer B stays empty
        // until a block is inserted on it.
        type("-LAYER N A,B\nC 2\nA,B\n\nSOLID -10,-5 10,-5 -10,5 10,5\n\nCHPROP L\n\nLA A\n\n");
        // The point 1,3 picks the viewport by its edge. The copy's edge is therefore at 6,3, and
        // the tests pick it there.
        type("TILEMODE 0\nCOPY 1,3 \n0,0 5,0\n\n");
    }
    // The override mode and the preferences outlive a drawing, so both go back to where they were
    // before the base class cleans up.
    void TearDown() override
    {
        set(L"VPLAYEROVERRIDESMODE", 1);
        prefs() = before;
        DrawnObjects::TearDown();
    }

    using Colours = std::pair<std::uint32_t, std::uint32_t>;
    // The first colour is that of the left viewport, the second that of its copy; the expected
    // pairs below rely on this order.
    Colours seen() { return {colourAt(left, middle), colourAt(right, middle)}; }

private:
    // Filled when the fixture is constructed, which GoogleTest does before it calls SetUp, so it
    // holds the values from before SetUp changes them.
    const PreferenceBlock before = prefs();
};

TEST_F(ViewportLooks, RestoredLayersLookSoInAllViewsWhichIsTold)
{
    const std::string restore = "-LAYER A R ONE\n\n\n", told = "in all views";
    // State ONE is saved while A is yellow. Then the layer itself turns green, which changes both
    // viewports.
    type("MSPACE\n-LAYER A S ONE\n\n\n\n-LAYER C 3\nA\n\n");
    // The returned text is dropped on purpose: the call is there so that the next check looks at
    // what is said from here on.
    said();
    type(restore);
    EXPECT_TRUE(hasSaid(told));
    EXPECT_EQ(seen(), Colours(Seen::yellow, Seen::yellow));
    // This time C, the current viewport, is answered. The other one is yellow already, so
    // restoring changes nothing there and no message is due.
    type("VPLAYER C 3\nA\nC\n\n");
    said();
    type(restore);
    EXPECT_FALSE(hasSaid(told)) << "only this view had changed";
    EXPECT_EQ(seen(), Colours(Seen::yellow, Seen::yellow));
    // In the model tab the same restore has to stay silent too.
    type("PSPACE\nTILEMODE 1\n");
    said();
    type(restore);
    EXPECT_FALSE(hasSaid(told));
}

TEST_F(ViewportLooks, ComeBackWithTheLayerStateThatWasSavedThere)
{
    type("MSPACE\nVPLAYER C 1\nA\nC\n\n");
    // Kept as a pair and not spelled out, because which of the two viewports MSPACE makes current
    // doesn't matter here.
    const Colours saved = seen();
    type("-LAYER A S ONE\n\n\n\nVPLAYER C 3\nA\nC\n\n");
    // Without this check the test would also pass if neither the second override nor the restore
    // did anything.
    EXPECT_NE(seen(), saved);
    type("-LAYER A R ONE\n\n\n");
    EXPECT_EQ(seen(), saved);
}

TEST_F(ViewportLooks, ColoursAreOverriddenAndTakenBack)
{
    EXPECT_EQ(seen(), Colours(Seen::yellow, Seen::yellow));
    // S asks for viewports, and 1,3 picks the left one. So one colour changes and the other must
    // stay.
    type("VPLAYER C 1\nA\nS\n1,3\n\n\n");
    EXPECT_EQ(seen(), Colours(Seen::red, Seen::yellow));
    // An empty answer in place of a layer name leads to picking an object. C 3 and REM C run
    // within one command, and the removal also has to reach the red override set before.
    type("MSPACE\nVPLAYER C 3\n\nL\n\nA\nREM C\n\nL\n\nA\n\nPSPACE\n"); // the layer of that object
    EXPECT_EQ(seen(), Colours(Seen::yellow, Seen::yellow));
    // Three steps back for MSPACE, VPLAYER and PSPACE. The red seen after the next command shows
    // that the override has returned.
    type("U\nU\nU\n");
    type("-LAYER C 3\nA\n\n"); // elsewhere the layer's own colour goes on counting
    EXPECT_EQ(seen(), Colours(Seen::red, Seen::green));
    // The field is picked by its upper edge at y = 5 and moved by 1. It is drawn anew but still
    // covers the sampled spots, so the override must hold for changed objects as well.
    type("MSPACE\nMOVE 0,5 \n0,0 0,1\nPSPACE\n");
    EXPECT_EQ(seen(), Colours(Seen::red, Seen::green));

    // Mode 0 ignores the overrides without deleting them, as the red that returns with mode 1
    // proves.
    type("VPLAYEROVERRIDESMODE 0\n");
    EXPECT_EQ(seen(), Colours(Seen::green, Seen::green));
    type("VPLAYEROVERRIDESMODE 1\n");
    EXPECT_EQ(seen(), Colours(Seen::red, Seen::green));
    type("ERASE 6,3 \nCOPY 1,3 \n0,0 5,0\n\n"); // a copied viewport sees layers as its original does
    EXPECT_EQ(seen().second, Seen::red);

    // By now both viewports have the red override. Removing it everywhere lets the layer's own
    // green through, and one U brings both back.
    type("VPLAYER REM C A\nA\n\n");
    EXPECT_EQ(seen(), Colours(Seen::green, Seen::green));
    type("U\n");
    EXPECT_EQ(seen(), Colours(Seen::red, Seen::red));
    type("VPLAYER R A\nA\n\n");
    EXPECT_EQ(seen(), Colours(Seen::green, Seen::green));
    // VPLAYEROVERRIDES has to report 0 in the model tab.
    type("TILEMODE 1\n");
    EXPECT_EQ(variable<int>(L"VPLAYEROVERRIDES"), 0);
}

// What seems to vanish was drawn. Each viewport says so once, and only where it is so.
TEST_F(ViewportLooks, TellWhoDrawsWhereHisLayerIsFrozen)
{
    // Earlier output is dropped before typing, so the result tells about this one command and not
    // about a notice given before.
    const auto isToldBy = [this](const char* typed) {
        said();
        type(typed);
        return hasSaid("isn't seen here");
    };
    // A becomes the current layer and is then frozen in viewport 2 alone, so whatever is drawn
    // next lands on a layer that is hidden there.
    type("-LAYER S A\n\nMSPACE\nCVPORT 2\nVPLAYER F A\nC\n\n");
    EXPECT_TRUE(isToldBy("LINE 0,0 1,1 \n"));
    EXPECT_FALSE(isToldBy("LINE 0,0 1,2 \n"));
    EXPECT_FALSE(isToldBy("CVPORT 3\nLINE 0,0 1,3 \n"));
    // Freezing A in viewport 3 too makes the notice due there, although viewport 2 has already
    // given its own.
    EXPECT_TRUE(isToldBy("VPLAYER F A\nC\n\nCIRCLE 0,0 1\n"));
}

// "All" are those of this sheet for looks, and those of each sheet for what is hidden.
TEST_F(ViewportLooks, TellWhatHappensToOtherSheets)
{
    // Copying the sheet gives a second one, Plan, with viewports of its own.
    type("-LAYOUT C Layout1\nPlan\n");
    said();
    type("VPLAYER C 1\nA\nA\n\n");
    EXPECT_TRUE(hasSaid("Viewports of other sheets stay as they are: Plan."));
    type("VPLAYER F A\nA\n\n");
    // Taken as text because the order counts as well: the search for "Regenerating" starts at the
    // notice, so one that was printed earlier does no harm.
    const std::string told = said();
    const std::size_t others = told.find("Viewports of other sheets were among them: Plan.");
    EXPECT_NE(others, told.npos);
    EXPECT_EQ(told.find("Regenerating", others), told.npos) << "that would push it away";
}

// It keeps what it hides only from then on.
TEST_F(ViewportLooks, ReachASheetThatIsNew)
{
    // With its viewports erased, the new sheet holds just a solid drawn on the paper. C then means
    // the sheet itself, and 2,2 is the middle of the solid.
    type("-LAYOUT N Plan\n-LAYOUT S Plan\nERASE ALL\n\n-LAYER S A\n\nSOLID 1,1 3,1 1,3 3,3\n\n");
    type("VPLAYER C 1\nA\nC\n\n");
    EXPECT_EQ(colourAt(2, 2), Seen::red);
    type("-LAYOUT N Section\n-LAYOUT S Section\nERASE ALL\n\nSOLID 1,1 3,1 1,3 3,3\n\nVPLAYER F A\nC\n\n");
    EXPECT_EQ(colourAt(2, 2), Seen::nothing);
    // One step back undoes the freezing. The solid is yellow and not red, so the override made on
    // Plan hasn't come along to Section.
    type("U\n");
    EXPECT_EQ(colourAt(2, 2), Seen::yellow);
}

// What is by block looks as the layer of its reference does there.
TEST_F(ViewportLooks, ReachIntoBlocks)
{
    // The solid on layer A takes its colour from its block reference, which lies on layer B.
    type("TILEMODE 1\nCHPROP L\n\nC BYBLOCK\n\n-BLOCK FIELD\n0,0 L\n\n-LAYER S B\n\n-INSERT FIELD\n0,0 1 1 "
         "0\n");
    // Blue for A must have no effect, since the colour comes from the layer of the reference, and
    // that is still yellow.
    type("TILEMODE 0\nVPLAYER C 5\nA\nA\n\n");
    EXPECT_EQ(seen(), Colours(Seen::yellow, Seen::yellow));
    type("VPLAYER C 1\nB\nS\n1,3\n\n\n");
    EXPECT_EQ(seen(), Colours(Seen::red, Seen::yellow));
    // Typed on the sheet, so the current viewport is the sheet itself and what its viewports show
    // must not change.
    type("VPLAYER F A\nC\n\n");
    EXPECT_TRUE(hasSaid("its viewports stay"));
    type("VPLAYER F A\nS\n1,3\n\n\n"); // the part lies there, its reference doesn't
    EXPECT_EQ(seen(), Colours(Seen::nothing, Seen::yellow));
    type("VPLAYER T A\nA\n\n");
    EXPECT_EQ(seen(), Colours(Seen::red, Seen::yellow));
}

// Also copies that are dragged, while they are.
TEST_F(ViewportLooks, ReachIntoDrags)
{
    ZrPoint<int> places[2]; // above the field
    // Converted while the sheet is still shown, before the script enters MSPACE. The places are
    // 3.0,3.3 and 8.0,3.3 on the sheet, where just the turned field will reach.
    inApplication([&] {
        for (const int i : {0, 1})
            places[i] = GetCurVP()->displayToPixel({(i ? right : left) - 0.5, middle + 0.8});
    });
    // ORTHOMODE holds the angle at a right one wherever exactly the pointer is. The field of 20 by
    // 10 then stands upright and covers both places.
    type("VPLAYER C 1\nA\nS\n1,3\n\n\nMSPACE\nCVPORT 2\nORTHOMODE 1\nROTATE 0,5 \n0,0\n");
    const int height = pictureHeight();
    const auto seenInDrag = [&] {
        constexpr int beside = 10; // pointer and rubber line lie over what is dragged
        // Pixel counts y from the bottom, while the rows of a picture count from the top, hence
        // height - 1 - y.
        move(Pixel{places[0].x + beside, height - 1 - places[0].y + beside});
        const Imvel::Image shown = picture();
        // The mask drops the topmost byte, so that the pixel can be compared with the Seen
        // colours.
        const auto colourIn = [&](int i) { return shown.row(places[i].y)[places[i].x] & 0xFFFFFF; };
        return Colours(colourIn(0), colourIn(1));
    };
    EXPECT_EQ(seenInDrag(), Colours(Seen::red, Seen::yellow));
    cancel();
    type("PSPACE\nVPLAYER F A\nS\n6,3\n\n\nMSPACE\nCVPORT 2\nROTATE 0,5 \n0,0\n");
    // These colours come from the raw picture, where bare paper is white and not Seen::nothing.
    EXPECT_EQ(seenInDrag(), Colours(Seen::red, Seen::white)); // the sheet
    cancel();
    set(L"ORTHOMODE", 0);
}

TEST_F(ViewportLooks, LinesAreDashedWideOrPaleThere)
{
    type("TILEMODE 1\nERASE ALL\n\n-LAYER S A\n\nLINE -10,0 10,0 \nLWDISPLAY 1\nTILEMODE 0\n");
    // The length of the range chooses the direction: 0.8 is walked along the line, 0.4 across it.
    // Steps of 0.01 give about 80 and 40 samples.
    const auto drawn = [&](double x, double from, double to) { // steps with ink, along the line or across it
        int found = 0;
        for (double y = from; y < to; y += 0.01)
            found +=
                colourAt(x + (to - from > 0.5 ? y : 0), middle + (to - from > 0.5 ? 0 : y)) != Seen::nothing;
        return found;
    };
    const auto along = [&](double x) { return drawn(x - 0.5, -0.4, 0.4); };
    const auto across = [&](double x) { return drawn(x, -0.2, 0.2); };
    // Measured before any override, as the yardstick for both viewports.
    const int whole = along(right), thin = across(right);
    type("VPLAYER L DASHED\nA\nS\n1,3\n\n\n");
    EXPECT_LT(along(left), whole);
    EXPECT_EQ(along(right), whole);
    // The linetype override goes first, so that the line is whole again and the width is judged by
    // itself.
    type("VPLAYER REM L A\nA\nLW 2.11\nA\nS\n1,3\n\n\n");
    EXPECT_EQ(along(left), whole);
    EXPECT_GT(across(left), 2 * thin);
    EXPECT_EQ(across(right), thin);
    type("VPLAYER REM A A\nA\nTR 60\nA\nS\n1,3\n\n\n");
    EXPECT_NE(colourAt(left, middle), colourAt(right, middle));
}

TEST_F(ViewportLooks, ApplicationsFreezeAndDrawAnew)
{
    inCommand([&] {
        ZrArray<ZrDbObjectId> layers;
        layers.append(layerNamed(L"A"));
        const ZrDbObjectId viewport = vportEntityId(curDwg, 2);
        // A layer's id in place of a viewport's must be refused.
        EXPECT_EQ(zredVPLayer(layers[0], layers, ZrDb::kVpFreeze), Zorv::eBadArgument);
        EXPECT_EQ(zredVPLayer(viewport, layers, ZrDb::kVpFreeze), Zorv::eOk);
    });
    EXPECT_EQ(seen(), Colours(Seen::nothing, Seen::yellow));
    inCommand([&] {
        ZrArray<ZrDbObjectId> layers;
        layers.append(layerNamed(L"A"));
        const ZrDbObjectId viewport = vportEntityId(curDwg, 2);
        EXPECT_EQ(zredVPLayer(viewport, layers, ZrDb::kVpThaw), Zorv::eOk);
        // The temporary pointer closes the layer at the end of this statement, before the layers
        // are regenerated below.
        ZrDbObjectPointer<ZrDbLayerTableRecord>(layers[0], ZrDb::kForWrite)
            ->setColor(ZrCmColor::fromIndex(1), viewport);
        zredRegenLayers(layers, 0);
        zredRegenLayersForOneVP(layers, viewport, 0, true);
    });
    EXPECT_EQ(seen(), Colours(Seen::red, Seen::yellow));
}

TEST(StyleManager, AsksProvidersInTheirOrder)
{
    struct Provider : ZrGiStyleProvider {
        Provider(Kind kind, bool takesPart) : ZrGiStyleProvider(kind), takesPart(takesPart) {}
        ZrGiStyleEngine* getStyleEngine(ZrGiContext*) override { return nullptr; }
        bool willParticipate(ZrGiContext*) override { return takesPart; }
        // Strictly less, so of two providers of the same kind neither comes before the other.
        bool priorTo(const ZrGiStyleProvider* other) const override { return kind() < other->kind(); }
        bool takesPart;
    };
    ZrGiStyleManager manager;
    Provider plots(ZrGiStyleProvider::Kind::PlotStyles, true),
        others(ZrGiStyleProvider::Kind::PlotStyles, true);
    EXPECT_FALSE(manager.getStylizer());
    EXPECT_FALSE(manager.Register(nullptr));
    EXPECT_TRUE(manager.Register(&plots));
    // Registering succeeds, but as it isn't prior to the first, the first stays. That is why
    // taking this one out fails and taking out the first works.
    EXPECT_TRUE(manager.Register(&others)); // as good as the first
    EXPECT_FALSE(manager.UnRegister(&others));
    EXPECT_TRUE(manager.UnRegister(&plots));
}
