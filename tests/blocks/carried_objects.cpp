// What belongs to an object goes with it, whichever way it is carried.
#include <filesystem>
#include <fstream>

#include "database/clone/cloner.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLayerStateManager.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbViewport.h"
#include "imaging/image.h"
#include "runtime/utf8.h"
#include "support/Drafting.h"
#include "support/temporary_folder.h"

namespace
{
// Gives the tests a scene with much that hangs on other objects, and questions in Lisp about what
// is left of it. The tests carry objects by some way in typed steps, and then compare the answers
// with those that the original would give.
class CarriedObjects : public Drafting
{
protected:
    std::string result(const std::string& expression)
    {
        // Takes away what was printed before, so that the answer is sought only in what the
        // expression prints.
        said();
        type(expression + "\n");
        const std::string all = said();
        // Leaves off the line breaks at the end and goes back to the one before: of "a\n7.5\n"
        // remains "7.5". Where a search finds nothing, adding 1 to npos gives 0, so a single line
        // is returned whole and no output as an empty text.
        const std::size_t end = all.find_last_not_of('\n') + 1, begin = all.rfind('\n', end - 1) + 1;
        return all.substr(begin, end - begin);
    }
    std::string pathOf(const std::string& name) const { return m_folder.path() + "/" + name; }

    // A line with data of a program, beside it and in a dictionary, in a group with a ring, and half of a
    // block.
    void drawScene()
    {
        // The line has 12.5 in its extended data and 7.5 in a record named "cost" in its own
        // dictionary. These are the numbers that whatCame() looks for.
        type("(regapp \"OFFICE\")\n"
             "(setq box (entmakex '((0 . \"DICTIONARY\") (100 . \"ZrDbDictionary\"))))\n"
             "(entmake (list '(0 . \"LINE\") '(102 . \"{ZORV_XDICTIONARY\") (cons 360 box) '(102 . \"}\") "
             "'(10 0 0 0) '(11 9 0 0) '(-3 (\"OFFICE\" (1040 . 12.5)))))\n"
             "(dictadd box \"cost\" (entmakex '((0 . \"XRECORD\") (100 . \"ZrDbXrecord\") (40 . 7.5))))\n");
        type("ZOOM W -1,-1 40,20\nCIRCLE 5,5 2\nGROUP N FENCE\nALL\n\n");
        // The line in the block ends at 30,10 and the clip at 25,10, so only its first half is
        // seen.
        type(
            "LINE 20,0 30,10 \n-BLOCK Half\n20,0 L\n\n-INSERT Half\n20,0 1 1 0\nXCLIP L\n\nN R 20,0 25,10\n");
    }
    // What has come: the program's value, that of its dictionary, the owner of the group, what cuts.
    std::string whatCame()
    {
        // The helpers find the first object of a kind in the model, the dictionary that an object
        // owns, and the kind of what is listed first among its reactors.
        type("(defun one (kind) (ssname (ssget \"_X\" (list (cons 0 kind) '(410 . \"Model\"))) 0))\n"
             "(defun in (e) (cdr (assoc 360 (entget e))))\n"
             "(defun group (e / all) (setq all (member '(102 . \"{ZORV_REACTORS\") (entget e))) "
             "(cdr (assoc 0 (entget (cdr (assoc 330 all))))))\n");
        // Everything in place gives (12.5 7.5 "GROUP" "cut"), and what got lost gives nil. The
        // clip of a reference is kept in its dictionary, so having one counts as being cut.
        return result("(list (cdadr (cadr (assoc -3 (entget (one \"LINE\") '(\"OFFICE\"))))) "
                      "(cdr (assoc 40 (dictsearch (in (one \"LINE\")) \"cost\"))) (group (one \"CIRCLE\")) "
                      "(if (in (one \"INSERT\")) \"cut\"))");
    }

    // In that with an outline, on the last sheet that has one.
    std::string looksInViewport(const ZrString& reference = {})
    {
        // Stays null if no viewport has an outline. The pointer then opens nothing, and the answer
        // is "none".
        ZrDbObjectId last;
        for (const ZrDbObjectId id : database()->getViewportArray())
            if (ZrDbObjectPointer<ZrDbViewport>(id)->isNonRectClipOn())
                last = id;
        const ZrDbObjectPointer<ZrDbViewport> viewport(last);
        if (!viewport)
            return "none";
        // The id stays null if there is no such layer.
        const auto layer = [&](const wchar_t* name) {
            ZrDbObjectId id;
            SymUtil::getSymbolId(SymUtil::kLayer, reference + name, id, database());
            return id;
        };
        const ZrDbObjectPointer<ZrDbLayerTableRecord> pale(layer(L"PALE"));
        bool isPale = false;
        if (!pale)
            return "none";
        // Only the flag matters: it tells whether this viewport has a color of its own for the
        // layer.
        std::ignore = pale->color(viewport->objectId(), isPale);
        const ZrDbObjectPointer<ZrDbEntity> outline(viewport->nonRectClipEntityId());
        // The outline has to lie on the same sheet as its viewport. A copy that still used the
        // circle of the sheet it came from would not be called "round".
        return std::string(isPale ? "pale " : "") +
               (viewport->isLayerFrozenInViewport(layer(L"HIDDEN")) ? "hidden " : "") +
               (outline && outline->ownerId() == viewport->ownerId() ? "round" : "");
    }

    // Holds the files of one test. It has to live as long as the fixture, since the drawings are
    // opened again from there.
    const TemporaryFolder m_folder;
};
} // namespace

