/*
 * Splits lists of keywords and finds which one a text means. A search takes one half of the list,
 * turns each word into a Keyword with its required letters, and compares in capitals. An exact
 * match goes before a collection of candidates. Positions count from 1 within the half searched,
 * so both halves must name the keywords in the same order. A counter apart from this decides
 * whether GLOBCHECK applies.
 */
#include "requests/keyword_text.h"

#include <string_view>

#include "application/messages.h"
#include "requests/message_names.h"
#include "variables/system_variables.h"

namespace
{
// The next word of a list, which loses it. Empty: there are no more.
std::wstring_view takeWord(std::wstring_view& list)
{
    // With only blanks left the search finds nothing, and the limit to the size empties the list
    // instead of reaching beyond it. The word returned points into the caller's text.
    list.remove_prefix(std::min(list.find_first_not_of(L' '), list.size()));
    const std::wstring_view word = list.substr(0, list.find(L' '));
    list.remove_prefix(word.size());
    return word;
}

constexpr std::wstring_view globalNamesFollow = L"_";
} // namespace

// A null list gives two empty halves. A "_" with nothing behind it leaves the global half empty;
// only a list without "_" has its local names copied.
KeywordHalves splitKeywords(const wchar_t* list)
{
    KeywordHalves halves;
    std::wstring_view left(list ? list : L"");
    bool isGlobal = false;
    for (auto word = takeWord(left); !word.empty(); word = takeWord(left)) {
        if (word == globalNamesFollow)
            isGlobal = true;
        else
            (isGlobal ? halves.global : halves.local).emplace_back(word.data(), word.size());
    }
    if (!isGlobal)
        halves.global = halves.local;
    return halves;
}

ZrString nthGlobalKeyword(const wchar_t* list, int n)
{
    std::wstring_view left(list ? list : L""), found;
    int count = 0;
    for (auto word = takeWord(left); !word.empty(); word = takeWord(left)) {
        // What was counted so far were local names, so counting starts again. For "Ja Nein _ Yes
        // No" and 2, "Nein" is found first, dropped here, and "No" is returned. A number out of
        // range gives an empty text.
        if (word == globalNamesFollow) {
            count = 0;
            found = {};
        } else if (++count == n) {
            found = word;
        }
    }
    found = found.substr(0, found.find(L','));
    return {found.data(), found.size()};
}

bool asksForList(const ZrString& answer)
{
    return answer == L"?" || answer == L"_?";
}

// ---- Which one a text means

// 0: equal; n < 0: whole texts.
static int CompareInputToKeyword(const wchar_t* a, const wchar_t* b, int n)
{
    // A length of zero doesn't mean equal: the first characters are compared then.
    return n < 0 ? std::wcscmp(a, b) : n == 0 ? *a - *b : std::wcsncmp(a, b, static_cast<std::size_t>(n));
}

namespace
{

bool isLower(wchar_t c)
{
    return c >= L'a' && c <= L'z';
}

bool isShortened(wchar_t c) // what may be left out when typing
{
    return isLower(c) || c == L'-';
}

// "LAyer" needs two letters. "eXit" may be typed from its X on: "e" is its prefix. "Ltype,LT" says it in
// full.
class Keyword
{
public:
    // The part before the comma must not be empty, as its first letter is looked at. "eXit" is
    // split into the prefix "E" and the name "Xit". A word all in small letters becomes prefix
    // only, and so has to be typed in full.
    explicit Keyword(const ZrString& written)
    {
        const std::size_t comma = written.find(L',');
        const ZrString word = written.substr(0, comma);
        std::size_t nameStart = 0;
        if (isLower(word.front()))
            while (nameStart < word.size() && isShortened(word[nameStart]))
                ++nameStart;
        if (comma != ZrString::npos) {
            const ZrString abbreviation = written.substr(comma + 1);
            // An abbreviation that starts with another letter moves the start of the name:
            // "EXit,X" gives the prefix "E" and the name "Xit". If the word doesn't contain it,
            // the name is empty.
            if (!abbreviation.substr(0, 1).equalsNoCase(word.substr(0, 1)))
                nameStart = std::min(word.find(abbreviation), word.size());
        }
        name = word.substr(nameStart);
        prefix = word.substr(0, nameStart).makeUpper();
        // Counts up to the first letter that may be left out: 2 for "LAyer", 1 for "Xit".
        while (needed < name.size() && !isShortened(name[needed]))
            ++needed;
        upperName = ZrString(name).makeUpper();
    }

