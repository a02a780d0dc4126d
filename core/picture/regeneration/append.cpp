/*
 * Adds objects to a block of the drawing, moves, reshapes and erases them. Additions of whole
 * objects run through one append(), which holds the object in a unique_ptr until the block has
 * taken it, so that a failure deletes it. AppendStream sits on top and remembers one whole object
 * between calls, to which vertices or attributes are added until the end mark comes. Erasing goes
 * through delent(), which also removes the object from the display, and entdel() adds the way
 * back.
 */
#include "regeneration/append.h"

#include <algorithm>
#include <utility>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbVertex.h"
#include "database/ZrDbVertexOwner.h"
#include "regeneration/message_names.h"
#include "regeneration/regenerate.h"
#include "regeneration/ZrScandr.h"
#include "viewports/layout_viewports.h"

namespace
{
ZrDbObjectId spaceBlock(int paper)
{
    return !curDwg ? ZrDbObjectId() : paper ? curDwg->paperSpaceId() : curDwg->modelSpaceId();
}

// Hands the status through, so that callers can report and return in one statement.
Zorv::ErrorStatus refuse(const ZrString& why, Zorv::ErrorStatus status)
{
    zrutPrintf(L"\n%s%s\n", why, rcCoreMsg(Message::NothingWasAdded));
    return status;
}

Zorv::ErrorStatus refuse(const ZrDbEntity& entity)
{
    return refuse(ZrString::format(rcCoreMsg(Message::EntityNotPossibleHere), entity.isA()->dxfName()),
                  Zorv::eWrongKind);
}

Zorv::ErrorStatus append(std::unique_ptr<ZrDbEntity> entity, ZrDbObjectId block, ZrDbStub** stub = nullptr)
{
    // The walk's current object is open for reading; it is let go before the block is opened for
    // writing.
    currentScandr().closeCurrentEntity();
    const ZrDbObjectPointer<ZrDbBlockTableRecord> owner(block, ZrDb::kForWrite);
    const Zorv::ErrorStatus status = owner ? owner->appendZrDbEntity(entity.get()) : owner.openStatus();
    if (status != Zorv::eOk)
        return refuse(zorvErrorStatusText(status), status);
    // Only a success writes to `stub`; after a failure the caller's value stays.
    if (stub)
        *stub = entity->objectId();
    // The drawing owns the object now, so the pointer has to let go of it before the end of the
    // scope would delete it.
    return entity.release()->close();
}

bool isPart(const ZrDbEntity& entity)
{
    return entity.isKindOf(ZrDbVertex::desc()) || entity.isKindOf(ZrDbAttribute::desc());
}

// The window on a sheet through which that sheet itself is seen.
bool isSheetViewport(const ZrDbObject* object)
{
    return isSheetItself(object) && activeHeader() && !activeHeader()->tilemode();
}

// For objects that aren't entities. It needs a current drawing, which entdel() has checked.
bool isIndispensable(const ZrDbObject& object)
{
    const ZrDbObjectId id = object.objectId();
    // The included list expands to one getter call per dictionary, so a dictionary added there is
    // protected here, too.
    const ZrDbObjectId known[] = {
        curDwg->namedObjectsDictionaryId(),
#define ZR_KNOWN_DICTIONARY(getter, key, type) curDwg->getter(),
#include "database/known_dictionaries.inc"
#undef ZR_KNOWN_DICTIONARY
    };
    const ZrDbObjectId owner = object.ownerId();
    // Besides the dictionaries themselves, symbol tables with their records and the entries of the
    // layout, plot settings and plot style dictionaries are kept.
    return std::ranges::find(known, id) != std::end(known) ||
           object.isKindOf(ZrDbSymbolTableRecord::desc()) || object.isKindOf(ZrDbSymbolTable::desc()) ||
           owner == curDwg->layoutDictionaryId() || owner == curDwg->plotSettingsDictionaryId() ||
           owner == curDwg->plotStyleNameDictionaryId();
}

// An id also counts as missing if its object can't be opened as a `Record`.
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

void setEntityDefaultProps(ZrDbEntity* entity)
{
    entity->setDatabaseDefaults(curDwg);
}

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
    return moveEntityTo(entity, spaceBlock(paper));
}

Zorv::ErrorStatus moveEntityTo(ZrDbStub* entity, ZrDbObjectId block)
{
    // Held open until the move is done; if it can't be opened for writing, nothing is moved.
    const ZrDbObjectPointer<ZrDbEntity> object(entity, ZrDb::kForWrite); // not on a locked layer
    return object ? zrdbMoveToSpace(entity, block) : object.openStatus();
}

