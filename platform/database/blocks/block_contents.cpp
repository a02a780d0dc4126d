#include "database/blocks/block_contents.h"

#include <set>

#include "database/ZrDbBlockReference.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbSpace.h"

ZrDbExtents zr::extentsOfBlock(ZrDbStub* block)
{
    if (!block || BlockDepth::isTooDeep())
        return {};
    auto& known = block->database()->blockExtents();
    if (const auto found = known.find(block); found != known.end())
        return found->second;
    ZrDbExtents all;
    const BlockDepth deeper;
    ZrDbQuickSpaceIterator walk;
    if (walk.setSpace(block))
        do {
            ZrDbExtents extents;
            if (const ZrDbEntity* const entity = walk.impEntity();
                entity && entity->getGeomExtents(extents) == Zorv::eOk)
                all.grow(extents);
        } while (walk.nextStub());
    return block->database()->blockExtents()[block] = all;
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
