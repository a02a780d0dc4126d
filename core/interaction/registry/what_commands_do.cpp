/*
 * Looks up what commands do in the texts of the core resource, whose keys join a kind and a name,
 * as in "Draw.LINE". Descriptions are listed by purpose or sought for one name, and aliases add
 * further names for a command. Ways that need no command come from keys of their own kind, either
 * as a list or for one typed name. Missing texts come back empty, and callers take that as nothing
 * known.
 */
#include "registry/what_commands_do.h"

#include <algorithm>

#include "application/messages.h"
#include "registry/ZrPgpManager.h"
#include "runtime/ZrRxResourceInstance.h"

constinit Notice<const wchar_t*> helpIsWanted;

namespace
{

// As texts of commands are called: "Draw.LINE".
constexpr const wchar_t* purposes[] = {L"Draw",     L"Change",   L"Copy",  L"Sort",   L"Parts",
                                       L"Measure",  L"View",     L"Aids",  L"Sheets", L"Solids",
                                       L"Surfaces", L"Settings", L"Files", L"Program"};

ZrString textOf(const ZrString& key)
{
    ZrString text;
    zredGetCoreResourceInstance()->tryLoadText(key, text);
    return text;
}

} // namespace

ZrString whatCommandDoes(const ZrString& name)
{
    // Leading signs are dropped, so "-LAYER" is looked up as "LAYER". A name that is empty or has
    // only signs gives an empty text.
    const std::size_t start = name.find_first_not_of(L"-+");
    if (start == ZrString::npos)
        return {};
    // The caller does not know the purpose, so each is tried, and the first with a text for this
    // name wins.
    for (const wchar_t* const purpose : purposes)
        if (ZrString text = textOf(ZrString(purpose) + L"." + name.substr(start)); !text.empty())
            return text;
    return {};
}

std::vector<CommandsForPurpose> commandsByPurpose()
{
    std::vector<CommandsForPurpose> all;
    for (const ZrString purpose : purposes) {
        CommandsForPurpose& group = all.emplace_back(textOf(L"Purpose." + purpose));
        const ZrString beginning = purpose + L".";
        // The key without its beginning is the command's name: "Draw.LINE" less the five letters
        // of "Draw." leaves "LINE".
        for (const ZrString& key : zredGetCoreResourceInstance()->keysWith(beginning))
            group.commands.push_back({key.substr(beginning.size()), textOf(key)});
    }
    return all;
}

ZrString otherNamesOf(const ZrString& command)
{
    PgpAliases aliases;
    ZrPgpManager::instance()->getCommandsAliases(aliases);
    ZrString names = textOf(L"Sought." + command);
    for (const ZrPgpCommandAlias* const each : aliases)
        if (each->command == command)
            names += (names.empty() ? L"" : L" ") + each->name;
    return names;
}

static constexpr std::wstring_view group = L"Instead.";

std::vector<DescribedCommand> waysWithoutCommand()
{
    std::vector<DescribedCommand> ways;
    for (const ZrString& key : zredGetCoreResourceInstance()->keysWith(group.data())) {
        const ZrString name = key.substr(group.size()), text = textOf(key);
        // Keys with the same text are one way under several names, so their names are joined and
        // the way is listed once.
        const auto known = std::ranges::find(ways, text, &DescribedCommand::does);
        known == ways.end() ? (void)ways.push_back({name, text}) : (void)(known->name += L" " + name);
    }
    return ways;
}

ZrString howToDoWithout(const ZrString& name)
{
    constexpr std::size_t shortest = 3; // "REC" is meant for the rectangle, "RE" could be anything
    for (const ZrString& key : zredGetCoreResourceInstance()->keysWith(group.data())) {
        const ZrString known = key.substr(group.size());
        // Either may be the longer one: "RECTANGLES" begins with a known "RECTANGLE", which in
        // turn begins with "REC". The first key that fits decides.
        if (name.starts_with(known) || (name.size() >= shortest && known.starts_with(name)))
            return textOf(key);
    }
    return {};
}
