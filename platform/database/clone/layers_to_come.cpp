/*
 * Remembers, in a record attached to a viewport, how this viewport treats layers that its drawing
 * doesn't have yet, and applies it when they are there. For a copied viewport the list joins what
 * the copy already waits for with what the original does to layers of references that weren't
 * copied; later the lists are read back from the viewports of the drawing. Either way settleLayers
 * tries to show each layer, and those that could be shown leave the list. Layers, linetypes and
 * plot styles are kept by name, since ids mean nothing in another drawing.
 */
#include "database/clone/layers_to_come.h"

#include "database/classic_lists.h"
#include "database/clone/belongings.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbXrecord.h"

namespace zr
{
namespace
{

// Records are found by this key alone, so those already attached would stay unread under another
// one.
constexpr wchar_t recordKey[] = L"ZORV_LAYERS_TO_COME";

// In the record each layer begins with its name; what isn't special to the viewport is left out.
namespace Code
{
// The code decides which member of the value is used: text for 1 to 3, longValue for 90 and 91,
// shortValue for 290 and 370. appendLayer and takeValue must agree on this.
constexpr short Layer = 1, Linetype = 2, PlotStyle = 3, Color = 90, Transparency = 91, IsFrozen = 290,
                LineWeight = 370;
}

// Linetype and plot style stand here as names. Their ids in the look are set by showLayer, once
// there is a drawing in which to find the names.
struct LayerToCome {
    ZrString name, linetype = {}, plotStyle = {};
    bool isFrozen = false;
    ZrDbLayerOverride look = {};
};

void appendLayer(ValueListBuilder& list, const LayerToCome& layer)
{
    // Empty names aren't written, and reading then leaves the empty default. The list gets its own
    // copy of the text.
    const auto text = [&](short code, const ZrString& value) {
        if (!value.empty())
            list.add(code).stringValue = strsave(value);
    };
    text(Code::Layer, layer.name);
    text(Code::Linetype, layer.linetype);
    text(Code::PlotStyle, layer.plotStyle);
    list.add(Code::IsFrozen).shortValue = layer.isFrozen;
    if (layer.look.lineWeight)
        list.add(Code::LineWeight).shortValue = static_cast<short>(*layer.look.lineWeight);
    // The packed color goes through a signed number and back to an unsigned one in takeValue, with
    // all bits kept. The transparency is treated alike.
    if (layer.look.color)
        list.add(Code::Color).longValue = static_cast<std::int32_t>(layer.look.color->getRGBM());
    if (layer.look.transparency)
        list.add(Code::Transparency).longValue = static_cast<std::int32_t>(layer.look.transparency->word());
}

// Fills in one value of the layer begun last. Codes that aren't listed are passed over.
void takeValue(const resbuf& item, LayerToCome& layer)
{
    switch (item.restype) {
    case Code::Linetype: layer.linetype = item.value.stringValue; break;
    case Code::PlotStyle: layer.plotStyle = item.value.stringValue; break;
    case Code::IsFrozen: layer.isFrozen = item.value.shortValue; break;
    case Code::LineWeight:
        layer.look.lineWeight = static_cast<ZrDb::LineWeight>(item.value.shortValue);
        break;
    case Code::Color:
        layer.look.color.emplace().setRGBM(static_cast<std::uint32_t>(item.value.longValue));
        break;
    case Code::Transparency:
        layer.look.transparency.emplace().setWord(static_cast<std::uint32_t>(item.value.longValue));
        break;
    default: break;
    }
}

std::vector<LayerToCome> layersToCome(const ZrDbViewport& viewport)
{
    std::vector<LayerToCome> layers;
    const ZrDbObjectPointer<ZrDbXrecord> record(zrdbAttached(&viewport, recordKey));
    const ValueList list(record ? record->rbChain() : nullptr);
    // A name starts a new layer and the values after it belong to that one: 1 "site|walls", 290 1,
    // 1 "site|doors", 290 0 gives two layers, the first of them frozen. Values before the first
    // name are dropped.
    for (const resbuf* item = list.get(); item; item = item->next)
        if (item->restype == Code::Layer)
            layers.push_back({.name = item->value.stringValue});
        else if (!layers.empty())
            takeValue(*item, layers.back());
    return layers;
}

// What the viewport makes of layers of references that haven't come along.
void appendLeftBehind(const ZrDbViewport& viewport, const ZrDbIdMapping& map,
                      std::vector<LayerToCome>& layers)
{
    for (SymUtil::Iterator each(SymUtil::kLayer, viewport.database(), SymUtil::Iterator::kPattern, L"*|*");
         !each.done(); each.step()) {
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(each.getRecordId());
        // A layer found in the map has come along with the copy, so there is nothing to wait for.
        if (!layer || !layer->isDependent() || !map.find(layer->objectId()).isNull())
            continue;
        LayerToCome toCome{.name = layer->getName(),
                           .isFrozen = viewport.isLayerFrozenInViewport(layer->objectId())};
        // Overrides are kept with the layer, for all viewports together, so those of this viewport
        // have to be picked out.
        for (const ZrDbLayerOverride& look : layer->overrides())
            if (look.viewport == viewport.objectId())
                toCome.look = look;
        // The viewport shows this layer like any other, and nothing needs to be remembered.
        if (!toCome.isFrozen && toCome.look.isEmpty())
            continue;
        toCome.linetype = ZrDbSymbolUtilities::getSymbolName(toCome.look.linetype.value_or(ZrDbObjectId()));
        toCome.plotStyle = zrdbKeyOf(toCome.look.plotStyle.value_or(ZrDbObjectId()));
        layers.push_back(toCome);
    }
}

// False: the layer isn't here yet.
bool showLayer(const ZrDbViewport& viewport, LayerToCome& toCome, ZrDbObjectIdArray& frozen)
{
    const ZrDbDatabase& drawing = *viewport.database();
    ZrDbObjectId id, linetype, plotStyle;
    SymUtil::getSymbolId(SymUtil::kLayer, toCome.name, id, &drawing);
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id, ZrDb::kForWrite);
    if (!layer)
        return false;
    // Just collected here; settleLayers freezes them all in one call when the list is done.
    if (toCome.isFrozen)
        frozen.append(id);
    if (SymUtil::getSymbolId(SymUtil::kLinetype, toCome.linetype, linetype, &drawing) == Zorv::eOk)
        toCome.look.linetype = linetype;
    if (const ZrDbObjectPointer<ZrDbDictionary> names(drawing.plotStyleNameDictionaryId());
        names && names->getAt(toCome.plotStyle, plotStyle) == Zorv::eOk)
        toCome.look.plotStyle = plotStyle;
    // The look may come from the viewport in the other drawing, or from a record that names no
    // viewport. The override must belong to this one.
    toCome.look.viewport = viewport.objectId();
    // A layer that is merely frozen gets no override.
    if (!toCome.look.isEmpty())
        layer->setOverrides(toCome.look);
    return true;
}

void keepLayers(ZrDbViewport& viewport, const std::vector<LayerToCome>& layers)
{
    ValueListBuilder list;
    for (const LayerToCome& each : layers)
        appendLayer(list, each);
    const ValueList all = list.take();
    const ZrDbObjectPointer<ZrDbXrecord> known(zrdbAttached(&viewport, recordKey), ZrDb::kForWrite);
    if (known) {
        // With nothing left to wait for, the record is erased and not left behind empty.
        all ? known->setFromRbChain(all.get()) : known->erase();
        return;
    }
    auto record = std::make_unique<ZrDbXrecord>();
    record->setFromRbChain(all.get());
    // Once attached, the record belongs to the drawing and is closed, not deleted. If there is
    // nothing to keep or attaching fails, the unique_ptr deletes it.
    if (all && zrdbAttach(&viewport, recordKey, record.get()) == Zorv::eOk)
        record.release()->close();
}

// Shows those that are here, and keeps the others.
void settleLayers(ZrDbObjectId id, std::vector<LayerToCome> layers)
{
    ZrDbViewport* viewport = nullptr;
    // A viewport may lie on a locked layer and must be changed all the same. Those that wait for
    // nothing aren't opened for writing.
    if (layers.empty() || zrdbForceOpenObjectOnLockedLayer(viewport, id) != Zorv::eOk)
        return;
    ZrDbObjectIdArray frozen;
    // The test for erase_if does the work as well: showLayer applies the layer and its true takes
    // the entry out of the list.
    const auto shown = [&](LayerToCome& each) { return showLayer(*viewport, each, frozen); };
    if (std::erase_if(layers, shown) > 0 || zrdbAttached(viewport, recordKey).isNull())
        keepLayers(*viewport, layers);
    if (!frozen.isEmpty())
        viewport->freezeLayersInViewport(frozen);
    // Opened through a plain pointer, so nothing else closes it.
    viewport->close();
}

// Reads by id and closes the viewport on return, so that settleLayers can open it for writing
// afterwards.
std::vector<LayerToCome> layersToCome(ZrDbObjectId viewport)
{
    const ZrDbObjectPointer<ZrDbViewport> open(viewport);
    return open ? layersToCome(*open) : std::vector<LayerToCome>();
}

} // namespace

void keepLayersToCome(const ZrDbViewport& original, ZrDbObjectId copy, const ZrDbIdMapping& map)
{
    std::vector<LayerToCome> layers = layersToCome(copy); // the original waited for some itself
    appendLeftBehind(original, map, layers);
    settleLayers(copy, std::move(layers));
}

void showLayersThatCame(const ZrDbDatabase& drawing)
{
    for (const ZrDbObjectId viewport : drawing.getViewportArray())
        settleLayers(viewport, layersToCome(viewport));
}

} // namespace zr
