/*
 * Lists what a block reference shows and answers which of it lies near a given place. partsOf
 * walks the reference and gives each listed part a path of numbers by which it can be told from
 * the others; look keeps these lists by reference and drops them when the frozen layers change.
 * near and objectsNear build a tree of boxes for the plane they are asked for and keep it until
 * another plane is wanted. What of and near hand out leads into the kept lists and ends with them.
 */
#include "hatch/shown_parts.h"

#include <algorithm>

#include "database/external_references.h"
#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbSpace.h"
#include "geometry/curves3d.h"
#include "hatch/shown_edges.h"
#include "regeneration/seen_parts.h"

constexpr std::uint64_t isCopy = std::uint64_t{1} << 63; // no handle is as large

// The mark stays in the result: copy 2 gives isCopy | 2, not 2. The path must not be empty.
std::uint64_t numberOfCopy(const std::vector<std::uint64_t>& path)
{
    return path.front() & isCopy ? path.front() : 0;
}

// Looks for the 0 that pathOf puts before an attribute. The path must not be empty.
bool isOwnText(const std::vector<std::uint64_t>& path)
{
    return path.front() == 0;
}

// One reference on the way is the outermost itself. An attribute of one further in is told by the
// handles on its way, like other parts.
static bool belongsToReference(const SeenPart& part)
{
    return part.references.length() == 1 && ZrDbAttribute::cast(&part.entity);
}

// Goes from outside in: the copy, 0 for an attribute, the references passed, then the object.
// Object 2F within a nested reference 1A gives {1A, 2F}, and in copy 2 {isCopy | 2, 1A, 2F}. The
// outermost reference is left out, as the lists are kept under its id.
static std::vector<std::uint64_t> pathOf(const SeenPart& part)
{
    std::vector<std::uint64_t> path;
    if (part.copy > 0)
        path.push_back(isCopy | part.copy);
    if (belongsToReference(part)) // in another drawing, perhaps: there its handle may be another object's
        path.push_back(0);
    for (int i = 1; i < part.references.length(); ++i)
        path.push_back(part.references[i].handle().value());
    path.push_back(part.entity.objectId().handle().value());
    return path;
}

// A part with edges isn't judged here. Without them the middle of the box decides: a text from
// (0,0) to (8,2) counts as shown if (4,1) is seen, though its ends may be cut. One without a box
// counts as cut off.
static bool isCutOff(const SeenPart& part)
{
    if (part.limits.empty() || !part.edges().empty())
        return false;
    ZrDbExtents box; // a text has no edges
    return part.entity.getGeomExtents(box) != Zorv::eOk ||
           !part.isSeenAt(part.toWorld * (box.minPoint() + (box.maxPoint() - box.minPoint()) / 2));
}

static std::vector<PartOfReference> partsOf(const ZrDbBlockReference& reference)
{
    std::vector<PartOfReference> parts;
    const ZrGeMatrix3d toBlock = reference.blockTransform().inverse();
    forEachPart(reference.objectId(), [&](const SeenPart& part) {
        if (part.entity.objectId().isNull())
            return true; // of a table
        parts.push_back({pathOf(part), part.entity.objectId(), toBlock * part.toWorld,
                         !part.hiddenBy.isNull() || isCutOff(part),
                         part.references.length() == 1 && !belongsToReference(part)});
        return true;
    });
    // Sorted first, since adjacent_find compares neighbours. One repeated path voids the whole
    // list, because a stored path could then mean either object.
    std::ranges::sort(parts, {}, &PartOfReference::path);
    const bool isRepeated = std::ranges::adjacent_find(parts, {}, &PartOfReference::path) != parts.end();
    return isRepeated ? std::vector<PartOfReference>() : parts;
}

// The set is asked for once, from the drawing of the first reference given, and kept as long as
// this object.
bool ShownParts::showsReplaced(ZrDbObjectId reference)
{
    if (!m_replaced) {
        const ZrDbObjectIdArray all = zrdbReferencesShowingReplaced(reference.database());
        m_replaced.emplace(all.begin(), all.end());
    }
    return m_replaced->contains(reference);
}

ShownParts::Shown& ShownParts::look(ZrDbObjectId id)
{
    if (m_frozen != FrozenInView::layers()) { // each hatch may lie in another view
        m_frozen = FrozenInView::layers();
        m_references.clear();
    }
    // For a known entry a null id is opened, which skips the walk. A reference that can't be
    // opened leaves an empty entry, and isn't tried again until the lists are cleared.
    const auto [known, isNew] = m_references.try_emplace(id);
    if (const ZrDbObjectPointer<ZrDbBlockReference> reference(isNew ? id : ZrDbObjectId()); reference)
        known->second.parts = partsOf(*reference);
    return known->second;
}

const std::vector<PartOfReference>& ShownParts::of(ZrDbObjectId reference)
{
    return look(reference).parts;
}

// An object that can't be opened gets the same box as an endless one, so that a search returns it
// rather than losing it.
static zr::FlatBox boxOfPart(ZrDbObjectId id, const ZrGeMatrix3d& toPlane)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    const auto box = entity ? boxInPlane(*entity, toPlane) : std::nullopt;
    constexpr double far = 1e100; // of endless ones, but with a middle to sort them by
    return box.value_or(zr::FlatBox{{-far, -far}, {far, far}});
}

std::vector<const PartOfReference*> ShownParts::near(ZrDbObjectId id, const ZrGeMatrix3d& toPlane,
                                                     const zr::FlatBox& place)
{
    auto& [parts, boxes] = look(id);
    // One plane is kept for a reference, so hatches that take turns on two planes have the boxes
    // built again at each change.
    if (!boxes.toPlane || !boxes.toPlane->isEqualTo(toPlane)) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        const ZrGeMatrix3d fromBlock = toPlane * (reference ? reference->blockTransform() : ZrGeMatrix3d());
        std::vector<zr::FlatBox> all;
        for (const PartOfReference& part : parts)
            all.push_back(boxOfPart(part.entity, fromBlock * part.toBlock));
        boxes = {toPlane, zr::BoxTree(std::move(all))};
    }
    std::vector<const PartOfReference*> near;
    boxes.tree.visit(place, [&](std::size_t i) { near.push_back(&parts[i]); });
    // The tree visits in its own order. Addresses within the list follow the paths, so sorting
    // them brings that order back.
    std::ranges::sort(near);
    return near;
}

std::vector<ZrDbObjectId> ShownParts::objectsNear(ZrDbObjectId space, const ZrGeMatrix3d& toPlane,
                                                  const zr::FlatBox& place)
{
    auto& [objects, boxes] = m_spaces[space];
    if (!boxes.toPlane || !boxes.toPlane->isEqualTo(toPlane)) {
        // A new plane also walks the space again. The list is emptied first, or its objects would
        // stand in it twice.
        ZrDbQuickSpaceIterator walk;
        objects.clear();
        if (walk.setSpace(space))
            do // a reference that is being bound still shows its own drawing
                if (const ZrDbObjectId id = walk.currentStub(); id.database() == space.database())
                    objects.push_back(id);
            while (walk.nextStub());
        std::vector<zr::FlatBox> all;
        for (const ZrDbObjectId id : objects)
            all.push_back(boxOfPart(id, toPlane));
        boxes = {toPlane, zr::BoxTree(std::move(all))};
    }
    std::vector<ZrDbObjectId> near;
    boxes.tree.visit(place, [&](std::size_t i) { near.push_back(objects[i]); });
    std::ranges::sort(near);
    return near;
}
