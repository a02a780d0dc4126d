/*
 * Checks that a set of listeners can change while it is being walked through: whoever is removed
 * on the way isn't called any more, and a walk started inside another visits nobody and returns
 * false.
 */
#include "requests/ReactorSet.h"

namespace
{

struct Listener {
    int heard = 0;
};

TEST(ReactorSet, LeavesOutWhoHasLeftAndSkipsWalksInsideWalks)
{
    Listener listeners[3];
    ReactorSet<Listener*> set;
    for (Listener& listener : listeners)
        EXPECT_TRUE(set.addReactor(&listener));
    EXPECT_FALSE(set.addReactor(&listeners[0]));

    int inner = 0;
    set.visitReactors([&](Listener* listener) {
        ++listener->heard;
        // The first listener removes the second before its turn; the third then repeats this
        // without harm.
        set.removeReactor(&listeners[1]);
        EXPECT_FALSE(set.visitReactors([&](Listener*) { return ++inner > 0; }));
        return true;
    });
    EXPECT_EQ(listeners[0].heard, 1);
    EXPECT_EQ(listeners[1].heard, 0);
    EXPECT_EQ(listeners[2].heard, 1);
    EXPECT_EQ(inner, 0);
    EXPECT_FALSE(set.removeReactor(&listeners[1]));
    EXPECT_TRUE(set.addReactor(&listeners[1]));
}

} // namespace
