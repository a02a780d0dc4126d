/*
 * Rates how well texts fit the words that somebody seeks. Both sides are cut into small-lettered
 * words, and small words that say little are dropped from what is sought. Each word left is rated
 * against a text's name and description, and the ratings are added up. Only texts that meet the
 * largest number of words keep their sum; the others get 0.
 */
#include "registry/word_search.h"

#include <algorithm>
#include <cwctype>
#include <string>

#include "application/messages.h"
#include "runtime/ZrRxResourceInstance.h"

namespace
{
using Words = std::vector<std::wstring>;

Words wordsOf(const ZrString& text)
{
    // The last word is always the open one. Several signs in a row do not open more, and one left
    // empty at the end is removed.
    Words words(1);
    for (const wchar_t letter : text)
        if (std::iswalnum(static_cast<std::wint_t>(letter)))
            words.back() += static_cast<wchar_t>(std::towlower(static_cast<std::wint_t>(letter)));
        else if (!words.back().empty())
            words.emplace_back();
    if (words.back().empty())
        words.pop_back();
    return words;
}

// "A line" is sought by "line".
Words wantedIn(const ZrString& sought)
{
    ZrString text;
    zredGetCoreResourceInstance()->tryLoadText(L"Search.SmallWords", text);
    const Words all = wordsOf(sought), small = wordsOf(text);
    Words wanted;
    std::ranges::copy_if(all, std::back_inserter(wanted),
                         [&](const auto& word) { return !std::ranges::count(small, word); });
    // If only small words were typed, they are sought after all, rather than nothing.
    return wanted.empty() ? all : wanted;
}

// Names count more than what is told of them, and there the first words.
double fitOf(const std::wstring& sought, const FindableText& text)
{
    constexpr double isName = 3, inName = 2;
    const Words name = wordsOf(text.name), words = wordsOf(text.words);
    if (std::ranges::count(name, sought))
        return isName;
    if (std::ranges::any_of(name, [&](const auto& word) { return word.find(sought) != std::wstring::npos; }))
        return inName;
    const auto place =
        std::ranges::find_if(words, [&](const std::wstring& word) { return word.starts_with(sought); });
    // The first word of a description gives 1.5, the second about 1.33, and later ones come nearer
    // to 1. This stays below 2, so a match in the name always rates higher.
    return place == words.end() ? 0 : 1 + 1.0 / static_cast<double>(2 + (place - words.begin()));
}
} // namespace

std::vector<double> howWellTheyFit(const ZrString& sought, const std::vector<FindableText>& texts)
{
    const Words wanted = wantedIn(sought);
    std::vector<double> fits(texts.size());
    std::vector<int> met(texts.size());
    for (std::size_t i = 0; i < texts.size(); ++i)
        for (const std::wstring& word : wanted) {
            const double fit = fitOf(word, texts[i]);
            fits[i] += fit;
            met[i] += fit > 0;
        }
    const int most = met.empty() ? 0 : std::ranges::max(met);
    // The number of words met goes before the sum: if one text meets two words at 1.5 and 1.33,
    // another that meets a single one at 3 is set to 0.
    for (std::size_t i = 0; i < texts.size(); ++i)
        if (met[i] < most)
            fits[i] = 0;
    return fits;
}
