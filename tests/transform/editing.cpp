/*
 * Types whole command dialogues as a user would, a blank line or trailing space standing for
 * Enter, and then checks what is left. Results are read back as coordinates through `lines()`, as
 * areas and lengths that AREA and LIST report, as system variables, or as pictures compared before
 * and after. Drawings and settings carry over from one typed text to the next within a test, so
 * the order of the steps matters, and tests that need a clean start call `newDrawing()`. Listeners
 * and settings that a test changes are put back before it ends.
 */
#include "modules/dragging/cursor.h"
#include "support/CurveDrafting.h"
#include "support/own_home.h"
#include "support/pixels.h"

#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbTransactionManager.h"
#include "host/application.h"
#include "input/ZrEdCompletable.h"
#include "pal/clock.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "selection/selection_update.h"
#include "throat/CCmdThroat.h"
#include "transform/edit_commands.h"

#include <sstream>

// Commands that take objects to another place.
class Editing : public Drafting
{
protected:
    // Start and end of each line of the drawing.
    std::string lines()
    {
        // Goes through model space in its own order and passes over whatever isn't a line, so
        // expected texts name the source before its copies. Each entry ends in a space, which the
        // expected texts need too.
        std::string text;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (const auto* const line = ZrDbLine::cast(walk.impEntity())) {
                // Turning 10,0 by 90 degrees leaves something like 6e-16 for x, which %.6g would
                // print as it is. This makes it 0, and a negative zero loses its sign as well.
                const auto shown = [](double value) { return std::abs(value) < 1e-9 ? 0 : value; };
                // Four numbers of at most 13 characters, such as -1.23457e-100, come to 56 with
                // their separators, so nothing is cut off.
                char buffer[100];
                const ZrGePoint3d a = line->startPoint(), b = line->endPoint();
                std::snprintf(buffer, sizeof buffer, "%.6g,%.6g-%.6g,%.6g ", shown(a.x), shown(a.y),
                              shown(b.x), shown(b.y));
                text += buffer;
                // Just the start's height is looked at. A line that is tilted with its start at
                // height 0 isn't told from a flat one.
                if (shown(a.z) != 0)
                    text += "raised ";
            }
        return text;
    }
};

using StretchedCurves = CurveDrafting;

TEST_F(Editing, StretchesEdgesThatArePickedAlone)
{
    // The lower edge of a 10 by 10 square goes down by 5 while the upper one stays: 10 times 15 is
    // 150.
    type("PLINE 0,0 10,0 10,10 0,10 C\nZOOM E\nSTRETCH SU 5,0\n\n0,0 0,-5\nAREA O L\n");
    EXPECT_TRUE(hasSaid("Area = 150.0000"));
}

TEST_F(Editing, StretchesBetweenTypedCornersHoweverFarTheViewReaches)
{
    // The lower corners lie at 0.00006, a little outside a window that begins at 0.0001, and must
    // count as inside on the right. The left ones, 1 away from it, must stay out although that is
    // far less than a pixel in this view. Then the width is 15 and the area 15 * 9.99994 =
    // 149.9991.
    type("PLINE 0,0.00006 10,0.00006 10,10 0,10 C\nZOOM W -9e6,-9e6 9e6,9e6\nSTRETCH C 11,11 1,0.0001 \n0,0 "
         "5,0\nAREA O L\n"); // the lower corner as LIST might tell it
    EXPECT_TRUE(hasSaid("Area = 149.9991"));
}

// So an arch and the line that closes it stay one outline, and a wider arch doesn't get higher.
TEST_F(StretchedCurves, GoByTheEndsOfOvalArcs)
{
    // The arch runs from 10,0 over 5,3 to 0,0, the quarter from 10,0 to its top at 5,3. The window
    // in `end` takes just the end at 10,0.
    const std::string arch = "ELLIPSE A C 5,0 10,0 3 0 180\n", quarter = "ELLIPSE A C 5,0 10,0 3 0 90\n",
                      end = "STRETCH C 9,-1 11,1  0,0 ";
    // With the end at 11,0 the half axis is 5.5 and the height still 3, so the ratio is 3 / 5.5 =
    // 0.545. With it at 10,-1 the half axis is half of the root of 101, or 5.025, which gives
    // 0.597. A window around the top holds no end and changes nothing. The quarter keeps its
    // centre at 5,0, so its half axis becomes 6 and the ratio 0.5.
    const std::pair<std::string, std::string> cases[] = {
        {arch + end + "1,0\n", "ellipse 5.5,0 ratio 0.545 from 11,0 to 0,0\n"},
        {arch + end + "0,-1\n", "ellipse 5,-0.5 ratio 0.597 from 10,-1 to 0,0\n"},
        {arch + "STRETCH C 3,-1 7,4  0,0 1,0\n", "ellipse 5,0 ratio 0.6 from 10,0 to 0,0\n"},
        {quarter + end + "1,0\n", "ellipse 5,0 ratio 0.5 from 11,0 to 5,3\n"}}; // still level at its top
    expectOfEach(cases, [this] { return drawn(); });
}

