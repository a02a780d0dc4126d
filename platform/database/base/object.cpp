/*
 * Gives a database object its identity, ownership, erasing, filing, copying and listeners. An
 * object holds an imp; the imp holds a stub once the object is in a drawing, and Extras for what
 * few objects have: listeners, persistent reactors, extension dictionary, extended data,
 * annotation. needExtras() makes these on demand and dropEmptyExtras() gives them up again, so a
 * reference into them may not outlast such a call. A change asks assertWriteEnabled() first and
 * touches data after, and whoever alters reactors, extended data or scales calls
 * updateStubFlags(), because the stub repeats their presence in its flags.
 */
#include "database/ZrDbObject.h"

#include <algorithm>
#include <utility>

#include "database/annotative/annotation_data.h"
#include "database/base/changes.h"
#include "database/dimensions/own_values.h"
#include "database/entity/parts.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDwgUndoFiler.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbObjectReactor.h"
#include "database/ZrDbSymbolTable.h"

ZR_RX_CLASS(ZrDbObject, L"ZrGiDrawable", nullptr)
ZR_RX_CLASS(ZrDbObjectReactor, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrDbEntityReactor, L"ZrDbObjectReactor", nullptr)
ZR_RX_CLASS(ZrDbDatabaseReactor, L"ZrRxObject", nullptr)

ZrDbObject::ZrDbObject(ZrDbImpObject* imp) : m_imp(imp) {}

ZrDbObject::~ZrDbObject()
{
    // The list of listeners is in the imp's extras, so they hear goodbye before the imp is
    // deleted.
    zr::tellListeners(this, [this](ZrDbObjectReactor& r) { r.goodbye(this); });
    delete m_imp;
}

ZrDbObjectId ZrDbObject::objectId() const
{
    return m_imp->stub();
}
ZrDbObjectId ZrDbObject::ownerId() const
{
    // Without a stub there is no owner either: null comes back for an object outside a drawing.
    return m_imp->stub() ? m_imp->stub()->owner : nullptr;
}
bool ZrDbObject::isPersistent() const
{
    return m_imp->stub();
}
bool ZrDbObject::isErased() const
{
    return m_imp->stub() && m_imp->stub()->isErased();
}

ZrDbDatabase* ZrDbObject::database() const
{
    return m_imp->stub() ? m_imp->stub()->database()->database() : nullptr;
}

ZrDbHandle ZrDbObject::getZrDbHandle() const
{
    return objectId().handle();
}

Zorv::ErrorStatus ZrDbObject::setOwnerId(ZrDbObjectId owner)
{
    if (!m_imp->stub())
        return Zorv::eNotInDb;
    // False leaves out keeping the whole old state for undo; the object must still be open for
    // write.
    if (const Zorv::ErrorStatus status = assertWriteEnabled(false); status != Zorv::eOk)
        return status;
    m_imp->stub()->owner = owner;
    return Zorv::eOk;
}

