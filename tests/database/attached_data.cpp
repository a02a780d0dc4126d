// What programs keep in a drawing: objects by key, lists of values, data attached to entities.
#include "database/classic/stored_lists.h"
#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbXrecord.h"
#include "drawing.h"

class AttachedData : public Drawing
{
protected:
    // Sets an undo boundary before and after the work, so that one undoCommand(1) takes back all
    // that the work changed, however many calls it made.
    void step(const std::function<void()>& work)
    {
        undo.writeBoundary(8);
        work();
        undo.writeBoundary(16, L"STEP");
    }
    // Puts a space after each key, also after the last: two keys give "d c " and an empty
    // dictionary gives "". The keys aren't sorted, so the order of the dictionary itself is
    // compared, too.
    static std::string keysOf(ZrDbObjectId id)
    {
        std::string keys;
        const ZrDbObjectPointer<ZrDbDictionary> dictionary(id);
        for (ZrDbDictionaryIterator all(dictionary); !all.done(); all.next())
            keys += zr::toUtf8(all.name()) + " ";
        return keys;
    }
};

TEST_F(AttachedData, ObjectsStandUnderTheirKeys)
{
    const ZrDbObjectId root = database.namedObjectsDictionaryId();
    ZrDbObjectId mine, record;
    {
        const ZrDbObjectPointer<ZrDbDictionary> named(root, ZrDb::kForWrite);
        auto* const dictionary = new ZrDbDictionary;
        ASSERT_EQ(named->setAt(L"Plans", dictionary, mine), Zorv::eOk);
        dictionary->close();
        // The key was stored as "Plans". Finding the same object under "PLANS" shows that case
        // makes no difference to a key.
        EXPECT_EQ(named->getAt(L"PLANS", record), Zorv::eOk);
        EXPECT_EQ(record, mine);
    }
    step([&] {
        const ZrDbObjectPointer<ZrDbDictionary> dictionary(mine, ZrDb::kForWrite);
        for (const wchar_t* key : {L"b", L"a", L"c"}) {
            auto* const made = new ZrDbXrecord;
            // Pairs of a code and its value, ended by a 0: code 70 with 7, and code 1 with the
            // key. The list is released right after the record has taken it, and stays the
            // caller's to release.
            resbuf* const list = zrutBuildList(70, 7, 1, key, 0);
            made->setFromRbChain(list);
            zrutRelRb(list);
            ASSERT_EQ(dictionary->setAt(key, made, record), Zorv::eOk);
            made->close();
        }
    });
    step([&] {
        const ZrDbObjectPointer<ZrDbDictionary> dictionary(mine, ZrDb::kForWrite);
        // "B" is refused because "b" is still there and differs only in case. Renaming "a" keeps
        // its place, so that b a c becomes b d c, and d c once "b" is gone.
        EXPECT_EQ(dictionary->setName(L"a", L"B"), Zorv::eKeyExists);
        EXPECT_EQ(dictionary->setName(L"a", L"d"), Zorv::eOk);
        EXPECT_EQ(dictionary->remove(L"b"), Zorv::eOk);
    });
    EXPECT_EQ(keysOf(mine), "d c ");
    // The new name and the removal were one step and go back together, and "b" stands at the front
    // again, not at the end. The second undo takes away the three records, but leaves the
    // dictionary, which was made before the first step.
    undo.undoCommand(1);
    EXPECT_EQ(keysOf(mine), "b a c ");
    undo.undoCommand(1);
    EXPECT_EQ(keysOf(mine), "");
}

TEST_F(AttachedData, EntitiesCarryListsOfSeveralPrograms)
{
    const ZrDbObjectId id = addLine(0, 0, 1, 1);
    // Releases the list whether it was accepted or not, so callers can build it within the call.
    // The line is closed on return, and the next call can open it again.
    const auto set = [&](resbuf* list) {
        const ZrDbObjectPointer<ZrDbLine> line(id, ZrDb::kForWrite);
        const Zorv::ErrorStatus status = line->setXData(list);
        zrutRelRb(list);
        return status;
    };
    // Takes over the expected list and releases it with the one found. With nullptr as the
    // program, the data of all programs is compared as one list.
    const auto equals = [&](const wchar_t* program, resbuf* expected) {
        const ZrDbObjectPointer<ZrDbLine> line(id);
        resbuf* const found = line->xData(program);
        const bool same = zrutEqualRb(found, expected);
        zrutRelRb(found);
        zrutRelRb(expected);
        return same;
    };
    // A program must be registered in the drawing before an entity takes its data.
    EXPECT_EQ(set(zrutBuildList(1001, L"WALLS", 1070, 3, 0)), Zorv::eKeyNotFound);
    EXPECT_EQ(database.registerApp(L"WALLS"), Zorv::eOk);
    EXPECT_EQ(database.registerApp(L"COSTS"), Zorv::eOk);
    // Each 1001 begins the data of another program, so one call can set both.
    EXPECT_EQ(set(zrutBuildList(1001, L"WALLS", 1070, 3, 1001, L"COSTS", 1040, 9.5, 1000, L"net", 0)),
              Zorv::eOk);
    // Data is replaced program by program: WALLS goes from 3 to 4, found under another case, and
    // COSTS keeps its 9.5 though it isn't in this list.
    EXPECT_EQ(set(zrutBuildList(1001, L"walls", 1070, 4, 0)), Zorv::eOk);
    EXPECT_TRUE(equals(L"WALLS", zrutBuildList(1001, L"walls", 1070, 4, 0)));
    EXPECT_TRUE(equals(L"COSTS", zrutBuildList(1001, L"COSTS", 1040, 9.5, 1000, L"net", 0)));
    // A program's name without values removes its data, and only that of WALLS is left.
    EXPECT_EQ(set(zrutBuildList(1001, L"COSTS", 0)), Zorv::eOk);
    EXPECT_TRUE(equals(nullptr, zrutBuildList(1001, L"walls", 1070, 4, 0)));
}

// A stranger's file would choose where the program reads.
TEST_F(AttachedData, NothingInAFileIsTakenForAnAddress)
{
    const ZrDbObjectPointer<ZrDbEntity> line(addLine(0, 0, 1, 1), ZrDb::kForWrite);
    const zds_name address{{0x1234, 0}};
    resbuf* const given = zrutBuildList(1001, L"THEIRS", 330, &address, 0);
    // Goes round setXData, which would ask for a registered program, and puts the list where data
    // read from a file would be.
    line->imp()->needExtras().xdata = zr::packedList(given);
    zrutRelRb(given);
    const ValueList list(line->xData());
    ASSERT_TRUE(list && list->next);
    // The entry behind the program's name is still there, but the number 0x1234 in it comes out as
    // 0, not as something to be followed.
    EXPECT_EQ(list->next->value.nameValue[0], 0);
}
