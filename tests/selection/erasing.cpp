/*
 * Drives a drawing editor through typed commands, pointer moves and keys, and checks what ERASE
 * takes, refuses or leaves. The fixture draws three lines, and the tests mostly compare heights(),
 * which lists the lines that remain in the order they were drawn, or look in the printed output
 * for counts such as "3 found". Other tests compare pixels or whole pictures for marks, or walk
 * the database itself. Steps within a test build on one another, so OOPS, U or UNDO must put the
 * lines back before the next check counts them. System variables that a test changes are set again
 * before it ends.
 */
#include "host/application.h"
#include "selection/shown_lines.h"

#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbPolyline.h"
#include "pal/messages.h"
#include "requests/selection_filters.h"
#include "requests/upacket.h"
#include "selection/pick_first.h"
#include "selection/ZrEdSelectionSetService.h"
#include "selection/ZrRejEntHandler.h"

// Gives up its segments, but for the last one.
class Chain : public ZrDbPolyline
{
    ZR_RX_MEMBERS(Chain)

protected:
    // Goes from the last path to the first, as taking out a vertex shifts the numbers behind it.
    // Segment numbers count from 1 and vertices from 0, so segment 3 of a chain with four vertices
    // removes vertex 3, its own end. With two vertices left it refuses; vertices removed before
    // that are gone by then, so the caller has to drop the half-done change.
    Zorv::ErrorStatus subDeleteSubentPaths(const ZrArray<ZrDbFullSubentPath>& paths) override
    {
        for (int i = paths.length() - 1; i >= 0; --i)
            if (numVerts() <= 2 ||
                removeVertexAt(static_cast<unsigned>(paths[i].subentId().index())) != Zorv::eOk)
                return Zorv::eNotApplicable;
        return Zorv::eOk;
    }
};
ZR_RX_QUEUED_CLASS(Chain, L"ZrDbPolyline", zrrxInstantiateClass<Chain>)

namespace
{

// Lines from x 0 to 10, at the heights 0, 3 and 8.
class Erasing : public ShownLines
{
protected:
    void SetUp() override
    {
        ShownLines::SetUp();
        // A blank counts as Enter: the one behind "10,0" enters the point, and the line break
        // after it is the empty answer that ends LINE.
        type("LINE 0,0 10,0 \nLINE 0,3 10,3 \nLINE 0,8 10,8 \n");
        // Drops what the drawing of the lines has printed, so that a test hears its own commands.
        said();
    }
};

} // namespace

TEST_F(Erasing, GoesOnAfterAWindowThatIsGivenUp)
{
    // The empty answer behind C gives up the window, not the command, so the prompt is back.
    type("LINE 0,0 5,5 \nERASE\nC\n\n");
    EXPECT_EQ(prompt(), "Select objects: ");
    // W is given up after its first corner. The 9,6 then hits nothing and opens a window of its
    // own, which the last empty answer gives up; without that window it would have ended ERASE.
    type("W\n-1,-1\n\n9,6\n\n");
    EXPECT_EQ(prompt(), "Select objects: ");
    cancel();
}

TEST_F(Erasing, TakesWhatLiesInWindowsFarLargerThanTheView)
{
    type("ERASE ALL \nUCS Z 30\nLINE 0,0 10,0 \nLINE 0,3 10,3 \nLINE 0,8 10,8 \nZOOM C 5,4 12\nREGENALL\n");
    // The W windows hold the three lines. The others start above height 3 and meet just the line
    // at 8: the fence from 5,5 along the diagonal passes it at 8,8.
    for (const char* const window :
         {"W -19,-1 40,40", "W -19,-1 99,99", "W -19,-1 400,300", "W -19,-1 9000,4000", "C -19,4 99,99",
          "C -19,4 9000,4000", "F 5,5 9000,9000 "}) {
        said();
        type(std::string("ERASE ") + window + " \n");
        EXPECT_NE(said().find(window[0] == 'W' ? "3 found" : "1 found"), std::string::npos) << window;
        type("U\n");
    }
    type("UCS W\n");
}

// Rounding would tell which ones in turned systems.
TEST_F(Erasing, TakesWhatEndsAtTheBorderOfAWindow)
{
    type("UNDO M\nERASE ALL \nZOOM -5,-5 25,15\n");
    for (const char* const system : {"UCS W\n", "UCS Z 30\n", "UCS Z 73.3\n"}) {
        type(std::string(system) +
             "LINE 0,5 0,7.1 \nLINE 1,5 1,7.1 \nLINE 3.3,5 3.3,7.1 \nLINE 6,5 6,7.1 \n");
        // The lines end at 7.1, which is the lower edge of the crossing window and of the polygon,
        // and the upper edge of the W window. Touching the border must count in each of the three
        // systems.
        for (const char* const window : {"C -1,7.1 7,9", "W 0,5 6,7.1", "CP 7,7.1 7,9 -1,9 -1,7.1 "}) {
            said();
            type(std::string("ERASE ") + window + " \n");
            EXPECT_NE(said().find("4 found"), std::string::npos) << window << " " << system;
            type("U\n");
        }
        type("ERASE ALL \n");
    }
    type("UCS W\nUNDO B\n");
}

TEST_F(Erasing, AllLeavesTheSheetItselfOut)
{
    // Layout1 is emptied before it is copied, so the copy has nothing of its own that ERASE ALL
    // could find.
    type("-LAYOUT S Layout1\nERASE ALL \n-LAYOUT C\nLayout1\nCopy\n-LAYOUT S Copy\n");
    said();
    type("ERASE ALL \n");
    const std::string heard = said();
    EXPECT_NE(heard.find("0 found"), heard.npos) << heard;
}

