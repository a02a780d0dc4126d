// Objects of blocks and references that are edited in place.
#include <filesystem>

#include "application/current_drawing.h"
#include "commandloop/drawing_upkeep.h"
#include "database/external_references.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbField.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbLongTransaction.h"
#include "database/ZrDbText.h"
#include "documents/ZrApDocManager.h"
#include "modules/graphics/trace_fading.h"
#include "modules/references/reference_changes.h"
#include "references/ZrApLongTransactionManager.h"
#include "regeneration/draw_order.h"
#include "support/seen_colours.h"

namespace
{

// Ids come in the iterator's order, and the tests rely on that when they take entry 0 for the
// first object. The pointer that opens the record is a temporary, gone before the loop's first
// step.
ZrDbObjectIdArray entitiesOf(ZrDbObjectId block)
{
    ZrDbObjectIdArray ids;
    for (ZrDbBlockTableRecordIterator each(ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->space(), true,
                                           true);
         !each.done(); each.step())
        ids.append(each.getEntityId());
    return ids;
}

// Drives one edit through the manager: takeOut fills transaction, and putBack or giveUp ends that
// same edit. All three run inside inCommand, so a single U takes back a whole putBack just as it
// would a typed command.
class EditingInPlace : public DrawnObjects
{
protected:
    ZrDbObjectId block(const wchar_t* name)
    {
        ZrDbObjectId id;
        ZrDbSymbolUtilities::getBlockId(id, name, database());
        return id;
    }

    // The working copies go to model space, where the tests move and erase them. The list is
    // passed by value, so the caller's own list stays as it was and can be used again after the
    // edit.
    Zorv::ErrorStatus takeOut(ZrDbObjectIdArray objects)
    {
        Zorv::ErrorStatus status = Zorv::eOk;
        inCommand([&] {
            ZrDbIdMapping errors;
            status = manager().checkOut(transaction, objects, database()->modelSpaceId(), errors, {});
        });
        return status;
    }
    Zorv::ErrorStatus putBack()
    {
        Zorv::ErrorStatus status = Zorv::eOk;
        inCommand([&] {
            ZrDbIdMapping errors;
            status = manager().checkIn(transaction, errors, false);
        });
        return status;
    }
    Zorv::ErrorStatus giveUp()
    {
        Zorv::ErrorStatus status = Zorv::eOk;
        inCommand([&] { status = manager().abortLongTransaction(transaction, false); });
        return status;
    }

    static ZrApLongTransactionManager& manager() { return *zrapLongTransactionManagerPtr(); }
    std::string editedName() { return variable<std::string>(L"REFEDITNAME"); }

