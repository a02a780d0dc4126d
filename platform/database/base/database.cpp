/*
 * Keeps a drawing's objects and answers questions about it, with thin public methods in front of
 * an implementation object that owns the objects, their stubs and the map from handles to stubs.
 * An object enters through add, which finds or reserves the stub for its handle, attaches the
 * object, and then announces it to undo and the reactors. Quiet mode ends the announcement early,
 * so bulk building and teardown stay out of both. Each implementation also lists itself in a
 * process-wide register under a mutex, through which the runtime can ask whether objects of a
 * class are still in a drawing.
 */
#include "database/ZrDbDatabase.h"

#include <algorithm>
#include <mutex>

#include "database/assoc/action_data.h"
#include "database/base/changes.h"
#include "database/base/default_drawing.h"

#include "database/file/source.h"
#include "database/presence.h"
#include "database/symbol_records.h"
#include "database/symbol_tables.h"
#include "database/undo/object_records.h"
#include "database/xref/references.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbEventImp.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpUndoController.h"
#include "database/ZrDbLayerStateManager.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbObjectReactor.h"
#include "runtime/hooks.h"

ZR_RX_CLASS(ZrDbDatabase, L"ZrRxObject", nullptr)

ZrDbDatabase::ZrDbDatabase(bool buildDefaultDrawing, bool noDocument)
    : m_imp(std::make_unique<ZrDbImpDatabase>(this, noDocument))
{
    // Runs before the notice below, so reactors to it meet a drawing that already has its tables
    // and styles, if these were asked for.
    if (buildDefaultDrawing)
        zr::buildDefaultDrawing(*this);
    ZrDbEventImp::zrDbEventObj()->sendDatabaseConstructed(this);
}

ZrDbDatabase::~ZrDbDatabase()
{
    // Both notices go out while m_imp is still whole, as members are destroyed only after this
    // body. Reactors can therefore still look into the drawing.
    ZrDbEventImp::zrDbEventObj()->sendDatabaseToBeDestroyed(this);
    m_imp->notify([this](ZrDbDatabaseReactor& r) { r.goodbye(this); });
    // Otherwise the host would go on handing out a pointer to a destroyed database, for example to
    // zrdbPostToDb.
    if (ZrDbHostApplicationServices* const host = zrdbHostApplicationServices();
        host->workingDatabase() == this)
        host->setWorkingDatabase(nullptr);
}

// With createIfMissing an unknown handle gets a stub that has no object yet, so eOk promises an
// id, not that an object stands behind it. On failure the id is null.
Zorv::ErrorStatus ZrDbDatabase::getZrDbObjectId(ZrDbObjectId& id, bool createIfMissing,
                                                const ZrDbHandle& handle) const
{
    id = {};
    if (handle.isNull())
        return Zorv::eBadArgument;
    id = createIfMissing ? m_imp->findOrReserve(handle.value()) : m_imp->find(handle.value());
    return id.isNull() ? Zorv::eNotInDb : Zorv::eOk;
}

Zorv::ErrorStatus ZrDbDatabase::addZrDbObject(ZrDbObject* object)
{
    return m_imp->add(object, nullptr);
}

Zorv::ErrorStatus ZrDbDatabase::addZrDbObject(ZrDbObjectId& id, ZrDbObject* object)
{
    const Zorv::ErrorStatus status = addZrDbObject(object);
    // Written on failure too, as null, so the caller isn't left with an id from before.
    id = status == Zorv::eOk ? object->objectId() : ZrDbObjectId();
    return status;
}

long long ZrDbDatabase::approxNumObjects() const
{
    return static_cast<long long>(m_imp->objectCount());
}
ZrDbHandle ZrDbDatabase::handseed() const
{
    return ZrDbHandle(m_imp->handseed());
}
ZrDbObjectId ZrDbDatabase::tableId(SymbolKind kind) const
{
    return m_imp->table(kind);
}
ZrDbObjectId ZrDbDatabase::modelSpaceId() const
{
    return m_imp->modelSpace;
}
ZrDbObjectId ZrDbDatabase::paperSpaceId() const
{
    return m_imp->sheetInUse();
}
ZrDbObjectId ZrDbDatabase::currentSpaceId() const
{
    return tilemode() ? modelSpaceId() : paperSpaceId();
}
ZrDbObjectId ZrDbDatabase::layerZero() const
{
    return m_imp->layerZero;
}
ZrDbObjectId ZrDbDatabase::namedObjectsDictionaryId() const
{
    return m_imp->namedObjectsDictionary;
}
#define ZR_KNOWN_DICTIONARY(getter, key, Class)                                                              \
    ZrDbObjectId ZrDbDatabase::getter() const                                                                \
    {                                                                                                        \
        return m_imp->getter;                                                                                \
    }
