// Hatches of areas that the user points into, and what becomes of them when their boundaries change.
#include <ctime>
#include <filesystem>
#include <fstream>
#include <numbers>
#include <set>

#include "database/open_objects.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLine.h"
#include "geometry/curves3d.h"
#include "hatch/filled.h"
#include "regeneration/draw_order.h"
#include "reporting/usage_client.h"
#include "runtime/utf8.h"
#include "support/CurveDrafting.h"
#include "viewports/view_transforms.h"

using std::numbers::pi;

namespace
{
// Each test begins with a rectangle of 8 by 6 (area 48) round a circle of radius 1 (area pi). So
// 48 - pi stands for the rectangle with its island left out, 48 for both together, and pi for the
// circle alone. Tests that need other geometry erase this first or open a new drawing.
class PickedHatches : public CurveDrafting
{
protected:
    // The base class is set up before anything is typed. HPGAPTOL goes to 0 first, so that a
    // tolerance left from elsewhere can't close gaps that a test wants open.
    void SetUp() override
    {
        CurveDrafting::SetUp();
        type("HPGAPTOL 0\nPLINE 1,1 9,1 9,7 1,7 _c\nCIRCLE 5,4 1\n");
    }
    void TearDown() override
    {
        // These settings are changed by single tests and would change how later ones pick, draw or
        // join areas. They are typed while the base class still stands. HPNAME, HPSCALE, HPANG and
        // others aren't among them: a test that depends on one types it itself, and several put
        // theirs back at their end.
        type("HPDRAWMODE A\nHPPATHWIDTH 0.25\nHPBOUNDRETAIN 0\nHPGAPTOL 0\nHPSEPARATE 0\nHPPICKMODE 0\n");
        CurveDrafting::TearDown();
    }

    // Gathers the hatches in the order in which the iterator meets them. Tests rely on that order:
    // found[0] is the one made first, and back() the newest. Entities that aren't hatches fail the
    // cast and are passed over.
    std::vector<ZrDbObjectId> hatches()
    {
        std::vector<ZrDbObjectId> found;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (ZrDbHatch::cast(walk.impEntity()))
                found.push_back(walk.currentStub());
        return found;
    }
    static double areaOf(ZrDbObjectId hatch)
    {
        // The result of getArea isn't looked at. If it sets nothing, -1 remains, which no expected
        // area comes near, so the comparison in the test fails instead of passing by chance.
        double area = -1;
        ZrDbObjectPointer<ZrDbHatch>(hatch)->getArea(area);
        return area;
    }
    // Clicks a place in space as it appears in a view from any side. The point is turned into the
    // coordinates of the view, of which x and y serve for the pointer. The pointer comes to rest
    // beside the place first and then clicks; the last Enter ends the command.
    void hatchWhereSeen(const ZrGePoint3d& place)
    {
        type("HATCH\n");
        const ZrGePoint3d seen = GetCurVP()->cvwtd(place);
        moveTo(seen.x + 0.1, seen.y);
        clickAt(seen.x, seen.y);
        type("\n");
    }
    // Gives -1 unless there is exactly one hatch, so a check of the area is a check of the number
    // too. A stray second hatch, or none, fails the test.
    double area() // of the only one
    {
        const auto found = hatches();
        return found.size() == 1 ? areaOf(found[0]) : -1;
    }
    // Unlike area(), which measures within the outlines, this measures what is really covered:
    // room that is left for a text lowers filled() but not area(). It gives -1, too, unless there
    // is exactly one hatch.
    double filled()
    {
        const auto found = hatches();
        return found.size() == 1 ? filledBy(found[0]) : -1;
    }
};
} // namespace

TEST_F(PickedHatches, FillTheAreaRoundAPoint)
{
    type("HATCH 2,2\n\n");
    EXPECT_NEAR(area(), 48 - pi, 1e-6) << said();
    type("U\n");
    EXPECT_EQ(hatches().size(), 0u);

    type("HATCH 2,2\n5,4\n2,3\n"); // the island too, and the first once more
    EXPECT_TRUE(hasSaid("hatched already"));
    EXPECT_NEAR(area(), 48, 1e-6);
    // _U takes back the island alone, so 48 becomes 48 - pi again. Then 10,5 lies outside the
    // rectangle and 1,2 on its left side; neither may add anything or end the command.
    type("_U\n10,5\n1,2\n\n");
    EXPECT_TRUE(hasSaid("lies on an object"));
    EXPECT_NEAR(area(), 48 - pi, 1e-6);
    // The hatch that was begun in the circle goes with the cancelled command. The one that is
    // counted was finished before.
    type("HATCH 5,4\n");
    cancel();
    EXPECT_EQ(hatches().size(), 1u);
}

TEST_F(PickedHatches, CanFillIslands)
{
    // The small circle has radius 0.5, thus area pi / 4. Its name is kept in i, so that it can be
    // chosen by name later, when a fill lies round it. _M has nothing to work on before a first
    // area is picked.
    type("CIRCLE 3,3 0.5\n(setq i (entlast))\nHATCH _M\n");
    EXPECT_TRUE(hasSaid("Nothing is picked"));
    // The points 5,3 and 3,2.5 lie on the two circles, whose insides are filled then: 48 - pi - pi
    // / 4 grows to 48. A circle that is named once more has nothing left to give, hence the
    // refusal that follows.
    type("2,2\n_M\n5,3\n3,2.5\n");
    EXPECT_NEAR(area(), 48, 1e-6) << said();
    type("5,3\n");
    EXPECT_TRUE(hasSaid("bounds no area"));
    type("_U\n!i\n");
    EXPECT_NEAR(area(), 48, 1e-6) << said();
    // The last step alone is undone. The small circle is an island again while the large one stays
    // filled, so pi / 4 is missing and not pi + pi / 4.
    type("_U\n\n\n");
    EXPECT_NEAR(area(), 48 - pi / 4, 1e-6) << said();
    type("MOVE 3,2.5 \n0,0\n0.1,0\n"); // it stays so
    EXPECT_NEAR(area(), 48 - pi / 4, 1e-6);
}

TEST_F(PickedHatches, LeaveRoomForTexts)
{
    type("HPNAME SOLID\nHATCH 2,2\n\n");
    const double whole = area();
    // The point 8,6 lies far from the text, so the room round the text doesn't depend on where the
    // user clicks.
    type("U\nTEXT 2,2 0.5 0 ROOM\n\nHATCH 8,6\n\n");
    const double around = filled();
    EXPECT_GT(whole - around, 0.5) << said();
    EXPECT_NEAR(area(), whole, 1e-6); // of the floor, which goes on below its name
    // Moving the circle makes the hatch find its area anew. The room for the text has to be kept
    // in that, too; without it filled() would grow by more than 0.5.
    type("MOVE 5,3 \n0,0\n0.1,0\n");
    EXPECT_NEAR(filled(), around, 0.01);
}

// Of a bar in a section, whose number stands in a circle at the end of a leader.
TEST_F(PickedHatches, LeaveRoomForNumbersInNotes)
{
    type("ATTDEF\n\nNR\n\n7\n0,0\n0.3\n0\nCIRCLE 0.1,0.1 0.5\n-BLOCK\nPOS\n0,0\nL -0.5,0.1 \n\nHPNAME "
         "SOLID\n");
    // The note is made from its raw groups: the block POS as its content at 2,3 and a leader that
    // ends at 7,6. Its name is kept in note for the move below.
    type("(entmake (list '(0 . \"MULTILEADER\") '(300 . \"CONTEXT_DATA{\") '(296 . 1) (cons 341 (tblobjname "
         "\"BLOCK\" \"POS\")) '(15 2 3 0) '(302 . \"LEADER{\") '(10 2 3 0) '(11 1 0 0) '(304 . "
         "\"LEADER_LINE{\") "
         "'(10 7 6 0) '(305 . \"}\") '(303 . \"}\") '(301 . \"}\")))\n(setq note (entlast))\nHATCH 8,6\n\n");
    const double around = filled();
    // The note is moved 90 units up, out of the rectangle. The hatch then covers the place of the
    // circle, whose radius is 0.5: pi / 4, about 0.785, is gained. The leader line takes no room
    // of its own.
    type("MOVE !note \n0,0\n0,90\n");
    EXPECT_NEAR(filled() - around, pi / 4, 0.01) << said();
}

TEST_F(PickedHatches, LeaveNoRoomForTextsThatNobodySees)
{
    // With ATTREQ 0 the insertion asks for no value and takes the default, Maple. TREES is the
    // current layer just while the block is inserted, so the insertion lies on it and its
    // definition on 0.
    type("ATTREQ 0\nATTDEF\n\nNAME\nPlant\nMaple\n3,2\n0.5\n0\n-BLOCK\nTREE\n0,0\nL\n\n-LAYER M TREES\n\n"
         "-INSERT\nTREE\n0,0\n1\n1\n0\n-LAYER S 0\n\nHATCH 8,6\n\n");
    EXPECT_LT(filled(), 48 - pi - 0.5);
    for (const char* const hides : {"OFF", "F"}) { // though the text itself lies on layer 0
        // U removes the hatch of the turn before. The layer is turned on first, so that the second
        // turn tests freezing alone and not a layer that is still off.
        type(std::string("U\n-LAYER ON TREES\n") + hides + " TREES\n\nHATCH 8,6\n\n");
        EXPECT_NEAR(filled(), 48 - pi, 0.01) << hides;
    }
    // TearDown doesn't put this one back.
    type("ATTREQ 1\n");
}

TEST_F(PickedHatches, MayUsePartsOfObjects)
{
    // The half axes are 4 and 2, so the whole ellipse has 8 pi. The line through its centre leaves
    // 4 pi on the side of 3,4, although neither object ends where they cross.
    type("ERASE ALL \nELLIPSE _c 5,4 9,4 5,6\nLINE 5,0 5,8 \nHATCH 3,4\n\n");
    EXPECT_NEAR(area(), 4 * pi, 1e-6) << said();
    // The top side ends at 1.1,5 and the left one begins at 1,5. That gap of 0.1 is too wide for
    // the tolerance 0 from SetUp, but not for the 0.2 that is typed within the same run
    // afterwards.
    type("ERASE ALL \nLINE 1,1 9,1 9,5 1.1,5 \nLINE 1,5 1,1 \nHATCH 2,2\n");
    EXPECT_TRUE(hasSaid("Nothing closed"));
    type("_A\n_Gap\n0.2\n\n2,2\n\n");
    EXPECT_NEAR(area(), 32, 1e-6) << said();
    // No tolerance is typed here: the 0.2 from the run before still holds. Both cross lines stop
    // 0.1 short of the sides, and the area reaches the sides nevertheless: 8 by 4, not 7.8 by 4.
    type("ERASE ALL \nLINE 1,0 1,8 \nLINE 9,0 9,8 \nLINE 1.1,1 8.9,1 \nLINE 1.1,5 8.9,5 \nHATCH 2,2\n\n");
    EXPECT_NEAR(area(), 32, 1e-6) << said(); // ends that stop short of a side
}

TEST_F(PickedHatches, SnapOnlyWhereTheyBegin)
{
    // OSMODE 1 snaps to end points. The click at 8.95,6.95 thus means the corner 9,7 when it sets
    // the origin. When it picks an area, no snap may pull it onto a line.
    type("PLINE 1,7.4 9,7.4 9,7.5 1,7.5 _c\nOSMODE 1\nHATCH 5,4\n_O\n_S\n");
    clickAt(8.95, 6.95);
    type("No\n\n-HATCHEDIT ALL \n_AD\n");
    // The strip is 8 by 0.1, so the click is 0.05 away from either line. Snapped to one of them,
    // it would lie on an object and pick nothing. The sum is the circle, pi, and the strip, 0.8.
    clickAt(8, 7.45); // between two lines that lie closer than the aperture
    type("\nOSMODE 4133\n");
    EXPECT_NEAR(area(), pi + 0.8, 1e-6) << said();
    EXPECT_TRUE(ZrDbObjectPointer<ZrDbHatch>(hatches().at(0))->originPoint().isEqualTo({9, 7}));
}

