/*
 * Tests how viewports, sheets, coordinate systems and named views keep their state and find it
 * again, and how places and pictures are taken from them. Commands are typed outside the
 * inApplication and inCommand blocks, direct calls are mostly made within them, and results are
 * read from system variables or the current viewport. State carries on from step to step within a
 * test, so the order of the typed lines matters. On a layout, viewport number 1 is the sheet
 * itself and higher numbers are viewports lying on it.
 */
#include "modules/views/viewport_services.h"
#include "window/viewport_services.h"

#include <cmath>

#include "application/current_drawing.h"
#include "clipboard/screenshots.h"
#include "database/coordinates.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerStateManager.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbUcsPlane.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "display/ZrDisplay.h"
#include "geometry/matrices.h"
#include "graphics/window.h"
#include "host/application.h"
#include "modules/views/viewport_conversions.h"
#include "modules/views/viewport_info.h"
#include "pal/Seat.h"
#include "runtime/ZrPoint.h"
#include "support/Drafting.h"
#include "variables/system_variables.h"
#include "viewports/current_ucs.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

using Zorv::eBadArgument;
using Zorv::eOk;

class ViewportServices : public Drafting
{
protected:
    int viewport() { return variable<int>(L"CVPORT"); }
    // Gives the first coordinate of a point variable. A failed read is reported as a failed
    // expectation but doesn't end the test.
    double xOf(const wchar_t* point)
    {
        resbuf value;
        EXPECT_EQ(zredGetVar(point, &value), ListStatus::Normal);
        return value.value.pointValue[0];
    }
    double originX() { return xOf(L"UCSORG"); }
};

TEST_F(ViewportServices, MoveBetweenTheSheetAndItsViewports)
{
    inApplication([&] {
        // The drawing starts in the model tab, where there is no sheet to go to or to leave.
        EXPECT_EQ(zredPspace(), eBadArgument); // no layout
        EXPECT_EQ(zredMspace(), eBadArgument);
    });
    type("TILEMODE 0\n");
    addSheetViewport();
    // Empties the printed text, so that the last check sees only what the calls below print.
    said();
    inApplication([&] {
        const int sheet = 1, window = 2;
        EXPECT_EQ(viewport(), sheet);
        EXPECT_EQ(zredSetCurrentVPort(sheet), eOk);
        // From the sheet this call doesn't enter a viewport; that takes zredMspace(). The way back
        // is likewise refused and needs zredPspace().
        EXPECT_EQ(zredSetCurrentVPort(window), ViewportStatus::CannotChange);
        EXPECT_EQ(zredMspace(nullptr), eBadArgument);
        EXPECT_EQ(zredMspace(database()), eOk);
        EXPECT_NE(viewport(), sheet);
        EXPECT_EQ(zredMspace(), eOk); // it is there
        EXPECT_EQ(zredActiveViewportId(), zredViewportIdFromNumber(viewport()));
        EXPECT_EQ(zredSetCurrentVPort(sheet), ViewportStatus::CannotChange);
        // An unknown number is a bad argument, unlike a known one that can't be reached from here.
        EXPECT_EQ(zredSetCurrentVPort(77), eBadArgument);
        EXPECT_EQ(zredPspace(), eOk);
        EXPECT_EQ(viewport(), sheet);
    });
    // The calls change the space silently, without the messages of typed commands.
    EXPECT_FALSE(hasSaid("space"));
}

// Each space is left as it will be found again.
TEST_F(ViewportServices, ComeBackToTheTileAndTheViewsOfBefore)
{
    // Gives the third viewport an origin and two zooms of its own, which the stay on the sheet
    // must not touch.
    type("-VPORTS\n2\nV\nCVPORT 3\nUCS 5,5\n\nZOOM 2x\nZOOM 2x\n");
    const double height = variable<double>(L"VIEWSIZE");
    type("ELEVATION 3\nTILEMODE 0\n");
    EXPECT_EQ(viewport(), 1);
    EXPECT_EQ(variable<double>(L"ELEVATION"), 0);
    type("BASE 2,1\n");
    EXPECT_EQ(xOf(L"INSBASE"), 2);
    EXPECT_EQ(originX(), 0); // the sheet has its own
    type("TILEMODE 1\n");
    EXPECT_EQ(viewport(), 3);
    EXPECT_EQ(originX(), 5);
    EXPECT_EQ(variable<double>(L"ELEVATION"), 3);
    // The base point of the model is still at world 0, and the origin lies at 5, so it reads 0 - 5
    // = -5.
    EXPECT_EQ(xOf(L"INSBASE"), -5) << "the origin, seen from there";
    EXPECT_EQ(variable<double>(L"VIEWSIZE"), height);
    type("ZOOM Previous\n");
    // Each 2x halved the height. One step back doubles it again, which also shows that the history
    // of views outlived the change of space.
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 2 * height, 1e-6);
}

