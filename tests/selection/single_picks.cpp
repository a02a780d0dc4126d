/*
 * Checks which object a single pick, a window, a fence or a typed word gives, and what the program
 * says about it. A test draws by typed commands, then asks through a selector or a real command,
 * answers by text or by clicks at pixels, and looks at the entity, the messages or the drawing
 * that is left. Views, visual styles and system variables decide what counts as met, and tests
 * that change a variable mostly set it back at their end. Many expected numbers are volumes or
 * pixel distances that follow from the coordinates drawn.
 */
#include "host/application.h"
#include "modules/geometry/pick_geometry.h"
#include "modules/selection/nested_selection.h"
#include "selection/shown_lines.h"
#include "support/pixels.h"
#include "support/solids.h"

#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbSortentsTable.h"
#include "database/ZrDbText.h"
#include "database/ZrDbViewport.h"
#include "display/entity_segments.h"
#include "grips/grips.h"
#include "pal/messages.h"
#include "regeneration/seen_surfaces.h"
#include "requests/read_status.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "runtime/utf8.h"
#include "runtime/ZrPoint.h"
#include "selected/document_selections.h"
#include "selection/ZrEntitySelector.h"
#include "selection/ZrQueryEntity.h"

namespace
{

// Writes the calls it gets into one string, so a single comparison checks their order as well as
// their values.
struct Listener : ZrEdInputContextReactor {
    void beginEntsel(Text prompt, int, Text) override { said += ZrString(L"begin ") + prompt; }
    void endEntsel(Status status, ZrDbObjectId& entity, ZrGePoint3d& point, const Text&) override
    {
        // The place is reduced to its x, rounded to a whole number, which is enough to tell the
        // picks apart.
        said += ZrString::format(L"end %d %s %.0f;", static_cast<int>(status),
                                 entity.isNull() ? L"-" : L"found", point.x);
    }
    void endSSGet(Status status, const ZrArray<ZrDbObjectId>& ids) override
    {
        said += ZrString::format(L"set %d %d;", static_cast<int>(status), ids.length());
    }
    ZrString said;
};

} // namespace

class SinglePicks : public ShownLines
{
};

TEST_F(SinglePicks, AnswerTheObjectAndTellListeners)
{
    type("LINE 0,0 10,0 \nLINE 0,3 10,3 \n");
    Listener listener;
    // The listener is a local variable and has to be removed before the test ends. The checks in
    // between are all EXPECTs, which don't leave the test early.
    currentInputPointManager()->addInputContextReactor(&listener);
    EntityPick pick;
    int status = 0;
    const auto ask = [&](const char* answer) {
        // The command is still asking when inCommand() comes back, and the typed answer completes
        // it. Status and pick may be read only after that.
        inCommand([&] { status = ZrEntitySelector().pickEntity(pick, L"Edge: ", L"Fit _ Fit"); });
        type(answer);
    };
    ask("4,3\n");
    EXPECT_EQ(status, UDStatus::Value);
    EXPECT_EQ(pick.entry.entity, ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->last()));
    EXPECT_EQ(pick.entry.selector->type(), Selector::PickPoint);
    // A miss also ends with Value, so the null entity is what tells it from a hit. The listener
    // can tell by the status, which is -5001 here instead of 5100.
    ask("4,5\n");
    EXPECT_EQ(status, UDStatus::Value);
    EXPECT_TRUE(pick.entry.entity.isNull());
    // A keyword gives 1 instead of Value, and the listener gets -5005 with no place.
    ask("F\n");
    EXPECT_EQ(status, 1);
    // Selecting for ERASE reports a set of 2 and no single pick, so no further begin or end
    // appears in the string.
    type("ERASE ALL \n");
    EXPECT_EQ(listener.said, ZrString(L"begin Edge: end 5100 found 4;begin Edge: end -5001 - 4;"
                                      L"begin Edge: end -5005 - 0;set 5100 2;"));
    currentInputPointManager()->removeInputContextReactor(&listener);
}

TEST_F(SinglePicks, AskAgainAfterTellingWhyAnObjectIsRefused)
{
    // Layer 0 with the first line gets locked. The second line, on the free layer, is erased for
    // now so that L means the locked one.
    type("LINE 0,0 10,0 \n-LAYER M free\n\nLINE 0,3 10,3 \n-LAYER LO 0\n\nERASE L \n");
    // Called to drop what the setup has printed, so that the checks see only the messages of the
    // command under test.
    said();
    // A place and the word L must both be refused for the lock, and not as if the object were of
    // the wrong kind.
    for (const char* const refused : {"2,0\n", "L\n"}) {
        type(std::string("BREAK\n") + refused);
        const std::string lines = said();
        EXPECT_NE(lines.find("on a locked layer."), std::string::npos) << lines;
        EXPECT_EQ(lines.find("There is no curve."), std::string::npos) << lines;
        cancel();
    }
    // OOPS brings the free line back. The place on the locked line is refused, the question comes
    // again, and 2,3 on the free one leads on to the second place.
    type("OOPS\nBREAK\n2,0\n2,3\n4,3\n");
    EXPECT_TRUE(hasSaid("Second place"));
}

TEST_F(SinglePicks, BesideEverythingAreNoObjectsOfAWrongKind)
{
    // Nothing has been drawn, so 5,5 hits empty space. The answer still has to be that there is no
    // curve.
    for (const char* const command : {"FILLET P 5,5\n", "CHAMFER P 5,5\n", "OFFSET 1 5,5\n"}) {
        said();
        type(command);
        EXPECT_TRUE(hasSaid("There is no curve.")) << command;
        cancel();
    }
}

// A surveyor's plan is locked, and all the same one draws along it.
TEST_F(SinglePicks, TakeLockedObjectsThatStayAsTheyAre)
{
    // Both lines are on layer 0, which is locked last, and the circle is on the free layer. The
    // places 5,0 and 2,7 lie on the locked lines, while 8,5 is the top of the circle.
    type("LINE 0,0 10,0 \nLINE 0,5 5,10 \n-LAYER M free\n\nCIRCLE 8,4 1\n-LAYER LO 0\n\n");
    for (const char* const typed :
         {"UCS OB 2,7\n", "UCS ZA O 2,7\n", "DIVIDE 5,0 3\n", "MEASURE 5,0 3\n", "OFFSET 1 5,0 5,2 \n",
          "XLINE A R 2,7 0 8,8 \n", "-LAYER S \n5,0\n\n", "LENGTHEN 5,0 \n1 \n", "RULESURF 5,0 2,7\n",
          "BLEND 9,0 4,9\n", "REVOLVE 8,5 \nO 5,0 90\n", "POLYSOLID O 5,0\n", "EXTRUDE 8,5 \n3\n",
          "HATCH S 8,5 \n\n", "ZOOM O 8,5 \n", "DVIEW 8,5 \n\n"}) {
        SCOPED_TRACE(typed);
        // The mark lets each command start from the same drawing, whatever the one before has
        // made.
        type("UNDO Mark\n");
        said();
        type(typed);
        EXPECT_EQ(said().find("locked"), std::string::npos);
        // Back at the command prompt, the command has used up its answers and isn't stuck at a
        // refused object.
        EXPECT_EQ(prompt(), "Command: ");
        cancel();
        type("UNDO Back\n");
    }
    type("OFFSET E Y 1 5,0\n"); // the source would go
    EXPECT_TRUE(hasSaid("on a locked layer."));
    // The choice to erase the source outlasts the command, so it is set back.
    type("\nOFFSET E N\n");
    cancel();
}

TEST_F(SinglePicks, AreMadeByWordsToo)
{
    type("LINE 0,0 10,0 \nLINE 0,3 10,3 \n");
    const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
    const auto ask = [&](const char* answer) {
        EntityPick pick;
        inCommand([&] { ZrEntitySelector().pickEntity(pick, L"Edge: ", L"Fit _ Fit"); });
        type(answer);
        return pick;
    };
    // The fence runs from 0,-1 to 8,1 and meets the first line halfway, at x = 4. This becomes the
    // place of the pick, while L gives an entity without a place.
    const EntityPick last = ask("L\n"), crossed = ask("FEnce\n0,-1\n8,1\n\n"); // F alone is the command's
    EXPECT_EQ(last.entry.entity, ZrDbObjectId(space->last()));
    EXPECT_FALSE(last.place);
    EXPECT_EQ(crossed.entry.entity, ZrDbObjectId(space->first()));
    ASSERT_TRUE(crossed.place);
    EXPECT_NEAR(crossed.place->x, 4, 0.01);
}

