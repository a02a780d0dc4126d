// Listeners in the order in which they came. They may leave, join and notify while a notice runs: who left is
// not called any more, who joined hears the next notice.
#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

template <class Listener> class ListenerList
{
public:
    // A listener is called once, however often it is added.
    bool add(const Listener& listener)
    {
        if (contains(listener))
            return false;
        m_entries.push_back({listener, true});
        return true;
    }

    bool remove(const Listener& listener)
    {
        const auto found = find(listener);
        if (found == m_entries.end())
            return false;
        if (!m_walks) {
            m_entries.erase(found);
            return true;
        }
        found->listens = false;
        m_someLeft = true;
        return true;
    }

    bool contains(const Listener& listener) const
    {
        for (const Entry& each : m_entries)
            if (each.listens && each.listener == listener)
                return true;
        return false;
    }

    // Asked within a notice, which may have made the listener go.
    bool hasLeft(const Listener& listener) const { return m_someLeft && !contains(listener); }

    bool isEmpty() const
    {
        return std::none_of(m_entries.begin(), m_entries.end(), [](const Entry& e) { return e.listens; });
    }

    template <class Function> void notify(const Function& function)
    {
        notifyUntil([&](const Listener& listener) {
            function(listener);
            return false;
        });
    }

    // Stops at the first listener whose answer is true, and answers so.
    template <class Function> bool notifyUntil(const Function& function)
    {
        if (m_entries.empty())
            return false;
        const Walk walk(*this);
        for (std::size_t i = 0, count = m_entries.size(); i < count; ++i) {
            if (!m_entries[i].listens)
                continue;
            const Listener listener = m_entries[i].listener; // the vector may grow meanwhile
            if (function(listener))
                return true;
        }
        return false;
    }

private:
    struct Entry {
        Listener listener;
        bool listens;
    };

    // Places stay as they are until the outermost notice has ended.
    class Walk
    {
    public:
        explicit Walk(ListenerList& list) : m_list(list) { ++m_list.m_walks; }
        ~Walk()
        {
            if (--m_list.m_walks == 0 && std::exchange(m_list.m_someLeft, false))
                std::erase_if(m_list.m_entries, [](const Entry& entry) { return !entry.listens; });
        }

    private:
        ListenerList& m_list;
    };

    std::vector<Entry> m_entries;
    int m_walks = 0;
    bool m_someLeft = false; // during a notice

    auto find(const Listener& listener)
    {
        return std::find_if(m_entries.begin(), m_entries.end(),
                            [&](const Entry& entry) { return entry.listens && entry.listener == listener; });
    }
};