// A quick hand turns the wheel further while the view is still drawn.
TEST_F(ViewportServices, ComeAsNearByNotchesThatWaitAsBySingleOnes)
{
    const double height = variable<double>(L"VIEWSIZE");
    // Two notches remain in sum: 1 + 1 - 1 + 1. The turn backwards is there so that waiting
    // notches of both directions have to be added up.
    for (const int turned : {1, 1, -1, 1})
        wheel({300, 300}, turned);
    const double single = variable<double>(L"VIEWSIZE"), left = xOf(L"VIEWCTR");
    EXPECT_LT(single, height / 2);
    // Takes the two remaining notches back, so that the second run starts from the same height as
    // the first.
    wheel({300, 300}, -1);
    wheel({300, 300}, -1);
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), height, 1e-9);
    // All four turns are sent in one step of the driver, with no wait between them, whereas
    // wheel() was called for them one at a time.
    host().driver().then([this] {
        constexpr int notch = 120;
        for (const int turned : {1, 1, -1, 1})
            zr::Seat::get().turnWheel(host().windows().activeWindow(), {300, 300}, turned * notch);
    });
    wait(0);
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), single, 1e-9);
    EXPECT_NEAR(xOf(L"VIEWCTR"), left, 1e-9);
}

TEST_F(ViewportServices, FindEachLayoutAsTheyLeftIt)
{
    // Changes to the layout and tells which viewport is current there: 1 for the sheet, more for
    // one lying on it.
    const auto show = [this](const std::string& layout) {
        type("LAYOUT Set\n" + layout + "\n");
        return viewport();
    };
    type("LAYOUT New\nSecond\n");
    EXPECT_EQ(show("Layout1"), 1);
    type("ZOOM 2x\n");
    const double height = variable<double>(L"VIEWSIZE");
    EXPECT_EQ(show("Second"), 1);
    // The second layout is left from inside its viewport, the first from its sheet; each must come
    // back in that way.
    type("MSPACE\n");
    const int inside = viewport();
    EXPECT_EQ(show("Layout1"), 1);
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), height, 1e-9);
    EXPECT_EQ(show("Second"), inside);
}

TEST_F(ViewportServices, StepBackThroughTenCoordinateSystems)
{
    constexpr int kept = 10;
    inApplication([&] {
        EXPECT_EQ(zredRestorePreviousUCS(), Zorv::eNotApplicable);
        // Sets eleven systems with origins 1 to 11. Each change stores the one before it, so the
        // world system is stored first and drops out when the eleventh is set.
        for (int i = 1; i <= kept + 1; ++i) {
            ZrGeMatrix3d moved;
            moved.setCoordSystem({double(i), 0, 0}, {1, 0, 0}, {0, 1, 0},
                                 {0, 0, -1}); // Z is X x Y all the same
            EXPECT_EQ(zredSetCurrentUCS(moved), eOk);
        }
        ZrGeMatrix3d now;
        zredGetCurrentUCS(now);
        // The Z axis handed in pointed down, yet the stored one points up.
        EXPECT_EQ(now(2, 2), 1);
        // Steps back from 10 to 1. The current system, 11, was never stored, and nothing is left
        // after 1.
        for (int i = kept; i > 0; --i) {
            EXPECT_EQ(zredRestorePreviousUCS(), eOk);
            EXPECT_EQ(originX(), i);
        }
        EXPECT_EQ(zredRestorePreviousUCS(), Zorv::eNotApplicable);
    });
}

TEST_F(ViewportServices, EachSheetHasACoordinateSystemOfItsOwn)
{
    const auto origin = [] { return csps->origin().x; };
    // Only Layout1 is given the origin 5; the second sheet must still be at 0.
    type("-LAYOUT N Second\n-LAYOUT S Layout1\nUCS 5,5 \n-LAYOUT S Second\n");
    EXPECT_EQ(origin(), 0);
    type("UCS 7,7 \n-LAYOUT S Layout1\n");
    EXPECT_EQ(origin(), 5);
    // Undoes the change of layout, so the second sheet is current again with its own 7.
    type("U\n");
    EXPECT_EQ(origin(), 7);
    // The model has kept 0 all along, and the return to the sheets finds the last one used.
    type("TILEMODE 1\n");
    EXPECT_EQ(origin(), 0);
    type("TILEMODE 0\n");
    EXPECT_EQ(origin(), 7);
}

