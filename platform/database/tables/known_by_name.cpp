#include "database/known_by_name.h"

#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "database/multileaders/mleader_data.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/text/used_style.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbPlotSettings.h"
#include "database/ZrDbSymbolTable.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrDbXrecord.h"

namespace zr
{
namespace
{

constexpr struct {
    const wchar_t* name;
    SymUtil::symEnumType kind;
} settings[] = {{L"CENTERLAYER", SymUtil::kLayer},   {L"DIMLAYER", SymUtil::kLayer},
                {L"HPLAYER", SymUtil::kLayer},       {L"MLEADERLAYER", SymUtil::kLayer},
                {L"TEXTLAYER", SymUtil::kLayer},     {L"XREFLAYER", SymUtil::kLayer},
                {L"CENTERLTYPE", SymUtil::kLinetype}};

// visit(setting, kind of record, its name)
template <class Visit> void forEachNamingSetting(const ZrDbDatabase& drawing, const Visit& visit)
{
    for (const auto& [name, kind] : settings) {
        const ZrHdrMethod& setting = *zrdbName2HdrMethod()->lookupHdrMethod(name);
        visit(setting, kind, std::get<ZrString>(setting.get(drawing.imp()->header())));
    }
}

void renameInPageSetups(const ZrDbDatabase& drawing, const ZrString& before, const ZrString& now)
{
    for (const ZrDbObjectId list : {drawing.layoutDictionaryId(), drawing.plotSettingsDictionaryId()}) {
        const ZrDbObjectPointer<ZrDbDictionary> pages(list);
        if (!pages)
            continue;
        for (ZrDbDictionaryIterator each(pages); !each.done(); each.next()) {
            ZrDbObjectPointer<ZrDbPlotSettings> page(each.objectId());
            if (!page || !page->getPlotViewName().equalsNoCase(before))
                continue;
            page.close();
            if (page.open(each.objectId(), ZrDb::kForWrite) == Zorv::eOk)
                ZrDbPlotSettingsValidator().setPlotViewName(&*page, now);
        }
    }
}

// Partners' plans bring theirs along, as records in the dictionary of the table of layers.
ZrDbObjectIdArray layerStatesOfOthers(const ZrDbDatabase& drawing)
{
    ZrDbObjectIdArray states;
    const ZrDbObjectPointer<ZrDbSymbolTable> layers(drawing.tableId(SymbolKind::Layer));
    const ZrDbObjectPointer<ZrDbDictionary> attached(layers ? layers->extensionDictionary() : ZrDbObjectId());
    if (!attached)
        return states;
    for (ZrDbDictionaryIterator each(attached); !each.done(); each.next())
        if (const ZrDbObjectPointer<ZrDbDictionary> all(each.objectId());
            all && ZrString(each.name()).ends_with(L"_LAYERSTATES"))
            for (ZrDbDictionaryIterator state(all); !state.done(); state.next())
                states.append(state.objectId());
    return states;
}

void renameInLayerStates(const ZrDbDatabase& drawing, SymbolKind kind, const ZrString& before,
                         const ZrString& now)
{
    constexpr int layer = 8, current = 302, linetype = 6;
    const auto names = [=](const resbuf& item) {
        return (kind == SymbolKind::Layer ? item.restype == layer || item.restype == current
                                          : item.restype == linetype) &&
               before.equalsNoCase(item.value.stringValue);
    };
    for (const ZrDbObjectId id : layerStatesOfOthers(drawing)) {
        const ZrDbObjectPointer<ZrDbXrecord> state(id, ZrDb::kForWrite);
        const ValueList list(state ? state->rbChain() : nullptr);
        bool hasChanged = false;
        for (resbuf* item = list.get(); item; item = item->next)
            if (names(*item)) {
                zrutUpdString(item->value.stringValue, now);
                hasChanged = true;
            }
        if (hasChanged)
            state->setFromRbChain(list.get());
    }
}

// Notes of older drawings say nothing, and mean "Standard".
void nameInNotes(const ZrDbTextStyleTableRecord& style)
{
    ZrDbObjectIdArray notes;
    style.database()->imp()->forEachOf<ZrDbMLeader>([&](ZrDbStub& stub) {
        if (const ZrDbObjectPointer<ZrDbMLeader> note(&stub); note && note->look().textStyle.isNull())
            notes.append(&stub);
    });
    for (const ZrDbObjectId id : notes) {
        ZrDbMLeader* note = nullptr;
        if (zrdbForceOpenObjectOnLockedLayer(note, id) != Zorv::eOk)
            continue;
        nameTextStyle(*note, style.objectId());
        note->close();
    }
}

} // namespace

std::vector<NamedBySetting> namedBySettings(const ZrDbDatabase& drawing)
{
    std::vector<NamedBySetting> named;
    forEachNamingSetting(drawing, [&](const ZrHdrMethod& setting, auto kind, const ZrString& name) {
        if (ZrDbObjectId record; SymUtil::getSymbolId(kind, name, record, &drawing) == Zorv::eOk)
            named.push_back({&setting, record});
    });
    return named;
}

ZrDbObjectId viewPrintedBy(const ZrDbPlotSettings& page)
{
    ZrDbObjectId view;
    if (page.plotType() == ZrDbPlotSettings::kView)
        SymUtil::getSymbolId(SymUtil::kView, page.getPlotViewName(), view, page.database());
    return view;
}

void followNewName(const ZrDbSymbolTableRecord& record, const ZrString& before)
{
    ZrDbDatabase& drawing = *record.database();
    forEachNamingSetting(drawing, [&](const ZrHdrMethod& setting, auto kind, const ZrString& name) {
        if (record.ownerId() == drawing.tableId(SymUtil::tableOf(kind)) && name.equalsNoCase(before))
            setting.set(drawing.imp()->header(), record.getName());
    });
    if (record.ownerId() == drawing.tableId(SymbolKind::View))
        renameInPageSetups(drawing, before, record.getName());
    for (const SymbolKind kind : {SymbolKind::Layer, SymbolKind::Linetype})
        if (record.ownerId() == drawing.tableId(kind))
            renameInLayerStates(drawing, kind, before, record.getName());
    if (const auto* const style = ZrDbTextStyleTableRecord::cast(&record);
        style && before.equalsNoCase(standardTextStyleName))
        nameInNotes(*style);
}

void followNewKey(const ZrDbDictionary& dictionary, const ZrString& before, const ZrString& now)
{
    ZrDbDatabase& drawing = *dictionary.database();
    if (dictionary.objectId() == drawing.plotStyleNameDictionaryId() &&
        drawing.cplotstyle().equalsNoCase(before))
        drawing.setCplotstyle(now);
}

} // namespace zr
