/*
 * Compares layers of two drawings, aspect by aspect, and names those whose difference somebody
 * would see. A table pairs each comparison with a test of whether an entity takes that aspect from
 * its layer, and an aspect is reported if the layers differ in it and one of the given entities
 * shows it. For whole references the counterpart of a layer is found by the name behind the bar.
 * The entities of a loaded reference are sorted by layer at the first difference, since this goes
 * through all its stubs, and the result is handed on from layer to layer.
 */
#include "database/clone/layer_looks.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <optional>

#include "database/clone/belongings.h"
#include "database/clone/cloner.h"
#include "database/clone/part_looks.h"
#include "database/clone/style_looks.h"
#include "database/host/texts.h"
#include "database/message_names.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/xref/loader.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbViewport.h"

namespace
{

using Layer = ZrDbLayerTableRecord;

bool isHidden(const Layer& layer)
{
    return layer.isOff() || layer.isFrozen();
}

// "site|DASHED" is "DASHED", whatever the reference is called.
ZrString nameWithin(const ZrString& symbol)
{
    // Without a bar, find gives npos, and npos + 1 wraps to 0, so the whole name comes back. The
    // cut is at the first bar: "a|b|DASHED" becomes "b|DASHED".
    return ZrString(symbol.substr(symbol.find(L'|') + 1));
}

// Two of one name are told themselves where they differ.
bool isSameLinetype(const ZrDbLinetypeTableRecord* a, const ZrDbLinetypeTableRecord* b)
{
    // Linetypes of different names still pass if their dashes are the same. Two nulls agree, and
    // one null beside a linetype doesn't.
    return a && b ? zr::isSameName(a->getName(), b->getName()) || zr::haveSameDashes(*a, *b) : !a && !b;
}

bool haveSameLinetype(const Layer& one, const Layer& other)
{
    return isSameLinetype(zr::linetypeOf(one), zr::linetypeOf(other));
}

// Compares what two layers are given in a viewport. The linetypes are left out of the plain
// comparison and judged by isSameLinetype, because two records may look alike under different ids.
bool isSameLook(const ZrDbLayerOverride& one, const ZrDbLayerOverride& other)
{
    const auto linetypeOf = [](const ZrDbLayerOverride& look) {
        // An override that sets no linetype yields null here, so two such overrides agree in it.
        ZrDbStub* const linetype = look.linetype.value_or(ZrDbObjectId());
        return ZrDbLinetypeTableRecord::cast(linetype ? linetype->slowObject() : nullptr);
    };
    // With the linetype of the first one put into a copy of the second, == can fail on the other
    // values alone.
    ZrDbLayerOverride sameLinetype = other;
    sameLinetype.linetype = one.linetype;
    return one == sameLinetype && isSameLinetype(linetypeOf(one), linetypeOf(other));
}

// Views of a sheet know the layers of their own drawing only.
bool lookSameInViews(const Layer& one, const Layer& other)
{
    // Asked in both directions below. If one layer has overrides for views A and B and the other
    // for A alone, the first has all of the second, but not the other way round. Overrides for
    // erased viewports don't count.
    const auto hasAllOf = [](const Layer& layer, const Layer& example) {
        return std::ranges::all_of(example.overrides(), [&](const ZrDbLayerOverride& look) {
            return look.viewport.isErased() ||
                   std::ranges::any_of(layer.overrides(), std::bind_front(isSameLook, look));
        });
    };
    return one.database() != other.database() || (hasAllOf(one, other) && hasAllOf(other, one));
}

bool areFrozenInSame(const ZrDbObjectIdArray& views, const Layer& one, const Layer& other)
{
    return one.database() != other.database() || std::ranges::all_of(views, [&](ZrDbObjectId id) {
               const ZrDbObjectPointer<ZrDbViewport> view(id);
               // An id that opens no viewport counts as agreement, so it can't produce a
               // difference.
               return !view || view->isLayerFrozenInViewport(one.objectId()) ==
                                   view->isLayerFrozenInViewport(other.objectId());
           });
}

bool isLinetypeByLayer(const ZrDbEntity& entity)
{
    return entity.linetypeId() == entity.database()->byLayerLinetype();
}

// The comparison of views doesn't say which value differs, so one of these four taken from the
// layer is enough for the difference to count.
bool isAnyByLayer(const ZrDbEntity& entity)
{
    return entity.color().isByLayer() || isLinetypeByLayer(entity) ||
           entity.lineWeight() == ZrDb::kWidthByLayer || entity.transparency().isByLayer();
}

// One aspect of a layer: the message that names it, whether two layers agree in it, and whether an
// entity takes it from its layer. Lambdas without captures turn into these plain pointers, so the
// table can be constexpr.
struct Look {
    unsigned name;
    bool (*isSame)(const Layer&, const Layer&);
    bool (*isByLayer)(const ZrDbEntity&);
};

// An entry here takes part in lookSame as well as in differingLayer, and the order is that of the
// names in the message. Where an entity has no value of its own to set against its layer, the
// second function is true for whatever lies there.
constexpr Look looks[] = {
    {Message::LayerHasColor,
     [](const Layer& a, const Layer& b) { return a.color().entityColor() == b.color().entityColor(); },
     [](const ZrDbEntity& entity) { return entity.color().isByLayer(); }},
    {Message::LayerHasLinetype, haveSameLinetype, isLinetypeByLayer},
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
    {Message::LayerLooksInViews, lookSameInViews, isAnyByLayer},
    {Message::LayerIsDescribed, // else humus of one trench becomes the sand that has its number here
     [](const Layer& a, const Layer& b) {
         // A missing description agrees with any other. Sameness therefore doesn't carry over:
         // "sand" agrees with an empty one, and that with "humus", but "sand" and "humus" differ.
         return a.description().empty() || b.description().empty() || a.description() == b.description();
     },
     [](const ZrDbEntity&) { return true; }},
};

// Parts of blocks on layer 0, or by block, look as their reference does.
bool takesLookOfReference(const ZrDbEntity& part)
{
    return part.layerId() == part.database()->layerZero() || part.color().isByBlock();
}

// Whether the layer of this entity has a say in what is seen. A block reference shows its layer
// through those direct parts that take their look from it; if they all have layers and colors of
// their own, the layer of the reference makes no difference. A nested reference on layer 0 counts
// as such a part.
bool showsItsLayer(const ZrDbEntity& entity)
{
    if (const auto* const reference = ZrDbBlockReference::cast(&entity))
        return std::ranges::any_of(zr::entitiesOf(reference->blockTableRecord()), [](ZrDbObjectId id) {
            const ZrDbObjectPointer<ZrDbEntity> part(id);
            return part && takesLookOfReference(*part);
        });
    // The other way round: a part inside a block that takes its look from the reference doesn't
    // show its own layer. What lies in a layout, or has no block as its owner, does.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(entity.ownerId());
    return !block || block->isLayout() || !takesLookOfReference(entity);
}

using EntitiesByLayer = std::map<const ZrDbStub*, ZrDbObjectIdArray>;

// Of a loaded reference, by the layers here that tell their looks.
EntitiesByLayer entitiesByLayer(const ZrDbDatabase& referenced)
{
    EntitiesByLayer entities;
    referenced.imp()->stubs().forEach([&](ZrDbStub& stub) {
        // The flags of the stub are tested first, so slowObject is called for entities that aren't
        // erased and for nothing else.
        const auto* const entity = stub.flags & ZrDbStubFlag::Entity && !stub.isErased()
                                       ? ZrDbEntity::cast(stub.slowObject())
                                       : nullptr;
        // The key is what actual() makes of the layer id in the referenced drawing. It has to be
        // the stub in the layer table of the present drawing, for differingWithin looks there with
        // an id from that table.
        if (entity)
            entities[static_cast<ZrDbStub*>(entity->layerId())->actual()].append(&stub);
    });
    return entities;
}

// `shown`: what the present reference shows, from the first layer on that is another one.
ZrString differingWithin(const Layer& original, const ZrDbBlockTableRecord& present,
                         std::optional<EntitiesByLayer>& shown)
{
    const ZrDbObjectPointer<ZrDbLayerTable> layers(present.database()->tableId(SymbolKind::Layer));
    ZrDbObjectId found;
    // The counterpart bears the name of the present reference: "site|walls" is looked up as
    // "plan|walls" if the reference is called "plan" here.
    if (layers)
        layers->getAt(present.getName() + L"|" + nameWithin(original.getName()), found);
    const ZrDbObjectPointer<Layer> ours(found);
    // A layer without a counterpart has nothing to differ from and is passed over like one that
    // looks the same.
    if (!ours || zr::lookSame(original, *ours))
        return {};
    // Filled once and reused for the further layers of the same reference. The referenced drawing
    // must be loaded here: differingLayersOf returns early without it, and layersUnlikeFile then
    // has no layers to ask about.
    if (!shown)
        shown = entitiesByLayer(*present.xrefDatabase());
    // For a layer on which nothing lies, the map yields an empty array, and differingLayer then
    // finds no difference worth telling.
    return zr::differingLayer(original, *ours, (*shown)[found]);
}

// A layer of a reference, as another drawing has it and as its file does.
bool looksAsInFile(const Layer& layer, const ZrDbDatabase& file)
{
    const ZrDbObjectPointer<ZrDbLayerTable> layers(file.tableId(SymbolKind::Layer));
    ZrDbObjectId found;
    if (layers)
        layers->getAt(nameWithin(layer.getName()), found);
    // Null if the file has no such layer or it isn't in memory. Both count as looking like the
    // file.
    const auto* const own =
        found.isNull() ? nullptr : Layer::cast(static_cast<ZrDbStub*>(found)->objectInMemory());
    return !own || zr::lookSame(layer, *own);
}

// Null: there is none. Paths within a reference begin at its file, whoever shows that.
ZrDbObjectId sameWithin(const ZrDbBlockTableRecord& inner, const ZrDbBlockTableRecord& present)
{
    // References within are matched by path and not by name.
    for (const ZrDbObjectId id : zr::innerReferences(present.objectId()))
        if (ZrDbObjectPointer<ZrDbBlockTableRecord>(id)->pathName() == inner.pathName())
            return id;
    return {};
}

} // namespace

