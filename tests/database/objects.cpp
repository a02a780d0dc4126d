/*
 * Checks how objects of a drawing's database are opened, changed, erased and cancelled, and how
 * layers hold back changes to the entities on them. The tests go through ids: a helper adds a line
 * and returns its id, the id is opened in some mode, and the returned status is compared with the
 * expected one. Objects opened through raw pointers have to be closed or cancelled by hand before
 * they are opened again, while the scoped pointers let go at the end of their block.
 */
#include "drawing.h"

#include <cmath>

#include "database/symbol_tables.h"
#include "database/ZrDbLayerTableRecord.h"

TEST_F(Drawing, KeepsLinesThatCanBeChangedErasedAndWalked)
{
    const ZrDbObjectId first = addLine(0, 0, 10, 0), second = addLine(10, 0, 10, 5);
    moveEnd(first, 9, 1);
    EXPECT_EQ(lines(), (Lines{{0, 0, 9, 1}, {10, 0, 10, 5}}));
    erase(first);
    EXPECT_EQ(lines(), (Lines{{10, 0, 10, 5}}));
    // An erased object keeps its id, but opening it answers eErased. The id is good again as soon
    // as the erasing is taken back.
    ZrDbLine* line = nullptr;
    EXPECT_EQ(zrdbOpenObject(line, first), Zorv::eErased);
    erase(first, false);
    EXPECT_EQ(lines().size(), 2u);
    EXPECT_EQ(first.objectClass(), ZrDbLine::desc());

    ZrDbObjectId found;
    EXPECT_EQ(database.getZrDbObjectId(found, false, second.handle()), Zorv::eOk);
    EXPECT_EQ(found, second);
    // Handles grow in the order in which objects are added.
    EXPECT_LT(first.handle(), second.handle());
}

TEST_F(Drawing, OpensForManyReadersOrOneWriter)
{
    const ZrDbObjectId id = addLine(0, 0, 1, 0);
    // Every case first opens the line in the modes of held, then asks for one more. Notifying goes
    // along with a reader as well as with a writer, and the 256th reader is refused after 255.
    const struct {
        std::vector<ZrDb::OpenMode> held;
        ZrDb::OpenMode asked;
        Zorv::ErrorStatus answer;
    } cases[] = {
        {{}, ZrDb::kForRead, Zorv::eOk},
        {{}, ZrDb::kForWrite, Zorv::eOk},
        {{ZrDb::kForRead, ZrDb::kForRead}, ZrDb::kForRead, Zorv::eOk},
        {{ZrDb::kForRead, ZrDb::kForRead}, ZrDb::kForWrite, Zorv::eOpenForRead},
        {{ZrDb::kForRead}, ZrDb::kForNotify, Zorv::eOk},
        {{ZrDb::kForWrite}, ZrDb::kForRead, Zorv::eOpenForWrite},
        {{ZrDb::kForWrite}, ZrDb::kForWrite, Zorv::eOpenForWrite},
        {{ZrDb::kForWrite}, ZrDb::kForNotify, Zorv::eOk},
        {std::vector(255, ZrDb::kForRead), ZrDb::kForRead, Zorv::eTooManyReaders},
    };
    for (const auto& test : cases) {
        std::vector<ZrDbObject*> open(test.held.size());
        for (std::size_t i = 0; i < open.size(); ++i)
            ASSERT_EQ(zrdbOpenObject(open[i], id, test.held[i]), Zorv::eOk);
        ZrDbObject* object = nullptr;
        EXPECT_EQ(zrdbOpenObject(object, id, test.asked), test.answer) << open.size() << ' ' << test.asked;
        // A refused open has to leave the pointer null, which is also what decides whether there
        // is something to close.
        EXPECT_EQ(object != nullptr, test.answer == Zorv::eOk);
        if (object)
            object->close();
        // All cases share one line, so a holder left open here would change the answers of the
        // next case.
        for (ZrDbObject* holder : open)
            holder->close();
    }
}

TEST_F(Drawing, ObjectsGoOntoLayersThatAreStillBeingMade)
{
    const ZrDbObjectPointer<ZrDbLine> line(addLine(0, 0, 1, 0), ZrDb::kForWrite);
    ZrDbLayerTable* table = nullptr;
    ASSERT_EQ(database.getSymbolTable(table, ZrDb::kForWrite), Zorv::eOk);
    auto* const layer = new ZrDbLayerTableRecord;
    layer->setName(L"new");
    ASSERT_EQ(table->add(layer), Zorv::eOk);
    // Table and layer are both still open for writing, and so would answer eOpenForWrite to a
    // reader. Setting the layer has to work all the same, by id and by name.
    EXPECT_EQ(line->setLayer(layer->objectId()), Zorv::eOk);
    EXPECT_EQ(line->setLayer(L"0"), Zorv::eOk);
    EXPECT_EQ(line->setLayer(L"new"), Zorv::eOk);
    EXPECT_EQ(line->layer(), L"new");
    layer->close();
    table->close();
}

