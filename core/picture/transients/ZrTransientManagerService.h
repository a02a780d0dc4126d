// Graphics that belong to no drawing, for each open document.
#pragma once

#include "base/forward.h"
#include "base/listeners.h"
#include "gi/ZrGiTransientManager.h"

class ZrGiTransientManagerImp;
class ZrRxObject;

// Hears of each transient before its picture goes. One that ends is an address and no more.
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

    ZrGiTransientManagerImp* getTransientManager(const ZrApDocument* document); // null: it is closed

    void addReactor(IZrGiTransientReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(IZrGiTransientReactor* reactor) { m_reactors.remove(reactor); }
    void fireTransientErased(const ZrGiDrawable* transient);

    void addManager(ZrGiTransientManagerImp* manager) { m_managers.add(manager); }
    void removeManager(ZrGiTransientManagerImp* manager) { m_managers.remove(manager); }

private:
    ZrTransientManagerService();
    static void erased(const ZrRxObject* object); // it ends, in whichever document it is shown

    ListenerList<IZrGiTransientReactor*> m_reactors;
    ListenerList<ZrGiTransientManagerImp*> m_managers;
};

ZrGiTransientManager* zrgiGetTransientManager(); // of the current document; null without one
