/*
 * Checks that lists of listeners may change, and may be notified again, while a notice is still
 * running. Heard writes down its calls as letters, so their order can be read from a string, and
 * Reactor adds up the values it is told.
 */
#include "base/listeners.h"

#include <gtest/gtest.h>

#include <string>

#include "base/ZrReactorList.h"

namespace
{
struct Heard {
    std::string text;
    ListenerList<char> list;

    void notify()
    {
        list.notify([this](char who) { hear(who); });
    }
    void hear(char who)
    {
        text += who;
        if (who == 'l') { // leaves, and takes the next one along
            list.remove('l');
            list.remove('n');
        }
        if (who == 'j')
            list.add('k');
        // The length ends the recursion: with "arb" the notices nest at lengths 2 and 4, the third
        // r makes it 6, and then the three pending b follow.
        if (who == 'r' && text.size() < 6) // tells again, while the first notice still runs
            notify();
    }
};

std::string twoNotices(const std::string& listeners)
{
    Heard heard;
    for (char who : listeners)
        heard.list.add(who);
    heard.notify();
    heard.text += ' ';
    heard.notify();
    return heard.text;
}
} // namespace

TEST(Listeners, LeaveJoinAndTellWhileANoticeRuns)
{
    // A listener added twice is called once.
    EXPECT_EQ(twoNotices("abab"), "ab ab");
    EXPECT_EQ(twoNotices("alnb"), "alb ab");       // who left isn't called any more
    EXPECT_EQ(twoNotices("ajb"), "ajb ajbk");      // who joined hears the next notice
    EXPECT_EQ(twoNotices("arb"), "arararbbb arb"); // inner notices reach everybody
}

namespace
{
struct Reactor {
    ZrReactorList<Reactor, int>* list;
    int calls = 0;
    bool leaves = false;
    bool tells = false;

    void told(int* value)
    {
        calls += *value;
        if (leaves)
            list->remove(this);
        if (tells)
            list->notify1(&Reactor::told, value);
    }
};
} // namespace

TEST(Reactors, LeaveDuringANoticeAndDontChaseEachOther)
{
    ZrReactorList<Reactor, int> list;
    Reactor reactors[3] = {{&list, 0, true, false}, {&list, 0, false, true}, {&list}};
    for (Reactor& reactor : reactors)
        list.add(&reactor);
    int one = 1;
    list.notify1(&Reactor::told, &one);
    list.notify1(&Reactor::told, &one);
    EXPECT_EQ(reactors[0].calls, 1);
    // It notifies from inside its own call, yet isn't called again by that: two notices, two
    // calls.
    EXPECT_EQ(reactors[1].calls, 2);
    EXPECT_EQ(reactors[2].calls, 2);
}
