/*
 * Proposes commands for a name that nobody knows and learns from what the user starts next.
 * proposeCommands() fills the one TypedCommands object with advice, similar names or the results
 * of a search, and the other functions read them from there. As an editor reactor the same object
 * hears of the next command, which ends the proposals. If that command was among the similar
 * names, the pair is counted, and enough repetitions make the typed text an alias. The reactor has
 * to be registered for any of this learning to happen.
 */
#include "commandline/typed_commands.h"

#include <algorithm>
#include <cwctype>
#include <map>
#include <ranges>

#include "application/say.h"
#include "commandline/message_names.h"
#include "commandline/recalled_values.h"
#include "database/classic_print.h"
#include "documents/DocumentActivity.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "registry/command_search.h"
#include "registry/ZrPgpManager.h"
#include "settings/forbidden_commands.h"
#include "throat/command_completion.h"
#include "variables/system_variables.h"

namespace
{
// The bit that AskAutoCorrect switches in -INPUTSEARCHOPTIONS.
constexpr int corrects = 2; // of INPUTSEARCHOPTIONFLAGS

// How alike two names are, of 100. Letters that have changed places are half a mistake: fingers do that most.
int likeness(const ZrString& a, const ZrString& b)
{
    constexpr int mistake = 2, swap = 1;
    const std::size_t width = b.size() + 1;
    std::vector<int> distance((a.size() + 1) * width);
    const auto at = [&](std::size_t i, std::size_t j) -> int& { return distance[i * width + j]; };
    for (std::size_t i = 0; i <= a.size(); ++i)
        for (std::size_t j = 0; j <= b.size(); ++j) {
            if (i == 0 || j == 0) {
                // Against an empty beginning, each letter of the other name is missing.
                at(i, j) = mistake * static_cast<int>(i + j);
                continue;
            }
            at(i, j) = std::min({at(i - 1, j) + mistake, at(i, j - 1) + mistake,
                                 at(i - 1, j - 1) + (a[i - 1] == b[j - 1] ? 0 : mistake)});
            // The swap builds on the cell before both letters, so it needs two letters on either
            // side.
            if (i > 1 && j > 1 && a[i - 1] == b[j - 2] && a[i - 2] == b[j - 1])
                at(i, j) = std::min(at(i, j), at(i - 2, j - 2) + swap);
        }
    const int worst = mistake * static_cast<int>(std::max(a.size(), b.size()));
    return worst ? 100 - 100 * at(a.size(), b.size()) / worst : 100;
}

ZrString plainName(const ZrString& typed)
{
    // Leading marks go, in whatever order they stand: '_.line becomes LINE. Text of such marks
    // alone becomes empty, which callers have to expect.
    const std::size_t start = typed.find_first_not_of(L"'._");
    return start == ZrString::npos ? ZrString() : ZrString(typed.substr(start)).makeUpper();
}

// Texts write them in capitals.
std::vector<ZrString> commandsIn(const ZrString& text)
{
    std::vector<ZrString> names;
    ZrString word;
    // The added blank ends a word that stands last in the text; without it that word would be
    // lost.
    for (const wchar_t letter : text + L" ")
        if (letter >= L'A' && letter <= L'Z') {
            word += letter;
        } else {
            // A single capital is more likely the start of a sentence than a command.
            if (word.size() > 1)
                names.push_back(word);
            word.clear();
        }
    return names;
}

class TypedCommands : public ZrEditorReactor
{
public:
    // Advice comes first, then similar names, and the search runs only when both are empty. Each
    // call replaces what the one before it left.
    void propose(const ZrString& typed)
    {
        m_mistyped = typed;
        m_proposed.initialize(typed);
        m_advice = howToDoWithout(plainName(typed));
        m_fitting.clear();
        if (m_advice.empty() && m_proposed.items().empty())
            searchFor(plainName(typed));
        // Tested after the search, because searchFor() can bring advice too.
        if (!m_advice.empty()) {
            aprintf(L"%s\n", m_advice);
            return;
        }
        ZrString names;
        for (const ZrString& name : proposed())
            names += (names.empty() ? L"" : L", ") + name;
        if (!names.empty())
            say(Message::SimilarCommands, names);
    }

