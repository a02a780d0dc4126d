/*
 * Finds out how the contents of a block definition were shifted while a command ran, as when its
 * base point or all its parts are moved. While it watches the current drawing, the first entity of
 * a block that is opened for modification makes it keep the boxes of all parts. wayOf compares
 * these with the boxes of now. begin and end bracket the watching, and forget drops the kept
 * blocks in between.
 */
#include "hatchfollowing/moved_blocks.h"

#include <algorithm>
#include <utility>

#include "application/current_drawing.h"
#include "database/clone/cloner.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpDatabase.h"
#include "undo/ZrDocUndoController.h"

namespace
{
constexpr double blur = 1e-6;
constexpr int mostPieces = 5000; // else a plan of a town takes too long

double leftOf(const ZrDbExtents& box)
{
    return box.minPoint().x;
}
} // namespace

// Asks the list of classes in the drawing, not the objects, so true means only that there may be
// some.
bool mayHold(const ZrDbDatabase& drawing, const ZrRxClass* kind)
{
    const ZrDbImpDatabase& imp = *drawing.imp();
    for (std::uint32_t i = 0; i < imp.classCount(); ++i)
        if (imp.classAt(i) == kind)
            return true;
    return false;
}

MovedBlocks& movedBlocks()
{
    static MovedBlocks one;
    return one;
}

void MovedBlocks::begin()
{
    // Starting over would lose the blocks kept since the outer command began.
    if (m_drawing && m_drawing == curDwg) // a program runs a command
        return;
    end();
    // Without hatches nobody asks for ways, and the drawing is spared the notices.
    if (curDwg && mayHold(*curDwg, ZrDbHatch::desc())) {
        m_drawing = curDwg;
        m_drawing->addReactor(this);
    }
}

void MovedBlocks::end()
{
    if (ZrDbDatabase* const drawing = std::exchange(m_drawing, nullptr))
        drawing->removeReactor(this);
    forget();
}

void MovedBlocks::forget()
{
    m_blocks.clear();
}

void MovedBlocks::goodbye(const ZrDbDatabase*)
{
    // The drawing is going away, so it is let go without removeReactor, and a later end doesn't
    // touch it.
    m_drawing = nullptr;
    forget();
}

// Beside the base point, which may be another one then.
void MovedBlocks::append(const ZrDbEntity& entity, const ZrDbBlockTableRecord& block, Pieces& pieces)
{
    ZrDbExtents box;
    if (entity.getGeomExtents(box) != Zorv::eOk || !box.isValid())
        return;
    // With the origin at x = 10, a box that begins at 12 is kept at 2. If the origin alone moves
    // to 11, it is at 1 later: a way of -1, though no part was touched.
    box.transformBy(ZrGeMatrix3d::translation(-block.origin().asVector()));
    pieces.push_back({entity.isA(), box});
}

MovedBlocks::Pieces MovedBlocks::piecesOf(const ZrDbBlockTableRecord& block)
{
    Pieces pieces;
    const ZrDbObjectIdArray entities = zr::entitiesOf(block.objectId());
    // A block with too many entities yields no pieces, so no way is found for it.
    for (const ZrDbObjectId id : entities.length() <= mostPieces ? entities : ZrDbObjectIdArray())
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity)
            append(*entity, block, pieces);
    return pieces;
}

void MovedBlocks::objectOpenedForModify(const ZrDbDatabase*, const ZrDbObject* object)
{
    const auto* const entity = ZrDbEntity::cast(object);
    const ZrDbObjectId owner = entity ? object->ownerId() : ZrDbObjectId();
    // Runs for each object that is opened, so the cheap tests come first. A block that is known
    // already keeps its first state, the one before the command.
    if (owner.isNull() || owner == m_drawing->modelSpaceId() || m_blocks.contains(owner) || isUndoWalking())
        return; // undo brings hatches back as they were
    // The entry is made before the record is opened. A layout or a block that can't be read thus
    // stays empty and isn't tried again.
    Block& block = m_blocks[owner];
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(owner);
    if (!record || record->isLayout())
        return;
    block.before = piecesOf(*record);
    append(*entity, *record, block.before); // it can't be opened now
}

// Of the former ones, those that have one of their kind and size there now.
static std::ptrdiff_t countMoved(const std::vector<PieceOfBlock>& before,
                                 const std::vector<PieceOfBlock>& now, const ZrGeVector3d& way)
{
    // `now` must be sorted by the left side of its boxes, as the binary search picks just those
    // within the blur of the expected x. Kind and both corners then decide.
    return std::ranges::count_if(before, [&](const PieceOfBlock& piece) {
        const ZrGePoint3d low = piece.box.minPoint() + way, high = piece.box.maxPoint() + way;
        const auto isThere = [&](const PieceOfBlock& each) {
            return each.kind == piece.kind && each.box.minPoint().distanceTo(low) <= blur &&
                   each.box.maxPoint().distanceTo(high) <= blur;
        };
        const auto left = [](const PieceOfBlock& each) { return leftOf(each.box); };
        return std::any_of(std::ranges::lower_bound(now, low.x - blur, {}, left),
                           std::ranges::upper_bound(now, low.x + blur, {}, left), isThere);
    });
}

std::optional<WayOfBlock> wayBetween(const std::vector<PieceOfBlock>& before, std::vector<PieceOfBlock> now)
{
    if (std::max(std::ssize(before), std::ssize(now)) > mostPieces)
        return {};
    std::ranges::sort(now, {}, [](const PieceOfBlock& each) { return leftOf(each.box); });
    ZrDbExtents all, allNow;
    for (const PieceOfBlock& each : before)
        all.grow(each.box);
    for (const PieceOfBlock& each : now)
        allNow.grow(each.box);
    if (!all.isValid() || !allNow.isValid())
        return {};
    // Two guesses are enough. If all parts move, both corners give the same way. If a part was
    // added on the right too, the high corner misleads but the low one still fits: 0 to 10 becomes
    // 2 to 20, which gives 2 and 10, and 2 brings the old parts to their places.
    const ZrGeVector3d low = allNow.minPoint() - all.minPoint(), high = allNow.maxPoint() - all.maxPoint();
    std::optional<WayOfBlock> best;
    // Counts those that stand still, so a way must explain more parts than no move does. In a tie
    // the low corner wins, being tried first.
    std::ptrdiff_t most = countMoved(before, now, {});
    for (const ZrGeVector3d& way : {low, high})
        if (const std::ptrdiff_t moved = countMoved(before, now, way); moved > most) {
            // The second value tells that the extents have changed in size as well, so more has
            // happened than a shift.
            best = {way, (high - low).length() > blur};
            most = moved;
        }
    return best;
}

std::optional<WayOfBlock> MovedBlocks::wayOf(ZrDbObjectId id)
{
    const auto known = m_blocks.find(id);
    if (known == m_blocks.end())
        return {};
    Block& block = known->second;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(id);
    // Worked out at the first question and kept until forget, so it must not be asked before the
    // block has come to rest.
    if (!std::exchange(block.isKnown, true) && record)
        block.way = wayBetween(block.before, piecesOf(*record));
    return block.way;
}