TEST_F(Editing, TakesObjectsToAnotherPlace)
{
    // Each row starts from one line, 0,0 to 10,0. Where a second point is answered with Enter,
    // MOVE takes the first one as the displacement. SCALE asks again after 0 or -2. References
    // divide or subtract: from 2 to 6 is a factor of 3, from 30 to 90 degrees a turn of 60. A row
    // of 4 fitted into 0,30 counts the source, so its step is 30 / 3 = 10.
    const struct {
        const char* typed;
        // What `lines()` gives afterwards, down to the trailing space. Objects that a command was
        // to replace must be missing here, so copies left by mistake show up.
        const char* lines;
    } cases[] = {
        {"MOVE\nALL\n\n1,1\n3,2\n", "2,1-12,1 "},
        {"MOVE\nALL\n\n3,0\n\n", "3,0-13,0 "},
        {"3DMOVE\nALL\n\n0,0,1\n0,2,1\n", "0,2-10,2 "},
        {"MOVE\nALL\n\nD\n3,0\nMOVE\nALL\n\n\n\n", "6,0-16,0 "}, // the last displacement again
        {"STRETCH\nC\n9,-1\n11,1\n\n0,0\n0,5\n", "0,0-10,5 "},
        {"STRETCH\nC\n10,3\n4,-3\n\n0,0\n0,5\n", "0,0-10,5 "}, // the border belongs to the window
        {"SCALE\nALL\n\n0,0\n-2\n0\n2\n", "0,0-20,0 "},
        {"STRETCH\nCP\n-1,-1\n1,-1\n0,2\n\n\n0,0\n0,5\n", "0,5-10,0 "},
        {"STRETCH\n5,0\n\n0,0\n0,5\n", "0,5-10,5 "}, // a picked object moves as a whole
        {"STRETCH\nC\n9,-1\n11,1\nC\n-1,-1\n1,1\n\n0,0\n0,5\n", "0,5-10,5 "}, // each window counts
        {"STRETCH\nC\n4,-1\n6,1\nC\n-1,-1\n1,1\n\n0,0\n0,5\n", "0,5-10,0 "},
        {"STRETCH\nC\n4,-1\n6,1\nC\n-1,-1\n1,1\nU\n\n0,0\n0,5\n", "0,0-10,0 "},
        {"STRETCH\nC\n9,-1\n11,1\n5,0\n\n0,0\n0,5\n", "0,5-10,5 "}, // and each pick
        {"COPY\nALL\n\n0,0\n0,1\n0,2\n\nU\n", "0,0-10,0 "},
        {"ROTATE\nALL\n\n0,0\n90\n", "0,0-0,10 "},
        {"ROTATE\nALL\n\n0,0\nR\n30\n90\n", "0,0-5,8.66025 "},
        {"UCS\nZ\n30\nROTATE\nALL\n\n0,0\nR\n\n60\n", "0,0-5,8.66025 "}, // from the user's X axis
        {"ROTATE\nALL\n\n0,0\nC\n180\n", "0,0-10,0 0,0--10,0 "},
        {"SCALE\nALL\n\n5,0\n0.5\n", "2.5,0-7.5,0 "},
        {"SCALE\nALL\n\n0,0\nR\n2\n6\n", "0,0-30,0 "},
        {"MIRROR\nALL\n\n0,0\n1,1\nY\n", "0,0-0,10 "},
        {"MIRROR\nALL\n\n0,1\n5,1\n\n", "0,0-10,0 0,2-10,2 "},
        {"COPY\nALL\n\n0,0\n0,1\n0,2\nU\n0,3\n\n", "0,0-10,0 0,1-10,1 0,3-10,3 "},
        {"COPY\nALL\n\n0,0\nA\n4\nF\n0,30\n\n", "0,0-10,0 0,10-10,10 0,20-10,20 0,30-10,30 "},
        {"COPY\nALL\n\n0,0\nA\n3\n0,2\n\n", "0,0-10,0 0,2-10,2 0,4-10,4 "},
        {"COPY\nALL\n\n0,0\nA\n1\n3\n0,2\nA\n\n0,20\n\n", // the same number again
         "0,0-10,0 0,2-10,2 0,4-10,4 0,20-10,20 0,40-10,40 "},
        {"COPY\nALL\n\n0,0\n0,1\nA\n\nU\n0,3\n\n", "0,0-10,0 0,3-10,3 "}, // no row, so Undo takes the copy
        {"COPY\nALL\n\n3,0\n3,1\nU\n\n", "0,0-10,0 "}, // Enter leaves once there was a copy
        {"COPY\nALL\n\n3,0\n\n", "0,0-10,0 3,0-13,0 "},
        {"ELEVATION\n5\nMOVE\nALL\n\n3,0\n\n", "3,0-13,0 "},
        {"ELEVATION\n5\nMOVE\nALL\n\nD\n3,0\n", "3,0-13,0 "},
        {"ELEVATION\n5\nMOVE\nALL\n\nD\n@3,0\nMOVE\nALL\n\nD\n3<0\n", "6,0-16,0 "},
        {"MOVE\nALL\n\n3,0,1\n\n", "3,0-13,0 raised "},
        {"UCS\n5,5\n\nMOVE\nALL\n\nD\n3,0\n", "3,0-13,0 "}, // a way, wherever the user's origin is
        {"ROTATE\nALL\n\n0,0\n90\nROTATE\nALL\n\n0,0\n\n", "0,0--10,0 "}, // the last angle
        {"ROTATE\nALL\n\n0,0\nR\n0,0\n1,1\nP\n5,5\n5,9\n", "0,0-7.07107,7.07107 "},
        {"SCALE\nALL\n\n0,0\n@10,0\n", "0,0-20,0 "}, // shown: against half the length of the line
        {"SCALE\nALL\n\n0,0\n0\n2\n", "0,0-20,0 "},
        {"SCALE\nALL\n\n0,0\nC\nR\n2\nP\n0,0\n1,0\n", "0,0-10,0 0,0-5,0 "},
        {"MIRROR\nALL\n\n0,0\n0,0\n1,1\nY\n", "0,0-0,10 "},
    };
    for (const auto& [typed, expected] : cases) {
        // A drawing of its own for each row, so that neither objects nor the user's coordinate
        // system or elevation reach the next.
        newDrawing();
        type("LINE\n0,0\n10,0\n\n");
        type(typed);
        EXPECT_EQ(lines(), expected) << typed;
        // A command that still waits for an answer would show its own question here, even if the
        // lines are right already.
        EXPECT_EQ(prompt(), "Command: ") << typed;
        close();
    }
}