    void commandWillStart(const wchar_t* started) override
    {
        const ZrString name = ZrString(started).makeUpper();
        // Copies, since proposeNothing() empties both members before they are compared below.
        const ZrString typed = m_mistyped;
        const ZrApAutoCorrectList wereProposed = m_proposed;
        proposeNothing();
        if (!zrIsKestovaAllowed(name)) {
            say(Message::CommandIsForbidden, name);
            // A forbidden command is neither counted nor remembered, and it doesn't count as a
            // correction.
            veto();
            return;
        }
        // Commands that the user doesn't answer himself say nothing about his habits.
        if (!activity().userAnswers())
            return;
        ++m_uses[name];
        rememberTypedCommand(name);
        // Only similar names count here, not those from advice or from the search. Their values
        // can carry prefixes, so they are compared without them.
        if (!typed.empty() && std::ranges::any_of(wereProposed.items(), [&](const auto& item) {
                return plainName(item.value) == name;
            }))
            zrediUpdateCorrectNumber(typed, name, name);
    }

    void lispWillStart(const wchar_t*) override { proposeNothing(); }

    // Commands that help where none does it, names that look alike, else commands that do something of the
    // kind.
    std::vector<ZrString> proposed() const
    {
        if (!m_advice.empty())
            return commandsIn(m_advice);
        std::vector<ZrString> names;
        for (const ZrApAutoCorrectList::Item& item : m_proposed.items())
            names.push_back(item.value);
        return names.empty() ? m_fitting : names;
    }

    bool isSure() const { return m_advice.empty() && m_proposed.hasClearWinner(); }

    int uses(const ZrString& name) const
    {
        // A lookup with [] would add an entry for each name that is asked about, and can't be used
        // in a const method.
        const auto found = m_uses.find(name);
        return found == m_uses.end() ? 0 : found->second;
    }

    std::map<std::pair<ZrString, ZrString>, int> corrections; // by what was typed and what was meant

private:
    // What looks like no name may be a word for what is wanted.
    void searchFor(const ZrString& word)
    {
        constexpr std::size_t shortest = 3, most = 7;
        const bool isNumber =
            std::ranges::none_of(word, [](wchar_t letter) { return std::iswalpha(letter); });
        if (word.size() < shortest || isNumber) // one more point, say, though the command has ended
            return;
        // The way, if there is one, becomes the advice, and proposed() then takes its names from
        // there instead of from m_fitting.
        const CommandSearch::Found found = CommandSearch().find(word);
        m_advice = found.way;
        for (const DescribedCommand& each : found.commands | std::views::take(most))
            m_fitting.push_back(each.name);
    }

    void proposeNothing() // Enter repeats commands again
    {
        m_mistyped.clear();
        m_advice.clear();
        m_fitting.clear();
        m_proposed = {};
    }

    ZrString m_mistyped, m_advice;
    std::vector<ZrString> m_fitting;
    ZrApAutoCorrectList m_proposed;
    std::map<ZrString, int> m_uses;
};

TypedCommands& typedCommands()
{
    // One object for the whole program: proposals and counts are shared by all documents.
    static TypedCommands commands;
    return commands;
}
} // namespace

