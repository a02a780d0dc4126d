// Groups and draw order after the work of programs.
#include "commandloop/drawing_upkeep.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbGroup.h"
#include "regeneration/draw_order.h"
#include "regeneration/ZrScandr.h"
#include "support/Drafting.h"
#include "support/temporary_folder.h"

class Upkeep : public Drafting
{
};

TEST_F(Upkeep, TakesAwayGroupsWithoutNameAndMembers)
{
    type("LINE 0,0 1,0 \n");
    // Opens the dictionary anew for each count and closes it again with the end of the statement,
    // so it is never left open for the commands in between.
    const auto count = [&] {
        return ZrDbObjectPointer<ZrDbDictionary>(database()->groupDictionaryId())->numEntries();
    };
    inCommand([&] {
        // Together with the used group below this makes three: empty with a name, empty without
        // one, and unnamed with a member. Only the second may go. The cast gives both list
        // elements one type, which a bare nullptr would prevent.
        for (const wchar_t* const name : {L"Doors", static_cast<const wchar_t*>(nullptr)}) {
            auto* const group = new ZrDbGroup;
            ASSERT_EQ(zrdbAddGroup(curDwg, group, name), Zorv::eOk);
            group->close();
        }
        auto* const used = new ZrDbGroup;
        ASSERT_EQ(zrdbAddGroup(curDwg, used), Zorv::eOk);
        EXPECT_EQ(used->append(eidlast()), Zorv::eOk);
        used->close();
    });
    EXPECT_EQ(count(), 3);
    const TemporaryFolder folder;
    const std::string file = folder / "groups.dwg";
    type("SAVEAS\n\n" + file + "\n");
    // Saving leaves the groups in memory as they are; it takes the explicit call to bring them
    // down to two.
    EXPECT_EQ(count(), 3);
    inApplication([&] { zredPurgeEmptyAnonymousGroups(document()); });
    EXPECT_EQ(count(), 2);
    close();
    newDrawing();
    type("OPEN " + file + "\n");
    // Three were in memory when the file was saved, yet two come back, and the drawing does not
    // count as changed after opening.
    EXPECT_EQ(count(), 2);
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);
}

TEST_F(Upkeep, PutsNewObjectsBesideThoseTheyWereMadeFrom)
{
    type("LINE 0,0 1,0 \nLINE 0,1 1,1 \nLINE 0,2 1,2 \n");
    std::vector<ZrDbStub*> lines = entitiesInDrawOrder(database()->modelSpaceId());
    ASSERT_EQ(lines.size(), 3u);
    // Treats the last line as newly made from the given object. The status is carried out by
    // reference, as the work happens inside a command.
    const auto inherit = [&](ZrDbObjectId from, ZrEdDrawOrderCmdType kind) {
        Zorv::ErrorStatus status = Zorv::eOk;
        inCommand([&] { status = zredDrawOrderInherit(from, {ZrDbObjectId(lines[2])}, kind); });
        return status;
    };
    using Order = std::vector<ZrDbStub*>;
    const auto order = [&] { return entitiesInDrawOrder(database()->modelSpaceId()); };
    set(L"DRAWORDERCTL", 1);
    // With this setting the call succeeds but moves nothing.
    EXPECT_EQ(inherit(lines[0], kDrawOrderBelow), Zorv::eOk);
    EXPECT_EQ(order(), lines);
    set(L"DRAWORDERCTL", 3);
    // Below needs an object to go by, whereas the top, asked for further down, is reached without
    // one.
    EXPECT_EQ(inherit({}, kDrawOrderBelow), Zorv::eNullId);
    EXPECT_EQ(inherit(lines[0], kDrawOrderBelow), Zorv::eOk);
    EXPECT_EQ(order(), (Order{lines[2], lines[0], lines[1]}));
    EXPECT_EQ(inherit(lines[0], kDrawOrderAbove), Zorv::eOk);
    EXPECT_EQ(order(), (Order{lines[0], lines[2], lines[1]}));
    EXPECT_EQ(inherit({}, kDrawOrderTop), Zorv::eOk);
    EXPECT_EQ(order(), lines);
}
