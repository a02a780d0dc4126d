#include <gtest/gtest.h>

#include "application/ZrApApp.h"
#include "application/ZrApAppImp.h"
#include "runtime/registry.h"
#include "runtime/status.h"
#include "runtime/ZrRxDictionary.h"

TEST(Application, StartsAndEnds)
{
    ZrApApp* application = ZrApApp::theApp();
    ZrApInitParams parameters;
    ASSERT_EQ(application->initialize(&parameters), Zorv::eOk);
    for (const wchar_t* name :
         {L"ZORV_REGISTERED_COMMANDS", L"ZrEditor", L"ServiceDictionary", L"ZrApDocManager"})
        EXPECT_TRUE(zrrxSysRegistry()->has(name));
    EXPECT_EQ(application->terminate(), Zorv::eOk);
}
