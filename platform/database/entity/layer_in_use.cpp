/*
 * Tells which layer an entity counts for: its owner's if its type code is 17 or 20 and the owner
 * is an entity in memory, otherwise its own.
 */
#include "database/entity/layer_in_use.h"

#include "database/stub.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpEntity.h"

static bool liesWithOwner(const ZrDbImpEntity& entity)
{
    constexpr int end = 17, vertex = 20;
    const int kind = entity.tcode();
    return kind == end || kind == vertex;
}

ZrDbStub* zr::layerInUse(const ZrDbImpEntity& entity)
{
    const ZrDbStub* const owner = entity.stub() && liesWithOwner(entity) ? entity.stub()->owner : nullptr;
    const auto* const whole = owner ? ZrDbEntity::cast(owner->objectInMemory()) : nullptr;
    return whole ? whole->impEntity()->layer : entity.layer;
}