bool zr::lookSame(const Layer& one, const Layer& other)
{
    return std::ranges::all_of(looks, [&](const Look& each) { return each.isSame(one, other); });
}

// Goes through the layers of the original reference and, by calling itself, through the references
// within it. Each call has its own map of entities, since each belongs to another referenced
// drawing.
std::vector<ZrString> zr::differingLayersOf(const ZrDbBlockTableRecord& reference,
                                            const ZrDbBlockTableRecord& present, LayersMeant meant)
{
    std::vector<ZrString> names;
    std::optional<EntitiesByLayer> shown;
    if (!present.xrefDatabase())
        return names;
    for (const ZrDbObjectId id : symbolsMeantBy(reference)) {
        // The ids are of several kinds, so each is tried as a reference here and as a layer below.
        // The second pointer is made from the first one, so their order matters.
        const ZrDbObjectPointer<ZrDbBlockTableRecord> inner(id),
            here(inner ? sameWithin(*inner, present) : ZrDbObjectId());
        if (here)
            std::ranges::copy(differingLayersOf(*inner, *here, meant), std::back_inserter(names));
        const ZrDbObjectPointer<Layer> layer(id);
        // A layer that looks as in the file was not changed by the drawing it comes from, so with
        // SetByTheirDrawing it is left out.
        if (!layer ||
            (meant == LayersMeant::SetByTheirDrawing && looksAsInFile(*layer, *present.xrefDatabase())))
            continue;
        if (const ZrString name = differingWithin(*layer, present, shown); !name.empty())
            names.push_back(name);
    }
    return names;
}

