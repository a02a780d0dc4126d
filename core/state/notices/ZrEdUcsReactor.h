// Who wants to hear that the user coordinate system changes.
#pragma once

#include "base/forward.h"
#include "base/listeners.h"

// Every handler has a body, so a listener overrides only those it needs.
class ZrEdUcsReactor
{
public:
    virtual ~ZrEdUcsReactor() = default;
    virtual void currentUcsWillChange(const ZrGeMatrix3d&) {}
    virtual void currentUcsChanged() {}
    virtual void UcsChangeWasDynamicOriginUpdate() {}
    // The default true raises no objection; a single false makes notifyDynamicUcsDetected return
    // false.
    virtual bool dynamicUcsDetected(ZrDbObjectId, const ZrDbSubentId&, const ZrGePlane&) { return true; }
    virtual void dynamicUcsRestored() {}
    virtual void dynamicUcsSet(ZrDbObjectId, const ZrDbSubentId&, const ZrDbUcsPlane&, double, double) {}
};

class ZrEdUcsReactorManager
{
public:
    static ZrEdUcsReactorManager& instance();

    void addReactor(ZrEdUcsReactor* reactor);
    void removeReactor(ZrEdUcsReactor* reactor);

    void notifyUcsWillChange(const ZrGeMatrix3d& newUcs);
    void notifyUcsChanged();
    void notifyUcsChangeWasDynamicOriginUpdate();
    bool notifyDynamicUcsDetected(ZrDbObjectId entity, const ZrDbSubentId& face, const ZrGePlane& plane);
    void notifyDynamicUcsRestored();
    void notifyDynamicUcsSet(ZrDbObjectId entity, const ZrDbSubentId& face, const ZrDbUcsPlane& plane,
                             double x, double y);

private:
    // Bare pointers, not owned: a listener has to be removed before it is destroyed, since the
    // destructor above doesn't do this.
    ListenerList<ZrEdUcsReactor*> m_reactors;

    // Defined in the source file, so it can be used only there.
    template <class Notice> void tellAll(const Notice& notice);
};

void zredAddUcsReactor(ZrEdUcsReactor* reactor, bool add);
