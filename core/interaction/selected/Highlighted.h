// The object that a question is about stands out while it is asked.
#pragma once

#include "selected/SSet.h"
#include "variables/system_variables.h"

class Highlighted
{
public:
    explicit Highlighted(const ent_id& entry) : m_entry(entry) { highlightEntry(m_entry, true); }
    ~Highlighted()
    {
        if (!m_entry.entity.isErased())
            highlightEntry(m_entry, false);
    }
    Highlighted(const Highlighted&) = delete;
    Highlighted& operator=(const Highlighted&) = delete;

private:
    const ent_id m_entry;
};

// And so do all that a command has been given.
class AllHighlighted
{
public:
    explicit AllHighlighted(const SSet& objects) : m_objects(getSysVarInt(L"HIGHLIGHT") ? objects : SSet())
    {
        m_objects.draw(true);
    }
    ~AllHighlighted() { m_objects.draw(false); }
    AllHighlighted(const AllHighlighted&) = delete;
    AllHighlighted& operator=(const AllHighlighted&) = delete;

private:
    const SSet m_objects;
};
