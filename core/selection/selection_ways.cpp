/*
 * Turns the letters that a command gives into the words understood at its selection prompt, and
 * the number of an answered keyword back into its way. The list of ways and both halves of the
 * keyword text are filled in the same order, which at() relies on.
 */
#include "selection/private/selection_ways.h"

#include "application/messages.h"
#include "selection/message_names.h"

SelectionWays::SelectionWays(const ZrString& letters, const ZrString& ofCommand)
    : m_takePlaces(letters.find(L'.') == ZrString::npos)
{
    static constexpr struct {
        SelectionWay way;
        const wchar_t* letters;
        const wchar_t* name;
        unsigned message;
    } all[] = {
#define ZR_WAY(way, letters, name, message) {SelectionWay::way, letters, name, message},
#include "selection/selection_ways.inc"
#undef ZR_WAY
    };
    static constexpr struct {
        wchar_t letter;
        SelectionWay way;
    } demands[] = {{L'C', SelectionWay::Crossing},
                   {L'B', SelectionWay::Box},
                   {L'Q', SelectionWay::QuickFence},
                   {L'F', SelectionWay::Fence}};
    // The order of the table decides, not that of the letters: "FC" demands Crossing.
    for (const auto& row : demands)
        if (!m_isDemanded && letters.find(row.letter) != ZrString::npos) {
            m_isDemanded = true;
            m_demanded = row.way;
        }

    ZrString local, global, shown;
    for (const auto& row : all)
        if (letters.find_first_of(row.letters) == ZrString::npos) {
            m_ways.push_back(row.way);
            local += rcCoreMsg(row.message) + L" ";
            global += ZrString(row.name) + L" ";
            shown += (shown.empty() ? L"" : L"/") + rcCoreMsg(row.message);
        }
    // "Abc_Xyz" gives the local word Abc and the global word Xyz; without an underscore the same
    // words serve as both.
    const std::size_t border = ofCommand.find(L'_');
    local += ofCommand.substr(0, border);
    global += border == ZrString::npos ? ofCommand : ofCommand.substr(border + 1);
    m_keywords = local + L" _ " + global;
    m_expected = rcCoreMsg(Message::NoSelection) +
                 rcCoreMsg(m_takePlaces ? Message::ExpectsPointOrWord : Message::ExpectsWord) + shown + L".";
}

SelectionWay SelectionWays::at(int keyword) const
{
    // Keyword 0 wraps to a huge index, so it ends at OfCommand like the numbers behind the last
    // way.
    const auto index = static_cast<std::size_t>(keyword - 1);
    return index < m_ways.size() ? m_ways[index] : SelectionWay::OfCommand;
}