TEST_F(PickedHatches, AreFoundAtOnceWhateverLiesThere)
{
    // The rows try sizes and shapes that could make a search slow or inexact: huge circles, ends
    // at 1e17, endless lines alone and in a block, and a point at 1e300. In the last row a line
    // ties the circle to the right side, and the circle is left out all the same: 8 by 7 less pi.
    const struct {
        const char* drawn;
        const char* point;
        double area; // 0: nothing closed surrounds it
    } cases[] = {
        {"CIRCLE 0,0 100000\nLINE 1,1 3,1 3,3 _c\n", "2.5,1.5", 2},
        {"CIRCLE 0,4 1000000\nLINE -1,0 20,0 \nLINE -1,8 20,8 \nLINE 9,-1 9,9 \nLINE 5,-1 5,9 \n", "6,4", 32},
        {"ARC 1,6 6,0 1e17,1e17\n", "3,5", 0},
        {"LINE 0,1 1e17,1 \nLINE -1e17,2 1e17,2 \nLINE 1,0 1,3 \nLINE 4,0 4,3 \n", "2,1.5", 3},
        {"", "1e16,0", 0},
        {"", "1e300,5", 0},
        {"PLINE 1,1 9,1 9,8 1,8 _c\nXLINE 5,0 5,1 \n", "2,2", 28},
        {"XLINE 0,0 1,0 \nXLINE 0,0 0,1 \nXLINE 4,0 0,4 \n", "1,1", 8},
        {"LINE 7,1 7,2 \nXLINE 5,0 5,1 \n-BLOCK\nAXIS\n0,0 ALL \n-INSERT\nAXIS\n0,0 1 1 0\nBOX 7,3 8,4 1\n"
         "PLINE 1,1 9,1 9,8 1,8 _c\n",
         "2,2", 28},
        {"SPLINE 1,1 9,8 1,8 9,1 \n\n\n", "5,7", -1},                                // it crosses itself
        {"PLINE 1,1 9,1 9,8 1,8 _c\nLINE 9,4 7,4 \nCIRCLE 6,4 1\n", "2,2", 56 - pi}, // an island on a stem
    };
    // An area of 0 is compared with -1, which is what area() gives without a hatch. A negative one
    // means that just some area larger than 1 is wanted.
    for (const auto& each : cases) {
        type("ERASE ALL \n");
        type(each.drawn);
        type(std::string("HPGAPTOL 0\nHPNAME SOLID\nHATCH ") + each.point + "\n\n");
        if (each.area >= 0)
            EXPECT_NEAR(area(), each.area ? each.area : -1, 1e-6) << each.drawn << said();
        else
            EXPECT_GT(area(), 1) << each.drawn << said();
    }
}

// A room of short walls, far larger than the view, with an island at its end and much beside it.
TEST_F(PickedHatches, ReachFarBeyondTheView)
{
    type("ERASE ALL \n");
    // 40 steps of 10 make each side 400 long out of separate lines, so the room has 160000. The
    // 400 circles to its right start at x = 500 and only add objects that the search has to pass
    // by.
    std::string drawn;
    for (int i = 0; i < 40; ++i) {
        const std::string at = std::to_string(10 * i), next = std::to_string(10 * i + 10);
        drawn += "LINE " + at + ",0 " + next + ",0 \nLINE " + at + ",400 " + next + ",400 \nLINE 0," + at +
                 " 0," + next + " \nLINE 400," + at + " 400," + next + " \n";
        for (int row = 0; row < 10; ++row)
            drawn += "CIRCLE " + std::to_string(500 + 50 * i) + "," + std::to_string(100 * row) + " 5\n";
    }
    // The view is 4 high round 200,350, so none of the walls at 0 and 400 and no part of the
    // island at 200,20 are in it. The island must still be found: 100 pi is taken off.
    type(drawn + "CIRCLE 200,20 10\nZOOM _C 200,350 4\nHPNAME SOLID\nHATCH 200,350\n\n");
    EXPECT_NEAR(area(), 160000 - 100 * pi, 1e-6) << said();

    type("ERASE Last \n"); // though none of its edges is seen
    EXPECT_EQ(hatches().size(), 0u) << said();

    // The wall from 200,0 to 210,0 is erased. The opening is 10 wide and the tolerance 11, so it
    // is bridged in a straight line and the area stays the same.
    type("ERASE 205,0 \nHPGAPTOL 11\nHATCH 200,350\n\n"); // a wall is missing now
    EXPECT_NEAR(area(), 160000 - 100 * pi, 1e-6) << said();
}

TEST_F(PickedHatches, BridgeGapsAlsoWithinClosedWalls)
{
    // The frame of 30 by 20 is closed, so there is always an area of 600 to fall back on. The
    // search must prefer the smaller one whose gap of 0.5 the tolerance allows.
    type("HPNAME SOLID\nERASE ALL \nPLINE 0,0 30,0 30,20 0,20 C\n");
    for (const auto& [drawn, withGap, without] :
         {std::tuple("PLINE 10,5 20,5 20,15 10,15 10,5.5 \n", 100, 600), {"LINE 10,0.5 10,20 \n", 400, 600}})
        for (const auto& [tolerance, wanted] : {std::pair("1", withGap), {"0.4", without}}) {
            type(std::string(drawn) + "HPGAPTOL " + tolerance + "\nHATCH 15,10\n\n");
            EXPECT_EQ(hasSaid("has gaps"), wanted == withGap) << drawn;
            EXPECT_NEAR(area(), wanted, 1e-6) << drawn << tolerance;
            // The first erases the hatch, the second what was drawn for this turn. The frame stays
            // for the next one.
            type("ERASE L \nERASE L \n");
        }
}

// Frames of a hull, seen from above as lines from side to side.
TEST_F(PickedHatches, EndAtSplinesThatStandUpright)
{
    type("HPNAME SOLID\nERASE ALL \nSPLINE 0,0 90,36 180,45 300,48 420,45 600,0 \n\n\n");
    type("SPLINE 0,0 90,-36 180,-45 300,-48 420,-45 600,0 \n\n\n");
    type(
        "(foreach each '((180 45 42) (300 48 45)) (setq i 0) (command \"_.SPLINE\") (repeat 16 (command "
        "(list "
        "(car each) (* (cadr each) (cos (* i (/ pi 8)))) (* (caddr each) (sin (* i (/ pi 8)))))) (setq i (1+ "
        "i))) (command \"_C\" \"\"))\n");
    // The point lies between the two frames, which are 120 apart. The expected area is thus about
    // 120 times 93.4, a width between 90 and 96.
    type("ZOOM E\nHATCH 220,10\n\n");
    EXPECT_NEAR(area(), 11213.851, 1e-3) << said();
}

TEST_F(PickedHatches, HeedWhatIsSeenOfBlocks)
{
    // A row gives what goes into the block, what is done to the insertion, and the limits of what
    // may be filled. The rectangle has 56. A circle that is seen takes 4 pi, a square 16, and a
    // line that goes right through leaves half, 28. Where a text takes room its exact size isn't
    // fixed, so those rows have a range.
    const struct {
        const char *inBlock, *then;
        double least, most;
    } cases[] = {
        {"CIRCLE 5,5 2\n", "", 56 - 4 * pi, 56 - 4 * pi},
        {"-LAYER _N F\n\nCIRCLE 5,5 2\nCHPROP _L \n_LA\nF\n\n", "-LAYER _F F\n\n", 56, 56},
        {"CIRCLE 5,5 2\n", "XCLIP 7,5 \n_N\n_R\n15,15 30,30\n", 56, 56},
        {"CIRCLE 5,5 2\n", "XCLIP 7,5 \n_N\n_R\n0,0 10,10\n", 56 - 4 * pi, 56 - 4 * pi},
        {"PLINE 3,3 7,3 7,7 3,7 _c\n", "XCLIP 5,7 \n_N\n_R\n3,3 7,7\n", 40, 40}, // along its edges
        {"PLINE 3,3 7,3 7,7 3,7 _c\n", "XCLIP 5,7 \n_N\n_I\n_R\n3,3 7,7\n", 40, 40},
        {"LINE 5,-5 5,15 \n", "XCLIP 5,7 \n_N\n_R\n0,0 10,10\n", 28, 28}, // its shown part is a wall
        {"LINE 5,-5 5,15 \n", "XCLIP 5,7 \n_N\n_R\n0,0 10,4\n", 56, 56},
        {"TEXT 4,4 1 0 abc\n\n", "", 50, 55}, // texts have room
        {"LINE 5,-5,9 5,15,9 \nTEXT 3,3,9 1 0 abc\n\n", "DVIEW 5,14 \nPO 5,5,0 5,5,20\nCL F 4\n\n", 56,
         56}, // an upper storey
        {"XLINE 5,-5,9 5,15,9 \n", "DVIEW 5,14 \nPO 5,5,0 5,5,20\nCL F 4\n\n", 56, 56},
        {"LINE 5,-5,9 5,15,9 \nTEXT 3,3,9 1 0 abc\n\n",
         "XCLIP 5,14 \n_N\n_R\n-9,-9 20,20\nXCLIP 5,14 \n_C\n0,0,4\n0,0,-1\n", 56, 56},
        {"LINE 5,-5,3 5,15,3 \nTEXT 3,3,3 1 0 abc\n\n",
         "XCLIP 5,14 \n_N\n_R\n-9,-9 20,20\nXCLIP 5,14 \n_C\n0,0,4\n0,0,1\n", 25, 27.5},
        {"(entmake '((0 . \"DIMENSION\") (70 . 0) (10 5 4 0) (13 2 3 0) (14 8 3 0)))\n", "", 55, 55.97},
    };
    for (const auto& each : cases) {
        // The block is called b in each row, so each needs a drawing in which that name is still
        // free.
        newDrawing();
        type(each.inBlock);
        // The base point and the place of insertion are the same, 5,5, so the contents stay where
        // they were drawn and the clip corners in the rows can be read as coordinates of the
        // drawing.
        type("-BLOCK b\n5,5\nALL \n-INSERT b\n5,5 1 1 0\n");
        type(each.then);
        type("HPNAME SOLID\nPLINE 1,1 9,1 9,8 1,8 _c\nHATCH 2,2\n\n");
        EXPECT_GT(filled(), each.least - 0.01) << said();
        EXPECT_LT(filled(), each.most + 0.01) << said();
        close();
    }
}

TEST_F(PickedHatches, JoinGapsOnlyWhereThereAreAny)
{
    type("ERASE ALL \nLINE 1,1 9,1 9,5 1.1,5 \nLINE 1,5 1,1 \nHPGAPTOL 0.2\nHPNAME SOLID\nHATCH 2,2\n\n");
    EXPECT_TRUE(hasSaid("has gaps"));
    EXPECT_NEAR(area(), 32, 1e-6) << said();
    // The outline that closes the gap of 0.1 isn't one of the drawn lines, and a hatch that was
    // picked by a point in it doesn't follow them.
    EXPECT_FALSE(ZrDbObjectPointer<ZrDbHatch>(hatches().at(0))->associative());
    // The tolerance is still 0.2 when this hatch is made. On a closed outline it must change
    // nothing: no word of gaps, and the hatch follows. Scaled by 2, 32 becomes 128.
    type("ERASE ALL \nPLINE 1,1 9,1 9,5 1,5 _c\nHATCH 2,2\n\nHPGAPTOL 0\nSCALE 2,1 \n1,1\n2\n");
    // This can only hold if hasSaid looks no further back than the last type(), since the first
    // half of the test did bring that message.
    EXPECT_FALSE(hasSaid("has gaps"));
    EXPECT_NEAR(area(), 128, 1e-6) << "it follows";
}

TEST_F(PickedHatches, FollowSelectedLinesAcrossTheirGaps)
{
    // The bottom line ends at 9,1 and the right one stands at 9.1, so a gap of 0.1 remains.
    // Without a tolerance the four lines bound nothing, and no hatch is left behind.
    type("ERASE ALL \nLINE 1,1 9,1 \nLINE 9.1,1 9.1,5 \nLINE 9.1,5 1,5 \nLINE 1,5 1,1 \nHPNAME SOLID\n"
         "HATCH _S ALL \n\n");
    EXPECT_TRUE(hatches().empty());
    type("HPPICKMODE 0\nHPGAPTOL 0.2\nHATCH _S ALL \n\n");
    EXPECT_NEAR(area(), 32.4, 1e-6) << said();
    // The tolerance is 0 again, yet the hatch follows over the gap it was made with. The right
    // side moves from 9.1 to 11.1: 8.1 by 4 becomes 10.1 by 4.
    type("HPGAPTOL 0\nSTRETCH _C 8,-9 99,99 \n0,0\n2,0\n");
    EXPECT_NEAR(area(), 40.4, 1e-6) << said();
    // Only the right line moves, so both its ends come away from the others by about 1. That is
    // more than the hatch was made to bridge.
    type("MOVE 11.1,3 \n0,0\n1,0\n"); // a wider gap
    EXPECT_TRUE(hasSaid("lost its boundary"));
}

