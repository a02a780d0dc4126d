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
        type("ATTDEF\n\nROOM\n\nhall\n1,1\n1\n0\nATTDEF\n\nAREA\n\n12\n1,3\n1\n0\n");
        type("-BLOCK\nB\n0,0\nALL\n\n-INSERT\nB\n0,0\n\n\n\nbanana\n\n-INSERT\nB\n9,0\n\n\n\nkitchen\n20\n");
    }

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

TEST_F(Attributes, DontLoseTheirValuesInSilence)
{
    type("EXPLODE ALL \n");
    EXPECT_TRUE(hasSaid("without their values: 4."));
}

TEST_F(Attributes, ChangeAWordInAllOfThem)
{
    ASSERT_EQ(texts(), "banana 12 kitchen 20 ");
    type("-ATTEDIT\nN\nN\n\nroom\n\na\nb\n");
    EXPECT_EQ(texts(), "bbnbnb 12 kitchen 20 ");
    type("-ATTEDIT\nN\nY\nB\nAREA\n1*\nALL\n\n\nX-\n"); // in front
    EXPECT_EQ(texts(), "bbnbnb X-12 kitchen 20 ");
    type("-ATTEDIT\nN\nN\n\nROOM\n\nhut\nb\n");
    EXPECT_TRUE(hasSaid("\"hut\" stands in none"));
    type("U\n-ATTEDIT\nN\nN\nother\n\n\n");
    EXPECT_TRUE(hasSaid("Attributes found: 0."));
    EXPECT_EQ(prompt(), "Command: ");
    type("U\nU\n"); // a search that found nothing counts too
    EXPECT_EQ(texts(), "bbnbnb 12 kitchen 20 ");
    type("-ATTEDIT\nN\nN\n\nROOM\nkitchen\nkitchen\nSmith, Ann\n");
    type("-ATTEDIT\nN\nN\n\nROOM\nSmith, Ann\nAnn\nEve\n"); // the comma parts no patterns there
    EXPECT_EQ(texts(), "bbnbnb 12 Smith, Eve 20 ");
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

// Bar 17 gets another number, which circles beside it show, too.
TEST_F(Attributes, AreToldThatStayInNotesAndTables)
{
    type(drawnNumbers + "-LAYOUT\nS\nLayout1\nPSPACE\n-ATTEDIT\nN\nN\n\n\n17,18\n");
    EXPECT_TRUE(hasSaid("More stand in notes with leaders or in tables, and stay as they are: 2.")) << said();
    type("TILEMODE 1\n-ATTEDIT\nN\nN\n\n\n1\n");
    EXPECT_FALSE(hasSaid("More stand in notes"));
}

// Prices lie unseen where the names stand.
TEST_F(Attributes, ArePickedWhereTheyAreSeenAlsoBetweenTheirLetters)
{
    newDrawing();
    type("ATTDEF\n\nNAME\n\nx\n0,0\n20\n0\nATTDEF\nI\n\nPRICE\n\n0\n0,0\n20\n0\n-BLOCK\nB\n0,0\nALL\n\n");
    type("-INSERT\nB\n0,0\n\n\n\nH1\n1\nZOOM C 30,8 60\n(setq found (car (nentselp '(8 1))))\n");
    type("(strcat \"clicked: \" (cdr (assoc 2 (entget found))))\n");
    EXPECT_TRUE(hasSaid("clicked: NAME"));
    type("-ATTEDIT\nN\nY\n\n\n\n8,1\n\n1\n2\n");
    EXPECT_EQ(texts(), "H2 1 ");
}

TEST_F(Attributes, TellWhatTheirListLacks)
{
    type("ERASE\nALL\n\nATTDEF\n\nNR\n\n1\n0,0\n1\n0\nATTDEF\n\nNR\n\n1\n0,3\n1\n0\n-BLOCK\nPAIR\n0,"
         "0\nALL\n\n");
    type("-INSERT\nPAIR\n0,0\n\n\n\n\n\n-INSERT\nPAIR\n9,0\n\n\n\n4\n5\n");
    ownHome.write("rows.txt", "NR C009000\nWAT N009000\n");
    type("-ATTEXT\nC\n" + ownHome.folder + "/rows.txt\n" + ownHome.folder + "/shared.csv\n");
    const std::string told = said();
    EXPECT_NE(told.find("none of the symbols has: WAT\n"), told.npos) << told;
    EXPECT_NE(told.find("the same tag before them: 1, the first in row 2."), told.npos) << told;
    EXPECT_EQ(ownHome.read("shared.csv"), "'1', 0\n'4', 0\n");
}

TEST_F(Attributes, ThatLieOnOtherSheetsAreCountedAndListed)
{
    type("-LAYOUT\nS\nLayout1\n-INSERT\nB\n1,1\n\n\n\nhall\n30\n-LAYOUT\nC\nLayout1\nSecond\n");
    ownHome.write("rows.txt", "ROOM C009000\n");
    type("-ATTEDIT\nN\nN\n\nROOM\nhall\nYes\nhall\nlobby\n");
    type("-ATTEXT\nC\n" + ownHome.folder + "/rows.txt\n" + ownHome.folder + "/all.csv\n");
    EXPECT_EQ(ownHome.read("all.csv"), "'banana'\n'kitchen'\n'lobby'\n'lobby'\n");
    type("U\nU\n-ATTEDIT\nN\nN\n\nROOM\n\nNo\nhall\nporch\n");
    EXPECT_TRUE(hasSaid("Attributes found: 3.\nMore lie on other sheets: 1."));
    type("-BLOCK\nFLAT\n0,0\nALL\n\n-INSERT\nFLAT\n0,0\n\n\n\n-ATTEDIT\nN\nN\n\nROOM\n\nNo\nporch\nhall\n");
    EXPECT_TRUE(hasSaid("More stand within other blocks, and stay as they are: "));
    type("U\nU\nU\n");
    type("-ATTEXT\nC\n" + ownHome.folder + "/rows.txt\n" + ownHome.folder + "/rooms.csv\n");
    EXPECT_EQ(ownHome.read("rooms.csv"), "'banana'\n'kitchen'\n'porch'\n'hall'\n");
    type("SAVEAS\n\n" + ownHome.folder + "/house.dwg\n-ATTEXT\nC\n" + ownHome.folder + "/rows.txt\n\n");
    EXPECT_EQ(ownHome.read("house.txt"), ownHome.read("rooms.csv")) << "Enter takes the drawing's name";
    ownHome.write("rows.txt", "ROOM C009000\nBL:X N009002\nBL:ORIENT N009002\n");
    type("UCS\n5,5\n\n-ATTEXT\nC\n" + ownHome.folder + "/rows.txt\n" + ownHome.folder + "/places.txt\n");
    const std::string told = said();
    EXPECT_NE(told.find("Places are counted in the world's coordinate system"), told.npos);
    EXPECT_EQ(told.find("BL:ORIENT counts"), told.npos) << "a system that is only moved has the same angles";
    type("UCS\nW\n");
    for (const auto& [variable, value] : {std::pair("ANGBASE", "90"), std::pair("AUNITS", "2")}) {
        type(std::string(variable) + "\n" + value + "\n-ATTEXT\nC\n" + ownHome.folder + "/rows.txt\n" +
             ownHome.folder + "/" + variable + ".txt\n" + variable + "\n0\n");
        EXPECT_TRUE(hasSaid("BL:ORIENT counts degrees counterclockwise from the X axis")) << variable;
    }
}

// A variant of which some layers are frozen has fewer seats than the drawing.
TEST_F(Attributes, ThatAreHiddenAreListedButTold)
{
    ownHome.write("rows.txt", "ROOM C009000\n");
    const std::string write = "-ATTEXT\nC\n" + ownHome.folder + "/rows.txt\n" + ownHome.folder;
    type("-LAYER\nM\nPIT\n\n-INSERT\nB\n5,1\n\n\n\nhall\n30\n-BLOCK\nROW\n0,0\nL\n\n-INSERT\nROW\n0,0\n\n\n\n"
         "-LAYER\nS\n0\n\n" +
         write + "/whole.csv\n");
    EXPECT_FALSE(hasSaid("hidden now"));
    type("-LAYER\nF\nPIT\n\n" + write + "/pit.csv\n");
    EXPECT_TRUE(hasSaid("now: 1, the first is row 3."));
    EXPECT_EQ(ownHome.read("pit.csv"), "'banana'\n'kitchen'\n'hall'\n");
}

TEST_F(Attributes, CountForTheViewOnceTheyAreShown)
{
    type("ERASE ALL \nLINE 0,0 10,0\n\nATTDEF I C\n\nFAR\nfar\n5000,0 100 0\n-BLOCK\nMARK\n0,0 ALL\n\n"
         "-INSERT\nMARK\n0,0 1 1 30\nZOOM E\nATTMODE 2\nZOOM E\n");
    EXPECT_GT(variable<double>(L"VIEWSIZE"), 1000);
    type("ATTMODE 1\nZOOM E\n");
    EXPECT_LT(variable<double>(L"VIEWSIZE"), 100);
}

// Nobody sees them, and orders twice as many.
TEST_F(Attributes, ThatLieExactlyOnOthersAreTold)
{
    ownHome.write("rows.txt", "ROOM C009000\n");
    const std::string write = "-ATTEXT\nC\n" + ownHome.folder + "/rows.txt\n" + ownHome.folder;
    type("CUTCLIP ALL \nPASTEORIG\n" + write + "/once.csv\n");
    const std::string once = said();
    EXPECT_EQ(once.find("twice"), once.npos) << once;
    type("COPYCLIP ALL \nPASTEORIG\n");
    const std::string told = said();
    EXPECT_NE(told.find("exactly on them: 2."), told.npos) << told;
    EXPECT_EQ(told.find("exactly on them"), told.rfind("exactly on them")) << "once is enough: " << told;
    type(write + "/twice.csv\n");
    EXPECT_TRUE(hasSaid("the texts of others: 2, the first is row 3."));
    type("-INSERT\nB\n5,9\n\n\n\nhall\n30\n");
    EXPECT_FALSE(hasSaid("exactly on them"));
    type("-INSERT\nB\n5,9\n\n\n\nhall\n30\n");
    EXPECT_TRUE(hasSaid("exactly on them: 1."));
    // From one joint a track goes two ways.
    type("ERASE ALL \nARC 0,0 2,0.5 4,2\nATTDEF\n\nROOM\n\nR1\n0,0\n1\n0\n-BLOCK\nR1\n0,0\nALL\n\n"
         "-INSERT\nR1\n0,0 1 1 0\n\n-INSERT\nR1\n0,0 -1 1 0\n\n" +
         write + "/ways.csv\n");
    EXPECT_FALSE(hasSaid("the texts of others"));
    type("-INSERT\nR1\n0,0 1 -1 180\n\n" + write + "/track.csv\n");
    EXPECT_TRUE(hasSaid("the texts of others: 1, the first is row 3."));
}

// Tiles of 10 side by side, the last of them turned, all of them drawn on a layer of their own.
TEST_F(Attributes, OfWhatIsntSeenOrNotLoadedAreTold)
{
    ownHome.write("rows.txt", "BL:LAYER C009000\nPRICE C009000\n");
    int lists = 0;
    const auto list = [&] {
        said();
        type("-ATTEXT\nC\n" + ownHome.folder + "/rows.txt\n" + ownHome.folder + "/list" +
             std::to_string(++lists) + ".csv\n");
        const std::string text = said();
        const std::size_t remark = text.find("now: "), loaded = text.find("Left out");
        return remark != std::string::npos   ? text.substr(remark + 5, text.find('.', remark) - remark - 5)
               : loaded != std::string::npos ? text.substr(loaded, text.find('\n', loaded) - loaded)
                                             : "all";
    };
    type("ERASE\nALL\n\n-LAYER\nM\nCLAY\n\nLINE\n0,0\n10,0\n10,5\n\nATTDEF\n\nPRICE\n\n18\n1,1\n1\n0\n"
         "-LAYER\nS\n0\n\n-BLOCK\nTILE\n0,0\nALL\n\nATTREQ\n0\n");
    for (const char* const place : {"0,0", "10,0", "20,0"})
        type("-INSERT\nTILE\n" + std::string(place) + "\n1\n1\n0\n");
    type("ZOOM\nE\nROTATE\nL\n\n20,0\n30\n");
    EXPECT_EQ(list(), "all");
    type("-LAYER\nF\nCLAY\n\n");
    EXPECT_EQ(list(), "3, the first is row 1");
    type("-LAYER\nT\nCLAY\n\n-BLOCK\nWALL\n0,0\nALL\n\n-INSERT\nWALL\n0,0\n1\n1\n0\nZOOM\nE\n"
         "XCLIP\nALL\n\nN\nR\n0,0\n10,5\n");
    EXPECT_EQ(list(), "2, the first is row 2") << "a neighbour touches the boundary";
    type("XCLIP\nALL\n\nN\nY\nI\nR\n0,0\n10,5\n");
    EXPECT_EQ(list(), "1, the first is row 1");
    type("XCLIP\nALL\n\nOFF\n");
    EXPECT_EQ(list(), "all");
    type("ERASE\nALL\n\nATTDEF\n\nPRICE\n\n18\n3,3\n1\n0\n-BLOCK\nLABEL\n0,0\nL\n\n"
         "-INSERT\nLABEL\n0,0\n1\n1\n0\nZOOM\nE\nXCLIP\nL\n\nN\nR\n2,2\n9,5\n");
    EXPECT_EQ(list(), "all") << "a text beside its place is seen";
    type("ERASE\nALL\n\nMINSERT\nTILE\n0,0\n1\n1\n0\n1\n5\n10\nZOOM\nE\nXCLIP\nL\n\nN\nR\n0,0\n20,5\n");
    EXPECT_EQ(list(), "3, the first is row 3") << "by the boundary of the columns themselves";

    type("-WBLOCK\n" + ownHome.folder + "/yard.dwg\nWALL\nERASE\nALL\n\n-LAYER\nM\nPIT\nS\n0\n\n-XREF\nA\n" +
         ownHome.folder + "/yard.dwg\n0,0\n1\n1\n0\nCHPROP\nL\n\nLA\nPIT\n\n");
    EXPECT_EQ(list(), "all");
    EXPECT_TRUE(ownHome.read("list8.csv").starts_with("'PIT','18'\n")) << "layer 0 is that of the reference";
    type("-XREF\nU\nyard\n");
    EXPECT_EQ(list(), "Left out, as they aren't loaded: yard");
}

// A parts list doesn't go on naming a valve that is gone.
TEST_F(Attributes, AreMissedByTextsThatRepeatThem)
{
    type("ATTDEF\n\nTAG\n\nx\n0,0\n1\n0\n-BLOCK\nVALVE\n0,0\nL\n\n-INSERT\nVALVE\n5,5\n\n\n\nHV-1\n"
         "(setq valve (entlast))\n(command \"_TEXT\" '(0 9) 1 0 (strcat \"%<\\\\ZrObjProp "
         "Object(%<\\\\_ObjId \" "
         "(cdr (assoc 5 (entget (entnext valve)))) \">%).TextString>%\"))\n(setq text (entlast))\n");
    const auto shown = [&] {
        said();
        type("(cdr (assoc 1 (entget text)))\n");
        return said();
    };
    EXPECT_NE(shown().find("\"HV-1\""), std::string::npos);
    type("ERASE !valve\n\n");
    EXPECT_NE(shown().find("\"####\""), std::string::npos);
    type("U\n");
    EXPECT_NE(shown().find("\"HV-1\""), std::string::npos);
}

TEST_F(Attributes, FollowOthersBesideAWordThatIsChanged)
{
    type("(setq hall (entlast) old (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget "
         "(entnext hall)))) \">%).TextString>% sink\"))\n"
         "(command \"_-INSERT\" \"B\" '(20 0) 1 1 0 old \"5\")\n(command \"_TEXT\" '(0 9) 1 0 old)\n");
    type("CHANGE\n(entlast)\n\n\n\n\n\n\nkitchen tap\n-ATTEDIT\nN\nN\n\n\n*sink\nsink\noven\n"
         "-ATTEDIT\nN\nN\n\n\nkitchen\nkitchen\nhut\n");
    EXPECT_EQ(texts(), "banana 12 hut 20 hut oven 5 ");
    said();
    type("(cdr (assoc 1 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("\"hut tap\""));
}

