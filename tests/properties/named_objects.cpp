/*
 * Runs a drawing session from typed command text and checks how layers, linetypes, styles, views,
 * blocks and sheets are found, renamed, loaded and purged by name. type() feeds the answers, in
 * which a newline, and often a space, ends one answer. The results are then read back from system
 * variables, from the records of curDwg or database(), or from what the program has said. A bare
 * said() stands before a step whose output is to be read by itself. Tests that count on fresh
 * symbol tables call newDrawing() first, and several write their own linetype or exchange files
 * into ownHome beforehand.
 */
#include "support/Drafting.h"
#include "support/own_home.h"
#include "support/temporary_folder.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbLayerStateManager.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "pal/folders.h"
#include "runtime/utf8.h"

using NamedObjects = Drafting;

TEST_F(NamedObjects, DashesAreLongerInDrawingsInMillimetres)
{
    // Each call starts a new drawing, so that DASHED is loaded under the MEASUREMENT just set and
    // not found from the call before. A record that can't be opened gives 0, which fails the
    // comparison instead of crashing.
    const auto patternLength = [this](int measurement) {
        newDrawing();
        type("MEASUREMENT " + std::to_string(measurement) + "\n-LINETYPE\nL\nDASHED\n\n\n");
        ZrDbObjectId id;
        SymUtil::getSymbolId(SymUtil::kLinetype, L"DASHED", id, curDwg);
        const ZrDbObjectPointer<ZrDbLinetypeTableRecord> record(id);
        return record ? record->patternLength() : 0;
    };
    EXPECT_DOUBLE_EQ(patternLength(0), 0.75);
    // The metric pattern is the inch one times 25.4, so 0.75 becomes 19.05.
    EXPECT_DOUBLE_EQ(patternLength(1), 25.4 * 0.75);
}

TEST_F(NamedObjects, AreMadeLoadedAndRenamed)
{
    newDrawing();
    // M also makes the layer current, so CLAYER shows after the renaming whether the setting
    // follows the record.
    type("-LAYER\nM\nwalls\n\n-RENAME\nLA\nwalls\nWalls of stone\n");
    EXPECT_EQ(variable<std::string>(L"CLAYER"), "Walls of stone");
    type("-RENAME\nLA\nWalls of stone\n0\n\n");
    EXPECT_TRUE(hasSaid("\"0\" can't be its name"));
    // The lower case "byblock" shows that the refusal doesn't hang on spelling. After a refusal
    // the command asks for the old name again, so an empty answer has to end it before the next
    // round.
    for (const char* const needed : {"LA\n0", "LT\nContinuous", "LT\nByLayer", "LT\nbyblock"}) {
        type("-RENAME\n" + std::string(needed) + "\n");
        EXPECT_TRUE(hasSaid("must keep its name")) << needed;
        EXPECT_EQ(prompt(), "Old name: ") << needed;
        type("\n");
    }
    // The name is typed in lower case, yet CELTYPE must give it as DOTTED.
    type("-LINETYPE\nS\ndotted\n\n");
    EXPECT_EQ(variable<std::string>(L"CELTYPE"), "DOTTED");
    said();
    // One list holds a plain name and a pattern. The plain name that fits nothing is reported,
    // while the pattern is answered only by the linetypes it brings.
    type("-LINETYPE\nL\nnever,dash*\n\n\n");
    const std::string loaded = said();
    EXPECT_NE(loaded.find("\"DASHED\" is loaded"), std::string::npos) << loaded;
    EXPECT_NE(loaded.find("No linetype \"never\""), std::string::npos) << loaded;
    EXPECT_EQ(loaded.find("No linetype \"dash"), std::string::npos) << loaded;
}

// Hatches and texts would make a layer of the old name anew, white and plotted.
TEST_F(NamedObjects, AreStillNamedBySettings)
{
    newDrawing();
    // Nothing is drawn on Notes, so only the two settings that name it can hold it through the
    // purge.
    type("-LAYER N Notes\n\nHPLAYER Notes\nTEXTLAYER Notes\n-PURGE A *\nN\n");
    // Here a program renames the record by changing its group 2, without the RENAME command, and
    // the settings must follow all the same.
    type("(entmod (subst '(2 . \"Plan\") '(2 . \"Notes\") (entget (tblobjname \"LAYER\" \"Notes\"))))\n");
    EXPECT_EQ(variable<std::string>(L"HPLAYER"), "Plan") << "the layer has outlived the purge";
    // The U takes the renaming back, and the setting has to go back with it from Sheet to Plan.
    type("RENAME LA\nPlan\nSheet\nU\n");
    EXPECT_EQ(variable<std::string>(L"TEXTLAYER"), "Plan");
    said();
    // Now the deletion succeeds, and a setting that named the layer falls back to "." instead of
    // keeping a name that is gone.
    type("-LAYER DELete Plan\n\n");
    EXPECT_EQ(variable<std::string>(L"HPLAYER"), ".") << said();
    type("-LAYER N Plan\n\nHPLAYER Plan\nLINE 1,1 2,2 \nCHPROP L  LA Plan\n\n-LAYER DELete Plan\n\n");
    EXPECT_EQ(variable<std::string>(L"HPLAYER"), "Plan") << "it stays, as objects lie on it";
}

