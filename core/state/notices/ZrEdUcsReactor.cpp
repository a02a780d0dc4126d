/*
 * Tells registered listeners about changes of the UCS and the dynamic UCS. A notice passes only
 * while an editor object exists and is ready; otherwise it is dropped, not kept for later.
 * Detection of a dynamic UCS differs from the other notices in that listeners can object, and the
 * caller gets the result.
 */
#include "notices/ZrEdUcsReactor.h"

#include "notices/ZrEditorImp.h"

ZrEdUcsReactorManager& ZrEdUcsReactorManager::instance()
{
    static ZrEdUcsReactorManager manager;
    return manager;
}

void ZrEdUcsReactorManager::addReactor(ZrEdUcsReactor* reactor)
{
    if (reactor)
        m_reactors.add(reactor);
}

void ZrEdUcsReactorManager::removeReactor(ZrEdUcsReactor* reactor)
{
    m_reactors.remove(reactor);
}

// While a drawing is being set up its UCS means nothing to anybody.
template <class Notice> void ZrEdUcsReactorManager::tellAll(const Notice& notice)
{
    const ZrEditorImp* editor = ZrEditorImp::zrEditorObj();
    if (editor && editor->isEditorReady())
        m_reactors.notify(notice);
}

void ZrEdUcsReactorManager::notifyUcsWillChange(const ZrGeMatrix3d& newUcs)
{
    tellAll([&](ZrEdUcsReactor* reactor) { reactor->currentUcsWillChange(newUcs); });
}

void ZrEdUcsReactorManager::notifyUcsChanged()
{
    tellAll([](ZrEdUcsReactor* reactor) { reactor->currentUcsChanged(); });
}

void ZrEdUcsReactorManager::notifyUcsChangeWasDynamicOriginUpdate()
{
    tellAll([](ZrEdUcsReactor* reactor) { reactor->UcsChangeWasDynamicOriginUpdate(); });
}

bool ZrEdUcsReactorManager::notifyDynamicUcsDetected(ZrDbObjectId entity, const ZrDbSubentId& face,
                                                     const ZrGePlane& plane)
{
    const ZrEditorImp* editor = ZrEditorImp::zrEditorObj();
    // True means that nobody objected. The lambda turns a listener's false into true to stop the
    // round, and the outer negation turns it back: with answers true, false, true the second ends
    // the round, the third isn't asked and the result is false. Without a ready editor nobody is
    // asked and the result is true.
    return !editor || !editor->isEditorReady() || !m_reactors.notifyUntil([&](ZrEdUcsReactor* reactor) {
        return !reactor->dynamicUcsDetected(entity, face, plane);
    });
}

void ZrEdUcsReactorManager::notifyDynamicUcsRestored()
{
    tellAll([](ZrEdUcsReactor* reactor) { reactor->dynamicUcsRestored(); });
}

void ZrEdUcsReactorManager::notifyDynamicUcsSet(ZrDbObjectId entity, const ZrDbSubentId& face,
                                                const ZrDbUcsPlane& plane, double x, double y)
{
    tellAll([&](ZrEdUcsReactor* reactor) { reactor->dynamicUcsSet(entity, face, plane, x, y); });
}

void zredAddUcsReactor(ZrEdUcsReactor* reactor, bool add)
{
    ZrEdUcsReactorManager& manager = ZrEdUcsReactorManager::instance();
    add ? manager.addReactor(reactor) : manager.removeReactor(reactor);
}