TEST_F(ViewportServices, NameTheCoordinateSystem)
{
    inApplication([] {
        ZrString name;
        ZrDbObjectId id;
        ZrDbUcsPlane front;
        front.setOrthographic(false, ZrDb::kViewFront);
        // A quarter turn about Z: X points along the old Y. It matches no standard system and so
        // has no name.
        const ZrGeMatrix3d turned = ZrGeMatrix3d().setCoordSystem({}, {0, 1, 0}, {-1, 0, 0}, {0, 0, 1});
        EXPECT_EQ(zredGetCurUCSInfo(name, id), eOk);
        EXPECT_EQ(name, L"World");
        zredSetCurrentUCS(turned);
        EXPECT_EQ(zredGetCurUCSInfo(name, id), eOk);
        EXPECT_EQ(name, L"Unnamed");
        applyUcs(front, 1, 0, true);
        EXPECT_EQ(zredGetCurUCSInfo(name, id), eOk);
        EXPECT_EQ(name, L"Front");
        // A standard system has a name but no record in the drawing, so the id stays null.
        EXPECT_TRUE(id.isNull());
    });
}

TEST_F(ViewportServices, KnowWhetherAViewIsTheOneThatIsSeen)
{
    ZrDbViewTableRecord seen;
    inApplication([&] {
        EXPECT_EQ(zredGetCurrentView(seen), eOk);
        EXPECT_TRUE(zredCompareToCurrentViewport(&seen));
        seen.setPerspectiveEnabled(true);
        EXPECT_FALSE(zredCompareToCurrentViewport(&seen));
        seen.setPerspectiveEnabled(false);
        seen.setHeight(2 * seen.height()); // the width alone is enough
        EXPECT_TRUE(zredCompareToCurrentViewport(&seen));
        // Fetches the view afresh, because the height was doubled for the check above.
        zredGetCurrentView(seen);
    });
    type("ZOOM 3x\n");
    inApplication([&] {
        EXPECT_FALSE(zredCompareToCurrentViewport(&seen));
        EXPECT_EQ(zredSetCurrentView(&seen, nullptr), eOk);
        // Setting the stored view must lead exactly back to the state that the comparison accepts.
        EXPECT_TRUE(zredCompareToCurrentViewport(&seen));
        EXPECT_EQ(zredRestoreCurrentView({}), ViewportStatus::ViewNotRestored);
    });
}

TEST_F(ViewportServices, PerspectiveIsSwitchedOnOnce)
{
    // Counts the stored views, to see whether a call has added a step to go back to.
    const auto kept = [] { return GetCurVP()->settings().history.count; };
    inCommand([&] {
        const int before = kept();
        zrForceCurViewportPerspective();
        EXPECT_TRUE(GetCurVP()->settings().view.mode & ViewMode::Perspective);
        EXPECT_TRUE(zrInternalIsCurVPZoomUndoAvailable());
        EXPECT_EQ(kept(), before + 1);
        // The view is in perspective already, so this must not add a second step that would undo
        // nothing.
        zrForceCurViewportPerspective();
        EXPECT_EQ(kept(), before + 1);
        EXPECT_TRUE(zredGetCurGsView());
        // Coordinates are compared one by one: the close point is about 1.27e-6 away in a straight
        // line, but neither coordinate differs by more than 0.9e-6. A difference of 1e-6 is
        // already too much.
        const double origin[] = {0, 0, 0}, close[] = {0.9e-6, -0.9e-6, 0}, apart[] = {1e-6, 0, 0};
        EXPECT_TRUE(vec_eq(origin, close));
        EXPECT_FALSE(vec_eq(origin, apart));
    });
}

