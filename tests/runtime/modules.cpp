/*
 * Adds modules that are built into the test, loads and unloads them through the linker and
 * compares what they and a listener heard with the expected order. A second test loads real
 * libraries from the disk, where the folder decides.
 */
#include "runtime/modules.h"

#include "runtime/hooks.h"
#include "runtime/install.h"
#include "runtime/registry.h"

namespace
{

// Module and listener write to the same text, so it shows the order between them.
ZrString heard;

int answer()
{
    return 42;
}

int entry(ZrRx::AppMsgCode message, void*)
{
    heard += ZrString::format(L"%d ", message);
    if (message == ZrRx::kInitAppMsg)
        zrrxRegisterService(L"Answers");
    return 0;
}

// A result other than 0 to the first message stops the loading, which the listener hears as
// aborted.
int refuse(ZrRx::AppMsgCode, void*)
{
    return 1;
}

class Listener : public ZrRxDLinkerReactor
{
public:
    void rxAppWillBeLoaded(const wchar_t*) override { heard += L"will "; }
    void rxAppLoaded(const wchar_t* name) override { heard += ZrString(name) + L" loaded "; }
    void rxAppLoadAborted(const wchar_t*) override { heard += L"aborted "; }
    void rxAppUnloaded(const wchar_t*) override { heard += L"unloaded "; }
};

} // namespace

TEST(Modules, StartServeAndEnd)
{
    zrrxAddBuiltInModule(L"ZrTest.zcx", entry, {{"answer", reinterpret_cast<void*>(answer)}});
    zrrxAddBuiltInModule(L"stubborn.zcx", refuse);
    auto* linker = zr::registered<ZrRxDynamicLinker>(L"DynamicLinker");
    Listener listener;
    linker->addReactor(&listener);
    heard.clear();

    // Case doesn't matter, and loading a loaded module succeeds without calling its entry again:
    // heard has a single 1.
    EXPECT_TRUE(zrrxLoadModule(L"ZRTEST.ZCX", false) && linker->loadModule(L"zrtest.zcx", false));
    EXPECT_TRUE(zrrxAppIsLoaded(L"ZrTest.zcx") && !zrrxAppIsLoaded(L"ZrTest.zrx"));
    void* symbol = zrrxGetServiceSymbolAddr(L"Answers", "answer");
    ASSERT_TRUE(symbol);
    EXPECT_EQ(reinterpret_cast<int (*)()>(symbol)(), 42);
    EXPECT_FALSE(zrrxGetServiceSymbolAddr(L"Answers", "question") ||
                 zrrxGetServiceSymbolAddr(L"Questions", "answer"));

    EXPECT_TRUE(zrrxUnloadModule(L"zrtest.zcx") && !zrrxUnloadModule(L"zrtest.zcx"));
    EXPECT_FALSE(zrrxServiceIsRegistered(L"Answers") || zrrxAppIsLoaded(L"zrtest.zcx"));
    EXPECT_FALSE(zrrxLoadModule(L"stubborn.zcx", false));
    // 1 and 2 are the messages at start and end. The listener gets the name in small letters,
    // however it was typed.
    EXPECT_EQ(heard, L"will 1 zrtest.zcx loaded 2 unloaded will aborted ");
    linker->removeReactor(&listener);
}

TEST(Modules, ComeFromTrustedFoldersOnly)
{
    // Static, so that the lambda can reach it without a capture.
    static ZrString printed;
    printed.clear();
    zrrxHooks().print = [](const wchar_t* text) { printed += text; };
    const ZrString own = zr::installFolder() + L"/lib/libzrruntime.so";
    // The C++ symbol of zrrxSysRegistry(): 15 letters, no parameters.
    EXPECT_TRUE(ZrRxSharedObject::tryLoad(own).getSymbol("_Z15zrrxSysRegistryv"));
    EXPECT_FALSE(zrrxLoadModule(own, true)); // a library, but no module
    EXPECT_FALSE(ZrRxSharedObject::tryLoad(L"/lib/x86_64-linux-gnu/libm.so.6", true).isLoaded());
    EXPECT_FALSE(zrrxLoadModule(L"missing.zcx", false));
    EXPECT_NE(printed.find(L"no module of this program"), ZrString::npos);
    EXPECT_NE(printed.find(L"trusted folder"), ZrString::npos);
    // The hooks are global and would go on collecting in later tests.
    zrrxHooks() = {};
}