// Whatever plane the user works in, and however he looks: what lies under the pointer is what he gets.
TEST_F(SinglePicks, MeanWhatLiesUnderThePointer)
{
    set(L"UCSDETECT", 0);
    // Seen from above the three lines coincide. From the side they are apart, and only the first,
    // at height 0, is meant.
    type("LINE 9,5,0 13,5,0 \nLINE 9,5,-30 13,5,-30 \nLINE 9,5,30 13,5,30 \nBOX 20,20,0 24,24,5\n");
    const ZrDbObjectId meant(zrdbSpaceOf(database()->modelSpaceId())->first());
    // Display pixels count from the bottom and the pointer's from the top, hence the turned y.
    const auto seen = [](double x, double y, double z) {
        const ZrGePoint3d place = GetCurVP()->cvwtd({x, y, z});
        const ZrPoint<int> pixel = GetCurVP()->displayToPixel({place.x, place.y});
        return Pixel{pixel.x, ZrDisplay::curDisplay()->height() - 1 - pixel.y};
    };
    // Escape empties the selection again, so that the next click starts from nothing and a count
    // of 1 proves a single hit.
    const auto expectMeant = [&](const std::string& how) {
        const SSet& picked = documentSelections()->picked;
        EXPECT_EQ(picked.count(), 1) << how;
        EXPECT_GE(picked.find(meant), 0) << how;
        key(zr::Key::Escape);
    };
    for (const char* const view :
         {"-VIEW TOP", "-VIEW SWISO", "VPOINT 0,-1,0.3", "-VIEW SWISO\nPERSPECTIVE 1"})
        for (const char* const plane : {"UCS W", "UCS 0,0,30\n", "UCS X 30", "ELEV 30 0"})
            for (const char* const style : {"2", "H", "C"}) {
                const std::string how = std::string(view) + ' ' + plane + ' ' + style;
                // Plane, elevation and perspective of the previous round are undone first. The
                // view is zoomed before the new plane is set, so the plane changes where input is
                // read but not what is seen.
                type("UCS W\nELEV 0 0\nPERSPECTIVE 0\n" + std::string(view) + "\nZOOM E\n" + plane +
                     "\nVSCURRENT " + style + "\n");
                const Pixel middle = seen(11, 5, 0);
                if (std::string_view(view) != "-VIEW TOP") { // there all three lie on each other
                    click(middle);
                    expectMeant(how);
                    const Pixel a = seen(9, 5, 0), b = seen(13, 5, 0);
                    // The corners lie 5 pixels outside the ends of the line and go from left to
                    // right, so only what is wholly inside counts. The lines at -30 and 30 must
                    // stay out.
                    click({std::min(a.x, b.x) - 5, std::max(a.y, b.y) + 5});
                    click({std::max(a.x, b.x) + 5, std::min(a.y, b.y) - 5});
                    expectMeant("window " + how);
                }
            }
    type("UCS W\nELEV 0 0\n");
    set(L"UCSDETECT", 1);
}

TEST_F(SinglePicks, TellWhereTheLastObjectIsNotTheNewest)
{
    // The first line is in view, the second is far to the right, and the newest is on a layer that
    // is switched off. So L can only take the oldest one and has to say that a newer one is
    // elsewhere.
    type("LINE 0,0 5,0 \nLINE 500,0 505,0 \n-LAYER M off\n\nLINE 0,5 5,5 \n-LAYER S 0\nOFF off\n\nZOOM W 0,0 "
         "9,9\n");
    said();
    type("SELECT L \n");
    EXPECT_TRUE(hasSaid("outside of the view"));
    type("ERASE \nSELECT L \n"); // nothing is left in view
    EXPECT_TRUE(hasSaid("outside of the view. ZOOM Extents"));
    // The filter finds the far line by its start point, and it is deleted. The only newer line
    // left is the one on the layer that is off.
    type("OOPS\n(entdel (ssname (ssget \"X\" '((10 500 0 0))) 0))\nSELECT L \n"); // what is hidden is no news
    EXPECT_FALSE(hasSaid("outside of the view"));
}

// A pipe under its label.
TEST_F(SinglePicks, MeetTheTopmostOneAlsoWhereAFilterRefusesIt)
{
    // The letters start at 3,0 right on the line, so the click at 4,0 falls on both.
    type(
        "LINE 0,0 10,0 \n(entmake '((0 . \"TEXT\") (10 3 0 0) (40 . 0.4) (1 . \"DN150\")))\nZOOM C 5,0 30\n");
    // The text is on top and the filter judges it alone. Asking for a LINE must give nothing,
    // although one lies under the same place.
    for (const auto& [kind, count] : {std::pair("LINE", 0), {"TEXT", 1}}) {
        type(std::string("(setq found (ssget '((0 . \"") + kind + "\"))))\n4,0\n\n");
        said();
        // An empty result is nil, which sslength doesn't take, so the expression answers 0 itself.
        type("(if found (sslength found) 0)\n");
        EXPECT_TRUE(hasSaid("\n" + std::to_string(count) + "\n")) << kind;
    }
}

// The ground that marks a field is only seen.
TEST_F(SinglePicks, MeetALineBesideTheLettersOfAField)
{
    // The field shows the length of the line, which it finds by the handle of the last entity. The
    // text stands on y = 0.2 and is 0.4 high, so 5,0 is on the line below the letters and 5,0.4 is
    // amid them.
    type(
        "LINE 0,0 10,0 \n(entmake (list '(0 . \"MTEXT\") '(10 5 0.2 0) '(40 . 0.4) '(71 . 8) (cons 1 (strcat "
        "\"L=%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget (entlast)))) \">%).Length>%\"))))\n"
        "ZOOM C 5,0 31\n");
    for (const auto& [place, kind] : {std::pair("5,0\n", ZrDbLine::desc()), {"5,0.4\n", ZrDbMText::desc()}}) {
        EntityPick pick;
        inCommand([&] { ZrEntitySelector().pickEntity(pick, L"Pipe: "); });
        type(place);
        EXPECT_EQ(pick.entry.entity.objectClass(), kind) << place;
    }
}

TEST_F(SinglePicks, MeetTextsAlsoBetweenTheirStrokes)
{
    // Each place lies in the hollow of an O or in a gap, away from the strokes.
    const struct {
        const char *groups, *place;
    } cases[] = {
        {"(0 . \"TEXT\") (10 4.9 5 0) (40 . 0.2) (1 . \"O\")", "4.98,5.1\n"},
        {"(0 . \"MTEXT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbMText\") (10 5 5 0) (40 . 0.2) (41 . 0.0) "
         "(71 . 5) (1 . \"O\")",
         "5,5\n"},
        {"(0 . \"DIMENSION\") (70 . 0) (10 3 5 0) (13 3 1 0) (14 7 1 0) (1 . \"O\")", "5,5\n"},
        {"(0 . \"TABLE\") (100 . \"ZrDbEntity\") (100 . \"ZrDbTable\") (10 4 5.5 0) (91 . 1) (92 . 1) "
         "(281 . 1) (141 . 1.0) (142 . 2.0) (171 . 1) (170 . 5) (1 . \"O\")",
         "5,5\n"},
        {"(0 . \"TOLERANCE\") (1 . \"OOO\") (10 4.7 5 0) (11 1 0 0)", "4.75,5\n"},
        {"(0 . \"INSERT\") (2 . \"tag\") (66 . 1) (10 5 5 0)))\n(entmake '((0 . \"ATTRIB\") "
         "(10 4.9 5 0) (40 . 0.2) (2 . \"T\") (1 . \"O\") (70 . 0)))\n(entmake '((0 . \"SEQEND\")",
         "4.98,5.1\n"},
    };
    // The block has to exist before the INSERT case refers to it. The view is one unit high, so
    // the letters are much larger than the pick box.
    type("POINT 0,0\n-BLOCK tag\n0,0 L \nZOOM C 5,5 1\n");
    for (const auto& [groups, place] : cases) {
        // The frame opens and closes one entmake. The INSERT case closes it early and opens two
        // more, for the attribute and for the end of the sequence.
        type(std::string("(entmake '(") + groups + "))\n");
        for (const int takesGaps : {1, 0}) {
            set(L"TEXTGAPSELECTION", takesGaps);
            EntityPick pick;
            inCommand([&] { ZrEntitySelector().pickEntity(pick, L"Text: "); });
            type(place);
            // With the variable at 1 the hollow belongs to the text, and with 0 the same place
            // meets nothing.
            EXPECT_EQ(pick.entry.entity.isNull(), !takesGaps) << groups;
        }
        type("ERASE ALL \n");
    }
    set(L"TEXTGAPSELECTION", 1);
}