TEST_F(CarriedObjects, KeepWhatBelongsToThem)
{
    const std::string part = pathOf("part.dwg");
    const struct {
        const char* name;
        // Typed after the scene is drawn. With no steps the scene itself is asked, which shows
        // that the expected answer is right before anything is carried. For the other half,
        // PICKSTYLE 0 keeps the group from being picked as one; BREAK leaves pieces from 0 to 3
        // and from 5 to 9, and the first one is erased.
        std::string steps;
    } ways[] = {
        {"not at all", ""},
        {"the clipboard", "COPYCLIP ALL\n\nERASE ALL\n\nPASTEORIG\n"},
        {"a block", "-BLOCK All\n0,0 ALL\n\n-INSERT All\n0,0 1 1 0\nEXPLODE L\n\n"},
        {"a file", "-WBLOCK\n" + part + "\n\n0,0 ALL\n\n-INSERT\n" + part + "\nE Y 0,0 1 1 0\n"},
        {"the whole file", "-WBLOCK\n" + pathOf("all.dwg") + "\n*\nERASE ALL\n\n-INSERT\n" +
                               pathOf("all.dwg") + "\nE Y 0,0 1 1 0\n"},
        {"an exchange file",
         "DXFOUT\n" + pathOf("all.dxf") + "\n\nERASE ALL\n\nDXFIN\n" + pathOf("all.dxf") + "\n"},
        {"the other half", "PICKSTYLE 0\nBREAK 3,0 5,0\nERASE 1,0\n\nPICKSTYLE 1\n"},
    };
    for (const auto& way : ways) {
        newDrawing();
        drawScene();
        type(way.steps);
        // The answer is the same for each way, so a further way needs only a name and its steps.
        EXPECT_EQ(whatCame(), "(12.5 7.5 \"GROUP\" \"cut\")") << way.name;
        close();
    }
}

TEST_F(CarriedObjects, LookAsTheNamesSayThatAreHereAlready)
{
    const std::string layer = "-LAYER M WALL\nC ";
    // WALL has color 1 here. Pasting into the same drawing meets both layers again, but they are
    // those that the lines came from, so there is nothing to tell.
    type(layer + "1\n\n\n-LAYER M DOOR\n\nLINE 1,1 2,2 \n-LAYER S WALL\n\nLINE 0,0 9,9 \nCOPYCLIP ALL\n\n");
    said();
    type("PASTECLIP 0,0\n");
    EXPECT_FALSE(hasSaid("Names that were here")) << "they are its own";
    newDrawing();
    type(layer + "3\n\n\nPASTECLIP 0,0\n");
    // Only WALL is counted, as the new drawing had no DOOR. Its color stays 3: the drawing that
    // receives wins over the one that gives.
    EXPECT_TRUE(hasSaid("Names that were here already: 1 (WALL)\n"));
    EXPECT_EQ(result("(cdr (assoc 62 (tblsearch \"LAYER\" \"WALL\")))"), "3");
}

// What a dimension measures, for one.
TEST_F(CarriedObjects, KeepTheirLinksToWhatComesAlong)
{
    // The dimension is tied to the line at both of its points. The Lisp variables l, d and all let
    // the loop choose what is copied.
    type("LINE 0,0 8,0 \n(setq l (entlast))\n"
         "(setq d (entmakex '((0 . \"DIMENSION\") (70 . 0) (10 0 5 0) (13 0 0 0) (14 8 0 0))))\n"
         "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
         " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 l)))\n"
         "(setq all (ssget \"_X\"))\n");
    for (const auto& [copied, links] : {std::pair("!all", "Yes"), {"!d", "No"}}) {
        said();
        type("COPYCLIP " + std::string(copied) + "\n\nNEW\n\nPASTECLIP 0,0\n");
        // The message is due just where the line stayed behind: with !d the dimension comes alone
        // and can't stay tied, with !all both come and the tie holds.
        EXPECT_EQ(hasSaid("as it didn't come along: 1"), *links == 'N') << copied;
        type("LIST (ssname (ssget \"_X\" '((0 . \"DIMENSION\"))) 0) \n");
        EXPECT_TRUE(hasSaid("Associative: " + std::string(links))) << copied;
        // Back to the drawing with the line, where the variables were set, for the next round.
        close();
    }
}

TEST_F(CarriedObjects, KeepTheNamesOfTheirGroups)
{
    const std::string part = pathOf("part.dwg");
    // In the second way the objects arrive inside a block and are exploded, so the group has to
    // change over to the pieces that come out.
    for (const std::string& way :
         {std::string("COPYCLIP ALL \nNEW\n\nPASTEORIG\n"),
          std::string("COPYCLIP ALL \nNEW\n\nPASTEBLOCK 0,0\nEXPLODE ALL \n"),
          "-WBLOCK\n" + part + "\n\n0,0 ALL \nNEW\n\n-INSERT\n" + part + "\nE Y 0,0 1 1 0\n"}) {
        newDrawing();
        type("LINE 1,1 5,5 \nCIRCLE 2,2 1\n-GROUP C FENCE\n\nALL \n" + way);
        ZrDbObjectId id;
        const ZrDbObjectPointer<ZrDbDictionary> groups(database()->groupDictionaryId());
        groups->getAt(L"FENCE", id);
        const ZrDbObjectPointer<ZrDbGroup> fence(id);
        ZrDbObjectIdArray members;
        // The name alone isn't enough: both the line and the circle have to be members.
        ASSERT_TRUE(fence && fence->allEntityIds(members) == 2) << way;
        // A group whose members still lay in a block would have the right number of them, but
        // nobody could click it.
        EXPECT_EQ(ZrDbObjectPointer<ZrDbEntity>(members[0])->ownerId(), database()->modelSpaceId())
            << "it can be picked: " << way;
    }
}