    ZrDbObjectId transaction;
};

TEST_F(EditingInPlace, PutsChangedNewAndErasedObjectsBackIntoTheBlock)
{
    // Inserted at 6,0, the block shows its objects 6 further right: 2,1 on its line appears at
    // 8,1, and the right end of its circle, 4,4, at 10,4.
    type("LINE 1,1 5,1 \nCIRCLE 3,4 1\n-BLOCK door\n0,0\nall\n\n-INSERT door\n6,0 1 1 0\n");
    const ZrDbObjectIdArray originals = entitiesOf(block(L"door"));
    ASSERT_EQ(originals.length(), 2);
    ASSERT_EQ(takeOut(originals), Zorv::eOk);
    EXPECT_EQ(editedName(), "door");
    EXPECT_FALSE(isDrawnNear(8, 1)); // its blocks don't show what is edited
    EXPECT_EQ(colourAt(2, 1), Seen::white);

    type("MOVE 2,1\n\n0,0 0,1\nERASE 4,4\n\nLINE 1,3 5,3 \n");
    ASSERT_EQ(putBack(), Zorv::eOk);
    EXPECT_EQ(editedName(), "");
    EXPECT_TRUE(isDrawnNear(8, 2)); // in each of them
    EXPECT_TRUE(isDrawnNear(8, 3));
    EXPECT_FALSE(isDrawnNear(8, 1));
    EXPECT_FALSE(isDrawnNear(10, 4));
    EXPECT_EQ(entitiesOf(block(L"door")).length(), 2);
    EXPECT_EQ(entitiesOf(block(L"door"))[0], originals[0]); // whoever refers to it finds it
    EXPECT_EQ(entitiesOf(database()->modelSpaceId()).length(), 1);

    // One U takes back the whole of putBack, and the edit is open again. The block then has its
    // old line and circle, which also makes 2, like the two lines before.
    type("U\n");
    EXPECT_EQ(editedName(), "door");
    EXPECT_EQ(entitiesOf(block(L"door")).length(), 2);
    type("REDO\n");
    EXPECT_TRUE(isDrawnNear(8, 2));
    // Five steps lie behind the REDO: putBack, LINE, ERASE, MOVE and takeOut. Undoing the last of
    // them ends the edit, and the reference shows the old line at 8,1 again.
    type("U\nU\nU\nU\nU\n");
    EXPECT_EQ(editedName(), "");
    EXPECT_TRUE(isDrawnNear(8, 1));
}

TEST_F(EditingInPlace, BeginsWithNothingForNewTraces)
{
    type("(progn (entmake '((0 . \"BLOCK\") (2 . \"trace\") (70 . 0) (10 0.0 0.0 0.0)))"
         "(entmake '((0 . \"ENDBLK\"))) (entmake '((0 . \"INSERT\") (2 . \"trace\") (10 6.0 0.0 0.0))))\n");
    const ZrDbObjectId reference = entitiesOf(database()->modelSpaceId())[0];
    inCommand([&] {
        ZrDbIdMapping errors;
        ZrDbObjectIdArray none;
        // An ordinary checkOut needs at least one object. traceCheckOut does without, as it is
        // given the block that the new objects go to.
        EXPECT_EQ(manager().checkOut(transaction, none, database()->modelSpaceId(), errors, {}),
                  Zorv::eBadArgument);
        EXPECT_EQ(
            manager().traceCheckOut(transaction, none, database()->modelSpaceId(), block(L"trace"), errors),
            Zorv::eOk);
        // The lock keeps ERASE ALL from taking the reference, so two objects are left: the
        // reference and the new line. After traceCheckIn it no longer holds, and the second ERASE
        // ALL empties model space.
        ZrDbObjectPointer<ZrDbLongTransaction>(transaction, ZrDb::kForWrite)->lockReference(reference);
    });
    type("ERASE ALL\n\nLINE 1,1 5,1 \n");
    EXPECT_EQ(entitiesOf(database()->modelSpaceId()).length(), 2) << "the reference can't be picked";
    inCommand([&] {
        ZrDbIdMapping errors;
        EXPECT_EQ(manager().traceCheckIn(transaction, errors, false), Zorv::eOk);
    });
    EXPECT_TRUE(isDrawnNear(8, 1));
    EXPECT_EQ(entitiesOf(block(L"trace")).length(), 1);
    type("ERASE ALL\n\n");
    EXPECT_EQ(entitiesOf(database()->modelSpaceId()).length(), 0);
}

TEST_F(EditingInPlace, LeavesTheBlockAloneWhenItIsGivenUp)
{
    type("LINE 1,1 5,1 \n-BLOCK door\n0,0\nall\n\n-INSERT door\n6,0 1 1 0\nLINE 1,3 5,3 \n");
    ASSERT_EQ(takeOut(entitiesOf(block(L"door"))), Zorv::eOk);
    EXPECT_NE(colourAt(2, 3), Seen::white); // all others are pale
    type("XFADECTL 0\n");
    EXPECT_EQ(colourAt(2, 3), Seen::white);
    type("XFADECTL 50\n");
    // XFADECTL stays at 50 here, so the colour at 2,3 follows the first argument alone: white for
    // false, pale for true.
    inCommand([] { zrediDimDisplay(false, false); });
    EXPECT_EQ(colourAt(2, 3), Seen::white);
    inCommand([] { zrediDimDisplay(true, false); });
    EXPECT_NE(colourAt(2, 3), Seen::white);
    type("MOVE 2,1\n\n0,0 0,1\n");
    // The moved copy is thrown away, and the block still has its line at y = 1. Model space keeps
    // the reference and the line at y = 3.
    EXPECT_EQ(giveUp(), Zorv::eOk);
    EXPECT_TRUE(isDrawnNear(8, 1));
    EXPECT_EQ(colourAt(2, 3), Seen::white);
    EXPECT_EQ(entitiesOf(database()->modelSpaceId()).length(), 2);
    EXPECT_EQ(editedName(), "");
}

TEST_F(EditingInPlace, ReachesIntoReferences)
{
    std::string folder = "/tmp/zorv-editing-XXXXXX";
    // mkdtemp writes the name it picks over the six X's in place, so it needs a string that can be
    // changed.
    folder = mkdtemp(folder.data());
    type("-LAYER Make Walls\nColor 1 Walls\n\nLINE 1,1 5,1 \nSAVEAS\n\n" + folder + "/site.dwg\n");
    close();
    newDrawing();
    type("XDWGFADECTL 0\n-XREF Attach " + folder + "/site.dwg\n0,0 1 1 0\n");
    const ZrDbDatabase& site = *ZrDbObjectPointer<ZrDbBlockTableRecord>(block(L"site"))->xrefDatabase();
    ASSERT_EQ(takeOut(entitiesOf(site.modelSpaceId())), Zorv::eOk);
    EXPECT_EQ(editedName(), "site");
    EXPECT_TRUE(anyLongTransactionActive());
    EXPECT_EQ(colourAt(2, 1), Seen::red);
    type("MOVE 2,1\n\n0,0 0,3\n");
    ASSERT_EQ(putBack(), Zorv::eOk);
    EXPECT_EQ(entitiesOf(database()->modelSpaceId()).length(), 1);
    EXPECT_EQ(colourAt(2, 4), Seen::red);
    // Looks the line up anew at each call, so it tells what the reference's own database holds at
    // that moment: 1 + 3 = 4 after the move, 1 after U, 4 after REDO. Undo in this drawing has to
    // reach into that other database.
    const auto heightOfLine = [&] {
        return ZrDbObjectPointer<ZrDbLine>(entitiesOf(site.modelSpaceId())[0])->startPoint().y;
    };
    EXPECT_EQ(heightOfLine(), 4);
    type("U\n");
    EXPECT_EQ(heightOfLine(), 1);
    EXPECT_EQ(editedName(), "site");
    type("REDO\n");
    EXPECT_EQ(heightOfLine(), 4);
    EXPECT_EQ(colourAt(2, 4), Seen::red);
    type("-XREF Reload site\nU\nU\nU\n"); // what is read anew has no steps of its own
    EXPECT_TRUE(isDrawnNear(2, 1));
    std::filesystem::remove_all(folder);
}

TEST_F(EditingInPlace, KeepsFields)
{
    type("TEXT 1,1\n1\n0\n%<\\ZrVar LTSCALE>%\n\n-BLOCK sign\n0,0\nall\n\n-INSERT sign\n6,0 1 1 0\n");
    const ZrDbObjectId text = entitiesOf(block(L"sign"))[0];
    ASSERT_EQ(takeOut(entitiesOf(block(L"sign"))), Zorv::eOk);
    type("MOVE Last\n\n0,0 0,1\n");
    ASSERT_EQ(putBack(), Zorv::eOk);
    // A text that had kept just its last value would go on showing the old scale. The 7 shows that
    // the field came back too, under the id taken before the edit.
    type("LTSCALE 7\nREGEN\n");
    EXPECT_EQ(ZrDbObjectPointer<ZrDbText>(text)->textString(), L"7");

    newDrawing();
    const char* const size = "(entmake '((0 . \"DIMENSION\") (70 . 0) (10 0 3 0) (13 0 0 0) (14 8 0 0)))\n";
    type(std::string(size) + size);
    const ZrDbObjectIdArray sizes = entitiesOf(database()->modelSpaceId());
    inCommand([&] {
        ZrDbField scale;
        scale.setFieldCode(L"%<\\ZrVar LTSCALE>% mm");
        ZrDbField::setField(ZrDbObjectPointer<ZrDbDimension>(sizes[0], ZrDb::kForWrite).object(), L"TEXT",
                            scale);
        ZrDbObjectIdArray first, second;
        first.append(sizes[0]);
        second.append(sizes[1]);
        // Sources and targets have to pair up: one against two is refused, while one against one
        // gives the second dimension the field of the first.
        EXPECT_EQ(updateFieldObjectsContents(first, sizes), Zorv::eBadArgument);
        EXPECT_EQ(updateFieldObjectsContents(first, second), Zorv::eOk);
    });
    type("-BLOCK sizes\n0,0\nall\n\n-INSERT sizes\n6,0 1 1 0\n");
    const ZrDbObjectIdArray inBlock = entitiesOf(block(L"sizes"));
    ASSERT_EQ(takeOut(inBlock), Zorv::eOk);
    // Moves one of the two dimensions, so one goes back changed and the other as it was. Both must
    // still have their field.
    type("MOVE Last\n\n0,0 0,1\n");
    ASSERT_EQ(putBack(), Zorv::eOk);
    type("LTSCALE 5\nREGEN\n");
    for (const ZrDbObjectId each : inBlock)
        EXPECT_EQ(ZrDbObjectPointer<ZrDbDimension>(each)->shownText(), L"5 mm");
}

class Refusing : public ZrApLongTransactionReactor
{
public:
    // A veto counts while the manager is asking, which is inside this call. Called outside it, as
    // the test below does once, veto returns eNotApplicable.
    void beginCheckOut(ZrDbLongTransaction&, ZrArray<ZrDbObjectId>&) override { veto(); }
};

TEST_F(EditingInPlace, RefusesWhatCantBeTakenOut)
{
    type("LINE 1,1 5,1 \n-BLOCK door\n0,0\nall\n\nCIRCLE 3,4 1\n");
    const ZrDbObjectIdArray originals = entitiesOf(block(L"door"));
    EXPECT_EQ(takeOut({}), Zorv::eBadArgument);
    ZrDbObjectIdArray mixed = originals;
    mixed.append(entitiesOf(database()->modelSpaceId())[0]);
    EXPECT_EQ(takeOut(mixed), Zorv::eDifferentOwners);

    Refusing reactor;
    EXPECT_EQ(reactor.veto(), Zorv::eNotApplicable);
    manager().addReactor(&reactor);
    EXPECT_EQ(takeOut(originals), Zorv::eVetoed);
    EXPECT_EQ(entitiesOf(database()->modelSpaceId()).length(), 1); // the circle
    // The manager was given the address of a local object, so the reactor has to be taken off
    // before the function ends, and here before the next takeOut, which must succeed.
    manager().removeReactor(&reactor);
    EXPECT_EQ(editedName(), "");

    EXPECT_EQ(takeOut(originals), Zorv::eOk);
    inCommand([&] {
        ZrDbObjectPointer<ZrDbLongTransaction>(transaction, ZrDb::kForWrite)->setDisallowDrawOrder(true);
        const ZrDbObjectIdArray all = entitiesOf(database()->modelSpaceId());
        EXPECT_EQ(zredDrawOrderInherit(all[0], {all[1]}, kDrawOrderBelow), Zorv::eOk);
        EXPECT_EQ(entitiesInDrawOrder(database()->modelSpaceId())[0], static_cast<ZrDbStub*>(all[0]));
    });
    type("AUDIT Yes\n");
    EXPECT_EQ(editedName(), "door");
    ZrDbObjectId second;
    // checkOut writes to transaction, so the running edit's id is kept elsewhere during the call
    // that must fail. It is put back before giveUp, which has to end the first edit.
    std::swap(transaction, second);
    EXPECT_EQ(takeOut(originals), Zorv::eEditedInPlace);
    transaction = second;
    EXPECT_EQ(giveUp(), Zorv::eOk);
    EXPECT_EQ(manager().addClassFilter(ZrDbEntity::desc()), Zorv::eWrongKind);
}

TEST_F(EditingInPlace, LeavesWhatLiesAroundAlone)
{
    type("LINE 0,0 5,0 \n-BLOCK bar\n0,0\nall\n\n-INSERT bar\n0,0 1 1 0\nCIRCLE 20,20 3\n");
    ASSERT_EQ(takeOut(entitiesOf(block(L"bar"))), Zorv::eOk);
    // ALL meets three objects: the working copy of the line, and the reference and the circle,
    // which lie outside the edit and stay. After giveUp the circle can be picked at its top, 20 +
    // 3 = 23.
    type("ERASE ALL\n\n");
    EXPECT_TRUE(hasSaid("2 objects aren't part of what is edited in place"));
    EXPECT_EQ(giveUp(), Zorv::eOk);
    type("ERASE 20,23 \n");
    EXPECT_TRUE(hasSaid("1 found"));
}

TEST_F(EditingInPlace, KeepsTheAttributesOfReferences)
{
    type("ATTDEF\n\nROOM\n\nhall\n1,2\n0.5\n0\n-BLOCK named\n0,0\nLast\n\n");
    type("-INSERT\nnamed\n0,0\n\n\n\nkitchen\n-BLOCK flat\n0,0\nall\n\n-INSERT flat\n5,0 1 1 0\n");
    ASSERT_EQ(takeOut(entitiesOf(block(L"flat"))), Zorv::eOk);
    type("MOVE Last\n\n0,0 0,1\n");
    ASSERT_EQ(putBack(), Zorv::eOk);
    // The inner reference was moved to 0,1 within flat, and flat sits at 5,0, so exploding flat
    // leaves it at 5,1. U and REDO come first, so that attributes restored by a redo are checked
    // as well.
    type("U\nREDO\nEXPLODE Last\n\nAUDIT Yes\n");
    EXPECT_TRUE(hasSaid("Errors found: 0"));
    type("LIST Last\n\n");
    const std::string found = said();
    EXPECT_NE(found.find("X=5.0000  Y=1.0000"), std::string::npos) << found;
    EXPECT_NE(found.find("ROOM: kitchen"), std::string::npos) << found;
}

} // namespace
