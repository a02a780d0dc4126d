#include "support/Drafting.h"
#include "support/own_home.h"

#include "hostui/small_services.h"
#include "programs/web_pages.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxVariablesDictionary.h"

namespace
{
struct Browser : IZrApHtmlUiHost {
    Browser() { ZrApHtmlUiService::setHost(this); }
    ~Browser() { ZrApHtmlUiService::setHost(nullptr); }
    int showModalDialog(void*, const wchar_t*, const HtmlWindowOptions&) override { return 0; }
    void commitModalDialog(bool) override {}
    void* showModelessDialog(void*, const wchar_t* url, const HtmlWindowOptions& options) override
    {
        told += zr::toUtf8(url) + " " + std::to_string(options.width) + "\n";
        return this;
    }
    void showPopupDialog(void*, const wchar_t*, const HtmlWindowOptions&) override {}
    void commitPopupDialog(bool) override {}
    void beginModalState() override {}
    void endModalState() override {}
    void closeDialog(void* dialog, bool) override { told += dialog == this ? "closed\n" : "?\n"; }
    void resizeDialog(void*, void*, int, int) override {}
    void setModalDialogSize(int, int) override {}
    std::string told;
};

// The settings of the computer are read once, when the program starts.
const std::string administrator =
    ownHome.write("XDG_CONFIG_DIRS/zorv/pages.reg",
                  "[HKEY_LOCAL_MACHINE\\Software\\Quenlark\\Zorvexa\\R25.0\\WebFeatures\\Rules]\n"
                  "\"ProdUrl\"=\"file:///rules.html\"\n"
                  "[HKEY_LOCAL_MACHINE\\Software\\Quenlark\\Zorvexa\\R25.0\\WebFeatures\\Rules\\"
                  "PALETTE]\n"
                  "\"PaletteCmdGroupName\"=\"OFFICE\"\n\"PaletteCmdOpen\"=\"RULES\"\n"
                  "\"PaletteCmdClose\"=\"RULESCLOSE\"\n\"PaletteInitialWidth\"=dword:200\n"
                  "\"PaletteCLSID\"=\"{rules}\"\n\"ExtendedStyle\"=dword:2\n"
                  "\"FeatureFlagSysVar\"=\"COMMANDPREVIEW\"\n\"PaletteStateSysVar\"=\"PALETTEOPAQUE\"\n");
} // namespace

using WebPages = Drafting;

TEST_F(WebPages, OfTheSettingsHaveCommands)
{
    type("RULES\n");
    EXPECT_TRUE(hasSaid("no browser is installed"));
    const Browser browser;
    type("RULES\nRULESCLOSE\nRULESCLOSE\n");
    EXPECT_EQ(browser.told, "file:///rules.html 512\nclosed\n");
}

TEST_F(WebPages, FollowTheUserAndTheSwitchOfThePage)
{
    Browser browser;
    const auto told = [&](const std::function<void()>& deed) {
        browser.told.clear();
        deed();
        return browser.told;
    };
    type("RULES\n");
    const std::string again = "closed\nfile:///rules.html 512\n";
    EXPECT_EQ(told([] { zrediRefreshWebPalette(L"{rules}"); }), again);
    EXPECT_EQ(told([&] { ZrRxVariablesDictionary::setString(L"ONLINEUSERID", L"another one"); }), again);
    EXPECT_EQ(told([&] { set(L"COMMANDPREVIEW", 0); }), "closed\n");
    EXPECT_EQ(told([&] { set(L"COMMANDPREVIEW", 1); }), "file:///rules.html 512\n");
    EXPECT_EQ(told([&] { type("RULESCLOSE\n"); }), "closed\n");
    EXPECT_EQ(told([&] {
                  set(L"COMMANDPREVIEW", 0);
                  set(L"COMMANDPREVIEW", 1);
              }),
              "")
        << "the user has closed it";
}
