// Objects of a block or a reference are taken out, edited in place for as long as the user likes, and put
// back.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrRxClass.h"

class ZrApLongTransactionManager : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrApLongTransactionManager)

public:
    using Status = Zorv::ErrorStatus;

    virtual Status checkOut(ZrDbObjectId& transaction, ZrArray<ZrDbObjectId>& objects, ZrDbObjectId toBlock,
                            ZrDbIdMapping& errors, ZrDbObjectId lockedReference) = 0;
    virtual Status checkIn(ZrDbObjectId transaction, ZrDbIdMapping& errors, bool keepObjects) = 0;
    virtual Status abortLongTransaction(ZrDbObjectId transaction, bool keepObjects) = 0;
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
    Status checkIn(ZrDbObjectId transaction, ZrDbIdMapping& errors, bool keepObjects) override;
    Status abortLongTransaction(ZrDbObjectId transaction, bool keepObjects) override;
    ZrDbObjectId currentLongTransactionFor(const ZrApDocument* document) const override;
    void addReactor(ZrApLongTransactionReactor* reactor) override;
    void removeReactor(ZrApLongTransactionReactor* reactor) override;
    Status addClassFilter(ZrRxClass* objectClass) override;
    bool isFiltered(ZrRxClass* objectClass) override;
    void initClassFilters();
};

void zrediDimDisplay(bool on, bool trace); // all but the objects that were taken out are faded
