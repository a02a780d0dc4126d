// Viewports on a sheet are moved, copied, scaled and turned as all that lies there.
#include "support/Drafting.h"

#include "base/old_globals.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbViewport.h"
#include "display/pixel_conversions.h"
#include "geometry/matrices.h"
#include "runtime/utf8.h"
#include "runtime/ZrPoint.h"
#include "viewports/sheet_places.h"

#include <cmath>
#include <sstream>

// Tests type commands and compare the text that viewports() reads back from paper space. The
// expected strings build on the frame that SetUp leaves: center 3,2.5, size 4 by 3, scale 0.1 and
// the model's 0,0 in the middle.
class SheetViewports : public Drafting
{
protected:
    // From 1,1 to 5,4, and shows the model ten times smaller.
    void SetUp() override
    {
        Drafting::SetUp();
        addSheetViewport();
        type("TILEMODE 0\n");
    }

    // Place, size and twist of each, what is in the middle of its view, and how many corners its outline has.
    std::string viewports()
    {
        std::ostringstream text;
        // Adding 0.0 turns a negative zero into a plain one, which would otherwise print as "-0"
        // and fail the comparison.
        const auto show = [&](double value) { text << std::round(value * 100) / 100 + 0.0 << ' '; };
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->paperSpaceId()); walk.currentStub(); walk.nextStub()) {
            // The cast gives null for other objects on the sheet, and number 1 is the view of the
            // sheet itself, not a frame lying on it.
            const auto* const viewport = ZrDbViewport::cast(walk.impEntity());
            if (!viewport || viewport->number() == 1)
                continue;
            const double twist = viewport->viewTwist();
            // The view center is given along the axes of the twisted view. Turning it back by the
            // twist makes a frame that turned with its contents print the same model point as
            // before.
            const ZrGePoint2d seen = viewport->viewCenterPoint();
            for (const double value :
                 {viewport->centerPoint().x, viewport->centerPoint().y, viewport->width(), viewport->height(),
                  viewport->customScale(), twist * 180 / M_PI,
                  seen.x * std::cos(twist) + seen.y * std::sin(twist),
                  seen.y * std::cos(twist) - seen.x * std::sin(twist)})
                show(value);
            const ZrDbObjectPointer<ZrDbPolyline> outline(viewport->nonRectClipEntityId());
            text << (viewport->isNonRectClipOn() && outline ? "in an outline\n" : "\n");
        }
        return text.str();
    }
};

TEST_F(SheetViewports, FollowTheOtherObjects)
{
    // Scaling by 0.5 about 1,1 keeps that corner: 20 by 15 of the model remain of 40 by 30, so the
    // view center goes to -10,-7.5. Stretching the right side by 2 moves the middle by 1 on the
    // sheet, which is 10 in the model. Turned by 30 degrees, the frame becomes the box around its
    // old shape, 4 cos 30 + 3 sin 30 = 4.96 wide, and an outline keeps the slanted sides.
    const struct {
        const char* typed;
        const char* viewports;
    } cases[] = {
        {"MOVE 1,2 \n0,0 2,1\n", "5 3.5 4 3 0.1 0 0 0 \n"},
        {"COPY 1,2 \n0,0 5,0 \n", "3 2.5 4 3 0.1 0 0 0 \n8 2.5 4 3 0.1 0 0 0 \n"},
        {"SCALE 1,2 \n1,1 0.5\n", "2 1.75 2 1.5 0.1 0 -10 -7.5 \n"}, // less of the model, as large as before
        {"STRETCH C 4.5,0.5 6,4.5 \n0,0 2,0\n", "4 2.5 6 3 0.1 0 10 0 \n"}, // more of it, where it was
        {"ROTATE 1,2 \n3,2.5 90\n", "3 2.5 3 4 0.1 90 0 0 \n"},
        {"ROTATE 1,2 \n1,1 90\n", "-0.5 3 3 4 0.1 90 0 0 \n"},
        {"ROTATE 1,2 \n3,2.5 30\n", "3 2.5 4.96 4.6 0.1 30 0 0 in an outline\n"},
        {"ROTATE 1,2 \n3,2.5 C 90\n", "3 2.5 4 3 0.1 0 0 0 \n3 2.5 3 4 0.1 90 0 0 \n"},
    };
    for (const auto& [typed, expected] : cases) {
        type(typed);
        EXPECT_EQ(viewports(), expected) << typed;
        // A single undo has to bring back place, size, twist and view together, as the next case
        // starts from them.
        type("U\n");
        EXPECT_EQ(viewports(), "3 2.5 4 3 0.1 0 0 0 \n") << typed;
    }
    set(L"VPROTATEASSOC", 0);
    type("ROTATE 1,2 \n3,2.5 90\n");
    EXPECT_EQ(viewports(), "3 2.5 3 4 0.1 0 0 0 \n") << "the model stays upright";
    set(L"VPROTATEASSOC", 1);
}

