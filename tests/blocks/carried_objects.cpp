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
class CarriedObjects : public Drafting
{
protected:
    std::string result(const std::string& expression)
    {
        said();
        type(expression + "\n");
        const std::string all = said();
        const std::size_t end = all.find_last_not_of('\n') + 1, begin = all.rfind('\n', end - 1) + 1;
        return all.substr(begin, end - begin);
    }
    std::string pathOf(const std::string& name) const { return m_folder.path() + "/" + name; }

    // A line with data of a program, beside it and in a dictionary, in a group with a ring, and half of a
    // block.
    void drawScene()
    {
        type("(regapp \"OFFICE\")\n"
             "(setq box (entmakex '((0 . \"DICTIONARY\") (100 . \"ZrDbDictionary\"))))\n"
             "(entmake (list '(0 . \"LINE\") '(102 . \"{ZORV_XDICTIONARY\") (cons 360 box) '(102 . \"}\") "
             "'(10 0 0 0) '(11 9 0 0) '(-3 (\"OFFICE\" (1040 . 12.5)))))\n"
             "(dictadd box \"cost\" (entmakex '((0 . \"XRECORD\") (100 . \"ZrDbXrecord\") (40 . 7.5))))\n");
        type("ZOOM W -1,-1 40,20\nCIRCLE 5,5 2\nGROUP N FENCE\nALL\n\n");
        type(
            "LINE 20,0 30,10 \n-BLOCK Half\n20,0 L\n\n-INSERT Half\n20,0 1 1 0\nXCLIP L\n\nN R 20,0 25,10\n");
    }
    // What has come: the program's value, that of its dictionary, the owner of the group, what cuts.
    std::string whatCame()
    {
        type("(defun one (kind) (ssname (ssget \"_X\" (list (cons 0 kind) '(410 . \"Model\"))) 0))\n"
             "(defun in (e) (cdr (assoc 360 (entget e))))\n"
             "(defun group (e / all) (setq all (member '(102 . \"{ZORV_REACTORS\") (entget e))) "
             "(cdr (assoc 0 (entget (cdr (assoc 330 all))))))\n");
        return result("(list (cdadr (cadr (assoc -3 (entget (one \"LINE\") '(\"OFFICE\"))))) "
                      "(cdr (assoc 40 (dictsearch (in (one \"LINE\")) \"cost\"))) (group (one \"CIRCLE\")) "
                      "(if (in (one \"INSERT\")) \"cut\"))");
    }

    // In that with an outline, on the last sheet that has one.
    std::string looksInViewport(const ZrString& reference = {})
    {
        ZrDbObjectId last;
        for (const ZrDbObjectId id : database()->getViewportArray())
            if (ZrDbObjectPointer<ZrDbViewport>(id)->isNonRectClipOn())
                last = id;
        const ZrDbObjectPointer<ZrDbViewport> viewport(last);
        if (!viewport)
            return "none";
        const auto layer = [&](const wchar_t* name) {
            ZrDbObjectId id;
            SymUtil::getSymbolId(SymUtil::kLayer, reference + name, id, database());
            return id;
        };
        const ZrDbObjectPointer<ZrDbLayerTableRecord> pale(layer(L"PALE"));
        bool isPale = false;
        if (!pale)
            return "none";
        std::ignore = pale->color(viewport->objectId(), isPale);
        const ZrDbObjectPointer<ZrDbEntity> outline(viewport->nonRectClipEntityId());
        return std::string(isPale ? "pale " : "") +
               (viewport->isLayerFrozenInViewport(layer(L"HIDDEN")) ? "hidden " : "") +
               (outline && outline->ownerId() == viewport->ownerId() ? "round" : "");
    }

    const TemporaryFolder m_folder;
};
} // namespace

TEST_F(CarriedObjects, KeepWhatBelongsToThem)
{
    const std::string part = pathOf("part.dwg");
    const struct {
        const char* name;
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
        EXPECT_EQ(whatCame(), "(12.5 7.5 \"GROUP\" \"cut\")") << way.name;
        close();
    }
}

TEST_F(CarriedObjects, KeepTheNamesOfTheirGroups)
{
    const std::string part = pathOf("part.dwg");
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
        ASSERT_TRUE(fence && fence->allEntityIds(members) == 2) << way;
        EXPECT_EQ(ZrDbObjectPointer<ZrDbEntity>(members[0])->ownerId(), database()->modelSpaceId())
            << "it can be picked: " << way;
    }
}

TEST_F(CarriedObjects, LieOverOneAnotherAsTheyDidWhicheverWasClickedFirst)
{
    const std::string file = pathOf("part.dxf"), both = " !label !fill\n\n";
    for (const std::string& carries :
         {"COPYCLIP" + both + "PASTECLIP 15,0\n", "CUTCLIP" + both + "PASTECLIP 15,0\n",
          "DXFOUT\n" + file + "\nO" + both + "16\nERASE ALL \nDXFIN\n" + file + "\n"}) {
        type("SOLID 0,0 10,0 0,10 10,10\n\n(setq fill (entlast))\nTEXT 1,4 3 0 ABC\n\n(setq label "
             "(entlast))\n" +
             carries);
        EXPECT_EQ(result("(cdr (assoc 0 (entget (entlast))))"), "\"TEXT\"") << carries;
    }
    // Attributes are asked for as they were clicked. The label was made last, and stays above its fill.
    type("ERASE ALL \n(entmake '((0 . \"ATTDEF\") (10 9 1 0) (40 . 2.0) (1 . \"\") (2 . \"NO\") (70 . 0)))\n"
         "(setq number (entlast))\nSOLID 0,0 10,0 0,10 10,10\n\n(setq fill (entlast))\n"
         "(entmake '((0 . \"ATTDEF\") (10 1 1 0) (40 . 3.0) (1 . \"WC\") (2 . \"KIND\") (70 . 2)))\n"
         "(setq label (entlast))\n-BLOCK K\n0,0 !label !number !fill \n");
    EXPECT_EQ(result("(cdr (assoc 0 (entget (cdr (assoc -2 (tblsearch \"BLOCK\" \"K\"))))))"), "\"SOLID\"");
}

TEST_F(CarriedObjects, FindTheShapesBesideTheirDrawing)
{
    const std::string plan = pathOf("theirs/plan.dwg"), part = pathOf("theirs/part.dwg"),
                      old = pathOf("part.dxf"), here = pathOf("here.dwg");
    std::filesystem::create_directory(pathOf("theirs"));
    std::ofstream(pathOf("theirs/low.shp")) << "*1,4,LOW\n8,4,1,0\n";
    std::ofstream(pathOf("theirs/tall.shp")) << "*1,4,TALL\n8,4,10,0\n"; // of the same number
    std::ofstream(pathOf("theirs/wide.shp")) << "*0,4,WIDE\n1,0,0,0\n*65,4,A\n8,99,0,0\n"; // a font
    newDrawing();
    for (const char* const name : {"low", "tall", "wide"})
        type("COMPILE\n" + pathOf("theirs/") + name + ".shp\n");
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
        type("OPEN\n" + plan + "\n" + way.steps + "SAVEAS\n\n" + here + "\n");
        while (documentCount() > 1)
            close();
        type("OPEN\n" + here + "\nZOOM E\n");
        EXPECT_EQ(result("(cadr (getvar \"EXTMAX\"))"), "10.0") << way.name << said();
        EXPECT_EQ(result("(mapcar 'fix (list (+ 0.5 (car (getvar \"EXTMAX\"))) (car (getvar \"EXTMIN\")) "
                         "(cadr (getvar \"EXTMIN\"))))"),
                  "(99 -48 -17)")
            << "a text, a dimension, the note of a leader: " << way.name;
        close();
        std::filesystem::remove(here);
    }
}

TEST_F(CarriedObjects, TellOnWhereTheirFontHasAnotherName)
{
    std::filesystem::create_directory(pathOf("theirs"));
    std::ofstream(pathOf("theirs/wide.shx")) << "a font of another kind";
    type("SAVEAS\n\n" + pathOf("theirs/plan.dwg") + "\nPLINE 0,0 2,0 2,2 0,2 C\n");
    type("(setq area (strcat \"{\\\\Fwide.shx;%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget "
         "(entlast)))) \">%).Area \\\\f \\\"%lu2%pr0\\\">%}\"))\n"
         "(setq text (entmakex (list '(0 . \"MTEXT\") '(10 0 9 0) '(40 . 1.0) (cons 1 area))))\n"
         "(setq table (entmakex (list '(0 . \"TABLE\") '(10 0 -9 0) '(91 . 1) '(92 . 1) '(171 . 1) (cons 1 "
         "area))))\n");
    type("SAVEAS\n\n" + pathOf("plan.dwg") + "\nSTRETCH C 1,-1 3,3\n\n0,0 1,0\n");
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
        type("CTAB Layout1\nERASE ALL\n\nCIRCLE 5,4 2\nMVIEW O L\nMSPACE\n");
        type("VPLAYER C 8 PALE\n\nF HIDDEN\n\n\nPSPACE\n");
        type(way.steps);
        EXPECT_EQ(looksInViewport(), "pale hidden round") << way.name;
        while (documentCount() > 1)
            close();
    }
}

TEST_F(CarriedObjects, SeeLayersOfReferencesThatComeLaterAsBefore)
{
    const std::string site = pathOf("site.dwg"), plan = pathOf("plan.dwg"), here = pathOf("here.dwg");
    const std::string attach = "MODEL\n-XREF A " + site + "\n0,0 1 1 0\n";
    type("-LAYER M PALE\n\nPOINT 1,1\n-LAYER M HIDDEN\n\nPOINT 2,2\nSAVEAS\n\n" + site + "\n");
    newDrawing();
    type(attach + "CTAB Layout1\nERASE ALL\n\nCIRCLE 5,4 2\nMVIEW O L\nMSPACE\nVPLAYER C 8 site|PALE\n\n" +
         "F site|HIDDEN\n\n\nPSPACE\nSAVEAS\n\n" + plan + "\n");
    for (const std::string& way :
         {"-LAYOUT T\n" + plan + "\nLayout1\n", std::string("CTAB Layout1\nPASTEORIG\n")}) {
        type("CTAB Layout1\nCOPYCLIP ALL\n\n");
        newDrawing();
        type(way + "SAVEAS\n\n" + here + "\n");
        close();
        type("OPEN\n" + here + "\n");
        EXPECT_EQ(looksInViewport(L"site|"), "none");
        type(attach);
        EXPECT_EQ(looksInViewport(L"site|"), "pale hidden round") << way;
        type("U\n");
        EXPECT_EQ(looksInViewport(L"site|"), "none");
        type(attach + "CTAB Layout1\nMSPACE\nVPLAYER T site|HIDDEN\nA\n\nPSPACE\n-XREF R site\n");
        EXPECT_EQ(looksInViewport(L"site|"), "pale round") << "as the user wants it now";
        close();
        std::filesystem::remove(here);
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
        type("-XREF A " + site + "\n0,0 1 1 0\n-LAYER C 3 site|WALL\nF site|WALL\n\n" + way);
        EXPECT_EQ(
            result(
                "(mapcar '(lambda (code) (cdr (assoc code (tblsearch \"LAYER\" \"site|WALL\")))) '(62 70))"),
            "(3 1)")
            << way;
    }
    newDrawing();
    type("-XREF A " + site + "\n0,0 1 1 0\nSAVEAS\n\n" + pathOf("around.dwg") + "\nNEW\n\n-XREF A " +
         pathOf("around.dwg") + "\n0,0 1 1 0\n-LAYER C 3 site|WALL\n\nCOPYCLIP ALL \nNEW\n\nPASTEORIG\n");
    EXPECT_EQ(result("(cdr (assoc 62 (tblsearch \"LAYER\" \"site|WALL\")))"), "3") << "one within another";
}

TEST_F(CarriedObjects, ShowTheirFileWhateverElseHasItsNameOrGoes)
{
    std::filesystem::create_directory(pathOf("new"));
    const std::string site = pathOf("site.dwg"), other = pathOf("new/site.dwg"),
                      around = pathOf("around.dwg"), part = pathOf("part.dwg");
    for (const std::string& file : {site, other}) {
        newDrawing();
        type("-LAYER M WALL\n\nLINE 0,0 5,5 \nSAVEAS\n\n" + file + "\n");
    }
    newDrawing();
    type("-XREF A " + site + "\n0,0 1 1 0\nSAVEAS\n\n" + around + "\n");
    type("-LAYER C 3 site|WALL\n\n-WBLOCK\n" + part + "\n\n0,0 ALL\n\n");
    const std::string shown = "(defun file (n) (cdr (assoc 1 (tblsearch \"BLOCK\" n))))\n"
                              "(defun color (n) (cdr (assoc 62 (tblsearch \"LAYER\" n))))\n";
    for (const std::string& way :
         {"-INSERT\n" + part + "\n0,0 1 1 0\n", "-INSERT\n*" + part + "\n0,0 1 0\n"}) {
        newDrawing();
        type(shown + "-XREF A " + other + "\n0,0 1 1 0\n" + way + way);
        EXPECT_EQ(result("(list (= (file \"site$1\") \"" + site +
                         "\") (color \"site$1|WALL\") "
                         "(color \"site|WALL\") (file \"site$2\"))"),
                  "(T 3 7 nil)")
            << way;
        newDrawing();
        type(shown + "-XREF A " + around + "\n0,0 1 1 0\n" + way + "-XREF D around\n");
        EXPECT_EQ(result("(= (file \"site\") \"" + site + "\")"), "T")
            << "after what showed it, too: " << way;
    }
}

// A library that holds nothing but blocks.
TEST_F(CarriedObjects, OfBlocksThatNobodyShowsYetShowTheirFiles)
{
    const std::string site = pathOf("site.dwg"), library = pathOf("library.dwg");
    type("LINE 0,0 5,5 \nSAVEAS\n\n" + site + "\nNEW\n\n-XREF A " + site +
         "\n0,0 1 1 0\n-BLOCK PLOT\n0,0 ALL \nSAVEAS\n\n" + library + "\n");
    newDrawing();
    type("-INSERT\n" + library + "\n0,0 1 1 0\n");
    ZrDbObjectId block;
    ASSERT_EQ(ZrDbSymbolUtilities::getBlockId(block, L"site", database()), Zorv::eOk);
    EXPECT_TRUE(ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->xrefDatabase());
}

