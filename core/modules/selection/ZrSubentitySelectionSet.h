// Faces, edges or other parts of one object, as modules gather them.
#pragma once

#include <vector>

#include "database/ZrDbFullSubentPath.h"

class ZrDbEntity;

// Each part once, in the order in which they came.
class ZrSubentitySelectionSet
{
public:
    int length() const { return static_cast<int>(m_parts.size()); }
    const ZrDbSubentId& operator[](int index) const { return m_parts[static_cast<std::size_t>(index)]; }
    auto begin() const { return m_parts.begin(); }
    auto end() const { return m_parts.end(); }

    Zorv::ErrorStatus add(const ZrDbSubentId& part);    // eBadArgument: it is there already
    Zorv::ErrorStatus remove(const ZrDbSubentId& part); // eBadArgument: it isn't there
    void removeAll() { m_parts.clear(); }
    bool find(const ZrDbSubentId& part, int& index, int start = 0) const;
    bool contains(const ZrDbSubentId& part, int start = 0) const;
    bool containsAll(const ZrSubentitySelectionSet& parts) const;
    bool operator==(const ZrSubentitySelectionSet& other) const; // the same parts in any order

private:
    std::vector<ZrDbSubentId> m_parts;
};

// What pick after pick has brought, the newest last.
class ZrSubentitySelectionSets
{
public:
    int length() const { return static_cast<int>(m_picks.size()); }
    const ZrSubentitySelectionSet& operator[](int index) const
    {
        return m_picks[static_cast<std::size_t>(index)];
    }
    const ZrSubentitySelectionSet& first() const { return m_picks.front(); } // there has to be one
    const ZrSubentitySelectionSet& last() const { return m_picks.back(); }

    void add(const ZrSubentitySelectionSet& pick) { m_picks.push_back(pick); }
    void add(const ZrDbSubentId& part);
    void removeLast();
    void removeAll() { m_picks.clear(); }
    void remove(const ZrDbSubentId& part); // from every pick; those that had nothing else go
    bool contains(const ZrDbSubentId& part) const;
    void getUniqueSet(ZrSubentitySelectionSet& all) const; // adds each part once

private:
    std::vector<ZrSubentitySelectionSet> m_picks;
};

Zorv::ErrorStatus highlightSubent(const ZrDbEntity* entity, const ZrDbSubentId& part);
Zorv::ErrorStatus dehighlightSubent(const ZrDbEntity* entity, const ZrDbSubentId& part);
