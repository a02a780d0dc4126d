// Objects as lists of values: programs read them, change them and give them back.
#include "database/group_lists.h"

#include "database/classic_lists.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbPolyline.h"
#include "drawing.h"

class GroupLists : public Drawing
{
protected:
    // The caller owns the chain and releases it with zrutRelRb() or hands it to give(). The name
    // is set before dxfOut(), so that the list begins with the object itself, code -1.
    resbuf* listOf(ZrDbObjectId id, bool all = true)
    {
        const ZrDbObjectPointer<ZrDbObject> object(id);
        const auto filer = BagOutFiler::make_unique();
        filer->initializeEntname(id);
        EXPECT_EQ(object->dxfOut(filer.get(), all), Zorv::eOk);
        return filer->getResBufChain();
    }
    // Returns the first value with that code, or null if there is none.
    static resbuf* find(resbuf* list, int code)
    {
        while (list && list->restype != code)
            list = list->next;
        return list;
    }
    // Releases the list whatever the status is, so pointers into it are no longer valid
    // afterwards.
    Zorv::ErrorStatus give(ZrDbObjectId id, resbuf* list)
    {
        const ZrDbObjectPointer<ZrDbObject> object(id, ZrDb::kForWrite);
        BagInFiler filer(list);
        const Zorv::ErrorStatus status = object->dxfIn(&filer);
        zrutRelRb(list);
        return status;
    }
};

TEST_F(GroupLists, ChangeObjectsInPlace)
{
    auto* const polyline = new ZrDbPolyline;
    // Gives the vertices (0, 0), (3, 3) and (8, 8).
    for (const double x : {0, 3, 8})
        polyline->addVertexAt(polyline->numVerts(), {x, x});
    ZrDbObjectId id;
    zrdbPostToDb(polyline, &database, true, &id);
    database.registerApp(L"TEST");
    {
        const ZrDbObjectPointer<ZrDbEntity> open(id, ZrDb::kForWrite);
        resbuf* const data = zrutBuildList(1001, L"TEST", 1070, 7, 0);
        open->setXData(data);
        zrutRelRb(data);
        open->setColorIndex(1);
    }
    resbuf* const plain = listOf(id, false);
    EXPECT_FALSE(find(plain, -3)); // only for whom it is asked
    zrutRelRb(plain);

    undo.writeBoundary(8);
    resbuf* const list = listOf(id);
    ASSERT_EQ(list->restype, -1);
    EXPECT_EQ(list->value.nameValue[0], reinterpret_cast<std::int64_t>(static_cast<ZrDbStub*>(id)));
    EXPECT_STREQ(find(list, 410)->value.stringValue, L"Model");
    // The first code 10 is the first vertex. Its y stays 0, so (-5, 0) is expected, with three
    // vertices as before.
    find(list, 10)->value.pointValue[0] = -5;
    find(list, 62)->value.shortValue = 3;
    find(list, 1070)->value.shortValue = 8;
    // The string belongs to the list, so it is replaced through this function and not by setting
    // the pointer. The test hasn't made a layer of that name.
    zrutUpdString(find(list, 8)->value.stringValue, L"New");
    EXPECT_EQ(give(id, list), Zorv::eOk);
    undo.writeBoundary(16, L"ENTMOD");
    {
        // The braces close the polyline before undo has to change it.
        const ZrDbObjectPointer<ZrDbPolyline> changed(id);
        ZrGePoint2d first;
        changed->getPointAt(0, first);
        EXPECT_EQ(changed->numVerts(), 3U);
        EXPECT_EQ(first, ZrGePoint2d(-5, 0));
        EXPECT_EQ(changed->colorIndex(), 3);
        EXPECT_EQ(changed->layer(), L"New");
        resbuf* const data = changed->xData(L"TEST");
        EXPECT_EQ(data->next->value.shortValue, 8);
        zrutRelRb(data);
    }
    // One command takes back everything between the two boundaries, the layer and the colour
    // alike.
    undo.undoCommand(1);
    const ZrDbObjectPointer<ZrDbPolyline> before(id);
    EXPECT_EQ(before->layer(), L"0");
    EXPECT_EQ(before->colorIndex(), 1);
}

TEST_F(GroupLists, MakeRecordsAndRefuseStrangers)
{
    resbuf* const layer = zrutBuildList(0, L"LAYER", 100, L"ZrDbSymbolTableRecord", 100,
                                        L"ZrDbLayerTableRecord", 2, L"Walls", 70, 4, 62, 5, 0);
    EXPECT_EQ(whatIsInThisResbufChain(layer), ListContents::SymbolRecord);
    // The record is made beside the database and owned by the result. The list isn't used up, as
    // it is given to a line below.
    const ZrDbObjectOfList made = createNonDBObjectFromZadResbufChain(layer, &database);
    const auto* const record = ZrDbLayerTableRecord::cast(made.object.get());
    ASSERT_TRUE(record);
    EXPECT_EQ(record->getName(), L"Walls");
    EXPECT_TRUE(record->isLocked());
    EXPECT_EQ(record->color().colorIndex(), 5);
    // A line refuses the values of a layer. give() has released the list, so unlike the unknown
    // one it needs no zrutRelRb() here.
    EXPECT_EQ(give(addLine(0, 0, 1, 1), layer), Zorv::eNotThatClass);

    // An unknown type yields an empty object instead of an error.
    resbuf* const unknown = zrutBuildList(0, L"NONSENSE", 40, 1.0, 0);
    EXPECT_EQ(whatIsInThisResbufChain(unknown), ListContents::Nothing);
    EXPECT_FALSE(createNonDBObjectFromZadResbufChain(unknown, &database).object);
    zrutRelRb(unknown);
}