// A plant's prefix is put in front of all tags, also on the sheets that repeat them.
TEST_F(Attributes, ThatRepeatOthersFollowThemWhenAllAreChanged)
{
    type("(setq hall (entnext (entlast)) repeated (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" "
         "(cdr (assoc 5 (entget hall))) \">%).TextString>%\"))\n"
         "(command \"_-INSERT\" \"B\" '(20 0) 1 1 0 repeated \"5\")\n");
    type("(command \"_-INSERT\" \"B\" '(40 0) 1 1 0 (strcat \"old kitchen: \" repeated) \"5\")\n");
    type("-ATTEDIT\nN\nN\n\nROOM\n*kitchen\n\n+S1-\n");
    EXPECT_EQ(texts(), "banana 12 +S1-kitchen 20 +S1-kitchen 5 +S1-old kitchen: +S1-kitchen 5 ");
    type("-ATTEDIT\nN\nN\n\nROOM\n*kitchen\nkitchen\nhut\n");
    EXPECT_EQ(texts(), "banana 12 +S1-hut 20 +S1-hut 5 +S1-old hut: +S1-hut 5 ");
    type("(entmod (list (cons -1 hall) (cons 1 \"bar\")))\nREGEN\n");
    EXPECT_EQ(texts(), "banana 12 bar 20 bar 5 +S1-old hut: bar 5 ");
    type("-ATTEDIT\nN\nN\n\nROOM\n+S1*\nbar\ncellar\n");
    EXPECT_TRUE(hasSaid("Fields that are plain text now, as their letters were changed: 1"));
}

TEST_F(Attributes, AreReplacedAlsoWhereAFieldShowsPartOfTheWords)
{
    type("USERI1 5\n-INSERT\nB\n20,0\n\n\n\nRev %<\\ZrVar USERI1>%\n5\n-ATTEDIT\nN\nN\n\nROOM\n\nRev 5\nRev "
         "6\n");
    EXPECT_EQ(texts(), "banana 12 kitchen 20 Rev 6 5 ");
    EXPECT_TRUE(hasSaid("plain text now, as their letters were changed: 1"));
}