TEST_F(CarriedObjects, LieOverOneAnotherAsTheyDidWhicheverWasClickedFirst)
{
    const std::string file = pathOf("part.dxf"), both = " !label !fill\n\n";
    // The label is selected before the fill, against the order in which they were made. If the
    // copies were made in the order of the clicks, the fill would come last and cover the text.
    for (const std::string& carries :
         {"COPYCLIP" + both + "PASTECLIP 15,0\n", "CUTCLIP" + both + "PASTECLIP 15,0\n",
          "DXFOUT\n" + file + "\nO" + both + "16\nERASE ALL \nDXFIN\n" + file + "\n"}) {
        type("SOLID 0,0 10,0 0,10 10,10\n\n(setq fill (entlast))\nTEXT 1,4 3 0 ABC\n\n(setq label "
             "(entlast))\n" +
             carries);
        // What was made last lies on top, and that has to be the text.
        EXPECT_EQ(result("(cdr (assoc 0 (entget (entlast))))"), "\"TEXT\"") << carries;
    }
    // Attributes are asked for as they were clicked. The label was made last, and stays above its fill.
    type("ERASE ALL \n(entmake '((0 . \"ATTDEF\") (10 9 1 0) (40 . 2.0) (1 . \"\") (2 . \"NO\") (70 . 0)))\n"
         "(setq number (entlast))\nSOLID 0,0 10,0 0,10 10,10\n\n(setq fill (entlast))\n"
         "(entmake '((0 . \"ATTDEF\") (10 1 1 0) (40 . 3.0) (1 . \"WC\") (2 . \"KIND\") (70 . 2)))\n"
         "(setq label (entlast))\n-BLOCK K\n0,0 !label !number !fill \n");
    // Clicked are the label, the number and the fill; made were the number, the fill and the
    // label. Both rules hold only if the fill comes first in the block and the attributes follow
    // it.
    EXPECT_EQ(result("(cdr (assoc 0 (entget (cdr (assoc -2 (tblsearch \"BLOCK\" \"K\"))))))"), "\"SOLID\"");
}

TEST_F(CarriedObjects, FindTheShapesBesideTheirDrawing)
{
    const std::string plan = pathOf("theirs/plan.dwg"), part = pathOf("theirs/part.dwg"),
                      old = pathOf("part.dxf"), here = pathOf("here.dwg");
    std::filesystem::create_directory(pathOf("theirs"));
    // The files low and tall both call their shape number 1. A drawing that kept only the number
    // could show the wrong one, as soon as the other file is loaded as well.
    std::ofstream(pathOf("theirs/low.shp")) << "*1,4,LOW\n8,4,1,0\n";
    std::ofstream(pathOf("theirs/tall.shp")) << "*1,4,TALL\n8,4,10,0\n"; // of the same number
    std::ofstream(pathOf("theirs/wide.shp")) << "*0,4,WIDE\n1,0,0,0\n*65,4,A\n8,99,0,0\n"; // a font
    newDrawing();
    // Makes the .shx files that are loaded below from the sources.
    for (const char* const name : {"low", "tall", "wide"})
        type("COMPILE\n" + pathOf("theirs/") + name + ".shp\n");
    // Shapes and fonts are named without a folder, so they are found only because they lie beside
    // the plan.
    type("SAVEAS\n\n" + plan +
         "\nLOAD\nlow.shx\nLOAD\ntall.shx\nSHAPE\nTALL\n0,0 1 0\n"
         "(entmake '((0 . \"MTEXT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbMText\") (10 0.0 0.0 0.0) "
         "(40 . 1.0) (1 . \"{\\\\Fwide.shx;A}\")))\n"
         "(entmake '((0 . \"DIMENSION\") (70 . 0) (10 -30 1 0) (13 -29 0 0) (14 -30 0 0) "
         "(1 . \"{\\\\Fwide.shx;A}\")))\n"
         "(entmake '((0 . \"MULTILEADER\") (300 . \"CONTEXT_DATA{\") (290 . 1) (304 . \"{\\\\Fwide.shx;A}\") "
         "(12 0 0 0) (13 0 -1 0)))\nQSAVE\n");
    close();
    const struct {
        const char* name;
        // Typed with the plan open. The clipboard way loads low.shx in the new drawing first, so
        // that number 1 is taken there already. For another folder the saving that follows is
        // enough.
        std::string steps;
    } ways[] = {
        {"the clipboard", "COPYCLIP ALL\n\nNEW\n\nLOAD\n" + pathOf("theirs/low.shx") + "\nPASTEORIG\n"},
        {"a block", "NEW\n\n-INSERT\n" + plan + "\n0,0 1 1 0\n"},
        {"a reference", "NEW\n\n-XREF A " + plan + "\n0,0 1 1 0\n"},
        {"another folder", ""},
        {"a template",
         "SAVEAS\nT\n" + pathOf("theirs/office.dwt") + "\n\n\nNEW\n" + pathOf("theirs/office.dwt") + "\n"},
        {"the whole file", "-WBLOCK\n" + pathOf("whole.dwg") + "\n*\nOPEN\n" + pathOf("whole.dwg") + "\n"},
        {"an exchange file", "DXFOUT\n" + old + "\n\nNEW\n\nDXFIN\n" + old + "\n"},
    };
    for (const auto& way : ways) {
        // The file "here" lies outside the folder "theirs", so nothing beside it could provide the
        // shapes.
        type("OPEN\n" + plan + "\n" + way.steps + "SAVEAS\n\n" + here + "\n");
        // With the other drawings closed, what is opened next has to find the files by what was
        // saved in it.
        while (documentCount() > 1)
            close();
        type("OPEN\n" + here + "\nZOOM E\n");
        // A height of 10 is that of the tall shape.
        EXPECT_EQ(result("(cadr (getvar \"EXTMAX\"))"), "10.0") << way.name << said();
        // The three texts in the wide font set the outer limits of the drawing. Half a unit is
        // added to the right one before the fraction is cut off, which rounds it; the other two
        // are just cut.
        EXPECT_EQ(result("(mapcar 'fix (list (+ 0.5 (car (getvar \"EXTMAX\"))) (car (getvar \"EXTMIN\")) "
                         "(cadr (getvar \"EXTMIN\"))))"),
                  "(99 -48 -17)")
            << "a text, a dimension, the note of a leader: " << way.name;
        close();
        // The next way saves under the same name and must not be asked whether to replace it.
        std::filesystem::remove(here);
    }
}

