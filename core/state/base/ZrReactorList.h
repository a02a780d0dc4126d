// Reactors of one notifier, in the order in which they came. The list doesn't own them. A notice that a
// reactor causes on the same list is dropped: nobody may rely on one.
#pragma once

#include "base/listeners.h"

template <class Reactor, class Notifier, class Data = void> class ZrReactorList
{
public:
    void add(Reactor* reactor)
    {
        if (reactor)
            m_reactors.add(reactor);
    }
    void remove(Reactor* reactor) { m_reactors.remove(reactor); }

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
        if (m_isNotifying)
            return;
        const Walk walk(m_isNotifying);
        m_reactors.notify(function);
    }

    bool isEmpty() const { return m_reactors.isEmpty(); }

private:
    // Also ends the notice when a reactor throws.
    class Walk
    {
    public:
        explicit Walk(bool& isNotifying) : m_isNotifying(isNotifying) { m_isNotifying = true; }
        ~Walk() { m_isNotifying = false; }

    private:
        bool& m_isNotifying;
    };

    ListenerList<Reactor*> m_reactors;
    bool m_isNotifying = false;
};
