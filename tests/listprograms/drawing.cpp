// List programs that users type, in a drawing.
#include "support/Drafting.h"
#include "support/lines.h"
#include "support/temporary_folder.h"

#include <filesystem>
#include <fstream>

#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "documents/ZrApDocManager.h"
#include "grips/grips.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "pal/clock.h"
#include "pal/folders.h"
#include "pal/messages.h"
#include "runtime/install.h"
#include "runtime/utf8.h"
#include "scripting/module_functions.h"
#include "selection/pick_first.h"
#include "settings/product_texts.h"
#include "settings/search_path.h"
#include "throat/CCmdThroat.h"
#include "throat/lisp_requests.h"

namespace
{
// Types programs into the command line of a drawing, as a user would, and looks at what is said
// there, at the prompt and at the objects in the database.
class DrawingPrograms : public Drafting
{
protected:
    // The value has to fill a line of its own, so an expected 5 isn't found in 15 or in the echo
    // of the expression.
    void expectAnswer(const std::string& expression, const std::string& value)
    {
        // Takes away what was said before, so that an older answer of the same wording can't pass
        // for this one.
        said();
        type(expression + "\n");
        const std::string text = said();
        EXPECT_NE(text.find("\n" + value + "\n"), std::string::npos) << expression << " gives " << text;
    }
    // Counts lines in the model. One that has moved to a sheet is missing here, and a polyline
    // counts once it has been exploded into lines.
    std::size_t lineCount() const { return linesOf(database()).size(); }
};
} // namespace

// Office programs append the height to a vertex before they turn it into the world or the user's system.
TEST_F(DrawingPrograms, GetVerticesOfPolylinesWithoutTheirHeight)
{
    // ELEV puts the polyline at the height 5, which its list tells in group 38. Its vertices have
    // two numbers, so appending the height gives (3.0 4.0 5.0); with a height of their own there
    // would be four.
    type("ELEV 5 0\nPLINE 3,4 6,4 6,9 \n(setq e (entget (entlast)))\n");
    expectAnswer("(trans (append (cdr (assoc 10 e)) (list (cdr (assoc 38 e)))) (entlast) 0)",
                 "(3.0 4.0 5.0)");
    // SUBST puts whole numbers in the place of the first vertex, and they come back as real ones.
    type("(entmod (subst '(10 1 2) (assoc 10 e) e))\n");
    expectAnswer("(assoc 10 (entget (entlast)))", "(10 1.0 2.0)");
    type("ELEV 0 0\n");
    // One point without a height makes the distance a flat one: 3 and 4 give 5. With three numbers
    // in both, 9 + 16 + 144 = 169 gives 13.
    expectAnswer("(list (distance '(0 0) '(3 4 12)) (distance '(0 0 0) '(3 4 12)))", "(5.0 13.0)");
}

// They walk on from whatever name they hold.
TEST_F(DrawingPrograms, FindNothingDrawnBehindLayersAndDictionaries)
{
    // The circle is what a wrong walk would come upon. Without it, nil would prove nothing.
    type("CIRCLE 3,3 1\n");
    for (const std::string name :
         {"(tblobjname \"LAYER\" \"0\")", "(tblobjname \"STYLE\" \"Standard\")", "(namedobjdict)",
          "(cdr (assoc -1 (dictsearch (namedobjdict) \"ZORV_GROUP\")))"})
        expectAnswer("(entnext " + name + ")", "nil");
}

// In the system in which the object's list has it: lines and points lie in the world, also in a turned
// system.
TEST_F(DrawingPrograms, TurnPlacesOfObjectsIntoTheWorld)
{
    // In the turned system a circle's plane stands upright, while the lists of lines and points go
    // on telling places in the world.
    type("UCS X 90\nELEV 0 0\n");
    // FIX cuts towards zero, and the added halves keep 2.9999 from becoming 2. Below zero they
    // shift the result: the circle turns (1 2 3) into (1 -3 2), and -3 + 0.5 = -2.5 is cut to -2.
    const std::string place = "(mapcar 'fix (mapcar '+ '(0.5 0.5 0.5) (trans '(1 2 3) (entlast) 0)))";
    const std::pair<const char*, const char*> cases[] = {
        {"LINE 0,0 3,0 \n", "(1 2 3)"},
        {"POINT 0,0\n", "(1 2 3)"},
        {"CIRCLE 0,0 3\n", "(1 -2 2)"},
    };
    for (const auto& [drawn, expected] : cases) {
        type(drawn);
        expectAnswer(place, expected);
    }
    // As a heavy polyline it has vertices that ENTNEXT walks to. A vertex has to be turned in the
    // same way as the polyline that it belongs to.
    type("PLINE 0,0 3,0 3,3 \nCONVERTPOLY H L \n");
    expectAnswer("(equal (trans '(1 2 3) (entnext (entlast)) 0) (trans '(1 2 3) (entlast) 0))", "T");
    // Back to the world's system, so that nothing later is drawn in the turned one.
    type("UCS W\n");
}

// Goes through making, changing and finding objects with lists in one drawing. The steps build on
// each other: the line made first is the one found by SSGET near the end.
TEST_F(DrawingPrograms, ReadAndChangeObjects)
{
    // ENTMAKE answers with the list as it was given, whole numbers included.
    expectAnswer("(entmake '((0 . \"LINE\") (10 1 2 0) (11 3 4 0)))",
                 "((0 . \"LINE\") (10 1 2 0) (11 3 4 0))");
    // The usual way to change an object: take its list, exchange one group, hand the list back.
    // The line's end moves from 3,4 to 5,5.
    type("(setq e (entget (entlast)))\n(entmod (subst '(11 5 5 0) (assoc 11 e) e))\n");
    EXPECT_EQ(linesOf(database()), (Lines{{{1, 2}, {5, 5}}}));
    type("(entmod (append (entget (entlast)) '((67 . 1))))\n"); // onto the sheet
    EXPECT_TRUE(linesOf(database()).empty());
    // Takes back the last change alone. The line returns to the model with the end that the change
    // before gave it.
    type("U\n");
    EXPECT_EQ(linesOf(database()), (Lines{{{1, 2}, {5, 5}}}));
    // A point's group can't hold a text. The whole call is refused, and the message shows the
    // group at fault.
    expectAnswer("(entmake '((0 . \"LINE\") (10 . \"text\")))",
                 "ENTMAKE: (10 . \"text\") isn't a group, such as (8 . \"0\").");
    // BLOCK opens a definition, the line goes into it, and ENDBLK closes it and answers with its
    // name. "*U" asks for a free number, so the second round has to give *U2 and not replace *U1.
    for (const char* const name : {"\"*U1\"", "\"*U2\""}) {
        type("(entmake '((0 . \"BLOCK\") (2 . \"*U\") (70 . 1) (10 0 0 0)))\n");
        type("(entmake '((0 . \"LINE\") (10 0 0 0) (11 1 0 0)))\n");
        expectAnswer("(entmake '((0 . \"ENDBLK\")))", name);
    }
    // A block's record leads to its contents. Behind the last of them comes nil and not the next
    // object of the drawing.
    type("(setq line (entnext (tblobjname \"BLOCK\" \"*U2\")))\n"); // so programs walk through blocks
    expectAnswer("(list (assoc 0 (entget line)) (entnext line))", "((0 . \"LINE\") nil)");
    expectAnswer("(cdr (assoc 2 (tblsearch \"LAYER\" \"0\")))", "\"0\"");
    // The lines inside the two blocks aren't counted, just the one in the model.
    expectAnswer("(sslength (ssget \"_X\" '((0 . \"LINE\"))))", "1");
    expectAnswer("(ssget \"_X\" '((0 . \"CIRCLE\")))", "nil");
    // ORTHOMODE is 0 here, so 2 + 0 gives "2". Menu expressions give texts, hence the quotes.
    expectAnswer("(menucmd \"M=$(+,2,$(getvar,ORTHOMODE))\")", "\"2\"");
    expectAnswer("(progn (setvar \"ORTHOMODE\" 1) (getvar \"ORTHOMODE\"))", "1");
    set(L"ORTHOMODE", 0);
}

TEST_F(DrawingPrograms, ChangeTheCornersOfAPolylineAlone)
{
    // The list names the object and gives two corners, nothing else. They replace all three old
    // ones.
    type("PLINE 0,0 5,0 5,5 C\nCHPROP L \nC 5 \n(setq p (entlast))\n"
         "(entmod (list (cons -1 p) '(10 1 1) '(10 4 4)))\n");
    // Color 5 and the closed state 1 stay, while the count in group 90 follows the corners down to
    // 2.
    expectAnswer("(mapcar '(lambda (code) (cdr (assoc code (entget p)))) '(62 70 90 10))",
                 "(5 1 2 (1.0 1.0))");
    // A multiline's corners are in its groups 11. Unlike a polyline it can't be changed by its
    // corners alone, so the call below answers nil.
    type("(setq m (entmakex '((0 . \"MLINE\") (2 . \"STANDARD\") (40 . 3.0) (10 0 0 0) (11 0 0 0) (11 5 0 "
         "0))))\n");
    expectAnswer("(entmod (list (cons -1 m) '(11 0 0 0) '(11 1 1 0)))", "nil"); // it would lose its width
}

// The command asks for the places that a click would have given.
// What they keep for the scales of sheets stands in braces before their own groups.
TEST_F(DrawingPrograms, ReadAndChangeAnnotativeTextsAsOthers)
{
    // Attribute, text and note are made with the height 6 at 1:2, which is 3 on paper. The short
    // functions read a height and exchange one group of an object's list.
    type("ZOOM C 0,50 200\nCANNOSCALE 1:2\nANNOAUTOSCALE 4\n"
         "ATTDEF \nNUM\nNumber\n1\n0,20 6 0\nCHPROP L \nAN Y \n-BLOCK seat\n0,20\nL \n-INSERT seat\n0,40 1 1 "
         "0\n7\n"
         "(setq seat (entlast) text (entmakex '((0 . \"TEXT\") (10 0 0 0) (40 . 6) (1 . \"ab\"))))\nCHPROP L "
         "\nAN Y \n"
         "(setq note (entmakex '((0 . \"MTEXT\") (10 0 60 0) (40 . 6) (1 . \"cd\"))))\nCHPROP L \nAN Y \n"
         "CANNOSCALE 1:1\n(defun size (each) (cdr (assoc 40 (entget each))))\n"
         "(defun put (each code value / all) (setq all (entget each)) "
         "(entmod (subst (cons code value) (assoc code all) all)))\n");
    // At 1:1 the heights are those on paper, so 6 reads as 3.
    expectAnswer("(mapcar 'size (list text note (entnext seat)))", "(3.0 3.0 3.0)");
    // Changes the text of the inserted block's attribute; its height isn't touched and has to
    // survive.
    type("(put (entnext seat) 1 \"8\")\n");
    expectAnswer("(cdr (assoc 1 (entget (entnext seat))))", "\"8\"");
    // `other` is made from the list of `text` as it reads at 1:1. Then text and note get 5 and the
    // other one 4, the last through a list that names nothing but the object and its height.
    type("(setq other (entmakex (entget text)))\n(put text 40 5.0)\n(put note 40 5.0)\n"
         "(entmod (list (cons -1 other) '(40 . 4.0)))\nCANNOSCALE 1:2\n");
    // Back at 1:2 the heights set at 1:1 are doubled: 5, 5 and 4 become 10, 10 and 8. The
    // attribute kept its 3 and reads 6 again.
    expectAnswer("(mapcar 'size (list text note other (entnext seat)))", "(10.0 10.0 8.0 6.0)");
}

// The common way to learn what a command has drawn.
TEST_F(DrawingPrograms, AreWalkedThroughFromTheNewestOnWhereverThatIs)
{
    // The newest object is asked for after a circle was drawn on the sheet and the user came back
    // to the model, so the walk has to get across that change.
    type("LINE 0,0 1,1 \nCTAB Layout1\nCIRCLE 3,3 1\nMODEL\n(setq last (entlast))\nPOINT 5,5\nCOPY L  0,0 "
         "1,1 \n");
    // CONS puts each find in front, so the copy at 6,6 comes before the point at 5,5. The circle
    // at 3,3 mustn't turn up.
    expectAnswer(
        "(progn (while (setq last (entnext last)) (setq all (cons (cdr (assoc 10 (entget last))) all))) all)",
        "((6.0 6.0 0.0) (5.0 5.0 0.0))");
}

// Where a command asks for an object by a click, programs answer with a name, with a name and a
// place, or with a set of one.
TEST_F(DrawingPrograms, NameObjectsInsteadOfClicking)
{
    // A bare name tells no place, so BREAK needs both points: they may follow at once, or after
    // the option for the first point.
    for (const char* const first : {"", "\"_F\" "}) {
        newDrawing();
        type(std::string("LINE 0,0 10,0 \n(command \"BREAK\" (entlast) ") + first + "'(6 0) '(8 0))\n");
        EXPECT_EQ(linesOf(database()), (Lines{{{0, 0}, {6, 0}}, {{8, 0}, {10, 0}}}));
        EXPECT_FALSE(hasSaid("Give a point")) << first;
    }
    // A name in a list with a point stands for a click at that place, which is then the first
    // point of the break: between 9 and 10 the line goes.
    type("(command \"BREAK\" (list (entlast) '(9 0)) '(10 0))\n");
    EXPECT_EQ(linesOf(database()).back(), (PlainLine{{8, 0}, {9, 0}}));
    // OFFSET works on one object, and a set that holds just one is as good as its name.
    type(
        "ERASE ALL \nLINE 0,0 9,0 \n(command \"OFFSET\" 1 (ssadd (entlast)) \"0,5\" \"\")\n"); // a set of one
    EXPECT_EQ(lineCount(), 2u) << said();
    // A function named C:OWN is no command for COMMAND. The message has to tell how a program
    // calls it instead.
    type("(defun c:own ())\n(command \"OWN\")\n");
    EXPECT_TRUE(hasSaid("(c:own) calls it"));
    // The user would go on getting the built-in ELEV, so the definition is answered with a note.
    type("(defun c:elev ())\n");
    EXPECT_TRUE(hasSaid("ELEV is a command already"));
    type("(defun c:elev ())\n(defun c:mine ())\n(defun c:osmode ())\n"); // once is enough, and variables give
                                                                         // way
    EXPECT_FALSE(hasSaid("is a command already"));
}

