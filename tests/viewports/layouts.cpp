// Sheets, and the viewports on them that show the model.
#include "application/current_drawing.h"
#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbText.h"
#include "database/ZrDbViewport.h"
#include "display/pixel_conversions.h"
#include "host/application.h"
#include "modules/views/sheet_outlines.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "regeneration/ZrScandr.h"
#include "runtime/utf8.h"
#include "runtime/ZrPoint.h"
#include "settings/preference_block.h"
#include "support/Drafting.h"
#include "support/pixels.h"
#include "support/temporary_folder.h"

#include "viewports/current_paper.h"
#include "viewports/layout_viewports.h"
#include "viewports/open_layouts.h"
#include "viewports/viewport_borders.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"
#include <cmath>
#include <iomanip>
#include <sstream>

// Tests of sheets, most of them typed as a user would type them and judged by variables, messages
// or pixels. Each one starts in the model. The viewport has its middle at 3,2.5 and a scale of 3 /
// 30, so a model point x,y is seen at 3 + x / 10, 2.5 + y / 10 on the sheet. The line from -10,0
// to 10,0 therefore runs from 2,2.5 to 4,2.5 there, which is what many of the numbers below rest
// on.
class Layouts : public Drafting
{
protected:
    // On the sheet from 1,1 to 5,4 lies a viewport that shows 30 units of the model's height, around 0,0.
    // Nothing is shown of the paper itself.
    void SetUp() override
    {
        Drafting::SetUp();
        // Whatever is drawn of the paper would count as drawn for isDrawnAt, which knows nothing
        // but a background and what differs from it.
        prefs().ShowPrintBorder = prefs().ShowPaperMargins = prefs().ShowPaperBackground = false;
        addSheetViewport();
        type("LINE -10,0 10,0 \n");
    }

    void TearDown() override
    {
        // The preferences are shared by the whole program, so they are put back even for tests
        // that change more of them than SetUp does.
        prefs() = before;
        Drafting::TearDown();
    }

    // Looks at the pixel of that point and at those above and below it, so a level line may be off
    // by one pixel. Across there is no such tolerance: upright lines have to hit the column. A
    // point outside of the picture is a failure of its own, or an EXPECT_FALSE would pass for the
    // wrong reason.
    bool isDrawnAt(double x, double y) // of the current viewport
    {
        const Imvel::Image seen = picture();
        ZrPoint<int> place;
        EXPECT_TRUE(CCvPixel::worldToPixel(0, {x, y, 0}, place));
        // One row is kept free at the top and at the bottom, as the loop below also reads the rows
        // beside the place.
        const int last = seen.height() - 2;
        if (place.x < 0 || place.x >= seen.width() || place.y < 1 || place.y > last) {
            ADD_FAILURE() << x << ", " << y << " can't be seen";
            return false;
        }
        // This corner stands for the empty background. A test that draws something over it turns
        // the answers round.
        const std::uint32_t background = seen.row(5)[5];
        for (int dy = -1; dy <= 1; ++dy)
            if (seen.row(place.y + dy)[place.x] != background)
                return true;
        return false;
    }

    // The names follow each other without a separator, which does for tests that expect one layer
    // or none.
    std::string frozenHere() // layers in the current viewport
    {
        const ZrDbObjectPointer<ZrDbViewport> entity(GetCurVP()->vportEntityId());
        std::string names;
        for (const ZrDbObjectId layer : entity->getFrozenLayerList())
            names += zr::toUtf8(ZrDbSymbolUtilities::getSymbolName(layer));
        return names;
    }

private:
    // Copied while the fixture is constructed, which is before SetUp changes anything.
    const PreferenceBlock before = prefs();
};

TEST_F(Layouts, LetEnterRepeatWhatWasDoneBeforeAClickOnTheirTab)
{
    type("CIRCLE 5,5 1\n");
    // The switch goes through the host, as a click on the tab does, and not through a typed
    // command. So Enter still has CIRCLE to repeat, also after that was cancelled.
    EXPECT_TRUE(host().layouts().switchTo(L"Layout1"));
    type("\n");
    EXPECT_TRUE(prompt().starts_with("Center")) << prompt();
    cancel();
    type("\n");
    EXPECT_TRUE(prompt().starts_with("Center")) << prompt();
}

