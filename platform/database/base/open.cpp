/*
 * Opens and closes objects and keeps the rules between readers, writers and notifications. An
 * object in a drawing has up to 255 readers or one writer; opens for notify are counted apart and
 * may come on top. zrdbOpenObject() goes from id to stub to object, then the opener changes the
 * counters in the imp, and each successful open has to be matched by one close on the same thread,
 * whose count it raised. Objects without a stub aren't opened: they may be read and written
 * freely.
 */
#include <atomic>

#include "database/base/changes.h"
#include "database/follower_changes.h"
#include "database/open_count.h"
#include "database/open_objects.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbObjectReactor.h"

using Opener = ZrDbObjectOpener;

// Without the model here as well each open and each close would call a function to find it.
[[gnu::tls_model("initial-exec")]] constinit thread_local int zr::openObjects = 0;

int zr::openCount()
{
    return openObjects;
}

// A count and not a flag, so that one FollowerChanges may live inside another. While it isn't 0,
// locked layers don't hold back this thread.
static constinit thread_local int followerChanges = 0;

zr::FollowerChanges::FollowerChanges()
{
    ++followerChanges;
}
zr::FollowerChanges::~FollowerChanges()
{
    --followerChanges;
}

Zorv::ErrorStatus zrdbOpenObject(ZrDbObject*& object, ZrDbObjectId id, ZrDb::OpenMode mode, bool openErased,
                                 const ZrRxClass* aClass)
{
    // Set first, so the caller has null after any failure and can't go on with an earlier object.
    object = nullptr;
    if (id.isNull())
        return Zorv::eNullId;
    ZrDbStub* const stub = static_cast<ZrDbStub*>(id)->actual();
    // Refused even with openErased: that argument is about erased objects alone.
    if (stub->flags & (ZrDbStubFlag::Gone | ZrDbStubFlag::Undone))
        return Zorv::eGone;
    if (!openErased && (stub->flags & ZrDbStubFlag::Erased))
        return Zorv::eErased;
    ZrDbObject* const found = stub->slowObject();
    if (!found)
        return Zorv::eNotInDb;
    // Asked before opening, so a wrong class leaves nothing to be closed.
    if (aClass && !found->isKindOf(aClass))
        return Zorv::eNotThatClass;
    const Zorv::ErrorStatus status = Opener(found).open(mode, false);
    if (status == Zorv::eOk)
        object = found;
    return status;
}

Zorv::ErrorStatus zrdbOpenObject(ZrDbObject*& object, ZrDbObjectId id, ZrDb::OpenMode mode, bool openErased)
{
    return zrdbOpenObject(object, id, mode, openErased, nullptr);
}

Zorv::ErrorStatus zrdbOpenObjectOnLockedLayerForWrite(ZrDbObject*& object, ZrDbObjectId id, bool openErased)
{
    // Opening for read does all checks of id, erasure and existence; then it is exchanged for an
    // open for write that passes over the lock. If somebody else reads the object, the second open
    // fails and the first is already closed.
    Zorv::ErrorStatus status = zrdbOpenObject(object, id, ZrDb::kForRead, openErased);
    if (status != Zorv::eOk)
        return status;
    Opener opener(object);
    opener.close();
    status = opener.open(ZrDb::kForWrite, true);
    if (status != Zorv::eOk)
        object = nullptr;
    return status;
}

bool Opener::onLockedLayer() const
{
    const ZrDbStub* const stub = m_imp.m_stub;
    // The flag has to be asked before the cast below, since just entities have a layer. A quiet
    // drawing has no locked layers.
    if (!(stub->flags & ZrDbStubFlag::Entity) || stub->database()->isQuiet())
        return false;
    const ZrDbStub* const layer = static_cast<const ZrDbImpEntity&>(m_imp).layer;
    return layer && layer->has(ZrDbStubFlag::Locked) && !followerChanges;
}

// Several threads may read, as when they draw.
static std::uint8_t readersOf(std::uint8_t& count)
{
    // Atomic, because other threads may be counting at the same moment; relaxed, because nothing
    // but the number itself is wanted.
    return std::atomic_ref(count).load(std::memory_order_relaxed);
}