// Points of its frame lie between the end and the rest of it.
TEST_F(Editing, ShortensCurvesWithoutFoldingThem)
{
    // The curve is cut near 21 and the cut end is drawn back by 8, to about 13. The piece beyond
    // the cut is erased, so LIST tells just the length of the shortened one. A fold would add to
    // it.
    type("ZOOM 0,-9 40,9\nSPLINE 0,0 10,1 20,0 30,1 40,0 \nBREAKATPOINT 21,0.05 21,0.05\nSTRETCH C 20.5,-1 "
         "21.5,1  0,0 -8,0\nERASE 35,0.9 \nLIST ALL \n");
    EXPECT_TRUE(hasSaid("Length: 13.2")) << said();
}

// These lie beside them: a contour had run back on itself where only a pond beside it was stretched.
TEST_F(Editing, StretchesFittedCurvesByTheirCorners)
{
    struct {
        const char *line, *fit, *length, *stretched; // as when the fit is made anew
    } const cases[] = {{"PLINE", "S", "Length: 61.4469", "Length: 63.1588"},
                       {"3DPOLY", "S", "Length: 61.4469", "Length: 63.1588"},
                       {"PLINE", "F", "Length: 69.5471", "Length: 86.0028"}};
    for (const auto& [line, fit, length, stretched] : cases) {
        // Erasing first leaves one polyline for each pass. The window from 22,-6 to 32,9 has the
        // curve running through it but none of the four typed corners, so the length must stay.
        type(std::string("ERASE ALL \nZOOM 0,-20 60,50\n") + line + " 0,0 20,10 40,0 60,10 \nPEDIT L " + fit +
             " \nSTRETCH C 22,-6 32,9  0,0 5,0\nLIST L \n");
        EXPECT_TRUE(hasSaid(length)) << line << fit << said();
        // This window holds the corner 20,10, which goes to 20,20. The length must then be that of
        // a curve fitted to the moved corners.
        type("STRETCH C 15,2 25,12  0,0 0,10\nLIST L \n");
        EXPECT_TRUE(hasSaid(stretched)) << line << fit << said();
    }
    // Here the arc type is set on four bare points, without PEDIT having fitted them. Parameters
    // from 0 to 3 mean one span between each two neighbours after the last point has moved.
    ZrDb2dPolyline fromOthers(ZrDb2dPolyline::kNoFit, {{0, 0, 0}, {20, 10, 0}, {40, 0, 0}, {60, 10, 0}});
    fromOthers.setPolyType(ZrDb2dPolyline::kArcs);
    fromOthers.moveStretchPointsAt({3}, {5, 0, 0});
    double start = 0, end = 0;
    fromOthers.paramRange(start, end);
    EXPECT_EQ(end, 3) << "bent anew, as its file doesn't tell which points the fit has made";
}

