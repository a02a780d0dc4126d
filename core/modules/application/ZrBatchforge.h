// Work that a service elsewhere does on drawings: items go to those who send them there, results to those who
// wait for them.
#pragma once

#include <string>

#include "base/listeners.h"

class ZrBfWorkitemArgs; // the sender's

class ZrBatchforgeReactor
{
public:
    virtual void submitWorkitem(const ZrBfWorkitemArgs& item) = 0;

protected:
    ~ZrBatchforgeReactor() = default;
};

class ZrBatchforgeHandler
{
public:
    virtual void handleWorkitemProcessed(const std::string& result, bool isDone) = 0;

protected:
    ~ZrBatchforgeHandler() = default;
};

class ZrBatchforge
{
public:
    static ZrBatchforge* instance();
    virtual ~ZrBatchforge() = default;

    void addReactor(ZrBatchforgeReactor* reactor);
    void removeReactor(ZrBatchforgeReactor* reactor);
    void registerHandler(ZrBatchforgeHandler* handler);
    void unregisterHandler(ZrBatchforgeHandler* handler);

    void submitWorkitem(const ZrBfWorkitemArgs& item);
    void handleWorkitemProcessed(bool isDone, const std::string& result);

private:
    ListenerList<ZrBatchforgeReactor*> m_reactors;
    ListenerList<ZrBatchforgeHandler*> m_handlers;
};
