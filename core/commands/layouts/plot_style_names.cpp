/*
 * Keeps plot style names in step between three places: the drawing's current name, its dictionary
 * of used names, and the table that the page refers to. Names are turned to their stored form
 * before they are written and to the shown form for users, both by swapReservedPlotStyleName. A
 * new current name goes into the dictionary first and then into the drawing. usePlotStylePolicy
 * prepares a new drawing from the user's settings; as names are looked up and set in curDwg, that
 * drawing has to be the current one.
 */
#include "layouts/plot_style_names.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/open_objects.h"
#include "database/plot_styles.h"
#include "database/reserved_names.h"
#include "database/symbol_names.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "layouts/message_names.h"
#include "layouts/plot_style_lists.h"
#include "notices/editor_notices.h"
#include "plotting/style_tables.h"
#include "runtime/fold.h"
#include "settings/preference_block.h"
#include "variables/system_variables.h"
#include "viewports/viewport_list.h"

using Status = Zorv::ErrorStatus;

namespace
{

constexpr ZrDb::reservedStringEnumType fixedNames[] = {ZrDb::kByLayerName, ZrDb::kByBlockName,
                                                       ZrDb::kNormalName};

ZrDbObjectId usedNames()
{
    return curDwg ? curDwg->plotStyleNameDictionaryId() : ZrDbObjectId();
}

} // namespace

ZrString storedForm(const ZrString& name)
{
    ZrString stored;
    swapReservedPlotStyleName(name, stored, false);
    return stored;
}

ZrString shownForm(const ZrString& name)
{
    ZrString shown;
    swapReservedPlotStyleName(name, shown, true);
    return shown;
}

ZrString plotStyleNameOf(ZrDbObjectId plotStyle)
{
    const ZrString name = zrdbKeyOf(plotStyle);
    return name.empty() ? ZrString(L"Normal") : name;
}

// The pointer leads into the setting itself or to a literal, so it holds only until the setting
// changes.
int getDefPlotStyle(const wchar_t*& name)
{
    const ZrString& chosen = prefs().DefaultPlotStyle;
    name = chosen.empty() ? L"ByLayer" : chosen.c_str();
    return 0;
}

// A layer has no layer to go by, so Normal takes the place of ByLayer here.
int getDefLayerZeroPlotStyle(const wchar_t*& name)
{
    const ZrString& chosen = prefs().DefaultLayerZeroPlotStyle;
    name = chosen.empty() ? L"Normal" : chosen.c_str();
    return 0;
}

int plotStylePolicy()
{
    return getSysVarInt(L"PSTYLEPOLICY") == 1;
}

// Empty: the user has chosen none, or one for drawings of the other kind.
static ZrString usualTable(const ZrDbDatabase& drawing)
{
    const ZrString& table = prefs().NewStyleSheet;
    const PlotStyleTableType wanted =
        drawing.plotStyleMode() ? PlotStyleTableType::ByColour : PlotStyleTableType::ByName;
    // The kind is found by looking for the table's file, so one whose file is gone counts as not
    // chosen.
    return table.empty() || GetPlotStyleTableType(table) != wanted ? ZrString() : table;
}

static void useTable(const ZrString& table, ZrDbObjectId sheet)
{
    if (const ZrDbObjectPointer<ZrDbLayout> layout(sheet, ZrDb::kForWrite); layout)
        ZrDbPlotSettingsValidator().setCurrentStyleSheet(&*layout, table);
}

static void useTableOfNewDrawings(ZrDbDatabase& drawing)
{
    const ZrString table = usualTable(drawing);
    const ZrDbObjectPointer<ZrDbDictionary> layouts(drawing.layoutDictionaryId());
    if (table.empty() || !layouts)
        return;
    for (ZrDbDictionaryIterator each(&*layouts); !each.done(); each.next())
        useTable(table, each.objectId());
}