TEST_F(Editing, OffersTheLastTurnAsItWasTyped)
{
    // With ANGDIR at 1 angles count clockwise, so 50 turns the line to -50 degrees. The offer must
    // read 50, not -50 or 310, and Enter turns it on to -100 degrees: 10 * cos(-100) = -1.73648.
    type("ANGDIR 1\nLINE 0,0 10,0 \nROTATE ALL  0,0 50\nROTATE ALL  0,0\n");
    EXPECT_EQ(prompt(), "Angle, or [Reference/Copy] <50>: ");
    type("\n");
    EXPECT_EQ(lines(), "0,0--1.73648,-9.84808 ");
}

TEST_F(Editing, LeavesTheDrawingAsItWasWhenTheUserGivesUp)
{
    type("LINE\n0,0\n10,0\n\n");
    // Each text stops at a question in the middle of its command, some after an option has been
    // chosen, so `cancel()` meets a different state each time.
    for (const char* typed : {"MOVE\nALL\n\n0,0\n", "COPY\nALL\n\n0,0\nA\n3\n", "ROTATE\nALL\n\n0,0\nR\n30\n",
                              "SCALE\nALL\n\n0,0\nC\n", "MIRROR\nALL\n\n0,0\n0,1\n"}) {
        type(typed);
        cancel();
        EXPECT_EQ(lines(), "0,0-10,0 ") << typed;
    }
    // Two single copies and a row of three are made before the command ends, and a single U has to
    // take all of them back.
    type("COPY\nALL\n\n0,0\n0,1\n0,2\nA\n3\n0,5\n\nU\n"); // one command, one step
    EXPECT_EQ(lines(), "0,0-10,0 ");
    // With undo switched off, the U inside COPY can't lean on the drawing's own undo steps. It
    // still removes the copy at 0,2 and leaves the one at 0,1.
    type("UNDO\nC\nN\nCOPY\nALL\n\n0,0\n0,1\n0,2\nU\n\n"); // also where commands can't be undone
    EXPECT_EQ(lines(), "0,0-10,0 0,1-10,1 ");
    // Switches undo on again.
    type("UNDO\nA\n");
}

TEST_F(Editing, FollowsTheUsersHabits)
{
    type("LINE\n0,0\n10,0\n\n");
    set(L"MIRRORSOURCE", 1);
    // No answer follows the second point: with the variable at 1 the source goes without a
    // question, so one line is left.
    type("MIRROR\nALL\n\n0,0\n1,1\n");
    EXPECT_EQ(lines(), "0,0-0,10 ");
    set(L"MIRRORSOURCE", 0);
    // The command ends with its first copy, without an Enter, and the choice stays in COPYMODE.
    type("COPY\nALL\n\nO\nS\n0,0\n1,0\n"); // a single copy from now on
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(variable<int>(L"COPYMODE"), 1);
    // M asks for several copies in this one command although COPYMODE is 1.
    type("U\nCOPY\nALL\n\nM\n0,0\n1,0\n2,0\n\n");
    EXPECT_EQ(lines(), "0,0-0,10 1,0-1,10 2,0-2,10 ");
    set(L"COPYMODE", 0);
}