// What is painted of large letters is hard to miss, while what single strokes surround is empty.
TEST_F(SinglePicks, MeetTheInkOfLettersWhereverTheirGapsAreEmpty)
{
    set(L"TEXTGAPSELECTION", 0);
    // One style has filled letters, the other is drawn with single strokes.
    type("(command \"_-STYLE\" \"Ink\" \"Arial\" 0 1 0 \"_N\" \"_N\")\n"
         "(command \"_-STYLE\" \"Strokes\" \"txt\" 0 1 0 \"_N\" \"_N\" \"_N\")\n");
    // The string stops before the letter, and each case closes it.
    const std::string plain = "(entmake '((0 . \"TEXT\") (10 1 1 0) (40 . 8.0) (7 . \"Ink\") (1 . ";
    const struct {
        std::string drawing;
        const char* place;
        bool isMet;
    } cases[] = {
        {plain + "\"O\")))\n", "1.9,5\n", true},
        {plain + "\"O\")))\n", "5,5\n", false},
        {plain + "\"O\")))\n-BLOCK SIGN\n0,0 L \n-INSERT SIGN\n0,0 1 1 0\n", "1.9,5\n", true},
        {"(entmake '((0 . \"TEXT\") (10 1 1 0) (40 . 8.0) (7 . \"Strokes\") (1 . \"O\")))\n", "3,5\n", false},
    };
    for (const auto& [drawing, place, isMet] : cases) {
        // The solid is drawn first and lies under the letter, so a click that misses the ink meets
        // the solid. In the third case the letter is inside a block, and any hit that isn't the
        // solid counts.
        type("SOLID 0,0 12,0 0,12 12,12 \n" + drawing + "ZOOM C 5,5 12\n");
        EntityPick pick;
        inCommand([&] { ZrEntitySelector().pickEntity(pick, L"Letter: "); });
        type(place);
        // The O stands at 1,1 and is 8 high, so y = 5 is its middle. There x = 1.9 is in the left
        // side of the filled letter, and x = 5 is in its hollow.
        EXPECT_EQ(pick.entry.entity.objectClass() != ZrDbSolid::desc(), isMet) << drawing << place;
        type("ERASE ALL \n");
    }
    set(L"TEXTGAPSELECTION", 1);
}

TEST_F(SinglePicks, MeetPaintedAreasAnywhereButNotInIslands)
{
    // The inner square becomes an island of the hatch that is made from 2,5. So 3,7 is in the
    // hatched ring and 5,5 in the hole.
    type("PLINE 0,0 9,0 9,9 0,9 C\nPLINE 4,4 6,4 6,6 4,6 C\n");
    const auto picksHatch = [this](const char* pattern, const char* place) {
        type(std::string("-HATCH\nP\n") + pattern + "\n2,5\n\n");
        EntityPick pick;
        inCommand([&] { ZrEntitySelector().pickEntity(pick, L"Area: "); });
        type(place);
        const bool isHatch = pick.entry.entity.objectClass() == ZrDbHatch::desc();
        // The hatch is the newest object, so L removes it and leaves the two outlines for the next
        // pattern.
        type("ERASE L \n");
        return isHatch;
    };
    EXPECT_TRUE(picksHatch("Solid", "3,7\n"));
    EXPECT_FALSE(picksHatch("Solid", "5,5\n"));
    EXPECT_TRUE(picksHatch("G\n\n\n", "3,7\n"));
    EXPECT_FALSE(picksHatch("U\n0\n5\nNo", "3,7\n")); // between its strokes
    // At a spacing of 0.001 the strokes merge on the screen, so the hatch counts as painted. At a
    // spacing of 5 the same place falls between two of them.
    EXPECT_TRUE(picksHatch("U\n0\n0.001\nNo", "3,7\n")) << "one grey area";
    EXPECT_FALSE(picksHatch("U\n0\n0.001\nNo", "5,5\n"));

    type("ERASE ALL \nPLINE 0,0 W 4 4 6,0 6,9 \nDONUT 1 3 2,6 \n(entmake '((0 . \"WIPEOUT\") (100 . "
         "\"ZrDbEntity\") (100 . \"ZrDbWipeout\") (10 9.0 5.0) (11 3.0 0.0) (12 0.0 3.0) (13 1.0 1.0)))\n");
    // The polyline is 4 wide and covers y from -2 to 2 along its first piece. The ring covers
    // distances of 0.5 to 1.5 from 2,6, so 2,7 is in it and its centre isn't. The wipeout spans
    // 9,5 to 12,8 and is met on its frame at x = 9, not inside.
    for (const auto& [place, isPainted] : {std::pair("1,1.3\n", true),
                                           {"6.5,0.5\n", true}, // two pieces there
                                           {"2,7\n", true},
                                           {"2,6\n", false},
                                           {"10,6\n", false}, // only hides
                                           {"9,6\n", true}}) {
        EntityPick pick;
        inCommand([&] { ZrEntitySelector().pickEntity(pick, L"Line: "); });
        type(place);
        EXPECT_EQ(!pick.entry.entity.isNull(), isPainted) << place;
    }
}

TEST_F(SinglePicks, TakeNothingThatAMaskHides)
{
    // The mask covers x from 3 to 7. The first line was drawn before it and is hidden there, the
    // second was drawn after it and lies on top.
    type("LINE 1,1 9,1 \n(entmake '((0 . \"WIPEOUT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbWipeout\") (10 3.0 "
         "0.0) (11 4.0 0.0) (12 0.0 9.0) (13 1.0 1.0)))\nLINE 1,3 9,3 \n");
    const struct {
        double x, y;
        bool isSeen;
    } cases[] = {{5, 1, false}, {8, 1, true}, {5, 3, true}};
    // The plain drawing has to come first, because the second round turns it into a block and
    // changes the visual style.
    for (const bool isInSymbol : {false, true}) {
        if (isInSymbol)
            type("-BLOCK\nb\n0,0\nALL\n\n-INSERT\nb\n0,0\n1\n1\n0\n-VISUALSTYLES\nC\nW\n");
        for (const auto& [x, y, isSeen] : cases) {
            EntityPick pick;
            inCommand([&] { ZrEntitySelector().pickEntity(pick, L"Line: "); });
            click(at(x, y));
            // At 5,1 nothing at all may come back, neither the hidden line nor the mask.
            EXPECT_EQ(!pick.entry.entity.isNull(), isSeen) << x << ',' << y << isInSymbol;
        }
    }
    type("-VISUALSTYLES\nC\n2\n");
}

// The first of them: the second box stands behind it. In a flat view only edges are met.
TEST_F(SinglePicks, MeetFacesWhereTheyAreShown)
{
    // From the left the first box, at x = 0, is in front. The place is 2 wide and 1.2 high, away
    // from the edges of both boxes, so only a face can be met.
    type("BOX 0,0 4,4 4\nBOX 6,1 8,3 2\n-VIEW\n_LEFT\n");
    const ZrDbObjectId first(zrdbSpaceOf(database()->modelSpaceId())->first());
    const auto picked = [&] {
        EntityPick pick;
        inCommand([&] { ZrEntitySelector().pickEntity(pick, L"Box: ", L""); });
        type("*0,2,1.2\n");
        return pick.entry.entity;
    };
    EXPECT_TRUE(picked().isNull());
    type("SHADEMODE\nFlat\n");
    EXPECT_EQ(picked(), first);
    type("SHADEMODE\n2\n");
}

