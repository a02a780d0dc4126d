// Programs write lists back that they had read before the objects behind a field changed. The older value
// that these hold is no text that somebody wrote: the field stays.
#pragma once

#include <cstddef>
#include <unordered_set>

#include "database/group_lists.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbObject;
class ZrDbTable;

class ToldValues
{
public:
    static ToldValues& ofDocument();

    void note(const ZrDbObject& object, const resbuf* list); // which is given to a program

    // A list has been read into it. What it showed before that comes back, or its fields go where a new text
    // was written.
    void settle(ZrDbObject& text, const ZrString& before) const;
    void settle(ZrDbTable& table, const ZrDbTable& before) const;

    // Programs that hand on what they know of a polyline leave out the width that it had when it was listed.
    // Where only its corners have another one than they were told, that is what they have changed.
    void completeWidths(resbuf* list);
    // They change one of two groups that say the same, and hand the other on as they got it: that one goes.
    void dropWhatWasLeft(ValueList& list);

private:
    std::unordered_set<std::size_t> m_hashes; // of an object with what its list said
};
