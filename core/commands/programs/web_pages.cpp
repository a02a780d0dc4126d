#include "programs/web_pages.h"

#include <utility>
#include <vector>

#include "base/codes.h"
#include "commandloop/command_processors.h"
#include "commandloop/command_registry.h"
#include "commandloop/CommandStack.h"
#include "hostui/small_services.h"
#include "pal/Settings.h"
#include "runtime/registry.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{
struct Page {
    ZrString group, openCommand, closeCommand, address;
    HtmlWindowOptions window = {};
    void* shown = nullptr;
};

std::vector<Page>& pages()
{
    static std::vector<Page> all;
    return all;
}

void openOrClosePage()
{
    const CommandStackItem* const running = GetCurrentCommand();
    const ZrString name = running ? running->globalName() : L"";
    for (Page& page : pages()) {
        const bool opens = name.equalsNoCase(page.openCommand);
        if (!opens && !name.equalsNoCase(page.closeCommand))
            continue;
        if (void* const shown = std::exchange(page.shown, nullptr))
            ZrApHtmlUiService::closeDialog(shown, false);
        if (opens)
            page.shown = ZrApHtmlUiService::showModelessDialog(nullptr, page.address, page.window);
        return;
    }
}

void addPage(ZrEdCommandStack& commands, const Settings::Container& feature,
             const Settings::Container& palette)
{
    constexpr unsigned usualWidth = 320, usualHeight = 640, isOn = 1;
    Page page{palette.getString(L"PaletteCmdGroupName", L""), palette.getString(L"PaletteCmdOpen", L""),
              palette.getString(L"PaletteCmdClose", L""), feature.getString(L"ProdUrl", L"")};
    page.window.width = static_cast<int>(palette.getUInt32(L"PaletteInitialWidth", usualWidth));
    page.window.height = static_cast<int>(palette.getUInt32(L"PaletteInitialHeight", usualHeight));
    if (page.group.empty() || page.openCommand.empty() || page.closeCommand.empty() || page.address.empty() ||
        !(palette.getUInt32(L"FeatureFlag", isOn) & isOn))
        return;
    constexpr unsigned flags = CommandFlag::Transparent | CommandFlag::MainModule;
    for (const ZrString& name : {page.openCommand, page.closeCommand})
        if (commands.addCommand(page.group, name, name, flags, openOrClosePage) != Zorv::eOk)
            return; // described twice: the first one counts
    pages().push_back(std::move(page));
}
} // namespace

void addPageCommands()
{
    ZrEdCommandStack* const commands = zr::registered<ZrEdCommandStack>(L"ZORV_REGISTERED_COMMANDS");
    if (!commands)
        return;
    pages().clear();
    Settings::read().getProductSettings(L"WebFeatures", [&](const Settings::Container& features) {
        features.enumerate([&](const Settings::Container& feature) {
            feature.enumerate([&](const Settings::Container& part) {
                if (part.name().equalsNoCase(L"PALETTE"))
                    addPage(*commands, feature, part);
                return true;
            });
            return true;
        });
        return true;
    });
}
