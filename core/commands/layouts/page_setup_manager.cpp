// PAGESETUP: page setups with names, and which one the layout has that is shown.
#include <algorithm>
#include <cmath>
#include <set>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/shown_space.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbViewport.h"
#include "input/symbol_request.h"
#include "layouts/CZrLayoutManager.h"
#include "layouts/foreign_drawing.h"
#include "layouts/layout_command.h"
#include "layouts/message_names.h"
#include "layouts/new_sheets.h"
#include "layouts/page_setups.h"
#include "layouts/plot_command.h"
#include "layouts/plot_entries.h"
#include "layouts/plot_services.h"
#include "layouts/untouched_viewport.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "requests/keyword_text.h"
#include "throat/machine.h"
#include "variables/system_variables.h"
#include "viewports/layout_viewports.h"
#include "viewports/paper_geometry.h"
#include "viewports/tile_sets.h"
#include "viewports/ZrViewport.h"
#include "views/zoom.h"

namespace
{
using Settings = ZrDbPlotSettings;

ZrDbObjectId shownLayout()
{
    return ZrDbLayoutManagerImp::getLayoutIdFromBTR(curDwg->currentSpaceId());
}

void list();

// Empty: the user gave none, or there is none of that name, which he is told.
ZrString askSetup(unsigned question)
{
    ZrString name;
    do
        if (!askNameInLine(question, name).isGiven())
            return {};
    while (asksForList(name) && (list(), true));
    if (!pageSetupNamed(curDwg, name).isNull())
        return name;
    say(Message::NoSuchPlotName, name);
    return {};
}

template <class Visit> void forLayoutsWith(const ZrString& setup, const Visit& visit)
{
    std::vector<ZrDbObjectId> found;
    {
        const ZrDbObjectPointer<ZrDbDictionary> layouts(curDwg->layoutDictionaryId());
        if (layouts)
            for (ZrDbDictionaryIterator each(&*layouts); !each.done(); each.next())
                if (const ZrDbObjectPointer<ZrDbLayout> layout(each.objectId());
                    layout && layout->getPlotSettingsName().equalsNoCase(setup))
                    found.push_back(each.objectId());
    }
    for (const ZrDbObjectId id : found)
        visit(id);
}

DisplayRect paperOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbLayout> layout(id);
    return layout && !layout->modelType() ? sheetOnLayout(*layout).paper : DisplayRect();
}

void apply(const ZrString& name, ZrDbObjectId layout)
{
    bool zooms = false;
    zredSetLayoutPlotSettings(layout, pageSetupNamed(curDwg, name), zooms);
    if (layout == shownLayout())
        CZrLayoutManager::instance()->updateCurrentPaper(zooms);
    else if (zooms)
        fitStoredSheet(layout, paperOf(layout));
}

void keep(const Settings& settings, const ZrString& name)
{
    ZrDbObjectPointer<Settings> known(pageSetupNamed(curDwg, name), ZrDb::kForWrite);
    if (known) {
        known->copyFrom(&settings);
        known->setPlotSettingsName(name);
        return;
    }
    auto* const made = new Settings(settings.modelType());
    made->copyFrom(&settings);
    made->setPlotSettingsName(name);
    made->addToPlotSettingsDict(curDwg) == Zorv::eOk ? static_cast<void>(made->close()) : delete made;
}

void list()
{
    const ZrDbObjectPointer<ZrDbDictionary> setups(curDwg->plotSettingsDictionaryId());
    more(true);
    say(Message::ListedPageSetups);
    if (setups)
        for (ZrDbDictionaryIterator each(&*setups); !each.done(); each.next())
            if (const ZrDbObjectPointer<Settings> setup(each.objectId()); setup) {
                double width = 0, height = 0; // printers name their papers for programs
                setup->getPlotPaperSize(width, height);
                aprintf(L"  \"%s\"  %s  %.5g x %.5g\n", each.name(), setup->getPlotCfgName(), width, height);
            }
    more(false);
}

bool isNewNameOrTold(const ZrString& name)
{
    const bool isValid = mayBeNewName(name), isFree = pageSetupNamed(curDwg, name).isNull();
    if (!isValid || !isFree)
        say(isValid ? Message::PageSetupNameIsTaken : Message::PageSetupNameIsInvalid, name);
    return isValid && isFree;
}

void make()
{
    ZrString name;
    while (askNameInLine(Message::AskNewPageSetup, name).isGiven()) {
        if (!isNewNameOrTold(name))
            continue;
        PlotCommandLine asked;
        if (const Settings* const settings = asked.AskSetup(nullptr))
            keep(*settings, name);
        return;
    }
}

