/*
 * Keeps nested transactions and the objects opened through them, and takes a transaction back by
 * walking the undo file to its boundary. Each level remembers where its objects begin in one
 * common list and how many transactions ended inside it. An inner end leaves its objects open and
 * hands its boundaries to the level around it; the outermost end closes everything. An abort
 * undoes the records first and then closes the objects of its level. Reactors hear of each step
 * before and after it.
 */
#include <algorithm>
#include <unordered_map>
#include <vector>

#include "database/host/editor_calls.h"
#include "database/open_objects.h"
#include "database/ZrDbImpTransactionManager.h"
#include "database/ZrDbImpUndoController.h"

ZR_RX_CLASS(ZrTransactionReactor, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrDbTransactionManager, L"ZrRxObject", nullptr)

struct ZrDbImpTransactionManager::Imp {
    struct Level {
        std::unique_ptr<ZrTransaction> transaction;
        std::size_t firstObject; // opened in it
        int finished = 0;        // transactions that ended inside it: their boundaries are in the undo file
    };

    ZrDbImpUndoController* undo;
    ZrDbImpLock* lock = nullptr;
    std::vector<Level> levels;
    std::vector<ZrDbObject*> objects; // all that stay open; null: closed meanwhile
    // Index in objects of each object that is held. Slots are emptied but not removed, because
    // these indices and firstObject count on fixed positions.
    std::unordered_map<ZrDbStub*, std::size_t> places;
    std::vector<ZrTransactionReactor*> reactors;
    bool ending = false;

    // Goes through a copy, as a reactor may add or remove others while it is told. One removed
    // meanwhile is skipped, and one added meanwhile waits for the next notice.
    template <class Notice> void tell(const Notice& notice)
    {
        for (ZrTransactionReactor* reactor : std::vector(reactors))
            if (std::find(reactors.begin(), reactors.end(), reactor) != reactors.end())
                notice(*reactor);
    }

    void keep(ZrDbObject* object)
    {
        places[object->objectId()] = objects.size();
        objects.push_back(object);
    }

    // Closing tells listeners, who may open and close more.
    void closeFrom(std::size_t first)
    {
        // The size is asked for on each pass, so objects that listeners add while others close are
        // closed as well.
        for (std::size_t i = first; i < objects.size(); ++i)
            if (ZrDbObject* const object = objects[i]) {
                // Forgotten before it is closed: a listener that asks for the same object must not
                // be given one that is just closing.
                places.erase(object->objectId());
                objects[i] = nullptr;
                object->close();
            }
        objects.resize(first);
    }
};

ZrDbImpTransactionManager::ZrDbImpTransactionManager(ZrDbImpUndoController* undo) : m(std::make_unique<Imp>())
{
    m->undo = undo;
}

// Each abort removes one level, so the loop ends. The undo controller has to be alive still, since
// the aborts use it.
ZrDbImpTransactionManager::~ZrDbImpTransactionManager()
{
    while (numActiveTransactions())
        abortTransaction();
}

ZrTransaction* ZrDbImpTransactionManager::startTransaction()
{
    const int active = numActiveTransactions();
    m->tell([=, this](ZrTransactionReactor& r) { r.willStart(active, this); });
    m->levels.push_back({std::make_unique<ZrTransaction>(this), m->objects.size()});
    if (m->undo) {
        // Comes before the boundary, so that the boundary is recorded as well.
        m->undo->setForcedOn(); // an abort needs the records whatever UNDO says
        m->undo->writeControl(UndoControl::TransactionBoundary);
        m->undo->beginEpoch();
    }
    m->tell([=, this](ZrTransactionReactor& r) { r.started(active + 1, this); });
    return topTransaction();
}

Zorv::ErrorStatus ZrDbImpTransactionManager::endTransaction()
{
    const int active = numActiveTransactions();
    if (!active)
        return Zorv::eNoActiveTransactions;
    m->tell([=, this](ZrTransactionReactor& r) { r.willEnd(active, this); });
    // Its own boundary and those it took over. If two plain transactions end inside an outer one,
    // the outer has finished = 2, and its abort walks back over 3 boundaries.
    const int finished = m->levels.back().finished + 1;
    m->levels.pop_back();
    if (m->levels.empty()) {
        // The level is gone already, so listeners that ask during the closing find no active
        // transaction.
        m->ending = true;
        m->closeFrom(0);
        m->ending = false;
    } else {
        m->levels.back().finished += finished;
    }
    if (m->undo)
        m->undo->clearForcedOn();
    m->tell([=, this](ZrTransactionReactor& r) { r.ended(active - 1, this); });
    return Zorv::eOk;
}

