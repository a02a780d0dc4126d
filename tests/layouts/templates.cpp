// Layouts of other drawings.
#include "support/Drafting.h"
#include "support/file_dialog.h"
#include "support/pixels.h"

#include <cmath>
#include <filesystem>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbViewportTableRecord.h"
#include "files/exchange_files.h"
#include "layouts/CZrLayoutManager.h"
#include "runtime/utf8.h"
#include "support/temporary_folder.h"
#include "variables/system_variables.h"

namespace fs = std::filesystem;

// Takes layouts from one drawing into another, by -LAYOUT with Template and Saveas and by
// CZrLayoutManager, and checks what comes along and what stays behind. Most tests build a sheet,
// save it to the source file or a template, and go on in another drawing or read the written file
// back. They then look into the database for the copied layout and for what it needs, such as
// layers and views. Layouts opened there must be closed again before a command uses them.
struct LayoutTemplates : Drafting {
    const TemporaryFolder own;
    // Its value is made from the folder, and members are initialised in the order of their
    // declaration, so it has to stand behind own.
    const fs::path source = own / "sheets.dwg";
};

TEST_F(LayoutTemplates, BringTheirObjectsAndWhatTheseNeed)
{
    type("-LAYOUT _New Title\n-LAYOUT _Set Title\nERASE ALL \n-LAYER _Make Frames \n\nLINE 10,10 90,10 \n");
    type("ANNOALLVISIBLE 0\n-PAGESETUP PNG\n\n_L\nN\n_E\n1=5\n3,4\n\nY\n\n");
    type("SAVEAS\n\n" + source.string() + "\nNEW\n\n");
    this->said();
    // "?" lists the layouts and "Nobody's" finds none, after which the prompt must come again for
    // the last answer.
    type("-LAYOUT _Template " + source.string() + "\n?\nNobody's\nT*,Layout1\n");
    // From here on the name means this string, so the method is called through this.
    const std::string said = this->said();
    EXPECT_NE(said.find("Title"), std::string::npos);

    ZrDbObjectId layer;
    EXPECT_EQ(SymUtil::getSymbolId(SymUtil::kLayer, L"Frames", layer, curDwg), Zorv::eOk) << said;
    // The new drawing has a Layout1 already, so the copy gets a number instead of replacing it.
    ZrDbLayout* const copy = zrdbLayoutManager()->findLayoutNamed(L"Layout1 (2)", curDwg);
    EXPECT_TRUE(copy);
    if (copy)
        copy->close();
    ZrDbObjectId taken;
    inCommand([&] {
        CZrLayoutManager& manager = *CZrLayoutManager::instance();
        EXPECT_EQ(manager.createLayoutFromTemplate(L"Cover", taken, source.wstring().c_str(), L"Title"),
                  Zorv::eOk);
        // The name is taken by now, so the same call must fail. The check of the id afterwards
        // shows that it still leads to the first copy.
        EXPECT_NE(manager.createLayoutFromTemplate(L"Cover", taken, source.wstring().c_str(), L"Title"),
                  Zorv::eOk);
    });
    EXPECT_EQ(ZrDbObjectPointer<ZrDbLayout>(taken)->getLayoutName(), ZrString(L"Cover"));
    // The window crosses the line alone. One object found means that the viewport of the sheet
    // itself isn't offered for erasing.
    type("-LAYOUT _Set Title\nERASE W 5,5 95,15 \n"); // not the sheet itself
    EXPECT_NE(this->said().find("1 found"), std::string::npos);
    ZrDbLayout* const title = zrdbLayoutManager()->findLayoutNamed(L"Title", curDwg);
    ASSERT_TRUE(title);
    EXPECT_EQ(title->getPlotCfgName(), L"PNG.pc3");
    EXPECT_FALSE(title->annoAllVisible());
    title->close();
    fs::remove(source);
}