TEST_F(CarriedObjects, TellOnWhereTheirFontHasAnotherName)
{
    std::filesystem::create_directory(pathOf("theirs"));
    // It can't be read as a font, but it is there, which is enough to follow its name.
    std::ofstream(pathOf("theirs/wide.shx")) << "a font of another kind";
    type("SAVEAS\n\n" + pathOf("theirs/plan.dwg") + "\nPLINE 0,0 2,0 2,2 0,2 C\n");
    // The text and the cell of the table have the name of the font and a field in one string. When
    // the field is worked out anew, the string is too, and the changed name has to survive that.
    type("(setq area (strcat \"{\\\\Fwide.shx;%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget "
         "(entlast)))) \">%).Area \\\\f \\\"%lu2%pr0\\\">%}\"))\n"
         "(setq text (entmakex (list '(0 . \"MTEXT\") '(10 0 9 0) '(40 . 1.0) (cons 1 area))))\n"
         "(setq table (entmakex (list '(0 . \"TABLE\") '(10 0 -9 0) '(91 . 1) '(92 . 1) '(171 . 1) (cons 1 "
         "area))))\n");
    // Saving in the folder above separates the drawing from the font, which needs its full path
    // from then on. STRETCH moves the right side from 2 to 3, so the area goes from 4 to 6.
    type("SAVEAS\n\n" + pathOf("plan.dwg") + "\nSTRETCH C 1,-1 3,3\n\n0,0 1,0\nREGEN\n");
    for (const char* const teller : {"text", "table"})
        EXPECT_EQ(result("(cdr (assoc 1 (entget " + std::string(teller) + ")))"),
                  "\"{\\\\F" + pathOf("theirs/wide.shx") + ";6}\"");
}

TEST_F(CarriedObjects, FindShapesThatCameLater)
{
    std::ofstream(pathOf("tall.shp")) << "*1,4,TALL\n8,4,10,0\n";
    type("COMPILE\n" + pathOf("tall.shp") + "\nSAVEAS\n\n" + pathOf("plan.dwg") +
         "\nLOAD\ntall.shx\nSHAPE\nTALL\n0,0 1 0\nQSAVE\n");
    close();
    // Without its file the shape has no height, so the drawing reaches up to 0 only. Once the file
    // is back, REGEN has to look for it again, without the drawing being opened anew.
    std::filesystem::rename(pathOf("tall.shx"), pathOf("away.shx"));
    type("OPEN\n" + pathOf("plan.dwg") + "\nZOOM E\n");
    EXPECT_EQ(result("(cadr (getvar \"EXTMAX\"))"), "0.0");
    std::filesystem::rename(pathOf("away.shx"), pathOf("tall.shx"));
    type("REGEN\nZOOM E\n");
    EXPECT_EQ(result("(cadr (getvar \"EXTMAX\"))"), "10.0");
}

TEST_F(CarriedObjects, SeeLayersInTheirViewportsAsBefore)
{
    const std::string whole = pathOf("whole.dwg"), plan = pathOf("plan.dwg");
    const struct {
        const char* name;
        // Where a sheet is copied, Layout1 is deleted afterwards, so that the answer can't come
        // from the original.
        std::string steps;
    } ways[] = {
        {"not at all", ""},
        {"the clipboard", "COPYCLIP ALL\n\n-LAYOUT N Next\nCTAB Next\nPASTEORIG\n"},
        {"a copied sheet", "-LAYOUT C Layout1\nNext\n-LAYOUT D Layout1\n"},
        {"a sheet of another drawing", "SAVEAS\n\n" + plan + "\nNEW\n\n-LAYOUT T\n" + plan + "\nLayout1\n"},
        {"the whole file", "-WBLOCK\n" + whole + "\n*\nOPEN\n" + whole + "\n"},
    };
    for (const auto& way : ways) {
        newDrawing();
        type("-LAYER M PALE\n\nPOINT 1,1\n-LAYER M HIDDEN\n\nPOINT 2,2\n-LAYER S 0\n\n");
        // MVIEW O makes a viewport out of the circle, which is its outline from then on. MSPACE
        // goes into it, so that VPLAYER works on this viewport.
        type("CTAB Layout1\nERASE ALL\n\nCIRCLE 5,4 2\nMVIEW O L\nMSPACE\n");
        // PALE gets color 8 and HIDDEN is frozen in this viewport only; the layers themselves stay
        // as they are.
        type("VPLAYER C 8 PALE\n\nF HIDDEN\n\n\nPSPACE\n");
        type(way.steps);
        EXPECT_EQ(looksInViewport(), "pale hidden round") << way.name;
        while (documentCount() > 1)
            close();
    }
}

