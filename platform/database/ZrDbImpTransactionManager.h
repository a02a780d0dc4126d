// The transactions of one document.
#pragma once

#include <memory>

#include "database/ZrDbTransactionManager.h"

// A transaction is a thin handle that stores only its manager and passes requests for objects on
// to it. The manager overrides the interface through which transactions are started, ended and
// aborted. Its state sits in a struct that is only declared here, so that can change without
// touching the header's users.
class ZrDbImpLock;
class ZrDbImpUndoController;

class ZrTransaction
{
public:
    explicit ZrTransaction(ZrDbTransactionManager* manager) : m_manager(manager) {}
    // The manager isn't told which transaction asks, so an outer one is served just like the top
    // one.
    Zorv::ErrorStatus getObject(ZrDbObject*& object, ZrDbObjectId id, ZrDb::OpenMode mode,
                                bool openErased = false)
    {
        return m_manager->getObject(object, id, mode, openErased);
    }

private:
    // Not owned: the manager must outlive this.
    ZrDbTransactionManager* m_manager;
};

class ZrDbImpTransactionManager : public ZrDbTransactionManager
{
public:
    explicit ZrDbImpTransactionManager(ZrDbImpUndoController* undo); // null: changes can't be taken back
    // Must be defined where Imp is complete, as unique_ptr deletes it there.
    ~ZrDbImpTransactionManager() override;

    ZrTransaction* startTransaction() override;
    Zorv::ErrorStatus endTransaction() override;
    Zorv::ErrorStatus abortTransaction() override;
    int numActiveTransactions() override;
    int numOpenedObjects() override;
    ZrTransaction* topTransaction() override;
    Zorv::ErrorStatus addNewlyCreatedDBRObject(ZrDbObject* object, bool add = true) override;
    Zorv::ErrorStatus getAllObjects(ZrArray<ZrDbObject*>& objects) override;
    void addReactor(ZrTransactionReactor* reactor) override;
    void removeReactor(ZrTransactionReactor* reactor) override;
    Zorv::ErrorStatus getObject(ZrDbObject*& object, ZrDbObjectId id, ZrDb::OpenMode mode,
                                bool openErased = false) override;
    Zorv::ErrorStatus markObjectPageable(ZrDbObject* object) override;
    Zorv::ErrorStatus queueForGraphicsFlush() override;

    bool isEndingOrAborting() const;
    ZrDbImpLock* lock() const;
    void setLock(ZrDbImpLock* lock);

private:
    struct Imp;
    std::unique_ptr<Imp> m;
};