// The plate behind is newer, and one of its edges is hidden at 4.
TEST_F(SinglePicks, TakeFacesThatAreSeenWithCtrlAndNotThoseBehind)
{
    // The plate is newer than the box and wider, so it shows on both sides of it.
    type("BOX 0,0 10,1 10\nBOX -2,5 12,6 4\n-VIEW FRONT ZOOM C 5,5 16\n"); // 50 pixels a unit
    // The centre of the view, pixel 600,400, is at 5,5. So 550 is at height 2 in the middle of the
    // faces, and 450 is at height 4, right on the hidden edge of the plate.
    for (const char* const style : {"Conceptual", "Hidden"})
        for (const Pixel place : {Pixel{600, 550}, {600, 450}}) {
            type(std::string("VSCURRENT ") + style + "\n");
            host().driver().hold(zr::Key::Control);
            click(place);
            host().driver().release(zr::Key::Control);
            type("MOVE 0,0,0 0,0,1\n"); // towards the eye
            // The front face moves out by 1, and the box grows from 10 x 1 x 10 to 10 x 2 x 10.
            // The plate must keep its 14 x 1 x 4 = 56.
            EXPECT_EQ(volumesOf(database()), (Volumes{200, 56})) << style << place.x;
            type("U\n");
        }
}

// The front is 4 pixels high, less than the box at the pointer. Its edges alone would make a wedge of it.
TEST_F(SinglePicks, TakeANarrowFaceInItsMiddleAndSayWhatTheyHaveTaken)
{
    type("BOX 0,0 10,1 0.08\n-VIEW FRONT ZOOM C 5,0 16\n");
    // A moved edge adds a wedge of 10 x 1 x 0.08 / 2 = 0.4 to the 0.8 of the box, and a moved face
    // adds the full 0.8. The height 0.1 is just above the box, but its upper edge is still within
    // the pick box.
    for (const auto& [height, taken, volume] : {std::tuple("0", "1 found, 1 edge", 1.2),
                                                {"0.04", "1 found, 1 face", 1.6},
                                                {"0.1", "1 edge", 1.2}}) {
        type(std::string("MOVE SU *5,0,") + height + "\n\n*0,0,0 *0,-1,0\n");
        EXPECT_TRUE(hasSaid(taken)) << height;
        EXPECT_EQ(volumesOf(database()), Volumes{volume}) << height;
        type("U\n");
    }
}

// The second box lies behind the first, and its edges are seen, too.
TEST_F(SinglePicks, TakeTheFaceThatIsClickedAlsoBesideEdges)
{
    type("BOX 0,0 10,1 10\nBOX 4,3 6,4 8\nUNION ALL\n\n-VIEW FRONT ZOOM C 5,5 16\n");
    set(L"SUBOBJSELECTIONMODE", 3); // faces
    // The first four places are 0.02 from an edge, which is one pixel here, and at the last one
    // the top edge of the second box shows through. The variable is at 3, so a face is taken all
    // the same.
    for (const std::string place : {"*5,0,0.02", "*5,0,9.98", "*0.02,0,5", "*9.98,0,5", "*5,0,8"}) {
        type("MOVE SU " + place + "\n\n*0,0,0 *0,-1,0\n");
        // Together the boxes have 100 + 16 = 116, and the front face of the first adds 10 x 1 x 10
        // when it moves out by 1.
        EXPECT_EQ(volumesOf(database()), Volumes{216}) << place;
        type("U\n");
    }
    set(L"SUBOBJSELECTIONMODE", 0);
}

// A wall on the line that it was made of, and a window beside it. In a plan without edges they are nothing.
TEST_F(SinglePicks, LeaveFacesAloneThatAreSeenFromTheSide)
{
    // From above, the wall over y = 1 and the face at y = 2 are seen edge on. The box shows its
    // top from y = 4 to 6.
    type("LINE 0,1 4,1 \nEXTRUDE L \n3\n3DFACE 0,2 4,2 *4,2,3 *0,2,3 \nBOX 0,4 4,6 3\n");
    const auto picked = [&] {
        std::string all;
        // The string grows in the order of these places, and a place where nothing is met adds
        // nothing.
        for (const double y : {1., 2., 5.}) {
            type("LIST\n");
            said();
            click(at(2, y));
            type("\n");
            const std::string told = said();
            for (const char* const kind : {"LINE", "SURFACE", "3DFACE", "3DSOLID"})
                all += told.find(kind) != told.npos ? std::string(kind) + ' ' : "";
            cancel();
        }
        return all;
    };
    type("VSCURRENT R\n");
    // Without drawn edges the click at y = 1 falls through the wall to its line, and at y = 2
    // there is nothing.
    EXPECT_EQ(picked(), "LINE 3DSOLID ");
    type("VSCURRENT C\n"); // with edges
    EXPECT_EQ(picked(), "SURFACE 3DFACE 3DSOLID ");
    type("VSCURRENT 2\n");
}

TEST_F(SinglePicks, AreSeenWhereFacesHaveNoEdges)
{
    // Grips are switched off, since they would change the picture as well and hide whether the
    // faces themselves stand out.
    type("BOX 0,0 4,4 4\nVPOINT -1,-1,1\nSHADEMODE Flat\n");
    set(L"GRIPS", 0);
    const Imvel::Image before = picture();
    type("SELECT L \n");
    type("MOVE P\n"); // they stand out while they are asked for
    EXPECT_GT(differentPixels(before, picture()), 500);
    cancel();
    set(L"GRIPS", 2);
}

TEST_F(SinglePicks, TakeWhatLiesOnTop)
{
    // The lines overlap from x = 2 to 8, so 5,3 is on both. At first the newer one is on top.
    type("LINE 0,3 8,3 \nLINE 2,3 10,3 \n");
    const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
    EntityPick pick;
    const auto ask = [&] {
        inCommand([&] { ZrEntitySelector().pickEntity(pick, L"Edge: "); });
        type("5,3\n");
        return pick.entry.entity;
    };
    EXPECT_EQ(ask(), ZrDbObjectId(space->last()));
    inCommand([&] {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(database()->modelSpaceId(), ZrDb::kForWrite);
        ZrDbSortentsTable* table = nullptr;
        // The table is made if there is none. A failed ASSERT leaves only this lambda, and the
        // test goes on after it.
        ASSERT_EQ(block->openSortentsTable(table, ZrDb::kForWrite, true), Zorv::eOk);
        table->moveToTop({space->first()});
        table->close();
    });
    EXPECT_EQ(ask(), ZrDbObjectId(space->first()));
}

// The pattern and the outline lie on top of the first line, and pass within the pick box.
TEST_F(SinglePicks, MeanTheCurveUnderThePointerNotWhatPassesBesideIt)
{
    // The second line passes 0.02 above the first, which is 2 pixels in this view. The strokes of
    // the hatch cross y = 3 about every 0.28.
    type("LINE 1,3 8,3 \nPLINE 0,0 9,0 9,6 0,6 C\nLINE 1,3.02 8,3.02 \n-HATCH\nP\nU\n45\n0.2\nNo\n5,5\n\n"
         "ZOOM C 5,3 8\n");
    const ZrDbObjectId line(zrdbSpaceOf(database()->modelSpaceId())->first());
    // The places advance by 5 pixels, so that the strokes of the hatch pass at different distances
    // from the pointer.
    for (const char* const place : {"4,3\n", "4.05,3\n", "4.1,3\n", "4.15,3\n", "4.2,3\n", "4.25,3\n"}) {
        EntityPick pick;
        inCommand([&] { ZrEntitySelector().pickEntity(pick, L"Edge: "); });
        type(place);
        EXPECT_EQ(pick.entry.entity, line) << place;
    }
}

