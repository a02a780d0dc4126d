// What programs do with the members of their selection sets.
#include "database/classic_names.h"
#include "database/stub.h"
#include "database/ZrDbBlockTableRecord.h"
#include "scripting/private/entity_names.h"
#include "scripting/selection_sets.h"
#include "selected/SSet.h"
#include "throat/list_errors.h"

namespace
{

bool isLayout(ZrDbStub* block)
{
    // The cast gives null for an owner that isn't a block, which then counts as no layout.
    const auto* const record = ZrDbBlockTableRecord::cast(block->slowObject());
    return record && record->isLayout();
}

// Null for a missing set and for an index outside it. The pointer leads into the set, so it must
// be used before the set changes.
const ent_id* memberAt(const SSet* set, int index)
{
    const int place = set ? set->get_nth(index) : -1;
    return place < 0 ? nullptr : &set->at(place);
}

} // namespace

SSet* growingSet(const zds_name* set, zds_name& result)
{
    if (!set)
        return newSelectionSet(result);
    SSet* const found = findSelectionSet(set);
    // The result then carries the same name as the given set; if none is found, it isn't touched.
    if (found)
        result = *set;
    return found;
}

ZrDbObjectId drawnEntity(ZrDbObjectId id)
{
    ZrDbStub* owner = id;
    // Climbs from a part through the objects that own it to the first owner that isn't one.
    while (owner && owner->has(ZrDbStubFlag::Entity))
        owner = owner->actual()->owner;
    // An object in an ordinary block is refused here. If the climb never left the start, the id
    // wasn't an object at all, and even a layout's own block is turned down.
    if (owner && owner != static_cast<ZrDbStub*>(id) && isLayout(owner))
        return id;
    failed(ListError::NoEntity);
    return {};
}

ZrDbObjectId drawnEntity(const zds_name* name)
{
    ZrDbObjectId id;
    // Tested first, so that a name from elsewhere gets its own error instead of passing for a
    // missing object.
    if (name && zrdbValKey(*name) != Zorv::eOk)
        failed(ListError::ForeignName);
    else if (!name || isSetName(*name) || zrdbGetObjectId(id, *name) != Zorv::eOk)
        failed(ListError::NoEntity);
    else
        return drawnEntity(id);
    return {};
}

int zredSSAdd(const zds_name* entity, const zds_name* set, zds_name* result)
{
    const ZrDbObjectId id = entity ? drawnEntity(entity) : ZrDbObjectId();
    // Comes before growingSet, so a bad object leaves no new empty set behind. A null entity is no
    // mistake: it asks for the set alone.
    if (!result || (entity && id.isNull()))
        return ListStatus::Error;
    SSet* const target = growingSet(set, *result);
    return listStatus(target && (!entity || target->add(id) >= 0));
}

int zredSSDel(const zds_name* entity, const zds_name* set)
{
    // A bad object is reported first, and the set is then not looked for.
    const ZrDbObjectId id = drawnEntity(entity);
    SSet* const target = id.isNull() ? nullptr : findSelectionSet(set);
    return listStatus(target && target->del(ent_id(id), false) >= 0);
}

int zredSSMemb(const zds_name* entity, const zds_name* set)
{
    const ZrDbObjectId id = drawnEntity(entity);
    const SSet* const target = id.isNull() ? nullptr : findSelectionSet(set);
    return listStatus(target && target->find(id) >= 0);
}

int zredSSLength(const zds_name* set, int* length)
{
    // The length is written only if the set exists; otherwise the caller's number stays.
    const SSet* const found = findSelectionSet(set);
    if (found && length)
        *length = found->count();
    return listStatus(found && length);
}

int zredSSName(const zds_name* set, int index, zds_name* entity)
{
    // An unknown set passes through memberAt as null, so it fails like an index out of range.
    const ent_id* const member = memberAt(findSelectionSet(set), index);
    return listStatus(member && entity && zrdbGetZdsName(*entity, member->entity) == Zorv::eOk);
}

// Parts
