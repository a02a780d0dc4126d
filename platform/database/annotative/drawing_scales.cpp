// What a change of scale means for all objects of a drawing.
#include <set>
#include <utility>

#include "database/annotative/annotation_data.h"
#include "database/blocks/block_contents.h"
#include "database/dash_scale.h"
#include "database/host/editor_calls.h"
#include "database/stub.h"
#include "database/xref/loader.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbViewport.h"

using Status = Zorv::ErrorStatus;

namespace
{

// Visit answers false to end the walk. Objects that nobody needs stay in the file.
template <class Visit> void forEachAnnotative(const ZrDbDatabase* drawing, const Visit& visit)
{
    if (!drawing)
        return;
    bool goesOn = true;
    // The flags of the stubs are enough to choose, so objects need not be loaded. Once visit has
    // answered false, goesOn keeps it from being called for the remaining stubs.
    drawing->imp()->stubs().forEach([&](ZrDbStub& stub) {
        constexpr unsigned wanted = ZrDbStubFlag::HasScales | ZrDbStubFlag::Entity;
        if (goesOn && (stub.flags & wanted) == wanted && !stub.isErased())
            goesOn = visit(&stub);
    });
}

void add(ZrDbObjectIdArray& ids, ZrDbObjectId id)
{
    // Keeps the list free of null, erased and repeated ids.
    if (!id.isNull() && !id.isErased() && !ids.contains(id))
        ids.append(id);
}

// NotLocked still takes entities on hidden layers, and NotHidden those on locked ones; the
// remaining modes take neither. All, or a layer that cannot be opened, lets everything through.
bool takesNewScale(const ZrDbEntity& entity, const ZrDbObjectIdArray& frozenLayers, AutoScale mode)
{
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity.layerId());
    if (!layer || mode == AutoScale::All)
        return true;
    const bool isHidden = layer->isOff() || layer->isFrozen() || frozenLayers.contains(entity.layerId());
    return !(isHidden && mode != AutoScale::NotLocked) &&
           !(layer->isLocked() && mode != AutoScale::NotHidden);
}

} // namespace

// What shows them: an attribute belongs to its reference.
static ZrDbStub* spaceWith(ZrDbStub* owner)
{
    // Climbs from an attribute over its block reference to the block record that holds it. The
    // result is null if the chain of owners ends first.
    while (owner && owner->has(ZrDbStubFlag::Entity))
        owner = owner->owner;
    return owner;
}

bool zr::liesOnSheet(const ZrDbDatabase& drawing, ZrDbObjectId owner)
{
    const ZrDbObjectId space = spaceWith(static_cast<ZrDbStub*>(owner));
    // The model is ruled out before the record is asked whether it is a layout. Entities in
    // ordinary blocks do not lie on a sheet either.
    if (space.isNull() || space == drawing.modelSpaceId())
        return false;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(space);
    return record && record->isLayout();
}

double zrdbDashScaleOfModel(const ZrDbHeader& settings)
{
    // Without msltscale the id is null, nothing opens, and ltscale is used as it is. With it, an
    // ltscale of 1 at 1:50 gives 1 / 0.02 = 50.
    const ZrDbObjectPointer<ZrDbScale> current(settings.msltscale() ? settings.cannoscaleId()
                                                                    : ZrDbObjectId());
    const double scale = current ? current->scale() : 1;
    return settings.ltscale() / (scale > 0 ? scale : 1);
}

std::unique_ptr<ZrDbAnnotationScale> ZrDbDatabase::cannoscale() const
{
    return zrdbAnnotationScaleOf(cannoscaleId());
}

Status ZrDbDatabase::setCannoscale(const ZrDbAnnotationScale* scale)
{
    // Without a scale the current one stays.
    return scale ? setCannoscaleId(scale->uniqueIdentifier()) : Zorv::eBadArgument;
}

ZrDbObjectContextManager* ZrDbDatabase::objectContextManager() const
{
    return &m_imp->contexts;
}