TEST_F(CarriedObjects, ShowTheLayersOfReferencesAsTheyDid)
{
    const std::string site = pathOf("site.dwg"), part = pathOf("part.dwg");
    type("-LAYER M WALL\n\nLINE 0,0 5,5 \nSAVEAS\n\n" + site + "\n");
    for (const std::string& way :
         {std::string("COPYCLIP ALL \nNEW\n\nPASTEORIG\n"),
          "-WBLOCK\n" + part + "\n\n0,0 ALL\n\nNEW\n\n-INSERT\n" + part + "\n0,0 1 1 0\n"}) {
        newDrawing();
        // Color and freezing are changed in the drawing that shows the reference, not in the file
        // of the site. They would be lost if the layers were simply read from that file again.
        type("-XREF A " + site + "\n0,0 1 1 0\n-LAYER C 3 site|WALL\nF site|WALL\n\n" + way);
        EXPECT_EQ(
            result(
                "(mapcar '(lambda (code) (cdr (assoc code (tblsearch \"LAYER\" \"site|WALL\")))) '(62 70))"),
            "(3 1)")
            << way;
    }
    newDrawing();
    // Here the site is reached through another drawing, and its layer has to keep the color all
    // the same.
    type("-XREF A " + site + "\n0,0 1 1 0\nSAVEAS\n\n" + pathOf("around.dwg") + "\nNEW\n\n-XREF A " +
         pathOf("around.dwg") + "\n0,0 1 1 0\n-LAYER C 3 site|WALL\n\nCOPYCLIP ALL \nNEW\n\nPASTEORIG\n");
    EXPECT_EQ(result("(cdr (assoc 62 (tblsearch \"LAYER\" \"site|WALL\")))"), "3") << "one within another";
}

TEST_F(CarriedObjects, ShowTheirFileWhateverElseHasItsNameOrGoes)
{
    std::filesystem::create_directory(pathOf("new"));
    const std::string site = pathOf("site.dwg"), other = pathOf("new/site.dwg"),
                      around = pathOf("around.dwg"), part = pathOf("part.dwg");
    // Two files with one name in two folders, so that the name alone can't tell them apart.
    for (const std::string& file : {site, other}) {
        newDrawing();
        type("-LAYER M WALL\n\nLINE 0,0 5,5 \nSAVEAS\n\n" + file + "\n");
    }
    newDrawing();
    type("-XREF A " + site + "\n0,0 1 1 0\nSAVEAS\n\n" + around + "\n");
    // The part brings a reference to the first site, whose layer has color 3 in place of 7.
    type("-LAYER C 3 site|WALL\n\n-WBLOCK\n" + part + "\n\n0,0 ALL\n\n");
    const std::string shown = "(defun file (n) (cdr (assoc 1 (tblsearch \"BLOCK\" n))))\n"
                              "(defun color (n) (cdr (assoc 62 (tblsearch \"LAYER\" n))))\n";
    for (const std::string& way :
         {"-INSERT\n" + part + "\n0,0 1 1 0\n", "-INSERT\n*" + part + "\n0,0 1 0\n"}) {
        newDrawing();
        type(shown + "-XREF A " + other + "\n0,0 1 1 0\n" + way + way);
        // The drawing has the other site already, so the one that comes is named site$1 and brings
        // its color, while site|WALL keeps 7. The second insertion finds the same file there and
        // makes no site$2.
        EXPECT_EQ(result("(list (= (file \"site$1\") \"" + site +
                         "\") (color \"site$1|WALL\") "
                         "(color \"site|WALL\") (file \"site$2\"))"),
                  "(T 3 7 nil)")
            << way;
        newDrawing();
        // The site comes first with the drawing around it and then with the part. When the former
        // is detached, the latter still needs it, so it has to stay.
        type(shown + "-XREF A " + around + "\n0,0 1 1 0\n" + way + "-XREF D around\n");
        EXPECT_EQ(result("(= (file \"site\") \"" + site + "\")"), "T")
            << "after what showed it, too: " << way;
    }
}

// A library that holds nothing but blocks.
TEST_F(CarriedObjects, OfBlocksThatNobodyShowsYetShowTheirFiles)
{
    const std::string site = pathOf("site.dwg"), library = pathOf("library.dwg");
    // PLOT is never inserted, so the reference to the site is only within a block of the library.
    type("LINE 0,0 5,5 \nSAVEAS\n\n" + site + "\nNEW\n\n-XREF A " + site +
         "\n0,0 1 1 0\n-BLOCK PLOT\n0,0 ALL \nSAVEAS\n\n" + library + "\n");
    newDrawing();
    type("-INSERT\n" + library + "\n0,0 1 1 0\n");
    ZrDbObjectId block;
    ASSERT_EQ(ZrDbSymbolUtilities::getBlockId(block, L"site", database()), Zorv::eOk);
    // That the block is there isn't enough: its file has to be loaded as well.
    EXPECT_TRUE(ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->xrefDatabase());
}

