// Graphics that belong to no drawing, for each open document.
#pragma once

#include "base/listeners.h"
#include "gi/ZrGiTransientManager.h"

class ZrGiTransientManagerImp;
class ZrTransient;

// Hears of each transient before its picture goes.
class IZrGiTransientReactor
{
public:
    virtual ~IZrGiTransientReactor() = default;
    virtual void onTransientErased(const ZrGiDrawable* transient) = 0;
};

class ZrTransientManagerService
{
public:
    static ZrTransientManagerService& getTransientManagerService();

    void addReactor(IZrGiTransientReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(IZrGiTransientReactor* reactor) { m_reactors.remove(reactor); }
    void fireTransientErased(const ZrGiDrawable* transient);
    void forget(const ZrTransient* transient); // it ends, in whichever document it is shown

    void addManager(ZrGiTransientManagerImp* manager) { m_managers.add(manager); }
    void removeManager(ZrGiTransientManagerImp* manager) { m_managers.remove(manager); }

private:
    ListenerList<IZrGiTransientReactor*> m_reactors;
    ListenerList<ZrGiTransientManagerImp*> m_managers;
};

ZrGiTransientManager* zrgiGetTransientManager(); // of the current document; null without one
