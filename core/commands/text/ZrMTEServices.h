// Who runs background tasks for texts and references.
#pragma once

#include "base/forward.h"

class IZrMTEHost
{
public:
    virtual void setExitEvent() = 0;
    virtual bool xrefNotificationStartTask(ZrDbDatabase* database) = 0;

protected:
    ~IZrMTEHost() = default;
};

class ZrMTEServices
{
public:
    static IZrMTEHost* getHost() { return mpZrMTEHost; } // null: no such tasks run
    static void setHost(IZrMTEHost* host) { mpZrMTEHost = host; }

private:
    inline static IZrMTEHost* mpZrMTEHost = nullptr;
};
