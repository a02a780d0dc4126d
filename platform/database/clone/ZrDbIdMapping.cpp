#include "database/ZrDbIdMapping.h"

bool ZrDbIdMapping::assign(const ZrDbIdPair& pair)
{
    const auto [place, isNew] = m_places.try_emplace(pair.key, m_pairs.size());
    if (isNew)
        m_pairs.push_back(pair);
    else
        m_pairs[place->second] = pair;
    return isNew;
}

bool ZrDbIdMapping::compute(ZrDbIdPair& pair) const
{
    const auto found = m_places.find(pair.key);
    if (found == m_places.end())
        return false;
    pair = m_pairs[found->second];
    return true;
}

ZrDbObjectId ZrDbIdMapping::find(ZrDbObjectId key) const
{
    const auto found = m_places.find(key);
    return found == m_places.end() ? ZrDbObjectId() : m_pairs[found->second].value;
}

bool ZrDbIdMapping::del(ZrDbObjectId key)
{
    const auto found = m_places.find(key);
    if (found == m_places.end())
        return false;
    m_pairs[found->second] = {};
    m_places.erase(found);
    return true;
}
