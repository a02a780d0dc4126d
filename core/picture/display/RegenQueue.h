// Objects that have changed and wait for new graphics, each of them once.
#pragma once

#include "base/forward.h"
#include "database/StubSet.h"

class RegenQueue
{
public:
    // While a generation runs, it draws this one too. False: it waits already.
    bool insert(ZrDbStub* entity);
    void insert(const RegenQueue& other);
    bool contains(ZrDbStub* entity) const { return m_queued.contains(entity); }
    int count() const { return static_cast<int>(m_list.size()); }
    void clear();
    void swap(RegenQueue& other);
    bool allCanBeOpened() const;
    const std::vector<ZrDbStub*>& entities() const; // as they were made

    // One generation: the work list in drawing order grows while it is worked off. What was not reached
    // stays queued.
    bool isInRegen() const { return m_isInRegen; }
    const std::vector<ZrDbStub*>& beginRegen();
    void endRegen(std::size_t done); // how many of the list are drawn

private:
    StubSet m_queued;
    mutable std::vector<ZrDbStub*> m_list; // the same; sorted when somebody asks
    mutable bool m_isSorted = true;
    std::vector<ZrDbStub*> m_workList;
    bool m_isInRegen = false;
};
