#include <gtest/gtest.h>

#include "application/ZrApApp.h"
#include "application/ZrApAppImp.h"
#include "runtime/registry.h"
#include "runtime/status.h"
#include "runtime/ZrRxDictionary.h"
#include "support/own_home.h"

TEST(Application, StartsAndEndsAlsoAfterAFailedStart)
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
}
