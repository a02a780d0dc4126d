// Which drawings a drawing shows by itself, not through others, and what has changed about that since the
// activity log last looked.
#pragma once

#include <map>
#include <vector>

#include "runtime/forward.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ReferenceState
{
public:
    enum class Change { Detached, Bound, Attached };
    struct Info {
        ZrString path, savedPath, versionId;
        bool isOverlay = false;
    };
    struct Diff : Info {
        Change change;
    };

    // In the order of the changes above; the next call counts from there. Drawings that aren't loaded have no
    // version to tell of.
    std::vector<Diff> update(ZrDbDatabase& drawing);

private:
    std::map<ZrDbObjectId, Info> m_known; // by the block that holds the reference
};
