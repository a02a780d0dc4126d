/*
 * Checks the calls with which programs make, fill, copy, change and free selection sets, and the
 * error numbers of those that are refused. The tests draw lines with typed commands, take their
 * names from drawn() in the order of the drawing and pass them to the calls inside a command. A
 * set is itself known by a name of the same type as an object's, so the two can be mixed up, and
 * some tests do that on purpose. After each test the sets are freed before the drawing goes,
 * because their number is limited for all drawings together.
 */
#include "modules/selection/selection_sets.h"
#include "scripting/selection_sets.h"

#include "support/Drafting.h"

#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbFullSubentPath.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbSpace.h"
#include "variables/asymb.h"

// Selection sets that programs make and hold.
class SelectionSets : public Drafting
{
protected:
    // Lists the names of the objects in model space, in the order in which they were drawn. Erased
    // ones are left out.
    std::vector<zds_name> drawn() const
    {
        std::vector<zds_name> names;
        const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
        for (ZrDbStub* entity = space->first(true); entity; entity = ZrDbSpace::next(entity, true))
            zrdbGetZdsName(names.emplace_back(), entity);
        return names;
    }
    // Gives −1 for a set that has been freed or has gone with its drawing, which differs from the
    // 0 of an empty one.
    static int length(const zds_name& set)
    {
        int length = -1;
        return zredSSLength(&set, &length) == ListStatus::Normal ? length : -1;
    }
    // The pointer is a temporary, so the line is open just while its start is read and doesn't
    // stand in the way of a later change.
    static double startX(const zds_name& line)
    {
        ZrDbObjectId id;
        zrdbGetObjectId(id, line);
        return ZrDbObjectPointer<ZrDbLine>(id)->startPoint().x;
    }
    // The sets go first, while there is still a drawing in which a command can run.
    void TearDown() override
    {
        inCommand([] { freeSelectionSets(); });
        Drafting::TearDown();
    }
};

TEST_F(SelectionSets, TakeAndGiveObjects)
{
    type("LINE 0,0 10,0 \nLINE 0,5 10,5 \nLINE 0,9 10,9 \n");
    inCommand([&] {
        const std::vector<zds_name> lines = drawn();
        ASSERT_EQ(lines.size(), 3U);
        zds_name set{}, same{}, copy{}, member{};
        // Without an object and without a set this makes a new, empty set.
        ASSERT_EQ(zredSSAdd(nullptr, nullptr, &set), ListStatus::Normal);
        EXPECT_EQ(length(set), 0);
        EXPECT_EQ(zredSSAdd(&lines[1], &set, &same), ListStatus::Normal);
        EXPECT_EQ(same, set);
        // One of the three lines is in the set already and isn't added twice, so the length is 3
        // and not 4.
        EXPECT_EQ(zredSSAddMultiple(lines, &set, &same, false), ListStatus::Normal);
        EXPECT_EQ(length(set), 3);
        EXPECT_EQ(zredSSName(&set, 0, &member), ListStatus::Normal);
        // The members keep the order in which they came in, so the line that was added by itself
        // stands at 0.
        EXPECT_EQ(member, lines[1]);
        EXPECT_EQ(zredSSName(&set, 3, &member), ListStatus::Error);

        EXPECT_EQ(zredSSCopy(&set, &copy), ListStatus::Normal);
        EXPECT_EQ(zredSSDel(&lines[1], &set), ListStatus::Normal);
        EXPECT_EQ(zredSSDel(&lines[1], &set), ListStatus::Error);
        EXPECT_EQ(zredSSMemb(&lines[1], &set), ListStatus::Error);
        // The copy has members of its own and still holds the line that was taken out of the set.
        EXPECT_EQ(zredSSMemb(&lines[1], &copy), ListStatus::Normal);
        EXPECT_EQ(zredSSDelMultiple({}, &set), ListStatus::Error);
        EXPECT_EQ(zredSSFree(&set), ListStatus::Normal);
        // Freeing a set again does no harm and isn't an error.
        EXPECT_EQ(zredSSFree(&set), ListStatus::Normal);
        EXPECT_EQ(length(set), -1);
        EXPECT_EQ(length(copy), 3);
    });
}