// A label above the tag, in the same symbol, and a note of several lines.
TEST_F(Attributes, ThatRepeatOthersOfTheirSymbolFollowThemWhenAllAreChanged)
{
    newDrawing();
    type("(defun repeat-of (e) (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget e))) "
         "\">%).TextString>%\"))\nATTDEF\n\nTAG\n\nQ1\n0,0\n5\n0\n(setq tag (entlast))\n"
         "ATTDEF\n\nLABEL\n\nx\n0,10\n5\n0\n");
    type(
        "(entmod (subst (cons 1 (repeat-of tag)) '(1 . \"x\") (entget (entlast))))\n-BLOCK\nDEV\n0,0\nALL\n\n"
        "(command \"_-INSERT\" \"DEV\" '(0 0) 1 1 0 \"Q1\" \"\")\n(setq tag (entnext (entlast)))\n");
    type("ATTDEF\nM\n\nNOTE\n\na\n\n1,1\n1\n0\n-BLOCK\nN\n0,0\nL\n\n"
         "(command \"_-INSERT\" \"N\" '(9 9) 1 1 0 (strcat \"Q \" (repeat-of tag)) \"Q\" \"\")\n");
    type("-ATTEDIT\nN\nN\n\n\n\nQ\nK\n");
    EXPECT_EQ(texts(), "K1 K1 K K1\\PK ");
    type("-ATTEDIT\nN\nN\n\n\n\n\n+\n");
    EXPECT_EQ(texts(), "+K1 +K1 +K +K1\\PK ");
}

// Texts are locked while wires are drawn; symbols are moved all the same.
TEST_F(Attributes, FollowTheirReferenceFromLockedLayers)
{
    type("-LAYER\nM\nTexts\n\nATTDEF\n\nNAME\n\nK1\n1,1\n1\n0\n-LAYER\nS\n0\n\n-BLOCK\nC\n0,0\nL\n\n");
    type("-INSERT\nC\n0,5\n\n\n\n\n-LAYER\nLO\nTexts\n\nMOVE\nL\n\n0,0\n3,0\nCOPY\nL\n\n0,0\n4,0\n\n");
    std::vector<double> places;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
        if (const auto* const reference = ZrDbBlockReference::cast(walk.impEntity());
            reference && reference->numAttributes() == 1)
            places.push_back(reference->attributeAt(0)->position().x);
    EXPECT_EQ(places, (std::vector<double>{4, 8}));
}

// They lie on layer 0 themselves, as in most blocks.
TEST_F(Attributes, StayWhereTheirReferenceIsLocked)
{
    type("-LAYER\nM\nFixed\n\n-INSERT\nB\n0,20\n\n\n\nkitchen\n\n-LAYER\nS\n0\nLO\nFixed\n\n");
    type("-ATTEDIT\nN\nN\n\nROOM\nkitchen\nkitchen\nhut\n");
    EXPECT_TRUE(hasSaid("More lie on locked layers: 1."));
    EXPECT_EQ(texts(), "banana 12 hut 20 kitchen 12 ");
}

TEST_F(Attributes, ChangeAloneWhereTheyAreClicked)
{
    type("-ATTEDIT\nN\nN\n\nAREA\n12\n\nL\n-ATTEDIT\n\n\n\n\n1.3,3\n\n"); // on the foot of the L
    EXPECT_TRUE(hasSaid("Attributes found: 1."));
    type("V\nR\nnone\n\n");
    EXPECT_EQ(texts(), "banana none kitchen 20 ");
}

// Many stand in a plan, small or hidden: nobody shall change that of another symbol.
TEST_F(Attributes, AreShownAndNamedBeforeTheyChange)
{
    type("ZOOM W 500,500 510,505\n-ATTEDIT\n\n\nROOM\nkit*\nALL\n\n");
    EXPECT_TRUE(hasSaid("ROOM: kitchen"));
    EXPECT_NEAR(GetCurVP()->settings().view.centre.x, 11, 3);
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 5, 3) << "as large as before";
    cancel();
}

TEST_F(Attributes, ChangeOneAfterTheOther)
{
    type("-ATTEDIT\n\n\nROOM\n\nALL\n\n");
    const Imvel::Image marked = picture();
    type("V\nR\ncellar\n");
    EXPECT_NE(picture(), marked);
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
    EXPECT_TRUE(hasSaid("too long, and are cut: 2, the first is row 1"));

    // Numbers keep their value, or none is there.
    ownHome.write("narrow.txt", "BL:X N005002\nBL:Y N003000\nROOM C006000\n");
    type("MOVE\nALL\n\n1234.567,-12345\n\n-ATTEXT\nC\n" + folder + "/narrow.txt\n" + folder + "/n.txt\n");
    EXPECT_EQ(ownHome.read("n.txt"), "1234.57,-12345,'banana'\n1243.57,-12345,'kitche'\n");
    type("-ATTEXT\nS\n" + folder + "/narrow.txt\n" + folder + "/columns.txt\n");
    EXPECT_EQ(ownHome.read("columns.txt"), " 1235###banana\n 1244###kitche\n");
    EXPECT_TRUE(hasSaid("no room in their column, and fewer decimals there or ###: 4, the first in row 1"));

    // Inside another block, mirrored, and in a grid; on the layer of what is around it.
    type("ERASE\nALL\n\n-INSERT\nB\n1,0\n\n\n\nO'x\n3 x 4\n-BLOCK\nOUTER\n0,0\nALL\n\n");
    type("MINSERT\nOUTER\n0,0\n-2\n2\n0\n1\n2\n10\n");
    EXPECT_EQ(extract("S", "b.txt"), "B         -2.000 2O'x   0.0\nB          8.000 2O'x   0.0\n");
    EXPECT_TRUE(hasSaid("are none: 2, the first in row 1"));
    EXPECT_NE(extract("C", "c.txt").find("'O''x'"), std::string::npos) << "spreadsheets would make two of it";

    // What can't be stretched stays in a block without a name.
    type("ERASE\nALL\n\n-INSERT\nB\n1,0\n\n\n30\nhall\n5,5 m²\n-BLOCK\nTURNED\n0,0\nALL\n\n");
    type("-INSERT\nTURNED\n0,0\n1\n2\n0\nEXPLODE\nL\n\n");
    EXPECT_EQ(extract("C", "d.txt"), "'B', 1.000, 2,'hall', 5.5\n");

    type("ERASE\nALL\n\n-INSERT\nB\n1,0\n\n\n\nhall\n2.000\n-INSERT\nB\n2,0\n\n\n\nyard\n1.234,50\n");
    ownHome.write("rows.txt", "AREA N006001\n");
    EXPECT_EQ(extract("C", "e.txt"), "2000.0\n1234.5\n") << "as the column writes them";
    type("ERASE\nL\n\n-INSERT\nB\n2,0\n\n\n\nyard\n480,00\n");
    EXPECT_EQ(extract("C", "f.txt"), " 0.0\n 480.0\n");
    EXPECT_TRUE(hasSaid("are none: 1, the first in row 1")) << "2 or 2000";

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
    static int edits = 0;
    static CAttribTextParameters wanted;
    static const ZrString file = zr::fromUtf8(ownHome.folder + "/dialog.dxx");
    const auto define = +[](CAttribTextParameters& parameters) {
        parameters = wanted;
        return !wanted.tag.empty();
    };
    const auto extract = +[](ZrString&, ZrString& path, int& format, ZrDbObjectIdArray&) {
        path = file;
        format = 2;
        return true;
    };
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
    zrrxUnloadModule(L"ZrAttribute.zcx");
    zrrxAddBuiltInModule(L"ZrAttribute.zcx", [](ZrRx::AppMsgCode, void*) { return -1; }); // gone again
}

TEST_F(Attributes, HaveFieldsThatKnowTheirReference)
{
    type("ERASE\nALL\n\nATTDEF\n\nNAME\n\n%<\\ZrObjProp Object(%<\\_BlockRef>%).Name>%\n1,1\n1\n0\n");
    type("-BLOCK\nSeat\n0,0\nALL\n\n-INSERT\nSeat\n0,0\n\n\n\n\n");
    EXPECT_EQ(texts(), "Seat ");
    type("-INSERT\nSeat\n0,5\n\n\n\n%<\\ZrObjProp Object(%<\\_BlockRef>%).InsertionPoint \\f "
         "\"%lu2%pr0\">%\n");
    EXPECT_EQ(texts(), "Seat 0,5,0 ");
    type("MOVE\nL\n\n0,0\n2,0\n");
    EXPECT_EQ(texts(), "Seat 2,5,0 ");
    type("COPY\nL\n\n0,0\n0,4\n\n");
    EXPECT_EQ(texts(), "Seat 2,5,0 2,9,0 ");
    type("U\nU\n");
    EXPECT_EQ(texts(), "Seat 0,5,0 ");
    type("-INSERT\nSeat\n9,5\n-1\n1\n0\n%<\\ZrObjProp Object(%<\\_BlockRef>%).InsertionPoint>%\n"
         "(setq start '(cdr (assoc 10 (entget (entnext (entlast))))) before (eval start))\n"
         "ERASE\nL\n\nOOPS\n(if (equal (eval start) before 1e-6) (setvar \"USERI1\" 1))\n");
    EXPECT_EQ(variable<int>(L"USERI1"), 1) << "it comes back where it was";
    for (const auto& [count, isOneForAll] : {std::pair("1\n1\n", false), {"1\n2\n5\n", true}}) {
        said();
        type("MINSERT\nSeat\n0,9\n\n\n\n" + std::string(count) +
             "%<\\ZrObjProp Object(%<\\_BlockRef>%).InsertionPoint>%\n");
        EXPECT_EQ(said().find("show the place of the first one") != std::string::npos, isOneForAll);
    }
}

