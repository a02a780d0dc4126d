/*
 * Checks the attributes of block references: how commands define, edit, extract and move them, and
 * how fields in them and about them keep up. The tests type whole command dialogues, in which a
 * newline is Enter and an empty line takes the default or ends a selection, so a missing or extra
 * newline shifts all later answers. The fixture makes a block B and two references to it, and
 * texts() reads their values back in drawing order. Tests that need other blocks mostly erase
 * these references first or open a new drawing.
 */
#include "support/Drafting.h"
#include "support/own_home.h"

#include "application/current_drawing.h"
#include "blocks/attribute_dialogs.h"
#include "blocks/extract_attributes.h"
#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "runtime/utf8.h"
#include "viewports/ZrViewport.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <sstream>

class Attributes : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        newDrawing();
        // ROOM lies at 1,1 with the default hall, AREA at 1,3 with the default 12. The first
        // reference takes this default for AREA, the second gets 20, so the tests start from
        // "banana 12 kitchen 20 ".
        type("ATTDEF\n\nROOM\n\nhall\n1,1\n1\n0\nATTDEF\n\nAREA\n\n12\n1,3\n1\n0\n");
        type("-BLOCK\nB\n0,0\nALL\n\n-INSERT\nB\n0,0\n\n\n\nbanana\n\n-INSERT\nB\n9,0\n\n\n\nkitchen\n20\n");
    }

    // Collects the values from model space, with a space after each one. Objects that aren't
    // references are skipped, and attributes on sheets don't appear.
    std::string texts()
    {
        std::ostringstream all;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (const auto* const reference = ZrDbBlockReference::cast(walk.impEntity()))
                for (int i = 0; i < reference->numAttributes(); ++i)
                    all << zr::toUtf8(reference->attributeAt(i)->textString()) << ' ';
        return all.str();
    }
};

TEST_F(Attributes, ChangeAWordInAllOfThem)
{
    ASSERT_EQ(texts(), "banana 12 kitchen 20 ");
    // The tag is found in small letters too, and all three a of banana are changed, not just the
    // first.
    type("-ATTEDIT\nN\nN\n\nroom\n\na\nb\n");
    EXPECT_EQ(texts(), "bbnbnb 12 kitchen 20 ");
    // The value pattern 1* picks 12 and leaves 20 alone. The empty answer for the words to change
    // puts the new ones at the beginning.
    type("-ATTEDIT\nN\nY\nB\nAREA\n1*\nALL\n\n\nX-\n"); // in front
    EXPECT_EQ(texts(), "bbnbnb X-12 kitchen 20 ");
    type("-ATTEDIT\nN\nN\n\nROOM\n\nhut\nb\n");
    EXPECT_TRUE(hasSaid("\"hut\" stands in none"));
    type("U\n-ATTEDIT\nN\nN\nother\n\n\n");
    EXPECT_TRUE(hasSaid("Attributes found: 0."));
    EXPECT_EQ(prompt(), "Command: ");
    // The first U takes back the empty search, the second the X-. The search for hut was undone
    // above.
    type("U\nU\n"); // a search that found nothing counts too
    EXPECT_EQ(texts(), "bbnbnb 12 kitchen 20 ");
    type("-ATTEDIT\nN\nN\n\nROOM\nkitchen\nkitchen\nSmith, Ann\n");
    type("-ATTEDIT\nN\nN\n\nROOM\nSmith, Ann\nAnn\nEve\n"); // the comma parts no patterns there
    EXPECT_EQ(texts(), "bbnbnb 12 Smith, Eve 20 ");
    // The first edit stores the value "2?". Were ? a wildcard in the second one, 20 would match as
    // well and become 30.
    type("-ATTEDIT\nN\nN\n\nAREA\n12\n12\n2?\n-ATTEDIT\nN\nN\n\nAREA\n2?\n2\n3\n"); // nor the ? any letter
    type("-ATTEDIT\nN\nN\n\nAREA\n2#\n");                                           // nor # a digit
    EXPECT_EQ(texts(), "bbnbnb 3? Smith, Eve 20 ");
}

// The numbers of balloons, and of parts in lists.
static const std::string
    patternOfNumbers = "ATTDEF\n\nNR\n\n?\n9,1\n1\n0\n",
    numbersMadeAnew = patternOfNumbers + "-BLOCK TAG\nY 9,1 L \n",
    drawnNumbers =
        "ERASE ALL \n" + patternOfNumbers +
        "-BLOCK TAG\n9,1 L \n"
        "(setq b (tblobjname \"BLOCK\" \"TAG\") a (cdr (assoc -2 (tblsearch \"BLOCK\" \"TAG\"))))\n"
        "(entmake (list '(0 . \"MULTILEADER\") '(300 . \"CONTEXT_DATA{\") '(296 . 1) (cons 341 b) '(15 8 6 0)"
        " '(302 . \"LEADER{\") '(10 7 5 0) '(11 1 0 0) '(304 . \"LEADER_LINE{\") '(10 2 2 0) '(305 . \"}\") "
        "'(303 . \"}\") '(301 . \"}\") '(170 . 1) (cons 330 a) '(302 . \"17\")))\n"
        "(entmake (list '(0 . \"TABLE\") '(10 0 -9 0) '(91 . 1) '(92 . 1) '(171 . 2) (cons 340 b) (cons 331 "
        "a) '(300 . \"18\") (cons 349 b) (cons 331 a) '(300 . \"19\")))\n";