// Puts the successor where this object was: same stub, so same id, handle and owner. The successor
// must not have a stub yet. Success is eDeleteOld, not eOk: this object has lost its stub and the
// caller has to delete it.
Zorv::ErrorStatus ZrDbObject::handOverTo(ZrDbObject* successor, bool keepXData, bool keepExtDict)
{
    // Fetched before takePlaceOf(), which leaves this imp with the successor's null stub.
    ZrDbStub* const stub = m_imp->stub();
    if (!stub)
        return Zorv::eNotInDb;
    if (!successor)
        return Zorv::eNullObject;
    if (successor->m_imp->stub())
        return Zorv::eAlreadyInDb;
    if (const Zorv::ErrorStatus status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    const ZrDbEntity* const entity = ZrDbEntity::cast(this);
    if (zr::Parts* const parts = entity ? entity->impEntity()->parts() : nullptr)
        parts->clear(); // before their owner is another one
    successor->m_imp->takePlaceOf(*m_imp);
    stub->object = successor;
    // The class may be another one, so the index is looked up anew in the drawing's table of
    // classes.
    stub->classIndex = stub->database()->classIndex(successor->isA());
    // These are the extras of the old object, swapped over with its listeners and persistent
    // reactors. Extended data and dictionary go along unless the caller declines them.
    if (ZrDbImpObject::Extras* const extras = successor->m_imp->m_extras) {
        if (!keepXData)
            extras->xdata.clear();
        if (!keepExtDict)
            extras->extensionDictionary = {};
        successor->m_imp->dropEmptyExtras();
    }
    // Comes after the clearing above, or the stub would still claim extended data that was just
    // dropped.
    successor->m_imp->updateStubFlags();
    ZrDbEntity* const follower = ZrDbEntity::cast(successor);
    // Parts enter the drawing last, when the successor already has its stub.
    if (zr::Parts* const parts = follower ? follower->impEntity()->parts() : nullptr)
        parts->enterDrawing(follower);
    return Zorv::eDeleteOld;
}

Zorv::ErrorStatus ZrDbObject::erase(bool erasing)
{
    if (!m_imp->stub())
        return Zorv::eNotInDb;
    // Erasing twice gives eErased; bringing back what isn't erased gives eNotApplicable.
    if (erasing == isErased())
        return erasing ? Zorv::eErased : Zorv::eNotApplicable;
    // The flag is tested first, so entities are spared the walk up their classes.
    if (erasing && !(m_imp->stub()->flags & ZrDbStubFlag::Entity) && isKindOf(ZrDbSymbolTable::desc()))
        return Zorv::eNotApplicable; // no drawing can do without; damaged files name them in the wrong place
    // This checks for write access and no more; keeping the old state and marking the change are
    // both turned off here, and the opener's erase() does the work.
    if (const Zorv::ErrorStatus status = assertWriteEnabled(false, false); status != Zorv::eOk)
        return status;
    ZrDbObjectOpener(this).erase(erasing);
    return Zorv::eOk;
}

// Filing. Most objects have nothing of their own here, and that takes one byte.

namespace
{
// Bits of the leading byte, so they are part of the format. An object with reactors and extended
// data writes 1 | 4 = 5, one without extras writes 0.
constexpr std::uint8_t hasReactors = 1, hasExtensions = 2, hasXData = 4, hasAnnotation = 8;
}

// Writes the byte of parts, then each part that it names, then the fields of the class. dwgIn()
// reads in this same order, so a change here needs its counterpart there.
void ZrDbObject::dwgOut(ZrDbDwgFiler* filer) const
{
    const ZrDbImpObject::Extras* const extras = m_imp->extras();
    std::uint8_t parts = 0;
    if (extras)
        parts = static_cast<std::uint8_t>((extras->persistentReactors.isEmpty() ? 0 : hasReactors) |
                                          (extras->extensionDictionary.isNull() ? 0 : hasExtensions) |
                                          (extras->xdata.empty() ? 0 : hasXData) |
                                          (extras->annotation ? hasAnnotation : 0));
    filer->writeByte(parts);
    if (parts & hasReactors) {
        filer->writeUInt(static_cast<std::uint64_t>(extras->persistentReactors.length()));
        for (const ZrDbObjectId reactor : extras->persistentReactors)
            filer->writeSoftPointerId(reactor);
    }
    if (parts & hasExtensions)
        filer->writeHardOwnershipId(extras->extensionDictionary);
    if (parts & hasXData) {
        filer->writeUInt(extras->xdata.size());
        filer->writeBytes(extras->xdata.data(), extras->xdata.size());
    }
    if (parts & hasAnnotation)
        extras->annotation->out(*filer);
    dwgOutFields(filer);
}

Zorv::ErrorStatus ZrDbObject::dwgIn(ZrDbDwgFiler* filer)
{
    const std::uint8_t parts = filer->readByte();
    // Existing extras are taken up even if the byte is 0: what the object had before must go,
    // since reading replaces it. The listeners are left as they are, for they aren't filed.
    if (ZrDbImpObject::Extras* const extras = parts || m_imp->extras() ? &m_imp->needExtras() : nullptr) {
        extras->persistentReactors.clear();
        extras->extensionDictionary = {};
        extras->xdata.clear();
        // The count comes from the data and may be wrong, so the loop also ends as soon as the
        // filer reports an error.
        for (std::uint64_t left = parts & hasReactors ? filer->readUInt() : 0;
             left && filer->filerStatus() == Zorv::eOk; --left)
            if (const ZrDbObjectId watcher = filer->readSoftPointerId();
                !watcher.isNull()) // erased before saving
                extras->persistentReactors.append(watcher);
        if (parts & hasExtensions)
            extras->extensionDictionary = filer->readHardOwnershipId();
        if (const std::uint64_t size = parts & hasXData ? filer->readUInt() : 0) {
            // Compared before resize(), so a damaged length can't ask for more memory than there
            // are bytes to read. With 10 bytes left and a size of 5000 the status becomes
            // eUnreadable and the data stays empty.
            if (size > filer->bytesLeft())
                filer->setFilerStatus(Zorv::eUnreadable);
            extras->xdata.resize(filer->filerStatus() == Zorv::eOk ? size : 0);
            filer->readBytes(extras->xdata.data(), extras->xdata.size());
        }
        extras->annotation.reset();
        if (parts & hasAnnotation) {
            extras->annotation = std::make_unique<zr::AnnotationData>();
            extras->annotation->in(*filer);
        }
        // Flags are derived while the extras are in place; updateStubFlags() copes with none, but
        // dropEmptyExtras() may delete what `extras` points to, so it comes last.
        m_imp->updateStubFlags();
        m_imp->dropEmptyExtras();
    }
    return dwgInFields(filer);
}

// The copy belongs to the caller and is in no drawing. Null means that the class can't be created
// or that its fields couldn't be copied; a half-made copy is deleted.
ZrRxObject* ZrDbObject::clone() const
{
    ZrRxObject* const copy = isA()->create();
    if (copy && copy->copyFrom(this) == Zorv::eOk)
        return copy;
    delete copy;
    return nullptr;
}

// Copies by filing: the source writes its fields into a filer in memory and this object reads them
// back. Identity, owner, reactors and extension dictionary stay this object's own, as they aren't
// among the fields.
Zorv::ErrorStatus ZrDbObject::copyFrom(const ZrRxObject* other)
{
    const ZrDbObject* const source = cast(other);
    // The class must be exactly the same, since a derived one would write fields that this one
    // doesn't read.
    if (!source || source->isA() != isA())
        return Zorv::eNotThatClass;
    if (const Zorv::ErrorStatus status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    ZrDbDwgUndoFiler filer(ZrDbDwgFiler::kCopy);
    // Writing comes before any change to this object, and rewind() turns the same filer round for
    // reading.
    filer.beginWriting();
    source->dwgOutFields(&filer);
    ZrDbEntity* const entity = ZrDbEntity::cast(this);
    zr::Parts* const parts = entity ? entity->impEntity()->parts() : nullptr;
    if (parts && m_imp->stub())
        parts->clear(); // the other one's come in their place
    filer.rewind();
    zr::setAnnotation(*this, zr::annotationOf(*source)); // its fields mean what they do at that scale
    const Zorv::ErrorStatus status = dwgInFields(&filer);
    // Own values and parts follow only if the fields could be read; otherwise the status goes back
    // without them.
    if (entity && status == Zorv::eOk)
        zr::copyOwnValues(*ZrDbEntity::cast(source), *entity); // other extended data is the object's alone
    if (parts && status == Zorv::eOk)
        parts->copyFrom(entity, *ZrDbEntity::cast(source)->impEntity()->parts());
    return status;
}

// Listeners

void ZrDbObject::addReactor(ZrDbObjectReactor* reactor) const
{
    auto& listeners = m_imp->needExtras().listeners;
    // A listener is entered once, however often it is added, so one removal is enough. Null is
    // ignored.
    if (reactor && std::find(listeners.begin(), listeners.end(), reactor) == listeners.end())
        listeners.push_back(reactor);
}

void ZrDbObject::removeReactor(ZrDbObjectReactor* reactor) const
{
    // Asked first, or removing from an object without extras would create them.
    if (m_imp->extras()) {
        std::erase(m_imp->needExtras().listeners, reactor);
        m_imp->dropEmptyExtras();
    }
}

Zorv::ErrorStatus ZrDbObject::addReactor(ZrDbObjectId id, ZrDbObjectReactor* reactor)
{
    ZrDbObject* const object = id.isNull() ? nullptr : static_cast<ZrDbStub*>(id)->slowObject();
    if (!object)
        return Zorv::eNullId;
    object->addReactor(reactor);
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbObject::removeReactor(ZrDbObjectId id, ZrDbObjectReactor* reactor)
{
    const ZrDbStub* const stub = id;
    // Listeners live with the object in memory. If that isn't loaded there can be none, and it
    // isn't fetched just to find that out.
    if (!stub || !stub->actual()->has(ZrDbStubFlag::Loaded))
        return Zorv::eNoReactor;
    stub->actual()->object->removeReactor(reactor);
    return Zorv::eOk;
}

// Who watches an object changes neither its looks nor its meaning: it isn't drawn anew, and nobody is told.
static Zorv::ErrorStatus beginQuietChange(ZrDbObject& object)
{
    // The old state is kept for undo, but beginChange() is left out, so the drawing has to be
    // marked as modified here.
    const Zorv::ErrorStatus status = object.assertWriteEnabled(true, false);
    constexpr int entities = 1, others = 2;
    ZrDbDatabase* const drawing = status == Zorv::eOk ? object.database() : nullptr;
    if (drawing && !drawing->imp()->isQuiet())
        drawing->imp()->setModified(object.isKindOf(ZrDbEntity::desc()) ? entities : others);
    return status;
}

Zorv::ErrorStatus ZrDbObject::addPersistentReactor(ZrDbObjectId reactor)
{
    // Refused before write access is asked for, so a duplicate leaves no undo state behind.
    if (hasPersistentReactor(reactor))
        return Zorv::eReactorThere;
    if (const Zorv::ErrorStatus status = beginQuietChange(*this); status != Zorv::eOk)
        return status;
    m_imp->needExtras().persistentReactors.append(reactor);
    // HasReactors has to follow the first one added and the last one removed.
    m_imp->updateStubFlags();
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbObject::removePersistentReactor(ZrDbObjectId reactor)
{
    if (!hasPersistentReactor(reactor))
        return Zorv::eNoReactor;
    if (const Zorv::ErrorStatus status = beginQuietChange(*this); status != Zorv::eOk)
        return status;
    m_imp->needExtras().persistentReactors.removeFirst(reactor);
    m_imp->updateStubFlags();
    return Zorv::eOk;
}

bool ZrDbObject::hasPersistentReactor(ZrDbObjectId reactor) const
{
    return reactors().contains(reactor);
}

const ZrDbObjectIdArray& ZrDbObject::reactors() const
{
    // Returned by reference for objects without extras, so it has to outlive the call. The other
    // array lasts just as long as the extras do.
    static const ZrDbObjectIdArray none;
    return m_imp->extras() ? m_imp->extras()->persistentReactors : none;
}

// The data behind

ZrDbImpObject::~ZrDbImpObject()
{
    delete m_extras;
}

ZrDbImpObject::Extras::Extras() = default;
ZrDbImpObject::Extras::~Extras() = default;

// `before` isn't counted here; dropEmptyExtras() clears it ahead of asking.
bool ZrDbImpObject::Extras::isEmpty() const
{
    return listeners.empty() && persistentReactors.isEmpty() && extensionDictionary.isNull() &&
           xdata.empty() && !annotation;
}

double ZrDbImpObject::annotationFactor() const
{
    // 1 leaves sizes as they are when multiplied.
    return m_extras && m_extras->annotation ? m_extras->annotation->factor : 1;
}

ZrDbImpObject::Extras& ZrDbImpObject::needExtras()
{
    if (!m_extras)
        m_extras = new Extras;
    return *m_extras;
}

void ZrDbImpObject::dropEmptyExtras()
{
    // While m_keptIn is set the extras stay even if they are empty, so callers can't rely on their
    // being gone.
    if (!m_extras || m_keptIn)
        return; // an open change may have its old state there
    m_extras->before.clear();
    if (m_extras->isEmpty()) {
        delete m_extras;
        m_extras = nullptr;
    }
}

// Stub and extras are swapped, so neither is lost or owned twice. The state of being open is
// copied: the successor is open just as the old one was and must be closed in its stead. close()
// on the old one then gives eNotInDb and leaves the count of open objects alone.
void ZrDbImpObject::takePlaceOf(ZrDbImpObject& old)
{
    std::swap(m_stub, old.m_stub);
    std::swap(m_extras, old.m_extras);
    m_readers = old.m_readers;
    m_notifyOpens = old.m_notifyOpens;
    m_writer = old.m_writer;
    m_new = old.m_new;
    m_modified = old.m_modified;
    m_keptIn = old.m_keptIn;
}

void ZrDbImpObject::updateStubFlags()
{
    if (!m_stub)
        return;
    // All three are cleared and set again from the extras, so it doesn't matter which of them
    // changed. An annotation without contexts doesn't count as having scales.
    m_stub->flags &= ~(ZrDbStubFlag::HasReactors | ZrDbStubFlag::HasXData | ZrDbStubFlag::HasScales);
    if (m_extras && !m_extras->persistentReactors.isEmpty())
        m_stub->flags |= ZrDbStubFlag::HasReactors;
    if (m_extras && !m_extras->xdata.empty())
        m_stub->flags |= ZrDbStubFlag::HasXData;
    if (m_extras && m_extras->annotation && !m_extras->annotation->contexts.empty())
        m_stub->flags |= ZrDbStubFlag::HasScales;
}
