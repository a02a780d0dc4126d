#pragma once

#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

using ZrStringArray = ZrArray<ZrString>;

// The pieces between separators, several of which count as one; no more than so many, none longer than that.
ZrStringArray QnLoadArrayFromDelimitedString(const wchar_t* text, int mostPieces = 0x7FFFFFFF,
                                             int longestPiece = 0x7FFFFFFF, const wchar_t* separators = L" ");
