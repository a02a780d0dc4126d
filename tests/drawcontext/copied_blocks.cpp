// References that look alike are copied; nobody sees a difference.
#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLine.h"
#include "support/seen_colours.h"

class CopiedBlocks : public DrawnObjects
{
protected:
    // A block of one line, shown at both places.
    void insertTwo(const ZrGePoint3d& second, double rotation = 0)
    {
        // The block is added to the table before it gets its line, and the references are made
        // last, as they need the id that add() gives.
        inCommand([&] {
            const ZrDbObjectPointer<ZrDbBlockTable> table(curDwg->tableId(ZrDbBlockTable::kind),
                                                          ZrDb::kForWrite);
            auto* const block = new ZrDbBlockTableRecord;
            block->setName(L"LINE");
            ZrDbObjectId id;
            table->add(id, block);
            auto* const line = new ZrDbLine({0, 0, 0}, {2, 1, 0});
            line->setDatabaseDefaults(curDwg);
            block->appendZrDbEntity(line);
            // What is new stays open until it is closed, so the line and the block are closed
            // before references to them are posted.
            line->close();
            block->close();
            for (const ZrGePoint3d& place : {ZrGePoint3d(1, 1, 0), second}) {
                auto* const reference = new ZrDbBlockReference(place, id);
                reference->setDatabaseDefaults(curDwg);
                // Only the second reference is turned; the first always stands straight at 1,1.
                reference->setRotation(place == second ? rotation : 0);
                zrdbPostToDb(reference, curDwg);
            }
        });
        // Takes away what was said so far, so that the checks find the words of this REGENALL.
        said();
        type("REGENALL\n");
    }
};

TEST_F(CopiedBlocks, LookLikeDrawnOnes)
{
    set(L"BLOCKOPT", 3);
    insertTwo({5, 3, 0});
    // One reference is drawn and provides its picture, the other is made from it.
    EXPECT_TRUE(hasSaid("Total 2 block references, 1 provide sharing, 1 regen optimized, 1 top level."));
    // The middles of both lines: 1,1 to 3,2 has 2,1.5, and 5,3 to 7,4 has 6,3.5.
    EXPECT_TRUE(colourAt(2, 1.5));
    EXPECT_TRUE(colourAt(6, 3.5));
    const Imvel::Image copied = picture();
    set(L"BLOCKOPT", 0);
    // Both drawn in full now, to compare with the copy.
    type("REGENALL\n");
    EXPECT_FALSE(hasSaid("block references"));
    EXPECT_EQ(picture(), copied);

    // A copy is an object of its own: it is found, and goes alone.
    set(L"BLOCKOPT", 1);
    type("REGENALL\nERASE 6,3.5 \n");
    EXPECT_FALSE(colourAt(6, 3.5));
    EXPECT_TRUE(colourAt(2, 1.5));
    // U brings back the second one. The window up to 4,3 then encloses the first alone.
    type("U\nERASE W 0,0 4,3 \n");
    EXPECT_TRUE(colourAt(6, 3.5));
    EXPECT_FALSE(colourAt(2, 1.5));
    set(L"BLOCKOPT", 0);
}

TEST_F(CopiedBlocks, AreDrawnWhereACopyWouldDiffer)
{
    set(L"BLOCKOPT", 3);
    // Even a turn this small makes the references unlike, so both are drawn.
    insertTwo({5, 3, 0}, 1e-12);
    EXPECT_FALSE(hasSaid("provide sharing"));
    // A new drawing, as insertTwo() adds a block of the same name again and the count must be of
    // two references.
    newDrawing();
    insertTwo({1e7, 1, 0}); // beyond what the window keeps
    EXPECT_FALSE(hasSaid("provide sharing"));
    set(L"BLOCKOPT", 0);
}

// A row of three inside a reference that is drawn for the first time.
TEST_F(CopiedBlocks, LieInsideOthersToo)
{
    set(L"BLOCKOPT", 3);
    inCommand([&] {
        const ZrDbObjectPointer<ZrDbBlockTable> table(curDwg->tableId(ZrDbBlockTable::kind), ZrDb::kForWrite);
        // Takes over the contents, closes them and the block, and returns the id. The line's block
        // has to come first, since the row refers to it.
        const auto newBlock = [&](const wchar_t* name, std::initializer_list<ZrDbEntity*> contents) {
            auto* const block = new ZrDbBlockTableRecord;
            block->setName(name);
            ZrDbObjectId id;
            table->add(id, block);
            for (ZrDbEntity* const each : contents) {
                each->setDatabaseDefaults(curDwg);
                block->appendZrDbEntity(each);
                each->close();
            }
            block->close();
            return id;
        };
        const ZrDbObjectId line = newBlock(L"LINE", {new ZrDbLine({0, 0, 0}, {1, 1, 0})});
        const ZrDbObjectId row = newBlock(L"ROW", {new ZrDbBlockReference({0, 0, 0}, line),
                                                   new ZrDbBlockReference({2, 0, 0}, line),
                                                   new ZrDbBlockReference({4, 0, 0}, line)});
        auto* const reference = new ZrDbBlockReference({1, 1, 0}, row);
        reference->setDatabaseDefaults(curDwg);
        // The turn applies to the whole row, so its three references still look alike and differ
        // by their place alone.
        reference->setRotation(0.5);
        zrdbPostToDb(reference, curDwg);
    });
    said();
    type("REGENALL\n");
    // The outer reference and the three in it make 4. One of the three is drawn and provides for
    // the other 2; the outer one has no twin, so none is shared at the top level.
    EXPECT_TRUE(hasSaid("Total 4 block references, 1 provide sharing, 2 regen optimized, 0 top level."));
    const Imvel::Image copied = picture();
    const ZrGePoint3d extent = database()->extmax();
    set(L"BLOCKOPT", 0);
    type("REGENALL\n");
    EXPECT_EQ(picture(), copied);
    // The copies must count for the drawing's extents as much as drawn references do.
    EXPECT_TRUE(extent.isEqualTo(database()->extmax()));
}