TEST_F(Editing, MovesOneEdgeOfAPolyline)
{
    // The rectangle is 6 wide and 4 high. Its lower edge goes from 2 down to 1, which makes it 6
    // by 5.
    type("PLINE\n2,2\n8,2\n8,6\n2,6\nC\nMOVE\nSU\n5,2\n\n0,0\n0,-1\n");
    said();
    type("AREA\nO\n5,6\n");
    EXPECT_TRUE(hasSaid("Area = 30"));
    // Once AREA and MOVE are taken back, the lower edge turns about 2,2 and its end at 8,2 comes
    // to 2,8. The outline 2,2 2,8 8,6 2,6 then has an area of 6.
    type("U\nU\nROTATE\nSU\n5,2\n\n2,2\n90\n");
    said();
    type("AREA\nO\n2,3\n");
    EXPECT_TRUE(hasSaid("Area = 6"));
}

TEST_F(Editing, StretchesPolylinesInTheirOwnPlane)
{
    // Drawn with the user's Y pointing up, the rectangle stands upright in the world and is seen
    // from the front.
    type("UCS X 90\nPLINE 0,0 10,0 10,5 0,5 C\nUCS W\nVPOINT 0,-1,0\n");
    // The window takes the upper edge, at height 5. In world coordinates 0,3 would point out of
    // the polyline's plane, but the edge has to rise within it to 8, which gives 10 * 8 = 80.
    type("STRETCH C 11,0,6 -1,0,4 \n0,0 0,3\n");
    said();
    type("AREA O L\n");
    EXPECT_TRUE(hasSaid("Area = 80"));
    // The user's coordinate system must still be the world's after the command.
    EXPECT_EQ(variable<int>(L"WORLDUCS"), 1);
}

// Typed heights count as typed, and clicks or snaps mean their place, whatever else is stretched.
TEST_F(Editing, StretchesAndMovesAllByOneDisplacement)
{
    const std::string drawn = "LINE 0,0 9,0 \nLINE 0,1,2 9,1,7 \n";
    // The same way of 1,0,3 is given as two points, as a displacement and by two snaps, from
    // 20,0,5 to 21,0,8. The right ends start at heights 0 and 7 and so have to reach 3 and 10.
    for (const char* const typed : {"STRETCH C 10,2 8,-1 \n0,0 1,0,3\n", "STRETCH C 10,2 8,-1 \n1,0,3\n\n",
                                    "LINE 20,0,5 21,0,8 \nSTRETCH C 10,2 8,-1 \nEND 20,0 END 21,0\n"}) {
        type("ERASE ALL \n" + drawn + typed + "LIST 5,0 2,1 \n");
        const std::string list = said();
        EXPECT_NE(list.find("To: X=10.0000  Y=0.0000  Z=3.0000"), list.npos) << typed << list;
        EXPECT_NE(list.find("To: X=10.0000  Y=1.0000  Z=10.0000"), list.npos) << typed;
    }
}

TEST_F(Editing, CopiesGroupsAsGroups)
{
    type("LINE\n1,1\n5,1\n\nLINE\n1,2\n5,2\n\n");
    inCommand([this] {
        auto* const group = new ZrDbGroup(L"");
        zrdbAddGroup(database(), group, L"PAIR");
        const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
        // The drawing has just the two lines, so its first and last objects are the whole pair.
        group->append({space->first(), space->last()});
        group->close();
    });
    // One line is picked, but both are copied. ERASE then picks one of the copies, and both go
    // only if the copies form a group too.
    type("COPY\n3,1\n\n0,0\n0,4\n\nERASE\n3,5\n\n");
    EXPECT_EQ(lines(), "1,1-5,1 1,2-5,2 ");
    type("STRETCH\n3,1\n\n0,0\n0,-1\n"); // which takes members apart
    EXPECT_EQ(lines(), "1,0-5,0 1,2-5,2 ");
    // STRETCH reached a single member of the group, yet the user's setting for picking groups is
    // as before.
    EXPECT_EQ(variable<int>(L"PICKSTYLE"), 1);
}

TEST_F(Editing, ShowsObjectsWhereTheyWillBe)
{
    type("LINE\n3,3\n6,3\n\nMOVE\nALL\n\n3,3\n");
    const Imvel::Image before = picture();
    // MOVE has its base point and waits for the second, so the pointer alone has to change the
    // picture.
    move({600, 200});
    EXPECT_NE(picture(), before);
    click({600, 200});
    const std::string moved = lines();
    type("U\n");
    EXPECT_EQ(lines(), "3,3-6,3 ");
    EXPECT_NE(moved, lines());
}

TEST_F(Editing, LeavesARowWhereItIsSeen)
{
    type("LINE 1,1 2,1 \nCOPY ALL \n0,0\nA\n3\n");
    move({400, 100});
    // The first Enter answers with the place where the row is shown at the pointer, and the next
    // one leaves the command.
    type("\n\n");
    std::istringstream text(lines());
    std::string first, second, third;
    // Entries are parted by spaces, so a missing copy leaves `third` empty.
    text >> first >> second >> third;
    EXPECT_FALSE(third.empty()) << lines();
    EXPECT_NE(second, "1,1-2,1");
}