TEST_F(PickedHatches, ShowWhereAnOutlineIsOpen)
{
    // The outline ends at 1,4 and began at 1,1. The marks for its open ends are drawn over the
    // picture and outlast the cancelled command until REDRAW; they aren't objects.
    type("ERASE ALL \nLINE 1,1 9,1 9,5 1,4 \n");
    const Imvel::Image before = picture();
    type("HATCH 4,2\n");
    EXPECT_TRUE(hasSaid("circles show"));
    cancel();
    EXPECT_NE(picture(), before);
    type("REDRAW\n");
    EXPECT_EQ(picture(), before);
    type("LINE 0,0 900,0\n\nHATCH 0.5,0.5\n");
    EXPECT_FALSE(hasSaid("circles show")) << "they lie beyond the window";
}

// A column: concrete around the stirrup and in it, but not in the bars.
TEST_F(PickedHatches, LeaveOutIslandsOfEachAreaThatIsPicked)
{
    // The stirrup cuts the 80 of the column into a rim of 32 and an inner area of 48. The two bars
    // in the latter take 2 pi.
    type("ERASE ALL \nHPISLANDDETECTION 1\nHPNAME SOLID\n"
         "PLINE 0,0 10,0 10,8 0,8 _c\nPLINE 1,1 9,1 9,7 1,7 _c\nCIRCLE 3,4 1\nCIRCLE 7,4 1\n");
    // Both orders are tried, because the area picked first must not decide what counts as an
    // island: the stirrup bounds both areas, and the bars are holes in one of them.
    for (const char* const picks : {"5,4\n0.5,0.5\n", "0.5,0.5\n5,4\n"}) {
        type(std::string("HATCH ") + picks + "\n");
        EXPECT_NEAR(area(), 80 - 2 * pi, 1e-6) << picks << said();
        type("MOVE 3,5 \n0,0\n0.5,0\n"); // it follows
        EXPECT_NEAR(area(), 80 - 2 * pi, 1e-6) << picks << said();
        // The first takes back the move of the bar, the second the hatch.
        type("U\nU\n");
    }
}

// The larger circle is the smaller one, seen from where the symbol begins.
TEST_F(PickedHatches, GoRoundAllPartsOfASymbol)
{
    type("ERASE ALL \nCIRCLE 2,2 1\nCIRCLE 4,4 2\n-BLOCK\nRINGS\n0,0\nALL\n\n-INSERT RINGS\n0,0 1 1 0\n"
         "PLINE 0.5,0.5 9,0.5 9,7 0.5,7 _c\nHATCH 1,5\n\n");
    // The circles have pi and 4 pi, together 15.708, but they overlap in a lens of 0.108. What is
    // left out is their common outline, 15.6, and not the sum, nor one circle alone.
    EXPECT_NEAR(area(), 8.5 * 6.5 - 15.6, 1e-3) << said();
}

TEST_F(PickedHatches, LieInTheUsersPlaneWhereverTheirEdgesAre)
{
    // The rectangle lies at height 25, the line of the second row at 3, and the hatch is made at
    // 2. All bound it as seen from above: 10 by 5, then 4 by 5 to the left of the line. The
    // wipeout of the third row covers everything up to y = 3, so 4 by 3 remain.
    const std::string room = "PLINE 0,0,25 10,0 10,5 0,5 _c\n";
    const std::pair<std::string, double> cases[] = {
        {room, 50},
        {room + "LINE 4,-1,3 4,6,3 \n", 20},
        // What hides a line doesn't keep it from bounding the area, and ends it as well.
        {room + "LINE 4,-1 4,6 \n(entmake '((0 . \"WIPEOUT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbWipeout\") "
                "(10 -1 -1 0) (11 20 0 0) (12 0 4 0)))\n",
         12}};
    for (const auto& [drawn, size] : cases) {
        // The elevation goes back to 0 before each row is drawn; otherwise points without a height
        // of their own would lie at the 2 from the row before.
        type("ERASE ALL \nELEVATION 0\n" + drawn + "ELEVATION 2\n-HATCH 1,1 \n");
        EXPECT_NEAR(area(), size, 1e-6) << drawn << said();
        EXPECT_EQ(ZrDbObjectPointer<ZrDbHatch>(hatches().at(0))->elevation(), 2) << drawn;
    }
    type("ELEVATION 0\n");
}

TEST_F(PickedHatches, GetWhatTheOptionsSay)
{
    // The options after 2,2 change a hatch that is there already. The centre of the rectangle as
    // origin is 5,4, and 45 percent of transparency leave an alpha of 255 * 0.55 = 140.25, which
    // is rounded, hence the tolerance of 1.
    type("HATCH _P\n_USER\n0\n0.5\nNo\n2,2\n_CO\n3\n.\n_T\n45\n_O\n_E\n_C\nN\n_DR\n_B\n\n");
    const auto found = hatches();
    ASSERT_EQ(found.size(), 1u) << said();
    ZrDbObjectPointer<ZrDbHatch> hatch(found[0]);
    EXPECT_EQ(hatch->patternType(), ZrDbHatch::kUserDefined);
    EXPECT_EQ(hatch->colorIndex(), 3);
    EXPECT_TRUE(hatch->originPoint().isEqualTo({5, 4}));
    EXPECT_NEAR(hatch->transparency().alpha(), 255 * 0.55, 1);
    // The commands below erase this hatch, so it mustn't be held open here any longer.
    hatch.close();

    // HPSPACE is set in the middle of the command and must reach the hatch that is already shown.
    // For a pattern of the user's own, patternScale() gives this spacing.
    type("ERASE ALL \nCIRCLE 5,4 1\nHATCH 5,4\n'HPSPACE 0.25\n\n");
    EXPECT_EQ(ZrDbObjectPointer<ZrDbHatch>(hatches()[0])->patternScale(), 0.25) << said();

    for (const char* const pattern : {"ANSI31\n1\n0\n", "_G\n\n0\n\n"}) {
        // The style that is set leaves out everything within the outer circle, 4 pi. If it were
        // lost when the pattern changes, the inner circle would be filled again and 48 - 3 pi come
        // out.
        type(std::string("ERASE ALL \nPLINE 1,1 9,1 9,7 1,7 _c\nCIRCLE 5,4 2\nCIRCLE 5,4 1\n"
                         "HATCH _A _S _O\n\n_P\n") +
             pattern + "2,2\n\n"); // it keeps the style
        EXPECT_NEAR(area(), 48 - 4 * pi, 1e-6) << said();
    }
}

// It is drawn while the window is.
TEST_F(PickedHatches, ArentCountedAmongTheObjectsThatBoundThem)
{
    // With HPPICKMODE 1 the command selects objects. The first click opens a window, and the
    // second closes it from right to left across the left side of the rectangle. Meanwhile a hatch
    // is shown at 2,2 that this window crosses as well.
    type("HPPICKMODE 1\nHATCH\n");
    clickAt(2, 2);
    moveTo(0.5, 1.5);
    wait(400);
    EXPECT_EQ(hatches().size(), 1u);
    clickAt(0.5, 1.5);
    // The rectangle alone counts, not the hatch that is shown for the time being. As the circle
    // wasn't selected it is no island, so the area is the full 48.
    EXPECT_TRUE(hasSaid("\n1 found\n")) << said();
    type("\n\n");
    EXPECT_NEAR(area(), 48, 1e-6);
}

TEST_F(PickedHatches, ShowWhatIsSetWhileTheirObjectsAreSelected)
{
    // The point 5,3 lies on the circle and selects it. The angle that is set while the selection
    // goes on has to reach the hatch at once: 30 degrees are pi / 6.
    type("HPPICKMODE 1\nHPNAME ANSI31\nHPANG 0\nHATCH\n5,3\n'HPANG 30\n");
    ASSERT_EQ(hatches().size(), 1u);
    EXPECT_NEAR(ZrDbObjectPointer<ZrDbHatch>(hatches()[0])->patternAngle(), pi / 6, 1e-9);
    type("\n\nHPANG 0\n");
}

TEST_F(PickedHatches, FollowTheirBoundary)
{
    type("HATCH 2,2\n\n");
    type("MOVE 5,3 \n0,0\n1,0\n"); // the circle alone
    EXPECT_NEAR(area(), 48 - pi, 1e-6);
    // The circle stands at 6,4 since the move, and its radius becomes 2. It still lies within the
    // rectangle, so just 4 pi instead of pi are left out.
    type("SCALE 6,3 \n6,4\n2\n");
    EXPECT_NEAR(area(), 48 - 4 * pi, 1e-6) << said();
    type("MOVE ALL \n0,0\n3,0\n");
    EXPECT_NEAR(area(), 48 - 4 * pi, 1e-6);
    // This takes back the common move and the scaling. The hatch must return with its circle, to
    // 48 - pi.
    type("U\nU\n");
    EXPECT_NEAR(area(), 48 - pi, 1e-6);
    // Without the rectangle there is nothing to follow. The hatch keeps its last shape and is cut
    // loose, instead of vanishing with the outline.
    type("ERASE 1,2 \n");
    EXPECT_TRUE(hasSaid("lost its boundary"));
    EXPECT_NEAR(area(), 48 - pi, 1e-6);
    EXPECT_FALSE(ZrDbObjectPointer<ZrDbHatch>(hatches()[0])->associative());
}

// Also where the point that was clicked lies outside then.
TEST_F(PickedHatches, FollowWallsThatAreStretched)
{
    // The four lines enclose 2,1 to 8,2, an area of 6. The text ends in the middle of the command,
    // and each row goes on with the point to pick.
    const std::string wall = "LINE 0,1 9,1 \nLINE 0,2 9,2 \nLINE 2,0 2,3 \nLINE 8,0 8,3 \nHATCH ";
    // In the first row the wall at 8 goes to 5, so 7,1.5 lies outside of the area from 2 to 5. A
    // new search from that point would find another area or none; the hatch has to follow its
    // walls instead.
    const struct {
        const char* typed;
        double area;
    } cases[] = {
        {"7,1.5\n\nSTRETCH C 5,-1 10,4 \n0,0\n-3,0\n", 3},
        {"3,1.5\n\nSTRETCH C 1,-1 2.5,4 \n0,0\n3,0\n", 3},
        {"7,1.5\n\nMOVE 8,0.5 \n0,0\n-4,0\n", 2},
    };
    for (const auto& [typed, expected] : cases) {
        type("ERASE ALL \n" + wall + typed);
        EXPECT_NEAR(area(), expected, 1e-9) << typed << said();
        EXPECT_TRUE(ZrDbObjectPointer<ZrDbHatch>(hatches()[0])->associative()) << typed;
    }
}

// Both points that were clicked lie in the room then, whose outline belongs to the same boundary.
TEST_F(PickedHatches, StayInWallsThatAreStretchedAwayFromARoom)
{
    type("ERASE ALL \nPLINE 0,0 10,0 10,4 0,4 _c\nPLINE 1,1 9,1 9,3 1,3 _c\n"
         "LINE 5,0 5,1 \nLINE 5,3 5,4 \nLINE 9,2 10,2 \nHATCH 9.5,1.5\n9.5,2.5\n\n");
    EXPECT_NEAR(area(), 12, 1e-9) << said();
    // Before, the part right of x = 5 has 5 by 4 less 4 by 2, which is 12, cut in two by the line
    // at y = 2. Then the sides move by 2 and it has 7 by 4 less 6 by 2, which is 16. The room now
    // reaches to x = 11, over both points.
    type("STRETCH C 8.5,-1 11,5 \n0,0\n2,0\n");
    EXPECT_NEAR(area(), 16, 1e-9) << said();

    // The room alone goes, over the point; the hatch itself isn't touched.
    type("ERASE ALL \nPLINE 0,0 12,0 12,4 0,4 _c\nPLINE 1,1 9,1 9,3 1,3 _c\n"
         "LINE 5,0 5,1 \nLINE 5,3 5,4 \nHATCH 9.5,1.5\n\n");
    EXPECT_NEAR(area(), 20, 1e-9) << said();
    // The room moves from 1 to 9 to 3 to 11. Of the 7 by 4 right of x = 5 it now takes 6 by 2
    // instead of 4 by 2, so 20 becomes 16.
    type("MOVE 9,2 \n0,0\n2,0\n");
    EXPECT_NEAR(area(), 16, 1e-9) << said();
}