// Layouts that have it follow.
void modify()
{
    const ZrString name = askSetup(Message::AskPageSetupToModify);
    if (name.empty())
        return;
    {
        PlotCommandLine asked;
        const Settings* const settings = asked.AskSetup(name);
        if (!settings)
            return;
        keep(*settings, name);
    }
    forLayoutsWith(name, [&](ZrDbObjectId layout) { apply(name, layout); });
}

void set()
{
    const ZrString name = askSetup(Message::AskPageSetupToUse);
    if (name.empty())
        return;
    const ZrDbObjectId id = shownLayout();
    ZrDbObjectPointer<Settings> setup(pageSetupNamed(curDwg, name)), layout(id);
    const bool isModel = layout && layout->modelType(),
               fits = setup && layout && setup->modelType() == isModel;
    setup.close();
    layout.close();
    if (fits)
        apply(name, id);
    else
        say(isModel ? Message::SettingsAreOfLayouts : Message::SettingsAreOfModels);
}

void setForSeveral()
{
    const ZrString name = askSetup(Message::AskPageSetupOfLayouts);
    if (name.empty())
        return;
    if (const ZrDbObjectPointer<Settings> setup(pageSetupNamed(curDwg, name)); !setup || setup->modelType())
        return say(Message::SettingsAreOfModels);
    const std::vector<ZrString> chosen = askNames(sheetsOf(*curDwg), getSysVarString(L"DWGNAME"),
                                                  Message::AskLayoutsForSetup, Message::ListedLayouts);
    std::set<ZrDbObjectId> given;
    for (const ZrDbObjectId id : zrdbLayoutsInTabOrder(*curDwg)) {
        ZrDbObjectPointer<ZrDbLayout> layout(id);
        if (!layout || std::ranges::find(chosen, layout->getLayoutName()) == chosen.end())
            continue;
        layout.close();
        given.insert(id);
        apply(name, id);
    }
    int count = 0; // the user may have left out one that can't be printed so
    forLayoutsWith(name, [&](ZrDbObjectId id) { count += given.contains(id); });
    if (!given.empty())
        say(Message::LayoutsHaveSetup, count);
}

void rename()
{
    const ZrString before = askSetup(Message::AskPageSetupToRename);
    ZrString now;
    if (before.empty() || !askNameInLine(Message::AskNewPageSetup, now).isGiven() || !isNewNameOrTold(now))
        return;
    const auto call = [&](ZrDbObjectId id) {
        if (const ZrDbObjectPointer<Settings> settings(id, ZrDb::kForWrite); settings)
            settings->setPlotSettingsName(now);
    };
    call(pageSetupNamed(curDwg, before));
    forLayoutsWith(before, call);
    if (const ZrDbObjectPointer<ZrDbDictionary> setups(curDwg->plotSettingsDictionaryId(), ZrDb::kForWrite);
        setups)
        setups->setName(before, now);
}

void remove()
{
    const ZrString name = askSetup(Message::AskPageSetupToDelete);
    if (name.empty())
        return;
    forLayoutsWith(name, [](ZrDbObjectId id) {
        if (const ZrDbObjectPointer<Settings> layout(id, ZrDb::kForWrite); layout)
            layout->setPlotSettingsName(ZrString());
    });
    if (const ZrDbObjectPointer<Settings> setup(pageSetupNamed(curDwg, name), ZrDb::kForWrite); setup)
        setup->erase();
}

// The window would cut off a larger one.
void showNewPaper(const TileArea& before)
{
    if (!isTileModeOn() && !GetCurVP()->isFloating() && printedSheet() != before)
        zoomauto(ZoomAuto::All, 0, 0, 0, 0);
}
} // namespace

void ccPAGESETUPEDIT()
{
    if (!curDwg)
        return;
    const TileArea before = printedSheet();
    {
        const UntouchedViewport follower;
        if (PlotCommandLine().SetUpPage() && usesPlotDialog())
            noteSheetIsSetUp();
    }
    showNewPaper(before);
}

void ccPAGESETUP()
{
    constexpr std::pair<const wchar_t*, void (*)()> routines[] = {{L"?", list},
                                                                  {L"New", make},
                                                                  {L"Modify", modify},
                                                                  {L"Set", set},
                                                                  {L"Layouts", setForSeveral},
                                                                  {L"Rename", rename},
                                                                  {L"Delete", remove}};
    const Answer answer = curDwg ? askWord(Message::AskPageSetupOption) : Answer::cancelled();
    if (answer.isNothing())
        return ccPAGESETUPEDIT();
    const UntouchedViewport follower;
    if (const auto* const routine = answer.rowIn(routines))
        routine->second();
}