TEST_F(CarriedObjects, KeepTheLookOfStylesThatAllDrawingsHave)
{
    const std::string part = pathOf("part.dwg");
    const auto font = [&] { return result("(cdr (assoc 3 (tblsearch \"STYLE\" \"Standard\")))"); };
    type("-STYLE Standard\nromans\n0\n1\n0\nN\nN\nN\nTEXT 1,1 1 0 Hello\n\n-WBLOCK\n" + part +
         "\n\n0,0 ALL\n\n");
    const std::string before = font();
    type("OPEN\n" + part + "\n");
    EXPECT_EQ(font(), before);
    close();
    newDrawing();
    ASSERT_NE(font(), before);
    said();
    type("-INSERT\n" + part + "\n0,0 1 1 0\n");
    EXPECT_TRUE(hasSaid("not as where it comes from: text style Standard"));
    newDrawing();
    type("-STYLE Standard\nromans\n0\n1\n0\nN\nN\nN\n(setq e (entget (tblobjname \"STYLE\" \"Standard\")))\n"
         "(entmod (subst '(42 . 3.0) (assoc 42 e) e))\n");
    said();
    type("-INSERT\n" + part + "\n0,0 1 1 0\n");
    EXPECT_FALSE(hasSaid("not as where it comes from")) << "the last text may have any height";
    newDrawing();
    type("(entmake '((0 . \"DIMENSION\") (70 . 0) (13 0 0 0) (14 4 0 0) (10 0 2 0)))\nCOPYCLIP ALL\n\n"
         "PASTECLIP 5,5\n");
    EXPECT_FALSE(hasSaid("not as where it comes from"));
}

TEST_F(CarriedObjects, StayAlignedWhereTheirStyleHasOtherLetters)
{
    const std::string plan = pathOf("plan.dwg");
    type("STYLE Standard\n\"Liberation Sans\"\n0\n1\n0\nN\nN\nTEXT J R 30,0 2 0 Sheet 12\n\n"
         "-BLOCK HEAD\n30,0 ALL \n-INSERT HEAD\n30,0 1 1 0\nTEXT J R 30,5 2 0 Sheet 13\n\n-WBLOCK\n" +
         plan + "\n*\nCOPYCLIP ALL \n");
    const std::string attach = "-XREF A " + plan + "\n0,0 1 1 0\n";
    for (const auto& [way, gaps] : {std::pair(std::string("PASTECLIP 0,0\n"), "(0 0)"),
                                    {"-INSERT *" + plan + "\n0,0 1 0\n", "(0 0)"},
                                    {"-INSERT\n" + plan + "\n0,0 1 1 0\n", "(0 0)"},
                                    {attach + "BINDTYPE 1\n-XREF B plan\n", "(0 0)"},
                                    {attach + "BINDTYPE 1\n-XBIND B plan|HEAD\n", "(0)"}}) {
        newDrawing();
        type(way +
             "(setq gaps nil)\n(defun walk (e / g) (while e (if (= \"TEXT\" (cdr (assoc 0 (setq g (entget "
             "e))))) (setq gaps (cons (- (+ (cadr (assoc 10 g)) (caadr (textbox g))) (cadr (assoc 11 "
             "g))) gaps))) (setq e (entnext e))))\n(walk (entnext))\n"
             "(while (setq b (tblnext \"BLOCK\" (null b))) (walk (cdr (assoc -2 b))))\n");
        EXPECT_EQ(result("(mapcar '(lambda (g) (fix (* 1000 g))) gaps)"), gaps) << way;
        close();
    }
}

TEST_F(CarriedObjects, TellOfOtherBlocksInsideOfThoseThatAreThere)
{
    const std::string open = pathOf("open.dwg"), fist = pathOf("fist.dwg");
    newDrawing();
    type("CIRCLE 0,0 5\n-BLOCK HAND\n0,0 ALL \n-INSERT HAND\n0,0 1 1 0\n-BLOCK ARM\n0,0 ALL \n"
         "-INSERT ARM\n0,0 1 1 0\n-WBLOCK\n" +
         fist + "\n*\n-INSERT\n" + fist + "\n20,0 1 1 0\n-WBLOCK\n" + open + "\n*\nCOPYCLIP ALL \n");
    newDrawing();
    type("-INSERT\n" + open + "\n0,0 1 1 0\n");
    said();
    type("PASTECLIP 0,0\n-INSERT\n" + fist + "\n0,0 1 1 0\n");
    EXPECT_FALSE(hasSaid("not as where it comes from"));
    type("LINE 0,0 9,0 \n-BLOCK HAND\nY 0,0 L \n");
    for (const std::string& way : {std::string("PASTECLIP 0,0\n"), "-INSERT\n" + fist + "\n0,0 1 1 0\n"}) {
        said();
        type(way);
        EXPECT_TRUE(hasSaid("not as where it comes from: HAND\n")) << way;
    }
}

// The drawing's block has the same shapes.
TEST_F(CarriedObjects, TellOfOtherLooksOfTheirBlocksAndReferences)
{
    for (const auto& [name, colour] : {std::pair("red.png", 0xFF0000FFU), {"blue.png", 0xFFFF0000U}})
        ASSERT_TRUE(zr::writePng(Imvel::Image(8, 8, colour), zr::fromUtf8(pathOf(name)).c_str()));
    const std::string site = pathOf("site.dwg"), red = "IMAGEATTACH\n" + pathOf("red.png") + "\n0,0 1 0\n",
                      blue = "IMAGEATTACH\n" + pathOf("blue.png") + "\n0,0 1 0\n", ring = "CIRCLE 0,0 1\n",
                      inner = ring + "-BLOCK INNER\n0,0 L \n-INSERT INNER\n0,0 1 1 0\n",
                      cut = inner + "XCLIP L\n\nN R 0,0 1,1\n", block = "-BLOCK SIGN\n0,0 ALL \n",
                      show = "-INSERT SIGN\n5,5 1 1 0\n", attach = "-XREF A " + site + "\n0,0 1 1 0\n";
    type("-LAYER M WALL\n\nCIRCLE 0,0 1\n-LAYER N EMPTY\n\nSAVEAS\n\n" + site + "\n");
    const struct {
        std::string there, here, told;
    } cases[] = {
        {ring + "CHPROP L\n\nC 1\n\n" + block + show, ring + "CHPROP L\n\nC 2\n\n" + block, "SIGN"},
        {ring + "CHPROP L\n\nLW 0.5\n\n" + block + show, ring + block, "SIGN"},
        {ring + "CHPROP L\n\nTR 0\n\n" + block + show, ring + block, ""},
        {red + block + show, blue + block, "SIGN"},
        {red + block + show, red + block, ""},
        {cut + block + show, inner + block, "SIGN"},
        {cut + block + show, cut + block, ""},
        {attach + "-LAYER C 3 site|WALL\n\n", attach, "layer site|WALL (color)"},
        {attach + "-LAYER C 3 site|EMPTY\n\n", attach, ""},
        {attach, attach + "-XREF U site\n", "site"},
    };
    for (const auto& each : cases) {
        newDrawing();
        type(each.there + "COPYCLIP ALL \n");
        newDrawing();
        type(each.here);
        said();
        type("PASTECLIP 0,0\n");
        const std::string all = said(), words = "not as where it comes from: ";
        const std::size_t begin = all.find(words);
        EXPECT_EQ(begin == std::string::npos ? "" : all.substr(begin + words.size(), each.told.size() + 1),
                  each.told.empty() ? "" : each.told + "\n")
            << each.there;
    }
}

// Its colors are the nearest of 255, its names are short, and widths it has none.
TEST_F(CarriedObjects, OfTheOldestExchangeFilesAreTheBlocksThatTheyWere)
{
    const std::string file = pathOf("old.dxf");
    newDrawing();
    type("-LAYER M Außenwand\n\nCIRCLE 0,0 1\nCHPROP L\n\nC T 10,200,30\nLW 0.5\n\n"
         "-BLOCK SIGN\n0,0 L \n-INSERT SIGN\n5,5 1 1 0\nDXFOUT\n" +
         file + "\nV\nR12\n16\n");
    said();
    type("-INSERT\n" + file + "\n0,0 1 1 0\n");
    EXPECT_FALSE(hasSaid("not as where it comes from"));
}

// A plate that shows its corner no longer, and a library that holds nothing but blocks.
TEST_F(CarriedObjects, TellOfOtherBlocksOnlyWhereTheFileMeansThem)
{
    for (const bool isLibrary : {false, true}) {
        const std::string file = pathOf(isLibrary ? "library.dwg" : "plate.dwg");
        newDrawing();
        type("CIRCLE 0,0 5\n-BLOCK CORNER\n0,0 L \n" + std::string(isLibrary ? "" : "CIRCLE 9,9 5\n") +
             "SAVEAS\n\n" + file + "\n");
        newDrawing();
        type("CIRCLE 0,0 4\n-BLOCK CORNER\n0,0 L \n");
        said();
        type("-INSERT\n" + file + "\n0,0 1 1 0\n");
        EXPECT_EQ(hasSaid("not as where it comes from: CORNER"), isLibrary);
    }
}

TEST_F(CarriedObjects, TellOfOtherLinetypesButNotOfOtherDescriptions)
{
    const struct {
        const char* changed;
        bool isTold;
    } cases[] = {{"'(3 . \"As others say it\") (assoc 3", false}, {"'(49 . 0.7) (assoc 49", true}};
    for (const auto& each : cases) {
        const std::string part = pathOf(each.isTold ? "told.dwg" : "quiet.dwg");
        newDrawing();
        type("-LINETYPE L DASHED\nzorv.lin\n\nCELTYPE DASHED\nLINE 0,0 5,5\n\n"
             "(setq e (entget (tblobjname \"LTYPE\" \"DASHED\")))\n");
        type("(entmod (subst " + std::string(each.changed) + " e) e))\n-WBLOCK\n" + part + "\n\n0,0 ALL\n\n");
        newDrawing();
        type("-LINETYPE L DASHED\nzorv.lin\n\n");
        said();
        type("-INSERT\n" + part + "\n0,0 1 1 0\n");
        EXPECT_EQ(hasSaid("not as where it comes from: linetype DASHED"), each.isTold) << each.changed;
    }
}

TEST_F(CarriedObjects, TellOfOtherLayersThatChangeTheirLook)
{
    type("-LAYER M WALL\nC 1 \nP N \nL DASHED\n\nD\nbricks\n\n\nLINE 0,0 5,5\n\n");
    type("-LAYER M DOOR\nC 3 \nD\noak\n\n\n-COLOR 2\nCIRCLE 0,0 1\nCOPYCLIP ALL\n\nPASTECLIP 5,5\n");
    EXPECT_FALSE(hasSaid("not as where it comes from"));
    newDrawing();
    type("-LAYER N WALL,DOOR\nD\nsteel\nDOOR\n\n");
    said();
    type("PASTECLIP 5,5\n");
    EXPECT_TRUE(hasSaid("not as where it comes from: layer WALL (color, linetype, plotted or not), "
                        "layer DOOR (description)\n"))
        << "the circle has a color of its own";
}

TEST_F(CarriedObjects, LookInTheirOwnFileAsTheyDid)
{
    const std::string part = pathOf("part.dwg");
    const std::string look =
        "(list (getvar \"CANNOSCALE\") (assoc 176 (tblsearch \"DIMSTYLE\" \"Standard\")))";
    type("(entmake '((0 . \"TOLERANCE\") (1 . \"0.2\") (10 1 7 0) (11 1 0 0)))\nCANNOSCALE 1:20\n");
    const std::string before = result(look);
    type("-WBLOCK\n" + part + "\n\n0,0 ALL\n\nOPEN\n" + part + "\n");
    EXPECT_EQ(result(look), before);
}

// Those that came without one have the style that is in use.
TEST_F(CarriedObjects, KeepTheDimensionStyleInUse)
{
    type("(setq s (entget (tblobjname \"DIMSTYLE\" \"Standard\")))\n"
         "(entmake (subst '(140 . 5.0) (assoc 140 s) (subst '(2 . \"Office\") (assoc 2 s) s)))\n");
    ZrDbObjectId office;
    ASSERT_EQ(SymUtil::getSymbolId(SymUtil::kDimStyle, L"Office", office, database()), Zorv::eOk);
    database()->setDimstyle(office);
    type("(entmake '((0 . \"TOLERANCE\") (1 . \"0.2\") (10 1 7 0) (11 1 0 0)))\n"
         "(entmake '((0 . \"LEADER\") (10 0 0 0) (10 9 9 0)))\nCOPYBASE 0,0 ALL \n");
    newDrawing();
    type("PASTECLIP 0,0\n");
    EXPECT_EQ(
        result("(mapcar '(lambda (kind) (cdr (assoc 3 (entget (ssname (ssget \"_X\" (list (cons 0 kind))) "
               "0))))) '(\"TOLERANCE\" \"LEADER\"))"),
        "(\"Office\" \"Office\")");
}

TEST_F(CarriedObjects, AreMeasuredInTheUnitOfTheirNewDrawing)
{
    const struct {
        const char *look, *there, *here, *plan = "";
    } cases[] = {
        {"DIMLUNIT 5\nDIMALT 1\n", "6 1/4 [158.75]", "158.75 [6 1/4]"},
        {"DIMLUNIT 2\nDIMLFAC 25.4\nDIMPOST <> mm\n", "158.75 mm", "158.75 mm"}, // as if it were in those
        {"DIMLUNIT 4\n", "6 1/4\"", "158.75"},
        {"DIMLUNIT 2\nDIMPOST <>\"\n", "6.25\"", "158.75mm"},
        {"DIMLUNIT 5\n", "6 1/4", "6 1/4", "DIMLUNIT 5\nDIMLFAC 0.0393700787401575\n"}, // inches throughout
    };
    for (const auto& [look, there, here, plan] : cases) {
        newDrawing();
        type("INSUNITS 1\nDIMZIN 8\n" + std::string(look) +
             "(entmake '((0 . \"DIMENSION\") (70 . 32) (10 0 -2 0) (13 0 0 0) (14 6.25 0 0)))\n");
        said();
        type("LIST ALL \n");
        EXPECT_TRUE(hasSaid(std::string("Text: ") + there + "\n")) << look;
        type("COPYBASE 0,0 ALL \n");
        for (const char* const way : {"PASTECLIP 0,0\n", "PASTEBLOCK 0,0\nEXPLODE ALL \n"}) {
            newDrawing();
            type("INSUNITS 4\nDIMZIN 8\n" + std::string(plan) + way);
            said();
            type("LIST ALL \n");
            EXPECT_TRUE(hasSaid(std::string("Text: ") + here + "\n")) << look << way;
        }
    }
}