// Prices lie unseen where the names stand.
TEST_F(Attributes, ArePickedWhereTheyAreSeenAlsoBetweenTheirLetters)
{
    // The fixture's B has other attributes, so this block needs a drawing of its own.
    newDrawing();
    type("ATTDEF\n\nNAME\n\nx\n0,0\n20\n0\nATTDEF\nI\n\nPRICE\n\n0\n0,0\n20\n0\n-BLOCK\nB\n0,0\nALL\n\n");
    // NAME and the invisible PRICE start at the same point. The click falls low into a text 20
    // high, and must find the one that is seen.
    type("-INSERT\nB\n0,0\n\n\n\nH1\n1\nZOOM C 30,8 60\n(setq found (car (nentselp '(8 1))))\n");
    type("(strcat \"clicked: \" (cdr (assoc 2 (entget found))))\n");
    EXPECT_TRUE(hasSaid("clicked: NAME"));
    // Y limits the search to visible attributes. The price is 1 too and lies under the same click,
    // but must stay as it is.
    type("-ATTEDIT\nN\nY\n\n\n\n8,1\n\n1\n2\n");
    EXPECT_EQ(texts(), "H2 1 ");
}

TEST_F(Attributes, OfAllSheetsAreListedAndThoseOfThisOneChanged)
{
    // The sheet is copied after the insertion, so Second has a reference of its own with the value
    // hall.
    type("-LAYOUT\nS\nLayout1\n-INSERT\nB\n1,1\n\n\n\nhall\n30\n-LAYOUT\nC\nLayout1\nSecond\n");
    // C asks for letters and N for a number; three digits give the width and three the decimals,
    // so this column is 9 letters wide.
    ownHome.write("rows.txt", "ROOM C009000\n");
    type("-ATTEDIT\nN\nN\n\nROOM\nhall\nhall\nlobby\n");
    type("-ATTEXT\nC\n" + ownHome.folder + "/rows.txt\n" + ownHome.folder + "/rooms.csv\n");
    // The last two rows come from the sheets: lobby on Layout1, where the edit ran, and hall still
    // on the copy.
    EXPECT_EQ(ownHome.read("rooms.csv"), "'banana'\n'kitchen'\n'lobby'\n'hall'\n");
    type("SAVEAS\n\n" + ownHome.folder + "/house.dwg\n-ATTEXT\nC\n" + ownHome.folder + "/rows.txt\n\n");
    EXPECT_EQ(ownHome.read("house.txt"), ownHome.read("rooms.csv")) << "Enter takes the drawing's name";
}

TEST_F(Attributes, AreNumbersInListsOnlyAsAWhole)
{
    // ROOM gets 4 letters, so lobby is cut to lobb. AREA is a number with one decimal, and 10A
    // must count as none instead of being read as 10.
    ownHome.write("rows.txt", "ROOM C004000\nAREA N005001\n");
    type("ERASE ALL \nATTDEF\n\nROOM\n\n\n0,0\n1\n0\nATTDEF\n\nAREA\n\n\n0,3\n1\n0\n-BLOCK\nLAMP\n0,0 ALL \n"
         "ATTREQ 1\n-INSERT\nLAMP\n0,0 1 1 0\nhall\n10\n-INSERT\nLAMP\n9,0 1 1 0\nlobby\n10A\n"
         "-ATTEXT\nC\n" +
         ownHome.folder + "/rows.txt\n" + ownHome.folder + "/lamps.csv\n");
    const std::string told = said();
    EXPECT_NE(told.find("no numbers, and 0 in the list: 1, the first is AREA in row 2."), told.npos) << told;
    EXPECT_NE(told.find("too long for their column: 1, the first is ROOM in row 2."), told.npos) << told;
    EXPECT_EQ(ownHome.read("lamps.csv"), "'hall', 10.0\n'lobb', 0.0\n");
}

TEST_F(Attributes, CountForTheViewOnceTheyAreShown)
{
    // FAR is invisible and lies 5000 from the insertion point. Turned by 30 degrees it stands 2500
    // high, while the line alone is just 5 high, so VIEWSIZE tells whether it was counted.
    type("ERASE ALL \nLINE 0,0 10,0\n\nATTDEF I C\n\nFAR\nfar\n5000,0 100 0\n-BLOCK\nMARK\n0,0 ALL\n\n"
         "-INSERT\nMARK\n0,0 1 1 30\nZOOM E\nATTMODE 2\nZOOM E\n");
    EXPECT_GT(variable<double>(L"VIEWSIZE"), 1000);
    type("ATTMODE 1\nZOOM E\n");
    EXPECT_LT(variable<double>(L"VIEWSIZE"), 100);
}

