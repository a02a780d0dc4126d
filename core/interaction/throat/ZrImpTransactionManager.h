// The transactions of a document, as commands use them. Adds to the database's own when changed objects are
// drawn.
#pragma once

#include "database/ZrDbImpTransactionManager.h"

class ZrTransactionManager : public ZrDbTransactionManager
{
    ZR_RX_MEMBERS(ZrTransactionManager)

public:
    virtual Zorv::ErrorStatus enableGraphicsFlush(bool enable) = 0;
    virtual void flushGraphics() = 0;
};

class ZrImpTransactionManager : public ZrTransactionManager
{
    ZR_RX_MEMBERS(ZrImpTransactionManager)

public:
    explicit ZrImpTransactionManager(ZrDbImpUndoController* undo) : m_inner(undo) {}

    static ZrDbImpTransactionManager* ZrDbImpTransMgr(ZrDbTransactionManager* manager);

    ZrTransaction* startTransaction() override { return m_inner.startTransaction(); }
    Zorv::ErrorStatus endTransaction() override { return m_inner.endTransaction(); }
    Zorv::ErrorStatus abortTransaction() override { return m_inner.abortTransaction(); }
    int numActiveTransactions() override { return m_inner.numActiveTransactions(); }
    int numOpenedObjects() override { return m_inner.numOpenedObjects(); }
    ZrTransaction* topTransaction() override { return m_inner.topTransaction(); }
    Zorv::ErrorStatus addNewlyCreatedDBRObject(ZrDbObject* object, bool add) override
    {
        return m_inner.addNewlyCreatedDBRObject(object, add);
    }
    Zorv::ErrorStatus getAllObjects(ZrArray<ZrDbObject*>& objects) override
    {
        return m_inner.getAllObjects(objects);
    }
    void addReactor(ZrTransactionReactor* reactor) override { m_inner.addReactor(reactor); }
    void removeReactor(ZrTransactionReactor* reactor) override { m_inner.removeReactor(reactor); }
    Zorv::ErrorStatus getObject(ZrDbObject*& object, ZrDbObjectId id, ZrDb::OpenMode mode,
                                bool openErased) override
    {
        return m_inner.getObject(object, id, mode, openErased);
    }
    Zorv::ErrorStatus markObjectPageable(ZrDbObject* object) override
    {
        return m_inner.markObjectPageable(object);
    }

    // These three only work in the current document, and for who holds its lock.
    Zorv::ErrorStatus queueForGraphicsFlush() override;
    Zorv::ErrorStatus enableGraphicsFlush(bool enable) override;
    void flushGraphics() override;

    bool isGraphicsFlushEnabled() const { return m_flushes; }

private:
    ZrDbImpTransactionManager m_inner;
    bool m_flushes = true;

    Zorv::ErrorStatus mayDraw() const;
};