// A solid's list holds its shape as bytes. These have to survive both a change of another group
// and the making of a new solid from the list.
TEST_F(DrawingPrograms, ChangeWhatHoldsBytes)
{
    type("BOX 0,0,0 1,1,0 2\n(setq e (entget (entlast)))\n");
    // The layer "new" isn't there before; naming it in the list is enough.
    expectAnswer("(cdr (assoc 8 (entmod (subst '(8 . \"new\") (assoc 8 e) e))))", "\"new\"");
    // CDR drops the first group, which names the old object. The box measures 1 by 1 by 2, so a
    // volume of 2 shows that the bytes came through whole.
    type("ERASE ALL \n(entmake (cdr e))\nMASSPROP L \nN\n");
    EXPECT_TRUE(hasSaid("Volume:                  2.0000"));
}

// Offices keep their settings in them.
TEST_F(DrawingPrograms, ChangeRecords)
{
    // A record's own data begin behind its marker. Bytes are written as pairs of hexadecimal
    // digits in small or capital letters.
    type("(setq r (entmakex '((0 . \"XRECORD\") (100 . \"ZrDbXrecord\") (1070 . 50) (310 . \"a1B2\") (40 . "
         "2.5))))"
         "\n");
    // Exchanges 50 for 100 in the middle of the data; what stands before and behind keeps its
    // order.
    type("(entmod (subst '(1070 . 100) '(1070 . 50) (entget r)))\n");
    // MEMBER gives the rest of the list from the group (280 . 1) on, and CDR leaves what the
    // program stored. The digits come back in capitals.
    expectAnswer("(cdr (member '(280 . 1) (entget r)))", "((1070 . 100) (310 . \"A1B2\") (40 . 2.5))");
    // Three digits are one and a half bytes, so the group is refused.
    expectAnswer("(entmakex '((0 . \"XRECORD\") (310 . \"A1B\")))",
                 "ENTMAKEX: (310 . \"A1B\") isn't a group, such as (8 . \"0\").");
}

TEST_F(DrawingPrograms, MakeGroupsAndDictionariesWithWhatTheyHold)
{
    // `ends` holds the groups with which both versions of the group's list begin. Members follow
    // as groups 340, and DICTADD puts the new group under a name into the dictionary of groups.
    type("LINE 0,0 9,0 \n(setq a (entlast))\nLINE 0,5 9,5 \n(setq b (entlast) ends '((0 . \"GROUP\") (100 . "
         "\"ZrDbGroup\") (71 . 1)))\n(dictadd (cdr (assoc -1 (dictsearch (namedobjdict) \"ZORV_GROUP\"))) "
         "\"PAIR\" (setq g (entmakex (append ends (list (cons 340 a) (cons 340 b))))))\nZOOM E\n");
    // The place touches just the lower line, and the group brings the other one along.
    expectAnswer("(sslength (ssget '(5 0)))", "2");
    // This list tells the members anew and leaves out the lower line, which is then selected
    // alone.
    type("(entmod (append (list (cons -1 g)) ends (list (cons 340 b))))\n");
    expectAnswer("(sslength (ssget '(5 0)))", "1");
    // A dictionary can be made together with its entries: a group 3 gives the name and the group
    // 350 behind it the object.
    type("(setq x (entmakex '((0 . \"XRECORD\") (100 . \"ZrDbXrecord\") (1 . \"data\"))))\n"
         "(setq mine (entmakex (list '(0 . \"DICTIONARY\") '(100 . \"ZrDbDictionary\") '(3 . \"one\") (cons "
         "350 "
         "x))))\n(dictadd (namedobjdict) \"MINE\" mine)\n");
    expectAnswer("(cdr (assoc 1 (dictsearch mine \"one\")))", "\"data\"");
}

// The distance of a pattern's lines depends on the pattern's definition, so the test compares it
// with the distance found first instead of with a fixed number.
TEST_F(DrawingPrograms, ChangeHatchesByTheNameAndTheScaleOfTheirPattern)
{
    type("(setq h (entmakex '((0 . \"HATCH\") (2 . \"ANSI31\") (70 . 0) (91 . 1) (92 . 2) (73 . 1) (93 . 3) "
         "(10 0 0 0) (10 9 0 0) (10 9 9 0) (41 . 1.0))))\n");
    // How often the first distance goes into the present one: 3.0000 after the scale went from 1
    // to 3.
    const char* const step = "(rtos (/ (cdr (assoc 46 (entget h))) s) 2 4)";
    type("(setq s (cdr (assoc 46 (entget h))))\n");
    // The expression above divides by S, so it has to be more than 0.
    expectAnswer("(> s 0)", "T");
    type("(entmod (subst '(41 . 3.0) (assoc 41 (entget h)) (entget h)))\n");
    expectAnswer(step, "\"3.0000\"");
    // A pattern that isn't known is refused, and the hatch isn't changed.
    expectAnswer("(entmod (subst '(2 . \"NONE\") (assoc 2 (entget h)) (entget h)))", "nil");
}

// A refused list has to leave nothing behind, neither an object nor half of one. The question for
// the newest object near the end relies on this.
TEST_F(DrawingPrograms, HearWhyNothingWasMade)
{
    // Each row has one fault, and the number has to tell its kind: 1003 for sizes and shapes that
    // can't be, 47 where something needed is left out, 1 for names that aren't found or aren't
    // allowed.
    const struct {
        const char* groups;
        int errorNumber;
    } cases[] = {{"(0 . \"CIRCEL\")", 36},
                 {"(0 . \"VIEWPORT\")", 54},
                 {"(0 . \"CIRCLE\") (10 0 0 0) (40 . -1.0)", 1003},
                 {"(0 . \"ELLIPSE\") (10 0 0 0) (11 0 0 0) (40 . 0.5)", 1003},
                 {"(0 . \"ELLIPSE\") (10 0 0 0) (11 3 0 3) (40 . 0.5)", 1003}, // its axis leaves its plane
                 {"(0 . \"HATCH\")", 1003},
                 {"(0 . \"HATCH\") (2 . \"NONE\") (70 . 0) (91 . 1) (92 . 2) (73 . 1) (93 . 3) (10 0 0 0) "
                  "(10 9 0 0) (10 9 9 0)",
                  1},
                 {"(0 . \"TEXT\") (10 0 0 0) (40 . 1.0) (41 . 0.0) (1 . \"a\")", 1003},
                 {"(0 . \"LWPOLYLINE\") (90 . 1) (10 0 0)", 47},
                 {"(0 . \"DIMENSION\") (70 . 1) (10 0 0 0)", 47},
                 {"(0 . \"DIMENSION\") (3 . \"NONE\") (70 . 1) (10 0 2 0) (13 0 0 0) (14 5 0 0)", 1},
                 {"(0 . \"MLINE\") (2 . \"NONE\") (10 0 0 0) (11 0 0 0) (11 5 0 0)", 1},
                 {"(0 . \"MTEXT\") (10 0 0 0) (1 . \"a\") (7 . \"NONE\")", 28},
                 {"(0 . \"POINT\") (10 0 0 0) (410 . \"Nowhere\")", 1},
                 {"(0 . \"ATTDEF\") (10 0 0 0) (40 . 1.0) (2 . \"A B\")", 22},
                 {"(0 . \"LINE\") (10 0 0 0) (11 1 0 0) (48 . 0.0)", 1003},
                 {"(0 . \"LAYER\") (2 . \"WALLS\") (70 . 0) (6 . \"NONE\")", 26},
                 {"(0 . \"LAYER\") (2 . \"WALLS\") (70 . 0) (62 . 999)", 27},
                 {"(0 . \"LAYER\") (70 . 0) (62 . 1)", 47},
                 // these would pass for a reference's
                 {"(0 . \"LAYER\") (2 . \"site|WALLS\") (70 . 0) (62 . 1)", 1},
                 {"(0 . \"STYLE\") (2 . \"site|TITLES\") (70 . 0) (40 . 0.0) (3 . \"txt\")", 1},
                 {"(0 . \"BLOCK\") (2 . \"site|DOOR\") (70 . 0) (10 0 0 0)", 1},
                 {"(0 . \"POINT\") (10 0 0 0) (8 . \"site|WALLS\")", 25},
                 {"(0 . \"STYLE\") (2 . \"TITLES\") (70 . 0) (40 . -1.0) (3 . \"txt\")", 1003}};
    for (const auto& each : cases) {
        type("(entmake '(" + std::string(each.groups) + "))\n");
        // The reason with its number comes first, and the program's answer, nil, in the line after
        // it.
        EXPECT_TRUE(hasSaid("(ERRNO " + std::to_string(each.errorNumber) + ").\nnil")) << each.groups;
    }
    type("(entmake '((10 0 0 0)))\n");
    EXPECT_TRUE(hasSaid("type"));
    // POLYLINE and VERTEX are kept from call to call until SEQEND closes them; what they make is
    // judged there.
    type("(entmake '((0 . \"POLYLINE\")))\n(entmake '((0 . \"VERTEX\") (10 0 0 0)))\n");
    expectAnswer("(entmake '((0 . \"SEQEND\")))", "nil"); // one vertex draws nothing
    // Nothing has come into the drawing from the rows above or from the single vertex.
    expectAnswer("(entlast)", "nil");
    // A layer that isn't known is made along with the object, with the usual linetype.
    type("(entmake '((0 . \"CIRCLE\") (10 0 0 0) (40 . 1.0) (8 . \"NEW\")))\n");
    expectAnswer("(cdr (assoc 6 (tblsearch \"LAYER\" \"NEW\")))", "\"Continuous\"");
    expectAnswer("(entmod (append (entget (entlast)) '((77 . 1))))", "nil"); // which circles don't have
}

// Texts, points in lists and "" for Enter answer a command, in one call or in several. A command
// that a call leaves unfinished goes on waiting, for the program or for the user.
TEST_F(DrawingPrograms, AnswerCommandsBitByBit)
{
    type("(command \"LINE\" \"0,0\" '(1 1) \"\")\n");
    EXPECT_EQ(lineCount(), 1u);
    // In one program, and from prompt to prompt
    type("(progn (command \"LINE\") (foreach p '((0 0) (5 0) (5 5)) (command p)) (command \"\"))\n");
    EXPECT_EQ(lineCount(), 3u);
    // The program ends here and its command doesn't, so the user sees the command's own question.
    type("(command \"LINE\" \"9,9\")\n");
    EXPECT_EQ(prompt(), "Next point or [Undo]: ");
    // The user gives one point and the next program two more. That makes three lines, six with
    // those before.
    type("8,8\n(foreach p '((7 7) (6 7)) (command p))\n");
    EXPECT_EQ(lineCount(), 6u);
    type("(command \"\")\n");
    EXPECT_EQ(prompt(), "Command: ");
    // The user answers in between, or gives up: then the program ends with its command
    type("(command \"LINE\" \"0,0\" pause \"\")\n4,4\n");
    EXPECT_EQ(lineCount(), 7u);
    // A command typed with an apostrophe runs in between. PAUSE has to go on waiting until 4,4
    // comes.
    type("(command \"LINE\" \"0,0\" pause \"\")\n'ZOOM\n0.9x\n4,4\n"); // which is no answer
    EXPECT_EQ(lineCount(), 8u);
    type("(command \"LINE\" \"0,0\" pause \"\")\n(list (+ 2 3) 5)\n"); // a program can answer as well
    EXPECT_EQ(lineCount(), 9u);
    // `reached` is set behind the pause, so it tells whether the program went on after the user
    // gave up.
    type("(setq reached nil)\n(progn (command \"LINE\" \"0,0\" pause) (setq reached t))\n");
    cancel();
    expectAnswer("!reached", "nil");
    // A first point alone draws nothing.
    EXPECT_EQ(lineCount(), 9u);
}

// An expression can be an answer, but not a part of one: a text such as "!x,5" mixes both.
TEST_F(DrawingPrograms, GiveWholePointsOnly)
{
    type("(setq x 3)\nLINE\n0,0\n");
    // After each refusal the command still has its first point and asks for the next.
    for (const char* const part : {"(+ 1 2),5", "(+ 1 2)5", "!x,5", "!x<45"}) {
        said();
        type(std::string(part) + "\n");
        EXPECT_TRUE(hasSaid("An expression has to give the whole point")) << part;
        EXPECT_TRUE(prompt().starts_with("Next point")) << part;
    }
    // The list is a whole point, 3,5. The empty line ends the command.
    type("(list x 5)\n\n");
    EXPECT_EQ(linesOf(database()), (Lines{{{0, 0}, {3, 5}}}));
}

// Parts of the program call functions of the user by a prefix and a name, and need to know whether
// there is such a function.
TEST_F(DrawingPrograms, AreCalledByTheNamesThatApplicationsGive)
{
    type("(defun S::COUNT () (setq counted 7))\n");
    // Prefix and name together make S::COUNT. The answer says whether that is defined.
    const auto queue = [](const wchar_t* name) {
        return GetActiveCmdThroat()->CheckAndQueueBagCmd(L"S::", name, BCEcho::Expression, false);
    };
    EXPECT_FALSE(queue(L"NOTHING"));
    EXPECT_TRUE(queue(L"COUNT"));
    // The call was merely queued. The next input lets it run.
    type("\n");
    expectAnswer("!counted", "7");
}