TEST_F(NamedObjects, SheetsAreFoundByNamesThatProgramsGiveThem)
{
    newDrawing();
    // The function name gets the dictionary of layouts through its entity name, swaps group 1 in
    // the data of one layout and gives 1 if entmod took it, else 0.
    type("-LAYOUT N Two\n(defun name (from to / sheets) (setq sheets (cdr (assoc -1 (dictsearch "
         "(namedobjdict) "
         "\"ZORV_LAYOUT\")))) (if (entmod (subst (cons 1 to) (cons 1 from) (dictsearch sheets from))) 1 "
         "0))\n");
    // mapcar pairs the two lists: Layout1 to Two is taken, Layout1 to a* holds a wildcard, Model
    // to M concerns a sheet that must keep its name, and only Layout1 to Roof can pass. The failed
    // tries must leave Layout1 findable for the last one.
    type(
        "(mapcar 'name '(\"Layout1\" \"Layout1\" \"Model\" \"Layout1\") '(\"Two\" \"a*\" \"M\" \"Roof\"))\n");
    EXPECT_TRUE(hasSaid("(0 0 0 1)")) << "names that are taken, impossible or needed are refused";
    // The sheet must answer to its new name in commands too, not just in its own data.
    type("-LAYOUT S Roof\n");
    EXPECT_EQ(variable<std::string>(L"CTAB"), "Roof");
}

// "Pos #1" is also a pattern, which Pos 31 fits.
TEST_F(NamedObjects, AreStillNamedByDataOfPrograms)
{
    newDrawing();
    // entget gives extended data only for the applications listed, so without "SHOP" the 1003
    // groups would not show.
    const std::string look = "(entget pane '(\"SHOP\"))\n";
    // The line names its layer twice, as Glass in group 8 and as GLASS in the program's data. Its
    // layer is then locked, which must not keep the renaming from reaching that data.
    type("(regapp \"SHOP\")\n-LAYER N Glass\n\n(setq pane (entmakex '((0 . \"LINE\") (8 . \"Glass\") (10 0 0 "
         "0) (11 9 0 0) (-3 (\"SHOP\" (1003 . \"GLASS\") (1003 . \"0\"))))))\n-LAYER LO Glass\n\n");
    type("-RENAME LA\nGlass\nScheibe\n" + look);
    EXPECT_TRUE(hasSaid(R"((1003 . "Scheibe") (1003 . "0"))"));
    // Undoing must bring back the program's own spelling GLASS, not the Glass of the layer table.
    type("UNDO 2\n" + look);
    EXPECT_TRUE(hasSaid(R"((1003 . "GLASS") (1003 . "0"))"));
}