void useTableOfDrawing(ZrDbObjectId newSheet)
{
    ZrString table = usualTable(*curDwg);
    if (table.empty() && !curDwg->plotStyleMode()) // names mean nothing without one
        getCurrentActivePlotStyleTable(table);
    // A page without a table answers with the word for None, which must not be written as if it
    // were a table.
    if (!table.empty() && !zrdbIsReservedString(table, ZrDb::kNoneName))
        useTable(table, newSheet);
}

bool isTableOfOtherKind(const ZrString& table)
{
    const bool isByColour = curDwg->plotStyleMode();
    const std::wstring_view name = table.c_str(), other = isByColour ? L".stb" : L".ctb";
    // Strictly longer, so an ending alone is no table. For plan.stb in a colour drawing, 8 - 4
    // gives 4, and the text from there is .stb: the other kind.
    return name.size() > other.size() &&
           table.substr(static_cast<int>(name.size() - other.size())).equalsNoCase(other.data());
}

void replaceTableOfOtherKind(ZrDbObjectId sheet)
{
    ZrString table;
    // The layout is closed at the end of this statement, before useTableOfDrawing opens it for
    // writing.
    if (const ZrDbObjectPointer<ZrDbLayout> layout(sheet); layout)
        table = layout->getCurrentStyleSheet();
    if (isTableOfOtherKind(table))
        useTableOfDrawing(sheet);
}

void usePlotStylePolicy(ZrDbDatabase& drawing)
{
    // The mode comes first: usualTable reads it to tell which kind of table suits the drawing.
    drawing.imp()->header().setPlotStyleMode(static_cast<short>(plotStylePolicy()));
    useTableOfNewDrawings(drawing);
    if (drawing.plotStyleMode())
        return;
    const wchar_t *ofObjects = nullptr, *ofLayer = nullptr;
    getDefPlotStyle(ofObjects);
    if (isStyleOfNewDrawings(ofObjects, false))
        setCurrentPlotStyleName(ofObjects);
    getDefLayerZeroPlotStyle(ofLayer);
    if (!isStyleOfNewDrawings(ofLayer, true))
        return;
    // The name must have an entry before the lookup below, as the layer takes the entry's id and
    // not the text.
    addUniqueToPlotStyleNameDictionary(ofLayer);
    const ZrDbObjectPointer<ZrDbDictionary> names(usedNames());
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(drawing.clayer(), ZrDb::kForWrite); // there is but 0
    ZrDbObjectId style;
    if (names && layer && names->getAt(storedForm(ofLayer), style) == Zorv::eOk)
        layer->setPlotStyleName(style);
}

bool isStyleOfNewDrawings(const wchar_t* name, bool forLayer)
{
    const ZrString stored = storedForm(name);
    if (isFixedName(stored))
        return !forLayer || !zrdbIsPlotStyleOfOthers(stored);
    ZrArray<ZrString> offered;
    getPlotStylesFromStyleSheet(prefs().NewStyleSheet, offered);
    return std::ranges::any_of(offered, [&](const ZrString& each) { return each.equalsNoCase(stored); });
}

bool isFixedName(const wchar_t* name)
{
    return std::ranges::any_of(fixedNames, [&](auto fixed) { return zrdbIsReservedString(name, fixed); });
}

bool swapReservedPlotStyleName(const ZrString& name, ZrString& swapped, bool display)
{
    // A copy, so that callers may pass one string as both name and swapped and the comparison at
    // the end still sees the old text.
    const ZrString before = name;
    swapped = before;
    for (const auto fixed : fixedNames)
        if (zrdbIsReservedString(before, fixed))
            swapped = zrdbGetReservedString(fixed, display);
    return !before.equalsNoCase(swapped);
}

// One that the drawing has lost since counts as its layer's.
Status getCurrentPlotStyleName(ZrString& name, bool display)
{
    if (!curDwg)
        return Zorv::eNoDatabase;
    const ZrString& stored = curDwg->cplotstyle();
    name = isFixedName(stored) || plotStyleNameExistsInDictionary(stored) ? stored : ZrString(L"ByLayer");
    swapReservedPlotStyleName(ZrString(name), name, display);
    return Zorv::eOk;
}

