/*
 * Compares text with wildcard patterns, and turns typed names into such patterns. wcmatch takes a
 * list of alternatives apart with nextPattern, builds a Pattern for each and is satisfied by the
 * first that fits, or by one behind ~ that doesn't. For the other direction, withNames escapes the
 * texts that are names, so that wcmatch takes them literally. meantNames and meantPatterns differ
 * in which texts they ask isThere about, and in whether #, @ and . keep their meaning.
 */
#include <algorithm>
#include <string_view>

#include "database/classic_print.h"
#include "database/meant_names.h"
#include "runtime/encoded_text.h"
#include "runtime/fold.h"
#include "runtime/resbuf.h"

namespace
{

class Pattern
{
public:
    Pattern(std::wstring_view pattern, bool ignoreCase) : m_pattern(pattern), m_ignoreCase(ignoreCase) {}

    // Only the last * is ever tried again, so no pattern takes longer than text times pattern.
    bool matches(std::wstring_view text) const
    {
        constexpr std::size_t none = std::wstring_view::npos;
        std::size_t at = 0, place = 0, star = none, retry = 0;
        while (at < text.size()) {
            // takes moves its place even when it refuses the character, so it works on a copy.
            std::size_t next = place;
            if (place < m_pattern.size() && m_pattern[place] == L'*') {
                star = ++place;
                retry = at;
            } else if (place < m_pattern.size() && takes(text[at], next)) {
                place = next;
                ++at;
            } else if (star != none) {
                // The * swallows one character more and the rest of the pattern starts anew. With
                // *ab and aab, the first try fails at the second a; the next begins there and
                // fits.
                place = star;
                at = ++retry;
            } else {
                return false;
            }
        }
        // Once the text is used up, only * can still fit, as it may stand for nothing.
        while (place < m_pattern.size() && m_pattern[place] == L'*')
            ++place;
        return place == m_pattern.size();
    }

private:
    bool same(wchar_t a, wchar_t b) const { return a == b || (m_ignoreCase && zr::fold(a) == zr::fold(b)); }

    // One character against the element at place, which moves behind it.
    bool takes(wchar_t character, std::size_t& place) const
    {
        switch (const wchar_t element = m_pattern[place++]) {
        case L'?': return true;
        case L'#': return zrutIsDigit(character);
        case L'@': return zrutIsAlNum(character) && !zrutIsDigit(character);
        case L'.': return !zrutIsAlNum(character);
        case L'[': return takesSet(character, place);
        case L'`': return place < m_pattern.size() && same(m_pattern[place++], character);
        default: return same(element, character);
        }
    }

    bool takesSet(wchar_t character, std::size_t& place) const
    {
        // The search starts one character further on, so ] can be the first member: []a] is ] or
        // a.
        const std::size_t end = m_pattern.find(L']', place + 1);
        if (end == std::wstring_view::npos) // nothing closes it: a plain bracket
            return character == L'[';
        std::wstring_view set = m_pattern.substr(place, end - place);
        place = end + 1;
        // [~] is the sign ~ itself, not the inverse of nothing.
        const bool inverse = set.size() > 1 && set[0] == L'~';
        if (inverse)
            set.remove_prefix(1);
        for (std::size_t i = 0; i < set.size(); ++i) {
            // Only a - between two members makes a range; in [-a] and [a-] it is a member.
            if (i + 2 < set.size() && set[i + 1] == L'-') {
                if (between(character, set[i], set[i + 2]))
                    return !inverse;
                i += 2;
            } else if (same(set[i], character)) {
                return !inverse;
            }
        }
        return inverse;
    }

    bool between(wchar_t character, wchar_t low, wchar_t high) const
    {
        // The plain comparison is needed beside the folded one: folded, the ends of [Z-a] change
        // their order, and the _ between them would no longer fit.
        return (character >= low && character <= high) ||
               (m_ignoreCase && zr::fold(character) >= zr::fold(low) &&
                zr::fold(character) <= zr::fold(high));
    }

    // Only a view: the pattern's text must outlive this object.
    std::wstring_view m_pattern;
    bool m_ignoreCase;
};

bool isAscii(std::wstring_view text)
{
    return std::ranges::all_of(text, [](wchar_t each) { return each < 0x80; });
}

// Up to the next comma that parts patterns: not one in a set or behind a `.
std::wstring_view nextPattern(std::wstring_view& rest)
{
    std::size_t end = 0;
    // [a,b]c,d is parted into [a,b]c and d. A [ that nothing closes opens no set, so the commas
    // behind it part patterns as usual.
    for (bool inSet = false; end < rest.size() && (inSet || rest[end] != L','); ++end) {
        if (rest[end] == L'`')
            ++end;
        else if (rest[end] == L'[')
            inSet = rest.find(L']', end) != std::wstring_view::npos;
        else if (rest[end] == L']')
            inSet = false;
    }
    const std::wstring_view pattern = rest.substr(0, end);
    // A ` as the last character pushes end beyond the text, where it can't serve as the length to
    // remove.
    rest.remove_prefix(end < rest.size() ? end + 1 : rest.size());
    return pattern;
}

} // namespace

