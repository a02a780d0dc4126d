/*
 * Keeps the single, process-wide holders for what a host plugs in, each made at first use, beside
 * one shared record of the badge menu and the variable for the clean screen.
 */
#include "modules/application/ui_services.h"

#include "runtime/modules.h"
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

static struct {
    QnHostMenu* menu = nullptr;
    AnnoBadgeCallback callback = nullptr;
} badges;

bool zredSetAnnoBadgeContextMenu(QnHostMenu* menu, AnnoBadgeCallback callback)
{
    if (!callback)
        return false;
    // Stored before the dimension module is asked for, so that one which loads later can still
    // fetch the pair through zredGetAnnoBadgeContextMenu.
    badges = {menu, callback};
    if (void* const set = zrrxGetServiceSymbolAddr(L"ZorvDim_ZCX", "zrDimSetAnnoBadgeContextMenu"))
        reinterpret_cast<void (*)(QnHostMenu*, AnnoBadgeCallback)>(set)(menu, callback);
    return true;
}

bool zredGetAnnoBadgeContextMenu(QnHostMenu*& menu, AnnoBadgeCallback& callback)
{
    menu = badges.menu;
    callback = badges.callback;
    // The callback alone decides; the menu may be null all the same.
    return callback;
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
    // Stands in while no host is set, so callers can use the result without a test.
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
