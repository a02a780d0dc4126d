#include "selection/private/selection_ways.h"

#include "application/messages.h"
#include "selection/message_names.h"

SelectionWays::SelectionWays(const ZrString& letters, const ZrString& ofCommand)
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
    ZrString local, global;
    for (const auto& row : all)
        if (letters.find_first_of(row.letters) == ZrString::npos) {
            m_ways.push_back(row.way);
            local += rcCoreMsg(row.message) + L" ";
            global += ZrString(row.name) + L" ";
        }
    const std::size_t border = ofCommand.find(L'_');
    local += ofCommand.substr(0, border);
    global += border == ZrString::npos ? ofCommand : ofCommand.substr(border + 1);
    m_keywords = local + L" _ " + global;
}

SelectionWay SelectionWays::at(int keyword) const
{
    const auto index = static_cast<std::size_t>(keyword - 1);
    return index < m_ways.size() ? m_ways[index] : SelectionWay::OfCommand;
}
