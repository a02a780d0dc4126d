/*
 * Finds the names that could complete a typed text. CommandCompletion::complete takes the prefixes
 * off and fills a Request, the chain hands it to the sources of the wanted kinds, and
 * Request::matches is the test they can apply to a candidate. onlyCompletion uses the same chain
 * to guess a command, and answers only if a single one fits.
 */
#include <algorithm>
#include <map>

#include "base/command_prefix.h"
#include "database/classic_print.h"
#include "registry/command_flags.h"
#include "throat/command_completion.h"
#include "throat/private/completion.h"
#include "variables/system_variables.h"

using namespace CommandCompletion;

// Bits of INPUTSEARCHOPTIONFLAGS.
static constexpr int OffersVariables = 4, SearchesInside = 16;

static bool hasWildCards(const ZrString& name)
{
    return name.find_first_of(L"*?") != ZrString::npos;
}

// Short texts stand inside too many names to be of use; the others mean something to the search.
static bool isSoughtInside(const ZrString& name)
{
    constexpr std::size_t Least = 3;
    // LI is too short and L#N or [LIN] are refused, while LIN passes if the option bit is set.
    // Refused texts can still match as a beginning.
    return name.size() >= Least && name.find_first_of(L"@#") == ZrString::npos &&
           !(name.find(L'[') != ZrString::npos && name.find(L']') != ZrString::npos) &&
           getSysVarInt(L"INPUTSEARCHOPTIONFLAGS") & SearchesInside;
}

bool Request::matches(const ZrString& candidate, Match& match) const
{
    // The tests run from wild cards to beginning to inside, and match names the last one tried,
    // even on failure. INE fails as the beginning of LINE and is then sought as *INE*. An empty
    // name is the beginning of every candidate.
    if (hasWildCards(name)) {
        match = Match::WildCards;
        return zrutWcMatchEx(candidate, name, true);
    }
    match = Match::Beginning;
    if (candidate.substr(0, name.size()).equalsNoCase(name))
        return true;
    match = Match::Inside;
    return isSoughtInside(name) && zrutWcMatchEx(candidate, L"*" + name + L"*", true);
}

void ZrEdCmdCompletionReactorChain::addReactor(const ZrEdCmdCompletionReactor* source)
{
    // The chain doesn't own its sources: one that goes away must be removed first.
    if (source && std::ranges::find(m_sources, source) == m_sources.end())
        m_sources.push_back(source);
}

void ZrEdCmdCompletionReactorChain::removeReactor(const ZrEdCmdCompletionReactor* source)
{
    std::erase(m_sources, source);
}

std::vector<Item> ZrEdCmdCompletionReactorChain::complete(const Request& request) const
{
    // The map sorts by text and keeps the first item for each, so earlier sources win over later
    // ones.
    std::map<ZrString, Item> found;
    for (const ZrEdCmdCompletionReactor* const source : m_sources)
        if (source->cmdCompletionType() & request.kinds)
            for (Item& item : source->candidates(request))
                found.try_emplace(item.text, item);
    std::vector<Item> items;
    for (auto& [text, item] : found)
        items.push_back(std::move(item));
    return items;
}

std::vector<Item> CommandCompletion::complete(const wchar_t* typed, unsigned kinds)
{
    Request request;
    request.kinds = kinds;
    request.name = typed;
    request.variables = getSysVarInt(L"INPUTSEARCHOPTIONFLAGS") & OffersVariables;
    if (kinds & Kind::Commands) {
        const ZrString text = request.name.makeUpper();
        request.name = eat_prefix(request.global, request.transparent, request.undefined, text);
        // What was taken off the front is kept, so that sources can put it back: if LI is left of
        // _LI, the prefix is _.
        request.prefixes = text.substr(0, text.size() - request.name.size());
    }
    return zredCmdCompletionReactorChain().complete(request);
}

ZrEdCmdCompletionReactorChain& zredCmdCompletionReactorChain()
{
    static ZrEdCmdCompletionReactorChain chain;
    return chain;
}

ZrString onlyCompletion(const FindCommandParams& params)
{
    Request request;
    request.name = params.name;
    request.global = params.options & CommandSearchOption::GlobalFirst;
    request.undefined = !(params.excludedFlags & CommandFlag::Undefined);
    // Anything but exactly one item gives an empty text. A command and a variable make two in the
    // first run; a lone variable passes that run but is missing in the second. Both end without a
    // guess.
    const auto only = [&](bool withVariables) {
        request.variables = withVariables;
        const std::vector<Item> items = zredCmdCompletionReactorChain().complete(request);
        return items.size() == 1 ? items.front().text : ZrString();
    };
    // Variables make a name ambiguous as well, but a guess never sets one.
    return only(true).empty() ? ZrString() : only(false);
}