// A section becomes a symbol by its lower corner: its level marks count from there.
TEST_F(Attributes, ThatTellAnotherPlaceInABlockAreCounted)
{
    type("ERASE\nALL\n\nATTDEF\n\nLEVEL\n\n%<\\ZrObjProp Object(%<\\_BlockRef>%).InsertionPoint \\f "
         "\"%lu2%pr0\">%\n1,1\n1\n0\n-BLOCK\nMark\n0,0\nALL\n\n-INSERT\nMark\n0,5\n\n\n\n\n");
    const auto tells = [&](const std::string& commands) {
        said();
        type(commands);
        return said().find("Texts and tables that tell another place") != std::string::npos;
    };
    EXPECT_FALSE(tells("-BLOCK\nPlan\n0,0\nL\n\n-INSERT\nPlan\n0,0\n\n\n\nEXPLODE\nL\n\n"));
    EXPECT_EQ(texts(), "0,5,0 ");
    EXPECT_TRUE(tells("-BLOCK\nSection\n0,4\nL\n\n"));
    EXPECT_FALSE(tells("-INSERT\nSection\n0,0\n\n\n\nEXPLODE\nL\n\n")) << "from where it counted";
    EXPECT_TRUE(tells("-INSERT\nSection\n0,4\n\n\n\nEXPLODE\nL\n\n"));
    EXPECT_EQ(texts(), "0,1,0 0,5,0 ");
}

// Marks in a section that was drawn in millimeters.
TEST_F(Attributes, ThatTellTheirLevelGoOnToDoSoInANewUnit)
{
    for (const char* const way :
         {"INSUNITS\n6\nSCALE\nALL\n\n0,0\n0.001\n", "SCALE\nALL\n\n0,0\n0.001\nINSUNITS\n6\n"}) {
        newDrawing();
        type("INSUNITS\n4\nATTDEF\n\nLEVEL\n\n%<\\ZrExpr %<\\ZrObjProp "
             "Object(%<\\_BlockRef>%).InsertionPoint.Y>%/1000 \\f \"%lu2%pr2\">% "
             "m\n0,0\n60\n0\n-BLOCK\nMark\n0,0\n"
             "ALL\n\n-INSERT\nMark\n0,1600\n1\n1\n0\n\n");
        ASSERT_EQ(texts(), "1.60 m ");
        said();
        type(way);
        EXPECT_TRUE(hasSaid("numbers of the old unit, which the words beside them may name: 1")) << way;
        type("MOVE\nALL\n\n0,0\n0,1\n");
        EXPECT_EQ(texts(), "2.60 m ") << way;
        type("-INSERT\nMark\n0,3\n1\n1\n0\n\n");
        EXPECT_EQ(texts(), "2.60 m 3.00 m ") << "as those beside it: " << way;
        close();
    }
}

// A pattern that is cut 5 % larger takes 10 % more leather.
TEST_F(Attributes, MeasureTheirBlockAsItsReferenceShowsIt)
{
    type("ERASE\nALL\n\nCIRCLE\n0,0\n1\n(setq h (cdr (assoc 5 (entget (entlast)))))\n"
         "(command \"_ATTDEF\" \"\" \"SIZE\" \"Size\" (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" h "
         "\">%).Area \\\\f \\\"%lu2%pr2\\\">%\") \"5,5\" 1 0)\n-BLOCK\nPART\n0,0\nALL\n\n");
    said();
    type("-INSERT\nPART\n0,0\n2\n2\n0\n");
    EXPECT_NE(prompt().find("12.57"), std::string::npos) << prompt();
    type("\n-INSERT\nPART\n9,0\n2\n1\n0\n\n-INSERT\nPART\n20,0\n1\n1\n0\n\n");
    EXPECT_EQ(texts(), "12.57 6.28 3.14 ");
    type("SCALE\n(entlast)\n\n20,0\n3\nCOPY\n(entlast)\n\n0,0\n9,9\n\nSCALE\n(entlast)\n\n20,0\n2\n");
    EXPECT_EQ(texts(), "12.57 6.28 28.27 113.10 ");
    type("U\n");
    EXPECT_EQ(texts(), "12.57 6.28 28.27 28.27 ");
}

// Posts of a hide on a slope: each is as long as its own ground lies below the floor.
TEST_F(Attributes, TellWhatTheirOwnSymbolShows)
{
    type("ERASE\nALL\n\nLINE 0,0 100,0 \n(defun told (what) (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" "
         "(cdr (assoc 5 (entget (entlast)))) \">%).\" what \" \\\\f \\\"%pr0\\\">%\"))\n"
         "(defun add (tag value) (command \"_ATTDEF\" \"\" tag \"\" value \"0,30\" 5 0))\n"
         "(setq way (told \"Angle\") end (told \"EndPoint\"))\n(add \"GROUND\" \"100\")\n"
         "(setq post (strcat \"%<\\\\ZrExpr 1400-\" (told \"TextString\") \">%\"))\n"
         "(progn (add \"POST\" post) (add \"WAY\" way) (add \"END\" end))\n-BLOCK\nPOST\n0,0 ALL \n"
         "-INSERT\nPOST\n0,0 1 1 350\n-55\n\n\n\n-INSERT\nPOST\n200,0 1 1 90\n12\n\n\n\n");
    EXPECT_EQ(texts(), "-55 1455 350 98,-17,0 12 1388 90 200,100,0 ");
    type("ZOOM E\nMIRROR L  200,0 200,1 Y\nROTATE L  200,0 90\n-ATTEDIT\nN\nN\n\nGROUND\n12\n12\n30\n");
    EXPECT_EQ(texts(), "-55 1455 350 98,-17,0 30 1370 180 100,0,0 ");
    type("ERASE ALL \nLINE 0,0 100,0 \n(setq beam (entlast) size (told \"Length\") way (told \"Angle\"))\n"
         "(progn (add \"SIZE\" size) (add \"WAY\" way))\n-BLOCK\nBEAM\n0,0 !beam \n"
         "-INSERT\nBEAM\n0,0 2 2 0\n-BLOCK\nFRAME\n0,0 ALL \n-INSERT\nBEAM\n0,0 1 1 45\n"
         "-INSERT\nFRAME\n0,0 1 1 0\n\n\n-INSERT\nFRAME\n0,0 3 3 30\n\n\n");
    EXPECT_EQ(texts(), "200 0 600 30 ") << "their beam lies in a block of its own";
    type("ROTATE L  0,0 15\n");
    EXPECT_EQ(texts(), "200 0 600 45 ");
    type("ERASE ALL \nLINE 0,0 100,0 \n(add \"SIZE\" (told \"Length\"))\n-BLOCK\nSLAT\n0,0 ALL "
         "\n-INSERT\nSLAT\n"
         "0,0 1 1 0\n\n(add \"SUM\" (strcat \"%<\\\\ZrExpr 2*%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr "
         "(assoc 5 "
         "(entget (entnext (entlast))))) \">%).TextString>%>%\"))\n-BLOCK\nGATE\n0,0 ALL \n"
         "-INSERT\nGATE\n0,0 1 1 0\n\n-INSERT\nGATE\n0,0 3 3 30\n\n");
    EXPECT_EQ(texts(), "200 600 ") << "of what the slats within it tell";
    type("SCALE L  0,0 0.5\n");
    EXPECT_EQ(texts(), "200 300 ");
    said();
    type("-LAYOUT S Layout1\n-INSERT\nGATE\n0,0 1 1 0\n\nSCALE L  0,0 0.5\n"
         "(cdr (assoc 1 (entget (entnext (entlast)))))\n");
    EXPECT_TRUE(hasSaid("\"100\"")) << "on a sheet, too";
}

// Bars of a gate are cut by the list, and the gate was drawn larger than its leaf.
TEST_F(Attributes, GiveListsTheSizesThatAreDrawn)
{
    ownHome.write("rows.txt", "CUT C010000\nFIX C010000\n");
    const auto list = [&](const std::string& file) {
        type("-ATTEXT\nC\n" + ownHome.folder + "/rows.txt\n" + ownHome.folder + "/" + file + "\n");
        return ownHome.read(file);
    };
    type("ERASE\nALL\n\nINSUNITS\n4\nLINE\n0,0\n0,1000\n\n(setq size (strcat \"%<\\\\ZrObjProp "
         "Object(%<\\\\_ObjId \" "
         "(cdr (assoc 5 (entget (entlast)))) \">%).Length \\\\f \\\"%lu2%pr0\\\">% mm\"))\n"
         "(command \"_ATTDEF\" \"\" \"CUT\" \"\" size \"5,5\" 1 0)\n"
         "AFLAGS\n2\n(command \"_ATTDEF\" \"\" \"FIX\" size \"5,7\" 1 0)\nAFLAGS\n0\n"
         "-BLOCK\nBAR\n0,0\nALL\n\n-INSERT\nBAR\n0,0\n1\n1.2\n0\n\n-WBLOCK\n" +
         ownHome.folder + "/leaf.dwg\n\n0,0\nALL\n\n-INSERT\n" + ownHome.folder +
         "/leaf.dwg\n0,0\n1\n1\n0\n");
    EXPECT_EQ(list("true.csv"), "'1200 mm','1200 mm'\n") << "constant texts are drawn as the block has them";
    EXPECT_TRUE(hasSaid("and tell others: 1, the first in row 1"));
    EXPECT_FALSE(hasSaid("Labels inside"));
    type("SCALE\nL\n\n0,0\n1.5\n");
    EXPECT_TRUE(
        hasSaid("Labels inside of symbols that go on to tell another size or angle than is drawn now: 2"));
    type("-INSERT\nleaf\n0,0\n-1\n0.5\n90\n");
    EXPECT_TRUE(hasSaid("Labels inside"));
    EXPECT_EQ(list("scaled.csv"), "'1800 mm','1800 mm'\n'600 mm','600 mm'\n");
    type("ERASE\nALL\n\nINSUNITS\n6\n-XREF\nA\n" + ownHome.folder + "/leaf.dwg\ngate\n0,0\n1\n1\n0\n");
    EXPECT_EQ(list("meters.csv"), "'1200 mm','1200 mm'\n")
        << "a plan in meters shows bars as long as they are";
}

