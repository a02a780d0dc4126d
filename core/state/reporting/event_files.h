// Events of the activity log as files, which other programs on this machine may read and delete.
#pragma once

#include "reporting/event_metadata.h"

// A drawing, or what was made of it, before or after what happened.
struct EventSide {
    ZrString versionId; // empty: there was none yet
    ZrString path;
    EventMetadata metadata;
};

struct ActivityEvent {
    ZrString operation;
    EventSide source, target;
    ZrString time; // seconds since 1970
    ZrString userName;
    ZrString product;
};

EventMetadata membersOf(const ActivityEvent& event); // as a file holds them

// Any thread. False: the folder can't be written to.
bool writeEventFile(const ZrString& folder, const ActivityEvent& event);
