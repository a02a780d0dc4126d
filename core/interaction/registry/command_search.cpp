/*
 * Builds one list of searchable texts, from the described commands and from the ways without a
 * command, and ranks it against the words sought. Commands come first in that list, so an index
 * below their number means a command and a higher one a way. The constructor fills the lists once
 * and a search only reads them.
 */
#include "registry/command_search.h"

#include <algorithm>
#include <numeric>

CommandSearch::CommandSearch() : m_ways(waysWithoutCommand())
{
    for (const CommandsForPurpose& purpose : commandsByPurpose())
        for (const DescribedCommand& each : purpose.commands) {
            m_commands.push_back(each);
            m_texts.push_back({each.name, otherNamesOf(each.name) + L" " + each.does});
        }
    for (const DescribedCommand& each : m_ways)
        m_texts.push_back({each.name, each.does});
}

CommandSearch::Found CommandSearch::find(const ZrString& words) const
{
    const std::vector<double> fits = howWellTheyFit(words, m_texts);
    std::vector<std::size_t> order(m_texts.size());
    std::iota(order.begin(), order.end(), 0U);
    // A stable order keeps commands before ways on a tie: beside a command that fits at 3, a way
    // at 3 is kept and one at 2 is dropped.
    std::ranges::stable_sort(order, std::greater(), [&](std::size_t i) { return fits[i]; });
    Found found;
    double best = 0; // of the commands
    for (const std::size_t i : order) {
        if (fits[i] == 0)
            break;
        if (i < m_commands.size()) {
            best = std::max(best, fits[i]);
            found.commands.push_back(m_commands[i]);
        } else if (found.way.empty() && fits[i] >= best) {
            found.way = m_ways[i - m_commands.size()].does;
        }
    }
    return found;
}