TEST_F(PickedHatches, FollowPartsOfCurvesThatCrossThemselves)
{
    // The polyline crosses itself at 2,2. The hatch is the left triangle, with a base of 4 and a
    // height of 2. It is bounded by parts of a single curve and must find the same parts when that
    // moves.
    type("ERASE ALL \nPLINE 0,0 4,4 4,0 0,4 _c\nHATCH 0.5,2\n\n");
    EXPECT_NEAR(area(), 4, 1e-9) << said();
    type("MOVE 1,1 \n0,0\n0.25,0\n");
    EXPECT_NEAR(area(), 4, 1e-9) << said();
}

TEST_F(PickedHatches, StayAsTheyAreWhenCopiedWithWhatWasDrawnAcross)
{
    // The corner that the squares share, 1 by 1, is left out of the 16. The circle was drawn later
    // and runs across the hatch; if copying made it search again, the circle would cut it.
    type("ERASE ALL \nPLINE 0,0 4,0 4,4 0,4 _c\nPLINE 3,3 7,3 7,7 3,7 _c\nHATCH 1,1\n\n"
         "CIRCLE 1,1 2\nCOPYCLIP ALL \nERASE ALL \nPASTECLIP 0,0\n");
    EXPECT_NEAR(area(), 15, 1e-9) << said();
    type("COPY ALL \n0,0\n20,0\n\n");
    for (const ZrDbObjectId hatch : hatches())
        EXPECT_NEAR(areaOf(hatch), 15, 1e-9) << said();
    EXPECT_EQ(hatches().size(), 2u);
}

TEST_F(PickedHatches, CanBeOnesOfTheirOwnWhereAreasLieApart)
{
    // The rectangle ends at x = 9 and the circle begins at 9.5, so the areas lie apart and become
    // two hatches. Each must follow its own outline afterwards, hence the scaling of the circle
    // alone.
    type("CIRCLE 10.5,4 1\nHATCH _A\n_H\n_Y\n\n2,2\n10.5,4\n\n");
    const auto found = hatches();
    ASSERT_EQ(found.size(), 2u) << said();
    EXPECT_NEAR(areaOf(found[0]), 48 - pi, 1e-6);
    EXPECT_NEAR(areaOf(found[1]), pi, 1e-6);
    type("SCALE 10.5,5 \n10.5,4\n0.5\n");
    EXPECT_NEAR(areaOf(found[0]), 48 - pi, 1e-6);
    EXPECT_NEAR(areaOf(found[1]), pi / 4, 1e-6);
}

TEST_F(PickedHatches, GetOtherOriginsAndBoundaries)
{
    type("HPNAME ANSI31\nHATCH 2,2\n\nHATCHSETORIGIN ALL \n5,4\n");
    const ZrDbObjectId hatch = hatches().at(0);
    EXPECT_TRUE(ZrDbObjectPointer<ZrDbHatch>(hatch)->originPoint().isEqualTo({5, 4})) << said();
    // The point is typed in a coordinate system that begins at 1,2, so 3,3 means 4,5 in the world.
    // The hatch keeps the latter.
    type("UCS O 1,2\nHATCHSETORIGIN ALL \n3,3\nUCS W\n");
    EXPECT_TRUE(ZrDbObjectPointer<ZrDbHatch>(hatch)->originPoint().isEqualTo({4, 5})) << said();

    const std::string before = drawn();
    type("HATCHGENERATEBOUNDARY ALL \n");
    EXPECT_NE(drawn(), before);
    // ERASE gets no selection here and takes the new boundary, which the command left selected.
    // Afterwards the drawing has to be as it was before, or something more had been made.
    type("ERASE\n"); // they are picked
    EXPECT_EQ(drawn(), before) << said();

    type("CIRCLE 10.5,4 1\nHATCHSETBOUNDARY 3,3\n10.5,5 \nNo\n");
    EXPECT_NEAR(area(), pi, 1e-6) << said();
    type("SCALE 10.5,5 \n10.5,4\n0.5\n");
    EXPECT_NEAR(area(), pi / 4, 1e-6);
    // An open polyline can't become a boundary. The hatch must keep the one it has, even though
    // the command was told Yes.
    type("PLINE 2,2 3,2 \nHATCHSETBOUNDARY 10.5,4\n2.5,2 \nYes\n");
    EXPECT_TRUE(hasSaid("bound no area"));
    EXPECT_NEAR(area(), pi / 4, 1e-6);
}

TEST_F(PickedHatches, CanBeginAtACornerAsTheUserSeesIt)
{
    type("ERASE ALL \nUCS Z 45\nPLINE 3,1 6,1 6,2 3,2 _c\n-HATCH _O E L N 4,1.5 \nUCS W\n"); // user's corner
    ASSERT_EQ(hatches().size(), 1u) << said();
    // The corner 3,1 of the turned system is (3 - 1) / sqrt 2 and (3 + 1) / sqrt 2 in the world.
    // The box of the world would begin farther left, at x = 1 / sqrt 2.
    const ZrGePoint2d origin = ZrDbObjectPointer<ZrDbHatch>(hatches()[0])->originPoint();
    EXPECT_NEAR(origin.x, 2 / std::sqrt(2), 1e-9);
    EXPECT_NEAR(origin.y, 4 / std::sqrt(2), 1e-9);
    EXPECT_EQ(variable<int>(L"HPORIGINMODE"), 0) << "for this one alone";
}

TEST_F(PickedHatches, EndAtSelectedSolidsAsTheyAreSeenFromAbove)
{
    const double pi = std::numbers::pi;
    // Seen from above, the sphere and the cone are circles of radius 1. The pipe is open through
    // its whole height: 9 pi less 4 pi. In the last row the bore goes up to 2 of 4, so the top
    // closes it and the full 9 pi show.
    for (const auto& [drawn, expected] :
         {std::pair("PLINE 0,0 8,0 8,6 0,6 _c\nSPHERE 4,3 1\nCONE 2,2 1 1\n", 48 - 2 * pi),
          {"CYLINDER 5,5 3 4\nCYLINDER 5,5 2 4\nSUBTRACT 8,5 \n7,5 \n", 5 * pi},    // a pipe
          {"CYLINDER 5,5 3 4\nCYLINDER 5,5 2 2\nSUBTRACT 8,5 \n7,5 \n", 9 * pi}}) { // hollow below
        newDrawing();
        type(std::string(drawn) + "HPPICKMODE 0\nHATCH _S ALL \n\n");
        EXPECT_NEAR(area(), expected, 1e-6) << drawn;
        type("MOVE ALL \n0,0 9,9\n");
        EXPECT_NEAR(area(), expected, 1e-6) << drawn;
    }
    newDrawing();
    // The extruded line is a surface that stands upright. From above it is a mere line, so it is
    // the one object that is reported.
    type("CIRCLE 4,3 1\nLINE 0,0 8,0 \nEXTRUDE 2,0 \n3\nHPPICKMODE 0\nHATCH _S ALL \n\n");
    EXPECT_TRUE(hasSaid("bound nothing here: 1.")) << said();
}

// Such as a chain that hangs: each of its edges had been cut with all others.
TEST_F(PickedHatches, LeaveOutAStackOfRoundThingsWithoutLongWaits)
{
    newDrawing();
    // The 250 cylinders stand above each other with the same radius, so from above all their
    // outlines fall together and one circle, pi, is left out of the 100.
    type("ZOOM C 5,5 12\n(setq h 0)\n(repeat 250 (command \"CYLINDER\" (list 5 5 (setq h (+ h 0.1))) 1 "
         "0.05))\n"
         "-BLOCK stack\n0,0 ALL \n-INSERT stack\n0,0 1 1 0\nPLINE 0,0 10,0 10,10 0,10 C\n");
    const std::clock_t start = std::clock();
    type("-HATCH 1,1 \n");
    // Where clock_t is an integer, whole seconds are compared, and anything below 2 passes. Time
    // spent waiting for other processes isn't counted.
    EXPECT_LT((std::clock() - start) / CLOCKS_PER_SEC, 2); // of the processor's time
    EXPECT_NEAR(area(), 100 - pi, 1e-6) << said();
}

// Their patterns are read again by name, angle and scale.
TEST_F(PickedHatches, KeepTheirDirectionWhenMirroredOnesAreEditedAndMatched)
{
    std::string onLine; // where the last one is clicked
    // Describes a hatch by the lines it explodes into, so that two can be compared. The ends of a
    // line are put in order by x, and the lines go into a set, so neither direction nor sequence
    // matters. The numbers are rounded against differences in the last digits. As a side effect
    // onLine gets the middle of the last line.
    const auto linesOf = [&](ZrDbObjectId hatch) {
        std::set<std::string> lines;
        ZrArray<void*> pieces;
        ZrDbObjectPointer<ZrDbHatch>(hatch)->explode(pieces);
        for (void* const each : pieces) {
            // The pieces belong to the caller after explode(), so each is held by a unique_ptr and
            // deleted at the end of its turn.
            const std::unique_ptr<ZrDbEntity> piece(static_cast<ZrDbEntity*>(each));
            const auto* const line = ZrDbLine::cast(piece.get());
            const auto [from, to] =
                std::minmax({line->startPoint(), line->endPoint()}, [](auto a, auto b) { return a.x < b.x; });
            std::ostringstream text, middle;
            text << rounded(from.x) << ',' << rounded(from.y) << ' ' << rounded(to.x) << ',' << rounded(to.y);
            middle << (from.x + to.x) / 2 << ',' << (from.y + to.y) / 2;
            lines.insert(text.str());
            onLine = middle.str();
        }
        return lines;
    };
    type("HPINHERIT 1\n");
    for (const auto& [pattern, scale] : std::initializer_list<std::pair<std::string, std::string>>{
             {"ANSI31", "7"}, {"SLANTED_PAIRS", "7"}, {"GRAVEL", "0.2"}, {"HERRINGBONE", "0.5"}}) {
        // The mirror line x = 5 is the middle of both outlines, so they map onto themselves and
        // only the pattern changes. _Y erases the source, which leaves one hatch.
        type("HPNAME " + pattern + "\nHPSCALE " + scale +
             "\nHPANG 10\nHATCH 2,2\n\nMIRROR ALL \n5,0 5,1 _Y\n");
        ASSERT_EQ(hatches().size(), 1u) << said();
        const ZrDbObjectId hatch = hatches()[0];
        const std::set<std::string> mirrored = linesOf(hatch);
        EXPECT_GT(mirrored.size(), 5u);
        // The first edit changes the scale to 14, the second puts the old one back. Each time the
        // lines are made anew, and the mirroring must survive both, as name, angle and scale don't
        // tell of it.
        type("-HATCHEDIT ALL \n_P\n\n14\n\n-HATCHEDIT ALL \n_P\n\n" + scale + "\n\n");
        EXPECT_EQ(linesOf(hatch), mirrored) << pattern;
        // HPNAME is set to another pattern first, so equal lines can only come from the hatch that
        // is clicked. The point 8.5,6.5 lies in the same area, and with HPINHERIT 1 the origin is
        // taken over, too.
        type("HPNAME DOTS\n-HATCH _MA\n" + onLine + "\n8.5,6.5\n\n");
        ASSERT_EQ(hatches().size(), 2u) << said();
        EXPECT_EQ(linesOf(hatches()[1]), mirrored) << pattern;
        for (const ZrDbObjectId each : hatches())
            ZrDbObjectPointer<ZrDbHatch>(each, ZrDb::kForWrite)->erase();
    }
    type("HPINHERIT 0\nHPANG 0\nHPSCALE 1\n");
}

