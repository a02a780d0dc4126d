// Who wants to hear what happens to objects, or to a whole drawing.
#pragma once

#include "runtime/forward.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrRxClass.h"

// Gives listeners one callback for each event in the life of an object or a drawing. The bodies
// are empty, so a derived class overrides what it needs and ignores the rest. The callbacks return
// nothing, so a listener can't refuse a change through them. Object listeners come in two levels,
// the second adding a graphics event for entities; drawing listeners stand apart and get the
// drawing before the object.
class ZrDbObjectReactor : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbObjectReactor)

public:
    virtual void cancelled(const ZrDbObject*) {}
    virtual void copied(const ZrDbObject*, const ZrDbObject* /*copy*/) {}
    // The default for erasing is taken from the static type at the call, so an override should
    // keep the same one.
    virtual void erased(const ZrDbObject*, bool /*erasing*/ = true) {}
    virtual void goodbye(const ZrDbObject*) {} // it is being deleted: forget it
    virtual void openedForModify(const ZrDbObject*) {}
    virtual void modified(const ZrDbObject*) {}
    virtual void subObjModified(const ZrDbObject*, const ZrDbObject* /*part*/) {}
    virtual void modifyUndone(const ZrDbObject*) {}
    virtual void modifiedXData(const ZrDbObject*) {}
    virtual void creationUndone(const ZrDbObject*) {}
    virtual void creationRedone(const ZrDbObject*) {}
    // There is an id here and no pointer, so a listener that wants the object has to open it
    // again.
    virtual void objectClosed(ZrDbObjectId) {}
};

class ZrDbEntityReactor : public ZrDbObjectReactor
{
    ZR_RX_MEMBERS(ZrDbEntityReactor)

public:
    virtual void modifiedGraphics(const ZrDbEntity*) {}
};

class ZrDbDatabaseReactor : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbDatabaseReactor)

public:
    virtual void objectAppended(const ZrDbDatabase*, const ZrDbObject*) {}
    virtual void objectUnAppended(const ZrDbDatabase*, const ZrDbObject*) {}
    virtual void objectReAppended(const ZrDbDatabase*, const ZrDbObject*) {}
    virtual void objectOpenedForModify(const ZrDbDatabase*, const ZrDbObject*) {}
    virtual void objectModified(const ZrDbDatabase*, const ZrDbObject*) {}
    virtual void objectErased(const ZrDbDatabase*, const ZrDbObject*, bool /*erasing*/ = true) {}
    virtual void headerSysVarWillChange(const ZrDbDatabase*, const wchar_t* /*name*/) {}
    virtual void headerSysVarChanged(const ZrDbDatabase*, const wchar_t* /*name*/, bool /*success*/) {}
    // The array comes by non-const reference, so an override can change the caller's list.
    virtual void proxyResurrectionCompleted(const ZrDbDatabase*, const wchar_t*, ZrArray<ZrDbObjectId>&) {}
    virtual void goodbye(const ZrDbDatabase*) {}
};
