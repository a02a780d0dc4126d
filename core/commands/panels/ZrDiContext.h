// What panels show and change while something goes on, such as a hatch that is being made. A context says
// when it is active; its members are read, written and called as those of all classes (runtime/ZrRxMember.h).
#pragma once

#include "runtime/ZrRxMember.h"

#include <map>

class ZrDiContext : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDiContext)

public:
    bool isActive() const { return subIsActive(); }
    int priority() const { return subPriority(); }

protected:
    virtual bool subIsActive() const { return false; }
    virtual int subPriority() const { return 0; } // of several active ones the highest is shown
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