TEST_F(Layouts, ShowTheModelThroughTheirViewports)
{
    type("TILEMODE 0\n");
    EXPECT_EQ(variable<int>(L"CVPORT"), 1);
    EXPECT_TRUE(isDrawnAt(3.5, 2.5)); // the line, a tenth as long
    EXPECT_FALSE(isDrawnAt(4.5, 2.5));
    EXPECT_TRUE(isDrawnAt(1, 3)); // the border

    // The window brings the sheet closer, so that a tenth of a unit is clearly more than the pixel
    // of tolerance in isDrawnAt.
    type("LINE 6,1 9,1 \nZOOM 1,1 4,3 "); // on the sheet
    EXPECT_TRUE(isDrawnAt(3.5, 2.5));
    EXPECT_FALSE(isDrawnAt(3.5, 2.6));

    type("LINE 2,2 2,3 \n"); // over the viewport
    EXPECT_TRUE(isDrawnAt(2, 2.7));

    type("MSPACE\n");
    EXPECT_EQ(variable<int>(L"CVPORT"), 2);
    // Within the viewport coordinates are those of the model, so this is a point on the same line
    // as 3.5,2.5 before.
    EXPECT_TRUE(isDrawnAt(5, 0));
    type("ZOOM 2x\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 15, 1e-9);
    type("CIRCLE 0,-3 1\nPSPACE\n");
    EXPECT_EQ(variable<int>(L"CVPORT"), 1);
    // At a height of 15 the scale is 3 / 15. The circle has its centre at 3,1.9 and a radius of
    // 0.2, so this is its lowest point.
    EXPECT_TRUE(isDrawnAt(3, 1.7));

    type("TILEMODE 1\nZOOM E\n");
    EXPECT_EQ(variable<int>(L"CVPORT"), 2);
    // The circle was drawn through the viewport but belongs to the model, where this is its
    // rightmost point.
    EXPECT_TRUE(isDrawnAt(1, -3));
    EXPECT_FALSE(isDrawnAt(7, 1)); // it lies on the sheet
    type("TILEMODE 0\nMSPACE\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 15, 1e-9); // as it was left

    // The window is far from the viewport, so MSPACE would lead to something that can't be seen
    // and has to say so.
    type("PSPACE\nZOOM -90,-90 -80,-80\nMSPACE\n");
    EXPECT_TRUE(hasSaid("outside of the view"));
    // The quotes belong to the typing and not to the name.
    type("CTAB \"Model\"\n");
    EXPECT_EQ(variable<std::string>(L"CTAB"), "Model");
}

TEST_F(Layouts, LookAsBeforeToWhoComesBackIntoAViewport)
{
    // CVPORT 2 makes a certain one of the two current. The comparison includes how the current
    // viewport is marked, not just what both show.
    type("TILEMODE 0\nERASE ALL \nMVIEW 1,1 4,4\nMVIEW 5,1 8,4\nMSPACE\nCVPORT 2\n");
    const Imvel::Image before = picture();
    type("TILEMODE 1\nTILEMODE 0\n");
    EXPECT_EQ(picture(), before);
}

TEST_F(Layouts, KeepTheScaleOfViewportsWhenMoreIsTakenBackAtOnce)
{
    type("TILEMODE 0\nCIRCLE 1,1 0.1\n-BLOCK Dot\n0,0 L \n-INSERT Dot\n2,2 1 1 0\nMSPACE\n");
    const double before = variable<double>(L"VIEWSIZE");
    // UNDO 2 takes back SCALE and the new definition of Dot in one go. SCALE had also halved the
    // viewport on the sheet, so its size and its view have to return together.
    type("PSPACE\nCIRCLE 1,1 0.2\n-BLOCK Dot\nY\n0,0 L \nSCALE ALL  0,0 0.5\nUNDO 2\nMSPACE\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), before, 1e-9);
}

TEST_F(Layouts, KeepWhatTheirViewportsShowHoweverMuchIsTakenBackAndRedone)
{
    // Puts the state of the viewports into one line of text: which is current, and for each its
    // height, direction, style, grid and icon. Three decimals keep the noise of rounding out. The
    // sheet's own viewport is left out of the list.
    const auto viewports = [] {
        std::ostringstream all;
        all << std::fixed << std::setprecision(3) << GetCurVP()->windowNumber();
        for (const ZrDbObjectId id : viewportsOfLayout()) {
            const ZrDbObjectPointer<ZrDbViewport> entity(id);
            const ZrGeVector3d from = entity->viewDirection();
            if (!isSheetItself(entity.object()))
                all << " [" << entity->number() << ": " << entity->viewHeight() << " from " << from.x << ","
                    << from.y << " style " << entity->visualStyle().handle().value() << " grid "
                    << entity->gridEnabled() << " icon " << entity->iconEnabled() << "]";
        }
        return all.str();
    };
    constexpr const char* steps[] = {"MVIEW 5,1 9,4\n", "MSPACE\n", "VPOINT -1,-1.5,1\n", "VSCURRENT C\n",
                                     "GRID ON\n",       "PSPACE\n", "TILEMODE 1\n",       "TILEMODE 0\n",
                                     "MVIEW 1,5 4,7\n", "MSPACE\n", "ZOOM 1/4XP\n",       "UCSICON OFF\n",
                                     "ZOOM 0.5\n",      "PSPACE\n"};
    // The line is dashed and oblique so that small differences in scale or place show in its
    // pixels. ERASE ALL also takes the fixture's viewport, so the steps start on an empty sheet.
    type("-LINETYPE L DASHED\n\nS DASHED\n\nLINE -10,-7 10,6 \nTILEMODE 0\nERASE ALL \n");
    std::vector<std::string> states{viewports()};
    for (const char* step : steps) {
        type(step);
        // Entry n is the state after n steps, with the empty sheet as entry 0. That works as long
        // as each step is one command and so one step of undo.
        states.push_back(viewports());
    }
    const Imvel::Image before = painted();
    for (std::size_t back = 1; back <= std::size(steps); ++back) {
        type("UNDO " + std::to_string(back) + "\n");
        // After 14 steps there are 15 states; one step back has to match entry 13, and 14 steps
        // back entry 0.
        EXPECT_EQ(viewports(), states[states.size() - 1 - back]) << back << " steps back";
        // Redo goes to the end each time, so each round starts from the same last state and errors
        // of one round would show in the next.
        type("MREDO A\n");
        EXPECT_EQ(viewports(), states.back()) << back << " steps back and forth";
        EXPECT_TRUE(painted() == before) << back << " steps back and forth";
    }
}

TEST_F(Layouts, AreLeftAndEnteredByUndo)
{
    // U takes back the change to the sheet alone. The zoom in the model before it stays.
    type("ZOOM E\nTILEMODE 0\nU\n");
    EXPECT_TRUE(isTileModeOn());
    EXPECT_TRUE(isDrawnAt(5, 0));
    type("REDO\n");
    EXPECT_FALSE(isTileModeOn());
    EXPECT_TRUE(isDrawnAt(3.5, 2.5));
}

TEST_F(Layouts, AreEnteredAgainInTheViewportThatTheUserWorkedIn)
{
    // Six commands are taken back at once, from CVPORT 5 to TILEMODE 0, and one REDO brings them
    // all again. The U after it takes back just CVPORT 5, which leaves 3 as the current viewport.
    type("TILEMODE 0\nERASE ALL \nMVIEW 4 F\nMSPACE\nCVPORT 3\nCVPORT 5\nUNDO 6\n");
    EXPECT_TRUE(isTileModeOn());
    type("REDO\n");
    EXPECT_EQ(variable<int>(L"CVPORT"), 5);
    type("U\n");
    EXPECT_EQ(variable<int>(L"CVPORT"), 3);
}

// Coming back to the model evaluates the field.
TEST_F(Layouts, AreEnteredAgainByRedoAlsoWhereTextsFollowTheDrawing)
{
    // LTSCALE 3 leaves the text with an old value until its field is evaluated. The group makes a
    // single step of the change of layout, so if that evaluation were recorded as a new change,
    // nothing would be left to redo.
    type("TEXT 1,1 1 0 %<\\ZrVar LTSCALE>%\n\nLTSCALE 3\nUNDO BEgin\n-LAYOUT S Layout1\nUNDO End\nU\n");
    EXPECT_EQ(variable<std::string>(L"CTAB"), "Model");
    type("REDO\n");
    EXPECT_EQ(variable<std::string>(L"CTAB"), "Layout1");
}

// Redo goes through the sheet, the model and the sheet again.
TEST_F(Layouts, AreSeenWholeAfterRedoThatPassesThroughThem)
{
    type("-LAYOUT S Layout1\nMODEL\n-LAYOUT S Layout1\n");
    const Imvel::Image before = painted();
    // The three changes of space are redone in one command, and no REGENALL follows: the picture
    // has to be whole by itself.
    type("UNDO 3\nMREDO A\n");
    EXPECT_TRUE(before == painted());
}

// No viewport was there to draw it when it was made, or when redo made it again.
TEST_F(Layouts, ShowObjectsOfTheModelInLaterViewports)
{
    // Group 410 puts the line into the model although a sheet is in front. It stands upright at x
    // = 0, so it is seen at 3,2 to 3,3.
    constexpr const char* make = "(entmake '((0 . \"LINE\") (10 0 -5 0) (11 0 5 0) (410 . \"Model\")))";
    // UNDO B goes back to the mark of UNDO M, and MREDO A makes everything again. The last two U
    // take back REGENALL and ERASE ALL, after which the old viewport has to show a line that was
    // made while it wasn't being looked at.
    type("UNDO M\nTILEMODE 0\nMVIEW 6,1 9,4\nMSPACE\nDVIEW ALL  CL F 0 \nPSPACE\n" + std::string(make) +
         "\nERASE ALL \nREGENALL\nUNDO B\nMREDO A\nU\nU\n");
    EXPECT_TRUE(isDrawnAt(3, 2.8));

    // One expression makes the line and turns to the sheet, which has been emptied before. So no
    // viewport shows the model between the two, and the one added afterwards has to find the line
    // by itself.
    type("ERASE ALL \nTILEMODE 1\nERASE L \n(progn " + std::string(make) + " (setvar \"TILEMODE\" 0))\n");
    addSheetViewport();
    type("REDRAW\n");
    EXPECT_TRUE(isDrawnAt(3, 2.8));
}

TEST_F(Layouts, ShowWhatWasCutOffAgainOnceAClippingPlaneIsTakenBack)
{
    for (const char* const place : {"TILEMODE 1\n", "-LAYOUT S Layout1\nMSPACE\n"}) {
        type(std::string("CIRCLE 0,0,3 2\n") + place + "VPOINT -1,-1.5,1\nZOOM C 0,0,0 14\nREGENALL\n");
        // Taken after REGENALL, so it is the full picture. After U nothing is regenerated by
        // command: taking the plane back has to bring everything that it cut off.
        const Imvel::Image whole = painted();
        for (const char* const cut : {"F 1", "B -1"}) {
            type(std::string("DVIEW ALL  CL ") + cut + " \n");
            EXPECT_FALSE(whole == painted()) << place << cut;
            type("U\n");
            EXPECT_TRUE(whole == painted()) << place << cut;
        }
    }
}

TEST_F(Layouts, AreSeenWholeWhereAnotherOneWasDeleted)
{
    // Both layouts are deleted from the model, so TILEMODE 0 has to enter a sheet other than the
    // one it knew. Its first picture is compared with one drawn from scratch.
    type("TILEMODE 0\nTILEMODE 1\n-LAYOUT D Layout1\n-LAYOUT D Layout2\nTILEMODE 0\n");
    const Imvel::Image shown = painted();
    type("TILEMODE 1\nTILEMODE 0\nREGENALL\n");
    EXPECT_TRUE(shown == painted());
}

TEST_F(Layouts, AreEnteredByDoubleClicks)
{
    type("CTAB Layout1\n");
    // Both places are worked out while the sheet is current. Once inside the viewport the same
    // coordinates would mean points of the model.
    ZrPoint<int> inside, outside;
    ASSERT_TRUE(CCvPixel::worldToGdi({3, 3.5, 0}, inside));
    ASSERT_TRUE(CCvPixel::worldToGdi({8, 3.5, 0}, outside));
    doubleClick({inside.x, inside.y});
    EXPECT_EQ(variable<int>(L"CVPORT"), 2);
    // A second double click inside must neither leave the viewport nor enter another.
    doubleClick({inside.x, inside.y});
    EXPECT_EQ(variable<int>(L"CVPORT"), 2);
    doubleClick({outside.x, outside.y});
    EXPECT_EQ(variable<int>(L"CVPORT"), 1);
}

TEST_F(Layouts, KeepTheViewOfLockedViewports)
{
    type("TILEMODE 0\n");
    const double sheet = variable<double>(L"VIEWSIZE");
    type("MSPACE\nZOOM 0.5xp\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 6, 1e-9); // 3 units of the sheet
    inCommand([] {
        const ZrDbObjectPointer<ZrDbViewport> entity(GetCurVP()->vportEntityId(), ZrDb::kForWrite);
        entity->setLocked();
    });
    said();
    // The lock holds the view of the model, so the zoom goes to the sheet around it. The user
    // stays inside the viewport.
    type("ZOOM 2x\n");
    EXPECT_TRUE(hasSaid("locked"));
    EXPECT_EQ(variable<int>(L"CVPORT"), 2);
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 6, 1e-9);
    type("ZOOM 1/100xp\nZOOM C 0,0 1/100xp\n");
    EXPECT_EQ(variable<int>(L"CVPORT"), 2) << "on a sheet as small as that he couldn't come back";
    // The whole view is kept for comparison, so a changed centre or direction would show as well
    // as another height.
    const pview before = GetCurVP()->to_pview();
    wheel({600, 400}, 1);
    drag({600, 400}, {500, 450}, MouseButton::Middle);
    type("VPOINT\nPLAN\n");
    EXPECT_TRUE(isPviewIdentical(GetCurVP()->to_pview(), before));
    type("PSPACE\n");
    // ZOOM 2x has halved the sheet's view and the wheel has brought it still closer, hence less
    // than half.
    EXPECT_LT(variable<double>(L"VIEWSIZE"), sheet / 2);
}

TEST_F(Layouts, ShowTheModelInsideOfOutlines)
{
    type("TILEMODE 0\nCIRCLE 3,2.5 0.5\n");
    ASSERT_TRUE(isDrawnAt(3.8, 2.5));
    inCommand([&] {
        ZrDbObjectId viewport, circle;
        ZrDbQuickSpaceIterator walk;
        // Sorts what lies on the sheet: number 1 is the viewport of the sheet itself, another
        // viewport is the one wanted, and what is no viewport at all is the circle.
        for (walk.setSpace(database()->paperSpaceId()); walk.currentStub(); walk.nextStub())
            if (const auto* const entity = ZrDbViewport::cast(walk.impEntity()); !entity)
                circle = walk.currentStub();
            else if (entity->number() != 1)
                viewport = walk.currentStub();
        const ZrDbObjectPointer<ZrDbViewport> entity(viewport, ZrDb::kForWrite);
        EXPECT_EQ(entity->setNonRectClipEntityId(circle), Zorv::eOk);
        EXPECT_EQ(entity->setNonRectClipOn(), Zorv::eOk);
    });
    type("REGENALL\n");
    // The circle reaches from 2.5 to 3.5 along the line. So 3.3 lies inside, 3.5 on the circle
    // itself, and 3.8 is a part of the line that has to be cut off.
    EXPECT_TRUE(isDrawnAt(3.3, 2.5));
    EXPECT_TRUE(isDrawnAt(3.5, 2.5)); // the circle
    EXPECT_FALSE(isDrawnAt(3.8, 2.5));
    EXPECT_FALSE(isDrawnAt(1, 3)); // no border

    // What isn't there clips nothing, also before all is drawn anew.
    type("-LAYER N Outlines\n\nCHPROP L  LA Outlines\n\n-LAYER F Outlines\n\n");
    EXPECT_TRUE(isDrawnAt(3.8, 2.5));
    type("-LAYER T Outlines\n\n");
    EXPECT_FALSE(isDrawnAt(3.8, 2.5));
    // Off isn't frozen: an outline that is merely off can't be seen, but still clips.
    type("-LAYER OFF Outlines\n\n");
    EXPECT_FALSE(isDrawnAt(3.8, 2.5));
    type("-LAYER F Outlines\n\n");
    EXPECT_TRUE(isDrawnAt(3.8, 2.5));
}

TEST_F(Layouts, ShowNothingInOutlinesWithoutInside)
{
    type("ZOOM E\nTILEMODE 0\nPLINE 6,1 9,1 9,4 6,4 C\n-VPORTS O L\n");
    EXPECT_TRUE(isDrawnAt(7.5, 2.5));
    said();
    // The crossing window takes the two upper corners and moves them down by 3 onto the lower
    // ones. The outline is then a flat line at y = 1, and nothing can lie inside.
    type("STRETCH C 5,3 10,5 \n0,0 0,-3\n");
    EXPECT_FALSE(isDrawnAt(7.5, 2.5));
    EXPECT_TRUE(hasSaid("has no inside"));
    type("U\n");
    EXPECT_TRUE(isDrawnAt(7.5, 2.5));
}

TEST_F(Layouts, KeepTheScaleOfAViewportThatSomebodyComesBackTo)
{
    type("TILEMODE 0\n");
    const Imvel::Image sheet = picture();
    type("MSPACE\nU\n");
    // Entering the viewport has changed how the sheet looks; taking that back has to restore it
    // pixel by pixel.
    EXPECT_EQ(picture(), sheet) << "without the label of the viewport";
    type("MSPACE\nZOOM 2x\n");
    const double height = variable<double>(L"VIEWSIZE");
    type("PSPACE\nU\n");
    // Taking back PSPACE leads into the viewport again, at the zoom it was left with, and the next
    // U takes back the zoom itself.
    EXPECT_NE(variable<int>(L"CVPORT"), 1);
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), height, 1e-9);
    type("U\n"); // ZOOM
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 2 * height, 1e-9);
    // The copy of the layout is made and taken back between leaving the viewport and entering it
    // again. Neither may touch its height.
    type("REDO\nPSPACE\n-LAYOUT C\n\nCopy\nU\nMSPACE\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), height, 1e-9);
    type("ZOOM 2x\nPSPACE\nU\nU\nU\n"); // what DIST and LIST read on the sheet
    // Read from the entity and not from VIEWSIZE, since both have to agree once zoom, PSPACE and
    // MSPACE are taken back.
    EXPECT_NEAR(ZrDbObjectPointer<ZrDbViewport>(viewportsOfLayout().last())->viewHeight(), height, 1e-9);
    // The zoom is undone by restoring the named view. CANNOSCALE comes last and may change neither
    // that height nor the grid.
    type("MSPACE\n-VIEW S HERE\nZOOM 3x\n-VIEW R HERE\nGRID ON\nCANNOSCALE 1:2\n"); // its entity keeps that
                                                                                    // one
    EXPECT_EQ(variable<int>(L"GRIDMODE"), 1);
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), height, 1e-9);
}

