// What is shown after the start.
#include "hostui/startup_ui.h"

#include "support/Drafting.h"

namespace
{
// Kept outside the fixture so that the callbacks can reach it without a capture.
std::string shown;
struct AfterTheStart : Drafting {
};
} // namespace

TEST_F(AfterTheStart, TheMostImportantComesFirst)
{
    zredRegisterStartupUiCallback([] { shown += "1"; }, 10, 1);
    zredRegisterStartupUiCallback([] { shown += "3"; }, 10, 3);
    // Its 2.5 puts the pause between 3 and 2: after 520 only "3" has run, after 1120 everything
    // has. Equals, "2" and "b", keep their order.
    zredRegisterStartupUiCallback(nullptr, 1000, 2.5); // a pause
    zredRegisterStartupUiCallback([] { shown += "2"; }, 10, 2);
    zredRegisterStartupUiCallback([] { shown += "b"; }, 10, 2);
    zredShowStartupUi();
    wait(20);
    EXPECT_EQ(shown, "3");
    wait(500);
    EXPECT_EQ(shown, "3");
    wait(600);
    EXPECT_EQ(shown, "32b1");
    for (int times = 0; times < 2; ++times)
        EXPECT_TRUE(zredIsFirstRun()) << "until this run ends";
}
