#include "database/blocks/block_contents.h"

#include <algorithm>
#include <set>

#include "database/classic_print.h"
#include "database/clone/cloner.h"
#include "database/host/editor_calls.h"
#include "database/host/texts.h"
#include "database/message_names.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLongTransaction.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbTable.h"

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
    const int shown = drawing ? drawing->database()->attmode() : visible;
    const bool isPattern = text->isKindOf(ZrDbAttributeDefinition::desc()) && !text->isConstant();
    return !isPattern && (shown == all || (shown == visible && !text->isInvisible()));
}

ZrDbExtents zr::extentsOfBlock(ZrDbStub* block)
{
    if (!block || BlockDepth::isTooDeep())
        return {};
    auto& known = block->database()->blockExtents();
    if (const auto found = known.find(block); found != known.end())
        return found->second;
    ZrDbExtents all;
    const BlockDepth deeper;
    const bool isLayout = isLayoutBlock(block);
    ZrDbQuickSpaceIterator walk;
    if (walk.setSpace(block))
        do {
            ZrDbExtents extents;
            if (const ZrDbEntity* const entity = walk.impEntity();
                entity && (isLayout || isSeenInReferences(*entity, block->database())) &&
                entity->getGeomExtents(extents) == Zorv::eOk)
                all.grow(extents);
        } while (walk.nextStub());
    return block->database()->blockExtents()[block] = all;
}

// The reference class alone is asked of each entity: most needn't come out of the file.
static void collectReferences(const std::set<const ZrDbStub*>& blocks, ZrDbObjectIdArray& ids)
{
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
    if (blocks.empty())
        return ids;
    collectReferences(blocks, ids);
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

// Tables that show one of the blocks in a cell.
static ZrDbObjectIdArray tablesWith(const std::set<const ZrDbStub*>& blocks, ZrDbImpDatabase& drawing)
{
    ZrDbObjectIdArray tables;
    drawing.stubs().forEach([&](ZrDbStub& stub) {
        const bool isTable = !stub.isErased() && ZrDbObjectId(&stub).objectClass() == ZrDbTable::desc();
        const auto* const table = isTable ? ZrDbTable::cast(stub.slowObject()) : nullptr;
        if (table && std::ranges::any_of(table->shownBlocks(),
                                         [&](const ZrDbStub* block) { return blocks.contains(block); }))
            tables.append(&stub);
    });
    return tables;
}

void ZrDbBlockTableRecord::queueBlkRefsForRegen() const
{
    ZrDbObjectIdArray ids;
    if (getBlockReferenceIds(ids, false) != Zorv::eOk)
        return;
    std::set<const ZrDbStub*> changed{static_cast<ZrDbStub*>(objectId())};
    for (const ZrDbObjectId id : ids)
        changed.insert(static_cast<const ZrDbStub*>(id)->owner);
    for (const ZrDbObjectId table : tablesWith(changed, *database()->imp())) {
        ids.append(table);
        if (ZrDbStub* const holder = static_cast<ZrDbStub*>(table)->owner; !isLayoutBlock(holder))
            for (const ZrDbObjectId id : zr::referencesTo({holder}, false))
                ids.append(id);
    }
    for (const ZrDbObjectId id : ids)
        zr::tellDisplay(id);
}

static std::set<ZrDbStub*> blocksShownBy(const ZrDbEntity* entity)
{
    if (const auto* const table = ZrDbTable::cast(entity))
        return table->shownBlocks();
    const auto* const reference = ZrDbBlockReference::cast(entity);
    return reference ? std::set<ZrDbStub*>{reference->blockTableRecord()} : std::set<ZrDbStub*>();
}

static bool shows(ZrDbStub* block, const ZrDbStub* wanted, std::set<const ZrDbStub*>& seen)
{
    if (block == wanted)
        return true;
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
    return std::ranges::any_of(blocksShownBy(entity),
                               [&](ZrDbStub* inside) { return shows(inside, block, seen); });
}

void zr::tellOtherMarks(const ZrDbDatabase& from, const ZrDbDatabase& to)
{
    const bool isSame = from.pdmode() == to.pdmode() && (from.pdmode() == 0 || from.pdsize() == to.pdsize());
    const ZrDbObjectIdArray entities = isSame ? ZrDbObjectIdArray() : entitiesOf(from.modelSpaceId());
    const auto isPoint = [](ZrDbObjectId id) { return id.objectClass()->isDerivedFrom(ZrDbPoint::desc()); };
    if (std::any_of(entities.begin(), entities.end(), isPoint))
        zrutPrintf(L"%s", ZrString::format(databaseText(Message::PointsLookAsHere), to.pdmode(), to.pdsize(),
                                           from.pdmode(), from.pdsize()));
}
