/*
 * Takes the registry through start, end and restart, then checks the dictionaries, sets and linked
 * lists that hold its entries. The first test ends with the registry started again, so that the
 * next one can ask the kernel for a dictionary.
 */
#include "runtime/registry.h"
#include "runtime/start.h"
#include "runtime/ZrRxClass.h"
#include "runtime/ZrRxDictionary.h"
#include "runtime/ZrRxGenLinkedList.h"
#include "runtime/ZrRxKernel.h"
#include "runtime/ZrRxSet.h"

namespace
{

// Keeps the iterator's order and ends each key with a blank, so one comparison checks both the
// content and the order.
ZrString names(const ZrRxDictionary& dictionary)
{
    ZrString all;
    const std::unique_ptr<ZrRxDictionaryIterator> entry(dictionary.newIterator());
    for (; !entry->done(); entry->next())
        all += ZrString(entry->key()) + L' ';
    return all;
}

ZrString names(const ZrRxGenLinkedList& list)
{
    ZrString all;
    for (auto place = list.begin(); !place.done(); place.next())
        all += ZrRxTextString::cast(place.object()->key())->text() + L' ';
    return all;
}

// Filled by the callbacks below while the registry starts and ends.
std::vector<std::string> steps;
const bool first = zrrxOnStart([] { steps.push_back("first in"); }, [] { steps.push_back("first out"); });
const bool second = zrrxOnStart([] { steps.push_back("second in"); }, [] { steps.push_back("second out"); });

} // namespace

TEST(Registry, IsGoneAfterTheEndAndBackAfterAStart)
{
    // A second start changes nothing: the steps run once, and a single terminateZrRx ends it all,
    // in reverse order.
    initializeZrRx(nullptr);
    initializeZrRx(nullptr);
    EXPECT_EQ(zr::registered<ZrRxDictionary>(L"ServiceDictionary")->at(L"KernelServices"), zr::kernel());
    EXPECT_EQ(zr::registered<ZrRxDictionary>(L"ClassDictionary")->at(L"ZrRxKernel"), ZrRxKernel::desc());
    terminateZrRx();
    EXPECT_FALSE(zrrxSysRegistry() || zr::kernel() || zrrxServiceIsRegistered(L"KernelServices"));
    EXPECT_EQ(steps, (std::vector<std::string>{"first in", "second in", "second out", "first out"}));
    initializeZrRx(nullptr);
    EXPECT_TRUE(zr::kernel());
}

TEST(Registry, DictionariesSortFoldAndOwnAsTold)
{
    const std::unique_ptr<ZrRxDictionary> sorted(zr::kernel()->newDictionary(45, true, true, false));
    sorted->atPut(L"b", new ZrRxTextString(L"1"));
    sorted->atPut(L"B", new ZrRxTextString(L"2"));
    sorted->atPut(L"a", new ZrRxTextString(L"3"));
    // Replaces the entry of the line before, as the key is the same; b and B stay two keys here.
    sorted->atPut(L"a", new ZrRxTextString(L"4"));
    EXPECT_EQ(names(*sorted), L"a b B ");
    // An entry that is removed goes back to the caller, who has to delete it.
    delete sorted->remove(L"a");

    // Lives on the stack and goes in under two keys, which works only because a default dictionary
    // doesn't own its entries.
    ZrRxTextString object(L"");
    ZrRxDictionary folding;
    folding.atPut(L"Größe", &object);
    folding.atPut(L"a", &object);
    EXPECT_TRUE(folding.has(L"GRÖßE"));
    // Putting a null pointer removes the entry, here that of a, since case is ignored.
    folding.atPut(L"A", nullptr);
    EXPECT_EQ(names(folding), L"Größe ");
}

TEST(Registry, SetsMayChangeWhileSomebodyWalks)
{
    ZrRxTextString a(L"a"), b(L"b"), c(L"c"), d(L"d");
    ZrRxSet set;
    EXPECT_TRUE(set.add(&a) && set.add(&b) && set.add(&c) && !set.add(&a) && !set.add(nullptr));
    const std::unique_ptr<ZrRxIterator> place(set.newIterator());
    // The place now stands on b. When b goes it must move on to c, and d, added later, must still
    // be reached.
    place->next();
    EXPECT_TRUE(set.removeByPointer(&b) && set.removeByPointer(&a) && !set.removeByPointer(&a));
    EXPECT_EQ(place->object(), &c);
    set.add(&d);
    EXPECT_TRUE(place->next() && place->object() == &d && !place->next() && !place->object());
    EXPECT_EQ(set.count(), 2);
}

TEST(Registry, ListsKeepPlacesWhenEntriesMoveOrGo)
{
    ZrRxGenLinkedList list;
    EXPECT_TRUE(list.isEmpty() && !list.first());
    for (const wchar_t* name : {L"A", L"B", L"C"})
        list.append(new ZrRxGenTableEntry(new ZrRxTextString(name), nullptr));
    const ZrRxTextString wanted(L"c");
    const auto last = list.find(&wanted);
    auto middle = list.begin();
    middle.next();
    // A place belongs to its entry and not to a position: last still gives C at the front, and
    // only the place of the entry taken out is done.
    list.moveToFront(last);
    EXPECT_EQ(names(list), L"C A B ");
    const std::unique_ptr<ZrRxGenTableEntry> taken(list.take(middle));
    EXPECT_TRUE(middle.done());
    EXPECT_EQ(names(list), L"C A ");
    EXPECT_EQ(last.object(), list.first());
}
