#include "runtime/modules.h"
#include "winemu/modules.h"

namespace
{
int answer()
{
    return 42;
}
} // namespace

TEST(ModuleHandles, StandForBuiltInModulesOnceTheyAreLoaded)
{
    zrrxAddBuiltInModule(L"sheetmeter.dll", [](ZrRx::AppMsgCode, void*) { return 0; },
                         {{"answer", reinterpret_cast<void*>(answer)}});
    EXPECT_EQ(GetModuleHandle(L"sheetmeter.dll"), nullptr);
    HMODULE module = LoadLibraryEx(L"sheetmeter.dll", nullptr, 0);
    ASSERT_NE(module, nullptr);
    EXPECT_EQ(GetModuleHandle(L"SheetMeter.dll"), module);
    EXPECT_EQ(GetProcAddress(module, "answer"), reinterpret_cast<void*>(answer));
    EXPECT_EQ(GetProcAddress(module, "question"), nullptr);
    EXPECT_TRUE(FreeLibrary(module));

    EXPECT_EQ(LoadLibrary(L"kernel32.dll"), nullptr);
    EXPECT_EQ(GetProcAddress(nullptr, "answer"), nullptr);
    EXPECT_NE(GetModuleHandle(L""), nullptr);
    wchar_t path[1024];
    EXPECT_GT(GetModuleFileName(nullptr, path, 1024), 0u);
    EXPECT_TRUE(ZrString(path).ends_with(L"/test_winemu"));
}
