// Who takes the events of the activity log, and where they are left for him.
#pragma once

#include "runtime/ZrString.h"

class ICollabGraphServices
{
public:
    virtual ~ICollabGraphServices() = default;
    virtual bool isTolvanCollabGraphEnabled() const = 0; // the user wants the log
    virtual ZrString eventsToPost() const = 0;           // the folder of the event files
    virtual ZrString savedVersions() const = 0;          // the folder of what the log knows of drawings
};

// Files on this machine only: in the folder that the user's settings name, else the machine's.
ICollabGraphServices& localActivityServices();
