// Drawings of which only a part is opened.
#include <filesystem>

#include "database/partial_opening.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbViewportTableRecord.h"
#include "documents/ZrApDocImpManager.h"
#include "runtime/utf8.h"
#include "support/seen_colours.h"
#include "support/temporary_folder.h"
#include "variables/AbstractSysVar.h"

namespace
{

// file() puts the path together anew at each call. A test therefore sets name before saveDrawing,
// and one that changes extension later works on another file from then on.
class PartsOfDrawings : public DrawnObjects
{
protected:
    // Two layers, and a view of the left half.
    void saveDrawing()
    {
        type("-LAYER Make Walls\n\nLINE 1,1 3,1 \nLINE 7,1 9,1 \nCLAYER 0\nLINE 1,3 3,3 \n");
        inCommand([this] {
            const ZrDbObjectPointer<ZrDbViewTable> views(database()->tableId(SymbolKind::View),
                                                         ZrDb::kForWrite);
            auto* const view = new ZrDbViewTableRecord;
            view->setName(L"Left");
            // A square of 5 round 2.5,2.5 covers 0,0 to 5,5. So 2,1 on Walls and 2,3 on layer 0
            // lie in the view, while 8,1 on Walls lies outside; the tests tell the parts by these
            // three points.
            view->setCenterPoint({2.5, 2.5});
            view->setWidth(5);
            view->setHeight(5);
            views->add(view);
            view->close();
        });
        type("SAVEAS\n\n" + file() + "\n");
        close();
        newDrawing();
    }

    void openPart(const std::string& answers)
    {
        // This call just starts the opening. The view and then the layers are asked for on the
        // command line, so the answers have to come in that order, with an empty line to end the
        // layers.
        inApplication([this] {
            ZrApDocImpManager::zrDocMgrObj()->OpenDocumentFile(
                {.fileName = zr::fromUtf8(file()),
                 .isInteractive = true,
                 .partial = ZrApDocImpManager::kPartialFromCommandLine});
        });
        type(answers);
    }

    std::string file() const { return folder.path() + "/" + name + extension; }