TEST_F(Erasing, TakesTypedAnswers)
{
    // The first triangle, -1,2 12,2 5,30, is about 0.29 in from the left at height 8, so the line
    // there, which begins at x 0, sticks out: WP takes the line at 3 alone, CP takes both. In the
    // crossed outline the fourth point is refused, and the triangle of the first three still holds
    // the line at 3. R takes away from the selection, and U drops the last answer or, within an
    // outline, the last point.
    const struct {
        const char* typed;
        const char* left;
    } cases[] = {
        {"ERASE ALL \n", ""},
        {"ERASE W -1,-1 11,4 \n", "8 "},
        {"ERASE W -1,-1 5,4 \n", "0 3 8 "},
        {"ERASE C -1,-1 5,4 \n", "8 "},
        {"ERASE L \n", "0 3 "},
        {"ERASE 5,3 \n", "0 8 "},
        {"ERASE ALL R 5,3 \n", "3 "},
        {"ERASE L 5,3 U \n", "0 3 "},
        {"ERASE F 5,9 5,2 \n\n", "0 "},
        {"ERASE WP -1,2 12,2 5,30 \n\n", "0 8 "},
        {"ERASE CP -1,2 12,2 5,30 \n\n", "0 "},
        {"ERASE WP -1,2 12,2 5,30 20,30 U \n\n", "0 8 "},
        {"ERASE WP -1,2 12,30 12,2 -1,30 \n\n", "0 8 "}, // the edge that would cross isn't taken
        {"ERASE F 5,9 \n\n", "0 3 8 "},
        {"ERASE M 5,3 5,8 \n\n", "0 "},
        {"ERASE ALL R W -1,-1 11,4 U \n", ""}, // the whole answer comes back
        {"ERASE nonsense\n5,3 \n", "0 8 "},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.typed);
        type(test.typed);
        EXPECT_EQ(heights(), test.left);
        // Every case has to start from three lines, also those that erased nothing; the check
        // behind it would show a U that went one step too far or too short.
        type("U\n");
        EXPECT_EQ(heights(), "0 3 8 ");
    }
}

// Along the user's axes, however the view is turned: 1 to either side of a line is enough.
TEST_F(Erasing, TakesWhatLiesInATypedWindowOfATurnedSystem)
{
    // The relative corner @12,3 counts from -1,1, which gives a window up to 11,4 around the line
    // at 3. The same two corners of BOX give a window or a crossing, depending on which comes
    // first.
    const struct {
        const char* typed;
        const char* left;
    } cases[] = {
        {"ERASE W -1,-1 11,1 \n", "3 8 "},   {"ERASE W -1,-1 11,4 \n", "8 "},
        {"ERASE C 9,2 12,4 \n", "0 8 "},     {"ERASE BOX 12,4 9,2 \n", "0 8 "}, // to the left it crosses
        {"ERASE BOX 9,2 12,4 \n", "0 3 8 "}, {"ERASE -1,1 @12,3 \n", "0 8 "},
    };
    // Turns the lines by the same angle as the system, so in the user's coordinates they still run
    // from x 0 to 10 at 0, 3 and 8.
    type("UCS Z 40\nROTATE ALL \n0,0 40\n");
    for (const auto& test : cases) {
        SCOPED_TRACE(test.typed);
        type("UNDO Mark\n");
        type(test.typed);
        // heights() reads the heights of the drawing, not those of the user's system, so the lines
        // are turned back first. Rounding may leave 2.9999, which would be cut to 2 without the
        // small lift.
        type("ROTATE ALL \n0,0 -40\nMOVE ALL \n0,0.1 \n"); // heights are cut to whole numbers
        EXPECT_EQ(heights(), test.left);
        type("UNDO Back\n");
    }
}

TEST_F(Erasing, GivesBackTheSelectionWithTheObjects)
{
    // U brings back the earlier selection too, so P finds the lines at 3 and 8 again. After the
    // second erasing its objects are gone, and P has nothing to offer.
    type("ERASE 5,3 5,8 \nU\nERASE P \n");
    EXPECT_EQ(heights(), "0 ");
    type("ERASE P \n");
    EXPECT_TRUE(hasSaid("There is no earlier selection."));
}

TEST_F(Erasing, TakesNoNumberForADistanceToAnObject)
{
    // Makes 5,2.5 the last point. From there a distance of 0.5 towards the pointer at 5,8 would
    // land on 5,3, right on a line, so taking the number as a distance would erase it.
    type("ID 5,2.5\n");
    move(at(5, 8));
    type("ERASE 0.5\n");
    EXPECT_TRUE(hasSaid("That selects nothing"));
    type("\n");
    EXPECT_EQ(heights(), "0 3 8 ");
}

TEST_F(Erasing, TakesClicksAndWindowsOfThePointer)
{
    const struct {
        Pixel from, to; // equal: a click
        const char* left;
    } cases[] = {
        {at(5, 3), at(5, 3), "0 8 "}, {at(5, 5), at(5, 5), "0 3 8 "},    {at(11, 8.5), at(0.5, 2), "0 "},
        {at(5, 8.5), at(3, 1), "0 "}, {at(5, 1), at(12, 8.5), "0 3 8 "},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(testing::Message() << test.from.x << ',' << test.from.y);
        type("ERASE\n");
        click(test.from);
        // A click on an object is complete, but one beside the lines, as at 5,5, leaves a window
        // open. Then the empty answer gives up that window, and cancel() ends the command.
        if (test.to.x != test.from.x || test.to.y != test.from.y)
            click(test.to);
        type("\n");
        cancel();
        EXPECT_EQ(heights(), test.left);
        type("OOPS\n");
        EXPECT_EQ(heights(), "0 3 8 ");
    }
}

