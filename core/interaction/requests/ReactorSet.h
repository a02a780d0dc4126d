// Listeners that may come and go while they are told something.
#pragma once

#include <map>

// Walks go by address. A listener that leaves during a walk isn't called any more; a walk inside a walk of
// the same set reaches nobody.
template <class Reactor> class ReactorSet
{
public:
    bool addReactor(Reactor reactor) // false: already there
    {
        const auto [entry, added] = m_entries.try_emplace(reactor, true);
        const bool wasActive = !added && entry->second;
        entry->second = true;
        return !wasActive;
    }

    bool removeReactor(Reactor reactor) // false: not there
    {
        const auto entry = m_entries.find(reactor);
        if (entry == m_entries.end())
            return false;
        const bool wasActive = entry->second;
        entry->second = false;
        if (m_visiting)
            m_erasePending = true;
        else
            m_entries.erase(entry);
        return wasActive;
    }

    bool contains(Reactor reactor) const
    {
        const auto entry = m_entries.find(reactor);
        return entry != m_entries.end() && entry->second;
    }

    bool isEmpty() const { return m_entries.empty(); }

    // The visitor answers whether to go on; false when it ended the walk, or another walk goes on.
    template <class Visitor> bool visitReactors(Visitor visitor)
    {
        if (m_visiting)
            return false;
        const Walk walk(*this);
        for (auto& [reactor, active] : m_entries) {
            if (active && !visitor(reactor))
                return false;
        }
        return true;
    }

private:
    struct Walk {
        explicit Walk(ReactorSet& set) : set(set) { set.m_visiting = true; }
        ~Walk()
        {
            set.m_visiting = false;
            if (set.m_erasePending)
                std::erase_if(set.m_entries, [](const auto& entry) { return !entry.second; });
            set.m_erasePending = false;
        }
        ReactorSet& set;
    };

    std::map<Reactor, bool> m_entries;
    bool m_visiting = false;
    bool m_erasePending = false;
};
