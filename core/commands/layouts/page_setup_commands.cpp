// -PAGESETUP sets a layout up without plotting it; PSETUPIN takes page setups from another drawing. The
// commands ask on the command line until a host shows their dialogs.
#include "application/CLastDirUsed.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbIdMapping.h"
#include "layouts/foreign_drawing.h"
#include "layouts/message_names.h"
#include "layouts/page_setups.h"
#include "layouts/plot_command.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "variables/system_variables.h"

namespace
{

std::vector<ZrString> pageSetupsOf(const ZrDbDatabase& drawing)
{
    std::vector<ZrString> names;
    const ZrDbObjectPointer<ZrDbDictionary> setups(drawing.plotSettingsDictionaryId());
    if (setups)
        for (ZrDbDictionaryIterator each(&*setups); !each.done(); each.next())
            names.push_back(each.name());
    return names;
}

// Experts aren't asked.
bool mayReplace(const ZrString& name)
{
    if (pageSetupNamed(curDwg, name).isNull())
        return true;
    constexpr int expert = 2;
    if (getSysVarInt(L"EXPERT") >= expert) {
        say(Message::PageSetupIsReplaced, name);
        return true;
    }
    return askYesNo({Message::AskReplacePageSetup, name}, false).is(L"Yes");
}

// With the visual style that it may name.
bool import(ZrDbDatabase& source, const ZrString& name)
{
    const ZrDbObjectId id = pageSetupNamed(&source, name);
    if (id.isNull())
        return false;
    const ZrDbObjectPointer<ZrDbPlotSettings> replaced(pageSetupNamed(curDwg, name), ZrDb::kForWrite);
    if (replaced)
        replaced->erase();
    ZrDbIdMapping map;
    const bool isTaken = source.wblockCloneObjects({id}, curDwg->plotSettingsDictionaryId(), map,
                                                   ZrDb::kDrcReplace) == Zorv::eOk;
    if (replaced && !isTaken)
        replaced->erase(false);
    return isTaken;
}

} // namespace

void cchPSETUPIN()
{
    static CLastDirUsed lastFolder;
    ZrString path;
    const std::unique_ptr<ZrDbDatabase> source =
        curDwg ? askDrawing(Message::PageSetupSourceTitle, lastFolder.GetDir(), path) : nullptr;
    if (!source)
        return;
    lastFolder.SetDirOf(path);
    for (const ZrString& name :
         askNames(pageSetupsOf(*source), path, Message::AskPageSetups, Message::ListedPageSetups)) {
        const bool isTaken = mayReplace(name);
        if (cancel())
            return;
        if (isTaken && !import(*source, name))
            say(Message::PageSetupUnreadable, name);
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