// Gives the style of dimensions these values.
static std::string style(const std::string& values)
{
    return "(setq e (entget (tblobjname \"DIMSTYLE\" \"Standard\")))\n(foreach v '(" + values +
           ") (setq e (if (assoc (car v) e) (subst v (assoc (car v) e) e) (append e (list "
           "v)))))\n(entmod e)\n";
}

// 762 mm, in drawings in inches.
TEST_F(CarriedObjects, TellLengthsInASecondUnitAndTolerancesThatAreTrueHere)
{
    const std::string toFeet = "DIMALT 1\nDIMALTF 0.0393700787\nDIMALTU 4\n";
    const auto textIn = [](ZrDbObjectId space) {
        const ZrDbObjectPointer<ZrDbDimension> dimension(zr::entitiesOf(space).first());
        return dimension ? zr::toUtf8(dimension->shownText()) : "none";
    };
    const auto blockIn = [](ZrDbObjectId space) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(zr::entitiesOf(space).first());
        return reference ? reference->blockTableRecord() : ZrDbObjectId();
    };
    const struct {
        std::string there, here, inBlock, after;
    } cases[] = {
        {toFeet, "", "762 [2'-6\"]", "30 [762.00]"},
        {toFeet, style("(143 . 0.0393700787)"), "762 [2'-6\"]", "30 [762]"},
        {toFeet + "DIMAPOST in\n", "", "762 [2'-6\"in]", "30 [762.00mm]"},
        {"DIMALT 1\nDIMALTF 0.001\nDIMAPOST m\n", "", "762 [0.76m]", "30 [0.76m]"},
        {"", style("(71 . 1) (47 . 0.02) (48 . 0.02) (170 . 1)"), "762", "30"},
        {"DIMTOL 1\nDIMTP 0.5\nDIMTM 0.5\n", "", "762\u00B10.5", "30\u00B10.0197"},
        {"", style("(277 . 4) (3 . \"<> c/c\")"), "762 c/c", "2'-6\" c/c"},
        {"", style("(3 . \"<>in\")"), "762", "30in"},
        {"DIMPOST \"<> mm wide\"\n", style("(277 . 4)"), "762 mm wide", "2'-6\" wide"},
    };
    for (const auto& [there, here, inBlock, after] : cases) {
        newDrawing();
        type("INSUNITS 4\nDIMZIN 8\nDIMTZIN 8\n" + there +
             "(entmake '((0 . \"DIMENSION\") (70 . 32) (10 0 -2 0) (13 0 0 0) (14 762 0 0)))\n"
             "COPYBASE 0,0 ALL \n");
        newDrawing();
        type("INSUNITS 1\n" + here + "PASTEBLOCK 0,0\n");
        const ZrDbObjectId model = database()->modelSpaceId();
        EXPECT_EQ(textIn(blockIn(model)), inBlock) << there << here;
        type("EXPLODE ALL \n");
        EXPECT_EQ(textIn(model), after) << there << here;
    }
}

// Each measurement has a file of its own for them.
TEST_F(CarriedObjects, KeepTheirPatternsWhenTheseAreReadAgain)
{
    const auto distance = [&] {
        const ZrDbObjectIdArray all = zr::entitiesOf(database()->modelSpaceId());
        const ZrDbObjectPointer<ZrDbHatch> hatch(all.isEmpty() ? ZrDbObjectId() : all.first());
        if (!hatch || hatch->impHatch()->lines.empty())
            return 0.;
        const auto& line = hatch->impHatch()->lines.front();
        return std::hypot(line.offsetX, line.offsetY);
    };
    type(
        "INSUNITS 4\nMEASUREMENT 1\nHATCH P\nANSI31\n20 0\nW 0,0 762,0 762,762 0,762 C\nCOPYBASE 0,0 ALL \n");
    ASSERT_NEAR(distance(), 63.5, 1e-6) << said();
    const std::string again = "-HATCHEDIT ALL \nP\n\n\n\n";
    type("MEASUREMENT 0\n" + again);
    EXPECT_NEAR(distance(), 63.5, 1e-6);
    newDrawing();
    type("INSUNITS 1\nMEASUREMENT 1\nPASTECLIP 0,0\n" + again);
    EXPECT_NEAR(distance(), 2.5, 1e-6);
    newDrawing();
    type("INSUNITS 1\nMEASUREMENT 0\nPASTECLIP 0,0\n" + again);
    EXPECT_NEAR(distance(), 2.5, 1e-6);
}

TEST_F(CarriedObjects, KeepLettersOfAFixedHeightAsLargeAsTheyWereSeen)
{
    const auto letters = [&] {
        const ZrDbObjectPointer<ZrDbDimension> dimension(zr::entitiesOf(database()->modelSpaceId()).first());
        return dimension ? dimension->textObject()->textHeight() : 0;
    };
    type("INSUNITS 4\nSTYLE Fixed\n\n50.8\n\n\n\n\n\nDIMTXSTY Fixed\n"
         "(entmake '((0 . \"DIMENSION\") (70 . 32) (10 0 -2 0) (13 0 0 0) (14 762 0 0)))\n");
    ASSERT_DOUBLE_EQ(letters(), 50.8) << said();
    type("COPYBASE 0,0 ALL \n");
    for (const auto& [way, height] :
         {std::pair("INSUNITS 1\nPASTECLIP 0,0\n", 2.0),
          {"INSUNITS 1\nPASTEBLOCK 0,0\nEXPLODE ALL \n", 2.0},
          {"INSUNITS 4\nPASTEBLOCK 0,0\nSCALE ALL \n0,0 3\nEXPLODE ALL \n", 152.4}}) {
        newDrawing();
        type(way);
        EXPECT_NEAR(letters(), height, 1e-6) << way;
    }
}

// 762 mm, in drawings in inches whose style has tolerances and other brackets.
TEST_F(CarriedObjects, OfExchangeFilesInAnotherUnitLookAndTellLengthsAsThere)
{
    const std::string file = pathOf("flume.dxf");
    const auto lengthAndLetters = [&] {
        const ZrDbObjectPointer<ZrDbDimension> dimension(zr::entitiesOf(database()->modelSpaceId()).first());
        return dimension ? zr::toUtf8(dimension->shownText()) + " " +
                               std::to_string(std::lround(dimension->textObject()->textHeight() * 1000))
                         : "none";
    };
    type("INSUNITS 4\nDIMZIN 8\nDIMALT 1\nDIMALTF 0.0393700787\nDIMALTZ 8\nDIMTXT 50.8\n"
         "(entmake '((0 . \"DIMENSION\") (70 . 32) (10 0 -2 0) (13 0 0 0) (14 762 0 0)))\n");
    ASSERT_EQ(lengthAndLetters(), "762 [30] 50800");
    type("DXFOUT\n" + file + "\n\n");
    newDrawing();
    type("INSUNITS 1\nLINE 0,0 1,1 \n(setq e (entget (tblobjname \"DIMSTYLE\" \"Standard\")))\n"
         "(foreach v '((71 . 1) (47 . 0.02) (48 . 0.02) (143 . 2.54)) (setq e (if (assoc (car v) e) (subst v "
         "(assoc (car v) e) e) (append e (list v)))))\n(entmod e)\nDXFIN\n" +
         file + "\nERASE 0,0 \n");
    EXPECT_EQ(lengthAndLetters(), "762 [30] 50800");
    type("SCALE ALL \n0,0 0.0393700787401575\n");
    EXPECT_EQ(lengthAndLetters(), "30 [762] 2000");
}

TEST_F(CarriedObjects, ComeBackToADrawingWithoutAUnitAsLargeAsTheyWere)
{
    type("INSUNITS 0\nINSUNITSDEFSOURCE 4\nINSUNITSDEFTARGET 1\nLINE 0,0 100,0 \nZOOM C 0,0 300\nCOPYBASE "
         "0,0 ALL \n");
    for (const char* const way : {"PASTECLIP 0,50\n", "PASTEORIG\n", "PASTEBLOCK 0,50\nEXPLODE L \n"}) {
        type(way);
        EXPECT_EQ(result("(cadr (assoc 11 (entget (entlast))))"), "100.0") << way;
    }
    type("INSUNITSDEFSOURCE 1\n");
}

// It is taken for the one that the user's settings name, and he scales by what that gives.
TEST_F(CarriedObjects, OfExchangeFilesHaveTheirLettersScaledWhereEitherDrawingTellsNoUnit)
{
    const auto letters = [&] {
        const ZrDbObjectPointer<ZrDbDimension> dimension(zr::entitiesOf(database()->modelSpaceId()).last());
        return dimension ? dimension->textObject()->textHeight() : 0;
    };
    type("INSUNITSDEFSOURCE 4\nINSUNITSDEFTARGET 4\n");
    for (const auto& [there, here, factor] : {std::tuple(0, 1, "0.0393700787401575"), {1, 0, "25.4"}}) {
        const std::string file = pathOf("survey" + std::to_string(there) + ".dxf");
        newDrawing();
        type("INSUNITS " + std::to_string(there) +
             "\nDIMTXT 50\n(entmake '((0 . \"DIMENSION\") (70 . 32) (10 0 -2 0) (13 0 0 0) (14 762 0 0)))\n"
             "DXFOUT\n" +
             file + "\n\n");
        newDrawing();
        type("INSUNITS " + std::to_string(here) + "\nLINE 0,0 1,1 \nDXFIN\n" + file + "\nSCALE P \n*0,0 " +
             factor + "\n");
        EXPECT_NEAR(letters(), 50 * std::atof(factor), 1e-6) << there << here;
    }
    type("INSUNITSDEFSOURCE 1\nINSUNITSDEFTARGET 1\n");
}

TEST_F(CarriedObjects, KeepTheirLettersAsLargeBesideAModelThatIsScaledIntoItsNewUnit)
{
    const auto letters = [&] {
        const ZrDbObjectPointer<ZrDbDimension> dimension(zr::entitiesOf(database()->modelSpaceId()).first());
        return dimension ? dimension->textObject()->textHeight() : 0;
    };
    type("INSUNITS 4\nDIMTXT 50.8\n"
         "(entmake '((0 . \"DIMENSION\") (70 . 32) (10 0 -2 0) (13 0 0 0) (14 762 0 0)))\nSCALE ALL \n0,0 "
         "2\n");
    EXPECT_NEAR(letters(), 50.8, 1e-6) << "its style says how large they are";
    type("INSUNITS 1\nSCALE ALL \n0,0 0.0393700787401575\n");
    EXPECT_NEAR(letters(), 2, 1e-6);
    type("SCALE ALL \n0,0 3\n");
    EXPECT_NEAR(letters(), 2, 1e-6) << "it has been brought to its true size before";
    type("SCALE ALL \n0,0 25.4\nINSUNITS 4\n"); // the other way round
    EXPECT_NEAR(letters(), 50.8, 1e-6);
}

// A word with a height of its own, which is a code in the text, beside a field.
TEST_F(CarriedObjects, KeepLargerWordsInProportionAndTheFieldsBesideThem)
{
    const struct {
        std::string way, words; // of a paragraph, a dimension and a table
    } cases[] = {
        {"SCALE ALL \n0,0 2\n", R"("{\\H8;a} 7" "{\\H4;b} 7" "{\\H8;c} 7")"}, // letters of dimensions stay
        {"INSUNITS 5\nSCALE ALL \n0,0 0.1\n", R"("{\\H0.4;a} 7" "{\\H0.4;b} 7" "{\\H0.4;c} 7")"},
        {"CHPROP ALL \nAN Y\n\nCANNOSCALE 1:2\n", R"("{\\H8;a} 7" "{\\H8;b} 7" "{\\H4;c} 7")"},
        {"-BLOCK B\n0,0 ALL \n-INSERT\nB\n0,0 2 2 0\nEXPLODE ALL \n",
         R"("{\\H8;a} 7" "{\\H8;b} 7" "{\\H8;c} 7")"},
        {"ERASE 0,0 \n-BLOCK B\n0,0 ALL \n-INSERT\nB\n0,0 1 2 0\nEXPLODE ALL \n",
         R"("\\W0.5x;{\\H8;a} 7" nil "{\\H8;c} 7")"},
    };
    set(L"ANNOAUTOSCALE", 4);
    for (const auto& [way, words] : cases) {
        newDrawing();
        type("INSUNITS 4\n(setq f \" %<\\\\ZrVar USERI1>%\")\n"
             "(entmake (list '(0 . \"MTEXT\") '(10 0 9) (cons 1 (strcat \"{\\\\H4;a}\" f))))\n"
             "(entmake (list '(0 . \"TABLE\") '(10 0 -9) '(91 . 1) '(92 . 1) '(141 . 9.0) '(142 . 9.0) "
             "'(171 . 1) (cons 1 (strcat \"{\\\\H4;c}\" f))))\n"
             "(entmake (list '(0 . \"DIMENSION\") '(70 . 32) '(10 0 -2) '(13 0 0) '(14 9 0) (cons 1 (strcat "
             "\"{\\\\H4;b}\" f))))\nZOOM E\n" +
             way + "USERI1 7\nREGEN\n");
        EXPECT_EQ(result("(mapcar '(lambda (kind / s) (if (setq s (ssget \"_X\" (list (cons 0 kind)))) (cdr "
                         "(assoc 1 (entget (ssname s 0)))))) '(\"MTEXT\" \"DIMENSION\" \"TABLE\"))"),
                  "(" + words + ")")
            << way;
    }
    set(L"ANNOAUTOSCALE", -4);
}