// Functions written in C++ get values from list programs here and hand some back.
TEST_F(DrawingPrograms, GiveModulesNothingThatTheseWouldMistake)
{
    // The number joins the two halves: ZREDDEFUN gives it a name, ZREDREGFUNC the code. 9 echoes
    // its arguments, 10 opens an object.
    inCommand([] {
        zredDefun(L"echo", 9);
        zredDefun(L"hold", 10);
        zredRegFunc(
            [] {
                // Opens the model and leaves without closing it, on purpose: this has to be
                // noticed when the function returns.
                ZrDbObject* held = nullptr;
                const ZrDbObjectId id = zrDocManagerPtr()->curDocument()->database()->modelSpaceId();
                return int{zrdbOpenObject(held, id, ZrDb::kForRead) == Zorv::eOk};
            },
            10);
        zredRegFunc([] { return int{zredRetList(zredGetArgs()) == ListStatus::Normal}; }, 9);
    });
    expectAnswer("(echo 1 T nil '(8 . \"0\"))", "(1 T nil (8 . \"0\"))");
    // A symbol isn't among the values that go over to a module, so the call is refused.
    expectAnswer("(echo 1 'a)", "ECHO can't take these values.");
    type("(hold)\n");
    EXPECT_TRUE(hasSaid("HOLD has left objects open: 1."));
}

// A program that waits for an answer has to end when its drawing closes, and the next drawing has
// to work as if it hadn't been there.
TEST_F(DrawingPrograms, EndWithTheirDrawing)
{
    // The four ways to wait: a question for a point, one for a keyword, a pause in a command, and
    // a question inside a command that the user began.
    for (const char* waiting : {"(getpoint \"P: \")", "(getkword \"K: \")",
                                "(command \"LINE\" \"0,0\" pause)", "LINE\n(getpoint \"P: \")"}) {
        type(std::string(waiting) + "\n");
        close();
        newDrawing();
        expectAnswer("(+ 1 2)", "3");
    }
    // The program closes its own drawing and then makes a point. That point mustn't land in
    // whichever drawing comes next.
    type("(progn (command \"CLOSE\" \"Y\") (entmake '((0 . \"POINT\") (10 0 0 0))))\n");
    newDrawing();
    expectAnswer("(entlast)", "nil");
}

// An unknown name doesn't end a program, unlike an answer that a command refuses.
TEST_F(DrawingPrograms, GoOnBehindCommandsThatNobodyKnows)
{
    // P gets its value behind three calls with unknown names, at the beginning, in the middle and
    // before a known one.
    type("(progn (command \"HOUSE\") (command \"REGEN\" \"BARN\") (command \"HUT\" \"REGEN\") (setq p 5))\n");
    expectAnswer("!p", "5");
    // What follows an unknown name in the same call is dropped. Taken as commands, "E" and "ALL"
    // would erase the point.
    type("POINT 1,1\n(command \"HOUSE\" \"E\" \"ALL\" \"\")\n"); // whose answers are no commands
    expectAnswer("(sslength (ssget \"_X\"))", "1");
}

// Had the program gone on, its next texts would answer a question for which they weren't meant.
TEST_F(DrawingPrograms, EndWhenACommandRefusesAnAnswer)
{
    // "abc" is no radius. "LINE" behind it mustn't be tried as one, nor begin a command of its
    // own.
    type("(setq reached nil)\n(progn (command \"CIRCLE\" \"5,5\" \"abc\" \"LINE\" \"0,0\" \"9,0\" \"\") "
         "(setq reached t))\n");
    EXPECT_TRUE(hasSaid("COMMAND: The command couldn't do that"));
    EXPECT_EQ(prompt(), "Command: ");
    // Neither the end of the program was reached nor anything drawn.
    expectAnswer("(list reached (entlast))", "(nil nil)");
    type("(progn (command \"-VIEW\" \"R\" \"Missing\") (setq reached t))\n"); // it ends, and asks no more
    EXPECT_TRUE(hasSaid("COMMAND: The command couldn't do that: ")) << said();
    expectAnswer("!reached", "nil");
    // TRY-CALL catches the failure, so the program goes on. By then the command has to be closed,
    // or "LINE" would be taken for the name of a view.
    type("(progn (try-call 'command '(\"-VIEW\" \"R\" \"Missing\")) (command \"LINE\" \"0,0\" \"1,1\" "
         "\"\"))\n");
    EXPECT_EQ(lineCount(), 1u) << "the view's name is asked no more";
    // A mistake of the user at a pause is another matter: the question comes again and the program
    // waits on.
    type("(command \"LINE\" \"0,0\" pause \"\")\nabc\n4,4\n"); // the user may try again
    EXPECT_EQ(lineCount(), 2u);
}

// What comes next would do it to what was selected before.
TEST_F(DrawingPrograms, EndWhereASelectionFindsNothing)
{
    // Makes the line the previous selection, which "P" below would erase if the program didn't end
    // at its SELECT.
    type("LINE 0,0 9,9 \nSELECT ALL\n\n");
    // Ways to find nothing: by the name of a group, a window, a fence, a single place, nil and an
    // empty set.
    const std::pair<const char*, const char*> rows[] = {
        {"\"G\" \"Missing\"", "No group has that name."},
        {"\"W\" \"50,50\" \"60,60\"", "Nothing lies there."},
        {"\"F\" \"50,50\" \"60,60\" \"\"", "Nothing lies there."},
        {"\"50,50\"", "Nothing lies there."},
        {"nil", "Nothing lies there."},
        {"(ssadd)", "Nothing lies there."}};
    // The outcome mustn't depend on whether commands are echoed.
    for (const int echo : {1, 0})
        for (const auto& [answers, reason] : rows) {
            set(L"CMDECHO", echo);
            type("(progn (command \"SELECT\" " + std::string(answers) +
                 " \"\") (command \"ERASE\" \"P\" \"\"))\n");
            // In silence the reason has to be told. With the echo on, this line asks for nothing.
            EXPECT_TRUE(echo || hasSaid(reason)) << answers;
            // The line is still there, so ERASE wasn't reached.
            EXPECT_EQ(lineCount(), 1u) << echo << answers;
        }
    // Three calls that find nothing at some point and still don't end the program: ERASE with an
    // empty window, MOVE whose window is empty but whose "ALL" isn't, and a second ERASE when all
    // has gone.
    type("(setq reached nil)\n(progn (command \"ERASE\" \"W\" \"50,50\" \"60,60\" \"\") (command \"MOVE\" "
         "\"W\" \"50,50\" \"60,60\" \"ALL\" \"\" \"0,0\" "
         "\"1,0\") "
         "(command \"ERASE\" \"ALL\" \"\" \"ERASE\" \"ALL\" \"\") (setq reached t))\n");
    expectAnswer("!reached", "T"); // another way found some, and there is nothing left to be done
    set(L"CMDECHO", 1);
}

// A locked layer refuses changes. A program that names an object there has to end, whether or not
// the echo is on.
TEST_F(DrawingPrograms, EndAlsoInSilenceWhereACommandMayTouchNothing)
{
    // The line is drawn before its layer is locked, and E keeps its name for the three commands.
    type("LINE 0,0 9,9 \n(setq e (entlast))\n-LAYER LO 0\n\n");
    for (const int echo : {1, 0})
        for (const char* const answers :
             {"\"ERASE\" e \"\"", "\"MOVE\" e \"\" \"0,0\" \"5,0\"", "\"BREAK\" (list e '(1 1 0)) \"2,2\""}) {
            set(L"CMDECHO", echo);
            // Drops what the round before said, so that its message about the layer can't count
            // for this one.
            said();
            type("(setq reached nil)\n(progn (command " + std::string(answers) + ") (setq reached t))\n");
            EXPECT_TRUE(hasSaid("on a locked layer")) << echo << answers;
            EXPECT_EQ(prompt(), "Command: ");
            expectAnswer("!reached", "nil");
        }
    // Now there is a second line on a layer that isn't locked.
    type("-LAYER M FREE\n\nLINE 0,0 5,5 \n");
    said();
    // Copying takes one of the two and leaves the other out. That is told, but it doesn't end the
    // program.
    type("(progn (command \"COPYCLIP\" (ssget \"X\") \"\") (setq reached t))\n");
    EXPECT_TRUE(hasSaid("One object is on a locked layer.\n")) << "though the other one is copied";
    expectAnswer("!reached", "T");
    // With the layer unlocked, the reason is another one: a line has no parts into which it could
    // fall.
    type(
        "-LAYER U 0\nS 0\n\n(setq reached nil)\n(progn (command \"EXPLODE\" \"L\" \"\") (setq reached t))\n");
    EXPECT_TRUE(hasSaid("can't be exploded")); // told among what programs hear in silence
    expectAnswer("!reached", "nil");
    set(L"CMDECHO", 1);
}

// What they haven't found can be no answer, and the next one isn't meant in its place.
TEST_F(DrawingPrograms, EndWhereAnAnswerIsNil)
{
    // Each program with the value that `reached` has afterwards. Where nil stands for a needed
    // answer, the program ends at that command. Where it cancels like Escape, or there was nothing
    // to do, it goes on.
    const std::pair<const char*, const char*> rows[] = {
        {"(command \"CHPROP\" nil \"\" \"C\" 1 \"\")", "nil"}, // "C" would be CIRCLE
        {"(command \"CHPROP\") (command nil \"\" \"C\" 1 \"\")", "nil"},
        {"(command \"COPY\" \"ALL\" \"\" nil \"5,5\" \"\")", "nil"},
        {"(command \"CIRCLE\" \"0,0\" nil)", "nil"},
        {"(command \"TEXT\" \"0,0\" 1 0 nil)", "nil"},
        {"(command \"EXPLODE\" nil \"\")", "nil"},
        {"(command \"ERASE\" nil \"\")", "T"}, // nothing is left to be done
        {"(command nil \"ZOOM\" \"E\" nil)", "T"},
        {"(command \"LINE\" \"0,0\" \"1,1\" nil)", "T"}}; // as Escape ends it
    type("LINE 0,0 9,9 \n");
    for (const auto& [program, reached] : rows) {
        type("(setq reached nil)\n(progn " + std::string(program) + " (setq reached t))\n");
        // Whichever way it went, no command is left waiting, or the next row would be typed into
        // it.
        EXPECT_EQ(prompt(), "Command: ") << program;
        expectAnswer("!reached", reached);
    }
    // The first line and the one from the last row, which was complete before nil ended its
    // command. The others have drawn and copied nothing.
    expectAnswer("(sslength (ssget \"X\"))", "2");
}

// A program may give up a command that the user began, but not feed it with answers.
TEST_F(DrawingPrograms, CancelWhatTheUserHasBegun)
{
    // (command) without arguments stands for Escape. It is repeated as long as a command is
    // active, since one may run inside another.
    type("LINE 0,0 5,5\n(progn (while (> (getvar \"CMDACTIVE\") 0) (command)) (setq reached 7))\n");
    EXPECT_EQ(prompt(), "Command: ");
    expectAnswer("!reached", "7");
    // "CIRCLE" would otherwise be taken for the next point of the user's LINE. The call is refused
    // and the user's command waits as before.
    type("LINE 0,0\n(command \"CIRCLE\" \"1,1\" 5)\n");
    EXPECT_TRUE(hasSaid("only commands that programs have begun"));
    EXPECT_EQ(prompt(), "Next point or [Undo]: ");
    cancel();
    // The one line comes from the beginning of the test.
    EXPECT_EQ(lineCount(), 1u);
}

TEST_F(DrawingPrograms, FindDictionariesByTheNamesThatTheyRead)
{
    // Collects the names of a dictionary's entries, its groups 3. MAPCAR gives a list of one for
    // each of these and nil for the others, and APPEND joins them and drops the nils.
    type("(defun keys (d) (apply 'append (mapcar '(lambda (g) (if (= 3 (car g)) (list (cdr g)))) d)))\n");
    expectAnswer("(keys (dictsearch (namedobjdict) \"ZORV_LAYOUT\"))", "(\"Model\" \"Layout1\")");
    // Asks for each name that the main dictionary lists. One that isn't found stays in `missing`.
    type("(setq missing nil)\n(foreach k (keys (entget (namedobjdict))) (if (not (dictsearch (namedobjdict) "
         "k)) "
         "(setq missing k)))\n");
    expectAnswer("!missing", "nil");
    expectAnswer("(dictsearch (namedobjdict) \"OFFICE_LAYOUT\")", "nil");
}

// Old programs give EXPLODE one object and no Enter, others end the selection with "". Both have
// to end the command.
TEST_F(DrawingPrograms, ExplodeWithAndWithoutAnEmptyAnswer)
{
    for (const char* end : {"", " \"\""}) {
        type("PLINE 0,0 1,1 2,0 \n(command \"EXPLODE\" (entlast)" + std::string(end) + ")\n");
        EXPECT_EQ(prompt(), "Command: ") << end;
    }
    // Two polylines of two segments each.
    EXPECT_EQ(lineCount(), 4u);
    // With several objects the selection goes on until "", so the second name isn't mistaken for a
    // command.
    type("PLINE 0,0 1,1 2,0 \n(setq a (entlast))\nPLINE 0,5 1,6 2,5 \n(command \"EXPLODE\" a (entlast) "
         "\"\")\n");
    EXPECT_EQ(lineCount(), 8u) << "several, too";
    // Without "" the command has to be done when the call returns: the newest object is then one
    // of the two parts, and 8 + 2 - 1 = 9 lines remain.
    type("PLINE 0,0 1,1 2,0 \n(progn (command \"EXPLODE\" (entlast)) (setq new (entlast)) (command \"ERASE\" "
         "new "
         "\"\"))\n");
    EXPECT_EQ(lineCount(), 9u) << "the newest object is a part at once";
}