// The parts follow one another in the same drawing, and the line that LINE adds at 9 stays for the
// later checks.
TEST_F(Erasing, TakesWhatWasPickedBefore)
{
    click(at(5, 0.02));
    click(at(5, 3));
    said();
    type("ERASE\n");
    EXPECT_EQ(heights(), "8 ");
    EXPECT_FALSE(hasSaid("Select objects"));
    type("OOPS\n");
    EXPECT_EQ(heights(), "0 3 8 ");
    type("ERASE P \n"); // OOPS has selected them
    EXPECT_EQ(heights(), "8 ");
    type("OOPS\n");

    click(at(11, 5)); // nothing there: a crossing begins
    // Leftwards from 11,5 to 5,2 the crossing touches the line at 3, which ERASE P takes later.
    click(at(5, 2));
    type("LINE 0,9 1,9 \nERASE P \n"); // LINE has no use for it and leaves it as the earlier selection
    EXPECT_EQ(heights(), "0 8 9 ");

    type("SELECT 5,8 \n'ZOOM 0.9x\nERASE\n"); // picked for the next command, and looked at
    EXPECT_EQ(heights(), "0 9 ");
    type("OOPS\n");

    set(L"PICKADD", 0);
    // With PICKADD at 0 a new pick replaces the one before, so the line at 8 is let go and the one
    // at 0 is erased.
    click(at(5, 8));
    click(at(5, 0.02));
    type("ERASE\n");
    EXPECT_EQ(heights(), "8 9 ");
    set(L"PICKADD", 2);

    set(L"PICKFIRST", 0);
    click(at(5, 8));
    type("ERASE\n");
    // With PICKFIRST at 0 ERASE doesn't use the pick and still asks for objects, so it has to be
    // ended here.
    cancel();
    EXPECT_EQ(heights(), "8 9 ");
    set(L"PICKFIRST", 1);
}

TEST_F(Erasing, MindsTheKeysHeldAtAClick)
{
    const auto clickWith = [&](int key, Pixel place) {
        host().driver().hold(key);
        click(place);
        host().driver().release(key);
    };
    click(at(5, 3));
    click(at(5, 8));
    // With Shift held the line at 3 leaves the selection, and ERASE takes the one at 8 alone.
    clickWith(zr::Key::Shift, at(6, 3)); // beside its grip
    type("ERASE\n");
    EXPECT_EQ(heights(), "0 3 ");
    type("PLINE 2,5 6,5 6,7 2,7 C\n");
    // Picks the lower edge of the 4 by 2 outline, not the whole. Moved down by 1 it gives 4 times
    // 3, an area of 12; moving the whole outline would keep it at 8.
    clickWith(zr::Key::Control, at(4, 5));
    type("MOVE 0,0 0,-1\n");
    said();
    type("AREA O 4,7 \n");
    EXPECT_TRUE(hasSaid("Area = 12"));
}

TEST_F(Erasing, TakesWhatWasDrawnFarBesideTheView)
{
    type("ERASE ALL \n'ZOOM W 0,0 12,9\nLINE 0,0 1,0 \nREGEN\n");
    for (const char* const there : {"1e4,5", "4512345,5"}) {
        SCOPED_TRACE(there);
        type("COPY 0.5,0 \n0,0 " + std::string(there) + " \n");
        EXPECT_EQ(heights(), "0 5 ");
        // The U also checks the erasing: had ERASE taken nothing, U would undo COPY, and the 5
        // would be missing from the heights.
        type("ERASE C 4e3,4 1e7,6 \nU\n");
        EXPECT_EQ(heights(), "0 5 ");
        type("ERASE " + std::string(there) + " \n"); // its end, without a window
        EXPECT_EQ(heights(), "0 ");
    }
    // The copy starts at x 4512345678, and the crossing reaches one unit to either side of that
    // place.
    type("COPY 0.5,0 \n0,0 4512345678,5 \nERASE C 4512345677,4 4512345679,6 \n"); // no sheet reaches there
    EXPECT_EQ(heights(), "0 ");
    type("U\nERASE F 4512345678,4 4512345678,6 \n\n");
    EXPECT_EQ(heights(), "0 ");
    // The window takes both lines, and R then waits for what to leave out. The click removes the
    // near line from the selection, so the far copy is the one that goes.
    type("U\nERASE W -1,-1 4512345679,6 R ");
    click(at(0.5, 0)); // the picture is there again
    type("\n");
    EXPECT_EQ(heights(), "0 ");
}

// The line below a text, and the outline beside the faces of a body.
TEST_F(Erasing, TakesAllThatIsSeenOfAnObject)
{
    type("ERASE ALL \nZOOM C 6,4 8\n(entmake '((0 . \"MTEXT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbMText\") "
         "(10 1 6 "
         "0) (40 . 2) (1 . \"{\\\\Lunder}\")))\n");
    said();
    // This narrow window lies below the letters, where just the underline passes.
    type("ERASE C 1.5,3.2 1.6,3.9 \n");
    EXPECT_TRUE(hasSaid("1 found"));
    type("SPHERE 6,4 2\nVPOINT 0,-1,1\nZOOM C 6,4,0 8\nVSCURRENT H\n");
    said();
    // The point lies in the plane through the centre that faces the viewer, about 2.016 from the
    // centre of a sphere of radius 2. So it is barely outside the faces, and the outline has to be
    // what answers.
    type("ERASE 7.425,5.008,1.008 \n"); // above it to the right
    EXPECT_TRUE(hasSaid("1 found"));
}

