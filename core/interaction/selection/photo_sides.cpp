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
#include "database/ZrDbSpace.h"
#include "geometry/curves3d.h"
#include "regeneration/layer_colours.h"

namespace
{

using Sides = std::vector<std::unique_ptr<ZrGeCurve3d>>;

class PhotoSides
{
public:
    Sides of(const ZrDbStub& entity)
    {
        add(entity, {});
        return std::move(m_sides);
    }

private:
    void add(const ZrDbStub& stub, const ZrGeMatrix3d& toWorld)
    {
        const ZrDbObjectId id(const_cast<ZrDbStub*>(&stub));
        const ZrRxClass* const kind = id.objectClass();
        if (kind == ZrDbRasterImage::desc()) {
            const ZrDbObjectPointer<ZrDbRasterImage> photo(id);
            if (photo && photo->isImageShown() && isSeen(*photo))
                addPhoto(*photo, toWorld);
        } else if (kind->isDerivedFrom(ZrDbBlockReference::desc())) {
            const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
            if (reference && isSeen(*reference))
                addReference(*reference, toWorld);
        }
    }

    static bool isSeen(const ZrDbEntity& entity)
    {
        return entity.visibility() == ZrDb::kVisible &&
               !layerCache()[layerCache().indexOf(entity.layerId())].isHidden();
    }

    // Else millions of objects needn't be looked through. Drawings that it refers to may have some.
    static bool hasPictures(const ZrDbDatabase* drawing, int depth = 0)
    {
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

    void addReference(const ZrDbBlockReference& reference, const ZrGeMatrix3d& toWorld)
    {
        constexpr std::size_t deepest = 20; // damaged drawings may have circles
        if (m_depth == deepest || (m_depth == 0 && !hasPictures(curDwg)))
            return;
        ++m_depth;
        const std::size_t limits = m_limits.size();
        if (std::optional<SeenLimit> limit = SeenLimit::of(reference, toWorld))
            m_limits.push_back(std::move(*limit));
        ZrDbQuickSpaceIterator walk; // also through referenced drawings
        for (walk.setSpace(reference.blockTableRecord()); walk.currentStub(); walk.nextStub())
            add(*walk.currentStub(), toWorld * reference.blockTransform());
        m_limits.resize(limits);
        --m_depth;
    }

    void addPhoto(const ZrDbRasterImage& photo, const ZrGeMatrix3d& toWorld)
    {
        Sides own, sides;
        if (photo.getEdges(own) != Zorv::eOk)
            return;
        for (const auto& side : own)
            sides.emplace_back(side->transformedCopy(toWorld));
        const auto& [origin, u, v] = photo.place();
        ZrGeMatrix3d toPhoto =
            toWorld * ZrGeMatrix3d().setCoordSystem(origin, u, v, u.crossProduct(v).normal());
        if (!m_limits.empty() && !toPhoto.invert())
            return;
        const SeenLimit whole{toPhoto, {{0, 0}, {1, 0}, {1, 1}, {0, 1}}, false};
        for (const SeenLimit& limit : m_limits)
            sides = within(limit, sides, whole);
        std::ranges::move(sides, std::back_inserter(m_sides));
    }

    static Sides within(const SeenLimit& limit, const Sides& sides, const SeenLimit& photo)
    {
        Sides seen;
        for (const auto& side : sides)
            std::ranges::move(limit.shownOf(*side), std::back_inserter(seen));
        const ZrGeMatrix3d toWorld = limit.toOutline.inverse();
        const auto corner = [&](std::size_t i) {
            const ZrGePoint2d& place = limit.outline[i % limit.outline.size()];
            return toWorld * ZrGePoint3d(place.x, place.y, 0);
        };
        for (std::size_t i = 0; i < limit.outline.size(); ++i)
            std::ranges::move(photo.shownOf(ZrGeLineSeg3d(corner(i), corner(i + 1))),
                              std::back_inserter(seen));
        return seen;
    }

    std::vector<SeenLimit> m_limits;
    std::size_t m_depth = 0;
    Sides m_sides;
};

} // namespace

std::vector<std::unique_ptr<ZrGeCurve3d>> sidesOfPhotos(const ZrDbStub& entity)
{
    return PhotoSides().of(entity);
}
