// Paragraphs of a list begin with a mark and a tab: "3.", "b)", a bullet. Marks are letters of the text.
#pragma once

#include <string>
#include <string_view>

#include "runtime/ZrString.h"

namespace zr
{

enum class ListKind : int { None, Numbers, Bullets, SmallLetters, CapitalLetters };

struct ListMark {
    ListKind kind = ListKind::None;
    int number = 0;           // from 1
    ZrString opening, ending; // of a bullet the latter is all of it

    bool isThere() const { return kind != ListKind::None; }
    ZrString text() const;
    ListMark next() const;
    bool continues(const ListMark& before) const; // the same kind, and the number behind it
    bool operator==(const ListMark&) const = default;
};

ListMark firstMark(ListKind kind);
ListMark readListMark(std::wstring_view mark); // none: it is something else

} // namespace zr