// A parts list doesn't go on naming a valve that is gone.
TEST_F(Attributes, AreMissedByTextsThatRepeatThem)
{
    // The text holds a field that names the attribute by its handle (group 5) and repeats its
    // TextString.
    type("ATTDEF\n\nTAG\n\nx\n0,0\n1\n0\n-BLOCK\nVALVE\n0,0\nL\n\n-INSERT\nVALVE\n5,5\n\n\n\nHV-1\n"
         "(setq valve (entlast))\n(command \"_TEXT\" '(0 9) 1 0 (strcat \"%<\\\\ZrObjProp "
         "Object(%<\\\\_ObjId \" "
         "(cdr (assoc 5 (entget (entnext valve)))) \">%).TextString>%\"))\n(setq text (entlast))\n");
    const auto shown = [&] {
        // Discards what was said before, so that the answer after REGEN is the one examined.
        said();
        type("REGEN\n(cdr (assoc 1 (entget text)))\n");
        return said();
    };
    EXPECT_NE(shown().find("\"HV-1\""), std::string::npos);
    type("ERASE !valve\n\n");
    EXPECT_NE(shown().find("\"####\""), std::string::npos);
    // The undo must bring back the valve and also the link of the field, which showed #### in
    // between.
    type("U\nU\n");
    EXPECT_NE(shown().find("\"HV-1\""), std::string::npos);
}

TEST_F(Attributes, FollowOthersBesideAWordThatIsChanged)
{
    // The value is a field that repeats the ROOM of the second reference, followed by the plain
    // word sink. It goes into a third reference and into a text.
    type("(setq hall (entlast) old (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget "
         "(entnext hall)))) \">%).TextString>% sink\"))\n"
         "(command \"_-INSERT\" \"B\" '(20 0) 1 1 0 old \"5\")\n(command \"_TEXT\" '(0 9) 1 0 old)\n");
    // CHANGE and the first -ATTEDIT touch just the plain words beside the field. The last edit
    // changes the source, and after REGEN both followers must show hut, which proves that their
    // fields survived.
    type("CHANGE\n(entlast)\n\n\n\n\n\n\nkitchen tap\n-ATTEDIT\nN\nN\n\n\n*sink\nsink\noven\n"
         "-ATTEDIT\nN\nN\n\n\nkitchen\nkitchen\nhut\nREGEN\n");
    EXPECT_EQ(texts(), "banana 12 hut 20 hut oven 5 ");
    said();
    type("(cdr (assoc 1 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("\"hut tap\""));
}

// A plant's prefix is put in front of all tags, also on the sheets that repeat them.
TEST_F(Attributes, ThatRepeatOthersFollowThemWhenAllAreChanged)
{
    // The new reference's ROOM is nothing but a field that repeats kitchen.
    type("(setq hall (entnext (entlast)) repeated (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" "
         "(cdr (assoc 5 (entget hall))) \">%).TextString>%\"))\n"
         "(command \"_-INSERT\" \"B\" '(20 0) 1 1 0 repeated \"5\")\n");
    // Here plain words, which contain kitchen themselves, stand before the field.
    type("(command \"_-INSERT\" \"B\" '(40 0) 1 1 0 (strcat \"old kitchen: \" repeated) \"5\")\n");
    type("-ATTEDIT\nN\nN\n\nROOM\n*kitchen\n\n+S1-\nREGEN\n");
    // The attribute that is just a field gets the prefix through its source and not a second time.
    // The one with its own words gets it in front of them, and the field behind them shows the
    // source's prefix as well.
    EXPECT_EQ(texts(), "banana 12 +S1-kitchen 20 +S1-kitchen 5 +S1-old kitchen: +S1-kitchen 5 ");
    type("-ATTEDIT\nN\nN\n\nROOM\n*kitchen\nkitchen\nhut\nREGEN\n");
    EXPECT_EQ(texts(), "banana 12 +S1-hut 20 +S1-hut 5 +S1-old hut: +S1-hut 5 ");
    // Changing the source directly shows that the fields are still alive after both edits; the
    // plain words "old hut" stay.
    type("(entmod (list (cons -1 hall) (cons 1 \"bar\")))\nREGEN\n");
    EXPECT_EQ(texts(), "banana 12 bar 20 bar 5 +S1-old hut: bar 5 ");
    // The pattern +S1* picks the last attribute but not its source. The word bar comes from the
    // field there, so it can be replaced only by turning the field into plain text.
    type("-ATTEDIT\nN\nN\n\nROOM\n+S1*\nbar\ncellar\n");
    EXPECT_TRUE(hasSaid("Fields that are plain text now, as their letters were changed: 1"));
}