// In patterns # stands for a digit, a dot for a character that is neither letter nor digit, and
// brackets for one of the letters inside. So "Pos #1" fits Pos 31, "A.1" fits A-1, and "Haus
// [alt]" doesn't even fit itself. A name that exists as typed must win over its reading as a
// pattern.
TEST_F(NamedObjects, ThatAreNamedWholeAreMeantAlone)
{
    newDrawing();
    type("-LAYER\nN\nPos 31,Pos #1,A-1,A.1,Haus [alt]\nM\nPos #1\nC\n1\n\nF\nA.1\nLO\nHaus [alt]\n\n");
    // Read as a pattern, the deletion of N #1 would take N 31 along.
    type("-VIEW\nS\nN 31\n-VIEW\nS\nN #1\n-VIEW\nD\nN #1\n");
    // Neither block is inserted anywhere, so both could be purged. Only Typ #2 may go, though Typ
    // 72 fits it as a pattern.
    type("LINE 1,1 2,2 \n-BLOCK\nTyp 72\n0,0\nL\n\nLINE 1,1 2,2 \n-BLOCK\nTyp #2\n0,0\nL\n\n-PURGE\nB\nTyp "
         "#2\nN\n");
    const auto layer = [](const wchar_t* name) {
        ZrDbObjectId id;
        SymUtil::getSymbolId(SymUtil::kLayer, name, id, curDwg);
        return ZrDbObjectPointer<ZrDbLayerTableRecord>(id);
    };
    EXPECT_EQ(layer(L"Pos #1")->color().colorIndex(), 1);
    EXPECT_EQ(layer(L"Pos 31")->color().colorIndex(), 7);
    EXPECT_TRUE(layer(L"A.1")->isFrozen() && !layer(L"A-1")->isFrozen());
    EXPECT_TRUE(layer(L"Haus [alt]")->isLocked());
    ZrDbObjectId id;
    EXPECT_EQ(SymUtil::getSymbolId(SymUtil::kView, L"N 31", id, curDwg), Zorv::eOk);
    EXPECT_NE(SymUtil::getSymbolId(SymUtil::kView, L"N #1", id, curDwg), Zorv::eOk);
    EXPECT_EQ(SymUtil::getSymbolId(SymUtil::kBlock, L"Typ 72", id, curDwg), Zorv::eOk);
    EXPECT_NE(SymUtil::getSymbolId(SymUtil::kBlock, L"Typ #2", id, curDwg), Zorv::eOk);

    // One circle lies on each layer. "Pos #1" is a layer's name and finds 1. "Pos ##" is no
    // layer's name, so it works as a pattern and finds just Pos 31, as # is not a digit. "Pos*"
    // finds both.
    type("(foreach l '(\"Pos 31\" \"Pos #1\") (entmake (list '(0 . \"CIRCLE\") (cons 8 l) '(10 0 0) '(40 . "
         "1))))\n"
         "(mapcar '(lambda (l) (sslength (ssget \"X\" (list (cons 8 l))))) '(\"Pos #1\" \"Pos ##\" "
         "\"Pos*\"))\n");
    EXPECT_TRUE(hasSaid("(1 1 2)"));
    // Neither name is there, and neither fits a layer as a pattern, so the command has to say so.
    type("-LAYER\nF\nPos #4,A.2\nPos #4\n");
    EXPECT_TRUE(hasSaid("No layer has that name"));
}

// A file in an old encoding gets a further linetype: its other lines stay what they were.
TEST_F(NamedObjects, KeepTheUmlautsOfOldFiles)
{
    // The byte DF is the letter ß in the old Western encoding. The E after it is written as \x45
    // because a plain E is a hex digit and would be read as part of the escape before it.
    ownHome.write("old.lin", "*STRA\xDF\x45,dashes\nA,5,-2\n");
    const std::string file = ownHome.folder + "/old.lin\n";
    // C adds a linetype to the file, and L then reads the whole file again. Had the writing
    // changed the encoding of the old lines, the name would no longer come out as STRAßE.
    type("-LINETYPE\nC\nshort\n" + file + "Short dashes\n1,-1\nL\n*\n" + file + "\n");
    EXPECT_TRUE(hasSaid("\"STRAßE\" is loaded"));
}

TEST_F(NamedObjects, ComeFromLinetypeFilesWithWhateverLettersTheyHave)
{
    // As a pattern, "A [1]" fits the linetype A 1 and not the one that is really called A [1].
    // Both are in the file, so a wrong reading would load the wrong one.
    const std::string file =
        ownHome.write("cables.lin", "*HT/NT,cable\nA,5,-2\n*A 1,other\nA,5,-2\n*A [1],cable\nA,5,-2\n");
    type("-LINETYPE\nL\nHT*\n" + file + "\nS\nHT/NT\n\n");
    EXPECT_EQ(variable<std::string>(L"CELTYPE"), "HT/NT");
    said();
    type("-LINETYPE\nL\nA [1]\n" + file + "\n\n");
    const std::string loaded = said();
    EXPECT_NE(loaded.find("\"A [1]\" is loaded"), std::string::npos) << loaded;
    EXPECT_EQ(loaded.find("\"A 1\""), std::string::npos) << loaded;
}