// Tubes for fireworks lean on a raft, and the crew aims them by the list.
TEST_F(Attributes, GiveListsTheAnglesThatAreDrawn)
{
    ownHome.write("rows.txt", "AIM C010000\nLONG C010000\n");
    type("ERASE\nALL\n\nAUPREC\n0\nLINE\n0,0\n10,0\n\n(setq h (cdr (assoc 5 (entget (entlast)))))\n"
         "(defun told (what) (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" h \">%).\" what \" \\\\f "
         "\\\"%pr0\\\">%\"))\n"
         "(command \"_ATTDEF\" \"\" \"AIM\" \"\" (told \"Angle\") \"0,1\" 1 0)\n"
         "(command \"_ATTDEF\" \"\" \"LONG\" \"\" (told \"Length\") \"0,3\" 1 0)\n"
         "-BLOCK\nTUBE\n0,0\nALL\n\n-INSERT\nTUBE\n0,0\n1\n1\n0\n\n\nZOOM\nC\n0,0\n99\n");
    type("ROTATE\nL\n\n0,0\n20\n");
    EXPECT_EQ(texts(), "20 10 ");
    type("-BLOCK\nRAFT\n0,0\nALL\n\n-INSERT\nRAFT\n0,0\n1\n1\n0\nMOVE\nL\n\n0,0\n5,5\n");
    EXPECT_FALSE(hasSaid("Labels inside"));
    constexpr struct {
        const char* typed;
        int untrue;
    } changes[] = {{"ROTATE\nL\n\n0,0\n10\n", 1},
                   {"SCALE\nL\n\n0,0\n2\n", 1}, // the angle is untrue as before
                   {"ARRAY\nL\n\nP\n0,0\n4\n360\nY\n", 3},
                   {"CHANGE\nL\n\n7,7\n45\n", 1}};
    for (const auto& [typed, untrue] : changes) {
        type(typed);
        EXPECT_TRUE(hasSaid("another size or angle than is drawn now: " + std::to_string(untrue))) << typed;
    }
    type("-ATTEXT\nC\n" + ownHome.folder + "/rows.txt\n" + ownHome.folder + "/aims.csv\n");
    EXPECT_EQ(ownHome.read("aims.csv"), "'30','20'\n'120','20'\n'210','20'\n'65','20'\n");
}

TEST_F(Attributes, TellOfTheOutlineThatTheirBlockHasNow)
{
    const std::string measured =
        "(setq disc (entlast) h (cdr (assoc 5 (entget disc))))\n(command \"_ATTDEF\" \"\" \"SIZE\" \"\" "
        "(strcat "
        "\"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" h \">%).Area \\\\f \\\"%lu2%pr2\\\">%\") \"5,5\" 1 0)\n";
    type("ERASE\nALL\n\nCIRCLE\n0,0\n1\n" + measured + "-BLOCK\nPART\n0,0\nALL\n\n");
    type("-INSERT\nPART\n9,0\n2\n1\n0\n\n-INSERT\nPART\n20,0\n1\n1\n0\n\n");
    type("CIRCLE\n0,0\n2\n" + measured + "-BLOCK\nPART\nY\n0,0\n!disc\n(entlast)\n\n");
    EXPECT_EQ(texts(), "25.13 12.57 ");
    EXPECT_FALSE(hasSaid("proposed before"));
    type("CIRCLE\n0,0\n3\n-BLOCK\nPART\nY\n0,0\n(entlast)\n\n");
    EXPECT_EQ(texts(), "25.13 12.57 ") << "there is nothing that they could tell of";
}

TEST_F(Attributes, ComeToTheirReferencesWithTheBlock)
{
    type("ERASE\nALL\n\nCIRCLE\n0,0\n1\n-BLOCK\nTree\n0,0\nALL\n\n-INSERT\nTree\n5,5\n\n\n\n");
    type("ATTDEF\n\nKIND\n\noak\n1,1\n1\n0\n-BLOCK\nTree\nY\n1,1\nLast\n\n");
    EXPECT_TRUE(hasSaid("has a text for KIND now"));
    EXPECT_EQ(texts(), "oak ");
    type("-INSERT\nTree\n9,9\n\n\n\nelm\nCIRCLE\n0,0\n2\n-BLOCK\nTree\nY\n0,0\nLast\n\n");
    EXPECT_TRUE(hasSaid("keeps its text for KIND"));
    type("ATTDEF\n\nSORT\n\noak\n1,1\n1\n0\n-BLOCK\nTree\nY\n1,1\nLast\n\n");
    EXPECT_TRUE(hasSaid("no text for SORT")) << "it would lie on that for KIND";
    type("ATTDEF\n\nPRICE\n\n48.50\n1,1\n1\n0\n-BLOCK\nWall\n1,1\nLast\n\n-INSERT\nWall\n0,9\n\n\n\n\n");
    type("ATTDEF\n\nPRICE\n\n59.00\n1,1\n1\n0\n-BLOCK\nWall\nY\n1,1\nLast\n\n");
    EXPECT_TRUE(hasSaid("proposed before for PRICE. -ATTEDIT")) << said();
    type("-INSERT\nWall\n4,4\n\n\n\n\n-BLOCK\nHouse\n0,0\nLast\n\n-INSERT\nHouse\n0,0\n\n\n\n");
    type("ATTDEF\n\nPRICE\n\n61.00\n1,1\n1\n0\n-BLOCK\nWall\nY\n1,1\nLast\n\n");
    EXPECT_TRUE(hasSaid("Within other blocks it keeps")) << "-ATTEDIT doesn't reach them";
}

// A device is replaced by a taller one: its designation would lie across the new one.
TEST_F(Attributes, GoWhereTheirBlockHasThemNowUnlessTheyWereMovedByHand)
{
    type("ERASE\nALL\n\nATTDEF\n\nNAME\n\nK1\n1,1\n1\n0\n-BLOCK\nRelay\n0,0\nALL\n\n");
    type("-LAYER\nM\nPlate\n\n-INSERT\nRelay\n10,0\n2\n\n90\n\n-INSERT\nRelay\n30,0\n\n\n\n\n");
    type("(setq text (entget (entnext (entlast))))\n(entmod (subst '(10 33 3 0) (assoc 10 text) text))\n");
    type("-LAYER\nS\n0\nLO\nPlate\n\nATTDEF\n\nNAME\n\nK1\n1,5\n3\n0\nATTDEF\n\nKIND\n\nNO\n1,9\n1\n0\n");
    type("-BLOCK\nRelay\nY\n0,0\n(ssget \"_X\" '((0 . \"ATTDEF\")))\n\n");
    const auto places = [&] { // and heights
        std::vector<double> all;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (const auto* const reference = ZrDbBlockReference::cast(walk.impEntity()); reference)
                for (int i = 0; i < reference->numAttributes(); ++i) {
                    const ZrDbAttribute& text = *reference->attributeAt(i);
                    for (const double each : {text.position().x, text.position().y, text.height()})
                        all.push_back(std::round(each));
                }
        return all;
    };
    EXPECT_EQ(places(), (std::vector<double>{0, 2, 6, -8, 2, 2, 33, 3, 1, 31, 9, 1}));
    type("(foreach each '(((0 . \"BLOCK\") (2 . \"Relay\") (70 . 2) (10 0 0 0)) ((0 . \"ATTDEF\") (62 . 1) "
         "(10 1 7 0) "
         "(40 . 3) (1 . \"K1\") (2 . \"NAME\") (3 . \"\") (70 . 0)) ((0 . \"ENDBLK\"))) (entmake each))\n");
    EXPECT_EQ(places(), (std::vector<double>{-4, 2, 6, -8, 2, 2, 33, 3, 1, 31, 9, 1})) << "of a program";
    said();
    type("(assoc 62 (entget (entnext (ssname (ssget \"_X\" '((0 . \"INSERT\"))) 0))))\n");
    EXPECT_TRUE(hasSaid("(62 . 1)"));
}