// "_N" declines to be asked about each name. Programs that leave it out get no question, and for
// those that give it, it mustn't end up as an unknown command.
TEST_F(DrawingPrograms, PurgeWithAndWithoutTheWishNotToBeAsked)
{
    for (const char* end : {"", " \"_N\""}) {
        type("-LAYER N SPARE\n\n(command \"-PURGE\" \"_LA\" \"*\"" + std::string(end) + ")\n");
        EXPECT_FALSE(hasSaid("Unknown command")) << end;
        expectAnswer("(tblsearch \"LAYER\" \"SPARE\")", "nil");
    }
}

// The line that a program gives is the whole text: TEXT ends behind it and doesn't ask for a
// second one, whichever way the user writes texts.
TEST_F(DrawingPrograms, GiveTextOneLine)
{
    for (const int writesInPlace : {0, 1}) {
        set(L"IPEMODE", writesInPlace);
        type("(command \"TEXT\" \"0,0\" 1 0 \"as wide\")\n");
        EXPECT_EQ(prompt(), "Command: ");
        // The space belongs to the text and doesn't end the answer.
        expectAnswer("(cdr (assoc 1 (entget (entlast))))", "\"as wide\"");
        type("ERASE L\n\n");
    }
    set(L"IPEMODE", 0);
}

// With the echo off, a program's own dialogue is hidden. Questions that wait for the user, and
// mistakes, have to be seen.
TEST_F(DrawingPrograms, AskTheUserAlsoInSilence)
{
    set(L"CMDECHO", 0);
    type("(command \"CIRCLE\" pause 5)\n");
    EXPECT_TRUE(prompt().starts_with("Center")) << prompt();
    said();
    type("1,1\n");
    EXPECT_FALSE(hasSaid("Radius")) << "which the program answers";
    // The program ends while LINE waits, so the question is the user's now and has to appear.
    type("(command \"LINE\" \"0,0\")\n");
    EXPECT_TRUE(prompt().starts_with("Next point")) << prompt();
    cancel();
    for (const auto& [answers, told] : {std::pair("\"LINE\" \"0,0\" \"abc\" \"\"", "abc: Give a point"),
                                        {"\"NOSUCH\"", "Unknown command \"NOSUCH\""}}) {
        type("(command " + std::string(answers) + ")\n");
        EXPECT_TRUE(hasSaid(told)) << told;
    }
    set(L"CMDECHO", 1);
}

// Commands that did their work in part say so even with the echo off.
TEST_F(DrawingPrograms, TellAlsoInSilenceWhatIsOutdatedOrLeftOut)
{
    set(L"ATTREQ", 0);
    // PIPE makes an attribute's definition with the given text and answers with its name, which
    // -BLOCK takes as the selected object. The inserted block keeps "1168". The two boxes overlap,
    // for the union below.
    type("(defun pipe (long) (entmakex (list '(0 . \"ATTDEF\") '(10 0 0 0) '(40 . 4) (cons 1 long) "
         "'(2 . \"LENGTH\") '(3 . \"Length\") '(70 . 0))))\n"
         "(command \"-BLOCK\" \"PIPE\" '(0 0) (pipe \"1168\") \"\")\n"
         "(command \"-INSERT\" \"PIPE\" '(0 0) 1 1 0)\nBOX 0,0 5,5 5\nBOX 3,3 9,9 5\n");
    set(L"CMDECHO", 0);
    said();
    // Defines the block anew with "1191". The one that is already inserted keeps its old text, and
    // that is what gets counted.
    type("(command \"-BLOCK\" \"PIPE\" \"Yes\" '(0 0) (pipe \"1191\") \"\")\n");
    EXPECT_TRUE(hasSaid("keep their texts: 1"));
    // The boxes can be joined and the inserted block can't.
    type("(command \"UNION\" \"ALL\" \"\")\n");
    EXPECT_TRUE(hasSaid("Left out: 1"));
    // The plane at the height 2 cuts the joined solid, which reaches from 0 to 5, and misses the
    // new box that begins at 20.
    type("BOX 0,0,20 5,5,20 5\n(command \"SLICE\" \"ALL\" \"\" \"XY\" \"0,0,2\" \"B\")\n");
    EXPECT_TRUE(hasSaid("doesn't cut: 1"));
    // The circle becomes a solid; a text is neither curve nor region.
    type("ERASE ALL\n\nCIRCLE 0,0 5\nTEXT 40,0 5 0 A\n\n(command \"EXTRUDE\" \"ALL\" \"\" "
         "5)\n");
    EXPECT_TRUE(hasSaid("No curves or regions, left out: 1"));
    // The place 0,5 lies on the circle, so the boundary goes and its hatch stays.
    type("ERASE ALL\n\nCIRCLE 0,0 5\n-HATCH S L \n\n(command \"ERASE\" \"0,5\" \"\")\n");
    EXPECT_TRUE(hasSaid("lost its boundary"));
    // One object with parts and one without.
    type("ERASE ALL\n\nLINE 0,0 5,5 \nPLINE 0,0 1,1 2,0 \n(command \"EXPLODE\" \"ALL\" \"\")\n");
    EXPECT_TRUE(hasSaid("exploded: 1"));
    // Two of the lines meet at 5,5. The third, from 20 to 30, touches neither.
    type("ERASE ALL\n\nLINE 0,0 5,5 \nLINE 5,5 9,5 \nLINE 20,0 30,0 \n(command \"JOIN\" \"5,5\" \"ALL\" "
         "\"\")\n");
    EXPECT_TRUE(hasSaid("left as they were: 1"));
    // The last segment is 0.1 long. The corner at 9,0 takes a radius of 2, the one at 9,9 has no
    // room for it.
    type("(command \"PLINE\" \"0,0\" \"9,0\" \"9,9\" \"8.9,9\" \"\")\n(setvar \"FILLETRAD\" 2)\n"
         "(command \"FILLET\" \"P\" (entlast))\n");
    EXPECT_TRUE(hasSaid("without room for it: 1"));
    set(L"CMDECHO", 1);
}

// A program may hand the command over to the user and go on when it is finished.
TEST_F(DrawingPrograms, LetTheUserFinishACommand)
{
    // Each round passes one answer of the user on, whatever it is. The loop ends when the user's
    // Enter has ended the command.
    type("(progn (command \"LINE\" \"0,0\") (while (> (getvar \"CMDACTIVE\") 0) (command pause)))\n");
    type("1,1\n2,2\n\n");
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(lineCount(), 2u);
    // (princ) at the end keeps the program's value from being shown behind the message.
    type("(progn (command \"LINE\" \"0,0\") (princ \"Your turn\") (princ))\n");
    EXPECT_EQ(prompt(), "Next point or [Undo]: ");
    type("\n");
}

// The program's question has to survive what the user does in between, by a typed command or by a
// key.
TEST_F(DrawingPrograms, AskWhileTheUserRunsOtherCommands)
{
    type("(setq p (getpoint \"Where: \"))\n'ORTHO\nOFF\n");
    EXPECT_EQ(prompt(), "Where: ");
    for (const char* const state : {"<Ortho on>", "<Ortho off>"}) {
        // F1 + 7 is F8, which switches ORTHOMODE. The prompt tells the new state and stays the
        // program's.
        key(zr::Key::F1 + 7);
        EXPECT_NE(prompt().find(state), std::string::npos) << prompt(); // no "Command: " while it waits
    }
    type("4,4\n");
    expectAnswer("!p", "(4.0 4.0 0.0)");
}

// With an apostrophe, a function named C:HERE runs while LINE waits for its first point.
TEST_F(DrawingPrograms, DefineCommandsThatRunInsideOthers)
{
    type("(defun c:here () (setq p (getpoint \"Here: \")) 7)\nLINE\n'HERE\n");
    EXPECT_EQ(prompt(), "Here: ");
    type("4,4\n");
    EXPECT_EQ(prompt(), "First point: "); // 7 is no answer to it
    // Draws one line, ends LINE and presses Enter once more. That repeats LINE and not HERE, which
    // merely ran inside it.
    type("1,1\n2,2\n\n\n");
    EXPECT_EQ(prompt(), "First point: "); // Enter repeats LINE
    cancel();
    expectAnswer("!p", "(4.0 4.0 0.0)");
}

// Whatever such a command draws with commands of its own is undone by one U.
TEST_F(DrawingPrograms, DefineCommandsThatAreOneStep)
{
    type("LINE 0,0 1,0 \n");
    // Asks for a point and draws three lines from it, each 1 long with a gap of 1, since P moves
    // on by 2.
    type("(defun c:fence (/ p) (setq p (getpoint \"From? \")) (repeat 3 (command \"LINE\" p "
         "(polar p 0 1) \"\") (setq p (polar p 0 2))) (princ))\n");
    type("FENCE\n");
    EXPECT_EQ(prompt(), "From? ");
    type("0,5\n");
    // Three new ones beside the line from the beginning.
    EXPECT_EQ(lineCount(), 4u);
    said();
    // The calculation stands between the command and U. Had it become a step, U would take back
    // nothing visible and FENCE would stay.
    type("(+ 1 2)\nU\n"); // who only calculates leaves no step
    EXPECT_TRUE(hasSaid("FENCE"));
    EXPECT_EQ(lineCount(), 1u);
    type("FENCE\n");
    key(zr::Key::Escape);
    EXPECT_TRUE(hasSaid("Cancelled.\n"));
    newDrawing();
    type("FENCE\n");
    EXPECT_TRUE(hasSaid("Unknown command \"FENCE\"")); // each drawing has its own
}

// A program's own *error* has to hear how it ended, while its local variables still have their
// values and while it can still run commands.
TEST_F(DrawingPrograms, TidyUpBehindThemselves)
{
    // *error* is local, so it applies while TIDY runs. It first closes open commands, since
    // "POINT" would otherwise be an answer to them, then draws a point, restores OSMODE from OLD
    // and keeps the message. If nothing went wrong, `told` would be "no".
    type("(defun c:tidy (/ *error* old) (defun *error* (m) (while (> (getvar \"CMDACTIVE\") 0) (command)) "
         "(command \"POINT\" \"9,9\") (setvar \"OSMODE\" old) (setq told m)) "
         "(setq old (getvar \"OSMODE\")) (setvar \"OSMODE\" 0) (eval what) (setq told \"no\"))\n");
    // What TIDY evaluates, and the message that *error* gets: the user's Escape at a question and
    // at a pause, a mistake while LINE is open, and (exit).
    for (const auto& [what, told] :
         {std::pair("(getpoint)", "\"Cancelled\""),
          {"(command \"LINE\" \"0,0\" pause)", "\"Cancelled\""},
          {"(progn (command \"LINE\" \"0,0\") (car 5))", "\"In C:TIDY: CAR: 5 isn't a list\""},
          {"(exit)", "\"\""}}) {
        set(L"OSMODE", 37);
        type("(setq told nil what '" + std::string(what) + ")\nTIDY\n");
        // Two of the four wait for the user and need the key. The others have ended by themselves.
        if (prompt() != "Command: ")
            key(zr::Key::Escape);
        // The newest object is the point, so the command inside *error* worked.
        expectAnswer("(list told (cdr (assoc 0 (entget (entlast)))))",
                     "(" + std::string(told) + " \"POINT\")");
        EXPECT_EQ(variable<int>(L"OSMODE"), 37) << what;
        type("ERASE ALL\n\n");
    }
}

// A hundred commands that take long are few steps of a program.
TEST_F(DrawingPrograms, EndBetweenTheirCommandsWhenTheUserWants)
{
    // A user who presses Escape whenever a command ends. With so much time spent in commands, a
    // program that looked for the key after a number of its own steps would notice it late.
    struct Impatient : ZrEditorReactor {
        void commandEnded(const wchar_t*) override
        {
            GetActiveCmdThroat()->set_brkflg(1);
            zr::sleep(300);
        }
    } user;
    ZrEditorImp::zrEditorObj()->addReactor(&user);
    type("(repeat 9 (command \"LINE\" \"0,0\" \"1,1\" \"\"))\n");
    // The reactor is a local variable, so it has to be taken off the list before the test leaves
    // it.
    ZrEditorImp::zrEditorObj()->removeReactor(&user);
    // At most two of the nine rounds were drawn.
    EXPECT_LT(lineCount(), 3u);
    EXPECT_TRUE(hasSaid("Cancelled"));
    EXPECT_EQ(prompt(), "Command: ");
}

// A command that a failed program began would take the user's next input for answers.
TEST_F(DrawingPrograms, LeaveNoCommandOpenWhenTheyFail)
{
    type("(progn (command \"LINE\" \"0,0\" \"1,1\") (car 5))\n");
    EXPECT_TRUE(hasSaid("CAR: 5 isn't a list"));
    EXPECT_EQ(prompt(), "Command: ");
    // (command) gives up the program's own LINE, so "CIRCLE" begins a command.
    type("(progn (command \"LINE\" \"0,0\" \"1,1\") (command) (command \"CIRCLE\" \"0,0\" 1))\n");
    expectAnswer("(cdr (assoc 0 (entget (entlast))))", "\"CIRCLE\"");
    type("LINE\n(car 5)\n");
    EXPECT_EQ(prompt(), "First point: ") << "which the user has begun himself";
}