TEST_F(SinglePicks, LeadIntoBlocks)
{
    // The two lines lend their ids to a display that is built by hand. They lie at y = 0, far from
    // the place that is picked.
    type("LINE 0,0 1,0 2,0 \n");
    ZrDbStub* const outer = zrdbSpaceOf(database()->modelSpaceId())->first();
    ZrDbStub* const inner = ZrDbSpace::next(outer);
    const ZrViewport& viewport = *GetCurVP();
    ZrDisplay& display = *ZrDisplay::curDisplay();
    const auto line = [&](double y) {
        const ZrPoint<int> from = viewport.cvdtsc({0, y}), to = viewport.cvdtsc({10, y});
        display.AddVector(viewport.index(), from.x, from.y, to.x, to.y, ComplexColor::rgb(255, 255, 255),
                          kMainMode, {}, {}, {});
    };
    // The segments are nested like a reference and an entity in it: outer is opened first and
    // closed last. The line at y = 4 is drawn while both are open, and the marker is set before
    // it, so the line carries both.
    display.OpenSegment(segmentKey(outer), kMainMode, 0, 1, SegmentHints::Insert);
    display.OpenSegment(segmentKey(inner), kMainMode, 0, 1, SegmentHints::Entity);
    display.AddSubentityMarker(kMainMode, 7);
    line(4);
    display.CloseSegment(kMainMode);
    // The outer entity has to own the new segment in place of its former one.
    outer->graphics->segment = static_cast<std::int64_t>(display.CloseSegment(kMainMode));

    EntityPick pick;
    const auto ask = [&](int flags) {
        inCommand([&, flags] { ZrEntitySelector().pickEntity(pick, L"Edge: ", {}, flags); });
        type("4,4\n");
    };
    // Without the flag the pick stops at the outer entity, which is then its own leaf. With it the
    // leaf is the inner one, and marker and path come along.
    ask(0);
    EXPECT_EQ(pick.entry.entity, ZrDbObjectId(outer));
    EXPECT_EQ(pick.entry.leaf, ZrDbObjectId(outer));
    ask(SelectionFlag::Nested);
    EXPECT_EQ(pick.entry.entity, ZrDbObjectId(outer));
    EXPECT_EQ(pick.entry.leaf, ZrDbObjectId(inner));
    EXPECT_EQ(pick.entry.marker, 7);
    int method = 0;
    EXPECT_EQ(extractFullPath(pick.entry, method), (ZrDbObjectIdArray{outer, inner}));
    EXPECT_EQ(method, Selector::PickPoint);
}

// A fill with another one, lines, a text and a covered outline on it, and a solid beside them.
TEST_F(SinglePicks, MeanTheSameInsideBlocksAsOutside)
{
    constexpr int onTop = 2;
    set(L"HPDRAWORDER", onTop);
    // Each object has its own colour number, by which the answers are told apart. The hatch with
    // colour 7 is put on top and covers the outline with colour 6.
    type("CECOLOR 1\nSOLID 0,0 9,0 0,6 9,6 \nCECOLOR 2\nSOLID 1,1 3,1 1,3 3,3 \n"
         "CECOLOR 3\nCIRCLE 5,3 1\nCECOLOR 4\nLINE 0,5 9,5 \n"
         "CECOLOR 6\nPLINE 7,1 8,1 8,3 7,3 C\nCECOLOR 7\n-HATCH\nP\nSolid\nS L\n\n\n"
         "CECOLOR 8\nBOX 10,1 11,5 1\nCECOLOR BYLAYER\n");
    const auto picked = [&](int flags) {
        std::string kinds;
        for (const char* const place : {"2,2", "6,3", "5,3", "4,5", "8,2", "7.5,2", "10.5,3"}) {
            EntityPick pick;
            inCommand([&, flags] { ZrEntitySelector().pickEntity(pick, L"Object: ", {}, flags); });
            type(std::string(place) + "\n");
            // The leaf is opened, not the entity, because inside a block the entity is only the
            // outermost reference.
            const ZrDbObjectPointer<ZrDbEntity> entity(pick.entry.leaf);
            kinds += entity ? std::to_string(entity->colorIndex()) + " " : "- ";
        }
        return kinds;
    };
    // The centre of the circle, 5,3, gives the fill below it. At 8,2 the outline is meant,
    // although the hatch covers it, and the hatch itself is met at 7.5,2. The solid has no edge
    // near the last place, so a flat view gives nothing.
    EXPECT_EQ(picked(0), "2 3 1 4 6 7 - ");
    // The block is inserted where its objects were and then wrapped in another one, so the same
    // places must give the same answers two levels down.
    type("-BLOCK Plan\n0,0 ALL\n\n-INSERT Plan\n0,0 1 1 0\n"
         "-BLOCK Outer\n0,0 L\n\n-INSERT Outer\n0,0 1 1 0\n");
    EXPECT_EQ(picked(SelectionFlag::Nested), "2 3 1 4 6 7 - ");
    type("VSCURRENT Shaded\n");
    EXPECT_EQ(picked(SelectionFlag::Nested), "2 3 1 4 6 7 8 ");
    type("VSCURRENT 2\n");
    set(L"HPDRAWORDER", 3);
}

TEST_F(SinglePicks, TakeEdgesWhereTheyAreAskedFor)
{
    // The edges are numbered in drawing order: 1 is the lower one, 2 the right, 3 the upper and 4
    // the left.
    type("PLINE 2,2 8,2 8,6 2,6 C\n");
    SSet set;
    const auto ask = [&](const char* typed) {
        set.wipe(false);
        inCommand([&] {
            ZrEntitySelector().MakeSelectionSet(set, SelectionFlag::OffersParts, RejectBit::ForEditing);
        });
        type(typed);
        std::string text;
        // An entry without parts stands for the whole entity and is written as 0, by means of a
        // single part with an empty id.
        for (const ent_id& entry : set)
            for (const subent_id& part :
                 entry.parts ? *entry.parts : std::vector<subent_id>{{{}, {}, 0, false}})
                text += std::to_string(part.id.index());
        return text;
    };
    EXPECT_EQ(ask("SU 5,2 8,4 \n"), "12");
    EXPECT_EQ(ask("SU 5,2 8,4 R 5,2 \n"), "2");
    EXPECT_EQ(ask("SU 5,2 8,4 R 5,2 U \n"), "12");
    // The window reaches up to y = 5 and the sides go on to 6, so only the lower edge is wholly
    // inside. Crossing the same box adds both sides.
    EXPECT_EQ(ask("SU W 1,1 9,5 \n"), "1"); // only what lies in it
    EXPECT_EQ(ask("SU C 1,1 9,5 \n"), "124");
    EXPECT_EQ(ask("SU 5,2 O 5,6 \n"), "0"); // the whole in place of its edge
    // Here it goes the other way round, and an edge picked later replaces the whole.
    EXPECT_EQ(ask("5,2 SU 8,4 \n"), "2");
    this->set(L"SUBOBJSELECTIONMODE", 3); // faces
    EXPECT_EQ(ask("SU C 1,1 9,5 \n"), "");
    this->set(L"SUBOBJSELECTIONMODE", 0);
}

// The sheet of a layout with a viewport from 1,1 to 5,4, which shows the model ten times as small.
TEST_F(SinglePicks, ReachTheModelThroughALayout)
{
    addSheetViewport();
    // In the viewport the model line is 2 units long and runs from 2,2.5 to 4,2.5. The line on the
    // sheet lies above it at y = 3, so the crossing box meets both.
    type("LINE -10,0 10,0 \nTILEMODE 0\nLINE 2,3 8,3 \n");
    SSet set;
    const auto ask = [&](int flags, const char* typed) {
        set.wipe(false);
        inCommand([&, flags] { ZrEntitySelector().MakeSelectionSet(set, flags, RejectBit::ForEditing); });
        type(typed);
        std::string text;
        for (const ent_id& entry : set)
            if (const ZrDbObjectPointer<ZrDbLine> line(entry.entity); line)
                text += std::to_string(static_cast<int>(line->endPoint().x)) + " ";
        return text;
    };
    EXPECT_EQ(ask(0, "C 2,2 3,3.5 \n"), "8 "); // the sheet alone
    EXPECT_EQ(ask(SelectionFlag::ThroughViewports, "C 2,2 3,3.5 \n"), "8 10 ");
    EXPECT_EQ(ask(SelectionFlag::ThroughViewports, "3,2.5 \n"), "10 ");
    // ERASE on the sheet, then again within the viewport, has to remove both lines.
    type("ERASE C 2,2 3,3.5 \nMSPACE\nERASE L \n");
    EXPECT_EQ(heights(), "");
}