// A lamp is exchanged for one of a maker who draws in meters, and his comes with a drawing.
TEST_F(Attributes, GoWhereBlocksInAnotherUnitHaveThem)
{
    const std::string file = ownHome.folder + "/lamp.dwg";
    const auto expectLast = [&](const std::string& placeAndHeight) { // in millimeters
        said();
        type("(setq text (entget (entnext (ssname (ssget \"_X\" '((0 . \"INSERT\"))) 0))))\n"
             "(mapcar 'fix (mapcar '+ (append (cdr (assoc 10 text)) (list (cdr (assoc 40 text)))) '(0.5 0.5 "
             "0.5 0.5)))\n");
        EXPECT_TRUE(hasSaid(placeAndHeight)) << said();
    };
    newDrawing();
    type("INSUNITS 6\nCIRCLE 0,0 0.1\nATTDEF\n\nNO\n\n0\n0,0.35\n0.15\n0\nSAVEAS\n\n" + file + "\n");
    type("-BLOCK\nLAMP\n0,0\nALL\n\n-INSERT\nLAMP\n2,0\n\n\n\n9\nCOPYBASE\n0,0\nALL\n\n");
    newDrawing();
    type("INSUNITS 4\nCIRCLE 0,0 100\nATTDEF\n\nNO\n\n0\n0,250\n125\n0\n-BLOCK\nLAMP\n0,0\nALL\n\n");
    type("PASTECLIP\n0,0\n");
    expectLast("(2000 250 0 125)");
    type("-INSERT\nLAMP=" + file + "\nY\n");
    cancel();
    expectLast("(2000 350 0 150)");
}

// Letters of a plan in meters had come out a thousand times too high, and those of a legend as dots.
TEST_F(Attributes, WithScalesAreAsHighInAnotherUnitAndOnSheets)
{
    const std::string file = ownHome.folder + "/spot.dwg";
    const auto expectHeight = [&](const std::string& micrometers) {
        said();
        type("(fix (+ 0.5 (* 1000 (cdr (assoc 40 (entget (entnext (entlast))))))))\n");
        EXPECT_TRUE(hasSaid("\n" + micrometers + "\n")) << said();
    };
    newDrawing();
    type("INSUNITS 6\nCANNOSCALE 20:1\nCIRCLE 0,0 0.1\nATTDEF\nA\n\nNO\n\n0\n0,0.35\n0.15\n0\nSAVEAS\n\n" +
         file + "\n");
    newDrawing();
    type("INSUNITS 4\nCANNOSCALE 1:50\n-INSERT\n" + file + "\n0,0\n1\n1\n0\n7\n");
    expectHeight("150000");
    type("-LAYOUT\nS\nLayout1\n-INSERT\nspot\n50,50\n0.02\n0.02\n0\n7\n");
    expectHeight("3000");
    type("MODEL\nINSUNITS 6\nSCALE\nALL\n\n0,0\n0.001\n-INSERT\nspot\n1,0\n1\n1\n0\n7\n");
    expectHeight("150");

    // Of a library that nobody has given a scale.
    const std::string pin = ownHome.folder + "/pin.dwg";
    newDrawing();
    type("INSUNITS 4\nCIRCLE 0,0 100\nATTDEF\nA\n\nNO\n\n0\n0,0\n3\n0\nSAVEAS\n\n" + pin + "\n-INSERT\n" +
         file + "\n0,0\n1\n1\n0\n7\n");
    expectHeight("3000");
    newDrawing();
    type("INSUNITS 6\nCANNOSCALE 20:1\n-INSERT\n" + pin + "\n0,0\n1\n1\n0\n7\n");
    expectHeight("150");
}

// The model has another scale than the sheet on which the user works: new texts had come out as dots, and old
// ones had seemed to be changed by hand.
TEST_F(Attributes, WithScalesFollowTheirBlockInTheModelAlsoFromASheet)
{
    const std::string file = ownHome.folder + "/sign.dwg", pattern = "ATTDEF\nA\n\nNO\n\n0\n";
    newDrawing();
    type("INSUNITS 4\nCANNOSCALE 1:50\nCIRCLE 0,0 100\n" + pattern + "0,350\n150\n0\nSAVEAS\n\n" + file +
         "\n");
    const std::string plain = "ATTDEF\n\nNO\n\n0\n0,250\n100\n0\n";
    for (const std::string& before : {std::string(), pattern + "0,250\n100\n0\n", plain}) {
        newDrawing();
        type("INSUNITS 4\nCANNOSCALE 1:50\nCIRCLE 0,0 100\n" + before +
             "-BLOCK\nLAMP\n0,0\nALL\n\n-INSERT\nLAMP\n0,0\n1\n1\n0\n\n");
        cancel();
        type("-LAYOUT\nS\nLayout1\n-INSERT\nLAMP=" + file + "\nY\n");
        cancel();
        type("MODEL\nANNOAUTOSCALE 4\nCANNOSCALE 1:100\n");
        said();
        type("(setq text (entget (entnext (ssname (ssget \"_X\" '((0 . \"INSERT\"))) 0))))\n"
             "(mapcar 'fix (append (cdr (assoc 10 text)) (list (+ 0.5 (cdr (assoc 40 text))))))\n");
        EXPECT_TRUE(hasSaid("(0 350 0 300)")) << before << said();
    }
}

// They had stayed legible at one scale alone.
TEST_F(Attributes, GetAndLoseTheirScalesWithTheirBlock)
{
    type("ERASE\nALL\n\nANNOAUTOSCALE\n4\nATTDEF\n\nNO\n\n0\n0,0\n1\n0\n-BLOCK\nStall\n0,0\nALL\n\n"
         "-INSERT\nStall\n0,0\n\n\n\n7\n");
    const auto heights = [&](const std::string& scale) {
        type("CANNOSCALE\n" + scale + "\n");
        std::vector<double> all;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (const auto* const reference = ZrDbBlockReference::cast(walk.impEntity()); reference)
                all.push_back(reference->attributeAt(0)->height());
        return all;
    };
    const struct {
        std::string mode, height;
        std::vector<double> atOne, atTwo;
    } cases[] = {{"A\n", "1", {1, 1}, {2, 2}},
                 {"", "3", {3, 3, 3}, {3, 3, 3}},
                 {"A\n", "4", {4, 4, 4, 4}, {8, 8, 8, 8}},
                 {"A\n", "5", {5, 5, 5, 5, 5}, {10, 10, 10, 10, 10}}};
    for (const auto& [mode, height, atOne, atTwo] : cases) {
        type("ATTDEF\n" + mode + "\nNO\n\n0\n50,0\n" + height +
             "\n0\n-BLOCK\nStall\nY\n50,0\n(ssget \"_X\" '((0 . "
             "\"ATTDEF\")))\n\n-INSERT\nStall\n9,0\n\n\n\n8\n");
        EXPECT_EQ(heights("1:2"), atTwo) << height;
        EXPECT_EQ(heights("1:1"), atOne) << height;
    }
}

TEST_F(Attributes, WithScalesTurnWithTheirBlock)
{
    const auto follow = [&](const std::string& before, const std::string& now, const std::string& place,
                            const std::string& meanwhile = "") {
        const std::string ends = "0,0\n(ssget \"_X\" '((0 . \"ATTDEF\")))\n\n";
        type("ERASE\nALL\n\n-PURGE\nB\nStall\nN\nATTDEF\nA\n\nNO\n\n7\n" + before + "\n-BLOCK\nStall\n" +
             ends + "-INSERT\nStall\n" + place + "\n\n" + meanwhile + "ATTDEF\nA\n\nNO\n\n7\n" + now +
             "\n-BLOCK\nStall\nY\n" + ends);
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        return ZrDbBlockReference::cast(walk.impEntity())->attributeAt(0);
    };
    const ZrDbAttribute& number = *follow("2,1\n1\n0", "0,3\n1\n90", "5,0\n1\n1\n30");
    EXPECT_NEAR(number.rotation(), std::numbers::pi * 2 / 3, 1e-9);
    EXPECT_NEAR(number.position().distanceTo({3.5, 1.5 * std::numbers::sqrt3, 0}), 0, 1e-9);

    const ZrDbAttribute& fitted = *follow("J\nF\n0,0\n6,0\n1", "J\nF\n0,0\n0,6\n1", "0,0\n2\n1\n0");
    EXPECT_NEAR(fitted.position().distanceTo({0, 0, 0}), 0, 1e-9);
    EXPECT_NEAR(fitted.alignmentPoint().distanceTo({0, 6, 0}), 0, 1e-9);
    EXPECT_NEAR(fitted.height(), 2, 1e-9) << "the symbol is twice as wide as it is high";

    type("-STYLE\nNarrow\n\n\n0.5\n\n\n\n\n");
    const ZrDbAttribute& held =
        *follow("S\nStandard\n2,1\n1\n0", "S\nNarrow\nJ\nR\n9,5\n1\n0", "0,0\n1\n1\n0",
                "ANNOAUTOSCALE\n4\nCANNOSCALE\n1:2\nCANNOSCALE\n1:1\n");
    for (const std::string scale : {"1:1", "1:2"}) {
        type("CANNOSCALE\n" + scale + "\n");
        EXPECT_EQ(held.horizontalMode(), ZrDbText::kRight) << scale;
        EXPECT_NEAR(held.alignmentPoint().distanceTo({9, 5, 0}), 0, 1e-9) << scale;
        EXPECT_LT(held.position().x, 9) << scale;
    }
    EXPECT_EQ(held.textStyle(), database()->textstyle());
    type("TEXTSTYLE\nStandard\n");
    type("CANNOSCALE\n1:1\n");
}

