// What becomes of hatches when the objects change that bound them.
#include <sstream>

#include "database/open_objects.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbHatch.h"
#include "modules/documents/waiting_followers.h"
#include "support/CurveDrafting.h"
#include "support/own_home.h"

namespace
{
// Draws boundaries with a hatch in them, changes the boundaries and checks whether the hatch goes
// along. hatch() puts the state into one short text, the area and " alone" once the hatch is no
// longer associative, and expect() runs tables of such cases, each in an emptied drawing. Most
// pieces are built from the strings room, walls, column and widen, so the expected numbers follow
// from a room of 10 by 4. The later tests look at when the following happens: at the end of a
// command or program, when something reads the hatch, or when a module asks for it.
class FollowingHatches : public CurveDrafting
{
protected:
    void SetUp() override
    {
        CurveDrafting::SetUp();
        // With no gap tolerance a boundary with the smallest opening bounds nothing, which the
        // cases of lost boundaries rely on.
        type("HPGAPTOL 0\nHPNAME SOLID\n");
    }

    // "area", and "alone" when it follows nothing any more.
    std::string hatch()
    {
        ZrDbQuickSpaceIterator walk;
        // Takes the first hatch in the space, not the newest object, since tests go on drawing
        // after it. A second hatch would go unnoticed.
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (const auto* const hatch = ZrDbHatch::cast(walk.impEntity())) {
                double area = 0;
                hatch->getArea(area);
                std::ostringstream text;
                // Streams print six significant digits, so 4 * pi is expected as "12.5664".
                text << area << (hatch->associative() ? "" : " alone");
                return text.str();
            }
        return "none";
    }

    struct Case {
        std::string drawn, changed;
        const char* hatch;
    };
    void expect(const std::vector<Case>& cases)
    {
        for (const auto& [drawn, changed, expected] : cases) {
            // HPPICKMODE 0 makes HATCH ask for places again, whatever the case before has left.
            type("ERASE ALL \nHPPICKMODE 0\n" + drawn);
            // Drops what was said while drawing, so that the check for the message below is about
            // the change.
            said();
            type(changed);
            EXPECT_EQ(hatch(), expected) << drawn << changed;
            // Checked both ways: a hatch that is left alone must say so, and one that still
            // follows must not.
            EXPECT_EQ(hasSaid("as it is"), std::string(expected).ends_with("alone")) << drawn << changed;
        }
    }
};

// 10 by 4, so a hatch in it has 40.
const std::string room = "PLINE 0,0 10,0 10,4 0,4 _c\n";
// The same room of four separate lines, which can be erased or moved one by one.
const std::string walls = "LINE 0,0 10,0 \nLINE 10,0 10,4 \nLINE 10,4 0,4 \nLINE 0,4 0,0 \n";
// An island of 1 by 1, which leaves 39 of the room.
const std::string column = "PLINE 2,1 3,1 3,2 2,2 C\n";
// The crossing window catches the right end of the room and moves it by 2: 12 * 4 = 48.
const std::string widen = "STRETCH C 9,-1 11,5 \n0,0 2,0\n";
} // namespace

