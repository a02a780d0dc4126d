// Rules that objects of a drawing keep to. An action reads some objects and changes others; through its
// dependencies it hears when they change, and ZrDbAssocManager runs it when the command has ended.
#pragma once

#include <set>

#include "database/ZrDbObject.h"

class ZrDbAssocEvaluationCallback;
namespace zr
{
struct ActionData;
}

enum class ZrDbAssocStatus : int {
    UpToDate = 0,
    Changed = 1, // what it depends on: it has to run
    Failed = 4
};

// Ties an action, its owner, to one object.
class ZrDbAssocDependency : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbAssocDependency)

public:
    enum Access : int { Reads = 1, Writes = 2 }; // bits

    explicit ZrDbAssocDependency(ZrDbObjectId object = {}, int access = Reads);

    ZrDbObjectId dependentOnObject() const;
    int access() const;
    Zorv::ErrorStatus dependOn(ZrDbObjectId object, int access);

    // Cheap for objects without any: each drag asks.
    static Zorv::ErrorStatus getDependenciesOnObject(const ZrDbObject* object, bool reading, bool writing,
                                                     ZrDbObjectIdArray& dependencies);
    // As if the object had changed.
    static void notifyDependenciesOnObject(const ZrDbObject* object);

protected:
    void watchedModified(const ZrDbObject* object) override;
    void watchedErased(const ZrDbObject* object, bool erasing) override;
};

class ZrDbAssocAction : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbAssocAction)

public:
    // It belongs to the moment: neither saved nor undone.
    ZrDbAssocStatus status() const;
    void setStatus(ZrDbAssocStatus status) const;

    ZrDbObjectId owningNetwork() const; // null: it is none's
    const ZrDbObjectIdArray& dependencies() const;
    static Zorv::ErrorStatus getActionsDependentOnObject(const ZrDbObject* object, bool reading, bool writing,
                                                         ZrDbObjectIdArray& actions);

    // Makes its dependencies those that it needs. Before the order is found in which actions run.
    virtual void connect();
    // Objects come through zr::ObjectInUse, so that a drag can put copies in their place.
    virtual Zorv::ErrorStatus evaluate(ZrDbAssocEvaluationCallback& callback) = 0;

    Zorv::ErrorStatus erase(bool erasing = true) override; // with its dependencies

protected:
    explicit ZrDbAssocAction(zr::ActionData* data);

    // One dependency of that class on each of the objects that there are, and none on others.
    void dependOn(const std::set<ZrDbObjectId>& objects, const ZrRxClass* kind, int access);
};
