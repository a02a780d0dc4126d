// Debuggers for list programs are programs of their own. One that wants to begin signals a semaphore that is
// named after this process; a module then carries the session out. Without it the debugger is told so.
#pragma once

#include "runtime/ZrString.h"

class IListDebugSession
{
public:
    virtual bool isRunning() const = 0;
    virtual void start() = 0; // then the command SLDEBUG is run, which the module brings
    virtual void idle() = 0;

protected:
    ~IListDebugSession() = default;
};

void setLispDebugSessionHost(IListDebugSession* host); // null: the module goes
ZrString getUniqueDbgUtilName(const wchar_t* base);    // both sides know it

void startListDebuggerLink();
void stopListDebuggerLink();
