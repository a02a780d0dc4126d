#include "modules/application/ui_services.h"

#include "runtime/ZrRxVariablesDictionary.h"

ZrApAnnotation* ZrApAnnotation::instance()
{
    static ZrApAnnotation only;
    return &only;
}

void ZrApAnnotation::handleDoubleClickOnBadge(unsigned id)
{
    if (m_host)
        m_host->handleDoubleClickOnBadge(id);
}

ZrInCanvasToolbarUIService* ZrInCanvasToolbarUIService::instance()
{
    static ZrInCanvasToolbarUIService only;
    return &only;
}

ZrImageAndWmfService* ZrImageAndWmfService::instance()
{
    static ZrImageAndWmfService only;
    return &only;
}

ZrImageAndWmfHost* ZrImageAndWmfService::getHost() const
{
    static ZrImageAndWmfHost plain;
    return m_host ? m_host : &plain;
}

void zredSwitchToCleanScreen()
{
    ZrRxVariablesDictionary::setInt16(L"CLEANSCREENSTATE", 1);
}

void zredRestoreFromCleanScreen()
{
    ZrRxVariablesDictionary::setInt16(L"CLEANSCREENSTATE", 0);
}