TEST_F(SelectionSets, RefuseWhatIsNoObject)
{
    type("LINE 0,0 10,0 \n");
    inCommand([&] {
        const zds_name line = drawn().front();
        zds_name set{}, layer{}, result{};
        zredSSAdd(&line, nullptr, &set);
        zrdbGetZdsName(layer, database()->layerZero());
        // The made-up name begins like the line's but has another second half. It gives a
        // different error number than the names of a layer, of nothing and of a set.
        const zds_name madeUp{{line[0], 7}}, null{{0, 0}};
        for (const auto& [name, error] : {std::pair(madeUp, 2), {layer, 5}, {null, 5}, {set, 5}}) {
            ol_errno = 0;
            EXPECT_EQ(zredSSAdd(&name, &set, &result), ListStatus::Error);
            EXPECT_EQ(ol_errno, error);
        }
        // One wrong name among several is enough to refuse them all.
        EXPECT_EQ(zredSSAddMultiple(std::array{line, layer}, nullptr, &result, false), ListStatus::Error);
        // Here an object stands in the place of the set, which has its own error number.
        EXPECT_EQ(zredSSAdd(&line, &line, &result), ListStatus::Error);
        EXPECT_EQ(ol_errno, 4);
        EXPECT_EQ(length(set), 1);
    });
}

TEST_F(SelectionSets, AreLimitedInNumberAndEndWithTheirDrawing)
{
    type("LINE 0,0 10,0 \n");
    // Both names are used in several commands and drawings, so they are kept outside of the
    // lambdas.
    zds_name first{}, other{};
    inCommand([&] {
        const zds_name line = drawn().front();
        zredSSAdd(&line, nullptr, &first);
    });
    newDrawing();
    type("LINE 0,0 10,0 \n");
    inCommand([&] {
        const zds_name line = drawn().front();
        // The set takes the line in spite of the other drawing and then holds one of each.
        zredSSAdd(&line, &first, &other); // of another drawing than the set's
        zds_name set{};
        // The set of the first drawing is still open, so the count begins at 1 and the loop fills
        // up to 128. The warning comes when 126 are open, two before the end.
        for (int open = 1; open < 128; ++open) {
            EXPECT_EQ(zredSSResourceTooLow(), open >= 126);
            EXPECT_EQ(zredSSAdd(nullptr, nullptr, &set), ListStatus::Normal);
        }
        EXPECT_EQ(zredSSAdd(nullptr, nullptr, &other), ListStatus::Error);
        EXPECT_EQ(ol_errno, 3);
        zredSSFree(&set);
        EXPECT_EQ(zredSSAdd(nullptr, nullptr, &other), ListStatus::Normal);
        // The place of the freed set is used again but its number isn't, so an old name can't mean
        // the new set.
        EXPECT_GT(other[0], set[0]);
        EXPECT_EQ(length(first), 2);
    });
    // The set made here ends with its drawing. The first one belongs to the other drawing and
    // merely loses the line that has gone.
    close();
    inCommand([&] {
        EXPECT_EQ(length(other), -1);
        EXPECT_EQ(length(first), 1);
    });
}

