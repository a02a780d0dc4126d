/*
 * Fills the queues for keys, texts and pointer events and checks what they give back, what they
 * drop and in which order. The second half runs lists of deferred functions that add, remove and
 * run entries of their own list meanwhile.
 */
#include "throat/private/input_queues.h"
#include "base/deferred_functions.h"

namespace
{

// Takes until nothing is left, so the queue is empty afterwards.
std::wstring drain(KeyQueue& keys)
{
    std::wstring text;
    CCmdThroat::tagKeyboardBufItem key;
    while (keys.take(key))
        text += static_cast<wchar_t>(key.key);
    return text;
}

TEST(InputQueues, CutTypedTextsAndKeepDynamicOnesWhole)
{
    // 1500 characters with a different last one, so a lost end would show.
    const std::wstring text = std::wstring(1499, L'x') + L'y';
    KeyQueue keys;
    keys.put({0, 0, L'a'});
    keys.put(text.c_str(), 1500, 0, 0);
    EXPECT_EQ(drain(keys), text.substr(0, 1022)); // what was pending is gone
    EXPECT_EQ(keys.written(), 0);

    DynamicTexts texts;
    texts.put(text.c_str(), 1500, 0, false);
    texts.put(L"z", 1, 0, true);
    CCmdThroat::tagKeyboardBufItem key;
    std::wstring read;
    while (texts.take(key))
        read += static_cast<wchar_t>(key.key);
    EXPECT_EQ(read, text + L'z');
}

TEST(InputQueues, KeepTheNewestPointerEvents)
{
    PointerQueue pointer;
    // Of 99 moves only the last comes out, at x = 98.
    for (int x = 0; x < 99; ++x)
        pointer.put({0x200, x, 0, 0, 0, nullptr});
    PointerMessage message;
    ASSERT_TRUE(pointer.take(message));
    EXPECT_EQ(message.x, 98);
    EXPECT_TRUE(pointer.isEmpty());
}

// Functions that change their list while it runs.
struct Pass {
    // Made with the pass but not deleted with it; the test calls fl_del itself.
    DeferredFunctions* list = fl_new();
    std::string order;
};

void addB(void* pass)
{
    static_cast<Pass*>(pass)->order += 'b';
}

void removeSelfAndQueueB(void* pass)
{
    Pass& p = *static_cast<Pass*>(pass);
    p.order += 'a';
    // Takes itself out while it runs, then puts addB behind the entries still waiting.
    fl_remove(p.list, removeSelfAndQueueB, pass);
    fl_queue(p.list, addB, pass);
}

void runTheRest(void* pass)
{
    Pass& p = *static_cast<Pass*>(pass);
    p.order += 'n';
    // Starts a second run inside the first, which must not enter this function again.
    fl_exec(p.list);
}

void addC(void* pass)
{
    static_cast<Pass*>(pass)->order += 'c';
}

TEST(DeferredFunctions, RunOnceAPassWhateverTheyDoToTheList)
{
    Pass pass;
    EXPECT_EQ(fl_queue(pass.list, removeSelfAndQueueB, &pass), 0);
    EXPECT_EQ(fl_queue(pass.list, runTheRest, &pass), 0);
    EXPECT_EQ(fl_queue(pass.list, addC, &pass), 0);
    // The same function with the same data is refused while it is in the list.
    EXPECT_EQ(fl_queue(pass.list, addC, &pass), -1);
    fl_exec(pass.list);
    EXPECT_EQ(pass.order, "ancb");
    pass.order.clear();
    fl_exec(pass.list);
    // Entries stay for later passes: a has removed itself, and b, queued during the first pass,
    // keeps its place after c.
    EXPECT_EQ(pass.order, "ncb");
    fl_del(pass.list);
}

} // namespace
