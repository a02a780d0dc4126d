#include "commandline/ZrApAutoCompleteList.h"

#include <algorithm>
#include <set>
#include <tuple>

#include "commandline/typed_commands.h"
#include "commandloop/command_completion.h"
#include "variables/system_variables.h"

namespace
{
bool beginsWith(const ZrString& text, const ZrString& beginning)
{
    return text.substr(0, beginning.size()).equalsNoCase(beginning);
}

// Names of one command count as one; files stay all.
std::vector<ZrString> completionsOf(const ZrString& typed, unsigned kinds)
{
    using CommandCompletion::Item;
    std::vector<Item> items = CommandCompletion::complete(typed, kinds);
    const bool byUse = getSysVarInt(L"CMDSYSVARSORTMODE", 0) == 1;
    const auto place = [&typed, byUse](const Item& item) {
        return std::tuple(!item.text.equalsNoCase(typed), -static_cast<int>(item.match),
                          byUse ? -commandWeight(item.command) : 0);
    };
    std::ranges::stable_sort(items, [&place](const Item& a, const Item& b) {
        return place(a) != place(b) ? place(a) < place(b) : a.text < b.text;
    });
    std::vector<ZrString> names;
    std::set<ZrString> known;
    for (const Item& item : items)
        if (item.command.empty() || known.insert(item.command).second)
            names.push_back(item.text);
    return names;
}
} // namespace

void ZrApAutoCompleteList::initialize(const ZrString& typed, Kind kind, const ZrArray<ZrString>& keywords)
{
    m_values.clear();
    if (kind != Keywords)
        m_values = completionsOf(typed, kind);
    else
        std::ranges::copy_if(keywords, std::back_inserter(m_values),
                             [&typed](const ZrString& keyword) { return beginsWith(keyword, typed); });
}
