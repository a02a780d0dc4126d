// Who takes the events of the activity log, and where they are left for him.
#pragma once

#include <functional>

#include "runtime/ZrString.h"

struct TrailwiseLANSettings {
    ZrString commonFolder;            // of all who share one activity log; it may lie on another machine
    ZrString eventsToPost;            // the folder of the event files
    ZrString databaseFile, csvFolder; // where companion programs keep what they have read
};

class ICollabGraphServices
{
public:
    virtual ~ICollabGraphServices() = default;
    virtual bool isTolvanCollabGraphEnabled() const = 0; // the user wants the log
    virtual TrailwiseLANSettings getSettings() const = 0;
    virtual ZrString savedVersions() const = 0; // the folder of what the log knows of drawings

    virtual bool startServices() = 0; // false: nobody takes the events, they stay where they are
    virtual void endServices() = 0;   // when all tasks are done, if that doesn't take too long
    virtual void logEventInvoker(std::function<void()> task) = 0; // beside the main thread, in order
    virtual void syncNow() = 0; // after these tasks, who takes the events hears that there are some
};

// Files on this machine, unless the settings name another folder, and the companion programs that the
// machine's settings name.
ICollabGraphServices& localActivityServices();
