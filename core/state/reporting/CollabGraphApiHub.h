// Where the activity log meets a module that keeps drawings online: the module hears of what happens to its
// drawings, and may tell another one what became of that. Without a module nobody hears.
#pragma once

#include "runtime/ZrString.h"

struct ActivityEvent;
struct SendEventResponse; // the modules' own

class IOnlineDrawings
{
public:
    virtual bool keeps(const ZrString& path) const = 0;
    virtual int sendEvent(const ActivityEvent& event) = 0;
    virtual int sendQueuedEventsProcessing() = 0; // those that waited for the network
protected:
    ~IOnlineDrawings() = default;
};

class ISendResults
{
public:
    virtual void handleSendEventResult(const SendEventResponse& response) = 0;

protected:
    ~ISendResults() = default;
};

// Main thread. The module sets the members, and clears them before it goes.
class CollabGraphApiHub
{
public:
    static CollabGraphApiHub& instance();

    IOnlineDrawings* drawings = nullptr;
    ISendResults* results = nullptr;

    // 0 without a module.
    int sendEvent(const ActivityEvent& event) const { return drawings ? drawings->sendEvent(event) : 0; }
    int sendQueuedEventsProcessing() const { return drawings ? drawings->sendQueuedEventsProcessing() : 0; }
    void handleSendEventResult(const SendEventResponse& response) const
    {
        if (results)
            results->handleSendEventResult(response);
    }
};
