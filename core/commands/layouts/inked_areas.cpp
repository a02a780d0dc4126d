/*
 * Remembers the filled areas of a page in the order in which they are added, and tells which ink
 * lies under a given place. add and addPicturesIn only note an area; the costly part, a function
 * that decides whether a place is covered, is made by look when below first asks about that area.
 * below walks from the last area added to the first, so callers have to add areas in drawing
 * order. placesAlong stands apart from this and yields sample places on an object.
 */
#include "layouts/inked_areas.h"

#include <algorithm>
#include <memory>
#include <ranges>

#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImageDefinition.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbText.h"
#include "geometry/area.h"
#include "hatch/compared_areas.h"
#include "imaging/pictures.h"

// Takes the middles of five equal parts of a curve or of the box around a text; any other object
// yields the one middle of its extents.
std::vector<ZrGePoint3d> placesAlong(const ZrDbEntity& object)
{
    constexpr int count = 5;
    double start = 0, end = 0;
    const auto* const curve = ZrDbCurve::cast(&object);
    const bool isCurve = curve && curve->paramRange(start, end) == Zorv::eOk;
    ZrArray<ZrGePoint3d> corners;
    if (const auto* const text = ZrDbText::cast(&object))
        std::ignore = text->getBoundingPoints(corners);
    else if (const auto* const paragraphs = ZrDbMText::cast(&object))
        std::ignore = paragraphs->getBoundingPoints(corners);
    std::vector<ZrGePoint3d> places;
    for (int i = 0; i < count; ++i) {
        // Gives 0.1, 0.3, 0.5, 0.7 and 0.9, so that neither end of the object is sampled, where it
        // may just touch a neighbour.
        const double part = (i + 0.5) / count;
        if (ZrGePoint3d place; isCurve && curve->pointAt(start + (end - start) * part, place) == Zorv::eOk)
            places.push_back(place);
        else if (corners.length() == 4)
            places.push_back(corners[0] + (corners[3] - corners[0]) / 2 + (corners[1] - corners[0]) * part);
    }
    if (!places.empty())
        return places;
    ZrDbExtents extents;
    std::ignore = object.getGeomExtents(extents);
    return {extents.minPoint() + (extents.maxPoint() - extents.minPoint()) / 2};
}

namespace
{
bool covers(const ZrDbPolyline& strip, const ZrGePoint3d& place)
{
    constexpr double blur = 1 + 1e-6; // the middle of a filled ring lies on its inner edge
    ZrGePoint3d closest;
    double at = 0, start = 0, end = 0;
    if (strip.getClosestPointTo(place, closest) != Zorv::eOk ||
        strip.getParamAtPoint(closest, at) != Zorv::eOk)
        return false;
    // The whole part of the parameter is the segment, the rest how far along it the place is. The
    // limit keeps the far end of the strip within the vertices.
    const unsigned segment = std::min(static_cast<unsigned>(at), strip.numVerts() - 1);
    std::ignore = strip.getWidthsAt(segment, start, end);
    // Widths change evenly along a segment: from 2 to 4, a quarter of the way along, the strip is
    // 2.5 wide and reaches 1.25 to either side of its middle line.
    return place.distanceTo(closest) <= (start + (end - start) * (at - segment)) / 2 * blur;
}

// So coarse that words and lines of a scan leave its paper light. Empty: nothing is shown, or a mask.
zr::PixelLevel coarsePictureOf(ZrDbObjectId id)
{
    constexpr int coarse = 32;
    const ZrDbObjectPointer<ZrDbImage> image(id);
    const ZrDbObjectPointer<ZrDbImageDefinition> definition(image ? image->definitionId() : ZrDbObjectId());
    const auto picture =
        definition
            ? zr::shownPicture({definition->getActiveFileName(), zr::pageOf(*definition)}, image->look())
            : nullptr;
    if (!picture || picture->levels.empty())
        return {};
    // The first level that is at most 32 pixels wide; if none is so small, the last one has to do.
    const auto level =
        std::ranges::find_if(picture->levels, [](const auto& each) { return each.width <= coarse; });
    return level != picture->levels.end() ? *level : picture->levels.back();
}

// Pale letters would be lost on the white paper of a scan, as on that of the sheet.
bool isPaper(const zr::PixelLevel& picture, double right, double up)
{
    constexpr std::uint32_t yellowed = 192;
    if (picture.pixels.empty())
        return true;
    // Rows count from the top, while "up" counts from the bottom edge: with 32 by 20 pixels, right
    // 0.5 and up 0.25 give column 16 and row 15. The limits matter at the far edges, where 1.0
    // would give a column or row one too many.
    const int x = std::clamp(static_cast<int>(right * picture.width), 0, picture.width - 1),
              y = std::clamp(static_cast<int>((1 - up) * picture.height), 0, picture.height - 1);
    const std::uint32_t pixel = zr::onPaper(picture.pixels[static_cast<std::size_t>(y * picture.width + x)]);
    return (pixel >> 8 & 0xFF) >= yellowed; // green tells most of how light it is
}

// Its file is read only for what lies on it.
std::function<bool(const ZrGePoint3d&)> darkPartsOf(const ZrDbImage& image)
{
    const auto& [origin, u, v] = image.place();
    // Its inverse turns the picture's parallelogram into the unit square, so the test for its
    // bounds stays simple even if the picture is turned or skewed.
    ZrGeMatrix3d toWorld;
    toWorld.setCoordSystem(origin, u, v, u.crossProduct(v));
    return [id = image.objectId(), toPicture = toWorld.inverse(),
            picture = std::optional<zr::PixelLevel>()](const ZrGePoint3d& place) mutable {
        const ZrGePoint3d at = toPicture * place;
        if (at.x < 0 || at.x > 1 || at.y < 0 || at.y > 1)
            return false;
        // Kept inside the closure after the first hit. An empty level is kept too, so a picture
        // that can't be shown isn't looked for again at each place.
        if (!picture)
            picture = coarsePictureOf(id);
        return !isPaper(*picture, at.x, at.y);
    };
}
} // namespace

