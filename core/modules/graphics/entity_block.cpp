/*
 * Climbs from a stub through its owners to the block that holds it, and answers the questions
 * about sheets and drawing from that block; an object in no block gets false.
 */
#include "modules/graphics/entity_block.h"

#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbSpace.h"

ZrDbStub* stubsBlockId(const ZrDbStub* object)
{
    ZrDbStub* owner = object ? object->actual()->owner : nullptr;
    while (owner && owner->has(ZrDbStubFlag::Entity))
        owner = owner->actual()->owner;
    // An owner without a space gives null; isGraphicalEntity relies on this when it uses the space
    // untested.
    return owner && zrdbSpaceOf(owner) ? owner->actual() : nullptr;
}

bool getVpVis(const ZrDbStub* object)
{
    const ZrDbStub* const block = stubsBlockId(object);
    return block && block == static_cast<ZrDbStub*>(block->database()->sheetInUse());
}

bool isInInactiveLayout(const ZrDbStub* object)
{
    ZrDbStub* const block = stubsBlockId(object);
    if (!block || block == static_cast<ZrDbStub*>(block->database()->modelSpace) || getVpVis(object))
        return false;
    const auto* const record = ZrDbBlockTableRecord::cast(block->slowObject());
    return record && record->isLayout();
}

bool isGraphicalEntity(const ZrDbStub* object)
{
    ZrDbStub* const block = stubsBlockId(object);
    return block && zrdbSpaceOf(block)->isGraphical();
}
