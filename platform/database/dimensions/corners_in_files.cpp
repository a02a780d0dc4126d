// Corners that other drawings show through references. They are told by their objects' handles, which stay
// when those files are changed while this drawing is closed.
#include <algorithm>

#include "database/body_extensions.h"
#include "database/dimensions/dimension_ties.h"
#include "database/dimensions/measured_space.h"
#include "database/dimensions/shown_points.h"
#include "database/entity/setters.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbHatch.h"

namespace
{

bool isHatch(ZrDbObjectId piece) // whose lines end wherever they meet an edge
{
    const ZrRxClass* const kind = piece.objectClass();
    return kind && kind->isDerivedFrom(ZrDbHatch::desc());
}

std::vector<ZrGePoint3d> cornersOf(ZrDbObjectId piece, int kind)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(piece);
    ZrArray<ZrGePoint3d> corners;
    ZrArray<int> ids;
    if (entity)
        entity->getOsnapPoints(kind, 0, {}, {}, {}, corners, ids, {});
    return {corners.begin(), corners.end()};
}

// The block, if its drawing is another one, and loaded.
ZrDbObjectId fileShownBy(ZrDbObjectId reference)
{
    const ZrDbObjectPointer<ZrDbBlockReference> open(reference);
    const ZrDbObjectId id = open ? open->blockTableRecord() : ZrDbObjectId();
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    return block && block->xrefDatabase() ? id : ZrDbObjectId();
}

// Changes bring the corners of bodies into another order, and circles have none.
std::shared_ptr<const ZrDbEntity> asItIs(const ZrDbEntity& piece, const ZrDbDimension& dimension)
{
    constexpr std::size_t mostEdges = 300;
    const bool isBody = piece.isA()->queryX(ZrDbCutPointsPE::desc()) != nullptr;
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    if ((!isBody && !ZrDbCircle::cast(&piece)) || piece.getEdges(edges) != Zorv::eOk ||
        edges.size() > mostEdges)
        return nullptr;
    const std::shared_ptr<ZrDbEntity> copy(static_cast<ZrDbEntity*>(piece.clone()));
    if (copy)
        copy->setPropertiesFrom(&dimension); // its layer lies in the other drawing
    return copy;
}

std::vector<zr::CornerInFile> cornersAmong(const std::vector<ZrDbObjectId>& pieces, int kind,
                                           const zr::MeasuredSpace& space, const ZrGePoint3d& place,
                                           const ZrDbDimension& dimension)
{
    const auto isThere = [&](const ZrGePoint3d& corner) {
        return space.here(corner, place).distanceTo(place) <= zr::blurAt(place);
    };
    std::vector<zr::CornerInFile> all;
    for (const ZrDbObjectId piece : pieces) {
        const ZrDbObjectPointer<ZrDbEntity> entity(isHatch(piece) ? ZrDbObjectId() : piece);
        if (!entity)
            continue;
        const std::uint64_t handle = piece.handle().value();
        if (auto before = asItIs(*entity, dimension)) {
            if (std::ranges::any_of(zr::pointsOf(*entity, kind, space.there(place), space.sight()), isThere))
                all.push_back({handle, kind, 0, 0, std::move(before)});
            continue;
        }
        const std::vector<ZrGePoint3d> corners = cornersOf(piece, kind);
        for (std::size_t i = 0; i < corners.size(); ++i)
            if (isThere(corners[i]))
                all.push_back({handle, kind, static_cast<int>(i), static_cast<int>(corners.size())});
    }
    return all;
}

std::vector<zr::CornerInFile> cornersAt(const ZrDbDimAssoc& ties, int index, zr::ShownPoints& shown)
{
    const ZrDbPointRef& point = ties.pointRef(index);
    const ZrDbObjectId file = fileShownBy(point.geometry);
    const ZrDbObjectPointer<ZrDbDimension> dimension(file.isNull() ? ZrDbObjectId() : ties.dimObjId());
    ZrGePoint3d place;
    if (!dimension || !dimension->findMeasured(index, place))
        return {};
    std::optional<zr::MeasuredSpace> space = zr::measuredSpace(*dimension, point.geometry, place);
    if (!space)
        return {};
    const ZrDbObjectPointer<ZrDbBlockReference> reference(point.geometry);
    space->toDimension = space->toDimension * reference->blockTransform();
    const std::vector<ZrDbObjectId> near = shown.near(file, *space, place);
    // Whoever ties a dimension to a reference may call any point of it an end.
    for (const int kind : {zr::kindOfMeasured(*dimension, index, point), int{ZrDbPointRef::Centre}})
        if (std::vector<zr::CornerInFile> all = cornersAmong(near, kind, *space, place, *dimension);
            !all.empty())
            return all;
    return {};
}

// Without the lines of hatches, which drawings made by earlier releases name as well.
std::vector<std::pair<ZrDbObjectId, zr::CornerInFile>> rememberedPieces(const ZrDbDimAssoc& ties, int index)
{
    std::vector<std::pair<ZrDbObjectId, zr::CornerInFile>> pieces;
    const std::vector<zr::CornerInFile>& corners = zr::dataOf(&ties).cornersInFiles[index];
    const ZrDbObjectPointer<ZrDbBlockTableRecord> file(
        corners.empty() ? ZrDbObjectId() : fileShownBy(ties.pointRef(index).geometry));
    for (std::size_t i = 0; file && i < corners.size(); ++i) {
        ZrDbObjectId piece;
        file->xrefDatabase()->getZrDbObjectId(piece, false, ZrDbHandle(corners[i].piece));
        if (!isHatch(piece))
            pieces.emplace_back(piece, corners[i]);
    }
    return pieces;
}

} // namespace

void ZrDbDimAssoc::rememberCorners(zr::ShownPoints& shown)
{
    for (int i = 0; i < mostPoints; ++i)
        if (std::vector<zr::CornerInFile> now = cornersAt(*this, i, shown);
            !now.empty() && now != zr::dataOf(this).cornersInFiles[i])
            zr::change(this, true, [&] { zr::dataOf(this).cornersInFiles[i] = std::move(now); });
}

std::optional<ZrGePoint3d> ZrDbDimAssoc::rememberedCorner(int index) const
{
    std::optional<ZrGePoint3d> found;
    for (const auto& [piece, known] : rememberedPieces(*this, index)) {
        const std::vector<ZrGePoint3d> corners =
            piece.isErased() ? std::vector<ZrGePoint3d>() : cornersOf(piece, known.kind);
        if (std::ssize(corners) != known.count)
            return {};
        const ZrGePoint3d& corner = corners[static_cast<std::size_t>(known.index)];
        if (found && !found->isEqualTo(corner))
            return {};
        found = corner;
    }
    return found;
}

std::vector<zr::FormerPiece> zr::formerPieces(const ZrDbDimAssoc& ties, int index)
{
    std::vector<FormerPiece> pieces;
    for (const auto& [piece, known] : rememberedPieces(ties, index))
        if (known.before)
            pieces.push_back({piece, known.kind, known.before});
    return pieces;
}

bool zr::remembersObject(const ZrDbDimAssoc& ties, int index)
{
    return !rememberedPieces(ties, index).empty();
}