    const TemporaryFolder folder;
    std::string name, extension = ".dwg";
};

TEST_F(PartsOfDrawings, ShowAViewAndLayersAndTakeInMoreLater)
{
    for (const char* const indexes : {"0", "3"}) {
        SCOPED_TRACE(indexes);
        name = indexes;
        type(std::string("INDEXCTL ") + indexes + "\n");
        saveDrawing();
        openPart("Left\nWalls\n\n");
        EXPECT_EQ(variable<int>(L"FULLOPEN"), 0);
        EXPECT_TRUE(isDrawnNear(2, 1));
        EXPECT_FALSE(isDrawnNear(8, 1)); // elsewhere
        EXPECT_FALSE(isDrawnNear(2, 3)); // on another layer
        ZrString reason;
        // While a part is open, INDEXCTL is read-only if the drawing was saved with 0, but not if
        // it was saved with 3.
        EXPECT_EQ(AbstractSysVar::isReadOnlySpecial(L"INDEXCTL", &reason), *indexes == '0');

        type("ERASE 2,1\n\nQSAVE\n-PARTIALOAD 0,0 5,5\n*\n");
        EXPECT_FALSE(isDrawnNear(2, 1));
        EXPECT_FALSE(isDrawnNear(8, 1));
        EXPECT_TRUE(isDrawnNear(2, 3));
        EXPECT_EQ(variable<int>(L"FULLOPEN"), 0);
        type("-PARTIALOAD View\n\n*\n");
        EXPECT_TRUE(isDrawnNear(8, 1));
        EXPECT_EQ(variable<int>(L"FULLOPEN"), 1);
        said();
        type("-PARTIALOAD\n");
        EXPECT_TRUE(hasSaid("All of the drawing is open"));

        close();
        newDrawing();
        type("OPEN\n" + file() + "\n"); // the file has kept what wasn't open
        EXPECT_FALSE(isDrawnNear(2, 1));
        EXPECT_TRUE(isDrawnNear(8, 1));
        EXPECT_TRUE(isDrawnNear(2, 3));
        newDrawing();
    }
}

TEST_F(PartsOfDrawings, KeepWhatTheRestNeeds)
{
    name = "plan";
    saveDrawing();
    openPart("\n0\n\n");
    EXPECT_TRUE(isDrawnNear(2, 3));
    // The walls aren't open here, yet their layer has to stay for the objects left in the file:
    // the line loaded afterwards at 8,1 must still name it.
    type("-LAYER Delete Walls\nNo\n\nU\n-PARTIALOAD View\n\n*\nLIST 8,1\n\n");
    EXPECT_TRUE(hasSaid("Layer: Walls"));
    cancel();
    close();
    newDrawing();
    const int documents = documentCount();
    openPart("\x1B"); // nothing is opened then
    EXPECT_EQ(documentCount(), documents);
}

TEST_F(PartsOfDrawings, SayWhatStaysOut)
{
    name = "plan";
    saveDrawing();
    openPart("\n0\n\n");
    type("-ATTEXT D\n" + folder.path() + "/list\n");
    EXPECT_TRUE(hasSaid("the part that isn't open"));
    type("-PARTIALOAD View\n\n*\nSELECT ALL \n");
    EXPECT_TRUE(hasSaid("3 found\n"));
    newDrawing();
}

// Whoever saves a part, or gives it away, would lose areas and lengths of what lies outside.
TEST_F(PartsOfDrawings, GoOnTellingOfWhatStaysOut)
{
    name = "plan";
    // The closed polyline is 2 wide and 1 high, so the field in the text gives its area as 2.00.
    // entlast still means the polyline when the text is put together, because making a layer adds
    // no entity.
    type("-LAYER Make Walls\n\nPLINE 1,5 3,5 3,6 1,6 C\n-LAYER Make Names\n\n"
         "(entmake (list '(0 . \"TEXT\") '(10 5 5 0) '(40 . 0.5) (cons 1 (strcat \"%<\\\\ZrObjProp "
         "Object(%<\\\\_ObjId \""
         " (cdr (assoc 5 (entget (entlast)))) \">%).Area \\\\f \\\"%lu2%pr2\\\">%\"))))\n");
    saveDrawing();
    openPart("\nNames\n\n");
    // With Names alone open, the polyline that the field measures is absent. Regenerating must
    // leave the last value in the text.
    type("REGENALL\n");
    said();
    type("LIST ALL\n\n");
    EXPECT_TRUE(hasSaid("Text: 2.00"));
    newDrawing();
}

TEST_F(PartsOfDrawings, KeepTheRestInExchangeFiles)
{
    name = "plan";
    saveDrawing();
    const auto expectWhole = [this](const std::string& path) {
        close();
        newDrawing();
        // The 9 comes from the end of the right wall and the 3 from the line on layer 0, so the
        // extents must be those of the whole drawing.
        type("OPEN\n" + path + "\nEXTMAX\n");
        EXPECT_TRUE(isDrawnNear(2, 3));
        EXPECT_TRUE(isDrawnNear(8, 1));
        EXPECT_TRUE(hasSaid("EXTMAX = 9.0000,3.0000"));
    };
    openPart("\n0\n\n");
    // From here on file() names the exchange file: DXFOUT writes it, and the second openPart and
    // QSAVE work on it.
    extension = ".dxf";
    type("DXFOUT\n" + file() + "\n\n");
    expectWhole(file());

    close();
    newDrawing();
    openPart("\n0\n\n");
    EXPECT_TRUE(isDrawnNear(2, 3));
    EXPECT_FALSE(isDrawnNear(8, 1));
    type("QSAVE\n");
    expectWhole(file());
    newDrawing();
}

} // namespace
