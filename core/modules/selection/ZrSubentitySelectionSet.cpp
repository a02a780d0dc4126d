/*
 * Keeps chosen subentities in order and without duplicates, and groups them by pick so that the
 * last pick can be taken back. ZrSubentitySelectionSets holds one set for each pick, and
 * getUniqueSet merges them. Two free functions switch the highlighting of a part on and off.
 */
#include "modules/selection/ZrSubentitySelectionSet.h"

#include <algorithm>

#include "database/ZrDbEntity.h"

Zorv::ErrorStatus ZrSubentitySelectionSet::add(const ZrDbSubentId& part)
{
    if (contains(part))
        return Zorv::eBadArgument;
    m_parts.push_back(part);
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrSubentitySelectionSet::remove(const ZrDbSubentId& part)
{
    return std::erase(m_parts, part) ? Zorv::eOk : Zorv::eBadArgument;
}

bool ZrSubentitySelectionSet::find(const ZrDbSubentId& part, int& index, int start) const
{
    // The start is forced into the list: -3 becomes 0, and 9 in a set of 4 becomes 4, the end,
    // where nothing is found. `index` changes only on success.
    const auto found = std::find(m_parts.begin() + std::clamp(start, 0, length()), m_parts.end(), part);
    if (found == m_parts.end())
        return false;
    index = static_cast<int>(found - m_parts.begin());
    return true;
}

bool ZrSubentitySelectionSet::contains(const ZrDbSubentId& part, int start) const
{
    int index = 0;
    return find(part, index, start);
}

bool ZrSubentitySelectionSet::containsAll(const ZrSubentitySelectionSet& parts) const
{
    return std::ranges::all_of(parts, [this](const ZrDbSubentId& part) { return contains(part); });
}

bool ZrSubentitySelectionSet::operator==(const ZrSubentitySelectionSet& other) const
{
    // Order doesn't count. Equal length and containment are enough, because add lets no part in
    // twice.
    return length() == other.length() && containsAll(other);
}

void ZrSubentitySelectionSets::add(const ZrDbSubentId& part)
{
    m_picks.emplace_back().add(part);
}

void ZrSubentitySelectionSets::removeLast()
{
    if (!m_picks.empty())
        m_picks.pop_back();
}

void ZrSubentitySelectionSets::remove(const ZrDbSubentId& part)
{
    for (ZrSubentitySelectionSet& pick : m_picks)
        pick.remove(part);
    // Sets that have become empty go too; otherwise removeLast could take back a pick that no
    // longer holds anything.
    std::erase_if(m_picks, [](const ZrSubentitySelectionSet& pick) { return pick.length() == 0; });
}

bool ZrSubentitySelectionSets::contains(const ZrDbSubentId& part) const
{
    return std::ranges::any_of(m_picks,
                               [&](const ZrSubentitySelectionSet& pick) { return pick.contains(part); });
}

void ZrSubentitySelectionSets::getUniqueSet(ZrSubentitySelectionSet& all) const
{
    for (const ZrSubentitySelectionSet& pick : m_picks)
        for (const ZrDbSubentId& part : pick)
            all.add(part);
}

Zorv::ErrorStatus highlightSubent(const ZrDbEntity* entity, const ZrDbSubentId& part)
{
    return entity ? entity->highlight({ZrDbObjectIdArray(), part}, true) : Zorv::eBadArgument;
}

Zorv::ErrorStatus dehighlightSubent(const ZrDbEntity* entity, const ZrDbSubentId& part)
{
    return entity ? entity->unhighlight({ZrDbObjectIdArray(), part}, true) : Zorv::eBadArgument;
}
