/*
 * Finds out how large the contents of a block are, and what in a drawing shows a given block.
 * Sizes are gathered downwards, through blocks within blocks, and kept in the drawing's
 * blockExtents(): a box, the places of points, and boxes for the ways in which references turn the
 * block. Users are gathered upwards, by searching the block table again until no new holder turns
 * up, and then among objects that show blocks without a reference. A redraw joins both lists
 * before it tells anyone.
 */
#include "database/blocks/block_contents.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <memory>
#include <set>

#include "database/base/changes.h"
#include "database/clone/cloner.h"
#include "database/dimensions/dimension_data.h"
#include "database/dimensions/own_values.h"
#include "database/host/editor_calls.h"
#include "database/host/texts.h"
#include "database/losses.h"
#include "database/message_names.h"
#include "database/plot_styles.h"
#include "database/rows_of_lines.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbLongTransaction.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbSpatialFilter.h"
#include "database/ZrDbTable.h"
#include "pal/workers.h"

static bool isLayoutBlock(ZrDbStub* block)
{
    const auto* const record = ZrDbBlockTableRecord::cast(block->slowObject());
    return record && record->isLayout();
}

bool zr::isSeenInReferences(const ZrDbEntity& entity, const ZrDbImpDatabase* drawing)
{
    if (isTakenOut(entity.objectId()))
        return false;
    constexpr int visible = 1, all = 2;
    if (entity.visibility() == ZrDb::kInvisible)
        return false;
    const auto* const text = ZrDbTaggedText::cast(&entity);
    if (!text)
        return true;
    // With 1, texts are seen unless they are invisible; with 2, those too; with any other value,
    // none. A definition that isn't constant stays hidden even with 2, since only its pattern
    // would be seen.
    const int shown = drawing ? drawing->database()->attmode() : visible;
    const bool isPattern = text->isKindOf(ZrDbAttributeDefinition::desc()) && !text->isConstant();
    return !isPattern && (shown == all || (shown == visible && !text->isInvisible()));
}

// What is frozen doesn't count, but for layer 0, where things go with the layer of their reference. False:
// `take` had enough.
template <class Take> static bool forEachSeen(ZrDbStub* block, const Take& take)
{
    // Only counts the level. The limit is checked in extentsOfBlock, which is where nested blocks
    // come back to.
    const zr::BlockDepth deeper;
    const bool isLayout = isLayoutBlock(block);
    const ZrDbImpDatabase* const drawing = block->database();
    std::map<const ZrDbStub*, bool> frozen;
    const auto isFrozen = [&](ZrDbStub* layer) {
        // Each layer's record is read once in a walk: later entities on it find the first answer.
        // A null layer counts as not frozen.
        const auto [known, isNew] = frozen.try_emplace(layer, false);
        const auto* const record = isNew && layer ? ZrDbLayerTableRecord::cast(layer->slowObject()) : nullptr;
        if (record)
            known->second = record->isFrozen() && ZrDbObjectId(layer) != drawing->layerZero;
        return known->second;
    };
    ZrDbQuickSpaceIterator walk;
    if (walk.setSpace(block))
        do {
            const ZrDbEntity* const entity = walk.impEntity();
            const bool isSeen = entity && (isLayout || (zr::isSeenInReferences(*entity, drawing) &&
                                                        !isFrozen(entity->impEntity()->layer)));
            if (isSeen && !take(*entity))
                return false;
        } while (walk.nextStub());
    return true;
}

// On a layout all are seen. Lines are measured side by side, and needn't be built for that.
template <class Take> static void forEachOfLayout(ZrDbStub* block, ZrDbExtents& lines, const Take& takeOther)
{
    const zr::BlockDepth deeper;
    std::vector<ZrDbStub*> all;
    for (ZrDbStub* each = zrdbSpaceOf(block)->first(true); each; each = ZrDbSpace::next(each, true))
        all.push_back(each);
    // These are borders, one more than there are rows: 0, 3, 7 means two rows, entities 0 to 2 and
    // 3 to 6.
    const std::vector<std::size_t> rows = zr::rowsOf(all, all.size());
    std::vector<ZrDbExtents> extents(rows.size() - 1);
    // Not vector<bool>, which packs several flags into one byte: workers set neighbouring flags at
    // the same time and would overwrite each other's.
    std::vector<char> isLine(all.size());
    zr::parallel(extents.size(), [&](std::size_t number) {
        const std::size_t begin = rows[number];
        ZrDbExtents row; // workers that write side by side wait for one another
        zr::readRow(std::span(all).subspan(begin, rows[number + 1] - begin),
                    [&](std::size_t i, const ZrDbLine& line) {
                        ZrDbExtents own;
                        // A line that can't be measured here stays unmarked, so the loop at the
                        // end hands it to `takeOther`.
                        isLine[begin + i] = line.getGeomExtents(own) == Zorv::eOk;
                        row.grow(own);
                    });
        extents[number] = row;
    });
    for (const ZrDbExtents& each : extents)
        lines.grow(each);
    // One after another again, because `takeOther` may grow boxes that all entities share, with no
    // lock.
    for (std::size_t i = 0; i < all.size(); ++i) {
        if (isLine[i])
            continue;
        if (const ZrDbObjectPointer<ZrDbEntity> entity(all[i]); entity)
            takeOther(*entity);
    }
}