// Page setups know it by its name alone.
TEST_F(LayoutTemplates, BringTheViewThatTheyPrint)
{
    // Follows the name in the page setup to the view of that name in the current drawing. It gives
    // the name with the rounded height, as "Head 2", or "gone" where no view has it.
    const auto printed = [](const wchar_t* sheet) {
        ZrDbLayout* const layout = zrdbLayoutManager()->findLayoutNamed(sheet, curDwg);
        const ZrString name = layout->getPlotViewName();
        layout->close();
        ZrDbObjectId id;
        SymUtil::getSymbolId(SymUtil::kView, name, id, curDwg);
        const ZrDbObjectPointer<ZrDbViewTableRecord> view(id);
        return view ? zr::toUtf8(name) + " " + std::to_string(std::lround(view->height())) : "gone";
    };
    newDrawing();
    // The view is saved at a height of 2, and ZOOM E then changes the display, so the two can't be
    // mistaken for each other.
    type("-LAYOUT _Set Layout1\nLINE 1,1 2,1 \nZOOM C 1.5,1 2\n-VIEW S Head\nZOOM E\n"
         "-PAGESETUP DWG To PDF.pc3\n\n\n\n\nV\nHead\nF\n\n\n\n\n");
    EXPECT_EQ(printed(L"Layout1"), "Head 2") << said();
    type("RENAME V\nHead\nTitle\n");
    EXPECT_EQ(printed(L"Layout1"), "Title 2");
    // The new drawing gets a view Title of its own with a height of 9. If the copied sheet merely
    // kept the name, it would print that one.
    type("SAVEAS\n\n" + source.string() + "\nNEW\n\n-LAYOUT _Set Layout1\nZOOM C 5,5 9\n-VIEW S Title\n");
    type("-LAYOUT _Template " + source.string() + "\nLayout1\n");
    EXPECT_EQ(printed(L"Layout1 (2)"), "Title (2) 2") << "this drawing's own shows something else";
}

TEST_F(LayoutTemplates, AreSoughtBesideTheDrawingWhereThereAreNone)
{
    type("SAVEAS\n\n" + source.string() + "\n");
    FileDialog dialog;
    dialog.answer = source.wstring().c_str();
    // The dialog comes only while FILEDIA is 1, so the script turns it on for this one command and
    // off again.
    type("FILEDIA 1\n-LAYOUT _Template\nLayout1\nFILEDIA 0\n");
    EXPECT_TRUE(zr::toUtf8(dialog.folder).starts_with(own.path())) << zr::toUtf8(dialog.folder) << said();
}

TEST_F(LayoutTemplates, AreWrittenWithoutTheModelAndOtherSheets)
{
    // replace_extension changes the path it is called on, so it works on a copy of source.
    const fs::path target = fs::path(source).replace_extension(".dwt");
    newDrawing();
    type("LINE 0,0 5,0 \n-LAYOUT _New Title\n-LAYOUT _Set Title\nERASE ALL \nLINE 10,10 90,10 \n");
    type("-LAYOUT _SAveas Title\n" + target.string() + "\n");
    const std::unique_ptr<ZrDbDatabase> written = readDrawing(target.wstring().c_str());
    ASSERT_TRUE(written) << said();
    EXPECT_EQ(zrdbLayoutManager()->countLayouts(written.get()), 2) << "the model's counts";
    // Walks through the objects of a block and counts them, as the model must be empty and the
    // sheet must not be.
    const auto count = [](ZrDbObjectId block) {
        int found = 0;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(block); walk.currentStub(); walk.nextStub())
            ++found;
        return found;
    };
    EXPECT_EQ(count(written->modelSpaceId()), 0);
    ZrDbLayout* const title = zrdbLayoutManager()->findLayoutNamed(L"Title", written.get());
    ASSERT_TRUE(title);
    const ZrDbObjectId sheet = title->getBlockTableRecordId();
    title->close();
    EXPECT_GE(count(sheet), 1);
    fs::remove(target);
}

// A new drawing has letters for inches, and sheets that were never shown get a first viewport.
TEST_F(LayoutTemplates, LookAsTheirSheetDid)
{
    const fs::path target = fs::path(source).replace_extension(".dwt");
    // Set before the new drawing, as it decides by which units that one starts. It is put back at
    // the end.
    type("MEASUREINIT 1\n");
    newDrawing();
    type("CTAB Layout1\nERASE ALL \n(entmake '((0 . \"TABLE\") (67 . 1) (10 20 150 0) (91 . 2) (92 . 1) (280 "
         ". 1) "
         "(142 . 90.0) (171 . 1) (1 . \"Sheet\") (171 . 1) (1 . \"12\")))\n");
    // Taken before the layout is written, to be held against the same sheet in the opened
    // template.
    const Imvel::Image sheet = picture();
    type("-LAYOUT _SAveas Layout1\n" + target.string() + "\n");
    EXPECT_FALSE(hasSaid("as this drawing has it"));
    type("OPEN\n" + target.string() + "\nCTAB Layout1\n");
    // So many pixels may differ by rounding; a table with letters of another size would go beyond
    // that.
    constexpr int rounding = 150;
    EXPECT_LT(differentPixels(picture(), sheet), rounding) << said();
    type("MEASUREINIT 0\n");
    fs::remove(target);
}
