#include "database/blocks/block_contents.h"

#include <set>

#include "database/host/editor_calls.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLongTransaction.h"
#include "database/ZrDbSpace.h"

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

void ZrDbBlockTableRecord::queueBlkRefsForRegen() const
{
    ZrDbObjectIdArray ids;
    getBlockReferenceIds(ids, false);
    for (const ZrDbObjectId id : ids)
        zr::tellDisplay(id);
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
            if (const auto* const reference = ZrDbBlockReference::cast(walk.impEntity());
                reference && shows(reference->blockTableRecord(), wanted, seen))
                return true;
        while (walk.nextStub());
    return false;
}

bool zr::blockContains(const ZrDbEntity* entity, const ZrDbStub* block)
{
    const auto* const reference = ZrDbBlockReference::cast(entity);
    std::set<const ZrDbStub*> seen;
    return reference && shows(reference->blockTableRecord(), block, seen);
}
