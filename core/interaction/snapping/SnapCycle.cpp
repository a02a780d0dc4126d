/*
 * Steps through the snap places under a resting pointer and highlights the objects of the one
 * shown. begin() fills the list, step() goes round it and end() empties it; current() ends it by
 * itself once the pointer differs. The highlight follows m_current, so it is switched off before
 * the index or list changes.
 */
#include "snapping/SnapCycle.h"

#include <algorithm>

#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"

namespace
{
bool isSame(const FoundSnap& a, const FoundSnap& b)
{
    return a.mode == b.mode && a.point == b.point && a.entity == b.entity;
}
} // namespace

const FoundSnap* SnapCycle::current(const ZrGePoint2d& pointer)
{
    if (pointer != m_pointer)
        end();
    return m_places.empty() ? nullptr : &m_places[m_current];
}

void SnapCycle::begin(const ZrGePoint2d& pointer, std::vector<FoundSnap> places)
{
    end();
    m_pointer = pointer;
    // Sorting comes before the search for duplicates, so that of equal places the nearest stays.
    std::ranges::stable_sort(places, {}, &FoundSnap::distance);
    for (FoundSnap& place : places)
        if (std::ranges::none_of(m_places, [&](const FoundSnap& known) { return isSame(known, place); }))
            m_places.push_back(std::move(place));
    highlight(true);
}

void SnapCycle::step()
{
    highlight(false);
    // Needs a running cycle, as the remainder by an empty list's size is undefined. After the last
    // place comes the first.
    m_current = (m_current + 1) % m_places.size();
    highlight(true);
}

void SnapCycle::end()
{
    highlight(false);
    m_places.clear();
    m_current = 0;
}

void SnapCycle::highlight(bool on) const
{
    if (m_places.empty())
        return;
    const FoundSnap& shown = m_places[m_current];
    for (const ZrDbObjectId id : {shown.entity, shown.other})
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity)
            on ? entity->highlight() : entity->unhighlight();
}

SnapCycle* currentSnapCycle()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<SnapCycle>() : nullptr;
}