// What is drawn next has its sizes from variables and styles. It had counted in inches by mistake at first.
TEST_F(CarriedObjects, ScaledIntoTheirNewUnitTellWhichSizesOfNewOnesStillSuitTheOldOne)
{
    const auto lengths = [&] {
        std::string all;
        for (const ZrDbObjectId id : zr::entitiesOf(database()->modelSpaceId())) {
            const ZrDbObjectPointer<ZrDbDimension> dimension(id);
            all += zr::toUtf8(dimension->shownText()) + " " +
                   std::to_string(std::lround(dimension->textObject()->textHeight() * 1000)) + "; ";
        }
        return all;
    };
    const std::string dimension =
        "(entmake '((0 . \"DIMENSION\") (70 . 32) (10 0 -2 0) (13 0 0 0) (14 5000 0 0)))\n";
    type("INSUNITS 1\nDIMZIN 8\nDIMDEC 2\nDIMTXT 2.5\nDIMSCALE 50\nDIMALT 1\nDIMALTF 0.04\nDIMALTZ "
         "8\nDIMPOST mm\n" +
         dimension + "INSUNITS 4\n");
    said();
    type("SCALE ALL \n0,0 1\nINSUNITS 6\nSCALE ALL \n0,0 0.001\n");
    EXPECT_TRUE(hasSaid("set DIMSCALE 0.05, DIMDEC 5, DIMALTF 40, DIMPOST m.")) << said();
    type("DIMSCALE 0.05\nDIMALTF 40\nDIMPOST m\n(entmake '((0 . \"DIMENSION\") (70 . 32) (10 0 -2 0) (13 0 0 "
         "0) (14 "
         "5 0 0)))\n");
    EXPECT_EQ(lengths(), "5m [200] 125; 5m [200] 125; ");
    said();
    type("(command \"-STYLE\" \"Notes\" \"txt\" 0.3 \"\" \"\" \"\" \"\" \"\")\nINSUNITS 5\nSCALE ALL \n0,0 "
         "100\n");
    EXPECT_TRUE(hasSaid("New texts of style \"Notes\"")) << said();
    type("POINT 1,1\nPDMODE 3\nPDSIZE 0.6\nMSLTSCALE 0\nPSLTSCALE 0\n-LINETYPE S DASHED\n\nLINE 0,0 9,0 \n"
         "INSUNITS 4\nSCALE ALL \n0,0 10\n");
    EXPECT_TRUE(hasSaid("For the new one set PDSIZE 6, LTSCALE 10.")) << said();
}

// The pipe gets another number for the same length, the frame of the sheet doesn't.
TEST_F(CarriedObjects, ScaledIntoTheirNewUnitAreAsLongInTheListsOfSheets)
{
    for (const char* const way :
         {"INSUNITS 6\nSCALE ALL \n0,0 0.001\n", "SCALE ALL \n0,0 0.001\nINSUNITS 6\n"}) {
        newDrawing();
        type(
            "INSUNITS 4\n-LAYOUT S Layout1\nLINE 0,0 8,0 \n(setq frame (entlast))\nTILEMODE 1\n"
            "LINE 0,0 5000,0 \n(setq pipe (entlast))\n"
            "(defun told (e form) (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget e)))"
            " \">%).Length \\\\f \\\"%lu2%pr1\" form \"\\\">%\"))\n"
            "(setq list1 (entmakex (list '(0 . \"MTEXT\") '(410 . \"Layout1\") '(10 1 1 0) '(40 . 0.2)"
            " (cons 1 (strcat (told pipe \"\") \" mm, \" (told frame \"\") \", \""
            " (told pipe \"%ct8[0.0010]%ps[, m]\"))))))\n");
        type(way);
        EXPECT_TRUE(hasSaid("numbers of the old unit, which the words beside them may name: 1.")) << way;
        EXPECT_EQ(result("(cdr (assoc 1 (entget list1)))"), "\"5000.0 mm, 8.0, 5.0 m\"") << way;
    }
}

TEST_F(CarriedObjects, ScaledIntoTheirNewUnitAreSeenInNamedViewsAndPlotWindowsAsBefore)
{
    for (const char* const way :
         {"INSUNITS 6\nSCALE ALL \n10,0 0.001\n", "SCALE ALL \n10,0 0.001\nINSUNITS 6\n"}) {
        newDrawing();
        type("INSUNITS 4\nPLINE 0,0 9000,0 9000,6000 C\n-VIEW W HALL\n0,0 3000,2000\nUCS O 1010,1000\nUCS S "
             "DOOR\n"
             "UCS W\nBASE 3010,2000\nCANNOSCALE 1:50\n");
        ZrDbLayout* model = zrdbLayoutManager()->findLayoutNamed(L"Model", database());
        model->upgradeOpen();
        ZrDbPlotSettingsValidator().setPlotWindowArea(model, 10, 0, 9010, 6000);
        model->close();
        type(way);
        EXPECT_EQ(result("(getvar \"INSBASE\")"), "(13.0 2.0 0.0)") << "others insert it by the same corner";
        EXPECT_EQ(variable<std::string>(L"CANNOSCALE"), "20:1") << "symbols to come are as large as others";
        EXPECT_EQ((type("-VIEW R HALL\n"), result("(getvar \"VIEWSIZE\")")), "2.0") << way;
        EXPECT_EQ((type("UCS R DOOR\n"), result("(getvar \"UCSORG\")")), "(11.0 1.0 0.0)");
        double x0 = 0, y0 = 0, x1 = 0, y1 = 0;
        ZrDbObjectPointer<ZrDbPlotSettings>(model->objectId())->getPlotWindowArea(x0, y0, x1, y1);
        EXPECT_NEAR(x0, 10, 1e-9) << way;
        EXPECT_NEAR(x1, 19, 1e-9) << way;
        EXPECT_NEAR(y1, 6, 1e-9) << way;
    }
}

// 5 m, measured on the sheet.
TEST_F(CarriedObjects, ScaledIntoTheirNewUnitAreToldOnSheetsWithTheLettersOfThatUnit)
{
    const struct {
        const char *look, *before, *after, *scale = "1:25", *end = "230"; // on paper, from 30
        const char* factor = nullptr;                                     // to be set for new ones there
    } cases[] = {
        {"DIMPOST \"<> mm wide\"\n", "5000 mm wide", "5 m wide"},
        {"DIMLFAC 0.025\nDIMPOST \"<> m\"\n", "5 m", "5 m"},
        {"DIMTOL 1\nDIMTP 2\nDIMTM 2\n", "5000\u00B12", "5\u00B10,002"},
        {"DIMALT 1\nDIMALTF 0.1\nDIMAPOST cm\nDIMPOST mm\n", "5000mm [500cm]", "5m [500cm]"},
        {"DIMLFAC 1000\n", "5000", "5", "1:1000", "35", "DIMLFAC 1, "}, // the view's factor, not the model's
    };
    for (const auto& [look, before, after, scale, end, factor] : cases)
        for (const char* const way :
             {"INSUNITS 6\nSCALE ALL \n0,0 0.001\n", "SCALE ALL \n0,0 0.001\nINSUNITS 6\n"}) {
            newDrawing();
            type("MEASUREMENT 1\nINSUNITS 4\nDIMZIN 8\nDIMALTZ 8\nDIMTZIN 8\nPLINE 0,0 5000,0 5000,2000 C\n"
                 "(setq w (entlast))\nZOOM E\n-LAYOUT S Layout1\nVPEDIT ALL \nS " +
                 std::string(scale) + "\n" + std::string(look) +
                 "(setq d (entmakex '((0 . \"DIMENSION\") (410 . \"Layout1\") (70 . 0) (13 30 80 0) (14 " +
                 std::string(end) +
                 " 80 0) "
                 "(10 30 60 0) (50 . 0.0))))\n(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") "
                 "(cons "
                 "330 d) '(90 . 3) '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 w) '(91 . 1) '(1 . "
                 "\"ZrDbPointRef\") '(72 . 1) (cons 331 w) '(91 . 1)))\n");
            const auto told = [&] {
                said();
                type("-LAYOUT S Layout1\nLIST !d \n");
                const std::string list = said();
                const std::size_t at = list.find("Text: ");
                return at == list.npos ? list : list.substr(at + 6, list.find('\n', at) - at - 6);
            };
            EXPECT_EQ(told(), before);
            type("TILEMODE 1\n");
            said();
            type(way);
            const std::string advice = said();
            EXPECT_EQ(advice.find("DIMPOST ") == advice.npos, std::string(look).find("mm") == advice.npos)
                << look;
            EXPECT_EQ(advice.find(factor ? factor : "DIMLFAC ") != advice.npos, factor != nullptr) << advice;
            EXPECT_EQ(told(), after) << way;
        }
}

// Their drawing had learned late that it counts in meters.
TEST_F(CarriedObjects, BringSymbolsThatStayAsLargeInTheNextUnit)
{
    type("INSUNITS 4\nLINE 0,0 4,0 \n-BLOCK\nGATE\n0,0 L \n-INSERT\nGATE\n0,0 1 1 0\nINSUNITS 6\nCOPYBASE "
         "0,0 ALL "
         "\n");
    newDrawing();
    type("INSUNITS 4\nPASTECLIP 0,0\nINSUNITS 6\nSCALE ALL \n0,0 0.001\n-INSERT\nGATE\n0,20 1 1 0\n");
    EXPECT_EQ(result("(cdr (assoc 41 (entget (entlast))))"), "1.0");
}

// Files of old programs tell no unit of their blocks.
TEST_F(CarriedObjects, BringSymbolsOfExchangeFilesThatStayAsLargeInTheNextUnit)
{
    const std::string survey = pathOf("survey.dxf");
    std::ofstream(survey)
        << "0\nSECTION\n2\nHEADER\n9\n$INSUNITS\n70\n2\n0\nENDSEC\n0\nSECTION\n2\nBLOCKS\n"
           "0\nBLOCK\n2\nWELL\n70\n0\n10\n0\n20\n0\n0\nCIRCLE\n8\n0\n10\n0\n20\n0\n40\n2\n0\n"
           "ENDBLK\n0\nENDSEC\n0\nSECTION\n2\nENTITIES\n0\nINSERT\n8\n0\n2\nWELL\n10\n0\n20\n0\n"
           "0\nENDSEC\n0\nEOF\n";
    for (const char* const way :
         {"INSUNITS 6\nSCALE ALL \n0,0 0.3048\n", "SCALE ALL \n0,0 0.3048\nINSUNITS 6\n"}) {
        newDrawing();
        type("DXFIN\n" + survey + "\n" + way + "-INSERT\nWELL\n9,0 1 1 0\n");
        EXPECT_EQ(result("(rtos (cdr (assoc 41 (entget (entlast)))) 2 4)"), "\"0.3048\"") << way;
        close();
    }
}

// Nobody has said that it was drawn in feet, or that it isn't in inches.
TEST_F(CarriedObjects, HaveNewSymbolsAsLargeAsTheOthersWhereNoUnitWasSet)
{
    for (const char* const unit : {"INSUNITS 0\n", "INSUNITS 1\n"})
        for (const auto& [way, size] : {std::pair("INSUNITS 6\nSCALE ALL \n0,0 0.3048\n", "\"0.3048\""),
                                        {"SCALE ALL \n0,0 0.3048\nINSUNITS 6\n", "\"0.3048\""},
                                        {"INSUNITS 6\nSCALE ALL \n0,0 0.001\n", "\"0.0010\""},
                                        {"INSUNITS 6\nSCALE ALL \n0,0 0.5\n", "\"1.0000\""}}) {
            newDrawing();
            type(unit + std::string("CIRCLE 0,0 2\n-BLOCK\nWELL\n0,0 L \n-INSERT\nWELL\n0,0 1 1 0\n") + way +
                 "-INSERT\nWELL\n9,0 1 1 0\n");
            EXPECT_EQ(result("(rtos (cdr (assoc 41 (entget (entlast)))) 2 4)"), size) << unit << way;
            close();
        }
}

TEST_F(CarriedObjects, BringTextStylesWhoseNewTextsAreAsHigh)
{
    type("INSUNITS 4\nSTYLE Fixed\n\n50.8\n\n\n\n\n\nTEXT 0,0 0 flume\n\nDIMTXSTY Fixed\n"
         "(entmake '((0 . \"DIMENSION\") (70 . 32) (10 0 -2 0) (13 0 0 0) (14 762 0 0)))\n"
         "ZOOM E\n-BLOCK\nWHEEL\n0,0 L \n-INSERT\nWHEEL\n0,0 1 1 0\nCOPYBASE 0,0 ALL \n");
    newDrawing();
    type("INSUNITS 1\nPASTECLIP 0,0\n");
    said();
    type("PASTECLIP 0,0\n");
    EXPECT_FALSE(hasSaid("Fixed")) << "the style is the same";
    type("ERASE ALL \nTEXTSTYLE Fixed\nTEXT 0,0 0 new\n\n");
    EXPECT_EQ(result("(rtos (cdr (assoc 40 (entget (entlast)))) 2 4)"), "\"2.0000\"");
    type("ERASE ALL \n-INSERT\nWHEEL\n0,0 1 1 0\nEXPLODE ALL \n");
    const ZrDbObjectPointer<ZrDbDimension> dimension(zr::entitiesOf(database()->modelSpaceId()).first());
    ASSERT_TRUE(dimension);
    EXPECT_NEAR(dimension->textObject()->textHeight(), 2, 1e-6);
}

// 55 cm, in drawings in millimeters.
TEST_F(CarriedObjects, TellTheirLengthsAsOthersInTheirNewDrawingDo)
{
    const auto style = [](const std::string& factor) {
        return "(setq e (entget (tblobjname \"DIMSTYLE\" \"Standard\")))\n(entmod (subst '(144 . " + factor +
               ") (assoc 144 e) e))\n";
    };
    const struct {
        std::string there, here, before, after;
    } cases[] = {
        {"", "", "55", "550"},
        {"", "DIMLFAC 0.1\n", "55", "55"},
        {"", style("0.1"), "55", "55"},
        {"", style("2.0"), "55", "550"}, // of details here
        {"DIMPOST <>cm\n", "DIMLFAC 0.1\n", "55cm", "55cm"},
        {"DIMLFAC 0.1\n", "", "5.5", "55"}, // a detail, drawn larger
        {"DIMTOL 1\nDIMTP 0.2\nDIMTM 0.2\n", "", "55\u00B10.2", "550\u00B12"},
        {"DIMTOL 1\nDIMTP 0.2\nDIMTM 0.2\n", "DIMLFAC 0.1\n", "55\u00B10.2", "55\u00B10.2"},
        {"DIMLFAC 10\nDIMALT 1\nDIMALTF 0.1\n", "", "550 [55]", "550 [55]"},
    };
    for (const auto& [there, here, before, after] : cases) {
        newDrawing();
        type("INSUNITS 5\nDIMZIN 8\nDIMALTZ 8\nDIMTZIN 8\n" + there +
             "(entmake '((0 . \"DIMENSION\") (70 . 32) (10 0 -2 0) (13 0 0 0) (14 55 0 0)))\n");
        said();
        type("LIST ALL \n");
        EXPECT_TRUE(hasSaid("Text: " + before + "\n")) << there;
        type("COPYBASE 0,0 ALL \n");
        for (const char* const way : {"PASTECLIP 0,0\n", "PASTEBLOCK 0,0\nEXPLODE ALL \n"}) {
            newDrawing();
            type("INSUNITS 4\nDIMZIN 8\nDIMALTZ 8\nDIMTZIN 8\n" + here + way);
            said();
            type("LIST ALL \n");
            const std::string list = said();
            EXPECT_NE(list.find("Text: " + after + "\n"), std::string::npos) << there << here << way << list;
        }
    }
}

