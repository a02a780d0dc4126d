// Objects are copied within a drawing and into others, with all that they need; what nobody needs can go.
#include <set>

#include "database/classic_lists.h"
#include "database/clone/cloner.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/tables/symbol_data.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbXrecord.h"
#include "drawing.h"
#include "geometry/matrices.h"
#include "through_files.h"

class Copying : public Drawing
{
protected:
    // Table and Record must belong together, as the type of the pointer alone tells getSymbolTable
    // which table is meant. The id is asked for after the record was added, since it has none
    // before, and both are closed so that callers can open them as they like.
    template <class Table, class Record> static ZrDbObjectId addRecord(ZrDbDatabase& to, const wchar_t* name)
    {
        auto* const record = new Record;
        record->setName(name);
        Table* table = nullptr;
        EXPECT_EQ(to.getSymbolTable(table, ZrDb::kForWrite), Zorv::eOk);
        EXPECT_EQ(table->add(record), Zorv::eOk);
        table->close();
        const ZrDbObjectId id = record->objectId();
        record->close();
        return id;
    }

    // A block "door" with a line on the layer "wood", placed once, with an attribute.
    ZrDbObjectId addDoor()
    {
        // Layer and block come first, because the line and the reference need their ids.
        const ZrDbObjectId wood = addRecord<ZrDbLayerTable, ZrDbLayerTableRecord>(database, L"wood");
        const ZrDbObjectId door = addRecord<ZrDbBlockTable, ZrDbBlockTableRecord>(database, L"door");
        {
            const ZrDbObjectPointer<ZrDbBlockTableRecord> block(door, ZrDb::kForWrite);
            auto* const line = new ZrDbLine({0, 0, 0}, {1, 0, 0});
            line->setLayer(wood);
            block->appendZrDbEntity(line);
            line->close();
        }
        auto* const reference = new ZrDbBlockReference({5, 5, 0}, door);
        // With false the reference stays open after it was posted, as it has yet to take its
        // attribute.
        EXPECT_EQ(zrdbPostToDb(reference, &database, false), Zorv::eOk);
        auto* const attribute = new ZrDbAttribute;
        EXPECT_EQ(reference->appendAttribute(attribute), Zorv::eOk);
        attribute->close();
        reference->close();
        return reference->objectId();
    }
};

TEST_F(Copying, TakesAlongWhatObjectsOwn)
{
    const ZrDbObjectId original = addDoor();
    {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(original, ZrDb::kForWrite);
        reference->createExtensionDictionary();
        const ZrDbObjectPointer<ZrDbDictionary> notes(reference->extensionDictionary(), ZrDb::kForWrite);
        ZrDbObjectId id;
        auto* const note = new ZrDbXrecord;
        ASSERT_EQ(notes->setAt(L"note", note, id), Zorv::eOk);
        // It refers to the reference itself; a copy's note refers to the copy.
        const zds_name name{{reinterpret_cast<std::intptr_t>(static_cast<ZrDbStub*>(original)), 0}};
        // The name holds the address of the reference's stub as a number, and the check on the
        // copy below compares it in the same form.
        resbuf* const list = zrutBuildList(330, &name, 0);
        note->setFromRbChain(list);
        zrutRelRb(list);
        note->close();
    }
    // Filled while copying with pairs of originals and copies. It's the way from an original's id
    // to that of its copy.
    ZrDbIdMapping map;
    ZrDbObjectIdArray ids;
    ids.append(original);
    undo.writeBoundary(8);
    ASSERT_EQ(database.deepCloneObjects(ids, database.modelSpaceId(), map), Zorv::eOk);
    undo.writeBoundary(16, L"COPY");

    const ZrDbObjectId copied = map.find(original);
    {
        const ZrDbObjectPointer<ZrDbBlockReference> copy(copied), first(original);
        ASSERT_TRUE(copy);
        // The block is only referred to, not owned, so copy and original share it. The attribute
        // and the extension dictionary are owned, and the copy gets its own.
        EXPECT_EQ(copy->blockTableRecord(), first->blockTableRecord());
        ASSERT_EQ(copy->numAttributes(), 1);
        EXPECT_EQ(copy->attributeAt(0)->ownerId(), copied);
        const ZrDbObjectPointer<ZrDbDictionary> notes(copy->extensionDictionary());
        ASSERT_TRUE(notes);
        ZrDbXrecord* note = nullptr;
        ASSERT_EQ(notes->getAt(L"note", note, ZrDb::kForRead), Zorv::eOk);
        resbuf* const list = note->rbChain();
        // The link was led over to the copy. Had the note been copied value by value, it would
        // still name the original.
        EXPECT_EQ(list->value.nameValue[0], reinterpret_cast<std::int64_t>(static_cast<ZrDbStub*>(copied)));
        zrutRelRb(list);
        note->close();
    }
    // A copy goes to the end of the drawing order, on top of what was there.
    EXPECT_EQ(zrdbSpaceOf(database.modelSpaceId())->last(true), static_cast<ZrDbStub*>(copied));
    // Undoing erases the copy but doesn't make its id invalid: it can still be asked whether its
    // object is erased.
    undo.undoCommand(1);
    EXPECT_TRUE(copied.isErased());
}

