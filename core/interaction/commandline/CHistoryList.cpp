#include "commandline/CHistoryList.h"

#include "settings/small_services.h"

ZrString CHistoryList::current() const
{
    return m_position < static_cast<int>(m_entries.size()) ? m_entries[m_position] : ZrString();
}

ZrString CHistoryList::up()
{
    if (!m_entries.empty() && (m_justEntered || m_belowNewest)) {
        m_justEntered = m_belowNewest = false;
        return current();
    }
    if (m_position + 1 < static_cast<int>(m_entries.size())) {
        ++m_position;
        return current();
    }
    return atEnd(m_aboveOldest);
}

ZrString CHistoryList::down()
{
    if (!m_entries.empty() && m_aboveOldest) {
        m_aboveOldest = false;
        return current();
    }
    if (!m_entries.empty() && m_position > 0) {
        --m_position;
        return current();
    }
    return atEnd(m_belowNewest);
}

ZrString CHistoryList::atEnd(bool& beyond)
{
    errbeep();
    if (m_entries.size() == 1)
        return m_entries.front();
    beyond = !m_entries.empty();
    return {};
}

void CHistoryList::enter(const ZrString& text)
{
    m_justEntered = true;
    if (text.empty() || (!m_entries.empty() && text == m_entries.front()))
        return;

    // A recalled input typed again keeps the place of its older copy, so the next one up continues from
    // there.
    const bool recalled = text == current();
    m_entries.push_front(text);
    m_position = recalled ? m_position + 1 : 0;
    if (m_entries.size() > kMostEntries)
        m_entries.pop_back();
}
