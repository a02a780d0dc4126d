// Programs write lists back that they had read before the objects behind a field changed. The older value
// that these hold is no text that somebody wrote: the field stays.
#pragma once

#include <cstddef>
#include <unordered_set>

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbObject;
class ZrDbTable;

class ToldValues
{
public:
    static ToldValues& ofDocument();

    void note(const ZrDbObject& object); // its list is given to a program

    // A list has been read into it. What it showed before that comes back, or its fields go where a new text
    // was written.
    void settle(ZrDbObject& text, const ZrString& before) const;
    void settle(ZrDbTable& table, const ZrDbTable& before) const;

private:
    void note(ZrDbObjectId object, const ZrString& text);
    bool has(ZrDbObjectId object, const ZrString& text) const;

    std::unordered_set<std::size_t> m_hashes; // of an object with what it showed
};