TEST_F(Layouts, FillFacesAsFineAsTheyAreSeen)
{
    // The sheet is zoomed and not the viewport, yet the sphere in it grows on the screen and needs
    // finer facets. The regenerated picture tells whether it got them.
    type("SPHERE 0,0 9\nTILEMODE 0\nMSPACE\nVSCURRENT C\nPSPACE\nZOOM W\n2,2 3,3\n");
    const Imvel::Image shown = picture();
    type("REGENALL\n");
    EXPECT_EQ(picture(), shown);
}

// Also where rounding would decide which pixels an edge gets, and beside faces that the sheet has moved.
TEST_F(Layouts, LookTheSameWhenTheyAreDrawnAnew)
{
    type("SPHERE 0,0 9\nTILEMODE 0\nMSPACE\nVSCURRENT C\nPSPACE\nHPNAME SOLID\n");
    for (int i = 0; i < 8; ++i) {
        std::ostringstream box;
        // Each box is 0.205 wide and stands 0.305 after the one before. At a hundredth of a unit
        // for each pixel these are 20.5 and 30.5 pixels, so many edges fall on half pixels.
        const double left = 5.1 + i * 0.305, top = 1.2 + i * 0.115;
        box << "PLINE " << left << ",1 " << left + 0.205 << ",1 " << left + 0.205 << ',' << top << ' ' << left
            << ',' << top << " C\n-HATCH _S L \n\n";
        type(box.str());
    }
    std::ostringstream view; // a hundredth of a unit for each pixel
    view << "ZOOM C 5,3 " << picture().height() / 100.0 << "\nREGENALL\n";
    type(view.str());
    // The first step is 20 by 7 whole pixels and the second 13.4 by -4.6, so the picture is moved
    // with and without a remainder.
    for (const char* const moved : {"-PAN 0,0 0.2,0.07\n", "-PAN 0,0 0.134,-0.046\n", "-PAN 0,0 0.5,-0.04\n",
                                    "MVIEW OFF 1,3 \nMVIEW ON 1,3 \n"}) {
        type(moved);
        const Imvel::Image shown = picture();
        type("REGENALL\n");
        EXPECT_EQ(picture(), shown) << moved;
    }
}

TEST_F(Layouts, KeepTheDashesOfViewportsThatLayBeyondTheWindow)
{
    type("TILEMODE 1\n(entmake '((0 . \"LTYPE\") (2 . \"PAINT\") (70 . 0) (3 . \"\") (72 . 65) (73 . 2) (40 "
         ". 0.4) "
         "(49 . 0.2) (74 . 0) (49 . -0.2) (74 . 0)))\nERASE ALL \nLINE -10,0 10,0 \nCHPROP L \nLT PAINT\n\n"
         "TILEMODE 0\nZOOM W 0,0 6,5\nREGENALL\n");
    const Imvel::Image seen = picture();
    type("ZOOM W 20,20 20.2,20.2\nREGENALL\nZOOM W 0,0 6,5\n");
    EXPECT_LT(differentPixels(picture(), seen), 10) << said();
}

TEST_F(Layouts, LeaveNoViewportsBehindWhenPastingIsTakenBack)
{
    type("TILEMODE 0\n");
    // The number includes the sheet itself, so it is compared with what it was and not with a
    // fixed value.
    const int before = zredNumberOfViewports();
    type("COPYCLIP ALL \nPASTEORIG\n");
    EXPECT_GT(zredNumberOfViewports(), before);
    type("U\n");
    EXPECT_EQ(zredNumberOfViewports(), before);
}

