// Walks over the objects of the drawing.
#include "application/current_drawing.h"
#include "database/symbol_tables.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbSequenceEnd.h"
#include "database/ZrDbVertex.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbXrecord.h"
#include "modules/graphics/entity_block.h"
#include "modules/graphics/old_strokes.h"
#include "regeneration/append.h"
#include "regeneration/ZrScandr.h"
#include "support/Drafting.h"
#include "variables/asymb.h"

// Checks the ways of walking over the current drawing: entnext in the order of creation, scandr
// with nxtdr in drawing order, and the append stream that takes an object part by part. The tests
// work on curDwg inside inCommand, put entities in and compare the ids they kept with those that a
// walk collects. After a walk ol_errno tells why it ended, at the end of the drawing or of a
// block. Two tests also cover entdel, which erases an object and brings it back when called again.
class Scanner : public Drafting
{
protected:
    // A paper of 0 means the model, 1 the sheet. The id comes from eidlast, so this suits entities
    // that eidlast counts; the viewport numbered 1 further down is passed over by it and is
    // therefore appended by hand.
    static ZrDbStub* append(ZrDbEntity* entity, int paper)
    {
        entity->setDatabaseDefaults(curDwg);
        EXPECT_EQ(apndrZrDbEntity(entity, paper), 0);
        return eidlast();
    }
    // Null starts the walk, and the id just found is the argument of the next call until null
    // comes back.
    static std::vector<ZrDbStub*> walked(ZrDbStub* (*next)(ZrDbStub*))
    {
        std::vector<ZrDbStub*> found;
        for (ZrDbStub* each = next(nullptr); each; each = next(each))
            found.push_back(each);
        return found;
    }
};

// Drawing order has the sheet behind the model; the order of creation goes through both.
TEST_F(Scanner, WalksInBothOrders)
{
    inCommand([] {
        ZrDbStub* const first = append(new ZrDbLine({0, 0, 0}, {1, 0, 0}), 0);
        ZrDbStub* const onSheet = append(new ZrDbLine({0, 0, 0}, {2, 0, 0}), 1);
        ZrDbStub* const last = append(new ZrDbLine({0, 0, 0}, {3, 0, 0}), 0);
        EXPECT_EQ(walked(entnext), (std::vector{first, onSheet, last}));

        scandr();
        std::vector<ZrDbStub*> drawn;
        while (nxtdr() == 0)
            drawn.push_back(currentScandr().currentEntityId());
        EXPECT_EQ(drawn, (std::vector{first, last, onSheet}));
        currentScandr().closeCurrentEntity();

        // The same call erases and restores: two lines are left after the first, and all three are
        // back after the second.
        EXPECT_TRUE(entdel(first));
        EXPECT_EQ(walked(entnext), (std::vector{onSheet, last}));
        EXPECT_TRUE(entdel(first));
        EXPECT_EQ(walked(entnext).size(), 3u);
        EXPECT_EQ(ol_errno, ScanEnd::Drawing);
    });
}

TEST_F(Scanner, FindsAttributesBehindTheirReference)
{
    inCommand([] {
        const ZrDbObjectPointer<ZrDbBlockTable> blocks(curDwg->tableId(SymbolKind::Block), ZrDb::kForWrite);
        auto* const block = new ZrDbBlockTableRecord;
        block->setName(L"SIGN");
        blocks->add(block);
        // The reference needs the block's object id, which is there once the block has been added
        // to the table.
        auto* const reference = new ZrDbBlockReference({1, 1, 0}, block->objectId());
        block->close();
        reference->appendAttribute(new ZrDbAttribute);
        reference->appendAttribute(new ZrDbAttribute);
        // One append brings the attributes and the mark of their end along, so the walk below
        // finds four objects before the line.
        append(reference, 0);
        ZrDbStub* const line = append(new ZrDbLine({0, 0, 0}, {1, 0, 0}), 0);
        const std::vector<ZrDbStub*> found = walked(entnext);
        ASSERT_EQ(found.size(), 5u); // the reference, two attributes, the mark of their end, the line
        for (const int attribute : {1, 2})
            EXPECT_EQ(ZrDbObjectId(found[attribute]).objectClass(), ZrDbAttribute::desc());
        EXPECT_EQ(found[4], line);
    });
}