TEST_F(FollowingHatches, AreTracedAgainAmongWhatBoundsThem)
{
    // The line at x = 6 parts the room, and a click at 2,2 fills 6 * 4 = 24. Moved by 2 it leaves
    // 8 * 4 = 32. Where both parts are hatched the sum stays 40, wherever the line goes.
    const std::string parted = "LINE 6,-1 6,5 \nHATCH 2,2\n\n", both = "HATCH 2,2 8,2\n\n";
    // A column pushed halfway through a wall takes only 0.5 away, hence 39.5. Two columns that
    // overlap count once: 2 to 3 and 2.5 to 3.5 cover 1.5, which leaves 38.5. An island that
    // HATCHEDIT has removed stays filled when it moves, so 40. Columns that are moved away or
    // erased and then brought back are cut out again.
    expect({
        {walls + "HATCH 5,2\n\n", widen, "48"},
        {room + "HATCH 5,2\n\n", "MOVE 5,0 \n0,0\n50,9\n", "40"},
        {room + "HATCH 5,2\n\n", "SCALE 5,0 \n0,0\n2\n", "160"},
        {room + "HATCH 5,2\n\n",
         "MOVE ALL \n0,0\n50,9\n"
         "STRETCH C 59,8 61,14 \n0,0 2,0\n",
         "48"},
        {room + parted, "MOVE 6,4.5 \n0,0\n2,0\n", "32"},
        {room + "LINE 6,-1 6,5 \n" + both, "MOVE 6,4.5 \n0,0\n2,0\n", "40"},
        {room + "LINE 6,-1 6,5 \n" + both, "MOVE 6,4.5 \n0,0\n20,0\n", "40"}, // one room, not none
        {room + column + "HATCH 5,2\n\n", "MOVE 2,1.5 \n0,0\n4,1\n", "39"},
        {room + column + "HATCH 5,2\n\n", "MOVE 2,1.5 \n0,0\n0,-1.5\n", "39.5"}, // across the wall
        {room + column + "HATCH 5,2\n\n", "MOVE 2,1.5 \n0,0\n2.5,0\n", "39"},    // over the clicked place
        {room + column + "HATCH 5,2\n\n", "MOVE 2,1.5 \n0,0\n50,0\nMOVE 52,1.5 \n0,0\n-50,0\n", "39"},
        {room + "LINE 2,1 4,1 4,2 2,2 2,1 \nHATCH 5,3\n\n", // a table that opens, and is closed again
         "MOVE 3,2 \n0,0\n0,1\nMOVE 3,3 \n0,0\n0,-1\n", "38"},
        {room + column + "HATCH 5,2\n\n", "HATCHEDIT 5,2 \n_R 2,1.5 \n\nMOVE 2,1.5 \n0,0\n1,0\n", "40"},
        {room + column + "HATCH 5,2\n\n", "ERASE 2,1.5 \n", "40"},
        {room + column + "HATCH 5,2\n\n", "ERASE 2,1.5 \nOOPS\n", "39"},
        {room + column + "PLINE 6,1 7,1 7,2 6,2 C\nHATCH 5,2\n\n", "MOVE 6,1.5 \n0,0\n-3.5,0\n", "38.5"},
    });
}

TEST_F(FollowingHatches, GoWithSelectedObjectsAndFillNothingBesideThem)
{
    // Made from selected objects, not from a place. A column moved out of the room leaves 40 and
    // not 41, as it is not filled on its own outside.
    const std::string selected = room + column + "HATCH S 5,0 2,1.5 \n\n";
    expect({
        {selected, "MOVE 5,0 2,1.5 \n0,0\n50,9\n", "39"},
        {selected, "MOVE 2,1.5 \n0,0\n50,0\n", "40"},
        {selected, "MOVE 2,1.5 \n0,0\n50,0\nMOVE 52,1.5 \n0,0\n-50,0\n", "39"},
        {selected, "MOVE 2,1.5 \n0,0\n-2.5,0\n", "39.5"},
        {selected, "ERASE 2,1.5 \n", "40"},
        {selected, "ERASE 2,1.5 \nOOPS\n", "39"},
    });
}

TEST_F(FollowingHatches, StayAsTheyAreWithoutTheirBoundaryAndSaySo)
{
    // Two squares of 3 by 3. Stretching the second by 3 gives 9 + 18 = 27, and the hatch goes on
    // following both.
    const std::string rooms = "PLINE 0,0 3,0 3,3 0,3 C\nPLINE 3,0 6,0 6,3 3,3 C\nHATCH 1,1 5,1\n\n";
    expect({
        {room + "HATCH 5,2\n\n", "ERASE 5,0 \n", "40 alone"},
        {walls + "HATCH 5,2\n\n", "ERASE 10,2 \n", "40 alone"},
        {walls + "HATCH 5,2\n\n", "MOVE 10,2 \n0,0\n3,0\n", "40 alone"},
        {rooms, "STRETCH C 4,-1 7,4 \n0,0 3,0\n", "27"},
    });
    // Another command stands between ERASE and OOPS, and the tie still has to come back, which the
    // stretched room proves.
    type("ERASE ALL \n" + walls + "HATCH 5,2\n\nERASE 10,2 \nLINE 20,0 30,0 \nOOPS\n" + widen);
    EXPECT_EQ(hatch(), "48") << "OOPS ties it again: " << said();
    // Takes back STRETCH, OOPS, LINE and ERASE, which leads to the hatch as it was first made.
    type("U\nU\nU\nU\n");
    EXPECT_EQ(hatch(), "40") << "so does U";
    // Moves the hatch without its walls, and that unties it.
    type("MOVE 5,2 \n0,0\n30,0\n");
    EXPECT_EQ(hatch(), "40 alone");
    EXPECT_TRUE(hasSaid("no longer follows")) << said();
    // The wall's return must not tie the hatch again, or it would jump back from where it was
    // moved.
    type("ERASE 10,2 \nOOPS\nAREA O 35,2\n");
    EXPECT_TRUE(hasSaid("Area = 40")) << "OOPS leaves it where it is: " << said();
}