// A name that is there is taken, whatever letters it has: exchange files bring some that no new one may have.
TEST_F(NamedObjects, AreTakenByNamesThatNobodyCouldGiveThem)
{
    // The file has no layer table. Its layers EG/OG and a,b arise just from the lines that name
    // them, and the block is called T/R.
    const std::string file = ownHome.write(
        "plan.dxf",
        "0\nSECTION\n2\nBLOCKS\n0\nBLOCK\n2\nT/R\n10\n0\n20\n0\n0\nCIRCLE\n10\n0\n20\n0\n40\n1\n0\n"
        "ENDBLK\n0\nENDSEC\n0\nSECTION\n2\nENTITIES\n0\nLINE\n8\nEG/OG\n10\n0\n20\n0\n11\n9\n21\n0\n0\n"
        "LINE\n8\na,b\n10\n0\n20\n0\n11\n9\n21\n0\n0\nENDSEC\n0\nEOF\n");
    type("DXFIN\n" + file + "\n");
    const std::string placed = "-INSERT\nT/R\n5,5\n\n\n\n";
    // The names come in by three ways: inserting a block, moving a line to a layer, and making an
    // entity from a program. Each way must end with a last entity that carries the name unchanged.
    for (const auto& [typed, group] :
         {std::pair(placed, std::string("2 . \"T/R\"")),
          {"LINE 0,0 1,1 \nCHPROP\nL\n\nLA\nEG/OG\n\n", "8 . \"EG/OG\""},
          {"(entmake '((0 . \"LINE\") (8 . \"EG/OG\") (10 0 0) (11 1 1)))\n", "8 . \"EG/OG\""}}) {
        type(typed);
        said();
        type("(entget (entlast))\n");
        EXPECT_TRUE(hasSaid(group)) << typed;
    }
    // N and F read the same answer differently. The checks below open the layers a and b as well
    // as a,b, so N must have split the list at the comma, while F must take the one layer whose
    // whole name is a,b.
    type("-LAYER\nN\na,b\nF\na,b\n\n");
    const auto isFrozen = [](const wchar_t* name) {
        ZrDbObjectId id;
        SymUtil::getSymbolId(SymUtil::kLayer, name, id, curDwg);
        return ZrDbObjectPointer<ZrDbLayerTableRecord>(id)->isFrozen();
    };
    EXPECT_TRUE(isFrozen(L"a,b") && !isFrozen(L"a") && !isFrozen(L"b"));
}