TEST_F(Erasing, TurnsAWindowIntoAPolygonOrAFence)
{
    click(at(5, 5)); // before a command
    // The first corner at 5,5 becomes the start of a fence down to 5,2, which crosses the line at
    // 3.
    type("F\n5,2\n\nERASE\n");
    EXPECT_EQ(heights(), "0 8 ");
    type("OOPS\nERASE\n");
    click(at(11, 5));
    type("CP\n9,5\n9,2\n\n\n");
    EXPECT_EQ(heights(), "0 8 ");
}

// They had been refused as one place when a whole site was seen, and windows had taken what sticks out.
TEST_F(Erasing, TakesTypedCornersHoweverNearTheyAreSeen)
{
    // Both outlines begin with points 0.01 apart, far less than a pixel in a view 40000 wide, and
    // both meet the line at 5,1.
    for (const char* const outline : {"F\n4,1\n4.01,1\n12,1\n\n", "CP\n4,1\n4.01,1\n12,1\n12,1.01\n\n"}) {
        newDrawing();
        type("LINE 5,0 5,2 \nZOOM W -20000,-20000 20000,20000\n");
        said();
        type(std::string("ERASE\n") + outline + "\n");
        EXPECT_TRUE(hasSaid("1 found")) << outline << said();
    }
    type("OOPS\n");
    said();
    // The line reaches up to 2 and the window up to 1, so it must not be taken although both ends
    // look the same on the screen.
    type("ERASE\nW\n4,-1\n6,1\n\n");
    EXPECT_FALSE(hasSaid("1 found")) << "it sticks out, though by less than a pixel";
}

// The button stays down on an object, and the pointer draws.
TEST_F(Erasing, BeginsWindowsOnObjects)
{
    // The button is held for 600 ms before the pointer moves, which makes it a window and not a
    // click on the line at 3. ERASE then uses what was picked, and cancel() ends a prompt that
    // might still be open.
    const auto draw = [&](Pixel from, Pixel to) {
        host().driver().press(from);
        wait(600);
        move(to);
        host().driver().lift(to);
        wait(1);
        type("ERASE\n");
        cancel();
    };
    const int before = variable<int>(L"PICKAUTO");
    set(L"PICKAUTO", 3);
    // Leftwards from 9,3 to 5,9 the window crosses the lines at 3 and 8. Without movement, as
    // below, it is a plain pick of the line at 3.
    draw(at(9, 3), at(5, 9));
    EXPECT_EQ(heights(), "0 ");
    type("OOPS\n");
    draw(at(9, 3), at(9, 3));
    EXPECT_EQ(heights(), "0 8 ");
    type("U\nOOPS\nERASE\n"); // within a command, too
    const std::string all = heights();
    host().driver().press(at(9, 3));
    wait(600);
    move(at(5, 9));
    host().driver().lift(at(5, 9));
    wait(1);
    type("\n");
    EXPECT_EQ(heights(), "0 ") << all;

    set(L"PICKAUTO", before); // on what it can't take, always
    // The filter admits circles alone, so the line under the button can't be picked and a window
    // starts there whatever PICKAUTO says. It encloses the circle at 7,5, hence a length of 1.
    type("U\nCIRCLE 7,5 0.1\n(setq found (ssget '((0 . \"CIRCLE\"))))\n");
    host().driver().press(at(9, 3));
    wait(600);
    move(at(5, 9));
    host().driver().lift(at(5, 9));
    wait(1);
    said();
    type("\n(sslength found)\n");
    EXPECT_TRUE(hasSaid("\n1\n")) << said();
}

TEST_F(Erasing, HeedsDevicesThatOnlyClickOrOnlyDrawWindows)
{
    constexpr unsigned onlyClicks = 0x40000, onlyDraws = 0x80000;
    // Calls the picking directly with a packet of its own, as the mark of the device travels in
    // resultBits.
    const auto press = [&](Pixel place, unsigned device) {
        move(place);
        inCommand([=] {
            upacket packet;
            packet.resultBits = device;
            pickedFirst().pick(packet);
        });
    };
    // Nothing lies at 5,5, but a device that just clicks may not open a window there, so no corner
    // is asked for.
    press(at(5, 5), onlyClicks);
    EXPECT_EQ(prompt(), "Command: ");
    // Here the line at 3 is hit, but a device that just draws opens a window instead of taking it.
    // The click at 4,9 then closes a crossing over the lines at 3 and 8.
    press(at(5, 3), onlyDraws);
    EXPECT_NE(prompt().find("corner"), std::string::npos);
    click(at(4, 9));
    type("ERASE\n");
    EXPECT_EQ(heights(), "0 ");
}

TEST_F(Erasing, TakesTheReleaseOfTheButtonAsTheUserLikes)
{
    const int before = variable<int>(L"PICKDRAG"), automatic = variable<int>(L"PICKAUTO");
    set(L"PICKAUTO", 1); // windows, no free outlines
    const auto draw = [&] {
        type("ERASE\n");
        host().driver().press(at(11, 4));
        move(at(9, 2));
        host().driver().lift(at(9, 2));
        wait(1);
    };
    set(L"PICKDRAG", 1); // at once
    draw();
    type("\n");
    EXPECT_EQ(heights(), "0 8 ");
    type("OOPS\n");
    set(L"PICKDRAG", 0); // never
    draw();
    EXPECT_NE(prompt().find("corner"), std::string::npos);
    // With PICKDRAG at 0 the release didn't close the window. It now spans heights 4 to 7, between
    // the lines, and takes nothing; had the release counted, the line at 3 would be gone.
    click(at(9, 7));
    type("\n");
    EXPECT_EQ(heights(), "0 3 8 ");
    set(L"PICKDRAG", before);
    set(L"PICKAUTO", automatic);
}

