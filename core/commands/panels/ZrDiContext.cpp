/*
 * Keeps contexts by name, tells their observers of changes and picks the one to show.
 */
#include "panels/ZrDiContext.h"

ZR_RX_QUEUED_CLASS(ZrDiContext, L"ZrRxObject", nullptr)

void ZrDiContext::notify()
{
    m_reactors.notify([this](ZrDiContextReactor* each) { each->contextChanged(*this); });
}

void ZrDiContextManager::addContext(const wchar_t* name, ZrDiContext* context)
{
    // A name already in use gets the new context in place of the old one.
    if (context)
        m_contexts[name] = context;
}

ZrDiContext* ZrDiContextManager::getContext(const wchar_t* name) const
{
    const auto found = m_contexts.find(name);
    return found == m_contexts.end() ? nullptr : found->second;
}

ZrDiContext* ZrDiContextManager::activeContext() const
{
    ZrDiContext* chosen = nullptr;
    // Priority 0 never wins; among equals the first by name stays, as only a higher one replaces
    // it.
    for (const auto& [name, each] : m_contexts)
        if (each->priority() > (chosen ? chosen->priority() : 0) && each->isActive())
            chosen = each;
    return chosen;
}

ZrDiContextManager& ZrDiManager::getContextManager()
{
    static ZrDiContextManager only;
    return only;
}
