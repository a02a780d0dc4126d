/*
 * Passes changes of drawing objects on to the editor through hooks that may be unset. Before a
 * display hook is called, noteChange() drops cached extents that no longer hold and records
 * changes to block references, so this happens without an editor too. Parts of an entity are
 * reported as the entity that holds them.
 */
#include "database/host/editor_calls.h"
#include "database/presence.h"
#include "database/stub.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbImpDatabase.h"

// Made on first use, so hooks can also be set while static objects are being initialised.
ZrDbEditorHooks& zrdbEditorHooks()
{
    static ZrDbEditorHooks hooks;
    return hooks;
}

// A vertex is part of its polyline.
static ZrDbStub* outermostEntity(ZrDbStub* stub)
{
    while (stub->owner && stub->owner->flags & ZrDbStubFlag::Entity)
        stub = stub->owner;
    return stub;
}

static void noteChange(const ZrDbStub* stub, ZrDbStub* whole)
{
    ZrDbImpDatabase& drawing = *zr::StubStore::databaseOf(stub);
    // An entity's owner is the block it lies in. What isn't an entity stands for itself, such as a
    // block record.
    ZrDbStub* const space = whole->flags & ZrDbStubFlag::Entity ? whole->owner : whole;
    // A change in model space can only spoil its own box. A change in another block may show
    // wherever that block is inserted, so the whole drawing is told.
    if (drawing.modelSpace == ZrDbObjectId(space)) {
        if (auto& boxes = drawing.blockExtents(); !boxes.empty())
            boxes.erase(space); // those of other blocks still hold
    } else
        drawing.entityChanged();
    if (drawing.classAt(stub->classIndex)->isDerivedFrom(ZrDbBlockReference::desc()))
        zr::noteReferenceChange();
}

void zr::tellDisplay(ZrDbStub* stub)
{
    ZrDbStub* const whole = outermostEntity(stub);
    noteChange(stub, whole);
    const ZrDbEditorHooks& hooks = zrdbEditorHooks();
    if (const auto tell =
            whole->flags & ZrDbStubFlag::Entity ? hooks.queueGraphicsUpdate : hooks.symbolChanged)
        tell(whole);
}

void zr::tellErasure(ZrDbStub* stub)
{
    const auto tell = zrdbEditorHooks().queueErasure;
    // An erased vertex leaves its polyline standing, so that is a change of the polyline and not
    // an erasure.
    const bool isPart = stub->owner && stub->owner->flags & ZrDbStubFlag::Entity;
    if (!tell || isPart || !(stub->flags & ZrDbStubFlag::Entity))
        return tellDisplay(stub);
    noteChange(stub, stub);
    tell(stub);
}

void zr::tellReferencesTo(ZrDbStub* block)
{
    const auto* const record = ZrDbBlockTableRecord::cast(block ? block->slowObject() : nullptr);
    // Layouts are left out, as is a null block, which gives no record.
    if (const auto tell = zrdbEditorHooks().blockChanged; tell && record && !record->isLayout())
        tell(block);
}