TEST_F(Scanner, KnowsWhereObjectsLie)
{
    set(L"TILEMODE", 0);
    inCommand([] {
        ZrDbStub* const inModel = append(new ZrDbLine({0, 0, 0}, {1, 0, 0}), 0);
        // With TILEMODE 0 the sheet is current, so a line in the model does not count as visible.
        EXPECT_FALSE(getVpVis(inModel));
        auto* const sheet = new ZrDbViewport;
        sheet->setNumber(1);
        sheet->setDatabaseDefaults(curDwg);
        EXPECT_EQ(apndrZrDbEntity(sheet, 1), 0);
        // The viewport numbered 1 is in the drawing now, yet eidlast still names the line appended
        // before it.
        EXPECT_EQ(eidlast(), inModel);
        ZrDbStub* const onSheet = append(new ZrDbLine({0, 0, 0}, {2, 0, 0}), 1);
        EXPECT_TRUE(getVpVis(onSheet));
        EXPECT_FALSE(isInInactiveLayout(onSheet));
        EXPECT_TRUE(isGraphicalEntity(onSheet));

        ZrDbObjectId layout, block;
        // The new layout is not made current, so whatever goes into its block lies in an inactive
        // layout.
        EXPECT_EQ(zrdbLayoutManager()->createLayout(L"Other", layout, block), Zorv::eOk);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> other(block, ZrDb::kForWrite);
        auto* const line = new ZrDbLine({0, 0, 0}, {3, 0, 0});
        EXPECT_EQ(other->appendZrDbEntity(line), Zorv::eOk);
        // The id is taken while the line is still open; after close the pointer must not be used.
        const ZrDbObjectId elsewhere = line->objectId();
        line->close();
        EXPECT_TRUE(isInInactiveLayout(elsewhere));
        EXPECT_FALSE(getVpVis(elsewhere));
        // A walk that starts in another block stays there: the line is its last entity, and the
        // end is Block instead of Drawing.
        EXPECT_EQ(entnext(elsewhere), nullptr);
        EXPECT_EQ(ol_errno, ScanEnd::Block);
        EXPECT_FALSE(isGraphicalEntity(curDwg->layerZero()));
    });
}

// Lists hand over objects one by one; what comes out of turn leaves the drawing as it is.
TEST_F(Scanner, TakesPartsUpToTheirEnd)
{
    inCommand([] {
        using Follows = AppendStream::Follows;
        AppendStream& stream = appendStream();
        const auto add = [&](ZrDbEntity* entity, Follows follows = Follows::Nothing) {
            return stream.appendZrDbEntity(entity, follows);
        };
        // A vertex without a polyline before it is refused and leaves nothing behind.
        EXPECT_NE(add(new ZrDb2dVertex({0, 0, 0})), Zorv::eOk);
        EXPECT_EQ(eidlast(), nullptr);

        EXPECT_EQ(add(new ZrDb2dPolyline, Follows::Parts), Zorv::eOk);
        for (const double x : {0.0, 1.0, 2.0})
            EXPECT_EQ(add(new ZrDb2dVertex({x, 0, 0})), Zorv::eOk);
        // An attribute is no part of a polyline. Its refusal does not end the sequence, which
        // still takes its proper end.
        EXPECT_NE(add(new ZrDbAttribute), Zorv::eOk);
        EXPECT_EQ(add(new ZrDbSequenceEnd), Zorv::eOk);
        // Nothing is pending here. The five objects are the polyline, three vertices and the end.
        EXPECT_FALSE(chkcpx());
        EXPECT_EQ(walked(entnext).size(), 5u);

        EXPECT_EQ(add(new ZrDb2dPolyline, Follows::Parts), Zorv::eOk);
        EXPECT_EQ(add(new ZrDb2dVertex({5, 0, 0})), Zorv::eOk);
        EXPECT_TRUE(chkcpx()); // its end never came
        // The unfinished polyline and its vertex are gone again, so the count is still five.
        EXPECT_EQ(walked(entnext).size(), 5u);
    });
    EXPECT_TRUE(
        hasSaid("An object whose parts were coming never got its end. It was not added to the drawing."));
}

TEST_F(Scanner, ErasesWhatADrawingCanBeWithout)
{
    inCommand([] {
        const ZrDbObjectPointer<ZrDbDictionary> named(curDwg->namedObjectsDictionaryId(), ZrDb::kForWrite);
        ZrDbObjectId note;
        auto* const record = new ZrDbXrecord;
        named->setAt(L"NOTE", record, note);
        record->close();
        // entdel also takes objects that are not entities, and the second call restores them as it
        // does a line.
        EXPECT_TRUE(entdel(note));
        EXPECT_TRUE(note.isErased());
        EXPECT_TRUE(entdel(note));
        EXPECT_FALSE(note.isErased());
        for (const ZrDbObjectId each :
             {curDwg->layoutDictionaryId(), curDwg->layerZero(), curDwg->modelSpaceId()})
            EXPECT_FALSE(entdel(each));
    });
}