TEST_F(Layouts, TakeObjectsOfOtherSheetsAsLargeOnPaper)
{
    // The two drawings have different INSUNITS. On paper the circle keeps its size all the same,
    // and group 40 of the pasted one tells its radius.
    type("INSUNITS 4\nTILEMODE 0\nCIRCLE 2,2 1.25\nCOPYCLIP L \n");
    newDrawing();
    type("INSUNITS 6\nTILEMODE 0\nPASTECLIP\n3,3\n(cdr (assoc 40 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("1.25"));
}

// Texts and attributes that were pasted before: their angle has other last digits since, and annotative ones
// were copied at another scale.
TEST_F(Layouts, GoOnTellingOfTurnedObjectsThatCameFirst)
{
    const TemporaryFolder folder;
    int count = 0;
    // Each text leaves in e the object that is told of: a turned text, an attribute in a turned
    // block, and one in an annotative block.
    for (const char* const told :
         {"TEXT 5,5 2.5 12\n6\n\n(setq e (entlast))\n",
          "ATTDEF\n\nNR\nNumber\n7\n1,1 2.5 0\n-BLOCK\nRoom\n0,0 ALL \n-INSERT\nRoom\n"
          "3,4 1 1 270\n7\n(setq e (entnext (entlast)))\n",
          "ATTDEF\n\nNR\nNumber\n7\n1,1 2.5 0\n-BLOCK\nRoom\nA Y N 0,0 ALL \n-INSERT\nRoom\n"
          "3,4 1 1 33\n7\n(setq e (entnext (entlast)))\n"}) {
        // Each round needs a file of its own, as the drawing saved there is read again below for
        // its layout.
        const std::string plan = folder.path() + "/" + std::to_string(++count) + ".dwg";
        newDrawing();
        // Makes a text on the sheet whose field names e by its ObjId. The drawing is saved with
        // it, and only then copied at another annotation scale.
        type(
            told +
            std::string("(setq n (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget e))) "
                        "\">%).TextString>%\"))\n-LAYOUT S Layout1\n"
                        "(entmake (list '(0 . \"TEXT\") '(67 . 1) '(10 10 20 0) '(40 . 3.0) (cons 1 n)))\n"
                        "-LAYOUT S Model\nSAVEAS\n\n") +
            plan + "\nANNOAUTOSCALE 4\nCANNOSCALE 1:2\nCOPYCLIP ALL\n\n");
        newDrawing();
        said();
        // The objects arrive first, by pasting, and the sheet after them from the file. Its field
        // has to be tied to the object that is already there, or it would end as plain text.
        type("PASTEORIG\n-LAYOUT T\n" + plan + "\nLayout1\n");
        const std::string all = said();
        EXPECT_NE(all.find("is copied to"), std::string::npos) << all;
        EXPECT_EQ(all.find("plain text now"), std::string::npos) << all;
    }
}

TEST_F(Layouts, FollowTheirViewportsWhenTheseAreEdited)
{
    // The viewport now reaches from 1,3 to 5,6 with its middle at 3,4.5. At twice the scale the
    // line fills it from 1 to 5.
    type("TILEMODE 0\nMSPACE\nZOOM 2x\nPSPACE\nMOVE 1,3 \n0,0 0,2\n");
    EXPECT_TRUE(isDrawnAt(1, 5.5));
    EXPECT_TRUE(isDrawnAt(4.5, 4.5)); // twice as long as before
    EXPECT_FALSE(isDrawnAt(3.5, 2.5));
    // The copy lies 4.5 to the right, with its middle at 7.5,4.5. It has to bring its own view
    // along, and to keep it when the first one is erased.
    type("COPY 1,5 \n0,0 4.5,0\n\n");
    EXPECT_TRUE(isDrawnAt(7.5, 4.5));
    type("ERASE 1,5 \n");
    EXPECT_FALSE(isDrawnAt(3.5, 4.5));
    EXPECT_TRUE(isDrawnAt(7.5, 4.5));
    type("MSPACE\nU\n");
    EXPECT_EQ(variable<int>(L"CVPORT"), 1);
    type("U\n"); // ERASE
    EXPECT_TRUE(isDrawnAt(3.5, 4.5));
}

// The model in a viewport may be regenerated before its border has been drawn.
TEST_F(Layouts, DrawBordersWhereTheyAreAfterAllRegenerations)
{
    type("TILEMODE 0\n");
    // The width grows to both sides of the middle at 3, so the right border moves from 5 to 5.5.
    // The pointer is gone at the end of the statement, which closes the entity before the
    // viewports follow it.
    ZrDbObjectPointer<ZrDbViewport>(viewportsOfLayout().last(), ZrDb::kForWrite)->setWidth(5);
    followViewportEntities();
    type("ID 0,0\n");
    EXPECT_TRUE(isDrawnAt(5.5, 3));
    EXPECT_FALSE(isDrawnAt(5, 3));
}

TEST_F(Layouts, HaveGripsOnTheSheetAlone)
{
    type("TILEMODE 0\n");
    ZrPoint<int> border;
    ASSERT_TRUE(CCvPixel::worldToGdi({1, 3, 0}, border));
    // A click on the border selects the viewport. Were its grips also drawn in the model, the
    // corner 5,4 of the sheet would show up at 3 + 0.5, 2.5 + 0.4.
    click({border.x, border.y});
    EXPECT_TRUE(isDrawnAt(3.03, 2.53)); // in the middle
    EXPECT_FALSE(isDrawnAt(3.5, 2.9));  // 5,4 in the model
}

TEST_F(Layouts, ShowWeightsAsWideAsOnPaper)
{
    type("TILEMODE 0\nLWDISPLAY 1\nCELWEIGHT 200\nLINE 6,1 9,1 \n");
    // Half of the width lies above the line, about 0.04 inches, so 0.03 is still within it and
    // 0.07 is not.
    EXPECT_TRUE(isDrawnAt(7, 1.03)); // 2 mm are 0.08 inches
    EXPECT_FALSE(isDrawnAt(7, 1.07));
}

TEST_F(Layouts, ShowTheModelFromTheBeginning)
{
    newDrawing();
    // A new drawing has no sheet that was seen before. Entering it for the first time makes a
    // viewport around the middle of the printable area.
    type("LINE 0,0 20,0 \nZOOM C 10,0 20\nTILEMODE 0\n");
    const ZrGePoint2d middle = printableArea().centre();
    EXPECT_TRUE(isDrawnAt(middle.x, middle.y)); // of the model, too
    EXPECT_FALSE(isDrawnAt(middle.x, middle.y - 1));
    // After U the first visit counts as new again. Then the user erases the viewport himself, and
    // coming back must not make another.
    type("U\nTILEMODE 0\nERASE ALL \nTILEMODE 1\nTILEMODE 0\n");
    EXPECT_FALSE(isDrawnAt(middle.x, middle.y)); // only once
    // The model's own view is at 500,500, where nothing lies. A viewport made now still has to
    // show the line.
    type("MVIEW F\nERASE ALL \nTILEMODE 1\nZOOM C 500,500 9\nTILEMODE 0\nMVIEW F\n");
    EXPECT_TRUE(isDrawnAt(middle.x, middle.y)) << "though the user has just looked beside it";
    type("(setq view (entget (entlast)))\n");
    said();
    type("(equal (cdr (assoc 40 view)) " + std::to_string(printableArea().width()) + " 0.001)\n");
    EXPECT_TRUE(hasSaid("\nT\n")) << "pages that are plotted 1:1 meet";
}

TEST_F(Layouts, TakeMoreViewports)
{
    const auto count = [] { return zredNumberOfViewports() - 1; };
    // A corner at 6,3 would leave the viewport without width, so the command asks again and takes
    // 9,3.
    type("TILEMODE 0\nMVIEW 6,1 6,3 9,3\n");
    EXPECT_EQ(count(), 2);
    EXPECT_TRUE(isDrawnAt(6, 2));
    type("MSPACE\n");
    EXPECT_EQ(variable<int>(L"CVPORT"), 3) << "the newest one";
    type("PSPACE\nVPORTS 2 H 6,4 9,8\n");
    EXPECT_EQ(count(), 4);
    // Viewports that are off leave the list, and so the count, while their entity and border stay
    // on the sheet.
    type("MVIEW OFF 6,2 \n");
    EXPECT_EQ(count(), 3);
    type("MVIEW ON 6,2 \n");
    EXPECT_EQ(count(), 4);
    type("MVIEW L ON 6,2 \nCIRCLE 10.5,2 1\nMVIEW O 10.5,3\n");
    EXPECT_EQ(count(), 5);
    // Takes back the viewport made from the circle, and leaves the circle.
    type("U\n");
    EXPECT_EQ(count(), 4);
}

// Its scale is given next: another viewport would get it.
TEST_F(Layouts, ShowNewViewportsThatAreEnteredFromBesideTheWindow)
{
    // Types the commands, enters the model by MSPACE and returns the number of the viewport that
    // was chosen. It ends on the sheet, so that calls can follow each other.
    const auto enter = [this](const std::string& typed) {
        type(typed + "MSPACE\n");
        const int entered = variable<int>(L"CVPORT");
        type("PSPACE\n");
        return entered;
    };
    type("TILEMODE 0\nZOOM W 0,0 6,5\n");
    // The window shows about 0 to 6, and the new viewport lies at 40. MSPACE has to prefer it to
    // number 2, which is in sight, and to widen the view until both are seen.
    EXPECT_EQ(enter("MVIEW 40,1 43,3\n"), 3);
    EXPECT_TRUE(isDrawnAt(1, 2)) << "what was seen still is";
    EXPECT_TRUE(isDrawnAt(40, 2));
    EXPECT_EQ(enter("MVIEW 50,1 50.1,1.1\n"), 4) << "too small beside the others";
    EXPECT_EQ(enter("ZOOM W 0,0 6,5\nMVIEW 60,1 63,3\nZOOM E\n"), 5) << "the user has looked for it";
    EXPECT_EQ(enter("ZOOM W 0,0 6,5\n"), 2) << "the one that he looks at";
    // Here the user has zoomed after making the viewport, and away from it. So the choice falls on
    // the one in sight, as in the line before.
    EXPECT_EQ(enter("MVIEW 70,1 73,3\nZOOM W 0,0 6,4\n"), 2);
}

// Where there can't be more, the one that was used longest ago goes dark.
TEST_F(Layouts, ShowNewViewportsInPlaceOfOldOnes)
{
    // The sheet's own viewport counts in MAXACTVP, so 3 leaves room for two others. The zoom
    // before makes the model's line run through the middle of each new one.
    type("ZOOM E\nTILEMODE 0\nERASE ALL \nMVIEW 1,1 3,3\nMVIEW 4,1 6,3\nMAXACTVP 3\n");
    // One digit for each of the three places, from left to right, 1 where the model is seen in the
    // middle of the viewport.
    const auto shown = [this] {
        std::string places;
        for (const double middle : {2, 5, 8})
            places += isDrawnAt(middle, 2) ? '1' : '0';
        return places;
    };
    EXPECT_EQ(shown(), "110");
    // The first viewport is the one used longest ago and loses its picture. It stays on
    // nevertheless, which is why ON does nothing to it below.
    type("MVIEW 7,1 9,3\n");
    EXPECT_EQ(shown(), "011");
    type("MVIEW ON 1,2 \n");
    EXPECT_EQ(shown(), "011") << "it is on";
    type("MVIEW OFF 1,2 \nMVIEW ON 1,2 \n");
    // Off and on again counts as new use, so the first one returns and the second has become the
    // oldest.
    EXPECT_EQ(shown(), "101");
    type("MAXACTVP 64\nREGENALL\nMOVE 4,2 \n0,0 0,0\n");
    EXPECT_EQ(shown(), "111");
}

TEST_F(Layouts, TellProgramsWhatTheirViewportsShow)
{
    ZrArray<ZrDbObjectId> found;
    // Empties the list first, so found holds the viewports of this call alone, and tells whether
    // the call succeeded.
    const auto isIn = [&](double x, double y) {
        found = {};
        Zorv::ErrorStatus status = Zorv::eOk;
        inCommand([&] { status = pointInViewports({x, y, 0}, found); });
        return status == Zorv::eOk;
    };
    EXPECT_FALSE(isIn(2, 2)) << "the model is in front";
    type("TILEMODE 0\n");
    EXPECT_TRUE(isIn(1.2, 1.2));
    EXPECT_EQ(found.length(), 1);
    EXPECT_FALSE(isIn(6, 2));
    // The new outline is the square from 2,1.5 to 4,3.5. The old corner at 1.2,1.2 now lies
    // outside of it.
    type("VPCLIP 1,3\nP\n2,1.5 4,1.5 4,3.5 2,3.5 \n");
    EXPECT_FALSE(isIn(1.2, 1.2));
    inCommand([&] {
        const ZrDbObjectPointer<ZrDbViewport> viewport(viewportsOfLayout().last());
        ZrArray<ZrGePoint2d> outline;
        ASSERT_EQ(getClipBoundaryElaboration(viewport->nonRectClipEntityId(), outline), Zorv::eOk);
        ASSERT_EQ(outline.length(), 4);
        // Each corner is one unit off the middle 3,2.5 both ways, so the sum is 2 for all four, in
        // whatever order they come.
        for (const ZrGePoint2d& corner : outline)
            EXPECT_NEAR(std::abs(corner.x - 3) + std::abs(corner.y - 2.5), 2, 0.1);
        // A viewport is no outline, so its own id is refused by its kind.
        EXPECT_EQ(getClipBoundaryElaboration(viewport->objectId(), outline), Zorv::eWrongKind);
    });
}

TEST_F(Layouts, ClipTheirViewports)
{
    type("TILEMODE 0\nVPCLIP 1,3\nP\n2,1.5 4,1.5 4,3.5 2,3.5 \n");
    EXPECT_TRUE(isDrawnAt(3.8, 2.5));
    EXPECT_FALSE(isDrawnAt(1.5, 2.5));
    // The left side of the old rectangle: clipped viewports show their outline in its place.
    EXPECT_FALSE(isDrawnAt(1, 3));
    type("VPCLIP 2,3\nD\n");
    EXPECT_TRUE(isDrawnAt(3.8, 2.5));
}

TEST_F(Layouts, FramesMayBeWide)
{
    // The polyline is 0.1 wide along its whole length, and still has to be taken as an outline.
    type("TILEMODE 0\nPLINE 2,1.5 W 0.1 0.1 4,1.5 4,3.5 2,3.5 C\nVPCLIP 1,3\n2,2.5\n");
    EXPECT_TRUE(isDrawnAt(3.8, 2.5));
    EXPECT_FALSE(isDrawnAt(1.5, 2.5));
}

TEST_F(Layouts, OutlinesMayTurnRoundAndStepBack)
{
    // U withdraws the corner 9,9. The arc then goes on to the right from 9,1 and returns at 9,3,
    // so it has a radius of 1 around 9,2 and reaches 10,2.
    type("TILEMODE 0\nMVIEW P 6,1 9,1 9,9 U A 9,3 L 6,3 \n");
    EXPECT_TRUE(isDrawnAt(10, 2)) << "the arc";
    EXPECT_FALSE(isDrawnAt(9, 5));
    type("ERASE 10,2\n\nMVIEW P 6,1 9,1 9,3 ");
    cancel();
    EXPECT_FALSE(isDrawnAt(9, 2)) << "given up";
}

TEST_F(Layouts, TakeOutlinesThatEncloseSomething)
{
    type("TILEMODE 0\nLINE 6,1 9,4 \nPLINE 6,5 9,5 9,7 \nCIRCLE 3,2.5 0.5\nCIRCLE 3,2.5 0.8\n");
    // The first two picks are refused and the command asks again each time. With the smaller
    // circle the view ends at 3.5, so 3.6 lies outside.
    type("VPCLIP 1,3\n7,2\n7,5\n3,3\n"); // a line, an open polyline, the smaller circle
    EXPECT_TRUE(hasSaid("has to be closed"));
    EXPECT_FALSE(isDrawnAt(3.6, 2.5));
    // The first point picks the viewport by its outline, the second offers it the same circle, and
    // the third hits the larger one at its top.
    type("VPCLIP 3,3\n3,3\n3,3.3\n"); // its own outline, the larger circle
    EXPECT_TRUE(hasSaid("outline of a viewport already"));
    EXPECT_TRUE(isDrawnAt(3.6, 2.5));
    EXPECT_FALSE(isDrawnAt(3, 3)) << "the circle before is gone";
    // This is on the upper side of the square around the circle, from 2.2 to 3.8. It has no line
    // as long as the circle is the outline, and gets one after OFF.
    EXPECT_FALSE(isDrawnAt(2.3, 3.3));
    type("VPCLIP 3,3.3\nOFF\n");
    EXPECT_TRUE(isDrawnAt(2.3, 3.3)) << "the border of a rectangle";
    type("VPCLIP 3,3.3\nD\n");
    // A point of the circle at 45 degrees, 0.57 to the right and up. It is far from the sides of
    // the square, so whatever is drawn there would be the circle.
    const double diagonal = 0.8 * std::sqrt(0.5);
    EXPECT_FALSE(isDrawnAt(3 + diagonal, 2.5 + diagonal)) << "the circle";
}

TEST_F(Layouts, ShowTheModelAtScalesOfTheirList)
{
    // "half" is no scale and is refused, then 0.5 is taken. CANNOSCALE follows as 1:2.
    type("TILEMODE 0\nVPEDIT 1,3 \n\nhalf\n0.5\nMSPACE\n");
    EXPECT_TRUE(hasSaid("none of the drawing's scales"));
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 6, 1e-9); // 3 units of the sheet
    EXPECT_EQ(variable<std::string>(L"CANNOSCALE"), "1:2");
    type("ZOOM 1/4XP\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 12, 1e-9);
    type("ZOOM .5xp\nVPEDIT 1,3 \nL ON\nVPEDIT 1,3 \nS 1:4\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 6, 1e-9) << "it is locked";
    EXPECT_TRUE(hasSaid("Locked viewports keep their scale: 1"));
    type("VPEDIT 1,3 \nL OFF\nVPEDIT 1,3 \nS 1:33\n"); // which the list hasn't had
    // Three units on the sheet at 1:33. The new scale is added to the list, as CANNOSCALE names it
    // afterwards.
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 99, 1e-9);
    EXPECT_EQ(variable<std::string>(L"CANNOSCALE"), "1:33");
}

TEST_F(Layouts, TakeTilesForViewports)
{
    // Two tiles side by side are saved as PAIR and fitted into 6,1 to 10,4, so the border between
    // them is at x = 8. The fixture's viewport and the sheet make four.
    type("-VPORTS 2 V\n-VPORTS S PAIR\nTILEMODE 0\nMVIEW R PAIR\n6,1 10,4\n");
    EXPECT_EQ(zredNumberOfViewports(), 4); // with the sheet
    EXPECT_TRUE(isDrawnAt(8, 2)) << "the border between them";
    // Turning off all of them has to be confirmed; after No everything stays on.
    type("MVIEW OFF ALL \nNo\n");
    EXPECT_EQ(zredNumberOfViewports(), 4);
    type("MVIEW OFF ALL \nYes\n");
    EXPECT_EQ(zredNumberOfViewports(), 1);
}

TEST_F(Layouts, TakePartsOfTheModelAtAScale)
{
    // The named view is 4 by 4, which at 1:4 takes one unit on the sheet around 6,3. So its left
    // border is at 5.5, whatever is zoomed inside.
    type("-VIEW W PART\n10,2 14,6\nTILEMODE 0\nERASE ALL \nMVIEW NA PART\n\n1:4\n6,3 MSPACE\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 4, 1e-9);
    EXPECT_EQ(variable<std::string>(L"CANNOSCALE"), "1:4");
    type("ZOOM 2x\nPSPACE\n");
    EXPECT_TRUE(isDrawnAt(5.5, 3)) << "its border, one unit high";
    // The part is 6 by 4, so at 1:2 it needs 3 by 2 units of the sheet. The viewport's height in
    // the model stays 4.
    type("MVIEW NE 0,0 6,4 2,3 MSPACE\n"); // 1:2 leaves half of the sheet free
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 4, 1e-9);
    EXPECT_EQ(variable<std::string>(L"CANNOSCALE"), "1:2");
    type("PSPACE\nMVIEW NA NOWHERE\n");
    EXPECT_TRUE(hasSaid("no view of the model"));
}

// A viewport can hide what others show, but can't show what is off everywhere: an act without its set.
TEST_F(Layouts, TellWhatViewportsCannotShowAsItIsOffEverywhere)
{
    // The state saved with the view has ONE off and TWO on. Afterwards the whole drawing has it
    // the other way round, so the view would need TWO, which no viewport can show.
    type("-LAYER N ONE,TWO\nOFF ONE\n\n-VIEW S ACT\n-VIEW LA ACT\nS\n\n-LAYER ON ONE\nOFF TWO\n\nTILEMODE "
         "0\n");
    said();
    // Three ways to ask for it: placing the view, restoring it inside a viewport, and thawing the
    // layers there. Each has to name the layer.
    for (const char* shown :
         {"MVIEW NA ACT\n6,3 ", "MVIEW 0,0 3,3 MSPACE\n-VIEW R ACT\n", "VPLAYER T ONE,TWO\nC \n"}) {
        type(shown);
        const std::string told = said();
        EXPECT_NE(told.find("in the whole drawing"), told.npos) << shown << told;
        EXPECT_NE(told.find("TWO"), told.npos) << shown << told;
    }
}

TEST_F(Layouts, OfferScalesForNewViewportsInAMenu)
{
    type("-VIEW W PART\n10,2 14,6\nTILEMODE 0\nERASE ALL \nMVIEW NA PART\n");
    move({600, 400});
    said();
    // Has the menu answered with its third entry. It has to be set up before the right click that
    // opens the menu.
    expect(L"menu", 3);
    click({600, 400}, MouseButton::Right);
    const std::string menu = said();
    // Cuts the third entry out of the menu's text. In a text such as "..., 3 1:10, 4 ..." this
    // starts after the four characters ", 3 " and ends at the next comma, which leaves 1:10.
    const std::size_t third = menu.find(", 3 ") + 4;
    const std::string scale = menu.substr(third, menu.find(',', third) - third);
    EXPECT_NE(menu.find("[x]"), menu.npos) << menu;
    EXPECT_NE(prompt().find(scale), std::string::npos) << prompt() << menu;
    type("6,3 MSPACE\n");
    EXPECT_EQ(variable<std::string>(L"CANNOSCALE"), scale);
}

TEST_F(Layouts, FillTheWindowAlsoWhenTheModelIsSplit)
{
    // A is visited while the model is one tile and B while it is split in two. B has to get the
    // full width of 1200 pixels and the same height of view, not those of a tile.
    type("-LAYOUT N A\n-LAYOUT N B\n-LAYOUT S A\n");
    const double height = variable<double>(L"VIEWSIZE");
    type("MODEL\n-VPORTS 2 V\n-LAYOUT S B\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), height, 1e-9);
    EXPECT_EQ(GetCurVP()->pixelWidth(), 1200);
}

TEST_F(Layouts, HideLayersInSomeViewports)
{
    type("-LAYER N A\n\nCHPROP L\n\nLA A\n\nTILEMODE 0\n");
    ASSERT_TRUE(isDrawnAt(3.5, 2.5));
    // The first A is the layer, the second answers for which viewports: all of them.
    type("VPLAYER F A\nA\n\n");
    EXPECT_FALSE(isDrawnAt(3.5, 2.5));
    type("U\n");
    EXPECT_TRUE(isDrawnAt(3.5, 2.5));
    type("MSPACE\nVPLAYER F A\nC\n\nPSPACE\n");
    EXPECT_FALSE(isDrawnAt(3.5, 2.5));
    type("VPLAYER T A\nX\n\n"); // all but the sheet
    EXPECT_TRUE(isDrawnAt(3.5, 2.5));

    type("VPLAYER V A\nF\nR A\nS\n1,3\n\n\n"); // the viewport by its border
    EXPECT_FALSE(isDrawnAt(3.5, 2.5));
    // V has made frozen the default for viewports to come, so the new one hides A from the start.
    type("MVIEW 6,1 9,4\nMSPACE\n");
    EXPECT_EQ(frozenHere(), "A");
    // N is given an existing layer besides a new one, and T * then thaws both everywhere. The
    // layer C of the next command stays frozen, as nothing thaws it.
    type("PSPACE\nVPLAYER N B,A\nT *\nA\n\nMSPACE\n");
    EXPECT_EQ(frozenHere(), "");
    type("PSPACE\nVPLAYER N C\n\nMSPACE\n");
    EXPECT_EQ(frozenHere(), "C");
}

TEST_F(Layouts, ShowFacesAsTheirLayersLookThere)
{
    type("BOX -9,-9 9,9 2\nTILEMODE 0\nMSPACE\nVSCURRENT R\nPSPACE\n");
    // The colour of the box at 2,3 in the model, well inside its top face and away from its edges.
    // The mask drops alpha; red is the lowest byte.
    const auto face = [this] {
        ZrPoint<int> place;
        CCvPixel::worldToPixel(0, {3.2, 2.8, 0}, place);
        return picture().row(place.y)[place.x] & 0xFFFFFF;
    };
    const std::uint32_t before = face(), red = 0x0000FF, halfSeenThrough = 0x4040FF;
    type("VPLAYER C 1 0\nA\n\n");
    EXPECT_EQ(face(), red);
    type("VPLAYER TR 50 0\nA\n\n");
    EXPECT_EQ(face(), halfSeenThrough);
    // Transparency and colour are taken back one after the other. The face has to end exactly as
    // it began.
    type("U\nU\n");
    EXPECT_EQ(face(), before);
}

TEST_F(Layouts, HideBlocksOnFrozenLayersWithAllThatIsInThem)
{
    // The body in the block is on INNER, the insertion on A. Freezing A alone has to hide both,
    // though INNER stays visible.
    type("-LAYER N A,INNER\n\nBOX -3,-2 3,2 2\nCHPROP L  LA INNER\n\n-BLOCK Crate\n0,0\nL\n\n");
    type("TILEMODE 0\nMSPACE\nVSCURRENT C\n");
    const Imvel::Image empty = painted();
    type("-INSERT Crate\n0,0 1 1 0\nCHPROP L  LA A\n\n");
    EXPECT_FALSE(painted() == empty);
    type("VPLAYER F A\nC\n\n");
    EXPECT_TRUE(painted() == empty);
}

TEST_F(Layouts, AreDeletedManyAtOnce)
{
    // The first list holds a name that doesn't exist, so it is refused as a whole and the command
    // asks again. In the second, H01* matches H010 but not H002.
    type("-LAYOUT N H001\n-LAYOUT N H002\n-LAYOUT N H010\n-LAYOUT N Plan\n-LAYOUT D "
         "H001,Nowhere\nH001,H01*\n");
    said();
    type("-LAYOUT ?\n");
    const std::string list = said();
    EXPECT_NE(list.find("H002"), std::string::npos);
    EXPECT_NE(list.find("Plan"), std::string::npos);
    EXPECT_EQ(list.find("H001"), std::string::npos);
    EXPECT_EQ(list.find("H010"), std::string::npos);
}

TEST_F(Layouts, ShowWhatIsSeenAloneInNewViews)
{
    type("ERASE ALL\n\nLINE 0,0 10,10 \n-LAYER M PHOTO\n\nLINE 100,100 200,200 \n-LAYER S 0\nOFF "
         "PHOTO\n\nZOOM E\n");
    // In the model first, then in a new viewport. The centre of the visible line is 5,5; with the
    // hidden one it would be 100,100.
    for (const char* const look : {"", "TILEMODE 0\nMVIEW 1,1 5,5\nMSPACE\n"}) {
        type(look + std::string("VIEWCTR\n"));
        EXPECT_TRUE(hasSaid("5.0000,5.0000")) << look;
    }
    // Likewise within blocks, and what this viewport alone hides.
    type("TILEMODE 1\n-LAYER ON PHOTO\n\n-BLOCK ALL\n0,0\nALL\n\n-INSERT ALL\n0,0\n\n\n\n");
    type("TILEMODE 0\nMSPACE\nZOOM E\nVIEWCTR\n");
    EXPECT_TRUE(hasSaid("100.0000,100.0000")) << said();
    // The layer is now frozen in this viewport alone. The extents have to look into the block and
    // leave out the far line there.
    type("VPLAYER F\nPHOTO\n\n\nZOOM E\nVIEWCTR\n");
    EXPECT_TRUE(hasSaid("5.0000,5.0000")) << said();
}

TEST_F(Layouts, AreMadeCopiedRenamedAndDeleted)
{
    type("-LAYOUT N\nPlan\n-LAYOUT S\nPlan\n");
    EXPECT_EQ(variable<std::string>(L"CTAB"), "Plan");
    // An empty answer copies the shown layout, another takes the offered name. That this is "Plan
    // (2)" is seen from the next command, which finds it in small letters.
    type("LINE 6,1 9,1 \n-LAYOUT C\n\n\n-LAYOUT S\nplan (2)\n"); // the shown one, with the name it offers
    EXPECT_TRUE(isDrawnAt(7, 1));
    type("LINE 6,2 9,2 \n");
    EXPECT_TRUE(isDrawnAt(7, 2));
    type("-LAYOUT C\n\n\n");
    said();
    type("-LAYOUT ?\n");
    EXPECT_TRUE(hasSaid("Plan (3)"));
    // Names differ by more than case, so "plan" collides with "Plan".
    type("-LAYOUT R\nPlan (3)\nRoof\n-LAYOUT R\nRoof\nplan\n");
    EXPECT_TRUE(hasSaid("There is a layout \"plan\" already"));
    cancel();

    // With the shown layout gone, Layout1 comes to the front. U has to bring back the layout, what
    // was drawn on it, and its place in front.
    type("-LAYOUT D\n\n");
    EXPECT_EQ(variable<std::string>(L"CTAB"), "Layout1");
    EXPECT_TRUE(isDrawnAt(3.5, 2.5)); // the model, through its viewport
    type("U\n");
    EXPECT_EQ(variable<std::string>(L"CTAB"), "Plan (2)");
    EXPECT_TRUE(isDrawnAt(7, 1));
}

TEST_F(Layouts, AlwaysLeaveOne)
{
    type("TILEMODE 0\n-LAYOUT N\nPlan\n-LAYOUT D\nLayout1\n");
    EXPECT_EQ(variable<std::string>(L"CTAB"), "Plan");
    // The model counts as a layout, so 2 means one sheet.
    EXPECT_EQ(zrdbLayoutManager()->countLayouts(database()), 2);
    type("LINE 6,1 9,1 \n");
    EXPECT_TRUE(isDrawnAt(7, 1));
    // This deletes the last sheet. A new and empty Layout1 takes its place, which the count of 2
    // and the missing line prove.
    type("-LAYOUT D\n\n");
    EXPECT_EQ(variable<std::string>(L"CTAB"), "Layout1");
    EXPECT_FALSE(isDrawnAt(7, 1));
    EXPECT_EQ(zrdbLayoutManager()->countLayouts(database()), 2);
    type("U\n");
    EXPECT_EQ(variable<std::string>(L"CTAB"), "Plan");
    EXPECT_TRUE(isDrawnAt(7, 1));
    for (const char* const typed : {"-LAYOUT D\nModel\n", "-LAYOUT C\nModel\n"}) {
        type(typed);
        EXPECT_TRUE(hasSaid("can't be deleted")) << typed;
        // The command has to end after the refusal and not wait for another name.
        EXPECT_EQ(variable<int>(L"CMDACTIVE"), 0) << typed;
    }
}

TEST_F(Layouts, TellWhoListensWhichOneIsShown)
{
    // Writes one line for each change: the names before it, then the one that arrived. If the
    // second notice were missing or came first, the text would differ.
    struct Listener : ZrEditorReactor {
        void layoutToBeSwitched(const wchar_t* from, const wchar_t* to) override
        {
            heard += zr::toUtf8(from) + ">" + zr::toUtf8(to);
        }
        void layoutSwitched(const wchar_t* name) override { heard += " " + zr::toUtf8(name) + "\n"; }
        std::string heard;
    } listener;
    ZrEditorImp::zrEditorObj()->addReactor(&listener);
    // Setting "plan" while Plan is shown is no change and makes no line. Deleting the shown layout
    // is one, to Layout1.
    type("-LAYOUT N\nPlan\nTILEMODE 0\n-LAYOUT S\nPlan\n-LAYOUT S\nplan\n-LAYOUT D\n\nMODEL\n");
    // The listener lives on the stack, so it has to be taken off before the test ends.
    ZrEditorImp::zrEditorObj()->removeReactor(&listener);
    EXPECT_EQ(listener.heard, "Model>Layout1 Layout1\nLayout1>Plan Plan\nPlan>Layout1 Layout1\n"
                              "Layout1>Model Model\n");
}

TEST_F(Layouts, CopyViewportsWithTheirOutlines)
{
    type("TILEMODE 0\nCIRCLE 8,3 1\nMVIEW O\nL\n-LAYOUT C\n\nCopy\n-LAYOUT S\nCopy\n");
    int clipped = 0;
    const ZrDbObjectPointer<ZrDbLayout> layout(zrdbLayoutManager()->findActiveLayout(false, database()));
    for (const ZrDbObjectId id : layout->getViewportArray()) {
        const ZrDbObjectPointer<ZrDbViewport> viewport(id);
        const ZrDbObjectPointer<ZrDbEntity> outline(viewport->nonRectClipEntityId());
        // Counts an outline only if it lies on the copied sheet. A copy that still pointed to the
        // circle of the first layout would give 0.
        clipped += outline && outline->ownerId() == layout->getBlockTableRecordId();
    }
    EXPECT_EQ(clipped, 1);
}

TEST_F(Layouts, ShowWhatHasChangedWhileNoViewportDid)
{
    // The disc covers the whole view. Locking and unlocking its layer changes the drawing while
    // the sheet has no viewport; the one made afterwards still has to show the disc.
    type("DONUT 0 90 5,5 \nCTAB Layout1\nERASE ALL\n\n-LAYER LO 0\n\n-LAYER U 0\n\nMVIEW 1,1 8,6\n");
    EXPECT_TRUE(isDrawnAt(4, 3));
}

TEST_F(Layouts, KeepTheirOutlinesWhereAnotherSheetIsDeleted)
{
    type("DONUT 0 90 5,5 \nCTAB Layout1\nERASE ALL\n\nCIRCLE 5,4 2\nMVIEW O L\n-LAYOUT C\nLayout1\nNext\n");
    type("-LAYOUT D\nLayout1\nCTAB Next\n");
    EXPECT_TRUE(isDrawnAt(5, 4));
    // The circle's square reaches from 3,2 to 7,6. This point lies within it but 2.5 units from
    // the centre, beyond the radius of 2, so it is empty as long as the outline clips.
    EXPECT_FALSE(isDrawnAt(3.2, 2.2)) << "in its corner";
}

TEST_F(Layouts, HaveTheirCoordinateSystemAgainAfterTheyWereDeleted)
{
    // In the turned system 5,0 is the point 0,5 of the world. Listing it after UCS W shows whether
    // U has brought the system back along with the layout.
    type("-LAYOUT N Second\nTILEMODE 0\nUCS Z 90\n-LAYOUT D\n\nU\nLINE 0,0 5,0 \nUCS W\nLIST L \n");
    EXPECT_TRUE(hasSaid("To: X=0.0000  Y=5.0000")) << said();
}

TEST_F(Layouts, FitTheirViewportsToOutlinesThatChange)
{
    type("CTAB Layout1\nERASE ALL\n\nPLINE 3,2 7,2 7,6 3,6 C\nMVIEW O L\n");
    // Packs three values of the clipped viewport into a point: the x of its middle, its width, and
    // model units for each unit of the sheet.
    const auto frame = [&] {
        for (const ZrDbObjectId id : database()->getViewportArray())
            if (const ZrDbObjectPointer<ZrDbViewport> viewport(id); viewport->isNonRectClipOn())
                return ZrGePoint3d(viewport->centerPoint().x, viewport->width(),
                                   viewport->viewHeight() / viewport->height());
        return ZrGePoint3d();
    };
    const ZrGePoint3d before = frame();
    // Moves the right side from 7 to 9. The frame from 3 to 9 then has its middle at 6 and a width
    // of 6, with the scale unchanged.
    type("STRETCH C 8,7 6,1\n\n0,0 2,0\n");
    EXPECT_TRUE(frame().isEqualTo({6, 6, before.z})) << "at the same scale";
    type("U\n");
    EXPECT_TRUE(frame().isEqualTo(before));
}

TEST_F(Layouts, AreEnteredOnTheSheetWhereAnotherWasLeftInAViewport)
{
    const TemporaryFolder folder;
    const std::string file = (folder / "two.dwg").string();
    // Two is left inside its viewport when the drawing is saved. Layout1 was left on the sheet,
    // and has to be entered there after opening.
    type("LINE 0,0 9,9 \n-LAYOUT N Two\nCTAB Layout1\nCTAB Two\nMSPACE\nCTAB Model\nSAVEAS\n\n" + file +
         "\n");
    close();
    type("OPEN\n" + file + "\nCTAB Layout1\n");
    EXPECT_EQ(variable<int>(L"CVPORT"), 1);
}

TEST_F(Layouts, AreOpenedAlsoWhereOthersWriteToThem)
{
    type("TILEMODE 0\n");
    EXPECT_TRUE(layoutIsEmpty(ZrDbObjectId()));
    inCommand([&] {
        const ZrDbObjectId block = zrdbLayoutManager()->getActiveLayoutBTRId();
        EXPECT_FALSE(layoutIsEmpty(block));
        // Two readers may have the same layout at once, and each opening needs its own
        // closeLayout. Opening for writing comes when both are closed.
        ZrDbLayout* const first = openLayout(block, ZrDb::kForRead);
        ZrDbLayout* const second = openLayout(block, ZrDb::kForRead);
        ASSERT_TRUE(first && second);
        closeLayout(second);
        closeLayout(first);
        ZrDbLayout* const writer = openLayout(block, ZrDb::kForWrite);
        EXPECT_TRUE(writer);
        closeLayout(writer);
    });
}

TEST_F(Layouts, KnowWhatBordersLookLike)
{
    type("TILEMODE 0\n-LAYER M FRAMES\nC 1 FRAMES\n\nMSPACE\n");
    inCommand([] {
        ZrDbObjectPointer<ZrDbViewport>(GetCurVP()->vportEntityId(), ZrDb::kForWrite)->setLayer(L"FRAMES");
    });
    // Brings the settings of the border up to date and returns the result. The reference below
    // sees the new values, so this has to be called before each look at them.
    const auto frozen = [&] {
        bool is = false;
        inCommand([&] { is = syncViewportBorder(GetCurVP()); });
        return is;
    };
    const ViewportSettings& settings = GetCurVP()->settings();
    EXPECT_FALSE(frozen());
    EXPECT_EQ(settings.borderColour, 0xFF0000u);
    EXPECT_TRUE(settings.showsBorder);
    type("-LAYER OFF FRAMES\nY\n\n");
    // A layer that is off hides the border but doesn't count as frozen.
    EXPECT_FALSE(frozen());
    EXPECT_FALSE(settings.showsBorder);
}

TEST_F(Layouts, NewAnnotationsHaveTheScaleOfTheirViewport)
{
    type("LINE 1,5 2,5 \n-BLOCK MARK\nA\nY\nN\n0,5 L \nTILEMODE 0\nMSPACE\nCANNOSCALE 1:4\n");
    type("-INSERT MARK\n0,5 1 1 0\n");
    // At 1:4 the mark is four times as large: its line from 1 to 2 reaches from 4 to 8, with 6 in
    // the middle.
    EXPECT_TRUE(isDrawnAt(6, 5) && !isDrawnAt(1.5, 5));
    type("ERASE L \nPSPACE\n-INSERT MARK\n0,5 1 1 0\n");
    ZrDbExtents box;
    EXPECT_EQ(ZrDbObjectPointer<ZrDbEntity>(eidlast())->getGeomExtents(box), Zorv::eOk);
    EXPECT_EQ(box.maxPoint().x, 2) << "sheets have no scale";
}

// However the model is turned there.
TEST_F(Layouts, KeepAnnotationsLevelThatFollowThePaper)
{
    type("LINE 1,5 2,5 \n-BLOCK MARK\nA\nY\nY\n0,5 L \n-INSERT MARK\n0,5 1 1 0\n");
    type("TILEMODE 0\nMSPACE\n");
    EXPECT_TRUE(isDrawnAt(1.5, 5));
    type("DVIEW ALL\n\nTW\n90\n\n");
    EXPECT_FALSE(isDrawnAt(1.5, 5));
    // The view is turned by 90 degrees, so the right of the picture is the model's -y. The mark
    // stays level there, and its middle lies 1.5 below the point 0,5.
    EXPECT_TRUE(isDrawnAt(0, 3.5)) << "what is on the right lies below";
    type("TILEMODE 1\n");
    // The model's own view wasn't turned, so the same insertion is seen there as at first.
    EXPECT_TRUE(isDrawnAt(1.5, 5));
}

TEST_F(Layouts, KeepAnnotationsUprightThatAreMirroredOrInATurnedBlock)
{
    type("LINE 0,0 0,1 \n-BLOCK MARK\nA\nY\nY\n0,0 L \n-INSERT MARK\n0,0 1 1 0\n-BLOCK YARD\n0,0 L \n");
    // The marks end at x = 2, 4, 6 and 8: plain, mirrored at x = 3, in a block turned round, and
    // in one both mirrored and turned. Each has to rise from 5 to 6, though by its matrix alone
    // the third would hang down.
    type("-INSERT MARK\n2,5 1 1 0\nMIRROR L \n3,0 3,1 N\n-INSERT YARD\n6,5 1 1 180\n-INSERT YARD\n8,5 -1 1 "
         "90\n");
    type("TILEMODE 0\nMSPACE\n");
    for (const double x : {2, 4, 6, 8})
        EXPECT_TRUE(isDrawnAt(x, 5.5) && !isDrawnAt(x, 4.5)) << x;
}

TEST_F(Layouts, ShowAnnotationsAtTheScaleOfEachViewport)
{
    type("LINE 1,5 2,5 \n-BLOCK MARK\n0,5 L \n-INSERT MARK\n0,5 1 1 0\n");
    inCommand([&] {
        const ZrDbObjectPointer<ZrDbBlockReference> mark(eidlast(), ZrDb::kForWrite);
        ASSERT_TRUE(mark);
        {
            const ZrDbObjectPointer<ZrDbObject> block(mark->blockTableRecord(), ZrDb::kForWrite);
            // The block is made annotative before its insertion gets scales. The inner braces
            // close it again before the contexts are added.
            ZrDbAnnotativeObjectPE::of(block)->setAnnotative(block, true);
        }
        const auto* const scales =
            curDwg->objectContextManager()->contextCollection(zrdbAnnotationScaleCollectionName());
        for (const wchar_t* const name : {L"1:1", L"1:4"}) {
            // The test owns the context it gets here and releases it after each round, once it has
            // been added to the mark.
            const std::unique_ptr<ZrDbObjectContext> scale(scales->getContext(name));
            ZrDbObjectContextPE::getObjectContextPE(mark)->addContext(mark, scale->collectionName(),
                                                                      scale.get());
        }
    });
    // Asks for both places, so a mark drawn at two scales at once fails. At 1:4 the middle is at 6
    // and 1.5 has to be empty.
    const auto isAt = [&](double scale) { // its line lies from 1 to 2 on the sheet
        return isDrawnAt(1.5 * scale, 5) && !isDrawnAt(1.5 * (scale == 1 ? 4 : 1), 5);
    };
    EXPECT_TRUE(isAt(1));
    type("CANNOSCALE 1:4\n");
    EXPECT_EQ(variable<double>(L"CANNOSCALEVALUE"), 0.25);
    EXPECT_TRUE(isAt(4));
    type("U\n");
    EXPECT_EQ(variable<std::string>(L"CANNOSCALE"), "1:1");
    EXPECT_TRUE(isAt(1));

    type("TILEMODE 0\nMSPACE\nCANNOSCALE 1:4\n");
    EXPECT_TRUE(isAt(4));
    type("CANNOSCALE 1:2\n"); // it hasn't got that one
    EXPECT_TRUE(isAt(4)) << "as it was";
    // Objects without the current scale are now hidden, and the mark has none for 1:2. Above it
    // was still seen at 1:4.
    type("ANNOALLVISIBLE 0\n");
    EXPECT_FALSE(isDrawnAt(6, 5));
    type("CANNOSCALE 1:4\nU\n");
    EXPECT_FALSE(isDrawnAt(6, 5));
    type("CANNOSCALE 1:4\n");
    inCommand([] {
        const ZrDbObjectPointer<ZrDbBlockReference> mark(eidlast(), ZrDb::kForWrite);
        // Only the place at 1:4 moves up to 7. In the model the mark is seen at 1:1, and further
        // down still at y = 5.
        mark->setPosition({0, 7, 0});
    });
    EXPECT_TRUE(isDrawnAt(6, 7)) << "what is edited is the place that the viewport shows";
    type("TILEMODE 1\n");
    EXPECT_EQ(variable<std::string>(L"CANNOSCALE"), "1:1");
    EXPECT_TRUE(isAt(1));
    said();
    type("CANNOSCALE large\n");
    cancel();
    EXPECT_EQ(variable<std::string>(L"CANNOSCALE"), "1:1");
    type("CANNOSCALE 1:3\n"); // which the drawing doesn't list yet
    EXPECT_EQ(variable<std::string>(L"CANNOSCALE"), "1:3");
}

// A text in a view that lacks its scale, and one in a title block.
TEST_F(Layouts, AreTheSameAfterWorkAtAnotherScale)
{
    // The text gets the scales 1:1 and 1:4 and goes into the title block as a copy. The viewport
    // is set to 1:10, which the text hasn't got, so what it shows could depend on the scale last
    // used in the model.
    type("ANNOAUTOSCALE 4\nTEXT 3,4 1 0\nHELLO\n\nCHPROP L  A Y\n\nCOPY L \n0,0 0,0 \n-BLOCK TITLE\n0,0\nL \n"
         "CANNOSCALE 1:4\nANNOAUTOSCALE -4\n-LAYOUT Set Layout1\n-INSERT TITLE\n1,1 1 1 0\n"
         "MSPACE\nCANNOSCALE 1:10\nPSPACE\nZOOM E\n");
    Imvel::Image before = painted();
    for (const char* const scale : {"1:1", "1:4", "1:100"}) {
        type("TILEMODE 1\nCANNOSCALE " + std::string(scale) + "\nTILEMODE 0\nREGENALL\nZOOM E\n");
        EXPECT_TRUE(painted() == before) << scale;
    }
    // With the model empty, just the title block is left to see. The scale of a viewport may not
    // change what is on the sheet.
    type("MSPACE\nERASE ALL \nCANNOSCALE 1:1\nREGENALL\n");
    before = painted();
    type("CANNOSCALE 1:4\nREGENALL\n");
    EXPECT_TRUE(painted() == before);
    type("PSPACE\nERASE ALL \n");
    // Guards the comparison above: two empty pictures would have been equal, too.
    EXPECT_FALSE(painted() == before);
}

TEST_F(Layouts, ShowAnnotationsAgainWhenTheirScaleIsTakenBack)
{
    type("TEXT 3,4 2 0\nHELLO\n\nCHPROP L  A Y\n\nTILEMODE 0\nMSPACE\nANNOALLVISIBLE 0\n");
    const Imvel::Image before = painted();
    type("CANNOSCALE 1:50\n");
    EXPECT_FALSE(painted() == before);
    type("U\n");
    EXPECT_TRUE(painted() == before);
    type("TILEMODE 1\nANNOALLVISIBLE 0\n");
    said();
    // Passing through the sheet may not count as a change of scale, or the model would be drawn
    // anew at each return.
    type("TILEMODE 0\nTILEMODE 1\n");
    EXPECT_FALSE(hasSaid("Regenerating")) << "no scale has changed";
}

TEST_F(Layouts, LetOneViewportFillTheWindow)
{
    type("-LAYOUT S Layout1\n");
    const Imvel::Image sheet = painted();
    type("VPMAX\nZOOM 2x\n");
    EXPECT_EQ(variable<int>(L"VPMAXIMIZEDSTATE"), 1);
    type("MVIEW\n");
    // MVIEW works on the sheet, which can't be reached while one viewport fills the window.
    EXPECT_TRUE(hasSaid("VPMIN shows the sheet"));
    EXPECT_FALSE(workingInPaperSpace());
    EXPECT_GT(GetCurVP()->pixelHeight(), painted().height() / 2);
    type("VPMIN\n");
    EXPECT_TRUE(painted() == sheet) << "as it was before the zoom";
    type("VPMAX\nU\n");
    EXPECT_TRUE(painted() == sheet);
    // Leaving the layout ends the state as VPMIN does, so coming back shows the sheet and not the
    // single viewport.
    type("VPMAX\n-LAYOUT S Model\n-LAYOUT S Layout1\n");
    EXPECT_EQ(variable<int>(L"VPMAXIMIZEDSTATE"), 0);
    EXPECT_TRUE(painted() == sheet);
}

// New ones, and those that the user changes while he is on the sheet.
TEST_F(Layouts, ShowTheModelAtSurveyCoordinates)
{
    // Near 5398765 a float moves in steps of 0.5. Pictures kept from before have to match
    // regenerated ones nevertheless, for a new viewport and for a moved one.
    type("CIRCLE 4512345,5398765 30\nZOOM E\n-LAYOUT S Layout1\nERASE ALL \nMVIEW 1,1 5,4\n");
    const Imvel::Image made = painted();
    type("REGENALL\n");
    EXPECT_TRUE(made == painted());
    type("MOVE 1,2 \n0,0 2,1 ");
    const Imvel::Image moved = painted();
    type("REGENALL\n");
    EXPECT_TRUE(moved == painted());
    type("ERASE ALL \n");
    EXPECT_FALSE(moved == painted()) << "there was something to see";
}

TEST_F(Layouts, LeaveTheModelItsOwnCoordinateSystem)
{
    const auto xDirection = [] { return activeHeader()->ucsxdir(); };
    // The view from the right brings its own coordinate system, with x along the world's y. The
    // model keeps the world's, and the sheet finds the turned one again.
    type("-LAYOUT S Layout1\nMSPACE\n-VIEW RIGHT\n");
    EXPECT_EQ(xDirection(), ZrGePoint3d(0, 1, 0));
    type("-LAYOUT S Model\n");
    EXPECT_EQ(xDirection(), ZrGePoint3d(1, 0, 0));
    type("-LAYOUT S Layout1\n");
    EXPECT_EQ(xDirection(), ZrGePoint3d(0, 1, 0)) << "where the user worked on";
}

// On a dark screen they have its colour.
TEST_F(Layouts, ShowDarkEdgesOfShadedBodies)
{
    type("BOX -5,-5 5,5 3\nVSCURRENT Conceptual\n-LAYOUT S Layout1\nERASE ALL \nMVIEW 1,1 5,4\nMSPACE\n"
         "ZOOM C 0,0 30\nVSCURRENT Conceptual\nPSPACE\n");
    const Imvel::Image seen = painted();
    int dark = 0;
    ZrPoint<int> middle;
    ASSERT_TRUE(CCvPixel::worldToPixel(0, {3, 2.5, 0}, middle));
    const Imvel::ImagePixel* const row = seen.row(middle.y);
    // One row through the middle crosses the viewport's borders at 1 and 5 and the sides of the
    // box at 2.5 and 3.5. The lowest byte is enough to tell dark from light.
    for (int x = 0; x < seen.width(); ++x)
        dark += (row[x] & 0xFF) < 64;
    EXPECT_GE(dark, 4) << "two borders, two edges";
}

// In full light, as from above, plain ones would be as white as the paper.
TEST_F(Layouts, ShowShadedBodiesOnWhitePaper)
{
    type("BOX -5,-5 5,5 3\n-LAYOUT S Layout1\nERASE ALL \nMVIEW 1,1 5,4\nMSPACE\n"
         "ZOOM C 0,0 30\nVSCURRENT Realistic\nPSPACE\n");
    const Imvel::Image seen = painted();
    const auto at = [&](const ZrGePoint3d& place) {
        ZrPoint<int> pixel;
        EXPECT_TRUE(CCvPixel::worldToPixel(0, place, pixel));
        return seen.row(pixel.y)[pixel.x] & 0xFF;
    };
    // The middle of the box is compared with the paper beside it. The 20 is added on the left
    // because these numbers are unsigned and a difference could wrap round.
    EXPECT_LT(at({3, 2.5, 0}) + 20, at({1.3, 2.5, 0}));
    EXPECT_GT(at({3, 2.5, 0}), 128U) << "and their shape is seen";
}

// Neither the zoom of the moment nor its sheet.
TEST_F(Layouts, AreSavedAsTheyWereBeforeAViewportFilledTheWindow)
{
    const TemporaryFolder folder;
    const std::string file = folder.path() + "/plan.dwg";
    const auto scale = [] {
        // Entry 0 is the sheet itself, so 1 is the fixture's viewport. If it can't be opened the
        // scale is 0, which the last check of the test refuses.
        const ZrDbObjectPointer<ZrDbViewport> entity(viewportsOfLayout()[1]);
        return entity ? entity->customScale() : 0;
    };
    type("-LAYOUT S Layout1\nSAVEAS\n\n" + file + "\n");
    const double before = scale();
    type("VPMAX\nZOOM 3x\n");
    const Imvel::Image filled = painted();
    // The file gets the scale of the sheet, while the window goes on showing the enlarged viewport
    // without a change.
    type("QSAVE\n");
    EXPECT_TRUE(filled == painted());
    close();
    type("OPEN\n" + file + "\n");
    EXPECT_NEAR(scale(), before, 1e-9);
    EXPECT_GT(before, 0);
}

TEST_F(Layouts, ShowViewportsAgainForWhichThereIsRoomNow)
{
    // Room for the sheet and one viewport. The new one takes it, and the older gets its picture
    // back as soon as the limit rises.
    type("-LAYOUT S Layout1\nMAXACTVP 2\nMVIEW 6,1 8,4\n");
    EXPECT_FALSE(isDrawnAt(3.5, 2.5)) << "the older one has lost its picture";
    type("MAXACTVP 10\n");
    EXPECT_TRUE(isDrawnAt(3.5, 2.5));
}

TEST_F(Layouts, DashLinesAsLongAsOnTheSheetAfterEachZoom)
{
    type("-LINETYPE L DASHED\n\nS DASHED\n\nLINE -10,-7 10,6 \n-LAYOUT S Layout1\nMSPACE\nZOOM C 0,0 30\n");
    type("ZOOM 0.2x\n");
    // The view is now five times as high, so dashes have to be laid out anew for the zoom alone.
    // The regenerated picture shows how long they should be.
    const Imvel::Image zoomed = painted();
    type("REGENALL\n");
    EXPECT_TRUE(zoomed == painted());
}

TEST_F(Layouts, KeepTheViewsThatAProgramSetsWhileItTurnsFromSheetToSheet)
{
    // Selects the viewports of width 4 on both layouts, which leaves out those of the sheets. For
    // each the program turns to its layout, sets the view's centre and goes back to the model.
    // Leaving a layout may not write the old view over the new one.
    type("-LAYOUT\nC\nLayout1\nS2\n"
         "(setq s (ssget \"_X\" '((0 . \"VIEWPORT\") (40 . 4.0))) both (list (ssname s 0) (ssname s 1)))\n"
         "(foreach e both (setq v (entget e)) (setvar \"CTAB\" (cdr (assoc 410 v))) (entmod (subst '(12 30 "
         "20 0) "
         "(assoc 12 v) v)) (setvar \"CTAB\" \"Model\"))\n"
         "(mapcar '(lambda (e) (cdr (assoc 12 (entget e)))) both)\n");
    EXPECT_TRUE(hasSaid("((30.0 20.0 0.0) (30.0 20.0 0.0))"));
}

TEST_F(Layouts, TakeATurnedViewBackAtOnceWhereADimensionFollowsIt)
{
    // The dimension on the sheet is tied to the ends of the model's line, seen through the
    // viewport. Turning the view by 0.5 therefore changes the dimension as well, and one U has to
    // take back both.
    type("CTAB Layout1\nMSPACE\n(setq line (ssname (ssget \"_X\" '((0 . \"LINE\"))) 0) p (mapcar '(lambda "
         "(x) (trans "
         "(trans (list x 0 0) 0 2) 2 3)) '(-10 10)) v (ssname (ssget \"_X\" '((0 . \"VIEWPORT\") (40 . "
         "4.0))) 0))\n"
         "PSPACE\n(setq d (entmakex (list '(0 . \"DIMENSION\") '(70 . 0) (cons 13 (car p)) (cons 14 (cadr "
         "p)) '(10 0 "
         "2 0))))\n"
         "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3) '(1 . "
         "\"ZrDbPointRef\") '(72 . 13) (cons 331 line) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 line)))\n"
         "(entmod (subst '(51 . 0.5) '(51 . 0.0) (entget v)))\n(setq read (cdr (assoc 51 (entget v))))\nU\n"
         "(list read (cdr (assoc 51 (entget v))))\n");
    EXPECT_TRUE(hasSaid("(0.5 0.0)")) << said();
}

// Saving evaluates all fields, whichever sheet is seen.
TEST_F(Layouts, AreNamedByTheirOwnTitles)
{
    const TemporaryFolder folder;
    type("-LAYOUT S Layout1\nTEXT 1,5 0.5 0 %<\\ZrVar CTAB>%\n\n");
    // The title was drawn last, so it is the last object of the current sheet. Its id stays valid
    // while other layouts come to the front.
    const ZrDbObjectId title(zrdbSpaceOf(database()->currentSpaceId())->last(true));
    type("-LAYOUT N Other\n-LAYOUT S Other\nSAVEAS\n\n" + folder.path() + "/plan.dwg\n");
    // Other is shown while the drawing is saved. The field still has to give the name of the sheet
    // it lies on, and follows when that is renamed.
    EXPECT_EQ(ZrDbObjectPointer<ZrDbText>(title)->textString(), L"Layout1");
    type("-LAYOUT R Layout1\nGround\n-LAYOUT C Ground\nAttic\n");
    EXPECT_EQ(ZrDbObjectPointer<ZrDbText>(title)->textString(), L"Ground");
    ZrDbLayout* const attic = zrdbLayoutManager()->findLayoutNamed(L"Attic", database());
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(attic->getBlockTableRecordId());
    // The layout was handed out open, so it is closed once the id of its block has been read.
    attic->close();
    // Walks on to the first text, which is the copy of the title.
    while (walk.currentStub() && !ZrDbText::cast(walk.impEntity()))
        walk.nextStub();
    ASSERT_TRUE(walk.currentStub());
    EXPECT_EQ(ZrDbText::cast(walk.impEntity())->textString(), L"Attic");
}

TEST_F(Layouts, ShowWhatLiesInViewportsBesideThePaper)
{
    // The viewport starts at 12, to the right of the paper. Turning it off has to change well over
    // a few stray pixels, which proves that the circle was seen there.
    type("CIRCLE 5,5 3\n-LAYOUT S Layout1\nZOOM 0.4x\nMVIEW 12,1 16,5\n");
    const Imvel::Image seen = painted();
    type("MVIEW _OFF L \n");
    EXPECT_GT(differentPixels(seen, painted()), 100) << "the circle";
    type("MVIEW -4,-4 20,16\n");
    const Imvel::Image without = painted();
    prefs().ShowPaperBackground = true;
    // The preference was set directly and not by a command, so the regeneration is what brings the
    // paper into the picture.
    type("REGEN\n");
    EXPECT_EQ(differentPixels(without, painted()), 0) << "the paper's shadow lies below it";
}