TEST_F(CarriedObjects, StayAlignedWhereTheirStyleHasOtherLetters)
{
    const std::string plan = pathOf("plan.dwg");
    // A text that is aligned to the right keeps both its end and the start worked out from the
    // width of its letters. One lies in a block, one in the model. Where Standard has another
    // font, the start has to be worked out again.
    type("STYLE Standard\n\"Liberation Sans\"\n0\n1\n0\nN\nN\nTEXT J R 30,0 2 0 Sheet 12\n\n"
         "-BLOCK HEAD\n30,0 ALL \n-INSERT HEAD\n30,0 1 1 0\nTEXT J R 30,5 2 0 Sheet 13\n\n-WBLOCK\n" +
         plan + "\n*\nCOPYCLIP ALL \n");
    const std::string attach = "-XREF A " + plan + "\n0,0 1 1 0\n";
    // Binding a single block brings only the text in HEAD, hence one gap in the last case instead
    // of two.
    for (const auto& [way, gaps] : {std::pair(std::string("PASTECLIP 0,0\n"), "(0 0)"),
                                    {"-INSERT *" + plan + "\n0,0 1 0\n", "(0 0)"},
                                    {"-INSERT\n" + plan + "\n0,0 1 1 0\n", "(0 0)"},
                                    {attach + "BINDTYPE 1\n-XREF B plan\n", "(0 0)"},
                                    {attach + "BINDTYPE 1\n-XBIND B plan|HEAD\n", "(0)"}}) {
        newDrawing();
        // Goes through the model and then through each block. A gap is the start of a text plus
        // the right edge of its box, less the point it is aligned to.
        type(way +
             "(setq gaps nil)\n(defun walk (e / g) (while e (if (= \"TEXT\" (cdr (assoc 0 (setq g (entget "
             "e))))) (setq gaps (cons (- (+ (cadr (assoc 10 g)) (caadr (textbox g))) (cadr (assoc 11 "
             "g))) gaps))) (setq e (entnext e))))\n(walk (entnext))\n"
             "(while (setq b (tblnext \"BLOCK\" (null b))) (walk (cdr (assoc -2 b))))\n");
        // Cut to whole thousandths, so 0 means that the text ends within a thousandth of its
        // point.
        EXPECT_EQ(result("(mapcar '(lambda (g) (fix (* 1000 g))) gaps)"), gaps) << way;
        close();
    }
}

TEST_F(CarriedObjects, LookInTheirOwnFileAsTheyDid)
{
    const std::string part = pathOf("part.dwg");
    const std::string look =
        "(list (getvar \"CANNOSCALE\") (assoc 176 (tblsearch \"DIMSTYLE\" \"Standard\")))";
    // The tolerance brings the style Standard into the file. The expression is worked out before
    // and after, so that no value has to be written down here.
    type("(entmake '((0 . \"TOLERANCE\") (1 . \"0.2\") (10 1 7 0) (11 1 0 0)))\nCANNOSCALE 1:20\n");
    const std::string before = result(look);
    type("-WBLOCK\n" + part + "\n\n0,0 ALL\n\nOPEN\n" + part + "\n");
    EXPECT_EQ(result(look), before);
}

// Those that came without one have the style that is in use.
TEST_F(CarriedObjects, KeepTheDimensionStyleInUse)
{
    // Copies the data of Standard under the name Office, with one value changed.
    type("(setq s (entget (tblobjname \"DIMSTYLE\" \"Standard\")))\n"
         "(entmake (subst '(140 . 5.0) (assoc 140 s) (subst '(2 . \"Office\") (assoc 2 s) s)))\n");
    ZrDbObjectId office;
    ASSERT_EQ(SymUtil::getSymbolId(SymUtil::kDimStyle, L"Office", office, database()), Zorv::eOk);
    database()->setDimstyle(office);
    // Neither of them names a style, so they have the one in use. A new drawing has another one in
    // use, and there the name has to be written into them.
    type("(entmake '((0 . \"TOLERANCE\") (1 . \"0.2\") (10 1 7 0) (11 1 0 0)))\n"
         "(entmake '((0 . \"LEADER\") (10 0 0 0) (10 9 9 0)))\nCOPYBASE 0,0 ALL \n");
    newDrawing();
    type("PASTECLIP 0,0\n");
    EXPECT_EQ(
        result("(mapcar '(lambda (kind) (cdr (assoc 3 (entget (ssname (ssget \"_X\" (list (cons 0 kind))) "
               "0))))) '(\"TOLERANCE\" \"LEADER\"))"),
        "(\"Office\" \"Office\")");
}

// They came as their drawing was left, and looked right; who changed their height got another one.
TEST_F(CarriedObjects, AreEditedAtTheScaleAtWhichTheyAreSeen)
{
    const std::string file = pathOf("tree.dwg");
    // At 1:50 a height of 125 is 2.5 on paper, which is 250 at 1:100. ANNOAUTOSCALE 4 adds each
    // scale that is chosen, so the text knows both, and -4 turns that off again. It is left at
    // 1:50.
    type("INSUNITS 4\nCANNOSCALE 1:50\n(entmake '((0 . \"TEXT\") (10 0 0 0) (40 . 125.) (1 . \"elm\")))\n"
         "CHPROP ALL \n_AN _Y \nANNOAUTOSCALE 4\nCANNOSCALE 1:100\nCANNOSCALE 1:50\nANNOAUTOSCALE -4\n"
         "COPYBASE 0,0 ALL \nSAVEAS\n\n" +
         file + "\n");
    for (const std::string& way : {std::string("PASTECLIP 0,0\n"), "-INSERT\n*" + file + "\n0,0 1 0\n",
                                   "-INSERT\n" + file + "\n0,0 1 1 0\nEXPLODE ALL \n"}) {
        newDrawing();
        // The receiving drawing works at 1:100, so the height that a program reads there has to be
        // the one for that scale.
        type("INSUNITS 4\nCANNOSCALE 1:100\n" + way);
        EXPECT_EQ(result("(cdr (assoc 40 (entget (entlast))))"), "250.0") << way;
    }
}

