// What has come in place of edges that are gone: these have another shape now, and are other objects.
#pragma once

#include <map>
#include <set>

#include "hatchfollowing/hatch_change.h"

bool isFlat(ZrDbObjectId id); // the area of a body is another one than that of its outline

class HeirsOfEdges
{
public:
    void add(ZrDbObjectId edge, const ZrDbObjectIdArray& heirs);
    void clear();
    bool isUnited(ZrDbObjectId heir) const { return m_united.contains(heir); }

    void takeOver(ZrDbObjectId hatch, HatchChange& change) const;

private:
    ZrDbObjectIdArray heirsOf(ZrDbObjectId edge) const;

    std::map<ZrDbObjectId, ZrDbObjectIdArray> m_heirs;
    std::set<ZrDbObjectId> m_regions, m_united; // among the heirs; the latter with solids
};
