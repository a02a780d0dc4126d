// Who follows what happens to viewports: controls, tips and markers that belong to one.
#pragma once

#include "base/forward.h"
#include "base/listeners.h"

class ZrViewportReactor
{
public:
    virtual ~ZrViewportReactor() = default;
    virtual void becameCurrent(ZrViewport*) {} // the user works in it from now on
    virtual void zrZrViewportViewBeginCreate(ZrViewport*) {}
    virtual void zrZrViewportViewCreated(ZrViewport*, ZrGsView*) {}
    virtual void zrZrViewportBeginClose(ZrViewport*) {}
    virtual void zrZrViewportSplitted(ZrViewport*, ZrViewport*) {} // the second is new
    virtual void zrZrViewportViewInitialized(ZrViewport*) {}
    virtual void zrZrViewportViewBeginDestroy(ZrViewport*, ZrGsView*) {}
    virtual void zrZrViewportLockStatusChanged(ZrViewport*, bool) {}
    virtual void zrZrViewportGeoDataUpdated(ZrViewport*) {}
    virtual void zrZrViewportVisualStyleChanged(ZrViewport*, ZrDbObjectId, ZrDbObjectId) {} // old, new
    virtual void zrZrViewportContextChanged(ZrViewport*, int) {} // of ZrViewport::Context
};

class ZrViewportReactorMgr
{
public:
    static ZrViewportReactorMgr& instance();

    void addReactor(ZrViewportReactor* reactor);
    void removeReactor(ZrViewportReactor* reactor) { m_reactors.remove(reactor); }
    template <class... Parameters, class... Values>
    void notify(void (ZrViewportReactor::*notice)(Parameters...), Values... values)
    {
        m_reactors.notify([&](ZrViewportReactor* reactor) { (reactor->*notice)(values...); });
    }

private:
    ListenerList<ZrViewportReactor*> m_reactors;
};

// Who wants to know when the user's view has settled.
class ZrEdViewFinalChangeReactor
{
public:
    virtual ~ZrEdViewFinalChangeReactor() = default;
    virtual void ViewFinalChange() {}
    virtual void ViewportChanged(int, int) {} // where it was picked: 0 to 2048 across the drawing area
    // A border was dragged from one place to another, in shares of the drawing area. True: with Control,
    // which has cut a tile.
    virtual void ViewportsResized(float, float, float, float, bool) {}
    virtual void ViewportCycled() {}
    virtual void ViewTransitionInBetween() {}
    virtual void UpdateMultiViewport() {} // another viewport is the current one, or there are others now
    virtual void TrackWindTileModeUpdate() {}
};

class ZrEdViewFinalChangeManager
{
public:
    static ZrEdViewFinalChangeManager& instance();

    void addReactor(ZrEdViewFinalChangeReactor* reactor);
    void removeReactor(ZrEdViewFinalChangeReactor* reactor) { m_reactors.remove(reactor); }
    template <class... Parameters, class... Values>
    void notify(void (ZrEdViewFinalChangeReactor::*notice)(Parameters...), Values... values)
    {
        m_reactors.notify([&](ZrEdViewFinalChangeReactor* reactor) { (reactor->*notice)(values...); });
    }

private:
    ListenerList<ZrEdViewFinalChangeReactor*> m_reactors;
};

void zredUpdateMultiViewportsOrbitronTransparency(); // tells of UpdateMultiViewport