#include "database/known_dictionaries.inc"
#undef ZR_KNOWN_DICTIONARY

Zorv::ErrorStatus ZrDbDatabase::registerApp(const wchar_t* name)
{
    const ZrDbObjectPointer<ZrDbRegAppTable> programs(tableId(SymbolKind::Application), ZrDb::kForWrite);
    // A name that is already registered counts as success: the table did open, so openStatus is
    // eOk. If it didn't open, the same line returns the reason.
    if (!programs || programs->has(name))
        return programs.openStatus();
    auto program = std::make_unique<ZrDbRegAppTableRecord>();
    Zorv::ErrorStatus status = program->setName(name);
    if (status == Zorv::eOk)
        status = programs->add(program.get());
    // After a successful add the table owns the record, so it is let go and only closed. On
    // failure it still belongs to the unique_ptr, which deletes it.
    return status == Zorv::eOk ? program.release()->close() : status;
}

ZrDbObjectId ZrDbDatabase::byLayerLinetype() const
{
    return m_imp->linetypeByLayer;
}
ZrDbObjectId ZrDbDatabase::byBlockLinetype() const
{
    return m_imp->linetypeByBlock;
}
ZrDbObjectId ZrDbDatabase::continuousLinetype() const
{
    return m_imp->linetypeContinuous;
}

Zorv::ErrorStatus ZrDbDatabase::openTable(ZrDbSymbolTable*& table, SymbolKind kind, ZrDb::OpenMode mode) const
{
    return zrdbOpenObject(table, tableId(kind), mode);
}

ZrDbLayerStateManager* ZrDbDatabase::getLayerStateManager() const
{
    // Made at the first call and kept by the implementation; callers only borrow the pointer.
    if (!m_imp->layerStates)
        m_imp->layerStates = std::make_unique<ZrDbLayerStateManager>(m_imp->database());
    return m_imp->layerStates.get();
}

const ZrString& ZrDbDatabase::comments() const
{
    return m_imp->comments;
}
void ZrDbDatabase::setComments(const wchar_t* text)
{
    m_imp->comments = text;
}

const std::string& ZrDbDatabase::thumbnail() const
{
    return m_imp->thumbnail;
}
void ZrDbDatabase::setThumbnail(std::string png)
{
    m_imp->thumbnail = std::move(png);
}

bool ZrDbDatabase::isValidLineWeight(int weight)
{
    return zrgiIsValidLineWeight(weight);
}
ZrDb::LineWeight ZrDbDatabase::getNearestLineWeight(int hundredths)
{
    return zrgiNearestLineWeight(hundredths);
}
void ZrDbDatabase::disableUndoRecording(bool disable)
{
    m_imp->disableUndoRecording(disable);
}
bool ZrDbDatabase::undoRecording() const
{
    return m_imp->isRecording();
}
void ZrDbDatabase::addReactor(ZrDbDatabaseReactor* reactor) const
{
    m_imp->addReactor(reactor);
}
void ZrDbDatabase::removeReactor(ZrDbDatabaseReactor* reactor) const
{
    m_imp->removeReactor(reactor);
}

// Appends the entity to the current space of the given database, or of the host's working database
// if none is given. On failure the entity isn't closed here, whatever close says, so the caller
// still has to deal with it.
Zorv::ErrorStatus zrdbPostToDb(ZrDbEntity* entity, ZrDbDatabase* database, bool close, ZrDbObjectId* id)
{
    if (id)
        *id = {};
    if (!entity)
        return Zorv::eNullObject;
    if (!database)
        database = zrdbHostApplicationServices()->workingDatabase();
    if (!database)
        return Zorv::eNoDatabase;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> space(database->currentSpaceId(), ZrDb::kForWrite);
    if (space.openStatus() != Zorv::eOk)
        return space.openStatus();
    const Zorv::ErrorStatus status = space->appendZrDbEntity(entity);
    if (status != Zorv::eOk)
        return status;
    // Must come before the close, after which the entity pointer may no longer be used.
    if (id)
        *id = entity->objectId();
    return close ? entity->close() : Zorv::eOk;
}