TEST_F(Erasing, LetsGoOfWhatSomebodyErases)
{
    click(at(5, 3));
    EXPECT_TRUE(hasPickedFirst());
    inApplication([this] {
        // The database is changed outside of any command here, so the document is locked first.
        // The temporary pointer ends with its own statement, before the lock is given back.
        ZrApDocument* const own = document();
        zrDocManagerPtr()->lockDocument(own, ZrAp::kWrite, L"X", L"X", false);
        const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
        ZrDbObjectPointer<ZrDbLine>(ZrDbSpace::next(space->first()), ZrDb::kForWrite)->erase();
        zrDocManagerPtr()->unlockDocument(own);
    });
    EXPECT_FALSE(hasPickedFirst());
    // The line at 3 went while it was picked. If the selection still held it, ERASE would use that
    // and not wait for this answer.
    type("ERASE 5,0 \n");
    EXPECT_EQ(heights(), "8 ");
}

// Around the upper two lines at their right ends, without the place between them and the border.
TEST_F(Erasing, TakesOutlinesDrawnWithTheButtonDown)
{
    // The way includes its first point, where the button goes down. How long the button rests
    // there decides between an outline and a mere click.
    const auto draw = [&](std::initializer_list<Pixel> way, int milliseconds) {
        type("ERASE\n");
        host().driver().press(*way.begin());
        wait(milliseconds);
        for (const Pixel& p : way)
            move(p);
        host().driver().lift(*(way.end() - 1));
        wait(1);
    };
    draw({at(11, 4), at(9, 4), at(9, 2), at(11, 2)}, 300); // leftwards: what it touches
    EXPECT_TRUE(hasSaid("Crossing lasso"));
    type("\n");
    EXPECT_EQ(heights(), "0 8 ");
    type("OOPS\n");

    // The outline starts at x 0.5 while the line at 3 starts at 0, so it sticks out and stays.
    draw({at(0.5, 4), at(11, 4), at(11, 2), at(0.5, 2)}, 300); // rightwards: what lies in it
    type("\n");
    EXPECT_EQ(heights(), "0 3 8 ");

    type("OOPS\nERASE F\n");
    host().driver().press(at(9, 9));
    move(at(9, 5));
    host().driver().lift(at(9, 5));
    wait(1);
    type("\n");
    EXPECT_EQ(heights(), "0 3 ") << "a fence needs no patience";
    type("OOPS\n");

    // Straight from corner to corner, as a hand goes: a window, which says of itself what it takes.
    said();
    // The middle point is just 0.1 above the straight way, which would pass 10.1,3.1. Such a small
    // bend still counts as a window.
    draw({at(11, 4), at(10.1, 3.2), at(9, 2)}, 300);
    EXPECT_FALSE(hasSaid("lasso"));
    type("\n");
    EXPECT_EQ(heights(), "0 8 ");
    type("OOPS\n");

    // Beyond the edge the drawing runs on below the hand.
    host().driver().press(at(11, 4));
    wait(300);
    move(at(7.5, 6.5));
    const Pixel beyond{at(4, 0).x, -9};
    move(beyond);
    wait(1000);
    host().driver().lift(beyond);
    wait(1);
    EXPECT_FALSE(hasSaid("lasso"));
    type("\nOOPS\nZOOM P\nERASE\n");

    draw({at(11, 4), at(9, 4), at(9, 2), at(11, 2)}, 10); // too quick: a click, and the window is open
    EXPECT_NE(prompt().find("corner"), std::string::npos);
    // The window that opened at 11,4 closes here as a crossing over heights 4 to 9, which meets
    // the line at 8 alone.
    click(at(5, 9));
    type("\n");
    EXPECT_EQ(heights(), "0 3 ");
}

TEST_F(Erasing, ShowsTheWindowWhileItIsDrawn)
{
    // Rows of the picture count against the pixel's y, so the row is mirrored before it is read.
    const auto colourAt = [&](double x, double y) {
        const Imvel::Image image = picture();
        const Pixel p = at(x, y);
        return image.row(image.height() - 1 - p.y)[p.x];
    };
    type("ERASE\n");
    const auto background = colourAt(6, 6);
    click(at(5, 5));
    move(at(7, 7));
    const auto window = colourAt(6, 6);
    EXPECT_NE(window, background);
    move(at(4, 7));
    EXPECT_EQ(colourAt(6, 6), background);
    EXPECT_NE(colourAt(4.5, 6), window) << "leftwards it takes what it touches, and shows that";
    click(at(4, 4));
    EXPECT_EQ(colourAt(4.5, 4.5), background);
    type("W\n");
    click(at(5, 5));
    move(at(4, 7));
    EXPECT_EQ(colourAt(4.5, 6), window) << "the user has said what it takes";
}

TEST_F(Erasing, KeepsLitWhatAWindowHasSelected)
{
    // Compares a pixel 2 beside the line with one far to its other side, which stands for the
    // background. An unlit line is too thin to reach the first one.
    const auto isLit = [&](double x, double y) {
        constexpr int beside = 2; // pixels: only lit lines are so wide
        const Pixel p = at(x, y);
        return shownPixel(p.x, pictureHeight() - 1 - p.y + beside) !=
               shownPixel(p.x, pictureHeight() - 40 - p.y);
    };
    type("MOVE\n");
    EXPECT_FALSE(isLit(5, 3));
    click(at(11, -1));
    move(at(-1, 4));
    wait(500);
    EXPECT_TRUE(isLit(5, 3)) << "while it is drawn";
    click(at(-1, 4));
    wait(500);
    EXPECT_TRUE(isLit(5, 3));
}