TEST_F(Drawing, SettersRefuseWhatIsOnlyReadAndWhatIsNoNumber)
{
    const ZrDbObjectId id = addLine(0, 0, 1, 0);
    const ZrDbObjectPointer<ZrDbLine> line(id);
    EXPECT_EQ(line->setEndPoint({5, 5, 0}), Zorv::eNotForWrite);
    // The line is open for reading here too, yet the answer is eBadArgument: the number is checked
    // before the mode.
    EXPECT_EQ(line->setThickness(NAN), Zorv::eBadArgument);
    ASSERT_EQ(line->upgradeOpen(), Zorv::eOk);
    EXPECT_EQ(line->setEndPoint({INFINITY, 5, 0}), Zorv::eBadArgument);
    EXPECT_EQ(line->setEndPoint({5, 5, 0}), Zorv::eOk);
}

TEST_F(Drawing, CancelTakesBackWhatThisOpenDid)
{
    const ZrDbObjectId id = addLine(0, 0, 1, 0);
    // Taking back has to work with the undo recording and without it.
    for (const bool recording : {true, false}) {
        undo.disableUndoRecording(!recording);
        ZrDbLine* line = nullptr;
        ASSERT_EQ(zrdbOpenObject(line, id, ZrDb::kForWrite), Zorv::eOk);
        line->setEndPoint({7, 7, 0});
        line->setColorIndex(3);
        line->erase();
        // Cancelling also closes the line, or the next turn couldn't open it for writing.
        EXPECT_EQ(line->cancel(), Zorv::eOk);
        EXPECT_EQ(lines(), (Lines{{0, 0, 1, 0}})) << recording;
        undo.disableUndoRecording(false);
    }
    auto* const line = new ZrDbLine({1, 1, 0}, {2, 2, 0});
    ASSERT_EQ(zrdbPostToDb(line, &database, false), Zorv::eOk);
    // This line was added by the same open, so cancelling takes back the adding too and one line
    // is left.
    line->cancel();
    EXPECT_EQ(lines().size(), 1u);
}

TEST_F(Drawing, LayersGuardTheirEntities)
{
    ZrDbLayerTable* layers = nullptr;
    ASSERT_EQ(database.getSymbolTable(layers, ZrDb::kForWrite), Zorv::eOk);
    auto* const walls = new ZrDbLayerTableRecord;
    EXPECT_EQ(walls->setName(L"a<b"), Zorv::eBadName);
    EXPECT_EQ(walls->setName(L"Walls"), Zorv::eOk);
    ASSERT_EQ(layers->add(walls), Zorv::eOk);
    auto* const again = new ZrDbLayerTableRecord;
    again->setName(L"WALLS");
    // Names that differ in case alone are the same key. A refused record still belongs to the
    // caller, who deletes it.
    EXPECT_EQ(layers->add(again), Zorv::eKeyExists);
    delete again;
    const ZrDbObjectId wallsId = walls->objectId();
    walls->close();
    EXPECT_TRUE(layers->has(L"wALLs"));
    layers->close();

    const ZrDbObjectId id = addLine(0, 0, 1, 0);
    {
        const ZrDbObjectPointer<ZrDbLine> line(id, ZrDb::kForWrite);
        EXPECT_EQ(line->setLayer(L"nowhere"), Zorv::eKeyNotFound);
        EXPECT_EQ(line->setLayer(L"walls"), Zorv::eOk);
        // The layer answers with the spelling of its record, not with the one that was asked for.
        EXPECT_EQ(line->layer(), L"Walls");
    }
    {
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(wallsId, ZrDb::kForWrite);
        layer->setIsLocked(true);
    }
    ZrDbObject* object = nullptr;
    // A locked layer refuses writers both at the opening and at the later upgrade from reading.
    // Writing takes the function made for it.
    EXPECT_EQ(zrdbOpenObject(object, id, ZrDb::kForWrite), Zorv::eOnLockedLayer);
    EXPECT_EQ(zrdbOpenObject(object, id, ZrDb::kForRead), Zorv::eOk);
    EXPECT_EQ(object->upgradeOpen(), Zorv::eOnLockedLayer);
    object->close();
    ASSERT_EQ(zrdbOpenObjectOnLockedLayerForWrite(object, id), Zorv::eOk);
    object->close();
}
