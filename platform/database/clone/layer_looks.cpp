#include "database/clone/layer_looks.h"

#include <algorithm>

#include "database/clone/cloner.h"
#include "database/host/texts.h"
#include "database/message_names.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLayerTableRecord.h"

namespace
{

using Layer = ZrDbLayerTableRecord;

bool isHidden(const Layer& layer)
{
    return layer.isOff() || layer.isFrozen();
}

bool haveSameLinetype(const Layer& one, const Layer& other)
{
    return ZrDbSymbolUtilities::getSymbolName(one.linetypeObjectId())
        .equalsNoCase(ZrDbSymbolUtilities::getSymbolName(other.linetypeObjectId()));
}

struct Look {
    unsigned name;
    bool (*isSame)(const Layer&, const Layer&);
    bool (*isByLayer)(const ZrDbEntity&);
};

constexpr Look looks[] = {
    {Message::LayerHasColor,
     [](const Layer& a, const Layer& b) { return a.color().entityColor() == b.color().entityColor(); },
     [](const ZrDbEntity& entity) { return entity.color().isByLayer(); }},
    {Message::LayerHasLinetype, haveSameLinetype,
     [](const ZrDbEntity& entity) { return entity.linetypeId() == entity.database()->byLayerLinetype(); }},
    {Message::LayerHasWidth, [](const Layer& a, const Layer& b) { return a.lineWeight() == b.lineWeight(); },
     [](const ZrDbEntity& entity) { return entity.lineWeight() == ZrDb::kWidthByLayer; }},
    {Message::LayerHasTransparency,
     [](const Layer& a, const Layer& b) { return a.transparency().alpha() == b.transparency().alpha(); },
     [](const ZrDbEntity& entity) { return entity.transparency().isByLayer(); }},
    {Message::LayerIsPlotted,
     [](const Layer& a, const Layer& b) { return a.isPlottable() == b.isPlottable(); },
     [](const ZrDbEntity&) { return true; }},
    {Message::LayerIsSeen, [](const Layer& a, const Layer& b) { return isHidden(a) == isHidden(b); },
     [](const ZrDbEntity&) { return true; }},
};

// Parts of blocks on layer 0, or by block, look as their reference does.
bool takesLookOfReference(const ZrDbEntity& part)
{
    return part.layerId() == part.database()->layerZero() || part.color().isByBlock();
}

bool showsItsLayer(const ZrDbEntity& entity)
{
    if (const auto* const reference = ZrDbBlockReference::cast(&entity))
        return std::ranges::any_of(zr::entitiesOf(reference->blockTableRecord()), [](ZrDbObjectId id) {
            const ZrDbObjectPointer<ZrDbEntity> part(id);
            return part && takesLookOfReference(*part);
        });
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(entity.ownerId());
    return !block || block->isLayout() || !takesLookOfReference(entity);
}

} // namespace

ZrString zr::differingLayer(const Layer& original, const Layer& present, const ZrDbObjectIdArray& copiedOnIt)
{
    ZrString differences;
    for (const Look& look : looks) {
        const auto isSeen = [&](ZrDbObjectId id) {
            const ZrDbObjectPointer<ZrDbEntity> entity(id);
            return entity && look.isByLayer(*entity) && showsItsLayer(*entity);
        };
        if (!look.isSame(original, present) && std::ranges::any_of(copiedOnIt, isSeen))
            differences += (differences.empty() ? L"" : L", ") + ZrString(databaseText(look.name));
    }
    return differences.empty()
               ? ZrString()
               : ZrString::format(databaseText(Message::LayerNamed), present.getName(), differences);
}