// A null block asks about the whole drawing. Otherwise the direct owner is compared, so an
// attribute, owned by its reference, does not count for the block. The walk ends at the first hit.
bool zrdbHasAnnotativeEntities(const ZrDbDatabase* drawing, ZrDbObjectId block)
{
    bool has = false;
    forEachAnnotative(drawing, [&](const ZrDbStub* stub) {
        has = block.isNull() || ZrDbObjectId(stub->owner) == block;
        return !has;
    });
    return has;
}

void zrdbGetAnnotativeEntities(const ZrDbDatabase* drawing, ZrDbObjectIdArray& entities)
{
    // Appends to what the caller has in the array and does not clear it.
    forEachAnnotative(drawing, [&](ZrDbStub* stub) {
        entities.append(stub);
        return true;
    });
}

ZrDbObjectIdArray zrdbAnnotationsInViews(const ZrDbDatabase* drawing)
{
    ZrDbObjectIdArray entities;
    // Everything but what lies on a sheet: the entities of the model and those within blocks.
    forEachAnnotative(drawing, [&](ZrDbStub* stub) {
        if (!zr::liesOnSheet(*drawing, stub->owner))
            entities.append(stub);
        return true;
    });
    return entities;
}

ZrDbObjectIdArray zrdbGetReferencedScales(const ZrDbDatabase* drawing)
{
    ZrDbObjectIdArray scales;
    if (!drawing)
        return scales;
    // A scale is in use if it is the current one, if an annotative entity has it, shown or not, or
    // if a viewport is set to it.
    add(scales, drawing->cannoscaleId());
    forEachAnnotative(drawing, [&](ZrDbStub* stub) {
        if (const ZrDbObjectPointer<ZrDbEntity> entity(stub); entity)
            for (const ZrDbObjectContextData& each : zr::annotationOf(*entity).contexts)
                add(scales, each.scale);
        return true;
    });
    for (const ZrDbObjectId id : drawing->getViewportArray())
        if (const ZrDbObjectPointer<ZrDbViewport> viewport(id); viewport)
            add(scales, viewport->annotationScale());
    return scales;
}

// They leave room for texts that are seen.
static void redrawHatchesRound(ZrDbStub* text)
{
    // Starts at the text and climbs to the entities that own it, since a hatch may follow the
    // reference and not the attribute in it. Stubs without reactors are passed over unopened.
    for (ZrDbStub* shown = text; shown && shown->has(ZrDbStubFlag::Entity); shown = shown->owner)
        if (const ZrDbObjectPointer<ZrDbObject> open(shown->has(ZrDbStubFlag::HasReactors) ? shown : nullptr);
            open)
            for (const ZrDbObjectId follower : open->reactors())
                if (follower.objectClass() == ZrDbHatch::desc())
                    zr::tellDisplay(follower);
}

void zrdbQueueAnnotationEntitiesForRegen(const ZrDbDatabase* drawing)
{
    std::set<const ZrDbStub*> blocks; // their references look different, too
    forEachAnnotative(drawing, [&](ZrDbStub* stub) {
        zr::tellDisplay(stub);
        redrawHatchesRound(stub);
        if (const ZrDbStub* const space = spaceWith(stub->owner))
            blocks.insert(space);
        return true;
    });
    // External drawings are looked into as well: a block that refers to one with annotative
    // entities counts like a block that holds them.
    for (const ZrDbObjectId id : drawing ? zr::referenceBlocks(*drawing) : ZrDbObjectIdArray())
        if (zrdbHasAnnotativeEntities(zr::referenceOf(id).drawing.get()))
            blocks.insert(static_cast<const ZrDbStub*>(id));
    // Layouts have no references to redraw, and their entities were told one by one above. Ids
    // that turn out not to be block records go, too.
    std::erase_if(blocks, [](const ZrDbStub* each) {
        const auto* const block = ZrDbBlockTableRecord::cast(const_cast<ZrDbStub*>(each)->slowObject());
        return !block || block->isLayout();
    });
    zr::redrawReferencesTo(std::move(blocks));
}

