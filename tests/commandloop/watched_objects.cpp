/*
 * Checks how watchers are told of changed dictionary entries and of typed text. One watcher
 * gathers changes until the command has ended, another hears of them at once, and both follow the
 * same dictionary through what they hear in objectsChanged(). The watchers must be set up with
 * init() before the changes that they are to report.
 */
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbText.h"
#include "database/ZrDbXrecord.h"
#include "modules/commands/ZrESWObjectReactor.h"
#include "notices/ZrEdIPEReactor.h"
#include "support/Drafting.h"

namespace
{
struct Watch : ZrESWDictionaryReactor {
    using ZrESWDictionaryReactor::ZrESWDictionaryReactor;
    ZrDbObjectId dictionaryId(ZrDbDatabase* database) override
    {
        return database->namedObjectsDictionaryId();
    }
    // Stores one list for each call, so the tests can count the calls as well as the objects in
    // them.
    void objectsChanged(const ZrArray<ZrDbObjectId>& ids) override { told.push_back(ids); }
    std::vector<ZrArray<ZrDbObjectId>> told;
};

void change(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbObject> object(id, ZrDb::kForWrite);
    // Reports a change without altering any content; that is enough for watchers to hear of it.
    object->assertWriteEnabled();
}
} // namespace

TEST_F(Drafting, WhoWatchesObjectsHearsOnceAfterTheCommandWhichHaveChanged)
{
    ZrDbObjectId first, second;
    inCommand([&] {
        const ZrDbObjectPointer<ZrDbDictionary> all(database()->namedObjectsDictionaryId(), ZrDb::kForWrite);
        for (const auto& [key, id] : {std::pair(L"FIRST", &first), {L"SECOND", &second}}) {
            auto* const entry = new ZrDbXrecord;
            ASSERT_EQ(all->setAt(key, entry, *id), Zorv::eOk);
            // The dictionary owns the entry by now, so it is closed and not deleted.
            entry->close();
        }
    });
    Watch calm, eager(ZrESWObjectReactor::AtOnce);
    calm.init();
    eager.init();
    inCommand([&] {
        // Three changes touch two objects. The eager watcher hears three times; the calm one hears
        // once, with both objects named once and in the order of the dictionary, not of the
        // changes.
        for (const ZrDbObjectId id : {second, first, second})
            change(id);
        EXPECT_TRUE(calm.told.empty());
        EXPECT_EQ(eager.told.size(), 3u);
    });
    ASSERT_EQ(calm.told.size(), 1u);
    EXPECT_EQ(calm.told[0], (ZrArray<ZrDbObjectId>{first, second}));

    // What changes while it is disabled isn't told later, so the count stays at 1.
    calm.setEnabled(false);
    inCommand([&] {
        resbuf number{};
        number.restype = 70;
        ZrDbObjectPointer<ZrDbXrecord>(first, ZrDb::kForWrite)->setFromRbChain(&number);
    });
    EXPECT_EQ(calm.told.size(), 1u);
    calm.setEnabled(true);
    // Undoing changes the entry back, which counts as a change like any other.
    type("U\n");
    ASSERT_EQ(calm.told.size(), 2u);

    newDrawing(); // whose dictionary has other entries
    calm.told.clear();
    inCommand([this] { change(database()->namedObjectsDictionaryId()); });
    ASSERT_EQ(calm.told.size(), 1u);
    // The dictionary itself is watched, too, and it is that of the new drawing, not the one
    // current at init().
    EXPECT_EQ(calm.told[0], (ZrArray<ZrDbObjectId>{database()->namedObjectsDictionaryId()}));
    close();
}

TEST_F(Drafting, WhoFollowsTextsHearsOfEachTypedLine)
{
    struct : ZrEdIPEReactor {
        void ipeWillStart(ZrDbEntity*, bool) override {}
        void ipeEnded(int, ZrDbEntity* text, bool) override
        {
            lines.emplace_back(ZrDbText::cast(text)->textString());
        }
        std::vector<ZrString> lines;
    } follower;
    zredIPEAddReactor(&follower, true);
    // The empty line ends the command and makes no text, so only two lines are heard of.
    type("TEXT 0,0 1 0\nroof\nwall\n\n");
    // The follower is a local and must be taken off the list before it ends.
    zredIPEAddReactor(&follower, false);
    EXPECT_EQ(follower.lines, (std::vector<ZrString>{L"roof", L"wall"}));
}