// Compares the typed name with every text that completion offers after the same prefixes, and
// keeps at most seven that score 65 or more. Names shorter than 2 letters or longer than 256 give
// an empty list.
int ZrApAutoCorrectList::initialize(const ZrString& typed)
{
    constexpr std::size_t shortest = 2, longest = 256, most = 7;
    constexpr int alike = 65;
    m_typed = typed;
    m_items.clear();
    const ZrString name = plainName(typed);
    if (name.size() < shortest || name.size() > longest)
        return 0;
    // What plainName() cut off: for '_LIEN it is '_ and completion is asked for '_* then.
    const ZrString prefixes = typed.substr(0, typed.size() - name.size());
    const IZrPgpDoc* const synonyms = ZrPgpManager::instance()->getDoc(ZrPgpManager::kSynonyms);
    for (const CommandCompletion::Item& each : CommandCompletion::complete(prefixes + L"*")) {
        const int score = likeness(name, plainName(each.text));
        if (score < alike)
            continue;
        const bool onlyLeads = synonyms && synonyms->findCommandAlias(each.text); // it can't be run itself
        const ZrString& value = onlyLeads ? each.command : each.text;
        // Several synonyms can lead to one command. It stands in the list once, with its best
        // score.
        const auto known = std::ranges::find(m_items, value, &Item::value);
        if (known == m_items.end())
            m_items.push_back({value, score});
        else
            known->score = std::max(known->score, score);
    }
    // Stable, so that equal scores stay in the order in which completion gave them.
    std::ranges::stable_sort(m_items, std::greater(), &Item::score);
    m_items.resize(std::min(m_items.size(), most));
    return static_cast<int>(m_items.size());
}

// The first must score 83 and lead by 8, or by 4 if it is no shorter than the typed text. With 88
// and 84 the length decides; with 88 and 85 there is no winner. A sole candidate counts as 8
// ahead. Two typed characters are too few to be sure of anything.
bool ZrApAutoCorrectList::hasClearWinner() const
{
    constexpr int sure = 83, close = 4, apart = 8;
    constexpr std::size_t tooShort = 2;
    if (m_items.empty() || m_typed.size() == tooShort || m_items[0].score < sure)
        return false;
    const int ahead = m_items.size() > 1 ? m_items[0].score - m_items[1].score : apart;
    return ahead >= apart || (ahead >= close && m_items[0].value.size() >= m_typed.size());
}

void proposeCommands(const ZrString& typed)
{
    if (getSysVarInt(L"INPUTSEARCHOPTIONFLAGS") & corrects)
        typedCommands().propose(typed);
}

std::vector<ZrString> proposedCommands()
{
    return typedCommands().proposed();
}

bool isFirstProposalSure()
{
    return typedCommands().isSure();
}

Zorv::ErrorStatus zrediUpdateCorrectNumber(const ZrString& typed, const ZrString& globalName,
                                           const ZrString& localName)
{
    const int times = getSysVarInt(L"MISTYPETIMES");
    // The local name goes before the global one, which serves only when the local one is empty.
    ZrString meant = plainName(localName.empty() ? globalName : localName);
    if (meant.starts_with(L"C:"))
        meant = meant.substr(2);
    const ZrString alias = plainName(typed);
    if (meant.empty() || alias.empty() || times < 0)
        return Zorv::eBadArgument;
    // Such text is left uncounted, yet it is no error. The point rules out names typed with that
    // prefix too.
    if (getSysVarInt(L"REMEMBERMISTYPE") == 0 || typed.find_first_of(L",*;.") != ZrString::npos)
        return Zorv::eOk;
    auto& corrections = typedCommands().corrections;
    // A new pair starts at 0. If MISTYPETIMES is 2, the first time only counts and the second
    // makes the alias; with 0 or 1 the first time is enough.
    if (++corrections[{alias, meant}] < times)
        return Zorv::eOk;
    corrections.erase({alias, meant});
    const ZrPgpManager& files = *ZrPgpManager::instance();
    // If the meant name is an alias itself, the new one leads straight to its command.
    if (const ZrPgpCommandAlias* const known = files.findCommandAlias(meant))
        meant = known->command;
    if (IZrPgpDoc* const own = files.getDoc(ZrPgpManager::kCorrections))
        own->addCommandAlias({alias, meant});
    return Zorv::eOk;
}

int commandWeight(const ZrString& name)
{
    return typedCommands().uses(ZrString(name).makeUpper());
}

void RegCommandExcutionReactor()
{
    ZrEditorImp::zrEditorObj()->addReactor(&typedCommands());
}

void unRegCommandExcutionReactor()
{
    // The editor can be missing here, and then there is no list to leave.
    if (ZrEditorImp* const editor = ZrEditorImp::zrEditorObj())
        editor->removeReactor(&typedCommands());
}