TEST_F(CarriedObjects, ComeWithAllOfTheirDrawing)
{
    const std::string file = pathOf("clean.dwg");
    type("LINE 0,0 5,5 \n-LAYER N UNUSED\nA S pale\n\n\n\n-VIEW S corner\nCANNOSCALE 1:50\nZOOM C 3,4 7\n");
    // The star writes the whole drawing. Settings, named views and layer states go along, but the
    // layer that nothing uses is left out, hence the nil.
    type("-WBLOCK\n" + file + "\n*\nOPEN\n" + file + "\n");
    EXPECT_EQ(result("(list (getvar \"CANNOSCALE\") (getvar \"VIEWSIZE\") (tblsearch \"LAYER\" \"UNUSED\") "
                     "(cdr (assoc 2 (tblsearch \"VIEW\" \"corner\"))))"),
              "(\"1:50\" 7.0 nil \"corner\")");
    EXPECT_TRUE(database()->getLayerStateManager()->hasLayerState(L"pale"));
}

TEST_F(CarriedObjects, GoWhereOneWorks)
{
    const std::string file = pathOf("house.dxf");
    // The file has one object in the model and one on a sheet, and is written with the model in
    // front.
    type("LINE 0,0 5,5 \nCTAB Layout1\nCIRCLE 3,3 1\nMODEL\nDXFOUT\n" + file + "\n\n");
    newDrawing();
    // MSPACE works in the model through a viewport of the sheet. What is read has to go to the
    // model then, not onto the sheet that is shown.
    type("LINE 0,0 1,1 \nCTAB Layout1\nMSPACE\nDXFIN\n" + file + "\n");
    EXPECT_EQ(result("(cdr (assoc 410 (entget (entlast))))"), "\"Model\"");
}

TEST_F(CarriedObjects, MayTakeThePlaceOfTheirOwnFile)
{
    const std::string file = pathOf("own.dwg");
    // The circle isn't saved yet when the whole drawing is written over its own file.
    type("LINE 0,0 3,4 \n-LAYER N UNUSED\n\nSAVEAS\n\n" + file + "\nCIRCLE 1,1 1\n-WBLOCK\n" + file +
         "\nY\n*\n");
    // The file has changed on the disk since SAVEAS, but through this drawing itself, so saving
    // must not ask about it.
    type("LINE 5,5 6,6 \nQSAVE\n"); // without a question
    EXPECT_EQ(prompt(), "Command: ");
    close();
    type("OPEN\n" + file + "\n");
    // The first line, the circle and the line that was added after writing.
    EXPECT_EQ(result("(sslength (ssget \"_X\"))"), "3");
    const auto countIn = [&](const std::string& path) {
        type("OPEN\n" + path + "\n");
        const std::string count = result("(sslength (ssget \"_X\"))");
        close();
        return count;
    };
    // Writes only the last object over the drawing's own file. A second question follows the usual
    // one about replacing, since the rest would be gone from the file.
    const std::string part = "-WBLOCK\n" + file + "\nY\n\n0,0\nL\n\n";
    type(part + "N\n");
    EXPECT_EQ(result("(sslength (ssget \"_X\"))"), "3") << "nobody meant to lose the rest";
    type(part + "Y\n");
    close();
    EXPECT_EQ(countIn(file), "1");
    // What was replaced is kept beside it, with all three objects.
    EXPECT_EQ(countIn(pathOf("own.bak")), "3");

    // The drawing goes on with blocks that nobody has touched since it was opened.
    newDrawing();
    const std::string other = pathOf("other.dwg");
    // After opening, the contents of the ring may still have to be read from the file that is
    // being replaced. The later QSAVE has to write them nevertheless.
    type("CIRCLE 5,5 2\n-BLOCK ring\n0,0 L \n-INSERT ring\n0,0 1 1 0\nLINE 0,0 1,0 \nSAVEAS\n\n" + other +
         "\nCLOSE\nOPEN\n" + other + "\n-WBLOCK\n" + other + "\nY\n\n0,0\nL\n\nY\nLINE 0,0 0,9 \nQSAVE\n");
    close();
    // The line that was written has left the drawing, so the reference and the new line remain.
    EXPECT_EQ(countIn(other), "2");

    newDrawing();
    type("LINE 0,0 1,0 \n-WBLOCK\n" + other + "\nY\n*\n");
    EXPECT_EQ(countIn(other), "1");
    EXPECT_EQ(countIn(pathOf("other.bak")), "2") << "so does the drawing of somebody else";
}

TEST_F(CarriedObjects, ArePlainTextInTheirPieces)
{
    // The field shows a setting that is 0. The pieces are single texts that keep what it showed,
    // not the field, and the user is told how many were affected.
    type("(setq e (entmakex '((0 . \"MTEXT\") (10 0 0 0) (40 . 1.0) (1 . \"up %<\\\\ZrVar USERI1>%\"))))\n"
         "EXPLODE !e \n");
    EXPECT_TRUE(hasSaid("Fields that are plain text now: 1\n"));
    EXPECT_EQ(result("(cdr (assoc 1 (entget (entlast))))"), "\"up 0\"");
}

