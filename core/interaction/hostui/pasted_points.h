#pragma once

#include <optional>
#include <string>
#include <vector>

// What is typed for a pasted text. Rows of a survey or a spreadsheet become points, whatever parts their
// columns: "P7;12,5;3,2;101,4" is 12.5,3.2,101.4. A heading tells which column is which; else names, codes
// and numbers of points are known by what the whole column holds. Other texts stay as they are. Nothing: its
// rows may be read in several ways, such as "12,5 3,2", or "1 2.5 3.2" whose 1 may count the points.
std::optional<std::wstring> answersOf(std::wstring pasted);
// What such rows may mean, to be chosen from: points, "12.5,3.2", or the rows as they are, with several
// points in each. Empty: they make no sense as points.
std::vector<std::wstring> readingsOf(const std::wstring& pasted);
// They are a survey: numbered points with heights, whose order neither a heading nor letters tell.
bool mayBeginWithNorth(const std::wstring& pasted);
std::wstring withNorthFirst(const std::wstring& answers); // its points, read so
