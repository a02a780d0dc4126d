// Through which a filter of parts (ZrEdSSGetSubSelectFilter) changes which parts of one entity are selected.
// Changes count when all filters have been asked.
#pragma once

#include "runtime/resbuf.h"
#include "selected/SSet.h"

// What an answer does to the parts of an entity.
struct PartChange {
    std::vector<subent_id> answer;    // they come, or go
    std::vector<subent_id> otherwise; // selected ones that go with those that come, or come as others go
};

class ZrEdSubSelectFilterService
{
public:
    using Status = Zorv::ErrorStatus; // eBadArgument: there is no such part

    ZrEdSubSelectFilterService(const ent_id& selected, PartChange& change, bool adds)
        : m_selected(selected), m_change(change), m_adds(adds)
    {
    }

    // Parts of the answer, or of those selected before, by their numbers in the filter's lists.
    Status ssNameX(bool ofAnswer, int index, resbuf*& list) const; // as zredSSNameX tells it; the caller's
    Status remove(bool ofAnswer, int index); // from the answer: it stays as it is; else it isn't selected
    Status add(const resbuf* list, const ZrDbFullSubentPath& part); // selects it

    void apply();

private:
    const std::vector<subent_id>& partsOf(bool ofAnswer) const;

    const ent_id& m_selected;
    PartChange& m_change;
    const bool m_adds;
    std::vector<subent_id> m_added, m_deselected, m_left;
};
