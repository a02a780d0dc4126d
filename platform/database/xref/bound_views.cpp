// What the views of sheets make of a layer stays when another one takes its place.
#include <algorithm>
#include <optional>
#include <set>

#include "database/open_objects.h"
#include "database/xref/bound_looks.h"
#include "database/xref/references.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbViewport.h"

namespace
{
using Layer = ZrDbLayerTableRecord;

// One-sided: it tells whether what the example sets recurs in the layer, not whether the layer
// sets more. An override counts as found if an equal one is in the list, and those of erased
// viewports don't matter.
bool hasOverridesOf(const Layer& layer, const Layer& example)
{
    return std::ranges::all_of(example.overrides(), [&](const ZrDbLayerOverride& look) {
        return look.viewport.isErased() ||
               std::ranges::find(layer.overrides(), look) != layer.overrides().end();
    });
}

// These views freeze both or neither, and make the same of their looks.
bool areSameIn(const ZrDbObjectIdArray& views, const Layer& one, const Layer& other)
{
    // Asked both ways, because a layer with one override more would pass a single check.
    return hasOverridesOf(one, other) && hasOverridesOf(other, one) &&
           std::ranges::all_of(views, [&](ZrDbObjectId id) {
               // A view that can't be opened counts as alike, so it alone never causes a change.
               const ZrDbObjectPointer<ZrDbViewport> view(id);
               return !view || view->isLayerFrozenInViewport(one.objectId()) ==
                                   view->isLayerFrozenInViewport(other.objectId());
           });
}

void addLayersInUse(const ZrDbDatabase& drawing, std::set<const ZrDbStub*>& layers)
{
    drawing.imp()->stubs().forEach([&](ZrDbStub& stub) {
        // The flag and the erased state are tested first, so that slowObject() isn't called for
        // other stubs.
        const auto* const entity =
            stub.flags & ZrDbStubFlag::Entity && !ZrDbObjectId(&stub).isEffectivelyErased()
                ? ZrDbEntity::cast(stub.slowObject())
                : nullptr;
        // actual() turns a layer that forwards into the record that stands for it, so the set can
        // be compared with stubs of the host.
        if (entity)
            layers.insert(static_cast<ZrDbStub*>(entity->layerId())->actual());
    });
}

// Of references, too: some of their layers may have been bound before.
std::set<const ZrDbStub*> layersInUse(const ZrDbDatabase& host)
{
    std::set<const ZrDbStub*> layers;
    addLayersInUse(host, layers);
    for (const auto& [block, reference] : host.imp()->references().all())
        if (reference.drawing)
            addLayersInUse(*reference.drawing, layers);
    return layers;
}

// Opens the view even on a locked layer and changes it just where the two layers differ. The raw
// pointer has to be closed here.
void freezeAlike(ZrDbObjectId view, ZrDbObjectId theirs, ZrDbObjectId own)
{
    ZrDbViewport* viewport = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(viewport, view) != Zorv::eOk)
        return;
    const bool isFrozen = viewport->isLayerFrozenInViewport(theirs);
    if (isFrozen != viewport->isLayerFrozenInViewport(own))
        isFrozen ? viewport->freezeLayersInViewport({own}) : viewport->thawLayersInViewport({own});
    viewport->close();
}

void takeOver(const ZrDbObjectIdArray& views, const Layer& theirs, ZrDbObjectId own)
{
    for (const ZrDbObjectId view : views)
        freezeAlike(view, theirs.objectId(), own);
    // The views have been changed by now, so a layer that can't be opened still keeps the
    // freezing.
    const ZrDbObjectPointer<Layer> layer(own, ZrDb::kForWrite);
    if (!layer)
        return;
    // Walks a copy, since removing overrides changes the list of the layer itself.
    for (const ZrDbLayerOverride& before : std::vector(layer->overrides()))
        layer->removeViewportOverrides(before.viewport);
    for (const ZrDbLayerOverride& look : theirs.overrides())
        layer->setOverrides(look);
}

} // namespace

// The key of a pair is the layer of the reference, the value the one of the host that replaces it.
// Pairs of other records give null in the cast and are passed over.
void zr::takeViewsOver(ZrDbDatabase& host, const ZrDbIdMapping& replaced)
{
    const ZrDbObjectIdArray views = host.getViewportArray();
    std::optional<std::set<const ZrDbStub*>> inUse; // the whole drawing is read for it
    for (const ZrDbIdPair& pair : replaced.pairs()) {
        const auto* const theirs = Layer::cast(static_cast<ZrDbStub*>(pair.key)->slowObject());
        const auto* const own = Layer::cast(static_cast<ZrDbStub*>(pair.value)->slowObject());
        if (!theirs || !own || areSameIn(views, *theirs, *own))
            continue;
        // Read at most once, when the first pair differs. It stays valid in the loop, as
        // takeOver() moves no entity to another layer.
        if (!inUse)
            inUse = layersInUse(host);
        if (!inUse->contains(pair.value))
            takeOver(views, *theirs, pair.value);
    }
}