ZrDbExtents zr::extentsOfBlock(ZrDbStub* block)
{
    if (!block || BlockDepth::isTooDeep())
        return {};
    const auto& measured = block->database()->blockExtents();
    if (const auto found = measured.find(block); found != measured.end())
        return found->second.box;
    ZrDbExtents all, points;
    // Points count twice: in the box like any entity, and in a list of their own, to which nested
    // references add the points of their blocks.
    const auto take = [&](const ZrDbEntity& entity) {
        if (ZrDbExtents extents; entity.getGeomExtents(extents) == Zorv::eOk)
            all.grow(extents);
        if (const auto* const point = ZrDbPoint::cast(&entity))
            points.grow(point->position());
        else if (const auto* const reference = ZrDbBlockReference::cast(&entity))
            points.grow(pointsShownBy(*reference));
        return true;
    };
    if (isLayoutBlock(block))
        forEachOfLayout(block, all, take);
    else
        forEachSeen(block, take);
    // Entered only now that the walk is over, because blocks within enter theirs in the same map
    // meanwhile. A block that holds itself therefore never finds a half-grown box; it goes down
    // until BlockDepth stops it.
    ZrDbImpDatabase::BlockExtents& known = block->database()->blockExtents()[block];
    known.points = points;
    return known.box = all;
}

ZrDbExtents zr::pointsShownBy(const ZrDbBlockReference& reference)
{
    ZrDbStub* const block = reference.blockTableRecord();
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    const bool hasOwnMarks = !record || record->isFromExternalReference(); // as large as that drawing says
    // The call of extentsOfBlock is needed for more than its answer: it fills the entry from which
    // the points are read below.
    if (hasOwnMarks || getClipBoundaryFromBlockReference(&reference) || !extentsOfBlock(block).isValid())
        return {};
    // A copy, since the kept points must stay in the block's own coordinates for the next
    // reference.
    ZrDbExtents points = block->database()->blockExtents()[block].points;
    points.transformBy(reference.blockTransform());
    return points.isValid() ? static_cast<const ZrDbImpBlockReference*>(reference.imp())->inAllPlaces(points)
                            : points;
}

// Each axis stays one, or becomes another.
static bool keepsBoxes(const ZrGeMatrix3d& matrix)
{
    constexpr double nothing = 1e-12;
    for (int row = 0; row < 3; ++row) {
        double largest = 0, sum = 0;
        for (int column = 0; column < 3; ++column) {
            largest = std::max(largest, std::fabs(matrix(row, column)));
            sum += std::fabs(matrix(row, column));
        }
        // Passes if a row has a single number that counts. A quarter turn has rows such as (0, -1,
        // 0) and passes; at 45 degrees (0.71, -0.71, 0) leaves 0.71 beside the largest and fails.
        // The tolerance is relative, so scale doesn't matter, and a row of zeros passes.
        if (sum - largest > nothing * largest)
            return false;
    }
    return true;
}

ZrDbExtents zr::extentsOf(const ZrDbEntity& entity, const ZrGeMatrix3d& turn)
{
    if (const auto* const dimension = ZrDbDimension::cast(&entity))
        return extentsOf(*dimension, turn);
    ZrDbEntity* copy = nullptr;
    const bool isTurned = entity.getTransformedCopy(turn, copy) == Zorv::eOk;
    const std::unique_ptr<ZrDbEntity> owned(copy);
    ZrDbExtents extents;
    // Measuring a turned copy gives the narrow box. Where no copy can be made, the entity's own
    // box is turned instead, which may come out larger.
    if (isTurned) {
        copy->getGeomExtents(extents);
        if (const auto* const reference = ZrDbBlockReference::cast(&entity)) // its clip isn't copied
            limitToClip(extents, *reference, turn);
    } else if (entity.getGeomExtents(extents) == Zorv::eOk)
        extents.transformBy(turn);
    return extents;
}