TEST_F(Copying, BringsLayersAndBlocksIntoOtherDrawings)
{
    addDoor();
    addLine(0, 0, 3, 3);
    // Must be set before wblock, since the written drawing takes it along and it ends up as the
    // origin of the block at the end of this test.
    database.setInsbase({1, 1, 0});
    ZrDbDatabase* written = nullptr;
    ASSERT_EQ(database.wblock(written), Zorv::eOk);
    // The new drawing belongs to the caller, who has to delete it.
    const std::unique_ptr<ZrDbDatabase> plan(written);
    const auto has = [](ZrDbDatabase& drawing, SymbolKind kind, const wchar_t* name) {
        const ZrDbObjectPointer<ZrDbSymbolTable> table(drawing.tableId(kind));
        return table->has(name);
    };
    EXPECT_TRUE(has(*plan, SymbolKind::Layer, L"wood"));
    EXPECT_TRUE(has(*plan, SymbolKind::Block, L"door"));

    // As a block "door", which holds a "door" of its own.
    ZrDbDatabase house(true, true);
    // Differs from the plan's "wood" in case only, and so counts as the same layer when the plan
    // comes in.
    const ZrDbObjectId wood = addRecord<ZrDbLayerTable, ZrDbLayerTableRecord>(house, L"WOOD");
    ZrDbObjectId door;
    for (int i = 0; i < 2; ++i) { // the second time it is redefined
        ASSERT_EQ(house.insert(door, L"door", plan.get()), Zorv::eOk);
        // The plan's model space held two entities, the reference to its door and the line to (3,
        // 3). The block must hold just these in this order, also after the second round, which
        // would leave four if it added to the old contents.
        const ZrDbSpace& space = *zrdbSpaceOf(door);
        const ZrDbObjectPointer<ZrDbBlockReference> inner(space.first(true));
        ASSERT_TRUE(inner);
        // The plan's own "door" has to become another block here. If both were taken for one
        // because of their names, the block would contain itself.
        EXPECT_NE(inner->blockTableRecord(), door);
        const ZrDbObjectPointer<ZrDbLine> plank(zrdbSpaceOf(inner->blockTableRecord())->first(true));
        ASSERT_TRUE(plank);
        EXPECT_EQ(plank->layerId(), wood); // the house's own
        EXPECT_EQ(ZrDbSpace::next(space.first(true), true), space.last(true));
    }
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(door);
    EXPECT_EQ(block->origin(), ZrGePoint3d(1, 1, 0));
}

// Half of a drawing in its new place, and half in the old one, would be no drawing.
TEST_F(Copying, InsertedDrawingsComeToTheirPlaceWholeOrNotAtAll)
{
    ZrDbDatabase plan(true, true);
    // The line is posted first and could well be stretched. An insertion that gave up only at the
    // circle would have left it behind, which the empty list below rules out.
    zrdbPostToDb(new ZrDbLine({0, 0, 0}, {1, 0, 0}), &plan);
    zrdbPostToDb(new ZrDbCircle({0, 0, 0}, ZrGeVector3d::kZAxis, 1), &plan);
    const auto stretched =
        ZrGeMatrix3d::scaling(ZrGeScale3d(2, 1, 1)); // of a circle it would make an ellipse
    EXPECT_EQ(database.insert(stretched, &plan), Zorv::eNotApplicable);
    EXPECT_TRUE(lines().empty());
    // The same plan can be inserted after the refusal, so the failed attempt has left it as it
    // was. The line from 0 to 1 now runs from 5 to 6, and lines() passes over the circle.
    EXPECT_EQ(database.insert(ZrGeMatrix3d::translation({5, 0, 0}), &plan), Zorv::eOk);
    EXPECT_EQ(lines(), (std::vector<std::vector<double>>{{5, 0, 6, 0}}));
}

