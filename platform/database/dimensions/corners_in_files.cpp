// Corners that other drawings show through references. They are told by their objects' handles, which stay
// when those files are changed while this drawing is closed.
#include <algorithm>
#include <optional>

#include "database/blocks/block_contents.h"
#include "database/body_extensions.h"
#include "database/dimensions/dimension_ties.h"
#include "database/dimensions/measured_space.h"
#include "database/dimensions/shown_points.h"
#include "database/entity/setters.h"
#include "database/open_objects.h"
#include "database/xref/references.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpDatabase.h"

namespace
{

bool isHatch(ZrDbObjectId piece) // whose lines end wherever they meet an edge
{
    // There may be no class, as for ids that no handle led to; those are no hatches.
    const ZrRxClass* const kind = piece.objectClass();
    return kind && kind->isDerivedFrom(ZrDbHatch::desc());
}

// Corners are remembered by their number in this list. Remembering and finding again must
// therefore both go through here, with the same empty picks, or the numbers would mean different
// corners.
std::vector<ZrGePoint3d> cornersOf(ZrDbObjectId piece, int kind)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(piece);
    ZrArray<ZrGePoint3d> corners;
    ZrArray<int> ids;
    if (entity)
        entity->getOsnapPoints(kind, 0, {}, {}, {}, corners, ids, {});
    return {corners.begin(), corners.end()};
}

// Null for all that isn't a reference, which callers use as the test for one.
ZrDbObjectId blockOf(ZrDbObjectId reference)
{
    const ZrDbObjectPointer<ZrDbBlockReference> open(reference);
    return open ? open->blockTableRecord() : ZrDbObjectId();
}

// Changes bring the corners of bodies into another order, and circles have none.
std::shared_ptr<const ZrDbEntity> asItIs(const ZrDbEntity& piece, const ZrDbDimension& dimension)
{
    // Bodies with more edges get no copy and are remembered by the number of their corner instead.
    constexpr std::size_t mostEdges = 300;
    const bool isBody = piece.isA()->queryX(ZrDbCutPointsPE::desc()) != nullptr;
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    if ((!isBody && !ZrDbCircle::cast(&piece)) || piece.getEdges(edges) != Zorv::eOk ||
        edges.size() > mostEdges)
        return nullptr;
    // Stays outside any drawing and is shared by the corners that hold it, so nobody may change it
    // afterwards.
    const std::shared_ptr<ZrDbEntity> copy(static_cast<ZrDbEntity*>(piece.clone()));
    if (copy)
        copy->setPropertiesFrom(&dimension); // its layer lies in the other drawing
    return copy;
}

// Of a reference that a dimension measures, else of those within it.
class CornersInFiles
{
public:
    CornersInFiles(const ZrDbDimension& dimension, const ZrGePoint3d& place, zr::ShownPoints& shown)
        : m_dimension(dimension), m_place(place), m_shown(shown)
    {
    }

    std::vector<zr::CornerInFile> find(ZrDbObjectId reference, const zr::MeasuredSpace& around, int kind)
    {
        // The last call moved the list out, so it must be made empty before it is used again. The
        // path and the matrix need no reset, as findIn brings them back.
        m_found.clear();
        m_kind = kind;
        findIn(reference, around);
        return std::move(m_found);
    }

private:
    // Pieces of this block come first, and nested references are entered only while nothing has
    // been found. A corner near the outside therefore wins over one farther in, and the first
    // nested reference that has one ends the search.
    void findIn(ZrDbObjectId id, const zr::MeasuredSpace& around)
    {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        if (!reference || zr::BlockDepth::isTooDeep())
            return;
        const zr::BlockDepth deeper;
        zr::MeasuredSpace space = around;
        // The transform of the reference stands on the right, so it acts first: from its block to
        // where it lies, then on to the dimension.
        space.toDimension = around.toDimension * reference->blockTransform();
        const std::vector<ZrDbObjectId> near = m_shown.near(reference->blockTableRecord(), space, m_place);
        // Pieces of the dimension's own drawing are passed over here, yet references among them
        // are still entered below.
        for (const ZrDbObjectId piece : near)
            if (piece.database() != m_dimension.database() && !isHatch(piece))
                add(piece, space);
        for (const ZrDbObjectId piece : near)
            if (m_found.empty() && piece.objectClass()->isDerivedFrom(ZrDbBlockReference::desc())) {
                // Kept to bring back exactly what was there, without an inverse. The path and the
                // matrix must both be as before when the next reference is tried.
                const ZrGeMatrix3d toBlock = m_toBlock;
                m_toBlock = toBlock * ZrDbObjectPointer<ZrDbBlockReference>(piece)->blockTransform();
                m_path.push_back(piece.handle().value());
                findIn(piece, space);
                m_path.pop_back();
                m_toBlock = toBlock;
            }
    }

