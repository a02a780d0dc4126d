#include "database/ZrDbImpTransactionManager.h"

#include <algorithm>
#include <vector>

ZR_RX_CLASS(ZrTransactionReactor, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrDbTransactionManager, L"ZrRxObject", nullptr)

struct ZrDbImpTransactionManager::Imp {
    ZrDbImpUndoController* undo;
    ZrDbImpLock* lock = nullptr;
    std::vector<ZrTransactionReactor*> reactors;
};

ZrDbImpTransactionManager::ZrDbImpTransactionManager(ZrDbImpUndoController* undo)
    : m(std::make_unique<Imp>(Imp{undo, nullptr, {}}))
{
}
ZrDbImpTransactionManager::~ZrDbImpTransactionManager() = default;
ZrTransaction* ZrDbImpTransactionManager::startTransaction()
{
    return nullptr;
}
Zorv::ErrorStatus ZrDbImpTransactionManager::endTransaction()
{
    return Zorv::eNotHandled;
}
Zorv::ErrorStatus ZrDbImpTransactionManager::abortTransaction()
{
    return Zorv::eNotHandled;
}
int ZrDbImpTransactionManager::numActiveTransactions()
{
    return 0;
}
int ZrDbImpTransactionManager::numOpenedObjects()
{
    return 0;
}
ZrTransaction* ZrDbImpTransactionManager::topTransaction()
{
    return nullptr;
}
Zorv::ErrorStatus ZrDbImpTransactionManager::addNewlyCreatedDBRObject(ZrDbObject*, bool)
{
    return Zorv::eNotHandled;
}
Zorv::ErrorStatus ZrDbImpTransactionManager::getAllObjects(ZrArray<ZrDbObject*>&)
{
    return Zorv::eNotHandled;
}
void ZrDbImpTransactionManager::addReactor(ZrTransactionReactor* reactor)
{
    m->reactors.push_back(reactor);
}
void ZrDbImpTransactionManager::removeReactor(ZrTransactionReactor* reactor)
{
    std::erase(m->reactors, reactor);
}
Zorv::ErrorStatus ZrDbImpTransactionManager::getObject(ZrDbObject*& object, ZrDbObjectId, ZrDb::OpenMode,
                                                       bool)
{
    object = nullptr;
    return Zorv::eNotHandled;
}
Zorv::ErrorStatus ZrDbImpTransactionManager::markObjectPageable(ZrDbObject*)
{
    return Zorv::eOk;
}
Zorv::ErrorStatus ZrDbImpTransactionManager::queueForGraphicsFlush()
{
    return Zorv::eNotHandled;
}
ZrDbImpLock* ZrDbImpTransactionManager::lock() const
{
    return m->lock;
}
void ZrDbImpTransactionManager::setLock(ZrDbImpLock* lock)
{
    m->lock = lock;
}