// Three lines on each other, two of them in a group; each click shows the next one.
TEST_F(SinglePicks, OfferWhatLiesOnEachOther)
{
    type("LINE 0,3 5,3 \nLINE 0,3 6,3 \nLINE 0,3 7,3 \n");
    set(L"LEGACYCTRLPICK", 1);
    // The key is down only for this one click. Those that follow without it go through the objects
    // under the first place.
    const auto clickWith = [&](int key) {
        host().driver().hold(key);
        click(at(2, 3));
        host().driver().release(key);
    };
    const auto ends = [this] {
        std::string text;
        for (const PlainLine& line : linesOf(database()))
            text += std::to_string(static_cast<int>(line.to.x)) + ' ';
        return text;
    };
    // The first click shows the newest line, which ends at 7, and the second the one ending at 6.
    // The first Enter takes that one, and the other ends the selection.
    type("ERASE\n");
    clickWith(zr::Key::Control);
    click(at(9, 9)); // anywhere
    type("\n\n");
    EXPECT_EQ(ends(), "5 7 ");
    type("U\n");
    clickWith(zr::Key::Control); // before a command
    // Three more clicks go on to 6 and 5 and round again to 7, so ERASE removes the line that ends
    // at 7.
    for (int i = 0; i < 3; ++i)
        click(at(2, 3));
    type("\nERASE\n"); // the first one again
    EXPECT_EQ(ends(), "5 6 ");

    type("U\n");
    // The lines that end at 5 and 7 become the group. Its newest member lies on top, so it is
    // offered first and taken whole.
    inCommand([this] { groupEnds(database(), L"WALL"); });
    type("ERASE\n");
    clickWith(zr::Key::Control); // the group, then the line that is alone
    type("\n\n");
    EXPECT_EQ(ends(), "6 ");
    set(L"LEGACYCTRLPICK", 2);
}

// The rows of the picture count from the bottom, while a Pixel counts from the top.
static std::uint32_t colourOf(const Imvel::Image& seen, Pixel place)
{
    return seen.row(seen.height() - 1 - place.y)[place.x];
}

// A block with lines at the heights 0 and 2 and another block in it, whose lines lie at 4 and 6.
TEST_F(SinglePicks, ReachEntitiesInsideBlocks)
{
    type("LINE 0,0 5,0 \nLINE 0,2 5,2 \n-BLOCK\ninner\n0,0\nall\n\n");
    type("-INSERT\ninner\n0,4\n1\n1\n0\nLINE 0,0 5,0 \nLINE 0,2 5,2 \n-BLOCK\nouter\n0,0\nall\n\n");
    type("-INSERT\nouter\n1,1\n1\n1\n0\nLINE 0,3 5,3 \n"); // that one lies on top, outside
    // The lines that went into blocks are gone, so the first object that is still there is the
    // outer reference. It moves everything by 1,1: its lines are seen at y = 1 and 3, and those of
    // the inner block at 5 and 7.
    ZrDbStub* const outer = zrdbSpaceOf(database()->modelSpaceId())->first(true);
    // Lines are written as their height within their own block, and a block reference as b.
    const auto ask = [&](int level, const ZrDbObjectIdArray& containers, const char* typed) {
        ZrDbObjectIdArray ids;
        inCommand([&, level] { zrdbSsgetAtLevelInternal(containers, level, ids); });
        type(typed);
        std::string text;
        for (const ZrDbObjectId id : ids) {
            const ZrDbObjectPointer<ZrDbLine> line(id);
            text += line ? std::to_string(static_cast<int>(line->startPoint().y)) : "b";
        }
        return text;
    };
    // The line outside is drawn over this one at y = 3 but isn't in the container, so it must not
    // be met.
    EXPECT_EQ(ask(0, {outer}, "2,3\n\n"), "2");
    EXPECT_EQ(ask(0, {outer}, "2,5\n2,1\n\n"), "b0");
    EXPECT_EQ(ask(0, {outer}, "C\n3,0\n2,8\n\n"), "b02");
    EXPECT_EQ(ask(0, {outer}, "W\n0,0\n7,4\n\n"), "02");
    // The line at 0 is removed from what the window has found and comes back by U behind the other
    // one, hence 20 and not 02.
    EXPECT_EQ(ask(0, {outer}, "W\n0,0\n7,4\nR\n2,1\nU\nU\n2,5\n\n"), "20b");
    EXPECT_EQ(ask(0, {outer}, "CP\n2,0\n3,0\n3,2\n\n\n"), "0");
    // Level 1 needs a second container, the inner reference, which the last check of this test
    // supplies.
    EXPECT_EQ(ask(1, {outer}, "2,3\n\n"), "");
    cancel();
    ZrDbObjectIdArray inside;
    inCommand([&] { zrdbSsgetAtLevelInternal({outer}, 0, inside); });
    // The pointer first rests on a line of the outer block and then on one of the inner, so the
    // picture also shows that the first highlight has gone.
    move(at(2, 1));
    wait(50);
    move(at(2, 5));
    wait(50);
    const Imvel::Image pointed = picture();
    EXPECT_NE(colourOf(pointed, at(3, 7)), colourOf(pointed, at(3, 1)))
        << "the inner block stands out, whole";
    EXPECT_EQ(colourOf(pointed, at(3, 7)), colourOf(pointed, at(3, 5)));
    type("2,5\n\n");
    ASSERT_EQ(inside.length(), 1);
    EXPECT_EQ(ask(1, {outer, inside[0]}, "C\n3,0\n2,8\n\n"), "02");
}

TEST_F(SinglePicks, MeetPointsOrLinesAloneWhereAProgramSaysSo)
{
    type("POINT 2,2\nLINE 0,2 5,2 \n");
    const auto found = [](int flags) {
        return ZrQueryEntity()
            .DoPick({2, 2, 0}, QueryFlag::TopLevel | QueryFlag::AllUnderTheBox | flags, 0)
            .count();
    };
    // Each flag shuts out what the other asks for, so both together leave nothing.
    inApplication([&] {
        EXPECT_EQ(found(0), 2);
        EXPECT_EQ(found(QueryFlag::PointsOnly), 1);
        EXPECT_EQ(found(QueryFlag::EdgesOnly), 1);
        EXPECT_EQ(found(QueryFlag::PointsOnly | QueryFlag::EdgesOnly), 0);
    });
}

TEST_F(SinglePicks, WindowsTakeWhatFacesHide)
{
    type("BOX 0,0 10,1 10\nBOX 4,5,4 6,6 2\n-VIEW FRONT ZOOM C 5,5 16\n"); // 50 pixels a unit
    // The corners of the large window are exactly those of the box in front, from 0 to 10 at 50
    // pixels a unit. Both corners of the crossing window lie inside the faces of both boxes and
    // touch no edge.
    const Pixel upper{350, 150}, lower{850, 650}, inFace[] = {{620, 420}, {580, 380}};
    const struct {
        const char *style, *way;
        int hiddenToo, found;
        Pixel from, to;
    } cases[] = {{"2dwireframe", "W", 0, 2, upper, lower},
                 {"Conceptual", "W", 0, 2, upper, lower},
                 {"Conceptual", "W", 1, 1, upper, lower},
                 {"Conceptual", "C", 0, 2, inFace[0], inFace[1]},
                 {"Conceptual", "W", 0, 1, {540, 340}, {660, 460}}};
    // The number goes into CULLINGOBJSELECTION as it is: 0 counts the box behind the face, and 1
    // leaves it out.
    for (const auto& each : cases) {
        set(L"CULLINGOBJSELECTION", each.hiddenToo);
        type(std::string("VSCURRENT ") + each.style + "\nSELECT " + each.way + " ");
        said();
        click(each.from);
        click(each.to);
        const std::string answer = said();
        EXPECT_NE(answer.find(std::to_string(each.found) + " found"), std::string::npos)
            << each.style << each.way << answer;
        cancel();
    }
    set(L"CULLINGOBJSELECTION", 0);
    // At size 6 the mark is 300 pixels wide, and the window is only 120. So the point stays out,
    // and the one object found is the small box.
    type("POINT 5,5,5\nPDMODE 35\nPDSIZE 6\nSELECT W "); // its mark reaches beyond
    click({540, 340});
    click({660, 460});
    EXPECT_TRUE(hasSaid("1 found"));
    cancel();
}

