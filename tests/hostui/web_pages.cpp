#include "modules/panels/web_pages.h"
#include "modules/panels/dialogs.h"
#include "support/Drafting.h"
#include "support/own_home.h"

#include "hostui/online_pages.h"
#include "programs/web_pages.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxVariablesDictionary.h"

namespace
{
struct Browser : IZrApHtmlUiHost {
    Browser() { ZrApHtmlUiService::setHost(this); }
    ~Browser() { ZrApHtmlUiService::setHost(nullptr); }
    bool initialize(const BrowserSettings& settings) override
    {
        agent = zr::toUtf8(settings.agent);
        return works;
    }
    // Commits from within the call, as a page does while its window is open. accepts starts as
    // false and is set only by commitModalDialog, so a true result means that the commit has come
    // back to this host before the return.
    int showModalDialog(void*, const wchar_t* url, const HtmlWindowOptions&) override
    {
        told += zr::toUtf8(url) + "\n";
        zredCommitModalDialog({true, {{L"answer", L"42"}}}); // as the page would
        return accepts;
    }
    void commitModalDialog(bool accept) override { accepts = accept; }
    // Returns its own address as the window. The calls for closing and resizing compare against it
    // and note a question mark for any other.
    void* showModelessDialog(void*, const wchar_t* url, const HtmlWindowOptions& options) override
    {
        lastUrl = zr::toUtf8(url);
        // The query is cut off because it varies, for example with the locale; lastUrl keeps it
        // whole.
        told += lastUrl.substr(0, lastUrl.find('?')) + " " + std::to_string(options.width) + "\n";
        return this;
    }
    void showPopupDialog(void*, const wchar_t*, const HtmlWindowOptions&) override {}
    void commitPopupDialog(bool) override {}
    // Counts up here and down at the end of the state, so 0 means that both were called equally
    // often.
    void beginModalState() override { ++modalStates; }
    void endModalState() override { --modalStates; }
    void closeDialog(void* dialog, bool) override { told += dialog == this ? "closed\n" : "?\n"; }
    void resizeDialog(void* dialog, void*, int width, int) override
    {
        told += (dialog == this ? "now " : "? ") + std::to_string(width) + "\n";
    }
    void setModalDialogSize(int width, int) override { told += "waits " + std::to_string(width) + "\n"; }
    std::string told, lastUrl, agent;
    bool works = true, accepts = false;
    int modalStates = 0;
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
                  "\"FeatureFlagSysVar\"=\"COMMANDPREVIEW\"\n\"PaletteStateSysVar\"=\"PALETTEOPAQUE\"\n"
                  "[HKEY_LOCAL_MACHINE\\Software\\Quenlark\\Zorvexa\\R25.0\\ProductInfo\\First]\n"
                  "\"SPNum\"=\"1.10\"\n\"BuildVer\"=\"S.1\"\n"
                  "[HKEY_LOCAL_MACHINE\\Software\\Quenlark\\Zorvexa\\R25.0\\ProductInfo\\Second]\n"
                  "\"SPNum\"=\"1.9\"\n");
} // namespace

using WebPages = Drafting;

TEST_F(WebPages, OfTheSettingsHaveCommands)
{
    type("RULES\n");
    EXPECT_TRUE(hasSaid("no browser is installed"));
    Browser browser;
    // A browser that can't start has to lead to the same message as none at all, and must be tried
    // again later.
    browser.works = false;
    type("RULES\n");
    EXPECT_TRUE(hasSaid("no browser is installed"));
    browser.works = true;
    type("RULES\nRULESCLOSE\nRULESCLOSE\n");
    // The width in the settings is hexadecimal, as dword values are: 200 there is 512 here. The
    // second RULESCLOSE finds nothing open and adds no line.
    EXPECT_EQ(browser.told, "file:///rules.html 512\nclosed\n");
    EXPECT_TRUE(browser.lastUrl.starts_with("file:///rules.html?locale=")) << browser.lastUrl;
    EXPECT_TRUE(browser.agent.starts_with("Quenlark/ZORV/25.0/")) << browser.agent;
}

TEST_F(WebPages, LearnOfTheProgramAndAnswer)
{
    EXPECT_EQ(generateTesselUrl({L"Unknown"}), L"");
    set(L"COLORTHEME", 1);
    Browser browser;
    const PageAnswer answer = zredShowTesselHtmlModalWindow({L"Rules", {{L"q", L"a b/\u00e9!"}}}, {});
    EXPECT_TRUE(answer.isAccepted);
    EXPECT_EQ(answer.values.at(L"answer"), L"42");
    // The space becomes %20, the slash %2F and é its two UTF-8 bytes %C3%A9, while the exclamation
    // mark may stay. COLORTHEME 1 arrives as the light theme.
    EXPECT_NE(browser.told.find("&q=a%20b%2F%C3%A9!&theme=light&"), std::string::npos) << browser.told;
    set(L"COLORTHEME", 0);

    void* const window = zredShowTesselHtmlPseudoModalWindow({L"Rules"}, {});
    EXPECT_EQ(browser.modalStates, 1);
    zredResizeDialog(window, nullptr, 300, 200);
    zredSetModalDialogSize(400, 200);
    EXPECT_TRUE(browser.told.ends_with("now 300\nwaits 400\n")) << browser.told;
    zredClosePseudoModalDialog(window, true);
    browser.works = false;
    // This browser has already started, so it is registered again to be initialized anew, and this
    // time it fails.
    ZrApHtmlUiService::setHost(&browser);
    EXPECT_EQ(zredShowTesselHtmlPseudoModalWindow({L"Rules"}, {}), nullptr);
    // The failed window must not leave a modal state behind, or the program would stay blocked.
    EXPECT_EQ(browser.modalStates, 0);
    EXPECT_EQ(zredShowTesselHtmlPseudoModalWindow({L"Unknown"}, {}), nullptr);
    EXPECT_TRUE(hasSaid("no address for the page Unknown"));
    EXPECT_FALSE(checkInternetConnection(false, true));
    EXPECT_TRUE(hasSaid("isn't connected to a network"));
}

// The settings hold updates 1.10 and 1.9. Compared as text 1.9 would win; compared part by part 10
// is more than 9, so First is named.
TEST_F(WebPages, AboutNamesTheNewestUpdate)
{
    type("ABOUT\n");
    EXPECT_TRUE(hasSaid(" First S.1\n"));
}

TEST_F(WebPages, FollowTheUserAndTheSwitchOfThePage)
{
    Browser browser;
    // Empties the notes before the deed, so that each result holds only what that deed caused.
    const auto told = [&](const std::function<void()>& deed) {
        browser.told.clear();
        deed();
        return browser.told;
    };
    type("RULES\n");
    const std::string again = "closed\nfile:///rules.html 512\n";
    // A refresh and a change of the user both close the open palette and show it again.
    // COMMANDPREVIEW is the switch that the settings name for this page.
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