TEST_F(Erasing, LeavesWhatMayNotBeChanged)
{
    const auto lock = [this](bool isLocked) {
        inCommand([=, this] {
            const ZrDbObjectPointer<ZrDbLine> line(zrdbSpaceOf(database()->modelSpaceId())->first());
            // The three lines share the layer of the first, so this locks or frees them together.
            ZrDbObjectPointer<ZrDbLayerTableRecord>(line->layerId(), ZrDb::kForWrite)->setIsLocked(isLocked);
        });
    };
    lock(true);
    said();
    type("ERASE ALL \n");
    EXPECT_EQ(heights(), "0 3 8 ");
    EXPECT_TRUE(hasSaid("3 objects are on locked layers."));
    std::vector<ZrString> texts;
    // Declared after texts, which it fills by reference, so it goes first at the end of the test.
    // It starts after ERASE ALL, whose refusals it must not collect.
    const RejectErrorHandling::ZrRejectEntityReactor reactor([&](const auto& results) {
        for (const auto& [bit, lines] : results.rejectCounts)
            texts.insert(texts.end(), lines.begin(), lines.end());
    });
    type("ERASE 5,3 \n"); // no window begins on what can't be taken
    EXPECT_EQ(texts, std::vector<ZrString>{L"One object is on a locked layer.\n"});
    lock(false);
    type("ERASE ALL \n");
    EXPECT_EQ(heights(), "");
}

TEST_F(Erasing, PicksBesideTheSnapGrid)
{
    type("LINE 0,1.25 10,1.25 \n");
    set(L"SNAPMODE", 1);
    type("ERASE\n");
    // Were the click drawn to a snap point, it could miss the line at 1.25. The heights would then
    // begin "0 3 8 1", as fractions are cut.
    click(at(5.2, 1.25));
    type("\n");
    EXPECT_EQ(heights(), "0 3 8 ");
    click(at(5.2, 3)); // and before a command
    type("ERASE\n");
    EXPECT_EQ(heights(), "0 8 ");
    set(L"SNAPMODE", 0);
}

TEST_F(Erasing, MarksWhatIsSelectedUntilItIsLetGo)
{
    // The pointer is put in the same corner before pictures are compared, or its cursor would make
    // them differ.
    move({0, 0});
    const Imvel::Image before = picture();
    type("ERASE 5,3 \n"); // gone, and back unmarked
    type("OOPS\n");
    EXPECT_EQ(picture(), before);
    type("ERASE\n5,3\n");
    EXPECT_NE(picture(), before);
    cancel();
    EXPECT_EQ(picture(), before);
    click(at(5, 3));
    move({0, 0});
    EXPECT_NE(picture(), before);
    cancel();
    key(zr::Key::Escape);
    EXPECT_EQ(picture(), before);
    click(at(5, 3));
    key(zr::Key::Delete);
    EXPECT_EQ(heights(), "0 8 ");
    type("-LAYER LOck\n0\n\n");
    // The line is on the locked layer, so Delete can take nothing. It must end there and not leave
    // ERASE asking for objects.
    click(at(6, 8));
    key(zr::Key::Delete);
    EXPECT_EQ(variable<int>(L"CMDACTIVE"), 0) << "nobody has thought of other objects";
    type("-LAYER Unlock\n0\n\n");
    cancel();

    set(L"PICKFIRST", 0);
    constexpr int yes = 6, no = 7;
    // The answer yes switches PICKFIRST on as well as erasing, so it comes second: no has to be
    // tried while the variable is still 0, and afterwards it is left at 1.
    for (const int answer : {no, yes}) {
        click(at(6, 8));
        expect(L"ZrCore.DeleteKey", answer);
        key(zr::Key::Delete);
        EXPECT_EQ(heights(), answer == yes ? "0 " : "0 8 ");
        EXPECT_EQ(variable<int>(L"PICKFIRST"), answer == yes);
        cancel();
    }
}

TEST_F(Erasing, MarksNothingAfterTheCommand)
{
    type("ERASE ALL \nLINE 2,2 8,2 \nCIRCLE 5,5 1\n");
    const Imvel::Image before = picture();
    // The extra empty answers end the prompts that follow the selection. Escape then lets go of
    // whatever a command might still have marked.
    for (const char* const typed : {"CHPROP ALL  \n", "UNION ALL \n", "SUBTRACT ALL \n\n", "GROUP ALL \n"}) {
        type(typed);
        key(zr::Key::Escape);
        EXPECT_EQ(picture(), before) << typed;
    }
    type("SELECT ALL \n"); // until the next one
    EXPECT_NE(picture(), before);
}

TEST_F(Erasing, TakesWholeGroups)
{
    // The group holds the lines at 0 and 8: with PICKSTYLE at 1, picking the one takes the other,
    // while at 0 a pick stands for itself.
    inCommand([this] { groupEnds(database(), L"WALL"); });
    type("ERASE 5,8 \n");
    EXPECT_EQ(heights(), "3 ");
    type("OOPS\n");
    set(L"PICKSTYLE", 0);
    type("ERASE 5,8 \n");
    EXPECT_EQ(heights(), "0 3 ");
    type("OOPS\nERASE G nobody\nG wall \n\n"); // a blank behind is a slip
    EXPECT_EQ(heights(), "3 ");
    set(L"PICKSTYLE", 1);
}

TEST_F(Erasing, LeavesWhatTheViewportHasFrozen)
{
    type("-LAYER N UNSEEN\n\nCHPROP 5,3  LA UNSEEN\n\n");
    addSheetViewport();
    // MSPACE goes into the viewport first, so that C freezes the layer in this one. The line at 3
    // is then outside the reach of ERASE ALL, though its layer is not frozen elsewhere.
    type("TILEMODE 0\nMSPACE\nVPLAYER F UNSEEN\nC\n\nERASE ALL \n");
    EXPECT_EQ(heights(), "3 ");
}

