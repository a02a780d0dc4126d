/*
 * Collects the border curves, in the world, of the raster images that an entity shows: the entity
 * itself, or images nested in a block reference. sidesOfPhotos goes through the seen parts, and
 * addPhoto brings the edges of an image into the world. For each limit on the way, within then
 * cuts these curves and adds those stretches of the limit's own outline that cross the image, so
 * that the result goes on enclosing what is left to see.
 */
#include "selection/photo_sides.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/seen_limits.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImageDefinition.h"
#include "geometry/curves3d.h"
#include "regeneration/seen_parts.h"

namespace
{

using Sides = std::vector<std::unique_ptr<ZrGeCurve3d>>;

// Else millions of objects needn't be looked through. Drawings that it refers to may have some.
bool hasPictures(const ZrDbDatabase* drawing, int depth = 0)
{
    // The drawing itself has depth 0, so references are followed down to depth 5. The recursion
    // thus ends even where drawings refer to each other in a circle.
    constexpr int deepest = 5;
    if (!drawing || depth > deepest)
        return false;
    if (!zr::imageDefinitions(*drawing, ZrDbImageDefinition::desc()).isEmpty())
        return true;
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing->tableId(SymbolKind::Block));
    for (int i = 0; blocks && i < blocks->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(blocks->idAt(i));
            block && block->isFromExternalReference() && hasPictures(block->xrefDatabase(), depth + 1))
            return true;
    return false;
}

Sides within(const SeenLimit& limit, const Sides& sides, const SeenLimit& photo)
{
    Sides seen;
    for (const auto& side : sides)
        std::ranges::move(limit.shownOf(*side), std::back_inserter(seen));
    const ZrGeMatrix3d toWorld = limit.toOutline.inverse();
    // The index wraps: of four corners, side 3 runs from corner 3 to corner 0 and closes the
    // outline.
    const auto corner = [&](std::size_t i) {
        const ZrGePoint2d& place = limit.outline[i % limit.outline.size()];
        return toWorld * ZrGePoint3d(place.x, place.y, 0);
    };
    for (std::size_t i = 0; i < limit.outline.size(); ++i)
        std::ranges::move(photo.shownOf(ZrGeLineSeg3d(corner(i), corner(i + 1))), std::back_inserter(seen));
    return seen;
}

void addPhoto(const ZrDbRasterImage& photo, const SeenPart& part, Sides& all)
{
    Sides own, sides;
    if (!photo.isImageShown() || photo.getEdges(own) != Zorv::eOk)
        return;
    for (const auto& side : own)
        sides.emplace_back(side->transformedCopy(part.toWorld));
    const auto& [origin, u, v] = photo.place();
    // Takes the unit square to the image: (0, 0) to its origin, (1, 0) to the end of u, (1, 1) to
    // the far corner. Its inverse lets the image serve as a limit with that square as outline.
    ZrGeMatrix3d toPhoto =
        part.toWorld * ZrGeMatrix3d().setCoordSystem(origin, u, v, u.crossProduct(v).normal());
    // Without limits no inverse is needed, so a flattened image still gives its sides.
    if (!part.limits.empty() && !toPhoto.invert())
        return;
    const SeenLimit whole{toPhoto, {{0, 0}, {1, 0}, {1, 1}, {0, 1}}, false};
    for (const SeenLimit& limit : part.limits)
        sides = within(limit, sides, whole);
    std::ranges::move(sides, std::back_inserter(all));
}

} // namespace

std::vector<std::unique_ptr<ZrGeCurve3d>> sidesOfPhotos(const ZrDbStub& entity)
{
    constexpr WantedParts photos{[](const ZrRxClass& kind) { return &kind == ZrDbRasterImage::desc(); },
                                 [](ZrDbObjectId) { return true; }};
    const ZrDbObjectId id(const_cast<ZrDbStub*>(&entity));
    const bool isReference = id.objectClass()->isDerivedFrom(ZrDbBlockReference::desc());
    Sides sides;
    if (isReference ? hasPictures(curDwg) : photos.kind(*id.objectClass()))
        forEachSeenPart(
            id,
            [&](const SeenPart& part) {
                if (const auto* const photo = ZrDbRasterImage::cast(&part.entity))
                    addPhoto(*photo, part, sides);
                return true;
            },
            &photos);
    return sides;
}
