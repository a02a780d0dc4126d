/*
 * Turns marks of lists into a kind, a number and the signs around it, and back. readListMark tries
 * a bullet first and then takes off an opening and an ending sign; numberOf reads what is between
 * them, and text writes it again through lettersOf, which counts the same way. A mark that fits
 * nothing comes back with the kind None.
 */
#include "database/text/list_marks.h"

#include <algorithm>

namespace zr
{

namespace
{
constexpr std::wstring_view openings = L"([{", endings = L".:)]}>", bullets = L"\u2022-*+\u00B7\u25CF\u25CB";
constexpr int alphabet = 26;

// "a" to "z", then "aa" and "bb".
ZrString lettersOf(int number, wchar_t first)
{
    // 28 gives 27 / 26 + 1 = 2 letters at place 27 % 26 = 1, so bb; 0 and less give a.
    const int before = std::max(number - 1, 0);
    return {static_cast<std::size_t>(before / alphabet + 1), static_cast<wchar_t>(first + before % alphabet)};
}

bool isWithin(wchar_t letter, wchar_t first, wchar_t last)
{
    return letter >= first && letter <= last;
}

// 0: they are no number of this kind.
int numberOf(std::wstring_view letters, ListKind kind)
{
    // Six digits fit into an int, and longer rows such as aaaa are no marks.
    constexpr std::size_t mostDigits = 6, mostLetters = 3;
    const wchar_t first = kind == ListKind::SmallLetters ? L'a' : L'A';
    if (kind == ListKind::Numbers) {
        int number = 0;
        // Once a sign is no digit, -1 stays to the end; 0 itself also comes out as no number.
        for (const wchar_t letter : letters)
            number = isWithin(letter, L'0', L'9') && letters.size() <= mostDigits && number >= 0
                         ? number * 10 + (letter - L'0')
                         : -1;
        return std::max(number, 0);
    }
    if (letters.size() > mostLetters || letters.find_first_not_of(letters[0]) != letters.npos ||
        !isWithin(letters[0], first, static_cast<wchar_t>(first + alphabet - 1)))
        return 0;
    // bb gives 1 + 1 + 26 = 28.
    return letters[0] - first + 1 + static_cast<int>(letters.size() - 1) * alphabet;
}
} // namespace

ZrString ListMark::text() const
{
    switch (kind) {
    case ListKind::Numbers: return opening + ZrString::format(L"%d", number) + ending;
    case ListKind::SmallLetters: return opening + lettersOf(number, L'a') + ending;
    case ListKind::CapitalLetters: return opening + lettersOf(number, L'A') + ending;
    default: return ending;
    }
}

ListMark ListMark::next() const
{
    ListMark mark = *this;
    // A bullet keeps its number, so it continues the same bullet.
    mark.number += kind != ListKind::Bullets;
    return mark;
}

bool ListMark::continues(const ListMark& before) const
{
    // The signs around count as well: 3. follows 2. but 3) does not.
    return *this == before.next();
}

ListMark firstMark(ListKind kind)
{
    return {kind, 1, {}, kind == ListKind::Bullets ? L"\u2022" : kind == ListKind::None ? L"" : L"."};
}

ListMark readListMark(std::wstring_view mark)
{
    if (mark.size() == 1 && bullets.find(mark[0]) != bullets.npos)
        return {ListKind::Bullets, 1, {}, ZrString(std::wstring(mark))};
    const std::size_t from = !mark.empty() && openings.find(mark[0]) != openings.npos;
    // (b) has from = 1 and just the three signs it needs; () has no number.
    if (mark.size() < from + 2 || endings.find(mark.back()) == endings.npos)
        return {};
    const std::wstring_view number = mark.substr(from, mark.size() - from - 1);
    for (const ListKind kind : {ListKind::Numbers, ListKind::SmallLetters, ListKind::CapitalLetters})
        if (const int value = numberOf(number, kind))
            return {kind, value, ZrString(std::wstring(mark.substr(0, from))), ZrString(1, mark.back())};
    return {};
}

} // namespace zr
