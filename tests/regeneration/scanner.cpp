// Walks over the objects of the drawing.
#include "application/current_drawing.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLine.h"
#include "regeneration/append.h"
#include "regeneration/ZrScandr.h"
#include "support/Drafting.h"

class Scanner : public Drafting
{
protected:
    static ZrDbStub* append(ZrDbEntity* entity, int paper)
    {
        entity->setDatabaseDefaults(curDwg);
        EXPECT_EQ(apndrZrDbEntity(entity, paper), 0);
        return eidlast();
    }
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

        EXPECT_TRUE(entdel(first));
        EXPECT_EQ(walked(entnext), (std::vector{onSheet, last}));
        EXPECT_TRUE(entdel(first));
        EXPECT_EQ(walked(entnext).size(), 3u);
    });
}

TEST_F(Scanner, FindsAttributesBehindTheirReference)
{
    inCommand([] {
        const ZrDbObjectPointer<ZrDbBlockTable> blocks(curDwg->tableId(SymbolKind::Block), ZrDb::kForWrite);
        auto* const block = new ZrDbBlockTableRecord;
        block->setName(L"SIGN");
        blocks->add(block);
        auto* const reference = new ZrDbBlockReference({1, 1, 0}, block->objectId());
        block->close();
        reference->appendAttribute(new ZrDbAttribute);
        reference->appendAttribute(new ZrDbAttribute);
        append(reference, 0);
        ZrDbStub* const line = append(new ZrDbLine({0, 0, 0}, {1, 0, 0}), 0);
        const std::vector<ZrDbStub*> found = walked(entnext);
        ASSERT_EQ(found.size(), 5u); // the reference, two attributes, the mark of their end, the line
        for (const int attribute : {1, 2})
            EXPECT_EQ(ZrDbObjectId(found[attribute]).objectClass(), ZrDbAttribute::desc());
        EXPECT_EQ(found[4], line);
    });
}