TEST_F(Attributes, AreReplacedAlsoWhereAFieldShowsPartOfTheWords)
{
    // The words "Rev 5" are plain up to the 5, which the field shows. Replacing them cuts across
    // the field, so the value becomes plain text and a message says so.
    type("USERI1 5\n-INSERT\nB\n20,0\n\n\n\nRev %<\\ZrVar USERI1>%\n5\n-ATTEDIT\nN\nN\n\nROOM\n\nRev 5\nRev "
         "6\n");
    EXPECT_EQ(texts(), "banana 12 kitchen 20 Rev 6 5 ");
    EXPECT_TRUE(hasSaid("plain text now, as their letters were changed: 1"));
}

// Texts are locked while wires are drawn; symbols are moved all the same.
TEST_F(Attributes, FollowTheirReferenceFromLockedLayers)
{
    type("-LAYER\nM\nTexts\n\nATTDEF\n\nNAME\n\nK1\n1,1\n1\n0\n-LAYER\nS\n0\n\n-BLOCK\nC\n0,0\nL\n\n");
    // The attribute starts at x = 1. The move by 3 brings it to 4 and the copy by 4 to 8, although
    // its layer Texts is locked by then.
    type("-INSERT\nC\n0,5\n\n\n\n\n-LAYER\nLO\nTexts\n\nMOVE\nL\n\n0,0\n3,0\nCOPY\nL\n\n0,0\n4,0\n\n");
    std::vector<double> places;
    ZrDbQuickSpaceIterator walk;
    // The fixture's references have two attributes each, so asking for one leaves them out.
    for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
        if (const auto* const reference = ZrDbBlockReference::cast(walk.impEntity());
            reference && reference->numAttributes() == 1)
            places.push_back(reference->attributeAt(0)->position().x);
    EXPECT_EQ(places, (std::vector<double>{4, 8}));
}

// They lie on layer 0 themselves, as in most blocks.
TEST_F(Attributes, StayWhereTheirReferenceIsLocked)
{
    // The reference lies on Fixed and its attributes on layer 0. The lock on the reference's layer
    // must protect them, though their own layer is open.
    type("-LAYER\nM\nFixed\n\n-INSERT\nB\n0,20\n\n\n\nkitchen\n\n-LAYER\nS\n0\nLO\nFixed\n\n");
    type("-ATTEDIT\nN\nN\n\nROOM\nkitchen\nkitchen\nhut\n");
    EXPECT_TRUE(hasSaid("More lie on locked layers: 1."));
    EXPECT_EQ(texts(), "banana 12 hut 20 kitchen 12 ");
}

TEST_F(Attributes, ChangeAloneWhereTheyAreClicked)
{
    // The first edit puts an L in front of 12, whose foot offers a point to click. The reference
    // has two attributes, but the click must find just this one.
    type("-ATTEDIT\nN\nN\n\nAREA\n12\n\nL\n-ATTEDIT\n\n\n\n\n1.3,3\n\n"); // on the foot of the L
    EXPECT_TRUE(hasSaid("Attributes found: 1."));
    type("V\nR\nnone\n\n");
    EXPECT_EQ(texts(), "banana none kitchen 20 ");
}

// Many stand in a plan, small or hidden: nobody shall change that of another symbol.
TEST_F(Attributes, AreShownAndNamedBeforeTheyChange)
{
    // The view is moved far away first. Editing one by one must bring kitchen, which starts at
    // 10,1, into view and keep the view's height of about 5.
    type("ZOOM W 500,500 510,505\n-ATTEDIT\n\n\nROOM\nkit*\nALL\n\n");
    EXPECT_TRUE(hasSaid("ROOM: kitchen"));
    EXPECT_NEAR(GetCurVP()->settings().view.centre.x, 11, 3);
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 5, 3) << "as large as before";
    cancel();
}

TEST_F(Attributes, ChangeOneAfterTheOther)
{
    // The tag ROOM limits the round to two attributes, banana and kitchen; AREA is never visited.
    type("-ATTEDIT\n\n\nROOM\n\nALL\n\n");
    const Imvel::Image marked = picture();
    type("V\nR\ncellar\n");
    EXPECT_NE(picture(), marked);
    // The settings up to red go to the first attribute. The empty answer moves on to the second,
    // where V and C replace a part of the value: kit becomes chic.
    type("H\n0.5\nA\n90\nP\n2,2\nC\nred\n\nV\nC\nkit\nchic\n\n");
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(texts(), "cellar 12 chicchen 20 ");
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    const ZrDbAttribute& first = *ZrDbBlockReference::cast(walk.impEntity())->attributeAt(0);
    EXPECT_EQ(first.height(), 0.5);
    EXPECT_NEAR(first.rotation(), 1.5707963, 1e-6);
    EXPECT_EQ(first.position(), ZrGePoint3d(2, 2, 0));
    EXPECT_EQ(first.color().colorIndex(), 1);
}