// Partners' blocks have a base point of their own.
TEST_F(Attributes, FollowTheBasePointOfTheirBlock)
{
    type("ERASE\nALL\n\n(foreach each '(((0 . \"BLOCK\") (2 . \"Door\") (70 . 2) (10 5 0 0)) ((0 . "
         "\"ATTDEF\") "
         "(10 2 1 0) (40 . 1) (1 . \"7\") (2 . \"NO\") (3 . \"\") (70 . 0)) ((0 . \"ENDBLK\"))) (entmake "
         "each))\n"
         "-INSERT\nDoor\n20,20\n1\n1\n0\n7\n");
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    const ZrDbAttribute& number = *ZrDbBlockReference::cast(walk.impEntity())->attributeAt(0);
    EXPECT_NEAR(number.position().distanceTo({17, 21, 0}), 0, 1e-9);
    type("ATTDEF\n\nNO\n\n7\n2,1\n1\n0\n-BLOCK\nDoor\nY\n0,0\n(ssget \"_X\" '((0 . \"ATTDEF\")))\n\n");
    EXPECT_NEAR(number.position().distanceTo({22, 21, 0}), 0, 1e-9);
}

// A flat is mirrored, and its rooms stay readable.
TEST_F(Attributes, OfMirroredReferencesFollowTheirBlockToo)
{
    type("ERASE\nALL\n\nMIRRTEXT 0\nATTDEF\n\nROOM\n\n\nJ\nMC\n2,2\n1\n0\n-BLOCK\nFlat\n0,0\nALL\n\n");
    type("-INSERT\nFlat\n0,0\n\n\n\nkitchen\nMIRROR\nL\n\n10,0\n10,5\nY\n");
    type(
        "ATTDEF\n\nROOM\n\n\nJ\nMC\n5,7\n2\n0\n-BLOCK\nFlat\nY\n0,0\n(ssget \"_X\" '((0 . \"ATTDEF\")))\n\n");
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    const ZrDbAttribute& room = *ZrDbBlockReference::cast(walk.impEntity())->attributeAt(0);
    EXPECT_NEAR(room.alignmentPoint().distanceTo({15, 7, 0}), 0, 1e-6);
    EXPECT_NEAR(room.height(), 2, 1e-9);
    EXPECT_FALSE(room.isBackward());
    type("(setq text (entget (entnext (entlast))))\n(entmod (subst '(40 . 3.0) (assoc 40 text) text))\n");
    type(
        "ATTDEF\n\nROOM\n\n\nJ\nMC\n5,9\n2\n0\n-BLOCK\nFlat\nY\n0,0\n(ssget \"_X\" '((0 . \"ATTDEF\")))\n\n");
    EXPECT_NEAR(room.alignmentPoint().distanceTo({15, 7, 0}), 0, 1e-6) << "somebody has enlarged it";
    EXPECT_TRUE(hasSaid("Where its text for ROOM has a place"));
    type("ERASE\nALL\n\n-INSERT\nFlat\n0,0\n-1\n1\n0\nbath\nZOOM\nE\nMIRROR\nALL\n\n0,0\n0,5\nY\n");
    said();
    type("(setq e (entget (entnext (entlast))))\n(list (assoc 1 e) (mapcar 'rtos (cdr (assoc 11 e))) (assoc "
         "71 e))\n");
    EXPECT_TRUE(hasSaid("((1 . \"bath\") (\"5.0000\" \"9.0000\" \"0.0000\") (71 . 0))"))
        << "the flat stands as it was drawn";
}

TEST_F(Attributes, OfReferencesMirroredBothWaysFollowTheirBlockToo)
{
    const auto define = [&](const std::string& place, const std::string& replaces) {
        type("ATTDEF\n\nROOM\n\nroom\n" + place + "\n1\n0\n-BLOCK\nFlat\n" + replaces +
             "0,0\n(ssget \"_X\" '((0 . \"ATTDEF\")))\n\n");
    };
    type("ERASE\nALL\n\nMIRRTEXT\n0\n");
    define("2,2", "");
    type("-INSERT\nFlat\n0,0\n\n\n\nkitchen\nMIRROR\nALL\n\n0,0\n0,5\nY\nMIRROR\nALL\n\n0,0\n5,0\nY\n");
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    const ZrDbAttribute& room = *ZrDbBlockReference::cast(walk.impEntity())->attributeAt(0);
    const ZrGePoint3d start = room.position();
    define("3,7", "Y\n");
    EXPECT_NEAR(room.position().distanceTo(start - ZrGeVector3d(1, 5, 0)), 0, 1e-6);
    EXPECT_NEAR(std::cos(room.rotation()), 1, 1e-9);
    {
        const ZrDbObjectPointer<ZrDbAttribute> held(room.objectId(), ZrDb::kForWrite);
        const ZrGePoint3d place = held->position();
        held->setHorizontalMode(ZrDbText::kRight);
        held->setAlignmentPoint(place);
        held->setAlignmentPoint(place + (place - held->position()));
    }
    define("3,9", "Y\n");
    EXPECT_NEAR(room.position().distanceTo(start - ZrGeVector3d(1, 7, 0)), 0, 1e-6);
    EXPECT_EQ(room.horizontalMode(), ZrDbText::kRight) << "somebody wants it to end there";
}

TEST_F(Attributes, OfReferencesTurnedOverAndMirroredFollowTheirBlockToo)
{
    const auto define = [&](const std::string& place, const std::string& replaces) {
        type("ATTDEF\n\nROOM\n\nroom\n" + place + "\n0\n-BLOCK\nFlat\n" + replaces +
             "0,0\n(ssget \"_X\" '((0 . \"ATTDEF\")))\n\n");
    };
    const auto start = [&] {
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        return ZrDbBlockReference::cast(walk.impEntity())->attributeAt(0)->position();
    };
    type("ATTREQ\n0\nMIRRTEXT\n0\n");
    for (const std::string over : {"X", "Y"}) {
        const std::string place =
            "ERASE\nALL\n\nUCS\n" + over + "\n180\n-INSERT\nFlat\n5,5\n2\n-2\n0\nUCS\nW\n";
        type("ERASE\nALL\n\n");
        define("2,2\n1", "");
        type(place);
        define("3,7\n2", "Y\n");
        const ZrGePoint3d followed = start();
        type(place);
        EXPECT_NEAR(followed.distanceTo(start()), 0, 1e-6) << over;
        type("ERASE\nALL\n\n-PURGE\nB\nFlat\nN\n");
    }
    type("ATTREQ\n1\n");
}

// Flats are mirrored first, and their rooms get names afterwards.
TEST_F(Attributes, OfMirroredReferencesFollowWithLaterWordsToo)
{
    const auto define = [&](const std::string& place, const std::string& replaces) {
        type("ATTDEF\n\nROOM\n\nroom\n" + place + "\n-BLOCK\nFlat\n" + replaces +
             "0,0\n(ssget \"_X\" '((0 . \"ATTDEF\")))\n\n");
    };
    type("ERASE\nALL\n\nMIRRTEXT\n0\n");
    define("2,2\n1\n0", "");
    type("-INSERT\nFlat\n0,0\n\n\n\n\nMIRROR\nL\n\n10,0\n10,5\nY\n");
    type("(setq text (entget (entnext (entlast))))\n(entmod (subst '(1 . \"kitchen\") (assoc 1 text) "
         "text))\n");
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    const ZrDbAttribute& room = *ZrDbBlockReference::cast(walk.impEntity())->attributeAt(0);
    const ZrGePoint3d start = room.position();
    define("2,7\n1\n0", "Y\n");
    EXPECT_NEAR(room.position().distanceTo(start + ZrGeVector3d(0, 5, 0)), 0, 1e-6);
    EXPECT_EQ(ZrString(room.textString()), L"kitchen");
}

// Stamps for the laser, names of several lines, names for each scale: as if they were mirrored anew.
TEST_F(Attributes, OfEveryKindFollowTheirBlockHoweverItIsMirroredAndTurned)
{
    const auto corners = [&] {
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        ZrArray<ZrGePoint3d> all;
        ZrDbBlockReference::cast(walk.impEntity())->attributeAt(0)->getBoundingPoints(all);
        return std::vector(all.begin(), all.end());
    };
    const auto follows = [&](const std::string& kind, const std::string& before, const std::string& now,
                             const std::string& angle) {
        const auto define = [&](const std::string& place, const std::string& replaces) {
            type("ATTDEF\n" + kind + "\nNAME\n\nSander\n" + (kind == "M\n" ? "Leipzig\n\n" : "") + place +
                 "\n-BLOCK\nSign\n" + replaces + "0,0\n(ssget \"_X\" '((0 . \"ATTDEF\")))\n\n");
        };
        const auto place = [&] {
            type("ERASE\nALL\n\n-INSERT\nSign\n0,0\n1\n2\n0\nMIRROR\nALL\n\n0,0\n7,10\nY\nROTATE\nALL\n\n0,"
                 "0\n" +
                 angle + "\n");
        };
        define(before, "");
        place();
        define(now, "Y\n");
        const auto followed = corners();
        place();
        const auto anew = corners();
        type("ERASE\nALL\n\n-PURGE\nB\nSign\nN\n");
        return !anew.empty() && std::ranges::equal(followed, anew, [](const auto& a, const auto& b) {
            return a.distanceTo(b) < 1e-6;
        });
    };
    type("ERASE\nALL\n\nATTREQ\n0\n");
    for (const std::string mirrtext : {"1", "0"}) {
        type("MIRRTEXT\n" + mirrtext + "\n");
        for (const std::string kind : {"", "M\n", "A\n"})
            for (const std::string before : {"0,10\n3\n0", "J\nMC\n0,10\n3\n0", "J\nA\n0,10\n9,10"})
                for (const std::string now :
                     {"5,20\n4\n0", "5,20\n4\n90", "J\nBR\n5,20\n4\n90", "J\nA\n5,20\n5,37"})
                    for (const std::string angle : {"30", "180"}) {
                        const bool isFitted = (before + now).find("J\nA") != std::string::npos;
                        EXPECT_TRUE((isFitted && kind == "M\n") || follows(kind, before, now, angle))
                            << mirrtext << kind << before << now << angle;
                    }
    }
    type("ATTREQ\n1\n");
}

