#include "database/clone/differences.h"

#include <algorithm>
#include <span>
#include <vector>

#include "database/clone/cloner.h"
#include "database/clone/filers.h"
#include "database/host/texts.h"
#include "database/message_names.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbExtents.h"

namespace zr
{
namespace
{

// Objects of the same kinds at the same places: whoever sees both takes them for one.
bool areAlike(const ZrDbBlockTableRecord& a, const ZrDbBlockTableRecord& b)
{
    using Look = std::pair<const ZrRxClass*, ZrDbExtents>;
    const auto looksOf = [](const ZrDbBlockTableRecord& block) {
        std::vector<Look> looks;
        for (const ZrDbObjectId id : entitiesOf(block.objectId())) {
            const ZrDbObjectPointer<ZrDbEntity> entity(id);
            ZrDbExtents extents;
            if (entity && entity->getGeomExtents(extents) == Zorv::eOk)
                looks.emplace_back(entity->isA(), extents);
        }
        return looks;
    };
    return std::ranges::equal(looksOf(a), looksOf(b), [](const Look& one, const Look& other) {
        return one.first == other.first && one.second.minPoint().isEqualTo(other.second.minPoint()) &&
               one.second.maxPoint().isEqualTo(other.second.maxPoint());
    });
}

// All that it holds, as the drawing of the copies knows it.
class Contents : public TranslatingFiler
{
public:
    Contents(const ZrDbObject& object, const ZrDbIdMapping& map, const ZrDbImpDatabase& destination)
        : TranslatingFiler(map, destination, false)
    {
        beginWriting();
        object.dwgOutFields(this);
    }
    bool operator==(const Contents& other) const
    {
        return std::ranges::equal(std::span(data(), size()), std::span(other.data(), other.size()));
    }
};

// 0: users don't call it by its name.
unsigned messageFor(const ZrDbObject& present)
{
    const ZrDbDatabase& drawing = *present.database();
    const std::pair<ZrDbObjectId, unsigned> kinds[] = {
        {drawing.tableId(SymbolKind::Linetype), Message::LinetypeNamed},
        {drawing.tableId(SymbolKind::TextStyle), Message::TextStyleNamed},
        {drawing.tableId(SymbolKind::DimStyle), Message::DimStyleNamed},
        {drawing.mLStyleDictionaryId(), Message::MultilineStyleNamed},
        {drawing.tableStyleDictionaryId(), Message::TableStyleNamed},
        {drawing.mLeaderStyleDictionaryId(), Message::LeaderStyleNamed}};
    const auto* const kind =
        std::ranges::find(kinds, present.ownerId(), &std::pair<ZrDbObjectId, unsigned>::first);
    return kind == std::end(kinds) ? 0 : kind->second;
}

ZrString nameOf(const ZrDbObject& object)
{
    if (const auto* const record = ZrDbSymbolTableRecord::cast(&object))
        return record->getName();
    ZrString name;
    if (const ZrDbObjectPointer<ZrDbDictionary> styles(object.ownerId()); styles)
        styles->nameAt(object.objectId(), name);
    return name;
}

} // namespace

ZrString differingName(const ZrDbObject& original, const ZrDbObject& present, const ZrDbIdMapping& map)
{
    if (const auto* const block = ZrDbBlockTableRecord::cast(&present)) {
        const auto* const theirs = ZrDbBlockTableRecord::cast(&original);
        return block->isLayout() || !theirs || areAlike(*theirs, *block) ? ZrString() : block->getName();
    }
    const unsigned message = messageFor(present);
    if (!message || original.isA() != present.isA())
        return {};
    const ZrDbImpDatabase& drawing = *present.database()->imp();
    return Contents(original, map, drawing) == Contents(present, map, drawing)
               ? ZrString()
               : ZrString::format(databaseText(message), nameOf(present));
}

} // namespace zr
