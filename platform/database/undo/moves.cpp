// Entities that go from one block to another one.
#include "database/host/editor_calls.h"
#include "database/undo/object_records.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbSpace.h"

namespace
{
// Where an entity lay, as the undo file has it.
struct FormerPlace {
    ZrDbStub *entity, *block, *previous;
    std::uint32_t sequence;
};

void setSequence(const ZrDbStub& entity, std::uint32_t number)
{
    if (entity.graphics)
        entity.graphics->flags = (entity.graphics->flags & ~ZrDbStubGraphics::sequence) | number;
}

void putInto(const FormerPlace& place, ZrDbSpace& from, ZrDbSpace& to)
{
    zr::tellDisplay(place.entity); // it may be seen in one of them alone
    from.remove(place.entity);
    place.entity->owner = place.block;
    to.insert(place.entity, place.previous);
    setSequence(*place.entity, place.sequence);
    zr::tellDisplay(place.entity);
}

void write(ZrDbImpUndoController& undo, ZrDbStub* entity)
{
    if (undo.startWrite(false) < 0)
        return;
    const FormerPlace place{entity, entity->owner, entity->previous, entity->sequenceNumber()};
    undo.writeCode(UndoRecord::DbSpecial);
    undo.writeItem(&place, sizeof place);
    undo.endWrite();
}
} // namespace

void ZrDbImpUndoController::readMove()
{
    FormerPlace place{};
    readItem(&place, sizeof place);
    ZrDbSpace *const from = zrdbSpaceOf(place.entity->owner), *const to = zrdbSpaceOf(place.block);
    if (place.entity->flags & ZrDbStubFlag::Gone || !from || !to)
        return; // of a referenced drawing that was read again
    write(*this, place.entity);
    putInto(place, *from, *to);
}

static Zorv::ErrorStatus moveBehindAll(ZrDbStub* entity, ZrDbObjectId block)
{
    ZrDbSpace *const from = entity ? zrdbSpaceOf(entity->owner) : nullptr, *const to = zrdbSpaceOf(block);
    if (!from || !to)
        return Zorv::eNothingThere;
    if (to->newest() == entity)
        return Zorv::eOk;
    ZrDbImpDatabase* const database = entity->database();
    if (database->isRecording())
        write(*database->undoController(), entity);
    database->setModified(1);
    // Lies last, and is drawn last: who walks through the model and the sheet at once would meet it twice.
    const std::uint32_t sequence = entity->sequenceNumber() ? database->takeSequence(1) : 0;
    putInto({entity, block, to->newest(), sequence}, *from, *to);
    return Zorv::eOk;
}

Zorv::ErrorStatus zrdbMoveToSpace(ZrDbObjectId id, ZrDbObjectId block)
{
    ZrDbStub* const entity = id.isNull() ? nullptr : static_cast<ZrDbStub*>(id)->actual();
    const bool isThere = entity && zrdbSpaceOf(block) && zrdbSpaceOf(entity->owner) == zrdbSpaceOf(block);
    return isThere ? Zorv::eOk : moveBehindAll(entity, block);
}

void zrdbMakeNewest(ZrDbObjectId id)
{
    ZrDbStub* const entity = static_cast<ZrDbStub*>(id)->actual();
    moveBehindAll(entity, entity->owner);
}