void InkedAreas::add(const ZrDbEntity& area, const ZrGeMatrix3d& toWorld, const Ink& ink)
{
    Area added{area.objectId(), toWorld, ink, {}, {}, ZrDbMText::cast(&area) != nullptr};
    // Nothing can be opened by a null id later, so its cover and box have to be worked out while
    // the entity is still at hand.
    if (added.id.isNull()) // a cell of a table: it is gone when what lies on it is drawn
        look(added, area);
    m_areas.push_back(std::move(added));
}

void InkedAreas::addPicturesIn(ZrDbObjectId space)
{
    // A space that was already walked is skipped, or its pictures would be listed twice.
    if (!m_spaces.insert(space).second)
        return;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(space); walk.currentStub(); walk.nextStub())
        if (const ZrDbObjectId id(walk.currentStub());
            id.objectClass()->isDerivedFrom(ZrDbRasterImage::desc()))
            m_areas.insert(m_areas.begin(), {id, {}, {.own = {}, .isDark = true}, {}, {}, false});
}

void InkedAreas::look(Area& area, const ZrDbEntity& entity)
{
    // The cover stays in the area's own coordinates, but the box is brought into the world;
    // isBelow relies on this difference.
    area.covers = coveredBy(entity);
    if (entity.getGeomExtents(area.box) == Zorv::eOk)
        area.box.transformBy(area.toWorld);
}

InkedAreas::Covers InkedAreas::coveredBy(const ZrDbEntity& area)
{
    if (const auto* const hatch = ZrDbHatch::cast(&area)) {
        // Shared, since a std::function copies what it captures whenever it is copied itself.
        const auto filled = std::make_shared<const FilledPlaces>(filledPlacesOf(*hatch->impHatch()));
        return [filled, toPlane = hatch->impHatch()->toWorld().inverse()](const ZrGePoint3d& place) {
            const ZrGePoint3d inPlane = toPlane * place;
            return filled->holds({inPlane.x, inPlane.y});
        };
    }
    if (const auto* const picture = ZrDbImage::cast(&area))
        return darkPartsOf(*picture);
    std::vector<ZrGePoint2d> corners;
    if (const auto* const solid = ZrDbFilledArea::cast(&area))
        for (const int i : {0, 1, 3, 2}) {
            ZrGePoint3d corner;
            std::ignore = solid->getVertexAt(i, corner);
            corners.emplace_back(corner.x, corner.y);
        }
    if (const auto* const text = ZrDbMText::cast(&area))
        for (const ZrGePoint3d& corner : text->cornersOfMask())
            corners.emplace_back(corner.x, corner.y);
    if (!corners.empty())
        return [corners](const ZrGePoint3d& place) { return zr::contains(corners, {place.x, place.y}); };
    std::shared_ptr<const ZrDbPolyline> strip;
    if (const auto* const old = ZrDb2dPolyline::cast(&area))
        strip = old->drawnPolyline();
    else if (const auto* const polyline = ZrDbPolyline::cast(&area))
        strip.reset(ZrDbPolyline::cast(polyline->clone()));
    // Without a strip, as for an entity of any other kind, nothing is covered.
    return [strip](const ZrGePoint3d& place) { return strip && covers(*strip, place); };
}

bool InkedAreas::isBelow(Area& area, const ZrGePoint3d& place)
{
    if (!area.covers) {
        if (const ZrDbObjectPointer<ZrDbEntity> entity(area.id); entity)
            look(area, *entity);
        else
            area.covers = [](const ZrGePoint3d&) { return false; };
    }
    const ZrGePoint3d &low = area.box.minPoint(), &high = area.box.maxPoint();
    // The box is compared first, in world coordinates. Only a place within it is taken back into
    // the area's own coordinates for the dearer test, which for a picture may read its file.
    return place.x >= low.x && place.x <= high.x && place.y >= low.y && place.y <= high.y &&
           area.covers(area.toWorld.inverse() * place);
}

std::optional<InkedAreas::Ink> InkedAreas::below(const ZrGePoint3d& place, ZrDbObjectId object)
{
    for (Area& area : m_areas | std::views::reverse) // the highest first
        if ((area.isMask || area.id.isNull() || area.id != object) && isBelow(area, place))
            return area.ink;
    return {};
}
