/*
 * Decides whether a block reference shows anything, first by layers, then by clip boundaries.
 * isSeen goes down through the partsOf overloads, from the reference to its block, the entities in
 * it and the references among them, and gets back three flags that add joins with OR. What a block
 * yields stays in m_blocks as long as the object lives, so layers must not change between calls.
 * The caller fills boundaries beforehand; while it is empty, nothing counts as cut off.
 */
#include "blocks/private/seen_symbols.h"

#include "application/current_drawing.h"
#include "database/blocks/block_contents.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "regeneration/layer_colours.h"

void SeenSymbols::Parts::add(const Parts& others)
{
    areThere |= others.areThere;
    areSeen |= others.areSeen;
    areSeenWithLayer |= others.areSeenWithLayer;
}

SeenSymbols::Parts SeenSymbols::partsOf(const ZrDbEntity& entity)
{
    const LayerLook& layer = layerCache()[layerCache().indexOf(entity.layerId())];
    const bool isWithReference = ZrDbObjectId(layer.layer) == curDwg->layerZero();
    // It is there even if it turns out hidden, so a block of hidden lines isn't taken for one
    // without parts.
    Parts parts{true};
    if (!zr::isSeenInReferences(entity, curDwg->imp()) || (layer.isFrozen && !isWithReference))
        return parts;
    if (const auto* const reference = ZrDbBlockReference::cast(&entity))
        parts.add(partsOf(*reference));
    else
        parts.areSeenWithLayer = true;
    // Layer 0 leaves the answer to the reference around it. Any other layer settles it here: if a
    // nested reference lies on a layer that is off, its lines on 0 are lost, but what areSeen
    // already holds stays.
    if (!isWithReference) {
        parts.areSeen |= parts.areSeenWithLayer && !layer.isOff;
        parts.areSeenWithLayer = false;
    }
    return parts;
}

SeenSymbols::Parts SeenSymbols::partsOf(const ZrDbBlockReference& reference)
{
    // A copy: the texts of this reference must not get into the entry that all references to the
    // block share.
    Parts parts = partsOf(reference.blockTableRecord());
    const bool areThere = parts.areThere;
    for (int i = 0; i < reference.numAttributes(); ++i)
        if (const ZrDbAttribute* const text = reference.attributeAt(i))
            parts.add(partsOf(*text));
    parts.areThere = areThere;
    return parts;
}

// Thousands of references may show the same one. A block that shows itself, in a damaged drawing, is looked
// into once.
const SeenSymbols::Parts& SeenSymbols::partsOf(ZrDbObjectId block)
{
    // The empty entry comes before the walk, so a block that meets itself finds it and goes no
    // deeper.
    const auto [found, isNew] = m_blocks.try_emplace(block);
    if (!isNew)
        return found->second;
    Parts all;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(block); walk.currentStub() && !(all.areSeen && all.areSeenWithLayer); walk.nextStub())
        if (const ZrDbEntity* const entity = walk.impEntity();
            entity && !ZrDbAttributeDefinition::cast(entity))
            all.add(partsOf(*entity));
    return m_blocks[block] = all;
}

bool SeenSymbols::hidesAll(const ZrDbBlockReference& reference, ZrDbObjectId layer)
{
    // A layer that is merely off doesn't hide all: parts on other layers may still be seen.
    return reference.visibility() != ZrDb::kVisible || layerCache()[layerCache().indexOf(layer)].isFrozen;
}

bool SeenSymbols::isSeen(const ZrDbBlockReference& reference, ZrDbObjectId layer, const ZrGeMatrix3d& toSpace)
{
    if (hidesAll(reference, layer))
        return false;
    const Parts parts = partsOf(reference);
    // One that only carries data never shows anything.
    const bool isShown = parts.areSeen || ((parts.areSeenWithLayer || !parts.areThere) &&
                                           !layerCache()[layerCache().indexOf(layer)].isOff);
    return isShown && (boundaries.empty() || !isCutOff(reference, toSpace));
}

// Around what is seen of a symbol without lines, in its block.
static ZrDbExtents extentsOfTexts(const ZrDbBlockReference& reference)
{
    ZrDbExtents all;
    for (int i = 0; i < reference.numAttributes(); ++i)
        if (const ZrDbAttribute* const text = reference.attributeAt(i); text && !text->isInvisible())
            if (ZrDbExtents own; text->getGeomExtents(own) == Zorv::eOk)
                all.grow(own);
    if (!all.isValid())
        all.grow(reference.position());
    // The texts lie in the coordinates around the reference, but toSpace starts from those of the
    // block.
    all.transformBy(reference.blockTransform().inverse());
    return all;
}

// By the box around the block. A neighbour that only touches a boundary is none of those within.
bool SeenSymbols::isCutOff(const ZrDbBlockReference& reference, const ZrGeMatrix3d& toSpace) const
{
    constexpr double core = 0.999; // of its size
    ZrDbExtents box = zr::extentsOfBlock(reference.blockTableRecord());
    if (!box.isValid())
        box = extentsOfTexts(reference);
    const ZrGePoint3d middle = box.minPoint() + (box.maxPoint() - box.minPoint()) / 2;
    // A box from 0 to 10 is tested from 0.005 to 9.995, so a boundary at 10 doesn't catch its
    // edge.
    const ZrGeVector3d half = (box.maxPoint() - middle) * core;
    const auto corner = [&](int axis, double along, double x, double y) {
        ZrGeVector3d way;
        way[axis] = half[axis] * along;
        way[(axis + 1) % 3] = half[(axis + 1) % 3] * x;
        way[(axis + 2) % 3] = half[(axis + 2) % 3] * y;
        return toSpace * (middle + way);
    };
    // Each of the six faces is clipped by itself, already turned by toSpace. The first one of
    // which something is left ends the search.
    for (const int axis : {0, 1, 2})
        for (const double along : {-1, 1})
            if (!clippedPolygon({corner(axis, along, -1, -1), corner(axis, along, 1, -1),
                                 corner(axis, along, 1, 1), corner(axis, along, -1, 1)},
                                boundaries)
                     .empty())
                return false;
    return true;
}
