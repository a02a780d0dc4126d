#include <filesystem>

#include "modules/commands/command_state.h"
#include "modules/commands/editing_services.h"
#include "support/CurveDrafting.h"
#include "support/Net.h"
#include "support/own_home.h"

#include "blocks/block_dialogs.h"
#include "blocks/insertion.h"
#include "commandloop/editing_services.h"
#include "commandtable/core_commands.h"
#include "database/classic_lists.h"
#include "database/classic_print.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbGeoData.h"
#include "database/ZrDbXrecord.h"
#include "registry/command_registry.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "runtime/ZrRxDictionary.h"
#include "throat/exported_lookup.h"

class Inserting : public CurveDrafting
{
protected:
    void SetUp() override
    {
        CurveDrafting::SetUp();
        newDrawing();
        // -BLOCK uses the line up, so a test begins with the definition alone and nothing drawn.
        type("LINE\n0,0\n2,0\n\n-BLOCK\nA\n0,0\nL\n\n");
    }

    void changeBlock(const std::function<void(ZrDbBlockTableRecord&)>& change)
    {
        // A is looked up in the current drawing at each call, so after newDrawing() something must
        // have brought an A in first. The temporary pointer keeps the record open for writing just
        // while change runs.
        inCommand([&] {
            ZrDbObjectId id;
            ZrDbSymbolUtilities::getBlockId(id, L"A", database());
            change(*ZrDbObjectPointer<ZrDbBlockTableRecord>(id, ZrDb::kForWrite));
        });
    }

    std::string placed() // what stands there once all is taken apart; then it is gone
    {
        // One EXPLODE opens one level. What lies in a block within a block needs another EXPLODE
        // before this call, or its reference shows as a blank line.
        type("EXPLODE\nALL\n\n");
        const std::string lines = drawn();
        type("ERASE\nALL\n\n");
        return lines;
    }
};