// The inside

namespace
{
// The query below holds the mutex for its whole walk. A drawing being destroyed waits at its own
// erase until then, so its objects can't vanish under the walk.
struct LivingDrawings {
    std::mutex mutex;
    std::vector<ZrDbImpDatabase*> drawings;
};

LivingDrawings& living()
{
    static auto& all = *new LivingDrawings; // outlives all drawings
    return all;
}

// Stubs without an object in memory don't count. The lambda can't stop forEach, so after the first
// hit it merely passes over the remaining stubs.
bool hasObjectsOf(ZrDbImpDatabase& drawing, const ZrRxClass* kind)
{
    bool has = false;
    drawing.stubs().forEach([&](ZrDbStub& stub) {
        const ZrDbObject* const object = has ? nullptr : stub.objectInMemory();
        has = has || (object && object->isKindOf(kind));
    });
    return has;
}

// The constant exists for its initialiser, which installs the hook while this file's statics are
// set up. Nothing reads the value.
[[maybe_unused]] const bool isAsked = [] {
    zrrxHooks().isInDrawings = [](const ZrRxClass* kind) {
        const std::lock_guard lock(living().mutex);
        return std::ranges::any_of(living().drawings,
                                   [kind](ZrDbImpDatabase* drawing) { return hasObjectsOf(*drawing, kind); });
    };
    return true;
}();
} // namespace

ZrDbImpDatabase::ZrDbImpDatabase(ZrDbDatabase* database, bool noDocument)
    : contexts(database), m_database(database), m_header(this), m_stubs(this),
      m_source(std::make_unique<zr::DrawingSource>()), m_references(std::make_unique<zr::References>())
{
    {
        // Done in the body, when all members exist, because another thread may ask about this
        // drawing as soon as it is listed.
        const std::lock_guard lock(living().mutex);
        living().drawings.push_back(this);
    }
    // Without a controller isRecording stays false, so such a drawing writes no undo until one is
    // set.
    if (!noDocument)
        setUndoController(zrdbHostApplicationServices()->defaultUndoController());
}

ZrDbImpDatabase::~ZrDbImpDatabase()
{
    {
        // Leaving the list comes first: from here on no query can walk stubs whose objects are
        // about to be deleted.
        const std::lock_guard lock(living().mutex);
        std::erase(living().drawings, this);
    }
    setUndoController(nullptr);
    m_references.reset();
    deleteObjects();
}

// Deletes the objects but keeps their stubs, marked Gone, so an id still held somewhere leads to a
// stub and not to freed memory for as long as the stubs last.
void ZrDbImpDatabase::deleteObjects()
{
    // Not lowered again here, so isRecording is false from now on and deleting objects can't be
    // recorded.
    ++m_quiet;
    m_stubs.forEach([](ZrDbStub& stub) {
        // The pointer is followed only under the Loaded flag, as in beginEpoch.
        if (stub.flags & ZrDbStubFlag::Loaded)
            delete stub.object;
        stub.object = nullptr;
        stub.flags = ZrDbStubFlag::Gone;
    });
    zr::notePresenceChange();
    *m_source = {};
}

void ZrDbImpDatabase::setUndoController(ZrDbImpUndoController* controller)
{
    // Leaving the old controller before joining the new one keeps the drawing registered with one
    // at most. Null just detaches it.
    if (m_undo)
        m_undo->removeDatabase(this);
    m_undo = controller;
    if (m_undo)
        m_undo->addDatabase(this);
}

bool ZrDbImpDatabase::isRecording() const
{
    // Quiet mode and the drawing's own switches stop recording without touching the controller,
    // which other drawings may share.
    return m_undo && m_keepsUndo && !m_undoOff && !m_quiet && m_undo->isRecording();
}