TEST_F(Attributes, OfPickedReferencesGetOneValue)
{
    // The corners are given from right to left, and the references stay picked for the command
    // that follows.
    click({1190, 790});
    click({2, 2}); // all that it touches
    type("ATTRIBUTEEDIT\nAREA\n\n7 m\n");
    EXPECT_EQ(texts(), "banana 7 m kitchen 7 m ");
    type("ATTRIBUTEEDIT\n");
    EXPECT_TRUE(prompt().starts_with("Edit the attributes")); // nothing is picked now
}

TEST_F(Attributes, GoIntoTables)
{
    const std::string folder = ownHome.folder;
    // Small letters, several spaces and empty lines at the end must be accepted in a template.
    ownHome.write(
        "rows.txt",
        "bl:name c006000\nBL:X    N010003\nbl:level n002000\nROOM    C005000\nAREA    N004001\n\n"); // as
                                                                                                     // editors
                                                                                                     // leave
                                                                                                     // it
    ownHome.write("wrong.txt", "BL:NAME C006000\nBL:X N257000\n");
    const auto extract = [&](const std::string& kind, const std::string& file) {
        type("-ATTEXT\n" + kind + "\n" + folder + "/rows.txt\n" + folder + "/" + file + "\n");
        return ownHome.read(file);
    };
    type("MOVE\nALL\n\n-0.00001,0\n\n"); // as it is after turning: no -0.000
    EXPECT_EQ(extract("C", "a.txt"), "'B', 0.000, 1,'banan',12.0\n'B', 9.000, 1,'kitch',20.0\n");

    // Numbers keep their value, or none is there.
    ownHome.write("narrow.txt", "BL:X N005002\nBL:Y N003000\nROOM C006000\n");
    // With commas between the values a number may be wider than its column, so 1234.57 stays whole
    // in a width of 5, while letters are still cut.
    type("MOVE\nALL\n\n1234.567,-12345\n\n-ATTEXT\nC\n" + folder + "/narrow.txt\n" + folder + "/n.txt\n");
    EXPECT_EQ(ownHome.read("n.txt"), "1234.57,-12345,'banana'\n1243.57,-12345,'kitche'\n");
    type("-ATTEXT\nS\n" + folder + "/narrow.txt\n" + folder + "/columns.txt\n");
    // Fixed columns can't grow: widths 5 and 3 are filled with eight # signs, as a shortened
    // number would be a wrong one.
    EXPECT_EQ(ownHome.read("columns.txt"), "########banana\n########kitche\n");

    // Inside another block, mirrored, and in a grid; on the layer of what is around it.
    type("ERASE\nALL\n\n-INSERT\nB\n1,0\n\n\n\nO'x\n3 x 4\n-BLOCK\nOUTER\n0,0\nALL\n\n");
    type("MINSERT\nOUTER\n0,0\n-2\n2\n0\n1\n2\n10\n");
    // B lies at x = 1 within OUTER; the factor -2 takes it to -2, and the second column, 10
    // further, to 8. The 2 is the depth of nesting, and "3 x 4" is no number.
    EXPECT_EQ(extract("S", "b.txt"), "B         -2.000 2O'x   0.0\nB          8.000 2O'x   0.0\n");
    EXPECT_NE(extract("C", "c.txt").find("'O''x'"), std::string::npos) << "spreadsheets would make two of it";

    // What can't be stretched stays in a block without a name.
    type("ERASE\nALL\n\n-INSERT\nB\n1,0\n\n\n30\nhall\n5.5\n-BLOCK\nTURNED\n0,0\nALL\n\n");
    // The factors 1 and 2 would stretch B, which is turned by 30 degrees, so EXPLODE can't make a
    // plain reference of it. It must still be listed as B on level 2.
    type("-INSERT\nTURNED\n0,0\n1\n2\n0\nEXPLODE\nL\n\n");
    EXPECT_EQ(extract("C", "d.txt"), "'B', 1.000, 2,'hall', 5.5\n");

    type("-ATTEXT\nC\n" + folder + "/wrong.txt\n");
    EXPECT_TRUE(hasSaid("Line 2 of the template is wrong: \"BL:X N257000\". It should be like NAME C012000"));
    EXPECT_EQ(prompt(), "Command: ");
    type("-ATTEXT\nD\n" + folder + "/c.dxx\n");
    const std::string groups = ownHome.read("c.dxx");
    EXPECT_TRUE(groups.starts_with("  0\nINSERT\n"));
    EXPECT_NE(groups.find("\n  2\nROOM\n"), std::string::npos);
    EXPECT_TRUE(groups.ends_with("  0\nSEQEND\n  0\nEOF\n"));
}

