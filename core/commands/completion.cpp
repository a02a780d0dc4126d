/*
 * Finds the commands whose names go on from a typed text. The text is split into prefixes and a
 * name, the registered commands are filtered by flags and compared with that name, and the hits
 * are gathered in a map, which drops repeated names and puts the rest in order. Both sides are
 * compared in capitals, so readTyped() and nameOf() must go on converting alike.
 */
#include "commands/private/completion.h"
#include "base/codes.h"
#include "commandline/ZrPgpManager.h"
#include "commands/Command.h"
#include "commands/command_completion.h"
#include "commands/command_iterators.h"
#include "commands/command_lookup.h"
#include "commands/command_registry.h"
#include "database/classic_print.h"
#include "variables/system_variables.h"

namespace
{

using namespace CommandCompletion;

// Bits of INPUTSEARCHOPTIONFLAGS.
constexpr int OffersVariables = 4, SearchesInside = 16;

struct Wanted {
    ZrString prefixes; // as typed
    ZrString name;
    bool global, transparent, undefined;
    bool hasWildCards;
    int options;
};

Wanted readTyped(const wchar_t* typed)
{
    Wanted wanted;
    const ZrString text = ZrString(typed).makeUpper();
    // What eat_prefix() leaves is the end of the text, so the prefixes are as long as the
    // difference: "_'zo" becomes "_'ZO", the name is "ZO", and 4 - 2 = 2 characters are prefixes.
    // They are put back before each name that is found.
    wanted.name = eat_prefix(wanted.global, wanted.transparent, wanted.undefined, text);
    wanted.prefixes = text.substr(0, text.size() - wanted.name.size());
    wanted.hasWildCards = wanted.name.find_first_of(L"*?") != ZrString::npos;
    wanted.options = getSysVarInt(L"INPUTSEARCHOPTIONFLAGS", 0);
    return wanted;
}

// Short texts stand inside too many names to be of use.
bool isFoundInside(const ZrString& name, const Wanted& wanted)
{
    // The options are bits: 20 is 16 + 4 and turns on both the search inside names and the
    // variables. "ZO" is still too short to be sought inside.
    constexpr std::size_t Least = 3;
    return wanted.options & SearchesInside && wanted.name.size() >= Least &&
           name.find(wanted.name) != ZrString::npos;
}

// The kind of match is written even when the answer is false, so it means something only after
// true. Wildcards rule out the other two tests, and a beginning is tried before the inside.
bool matches(const ZrString& name, const Wanted& wanted, Match& match)
{
    if (wanted.hasWildCards) {
        match = Match::WildCards;
        return zrutWcMatchEx(name, wanted.name, true);
    }
    match = Match::Beginning;
    if (name.starts_with(wanted.name))
        return true;
    match = Match::Inside;
    return isFoundInside(name, wanted);
}

ZrString nameOf(const ZrEdCommand* command, const Wanted& wanted)
{
    const ZrString name(wanted.global ? command->globalName() : command->localName());
    return ZrString(stripLispCmdPrefix(name)).makeUpper();
}

void addCommands(const Wanted& wanted, std::map<ZrString, Item>& found)
{
    const unsigned required = wanted.transparent ? CommandFlag::Transparent : 0;
    // Undefined commands are left out unless the user asked for them with a prefix.
    const unsigned excluded = CommandFlag::NotRemembered | (wanted.undefined ? 0 : CommandFlag::Undefined);
    for (ZrEdCommandIteratorInternal i(nullptr, required, excluded); !i.done(); i.next()) {
        ZrEdCommand* command = i.command();
        const ZrString name = nameOf(command, wanted);
        Match match;
        if (name.starts_with(L"S::") || !matches(name, wanted, match))
            continue;
        // Commands that stand for system variables match like others, but are offered only if the
        // option asks for them.
        if (Command::isAutoSetvarCommand(command) && !(wanted.options & OffersVariables))
            continue;
        found.try_emplace(name, Item{wanted.prefixes + name,
                                     ZrEdImpCommand::cast(command)->getWeakReference(), match, false});
    }
}

} // namespace

std::vector<Item> CommandCompletion::complete(const wchar_t* typed)
{
    const Wanted wanted = readTyped(typed);
    std::map<ZrString, Item> found; // the first of a name stays
    addCommands(wanted, found);
    std::vector<Item> items;
    for (auto& [name, item] : found)
        items.push_back(std::move(item));
    return items;
}

ZrString onlyCompletion(const FindCommandParams& params)
{
    const wchar_t* prefix = params.requiredFlags & CommandFlag::Transparent ? L"'" : L"";
    // The apostrophe makes complete() demand the transparent flag, and it is part of the text that
    // is returned.
    const std::vector<Item> items = complete(prefix + params.name);
    // Any second hit gives an empty result, even if it merely holds the name inside while the
    // other begins with it.
    return items.size() == 1 ? items.front().text : ZrString();
}
