/*
 * Runs the application's start and end in a child process, once with a start that fails and then
 * twice in full, to show that terminate always leaves it ready for another start.
 */
#include <cstdlib>
#include <gtest/gtest.h>

#include "application/ZrApApp.h"
#include "application/ZrApAppImp.h"
#include "runtime/registry.h"
#include "runtime/status.h"
#include "runtime/ZrRxDictionary.h"
#include "support/own_home.h"

// In a process of its own: the other tests share a core that runs.
static void startAndEnd()
{
    ZrApApp* application = ZrApApp::theApp();
    ZrApInitParams ofAnother;
    ofAnother.setApplicationName(L"another");
    EXPECT_EQ(application->initialize(&ofAnother), Zorv::eVetoed) << "its texts are missing";
    EXPECT_EQ(application->terminate(), Zorv::eOk);

    for (int run = 0; run < 2; ++run) {
        ZrApInitParams parameters;
        ASSERT_EQ(application->initialize(&parameters), Zorv::eOk) << run;
        for (const wchar_t* name :
             {L"ZORV_REGISTERED_COMMANDS", L"ZrEditor", L"ServiceDictionary", L"ZrApDocManager"})
            EXPECT_TRUE(zrrxSysRegistry()->has(name)) << run;
        EXPECT_EQ(application->terminate(), Zorv::eOk) << run;
    }
    // The exit code is how failed expectations in the child reach the parent: 0 when there were
    // none, otherwise 1.
    std::exit(testing::Test::HasFailure());
}

TEST(Application, StartsAndEndsAlsoAfterAFailedStart)
{
    // In this style the child runs the test program anew instead of going on from a plain fork.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(startAndEnd(), testing::ExitedWithCode(0), "");
}