ZrDbExtents zr::extentsOfBlock(ZrDbStub* block, const ZrGeMatrix3d& toWorld)
{
    ZrDbExtents box = extentsOfBlock(block);
    ZrGeMatrix3d turn = toWorld;
    const ZrGeVector3d shift(turn(0, 3), turn(1, 3), turn(2, 3));
    for (int row = 0; row < 3; ++row)
        turn(row, 3) = 0;
    if (!box.isValid() || keepsBoxes(turn)) {
        box.transformBy(toWorld);
        return box;
    }
    // Sizes of dimensions and their texts don't scale with copies: so these are as large as the block.
    const double factor = turn.scale() > 0 ? turn.scale() : 1;
    // Without shift and scale, references that differ only in these share one kept box. Two that
    // are both turned by 30 degrees, one scaled by 2 at (10, 5), the other by 3 at (7, 0), look
    // for the same `turn`; `moved` then scales the box by 2 or 3 and shifts it last.
    turn = ZrGeMatrix3d::scaling(1 / factor) * turn;
    const auto moved = [&](ZrDbExtents extents) {
        extents.transformBy(ZrGeMatrix3d::translation(shift) * ZrGeMatrix3d::scaling(factor));
        return extents;
    };
    // Where each reference is turned in a way of its own, the larger boxes have to do.
    constexpr std::size_t mostWays = 64, mostEntities = 1000;
    auto& known = block->database()->blockExtents()[block].turned;
    const auto same = std::ranges::find(known, turn, &std::pair<ZrGeMatrix3d, ZrDbExtents>::first);
    if (same != known.end())
        return moved(same->second);
    std::size_t count = 0;
    const bool hasRoom = known.size() < mostWays;
    // Counts before measuring, and stops early: the 1000th seen entity makes `take` return false,
    // so at most 999 are ever turned one by one. Once 64 ways are kept, nothing is counted, and
    // the turned box is used without being kept.
    const bool isSmall =
        hasRoom && forEachSeen(block, [&](const ZrDbEntity&) { return ++count < mostEntities; });
    ZrDbExtents all;
    if (isSmall) {
        forEachSeen(block, [&](const ZrDbEntity& entity) {
            all.grow(extentsOf(entity, turn));
            return true;
        });
    } else {
        all = box;
        all.transformBy(turn);
    }
    // Looked up afresh instead of through `known`, as measuring the entities may have added to the
    // map since.
    if (hasRoom)
        block->database()->blockExtents()[block].turned.emplace_back(turn, all);
    return moved(all);
}

// The reference class alone is asked of each entity: most needn't come out of the file.
static void collectReferences(const std::set<const ZrDbStub*>& blocks, ZrDbObjectIdArray& ids)
{
    // The first block tells the drawing, so the set mustn't be empty, and all its blocks must
    // belong to that drawing.
    const ZrDbObjectPointer<ZrDbBlockTable> all((*blocks.begin())->database()->table(SymbolKind::Block));
    for (int i = 0; all && i < all->recordCount(); ++i) {
        const ZrDbSpace* const space = all->idAt(i).isErased() ? nullptr : zrdbSpaceOf(all->idAt(i));
        for (ZrDbStub* entity = space ? space->first(true) : nullptr; entity;
             entity = ZrDbSpace::next(entity, true)) {
            if (!ZrDbObjectId(entity).objectClass()->isDerivedFrom(ZrDbBlockReference::desc()))
                continue;
            const auto* const reference = ZrDbBlockReference::cast(entity->slowObject());
            if (reference && blocks.contains(static_cast<ZrDbStub*>(reference->blockTableRecord())))
                ids.append(entity);
        }
    }
}

ZrDbObjectIdArray zr::referencesTo(std::set<const ZrDbStub*> blocks, bool directOnly)
{
    ZrDbObjectIdArray ids;
    blocks.erase(nullptr); // what wasn't found has none
    if (blocks.empty())
        return ids;
    collectReferences(blocks, ids);
    // Goes on until a round adds no holder. With A in B, B in C and C on a layout, the set grows
    // from A to A, B and then A, B, C; the third round adds nothing and ends it. A set takes each
    // block once, so circles end as well. The ids are collected anew each time, so none is listed
    // twice.
    for (std::size_t known = 0;
         !directOnly && known != blocks.size();) { // blocks that hold references, and so on
        known = blocks.size();
        for (const ZrDbObjectId id : ids)
            if (ZrDbStub* const holder = static_cast<ZrDbStub*>(id)->owner; !isLayoutBlock(holder))
                blocks.insert(holder);
        ids.clear();
        collectReferences(blocks, ids);
    }
    return ids;
}

Zorv::ErrorStatus ZrDbBlockTableRecord::getBlockReferenceIds(ZrDbObjectIdArray& ids, bool directOnly,
                                                             bool) const
{
    ids.clear();
    if (objectId().isNull())
        return Zorv::eNotInDb;
    ids = zr::referencesTo({static_cast<ZrDbStub*>(objectId())}, directOnly);
    return Zorv::eOk;
}