Zorv::ErrorStatus Opener::open(ZrDb::OpenMode mode, bool evenIfLocked)
{
    switch (mode) {
    case ZrDb::kForRead:
        if (m_imp.m_writer)
            return Zorv::eOpenForWrite;
        // The counter is a byte: a 256th reader would turn it back to 0, and the object would seem
        // closed.
        if (readersOf(m_imp.m_readers) == 255)
            return Zorv::eTooManyReaders;
        std::atomic_ref(m_imp.m_readers).fetch_add(1);
        break;
    case ZrDb::kForWrite:
        if (m_imp.m_writer)
            return Zorv::eOpenForWrite;
        // The caller's own open for read counts too; upgrade() is the way from there.
        if (m_imp.m_readers)
            return Zorv::eOpenForRead;
        if (!evenIfLocked && onLockedLayer())
            return Zorv::eOnLockedLayer;
        m_imp.m_writer = true;
        break;
    case ZrDb::kForNotify:
        if (m_imp.m_notifying || m_imp.m_notifyOpens == 255)
            return Zorv::eNotifying;
        ++m_imp.m_notifyOpens;
        break;
    default: return Zorv::eBadArgument;
    }
    ++zr::openObjects;
    return Zorv::eOk;
}

// Opens for notify lie inside the other ones, so they end first.
Zorv::ErrorStatus Opener::close()
{
    if (!m_imp.m_stub)
        return Zorv::eNotInDb;
    if (m_imp.m_notifyOpens) {
        --m_imp.m_notifyOpens;
    } else if (m_imp.m_writer) {
        // Taken before the change ends and handed on by value, so listeners get the id and needn't
        // ask the object.
        const ZrDbObjectId id = m_imp.m_stub;
        endChange();
        zr::tellListeners(m_object, [=](ZrDbObjectReactor& r) { r.objectClosed(id); });
    } else if (readersOf(m_imp.m_readers)) {
        std::atomic_ref(m_imp.m_readers).fetch_sub(1);
    } else {
        return Zorv::eNotApplicable;
    }
    // Matches the increment in open(). upgrade() and downgrade() don't count, as one open merely
    // becomes another kind.
    --zr::openObjects;
    return Zorv::eOk;
}

Zorv::ErrorStatus Opener::upgrade()
{
    if (!m_imp.m_stub || m_imp.m_writer)
        return Zorv::eOk;
    // The one reader has to be the caller. Two readers give eOpenForRead; none, as when open for
    // notify alone, gives eNotApplicable.
    if (m_imp.m_readers != 1)
        return m_imp.m_readers ? Zorv::eOpenForRead : Zorv::eNotApplicable;
    if (onLockedLayer())
        return Zorv::eOnLockedLayer;
    m_imp.m_readers = 0;
    m_imp.m_writer = true;
    return Zorv::eOk;
}

Zorv::ErrorStatus Opener::downgrade()
{
    if (!m_imp.m_stub || !m_imp.m_writer)
        return Zorv::eOk;
    // Ends the change as close() does, but objectClosed isn't sent, since the object stays open
    // for read.
    endChange();
    ++m_imp.m_readers;
    return Zorv::eOk;
}

// ZrDbObject: the same from outside

Zorv::ErrorStatus ZrDbObject::close()
{
    return Opener(this).close();
}
Zorv::ErrorStatus ZrDbObject::cancel()
{
    return Opener(this).cancel();
}
Zorv::ErrorStatus ZrDbObject::upgradeOpen()
{
    return Opener(this).upgrade();
}
Zorv::ErrorStatus ZrDbObject::downgradeOpen()
{
    return Opener(this).downgrade();
}

bool ZrDbObject::isReadEnabled() const
{
    return !m_imp->m_stub || m_imp->m_writer || m_imp->m_readers || m_imp->m_notifyOpens;
}
bool ZrDbObject::isWriteEnabled() const
{
    return !m_imp->m_stub || m_imp->m_writer;
}
bool ZrDbObject::isModified() const
{
    return m_imp->m_modified;
}
bool ZrDbObject::isNewObject() const
{
    return m_imp->m_new;
}

Zorv::ErrorStatus ZrDbObject::assertReadEnabled() const
{
    return isReadEnabled() ? Zorv::eOk : Zorv::eNotApplicable;
}

// To be called before the data changes, as the old state is kept here. autoUndo and recordModified
// work apart: erase() turns both off, a change of persistent reactors just the second.
Zorv::ErrorStatus ZrDbObject::assertWriteEnabled(bool autoUndo, bool recordModified)
{
    if (!m_imp->m_stub)
        return Zorv::eOk;
    if (!m_imp->m_writer)
        return Zorv::eNotForWrite;
    m_imp->m_asInFile = false;
    if (autoUndo)
        Opener(this).keepOldState(zr::Kept::All);
    // The change begins once per open for write; further calls find m_modified set.
    if (recordModified && !m_imp->m_modified)
        Opener(this).beginChange();
    return Zorv::eOk;
}

void ZrDbObject::disableUndoRecording(bool disable)
{
    m_imp->m_noUndo = disable;
}

bool ZrDbObject::isUndoRecordingForObjectAllowed() const
{
    return !m_imp->m_noUndo && m_imp->m_stub && m_imp->database()->isRecording();
}