TEST_F(NamedObjects, HoldTextStylesOnlyWhenAllIsAnswered)
{
    // The command is broken off after the height, with later questions still open, so no half-made
    // style may be left in the table.
    type("-STYLE\nhalf\ntxt\n0.3\n");
    cancel();
    const auto isThere = [](const wchar_t* name) {
        ZrDbObjectId id;
        return SymUtil::getSymbolId(SymUtil::kTextStyle, name, id, curDwg) == Zorv::eOk;
    };
    EXPECT_FALSE(isThere(L"half"));
    said();
    // Three answers are refused and given again: the font, then the width 200 followed by 2, then
    // the slant 89 followed by -10. The height 0.3 passes at once and later shows up in TEXTSIZE.
    type("-STYLE\nnotes\nnofont.ttf\ntxt\n0.3\n200\n2\n89\n-10\n\n\n");
    const std::string answers = said();
    for (const char* const refusal : {"no font \"nofont.ttf\"", "between 0.01 and 100", "between -85 and 85"})
        EXPECT_NE(answers.find(refusal), std::string::npos) << refusal;
    // One more question may be open, depending on the font, so it is answered only if the command
    // hasn't ended yet.
    if (prompt() != "Command: ")
        type("\n"); // the font can stand upright
    EXPECT_EQ(variable<std::string>(L"TEXTSTYLE"), "notes");
    EXPECT_EQ(variable<double>(L"TEXTSIZE"), 0.3);
    // With a fixed height TEXT doesn't ask for one, so the 0 after the point is the angle. If it
    // did ask, the answers would shift by one and the prompt would not be back at the end.
    type("TEXT\n1,1\n0\nhigh\n\n"); // the style has a height
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(NamedObjects, TellWhichFontTakesThePlaceOfAnother)
{
    const TemporaryFolder folder;
    // The stream is a temporary that closes at the end of the statement, so the file is complete
    // before FONTMAP reads it.
    std::ofstream(folder / "fonts.fmp") << "txt;DejaVuSans.ttf\n";
    type("TEXT 0,0 1 0 Where\n\n");
    const Imvel::Image plain = picture();
    type("FONTMAP " + (folder / "fonts.fmp").string() + "\n");
    EXPECT_NE(picture(), plain) << "texts follow";
    type("-STYLE ?\n*\n");
    EXPECT_TRUE(hasSaid("txt.shx (DejaVuSans.ttf in its place"));
    type("FONTMAP .\n");
    EXPECT_EQ(picture(), plain);

    // The style now names a font that doesn't exist, so FONTALT decides what is drawn. entmod
    // changes just the record, and the texts are drawn anew by REGENALL.
    type("(progn (setq s (entget (tblobjname \"STYLE\" \"Standard\")))"
         "(entmod (subst '(3 . \"gone.shx\") (assoc 3 s) s)))\nREGENALL\n");
    EXPECT_EQ(picture(), plain) << "FONTALT is txt.shx";
    for (const std::string font : {"DejaVuSans.ttf", "DejaVu Sans"}) {
        // FONTALT goes back to txt.shx first, so each round starts from the plain picture. The
        // font is given once by its file and once by its family name, and the report must repeat
        // it as typed.
        type("FONTALT txt.shx\nFONTALT " + font + "\n");
        EXPECT_NE(picture(), plain) << font;
        type("-STYLE ?\n*\n");
        EXPECT_TRUE(hasSaid("gone.shx (missing, " + font + " stands in"));
    }
    // The check of gone.shx above counts on this value, so it is put back.
    type("FONTALT txt.shx\n");
}

TEST_F(NamedObjects, TakeLinetypesFromFilesOfTheUser)
{
    const std::string file = ownHome.write("site.lin", ";;ours\n*fence,old\nA,1,-1\n*other,\nA,2,-1\n");
    // Y agrees to replace the fence that the file already has. The pattern is spread over two
    // answers, as the comma at the end of the first says that more follows.
    type("-LINETYPE\nC\nfence\n" + file + "\nY\nwire\n0.5,-0.25,\n0,-0.25\nL\n*\n" + file + "\n\n");
    // The old definition is kept but turned into comment lines, and the new one goes to the end.
    // The linetype between them and the leading comment stay as they were.
    EXPECT_EQ(ownHome.read("site.lin"),
              ";;ours\n;*fence,old\n;A,1,-1\n*other,\nA,2,-1\n*fence,wire\nA,0.5,-0.25,0,-0.25\n");
    ZrDbObjectId fence, other;
    SymUtil::getSymbolId(SymUtil::kLinetype, L"other", other, curDwg);
    SymUtil::getSymbolId(SymUtil::kLinetype, L"fence", fence, curDwg);
    const ZrDbObjectPointer<ZrDbLinetypeTableRecord> record(fence);
    ASSERT_TRUE(record && !other.isNull());
    // The new pattern is 0.5 + 0.25 + 0 + 0.25 = 1 long. The old one was 1 + 1 = 2, so this also
    // shows which of the two was loaded.
    EXPECT_DOUBLE_EQ(record->patternLength(), 1);
}

// The text style that an office's linetypes name may be missing here, and all others have their own height.
TEST_F(NamedObjects, WriteLinetypesAsHighAsTheirFileSays)
{
    // The text E1 is to be 3 high in a style called CABLES, which nobody has made in this test.
    // Both styles set up next have a fixed height, so neither can stand in without overriding the
    // 3.
    const std::string file = ownHome.write("cable.lin", "*cable,\nA,20,-3,[\"E1\",CABLES,S=3],-9\n");
    for (const char* const each : {"Standard\ntxt.shx\n250", "high\ntxt.shx\n2.5"})
        type("-STYLE\n" + std::string(each) + "\n1\n0\nN\nN\nN\n");
    type("-LINETYPE\nL\ncable\n" + file + "\n\n");
    ZrDbObjectId id;
    ASSERT_EQ(SymUtil::getSymbolId(SymUtil::kLinetype, L"cable", id, curDwg), Zorv::eOk);
    const ZrDbObjectPointer<ZrDbLinetypeTableRecord> cable(id);
    // Dash 1, counted from 0, is the gap of 3 that carries the text.
    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(cable->figureAt(1)->style);
    EXPECT_EQ(style->textSize(), 0);
    // Standard gets its height 0 back after the 250 given above.
    type("-STYLE\nStandard\ntxt.shx\n0\n1\n0\nN\nN\nN\n");
}

// A program that loads an office's file goes on with the others.
TEST_F(NamedObjects, TellWhichLinetypesOfAFileCannotBeRead)
{
    // The pattern of power has the letter O where a digit belongs, and phone has no pattern line
    // at all. The good linetype between them shows that reading goes on after an error.
    const std::string file = ownHome.write("cables.lin", "*power,\nA,2O,-1\n*light,\nA,1,-1\n*phone,\n");
    // The two halves are joined only when the program runs, so the typed line itself can't pass
    // for the result. "goes on" appears only if the command hasn't stopped the program.
    type("(progn (command \"-LINETYPE\" \"L\" \"*\" \"" + file + "\" \"\") (strcat \"goes\" \" on\"))\n");
    const std::string told = said();
    for (const char* const one :
         {"\"power\" isn't loaded", "\"light\" is loaded", "\"phone\" isn't loaded", "\"goes on\""})
        EXPECT_NE(told.find(one), told.npos) << told;
}

// The program's files are everybody's, and the next version replaces them.
TEST_F(NamedObjects, KeepNewLinetypesInTheFileThatIsNamedOrInTheUsersOwn)
{
    const std::string named = ownHome.folder + "/zorv.lin",
                      own = zr::toUtf8(zrudGetSpecialFolder(zr::Folder::Roaming)) + "/zorv.lin";
    // The empty answer after the name leaves the file open, which means the user's own zorv.lin
    // and not the program's.
    type("-LINETYPE\nC\nkerb\n\nstones\n1,-1\n");
    EXPECT_TRUE(hasSaid("\"kerb\" stands in " + own + "."));
    type("C\ngate\n" + named + "\n\n2,-1\n");
    EXPECT_TRUE(hasSaid("\"gate\" stands in " + named + "."));
    type("L\nkerb,DOT*\n" + own + "\n"); // the program's lie beneath
    const std::string told = said();
    for (const char* const name : {"kerb", "DOTTED"})
        EXPECT_NE(told.find('"' + std::string(name) + "\" is loaded"), told.npos) << told;
    // The file's name is the one the program uses too, but the folder is missing. It must be
    // reported, not quietly answered with a DOTTED from elsewhere.
    type("L\nDOTTED\n/gone/zorv.lin\n");
    EXPECT_TRUE(hasSaid("There is no linetype file \"/gone/zorv.lin\""));
    type("\n");
}

TEST_F(NamedObjects, TakeShapesFromBesideTheFileOfTheirLinetypes)
{
    ownHome.write("tick.shp", "*1,4,TICK\n8,4,10,0\n");
    const std::string file =
        ownHome.write("shaped.lin", "*ticks,\nA,3,[TICK,tick.shx],-1\n*bows,\nA,3,[BOW,tick.shx],-1\n");
    // COMPILE has to come first, as it makes the tick.shx that the linetypes name. They give no
    // folder, so the shapes must be looked for beside the .lin file.
    type("COMPILE\n" + ownHome.folder + "/tick.shp\n-LINETYPE\nL\nticks\n" + file + "\n\n");
    EXPECT_FALSE(hasSaid("isn't found"));
    // The shape file is found this time but holds only TICK, so the message names the shape that
    // is lacking.
    type("-LINETYPE\nL\nbows\n" + file + "\n\n");
    EXPECT_TRUE(hasSaid("without its shape BOW (tick.shx)"));
}

TEST_F(NamedObjects, KeepStatesOfLayers)
{
    newDrawing();
    const std::string file = ownHome.folder + "/walls.las";
    const auto colour = [] {
        ZrDbObjectId id;
        SymUtil::getSymbolId(SymUtil::kLayer, L"walls", id, curDwg);
        return ZrDbObjectPointer<ZrDbLayerTableRecord>(id)->color().colorIndex();
    };
    type("-LAYER\nN\nwalls\nC\n1\nwalls\nA\nS\nred*\nred\n\n\n\n"); // a bad name first
    // The state was saved with colour 1. The layer is turned to 3 first, so that restoring has
    // something to change back.
    type("-LAYER\nC\n3\nwalls\nA\nR\nred\n\n\n");
    EXPECT_EQ(colour(), 1);
    // Editing the state takes colours out of what it restores, so the layer keeps its 3 although
    // the state was saved with 1.
    type("-LAYER\nC\n3\nwalls\nA\nE\nred\nC\n\nR\nred\n\n\n"); // without colours
    EXPECT_EQ(colour(), 3);
    // The state red is written out, renamed to old and read in again under its first name, which
    // leaves two. Asking for the state none must be refused without ending the dialogue, so that
    // old can still be given.
    type("-LAYER\nA\nEX\nred\n" + file + "\nN\nred\nold\nI\n" + file + "\nR\nnone\nold\n\n\n");
    EXPECT_TRUE(hasSaid("No layer state")) << said();
    EXPECT_EQ(prompt(), "Command: ");
    ZrArray<ZrString> names;
    curDwg->getLayerStateManager()->getLayerStateNames(names);
    EXPECT_EQ(names.length(), 2);
}

TEST_F(NamedObjects, StatesOfLayersBringTheirLinetypes)
{
    newDrawing();
    const TemporaryFolder folder;
    const std::string list = folder / "plan.las", plan = folder / "plan.dwg";
    const auto linetypeOf = [](const wchar_t* layer) {
        ZrDbObjectId id;
        SymUtil::getSymbolId(SymUtil::kLayer, layer, id, curDwg);
        return ZrDbSymbolUtilities::getSymbolName(
            ZrDbObjectPointer<ZrDbLayerTableRecord>(id)->linetypeObjectId());
    };
    // This linetype is defined only in the drawing. Its dashes 2 and 1 make the length 3 in group
    // 40.
    type("(entmake '((0 . \"LTYPE\") (2 . \"fence\") (70 . 0) (3 . \"\") (72 . 65) (73 . 2) (40 . 3.0) (49 . "
         "2.0) "
         "(49 . -1.0)))\n");
    // The same state goes out in two ways: as a list, which is exported, and within the saved
    // drawing, which also holds the linetype records.
    type("-LAYER\nN\nwalls,site,gone\nL\nDASHED\nwalls\nL\nfence\nsite\nA\nS\nnight\n\nEX\nnight\n" + list +
         "\n\n\nSAVEAS\n2018\n" + plan + "\n");
    newDrawing();
    // The new drawing has no layer gone and no linetype fence. DASHED must still arrive by its
    // name, but fence can't, so site keeps the linetype it has.
    type("-LAYER\nN\nwalls,site\nA\nI\n" + list + "\nR\nnight\n\n\n");
    EXPECT_EQ(linetypeOf(L"walls"), L"DASHED");
    EXPECT_TRUE(hasSaid("keep their own: fence")) << "beside the layer that is missing";
    // The state is deleted first so that the import meets no namesake. From the drawing, fence can
    // be brought along as a record.
    type("-LAYER\nA\nD\nnight\nI\n" + plan + "\nnight\nR\nnight\n\n\n");
    EXPECT_EQ(linetypeOf(L"site"), L"fence");
}

TEST_F(NamedObjects, ChangeTheTextsThatTakeAnotherStyle)
{
    newDrawing();
    type("TEXT\n1,1\n0.3\n0\nplain\n\n-STYLE\nbold\ntxt\n0.5\n2\n10\nY\nN\n\n");
    if (prompt() != "Command: ")
        type("\n");
    // The unknown style is refused and the question comes again, so bold is taken within the same
    // command.
    type("OPTCHPROP\nALL\n\nT\nnobody\nT\nbold\n\n");
    EXPECT_TRUE(hasSaid("no text style nobody")) << said();
    EXPECT_EQ(prompt(), "Command: ");
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    const auto* const text = ZrDbText::cast(walk.impEntity());
    ASSERT_TRUE(text);
    // A change of style hands over its height, width, slant and direction, not just its name. The
    // slant of 10 degrees is stored in radians, about 0.1745.
    EXPECT_EQ(text->height(), 0.5);
    EXPECT_EQ(text->widthFactor(), 2);
    EXPECT_NEAR(text->obliquing(), 0.1745, 1e-4);
    EXPECT_TRUE(text->isBackward());
}

TEST_F(NamedObjects, KeepCentredTextsInTheMiddleWhenTheirStyleChanges)
{
    newDrawing();
    // The text and the attribute both say HELLO, 1 high and centred on the origin, so their left
    // ends must agree. Layer 0 is locked at the end, which must not keep a change of style from
    // reaching them.
    type("TEXT\nC\n0,0\n1\n0\nHELLO\n\n(progn (entmake '((0 . \"BLOCK\") (2 . \"TAG\") (70 . 2) (10 0 0 0)))"
         " (entmake '((0 . \"ATTDEF\") (10 0 0 0) (40 . 1) (1 . \"x\") (2 . \"NAME\") (70 . 0) (72 . 1) (11 "
         "0 0 0)))"
         " (entmake '((0 . \"ENDBLK\"))) (command \"_.-INSERT\" \"TAG\" \"0,0\" 1 1 0 "
         "\"HELLO\"))\n-LAYER\nLO\n0\n\n");
    // The text was made first and the block reference second, so one step leads from one to the
    // other. A centred text keeps its middle, and its position moves with the width of its
    // letters.
    const auto starts = [this] {
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        const double text = ZrDbText::cast(walk.impEntity())->position().x;
        walk.nextStub();
        return std::pair(text, ZrDbBlockReference::cast(walk.impEntity())->attributeAt(0)->position().x);
    };
    const auto before = starts();
    type("-STYLE\nStandard\nDejaVu Sans\n\n\n\n\n\n\n");
    cancel();
    EXPECT_GT(std::abs(starts().first - before.first), 0.01) << "as wide as the letters are now";
    EXPECT_NEAR(starts().second, starts().first, 1e-9) << "values of symbols, too";
}

TEST_F(NamedObjects, GoWhenNothingUsesThem)
{
    newDrawing();
    // The circle on inner goes into the block room, and the line stays in the drawing on used.
    // Layer 0 is made current last, since a current layer couldn't be purged.
    type("-LAYER\nN\nempty,used,inner\nS\nused\n\nLINE 1,1 2,2 \n-LAYER\nS\ninner\n\nCIRCLE 5,5 1\n"
         "-BLOCK\nroom\n0,0\nL \n-LAYER\nS\n0\n\n");
    const auto layers = [] {
        std::string names;
        for (SymUtil::Iterator each(SymUtil::kLayer, curDwg, SymUtil::Iterator::kPattern, L"*"); !each.done();
             each.step())
            names += zr::toUtf8(each.recordName()) + " ";
        return names;
    };
    EXPECT_EQ(layers(), "0 empty used inner ");
    type("PURGE\nLA\n\n");
    EXPECT_EQ(layers(), "0 used inner "); // the block needs it
    // Purging everything has to work in the right order: room is inserted nowhere and goes, and
    // only then is inner free to go too.
    type("PURGE\n\n\n");
    EXPECT_EQ(layers(), "0 used ");
    ZrDbObjectId id;
    EXPECT_NE(SymUtil::getSymbolId(SymUtil::kBlock, L"room", id, curDwg), Zorv::eOk);
    EXPECT_EQ(SymUtil::getSymbolId(SymUtil::kTextStyle, L"Standard", id, curDwg), Zorv::eOk);
}

// Nobody sees the ends of polylines and of attributes by themselves.
TEST_F(NamedObjects, LeaveALayerFromWhichAllWasMovedAway)
{
    // The vertices of a 3D polyline carry a layer of their own. If entmod moved only the polyline,
    // they would still hold OLD and the purge would leave it. entnext after the polyline gives its
    // first vertex.
    type("-LAYER N OLD,NEW\n\nCLAYER OLD\n3DPOLY 0,0,0 5,5,5 9,0,3 \nCLAYER 0\n"
         "(entmod (subst '(8 . \"NEW\") '(8 . \"OLD\") (entget (entlast))))\n-PURGE\nLA\nOLD\nN\n"
         "(list (tblsearch \"LAYER\" \"OLD\") (cdr (assoc 8 (entget (entnext (entlast))))))\n");
    EXPECT_TRUE(hasSaid("(nil \"NEW\")"));
}

TEST_F(NamedObjects, TellWhichTextsKeepTheWidthOfTheirStyle)
{
    type("TEXT\n1,1\n0.3\n0\nplain\n\n-STYLE\nStandard\n\n\n\n\n\n\n\n");
    EXPECT_FALSE(hasSaid("keep the width")) << "nothing has changed";
    // Only the width is answered, with 0.5. The text already drawn keeps its own, and the 1 in the
    // message counts it.
    type("-STYLE\nStandard\n\n\n0.5\n\n\n\n\n");
    EXPECT_TRUE(hasSaid("keep the width and slant they have: 1."));
}

TEST_F(NamedObjects, StylesOfTablesAreGivenRenamedAndPurged)
{
    newDrawing();
    inCommand([] {
        const ZrDbObjectPointer<ZrDbDictionary> styles(curDwg->tableStyleDictionaryId(), ZrDb::kForWrite);
        for (const wchar_t* const name : {L"Bold", L"Unused"}) {
            ZrDbObjectId id;
            // setAt puts the style into the dictionary, after which it is closed here and not
            // deleted.
            auto* const style = new ZrDbTableStyle;
            styles->setAt(name, style, id);
            style->close();
        }
    });
    // The table takes bold after nobody is refused. Standard can't be renamed, and bold can't
    // become unused because Unused is there, whatever its case, so it becomes heavy. The purge
    // then finds only Unused without a user.
    type("(entmake '((0 . \"TABLE\") (10 1 7 0) (91 . 1) (92 . 1) (141 . 1.0) (142 . 3.0) (171 . 1)))\n"
         "OPTCHPROP\nL\n\nTA\nnobody\nTA\nbold\n\n-RENAME\nTA\nStandard\nbold\nunused\nheavy\nPURGE\n\n\n");
    const std::string told = said();
    for (const char* const refusal :
         {"no table style nobody", "\"Standard\" must keep", "\"unused\" can't be"})
        EXPECT_NE(told.find(refusal), std::string::npos) << refusal << told;
    const ZrDbObjectPointer<ZrDbDictionary> styles(database()->tableStyleDictionaryId());
    EXPECT_TRUE(styles->has(L"heavy") && styles->has(L"Standard") && !styles->has(L"Unused"));
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    // The table points at the style itself, so it must still have it under the new name.
    EXPECT_EQ(ZrDbTable::cast(walk.impEntity())->tableStyle(), tableStyleNamed(*database(), L"heavy"));
}
