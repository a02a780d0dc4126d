#include "application/service_holders.h"

void ZrApBubbleNotificationService::showBubble(const ZrString& title, const ZrString& text)
{
    if (m_host)
        m_host->showBubble(title, text);
}

void ZrApBubbleNotificationService::hideBubble()
{
    if (m_host)
        m_host->hideBubble();
}

IZrSmSupport* ZrCoreSheetSetSupport::getSheetSetSupport(bool create)
{
    return m_host ? m_host->getSheetSetSupport(create) : nullptr;
}