TEST_F(Attributes, MayBeAskedForInDialogs)
{
    // The functions below are handed over as plain pointers and can't capture anything, so what
    // they share with the test is static.
    static int edits = 0;
    static CAttribTextParameters wanted;
    static const ZrString file = zr::fromUtf8(ownHome.folder + "/dialog.dxx");
    // An empty tag stands for a cancelled dialog; that is the state in which the first ATTDEF
    // runs.
    const auto define = +[](CAttribTextParameters& parameters) {
        parameters = wanted;
        return !wanted.tag.empty();
    };
    const auto extract = +[](ZrString&, ZrString& path, int& format, ZrDbObjectIdArray&) {
        path = file;
        format = 2;
        return true;
    };
    // Stands in for the dialog module. The functions are looked up by name and their types are
    // lost in the casts, so their signatures must match what the commands call.
    zrrxAddBuiltInModule(L"ZrAttribute.zcx",
                         [](ZrRx::AppMsgCode message, void*) {
                             if (message == ZrRx::kInitAppMsg)
                                 zrrxRegisterService(L"QnlkAttributes");
                             return 0;
                         },
                         {{"MFCAttributeDefinition", reinterpret_cast<void*>(define)},
                          {"MFCAttributeEdit", reinterpret_cast<void*>(+[] { ++edits; })},
                          {"MFCAttributeExtract", reinterpret_cast<void*>(extract)}});
    type("ERASE ALL \nATTDEF\n"); // cancelled
    EXPECT_EQ(prompt(), "Command: ");
    wanted = {L"door", L"Which?", L"oak", {4, 3, 0}, ZrDbText::kRight, ZrDbText::kTop, 0.5, 90};
    type("ATTDEF\n");
    // The place is now asked for at the prompt, and 7,7 must win over the 4,3 still held in
    // wanted.
    wanted.specifyOnScreen = true;
    type("ATTDEF\n7,7\nATTEDIT\n");
    EXPECT_EQ(edits, 1);
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    for (const ZrGePoint3d& place : {ZrGePoint3d(4, 3, 0), ZrGePoint3d(7, 7, 0)}) {
        ASSERT_TRUE(walk.currentStub());
        const ZrDbAttributeDefinition& made = *ZrDbAttributeDefinition::cast(walk.impEntity());
        EXPECT_EQ(made.tag() + L" " + made.prompt() + L" " + made.textString(), L"DOOR Which? oak");
        EXPECT_EQ(made.alignmentPoint(), place);
        EXPECT_EQ(made.height(), 0.5);
        EXPECT_NEAR(made.rotation(), M_PI / 2, 1e-9);
        walk.nextStub();
    }
    inCommand(DialogAttributeExtract);
    EXPECT_TRUE(ownHome.read("dialog.dxx").ends_with("EOF\n"));
    // Otherwise later tests would go on getting these functions instead of the prompts.
    zrrxUnloadModule(L"ZrAttribute.zcx");
    zrrxAddBuiltInModule(L"ZrAttribute.zcx", [](ZrRx::AppMsgCode, void*) { return -1; }); // gone again
}

TEST_F(Attributes, HaveFieldsThatKnowTheirReference)
{
    // _BlockRef stands for the reference that the attribute belongs to, so one definition shows
    // another result in each reference.
    type("ERASE\nALL\n\nATTDEF\n\nNAME\n\n%<\\ZrObjProp Object(%<\\_BlockRef>%).Name>%\n1,1\n1\n0\n");
    type("-BLOCK\nSeat\n0,0\nALL\n\n-INSERT\nSeat\n0,0\n\n\n\n\n");
    EXPECT_EQ(texts(), "Seat ");
    type("-INSERT\nSeat\n0,5\n\n\n\n%<\\ZrObjProp Object(%<\\_BlockRef>%).InsertionPoint \\f "
         "\"%lu2%pr0\">%\n");
    EXPECT_EQ(texts(), "Seat 0,5,0 ");
    type("MOVE\nL\n\n0,0\n2,0\nREGEN\n");
    EXPECT_EQ(texts(), "Seat 2,5,0 ");
    type("COPY\nL\n\n0,0\n0,4\n\nREGEN\n");
    // The field of the copy must tell the copy's own place, 5 + 4 = 9, and not that of its source.
    EXPECT_EQ(texts(), "Seat 2,5,0 2,9,0 ");
    // Takes back REGEN, COPY, REGEN and MOVE; the second reference is again at 0,5.
    type("U\nU\nU\nU\nREGEN\n");
    EXPECT_EQ(texts(), "Seat 0,5,0 ");
    // The place is kept as a quoted expression, so it can be evaluated again after OOPS. USERI1
    // becomes 1 if the attribute of the mirrored reference is back within 1e-6.
    type("-INSERT\nSeat\n9,5\n-1\n1\n0\n%<\\ZrObjProp Object(%<\\_BlockRef>%).InsertionPoint>%\n"
         "(setq start '(cdr (assoc 10 (entget (entnext (entlast))))) before (eval start))\n"
         "ERASE\nL\n\nOOPS\n(if (equal (eval start) before 1e-6) (setvar \"USERI1\" 1))\n");
    EXPECT_EQ(variable<int>(L"USERI1"), 1) << "it comes back where it was";
}