Status setCurrentPlotStyleName(const wchar_t* given)
{
    const ZrString name = storedForm(given ? ZrString(given).trim() : ZrString());
    if (!curDwg)
        return Zorv::eNoDatabase;
    // Checked before the name is added, so a bad one leaves no entry behind. Callers who want
    // notices send them around the call.
    if (!zrdbIsValidSymbolName(name))
        return Zorv::eBadArgument;
    addUniqueToPlotStyleNameDictionary(name);
    return curDwg->setCplotstyle(name);
}

void addUniqueToPlotStyleNameDictionary(const wchar_t* given)
{
    // In stored form, so that the user's word for Normal doesn't become a second style.
    const ZrString name = storedForm(given);
    if (curDwg)
        zrdbPlotStyleNamed(*curDwg, name);
}

bool plotStyleNameExistsInDictionary(const wchar_t* name)
{
    const ZrDbObjectPointer<ZrDbDictionary> names(usedNames());
    return names && names->has(name);
}

bool getCurrentActivePlotStyleTable(ZrString& table)
{
    const ZrDbObjectPointer<ZrDbLayout> layout(
        curDwg ? ZrDbLayoutManagerImp::getLayoutIdFromBTR(curDwg->currentSpaceId()) : ZrDbObjectId());
    table = layout ? layout->getCurrentStyleSheet() : ZrString();
    // With this the answer is true even for a page without a table, as long as there is a word for
    // None. Callers compare with the reserved name to find out, as useTableOfDrawing does.
    if (table.empty())
        table = zrdbGetReservedString(ZrDb::kNoneName, true);
    return !table.empty();
}

void getPlotStylesFromStyleSheet(const ZrString& table, ZrArray<ZrString>& names)
{
    // A table that can't be read adds nothing, and what names held before stays.
    if (const std::optional<PlotStyleTable> styles = readStyleTable(table))
        for (const PlotStyle& each : styles->styles())
            if (each.name != PlotStyleTable::allOthers)
                names.append(each.name.c_str());
}

bool plotStyleNameExistsInStyleTable(const wchar_t* name, bool add)
{
    ZrString table;
    ZrArray<ZrString> offered;
    getCurrentActivePlotStyleTable(table);
    getPlotStylesFromStyleSheet(table, offered);
    const auto found =
        std::ranges::find_if(offered, [&](const ZrString& each) { return each.equalsNoCase(name); });
    if (found == offered.end())
        return false;
    // The table's spelling goes into the drawing, not the one given: style 1 finds Style 1 and
    // enters that.
    if (add)
        addUniqueToPlotStyleNameDictionary(*found);
    return true;
}

void ensureValidCurrentPlotStyleName()
{
    constexpr wchar_t variable[] = L"CPLOTSTYLE";
    ZrString name;
    // Fixed names hold without a table. Another one has to be in the page's table, so when that
    // can't be read it gives way to ByLayer.
    if (getCurrentPlotStyleName(name, false) != Zorv::eOk || isFixedName(name) ||
        plotStyleNameExistsInStyleTable(name, false))
        return;
    zredSendSysVarWillChange(variable);
    if (setCurrentPlotStyleName(L"ByLayer") == Zorv::eOk)
        zredSendSysVarChanged(variable, true);
}

void sortPlotStyleList(const ZrArray<ZrString>& names, ZrArray<ZrString>& sorted)
{
    for (const ZrString& name : names) {
        // What sorted holds on entry must be in order, as the walk stops at the first name that
        // isn't smaller. Names that differ only in case count as one, and the first stays: b, A, B
        // gives A, b.
        int place = 0;
        while (place < sorted.length() && zr::compareFolded(sorted[place], name) < 0)
            ++place;
        if (place == sorted.length() || zr::compareFolded(sorted[place], name) != 0)
            sorted.insertAt(place, name);
    }
}

void GetCurrentAttachmentSpace(ZrString& name)
{
    name = isTileModeOn() ? rcCoreMsg(Message::ModelSpaceWord)
                          : zrdbLayoutManager()->getActiveLayoutName(false, curDwg);
    if (name.empty())
        name = zrdbGetReservedString(ZrDb::kNoneName, true);
}