// Goes through where LOAD looks for files, which it refuses and what it answers. Settings, search
// paths and the file in the program's folder are put back at the end, since they outlive the
// drawing.
TEST_F(DrawingPrograms, LoadFilesThatTheUserTrusts)
{
    const TemporaryFolder folder;
    const std::string path = (folder / "walls.lsp").string();
    // The file's last form gives 5, which LOAD answers when it is let through.
    std::ofstream(path)
        << "(defun *error* (text) (princ (strcat \"told: \" text \"\\n\")))\n(setq walls 5)\n";
    set(L"SECURELOAD", 2);
    type("(load \"" + path + "\")\n");
    EXPECT_TRUE(hasSaid("isn't in a trusted folder"));
    const std::string link = (folder / "parts.lsp").string();
    // The link lies in the same folder under another name. The message has to tell where it leads,
    // since that is the file that would run.
    std::filesystem::create_symlink(path, link);
    type("(load \"" + link + "\")\n");
    EXPECT_TRUE(hasSaid(link + ", which leads to " + path + ", isn't in a trusted folder"));
    set(L"SECURELOAD", 0);
    expectAnswer("(load \"" + path + "\")", "5");
    // The file's *error* is in force now and words the report.
    type("(car 7)\n");
    EXPECT_TRUE(hasSaid("told: CAR: 7 isn't a list\n"));
    // The first list isn't closed, and it swallows the second. *error* is cleared before, so that
    // the usual report comes.
    std::ofstream(path) << "(setq a 1\n(setq b 2)\n";
    type("(setq *error* nil)\n(load \"" + path + "\")\n");
    EXPECT_TRUE(hasSaid("line 1: the list that begins here has no end"));
    // The second argument is the answer when nothing can be loaded, instead of a failure.
    expectAnswer("(load \"missing\" 8)", "8");
    // The file has no ending, and it lies in the folder into which the drawing is saved next. By
    // its bare name it mustn't be loaded.
    std::ofstream(folder / "roof") << "(setq roof 1)";
    type("SAVEAS\n\n" + (folder / "plan.dwg").string() + "\n");
    expectAnswer("(load \"roof\" 8)", "8"); // it came with the drawing, whatever it ends in
    const std::string start = zr::toUtf8(zr::installFolder()) + "/start";
    // A file beside the program itself that is no list program. Asking for "start" has to pass it
    // by.
    std::ofstream(start) << "exec 5";
    expectAnswer("(load \"start\" 8)", "8"); // no list program
    std::filesystem::remove(start);
    // Both folders join the search path in this order. The first has hut.lsp and the second a file
    // named just hut, so 5 tells which was taken.
    const TemporaryFolder ours, others;
    std::ofstream(ours / "hut.lsp") << "(setq hut 5)";
    std::ofstream(others / "hut") << "(setq hut 6)";
    for (const TemporaryFolder* const each : {&ours, &others})
        MainSearchPath::AppendSearchPath((*each / "").wstring().c_str());
    expectAnswer("(load \"hut\")", "5");
    for (const TemporaryFolder* const each : {&ours, &others})
        MainSearchPath::RemoveSearchPath((*each / "").wstring().c_str());
    set(L"SECURELOAD", 1);
}

// Who writes for users of other languages finds what only works in his own.
TEST_F(DrawingPrograms, AreToldOfLocalNames)
{
    set(L"GLOBCHECK", 1);
    // The name lacks the underscore that marks the global one. It is told, and the command still
    // begins.
    type("(command \"LINE\")\n");
    EXPECT_TRUE(hasSaid("isn't global: LINE"));
    // An option without the underscore does end the program, so no circle is drawn.
    type("(command \"_CIRCLE\" \"0,0\" \"D\" 4)\n");
    EXPECT_TRUE(hasSaid("need their global name: _D"));
    expectAnswer("(entlast)", "nil");
    type("(command \"_CIRCLE\" \"0,0\" \"_D\" 4)\n");
    // "_D" asks for the diameter, and 4 gives the radius 2.
    expectAnswer("(cdr (assoc 40 (entget (entlast))))", "2.0");
    set(L"GLOBCHECK", 0);
}

// Each row has one mistake, and the message has to name the variable, function or limit at fault.
TEST_F(DrawingPrograms, TellWhatTheyCantDo)
{
    // In the last row ALL holds on to every set, so none is given back and the 129th is one too
    // many.
    const struct {
        const char *expression, *told;
    } cases[] = {
        {"(setvar \"NOSUCH\" 1)", "There is no variable NOSUCH"},
        {"(setvar \"DWGNAME\" \"x\")", "DWGNAME can only be read"},
        {"(setvar \"ORTHOMODE\" 5)", "ORTHOMODE takes numbers from 0 to 1"},
        {"(mapcar 'nofun '(1 2))", "There is no function NOFUN"},
        {"(command 'a)", "COMMAND takes texts"},
        {"(command \"_LINE\" '(1 2 0 3))", "COMMAND takes texts"},
        {"(command \"OPEN\" \"/nowhere/a.dwg\")", "A list program stays in its drawing"},
        {"(ssget \"_X\" '((5 . \"2F\")))", "SSGET: a filter doesn't take handles"},
        {"(ssget \"_X\" '((-4 . \"<NOT\") (8 . \"0\")))", "SSGET: the filter isn't complete"},
        {"(progn (setq all nil) (repeat 129 (setq all (cons (ssadd) all))))", "There are 128 selection sets"},
    };
    for (const auto& each : cases) {
        type(std::string(each.expression) + "\n");
        EXPECT_TRUE(hasSaid(each.told)) << each.expression;
    }
}

// ":$" lets the program replace the two questions of a selection, the one for adding and the one
// for removing.
TEST_F(DrawingPrograms, AskForObjectsInTheirOwnWords)
{
    type("POINT 1,1\n(sslength (ssget \":$\" '(\"Walls: \" \"Not these: \")))\n");
    EXPECT_EQ(prompt(), "Walls: ");
    // R switches from adding to removing, and with it from the first text to the second.
    type("ALL\nR\n");
    EXPECT_EQ(prompt(), "Not these: ");
    type("\n");
    EXPECT_TRUE(hasSaid("\n1\n"));
    // Texts without ":$", and ":$" with numbers in the place of texts.
    for (const char* wrong :
         {"(ssget '(\"a\" \"b\"))", "(ssget \":$\" '(0 0))"}) { // each for the other's place
        type(std::string(wrong) + "\n");
        EXPECT_TRUE(hasSaid("SSGET takes a way to select")) << wrong;
    }
}

// SSDEL answers with the set itself, so the call can stand where a command takes a selection: two
// points go and the one taken out stays.
TEST_F(DrawingPrograms, GiveCommandsTheSetThatIsLeft)
{
    type("POINT 1,1\n(setq kept (entlast))\nPOINT 2,2\nPOINT 3,3\n"
         "(command \"_ERASE\" (ssdel kept (ssget \"_X\")) \"\")\n");
    expectAnswer("(equal (ssname (ssget \"_X\") 0) kept)", "T");
    expectAnswer("(sslength (ssget \"_X\"))", "1");
    // The empty set doesn't hold the object, so there is nothing to remove.
    expectAnswer("(ssdel kept (ssadd))", "nil");
}

TEST_F(DrawingPrograms, AnswerWithWhatTheyFindOnAllSheets)
{
    // One point in the model and one on each of two sheets. "_X" looks everywhere, not just where
    // the user draws.
    type("POINT 1,1\n-LAYOUT S Layout1\nPOINT 2,2\n-LAYOUT N Other\n-LAYOUT S Other\nPOINT 3,3\n");
    expectAnswer("(sslength (ssget \"_X\" '((0 . \"POINT\"))))", "3");
    // No variable keeps the set. It has to live until ERASE has used it.
    type("ERASE (ssget \"_X\" '((0 . \"POINT\")(10 3 3 0)))\n\n"); // a set that no name holds
    expectAnswer("(sslength (ssget \"_X\" '((0 . \"POINT\"))))", "2");
    // The filter compares the words that are read, without the font's marks; the hard space in the
    // text matches an ordinary one.
    expectAnswer("(progn (entmake '((0 . \"MTEXT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbMText\") (10 0 0 0) "
                 "(40 . 1.0) "
                 "(1 . \"{\\\\fArial;BAY}\\\\~13-7\"))) (sslength (ssget \"_X\" '((1 . \"BAY 13*\")))))",
                 "1");
    said();
    // The filter finds nothing, so ERASE ends and doesn't ask on.
    type("ERASE (ssget \"_X\" '((0 . \"ARC\")))\n"); // ends the question, as nil does
    EXPECT_TRUE(hasSaid("0 found"));
}

TEST_F(DrawingPrograms, KnowWhatWasDrawnLastInAViewport)
{
    // The line lies on the sheet. MSPACE leads through the sheet's view into the model, where the
    // circle is drawn, and the newest object is the circle though the sheet is on the screen.
    type("TILEMODE 0\nLINE 1,1 2,2 \nMSPACE\nCIRCLE 0,0 3\n");
    expectAnswer("(cdr (assoc 0 (entget (entlast))))", "\"CIRCLE\"");
}

TEST_F(DrawingPrograms, NameFiles)
{
    const TemporaryFolder folder;
    // The name has a space in it, which mustn't cut the answer in two.
    type("(setq folder \"" + folder.path() + "/\" name (strcat folder \"of me\"))\n");
    // A file's name can come from a variable or from an expression, and gets its ending when it
    // has none.
    for (const auto& [typed, name] : {std::pair("!name", "of me.dwg"), {"(strcat folder \"b\")", "b.dwg"}}) {
        type("SAVEAS\n\n" + std::string(typed) + "\n");
        EXPECT_TRUE(std::filesystem::exists(folder / name)) << typed;
    }
    // The variable has no value. The question stays open, so it is cancelled here.
    type("SAVEAS\n\n!nothing\n");
    EXPECT_TRUE(hasSaid("!nothing gives no name"));
    cancel();
}

TEST_F(DrawingPrograms, StartWithEachDrawing)
{
    // A file of this name in the user's folder is loaded with each new drawing, and its S::STARTUP
    // is called afterwards.
    const std::filesystem::path file =
        zr::toUtf8(zrudGetSpecialFolder(zr::Folder::Roaming) + L"/" + thisProgram() + L"doc.lsp");
    std::ofstream(file) << "(defun s::startup () (command \"LINE\" \"0,0\" \"1,1\" \"\"))\n";
    // The file has to be there before this, since it is read when the drawing begins.
    newDrawing();
    EXPECT_EQ(lineCount(), 1u);
    expectAnswer("(getvar \"DBMOD\")", "0"); // nobody is asked to save it
    // What was drawn at the start is no step of the user, so it stays.
    type("U\n");
    EXPECT_TRUE(hasSaid("There is nothing to undo"));
    EXPECT_EQ(lineCount(), 1u);
    // Otherwise the drawings of later tests would begin with a line, too.
    std::filesystem::remove(file);
}

// GRREAD gives single movements and keys to the program, and DRAGGEN shows a set as it would lie
// at the pointer.
TEST_F(DrawingPrograms, FollowThePointer)
{
    // With T, a mere movement of the pointer is an answer; its list begins with 5.
    type("(setq g (grread t))\n");
    move({420, 310});
    expectAnswer("(car g)", "5");
    type("(setq g (grread nil 2))\n");
    // F8 would switch ORTHOMODE. While GRREAD waits, the key goes to the program and the variable
    // stays 0.
    key(zr::Key::F1 + 7);
    expectAnswer("(list (car g) (getvar \"ORTHOMODE\"))", "(2 0)"); // the program has got the key
    type("LINE 0,0 1,0 \n(setq s (ssadd (entlast)) seen nil)\n");
    // For each place of the pointer, the function gives a matrix whose last column moves the set
    // by that point. SEEN keeps the point of the latest call.
    type("(setq p (draggen s 0 '(lambda (p) (setq seen p) (list (list 1 0 0 (car p)) (list 0 1 0 (cadr p)) "
         "'(0 0 1 0) '(0 0 0 1))) \"Where? \"))\n");
    EXPECT_EQ(prompt(), "Where? ");
    type("5,3\n");
    // The typed point has gone through the function as well, so both are the same.
    expectAnswer("(list p seen)", "((5.0 3.0 0.0) (5.0 3.0 0.0))");
    EXPECT_EQ(linesOf(database()), (Lines{{{0, 0}, {1, 0}}})) << "it was only shown there";
    // No command can begin below a drag
    type("(draggen s 0 '(lambda (p) (command \"ERASE\" s \"\")))\n5,3\n");
    EXPECT_TRUE(hasSaid("Cancelled."));
    EXPECT_EQ(lineCount(), 1u);
}

// The drawing closes while a program is deep inside a drag. The program has to come to an end
// there without running its next form.
TEST_F(DrawingPrograms, EndWithTheirDrawingWhileTheyFollowThePointer)
{
    const int before = documentCount();
    for (const char* const expression :
         {"(grread)", "(draggen (ssadd (entlast)) 0 '(lambda (p) nil))",
          "(draggen (ssadd (entlast)) 0 '(lambda (p) (getpoint \"Inner? \") nil))"}) {
        newDrawing();
        type("LINE 0,0 1,0 \n");
        said();
        // "went " and "on" are joined at run time, so the echo of the typed text can't pass for
        // the message.
        type("(progn " + std::string(expression) + " (princ (strcat \"went \" \"on\")))\n");
        // Makes the drag call its function. In the third row that one asks a question of its own,
        // and two waits lie inside each other.
        move({420, 310});
        close();
        EXPECT_EQ(documentCount(), before) << expression;
        EXPECT_FALSE(hasSaid("went on")) << expression;
    }
}

