/*
 * Links actions to the objects they read or write, and queues an action when one of those objects
 * changes. A dependency is an object of its own, owned by the action and listed among the reactors
 * of the object it watches; so the object leads to its dependencies, and each of them to its
 * action. connect() and dependOn() make or repair these links. A notice runs from the watched
 * object through tellOwner() to setStatus(), which puts the action on the drawing's waiting list.
 */
#include "database/ZrDbAssocAction.h"

#include <algorithm>

#include "database/assoc/action_data.h"
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/open_objects.h"
#include "database/ZrDbAssocNetwork.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpDatabase.h"

ZR_RX_CLASS(ZrDbAssocDependency, L"ZrDbObject", zrrxInstantiateClass<ZrDbAssocDependency>)
ZR_RX_CLASS(ZrDbAssocAction, L"ZrDbObject", nullptr)

using Status = Zorv::ErrorStatus;
using zr::seen;

namespace
{
struct DependencyData : ZrDbImpObject {
    void fields(zr::Fields& f) override
    {
        f(zr::watched(), object);
        f(0, access);
    }

    ZrDbObjectId object;
    int access = ZrDbAssocDependency::Reads;
};

DependencyData& data(const ZrDbAssocDependency* dependency)
{
    return static_cast<DependencyData&>(*dependency->imp());
}

// A running action changes the objects it writes to; without the check on isRunning it would queue
// itself again by its own work.
void tellOwner(const ZrDbAssocDependency& dependency)
{
    const auto* const action = seen<ZrDbAssocAction>(dependency.ownerId());
    if (action && !zr::dataOf(action).isRunning)
        action->setStatus(ZrDbAssocStatus::Changed);
}
} // namespace

// ---- Dependencies

ZrDbAssocDependency::ZrDbAssocDependency(ZrDbObjectId object, int access) : ZrDbObject(new DependencyData)
{
    data(this).object = object;
    data(this).access = access;
}

ZrDbObjectId ZrDbAssocDependency::dependentOnObject() const
{
    return data(this).object;
}
int ZrDbAssocDependency::access() const
{
    return data(this).access;
}

// Sets the data alone. The reactor on the object is added by listen(), and until then no change is
// heard of.
Status ZrDbAssocDependency::dependOn(ZrDbObjectId object, int access)
{
    return zr::change(this, true, [&] {
        data(this).object = object;
        data(this).access = access;
    });
}

Status ZrDbAssocDependency::getDependenciesOnObject(const ZrDbObject* object, bool reading, bool writing,
                                                    ZrDbObjectIdArray& dependencies)
{
    dependencies.clear();
    if (!object)
        return Zorv::eNullObject;
    // A dependency passes if it has one of the wanted accesses. With neither wanted, nothing is
    // found.
    const int wanted = (reading ? Reads : 0) | (writing ? Writes : 0);
    for (const ZrDbObjectId listener : object->reactors())
        if (const auto* const dependency = seen<ZrDbAssocDependency>(listener);
            dependency && dependency->access() & wanted)
            dependencies.append(listener);
    return Zorv::eOk;
}

void ZrDbAssocDependency::notifyDependenciesOnObject(const ZrDbObject* object)
{
    ZrDbObjectIdArray dependencies;
    getDependenciesOnObject(object, true, true, dependencies);
    for (const ZrDbObjectId each : dependencies)
        tellOwner(*seen<ZrDbAssocDependency>(each));
}

void ZrDbAssocDependency::watchedModified(const ZrDbObject*)
{
    tellOwner(*this);
}
// Erasing and bringing back both count, as either changes what the action has to work on.
void ZrDbAssocDependency::watchedErased(const ZrDbObject*, bool)
{
    tellOwner(*this);
}

// ---- Actions

ZrDbAssocAction::ZrDbAssocAction(zr::ActionData* data) : ZrDbObject(data) {}

ZrDbAssocStatus ZrDbAssocAction::status() const
{
    return zr::dataOf(this).status;
}

void ZrDbAssocAction::setStatus(ZrDbAssocStatus status) const
{
    zr::dataOf(this).status = status;
    // Without a drawing there is no list to wait on, so the status alone is set. An action waits
    // once, however many of its objects change.
    if (status != ZrDbAssocStatus::Changed || !database())
        return;
    ZrDbObjectIdArray& waiting = zr::evaluationOf(database()->imp()).changed;
    if (!waiting.contains(objectId()))
        waiting.append(objectId());
}

ZrDbObjectId ZrDbAssocAction::owningNetwork() const
{
    return seen<ZrDbAssocNetwork>(ownerId()) ? ownerId() : ZrDbObjectId();
}