// That it shows without a reference: in cells, as arrowheads, and at the end of a leader.
static std::set<ZrDbStub*> otherBlocksIn(const ZrDbEntity& entity)
{
    if (const auto* const table = ZrDbTable::cast(&entity))
        return table->shownBlocks();
    if (const auto* const note = ZrDbMLeader::cast(&entity)) {
        const ZrMLeaderLook look = note->look();
        return {look.block, look.arrowhead};
    }
    if (const auto* const leader = ZrDbLeader::cast(&entity))
        return {zr::lookOf(entity, static_cast<ZrDbStub*>(leader->dimensionStyle())).dimldrblk()};
    const auto* const dimension = ZrDbDimension::cast(&entity);
    if (!dimension)
        return {};
    const ZrDbHeader look = zr::lookOf(*dimension);
    // Often one and the same block, which the set then holds once.
    return {look.dimblk(), look.dimblk1(), look.dimblk2()};
}

ZrDbObjectIdArray zr::othersWith(const std::set<const ZrDbStub*>& blocks)
{
    // Needs at least one block, as the first one tells the drawing.
    ZrDbImpDatabase& drawing = *(*blocks.begin())->database();
    std::pair<const ZrRxClass*, bool> last; // most objects have the class of the one before
    const auto mayShowBlocks = [&](const ZrRxClass* kind) {
        if (kind != last.first)
            last = {kind,
                    std::ranges::any_of(std::array{ZrDbTable::desc(), ZrDbMLeader::desc(), ZrDbLeader::desc(),
                                                   ZrDbDimension::desc()},
                                        [=](const ZrRxClass* each) { return kind->isDerivedFrom(each); })};
        return last.second;
    };
    ZrDbObjectIdArray others;
    drawing.stubs().forEach([&](ZrDbStub& stub) {
        // The class is known from the stub, so only objects of the four kinds are fetched for a
        // closer look.
        const bool mayShow = !stub.isErased() && mayShowBlocks(ZrDbObjectId(&stub).objectClass());
        const auto* const entity = mayShow ? ZrDbEntity::cast(stub.slowObject()) : nullptr;
        if (entity && std::ranges::any_of(otherBlocksIn(*entity),
                                          [&](const ZrDbStub* block) { return blocks.contains(block); }))
            others.append(&stub);
    });
    return others;
}

void ZrDbBlockTableRecord::queueBlkRefsForRegen() const
{
    if (!objectId().isNull())
        zr::redrawReferencesTo({static_cast<ZrDbStub*>(objectId())});
}

void zr::redrawReferencesTo(std::set<const ZrDbStub*> changed)
{
    if (changed.empty())
        return;
    // Works on a copy of `changed`, so the holders it finds don't come back. That is why the
    // owners are added here: a table may show a block that merely contains a changed one.
    ZrDbObjectIdArray ids = referencesTo(changed, false);
    for (const ZrDbObjectId id : ids)
        changed.insert(static_cast<const ZrDbStub*>(id)->owner);
    for (const ZrDbObjectId other : othersWith(changed)) {
        ids.append(other);
        // A table or dimension within a block is seen through the references to that block, so
        // these are redrawn too. On a layout it stands for itself.
        if (ZrDbStub* const holder = static_cast<ZrDbStub*>(other)->owner; !isLayoutBlock(holder))
            for (const ZrDbObjectId id : zr::referencesTo({holder}, false))
                ids.append(id);
    }
    for (const ZrDbObjectId id : ids) {
        zr::tellDisplay(id);
        zr::tellFollowers(id);
    }
}

static std::set<ZrDbStub*> blocksShownBy(const ZrDbEntity* entity)
{
    const auto* const reference = ZrDbBlockReference::cast(entity);
    return reference ? std::set<ZrDbStub*>{reference->blockTableRecord()}
           : entity  ? otherBlocksIn(*entity)
                     : std::set<ZrDbStub*>();
}

static bool shows(ZrDbStub* block, const ZrDbStub* wanted, std::set<const ZrDbStub*>& seen)
{
    if (block == wanted)
        return true;
    // A block met before has been searched already, or is being searched further up, so it can add
    // nothing new. This ends circles and keeps a block that is used many times from being walked
    // again.
    if (!block || !seen.insert(block).second)
        return false;
    ZrDbQuickSpaceIterator walk;
    if (walk.setSpace(block))
        do
            for (ZrDbStub* const inside : blocksShownBy(walk.impEntity()))
                if (shows(inside, wanted, seen))
                    return true;
        while (walk.nextStub());
    return false;
}

bool zr::blockContains(const ZrDbEntity* entity, const ZrDbStub* block)
{
    std::set<const ZrDbStub*> seen;
    // One `seen` for all the blocks of the entity, so what they have in common is searched once.
    return std::ranges::any_of(blocksShownBy(entity),
                               [&](ZrDbStub* inside) { return shows(inside, block, seen); });
}
