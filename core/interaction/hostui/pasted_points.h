#pragma once

#include <optional>
#include <string>

// What is typed for a pasted text. Rows of a survey or a spreadsheet become points, whatever parts their
// columns: "P7;12,5;3,2;101,4" is 12.5,3.2,101.4. Other texts stay as they are. Nothing: its rows may be read
// in several ways, such as "12,5 3,2".
std::optional<std::wstring> answersOf(std::wstring pasted);
// Such rows as points: 12.5,3.2. Nothing: that isn't what they can mean.
std::optional<std::wstring> withDecimalCommas(const std::wstring& pasted);
