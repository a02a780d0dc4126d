#include "hostui/ZrParameterCmdContext.h"

#include <algorithm>
#include <utility>

using Service = ZrParameterCmdContextService;

Service* Service::instance()
{
    static Service only;
    return &only;
}

Service::Status Service::registerContext(ZrParameterCmdContext* context)
{
    if (!context)
        return Zorv::eNull;
    if (std::ranges::count(m_contexts, context->contextName(), &ZrParameterCmdContext::contextName))
        return Zorv::eAlreadyInDb;
    m_contexts.push_back(context);
    if (m_isOpen)
        context->registerCollection();
    return Zorv::eOk;
}

Service::Status Service::unregisterContext(ZrParameterCmdContext* context)
{
    if (!context)
        return Zorv::eNull;
    const bool wasListed = std::erase(m_contexts, context) != 0;
    std::erase(m_activated, context); // also one that was never registered
    settle();
    if (wasListed && m_isOpen)
        context->unregisterCollection();
    return Zorv::eOk;
}

Service::Status Service::activateContext(ZrParameterCmdContext* context)
{
    if (!context)
        return Zorv::eNull;
    if (context == getActiveContext())
        return Zorv::eAlreadyDone;
    std::erase(m_activated, context);
    m_activated.push_back(context);
    settle();
    return Zorv::eOk;
}

Service::Status Service::deactivateContext(ZrParameterCmdContext* context)
{
    if (std::erase(m_activated, context) == 0)
        return Zorv::eNotApplicable;
    settle();
    return Zorv::eOk;
}

ZrParameterCmdContext* Service::getActiveContext() const
{
    const auto newest = std::find_if(m_activated.rbegin(), m_activated.rend(),
                                     [](const auto* each) { return each->isApplicable(); });
    return newest == m_activated.rend() ? nullptr : *newest;
}

void Service::showPalette(bool isOpen)
{
    if (isOpen == m_isOpen)
        return;
    m_isOpen = isOpen;
    if (!isOpen)
        settle();
    for (ZrParameterCmdContext* const each : std::vector(m_contexts)) // one may leave
        isOpen ? each->registerCollection() : each->unregisterCollection();
    if (isOpen)
        settle();
}

void Service::settle()
{
    ZrParameterCmdContext* const active = m_isOpen ? getActiveContext() : nullptr;
    if (active == m_told)
        return;
    if (ZrParameterCmdContext* const before = std::exchange(m_told, active))
        before->deactivate();
    if (active) {
        active->prepareActivation();
        active->activate();
    }
}
