/*
 * Checks how a set of selected entities keeps, finds, joins and drops its entries, using five
 * lines that are drawn afresh before each test. The fixture gathers their ids in drawing order in
 * e, and a set is turned into a string of digits, so one comparison covers members, order and
 * repeats. The later tests go on to undo, nested picks, parts of entities, extents in the view,
 * groups and layers. Steps within a test build on each other, so their order matters.
 */
#include "database/ZrDbDatabase.h"
#include "database/ZrDbGroup.h"
#include "selection/SSetLayerIndex.h"
#include "support/Drafting.h"
#include "support/lines.h"

#include <algorithm>

namespace
{

class Sets : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        type("LINE 0,0 1,0 2,0 3,0 4,0 5,0 \n");
        const ZrDbSpace* space = zrdbSpaceOf(database()->modelSpaceId());
        for (ZrDbStub* stub = space->first(); stub; stub = ZrDbSpace::next(stub))
            e.push_back(stub);
        ASSERT_EQ(e.size(), 5u);
    }

    // Gives one digit per entry, its index in e. An entity that isn't in e would show as 5, and
    // empty places leave no digit.
    std::string places(const SSet& set) // of the entities in e
    {
        std::string text;
        for (const ent_id& entry : set)
            text += static_cast<char>('0' + (std::ranges::find(e, entry.entity) - e.begin()));
        return text;
    }

    std::vector<ZrDbObjectId> e;
};

} // namespace

TEST_F(Sets, KeepTheirPlacesWhenEntriesGo)
{
    SSet set;
    for (const ZrDbObjectId entity : e)
        EXPECT_GE(set.add(entity), 0);
    EXPECT_EQ(set.add(e[3]), 3); // the one that is there
    EXPECT_EQ(set.apnd(e[3], {}, false), 5);
    EXPECT_EQ(places(set), "012343");

    // Place 5 is the last and goes altogether, while place 2 becomes a hole: five nodes with four
    // entries. So the third entry sits at place 3, and there is no fifth one.
    set.del_ind(5, false);
    set.del_ind(2, false);
    EXPECT_EQ(set.node_count(), 5);
    EXPECT_EQ(set.count(), 4);
    EXPECT_EQ(set.get_nth(2), 3);
    EXPECT_EQ(set.get_nth(4), -1);
    EXPECT_EQ(set.find(e[2]), -1);
    EXPECT_EQ(set.find(e[3]), 3);
    EXPECT_EQ(set.add(e[2]), 5); // empty places stay empty
    EXPECT_EQ(places(set), "01342");
}

TEST_F(Sets, FindWhatIsThereAfterManyChanges)
{
    SSet set;
    set.add(e[0]);
    // An entry stays only where i is a multiple of 3. The first such i are 0, 3, 6 and 9, which
    // append the entities 1, 4, 3 and 2, and make_unique() keeps these first occurrences in that
    // order.
    for (int i = 0; i < 1000; ++i) {
        const int place = set.apnd(e[1 + i % 4], {}, false);
        if (i % 3)
            set.del_ind(place, false);
        ASSERT_EQ(set.find(e[0]), 0);
    }
    set.make_unique();
    EXPECT_EQ(places(set), "01432");
}

TEST_F(Sets, CountEntriesWhileOthersGoAndCome)
{
    SSet set;
    std::vector<int> there; // places
    unsigned seed = 1;
    // The seed is fixed, so each run makes the same changes.
    const auto upTo = [&](std::size_t count) { return (seed = seed * 1103515245 + 12345) / 65536 % count; };
    for (int i = 0; i < 2000; ++i) {
        // Below five entries it only adds, so neither remainder is ever taken of zero.
        if (there.size() < 5 || upTo(2)) {
            there.push_back(set.apnd(e[upTo(e.size())], {}, false));
        } else {
            const std::size_t gone = upTo(there.size());
            set.del_ind(there[gone], false);
            there.erase(there.begin() + static_cast<std::ptrdiff_t>(gone));
        }
        const std::size_t n = upTo(there.size());
        ASSERT_EQ(set.get_nth(static_cast<int>(n)), there[n]);
    }
    EXPECT_EQ(set.get_nth(static_cast<int>(there.size())), -1);
}

TEST_F(Sets, JoinAndSubtract)
{
    SSet a, b;
    a.addMultiple({e[0], e[1]}, false);
    b.addMultiple({e[1], e[2]}, false);
    EXPECT_FALSE(a.isContainedIn(b));
    // Joining appends without looking for repeats, so entity 1 is there twice until make_unique().
    a.plus(b);
    EXPECT_EQ(places(a), "0112");
    EXPECT_TRUE(b.isContainedIn(a));
    a.make_unique();
    EXPECT_EQ(places(a), "012");
    SSet copy = a;
    copy.del_ind(0, false);
    copy.add(e[3]);
    EXPECT_EQ(places(copy), "123");
    EXPECT_EQ(places(a), "012");
    a.minus(b);
    EXPECT_EQ(places(a), "0");
    // The set is its own argument here, so it shrinks while it is being read.
    a.minus(a);
    EXPECT_TRUE(a.is_empty());
    EXPECT_FALSE(a.isContainedIn(b));
}