// `shape` is only copied from and stays with the caller. A shape of the same class is copied into
// the old object; for another class, a clone takes over the old one's place.
bool reshape(ZrDbStub* entity, const ZrDbEntity& shape)
{
    ZrDbEntity* old = nullptr;
    if (zrdbOpenObject(old, entity, ZrDb::kForWrite) != Zorv::eOk)
        return false;
    Zorv::ErrorStatus status = old->copyFrom(&shape);
    if (status == Zorv::eNotThatClass) { // a construction line becomes a ray
        auto* const successor = ZrDbEntity::cast(shape.clone());
        status = old->handOverTo(successor);
        // This status says that the successor has taken over: the old object is then deleted
        // instead of closed, and the successor closed in its stead.
        if (status == Zorv::eDeleteOld) {
            delete old;
            successor->close();
            return true;
        }
        // The handover didn't ask for that, so the clone is still ours and the old object remains
        // to be closed below.
        delete successor;
    }
    old->close();
    return status == Zorv::eOk;
}

bool delent(ZrDbStub* entity)
{
    // As the current object it is open for reading, which would keep it from being opened for
    // writing.
    if (currentScandr().currentEntityId() == entity)
        currentScandr().closeCurrentEntity();
    const ZrDbObjectPointer<ZrDbEntity> object(entity, ZrDb::kForWrite);
    if (!object || isSheetViewport(object) || object->erase() != Zorv::eOk)
        return false;
    // Only after the erasing has worked; an object that stays in the drawing stays visible.
    undrawEntity(entity);
    return true;
}

bool entdel(ZrDbStub* stub)
{
    if (!stub || !curDwg)
        return false;
    const bool isEntity = stub->has(ZrDbStubFlag::Entity);
    if (isEntity && !stub->has(ZrDbStubFlag::HasGraphics))
        return false; // it lies in a block
    // A living entity takes the way that also clears the display. What goes on from here is an
    // erased entity, or an object of another kind in either state.
    if (isEntity && !stub->isErased())
        return delent(stub);
    const ZrDbObjectPointer<ZrDbObject> object(stub, ZrDb::kForWrite, true);
    // The argument flips the state: a living object gets erase(true), an erased one erase(false),
    // which brings it back.
    if (!object || (!isEntity && isIndispensable(*object)) || object->erase(!stub->isErased()) != Zorv::eOk)
        return false;
    // An entity that gets here has just come back, and its layer or linetype may be gone.
    if (isEntity)
        mendReferences(*ZrDbEntity::cast(object));
    return true;
}

// One by one

AppendStream& appendStream()
{
    static AppendStream noDocument;
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<AppendStream>() : noDocument;
}

Zorv::ErrorStatus AppendStream::appendZrDbEntity(ZrDbEntity* added, Follows follows)
{
    // Owned from the first line on, so each early return deletes the object.
    std::unique_ptr<ZrDbEntity> entity(added);
    if (!entity)
        return Zorv::eBadArgument;
    const bool isEnd = entity->isKindOf(ZrDbSequenceEnd::desc());
    // Parts and the end mark need a whole that was announced with Follows::Parts; without one they
    // are refused.
    if (isEnd || isPart(*entity)) {
        if (!m_whole)
            return refuse(*entity);
        if (isEnd)
            m_whole = nullptr; // it has its mark already
        return isEnd ? Zorv::eOk : appendPart(entity.release());
    }
    // A new whole object ends the one before. After a polyline, two vertices and then a line, the
    // polyline is erased for want of its end, and the line is added.
    checkComplexEntity();
    // `m_whole` is null at this point and is set only if the object got in, so the parts of one
    // that failed are refused as well.
    return append(std::move(entity), spaceBlock(workingInPaperSpace()),
                  follows == Follows::Parts ? &m_whole : nullptr);
}

Zorv::ErrorStatus AppendStream::appendPart(ZrDbEntity* added)
{
    std::unique_ptr<ZrDbEntity> part(added);
    // Opened anew for each part and closed on return, so the whole isn't open between two calls.
    const ZrDbObjectPointer<ZrDbEntity> whole(m_whole, ZrDb::kForWrite);
    if (!whole)
        return whole.openStatus();
    auto* const reference = ZrDbBlockReference::cast(whole);
    auto* const attribute = ZrDbAttribute::cast(part.get());
    // True if just one of them is null: references take attributes and nothing else, other objects
    // take anything but attributes. An attribute for a polyline is refused here, and so is a
    // vertex for a reference.
    if (!reference != !attribute)
        return refuse(*part);
    const Zorv::ErrorStatus status =
        reference ? reference->appendAttribute(attribute) : zr::appendVertex(whole, part.get());
    return status == Zorv::eOk ? part.release()->close() : refuse(*part);
}

bool AppendStream::checkComplexEntity()
{
    // Cleared before anything else, so the stream is ready for the next object even if the erasing
    // fails.
    ZrDbStub* const unfinished = std::exchange(m_whole, nullptr);
    if (!unfinished)
        return false;
    refuse(rcCoreMsg(Message::EndIsMissing), Zorv::eNothingThere);
    delent(unfinished);
    return true;
}