// As if they had been placed at the new scale at first.
TEST_F(Attributes, OfMirroredBlocksStayBesideThemAtANewScale)
{
    // Inserts two mirrored references, with one part of the typing before and one after, and
    // returns the corners of their attributes in hundredths, so that tiny differences don't count.
    const auto places = [&](const std::string& before, const std::string& after) {
        type("CANNOSCALE 1:1\nERASE\nALL\n\n" + before +
             "-INSERT\nSwitch\n0,0\n-1\n1\n30\nW12\n"
             "-INSERT\nSwitch\n50,0\n1\n-1\n0\nW12\n" +
             after);
        std::ostringstream all;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub()) {
            ZrArray<ZrGePoint3d> corners;
            ZrDbBlockReference::cast(walk.impEntity())->attributeAt(0)->getBoundingPoints(corners);
            for (const ZrGePoint3d& each : corners)
                all << std::lround(each.x * 100) << ',' << std::lround(each.y * 100) << ' ';
        }
        return all.str();
    };
    type("ANNOAUTOSCALE 4\n");
    for (const std::string alignment : {"10,-3\n2\n0", "10,-3\n2\n90", "J\nBR\n10,-3\n2\n0"}) {
        type("ATTDEF\nA\n\nNR\n\nW0\n" + alignment + "\n-BLOCK\nSwitch\n0,0\nALL\n\n");
        // The same scale is set once after the insertion and once before it; both ways must give
        // the same corners.
        EXPECT_EQ(places("", "CANNOSCALE 1:2\n"), places("CANNOSCALE 1:2\n", "")) << alignment;
        // The name must be free again, or -BLOCK would ask in the next round whether to define it
        // anew, and take the wrong answers.
        type("ERASE\nALL\n\n-PURGE\nB\nSwitch\nN\nCANNOSCALE 1:1\n");
    }
    type("ANNOAUTOSCALE -4\n");
}

// The left door of a plan is the right one with a factor of -1.
TEST_F(Attributes, OfBlocksThatArePlacedMirroredAreAsMirrorLeavesThem)
{
    // Adding 0.0 turns -0.0 into 0.0, which would otherwise be printed as "-0" and differ.
    const auto rounded = [](double value) { return std::round(value * 1000) / 1000 + 0.0; };
    const auto place = [&] {
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        const ZrDbAttribute& text = *ZrDbBlockReference::cast(walk.impEntity())->attributeAt(0);
        std::ostringstream all;
        all << zr::toUtf8(text.textString()) << ' ' << rounded(text.position().x) << ','
            << rounded(text.position().y) << ' ' << rounded(text.rotation()) << ' ' << text.isBackward()
            << text.isUpsideDown();
        return all.str();
    };
    for (const std::string mirrtext : {"0", "1"})
        for (const std::string alignment : {"2,2\n1\n0", "J\nBR\n2,2\n1\n0", "2,2\n1\n180"})
            for (const auto& [factors, line] : {std::pair("-1\n1", "0,5"), std::pair("1\n-1", "5,0")}) {
                type("ERASE\nALL\n\nMIRRTEXT " + mirrtext + "\nATTDEF\n\nROOM\n\n\n" + alignment +
                     "\n-BLOCK\nDoor\n0,0\nALL\n\n-INSERT\nDoor\n0,0\n1\n1\n0\nkitchen\nMIRROR\nL\n\n0,"
                     "0\n" +
                     line + "\nY\n");
                // MIRROR deletes its source (Y), so the first object in the drawing is the
                // mirrored reference.
                const std::string mirrored = place();
                type("ERASE\nALL\n\n-INSERT\nDoor\n0,0\n" + std::string(factors) + "\n0\nkitchen\n");
                EXPECT_EQ(place(), mirrored) << mirrtext << alignment << factors;
                // Starts with the shorter wc and changes it afterwards; the text must end up where
                // it would be had kitchen been typed at once.
                type("ERASE\nALL\n\n-INSERT\nDoor\n0,0\n" + std::string(factors) +
                     "\n0\nwc\n-ATTEDIT\nN\nN\n\n\n\nwc\nkitchen\n");
                EXPECT_EQ(place(), mirrored) << "renamed " << mirrtext << alignment << factors;
                type("ERASE\nALL\n\n-PURGE\nB\nDoor\nN\n");
            }
    type("MIRRTEXT 0\n");
}

