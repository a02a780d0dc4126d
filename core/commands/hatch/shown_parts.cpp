#include "hatch/shown_parts.h"

#include <algorithm>
#include <cmath>

#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbHandle.h"
#include "geometry/curves3d.h"
#include "regeneration/seen_parts.h"

constexpr std::uint64_t isCopy = std::uint64_t{1} << 63; // no handle is as large

std::uint64_t numberOfCopy(const std::vector<std::uint64_t>& path)
{
    return path.front() & isCopy ? path.front() : 0;
}

bool isOwnText(const std::vector<std::uint64_t>& path)
{
    return path.front() == 0;
}

static bool belongsToReference(const SeenPart& part)
{
    return part.references.length() == 1 && ZrDbAttribute::cast(&part.entity);
}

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
    std::ranges::sort(parts, {}, &PartOfReference::path);
    const bool isRepeated = std::ranges::adjacent_find(parts, {}, &PartOfReference::path) != parts.end();
    return isRepeated ? std::vector<PartOfReference>() : parts;
}

ShownParts::Shown& ShownParts::look(ZrDbObjectId id)
{
    if (m_frozen != FrozenInView::layers()) { // each hatch may lie in another view
        m_frozen = FrozenInView::layers();
        m_references.clear();
    }
    const auto [known, isNew] = m_references.try_emplace(id);
    if (const ZrDbObjectPointer<ZrDbBlockReference> reference(isNew ? id : ZrDbObjectId()); reference)
        known->second.parts = partsOf(*reference);
    return known->second;
}

const std::vector<PartOfReference>& ShownParts::of(ZrDbObjectId reference)
{
    return look(reference).parts;
}

static zr::FlatBox boxOfPart(const PartOfReference& part, const ZrGeMatrix3d& toPlane)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(part.entity);
    ZrDbExtents extents;
    if (!entity || entity->getGeomExtents(extents) != Zorv::eOk || !extents.isValid())
        return {{-HUGE_VAL, -HUGE_VAL}, {HUGE_VAL, HUGE_VAL}};
    extents.transformBy(toPlane * part.toBlock);
    return {{extents.minPoint().x, extents.minPoint().y}, {extents.maxPoint().x, extents.maxPoint().y}};
}

std::vector<const PartOfReference*> ShownParts::near(ZrDbObjectId id, const ZrGeMatrix3d& toPlane,
                                                     const zr::FlatBox& place)
{
    Shown& shown = look(id);
    if (!shown.toPlane || !shown.toPlane->isEqualTo(toPlane)) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        const ZrGeMatrix3d fromBlock = toPlane * (reference ? reference->blockTransform() : ZrGeMatrix3d());
        std::vector<zr::FlatBox> boxes;
        for (const PartOfReference& part : shown.parts)
            boxes.push_back(boxOfPart(part, fromBlock));
        shown.boxes = zr::BoxTree(std::move(boxes));
        shown.toPlane = toPlane;
    }
    std::vector<const PartOfReference*> near;
    shown.boxes.visit(place, [&](std::size_t i) { near.push_back(&shown.parts[i]); });
    std::ranges::sort(near);
    return near;
}
