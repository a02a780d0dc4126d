// Groups changes so that they can be taken back together, and keeps their objects open meanwhile.
#pragma once

#include "runtime/forward.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrRxClass.h"

namespace ZrDb
{
// The underlying type is fixed here, so getObject can take a mode by value without the list of
// modes.
enum OpenMode : int;
}
class ZrTransaction;

// All notifications have empty bodies, so a reactor overrides just those that it wants to hear of.
// Each of the three events, start, end and abort, comes as a pair: one call before it and one
// after.
class ZrTransactionReactor : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrTransactionReactor)

public:
    // With the number of transactions that are active then.
    virtual void willStart(int, ZrDbTransactionManager*) {}
    virtual void started(int, ZrDbTransactionManager*) {}
    virtual void willEnd(int, ZrDbTransactionManager*) {}
    virtual void ended(int, ZrDbTransactionManager*) {}
    virtual void willAbort(int, ZrDbTransactionManager*) {}
    virtual void aborted(int, ZrDbTransactionManager*) {}
};

class ZrDbTransactionManager : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbTransactionManager)

public:
    // Transactions nest: each start is matched by one endTransaction or abortTransaction, which
    // applies to the innermost one.
    virtual ZrTransaction* startTransaction() = 0;
    virtual Zorv::ErrorStatus endTransaction() = 0; // the outermost one closes all objects
    virtual Zorv::ErrorStatus abortTransaction() = 0;
    virtual int numActiveTransactions() = 0;
    virtual int numOpenedObjects() = 0;
    virtual ZrTransaction* topTransaction() = 0;
    virtual Zorv::ErrorStatus addNewlyCreatedDBRObject(ZrDbObject* object, bool add = true) = 0;
    virtual Zorv::ErrorStatus getAllObjects(ZrArray<ZrDbObject*>& objects) = 0;
    virtual void addReactor(ZrTransactionReactor* reactor) = 0;
    virtual void removeReactor(ZrTransactionReactor* reactor) = 0;
    // The object comes back through the first argument and the outcome as the status, so check the
    // status before using the pointer. Erased objects have to be asked for, since openErased is
    // false by default.
    virtual Zorv::ErrorStatus getObject(ZrDbObject*& object, ZrDbObjectId id, ZrDb::OpenMode mode,
                                        bool openErased = false) = 0;
    virtual Zorv::ErrorStatus markObjectPageable(ZrDbObject* object) = 0;
    virtual Zorv::ErrorStatus queueForGraphicsFlush() = 0;
};