const ZrDbObjectIdArray& ZrDbAssocAction::dependencies() const
{
    return zr::dataOf(this).dependencies;
}

Status ZrDbAssocAction::getActionsDependentOnObject(const ZrDbObject* object, bool reading, bool writing,
                                                    ZrDbObjectIdArray& actions)
{
    actions.clear();
    ZrDbObjectIdArray dependencies;
    const Status status =
        ZrDbAssocDependency::getDependenciesOnObject(object, reading, writing, dependencies);
    // Several dependencies of one action may watch the same object, hence the test for repeats.
    for (const ZrDbObjectId each : dependencies)
        if (const ZrDbObjectId action = seen<ZrDbAssocDependency>(each)->ownerId();
            seen<ZrDbAssocAction>(action) && !actions.contains(action))
            actions.append(action);
    return status;
}

void zr::own(ZrDbObjectId owned, ZrDbObjectId owner)
{
    // The owner in the stub is compared first, so an object that is already right isn't opened for
    // writing.
    if (owned.isErased() || static_cast<ZrDbStub*>(owned)->owner == static_cast<ZrDbStub*>(owner))
        return;
    if (const ZrDbObjectPointer<ZrDbObject> object(owned, ZrDb::kForWrite); object)
        object->setOwnerId(owner);
}

// An object on a locked layer is opened all the same, as just its reactors change. A second call
// finds the listener there and does nothing.
static void listen(ZrDbObjectId listener, ZrDbObjectId object)
{
    const auto* const listened = seen<ZrDbObject>(object);
    if (!listened || listened->hasPersistentReactor(listener))
        return;
    ZrDbObject* open = nullptr;
    if (zrdbOpenObjectOnLockedLayerForWrite(open, object) == Zorv::eOk) {
        open->addPersistentReactor(listener);
        open->close();
    }
}

void ZrDbAssocAction::connect()
{
    for (const ZrDbObjectId each : dependencies()) {
        zr::own(each, objectId());
        if (const auto* const dependency = seen<ZrDbAssocDependency>(each))
            listen(each, dependency->dependentOnObject());
    }
}

// Brings the dependencies of one kind in line with the objects. With A and B wanted and A and C
// there, the one on A is kept, the one on C erased, and B gets a new one.
void ZrDbAssocAction::dependOn(const std::set<ZrDbObjectId>& objects, const ZrRxClass* kind, int access)
{
    std::set<ZrDbObjectId> missing = objects;
    missing.erase(ZrDbObjectId());
    ZrDbObjectIdArray kept;
    bool isChanged = false;
    for (const ZrDbObjectId each : dependencies()) {
        const auto* const dependency = seen<ZrDbAssocDependency>(each);
        // erase() gives 1 when the object is found first and 0 after that, so a second dependency
        // of this kind on the same object goes.
        if (dependency && (dependency->isA() != kind || missing.erase(dependency->dependentOnObject()))) {
            kept.append(each);
            continue;
        }
        isChanged = true;
        if (const ZrDbObjectPointer<ZrDbObject> unneeded(each, ZrDb::kForWrite); unneeded)
            unneeded->erase();
    }
    // Comes after the loop: an existing dependency on an erased object stays and can hear of its
    // return, but no new one is made.
    std::erase_if(missing, [](ZrDbObjectId each) { return each.isErased(); });
    for (const ZrDbObjectId object : missing) {
        auto* const made = static_cast<ZrDbAssocDependency*>(kind->create());
        made->dependOn(object, access);
        ZrDbObjectId id;
        // Until the drawing has taken it, the new object belongs to this method, which deletes it
        // on failure. Afterwards it has to be closed instead.
        if (database()->addZrDbObject(id, made) != Zorv::eOk) {
            delete made;
            continue;
        }
        made->setOwnerId(objectId());
        made->close();
        listen(id, object);
        kept.append(id);
        isChanged = true;
    }
    if (isChanged && assertWriteEnabled() == Zorv::eOk)
        zr::dataOf(this).dependencies = kept;
}

// Dependencies go and return with their action. They are opened even when erased, as erase(false)
// couldn't reach them otherwise.
Status ZrDbAssocAction::erase(bool erasing)
{
    const Status status = ZrDbObject::erase(erasing);
    if (status == Zorv::eOk)
        for (const ZrDbObjectId each : dependencies())
            if (const ZrDbObjectPointer<ZrDbObject> open(each, ZrDb::kForWrite, true); open)
                open->erase(erasing);
    return status;
}

void zr::ActionData::fields(Fields& f)
{
    f(owned(), dependencies);
    // What is read counts as done, so reading alone doesn't make an action run.
    if (f.reads())
        status = ZrDbAssocStatus::UpToDate;
}