TEST_F(Copying, RecordsOfTheSameNameStayGiveWayOrComeBeside)
{
    addDoor();
    ZrDbObjectId door;
    ZrDbObjectIdArray ids;
    {
        const ZrDbObjectPointer<ZrDbBlockTable> blocks(database.tableId(SymbolKind::Block));
        ASSERT_EQ(blocks->getAt(L"door", door), Zorv::eOk);
        ids.append(door);
    }
    // What comes of a door with one plank in a house that has an empty "Door": kept, the old one
    // stays empty and stands for the new one; replaced, the old record gets the plank; with a new
    // name, there is one record more and the old one stays empty.
    const struct {
        ZrDb::DuplicateRecordCloning cloning;
        int blocks, planks, planksOfTheOldOne;
    } cases[] = {{ZrDb::kDrcKeep, 0, 0, 0}, {ZrDb::kDrcReplace, 0, 1, 1}, {ZrDb::kDrcNewName, 1, 1, 0}};
    for (const auto& c : cases) {
        ZrDbDatabase house(true, true);
        const ZrDbObjectId old = addRecord<ZrDbBlockTable, ZrDbBlockTableRecord>(house, L"Door");
        const ZrDbObjectId table = house.tableId(SymbolKind::Block);
        const auto count = [&] { return ZrDbObjectPointer<ZrDbBlockTable>(table)->recordCount(); };
        // A new drawing has block records of its own, so only the difference counts.
        const int before = count();
        ZrDbIdMapping map;
        ASSERT_EQ(database.wblockCloneObjects(ids, table, map, c.cloning), Zorv::eOk);
        EXPECT_EQ(count() - before, c.blocks);
        // Tells only whether the block has something in it, as 1 or 0, and doesn't count its
        // entities.
        const auto planks = [](ZrDbObjectId block) { return zrdbSpaceOf(block)->first(true) ? 1 : 0; };
        // The map leads to the block that now stands for the door, which is the old one unless a
        // new name was given.
        EXPECT_EQ(planks(map.find(door)), c.planks);
        EXPECT_EQ(planks(old), c.planksOfTheOldOne);
    }
}

// Who gets the drawing as an exchange file finds blocks by their names alone.
TEST_F(Copying, BlocksWithoutANameStayApart)
{
    // Makes a block of each name and places it once in the model space, where names() below finds
    // it through its reference.
    const auto addSymbols = [](ZrDbDatabase& to, std::initializer_list<const wchar_t*> names) {
        ZrDbObjectIdArray references;
        for (const wchar_t* const name : names) {
            auto* const reference =
                new ZrDbBlockReference({}, addRecord<ZrDbBlockTable, ZrDbBlockTableRecord>(to, name));
            zrdbPostToDb(reference, &to);
            references.append(reference->objectId());
        }
        return references;
    };
    // Goes from the references to the blocks they show. Since a set drops doubles, four references
    // give four names only if no two of their blocks are called the same.
    const auto names = [](ZrDbDatabase& drawing) {
        std::set<ZrString> found;
        for (const ZrDbObjectId id : zr::entitiesOf(drawing.modelSpaceId()))
            found.insert(ZrDbSymbolUtilities::getSymbolName(
                ZrDbObjectPointer<ZrDbBlockReference>(id)->blockTableRecord()));
        return found;
    };
    ZrDbDatabase plan(true, true);
    addSymbols(database, {L"*D1"});
    ZrDbIdMapping map;
    // Both drawings have a "*D1". Even with kDrcKeep they aren't taken for the same block: the
    // double gets a free name, which makes four names out of one and three.
    ASSERT_EQ(plan.wblockCloneObjects(addSymbols(plan, {L"*D1", L"*D2", L"*D3"}), database.modelSpaceId(),
                                      map, ZrDb::kDrcKeep),
              Zorv::eOk);
    EXPECT_EQ(names(database), (std::set<ZrString>{L"*D1", L"*D2", L"*D3", L"*D4"}));

    // Older drawings have such doubles.
    for (const ZrDbObjectId id : zr::entitiesOf(database.modelSpaceId())) {
        // Writes the name into the record itself, past the table, which gives all four blocks the
        // same name. On the way through the files they must become four different ones again.
        const ZrDbObjectId block = ZrDbObjectPointer<ZrDbBlockReference>(id)->blockTableRecord();
        static_cast<ZrDbImpSymbolTableRecord*>(ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->imp())->name =
            L"*D2";
    }
    EXPECT_EQ(names(*throughFiles(database).back()).size(), 4u);
}

