/*
 * Keeps two program-wide lists of listeners, one for viewports and one for the settled view. Null
 * is never added, as notify calls through the pointers in the list.
 */
#include "viewports/viewport_reactors.h"

ZrViewportReactorMgr& ZrViewportReactorMgr::instance()
{
    // Built at the first call, so listeners can register even while other statics are being
    // initialised.
    static ZrViewportReactorMgr manager;
    return manager;
}

void ZrViewportReactorMgr::addReactor(ZrViewportReactor* reactor)
{
    if (reactor)
        m_reactors.add(reactor);
}

ZrEdViewFinalChangeManager& ZrEdViewFinalChangeManager::instance()
{
    static ZrEdViewFinalChangeManager manager;
    return manager;
}

void ZrEdViewFinalChangeManager::addReactor(ZrEdViewFinalChangeReactor* reactor)
{
    if (reactor)
        m_reactors.add(reactor);
}

void zredUpdateMultiViewportsOrbitronTransparency()
{
    ZrEdViewFinalChangeManager::instance().notify(&ZrEdViewFinalChangeReactor::UpdateMultiViewport);
}