TEST_F(ViewportServices, ANamedViewBringsTheUserToItsSpace)
{
    // Desk is saved in the model and Corner on the sheet, so that restoring either from the other
    // side needs a change of space.
    type("-VIEW Save\nDesk\nTILEMODE 0\nZOOM 3x\n-VIEW Save\nCorner\n");
    const double height = variable<double>(L"VIEWSIZE");
    addSheetViewport();
    type("TILEMODE 1\n-VIEW Restore\nCorner\n");
    EXPECT_EQ(variable<int>(L"TILEMODE"), 0);
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), height, 1e-9);
    type("-VIEW Restore\nDesk\n");
    EXPECT_GT(viewport(), 1); // through one that lies on the sheet
    // While LINE is running the space can't change under it, so the view is refused and the
    // viewport stays current.
    type("LINE 0,0 '-VIEW Restore\nCorner\n");
    EXPECT_TRUE(hasSaid("can't be shown here"));
    EXPECT_GT(viewport(), 1);
    cancel();
    // A standard view belongs to the model, too: asked for on the sheet, it goes into a viewport
    // rather than turning the sheet.
    type("PSPACE\n-VIEW Front\n");
    EXPECT_GT(viewport(), 1);
    EXPECT_EQ(GetCurVP()->to_pview().direction, ZrGeVector3d(0, -1, 0));
}

TEST_F(ViewportServices, ANamedViewBringsItsLayersAndScale)
{
    // Gives two answers: whether the layer is frozen everywhere, and whether it is frozen in the
    // current viewport.
    const auto isHidden = [](const wchar_t* name) {
        ZrDbLayerTableRecord* layer = nullptr;
        ZrDbSymbolUtilities::openSymbol(layer, name, ZrDb::kForRead, SymUtil::kLayer, curDwg);
        const bool isFrozen = layer && layer->isFrozen();
        // The id and the flag are read before the layer is closed; the pointer must not be used
        // after that.
        const ZrDbObjectId id = layer ? layer->objectId() : ZrDbObjectId();
        if (layer)
            layer->close();
        // In the model tab a null id is passed, so nothing is opened and the second answer is
        // false.
        const ZrDbObjectPointer<ZrDbViewport> seenThrough(isTileModeOn() ? ZrDbObjectId()
                                                                         : GetCurVP()->recordId());
        return std::pair(isFrozen, seenThrough && seenThrough->isLayerFrozenInViewport(id));
    };
    // Saves the view with Pipes frozen and the scale at 1:2, and puts it in the category Plans.
    type("-LAYER N Pipes\nF Pipes\n\nCANNOSCALE 1:2\n-VIEW S\nWalls\n-VIEW LA Walls\nS\nC Walls\nPlans\n\n");
    // Both are changed before restoring, else the checks would pass even if nothing were brought
    // back.
    type("-LAYER T Pipes\n\nCANNOSCALE 1:1\n-VIEW R\nWalls\n");
    EXPECT_TRUE(isHidden(L"Pipes").first);
    EXPECT_EQ(variable<std::string>(L"CANNOSCALE"), "1:2");
    EXPECT_FALSE(hasSaid("can't be frozen"));
    type("-LAYER T Pipes\nS Pipes\n\n-VIEW R\nWalls\n"); // else both variants are taken for one
    EXPECT_TRUE(isHidden(L"Pipes").first);
    // Pipes was current, and a current layer can't be frozen. Restoring therefore has to make
    // layer 0 current first.
    EXPECT_EQ(variable<std::string>(L"CLAYER"), "0");
    said();
    type("-VIEW ?\n\n");
    EXPECT_TRUE(hasSaid("Model    Plans"));
    type("-LAYER T Pipes\n\nTILEMODE 0\n");
    addSheetViewport();
    type("MSPACE\n-VIEW R\nWalls\n");
    // Inside a viewport of the sheet the layer is frozen for that viewport only, and stays visible
    // elsewhere.
    EXPECT_EQ(isHidden(L"Pipes"), std::pair(false, true)) << "in this viewport alone";
    type("PSPACE\n-VIEW S\nWalls\n\n");
    EXPECT_TRUE(hasSaid("other space"));
    type("TILEMODE 1\n-VIEW R\nWalls\n");
    // In the model the layer is frozen for the whole drawing, which the sheets feel as well; the
    // user is told so by name.
    EXPECT_TRUE(hasSaid("Sheets don't show these layers now, either: Pipes."));
    type("-VIEW D Walls\n");
    ZrArray<ZrString> states;
    curDwg->getLayerStateManager()->getLayerStateNames(states);
    // The layer state saved with the view goes when the view is deleted.
    EXPECT_TRUE(states.isEmpty());
}