// Gives the new scale to the entities that have the old one, when the current scale changes. It
// adds the scale but does not show it; zrdbWorkAtScale does that.
Status zrdbAnnoAutoScale(const ZrDbDatabase* drawing, ZrDbObjectId oldScale, ZrDbObjectId newScale,
                         const ZrDbObjectIdArray& frozenLayers, AutoScale mode)
{
    if (!drawing || newScale.isNull())
        return Zorv::eBadArgument;
    // Off and the modes ordered below it do nothing.
    if (mode <= AutoScale::Off || oldScale == newScale)
        return Zorv::eOk;
    const std::unique_ptr<ZrDbAnnotationScale> wanted = zrdbAnnotationScaleOf(newScale);
    // The ids are collected before the first entity is changed, so the walk over the stubs is over
    // by then.
    for (const ZrDbObjectId id : zrdbAnnotationsInViews(drawing)) {
        ZrDbEntity* entity = nullptr;
        if (!wanted || zrdbOpenObject(entity, id) != Zorv::eOk)
            continue;
        // Reading comes first, and only entities that really get the scale are opened for writing.
        // The reference into the entity must not be used after close.
        const zr::AnnotationData& data = zr::annotationOf(*entity);
        const bool follows = data.indexOf(oldScale) < data.contexts.size() &&
                             data.indexOf(newScale) == data.contexts.size() &&
                             takesNewScale(*entity, frozenLayers, mode);
        entity->close();
        // The entity has to be closed before this, as it is opened a second time. Locked layers
        // are no obstacle here, since takesNewScale has already decided about them.
        if (!follows || zrdbForceOpenObjectOnLockedLayer(entity, id) != Zorv::eOk)
            continue;
        ZrDbObjectContextPE::getObjectContextPE(entity)->addContext(
            entity, zrdbAnnotationScaleCollectionName(), wanted.get());
        entity->close();
    }
    return Zorv::eOk;
}

static void workAtScale(const ZrDbObjectIdArray& annotations, ZrDbObjectId scale)
{
    for (const ZrDbObjectId id : annotations) {
        ZrDbEntity* entity = nullptr;
        if (zrdbOpenObject(entity, id) != Zorv::eOk)
            continue;
        // The entity's own scale to show for the one asked for. Null, or the one already shown,
        // leaves it alone, so nothing is opened for writing without need.
        const ZrDbObjectId own = zr::scaleSeenAt(*entity, scale);
        const bool follows = !own.isNull() && zr::annotationOf(*entity).shown != own;
        entity->close();
        if (!follows || zrdbForceOpenObjectOnLockedLayer(entity, id) != Zorv::eOk)
            continue;
        ZrDbAnnotativeObjectPE::of(entity)->applyScale(entity, own);
        entity->close();
    }
}

void zrdbWorkAtScale(const ZrDbDatabase* drawing, ZrDbObjectId scale)
{
    workAtScale(zrdbAnnotationsInViews(drawing), scale);
}

void zrdbWorkOnSheet(const ZrDbDatabase* drawing)
{
    ZrDbObjectIdArray inBlocks;
    // Starts at the entity itself, so that an attribute is followed to its space. Those of the
    // model keep their scale; only those within blocks go to 1:1.
    for (const ZrDbObjectId id : zrdbAnnotationsInViews(drawing))
        if (ZrDbObjectId(spaceWith(static_cast<ZrDbStub*>(id))) != drawing->modelSpaceId())
            inBlocks.append(id);
    workAtScale(inBlocks, zrdbGetUnitScaleContext(drawing));
}

void zrdbShowAnnotationsAt(const ZrDbDatabase* drawing, ZrDbObjectId scale)
{
    // The scales are applied first, so that what is drawn anew is already at its new place.
    zrdbWorkAtScale(drawing, scale);
    zrdbQueueAnnotationEntitiesForRegen(drawing); // the others come and go
}