TEST_F(SheetViewports, ShowPerspectivesAsLargeAndWhereTheyWere)
{
    type("CIRCLE 0,0 9\nMSPACE\nDVIEW ALL \nPO 0,0,0 20,-50,30\nD\n\n\nPSPACE\n");
    // Looks the viewport up anew at each call, so that one model point can be followed through a
    // command.
    const auto placeOfCorner = [&] { return onSheet(*viewportBehindSheet(), *swinddata, {6, 4, 2}); };
    const ZrGePoint3d before = placeOfCorner();
    const struct {
        const char* typed;
        double angle; // round 0,0
    } cases[] = {{"STRETCH C 4.5,0.5 6,4.5 \n0,0 2,0\n", 0},
                 {"SCALE 1,2 \n1,1 0.8\n", 0},
                 {"CIRCLE 4,3 1\nVPCLIP 1,2 5,3\n", 0},
                 {"ROTATE 1,2 \n0,0 30\n", 30},
                 {"ROTATE 1,2 \n0,0 30\nROTATE P \n0,0 60\n", 90}};
    for (const auto& [typed, angle] : cases) {
        // Some cases run several commands, so they go back to a mark: one U would take back the
        // last command only.
        type("UNDO M\n");
        type(typed);
        // Only turns about 0,0 may move the point on the sheet. With angle 0 it has to stay, even
        // while the frame around it is stretched, scaled or clipped.
        const ZrGePoint3d expected =
            ZrGeMatrix3d::rotation(angle * M_PI / 180, ZrGeVector3d::kZAxis, {}) * before;
        EXPECT_LT(placeOfCorner().distanceTo(expected), 1e-9) << typed << said();
        type("UNDO B\n");
    }
}

// Titles had turned beside upright views.
TEST_F(SheetViewports, TurnInWhateverWayTheSheetsObjectsAreTurned)
{
    // A quarter turn about 0,0 takes the center 3,2.5 to -2.5,3 and swaps width and height. The
    // string named turned is the frame as SetUp leaves it, which the array keeps as its first
    // item.
    const std::string quarter = "-2.5 3 3 4 0.1 90 0 0 \n",
                      askew = "1.35 3.67 4.96 4.6 0.1 30 0 0 in an outline\n",
                      turned = "3 2.5 4 3 0.1 0 0 0 \n";
    type("ARRAY 1,2 \nP 0,0 2 90 Y\n");
    EXPECT_EQ(viewports(), turned + quarter) << said();
    // The block has its base at 0,0, so inserting it there at an angle turns the viewport about
    // the same point as the array did.
    type("U\n-BLOCK\nQ\n0,0 1,2 \n");
    const struct {
        const char* typed;
        const std::string& viewports;
    } cases[] = {{"-INSERT\n*Q\n0,0 1 90\n", quarter},
                 {"-INSERT\n*Q\n0,0 1 30\n", askew},
                 {"-INSERT\nQ\n0,0 1 1 90\nEXPLODE L \n", quarter},
                 {"-INSERT\nQ\n0,0 1 1 30\nEXPLODE L \n", askew}};
    for (const auto& [typed, expected] : cases) {
        // The quarter turn reaches left to x = -4, so the display is widened before L looks for
        // the last object.
        type("ZOOM -9,-9 9,9\n" + std::string(typed));
        EXPECT_EQ(viewports(), expected) << typed << said();
        type("ERASE ALL \n");
    }
}

TEST_F(SheetViewports, KeepOutlinesThatAreSeenOrNeededAndNoOthers)
{
    // Both the block and its insertion use axes turned by 30 degrees, so the turns cancel out and
    // the frame must end upright without an outline.
    type("ZOOM -9,-9 9,9\nUCS Z 30\n-BLOCK\nQ\n0,0 ALL \n-INSERT\nQ\n0,0 1 1 0\nEXPLODE ALL \nUCS W\n");
    EXPECT_EQ(viewports(), "3 2.5 4 3 0.1 0 0 0 \n") << said();
    type("ERASE ALL \nPLINE 1,1 W 0.1 0.1 5,1 5,4 1,4 C\nMVIEW O L\nROTATE ALL \n0,0 90\n");
    EXPECT_NE(viewports().find("in an outline"), std::string::npos) << "a frame that somebody has drawn";
}