    void add(ZrDbObjectId piece, const zr::MeasuredSpace& space)
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(piece);
        if (!entity)
            return;
        // Compared in the space of the dimension, with the blur that belongs to coordinates of
        // that size.
        const auto isThere = [&](const ZrGePoint3d& corner) {
            return space.here(corner, m_place).distanceTo(m_place) <= zr::blurAt(m_place);
        };
        const std::uint64_t handle = piece.handle().value();
        const bool isFartherIn = !m_path.empty(); // where a circle is known by its centre and quadrants alone
        if (auto before = isFartherIn && ZrDbCircle::cast(entity) ? nullptr : asItIs(*entity, m_dimension)) {
            // One fitting point is enough, as the copy stands for the whole piece. Number and
            // count stay 0, which rememberedCorner rejects; such pieces are handed out by
            // formerPieces.
            if (std::ranges::any_of(zr::pointsOf(*entity, m_kind, space.there(m_place), space.sight()),
                                    isThere))
                m_found.push_back({handle, m_kind, 0, 0, std::move(before), m_path, m_toBlock});
            return;
        }
        // Each corner that fits gets an entry. The count is kept along with the number, to notice
        // later that the piece has changed: corner 2 of 4 says nothing once there are 5.
        const std::vector<ZrGePoint3d> corners = cornersOf(piece, m_kind);
        for (std::size_t i = 0; i < corners.size(); ++i)
            if (isThere(corners[i]))
                m_found.push_back(
                    {handle, m_kind, static_cast<int>(i), static_cast<int>(corners.size()), {}, m_path});
    }

    const ZrDbDimension& m_dimension;
    const ZrGePoint3d m_place;
    zr::ShownPoints& m_shown;
    int m_kind = 0;
    // Handles of the nested references on the way to the piece, the outermost first; empty for
    // pieces that lie directly in the measured one.
    std::vector<std::uint64_t> m_path;
    ZrGeMatrix3d m_toBlock; // from its end to that of the reference that is measured
    std::vector<zr::CornerInFile> m_found;
};

std::vector<zr::CornerInFile> cornersAt(const ZrDbDimAssoc& ties, int index, zr::ShownPoints& shown)
{
    const ZrDbPointRef& point = ties.pointRef(index);
    // Only opened if the point lies on a reference; for all others the null id ends the search
    // below.
    const ZrDbObjectPointer<ZrDbDimension> dimension(blockOf(point.geometry).isNull() ? ZrDbObjectId()
                                                                                      : ties.dimObjId());
    ZrGePoint3d place;
    if (!dimension || !dimension->findMeasured(index, place))
        return {};
    const std::optional<zr::MeasuredSpace> space = zr::measuredSpace(*dimension, point.geometry, place);
    if (!space)
        return {};
    // Both kinds are tried with the same searcher, and the first that finds anything is taken
    // alone.
    CornersInFiles corners(*dimension, place, shown);
    // Whoever ties a dimension to a reference may call any point of it an end.
    for (const int kind : {zr::kindOfMeasured(*dimension, index, point), int{ZrDbPointRef::Centre}})
        if (std::vector<zr::CornerInFile> all = corners.find(point.geometry, *space, kind); !all.empty())
            return all;
    return {};
}

// A null id means that the piece is gone. The matrix here is that of today, while the corner keeps
// the one from when it was remembered.
struct RememberedPiece {
    ZrDbObjectId id;
    zr::CornerInFile corner;
    ZrGeMatrix3d toBlock; // of the reference that is measured
};

// Of what the block shows: a reference's file has handles of its own. Null: it isn't loaded, or another
// drawing has taken its place, where they are those of other objects.
ZrDbDatabase* drawingIn(ZrDbObjectId block)
{
    block.convertToRedirectedId(); // of a reference within another one
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    // An ordinary block has its handles in the drawing that holds it.
    if (!record || !record->isFromExternalReference())
        return block.database();
    return block.database()->imp()->references().replaced.contains(block.handle().value())
               ? nullptr
               : record->xrefDatabase();
}