TEST_F(SinglePicks, WindowsTakeLinesWhoseLettersReachBeyond)
{
    type("-LINETYPE L GAS_LINE zorviso.lin\nS GAS_LINE\n\nLINE 0,0 100,0 \nPLINE 0,50 W 4 4 100,50 \nZOOM "
         "E\n");
    // The first window ends at x = 99, short of the end of the line. The polyline is 4 wide and
    // reaches 2 to each side, beyond the window's 0.5. In the last case only the letters of the
    // linetype stick out, and they don't count.
    const std::pair<const char*, const char*> cases[] = {{"W -1,-0.5 99,0.5", "0 found"},
                                                         {"W -1,49.5 101,50.5", "0 found"}, // wider itself
                                                         {"W -1,-0.5 101,0.5", "1 found"}};
    for (const auto& [window, found] : cases) {
        type(std::string("ERASE ") + window + "\n\n");
        EXPECT_TRUE(hasSaid(found)) << window;
    }
}

// A loom becomes wider below its top rail, too.
TEST_F(SinglePicks, WindowsTakeHiddenPartsOfSolids)
{
    // The window holds the right ends of both boxes, at x = 590 and 600. Each end has four edges,
    // and those of the lower box are hidden under the upper one.
    type("BOX 0,0,0 590,30,60\nBOX 0,-10,60 600,200,80\nZOOM W -100,-100 900,300\n");
    for (const char* const style : {"2dwireframe", "Hidden", "Conceptual"}) {
        type(std::string("VSCURRENT ") + style + "\nSELECT SU W 560,-20 640,220");
        said();
        type("\n");
        EXPECT_TRUE(hasSaid("8 edges")) << style << said();
        cancel();
    }
}

TEST_F(SinglePicks, PartsAreToldWhereTheWholeIsTaken)
{
    // The window holds just the right side of the box. The two blanks at the end finish the
    // selection.
    const std::string side = " SU W 9,-1 11,11  ";
    for (const auto& [typed, isWhole] : {std::pair("COPY" + side + "0,0 20,0 \n", true),
                                         {"MIRROR" + side + "20,0 20,1 N\n", true},
                                         {"ARRAY" + side + "R 1 2 20\n", true},
                                         {"ROTATE" + side + "20,0 C 90\n", true},
                                         {"MIRROR" + side + "20,0 20,1 Y\n", true},
                                         {"COPYCLIP" + side, true},
                                         {"CUTCLIP" + side, true},
                                         {"-BLOCK SIDE\n0,0" + side, true},
                                         {"EXPLODE" + side, true},
                                         {"MOVE" + side + "0,0 1,0\n", false}}) {
        // Some of these commands remove or replace the box, so each gets a drawing of its own.
        newDrawing();
        type("BOX 0,0 10,10 2\nZOOM E\n");
        said();
        type(typed);
        const std::string told = said();
        // Only MOVE works on the edges themselves. The others take the whole box and must say so.
        EXPECT_EQ(told.find("taken whole: 1") != std::string::npos, isWhole) << typed;
        EXPECT_EQ(told.find("went along"), std::string::npos) << typed;
        close();
    }
}

// Two plates and a text above them, of which the view leaves one plate.
TEST_F(SinglePicks, LeaveAloneWhatClippingPlanesCutAway)
{
    // The plates have their tops at 1 and 6, and the text is at height 9.
    type("BOX 0,0,0 10,8,1\nBOX 2,2,5 8,6,6\n(entmake '((0 . \"TEXT\") (10 3 3 9) (40 . 2) (1 . \"O\")))\n"
         "ZOOM C 5,4 16\n");
    const struct {
        const char *planes, *left;
    } cases[] = {{"CL F 3", "Z=1.0"}, {"CL B 3 CL F 7", "Z=6.0"}};
    // A front plane at 3 cuts off the upper plate and the text. Planes at 3 and 7 keep only what
    // lies between them, which is the upper plate. The height in the list tells which plate was
    // taken.
    for (const auto& each : cases)
        for (const char* const style : {"Conceptual", "Hidden"})
            for (const char* const way : {"", "C 1,1 9,7", "W -1,-1 11,9"}) {
                type(std::string("DVIEW ALL  ") + each.planes + " \nVSCURRENT " + style + "\nSELECT " + way);
                // The empty way is a click at the centre of the view, which is above both plates.
                if (!*way)
                    click({600, 400});
                type(" \n");
                said();
                type("LIST P \n");
                const std::string answer = said();
                EXPECT_NE(answer.find("1 found"), answer.npos) << each.planes << style << way << answer;
                EXPECT_NE(answer.find(each.left), answer.npos) << each.planes << style << way << answer;
            }
}

// From far away it is drawn as a few strokes, or a dot.
TEST_F(SinglePicks, WindowsOfProgramsReachACurveWhereverTheViewIs)
{
    type("CIRCLE 3,5 1\n");
    for (const char* const height : {"5", "1000", "20000"}) {
        type(std::string("ZOOM C 3,5 ") + height + "\n");
        said();
        // The lowest point of the circle is 3,4, which a box up to 4.03 reaches and one up to 3.97
        // doesn't. The corner 3.69,5.69 is 0.976 from the centre and so inside the circle, while
        // 3.73,5.73 is 1.032 away. The answers must be the same at any zoom.
        type("(list (if (ssget \"_C\" '(2 2) '(5 4.03)) 1 0) (if (ssget \"_C\" '(2 2) '(5 3.97)) 1 0) "
             "(if (ssget \"_C\" '(3.69 5.69) '(4 6)) 1 0) (if (ssget \"_C\" '(3.73 5.73) '(4 6)) 1 0))\n");
        EXPECT_TRUE(hasSaid("(1 0 1 0)")) << height;

        // The first line passes the centre at a distance of 0.98 and cuts the circle, the second
        // at 1.03 and misses it.
        for (const char* const way :
             {"((2.76 8.15) (5.05 2.6))", "((2.8 8.17) (5.1 2.62))"}) // beside it on the right
            type(std::string("(list (if (ssget \"_F\" '") + way +
                 ") 1 0) (if (ssget \"_CP\" (cons '(20 20) '" + way + ")) 1 0))\n");
        const std::string found = said();
        // If the first answer is missing, find() gives npos, which is larger than any position, so
        // this check fails too.
        EXPECT_LT(found.find("\n(1 1)"), found.find("\n(0 0)")) << height << found;
        EXPECT_NE(found.find("\n(0 0)"), found.npos) << height << found;
        type("SELECT F 2.76,8.15 5.05,2.6  \n");
        EXPECT_TRUE(hasSaid("1 found")) << height;
    }
}

TEST_F(SinglePicks, KnowWhatLiesUnderFacesAndWhatNoLongerDoes)
{
    type("BOX 0,0 10,8 5\nVSCURRENT Conceptual\nLINE 1,5 5,5 \nSELECT L \n");
    said();
    type("LIST P \n");
    EXPECT_TRUE(hasSaid("LINE")) << "the last one, though the box hides it";
    // The click comes before anything is drawn anew, so what is remembered of the faces must not
    // still hide the line.
    type("ERASE 10,4 \nSELECT 3,5 \n"); // nothing is painted between them
    said();
    type("LIST P \n");
    EXPECT_TRUE(hasSaid("LINE"));
}

// Their tops lie in that of the plate.
TEST_F(SinglePicks, TakePlugsAndNotThePlateWithTheirHoles)
{
    // The six places are the centres of the plug tops, 21 from the middle at steps of 60 degrees:
    // 21 x cos 60 = 10.5 and 21 x sin 60 = 18.187.
    type("CYLINDER 0,0 30 12\nCYLINDER 21,0 3.3 12\n-VIEW SWISO VSCURRENT Conceptual\nZOOM E\n"
         "ARRAY L  Polar 0,0 6  Y\n"
         "ERASE 21,0,12 10.5,18.187,12 -10.5,18.187,12 -21,0,12 -10.5,-18.187,12 10.5,-18.187,12 \n");
    said();
    type("MASSPROP ALL  N\n");
    // This is pi x 30 x 30 x 12, the volume of the large cylinder alone.
    EXPECT_TRUE(hasSaid("33929.2")) << "the plate is left";
}