TEST_F(Editing, KeepsToTheTransactionOfWhoeverRunsIt)
{
    type("LINE 0,0 1,0 \n");
    // The command runs twice within transactions that the caller has opened. One is ended and one
    // aborted, so the command must neither close them nor keep its copies outside them.
    inCommand([&] {
        ZrDbTransactionManager& transactions = *document()->transactionManager();
        transactions.startTransaction();
        copyCmd();
        transactions.endTransaction();
        transactions.startTransaction();
        copyCmd();
        transactions.abortTransaction();
    });
    // Answers both runs in turn. In the first, U takes back just the copy at 0,2 and leaves 0,1.
    // The second one's copy at 0,5 goes with the aborted transaction.
    type("ALL\n\n0,0\n0,1\n0,2\nU\n\nALL\n\n0,0\n0,5\n\n");
    EXPECT_EQ(lines(), "0,0-1,0 0,1-1,1 ");
}

TEST_F(Editing, IsHeardOfObjectByObject)
{
    struct Listener : ZrSSUpdReactor {
        void beginUpdate() override { heard += "begin "; }
        // A null object is noted as its own word, so a report without an object would fail the
        // comparison.
        void entityUpdate(const ZrDbEntity* changed) override { heard += changed ? "object " : "nothing "; }
        void endUpdate() override { heard += "end "; }
        std::string heard;
    } listener;
    type("LINE 0,0 1,0 \nLINE 0,1 1,1 \n");
    ZrSSUpdReactorManager::addReactor(&listener);
    type("MOVE ALL \n0,0 1,1\n");
    // Two moved objects come within one pair of begin and end, not in a pair each.
    EXPECT_EQ(listener.heard, "begin object object end ");
    listener.heard.clear();
    type("COPY L \n0,0 1,1 \n");
    EXPECT_EQ(listener.heard, "begin object end ");
    // The listener lives on the stack, so it has to be taken out before the test returns. The text
    // stays the same through the next MOVE, which shows that it is no longer called.
    ZrSSUpdReactorManager::removeReactor(&listener);
    type("MOVE L \n0,0 1,1\n");
    EXPECT_EQ(listener.heard, "begin object end ");
}

TEST_F(Editing, IsTakenBackWhenEscapeEndsIt)
{
    struct Impatient : ZrSSUpdReactor {
        void entityUpdate(const ZrDbEntity*) override
        {
            // Set from within the edit as it reports an object, so the stop comes while the
            // command is at work and not at one of its questions.
            GetActiveCmdThroat()->set_brkflg(1);
            zr::sleep(1000);
        }
    } user;
    // Twenty equal lines give the command more to do after the first report.
    type("(repeat 20 (entmake '((0 . \"LINE\") (10 0 0 0) (11 1 0 0))))\n");
    const std::string before = lines();
    ZrSSUpdReactorManager::addReactor(&user);
    for (const char* const edit :
         {"MOVE ALL \n0,0 5,5\n", "COPY ALL \n0,0 5,5\n", "ARRAY ALL \nR 1 3 5\n", "ROTATE ALL \n0,0 90\n"}) {
        said();
        type(edit);
        EXPECT_TRUE(hasSaid("was stopped: all is as it was before")) << edit;
        EXPECT_EQ(lines(), before) << edit;
        EXPECT_EQ(prompt(), "Command: ") << edit;
    }
    ZrSSUpdReactorManager::removeReactor(&user);
    // Without the listener the same MOVE goes through, so the earlier stops have left nothing
    // behind that would end it.
    type("MOVE ALL \n0,0 5,5\n");
    EXPECT_NE(lines(), before);
}

TEST_F(Editing, LeavesNothingMarked)
{
    newDrawing();
    type("LINE\n1,1\n5,1\n\nCIRCLE\n5,5\n2\n");
    const Imvel::Image before = picture();
    // These end where they began: a move by nothing, a mirror image taken back, a full turn. What
    // still differs in the picture would be a leftover mark.
    for (const char* typed :
         {"MOVE\nALL\n\n0,0\n0,0\n", "MIRROR\nALL\n\n0,0\n0,1\n\nU\n", "ROTATE\nALL\n\n0,0\n360\n"}) {
        type(typed);
        EXPECT_EQ(picture(), before) << typed;
    }
    // Shows that a selection does change the picture while the command waits. Without this, the
    // comparisons above would prove little.
    type("COPY\nALL\n\n");
    EXPECT_NE(picture(), before);
    cancel();
    EXPECT_EQ(picture(), before);
}