// Flats round a staircase are mirrored first, and get their names later.
TEST_F(Attributes, OfMirroredBlocksGrowAsIfTheirWordsHadBeenThereBefore)
{
    const auto middle = [&] {
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        return ZrDbBlockReference::cast(walk.impEntity())->attributeAt(0)->middle();
    };
    const std::string renamed = "-ATTEDIT\nN\nN\n\n\n\nwc\nkitchen\n";
    const auto mirror = [](const std::string& to) { return "MIRROR\nL\n\n0,0\n" + to + "\nY\n"; };
    type("MIRRTEXT 0\n");
    // M defines an attribute of several lines, whose value needs one Enter more to end.
    for (const std::string kind : {"", "M\n"})
        for (const std::string& mirrored :
             {mirror("0,5"), mirror("0,5") + mirror("5,0"), mirror("5,2") + mirror("1,4")}) {
            const auto place = [&](const std::string& word) {
                type("ERASE\nALL\n\n-INSERT\nFlat\n0,0\n1\n1\n0\n" + word + (kind.empty() ? "\n" : "\n\n") +
                     mirrored);
            };
            type("ERASE\nALL\n\nATTDEF\n" + kind + "\nROOM\n\n\n2,2\n1\n0\n-BLOCK\nFlat\n0,0\nALL\n\n");
            place("kitchen");
            const ZrGePoint3d before = middle();
            // The same way again with the short word, which is made longer after the mirroring.
            // The middle shows on which side the text has grown.
            place("wc");
            type(renamed);
            EXPECT_NEAR(middle().distanceTo(before), 0, 1e-6) << kind << mirrored << renamed;
            type("ERASE\nALL\n\n-PURGE\nB\nFlat\nN\n");
        }
    // Turned by 180 degrees about 9,9, the attribute starts at x = 7 and runs to the left. Setting
    // its angle to 0 by hand makes it run to the right, so the longer word must have its middle
    // beyond 7.
    type("ATTDEF\n\nROOM\n\n\n2,2\n1\n0\n-BLOCK\nFlat\n0,0\nALL\n\n-INSERT\nFlat\n9,9\n1\n1\n180\nwc\n"
         "-ATTEDIT\nY\n\n\n\nALL\n\nA\n0\nX\n" +
         renamed);
    EXPECT_GT(middle().x, 7) << "turned by hand it goes on from its own place";
}

// References from one circuit page to another follow when pages get other names.
TEST_F(Attributes, TellOnWhichSheetTheyLie)
{
    // The handle h belongs to the attribute on Layout1. The text on the sheet Other asks for that
    // attribute's Layout through a field, not for its own.
    type("-LAYOUT\nS\nLayout1\n-INSERT\nB\n1,1\n\n\n\nK1\n\n(setq h (cdr (assoc 5 (entget (entnext "
         "(entlast))))))\n"
         "-LAYOUT\nN\nOther\n-LAYOUT\nS\nOther\n(entmake (list '(0 . \"TEXT\") '(67 . 1) '(10 1 1 0) '(40 . "
         "1.0) (cons 1 "
         "(strcat \"/%<\\\\ZrObjProp Object(%<\\\\_ObjId \" h \">%).Layout>%\"))))\n(setq text (entlast))\n");
    said();
    type("-LAYOUT\nR\nLayout1\n04a\nREGENALL\n(assoc 1 (entget text))\n");
    EXPECT_TRUE(hasSaid("\"/04a\"")) << said();
}

TEST_F(Attributes, OfferWhatTheirFieldsSayOnThisSheet)
{
    type("ERASE\nALL\n\nATTDEF\n\nSHEET\nSheet\n%<\\ZrVar CTAB>%\n1,1\n1\n0\n-BLOCK\nTitle\n0,0\nALL\n\n");
    type("TILEMODE 0\n-INSERT\nTitle\n0,0\n\n\n\n");
    // The default is a field with CTAB; the prompt must offer the sheet's name, not the code of
    // the field.
    EXPECT_EQ(prompt(), "Sheet <Layout1>: ");
    cancel();
    type("TILEMODE 1\n");
}

TEST_F(Attributes, BelongToNotesAndCellsUnderAnotherTagToo)
{
    const std::string plan = ownHome.folder + "/renamed.dwg",
                      renamed = "(setq a (entget (cdr (assoc -2 (tblsearch \"BLOCK\" \"TAG\")))))\n"
                                "(entmod (subst '(2 . \"POS\") '(2 . \"NR\") a))\n";
    // The values of the note and the cells were stored with the first definition of NR. They must
    // survive a new definition, also one that is undone, and then another tag.
    for (const std::string& typed : {numbersMadeAnew, numbersMadeAnew + "U\n"}) {
        // EXPLODE turns the note and the table into references, which texts() can read: 17 from
        // the note, 18 and 19 from the cells.
        type(drawnNumbers + typed + renamed + "EXPLODE ALL \n");
        EXPECT_EQ(texts(), "17 18 19 ") << typed;
        newDrawing();
    }
    type(drawnNumbers + "SAVEAS\n\n" + plan + "\n");
    close();
    // The same with a file in between: the definition is replaced and saved in one session and its
    // tag changed in the next, so the link must be kept in the file.
    type("OPEN\n" + plan + "\n" + numbersMadeAnew + "QSAVE\n");
    close();
    type("OPEN\n" + plan + "\n" + renamed + "EXPLODE ALL \n");
    EXPECT_EQ(texts(), "17 18 19 ");
}