std::vector<ZrString> zr::layersUnlikeFile(const ZrDbBlockTableRecord& reference)
{
    std::vector<ZrString> names;
    std::optional<EntitiesByLayer> shown;
    const ZrDbDatabase* const drawing = reference.xrefDatabase();
    // A reference that isn't loaded gives a null id, hence no table, and the loop below doesn't
    // run.
    const ZrDbObjectPointer<ZrDbLayerTable> layers(drawing ? drawing->tableId(SymbolKind::Layer)
                                                           : ZrDbObjectId());
    for (int i = 0; layers && i < layers->recordCount(); ++i) {
        const auto* const own = Layer::cast(static_cast<ZrDbStub*>(layers->idAt(i))->objectInMemory());
        // Dependent layers belong to references within this one and are left out.
        const ZrString name =
            own && !own->isDependent() ? differingWithin(*own, reference, shown) : ZrString();
        if (!name.empty())
            names.push_back(name);
    }
    return names;
}

bool zr::areSameIn(const ZrDbObjectIdArray& views, const Layer& one, const Layer& other)
{
    return areFrozenInSame(views, one, other) && lookSameInViews(one, other);
}

const ZrDbLinetypeTableRecord* zr::linetypeOf(const Layer& layer)
{
    ZrDbStub* const linetype = layer.linetypeObjectId();
    return ZrDbLinetypeTableRecord::cast(linetype ? linetype->slowObject() : nullptr);
}

bool zr::showLinetypeOfLayer(const ZrDbObjectIdArray& entities)
{
    return std::ranges::any_of(entities, [](ZrDbObjectId id) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        return entity && isLinetypeByLayer(*entity) && showsItsLayer(*entity);
    });
}

ZrString zr::differingLayer(const Layer& original, const Layer& present, const ZrDbObjectIdArray& copiedOnIt,
                            const ZrDbObjectIdArray& views)
{
    ZrString differences;
    const auto add = [&](unsigned name) {
        differences += (differences.empty() ? L"" : L", ") + ZrString(databaseText(name));
    };
    for (const Look& look : looks) {
        const auto isSeen = [&](ZrDbObjectId id) {
            const ZrDbObjectPointer<ZrDbEntity> entity(id);
            return entity && look.isByLayer(*entity) && showsItsLayer(*entity);
        };
        // The layers are compared first, so entities are opened just for an aspect that really
        // differs.
        if (!look.isSame(original, present) && std::ranges::any_of(copiedOnIt, isSeen))
            add(look.name);
    }
    // Freezing hides an entity whatever its color or linetype, so it is enough that something was
    // copied.
    if (!copiedOnIt.isEmpty() && !areFrozenInSame(views, original, present))
        add(Message::LayerIsFrozenInViews);
    return differences.empty()
               ? ZrString()
               : ZrString::format(databaseText(Message::LayerNamed), present.getName(), differences);
}

std::vector<ZrString> zr::readable(std::vector<ZrString> layers)
{
    constexpr std::size_t most = 10;
    // Of 12 layers the first ten stay and an eleventh line tells of 2 others. The number is taken
    // before resize cuts the list.
    if (layers.size() > most) {
        const int others = static_cast<int>(layers.size() - most);
        layers.resize(most);
        layers.push_back(ZrString::format(databaseText(Message::AndOtherLayers), others));
    }
    return layers;
}
