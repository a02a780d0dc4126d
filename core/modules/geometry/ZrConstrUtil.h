// For modules that let users constrain what they draw.
#pragma once

#include "runtime/forward.h"
#include "runtime/ZrDbObjectId.h"

class ZrConstrUtil
{
public:
    // The constraints in the plane that the user works in, at his elevation. Null: there are none yet.
    static ZrDbObjectId getConstraintGroup(ZrDbDatabase* database, bool createIfMissing);
};

// Whether several dimensions that hold objects were picked first: two that are shown on paper, or nothing but
// such dimensions.
bool containsMultipleDimensionConstraints();