// Nothing: nobody knows, as a file isn't loaded.
std::optional<RememberedPiece> pieceFor(const zr::CornerInFile& corner, ZrDbObjectId block)
{
    // Two failures are kept apart: no result if a file on the way isn't loaded, but a piece with a
    // null id if the file is there and the object isn't. Callers may treat only the latter as a
    // change.
    RememberedPiece piece{{}, corner, {}};
    ZrDbDatabase* drawing = drawingIn(block);
    // Each handle counts in the drawing that the reference before it shows, so the drawing is
    // found anew after each step.
    for (const std::uint64_t handle : corner.path) {
        ZrDbObjectId id;
        if (!drawing)
            return {};
        // `false`: no id is made up for a handle that isn't there.
        drawing->getZrDbObjectId(id, false, ZrDbHandle(handle));
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        if (!reference)
            return piece; // it is gone
        piece.toBlock = piece.toBlock * reference->blockTransform();
        drawing = drawingIn(reference->blockTableRecord());
    }
    if (!drawing)
        return {};
    drawing->getZrDbObjectId(piece.id, false, ZrDbHandle(corner.piece));
    return piece;
}

// Without the lines of hatches, which drawings made by earlier releases name as well.
std::vector<RememberedPiece> rememberedPieces(const ZrDbDimAssoc& ties, int index)
{
    std::vector<RememberedPiece> pieces;
    const std::vector<zr::CornerInFile>& corners = zr::dataOf(&ties).cornersInFiles[index];
    const ZrDbObjectId block = corners.empty() ? ZrDbObjectId() : blockOf(ties.pointRef(index).geometry);
    // Pieces from files that aren't loaded are left out, so the others decide without them.
    for (std::size_t i = 0; !block.isNull() && i < corners.size(); ++i)
        if (std::optional<RememberedPiece> piece = pieceFor(corners[i], block); piece && !isHatch(piece->id))
            pieces.push_back(std::move(*piece));
    return pieces;
}

} // namespace

void ZrDbDimAssoc::rememberCorners(zr::ShownPoints& shown)
{
    // Written only if corners were found and differ from the known ones. An empty result, as when
    // a file isn't loaded, leaves the old memory alone, and an equal one doesn't count as a change
    // of this object.
    for (int i = 0; i < mostPoints; ++i)
        if (std::vector<zr::CornerInFile> now = cornersAt(*this, i, shown);
            !now.empty() && now != zr::dataOf(this).cornersInFiles[i])
            zr::change(this, true, [&] { zr::dataOf(this).cornersInFiles[i] = std::move(now); });
}

// Gives a place only if all remembered pieces agree on it. Where three lines met in a corner and
// one has since moved away, the result is nothing, just as when a piece has gone or has another
// number of corners.
std::optional<ZrGePoint3d> ZrDbDimAssoc::rememberedCorner(int index) const
{
    std::optional<ZrGePoint3d> found;
    for (const auto& [piece, known, toBlock] : rememberedPieces(*this, index)) {
        const std::vector<ZrGePoint3d> corners =
            piece.isErased() ? std::vector<ZrGePoint3d>() : cornersOf(piece, known.kind);
        const bool isSound = known.index >= 0 && known.index < known.count; // damaged files say anything
        if (std::ssize(corners) != known.count || !isSound)
            return {};
        // Brought into the space of the measured reference's block, since pieces of different
        // nested references can only be compared there.
        const ZrGePoint3d corner = toBlock * corners[static_cast<std::size_t>(known.index)];
        if (found && found->distanceTo(corner) > zr::blurAt(corner)) // they have parted
            return {};
        found = corner;
    }
    return found;
}

// Only pieces with a copy from before. Both matrices go along, the remembered and the present one,
// as the nested references may have moved too.
std::vector<zr::FormerPiece> zr::formerPieces(const ZrDbDimAssoc& ties, int index)
{
    std::vector<FormerPiece> pieces;
    for (const auto& [piece, known, toBlock] : rememberedPieces(ties, index))
        if (known.before)
            pieces.push_back({piece, known.kind, known.before, known.toBlock, toBlock});
    return pieces;
}

// True also if the object has since gone, as long as its file could be asked.
bool zr::remembersObject(const ZrDbDimAssoc& ties, int index)
{
    return !rememberedPieces(ties, index).empty();
}
