/*
 * Keeps the keywords that a prompt offers and converts between the ways of writing them.
 * ZrEdKeywordCollection holds the list and a default, and turns them into the bracketed text shown
 * to the user or into a string of local names, an underscore and global names, which it can also
 * read back. ZrEdPromptParser goes the opposite way from the display: it cuts a prompt with a
 * bracketed list into message and keywords and fills a collection. Keywords are looked up by their
 * exact global name.
 */
#include <cwctype>

#include "database/classic_print.h"
#include "input/ZrEdKeywordCollection.h"
#include "requests/keyword_text.h"

// ZrEdKeywordCollection

void ZrEdKeywordCollection::addKeyword(const ZrString& globalName, const ZrString& localName,
                                       const ZrString& displayName, bool visible, bool enabled)
{
    m_keywords.emplace_back(globalName, localName, displayName, visible, enabled);
}

void ZrEdKeywordCollection::clear()
{
    m_keywords.clear();
    // The default loses its names but keeps its two flags.
    m_default = ZrEdKeyword({}, {}, {}, m_default.visible(), m_default.enabled());
}

// Names aren't checked for duplicates when added, so the first match counts. The pointer leads
// into the list and may dangle after keywords are added or cleared.
ZrEdKeyword* ZrEdKeywordCollection::find(const ZrString& globalName)
{
    const auto found = std::ranges::find(m_keywords, globalName, &ZrEdKeyword::globalName);
    return found == m_keywords.end() ? nullptr : &*found;
}

bool ZrEdKeywordCollection::setDefaultKeyword(const ZrString& globalName)
{
    // Unlike find(), this passes over disabled entries, so a later enabled one of the same name
    // can still be chosen. On failure the old default stays.
    for (const ZrEdKeyword& keyword : m_keywords)
        if (keyword.enabled() && keyword.globalName() == globalName) {
            // A copy: enabling or hiding the keyword in the list later doesn't change the default.
            m_default = keyword;
            return true;
        }
    return false;
}

bool ZrEdKeywordCollection::setKeywordEnabled(const ZrString& globalName, bool enabled)
{
    ZrEdKeyword* const keyword = find(globalName);
    if (keyword)
        keyword->setEnabled(enabled);
    return keyword;
}

bool ZrEdKeywordCollection::setKeywordVisible(const ZrString& globalName, bool visible)
{
    ZrEdKeyword* const keyword = find(globalName);
    if (keyword)
        keyword->setVisible(visible);
    return keyword;
}

// False after clear(), since the display name is empty then.
bool ZrEdKeywordCollection::useDefaultKeyword() const
{
    return m_default.enabled() && m_default.visible() && !m_default.displayName().empty();
}

ZrString ZrEdKeywordCollection::displayString(bool showsDefault) const
{
    ZrString text;
    // Yes and No with the default Yes give "[Yes/No] <Yes>". If no keyword is shown, the brackets
    // are left out as well.
    for (const ZrEdKeyword& keyword : m_keywords)
        if (keyword.enabled() && keyword.visible())
            text += (text.empty() ? L"[" : L"/") + keyword.displayName();
    if (!text.empty())
        text += L"]";
    if (showsDefault && !m_default.displayName().empty())
        text += L" <" + m_default.displayName() + L">";
    return text;
}

// Yes and No become "Yes No _ Yes No". Hidden keywords are included as long as they are enabled,
// so they can still be typed.
ZrString ZrEdKeywordCollection::initGetString() const
{
    ZrString local, global;
    for (const ZrEdKeyword& keyword : m_keywords)
        if (keyword.enabled()) {
            local += keyword.localName() + L" ";
            global += L" " + keyword.globalName();
        }
    return global.empty() ? ZrString() : local + L"_" + global;
}

ZrEdKeywordCollection ZrEdKeywordCollection::fromInitGetString(const ZrString& text)
{
    ZrEdKeywordCollection keywords;
    const KeywordHalves halves = splitKeywords(text.c_str());
    // The halves are paired by position, so two local names against one global name yield an empty
    // collection. The local name also serves as display name.
    if (text.find(L'_') != ZrString::npos && halves.local.size() == halves.global.size())
        for (std::size_t i = 0; i < halves.local.size(); ++i)
            keywords.addKeyword(halves.global[i], halves.local[i], halves.local[i]);
    return keywords;
}

// ZrEdPromptParser

namespace
{

std::vector<ZrString> split(const ZrString& text, const wchar_t* separators)
{
    std::vector<ZrString> words;
    // tokenize() moves `place` on and makes it negative at the end. Empty pieces are dropped, so
    // "A//B" gives two words.
    for (int place = 0; place >= 0;)
        if (const ZrString word = text.tokenize(separators, place); !word.empty())
            words.push_back(word);
    return words;
}

constexpr const wchar_t* blanks = L" \t\n\r";

} // namespace

ZrString ZrEdPromptParser::parseLocalKeyword(const ZrString& displayed)
{
    // A name in parentheses wins: "Line weight (LW)" gives "LW". Empty parentheses are ignored and
    // the words decide.
    const std::size_t open = displayed.rfind(L'('), close = displayed.find(L')', open);
    if (open != ZrString::npos && close != ZrString::npos && close > open + 1)
        return displayed.substr(open + 1, close - open - 1);
    const std::vector<ZrString> words = split(displayed, blanks);
    using Rule = bool (*)(const ZrString& word);
    // Tried in this order over all words: one with a capital, one that starts with a digit, a lone
    // symbol. "set Width" gives "Width", "2 points" gives "2".
    constexpr Rule rules[] = {
        [](const ZrString& word) { return std::any_of(word.begin(), word.end(), zrutIsUpper); },
        [](const ZrString& word) { return std::iswdigit(word[0]) != 0; },
        [](const ZrString& word) { return word.size() == 1 && !std::iswalnum(word[0]); }};
    for (const Rule names : rules)
        if (const auto word = std::ranges::find_if(words, names); word != words.end())
            return *word;
    return {};
}

bool ZrEdPromptParser::parse(const ZrString& prompt, const ZrString& globalNames, ZrString& message,
                             ZrEdKeywordCollection& keywords)
{
    return parse(prompt, split(globalNames, blanks), message, keywords);
}

// "Pick a point [Undo/eXit]:" with two global names gives the message "Pick a point" and two
// keywords. What follows the bracket is dropped.
bool ZrEdPromptParser::parse(const ZrString& prompt, const std::vector<ZrString>& globalNames,
                             ZrString& message, ZrEdKeywordCollection& keywords)
{
    // The search runs from the end, so earlier brackets stay part of the message.
    const std::size_t open = prompt.rfind(L'['), close = prompt.find(L']', open);
    if (open == ZrString::npos || close == ZrString::npos)
        return false;
    std::size_t end = open;
    while (end > 0 && prompt[end - 1] == L' ')
        --end;
    message = prompt.substr(0, end);
    const std::vector<ZrString> displayed = split(prompt.substr(open + 1, close - open - 1), L"/");
    std::vector<ZrString> local;
    for (const ZrString& each : displayed)
        local.push_back(parseLocalKeyword(each));
    // Checked before the first keyword is added, so a failure leaves the collection untouched,
    // though `message` is already set by then.
    if (displayed.empty() || displayed.size() != globalNames.size() ||
        std::ranges::any_of(local, [](const ZrString& name) { return name.empty(); }))
        return false;
    // Global names are matched by position, and new keywords go behind those already in the
    // collection.
    for (std::size_t i = 0; i < displayed.size(); ++i)
        keywords.addKeyword(globalNames[i], local[i], displayed[i]);
    return true;
}