TEST_F(CarriedObjects, AreAsLargeOnEachSheetInTheirPieces)
{
    // At 1:50 a height of 20 is 0.4 on paper, which is 40 at 1:100. The text knows both scales by
    // the time it is exploded.
    type("INSUNITS 4\nCANNOSCALE 1:50\nANNOAUTOSCALE 4\n"
         "(setq e (entmakex '((0 . \"MTEXT\") (10 0 0 0) (40 . 20.0) (1 . \"Hall\"))))\nCHPROP !e\n\nA Y\n\n"
         "CANNOSCALE 1:100\nEXPLODE !e\n\n");
    EXPECT_EQ(result("(cdr (assoc 40 (entget (entlast))))"), "40.0");
    // The piece has to change with the scale as the whole text did, and not keep the size it had
    // when it was exploded.
    type("CANNOSCALE 1:50\n");
    EXPECT_EQ(result("(cdr (assoc 40 (entget (entlast))))"), "20.0");
}

// A text that tells its size, a hatch in it and a sheet that rises from it.
TEST_F(CarriedObjects, AreFollowedInTheShapeThatTakesTheirPlace)
{
    // The loop compares the pointer with line to see whether a case is about a line, so the cases
    // have to use these two variables and not a text that reads the same.
    const char *const circle = "CIRCLE 3,3 2\n", *const line = "LINE 1,3 5,3 \n";
    const struct {
        const char *drawn, *replaced;
        // Lengths for lines, areas for the others. The circle of radius 2 offset to 1 is 2 again
        // after the scaling, so 4 pi; made a region it grows to 4, so 16 pi. Lines of 4 and 3 that
        // are joined make 7, then 14.
        double size; // of the successor, twice as large
    } cases[] = {
        {circle, "OFFSET E Y 1 !o 3,3 \n", 4 * M_PI},
        {circle, "REGION !o \n", 16 * M_PI},
        {"CIRCLE 3,3 2\nREGION L \n", "EXPLODE !o \n", 16 * M_PI},
        {"SPLINE 1,3 3,1 5,3 3,5 C\n\nREGION L \n", "PLINE 2,2 4,2 4,4 2,4 C\nREGION L \nUNION L !o \n",
         48.8},
        {"PLINE 1,3 3,1 5,3 3,5 C\n", "CONVERTPOLY H !o \n", 32},
        {line, "LINE 5,3 8,3 \n(setq p (entlast))\nJOIN !p !o \n", 14},
        {line, "LINE 5,3 5,6 \n(setq p (entlast))\nPEDIT !p Y J !o \n\n", 14},
        {line, "OFFSET E Y 1 !o 3,6 \n", 8},
        {line, "SPLINE 5,3 6,3 7,3 \n(setq p (entlast))\nSPLINEDIT !p J !o \n\n", 12},
    };
    for (const auto& [drawn, replaced, size] : cases) {
        newDrawing();
        // Names the original o and hangs three things on it: the hatch h (not for a line), a text
        // that tells its area or length, and a sheet that rises from it by 1.
        type(std::string(drawn) +
             "(setq o (entlast) isLine (= \"LINE\" (cdr (assoc 0 (entget o)))))\n"
             "(if (not isLine) (command \"_-HATCH\" \"_S\" o \"\" \"\"))\n(setq h (entlast))\n"
             "(command \"_TEXT\" '(20 20) 1 0 (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 "
             "(entget o))) \">%).\" (if isLine \"Length\" \"Area\") \">%\"))\n(setq text (entlast))\n"
             "(command \"_EXTRUDE\" \"_MO\" \"_SU\" o \"\" 1)\n(setq sheet (entlast))\n");
        const auto areaOf = [this](const std::string& object) {
            type("AREA O !" + object + "\n");
            return variable<double>(L"AREA");
        };
        const double sheet = areaOf("sheet");
        type(replaced);
        const std::string told = said();
        // Some changes can't be followed by a surface. The program says so, and the sheet then has
        // to keep the area it had at first.
        const bool isSheetLeft = told.find("A surface can't follow") != told.npos ||
                                 told.find("Surfaces beside a part") != told.npos;
        const double made = areaOf("sheet");
        // Scaling the successor shows who follows it: whatever still looked at the original would
        // keep its size. The pattern *LINE takes in polylines and splines too.
        type("(setq all (ssget \"_X\" '((0 . \"*LINE,CIRCLE,REGION\"))))\n"
             "(command \"_SCALE\" all \"\" '(3 3) 2)\n");
        type("REGEN\n");
        EXPECT_NEAR(std::stod(result("(atof (cdr (assoc 1 (entget text))))")), size, 0.1) << replaced;
        EXPECT_NEAR(drawn == line ? size : areaOf("h"), size, 0.1) << replaced;
        // The sheet stays 1 high while its outline doubles in length, so its area doubles and
        // doesn't grow fourfold.
        EXPECT_NEAR(areaOf("sheet"), isSheetLeft ? sheet : 2 * made, 1e-6) << replaced;
        close();
    }
    newDrawing();
    // OFFSET and EXTRUDE remember these choices beyond the drawing, so they are set back for later
    // tests. EXTRUDE still waits for objects then and is cancelled.
    type("OFFSET E N 1 \nEXTRUDE MO SO\n");
    cancel();
}
