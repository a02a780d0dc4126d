#pragma once

#include <string>

// What is typed for a pasted text. Rows of a survey or a spreadsheet become points, whatever parts their
// columns: "P7;12,5;3,2;101,4" is 12.5,3.2,101.4. Other texts stay as they are.
std::wstring answersOf(std::wstring pasted);