// Also removes the aborted boundaries from the undo file, so the level around it has nothing to
// add to its count. The walk drops its redo records, so an abort can't be redone. Without a
// controller the objects are closed but nothing is restored, and the result is eNotApplicable.
Zorv::ErrorStatus ZrDbImpTransactionManager::abortTransaction()
{
    const int active = numActiveTransactions();
    if (!active)
        return Zorv::eNoActiveTransactions;
    m->tell([=, this](ZrTransactionReactor& r) { r.willAbort(active, this); });
    // Both values are read before pop_back destroys the level.
    const std::size_t firstObject = m->levels.back().firstObject;
    const int boundaries = m->levels.back().finished + 1;
    m->levels.pop_back();
    m->ending = true;
    if (m->undo)
        m->undo->undoCommandInternal(UndoWalk::Transactions, boundaries);
    m->closeFrom(firstObject);
    m->ending = false;
    if (m->undo)
        m->undo->clearForcedOn();
    m->tell([=, this](ZrTransactionReactor& r) { r.aborted(active - 1, this); });
    return m->undo ? Zorv::eOk : Zorv::eNotApplicable;
}

int ZrDbImpTransactionManager::numActiveTransactions()
{
    return static_cast<int>(m->levels.size());
}
int ZrDbImpTransactionManager::numOpenedObjects()
{
    // Counted in places, as objects may hold empty slots.
    return static_cast<int>(m->places.size());
}
bool ZrDbImpTransactionManager::isEndingOrAborting() const
{
    return m->ending;
}

ZrTransaction* ZrDbImpTransactionManager::topTransaction()
{
    return m->levels.empty() ? nullptr : m->levels.back().transaction.get();
}

// The manager closes what it hands out. An object that is already held is given out again and
// stays with the level that opened it first, so the abort of an inner transaction leaves it open.
Zorv::ErrorStatus ZrDbImpTransactionManager::getObject(ZrDbObject*& object, ZrDbObjectId id,
                                                       ZrDb::OpenMode mode, bool openErased)
{
    object = nullptr;
    if (!numActiveTransactions())
        return Zorv::eNoActiveTransactions;
    if (const auto held = m->places.find(id); held != m->places.end()) {
        ZrDbObject* const own = m->objects[held->second];
        if (own->isErased() && !openErased)
            return Zorv::eErased;
        const Zorv::ErrorStatus status = mode == ZrDb::kForWrite ? own->upgradeOpen() : Zorv::eOk;
        object = status == Zorv::eOk ? own : nullptr;
        return status;
    }
    const Zorv::ErrorStatus status = zrdbOpenObject(object, id, mode, openErased);
    if (status == Zorv::eOk)
        m->keep(object);
    return status;
}

Zorv::ErrorStatus ZrDbImpTransactionManager::addNewlyCreatedDBRObject(ZrDbObject* object, bool add)
{
    if (!object)
        return Zorv::eNullObject;
    if (!numActiveTransactions())
        return Zorv::eNoActiveTransactions;
    const auto held = m->places.find(object->objectId());
    // Adding needs an object that is not held yet, and removing needs one that is.
    if (add == (held != m->places.end()))
        return Zorv::eNotApplicable;
    if (add) {
        m->keep(object);
    } else {
        // The object is not closed here; that is up to the caller from now on.
        m->objects[held->second] = nullptr;
        m->places.erase(held);
    }
    return Zorv::eOk;
}

// Appends in the order of opening and leaves what the array already holds.
Zorv::ErrorStatus ZrDbImpTransactionManager::getAllObjects(ZrArray<ZrDbObject*>& objects)
{
    for (ZrDbObject* object : m->objects)
        if (object)
            objects.append(object);
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbImpTransactionManager::queueForGraphicsFlush()
{
    for (const ZrDbObject* object : m->objects)
        if (object && object->isModified())
            zr::tellDisplay(object->objectId());
    return Zorv::eOk;
}

void ZrDbImpTransactionManager::addReactor(ZrTransactionReactor* reactor)
{
    // Null and a second registration are ignored, so a reactor hears each notice once.
    if (reactor && std::find(m->reactors.begin(), m->reactors.end(), reactor) == m->reactors.end())
        m->reactors.push_back(reactor);
}

void ZrDbImpTransactionManager::removeReactor(ZrTransactionReactor* reactor)
{
    std::erase(m->reactors, reactor);
}
Zorv::ErrorStatus ZrDbImpTransactionManager::markObjectPageable(ZrDbObject*)
{
    return Zorv::eOk;
}
ZrDbImpLock* ZrDbImpTransactionManager::lock() const
{
    return m->lock;
}
void ZrDbImpTransactionManager::setLock(ZrDbImpLock* lock)
{
    m->lock = lock;
}
