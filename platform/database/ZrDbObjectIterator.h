// A walk over the vertices of a polyline or mesh, or the attributes of a block reference, as they were when
// it began.
#pragma once

#include <vector>

#include "database/ZrDbEntity.h"

namespace zr
{
class Parts;
}

class ZrDbObjectIterator
{
public:
    explicit ZrDbObjectIterator(const zr::Parts& parts);

    void start(bool atBeginning = true, bool skipErased = true);
    bool done() const { return m_at < 0 || m_at >= static_cast<int>(m_parts.size()); }
    void step(bool forward = true, bool skipErased = true);
    ZrDbObjectId objectId() const { return m_parts[static_cast<std::size_t>(m_at)].id; }
    // Not opened: to look at, and to change while the owner is in no drawing.
    ZrDbEntity* entity() const;

private:
    struct Part {
        ZrDbObjectId id;
        ZrDbEntity* loose;
    };
    void skip(bool forward, bool skipErased);

    std::vector<Part> m_parts;
    int m_at = 0;
};