TEST_F(DrawingPrograms, HearWhyNothingWasChanged)
{
    // Sets up the faults: a line on a locked layer and a dictionary's entry whose name is taken
    // afterwards.
    type("LINE 0,0 1,0 \n-LAYER LO 0 \n(setq root (namedobjdict) note '((0 . \"XRECORD\") (1 . \"a\")))\n"
         "(dictadd root \"MINE\" (entmakex note))\n");
    // A locked object, a name that is taken, one without characters, a dictionary that the drawing
    // needs, and an entry that isn't there.
    for (const char* const each : {"(entdel (entlast))", "(dictadd root \"MINE\" (entmakex note))",
                                   "(dictadd root \"\" (entmakex note))", "(dictremove root \"ZORV_GROUP\")",
                                   "(dictrename root \"YOURS\" \"OURS\")"}) {
        said();
        type(std::string(each) + "\n");
        EXPECT_TRUE(hasSaid("(ERRNO ")) << each;
    }
    expectAnswer("(dictremove root \"YOURS\")", "nil"); // programs needn't look before
}

// Applications attach groups of their own to an object, under a name registered with REGAPP and
// within a limited number of bytes.
TEST_F(DrawingPrograms, AttachDataThatObjectsCanKeep)
{
    type("LINE 0,0 1,0 \n(regapp \"ME\")\n(setq e (entlast))\n");
    expectAnswer("(xdroom e)", "16383");
    // One list that fits and six that don't: braces left open or closed too often, a brace group
    // with another text, a layer that isn't there, a name that isn't registered, and one
    // application twice, since ME and me are the same.
    const struct {
        const char* data;
        int fault; // 0: the object has it
    } cases[] = {{"(\"ME\" (1000 . \"abc\") (1002 . \"{\") (1070 . 5) (1002 . \"}\"))", 0},
                 {"(\"ME\" (1002 . \"{\"))", 49},
                 {"(\"ME\" (1002 . \"}\"))", 49},
                 {"(\"ME\" (1002 . \"x\"))", 48},
                 {"(\"ME\" (1003 . \"nowhere\"))", 1},
                 {"(\"YOU\" (1070 . 1))", 1},
                 {"(\"ME\" (1070 . 1)) (\"me\" (1070 . 2))", 53}};
    for (const auto& each : cases) {
        type("(setq changed (entmod (list (cons -1 e) '(-3 " + std::string(each.data) + "))))\n");
        // When ENTMOD has answered nil, ERRNO tells the kind of fault.
        expectAnswer("(if changed 0 (getvar \"ERRNO\"))", std::to_string(each.fault));
    }
    // The refused lists have changed nothing, so the first one is still attached, and the room it
    // takes is what XDROOM has lost.
    expectAnswer("(= (- 16383 (xdroom e)) (xdsize (assoc -3 (entget e '(\"*\")))))", "T");
    // An object's own dictionary is named between two groups 102 with braces. It has to be found
    // behind a list of one group as well as behind a full one.
    for (const char* const list : {"(list (cons -1 e))", "(entget e)"}) { // behind all of its own
        type("(setq box (entmakex '((0 . \"DICTIONARY\") (100 . \"ZrDbDictionary\"))))\n(entmod (append " +
             std::string(list) + " (list '(102 . \"{ZORV_XDICTIONARY\") (cons 360 box) '(102 . \"}\"))))\n");
        expectAnswer("(equal box (cdr (assoc 360 (entget e))))", "T");
    }
}

TEST_F(DrawingPrograms, ChangeTheViewAndWhatIsPicked)
{
    type("LINE 0,0 1,0 \n(setview '((40 . 50.0) (10 5.0 6.0)))\n");
    EXPECT_EQ(variable<double>(L"VIEWSIZE"), 50);
    // A height below 0 can't be shown. The view keeps the 50.
    expectAnswer("(setview '((40 . -5.0)))", "nil");
    EXPECT_EQ(variable<double>(L"VIEWSIZE"), 50);
    // The line counts as picked, so ERASE takes it without asking.
    type("(sssetfirst nil (ssadd (entlast)))\nERASE\n");
    EXPECT_EQ(lineCount(), 0u);
}

// Many begin and end a group of their own, or look at a sheet meanwhile.
TEST_F(DrawingPrograms, AreTakenBackByOneU)
{
    // What stands between the command's two points: a group of undo steps of its own, and a look
    // at the sheet and back. Neither may split the command into several steps.
    for (const char* const between :
         {"(command \"UNDO\" \"BE\") (command \"POINT\" \"1,1\") (command \"UNDO\" \"E\")",
          "(setvar \"CTAB\" \"Layout1\") (setvar \"CTAB\" \"Model\")"}) {
        const std::string point = " (entmake '((0 . \"POINT\") (10 0 0 0))) ";
        // Making the layer W1 is a step of the user's before PP, and has to be taken back
        // separately.
        type("-LAYER M W1\n\n(defun c:pp ()" + point + between + point + "(princ))\nPP\n");
        said();
        // U takes back PP, and REDO brings it again although an expression was evaluated in
        // between.
        type("U\n(+ 1 2)\nREDO\n"); // who only calculates meanwhile can still redo it
        EXPECT_TRUE(hasSaid("PP")) << between;
        expectAnswer("(< 1 (sslength (ssget \"_X\" '((0 . \"POINT\")))))", "T");
        type("U\n");
        expectAnswer("(ssget \"_X\" '((0 . \"POINT\")))", "nil");
        expectAnswer("(getvar \"CLAYER\")", "\"W1\""); // what came before stays
        type("U\n");
        expectAnswer("(getvar \"CLAYER\")", "\"0\"");
    }
}

// Turning the wheel changes the view while the program waits. That mustn't cut the program's step
// in two, or U would leave the first point.
TEST_F(DrawingPrograms, AreOneStepAlsoWhenTheUserZoomsMeanwhile)
{
    type("(while (setq p (getpoint \"Point: \")) (entmake (list '(0 . \"POINT\") (cons 10 p))))\n1,1\n");
    wheel({300, 300}, 1);
    // The empty line gives nil and ends the loop, then U takes both points away.
    type("2,2\n\nU\n");
    expectAnswer("(ssget \"_X\")", "nil");
}

// Not those that the user happens to have clicked before.
TEST_F(DrawingPrograms, ChangeTheObjectsThatTheyName)
{
    type("LINE 0,0 0,1 \nLINE 1,0 1,1 \n");
    // Picks the first line, as a click before the command would. The commands below name the
    // second one.
    const auto clickFirst = [&] { type("(sssetfirst nil (ssadd (entnext)))\n"); };
    const Lines both = linesOf(database());
    // The ways of naming the second line: a set, a name, the option for the newest object and a
    // crossing window.
    for (const char* const objects : {"(ssadd (entlast))", "(entlast)", "\"_L\"", "\"_C\" '(1 0) '(1 1)"}) {
        clickFirst();
        type("(command \"ERASE\" " + std::string(objects) + " \"\")\n");
        EXPECT_EQ(linesOf(database()), Lines{both[0]}) << objects;
        type("U\n");
    }
    clickFirst();
    // The block takes the line that is named into itself, so the picked one is left in the
    // drawing.
    type("(command \"-BLOCK\" \"AA\" \"0,0\" (entlast) \"\")\n");
    EXPECT_EQ(linesOf(database()), Lines{both[0]});
    type("U\n");
    clickFirst(); // that names none
    // Here the answers begin with a point, so the picked line is the one to move, and the second
    // stays where it was.
    type("(command \"MOVE\" \"0,0\" \"5,0\")\n");
    EXPECT_EQ(linesOf(database()).back(), both[1]);
}

// Copies had come with empty cells.
TEST_F(DrawingPrograms, LeaveTheValuesOfFieldsInTablesThatTheyChange)
{
    // The cell shows the circle's radius through a field that names the circle by its handle.
    // ENTMOD writes the table's list back with the value in it, and the copy is pasted afterwards.
    type("CIRCLE 0,0 1\n(setq f (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget "
         "(entlast)))) "
         "\">%).Radius \\\\f \\\"%lu2%pr1\\\">%\"))\n"
         "(setq plan (entmakex (list '(0 . \"TABLE\") '(10 5 5 0) '(91 . 1) '(92 . 1) '(141 . 0.6) '(142 . "
         "2.6) "
         "'(171 . 1) (cons 1 f))))\n(entmod (entget plan))\nCOPYCLIP !plan\n\nPASTECLIP 9,9\n");
    expectAnswer("(cdr (assoc 1 (entget (entlast))))", "\"1.0\"");
}

// As users type them.
TEST_F(DrawingPrograms, WriteFieldsIntoTexts)
{
    // The field stands behind the letter A, so the text is words and field together.
    type("CIRCLE 0,0 1\n(setq f (strcat \"A %<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget "
         "(entlast)))) \">%).Area \\\\f \\\"%lu2%pr1\\\">%\"))\n");
    // The text gets its field when it is made, the other one below when it is changed.
    type("(setq a (entmakex (list '(0 . \"TEXT\") '(10 5 0 0) '(40 . 1.0) (cons 1 f))))\n");
    type("(setq b (entmakex (list '(0 . \"MTEXT\") '(10 5 5 0) '(40 . 1.0) '(1 . \"old\"))))\n");
    type("(entmod (subst (cons 1 f) '(1 . \"old\") (entget b)))\n");
    const std::string both = "(mapcar '(lambda (e) (cdr (assoc 1 (entget e)))) (list a b))";
    expectAnswer(both, "(\"A 3.1\" \"A 3.1\")");
    // Twice the radius gives four times the area: 3.14 becomes 12.57, shown with one place as
    // 12.6.
    type("SCALE 1,0 \n0,0\n2\nREGEN\n");
    expectAnswer(both, "(\"A 12.6\" \"A 12.6\")");
    // The words are exchanged and the shown value is written as it was. The field behind 12.6 has
    // to stay, and at half the radius it shows 3.1 again.
    type("(entmod (subst '(1 . \"Fläche 12.6\") (assoc 1 (entget a)) (entget a)))\n" // translated
         "SCALE 2,0 \n0,0\n0.5\nREGEN\n");
    expectAnswer("(cdr (assoc 1 (entget a)))", "\"Fläche 3.1\"");
    // Two fields in one text: 7 x 22 = 154 and 7 / 2 = 3.5.
    type("(entmake '((0 . \"TEXT\") (10 0 9 0) (40 . 1.0) (1 . \"%<\\\\ZrExpr 7*22>% %<\\\\ZrExpr "
         "7/2>%\")))\n");
    expectAnswer("(cdr (assoc 1 (entget (entlast))))", "\"154.0000 3.5000\"");
}

TEST_F(DrawingPrograms, WriteFieldsAndFormulasIntoTables)
{
    type(
        "LINE 0,0 100,0 \n(setq l (entlast) f (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 "
        "(entget l))) \">%).Length \\\\f \\\"%lu2%pr0\\\">%\"))\n");
    // Three cells in a row: a field with the line's length, a formula that doubles it, and a text
    // that merely begins with an equals sign.
    type("(setq a (entmakex (list '(0 . \"TABLE\") '(10 0 -9 0) '(91 . 1) '(92 . 3) '(171 . 1) (cons 1 f) "
         "'(171 . 1) '(1 . \"=A1*2\") '(171 . 1) '(1 . \"= 5 m\"))))\n");
    // Builds the expression that collects a table's texts, its groups 1, in the order of the
    // cells.
    const auto cellsOf = [](const std::string& table) {
        return "(apply 'append (mapcar '(lambda (g) (if (= 1 (car g)) (list (cdr g)))) (entget " + table +
               ")))";
    };
    expectAnswer(cellsOf("a"), "(\"100\" \"200.0000\" \"= 5 m\")");
    type("COPY !a \n0,0\n0,-9\n\n(setq b (entlast) c (entmakex (entget a)))\n"); // copies show the same line
    // The line is shortened from 100 to 80. The table, its copy and the one made from its list all
    // have to follow.
    type("LENGTHEN T 80 99,0 \nREGEN\n");
    expectAnswer(cellsOf("c"), "(\"80\" \"160.0000\" \"= 5 m\")");
    expectAnswer(cellsOf("a"), "(\"80\" \"160.0000\" \"= 5 m\")");
    expectAnswer(cellsOf("b"), "(\"80\" \"160.0000\" \"= 5 m\")");
    // What has no answer yet gets one when somebody corrects the list, but a motor keeps its name.
    type("(setq c (entmakex '((0 . \"TABLE\") (10 0 -9 0) (91 . 1) (92 . 5) (171 . 1) (1 . \"120 500\") "
         "(171 . 1) (1 . \"=SUM(A1:A1)\") (171 . 1) (1 . \"=A1+1\") (171 . 1) (1 . \"=A1+K2\") (171 . 1) (1 "
         ". \"=E1\"))))\n");
    // "120 500" is no number: the sum passes it over and gives 0, and adding 1 to it fails. K2
    // lies outside the table and E1 is the cell itself, so these two stay as they were typed.
    expectAnswer(cellsOf("c"), "(\"120 500\" \"0.0000\" \"####\" \"=A1+K2\" \"=E1\")");
    // The order matters, as the second row replaces the value that the first has written.
    for (const auto& [before, now, cells] :
         {std::tuple("120 500", "1000", "(\"1000\" \"1000.0000\" \"1001.0000\" \"=A1+K2\" \"=E1\")"),
          {"1000", "7", "(\"7\" \"7.0000\" \"8.0000\" \"=A1+K2\" \"=E1\")"}}) {
        type(std::string("(entmod (subst '(1 . \"") + now + "\") '(1 . \"" + before + "\") (entget c)))\n");
        expectAnswer(cellsOf("c"), cells);
    }
}

