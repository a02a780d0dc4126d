// Applications that know which parts of their entities belong together.
#pragma once

#include <algorithm>
#include <vector>

#include "geometry/matrices.h"
#include "selected/picking_record.h"
#include "selection/ZrEdSubSelectFilterService.h"

class ZrEdSSGetSubSelectFilter;

inline bool holdsPart(const std::vector<subent_id>& parts, const subent_id& part) // however it was reached
{
    return std::ranges::any_of(parts, [&](const subent_id& own) { return own.id == part.id; });
}

// The entry's parts are about to come to those that are selected of its entity, or to leave them.
PartChange askAboutParts(const ent_id& selected, const ent_id& entry, bool adds, int flags);

// The parts of an entity that are drawn with a marker.
class PartFinder
{
public:
    // Where the user picked, in the world, and which parts stand selected, to which the answer adds or not.
    PartFinder(const ZrDbEntity& entity, const ZrGePoint3d& pick, const ent_id& selected, bool adds);

    bool isServed() const { return !m_filters.empty(); } // by an application
    ZrArray<ZrDbFullSubentPath> at(ZrDb::SubentType type, long long marker) const;

private:
    const ZrDbEntity& m_entity;
    const ZrGePoint3d m_pick;
    ZrArray<ZrDbFullSubentPath> m_selected;
    const bool m_adds;
    const std::vector<ZrEdSSGetSubSelectFilter*> m_filters;
    ZrGeMatrix3d m_view;
};
