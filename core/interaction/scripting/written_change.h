// Whether an object tells afterwards what a program has written into its list. Nobody should go on as if a
// group had been changed that can't be.
#pragma once

#include <vector>

#include "database/group_lists.h"
#include "runtime/ZrDbObjectId.h"
#include "scripting/object_lists.h"

class WrittenChange
{
public:
    WrittenChange(const resbuf* list, const WrittenGroups& written); // before the object is changed

    // A ListStatus. Rejected: it has taken nothing. The user hears of each group that is as before.
    int end() const;

private:
    ZrDbObjectId m_object;
    ValueList m_before;
    std::vector<const resbuf*> m_written; // that differ from what the object is
};