void ZrDbImpDatabase::beginEpoch()
{
    // Usually this is all. When the counter overflows it gives 0, the return is passed by and
    // counting starts again at 1, so 0 is never left as the current epoch. An object that
    // remembered epoch 1 from the first round would then seem up to date, hence the walk below.
    if (++m_epoch)
        return;
    m_epoch = 1;
    m_stubs.forEach([](const ZrDbStub& stub) { // numbers are used again: nobody may still hold one
        if (stub.flags & ZrDbStubFlag::Loaded)
            stub.object->imp()->forgetEpoch();
    });
}

void ZrDbImpDatabase::setModified(int dbmodBits)
{
    if (m_undo)
        m_undo->setDbMod(dbmodBits);
}

// Puts an object that is in no drawing yet under the given handle, or under the next free one for
// 0. If m_nextHandle is 42, handle 0 yields the stub 42 and raises the seed to 43. A stub reserved
// earlier gets its object here, so ids handed out for it before stay right. A stub that has an
// object already, loaded or still in the file, is refused.
Zorv::ErrorStatus ZrDbImpDatabase::add(ZrDbObject* object, ZrDbStub* owner, std::uint64_t handle)
{
    if (!object)
        return Zorv::eNullObject;
    if (object->imp()->stub())
        return Zorv::eAlreadyInDb;
    ZrDbStub* const stub = findOrReserve(handle ? handle : m_nextHandle);
    if (stub->flags & (ZrDbStubFlag::Loaded | ZrDbStubFlag::InFile))
        return Zorv::eHandleInUse;
    attach(stub, object);
    stub->owner = owner;
    stub->classIndex = classIndex(object->isA());
    object->imp()->updateStubFlags();
    // Comes last, so the undo record and the reactors find the stub with its owner, class and
    // flags in place.
    announce(stub);
    return Zorv::eOk;
}

void ZrDbImpDatabase::announce(ZrDbStub* stub)
{
    const ZrDbObject* const object = stub->object;
    // Done in quiet mode too; only undo, the modified mark and the notice are left out then.
    ZrDbObjectOpener(stub->object).markNew(stub);
    if (m_quiet)
        return;
    if (isRecording())
        zr::writeCreationRecord(*m_undo, stub, false);
    setModified(stub->flags & ZrDbStubFlag::Entity ? 1 : 2);
    notify([=, this](ZrDbDatabaseReactor& r) { r.objectAppended(m_database, object); });
}

// The stub keeps its handle and its place in the map. Clearing Loaded keeps a later walk, such as
// deleteObjects, from deleting the object again.
void ZrDbImpDatabase::discard(ZrDbStub* stub)
{
    delete stub->objectInMemory();
    stub->object = nullptr;
    stub->flags = (stub->flags & ~ZrDbStubFlag::Loaded) | ZrDbStubFlag::Gone;
    zr::notePresenceChange();
}

ZrDbStub* ZrDbImpDatabase::findOrReserve(std::uint64_t handle)
{
    // A reference into the map, so assigning to it below also enters the new stub. Nothing between
    // may add to m_handles, or the reference could go stale.
    ZrDbStub*& stub = m_handles.place(handle);
    if (stub)
        return stub;
    stub = m_stubs.newStub();
    stub->handle = handle;
    setHandseed(handle + 1);
    return stub;
}

void ZrDbImpDatabase::expectObjects(std::size_t count)
{
    // The map is told the total, the stub store only what is to come: with 500 stubs and 200
    // expected, that is 700 and 200.
    m_handles.reserve(m_stubs.count() + count);
    m_stubs.expect(count);
}

// Lists a stub made elsewhere under its own handle. False means the handle was taken: the earlier
// stub stays and this one isn't listed.
bool ZrDbImpDatabase::enter(ZrDbStub* stub)
{
    ZrDbStub*& place = m_handles.place(stub->handle);
    if (place)
        return false;
    place = stub;
    setHandseed(stub->handle + 1);
    return true;
}

void ZrDbImpDatabase::setHandseed(std::uint64_t handle)
{
    // The seed only rises, so it stays above each handle entered and a number given out
    // automatically can't meet a used one. With the seed at 43, handle 100 moves it to 101, while
    // handle 10 leaves it alone.
    m_nextHandle = std::max(m_nextHandle, handle);
}

