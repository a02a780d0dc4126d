#include "modules/application/ZrBatchforge.h"

ZrBatchforge* ZrBatchforge::instance()
{
    static ZrBatchforge service;
    return &service;
}

void ZrBatchforge::addReactor(ZrBatchforgeReactor* reactor)
{
    if (reactor)
        m_reactors.add(reactor);
}

void ZrBatchforge::removeReactor(ZrBatchforgeReactor* reactor)
{
    m_reactors.remove(reactor);
}

void ZrBatchforge::registerHandler(ZrBatchforgeHandler* handler)
{
    if (handler)
        m_handlers.add(handler);
}

void ZrBatchforge::unregisterHandler(ZrBatchforgeHandler* handler)
{
    m_handlers.remove(handler);
}

void ZrBatchforge::submitWorkitem(const ZrBfWorkitemArgs& item)
{
    m_reactors.notify([&](ZrBatchforgeReactor* reactor) { reactor->submitWorkitem(item); });
}

void ZrBatchforge::handleWorkitemProcessed(bool isDone, const std::string& result)
{
    m_handlers.notify(
        [&](ZrBatchforgeHandler* handler) { handler->handleWorkitemProcessed(result, isDone); });
}
