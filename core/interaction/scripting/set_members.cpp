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
    const auto* const record = ZrDbBlockTableRecord::cast(block->slowObject());
    return record && record->isLayout();
}

// The set that grows: the given one or, without one, a new one.
SSet* growingSet(const zds_name* set, zds_name& result)
{
    if (!set)
        return psnew(result);
    SSet* const found = psfind(set);
    if (found)
        result = *set;
    return found;
}

// False: one of them isn't valid. Null names are passed over.
bool readNames(std::span<const zds_name> names, ZrDbObjectIdArray& ids)
{
    for (const zds_name& name : names) {
        if (name[0] == 0)
            continue;
        const ZrDbObjectId id = drawnEntity(&name);
        if (id.isNull())
            return false;
        ids.append(id);
    }
    return true;
}

bool areDrawn(const ZrArray<ZrDbFullSubentPath>& paths)
{
    return std::ranges::all_of(paths, [](const ZrDbFullSubentPath& path) {
        return !path.objectIds().isEmpty() && !drawnEntity(path.objectIds().last()).isNull();
    });
}

const ent_id* memberAt(const SSet* set, int index)
{
    const int place = set ? set->get_nth(index) : -1;
    return place < 0 ? nullptr : &set->at(place);
}

} // namespace

ZrDbObjectId drawnEntity(ZrDbObjectId id)
{
    ZrDbStub* owner = id;
    while (owner && owner->has(ZrDbStubFlag::Entity))
        owner = owner->actual()->owner;
    if (owner && owner != static_cast<ZrDbStub*>(id) && isLayout(owner))
        return id;
    failed(SetError::NoEntity);
    return {};
}

ZrDbObjectId drawnEntity(const zds_name* name)
{
    ZrDbObjectId id;
    if (name && zrdbValKey(*name) != Zorv::eOk)
        failed(SetError::ForeignName);
    else if (!name || isSetName(*name) || zrdbGetObjectId(id, *name) != Zorv::eOk)
        failed(SetError::NoEntity);
    else
        return drawnEntity(id);
    return {};
}

int zredSSAdd(const zds_name* entity, const zds_name* set, zds_name* result)
{
    const ZrDbObjectId id = entity ? drawnEntity(entity) : ZrDbObjectId();
    if (!result || (entity && id.isNull()))
        return ListStatus::Error;
    SSet* const target = growingSet(set, *result);
    return listStatus(target && (!entity || target->add(id) >= 0));
}

int zredSSDel(const zds_name* entity, const zds_name* set)
{
    const ZrDbObjectId id = drawnEntity(entity);
    SSet* const target = id.isNull() ? nullptr : psfind(set);
    return listStatus(target && target->del(ent_id(id), false) >= 0);
}

int zredSSMemb(const zds_name* entity, const zds_name* set)
{
    const ZrDbObjectId id = drawnEntity(entity);
    const SSet* const target = id.isNull() ? nullptr : psfind(set);
    return listStatus(target && target->find(id) >= 0);
}

int zredSSLength(const zds_name* set, int* length)
{
    const SSet* const found = psfind(set);
    if (found && length)
        *length = found->count();
    return listStatus(found && length);
}

int zredSSName(const zds_name* set, int index, zds_name* entity)
{
    const ent_id* const member = memberAt(psfind(set), index);
    return listStatus(member && entity && zrdbGetZdsName(*entity, member->entity) == Zorv::eOk);
}

int zredSSAddMultiple(std::span<const zds_name> entities, const zds_name* set, zds_name* result,
                      bool allowsDuplicates)
{
    ZrDbObjectIdArray ids;
    if (!result || !readNames(entities, ids))
        return ListStatus::Error;
    SSet* const target = growingSet(set, *result);
    if (!target)
        return ListStatus::Error;
    if (!allowsDuplicates)
        return listStatus(target->addMultiple(ids, false));
    for (const ZrDbObjectId id : ids)
        target->apnd(id, {}, false);
    return ListStatus::Normal;
}

int zredSSDelMultiple(std::span<const zds_name> entities, const zds_name* set)
{
    ZrDbObjectIdArray ids;
    SSet* const target = readNames(entities, ids) && !ids.isEmpty() ? psfind(set) : nullptr;
    bool areAll = target != nullptr;
    for (const ZrDbObjectId id : ids)
        areAll = target && target->del(ent_id(id), false) >= 0 && areAll;
    return listStatus(areAll);
}

// Parts

int zredSSSubentAddMultiple(const ZrArray<ZrDbFullSubentPath>& paths, const zds_name* set, zds_name* result)
{
    SSet* const target = result && areDrawn(paths) ? growingSet(set, *result) : nullptr;
    return listStatus(target && target->addSubentitySelectionMultiple(paths));
}

int zredSSSubentDelMultiple(const ZrArray<ZrDbFullSubentPath>& paths, const zds_name* set)
{
    SSet* const target = !paths.isEmpty() && areDrawn(paths) ? psfind(set) : nullptr;
    return listStatus(target && target->removeSubentitySelectionMultiple(paths, false));
}

int zredSSSubentMemb(const ZrDbFullSubentPath& path, const zds_name* set)
{
    const SSet* const target = areDrawn({path}) ? psfind(set) : nullptr;
    if (!target)
        return ListStatus::Error;
    ent_id entry(path.objectIds().last());
    entry.parts = std::make_shared<const std::vector<subent_id>>(
        std::vector<subent_id>{{path.subentId(), {}, 0, false}});
    return listStatus(target->subentIn(entry));
}

int zredSSSubentLength(const zds_name* set, int index, int* length)
{
    const ent_id* const member = memberAt(psfind(set), index);
    if (member && length)
        *length = member->parts ? static_cast<int>(member->parts->size()) : 0;
    return listStatus(member && length);
}

int zredSSSubentName(const zds_name* set, int index, int part, ZrDbFullSubentPath& path)
{
    const ent_id* const member = memberAt(psfind(set), index);
    if (!member || !member->parts || part < 0 || part >= static_cast<int>(member->parts->size()))
        return ListStatus::Error;
    path = ZrDbFullSubentPath(member->entity, (*member->parts)[static_cast<std::size_t>(part)].id);
    return ListStatus::Normal;
}
