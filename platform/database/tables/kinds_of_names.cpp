#include <algorithm>

#include "database/meant_names.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbLayerStateManager.h"

IsThere namedIn(ZrDbObjectId things)
{
    return [things](const ZrString& name) {
        const ZrDbObjectPointer<ZrDbObject> object(things);
        const auto* const table = ZrDbSymbolTable::cast(object);
        const auto* const dictionary = ZrDbDictionary::cast(object);
        return table ? table->has(name) : dictionary && dictionary->has(name);
    };
}

bool areOfOneKind(const ZrDbDatabase& drawing, const std::vector<ZrString>& names)
{
    const auto hasAll = [&](const auto& things) {
        return things &&
               std::ranges::all_of(names, [&](const ZrString& each) { return things->has(each.c_str()); });
    };
    for (const SymbolKind kind :
         {SymbolKind::Layer, SymbolKind::Block, SymbolKind::TextStyle, SymbolKind::Linetype, SymbolKind::View,
          SymbolKind::Ucs, SymbolKind::Viewport, SymbolKind::DimStyle})
        if (hasAll(ZrDbObjectPointer<ZrDbSymbolTable>(drawing.tableId(kind))))
            return true;
    const ZrDbObjectPointer<ZrDbDictionary> kinds(drawing.namedObjectsDictionaryId());
    if (kinds)
        for (ZrDbDictionaryIterator each(kinds); !each.done(); each.next())
            if (hasAll(ZrDbObjectPointer<ZrDbDictionary>(each.objectId())))
                return true;
    const ZrDbLayerStateManager* const states = drawing.getLayerStateManager();
    return std::ranges::all_of(names, [&](const ZrString& each) { return states->hasLayerState(each); });
}