    ZrString fullForm() const { return prefix + upperName; }

    ZrString prefix; // in capitals
    ZrString name;
    ZrString upperName;
    std::size_t needed = 0; // letters of the name
};

bool startsEqually(const ZrString& a, const ZrString& b, std::size_t length)
{
    return CompareInputToKeyword(a, b, static_cast<int>(length)) == 0;
}

class KeywordSearch
{
public:
    // Takes the input in capitals and without its "_". Each word gets an entry, placeholders too,
    // so that index plus one is the position in the list.
    KeywordSearch(const std::vector<ZrString>& words, const ZrString& input) : m_input(input)
    {
        for (const ZrString& word : words)
            m_keywords.emplace_back(word);
    }

    int exact() const
    {
        for (std::size_t i = 0; i < m_keywords.size(); ++i)
            if (matches(m_keywords[i]) && !isPlaceholder(m_keywords[i]))
                return static_cast<int>(i) + 1;
        return 0;
    }

    // Collects the keywords that begin with the input.
    int collect(short& count, ZrString& candidates) const
    {
        int first = 0;
        for (std::size_t i = 0; i < m_keywords.size(); ++i) {
            const Keyword& keyword = m_keywords[i];
            if (!keyword.upperName.starts_with(m_input) || isPlaceholder(keyword))
                continue;
            if (!first)
                first = static_cast<int>(i) + 1;
            else
                candidates += rcCoreMsg(Message::Or);
            candidates += keyword.name;
            ++count;
        }
        return first;
    }

private:
    // Takes a position in the list and is never meant.
    static bool isPlaceholder(const Keyword& keyword) { return keyword.fullForm() == L"DUMMY"; }

    bool matches(const Keyword& keyword) const
    {
        // The longer of both lengths rules out too few letters as well as wrong ones behind: for
        // "LAyer", "L" fails at the second letter and "LAYERS" at the sixth.
        if (startsEqually(keyword.upperName, m_input, std::max(m_input.size(), keyword.needed)))
            return true;
        if (keyword.prefix.empty())
            return false;
        const ZrString full = keyword.fullForm();
        const std::size_t length = std::max(keyword.prefix.size() + keyword.needed, m_input.size());
        const auto isSame = [&](const Keyword& other) {
            return startsEqually(other.fullForm(), full, length);
        };
        // With its prefix a keyword counts only if no other begins the same way; the 1 is the
        // keyword itself. In "eXit eXTend", "EX" fits both and means neither, but "EXI" means the
        // first.
        return startsEqually(full, m_input, length) &&
               std::count_if(m_keywords.begin(), m_keywords.end(), isSame) == 1;
    }

    std::vector<Keyword> m_keywords;
    const ZrString m_input;
};

} // namespace

// The input must not be null, as its first character picks the half. Capitals are made here once
// for all comparisons.
static KeywordSearch searchFor(const wchar_t* input, const wchar_t* list)
{
    const bool isGlobal = *input == L'_';
    const KeywordHalves halves = splitKeywords(list);
    return {isGlobal ? halves.global : halves.local, ZrString(isGlobal ? input + 1 : input).makeUpper()};
}

int keywordMeant(const ZrString& text, const wchar_t* list)
{
    return text.empty() || text == L"_" ? 0 : searchFor(text, list).exact();
}

int matchKeyword(const wchar_t* input, const wchar_t* list, bool collect, short& count, ZrString& candidates)
{
    count = 0;
    if (!list || ZrString(input) == L"_")
        return 0;
    const KeywordSearch search = searchFor(input, list);
    if (const int position = search.exact())
        return position;
    // Each name begins with an empty text, so without the test of the input a mere Enter would
    // collect the whole list.
    return collect && *input ? search.collect(count, candidates) : 0;
}

// ---- Global names

static int globcheckSuspended = 0;

bool wantsGlobalNames()
{
    return !globcheckSuspended && getSysVarInt(L"GLOBCHECK") > 0;
}

void suspendGlobcheckPush()
{
    ++globcheckSuspended;
}

bool suspendGlobcheckPop()
{
    // Never goes below zero. A pop without a push changes nothing and returns false.
    return globcheckSuspended > 0 && globcheckSuspended-- > 0;
}
