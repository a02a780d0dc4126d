#include "commandline/ZrApAutoCompleteList.h"

#include <algorithm>
#include <set>
#include <tuple>

#include "commandline/typed_commands.h"
#include "registry/ZrPgpManager.h"
#include "throat/command_completion.h"
#include "variables/system_variables.h"

namespace
{
bool beginsWith(const ZrString& text, const ZrString& beginning)
{
    return text.substr(0, beginning.size()).equalsNoCase(beginning);
}
} // namespace

// Names of one command count as one; files stay all.
std::vector<ZrApAutoCompleteList::Value> ZrApAutoCompleteList::completionsOf(const ZrString& typed,
                                                                             unsigned kinds)
{
    using CommandCompletion::Item;
    std::vector<Item> items = CommandCompletion::complete(typed, kinds);
    const bool byUse = getSysVarInt(L"CMDSYSVARSORTMODE") == 1;
    const auto place = [&typed, byUse](const Item& item) {
        return std::tuple(!item.text.equalsNoCase(typed), -static_cast<int>(item.match),
                          byUse ? -commandWeight(item.command) : 0);
    };
    std::ranges::stable_sort(items, [&place](const Item& a, const Item& b) {
        return place(a) != place(b) ? place(a) < place(b) : a.text < b.text;
    });
    // Plain words come last: who completes names by habit finds them where they always were.
    const IZrPgpDoc* const synonyms = ZrPgpManager::instance()->getDoc(ZrPgpManager::kSynonyms);
    std::stable_partition(items.begin(), items.end(), [&](const Item& item) {
        return !synonyms || item.text.equalsNoCase(typed) || !synonyms->findCommandAlias(item.text);
    });
    std::vector<Value> names;
    std::set<ZrString> known;
    for (const Item& item : items)
        if (item.command.empty() || known.insert(item.command).second)
            names.push_back({item.text, item.command});
    return names;
}

void ZrApAutoCompleteList::initialize(const ZrString& typed, Kind kind, const ZrArray<ZrString>& keywords)
{
    m_values.clear();
    if (kind != Keywords)
        m_values = completionsOf(typed, kind);
    else
        for (const ZrString& keyword : keywords)
            if (beginsWith(keyword, typed))
                m_values.push_back({keyword, {}});
}