TEST_F(Sets, PassOverWhatUndoHasTakenAway)
{
    SSet set;
    set.addMultiple({e[0], e[4]}, false);
    // One U takes back the whole LINE command with its five lines. The set keeps its entries,
    // which count again after REDO.
    type("U\n");
    EXPECT_TRUE(set.is_empty());
    type("REDO\n");
    EXPECT_EQ(places(set), "04");
}

TEST_F(Sets, TellNestedPicksApart)
{
    elab_stack path{{{-3, 1000, 0}, {-4, 2000, 0}}};
    const auto pick = std::make_shared<const Selector>(Selector::PickPoint);
    const auto window = std::make_shared<const Selector>(Selector::Window);
    const auto nested = Selector::set_leaf(pick, path, false);
    // If nested shared this path instead of keeping its own, the comparison of the two nested
    // picks below would find them equal.
    path.entries[1].address = 3000;
    const ent_id direct(e[0], pick);
    EXPECT_TRUE(direct == ent_id(e[0], window));
    EXPECT_FALSE(direct == ent_id(e[0], nested));
    EXPECT_FALSE(ent_id(e[0], nested) == ent_id(e[0], Selector::set_leaf(pick, path, false)));
    EXPECT_TRUE(direct == ent_id(e[0], Selector::set_leaf(pick, path, true)));
    path.entries.resize(1);
    EXPECT_EQ(Selector::set_leaf(pick, path, false), pick);
}

TEST_F(Sets, KeepPartsOfOneEntityTogether)
{
    const auto part = [](long long index) { return subent_id{{ZrDb::kFaceSubentType, index}, {}, 0, false}; };
    SSet a, b;
    // The entity is added once and later calls return its place. Part 1 comes twice but counts
    // once, so two parts and the whole e[1] make 3.
    for (const long long index : {1, 2, 1})
        a.addSubentitySelection(a.add(e[0]), part(index));
    b.addSubentitySelection(b.add(e[0]), part(3));
    a.add(e[1]);
    EXPECT_EQ(a.countWithSubents(), 3);
    EXPECT_FALSE(a.subentIn(b.at(0)));
    a.plus(b);
    a.make_unique();
    EXPECT_EQ(a.countWithSubents(), 4);
    EXPECT_TRUE(a.subentIn(b.at(0)));
    a.removeSubentitySelections(0, {part(1), part(2)}, false);
    EXPECT_EQ(places(a), "01");
    a.removeSubentitySelections(0, {part(3)}, false); // the last one takes the entry along
    EXPECT_EQ(places(a), "1");
}

TEST_F(Sets, KnowWhereTheyAreSeen)
{
    SSet set;
    set.add(e[0]);
    ZrGePoint2d low, high;
    ASSERT_TRUE(set.pextents(low, high));
    const double length = high.x - low.x;
    type("UCS Z 45 \nPLAN \n");
    set.wipe(false);
    type("LINE 0,0 1,0 \n"); // it lies level in the turned view
    // The new line isn't in e, so it is reached by going on from the last one that is.
    ZrDbStub* newest = e.back();
    while (ZrDbStub* const next = ZrDbSpace::next(newest))
        newest = next;
    set.add(newest);
    ASSERT_TRUE(set.pextents(low, high));
    EXPECT_NEAR(high.x - low.x, length, 1e-6);
    EXPECT_NEAR(high.y, low.y, 1e-6);
    type("-LAYER OFF 0\nY \n");
    EXPECT_FALSE(set.pextents(low, high));
}

TEST_F(Sets, CountWholeGroupsAsOneAndKnowTheirLayers)
{
    SSet set;
    set.addMultiple({e[0], e[1], e[2], e[3]}, false);
    inCommand([this] {
        // Entities 0 to 3 are selected. The first two groups are complete and count 1 each,
        // although they share e[1]. The third lacks e[4], so e[3] counts alone.
        for (const ZrDbObjectIdArray& members : {ZrDbObjectIdArray{e[0], e[1]}, {e[1], e[2]}, {e[3], e[4]}}) {
            auto* const group = new ZrDbGroup(L"");
            zrdbAddGroup(database(), group);
            group->append(members);
            group->close();
        }
    });
    EXPECT_EQ(set.countWithGroups(), 3); // two that share a member, and one that isn't whole
    // The local set hides the fixture's function of that name, hence this->.
    this->set(L"GROUPDISPLAYMODE", 0);
    EXPECT_EQ(set.countWithGroups(), 4);
    this->set(L"GROUPDISPLAYMODE", 2);

    SSetLayerIndex layers;
    EXPECT_EQ(layers.compute(set), 1);
    EXPECT_TRUE(layers.unhighlightLayer(database()->layerZero()));
    EXPECT_FALSE(layers.unhighlightLayer(e[0]));
}

TEST_F(Sets, TakeTheNewestObjectOfASheet)
{
    type("-LAYOUT N S1\n-LAYOUT S S1\nLINE 5,5 6,6 \n-LAYOUT C S1\nS2\n-LAYOUT S S2\nLIST L\n");
    EXPECT_FALSE(hasSaid("outside of the view")) << "the sheet itself is no object";
    type("\nLINE 5000,5 5001,6 \nLIST L\n");
    EXPECT_TRUE(hasSaid("outside of the view"));
    type("\n");
    set(L"TILEMODE", 1);
}
