// What panels show and change while something goes on, such as a hatch that is being made. A context says
// when it is active; its members are read, written and called as those of all classes (runtime/ZrRxMember.h).
#pragma once

#include "base/listeners.h"
#include "runtime/ZrRxMember.h"

#include <map>

class ZrDiContext;

class ZrDiContextReactor
{
public:
    virtual void contextChanged(ZrDiContext& context) = 0; // its members, or whether it is active

protected:
    ~ZrDiContextReactor() = default;
};

class ZrDiContext : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDiContext)

public:
    bool isActive() const { return subIsActive(); }
    int priority() const { return subPriority(); }

    void addReactor(ZrDiContextReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(ZrDiContextReactor* reactor) { m_reactors.remove(reactor); }
    void notify();

protected:
    virtual bool subIsActive() const { return false; }
    // Of several active ones the highest is shown. 0: it has a place of its own.
    virtual int subPriority() const { return 0; }

private:
    ListenerList<ZrDiContextReactor*> m_reactors;
};

class ZrDiContextManager
{
public:
    void addContext(const wchar_t* name, ZrDiContext* context); // the caller's
    void removeContext(const wchar_t* name) { m_contexts.erase(name); }
    ZrDiContext* getContext(const wchar_t* name) const; // null: there is none
    ZrDiContext* activeContext() const;

private:
    std::map<ZrString, ZrDiContext*> m_contexts;
};

class ZrDiManager
{
public:
    static ZrDiContextManager& getContextManager();
};
