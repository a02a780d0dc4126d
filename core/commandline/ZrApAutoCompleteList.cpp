/*
 * Turns a typed beginning into a list of possible completions. initialize empties the list and
 * refills it from one source, chosen by kind: commands, the entries of a folder, or the keywords
 * passed in. Commands are sorted by rank and files by name, while keywords keep the order they
 * came in.
 */
#include "commandline/ZrApAutoCompleteList.h"

#include <algorithm>
#include <filesystem>
#include <set>
#include <tuple>

#include "commandline/typed_commands.h"
#include "commands/command_completion.h"
#include "runtime/utf8.h"
#include "variables/system_variables.h"

namespace
{
bool beginsWith(const ZrString& text, const ZrString& beginning)
{
    return text.substr(0, beginning.size()).equalsNoCase(beginning);
}

// Names of one command count as one.
std::vector<ZrString> commandsLike(const ZrString& typed)
{
    using CommandCompletion::Item;
    std::vector<Item> items = CommandCompletion::complete(typed);
    const bool byUse = getSysVarInt(L"CMDSYSVARSORTMODE", 0) == 1;
    // Smaller tuples come first: an exact match, then the higher match value, then, if sorted by
    // use, the greater weight. For "L", the name L precedes LINE. Equal places are ordered by
    // text.
    const auto place = [&typed, byUse](const Item& item) {
        return std::tuple(!item.text.equalsNoCase(typed), -static_cast<int>(item.match),
                          byUse ? -commandWeight(item.text) : 0);
    };
    std::ranges::stable_sort(items, [&place](const Item& a, const Item& b) {
        return place(a) != place(b) ? place(a) < place(b) : a.text < b.text;
    });
    std::vector<ZrString> names;
    std::set<const ZrEdCommand*> known;
    // Must follow the sorting, since the first name of a command is the one that is kept.
    for (const Item& item : items)
        if (known.insert(item.command.command()).second)
            names.push_back(item.text);
    return names;
}

std::vector<ZrString> filesLike(const ZrString& typed)
{
    // For "plans/ho" this is 6: the folder is "plans/", and its entries are compared as
    // "plans/...", so each value replaces the whole typed text.
    const auto nameStart = typed.rfind(L'/') + 1; // 0 without a folder
    const ZrString folder = typed.substr(0, nameStart);
    std::vector<ZrString> names;
    std::error_code error;
    for (std::filesystem::directory_iterator entry(zr::toUtf8(folder), error), end; !error && entry != end;
         entry.increment(error)) {
        const ZrString name = folder + zr::fromUtf8(entry->path().filename().string());
        // Kept apart from error, so an entry that can't be examined is listed without a slash and
        // doesn't end the loop.
        std::error_code ignored;
        if (beginsWith(name, typed) && name[nameStart] != L'.')
            names.push_back(entry->is_directory(ignored) ? name + L"/" : name);
    }
    std::ranges::sort(names);
    return names;
}
} // namespace

void ZrApAutoCompleteList::initialize(const ZrString& typed, Kind kind, const ZrArray<ZrString>& keywords)
{
    m_values.clear();
    if (kind == Commands)
        m_values = commandsLike(typed);
    else if (kind == Files)
        m_values = filesLike(typed);
    else
        std::ranges::copy_if(keywords, std::back_inserter(m_values),
                             [&typed](const ZrString& keyword) { return beginsWith(keyword, typed); });
}