TEST_F(FollowingHatches, GoOnAlongWhatCommandsMakeOfTheirEdges)
{
    const std::string hatched = walls + "HATCH 5,2\n\n";
    // Each command replaces the boundary's objects by others, and widen then shows whether the
    // hatch follows the new ones. The fillet of radius 2 cuts 4 - pi = 0.8584 off a corner, which
    // leaves 39.1416. The trimmed wall reached to x = 12 and ends at 10 afterwards.
    expect({
        {hatched, "JOIN 5,0 10,2 5,4 0,2 \n" + widen, "48"},
        {hatched, "BREAK 5,0 _F 5,0 @\n" + widen, "48"},
        {room + "HATCH 5,2\n\n", "EXPLODE 5,0 \n" + widen, "48"},
        {room + column + "HATCH 5,2\n\n", "EXPLODE 2,1.5 \n" + widen, "47"},
        {hatched, "FILLET R 2\nFILLET 9,0 10,1\n", "39.1416"},
        {"LINE 0,0 12,0 \n" + walls.substr(walls.find('\n') + 1) + "HATCH 5,2\n\n",
         "TRIM\n10,2 \n11,0\n\n" + widen, "48"},
    });
}

TEST_F(FollowingHatches, WaitForClosedLayersAndSaySo)
{
    const std::string rest = "-LAYER S 0\n";
    for (const auto& [first, second] :
         {std::pair(room, "HATCH 5,2\n\n"), std::pair(room, "HATCH S 10,2 \n\n")})
        for (const auto& [close, open] : {std::pair("LO", "U"), std::pair("F", "T")}) {
            // The hatch lies on the layer "own" and its boundary does not. Layer 0 is made current
            // first, because the current layer can't be frozen.
            type("ERASE ALL \nHPPICKMODE 0\n" + first + "-LAYER M own\n\n" + second + rest + close +
                 " own\n\n" + widen);
            EXPECT_EQ(hatch(), "40") << close;
            EXPECT_TRUE(hasSaid("on a locked or frozen layer doesn't follow")) << said();
            type("LINE 20,0 30,0 \n");
            EXPECT_FALSE(hasSaid("doesn't follow")) << "once is enough";
            type(std::string("-LAYER ") + open + " own\n\n");
            // Opening the layer is enough: the hatch catches up with the change that it missed.
            EXPECT_EQ(hatch(), "48") << open;
        }
}

TEST_F(FollowingHatches, LookAgainWhenABlockIsMadeAnew)
{
    const auto makePlan = [&](const std::string& drawn) { // beside the hatch
        // Redefines PLAN from newly drawn objects with the base point 0,5, so the reference at 0,0
        // shows them 5 lower, around the hatch.
        type(drawn + "(setq plan (entlast))\n-BLOCK PLAN\n_Y\n0,5\n!plan\n\n");
    };
    type("PLINE 0,5 10,5 10,9 0,9 C\n-BLOCK PLAN\n0,5\nL\n\n-INSERT PLAN\n0,0 1 1 0\nHATCH 5,2\n\n");
    EXPECT_EQ(hatch(), "40") << said();
    makePlan("PLINE 0,5 12,5 12,9 0,9 C\n");
    EXPECT_EQ(hatch(), "48") << said();
    makePlan("CIRCLE 9,6 1\n");
    // A circle alone no longer encloses the clicked place, so the hatch keeps its last 48.
    EXPECT_EQ(hatch(), "48 alone") << said();
}

