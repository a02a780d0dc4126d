/*
 * Measures how much of an object is seen in a viewport that hides layers. An object that isn't a
 * reference keeps the box it came with; the box of a reference is put together again from what its
 * block still shows. For that sizeOf() and contentOf() call each other down through nested blocks,
 * and contentOf() keeps its results by block and by the state of the reference's layer.
 * extentsInUserSystem() puts a whole selection through one ShownExtents, so a block that is used
 * many times is walked once for each such state.
 */
#include "regeneration/shown_extents.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/blocks/block_contents.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbSpace.h"
#include "geometry/matrices.h"
#include "modeler/shape_drawing.h"
#include "modeler/shaped_entity.h"
#include "pal/stopping.h"
#include "regeneration/layer_colours.h"
#include "viewports/ZrViewport.h"

static bool isOff(const LayerLook& layer, Medium medium)
{
    // Whether a layer is plottable counts on paper alone: on the screen such a layer is seen like
    // others.
    return layer.isOff || (medium == Medium::Paper && !layer.isPlottable);
}

// Frozen layers are left out of each block's size already.
static bool hidesLayers(const ZrViewport& viewport, Medium medium)
{
    for (int i = 0; i < layerCache().count(); ++i)
        if (!layerCache()[i].isFrozen && (isOff(layerCache()[i], medium) || viewport.isLayerFrozen(i)))
            return true;
    return false;
}

// Where no layer is hidden the viewport is dropped. of() then gives back the whole box without a
// look into blocks, and layerOf(), which uses m_viewport unasked, isn't reached.
ShownExtents::ShownExtents(const ZrViewport* viewport, Medium medium)
    : m_medium(medium), m_viewport(viewport && hidesLayers(*viewport, medium) ? viewport : nullptr)
{
}

ShownExtents::Layer ShownExtents::layerOf(const ZrDbEntity& entity) const
{
    const int index = layerCache().indexOf(entity.layerId());
    if (layerCache()[index].isFrozen || m_viewport->isLayerFrozen(index))
        return Layer::Frozen;
    return isOff(layerCache()[index], m_medium) ? Layer::Off : Layer::Shown;
}

// What lies on layer 0 of a block is seen where the reference is.
ShownExtents::Layer ShownExtents::layerIn(Layer ofReference, const ZrDbEntity& entity) const
{
    // For a line on layer 0 in a block whose reference lies on a layer that is off, this gives
    // Off, whatever the state of layer 0 itself.
    return liesOnLayerZero(entity) ? ofReference : layerOf(entity);
}

static ZrDbExtents shared(const ZrDbExtents& one, const ZrDbExtents& other)
{
    // The box both have in common; an invalid one if either is invalid or they lie apart.
    if (!one.isValid() || !other.isValid())
        return {};
    ZrGePoint3d low, high;
    for (int i = 0; i < 3; ++i) {
        low[i] = std::max(one.minPoint()[i], other.minPoint()[i]);
        high[i] = std::min(one.maxPoint()[i], other.maxPoint()[i]);
        // Equal values are kept: flat objects with z from 0 to 0 still share a box.
        if (low[i] > high[i])
            return {};
    }
    return {low, high};
}

ZrDbExtents ShownExtents::of(const ZrDbEntity& entity, const ZrDbExtents& whole)
{
    const auto* const reference = m_viewport ? ZrDbBlockReference::cast(&entity) : nullptr;
    bool isWhole = true;
    return reference ? sizeOf(*reference, whole, layerOf(entity), isWhole) : whole;
}

// A reference on a layer that is off still shows what lies on others. The whole ends where it is clipped.
ZrDbExtents ShownExtents::sizeOf(const ZrDbBlockReference& reference, const ZrDbExtents& whole, Layer layer,
                                 bool& isWhole)
{
    const Content& content = contentOf(reference.blockTableRecord(), layer);
    if (content.isWhole)
        return whole;
    // Tells the block round this one, too, that its own whole box can no longer be used.
    isWhole = false;
    // A copy: the kept box stays in block coordinates for the next reference to the same block.
    ZrDbExtents one = content.box;
    one.transformBy(reference.blockTransform());
    for (int i = 0; i < reference.numAttributes(); ++i) {
        // Attributes belong to the reference, not to the block, so they are added after the
        // transform and take no part in what is kept.
        const ZrDbAttribute* const text = reference.attributeAt(i);
        if (ZrDbExtents own; text && layerIn(layer, *text) == Layer::Shown &&
                             zr::isSeenInReferences(*text, curDwg->imp()) &&
                             text->getGeomExtents(own) == Zorv::eOk)
            one.grow(own);
    }
    const auto& data = static_cast<const ZrDbImpBlockReference&>(*reference.impEntity());
    return shared(data.inAllPlaces(one), whole);
}

