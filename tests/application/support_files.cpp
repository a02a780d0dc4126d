#include "database/ZrDbHostApplicationServices.h"
#include "runtime/hooks.h"
#include "runtime/utf8.h"
#include "settings/search_path.h"
#include "support/Drafting.h"
#include "support/own_home.h"
#include "ui/UiBackend.h"

using Host = ZrDbHostApplicationServices;

namespace
{
Zorv::ErrorStatus find(const wchar_t* name, Host::FindFileHint hint, ZrString& path, int size = 1024)
{
    wchar_t found[1024];
    const Zorv::ErrorStatus status =
        zrdbHostApplicationServices()->findFile(found, size, name, nullptr, hint);
    path = status == Zorv::eOk ? ZrString(found) : ZrString();
    return status;
}
} // namespace

TEST_F(Drafting, FindsFilesThatAnAuthorHadElsewhereOrWithAnotherEnding)
{
    const std::string shape = ownHome.write("support/marks.shx", "");
    inCommand([&] { MainSearchPath::AppendSearchPath(zr::fromUtf8(ownHome.folder + "/support")); });
    ZrString path;
    for (const wchar_t* name : {L"marks.shx", L"marks", L"C:\\Fonts\\marks.shx", L"/gone/marks.ttf"}) {
        EXPECT_EQ(find(name, Host::kFont, path), Zorv::eOk) << zr::toUtf8(name);
        EXPECT_EQ(zr::toUtf8(path), shape);
    }
    EXPECT_EQ(find(L"marks", Host::kHatchPattern, path), Zorv::eNotFound);
    EXPECT_EQ(find(L"marks", Host::kFont, path, static_cast<int>(shape.size())), Zorv::eBufferTooSmall);
}

TEST_F(Drafting, LoadsModulesOutsideTheTrustedFoldersOnlyWhenToldTo)
{
    const ZrString module = zr::fromUtf8(ownHome.write("downloads/tool.zrx", ""));
    const auto mayLoad = [&] { return zrrxHooks().mayLoad(module); };
    EXPECT_FALSE(mayLoad()); // nobody answers
    expect(L"message", UiButton::Yes);
    EXPECT_TRUE(mayLoad());
    set(L"SECURELOAD", 2);
    EXPECT_FALSE(mayLoad());
    set(L"SECURELOAD", 0);
    EXPECT_TRUE(mayLoad());
    set(L"SECURELOAD", 1);
}