TEST_F(SelectionSets, MoveTogetherOrNotAtAll)
{
    // The third line is drawn on the layer that is then locked.
    type("LINE 0,0 10,0 \nLINE 0,5 10,5 \n-LAYER\nMake\nfixed\n\nLINE 0,9 10,9 \n-LAYER\nLOck\nfixed\n\n");
    inCommand([&] {
        const std::vector<zds_name> lines = drawn();
        zds_name set{};
        zredSSAddMultiple(lines, nullptr, &set, false);
        // The shift stands in the last column, so this moves by 3 along x.
        const double move[4][4] = {{1, 0, 0, 3}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
        const double mirror[4][4] = {{-1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
        EXPECT_EQ(zredXformSS(&set, move), ListStatus::Error);
        EXPECT_EQ(ol_errno, 35);
        // The first line could have been moved, but the locked one stops the whole set.
        EXPECT_EQ(startX(lines[0]), 0);
        zredSSDel(&lines[2], &set);
        // The −1 in the first column turns the objects into their mirror image, which is refused
        // whatever the set holds.
        EXPECT_EQ(zredXformSS(&set, mirror), ListStatus::Error);
        EXPECT_EQ(ol_errno, 82);
        EXPECT_EQ(zredXformSS(&set, move), ListStatus::Normal);
        EXPECT_EQ(startX(lines[0]), 3);
        EXPECT_EQ(startX(lines[1]), 3);
    });
}

TEST_F(SelectionSets, HoldPartsOfObjects)
{
    type("PLINE 0,0 10,0 10,10 \n");
    inCommand([&] {
        ZrDbObjectId id;
        zrdbGetObjectId(id, drawn().front());
        const ZrDbFullSubentPath first(id, {ZrDb::kEdgeSubentType, 1}),
            second(id, {ZrDb::kEdgeSubentType, 2});
        zds_name set{};
        EXPECT_EQ(zredSSSubentAdd(first, nullptr, &set), ListStatus::Normal);
        EXPECT_EQ(zredSSSubentMemb(second, &set), ListStatus::Error);
        EXPECT_EQ(zredSSSubentAdd(second, &set, &set), ListStatus::Normal);
        int parts = 0;
        // Both edges belong to one polyline, so they are two parts of the entry 0 and not two
        // entries.
        EXPECT_EQ(zredSSSubentLength(&set, 0, &parts), ListStatus::Normal);
        EXPECT_EQ(parts, 2);
        ZrDbFullSubentPath path;
        EXPECT_EQ(zredSSSubentName(&set, 0, 1, path), ListStatus::Normal);
        EXPECT_EQ(path.subentId(), second.subentId());
        EXPECT_EQ(zredSSSubentName(&set, 0, 2, path), ListStatus::Error);
        EXPECT_EQ(zredSSSubentDel(first, &set), ListStatus::Normal);
        EXPECT_EQ(zredSSSubentDel(second, &set), ListStatus::Normal);
        // When its last part is taken out, the object leaves the set too.
        EXPECT_EQ(length(set), 0);
    });
}

TEST_F(SelectionSets, StandForWhatTheUserPicks)
{
    type("LINE 0,0 10,0 \nLINE 0,5 10,5 \n");
    inCommand([&] {
        const zds_name line = drawn().front();
        resbuf* picked = nullptr;
        EXPECT_EQ(zredSSGetFirst(nullptr, &picked), ListStatus::Normal);
        // With nothing picked the call still succeeds and hands over a list of one empty item,
        // which has to be released.
        EXPECT_EQ(picked->restype, ItemType::None);
        zrutRelRb(picked);
        zds_name set{};
        zredSSAdd(&line, nullptr, &set);
        EXPECT_EQ(zredSSSetFirst(&set, nullptr), ListStatus::Normal);
        EXPECT_EQ(zredSSGetFirst(nullptr, &picked), ListStatus::Normal);
        ASSERT_EQ(picked->restype, RTPICKS);
        EXPECT_EQ(zredSSMemb(&line, &picked->value.nameValue), ListStatus::Normal);
        zrutRelRb(picked);
    });
    // The command takes the set as already picked and asks for no objects, so one of the two lines
    // is left.
    type("ERASE\n");
    EXPECT_EQ(drawn().size(), 1U);
    inCommand([] { EXPECT_EQ(zredSSSetFirst(nullptr, nullptr), 1); });
}