TEST_F(ViewportServices, ANamedViewOfASheetIsShownOnThatOne)
{
    const auto tab = [&] { return variable<std::string>(L"CTAB"); };
    type("-LAYOUT N Second\n-LAYOUT S Layout1\n-VIEW S\nOne\n-LAYOUT S Second\n-VIEW S\nTwo\n");
    type("TILEMODE 1\n-VIEW R\nOne\n");
    EXPECT_EQ(tab(), "Layout1");
    // Two lies on another sheet, and a running command can't be taken there.
    type("LINE 0,0 '-VIEW R\nTwo\n");
    EXPECT_TRUE(hasSaid("can't be shown here"));
    cancel();
    type("-VIEW R\nTwo\n");
    EXPECT_EQ(tab(), "Second");
    // Deletes the sheet of the first view and zooms in on the other, so that a restored view is
    // noticed by its greater height.
    type("-LAYOUT D Layout1\nZOOM 2x\n");
    const double height = variable<double>(L"VIEWSIZE");
    type("-VIEW R\nOne\n"); // its own is gone
    // Without its own sheet the view is shown on the current one.
    EXPECT_EQ(tab(), "Second");
    EXPECT_GT(variable<double>(L"VIEWSIZE"), height);
}

TEST_F(ViewportServices, FindPlacesOfTheDrawingInTheWindow)
{
    type("ZOOM\nWindow\n0,0\n10,10\n");
    inApplication([&] {
        const double given[] = {4, 3, 0};
        double found[3];
        ZrPoint<int> pixel;
        ASSERT_TRUE(zredCoordFromWorldToPixel(0, given, pixel));
        ASSERT_TRUE(zredCoordFromPixelToWorld(0, pixel, found));
        // The window is 10 units high. A place rounded to a whole pixel can come back wrong by up
        // to the size of one, for example 0.01 units at 1000 pixels.
        const double onePixel = 10.0 / pictureHeight();
        EXPECT_NEAR(found[0], 4, onePixel);
        EXPECT_NEAR(found[1], 3, onePixel);
        const DisplayRect& window = GetCurVP()->scale().window;
        // The edge itself still counts as on the screen; one pixel further doesn't.
        EXPECT_TRUE(zredPointOnScreen({window.xMax, window.yMin, 0}));
        EXPECT_FALSE(zredPointOnScreen({window.xMax + onePixel, window.yMin, 0}));
        ZrGePoint3d corner{window.xMin, window.yMin, 7};
        zredTranformWorldToLogical(0, corner);
        // The left edge of the window becomes 0, and the depth of 7 is dropped.
        EXPECT_NEAR(corner.x, 0, 1e-6);
        EXPECT_EQ(corner.z, 0);

        ZrGePoint3d nearest;
        // Starts at a value that is no answer, so the -1 below proves that it was written even for
        // an empty list.
        int index = 7;
        EXPECT_EQ(zredGetVisualNearestVertexOnLineSeg({}, {0, 0, 0}, nearest, index), 3);
        EXPECT_EQ(index, -1);
        // Seen from above the second lies as near as the third.
        EXPECT_EQ(zredGetVisualNearestVertexOnLineSeg({{9, 9, 0}, {1, 0, 50}, {1, 0, 0}}, {0, 0, 0}, nearest,
                                                      index),
                  0);
        // Both lie 1 unit from the origin in plan, as the height of 50 isn't seen. The first of
        // equals wins.
        EXPECT_EQ(index, 1);
    });
    type("VPOINT 1,-1,1\nPERSPECTIVE 1\n");
    inApplication([&] {
        ASSERT_TRUE(GetCurVP()->to_pview().mode & ViewMode::Perspective);
        // The third point is one third of the way along the line: (9, 3, 6) / 3 = (3, 1, 2).
        const ZrGePoint3d from(0, 0, 0), to(9, 3, 6), on(3, 1, 2);
        const ZrGePoint3d before = GetCurVP()->projection().eye();
        ZrGePoint3d nearest;
        double distance = 7;
        // Far from the line, but before it.
        zredGetVisualNearestPointFromLineSeg(from, to, on + (before - on) / 2, nearest, distance);
        EXPECT_LT(nearest.distanceTo(on), 1e-6);
        EXPECT_NEAR(distance, 0, 1e-9);
        // This point is as far beyond the end as the line is long, at (18, 6, 12). The nearest
        // point must stop at the end and not follow the line further.
        zredGetVisualNearestPointFromLineSeg(from, to, to + (to - from), nearest, distance);
        EXPECT_LT(nearest.distanceTo(to), 1e-6);
        EXPECT_GT(distance, 1);
    });
}

