// Objects of a block or a reference are taken out, edited in place for as long as the user likes, and put
// back.
#pragma once

#include <memory>

#include "base/forward.h"
#include "base/listeners.h"
#include "runtime/status.h"
#include "runtime/veto.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrRxClass.h"

class ZrDbLongTransaction;

// Who hears of it.
class ZrApLongTransactionReactor : public ZrRxObject, public VetoingListener
{
    ZR_RX_MEMBERS(ZrApLongTransactionReactor)

public:
    // May veto, and add objects that must come along, or take some away.
    virtual void beginCheckOut(ZrDbLongTransaction&, ZrArray<ZrDbObjectId>& /*originals*/) {}
    virtual void endCheckOut(ZrDbLongTransaction&) {}
    virtual void beginCheckIn(ZrDbLongTransaction&) {}
    virtual void endCheckIn(ZrDbLongTransaction&) {}
    virtual void abortLongTransaction(ZrDbLongTransaction&) {}
};

class ZrApLongTransactionManager : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrApLongTransactionManager)

public:
    using Status = Zorv::ErrorStatus;

    // Copies of the objects, which share an owner, lie in that layout then. Behind a null id in the list
    // stand others that only belong to them. What can't be left behind is told by `errors`, see
    // validateReferences.
    virtual Status checkOut(ZrDbObjectId& transaction, ZrArray<ZrDbObjectId>& objects, ZrDbObjectId toBlock,
                            ZrDbIdMapping& errors, ZrDbObjectId lockedReference) = 0;
    // The same for traces, which may be empty as yet: what is drawn in the layout becomes theirs.
    virtual Status traceCheckOut(ZrDbObjectId& transaction, ZrArray<ZrDbObjectId>& objects,
                                 ZrDbObjectId toBlock, ZrDbObjectId owner, ZrDbIdMapping& errors) = 0;
    virtual Status checkIn(ZrDbObjectId transaction, ZrDbIdMapping& errors, bool keepObjects) = 0;
    virtual Status abortLongTransaction(ZrDbObjectId transaction, bool keepObjects) = 0;
    // Traces end as all others do.
    Status traceCheckIn(ZrDbObjectId transaction, ZrDbIdMapping& errors, bool keepObjects)
    {
        return checkIn(transaction, errors, keepObjects);
    }
    Status traceAbort(ZrDbObjectId transaction, bool keepObjects)
    {
        return abortLongTransaction(transaction, keepObjects);
    }
    // Whether all others are paler meanwhile: as XFADECTL says, or as pale as the trace wants them.
    virtual void dimDisplay(bool on, bool isTrace) = 0;
    virtual ZrDbObjectId currentLongTransactionFor(const ZrApDocument* document) const = 0; // null: none
    virtual void addReactor(ZrApLongTransactionReactor* reactor) = 0;
    virtual void removeReactor(ZrApLongTransactionReactor* reactor) = 0;
    virtual Status addClassFilter(ZrRxClass* objectClass) = 0; // its objects stay where they are
    virtual bool isFiltered(ZrRxClass* objectClass) = 0;
};

class ZrApImpLongTransactionManager : public ZrApLongTransactionManager
{
    ZR_RX_MEMBERS(ZrApImpLongTransactionManager)

public:
    Status checkOut(ZrDbObjectId& transaction, ZrArray<ZrDbObjectId>& objects, ZrDbObjectId toBlock,
                    ZrDbIdMapping& errors, ZrDbObjectId lockedReference) override;
    Status traceCheckOut(ZrDbObjectId& transaction, ZrArray<ZrDbObjectId>& objects, ZrDbObjectId toBlock,
                         ZrDbObjectId owner, ZrDbIdMapping& errors) override;
    Status checkIn(ZrDbObjectId transaction, ZrDbIdMapping& errors, bool keepObjects) override;
    Status abortLongTransaction(ZrDbObjectId transaction, bool keepObjects) override;
    void dimDisplay(bool on, bool isTrace) override;
    ZrDbObjectId currentLongTransactionFor(const ZrApDocument* document) const override;
    void addReactor(ZrApLongTransactionReactor* reactor) override;
    void removeReactor(ZrApLongTransactionReactor* reactor) override;
    Status addClassFilter(ZrRxClass* objectClass) override;
    bool isFiltered(ZrRxClass* objectClass) override;
    void initClassFilters();

private:
    Status takeOut(ZrDbObjectId& transaction, ZrArray<ZrDbObjectId>& objects, ZrDbObjectId toBlock,
                   ZrDbIdMapping& errors, ZrDbObjectId ownerOfNone);
    Status askReactors(ZrDbLongTransaction& transaction, ZrArray<ZrDbObjectId>& objects);
    void tell(void (ZrApLongTransactionReactor::*notice)(ZrDbLongTransaction&), ZrDbLongTransaction& about);

    ListenerList<ZrApLongTransactionReactor*> m_reactors;
    ZrArray<ZrRxClass*> m_filters;
};

// Null before the editor starts and after it ends.
ZrApLongTransactionManager* zrapLongTransactionManagerPtr();
bool anyLongTransactionActive(); // in any document
