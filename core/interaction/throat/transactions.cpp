#include <algorithm>

#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbEntity.h"
#include "display/display_queue.h"
#include "display/RegenQueue.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocManager.h"
#include "documents/ZrDocImpLock.h"
#include "throat/ZrImpTransactionManager.h"

ZR_RX_CLASS(ZrTransactionManager, L"ZrDbTransactionManager", nullptr)
ZR_RX_CLASS(ZrImpTransactionManager, L"ZrTransactionManager", nullptr)

ZrDbImpTransactionManager* ZrImpTransactionManager::ZrDbImpTransMgr(ZrDbTransactionManager* manager)
{
    auto* own = ZrImpTransactionManager::cast(manager);
    return own ? &own->m_inner : nullptr;
}

Zorv::ErrorStatus ZrImpTransactionManager::mayDraw() const
{
    const auto* lock = dynamic_cast<const ZrDocImpLock*>(m_inner.lock());
    if (!lock)
        return Zorv::eOk;
    if (!ZrDbImpLock::m_bLockingDisabled && !lock->slowIsMyLock())
        return Zorv::eLocked;
    return lock->document() == zrDocManagerPtr()->curDocument() ? Zorv::eOk : Zorv::eNotCurrentDocument;
}

Zorv::ErrorStatus ZrImpTransactionManager::queueForGraphicsFlush()
{
    const auto status = mayDraw();
    return status == Zorv::eOk ? m_inner.queueForGraphicsFlush() : status;
}

Zorv::ErrorStatus ZrImpTransactionManager::enableGraphicsFlush(bool enable)
{
    if (const auto status = mayDraw(); status != Zorv::eOk)
        return status;
    if (!enable && m_inner.numActiveTransactions() == 0)
        return Zorv::eNoActiveTransactions;
    m_flushes = enable;
    return Zorv::eOk;
}

// What somebody still changes would be drawn as it was.
static bool allQueuedEntitiesCanBeOpened()
{
    ZrDisplay* display = ZrDisplay::curDisplay();
    const auto canBeOpened = [](ZrDbStub* entity) {
        return entity->isErased() ||
               ZrDbObjectPointer<ZrDbEntity>(ZrDbObjectId(entity), ZrDb::kForRead).openStatus() == Zorv::eOk;
    };
    return !display || std::ranges::all_of(display->regenQueue().entities(), canBeOpened);
}

void ZrImpTransactionManager::flushGraphics()
{
    if (mayDraw() == Zorv::eOk && allQueuedEntitiesCanBeOpened())
        generateQueuedGraphics(true);
}
