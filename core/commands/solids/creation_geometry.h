// What solids and surfaces were made of: DELOBJ says whether it goes.
#pragma once

#include <vector>

#include "runtime/ZrDbObjectId.h"

struct CreationGeometry {
    struct Used {
        ZrDbObjectId source, made;
    };
    std::vector<Used> profiles;
    std::vector<ZrDbObjectId> paths; // guides and axes, too
};

// Below 0 DELOBJ lets the user decide; when he cancels, what was made goes instead.
void deleteCreationGeometry(CreationGeometry geometry);

// Asks whether the objects that a new one was made from go: 0, or 180 when cancelled.
int zredDelObjPrompt(bool& del);