TEST_F(PickedHatches, KeepTheirOwnLinesWhenTheyAreStretchedAndWithoutTheirFile)
{
    struct Own {
        std::string lines, onLine;
    };
    // Reads the definitions of the lines, not the pieces drawn from them, so that hatches in
    // different outlines can be compared. forEachLine goes on while the callback returns true,
    // thus up to the first line that is at least 1 long, whose middle is kept as a place to click.
    const auto ownOf = [&](ZrDbObjectId id) {
        const ZrDbObjectPointer<ZrDbHatch> hatch(id);
        std::ostringstream text, place;
        for (const ZrGiHatchPattern::Line& line : hatch->impHatch()->lines)
            text << rounded(line.angle) << ' ' << rounded(line.baseX) << ',' << rounded(line.baseY) << ' '
                 << rounded(line.offsetX) << ',' << rounded(line.offsetY) << "; ";
        hatch->impHatch()->forEachLine([&](ZrGePoint2d from, ZrGePoint2d to) {
            place.str({});
            place << (from.x + to.x) / 2 << ',' << (from.y + to.y) / 2;
            return from.distanceTo(to) < 1; // away from the corners of the outline
        });
        return Own{text.str(), place.str()};
    };
    for (const std::string pattern : {"_USER", "NETTING"}) {
        newDrawing();
        // The pattern exists in this file alone, and the file is removed once the hatch is there.
        // Whatever the later edits do, they have to work with the lines that the hatch keeps
        // itself.
        std::ofstream("NETTING.pat") << "*NETTING\n60,0,0,0,0.5\n120,0,0,0,0.5\n";
        // The block is inserted with 1.5 along x and 0.5 along y and then exploded. That bends the
        // angles between the lines, so no angle and scale of the named pattern could describe the
        // result.
        type("HPINHERIT 1\nHPSPACE 0.5\nHPDOUBLE 1\nHPSCALE 1\nHPANG 45\nHPNAME " + pattern +
             "\nPLINE 1,1 9,1 9,7 1,7 _c\nHATCH 2,2\n\n-BLOCK NET\n0,0\nALL\n\n"
             "-INSERT NET\n0,0\n1.5\n0.5\n0\nEXPLODE L \n");
        std::filesystem::remove("NETTING.pat");
        ASSERT_EQ(hatches().size(), 1u) << said();
        const ZrDbObjectId hatch = hatches()[0];
        const Own before = ownOf(hatch);
        // For lines of the user's own the command has one question more, which needs one more
        // Enter to keep its answer.
        const std::string crossing = pattern == "_USER" ? "\n" : "";
        type("-HATCHEDIT ALL \n_P\n\n\n\n" + crossing);
        EXPECT_EQ(ownOf(hatch).lines, before.lines) << pattern << said();
        // Moving the origin has to change the lines, and moving it back must restore them exactly.
        // The first check shows that the second isn't passed by an edit that does nothing.
        type("-HATCHEDIT ALL \n_O\n_S\n0.2,0.1\n_N\n");
        EXPECT_NE(ownOf(hatch).lines, before.lines) << pattern << said();
        type("-HATCHEDIT ALL \n_O\n_S\n0,0\n_N\n");
        EXPECT_EQ(ownOf(hatch).lines, before.lines) << pattern << said();

        type("HPNAME DOTS\nPLINE 20,0 24,0 24,3 20,3 _c\n-HATCH _MA\n" + before.onLine + "\n21,1\n\n");
        ASSERT_EQ(hatches().size(), 2u) << said();
        EXPECT_EQ(ownOf(hatches()[1]).lines, before.lines) << pattern << said();
    }
    type("HPINHERIT 0\nHPSPACE 1\nHPDOUBLE 0\nHPANG 0\nHPNAME ANSI31\n");
}

TEST_F(PickedHatches, LeaveOutSymbolsThatShowAnOutlineAndItsFill)
{
    type("ERASE ALL \nCIRCLE 20,3 1\nHATCH 20,3\n\n-BLOCK RING\n20,3\nALL\n\nPLINE 18,0 22,0 22,6 18,6 C\n"
         "-INSERT RING\n20,3\n1\n1\n0\n-HATCH S ALL  \n");
    // ALL brings both the rectangle of 4 by 6 and the insertion, which holds a circle and its
    // fill. The circle has to be left out once; outline and fill mustn't cancel each other.
    EXPECT_NEAR(area(), 24 - pi, 1e-6) << said();
}

// Its bar offers that while the command asks for areas.
TEST_F(PickedHatches, BeginWhereTheUserSaysMeanwhile)
{
    // The mode is changed after HATCH has begun and before the point is picked. It must hold for
    // this very hatch, whose origin becomes the lower left corner of its rectangle.
    type("HPNAME ANSI31\nHPORIGINMODE 0\nPLINE 20,1 24,1 24,3 20,3 C\nHATCH\n'SETVAR HPORIGINMODE "
         "1\n21,2\n\n");
    EXPECT_TRUE(ZrDbObjectPointer<ZrDbHatch>(hatches().back())->originPoint().isEqualTo({20, 1})) << said();
    // HPORIGINMODE is still 1 here, but the origin given in the command goes before it. Otherwise
    // the corner 1,1 would come out.
    type("HATCH\n_O\n21,2\n2,2\n\nHPORIGINMODE 0\n"); // this one alone
    EXPECT_TRUE(ZrDbObjectPointer<ZrDbHatch>(hatches().back())->originPoint().isEqualTo({21, 2})) << said();
}

TEST_F(PickedHatches, AreEditedTogether)
{
    type("HPNAME ANSI31\nHPSCALE 1\nHATCH 2,2\n\nHPSCALE 2\nHATCH 5,4\n\n");
    const auto found = hatches();
    ASSERT_EQ(found.size(), 2u);
    // The hatches are opened anew for each look and closed right after it, so that neither is held
    // open while the next command changes it.
    const auto first = [&] { return ZrDbObjectPointer<ZrDbHatch>(found[0]); };
    const auto second = [&] { return ZrDbObjectPointer<ZrDbHatch>(found[1]); };
    // An empty answer for the scale leaves 1 and 2 as they are, while the pattern and the angle go
    // to both.
    type("-HATCHEDIT ALL \n_P\nDOTS\n\n30\n"); // each keeps its scale
    EXPECT_EQ(first()->patternName(), ZrString(L"DOTS")) << said();
    EXPECT_EQ(first()->patternScale(), 1);
    EXPECT_EQ(second()->patternScale(), 2);
    EXPECT_NEAR(second()->patternAngle(), pi / 6, 1e-9);
    EXPECT_EQ(variable<std::string>(L"HPNAME"), "ANSI31") << "later hatches are like before";

    type("-HATCHEDIT ALL \n_CO\n1\n3\n-HATCHEDIT ALL \n_T\n50\n-HATCHEDIT ALL \n_O\n_S\n4,4\nNo\n");
    EXPECT_EQ(second()->colorIndex(), 1) << said();
    EXPECT_EQ(first()->backgroundColor().colorIndex(), 3);
    EXPECT_TRUE(first()->originPoint().isEqualTo({4, 4}));
    type("-HATCHEDIT ALL \n_P\n_G\n_O\n5\n0.5\n");
    EXPECT_TRUE(first()->isGradient()) << said();
    type("-HATCHEDIT ALL \n_CO\n");
    EXPECT_TRUE(hasSaid("colors of its own"));
    type("U\nU\n-HATCHEDIT ALL \n_DI\nMOVE 5,3 \n0,0\n1,0\n");
    EXPECT_FALSE(first()->associative());
}

TEST_F(PickedHatches, LoseAndGetAreas)
{
    type("CIRCLE 10.5,4 1\nHPNAME SOLID\nHATCH 2,2\n\n");
    // The coordinate system stands upright, yet 10.5,4 is read in the plane of the hatch and finds
    // the circle there. U takes that area back within the command, so nothing has changed at its
    // end.
    type("UCS X 90\n-HATCHEDIT ALL \n_AD\n10.5,4\nU\n\nUCS W\n"); // in the plane of the hatch
    EXPECT_NEAR(area(), 48 - pi, 1e-6) << said();
    type("UCS X 90\n-HATCHEDIT ALL \n_AD\n10.5,4\n\nUCS W\n");
    EXPECT_NEAR(area(), 48, 1e-6) << said();
    // Three steps go back: the return to the world, the edit, and the turned system. Then the same
    // circle is added by selecting it, with the same result.
    type("U\nU\nU\n-HATCHEDIT ALL \n_AD\nS\n11.5,4\n\n\n");
    EXPECT_NEAR(area(), 48, 1e-6) << said();
    // Removing the island fills it: 48 - pi + pi and the circle beside it, pi. The second removal,
    // of that circle, is taken back with U.
    type("-HATCHEDIT ALL \n_R\n5,3\n11.5,4\nU\n\n");
    EXPECT_NEAR(area(), 48 + pi, 1e-6) << said();
    type("-HATCHEDIT ALL \n_H\n");
    const auto found = hatches();
    ASSERT_EQ(found.size(), 2u) << said();
    EXPECT_NEAR(areaOf(found[1]), pi, 1e-6);
    type("SCALE 10.5,5 \n10.5,4\n0.5\n");
    EXPECT_NEAR(areaOf(found[1]), pi / 4, 1e-6);
    EXPECT_NEAR(areaOf(found[0]), 48, 1e-6);
    type("U\nU\n");
    EXPECT_NEAR(area(), 48 + pi, 1e-6) << "one again";
}

TEST_F(PickedHatches, CanBeDrawn)
{
    type("ERASE ALL \nHATCH _W\n1,1 9,1 9,5 1,5\n\n");
    EXPECT_NEAR(area(), 32, 1e-6) << said();
    // The side from 9,5 to 5,0 would cross the bottom one at x = 5.8. That point is refused but
    // the outline goes on, and an arc to 5,5 takes its place.
    type("ERASE ALL \nHATCH 1,1 9,1 9,5 5,0\n"); // drawn again; the last one crosses the first side
    EXPECT_TRUE(hasSaid("cross itself"));
    type("_Arc\n5,5\n_CLose\n");
    EXPECT_GT(area(), 16) << said();

    type("ERASE ALL \n-HATCH _W\n_Mode\n_P\n_W\n1\n1,1 9,1\n\n");
    EXPECT_NEAR(area(), 8, 1e-6) << said();
    // A path of width 1 along a rectangle of 8 by 4 reaches half a unit to either side: 9 by 5
    // outside and 7 by 3 inside, so 24 are filled.
    type("ERASE ALL \nHPBOUNDRETAIN 1\n-HATCH _W\n_R\n1,1 9,5\n");
    EXPECT_NEAR(area(), 9 * 5 - 7 * 3, 1e-6) << said();
    EXPECT_NE(drawn().find("closed"), std::string::npos); // its edges stay
}

TEST_F(PickedHatches, LieBetweenSurveyedPlacesOfDifferentHeights)
{
    // The corners differ in height by up to 0.3, so the lines lie in no common plane. What counts
    // is the square of 3 by 3 seen from above.
    type("ERASE ALL \nPLINE 0.5,0.5 9.5,0.5 9.5,7 0.5,7 _c\nLINE 2,2,31.1 5,2,31.2 5,5,31 2,5,31.3 _c\n");
    type("-HATCH 3,3 \n");
    EXPECT_NEAR(area(), 9, 1e-6) << said();
    type("ERASE ALL \n3DPOLY 2,2,31.1 5,2,31.2 5,5,31 2,5,31.3 _c\n-HATCH S\n3.5,2 \n\n");
    EXPECT_NEAR(area(), 9, 1e-6) << said();
}

// Half as wide as drawn one way; one that stands upright is a line.
TEST_F(PickedHatches, LieInTiltedCirclesAsTheseAreSeen)
{
    // The system is tilted by 60 degrees, so lengths along its y are halved from above. The circle
    // appears at 5,4 with half axes 2 and 1, which gives 2 pi.
    type("ERASE ALL \nUCS X 60\nCIRCLE 5,8 2\nUCS W\nPLINE 0.5,0.5 9.5,0.5 9.5,7 0.5,7 _c\n");
    type("-HATCH 5,4 \n");
    EXPECT_NEAR(area(), std::numbers::pi * 2, 1e-6) << said();
    type("ERASE L \n-HATCH 1,1 \n");
    EXPECT_NEAR(area(), 9 * 6.5 - std::numbers::pi * 2, 1e-6) << said();
    // The arc stands upright and appears as the line from 2,0 to 6,0. It closes the three lines to
    // a rectangle of 4 by 3.
    type("ERASE ALL \nUCS X 90\nARC 2,0 4,2 6,0\nUCS W\nLINE 2,0 2,3 6,3 6,0 \n-HATCH 3,1 \n");
    EXPECT_NEAR(area(), 12, 1e-6) << said();
}

TEST_F(PickedHatches, FillCellsOfTablesAndGoWithThem) // the signs of a legend
{
    // The table hangs from 1,7 with rows of 2 and 3 and columns of 4 and 3. The point 2,3 lies in
    // the lower left cell, from 1,2 to 5,5, which has 12. After the move by 1,1 the hatch begins
    // at 2,3.
    type("ERASE ALL \n(entmake '((0 . \"TABLE\") (10 1 7 0) (91 . 2) (92 . 2) (280 . 1) (141 . 2.0) (141 . "
         "3.0) "
         "(142 . 4.0) (142 . 3.0)))\n-HATCH 2,3 \n");
    EXPECT_NEAR(area(), 12, 1e-6) << said();
    type("MOVE 1,6 \n0,0 1,1\n");
    EXPECT_NEAR(area(), 12, 1e-6) << said();
    ZrDbExtents extents;
    ZrDbObjectPointer<ZrDbHatch>(hatches().at(0))->getGeomExtents(extents);
    EXPECT_TRUE(extents.minPoint().isEqualTo({2, 3, 0}));
}

