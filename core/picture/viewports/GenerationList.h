// The viewports that a context draws into. Who narrows them for a while puts his list on those before.
#pragma once

#include <span>
#include <utility>
#include <vector>

#include "base/forward.h"

class GenerationList
{
public:
    using Viewports = std::span<ZrViewport* const>;

    Viewports drawn() const { return m_drawn; }
    // Somebody else's, who keeps them there meanwhile. Answers those before.
    Viewports draw(Viewports viewports) { return std::exchange(m_drawn, viewports); }

    void set(const std::vector<ZrViewport*>& viewports) // in place of the last list
    {
        m_lists[m_last] = viewports;
        m_drawn = m_lists[m_last];
    }
    Viewports push(const std::vector<ZrViewport*>& viewports) // answers those before, for pop
    {
        const Viewports before = m_drawn;
        if (++m_last == m_lists.size())
            m_lists.emplace_back();
        set(viewports);
        return before;
    }
    void pop(Viewports before)
    {
        --m_last;
        m_drawn = before;
    }

private:
    Viewports m_drawn;
    std::vector<std::vector<ZrViewport*>> m_lists{1}; // they keep their room
    std::size_t m_last = 0;
};
