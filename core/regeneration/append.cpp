/*
 * Adds entities to model or paper space, moves them between the two, and erases or restores them.
 * Both forms of apndrZrDbEntity go through append, which takes the entity over from its caller.
 * Before anything is appended, the current scanner has to let go of its entity; delent asks this
 * only if that entity is the one to be erased. entdel works as a switch: it erases what is there
 * and brings back what is erased.
 */
#include "regeneration/append.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "regeneration/message_names.h"
#include "regeneration/regenerate.h"
#include "regeneration/ZrScandr.h"

namespace
{
ZrDbObjectId spaceBlock(int paper)
{
    return !curDwg ? ZrDbObjectId() : paper ? curDwg->paperSpaceId() : curDwg->modelSpaceId();
}

// Takes the entity over in any case. On success the drawing owns it and it is closed here; on
// failure it is destroyed on return, so callers mustn't use their pointer then.
Zorv::ErrorStatus append(std::unique_ptr<ZrDbEntity> entity, ZrDbObjectId block)
{
    currentScandr().closeCurrentEntity();
    const ZrDbObjectPointer<ZrDbBlockTableRecord> owner(block, ZrDb::kForWrite);
    const Zorv::ErrorStatus status = owner ? owner->appendZrDbEntity(entity.get()) : owner.openStatus();
    if (status == Zorv::eOk)
        return entity.release()->close();
    zrutPrintf(L"\n%s%s\n", zorvErrorStatusText(status), rcCoreMsg(Message::NothingWasAdded));
    return status;
}

template <class Record> bool isMissing(ZrDbObjectId id)
{
    return !ZrDbObjectPointer<Record>(id);
}

// What an object refers to may have been taken out of the drawing while it was erased.
void mendReferences(ZrDbEntity& entity)
{
    if (isMissing<ZrDbLayerTableRecord>(entity.layerId()))
        entity.setLayer(curDwg->layerZero());
    if (entity.linetypeId().isErased())
        entity.setLinetype(curDwg->continuousLinetype());
}
} // namespace

Zorv::ErrorStatus apndrZrDbEntity(ZrDbEntity* entity)
{
    return append(std::unique_ptr<ZrDbEntity>(entity), spaceBlock(workingInPaperSpace()));
}

int apndrZrDbEntity(ZrDbEntity* entity, int paper)
{
    return append(std::unique_ptr<ZrDbEntity>(entity), spaceBlock(paper)) == Zorv::eOk ? 0 : -1;
}

Zorv::ErrorStatus moveEntityTo(ZrDbStub* entity, int paper)
{
    ZrDbSpace* const from = zrdbSpaceOf(entity->owner);
    ZrDbSpace* const to = zrdbSpaceOf(spaceBlock(paper));
    // An entity that is already in the wanted space counts as done, while an owner or target
    // without a space is an error.
    if (!from || !to || from == to)
        return from && to ? Zorv::eOk : Zorv::eNothingThere;
    const ZrDbObjectPointer<ZrDbEntity> object(entity, ZrDb::kForWrite);
    if (!object)
        return object.openStatus();
    // Called while the entity still belongs to the old space.
    mundrawx(entity);
    const Zorv::ErrorStatus status = object->setOwnerId(spaceBlock(paper));
    if (status != Zorv::eOk)
        return status;
    from->remove(entity);
    to->append(entity);
    object->recordGraphicsModified();
    return Zorv::eOk;
}

bool delent(ZrDbStub* entity)
{
    // The scanner may hold this very entity open, which would stand in the way of opening it for
    // writing.
    if (currentScandr().currentEntityId() == entity)
        currentScandr().closeCurrentEntity();
    const ZrDbObjectPointer<ZrDbEntity> object(entity, ZrDb::kForWrite);
    if (!object || object->erase() != Zorv::eOk)
        return false;
    mundrawx(entity);
    return true;
}

void deldr()
{
    if (ZrDbStub* const current = currentScandr().currentEntityId())
        delent(current);
}

bool entdel(ZrDbStub* entity)
{
    if (!entity || !entity->has(ZrDbStubFlag::Entity) || !entity->has(ZrDbStubFlag::HasGraphics))
        return false;
    if (!entity->isErased())
        return delent(entity);
    // The last argument lets an erased object be opened; erase(false) then brings it back.
    const ZrDbObjectPointer<ZrDbEntity> object(entity, ZrDb::kForWrite, true);
    if (!object || object->erase(false) != Zorv::eOk)
        return false;
    mendReferences(*object);
    return true;
}
