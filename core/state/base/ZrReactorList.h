// Reactors of one notifier, called in the order of their addresses. The list doesn't own them. A notice that
// a reactor causes on the same list is dropped: nobody may rely on one.
#pragma once

#include <map>

template <class Reactor, class Notifier, class Data = void> class ZrReactorList
{
public:
    void add(Reactor* reactor)
    {
        if (reactor)
            m_reactors[reactor] = true;
    }

    void remove(Reactor* reactor)
    {
        const auto found = m_reactors.find(reactor);
        if (found == m_reactors.end())
            return;
        if (!m_notifying) {
            m_reactors.erase(found);
            return;
        }
        found->second = false;
        m_needsCleaning = true;
    }

    void notify1(void (Reactor::*member)(Notifier*), Notifier* notifier)
    {
        if (member)
            notify([&](Reactor* reactor) { (reactor->*member)(notifier); });
    }

    void notify2(void (Reactor::*member)(Notifier*, Data*), Notifier* notifier, Data* data)
    {
        if (member)
            notify([&](Reactor* reactor) { (reactor->*member)(notifier, data); });
    }

    template <class Function> void notify(const Function& function)
    {
        if (m_notifying)
            return;
        const Walk walk(*this);
        for (const auto& [reactor, active] : m_reactors)
            if (active)
                function(reactor);
    }

    bool isEmpty() const { return m_reactors.empty(); }

private:
    std::map<Reactor*, bool> m_reactors; // false: removed while a notice went round
    bool m_needsCleaning = false;
    bool m_notifying = false;

    // Also ends the notice when a reactor throws.
    class Walk
    {
    public:
        explicit Walk(ZrReactorList& list) : m_list(list) { m_list.m_notifying = true; }
        ~Walk()
        {
            m_list.m_notifying = false;
            m_list.clean();
        }

    private:
        ZrReactorList& m_list;
    };

    void clean()
    {
        if (m_needsCleaning)
            std::erase_if(m_reactors, [](const auto& entry) { return !entry.second; });
        m_needsCleaning = false;
    }
};