// Whoever thaws their layer again would miss them.
// Two lines and a text lie in corners of its rectangle.
TEST_F(Erasing, LeavesWhatARoundViewportDoesntShow)
{
    for (const char* const typed :
         {"W 0,0 8,8", "C 1.1,1.1 6,6", "F 1.5,0.5 1.5,4 4.5,4 4.5,6 \n", "1.5,1.2"}) {
        newDrawing();
        // The viewport is a circle of radius 3 round 4,4. The line at 1.2 is about 3.56 from that
        // centre at its nearest, the other one in a corner and the text about 3.75, so they are
        // within the rectangle but not in the round. The line at 5 is plainly seen.
        type("LINE 1.2,1.2 1.8,1.2 \nLINE 6.5,6.8 6.8,6.8 \nTEXT 1.2,1.5 0.1 0 abc\n\nLINE 4,5 5,5 \n"
             "CTAB Layout1\nERASE ALL \nCIRCLE 4,4 3\nMVIEW O L\nMSPACE\nZOOM C 4,4 6\nERASE ");
        type(std::string(typed) + "\n\n");
        cancel();
        type("PSPACE\nCTAB Model\n");
        // The point 1.5,1.2 hits just a hidden line and takes nothing, so three lines stay. The
        // other ways take the visible one.
        EXPECT_EQ(linesOf(database()).size(), std::string(typed) == "1.5,1.2" ? 3u : 2u) << typed;
        type("(strcat \"texts: \" (itoa (sslength (ssget \"_X\" '((0 . \"TEXT\"))))))\n");
        EXPECT_TRUE(hasSaid("texts: 1")) << typed;
    }
}

TEST_F(Erasing, LeavesFrozenMembersOfGroups)
{
    inCommand([this] { groupEnds(database(), L"WALL"); });
    // Puts the first line, a member of the group, on the new layer and then freezes it. The line
    // at 8 may still stand for the group, but has to go alone.
    type("-LAYER N UNSEEN\n\n(entmod (subst '(8 . \"UNSEEN\") '(8 . \"0\") (entget (entnext))))\n-LAYER F "
         "UNSEEN\n\n");
    const char* const ways[] = {"ERASE 5,8 \n", "ERASE G wall\n\n", "ERASE M\n5,8\n5,8\n\n\n",
                                "SELECT 5,8 \nERASE\n"}; // the last one picks first
    for (const char* const way : ways) {
        type(way);
        EXPECT_EQ(heights(), "0 3 ") << way;
        type("OOPS\n");
    }
}

TEST_F(Erasing, TakesHatchesWithWhatTheyFollow)
{
    type("ERASE ALL \nCIRCLE 5,5 2\nHPNAME SOLID\nHATCH 5,5\n\n");
    type("ERASE 5,5 \n");
    const auto count = [this] {
        int count = 0;
        // The chain of objects still holds erased ones, so they are tested one by one.
        for (ZrDbStub* each = zrdbSpaceOf(database()->modelSpaceId())->first(); each;
             each = ZrDbSpace::next(each))
            count += !ZrDbObjectId(each).isErased();
        return count;
    };
    EXPECT_EQ(count(), 1) << said();
    type("U\n");
    set(L"PICKSTYLE", 3);
    // With PICKSTYLE at 1 the hatch went alone and the circle stayed. At 3 the circle goes with
    // it, though nothing of it lies at 5,5.
    type("ERASE 5,5 \n");
    EXPECT_EQ(count(), 0);
    set(L"PICKSTYLE", 1);
}

// A hatch goes round the text, but not beyond the room.
TEST_F(Erasing, WindowsRoundARoomHoldItsHatch)
{
    type("ERASE ALL \nPLINE 0,0 5,0 5,8 0,8 C\n(entmake '((0 . \"TEXT\") (10 4 4 0) (40 . 0.5) (1 . \"Field "
         "2\")))\nZOOM E\n");
    for (const char* const pattern : {"ANSI31", "SOLID"}) {
        type(std::string("HPNAME ") + pattern + "\nHATCH 1,1\n\n");
        said();
        // The text begins at x 4 and runs out past the room, so the window finds the outline and
        // the hatch. If the hatch followed the text outwards, it would stick out as well.
        type("ERASE W -0.1,-0.1 5.1,8.1 \n");
        EXPECT_TRUE(hasSaid("2 found")) << pattern;
        type("U\n");
        said();
        type("ERASE C 5.2,3.8 9,4.7 \n");
        EXPECT_TRUE(hasSaid("1 found")) << pattern << ": beyond the room there is only the text";
        // The first U brings back what ERASE took, the second removes the hatch, or the next
        // pattern would be counted on top of it.
        type("U\nU\n");
    }
}

// The panels of a wall, in the plan.
TEST_F(Erasing, WindowsHoldHatchesThatAreSeenExactlyFromTheSide)
{
    // In the front system the outline stands upright, from 0 to 8 in height. Seen from above it
    // and its hatch shrink to a line from 0,0 to 5,0.
    type("ERASE ALL \nUCS G F\nPLINE 0,0 5,0 5,8 0,8 C\nHPNAME ANSI31\nHPPICKMODE 0\nHATCH S L\n\n\nUCS W\n");
    said();
    type("ERASE W -1,-1 6,1 \n");
    EXPECT_TRUE(hasSaid("2 found"));
    EXPECT_FALSE(hasSaid("boundary"));
}