// Into centimeters. Letters of the drawing's unit follow it wherever they stand, others keep their number.
TEST_F(CarriedObjects, TellLengthsThatAreTrueWithTheLettersOfTheirUnit)
{
    const struct {
        const char *unit, *look, *words, *length, *before, *after;
    } cases[] = {
        {"4", "DIMPOST \"<> mm model\"\n", "", "1280", "1280 mm model", "128 cm model"},
        {"4", "DIMTOL 1\nDIMTP 2\nDIMTM 2\n", "<> mm (1:25)", "1280", "1280\u00B12 mm (1:25)",
         "128\u00B10.2 cm (1:25)"},
        {"4", "DIMPOST \"<> in oak\"\n", "", "1280", "1280 in oak", "128 in oak"},
        {"6", "DIMPOST \"<> M 1:25\"\n", "", "5", "5 M 1:25", "500 M 1:25"},
        {"4", "", "<> + 5 mm", "50", "50 + 5 mm", "5 + 5 mm"},
        {"4", "DIMLFAC 0.001\nDIMPOST \"<> m\"\n", "", "32000", "32 m", "32 m"},
        {"4", "DIMLFAC 0.025\n", "<> m in truth", "1280", "32 m in truth", "32 m in truth"},
        {"4", "DIMLFAC 0.0393700787401575\nDIMLUNIT 4\n", "", "762", "2'-6\"", "2'-6\""},
        {"4", "DIMALT 1\nDIMALTF 0.1\n", "<> mm, [] cm", "50", "50 mm, [5] cm", "5 cm, [50] mm"},
        {"4", "DIMTOL 1\nDIMTP 0.021\nDIMTM 0.021\nDIMTDEC 3\n", "", "50", "50\u00B10.021", "5\u00B10.0021"},
        {"4", "", "<>%%p0.1", "50", "50\u00B10.1", "50\\~mm\u00B10.1"},
        {"4", "DIMPOST M<>x1.5\n", "", "10", "M10x1.5", "M10x1.5"},
        {"4", "", "2x <> x 45%%d (3 PLACES)", "50", "2x 50 x 45\u00B0 (3 PLACES)",
         "2x 5 x 45\u00B0 (3 PLACES)"},
    };
    const std::string zeros = "\nDIMZIN 8\nDIMALTZ 8\nDIMTZIN 8\n";
    const auto told = [&] {
        const ZrDbObjectPointer<ZrDbDimension> dimension(zr::entitiesOf(database()->modelSpaceId()).first());
        return dimension ? zr::toUtf8(dimension->shownText()) : "none";
    };
    for (const auto& [unit, look, words, length, before, after] : cases) {
        const std::string larger = "SCALE ALL \n0,0 " + std::string(*unit == '4' ? "0.1\n" : "100\n");
        for (const std::string& way :
             {std::string("PASTECLIP 0,0\n"), std::string("PASTEBLOCK 0,0\nEXPLODE ALL \n"),
              "INSUNITS 5\n" + larger, larger + "INSUNITS 5\n"}) {
            newDrawing();
            type("INSUNITS " + std::string(unit) + zeros + look +
                 "(entmake '((0 . \"DIMENSION\") (70 . 32) (1 . \"" + words +
                 "\") (10 0 -2 0) (13 0 0 0) (14 " + length + " 0 0)))\n");
            EXPECT_EQ(told(), before);
            if (way.starts_with("PASTE")) {
                type("COPYBASE 0,0 ALL \n");
                newDrawing();
                type("INSUNITS 5" + zeros);
            }
            type(way);
            EXPECT_EQ(told(), after) << way;
        }
    }
}

// Out of millimeters into inches and back. What names a unit already needs no other name.
TEST_F(CarriedObjects, NameTheUnitOfLengthsThatWereTypedForAnotherOne)
{
    const std::string frame = R"({\\Fgdt;j}%%v%%c0.05{\\Fgdt;m}%%vA1%%v0.2 mm)",
                      told = "(cdr (assoc 1 (entget (ssname (ssget \"_X\" '((0 . \"TOLERANCE\"))) 0))))";
    const auto dimensions = [&] {
        std::string all;
        for (const ZrDbObjectId id : zr::entitiesOf(database()->modelSpaceId()))
            if (const ZrDbObjectPointer<ZrDbDimension> dimension(id); dimension)
                all += zr::toUtf8(dimension->shownText()) + "|";
        return all;
    };
    type("INSUNITS 4\nDIMZIN 8\n(foreach w '(\"<>%%p0.1\" \"<>%%p0.1 mm\" \"%%c<> H7\") (entmake (list '(0 . "
         "\"DIMENSION\") '(70 . 32) (cons 1 w) '(10 0 -2 0) '(13 0 0 0) '(14 50 0 0))))\n(entmake '((0 . "
         "\"TOLERANCE\") (1 . \"" +
         frame + "\") (10 1 7 0) (11 1 0 0)))\n");
    const std::string before = dimensions(), frameBefore = result(told);
    EXPECT_EQ(before, "50\u00B10.1|50\u00B10.1 mm|\u2205"
                      "50 H7|");
    const auto pasteInto = [&](const char* unit) {
        type("COPYBASE 0,0 ALL \n");
        newDrawing();
        type("INSUNITS " + std::string(unit) + "\nPASTECLIP 0,0\n");
    };
    for (const char* const unit : {"1", "5"}) {
        pasteInto(unit);
        EXPECT_EQ(dimensions(), "50\\~mm\u00B10.1|50\u00B10.1 mm|\u2205"
                                "50 H7|");
        EXPECT_EQ(result(told), R"("{\\Fgdt;j}%%v%%c0.05\\~mm{\\Fgdt;m}%%vA1%%v0.2 mm")");
    }
    pasteInto("4");
    EXPECT_EQ(dimensions(), before);
    EXPECT_EQ(result(told), frameBefore);
}

// 22 cm wide, half of it seen.
TEST_F(CarriedObjects, AreAsLargeAsBeforeWhereBlocksOfTheirNameCountInAnotherUnit)
{
    const std::string file = pathOf("stove.dwg"), exchanged = pathOf("stove.dxf");
    type("INSUNITS 5\nLINE 0,0 22,0 \n-BLOCK TILE\n0,0 L \n-INSERT TILE\n0,0 1 1 0\nZOOM E\n"
         "XCLIP L\n\nN R -1,-1 11,1\n-BLOCK HALF\n0,0 L \n-INSERT HALF\n0,0 1 1 0\nSAVEAS\n\n" +
         file + "\nDXFOUT\n" + exchanged +
         "\n\n-BLOCK WALL\n0,0 ALL \n-INSERT WALL\n0,0 1 1 0\nCOPYBASE 0,0 ALL \n");
    const std::string ways[] = {"PASTECLIP 0,0\n",
                                "PASTEBLOCK 0,0\n",
                                "-INSERT\n" + file + "\n0,0 1 1 0\n",
                                "-INSERT\n*" + file + "\n0,0 1 0\n",
                                "BINDTYPE 1\n-XREF A " + file + "\n0,0 1 1 0\n-XREF B stove\n",
                                "BINDTYPE 1\n-XREF A " + file +
                                    "\n0,0 1 1 0\n-XBIND B stove|HALF\nERASE ALL \n-INSERT HALF\n0,0 1 1 0\n",
                                "DXFIN\n" + exchanged +
                                    "\nSCALE P \n*0,0 !(/ 10.0 (if (= (getvar \"INSUNITS\") 4) 1 1000))\n"};
    for (const std::string& way : ways)
        for (const auto& [unit, own, seen] :
             {std::tuple("4", "220", "110.0000"), {"6", "0.22", "0.1100"}, {"4", "22", "110.0000"}}) {
            newDrawing();
            type("INSUNITS " + std::string(unit) + "\nLINE 0,0 " + own + ",0 \n-BLOCK TILE\n0,0 L \n" + way +
                 "ZOOM E\n");
            EXPECT_EQ(result("(rtos (car (getvar \"EXTMAX\")) 2 4)"), "\"" + std::string(seen) + "\"")
                << way << unit;
            close();
        }
}

// 3 m in the model, or 6 mm on a sheet at 1:500, which are 2:1 in meters.
TEST_F(CarriedObjects, AreAsLargeAsBeforeWhereOnlyOneOfTwoBlocksOfTheirNameIsAnnotative)
{
    const auto draw = [&](bool countsMeters, bool isAnnotative) {
        type(countsMeters ? "INSUNITS 6\nCANNOSCALE 2:1\n" : "INSUNITS 4\nCANNOSCALE 1:500\n");
        type("LINE 0,0 " +
             std::string(isAnnotative   ? "6"
                         : countsMeters ? "3"
                                        : "3000") +
             ",0 \n-BLOCK MAST\n" + (isAnnotative ? "A Y N " : "") + "0,0 L \n-INSERT MAST\n0,0 1 1 0\n");
    };
    const std::string file = pathOf("yard.dwg");
    const std::string ways[] = {"PASTECLIP 0,0\n", "-INSERT\n" + file + "\n0,0 1 1 0\n",
                                "-INSERT\n*" + file + "\n0,0 1 0\n",
                                "BINDTYPE 1\n-XREF A " + file + "\n0,0 1 1 0\n-XREF B yard\n"};
    for (const bool isAnnotative : {false, true})
        for (const bool theyCountMeters : {false, true}) {
            newDrawing();
            draw(theyCountMeters, !isAnnotative);
            type("COPYBASE 0,0 ALL \nSAVEAS\n\n" + file + "\n");
            for (const std::string& way : ways)
                for (const bool countsMeters : {false, true}) {
                    newDrawing();
                    draw(countsMeters, isAnnotative);
                    type("MOVE L \n0,0 " + std::string(countsMeters ? "-9" : "-9000") + ",0\n" + way);
                    const auto meters = [&] {
                        type("ZOOM E\n");
                        return result("(rtos (/ (car (getvar \"EXTMAX\")) " +
                                      std::string(countsMeters ? "1" : "1000.") + ") 2 4)");
                    };
                    EXPECT_EQ(meters(), "\"3.0000\"") << way;
                    if (way == ways[0]) {
                        type("ANNOAUTOSCALE 4\nCANNOSCALE " +
                             std::string(countsMeters ? "1:1\n" : "1:1000\n"));
                        EXPECT_EQ(meters(), isAnnotative ? "\"6.0000\"" : "\"3.0000\"") << "with the others";
                    }
                    close();
                }
        }
}

// A knob of 1 inch in a drawing in millimeters, and an area that is told in square inches.
TEST_F(CarriedObjects, StayAsLargeWhenTheirBlockIsMadeAnewInTheUnitHere)
{
    const auto byProgram = [](const char* radius) {
        return "(entmake '((0 . \"BLOCK\") (2 . \"KNOB\") (70 . 0) (10 0 0 0)))\n"
               "(entmake '((0 . \"CIRCLE\") (10 0 0 0) (40 . " +
               std::string(radius) + ")))\n(entmake '((0 . \"ENDBLK\")))\n";
    };
    const std::pair<std::string, const char*> anew[] = {
        {"EXPLODE !knob \n-BLOCK KNOB\nY 0,0 P \n", R"(("25.4" "25.4" "25.4"))"},
        {"CIRCLE 0,0 30\n-BLOCK KNOB\nY 0,0 (entlast)\n\n", R"(("30.0" "30.0" "30.0"))"},
        {byProgram("1.0"), R"(("25.4" "25.4" "25.4"))"}, // as the block had it
        {byProgram("30.0"), R"(("30.0" "30.0" "30.0"))"},
    };
    type(R"(INSUNITS 1
ATTREQ 0
CIRCLE 0,0 1
(setq area (strcat "%<\\ZrObjProp Object(%<\\_ObjId " (cdr (assoc 5 (entget (entlast)))) ">%).Area \\f \"%pr2\">%"))
(command "_ATTDEF" "" "SIZE" "" area "0,0" 1 0)
-BLOCK KNOB
0,0 ALL 
-INSERT KNOB
0,0 1 1 0
-INSERT KNOB
9,0 1 1 0
COPYBASE 0,0 ALL 
)");
    for (const auto& [commands, radii] : anew) {
        newDrawing();
        type("INSUNITS 4\nPASTECLIP 0,0\n(setq knob (entlast))\n-INSERT KNOB\n0,0 1 1 0\n");
        EXPECT_EQ(result("(cdr (assoc 1 (entget (entnext (entlast)))))"), "\"3.14\"");
        type(commands +
             "-INSERT KNOB\n0,0 1 1 0\nEXPLODE ALL \n(setq all (ssget \"_X\" '((0 . \"CIRCLE\"))))\n");
        EXPECT_EQ(
            result("(mapcar '(lambda (n) (rtos (cdr (assoc 40 (entget (ssname all n)))) 2 1)) '(0 1 2))"),
            radii)
            << commands;
        close();
    }
    type("ATTREQ 1\n");
}