TEST_F(ViewportServices, CountPlacesInEachSystemOfAnyViewport)
{
    type("-VPORTS\n2\nV\nVPOINT 0,-1,1\n");
    inApplication([] {
        // Finds the other viewport by its window number and must not return the current one.
        const ZrViewport* const other = zredGetViewportHandle(GetCurVP()->nextVis()->windowNumber());
        ASSERT_TRUE(other && other != GetCurVP());
        const double place[] = {3, 4, 0}, right[] = {1, 0, 0};
        double display[3] = {}, back[3] = {}, shift[3] = {}, x = 0, y = 0;
        int unitX = 0, unitY = 0;
        EXPECT_FALSE(zredCVWTD(static_cast<const void*>(nullptr), place, display, true));
        ASSERT_TRUE(zredCVWTD(place, display, true));
        // The view is tilted by 45 degrees, so 4 units along Y appear as 4 * 0.707, about 2.83.
        EXPECT_NEAR(display[1], 4 * std::sqrt(0.5), 1e-9); // seen from the front, and from above
        // The place lies at world height 0, so its depth can be worked out from x and y alone.
        EXPECT_NEAR(zredCvtDispToWorldAndNormalizeZOnly(display[0], display[1]), display[2], 1e-9);
        ASSERT_TRUE(zredCVDTW(display, back));
        EXPECT_NEAR(back[1], 4, 1e-9);
        ASSERT_TRUE(zredCVWTDV(right, shift) && zredCVDTSC(display[0], display[1], &unitX, &unitY) &&
                    zredCVSCTD(unitX, unitY, &x, &y));
        // X runs across the screen in this view and keeps its full length.
        EXPECT_NEAR(shift[0], 1, 1e-9);
        // Screen units are whole numbers, so the way there and back may lose up to one of them.
        EXPECT_NEAR(x, display[0], 1 / GetCurVP()->scale().unitsPerDisplay);
        ASSERT_TRUE(zredCVWTD(other, place, display, true));
        EXPECT_NEAR(display[1], 4, 1e-9); // a plan
    });
}

TEST_F(ViewportServices, MakePicturesOfViewportsAndTheirPieces)
{
    type("COLOR 1\nLINE 0,0 10,10 \nZOOM W 0,0 10,10\n-VPORTS\n2\nV\n");
    inApplication([] {
        const ZrViewport& viewport = *GetCurVP();
        const int width = viewport.pixelWidth(), height = viewport.pixelHeight();
        EXPECT_EQ(zrediGenerateThumbnailImage(100, 1000, viewport.windowNumber()).height(),
                  zrgsGetScreenShot(viewport.windowNumber(), {100, 1000}).height());
        EXPECT_GT(zrediGenerateThumbnailImage(100, 1000, -1).height(), 0);
        // The larger excess is 0 when the picture fits into 180 by 140 and touches at least one
        // side: 180 by 120 gives max(0, -20).
        EXPECT_EQ(std::max(zredGenerateThumbnailBitmap().width() - 180,
                           zredGenerateThumbnailBitmap().height() - 140),
                  0);
        EXPECT_EQ(zrgsGetScreenShotForLayoutView().width(), ZrDisplay::curDisplay()->width());

        // Pixel by pixel it is what the whole has there.
        const Imvel::Image whole = zrgsGetScreenShot(-1, {width, height});
        // Both edges belong to the rectangle: from width / 4 to width / 4 + 99 makes 100 columns,
        // just the size asked for below, so nothing is scaled.
        const PixelRect middle{width / 4, height / 4, width / 4 + 99, height / 4 + 49};
        const Imvel::Image piece = zrgsGetScreenShotEx(-1, {100, 50}, middle);
        ASSERT_EQ(piece.width(), 100);
        ASSERT_EQ(piece.height(), 50);
        int different = 0;
        for (int y = 0; y < 50; ++y)
            for (int x = 0; x < 100; ++x)
                different += piece.row(y)[x] != whole.row(middle.y1 + y)[middle.x1 + x];
        // Allows fewer than 100 of the 5000 pixels to differ.
        EXPECT_LT(different, 100);
        // A viewport number that isn't there and an empty rectangle both give an empty picture.
        EXPECT_TRUE(zrgsGetScreenShotEx(0, {100, 50}, middle).isEmpty());
        EXPECT_TRUE(zrgsGetScreenShotEx(-1, {100, 50}, {}).isEmpty());
    });
}
