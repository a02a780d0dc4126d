// The object that a question is about stands out while it is asked.
#pragma once

#include "selected/SSet.h"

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