TEST_F(CarriedObjects, StayAnnotativeAtTheScaleThatTheirNewDrawingHasForIt)
{
    const std::string file = pathOf("pond.dxf");
    type("INSUNITS 6\nCANNOSCALE 20:1\n(entmake '((0 . \"TEXT\") (10 0 0 0) (40 . 0.125) (1 . \"pond\")))\n"
         "CHPROP ALL \n_AN _Y \nDXFOUT\n" +
         file + "\n\nCOPYBASE 0,0 ALL \n");
    for (const std::string& way :
         {std::string("PASTECLIP 0,0\n"), std::string("PASTEBLOCK 0,0\nEXPLODE ALL \n"),
          "LINE 0,0 9,9 \nDXFIN\n" + file + "\nSCALE P \n*0,0 1000\n"}) {
        newDrawing();
        type("INSUNITS 4\n" + way + "ANNOAUTOSCALE 4\nCANNOSCALE 1:50\nCANNOSCALE 1:100\n");
        type("ANNOAUTOSCALE -4\n");
        EXPECT_EQ(result("(cdr (assoc 40 (entget (entlast))))"), "250.0") << way;
    }
    newDrawing();
    type("INSUNITS 6\nCANNOSCALE 20:1\nCIRCLE 0,0 3\n-BLOCK\nSIGN\n_AN _Y _N 0,0 L \nERASE ALL \n"
         "-INSERT\nSIGN\n5,5 1 1 0\nCOPYBASE 0,0 ALL \n");
    newDrawing();
    type("INSUNITS 4\nPASTECLIP 0,0\nEXPLODE ALL \n");
    EXPECT_EQ(result("(rtos (cdr (assoc 40 (entget (entlast)))) 2 4)"), "\"150.0000\"") << "3 mm on paper";
}

// They came as their drawing was left, and looked right; who changed their height got another one.
TEST_F(CarriedObjects, AreEditedAtTheScaleAtWhichTheyAreSeen)
{
    const std::string file = pathOf("tree.dwg");
    type("INSUNITS 4\nCANNOSCALE 1:50\n(entmake '((0 . \"TEXT\") (10 0 0 0) (40 . 125.) (1 . \"elm\")))\n"
         "CHPROP ALL \n_AN _Y \nANNOAUTOSCALE 4\nCANNOSCALE 1:100\nCANNOSCALE 1:50\nANNOAUTOSCALE -4\n"
         "COPYBASE 0,0 ALL \nSAVEAS\n\n" +
         file + "\n");
    for (const std::string& way : {std::string("PASTECLIP 0,0\n"), "-INSERT\n*" + file + "\n0,0 1 0\n",
                                   "-INSERT\n" + file + "\n0,0 1 1 0\nEXPLODE ALL \n"}) {
        newDrawing();
        type("INSUNITS 4\nCANNOSCALE 1:100\n" + way);
        EXPECT_EQ(result("(cdr (assoc 40 (entget (entlast))))"), "250.0") << way;
    }
}

TEST_F(CarriedObjects, AreSeenInPiecesAsInTheirBlockWhateverItsScaleOrUnit)
{
    const auto box = [&] {
        type("ZOOM E\n");
        return result("(apply 'strcat (mapcar '(lambda (p) (strcat (rtos (car p) 2 4) \" \" (rtos (cadr p) 2 "
                      "4) \" \")) (list (getvar \"EXTMIN\") (getvar \"EXTMAX\"))))");
    };
    const std::string inBlock = "-BLOCK Q\n0,0 ALL \n-INSERT Q\n0,0 ", copy = "COPYBASE 0,0 ALL \n";
    for (const char* const piece :
         {"DIMENSION\") (13 -8 0 0) (14 8 0 0) (10 0 3 0) (1 . \"\\\\H2;ab\")",
          "DIMENSION\") (70 . 4) (10 0 0 0) (15 8 8 0) (40 . 6) (1 . \"ab\")", "TOLERANCE\") (1 . \"A\")"})
        for (const char* const annotative : {"_AN _Y ", ""})
            for (const auto& [unit, way] : {std::pair("4", inBlock + "2 2 0\n"),
                                            {"4", inBlock + "-0.5 0.5 0\n"},
                                            {"6", copy},
                                            {"1", copy}}) {
                newDrawing();
                type("INSUNITS " + std::string(unit) + "\nCANNOSCALE 1:10\nDIMSCALE 10\n(entmake '((0 . \"" +
                     piece + "))\nZOOM E\nCHPROP ALL \n" + annotative + "\n" + way);
                if (way == copy) {
                    newDrawing();
                    type("INSUNITS 4\nPASTEBLOCK 0,0\n");
                }
                const std::string seen = box();
                type("EXPLODE ALL \n");
                EXPECT_EQ(box(), seen) << piece << annotative << unit << way;
            }
}

// Out of millimeters into meters, where dimensions have two decimals.
TEST_F(CarriedObjects, LoseNoDecimalsOnTheWayToLargerUnits)
{
    const struct {
        std::string look, length, after;
    } cases[] = {
        {"DIMZIN 8\nDIMDEC 2\n", "35", "0.035"},
        {"DIMZIN 8\nDIMDEC 2\n", "17.5", "0.0175"},
        {"DIMZIN 8\nDIMDEC 0\n", "1234.56", "1.235"},
        {"DIMZIN 0\nDIMDEC 2\n", "1200", "1.20"},
        {"DIMZIN 0\nDIMDEC 2\n", "35", "0.035"},
        {"DIMZIN 0\nDIMDEC 3\nDIMLFAC 0.001\n", "1200", "1.200"}, // it told meters before
        {"DIMZIN 8\nDIMTZIN 8\nDIMDEC 2\nDIMTOL 1\nDIMTP 0.1\nDIMTM 0.1\n", "35", "0.035\u00B10.0001"},
    };
    for (const auto& [look, length, after] : cases) {
        const std::string dimension =
            "(entmake '((0 . \"DIMENSION\") (70 . 32) (10 0 -2 0) (13 0 0 0) (14 " + length + " 0 0)))\n";
        newDrawing();
        type("INSUNITS 4\n" + look + dimension + "COPYBASE 0,0 ALL \n");
        for (const char* const way :
             {"INSUNITS 6\nPASTECLIP 0,0\n", "INSUNITS 6\nPASTEBLOCK 0,0\nEXPLODE ALL \n",
              "INSUNITS 4\nPASTECLIP 0,0\nINSUNITS 6\nSCALE ALL \n0,0 0.001\n",
              "INSUNITS 4\nPASTECLIP 0,0\nSCALE ALL \n0,0 0.001\nINSUNITS 6\n"}) {
            newDrawing();
            type(style("(271 . 2)") + look.substr(0, look.find("DIMDEC")) + way);
            said();
            type("LIST ALL \n");
            const std::string list = said();
            EXPECT_NE(list.find("Text: " + after + "\n"), std::string::npos) << look << length << way << list;
        }
    }
}

// A survey in feet with two decimals of its own; the style still suits inches.
TEST_F(CarriedObjects, TellNoMoreDecimalsOnTheWayToSmallerUnits)
{
    type(style("(271 . 4)") + "INSUNITS 2\nDIMZIN 0\nDIMDEC 2\nDIMPOST <>'\n" +
         "(entmake '((0 . \"DIMENSION\") (70 . 32) (10 0 -4 0) (13 0 0 0) (14 62.5 0 0)))\n"
         "INSUNITS 4\nSCALE ALL \n0,0 304.8\nLIST ALL \n");
    const std::string list = said();
    EXPECT_NE(list.find("Text: 19050.00mm\n"), std::string::npos) << list;
}

TEST_F(CarriedObjects, OfTablesAreLegibleInADrawingThatBeganInInches)
{
    const std::string metric = "MEASUREMENT 1\nINSUNITS 4\n", paste = "PASTECLIP 0,0\n",
                      copy = "COPYBASE 0,0 ALL \n";
    const std::string height =
        "(rtos (cdr (assoc 40 (entget (ssname (ssget \"X\" '((0 . \"*TEXT\"))) 0)))) 2 2)";
    type(metric + "(entmake '((0 . \"TABLE\") (10 0 0 0) (91 . 1) (92 . 1) (171 . 1) (1 . \"oak\")))\n" +
         copy);
    for (const auto& [way, letters] : {std::pair("INSUNITS 1\n" + paste, "\"0.15\""),
                                       {"INSUNITS 4\n" + paste + copy, "\"3.75\""},
                                       {metric + paste, "\"3.75\""}}) { // back again
        newDrawing();
        type(way + "EXPLODE ALL \n");
        EXPECT_EQ(result(height), letters) << way;
    }
}

// 505 mm, drawn while whole millimeters were enough.
TEST_F(CarriedObjects, TellFractionsOfInchesAsFineAsTheirStyleDoes)
{
    const std::string fractions = style("(277 . 5) (271 . 4)"),
                      scale = "INSUNITS 1\nSCALE ALL \n0,0 (/ 1 25.4)\n";
    for (const std::string& way : {fractions + scale, scale + fractions}) {
        newDrawing();
        type(style("(271 . 2)") + "INSUNITS 4\nDIMDEC 0\n" +
             "(entmake '((0 . \"DIMENSION\") (10 0 -2 0) (13 0 0 0) (14 505 0 0)))\n" + way + "LIST ALL \n");
        const std::string list = said();
        EXPECT_NE(list.find("7/8"), std::string::npos) << way << list;
    }
}

