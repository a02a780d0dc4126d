#include "base/deferred_functions.h"

#include <vector>

DeferredFunctions* flshellcmd = nullptr;

class DeferredFunctions
{
public:
    int queue(DeferredFunction function, void* argument)
    {
        if (find({function, argument}) != m_entries.end())
            return -1;
        m_entries.push_back({function, argument});
        return 0;
    }

    int remove(DeferredFunction function, void* argument)
    {
        const auto found = find({function, argument});
        if (found == m_entries.end())
            return -1;
        if (found - m_entries.begin() < static_cast<std::ptrdiff_t>(m_next))
            --m_next; // the next one moves into this place
        m_entries.erase(found);
        return 0;
    }

    // A function may start the rest of the pass itself; then nothing is left for this one.
    void run()
    {
        if (m_depth && !more())
            return;
        ++m_depth;
        while (more()) {
            const Entry entry = m_entries[m_next++];
            entry.function(entry.argument);
        }
        if (--m_depth)
            return;
        m_next = 0;
        if (m_deletePending)
            delete this;
    }

    bool more() const { return m_depth && !m_deletePending && m_next < m_entries.size(); }

    void release()
    {
        if (m_depth)
            m_deletePending = true;
        else
            delete this;
    }

private:
    struct Entry {
        DeferredFunction function;
        void* argument;
        bool operator==(const Entry&) const = default;
    };
    std::vector<Entry>::iterator find(const Entry& entry)
    {
        return std::find(m_entries.begin(), m_entries.end(), entry);
    }

    std::vector<Entry> m_entries;
    std::size_t m_next = 0; // to run in this pass
    int m_depth = 0;        // passes that run, one inside the other
    bool m_deletePending = false;
};

DeferredFunctions* fl_new()
{
    return new DeferredFunctions;
}

void fl_del(DeferredFunctions* list)
{
    if (list)
        list->release();
}

int fl_queue(DeferredFunctions* list, DeferredFunction function, void* argument)
{
    return list ? list->queue(function, argument) : -1;
}

int fl_remove(DeferredFunctions* list, DeferredFunction function, void* argument)
{
    return list ? list->remove(function, argument) : -1;
}

void fl_exec(DeferredFunctions* list)
{
    list->run();
}

bool fl_more(DeferredFunctions* list)
{
    return list->more();
}