// Far from the origin the new outline lies beside the lines it was made of, by rounding alone.
TEST_F(PickedHatches, BoundariesAreFoundAgainUnderTheirOutline)
{
    type("ERASE ALL \nPLINE 32567210.35,5672410.12 32567688.90,5672455.70 32567742.15,5672120.44 "
         "32567515.02,5671988.31 32567188.77,5672061.93 C\n"
         "PLINE 32567425.9335878,5672430.6534864325 32567479.419421606,5672196.469109396 "
         "32567397.883859187,5672014.74237605 \n"
         "LINE 32567250,5672000 32567950,5672440 \nLINE 32567463.63651456,5671200 @0,1600 \n"
         "ZOOM W 32567100,5671900 32568150,5672550\n");
    // The polyline of each turn stays in the drawing, on top of the lines it was made from. The
    // next turn must find the same area again, not a sliver between the two.
    for (int i = 0; i < 3; ++i) {
        type("-BOUNDARY 32567300,5672100 \n");
        EXPECT_TRUE(hasSaid("1 polyline is drawn")) << said();
        type("LIST L \n");
        EXPECT_TRUE(hasSaid("Area: 89550.8155")) << said();
    }
    type("ERASE ALL \nLINE 32567741.633,5672147.937 32567743.197,5672382.367 \n"
         "LINE 32567273.368,5672474.051 32567947.687,5672225.558 \nCIRCLE 32567310.066,5672307.156 247.683\n"
         "CIRCLE 32567586.326,5672263.687 165.58\nCIRCLE 32567732.579,5672456.907 168.297\n"
         "-BOUNDARY 32567651.871,5672326.608 \n"); // beside it: outlines that end at one corner
    for (int i = 0; i < 3; ++i) {
        type("-BOUNDARY 32567574.692,5672397.286 \nLIST L \n");
        EXPECT_TRUE(hasSaid("Area: 2210.7864")) << said();
    }
}

TEST_F(PickedHatches, BoundariesBecomePolylines)
{
    type("-BOUNDARY 2,2\n3,2\n");
    EXPECT_TRUE(hasSaid("picked already"));
    type("\n");
    EXPECT_TRUE(hasSaid("2 polylines are drawn"));
    std::vector<double> lengths;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
        if (const auto* const polyline = ZrDbPolyline::cast(walk.impEntity()))
            lengths.push_back(std::unique_ptr<ZrGeCurve3d>(polyline->toGeCurve())->length());
    // The first is the rectangle of SetUp, the other two are new: the circle with 2 pi, and the
    // rectangle with 2 * (8 + 6) = 28. The circle of SetUp isn't a polyline and doesn't count.
    ASSERT_EQ(lengths.size(), 3u);
    EXPECT_NEAR(lengths[1], 2 * pi, 1e-9);
    EXPECT_NEAR(lengths[2], 28, 1e-9); // the newest is the one round the point, for AREA Object L
    for (const char* const both : {"2,2\n5,4", "5,4\n2,2"}) { // the island in it, too: its outline once
        type((std::string("UNDO 1\n-BOUNDARY ") + both + "\n\n").c_str());
        EXPECT_TRUE(hasSaid("2 polylines are drawn")) << said();
    }
}

TEST_F(PickedHatches, BoundariesMayBecomeRegions)
{
    // The ellipse has the half axes 1 and 0.5, so its area is pi / 2, or 1.5708.
    type("ELLIPSE 2,2 4,2 0.5\n-BOUNDARY 3,2\n\nYes\n");
    EXPECT_TRUE(hasSaid("1 region is drawn")) << said();
    type("AREA O\n4,2\n");
    EXPECT_TRUE(hasSaid("Area = 1.5708")) << said();
    type("-BOUNDARY A\nO\nR\n\n2,5\n\nHPBOUND 1\n");
    EXPECT_TRUE(hasSaid("3 regions are drawn")) << said();

    // The region is one object with a hole. It must give the same hatch whether it is selected or
    // a point in it is picked.
    type("ERASE ALL \nPLINE 1,1 9,1 9,7 1,7 _c\nCIRCLE 5,4 1\nREGION ALL \nSUBTRACT 1,4 \n5,5 \n");
    type("HPNAME SOLID\n-HATCH S\n1,4 \n\nUNDO 1\n-HATCH 2,2 \n");
    EXPECT_NEAR(area(), 48 - pi, 1e-6) << said();
    type("SCALE 1,4 \n1,1\n2\n");
    EXPECT_NEAR(area(), 4 * (48 - pi), 1e-6) << said();
    // The old region is erased and a new one is made from the hatch, which is tied to it by the
    // Yes. The scaling that follows shows the tie: a quarter of the area remains.
    type("ERASE 1,4 \n-HATCHEDIT ALL \n_B\nR\nYes\n");
    EXPECT_EQ(drawn(), "\n\n") << said();
    type("SCALE 1,4 \n1,1\n0.5\n");
    EXPECT_NEAR(area(), 48 - pi, 1e-6) << said();

    // What a hatch fills where its outlines cross, and beside a text that covers most of it
    for (const auto& [drawn, region] : {
             std::pair("PLINE 0,0 10,0 10,4 0,4 C\nCIRCLE 10,2 1\n-HATCH S\nALL \n\n", "Area = 40"),
             std::pair("PLINE 4,0 6,0 6,4 4,4 C\nTEXT 3.5,.4 3 0 WC\n\n-HATCH 4.1,3.9\n\n", "Area = 2.0"),
         }) {
        // In the first row the halves of the circle cancel out: the one within the rectangle is
        // left out, the one beyond it is filled, and 40 remain. In the second the text leaves 2 of
        // 8.
        type(std::string("ERASE ALL \n") + drawn + "-HATCHEDIT L \n_B\nR\nNo\nAREA O\nL\n");
        EXPECT_TRUE(hasSaid(region)) << region << said();
    }

    // A bus in coordinates of a country
    type("ERASE ALL \nPLINE 468540,5432115 @12,0 @0,2.5 @-12,0 C REGION (entlast)\n\n-HATCH "
         "S\n(entlast)\n\n\n");
    EXPECT_NEAR(area(), 30, 1e-6) << said();

    // Lines of a playing field: a piece within the frame of the same region
    type("ERASE ALL \nPLINE 1,1 8,1 8,8 1,8 C\nREGION L \n(setq hole (entlast))\nPLINE 0,0 9,0 9,9 0,9 C\n"
         "REGION L \nSUBTRACT (entlast) \n!hole \nCIRCLE 5,5 1\nREGION L \nUNION ALL \n-HATCH S\nALL \n\n");
    // The frame has 81 less 49. The circle is a separate piece within its hole and is filled,
    // although it belongs to the same region.
    EXPECT_NEAR(area(), 32 + pi, 1e-6) << said();
}

TEST_F(PickedHatches, KeepWhatIsOnlyOffered)
{
    type("-LAYER _N F\n\nHPLAYER F\nHATCH\n");
    EXPECT_TRUE(hasSaid("Layer: F")) << said();
    cancel();
    type("HPLAYER .\nHATCH _CO\n1\n.\n2,2\n\nHATCH _CO\n5\n.\n5,4\n\n");
    const auto found = hatches();
    ASSERT_EQ(found.size(), 2u) << said();
    // Here the offered values are merely confirmed. Two hatches with different colours mustn't
    // both end up with the one that was offered.
    type("-HATCHEDIT ALL \n_CO\n\n\n-HATCHEDIT ALL \n_LA\n\n-HATCHEDIT ALL \n_T\n\n");
    EXPECT_EQ(ZrDbObjectPointer<ZrDbHatch>(found[0])->colorIndex(), 1) << said();
    EXPECT_EQ(ZrDbObjectPointer<ZrDbHatch>(found[1])->colorIndex(), 5);
    type("ERASE ALL \nCIRCLE 5,4 1\nGRADIENT 5,4\n\nERASE 5,4 \nHATCH 5,4\n\n");
    EXPECT_FALSE(ZrDbObjectPointer<ZrDbHatch>(hatches().at(0))->isGradient())
        << "a run begins with a pattern";
}

TEST_F(PickedHatches, LetGoWhenTheyAreMovedAlone)
{
    type("HPNAME SOLID\nHATCH 5,4\n\nMOVE 5,4 \n0,0 2,2\n");
    EXPECT_TRUE(hasSaid("no longer follows")) << said();
    // The hatch went to 7,6 alone, so the circle can shrink without it. It keeps the area pi.
    type("SCALE 5,3 \n5,4\n0.5\n");
    EXPECT_NEAR(area(), pi, 1e-6) << said();
    // The circle has radius 0.5 by now. Its copy stands at 15,14, and scaling that by 2 brings the
    // copied hatch to pi, which shows that it is tied to the copied circle and not to the first.
    type("ERASE 7,6 \nHATCH 5,4\n\nCOPY ALL \n0,0 10,10\n\n");
    ASSERT_EQ(hatches().size(), 2u) << said();
    type("ZOOM _E\nSCALE 15,13.5 \n15,14\n2\n"); // the copy follows its own
    EXPECT_NEAR(areaOf(hatches()[1]), pi, 1e-6) << said();
    // The tie must also outlast the erasing of the boundary once OOPS has brought it back.
    type("ERASE 15,13 \nOOPS\nSCALE 15,13 \n15,14\n0.5\n");
    EXPECT_NEAR(areaOf(hatches()[1]), pi / 4, 1e-6) << said();
}

TEST_F(PickedHatches, AreBoundByWhatTheUserChooses)
{
    type("HPNAME SOLID\nHATCH _A\n_B\n_N\n1,2 \n\n2,2\n\n"); // the polyline alone
    EXPECT_NEAR(area(), 48, 1e-6) << said();
    // Without islands the outline is looked for to the right. From 4,2 that way leads to the
    // rectangle, but from 3,4 it first meets the circle, in which the point doesn't lie.
    type("U\nHATCH _A\n_I\n_N\n+X\n\n4,2\n3,4\n"); // the circle lies to the right
    EXPECT_TRUE(hasSaid("lies beside"));
    type("\n");
    EXPECT_NEAR(area(), 48, 1e-6) << said();
    type("-BOUNDARY _A\n_I\n_Y\n\n\nERASE ALL \nELLIPSE _c 5,4 9,4 5,6\nLINE 5,0 5,8 \nBOUNDARY 3,4\n\nNo\n");
    type("AREA O L\n"); // its sides are one curve, which can be offset
    EXPECT_TRUE(hasSaid("Area = 12.5664"));
}

// The lines of its door and its axis, too, which bound nothing.
TEST_F(PickedHatches, LeaveOutASelectedBlockWithLooseLines)
{
    type("ERASE ALL \nPLINE 0,0 10,0 10,5 0,5 C\nHPNAME SOLID\n-HATCH 5,2\n\n(setq h (entlast))\n");
    type("PLINE 5,1 7,1 7,3 5,3 C\n(setq a (entlast))\nLINE 5,2.8 7,2.8 \n(setq b (entlast))\nXLINE _V 6,0 "
         "\n");
    type("-BLOCK\nFRIDGE\n0,0 !a !b L \n-INSERT\nFRIDGE\n0,0 1 1 0\nHATCHEDIT !h \n_AD\nS\nL\n\n\n");
    // Of the room of 10 by 5 the closed square of 2 by 2 is taken off. The short line and the
    // endless one in the block cut nothing.
    EXPECT_NEAR(area(), 46, 1e-6) << said();
}

TEST_F(PickedHatches, TakeWhatClosesOfASelectionAndTellOfTheRest)
{
    // The triangle has 100 * 50 / 2 = 2500, and its end misses its beginning by 0.00000006, which
    // still counts as closed. The single line and the endless one are the two that are reported.
    type("ERASE ALL \nLINE 400,0 500,0 \nLINE 200,0 300,0 300,50 200,0.00000006 \nCIRCLE 250,-100 1\nXLINE "
         "_V 250,0 \n");
    type("HPNAME SOLID\nHATCH _S ALL \n\n");
    EXPECT_TRUE(hasSaid("bound no area here: 2.")) << said();
    EXPECT_NEAR(area(), 2500 + pi, 1e-4) << said();
}