const ShownExtents::Content& ShownExtents::contentOf(ZrDbStub* block, Layer ofReference)
{
    // The entry is there before the walk begins, so a block that contains itself finds it and
    // stops. Nested calls may add entries meanwhile: those of a std::map don't move, and the
    // reference stays good.
    const auto [known, isNew] = m_contents.try_emplace({block, ofReference});
    Content& content = known->second; // damaged blocks may show themselves: as whole, then
    ZrDbQuickSpaceIterator walk;
    if (!isNew || !walk.setSpace(block))
        return content;
    // Gathered apart and stored at the end; until then a nested look at this block finds it whole.
    bool isWhole = true;
    ZrDbExtents box;
    do {
        const ZrDbEntity* const entity = walk.impEntity();
        ZrDbExtents own;
        if (!entity || !zr::isSeenInReferences(*entity, curDwg->imp()) ||
            entity->getGeomExtents(own) != Zorv::eOk)
            continue;
        // With a line on a layer that is off and a circle on one that is shown, the line is passed
        // over and isWhole becomes false, so the box holds the circle alone. A reference on a
        // layer that is off is still looked into, one on a frozen layer isn't.
        const Layer layer = layerIn(ofReference, *entity);
        const auto* const reference = ZrDbBlockReference::cast(entity);
        if (layer == Layer::Frozen || (layer == Layer::Off && !reference))
            isWhole = false;
        else
            box.grow(reference ? sizeOf(*reference, own, layer, isWhole) : own);
    } while (walk.nextStub());
    content = {isWhole, box};
    return content;
}

// Measures the object after turning it, not its box. A body with a shape is measured without a
// copy if that gives a valid box; all else goes through a turned copy.
static ZrDbExtents turnedExtents(const ZrDbEntity& entity, const ZrGeMatrix3d& toUser, ShownExtents& shown)
{
    if (const auto* const body = dynamic_cast<const ZrDbShapedEntity*>(&entity); body && !body->isNull())
        if (const ZrDbExtents box = zr::boxOnceMoved(*body->shape(), toUser); box.isValid())
            return box;
    ZrDbEntity* copy = nullptr;
    entity.getTransformedCopy(toUser, copy);
    // The copy is owned here, and is gone when the function returns.
    const std::unique_ptr<ZrDbEntity> turned(copy);
    ZrDbExtents own;
    if (!turned || turned->getGeomExtents(own) != Zorv::eOk)
        return {};
    if (const auto* const reference = ZrDbBlockReference::cast(&entity))
        zr::limitToClip(own, *reference, toUser); // its clip isn't copied
    return shown.of(*turned, own);
}

ZrDbExtents extentsInUserSystem(const ZrDbObjectIdArray& objects)
{
    const ZrGeMatrix3d toUser = csps->toWorld().inverse();
    // With axes along those of the world, moving the finished box is exact. Otherwise it would
    // grow: a line from 0,0 to 10,10 is flat in a system turned by 45 degrees, but its world box
    // of 10 by 10 would become one of 14.14 by 14.14.
    const bool isTurned =
        !csps->xAxis().isEqualTo(ZrGeVector3d::kXAxis) || !csps->yAxis().isEqualTo(ZrGeVector3d::kYAxis);
    ShownExtents shown(GetCurVP());
    ZrDbExtents all;
    for (const ZrDbObjectId id : objects) {
        // What was gathered up to here is still returned, so after a stop the box may be too
        // small.
        if (zr::isStopped())
            break;
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        ZrDbExtents own;
        if (entity && isTurned)
            all.grow(turnedExtents(*entity, toUser, shown));
        else if (entity && entity->getGeomExtents(own) == Zorv::eOk)
            all.grow(shown.of(*entity, own));
    }
    // Turned objects were measured in the user's system already; the others are still in world
    // coordinates and are moved here, once.
    if (!isTurned && all.isValid())
        all.transformBy(toUser);
    return all;
}
