// -PAGESETUP sets a layout up without plotting it; -PSETUPIN takes page setups from another drawing.
#include <memory>
#include <vector>

#include "application/CLastDirUsed.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "commands/command_state.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbPlotSettings.h"
#include "files/exchange_files.h"
#include "hostui/file_requests.h"
#include "input/prompts.h"
#include "layouts/message_names.h"
#include "layouts/plot_command.h"
#include "properties/property_values.h"
#include "settings/small_services.h"
#include "variables/system_variables.h"

using Settings = ZrDbPlotSettings;
using Setup = ZrDbObjectPointer<Settings>;

namespace
{

bool askSource(ZrString& path)
{
    static CLastDirUsed lastFolder;
    const int answer = dlfnloop(rcCoreMsg(Message::PageSetupSourceTitle), lastFolder.GetDir(), L"dwg;dwt;dxf",
                                FileRequest::ForOpening | FileRequest::DefaultIsFolder,
                                rcCoreMsg(Message::AskPageSetupSource), nullptr, path);
    if (answer != FileRequest::Given || path.empty())
        return false;
    lastFolder.SetDirOf(path);
    return true;
}

std::vector<ZrString> pageSetupsOf(const ZrDbDatabase& drawing)
{
    std::vector<ZrString> names;
    const ZrDbObjectPointer<ZrDbDictionary> setups(drawing.plotSettingsDictionaryId());
    if (setups)
        for (ZrDbDictionaryIterator each(&*setups); !each.done(); each.next())
            names.push_back(each.name());
    return names;
}

void list(const std::vector<ZrString>& names)
{
    more(true);
    aprintf(rcCoreMsg(Message::ListedPageSetups));
    for (const ZrString& name : names)
        aprintf(L"%s\n", name);
    more(false);
}

// Empty: cancelled, or nothing is wanted.
std::vector<ZrString> askPageSetups(const std::vector<ZrString>& offered, const ZrString& source)
{
    for (;;) {
        ZrString pattern;
        if (!askText(Message::AskPageSetups, pattern) || pattern.empty())
            return {};
        if (pattern == L"?") {
            list(offered);
            continue;
        }
        std::vector<ZrString> chosen;
        for (const ZrString& name : offered)
            if (wcmatch(name, pattern, true))
                chosen.push_back(name);
        if (!chosen.empty())
            return chosen;
        aprintf(rcCoreMsg(Message::NoSuchPageSetups), source);
        if (zredIsScriptActive())
            return {};
    }
}

// Experts aren't asked.
bool mayReplace(const ZrString& name)
{
    const ZrDbObjectPointer<ZrDbDictionary> own(curDwg->plotSettingsDictionaryId());
    if (!own || !own->has(name))
        return true;
    constexpr int expert = 2;
    if (getSysVarInt(L"EXPERT", 0) >= expert) {
        aprintf(rcCoreMsg(Message::PageSetupIsReplaced), name);
        return true;
    }
    return yorn(ZrString::format(rcCoreMsg(Message::AskReplacePageSetup), name), 0) && !cancel();
}

bool import(const ZrDbDatabase& source, const ZrString& name)
{
    const ZrDbObjectPointer<ZrDbDictionary> setups(source.plotSettingsDictionaryId());
    ZrDbObjectId id;
    if (!setups || setups->getAt(name, id) != Zorv::eOk)
        return false;
    const Setup setup(id);
    if (!setup)
        return false;
    if (!mayReplace(name))
        return true;
    auto* const copy = new Settings(setup->modelType());
    const bool isAdded =
        copy->copyFrom(&*setup) == Zorv::eOk && copy->addToPlotSettingsDict(curDwg) == Zorv::eOk;
    isAdded ? static_cast<void>(copy->close()) : delete copy;
    return isAdded;
}

} // namespace

void cchPSETUPIN()
{
    ZrString path;
    if (!curDwg || !askSource(path))
        return;
    const std::unique_ptr<ZrDbDatabase> source = readDrawing(path);
    if (!source) {
        aprintf(rcCoreMsg(Message::PageSetupSourceUnreadable), path);
        return;
    }
    for (const ZrString& name : askPageSetups(pageSetupsOf(*source), path)) {
        if (cancel())
            return;
        if (!import(*source, name))
            aprintf(rcCoreMsg(Message::PageSetupUnreadable), name);
    }
}

void ccPSETUPIN()
{
    cchPSETUPIN();
}

void ccDASHPAGESETUP()
{
    if (curDwg)
        PlotCommandLine().SetUpPage();
}

void ccPAGESETUP()
{
    ccDASHPAGESETUP();
}
