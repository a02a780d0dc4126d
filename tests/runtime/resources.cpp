/*
 * Writes two text files into the install folder, loads them by a module's name and checks which
 * text each number or name gives. Texts of the product's language come before the general ones.
 */
#include "runtime/hooks.h"
#include "runtime/install.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxResourceInstance.h"

#include <cstdio>
#include <fstream>

TEST(Resources, GiveTheTextsOfTheFileThatBearsTheModulesName)
{
    const std::string path = zr::toUtf8(zr::installFolder()) + "/share/zorv/runtimetest.texts";
    std::ofstream(path) << "7\t\\nLänge\\\\n: %d\n12\t\n13\tEnd\nZrCore.Ask.main\tReally?\n";
    const std::string german = zr::toUtf8(zr::installFolder()) + "/share/zorv/runtimetest.de-DE.texts";
    std::ofstream(german) << "13\tEnde\n";
    zrrxHooks().productLanguage = [] { return L"de-DE"; };
    const ZrRxResourceInstance texts(L"RuntimeTest.dll");
    // The language was settled when texts was built, so 13 still reads Ende below.
    zrrxHooks() = {};
    ZrString text(L"old");
    EXPECT_TRUE(!texts.tryLoadString(8, text) && text == L"old");
    EXPECT_TRUE(texts.tryLoadString(7, text) && text == L"\nLänge\\n: %d");
    // Compares pointers: both strings share one buffer.
    EXPECT_EQ(ZrString(texts, 7).c_str(), text.c_str());
    EXPECT_TRUE(text.loadString(texts, 12) && text.empty());
    EXPECT_TRUE(texts.tryLoadText(L"ZrCore.Ask.main", text) && text == L"Really?");
    EXPECT_FALSE(ZrRxResourceInstance(L"missing.dll").isLoaded());
    EXPECT_EQ(ZrString(texts, 13), L"Ende");
    std::remove(path.c_str());
    std::remove(german.c_str());
}