TEST_F(SheetViewports, ShowWhatTheyShowedWhenTheyWereCopied)
{
    // A height of 60 in a frame 3 high makes the scale 3 / 60 = 0.05, and the copy has to take
    // over this view, not the one from SetUp.
    type("MSPACE\nZOOM C 5,5 60\nPSPACE\nCOPY 1,2 \n0,0 5,0 \n");
    EXPECT_EQ(viewports(), "3 2.5 4 3 0.05 0 5 5 \n8 2.5 4 3 0.05 0 5 5 \n");
    type("ERASE L \nMSPACE\nZOOM C 0,0 30\nPSPACE\nSTRETCH C 4.5,0.5 6,4.5 \n0,0 2,0\n");
    EXPECT_EQ(viewports(), "4 2.5 6 3 0.1 0 10 0 \n");
}

TEST_F(SheetViewports, ShowNothingOfWhatIsDraggedOverTheSheet)
{
    type("CIRCLE 8,2 1\nROTATE 9,2 \n7,2\n");
    ZrPoint<int> low, high, right;
    // Both corners lie 0.1 inside the frame, so its own lines are not compared. If the sheet's
    // circle were wrongly drawn through the viewport, it would show near 3.8,2.7, well within this
    // area.
    CCvPixel::worldToPixel(0, {1.1, 3.9, 0}, low);
    CCvPixel::worldToPixel(0, {4.9, 1.1, 0}, high);
    CCvPixel::worldToPixel(0, {9, 3, 0}, right);
    const Imvel::Image before = picture();
    move({right.x, right.y});
    const Imvel::Image dragged = picture();
    // Without a visible change elsewhere, finding none inside the viewport would prove nothing.
    EXPECT_NE(dragged, before);
    int changed = 0;
    for (int y = std::min(low.y, high.y); y < std::max(low.y, high.y); ++y)
        for (int x = low.x; x < high.x; ++x)
            changed += dragged.row(y)[x] != before.row(y)[x];
    EXPECT_EQ(changed, 0);
    cancel();
}

TEST_F(SheetViewports, GoWithTheirOutlines)
{
    type("CIRCLE 8,3 1\nMVIEW O L\nMOVE 9,3 \n0,0 0,2\n");
    // The leading line break ties the match to the start of a row, which needs the viewport from
    // SetUp to be listed first.
    EXPECT_NE(viewports().find("\n8 5 2 2 "), std::string::npos) << viewports();
    // Erasing the first circle must not take the copy along, so the copied viewport needs an
    // outline of its own.
    type("COPY 9,5 \n0,0 0,2 \nERASE 9,5 \n");
    EXPECT_NE(viewports().find("\n8 7 2 2 "), std::string::npos) << viewports();
}

TEST_F(SheetViewports, HaveAnOutlineStillWhateverIsMadeOfIt)
{
    // Offsetting inwards by 0.5 leaves radius 1.5, hence width 3. After SUBTRACT only a piece 1
    // wide is left of the strip, yet the viewport stays 4 wide. The broken circle keeps three
    // quarters and still spans 4.
    const struct {
        const char *typed, *outline;
    } cases[] = {
        {"OFFSET E Y 0.5 6,3 8,3 \n", "CIRCLE 3"},
        {"OFFSET E Y 0.5 6,3 M 8,3 8,3 \n\n", "CIRCLE 3"}, // the next one
        {"REGION 6,3 \n", "REGION 4"},
        {"REGION 6,3 \nEXPLODE 6,3 \n", "CIRCLE 4"},
        {"REGION 6,3 \nPLINE 8,3 9,3 9,9 8,9 C\nREGION L \nUNION 8,7 6,3 \n", "REGION 4"},
        {"REGION 6,3 \nPLINE 8,3 9,3 9,9 8,9 C\nREGION L \nSUBTRACT 8,7 \n6,3 \n", "REGION 4"},
        {"EXTRUDE 6,3 \n2\n", "CIRCLE 4"},
        {"REVOLVE 6,3 \n0,0 0,1\n\n", "CIRCLE 4"},
        {"BREAK 6,3 8,1\n", "ARC 4"},
    };
    for (const auto& [typed, expected] : cases) {
        type("CIRCLE 8,3 2\nMVIEW O L\n");
        type(typed);
        std::string outline;
        ZrDbQuickSpaceIterator walk;
        // The text stays empty if no viewport is clipped or its outline cannot be opened, so a
        // lost outline fails the comparison.
        for (walk.setSpace(database()->paperSpaceId()); walk.currentStub(); walk.nextStub())
            if (const auto* const viewport = ZrDbViewport::cast(walk.impEntity());
                viewport && viewport->isNonRectClipOn())
                if (const ZrDbObjectPointer<ZrDbEntity> clip(viewport->nonRectClipEntityId()); clip)
                    outline = zr::toUtf8(clip->isA()->dxfName()) + ' ' +
                              std::to_string(std::lround(viewport->width()));
        EXPECT_EQ(outline, expected) << typed;
        type("ERASE ALL \n");
    }
    // The first cases switch OFFSET to erasing its source, and this switches it back.
    type("OFFSET E N 1 \n");
}