// As if they had been placed at the new scale at first.
TEST_F(Attributes, OfMirroredBlocksStayBesideThemAtANewScale)
{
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
        EXPECT_EQ(places("", "CANNOSCALE 1:2\n"), places("CANNOSCALE 1:2\n", "")) << alignment;
        type("ERASE\nALL\n\n-PURGE\nB\nSwitch\nN\nCANNOSCALE 1:1\n");
    }
    type("ANNOAUTOSCALE -4\n");
}

// The left door of a plan is the right one with a factor of -1.
TEST_F(Attributes, OfBlocksThatArePlacedMirroredAreAsMirrorLeavesThem)
{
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
                const std::string mirrored = place();
                type("ERASE\nALL\n\n-INSERT\nDoor\n0,0\n" + std::string(factors) + "\n0\nkitchen\n");
                EXPECT_EQ(place(), mirrored) << mirrtext << alignment << factors;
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
            place("wc");
            type(renamed);
            EXPECT_NEAR(middle().distanceTo(before), 0, 1e-6) << kind << mirrored << renamed;
            type("ERASE\nALL\n\n-PURGE\nB\nFlat\nN\n");
        }
    type("ATTDEF\n\nROOM\n\n\n2,2\n1\n0\n-BLOCK\nFlat\n0,0\nALL\n\n-INSERT\nFlat\n9,9\n1\n1\n180\nwc\n"
         "-ATTEDIT\nY\n\n\n\nALL\n\nA\n0\nX\n" +
         renamed);
    EXPECT_GT(middle().x, 7) << "turned by hand it goes on from its own place";
}

// As if it had been mirrored with them: ROOM, and one like it.
TEST_F(Attributes, ThatMirroredReferencesGetLaterAreReadableToo)
{
    const std::string patterns = "(ssget \"_X\" '((0 . \"ATTDEF\")))\n\n";
    const std::tuple<const char*, const char*, const char*> cases[] = {{"upright", "10,0\n10,5", "0"},
                                                                       {"level", "0,9\n5,9", "0"},
                                                                       {"oblique", "10,0\n14,5", "20"},
                                                                       {"turned", "10,0\n10,5", "180"},
                                                                       {"turnedLevel", "0,9\n5,9", "180"}};
    for (const auto& [block, mirror, angle] : cases) {
        const auto define = [&](const std::string& tag) {
            type("ATTDEF\n\n" + tag + "\n\nold\n5,7\n2\n" + angle + "\n");
        };
        type("ERASE\nALL\n\nMIRRTEXT 0\n");
        define("ROOM");
        type(std::string("-BLOCK\n") + block + "\n0,0\n" + patterns + "-INSERT\n" + block +
             "\n0,0\n\n\n\n\nMIRROR\nL\n\n" + mirror + "\nY\nZOOM\nE\n");
        define("ROOM");
        define("FLOOR");
        type(std::string("-BLOCK\n") + block + "\nY\n0,0\n" + patterns);
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        const auto& reference = *ZrDbBlockReference::cast(walk.impEntity());
        ASSERT_EQ(reference.numAttributes(), 2) << block;
        const ZrDbAttribute &room = *reference.attributeAt(0), &floor = *reference.attributeAt(1);
        EXPECT_FALSE(floor.isBackward() || floor.isUpsideDown()) << block;
        EXPECT_NEAR(floor.position().distanceTo(room.position()), 0, 1e-6) << block;
        EXPECT_NEAR(std::cos(floor.rotation() - room.rotation()), 1, 1e-9) << block;
    }
}

TEST_F(Attributes, BetweenTwoPointsFollowTheirBlockWhateverTheySay)
{
    type("ERASE\nALL\n\nATTDEF\n\nTITLE\n\n\nJ\nF\n1,1\n6,1\n1\n-BLOCK\nCard\n0,0\nALL\n\n");
    type("-INSERT\nCard\n10,0\n\n\n\nBlacksmith\n");
    type("ATTDEF\n\nTITLE\n\n\nJ\nF\n1,8\n7,8\n2\n-BLOCK\nCard\nY\n0,0\n(ssget \"_X\" '((0 . "
         "\"ATTDEF\")))\n\n");
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    const ZrDbAttribute& title = *ZrDbBlockReference::cast(walk.impEntity())->attributeAt(0);
    EXPECT_EQ(title.position(), ZrGePoint3d(11, 8, 0));
    EXPECT_EQ(title.alignmentPoint(), ZrGePoint3d(17, 8, 0));
    EXPECT_EQ(title.height(), 2);
}

// References from one circuit page to another follow when pages get other names.
TEST_F(Attributes, TellOnWhichSheetTheyLie)
{
    type("-LAYOUT\nS\nLayout1\n-INSERT\nB\n1,1\n\n\n\nK1\n\n(setq h (cdr (assoc 5 (entget (entnext "
         "(entlast))))))\n"
         "-LAYOUT\nN\nOther\n-LAYOUT\nS\nOther\n(entmake (list '(0 . \"TEXT\") '(67 . 1) '(10 1 1 0) '(40 . "
         "1.0) (cons 1 "
         "(strcat \"/%<\\\\ZrObjProp Object(%<\\\\_ObjId \" h \">%).Layout>%\"))))\n(setq text (entlast))\n");
    said();
    type("-LAYOUT\nR\nLayout1\n04a\n(assoc 1 (entget text))\n");
    EXPECT_TRUE(hasSaid("\"/04a\"")) << said();
}

TEST_F(Attributes, OfferWhatTheirFieldsSayOnThisSheet)
{
    type("ERASE\nALL\n\nATTDEF\n\nSHEET\nSheet\n%<\\ZrVar CTAB>%\n1,1\n1\n0\n-BLOCK\nTitle\n0,0\nALL\n\n");
    type("TILEMODE 0\n-INSERT\nTitle\n0,0\n\n\n\n");
    EXPECT_EQ(prompt(), "Sheet <Layout1>: ");
    cancel();
    type("TILEMODE 1\n");
}

TEST_F(Attributes, KeepWhatNotesAndCellsSayInThem)
{
    const std::string plan = ownHome.folder + "/numbered.dwg";
    type(drawnNumbers + "-WBLOCK\n" + plan + "\n*\n");
    const std::pair<const char*, std::string> ways[] = {
        {"pasted", "COPYCLIP ALL \nERASE ALL \nPASTECLIP 3,3\n"},
        {"the block is made anew", numbersMadeAnew},
        {"bound", "BINDTYPE 1\nERASE ALL \n-XREF A " + plan +
                      "\n0,0 1 1 0\n-XREF B numbered\nBINDTYPE 0\nEXPLODE ALL \n"},
        {"the block comes from a file", "-WBLOCK\n" + ownHome.folder + "/numbers.dwg\nTAG\n-INSERT TAG=" +
                                            ownHome.folder + "/numbers.dwg\nY 0,0 1 1 0\n20\nERASE L \n"}};
    for (const auto& [name, typed] : ways) {
        type(typed);
        EXPECT_FALSE(hasSaid("Shown as this drawing has it")) << name;
        type("EXPLODE ALL \n");
        EXPECT_EQ(texts(), "17 18 19 ") << name;
        type("U\n");
    }
    type("CIRCLE 9,1 1\n-BLOCK TAG\nY 9,1 L \n");
    EXPECT_TRUE(hasSaid("no longer say their NR"));
    type("U\nEXPLODE ALL \n");
    EXPECT_EQ(texts(), "17 18 19 ");
}

TEST_F(Attributes, BelongToNotesAndCellsUnderAnotherTagToo)
{
    const std::string plan = ownHome.folder + "/renamed.dwg",
                      renamed = "(setq a (entget (cdr (assoc -2 (tblsearch \"BLOCK\" \"TAG\")))))\n"
                                "(entmod (subst '(2 . \"POS\") '(2 . \"NR\") a))\n";
    for (const std::string& typed : {numbersMadeAnew, numbersMadeAnew + "U\n"}) {
        type(drawnNumbers + typed + renamed + "EXPLODE ALL \n");
        EXPECT_EQ(texts(), "17 18 19 ") << typed;
        newDrawing();
    }
    type(drawnNumbers + "SAVEAS\n\n" + plan + "\n");
    close();
    type("OPEN\n" + plan + "\n" + numbersMadeAnew + "QSAVE\n");
    close();
    type("OPEN\n" + plan + "\n" + renamed + "EXPLODE ALL \n");
    EXPECT_EQ(texts(), "17 18 19 ");
}