// Its last turn runs into the hole at no angle.
TEST_F(PickedHatches, SurroundTheirPointAlsoBesideASpiral)
{
    type("ERASE ALL \nUCS Z 30\nHELIX 4,4 2 1 3\nCIRCLE 4,4 3\nCIRCLE 4,4 1\nHPNAME SOLID\n-HATCH 2,4\n\nUCS "
         "W\n");
    // The ring between the radii 3 and 1 has 8 pi. The helix runs through it but closes nothing,
    // so it takes nothing off.
    EXPECT_NEAR(area(), 8 * pi, 1e-3) << said();
}

// A corner of another outline lies by chance nearly on a line that is looked along.
TEST_F(PickedHatches, AreMeasuredWhereOutlinesOverlap)
{
    type("ERASE ALL \nPLINE 0,0 100,0 100,100 0,100 C\nPLINE 90,90 200,90 200,200 90,200 C\n");
    type(
        "PLINE 30,-100 48.7099,-110 70,-100 70,-50 30,-50 C\nHPPICKMODE 0\nHPNAME SOLID\n-HATCH S\nALL \n\n");
    // The squares have 10000 and 12100. The 100 they share isn't filled and goes off twice, which
    // leaves 21900. The third outline has 40 by 50 and a triangle of 200 on top of that, together
    // 2200.
    EXPECT_NEAR(area(), 24100, 1e-3) << said();

    // A nameplate in the coordinates of a country, in meters.
    type("ERASE ALL \nUCS O 3500000,5800000\nPLINE 0,0 0.01,0 0.01,0.01 0,0.01 C\n"
         "PLINE 0.002,0.007 0.013,0.003 0.004,0.012 0.009,-0.002 C\n-HATCH S\nALL \n\n");
    const double there = area();
    // The star means coordinates of the world, so everything goes to its origin. Measured there,
    // without the large numbers, the area must be the same as far away.
    type("MOVE ALL \n0,0 *0,0\n");
    EXPECT_NEAR(there, area(), 1e-9) << said();
    type("UCS W\n");
}

TEST_F(PickedHatches, AskBeforeTheyTakeVeryManyObjects)
{
    // Two objects are more than the limit of 1, so the command asks. No must leave nothing behind,
    // and Yes goes on as usual.
    type("HPOBJWARNING 1\n-HATCH S\nALL\n\nNo\n\n");
    EXPECT_TRUE(hatches().empty()) << said();
    type("-HATCH S\nALL\n\nYes\n\nHPOBJWARNING 100000\n");
    EXPECT_NEAR(area(), 48 - pi, 1e-9) << said();
}

TEST_F(PickedHatches, TakeTheLookOfOthers)
{
    type("HPNAME SOLID\nHATCH _CO\n3\n2,2\n\nHPNAME ANSI31\nHPCOLOR .\nHATCH _MA\n2,2\n5,4\n\n");
    const auto found = hatches();
    ASSERT_EQ(found.size(), 2u) << said();
    const ZrDbObjectPointer<ZrDbHatch> hatch(found[1]);
    EXPECT_TRUE(hatch->isSolidFill()) << said();
    EXPECT_EQ(hatch->colorIndex(), 3);
}

// Its edges meet only as nearly as the kernel needs them to.
TEST_F(PickedHatches, FillWhereAChannelIsCutThatWasSweptAlongACurve)
{
    type("ERASE ALL \nSPLINE 3.2,0,-0.05 5,-0.6,-0.08 7,-1.1,-0.11 9,-1.3,-0.14 \n"
         "PLINE -0.25,4.9 0.25,4.9 0.25,5.2 0.15,5.2 0.15,5 -0.15,5 -0.15,5.2 -0.25,5.2 C\n"
         "SWEEP L \n_B 0,5 5,-0.6\nSECTION L \n_YZ 6,0,0\nUCS Y 90\nPLAN\n\n-HATCH P SOLID\nS L \n\n");
    // Square to its path the profile has 0.5 by 0.3 less a channel of 0.3 by 0.2, so 0.09. The
    // plane at x = 6 cuts it a little aslant, which makes the section slightly larger.
    EXPECT_NEAR(area(), 0.09289, 1e-5) << said();
    type("UCS W\nPLAN\n\n");
}

TEST_F(PickedHatches, MayBeLinesOfTheirOwn)
{
    type("-HATCH P *U\n0 2 N 2,2 \n");
    EXPECT_TRUE(hatches().empty()) << said();
    // The star makes separate lines instead of a hatch. With a spacing of 2 they lie at 2, 4 and
    // 6, and the middle one is interrupted by the circle from 4 to 6.
    EXPECT_EQ(drawn().substr(drawn().find("line")),
              "line 1,2 9,2\nline 1,4 4,4\nline 6,4 9,4\nline 1,6 9,6\n");
    type("U\n-HATCH P U\n0 2 N 2,2 \n");
    ASSERT_EQ(hatches().size(), 1U);
    EXPECT_EQ(ZrDbObjectPointer<ZrDbHatch>(hatches()[0])->patternName(), L"_USER");
}

TEST_F(PickedHatches, CanBeAsLargeOnTheSheetAtEveryScale)
{
    type("HPNAME ANSI31\nHPSCALE 1\nCANNOSCALE 1:2\nHATCH _AN\nYes\n2,2\n\n");
    const auto scale = [&] { return ZrDbObjectPointer<ZrDbHatch>(hatches().at(0))->patternScale(); };
    EXPECT_EQ(scale(), 2) << said();
    // With 4 the hatch gets each new scale as its own, so at 1:1 it has a factor of 1. With -4 it
    // gets none, and 1:5 isn't added.
    type("ANNOAUTOSCALE 4\nCANNOSCALE 1:1\n");
    EXPECT_EQ(scale(), 1) << said();
    type("ANNOAUTOSCALE -4\nCANNOSCALE 1:5\n"); // which shows it as 1:2, the nearest of its own
    type("-HATCHEDIT ALL \n_P\n\n3\n\n");
    // The hatch is shown as at 1:2, where 3 on the sheet are 6 in the drawing.
    EXPECT_EQ(scale(), 6) << "what is typed is meant on the sheet";
    type("U\nCANNOSCALE 1:1\n");
    // Once it is no longer annotative it keeps the factor it has at that moment, and a change of
    // the scale doesn't touch it.
    type("-HATCHEDIT ALL \n_AN\nNo\nCANNOSCALE 1:2\n");
    EXPECT_EQ(scale(), 1) << said();
    type("CANNOSCALE 1:1\nHPANNOTATIVE 0\nANNOAUTOSCALE -4\n");
}

TEST_F(PickedHatches, GrowWhileTheirBoundsAreSelected)
{
    type("HPNAME SOLID\n-HATCH S\n1,4\n"); // the outer one
    EXPECT_NEAR(area(), 48, 1e-6) << said();
    type("ALL\n");
    EXPECT_NEAR(area(), 48 - pi, 1e-6) << said();
    // The point lies on the rectangle and at the edge of its fill. Taken out of the selection, the
    // rectangle leaves the circle alone, hence pi.
    type("R\n1,4\n\n\n"); // the line, not what fills it
    EXPECT_NEAR(area(), pi, 1e-6) << said();
    type("U\n-HATCH S\nALL\n\x1B");
    EXPECT_TRUE(hatches().empty()) << said();
    EXPECT_EQ(prompt(), "Command: ");
    // A line by itself bounds nothing, but the command goes on. It must drop the line, too, so
    // that the point that follows can be picked as in a fresh run.
    type("LINE 2,6 3,6 \n-HATCH S\nL\n\n");
    EXPECT_TRUE(hasSaid("bound no area"));
    type("1.5,1.5\n\n"); // as if it had never been chosen
    EXPECT_EQ(hatches().size(), 1u) << said();
}

TEST_F(PickedHatches, AreSeenBeforeTheClick)
{
    const Imvel::Image before = picture();
    type("HPNAME SOLID\nHATCH\n");
    // No click is made here: the area under the pointer is shown as soon as it rests there.
    // Nothing of that may remain as an object after the cancel.
    moveTo(2, 2);
    const Imvel::Image there = picture();
    EXPECT_NE(there, before);
    moveTo(0.5, 0.5);
    cancel();
    EXPECT_EQ(hatches().size(), 0u);
}

// The same area is found a little differently from its other end, and its neighbour may have the same size.
TEST_F(PickedHatches, TellAreasApart)
{
    // The triangles beside the diagonal have 150 each and must count as two, 300. In the second
    // row both points lie in the same area. There the second one takes it away again when
    // measuring, which gives 0, and adds no second outline elsewhere.
    const struct {
        const char *what, *drawn, *points, *measured;
        int outlines;
    } rows[] = {
        {"both sides of a diagonal", "PLINE 0,0 30,0 30,10 0,10 _c\nLINE 0,0 30,10 \n", "20,2\n10,8\n",
         "Area = 300.0000", 2},
        {"a line that ends where two arcs meet",
         "PLINECONVERTMODE 1\nLINE 70,70 70,1950 \nCIRCLE 450,1500 100\nLINE 70,1500 350,1500 \n"
         "LINE 450,250 450,1400 \nSPLINE 70,600 250,700 450,560 650,480 830,640 \nZOOM _E\n"
         "PEDIT L Y 2 \nPLINECONVERTMODE 0\n",
         "350,1150\n130,1450\n", "Area = 0.0000", 1},
    };
    for (const auto& [what, drawn, points, measured, outlines] : rows) {
        type(std::string("ERASE ALL \n") + drawn + "ZOOM _E\nMEASUREGEOM _Q\n" + points + "_X\n");
        EXPECT_TRUE(hasSaid(measured)) << what << ": " << said();
        type(std::string("-BOUNDARY ") + points + "\n");
        EXPECT_TRUE(hasSaid(outlines == 1 ? "1 polyline is" : "2 polylines are")) << what << ": " << said();
        type(std::string("U\nPRESSPULL _M\n") + points + "\x1B");
        EXPECT_TRUE(hasSaid(outlines == 1 ? "still 1 selected" : "2 selected")) << what << ": " << said();
    }
}

// The regions have the edges of the curves but for their last digits.
TEST_F(PickedHatches, AreFoundAmongOutlinesThatLieOnEachOther)
{
    type(
        "ERASE ALL \nZOOM _W 0,0 10,7\nCIRCLE 3.275332,5.650566 1.44731\n"
        "SPLINE 9.707159,1.180526 7.669453,4.295330 0.123273,1.273578 5.263659,5.350150\n\n\n\n"
        "PLINE 5.043855,3.257848 9.052747,4.434678 _A 1.455088,4.370059 4.673514,4.092172 _L 6.791765,0.7716 "
        "_C\n"
        "PLINE 6.767716,0.854018 9.321299,3.082571 _A 5.148888,5.96574 0.209234,1.870415 _L "
        "0.308635,5.155723 "
        "_C\n-BOUNDARY 1.353059,4.184292 1.840040,4.668272\n\n_Y\n");
    EXPECT_TRUE(hasSaid("2 regions")) << said();
    // The new regions lie on the curves they came from. Measuring at one of the same points has to
    // find a whole area among edges that nearly coincide.
    type("MEASUREGEOM _Q\n1.840040,4.668272\n_X\n");
    EXPECT_TRUE(hasSaid("Area = 582.7770")) << said();
}

// What counts twice in a hatch is left out of it.
TEST_F(PickedHatches, TakeNoAreaTwice)
{
    const double room = 48 - pi;
    // A selected rectangle fills 48 with its island, so the point 2,2 after it is refused. The
    // other way round, selecting the rectangle after 2,2 adds nothing and brings no refusal. In
    // the last row two equal outlines count as one instead of cancelling each other.
    const struct {
        const char* typed;
        double area;
        bool isRefused;
    } rows[] = {
        {"-HATCH _S 1,4\n\n2,2\n\n", 48, true},
        {"-HATCH 2,2\n_S 1,4\n\n\n", room, false},
        {"HPISLANDDETECTION 2\n-HATCH 2,2\n5,4\n\nHPISLANDDETECTION 1\n", 48, true},
        {"-HATCH 2,2\n\n-HATCHEDIT L \n_AD\n5,4\n3,2\n\n", 48, true},
        {"-HATCH 2,2\n\n-HATCHEDIT L \n_AD\n_S\n1,4\n\n\n", room, false},
        {"COPY 1,4 6,4 \n0,0 0,0\n\n-HATCH _S ALL\n\n\n", room, false}, // each outline twice
    };
    type("HPNAME SOLID\n");
    for (const auto& [typed, wanted, isRefused] : rows) {
        type(typed);
        EXPECT_EQ(hasSaid("hatched already"), isRefused) << typed;
        EXPECT_NEAR(area(), wanted, 1e-6) << typed;
        type("ERASE L \n");
    }
}

