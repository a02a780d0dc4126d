#include "registry/word_search.h"

#include <algorithm>
#include <cmath>
#include <cwctype>
#include <numeric>
#include <set>
#include <string>

#include "application/messages.h"
#include "runtime/ZrRxResourceInstance.h"

namespace
{

using Words = std::vector<std::wstring>;

Words wordsOf(const ZrString& text)
{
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

ZrString messageOf(const wchar_t* name)
{
    ZrString text;
    zredGetCoreResourceInstance()->tryLoadText(name, text);
    return text;
}

// "scales", "scaled" and "scaling" are "scal".
std::wstring stemOf(std::wstring word)
{
    constexpr std::size_t shortest = 3;
    const auto drop = [&](std::wstring_view ending) {
        const bool has = word.size() >= shortest + ending.size() && word.ends_with(ending);
        if (has)
            word.resize(word.size() - ending.size());
        return has;
    };
    if (drop(L"ies"))
        return word + L'y';
    if (!word.ends_with(L"ss") && !word.ends_with(L"us"))
        drop(L"s");
    if (drop(L"ing") || drop(L"ed") || drop(L"er")) {
        const std::size_t last = word.size() - 1;
        if (word[last] == word[last - 1] && word[last] != L'l' && word[last] != L's') // "trimming"
            word.pop_back();
    }
    drop(L"e");
    return word;
}

// How many letters are missing, too many or wrong; two that changed places are one slip.
std::size_t slipsBetween(const std::wstring& a, const std::wstring& b)
{
    std::vector<std::size_t> beforeLast, last(b.size() + 1), row(b.size() + 1);
    std::iota(last.begin(), last.end(), 0U);
    for (std::size_t i = 1; i <= a.size(); ++i) {
        row[0] = i;
        for (std::size_t k = 1; k <= b.size(); ++k) {
            row[k] = std::min({last[k] + 1, row[k - 1] + 1, last[k - 1] + (a[i - 1] != b[k - 1])});
            if (i > 1 && k > 1 && a[i - 1] == b[k - 2] && a[i - 2] == b[k - 1])
                row[k] = std::min(row[k], beforeLast[k - 2] + 1);
        }
        beforeLast = std::exchange(last, row);
    }
    return last.back();
}

bool isSlipOf(const std::wstring& typed, const std::wstring& word)
{
    constexpr std::size_t shortest = 4, oneMoreFrom = 8;
    return typed.size() >= shortest && typed[0] == word[0] &&
           slipsBetween(typed, word) <= (typed.size() >= oneMoreFrom ? 2U : 1U);
}

// Words that mean the same to somebody who searches: "import" and "read".
class Meanings
{
public:
    Meanings()
    {
        for (const ZrString& key : zredGetCoreResourceInstance()->keysWith(L"Alike.")) {
            std::set<std::wstring>& group = m_groups.emplace_back();
            for (const std::wstring& word : wordsOf(messageOf(key)))
                group.insert(stemOf(word));
        }
    }

    bool areAlike(const std::wstring& stem, const std::wstring& other) const
    {
        return std::ranges::any_of(
            m_groups, [&](const auto& group) { return group.contains(stem) && group.contains(other); });
    }

private:
    std::vector<std::set<std::wstring>> m_groups;
};

struct Text {
    std::wstring name;
    Words words, stems;
};

// What matters most is said first, and names before all.
double weightAt(std::size_t place)
{
    return 1 + 0.1 / static_cast<double>(place + 1);
}

double fitOf(const std::wstring& sought, const Text& text, const Meanings& meanings)
{
    constexpr double isName = 4, same = 3, begins = 2, inName = 1.5, alike = 1.2;
    const std::wstring stem = stemOf(sought);
    double best = text.name == sought ? isName : text.name.find(sought) != std::wstring::npos ? inName : 0;
    for (std::size_t i = 0; i < text.words.size(); ++i) {
        const double fit = text.stems[i] == stem                    ? same
                           : text.words[i].starts_with(sought)      ? begins
                           : meanings.areAlike(stem, text.stems[i]) ? alike
                                                                    : 0;
        best = std::max(best, fit * weightAt(i));
    }
    return best;
}

double fitOfSlip(const std::wstring& sought, const Text& text)
{
    const std::wstring stem = stemOf(sought);
    for (std::size_t i = 0; i < text.words.size(); ++i)
        if (isSlipOf(sought, text.words[i]) || isSlipOf(stem, text.stems[i]))
            return weightAt(i);
    return 0;
}

} // namespace

std::vector<double> howWellTheyFit(const ZrString& sought, const std::vector<FindableText>& texts)
{
    if (texts.empty())
        return {};
    constexpr double most = 0.6, some = 0.3; // of what the best one has
    static const Meanings meanings;
    std::vector<Text> all;
    for (const FindableText& each : texts) {
        Text& text = all.emplace_back(Text{{}, wordsOf(each.name + L" " + each.words), {}});
        text.name = text.words.empty() ? std::wstring() : text.words.front();
        std::ranges::transform(text.words, std::back_inserter(text.stems), stemOf);
    }

    Words wanted = wordsOf(sought);
    const Words small = wordsOf(messageOf(L"Search.SmallWords"));
    if (std::erase_if(wanted, [&](const auto& word) { return std::ranges::count(small, word) > 0; }) &&
        wanted.empty())
        wanted = wordsOf(sought);

    std::vector<double> fits(texts.size());
    std::vector<std::size_t> met(texts.size());
    for (const std::wstring& word : wanted) {
        std::vector<double> own;
        std::ranges::transform(all, std::back_inserter(own),
                               [&](const Text& text) { return fitOf(word, text, meanings); });
        if (std::ranges::max(own) == 0)
            std::ranges::transform(all, own.begin(), [&](const Text& text) { return fitOfSlip(word, text); });
        const auto speakOfIt = std::ranges::count_if(own, [](double each) { return each > 0; });
        const double rareness = 1 / std::log2(2.0 + static_cast<double>(speakOfIt)); // "drawing" says little
        for (std::size_t i = 0; i < own.size(); ++i) {
            fits[i] += own[i] * rareness;
            met[i] += own[i] > 0;
        }
    }
    const bool hasAll = std::ranges::count(met, wanted.size()) > 0;
    const double best = std::ranges::max(fits);
    for (std::size_t i = 0; i < fits.size(); ++i)
        if (hasAll ? met[i] < wanted.size() || fits[i] < some * best : fits[i] < most * best)
            fits[i] = 0;
    return fits;
}
