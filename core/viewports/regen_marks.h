// What a regeneration notes at each viewport while it runs.
#pragma once

#include <memory>

#include "base/index_visit.h"

struct RegenMarks {
    enum Type : short { Screen = 0, Vectors = 1, HiddenLines = 2, Faces = 3 };

    short type = Screen;
    bool isSuppressed = false; // nothing is put out here
    bool elaborates = false;   // dashes are worked out in this viewport for all
    bool needsRefresh = false;
    bool isIncomplete = false; // the user has interrupted: objects are missing
    bool hasRegened2d = false; // while a 3D view shows, the flat picture is made on first need
    short frozenDepth = 0;     // depth of the generation list at which it was taken off for a frozen layer
    index_visit visit;
    std::shared_ptr<void> linetypeWalk; // of whoever draws dashes
    std::shared_ptr<void> grid;         // what is shown of it, for whoever draws it
};