TEST_F(PickedHatches, LeaveOutAllThatIsSelectedInThemWhateverTheyLeftOutBefore)
{
    const std::string drawn = "ERASE ALL \nPLINE 0,0 10,0 10,5 0,5 C\nPLINE 1,1 2,1 2,2 1,2 C\n"
                              "(setq old (entlast))\nHATCH .5,.5\n\n(setq h (entlast))\n"
                              "PLINE 4,1 6,1 6,3 4,3 C\n(setq a (entlast))\n"
                              "PLINE 4.5,1.5 8,1.5 8,4 4.5,4 C\n(setq b (entlast))\n"
                              "PLINE 1.2,1.2 4.2,1.2 4.2,2 1.2,2 C\n(setq c (entlast))\n"
                              "PLINE .7,.7 2.5,.7 2.5,2.5 .7,2.5 C\n(setq d (entlast))\n";
    // The room of 50 less the old square leaves 49. The outlines !a and !b have 4 and 8.75 and
    // share 2.25, so 10.5 goes off and 38.5 remain. Moved by 1.9, !b is clear of !a, and 12.75
    // goes off: 36.25.
    const struct {
        const char* selected;
        double area, moved;
    } rows[] = {
        {"!a !old", 45, 45},    // once more
        {"!a !b", 38.5, 36.25}, // across each other
        {"!c", 47.24, 47.24},   // across an older one
        {"!old !c !b !a", 36.9, 34.65},
        {"!d", 46.76, 46.76}, // round an older one
    };
    type("HPNAME SOLID\n");
    for (const auto& [selected, wanted, moved] : rows) {
        type(drawn + "HATCHEDIT !h \n_AD\n_S\n" + selected + " \n\n");
        EXPECT_NEAR(area(), wanted, 1e-6) << selected << said();
        // What is left out already can't be left out again. If it were counted a second time, it
        // would turn back into a filled area.
        type(std::string("HATCHEDIT !h \n_AD\n_S\n") + selected + " \n\n");
        EXPECT_TRUE(hasSaid("bound no area")) << selected;
        type("MOVE !b  1.9,0 \n");
        EXPECT_NEAR(area(), moved, 1e-6) << selected << said();
    }
}

// Where a wall has gone, or is no longer closed, the area that is added reaches into what was filled.
TEST_F(PickedHatches, FillAddedAreasAndWhatTheyHadFilledBefore)
{
    const std::string room = "PLINE 0,0 20,0 20,10 0,10 C\n", square = "PLINE 3,3 7,3 7,7 3,7 C\n",
                      hatch = "-HATCH 5,5\n\n(setq h (entlast))\n";
    // In the first row the left 100 are filled when the dividing line goes. The area picked then
    // is the whole room, so 200 come out and not 300, nor a hole where the two overlap. In the
    // fourth, 50 of the older square lie beyond the room and stay: 250.
    const struct {
        std::string drawn;
        const char* added;
        double area;
    } rows[] = {
        {room + "LINE 10,0 10,10 \n" + hatch + "ERASE 10,5 \n", "15,5", 200},
        {room + hatch + "BREAK 10,10 _F 8,10 6,10\nPLINE 6,10 6,10.5 8,10.5 8,10 \n", "7,10.2", 201},
        {"CIRCLE 15,5 2\n" + room + hatch + "MOVE !h  0,0 0,20\nMOVE 20,5  0,0 0,20\n", "15,25", 200},
        {"PLINE -5,0 5,0 5,10 -5,10 C\n(setq r (entlast))\n-HATCH _S !r \n\n(setq h (entlast))\nERASE !r \n" +
             room,
         "15,5", 250},
        {square + hatch + room, "_S\nL\n", 200},
    };
    type("HPNAME SOLID\n");
    for (const auto& [drawn, added, wanted] : rows) {
        type("ERASE ALL \n" + drawn + "HATCHEDIT !h \n_AD\n" + added + "\n\n");
        EXPECT_NEAR(area(), wanted, 1e-6) << drawn << said();
    }
}

TEST_F(PickedHatches, LieWhileTheyGrowWhereTheyWillStay)
{
    type("HPNAME SOLID\nCOLOR 1\n-HATCH 2,2\n\nCOLOR 5\n");
    for (const char* const order : {"_N", "_B", "_F", "_H", "_D"}) {
        type(std::string("-HATCH 2,2\n_DR\n") + order + "\n");
        const Imvel::Image growing = picture();
        type("\n");
        // What is shown while the command runs must equal what remains after it, also in what
        // covers what. Otherwise the picture would jump at the end.
        EXPECT_EQ(picture(), growing) << order;
        type("U\n");
    }
    type("-HATCH _S 1,4\n5,5\n\n\n"); // the circle lies below what fills the rectangle
    EXPECT_NEAR(areaOf(hatches().back()), 48 - pi, 1e-6) << said();
    type("HPDRAWORDER 3\nCOLOR BYLAYER\n");
}

TEST_F(PickedHatches, KeepTheirOrderWhenSeveralMoveBelowOrAboveOthers)
{
    type("HPNAME SOLID\nHPDRAWORDER 1\nPLINE 2,2 _W 1 1 8,2 \n");
    for (const char* const colour : {"1", "3", "5"}) // each below the one before
        type(std::string("COLOR ") + colour + "\n-HATCH 2,6\n\n");
    // Gives just the hatches, from below to above. Their place among the other objects may change,
    // but not the order within.
    const auto order = [&] {
        std::vector<ZrDbStub*> found = entitiesInDrawOrder(database()->modelSpaceId());
        std::erase_if(found, [](ZrDbStub* each) { return !ZrDbHatch::cast(each->slowObject()); });
        return found;
    };
    const std::vector<ZrDbStub*> before = order();
    ASSERT_EQ(before.size(), 3U);
    for (const char* const place : {"_F", "_B", "_D", "_H", "_F", "_H", "_B"}) {
        type(std::string("HATCHEDIT ALL \n_DR\n") + place + "\n");
        EXPECT_EQ(order(), before) << place << said();
        const Imvel::Image seen = picture();
        // After the move only what changed may have been drawn. A full regeneration has to give
        // the same picture.
        type("REGEN\n");
        EXPECT_EQ(picture(), seen) << place;
    }
    type("HPDRAWORDER 3\nCOLOR BYLAYER\n");
}

// On the ground below it nobody would see them.
TEST_F(PickedHatches, LieOnTheFaceThatIsClicked)
{
    type("ERASE ALL \n3DFACE 2,2,0 8,2,0 8,6,4 2,6,4 \nVPOINT 1,-2,2\nZOOM Extents\n");
    hatchWhereSeen({5, 3, 1});
    // The face is 6 wide and rises by 4 over a depth of 4, so along the slope it is hypot(4, 4),
    // about 5.66, long. On the ground below only 24 would come out.
    EXPECT_NEAR(area(), 6 * std::hypot(4, 4), 1e-6) << said();
}

// Edges behind the slope had cut them off where its plane wasn't hit exactly.
TEST_F(PickedHatches, FillSlopesWhosePlaneWasTyped)
{
    type("ERASE ALL \nOSMODE 0\nBOX 0,0 96,28 30\nSLICE L  3 0,0 96,0 0,28,21.87599754 30,10,1\n"
         "VPOINT -1,-1,1\nZOOM Extents\nUCS 3 0,0 96,0 0,28,21.876\nHATCH 50,15\n\nUCS W\n");
    // The typed height 21.876 misses that of the cut, 21.87599754, by some millionths, so the
    // plane of the hatch and the face aren't quite the same. The full slope must be filled
    // nevertheless.
    EXPECT_NEAR(area(), 96 * std::hypot(28, 21.876), 1e-3) << said();
}

TEST_F(PickedHatches, OfWallsHaveNoHolesWhereFurnitureStandsInTheRoom)
{
    type("ERASE ALL \nBOX 0,0,0 10,1,3\nBOX 2,-2,0 3,-3,1\nVPOINT .5,-1,.6\nZOOM Extents\n");
    hatchWhereSeen({8, 0, 2});
    // The front of the wall is 10 by 3. The small box stands before it without touching it, so it
    // must not count as an island, whatever it hides in this view.
    EXPECT_NEAR(area(), 30, 1e-6) << said();
}

TEST_F(PickedHatches, LeaveTheSameOutWhereverThePlanIsLookedAtFrom)
{
    type("OSMODE 0\nHPNAME SOLID\n");
    for (const char* const view : {"PLAN W\n", "VPOINT -1,-1.5,1\n", "VPOINT 1,0,.3\n"}) {
        type("ERASE ALL \nLINE 6,0 6,9 \nTEXT 3,3 1 0 below\n\nCIRCLE 3,6 .5\nELEVATION 9\nPLINE 2,2 8,2 8,8 "
             "2,8 C\n");
        type(std::string(view) + "ZOOM E\nHATCH 5,7 \nELEVATION 0\n");
        // The line at x = 6 leaves 4 by 6 of the square, and the circle takes pi / 4. They lie 9
        // below the hatch and have to be looked for straight down, not along the view.
        EXPECT_NEAR(area(), 24 - std::numbers::pi / 4, 1e-6) << view << said();
        EXPECT_LT(filledBy(hatches().back()), 21) << view << "a text needs room";
    }
    type("PLAN W\n");
}

// Hosts may count what users do. The drawing's names and places aren't told.
TEST_F(PickedHatches, TellHowTheyWereMadeToWhoeverCounts)
{
    // Keeps the values of a few kinds of attributes, one in a line, and passes over the rest.
    struct Client : ZrTallyUtil {
        bool isOperational() override { return true; }
        void addStringAttToStateTrans(Text name, Text value) override
        {
            if (ZrString(name).starts_with(L"ABoundary") || ZrString(name).starts_with(L"AHatchError") ||
                ZrString(name).starts_with(L"ASub"))
                told += zr::toUtf8(value) + "\n";
        }
        std::string told;
    } client;
    ZrTallyUtil* const before = zredRegisterZrTALLY(&client);
    type("ERASE ALL \nLINE 1,1 9,1 9,7 1,7 1,2 \nHATCH 5,4 \nZOOM E\nREGEN\nREDRAW\nREGEN\n");
    // The former client is put back before the check, as this one lives on the stack and mustn't
    // stay registered after the test.
    zredRegisterZrTALLY(before);
    // The outline is open between 1,2 and 1,1, so the hatch fails and its reason is told. REGEN is
    // typed twice but stands once in the list, at its first place.
    EXPECT_EQ(client.told, "Add: Pick Points\nBoundary is not closed\nZOOM REGEN REDRAW\n") << said();
}

// Tiles on the wall of a pool: they begin where the user says, or at his origin, and not where he clicked.
TEST_F(PickedHatches, BeginOnFacesWhereTheUserSays)
{
    type("ERASE ALL \nOSMODE 0\nBOX 0,0,0 8,4,2\n-VIEW SWISO\nVSCURRENT Conceptual\nZOOM E\n");
    double onWall[3] = {3, 0, 1.3};
    int column = 0, row = 0;
    localToPixel(onWall, &column, &row);
    // The rows from localToPixel run the other way than those of the pointer, so they are turned
    // round within 0 to 799.
    const Pixel wall{column, 799 - row};
    // On the front of the box the coordinates of the hatch are x and height, so the typed 4,0,0.5
    // becomes 4,0.5. Without an option the origin stays 0,0, though the click was at 3,0,1.3.
    for (const auto& [option, origin] :
         {std::pair("", ZrGePoint2d(0, 0)), std::pair("O 4,0,0.5\n", ZrGePoint2d(4, 0.5))}) {
        type(std::string("HATCH\n") + option);
        move(wall);
        click(wall);
        type("\n");
        ASSERT_FALSE(hatches().empty()) << said();
        const ZrGePoint2d begin = ZrDbObjectPointer<ZrDbHatch>(hatches().back())->originPoint();
        EXPECT_LT(begin.distanceTo(origin), 1e-9) << option << begin.x << ' ' << begin.y;
    }
    type("VSCURRENT 2dwireframe\nPLAN W\n");
}
