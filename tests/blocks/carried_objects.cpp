// What belongs to an object goes with it, whichever way it is carried.
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbViewport.h"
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
    std::string looksInViewport()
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
            SymUtil::getSymbolId(SymUtil::kLayer, name, id, database());
            return id;
        };
        const ZrDbObjectPointer<ZrDbLayerTableRecord> pale(layer(L"PALE"));
        bool isPale = false;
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
    };
    for (const auto& way : ways) {
        newDrawing();
        drawScene();
        type(way.steps);
        EXPECT_EQ(whatCame(), "(12.5 7.5 \"GROUP\" \"cut\")") << way.name;
        close();
    }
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
        type("-LAYER N PALE,HIDDEN\n\nCTAB Layout1\nERASE ALL\n\nCIRCLE 5,4 2\nMVIEW O L\nMSPACE\n");
        type("VPLAYER C 8 PALE\n\nF HIDDEN\n\n\nPSPACE\n");
        type(way.steps);
        EXPECT_EQ(looksInViewport(), "pale hidden round") << way.name;
        while (documentCount() > 1)
            close();
    }
}