TEST_F(Copying, OnlyWhatIsUnusedCanBePurged)
{
    const ZrDbObjectId reference = addDoor();
    const ZrDbObjectId unused = addRecord<ZrDbLayerTable, ZrDbLayerTableRecord>(database, L"unused");
    ZrDbObjectId door, wood;
    {
        const ZrDbObjectPointer<ZrDbBlockReference> open(reference);
        door = open->blockTableRecord();
        const ZrDbObjectPointer<ZrDbLine> line(zrdbSpaceOf(door)->first());
        wood = line->layerId();
    }
    // purge takes out of the list what is still needed and leaves the rest for the caller to
    // erase. That is why "unused" can be found a second time below.
    const auto purgeable = [&] {
        ZrDbObjectIdArray ids;
        for (const ZrDbObjectId id : {unused, door, wood, database.layerZero()})
            ids.append(id);
        EXPECT_EQ(database.purge(ids), Zorv::eOk);
        return std::vector<ZrDbObjectId>(ids.begin(), ids.end());
    };
    EXPECT_EQ(purgeable(), std::vector<ZrDbObjectId>{unused});
    {
        const ZrDbObjectPointer<ZrDbBlockReference> open(reference, ZrDb::kForWrite);
        open->erase();
    }
    // Without its reference the door is free, but the wood isn't: the line in the door's block
    // still lies on it as long as that block is there. Layer zero is never given out, though no
    // entity here uses it.
    EXPECT_EQ(purgeable(), (std::vector<ZrDbObjectId>{unused, door}));
}

TEST_F(Copying, GroupsKeepTheirMembersAndAreCopiedWhole)
{
    ZrDbObjectIdArray lines;
    for (int i = 0; i < 3; ++i)
        lines.append(addLine(i, 0, i, 1));
    auto* const made = new ZrDbGroup(L"posts");
    // The group is open after this call and takes its members before it's closed.
    ASSERT_EQ(zrdbAddGroup(&database, made, L"fence"), Zorv::eOk);
    EXPECT_EQ(made->append(lines), Zorv::eOk);
    const ZrDbObjectId fence = made->objectId();
    made->close();
    const auto groupsOf = [](ZrDbObjectId id) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        ZrDbObjectIdArray groups;
        entityToGroups(entity, groups, true);
        return groups;
    };
    EXPECT_TRUE(groupsOf(lines[1]).contains(fence));

    // One map for each copying, as the first line is copied twice and each map has to lead to its
    // own copy.
    ZrDbIdMapping part, whole;
    ZrDbObjectIdArray one;
    one.append(lines[0]);
    ASSERT_EQ(database.deepCloneObjects(one, database.modelSpaceId(), part), Zorv::eOk);
    // One of three members makes no group, and its copy doesn't join the old one either.
    EXPECT_TRUE(groupsOf(part.find(lines[0])).isEmpty());
    // With all three members the group is copied, too. The name "fence" is taken in this drawing,
    // so the copy is anonymous.
    ASSERT_EQ(database.deepCloneObjects(lines, database.modelSpaceId(), whole), Zorv::eOk);
    const ZrDbObjectIdArray copied = groupsOf(whole.find(lines[0]));
    ASSERT_EQ(copied.length(), 1);
    {
        const ZrDbObjectPointer<ZrDbGroup> copy(copied[0]);
        EXPECT_TRUE(copy->isAnonymous());
        EXPECT_EQ(copy->numEntities(), 3);
    }
    // Erasing a line is enough for the group to count one less; nobody has to take it out by hand.
    erase(lines[2]);
    const ZrDbObjectPointer<ZrDbGroup> group(fence, ZrDb::kForWrite);
    EXPECT_EQ(group->numEntities(), 2);
    EXPECT_EQ(group->erase(), Zorv::eOk);
    // The line is still there, but must no longer name a group that is erased.
    EXPECT_TRUE(groupsOf(lines[0]).isEmpty());
}