TEST_F(Inserting, AsksWhatTheBlockAllows)
{
    const struct {
        const char* typed;
        const char* drawn;
    } cases[] = {
        {"-INSERT\nA\n5,5\n3\n90\n", "line 5,5 5,11\n"},
        {"-INSERT\nA\n5,5\n8,9\n0\n", "line 5,5 15,5\n"},        // as far as the point
        {"-INSERT\nA\n5,5\n2,1\n0\n", "line 5,5 -5,5\n"},        // to the lower left: turned over
        {"-INSERT\nA\nPR\n90\nS\n2\n5,5\n\n", "line 5,5 9,5\n"}, // the angle was only shown
    };
    changeBlock([](ZrDbBlockTableRecord& block) { block.setBlockScaling(ZrDbBlockTableRecord::kUniform); });
    for (const auto& [typed, expected] : cases) {
        type(typed);
        EXPECT_EQ(prompt(), "Command: ") << typed;
        EXPECT_EQ(placed(), expected) << typed;
    }
    changeBlock([](ZrDbBlockTableRecord& block) { block.setBlockScaling(ZrDbBlockTableRecord::kAny); });
    // With free scaling the corner 8,9 gives X = 3 and Y = 4 separately, and 7 answers the
    // question for Z.
    type("-INSERT\nA\n\n5,5\nXYZ\n8,9\n7\n"); // no point was given first; then a corner
    EXPECT_EQ(prompt(), "Angle <0>: ");
    type("0\nLIST\nALL\n\n");
    EXPECT_TRUE(hasSaid("X=3.0000  Y=4.0000  Z=7.0000"));
    type("ERASE\nALL\n\n");
    changeBlock([](ZrDbBlockTableRecord& block) {
        block.setBlockScaling(ZrDbBlockTableRecord::kUniform);
        block.setExplodable(false);
    });
    // The star asks for loose parts, which this block forbids. Y accepts a whole reference
    // instead, and EXPLODE leaves it as it is, so drawn() has one blank line. N ends the command.
    type("-INSERT\n*A\nY\n5,5\n1\n0\nEXPLODE\nALL\n\n"); // as a whole after all
    EXPECT_EQ(drawn(), "\n");
    type("ERASE\nALL\n\n-INSERT\n*A\nN\n");
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(Inserting, KeepsWhatASymbolIsInItsFile)
{
    constexpr const wchar_t *program = L"PRICES", *key = L"DELIVERY";
    constexpr int programName = 1001, text = 1000, days = 70;
    changeBlock([&](ZrDbBlockTableRecord& block) {
        block.setBlockScaling(ZrDbBlockTableRecord::kUniform);
        block.setExplodable(false);
        block.setComments(L"closes the pipe");
        // The program's name has to be registered in the drawing before extended data can be
        // stored under it.
        block.database()->registerApp(program);
        block.setXData(ValueList(zrutBuildList(programName, program, text, L"40", 0)).get());
        auto record = std::make_unique<ZrDbXrecord>();
        record->setFromRbChain(ValueList(zrutBuildList(days, 14, 0)).get());
        // Once attached, the record belongs to the drawing, so the pointer lets go of it and it is
        // only closed. If attaching fails, the unique_ptr still deletes it.
        if (zrdbAttach(&block, key, record.get()) == Zorv::eOk)
            record.release()->close();
        // The dictionary with a record inside shows whether the copy goes deeper than the objects
        // attached directly to the block.
        auto* const terms = new ZrDbDictionary;
        ASSERT_EQ(zrdbAttach(&block, L"TERMS", terms), Zorv::eOk);
        auto* const refund = new ZrDbXrecord;
        ZrDbObjectId id;
        ASSERT_EQ(terms->setAt(L"REFUND", refund, id), Zorv::eOk);
        refund->close();
        terms->close();
    });
    const std::string file = ownHome.folder + "/A.dwg";
    type("-WBLOCK\n" + file + "\nA\n");
    const std::string insert = "-INSERT\nA=" + file + "\n5,5\n1\n0\n"; // asks for one factor
    const std::string replace = "-INSERT\nA=" + file + "\nY\n5,5\n1\n0\n";
    // Three ways lead the block into an empty drawing: from its file, from the file again over the
    // block already there, and as an external reference that is then bound. The reference is asked
    // for two factors, the inserted block for one.
    for (const std::string& typed :
         {insert, insert + replace, "-XREF\nA\n" + file + "\n5,5\n1\n1\n0\n-XREF\nB\nA\n"}) {
        newDrawing();
        type(typed);
        // Back at the command prompt, the number of answers was right, which already tells that
        // uniform scaling came along.
        EXPECT_EQ(prompt(), "Command: ") << typed;
        changeBlock([&](const ZrDbBlockTableRecord& block) {
            EXPECT_FALSE(block.explodable()) << typed;
            EXPECT_EQ(block.blockScaling(), ZrDbBlockTableRecord::kUniform) << typed;
            EXPECT_EQ(block.comments(), L"closes the pipe") << typed;
            EXPECT_TRUE(ValueList(block.xData(program))) << typed;
            const ZrDbObjectPointer<ZrDbXrecord> record(zrdbAttached(&block, key));
            const ValueList delivery(record ? record->rbChain() : nullptr);
            EXPECT_TRUE(delivery && delivery->value.shortValue == 14) << typed;
            const ZrDbObjectPointer<ZrDbDictionary> terms(zrdbAttached(&block, L"TERMS"));
            ZrDbObjectId back;
            EXPECT_TRUE(terms && terms->getAt(L"REFUND", back) == Zorv::eOk) << typed;
        });
    }
}

// Surveyors count from north with the clock: what is typed, shown and listed is the same direction.
TEST_F(Inserting, CountsAnglesAsTheDrawingDoes)
{
    // Zero now points north and angles grow clockwise, so 90 is east, the way the line was drawn.
    // The second session shows the angle with a point three units east instead of a number.
    type("ANGBASE 90\nANGDIR 1\n");
    for (const char* const typed : {"-INSERT\nA\n5,5\n1\n1\n90\n", "-INSERT\nA\n5,5\n1\n1\n@3<90\n",
                                    "-INSERT\nA\nR\n90\n5,5\n1\n1\n"}) {
        type(typed);
        EXPECT_EQ(placed(), "line 5,5 7,5\n") << typed;
    }
    type("-INSERT\nA\n5,5\n1\n1\n");
    EXPECT_EQ(prompt(), "Angle <90>: ");
    type("\n");
    EXPECT_EQ(placed(), "line 5,5 7,5\n") << "as it was drawn";
    type("ANGDIR 0\nANGBASE 0\n");
}

TEST_F(Inserting, CountsFactorsInTheUnitsOfTheBlock)
{
    constexpr int millimetres = 4, centimetres = 5;
    set(L"INSUNITS", millimetres);
    // A centimetre is ten millimetres, so the line of 2 becomes 20 long and ends at 21. A typed
    // factor multiplies this: 2 gives 40 and an end at 41.
    changeBlock([](ZrDbBlockTableRecord& block) { block.setBlockInsertUnits(centimetres); });
    type("-INSERT\nA\n1,1\n\n\n\n");
    EXPECT_TRUE(hasSaid("Centimeters   Factor: 10\n"));
    EXPECT_EQ(placed(), "line 1,1 21,1\n");
    // From 1,1 to 4,2 is 3 across, so the line is 6 long. The factor of 10 isn't applied on top of
    // a corner.
    type("-INSERT\nA\n1,1\n4,2\n\n"); // what was shown in the drawing counts there
    EXPECT_EQ(placed(), "line 1,1 7,1\n");
    type("-INSERT\nA\n1,1\n1e-11\n2\n\n\n");
    EXPECT_TRUE(hasSaid("No factor can be 0"));
    EXPECT_EQ(placed(), "line 1,1 41,1\n");
}

// As LIST does, and what is turned by ROTATE.
TEST_F(Inserting, TellsAnglesFromZeroOn)
{
    // In the turned coordinate system 240 + 120 make a full circle, which must be stored as 0 and
    // not as 360. The quotes in the expected text keep "0" from matching the end of a longer
    // number.
    for (const auto& [typed, angle] : {std::pair("-INSERT\nA\n1,1\n\n\n240\n", "\"240\""),
                                       {"UCS Z 240\n-INSERT\nA\n1,1\n\n\n120\n", "\"0\""}}) {
        type(typed);
        said();
        type("(rtos (* 180 (/ (cdr (assoc 50 (entget (entlast)))) pi)) 2 0)\n");
        EXPECT_TRUE(hasSaid(angle)) << typed;
    }
}

// Numbers come from the plan that is inserted. Meanwhile it hangs where the pointer was.
TEST_F(Inserting, TakesTypedPlacesOnTheBlockWhereverThePointerRests)
{
    constexpr int millimetres = 4, centimetres = 5;
    set(L"INSUNITS", millimetres);
    // With the origin at 1,0 and ten millimetres to the centimetre, the line reaches 10 to each
    // side of the base point.
    changeBlock([](ZrDbBlockTableRecord& block) {
        block.setBlockInsertUnits(centimetres);
        block.setOrigin({1, 0, 0});
    });
    for (const double pointer : {2.0, 5.0})
        for (const char* const end : {"2,0", "@10,0"}) {
            // Both answers mean the right end: 2,0 in the block's own coordinates, or 10 drawing
            // units from its origin. That end lands on 30,5, so the line starts at 10,5 wherever
            // the pointer was.
            type("-INSERT\nA\n");
            moveTo(pointer, 2);
            type("B\n" + std::string(end) + "\n30,5\n\n\n\n");
            EXPECT_EQ(placed(), "line 10,5 30,5\n") << end << " from " << pointer;
        }
    changeBlock([](ZrDbBlockTableRecord& block) { block.setBlockInsertUnits(millimetres); });
    type("-INSERT\nA\n");
    // The origin 1,0 hangs at 5,2 and the factor is 1 now, so the line shows from 4,2 to 6,2. The
    // click at 6,2 therefore takes its right end as the base point.
    moveTo(5, 2);
    type("B\n_END\n");
    clickAt(6, 2);
    type("30,5\n\n\n\n");
    EXPECT_EQ(placed(), "line 28,5 30,5\n") << "clicked where it hangs";
}

TEST_F(Inserting, KeepsWhatWasPlacedBeforeACancel)
{
    type("MINSERT\nA\nE\nY\n1,1\n\n\n\n2\n3\n4\n5\n"); // rows and columns can't be exploded
    EXPECT_EQ(drawn(), "3 columns, 5 apart, 2 rows, 4 apart\n");
    type("LIST\nALL\n\n");
    EXPECT_TRUE(hasSaid("Row spacing: 4"));
    type("ERASE\nALL\n\n");
    type("-INSERT\nA\nRE\nY\nN\nN\n1,1\n\n\n\n");
    // The cancel ends the repetition while it waits for another place; the reference already
    // finished must survive.
    cancel();
    EXPECT_EQ(placed(), "line 1,1 3,1\n");

    type("ATTDEF\n\nT\nText\nab\n1,1\n1\n0\n-BLOCK\nB\n1,1\nALL\n\n-INSERT\nB\n3,3\n\n\n\n");
    EXPECT_EQ(drawn(), "\n"); // the user sees it while the texts are asked for
    // The reference is in the drawing before its text is answered, so a cancel has to take it out
    // again. INSNAME still holds A, since B was never finished.
    cancel();
    EXPECT_EQ(drawn(), "");
    EXPECT_EQ(variable<std::string>(L"INSNAME"), "A");
}

TEST_F(Inserting, UndoBringsTheBlockBack)
{
    const std::string folder = ownHome.folder;
    type("CIRCLE\n0,0\n1\n-WBLOCK\n" + folder + "/wheel\n\n0,0\nALL\n\n-INSERT\nA\n5,5\n\n\n\n");
    const Imvel::Image line = picture();
    type("-INSERT\nA=" + folder + "/wheel\nY\n");
    // Y has already replaced the definition, so the reference placed earlier shows the circle
    // although nothing new was inserted. One U must undo that, too.
    cancel();
    EXPECT_NE(picture(), line);
    type("U\n");
    EXPECT_EQ(picture(), line);
    EXPECT_EQ(placed(), "line 5,5 7,5\n");
}

TEST_F(Inserting, OffersARenamedBlockByItsNewName)
{
    // The empty answer takes the name offered, which has to follow RENAME from A to Beam.
    type("-INSERT\nA\n5,5\n\n\n\nERASE L \nRENAME B\nA\nBeam\n-INSERT\n\n7,7\n\n\n\n");
    EXPECT_EQ(placed(), "line 7,7 9,7\n") << said();
}

TEST_F(Inserting, KnowsFilesFromBlocks)
{
    const std::string file = ownHome.folder + "/hub";
    type("CIRCLE\n0,0\n1\n-WBLOCK\n" + file + "\n\n0,0\nALL\n\n");
    type("LINE\n0,0\n2,0\n\n-BLOCK\nHub\n0,0\nL\n\n");
    // The star with a path reads the file, although the drawing has its own Hub. Without the star
    // the drawing's block wins, whatever the case of its letters, and a message says so.
    type("-INSERT\n*" + file + ".dwg\n5,5\n1\n0\n");
    EXPECT_EQ(drawn(), "circle 5,5 r1\n");
    type("ERASE\nALL\n\n-INSERT\n" + file + ".dwg\n5,5\n\n\n\n");
    EXPECT_TRUE(hasSaid("own block \"hub\""));
    EXPECT_EQ(placed(), "line 5,5 7,5\n");
    type("-INSERT\nHub=" + file + ".dwg\nY\n5,5\n\n\n\n");
    EXPECT_EQ(placed(), "circle 5,5 r1\n") << "it replaces the block";
    Net net;
    net.copy = file + ".dwg";
    // The block is named after the last part of the address without its ending.
    type("-INSERT\nhttps://parts/rim.dwg\n5,5\n\n\n\n");
    EXPECT_EQ(variable<std::string>(L"INSNAME"), "rim");
    EXPECT_EQ(placed(), "circle 5,5 r1\n");
    std::ofstream(file + "less.dwg") << "no drawing";
    type("-INSERT\n" + file + "less.dwg\n");
    EXPECT_TRUE(hasSaid("It is no drawing"));
    // The second -INSERT finds Wheel only if the blanks around the sign were dropped from the
    // name.
    type("-INSERT\nWheel = " + file + "\n1,1\n\n\n\n-INSERT\nWheel\n5,5\n\n\n\n"); // blanks are no names
    EXPECT_EQ(placed(), "circle 1,1 r1\ncircle 5,5 r1\n");

    type("SAVEAS\n\n" + ownHome.folder + "/plan\n"); // names of files may hold the sign, too
    std::filesystem::copy_file(file + ".dwg", ownHome.folder + "/size=5.dwg");
    type("-WBLOCK\n" + ownHome.folder + "/5\nHub\n-INSERT\nsize=5.dwg\n3,3\n\n\n\n");
    EXPECT_NE(placed().find("circle 3,3"), std::string::npos) << said();
}

TEST_F(Inserting, TakesFilesThatShowABlockOfTheirOwnName)
{
    const std::string file = ownHome.folder + "/loop";
    // The saved drawing shows a reference to Loop and is itself called loop, so the file and the
    // block inside it claim the same name.
    type("CIRCLE 0,0 1\n-BLOCK Loop\n0,0 L \n-INSERT Loop\n0,0 1 1 0\nSAVEAS\n\n" + file + ".dwg\n");
    for (const char* ending : {".dwg", ""}) {
        newDrawing();
        type("-INSERT\n" + file + ending + "\n5,5\n\n\n\n");
        EXPECT_EQ(variable<std::string>(L"INSNAME"), "loop") << ending;
        // This opens the block made from the file, and placed() opens Loop inside it. The circle
        // appears only if the two were kept apart.
        type("EXPLODE L \n");
        EXPECT_EQ(placed(), "circle 5,5 r1\n") << ending;
    }
}

TEST_F(Inserting, BringsAllSymbolsOfALibrary)
{
    const std::string file = ownHome.folder + "/library.dwg";
    // PANEL is made from the reference to LAMP, so the library has one block nested in another and
    // nothing drawn in model space.
    type("CIRCLE 0,0 1\n-BLOCK LAMP\n0,0 L \n-INSERT LAMP\n0,0 1 1 0\n-BLOCK PANEL\n0,0 L \n");
    type("SAVEAS\n\n" + file + "\n");
    newDrawing();
    type("-INSERT " + file + "\n");
    // The cancel comes at the question for a place. The definitions have been copied by then and
    // must stay.
    cancel();                                         // nobody wants it as a whole
    type("-INSERT PANEL\n5,5 1 1 0\nEXPLODE ALL \n"); // there is a lamp in it
    EXPECT_EQ(placed(), "circle 5,5 r1\n");
    close();
}

TEST_F(Inserting, AsksForTextsTwiceWhereTheyAreToBeVerified)
{
    type("ATTDEF\nV\n\nT\nText\nab\n1,1\n1\n0\n");
    // The typed code comes back as é in the second question, where it is the default. Only the
    // second answer, c d, ends up in the reference, blank included.
    type("-BLOCK\nB\n1,1\nALL\n\n-INSERT\nB\n3,3\n\n\n\n\\U+00e9\n");
    EXPECT_EQ(prompt(), "Text <é>: ");
    type("c d\n");
    said();
    type("LIST\nALL\n\n");
    EXPECT_TRUE(hasSaid("c d"));
    set(L"ATTREQ", 0);
    type("-INSERT\nB\n3,3\n\n\n\n");
    EXPECT_EQ(prompt(), "Command: ");
    set(L"ATTREQ", 1);
    set(L"AFLAGS", 0);
}

TEST_F(Inserting, TakesWhatADropHasFixed)
{
    using namespace InsertPrompt;
    // The drop fixes block, place 3,4, factor 2 and a quarter turn; the bits in prompts say what
    // is still asked for. unzap_drginsert makes the command known before each use, and after the
    // last one it is unknown again.
    const auto drop = [this](const char* typed, const wchar_t* block, const wchar_t* file, unsigned prompts) {
        inCommand([=] {
            drgpreset(block, file, {3, 4, 0}, {2, 2, 2}, M_PI / 2, prompts);
            unzap_drginsert(0);
        });
        type(std::string("DRGINSERT\n") + typed);
        EXPECT_EQ(prompt(), "Command: ") << typed;
    };
    const std::string folder = ownHome.folder;
    type("CIRCLE\n0,0\n1\n-WBLOCK\n" + folder + "/disk\n\n0,0\nALL\n\n");

    // The line of 2 is doubled and stands upright, so it runs from 1,1 to 1,5. With Angle alone
    // the place stays 3,4 and the typed 0 lays the line flat.
    drop("1,1\n", L"A", L"", Place);
    EXPECT_EQ(placed(), "line 1,1 1,5\n");
    drop("0\n", L"A", L"", Angle);
    EXPECT_EQ(placed(), "line 3,4 7,4\n");
    // InPieces leaves lines instead of references, so drawn() shows them without an EXPLODE. The
    // empty answer ends the repetition.
    drop("1,1\n2,2\n\n", L"A", L"", Place | Repeat | InPieces);
    EXPECT_EQ(drawn(), "line 1,1 1,5\nline 2,2 2,6\n");
    type("ERASE\nALL\n\n");
    drop("2,2\n", L"disk", std::wstring(folder.begin(), folder.end()).append(L"/disk.dwg").c_str(), Place);
    EXPECT_EQ(placed(), "circle 2,2 r2\n");

    type("DRGINSERT\n"); // only after a drop
    EXPECT_TRUE(hasSaid("Unknown command \"DRGINSERT\""));
}

TEST_F(Inserting, ShowsBlocksOfExtremeSizeInAViewThatFits)
{
    type("ZOOM\nC\n0,0\n10\n");
    set(L"JIGZOOMMAX", 50);
    set(L"JIGZOOMMIN", 10);
    // A block 0.2 wide needs a view of 2 to fill 10 percent. The first point changes the view and
    // is then asked for again, which is why 0,0 is typed twice.
    type("-INSERT\nA\nS\n0.1\n0,0\n"); // 2 percent of the view
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 2, 1e-6);
    type("0,0\n\n");
    EXPECT_EQ(prompt(), "Command: ");
    // Here the block is 200 wide, and 50 percent of the view makes that 400.
    type("-INSERT\nA\nS\n100\n0,0\n0,0\n\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 400, 1e-6);
    set(L"JIGZOOMMIN", 0);
    set(L"JIGZOOMMAX", 0);
}

// It is drawn once and then moved, so whatever changes its look has to draw it anew.
TEST_F(Inserting, ShowsTheBlockWhereThePointerIs)
{
    set(L"CURSORTYPE", 1); // no crosshair
    const auto expectLine = [&](double length) {
        // Pixels are worked out at each call, so they fit the view as it is after a zoom.
        const Pixel end = pixelAt(3 + length, 2);
        // The last of the three places is where the line must be. The others are at different
        // heights, so remains there would spread the changed pixels over more rows.
        for (const Pixel before : {pixelAt(-1, 1), pixelAt(1, 4), pixelAt(3, 2)})
            move(before);
        const Imvel::Image shown = picture();
        cancel();
        const Imvel::Image empty = picture();
        // The bounds start inside out: if nothing differs, left stays at the picture's width and
        // the check for it fails.
        int left = shown.width(), right = 0, low = 0, top = shown.height();
        for (int y = 0; y < shown.height(); ++y)
            for (int x = 0; x < shown.width(); ++x)
                if (shown.row(y)[x] != empty.row(y)[x]) {
                    left = std::min(left, x), right = std::max(right, x);
                    top = std::min(top, y), low = std::max(low, y);
                }
        EXPECT_NEAR(left, pixelAt(3, 2).x, 2) << length;
        EXPECT_NEAR(right, end.x, 2) << length;
        EXPECT_LE(low - top, 2) << length << ": nothing is left at other places";
    };
    type("-INSERT\nA\n");
    expectLine(2);
    type("-INSERT\nA\n");
    moveTo(1, 1);
    type("S\n0.5\n");
    expectLine(1);
    type("-INSERT\nA\n");
    moveTo(1, 1);
    // The zoom comes while the block hangs at the pointer. It covers half as many pixels
    // afterwards, so an image kept from before would be too long.
    type("'ZOOM\n0.5x\n");
    expectLine(2);
}

TEST_F(Inserting, ShowsTextsAsReferencesFillThem)
{
    type("ERASE\nALL\n\nATTDEF\n\nPATTERN\nText\nab\n4,4\n1\n0\n-BLOCK\nB\n4,4\nALL\n\n");
    const Imvel::Image empty = picture();
    type("-INSERT\nB\n4,4\n\n\n\nab\n");
    const Imvel::Image filled = picture();
    // Plain text with the same place, height and content is the measure for the filled reference.
    type("ERASE\nALL\n\nTEXT\n4,4\n1\n0\nab\n\n");
    EXPECT_EQ(picture(), filled); // the pattern's name isn't there
    type("ERASE\nALL\n\n-INSERT\nB\n4,4\n\n\n\nab\nATTDISP\nOFF\n");
    EXPECT_EQ(picture(), empty);
    type("ATTDISP\nN\n");
    EXPECT_EQ(picture(), filled);
}

TEST_F(Inserting, MakesBlocksOfObjectsThatStayOrAreReplaced)
{
    type("CIRCLE\n3,3\n1\n-BLOCK\nB\nM\nR\n3,3\nALL\n\n");
    EXPECT_EQ(drawn(), "circle 3,3 r1\n");
    // R left the circle as it was, and C puts a reference in its place, which gives the same
    // circle once exploded.
    type("-BLOCK\nC\nM\nC\n3,3\nALL\n\n");
    EXPECT_EQ(drawn(), "\n"); // one reference
    EXPECT_EQ(placed(), "circle 3,3 r1\n");

    const std::string folder = ownHome.folder;
    type("LINE\n3,3\n4,3\n\n-WBLOCK\n" + folder + "/part\n\nM\nC\n3,3\nALL\n\n");
    EXPECT_EQ(placed(), "line 3,3 4,3\n");
    // The quarter turn takes x,y to -y,x, so 3,3 and 4,3 become -3,3 and -3,4 in the world.
    type("UCS\nZ\n90\nLINE\n3,3\n4,3\n\n-WBLOCK\n" + folder + "/turned\n\n0,0\nALL\n\nUCS\n\n");
    EXPECT_EQ(placed(), "line -3,3 -3,4\n") << "the file holds places in the world";
    set(L"BLOCKCREATEMODE", 2);
    set(L"WBLOCKCREATEMODE", 2);
}

TEST_F(Inserting, AsksForTextsInTheOrderOfTheirPicking)
{
    type("ATTDEF\n\nFIRST\n\na\n1,1\n1\n0\nATTDEF\n\nSECOND\n\nb\n1,3\n1\n0\nLINE\n5,5\n6,5\n\n");
    // L takes the line, the first window holds SECOND alone and the next one FIRST, so the picking
    // reverses the order of drawing.
    type("-BLOCK\nB\n0,0\nL\nC\n0,2.5\n2,3.5\nC\n0,0\n2,1.5\n\n-INSERT\nB\n0,0\n\n\n\n");
    EXPECT_EQ(prompt(), "SECOND <b>: ");
}

TEST_F(Inserting, IsTakenBackByExplode)
{
    type("-INSERT\nA\n1,1\n2\n1\n0\nSOLID\n0,0\n5,0\n0,5\n5,5\n\n");
    const Imvel::Image covered = picture();
    // R and L take the solid out of the selection. The parts are new objects and would cover it if
    // they didn't inherit the block's place in the drawing order.
    type("EXPLODE\nALL\nR\nL\n\n"); // all but the solid
    EXPECT_EQ(picture(), covered);  // the solid still lies above
    type("ERASE\nP\n\n");           // the parts
    EXPECT_EQ(drawn(), "solid 0,0 5,0 0,5 5,5\n");

    set(L"EXPLMODE", 0);
    // The factors 2 and 1 differ, and with EXPLMODE 0 such a reference stays whole.
    type("ERASE\nALL\n\n-INSERT\nA\n1,1\n2\n1\n0\nEXPLODE\nALL\n\n");
    EXPECT_TRUE(hasSaid("Objects that can't be exploded: 1"));
    set(L"EXPLMODE", 1);
    EXPECT_EQ(placed(), "line 1,1 5,1\n");
}

TEST_F(Inserting, TakesTheBlockInsideAndItsTextsOutOfAWrapper)
{
    type("ATTDEF\n\nT\n\nab\n1,1\n1\n0\n-BLOCK\nINNER\n1,1\nL\n\n-INSERT\nINNER\n0,0\n\n\n\nown\n-"
         "BLOCK\nOUTER\n0,0\nL\n\n");
    // insrt gets the address of drop, and the place is typed only afterwards, so drop has to live
    // until its reference is read below.
    ZrDragInsert drop(L"OUTER");
    drop.isNested = true;
    inCommand([&] { insrt(kDragInsertCommand, drop.name, &drop); });
    type("3,4\n");
    const ZrDbObjectPointer<ZrDbBlockReference> reference(drop.reference);
    ASSERT_TRUE(reference);
    EXPECT_EQ(reference->position(), ZrGePoint3d(3, 4, 0));
    // The text own was typed for the reference inside OUTER; it must come along and not fall back
    // to the default ab.
    ASSERT_EQ(reference->numAttributes(), 1);
    EXPECT_EQ(reference->attributeAt(0)->textString(), L"own");
}

// Two drawings that know where on the earth they lie.
TEST_F(Inserting, PutsDrawingsWhereTheyLieOnTheEarth)
{
    // Ties a point of the drawing to one fixed place on the earth and tells how many metres a unit
    // has. Drawings prepared with it can be matched through that place.
    const auto place = [&](const ZrGePoint3d& point, double metres) {
        inCommand([&] {
            auto* const geo = new ZrDbGeoData;
            geo->setDesignPoint(point);
            geo->setReferencePoint({7.5, 47.5, 0});
            geo->setHorizontalUnitScale(metres);
            EXPECT_EQ(geo->postToDb(database()), Zorv::eOk);
            geo->close();
        });
    };
    const std::string folder = ownHome.folder;
    type("LINE\n10,0\n14,0\n\n");
    place({10, 0, 0}, 1);
    type("SAVEAS\n\n" + folder + "/site\n");
    newDrawing();
    type("-INSERT\n" + folder + "/site\nG\n");
    EXPECT_TRUE(hasSaid("doesn't know where on the earth"));
    cancel();
    place({100, 50, 0}, 0.5);
    // The site's 10,0 falls on 100,50. Its 4 metres are 8 units of half a metre here, so the line
    // ends at 108. Y is needed because the refused attempt has already brought the block in.
    type("-INSERT\nsite=" + folder + "/site\nY\nG\n");
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(placed(), "line 100,50 108,50\n");

    type("-XREF\nAttach\nshown=" + folder + "/site.dwg\nG\n");
    said();
    type("LIST\nALL\n\n");
    const std::string listed = said();
    // The factor is 2, so the site's own zero lies at 100 - 2 * 10 = 80.
    for (const char* line : {"Point: X=80.0000  Y=50.0000", "Scale: X=2.0000"})
        EXPECT_NE(listed.find(line), listed.npos) << listed;
}

TEST_F(Inserting, ListsSmallFactorsWithAllTheirDigits)
{
    type("-INSERT\nA\n0,0\n0.001\n0.000819\n0\nLIST\nL\n\n");
    // Four decimals would cut this factor down to 0.0008.
    EXPECT_TRUE(hasSaid("Y=0.0008190"));
}

TEST_F(Inserting, ShowsWhatADropWouldBring)
{
    ZrDragInsert drop(L"A");
    drop.setPoint(ZrGePoint3d(3, 4, 0).data());
    drop.isPreview = true;
    // A preview asks nothing and adds nothing to the drawing; the reference to show is handed back
    // in drop.
    inCommand([&] { insrt(kDragInsertCommand, drop.name, &drop); });
    ASSERT_TRUE(drop.preview);
    EXPECT_EQ(drop.preview->position(), ZrGePoint3d(3, 4, 0));
    EXPECT_EQ(drawn(), "");
    EXPECT_EQ(prompt(), "Command: ");
}

// Profiles may want a dialog or a palette instead of the questions.
TEST_F(Inserting, AsksHereWhereTheWantedDialogIsMissing)
{
    const struct {
        const char* command;
        unsigned char version;
        const wchar_t* dialog;
    } cases[] = {
        {"INSERT\n", 2, L"DDINSERT"}, {"INSERT\n", 3, L"CONTENT"}, {"-INSERT\n", 3, L"*MODELESSBLOCKINSERT"}};
    const auto run = [&](const auto& each) {
        // The version is set before each command, as the cases need different ones.
        inApplication([&] { zredInitCommandVersion(each.version); });
        said();
        type(each.command);
    };
    for (const auto& each : cases) {
        run(each);
        EXPECT_TRUE(hasSaid("aren't installed")) << each.command;
        EXPECT_TRUE(prompt().starts_with("Block to insert")) << each.command;
        cancel();
    }
    // Once commands with these names exist, the same sessions must run them and ask no question.
    // The group is removed at the end, so the dialogs are missing again.
    for (const auto& each : cases)
        commandRegistry()->addCommand(L"BLOCKDIALOGS", each.dialog, each.dialog, 0,
                                      [] { aprint(L"\nA dialog."); });
    for (const auto& each : cases) {
        run(each);
        EXPECT_TRUE(hasSaid("A dialog.")) << each.command;
        EXPECT_EQ(prompt(), "Command: ") << each.command;
    }
    commandRegistry()->removeGroup(L"BLOCKDIALOGS");
}

TEST_F(Inserting, LeavesTextsToADialog)
{
    // It is static because the function below is turned into a plain pointer and can't capture
    // anything.
    static bool isAccepted = true;
    zrrxAddBuiltInModule(L"ZrAttribute.zcx",
                         [](ZrRx::AppMsgCode message, void*) {
                             if (message == ZrRx::kInitAppMsg)
                                 zrrxRegisterService(L"QnlkAttributes");
                             return 0;
                         },
                         {{"MFCAttributeEnter", reinterpret_cast<void*>(+[](ZrDbBlockReference* reference) {
                               auto* const text = new ZrDbAttribute;
                               text->setTextString(L"from the dialog");
                               // The reference takes the text over, which is then closed. The
                               // result false stands for a dialog that was cancelled, and the
                               // whole insertion must be taken back.
                               return reference->appendAttribute(text) == Zorv::eOk &&
                                      text->close() == Zorv::eOk && isAccepted;
                           })}});
    type("ATTDEF\n\nT\nText\nab\n1,1\n1\n0\n-BLOCK\nB\n1,1\nL\n\n");
    set(L"ATTDIA", 1);
    type("-INSERT\nB\n3,3\n\n\n\n");
    EXPECT_EQ(prompt(), "Command: ");
    type("LIST\nALL\n\n");
    EXPECT_TRUE(hasSaid("from the dialog"));
    type("ERASE\nALL\n\n");
    isAccepted = false;
    type("-INSERT\nB\n3,3\n\n\n\n");
    EXPECT_EQ(drawn(), ""); // cancelled
    zrrxUnloadModule(L"ZrAttribute.zcx");
    // A start that returns -1 fails, so nobody gets this module's function after the test.
    zrrxAddBuiltInModule(L"ZrAttribute.zcx", [](ZrRx::AppMsgCode, void*) { return -1; }); // gone again
}

// In the place of objects that became a block.
TEST_F(Inserting, LeavesReferencesToTheModuleOfDialogs)
{
    struct Dialogs : BlockZCXService {
        Zorv::ErrorStatus insertFile(const wchar_t*, const ZrGePoint3d&, ZrDbDatabase*, ZrDbObjectId) override
        {
            return Zorv::eOk;
        }
        Zorv::ErrorStatus insertBlock(const ZrGePoint3d& base, const ZrGeScale3d&, double, ZrDbDatabase*,
                                      const wchar_t* block) override
        {
            at = base;
            name = block;
            return Zorv::eOk;
        }
        ZrString editedBlock() const override { return L"A"; }
        ZrGePoint3d at;
        ZrString name;
    } dialogs;
    ZrRxDictionary& services = *zr::registered<ZrRxDictionary>(L"ServiceDictionary");
    // The dictionary keeps the address of a local object, so the entry has to be removed before
    // the test ends.
    services.atPut(L"ZorvBlockDialogs_ZCX", &dialogs);
    set(L"BLOCKCREATEMODE", 0);
    type("LINE\n0,0\n1,0\n\n-BLOCK\nC\n1,0\nL\n\n");
    EXPECT_EQ(dialogs.name, L"C");
    EXPECT_EQ(dialogs.at, ZrGePoint3d(1, 0, 0));
    // The module is asked to place C and only notes the call, so an empty drawing shows that no
    // second reference was made beside it.
    EXPECT_EQ(drawn(), "");
    set(L"BLOCKCREATEMODE", 2);

    // In the module's block editor.
    type("-INSERT\nA\n0,0\n\n\n\n-BLOCK\nHOLDER\n0,0\nALL\n\n");
    said();
    // The module names A as the block being edited. HOLDER has A inside, so placing it would make
    // A contain itself; C has nothing to do with A and goes in as usual.
    inCommand([] { zredSetBlockEditMode(BlockEditing::IsOpen); });
    type("-INSERT\nA\n");
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_FALSE(hasSaid("can't show itself"));
    type("-INSERT\nHOLDER\n");
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_TRUE(hasSaid("can't show itself"));
    type("-INSERT\nC\n0,0\n\n\n\n");
    EXPECT_EQ(drawn(), "\n");
    inCommand([] { zredSetBlockEditMode(0); });
    services.remove(L"ZorvBlockDialogs_ZCX");
}