TEST_F(SinglePicks, GripsBehindFacesCanBeLeftOut)
{
    // The line starts behind the box at height 5 and rises to 20, so it can be clicked above the
    // box while its lower grip is hidden.
    type("BOX 0,0 10,1 10\nLINE 5,5,5 5,5,20 \n-VIEW FRONT ZOOM C 5,5 16\n");
    const Pixel middle{600, 400}, aside{20, 20}, above{600, 50};
    for (const char* const style : {"2dwireframe", "Conceptual"}) {
        const bool hides = *style == 'C';
        type(std::string("VSCURRENT ") + style + "\n");
        click(above); // the line
        for (const int leavesHidden : {0, 1}) {
            set(L"CULLINGOBJ", leavesHidden);
            // The grip is missing only where both the style paints faces and the variable leaves
            // hidden ones out.
            EXPECT_EQ(gripUnder({5, 5, 5}) == nullptr, hides && leavesHidden) << style;
        }
        set(L"CULLINGOBJ", 0);
        cancel();
        inCommand([&] {
            const ZrGePoint3d surface = zrediGetFirstHitPoint(*GetCurVP(), {middle.x, middle.y});
            // In the middle the front face is met at y = 0. Without faces the answer is the
            // origin, which stands for nothing, as it does beside the box.
            EXPECT_NEAR(surface.distanceTo(hides ? ZrGePoint3d(5, 0, 5) : ZrGePoint3d()), 0, 0.05) << style;
            EXPECT_EQ(zrediGetFirstHitPoint(*GetCurVP(), {aside.x, aside.y}), ZrGePoint3d());
            EXPECT_TRUE(zredCheckVertexVisible({5, 0, 5}));
            EXPECT_EQ(zredCheckVertexVisible({5, 5, 5}), !hides);
        });
    }
    // The move goes towards the eye and brings the front face to y = -5.
    type("MOVE ALL  0,0,0 0,0,5\nPERSPECTIVE 1\n");
    inCommand([&] { EXPECT_NEAR(zrediGetFirstHitPoint(*GetCurVP(), {middle.x, middle.y}).y, -5, 0.05); });
}

TEST_F(SinglePicks, TakeTheNearestInViewsInSpace)
{
    // At x = 5 the first line is at height -10 + 20 x 5 / 8 = 2.5, above the second one at 0.
    type("LINE 0,3,-10 8,3,10 \nLINE 2,3,0 10,3,0 \n"); // there the second one lies below
    const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
    const auto picked = [&] {
        EntityPick pick;
        inCommand([&] { ZrEntitySelector().pickEntity(pick, L"Edge: ", L""); });
        type("5,3\n");
        return pick.entry.entity;
    };
    const ZrDbObjectId upper(space->first()), lower(space->last());
    EXPECT_EQ(picked(), lower) << "in a flat view";
    type("VSCURRENT Wireframe\n");
    // In space the height decides. With the variable at 0 it is the drawing order again, and the
    // newer line wins.
    EXPECT_EQ(picked(), upper);
    set(L"3DSELECTIONMODE", 0);
    EXPECT_EQ(picked(), lower);
    set(L"3DSELECTIONMODE", 1);
}

// These lines are no strokes of theirs: what lies behind had been taken.
TEST_F(SinglePicks, TakeRoundWallsAtTheLinesWhereTheyEnd)
{
    type("THICKNESS 3\nLINE -4,3 4,3 \nCIRCLE 0,0 1\nTHICKNESS 0\n-VIEW FRONT\nZOOM C 0,0,1.5 8\nVSCURRENT "
         "H\n");
    const ZrDbObjectId circle(zrdbSpaceOf(database()->modelSpaceId())->last());
    // In this view a unit is 100 pixels, so the columns are at x = -1 and 1, the two sides of the
    // round wall. The wall of the line lies behind both of them.
    for (const int column : {500, 700}) {
        type("ERASE\n");
        click({column, 400});
        type("\n");
        EXPECT_TRUE(circle.isErased()) << column;
        type("U\n");
    }
}

// X-ray shows them through the body.
TEST_F(SinglePicks, TakeBodiesAndNotTheDimensionsWhoseTextsTheyHide)
{
    type("BOX 2,2 6,3 5\n(entmake '((0 . \"DIMENSION\") (70 . 0) (13 0 1 0) (14 8 1 0) (10 0 5 0) (50 . "
         "0.0)))\nVPOINT 1,-2,1.5\nZOOM C 6,4 20\n");
    const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
    const ZrDbObjectId box(space->first()), behind(space->last());
    // The click is on the text of the dimension, where the box stands in front of it.
    for (const auto& [style, meant] : {std::pair("Conceptual", box), {"Hidden", box}, {"X-ray", behind}}) {
        type(std::string("VSCURRENT ") + style + "\nERASE\n");
        click({546, 360});
        type("\n");
        EXPECT_TRUE(meant.isErased()) << style;
        type("U\n");
    }
}

// The other one lies on top, and under the pick box as well.
TEST_F(SinglePicks, TypedPlacesMeanTheCurveOnWhichTheyLie)
{
    // The places 5,3 and 6,6,0 are exactly on the older line and the lower circle, though a newer
    // object lies over each.
    type("LINE 0,3 8,3 \nLINE 0,3.001 8,3.001 \nCIRCLE 5,6,0 1\nCIRCLE 5,6,4 1\nERASE 5,3 6,6,0 \n");
    EXPECT_TRUE(hasSaid("2 in all"));
    type("U\nERASE 6,6 \nERASE 6,6,0 \n"); // without a height the one on top
    EXPECT_TRUE(hasSaid("1 found"));
    // Each place must take its own line, although they are only 0.001 apart. Otherwise something
    // would be left.
    type("ERASE 5,3.001 5,3 \n");
    EXPECT_EQ(zrdbSpaceOf(database()->modelSpaceId())->first(true), nullptr);
    // The view is 1000 units high, so the point is less than two pixels beside the line, and it is
    // newer. The typed place is on the line, so the point has to stay.
    type("LINE 0,0 5000,0 \nPOINT 1000,2\nZOOM C 1000,0 1000\nERASE 1000,0 \nLIST ALL \n");
    const std::string left = said(); // it was surveyed two pixels beside the line
    EXPECT_NE(left.find("\n             POINT\n"), left.npos) << left;
}

TEST_F(SinglePicks, TypedHeightsMeanWhatLiesNearThem)
{
    using Heights = std::vector<double>;
    const auto leftBy = [&](const std::string& place) {
        // All four lines are within the pick box seen from above. The one at height 0 passes 0.002
        // beside the place, the others go right through it.
        type("ERASE ALL \nLINE 0,3.002 8,3.002 \nLINE 0,3,-1.64995 8,3,-1.64995 \nLINE 0,3,2 8,3,2 \nLINE "
             "0,3,4 8,3,4 \n");
        type("ERASE " + place + " \n");
        Heights heights;
        for (const PlainLine& line : linesOf(database()))
            heights.push_back(line.from.z);
        return heights;
    };
    // The height is off by 0.00005, and that line is still the one meant.
    EXPECT_EQ(leftBy("5,3,-1.65"), (Heights{0, 2, 4}));
    EXPECT_EQ(leftBy("5,3,2"), (Heights{0, -1.64995, 4}));
    // Height 0 gives the same as no height at all: the topmost line, at 4, goes.
    EXPECT_EQ(leftBy("5,3,0"), (Heights{0, -1.64995, 2}));
    EXPECT_EQ(leftBy("5,3"), (Heights{0, -1.64995, 2}));
}

// Else what they draw by it would lie across another sheet.
TEST_F(SinglePicks, RefuseWhatProgramsNameInAnotherSpace)
{
    // The variable keeps the line of the model while the layout becomes current, so a command can
    // still be handed an entity that can't be clicked there.
    type("LINE 0,0 9,0 \n(setq e (entlast))\n-LAYOUT S Layout1\n");
    for (const char* const command : {"OFFSET 1", "MEASURE", "DIVIDE", "AREA O", "LENGTHEN", "FILLET"}) {
        said();
        type(command + std::string(" !e\n"));
        EXPECT_TRUE(hasSaid("isn't in the current space")) << command;
        cancel();
    }
}
