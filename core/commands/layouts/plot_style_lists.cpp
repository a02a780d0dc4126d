/*
 * Collects the names that panels offer. Style names come from the chosen table; the fixed ones are
 * then put before them in the user's language, and the count goes back to the caller. Asking for
 * styles can also write to the drawing: a current style without an entry in the style dictionary
 * gets one, with CPLOTSTYLE notices around the step. Tables are told apart by which of the
 * manager's two lists holds their file.
 */
#include "layouts/plot_style_lists.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/open_objects.h"
#include "database/reserved_names.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayoutManager.h"
#include "layouts/message_names.h"
#include "layouts/plot_style_names.h"
#include "notices/editor_notices.h"
#include "plotters/manager/MR_Thin_Plot_Config_Manager.h"
#include "plotting/plot_files.h"
#include "plotting/ZrPlPlotConfigManager.h"
#include "runtime/fold.h"
#include "ui/QnHostMessageBox.h"

using Tables = MR_Thin_Plot_Config_Manager;

namespace
{

// A name that is in the list already keeps its place; a missing one goes before all others.
void bringToFront(ZrArray<ZrString>& names, const ZrString& name)
{
    if (!names.contains(name))
        names.insertAt(0, name);
}

bool hasFileName(const ZrArray<ZrString>& paths, const ZrString& name)
{
    for (const ZrString& path : paths)
        if (zr::compareFolded(fileNameOf(path.c_str()).c_str(), fileNameOf(name.c_str()).c_str()) == 0)
            return true;
    return false;
}

} // namespace

bool ensureCurrentPlotStyleName(ZrDbObjectId& id)
{
    id = {};
    if (!curDwg)
        return false;
    const ZrString name = curDwg->cplotstyle();
    // Fills id as well. The dictionary is closed again on return, so it isn't held open while the
    // name is added below.
    const auto isKnown = [&] {
        const ZrDbObjectPointer<ZrDbDictionary> names(curDwg->plotStyleNameDictionaryId());
        return names && names->getAt(name, id) == Zorv::eOk;
    };
    if (name.equalsNoCase(L"ByLayer") || name.equalsNoCase(L"ByBlock"))
        return true;
    if (isKnown())
        return false;
    addUniqueToPlotStyleNameDictionary(name);
    // Adding reports nothing, so a second look tells whether it worked and fetches the new entry.
    if (!isKnown())
        return false;
    zredSendSysVarWillChange(L"CPLOTSTYLE");
    zredSendSysVarChanged(L"CPLOTSTYLE", curDwg->setCplotstyle(name) == Zorv::eOk);
    return true;
}

int GetListOfPlotStyles(ZrArray<ZrString>& names, ZrString& table, ZrString& layout,
                        bool withoutByLayerByBlock)
{
    names.clear();
    const ZrDbHeader* const header = activeHeader();
    if (!curDwg || !header)
        return 0;
    if (layout.empty())
        layout = zrdbLayoutManager()->getActiveLayoutName(true, curDwg);
    if (table.empty())
        getCurrentActivePlotStyleTable(table);
    // Asked after table and layout are filled in, so callers get these even where colours choose.
    if (header->plotStyleMode())
        return 0;
    getPlotStylesFromStyleSheet(table, names);
    // Called for its effect on the dictionary, which is opened next; the id isn't needed.
    ZrDbObjectId current;
    ensureCurrentPlotStyleName(current);

    const ZrDbObjectPointer<ZrDbDictionaryWithDefault> known(curDwg->plotStyleNameDictionaryId());
    if (!known) {
        names.clear();
        QnHostMessageBox::simple()->show(rcCoreMsg(Message::StyleNamesAreMissing), MessageBoxStyle::Warning);
        return 0;
    }
    ZrString usual;
    if (known->nameAt(known->defaultId(), usual) != Zorv::eOk)
        usual = L"Normal"; // drawings needn't name another one
    // Each insertion goes before the former, so the order here is the reverse of what users see.
    // With Normal as default and a table of Normal and Style 1, the list ends as Normal, ByLayer,
    // ByBlock, Style 1.
    if (!withoutByLayerByBlock)
        for (const wchar_t* const name : {L"ByBlock", L"ByLayer"})
            bringToFront(names, shownForm(name));
    names.removeFirst(L"Normal");
    bringToFront(names, shownForm(L"Normal"));
    bringToFront(names, shownForm(usual));
    return names.length();
}

int GetListOfPlotStyleTables(ZrArray<ZrString>& tables, bool byDrawingMode, bool namedTables)
{
    const ZrDbHeader* const header = activeHeader();
    // byDrawingMode overrules namedTables; without a drawing it means named tables.
    const bool byColour = byDrawingMode ? header && header->plotStyleMode() : !namedTables;
    const int before = tables.length();
    tables.append(zrdbGetReservedString(ZrDb::kNoneName, true));
    zrplPlotConfigManagerPtr()->getStyleList(tables, byColour ? Tables::ColourTables : Tables::NamedTables);
    return tables.length() - before;
}

PlotStyleTableType GetPlotStyleTableType(const wchar_t* given)
{
    ZrString table = given;
    if (!curDwg || (table.empty() && !getCurrentActivePlotStyleTable(table)))
        return PlotStyleTableType::None;
    const struct {
        long kind;
        PlotStyleTableType type;
    } types[] = {{Tables::ColourTables, PlotStyleTableType::ByColour},
                 {Tables::NamedTables, PlotStyleTableType::ByName}};
    for (const auto& [kind, type] : types) {
        // A new list for each kind, or files of the first could be found again under the second.
        ZrArray<ZrString> paths;
        if (zrplPlotConfigManagerPtr()->getStyleList(paths, kind) && hasFileName(paths, table))
            return type;
    }
    return PlotStyleTableType::None;
}