// A room whose floor, dimension and labels go on following it.
TEST_F(DrawingPrograms, ChangeNothingByWritingBackWhatTheyWereTold)
{
    // Everything here depends on the room of 10 by 5: a hatch, a label and a table with its area,
    // and a dimension whose two ends are tied to corners by the DIMASSOC object. SAME writes an
    // object's own list back and looks whether it still reads the same.
    type("PLINE 0,0 10,0 10,5 0,5 C\n(setq room (entlast))\n-HATCH P\nSOLID\nS\n!room\n\n\n"
         "(setq floor (entlast) field (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget "
         "room))) \">%).Area \\\\f \\\"%lu2%pr0\\\">%\"))\n"
         "(setq label (entmakex (list '(0 . \"MTEXT\") '(10 1 4 0) '(40 . 0.5) (cons 1 field))))\n"
         "(setq table (entmakex (list '(0 . \"TABLE\") '(10 0 -9 0) '(91 . 1) '(92 . 3) '(171 . 1) '(175 . "
         "2) (cons 1 field) '(171 . 1) '(171 . 1) '(1 . \"=A1*2\"))))\n"
         "(setq width (entmakex (list '(0 . \"DIMENSION\") '(70 . 1) '(13 0 0 0) '(14 10 0 0) '(10 0 -1 "
         "0))))\n"
         "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 width) '(90 . 3) "
         "'(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 room) '(91 . 1) "
         "'(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 room) '(91 . 1)))\n"
         "(setq all (list room floor label table width))\n"
         "(defun same (e / told) (setq told (entget e)) (and (entmod told) (equal told (entget e))))\n"
         "(defun texts (e) (apply 'append (mapcar '(lambda (g) (if (= 1 (car g)) (list (cdr g)))) (entget "
         "e))))\n");
    expectAnswer("(mapcar 'same all)", "(T T T T T)");
    // Each object gets its list back once more, with a color. Then the room's right side moves by
    // 10, which makes it 20 by 5.
    type("(foreach e all (entmod (append (entget e) '((62 . 1)))))\nSTRETCH C 9,-1 11,6 \n0,0 10,0\nREGEN\n");
    expectAnswer("(mapcar '(lambda (e) (cdr (assoc 62 (entget e)))) all)", "(1 1 1 1 1)");
    // Area 100, twice that in the formula, and a width of 20: writing the lists back hasn't cut
    // what ties the objects to the room.
    expectAnswer("(append (texts label) (texts table) (list (cdr (assoc 42 (entget width)))))",
                 "(\"100\" \"100\" \"200.0000\" 20.0)");
    // The hatch has followed the room's outline, too.
    type("AREA O !floor\n");
    expectAnswer("(getvar \"AREA\")", "100.0");
}

TEST_F(DrawingPrograms, ChangeObjectsByTheLastGroupOfEachKind)
{
    // GROUPS gives the values of the given codes from the object in E. Layers X and Y and a second
    // sheet are there for the rows to name.
    type("(defun groups (codes) (mapcar '(lambda (g) (cdr (assoc g (entget e)))) codes))\n"
         "-LAYER N X,Y\n\n-LAYOUT N Layout2\n");
    // Each of these leaves the object in E and its list in L for the programs below.
    const std::string circle = "(setq e (entmakex '((0 . \"CIRCLE\") (10 0 0 0) (40 . 5.0) (62 . 5) (370 . "
                               "50))) l (entget e))\n",
                      polyline = "PLINE 0,0 9,0 9,9 \n(setq e (entlast) l (entget e))\n",
                      lines = "-ATTDEF M\n\nT\n\na\n\n0,0 2.5 0\n(setq e (entlast) l (entget e))\n";
    // Programs often append a group instead of exchanging it, so the later one counts: of X and Y
    // it is Y. Put in front, a height of 7 loses to the 5 further on. The name of the object
    // follows the same rule.
    const struct {
        std::string drawn, program, codes, wanted;
    } cases[] = {
        {circle, "(entmod (append l '((40 . 7.0) (8 . \"X\") (370 . 30))))", "40 8 370", "7.0 \"X\" 30"},
        {circle, "(entmod (append l '((8 . \"X\") (8 . \"Y\"))))", "8", "\"Y\""},
        {circle, "(entmod (cons '(40 . 7.0) l))", "40", "5.0"},
        {circle, "(entmod (list (cons -1 e) '(40 . 7.0)))", "40 62", "7.0 5"},
        {circle, "(setq other e e (entmakex l)) (entmod (list (cons -1 other) (cons -1 e) '(62 . 1)))", "62",
         "1"},
        {circle, "(setq e (entmakex (append l '((8 . \"X\") (40 . 7.0)))))", "8 40", "\"X\" 7.0"},
        {circle, "(entmod (append l '((67 . 1))))", "410", "\"Layout1\""},
        {circle, "(entmod (append l '((67 . 1) (410 . \"Layout2\"))))", "410", "\"Layout2\""},
        {circle, "(setq e (entmakex (append l '((410 . \"Layout2\")))))", "67 410", "1 \"Layout2\""},
        {polyline, "(entmod (append l '((70 . 1) (8 . \"X\"))))", "70 8 90", "1 \"X\" 3"},
        {"(setq e (tblobjname \"LAYER\" \"X\") l (entget e))\n", "(entmod (append l '((62 . 3))))", "62",
         "3"},
        // These end with an object that tells their text, height and place once more.
        {lines, "(entmod (append l '((1 . \"b\") (62 . 1))))", "1 62", "\"b\" 1"},
    };
    for (const auto& [drawn, program, codes, wanted] : cases) {
        SCOPED_TRACE(program);
        type(drawn + "(progn " + program + ")\n");
        expectAnswer("(groups '(" + codes + "))", "(" + wanted + ")");
    }
}

// On a plan that is seen turned, upright walls are read from the right.
TEST_F(DrawingPrograms, MakeDimensionsThatAreReadAsThePlanIsSeen)
{
    // DEGREES brings an angle into whole numbers from 0 on, and PLACE turns points of the user's
    // system into the world's.
    type("DIMTIH 0\n(defun degrees (a) (rtos (rem (+ 360 (* (/ 180 pi) a)) 360) 2 0))\n"
         "(defun place (x y) (trans (list x y) 1 0))\n");
    for (const char* const turned : {"0", "12", "90", "200"}) {
        type("UCS W\nUCS Z " + std::string(turned) + "\n");
        // Without an addition, the text has to be read at 90 degrees. Rows without an expected
        // angle ask for something else: the list then mustn't tell a group 51.
        for (const auto& [given, wanted] : {std::pair("", "90"), {"'(53 . 1.0)", ""}, {"'(51 . 0.0)", ""}}) {
            // An upright dimension of 50, made in a system that may be turned. Rotating it by 180
            // degrees would leave the text upside down, so exploding it shows which way it is read
            // afterwards.
            type("(setq d (entmakex (list '(0 . \"DIMENSION\") '(70 . 1) (cons 13 (place 0 0)) (cons 14 "
                 "(place "
                 "0 50)) (cons 10 (place 10 0)) " +
                 std::string(given) +
                 ")))\n"
                 "(setq h (cdr (assoc 51 (entget d))))\nROTATE !d \n0,0 180\nEXPLODE !d \n");
            if (*wanted)
                expectAnswer("(degrees (- (cdr (assoc 50 (entget (entlast)))) (* (/ pi 180) " +
                                 std::string(turned) + ")))",
                             "\"" + std::string(wanted) + "\"");
            else
                expectAnswer("(list h)", "(nil)");
        }
    }
}

TEST_F(DrawingPrograms, WalkOnceThroughTheModelAndTheSheet)
{
    // A visit to the sheet comes between the lines and the circle. JOIN puts a polyline in the
    // place of the two lines. SEEN stops at nine objects, so a walk that runs in circles ends as
    // well.
    type("LINE 0,0 5,0 \n(setq a (entlast))\nLINE 5,0 5,5 \n(setq b (entlast))\n-LAYOUT S Layout1\nMODEL\n"
         "CIRCLE 9,9 1\nJOIN !a !b \n" // lies last now
         "(defun seen (/ e all) (while (and (setq e (entnext e)) (< (length all) 9)) (setq all (cons (cdr "
         "(assoc 0 (entget e))) all))) (reverse all))\n");
    // Circle and polyline are in the model, in this order, and the third object is the sheet's.
    expectAnswer("(cons (length (seen)) (member \"CIRCLE\" (seen)))", "(3 \"CIRCLE\" \"LWPOLYLINE\")");
    type("U\n");
    // The two lines are back in the place of the polyline.
    expectAnswer("(length (seen))", "4");
}

TEST_F(DrawingPrograms, MakeTablesWhoseRowsHoldTheirTexts)
{
    // The row is given as 0.5 high, less than its text needs, so it has to grow.
    type("(setq a (entmakex '((0 . \"TABLE\") (10 0 0 0) (40 . 10.0) (91 . 1) (92 . 1) (141 . 0.5) (142 . "
         "50.0)"
         " (171 . 1) (1 . \"Modules\"))))\n");
    expectAnswer("(> (cdr (assoc 141 (entget a))) 2)", "T");
    // The cell tells the area of the square of 3 by 3, in a column 2.6 wide. The row is 0.6 high.
    type("ERASE ALL \nPLINE 0,0 3,0 3,3 0,3 C\nZOOM C 0,0 20\n(setq a (entmakex (list '(0 . \"TABLE\") '(10 "
         "0 -1 0) "
         "'(91 . 1) '(92 . 1) '(141 . 0.6) '(142 . 2.6) '(171 . 1) (cons 1 (strcat \"Area %<\\\\ZrObjProp "
         "Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget (entlast)))) \">%).Area \\\\f "
         "\\\"%lu2%pr2\\\">%\")))))\n");
    const std::string height = "(rtos (cdr (assoc 141 (entget a))) 2 2)";
    // Moves the table 5 to the right and back, together with what lies beside it. That mustn't
    // change its rows.
    type("STRETCH C 2,-3 4,4\n\n0,0 5,0\n"); // with the table
    type("STRETCH C 7,-3 9,4\n\n0,0 -5,0\nREGEN\n");
    expectAnswer(height, "\"0.60\"");
    // The square's upper edge goes up by 3000, and 3 x 3003 = 9009 makes the text too long for one
    // line.
    type("STRETCH C -1,2 4,4\n\n0,0 0,3000\nREGEN\n");
    expectAnswer(height, "\"1.02\""); // two lines
    // With the old area the text fits again, and the row shrinks to the height that it was given.
    type("STRETCH C -1,2999 4,3009\n\n0,0 0,-3000\nREGEN\n");
    expectAnswer(height, "\"0.60\"");
}

// The picture of what a script draws may wait, but nobody may notice.
TEST_F(DrawingPrograms, KnowHowFarAllReachesThatHasBeenDrawn)
{
    newDrawing();
    said();
    // Asks for the corner twice, by an expression and by the variable's name, each time right
    // after a line was drawn.
    type("LINE 0,0 30,40 \n(getvar \"EXTMAX\")\nLINE 0,0 50,60 \n'EXTMAX\n\n");
    const std::string answers = said();
    EXPECT_NE(answers.find("(30.0 40.0 0.0)"), std::string::npos) << answers;
    EXPECT_NE(answers.find("EXTMAX = 50.0000,60.0000"), std::string::npos) << answers;
    // The question comes inside the same program, before the command line is reached again.
    expectAnswer("(progn (entmake '((0 . \"LINE\") (10 0 0 0) (11 70 80 0))) (getvar \"EXTMAX\"))",
                 "(70.0 80.0 0.0)");
}

// A floor is filled while the program asks for the next room.
TEST_F(DrawingPrograms, ShowAndFindWhatHasFollowedTheirChanges)
{
    // A room from 1,1 to 4,3 that is filled. WIDEN moves its two right corners from one X to
    // another.
    type("ZOOM 0,0 12,8\n(setq room (entmakex '((0 . \"LWPOLYLINE\") (90 . 4) (70 . 1) (10 1 1) (10 4 1) "
         "(10 4 3) (10 1 3))))\n-HATCH P\nSOLID\n2,2\n\n"
         "(defun widen (from to) (foreach y '(1 3) (entmod (subst (list 10 to y) (list 10 from y) "
         "(entget room)))))\n");
    // The place 7,2 lies in the room while it reaches to 8. The hatch has to be found there at
    // once, and no more after the room is narrow again, all within one program.
    for (const char* const looks :
         {"(ssget '(7 2))", "(ssget \"_C\" '(7 2) '(6.9 1.9))", "(nentselp '(7 2))"})
        expectAnswer("(progn (widen 4.0 8.0) (setq found " + std::string(looks) +
                         ") (widen 8.0 4.0) (list (null found) (null " + looks + ")))",
                     "(nil T)");
    // Compares a pixel with one far to the right, where nothing is drawn.
    const auto isFilled = [this](int column) { return shownPixel(column, 150) != shownPixel(1000, 150); };
    // The question keeps the program running, so the picture has to be brought up to date while it
    // waits.
    type("(progn (widen 4.0 8.0) (getstring \"Next room: \"))\n");
    EXPECT_TRUE(isFilled(700));
    type("x\n(progn (setvar \"FILLMODE\" 0) (getstring \"Next room: \"))\n");
    EXPECT_FALSE(isFilled(700));
    // The two steps back restore the filling and the narrow room: the right place is empty and the
    // left one filled.
    type("x\nU\nU\n");
    EXPECT_FALSE(isFilled(700));
    EXPECT_TRUE(isFilled(300));
    // What a program picks is shown with its grips while the question waits, and below it goes
    // away in the same manner.
    type("(progn (sssetfirst nil (ssget \"_X\")) (getstring \"Change these? \"))\n");
    EXPECT_TRUE(pickedFirst().areShown());
    type("x\n(progn (sssetfirst nil nil) (getstring \"And now? \"))\n");
    EXPECT_TRUE(allGrips().empty());
    type("x\n");
}