// Leaves out the first object that an answer finds, and the last one when the prompt ends.
TEST_F(Erasing, AsksApplicationsFirst)
{
    struct Filter : ZrEdSSGetFilter {
        void ssgetAddFilter(int, ZrEdSelectionSetService& service, const Ids&, const Ids& found) override
        {
            offered += found.length();
            service.remove(0);
        }
        void endSSGet(Status, int, ZrEdSelectionSetService& service, const Ids& ids) override
        {
            service.remove(ids.length() - 1);
        }
        int offered = 0;
    } filter;
    constexpr int roles = SelectionFilterRole::AddAndRemove | SelectionFilterRole::End;
    addSSgetFilterInputContextReactor(document(), &filter, roles);
    // All three lines are offered and the filter drops the first, at 0. At the end, 3 and 8 are
    // left, and it drops the last, so just the line at 3 is erased.
    type("ERASE ALL \n");
    EXPECT_EQ(filter.offered, 3);
    EXPECT_EQ(heights(), "0 8 ");
    // The filter was registered by its address and ends with this test, so it has to be withdrawn
    // here.
    removeSSgetFilterInputContextReactor(document(), &filter);
}

// What stood selected goes with its drawing, or is let go.
TEST_F(Erasing, EndsWhenTheUserTurnsToAnotherDrawing)
{
    // Drawings are numbered from 1, and the new one comes last.
    const int own = documentCount(), other = own + 1;
    newDrawing();
    activate(own);
    type("ERASE\n5,3\n");
    // Turning away ends the ERASE that still had the line at 3 selected, without erasing it.
    activate(other);
    type("LINE 0,1 1,1 \n");
    EXPECT_EQ(heights(), "1 ");
    activate(own);
    EXPECT_EQ(heights(), "0 3 8 ");
    type("ERASE\n5,3\n");
    close();
    activate(own); // the other one, which has moved up
    EXPECT_EQ(heights(), "1 ");
    // Neither OOPS nor P may reach for objects of the drawing that was closed.
    type("OOPS\nERASE P \n");
    EXPECT_EQ(heights(), "1 ");
}

TEST_F(Erasing, LetsACommandTakeThePlaceOfTheSecondCorner)
{
    click(at(5, 5));
    // The open window gives way to the typed command, so 0,1 is the start of a line and not a
    // second corner.
    type("LINE 0,1 1,1 \n");
    EXPECT_EQ(heights(), "0 3 8 1 ");
    click(at(5, 5));
    cancel();
    type("ERASE L \n");
    EXPECT_EQ(heights(), "0 3 8 ");
}

TEST_F(Erasing, TakesPartsOfObjects)
{
    ZrDbObjectId id;
    inCommand([&] {
        auto* const chain = new Chain;
        for (const ZrGePoint2d& vertex : {ZrGePoint2d(2, 4), {4, 4}, {6, 4}, {8, 4}})
            chain->addVertexAt(chain->numVerts(), vertex);
        ASSERT_EQ(zrdbPostToDb(chain, database(), true, &id), Zorv::eOk);
    });
    // The first vertex stays at x 2, so the distance from there to the end is the length; 0 stands
    // for a chain that can't be opened.
    const auto length = [&] {
        const ZrDbObjectPointer<ZrDbPolyline> chain(id);
        ZrGePoint3d end;
        return chain && chain->getEndPoint(end) == Zorv::eOk ? end.x - 2 : 0;
    };
    // SU picks segments 2 and 3 of the chain, which leaves the one from 2 to 4. O returns to whole
    // objects for the line at 3.
    type("ERASE SU 5,4 7,4 O 5,3 \n");
    EXPECT_EQ(length(), 2);
    EXPECT_EQ(heights(), "0 8 ");
    type("OOPS\nERASE P \n"); // the chain isn't part of it
    EXPECT_EQ(length(), 2);
    EXPECT_EQ(heights(), "0 8 ");
    // Three commands are undone: the second ERASE, OOPS and the first ERASE, which had shortened
    // the chain.
    type("U\nU\nU\n");
    EXPECT_EQ(length(), 6);
    EXPECT_EQ(heights(), "0 3 8 ");

    type("PLINE 2,6 4,6 6,6 \n");
    said();
    // The crossing touches every segment of both outlines. The chain has removed two vertices
    // before it refuses the last segment, and its length of 6 shows that this doesn't stay.
    type("ERASE SU C 9,7 1,3.5 \n");
    EXPECT_TRUE(hasSaid("2 objects don't give up"));
    EXPECT_EQ(length(), 6);
}

TEST_F(Erasing, TakesAViewportWithItsOutline)
{
    // The fence crosses the circle at about 6.73,3. The viewport made from that circle has to go
    // with it, so LIST ALL finds nothing.
    type("-LAYOUT\nS\nLayout1\nERASE ALL \nCIRCLE 5,4 2\nMVIEW O L\nERASE F 6,3 8,3 \n\n");
    type("LIST ALL\n");
    EXPECT_TRUE(hasSaid("\n0 found"));
}

// "ERASE Previous" behind it takes the doubles of many drawings at night, also of those that have none.
TEST_F(Erasing, TakesNothingBehindJoinInAScriptThatFoundNoDoubles)
{
    const std::filesystem::path script = std::filesystem::temp_directory_path() / "doubles.scr";
    newDrawing();
    // The temporary stream closes at the end of this statement, so the script is complete on the
    // disk before SCRIPT reads it.
    std::ofstream(script) << "LINE 0,0 10,0 \nCIRCLE 5,5 1\nJOIN 1,0 ALL \nERASE P \n";
    type("SCRIPT " + script.string() + "\n");
    said();
    type("SELECT ALL \n");
    // JOIN finds nothing to join. If it left its objects as the earlier selection, ERASE P would
    // take the line and the circle.
    EXPECT_TRUE(hasSaid("2 found"));
    std::filesystem::remove(script);
}