TEST_F(Editing, ShowsAllKindsAtTheirNewPlace)
{
    newDrawing();
    for (const char* typed :
         {"TEXT\n1,1\n0.5\n0\nHHHH\n\n", "PLINE\n1,1\nW\n0.2\n0.2\n3,1\n\n", "CIRCLE\n2,1\n1\n"}) {
        type(typed);
        type("COPY\nL\n\n0,0\n");
        move({900, 100});
        const Imvel::Image dragged = picture();
        cancel();
        // The pointer goes back to the same place, so that it looks alike in both pictures and the
        // difference comes from the dragged object.
        move({900, 100});
        const Imvel::Image left = picture();
        // In the upper half nothing stays.
        EXPECT_GT(differentPixels(dragged, left, left.height() / 2), 150) << typed;
    }
}

TEST_F(Editing, GoesOnFromCommandToCommand)
{
    type("LINE 0,0 10,0\n\nROTATE all\n\n0,0 90\nSCALE all\n\n0,0 2\nZOOM _e\n");
    EXPECT_EQ(lines(), "0,0-0,20 ");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 20.15, 0.2);
    // One step each for ZOOM, SCALE and ROTATE.
    type("U\nU\nU\n");
    EXPECT_EQ(lines(), "0,0-10,0 ");

    newDrawing();
    type("LINE 1,1 9,1\n\nLINE 1,3 9,3\n\nLINE 1,5 9,5\n\n");
    // The fence from 5,2 to 5,6 crosses the lines at heights 3 and 5 but not the one at 1. MOVE
    // raises them by 1 and leaves them as the previous selection, which ERASE then takes.
    type("MOVE _f 5,2 5,6\n\n\n_d 0,1\nERASE _p\n\n");
    EXPECT_EQ(lines(), "1,1-9,1 ");
    type("OOPS\n");
    EXPECT_EQ(lines(), "1,1-9,1 1,4-9,4 1,6-9,6 ");
}

TEST_F(Editing, ShowsTheMirrorImageUntilTheSourceIsDecidedOn)
{
    newDrawing();
    type("LINE 1,1 1,6 \n");
    move({900, 60});
    const Imvel::Image before = picture();
    const auto ask = [&](const char* typed) {
        type("MIRROR L \n4,0\n");
        move({900, 60});
        // A click puts the second point where the pointer is, so the image shown at the question
        // is the final one. A typed point lies elsewhere.
        typed ? type(typed) : click({900, 60});
        const Imvel::Image asked = picture();
        type("\n");
        const Imvel::Image mirrored = picture();
        type("U\n");
        // The pointer is where it was for `before`, so the two calls start from the same picture.
        EXPECT_EQ(picture(), before);
        return differentPixels(asked, mirrored);
    };
    const int sourceIsMarked = ask(nullptr);
    EXPECT_GT(ask("4,9\n"), sourceIsMarked + 150); // the pointer shows another one, which is gone
}

TEST_F(Editing, TellsWhatTheNextClickWillDo)
{
    const auto state = [] { return ZrRxVariablesDictionary::getInt16(L"CompletableState"); };
    type("LINE 1,1 1,6 \n");
    for (const char* typed : {"MOVE", "COPY", "ROTATE", "SCALE"}) {
        type(std::string(typed) + "\n1,3\n");
        // With one object picked, the command is still gathering its selection. After Enter and a
        // base point this state must be gone and the badge be at the cursor.
        EXPECT_EQ(state(), ZrEdCompletable::kSelection) << typed;
        type("\n1,1\n");
        EXPECT_EQ(state(), ZrEdCompletable::kNone) << typed;
        EXPECT_TRUE(zredHasSupplementalCursorImage()) << typed;
        cancel();
        EXPECT_FALSE(zredHasSupplementalCursorImage()) << typed;
    }
}