TEST_F(DrawingPrograms, ReadViewsAsLargeAsTheirOutlineHasBecome)
{
    newDrawing();
    // The circle of radius 2 becomes the outline of a view on the sheet, which makes the view 4
    // high.
    type("-LAYOUT S Layout1\nERASE ALL \nCIRCLE 4,4 2\n(setq c (entlast))\nMVIEW O !c\n"
         "(setq v (ssname (ssget \"_X\" '((0 . \"VIEWPORT\") (40 . 4.0))) 0))\n");
    // The list is read in the same program that changes the circle: radius 3 has to give 6 at
    // once.
    expectAnswer("(progn (entmod (list (cons -1 c) '(40 . 3.0))) (cdr (assoc 40 (entget v))))", "6.0");
}

TEST_F(DrawingPrograms, FindWhatLiesAtAPlaceWhereverThePointerRests)
{
    newDrawing();
    type("LINE 0,0 10,0 \nLINE 0,0.1 10,0.1 \n");
    move({200, 200});
    expectAnswer("(cdr (assoc 10 (entget (ssname (ssget '(5 0)) 0))))", "(0.0 0.0 0.0)");
    expectAnswer("(cdr (assoc 10 (entget (car (nentselp '(5 0))))))", "(0.0 0.0 0.0)");
}

// A short list changes what it names and keeps the rest. A full list, as ENTGET gives it, also
// says by a missing group that the usual value holds.
TEST_F(DrawingPrograms, KeepWhatAListLeavesOut)
{
    type("MLINE 0,0 100,0 100,50 \n(setq e (entlast))\n(entmod (entget e))\n");
    expectAnswer("(cdr (assoc 72 (entget e)))", "3");
    type("(setq e (entmakex '((0 . \"MTEXT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbMText\") (10 0 0 0) (40 . "
         "2.5) "
         "(1 . \"Notes\"))))\n");
    type("(entmod (list (cons -1 e) '(8 . \"Remarks\") '(62 . 3)))\n");
    expectAnswer("(mapcar '(lambda (g) (cdr (assoc g (entget e)))) '(8 62 1))", "(\"Remarks\" 3 \"Notes\")");
    type("PLINE 0,0 W 2 2 5,0 5,5 C\n(setq e (entlast))\n");
    // One place doesn't tell which of the three corners it means, so nothing is changed.
    expectAnswer("(entmod (list (cons -1 e) '(10 1 1)))", "nil"); // which corner?
    expectAnswer("(cdr (assoc 90 (entget e)))", "3");
    const std::string looks = "(mapcar '(lambda (g) (cdr (assoc g (entget e)))) '(8 62 420 370 48 38 43 70))";
    // OLD keeps the full list for later. The three short lists follow on each other: several
    // properties, then a plain color, then two new corners.
    type("(setq old (entget e))\n"
         "(entmod (list (cons -1 e) '(8 . \"Wood\") '(420 . 255) '(370 . 50) '(48 . 2.0) '(38 . 7.0)))\n"
         "(entmod (list (cons -1 e) '(62 . 3)))\n"
         "(entmod (list (cons -1 e) '(0 . \"LWPOLYLINE\") '(90 . 2) '(10 0 0) '(10 9 0)))\n");
    // The color 3 has replaced the true color of group 420. The width 2 and the closed state have
    // survived the new corners.
    expectAnswer(looks, "(\"Wood\" 3 nil 50 2.0 7.0 2.0 1)");
    // These corners bring widths of their own, from 0.5 to 0, so there is no common width to tell.
    type("(entmod (list (cons -1 e) '(0 . \"LWPOLYLINE\") '(90 . 2) '(10 0 0) '(40 . 0.5) '(41 . 0.0) '(10 9 "
         "0)))\n");
    expectAnswer("(cdr (assoc 43 (entget e)))", "nil"); // the corners say it
    type("(entmod old)\n");                             // which has left out what was usual
    expectAnswer(looks, "(\"0\" nil nil nil nil 0.0 2.0 1)");
    // HEAD gives the groups before the first corner. The corners behind it come without widths, so
    // the common one of 2 holds on.
    type("(defun head (l) (if (= (caar l) 10) nil (cons (car l) (head (cdr l)))))\n"
         "(entmod (append (head (entget e)) '((10 0 0) (42 . 0.0) (10 9 0) (42 . 0.0) (10 9 9) (42 . "
         "0.0))))\n");
    expectAnswer(looks, "(\"0\" nil nil nil nil 0.0 2.0 1)");
    // The list now says 3 as a whole and still 2 at the corners. The changed group has to win.
    type("(entmod (subst '(43 . 3.0) (assoc 43 (entget e)) (entget e)))\n"); // beside the corners' widths
    expectAnswer("(mapcar '(lambda (g) (cdr (assoc g (entget e)))) '(43 40 41))", "(3.0 3.0 3.0)");
    type("(entmod (append (entget e) '((43 . 4.0))))\n");
    expectAnswer("(mapcar '(lambda (g) (cdr (assoc g (entget e)))) '(43 40 41))", "(4.0 4.0 4.0)");
    type("(entmod (subst '(410 . \"Layout1\") (assoc 410 (entget e)) (entget e)))\n");
    expectAnswer("(cdr (assoc 410 (entget e)))", "\"Layout1\"");
    // A layer with three properties, then a short list that changes a fourth. The negative color
    // has to stay negative.
    type("(setq e (entmakex '((0 . \"LAYER\") (100 . \"ZrDbSymbolTableRecord\") (100 . "
         "\"ZrDbLayerTableRecord\") (2 . \"DOORS\") (70 . 4) (62 . -3) (370 . 50))))\n"
         "(entmod (list (cons -1 e) '(0 . \"LAYER\") '(290 . 0)))\n");
    expectAnswer("(mapcar '(lambda (g) (cdr (assoc g (entget e)))) '(62 70 370 290))", "(-3 4 50 0)");
}

// Their lists tell the width of a polyline twice: as a whole (43), and at each corner (40 and 41).
TEST_F(DrawingPrograms, ChangeWidthsInAListThatTheyUseAgain)
{
    // WITH exchanges the common width, CORNERS those at the corners, WITHOUT puts a harmless group
    // in the place of another. RED writes the same list a second time: by then the object has the
    // new width, and the stale groups are the ones that differ from it.
    type("(defun with (w l) (subst (cons 43 w) (assoc 43 l) l))\n"
         "(defun corners (w l) (mapcar '(lambda (g) (if (member (car g) '(40 41)) (cons (car g) w) g)) l))\n"
         "(defun without (code l) (subst '(39 . 0.0) (assoc code l) l))\n"
         "(defun red () (entmod (setq l (append l '((62 . 1))))))\n"
         "(defun widths () (mapcar '(lambda (g) (cdr (assoc g (entget e)))) '(43 40 41)))\n");
    // A polyline without a width, one that was drawn with 2, and one that got its 2 afterwards.
    const std::string drawings[] = {"PLINE 0,0 10,0 10,10 \n", "PLINE 0,0 W 2 2 10,0 10,10 \n",
                                    "PLINE 0,0 W 0 0 10,0 10,10 \nPEDIT L W 2 \n"};
    const struct {
        std::string program, width;
    } cases[] = {
        {"(entmod (setq l (with 8.0 l))) (red)", "8.0"},
        {"(entmod (setq l (corners 5.0 l))) (red)", "5.0"},
        {"(entmod (setq l (with 8.0 l))) (entmod (setq l (with 3.0 l))) (red)", "3.0"},
        {"(entmod (with 8.0 l)) (entmod (corners 2.0 (entget e)))", "2.0"},
        {"(setq e (entmakex (with 8.0 l)))", "8.0"},
        {"(setq e (entmakex (cdr (corners 5.0 l))))", "5.0"},
        {"(setq e (entmakex (with 0.0 l)))", "0.0"},
        {"(entmod (setq l (without 44 (with 8.0 l)))) (red)", "8.0"},
        {"(setq e (entmakex (without 44 (with 7.0 l))))", "7.0"},
    };
    // Every program runs on every drawing, and in the end the common width and those at the corner
    // have to agree.
    for (const std::string& drawing : drawings)
        for (const auto& each : cases) {
            SCOPED_TRACE(drawing + each.program);
            type(drawing + "(setq e (entlast) l (entget e))\n(progn " + each.program + ")\n");
            expectAnswer("(widths)", "(" + each.width + " " + each.width + " " + each.width + ")");
        }
}

TEST_F(DrawingPrograms, ChangeBlocksByTheirLists)
{
    // The block holds a line from 2 to 5 and is inserted at 0,0. Its list moves the base point to
    // 2,0, and a short one adds a description.
    type("LINE 2,0 5,0 \n-BLOCK\nB\n0,0\nL\n\n-INSERT\nB\n0,0\n1\n1\n0\n(setq e (entlast) b (tblobjname "
         "\"BLOCK\" "
         "\"B\"))\n(entmod (append (entget b) '((10 2 0 0) (280 . 0))))\n(entmod (list (cons -1 b) '(4 . "
         "\"door\")))\n");
    expectAnswer("(mapcar '(lambda (c) (cdr (assoc c (entget b)))) '(10 280 4))",
                 "((2.0 0.0 0.0) 0 \"door\")");
    // With the new base point the inserted line begins at 0 and no longer at 2, if it has been
    // drawn anew.
    type("ZOOM E\n");
    expectAnswer("(getvar \"EXTMIN\")", "(0.0 0.0 0.0)");                                        // drawn anew
    expectAnswer("(entmod (append (entget (cdr (assoc 330 (entget b)))) '((280 . 1))))", "nil"); // the table
}

TEST_F(DrawingPrograms, MakeObjectsWhereTheUserDraws)
{
    // Makes a text with the given groups added and tells the layout on which it has landed.
    type("(defun place (g) (cdr (assoc 410 (entget (entmakex (append '((0 . \"TEXT\") (10 5 5 0) (40 . 3.0) "
         "(1 . \"a\")) g))))))\n-LAYOUT S Layout1\n");
    // On the sheet, a list that names no place goes to the sheet, and either of the two groups can
    // send it to the model.
    expectAnswer("(mapcar 'place '(nil ((67 . 0)) ((410 . \"Model\"))))",
                 "(\"Layout1\" \"Model\" \"Model\")");
    type("MSPACE\n"); // through a view of the sheet
    expectAnswer("(place nil)", "\"Model\"");
}

// What a program has begun and not finished mustn't reach the user's next steps, nor another
// drawing.
TEST_F(DrawingPrograms, LeaveNothingToOthersWhenTheyFail)
{
    // The program fails between BLOCK and ENDBLK. The open definition has to be dropped with a
    // word about it.
    type("LINE 0,0 1,0 \n(progn (entmake '((0 . \"BLOCK\") (2 . \"X\") (70 . 0) (10 0 0 0))) (car 5))\n");
    EXPECT_TRUE(hasSaid("The block X has no ENDBLK"));
    // If the definition were still open, this line would vanish into the block and not be counted.
    type("(entmake '((0 . \"LINE\") (10 0 0 0) (11 3 4 0)))\n");
    EXPECT_EQ(lineCount(), 2u);
    // _NEW is refused and ends the program. Otherwise _ERASE would empty the drawing that the user
    // has.
    type("(progn (command \"_NEW\" \"\") (command \"_ERASE\" \"_ALL\" \"\"))\n"); // for a drawing of its own
    EXPECT_TRUE(hasSaid("stays in its drawing"));
    EXPECT_EQ(lineCount(), 2u);

    // Its end is still in the first drawing when the user turns to another one.
    type("(defun c:ask (/ *error*) (defun *error* (m) (command \"_CIRCLE\" '(0 0) 3)) (getpoint))\nASK\n");
    // ASK still waits in the first drawing, whose *error* mustn't draw its circle into this one.
    newDrawing();
    EXPECT_EQ(prompt(), "Command: ");
    close();
    // Back in the first drawing, the circle has been drawn there.
    expectAnswer("(cdr (assoc 0 (entget (entlast))))", "\"CIRCLE\"");
}

// Layers are called "(alt)" to stand first in lists. What a stranger's drawing calls its layer doesn't run.
TEST_F(DrawingPrograms, AnswerWithNamesThatLookLikeExpressions)
{
    type("LINE 0,0 1,1 \n");
    // A typed expression is evaluated as an answer. A text that a program gives is taken as it
    // stands, even in brackets.
    type("(command \"_-LAYER\" \"_N\" \"(entdel (entlast))\" \"_C\" 1 \"(entdel (entlast))\" \"\")\n");
    // Color 1 shows that the layer has got its name and its color, and the one object shows that
    // the name hasn't been run: it would have deleted the line.
    type("(princ (list (cdr (assoc 62 (tblsearch \"LAYER\" \"(entdel (entlast))\"))) (sslength (ssget "
         "\"_X\"))))\n");
    EXPECT_TRUE(hasSaid("(1 1)")) << said();
}

TEST_F(DrawingPrograms, ReadTextsInOldEncodings)
{
    const TemporaryFolder files;
    // The single bytes E4, FC and DF are letters of an older encoding and no valid UTF-8. The e is
    // written as \x65 because a plain e behind \xDF would be read as a further digit of that
    // number.
    std::ofstream(files / "old.txt") << "L\xE4nge Gr\xFC\xDF\x65\nzwei\n";
    type("(setq f (open \"" + files.path() + "/old.txt\" \"r\"))\n");
    expectAnswer("(read-line f)", "\"Länge Grüße\"");
    // Behind the last line comes nil, by which programs know the end of the file.
    expectAnswer("(list (read-line f) (read-line f))", "(\"zwei\" nil)");
    type("(close f)\n");
}