bool wcmatch(const wchar_t* text, const wchar_t* pattern, bool ignoreCase, bool)
{
    if (!text || !pattern)
        return false;
    // Must live as long as text, which may point into it.
    ZrString letters;
    if (!isAscii(text))
        text = (letters = zr::composed(text)).c_str();
    std::wstring_view rest = pattern;
    do {
        std::wstring_view one = nextPattern(rest);
        // A ~ alone is an ordinary character; it needs something behind it to exclude.
        const bool inverse = one.size() > 1 && one[0] == L'~';
        if (inverse)
            one.remove_prefix(1);
        if (Pattern(one, ignoreCase).matches(text) != inverse)
            return true;
    } while (!rest.empty());
    return false;
}

bool zrutWcMatchEx(const wchar_t* text, const wchar_t* pattern, bool ignoreCase)
{
    return wcmatch(text, pattern, ignoreCase);
}

int zrutWcMatch(const wchar_t* text, const wchar_t* pattern)
{
    return wcmatch(text, pattern, false) ? ListStatus::Normal : ListStatus::Error;
}

ZrString EscapeSpecialChars(const wchar_t* text)
{
    ZrString pattern;
    for (; text && *text; ++text) {
        if (std::wstring_view(L"#@.*?~[],`-").find(*text) != std::wstring_view::npos)
            pattern += L'`';
        pattern += *text;
    }
    return pattern;
}

// What names a thing is escaped; ~ before it goes on meaning all others.
static ZrString withNames(const ZrString& typed, const IsThere& isName)
{
    const auto isOne = [&](const ZrString& text) { return text != L"*" && isName(text); };
    if (isOne(typed)) // commas belong to some texts
        return EscapeSpecialChars(typed);
    const auto patternOf = [&](const ZrString& text) {
        const ZrString excluded = text.starts_with(L"~") ? text.substr(1) : ZrString();
        return isOne(text)                            ? EscapeSpecialChars(text)
               : !excluded.empty() && isOne(excluded) ? L"~" + EscapeSpecialChars(excluded)
                                                      : text;
    };
    ZrString patterns;
    std::wstring_view rest = typed.c_str();
    do {
        // The view has no 0 where the part ends, so it is copied before c_str() is taken.
        const std::wstring text(nextPattern(rest));
        patterns += patternOf(text.c_str());
        if (!rest.empty())
            patterns += L',';
    } while (!rest.empty());
    return patterns;
}

// The signs #, @ and . are left out because withSignsAsThemselves makes them plain anyway.
static bool showsPattern(const ZrString& typed)
{
    return typed.starts_with(L"~") || typed.find_first_of(L"*?[`,") != ZrString::npos;
}

// "Pos #1*" are Pos #1 and Pos #12.
static ZrString withSignsAsThemselves(const ZrString& pattern)
{
    ZrString plain;
    // withNames may have escaped a sign already; a second ` would make `# an escaped ` and any
    // digit. In a set these signs mean themselves, and a ` would be one more member.
    bool inSet = false, isEscaped = false;
    for (const wchar_t each : pattern) {
        if (!inSet && !isEscaped && (each == L'#' || each == L'@' || each == L'.'))
            plain += L'`';
        plain += each;
        if (!isEscaped && (each == L'[' || each == L']'))
            inSet = each == L'[';
        isEscaped = !isEscaped && each == L'`';
    }
    return plain;
}

// A text without pattern signs counts as a name unasked, so Door-1 becomes Door`-1. Door* is a
// name only if isThere knows it; otherwise it stays a pattern.
ZrString meantNames(const ZrString& typed, const IsThere& isThere)
{
    return withSignsAsThemselves(
        withNames(typed, [&](const ZrString& name) { return !showsPattern(name) || isThere(name); }));
}

ZrString meantPatterns(const ZrString& written, const IsThere& isThere)
{
    // Names that the program itself gives begin with *, which stands for any letters without a ` before it.
    return withNames(written, [&](const ZrString& name) { return !name.starts_with(L"*") && isThere(name); });
}
