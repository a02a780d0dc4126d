// Whether linetypes and styles of one name look alike in two drawings, with all that they refer to.
#pragma once

#include <set>
#include <vector>

#include "database/ZrDbIdMapping.h"

class ZrDbLinetypeTableRecord;
class ZrDbObject;

namespace zr
{

class StyleComparison
{
public:
    explicit StyleComparison(const ZrDbIdMapping& map) : m_map(map) {}

    // Notes what users would miss of the original, and goes on to what it refers to. Each is looked at once.
    void compare(const ZrDbObject& original, const ZrDbObject& present);

    const std::vector<ZrString>& names() const { return m_names; }     // "text style Standard"
    const std::vector<ZrDbIdPair>& blocks() const { return m_blocks; } // such as arrowheads: still to compare

private:
    bool holdTheSame(const ZrDbObject& original, const ZrDbObject& present);
    bool holdTheSameForKinds(const ZrDbObject& original, const ZrDbObject& present);

    const ZrDbIdMapping& m_map;
    std::set<const ZrDbObject*> m_compared;
    std::vector<ZrString> m_names;
    std::vector<ZrDbIdPair> m_blocks;
};

// False also for those with figures, which only a whole comparison tells apart.
bool haveSameDashes(const ZrDbLinetypeTableRecord& original, const ZrDbLinetypeTableRecord& present);

} // namespace zr