// Changes the object behind a stub while the stub, and with it the handle and all ids, stays the
// same. The old object goes last because the new one first takes over from it.
void ZrDbImpDatabase::replaceObject(ZrDbStub* stub, ZrDbObject* object)
{
    ZrDbObject* const old = stub->object;
    object->imp()->takePlaceOf(*old->imp());
    stub->object = object;
    stub->classIndex = classIndex(object->isA());
    delete old;
}

void ZrDbImpDatabase::attach(ZrDbStub* stub, ZrDbObject* object)
{
    object->imp()->m_stub = stub;
    stub->object = object;
    // Going from InFile to Loaded says that the object no longer has to come from the file.
    stub->flags = (stub->flags & ~ZrDbStubFlag::InFile) | ZrDbStubFlag::Loaded;
    if (object->isKindOf(ZrDbEntity::desc()))
        stub->flags |= ZrDbStubFlag::Entity;
}

void ZrDbImpDatabase::buildFromFile(const ZrDbStub* stub)
{
    // Objects are built by the run, not singly: the stub only tells which run it belongs to.
    zr::buildRun(*this, m_source->runs[stub->run]);
}

ZrDbObjectId ZrDbImpDatabase::sheetInUse() const
{
    const ZrDbObjectId chosen = m_header.sheetInUse();
    return chosen.isErased() ? paperSpace : chosen;
}

// The cache holds for one value of m_changes and is emptied at the first call after a change.
// Callers should ask again rather than keep the reference, which would go on showing old extents.
std::unordered_map<const ZrDbStub*, ZrDbImpDatabase::BlockExtents>& ZrDbImpDatabase::blockExtents()
{
    if (m_extentsAreOf != m_changes)
        m_blockExtents.clear();
    m_extentsAreOf = m_changes;
    return m_blockExtents;
}

void ZrDbImpDatabase::setLocked(ZrDbStub& layer, bool isLocked)
{
    // The flag is flipped and the count moved only on a real change. Locking a layer twice thus
    // adds 1 to m_lockedLayers, not 2.
    if (static_cast<bool>(layer.flags & ZrDbStubFlag::Locked) == isLocked)
        return;
    layer.flags ^= ZrDbStubFlag::Locked;
    m_lockedLayers += isLocked ? 1 : -1;
}

void ZrDbImpDatabase::needGraphics(ZrDbStub* stub, bool countsInSequence)
{
    if (stub->graphics)
        return;
    // A sequence number is taken only if the stub counts; others get 0 and use none up.
    zr::giveGraphics(*stub, m_stubs.newGraphics(), countsInSequence ? takeSequence(1) : 0);
}

// A class's number is its position in m_classes: with positions 0 to 2 filled, a new class is
// appended and gets 3. The list must not be empty, since its last entry is looked at first.
std::uint32_t ZrDbImpDatabase::classIndex(ZrRxClass* aClass)
{
    if (m_classes.back() == aClass) // one kind after the other is common
        return static_cast<std::uint32_t>(m_classes.size() - 1);
    const auto [place, isNew] =
        m_classIndexes.try_emplace(aClass, static_cast<std::uint32_t>(m_classes.size()));
    if (isNew)
        m_classes.push_back(aClass);
    return place->second;
}

// The result is indexed by class number, so a stub's classIndex tells whether its object derives
// from base without touching the object. It is empty when no class fits; check for that before
// indexing.
std::vector<bool> ZrDbImpDatabase::numbersOf(const ZrRxClass* base) const
{
    std::vector<bool> numbers(m_classes.size());
    std::transform(m_classes.begin(), m_classes.end(), numbers.begin(),
                   [=](const ZrRxClass* each) { return each && each->isDerivedFrom(base); });
    return std::ranges::find(numbers, true) == numbers.end() ? std::vector<bool>() : numbers;
}

// Unlike classIndex this appends even a class that is known already. The map then keeps the first
// number.
void ZrDbImpDatabase::addClass(ZrRxClass* aClass)
{
    m_classIndexes.try_emplace(aClass, classCount());
    m_classes.push_back(aClass);
}

void ZrDbImpDatabase::addReactor(ZrDbDatabaseReactor* reactor)
{
    // Null and repeated reactors are ignored, so one removal is enough.
    if (reactor && !m_reactors.contains(reactor))
        m_reactors.append(reactor);
}

void ZrDbImpDatabase::removeReactor(ZrDbDatabaseReactor* reactor)
{
    m_reactors.removeFirst(reactor);
}