// What words around a number say of its unit stays true.
TEST_F(CarriedObjects, TellTheirSizesInNewDrawingsAsBefore)
{
    const std::string file = pathOf("room.dxf");
    type(R"(INSUNITS 4
PLINE 0,0 5000,0 5000,4000 0,4000 _c
(setq h (cdr (assoc 5 (entget (entlast)))) begin (strcat "%<\\ZrObjProp Object(%<\\_ObjId " h ">%)."))
(defun tell (what) (entmake (list '(0 . "TEXT") '(10 9 9 0) '(40 . 200.0) (cons 1 (strcat begin what)))))
(tell "Area \\f \"%lu2%pr1%ct8[0.000001]%ps[, m2]\">%")
(tell "Area \\f \"%lu2%pr0\">% mm2")
(tell "Length>% mm")
DXFOUT
)" + file +
         "\n\n");
    const auto texts = [this] {
        type(R"((defun all (s n) (if (ssname s n) (cons (ssname s n) (all s (1+ n)))))
)");
        return result(
            R"((mapcar '(lambda (e) (cdr (assoc 1 (entget e)))) (all (ssget "X" '((0 . "TEXT"))) 0)))");
    };
    const std::string before = texts();
    EXPECT_EQ(before, R"(("20.0 m2" "20000000 mm2" "18000.0000 mm"))");
    for (const char* const unit : {"6", "1", "0"}) { // which counts as inches, there and back
        type("COPYBASE 0,0 ALL \n");
        newDrawing();
        type(std::string("INSUNITS ") + unit + "\nPASTECLIP 0,0\n");
        EXPECT_EQ(texts(), before) << unit;
    }
    type("COPYBASE 0,0 ALL \n");
    newDrawing();
    type("INSUNITS 4\nPASTECLIP 0,0\n");
    EXPECT_EQ(texts(), before);

    const std::string wayToTrueSize = "SCALE ALL  *0,0 0.001\n";
    type("INSUNITS 6\n" + wayToTrueSize);
    EXPECT_EQ(texts(), before);
    type("SCALE ALL  *0,0 10\n");
    EXPECT_EQ(texts(), R"(("2000.0 m2" "2000000000 mm2" "180000.0000 mm"))");

    newDrawing();
    type("INSUNITS 6\nLINE 0,0 1,1 \nDXFIN\n" + file + "\n" + wayToTrueSize);
    EXPECT_EQ(texts(), before);
    type("U\n" + wayToTrueSize);
    EXPECT_EQ(texts(), before);
}

// A list of lengths beside a rank of pipes that has become a block.
TEST_F(CarriedObjects, AreToldOfFromOutsideTheirBlockAsTheyAreDrawn)
{
    type(R"(INSUNITS 4
LINE 0,0 0,1190

(setq h (cdr (assoc 5 (entget (entlast)))))
(defun tell (what) (entmake (list '(0 . "TEXT") '(10 10 -20 0) '(40 . 20.0) (cons 1 (strcat "%<\\ZrObjProp Object(%<\\_ObjId " h ">%)." what " \\f \"%lu2%pr0\">%")))))
(tell "Length")
(tell "EndPoint")
ZOOM E
-BLOCK RANK
9,0 0,500

-INSERT RANK
9,0 1 1 0
(setq rank (entlast))
)");
    const std::string told =
        R"((mapcar '(lambda (n) (cdr (assoc 1 (entget (ssname (ssget "_X" '((0 . "TEXT"))) n))))) '(0 1)))";
    EXPECT_EQ(result(told), R"(("1190" "0,1190,0"))") << said();
    type("SCALE !rank \n0,0 2\n");
    EXPECT_EQ(result(told), R"(("2380" "0,2380,0"))");
    type("-BLOCK ORGAN\n0,0 !rank \n-INSERT ORGAN\n0,0 3 3 0\n");
    EXPECT_EQ(result(told), R"(("7140" "0,7140,0"))") << "in a block of its own";
    type("U\nU\n");
    type("-INSERT RANK\n5000,0 0.1 0.1 0\n");
    EXPECT_EQ(result(told), R"(("2380" "0,2380,0"))") << "a sample beside it";
    type("COPYBASE 0,0 ALL \nEXPLODE !rank \n");
    EXPECT_EQ(result(told), R"(("2380" "0,2380,0"))");
    newDrawing();
    type("INSUNITS 6\nPASTECLIP 0,0\n");
    EXPECT_EQ(result("(car " + told + ")"), "\"2380\"") << "the words around it may tell the unit";
}

// All heights count from USERR1.
TEST_F(CarriedObjects, KeepWhatTheirFieldsTellOfValuesThatSomebodyHasSet)
{
    type(R"(USERR1 0.374
USERS1 Anna
(entmake '((0 . "TEXT") (10 0 0 0) (40 . 1.0) (1 . "%<\\ZrExpr 10*%<\\ZrVar USERR1 \\f \"%pr1\">% \\f \"%pr2\">% %<\\ZrVar USERR1>% %<\\ZrVar USERI1>% %<\\ZrVar USERS1>%")))
COPYBASE 0,0 ALL 
)");
    const std::string text = R"((cdr (assoc 1 (entget (entlast)))))";
    type("PASTECLIP 0,0\nUSERR1 1\nUSERS1 Eva\nREGEN\n");
    EXPECT_EQ(result(text), R"("10.00 1 0 Eva")") << "in their own drawing they follow it";
    for (const char* const way : {"PASTECLIP 0,0\n", "PASTEBLOCK 0,0\nEXPLODE L \n"}) {
        newDrawing();
        type("USERI1 5\nUSERS1 Bert\n" + std::string(way));
        EXPECT_TRUE(hasSaid("Fields that are plain text now")) << way;
        type("REGEN\n");
        EXPECT_EQ(result(text), R"("3.74 0.374 5 Anna")") << way;
    }
}

TEST_F(CarriedObjects, OfTablesGoOnCalculatingWithNumbersAsPreciseAsTheyWere)
{
    type(R"(PLINE 0,0 0.125,0 0.125,0.1 0,0.1 C
(setq area (strcat "%<\\ZrObjProp Object(%<\\_ObjId " (cdr (assoc 5 (entget (entlast)))) ">%).Area \\f \"%pr2\">%"))
(entmake (list '(0 . "TABLE") '(10 0 -9) '(91 . 1) '(92 . 2) '(171 . 1) (cons 1 area) '(171 . 1) '(1 . "=A1*7850")))
ZOOM E
COPYBASE 0,0 L 
)");
    newDrawing();
    type("PASTECLIP 0,0\nREGEN\n");
    EXPECT_EQ(result("(cdr (assoc 1 (reverse (entget (entlast)))))"), "\"98.1250\"");
    const std::string list = "(setq list (entget (entlast)))\n"; // as exchange files have it
    type(list + "(entmake list)\nREGEN\n");
    EXPECT_EQ(result("(cdr (assoc 1 (reverse (entget (entlast)))))"), "\"98.1250\"");
}

// Only the weight of a wire that is shown as "0" m long tells that a detail was drawn larger.
TEST_F(CarriedObjects, OfTablesAreCountedWhereTheyTellAnotherSize)
{
    type(R"(LINE 0,0 70,0 
(setq f (strcat "%<\\ZrObjProp Object(%<\\_ObjId " (cdr (assoc 5 (entget (entlast)))) ">%).Length \\f \"%pr0%ct8[0.0010]\">%"))
(entmake (list '(0 . "TABLE") '(10 0 -9) '(91 . 1) '(92 . 2) '(171 . 1) (cons 1 f) '(171 . 1) '(1 . "=A1*7850")))
-BLOCK COIL
0,0 ALL 
)");
    for (const auto& [factor, isTold] : {std::pair("1", false), {"2", true}}) {
        type("-INSERT COIL\n0,0 " + std::string(factor) + " " + factor + " 0\nZOOM E\n");
        said();
        type("EXPLODE L \n");
        EXPECT_EQ(hasSaid("Texts and tables that tell another place or size now"), isTold) << factor;
    }
}

// A panel whose label tells its area, pasted where the panel is there already.
TEST_F(CarriedObjects, GoOnTellingTheSizeOfABlockThatStandsHere)
{
    const auto panel = [](const std::string& width) {
        return "CIRCLE 9,9 1\nPLINE 0,0 " + width + ",0 " + width +
               ",5 0,5 C\n(command \"_ATTDEF\" \"\" \"AREA\" \"\" (strcat \"%<\\\\ZrObjProp "
               "Object(%<\\\\_ObjId \" "
               "(cdr (assoc 5 (entget (entlast)))) \">%).Area \\\\f \\\"%lu2%pr0\\\">%\") \"1,1\" \"1\" "
               "\"0\")\n"
               "-BLOCK PANEL\n0,0 ALL \n";
    };
    const std::string label = "(cdr (assoc 1 (entget (entnext (entlast)))))";
    set(L"AFLAGS", 0);
    type("ATTREQ 0\n" + panel("4") + "-INSERT PANEL\n0,0 1 1 0\nCOPYBASE 0,0 ALL \n");
    for (const auto& [width, area, larger] :
         {std::tuple("4", "\"20\"", "\"80\""), {"6", "\"30\"", "\"120\""}}) {
        newDrawing();
        type(panel(width) + "PASTECLIP 0,0\n");
        EXPECT_EQ(result(label), area);
        type("SCALE ALL \n0,0 2\n");
        EXPECT_EQ(result(label), larger);
    }
    type("ATTREQ 1\n");
}

// A slot with a dimension and a hatch round it, brought where the slot has another width.
TEST_F(CarriedObjects, AreFollowedAsTheyAreDrawnInTheirNewDrawing)
{
    const auto slot = [](const std::string& width, const std::string& length) {
        return "PLINE 0,0 " + width + ",0 " + width + "," + length + " 0," + length +
               " C\n-BLOCK SLOT\n0,0 L \n";
    };
    const std::string kit = pathOf("kit.dwg"), elsewhere = pathOf("elsewhere.dwg");
    type("INSUNITS 4\nZOOM W -20,-20 120,120\n" + slot("20", "30") +
         "PLINE -10,-10 90,-10 90,90 -10,90 C\n-INSERT SLOT\n0,0 1 1 0\n(setq e (entlast))\n"
         "(command \"_-HATCH\" \"_P\" \"SOLID\" \"-5,-5\" \"\")\n"
         "(setq d (entmakex '((0 . \"DIMENSION\") (70 . 0) (13 0 0 0) (14 20 0 0) (10 0 -5 0))))\n"
         "(defun tie (x) (list '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 e) (list 10 x 0 0)))\n"
         "(entmakex (append (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)) "
         "(tie 0) (tie 20)))\nSAVEAS\n\n" +
         kit + "\nCOPYBASE 0,0 ALL \n");
    const std::string narrow = "INSUNITS 4\n" + slot("10", "30");
    const struct {
        std::string steps;
        const char* measured; // the dimension, and the area of the hatch
    } ways[] = {
        {narrow + "PASTECLIP 500,0\n", "(\"10.00\" \"9700.00\")"},
        {narrow + "PASTEBLOCK 0,0\nEXPLODE L \n", "(\"10.00\" \"9700.00\")"},
        {narrow + "-INSERT\n" + kit + "\n0,0 1 1 0\nEXPLODE L \n", "(\"10.00\" \"9700.00\")"},
        {narrow + "BINDTYPE 1\n-XREF A " + kit + "\n0,0 1 1 0\n-XREF B kit\nEXPLODE L \n",
         "(\"10.00\" \"9700.00\")"},
        {"INSUNITS 5\n" + slot("1", "3") + "PASTECLIP 0,0\n", "(\"1.00\" \"97.00\")"},
        {"INSUNITS 4\nPLINE 20,0 30,0 30,30 20,30 C\nZOOM E\n-WBLOCK " + elsewhere +
             "\n\n20,0 L \n-INSERT\nSLOT=" + elsewhere + "\n0,0 1 1 0\nERASE L \nPASTECLIP 0,0\n",
         "(\"10.00\" \"9700.00\")"},
    };
    const std::string measured =
        "(list (rtos (cdr (assoc 42 (entget (one \"DIMENSION\")))) 2 2) (rtos (getvar \"AREA\") 2 2))";
    for (const auto& [steps, expected] : ways) {
        newDrawing();
        type(steps + "(defun one (kind) (ssname (ssget \"_X\" (list (cons 0 kind))) 0))\n"
                     "AREA O (one \"HATCH\")\n");
        EXPECT_EQ(result(measured), expected) << steps;
        close();
    }
    newDrawing();
    said();
    type("INSUNITS 4\nCIRCLE 4,4 2\n-BLOCK SLOT\n0,0 L \nPASTECLIP 0,0\n");
    EXPECT_TRUE(hasSaid("The dimension stays where it is")) << "a round one has no such corners";
}

// Whatever it is made of.
TEST_F(CarriedObjects, AreToldWhereTheirBlockHasAnotherShape)
{
    const std::string wide = "20", narrow = "16";
    const auto block = [](const std::string& before, const std::string& width, const std::string& after) {
        return before + width + after + "-BLOCK SLOT\n0,0 L \n";
    };
    for (const auto& [before, after] : {std::pair{"BOX 0,0 ", ",30 5\n"},
                                        {"3DPOLY 0,0 10,0,2 ", ",30 \n"},
                                        {"PLINETYPE 0\nPLINE 0,0 10,0 ", ",30 \nPLINETYPE 2\n"},
                                        {"CYLINDER 0,0 ", " 30\n"}})
        for (const std::string& width : {wide, narrow}) {
            newDrawing();
            type(block(before, wide, after) + "-INSERT SLOT\n0,0 1 1 0\nCOPYBASE 0,0 ALL \n");
            newDrawing();
            type(block(before, width, after));
            said();
            type("PASTECLIP 0,0\n");
            EXPECT_EQ(hasSaid("Shown as this drawing has it"), width != wide) << before << width << said();
            close();
            close();
        }
}

TEST_F(CarriedObjects, AreToldOfByLabelsThatComeWithThem)
{
    type(R"(INSUNITS 6
PLINE 0,0 5,0 5,4 0,4 _c
(setq h (cdr (assoc 5 (entget (entlast)))))
(entmake (list '(0 . "TEXT") '(10 1 1 0) '(40 . 1.0) (cons 1 (strcat "%<\\ZrObjProp Object(%<\\_ObjId " h ">%).Area \\f \"%lu2%pr1\">% m2"))))
-BLOCK Label
0,0 L

-INSERT Label
0,0 1 1 0
)");
    const std::string label = R"((cdr (assoc 1 (entget (cdr (assoc -2 (tblsearch "BLOCK" "Label")))))))";
    type("-BLOCK Room\n0,0 1,0 \nREGEN\n");
    EXPECT_EQ(result(label), "\"20.0 m2\"") << "in a block of its own";
    type("UNDO 2\nCOPYBASE 0,0 ALL \n");
    for (const char* const way : {"PASTECLIP 0,0\n", "PASTEBLOCK 0,0\nEXPLODE L \n"}) {
        newDrawing();
        type("INSUNITS 4\n" + std::string(way) + "REGENALL\n");
        EXPECT_EQ(result(label), "\"20.0 m2\"") << way;
        type("SCALE ALL  0,0 2\n");
        EXPECT_EQ(result(label), "\"80.0 m2\"") << way;
    }
}

// Last year's stalls are pasted, then its sheets are taken.
TEST_F(CarriedObjects, AreToldOfBySheetsThatComeAfterThem)
{
    const std::string plan = pathOf("plan.dwg"), take = "-LAYOUT\nT\n" + plan + "\nPower\n";
    type("CIRCLE 0,0 10\n(setq c (entlast))\nATTDEF\n\nKW\n\n3\n1,1\n1\n0\n-BLOCK\nStall\n0,0\nL\n\n"
         "-INSERT\nStall\n30,0\n\n\n\n5\n(setq a (entnext (entlast)))\n-LAYOUT\nN\nPower\n"
         "(defun told (e property) (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget "
         "e))) "
         "\">%).\" property \">%\"))\n"
         "(entmakex (list '(0 . \"TEXT\") '(410 . \"Power\") '(10 5 5 0) '(40 . 1.0) "
         "(cons 1 (strcat (told c \"Radius\") \" \" (told a \"TextString\")))))\n"
         "SAVEAS\n\n" +
         plan + "\nCOPYBASE\n0,0\nALL\n\n");
    newDrawing();
    said();
    type("LINE 0,0 1,1 \nPASTECLIP\n0,0\n" + take);
    EXPECT_FALSE(hasSaid("plain text"));
    type("(defun first (kind) (ssname (ssget \"_X\" (list (cons 0 kind))) 0))\n"
         "(entmod (subst '(40 . 7.0) '(40 . 10.0) (entget (first \"CIRCLE\"))))\n"
         "(entmod (subst '(1 . \"9\") '(1 . \"5\") (entget (entnext (first \"INSERT\")))))\n");
    EXPECT_EQ(result("(cdr (assoc 1 (entget (first \"TEXT\"))))"), "\"7.0000 9\"");
    newDrawing();
    type(take);
    EXPECT_TRUE(hasSaid("another size in its unit: 2\n")) << "they have nothing to tell of";
}

// "See sheet B", on sheets of which all or one is taken.
TEST_F(CarriedObjects, AreToldOfByTheSheetsThatComeWithThem)
{
    const std::string plan = pathOf("plan.dwg");
    type("-LAYOUT\nN\nA\n-LAYOUT\nN\nB\n"
         "(defun note (sheet text) (entmakex (list '(0 . \"TEXT\") (cons 410 sheet) '(10 5 5 0) '(40 . 1.0) "
         "(cons 1 text))))\n"
         "(defun other (e) (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget e))) "
         "\">%).Layout>%\"))\n"
         "(setq title (note \"A\" \"Plan\"))\n(note \"A\" (other (note \"B\" (other title))))\nSAVEAS\n\n" +
         plan + "\n");
    for (const auto& [sheets, isText, shown] :
         {std::tuple("*", false, "(\"D\" \"C\")"), {"B", true, "(\"A\")"}}) {
        newDrawing();
        said();
        type("-LAYOUT\nT\n" + plan + "\n" + sheets + "\n");
        EXPECT_EQ(hasSaid("plain text now"), isText) << sheets;
        type("-LAYOUT\nR\nA\nC\n-LAYOUT\nR\nB\nD\n(defun told (sheet / s) (if (setq s (ssget \"_X\" (list "
             "'(0 . "
             "\"TEXT\") '(1 . \"~Plan\") (cons 410 sheet)))) (list (cdr (assoc 1 (entget (ssname s "
             "0)))))))\n");
        EXPECT_EQ(result("(append (told \"C\") (told \"D\"))"), shown);
    }
}

// Angles and names have no unit. Lengths stay as the sheet has told them.
TEST_F(CarriedObjects, AreToldOfBySheetsOfAnotherUnit)
{
    const std::string plan = pathOf("plan.dwg");
    type("INSUNITS 4\nATTDEF\n\nKW\n\n3\n1,1\n1\n0\n-BLOCK\nStall\n0,0\nL\n\n-INSERT\nStall\n300,0\n\n\n\n5\n"
         "(setq a (entnext (entlast)))\nLINE 0,0 1000,1000 \n(setq l (entlast))\n-LAYOUT\nN\nPower\n"
         "(defun tell (y e property) (entmakex (list '(0 . \"TEXT\") '(410 . \"Power\") (list 10 5 y 0) '(40 "
         ". 1.0) "
         "(cons 1 (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget e))) \">%).\" "
         "property "
         "\">%\")))))\n(tell 1 l \"Angle\")\n(tell 2 l \"Length\")\n(tell 3 a \"TextString\")\nSAVEAS\n\n" +
         plan + "\nCOPYBASE\n0,0\nALL\n\n");
    newDrawing();
    type("INSUNITS 6\nPASTECLIP\n0,0\n");
    said();
    type("-LAYOUT\nT\n" + plan + "\nPower\n");
    EXPECT_TRUE(hasSaid("in its unit: 1\n"));
    type("(defun first (kind) (ssname (ssget \"_X\" (list (cons 0 kind))) 0))\nROTATE (first \"LINE\") \n0,0 "
         "30\n"
         "(entmod (subst '(1 . \"9\") '(1 . \"5\") (entget (entnext (first \"INSERT\")))))\n"
         "(defun told (y) (cdr (assoc 1 (entget (ssname (ssget \"_X\" (list '(0 . \"TEXT\") (list 10 5 y "
         "0))) 0)))))\n");
    EXPECT_EQ(result("(mapcar 'told '(1 2 3))"), "(\"75\" \"1414.2136\" \"9\")");
}

TEST_F(CarriedObjects, HaveTheTextsThatTheirBlockHasHere)
{
    type("ATTDEF\n\nNO\n\n0\n1,1\n1\n0\n-BLOCK\nStall\n0,0\nL\n\n-INSERT\nStall\n0,0\n\n\n\n7\n"
         "COPYBASE\n0,0\nALL\n\n");
    newDrawing();
    type("ATTDEF\n\nNO\n\n0\n1,5\n2\n0\nATTDEF\n\nWATER\n\nno\n1,2\n1\n0\n-BLOCK\nStall\n0,0\nALL\n\n"
         "PASTECLIP\n10,0\n");
    EXPECT_TRUE(hasSaid("a text for WATER now"));
    type("(defun told (e) (mapcar '(lambda (code) (cdr (assoc code (entget e)))) '(1 10 40)))\n"
         "(setq a (entnext (entlast)))\n");
    EXPECT_EQ(result("(list (told a) (told (entnext a)))"),
              "((\"7\" (11.0 5.0 0.0) 2.0) (\"no\" (11.0 2.0 0.0) 1.0))");
}

// A number that was plain in millimeters, and an angle that is new to the symbol.
TEST_F(CarriedObjects, FollowTheScalesOfAnotherUnitWithTextsThatTheirBlockHasHere)
{
    type("INSUNITS 4\nATTDEF\n\nNO\n\n0\n3000,0\n1500\n0\n-BLOCK\nPoints\n0,0\nALL\n\n"
         "-INSERT\nPoints\n0,0\n\n\n\n21\nCOPYBASE\n0,0\nALL\n\n");
    newDrawing();
    type("INSUNITS 6\nCANNOSCALE "
         "2:1\nATTDEF\nA\n\nNO\n\n0\n3,0\n1.5\n0\nATTDEF\nA\n\nANGLE\n\n190\n3,3\n1.5\n0\n"
         "-BLOCK\nPoints\n0,0\nALL\n\nPASTECLIP\n40,0\n(setq a (entnext (entlast)))\n"
         "(defun heights () (mapcar '(lambda (e) (cdr (assoc 40 (entget e)))) (list a (entnext a))))\n");
    EXPECT_EQ(result("(heights)"), "(1.5 1.5)");
    type("ANNOAUTOSCALE 4\nCANNOSCALE 1:1\n");
    EXPECT_EQ(result("(heights)"), "(3.0 3.0)");
}

TEST_F(CarriedObjects, ComeWithAllOfTheirDrawing)
{
    const std::string file = pathOf("clean.dwg");
    type("LINE 0,0 5,5 \n-LAYER N UNUSED\nA S pale\n\n\n\n-VIEW S corner\nCANNOSCALE 1:50\nZOOM C 3,4 7\n");
    type("-WBLOCK\n" + file + "\n*\nOPEN\n" + file + "\n");
    EXPECT_EQ(result("(list (getvar \"CANNOSCALE\") (getvar \"VIEWSIZE\") (tblsearch \"LAYER\" \"UNUSED\") "
                     "(cdr (assoc 2 (tblsearch \"VIEW\" \"corner\"))))"),
              "(\"1:50\" 7.0 nil \"corner\")");
    EXPECT_TRUE(database()->getLayerStateManager()->hasLayerState(L"pale"));
}

// Whoever had followed that advice would have had a town 1000 times too large.
TEST_F(CarriedObjects, GetNoAdviceAboutSizesWhereTheDrawingTellsNoUnit)
{
    const std::string base = pathOf("base.dwg"), old = pathOf("old.dxf");
    type("INSUNITS 6\nLINE 0,0 10,0 \nSAVEAS\n\n" + base + "\n");
    newDrawing();
    type("INSUNITS 6\n-XREF O " + base + "\n0,0 1 1 0\nDXFOUT\n" + old + "\nV R12\n\n");
    newDrawing();
    said();
    type("INSUNITSDEFTARGET 4\nDXFIN\n" + old + "\n");
    EXPECT_FALSE(hasSaid("true size"));
}

TEST_F(CarriedObjects, GoWhereOneWorks)
{
    const std::string file = pathOf("house.dxf");
    type("LINE 0,0 5,5 \nCTAB Layout1\nCIRCLE 3,3 1\nMODEL\nDXFOUT\n" + file + "\n\n");
    newDrawing();
    type("LINE 0,0 1,1 \nCTAB Layout1\nMSPACE\n");
    said();
    type("DXFIN\n" + file + "\n");
    EXPECT_TRUE(hasSaid("which stay behind: 1"));
    EXPECT_EQ(result("(cdr (assoc 410 (entget (entlast))))"), "\"Model\"");
}

TEST_F(CarriedObjects, LieFlatInFilesWhereThePlaneLiesOnThem)
{
    const std::string part = pathOf("part.dwg");
    type("UCS X 90\nLINE 0,0 3,4 \n-WBLOCK\n" + part + "\n\n0,0 ALL\n\nUCS W\n-INSERT\n" + part +
         "\nE Y 0,0 1 1 0\n");
    EXPECT_EQ(result("(cdr (assoc 11 (entget (entlast))))"), "(3.0 4.0 0.0)");
    type("UCS X 90\n-BLOCK\nB\n0,0 L \n-WBLOCK\n" + pathOf("block.dwg") + "\nB\n");
    for (const char* const file : {"part.dwg", "block.dwg"}) {
        type("OPEN\n" + pathOf(file) + "\n");
        EXPECT_EQ(result("(getvar \"WORLDUCS\")"), "1")
            << "what is drawn there lies in the same plane: " << file;
    }
}

TEST_F(CarriedObjects, MayTakeThePlaceOfTheirOwnFile)
{
    const std::string file = pathOf("own.dwg");
    type("LINE 0,0 3,4 \n-LAYER N UNUSED\n\nSAVEAS\n\n" + file + "\nCIRCLE 1,1 1\n-WBLOCK\n" + file +
         "\nY\n*\n");
    type("LINE 5,5 6,6 \nQSAVE\n"); // without a question
    EXPECT_EQ(prompt(), "Command: ");
    close();
    type("OPEN\n" + file + "\n");
    EXPECT_EQ(result("(sslength (ssget \"_X\"))"), "3");
    const auto countIn = [&](const std::string& path) {
        type("OPEN\n" + path + "\n");
        const std::string count = result("(sslength (ssget \"_X\"))");
        close();
        return count;
    };
    const std::string part = "-WBLOCK\n" + file + "\nY\n\n0,0\nL\n\n";
    type(part + "N\n");
    EXPECT_EQ(result("(sslength (ssget \"_X\"))"), "3") << "nobody meant to lose the rest";
    type(part + "Y\n");
    close();
    EXPECT_EQ(countIn(file), "1");
    EXPECT_EQ(countIn(pathOf("own.bak")), "3");

    // The drawing goes on with blocks that nobody has touched since it was opened.
    newDrawing();
    const std::string other = pathOf("other.dwg");
    type("CIRCLE 5,5 2\n-BLOCK ring\n0,0 L \n-INSERT ring\n0,0 1 1 0\nLINE 0,0 1,0 \nSAVEAS\n\n" + other +
         "\nCLOSE\nOPEN\n" + other + "\n-WBLOCK\n" + other + "\nY\n\n0,0\nL\n\nY\nLINE 0,0 0,9 \nQSAVE\n");
    close();
    EXPECT_EQ(countIn(other), "2");

    newDrawing();
    type("LINE 0,0 1,0 \n-WBLOCK\n" + other + "\nY\n*\n");
    EXPECT_EQ(countIn(other), "1");
    EXPECT_EQ(countIn(pathOf("other.bak")), "2") << "so does the drawing of somebody else";
}

// Paragraphs, tables and dimensions that tell the area of a room.
TEST_F(CarriedObjects, GoOnTellingInTheirPieces)
{
    const struct {
        const char *whole, *texts;
        int plain; // fields
    } cases[] = {
        {R"('(0 . "MTEXT") '(40 . 1.0) (cons 1 (strcat "5 m {\\L" f " m\\S2^ ;}\\Pof " f " m")))",
         R"(("of 100 m" "%%u2" "%%u100 m" "5 m "))", 0},
        {R"('(0 . "MTEXT") '(40 . 1.0) '(41 . 4.0) (cons 1 (strcat "%<\\ZrVar USERS1>%\\P" f)))",
         R"(("100" "mill" "Old"))", 1},
        {R"('(0 . "TABLE") '(91 . 1) '(92 . 2) '(171 . 1) (cons 1 f) '(171 . 1) '(1 . "=A1*2"))",
         R"(("100" "100"))", 1},
        {R"('(0 . "DIMENSION") '(70 . 1) '(13 0 0 0) '(14 8 0 0) (cons 1 (strcat "<> of " f)))",
         R"(("8.0000 of 100"))", 0},
    };
    for (const auto& [whole, texts, plain] : cases) {
        newDrawing();
        type(R"((setvar "USERS1" "Old mill")
PLINE 0,0 10,0 10,5 0,5 C
(setq f (strcat "%<\\ZrObjProp Object(%<\\_ObjId " (cdr (assoc 5 (entget (entlast)))) ">%).Area \\f \"%lu2%pr0\">%"))
(setq e (entmakex (list )" +
             std::string(whole) + " '(10 0 9 0))))\nEXPLODE !e\n\n");
        EXPECT_EQ(hasSaid("Fields that are plain text now"), plain > 0) << whole;
        type("STRETCH C 9,-1 11,6\n\n0,0 10,0\n(setq s (ssget \"_X\" '((0 . \"TEXT,MTEXT\"))) i -1 r nil)\n"
             "(repeat (sslength s) (setq i (1+ i) r (cons (cdr (assoc 1 (entget (ssname s i)))) r)))\n");
        EXPECT_EQ(result("(list r)"), "(" + std::string(texts) + ")");
    }
}

TEST_F(CarriedObjects, AreAsLargeOnEachSheetInTheirPieces)
{
    type("INSUNITS 4\nCANNOSCALE 1:50\nANNOAUTOSCALE 4\n"
         "(setq e (entmakex '((0 . \"MTEXT\") (10 0 0 0) (40 . 20.0) (1 . \"Hall\"))))\nCHPROP !e\n\nA Y\n\n"
         "CANNOSCALE 1:100\nEXPLODE !e\n\n");
    EXPECT_FALSE(hasSaid("Annotative objects whose parts"));
    EXPECT_EQ(result("(cdr (assoc 40 (entget (entlast))))"), "40.0");
    type("CANNOSCALE 1:50\n");
    EXPECT_EQ(result("(cdr (assoc 40 (entget (entlast))))"), "20.0");
    type("(setq e (entmakex '((0 . \"DIMENSION\") (70 . 1) (10 0 9 0) (13 0 0 0) (14 8 0 0))))\n"
         "CHPROP !e\n\nA Y\n\nEXPLODE !e\n\n");
    EXPECT_TRUE(hasSaid("Annotative objects whose parts")) << "lines have no scale";
}

// A text that tells its size, a hatch in it and a sheet that rises from it.
TEST_F(CarriedObjects, AreFollowedInTheShapeThatTakesTheirPlace)
{
    const char *const circle = "CIRCLE 3,3 2\n", *const line = "LINE 1,3 5,3 \n";
    const struct {
        const char *drawn, *replaced;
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
        const bool isSheetLeft = told.find("A surface can't follow") != told.npos ||
                                 told.find("Surfaces beside a part") != told.npos;
        const double made = areaOf("sheet");
        type("(setq all (ssget \"_X\" '((0 . \"*LINE,CIRCLE,REGION\"))))\n"
             "(command \"_SCALE\" all \"\" '(3 3) 2)\n");
        EXPECT_NEAR(std::stod(result("(atof (cdr (assoc 1 (entget text))))")), size, 0.1) << replaced;
        EXPECT_NEAR(drawn == line ? size : areaOf("h"), size, 0.1) << replaced;
        EXPECT_NEAR(areaOf("sheet"), isSheetLeft ? sheet : 2 * made, 1e-6) << replaced;
        close();
    }
    newDrawing();
    type("OFFSET E N 1 \nEXTRUDE MO SO\n");
    cancel();
}

TEST_F(CarriedObjects, SymbolsTellOthersOfHiddenPartsOnlyWithAWord)
{
    type("-LAYER N SECRET\n\nLINE 0,0 1,0 \nCIRCLE 5,5 1\nCHPROP L\n\nLA SECRET\n\nCOPY L\n\n0,0 20,0 \n"
         "-BLOCK Door\n0,0 W -1,-1 9,9 \n-INSERT Door\n0,0 1 1 0\n-INSERT Door\n9,0 1 1 0\n");
    const std::string answers = "V R12 16\n", word = "off or frozen: 2";
    const struct {
        std::string steps;
        bool tells;
    } ways[] = {
        {"DXFOUT\n" + pathOf("part.dxf") + "\nO ALL  " + answers, true},
        {"DXFOUT\n" + pathOf("all.dxf") + "\n" + answers, false}, // all layers go along, as everybody knows
        {"-WBLOCK\n" + pathOf("part.dwg") + "\n\n0,0 ALL\n\nOOPS\n", true},
        {"COPYCLIP ALL\n\n", true},
        {"SELECT ALL\n\nCOPYCLIP P\n\n", true},
        {"COPYCLIP W 8,-1 99,9 \n", false}, // perhaps for this drawing, and nothing was said to stay out
    };
    for (const char* layers : {"F", "T"})
        for (const auto& way : ways) {
            type(std::string("-LAYER ") + layers + " SECRET\n\n");
            said();
            type(way.steps);
            EXPECT_EQ(hasSaid(word), way.tells && *layers == 'F') << layers << ": " << way.steps;
        }
}
