#include "programs/web_pages.h"

#include <algorithm>

#include "hostui/startup_ui.h"
#include "pal/Settings.h"
#include "programs/private/WebPage.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "runtime/registry.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

std::vector<WebPage>& webPages()
{
    static std::vector<WebPage> all;
    return all;
}

WebPage* webPageOfCommand(const ZrString& name)
{
    const auto found = std::ranges::find_if(webPages(), [&](const WebPage& page) {
        return name.equalsNoCase(page.openCommand) || name.equalsNoCase(page.closeCommand);
    });
    return found == webPages().end() ? nullptr : &*found;
}

namespace
{
// Bits of numbers in the settings
constexpr unsigned isOn = 1, followsConnection = 1, followsUser = 2;

// Follows the variable that switches a page on and off. It closes with it, and comes back if it was open.
class Switch final : public ZrRxVariableReactor
{
public:
    explicit Switch(std::size_t page) : m_page(page) {}

private:
    void changed(const ZrRxVariable* variable, const ZrRxVariableChangedEventArgs&) override
    {
        WebPage& page = webPages()[m_page];
        const wchar_t* const state = page.palette.stateVariable.c_str();
        if (!ZrRxVariablesDictionary::getInt16(variable)) {
            m_wasOpen = ZrRxVariablesDictionary::getInt16(state) != 0;
            if (page.shown)
                page.show(false);
        } else if (std::exchange(m_wasOpen, false)) {
            page.show(true);
        }
    }
    const std::size_t m_page;
    bool m_wasOpen = false;
};

void openOrClosePage()
{
    if (const CommandStackItem* const running = GetCurrentCommand())
        zrediRunWebPaletteCommand(running->globalName());
}

WebPage readPage(const Settings::Container& feature, const Settings::Container& part)
{
    constexpr unsigned usualWidth = 320, usualHeight = 640, opensForNewUsers = 2;
    const auto text = [&](const wchar_t* name) { return part.getString(name, L""); };
    const auto number = [&](const wchar_t* name, unsigned usual) { return part.getUInt32(name, usual); };
    WebPage page{text(L"PaletteCLSID"),
                 text(L"PaletteCmdGroupName"),
                 text(L"PaletteCmdOpen"),
                 text(L"PaletteCmdClose"),
                 {}};
    ZrApBrowserPaletteParams& palette = page.palette;
    palette.name = feature.name();
    palette.address = feature.getString(L"ProdUrl", L"");
    palette.window.width = static_cast<int>(number(L"PaletteInitialWidth", usualWidth));
    palette.window.height = static_cast<int>(number(L"PaletteInitialHeight", usualHeight));
    palette.stateVariable = text(L"PaletteStateSysVar");
    palette.switchVariable = text(L"FeatureFlagSysVar");
    palette.isHiddenWithoutDrawing = number(L"HidePaletteInZeroDoc", 0);
    palette.isHiddenInDrawings = number(L"HidePaletteInDoc", 0);
    palette.followsConnection = number(L"ExtendedStyle", 0) & followsConnection;
    palette.followsUser = number(L"ExtendedStyle", 0) & followsUser;
    page.isForNewUsers = number(L"PaletteStartupOption", 0) == opensForNewUsers;
    return page;
}

void addPage(ZrEdCommandStack& commands, WebPage page, bool isWanted)
{
    ZrRxVariable* const wanted =
        page.palette.switchVariable.empty()
            ? nullptr
            : ZrRxVariablesDictionary::get()->getVariable(page.palette.switchVariable);
    if (!isWanted || (wanted && !ZrRxVariablesDictionary::getInt16(wanted, isOn)) || page.group.empty() ||
        page.openCommand.empty() || page.closeCommand.empty() || page.palette.address.empty())
        return;
    constexpr unsigned flags = CommandFlag::Transparent | CommandFlag::MainModule;
    for (const ZrString& name : {page.openCommand, page.closeCommand})
        if (commands.addCommand(page.group, name, name, flags, openOrClosePage) != Zorv::eOk)
            return; // described twice: the first one counts
    webPages().push_back(std::move(page));
    if (wanted)
        wanted->addReactor(new Switch(webPages().size() - 1)); // it lasts as long as the variable
}

void welcomeNewUsers()
{
    for (WebPage& page : webPages())
        if (page.isForNewUsers)
            page.show(true);
}
} // namespace

void addPageCommands()
{
    ZrEdCommandStack* const commands = zr::registered<ZrEdCommandStack>(L"ZORV_REGISTERED_COMMANDS");
    if (!commands)
        return;
    webPages().clear();
    Settings::read().getProductSettings(L"WebFeatures", [&](const Settings::Container& features) {
        features.enumerate([&](const Settings::Container& feature) {
            feature.enumerate([&](const Settings::Container& part) {
                if (part.name().equalsNoCase(L"PALETTE"))
                    addPage(*commands, readPage(feature, part), part.getUInt32(L"FeatureFlag", isOn) & isOn);
                return true;
            });
            return true;
        });
        return true;
    });
    if (std::ranges::any_of(webPages(), &WebPage::isForNewUsers) && zredIsFirstRun())
        zredRegisterStartupUiCallback(welcomeNewUsers, 0, 0);
}

void zrediRunWebPaletteCommand(const ZrString& globalName)
{
    if (WebPage* const page = webPageOfCommand(globalName))
        page->show(globalName.equalsNoCase(page->openCommand) && !page->palette.isHiddenInDrawings);
}