TEST_F(Editing, AMacroWaitsForTheWholeSelection)
{
    type("LINE 1,1 1,6 \nLINE 3,1 3,6 \n");
    // The backslash makes the macro wait for the user. For SELECT that wait must last until the
    // selection is finished, not just until the first pick, or MOVE would take one line.
    host().driver().then(
        [] { GetActiveCmdThroat()->sendMenuStringToExecute(L"SELECT \\MOVE P;;0,0 0,1 ", true, false); });
    type("1,3\n3,3\n");
    EXPECT_EQ(lines(), "1,1-1,6 3,1-3,6 ");
    type("\n");
    EXPECT_EQ(lines(), "1,2-1,7 3,2-3,7 ");
    EXPECT_EQ(prompt(), "Command: ");

    const auto moveDown = [&] {
        GetActiveCmdThroat()->sendMenuStringToExecute(L"^]MOVE;P;;0,0;0,-1;", true, false);
    };
    host().driver().then(moveDown);
    // One line is picked this time, and it alone goes back down by 1.
    type("1,3\n\n");
    EXPECT_EQ(lines(), "1,1-1,6 3,2-3,7 ");
    type("(sssetfirst nil (ssget \"_X\"))\n");
    host().driver().then(moveDown); // what is selected already isn't asked for
    type("");
    EXPECT_EQ(lines(), "1,0-1,5 3,1-3,6 ");
}

TEST_F(Editing, TakesPlacesThatProgramsAttachedAlong)
{
    newDrawing();
    const auto attached = [this] {
        said();
        type("(cadr (assoc -3 (entget (entlast) '(\"SITE\"))))\n");
        return said();
    };
    type(
        "(regapp \"SITE\")\n(entmake '((0 . \"LINE\") (10 0 0 0) (11 5 0 0) (-3 (\"SITE\" (1010 5.0 0.0 0.0) "
        "(1011 5.0 0.0 0.0) (1041 . 2.0)))))\nSCALE\nL\n\n0,0\n2\n");
    // A scale of 2 about 0,0 takes the 1011 point from 5 to 10 and the 1041 distance from 2 to 4,
    // while the 1010 point stays as the program wrote it.
    EXPECT_NE(attached().find("(1010 5.0 0.0 0.0) (1011 10.0 0.0 0.0) (1041 . 4.0)"), std::string::npos);
    // The attached point lies at the line's end that the window takes, so it moves up by 3 with
    // it.
    type("STRETCH\nC\n9,-1\n11,1\n\n0,0\n0,3\n");
    EXPECT_NE(attached().find("(1011 10.0 3.0 0.0)"), std::string::npos);
    type("U\nU\n");
    EXPECT_NE(attached().find("(1011 5.0 0.0 0.0) (1041 . 2.0)"), std::string::npos);
}

// As the surface of an insole, with the block in which it gets another size.
TEST_F(Editing, SurfacesFollowWhatWasStretchedWithThem)
{
    const int deletes = variable<int>(L"DELOBJ");
    // Keeps the source beside its surface, puts both into a block, inserts that twice as wide and
    // explodes it. The tie between the two has to survive this.
    const auto stretched = [&](const std::string& made) {
        newDrawing();
        type("DELOBJ 0\n" + made + "-BLOCK sole\n0,0 ALL \n-INSERT sole\n0,0 XYZ 2 1 1 0\nEXPLODE L \n");
    };
    // Doubles the line alone and then asks for the surface's area, which changes only if the
    // surface follows.
    const char* const longer =
        "(setq face (ssname (ssget \"X\" '((0 . \"SURFACE\"))) 0) line (ssget \"X\" '((0 . \"LINE\"))))\n"
        "SCALE !line \n5,0 2\nAREA O !face\n";
    stretched("LINE 0,0 10,0 \nEXTRUDE L \n5\n");
    type(longer);
    // The block makes 10 into 20 and the scale makes that 40, and at a height of 5 the area is
    // 200.
    EXPECT_TRUE(hasSaid("Area = 200.0000")) << said();
    stretched("ARC 0,0 5,5 10,0\nEXTRUDE L \nT 20 5\n"); // leans otherwise now
    EXPECT_TRUE(hasSaid("no longer follows")) << said();

    newDrawing();
    // L is the surface here, so it turns away from its line. Scaling the line must then leave its
    // area at 10 * 5 = 50.
    type("LINE 0,0 10,0 \nEXTRUDE L \n5\nROTATE L \n5,0 90\n");
    type(longer); // about the middle in which the surface was turned
    EXPECT_TRUE(hasSaid("Area = 50.0000")) << said();

    newDrawing();
    // The window takes the ends of both the line and its surface, so there must be no word of
    // objects left behind.
    type("LINE 0,0 10,0 \nEXTRUDE L \n5\nSTRETCH C 9,-1 11,1 \n0,0 5,0\n");
    EXPECT_FALSE(hasSaid("stay as they are")) << "it follows its line";
    set(L"DELOBJ", deletes);
}