TEST_F(FollowingHatches, WaitForReferencesThatAreNotLoaded)
{
    const std::string file = ownHome.folder + "/plan.dwg";
    // The line at x = 4 comes from the referenced file and bounds the hatch on the left: 6 * 4 =
    // 24. While the reference is unloaded the room grows to 12, and after reloading the hatch has
    // 8 * 4 = 32.
    type("LINE 4,0 4,4 \n-WBLOCK " + file + "\n\n0,0 L \n-XREF A " + file + "\n0,0\n\n\n\n" + room +
         "HATCH 7,2\n\n-XREF U plan\nSTRETCH C 9,-1 10.5,5 \n0,0 2,0\n");
    EXPECT_EQ(hatch(), "24") << said();
    EXPECT_TRUE(hasSaid("isn't loaded"));
    type("-XREF R plan\n");
    EXPECT_EQ(hatch(), "32") << said();
}

TEST_F(FollowingHatches, FollowAtTheEndOfAProgramAndWhenItReads)
{
    // wide sets the x of the outline's right corners. AREA reads the hatch within the same
    // program, so it must already have 20 * 4 = 80 there and not only when the program ends.
    type(room + "HATCH 5,2\n\n(setq p (entnext) h (entlast))\n"
                "(defun wide (x) (entmod (mapcar '(lambda (g) (if (and (= 10 (car g)) (> (cadr g) 0))"
                " (list 10 x (caddr g)) g)) (entget p))))\n"
                "(progn (wide 20) (command \"_AREA\" \"_O\" h) (rtos (getvar \"AREA\")))\n");
    EXPECT_TRUE(hasSaid("\"80.0000\"")) << said();
    // The outline is widened and then deleted in one program. 25 * 4 = 100 shows that the hatch
    // followed the first change before it lost its boundary.
    type("(progn (wide 25) (entdel p) (princ))\n");
    EXPECT_EQ(hatch(), "100 alone") << said();

    // Between two of its changes the outline is open.
    type("ERASE ALL \n" + walls + "HATCH 5,2\n\n");
    // The right wall moves to x = 12 first, and then the other two are lengthened by 2 to meet it.
    // Giving up at the open state in between would leave "40 alone".
    type("(progn (command \"_MOVE\" \"10,2\" \"\" '(0 0) '(2 0)) (command \"_LENGTHEN\" \"_DE\" 2 \"9,0\" "
         "\"9,4\" \"\"))\n");
    EXPECT_EQ(hatch(), "48") << said();
}

TEST_F(FollowingHatches, FollowAtOnceOrNotAtAllIfAModuleWants)
{
    type("CIRCLE 0,0 1\nHATCH 0,0\n\n");
    // Runs inside a command, so that following is put off and the watcher can be asked about it.
    inCommand([&] {
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        const ZrDbObjectId circle(walk.currentStub());
        walk.nextStub();
        const ZrDbObjectId filled(walk.currentStub());
        const auto grow = [&](double radius) {
            // The temporary pointer closes the circle at the end of the statement, which completes
            // the change before the next line looks.
            ZrDbObjectPointer<ZrDbCircle>(circle, ZrDb::kForWrite)->setRadius(radius);
        };
        EXPECT_EQ(zredHatchCmdWatcherGetFromId(filled), nullptr);
        grow(2);
        const void* const watcher = zredHatchCmdWatcherGetFromId(filled);
        ASSERT_TRUE(watcher);
        EXPECT_EQ(zredHatchCmdWatcherGetHatchId(watcher), filled);
        // Still the old area: the watcher merely notes the change until it hears that the command
        // has ended.
        EXPECT_EQ(hatch(), "3.14159");
        EXPECT_TRUE(zredHatchCmdWatcherCommandEnded(watcher, L"GROW"));
        EXPECT_EQ(hatch(), "12.5664");
        // Nothing is waiting any more, so a second call has nothing to do.
        EXPECT_FALSE(zredHatchCmdWatcherCommandEnded(watcher, L"GROW"));
        EXPECT_EQ(zredManageHatchEditorReactor(filled, ZrHatchEdReact::FollowNow, {}), Zorv::eNothingThere);
        grow(3);
        EXPECT_EQ(zredManageHatchEditorReactor(filled, ZrHatchEdReact::Stop, {}), Zorv::eOk);
        EXPECT_EQ(zredManageHatchEditorReactor(circle, ZrHatchEdReact::Stop, {}), Zorv::eBadArgument);
    });
    // Stop has dropped the last change: the circle has radius 3, but the hatch keeps 4 * pi and
    // not 9 * pi, even after the command's end.
    EXPECT_EQ(hatch(), "12.5664");
}
