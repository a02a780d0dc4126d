/*
 * Decides which ways of selecting a prompt accepts, and turns the number of a typed keyword back
 * into such a way. The constructor goes through the table of ways, leaves out those that the
 * caller's letters exclude and puts the command's own keywords behind the rest. Because offer lets
 * the list of ways and the keyword texts grow in step, at can find a way by its number alone.
 */
#include "selection/private/selection_ways.h"

#include "application/messages.h"
#include "input/message_names.h"
#include "requests/keyword_text.h"
#include "selection/message_names.h"

namespace
{

struct Way {
    SelectionWay way;
    const wchar_t* letters;
    const wchar_t* name;
    unsigned message;
};
// The order of the rows is the order of the keywords, and so of their numbers.
constexpr Way all[] = {
#define ZR_WAY(way, letters, name, message) {SelectionWay::way, letters, name, message},
#include "selection/selection_ways.inc"
#undef ZR_WAY
};

// The first row that matches wins: letters with both B and C demand Crossing.
constexpr struct {
    wchar_t letter;
    SelectionWay way;
} demands[] = {{L'C', SelectionWay::Crossing},
               {L'B', SelectionWay::Box},
               {L'Q', SelectionWay::QuickFence},
               {L'F', SelectionWay::Fence}};

} // namespace

void SelectionWays::offer(SelectionWay way, unsigned message, const wchar_t* name)
{
    m_expected += (m_ways.empty() ? L"" : L"/") + rcCoreMsg(message);
    m_ways.push_back(way);
    m_local += rcCoreMsg(message) + L" ";
    m_global += ZrString(name) + L" ";
}

// "Select objects or [Fit/Window]: "
static std::vector<ZrString> wordsInBrackets(const ZrString& prompt)
{
    std::vector<ZrString> words;
    const std::size_t open = prompt.find(L'['), close = prompt.find(L']', open);
    if (open == ZrString::npos || close == ZrString::npos)
        return words;
    const ZrString list = prompt.substr(open + 1, close - open - 1);
    // tokenize moves place on and makes it negative at the end, which ends the loop.
    for (int place = 0; place >= 0;)
        if (const ZrString word = list.tokenize(L"/", place); !word.empty())
            words.push_back(word);
    return words;
}

void SelectionWays::showWords(const std::vector<ZrString>& words)
{
    // Words that a standard way has already put into the message aren't shown again.
    const std::vector<ZrString> offered = splitKeywords(m_local.c_str()).local;
    for (const ZrString& word : words)
        if (std::ranges::find(offered, word) == offered.end())
            m_expected += L"/" + word;
}

SelectionWays::SelectionWays(const ZrString& letters, const ZrString& ofCommand, const ZrString& prompt)
    : m_takePlaces(letters.find(L'.') == ZrString::npos)
{
    // Letters are both demands and exclusions: these rows demand a way, while the table below
    // drops ways by their own letters.
    for (const auto& row : demands)
        if (!m_isDemanded && letters.find(row.letter) != ZrString::npos) {
            m_isDemanded = true;
            m_demanded = row.way;
        }
    m_expected = rcCoreMsg(Message::NoSelection) +
                 rcCoreMsg(m_takePlaces ? Message::ExpectsPointOrWord : Message::ExpectsWord);
    for (const Way& row : all)
        if (letters.find_first_of(row.letters) == ZrString::npos)
            offer(row.way, row.message, row.name);
    const std::vector<ZrString> words = wordsInBrackets(prompt);
    // Has to come before the command's keywords join m_local, or they would count as offered and
    // be missing from the message. Words in the prompt's brackets go before the keyword list.
    showWords(words.empty() ? splitKeywords(ofCommand.c_str()).local : words);
    m_expected += L".";
    // Local words stand before the underscore and global ones after it: "Ja Nein_Yes No" adds "Ja
    // Nein" to one and "Yes No" to the other. Without an underscore the same words serve as both.
    const std::size_t border = ofCommand.find(L'_');
    m_local += ofCommand.substr(0, border);
    m_global += border == ZrString::npos ? ofCommand : ofCommand.substr(border + 1);
    m_keywords = m_local + L" _ " + m_global;
}

const SelectionWays& SelectionWays::outlines()
{
    // Built once, at the first call, and shared from then on.
    static const SelectionWays ways = [] {
        SelectionWays made;
        for (const Way& row : all)
            if (row.way == SelectionWay::Fence || row.way == SelectionWay::WindowPolygon ||
                row.way == SelectionWay::CrossingPolygon)
                made.offer(row.way, row.message, row.name);
        made.m_keywords = made.m_local + L" _ " + made.m_global;
        return made;
    }();
    return ways;
}

SelectionWay SelectionWays::at(int keyword) const
{
    // Keywords count from 1. With 12 ways offered, 12 is the last of them and 13 the command's
    // first; 0 and negative numbers wrap to huge ones and also give OfCommand.
    const auto index = static_cast<std::size_t>(keyword - 1);
    return index < m_ways.size() ? m_ways[index] : SelectionWay::OfCommand;
}
